// Lends the settings of the current drawing to texts and to variables that each drawing keeps for itself.
#include <algorithm>
#include <cwchar>
#include <memory>

#include "database/group_lists.h"
#include "database/header_methods.h"
#include "database/unit_texts.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbXrecord.h"
#include "runtime/hooks.h"
#include "runtime/resbuf.h"
#include "runtime/ZrRxUnitStyle.h"

namespace
{
// Null while no drawing is being worked on; callers then use fixed defaults or give up. It is
// asked anew at each call, so the one unitStyle follows whichever drawing is current.
ZrDbDatabase* current()
{
    return zrdbHostApplicationServices()->workingDatabase();
}

// Numbers

class DrawingUnitStyle : public ZrRxUnitStyle
{
public:
    ZrString write(double value, int mode) const override
    {
        const ZrDbDatabase* const drawing = current();
        const int zeros = drawing ? drawing->dimzin() : 0;
        switch (mode) {
        case Angle: return angle(value, zeros, true);
        case RawAngle: return angle(value, zeros, false);
        case MeasuredAngle: return angle(value, zeros, true, true);
        case MeasuredRawAngle: return angle(value, zeros, false, true);
        case Factor: return smallNumberText(value, drawing ? drawing->luprec() : usualPrecision, zeros);
        // Modes without a case of their own are lengths. Number takes the same way, but is kept
        // from feet and inches.
        default: return linear(value, zeros, mode == Number);
        }
    }

    // The low byte says what it is, the next bits which zeros are left out.
    ZrString writeByWord(double value, int word) const override
    {
        // Kinds 0 and 1 are linear, 2 and 3 angles from the base direction, higher ones plain
        // turns. So 0x0802 is kind 2 with zeros 8, an angle from the base, and 0x4300 is kind 0
        // with zeros 3 and the area bit, a number without feet.
        constexpr int kind = 0xFF, zerosShift = 8, zerosMask = 0xF, area = 0x4000;
        constexpr int lastWithBase = 3, lastLinear = 1;
        const int zeros = word >> zerosShift & zerosMask;
        const int what = word & kind;
        return what > lastLinear ? angle(value, zeros, what <= lastWithBase)
                                 : linear(value, zeros, word & area);
    }

private:
    static constexpr int usualPrecision = 4;

    // What isn't a length has neither feet nor inches.
    static ZrString linear(double value, int zeros, bool isNumber)
    {
        constexpr int decimal = 2, engineering = 3, architectural = 4;
        const ZrDbDatabase* const drawing = current();
        UnitForm form{decimal, usualPrecision, zeros};
        if (drawing)
            form = {drawing->lunits(), drawing->luprec(), zeros};
        // Only the units are replaced; the drawing's precision and the zeros asked for still hold.
        if (isNumber && (form.units == engineering || form.units == architectural))
            form.units = decimal;
        return distanceText(value, form);
    }

    static ZrString angle(double value, int zeros, bool fromBase, bool isMeasured = false)
    {
        const ZrDbDatabase* const drawing = current();
        // Without a drawing there is no base direction to count from, so both sorts of angle are
        // written alike.
        if (!drawing)
            return angleText(value, {0, 0, zeros});
        UnitForm form{drawing->aunits(), drawing->auprec(), zeros};
        // The base is taken off only to choose the form. directionText() gets the value as it is,
        // with the base beside it.
        if (isMeasured)
            form = formOfMeasured(fromBase ? value - drawing->angbase() : value, form);
        return fromBase ? directionText(value, form, drawing->angbase(), drawing->angdir() != 0)
                        : turnText(value, form);
    }
};

// The runtime keeps the address of this object, so it must live as long as the hooks do.
const DrawingUnitStyle unitStyle;

// Variables

// Those that modules have added: a dictionary of the drawing has a list of one value for each.
constexpr const wchar_t* ofModules = L"ZrDbVariableDictionary";
// Callers speak of value types, records of group codes, and this table leads both ways. A real is
// written under group 40, and a 40 that is read becomes RTREAL again. What isn't listed is refused
// in both directions.
constexpr struct {
    short type, group;
} groups[] = {{RTSTR, 1}, {RT3DPOINT, 10}, {RTREAL, 40}, {RTSHORT, 70}, {RTLONG, 90}};

// A null id means that no module has kept a variable here yet. Reading leaves it at that; only
// writeOfModule() makes the dictionary.
ZrDbObjectId dictionaryOfModules(const ZrDbDatabase& drawing)
{
    ZrDbObjectId id;
    const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionaryId());
    return named && named->getAt(ofModules, id) == Zorv::eOk ? id : ZrDbObjectId();
}

// On failure value is left untouched. On success with a text, the caller owns the copy and has to
// free it.
bool readOfModule(const ZrDbDatabase& drawing, const wchar_t* name, resbuf& value)
{
    const ZrDbObjectPointer<ZrDbDictionary> variables(dictionaryOfModules(drawing));
    ZrDbObjectId id;
    if (!variables || variables->getAt(name, id) != Zorv::eOk)
        return false;
    const ZrDbObjectPointer<ZrDbXrecord> kept(id);
    const ValueList list(kept ? kept->rbChain() : nullptr);
    const auto* const group =
        list ? std::ranges::find(groups, list->restype, [](const auto& each) { return each.group; })
             : nullptr;
    if (!list || group == std::end(groups))
        return false;
    value = *list;
    // The copied item still points to its successor in the chain that list holds, which value must
    // not refer to.
    value.next = nullptr;
    value.restype = group->type;
    // The text is duplicated because value has to outlast the record's chain.
    if (value.restype == RTSTR)
        value.value.stringValue = wcsdup(list->value.stringValue);
    return true;
}

bool writeOfModule(const ZrDbDatabase& drawing, const wchar_t* name, const resbuf& value)
{
    const auto* const group =
        std::ranges::find(groups, value.restype, [](const auto& each) { return each.type; });
    if (group == std::end(groups))
        return false;
    ZrDbObjectId id = dictionaryOfModules(drawing);
    // The first variable that is written brings the dictionary into being.
    if (id.isNull()) {
        const ZrDbObjectPointer<ZrDbDictionary> named(drawing.namedObjectsDictionaryId(), ZrDb::kForWrite);
        auto made = std::make_unique<ZrDbDictionary>();
        if (!named || named->setAt(ofModules, made.get(), id) != Zorv::eOk)
            return false;
        // Once setAt() has succeeded the drawing owns the dictionary, so the pointer must let go
        // of it. Before that, a failure deletes it here.
        made.release()->close();
    }
    const ZrDbObjectPointer<ZrDbDictionary> variables(id, ZrDb::kForWrite);
    // A changed copy, cut down to one item, so the caller's value and its chain stay as they are.
    // Its text is borrowed from value and not freed here.
    resbuf item = value;
    item.next = nullptr;
    item.restype = group->group;
    auto kept = std::make_unique<ZrDbXrecord>();
    if (!variables || kept->setFromRbChain(&item) != Zorv::eOk ||
        variables->setAt(name, kept.get(), id) != Zorv::eOk)
        return false;
    return kept.release()->close() == Zorv::eOk;
}

// Settings in the header come first; only a name unknown there is looked for among those of
// modules. Header settings come out as short, real or text, and other kinds give false. A text is
// a copy that the caller has to free.
bool readVariable(const wchar_t* name, resbuf& value)
{
    const ZrDbDatabase* const drawing = current();
    const ZrHdrMethod* const setting = drawing ? zrdbName2HdrMethod()->lookupHdrMethod(name) : nullptr;
    if (!setting)
        return drawing && readOfModule(*drawing, name, value);
    const ZrDbHeaderValue kept = setting->get(drawing->imp()->header());
    if (const auto* number = std::get_if<short>(&kept)) {
        value.restype = RTSHORT;
        value.value.shortValue = *number;
    } else if (const auto* real = std::get_if<double>(&kept)) {
        value.restype = RTREAL;
        value.value.realValue = *real;
    } else if (const auto* text = std::get_if<ZrString>(&kept)) {
        value.restype = RTSTR;
        value.value.stringValue = wcsdup(*text);
    } else {
        return false;
    }
    return true;
}

bool writeVariable(const wchar_t* name, const resbuf& value)
{
    ZrDbDatabase* const drawing = current();
    const ZrHdrMethod* const setting = drawing ? zrdbName2HdrMethod()->lookupHdrMethod(name) : nullptr;
    if (!setting)
        return drawing && writeOfModule(*drawing, name, value);
    ZrDbHeaderValue given;
    // The type of the given value picks the kind handed to the setting. RTLONG and RT3DPOINT are
    // refused here, though variables of modules take them.
    switch (value.restype) {
    case RTSHORT: given = value.value.shortValue; break;
    case RTREAL: given = value.value.realValue; break;
    case RTSTR: given = ZrString(value.value.stringValue); break;
    default: return false;
    }
    return setting->set(drawing->imp()->header(), given) == Zorv::eOk;
}

// Nobody reads the flag: its initialiser is what counts. It runs while the program starts and
// hands the runtime these functions.
[[maybe_unused]] const bool isInstalled = [] {
    ZrRtHooks& hooks = zrrxHooks();
    hooks.unitStyle = &unitStyle;
    hooks.readDrawingVariable = readVariable;
    hooks.writeDrawingVariable = writeVariable;
    return true;
}();
} // namespace
