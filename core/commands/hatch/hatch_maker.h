// All hatches come into being here: loops of objects or of traced areas, settings, boundaries that stay, and
// the place in the draw order. Who can't have a hatch is told why.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "database/ZrDbHatch.h"
#include "hatch/hatch_settings.h"

class ZrDbHatchLoop;
class ZrDbPolyline;
class ZrDbRegion;
struct LineOfSight;
struct TracedLoop;

std::unique_ptr<ZrDbHatch> newHatch(); // in the user's plane, without loops
// Of objects that are closed, and of those that close together; others count for nothing.
void addLoopsOf(const ZrDbObjectIdArray& objects, ZrDbHatch& hatch);
std::vector<ZrDbHatchLoop> hatchLoops(std::vector<TracedLoop> traced);
// One of several areas: what its islands hold mustn't count for the others, unless the style wants it.
std::vector<ZrDbHatchLoop> loopsBesideOthers(std::vector<ZrDbHatchLoop> area, ZrDbHatch::HatchStyle style);
enum class Failure { IsTold, Silent }; // silent while the user is still choosing
bool finishHatch(ZrDbHatch& hatch, const fb0data& settings,
                 Failure failure = Failure::IsTold); // false: it fills nothing
bool isFilled(const ZrDbHatch& hatch);               // with colour, not with lines
// The hatch has all of that area already.
bool isHatched(const std::vector<ZrDbHatchLoop>& area, const ZrDbHatch& hatch);
// Each place is filled once, whatever was filled there before. False: that can't be worked out.
bool addArea(const std::vector<ZrDbHatchLoop>& area, ZrDbHatch& hatch);

std::unique_ptr<ZrDbRegion> filledRegionOf(const ZrDbHatch& hatch); // null: it can't be made

// In the drawing. Boundaries that the user wants to keep become objects, which it follows then: the outline,
// if one was drawn, else one for each loop.
void settleHatch(ZrDbObjectId hatch, const fb0data& settings, const ZrDbPolyline* outline = nullptr);
void tellOfThoseLeftOut(const ZrDbObjectIdArray& selected, const ZrDbHatch& hatch);
std::vector<ZrDbHatchLoop> loopsAround(const ZrGePoint3d& point); // none: the user has heard why
ZrDbObjectIdArray separateHatch(ZrDbObjectId hatch); // itself, and new ones for areas that lie apart
// False: these objects bound nothing, and the hatch stays as it was.
bool boundBy(ZrDbObjectId hatch, const ZrDbObjectIdArray& boundary, bool follows);
void followOutlines(ZrDbObjectId hatch, const std::vector<ZrDbObjectIdArray>& outlines);
std::vector<ZrDbObjectIdArray> addOutlinesOf(ZrDbObjectId hatch); // new objects: those of each loop
ZrDbObjectIdArray addLinesOf(const ZrDbHatch& hatch);             // in place of it
void explodeHatch(ZrDbObjectId id);                               // unless it is filled
std::vector<ZrDbObjectIdArray> addRegionOf(ZrDbObjectId hatch);   // one for all; none if it can't be made
void placeInOrder(const ZrDbObjectIdArray& made, ZrDbObjectIdArray boundary, int order); // HPDRAWORDER
