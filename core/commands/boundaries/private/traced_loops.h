// Areas that edges surround.
#pragma once

#include <utility>

#include "boundaries/private/traced_edges.h"
#include "geometry/area.h"

std::vector<ZrGePoint2d> outlineOf(const TracedLoop& loop, double tolerance = 1e-3); // of each curve
std::pair<ZrGePoint2d, ZrGePoint2d> boxOf(const TracedLoop& loop);

using FindObjects = decltype(zr::PlaceOfCurves::find); // by their numbers among all

TracedArea traceAround(const TracedPlace& plane, double size, double farthest,
                       const std::vector<ZrDbStub*>& objects, const FindObjects& find,
                       const zr::GivesUp& givesUp, const ZrGeVector2d* ray = nullptr,
                       const LeftOut& isLeftOut = {});

enum class Joined { Ends, Sides }; // to what an end goes on
TracedArea traceAcrossGaps(const ZrDbObjectIdArray& objects, const TracedPlace& plane, double gap,
                           Joined joins, const zr::GivesUp& givesUp, const LeftOut& isLeftOut = {});
