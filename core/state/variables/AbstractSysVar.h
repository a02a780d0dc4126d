// Variables for those who list them all: the core's own table and the runtime's dictionary look alike here.
#pragma once

#include <functional>
#include <memory>

#include "runtime/ZrRxVariable.h"
#include "variables/asymb.h"

class AbstractSysVar
{
public:
    virtual ~AbstractSysVar() = default;
    // Null when unknown. Secret ones are found by who asks for them.
    static std::unique_ptr<AbstractSysVar> findSysVar(const wchar_t* name, bool secretToo = false);
    // In the order of their names, the dictionary's last.
    static int count();
    static std::unique_ptr<AbstractSysVar> at(int position);
    static void forEach(const std::function<bool(const AbstractSysVar&)>& visit); // false ends the walk

    virtual ZrString name() const = 0; // "*" marks one that lists leave out
    virtual VariableType type() const = 0;
    virtual unsigned flags() const = 0;    // VariableFlag
    virtual int secondaryType() const = 0; // ZrRxVariable::Secondary
    virtual int typeFlags() const = 0;     // ZrRxVariable::TypeFlag
    virtual int storageType() const = 0;   // ZrRxVariable::Storage
    virtual bool isLocked() const { return false; }
    virtual int least() const = 0;
    virtual int greatest() const = 0;
    virtual bool getValue(SysvarValue& value) const = 0;
    // False: refused; `told`: whyRefused() says why.
    virtual bool setValue(const SysvarValue& value, bool& told) const = 0;

    bool isReadOnly(ZrString* reason = nullptr) const; // now; the reason may stay empty
    // What a situation forbids, for variables that can be set otherwise.
    static bool isReadOnlySpecial(const wchar_t* name, ZrString* reason);
    bool isHidden() const { return name().starts_with(L"*"); }
    bool isSwitch() const { return secondaryType() == ZrRxVariable::Switch; }
    bool isSymbolName() const { return secondaryType() == ZrRxVariable::SymbolName; }
    bool has(unsigned flag) const { return flags() & flag; }
    // Whether a list shows it: hidden ones only for "`*…". The pattern is in capitals.
    bool isListedFor(const ZrString& pattern) const;

protected:
    virtual bool isAlwaysReadOnly(ZrString* reason) const;
};
