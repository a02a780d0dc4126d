// All that can be drawn, from entities and blocks to cursor glyphs. It holds no data: a million entities
// would pay for it.
#pragma once

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxClass.h"

class ZrDbExtents;
class ZrGiDrawableTraits;
class ZrGiViewportDraw;
class ZrGiWorldDraw;

class ZrGiDrawable;

class ZrGiDrawableIterator
{
public:
    virtual ~ZrGiDrawableIterator() = default;
    virtual void start() = 0;
    virtual bool done() const = 0;
    virtual ZrGiDrawable* drawable() const = 0;
    virtual void step() = 0;
};

class ZrGiDrawable : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGiDrawable)

public:
    unsigned setAttributes(ZrGiDrawableTraits* traits); // bits of ZrGiAttribute
    bool worldDraw(ZrGiWorldDraw* draw);                // true: nothing more to draw for single views
    void viewportDraw(ZrGiViewportDraw* draw);
    unsigned viewportDrawLogicalFlags(ZrGiViewportDraw* draw);

    virtual bool isPersistent() const { return false; } // lives in a drawing
    virtual ZrDbObjectId id() const { return {}; }
    virtual int drawableType() const { return 0; }
    virtual bool RolloverHit(long long, unsigned, bool) { return false; }
    virtual bool bounds(ZrDbExtents&) const { return false; }
    virtual void setDrawStream(void*) {}
    virtual void* drawStream() const { return nullptr; }

protected:
    friend class ZrGiDrawableOverrule; // calls what it doesn't change
    virtual unsigned subSetAttributes(ZrGiDrawableTraits* traits);
    virtual bool subWorldDraw(ZrGiWorldDraw* draw);
    virtual void subViewportDraw(ZrGiViewportDraw* draw);
    virtual unsigned subViewportDrawLogicalFlags(ZrGiViewportDraw* draw);
};
