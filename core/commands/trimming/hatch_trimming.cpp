// TRIM in a hatch: what the edges enclose round the place goes out of its area.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/area.h"
#include "geometry/curve_net.h"
#include "geometry/matrices.h"
#include "geometry/samples.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_changes.h"
#include "trimming/private/TrimEdges.h"

namespace
{
using Curve2d = std::unique_ptr<ZrGeCurve2d>;

constexpr std::size_t kOwn = 0; // tag of the hatch's rim; edges follow

ZrGePoint2d startOf(const ZrGeCurve2d& curve)
{
    return curve.evalPoint(curve.interval().lowerBound());
}
ZrGePoint2d endOf(const ZrGeCurve2d& curve)
{
    return curve.evalPoint(curve.interval().upperBound());
}
ZrGePoint2d middleOf(const ZrGeCurve2d& curve)
{
    const ZrGeInterval range = curve.interval();
    return curve.evalPoint(range.lowerBound() + range.length() / 2);
}

// The rim of the hatch, of which stretches are taken away.
class Rim
{
public:
    Rim(const ZrDbHatch& hatch, double size) : m_allowed(size * 1e-7)
    {
        for (int i = 0; i < hatch.numLoops(); ++i)
            for (Curve2d& curve : hatch.loopCurvesAt(i))
                m_curves.push_back({std::move(curve), {}});
    }

    void addTo(std::vector<zr::NetCurve>& net) const
    {
        for (const Stretch& each : m_curves)
            net.emplace_back(std::shared_ptr<const ZrGeCurve2d>(each.curve->copy()), kOwn);
    }

    // False: the curve doesn't lie on the rim.
    bool takeAway(const ZrGeCurve2d& curve)
    {
        for (Stretch& each : m_curves) {
            double from = 0, middle = 0, to = 0;
            if (!isOn(*each.curve, startOf(curve), from) || !isOn(*each.curve, middleOf(curve), middle) ||
                !isOn(*each.curve, endOf(curve), to))
                continue;
            const ZrGeInterval range = each.curve->interval();
            // A whole circle begins and ends at one place.
            if (middle > std::max(from, to))
                (from > to ? from : to) = range.upperBound();
            if (middle < std::min(from, to))
                (from < to ? from : to) = range.lowerBound();
            each.gone.emplace_back(std::min(from, to), std::max(from, to));
            return true;
        }
        return false;
    }

    std::vector<Curve2d> rest()
    {
        std::vector<Curve2d> left;
        for (Stretch& each : m_curves) {
            const ZrGeInterval range = each.curve->interval();
            std::ranges::sort(each.gone);
            double at = range.lowerBound();
            const auto keepTo = [&](double to) {
                Curve2d part(each.curve->copy());
                if (part->setInterval(ZrGeInterval(at, to)) &&
                    part->length(at, to) > m_allowed) // else only rounding is left
                    left.push_back(std::move(part));
            };
            for (const auto& [from, to] : each.gone) {
                if (from > at)
                    keepTo(from);
                at = std::max(at, to);
            }
            if (range.upperBound() > at)
                keepTo(range.upperBound());
        }
        return left;
    }

    double allowed() const { return m_allowed; }

private:
    struct Stretch {
        Curve2d curve;
        std::vector<std::pair<double, double>> gone;
    };

    bool isOn(const ZrGeCurve2d& curve, ZrGePoint2d point, double& param) const
    {
        return curve.closestPointTo(point, param).distanceTo(point) <= m_allowed;
    }

    const double m_allowed;
    std::vector<Stretch> m_curves;
};

// Pieces that end where others begin, put one after the other. Empty: a loop stays open.
std::vector<std::vector<Curve2d>> loopsOf(std::vector<Curve2d> pieces, double allowed)
{
    std::vector<std::vector<Curve2d>> loops;
    while (!pieces.empty()) {
        std::vector<Curve2d>& loop = loops.emplace_back();
        loop.push_back(std::move(pieces.back()));
        pieces.pop_back();
        const ZrGePoint2d start = startOf(*loop.front());
        while (endOf(*loop.back()).distanceTo(start) > allowed) {
            const ZrGePoint2d end = endOf(*loop.back());
            const auto next = std::ranges::find_if(pieces, [&](const Curve2d& each) {
                return startOf(*each).distanceTo(end) <= allowed || endOf(*each).distanceTo(end) <= allowed;
            });
            if (next == pieces.end())
                return {};
            if (startOf(**next).distanceTo(end) > allowed)
                (*next)->reverse();
            loop.push_back(std::move(*next));
            pieces.erase(next);
        }
    }
    return loops;
}

std::vector<ZrGePoint2d> outlineOf(const zr::CurveNet::Loop& loop, double tolerance)
{
    std::vector<ZrGePoint2d> outline;
    for (const Curve2d& curve : loop.curves) {
        const auto points = zr::samplesOf(*curve, tolerance);
        outline.insert(outline.end(), points.begin(), points.end());
    }
    return outline;
}

// What bounds the area round the point: its outline, and the islands that lie directly in it.
std::vector<Curve2d> rimOfArea(std::vector<zr::CurveNet::Loop> loops, double tolerance,
                               std::vector<std::size_t>& tags)
{
    std::vector<std::vector<ZrGePoint2d>> outlines;
    for (const zr::CurveNet::Loop& each : loops)
        outlines.push_back(outlineOf(each, tolerance));
    std::vector<Curve2d> rim;
    for (std::size_t i = 0; i < loops.size(); ++i) {
        const auto holds = [&](std::size_t j) {
            return j > 0 && j != i && zr::contains(outlines[j], outlines[i].front());
        };
        bool isInIsland = false;
        for (std::size_t j = 1; i > 0 && j < loops.size(); ++j)
            isInIsland |= holds(j);
        if (isInIsland)
            continue;
        tags.insert(tags.end(), loops[i].tags.begin(), loops[i].tags.end());
        for (Curve2d& curve : loops[i].curves)
            rim.push_back(std::move(curve));
    }
    return rim;
}

// One that follows objects also follows those that now bound it, from a point in each of its areas.
void follow(ZrDbImpHatch& hatch, const ZrDbObjectIdArray& sources)
{
    for (ZrDbHatchLoop& loop : hatch.loops)
        loop.sources = sources;
    hatch.seedPoints.clear();
    for (ZrDbImpHatch::Part& part : hatch.parts()) {
        ZrDbHatch alone;
        alone.impHatch()->loops = std::move(part.loops);
        hatch.seedPoints.push_back(alone.impHatch()->middle());
    }
}
} // namespace

bool fills(const ZrDbHatch& hatch, const ZrGePoint3d& place)
{
    ZrGePoint2d low, high;
    if (!hatch.impHatch()->getGeomExtents2d(low, high))
        return false;
    const ZrGePoint2d point = hatch.impHatch()->planePoint(place);
    const auto holds = [&, tolerance = low.distanceTo(high) * 1e-5](const ZrDbHatchLoop* loop) {
        return zr::contains(loop->outline(tolerance), point);
    };
    return std::ranges::any_of(hatch.impHatch()->regions(), [&](const ZrDbImpHatch::Region& region) {
        return holds(region.outer) && std::ranges::none_of(region.holes, holds);
    });
}

ZrGePoint3d justInside(const ZrDbHatch& hatch, const ZrGePoint3d& place, double reach)
{
    constexpr int directions = 8;
    const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
    ZrGeVector3d inwards;
    int filled = 0;
    for (int i = 0; i < directions; ++i) {
        const double angle = 2 * std::numbers::pi * i / directions;
        const ZrGeVector3d aside = toWorld * ZrGeVector3d(std::cos(angle), std::sin(angle), 0) * reach;
        if (fills(hatch, place + aside)) {
            inwards += aside;
            ++filled;
        }
    }
    return filled == 0 || filled == directions ? place : place + inwards / filled;
}

ObjectChange trimmed(const ZrDbHatch& hatch, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole)
{
    const auto refused = [] { return ObjectChange::refused(Message::NothingCutsIt); };
    ZrGePoint2d low, high;
    if (!hatch.impHatch()->getGeomExtents2d(low, high) || !fills(hatch, place))
        return refused();
    const double size = low.distanceTo(high);
    Rim rim(hatch, size);
    std::vector<zr::NetCurve> curves;
    rim.addTo(curves);
    const zr::PlaceInPlane here{ZrGeMatrix3d::worldToPlane(hatch.normal()), low + (high - low) / 2, size};
    const std::vector<TrimEdges::EdgeShapes> others = edges.shapesIn(hatch, id);
    for (std::size_t i = 0; i < others.size(); ++i)
        for (const auto& shape : others[i].shapes)
            for (Curve2d& flat : zr::seenFromAbove(*shape, here))
                curves.emplace_back(std::move(flat), i + 1);
    const ZrGePoint3d point = here.toPlane * place;
    auto found = zr::CurveNet(std::move(curves)).around({point.x, point.y});
    if (!found || found->empty())
        return refused();

    std::vector<std::size_t> tags;
    std::vector<Curve2d> pieces = rimOfArea(std::move(*found), size * 1e-3, tags);
    std::erase_if(pieces, [&](const Curve2d& curve) { return rim.takeAway(*curve); });
    const bool isCut = !pieces.empty();
    for (Curve2d& each : rim.rest())
        pieces.push_back(std::move(each));
    if (pieces.empty())
        return takesWhole ? ObjectChange() : refused();
    if (!isCut && !takesWhole && hatch.numLoops() < 2)
        return refused();
    auto loops = loopsOf(std::move(pieces), std::max(rim.allowed() * 10, 1e-9));
    if (loops.empty())
        return refused();

    std::unique_ptr<ZrDbHatch> rest(static_cast<ZrDbHatch*>(hatch.clone()));
    ZrDbImpHatch& data = *rest->impHatch();
    data.loops.clear();
    for (auto& loop : loops) {
        data.loops.push_back(ZrDbHatchLoop::ofCurves(std::move(loop)));
        data.loops.back().type |= ZrDbHatch::kDerived;
    }
    data.markLoopRoles();
    if (hatch.associative()) {
        ZrDbObjectIdArray sources;
        hatch.getAssocObjIds(sources);
        for (const std::size_t tag : tags)
            if (tag != kOwn && !sources.contains(others[tag - 1].id))
                sources.append(others[tag - 1].id);
        follow(data, sources);
    }
    rest->evaluateHatch();
    ObjectChange change;
    change.pieces.push_back(std::move(rest));
    return change;
}
