/*
 * Draws straight lines from the loose ends of curves to the nearest point of another curve, so
 * that a net made of them can close there. linesToSides() first has the meetings of all curves
 * noted in their places, then builds the tree of boxes and asks it about the ends that have no
 * meeting near. The search keeps a reference to the same vector, so the curves must stay where
 * they are as long as it lives.
 */
#include "boundaries/side_gaps.h"

#include <algorithm>

#include "geometry/box_tree.h"

namespace
{

class SidesNearby
{
public:
    SidesNearby(const std::vector<zr::NetCurve>& curves, double gap)
        : m_curves(curves), m_gap(gap), m_tree(boxesOf(curves))
    {
    }

    // The point itself: nothing is near enough.
    ZrGePoint2d nearest(const ZrGePoint2d& point, const zr::NetCurve& own) const
    {
        ZrGePoint2d nearest = point;
        double least = m_gap;
        zr::FlatBox around{point, point};
        around.swell(m_gap);
        m_tree.visit(around, [&](std::size_t i) {
            // Told apart by address: own has to be an element of the same vector, or an end would
            // find its own curve at no distance.
            if (&m_curves[i] == &own)
                return;
            double place = 0;
            const ZrGePoint2d there = m_curves[i].curve->closestPointTo(point, place);
            if (const double distance = there.distanceTo(point); distance <= least) {
                nearest = there;
                least = distance;
            }
        });
        return nearest;
    }

private:
    static std::vector<zr::FlatBox> boxesOf(const std::vector<zr::NetCurve>& curves)
    {
        std::vector<zr::FlatBox> boxes;
        for (const zr::NetCurve& each : curves)
            boxes.push_back({each.min, each.max});
        return boxes;
    }

    const std::vector<zr::NetCurve>& m_curves;
    const double m_gap;
    const zr::BoxTree m_tree;
};

} // namespace

std::vector<zr::NetCurve> linesToSides(std::vector<zr::NetCurve> curves, double gap, std::size_t tag,
                                       const zr::GivesUp& givesUp)
{
    constexpr double same = 1e-6; // of the gap
    zr::findMeetings(curves, same * gap, {}, givesUp);
    const SidesNearby sides(curves, gap);
    std::vector<zr::NetCurve> lines;
    for (const zr::NetCurve& each : curves) {
        if (givesUp())
            break;
        const ZrGeInterval range = each.curve->interval();
        for (const double end : {range.lowerBound(), range.upperBound()}) {
            // Measured along the curve: with a gap of 0.5, a meeting 0.3 before the end spares it
            // a line.
            const auto isNear = [&](double place) { return each.lengthBetween(place, end) <= gap; };
            if (each.curve->isClosed() || std::ranges::any_of(each.places, isNear)) // it reaches beyond that
                continue;
            const ZrGePoint2d point = each.pointAt(end), side = sides.nearest(point, each);
            // nearest() gives the point itself back where nothing is near, so neither such ends
            // nor touching ones get a line without length.
            if (point.distanceTo(side) > same * gap)
                lines.emplace_back(std::make_shared<ZrGeLineSeg2d>(point, side), tag);
        }
    }
    return lines;
}
