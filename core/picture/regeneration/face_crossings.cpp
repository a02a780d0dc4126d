/*
 * Finds the segments in which flat convex faces of different objects cut through each other. The
 * faces are boxed, sorted by their lowest x and swept in that order, so that pairs with boxes
 * apart drop out early. For the rest, the border of one face is cut by the plane of the other and
 * the other way round, and what both cuts share is the result. The boxes point into the list of
 * faces, which must stay as it is while they are in use.
 */
#include "regeneration/face_crossings.h"

#include <algorithm>
#include <optional>

namespace
{
struct BoxedFace {
    const FaceOfObject* face;
    ZrGeVector3d normal; // not of unit length
    ZrGePoint3d low, high;

    explicit BoxedFace(const FaceOfObject& of) : face(&of), low(of.corners[0]), high(of.corners[0])
    {
        const std::vector<ZrGePoint3d>& corners = of.corners;
        // A fan summed over the corners: three corners in one line add nothing, and the others
        // still give the direction.
        for (std::size_t i = 1; i + 1 < corners.size(); ++i)
            normal += (corners[i] - corners[0]).crossProduct(corners[i + 1] - corners[0]);
        for (const ZrGePoint3d& p : corners) {
            low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
            high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
        }
    }
    bool meets(const BoxedFace& other) const
    {
        return low.y <= other.high.y && other.low.y <= high.y && low.z <= other.high.z &&
               other.low.z <= high.z;
    }
};

// Where the border of a face goes through the plane of another.
std::optional<glineseg> cutBy(const BoxedFace& plane, const BoxedFace& cut)
{
    const std::vector<ZrGePoint3d>& corners = cut.face->corners;
    const auto above = [&](const ZrGePoint3d& p) {
        return (p - plane.face->corners[0]).dotProduct(plane.normal);
    };
    std::vector<ZrGePoint3d> found;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const ZrGePoint3d &from = corners[i], &to = corners[(i + 1) % corners.size()];
        const double a = above(from), b = above(to);
        // Zero counts as above, so a border that passes through the plane right at a corner is
        // found there once. With a = -1 and b = 3 the place is a quarter of the way.
        if ((a < 0) != (b < 0))
            found.push_back(from + (to - from) * (a / (a - b)));
    }
    return found.size() == 2 ? std::optional(glineseg{found[0], found[1]}) : std::nullopt;
}

// Both cuts lie on the line that the planes have in common.
std::optional<glineseg> crossing(const BoxedFace& a, const BoxedFace& b)
{
    const auto first = cutBy(a, b), second = first ? cutBy(b, a) : std::nullopt;
    if (!second)
        return {};
    const ZrGeVector3d way = first->to - first->from;
    const double length = way.dotProduct(way);
    if (!(length > 0))
        return {};
    const auto place = [&](const ZrGePoint3d& p) { return (p - first->from).dotProduct(way) / length; };
    const auto [low, high] = std::minmax({place(second->from), place(second->to)});
    // In shares of the first cut: a second one from -0.5 to 0.4 leaves 0 to 0.4.
    const double from = std::max(low, 0.0), to = std::min(high, 1.0);
    return from < to ? std::optional(glineseg{first->from + way * from, first->from + way * to})
                     : std::nullopt;
}
} // namespace

std::vector<glineseg> crossingsOf(std::vector<FaceOfObject> faces)
{
    std::erase_if(faces, [](const FaceOfObject& each) { return each.corners.size() < 3; });
    std::vector<BoxedFace> boxed(faces.begin(), faces.end());
    std::ranges::sort(boxed, {}, [](const BoxedFace& each) { return each.low.x; });
    std::vector<glineseg> found;
    // After sorting, b starts no lower in x than a, so the boxes overlap in x until b->low.x
    // passes a->high.x; meets looks at y and z.
    for (auto a = boxed.begin(); a != boxed.end(); ++a)
        for (auto b = a + 1; b != boxed.end() && b->low.x <= a->high.x; ++b)
            if (a->face->object != b->face->object && a->meets(*b))
                if (const auto line = crossing(*a, *b))
                    found.push_back(*line);
    return found;
}
