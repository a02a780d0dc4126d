// The one registry behind registry.h. Made when first needed, never destroyed: classes and services of other
// libraries may still leave it while the program ends.
#pragma once

#include "runtime/ZrRxDictionary.h"
#include "runtime/ZrRxKernel.h"

struct ZrRxSystem {
    static ZrRxSystem& get();

    ZrRxDictionary root,
        classes{ZrRxDictionary::Owns::No, ZrRxDictionary::Order::Sorted, ZrRxDictionary::Case::Matters};
    ZrRxDictionary services{ZrRxDictionary::Owns::No, ZrRxDictionary::Order::Sorted};
    ZrRxImpKernel* kernel = nullptr;
    bool open = true;
};

class ZrRxImpDynamicLinker;

namespace zr
{
ZrRxImpDynamicLinker& linker();
void registerMemberClasses();
void dropServices(const ZrRxGenHand* module); // objects of its own classes stay its own
} // namespace zr
