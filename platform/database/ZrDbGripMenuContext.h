// What an object offers in the menu of its grips: members that are shown, ticked, chosen and called.
#pragma once

#include "runtime/ZrRxMember.h"

class ZrDbGripMenuContext : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbGripMenuContext)

public:
    // Those of its class and the parents, farthest parent first, unless a class offers others. Null: no menu.
    virtual std::unique_ptr<ZrRxMemberIterator> newMemberIterator() const;

    virtual Zorv::ErrorStatus getValue(const ZrRxProperty& property, ZrRxValue& value) const;
    virtual Zorv::ErrorStatus setValue(const ZrRxProperty& property, const ZrRxValue& value);
    virtual Zorv::ErrorStatus invoke(const ZrRxMethod& method, ZrRxValue& argument);

    virtual bool isDisabled(const ZrRxProperty& property) const;
    virtual bool isDisabled(const ZrRxMethod& method, const ZrRxValue& argument) const;
};
