// Leaders follow their notes, and dimensions what they measure, as soon as these have come to rest.
#include "text/annotation_following.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <set>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/clone/arrivals.h"
#include "database/curve_joining.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_space.h"
#include "database/dimensions/shown_points.h"
#include "database/editor_hooks.h"
#include "database/follower_changes.h"
#include "database/heirs.h"
#include "database/open_objects.h"
#include "database/text/paragraph_codes.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBreakData.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbObjectReactor.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbViewport.h"
#include "documents/dimension_updates.h"
#include "documents/DocumentActivity.h"
#include "documents/doubts_of_sums.h"
#include "documents/field_updates.h"
#include "documents/ZrApDocManager.h"
#include "geometry/curves3d.h"
#include "geometry/folding.h"
#include "hatch/hatch_command.h"
#include "hatch/lost_areas.h"
#include "hatch/objects_around.h"
#include "modeler/solid.h"
#include "modeler/surface.h"
#include "notices/followed_changes.h"
#include "notices/followers_behind.h"
#include "notices/following.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "runtime/fold.h"
#include "runtime/registry.h"
#include "surfaces/moved_sources.h"
#include "text/former_corners.h"
#include "text/line_beside_outline.h"
#include "text/message_names.h"
#include "text/typed_measures.h"
#include "variables/system_variables.h"

namespace
{

bool isOneOf(const wchar_t* name, std::initializer_list<const wchar_t*> names)
{
    return std::ranges::any_of(names,
                               [&](const wchar_t* each) { return zr::compareFolded(name, each) == 0; });
}

bool bringsBack(const wchar_t* command) // also all that had followed
{
    return isOneOf(command, {L"U", L"UNDO", L"REDO", L"MREDO"});
}

using Commands = std::initializer_list<const wchar_t*>;
// What they add are pieces of objects that were there, if it is of that kind.
constexpr struct {
    const wchar_t* command;
    ZrRxClass* (*kind)();
} parting[] = {{L"BREAK", ZrDbEntity::desc},    {L"BREAKATPOINT", ZrDbEntity::desc},
               {L"TRIM", ZrDbEntity::desc},     {L"SLICE", ZrDbEntity::desc},
               {L"HATCHEDIT", ZrDbHatch::desc}, {L"SOLIDEDIT", ZrDb3dSolid::desc}};
constexpr Commands joining = {L"JOIN", L"PEDIT", L"FILLET", L"CHAMFER"};

constexpr Commands leavingSides = {L"BREAK",    L"BREAKATPOINT", L"TRIM",   L"EXTEND",
                                   L"LENGTHEN", L"FILLET",       L"CHAMFER"};

ZrDbDimAssoc::Corners cornersAfter(const wchar_t* command)
{
    if (isOneOf(command, leavingSides))
        return ZrDbDimAssoc::Corners::LeaveTheirSides;
    return isOneOf(command, {L"PEDIT", L"EXPLODE"}) ? ZrDbDimAssoc::Corners::ChangePlaces
                                                    : ZrDbDimAssoc::Corners::KeepTheirOrder;
}

// What a command adds to the drawing while it cuts objects into pieces.
class SplitOff : public ZrDbDatabaseReactor
{
public:
    void begin(const wchar_t* command)
    {
        end();
        m_joins = isOneOf(command, joining);
        const auto* const parts =
            std::ranges::find_if(parting, [&](const auto& each) { return isOneOf(command, {each.command}); });
        m_kindOfParts = parts == std::end(parting) ? nullptr : parts->kind();
        if (!curDwg || !(m_joins || m_kindOfParts || isOneOf(command, {L"EXPLODE"})))
            return;
        m_drawing = curDwg;
        m_drawing->addReactor(this);
    }
    const ZrDbObjectIdArray& pieces() const { return m_pieces; }
    bool hasParted() const { return m_hasParted; } // something is there in several pieces
    ZrDbObjectIdArray end()
    {
        if (m_drawing)
            m_drawing->removeReactor(this);
        m_drawing = nullptr;
        m_grown.clear();
        m_hasParted = false;
        return std::exchange(m_pieces, {});
    }
    // Where objects may have gone that were joined to others.
    ZrDbObjectIdArray successors() const
    {
        ZrDbObjectIdArray curves = m_pieces;
        for (const ZrDbObjectId id : m_grown)
            curves.append(id);
        return curves;
    }
    void objectAppended(const ZrDbDatabase*, const ZrDbObject* object) override
    {
        m_hasParted |= m_kindOfParts && object->isKindOf(m_kindOfParts);
        if (object->isKindOf(ZrDbCurve::desc()))
            m_pieces.append(object->objectId());
    }
    void objectModified(const ZrDbDatabase*, const ZrDbObject* object) override
    {
        if (m_joins && object->isKindOf(ZrDbCurve::desc()))
            m_grown.insert(object->objectId());
    }
    void goodbye(const ZrDbDatabase*) override { m_drawing = nullptr; }

private:
    ZrDbDatabase* m_drawing = nullptr;
    ZrDbObjectIdArray m_pieces;
    std::set<ZrDbObjectId> m_grown;
    const ZrRxClass* m_kindOfParts = nullptr; // null: the command parts nothing
    bool m_joins = false, m_hasParted = false;
};

// There may be thousands, and as many dimensions that look for theirs.
class CurvesByPlace
{
public:
    explicit CurvesByPlace(ZrDbObjectIdArray curves = {}) : m_curves(std::move(curves)) {}

    // Anywhere on a line of sight, where there is one.
    ZrDbObjectIdArray at(const ZrGePoint3d& place, const ZrGeVector3d& sight = {})
    {
        for (const ZrDbObjectId id : std::exchange(m_curves, {})) {
            const ZrDbObjectPointer<ZrDbEntity> curve(id);
            if (ZrDbExtents box; curve && curve->getGeomExtents(box) == Zorv::eOk)
                m_boxes.emplace_back(id, box);
        }
        ZrDbObjectIdArray there;
        for (const auto& [id, box] : m_boxes)
            if (isIn(box, place + sight * (middleOf(box) - place).dotProduct(sight)))
                there.append(id);
        return there;
    }

private:
    static ZrGePoint3d middleOf(const ZrDbExtents& box)
    {
        return box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
    }
    static bool isIn(const ZrDbExtents& box, const ZrGePoint3d& place)
    {
        constexpr double near = 1e-6;
        for (int i = 0; i < 3; ++i)
            if (place[i] < box.minPoint()[i] - near || place[i] > box.maxPoint()[i] + near)
                return false;
        return true;
    }

    ZrDbObjectIdArray m_curves; // not measured yet
    std::vector<std::pair<ZrDbObjectId, ZrDbExtents>> m_boxes;
};

// Whether more than dimensions is stretched: then these go back to what they measure in the plan. Else their
// ends are meant.
class StretchedPlan : public ZrDbDatabaseReactor
{
public:
    void begin(const wchar_t* command)
    {
        end();
        if (!curDwg || !isOneOf(command, {L"STRETCH", L"GRIP_STRETCH"}))
            return;
        m_drawing = curDwg;
        m_drawing->addReactor(this);
    }
    bool end()
    {
        if (m_drawing)
            m_drawing->removeReactor(this);
        m_drawing = nullptr;
        return std::exchange(m_hasOthers, false);
    }
    void objectModified(const ZrDbDatabase*, const ZrDbObject* object) override
    {
        m_hasOthers |= object->isKindOf(ZrDbEntity::desc()) && !object->isKindOf(ZrDbDimension::desc());
    }
    void goodbye(const ZrDbDatabase*) override { m_drawing = nullptr; }

private:
    ZrDbDatabase* m_drawing = nullptr;
    bool m_hasOthers = false;
};

using Changed = std::set<ZrDbObjectId>;
struct CurveEnds {
    ZrGePoint3d start, end;
};
struct OldState {
    std::unique_ptr<ZrGeCurve3d> segments; // of a polyline, or the one of a line or an arc
    std::optional<CurveEnds> ends;         // of another curve
    double scale;                          // of a viewport
    ZrDbObjectId block;                    // of a reference
    FollowedChange change;
    std::vector<ZrGePoint3d> feet; // of a dimension
};
using Before = std::map<ZrDbObjectId, OldState>;

std::optional<CurveEnds> endsOf(const ZrDbObject* object)
{
    const auto* const curve = ZrDbCurve::cast(object);
    CurveEnds ends;
    return curve && curve->getStartPoint(ends.start) == Zorv::eOk && curve->getEndPoint(ends.end) == Zorv::eOk
               ? std::optional(ends)
               : std::nullopt;
}

// A line may become part of a polyline.
std::unique_ptr<ZrGeCurve3d> segmentsOf(const ZrDbObject* object)
{
    if (!ZrDbLine::cast(object) && !ZrDbArc::cast(object))
        return zrdbSegmentsOf(object);
    ZrDbEntity* made = nullptr;
    if (zrdbConvertEntityToPolyline(ZrDbEntity::cast(object), made) != Zorv::eOk)
        return nullptr;
    const std::unique_ptr<ZrDbEntity> polyline(made);
    return zrdbSegmentsOf(made);
}

// It runs the other way, and nobody has turned it there.
bool isReversed(ZrDbObjectId id, const OldState& before)
{
    const ZrDbObjectPointer<ZrDbObject> curve(before.ends && !before.change.moveOf(id) ? id : ZrDbObjectId());
    const std::optional<CurveEnds> now = curve ? endsOf(curve.object()) : std::nullopt;
    return now && now->start.isEqualTo(before.ends->end) && now->end.isEqualTo(before.ends->start) &&
           !now->start.isEqualTo(now->end);
}

bool areOfRing(const std::optional<CurveEnds>& ends)
{
    return ends && ends->start.isEqualTo(ends->end);
}

// Nothing surrounds its area any more.
bool hasOpened(ZrDbObjectId id, const Before& before)
{
    const auto old = before.find(id);
    const bool wasRing = old != before.end() && areOfRing(old->second.ends);
    const ZrDbObjectPointer<ZrDbObject> curve(wasRing ? id : ZrDbObjectId());
    const std::optional<CurveEnds> now = curve ? endsOf(curve.object()) : std::nullopt;
    return now && !areOfRing(now);
}

std::vector<ZrGePoint3d> feetOf(const ZrDbObject* object)
{
    const auto* const dimension = ZrDbDimension::cast(object);
    return dimension ? dimension->feet() : std::vector<ZrGePoint3d>();
}

// The only one that is in another place. None: the dimension has moved as a whole, or its line.
std::optional<int> footMovedAlone(const ZrDbDimension& dimension, const OldState& before)
{
    const std::vector<ZrGePoint3d> now = feetOf(&dimension);
    std::optional<int> moved;
    if (before.change.moveOf(dimension.objectId()) || now.size() != before.feet.size())
        return moved;
    for (std::size_t i = 0; i < now.size(); ++i)
        if (!now[i].isEqualTo(before.feet[i])) {
            if (moved)
                return {};
            moved = static_cast<int>(i);
        }
    return moved;
}

// As it is read in the drawing. Empty: it shows none.
ZrString valueOf(ZrDbObjectId ties)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> open(ties);
    const ZrDbObjectPointer<ZrDbDimension> dimension(open ? open->dimObjId() : ZrDbObjectId());
    return dimension
               ? zr::plainText(zr::readParagraphs(dimension->shownText(), {}, dimension->database())).trim()
               : ZrString();
}

// Dimensions that have lost what they measured, and texts what they told of.
struct Losses {
    int texts = 0, tables = 0, ofPieces = 0, ofOpen = 0, freeEnds = 0, narrower = 0, unclear = 0;
    std::map<ZrDbObjectId, bool> isPartly = {}; // ties: one end still measures something
    std::set<ZrDbObjectId> incomplete = {};     // ties, and surfaces

    void add(const ZrDbDimAssoc& ties, const Changed& changed, int lost)
    {
        int left = 0;
        for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i) {
            const ZrDbObjectId geometry = ties.pointRef(i).geometry;
            lost += !geometry.isNull() && geometry.isErased() && changed.contains(geometry);
            left += !geometry.isErased();
        }
        if (!lost || ties.dimObjId().isErased())
            return;
        isPartly[ties.objectId()] = left > 0;
        incomplete.insert(ties.objectId());
    }
    // " (3.3000, 5.0000)", so that one finds them among others. Empty: they show no values.
    ZrString values(bool ofPartly) const
    {
        constexpr int readable = 10;
        ZrString all;
        int count = 0;
        for (const auto& [ties, isPart] : isPartly) {
            const ZrString value = isPart == ofPartly ? valueOf(ties) : ZrString();
            if (value.empty())
                continue;
            if (++count > readable)
                return all + L", …)";
            all += (all.empty() ? L" (" : L", ") + value;
        }
        return all.empty() ? all : all + L")";
    }
    void tell() const
    {
        const int partly = static_cast<int>(std::ranges::count(std::views::values(isPartly), true)),
                  whole = static_cast<int>(isPartly.size()) - partly;
        if (getSysVarInt(L"EXPERT") ||
            whole + partly + texts + tables + ofPieces + ofOpen + freeEnds + narrower + unclear == 0)
            return;
        if (muttering()) // what the command has told may leave its line open
            aprint(L"\n");
        if (whole)
            whole == 1 ? sayLoss(Message::TiesLost, values(false))
                       : sayLoss(Message::TiesOfManyLost, whole, values(false));
        if (partly)
            partly == 1 ? sayLoss(Message::TieLost, values(true))
                        : sayLoss(Message::TieOfManyLost, partly, values(true));
        if (freeEnds)
            freeEnds == 1 ? sayLoss(Message::EndIsFree) : sayLoss(Message::EndsAreFree, freeEnds);
        if (narrower)
            sayLoss(Message::EndAtCutCorner, narrower);
        if (unclear)
            sayLoss(Message::LengthsAreUnclear, unclear);
        if (texts)
            sayLoss(Message::TextsTellNothing, texts);
        if (tables)
            sayLoss(Message::TablesTellNothing, tables);
        if (ofPieces)
            sayLoss(Message::TextsTellOfPieces, ofPieces);
        if (ofOpen)
            sayLoss(Message::TextsTellOfOpen, ofOpen);
    }
};

bool isField(ZrDbObjectId id) // or a table with some
{
    return id.objectClass() == ZrDbField::desc() || id.objectClass() == ZrDbTable::desc();
}

bool isOfDimension(ZrDbObjectId id) // or its ties
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDbDimAssoc::desc()) || kind->isDerivedFrom(ZrDbDimension::desc()));
}

// What is the same for all that follow together.
struct Round {
    const Before& before;
    const ZrDbObjectIdArray& pieces; // that a command has split off
    CurvesByPlace& piecesByPlace;
    CurvesByPlace& successors; // of what it has erased
    const std::map<ZrDbObjectId, Changed>& followers;
    ZrDbDimAssoc::Corners corners; // of polylines that have as many as before
    const Changed& remade;         // references whose blocks are others now
    FormerCorners& formerCorners;  // of these blocks
    zr::ShownPoints& shown;
    bool hasParted = false; // what texts tell of may be a piece now
    bool stretchesPlan = false;
    const ZrDbObjectIdArray* atCutCorners = nullptr; // null: the command cuts none
};

// What may go on where the dimension measured a polyline that is gone, or meets that there.
ZrDbObjectIdArray successorsOf(ZrDbObjectId id, const ZrGeCurve3d& segments, const ZrDbDimAssoc& ties,
                               CurvesByPlace& successors)
{
    ZrDbObjectIdArray found;
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        for (const double fromEnd : {0., 0.5, 1.})
            if (const ZrDbPointRef& point = ties.pointRef(i); point.geometry == id)
                for (const ZrDbObjectId each :
                     successors.at(segments.evalPoint(std::max(point.segment, 1) - fromEnd)))
                    if (!found.contains(each))
                        found.append(each);
    return found;
}

// What is left may have taken over what is gone, so points that it had itself come first.
std::vector<ZrDbObjectId> livingFirst(const Changed& changed)
{
    std::vector<ZrDbObjectId> ids(changed.begin(), changed.end());
    std::ranges::stable_partition(ids, [](ZrDbObjectId id) { return !id.isErased(); });
    return ids;
}

// Corners that came or went have given the others other numbers, and viewports another scale. Answers how
// many points are tied to nothing any more.
int keepTies(ZrDbObjectId follower, const Changed& changed, const Round& round, Losses& losses)
{
    int lost = 0;
    for (const ZrDbObjectId id : livingFirst(changed)) {
        const auto old = round.before.find(id);
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(old == round.before.end() ? ZrDbObjectId() : follower,
                                                   ZrDb::kForWrite);
        if (!ties)
            continue;
        const auto& [segments, ends, scale, block, change, feet] = old->second;
        if (isReversed(id, old->second))
            ties->swapEnds(id);
        if (segments)
            lost += ties->keepSegments(id, *segments,
                                       id.isErased() ? successorsOf(id, *segments, *ties, round.successors)
                                                     : round.pieces,
                                       round.corners);
        const ZrDbObjectPointer<ZrDbViewport> now(scale > 0 ? id : ZrDbObjectId());
        if (now && now->customScale() > 0) {
            losses.unclear += now->customScale() != scale && zr::mayTellPaper(*ties, scale);
            ties->keepLengths(scale, now->customScale());
        }
    }
    return lost;
}

// Of an outline that lay level with the dimension and has turned.
std::optional<ZrGeMatrix3d> foldOfOutline(ZrDbObjectId id, const ZrGeVector3d& normal, const Round& round)
{
    const auto old = round.before.find(id);
    const ZrDbObjectPointer<ZrDbPolyline> outline(old == round.before.end() ? ZrDbObjectId() : id);
    ZrGePlane before, now;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    const bool wasLevel = outline && old->second.segments && old->second.segments->isPlanar(before) &&
                          before.normal().isParallelTo(normal);
    const bool isFlat =
        wasLevel && outline->getPlane(now, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar;
    return isFlat ? zr::foldBetween(before, now) : std::nullopt;
}

ZrGeVector3d normalOf(ZrDbObjectId dimension)
{
    const ZrDbObjectPointer<ZrDbDimension> open(dimension);
    return open ? open->normal() : ZrGeVector3d::kZAxis;
}

// A dimension on the slope of an outline turns with it; one in the plan measures that.
void turnWithOutline(ZrDbObjectId follower, const Changed& changed, const Round& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
    if (!ties || round.followers.contains(ties->dimObjId()))
        return;
    const ZrGeVector3d normal = normalOf(ties->dimObjId());
    if (normal.isParallelTo(ZrGeVector3d::kZAxis))
        return;
    for (const ZrDbObjectId id : changed)
        if (const auto fold = foldOfOutline(id, normal, round)) {
            const ZrDbObjectPointer<ZrDbDimension> dimension(ties->dimObjId(), ZrDb::kForWrite);
            if (dimension && dimension->transformBy(*fold) == Zorv::eOk)
                return;
        }
}

std::optional<ZrGeMatrix3d> moveOf(ZrDbObjectId id, const Round& round)
{
    const auto old = round.before.find(id);
    return old == round.before.end() ? std::nullopt : old->second.change.moveOf(id);
}

std::shared_ptr<const ZrDbCurve> curveBefore(ZrDbObjectId id, const Round& round)
{
    const auto old = round.before.find(id);
    return old == round.before.end() ? nullptr : old->second.change.curveBefore();
}

// A dimension that was moved itself has its points with the objects already.
void measureAgain(const ZrDbObjectId follower, const Round& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
    if (!ties || round.followers.contains(ties->dimObjId()))
        return;
    const LineBesideOutline line(*ties, [&](ZrDbObjectId id) { return moveOf(id, round); });
    ties->updateDimension(ZrDbDimAssoc::Line::Moves, [&](ZrDbObjectId id, const ZrGePoint3d& place) {
        const auto old = round.before.find(id);
        return old == round.before.end() ? place : old->second.change.placeNow(id, place);
    });
    line.follow(round.shown);
}

bool hasChanged(ZrDbObjectId object, ZrDbObjectId ties, const Round& round)
{
    const auto known = round.followers.find(ties);
    return known != round.followers.end() && known->second.contains(object);
}

// Where they were moved to, another corner of the same object may be nearer.
void putFeetBack(ZrDbDimAssoc& ties, const std::vector<ZrGePoint3d>& before, const Round& round)
{
    std::vector<std::pair<ZrGePoint3d, ZrGePoint3d>> places; // now and before, beside the objects
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId()); dimension)
        for (int i = 0; i < static_cast<int>(before.size()); ++i) {
            const ZrDbObjectId object = ties.pointRef(i).geometry;
            const ZrGePoint3d& foot = before[static_cast<std::size_t>(i)];
            const auto space = hasChanged(object, ties.objectId(), round)
                                   ? std::nullopt
                                   : zr::measuredSpace(*dimension, object, foot);
            if (ZrGePoint3d now; space && dimension->findMeasured(i, now) && !now.isEqualTo(foot))
                places.emplace_back(space->there(now), space->there(foot));
        }
    if (places.empty())
        return;
    ties.updateDimension(ZrDbDimAssoc::Line::Stays, [&](ZrDbObjectId, const ZrGePoint3d& place) {
        const auto known =
            std::ranges::find_if(places, [&](const auto& each) { return each.first.isEqualTo(place); });
        return known == places.end() ? place : known->second;
    });
}

// Whoever moves the whole dimension means its line, and whoever moves one foot another corner.
void settleFeet(ZrDbObjectId id, const Round& round, Losses& losses)
{
    const zr::FollowerChanges evenIfLocked;
    const auto old = round.before.find(id);
    ZrDbObjectIdArray listeners;
    std::optional<int> foot;
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(old == round.before.end() ? ZrDbObjectId() : id);
        dimension && !old->second.feet.empty()) {
        foot = round.stretchesPlan ? std::nullopt : footMovedAlone(*dimension, old->second);
        listeners = dimension->reactors();
    }
    for (const ZrDbObjectId listener : listeners) {
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(listener, ZrDb::kForWrite);
        if (!ties || ties->dimObjId() != id)
            continue;
        if (!foot)
            putFeetBack(*ties, old->second.feet, round);
        else if (ties->follows(*foot) && !hasChanged(ties->pointRef(*foot).geometry, listener, round))
            losses.freeEnds += !ties->tieToCornerUnder(*foot, round.shown);
    }
}

// What ends where FILLET or CHAMFER has made two corners of one, and what lies between. Outlines with as many
// sides as before got another radius there.
ZrDbObjectIdArray curvesAtCutCorners(const ZrDbObjectIdArray& curves, const Before& before)
{
    ZrDbObjectIdArray cut;
    for (const ZrDbObjectId id : curves) {
        const auto old = before.find(id);
        const ZrDbObjectPointer<ZrDbObject> curve(id);
        const std::unique_ptr<ZrGeCurve3d> now = curve ? zrdbSegmentsOf(curve.object()) : nullptr;
        if (!now || old == before.end() || !old->second.segments ||
            now->interval().upperBound() > old->second.segments->interval().upperBound())
            cut.append(id);
    }
    return cut;
}

ZrDbObjectId blockOf(const ZrDbObject* object)
{
    const auto* const reference = ZrDbBlockReference::cast(object);
    return reference ? reference->blockTableRecord() : ZrDbObjectId();
}

bool showsOthers(ZrDbObjectId reference, const Round& round)
{
    const auto old = round.before.find(reference);
    return !reference.isErased() &&
           (round.remade.contains(reference) ||
            (old != round.before.end() &&
             old->second.block != blockOf(ZrDbObjectPointer<ZrDbObject>(reference).object())));
}

ZrGeVector3d directionOf(const ZrDbDimension& dimension) // zero: it measures none
{
    const auto* const length = ZrDbLinearDimension::cast(&dimension);
    const auto* const ordinate = ZrDbOrdinateDimension::cast(&dimension);
    return length ? length->direction() : ordinate ? ordinate->direction() : ZrGeVector3d();
}

// Whether all corners that the dimension measures on it are known in the new block, or at least how far that
// reaches. Then it has followed them.
enum class Known { Corners, Reach };
bool followCorners(ZrDbDimAssoc& ties, ZrDbObjectId id, FormerCorners& corners, Known known)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    if (!reference)
        return false;
    std::vector<std::pair<ZrGePoint3d, ZrGePoint3d>> places; // before and now
    {
        const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
        for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i) {
            const ZrDbPointRef& point = ties.pointRef(i);
            ZrGePoint3d place;
            if (point.geometry != id || !dimension->findMeasured(i, place))
                continue;
            const auto space = zr::measuredSpace(*dimension, id, place);
            if (!space)
                return false;
            CornerOfBlock corner{space->there(place), zr::kindOfMeasured(*dimension, i, point)};
            std::optional<ZrGePoint3d> now = corners.placeNow(*reference, corner);
            if (!now)
                if (const auto inFile = ties.rememberedCorner(i))
                    now = reference->blockTransform() * *inFile;
            if (!now && known == Known::Reach && corner.kind == ZrDbPointRef::End) {
                corner.measured = space->toDimension.inverse() * directionOf(*dimension);
                now = corners.placeNow(*reference, corner);
            }
            if (!now)
                return false;
            places.emplace_back(corner.place, *now);
        }
    }
    const auto line = known == Known::Corners ? ZrDbDimAssoc::Line::Moves : ZrDbDimAssoc::Line::Stays;
    return ties.updateDimension(line, [&](ZrDbObjectId object, const ZrGePoint3d& place) {
        const auto moved =
            std::ranges::find_if(places, [&](const auto& each) { return each.first.isEqualTo(place); });
        return object == id && moved != places.end() ? moved->second : place;
    }) == Zorv::eOk;
}

// Which corner of the new block is meant nobody knows, unless there is one in the same place.
void loseCorners(ZrDbObjectId follower, const Changed& changed, const Round& round, Losses& losses)
{
    for (const ZrDbObjectId reference : changed) {
        if (!showsOthers(reference, round))
            continue;
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, ZrDb::kForWrite);
        if (!ties)
            continue;
        if (followCorners(*ties, reference, round.formerCorners, Known::Corners) ||
            round.shown.areOn(reference, *ties) ||
            followCorners(*ties, reference, round.formerCorners, Known::Reach)) {
            ties->rememberCorners(round.shown);
            continue;
        }
        int lost = 0;
        for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
            lost += ties->pointRef(i).geometry == reference && ties->removePointRef(i) == Zorv::eOk;
        losses.add(*ties, {}, lost);
    }
}

// An angle between three points whose tip was rounded or cut off. No side has turned, but where they would
// meet there is nothing to follow.
void loseTip(ZrDbObjectId follower, const Round& round, Losses& losses)
{
    constexpr int tip = 2;
    if (round.corners != ZrDbDimAssoc::Corners::LeaveTheirSides)
        return;
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, ZrDb::kForWrite);
    {
        const ZrDbObjectPointer<ZrDb3PointAngularDimension> angle(ties ? ties->dimObjId() : ZrDbObjectId());
        if (!angle || !ties->follows(tip) || round.shown.isOn(ties->pointRef(tip), *angle, tip))
            return;
    }
    int lost = 0;
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        lost += ties->removePointRef(i) == Zorv::eOk;
    losses.add(*ties, {}, lost);
}

void leaveErasedReferences(ZrDbObjectId follower, const Changed& changed)
{
    for (const ZrDbObjectId id : changed) {
        const bool isReference = id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(isReference && id.isErased() ? follower : ZrDbObjectId(),
                                                   ZrDb::kForWrite);
        if (ties)
            ties->leaveErasedReference(id);
    }
}

// Only these can have taken over what the dimension measures.
ZrDbObjectIdArray piecesAt(const ZrDbDimAssoc& ties, const Round& round)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    ZrDbObjectIdArray there;
    for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i) {
        ZrGePoint3d place;
        const auto space = dimension->findMeasured(i, place)
                               ? zr::measuredSpace(*dimension, round.pieces.first(), place)
                               : std::nullopt;
        if (!space)
            continue;
        const ZrGeVector3d sight = space->toDimension.inverse() * ZrGeVector3d::kZAxis;
        there.append(
            round.piecesByPlace.at(space->there(place), space->isOnSheet ? sight.normal() : ZrGeVector3d()));
    }
    return there;
}

// What was drawn since where all of an erased curve has been. None: some of it is missing.
ZrDbObjectIdArray drawnWhollyAgain(ZrDbObjectId gone, const ZrDbObjectIdArray& later)
{
    const ZrDbObjectIdArray drawn = drawnAgain(later, ZrDbObjectIdArray{gone});
    const ZrDbObjectPointer<ZrDbCurve> before(drawn.isEmpty() ? ZrDbObjectId() : gone, ZrDb::kForRead, true);
    double left = before ? lengthOf(*before) : 0;
    const double little = 1e-6 * left;
    for (const ZrDbObjectId each : drawn)
        if (const ZrDbObjectPointer<ZrDbCurve> curve(each); curve)
            left -= lengthOf(*curve);
    return before && left <= little ? drawn : ZrDbObjectIdArray();
}

// Whoever draws again all of what was erased means the same.
void tieToDrawnAgain(ZrDbObjectId id, LaterObjects& later)
{
    std::map<ZrDbObjectId, ZrDbObjectIdArray> again; // in place of each that is gone
    {
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(id);
        const ZrDbObjectPointer<ZrDbDimension> dimension(ties ? ties->dimObjId() : ZrDbObjectId());
        for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i)
            if (const ZrDbObjectId gone = ties->pointRef(i).geometry;
                !gone.isNull() && gone.isErased() && !again.contains(gone))
                again.emplace(gone, drawnWhollyAgain(gone, later.in(dimension->ownerId())));
    }
    for (const auto& [gone, drawn] : again) {
        const ZrDbObjectPointer<ZrDbCurve> before(drawn.isEmpty() ? ZrDbObjectId() : gone, ZrDb::kForRead,
                                                  true);
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(before ? id : ZrDbObjectId(), ZrDb::kForWrite);
        if (!ties)
            continue;
        if (const std::unique_ptr<ZrGeCurve3d> segments = segmentsOf(before.object()))
            ties->keepSegments(gone, *segments, drawn, ZrDbDimAssoc::Corners::KeepTheirOrder);
        ties->updateAssociativity(drawn);
    }
}

bool isSurface(ZrDbObjectId id)
{
    return id.objectClass() && id.objectClass()->isDerivedFrom(ZrDbSurface::desc());
}

void followDrawnAgain(ZrDbObjectId id, LaterObjects& later)
{
    std::map<ZrDbObjectId, ZrDbObjectIdArray> again;
    if (const ZrDbObjectPointer<ZrDbSurface> surface(isSurface(id) ? id : ZrDbObjectId()); surface)
        for (const zr::SurfaceSource& source : surface->recipe().sources)
            if (source.object.isErased())
                again.emplace(source.object, drawnWhollyAgain(source.object, later.in(surface->ownerId())));
    for (const auto& [gone, drawn] : again)
        if (drawn.length() == 1)
            zrdbHandSurfacesOver(gone, drawn[0]);
}

int countMissingAnswers(const ZrString& shown)
{
    const ZrString missing = L"####";
    int count = 0;
    for (std::size_t at = shown.find(missing); at != ZrString::npos;
         at = shown.find(missing, at + missing.size()))
        ++count;
    return count;
}

int countMissingAnswers(const ZrDbTable& table)
{
    int count = 0;
    for (int row = 0; row < table.numRows(); ++row)
        for (int column = 0; column < table.numColumns(); ++column)
            for (int i = 0; i < table.numContents({row, column}); ++i)
                if (table.hasField({row, column}, i))
                    count += countMissingAnswers(table.textString({row, column}, i));
    return count;
}

// Of a text with fields, or of a table.
int countMissingAnswers(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbObject> open(isField(id) ? id : ZrDbObjectId());
    const auto* const table = ZrDbTable::cast(open);
    const auto* const field = ZrDbField::cast(open);
    return table   ? countMissingAnswers(*table)
           : field ? countMissingAnswers(field->getFieldCode(ZrDbField::kEvaluatedText))
                   : 0;
}

// What ties a dimension goes on, and keeps up with corners that come and go.
bool isErased(ZrDbObjectId follower)
{
    const bool isOfText = follower.objectClass() == ZrDbField::desc();
    const ZrDbObjectId shown = isOfText ? zrdbTextOfField(follower) : follower;
    return !shown.isNull() && shown.isErased();
}

// Those of an erased symbol are still there.
bool isSeen(ZrDbObjectId text)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(text);
    return entity && !entity->ownerId().isErased();
}

bool tellsOfLivingOnes(const Changed& changed)
{
    return std::ranges::any_of(changed, [](ZrDbObjectId id) { return !id.isErased(); });
}

// Before any of them follows: those that others were made of take these along, and then nobody knows any more
// which ones were moved themselves.
void settleSurfaces(const std::map<ZrDbObjectId, Changed>& followers, const Round& round)
{
    for (const auto& [follower, changed] : followers)
        if (isSurface(follower))
            settleSurface(
                follower, changed, [&](ZrDbObjectId id) { return moveOf(id, round); },
                [&](ZrDbObjectId id) { return curveBefore(id, round); });
}

void follow(ZrDbObjectId follower, const Changed& changed, const Round& round, Losses& losses)
{
    const zr::FollowerChanges evenIfLocked;
    const ZrDbObjectIdArray& pieces = round.pieces;
    if (isField(follower) && !zredIsFieldUpdateEnabled(zrDocManagerPtr()->document(follower.database())))
        return;
    if (!follower.isErased() && follower.objectClass()->isDerivedFrom(ZrDbDimAssoc::desc())) {
        leaveErasedReferences(follower, changed);
        const int lost = keepTies(follower, changed, round, losses);
        if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower,
                                                       pieces.isEmpty() ? ZrDb::kForRead : ZrDb::kForWrite);
            ties) {
            if (!pieces.isEmpty())
                ties->updateAssociativity(piecesAt(*ties, round));
            losses.add(*ties, changed, lost);
        }
        loseTip(follower, round, losses);
        if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(round.atCutCorners ? follower : ZrDbObjectId(),
                                                       ZrDb::kForWrite);
            ties)
            losses.narrower += !ties->keepWidth(*round.atCutCorners);
        turnWithOutline(follower, changed, round);
        measureAgain(follower, round);
    }
    if (!follower.isErased() && follower.objectClass()->isDerivedFrom(ZrDbDimAssoc::desc()))
        loseCorners(follower, changed, round, losses);
    if (const ZrDbObjectPointer<ZrDbBreakData> breaks(pieces.isEmpty() ? ZrDbObjectId() : follower,
                                                      ZrDb::kForWrite);
        breaks)
        breaks->updateAssociativity(pieces);
    if (isSurface(follower) && std::ranges::any_of(changed, &ZrDbObjectId::isErased))
        losses.incomplete.insert(follower);
    const int before = countMissingAnswers(follower);
    zrdbFollow(follower);
    tellDoubtsOfSums(follower);
    if (isField(follower) && round.hasParted)
        losses.ofPieces += tellsOfLivingOnes(changed);
    else if (isField(follower))
        losses.ofOpen +=
            std::ranges::any_of(changed, [&](ZrDbObjectId id) { return hasOpened(id, round.before); });
    if (countMissingAnswers(follower) <= before)
        return;
    const bool isTable = follower.objectClass() == ZrDbTable::desc();
    if (isSeen(isTable ? follower : zrdbTextOfField(follower)))
        ++(isTable ? losses.tables : losses.texts);
}

class AnnotationFollower : public ZrEditorReactor
{
public:
    void add(ZrDbObjectId follower, ZrDbObjectId changed) { m_waiting[follower].insert(changed); }
    void keepRemade(const ZrDbBlockReference* reference) { m_remade.insert(reference->objectId()); }
    void keepAsItWas(const ZrDbObject* object)
    {
        const auto needsThat = [](ZrDbObjectId id) {
            return id.objectClass() == ZrDbDimAssoc::desc() || isField(id) || isSurface(id);
        };
        if (std::ranges::none_of(object->reactors(), needsThat))
            return;
        auto known = m_before.find(object->objectId());
        if (known == m_before.end()) {
            const auto* const viewport = ZrDbViewport::cast(object);
            known = m_before
                        .emplace(object->objectId(),
                                 OldState{segmentsOf(object), endsOf(object),
                                          viewport ? viewport->customScale() : 0, blockOf(object),
                                          FollowedChange(object), feetOf(object)})
                        .first;
        }
        known->second.change.beginChange();
    }
    void keepMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
    {
        if (const auto known = m_before.find(object->objectId()); known != m_before.end())
            known->second.change.add(move);
    }

    void commandWillStart(const wchar_t* name) override
    {
        if (runsInsideAnother())
            return;
        m_command = name;
        m_splitOff.begin(name);
        m_stretched.begin(name);
        m_typed.begin();
        m_formerCorners.begin();
    }
    void lispWillStart(const wchar_t*) override { m_formerCorners.begin(); }
    using ZrEditorReactor::preXrefLockFile;
    void preXrefLockFile(ZrDbObjectId block) override { m_formerCorners.keep(block); }
    bool waits(ZrDbObjectId id) const { return m_waiting.contains(id); }
    bool forget(ZrDbObjectId id) { return m_waiting.erase(id) > 0; }
    bool followNow(ZrDbObjectId id)
    {
        const auto changed = m_waiting.extract(id);
        if (!changed)
            return false;
        std::map<ZrDbObjectId, Changed> others = std::exchange(m_waiting, {});
        Losses losses;
        CurvesByPlace none;
        zr::ShownPoints shown(leftCorners());
        follow(id, changed.mapped(),
               {m_before,
                {},
                none,
                none,
                others,
                ZrDbDimAssoc::Corners::KeepTheirOrder,
                m_remade,
                m_formerCorners,
                shown},
               losses);
        losses.tell();
        forgetWhatFollowersCaused();
        m_waiting.merge(others);
        return true;
    }
    // What has come with references to blocks that are others here. These got another scale for the unit of
    // their block, which moves nothing.
    void followNow(const std::vector<zr::OtherBlock>& blocks, const std::set<ZrDbObjectId>& followers)
    {
        std::map<ZrDbObjectId, Changed> arrived;
        Changed remade;
        for (const ZrDbObjectId id : followers)
            if (auto changed = m_waiting.extract(id)) {
                remade.insert(changed.mapped().begin(), changed.mapped().end());
                arrived.insert(std::move(changed));
            }
        for (const ZrDbObjectId id : remade) {
            m_before.erase(id);
            m_remade.erase(id);
        }
        std::map<ZrDbObjectId, Changed> others = std::exchange(m_waiting, {});
        FormerCorners corners;
        for (const zr::OtherBlock& each : blocks)
            corners.keepAsThere(each);
        zr::ShownPoints shown([&](ZrDbObjectId block, const ZrGePoint3d& place, zr::EndOf now) {
            return corners.haveLeft(block, place, now);
        });
        CurvesByPlace none;
        const Round round{{},     {},      none, none, arrived, ZrDbDimAssoc::Corners::KeepTheirOrder,
                          remade, corners, shown};
        Losses losses;
        settleSurfaces(arrived, round);
        for (const auto& [id, changed] : arrived)
            follow(id, changed, round, losses);
        losses.tell();
        forgetWhatFollowersCaused();
        m_waiting.merge(others);
    }
    void followNow(const RestOfChanges& rest)
    {
        followAll(rest);
        if (!rest.isLast || isAnswer(rest))
            return;
        m_typed.end(!bringsBack(rest.command));
        m_formerCorners.end();
        m_drawing = curDwg;
        m_firstHandle = curDwg ? curDwg->imp()->handseed() : 0;
    }
    void saveComplete(ZrDbDatabase* database, const wchar_t*) override
    {
        ZrDocGlobals* const document = GetDocGlobals();
        if (document && document->part<DimensionUpdates>().endWithSave)
            std::erase_if(m_waiting, [=](const auto& each) {
                return each.first.database() == database && isOfDimension(each.first);
            });
    }
    void databaseToBeDestroyed(ZrDbDatabase* database) override
    {
        std::erase_if(m_waiting, [=](const auto& each) { return each.first.database() == database; });
        m_erased.forgetAllOf(database);
        std::erase_if(m_before, [=](const auto& each) { return each.first.database() == database; });
        std::erase_if(m_remade, [=](ZrDbObjectId id) { return id.database() == database; });
        std::erase_if(m_incomplete, [=](ZrDbObjectId id) { return id.database() == database; });
    }

private:
    static bool isAnswer(const RestOfChanges& rest) // to a command, which goes on
    {
        return activity().commandDepth && isOneOf(rest.command, {L"LISP"});
    }

    void followAll(const RestOfChanges& rest)
    {
        const bool goesOn = isAnswer(rest);
        const wchar_t* const command = goesOn ? m_command.c_str() : rest.command;
        const ZrDbObjectIdArray curves = m_splitOff.successors();
        CurvesByPlace successors(curves);
        const bool hasParted = m_splitOff.hasParted();
        const ZrDbObjectIdArray pieces = goesOn ? m_splitOff.pieces() : m_splitOff.end();
        CurvesByPlace piecesByPlace(pieces);
        const bool stretchesPlan = !goesOn && m_stretched.end();
        std::map<ZrDbObjectId, Changed> followers = std::exchange(m_waiting, {});
        const Before before = std::exchange(m_before, {});
        const Changed remade = std::exchange(m_remade, {});
        if (bringsBack(rest.command))
            return m_erased.followUndo();
        m_erased.joinWith(followers);
        m_erased.takeFrom(followers);
        LaterObjects later(m_drawing == curDwg ? m_firstHandle : ~std::uint64_t{});
        for (const ZrDbObjectId id : rest.isLast ? m_incomplete : std::set<ZrDbObjectId>()) {
            tieToDrawnAgain(id, later);
            followDrawnAgain(id, later);
        }
        ZrDocGlobals* const document = GetDocGlobals();
        const bool dimensionsWait = document && !document->part<DimensionUpdates>().areOn;
        zr::ShownPoints shown(leftCorners());
        const bool cutsCorners = isOneOf(command, {L"FILLET", L"CHAMFER"});
        const ZrDbObjectIdArray atCutCorners = curvesAtCutCorners(curves, before);
        const Round round{before,     pieces,          piecesByPlace,
                          successors, followers,       cornersAfter(command),
                          remade,     m_formerCorners, shown,
                          hasParted,  stretchesPlan,   cutsCorners ? &atCutCorners : nullptr};
        std::map<ZrDbObjectId, Changed> left;
        Losses losses;
        for (const auto& [follower, changed] : followers)
            if (!dimensionsWait)
                settleFeet(follower, round, losses);
        settleSurfaces(followers, round);
        for (const auto& [follower, changed] : followers)
            if (dimensionsWait && isOfDimension(follower))
                left.emplace(follower, changed);
            else
                follow(follower, changed, round, losses);
        if (!remade.empty())
            m_formerCorners.forget();
        m_incomplete.merge(losses.incomplete);
        losses.tell();
        forgetWhatFollowersCaused();
        m_before.clear(); // feet that have sprung back
        m_waiting.merge(left);
    }

    void forgetWhatFollowersCaused() // but fields may tell of them
    {
        std::erase_if(m_waiting, [](const auto& each) { return !isField(each.first); });
    }

    zr::ShownPoints::IsAnother leftCorners()
    {
        return [this](ZrDbObjectId block, const ZrGePoint3d& place, zr::EndOf now) {
            return m_formerCorners.haveLeft(block, place, now);
        };
    }

    ZrString m_command; // that runs, or ran last
    std::map<ZrDbObjectId, Changed> m_waiting;
    FollowersBehind<Changed> m_erased{isErased};
    Before m_before;
    Changed m_remade;
    SplitOff m_splitOff;
    StretchedPlan m_stretched;
    TypedMeasures m_typed;
    FormerCorners m_formerCorners;
    std::set<ZrDbObjectId> m_incomplete;     // what they have lost may be drawn again
    const ZrDbDatabase* m_drawing = nullptr; // where something was followed last
    std::uint64_t m_firstHandle = 0;         // of what was drawn there since
};

AnnotationFollower& follower()
{
    static AnnotationFollower one;
    return one;
}

[[maybe_unused]] const bool follows =
    changesRest.follow([](const RestOfChanges& rest) { follower().followNow(rest); });

} // namespace

void keepFollowedAsItWas(const ZrDbObject* object)
{
    follower().keepAsItWas(object);
}

void keepFollowedMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
{
    follower().keepMove(object, move);
}

void keepFollowedRemade(const ZrDbBlockReference* reference)
{
    follower().keepRemade(reference);
}

bool dimensionWaits(ZrDbObjectId ties)
{
    return follower().waits(ties);
}

bool leaveDimension(ZrDbObjectId ties)
{
    return follower().forget(ties);
}

bool followDimensionNow(ZrDbObjectId ties)
{
    return follower().followNow(ties);
}

void startAnnotationFollowing()
{
    zrdbEditorHooks().mustFollow = [](ZrDbObjectId id, ZrDbObjectId changed) { follower().add(id, changed); };
    zr::arrivalHooks().followOtherBlocks = [](const std::vector<zr::OtherBlock>& blocks,
                                              const std::set<ZrDbObjectId>& followers) {
        for (const ZrDbObjectId id : followers)
            followBoundaryNow(id);
        follower().followNow(blocks, followers);
    };
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->addReactor(&follower());
}

void stopAnnotationFollowing()
{
    zrdbEditorHooks().mustFollow = nullptr;
    zr::arrivalHooks().followOtherBlocks = nullptr;
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->removeReactor(&follower());
}
