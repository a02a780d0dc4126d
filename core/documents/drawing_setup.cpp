/*
 * Shows the current drawing: its spaces are made graphical and the background colour is set before
 * everything is regenerated.
 */
#include "documents/private/drawing_setup.h"

#include "application/current_drawing.h"
#include "coordinates/status_line.h"
#include "layouts/CZrLayoutManager.h"
#include "regeneration/regenerate.h"

void showDrawing(ZrDbDatabase*)
{
    constexpr bool graphical = true;
    zrdbSetCurDwgGraphicalSpaces(graphical);
    CZrLayoutManager::instance()->setupModelOrPaperBackgroundColor();
    tregenall(true, false, true);
    modelupd(1);
}

void markAsNew(ZrDbDatabase*) {}
