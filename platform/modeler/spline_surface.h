// Surfaces that the user bends by their control points.
#pragma once

#include "modeler/spline_net.h"
#include "modeler/surface.h"

class ZrDbNurbSurface : public ZrDbSurface
{
    ZR_RX_MEMBERS(ZrDbNurbSurface)

public:
    // One for each face of a solid or surface, with its properties. Empty: it can't be done.
    static std::vector<std::unique_ptr<ZrDbNurbSurface>> createFrom(const ZrDbShapedEntity& body);

    std::optional<zr::SplineNet> net() const;
    // Where the surface ends stays as it is. eNoSuchShape: the net makes no surface.
    Zorv::ErrorStatus setNet(const zr::SplineNet& net);
    Zorv::ErrorStatus rebuild(const zr::NetSize& u, const zr::NetSize& v, bool keepsBorder);
    Zorv::ErrorStatus getParameterOfPoint(const ZrGePoint3d& point, double (&uv)[2]) const;

    // The lines between its control points. While they are seen each point has a grip.
    bool showsHull() const;
    Zorv::ErrorStatus showHull(bool shows);

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
};
