// What drawables ask about the viewport that is current: each answer is worked out when it is asked for.
#pragma once

#include <vector>

#include "gi/ZrGiViewport.h"

class ZrViewport;

class ZrGiViewportImp : public ZrGiViewport
{
public:
    ZrGiViewportImp();

    // Viewports have numbers here that stay theirs; the sheet of a layout has 0.
    bool addViewId(const ZrViewport* viewport);
    bool removeViewId(const ZrViewport* viewport);
    bool isValidId(int id) const;
    unsigned sequenceNumber() const { return m_removed; } // changes when a number has lost its viewport

    void getModelToEyeTransform(ZrGeMatrix3d& matrix) const override;
    void getEyeToModelTransform(ZrGeMatrix3d& matrix) const override;
    void getWorldToEyeTransform(ZrGeMatrix3d& matrix) const override;
    void getEyeToWorldTransform(ZrGeMatrix3d& matrix) const override;
    bool isPerspective() const override;
    bool doPerspective(ZrGePoint3d& point) const override;
    bool doInversePerspective(ZrGePoint3d& point) const override;
    void getNumPixelsInUnitSquare(const ZrGePoint3d& at, ZrGePoint2d& pixels, bool) const override;
    void getCameraLocation(ZrGePoint3d& point) const override;
    void getCameraTarget(ZrGePoint3d& point) const override;
    void getCameraUpVector(ZrGeVector3d& up) const override;
    long long viewportId() const override;
    short zorvWindowId() const override;
    void getViewportDcCorners(ZrGePoint2d& lowerLeft, ZrGePoint2d& upperRight) const override;
    bool getFrontAndBackClipValues(bool& front, bool& back, double& frontValue,
                                   double& backValue) const override;
    std::vector<DepthCut> depthCuts() const override;
    double linetypeScaleMultiplier() const override;
    double linetypeGenerationCriteria() const override;
    bool layerVisible(const ZrDbObjectId& layer) const override;
    ZrGeVector3d viewDir() const override;
    const ZrGiContextualColors2* contextualColors() const override;

private:
    std::vector<const ZrViewport*> m_views;
    unsigned m_removed = 0;
};
