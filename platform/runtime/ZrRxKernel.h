// Makes containers for those who only know the registry. The caller owns what it gets.
#pragma once

#include "runtime/ZrRxService.h"

class ZrRxDictionary;
class ZrRxSet;

class ZrRxKernel : public ZrRxService
{
    ZR_RX_MEMBERS(ZrRxKernel)

public:
    virtual ZrRxDictionary* newDictionary(int size, bool ownsObjects, bool sorted,
                                          bool ignoresCase) const = 0;
    virtual ZrRxSet* newSet() const = 0;
    virtual ZrRxSet* newReactorList() const = 0;
};

class ZrRxImpKernel : public ZrRxKernel
{
    ZR_RX_MEMBERS(ZrRxImpKernel)

public:
    ZrRxDictionary* newDictionary(int size, bool ownsObjects, bool sorted, bool ignoresCase) const override;
    ZrRxSet* newSet() const override;
    ZrRxSet* newReactorList() const override;
};
