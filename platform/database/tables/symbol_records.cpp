#include "database/symbol_records.h"

#include <algorithm>

#include "database/dimensions/own_values.h"
#include "database/file/object_filer.h"
#include "database/tables/symbol_data.h"
#include "runtime/fold.h"

#define ZR_PLAIN_RECORD(Record)                                                                              \
    ZR_RX_CLASS(Record, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<Record>)                              \
    Record::Record() : ZrDbSymbolTableRecord(new ZrDbImpSymbolTableRecord) {}
ZR_PLAIN_RECORD(ZrDbRegAppTableRecord)

// Dimension styles

ZR_RX_CLASS(ZrDbDimStyleTableRecord, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<ZrDbDimStyleTableRecord>)

namespace
{

class Data : public ZrDbImpSymbolTableRecord
{
public:
    ZrDbHeader values;
};

Data& data(const ZrDbDimStyleTableRecord* style)
{
    return static_cast<Data&>(*style->imp());
}

void copyValues(const ZrDbHeader& from, ZrDbHeader& to)
{
    for (const ZrHdrMethod& variable : *zrdbName2HdrMethod())
        if (ZrDbDimStyleTableRecord::has(variable.undo.name))
            variable.set(to, variable.get(from));
}

} // namespace

ZrDbDimStyleTableRecord::ZrDbDimStyleTableRecord() : ZrDbSymbolTableRecord(new Data) {}

// The others say which style is current, and how new dimensions are made.
bool ZrDbDimStyleTableRecord::has(const wchar_t* variable)
{
    const ZrString name(variable);
    constexpr const wchar_t* others[] = {L"DIMASO", L"DIMASSOC", L"DIMLAYER", L"DIMSHO", L"DIMSTYLE"};
    return zr::compareFolded(name.substr(0, 3), L"DIM") == 0 &&
           std::none_of(std::begin(others), std::end(others),
                        [&](const wchar_t* other) { return zr::compareFolded(name, other) == 0; }) &&
           zrdbName2HdrMethod()->lookupHdrMethod(name);
}

const ZrDbHeader& ZrDbDimStyleTableRecord::values() const
{
    return data(this).values;
}

Zorv::ErrorStatus ZrDbDimStyleTableRecord::setValue(const wchar_t* variable, const ZrDbHeaderValue& value)
{
    if (!has(variable))
        return Zorv::eKeyNotFound;
    const Zorv::ErrorStatus status = assertWriteEnabled();
    return status == Zorv::eOk
               ? zrdbName2HdrMethod()->lookupHdrMethod(variable)->set(data(this).values, value)
               : status;
}

Zorv::ErrorStatus ZrDbDimStyleTableRecord::setDimstyleData(const ZrDbHeader& from)
{
    const Zorv::ErrorStatus status = assertWriteEnabled();
    if (status == Zorv::eOk)
        copyValues(from, data(this).values);
    return status;
}

void ZrDbDimStyleTableRecord::getDimstyleData(ZrDbHeader& to) const
{
    copyValues(data(this).values, to);
}

// Only what is unusual, by name.
void ZrDbDimStyleTableRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbSymbolTableRecord::dwgOutFields(filer);
    const ZrDbHeader usual;
    for (const ZrHdrMethod& variable : *zrdbName2HdrMethod()) {
        if (!has(variable.undo.name) || variable.get(values()) == variable.get(usual))
            continue;
        filer->writeText(variable.undo.name);
        zr::writeValue(*filer, variable.get(values()));
    }
    filer->writeText(L"");
    if (filer->filerType() == ZrDbDwgFiler::kHardReferences) // known by name alone
        for (const ZrDbObjectId id : zr::stylesForKinds(*this))
            filer->writeHardPointerId(id);
}

Zorv::ErrorStatus ZrDbDimStyleTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbSymbolTableRecord::dwgInFields(filer);
    copyValues(ZrDbHeader(), data(this).values);
    for (ZrString name = filer->readText(); !name.empty(); name = filer->readText()) {
        if (!has(name)) {
            filer->setFilerStatus(Zorv::eUnreadable);
            break;
        }
        const ZrHdrMethod& variable = *zrdbName2HdrMethod()->lookupHdrMethod(name);
        ZrDbHeaderValue value = variable.get(values()); // its kind
        zr::readValue(*filer, value);
        if (filer->filerStatus() == Zorv::eOk)
            variable.set(data(this).values, value);
    }
    return filer->filerStatus();
}
