/*
 * Records which drawable lies in which model of which view. show and showChild place drawables,
 * and modelFor makes a model when a view has none yet for that render type and order. The models
 * are owned here while placements merely point at them, so when a view ends its placements go
 * before its models.
 */
#include "transients/GsTransientManager.h"

#include <algorithm>

#include "transients/transient_modes.h"

using RenderType = ZrGsModel::RenderType;

GsTransientManager::GsTransientManager()
{
    ZrViewportReactorMgr::instance().addReactor(this);
}

GsTransientManager::~GsTransientManager()
{
    ZrViewportReactorMgr::instance().removeReactor(this);
    // leave drops the models of the view it is given, the first one among them, so the map shrinks
    // with each pass.
    while (!m_models.empty())
        leave(m_models.begin()->first.view);
}

RenderType GsTransientManager::mapTransientDMtoGsRT(Mode mode, int order)
{
    constexpr int ofSelection = 2;
    switch (mode) {
    case kTransientAmongObjects: return ZrGsModel::Main;
    case kTransientIn3d: return ZrGsModel::Sprites;
    case kTransientPreview: return ZrGsModel::Direct;
    case kTransientHighlight:
        return order == ofSelection ? ZrGsModel::SelectionHighlight : ZrGsModel::Highlight;
    case kTransientTopmost: return ZrGsModel::Topmost;
    case kTransientFeedback: return ZrGsModel::Contrast;
    default: return ZrGsModel::NoType;
    }
}

ZrGsModel* GsTransientManager::findGsModel(ZrGsView* view, Mode mode, int order) const
{
    // Order 0 is looked up as Usual. modelFor stores a new model under the order as given, so its
    // callers must replace 0 beforehand.
    const auto found =
        m_models.find({view, mapTransientDMtoGsRT(mode, order), order ? order : TransientOrder::Usual});
    return found == m_models.end() ? nullptr : found->second.get();
}

ZrGsModel* GsTransientManager::modelFor(ZrGsView& view, Mode mode, int order)
{
    if (ZrGsModel* const known = findGsModel(&view, mode, order))
        return known;
    const RenderType type = mapTransientDMtoGsRT(mode, order);
    std::unique_ptr<ZrGsModel> made = view.createModel(type, order, !IsSkipSelectionDrawingMode(mode, order));
    // Taken before the move empties made. If the view makes no model, this is null, nothing is
    // stored and the next call asks the view again.
    ZrGsModel* const model = made.get();
    if (made)
        m_models.emplace(Place{&view, type, order}, std::move(made));
    return model;
}

void GsTransientManager::show(ZrGiDrawable* drawable, Mode mode, int order,
                              const std::vector<ZrGsView*>& views)
{
    if (views.empty() && m_placements.empty())
        return;
    auto& placements = m_placements[drawable];
    std::erase_if(placements, [&](const auto& each) {
        const bool isLeft = std::ranges::find(views, each.first) == views.end();
        if (isLeft)
            takeOff(drawable, *each.first, each.second);
        return isLeft;
    });
    for (ZrGsView* const view : views) {
        // A view that already has the drawable keeps it in its present model; mode and order count
        // for new placements.
        if (const auto known = placements.find(view); known != placements.end())
            known->second.model->onModified(drawable, nullptr);
        else if (ZrGsModel* const model = modelFor(*view, mode, order); model && view->add(drawable, *model))
            placements.emplace(view, Placement{model, nullptr});
    }
    // The lookup above made an entry even if no view took the drawable.
    if (placements.empty())
        m_placements.erase(drawable);
}

void GsTransientManager::showChild(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    const auto above = m_placements.find(parent);
    if (above == m_placements.end())
        return;
    // A std::map keeps its iterators when it grows, so above stays valid here.
    auto& placements = m_placements[child];
    for (const auto& [view, placement] : above->second)
        if (placements.emplace(view, Placement{placement.model, parent}).second)
            placement.model->onAdded(child, parent);
        else
            placement.model->onModified(child, parent);
}

void GsTransientManager::takeOff(const ZrGiDrawable* drawable, ZrGsView& view, const Placement& placement)
{
    // Undoes what placed it: a child was announced to the model with onAdded, a root was added
    // through the view.
    if (placement.parent)
        placement.model->onErased(drawable, placement.parent);
    else
        view.erase(drawable, *placement.model);
}

void GsTransientManager::erase(const ZrGiDrawable* drawable)
{
    if (const auto placed = m_placements.extract(drawable))
        for (const auto& [view, placement] : placed.mapped())
            takeOff(drawable, *view, placement);
}

bool GsTransientManager::containsTransient(const ZrGiDrawable* drawable, const ZrGsView* view) const
{
    const auto placed = m_placements.find(drawable);
    return placed != m_placements.end() && placed->second.contains(const_cast<ZrGsView*>(view));
}

// The view ends.
void GsTransientManager::leave(ZrGsView* view)
{
    // Placements first, since their model pointers would dangle after the models are destroyed
    // below. The view gives up each model while it still exists.
    for (auto& [drawable, placements] : m_placements)
        placements.erase(view);
    std::erase_if(m_placements, [](const auto& each) { return each.second.empty(); });
    std::erase_if(m_models, [=](const auto& each) {
        if (each.first.view == view)
            view->removeModel(*each.second);
        return each.first.view == view;
    });
}
