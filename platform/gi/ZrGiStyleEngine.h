// Whoever makes objects look different in some viewports: plot styles, for one.
#pragma once

#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

// How an object looks in one viewport. Nothing is by layer or by block here but the weight.
struct ZrGiStyleAttributes {
    static constexpr int ownPattern = 31;

    ZrCmEntityColor color;
    ZrDbObjectId linetype; // null: continuous
    ZrDbObjectId plotStyle;
    ZrDb::LineWeight lineWeight = ZrDb::kDefaultWidth; // default: the object's own
    ZrCmTransparency transparency;                     // by layer: the object's own
    int linePattern = ownPattern;
    int joinStyle = 0, endStyle = 0, fillStyle = 0;
};

class ZrGiStyleEngine
{
public:
    virtual ~ZrGiStyleEngine() = default;

    virtual bool activate(ZrGiContext* context) = 0; // false: it can't be used there
    // Viewports by number, and on a layout by their objects.
    virtual Zorv::ErrorStatus updateViewportStyles(const ZrArray<int>& numbers,
                                                   const ZrArray<ZrDbObjectId>& ids, const wchar_t* name) = 0;
    virtual Zorv::ErrorStatus setupStylesForEntity(int viewport, ZrGiStyleAttributes& attributes,
                                                   const ZrGiDrawableTraits& traits,
                                                   const ZrDbObjectId& layer) = 0;
    virtual float getLinetypeScaleForViewport(int) { return 1; }
};
