/*
 * Holds the state behind ZrViewport's m pointer, shared by its methods across several sources.
 */
#pragma once

#include <vector>

#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

struct ZrViewport::State {
    ViewportSettings settings;
    ViewProjection projection;
    ViewScale scale;
    RegenMarks marks;

    int index = -1;
    short number = 1;
    ZrDisplay* display = nullptr;
    int left = 0, bottom = 0, right = 0, top = 0;
    bool isOnScreen = true;
    std::vector<bool> frozenLayers;

    ZrDbObjectId record;
    ZrViewport* next = nullptr;
    ZrViewport* nextGenerated = nullptr;

    /* The part of the drawing in view. The width isn't stored: a height of 10 and an aspect ratio
       of 2 give 20. */
    DisplayRect window() const
    {
        const pview& view = settings.view;
        return DisplayRect::around(view.centre, settings.aspectRatio * view.height, view.height);
    }
};
