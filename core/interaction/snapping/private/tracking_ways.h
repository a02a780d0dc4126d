// Which ways there are through a place, and where they lead near the pointer.
#pragma once

#include "snapping/TrackingPoints.h"

// Bits of DIZUDIVE and POLARMODE.
namespace TrackingAid
{
inline constexpr int Polar = 0x8, Objects = 0x10;
}
namespace PolarMode
{
inline constexpr int FromSegment = 0x1, AllTracking = 0x2, AddedAngles = 0x4, TakesWithShift = 0x8;
}

using Ways = std::vector<TrackingPoints::Way>;

enum class Directions { Square, Polar, PolarFromSegment };
void addStraightWays(const ZrGePoint3d& from, const ZrGePoint3d& pointer, Directions directions, int mode,
                     Ways& ways);
void addWaysBeyond(const PathStarts::End& end, int modes, Ways& ways);
// Through the place, square to an edge there in the user's plane.
void addWayAcross(const ZrGePoint3d& place, const ZrGeVector3d& along, Ways& ways);
void addParallelWay(const ZrGePoint3d& base, const TrackingPoints::Way& edge, Ways& ways);
std::optional<TrackingPoints::Way> wayOn(const ZrGePoint3d& base, const ZrGePoint3d& place, int mode);
void addWaysBetween(const std::vector<ZrGePoint3d>& places, Ways& ways); // on a sheet

// Seen through a viewport, as it lies on the sheet. None: it is seen from its edge.
std::optional<TrackingPoints::Way> wayOnSheet(const TrackingPoints::Way& way, const ZrViewport& floating,
                                              const ZrViewport& sheet);

// The same of an edge. Null: it is seen from its side, or bent by perspective.
std::shared_ptr<const ZrGeCurve3d> edgeOnSheet(const ZrGeCurve3d& edge, const ZrViewport& floating,
                                               const ZrViewport& sheet);

Ways nearWays(const Ways& ways, const Aperture& aperture); // the nearest first
std::optional<ZrGePoint3d> placeAt(const TrackingPoints::Way& way, const ZrGePoint3d& pointer,
                                   double distance); // from its start, on the pointer's side
// Near the pointer; none: steps along the way are set, and it is nearer to the start than to the first.
std::optional<ZrGePoint3d> placeOn(const TrackingPoints::Way& way, const Aperture& aperture);
// Straight above or below the place, level with the way's start; of a way that rises, where it is level with
// the place.
std::optional<ZrGePoint3d> levelPlace(const TrackingPoints::Way& way, const ZrGePoint3d& place);
std::optional<ZrGePoint3d> crossingOf(const TrackingPoints::Way& a, const TrackingPoints::Way& b,
                                      const Aperture& aperture);
std::optional<ZrGePoint3d> crossingWith(const TrackingPoints::Way& way,
                                        const std::vector<std::shared_ptr<const ZrGeCurve3d>>& edges,
                                        const Aperture& aperture);
