// For classes of jigs whose sizes come and go while they drag: a protocol extension says when the jig's
// dimData has others than before.
#pragma once

#include "runtime/ZrRxObject.h"

class ZrEdJig;

class ZrEdDynamicDimensionUpdateQuery : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdDynamicDimensionUpdateQuery)

public:
    virtual bool
    dimDataUpdated(ZrEdJig*& jig) = 0; // may put another jig in its place, which outlives the drag
};
