// While nothing but references of other drawings is picked, and none of them is being compared.
#pragma once

#include "panels/ZrDiContext.h"

class ZrDiExternalReferenceContext final : public ZrDiContext
{
    ZR_RX_MEMBERS(ZrDiExternalReferenceContext)

protected:
    bool subIsActive() const override;
    int subPriority() const override { return 18; }
};
