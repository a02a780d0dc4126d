// While users work on the sheet of a layout and PAPERSPACEVISOR is 1: hosts then mark the sheet, with
// something to click that ends it.
#pragma once

#include "panels/ZrDiContext.h"

class ZrDiPaperSpaceContext final : public ZrDiContext
{
    ZR_RX_MEMBERS(ZrDiPaperSpaceContext)

protected:
    bool subIsActive() const override;
    int subPriority() const override { return 8; }
};
