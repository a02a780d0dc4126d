// What a drawable may ask of whoever lets it draw.
#pragma once

#include <memory>

#include "geometry/points.h"
#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxClass.h"

class ZrGiContext : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGiContext)

public:
    virtual ZrDbDatabase* database() const = 0;
    virtual bool isPlotGeneration() const = 0;
    virtual bool isBoundaryClipping() const { return false; }
    // Planes cut off what lies before or behind them (ZrGiViewport::depthCuts), in one of the viewports.
    virtual bool isCutInDepth() const { return false; }
    // False: it has to draw a hatch line by line.
    virtual bool supportsFillTrait() const { return false; }
    // A text of an object, at a place of a plane with that normal: hatches leave room for it.
    virtual bool showsText(const ZrGePoint3d& /*place*/, const ZrGeVector3d& /*normal*/,
                           const ZrDbObjectId& /*object*/) const
    {
        return true;
    }
    // An annotation as the view shows it, at its scale or along the sheet. Null: it looks as it is.
    virtual std::shared_ptr<const ZrDbEntity> annotationSeen(const ZrDbObjectId& /*object*/) const
    {
        return nullptr;
    }
    virtual bool showsPictures() const { return supportsFillTrait(); }
    // The file of a picture isn't there: it draws a frame alone.
    virtual void missesPicture(const ZrString& /*name*/) const {}
    // What is drawn now, neither by layer nor by block.
    virtual ZrCmEntityColor effectiveColor() const = 0;
    // What "by block" means there. At the top: the usual weight, and null.
    virtual ZrDb::LineWeight byBlockLineWeight() const = 0;
    virtual ZrDbObjectId byBlockPlotStyleNameId() const = 0;
    virtual ZrDbObjectId byBlockMaterialId() const = 0;
    // The drawing that a reference shows isn't there: nothing of it is drawn.
    virtual void missesReference(const ZrString& /*name*/) const {}
    // The same of a shape.
    virtual void missesShapes(const ZrString& /*file*/) const {}
};
