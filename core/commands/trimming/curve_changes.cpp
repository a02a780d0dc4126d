/*
 * Works out what trimming or extending makes of a curve, and then carries it out in the drawing.
 * trimmed and trimmedAtOnce take the parameters of the cuts from TrimEdges, find the part that
 * each place lies on and gather the parts that stay; extended looks for the point that costs the
 * least growth. The result is an ObjectChange: a refusal, or the pieces that replace the curve,
 * where no pieces and no refusal mean that it goes altogether. carryOut is the step that puts such
 * a change into the drawing.
 */
#include "trimming/private/curve_changes.h"

#include <algorithm>
#include <cmath>

#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbSpline.h"
#include "geometry/rounding.h"
#include "hatch/hatch_maker.h"
#include "notices/succession.h"
#include "polylines/polyline_forms.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "throat/CommandSourceObject.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/TrimEdges.h"

namespace
{
// An edge at an end of an open curve takes nothing off. Who clicks a hair beyond that end means what lies
// before.
std::vector<double> withoutEnds(const ZrDbCurve& curve, std::vector<double> cuts)
{
    double start = 0, end = 0;
    curve.paramRange(start, end);
    // On a line from 0 to 10, cuts at 0, 4 and 10 leave just 4. The others keep their order, which
    // upper_bound needs later.
    std::erase_if(
        cuts, [&](double cut) { return isSamePlaceOn(curve, start, cut) || isSamePlaceOn(curve, cut, end); });
    return cuts;
}

ObjectChange cutOpen(const ZrDbCurve& curve, const std::vector<double>& all, double place)
{
    const std::vector<double> cuts = withoutEnds(curve, all);
    // Cuts must come in ascending order. On 0 to 10 with cuts at 3 and 7, a place at 5 leaves 0 to
    // 3 and 7 to 10, and a place at 1 leaves 3 to 10. With no cut left, neither piece is made and
    // the whole curve goes.
    const auto after = std::ranges::upper_bound(cuts, place);
    double start = 0, end = 0;
    curve.paramRange(start, end);
    ObjectChange change;
    if (after != cuts.begin())
        change.pieces.emplace_back(curve.part(start, *std::prev(after)));
    if (after != cuts.end())
        change.pieces.emplace_back(curve.part(*after, end));
    return change;
}

// Also over its start.
ObjectChange cutClosed(const ZrDbCurve& curve, const std::vector<double>& cuts, double place)
{
    const auto after = std::ranges::upper_bound(cuts, place);
    ObjectChange change;
    // On a ring from 0 to 10 with cuts at 2 and 6, a place at 4 leaves what runs from 6 over the
    // start to 2. Places at 1 and 8 lie in the same part, and both leave 2 to 6.
    change.pieces.emplace_back(partAround(curve, after == cuts.end() ? cuts.front() : *after,
                                          after == cuts.begin() ? cuts.back() : *std::prev(after)));
    return change;
}

// The last segment alone: a long polyline needn't be copied for each edge that it might reach.
std::unique_ptr<ZrDbCurve> endOf(const ZrDbCurve& curve, bool atStart)
{
    double start = 0, end = 0;
    // Parameters of a polyline count its segments: of 0 to 8, the end is 7 to 8. A single segment
    // has nothing to leave out and is cloned like other curves.
    if (isPolyline(&curve) && curve.paramRange(start, end) == Zorv::eOk && end - start > 1)
        return std::unique_ptr<ZrDbCurve>(atStart ? curve.part(start, start + 1) : curve.part(end - 1, end));
    return std::unique_ptr<ZrDbCurve>(ZrDbCurve::cast(curve.clone()));
}

// A helix goes on straight, and so becomes a spline.
std::unique_ptr<ZrDbCurve> freeCopy(const ZrDbCurve& curve)
{
    const auto* const spline = ZrDbSpline::cast(&curve);
    ZrDbEntity* made = nullptr;
    if (!spline || spline->isFreeForm() || zrdbConvertEntityToSpline(spline, made) != Zorv::eOk)
        made = ZrDbCurve::cast(curve.clone());
    return std::unique_ptr<ZrDbCurve>(ZrDbCurve::cast(made));
}

// How much longer it is when it reaches the point. Not above 0: it doesn't.
double growthTo(const ZrGePoint3d& point, const ZrDbCurve& end, double length, bool atStart)
{
    ZrGePoint3d place;
    if (ZrDbLine::cast(&end) || ZrDbRay::cast(&end)) { // points lie ahead
        atStart ? end.getStartPoint(place) : end.getEndPoint(place);
        return point.distanceTo(place);
    }
    const std::unique_ptr<ZrDbCurve> longer = freeCopy(end);
    return longer->extend(atStart, point) == Zorv::eOk ? lengthOf(*longer) - length : 0;
}

ObjectChange withoutCuts(bool isUntouched, bool takesWhole)
{
    // A closed curve with a single cut is refused even when takesWhole is set, as one cut doesn't
    // divide a ring.
    if (!isUntouched)
        return ObjectChange::refused(Message::ClosedIsCutTwice);
    return takesWhole ? ObjectChange() : ObjectChange::refused(Message::NothingCutsIt);
}

// The parts of a curve between its cuts, of which some go.
class CurveParts
{
public:
    CurveParts(const ZrDbCurve& curve, const std::vector<double>& cuts) : m_curve(curve), m_ends(cuts)
    {
        double start = 0, end = 0;
        curve.paramRange(start, end);
        // On a ring the first cut returns one turn later to close the last part: on 0 to 10, cuts
        // at 2 and 6 give the bounds 2, 6 and 12. An open curve with cuts at 3 and 7 gets 0, 3, 7
        // and 10.
        if (curve.isClosed()) {
            m_ends.push_back(cuts.front() + end - start);
        } else {
            m_ends = withoutEnds(curve, std::move(m_ends));
            m_ends.insert(m_ends.begin(), start);
            m_ends.push_back(end);
        }
        m_isGone.resize(m_ends.size() - 1);
    }

    void take(double param, bool takesWhole)
    {
        const auto after = std::ranges::upper_bound(m_ends, param);
        const std::size_t last = m_isGone.size() - 1;
        // With the bounds 2, 6 and 12, a param of 1 belongs to the part from 6 to 12. The minimum
        // is for a param at the very end of an open curve, which would otherwise fall behind the
        // last part.
        const std::size_t part = after == m_ends.begin() // of a closed one, before its first cut
                                     ? last
                                     : std::min<std::size_t>(after - m_ends.begin() - 1, last);
        const bool isRing = m_curve.isClosed();
        // Alone is a part with a gap or an open end on both sides. It has nothing left to be
        // trimmed back to, so it stays unless takesWhole is set. The order of the calls therefore
        // matters.
        const bool isAlone = (part > 0 ? m_isGone[part - 1] : !isRing || m_isGone[last]) &&
                             (part < last ? m_isGone[part + 1] : !isRing || m_isGone[0]);
        if (!isAlone || takesWhole)
            m_isGone[part] = m_isAnyGone = true;
    }

    ObjectChange rest() const
    {
        if (!m_isAnyGone)
            return ObjectChange::refused(Message::NothingCutsIt);
        ObjectChange change;
        const std::size_t count = m_isGone.size();
        std::size_t first = 0; // a ring is told from behind a gap
        // This ends because some part is gone, as checked above. Beginning at a gap keeps a run of
        // parts that goes over the start of the ring in one piece.
        while (m_curve.isClosed() && !m_isGone[first])
            ++first;
        for (std::size_t i = 0; i < count; ++i) {
            const std::size_t from = (first + i) % count;
            if (m_isGone[from])
                continue;
            // Neighbours that both stay become one piece. With the bounds 2, 4, 6 and 12 and the
            // part from 4 to 6 gone, one piece runs from 6 over the start to 4.
            while (i + 1 < count && !m_isGone[(first + i + 1) % count])
                ++i;
            const double start = m_ends[from], end = m_ends[(first + i) % count + 1];
            change.pieces.emplace_back(m_curve.isClosed() ? partAround(m_curve, start, inRange(end))
                                                          : m_curve.part(start, end));
            if (!change.pieces.back())
                return ObjectChange::refused(Message::NothingCutsIt);
        }
        return change;
    }

private:
    double inRange(double param) const // of a ring
    {
        double start = 0, end = 0;
        m_curve.paramRange(start, end);
        return param > end ? param - (end - start) : param;
    }

    const ZrDbCurve& m_curve;
    std::vector<double> m_ends; // one more than there are parts
    std::vector<bool> m_isGone;
    bool m_isAnyGone = false;
};
} // namespace

ObjectChange ObjectChange::unlessImpossible(FailureText why) &&
{
    // A change without pieces passes, since it means that the object goes.
    const bool isFailed = std::ranges::any_of(pieces, [](const auto& piece) { return !piece; });
    return isFailed ? refused(why) : std::move(*this);
}

bool isNearerToStart(const ZrDbCurve& curve, const ZrGePoint3d& place)
{
    if (ZrDbRay::cast(&curve))
        return true;
    double start = 0, end = 0, before = 0;
    curve.paramRange(start, end);
    // Compared by length, as parameters mislead: on a polyline with segments of 1 and 9, param 1.2
    // is past the middle of 0 to 2, but just 2.8 of 10 along, and so nearer to the start.
    return curve.lengthAt(paramSeenNear(curve, place), before) == Zorv::eOk && before < lengthOf(curve) / 2;
}

ObjectChange trimmed(const ZrDbCurve& curve, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole)
{
    if (edges.isSeenFromEdge(curve))
        return ObjectChange::refused(Message::CurveSeenFromEdge);
    const std::vector<double> cuts = edges.cutsOf(curve, id).params;
    if (cuts.size() < (curve.isClosed() ? 2 : 1))
        return withoutCuts(cuts.empty(), takesWhole);
    const double at = paramSeenNear(curve, place);
    ObjectChange change = curve.isClosed() ? cutClosed(curve, cuts, at) : cutOpen(curve, cuts, at);
    // carryOut would erase the curve for an empty change, so without takesWhole it becomes a
    // refusal here.
    if (change.pieces.empty() && !takesWhole) // edges at its ends alone
        return ObjectChange::refused(Message::NothingCutsIt);
    return std::move(change).unlessImpossible(Message::NothingCutsIt);
}

std::optional<ObjectChange> trimmedAtOnce(const ZrDbCurve& curve, ZrDbObjectId id,
                                          const std::vector<ZrGePoint3d>& places, const TrimEdges& edges,
                                          bool takesWhole)
{
    if (edges.isSeenFromEdge(curve))
        return ObjectChange::refused(Message::CurveSeenFromEdge);
    const TrimEdges::Cuts cuts = edges.cutsOf(curve, id);
    if (cuts.isByItself)
        return {};
    if (cuts.params.size() < (curve.isClosed() ? 2 : 1))
        return withoutCuts(cuts.params.empty(), takesWhole);
    CurveParts parts(curve, cuts.params);
    for (const double each : paramsSeenNear(curve, places))
        parts.take(each, takesWhole);
    return parts.rest();
}

std::unique_ptr<ZrDbCurve> withoutRepeatedEnds(const ZrDbCurve& curve)
{
    double start = 0, end = 0;
    if (!isPolyline(&curve) || curve.isClosed() || curve.paramRange(start, end) != Zorv::eOk)
        return nullptr;
    const auto areOne = [&](double one, double other) {
        ZrGePoint3d place, next;
        return curve.pointAt(one, place) == Zorv::eOk && curve.pointAt(other, next) == Zorv::eOk &&
               place.isEqualTo(next);
    };
    double first = start, last = end;
    // At least one segment stays. Points A, A, B, C, C have the params 0 to 4; the ends move in to
    // 1 and 3, which leaves A, B, C.
    while (last - first > 1 && areOne(last - 1, last))
        --last;
    while (last - first > 1 && areOne(first, first + 1))
        ++first;
    return first > start || last < end ? std::unique_ptr<ZrDbCurve>(curve.part(first, last)) : nullptr;
}

ObjectChange extended(const ZrDbCurve& curve, ZrDbObjectId id, const ZrGePoint3d& place,
                      const TrimEdges& edges)
{
    // A last segment without length has no direction to go on in. The shortened copy isn't
    // shortened again, so this calls itself just once; id still names the object in the drawing.
    if (const auto plain = withoutRepeatedEnds(curve))
        return extended(*plain, id, place, edges);
    ZrGePoint3d start;
    if (curve.isClosed() || curve.getStartPoint(start) != Zorv::eOk)
        return ObjectChange::refused(Message::HasNoEndToExtend);
    if (edges.isSeenFromEdge(curve))
        return ObjectChange::refused(Message::CurveSeenFromEdge);
    const bool atStart = isNearerToStart(curve, place);
    const std::unique_ptr<ZrDbCurve> end = endOf(curve, atStart);
    const double length = lengthOf(*end);
    double least = INFINITY;
    ZrGePoint3d goal;
    // Of growths of 0, 4 and 2.5, the 2.5 wins. A growth within rounding means that the curve
    // already ends there.
    for (const ZrGePoint3d& point : edges.beyond(curve, id, atStart))
        if (const double more = growthTo(point, *end, length, atStart);
            more > zr::roundingOnCurves(point) && more < least) {
            least = more;
            goal = point;
        }
    std::unique_ptr<ZrDbCurve> longer = freeCopy(curve);
    // goal holds a point of the edges only once least is finite, hence the order of the tests.
    if (!std::isfinite(least) || longer->extend(atStart, goal) != Zorv::eOk)
        return ObjectChange::refused(Message::MeetsNothing);
    ObjectChange change;
    change.pieces.push_back(std::move(longer));
    return change;
}

bool carryOut(ZrDbObjectId id, ObjectChange change, ZrDbObjectIdArray* made)
{
    if (change.refusal)
        return false;
    if (change.pieces.empty())
        return delent(id);
    const CommandSourceObject source(id);
    // The new ones first: what fails then takes nothing away.
    ZrDbObjectIdArray added;
    const auto takeBack = [&] {
        for (const ZrDbObjectId each : added)
            delent(each);
        return false;
    };
    // The first piece is left out: it goes into the existing object, which keeps its id.
    for (std::size_t i = 1; i < change.pieces.size(); ++i) {
        ZrDbEntity* const piece = change.pieces[i].release();
        if (apndrZrDbEntity(piece) != Zorv::eOk)
            return takeBack();
        added.append(piece->objectId());
    }
    if (!reshape(id, *change.pieces.front()))
        return takeBack();
    if (!added.isEmpty()) {
        ZrDbObjectIdArray pieces({id});
        pieces.append(added);
        succeed(id, pieces);
    }
    zrdbWatchBoundary(id); // of a hatch that follows its edges
    drawInPlaceOf(id, added);
    if (made)
        made->append(added);
    return true;
}
