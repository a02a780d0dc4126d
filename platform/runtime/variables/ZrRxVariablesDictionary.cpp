/*
 * Keeps the table of named variables and answers typed questions about them. The table is filled
 * on first use from the rows flagged Dictionary, each becoming a ZrRxVariable whose state holds
 * its type, range and standard value; addVariable can add more while the program runs. Getters and
 * setters by name look the variable up and pass it to the overload that takes a pointer, so a
 * caller who keeps the pointer saves the search. Reads go through state().seen(), where an
 * overrule may answer instead of the stored value, and writes go through setValue.
 */
#include "runtime/ZrRxVariablesDictionary.h"

#include "runtime/hooks.h"
#include "runtime/text_keys.h"
#include "runtime/variable_rows.h"
#include "runtime/variables/state.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <cwchar>
#include <unordered_map>

namespace
{

// Made with the first question, and kept: variables outlive whoever watches them.
struct Variables {
    std::unordered_map<ZrString, ZrRxVariable*, zr::FoldedKey, zr::FoldedKey> byName;
    ZrStringArray names;

    Variables();

    void add(const VariableRow& row);
    // The name must be new. For a known one emplace keeps the old entry, and the state returned
    // here would belong to a variable that no lookup finds; addVariable therefore asks getVariable
    // first.
    ZrRxVariableState& add(const wchar_t* name, short type, int storage, int typeFlags)
    {
        auto* variable = new ZrRxVariable;
        byName.emplace(name, variable);
        names.append(name);
        ZrRxVariableState& state = variable->state();
        state.name = name;
        state.type = type;
        state.storage = storage;
        state.typeFlags = typeFlags;
        return state;
    }
};

Variables& variables()
{
    // Allocated and never deleted, so pointers to variables stay valid even while other static
    // objects are destroyed at exit.
    static auto& all = *new Variables;
    return all;
}

resbuf item(double value)
{
    resbuf made{nullptr, RTREAL, {}};
    made.value.realValue = value;
    return made;
}

resbuf item(short value)
{
    resbuf made{nullptr, RTSHORT, {}};
    made.value.shortValue = value;
    return made;
}

resbuf item(const wchar_t* value)
{
    resbuf made{nullptr, RTSTR, {}};
    // The item only borrows the text, which must outlive it. Null becomes an empty text.
    made.value.stringValue = const_cast<wchar_t*>(value ? value : L"");
    return made;
}

short typeOf(VariableKind kind)
{
    switch (kind) {
    case VariableKind::Bool:
    case VariableKind::Short: return RTSHORT;
    case VariableKind::Long: return RTLONG;
    case VariableKind::Text: return RTSTR;
    case VariableKind::Point3d: return RT3DPOINT;
    default: return RTREAL;
    }
}

int secondaryOf(const VariableRow& row)
{
    // The order of the tests matters: a short that runs from 0 to 1 is a Switch even if it carries
    // one of the flags asked about below.
    const bool isSwitch = typeOf(row.kind) == RTSHORT && row.least == 0 && row.greatest == 1;
    return isSwitch                            ? ZrRxVariable::Switch
           : row.kind == VariableKind::Angle   ? ZrRxVariable::AngleValue
           : row.has(VariableFlag::SymbolName) ? ZrRxVariable::SymbolName
           : row.has(VariableFlag::NoUnit)     ? ZrRxVariable::Number
                                               : ZrRxVariable::Plain;
}

int storageOf(VariableHome home)
{
    return home == VariableHome::Drawing   ? ZrRxVariable::Drawing
           : home == VariableHome::Profile ? ZrRxVariable::Profile
                                           : ZrRxVariable::ThisRun;
}

VariableValue firstValueOf(const VariableRow& row, short type)
{
    // Numbers start out as RTREAL whatever the row's kind, and convertTo below gives them their
    // own type: 1.0 for a Short becomes RTSHORT 1. A point gets its three coordinates and its type
    // by hand, because convertTo makes no point from a number.
    resbuf value = type == RTSTR ? item(row.first.text) : item(row.first.number);
    if (type == RT3DPOINT)
        std::copy_n(row.first.point, 3, value.value.pointValue);
    if (type == RT3DPOINT)
        value.restype = type;
    VariableValue first(value);
    first.convertTo(type);
    return first;
}

void Variables::add(const VariableRow& row)
{
    using namespace VariableFlag;
    const short type = typeOf(row.kind);
    const int typeFlags = (type == RTSTR ? ZrRxVariable::SpacesAllowed : 0) |
                          (row.has(DotIsEmpty) ? ZrRxVariable::DotMeansEmpty : 0) |
                          (row.has(Deprecated) ? ZrRxVariable::Deprecated : 0);
    // A hidden variable carries the star in its name from here on, in the map, in the list of
    // names and in its state.
    ZrRxVariableState& state =
        add((row.has(Hidden) ? ZrString(L"*") : ZrString()) + row.name, type, storageOf(row.home), typeFlags);
    state.isReadOnly = row.has(ReadOnly);
    state.secondary = secondaryOf(row);
    state.standard = firstValueOf(row, type);
    state.hasRange = type == RTSHORT;
    // An open end arrives as INT_MIN or INT_MAX and is cut to what a short can hold, so a row
    // without limits gets -32768 to 32767. The range counts only where hasRange is set.
    state.range = {std::max<int>(row.least, SHRT_MIN), std::min<int>(row.greatest, SHRT_MAX)};
}

Variables::Variables()
{
    for (const VariableRow& row : variableRows())
        if (row.has(VariableFlag::Dictionary))
            add(row);
    const auto plain = [](const ZrString& text) { return text[0] == L'*' ? text.c_str() + 1 : text.c_str(); };
    // Sorted just this once: names that addVariable appends later stay at the end, in the order
    // they came.
    std::sort(names.begin(), names.end(), [plain](const ZrString& a, const ZrString& b) {
        return zr::compareFolded(plain(a), plain(b)) <
               0; // hidden names stand where they would without their star
    });
}

// What a reader gets: the value as seen, or nothing.
template <class T, class Read> T read(const ZrRxVariable* variable, T otherwise, Read take)
{
    return variable ? take(variable->state().seen(), otherwise) : otherwise;
}

double numberOf(const VariableValue& value, double otherwise)
{
    // number() reads the real member for whatever is neither short nor long, so texts and points
    // must be turned away before it is called.
    return value.isNumber() ? value.number() : otherwise;
}

// In the program's own name, which may set what is read-only for users.
const void* program()
{
    return &variables();
}

ZrRxVariable* find(const wchar_t* name)
{
    return ZrRxVariablesDictionary::get()->getVariable(name);
}

bool set(ZrRxVariable* variable, const resbuf& value)
{
    return variable && variable->setValue(value, program()) == Zorv::eOk;
}

} // namespace

ZrRxVariablesDictionary* ZrRxVariablesDictionary::get()
{
    static ZrRxVariablesDictionary dictionary;
    return &dictionary;
}

// Nearly all names stand in the code: each time at the same place, and written alike.
ZrRxVariable* ZrRxVariablesDictionary::getVariable(const wchar_t* name) const
{
    struct Asked {
        const wchar_t* place = nullptr;
        ZrRxVariable* variable = nullptr;
    };
    // One table per thread, so it needs no lock. The address picks the slot: with a wchar_t of
    // four bytes, names 2048 bytes apart share one and displace each other, which costs a search
    // but never gives a wrong answer.
    constexpr std::size_t places = 512;
    static thread_local Asked before[places];
    Asked& asked = before[reinterpret_cast<std::uintptr_t>(name) / sizeof(wchar_t) % places];
    // The same address may hold another text by now, as with a buffer that is used again, so the
    // text is compared too. The comparison is exact: a name in other case than the variable's own
    // goes to the map each time. The test for null keeps an unused slot, whose place is null, from
    // matching.
    if (name && asked.place == name && std::wcscmp(asked.variable->state().name.c_str(), name) == 0)
        return asked.variable;
    const auto found = variables().byName.find(name);
    if (found == variables().byName.end())
        return nullptr;
    // Only hits are remembered. A remembered miss would hide a variable that is added later under
    // that name.
    if (name)
        asked = {name, found->second};
    return found->second;
}

const ZrStringArray* ZrRxVariablesDictionary::getAllNames() const
{
    // This is the live list, which grows with addVariable, not a copy.
    return &variables().names;
}

ZrRxVariable* ZrRxVariablesDictionary::addVariable(const wchar_t* name, short primaryType,
                                                   ZrRxVariable::Storage storage, const resbuf& defaultValue)
{
    // Null when the name is missing, empty or already taken; an existing variable is left as it
    // was.
    if (!name || !*name || getVariable(name))
        return nullptr;
    variables().add(name, primaryType, storage, 0).standard = VariableValue(defaultValue);
    return getVariable(name);
}

void ZrRxVariablesDictionary::reset()
{
    for (const auto& [name, variable] : variables().byName) {
        if (variable->storageType() != ZrRxVariable::Profile)
            continue;
        // The borrowed item points into the text of standard. The profile's entry is removed after
        // this call, so whatever setValue may write there goes too.
        variable->setValue(variable->state().standard.borrowed(), program());
        if (zrrxHooks().removeProfileVariable)
            zrrxHooks().removeProfileVariable(name);
    }
}

void ZrRxVariablesDictionary::reread()
{
    for (const auto& [name, variable] : variables().byName) {
        if (variable->storageType() == ZrRxVariable::Profile)
            variable->reread();
    }
}

short ZrRxVariablesDictionary::getInt16(const wchar_t* name, short otherwise)
{
    return getInt16(find(name), otherwise);
}

short ZrRxVariablesDictionary::getInt16(const ZrRxVariable* variable, short otherwise)
{
    // The fallback is widened to double so that it has the type numberOf returns; each short
    // survives that unchanged. A real loses its fraction: 2.7 is read as 2.
    return static_cast<short>(read(variable, static_cast<double>(otherwise), numberOf));
}

bool ZrRxVariablesDictionary::getBool(const wchar_t* name, bool otherwise)
{
    return getBool(find(name), otherwise);
}

bool ZrRxVariablesDictionary::getBool(const ZrRxVariable* variable, bool otherwise)
{
    // The fallback travels as 1.0 or 0.0. Each number but zero counts as true, 0.5 included.
    return read(variable, otherwise ? 1.0 : 0.0, numberOf) != 0.0;
}

double ZrRxVariablesDictionary::getDouble(const wchar_t* name, double otherwise)
{
    return getDouble(find(name), otherwise);
}

double ZrRxVariablesDictionary::getDouble(const ZrRxVariable* variable, double otherwise)
{
    return read(variable, otherwise, numberOf);
}

ZrString ZrRxVariablesDictionary::getString(const wchar_t* name, const wchar_t* otherwise)
{
    return getString(find(name), otherwise);
}

ZrString ZrRxVariablesDictionary::getString(const ZrRxVariable* variable, const wchar_t* otherwise)
{
    const VariableValue* const value = variable ? &variable->state().seen() : nullptr;
    // Numbers aren't turned into text: for a variable of another type the caller gets the
    // fallback.
    return value && value->type() == RTSTR ? value->text() : ZrString(otherwise);
}

bool ZrRxVariablesDictionary::setInt16(const wchar_t* name, short value)
{
    return setInt16(find(name), value);
}

bool ZrRxVariablesDictionary::setInt16(ZrRxVariable* variable, short value)
{
    return set(variable, item(value));
}

bool ZrRxVariablesDictionary::setDouble(const wchar_t* name, double value)
{
    return setDouble(find(name), value);
}

bool ZrRxVariablesDictionary::setDouble(ZrRxVariable* variable, double value)
{
    return set(variable, item(value));
}

bool ZrRxVariablesDictionary::setString(const wchar_t* name, const wchar_t* value)
{
    return setString(find(name), value);
}

bool ZrRxVariablesDictionary::setString(ZrRxVariable* variable, const wchar_t* value)
{
    return set(variable, item(value));
}
