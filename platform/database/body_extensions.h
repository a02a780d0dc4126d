// What modules hang on classes of bodies of their own (ZrRxClass::addX), so that the commands for solids take
// these, too. Bodies whose classes share an extension are combined with each other.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "database/ZrDbEntity.h"

class ZrGePlane;

using NewBodies = std::vector<std::unique_ptr<ZrDbEntity>>; // in no drawing yet

// `made` takes the place of both bodies; empty: nothing is left. On another answer than eOk nothing changes.
class ZrDbCombinePE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbCombinePE)

public:
    virtual Zorv::ErrorStatus combine(const ZrDbEntity& first, const ZrDbEntity& second,
                                      NewBodies& made) const = 0;
};
class ZrDbUnionPE : public ZrDbCombinePE
{
    ZR_RX_MEMBERS(ZrDbUnionPE)
};
class ZrDbIntersectPE : public ZrDbCombinePE
{
    ZR_RX_MEMBERS(ZrDbIntersectPE)
};
class ZrDbSubtractPE : public ZrDbCombinePE // the second body from the first
{
    ZR_RX_MEMBERS(ZrDbSubtractPE)
};

// The body, which is open for writing, becomes one piece. ePlaneMisses: it isn't cut.
class ZrDbSlicePE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbSlicePE)

public:
    // What lies where the normal points; the rest, if that is wanted, becomes `others`.
    virtual Zorv::ErrorStatus slice(ZrDbEntity& body, const ZrGePlane& plane, bool keepsBoth,
                                    NewBodies& others) const = 0;
    virtual Zorv::ErrorStatus sliceBySurface(ZrDbEntity& body, const ZrDbEntity& surface,
                                             NewBodies& others) const = 0;
};

// Lines that an object leaves on the faces of the body, which is open for writing.
class ZrDbImprintPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbImprintPE)

public:
    virtual Zorv::ErrorStatus imprint(ZrDbEntity& body, const ZrDbEntity& object) const = 0;
};

// Solids have it, too. Fields show what it tells.
class ZrDbComputeVolumePE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbComputeVolumePE)

public:
    virtual Zorv::ErrorStatus computeVolume(const ZrDbEntity& body, double& volume) const = 0;
};
// Regions and surfaces have it. LIST and fields show what it tells.
class ZrDbComputeAreaPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbComputeAreaPE)

public:
    virtual Zorv::ErrorStatus computeArea(const ZrDbEntity& body, double& area) const = 0;
};
