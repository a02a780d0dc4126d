// The places where variables live, but for the drawing's header and the profile.
#include "variables/value_places.h"
#include "application/document_variables.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbAppSystemVariables.h"
#include "database/ZrDbHostApplicationServices.h"
#include "variables/change_of_document.h"
#include "variables/value_rows.h"

namespace
{
// Values of all C++ types that a variable may have, as one.
void take(SysvarValue& to, double value)
{
    to.real = value;
}
void take(SysvarValue& to, const ZrString& value)
{
    to.text = value;
}
void take(SysvarValue& to, ZrDbObjectId)
{
    to.text.clear();
} // shown by a name of its own
template <class T>
requires std::is_integral_v<T>
void take(SysvarValue& to, T value)
{
    to.number = value;
}
void give(const SysvarValue& from, double& value)
{
    value = from.real;
}
template <class T>
requires std::is_integral_v<T>
void give(const SysvarValue& from, T& value)
{
    value = static_cast<T>(from.number);
}

void give(const SysvarValue&, ZrDbObjectId&) {} // no user sets one
} // namespace

// Handlers

const ValuePlace handlerPlace{
    [](const asymb& variable) { return variable.handler != nullptr; },
    [](const asymb& variable, SysvarValue& value) { return variable.handler(false, variable, value); },
    [](const asymb& variable, const SysvarValue& value) {
        SysvarValue copy = value;
        return variable.handler(true, variable, copy);
    },
    nullptr, false};

// Documents

namespace
{
struct DocumentRow {
    const wchar_t* name;
    void (*read)(const ZrDocGlobals& globals, SysvarValue& value);
    Zorv::ErrorStatus (*write)(ZrDocGlobals& globals, const SysvarValue& value);
};

constexpr short asUsersSetIt = SetVariable::Undo | SetVariable::Notices;

const DocumentRow documentRows[] = {
#define ZR_VALUE(variableName, getter, setter, type)                                                         \
    {L"" #variableName,                                                                                      \
     [](const ZrDocGlobals& globals, SysvarValue& value) { take(value, globals.getter()); },                 \
     [](ZrDocGlobals& globals, const SysvarValue& value) {                                                   \
         type given{};                                                                                       \
         give(value, given);                                                                                 \
         return globals.setter(given, asUsersSetIt);                                                         \
     }},
#define ZR_TEXT(variableName, getter, setter)                                                                \
    {L"" #variableName,                                                                                      \
     [](const ZrDocGlobals& globals, SysvarValue& value) { take(value, globals.getter()); },                 \
     [](ZrDocGlobals& globals, const SysvarValue& value) {                                                   \
         return globals.setter(value.text, asUsersSetIt);                                                    \
     }},
#include "application/document_variables.inc"
#undef ZR_VALUE
#undef ZR_TEXT
};
} // namespace

const ValuePlace documentPlace{[](const asymb& variable) { return rowOf(documentRows, variable) != nullptr; },
                               [](const asymb& variable, SysvarValue& value) {
                                   const ZrDocGlobals* globals = GetDocGlobals();
                                   if (globals)
                                       rowOf(documentRows, variable)->read(*globals, value);
                                   return globals != nullptr;
                               },
                               [](const asymb& variable, const SysvarValue& value) {
                                   ZrDocGlobals* globals = GetDocGlobals();
                                   const ChangeOfDocument change(variable.name);
                                   return globals && change.isLocked() &&
                                          rowOf(documentRows, variable)->write(*globals, value) == Zorv::eOk;
                               },
                               nullptr, true};

// The program

namespace
{
struct ProgramRow {
    const wchar_t* name;
    void (*read)(const ZrDbAppSystemVariables& variables, SysvarValue& value);
    Zorv::ErrorStatus (*write)(ZrDbAppSystemVariables& variables, const SysvarValue& value);
};

const ProgramRow programRows[] = {
#define ZR_APP_VARIABLE(variableName, getter, setter, type)                                                  \
    {variableName,                                                                                           \
     [](const ZrDbAppSystemVariables& variables, SysvarValue& value) { take(value, variables.getter()); },   \
     [](ZrDbAppSystemVariables& variables, const SysvarValue& value) {                                       \
         type given{};                                                                                       \
         give(value, given);                                                                                 \
         return variables.setter(given);                                                                     \
     }},
#include "database/app_variables.inc"
#undef ZR_APP_VARIABLE
};

ZrDbAppSystemVariables& programVariables()
{
    return *zrdbHostApplicationServices()->applicationVariables();
}
} // namespace

const ValuePlace programPlace{[](const asymb& variable) { return rowOf(programRows, variable) != nullptr; },
                              [](const asymb& variable, SysvarValue& value) {
                                  rowOf(programRows, variable)->read(programVariables(), value);
                                  return true;
                              },
                              [](const asymb& variable, const SysvarValue& value) {
                                  return rowOf(programRows, variable)->write(programVariables(), value) ==
                                         Zorv::eOk;
                              },
                              nullptr, true};
