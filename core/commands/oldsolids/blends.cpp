// Fillets and chamfers of old solids: the space between an edge and the blend, along the edge.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

#include "application/say.h"
#include "geometry/curves3d.h"
#include "geometry/plane.h"
#include "oldsolids/message_names.h"
#include "oldsolids/private/leaf_shapes.h"

namespace
{

using std::numbers::pi;

struct Blend {
    bool isRound = false;    // a fillet
    bool isCircular = false; // the edge, about the Z axis; else it goes up from the origin
    double edgeRadius = 0;
    double edgeLength = 0;        // or how far it turns, in radians
    double direction = 0;         // of the first face, across the edge
    double toSecond = 0;          // from there to the second face
    double radius = 0;            // of a fillet
    double first = 0, second = 0; // how far a chamfer reaches into the faces
    // Outwards, at the start and at the end of the edge
    ZrGeVector3d endNormals[2];
};

// The records hold the values of each kind in another order.
Blend blendIn(const LgsNodeRecord& leaf)
{
    const ZrGePoint3d &a = leaf.sizes, &b = leaf.moreSizes;
    Blend blend;
    blend.isRound = leaf.kind == LgsNodeKind::Fillet;
    blend.isCircular = leaf.blendType == kLgsCircularBlend;
    std::ranges::copy(leaf.endNormals, blend.endNormals);
    if (blend.isRound) {
        blend.radius = a.x;
        blend.toSecond = a.y;
        blend.edgeLength = a.z;
        blend.edgeRadius = b.x;
        blend.direction = b.y;
    } else {
        blend.first = a.x;
        blend.second = a.y;
        blend.direction = a.z;
        // A chamfer's record gives the directions of both faces, so the angle between them is the
        // difference: 0.5 and 2 make 1.5. A fillet's record holds that angle itself.
        blend.toSecond = b.x - a.z;
        blend.edgeLength = b.y;
        blend.edgeRadius = b.z;
    }
    // For a circular edge the length is an angle in degrees: 90 becomes π/2.
    if (blend.isCircular) {
        blend.edgeLength *= pi / 180;
        return blend;
    }
    // A straight blend is laid out from the X axis whatever the record's direction says. The angle
    // is folded to at most half a turn, so that 3π/2 becomes π/2.
    blend.direction = 0; // along the X axis
    blend.toSecond = std::abs(blend.toSecond);
    if (blend.toSecond > pi)
        blend.toSecond = std::abs(2 * pi - blend.toSecond);
    return blend;
}

// --- Across the edge ---

struct CrossSection {
    std::array<ZrGePoint3d, 3> corners; // on the edge and on both faces
    ZrGePoint3d middleOfArc;            // of a fillet
};

ZrGePoint3d away(const ZrGePoint3d& from, double distance, double direction)
{
    return from + ZrGeVector3d(std::cos(direction), std::sin(direction), 0) * distance;
}

CrossSection crossSectionOf(const Blend& blend)
{
    const ZrGePoint3d edge(blend.isCircular ? blend.edgeRadius : 0, 0, 0);
    // The arc touches each face at radius / tan(half) from the edge. For radius 2 between faces at
    // right angles that is 2.
    const double half = std::abs(blend.toSecond) / 2, reach = blend.radius / std::tan(half);
    const double second = blend.direction + blend.toSecond;
    CrossSection section;
    section.corners = {edge, away(edge, blend.isRound ? reach : blend.first, blend.direction),
                       away(edge, blend.isRound ? reach : blend.second, second)};
    // The arc's centre is radius / sin(half) from the edge and the arc's nearest point one radius
    // less: 0.83 for radius 2 at a right angle.
    section.middleOfArc =
        away(edge, (1 / std::sin(half) - 1) * blend.radius, blend.direction + blend.toSecond / 2);
    return section;
}

zr::SharedShape areaOf(const CrossSection& section, bool isRound, const ZrGeMatrix3d& place)
{
    const auto& [edge, first, second] = section.corners;
    const ZrGeLineSeg3d out(edge, first), back(second, edge), straight(first, second);
    ZrGeCircArc3d arc;
    // Three points in a line make no arc, and so no area.
    if (isRound && !arc.set(first, section.middleOfArc, second))
        return nullptr;
    const zr::Curves outline{&out, &back, isRound ? static_cast<const ZrGeCurve3d*>(&arc) : &straight};
    const std::vector<zr::SharedShape> areas = zr::shapeKernel()->areas(outline);
    return areas.empty() ? nullptr : zr::shapeKernel()->transformed(areas.front(), place).shape;
}

// --- Along the edge ---

struct End {
    ZrGePoint3d point;
    ZrGeVector3d normal; // outwards
};

zr::SharedShape endedAt(const End& end, const zr::SharedShape& shape)
{
    // Passes on a missing shape, so that calls can be nested without a check between them.
    if (!shape || end.normal.isZeroLength())
        return nullptr;
    const zr::ShapeResult rest = zr::shapeKernel()->cut(shape, ZrGePlane(end.point, -end.normal));
    // A plane that misses the shape has nothing to take away, so the shape stays whole.
    return rest.status == Zorv::ePlaneMisses ? shape : rest.shape;
}

zr::SharedShape alongLine(const Blend& blend, const CrossSection& section)
{
    const double width = std::max(section.corners[1].distanceTo(section.corners[0]),
                                  section.corners[2].distanceTo(section.corners[0]));
    // Within the width of the section a slanted plane rises or falls by at most width times its
    // slope. Width 2 with one end at 45° and the other square gives 2 + 2 = 4, added at both ends
    // before cutting.
    double beyond = width; // the ends may slant
    for (const ZrGeVector3d& normal : blend.endNormals)
        beyond += width * std::hypot(normal.x, normal.y) / std::abs(normal.z);
    // An end plane parallel to the edge has no finite slope and could never end the blend.
    if (!std::isfinite(beyond))
        return nullptr;
    const zr::SharedShape area = areaOf(section, blend.isRound, ZrGeMatrix3d::translation({0, 0, -beyond}));
    const double length = std::abs(blend.edgeLength);
    const zr::SharedShape whole =
        area ? zr::shapeKernel()->extruded(area, {0, 0, length + 2 * beyond}).shape : nullptr;
    return endedAt({{0, 0, blend.edgeLength}, blend.endNormals[1]},
                   endedAt({{}, blend.endNormals[0]}, whole));
}

// Turns the section about the Z axis. It keeps references, so blend and section must outlive it.
class Ring
{
public:
    Ring(const Blend& blend, const CrossSection& section) : m_blend(blend), m_section(section) {}

    zr::SharedShape all() const { return turned(0, 2 * pi); }

    // Between the planes at two angles, less than half a turn apart. Nothing: a plane doesn't cut it.
    zr::SharedShape part(double from, double to, const ZrGeVector3d& atStart, const ZrGeVector3d& atEnd) const
    {
        const End start{pointAt(from), atStart}, end{pointAt(to), atEnd};
        if (!isCutBy(start) || !isCutBy(end)) {
            sayLoss(m_blend.isRound ? Message::FilletEndMisses : Message::ChamferEndMisses);
            return nullptr;
        }
        constexpr double beyond = pi / 2; // the ends may slant
        // A quarter turn is added at each end for the planes to cut off, up to one full turn: from
        // 0 to π/2 the shape first runs from -π/2 to π.
        return endedAt(end, endedAt(start, turned(from - beyond, std::min(to - from + 2 * beyond, 2 * pi))));
    }

private:
    ZrGePoint3d pointAt(double angle) const { return away({}, m_blend.edgeRadius, angle); }

    zr::SharedShape turned(double from, double angle) const
    {
        // The section is drawn in the XY plane. The turn about X stands it up, so its y becomes
        // the height, and the turn about Z then brings it to the starting angle.
        const ZrGeMatrix3d upright = ZrGeMatrix3d::rotation(from, ZrGeVector3d::kZAxis) *
                                     ZrGeMatrix3d::rotation(pi / 2, ZrGeVector3d::kXAxis);
        const zr::SharedShape area = areaOf(m_section, m_blend.isRound, upright);
        return area ? zr::shapeKernel()->revolved(area, {}, ZrGeVector3d::kZAxis, angle).shape : nullptr;
    }

    // The plane must meet the circles of all corners twice.
    bool isCutBy(const End& end) const
    {
        constexpr double onAxis = 1e-6;
        return std::ranges::all_of(m_section.corners, [&](const ZrGePoint3d& corner) {
            // Along the circle the distance from the plane swings by this much about that of the
            // circle's centre, so the sign changes only if the swing is larger. A corner on the
            // axis has no circle to cut.
            const double reach = corner.x * std::hypot(end.normal.x, end.normal.y);
            const ZrGePoint3d centre(0, 0, corner.y);
            return std::abs(corner.x) < onAxis ||
                   std::abs(reach) > std::abs(end.normal.dotProduct(centre - end.point));
        });
    }

    const Blend& m_blend;
    const CrossSection& m_section;
};

// Of more than half a turn the rest is taken away.
zr::SharedShape alongCircle(const Blend& blend, const CrossSection& section)
{
    constexpr double whole = 2 * pi, least = 1e-4;
    const Ring ring(blend, section);
    const auto& [start, end] = blend.endNormals;
    if (blend.edgeLength > whole - least)
        return ring.all();
    // A negative length runs backwards, so the angles are sorted and the two normals change
    // places: -π/2 gives the part from -π/2 to 0 with the end's normal first.
    if (blend.edgeLength <= pi + least)
        return ring.part(std::min(blend.edgeLength, 0.), std::max(blend.edgeLength, 0.),
                         blend.edgeLength < 0 ? end : start, blend.edgeLength < 0 ? start : end);
    // For 3π/2 the rest runs from -π/2 to 0. It begins where the blend ends, and what points out
    // of the blend points into the rest, so the normals are swapped and reversed.
    const zr::SharedShape all = ring.all(), rest = ring.part(blend.edgeLength - whole, 0, -end, -start);
    return all && rest ? zr::shapeKernel()->combined(zr::Combination::Subtract, all, rest).shape : nullptr;
}

} // namespace

zr::SharedShape blendOf(const LgsNodeRecord& leaf)
{
    const Blend blend = blendIn(leaf);
    // Written as a negation so that a value that is no number is refused, too.
    if (blend.isRound ? !(blend.radius > 0) : !(blend.first > 0 && blend.second > 0)) {
        sayLoss(blend.isRound ? Message::FilletHasNoRadius : Message::ChamferHasNoSize);
        return nullptr;
    }
    if (leaf.blendType != kLgsStraightBlend && leaf.blendType != kLgsCircularBlend)
        return nullptr;
    const CrossSection section = crossSectionOf(blend);
    // A trial in the plane of the section: it tells a flat one, as between faces that continue
    // each other, before anything is swept along the edge.
    if (!areaOf(section, blend.isRound, {})) {
        sayLoss(Message::BlendIsFlat);
        return nullptr;
    }
    return blend.isCircular ? alongCircle(blend, section) : alongLine(blend, section);
}
