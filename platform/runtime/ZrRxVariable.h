// A setting with a name, a type and listeners. ZrRxVariablesDictionary.h holds them all.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/ZrRxObject.h"
#include "runtime/ZrString.h"

class VariableValue;
class ZrRxVariable;
struct ZrRxVariableState;

class ZrRxVariableChangedEventArgs
{
public:
    ZrRxVariableChangedEventArgs(const resbuf& newValue, const resbuf& oldValue)
        : m_newValue(newValue), m_oldValue(oldValue)
    {
    }

    const resbuf& newValue() const { return m_newValue; }
    const resbuf& oldValue() const { return m_oldValue; }

protected:
    resbuf m_newValue, m_oldValue; // texts are borrowed
};

class ZrRxVariableChangingEventArgs : public ZrRxVariableChangedEventArgs
{
public:
    using ZrRxVariableChangedEventArgs::ZrRxVariableChangedEventArgs;

    void veto(const wchar_t* message = nullptr); // null: whoever refuses has already said why
    void setNewValue(const resbuf& value, void* = nullptr);

    bool isVetoed() const { return m_isVetoed; }
    const ZrString& message() const { return m_message; }

private:
    bool m_isVetoed = false;
    ZrString m_message, m_text;
};

class ZrRxVariableReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxVariableReactor)

public:
    virtual void changing(const ZrRxVariable*, ZrRxVariableChangingEventArgs&) {}
    virtual void changed(const ZrRxVariable*, const ZrRxVariableChangedEventArgs&) {
    } // also for an equal value
};

class ZrRxVariable : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrRxVariable)

public:
    struct Range {
        int minimum, maximum;
    };
    enum Storage : int { ThisRun = 1, Profile = 2, Drawing = 3 };
    enum Secondary : int { Plain = 0, Switch = 1, SymbolName = 2, Number = 3, AngleValue = 5 };
    enum TypeFlag : int { SpacesAllowed = 0x1, DotMeansEmpty = 0x2, Deprecated = 0x10 };

    ZrRxVariable();
    ~ZrRxVariable() override;
    ZrRxVariable(const ZrRxVariable&) = delete;

    const wchar_t* name() const;
    short primaryType() const; // RTREAL, RTSHORT, RTSTR, RT3DPOINT, RTLONG
    int secondaryType() const;
    int typeFlags() const;
    int storageType() const;
    const Range* range() const; // null without one
    bool isReadOnly(ZrString* reason = nullptr) const;
    bool isLocked() const;

    // A text is a copy from malloc, the caller's. An overrule may answer in place of the stored value.
    Zorv::ErrorStatus getValue(resbuf& value) const;
    // The main module may set what is read-only for others. Quietly: nobody is asked or told.
    Zorv::ErrorStatus setValue(const resbuf& value, const void* setter = nullptr,
                               ZrString* errorText = nullptr, bool quietly = false);

    // Told in the order in which they came.
    void addReactor(ZrRxVariableReactor* reactor);
    void removeReactor(ZrRxVariableReactor* reactor);

    void reread(); // another profile is current
    ZrRxVariableState& state() const { return *m_state; }

private:
    void tellChanged(const VariableValue& before, const VariableValue& now) const;

    ZrRxVariableState* m_state;
};

// While it lives, the variable is set without asking or telling anybody.
class ZrRxVariableDisableReactorEvents
{
public:
    explicit ZrRxVariableDisableReactorEvents(ZrRxVariable* variable);
    ~ZrRxVariableDisableReactorEvents();
    ZrRxVariableDisableReactorEvents(const ZrRxVariableDisableReactorEvents&) = delete;

private:
    ZrRxVariable* m_variable;
};

// A variable filled by hand, to describe one that lives elsewhere. The caller's.
ZrRxVariable* zrdbiMakeOldVar();
void zrdbiSetOldImpVar(ZrRxVariable* variable, const wchar_t* name, short primaryType, int secondaryType,
                       int typeFlags, bool isReadOnly, bool isLocked, int storageType, bool hasRange,
                       int minimum, int maximum);
