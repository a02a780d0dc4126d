#include "trimming/OffsetOrientation.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/local_points.h"
#include "database/ZrDb2dPolyline.h"
#include "geometry/composite.h"
#include "geometry/offset.h"
#include "requests/meant_places.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
// The circle or ellipse on which an arc would go on, else null.
std::unique_ptr<ZrGeCurve3d> wholeRound(const ZrGeCurve3d* piece)
{
    const bool isArc = piece && (piece->type() == ZrGe::kCircArc3d || piece->type() == ZrGe::kEllipArc3d);
    return std::unique_ptr<ZrGeCurve3d>(isArc ? piece->extendedCopy() : nullptr);
}

constexpr double kEdgeOn = 1e-6;

bool isSeenFromEdge(const ZrGeVector3d& normal, const ZrGeVector3d& view)
{
    return std::abs(normal.dotProduct(view)) < kEdgeOn;
}

// Which goes through the line and faces the direction as far as it can. Zero: the line runs along it.
ZrGeVector3d normalTowards(const ZrGeVector3d& line, const ZrGeVector3d& direction)
{
    const ZrGeVector3d normal = direction - line * line.dotProduct(direction);
    return normal.length() > kEdgeOn ? normal.normal() : ZrGeVector3d();
}
} // namespace

OffsetOrientation::OffsetOrientation(const ZrDbCurve& curve)
    : m_curve(curve), m_shape(curve.toGeCurve()), m_view(GetCurVP()->settings().view.direction.normal()),
      m_fit(findPlane())
{
}

OffsetOrientation::Fit OffsetOrientation::findPlane()
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    if (m_curve.getPlane(plane, planarity) != Zorv::eOk || planarity == ZrDb::kNotPlanar)
        return Fit::NotPlanar;
    m_origin = plane.pointOnPlane();
    m_normal = plane.normal();
    m_isLine = planarity == ZrDb::kLinear;
    if (m_isLine)
        return layLine();
    // Numbers reach it even then where the user draws in it.
    return isSeenFromEdge(m_normal, m_view) && isSeenFromEdge(m_normal, inWorld(localUp)) ? Fit::SeenFromEdge
                                                                                          : Fit::Good;
}

// In the user's plane if it can be, else as it is seen best: there clicks mean something, numbers do in his.
OffsetOrientation::Fit OffsetOrientation::layLine()
{
    ZrGePoint3d closest;
    ZrGeVector3d along;
    double param = 0;
    if (m_curve.getClosestPointTo(ZrGePoint3d(), closest) != Zorv::eOk ||
        m_curve.getParamAtPoint(closest, param) != Zorv::eOk ||
        m_curve.tangentAt(param, along) != Zorv::eOk || along.isZeroLength())
        return Fit::NoDirection;
    along.normalize();
    m_origin = closest;
    m_normal = m_normalOfNumbers = normalTowards(along, inWorld(localUp));
    if (m_normal.isZeroLength() || isSeenFromEdge(m_normal, m_view))
        m_normal = normalTowards(along, m_view);
    return m_normal.isZeroLength() ? Fit::SeenFromEdge : Fit::Good;
}

const ZrGeVector3d& OffsetOrientation::normal() const
{
    return documentInput()->tentativeIsTyped && !m_normalOfNumbers.isZeroLength() ? m_normalOfNumbers
                                                                                  : m_normal;
}

ZrGePoint3d OffsetOrientation::inPlane(const ZrGePoint3d& point) const
{
    ZrGeVector3d way = wayToWhatIsMeant();
    for (const ZrGeVector3d& other : {m_view, inWorld(localUp)})
        if (isSeenFromEdge(normal(), way))
            way = other;
    return point + way * ((m_origin - point).dotProduct(normal()) / way.dotProduct(normal()));
}

ZrGePoint3d OffsetOrientation::closestTo(const ZrGePoint3d& inPlane) const
{
    ZrGePoint3d closest = inPlane;
    m_curve.getClosestPointTo(inPlane, closest);
    return closest;
}

double OffsetOrientation::signedDistanceTo(const ZrGePoint3d& inPlane) const
{
    return m_shape ? -signedDistance(*m_shape, inPlane, normal()) : 0;
}

OffsetOrientation::OpenEnd OffsetOrientation::endBefore(const ZrGePoint3d& inPlane) const
{
    if (!m_shape || !m_shape->interval().isBounded() || m_shape->isClosed())
        return {};
    auto pieces = piecesOf(*m_shape);
    std::erase_if(pieces, [](const auto& each) { return each->length() == 0; }); // a corner came twice
    const ZrGePoint3d closest = m_shape->closestPointTo(inPlane);
    // Where an end touches another piece, the place lies beside that one.
    if (std::ranges::count_if(pieces, [&](const auto& each) { return each->isOn(closest); }) > 1)
        return {};
    const ZrGeInterval first = pieces.front()->interval(), last = pieces.back()->interval();
    if (closest == pieces.front()->startPoint())
        return {std::move(pieces.front()), first.lowerBound()};
    if (closest == pieces.back()->endPoint())
        return {std::move(pieces.back()), last.upperBound()};
    return {};
}

double OffsetOrientation::signedDistanceThrough(const ZrGePoint3d& inPlane) const
{
    const auto whole = wholeRound(endBefore(inPlane).piece.get());
    return whole ? -signedDistance(*whole, inPlane, normal()) : signedDistanceTo(inPlane);
}

bool OffsetOrientation::comesBack() const
{
    return m_shape && m_shape->isClosed();
}

double OffsetOrientation::lengthMissedBy(const ZrDbCurve& offset, double signedDistance) const
{
    const std::unique_ptr<ZrGeCurve3d> made(offset.toGeCurve());
    if (!m_shape || !made || !m_shape->interval().isBounded() || !made->interval().isBounded())
        return 0;
    const auto placeBeside = [&](double place) {
        const ZrGeVector3d aside = made->derivative(place, 1).crossProduct(normal()).normal();
        double beside = 0;
        m_shape->closestPointTo(made->evalPoint(place) - aside * signedDistance, beside);
        return beside;
    };
    const ZrGeInterval whole = m_shape->interval(), left = made->interval();
    return std::max(m_shape->length(whole.lowerBound(), placeBeside(left.lowerBound())),
                    m_shape->length(placeBeside(left.upperBound()), whole.upperBound()));
}

// Everywhere else an offset at the place's own distance runs through it. Beyond an end it does so only if
// that end has something beside it: in a tight bend the offset may end long before. Arcs don't go on to their
// far side, where nobody would look for what he sees on this one.
bool OffsetOrientation::isReachedBy(const std::vector<std::unique_ptr<ZrDbEntity>>& offsets,
                                    const ZrGePoint3d& inPlane, double signedDistance) const
{
    constexpr double exact = 1e-3; // of the distance
    const auto [piece, place] = endBefore(inPlane);
    if (!piece)
        return true;
    const ZrGePoint3d end = piece->evalPoint(place);
    const ZrGeVector3d along = piece->derivative(place, 1);
    if (along.isZeroLength())
        return true;
    const ZrGeVector3d aside = along.crossProduct(normal()).normal() * signedDistance;
    const double least = exact * std::abs(signedDistance);
    if (const auto whole = wholeRound(piece.get());
        whole && (inPlane - whole->closestPointTo(inPlane)).dotProduct(aside.normal()) < least)
        return false;
    return std::ranges::any_of(offsets, [&](const auto& each) {
        const auto* const curve = ZrDbCurve::cast(each.get());
        ZrGePoint3d closest;
        return curve && curve->getClosestPointTo(end + aside, closest) == Zorv::eOk &&
               closest.distanceTo(end + aside) < least;
    });
}

std::vector<std::unique_ptr<ZrDbEntity>> OffsetOrientation::offsetOf(const ZrDbCurve& curve,
                                                                     double signedDistance) const
{
    constexpr ZrGe::OffsetCrvExtType corners[] = {ZrGe::kExtend, ZrGe::kFillet, ZrGe::kChamfer};
    const auto* const old = ZrDb2dPolyline::cast(&curve);
    const bool isFitted = old && old->polyType() != ZrDb2dPolyline::kNoFit; // corners would show there
    const auto corner = isFitted ? ZrGe::kFillet : corners[std::clamp(getSysVarInt(L"OFFSETGAPTYPE"), 0, 2)];
    ZrArray<void*> made;
    const Zorv::ErrorStatus status = curve.getOffsetCurves(signedDistance, normal(), made, corner);
    std::vector<std::unique_ptr<ZrDbEntity>> curves;
    for (void* const each : made)
        curves.emplace_back(static_cast<ZrDbEntity*>(each));
    if (status != Zorv::eOk)
        curves.clear();
    return curves;
}
