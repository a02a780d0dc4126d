// What the drawing covers in the current viewport.
#pragma once

#include <functional>
#include <optional>

#include "regeneration/shown_extents.h"
#include "viewports/view_scale.h"

#include "database/ZrDbExtents.h"

class SSet;
class ViewChange;
struct xtstruc;

// What a command of the document draws and hasn't added yet: who looks at all of the drawing sees it, too.
struct UnfinishedShape {
    std::function<ZrDbExtents()> extents; // worked out when somebody looks; null: there is none
};

// Layers that are frozen don't count. Empty: there is nothing.
std::optional<DisplayRect> extentsOfSpace(); // EXTMIN and EXTMAX follow
bool set_extents_fast(bool paper);           // they alone. False: only a regeneration can tell
xtstruc shownExtents(bool paper);            // without what is hidden
xtstruc plottedExtents();                    // of the model, nor with layers that aren't plotted
// Of the model, as close round what is drawn as it fits, also in perspective. Nothing: the extents tell.
std::optional<DisplayRect> drawnInSlantingView(Medium medium);
xtstruc presentExtents(bool paper);         // of the drawing; what is gone doesn't count
ZrDbExtents extentsOf(const SSet& objects); // as far as they are seen
std::optional<DisplayRect> boxInView(const ZrDbExtents& extents); // how a box in the world looks there
bool isInWindow(const DisplayRect& area);                         // of the current viewport, at least in part
bool isLookedAt(const DisplayRect& area);                         // and larger than a dot there
DisplayRect limitsInView();

void showAll(const ZrDbExtents& box); // in the current viewport, with a margin. Not if it is empty
void showDrawing(bool withLimits);    // all that is drawn
void fitDrawing(ViewChange& change);  // all of it, in the view that is to be shown
