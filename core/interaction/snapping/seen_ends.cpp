/*
 * Finds the place where an edge disappears into a face, to be snapped to instead of the hidden
 * end. The edge is first turned so that it leads away from that end, then cut into chords that are
 * tested against the faces near it. What they meet is refined on the curve itself. The first such
 * place that is seen from outside and fits what the pointer shows is the answer.
 */
#include "snapping/seen_ends.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <vector>

#include "geometry/curves3d.h"
#include "regeneration/seen_surfaces.h"
#include "requests/drawing_face.h"
#include "snapping/bent_faces.h"
#include "snapping/private/Aperture.h"
#include "spaceviews/SpaceModel.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// What may hide something in a box, but for an object itself.
class FacesNear
{
public:
    // The objects are looked up once for the box, so that many lines can be tested against them;
    // lines that leave the box may miss something.
    FacesNear(const SpaceModel& model, const ZrGeBoundBlock3d& box, ZrDbObjectId but = {})
        : m_model(model), m_objects(model.objectsIn(box)), m_but(but)
    {
    }

    bool areNone() const { return m_objects.empty(); }

    // Where a line runs through them, from its start on.
    std::vector<ZrGePoint3d> on(const ZrGePoint3d& from, const ZrGePoint3d& to) const
    {
        // Flat faces give their place at once. A bent one is met in its facets, so its body is
        // asked for the exact places, and once is enough however many facets the line pierces.
        const LineOfSight line{from, (to - from).normal()};
        std::vector<ZrGePoint3d> places;
        std::set<ZrDbStub*> bent;
        for (const SpaceModel::Pierced& each : m_model.piercedBy(from, to, m_objects))
            if (each.isSeenThrough)
                continue;
            else if (!each.isBent)
                places.push_back(each.place);
            else if (bent.insert(each.entity).second)
                std::ranges::copy(placesOnBodies(each.entity, line, m_but), std::back_inserter(places));
        // The bodies get a line without an end, so what lies before its start or beyond its length
        // is dropped here.
        std::erase_if(places, [&, length = from.distanceTo(to)](const ZrGePoint3d& place) {
            return line.heightOf(place) < 0 || line.heightOf(place) > length;
        });
        std::ranges::sort(places, {}, [&](const ZrGePoint3d& place) { return line.heightOf(place); });
        return places;
    }

private:
    const SpaceModel& m_model;
    const std::vector<const SpaceModel::Object*> m_objects;
    const ZrDbObjectId m_but;
};

// However near behind the face it lies, and however small the picture is.
bool isCovered(const SpaceModel& model, const ZrViewport& viewport, const ZrGePoint3d& place, double depth)
{
    // The line starts slightly off the place, or the face on which the place lies would count as
    // covering it. With a depth of 5 it is 50 times as long as the sight vector and begins at
    // 0.000005 of it.
    constexpr double atMost = 10, // a face that is seen nearly on edge lies much farther before it
        little = 1e-7;
    const ZrGeVector3d way = sightThrough(viewport, viewport.cvwtd(place)).towardsViewer * (atMost * depth);
    const ZrGePoint3d from = place + way * little, to = place + way * (1 - little);
    return !FacesNear(model, {from, to}).on(from, to).empty();
}

struct Entry { // of an edge into a face
    double param;
    ZrGePoint3d place;
};

// Chords lie beside a curve: lines along it meet the face nearer and nearer to where it does.
Entry onCurve(const ZrGeCurve3d& edge, const FacesNear& faces, Entry entry, double reach)
{
    // Each round lays a line along the tangent, takes the nearest place where it meets the face
    // and moves the parameter there. It ends when the step is negligible against the range, or
    // after eight rounds with what has been reached.
    constexpr int most = 8;
    constexpr double allowed = 1e-13;
    const ZrGeInterval range = edge.interval();
    for (int i = 0; i < most; ++i) {
        const ZrGePoint3d there = edge.evalPoint(entry.param);
        const ZrGeVector3d along = edge.derivative(entry.param, 1);
        const std::vector<ZrGePoint3d> places = faces.on(there - along * reach, there + along * reach);
        if (places.empty()) // the face ends there
            break;
        entry.place = *std::ranges::min_element(
            places, {}, [&](const ZrGePoint3d& place) { return place.distanceTo(there); });
        // The distance along the tangent as a step of the parameter: where the derivative is 2
        // long and the place lies 0.5 ahead, the step is 0.5 * 2 / 4 = 0.25.
        const double step = (entry.place - there).dotProduct(along) / along.lengthSqrd();
        // A tangent can lead beyond the end of the curve, where it must not be evaluated.
        entry.param = std::clamp(entry.param + step, range.lowerBound(), range.upperBound());
        if (std::abs(step) <= allowed * range.length())
            break;
    }
    return entry;
}

std::vector<Entry> entriesOf(const ZrGeCurve3d& edge, const FacesNear& faces, double pixel)
{
    // Chords stay within a tenth of a pixel and a ten-thousandth of the edge's size: with pixels
    // of 0.5 and a box 100 across, within the smaller of 0.05 and 0.01.
    constexpr double ofPixel = 0.1, ofSize = 1e-4, overlap = 1e-6, little = 1e-7;
    const ZrGeInterval range = edge.interval();
    const ZrGeBoundBlock3d box = edge.orthoBoundBlock();
    ZrArray<ZrGePoint3d> points;
    ZrArray<double> params;
    edge.getSamplePoints(range.lowerBound(), range.upperBound(),
                         std::min(ofPixel * pixel, ofSize * box.minPoint().distanceTo(box.maxPoint())),
                         points, params);
    std::vector<Entry> entries;
    for (int i = 1; i < points.length(); ++i) {
        const ZrGeVector3d chord = points[i] - points[i - 1];
        const double length = params[i] - params[i - 1];
        // Chords are lengthened a little at both ends, or a face that runs exactly through a
        // sample point could slip between two of them.
        for (const ZrGePoint3d& place :
             faces.on(points[i - 1] - chord * overlap, points[i] + chord * overlap)) {
            // From the share of the chord to the parameter: a quarter of the way between the
            // parameters 2 and 4 gives 2.5.
            const double share = (place - points[i - 1]).dotProduct(chord) / chord.lengthSqrd();
            const Entry entry{params[i - 1] + share * length, place};
            entries.push_back(edge.type() == ZrGe::kLineSeg3d ? entry : onCurve(edge, faces, entry, length));
        }
    }
    // An edge that merely begins or ends on a face doesn't run into it. With a range from 0 to 10
    // this drops what is within 0.000001 of either end.
    std::erase_if(entries, [&](const Entry& entry) {
        return entry.param < range.lowerBound() + little * range.length() ||
               entry.param > range.upperBound() - little * range.length();
    });
    return entries;
}

// Right before the face, whose own border may lie over the place itself, as in plans.
bool isSeenBefore(const ZrViewport& viewport, const ZrGeCurve3d& edge, const Entry& entry)
{
    // Tests a spot two pixels farther along the edge. A tiny step, scaled up, tells how long the
    // rest would be on the screen: if that is 400 and two pixels are 2, the spot is at 1/200 of
    // the rest. If the rest is shorter than two pixels there, the place is refused.
    constexpr double pixels = 2, little = 1e-4;
    const double rest = edge.interval().upperBound() - entry.param;
    const ZrGePoint3d there = viewport.cvwtd(edge.evalPoint(entry.param + little * rest)),
                      start = viewport.cvwtd(entry.place);
    const double way = std::hypot(there.x - start.x, there.y - start.y) / little,
                 back = pixels * viewport.scale().displayPerPixel;
    return way > back && !isBehindFace(viewport, edge.evalPoint(entry.param + rest * (back / way)));
}

// Away from the end; from that of a closed edge the way on which the pointer is nearer.
std::unique_ptr<ZrGeCurve3d> edgeFrom(const ZrGePoint3d& end, const ZrGeCurve3d& edge,
                                      const ZrGePoint3d& pointed)
{
    // A copy, as reversing must not touch the caller's edge. Afterwards the parameters grow away
    // from the hidden end, on which the tests of the entries rely.
    std::unique_ptr<ZrGeCurve3d> way(edge.copy());
    const ZrGeInterval range = edge.interval();
    // On a closed edge with parameters from 0 to 8, pointing at 3 keeps the direction and pointing
    // at 5 reverses it.
    const bool isForward = edge.isClosed() ? edge.paramOf(pointed) < range.lowerBound() + range.length() / 2
                                           : end.isEqualTo(edge.startPoint());
    if (!isForward)
        way->reverse();
    return way;
}
} // namespace

std::optional<ZrGePoint3d> seenEnd(const Aperture& aperture, const ZrGeCurve3d& edge, const ZrGePoint3d& end,
                                   ZrDbObjectId object)
{
    const ZrViewport& viewport = aperture.viewport();
    const std::shared_ptr<SpaceModel> model = viewport.regenMarks().model;
    if (!aperture.hidesLines() || !model || !edge.interval().isBounded())
        return {};
    // An end outside the aperture can still matter: it may be hidden, or the edge may show a part
    // of itself in the aperture.
    const bool isAway = !aperture.contains(end), isHidden = isBehindFace(viewport, end);
    if (isAway && !isHidden && !aperture.showsPartOf(edge))
        return {};
    const FacesNear faces(*model, edge.orthoBoundBlock(), object);
    if (faces.areNone())
        return {};
    const ZrGePoint3d pointed = aperture.nearestOn(edge);
    const std::unique_ptr<ZrGeCurve3d> way = edgeFrom(end, edge, pointed);
    // Asked of the turned copy, because reversing changes the parameters.
    const double pointedParam = way->paramOf(pointed);
    for (const Entry& entry : entriesOf(*way, faces, viewport.scale().displayPerPixel)) {
        // Past the pointer a place counts only if it is in the aperture itself; otherwise the
        // search is over.
        const bool isThere = aperture.contains(entry.place);
        if (entry.param > pointedParam && !isThere)
            break;
        // For a hidden end the first place seen from outside will do. If the end is outside the
        // aperture, the place must be inside. If the end is inside and seems visible, a face close
        // before it must cover it, which the coarser test may have missed.
        if (isSeenBefore(viewport, *way, entry) &&
            (isHidden || (isAway ? isThere : isCovered(*model, viewport, end, end.distanceTo(entry.place)))))
            return entry.place;
    }
    return {};
}
