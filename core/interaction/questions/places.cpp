// Points, lengths and angles: what the pointer can show.
#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>

#include "application/alerts.h"
#include "application/pointer_position.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_numbers.h"
#include "database/ZrDbEntity.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "jigs/entity_drag.h"
#include "jigs/line_jig.h"
#include "jigs/ZrCornerDDJig.h"
#include "jigs/ZrValueDDJig.h"
#include "questions/directed_length.h"
#include "questions/message_names.h"
#include "questions/private/asking.h"
#include "questions/Reading.h"
#include "requests/last_point.h"
#include "requests/meant_places.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "snapping/DizuDive.h"
#include "transients/ShownMeanwhile.h"
#include "variables/system_variables.h"
#include "variables/typed_distance.h"
#include "variables/value_text.h"
#include "viewports/command_plane.h"

// Any kind that is not one of the two multipliers counts as a length in drawing units, one
// measured between points among them.
static LengthUnit unitOf(const MeasuredDistance& length)
{
    return length.kind == MeasuredDistance::Multiplier        ? LengthUnit::Times
           : length.kind == MeasuredDistance::PaperMultiplier ? LengthUnit::TimesOnPaper
                                                              : LengthUnit::Drawing;
}

// Tries a multiplier first, then a distance, then a plain number. Only the multiplier brings a
// kind of its own; the other two fill just the value. If none fits, factor and unit keep what they
// held.
bool readFactor(const ZrString& typed, double& factor, LengthUnit& unit)
{
    MeasuredDistance read;
    if (const auto multiplier = readMultiplier(typed))
        read = *multiplier;
    else if (!scanDistance(typed, &read.value) && !scanrval(typed, &read.value, true))
        return false;
    factor = read.value;
    unit = unitOf(read);
    return true;
}

namespace
{
// Without a start there is no plane to stay in. With one, isElsewhere outweighs leavesPlane: if
// both are set, the point stays in the plane.
bool staysInPlane(const PointWishes& wishes)
{
    return wishes.from && (wishes.isElsewhere || !wishes.leavesPlane);
}

// The same wishes as baseControlOf and readPoint read, but in the bits of a jig: Enter is accepted
// unless an answer is needed, and angles out of the plane are shut off where staysInPlane says so.
int bandControls(const PointWishes& wishes)
{
    int controls = ZrEdJig::OrthoApplies | ZrEdJig::TakesZ;
    if (!wishes.isNeeded)
        controls |= ZrEdJig::AcceptsEnter;
    if (staysInPlane(wishes))
        controls |= ZrEdJig::NoZAngles;
    return controls;
}

// A jig reports Unchanged as a status of its own. Here it becomes Value, so that callers test for
// one status only; all others pass as they are.
int withoutMoving(int status)
{
    return status == ZrEdJig::Unchanged ? UDStatus::Value : status;
}

// Jigs answer in the world, while callers hold local numbers. On any status but Value the point is
// left alone.
int takeWorld(int status, const ZrGePoint3d& world, ZrGePoint3d& point)
{
    if (status == UDStatus::Value)
        cvwtl(world.data(), point.data());
    return status;
}

// The wish moved counts only together with a preview: without one, read is called directly and
// moved is never looked at.
template <class Wishes> int readWithPreview(const std::function<int()>& read, const Wishes& wishes)
{
    return !wishes.preview ? read()
           : wishes.moved  ? askWithMovedPreview(read, wishes.preview, wishes.moved)
                           : askWithPreview(read, wishes.preview);
}

// The start must be in world coordinates here. Sizes other than the two for corners share the jig
// that draws a line.
std::unique_ptr<ZrPointDDJig> jigWithSizes(const ZrGePoint3d& from, PointSizes sizes)
{
    switch (sizes) {
    case PointSizes::SidesToCorner: return std::make_unique<ZrCornerDDJig>(from, ZrCornerDDJig::From::Corner);
    case PointSizes::SidesFromCentre:
        return std::make_unique<ZrCornerDDJig>(from, ZrCornerDDJig::From::Centre);
    default: return std::make_unique<ZrPointDDJig>(from, ZrPointDDJig::Line, true);
    }
}

// Needs wishes.from, which is dereferenced unchecked; readPoint comes here only when it is set.
int readWithSizes(const Question& question, ZrGePoint3d& point, const PointWishes& wishes)
{
    const auto jig = jigWithSizes(inWorld(*wishes.from), wishes.sizes);
    jig->setInputControls(bandControls(wishes));
    jig->setKeywords(question.options());
    jig->setShownSizes(wishes.sizes != PointSizes::Angle, true);
    // The preview takes no argument, so the place of the pointer is written into point first and
    // the preview reads it there. Therefore point may have changed even if the question ends
    // without an answer. Where the preview would look like a line, no curve is set at all.
    if (!wishes.looksLikeLine)
        jig->showCurve(wishes.preview ? [&](const ZrGePoint3d& world) {
            cvwtl(world.data(), point.data());
            // Must live until the preview has returned, hence a named object and not a temporary.
            const DistancePointNotifier told(nullptr, &world);
            return wishes.preview();
        } : ZrPointDDJig::CurveTo());
    ZrGePoint3d given;
    const int status = jig->ddGetPoint(given);
    if (status == UDStatus::Value) // typed sizes may have led elsewhere than the pointer
        setLastPoint(LocalPoint::fromWorld(given));
    return takeWorld(status, given, point);
}

// The line of the jig is all that is drawn; wishes.preview is not called on this path. Like
// readWithSizes it needs a start.
int readWithLine(const Question& question, ZrGePoint3d& point, const PointWishes& wishes)
{
    LineJig jig(inWorld(*wishes.from), bandControls(wishes), true);
    jig.setKeywords(question.options());
    ZrGePoint3d given;
    const int status = jig.getPoint(given);
    return takeWorld(status, given, point);
}

// A preview that follows the pointer begins with its first step. Until then, and where the pointer is
// elsewhere, what stands already is seen: that comes of an answer that doesn't lead on from the last point.
class SeenFromTheStart
{
public:
    // Acts only if the point still equals the start, there is a preview without moved, and no
    // input waits. For instance, with from and point both at (2, 3, 0) the preview is shown at
    // once; with point at (5, 3, 0) nothing is done. The new preview holds references to this
    // object and to the wishes passed in, so both must outlive the reading.
    SeenFromTheStart(const ZrGePoint3d& point, const PointWishes& wishes) : m_wishes(wishes)
    {
        const bool standsStill = wishes.from && wishes.from->numbers() == point;
        if (!standsStill || !wishes.preview || wishes.moved || ZrApAppImp::theApp()->hasTypedAhead())
            return;
        m_shown.emplace(wishes.preview());
        // Only the copy gets another preview. At its first call it takes away what was shown from
        // the start, before the real preview runs, so the two are not seen together.
        m_changed.emplace(wishes).preview = [this, &wishes] {
            m_shown.reset();
            return wishes.preview();
        };
    }
    // Readers must take the wishes from here. With the ones passed to the constructor, the first
    // picture would not be taken away at the pointer's first step.
    const PointWishes& wishes() const { return m_changed ? *m_changed : m_wishes; }

private:
    const PointWishes& m_wishes;
    std::optional<PointWishes> m_changed;
    std::optional<ShownMeanwhile> m_shown;
};

// `point` holds local numbers.
int readPoint(const Question& question, ZrGePoint3d& point, const PointWishes& wishes)
{
    // The prompt comes before the choice of a reader, so all three ways below share it.
    prompt(question.text());
    if (wishes.from) { // "@" counts from there, whatever a script has left out before
        countFromHere();
    }
    // In an automatic activity, or with input typed ahead, nobody is there to look at a line.
    const bool isSeen = !activity().isAutomatic() && !ZrApAppImp::theApp()->hasTypedAhead();
    // Three ways follow from these two. A start and looksLikeLine in a script give false for both,
    // so the plain input reads. A start without looksLikeLine allows the sizes even in a script.
    // With onlyMeasures the sizes are ruled out, but a line may still be drawn.
    const bool drawsLine = wishes.from && wishes.looksLikeLine && isSeen;
    const bool showsSizes = wishes.from && !wishes.onlyMeasures && (drawsLine || !wishes.looksLikeLine);
    // A preview with moved is left to the later paths, since readWithSizes has no use for moved.
    if (showsSizes && !wishes.moved && ZirDDJig::canUseDynDimJig())
        return readWithSizes(question, point, wishes);
    if (drawsLine)
        return readWithLine(question, point, wishes);
    // The plain input is not handed the start. It has to be the last point before read runs.
    if (wishes.from)
        setLastPoint(*wishes.from);
    const auto read = [&] {
        const unsigned measures =
            InputControl::NoLimitsCheck | (wishes.from ? InputControl::FromLastPoint : 0);
        // NoLimitsCheck and FromLastPoint come in only for points that merely measure; the latter
        // needs a start as well.
        const unsigned control = InputControl::ThreeDimensionalPoint | (wishes.onlyMeasures ? measures : 0);
        CZrGetUserInput input(baseControlOf(question, wishes) | static_cast<int>(control),
                              optionsOf(question));
        if (wishes.layPlane)
            input.ud_xset(InputExtended::DynamicUcs);
        if (staysInPlane(wishes))
            input.ud_xset(InputExtended::NoZAngles);
        const int status =
            wishes.from ? input.GetPointApplyOrtho(point.data()) : input.GetPoint(point.data());
        // The result bits come from the packet of this input, so they are handed over on this path
        // only, not by the two jigs.
        if (wishes.how)
            *wishes.how = input.packet().resultBits;
        return status;
    };
    // The reference saves a copy of the lambda, which outlives the call.
    return readWithPreview(std::cref(read), wishes);
}

// Turns the default into the angle a user would type, for the prompt only. A slope is shown as it
// is. With no default the result is empty, and the prompt then offers nothing.
std::optional<double> asTyped(const AngleWishes& wishes)
{
    if (!wishes.byDefault || wishes.kind == AngleKind::Slope)
        return wishes.byDefault;
    return wishes.kind == AngleKind::Direction ? asUserCounts(*wishes.byDefault)
                                               : turnAsCounted(*wishes.byDefault);
}

// What only lengths have beside their value, where they can be typed into the size that is shown.
struct Beside {
    LengthSpan span;
    LocalVector* direction = nullptr;
};

// A length or an angle. From a fixed point it can be typed into the size that is shown there.
template <class Wishes>
int readValue(const Question& question, double& value, const Wishes& wishes, ZrValueDDJig::Kind kind,
              const ZrValueDDJig::Read& read, const Beside& beside = {})
{
    // One set of control bits serves both ways of reading, the jig with its size field and the
    // plain input.
    const int control = controlOf(question, wishes);
    if (wishes.from)
        countFromHere();
    // The jig needs a fixed point to measure from, and it has no part for moved. If one condition
    // fails, the question falls to the plain input further down.
    if (wishes.from && wishes.showsSize && !wishes.moved && ZirDDJig::canUseDynDimJig()) {
        ZrValueDDJig jig(inWorld(*wishes.from), kind, read, static_cast<unsigned>(control));
        jig.setKeywords(question.options());
        jig.showLengthOf(beside.span);
        if (beside.direction)
            jig.setShownSizes(true, true);
        // Where the pointer stood when the question began. Comparing with it tells whether a
        // direction was meant.
        const ZrPoint<int> rest = zredGetCurrentCursorPos();
        const auto take = [&] {
            value = jig.value();
            // If the pointer still stands at (400, 300) and only 5 was typed, the direction
            // becomes a default LocalVector. At (401, 300), or with a typed angle, the direction
            // of the jig is taken.
            const bool isAimed = jig.hasTypedAngle() || zredGetCurrentCursorPos() != rest;
            if (beside.direction)
                *beside.direction = isAimed ? LocalVector::fromWorld(jig.direction()) : LocalVector();
        };
        // Value and direction are brought up to date before the preview, which reads them from the
        // caller's variables. So value may have changed even when the question is cancelled later.
        jig.showCurve(wishes.preview ? [&](const ZrGePoint3d& world) {
            take();
            // Only a length is passed on as a distance; for an angle the pointer is null and just
            // the place is told.
            const DistancePointNotifier told(kind == ZrValueDDJig::Kind::Length ? &value : nullptr, &world);
            return wishes.preview();
        } : ZrPointDDJig::CurveTo());
        double given = 0;
        const int status = jig.ddGetValue(given);
        // The answer is read from the jig once more, because the last preview may be older than
        // what was typed, and there may be no preview at all. The number in given is not used.
        if (withoutMoving(status) == UDStatus::Value)
            take();
        return withoutMoving(status);
    }
    const auto ask = [&] {
        const int fromThere = wishes.from ? static_cast<int>(InputControl::FromLastPoint) : 0;
        CZrGetUserInput input(control | fromThere, optionsOf(question));
        return read(input, value);
    };
    // Has to come before ask runs, as FromLastPoint makes the input measure from the last point.
    if (wishes.from)
        setLastPoint(*wishes.from);
    return withoutMoving(readWithPreview(ask, wishes));
}
} // namespace

// Goes by way of a unit vector, so the turn between the systems need not be known as an angle. If
// the user system is turned by 30 degrees about the common z axis, local 90 degrees become 60. The
// result is in radians, from -pi to pi; a part of the vector along z is dropped.
double asUserCounts(double localDirection)
{
    const UserVector way = inUserSystem(LocalVector(std::cos(localDirection), std::sin(localDirection), 0));
    return std::atan2(way.y, way.x);
}

// The way back: with the same turn of 30 degrees, 60 as the user counts gives local 90. This
// undoes asUserCounts as long as both systems share their z axis.
double localDirection(double asUserCounts)
{
    const auto way =
        LocalVector::fromWorld(inWorld(UserVector(std::cos(asUserCounts), std::sin(asUserCounts), 0)));
    return std::atan2(way.y, way.x);
}

Answer askPoint(const Question& question, LocalPoint& local, const PointWishes& wishes)
{
    const bool isLevel = wishes.height == ClickedHeight::OfFromIfFree && wishes.from;
    // The height of the start holds while the question is open. The guard takes it back on each
    // way out, the returns inside the loop included.
    const ZrScopeGuard inItsPlane(
        [&] {
            if (isLevel)
                elevfake(wishes.from->z);
        },
        [&] {
            if (isLevel)
                elevunfake();
        });
    // A reference into the caller's point: previews see each step in it, and the answer needs no
    // copying back.
    ZrGePoint3d& point = local.numbers();
    DizuDive& snaps = GetDocGlobals()->part<DizuDive>();
    // The earlier setting is put back rather than a fixed one, so a caller that has set it for
    // itself keeps it.
    const bool mightBefore = snaps.mayGoBelow();
    const ZrScopeGuard withinThis([&] { snaps.setMayGoBelow(wishes.mayGoBelow); },
                                  [&] { snaps.setMayGoBelow(mightBefore); });
    for (;;) {
        // Made anew in each round, because a refused answer has changed point and with it whether
        // anything stands still.
        const SeenFromTheStart shown(point, wishes);
        const int status = withoutMoving(readPoint(question, point, shown.wishes()));
        if (status == UDStatus::Value) // from now on the last point is one of this command
            documentCommands()->placeBefore.reset();
        // Height is left out: from (2, 3, 0), an answer at (2, 3, 5) counts as the same place and
        // is refused. The comparison is exact, without a tolerance.
        const bool isSame =
            wishes.isElsewhere && wishes.from && point.x == wishes.from->x && point.y == wishes.from->y;
        if (status != UDStatus::Value || !isSame)
            return {status, question.options()};
        if (!refuseAndAskAgain(Message::PointsAreOne))
            return Answer::cancelled();
    }
}

std::optional<ZrGeVector3d> askDirectionByPoints()
{
    LocalPoint from, to;
    // If the first question gets no point, the second is not asked. The second takes its height
    // from the first point where the wish allows it.
    if (!askPoint(Message::AskDirectionStart, from).isGiven() ||
        !askPoint(Message::AskDirectionEnd, to, {.from = from, .height = ClickedHeight::OfFromIfFree})
             .isGiven())
        return {};
    return inWorld(to - from);
}

Answer askWindow(ZrGePoint2d& lowerLeft, ZrGePoint2d& upperRight, const WindowWishes& wishes)
{
    const unsigned control = (wishes.hasFirst ? InputControl::FromLastPoint : 0) |
                             (wishes.isNeeded ? 0 : InputControl::AllowNull) |
                             (wishes.snaps ? 0 : InputControl::NoRunningSnap);
    // Kept in a variable, since the input gets a bare pointer to its characters.
    const ZrString options = wishes.question ? wishes.question->options() : ZrString();
    CZrGetUserInput input(static_cast<int>(control | (options.empty() ? 0 : InputControl::MatchKeywords)),
                          options.empty() ? nullptr : options.c_str());
    PickedWindow window;
    if (wishes.question)
        window.firstPrompt = wishes.question->text();
    // The caller's corners go in as starting values, so with hasFirst they must be filled
    // beforehand.
    window.from = lowerLeft;
    window.to = upperRight;
    int status = UDStatus::Invalid;
    const auto isPoint = [&] {
        return status == UDStatus::Value && window.from.x == window.to.x && window.from.y == window.to.y;
    };
    // An invalid window is asked for again without a word from here. If both corners are one
    // point, the user is told, and refuseAndAskAgain decides whether there is another round.
    do
        status =
            wishes.replaces ? input.GetWindowWithHighlight(&input.packet(), window) : input.GetWindow(window);
    while (status == UDStatus::Invalid || // it had no area
           (isPoint() && refuseAndAskAgain(Message::GiveOppositeCorners)));
    // Reached with a single point only when no further round was granted. The caller's corners are
    // still untouched then.
    if (isPoint())
        return Answer::cancelled();
    if (status == UDStatus::Value) {
        lowerLeft = window.from;
        upperRight = window.to;
    }
    return {status, options};
}

// Both corners are written together, and only on a value. The answer carries no options.
Answer askCorners(LocalPoint& from, LocalPoint& to)
{
    ZrGePoint3d corners[2];
    const int status = CZrGetUserInput().GetWindowInLCS(corners);
    if (status == UDStatus::Value) {
        from = LocalPoint::ofNumbers(corners[0]);
        to = LocalPoint::ofNumbers(corners[1]);
    }
    return {status, {}};
}

// The old corners are cleared only once new ones are there, so a cancelled question leaves the
// list as it was.
Answer askPolygon(std::vector<LocalPoint>& corners)
{
    PickedShape polygon;
    polygon.stays = true;
    const int status = CZrGetUserInput().GetPolygonOrFence(polygon);
    if (status == UDStatus::Value) {
        corners.clear();
        std::ranges::transform(polygon.corners, std::back_inserter(corners), LocalPoint::ofNumbers);
    }
    return {status, {}};
}

static unsigned wishFor(LengthLies lies)
{
    return lies == LengthLies::AsSeen    ? InputExtended::LengthAsSeen
           : lies == LengthLies::InPlane ? InputExtended::LengthInPlane
                                         : 0;
}

// Serves both public questions about lengths; direction is null for the one that doesn't want it.
static Answer askLength(const Question& question, double& distance, LocalVector* direction,
                        const DistanceWishes& wishes)
{
    // Lengths are measured at the height of the start, if there is one. The guard ends this after
    // the last reading.
    const ZrScopeGuard inItsPlane(
        [&] {
            if (wishes.from)
                elevfake(wishes.from->z);
        },
        [&] {
            if (wishes.from)
                elevunfake();
        });
    bool isPointed = false; // and no number typed, or Enter: then nobody means where the mouse rests
    const auto read = [&](CZrGetUserInput& input, double& value) {
        input.ud_xset(static_cast<int>(wishFor(wishes.lies)));
        if (!wishes.leavesPlane)
            input.ud_xset(InputExtended::NoZAngles);
        if (wishes.isFactor)
            input.ud_xset(InputExtended::IsFactor);
        MeasuredDistance measured;
        measured.value = value;
        // Multipliers are accepted only if the caller can take a unit. Otherwise a factor would
        // come back that nobody could tell from a length.
        const int status = wishes.unit ? input.GetDistanceOrTimesMultiplier(&input.packet(), &measured)
                                       : input.GetDistanceAndOrientation(&input.packet(), &measured);
        if (wishes.unit)
            *wishes.unit = unitOf(measured);
        value = measured.value;
        // A typed 12.5 is no way between points, so way is emptied and only the length remains.
        const bool isWay = status == UDStatus::Value && measured.kind == MeasuredDistance::BetweenPoints;
        isPointed = isWay && !dragret;
        if (status == UDStatus::Value && wishes.way)
            *wishes.way = isWay ? LocalVector::ofNumbers(measured.vector) : LocalVector();
        return status;
    };
    prompt(textOffering(question, wishes.byDefault, L"%.16q0"));
    const int status =
        readValue(question, distance, wishes, ZrValueDDJig::Kind::Length, read, {wishes.span, direction});
    // The last reading decides. What earlier ones left in way doesn't outlast an answer by number
    // or by Enter.
    if (wishes.way && !isPointed)
        *wishes.way = LocalVector();
    return answerOr(status, question, distance, wishes.byDefault);
}

Answer askDistance(const Question& question, double& distance, const DistanceWishes& wishes)
{
    return askLength(question, distance, nullptr, wishes);
}

Answer askDirectedLength(const Question& question, double& length, LocalVector& direction,
                         const DistanceWishes& wishes)
{
    return askLength(question, length, &direction, wishes);
}

Answer askAngle(const Question& question, double& angle, const AngleWishes& wishes)
{
    // A slope differs from the raw angle by one more bit and then shares its call. The angle from
    // the base is asked for by that call but dropped here.
    const auto readKind = [&](CZrGetUserInput& input, double& value) {
        double fromBase = 0;
        switch (wishes.kind) {
        case AngleKind::Direction: return input.GetOrientationAngle(&value);
        case AngleKind::Turn: return input.GetAngle(&value);
        case AngleKind::Slope: input.ud_xset(InputExtended::IsSlope); [[fallthrough]];
        default: return input.GetRawAngle(&fromBase, &value);
        }
    };
    const auto read = [&](CZrGetUserInput& input, double& value) {
        const int status = readKind(input, value);
        if (wishes.how)
            *wishes.how = input.packet().resultBits;
        return status;
    };
    // The prompt shows the default as the user counts, but Enter returns the local one. With a
    // user system turned by 30 degrees, a direction of 90 is offered as 60 and still answered as
    // 90.
    prompt(textOffering(question, asTyped(wishes), L"%.12q4"));
    const int status = readValue(question, angle, wishes, ZrValueDDJig::Kind::Angle, read);
    return answerOr(status, question, angle, wishes.byDefault);
}

// The caller's function does the reading; the status is then taken from the same Reading, so that
// function needs no result. With a preview, all of it runs inside the preview's frame.
Answer askByReading(const Question& question, const std::function<void(Reading& input)>& read,
                    const ReadingWishes& wishes)
{
    prompt(question.text());
    const auto ask = [&] {
        const unsigned control = wishes.control | (wishes.text ? InputControl::ArbitraryText : 0) |
                                 (wishes.isNeeded ? 0 : InputControl::AllowNull);
        Reading input({control, wishes.extended}, question.options());
        read(input);
        // The typed text lies in a shared buffer and is copied at once. On other statuses the
        // caller's text stays as it was.
        if (wishes.text && input.status() == UDStatus::Text) {
            nvalid = 0;
            *wishes.text = tbfr;
        }
        return input.status();
    };
    return {withoutMoving(readWithPreview(ask, wishes)), question.options()};
}
