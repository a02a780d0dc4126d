// What a viewport shows, for all who look under the pointer: clicks, windows, snaps, faces to draw on. What
// isn't seen isn't touched.
#pragma once

#include <vector>

#include "database/stub.h"
#include "geometry/points.h"

class ZrDbEntity;
class ZrViewport;

// Why a viewport doesn't show an object, wherever the view is.
enum class Unseen { No, LayerFrozen, LayerOff, Invisible, OtherScale, CutAway };
Unseen whyUnseen(const ZrViewport& viewport, const ZrDbEntity& entity);
// Neither it nor its layer is hidden; it may lie outside of the view, behind something, or be cut away.
bool isSwitchedOn(const ZrViewport& viewport, const ZrDbEntity& entity);
bool showsLinesOf(const ZrViewport& viewport, const ZrDbStub* entity);
bool isShown(const ZrViewport& viewport, const ZrDbStub* entity); // by its lines, or by faces alone
// All its faces are seen exactly from the side. Where they have no edges, nobody sees it.
bool isOnEdge(const ZrViewport& viewport, const ZrDbStub* entity);
// Objects whose graphics lie round a place of the picture; the last one on top.
std::vector<ZrDbStub*> shownAround(const ZrViewport& viewport, const ZrGePoint3d& display);
