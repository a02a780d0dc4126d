// Answers for a variable in place of its stored value, which stays.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"

// Lets an object registered under a variable's name supply that variable's value. An overrule
// implements getValue, can be switched off, and has reactors for that switch; a suppresser holds
// it back for a scope. The templates reduce a typed overrule to one function: getValue prepares a
// buffer, subGetValue fills it, and only a success reaches the caller.
class ZrRxVariableOverrule;

class ZrRxVariableOverruleReactor
{
public:
    virtual ~ZrRxVariableOverruleReactor() = default;
    virtual void overruleEnabled(const ZrRxVariableOverrule*) {}
    virtual void overruleDisabled(const ZrRxVariableOverrule*) {}
};

class ZrRxVariableOverrule
{
public:
    // Does not unregister. The registration only borrows the overrule, so its owner ends it before
    // deleting the object.
    virtual ~ZrRxVariableOverrule() = default;
    virtual Zorv::ErrorStatus getValue(resbuf& value) const = 0; // other than 0: the stored value holds

    bool isEnabled() const { return m_isEnabled; }
    void setEnabled(bool enabled);
    void addReactor(ZrRxVariableOverruleReactor* reactor);
    void removeReactor(ZrRxVariableOverruleReactor* reactor);

private:
    bool m_isEnabled = true;
    ZrArray<ZrRxVariableOverruleReactor*> m_reactors;
};

// One a name. They don't own the overrule.
void zrrxRegisterVariableOverrule(const wchar_t* name, ZrRxVariableOverrule* overrule);
void zrrxUnregisterVariableOverrule(const wchar_t* name);

// While it lives, the variable gives its stored value. Nests.
class ZrRxVariableOverruleSuppresser
{
public:
    explicit ZrRxVariableOverruleSuppresser(const wchar_t* name);
    ~ZrRxVariableOverruleSuppresser();
    ZrRxVariableOverruleSuppresser(const ZrRxVariableOverruleSuppresser&) = delete;

private:
    class ZrRxVariable* m_variable;
};

// An overrule of one type writes subGetValue alone.
template <class T, short type> class ZrRxVariableOverruleTemplate : public ZrRxVariableOverrule
{
public:
    Zorv::ErrorStatus getValue(resbuf& value) const override
    {
        // Filled apart from value, so that a failing subGetValue leaves the caller's resbuf
        // untouched. With the short kind, subGetValue writes 3 into own.value.shortValue, and
        // value then gets RTSHORT and 3.
        resbuf own{nullptr, type, {}};
        const Zorv::ErrorStatus status = subGetValue(*actualResultVariable(own));
        if (status == Zorv::eOk)
            copyVariableResbuf(own, value);
        // Runs after a failure too, so whatever subGetValue left in the buffer must be fit for
        // release.
        release(own);
        return status;
    }

protected:
    virtual T* actualResultVariable(resbuf& value) const = 0;
    virtual Zorv::ErrorStatus subGetValue(T& value) const = 0;
    // Assigns the whole resbuf, pointers included. A type whose release frees something needs a
    // deep copy here, or the caller would be left with a freed pointer.
    virtual void copyVariableResbuf(const resbuf& from, resbuf& to) const { to = from; }
    virtual void release(resbuf&) const {}
};

class ZrRxVariableOverruleShort : public ZrRxVariableOverruleTemplate<short, RTSHORT>
{
protected:
    short* actualResultVariable(resbuf& value) const override { return &value.value.shortValue; }
};

class ZrRxVariableOverruleReal : public ZrRxVariableOverruleTemplate<double, RTREAL>
{
protected:
    double* actualResultVariable(resbuf& value) const override { return &value.value.realValue; }
};

// Texts come from malloc.
class ZrRxVariableOverruleStr : public ZrRxVariableOverruleTemplate<wchar_t*, RTSTR>
{
protected:
    wchar_t** actualResultVariable(resbuf& value) const override { return &value.value.stringValue; }
    void copyVariableResbuf(const resbuf& from, resbuf& to) const override;
    void release(resbuf& value) const override;
};
