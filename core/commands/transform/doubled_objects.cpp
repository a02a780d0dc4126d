/*
 * Tells the user how many older objects have a new one lying exactly on them. The constructor
 * notes the newest object of the space, so an AddedObjects has to exist before the command adds
 * anything; tellOfDoubled then takes what follows that object as added. For each added one,
 * ObjectsThere finds older objects near its middle, Boxes compares their extents, and areAlike
 * compares the shapes last, as it costs the most. The boxes are kept during one such call, because
 * an object may be compared many times.
 */
#include "transform/doubled_objects.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "application/say.h"
#include "application/shown_space.h"
#include "database/blocks/block_contents.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbSpace.h"
#include "geometry/curves3d.h"
#include "geometry/rounding.h"
#include "regeneration/seen_parts.h"
#include "transform/message_names.h"

namespace
{

// The tolerance depends on where the point lies, and is taken at the second one.
bool isSame(const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    return one.distanceTo(other) <= zr::roundingOnCurves(other);
}

// Of an endless line its first unit.
bool getRange(const ZrDbCurve& curve, double& start, double& end)
{
    const Zorv::ErrorStatus status = curve.paramRange(start, end);
    if (status != Zorv::eNotApplicable)
        return status == Zorv::eOk;
    start = 0;
    end = 1;
    return true;
}

// Whichever way round either was drawn.
bool liesOn(const ZrDbCurve& curve, const ZrDbCurve& other)
{
    constexpr int samples = 8;
    double start = 0, end = 0;
    if (!getRange(curve, start, end))
        return false;
    // Nine places, for both ends count: 0 gives the start and 8 the end.
    for (int i = 0; i <= samples; ++i) {
        ZrGePoint3d place, closest;
        if (curve.pointAt(start + (end - start) * i / samples, place) != Zorv::eOk ||
            other.getClosestPointTo(place, closest) != Zorv::eOk || !isSame(place, closest))
            return false;
    }
    return true;
}

// A slope that is mirrored at its own middle reaches as far as before. Texts have no edges.
bool haveSameEdges(const ZrDbEntity& one, const ZrDbEntity& other)
{
    constexpr std::size_t most = 100; // symbols may hold thousands
    constexpr double beside = 0.3;    // the middle, where it may cross another one
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges, others;
    // What can't give its edges passes, and equal class and box have to suffice.
    if (one.getEdges(edges) != Zorv::eOk || other.getEdges(others) != Zorv::eOk)
        return true;
    // The step keeps the number of tests to a hundred at most: 250 edges are taken in steps of 3,
    // which makes 84, while fewer than 100 are all tested.
    for (std::size_t i = 0; i < edges.size(); i += edges.size() / most + 1) {
        const ZrGeInterval range = edges[i]->interval();
        const ZrGePoint3d place =
            edges[i]->evalPoint(std::lerp(range.lowerBound(), range.upperBound(), beside));
        if (std::ranges::none_of(
                others, [&](const auto& each) { return isSame(each->closestPointTo(place), place); }))
            return false;
    }
    return true;
}

// Of what reaches equally far.
bool areAlike(ZrDbObjectId one, ZrDbObjectId other)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(one), otherCurve(other);
    // Asked both ways, since a short curve may lie wholly on a longer one. Curves are compared
    // before the classes are, so two of different classes can match.
    if (curve && otherCurve)
        return liesOn(*curve, *otherCurve) && liesOn(*otherCurve, *curve);
    const ZrDbObjectPointer<ZrDbBlockReference> symbol(one), otherSymbol(other);
    // Two references to different blocks can't be alike, however equal their boxes are.
    if (one.objectClass() != other.objectClass() ||
        (symbol && otherSymbol && symbol->blockTableRecord() != otherSymbol->blockTableRecord()))
        return false;
    const ZrDbObjectPointer<ZrDbEntity> entity(one), otherEntity(other);
    return entity && otherEntity && haveSameEdges(*entity, *otherEntity);
}

// Symbols are the same whatever their attributes say, and may show nothing else.
ZrDbExtents boxOf(const ZrDbEntity& entity)
{
    ZrDbExtents box;
    if (const auto* const symbol = ZrDbBlockReference::cast(&entity)) {
        box = zr::extentsOfBlock(symbol->blockTableRecord(), symbol->blockTransform());
        // A symbol whose block shows nothing gets a box of no size at its place, so that it can
        // still be compared.
        return box.isValid() ? box : ZrDbExtents(symbol->position(), symbol->position());
    }
    // A curve without extents is taken as endless and gets a box from the two ends of its range.
    // Anything else without extents keeps an invalid box, which the callers leave out.
    const auto* const endless = entity.getGeomExtents(box) == Zorv::eOk ? nullptr : ZrDbCurve::cast(&entity);
    double start = 0, end = 0;
    ZrGePoint3d from, to;
    if (endless && getRange(*endless, start, end) && endless->pointAt(start, from) == Zorv::eOk &&
        endless->pointAt(end, to) == Zorv::eOk)
        box = {from, to};
    return box;
}

// Works out the box of an object when it is first asked for and keeps it.
class Boxes
{
public:
    const ZrDbExtents& of(ZrDbObjectId id)
    {
        const auto [place, isNew] = m_boxes.try_emplace(id);
        // Only a new entry is opened. An object that can't be opened keeps the invalid box and
        // isn't tried again.
        if (const ZrDbObjectPointer<ZrDbEntity> entity(isNew ? id : ZrDbObjectId()); entity)
            place->second = boxOf(*entity);
        return place->second;
    }
    bool areSame(ZrDbObjectId one, ZrDbObjectId other)
    {
        // Both references hold although the second call may add an entry: an unordered_map doesn't
        // move its elements when it grows.
        const ZrDbExtents &box = of(one), &otherBox = of(other);
        return box.isValid() && otherBox.isValid() && isSame(box.minPoint(), otherBox.minPoint()) &&
               isSame(box.maxPoint(), otherBox.maxPoint());
    }

private:
    std::unordered_map<ZrDbStub*, ZrDbExtents> m_boxes;
};

ZrGePoint3d middleOf(const ZrDbExtents& box)
{
    return box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
}

// Things stand in rows and columns; along this slant way each has a place of its own.
double alongSlant(const ZrGePoint3d& place)
{
    // By x alone, a whole column would share one value. Here (1, 0, 0) gives 0.618 and (0, 1, 0)
    // gives 0.7321. The direction has a length of about 1, so places that are close together also
    // have close values.
    return place.asVector().dotProduct({0.6180, 0.7321, 0.2868});
}

// What was there, and may be the same as something new: in order, or found by the index of the picture, where
// little is new among much. That knows nothing of what isn't drawn yet, and then nobody waits for this.
class ObjectsThere
{
public:
    ObjectsThere(const ZrDbStub* newest, std::size_t added, Boxes& boxes)
    {
        // Three added objects allow 200 older ones to be sorted before the index has to serve.
        const std::size_t most = 50 + 50 * added;
        for (ZrDbStub* each = const_cast<ZrDbStub*>(newest); each; each = ZrDbSpace::previous(each))
            if (m_sorted.size() > most) {
                // An empty list makes around() turn to the index; a half-filled one would pass for
                // complete.
                m_sorted.clear();
                return;
            } else if (const ZrDbExtents& box = boxes.of(each); !each->isErased() && box.isValid()) {
                m_sorted.emplace_back(alongSlant(middleOf(box)), each);
            }
        std::ranges::sort(m_sorted);
    }

    std::vector<ZrDbStub*> around(ZrDbObjectId id, const ZrDbExtents& box) const
    {
        std::vector<ZrDbStub*> found;
        const ZrGePoint3d middle = middleOf(box);
        const double place = alongSlant(middle), nearness = zr::roundingOnCurves(middle);
        // Starts at the first value within the tolerance and stops after the last one. Objects far
        // apart may share a value, so these are only candidates.
        for (auto at = std::ranges::lower_bound(m_sorted, place - nearness, {}, &Place::first);
             at != m_sorted.end() && at->first <= place + nearness; ++at)
            found.push_back(at->second);
        if (!m_sorted.empty())
            return found;
        constexpr int most = 20'000;
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        // The index is asked around the middle of the extents with attributes, which may differ
        // from that of the box. The box serves where the object can't be opened.
        ZrDbExtents whole = box; // with its attributes
        if (entity)
            entity->getGeomExtents(whole);
        // Both corners are the same point, so the question is what lies over the middle. With more
        // than 20,000 answers none is taken, and the object goes unchecked.
        if (const ZrDbObjectIdArray all = objectsOverAndUnder({middleOf(whole), middleOf(whole)});
            all.length() <= most)
            found.assign(all.begin(), all.end());
        return found;
    }

private:
    using Place = std::pair<double, ZrDbStub*>;
    // Ordered by the value along the slant, as the search in around() requires.
    std::vector<Place> m_sorted;
};

} // namespace

// The noted object stays null if there is no space or if it is still empty.
AddedObjects::AddedObjects()
    : m_space(workedSpaceId()), m_before(m_space.isNull() ? nullptr : zrdbSpaceOf(m_space)->newest())
{
}

void AddedObjects::tellOfDoubled() const
{
    const ZrDbSpace* const space = m_space.isNull() ? nullptr : zrdbSpaceOf(m_space);
    // As a set, doubled counts an original once, however many copies lie on it.
    std::unordered_set<ZrDbStub*> added, doubled;
    // If the space was empty before, whatever it holds now is new, and the walk begins at its
    // first object.
    for (ZrDbStub* each = !space     ? nullptr
                          : m_before ? ZrDbSpace::next(m_before, true)
                                     : space->first(true);
         each; each = ZrDbSpace::next(each, true))
        added.insert(each);
    Boxes boxes;
    const ObjectsThere there(m_before, added.size(), boxes);
    for (ZrDbStub* const each : added) {
        const ZrDbExtents& box = boxes.of(each);
        const std::vector<ZrDbStub*> around =
            box.isValid() ? there.around(each, box) : std::vector<ZrDbStub*>();
        const auto same = std::ranges::find_if(around, [&](ZrDbStub* other) {
            // The index also finds what has just been added, the object itself included; those are
            // left out first. The cheap comparison of boxes then saves most of the costly one of
            // shapes.
            return !added.contains(other) && boxes.areSame(each, other) && areAlike(each, other);
        });
        if (same != around.end())
            doubled.insert(*same);
    }
    if (!doubled.empty())
        sayLoss(Message::CopiesLieOnOriginals, static_cast<int>(doubled.size()));
}
