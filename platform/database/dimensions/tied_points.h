// The points of objects that dimensions are tied to, and where these are now.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "database/ZrDbDimAssoc.h"
#include "geometry/curves3d.h"

namespace zr
{

// A point of what is no curve, or of what a reference shows. Handles lead to it: they stay when the block or
// the other drawing is changed.
struct NumberedPoint {
    std::uint64_t piece = 0;              // 0: the object itself
    int kind = 0;                         // as getOsnapPoints() has it
    int index = 0, count = 0;             // which one, of how many. None: only its place tells it
    std::vector<std::uint64_t> path = {}; // the references within the tied one that lead to the piece

    bool operator==(const NumberedPoint&) const = default;
};

struct TiedPoint {
    ZrDbPointRef point;
    NumberedPoint number = {}; // of a curve: none, unless it is a centre or the like
};

double blurAt(const ZrGePoint3d& place); // how far off a point may lie there

// Beside the object, or where its block lies. Nothing: it has no such point any more.
std::optional<ZrGePoint3d> placeOf(const TiedPoint& tied);
std::optional<ZrGeCircArc3d> arcAt(const TiedPoint& tied); // of which a dimension tells the radius
ZrDbObjectId pieceIn(const TiedPoint& tied);               // of what a reference shows; null: there is none
bool hasPoint(const ZrDbDimension& dimension, const TiedPoint& tied);           // one of these
bool isThere(const ZrDbDimension& dimension, int index, const TiedPoint& tied); // where it measures
bool waitsForFile(const TiedPoint& tied); // nobody knows where it is until that is loaded
// It is the same point still, though its object has got others.
bool outlastsNewShape(const TiedPoint& tied);

// The point of one of these kinds that the object has where the dimension measures, or where that is by now.
std::optional<TiedPoint> pointThere(const ZrDbDimension& dimension, int index, ZrDbObjectId object,
                                    std::span<const int> kinds, const ZrDbDimAssoc::PlaceNow& placeNow = {});

} // namespace zr
