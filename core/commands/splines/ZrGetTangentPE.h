// An extension by which objects of a module say in which direction a spline leaves them.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbEntity;

class ZrGetTangentPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGetTangentPE)

public:
    // As getTangentFromEntity has it.
    virtual Zorv::ErrorStatus getTangent(const ZrDbEntity& entity, const ZrGePoint3d& snapPoint, bool isStart,
                                         bool isPerpendicular, const ZrGePoint3d& basePoint,
                                         ZrGeVector3d& tangent) = 0;
};
