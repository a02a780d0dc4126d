// JOIN: curves that meet, or lie on one line, circle or ellipse, become one.
#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <vector>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/curve_joining.h"
#include "database/extensions.h"
#include "database/open_objects.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbField.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSpline.h"
#include "documents/DocumentActivity.h"
#include "geometry/box_tree.h"
#include "geometry/rounding.h"
#include "notices/succession.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "reporting/command_telemetry.h"
#include "requests/prompts.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrEntitySelector.h"
#include "throat/exported_lookup.h"
#include "throat/LongChange.h"
#include "trimming/joining.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/trim_commands.h"
#include "trimming/ZrEdJoinHook.h"

ZR_RX_QUEUED_CLASS(ZrEdJoinHook, L"ZrRxObject", nullptr)

namespace
{
// The objects while they are changed. The first one is what the others are joined to.
class OpenObjects
{
public:
    // What can't be opened is left out without a word, so the list may be shorter than the ids and
    // may begin with another object.
    explicit OpenObjects(const ZrDbObjectIdArray& ids)
    {
        for (const ZrDbObjectId id : ids)
            if (ZrDbEntity* entity = nullptr; zrdbOpenObject(entity, id, ZrDb::kForWrite) == Zorv::eOk)
                all.append(entity);
    }
    ~OpenObjects()
    {
        for (ZrDbEntity* const entity : all)
            entity->close();
    }
    // A copy would close the same objects a second time.
    OpenObjects(const OpenObjects&) = delete;
    OpenObjects& operator=(const OpenObjects&) = delete;

    template <class Kind> bool areAll() const
    {
        return std::ranges::all_of(all, [](const ZrDbEntity* each) { return Kind::cast(each) != nullptr; });
    }

    ZrArray<ZrDbEntity*> all;
};

// Into the first one, which stays what it is. How many went into it.
int joinToFirst(const OpenObjects& objects, const ZrGeTol& tol)
{
    ZrDbEntity* const first = objects.all.first();
    const auto* const protocol = ZrDbJoinEntityPE::cast(first->queryX(ZrDbJoinEntityPE::desc()));
    ZrArray<ZrDbEntity*> others;
    ZrArray<int> joined;
    for (int i = 1; i < objects.all.length(); ++i)
        others.append(objects.all[i]);
    // The joined indexes count within the others, so 0 is the second object. Some may be left out:
    // only those that went in are erased, and the rest stay as they are.
    if (!protocol || protocol->joinEntities(first, others, joined, tol) != Zorv::eOk)
        return 0;
    for (const int index : joined)
        others[index]->erase();
    return joined.length();
}

// --- Arcs of one circle or ellipse

struct Range {
    // Angles of an arc or parameters of an ellipse, in radians. The end lies beyond the start and
    // may exceed a full turn, since isWhole looks at the plain difference.
    double start = 0, end = 0;
    bool isWhole() const { return end - start > 2 * M_PI - 1e-6; }
};

// The curve has to be an arc or an ellipse; nothing else has a range here.
Range rangeOf(const ZrDbEntity& curve)
{
    const auto* const arc = ZrDbArc::cast(&curve);
    const auto* const ellipse = ZrDbEllipse::cast(&curve);
    Range range =
        arc ? Range{arc->startAngle(), arc->endAngle()} : Range{ellipse->startParam(), ellipse->endParam()};
    zrdbiJoinNormalizeArc(range.start, range.end);
    return range;
}

// The first one decides what is asked: an arc wants the same circle, an ellipse the same ellipse.
// With anything else as the first one, nothing fits.
bool isOnSameCurve(const ZrDbEntity& first, const ZrDbEntity& other)
{
    if (const auto* const arc = ZrDbArc::cast(&first))
        return zrdbiJoinOnCircle(&other, arc->center(), arc->normal(), arc->radius());
    const auto* const ellipse = ZrDbEllipse::cast(&first);
    return ellipse && zrdbiJoinOnEllipse(&other, ellipse->center(), ellipse->normal(), ellipse->majorAxis(),
                                         ellipse->axisRatio());
}

// Lines on one line, arcs of one circle or one ellipse.
bool goOnEachOther(const ZrDbEntity& first, const ZrDbEntity& other)
{
    constexpr double near = 1e-6;
    const auto *const line = ZrDbLine::cast(&first), *const otherLine = ZrDbLine::cast(&other);
    if (!line)
        return isOnSameCurve(first, other);
    // This line has no ends, so gaps don't matter: with a first line from 0 to 4 on the x axis,
    // one from 6 to 10 on it fits, but a parallel one beside it doesn't.
    const ZrGeLine3d whole(line->startPoint(), line->endPoint());
    return otherLine && whole.distanceTo(otherLine->startPoint()) <= near &&
           whole.distanceTo(otherLine->endPoint()) <= near;
}

// A circle is another kind of object, so the arc can't turn into it. A new object with the arc's
// properties takes its place in the drawing order, and whoever follows the arc is told of its
// successor.
bool makeCircle(ZrDbArc& arc)
{
    auto circle = std::make_unique<ZrDbCircle>(arc.center(), arc.normal(), arc.radius());
    circle->setPropertiesFrom(&arc);
    circle->setThickness(arc.thickness());
    ZrDbEntity* const whole = circle.release();
    if (apndrZrDbEntity(whole) != Zorv::eOk || arc.erase() != Zorv::eOk)
        return false;
    drawInPlaceOf(arc.objectId(), {whole->objectId()});
    succeed(arc.objectId(), {whole->objectId()});
    return true;
}

bool widen(ZrDbEntity& curve, const Range& range)
{
    if (auto* const arc = ZrDbArc::cast(&curve)) {
        // Only an arc needs another object for a full turn; an ellipse can be closed itself.
        if (range.isWhole())
            return makeCircle(*arc);
        // Ranges may run past a full turn, while an arc's angles start over there: 5 to 7.5
        // becomes a start of 5 and an end of about 1.22.
        return arc->setStartAngle(std::fmod(range.start, 2 * M_PI)) == Zorv::eOk &&
               arc->setEndAngle(std::fmod(range.end, 2 * M_PI)) == Zorv::eOk;
    }
    auto* const ellipse = ZrDbEllipse::cast(&curve);
    return ellipse && ellipse->set(ellipse->center(), ellipse->normal(), ellipse->majorAxis(),
                                   ellipse->axisRatio(), range.start, range.end) == Zorv::eOk;
}

// How many went into the first one. 0 also when the user doesn't want a circle.
int joinArcs(const OpenObjects& objects)
{
    Range range = rangeOf(*objects.all.first());
    std::vector<std::pair<double, double>> others;
    for (int i = 1; i < objects.all.length(); ++i) {
        const Range other = rangeOf(*objects.all[i]);
        others.emplace_back(other.start, other.end);
    }
    // The range of the first one grows until it takes in the others. Nothing in the drawing has
    // changed yet, so the answer below can still be no.
    zrdbiJoinExpandArc(range.start, range.end, std::move(others));
    if (range.isWhole() && ZrDbArc::cast(objects.all.first()) &&
        !askYesNo(Message::AskWholeCircle, true).is(L"Yes"))
        return 0;
    if (!widen(*objects.all.first(), range))
        return 0;
    // The others go only after the first one has been widened, so a failure leaves them in place.
    for (int i = 1; i < objects.all.length(); ++i)
        objects.all[i]->erase();
    return objects.all.length() - 1;
}

// --- What was done

bool isOpenCurve(ZrDbObjectId id)
{
    // A closed curve has no end that another one could join.
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    return curve && !curve->isClosed();
}

struct Joined {
    int objects = 0;                // so many have become
    std::map<unsigned, int> curves; // so many of each kind, by its message

    // The count includes the object that the others went into. Chains of 3 and 2 that become
    // polylines give 5 objects, but 2 curves of that kind. A count of 0 leaves no trace.
    void add(int count, ZrDbObjectId made)
    {
        if (count == 0)
            return;
        objects += count;
        ++curves[kindOf(made)];
    }

private:
    static unsigned kindOf(ZrDbObjectId made)
    {
        // The object has to be closed before add is called: it is opened here, and one that can't
        // be opened counts as a circle.
        const ZrDbObjectPointer<ZrDbEntity> entity(made);
        return !entity                        ? Message::IntoCircles // in place of the arc
               : ZrDb3dPolyline::cast(entity) ? Message::IntoSpacePolylines
               : ZrDbSpline::cast(entity)     ? Message::IntoSplines
               : ZrDbLine::cast(entity)       ? Message::IntoLines
               : ZrDbArc::cast(entity)        ? Message::IntoArcs
               : ZrDbEllipse::cast(entity)    ? Message::IntoEllipses
                                              : Message::IntoPolylines;
    }
};

// --- Chains of curves that touch

using Conversion = Zorv::ErrorStatus (*)(const ZrDbEntity*, ZrDbEntity*&);

// Null: the first one doesn't become such a curve, or that doesn't go on over all others.
ZrDbEntity* joinedAs(Conversion convert, const ZrArray<ZrDbEntity*>& curves, const ZrGeTol& tol)
{
    // All or nothing, unlike joinToFirst: if a single curve stays out, the new object is thrown
    // away. Else it belongs to the caller.
    ZrDbEntity* made = nullptr;
    if (convert(curves.first(), made) != Zorv::eOk)
        return nullptr;
    std::unique_ptr<ZrDbEntity> owned(made);
    const auto* const protocol = ZrDbJoinEntityPE::cast(made->queryX(ZrDbJoinEntityPE::desc()));
    ZrArray<ZrDbEntity*> others = curves;
    ZrArray<int> joined;
    others.removeAt(0);
    const bool isWhole = protocol && protocol->joinEntities(made, others, joined, tol) == Zorv::eOk &&
                         joined.length() == others.length();
    return isWhole ? owned.release() : nullptr;
}

// Curves that don't lie in one plane, such as the middle of a bent pipe.
ZrDbEntity* joinedInSpace(const ZrArray<ZrDbEntity*>& curves, const ZrGeTol& tol)
{
    // A polyline in space is tried first. It is made of straight pieces, so a chain that begins
    // with a spline goes directly to a spline.
    ZrDbEntity* const straight =
        ZrDbSpline::cast(curves.first()) ? nullptr : joinedAs(zrdbConvertEntityTo3dPolyline, curves, tol);
    return straight ? straight : joinedAs(zrdbConvertEntityToSpline, curves, tol);
}

Conversion intoFormOf(ZrDbObjectId curve)
{
    // Anything else, also an object that can't be opened, gives the conversion to a polyline.
    const ZrDbObjectPointer<ZrDbEntity> entity(curve);
    return ZrDbSpline::cast(entity)       ? zrdbConvertEntityToSpline
           : ZrDb3dPolyline::cast(entity) ? zrdbConvertEntityTo3dPolyline
                                          : zrdbConvertEntityToPolyline;
}

// All become what a spline among them is, or a polyline. Null: none is.
ZrDbObjectId modelOf(const ZrDbObjectIdArray& chain)
{
    const auto firstThat = [&](const auto& fits) {
        const auto found = std::ranges::find_if(chain, [&](ZrDbObjectId id) {
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            return entity && fits(*entity);
        });
        return found == chain.end() ? ZrDbObjectId() : *found;
    };
    using Fits = bool (*)(const ZrDbEntity&);
    // The order is one of preference, and each kind is sought in the whole chain before the next:
    // in a chain of a line, a polyline and a spline, the spline is the model although it comes
    // last.
    constexpr Fits kinds[] = {
        [](const ZrDbEntity& entity) {
            const ZrDbSpline* const spline = ZrDbSpline::cast(&entity);
            return spline && spline->isFreeForm();
        },
        [](const ZrDbEntity& entity) { return ZrDbSpline::cast(&entity) != nullptr; }, // a helix
        [](const ZrDbEntity& entity) {
            return ZrDbPolyline::cast(&entity) || ZrDb3dPolyline::cast(&entity);
        }};
    for (const Fits fits : kinds)
        if (const ZrDbObjectId found = firstThat(fits); !found.isNull())
            return found;
    return {};
}

// From there on to its end, and then back to its start: each one touches what stands before it.
void beginAt(ZrDbObjectId id, ZrDbObjectIdArray& chain)
{
    // An id that isn't there, such as a null one, leaves the chain as it is; joinChain counts on
    // that.
    const auto place = std::ranges::find(chain, id);
    if (place == chain.end())
        return;
    // With A B C D E and C to begin at, the reversal gives B A C D E and the rotation C D E B A: D
    // and B both touch C, and A touches B.
    std::reverse(chain.begin(), place);
    std::rotate(chain.begin(), place, chain.end());
}

// A line lies in many planes: what bends says in which one all of them do. Null: none does, or not in one.
ZrDbEntity* joinedInPlaneOfBend(ZrArray<ZrDbEntity*> curves, const ZrGeTol& tol)
{
    ZrDbEntity *const first = curves.first(), *made = nullptr;
    const auto bend = std::ranges::find_if(curves, [](const ZrDbEntity* each) {
        const auto* const curve = ZrDbCurve::cast(each);
        return curve && !curve->isStraight();
    });
    // Without a bend there is no plane to learn, and with the bend already in front the caller has
    // just tried this order.
    if (bend == curves.begin() || bend == curves.end())
        return nullptr;
    // The same turn as in beginAt, on a list of its own, since the parameter is a copy.
    std::reverse(curves.begin(), bend);
    std::rotate(curves.begin(), bend, curves.end());
    if (zrdbJoinEntities(curves, made, tol) != Zorv::eOk)
        return nullptr;
    // The bend leads only for the sake of its plane; layer and other properties still come from
    // the curve that was first.
    made->setPropertiesFrom(first);
    return made;
}

std::unique_ptr<ZrDbEntity> joinedAnew(const ZrArray<ZrDbEntity*>& curves, const ZrGeTol& tol)
{
    // From the narrowest result to the widest: in one plane as given, in the plane of the first
    // bend, then in space. Null if none of these works.
    ZrDbEntity* made = nullptr;
    if (zrdbJoinEntities(curves, made, tol) != Zorv::eOk)
        made = joinedInPlaneOfBend(curves, tol);
    return std::unique_ptr<ZrDbEntity>(made ? made : joinedInSpace(curves, tol));
}

// A path that passes a place again seems to be closed there if it is begun within: this begins at its end.
std::unique_ptr<ZrDbEntity> joinedAlong(const ZrDbObjectIdArray& course, const ZrArray<ZrDbEntity*>& curves,
                                        const ZrGeTol& tol)
{
    // The course holds ids in the order in which the chain was found, while the open curves have
    // been rearranged since. The map brings them back into that order and skips ids that couldn't
    // be opened.
    std::map<ZrDbObjectId, ZrDbEntity*> open;
    for (ZrDbEntity* const each : curves)
        open.emplace(each->objectId(), each);
    ZrArray<ZrDbEntity*> inCourse;
    for (const ZrDbObjectId id : course)
        if (const auto found = open.find(id); found != open.end())
            inCourse.append(found->second);
    std::unique_ptr<ZrDbEntity> joined = joinedAnew(inCourse, tol);
    if (!joined && !inCourse.isEmpty()) { // a ring that begins at such a place
        // Moves the beginning on by one curve, from A B C to B C A, so that the ring no longer
        // starts at the place it passes twice.
        std::rotate(inCourse.begin(), inCourse.begin() + 1, inCourse.end());
        joined = joinedAnew(inCourse, tol);
    }
    // The properties come from the curve that the rearranged chain begins with, not from the first
    // one of the course.
    if (joined)
        joined->setPropertiesFrom(curves.first());
    return joined;
}

// The one that others are joined to stays the object that it is, with its layer. Where the user has named
// none, or that can't become such a curve, the model takes the others.
void joinChain(const ZrDbObjectIdArray& course, ZrDbObjectId first, const ZrGeTol& tol, ZrDbObjectId named,
               Joined& result)
{
    ZrDbObjectIdArray chain = course;
    // The second call wins where the user has named a curve. Otherwise its id is null and the
    // chain begins at the one that was selected first.
    beginAt(first, chain);
    beginAt(named, chain);
    const ZrDbObjectId model = modelOf(chain);
    std::unique_ptr<ZrDbEntity> joined;
    // The named curve is of a simpler kind than the model, so a copy of it is converted to the
    // model's kind and has to take up all the others.
    if (!named.isNull() && !model.isNull() && model != named) {
        const Conversion convert = intoFormOf(model);
        // The objects are open only within this statement and are closed again before the block
        // below opens them.
        joined.reset(joinedAs(convert, OpenObjects(chain).all, tol));
    }
    // The named curve couldn't take the others, so the model moves to the front, where joinToFirst
    // expects it.
    if (!joined)
        beginAt(model, chain);
    int count = 0;
    ZrDbObjectIdArray parts;
    {
        // This block ends before becomeAnew and delent, which get ids and open the objects
        // themselves.
        const OpenObjects objects(chain);
        if (objects.all.length() < 2)
            return;
        // A chain without a spline or polyline has nothing that could take up others, so it goes
        // on to the attempts below. If the model takes up only some of them, that counts as a
        // result and nothing more is tried.
        if (const int others = joined || model.isNull() ? 0 : joinToFirst(objects, tol); others > 0)
            count = others + 1;
        if (!joined && !count)
            joined = joinedAnew(objects.all, tol);
        if (!joined && !count)
            joined = joinedAlong(course, objects.all, tol);
        // The ids are noted while the objects are open. The first one is the object that survives.
        for (const ZrDbEntity* const entity : objects.all)
            parts.append(entity->objectId());
    }
    // The new shape goes into the first object, which keeps its id, and only after that has worked
    // are the others deleted. If it fails, the count stays 0.
    if (joined && becomeAnew(parts.first(), *joined)) {
        count = parts.length();
        for (int i = 1; i < count; ++i)
            delent(parts[i]);
    }
    succeed(parts, parts.first());
    result.add(count, parts.first());
}

// Even a gap of 0 leaves room for the rounding of the coordinates; a larger gap replaces that.
ZrGeTol meetingWithin(double gap, const ZrDbObjectIdArray& ids)
{
    ZrGeTol tol;
    tol.setEqualPoint(std::max(gap, roundingOf(ids)));
    return tol;
}

// Only what touches the source, where there is one. Else each chain goes on from what was selected first.
Joined joinChains(const ZrDbObjectIdArray& ids, const ZrGeTol& tol, ZrDbObjectId source = {})
{
    Joined result;
    std::map<ZrDbObjectId, int> ranks;
    // The rank is read before the id goes in, so it counts from 0, and an id that comes twice
    // keeps its first one. For 7, 3, 5 the ranks are 0, 1, 2, and a chain of 5 and 3 begins at 3.
    for (const ZrDbObjectId id : ids)
        ranks.emplace(id, static_cast<int>(ranks.size()));
    ZrArray<ZrDbObjectIdArray> chains;
    ZrDbObjectIdArray alone, others;
    if (zrdbGetCurveChains(ids, tol, chains, alone, others, zr::isStopped) == Zorv::eOk)
        for (const ZrDbObjectIdArray& chain : chains) {
            // Chains that were finished before the user stopped stay in the result.
            if (zr::isStopped())
                break;
            const auto first =
                std::ranges::min_element(chain, {}, [&](ZrDbObjectId id) { return ranks[id]; });
            if (source.isNull() || chain.contains(source))
                joinChain(chain, *first, tol, source, result);
        }
    return result;
}

// Places and lengths run in step: the curve that gives places 2 and 3 also gives lengths 2 and 3.
// Closed curves and those that can't be measured add nothing to either.
struct LooseEnds {
    std::vector<ZrGePoint3d> places; // two of each curve
    std::vector<double> lengths;     // of their curves

    explicit LooseEnds(const ZrDbObjectIdArray& ids)
    {
        for (const ZrDbObjectId id : ids) {
            if (zr::isStopped())
                return;
            const ZrDbObjectPointer<ZrDbCurve> curve(id);
            ZrGePoint3d start, end;
            double first = 0, last = 0, length = 0;
            if (!curve || curve->isClosed() || curve->getStartPoint(start) != Zorv::eOk ||
                curve->getEndPoint(end) != Zorv::eOk || curve->paramRange(first, last) != Zorv::eOk ||
                curve->lengthAt(last, length) != Zorv::eOk)
                continue;
            places.insert(places.end(), {start, end});
            lengths.insert(lengths.end(), {length, length});
        }
    }

    // Seen from above.
    template <class Reach> zr::BoxTree tree(const Reach& reach) const
    {
        std::vector<zr::FlatBox> boxes;
        // Box i stands for places[i], so what a visit hands back is an index into the places. The
        // height is lost in the box, which is why areLinkedBy compares each find again in space.
        for (std::size_t i = 0; i < places.size() && !zr::isStopped(); ++i) {
            const ZrGePoint2d place(places[i].x, places[i].y);
            boxes.push_back(zr::FlatBox::around(place, place));
            boxes.back().swell(reach(i));
        }
        return zr::BoxTree(std::move(boxes));
    }
};

// Along a side of an outline with slots, or past outlines that lie in a row, the others lead from one end of
// these to another.
bool areLinkedBy(const ZrDbObjectIdArray& others, const ZrDbObjectIdArray& alike, const ZrGeTol& tol)
{
    ZrArray<ZrDbObjectIdArray> chains;
    ZrDbObjectIdArray alone, noCurves;
    if (others.isEmpty() ||
        zrdbGetCurveChains(others, tol, chains, alone, noCurves, zr::isStopped) != Zorv::eOk)
        return false;
    // A curve that touches no other can still be a link, so it makes a chain of its own.
    for (const ZrDbObjectId id : alone)
        chains.append(ZrDbObjectIdArray({id}));
    const LooseEnds ends(alike);
    const zr::BoxTree tree = ends.tree([&](std::size_t) { return tol.equalPoint(); });
    // A chain links if it meets ends of the alike ones at two different places. Take lines from 0
    // to 4 and from 6 to 10 on one axis and a slot drawn from 4 down and round to 6: it meets both
    // 4 and 6, so the gap isn't to be bridged. A chain that meets them at one corner only is no
    // link.
    return std::ranges::any_of(chains, [&](const ZrDbObjectIdArray& chain) {
        std::vector<ZrGePoint3d> met;
        for (const ZrGePoint3d& place : LooseEnds(chain).places)
            tree.visit(zr::FlatBox::around({place.x, place.y}, {place.x, place.y}), [&](std::size_t end) {
                if (place.isEqualTo(ends.places[end], tol))
                    met.push_back(place);
            });
        // With nothing met this doesn't look at any element, so the first one is only read where
        // it exists.
        return std::ranges::any_of(
            met, [&](const ZrGePoint3d& each) { return !each.isEqualTo(met.front(), tol); });
    });
}

// Those that go on the first one become one with it, over gaps, too: if all do, or if the user has named it
// as what the others are joined to and nothing else leads from one to the next. Else what touches.
Joined joinTogether(const ZrDbObjectIdArray& ids, bool isSourceNamed)
{
    const ZrGeTol tol = meetingWithin(0, ids);
    ZrDbObjectIdArray alike, others;
    // The first one is put among the alike without a test, so more than one there means that
    // another really goes on it.
    if (const ZrDbObjectPointer<ZrDbEntity> first(ids.first()); first)
        for (const ZrDbObjectId id : ids)
            if (const ZrDbObjectPointer<ZrDbEntity> other(id); other)
                (id == ids.first() || goOnEachOther(*first, *other) ? alike : others).append(id);
    if (alike.length() > 1 &&
        (alike.length() == ids.length() || (isSourceNamed && !areLinkedBy(others, alike, tol)))) {
        int count = 0;
        bool areLines = false;
        {
            // The objects are closed at the end of this block, before add opens the result to see
            // what it has become.
            const OpenObjects objects(alike);
            areLines = objects.areAll<ZrDbLine>();
            // Lines are joined by their own protocol; arcs and ellipses are joined through their
            // ranges.
            count = areLines ? joinToFirst(objects, tol) : joinArcs(objects);
        }
        succeed(alike, alike.first());
        Joined result;
        result.add(count ? count + 1 : 0, alike.first());
        // Lines that wouldn't join may still touch others and are tried as chains. Arcs end here
        // even with 0, because that may be the user's no to a full circle, which chains would pass
        // over.
        if (count > 0 || !areLines)
            return result;
    }
    return joinChains(ids, tol, isSourceNamed ? ids.first() : ZrDbObjectId());
}

// Appends what is selected and isn't there yet. False: nothing.
bool addSelected(ZrDbObjectIdArray& ids, ZrEntitySelectorPrompts prompts)
{
    // The selection that was just made is read from the document's previous one below.
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing, prompts) < 1)
        return false;
    const ZrDbObjectIdArray before = ids;
    // What was there before is skipped, so a source that is selected again isn't doubled. The
    // answer is true even if nothing new came in.
    for (const ent_id& each : documentSelections()->previous)
        if (!before.contains(each.entity))
            ids.append(each.entity);
    return true;
}

bool isOpenArc(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    // A full ellipse is of the same class as an open one and has to be told apart; a full circle
    // is a class of its own.
    return ZrDbArc::cast(curve) || (ZrDbEllipse::cast(curve) && !curve->isClosed());
}

void closeArc(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> curve(id, ZrDb::kForWrite);
    const Range range = curve ? rangeOf(*curve) : Range();
    // An end one full turn after the start makes the range whole, so an arc is replaced by a
    // circle and an ellipse closes.
    if (!curve || !widen(*curve, {range.start, range.start + 2 * M_PI}))
        say(Message::NothingJoined);
}

// False: there is nothing left to join. The user may also want an arc to go all the way round.
bool addToSource(ZrDbObjectIdArray& ids)
{
    const ZrDbObjectId source = ids.first();
    const bool mayClose = isOpenArc(source);
    bool closes = false;
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt = rcCoreMsg(mayClose ? Message::AskArcsToJoin : Message::AskToJoinToIt);
    if (mayClose) {
        prompts.keywords = rcCoreOptions(Message::AskArcsToJoin);
        // The keyword ends the selection at once. The flag is set from within the selection and
        // read after it.
        prompts.onKeyword = [&](const ZrString&, SSet&) {
            closes = true;
            return WordAnswer::Ends;
        };
    }
    const bool isAny = addSelected(ids, prompts);
    // The wish to close comes before anything that was selected until then. After a cancel nothing
    // is said.
    if (closes)
        closeArc(source);
    else if (!isAny && !cancel())
        say(Message::NothingJoined);
    return isAny && !closes;
}

// The number selected includes the object that the others were joined to, as does the number
// joined: with 7 selected and 5 joined, 2 are reported as left. If nothing was joined, that is
// said once and the rest is left out.
void report(const Joined& joined, int selected)
{
    if (joined.objects > 0)
        tellCommandDone(ZrTelemetryCommandEvent::Edit, L"JOIN");
    else
        say(Message::NothingJoined);
    ZrString kinds;
    // Each kind is itself the message that its number goes into, and the parts are strung together
    // with commas.
    for (const auto& [kind, count] : joined.curves)
        kinds += (kinds.empty() ? L"" : L", ") + ZrString::format(rcCoreMsg(kind), count);
    if (joined.objects > 0)
        say(Message::ObjectsJoined, joined.objects, kinds);
    if (const int left = selected - joined.objects; joined.objects > 0 && left > 0)
        sayLoss(Message::ObjectsLeft, left);
}
} // namespace

// The object takes on the new shape and keeps its id, so references to it hold. Its place in the
// drawing order is settled before it is made the newest. If the shape can't be taken on, neither
// happens.
bool becomeAnew(ZrDbObjectId curve, const ZrDbEntity& shape)
{
    if (!reshape(curve, shape))
        return false;
    drawInPlaceOf(curve, {curve}); // the newest lies on top else
    zrdbMakeNewest(curve);
    return true;
}

double roundingOf(const ZrDbObjectIdArray& ids)
{
    // Rounding grows with the distance from the origin, so the largest coordinate counts, not the
    // size of the objects: extents from -500 to 300 give 500. Objects without valid extents are
    // passed over.
    double largest = 0;
    for (const ZrDbObjectId id : ids) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        ZrDbExtents extents;
        if (entity && entity->getGeomExtents(extents) == Zorv::eOk && extents.isValid())
            for (int axis = 0; axis < 3; ++axis)
                largest = std::max(
                    {largest, std::abs(extents.minPoint()[axis]), std::abs(extents.maxPoint()[axis])});
    }
    return zr::ofSolids.computed(largest);
}

// The list mustn't be empty. The result counts only those that went into the first one, while
// joinTouching counts that one, too.
int joinToFirst(const ZrDbObjectIdArray& ids)
{
    const ZrGeTol tol = meetingWithin(0, ids);
    int count = 0;
    // The objects live as long as this statement, so they are closed again before their succession
    // is told.
    if (const OpenObjects objects(ids); objects.all.length() > 1)
        count = joinToFirst(objects, tol);
    succeed(ids, ids.first());
    return count;
}

// Works without a source, so each chain among the curves is joined for itself.
int joinTouching(const ZrDbObjectIdArray& ids, double gap)
{
    return joinChains(ids, meetingWithin(gap, ids)).objects;
}

static void joinCurves(const ZrDbObjectIdArray& ids, bool isSourceNamed)
{
    const LongChange all;
    const Joined joined = joinTogether(ids, isSourceNamed);
    // After a stop the numbers cover only part of the work, so none are reported.
    if (zr::isStopped())
        return;
    report(joined, ids.length());
}

static void joinToSource(ZrDbObjectId source)
{
    ZrEdJoinHook* const hook = extensionOf<ZrEdJoinHook>(source);
    ZrDbObjectIdArray ids;
    // The source has to be the first of the ids: addToSource and joinTogether take it from there.
    ids.append(source);
    // An object with a hook may do the whole job, questions included. Only if it declines, or
    // there is no hook, are the others asked for here.
    if (!(hook && hook->joinWithSource(source)) && addToSource(ids))
        joinCurves(ids, true);
}

// Programs name it first.
static void joinAsPrograms()
{
    EntityPick pick;
    while (askObject(Message::AskJoinSource, pick).isGiven()) {
        const ZrDbObjectId source = pick.entry.entity;
        // A hook makes any object fit as a source, else it has to be an open curve. Anything else
        // is refused and asked for again, until the user gives no more answers.
        if (extensionOf<ZrEdJoinHook>(source) || isOpenCurve(source))
            return joinToSource(source);
        refuseAnswer(Message::NoJoinSource);
    }
}

// One object alone is what the next ones are joined to.
void joinCmd()
{
    if (zredGetCommandVersion() < 2)
        return joinAsPrograms();
    ZrDbObjectIdArray ids;
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt = rcCoreMsg(Message::AskToJoin);
    if (!addSelected(ids, prompts))
        return;
    if (ids.length() == 1)
        return joinToSource(ids.first());
    // The first selected object that has a hook is offered the whole selection. If it declines,
    // the curves are joined as usual, and none of them counts as named by the user.
    const auto owned = std::ranges::find_if(ids, extensionOf<ZrEdJoinHook>);
    if (owned == ids.end() || !extensionOf<ZrEdJoinHook>(*owned)->joinSelection(*owned, ids))
        joinCurves(ids, false);
}
