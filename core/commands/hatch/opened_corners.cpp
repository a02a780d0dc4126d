/*
 * Judges whether a newly found area has run out through corners that came apart when its edges
 * changed. The constructor carries samples of the former outline to where their objects are now,
 * adds up the gaps between neighbours and keeps the strips that the edges swept. leadInto() then
 * measures what the new area covers beyond all of these and compares it with the gaps. If one
 * object can't be followed, the outline stays empty and nothing is said to lead out.
 */
#include "hatch/opened_corners.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <memory>
#include <optional>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "geometry/samples.h"

namespace
{

using Part = ZrDbImpHatch::Part;
using FlatCurves = std::vector<std::unique_ptr<ZrGeCurve2d>>;

// An object that bounds the area, as it was, and where each place of it is now.
class CarryingObject
{
public:
    CarryingObject(ZrDbObjectId id, const ChangedBoundary& changed, const zr::PlaceInPlane& plane)
    {
        const auto change = changed.find(id);
        // An object without an entry of its own follows the move that the others share.
        const auto move = change == changed.end() ? changed.others : change->second.move;
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
        if (!entity || entity->getEdges(edges) != Zorv::eOk)
            return;
        if (move) {
            m_move = plane.toPlane * *move * plane.toPlane.inverse();
            // The object has moved already, so the inverse move brings its edges back to where
            // they were.
            for (const auto& edge : edges)
                add(*std::unique_ptr<ZrGeCurve3d>(edge->transformedCopy(move->inverse())), plane, m_before);
        } else if (change->second.edges) {
            // It was reshaped instead: the change holds the former edges, the object the present
            // ones.
            for (const auto& edge : *change->second.edges)
                add(*edge, plane, m_before);
            for (const auto& edge : edges)
                add(*edge, plane, m_now);
        }
        for (const auto& edge : m_before) {
            zr::FlatBox& box = m_boxes.emplace_back();
            edge->boundBlock().getMinMaxPoints(box.min, box.max);
        }
    }

    bool isKnown() const { return !m_before.empty() && (m_move || !m_now.empty()); }

    std::optional<ZrGePoint2d> carried(ZrGePoint2d place, double width) const // nothing: it isn't on an edge
    {
        zr::FlatBox near{place, place};
        near.swell(width);
        // The first edge within the width decides. The box is swollen by the same width, so this
        // quick test leaves out no edge that is near enough.
        for (std::size_t i = 0; i < m_before.size(); ++i) {
            double param = 0;
            if (m_boxes[i].meets(near) &&
                m_before[i]->closestPointTo(place, param).distanceTo(place) <= width)
                return carried(i, param);
        }
        return {};
    }

    void addSwept(double fineness, std::vector<Outline>& swept) const
    {
        for (std::size_t i = 0; i < m_before.size(); ++i) {
            const ZrGeInterval range = m_before[i]->interval();
            ZrArray<ZrGePoint2d> places;
            ZrArray<double> params;
            m_before[i]->getSamplePoints(range.lowerBound(), range.upperBound(), fineness, places, params);
            Outline& way = swept.emplace_back(places.begin(), places.end()); // there, and back beside it
            // Backwards, to make a ring that doesn't cross itself: an edge from (0, 0) to (10, 0)
            // that went up by 2 gives (0, 0), (10, 0), (10, 2), (0, 2).
            for (int k = params.length() - 1; k >= 0; --k)
                way.push_back(carried(i, params[k]));
        }
    }

private:
    static void add(const ZrGeCurve3d& edge, const zr::PlaceInPlane& plane, FlatCurves& curves)
    {
        std::ranges::move(zr::seenFromAbove(edge, plane), std::back_inserter(curves));
    }

    // The same share of the edge, or what is nearest, where it has others now.
    ZrGePoint2d carried(std::size_t edge, double param) const
    {
        const ZrGePoint2d place = m_before[edge]->evalPoint(param);
        if (m_move) {
            const ZrGePoint3d now = *m_move * ZrGePoint3d(place.x, place.y, 0);
            return {now.x, now.y};
        }
        // With as many edges as before, they are matched by index. A parameter of 3 in 2 to 6 is a
        // share of 0.25, which in 0 to 8 is 2.
        if (m_now.size() == m_before.size()) {
            const ZrGeInterval before = m_before[edge]->interval(), now = m_now[edge]->interval();
            const double share = (param - before.lowerBound()) / before.length();
            return m_now[edge]->evalPoint(std::lerp(now.lowerBound(), now.upperBound(), share));
        }
        // Needs at least one present edge, which isKnown() has made sure of.
        const auto distance = [=](const auto& curve) { return curve->distanceTo(place); };
        double there = 0;
        return (*std::ranges::min_element(m_now, {}, distance))->closestPointTo(place, there);
    }

    FlatCurves m_before, m_now;
    std::vector<zr::FlatBox> m_boxes;
    std::optional<ZrGeMatrix3d> m_move; // in the plane
};

} // namespace

OpenedCorners::OpenedCorners(const Part& before, const ChangedBoundary& changed, const ZrGeVector3d& normal)
    : m_before(before.loops)
{
    constexpr int count = 400;
    constexpr double reach = 100; // sizes
    const double size = sizeOf(before), width = outlineWidth * size;
    const std::vector<Sample> samples = samplesAlong(m_before.front().outline(width / 4), count);
    const zr::PlaceInPlane plane{ZrGeMatrix3d::worldToPlane(normal), samples.front().place, reach * size};
    std::deque<CarryingObject> objects;
    for (const ZrDbObjectId id : m_before.front().sources)
        if (!objects.emplace_back(id, changed, plane).isKnown())
            return;
    for (const Sample& each : samples) {
        std::optional<ZrGePoint2d> now; // of several that lie there one may have stayed
        for (const CarryingObject& object : objects)
            if (const auto there = object.carried(each.place, width);
                there && (!now || there->distanceTo(each.place) < now->distanceTo(each.place)))
                now = there;
        // A place that lies on none of the objects is taken as unmoved.
        m_outline.push_back(now.value_or(each.place));
    }
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const std::size_t next = (i + 1) % samples.size();
        const ZrGeVector2d step = samples[next].place - samples[i].place;
        // How much the step to the next sample has changed: 0 where both moved alike. The last
        // sample is followed by the first, as the outline is closed.
        const double gap = (m_outline[next] - m_outline[i] - step).length();
        // A gap counts as a square of its width, but only if it is longer than the step itself, so
        // that slight stretching adds nothing. With a step of 1, a gap of 5 adds 25 and one of 0.8
        // adds 0.
        m_opened += gap > step.length() ? gap * gap : 0;
    }
    // Reached only when all objects are known; before that no strip is kept.
    for (const CarryingObject& object : objects)
        object.addSwept(outlineFineness * size, m_swept);
}

bool OpenedCorners::leadInto(const std::vector<ZrDbHatchLoop>& area) const
{
    // With gaps of 100 and a former area of 10 the limits are 25 and 15: the smaller counts, so 20
    // beside it lead out.
    constexpr double little = 0.25, // where an edge is bent, it passes over a little more
        most = 1.5;                 // of the area, however far one has gone
    const double beside = m_outline.empty() ? 0 : sizeBeside(area);
    return beside > std::min(little * m_opened, most * m_before.front().area());
}

double OpenedCorners::sizeBeside(const std::vector<ZrDbHatchLoop>& area) const
{
    constexpr int lines = 80; // of a grid over it
    constexpr std::size_t few = 3;
    const double width = outlineWidth * sizeOf({area, {}});
    const FilledPlaces now(area, width), before(m_before, width);
    const IndexedOutline carried(m_outline);
    ZrGePoint2d min, max;
    area.front().box().getMinMaxPoints(min, max);
    // The grid covers the box of the new outline, which must be the first loop, and is tested at
    // the middle of its fields.
    const ZrGeVector2d step = (max - min) / lines;
    std::vector<ZrGePoint2d> places;
    for (int i = 0; i < lines; ++i)
        for (int k = 0; k < lines; ++k)
            if (const ZrGePoint2d place(min.x + (i + 0.5) * step.x, min.y + (k + 0.5) * step.y);
                now.holds(place) && !carried.contains(place) && !before.holds(place))
                places.push_back(place);
    // What an edge passed over was gained by its move, not through a gap. Without places the
    // strips needn't be indexed.
    for (const Outline& way : places.empty() ? std::vector<Outline>() : m_swept) {
        const IndexedOutline swept(way);
        std::erase_if(places, [&](ZrGePoint2d place) { return swept.contains(place); });
    }
    // Up to three places are put down to the coarseness of the grid. Otherwise each stands for one
    // field: 50 places with steps of 0.1 make 0.5.
    return places.size() > few ? static_cast<double>(places.size()) * step.x * step.y : 0;
}
