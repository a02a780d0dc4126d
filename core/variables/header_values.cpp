// Variables that are saved with the drawing.
#include <algorithm>
#include <string_view>

#include "application/current_drawing.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "variables/colour_text.h"
#include "variables/private/change_of_document.h"
#include "variables/private/value_places.h"

namespace
{
// Each space has these; those of sheets are called PLIMMAX and so on.
constexpr std::wstring_view ofEachSpace[] = {L"ELEVATION", L"EXTMAX",  L"EXTMIN", L"INSBASE",
                                             L"LIMCHECK",  L"LIMMAX",  L"LIMMIN", L"UCSNAME",
                                             L"UCSORG",    L"UCSXDIR", L"UCSYDIR"};

// In paper space a name from the list above gets a "P" in front: LIMMAX is looked up as PLIMMAX,
// while CLAYER stays as it is. Null means that the header has no such value.
const ZrHdrMethod* methodOf(const asymb& variable)
{
    const ZrString name = variable.name;
    const bool isOfSheet = workingInPaperSpace() && std::ranges::count(ofEachSpace, std::wstring_view(name));
    return zrdbName2HdrMethod()->lookupHdrMethod(isOfSheet ? L"P" + name : name);
}

// As users see a value.
struct Shown {
    // Each overload fills just the members that fit its type and leaves the others as they were.
    SysvarValue& value;

    void operator()(bool on) const { value.number = on; }
    void operator()(short number) const { value.number = number; }
    void operator()(double real) const { value.real = real; }
    void operator()(const ZrGePoint2d& point) const { value.point = {point.x, point.y, 0}; }
    void operator()(const ZrGePoint3d& point) const { value.point = point; }
    void operator()(const ZrString& text) const { value.text = text; }
    void operator()(const ZrCmColor& colour) const
    {
        // Filled both ways, because a colour variable may be typed as text or as a number.
        value.number = colour.colorIndex();
        value.text = BagVars::printColor(colour);
    }
    void operator()(const ZrDbDate& date) const { value.real = date.julianFraction(); }
    void operator()(ZrDbObjectId id) const
    {
        const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(id);
        value.text = record ? record->getName() : ZrString();
    }
};

// The id stays null if the table can't be opened. A table that was opened must be closed again
// here.
template <class Table> ZrDbObjectId recordNamed(const wchar_t* name)
{
    Table* table = nullptr;
    ZrDbObjectId id;
    if (curDwg->getSymbolTable(table, ZrDb::kForRead) == Zorv::eOk) {
        table->getAt(name, id);
        table->close();
    }
    return id;
}

// A null id or a layer that can't be opened counts as not frozen; symbolOf() then hands the id on,
// and a null one is refused by the setter.
bool isFrozen(ZrDbObjectId layer)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> record(layer);
    return record && record->isFrozen();
}

// Null: there is no record of that name, or it can't be the current one.
ZrDbObjectId symbolOf(const asymb& variable, const wchar_t* name)
{
    const std::wstring_view which = variable.name;
    if (which == L"CLAYER") {
        const ZrDbObjectId layer = recordNamed<ZrDbLayerTable>(name);
        return isFrozen(layer) ? ZrDbObjectId() : layer;
    }
    if (which == L"CELTYPE")
        return recordNamed<ZrDbLinetypeTable>(name);
    if (which == L"TEXTSTYLE")
        return recordNamed<ZrDbTextStyleTable>(name);
    // Symbols of other variables can't be set by name: the null id makes the setter refuse.
    return {};
}

// False: the text is no colour.
bool takeColour(const asymb& variable, const SysvarValue& value, ZrDbHeaderValue& wanted)
{
    // The number is the starting point. For a text variable it counts for nothing unless
    // scanColor() succeeds, so `wanted` must not be used after false.
    ZrCmColor colour = ZrCmColor::fromIndex(static_cast<short>(value.number));
    const bool isRead = variable.type != VariableType::Text || BagVars::scanColor(value.text, colour);
    wanted = colour;
    return isRead;
}

ZrDbHeaderValue headerValue(ZrHdrMethod::Kind kind, const SysvarValue& value)
{
    switch (kind) {
    case ZrHdrMethod::kBool: return value.number != 0;
    case ZrHdrMethod::kInt16: return static_cast<short>(value.number);
    case ZrHdrMethod::kPoint2d: return ZrGePoint2d{value.point.x, value.point.y};
    case ZrHdrMethod::kPoint3d: return value.point;
    case ZrHdrMethod::kText: return value.text;
    // Symbols and colours come through here too, with a real that means nothing; the setter
    // replaces it before it is used.
    default: return value.real;
    }
}
} // namespace

// Reading and writing use the result of methodOf() unchecked, so they may be called only for
// variables that the first function accepts.
const ValuePlace headerPlace{
    [](const asymb& variable) { return variable.home == VariableHome::Drawing && methodOf(variable); },
    [](const asymb& variable, SysvarValue& value) {
        // Without an active header `value` is left alone and the answer is false.
        const ZrDbHeader* header = activeHeader();
        if (header)
            std::visit(Shown{value}, methodOf(variable)->get(*header));
        return header != nullptr;
    },
    [](const asymb& variable, const SysvarValue& value) {
        ZrDbHeader* header = activeHeader();
        const ZrHdrMethod& method = *methodOf(variable);
        // Lives until the function returns, so that method.set() runs while the document is
        // locked. Without the lock nothing is written.
        const ChangeOfDocument change(variable.name);
        if (!header || !change.isLocked())
            return false;
        ZrDbHeaderValue wanted = headerValue(method.kind, value);
        if (method.kind == ZrHdrMethod::kSymbol) {
            // An unknown name or a frozen layer ends here, before the header is touched.
            const ZrDbObjectId symbol = symbolOf(variable, value.text);
            if (symbol.isNull())
                return false;
            wanted = symbol;
        }
        if (method.kind == ZrHdrMethod::kColor && !takeColour(variable, value, wanted))
            return false;
        return method.set(*header, wanted) == Zorv::eOk;
    },
    nullptr, true};
