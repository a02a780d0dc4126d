#include "database/ZrDbLinetypeTableRecord.h"

#include <cmath>

#include "database/tables/symbol_data.h"
#include "database/ZrDbDwgFiler.h"

ZR_RX_CLASS(ZrDbLinetypeTableRecord, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<ZrDbLinetypeTableRecord>)

namespace
{

class Data : public ZrDbImpSymbolTableRecord
{
public:
    ZrString comments;
    ZrArray<double> dashes;
    bool scaledToFit = false;
};

Data& data(const ZrDbLinetypeTableRecord* linetype)
{
    return static_cast<Data&>(*linetype->imp());
}

template <class T> Zorv::ErrorStatus change(ZrDbLinetypeTableRecord* linetype, T Data::*field, const T& value)
{
    const Zorv::ErrorStatus status = linetype->assertWriteEnabled();
    if (status == Zorv::eOk)
        data(linetype).*field = value;
    return status;
}

} // namespace

ZrDbLinetypeTableRecord::ZrDbLinetypeTableRecord() : ZrDbSymbolTableRecord(new Data) {}

const ZrString& ZrDbLinetypeTableRecord::comments() const
{
    return data(this).comments;
}
int ZrDbLinetypeTableRecord::dashCount() const
{
    return data(this).dashes.length();
}
double ZrDbLinetypeTableRecord::dashAt(int index) const
{
    return data(this).dashes[index];
}
bool ZrDbLinetypeTableRecord::fitsEnds() const
{
    return data(this).scaledToFit;
}

double ZrDbLinetypeTableRecord::patternLength() const
{
    double length = 0;
    for (const double dash : data(this).dashes)
        length += std::abs(dash);
    return length;
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::setComments(const wchar_t* text)
{
    return change(this, &Data::comments, ZrString(text));
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::setDashes(const ZrArray<double>& lengths)
{
    if (lengths.length() > mostDashes)
        return Zorv::eBadIndex;
    for (const double length : lengths)
        if (!std::isfinite(length))
            return Zorv::eBadArgument;
    return change(this, &Data::dashes, lengths);
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::setFitsEnds(bool scaled)
{
    return change(this, &Data::scaledToFit, scaled);
}

void ZrDbLinetypeTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbSymbolTableRecord::dwgOutFields(filer);
    const Data& linetype = data(this);
    filer->writeText(linetype.comments);
    filer->writeBool(linetype.scaledToFit);
    filer->writeUInt(static_cast<std::uint64_t>(linetype.dashes.length()));
    for (const double dash : linetype.dashes)
        filer->writeReal(dash);
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbSymbolTableRecord::dwgInFields(filer);
    Data& linetype = data(this);
    linetype.comments = filer->readText();
    linetype.scaledToFit = filer->readBool();
    linetype.dashes.clear();
    const std::uint64_t count = filer->readUInt();
    if (count > mostDashes)
        filer->setFilerStatus(Zorv::eUnreadable);
    for (std::uint64_t i = 0; i < count && filer->filerStatus() == Zorv::eOk; ++i)
        linetype.dashes.append(filer->readReal());
    return filer->filerStatus();
}
