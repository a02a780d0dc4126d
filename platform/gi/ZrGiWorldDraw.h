// What a drawable is handed to draw with: once for all views, or once for each.
#pragma once

#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiSubEntityTraits.h"

class ZrGiContext;
class ZrGiViewport;

class ZrGiCommonDraw : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGiCommonDraw)

public:
    virtual ZrGiRegenType regenType() const = 0;
    virtual bool regenAbort() const = 0; // the user lost patience: stop soon
    virtual ZrGiSubEntityTraits& subEntityTraits() const = 0;
    virtual ZrGiGeometry* rawGeometry() const = 0;
    virtual bool isDragging() const = 0;
    virtual double deviation(ZrGiDeviationType type, const ZrGePoint3d& at) const = 0;
    virtual unsigned numberOfIsolines() const = 0;
    virtual ZrGiContext* context() = 0;
    virtual bool secondaryCall() const { return false; }
};

// Faces are wanted, to see what they hide or to shade them: they are filled from now on. False: edges are.
inline bool fillsFaces(const ZrGiCommonDraw& draw)
{
    const bool wantsFaces = draw.regenType() == kRegenHide || draw.regenType() == kRegenShade;
    if (wantsFaces)
        draw.subEntityTraits().setFillType(kFilled);
    return wantsFaces;
}

class ZrGiWorldDraw : public ZrGiCommonDraw
{
    ZR_RX_MEMBERS(ZrGiWorldDraw)

public:
    virtual ZrGiWorldGeometry& geometry() const = 0;
};

// In this colour, whatever the traits say. The one of the background hides what lies below.
void fillPolygon(ZrGiWorldDraw& draw, unsigned count, const ZrGePoint3d* corners,
                 const ZrCmEntityColor& colour);
ZrCmEntityColor backgroundColour(); // wherever the drawing is seen

class ZrGiViewportDraw : public ZrGiCommonDraw
{
    ZR_RX_MEMBERS(ZrGiViewportDraw)

public:
    virtual ZrGiViewport& viewport() const = 0;
    virtual ZrGiViewportGeometry& geometry() const = 0;
    virtual unsigned sequenceNumber() const = 0;
    virtual bool isValidId(unsigned long long id) const = 0;
    virtual ZrDbObjectId viewportObjectId() const = 0;
};
