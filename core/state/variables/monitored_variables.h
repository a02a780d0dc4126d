// System variables that somebody watches: what each should be, and what it is.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "database/group_lists.h"
#include "runtime/ZrRxVariable.h"
#include "variables/asymb.h"

class ZrMonitoredSysvar;

class ZrMonitoredSysvarValue
{
public:
    ZrMonitoredSysvarValue() = default; // of a variable that there isn't: equals nothing
    explicit ZrMonitoredSysvarValue(VariableType type) : m_type(type) {}

    std::optional<VariableType> type() const { return m_type; }
    bool isUnknown() const { return !m_type; }
    // Values of different types never are. Texts may differ in capitals.
    bool isEqualTo(const ZrMonitoredSysvarValue& other) const;

    // As users read and type it, in the current drawing's units or others. False: as it was.
    ZrString toString(int units = -1, int precision = -1) const;
    bool setFromString(const ZrString& text);
    // As it is stored: exact, and the same in all drawings. What is no number counts as 0.
    ZrString toStoredString() const;
    void setFromStoredString(const ZrString& text);

    ValueList toResbuf() const; // null when unknown
    bool setFromResbuf(const resbuf& value);

private:
    std::optional<VariableType> m_type;
    SysvarValue m_value;
};

// Where the monitor finds variables. It never asks the core itself, so it works on others too.
class IZrSysvarMonitorBoundaryToCore
{
public:
    virtual ~IZrSysvarMonitorBoundaryToCore() = default;

    // How far the monitor is on: 0 off, 1 on, 2 with a balloon.
    virtual short getSYSMON() const = 0;
    virtual bool setSYSMON(short level) = 0;
    // Has the variable's type also when it can't be read: then it is 0, or empty.
    virtual ZrMonitoredSysvarValue getVar(const ZrString& name) const = 0;
    virtual bool setVar(const ZrString& name, const ZrMonitoredSysvarValue& value) = 0;
    virtual std::optional<ZrRxVariable::Range> getRange(const ZrString& name) const = 0;
    virtual std::vector<ZrMonitoredSysvar> getAllSysvars() = 0; // that can be watched, as they are now
    virtual bool isInputBufferEmpty() const = 0;                // nothing is typed ahead
};

class ZrMonitoredSysvar
{
public:
    ZrMonitoredSysvar(const ZrString& name, const ZrMonitoredSysvarValue& preferred,
                      IZrSysvarMonitorBoundaryToCore& core);

    const ZrString& name() const { return m_name; }
    const ZrMonitoredSysvarValue& prefered_value() const { return m_preferred; }
    bool setPreferedValue(const ZrMonitoredSysvarValue& value); // of the same type
    const std::optional<ZrRxVariable::Range>& range() const { return m_range; }
    bool isValidValue(const ZrMonitoredSysvarValue& value) const; // in its range

    void syncCurrentValue();                                                  // reads it
    const ZrMonitoredSysvarValue& currentValue() const { return m_current; }  // when it was read last
    bool isPreferedValue() const { return m_preferred.isEqualTo(m_current); } // then
    bool resetToPreferedValue();

private:
    ZrString m_name;
    ZrMonitoredSysvarValue m_preferred, m_current;
    std::optional<ZrRxVariable::Range> m_range;
    IZrSysvarMonitorBoundaryToCore* m_core;
};

using ZrMonitoredSysvarGroup = std::map<ZrString, ZrMonitoredSysvar>;
int countingDifference(ZrMonitoredSysvarGroup& variables); // that aren't as they should be; reads them all

// As it is kept from one run to the next.
struct ZrMonitoredSysvarDef {
    ZrString name, value;
};
