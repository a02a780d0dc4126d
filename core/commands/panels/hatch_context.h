// The look of hatches and gradients, for panels that are shown while HATCH runs. Its members read and write
// the variables that begin with HP and GF.
#pragma once

#include "database/ZrDbHatch.h"
#include "panels/ZrDiContext.h"

enum class ZrHatchFilledType : int { Pattern, Solid, Gradient, UserDefined };
enum class HatchGradientNameEnum : int {}; // one less than GFNAME

class ZrDiHatchCreationContext : public ZrDiContext
{
    ZR_RX_MEMBERS(ZrDiHatchCreationContext)

protected:
    bool subIsActive() const override;
    int subPriority() const override { return 40; }
};

class ZrDiGradientCreationContext : public ZrDiHatchCreationContext
{
    ZR_RX_MEMBERS(ZrDiGradientCreationContext)

protected:
    bool subIsActive() const override;
};

// While it lives panels may show them.
class HatchCreationScope
{
public:
    explicit HatchCreationScope(bool isShown);
    ~HatchCreationScope();
    HatchCreationScope(const HatchCreationScope&) = delete;
};

template <> ZrRxValueType* ZrRxValueType::Desc<ZrHatchFilledType>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<HatchGradientNameEnum>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<ZrDbHatch::HatchStyle>::make();
template <> ZrRxValueType* ZrRxValueType::Desc<ZrDbHatch::HatchPatternType>::make();
