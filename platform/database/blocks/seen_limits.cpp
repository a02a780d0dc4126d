/*
 * Cuts points and edges down to what the clip boundary of a block reference lets through.
 * SeenLimit::of turns the boundary into an outline, two heights and a matrix from the world to the
 * outline's plane, and shows tests one point against them. For an edge, placesOn gathers the
 * parameters where visibility may change, and shownOf tests the middle between neighbours and
 * copies the visible parts.
 */
#include "database/seen_limits.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbBlockReference.h"
#include "database/ZrDbSpatialFilter.h"
#include "geometry/area.h"
#include "geometry/curves3d.h"
#include "geometry/intersect.h"
#include "geometry/rounding.h"

std::optional<SeenLimit> SeenLimit::of(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toWorld)
{
    const ZrGiClipBoundary* const clip = getClipBoundaryFromBlockReference(&reference);
    if (!clip)
        return {};
    // From right to left the inner product leads from the clip's space through the block to the
    // world; its inverse brings world points back before toPlane is applied. A missing front or
    // back becomes an infinite height, which addPlacesAt skips.
    return SeenLimit{clip->toPlane * (toWorld * reference.blockTransform() * clip->toBlock).inverse(),
                     clip->corners(), clip->isInverted, clip->hasFront ? clip->front : HUGE_VAL,
                     clip->hasBack ? clip->back : -HUGE_VAL};
}

bool SeenLimit::shows(const ZrGePoint3d& place) const
{
    const ZrGePoint3d there = toOutline * place;
    const ZrGePoint2d flat(there.x, there.y);
    const double rounding = std::max(zr::roundingAt(place), zr::roundingAt(there));
    // Walls along which it was clipped are drawn, whichever side is hidden.
    return showsHeight(there.z, rounding) &&
           (zr::contains(outline, flat) != hidesInside || zr::isOnEdge(outline, flat, rounding));
}

bool isSeenWithin(const std::vector<SeenLimit>& around, const ZrGePoint3d& place)
{
    // With no limits around it, a place is seen.
    return std::ranges::all_of(around, [&](const SeenLimit& limit) { return limit.shows(place); });
}

// Where the edge comes to a height over the outline.
static void addPlacesAt(double height, const ZrGeCurve3d& edge, const SeenLimit& limit,
                        std::vector<double>& places)
{
    constexpr int steps = 32, halvings = 50;
    const ZrGeInterval range = edge.interval();
    if (!std::isfinite(height) || !range.isBounded())
        return;
    const auto isAbove = [&](double place) { return (limit.toOutline * edge.evalPoint(place)).z > height; };
    // Only a step whose ends lie on different sides of the height is halved. One end stays on the
    // first side and the other beyond it, so the two close in on the crossing.
    for (int i = 0; i < steps; ++i) {
        double from = range.lowerBound() + range.length() * i / steps,
               to = range.lowerBound() + range.length() * (i + 1) / steps;
        const bool wasAbove = isAbove(from);
        if (wasAbove == isAbove(to))
            continue;
        for (int halving = 0; halving < halvings; ++halving) {
            const double middle = from + (to - from) / 2;
            (isAbove(middle) == wasAbove ? from : to) = middle;
        }
        places.push_back(to);
    }
}

// Where the edge crosses the outline, and its ends.
static std::vector<double> placesOn(const ZrGeCurve3d& edge, const SeenLimit& limit)
{
    const ZrGeMatrix3d toWorld = limit.toOutline.inverse();
    const ZrGeVector3d up = toWorld * ZrGeVector3d(0, 0, 1);
    const auto corner = [&](std::size_t i) {
        // The remainder closes the outline: with 4 corners the last side runs from corner 3 to
        // corner 4 % 4 = 0.
        const ZrGePoint2d& place = limit.outline[i % limit.outline.size()];
        return toWorld * ZrGePoint3d(place.x, place.y, 0);
    };
    std::vector<double> places;
    for (std::size_t i = 0; i < limit.outline.size(); ++i) {
        const ZrGeCurveCurveInt3d crossings(edge, ZrGeLineSeg3d(corner(i), corner(i + 1)), up);
        for (int each = 0; each < crossings.numIntPoints(); ++each) {
            double onOutline = 0;
            crossings.getIntParams(each, places.emplace_back(), onOutline);
        }
    }
    for (const double height : {limit.front, limit.back})
        addPlacesAt(height, edge, limit, places);
    // An endless edge has no ends to add, so only what lies between its crossings can be shown.
    if (const ZrGeInterval range = edge.interval(); range.isBounded())
        places.insert(places.end(), {range.lowerBound(), range.upperBound()});
    // Crossings come side by side of the outline and the heights after them, but shownOf needs
    // neighbours along the edge.
    std::ranges::sort(places);
    return places;
}

std::vector<std::unique_ptr<ZrGeCurve3d>> SeenLimit::shownOf(const ZrGeCurve3d& edge) const
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> shown;
    const std::vector<double> places = placesOn(edge, *this);
    const auto isShown = [&](std::size_t i) {
        return shows(edge.evalPoint((places[i - 1] + places[i]) / 2));
    };
    for (std::size_t i = 1; i < places.size(); ++i) {
        if (!(places[i] > places[i - 1]) || !isShown(i))
            continue;
        const double from = places[i - 1];
        // Joins visible neighbours into one piece and passes over equal places. With places 0, 2,
        // 5, 5, 9 and only 0 to 2 hidden, one piece from 2 to 9 results, not two that meet at 5.
        while (i + 1 < places.size() && (places[i + 1] == places[i] || isShown(i + 1)))
            ++i;
        std::unique_ptr<ZrGeCurve3d> piece(edge.copy());
        if (!piece->setInterval({from, places[i]})) // of an endless line
            piece = std::make_unique<ZrGeLineSeg3d>(edge.evalPoint(from), edge.evalPoint(places[i]));
        shown.push_back(std::move(piece));
    }
    return shown;
}
