/*
 * Finds the borders under a press, turns the pointer's place into a TileChange and carries that
 * out. A BorderDrag holds the coordinates of lines, not tiles, so it fits only as long as the
 * tiles stand where they stood at the press. changeBy merely works out a change and can be asked
 * again for each pointer place; the tiles are altered in apply. A drag that cuts goes to cutAt,
 * one with a single line tries a join before a move, and one with both lines can only move. A
 * change of kind None means that nothing is to be done.
 */
#include "viewports/tile_borders.h"

#include <algorithm>
#include <cmath>

#include "display/ZrDisplay.h"
#include "viewports/generation_list.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

using namespace mviews;

namespace
{
using Kind = TileChange::Kind;

// Each tile stores its own copy of a common border, so two copies may differ by rounding.
constexpr double tolerance = 1e-6;

bool isSame(double a, double b)
{
    return std::abs(a - b) < tolerance;
}

// So many pixels of the drawing area.
ZrGeVector2d shareOf(double pixels)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    // 60 pixels of a width of 1200 are 0.05. Without a display the answer is the whole area,
    // whatever the pixels.
    return display ? ZrGeVector2d(pixels / display->width(), pixels / display->height()) : ZrGeVector2d(1, 1);
}

// Two tiles along a line, the one before it and the one behind it.
struct Neighbours {
    ZrViewport* before = nullptr;
    ZrViewport* behind = nullptr;
};

bool contains(const TileArea& area, const ZrGePoint2d& place)
{
    return place.x > area.x0 && place.x < area.x1 && place.y > area.y0 && place.y < area.y1;
}

TileChange joined(ZrViewport* kept, ZrViewport* dropped)
{
    const TileArea a = areaOf(*kept), b = areaOf(*dropped);
    const TileArea both{std::min(a.x0, b.x0), std::min(a.y0, b.y0), std::max(a.x1, b.x1),
                        std::max(a.y1, b.y1)};
    return {Kind::Join, {{kept, both}}, dropped};
}

// Where the line is dragged to the far side of a neighbour.
TileChange joinBy(const BorderDrag& drag, const ZrGePoint2d& to, const ZrGeVector2d& least)
{
    // Exactly one of the two lines is set here, so y may be read whenever x is empty.
    const bool isVertical = drag.x.has_value();
    Neighbours pair;
    for (ZrViewport* const tile : allViewports()) {
        const TileArea area = areaOf(*tile);
        // A line can have several tiles on either side; those at the pointer's height, or its x
        // for a horizontal line, are meant.
        const bool isLevel = isVertical ? to.y > area.y0 && to.y < area.y1 : to.x > area.x0 && to.x < area.x1;
        if (isLevel && isSame(isVertical ? area.x1 : area.y1, isVertical ? *drag.x : *drag.y))
            pair.before = tile;
        if (isLevel && isSame(isVertical ? area.x0 : area.y0, isVertical ? *drag.x : *drag.y))
            pair.behind = tile;
    }
    if (!pair.before || !pair.behind)
        return {};
    const TileArea a = areaOf(*pair.before), b = areaOf(*pair.behind);
    // Both must end at the same places, or the area around them would cover part of a third tile.
    const bool isPair =
        isVertical ? isSame(a.y0, b.y0) && isSame(a.y1, b.y1) : isSame(a.x0, b.x0) && isSame(a.x1, b.x1);
    const double place = isVertical ? to.x : to.y, room = isVertical ? least.x : least.y;
    // With tiles 0 to 0.5 and 0.5 to 1 and a least width of 0.05, a drag to 0.97 drops the right
    // one and a drag to 0.02 the left one.
    if (isPair && std::abs(place - (isVertical ? b.x1 : b.y1)) < room)
        return joined(pair.before, pair.behind);
    if (isPair && std::abs(place - (isVertical ? a.x0 : a.y0)) < room)
        return joined(pair.behind, pair.before);
    return {};
}

TileChange cutAt(const BorderDrag& drag, const ZrGePoint2d& to, const ZrGeVector2d& least)
{
    constexpr double edge = 60; // pixels
    const ZrGeVector2d end = shareOf(edge);
    // A line pulled from its end cuts across itself, otherwise along itself. Within 60 pixels of
    // the area's edge the direction turns: a vertical line pulled up from the bottom cuts upright
    // at first, and level once the pointer is further in.
    const bool isVertical = drag.x.has_value() != drag.isFromEnd ? to.x >= end.x && to.x <= 1 - end.x
                                                                 : to.y < end.y || to.y > 1 - end.y;
    for (ZrViewport* const tile : allViewports()) {
        const TileArea area = areaOf(*tile);
        if (!contains(area, to) || zredNumberOfViewports() >= maxvports)
            continue;
        // The new tile gets the left or lower piece: 0.5 to 1 cut at 0.7 adds 0.5 to 0.7 and
        // leaves 0.7 to 1. The old tile is named last because arrange copies new tiles from the
        // last place.
        TileArea added = area, left = area;
        (isVertical ? added.x1 : added.y1) = isVertical ? to.x : to.y;
        (isVertical ? left.x0 : left.y0) = isVertical ? to.x : to.y;
        const bool isRoomy = isVertical ? std::min(added.width(), left.width()) >= least.x
                                        : std::min(added.height(), left.height()) >= least.y;
        return isRoomy ? TileChange{Kind::Cut, {{nullptr, added}, {tile, left}}} : TileChange();
    }
    return {};
}

// A line that comes near another one goes on from there; a mere click leaves it where it is.
void align(double& place, double reach, double TileArea::*from, double TileArea::*to)
{
    for (const ZrViewport* const tile : allViewports())
        for (const double edge : {areaOf(*tile).*from, areaOf(*tile).*to})
            if (std::abs(place - edge) < reach)
                place = edge;
}

TileChange moveTo(const BorderDrag& drag, ZrGePoint2d to, const ZrGeVector2d& least)
{
    constexpr double near = 7; // pixels
    const ZrGeVector2d reach = shareOf(near);
    TileChange change;
    change.kind = Kind::Move;
    if (drag.x)
        align(to.x, reach.x, &TileArea::x0, &TileArea::x1);
    if (drag.y)
        align(to.y, reach.y, &TileArea::y0, &TileArea::y1);
    for (ZrViewport* const tile : allViewports()) {
        const TileArea before = areaOf(*tile);
        TileArea area = before;
        // Every edge on the line follows, in whichever tile, so no gap opens along it.
        const auto follow = [](double& edge, const std::optional<double>& line, double place) {
            if (line && isSame(edge, *line))
                edge = place;
        };
        follow(area.x0, drag.x, to.x);
        follow(area.x1, drag.x, to.x);
        follow(area.y0, drag.y, to.y);
        follow(area.y1, drag.y, to.y);
        if (area == before)
            continue;
        // One tile without room refuses the whole move, as moving only the others would make them
        // overlap it or leave a gap. A line dragged past a tile gives a negative width and ends
        // here too.
        if (area.width() < least.x || area.height() < least.y)
            return {};
        change.places.push_back({tile, area});
    }
    // A click that moved nothing becomes None, and so makes no step of undo.
    return change.places.empty() ? TileChange() : change;
}
} // namespace

std::optional<BorderDrag> mviews::borderAt(const ZrGePoint2d& place, bool cuts)
{
    constexpr double near = 4, end = 20; // pixels
    const ZrGeVector2d reach = shareOf(near), edge = shareOf(end);
    BorderDrag drag;
    for (const ZrViewport* const tile : allViewports()) {
        const TileArea area = areaOf(*tile);
        const bool isLevel = place.y > area.y0 - reach.y && place.y < area.y1 + reach.y;
        const bool isPlumb = place.x > area.x0 - reach.x && place.x < area.x1 + reach.x;
        // Left and lower sides are enough, since an inner line is such a side for the tile behind
        // it. Sides at 0 are the rim of the drawing area and can't be dragged.
        if (isLevel && area.x0 > tolerance && std::abs(place.x - area.x0) < reach.x)
            drag.x = area.x0;
        if (isPlumb && area.y0 > tolerance && std::abs(place.y - area.y0) < reach.y)
            drag.y = area.y0;
    }
    if (!drag.x && !drag.y)
        return {};
    const double along = drag.x ? place.y : place.x, margin = drag.x ? edge.y : edge.x;
    // At a crossing both lines move and nothing is cut. With an area 1000 pixels high, the ends of
    // a vertical line are below 0.02 and above 0.98.
    drag.isFromEnd = !cuts && !(drag.x && drag.y) && (along < margin || along > 1 - margin);
    drag.cuts = (cuts && !(drag.x && drag.y)) || drag.isFromEnd;
    return drag;
}

TileChange mviews::changeBy(const BorderDrag& drag, ZrGePoint2d to)
{
    to = {std::clamp(to.x, 0., 1.), std::clamp(to.y, 0., 1.)};
    const ZrGeVector2d least = leastTile();
    if (drag.cuts)
        return cutAt(drag, to, least);
    if (!(drag.x && drag.y))
        if (TileChange join = joinBy(drag, to, least); join.kind != Kind::None)
            return join;
    return moveTo(drag, to, least);
}

void mviews::apply(const TileChange& change)
{
    // Only the tiles are passed on; join works out the common area again.
    if (change.kind == Kind::Join)
        join(*change.places.front().tile, *change.dropped);
    else if (change.kind != Kind::None)
        arrange(change.places);
}
