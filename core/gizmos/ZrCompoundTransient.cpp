/*
 * Draws a group of owned transients as one, in two passes. addChildTransient sorts the children
 * into those in world coordinates and those in pixels; subWorldDraw notes which are complete, and
 * subViewportDraw draws the rest for each viewport, pixels last and moved to the position of the
 * compound.
 */
#include "gizmos/ZrCompoundTransient.h"

ZR_RX_QUEUED_CLASS(ZrCompoundTransient, L"ZrDcTransient", zrrxInstantiateClass<ZrCompoundTransient>)

ZrCompoundTransient::~ZrCompoundTransient() = default;

void ZrCompoundTransient::addChildTransient(std::unique_ptr<ZrGiDrawable> child)
{
    if (!child)
        return;
    auto* const inPixels = dynamic_cast<ZrDcTransient*>(child.get());
    if (inPixels)
        inPixels->m_parent = this;
    (inPixels ? m_inPixels : m_inWorld).push_back({std::move(child)});
}

void ZrCompoundTransient::emptyChildTransients()
{
    m_inPixels.clear();
    m_inWorld.clear();
}

std::vector<ZrGiDrawable*> ZrCompoundTransient::getChildTransients() const
{
    std::vector<ZrGiDrawable*> children;
    for (const std::vector<Child>* part : {&m_inWorld, &m_inPixels})
        for (const Child& child : *part)
            children.push_back(child.drawable.get());
    return children;
}

bool ZrCompoundTransient::subWorldDraw(ZrGiWorldDraw* draw)
{
    if (isEnabled())
        for (std::vector<Child>* part : {&m_inWorld, &m_inPixels})
            for (Child& child : *part)
                child.isComplete = child.drawable->worldDraw(draw);
    // False asks for the pass per viewport, where the incomplete children get their turn.
    return false;
}

void ZrCompoundTransient::subViewportDraw(ZrGiViewportDraw* draw)
{
    if (!isEnabled())
        return;
    // Children may change the colour, so it is put back for what is drawn next.
    const ZrCmEntityColor colour = draw->subEntityTraits().trueColor();
    const auto drawAll = [draw](const std::vector<Child>& part) {
        for (const Child& child : part)
            if (!child.isComplete)
                child.drawable->viewportDraw(draw);
    };
    drawAll(m_inWorld);
    // A nested compound is drawn inside the matrix of the outermost one, so a second push would
    // move it twice.
    if (!parent())
        pushPosition(draw->geometry());
    drawAll(m_inPixels);
    if (!parent())
        draw->geometry().popModelTransform();
    draw->subEntityTraits().setTrueColor(colour);
}
