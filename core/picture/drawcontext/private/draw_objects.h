// What drawables are handed to draw with.
#pragma once

#include "drawcontext/private/geometry.h"
#include "drawcontext/ZrGiViewportImp.h"

// What drawing for the world and for a viewport have in common. Questions about abort and
// deviation go to the context; only the regeneration type and the geometry are held here. The
// context is kept by reference, here and again in the geometry, so it has to outlive both.
template <class Base, class Geometry> class ZrGiDrawImp : public Base
{
public:
    explicit ZrGiDrawImp(ZrGiContextImp& context) : m_context(context), m_geometry(context) {}

    void setRegenType(ZrGiRegenType type) { m_regenType = type; }
    ZrGiRegenType regenType() const override { return m_regenType; }
    bool regenAbort() const override { return m_context.regenAbort(); }
    ZrGiSubEntityTraits& subEntityTraits() const override;
    ZrGiGeometry* rawGeometry() const override { return &m_geometry; }
    bool isDragging() const override { return dragging; }
    double deviation(ZrGiDeviationType type, const ZrGePoint3d& at) const override
    {
        return m_context.deviation(type, at);
    }
    unsigned numberOfIsolines() const override;
    ZrGiContext* context() override { return &m_context; }
    Geometry& geometry() const override { return m_geometry; }

protected:
    ZrGiContextImp& m_context;
    ZrGiRegenType m_regenType = kRegenNotSet;
    // Mutable because the const accessors above hand it out for drawing, which changes things.
    mutable Geometry m_geometry;
};

class ZrGiWorldDrawImp : public ZrGiDrawImp<ZrGiWorldDraw, ZrGiWorldGeometryImp>
{
public:
    using ZrGiDrawImp::ZrGiDrawImp;
};

// Adds the viewport that is drawn into. The sequence number and the check of ids are answered by
// m_viewport, so it has to be set up through viewportImp() before a drawable asks.
class ZrGiViewportDrawImp : public ZrGiDrawImp<ZrGiViewportDraw, ZrGiViewportGeometryImp>
{
public:
    using ZrGiDrawImp::ZrGiDrawImp;

    ZrGiViewport& viewport() const override { return m_viewport; }
    unsigned sequenceNumber() const override { return m_viewport.sequenceNumber(); }
    bool isValidId(unsigned long long id) const override
    {
        return m_viewport.isValidId(static_cast<int>(id));
    }
    ZrDbObjectId viewportObjectId() const override;
    ZrGiViewportImp& viewportImp() { return m_viewport; }

private:
    mutable ZrGiViewportImp m_viewport;
};
