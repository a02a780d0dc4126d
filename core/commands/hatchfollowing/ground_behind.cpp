/*
 * Finds the ground that a thing covers in the corner of an area: where the outline runs along the
 * thing, the walls before and after it are prolonged until they meet. The stretch of outline and
 * that corner together make the ground. isCutOff does the same with the walls reversed, towards
 * the area itself.
 */
#include "hatchfollowing/ground_behind.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "geometry/area.h"

namespace
{

struct Side { // of an area, where a thing stands
    Outline edge;
    WallEnd wall, otherWall;
};

std::vector<Side> sidesAt(const ZrDbHatchLoop& area, double width,
                          const std::function<bool(ZrGePoint2d)>& isOnThing)
{
    // The middle decides for a whole edge, as its ends may touch both wall and thing.
    const auto isThing = [&](ZrGePoint2d from, ZrGePoint2d to) { return isOnThing(from + (to - from) / 2); };
    Outline outline = area.isRoundText() ? Outline() : area.outline(width);
    const auto wall = std::ranges::adjacent_find(outline, std::not_fn(isThing));
    if (wall == outline.end())
        return {};
    // Begins with a wall edge and repeats it at the end, so each run on the thing has a wall on
    // both sides and from - 1 and to + 1 exist. For A, B, C, D with only BC on the thing, the list
    // A, B, C, D, A, B gives the edge BC with the ways AB and DC.
    std::ranges::rotate(outline, wall);
    outline.insert(outline.end(), {outline[0], outline[1]});
    std::vector<Side> sides;
    for (auto to = outline.begin(), from = to;
         (from = std::adjacent_find(to, outline.end(), isThing)) != outline.end();) {
        to = std::adjacent_find(from, outline.end(), std::not_fn(isThing));
        sides.push_back({{from, to + 1}, {*from, *from - *(from - 1)}, {*to, *to - *(to + 1)}});
    }
    return sides;
}

// Where both go on to, and meet.
std::optional<ZrGePoint2d> cornerOf(const WallEnd& one, const WallEnd& other, double width)
{
    // Between equal walls at 45 degrees the corner is about 1.21 times their gap away from its
    // middle; at 30 degrees it is 1.87 and refused.
    constexpr double farthest = 1.25; // in a corner of 45 degrees
    const ZrGeVector2d between = other.place - one.place;
    // The cross product divided by the length of the way is the distance of the other wall from
    // this one's line.
    if (std::abs(one.way.crossProduct(between)) <= width * one.way.length())
        return one.place; // they are one
    // Parallel ways yield no finite lengths, which isNear refuses. Negative ones would mean a
    // corner behind the wall's end.
    const auto [length, lengthOfOther] = waysToCorner(one, other);
    const ZrGePoint2d corner = one.place + one.way * length;
    const bool isNear = corner.distanceTo(one.place + between / 2) <= farthest * between.length();
    return length >= 0 && lengthOfOther >= 0 && isNear ? std::optional(corner) : std::nullopt;
}

// None: it is a partition.
Outline groundUpTo(const std::optional<ZrGePoint2d>& corner, Outline edge)
{
    constexpr double straight = 0.02; // of its length
    const ZrGeVector2d way = edge.back() - edge.front();
    const auto isAlong = [&, start = edge.front()](ZrGePoint2d place) {
        return std::abs(way.crossProduct(place - start)) <= straight * way.lengthSqrd();
    };
    // An edge 100 long whose points all keep within 2 of the line between its ends encloses no
    // corner.
    if (!corner || std::ranges::all_of(edge, isAlong))
        return {};
    edge.push_back(*corner);
    return edge;
}

} // namespace

// From (0,0) along (1,0) and from (4,3) along (0,-1) the ways are 4 and 3, to the corner (4,0).
// They count in lengths of each way, which need not be 1.
std::pair<double, double> waysToCorner(const WallEnd& one, const WallEnd& other)
{
    const ZrGeVector2d between = other.place - one.place;
    const double turn = one.way.crossProduct(other.way);
    return {between.crossProduct(other.way) / turn, between.crossProduct(one.way) / turn};
}

std::vector<Outline> groundBehind(const std::vector<ZrDbHatchLoop>& area,
                                  const std::function<bool(ZrGePoint2d)>& isOnThing)
{
    std::vector<Outline> all;
    for (const ZrDbHatchLoop& loop : area) {
        const double width = outlineWidth * sizeOf({{loop}, {}});
        for (Side& side : sidesAt(loop, width, isOnThing))
            if (Outline ground = groundUpTo(cornerOf(side.wall, side.otherWall, width), std::move(side.edge));
                !ground.empty())
                all.push_back(std::move(ground));
    }
    return all;
}

bool isCutOff(const ZrDbHatchLoop& area, const std::function<bool(ZrGePoint2d)>& isOnThing)
{
    constexpr double nearlyAll = 0.99;
    const double width = outlineWidth * sizeOf({{area}, {}});
    return std::ranges::any_of(sidesAt(area, width, isOnThing), [&](const Side& side) {
        const WallEnd back{side.wall.place, -side.wall.way},
            otherBack{side.otherWall.place, -side.otherWall.way};
        const Outline ground = groundUpTo(cornerOf(back, otherBack, width), side.edge);
        // Nearly all of the area lying between thing and corner means that nothing of it goes on
        // elsewhere: of 100, at least 99. The outline may run either way round, hence the absolute
        // value.
        return !ground.empty() && std::abs(zr::signedArea(ground)) >= nearlyAll * area.area();
    });
}
