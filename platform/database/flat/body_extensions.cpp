#include "database/body_extensions.h"

ZR_RX_CLASS(ZrDbCombinePE, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbUnionPE, L"ZrDbCombinePE", nullptr)
ZR_RX_CLASS(ZrDbIntersectPE, L"ZrDbCombinePE", nullptr)
ZR_RX_CLASS(ZrDbSubtractPE, L"ZrDbCombinePE", nullptr)
ZR_RX_CLASS(ZrDbSlicePE, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbImprintPE, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbComputeVolumePE, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrDbComputeAreaPE, L"ZrRxObject", nullptr)

// Modules ask for them before anybody else does.
[[maybe_unused]] static const bool registered = [] {
    for (ZrRxClass* (*const init)() :
         {ZrDbUnionPE::rxInit, ZrDbIntersectPE::rxInit, ZrDbSubtractPE::rxInit, ZrDbSlicePE::rxInit,
          ZrDbImprintPE::rxInit, ZrDbComputeVolumePE::rxInit, ZrDbComputeAreaPE::rxInit})
        init();
    return true;
}();
