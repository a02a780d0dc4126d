// How an answer becomes a point: typed, picked, or put together from the coordinates of several.
#include <cmath>
#include <cwchar>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "coordinates/CDig.h"
#include "cursor/SnapMarker.h"
#include "cursor/ZrCursor.h"
#include "database/local_points.h"
#include "database/ZrDbHeader.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "dynamicinput/CZrDynInput.h"
#include "input/message_names.h"
#include "input/points_show_things.h"
#include "input/private/PointRequest.h"
#include "input/private/PointText.h"
#include "input/snap_data.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "requests/keyword_text.h"
#include "requests/last_point.h"
#include "requests/meant_places.h"
#include "requests/pointer_questions.h"
#include "requests/prompts.h"
#include "requests/typed_directions.h"
#include "requests/typed_sizes.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/resbuf.h"
#include "settings/preference_block.h"
#include "snapping/DizuDive.h"
#include "snapping/grid_and_ortho.h"
#include "snapping/TrackingPoints.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "variables/typed_distance.h"
#include "viewaids/blips.h"
#include "viewports/ZrViewport.h"

using namespace PointFilter;

namespace
{

// The height is dropped because the limits are compared in X and Y alone. A variable that can't be
// read gives a default point.
ZrGePoint3d pointVariable(const wchar_t* name)
{
    resbuf value{};
    if (zredGetVar(name, &value) != ListStatus::Normal)
        return {};
    return {value.value.pointValue[0], value.value.pointValue[1], 0};
}

// "E" alone is rather meant for another command than for the east, unless the drawing shows bearings.
bool canBeDirection(const wchar_t* text)
{
    constexpr int surveyors = 4;
    return std::wcspbrk(text, L"0123456789") || getSysVarInt(L"AUNITS") == surveyors;
}

} // namespace

// Without a header, or with the limits check switched off for the space in use, every point
// passes. The given point is local and has to become a world point before it is compared.
bool IsPointWithinLimits(const double* local)
{
    const ZrDbHeader* const header = activeHeader();
    if (!header || !(workingInPaperSpace() ? header->plimcheck() : header->limcheck()))
        return true;
    double point[3];
    cvltw(local, point);
    const ZrGePoint3d min = pointVariable(L"LIMMIN"), max = pointVariable(L"LIMMAX");
    // The tolerance grows with the size of the limits, so rounding doesn't refuse a point on the
    // edge. Limits from 0,0 to 12,9 give 21 * 1e-7 = 0.0000021.
    const double tolerance = std::abs(max.x - min.x + max.y - min.y) * 1e-7;
    return point[0] >= min.x - tolerance && point[0] <= max.x + tolerance && point[1] >= min.y - tolerance &&
           point[1] <= max.y + tolerance;
}

// Where "@" counts from another point, this is the last one meanwhile.
void PointRequest::fromBase(const std::function<void()>& step)
{
    if (!m_level.offsetBase)
        return step();
    // The step may wait for the user, who can change to another document meanwhile. The former
    // last point is put back only while this request's throat is still the active one.
    const KeptPoint last(lastPoint());
    setLastPoint(m_level.offsetBase->now());
    step();
    if (GetActiveCmdThroat() == &m_throat)
        setLastPoint(last.now());
}

// False doesn't mean failure: the item may be a keyword or a modifier, and then it stays in tbfr
// with nvalid at 1 for modify() and status().
bool PointRequest::read()
{
    bool isPoint = false;
    fromBase([&] { isPoint = readItem(); });
    return isPoint;
}

bool PointRequest::readItem()
{
    // endedWithTab() looks at this, so a Tab left from the round before would turn the next answer
    // into a mere preview.
    m_document.end = InputEnd::Neutral;
    m_lastPoint = lastInputPoint();
    m_packet.resultBits &= ~InputResult::Relative;
    m_isTyped = m_isFixed = false;
    m_document.orthoApplies = has(InputControl::ApplyOrtho);
    currentInputPointManager()->beginPoint();
    if (ZrCursor* const cursor = currentCursor())
        cursor->setSnapsToObjects(snapMode() != 0);
    // Kept before the wait, since the user may change the coordinate system during egetdat().
    // hasLeft() then tells whether the numbers must be told anew.
    const KeptPoint given(LocalPoint(m_level.point[0], m_level.point[1], m_level.point[2]));
    m_input.egetdat(&m_packet);
    // This comes before anything else after the wait: what follows works on the state of the
    // active document, which is another one now.
    if (GetActiveCmdThroat() != &m_throat)
        return false;
    if (given.hasLeft())
        goOnFrom(given);
    // A preview has no text to read, so it leaves before nvalid is set.
    if (isPreview())
        return takePointerPoint();
    osnpoint.deferred = false; // what the pointer rests on counts for a click alone
    // From here on the item counts as unread text. takePointerPoint() and readText() set nvalid to
    // 0 once they have made a point of it.
    nvalid = 1;
    if (cancel())
        return false;
    // A lone line feed stands for the pointer's own point; other text goes to readText(), and
    // empty text is no point.
    if (std::wcscmp(tbfr, L"\n") == 0)
        return takePointerPoint();
    return *tbfr && readText(tbfr);
}

// The user works in a viewport with another system now. What he has given stays where it is.
void PointRequest::goOnFrom(const KeptPoint& given)
{
    // The same last point has other numbers in the new system, so the numbers and the expression
    // built from them are renewed together.
    m_lastPoint = lastInputPoint();
    m_data.lastPointExpr = pacqOpVec(m_lastPoint.data());
    std::copy_n(given.now().numbers().data(), 3, m_level.point);
    // Compared with a request that has collected nothing yet, which has no given bits in space and
    // only Z in the plane. If coordinates were already given, the system they were counted in is
    // remembered. Only the first change stores it, as the first coordinates belong to that one.
    if (const bool isTakenApart = (m_level.filterWord & allGiven) != (is3d() ? 0 : zGiven);
        isTakenApart && !m_level.system)
        m_level.system = std::make_shared<ZrDbUcsPlane>(given.plane());
}

// Turns local numbers into those of the system in which single coordinates are collected: the
// remembered one after a change of system, else the user's. localOf() is the way back, and both
// must choose the same system.
ZrGePoint3d PointRequest::counted(const ZrGePoint3d& local) const
{
    const LocalPoint point = LocalPoint::ofNumbers(local);
    return m_level.system ? m_level.system->toWorld().inverse() * inWorld(point)
                          : inUserSystem(point).numbers();
}

ZrGePoint3d PointRequest::localOf(const ZrGePoint3d& counted) const
{
    return (m_level.system ? LocalPoint::fromWorld(m_level.system->toWorld() * counted)
                           : inUsersPlane(UserPoint::ofNumbers(counted)))
        .numbers();
}

// Where the user's system turns, the same place of the picture is another point.
void PointRequest::followFace()
{
    // A preview is worked out anew only after the pointer has moved. When SetTrackedUCS() reports
    // no change, the tracked point still holds; otherwise the last point and the pointer's point
    // must both be taken again in the new system.
    if (!followsFaces() || !m_input.GetDUCSMode() || (isPreview() && !m_input.hasPointerMoved()) ||
        !m_input.SetTrackedUCS(m_document.pointerPoint.numbers().data(), snapMode()))
        return;
    m_lastPoint = lastInputPoint();
    trackPointer();
}

// Where nothing was snapped to, a click on a bent face or a thick object means the place that is seen there.
void PointRequest::liftToFace()
{
    // The filter word equals allAsked only for a request in space without filters, so requests in
    // the plane and points put together from parts are never lifted.
    if (!followsFaces() || m_isFixed || m_level.filterWord != allAsked || PointsShowThings::isSo() ||
        !isClickedFreely() || !m_input.GetDUCSMode())
        return;
    if (const CZrDynInput* const boxes = getPointerInputManager(); boxes && boxes->hasConstraints())
        return; // what they hold is meant in the system in which it was typed
    const auto place = CZrGetUserInput::placeToLiftTo(m_document.pointerPoint.numbers());
    if (!place)
        return;
    // A preview only moves the point. A real answer takes the working plane along, which can
    // change the numbers of the last point too.
    if (!isPreview()) {
        m_input.liftPlaneTo(*place);
        m_lastPoint = lastInputPoint();
    }
    // Converted after the plane was lifted, because local numbers depend on the system that holds
    // at this moment.
    cvwtl(place->data(), m_point.data());
    m_expression = pacqOpVec(m_point.data());
}

// What this snaps to shows only what isn't typed: neither an angle such as "<45", nor what the boxes at the
// pointer hold.
void PointRequest::keepToTyped()
{
    // A typed point already says what is meant, so neither the held angle nor the boxes may move
    // it.
    if (m_isTyped)
        return;
    const ZrGePoint3d before = m_point;
    // orthsnap() leaves its result in tentativePoint, from where it is fetched. The boxes come
    // afterwards and have the last word over the held angle.
    if (GetDocGlobals()->part<DizuDive>().isAngleOverRide()) {
        orthsnap(m_lastPoint.data(), m_point.data(), false);
        m_point = m_document.tentativePoint.numbers();
    }
    // With an offset base in use, what the boxes hold has to be measured from that base, just like
    // typed text.
    if (CZrDynInput* const boxes = getPointerInputManager())
        fromBase([&] { boxes->applyConstraints(m_point.data()); });
    if (m_point == before)
        return;
    // The pointer's record and the expression follow the moved point, so that later steps don't go
    // on with the place before the constraints.
    m_document.tentativePoint.numbers() = m_point;
    m_expression = pacqOpVec(m_point.data());
    osnpoint.deferred = false;
}

// As if it were typed now.
bool PointRequest::takeHeldAnswer()
{
    // Only a request that accepts any text can get one here, and a typed point has already used up
    // the answer. On true, run() changes its result from a point to text.
    const CZrDynInput* const boxes =
        m_isTyped || !has(InputControl::ArbitraryText) ? nullptr : getPointerInputManager();
    const ZrString answer = boxes ? boxes->heldAnswer() : ZrString();
    if (answer.empty())
        return false;
    m_input.setInput(answer);
    nvalid = 1;
    return true;
}

bool PointRequest::takePointerPoint()
{
    // Must come first, for it may track the pointer again and thereby replace the tentative point
    // that is read below.
    followFace();
    constexpr int movedByOrtho = 3;
    m_point = m_document.tentativePoint.numbers();
    m_expression = pacqOpVec(m_point.data());
    // The expression keeps how the point came about: the raw pointer point, the last point and the
    // direction between them. From 0,0 to 0,5 the angle is atan2(5, 0), a quarter turn.
    if (m_document.trackingLevel == movedByOrtho) {
        const ZrGeVector3d way = m_point - m_lastPoint;
        m_expression = pacqOpOrtho(pacqOpVec(m_document.pointerPoint.numbers().data()),
                                   pacqOpVec(m_lastPoint.data()), std::atan2(way.y, way.x));
    }
    osnpoint.flags |= PointEntry::New;
    osnpoint.raw = osnpoint.point.numbers() = m_point;
    nvalid = 0;
    return true;
}

bool PointRequest::readText(const wchar_t* text)
{
    // Relative input needs an expression for the last point; where none was kept, its plain
    // numbers serve.
    if (!m_data.lastPointExpr)
        m_data.lastPointExpr = pacqOpVec(m_lastPoint.data());
    // With an offset base, m_lastPoint is that base, while the kept expression still belongs to
    // the real last point. So the base goes in by its numbers.
    PointText typed(text, is3d(), m_lastPoint,
                    m_level.offsetBase ? pacqOpVec(m_lastPoint.data()) : m_data.lastPointExpr);
    const auto point = typed.read();
    if (!point && NumbersAreDirections::isSo() && *text != L'@' && canBeDirection(text) && !isKeyword(text)) {
        // "45" is read again as "@1<45", a point one unit away in that direction. The added "@"
        // fails the test above, so this can't call itself a second time. The inner call has done
        // all the recording, hence the direct return.
        const bool isAngle = readText((L"@1<" + ZrString(text)).c_str());
        if (isAngle)
            NumbersAreDirections::note();
        return isAngle;
    }
    // readDirectDistance() sets m_point and m_expression itself, which is why they are copied from
    // the typed text only where that gave a point.
    if (!point && !readDirectDistance(text))
        return false;
    if (point) {
        m_point = *point;
        m_expression = typed.expression();
    }
    osnpoint.flags |= PointEntry::New;
    if (typed.hasZ())
        m_packet.resultBits |= InputResult::HasZ;
    if (typed.isRelative()) {
        m_packet.resultBits |= InputResult::Relative;
        osnpoint.flags |= typed.isPolar() ? PointEntry::RelativePolar : PointEntry::RelativeCartesian;
        osnpoint.relative = {typed.typed().x, typed.typed().y};
        osnpoint.distance = typed.distance();
        osnpoint.angle = typed.angle();
    }
    // False leaves nvalid at 1, so the text isn't taken as a point. The flag stays up until run()
    // has fetched the status, and is lowered there.
    if (!has(InputControl::NoLimitsCheck) && !IsPointWithinLimits(m_point.data())) {
        m_document.outsideLimits = true;
        return false;
    }
    recordTyped();
    nvalid = 0;
    return true;
}

// Asked before a number or a direction is taken from the text, so that a keyword such as "2" wins
// over a distance of 2. Without MatchKeywords nothing counts as a keyword.
bool PointRequest::isKeyword(const wchar_t* text)
{
    short count = 0;
    ZrString candidates;
    return has(InputControl::MatchKeywords) &&
           matchKeyword(text, m_packet.keywordList, false, count, candidates);
}

bool PointRequest::isNumberAnswer() const
{
    // The extended bits mean something only where HasExtended says so; otherwise they are read as
    // 0.
    const unsigned wishes = has(InputControl::HasExtended) ? m_packet.extendedBits : 0;
    const bool isText = wishes & InputExtended::OfApplication && has(InputControl::ArbitraryText);
    const bool isLed = GetDocGlobals()->part<DizuDive>().isAngleOverRide(), // by "<0", and goes so far there
        isSize = wishes & InputExtended::NumberIsAnswer && !isLed;
    // NumberIsDistance overrules every other reason. Where this gives true, readDirectDistance()
    // leaves the number alone and it remains text.
    return !(wishes & InputExtended::NumberIsDistance) && (isText || isSize || PointsShowThings::isSo());
}

// A bare number goes from the last point to where the pointer is, or along the path that it follows.
bool PointRequest::readDirectDistance(const wchar_t* text)
{
    constexpr double leastWay = 1e-6; // of the view's height
    double distance = 0;
    // With one coordinate missing, the number isn't a distance but that coordinate; refusing it
    // here lets modify() hand it to takeMissingCoordinate().
    if (missingCoordinate() >= 0 || isNumberAnswer() || isKeyword(text) || !scanDistance(text, &distance))
        return false;
    // Inside another request, or after an offset or reference point, the number is measured from
    // that place and can't be the size that is being dragged.
    const bool isFromElsewhere = calldepth > 0 || m_level.offsetBase || m_level.hasReference;
    if (NumbersAreSizes::areSo() && !isFromElsewhere)
        return takeSize(distance);
    const DizuDive& snaps = GetDocGlobals()->part<DizuDive>();
    if (snaps.isAngleOverRide()) { // typed as well: it counts, wherever the pointer rests
        // The angle is turned into a direction of length 1 in the user's system and then made
        // local. Held at 30 degrees, a distance of 10 goes about 8.66 along X and 5 along Y.
        ZrGeVector3d way(std::cos(snaps.OverRideAng()), std::sin(snaps.OverRideAng()), 0);
        cvutlv(way.data(), way.data());
        m_point = m_lastPoint + way * distance;
        return takeDistance();
    }
    if (m_document.tentativeIsTyped) // ahead, before anybody looked where the pointer is now
        trackPointer();
    // A tracking path that the pointer follows goes before the straight way from the last point.
    // It works in world coordinates, so the place must be made local again.
    if (const auto place =
            currentTrackingPoints()->placeAlong(inWorld(m_document.tentativePoint), distance)) {
        cvwtl(place->data(), m_point.data());
    } else {
        const ZrViewport* viewport = GetCurVP();
        // Measured by the view, so that it means the same on screen at any zoom: a view 1000 high
        // gives 0.001. Without a viewport it is 0, and the test below gives up.
        const double shortest = viewport ? leastWay * viewport->settings().view.height : 0;
        // What the pointer snaps to may lie askew, or be the last point itself: then the pointer alone
        // counts.
        if (runsOrtho() || m_document.tentativePoint.numbers().distanceTo(m_lastPoint) <= shortest)
            trackPointer();
        ZrGeVector3d way = m_document.tentativePoint.numbers() - m_lastPoint;
        // Unless a height is really meant, the distance is laid off flat; otherwise a higher snap
        // point would shorten the way in the plane.
        if (!saysHeight())
            way.z = 0;
        // Too short a way gives no direction, and the division below would blow it up. The text
        // then goes on to modify().
        if (!viewport || way.length() <= shortest)
            return false;
        // The way is stretched to the typed length: a way of 3,4 is 5 long, so a distance of 10
        // doubles it to 6,8.
        m_point = m_lastPoint + way * (distance / way.length());
    }
    return takeDistance();
}

// The number is handed over through NumbersAreSizes::note(), and the point is merely where the
// pointer is. If note() refuses, the text isn't used up.
bool PointRequest::takeSize(double size)
{
    if (!NumbersAreSizes::note(size))
        return false;
    if (m_document.tentativeIsTyped)
        trackPointer();
    m_point = m_document.tentativePoint.numbers();
    return takeDistance();
}

bool PointRequest::takeDistance()
{
    currentInputPointManager()->pointInfo().history |= PointHistory::Distance;
    // The expression holds only the finished numbers, not the distance or the direction they came
    // from.
    m_expression = pacqOpVec(m_point.data());
    return true;
}

// Without what it snaps to on objects.
void PointRequest::trackPointer()
{
    // Callers read tentativePoint right after this. The level is cleared first, since a 3 left
    // over would make takePointerPoint() build an ortho expression.
    m_document.trackingLevel = 0;
    ptrack(&m_packet, 2);
}

bool PointRequest::runsOrtho() const
{
    return m_document.orthoApplies && getSysVarInt(L"ORTHOMODE");
}

void PointRequest::recordTyped()
{
    enum { Never = 0, Always = 1, ByHand = 2 };
    m_isTyped = true;
    // The tentative point now holds typed numbers instead of the pointer's place. The flag below
    // says so, and readDirectDistance() and takeSize() track the pointer again when they see it.
    m_document.tentativePoint.numbers() = m_point;
    m_document.tentativeIsTyped = true;
    m_document.typedHasHeight = m_packet.resultBits & InputResult::HasZ;
    m_document.typedByProgram = GetDocGlobals()->programInput() == ProgramInput::Supplies;
    InputPointEvent& shown = currentInputPointManager()->pointInfo();
    shown.history |= PointHistory::Typed;
    cvltw(m_point.data(), shown.rawPoint.data());
    osnpoint.point.numbers() = m_point;
    // With 1 the result bit is always set. With 2 it is set for input that a program supplies, and
    // for the user's own answers while no script host is there. Other values leave it off.
    const int keepsTyped = prefs().OSNAPCOORD;
    if (keepsTyped == Always || (keepsTyped == ByHand && // a program means what it says
                                 (m_document.typedByProgram || (activity().userAnswers() && !scriptHost()))))
        m_packet.resultBits |= InputResult::Typed;
}

void PointRequest::forgetFilter()
{
    // The low three bits tell which of X, Y and Z the next point supplies, the three from
    // givenShift on which are there already. In space it starts at 7; in the plane at 0x43, with Z
    // counted as given so that nobody is asked for it.
    m_level.filterWord = is3d() ? allAsked : planeAsked | zGiven;
}

// Who watches the pointer may move the point, or refuse it.
bool PointRequest::passWatchers()
{
    constexpr int firstFilteredCoordinate = 0x10000;
    ZrEdImpInputPointManager& watchers = *currentInputPointManager();
    InputPointEvent& shown = watchers.pointInfo();
    cvltw(m_point.data(), shown.computedPoint.data());
    shown.pointComputed = true;
    // X, Y and Z given become 0x10000, 0x20000 and 0x40000 in the history. In the plane Z is
    // masked out, for it was never given by the user.
    const int given = m_level.filterWord >> givenShift & (is3d() ? allAsked : planeAsked);
    shown.history |= given * firstFilteredCoordinate;
    if (watchers.forcedPickCount() && !m_isTyped)
        objectsAreWantedAt.tell(m_point, shown.pickedEntities);
    // True is a refusal: accept() fails, and run() reads the next item. A negative override is
    // passed as 0.
    if (watchers.sendIPNotification(std::max(0, m_level.snapOverride))) {
        nvalid = 1;
        return false;
    }
    // Watchers work in world coordinates, so a moved point is converted back; null means that none
    // moved it.
    if (const ZrGePoint3d* moved = watchers.filterPoint())
        cvwtl(moved->data(), m_point.data());
    return true;
}

// True: the point is complete, or at least good as a preview.
bool PointRequest::accept()
{
    std::optional<SnapPicture> picture;
    // The order matters: snapping chooses the point, the face and the typed constraints correct
    // it, and the watchers see the outcome. The marker is shown only after they have agreed.
    if (!snap(picture))
        return false;
    liftToFace();
    keepToTyped();
    if (!passWatchers())
        return false;
    if (picture)
        showSnap(std::move(*picture));
    const short asked = m_level.filterWord & allAsked;
    // Coordinates are mixed in the system they were counted in, not in local numbers. With X
    // asked, 1,2,3 given and a new point 7,8,9, the result is 7,2,3.
    ZrGePoint3d given = counted({m_level.point[0], m_level.point[1], m_level.point[2]});
    const ZrGePoint3d point = counted(m_point);
    for (int i = 0; i < 3; ++i)
        if (asked & 1 << i)
            given[i] = point[i];
    // In the plane Z is never asked for, so it comes from the newest point.
    if (!is3d())
        given.z = point.z;
    std::copy_n(localOf(given).data(), 3, m_level.point);
    // A preview ends before the filter word and the expression change, so the real answer still
    // finds the same coordinates asked for.
    if (isPreview()) {
        if (ZrCursor* const cursor = currentCursor())
            cursor->leadBandTo({m_level.point[0], m_level.point[1], m_level.point[2]});
        return true;
    }

    m_packet.pointExpr = pacqOpFilter(m_packet.pointExpr, asked, m_expression);
    // What was asked becomes given: after ".xy" in space, 3 turns into 0x30. Only 0x70 is
    // complete.
    m_level.filterWord = static_cast<short>((m_level.filterWord & ~allAsked) | asked << givenShift);
    GetDocGlobals()->part<DizuDive>().SetAngleOverRide(false);
    if (m_level.filterWord != allGiven)
        return askMissingCoordinates();
    recordSnapData(m_packet.pointExpr);
    becomeLastPoint();
    DisplayBlip({m_level.point[0], m_level.point[1], m_level.point[2]});
    return true;
}

bool PointRequest::askMissingCoordinates()
{
    // All that is left is asked for at once. After ".xy" in space, 0x30 leaves Z, and the word
    // becomes 0x34, for which missingCoordinate() returns 2. The false result sends run() back to
    // reading.
    const int missing = ~(m_level.filterWord >> givenShift) & allAsked;
    m_level.filterWord |= static_cast<short>(missing);
    ZrString names;
    for (int i = 0; i < 3; ++i)
        if (missing & 1 << i)
            names += static_cast<wchar_t>(L'X' + i);
    prompt2(ZrString::format(rcCoreMsg(Message::NeedCoordinates), names));
    return false;
}

void PointRequest::becomeLastPoint()
{
    m_document.lastPointSource = m_isTyped                                   ? PointSource::Keyboard
                                 : m_packet.resultBits & InputResult::Touch  ? PointSource::Touch
                                 : m_packet.resultBits & InputResult::Stylus ? PointSource::Stylus
                                                                             : PointSource::Other;
    // The snap record gets the complete point even with KeepLastPoint; only the last point and its
    // expression stay as they were.
    osnpoint.point.numbers().set(m_level.point[0], m_level.point[1], m_level.point[2]);
    if (has(InputControl::KeepLastPoint))
        return;
    setLastPoint(osnpoint.point);
    // Number and expression change together, because readText() uses both for "@".
    m_data.lastPointExpr = m_packet.pointExpr;
}
