// The view that a drawable is drawn for, as far as its shape may depend on it.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxClass.h"

class ZrGeMatrix3d;
class ZrGiContextualColors2;

class ZrGiViewport : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGiViewport)

public:
    virtual void getModelToEyeTransform(ZrGeMatrix3d& matrix) const = 0;
    virtual void getEyeToModelTransform(ZrGeMatrix3d& matrix) const = 0;
    virtual void getWorldToEyeTransform(ZrGeMatrix3d& matrix) const = 0;
    virtual void getEyeToWorldTransform(ZrGeMatrix3d& matrix) const = 0;
    virtual bool isPerspective() const = 0;
    virtual bool doPerspective(ZrGePoint3d& point) const = 0;
    virtual bool doInversePerspective(ZrGePoint3d& point) const = 0;
    // Pixels in a square of one drawing unit there, along x and y.
    virtual void getNumPixelsInUnitSquare(const ZrGePoint3d& at, ZrGePoint2d& pixels, bool = true) const = 0;
    virtual void getCameraLocation(ZrGePoint3d& point) const = 0;
    virtual void getCameraTarget(ZrGePoint3d& point) const = 0;
    virtual void getCameraUpVector(ZrGeVector3d& up) const = 0;
    virtual long long viewportId() const = 0;
    virtual short zorvWindowId() const = 0;
    virtual void getViewportDcCorners(ZrGePoint2d& lowerLeft, ZrGePoint2d& upperRight) const = 0;
    virtual bool getFrontAndBackClipValues(bool& front, bool& back, double& frontValue,
                                           double& backValue) const = 0;
    struct DepthCut {
        ZrGePoint3d point;
        ZrGeVector3d towardsSeen; // across the plane, 1 long
    };
    // In the world. Perspective alone cuts nothing that anybody wants to see.
    virtual std::vector<DepthCut> depthCuts() const { return {}; }
    virtual double linetypeScaleMultiplier() const = 0;
    virtual double linetypeGenerationCriteria() const = 0;
    virtual bool layerVisible(const ZrDbObjectId& layer) const = 0;
    virtual ZrGeVector3d viewDir() const = 0;
    virtual const ZrGiContextualColors2* contextualColors() const { return nullptr; }
};
