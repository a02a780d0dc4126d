// Transients in views in space. A kernel draws models, not segments: each view has one for every place in the
// picture that transients take there.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "gi/ZrGiTransientManager.h"
#include "viewports/graphics_view.h"
#include "viewports/viewport_reactors.h"

class GsTransientManager final : private ZrViewportReactor
{
public:
    using Mode = ZrGiTransientDrawingMode;

    GsTransientManager();
    ~GsTransientManager() override;

    // In these views and in no others. Those that have it are told that it has changed. A child lies where
    // its parent does.
    void show(ZrGiDrawable* drawable, Mode mode, int order, const std::vector<ZrGsView*>& views);
    void showChild(ZrGiDrawable* child, ZrGiDrawable* parent);
    void erase(const ZrGiDrawable* drawable); // it may have ended: only its address counts
    bool containsTransient(const ZrGiDrawable* drawable, const ZrGsView* view) const;
    ZrGsModel* findGsModel(ZrGsView* view, Mode mode, int order) const; // null: nothing was shown there
    ZrGsModel* modelFor(ZrGsView& view, Mode mode, int order);          // null: the view has no such place

    static ZrGsModel::RenderType mapTransientDMtoGsRT(Mode mode, int order);

private:
    struct Place {
        ZrGsView* view;
        ZrGsModel::RenderType type;
        int order;
        auto operator<=>(const Place&) const = default;
    };
    struct Placement {
        ZrGsModel* model;
        ZrGiDrawable* parent;
    };
    std::map<Place, std::unique_ptr<ZrGsModel>> m_models;
    std::map<const ZrGiDrawable*, std::map<ZrGsView*, Placement>> m_placements;

    static void takeOff(const ZrGiDrawable* drawable, ZrGsView& view, const Placement& placement);
    void leave(ZrGsView* view);
    void zrZrViewportViewBeginDestroy(ZrViewport*, ZrGsView* view) override { leave(view); }
};
