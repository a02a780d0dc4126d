// Outlines of hatches, compared by places: they may be made of other pieces, or lie a little off.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "database/ZrDbImpHatch.h"
#include "geometry/box_tree.h"
#include "hatch/IndexedOutline.h"

class ZrGeCurve2d;

using Outline = std::vector<ZrGePoint2d>;

constexpr double outlineFineness = 1e-2; // of the hatch's size, to tell what lies inside
constexpr double outlineWidth = 1e-4;    // likewise: what lies on the outline

double sizeOf(const ZrDbImpHatch::Part& part);
ZrGePoint3d middleOf(const ZrDbImpHatch& hatch); // in the world

// The outlines of a hatch. Texts are left out wherever they stand; of the others each second one is filled.
class FilledPlaces
{
public:
    FilledPlaces(const std::vector<ZrDbHatchLoop>& loops, double fineness);

    bool holds(ZrGePoint2d place) const;
    bool surrounds(ZrGePoint2d place) const; // also where a text has room: users click there, too
    bool ends(ZrGePoint2d place, double width) const;
    bool hasOutline(const Outline& outline, double width) const; // corner by corner

private:
    struct Ring {
        IndexedOutline outline;
        bool isText;
    };
    struct Sides {
        bool isFilled = false, isInText = false;
    };
    Sides sidesOf(ZrGePoint2d place) const;

    std::vector<Ring> m_rings;
    zr::BoxTree m_boxes{{}}; // of them: an area may have hundreds of islands
};

// Of what a hatch shows. Made once for several places: it may have thousands of islands.
FilledPlaces filledPlacesOf(const ZrDbImpHatch& hatch);

struct Sample {
    ZrGePoint2d place;
    ZrGeVector2d along; // the edge on which it lies
};

// An open line, as an outline that encloses nothing.
Outline thereAndBack(Outline line);
Outline thereAndBack(const ZrGeCurve2d& line, double fineness);
// Evenly spread; of them the first ones alone, if that many are enough.
std::vector<Sample> samplesAlong(const Outline& outline, int count, std::size_t most = SIZE_MAX);

// How much of an outline lies in such places, from 0 to 1.
template <class IsThere> double shareOf(const Outline& some, const IsThere& isThere, int count = 200)
{
    const auto met = std::ranges::count_if(samplesAlong(some, count), isThere, &Sample::place);
    return static_cast<double>(met) / count;
}

// Whether that is more than a certain share. It asks no further than it has to.
template <class IsThere>
bool isMoreThere(const Outline& some, double share, const IsThere& isThere, int count = 200)
{
    int met = 0;
    return std::ranges::any_of(samplesAlong(some, count), [&](const Sample& each) {
        return isThere(each.place) && static_cast<double>(++met) / count > share;
    });
}

double sharedArea(const Outline& one, const Outline& other);
double filledArea(std::vector<ZrDbHatchLoop> loops);
double areaInBoth(const std::vector<ZrDbHatchLoop>& some,
                  const std::vector<ZrDbHatchLoop>& others); // exactly
bool areSame(const Outline& one, const Outline& other, double width);
bool haveSameOutlines(const std::vector<ZrDbHatchLoop>& some, const std::vector<ZrDbHatchLoop>& others);
bool hasObject(const std::vector<ZrDbHatchLoop>& loops, ZrDbObjectId id);
// What has stood in that area, or cut it: a bed in the lawn isn't the lawn, wherever it has gone.
bool isHoleOf(const ZrDbHatchLoop& outline, const std::vector<ZrDbHatchLoop>& area);
// Where a side of it, or a piece of one, lies on their outlines.
void boundByThoseAlong(ZrDbHatchLoop& loop, const std::vector<ZrDbHatchLoop>& others);
bool isAmong(const ZrDbHatchLoop& hole, const std::vector<ZrDbHatchLoop>& loops); // its objects, together

// What lies where the area was, and has grown little beyond, is the same one. Of several within it the
// largest is. 0: one beside it, that has lost an edge to it or gained one.
double likeness(const Outline& before, const Outline& now);
