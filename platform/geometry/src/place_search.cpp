/*
 * Finds the parameter of the point on a chain of pieces that is nearest to a place, either in
 * space or as seen along the Z axis. From sixteen pieces on, the constructor sorts the XY boxes of
 * the pieces into a tree, and nearest() measures only pieces whose boxes meet a square that grows
 * round the place. With fewer pieces there is no tree, and the curve itself answers each query.
 */
#include "geometry/place_search.h"

#include <cmath>

#include "geometry/composite.h"
#include "geometry/nurbs.h"

namespace
{
using Piece = std::unique_ptr<const ZrGeCurve3d>;

int piecesIn(const ZrGeCurve3d& curve)
{
    if (const auto* const polyline = dynamic_cast<const ZrGePolyline3d*>(&curve))
        return polyline->numFitPoints() - 1;
    const auto* const chain = dynamic_cast<const ZrGeCompositeCurve3d*>(&curve);
    return chain ? chain->numCurves() : 1;
}

Piece pieceOf(const ZrGeCurve3d& curve, int i)
{
    if (const auto* const polyline = dynamic_cast<const ZrGePolyline3d*>(&curve))
        return std::make_unique<ZrGeLineSeg3d>(polyline->fitPointAt(i), polyline->fitPointAt(i + 1));
    // The cast is unchecked. A curve that is neither polyline nor composite counts as one piece,
    // so no tree is made for it and it never gets here.
    return Piece(static_cast<const ZrGeCompositeCurve3d&>(curve).curveAt(i).copy());
}
} // namespace

zr::PlaceSearch::PlaceSearch(const ZrGeCurve3d& curve) : m_curve(curve)
{
    constexpr int few = 16;
    const int count = piecesIn(curve);
    if (count < few)
        return;
    std::vector<FlatBox> boxes;
    for (int i = 0; i < count; ++i) {
        const ZrGeBoundBlock3d box = pieceOf(curve, i)->orthoBoundBlock();
        boxes.push_back({{box.minPoint().x, box.minPoint().y}, {box.maxPoint().x, box.maxPoint().y}});
    }
    FlatBox all = boxes.front();
    for (const FlatBox& each : boxes)
        all.extend(each);
    m_size = all.min.distanceTo(all.max);
    m_pieces.emplace(std::move(boxes));
}

double zr::PlaceSearch::paramOf(const ZrGePoint3d& place) const
{
    return m_pieces ? nearest(place, false) : m_curve.paramOf(place);
}

double zr::PlaceSearch::paramSeenAt(const ZrGePoint3d& place) const
{
    return m_pieces ? nearest(place, true)
                    : m_curve.paramOf(m_curve.projClosestPointTo(place, ZrGeVector3d::kZAxis));
}

// Round the place, wider and wider until something is as near as all that was looked at.
double zr::PlaceSearch::nearest(const ZrGePoint3d& place, bool isSeen) const
{
    constexpr double first = 1e-6, wider = 32, rounding = 1e-15;
    const double same = rounding * (1 + place.asVector().length());
    double param = 0, least = HUGE_VAL;
    const auto look = [&](std::size_t number) {
        const int i = static_cast<int>(number);
        const Piece piece = pieceOf(m_curve, i);
        const ZrGePoint3d closest =
            isSeen ? piece->projClosestPointTo(place, ZrGeVector3d::kZAxis) : piece->closestPointTo(place);
        const ZrGeVector3d gap = closest - place;
        const double distance = isSeen ? std::hypot(gap.x, gap.y) : gap.length();
        const ZrGeInterval range = piece->interval();
        const double share =
            range.length() > 0 ? (piece->paramOf(closest) - range.lowerBound()) / range.length() : 0;
        // The tree sets the order of visits, so among equally near pieces the lowest parameter
        // wins. The corner between pieces 3 and 4 is 4 from either side: 3 + 1 or 4 + 0.
        if (distance < least - same || (distance <= least + same && i + share < param)) {
            least = std::min(least, distance);
            param = i + share;
        }
    };
    // For a size of 100 the reach is 0.0001, then 0.0032, then 0.1024. The lower bound keeps it
    // above zero when the size is zero, as zero would never grow.
    for (double reach = std::max(m_size * first, same);; reach *= wider) {
        FlatBox near = FlatBox::around({place.x, place.y}, {place.x, place.y});
        near.swell(reach);
        m_pieces->visit(near, look);
        // A piece outside the square is farther away than the reach, in XY and so in space too.
        // The second test ends the loop when no distance ever compares as near enough.
        if (least <= reach || !std::isfinite(reach))
            return param;
    }
}
