// FILLET and CHAMFER: corners between two curves, inside a polyline, or at all of its vertices.
#include <array>
#include <cmath>
#include <optional>

#include "application/alerts.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "database/extensions.h"
#include "database/object_copies.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbTable.h"
#include "documents/ZrApDocManager.h"
#include "polylines/polyline_forms.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "requests/input_records.h"
#include "requests/typed_text.h"
#include "selection/refused_picks.h"
#include "solidediting/edge_preview.h"
#include "solidediting/picked_parts.h"
#include "solidediting/solid_commands.h"
#include "surfaces/mesh_conversion.h"
#include "throat/exported_lookup.h"
#include "trimming/message_names.h"
#include "trimming/private/corner_changes.h"
#include "trimming/private/curve_edits.h"
#include "trimming/private/implied_corners.h"
#include "trimming/private/PlannedPreview.h"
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
CornerStyle currentStyle(bool isRound)
{
    CornerStyle style{isRound, getSysVarReal(L"FILLETRAD"), {}};
    style.cut.isAngle = getSysVarInt(L"CHAMMODE");
    // CHAMMODE picks the pair: a length and an angle from CHAMFERC and CHAMFERD, or two distances
    // from CHAMFERA and CHAMFERB.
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
    // Asked before the cast to a curve, which a 3D polyline would pass as well.
    if (ZrDb3dPolyline::cast(entity))
        return Message::NoCornersInSpace;
    const auto* const curve = ZrDbCurve::cast(entity);
    if (!curve)
        return unlessCompound(id, Message::NoCurveThere);
    // Rounding takes curves of other shapes too, but a cut needs straight stretches: a circle
    // passes for a fillet and is refused for a chamfer.
    const bool hasLines = curve->isStraight() || ZrDbPolyline::cast(entity) || ZrDb2dPolyline::cast(entity);
    return isRound || hasLines ? FailureText() : Message::CutsNeedLines;
}

bool trims()
{
    return getSysVarInt(L"TRIMMODE");
}

CornerStyle styleFor(bool isRound, bool isSharp)
{
    // A sharp corner is a rounding of radius 0, for chamfers too, whatever the stored sizes are.
    return isSharp ? CornerStyle{true, 0, {}} : currentStyle(isRound);
}

// The other one tells which end of a line is meant, but not which of several sides, nor where on a circle.
bool needsPlace(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(id);
    ZrGePoint3d end;
    // A line or an arc has two ends and does without a place. A circle, a ray and a chain of
    // segments need one; what isn't a curve needs one if it has several edges.
    const bool hasEnds = curve && !curve->isClosed() && curve->getStartPoint(end) == Zorv::eOk &&
                         curve->getEndPoint(end) == Zorv::eOk;
    return curve ? !hasEnds || ObjectKind::chain(id) : hasSeveralEdges(id);
}

// What would come of both with the object under the pointer.
PlannedPreview::Planned plannedCorner(const EntityPick& first, ZrDbObjectId second, const ZrGePoint3d& place,
                                      bool isRound)
{
    EntityPick picks[2]{first, {}};
    picks[1].entry = ent_id(second);
    picks[1].place = LocalPoint::fromWorld(place);
    // Shift and TRIMMODE count here just as in CornerCommand::makeCorner, so that the preview
    // matches what a click would do: with Shift the corner is sharp and trimmed even if TRIMMODE
    // is 0.
    CornerOutcome outcome = makeCorner(picks, styleFor(isRound, isShiftHeld()), isShiftHeld() || trims());
    PlannedPreview::Planned planned{ObjectChange::refused(outcome.refusal), Becomes::Longer};
    for (CornerOutcome::Change& each : outcome.changes) {
        // The outcome may change both objects. The second lies under the pointer and is shown as
        // Different; the first goes into other.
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

// Set from outside through setAssocNetworkUtilities and not owned here. While it is null,
// isFollowingArc takes no arc for a following one.
const ZrDbAssocNetworkUtilities* followingArcs = nullptr;

// Runs one FILLET or CHAMFER from its settings to its end. Each step asks for a first object or an
// option and tells whether to go on; makeCorners then asks for the second until a corner is made.
// Corners and settings begin with an undo boundary, and m_steps counts the corners made and the
// settings changed, so that the option Undo takes them back one at a time and stops at the start
// of the command. A module, if given, is told of the curves, the radius and the arc along the way.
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
            // With a module the curves get trimmed whatever was set before; TRIMMODE isn't put
            // back at the end.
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
        // Held in an optional so that it can end right after the answer, before anything else is
        // asked or changed.
        std::optional<EdgePreview> preview(std::in_place, edgesTakenAt, EdgePreview::StandOut);
        const Answer answer = askObject(m_isRound ? Message::AskFirstCorner : Message::AskFirstChamfer,
                                        picks[0], {.needsPlace = needsPlace});
        preview.reset();
        if (answer.isOption())
            return takeOption(answer);
        if (!answer.isGiven())
            return false;
        // Tested early: such an arc is a curve too, and would otherwise be taken as the first side
        // of a new corner.
        if (isFollowingArc(picks[0].entry.entity)) {
            changeRadius(picks[0].entry.entity);
            return false;
        }
        std::vector<ZrDbObjectId> picked{picks[0].entry.entity};
        if (zrPromptAndConvertMeshesToSolidsOrSurfaces(picked, eMeshConversionOption::Either) !=
            MeshAnswer::GoOn)
            return false;
        // An extension that made the corner itself leaves nothing to do here, and just Multiple
        // asks for another object.
        if (isTakenOver(picks[0]))
            return m_isMultiple;
        if (hasFaces(picks[0].entry.entity, FacesOf::SurfacesToo)) {
            m_isRound ? roundEdgesFrom(picks[0]) : bevelEdgesFrom(picks[0]);
            return false;
        }
        // A refused object doesn't end the command: the next step asks for a first one again.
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
        // askRadius has stored the new radius in FILLETRAD, from where it goes to the arc.
        const ZrDbObjectPointer<ZrDbArc> arc(id, ZrDb::kForWrite);
        if (arc)
            arc->setRadius(getSysVarReal(L"FILLETRAD"));
    }

    // An arc can't follow a curve without ends.
    FailureText whyNotTaken(ZrDbObjectId id) const
    {
        const ZrDbObjectPointer<ZrDbCurve> curve(id);
        // Closed polylines pass, as their corners lie between segments that have ends.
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
        // From here on the module is forgotten, and further corners of the command are made
        // without it.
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
        // If a window took a fitting second curve along with the first, the corner is tried
        // without a question. If that is refused, the loop below asks for a second one.
        if (m_isRound && takeOtherOfWindow(picks) && finish([&] { return makeCorner(picks, false); }))
            return m_isMultiple;
        for (bool isDone = false, isSharp = false; !isDone;) {
            highlightEntry(picks[0].entry, true);
            const bool hasSecond = askSecond(picks, isSharp);
            // Taken off before any return, or the first object would stay highlighted after a
            // cancel.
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
        // A window gives no point on the second object, so those that need one to tell their side
        // are passed over.
        for (const ent_id& each : picks[0].others)
            if (!whyNoCorners(each.entity, m_isRound) && !needsPlace(each.entity)) {
                picks[1] = {.entry = each, .place = {}};
                return true;
            }
        return false;
    }

    FailureText makeCorner(const EntityPick (&picks)[2], bool isSharp) const
    {
        const AsLight firstLight(picks[0].entry.entity), secondLight(picks[1].entry.entity);
        CornerOutcome outcome = ::makeCorner(picks, styleFor(m_isRound, isSharp), isSharp || trims());
        // The place is copied out here because the outcome is moved into apply on the next line.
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
                                       return plannedCorner(picks[0], id, places.front().point, m_isRound);
                                   });
            const ZrSelectionPreviewEnabler shows(&preview, ZrSelectionPreviewMode::singlePick());
            // Under program input no text is taken, so what a program sends isn't passed on as
            // another command.
            const int flags =
                GetDocGlobals()->programInput() ? 0 : SelectionFlag::TakesText | SelectionFlag::TakesWays;
            const Answer answer = askObject(m_isRound ? Message::AskSecondCorner : Message::AskSecondChamfer,
                                            pick, {.flags = flags, .needsPlace = needsPlace});
            // Read right after the answer, while the key held during the click may still be down;
            // makeCorners uses it for the real corner.
            isSharp = isShiftHeld();
            if (answer.isOption()) {
                if (!askSize(answer))
                    return false;
            } else if (answer.isText()) { // who goes on to another command has lost a click here
                // The typed text is sent on as if entered at the command line, with the line break
                // that ends it, and this command makes way for it.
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
        // Written before the work, so that Undo takes back this corner and no more. A refused
        // corner isn't counted in m_steps.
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
        // What has no name above sets a size or the method. In a plain command of version 1, a
        // size is stored and the command ends; from version 2 on, with a module, or after mEthod,
        // it asks on.
        if (!option.is(L"Undo"))
            return askSetting([&] { return askSize(option); }) &&
                   (m_module || option.is(L"mEthod") || zredGetCommandVersion() >= staysWithOptions);
        // Without this, Undo would reach back past the start of the command.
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
        // Compared by value: typing the same radius again isn't a step that Undo counts.
        if (settings() != before)
            ++m_steps;
        return goesOn;
    }

    bool askPolyline()
    {
        for (;;) {
            EntityPick pick;
            PlannedPreview preview([&](ZrDbObjectId id, const PlannedPreview::Places&) {
                return PlannedPreview::Planned{plannedCorners(id, currentStyle(m_isRound), trims()),
                                               trims() ? Becomes::Different : Becomes::Longer};
            });
            const ZrSelectionPreviewEnabler shows(&preview, ZrSelectionPreviewMode::singlePick());
            const Answer answer =
                askObject(m_isRound ? Message::AskPolylineToRound : Message::AskPolylineToCut, pick);
            if (answer.isOption()) {
                if (!askSize(answer))
                    return false;
                continue;
            }
            if (!answer.isGiven())
                return false;
            if (m_module) {
                m_module->setAssocFilletCurveId(0, pick.entry.entity);
                // Just a polyline leads to the question of the module; for other objects
                // makeAllCorners decides, and a refusal follows below.
                if (isPolyline(copyOf<ZrDbCurve>(pick.entry.entity).get()) && !goesOnWithModule())
                    return false;
            }
            const auto work = [&] {
                // An empty text means success to finish. A click that hit nothing is told apart
                // from one on the wrong kind of object.
                return makeAllCorners(pick.entry.entity, currentStyle(m_isRound), trims()) ? FailureText()
                       : pick.entry.entity.isNull() ? Message::NoCurveThere
                                                    : Message::OnlyPolylines;
            };
            if (finish(work)) {
                // goesOnWithModule may have let the module go, so it is tested once more.
                if (m_module)
                    m_module->createAssocFilletAction();
                return m_isMultiple;
            }
        }
    }

    // False: cancelled.
    bool askRadius() const
    {
        // Enter keeps the stored radius and counts as done; the module is told of it either way.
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
        // CHAMMODE changes last, after both answers, so a cancel leaves the command in its former
        // mode.
        return askLength(Message::AskCutLength, L"CHAMFERC") && askCutAngle() && setSysVarInt(L"CHAMMODE", 1);
    }

    // The second one is like the first until it is typed.
    static bool askDistances()
    {
        double first = getSysVarReal(L"CHAMFERA"), second = getSysVarReal(L"CHAMFERB");
        const Answer answer = readLength(Message::AskFirstDistance, first);
        // 5 typed first makes 5 the default of the second; Enter at the first leaves the second at
        // its own stored value. Neither is stored until both are answered.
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
        // value is both the default on offer and the result, so callers start it with the stored
        // value.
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
        // Angles are in radians and end up between 0 and half a turn: 350 degrees becomes -10 and
        // then 10.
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
        // Any value but 0 counts as 1, so that it can be the index into options.
        const int now = getSysVarInt(choice.variable, 0) != 0;
        const Answer answer = askWord(choice.question, {.byDefault = choice.options[now]});
        // A place in options is also the value to store. The same choice again writes nothing.
        if (const int chosen = answer.placeIn(choice.options); answer.isOption() && chosen != now)
            setSysVarInt(choice.variable, chosen);
        return !answer.isCancelled();
    }

    const CUndoForcer m_recording; // for the option Undo
    const bool m_isRound;
    ZrDbAssocFilletDataInterface* m_module; // that makes the corner follow its curves; null: it stays
    bool m_isMultiple = false;
    // Corners and changed settings since the command began, less those taken back; it bounds the
    // option Undo.
    int m_steps = 0;
};
} // namespace

void filletCmd()
{
    CornerCommand(true).run();
}

// data must live until run returns, since CornerCommand keeps the bare pointer. With null this is
// a plain fillet.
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
    // Replaces what was set before without deleting it; null turns the recognition of following
    // arcs off.
    followingArcs = utilities;
}
