/*
 * Keeps dragged copies visible behind their originals. While a WireframeEntities lives, the
 * graphics views show the originals as wireframes; if HIGHLIGHT is on, their faces are also left
 * out and all their lines are drawn in a mode of their own. The destructor takes back both.
 */
#include "dragging/hidden_originals.h"

#include <algorithm>
#include <utility>

#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "regeneration/Output.h"
#include "spaceviews/ShadedCopies.h"
#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/graphics_view.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

namespace
{
bool isVisibleWith(const ZrViewport* viewport, bool surfaces)
{
    constexpr int plainLines = 4;
    // Comparing with the flag serves both questions: with surfaces false, only a viewport of style
    // type 4 passes, with true any other type.
    return viewport->display() && viewport->isOnScreen() &&
           (viewport->getVisualStyleType() != plainLines) == surfaces;
}

void showAsWireframe(ZrDbObjectId entity, bool on)
{
    for (const ZrViewport* const viewport : generationViewports())
        if (viewport->gsView())
            viewport->gsView()->showAsWireframe(entity, on);
}

// Also those that its faces have hidden.
void drawAllLines(const std::vector<ZrDbObjectId>& entities)
{
    constexpr std::size_t most = 500; // among more nobody tells edges apart
    for (ZrViewport* const viewport : generationViewports()) {
        // Above 500 objects this skips every viewport, so no lines are drawn.
        if (entities.size() > most || !viewport->isOnScreen() || !fillsFaces(*viewport))
            continue;
        std::shared_ptr<ShownFaces>& hiding = viewport->regenMarks().faces;
        // The faces are taken out of the viewport's marks while drawing, so they can't hide any
        // lines; the guard puts them back on each way out of this round.
        const ZrScopeGuard putBack([&, before = std::exchange(hiding, nullptr)] { hiding = before; });
        // Narrows the generation list to this viewport, so that the others don't get the lines
        // too.
        const GenerationListScope alone(std::vector{viewport});
        ZrGiContextImp context({.mode = kHighlightDragMode, .asLines = true});
        for (const ZrDbObjectId each : entities)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(each); entity)
                context.draw(&*entity);
    }
}
} // namespace

bool hasViewport(bool withSurfaces)
{
    return std::ranges::any_of(generationViewports(),
                               [=](const ZrViewport* each) { return isVisibleWith(each, withSurfaces); });
}

WireframeEntities::WireframeEntities(std::vector<ZrDbObjectId> entities) : m_entities(std::move(entities))
{
    for (const ZrDbObjectId entity : m_entities)
        showAsWireframe(entity, true);
    if (getSysVarInt(L"HIGHLIGHT"))
        m_gaps.emplace(m_entities);
    // The gaps exist exactly when HIGHLIGHT was on, and the destructor uses them to tell whether
    // there are lines to remove, even if the variable has changed since.
    if (m_gaps)
        drawAllLines(m_entities);
}

WireframeEntities::~WireframeEntities()
{
    for (const ZrDbObjectId entity : m_entities)
        showAsWireframe(entity, false);
    if (ZrDisplay* const display = m_gaps ? ZrDisplay::curDisplay() : nullptr)
        display->RemoveGraphics(kHighlightDragMode);
}
