#include "database/ZrDbLinetypeTableRecord.h"

#include <cmath>
#include <utility>
#include <vector>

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
    std::vector<std::pair<int, ZrDbLinetypeTableRecord::Figure>> figures; // by dash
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

const ZrDbLinetypeTableRecord::Figure* ZrDbLinetypeTableRecord::figureAt(int index) const
{
    for (const auto& [dash, figure] : data(this).figures)
        if (dash == index && index < dashCount())
            return &figure;
    return nullptr;
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::setFigureAt(int index, const Figure& figure)
{
    if (index < 0 || index >= dashCount())
        return Zorv::eBadIndex;
    const double numbers = figure.scale + figure.rotation + figure.offset.x + figure.offset.y;
    if (!std::isfinite(numbers) || figure.scale == 0 || figure.style.isNull())
        return Zorv::eBadArgument;
    auto figures = data(this).figures;
    std::erase_if(figures, [=](const auto& old) { return old.first == index; });
    figures.emplace_back(index, figure);
    return change(this, &Data::figures, figures);
}

Zorv::ErrorStatus ZrDbLinetypeTableRecord::removeFigures()
{
    return change(this, &Data::figures, {});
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
    filer->writeUInt(linetype.figures.size());
    for (const auto& [dash, figure] : linetype.figures) {
        filer->writeInt(dash);
        filer->writeText(figure.text);
        filer->writeInt(figure.shape);
        filer->writeHardPointerId(figure.style);
        filer->writeReal(figure.scale);
        filer->writeReal(figure.rotation);
        filer->writePoint2d(figure.offset);
        filer->writeInt(static_cast<int>(figure.direction));
    }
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
    linetype.figures.clear();
    const std::uint64_t figures = filer->readUInt();
    if (figures > mostDashes)
        filer->setFilerStatus(Zorv::eUnreadable);
    for (std::uint64_t i = 0; i < figures && filer->filerStatus() == Zorv::eOk; ++i) {
        const int dash = static_cast<int>(filer->readInt());
        Figure figure;
        figure.text = filer->readText();
        figure.shape = static_cast<int>(filer->readInt());
        figure.style = filer->readHardPointerId();
        figure.scale = filer->readReal();
        figure.rotation = filer->readReal();
        figure.offset = filer->readPoint2d();
        figure.direction = static_cast<Figure::Direction>(filer->readInt());
        linetype.figures.emplace_back(dash, figure);
    }
    return filer->filerStatus();
}
