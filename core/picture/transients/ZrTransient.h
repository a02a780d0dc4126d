// Drawables that belong to no drawing: rubber bands, marks, frames. Whoever makes one shows it with
// AddTransient (gizmos/transient_calls.h); when it ends, its picture goes.
#pragma once

#include "geometry/points.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiWorldDraw.h"
#include "transients/ZrVqInCanvasControl.h"

class ZrCompoundTransient;

class ZrTransient : public ZrGiDrawable, public ZrVqInCanvasControlAdaptor
{
    ZR_RX_MEMBERS(ZrTransient)

public:
    ZrTransient() = default;
    ~ZrTransient() override;

    // Whether it is drawn is up to the compound that it is part of.
    bool isEnabled() const { return m_isEnabled; }
    void enable(bool enabled) { m_isEnabled = enabled; }
    bool toggle() { return m_isEnabled = !m_isEnabled; }

    virtual bool isValidGsMarker(long long) const { return true; }
    long long viewportId() const override; // display index of the viewport that is current now

protected:
    bool subWorldDraw(ZrGiWorldDraw*) override { return false; } // each viewport gets a picture of its own

private:
    bool m_isEnabled = true;
};

// Draws in pixels of each viewport, from its lower left corner, with lines as thin as can be.
class ZrDcTransient : public ZrTransient
{
    ZR_RX_MEMBERS(ZrDcTransient)

public:
    // In other units, or from another place. Parts of a compound follow the outermost one.
    void setPosition(ZrGiPositionTransformBehavior behavior, const ZrGePoint2d& offset);
    const ZrCompoundTransient* parent() const { return m_parent; }
    void drawAlone(ZrGiViewportDraw* draw); // without the other parts of its compound

protected:
    virtual void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) = 0;
    void subViewportDraw(ZrGiViewportDraw* draw) override;

    // While the first one lives, coordinates are those of the outermost compound.
    class PositionScope
    {
    public:
        PositionScope(ZrDcTransient& transient, ZrGiViewportGeometry& geometry);
        ~PositionScope();
        PositionScope(const PositionScope&) = delete;
        PositionScope& operator=(const PositionScope&) = delete;

    private:
        ZrDcTransient& m_outermost;
        ZrGiViewportGeometry* m_geometry; // null: another scope has placed it
    };

private:
    friend class ZrCompoundTransient;
    ZrGiPositionTransformBehavior m_behavior = kPositionOnScreen;
    ZrGePoint2d m_offset;
    ZrCompoundTransient* m_parent = nullptr;
    bool m_isPlaced = false; // of an outermost one

    ZrDcTransient& outermost();
};
