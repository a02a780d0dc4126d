// TRIM and EXTEND: objects are cut where edges cross them, or go on to the next edge. With Shift each does
// what the other one does.
#include <algorithm>
#include <iterator>
#include <map>
#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbMline.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "registry/ZrEdCommandReactor.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "runtime/ZrRxClass.h"
#include "selection/refused_picks.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/exported_lookup.h"
#include "throat/LongChange.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/PlannedPreview.h"
#include "trimming/private/TrimEdges.h"
#include "trimming/trim_commands.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// Scripts and programs name the edges first, whatever mode the user has left on.
bool canBeQuick()
{
    return zredGetCommandVersion() > 1;
}

// All others count as edges from the start, and what nothing cuts goes as a whole.
bool isQuick()
{
    return canBeQuick() && getSysVarInt(L"TRIMEXTENDMODE");
}

// Nothing nearer can be told apart on the screen.
double seenReach()
{
    // Two pixels, in drawing units: at 0.05 units to a pixel this is 0.1. The reach grows as the
    // user zooms out.
    return GetCurVP()->scale().displayPerPixel * 2;
}

// Of the object, or of a piece that is left of it.
ObjectChange changeOf(const ZrDbEntity* piece, ZrDbObjectId id, const PickedPlace& picked, bool trims,
                      const TrimEdges& edges)
{
    // id names the object in the drawing even when piece is only a remainder in memory. The kinds
    // are tried in turn, and what falls through them all is refused: also a hatch that is to be
    // extended, and a dimension or hatch that was met without being clicked.
    const ZrGePoint3d& place = picked.point;
    if (const ZrDbCurve* const curve = ZrDbCurve::cast(piece))
        return trims ? trimmed(*curve, id, place, edges, isQuick()) : extended(*curve, id, place, edges);
    if (const ZrDbMline* const lines = ZrDbMline::cast(piece))
        return trims ? trimmed(*lines, id, place, edges, isQuick()) : extended(*lines, id, place, edges);
    if (const ZrDbDimension* const dimension = ZrDbDimension::cast(piece); dimension && picked.isClicked)
        return trims ? trimmed(*dimension, id, place, edges, isQuick())
                     : extended(*dimension, id, place, edges);
    if (const ZrDbHatch* const hatch = ZrDbHatch::cast(piece); hatch && trims && picked.isClicked)
        return trimmed(*hatch, id, justInside(*hatch, place, seenReach()), edges, isQuick());
    return ObjectChange::refused(unlessCompound(id, Message::NoCurveThere));
}

// As far as the user can see.
bool liesAt(const ZrDbEntity* piece, const ZrGePoint3d& place)
{
    if (const ZrDbHatch* const hatch = ZrDbHatch::cast(piece))
        return fills(*hatch, justInside(*hatch, place, seenReach()));
    const ZrGeVector3d view = GetCurVP()->settings().view.direction;
    const ZrDbCurve* const curve = ZrDbCurve::cast(piece);
    const ZrDbMline* const lines = ZrDbMline::cast(piece);
    ZrGePoint3d closest;
    // Other kinds, dimensions among them, and a null piece get eNotApplicable, so they never count
    // as lying at the place.
    const Zorv::ErrorStatus status = curve   ? curve->getClosestPointTo(place, view, closest)
                                     : lines ? lines->getClosestPointTo(place, closest)
                                             : Zorv::eNotApplicable;
    // The cross product with the unit view direction leaves only the offset across the line of
    // sight. An offset of (3, 0, 4) seen along (0, 0, 1) gives 3; the depth of 4 doesn't count.
    return status == Zorv::eOk && (closest - place).crossProduct(view.normal()).length() <= seenReach();
}

// Nothing: it must be done place by place.
std::optional<ObjectChange> changeAtOnce(const ZrDbEntity* entity, ZrDbObjectId id,
                                         const std::vector<PickedPlace>& places, const TrimEdges& edges)
{
    const ZrDbCurve* const curve = ZrDbCurve::cast(entity);
    std::vector<ZrGePoint3d> points;
    std::ranges::transform(places, std::back_inserter(points), &PickedPlace::point);
    return curve ? trimmedAtOnce(*curve, id, points, edges, isQuick()) : std::nullopt;
}

// One place after the other, where a fence crosses it more than once.
ObjectChange changeOf(ZrDbObjectId id, const std::vector<PickedPlace>& places, bool trims,
                      const TrimEdges& edges)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (trims && places.size() > 1)
        if (auto all = changeAtOnce(entity, id, places, edges))
            return std::move(*all);
    // Only plans, with pieces in memory, so the preview can call it as often as it likes. The
    // first place changes the object, each later one the piece it lies on, whose remains then take
    // its place. There has to be at least one place.
    ObjectChange all = changeOf(entity, id, places.front(), trims, edges);
    for (std::size_t i = 1; i < places.size(); ++i) {
        const auto piece = std::ranges::find_if(
            all.pieces, [&](const auto& each) { return liesAt(each.get(), places[i].point); });
        if (piece == all.pieces.end())
            continue;
        // The result has to be ready before erase, which destroys the piece it is made from. After
        // a refusal the piece stays as it was.
        ObjectChange next = changeOf(piece->get(), id, places[i], trims, edges);
        if (next.refusal)
            continue;
        all.pieces.erase(piece);
        std::ranges::move(next.pieces, std::back_inserter(all.pieces));
    }
    return all;
}

// Runs one command from its settings line to the last pick. Standard mode asks for edges first,
// quick mode starts picking at once; then each round of step takes one selection or one option. A
// selection goes through change, which plans with changeOf and writes with carryOutOne. m_edges
// lives through all rounds and is told of each change, and m_steps marks what the option Undo
// takes back.
class TrimExtendCommand
{
public:
    explicit TrimExtendCommand(bool trims) : m_trims(trims) {}
    // The chosen edges keep their highlight after the selection, so it has to be taken off however
    // the command ends.
    ~TrimExtendCommand() { showEdges(false); }
    TrimExtendCommand(const TrimExtendCommand&) = delete;
    TrimExtendCommand& operator=(const TrimExtendCommand&) = delete;

    void run()
    {
        saySettings();
        if (!isQuick() && !askEdges())
            return;
        while (step())
            m_isFirst = false;
    }

private:
    static void saySettings()
    {
        // Indexed by PROJMODE, so the order has to match the values that takeOption offers: 0
        // None, 1 Ucs, 2 View.
        constexpr unsigned projections[] = {Message::WordInSpace, Message::WordUcs, Message::WordView};
        if (muttering())
            say(Message::TrimSettings, rcCoreMsg(projections[getSysVarInt(L"PROJMODE")]),
                rcCoreMsg(!isQuick() && getSysVarInt(L"EDGEMODE") ? Message::WordExtended
                                                                  : Message::WordNotExtended),
                rcCoreMsg(isQuick() ? Message::WordQuick : Message::WordStandard));
        constexpr int onUsersPlane = 1;
        const ZrGeVector3d up = inWorld(localUp);
        if (muttering() && getSysVarInt(L"PROJMODE") == onUsersPlane &&
            !GetCurVP()->settings().view.direction.isParallelTo(up))
            say(Message::ViewIsTilted);
    }

    void showEdges(bool highlighted) const
    {
        if (m_edges.chosen())
            m_edges.chosen()->draw(highlighted);
    }

    // False: cancelled.
    bool askEdges()
    {
        SSet chosen;
        bool isCancelled = false;
        ZrEntitySelectorPrompts prompts;
        prompts.firstPrompt = rcCoreMsg(m_trims ? Message::AskCuttingEdges : Message::AskBoundaryEdges);
        prompts.keywords = rcCoreOptions(Message::AskCuttingEdges);
        prompts.onKeyword = [&](const ZrString&, SSet&) {
            // The mode can't change once objects are chosen. So when quick mode ends the question
            // here, chosen is still empty and takeAll applies below.
            if (!chosen.is_empty()) {
                refuseAnswer(Message::ModeComesFirst);
                return WordAnswer::AsksAgain;
            }
            isCancelled = !askMode();
            return isCancelled || isQuick() ? WordAnswer::Ends : WordAnswer::AsksAgain;
        };
        ZrEntitySelector selector;
        selector.MakeSelectionSet(chosen, SelectionFlag::InSpace | SelectionFlag::KeepsHighlight,
                                  RejectBit::NoEdge | RejectBit::OtherSpace, prompts);
        if (isCancelled || selector.promptStatus() == Zorv::eCancel)
            return false;
        if (chosen.is_empty())
            m_edges.takeAll();
        else
            m_edges.choose(chosen);
        return true;
    }

    // False: the command ends.
    bool step()
    {
        // Done anew in each round, as an option taken in the last one may have changed the mode or
        // the edge setting.
        m_edges.countAsUserWants(isQuick());
        SSet picked;
        ZrEntitySelectorPrompts prompts;
        prompts.modeString = std::exchange(m_asksCrossing, false) ? L"wlagpcQ" : L"wlagpc";
        prompts.addPrompt = rcCoreMsg(m_trims ? Message::AskToTrim : Message::AskToExtend);
        prompts.keywords = options();
        prompts.emptyClick = isQuick() ? EmptyClick::Fence : EmptyClick::BorderFence;
        ZrEntitySelector selector;
        PlannedPreview preview([this](ZrDbObjectId id, const PlannedPreview::Places& places) {
            // True for TRIM without Shift and for EXTEND with it. The key is read on each call, so
            // the preview follows it while the user is still pointing.
            const bool trims = m_trims != isShiftHeld();
            return PlannedPreview::Planned{changeOf(id, places, trims, m_edges),
                                           trims ? Becomes::Less : Becomes::Longer};
        });
        selector.MakeSelectionSet(picked, SelectionFlag::Single | SelectionFlag::IgnoresPickedFirst,
                                  RejectBit::ForEditing, prompts, &preview);
        if (selector.promptStatus() == Zorv::eCancel)
            return false;
        if (selector.promptStatus() == Zorv::eKeyword)
            return takeOption(selector.keyword());
        // In quick mode an Enter at the first prompt gives true; run then clears m_isFirst, and
        // the next Enter ends the command. In standard mode the first Enter here ends it.
        if (!selector.hasAnswer())
            return isQuick() && m_isFirst; // as where edges are asked for first
        if (picked.is_empty() && !selector.hasRefused())
            refuseAnswer(Message::CrossesNothing); // a click that meets nothing begins a window
        const std::vector<PickedPlace> places = placesOf(picked);
        if (places.empty() && !picked.is_empty())
            refuseAnswer(Message::WhereOnItIsUnknown);
        const LongChange all;
        change(places, m_trims != isShiftHeld());
        return !zr::isStopped();
    }

    // The outcome for all objects of one selection. isAny also tells carryOutOne whether the undo
    // step is open already, and refusal keeps the last one met.
    struct Changes {
        FailureText refusal;
        bool isAny = false;
    };

    // One object after the other, as a fence meets them: each cut counts for the next.
    void change(const std::vector<PickedPlace>& places, bool trims)
    {
        // The map sorts by id, so order keeps the sequence in which the objects were first met.
        // Places on A, B and A again give the order A, B, with two places for A.
        std::vector<ZrDbObjectId> order;
        std::map<ZrDbObjectId, std::vector<PickedPlace>> placesOn;
        for (const PickedPlace& each : places) {
            std::vector<PickedPlace>& own = placesOn[each.entity];
            if (own.empty())
                order.push_back(each.entity);
            own.push_back(each);
        }
        std::ranges::stable_partition(order, ObjectKind::hatch); // before what bounds them has gone to pieces
        Changes done;
        // Several cuts on one object are first tried together; the places go one by one when
        // cutAtOnce returns false, and when there is only one or the object is extended.
        for (const ZrDbObjectId id : order)
            if (zr::isStopped())
                return;
            else if (const auto& own = placesOn[id]; own.size() < 2 || !trims || !cutAtOnce(id, own, done))
                changeOneByOne(id, own, trims, done);
        // A refusal is told only when nothing at all was changed. One object that can't be cut
        // among others that were passes in silence.
        if (done.isAny)
            tellCommandDone(ZrTelemetryCommandEvent::Edit, trims ? L"TRIM" : L"EXTEND",
                            documentInput()->lastPointSource);
        else if (done.refusal)
            refuseAnswer(done.refusal);
    }

    void changeOneByOne(ZrDbObjectId whole, const std::vector<PickedPlace>& places, bool trims, Changes& done)
    {
        // parts starts with the object itself and grows by what each change makes, so a later
        // place finds the piece that it now lies on.
        ZrDbObjectIdArray parts{whole};
        bool isLonger[2] = {false, false}; // at its end, and at its start
        for (const PickedPlace& place : places) {
            // The first place takes the object without a search. With one, a dimension would be
            // skipped, since liesAt is false for it.
            const ZrDbObjectId id = &place == &places.front() ? whole : partAt(parts, place.point);
            // When a curve is extended, each end goes on once for a selection, however often a
            // fence crosses near it. Places near the end, the end again and the start give the
            // indices 0, 0 and 1, and the second is skipped.
            if (!id.isNull() && (trims || !std::exchange(isLonger[isAtStart(id, place.point)], true)))
                carryOutOne(id, changeOf(id, {place}, trims, m_edges), trims, parts, done);
        }
    }

    // False: it must be done place by place.
    bool cutAtOnce(ZrDbObjectId id, const std::vector<PickedPlace>& places, Changes& done)
    {
        std::optional<ObjectChange> planned;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
            planned = changeAtOnce(entity, id, places, m_edges);
        ZrDbObjectIdArray parts;
        if (planned)
            carryOutOne(id, std::move(*planned), true, parts, done);
        // A planned refusal counts as done too: carryOutOne has noted it, and true keeps the
        // places from being tried again one by one.
        return planned.has_value();
    }

    void carryOutOne(ZrDbObjectId id, ObjectChange planned, bool trims, ZrDbObjectIdArray& parts,
                     Changes& done)
    {
        if (planned.refusal) {
            done.refusal = planned.refusal;
            return;
        }
        // The undo step opens with the first change that is really made. Refused picks leave no
        // empty step, and all that one fence changes belongs to the same step.
        if (!std::exchange(done.isAny, true))
            m_steps.begin();
        ZrDbObjectIdArray made;
        // The ends are read before carryOut, as afterwards the former ones can't be told from
        // those that the cut has made.
        const std::vector<ZrGePoint3d> ends = endsOfMultiline(id);
        carryOut(id, std::move(planned), &made);
        parts.append(made);
        m_edges.follow(id, !trims, made);
        joinToMultilines(id, ends);
        for (const ZrDbObjectId piece : made)
            joinToMultilines(piece, ends);
    }

    // None: it isn't one, or is gone.
    static std::vector<ZrGePoint3d> endsOfMultiline(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbMline> lines(id);
        if (!lines || lines->closedMline() || lines->numVertices() < 2)
            return {};
        return {lines->vertexAt(0), lines->vertexAt(lines->numVertices() - 1)};
    }

    // Where a multiline has got an end at another one, the user says how they join.
    void joinToMultilines(ZrDbObjectId id, const std::vector<ZrGePoint3d>& formerEnds) const
    {
        const std::vector<ZrGePoint3d> ends = endsOfMultiline(id);
        for (std::size_t i = 0; i < ends.size(); ++i) {
            // An end that was there before is left alone, without a question. Cut at (6, 0), a
            // multiline from (0, 0) to (10, 0) leaves a piece with ends at (0, 0) and (6, 0), and
            // only the second is looked up.
            const ZrDbObjectId other =
                std::ranges::any_of(formerEnds, [&](const auto& end) { return end.isEqualTo(ends[i]); })
                    ? ZrDbObjectId()
                    : m_edges.multilineAt(ends[i], id);
            const std::optional<ZrDbMline::Form> form =
                other.isNull() ? std::optional<ZrDbMline::Form>() : askJoint();
            const ZrDbObjectPointer<ZrDbMline> own(form ? id : ZrDbObjectId(), ZrDb::kForWrite),
                edge(other, ZrDb::kForWrite);
            if (!own || !edge)
                continue;
            // The vertex next to this end: number 1 for the first, the last but one for the last.
            // Halfway to it lies on the end's own segment: from (6, 0) with its neighbour at (0,
            // 0) that is (3, 0).
            const ZrGePoint3d next = own->vertexAt(i == 0 ? 1 : own->numVertices() - 2);
            own->tee(*form, ends[i] + (next - ends[i]) / 2, {edge, ends[i]});
        }
    }

    // None: it ends there, and that is all.
    static std::optional<ZrDbMline::Form> askJoint()
    {
        static constexpr std::pair<const wchar_t*, std::optional<ZrDbMline::Form>> joints[] = {
            {L"None", {}},
            {L"Closed", ZrDbMline::ClosedForm},
            {L"Open", ZrDbMline::OpenForm},
            {L"Merged", ZrDbMline::MergedForm}};
        // Static, so the joint chosen last is offered again, also by a later command; at first it
        // is Merged. None isn't remembered, as only a row with a form replaces it.
        static const auto* usual = &joints[3];
        const auto* const chosen = askWord(Message::AskJoint, {.byDefault = usual->first}).rowIn(joints);
        if (chosen && chosen->second)
            usual = chosen;
        return chosen ? chosen->second : std::nullopt;
    }

    // Null: it is cut away already.
    static ZrDbObjectId partAt(const ZrDbObjectIdArray& parts, const ZrGePoint3d& place)
    {
        for (const ZrDbObjectId id : parts)
            if (const ZrDbObjectPointer<ZrDbEntity> part(id); liesAt(part, place))
                return id;
        return {};
    }

    static bool isAtStart(ZrDbObjectId id, const ZrGePoint3d& place)
    {
        const ZrDbObjectPointer<ZrDbCurve> curve(id);
        return curve && isNearerToStart(*curve, place);
    }

    ZrString options() const { return rcCoreOptions(m_trims ? Message::AskToTrim : Message::AskToExtend); }

    // False: the command ends.
    bool takeOption(const ZrString& word)
    {
        const Answer option(keywordMeant(word, options()), options());
        if (option.is(L"cuTting") || option.is(L"Boundary")) {
            // The old edges lose their highlight before askEdges can replace them, as showEdges
            // knows only those that m_edges holds now.
            showEdges(false);
            return askEdges();
        }
        if (option.is(L"mOde"))
            return askMode();
        if (option.is(L"Project"))
            return choose(L"PROJMODE", Message::AskProjection, {{L"None", 0}, {L"Ucs", 1}, {L"View", 2}});
        if (option.is(L"Edge"))
            return choose(L"EDGEMODE", Message::AskEdgeMode, {{L"No", 0}, {L"Extend", 1}});
        if (option.is(L"eRase")) {
            erase();
            return !cancel();
        }
        m_asksCrossing = option.is(L"Crossing");
        if (option.is(L"Undo") && !m_steps.takeBack())
            refuseAnswer(Message::NothingToTakeBack);
        return true;
    }

    // Values of a variable. False: cancelled.
    struct Setting {
        const wchar_t* option;
        int value;
    };
    template <std::size_t count>
    static bool choose(const wchar_t* variable, unsigned question, const Setting (&settings)[count])
    {
        const int now = getSysVarInt(variable, 0);
        // The option that matches the present value is the default; a value outside the table
        // leaves the question without one. With PROJMODE 1 the default is Ucs, and answering Ucs
        // writes nothing.
        const auto usual = std::ranges::find(settings, now, &Setting::value);
        const Answer answer =
            askWord(question, {.byDefault = usual == std::end(settings) ? nullptr : usual->option});
        if (const Setting* const chosen = answer.rowIn(settings); chosen && chosen->value != now)
            setSysVarInt(variable, chosen->value);
        return !answer.isCancelled();
    }
    static bool askMode()
    {
        // Refusing isn't cancelling: true lets the command go on in standard mode.
        if (!canBeQuick()) {
            refuseAnswer(Message::QuickIsByHand);
            return true;
        }
        const bool goesOn =
            choose(L"TRIMEXTENDMODE", Message::AskTrimMode, {{L"Standard", 0}, {L"Quick", 1}});
        if (goesOn) {
            ZrEdCommandKeywordEventArgs event(L"_Mode");
            zredSendCommandKeywordEvent(event);
        }
        return goesOn;
    }

    void erase()
    {
        EditedObjects objects;
        if (!objects.select())
            return;
        // begin comes after the selection, so one that was given up leaves no empty step, and all
        // objects erased here belong to the same one.
        m_steps.begin();
        for (const ent_id& each : objects)
            delent(each.entity);
    }

    // Built first and destroyed last of the members, so it is there for as long as m_steps is.
    const CUndoForcer m_recording; // for the option Undo
    const bool m_trims;
    bool m_isFirst = true, m_asksCrossing = false;
    TrimEdges m_edges;
    UndoSteps m_steps;
};
} // namespace

void trimCmd()
{
    TrimExtendCommand(true).run();
}

void extendCmd()
{
    TrimExtendCommand(false).run();
}
