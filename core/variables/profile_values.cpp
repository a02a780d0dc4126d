// Variables that the user's profile keeps.
#include "settings/preference_table.h"
#include "variables/private/value_places.h"

namespace
{
// Null if no preference belongs to the variable. The place's first function tests for that, and
// the others rely on it.
RegTblStruct* rowOf(const asymb& variable)
{
    return preferenceOfVariable(variable.name);
}

// Bytes that a value takes up in its storage; 0 for text and other types without a fixed width
// listed here.
int widthOf(RegValType type)
{
    switch (type) {
    case kRegInt8:
    case kRegBool: return 1;
    case kRegInt16: return 2;
    case kRegInt32:
    case kRegLong: return 4;
    default: return 0;
    }
}
} // namespace

// The row decides whether a value travels as text or as a number, not the type of the variable.
// All four functions look the row up anew by name.
const ValuePlace preferencePlace{[](const asymb& variable) { return rowOf(variable) != nullptr; },
                                 [](const asymb& variable, SysvarValue& value) {
                                     const RegTblStruct& row = *rowOf(variable);
                                     if (row.isText())
                                         value.text = row.value<ZrString>();
                                     else
                                         value.number = static_cast<int>(numberOf(row));
                                     return true;
                                 },
                                 [](const asymb& variable, const SysvarValue& value) {
                                     RegTblStruct& row = *rowOf(variable);
                                     if (row.isText())
                                         row.value<ZrString>() = value.text;
                                     else
                                         setNumber(row, value.number);
                                     // Gets only the address of the storage, so the new value has
                                     // to be in the row by now.
                                     UpdatePreferences(row.storage);
                                     return true;
                                 },
                                 [](const asymb& variable) {
                                     // Tells where the value lies and how many bytes it has, 2 for
                                     // a kRegInt16.
                                     const RegTblStruct& row = *rowOf(variable);
                                     return UndoPlace{row.storage, widthOf(row.type)};
                                 },
                                 false};
