// FILLET and CHAMFER: corners between two curves, inside a polyline, or at all of its vertices.
#include <array>
#include <cmath>
#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/extensions.h"
#include "database/object_copies.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbXline.h"
#include "documents/ZrApDocManager.h"
#include "geometry/rounding.h"
#include "modeler/solid.h"
#include "polylines/polyline_forms.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "reporting/command_telemetry.h"
#include "requests/input_records.h"
#include "requests/typed_text.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selection/refused_picks.h"
#include "solidediting/edge_preview.h"
#include "solidediting/picked_parts.h"
#include "solidediting/solid_commands.h"
#include "surfaces/mesh_conversion.h"
#include "throat/CommandSourceObject.h"
#include "throat/exported_lookup.h"
#include "trimming/message_names.h"
#include "trimming/private/corners.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/implied_corners.h"
#include "trimming/private/PlannedPreview.h"
#include "trimming/private/PolylineShape.h"
#include "trimming/trim_commands.h"
#include "trimming/ZrDbAssocFilletDataInterface.h"
#include "trimming/ZrDbFillet3DPE.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrDbFillet3DPE, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrDbChamfer3DPE, L"ZrRxObject", nullptr)

namespace
{
// What a corner shall be like. Shift makes it sharp, whatever is set.
struct CornerStyle {
    bool isRound = true;
    double radius = 0;
    Cut cut;

    bool operator==(const CornerStyle&) const = default;
    CornerAnswer make(const CornerSide& first, const CornerSide& second) const
    {
        return isRound ? roundCorner(first, second, radius) : cutCorner(first, second, cut);
    }
};

CornerStyle currentStyle(bool isRound)
{
    CornerStyle style{isRound, getSysVarReal(L"FILLETRAD"), {}};
    style.cut.isAngle = getSysVarInt(L"CHAMMODE");
    style.cut.first = getSysVarReal(style.cut.isAngle ? L"CHAMFERC" : L"CHAMFERA", 0);
    style.cut.second = getSysVarReal(style.cut.isAngle ? L"CHAMFERD" : L"CHAMFERB", 0);
    return style;
}

// Why an object has no corners. Empty: it may have some.
FailureText whyNoCorners(ZrDbObjectId id, bool isRound)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (ZrDbTable::cast(entity))
        return Message::TablesHaveNoCorners;
    if (ZrDbDimension::cast(entity))
        return Message::DimensionsHaveNoCorners;
    if (ZrDb3dPolyline::cast(entity))
        return Message::NoCornersInSpace;
    if (!ZrDbCurve::cast(entity))
        return unlessCompound(id, Message::NoCurveThere);
    const bool isStraight = ZrDbLine::cast(entity) || ZrDbEndlessLine::cast(entity) ||
                            ZrDbPolyline::cast(entity) || ZrDb2dPolyline::cast(entity);
    return isRound || isStraight ? FailureText() : Message::CutsNeedLines;
}

// What comes of it; nothing has changed yet.
struct Outcome {
    struct Change {
        ZrDbObjectId entity;
        std::unique_ptr<ZrDbCurve> curve; // null: it is erased
    };

    FailureText refusal; // says why not
    std::vector<Change> changes;
    std::unique_ptr<ZrDbCurve> between;
    std::optional<ZrGePoint3d> place{}; // in the middle of what is new
};

Outcome refused(FailureText why)
{
    return {why, {}, {}};
}

FailureText apply(Outcome outcome, ZrDbObjectId& between)
{
    if (outcome.between) {
        const CommandSourceObject source(outcome.changes.empty() ? ZrDbObjectId()
                                                                 : outcome.changes.front().entity);
        ZrDbCurve* const made = outcome.between.release();
        if (apndrZrDbEntity(made) != Zorv::eOk)
            return Message::NoSuchCorner;
        between = made->objectId();
        ZrDbObjectIdArray joined;
        for (const Outcome::Change& each : outcome.changes)
            joined.append(each.entity);
        zrdbJoinGroups(between, joined);
    }
    for (const Outcome::Change& each : outcome.changes)
        if (each.curve ? !reshape(each.entity, *each.curve) : !delent(each.entity))
            return Message::NoSuchCorner;
    return outcome.refusal;
}

// --- What is drawn between two objects looks as they do, and as new objects where they differ.

void lookLikeBoth(ZrDbEntity& made, const ZrDbEntity& first, const ZrDbEntity& second)
{
    made.setPropertiesFrom(&first);
    if (first.layerId() != second.layerId()) {
        made.setLayer(curDwg->clayer());
        made.setColor(curDwg->cecolor());
        made.setLinetype(curDwg->celtype());
        made.setLinetypeScale(1);
        return;
    }
    if (!(first.color() == second.color()))
        made.setColor(curDwg->cecolor());
    if (first.linetypeId() != second.linetypeId())
        made.setLinetype(curDwg->celtype());
}

double thicknessOf(const ZrDbEntity& entity)
{
    const auto* const line = ZrDbLine::cast(&entity);
    const auto* const arc = ZrDbArc::cast(&entity);
    const auto* const polyline = ZrDbPolyline::cast(&entity);
    return line ? line->thickness() : arc ? arc->thickness() : polyline ? polyline->thickness() : 0;
}

std::unique_ptr<ZrDbCurve> between(const Corner& corner, const ZrDbEntity& first, const ZrDbEntity& second)
{
    std::unique_ptr<ZrDbCurve> made = corner.between();
    if (!made)
        return nullptr;
    lookLikeBoth(*made, first, second);
    if (auto* const arc = ZrDbArc::cast(made.get()))
        arc->setThickness(thicknessOf(second));
    else if (auto* const line = ZrDbLine::cast(made.get()))
        line->setThickness(thicknessOf(second));
    return made;
}

// --- Old polylines are worked on as light ones, and keep their place in the drawing.

class AsLight
{
public:
    explicit AsLight(ZrDbObjectId id) : m_id(id)
    {
        ZrDbEntity* old = nullptr;
        if (zrdbOpenObject(old, id, ZrDb::kForWrite) != Zorv::eOk)
            return;
        auto light = std::make_unique<ZrDbPolyline>();
        if (ZrDb2dPolyline::cast(old) && light->convertFrom(old) == Zorv::eOk) {
            m_isConverted = true;
            light.release()->close();
        } else {
            old->close();
        }
    }
    ~AsLight()
    {
        ZrDbPolyline* light = nullptr;
        ZrDb2dPolyline* old = nullptr;
        if (!m_isConverted || zrdbOpenObject(light, m_id, ZrDb::kForWrite) != Zorv::eOk)
            return;
        if (light->convertTo(old) == Zorv::eOk)
            old->close();
        else
            light->close();
    }
    AsLight(const AsLight&) = delete;
    AsLight& operator=(const AsLight&) = delete;

private:
    const ZrDbObjectId m_id;
    bool m_isConverted = false;
};

// --- One corner

// An old polyline, which is only turned into a light one when the corner is made, is a light one for
// previews.
std::unique_ptr<ZrDbCurve> lightCopyOf(ZrDbObjectId id)
{
    std::unique_ptr<ZrDbCurve> curve = copyOf<ZrDbCurve>(id);
    const auto* const old = ZrDb2dPolyline::cast(curve.get());
    return old && old->polyType() == ZrDb2dPolyline::kNoFit ? old->drawnPolyline() : std::move(curve);
}

std::optional<ZrGePoint3d> middleOf(const Corner& corner)
{
    if (corner.isSharp())
        return {};
    return corner.radius > 0 ? corner.middle : corner.ends[0] + (corner.ends[1] - corner.ends[0]) / 2;
}

struct Picked {
    Picked(const EntityPick& pick) : id(pick.entry.entity), curve(lightCopyOf(id))
    {
        const ZrGePoint3d point = inWorld(pick.point);
        place = point;
        if (curve)
            curve->getClosestPointTo(point, GetCurVP()->settings().view.direction, place);
    }
    CornerSide side() const { return {curve.get(), place, place}; }
    const ZrDbPolyline* polyline() const { return ZrDbPolyline::cast(curve.get()); }

    ZrDbObjectId id;
    std::unique_ptr<ZrDbCurve> curve;
    ZrGePoint3d place; // on it
};

Outcome joinCurves(const Picked& first, const Picked& second, const CornerStyle& style, bool trims)
{
    CornerAnswer answer = style.make(first.side(), second.side());
    if (!answer.corner)
        return refused(answer.refusal);
    Outcome outcome;
    const Picked* const picked[] = {&first, &second};
    for (int i = 0; trims && i < 2; ++i)
        if (answer.corner->curves[i] && !picked[i]->curve->isClosed())
            outcome.changes.push_back({picked[i]->id, std::move(answer.corner->curves[i])});
    outcome.between = between(*answer.corner, *first.curve, *second.curve);
    outcome.place = middleOf(*answer.corner);
    return outcome;
}

// The polyline with other vertices.
Outcome::Change changed(const Picked& picked, const PolylineShape& shape)
{
    auto polyline = copyOf(*picked.curve);
    shape.writeTo(static_cast<ZrDbPolyline&>(*polyline));
    return {picked.id, std::move(polyline)};
}

// Cuts the shape at the corner, and turns it so that it ends there, or begins. `left` is what stays of the
// cut segment. True: the shape runs the other way now.
bool leadToCorner(PolylineShape& shape, int segment, const ZrDbCurve& left, const ZrGePoint3d& corner,
                  bool endsThere)
{
    ZrGePoint3d start, end;
    left.getStartPoint(start);
    left.getEndPoint(end);
    const ZrGePoint3d first = shape.placeOf(segment);
    const bool keepsStart =
        (zr::isSamePlace(start, first) || zr::isSamePlace(end, first)) && !zr::isSamePlace(corner, first);
    shape.cutAt(segment, corner, keepsStart);
    if (keepsStart == endsThere)
        return false;
    shape.reverse();
    return true;
}

// One polyline comes of two curves: the first polyline goes on over the corner.
Outcome joinToPolyline(const Picked& first, const Picked& second, const CornerStyle& style, bool trims)
{
    const std::array<const Picked*, 2> picked{&first, &second};
    for (const Picked* const each : picked)
        if (!each->polyline() && !ZrDbLine::cast(each->curve.get()))
            return refused(Message::NoCornerBetweenThese);
    const std::size_t main = first.polyline() ? 0 : 1, other = 1 - main;
    std::array<std::optional<PolylineShape>, 2> shapes;
    shapes[main].emplace(*picked[main]->polyline());
    if (const ZrDbPolyline* const polyline = picked[other]->polyline())
        shapes[other].emplace(*polyline);
    else
        shapes[other].emplace(*picked[other]->curve, *shapes[main]);

    std::array<int, 2> segments{};
    std::array<std::unique_ptr<ZrDbCurve>, 2> curves;
    for (std::size_t i = 0; i < 2; ++i) {
        segments[i] = shapes[i]->segmentAt(picked[i]->place);
        curves[i] = shapes[i]->segment(segments[i]);
        if (!curves[i])
            return refused(Message::NoSuchCorner);
    }
    CornerAnswer answer = style.make({curves[0].get(), first.place, first.place},
                                     {curves[1].get(), second.place, second.place});
    if (!answer.corner)
        return refused(answer.refusal);
    Corner& corner = *answer.corner;
    if (!trims)
        return {{}, {}, between(corner, *first.curve, *second.curve), middleOf(corner)};

    bool isReversed = false;
    for (std::size_t i = 0; i < 2; ++i) {
        const ZrDbCurve& left = corner.curves[i] ? *corner.curves[i] : *curves[i];
        const bool isTurned = leadToCorner(*shapes[i], segments[i], left, corner.ends[i], i == main);
        isReversed |= isTurned && i == main;
    }
    if (main == 1)
        std::swap(corner.ends[0], corner.ends[1]);
    shapes[other]->layInto(*shapes[main]);
    shapes[main]->append(*shapes[other], corner);
    if (isReversed)
        shapes[main]->reverse();
    Outcome outcome;
    outcome.place = middleOf(corner);
    outcome.changes.push_back(changed(*picked[main], *shapes[main]));
    outcome.changes.push_back({picked[other]->id, nullptr});
    return outcome;
}

CornerSide sideOf(const PolylineShape& shape, const ZrDbCurve& segment, int index, bool keepsStart)
{
    const ZrGePoint3d start = shape.placeOf(index), end = shape.placeOf(shape.next(index));
    return {&segment, keepsStart ? start : end, keepsStart ? end : start, true};
}

// Neighbours, or with one segment between them that makes way. The first one comes before the corner.
bool findNeighbours(const PolylineShape& shape, const ZrGePoint3d& pick, int& first, int& second,
                    bool& isSwapped)
{
    const auto follows = [&](int a, int b, int steps) {
        return shape.isClosed ? (a + steps) % shape.count() == b : a + steps == b;
    };
    for (const int steps : {1, 2}) {
        const bool inOrder = follows(first, second, steps), backwards = follows(second, first, steps);
        if (!inOrder && !backwards)
            continue;
        isSwapped = !inOrder;
        if (inOrder && backwards) // the corner nearer to the pick
            isSwapped =
                pick.distanceTo(shape.placeOf(first)) < pick.distanceTo(shape.placeOf(shape.next(first)));
        if (isSwapped)
            std::swap(first, second);
        return true;
    }
    return false;
}

Outcome joinInsidePolyline(const Picked& one, const Picked& other, const CornerStyle& style, bool trims)
{
    PolylineShape shape(*one.polyline());
    int first = shape.segmentAt(one.place), second = shape.segmentAt(other.place);
    bool isSwapped = false;
    if (first == second)
        return refused(Message::SameObjectTwice);
    if (!findNeighbours(shape, one.place, first, second, isSwapped))
        return refused(Message::SegmentsTooFarApart);
    const auto before = shape.segment(first), after = shape.segment(second);
    if (!before || !after)
        return refused(Message::NoSuchCorner);
    const CornerSide sides[] = {sideOf(shape, *before, first, true), sideOf(shape, *after, second, false)};
    CornerAnswer answer = style.make(sides[isSwapped], sides[!isSwapped]); // as they were picked
    if (!answer.corner)
        return refused(answer.refusal);
    if (!trims)
        return {{}, {}, between(*answer.corner, *one.curve, *one.curve), middleOf(*answer.corner)};
    if (isSwapped)
        std::swap(answer.corner->ends[0], answer.corner->ends[1]);
    shape.putCorner(first, second, *answer.corner);
    shape.dropUsedUpSegments();
    Outcome outcome;
    outcome.place = middleOf(*answer.corner);
    outcome.changes.push_back(changed(one, shape));
    return outcome;
}

Outcome makeCorner(const EntityPick (&picks)[2], const CornerStyle& style, bool trims)
{
    const Picked first(picks[0]), second(picks[1]);
    if (!first.curve || !second.curve)
        return refused(Message::NoCurveThere);
    if (first.id == second.id)
        return first.polyline() ? joinInsidePolyline(first, second, style, trims)
                                : refused(Message::SameObjectTwice);
    return first.polyline() || second.polyline() ? joinToPolyline(first, second, style, trims)
                                                 : joinCurves(first, second, style, trims);
}

// --- All corners of a polyline

class WholePolyline
{
public:
    WholePolyline(const ZrDbPolyline& polyline, const CornerStyle& style, bool trims)
        : m_style(style), m_trims(trims), m_shape(polyline)
    {
        int left = m_shape.isClosed ? m_shape.count() : m_shape.count() - 2;
        for (int first = 0; left > 0; --left)
            first = goOver(m_shape, first, left, polyline);
        if (m_made > 0)
            m_shape.dropUsedUpSegments();
    }

    static bool run(ZrDbObjectId id, const CornerStyle& style, bool trims) // false: it is no polyline
    {
        const AsLight light(id);
        const auto curve = copyOf<ZrDbCurve>(id);
        const auto* const polyline = ZrDbPolyline::cast(curve.get());
        if (!polyline)
            return false;
        WholePolyline corners(*polyline, style, trims);
        if (trims && corners.m_made > 0) {
            const ZrDbObjectPointer<ZrDbPolyline> changed(id, ZrDb::kForWrite);
            if (!changed || corners.m_shape.writeTo(*changed) != Zorv::eOk)
                return false;
        }
        for (std::unique_ptr<ZrDbCurve>& each : corners.m_between)
            corners.m_made -= apndrZrDbEntity(each.release()) != Zorv::eOk;
        corners.report();
        return true;
    }

    static ObjectChange planned(ZrDbObjectId id, const CornerStyle& style, bool trims)
    {
        std::unique_ptr<ZrDbCurve> curve = lightCopyOf(id);
        auto* const polyline = ZrDbPolyline::cast(curve.get());
        if (!polyline)
            return ObjectChange::refused(Message::OnlyPolylines);
        WholePolyline corners(*polyline, style, trims);
        ObjectChange change;
        std::ranges::move(corners.m_between, std::back_inserter(change.pieces));
        if (trims && corners.m_shape.writeTo(*polyline) == Zorv::eOk)
            change.pieces.push_back(std::move(curve));
        return change;
    }

private:
    // The corner after the segment. Answers the segment that comes after it.
    int goOver(PolylineShape& shape, int first, int& left, const ZrDbCurve& source)
    {
        int second = shape.next(first);
        const bool replaces = left > 1 && isOldCorner(shape, first, second);
        if (replaces) {
            second = shape.next(second);
            --left;
        }
        const auto before = shape.segment(first), after = shape.segment(second);
        const bool hasArc = shape.isArc(first) || shape.isArc(second);
        if (!before || !after || (!replaces && isSmooth(*before, *after, shape.placeOf(second))) ||
            (hasArc && (!m_style.isRound || !ZrRxVariablesDictionary::getInt16(L"FILLETPOLYARC", 1))))
            return second;
        const CornerSide sides[] = {sideOf(shape, *before, first, true),
                                    sideOf(shape, *after, second, false)};
        const CornerAnswer answer = m_style.make(sides[0], sides[1]);
        if (!answer.corner) {
            ++m_refused;
            return second;
        }
        if (m_trims) {
            ++m_made;
            return shape.putCorner(first, second, *answer.corner);
        }
        ++m_made;
        if (auto made = between(*answer.corner, source, source))
            m_between.push_back(std::move(made));
        return second;
    }

    // Two straight segments with an arc between them that was made for their corner. Parallel ones have none:
    // that is the round end of a slot.
    bool isOldCorner(const PolylineShape& shape, int first, int second) const
    {
        const int third = shape.next(second);
        if (!m_style.isRound || shape.isArc(first) || !shape.isArc(second) || shape.isArc(third))
            return false;
        const auto before = shape.segment(first), arc = shape.segment(second), after = shape.segment(third);
        return before && arc && after && isSmooth(*before, *arc, shape.placeOf(second)) &&
               isSmooth(*arc, *after, shape.placeOf(third)) &&
               !isSmooth(*before, *after, shape.placeOf(third));
    }

    static bool isSmooth(const ZrDbCurve& a, const ZrDbCurve& b, const ZrGePoint3d& joint)
    {
        constexpr double tolerance = 1e-6;
        const auto directionAt = [&](const ZrDbCurve& curve) {
            ZrGeVector3d tangent;
            curve.tangentAt(paramNear(curve, joint), tangent);
            return tangent.isZeroLength() ? tangent : tangent.normal();
        };
        return directionAt(a).crossProduct(directionAt(b)).length() < tolerance;
    }

    void report() const
    {
        if (m_made > 0 && !muttering())
            return;
        sayDone(m_style.isRound ? Message::CornersRounded : Message::CornersCut, m_made);
        if (m_refused)
            say(Message::CornersTooShort, m_refused);
    }

    const CornerStyle m_style;
    const bool m_trims;
    PolylineShape m_shape;
    std::vector<std::unique_ptr<ZrDbCurve>> m_between; // beside it, where it isn't trimmed
    int m_made = 0, m_refused = 0;
};

// --- The commands

bool trims()
{
    return getSysVarInt(L"TRIMMODE");
}

CornerStyle styleFor(bool isRound, bool isSharp)
{
    return isSharp ? CornerStyle{true, 0, {}} : currentStyle(isRound);
}

// What would come of both with the object under the pointer.
PlannedPreview::Planned plannedCorner(const EntityPick& first, ZrDbObjectId second, const ZrGePoint3d& place,
                                      bool isRound)
{
    EntityPick picks[2]{first, {}};
    picks[1].entry = ent_id(second);
    cvwtl(place.data(), picks[1].point.numbers().data());
    Outcome outcome = makeCorner(picks, styleFor(isRound, isShiftHeld()), isShiftHeld() || trims());
    PlannedPreview::Planned planned{ObjectChange::refused(outcome.refusal), Becomes::Longer};
    for (Outcome::Change& each : outcome.changes) {
        if (each.entity == second)
            planned.becomes = Becomes::Different;
        else
            planned.other = each.entity;
        if (each.curve)
            planned.change.pieces.push_back(std::move(each.curve));
    }
    if (outcome.between)
        planned.change.pieces.push_back(std::move(outcome.between));
    return planned;
}

const ZrDbAssocNetworkUtilities* followingArcs = nullptr;

class CornerCommand
{
public:
    explicit CornerCommand(bool isRound, ZrDbAssocFilletDataInterface* module = nullptr)
        : m_isRound(isRound), m_module(module)
    {
    }

    void run()
    {
        if (m_module) {
            m_module->setAssocFilletRadius(getSysVarReal(L"FILLETRAD"));
            setSysVarInt(L"TRIMMODE", 1);
        }
        saySettings();
        while (step()) {
        }
    }

private:
    void saySettings() const
    {
        if (!muttering())
            return;
        const CornerStyle style = currentStyle(m_isRound);
        const wchar_t* const mode = rcCoreMsg(trims() ? Message::WordTrim : Message::WordNoTrim);
        if (m_isRound)
            say(Message::FilletSettings, mode, style.radius);
        else
            say(style.cut.isAngle ? Message::ChamferAngleSettings : Message::ChamferDistanceSettings, mode,
                style.cut.first, style.cut.second);
    }

    // False: the command ends.
    bool step()
    {
        EntityPick picks[2];
        std::optional<EdgePreview> preview(std::in_place, edgesTakenAt, EdgePreview::StandOut);
        const Answer answer = askObject(m_isRound ? Message::AskFirstCorner : Message::AskFirstChamfer,
                                        picks[0], {.takes = ObjectKind::curveOrBody});
        preview.reset();
        if (answer.isOption())
            return takeOption(answer);
        if (!answer.isGiven())
            return false;
        if (isFollowingArc(picks[0].entry.entity)) {
            changeRadius(picks[0].entry.entity);
            return false;
        }
        std::vector<ZrDbObjectId> picked{picks[0].entry.entity};
        if (zrPromptAndConvertMeshesToSolidsOrSurfaces(picked, eMeshConversionOption::Either) !=
            MeshAnswer::GoOn)
            return false;
        if (isTakenOver(picks[0]))
            return m_isMultiple;
        if (hasFaces(picks[0].entry.entity, FacesOf::SurfacesToo)) {
            m_isRound ? roundEdgesFrom(picks[0]) : bevelEdgesFrom(picks[0]);
            return false;
        }
        if (const FailureText refusal = whyNotTaken(picks[0].entry.entity)) {
            refuseAnswer(refusal);
            return true;
        }
        if (m_module)
            m_module->setAssocFilletCurveId(0, picks[0].entry.entity);
        return makeCorners(picks);
    }

    bool isFollowingArc(const ZrDbObjectId& id) const
    {
        return m_isRound && followingArcs && followingArcs->isAssociativeFilletArc(id);
    }

    void changeRadius(ZrDbObjectId id) const
    {
        if (!askRadius())
            return;
        const ZrDbObjectPointer<ZrDbArc> arc(id, ZrDb::kForWrite);
        if (arc)
            arc->setRadius(getSysVarReal(L"FILLETRAD"));
    }

    // An arc can't follow a curve without ends.
    FailureText whyNotTaken(ZrDbObjectId id) const
    {
        const ZrDbObjectPointer<ZrDbCurve> curve(id);
        if (m_module && curve && curve->isClosed() && !isPolyline(curve))
            return Message::ClosedCurvesLeadNoArc;
        return whyNoCorners(id, m_isRound);
    }

    // False: the command ends.
    bool tellOfSecond(ZrDbObjectId id)
    {
        if (!m_module)
            return true;
        m_module->setAssocFilletCurveId(1, id);
        return goesOnWithModule();
    }
    bool goesOnWithModule()
    {
        const int option = m_module->getPolylineOption();
        if (option == ZrDbAssocFilletDataInterface::IsPlain)
            m_module = nullptr;
        return option != ZrDbAssocFilletDataInterface::Ends;
    }

    bool isTakenOver(const EntityPick& first) const
    {
        if (m_isRound) {
            auto* const module = extensionOf<ZrDbFillet3DPE>(first.entry.entity);
            return module && module->doFillet(first);
        }
        auto* const module = extensionOf<ZrDbChamfer3DPE>(first.entry.entity);
        return module && module->doChamfer(first);
    }

    // Until a second object fits the first one. False: the command ends.
    bool makeCorners(EntityPick (&picks)[2])
    {
        if (m_isRound && takeOtherOfWindow(picks) && finish([&] { return makeCorner(picks, false); }))
            return m_isMultiple;
        for (bool isDone = false, isSharp = false; !isDone;) {
            highlightEntry(picks[0].entry, true);
            const bool hasSecond = askSecond(picks, isSharp);
            highlightEntry(picks[0].entry, false);
            if (!hasSecond || !tellOfSecond(picks[1].entry.entity))
                return false;
            isDone = finish([&] { return makeCorner(picks, isSharp); });
        }
        return m_isMultiple;
    }

    // A window may have taken both.
    bool takeOtherOfWindow(EntityPick (&picks)[2]) const
    {
        for (const ent_id& each : picks[0].others)
            if (!whyNoCorners(each.entity, m_isRound)) {
                picks[1] = {.entry = each, .point = {}, .hasPlace = false};
                return true;
            }
        return false;
    }

    FailureText makeCorner(const EntityPick (&picks)[2], bool isSharp) const
    {
        const AsLight firstLight(picks[0].entry.entity), secondLight(picks[1].entry.entity);
        Outcome outcome = ::makeCorner(picks, styleFor(m_isRound, isSharp), isSharp || trims());
        NewCorner made{picks[0].entry.entity, picks[1].entry.entity, {}, outcome.place, m_isRound};
        const FailureText refusal = apply(std::move(outcome), made.between);
        if (!refusal && m_module) {
            tellOfArc(made, *m_module);
            m_module->createAssocFilletAction();
        } else if (!refusal) {
            inferConstraints(made);
            if (m_isMultiple)
                evaluateInferredConstraints();
        }
        return refusal;
    }

    bool askSecond(EntityPick (&picks)[2], bool& isSharp) const
    {
        EntityPick& pick = picks[1];
        for (;;) {
            PlannedPreview preview(picks[0].entry,
                                   [&](ZrDbObjectId id, const PlannedPreview::Places& places) {
                                       return plannedCorner(picks[0], id, places.front(), m_isRound);
                                   });
            const ZrSelectionPreviewEnabler shows(&preview, ZrSelectionPreviewMode::singlePick());
            const int flags =
                GetDocGlobals()->programInput() ? 0 : SelectionFlag::TakesText | SelectionFlag::TakesWays;
            const Answer answer = askObject(m_isRound ? Message::AskSecondCorner : Message::AskSecondChamfer,
                                            pick, {.flags = flags, .takes = ObjectKind::curveOrBody});
            isSharp = isShiftHeld();
            if (answer.isOption()) {
                if (!askSize(answer))
                    return false;
            } else if (answer.isText()) { // who goes on to another command has lost a click here
                zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(),
                                                       ZrString(tbfr) + L"\n");
                return false;
            } else if (answer.isCancelled()) {
                return false;
            } else if (answer.isGiven()) {
                const ZrDbObjectId id = pick.entry.entity;
                const FailureText refusal = isFollowingArc(id) ? Message::IsFollowingArc : whyNotTaken(id);
                if (!refusal)
                    return true;
                refuseAnswer(refusal);
            }
        }
    }

    // False: it is refused, and the user asked again.
    template <class Work> bool finish(const Work& work)
    {
        curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
        const FailureText refusal = work();
        if (!refusal) {
            ++m_steps;
            tellCommandDone(ZrTelemetryCommandEvent::Edit, m_isRound ? L"FILLET" : L"CHAMFER");
            return true;
        }
        return !refuseAndAskAgain(refusal);
    }

    bool takeOption(const Answer& option)
    {
        constexpr int staysWithOptions = 2; // older forms end when a size is set
        if (option.is(L"Polyline"))
            return askPolyline();
        if (option.is(L"Multiple"))
            return m_isMultiple = true;
        if (option.is(L"Trim"))
            return askSetting([] { return askChoice(trimming); });
        if (!option.is(L"Undo"))
            return askSetting([&] { return askSize(option); }) &&
                   (m_module || option.is(L"mEthod") || zredGetCommandVersion() >= staysWithOptions);
        if (m_steps == 0) {
            refuseAnswer(Message::NothingToTakeBack);
            return true;
        }
        undoSubCommand();
        --m_steps;
        return true;
    }

    // Undo takes changed settings back, too.
    template <class Ask> bool askSetting(const Ask& ask)
    {
        const auto settings = [this] { return std::pair(currentStyle(m_isRound), trims()); };
        const auto before = settings();
        curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
        const bool goesOn = ask();
        if (settings() != before)
            ++m_steps;
        return goesOn;
    }

    bool askPolyline()
    {
        for (;;) {
            EntityPick pick;
            PlannedPreview preview([&](ZrDbObjectId id, const PlannedPreview::Places&) {
                return PlannedPreview::Planned{WholePolyline::planned(id, currentStyle(m_isRound), trims()),
                                               trims() ? Becomes::Different : Becomes::Longer};
            });
            const ZrSelectionPreviewEnabler shows(&preview, ZrSelectionPreviewMode::singlePick());
            const Answer answer =
                askObject(m_isRound ? Message::AskPolylineToRound : Message::AskPolylineToCut, pick,
                          {.takes = ObjectKind::curve});
            if (answer.isOption()) {
                if (!askSize(answer))
                    return false;
                continue;
            }
            if (!answer.isGiven())
                return false;
            if (m_module) {
                m_module->setAssocFilletCurveId(0, pick.entry.entity);
                if (isPolyline(copyOf<ZrDbCurve>(pick.entry.entity).get()) && !goesOnWithModule())
                    return false;
            }
            const auto work = [&] {
                return WholePolyline::run(pick.entry.entity, currentStyle(m_isRound), trims())
                           ? FailureText()
                           : Message::OnlyPolylines;
            };
            if (finish(work)) {
                if (m_module)
                    m_module->createAssocFilletAction();
                return m_isMultiple;
            }
        }
    }

    // False: cancelled.
    bool askRadius() const
    {
        const bool isDone = askLength(Message::AskFilletRadius, L"FILLETRAD");
        if (isDone && m_module)
            m_module->setAssocFilletRadius(getSysVarReal(L"FILLETRAD"));
        return isDone;
    }

    // The same.
    bool askSize(const Answer& option) const
    {
        if (m_isRound)
            return askRadius();
        if (option.is(L"mEthod") || option.is(L"Method"))
            return askChoice(method);
        if (!option.is(L"Angle"))
            return askDistances();
        return askLength(Message::AskCutLength, L"CHAMFERC") && askCutAngle() && setSysVarInt(L"CHAMMODE", 1);
    }

    // The second one is like the first until it is typed.
    static bool askDistances()
    {
        double first = getSysVarReal(L"CHAMFERA"), second = getSysVarReal(L"CHAMFERB");
        const Answer answer = readLength(Message::AskFirstDistance, first);
        if (answer.isGiven())
            second = first;
        if (answer.isCancelled() || readLength(Message::AskSecondDistance, second).isCancelled())
            return false;
        setSysVarReal(L"CHAMFERA", first);
        setSysVarReal(L"CHAMFERB", second);
        return setSysVarInt(L"CHAMMODE", 0);
    }

    static Answer readLength(unsigned question, double& value)
    {
        return askDistance({question, value}, value, {.notNegative = true});
    }

    static bool askLength(unsigned question, const wchar_t* variable)
    {
        double value = getSysVarReal(variable, 0);
        const Answer answer = readLength(question, value);
        if (answer.isGiven())
            setSysVarReal(variable, value);
        return !answer.isCancelled();
    }

    static bool askCutAngle()
    {
        double angle = getSysVarReal(L"CHAMFERD");
        const Answer answer = askAngle({Message::AskCutAngle, angle}, angle, {.kind = AngleKind::Slope});
        if (answer.isGiven())
            setSysVarReal(L"CHAMFERD", std::abs(std::remainder(angle, 2 * M_PI)));
        return !answer.isCancelled();
    }

    struct Choice {
        const wchar_t* variable;
        unsigned question;
        const wchar_t* options[2]; // for 0 and 1
    };
    static constexpr Choice trimming{L"TRIMMODE", Message::AskTrim, {L"No", L"Trim"}};
    static constexpr Choice method{L"CHAMMODE", Message::AskMethod, {L"Distance", L"Angle"}};

    static bool askChoice(const Choice& choice)
    {
        const int now = getSysVarInt(choice.variable, 0) != 0;
        const Answer answer = askWord(choice.question, {.byDefault = choice.options[now]});
        if (const int chosen = answer.placeIn(choice.options); answer.isOption() && chosen != now)
            setSysVarInt(choice.variable, chosen);
        return !answer.isCancelled();
    }

    const CUndoForcer m_recording; // for the option Undo
    const bool m_isRound;
    ZrDbAssocFilletDataInterface* m_module; // that makes the corner follow its curves; null: it stays
    bool m_isMultiple = false;
    int m_steps = 0;
};
} // namespace

void filletCmd()
{
    CornerCommand(true).run();
}

void zrdbAssocFillet(ZrDbAssocFilletDataInterface* data)
{
    CornerCommand(true, data).run();
}

void chamferCmd()
{
    CornerCommand(false).run();
}

const ZrDbAssocNetworkUtilities* ZrDbAssocNetworkUtilities::getAssocNetworkUtilities()
{
    return followingArcs;
}

void ZrDbAssocNetworkUtilities::setAssocNetworkUtilities(const ZrDbAssocNetworkUtilities* utilities)
{
    followingArcs = utilities;
}
