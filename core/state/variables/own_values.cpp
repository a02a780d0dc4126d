// Variables that nobody else keeps: for the program, for a document, or in the profile's section "Variables".
#include <cwchar>
#include <unordered_map>

#include "application/ZrDocGlobals.h"
#include "database/classic_lists.h"
#include "pal/Settings.h"
#include "runtime/hooks.h"
#include "settings/preferences.h"
#include "variables/private/set_value.h"
#include "variables/value_places.h"

namespace
{
// Values stay where they are: undo remembers their places.
struct OwnValues {
    // The key is the address of the variable's row. An unordered_map leaves its elements in place
    // when it grows, so pointers to values hold as long as nothing is erased.
    std::unordered_map<const asymb*, SysvarValue> values;
};

SysvarValue firstValueOf(const asymb& variable)
{
    // The row has one number for both kinds: 2.5 becomes the real 2.5 and the whole number 2.
    const auto& [number, text, point] = variableRow(variable.name).first;
    return {number, {point[0], point[1], point[2]}, static_cast<int>(number), text};
}

SysvarValue valueInProfile(const asymb& variable)
{
    SysvarValue value = firstValueOf(variable);
    resbuf stored;
    // The first value fills the buffer only to give it the right type. A text that this made is
    // let go before the hook gets the buffer.
    toResbuf(variable.type, value, stored); // its type is asked for
    if (stored.restype == RTSTR)
        zrutDelString(stored.value.stringValue);
    const auto read = zrrxHooks().readProfileVariable;
    // Without a hook, or when the profile has nothing to give, the first value holds.
    if (!read || !read(variable.name, stored))
        return value;
    fromResbuf(variable.type, stored, value);
    if (stored.restype == RTSTR)
        std::free(stored.value.stringValue);
    return value;
}

void writeToProfile(const asymb& variable, const SysvarValue& value)
{
    resbuf stored;
    toResbuf(variable.type, value, stored);
    // Without a hook the value lives on in memory only, but the text in the buffer must be let go
    // all the same.
    if (const auto write = zrrxHooks().writeProfileVariable)
        write(variable.name, stored);
    if (stored.restype == RTSTR)
        zrutDelString(stored.value.stringValue);
}

// Another profile brings its own.
OwnValues& valuesOfProfile()
{
    static OwnValues own;
    static ZrString profile;
    const wchar_t* const current = Quenlark::Zorvexa::PAL::Settings::Roots::currentProfileName();
    if (profile != current) {
        profile = current;
        // Only values that were asked for before are read again; others are read when ownValue()
        // first needs them. They are assigned in place, so their addresses stay good across
        // profiles.
        for (auto& [variable, value] : own.values)
            value = valueInProfile(*variable);
    }
    return own;
}

SysvarValue* ownValue(const asymb& variable)
{
    static OwnValues ofProgram;
    // The one case without a value: a variable of the document while there is no document. Callers
    // must be ready for null.
    if (variable.home == VariableHome::Document && !GetDocGlobals())
        return nullptr;
    OwnValues& own = variable.home == VariableHome::Document  ? GetDocGlobals()->part<OwnValues>()
                     : variable.home == VariableHome::Profile ? valuesOfProfile()
                                                              : ofProgram;
    // Looked up before emplace, whose arguments would otherwise read the profile at each call.
    if (const auto known = own.values.find(&variable); known != own.values.end())
        return &known->second;
    const bool isOfProfile = variable.home == VariableHome::Profile;
    return &own.values.emplace(&variable, isOfProfile ? valueInProfile(variable) : firstValueOf(variable))
                .first->second;
}

UndoPlace placeOfValue(const asymb& variable)
{
    SysvarValue* const value = ownValue(variable);
    if (!value)
        return {};
    // The place is the member that the type uses. Short and Long share the same whole number, and
    // both kinds of points give all three coordinates. A text has 0 for its size.
    switch (variable.type) {
    case VariableType::Text: return {&value->text, 0};
    case VariableType::Point2d:
    case VariableType::Point3d: return {&value->point, sizeof value->point};
    case VariableType::Short:
    case VariableType::Long: return {&value->number, sizeof value->number};
    default: return {&value->real, sizeof value->real};
    }
}
} // namespace

void keepInProfile(const void* place)
{
    // For callers that know only the address of what changed. It may belong to a preference or to
    // a value kept here, so both are tried.
    UpdatePreferences(place);
    // placeOfValue() finds each of these values in the map already, so nothing is added to it
    // during the loop.
    for (const auto& [variable, value] : valuesOfProfile().values)
        if (placeOfValue(*variable).start == place)
            writeToProfile(*variable, value);
}

const ValuePlace ownPlace{[](const asymb& variable) {
                              return variable.home != VariableHome::Drawing &&
                                     !variable.has(VariableFlag::KeptElsewhere);
                          },
                          [](const asymb& variable, SysvarValue& value) {
                              const SysvarValue* const own = ownValue(variable);
                              if (own)
                                  value = *own;
                              return own != nullptr;
                          },
                          [](const asymb& variable, const SysvarValue& value) {
                              SysvarValue* const own = ownValue(variable);
                              if (own)
                                  *own = value;
                              // Values of the profile are written at once; those of the program
                              // and of documents stay in memory.
                              if (own && variable.home == VariableHome::Profile)
                                  writeToProfile(variable, value);
                              return own != nullptr;
                          },
                          placeOfValue, false};
