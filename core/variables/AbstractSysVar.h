// Variables for those who list them all: the core's own table and the runtime's dictionary look alike here.
#pragma once

#include <functional>
#include <memory>

#include "variables/asymb.h"

class AbstractSysVar
{
public:
    virtual ~AbstractSysVar() = default;
    // Null when unknown. Secret ones are found by who asks for them.
    static std::unique_ptr<AbstractSysVar> findSysVar(const wchar_t* name, bool secretToo = false);
    // In the order of their names, the dictionary's last. False ends the walk.
    static void forEach(const std::function<bool(const AbstractSysVar&)>& visit);

    virtual ZrString name() const = 0; // "*" marks one that lists leave out
    virtual VariableType type() const = 0;
    virtual unsigned flags() const = 0; // VariableFlag
    virtual bool isSwitch() const { return false; }
    virtual bool isLocked() const { return false; }
    virtual int least() const = 0;
    virtual int greatest() const = 0;
    virtual bool getValue(SysvarValue& value) const = 0;
    // False: refused; `told` when the user has already read why.
    virtual bool setValue(const SysvarValue& value, bool& told) const = 0;

    bool isReadOnly(ZrString* reason = nullptr) const; // now; the reason may stay empty
    bool isHidden() const { return name().starts_with(L"*"); }
    bool has(unsigned flag) const { return flags() & flag; }

protected:
    virtual bool isAlwaysReadOnly(ZrString* reason) const;
};

// Deprecated, and nobody has taken it back into use.
bool isSysvarDeprecated(const AbstractSysVar& variable);

// A value as people read it: in the drawing's units, or by its word.
ZrString edval(const AbstractSysVar& variable, const SysvarValue& value);
ZrString shortened(const ZrString& text); // to 60 characters
