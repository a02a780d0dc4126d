/*
 * Finds where a hatched area lies after objects around it have moved, changed shape or come anew.
 * An area whose boundary has gone one way is carried along with it. Otherwise it is traced again
 * from several places in it, and of the areas found the one most like the old one is taken. Edges
 * are judged by carrying their places back to where they were before the change and asking whether
 * the hatch ended there or went on. Places and loops are in the hatch's plane, moves and curves in
 * the world, and nearly all tolerances grow with the size of the area.
 */
#include "hatchfollowing/areas_found_again.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <optional>
#include <set>
#include <tuple>

#include "boundaries/traced_area.h"
#include "database/open_objects.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/area.h"
#include "hatch/compared_areas.h"
#include "hatch/edge_places.h"
#include "hatch/gone_edges.h"
#include "hatch/hatch_maker.h"
#include "hatch/lost_areas.h"
#include "hatch/objects_around.h"
#include "hatchfollowing/edge_sides.h"
#include "hatchfollowing/edges_beyond_change.h"
#include "hatchfollowing/ground_behind.h"
#include "hatchfollowing/later_furniture.h"
#include "hatchfollowing/openings.h"
#include "hatchfollowing/passed_ground.h"
#include "modeler/region.h"
#include "regeneration/seen_parts.h"

using Part = ZrDbImpHatch::Part;

namespace
{

// The place is taken at height zero and the height of the result is dropped, so the matrix must
// map the plane onto itself. A move in world coordinates has to be converted first.
ZrGePoint2d moved(ZrGePoint2d place, const ZrGeMatrix3d& inPlane)
{
    const ZrGePoint3d there = inPlane * ZrGePoint3d(place.x, place.y, 0);
    return {there.x, there.y};
}

} // namespace

// The order counts: places the user has clicked come first, then the middle, then places between
// it and the corners. One caller tries the first alone. The result may be empty.
std::vector<ZrGePoint2d> seedsIn(const Part& part, double fineness)
{
    constexpr std::size_t enoughCorners = 16; // each may be traced from
    std::vector<ZrGePoint2d> seeds = part.seedPoints;
    ZrDbHatch alone;
    alone.impHatch()->loops = part.loops;
    const ZrGePoint2d middle = alone.impHatch()->middle();
    seeds.push_back(middle);
    const Outline corners = part.loops.front().outline(fineness);
    // At most sixteen corners are taken for each share. With 100 corners the step is 100 / 16 + 1
    // = 7, which gives 15 of them.
    const std::size_t step = corners.size() / enoughCorners + 1;
    // Corners lie on the edge itself, where tracing has no clear side, so they are drawn towards
    // the middle: one at distance 10 gives places at 5 and 9.
    for (const double share : {0.5, 0.9})
        for (std::size_t i = 0; i < corners.size(); i += step)
            seeds.push_back(middle + (corners[i] - middle) * share);
    const FilledPlaces area(part.loops, fineness);
    // The middle of an L or of a ring may lie outside it or in a hole, and a corner drawn inwards
    // may as well. An old click may no longer be in the area either.
    std::erase_if(seeds, [&](ZrGePoint2d seed) { return !area.holds(seed); });
    return seeds;
}

namespace
{

// Whatever bounded the area does so still, or lies in it: else it has run out into the one beside.
bool hasObjectsOf(const ZrDbHatchLoop& before, const std::vector<ZrDbHatchLoop>& now)
{
    return std::ranges::all_of(before.sources, [&](ZrDbObjectId object) { return hasObject(now, object); });
}

using WayBack = std::function<ZrGePoint2d(ZrGePoint2d)>; // where a place was. None: nobody knows

// An object with several outlines, such as a block, may bound an area by some of them alone: where the hatch
// went on across one, it still does, also where that one lies across its edge now.
class FilledBefore
{
public:
    // `old` is filled where holes were lost that it had `before`.
    FilledBefore(const Part& old, const Part& before, const ChangedBoundary& changed, const ZrDbHatch& hatch)
        : FilledBefore(old, before, changed, hatch, loopsBesideOthers(before.loops, hatch.hatchStyle()))
    {
    }

    // What has bounded it does so also while it is hidden, with all that was seen until then: it may move
    // there. What was hidden before doesn't.
    bool isStillSeen(const TracedEdge& edge) const
    {
        if (edge.hiddenBy.isNull())
            return true;
        // What didn't bound the area counts as seen, though hidden, only where the hatch is still
        // among its persistent reactors.
        if (!hasObject(m_before.loops, edge.object))
            return isWatched(edge.object); // it was erased meanwhile
        // An empty set goes in first and is filled below, so that the search for hiders runs once
        // for an object, however many of its edges are asked about.
        const auto [known, isNew] = m_hiders.try_emplace(edge.object);
        if (isNew) {
            const ZrGePoint2d start = m_before.loops.front().start();
            ZrDbObjectIdArray edges;
            for (const ZrDbHatchLoop& loop : m_before.loops)
                edges.append(loop.sources);
            known->second =
                hidersOf(edge.object, edges, m_normal, {start.x, start.y, m_elevation}, sizeOf(m_before),
                         2 * m_width, // round outlines are compared by their chords
                         [&](const ZrGeCurve2d& curve) { return endsOn(edge.object, curve); });
        }
        return known->second.contains(edge.hiddenBy);
    }

    bool isAcross(ZrDbObjectId object, const ZrGeCurve2d& curve) const
    {
        // The answer depends on the edge and on the state before the change, neither of which
        // alters during a search, so it is kept.
        return keptAnswer(m_across, object, curve, [&] { return partsArea(object, curve); });
    }

    bool partsArea(ZrDbObjectId object, const ZrGeCurve2d& curve) const
    {
        // An edge that gives no outline parts nothing.
        const Outline edge = thereAndBack(curve, m_width);
        return !edge.empty() && isAcross(object, edge);
    }

    // Where an edge that bounds it in one place enters and leaves it in others: it has trimmed the hatch, and
    // runs on through the rest. What has come since may lie where such an edge was.
    std::vector<double> endsAlong(ZrDbObjectId object, const ZrGeCurve2d& curve, bool isLater = false) const
    {
        // Later objects have answers of their own, since for the same edge the way back is looked
        // for under other conditions.
        return keptAnswer(m_ends[isLater], object, curve, [&] { return findEnds(object, curve, isLater); });
    }

    // Gives parameters at which to cut the curve, in rising order: where it enters the former
    // area, then where it leaves it, and so on.
    std::vector<double> findEnds(ZrDbObjectId object, const ZrGeCurve2d& curve, bool isLater) const
    {
        // A curve with parameters from 0 to 10 is looked at every 0.05. Thirty halvings then
        // narrow each end to less than 1e-10.
        constexpr int count = 200, halvings = 30;
        enum Place { Beside, OnEdge, Within };
        // Only objects of the outer loop have trimmed the hatch from outside. For others there is
        // no way back, and so no cut, unless they are later ones.
        const WayBack back = isLater || m_before.loops.front().sources.contains(object)
                                 ? wayBack(object, thereAndBack(curve, m_width))
                                 : nullptr;
        if (!back)
            return {};
        // An endless line would otherwise spread its samples so far apart that they could miss the
        // area.
        const ZrGeInterval range = rangeNear(curve, back);
        const auto paramOf = [=](int i) {
            return std::lerp(range.lowerBound(), range.upperBound(), static_cast<double>(i) / count);
        };
        const auto placeAt = [&](double param) {
            const ZrGePoint2d place = back(curve.evalPoint(param));
            // The edge is asked about first: a place within the tolerance of it counts as on it,
            // even where the area holds it too.
            return m_area.ends(place, m_width) ? OnEdge : m_area.holds(place) ? Within : Beside;
        };
        // Either bound may be the greater one, as only their middle is used. What comes back is
        // the bound that isn't within, so the cut lies at the edge or a hair beyond it.
        const auto endBetween = [&](double inside, double outside) {
            for (int i = 0; i < halvings; ++i)
                (placeAt((inside + outside) / 2) == Within ? inside : outside) = (inside + outside) / 2;
            return outside;
        };
        std::vector<Place> places;
        for (int i = 0; i <= count; ++i)
            places.push_back(placeAt(paramOf(i)));
        // Two samples in a row must lie on the edge. A curve that merely crosses it has single
        // ones there, hasn't bounded the area, and gets no cuts.
        if (std::ranges::search_n(places, 2, OnEdge).empty())
            return {};
        std::vector<double> ends;
        const auto goesOn = [&](double param) { return !isEndOf(object, curve.evalPoint(param)); };
        std::optional<double> entry; // none after a loose end, which separates nothing
        // A piece that starts within, such as a segment of a polyline, has come in through the
        // piece before, so its own start serves as entry.
        if (places.front() == Within && goesOn(paramOf(0)))
            entry = paramOf(0);
        // With samples beside, within, within, on the edge, the entry is found between the first
        // two and the exit between the last two, and both are stored. Without an entry the exit is
        // dropped, as one end of that stretch is loose.
        for (int i = 1; i <= count; ++i) {
            const bool isWithin = places[i] == Within, wasWithin = places[i - 1] == Within;
            if (isWithin && !wasWithin)
                entry = endBetween(paramOf(i), paramOf(i - 1));
            else if (wasWithin && !isWithin && entry)
                ends.insert(ends.end(), {*entry, endBetween(paramOf(i - 1), paramOf(i))});
        }
        // The next piece carries on from here, so only the entry is stored, and the number of ends
        // may be odd.
        if (places.back() == Within && entry && goesOn(paramOf(count)))
            ends.push_back(*entry);
        return ends;
    }

    bool reachesNextRoom(const std::vector<ZrDbHatchLoop>& now) const
    {
        // The comparison of areas is kept for outlines with a block whose move is unknown. Where
        // moves are known, an area may rightly lie mostly beside its old place.
        return isHoleOf(now.front(), m_before.loops) || !m_ground.placesGained(now).empty() ||
               (showsOthers(m_before.loops.front()) && isMostlyBeside(now));
    }

    // A symbol or polyline has gone with the edge that it had here, and cuts off a corner with another one.
    bool isBoundByOtherEdges(const ZrDbHatchLoop& now) const
    {
        const Outline outline = now.outline(m_width / 4);
        bool hasMoved = false;
        for (const ZrDbObjectId id : now.sources) {
            const auto change = m_changed.find(id);
            if (change == m_changed.end() || !change->second.move ||
                !m_before.loops.front().sources.contains(id))
                continue;
            hasMoved = true;
            // For a place on the new outline: it lies on the object now, and was on the edge of
            // the hatch before the object moved. The move exists, as the test above has made sure.
            const ZrGeMatrix3d back = moveInPlane(id)->inverse();
            const auto wasEdge = [&](ZrGePoint2d place) {
                return edgeNow(id).holds(place) && m_area.ends(moved(place, back), m_width);
            };
            // More than 0.005 of the outline, or five samples in a thousand, is more than a mere
            // crossing: the object bounds the area with its old edge still.
            if (isMoreThere(outline, singlePlaces, wasEdge, fine))
                return false;
        }
        // If nothing in the outer loop has moved, there is nothing to object to.
        return hasMoved;
    }

    // A construction line, say: it runs on beyond the room, and may part that somewhere else now.
    bool isLineTurned() const
    {
        std::vector<const BoundaryChange*> changes;
        for (const ZrDbObjectId id : m_before.loops.front().sources)
            if (const auto change = m_changed.find(id); change != m_changed.end())
                changes.push_back(&change->second);
        // With two or more changed objects no single line can be blamed. The former shape is
        // needed as well, since the direction before the move is read from it.
        if (changes.size() != 1 || !changes[0]->move || !changes[0]->before)
            return false;
        ZrGeLine3d line;
        const std::unique_ptr<ZrGeCurve3d> shape(changes[0]->before->toGeCurve());
        // A line that has only been shifted stays parallel to itself and doesn't count. The
        // direction is read only after isLinear has filled the line.
        return shape && shape->isLinear(line) &&
               !line.direction().isParallelTo(*changes[0]->move * line.direction());
    }

private:
    static constexpr int fine = 1000;             // places along an edge
    static constexpr double singlePlaces = 0.005; // less are those where it meets another one
    using EdgeKey = std::tuple<ZrDbObjectId, double, double, double, double, double, double>;

    // Members are initialised in the order of their declaration, on which this relies: m_toPlane
    // needs m_normal, and m_area needs m_width.
    FilledBefore(const Part& old, const Part& before, const ChangedBoundary& changed, const ZrDbHatch& hatch,
                 const std::vector<ZrDbHatchLoop>& shown)
        : m_hatch(hatch.objectId()), m_before(before), m_changed(changed), m_normal(hatch.normal()),
          m_elevation(hatch.elevation()), m_toPlane(ZrGeMatrix3d::worldToPlane(m_normal)),
          m_width(outlineWidth * sizeOf(old)), m_area(shown, m_width / 4), m_ground(old, changed, hatch)
    {
    }

    bool isWatched(ZrDbObjectId object) const
    {
        // An object that can't be opened is watched by nobody.
        const ZrDbObjectPointer<ZrDbEntity> entity(object);
        return entity && entity->hasPersistentReactor(m_hatch);
    }

    // Each place from which the area is looked for asks about the same edges.
    template <class Answers, class Find>
    static typename Answers::mapped_type keptAnswer(Answers& answers, ZrDbObjectId object,
                                                    const ZrGeCurve2d& curve, const Find& find)
    {
        const ZrGeInterval range = curve.interval();
        // An endless curve has no end points to make a key of, so its answer is worked out each
        // time.
        if (!range.isBounded())
            return find();
        const ZrGePoint2d from = curve.startPoint(), to = curve.endPoint(),
                          middle = curve.evalPoint(std::midpoint(range.lowerBound(), range.upperBound()));
        // The middle tells apart curves with the same ends, as the two halves of a circle are. The
        // coordinates are compared exactly, which is enough for the same edge handed in again.
        const EdgeKey edge{object, from.x, from.y, middle.x, middle.y, to.x, to.y};
        auto known = answers.find(edge);
        if (known == answers.end())
            known = answers.emplace(edge, find()).first;
        return known->second;
    }

    // Where an edge of several pieces goes on in the next one it has none.
    bool isEndOf(ZrDbObjectId object, ZrGePoint2d place) const
    {
        const ZrDbObjectPointer<ZrDbCurve> curve(object);
        ZrGePoint3d start, end;
        // True also for what is no curve, such as a block: its pieces then get no entry at their
        // start and no cut for running on.
        if (!curve || (!curve->isClosed() &&
                       (curve->getStartPoint(start) != Zorv::eOk || curve->getEndPoint(end) != Zorv::eOk)))
            return true; // nobody knows
        // The object's ends are in the world and the place is in the plane, so they are flattened
        // before they are compared.
        const auto isThere = [&](const ZrGePoint3d& point) {
            const ZrGePoint3d flat = m_toPlane * point;
            return place.distanceTo({flat.x, flat.y}) <= m_width;
        };
        return !curve->isClosed() && (isThere(start) || isThere(end));
    }

    // Of a straight one, which may be endless.
    ZrGeInterval rangeNear(const ZrGeCurve2d& curve, const WayBack& back) const
    {
        const ZrGeInterval range = curve.interval();
        if (curve.type() != ZrGe::kLineSeg2d)
            return range;
        // The box is that of the area before the change, so the line is carried back there too.
        const ZrGePoint2d start = back(curve.startPoint());
        const ZrGeVector2d way = back(curve.endPoint()) - start;
        ZrGePoint2d min, max;
        m_before.loops.front().box().getMinMaxPoints(min, max);
        // Both are shares of the line's length. For a line of 1000, a box with a diagonal of 10
        // and its centre at 400 along the line, reach is 0.01 and middle 0.4. The range is then
        // 0.39 to 0.41, and 200 steps are 0.1 apart instead of 5.
        const double reach = min.distanceTo(max) / way.length(),
                     middle = (min + (max - min) / 2 - start).dotProduct(way) / way.lengthSqrd();
        const auto paramAt = [&](double share) {
            // Shares beyond the line's ends are drawn back to them. A line that ends far from the
            // box gets a range without length.
            return std::lerp(range.lowerBound(), range.upperBound(), std::clamp(share, 0.0, 1.0));
        };
        return {paramAt(middle - reach), paramAt(middle + reach)};
    }
    // Where the hatch has ended along an edge, as that lies now.
    Outline endsOn(ZrDbObjectId object, const ZrGeCurve2d& edge) const
    {
        constexpr std::size_t least = 5; // less are places where it meets an edge
        const std::optional<ZrGeMatrix3d> move = moveInPlane(object);
        // An object with another shape can't be carried back, so all of its edge is taken. A block
        // made anew is compared where it lies now.
        const bool isKnown = move || showsOthers(object);
        const ZrGeMatrix3d back = move.value_or(ZrGeMatrix3d()).inverse(); // most of a block stays
        const auto hasEnded = [&](ZrGePoint2d place) {
            // The hatch may have ended here because of some other object that has gone since, and
            // that says nothing about this one.
            return m_area.ends(place, m_width) && !hasBeenLeft(place, object);
        };
        Outline ends;
        for (const Sample& sample : samplesAlong(thereAndBack(edge, m_width), fine))
            if (!isKnown || hasEnded(moved(sample.place, back)))
                ends.push_back(sample.place);
        // Six places or more are needed. With fewer, the edge counts as one at which the hatch
        // hasn't ended.
        return ends.size() > least ? ends : Outline();
    }

    // Another object had its edge there: it has ended the hatch.
    bool hasBeenLeft(ZrGePoint2d place, ZrDbObjectId object) const
    {
        return std::ranges::any_of(m_changed, [&](const auto& each) {
            const auto& [id, change] = each;
            if (id == object || !hasObject(m_before.loops, id))
                return false;
            // A former shape can be asked directly. Without one, the place is carried forward by
            // the object's move and looked for on its edges of today.
            if (change.before)
                return formerEdge(id, *change.before).holds(place);
            const std::optional<ZrGeMatrix3d> move = moveInPlane(id);
            return move && edgeNow(id).holds(moved(place, *move));
        });
    }

    const EdgeNow& edgeNow(ZrDbObjectId object) const
    {
        // The second and third use of the object belong to different things: one is the key, the
        // other builds the EdgeNow, and only if there is none yet. Map entries stay where they
        // are, so the reference holds while others are added.
        return m_edgesNow.try_emplace(object, object, m_normal, m_width).first->second;
    }

    // A block was made anew, or read again: where its edges have gone, nobody knows.
    bool showsOthers(ZrDbObjectId object) const
    {
        return !moveInPlane(object) && object.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
    }
    bool showsOthers(const ZrDbHatchLoop& loop) const
    {
        return std::ranges::any_of(loop.sources, [this](ZrDbObjectId id) { return showsOthers(id); });
    }

    // A wall has gone elsewhere, and left its hatch in the room.
    bool isMostlyBeside(const std::vector<ZrDbHatchLoop>& now) const
    {
        constexpr double most = 0.5;
        const Outline before = m_before.loops.front().outline(m_width / 4),
                      after = now.front().outline(m_width / 4);
        // An area of 10 that shares 4 with the old one lies mostly beside it, as 4 is less than 5.
        // Its own size is measured by the same function, so both sides of the comparison are
        // alike.
        return sharedArea(after, before) < most * sharedArea(after, after);
    }

    // Nothing: the object has another shape.
    std::optional<ZrGeMatrix3d> moveInPlane(ZrDbObjectId object) const
    {
        // An object that isn't listed has moved as the others have, so nothing comes back only for
        // listed ones without a move.
        const auto change = m_changed.find(object);
        const std::optional<ZrGeMatrix3d> move =
            change == m_changed.end() ? m_changed.others : change->second.move;
        // Read from the right: from the plane into the world, moved there, and back into the
        // plane.
        return move ? std::optional(m_toPlane * *move * m_toPlane.inverse()) : std::nullopt;
    }
    // Tries the surest way first: the inverse of a known move, then the place itself where the
    // curve still runs along its old course, then the matching place on the former curve.
    WayBack wayBack(ZrDbObjectId object, const Outline& edge) const
    {
        constexpr double most = 0.5;
        if (const std::optional<ZrGeMatrix3d> move = moveInPlane(object))
            return [back = move->inverse()](ZrGePoint2d place) { return moved(place, back); };
        const ZrDbObjectPointer<ZrDbCurve> now(object);
        // The object is surely listed, since moveInPlane has an answer for all that aren't.
        const std::shared_ptr<const ZrDbCurve> before = m_changed.find(object)->second.before;
        // Without a former shape there is nothing to go back to. A curve that still exists must
        // also belong to the outer loop.
        if (!before || (now && !m_before.loops.front().sources.contains(object)))
            return {};
        const SeenCurve& former = formerEdge(object, *before);
        // A line that was only lengthened or trimmed lies mostly where it was, and its places
        // haven't moved. Matching them by share would shift them all.
        if (isMoreThere(edge, most, [&](ZrGePoint2d place) { return former.holds(place); }))
            return [](ZrGePoint2d place) { return place; };
        if (!now) // a body was made of it
            return {};
        using Shape = std::shared_ptr<const ZrGeCurve3d>;
        // A std::function must be copyable, so the shapes are shared and not owned alone. It also
        // holds this object, and mustn't outlive it.
        return [this, shape = Shape(now->toGeCurve()), former = Shape(before->toGeCurve()),
                toWorld = m_toPlane.inverse()](ZrGePoint2d place) { // it was stretched
            const auto share =
                sameShareOf(*shape, toWorld * ZrGePoint3d(place.x, place.y, 0), m_normal, *former);
            // No matching place: it stands for itself.
            if (!share)
                return place;
            const ZrGePoint3d back = m_toPlane * former->evalPoint(share->paramOfOther);
            return ZrGePoint2d(back.x, back.y);
        };
    }

    const SeenCurve& formerEdge(ZrDbObjectId object, const ZrDbCurve& before) const
    {
        constexpr double farthest = 1e3; // sizes of the hatch, along endless lines
        const auto known = m_formerEdges.find(object);
        if (known != m_formerEdges.end())
            return known->second;
        const ZrGePoint2d place = m_before.loops.front().start();
        // A hatch of size 5 has former edges kept up to 5000 from the start of its outline.
        const zr::PlaceInPlane here{m_toPlane, place, farthest * sizeOf(m_before)};
        return m_formerEdges.emplace(object, SeenCurve(before, here, m_width)).first->second;
    }

    Outline placesBefore(ZrDbObjectId object, Outline line) const // empty: nobody knows
    {
        // The line is handed over by value and overwritten below, so the caller's own stays as it
        // was.
        const WayBack back = wayBack(object, line);
        if (!back)
            return {};
        std::ranges::transform(line, line.begin(), back);
        return line;
    }
    bool wasFilledAlong(const Outline& before) const
    {
        constexpr double least = 0.02;
        // More than one place in fifty must have been filled. An unknown past gives an empty
        // outline, which counts as not filled, so such an edge isn't left out.
        return !before.empty() &&
               isMoreThere(before, least, [&](ZrGePoint2d place) { return m_area.holds(place); });
    }
    bool isAcross(ZrDbObjectId object, const Outline& line) const
    {
        const Outline before = placesBefore(object, line);
        const auto hasEnded = [&](ZrGePoint2d place) { return m_area.ends(place, m_width); };
        // Nearly all of thousands are edges of the area, which their first places tell.
        constexpr auto enough = static_cast<std::size_t>(singlePlaces * fine) + 1;
        // Enough is 6 here: six places of a thousand are 0.006, more than 0.005. If all six lie on
        // the edge, the full count below could only say no as well.
        static_assert(static_cast<double>(enough) / fine > singlePlaces);
        const std::vector<Sample> first = samplesAlong(before, fine, enough);
        // The size is asked too, because all_of holds for no samples at all and a few would prove
        // nothing.
        if (first.size() == enough && std::ranges::all_of(first, hasEnded, &Sample::place))
            return false;
        // The hatch went on across the line: it ran through filled ground, and at most five places
        // in a thousand were on the area's edge, as where it meets the walls at both ends.
        return wasFilledAlong(before) && !isMoreThere(before, singlePlaces, hasEnded, fine);
    }

    const ZrDbObjectId m_hatch;
    // This and the changes are held by reference, so both must outlive the object.
    const Part& m_before;
    const ChangedBoundary& m_changed;
    const ZrGeVector3d m_normal;
    const double m_elevation;
    const ZrGeMatrix3d m_toPlane;
    // The tolerance for all comparisons of places, taken from the size of the part without its
    // lost holes.
    const double m_width;
    const FilledPlaces m_area;
    const PassedGround m_ground;
    // The maps from here on fill up in const methods. They hold for one state of the drawing, and
    // one object mustn't be asked from several threads at once.
    mutable std::map<EdgeKey, bool> m_across;
    mutable std::map<EdgeKey, std::vector<double>> m_ends[2];        // of its own edges, and of later ones
    mutable std::map<ZrDbObjectId, std::set<ZrDbObjectId>> m_hiders; // what was seen then, by object
    mutable std::map<ZrDbObjectId, SeenCurve> m_formerEdges;         // of what has changed
    mutable std::map<ZrDbObjectId, EdgeNow> m_edgesNow;              // of what has moved, and is no curve
};

// Loops and seeds are in the plane, while the move is one of the world. It must leave the plane
// flat, which the callers check.
Part movedBy(const ZrGeMatrix3d& move, Part part, const ZrGeMatrix3d& toPlane)
{
    const ZrGeMatrix3d inPlane = toPlane * move * toPlane.inverse();
    for (ZrDbHatchLoop& loop : part.loops)
        loop.transformBy(inPlane);
    for (ZrGePoint2d& seed : part.seedPoints)
        seed = moved(seed, inPlane);
    return part;
}

// Nothing: no part of it that is as large has moved the same way.
std::optional<ZrGeMatrix3d> moveOfMost(const ZrDbHatchLoop& outline, const ChangedBoundary& changed,
                                       const ZrGeVector3d& normal, double width)
{
    // In a room of 10 by 2, both long walls make 20 of 24, or 0.83, and their move is taken. One
    // long and one short wall make only half.
    constexpr double most = 0.7;
    const Outline places = outline.outline(width / 4);
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    // Each moved object puts its own move forward, and the first that enough of the outline has
    // followed wins. Unchanged and reshaped objects have none to offer.
    for (const ZrDbObjectId id : outline.sources) {
        const auto first = changed.find(id);
        if (first == changed.end() || !first->second.move)
            continue;
        const ZrGeMatrix3d& move = *first->second.move;
        std::vector<std::unique_ptr<EdgeNow>> moved;
        for (const ZrDbObjectId other : outline.sources)
            if (const auto change = changed.find(other);
                change != changed.end() && change->second.move && change->second.move->isEqualTo(move))
                moved.push_back(std::make_unique<EdgeNow>(other, normal, width));
        const ZrGeMatrix3d inPlane = toPlane * move * toPlane.inverse();
        if (isMoreThere(places, most, [&](ZrGePoint2d place) {
                // The vector above hides the function of the same name, so the place is carried
                // over by hand.
                const ZrGePoint3d now = inPlane * ZrGePoint3d(place.x, place.y, 0);
                return std::ranges::any_of(moved, [&](const auto& edge) {
                    return edge->holds({now.x, now.y});
                });
            }))
            return move;
    }
    return {};
}

// Of a window, say, within the solid that bounds it. Nothing: its sides have moved otherwise than each other.
std::optional<ZrGeMatrix3d> moveOfEdgesAlong(const ZrDbHatchLoop& loop, const ChangedBoundary& changed,
                                             const ZrGeVector3d& normal, double width)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    const IndexedOutline outline(loop.outline(width / 4));
    const auto placeOn = [](const ZrGeCurve3d& edge, double share) {
        const ZrGeInterval range = edge.interval();
        return edge.evalPoint(std::lerp(range.lowerBound(), range.upperBound(), share));
    };
    // The shift seen last. The next one must agree with it to within the tolerance, so a turned
    // object, whose ends shift differently, gives nothing.
    std::optional<ZrGeVector3d> way;
    for (const ZrDbObjectId id : loop.sources) {
        const auto change = changed.find(id);
        // An unlisted object becomes a null id, which opens nothing. So the change is only read
        // below where there is one, and a single unchanged source ends the search.
        const ZrDbObjectPointer<ZrDbEntity> entity(change == changed.end() ? ZrDbObjectId() : id);
        if (!entity)
            return {};
        for (const zr::FollowedEdge& edge : edgesBeyondChange(*entity, change->second))
            for (const double share : {0.0, 0.5, 1.0}) {
                const ZrGePoint3d before = placeOn(*edge.before, share), place = toPlane * before;
                const ZrGeVector3d own = placeOn(*edge.after, share) - before;
                // Edges elsewhere on the solid may have moved otherwise, and don't matter. The
                // place is tested where it was, as the loop is still the old one.
                if (!outline.isOnEdge({place.x, place.y}, width))
                    continue;
                if (way && (own - *way).length() > width)
                    return {};
                way = own;
            }
    }
    // Also nothing if no edge of the sources was seen along the loop.
    return way ? std::optional(ZrGeMatrix3d::translation(*way)) : std::nullopt;
}

} // namespace

Part movedWithOutline(Part part, const ChangedBoundary& changed, const ZrGeVector3d& normal)
{
    // A reference into the part itself: it mustn't be used once the part has been handed on below.
    const ZrDbHatchLoop& outline = part.loops.front();
    std::optional<ZrGeMatrix3d> move = changed.moveOfAll(outline.sources);
    // The outer loop alone decides, from the strictest test to the loosest, and the holes go with
    // it. If none of the three finds a move, the part comes back as it was.
    if (!move)
        move = moveOfMost(outline, changed, normal, outlineWidth * sizeOf(part));
    if (!move)
        move = moveOfEdgesAlong(outline, changed, normal, outlineWidth * sizeOf(part));
    const bool staysFlat = move && (*move * normal).isParallelTo(normal); // else it has no place in the hatch
    return staysFlat ? movedBy(*move, std::move(part), ZrGeMatrix3d::worldToPlane(normal)) : part;
}

namespace
{

// What traced areas are measured by: the place expected for the old one, and the sides on which it
// lay of the edges that have changed.
struct Sought {
    Part before; // where it would be had all moved as its outline has
    Sides sides;
};

// Two rooms with one wall between them have the same objects around. Where that wall has moved into what was
// filled, the room that lies in it is the one.
std::optional<Part> tracedAmong(const ZrDbObjectIdArray& objects, const ZrDbHatch& hatch,
                                const Sought& sought, const FilledBefore& filled,
                                const TraceAmong& choice = {}, const ZrDbObjectIdArray& later = {})
{
    const auto& [before, sides] = sought;
    const double size = sizeOf(before), fineness = outlineFineness * size, width = outlineWidth * size;
    const ZrDbHatchLoop& old = before.loops.front();
    const Outline outline = old.outline(width / 4);
    std::optional<Part> best;
    double mostAlike = 0;
    // Areas already traced, also those turned down. Another seed in one of them would only find it
    // again.
    std::vector<FilledPlaces> known;
    const bool isLineTurned = filled.isLineTurned();
    std::vector<ZrGePoint2d> seeds = seedsIn(before, fineness);
    // Places on the inner side of changed edges help where the area has shrunk or moved away from
    // its old seeds.
    seeds.insert(seeds.end(), sides.inside.begin(), sides.inside.end());
    for (const ZrGePoint2d seed : seeds) {
        if (std::ranges::any_of(known, [&](const FilledPlaces& area) { return area.holds(seed); }))
            continue;
        // Hidden edges are left out in every attempt, also when the caller makes no choice of his
        // own.
        const LeftOut isLeftOut = [&](const TracedEdge& edge) {
            return !filled.isStillSeen(edge) || (choice.isLeftOut && choice.isLeftOut(edge));
        };
        TracedArea traced = traceAgain(hatch, objects, seed, size, {isLeftOut, choice.cutAt, {}, choice.gap});
        if (traced.result != TraceResult::Found)
            continue;
        const std::vector<ZrDbHatchLoop> area = hatchLoops(std::move(traced.loops));
        known.emplace_back(area, fineness);
        if (!later.isEmpty() && isLaterFurniture(area, before, later, hatch.normal()))
            continue;
        const Outline now = area.front().outline(width / 4);
        constexpr double nearlyAll = 1.18;   // of 1.2
        constexpr double weightOfSeed = 0.3; // an area falls apart where the user has pointed at one half
        constexpr double few = 0.1;          // where edges cross, some places change sides
        constexpr double little = 0.01;      // of its area
        // The first click that the new area surrounds. It is kept as the seed if this area is
        // taken.
        const auto clicked = std::ranges::find_if(
            before.seedPoints, [&](ZrGePoint2d each) { return known.back().surrounds(each); });
        const bool holdsSeed = clicked != before.seedPoints.end();
        // With a likeness of 1.19 the sides no longer count and a click in it makes 1.19 + 1 + 0.3
        // = 2.49. A likeness of 0.8 with sides of 0.9 makes 1.7, or 2.0 with the click.
        const double side = sides.shareOf(now), own = likeness(outline, now),
                     alike = own + (own > nearlyAll ? 1 : side) + (holdsSeed ? weightOfSeed : 0);
        // After a line was turned, an area without any of the clicks must share more than half of
        // itself with the old one: of 20, more than 10. Otherwise more than 0.2 is enough.
        const double most = isLineTurned && !before.seedPoints.empty() && !holdsSeed ? 0.5 : little;
        const bool isElsewhere = sharedArea(now, outline) <= most * area.front().area();
        // Of areas that are equally alike the first is kept, so the order of the seeds decides.
        // The ground is only asked about for an area that would win.
        if (isElsewhere || side < -few || alike <= mostAlike || filled.reachesNextRoom(area))
            continue;
        if (!before.seedPoints.empty() && !holdsSeed && filled.isBoundByOtherEdges(area.front()))
            continue;
        best = Part{area, {}};
        // Only a hatch that has seeds gets one, and a single one: the click if it is still in the
        // area, else the place it was traced from.
        if (hatch.numSeedPoints())
            best->seedPoints = {holdsSeed ? *clicked : seed};
        mostAlike = alike;
    }
    return best;
}

// Of an area: an object that bounds it, and where it would be had it gone along with others.
class EdgeGoneAlong
{
public:
    // Of an unchanged object the curve of today is also the former one, which lets a place slide
    // along it. The order of the members matters: m_before needs m_curve, and m_move needs
    // m_toPlane.
    EdgeGoneAlong(ZrDbObjectId id, const ChangedBoundary& changed, const ZrGeMatrix3d& move,
                  const ZrGeVector3d& normal, double width)
        : m_now(id, normal, width), m_curve(id), m_before(m_curve.object()), m_normal(normal),
          m_toPlane(ZrGeMatrix3d::worldToPlane(normal)), m_move(m_toPlane * move * m_toPlane.inverse()),
          m_width(width)
    {
        if (const auto change = changed.find(id); change != changed.end()) {
            // An object that has moved in some other way doesn't count as gone along.
            m_hasMoved = change->second.move && change->second.move->isEqualTo(move);
            // This may be null. The object then holds a place only if it has made the move itself.
            m_before = change->second.before.get();
        }
    }

    bool holds(ZrGePoint2d place) const
    {
        const ZrGePoint2d there = moved(place, m_move);
        // Lying on the edge now isn't enough, as the place may have landed there by chance. The
        // object must have made the same move, or have held the place before and be stretched to
        // it.
        return m_now.holds(there) && (m_hasMoved || (m_curve && m_before && isStretchedTo(place, there)));
    }
    bool hasLeft(ZrGePoint2d place) const { return m_hasMoved && holds(place); }

private:
    // As walls are beside a window: the place has slid along them, or gone with their end.
    bool isStretchedTo(ZrGePoint2d place, ZrGePoint2d there) const
    {
        // A window slid from 2 to 4 along a wall has its middle at 3, still on the wall. A jump
        // from one side of a polyline to the opposite one has it in the open between them.
        const ZrGePoint2d between = place + (there - place) / 2;
        if (!isSeenOn(*m_before, m_toPlane, place, m_width))
            return false;
        // The middle of two places on a round curve lies off it, so it can tell nothing there, and
        // circles and arcs are accepted at once.
        if (ZrDbCircle::cast(m_before) || ZrDbArc::cast(m_before) || m_now.holds(between) ||
            isSeenOn(*m_before, m_toPlane, between, m_width))
            return true;
        const std::unique_ptr<ZrGeCurve3d> shape(m_curve->toGeCurve()), former(m_before->toGeCurve());
        // Here from the former shape to that of today, the other way round than in FilledBefore.
        // The matching place must lie where the move has taken this one.
        const auto share =
            sameShareOf(*former, m_toPlane.inverse() * ZrGePoint3d(place.x, place.y, 0), m_normal, *shape);
        if (!share)
            return false;
        const ZrGePoint3d now = m_toPlane * shape->evalPoint(share->paramOfOther);
        return there.distanceTo({now.x, now.y}) <= m_width;
    }

    const EdgeNow m_now;
    const ZrDbObjectPointer<ZrDbCurve> m_curve; // null: it is none
    // Not owned: it belongs to m_curve or to the list of changes, which must outlive this.
    const ZrDbCurve* m_before;
    const ZrGeVector3d m_normal;
    const ZrGeMatrix3d m_toPlane, m_move;
    const double m_width;
    bool m_hasMoved = false;
};

bool hasGoneAlong(const ZrDbHatchLoop& loop, const ChangedBoundary& changed, const ZrGeMatrix3d& move,
                  const ZrGeVector3d& normal, double width)
{
    constexpr int count = 100;
    // The loop of a text isn't compared place by place: its objects must have made this very move.
    if (loop.isRoundText()) {
        const std::optional<ZrGeMatrix3d> own = changed.moveOfAll(loop.sources);
        return own && own->isEqualTo(move);
    }
    std::vector<std::unique_ptr<EdgeGoneAlong>> edges;
    for (const ZrDbObjectId id : loop.sources)
        edges.push_back(std::make_unique<EdgeGoneAlong>(id, changed, move, normal, width));
    // Stricter than the test below: only objects that have made the move themselves count, not
    // those that were stretched.
    const auto hasLeft = [&](ZrGePoint2d place) {
        return std::ranges::any_of(edges, [=](const auto& edge) { return edge->hasLeft(place); });
    };
    return isCutOff(loop, hasLeft) || // as a corner bed is by its edge
           std::ranges::all_of(samplesAlong(loop.outline(width / 4), count), [&](const Sample& sample) {
               // Different objects may hold different places, but one place of the hundred that
               // none holds is enough to say no.
               return std::ranges::any_of(edges, [&](const auto& edge) { return edge->holds(sample.place); });
           });
}

std::optional<Part> movedInPlane(const ZrDbHatch& hatch, const Part& area, const ZrGeMatrix3d& move)
{
    const ZrGePlane plane(hatch.impHatch()->toWorld() * ZrGePoint3d(), hatch.normal());
    const ZrGeVector3d normal = move * hatch.normal();
    // A normal that keeps its direction and one point that stays on the plane together mean that
    // the plane maps onto itself. A move that lifts or tilts the hatch, or turns it over, gives
    // nothing.
    return normal.isCodirectionalTo(hatch.normal()) && plane.isOn(move * plane.pointOnPlane())
               ? std::optional(movedBy(move, area, ZrGeMatrix3d::worldToPlane(hatch.normal())))
               : std::nullopt;
}

// Between the edges there, which STRETCH may have refitted a little. False: something has come into it.
bool settlesBetweenEdges(const ZrDbHatch& hatch, Part& area, const Neighbours& neighbours)
{
    // The area is only written to once all its loops have been matched. Where the answer is false
    // it is as it was.
    const double size = sizeOf(area);
    const std::vector<ZrGePoint2d> seeds = seedsIn(area, outlineFineness * size);
    if (seeds.empty())
        return false;
    TracedArea traced = traceAgain(hatch, neighbours.around(area), seeds.front(), size);
    if (traced.result != TraceResult::Found)
        return false;
    const std::vector<ZrDbHatchLoop> there = hatchLoops(std::move(traced.loops));
    // The loops may come in another order, but there must be as many and each must have its
    // partner. A new hole, or one that has gone, fails here.
    if (!std::ranges::is_permutation(there, area.loops, coincide))
        return false;
    for (ZrDbHatchLoop& loop : area.loops) {
        // It is found without fail, as the comparison above has paired all loops.
        const ZrDbHatchLoop& edge = *std::ranges::find_if(there, std::bind_front(coincide, loop));
        // Only the shape is taken over. The sources of the loop stay, so the hatch remains bound
        // by the same objects.
        loop.points = edge.points;
        loop.bulges = edge.bulges;
        loop.curves = edge.curves;
    }
    return true;
}

// A wall that ends at another one has moved along it: that isn't quite straight, or out of square. Splines
// move a little beside a bulkhead, too, when their points farther off are stretched.
double hairOf(const Part& area)
{
    // A thousandth of the size: 0.005 for an area of 5.
    return 1e-3 * sizeOf(area);
}

bool mayMissByAHair(const ZrDbObjectIdArray& near, const Part& area, const ChangedBoundary& changed,
                    const ZrDbHatch& hatch)
{
    const ZrGePoint2d place = area.loops.front().start();
    const double size = sizeOf(area);
    // Where all the changed objects were erased, a gap is no hair's breadth but a missing wall,
    // and isn't to be bridged.
    return std::ranges::any_of(changed, [](const auto& each) { return !each.first.isErased(); }) &&
           stopShort(near, hatch.normal(), {place.x, place.y, hatch.elevation()}, size, hairOf(area));
}

// Each different move once, in the order of the objects. The move that unlisted objects share is
// left out, as it sets nothing apart.
std::vector<ZrGeMatrix3d> movesOf(const ZrDbObjectIdArray& objects, const ChangedBoundary& changed)
{
    std::vector<ZrGeMatrix3d> moves;
    for (const ZrDbObjectId id : objects)
        if (const auto change = changed.find(id); change != changed.end() && change->second.move)
            if (const ZrGeMatrix3d& move = *change->second.move;
                !move.isEqualTo(changed.others) &&
                std::ranges::none_of(moves, [&](const auto& each) { return each.isEqualTo(move); }))
                moves.push_back(move);
    return moves;
}

} // namespace

// Nothing means that the area can't simply be carried along and has to be traced.
std::optional<Part> movedWithBoundary(const ZrDbHatch& hatch, const Part& old, const ChangedBoundary& changed,
                                      const Neighbours& neighbours)
{
    // Holes are included: if an island stayed behind, there is no move of all.
    ZrDbObjectIdArray boundary;
    for (const ZrDbHatchLoop& loop : old.loops)
        boundary.append(loop.sources);
    if (const std::optional<ZrGeMatrix3d> move = changed.moveOfAll(boundary))
        return move->isEqualTo(changed.others) ? std::nullopt // hidden, or written anew where it was
                                               : movedInPlane(hatch, old, *move);
    // Some objects have moved and others were stretched. A move counts only if the outline and all
    // holes have followed it, and if tracing at the new place finds the same loops.
    for (const ZrGeMatrix3d& move : movesOf(old.loops.front().sources, changed))
        if (std::ranges::all_of(old.loops, [&](const ZrDbHatchLoop& loop) {
                return hasGoneAlong(loop, changed, move, hatch.normal(), outlineWidth * sizeOf(old));
            }))
            if (std::optional<Part> now = movedInPlane(hatch, old, move);
                now && settlesBetweenEdges(hatch, *now, neighbours))
                return now;
    return {};
}

std::optional<Part> tracedAgain(const ZrDbHatch& hatch, const Part& old, const Part& withAllHoles,
                                const ChangedBoundary& changed, Neighbours& neighbours,
                                const ZrDbObjectIdArray& later)
{
    const FilledBefore filled(old, withAllHoles, changed, hatch);
    // Seeds and likeness are taken from where the area would be by now, whereas FilledBefore goes
    // by the place where it was.
    const Sought sought{movedWithOutline(old, changed, hatch.normal()),
                        sidesOfChangedEdges(old, changed, hatch.normal())};
    const Part& before = sought.before;
    const ZrDbObjectIdArray near = neighbours.around(before);
    ZrDbObjectIdArray ofLostHoles;
    // This relies on the order of the loops: those of the old part come first, and the lost holes
    // follow them.
    for (std::size_t i = old.loops.size(); i < withAllHoles.loops.size(); ++i)
        ofLostHoles.append(withAllHoles.loops[i].sources);
    const LeftOut isAcross = [&](const TracedEdge& edge) {
        // What bounded a lost hole is never left out as lying across, so that it can bound a hole
        // again.
        return !ofLostHoles.contains(edge.object) && filled.isAcross(edge.object, edge.curve);
    };
    const auto cutAt = [&](const TracedEdge& edge) { return filled.endsAlong(edge.object, edge.curve); };
    // From the narrowest attempt to the widest: first without the edges that ran across the hatch
    // and with the others cut, then with all edges whole, and last with small gaps closed.
    std::optional<Part> area = tracedAmong(near, hatch, sought, filled, {isAcross, cutAt, {}});
    if (!area)
        area = tracedAmong(near, hatch, sought, filled);
    const double width = outlineWidth * sizeOf(before);
    if (!area && mayMissByAHair(near, before, changed, hatch))
        area = tracedAmong(near, hatch, sought, filled, {isAcross, cutAt, {}, hairOf(before)});
    std::vector<Outline> outlines;
    for (const ZrDbHatchLoop& loop : area ? area->loops : std::vector<ZrDbHatchLoop>())
        outlines.push_back(loop.outline(width / 4));
    // This reads the area without asking whether there is one, so it may only be called where one
    // was found.
    const auto isThere = [&](const ZrDbHatchLoop& loop) { // perhaps of other objects
        const auto isSame = [&, outline = loop.outline(width / 4)](const Outline& now) {
            return areSame(now, outline, width);
        };
        return hasObjectsOf(loop, area->loops) || std::ranges::any_of(outlines, isSame);
    };
    // Later objects are only brought in where a loop is missing, or no area was found at all.
    // Otherwise they can't alter the result.
    if (later.isEmpty() || (area && std::ranges::all_of(before.loops, isThere)))
        return area;
    const ZrDbObjectIdArray all = neighbours.around(before, later);
    const auto cutLaterAt = [&](const TracedEdge& edge) {
        // A later object has bounded nothing yet, and would get no cuts unless it is marked as
        // later.
        return filled.endsAlong(edge.object, edge.curve, later.contains(edge.object));
    };
    std::optional<Part> withLater =
        tracedAmong(all, hatch, sought, filled, {isAcross, cutLaterAt, {}}, later);
    if (!withLater)
        withLater = tracedAmong(all, hatch, sought, filled, {}, later);
    // Where later objects don't help, the area found without them stands, though a loop is
    // missing. Without either, nothing comes back.
    return withLater ? withLater : area;
}
