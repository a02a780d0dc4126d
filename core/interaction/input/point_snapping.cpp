// Where a point of the pointer goes: to what is drawn, as the user has chosen, or has typed for one point.
#include "application/alerts.h"
#include "application/messages.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "coordinates/CDig.h"
#include "cursor/SnapMarker.h"
#include "database/custom_snaps.h"
#include "database/local_points.h"
#include "database/ZrDbAppSystemVariables.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/DocumentCommands.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dynamicinput/CZrDynInput.h"
#include "geometry/curves3d.h"
#include "input/message_names.h"
#include "input/private/PointRequest.h"
#include "requests/DocumentInput.h"
#include "requests/DrawingView.h"
#include "requests/InputRequestRecord.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "snapping/DizuDive.h"
#include "snapping/mode_words.h"
#include "snapping/object_snap.h"
#include "snapping/SnapCycle.h"
#include "snapping/TrackingPoints.h"
#include "snapping/waiting_snaps.h"
#include "throat/CCmdThroat.h"
#include "throat/exported_lookup.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

bool PointRequest::overrideSnap()
{
    const std::optional<SnapChoice> choice = snapModesIn(tbfr);
    if (!choice)
        return false;
    if (has(InputControl::NoObjectSnap)) {
        if (namesCommand(tbfr)) // INTERSECT isn't meant as a snap there
            return false;
        m_input.badinput(rcCoreMsg(Message::NoSnapsHere), true);
        return true; // the question comes again
    }
    m_level.snapOverride = choice->modes;
    m_level.customOverrides = choice->custom;
    if (const wchar_t* const preposition = prepositionAfterSnap(*choice))
        prompt2(preposition);
    return true;
}

// Where a line is touched depends on where it comes from.
static constexpr int needBase = SnapMode::Perpendicular | SnapMode::Tangent;

// The last point is one of the command before: nobody sees it, or thinks of it.
bool PointRequest::isSeenFromNowhere() const
{
    constexpr unsigned hasBase =
        InputControl::FromLastPoint | InputControl::RubberBand | InputControl::ApplyOrtho;
    const std::optional<ZrGePoint3d>& before = documentCommands()->placeBefore;
    return !has(hasBase) && !m_level.offsetBase && !m_level.hasReference && before &&
           before->isEqualTo(inWorld(lastPoint()));
}

// Who names such a snap may mean that point: scripts do.
void PointRequest::tellFromWhereItIsSeen() const
{
    if (!(osnpoint.type & needBase) || osnpoint.deferred || !isSeenFromNowhere() || !muttering())
        return;
    const UserPoint last = inUserSystem(lastPoint());
    say(Message::SeenFromLastPoint, last.x, last.y);
}

bool PointRequest::runsSnaps() const
{
    const ZrDragger* const drag = curDragger();
    return !has(InputControl::NoObjectSnap | InputControl::NoRunningSnap) &&
           (!drag || drag->isSnappingEnabled());
}

// To a place that the user has named for it, and to those chosen for all points if OSNAPCOORD lets them.
bool PointRequest::snapsTyped() const
{
    return !m_isFixed && (m_level.snapOverride >= 0 || !(m_packet.resultBits & InputResult::Typed));
}

int PointRequest::snapMode() const
{
    if (has(InputControl::NoObjectSnap))
        return 0;
    const int chosen = zrdbHostApplicationServices()->applicationVariables()->osmode();
    static const int& isOverruled = *static_cast<const int*>(sysvarMemory(L"OSNAPOVERRIDE"));
    if (isOverruled) // a key that is held down switches them on
        return chosen & SnapMode::All;
    if (m_level.snapOverride >= 0)
        return m_level.snapOverride;
    return !runsSnaps() || (chosen & SnapMode::SwitchedOff) ? 0 : chosen & SnapMode::All;
}

// False: the user asked for a place that isn't there.
bool PointRequest::snap(std::optional<SnapPicture>& shown)
{
    osnpoint.raw = m_point;
    osnpoint.deferred = false;
    SnapMarker& marker = *currentSnapMarker();
    DizuDive& snaps = GetDocGlobals()->part<DizuDive>();
    if ((m_isTyped && !snapsTyped()) || (dragret && !snaps.smartsnapOK(m_point.data()))) {
        marker.clear();
        return true;
    }
    const bool isAsked = m_level.snapOverride >= 0;
    int mode = snapMode();
    if (mode && !isAsked && (osnpoint.deferral & OnlyNamedMayWait))
        mode |= SnapMode::BasePointKnown;
    workingOsmodes = isAsked       ? m_level.customOverrides
                     : runsSnaps() ? zrdbCustomOsnapManager()->activeOsnapModes()
                                   : ZrDbCustomOsnapManager::Modes();
    if (!isPreview())
        m_level.snapOverride = -1;
    snaps.ClearCtl(DizuDiveControl::GaveUp);
    const bool mayWait = (osnpoint.deferral & needBase) && !(mode & SnapMode::BasePointKnown);
    const bool isMeant = isAsked || mayWait || !isSeenFromNowhere();
    const bool isFound = snapToObject(isMeant ? mode : mode & ~needBase);
    if (snaps.control() & DizuDiveControl::GaveUp)
        return true;
    SnapPicture picture;
    picture.pointer = inWorld(m_document.pointerPoint);
    if (isFound) {
        picture.snapMode = static_cast<int>(osnpoint.type) & (SnapMode::All | SnapMode::Custom);
        picture.custom = snaps.CustomOsnapMode();
        picture.isOpen = osnpoint.deferred;
        picture.place = inWorld(LocalPoint::ofNumbers(m_point));
    }
    const bool isTraced = digsample && getSysVarInt(L"TABMODE"); // the paper shows where it lies
    const bool isOnWay = !m_isTyped && !isTraced && followWays(mode, isFound, isAsked, picture);
    if (!isFound && !isOnWay && isAsked && (mode || !workingOsmodes.empty()) && !isPreview()) {
        marker.clear();
        if (askOtherToCross(mode))
            return false;
        m_input.badinput(
            ZrString::format(rcCoreMsg(Message::NothingToSnapTo), snapNamesOf({mode, workingOsmodes})), true);
        nvalid = 1;
        return false;
    }
    if (isPreview()) {
        shown = std::move(picture);
    } else {
        if (isFound && isAsked)
            tellFromWhereItIsSeen();
        const DrawingView* const view = currentWindow();
        if (isFound && view && view->isFinger())
            marker.linger(std::move(picture));
        else
            marker.clear();
        currentSnapCycle()->end();
    }
    return true;
}

// Who has moved the point says whether the place that was found is still marked.
void PointRequest::showSnap(SnapPicture picture)
{
    ZrEdImpInputPointManager& watchers = *currentInputPointManager();
    picture.words = watchers.pointInfo().tooltip;
    if (watchers.filterPoint() && !watchers.filterShowsSnap() && picture.ways.empty())
        picture.snapMode = 0;
    if (const ZrGePoint3d* const moved = watchers.filterPoint();
        moved && picture.ways.size() == 1 && picture.ways[0].curve->isOn(*moved))
        picture.place = *moved; // the tip tells how far it is
    currentSnapMarker()->show(std::move(picture));
    if (CZrDynInput* const boxes = getPointerInputManager())
        fromBase([boxes] { boxes->refresh(); });
}

// A place on an object counts more than grid and ortho, so the search begins at the pointer itself, or where
// the user has typed.
bool PointRequest::snapToObject(int mode)
{
    currentInputPointManager()->pointInfo().osnapMask = mode;
    ZrGePoint3d place = m_isTyped ? m_point : m_document.pointerPoint.numbers();
    ie_item first;
    first.entity = m_level.firstToCross;
    const bool isSecond = !first.entity.isNull();
    if ((!mode && workingOsmodes.empty()) ||
        !osnap(&m_expression, mode, place.data(), 0, nullptr, &first, isSecond, nullptr,
               GetRegenGlobals()->getRestoreUCS() && !GetDocGlobals()->part<DizuDive>().mayGoBelow(),
               false)) {
        if (!isPreview())
            m_level.firstToCross = isSecond ? ZrDbObjectId() : first.entity;
        return false;
    }
    if (!isPreview())
        m_level.firstToCross = {};
    m_point = m_document.tentativePoint.numbers() = place;
    constexpr int polar = 0x8; // of DIZUDIVE
    if (!isPreview() && (getSysVarInt(L"DIZUDIVE") & polar))
        GetDocGlobals()->part<DizuDive>().adraft_relative(static_cast<int>(osnpoint.type), place.data());
    return true;
}

// Only one object lies where a crossing was asked for: the user shows the other one.
bool PointRequest::askOtherToCross(int mode)
{
    if (m_level.firstToCross.isNull())
        return false;
    m_level.snapOverride = mode;
    prompt2(rcCoreMsg(Message::And));
    return true;
}

// A place on an object counts, unless it is away from the pointer, or two ways cross nearer to it. Where the
// user has asked for a kind of place, only ways of that kind do.
bool PointRequest::followWays(int mode, bool isFound, bool isAsked, SnapPicture& picture)
{
    TrackingPoints& tracking = *currentTrackingPoints();
    TrackingPoints::Sample sample;
    sample.pointer = inWorld(LocalPoint::ofNumbers(isFound ? m_document.pointerPoint.numbers() : m_point));
    sample.modes = mode;
    sample.isAsked = isAsked;
    sample.isOrtho = runsOrtho();
    if (m_document.orthoApplies)
        sample.base = inWorld(LocalPoint::ofNumbers(m_lastPoint));
    if (isFound) {
        sample.snapMode = static_cast<int>(osnpoint.type) & SnapMode::All;
        sample.place = inWorld(LocalPoint::ofNumbers(m_point));
        sample.isOpen = osnpoint.deferred;
        sample.entity = osnpoint.entity;
        if (osnpoint.savedKind == 1)
            sample.edge = inWorld(LocalVector::ofNumbers(osnpoint.savedEnd - osnpoint.savedStart));
    }
    if (dragret)
        tracking.see(sample);
    picture.crosses = tracking.places();
    picture.centres = GetDocGlobals()->part<DizuDive>().centres();
    if (currentSnapCycle()->isRunning() || has(InputControl::NoObjectSnap) ||
        GetDocGlobals()->part<DizuDive>().isAngleOverRide())
        return false;
    const auto tracked = tracking.track(sample);
    picture.ways = tracking.followed();
    if (!tracked)
        return false;
    picture.snapMode = tracked->crossing;
    picture.place = tracked->point;
    InputPointEvent& shown = currentInputPointManager()->pointInfo();
    for (const TrackingPoints::Way& way : tracked->ways) {
        shown.history |= way.mode ? PointHistory::ObjectTracked : PointHistory::PolarTracked;
        shown.alignmentPaths.append(way.curve.get());
    }
    if (sample.isOrtho && tracked->ways.size() == 1 && !tracked->crossing)
        return true; // ortho has moved the point already
    cvwtl(tracked->point.data(), m_point.data());
    m_document.tentativePoint.numbers() = m_point;
    m_expression = pacqOpVec(m_point.data());
    return true;
}
