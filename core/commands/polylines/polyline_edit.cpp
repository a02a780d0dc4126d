/*
 * Changes polylines by keyword until the user ends it. peditCmd takes one pick, or hands over to
 * editSeveral, which sorts a whole selection; lines, arcs and splines are converted on the way,
 * and meshes go to editMeshes. An object's ZrEdPEditHook is asked first and may do the whole work
 * itself. What remains goes to PolylineEdit::run, which makes each option one undo step. Fitting
 * needs polylines with vertex objects, so light ones are made heavy for it, and the destructor
 * makes them light again if PLINETYPE allows.
 */
#include "polylines/polyline_edit.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/curve_joining.h"
#include "database/extensions.h"
#include "database/object_copies.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "drawing/new_curves.h"
#include "geometry/rounding.h"
#include "polylines/message_names.h"
#include "polylines/polyline_forms.h"
#include "polylines/private/PolylineFrame.h"
#include "polylines/ZrEdPEditHook.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/prompts.h"
#include "selected/document_selections.h"
#include "selection/refused_picks.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrEntitySelector.h"
#include "splines/splines.h"
#include "throat/LongChange.h"
#include "trimming/joining.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"

// Null when the object is not of this Kind, so opening it is also the test of its type. Without a
// mode it is opened for reading.
template <class Kind> using Opened = ZrDbObjectPointer<Kind>;

ZR_RX_QUEUED_CLASS(ZrEdPEditHook, L"ZrRxObject", nullptr)

namespace
{
// One, or several at once.
class PolylineEdit
{
public:
    // Expects ids of polylines. The list never changes afterwards, so options must leave the ids
    // valid or cope with erased ones.
    explicit PolylineEdit(ZrDbObjectIdArray polylines) : m_ids(std::move(polylines)) {}
    // Polylines that are no longer fitted need no vertices of their own.
    ~PolylineEdit()
    {
        // Runs however run() ends. With PLINETYPE at 0 the heavy form is wanted and stays.
        if (getSysVarInt(L"PLINETYPE") > 0)
            forEach([](ZrDbObjectId id) { makeLight(id); });
    }
    PolylineEdit(const PolylineEdit&) = delete;
    PolylineEdit& operator=(const PolylineEdit&) = delete;

    void run()
    {
        const bool isOne = m_ids.length() == 1;
        const bool isInSpace = std::ranges::all_of( // without widths and arcs
            m_ids, [](ZrDbObjectId id) { return bool(Opened<ZrDb3dPolyline>(id)); });
        for (UndoSteps steps;;) {
            // Found out anew each round, since Close, Open, Join and Undo change it. It decides
            // which question is asked; for several polylines it is false and has no say.
            const bool isClosed = isOne && isClosedNow();
            const Answer answer =
                askWord(!isOne      ? Message::AskPolylinesEdit
                        : isInSpace ? isClosed ? Message::AskClosedSpaceEdit : Message::AskSpacePolylineEdit
                        : isClosed  ? Message::AskClosedPolylineEdit
                                    : Message::AskPolylineEdit);
            if (!answer.isOption())
                return;
            // Handled before steps.begin(), or Undo would take back the empty step just begun for
            // itself.
            if (answer.is(L"Undo")) {
                if (!steps.takeBack())
                    say(Message::NothingToTakeBack);
                continue;
            }
            // One step covers the option for all the polylines, so one Undo takes it back
            // everywhere.
            steps.begin();
            if (answer.is(L"Edit")) {
                if (!editVertices(m_ids.first()))
                    return;
            } else if (answer.is(L"Join")) {
                isOne ? join() : joinNear();
            } else if (answer.is(L"Width")) {
                setWidth();
            } else if (answer.is(L"Ltype")) {
                // The options above ask something or need the whole list. Those in changes work on
                // one id at a time.
                setLinetype();
            } else if (const auto* const change = answer.rowIn(changes)) {
                forEach(change->second);
            }
            if (cancel())
                return;
        }
    }

private:
    // Looks at the first polyline alone, so it tells the truth about the edit only when there is
    // just one.
    bool isClosedNow() const
    {
        const Opened<ZrDbCurve> curve(m_ids.first());
        return curve && curve->isClosed();
    }

    template <class Edit> void forEach(const Edit& edit) const
    {
        // Spans the whole loop as one long change. When the user stops it, the polylines already
        // done stay changed and the rest are left alone.
        const LongChange all;
        for (const ZrDbObjectId id : m_ids)
            if (!zr::isStopped())
                edit(id);
    }

    // An arc at the end goes on in an arc.
    static double closingBulge(const ZrGePoint2d& before, double bulge, const ZrGePoint2d& last,
                               const ZrGePoint2d& first)
    {
        // A smaller bulge counts as a straight segment, and the closing one is then straight too.
        // So it is when last and first coincide, where the way between them has no direction.
        constexpr double straight = 1e-6;
        if (std::abs(bulge) < straight || last.isEqualTo(first))
            return 0;
        const ZrGeVector2d chord = last - before, way = first - last;
        // A bulge is the tangent of a quarter of the arc's angle. The arc leaves its end turned
        // from the chord by half that angle, which is twice the arctangent.
        const double leaving = std::atan2(chord.y, chord.x) + 2 * std::atan(bulge);
        // The new arc's chord is turned from that direction by half its own angle, hence the
        // tangent of half the turn; remainder() keeps the turn within half a circle either way.
        // From (0,0) to (2,0) with bulge 1 the arc leaves at 90 degrees, the way back lies at 180,
        // the turn is 90 and the bulge 1: a full circle.
        return std::tan(std::remainder(std::atan2(way.y, way.x) - leaving, 2 * M_PI) / 2);
    }

    // False: its end lies elsewhere.
    static bool closeWhereItBegan(ZrDbObjectId id)
    {
        // The frame is taken from a copy, and reshape() then puts the new corners on the object
        // itself.
        const auto before = copyOf<ZrDbCurve>(id);
        if (!before)
            return false;
        PolylineFrame frame(*before);
        std::vector<PolylineFrame::Corner>& corners = frame.corners;
        if (frame.isClosed || corners.empty() ||
            !endsWhereItBegan(corners.size(), corners.front().place, corners.back().place))
            return false;
        // The last corner lies on the first and the closed flag replaces it: A, B, C, A becomes A,
        // B, C. Keeping it would add a closing segment without length.
        corners.pop_back();
        frame.isClosed = true;
        return reshape(id, *frame.applied(*before));
    }

    static void close(ZrDbObjectId id)
    {
        // Tried first for all kinds. Only if the end lies elsewhere is a real closing segment
        // added below.
        if (closeWhereItBegan(id))
            return;
        if (const Opened<ZrDbPolyline> light(id, ZrDb::kForWrite); light) {
            const unsigned count = light->numVerts();
            // With fewer than two vertices there is no segment to go on from, and count - 2 would
            // wrap around.
            if (light->isClosed() || count < 2)
                return;
            double bulge = 0;
            ZrGePoint2d before, last, first;
            // The bulge at a vertex belongs to the segment that starts there. With 4 vertices the
            // last segment is read at 2, and the closing one is set at 3.
            light->getBulgeAt(count - 2, bulge);
            light->getPointAt(count - 2, before);
            light->getPointAt(count - 1, last);
            light->getPointAt(0, first);
            light->setBulgeAt(count - 1, closingBulge(before, bulge, last, first));
            light->setClosed(true);
        } else if (const Opened<ZrDb2dPolyline> heavy(id, ZrDb::kForWrite); heavy) {
            // Fitted polylines get their shape from the fit, so only plain ones have the last
            // vertex bent. This comes before makeClosed(), while the polyline still counts as
            // open.
            if (heavy->polyType() == ZrDb2dPolyline::kNoFit && !heavy->isClosed())
                bendLastVertex(*heavy);
            heavy->makeClosed();
        } else if (const Opened<ZrDb3dPolyline> inSpace(id, ZrDb::kForWrite); inSpace) {
            inSpace->makeClosed();
        }
    }

    static void bendLastVertex(ZrDb2dPolyline& polyline)
    {
        // The ids are gathered first because the last two vertices are known only after the walk.
        // Each vertex is then opened briefly by itself.
        std::vector<ZrDbObjectId> vertices;
        const std::unique_ptr<ZrDbObjectIterator> walk(polyline.vertexIterator());
        for (; !walk->done(); walk->step())
            if (Opened<ZrDb2dVertex>(walk->objectId()))
                vertices.push_back(walk->objectId());
        if (vertices.size() < 2)
            return;
        const auto place = [&](std::size_t i) {
            const ZrGePoint3d point = Opened<ZrDb2dVertex>(vertices[i])->position();
            return ZrGePoint2d(point.x, point.y);
        };
        // The bulge of the last segment sits on the vertex before the last, while the result goes
        // to the last one, where the closing segment starts.
        const std::size_t before = vertices.size() - 2;
        const double bulge = closingBulge(place(before), Opened<ZrDb2dVertex>(vertices[before])->bulge(),
                                          place(before + 1), place(0));
        if (const Opened<ZrDb2dVertex> last(vertices.back(), ZrDb::kForWrite); last)
            last->setBulge(bulge);
    }

    // Takes away the closed state and no more: a corner that closeWhereItBegan() dropped doesn't
    // come back.
    static void open(ZrDbObjectId id)
    {
        if (const Opened<ZrDbPolyline> light(id, ZrDb::kForWrite); light)
            light->setClosed(false);
        else if (const Opened<ZrDb2dPolyline> heavy(id, ZrDb::kForWrite); heavy)
            heavy->makeOpen();
        else if (const Opened<ZrDb3dPolyline> inSpace(id, ZrDb::kForWrite); inSpace)
            inSpace->makeOpen();
    }

    void setWidth() const
    {
        double width = 0;
        if (!askDistance(Message::AskPolylineWidth, width, {.notNegative = true}).isGiven())
            return;
        // Polylines in space have no width and pass through unchanged.
        forEach([&](ZrDbObjectId id) {
            if (const Opened<ZrDbPolyline> light(id, ZrDb::kForWrite); light)
                light->setConstantWidth(width);
            else if (const Opened<ZrDb2dPolyline> heavy(id, ZrDb::kForWrite); heavy)
                setWidthOfVertices(*heavy, width);
        });
    }

    static void setWidthOfVertices(ZrDb2dPolyline& polyline, double width)
    {
        // The widths of the polyline as a whole and those of each vertex are stored apart, so both
        // are written. Otherwise vertices with widths of their own would keep them.
        polyline.setNewStartWidth(width);
        polyline.setNewEndWidth(width);
        const std::unique_ptr<ZrDbObjectIterator> walk(polyline.vertexIterator());
        for (; !walk->done(); walk->step())
            if (const Opened<ZrDb2dVertex> vertex(walk->objectId(), ZrDb::kForWrite); vertex) {
                vertex->setStartWidth(width);
                vertex->setEndWidth(width);
            }
    }

    void setLinetype() const
    {
        // The default shown is that of the first polyline, though the answer goes to all of them.
        // A polyline in space counts as off.
        const auto runsOnNow = [this] {
            const Opened<ZrDbPolyline> light(m_ids.first());
            const Opened<ZrDb2dPolyline> heavy(m_ids.first());
            return light ? light->hasPlinegen() : heavy && heavy->isLinetypeGenerationOn();
        };
        const Answer answer = askWord({Message::AskLinetypeRunsOn, runsOnNow() ? L"ON" : L"OFF"});
        if (!answer.isOption())
            return;
        const bool runsOn = answer.is(L"ON");
        forEach([&](ZrDbObjectId id) {
            if (const Opened<ZrDbPolyline> light(id, ZrDb::kForWrite); light)
                light->setPlinegen(runsOn);
            else if (const Opened<ZrDb2dPolyline> heavy(id, ZrDb::kForWrite); heavy)
                runsOn ? heavy->setLinetypeGenerationOn() : heavy->setLinetypeGenerationOff();
        });
    }

    static int segmentsOf(ZrDbObjectId id)
    {
        const Opened<ZrDbCurve> polyline(id);
        if (!polyline)
            return 0;
        const PolylineFrame frame(*polyline);
        // A closed polyline has as many segments as corners, an open one has one fewer: 4 corners
        // make 4 or 3.
        return static_cast<int>(frame.corners.size()) - !frame.isClosed;
    }

    void join() const
    {
        // A closed polyline has no free end to join to, so it is refused before anything is
        // selected.
        if (isClosedNow()) {
            refuseAnswer(Message::ClosedTakesNothing);
            return;
        }
        if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing) < 1)
            return;
        // The edited polyline must stand first, as it is the one that the others are joined to. If
        // the user selects it again it is left out, or it would be in the list twice.
        ZrDbObjectIdArray ids = m_ids;
        for (const ent_id& each : documentSelections()->previous)
            if (!m_ids.contains(each.entity))
                ids.append(each.entity);
        // Counted before and after, since the join changes the polyline in place: 3 segments
        // before and 5 after are told as 2 added.
        const int before = segmentsOf(m_ids.first());
        joinToFirst(ids);
        tellAdded(segmentsOf(m_ids.first()) - before, ids);
    }

    static void tellAdded(int segments, const ZrDbObjectIdArray& among)
    {
        segments > 0 ? say(Message::SegmentsAdded, segments)
                     : sayShortfall(FailureText{Message::SegmentsAdded}, segments);
        // If nothing was added although ends do meet, a gap can't be the reason, so the user is
        // told about the plane.
        if (segments == 0 && anyEndsMeet(among))
            sayLoss(Message::NotInOnePlane);
    }

    // Closed curves have no ends and are skipped. Ends are rounded to a common grid and looked up,
    // which spares comparing each with all others.
    static bool anyEndsMeet(const ZrDbObjectIdArray& ids)
    {
        std::map<std::array<double, 3>, ZrDbObjectId> places; // in steps, and whose end lies there
        double step = 0;
        for (const ZrDbObjectId id : ids)
            if (const Opened<ZrDbCurve> curve(id); curve && !curve->isClosed())
                for (const auto end : {&ZrDbCurve::getStartPoint, &ZrDbCurve::getEndPoint}) {
                    ZrGePoint3d place;
                    if ((curve.object()->*end)(place) != Zorv::eOk)
                        continue;
                    // Set once, by the first end found, so that all keys lie on the same grid.
                    // With a step of 0.001, both 2.0004 and 1.9997 become 2000 and count as one
                    // place.
                    if (step == 0)
                        step = 4 * zr::roundingAt(place);
                    const auto at = [&](double number) { return std::round(number / step); };
                    const std::array steps{at(place.x), at(place.y), at(place.z)};
                    // The first curve at a place stays its owner. Finding the same id means that a
                    // curve's own ends meet, which doesn't count; another id means that two curves
                    // touch.
                    if (places.try_emplace(steps, id).first->second != id)
                        return true;
                }
        return false;
    }

    // Kept with the document, so the next join offers the last width and filler. A width of 0
    // joins only what already meets.
    struct Gap { // of the document
        double width = 0;
        GapFiller filler = GapFiller::ByExtending;
    };

    // Among themselves, also over gaps.
    void joinNear()
    {
        Gap& gap = GetDocGlobals()->part<Gap>();
        for (;;) {
            // The answer goes straight into the document's part. The option Jointype sets the
            // filler and asks again; any other answer but a cancel goes on with the width as it
            // stands.
            const Answer answer = askDistance({Message::AskGap, gap.width}, gap.width, {.notNegative = true});
            if (answer.isCancelled())
                return;
            if (!answer.is(L"Jointype"))
                break;
            askFiller(gap.filler);
        }
        const LongChange all;
        // Counted before joining, because polylines taken up by others may be erased by it.
        std::vector<std::pair<ZrDbObjectId, int>> before;
        for (const ZrDbObjectId id : m_ids)
            before.emplace_back(id, segmentsOf(id));
        const JoinedPolylines joined = joinWithin(m_ids, gap.width, gap.filler);
        if (zr::isStopped())
            return;
        int added = 0;
        // Only survivors count, by what they gained. If 3 and 2 segments become one polyline of 5,
        // the survivor adds 2 and the erased one nothing.
        for (const auto& [id, segments] : before)
            added += id.isErased() ? 0 : segmentsOf(id) - segments;
        if (joined.chains > 1)
            say(Message::AddedToSeveral, added, joined.chains);
        else
            tellAdded(added, m_ids);
        if (joined.apart > 0)
            sayLoss(Message::EndsDontMeet, joined.apart);
    }

    static void askFiller(GapFiller& filler)
    {
        // Used both ways, to show the current filler and to store the answer, so the order must
        // match the values of GapFiller.
        constexpr const wchar_t* fillers[] = {L"Extend", L"Add", L"Both"};
        const Answer answer = askWord(Message::AskFiller, {.byDefault = fillers[static_cast<int>(filler)]});
        if (answer.isOption())
            filler = static_cast<GapFiller>(answer.placeIn(fillers));
    }

    static void reverse(ZrDbObjectId id)
    {
        if (const Opened<ZrDbCurve> curve(id, ZrDb::kForWrite); curve)
            curve->reverseCurve();
    }

    // Only the form with vertices of its own can be fitted. It takes the light one's place.
    using Fitting = Zorv::ErrorStatus (ZrDb2dPolyline::*)();
    static void bend(ZrDbObjectId id, Fitting fit)
    {
        if (keepsForm(id))
            return;
        // Must come before the opening below: a light polyline opened as ZrDb2dPolyline would give
        // null and not be fitted. The id still leads to the polyline afterwards.
        makeHeavy(id);
        if (const Opened<ZrDb2dPolyline> polyline(id, ZrDb::kForWrite); polyline)
            (polyline->*fit)();
        else if (const Opened<ZrDb3dPolyline> inSpace(id, ZrDb::kForWrite);
                 inSpace && fit == Fitting(&ZrDb2dPolyline::splineFit))
            inSpace->splineFit();
    }

    static void straighten(ZrDbObjectId id)
    {
        if (keepsForm(id))
            return;
        if (const Opened<ZrDb2dPolyline> heavy(id, ZrDb::kForWrite); heavy)
            heavy->straighten();
        else if (const Opened<ZrDb3dPolyline> inSpace(id, ZrDb::kForWrite); inSpace)
            inSpace->straighten();
        else if (const Opened<ZrDbPolyline> light(id, ZrDb::kForWrite); light)
            for (unsigned i = 0; i < light->numVerts(); ++i)
                light->setBulgeAt(i, 0);
    }

    // Each function gets one id and opens the object itself; forEach() runs it over the list. The
    // keywords are those that run() looks up once its own options didn't match.
    static constexpr std::pair<const wchar_t*, void (*)(ZrDbObjectId)> changes[] = {
        {L"Close", close},
        {L"Open", open},
        {L"Fit", [](ZrDbObjectId id) { bend(id, &ZrDb2dPolyline::curveFit); }},
        {L"Spline", [](ZrDbObjectId id) { bend(id, &ZrDb2dPolyline::splineFit); }},
        {L"Decurve", straighten},
        {L"Reverse", reverse}};

    const ZrDbObjectIdArray m_ids;
};

// Lines, arcs and splines. A circle has no ends for vertices.
bool mayBecomePolyline(const ZrDbEntity* entity)
{
    return ZrDbLine::cast(entity) || ZrDbArc::cast(entity) || ZrDbSpline::cast(entity);
}

// It takes the other one's place in the drawing. Null: it can't be made.
ZrDbObjectId convert(ZrDbObjectId id)
{
    // A spline goes another way: it yields a new object with an id of its own, while the
    // conversion below keeps the id.
    if (Opened<ZrDbSpline>(id)) {
        const ZrDbObjectIdArray made = makePolylines({id});
        return made.isEmpty() ? ZrDbObjectId() : made.first();
    }
    ZrDbEntity* old = nullptr;
    ZrDbEntity* made = nullptr;
    if (zrdbOpenObject(old, id, ZrDb::kForWrite) != Zorv::eOk)
        return {};
    // The handover is tried only after a successful conversion, and eDeleteOld is its success. On
    // failure the new entity never got into the drawing and is deleted here, which does nothing if
    // it is still null, and the old one is closed unchanged.
    if (zrdbConvertEntityToPolyline(old, made) != Zorv::eOk || old->handOverTo(made) != Zorv::eDeleteOld) {
        delete made;
        old->close();
        return {};
    }
    // After the handover the old entity is no longer in the database and belongs to us, so it is
    // deleted rather than closed.
    delete old;
    // Closed before makeHeavy(), which opens the polyline again by its id.
    made->close();
    if (getSysVarInt(L"PLINETYPE") == 0)
        makeHeavy(id);
    return id;
}

bool wantsConversion()
{
    // With PEDITACCEPT set the question is skipped and the answer is yes.
    return getSysVarInt(L"PEDITACCEPT") != 0 || askYesNo(Message::AskToConvert, true).is(L"Yes");
}

// If it can, and the user wants it. Splines that are kept get a new object beside them.
ZrDbObjectId asPolyline(ZrDbObjectId id)
{
    if (isPolyline(Opened<ZrDbEntity>(id)))
        return id;
    // Something that can't be converted is refused without first asking whether it should be. A
    // user who declines gets null without a message.
    const bool isPossible = mayBecomePolyline(Opened<ZrDbEntity>(id));
    if (isPossible && !wantsConversion())
        return {};
    const ZrDbObjectId made = isPossible ? convert(id) : ZrDbObjectId();
    if (made.isNull())
        refuseAnswer(unlessCompound(id, Message::CantBePolyline));
    return made;
}

void editSeveral()
{
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing) < 1)
        return;
    const ZrDbObjectIdArray selected = documentSelections()->previous.ids();
    // The first object with a hook decides for the whole selection. If its hook returns false, the
    // usual way goes on.
    const auto owned = std::ranges::find_if(selected, extensionOf<ZrEdPEditHook>);
    if (owned != selected.end() && extensionOf<ZrEdPEditHook>(*owned)->editPolylines(selected))
        return;
    ZrDbObjectIdArray polylines, meshes, others, splines;
    int leftOut = 0; // such as circles
    // Sorted by kind, since each goes its own way. Splines are apart from lines and arcs because
    // makePolylines() takes them all at once and asks a single time.
    for (const ent_id& each : documentSelections()->previous)
        if (const Opened<ZrDbEntity> entity(each.entity); isPolyline(entity))
            polylines.append(each.entity);
        else if (ZrDbPolygonMesh::cast(entity))
            meshes.append(each.entity);
        else if (mayBecomePolyline(entity))
            (ZrDbSpline::cast(entity) ? splines : others).append(each.entity);
        else
            ++leftOut;
    // If nothing at all was usable, this stays silent, as NoPolylines below already says so.
    if (leftOut > 0 && leftOut < selected.length())
        sayLoss(Message::OthersAreNoPolylines, leftOut);
    if (!(others.isEmpty() && splines.isEmpty()) && wantsConversion()) {
        const LongChange all;
        const ZrDbObjectIdArray made = makePolylines(splines); // asks: nothing has changed until then
        // No result although there were splines means that it was given up or failed. As lines and
        // arcs come later, the drawing is still as it was.
        if (made.isEmpty() && !splines.isEmpty())
            return;
        for (const ZrDbObjectId id : others) {
            if (zr::isStopped())
                return;
            // One that can't be converted is left out, and the others go on.
            if (const ZrDbObjectId each = convert(id); !each.isNull())
                polylines.append(each);
        }
        polylines.append(made);
    }
    // If the user declined the conversion, only those that already were polylines are left. Meshes
    // have other options, so the two kinds are not edited in one go.
    if (polylines.isEmpty() && meshes.isEmpty())
        say(Message::NoPolylines);
    else if (!polylines.isEmpty() && !meshes.isEmpty())
        say(Message::MeshesAmongPolylines);
    else if (polylines.isEmpty())
        editMeshes(meshes);
    else
        PolylineEdit(polylines).run();
}
} // namespace

void peditCmd()
{
    // Comes round until something can be edited or the user ends it. A pick on nothing, a refused
    // object or a declined conversion asks again.
    for (;;) {
        EntityPick pick;
        const Answer answer =
            askObject(Message::AskPolyline, pick, {.flags = SelectionFlag::TakesPickedFirst});
        if (answer.is(L"Multiple"))
            return editSeveral();
        if (!answer.isGiven())
            return;
        const ZrDbObjectId id = pick.entry.entity;
        if (id.isNull()) {
            refuseAnswer(Message::NoPolylineThere);
            continue;
        }
        // Asked before the type is looked at, so a hook can also take objects that are no
        // polylines. If it returns false, the object is treated like any other.
        if (auto* const hook = extensionOf<ZrEdPEditHook>(id); hook && hook->editPolyline(id))
            return;
        if (Opened<ZrDbPolygonMesh>(id))
            return editMeshes({id});
        // The id can differ from the picked one, since a spline gets a new object, so the edit
        // must use the one returned.
        if (const ZrDbObjectId polyline = asPolyline(id); !polyline.isNull())
            return PolylineEdit({polyline}).run();
        if (cancel())
            return;
    }
}
