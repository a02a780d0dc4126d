/*
 * Draws a group of children as one transient. The world pass notes which children are complete,
 * and the viewport pass draws the others: first those in world coordinates, then, under one common
 * position, those derived from ZrDcTransient.
 */
#include "transients/ZrCompoundTransient.h"

ZR_RX_QUEUED_CLASS(ZrCompoundTransient, L"ZrDcTransient", zrrxInstantiateClass<ZrCompoundTransient>)

ZR_RX_QUEUED_CLASS(ZrCompoundCustomGripTransient, L"ZrCompoundTransient",
                   zrrxInstantiateClass<ZrCompoundCustomGripTransient>)

ZrCompoundTransient::~ZrCompoundTransient() = default;

void ZrCompoundTransient::addChildTransient(std::unique_ptr<ZrGiDrawable> child)
{
    if (!child)
        return;
    // The type decides the list. A ZrDcTransient also learns its parent, through which a part
    // finds its compound.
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
    // False even if all children are complete, so the viewport pass still follows.
    return false;
}

void ZrCompoundTransient::subViewportDraw(ZrGiViewportDraw* draw)
{
    if (!isEnabled())
        return;
    // Children may change the colour. It is put back after the last one, not between them.
    const ZrCmEntityColor colour = draw->subEntityTraits().trueColor();
    for (const Child& child : m_inWorld)
        if (!child.isComplete)
            child.drawable->viewportDraw(draw);
    drawInPixels(draw);
    draw->subEntityTraits().setTrueColor(colour);
}

void ZrCompoundTransient::drawInPixels(ZrGiViewportDraw* draw)
{
    const PositionScope position(*this, draw->geometry());
    m_isDrawing = true;
    for (const Child& child : m_inPixels)
        if (!child.isComplete)
            child.drawable->viewportDraw(draw);
    m_isDrawing = false;
}

void ZrCompoundTransient::drawForPart(const ZrDcTransient& part, ZrGiViewportDraw* draw)
{
    // With three parts drawn one by one, three calls come in but one pass is made, for the first.
    // The part must belong to this compound, so the list isn't empty.
    if (m_inPixels.front().drawable.get() == &part)
        drawInPixels(draw);
}
