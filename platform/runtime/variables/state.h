#pragma once

#include "runtime/variables/value.h"
#include "runtime/ZrRxVariable.h"

#include <vector>

class ZrRxVariableOverrule;

struct ZrRxVariableState {
    ZrString name;
    short type = RTSHORT;
    int secondary = 0, typeFlags = 0, storage = ZrRxVariable::ThisRun;
    bool hasRange = false, isReadOnly = false, isLocked = false;
    ZrRxVariable::Range range{};

    VariableValue standard; // what holds until somebody sets it
    mutable VariableValue value;
    mutable bool isRead = false; // from the profile

    std::vector<ZrRxVariableReactor*> reactors;
    int quiet = 0; // scopes that silence them

    ZrRxVariableOverrule* overrule = nullptr;
    int suppressed = 0;                // scopes that bypass it
    mutable bool isOverruling = false; // it is being asked, and may ask for the stored value itself
    mutable VariableValue overruled;   // what it answered last

    const VariableValue& stored() const
    {
        return isRead && storage != ZrRxVariable::Drawing ? value : read();
    }
    bool store(const VariableValue& newValue);
    const VariableValue& seen() const { return overrule ? seenThroughIt() : stored(); }

private:
    const VariableValue& read() const;
    const VariableValue& seenThroughIt() const;
};
