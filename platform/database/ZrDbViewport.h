// A window on a sheet of paper space that shows model space.
#pragma once

#include "database/ZrDbEntity.h"

class ZrDbViewport : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbViewport)

public:
    // The order counts: plotAsRaster takes every value from kRendered on as raster, so a new type
    // must be placed with that in mind.
    enum ShadePlotType : int {
        kAsDisplayed = 0,
        kWireframe = 1,
        kHidden = 2,
        kRendered = 3,
        kVisualStyle = 4,
        kRenderPreset = 5
    };

    ZrDbViewport();

    // Its place on the sheet.
    ZrGePoint3d centerPoint() const;
    double width() const;
    double height() const;
    Zorv::ErrorStatus setCenterPoint(const ZrGePoint3d& center);
    Zorv::ErrorStatus setWidth(double width); // more than 0
    Zorv::ErrorStatus setHeight(double height);
    int number() const; // 1 is the sheet's own, -1: not active
    Zorv::ErrorStatus setNumber(int number);

    // Its view and its settings.
#define ZR_FIELD(type, getter, setter, initial, ...)                                                         \
    const type& getter() const;                                                                              \
    Zorv::ErrorStatus setter(const type& value);
#include "database/later_viewport_entity_fields.inc"
#include "database/viewport_entity_fields.inc"
#undef ZR_FIELD
    // The calls without arguments here each pass a fixed flag to a setter that takes one, and hand
    // back its status unchanged.
    Zorv::ErrorStatus setLocked()
    {
        return lock(true);
    }
    Zorv::ErrorStatus setUnlocked()
    {
        return lock(false);
    }
    Zorv::ErrorStatus setPerspectiveOff()
    {
        return setPerspectiveEnabled(false);
    }
    Zorv::ErrorStatus setNonRectClipOn(); // eNullId: there is nothing to clip with
    // Turning the clipping off needs no outline, so unlike turning it on this goes straight to the
    // flag.
    Zorv::ErrorStatus setNonRectClipOff()
    {
        return turnNonRectClipOn(false);
    }
    // With 0.02, 50 units of the model take 1 unit of the sheet; with 2, each unit of the model
    // takes 2.
    double customScale() const; // units of the sheet for one of the model
    Zorv::ErrorStatus setCustomScale(double scale);

    // Layers that only this viewport hides.
    const ZrDbObjectIdArray& getFrozenLayerList() const;
    bool isLayerFrozenInViewport(ZrDbObjectId layer) const;
    Zorv::ErrorStatus freezeLayersInViewport(const ZrDbObjectIdArray& layers);
    Zorv::ErrorStatus thawLayersInViewport(const ZrDbObjectIdArray& layers);
    Zorv::ErrorStatus thawAllLayers();

    // How it is printed. Styles and presets need their object.
    int renderMode() const; // as tiles keep it
    Zorv::ErrorStatus setRenderMode(int mode);
    ShadePlotType shadePlot() const;
    ZrDbObjectId shadePlotId() const;
    // The type and its object are set in one call, so that they can't disagree in between. The id
    // may be left out for types that need no object; shadePlot and shadePlotId read the two back.
    Zorv::ErrorStatus setShadePlot(ShadePlotType type, ZrDbObjectId id = {});
    // This and the next two questions are derived from shadePlot and keep nothing of their own. At
    // most one of them is true, and for kAsDisplayed none is, so three times false doesn't mean
    // that the type is unknown.
    bool plotWireframe() const
    {
        return shadePlot() == kWireframe;
    }
    bool hiddenLinesRemoved() const
    {
        return shadePlot() == kHidden;
    }
    bool plotAsRaster() const
    {
        // kRendered, kVisualStyle and kRenderPreset (3, 4 and 5) answer true; kHidden, which is 2,
        // answers false.
        return shadePlot() >= kRendered;
    }

protected:
    // The argument is the object that has changed, not this viewport.
    void watchedModified(const ZrDbObject* object) override; // its outline
    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override; // its border
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    // The curves are handed over in unique pointers, so they belong to the caller, who may keep or
    // change them.
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override; // centre, corners
    // Indices count the points in the order in which subGetGripPoints lists them, so a change of
    // order there has to be made here too.
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override; // corners
    // These indices count the points of subGetStretchPoints, which has no centre. The same number
    // can therefore mean another point here than among the grips.
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                        const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                        ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                        const ZrGeMatrix3d& insertion) const override;
};
