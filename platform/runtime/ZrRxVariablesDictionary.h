// All named variables that the core's own table doesn't hold. Names ignore case.
#pragma once

#include "runtime/ZrRxVariable.h"
#include "runtime/ZrStringArray.h"

class ZrRxVariablesDictionary
{
public:
    static ZrRxVariablesDictionary* get();

    ZrRxVariable* getVariable(const wchar_t* name) const; // null when unknown; stays valid
    const ZrStringArray* getAllNames() const;             // the same array each time
    // For modules with variables of their own. Null when the name is taken. Drawings keep theirs. Users type
    // the name once zrediNewSetVar (commandtable/core_commands.h) has made it known.
    ZrRxVariable* addVariable(const wchar_t* name, short primaryType, ZrRxVariable::Storage storage,
                              const resbuf& defaultValue);
    void reset();  // those of the profile back to their defaults
    void reread(); // those of the profile, after another became the current one

    // By name or by variable, with what holds when there is none.
    static short getInt16(const wchar_t* name, short otherwise = 0);
    static short getInt16(const ZrRxVariable* variable, short otherwise = 0);
    static bool getBool(const wchar_t* name, bool otherwise = false);
    static bool getBool(const ZrRxVariable* variable, bool otherwise = false);
    static double getDouble(const wchar_t* name, double otherwise = 0.0);
    static double getDouble(const ZrRxVariable* variable, double otherwise = 0.0);
    static ZrString getString(const wchar_t* name, const wchar_t* otherwise = L"");
    static ZrString getString(const ZrRxVariable* variable, const wchar_t* otherwise = L"");

    // False when there is none, or when it refuses. Set in the program's own name.
    static bool setInt16(const wchar_t* name, short value);
    static bool setInt16(ZrRxVariable* variable, short value);
    static bool setDouble(const wchar_t* name, double value);
    static bool setDouble(ZrRxVariable* variable, double value);
    static bool setString(const wchar_t* name, const wchar_t* value);
    static bool setString(ZrRxVariable* variable, const wchar_t* value);

private:
    ZrRxVariablesDictionary() = default;
};
