/*
 * Ties a transient's life to its control, and places pictures drawn in pixels. A part of a
 * compound is drawn through its parent, and the whole nest shares one position, that of the
 * outermost compound, whose m_isPlaced flag tells whether it is in force.
 */
#include "transients/ZrTransient.h"

#include "application/current_drawing.h"
#include "transients/ZrCompoundTransient.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrTransient, L"ZrGiDrawable", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcTransient, L"ZrTransient", nullptr)

ZrTransient::~ZrTransient()
{
    // The derived parts are gone by now, so the pointer serves just as a key to find the control.
    ZrVqInCanvasControl::onTransientDestroyed(this);
}

long long ZrTransient::viewportId() const
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? viewport->index() : -1;
}

void ZrDcTransient::setPosition(ZrGiPositionTransformBehavior behavior, const ZrGePoint2d& offset)
{
    m_behavior = behavior;
    m_offset = offset;
}

ZrDcTransient& ZrDcTransient::outermost()
{
    return m_parent ? m_parent->outermost() : *this;
}

// Only the scope that finds the flag unset pushes a transform. With a compound and two parts drawn
// inside its scope, the parts get a null m_geometry, so there is one push and one pop.
ZrDcTransient::PositionScope::PositionScope(ZrDcTransient& transient, ZrGiViewportGeometry& geometry)
    : m_outermost(transient.outermost()), m_geometry(m_outermost.m_isPlaced ? nullptr : &geometry)
{
    if (!m_geometry)
        return;
    geometry.pushPositionTransform(m_outermost.m_behavior, m_outermost.m_offset);
    m_outermost.m_isPlaced = true;
}

ZrDcTransient::PositionScope::~PositionScope()
{
    if (!m_geometry)
        return;
    m_geometry->popModelTransform();
    m_outermost.m_isPlaced = false;
}

void ZrDcTransient::subViewportDraw(ZrGiViewportDraw* draw)
{
    // A part asked to draw by itself leaves it to its compound. While the compound is drawing, the
    // part draws its own share.
    m_parent && !m_parent->isDrawing() ? m_parent->drawForPart(*this, draw) : drawAlone(draw);
}

void ZrDcTransient::drawAlone(ZrGiViewportDraw* draw)
{
    ZrGiSubEntityTraits& traits = draw->subEntityTraits();
    const unsigned flags = traits.drawFlags();
    const PositionScope position(*this, draw->geometry());
    traits.setDrawFlags(flags | ZrGiDrawFlag::Hairline);
    viewportDrawFunc(draw->geometry(), traits);
    traits.setDrawFlags(flags);
}
