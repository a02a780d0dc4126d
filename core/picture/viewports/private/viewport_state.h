#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "database/ZrDbUcsPlane.h"
#include "viewports/graphics_view.h"
#include "viewports/private/thumbnails.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportContextColors.h"

struct ZrViewport::State {
    explicit State(const ZrViewport& viewport) : contextColours(&viewport) {}

    ViewportSettings settings;
    ViewProjection projection;
    ViewScale scale;
    RegenMarks marks;
    ZrViewportContextColors contextColours;

    int index = -1;
    short number = 1;
    ZrDisplay* display = nullptr;
    int left = 0, bottom = 0, right = 0, top = 0;
    bool isOnScreen = true;
    std::vector<bool> frozenLayers;
    std::optional<ZrDbUcsPlane> ucs;

    // As the entity had them when it was read or written last.
    ViewportSettings entitySettings;
    short entityNumber = 0;
    std::optional<ZrDbUcsPlane> entityUcs;

    std::optional<DisplayRect> clipped; // the part of the view that the sheet shows
    std::unique_ptr<ZrGsView> gsView;
    ZrGsGraphicsKernel* kernel = nullptr; // that made it
    bool isInvisible = false;             // pictures are made of it, nobody sees it

    std::unique_ptr<ViewThumbnails> thumbnails; // made when first asked for

    ZrDbObjectId record;
    ZrDbObjectId entity;
    ZrViewport* next = nullptr;

    DisplayRect window() const
    {
        const pview& view = settings.view;
        return clipped ? *clipped
                       : DisplayRect::around(view.centre, settings.aspectRatio * view.height, view.height);
    }
};
