// Lengths, displacements and scale factors.
#include <algorithm>
#include <cmath>
#include <optional>

#include "application/alerts.h"
#include "application/messages.h"
#include "application/say.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_numbers.h"
#include "database/coordinates.h"
#include "database/unit_texts.h"
#include "documents/DocumentActivity.h"
#include "input/message_names.h"
#include "input/private/PointRequest.h"
#include "input/private/ValueRequest.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/meant_places.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "throat/CCmdThroat.h"
#include "variables/typed_distance.h"

// Splits the text at its first X. A number must stand before it, and nothing or the paper letter
// after it. "0.5x_P" has its X at index 3 and gives 0.5 as PaperMultiplier, "2x" gives 2 as
// Multiplier, and "2x3" gives nothing.
std::optional<MeasuredDistance> readMultiplier(const ZrString& text)
{
    const std::size_t mark = text.find_first_of(L"Xx");
    MeasuredDistance result;
    if (mark == ZrString::npos || !scanrval(text.substr(0, mark), &result.value, true))
        return {};
    const ZrString paper = text.substr(mark + 1);
    const bool isPaper = paper.equalsNoCase(L"_P") || paper.equalsNoCase(rcCoreMsg(Message::LetterPaper));
    if (!paper.empty() && !isPaper)
        return {};
    result.kind = isPaper ? MeasuredDistance::PaperMultiplier : MeasuredDistance::Multiplier;
    return result;
}

// Picks the message for text that could not be used. If it has a foot, inch or fraction mark and
// does scan as an architectural length, that is DecimalsExpected, else the caller's usual one.
unsigned expectedInsteadOf(const ZrString& typed, unsigned usual)
{
    constexpr int architectural = 4;
    double length = 0;
    const bool hasMarks = typed.find_first_of(L"'\"/") != ZrString::npos;
    return hasMarks && scanDistanceIn(typed, &length, architectural) ? Message::DecimalsExpected : usual;
}

// Returns 2 when both places are known, 1 when the first was given here but the second was not,
// and 0 otherwise. With FromLastPoint the first place is the last input point, so a missing second
// one then gives 0, and callers may look at what was typed instead.
int CZrGetUserInput::Get2Points(upacket* packet, double* first, double* second)
{
    using namespace InputControl;
    constexpr unsigned always = NoLimitsCheck | ArbitraryText;
    constexpr unsigned forBoth = HasExtended | NoDynamicInput | NoRunningSnap | ThreeDimensionalPoint;
    constexpr unsigned wishes = InputExtended::NumberIsAnswer | InputExtended::AngleIsAnswer |
                                InputExtended::NoZAngles | InputExtended::IsFactor | InputExtended::IsSlope |
                                InputExtended::IsIncluded;
    const unsigned control = packet->controlBits;
    const ZrGePoint3d lastPoint = lastInputPoint();
    CCmdThroat* const throat = GetActiveCmdThroat();
    // Puts back the last input point found on entry, whichever return is taken. If another throat
    // became active during the input, the point is left alone.
    const ZrScopeGuard restore([] {},
                               [&] {
                                   if (GetActiveCmdThroat() == throat)
                                       setLastInputPoint(lastPoint);
                               });

    upacket ask;
    ask.keywordList = packet->keywordList;
    ask.extendedBits = packet->extendedBits & wishes;
    const auto pass = [&](int status) {
        packet->resultBits = ask.resultBits;
        packet->extendedBits |= ask.extendedBits & InputExtended::DeviceEvent;
        return status == UDStatus::Value;
    };
    if (control & FromLastPoint) {
        std::copy_n(lastPoint.data(), 3, first);
    } else {
        ask.controlBits = (control & forBoth) | always;
        packet->controlBits &= ~AlreadyRead;
        if (!pass(GetPoint(&ask, first)))
            return 0;
        prompt(rcCoreMsg(Message::SecondPoint));
        ask.extendedBits &= ~InputExtended::NumberIsAnswer;
    }
    ask.controlBits = (control & (forBoth | AtUcsElevation | RubberBand)) | always | KeepLastPoint;
    ask.dragKind = packet->dragKind;
    if (pass(GetPointApplyOrtho(&ask, second)))
        return 2;
    return control & FromLastPoint ? 0 : 1;
}

static bool readSize(const upacket& packet, double& size)
{
    return scanDistance(tbfr, &size) || (isFactor(packet) && scanrval(tbfr, &size, true));
}

int CZrGetUserInput::GetDistance(double* distance)
{
    return GetDistance(&m_packet, distance);
}

// *distance must hold a value beforehand: it goes in as the default and comes back unchanged when
// nothing valid was read.
int CZrGetUserInput::GetDistance(upacket* packet, double* distance)
{
    MeasuredDistance measured;
    measured.value = *distance;
    const int status = GetDistanceAndOrientation(packet, &measured);
    *distance = measured.value;
    return status;
}

int CZrGetUserInput::GetDistanceAndInputType(double* distance, short* kind)
{
    MeasuredDistance measured;
    measured.value = *distance;
    const int status = GetDistanceAndOrientation(&m_packet, &measured);
    *distance = measured.value;
    if (kind && status == UDStatus::Value)
        *kind = measured.kind;
    return status;
}

// Ends of two objects that were snapped to, say: they were computed apart, and differ by rounding.
static bool isOnePlace(const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    constexpr double rounding = 1e-10; // share of the coordinates
    // The allowance grows with the coordinates of `one`: at 1,000,000 it is 0.0001, and at the
    // origin it is 0, so there just exactly equal points are one place.
    const double largest = std::max({std::abs(one.x), std::abs(one.y), std::abs(one.z)});
    return one.distanceTo(other) <= rounding * largest;
}

// Once its last place was given.
static bool isLevel(const upacket& packet)
{
    const unsigned wishes = packet.controlBits & InputControl::HasExtended ? packet.extendedBits : 0;
    return (packet.controlBits & InputControl::TwoDimensional) || (wishes & InputExtended::LengthInPlane) ||
           (wishes & InputExtended::LengthAsSeen && !saysHeight());
}

// Takes two places or a typed size, and asks again while the status is Invalid. If the second
// place is rejected or unreadable, the first is kept and the user repeats just the second.
int CZrGetUserInput::GetDistanceAndOrientation(upacket* packet, MeasuredDistance* measured)
{
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::Value;
    ValueRequest request(*this, *packet, *m_pRequestRecord, endingWithPoints(*packet));
    packet->controlBits &= ~InputControl::ThreeDimensionalPoint;
    packet->controlBits |=
        request.has(InputControl::TwoDimensional) ? 0 : InputControl::ThreeDimensionalPoint;
    request.begin(&ZrEdInputContextReactor::beginGetDistance, request.basePoint());

    // Makes the next round ask for the second place only: when Get2Points() finds FromLastPoint,
    // it copies the last input point into its first place.
    const auto goOnFrom = [packet](const ZrGePoint3d& first) {
        packet->controlBits |= InputControl::FromLastPoint;
        setLastInputPoint(first);
    };
    int status = UDStatus::Invalid;
    while (status == UDStatus::Invalid) {
        ud_xset(packet, InputExtended::NumberIsAnswer);
        ZrGePoint3d first, second;
        const int points = Get2Points(packet, first.data(), second.data());
        if (request.isGone())
            return UDStatus::Cancelled;
        if (const int typed = statusOfTypedSize()) {
            status = typed;
            break;
        }
        MeasuredDistance answer;
        if (points == 2) {
            answer.kind = MeasuredDistance::BetweenPoints;
            // From (0,0,0) to (3,4,12) the length is 13, but 5 when level.
            if (isLevel(*packet))
                second.z = first.z;
            // Rounding would leave a tiny length that a test for zero misses, so one place gives
            // exactly 0.
            answer.vector = isOnePlace(first, second) ? ZrGeVector3d() : second - first;
            answer.value = answer.vector.length();
            // The status is still Invalid here, so `continue` starts another round. A first place
            // that was the last input point to begin with needs no carrying over, as Get2Points()
            // has put it back.
            if (!dragret && request.rejects(answer.value)) { // the pointer may pass there
                if (!request.has(InputControl::FromLastPoint))
                    goOnFrom(first);
                continue;
            }
        } else if (!points && nvalid && !cancel() && readSize(*packet, answer.value)) {
            // Marks the typed text as taken. With nvalid still set, *measured would not be written
            // below.
            nvalid = 0;
            if (!dragret && request.rejects(answer.value))
                continue;
        }
        if (!nvalid)
            *measured = answer;
        status = request.status(rcCoreMsg(expectedInsteadOf(tbfr, Message::DistanceExpected)));
        if (status == UDStatus::Invalid && points == 1)
            goOnFrom(first);
    }
    return request.end(&ZrEdInputContextReactor::endGetDistance, status, measured->value);
}

// Adds multipliers to what GetDistanceAndOrientation() reads. ArbitraryText lets that call hand
// back text that is no length, and "2x" then becomes 2 of kind Multiplier. Each round fills a
// fresh packet, so bits that the inner call changed in it do not carry over.
int CZrGetUserInput::GetDistanceOrTimesMultiplier(upacket* packet, MeasuredDistance* measured)
{
    constexpr short ending = 10, endingWithOptions = 11;
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::Value;
    ValueRequest request(*this, *packet, *m_pRequestRecord, endingFor(*packet, ending, endingWithOptions));
    for (;;) {
        upacket ask;
        ask.controlBits = (packet->controlBits & (InputControl::NoDynamicInput | InputControl::NoRunningSnap |
                                                  InputControl::FromLastPoint | InputControl::NotZero |
                                                  InputControl::NotNegative)) |
                          InputControl::ArbitraryText;
        constexpr unsigned kinds =
            InputExtended::IsFactor | InputExtended::LengthAsSeen | InputExtended::LengthInPlane;
        if (packet->controlBits & InputControl::HasExtended)
            ud_xset(&ask, static_cast<int>(packet->extendedBits & kinds));
        MeasuredDistance answer;
        const int read = GetDistanceAndOrientation(&ask, &answer);
        if (read != UDStatus::Value && read != UDStatus::Text)
            return read;
        if (read == UDStatus::Text) {
            if (const auto multiplier = readMultiplier(tbfr)) {
                answer = *multiplier;
                nvalid = 0;
                if (!dragret && request.rejects(answer.value))
                    continue;
            }
        }
        if (!nvalid)
            *measured = answer;
        if (const int status = request.status(rcCoreMsg(Message::DistanceOrMultiplierExpected));
            status != UDStatus::Invalid)
            return status;
    }
}

int CZrGetUserInput::GetDisplacement(double* vector)
{
    return GetDisplacement(&m_packet, vector);
}

// Two places give the vector between them, Z included. If the second question ends empty, the
// coordinates of the first place are themselves the displacement.
int CZrGetUserInput::GetDisplacement(upacket* packet, double* vector)
{
    constexpr short ending = 14;
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::Value;
    ValueRequest request(*this, *packet, *m_pRequestRecord, ending);
    packet->controlBits |= InputControl::ThreeDimensionalPoint;
    for (;;) {
        ZrGePoint3d first, second;
        const int points = Get2Points(packet, first.data(), second.data());
        if (request.isGone())
            return UDStatus::Cancelled;
        if (points == 2) {
            const ZrGeVector3d way = second - first;
            std::copy_n(way.data(), 3, vector);
        } else if (points == 1 && nultrm()) {
            // These coordinates must be those of the user's system. With its origin at (10,0) and
            // parallel axes, a typed 3,4 is local (13,4); cvltu() makes it (3,4), and cvutlv()
            // turns that as a vector, without adding the origin again.
            cvltu(first.data(), first.data());
            cvutlv(first.data(), vector);
        }
        const int status = request.status({});
        if (status != UDStatus::Invalid)
            return status;
        // Keeps the first place after an unusable second answer. From then on Get2Points() returns
        // 2 or 0, so the first place can no longer serve as the displacement.
        if (points == 1) {
            packet->controlBits |= InputControl::FromLastPoint;
            setLastInputPoint(first);
        }
    }
}

int CZrGetUserInput::GetScaleFactor(double* x, double* y)
{
    return GetScaleFactor(&m_packet, x, y);
}

// A number gives one factor in *x and the status OneFactor, with *y unchanged. A point gives two,
// measured along the user's axes from the last input point: from (1,1) to (4,3) they are 3 and 2
// if the axes are parallel. Both must be set on entry, as they are the defaults.
int CZrGetUserInput::GetScaleFactor(upacket* packet, double* x, double* y)
{
    constexpr short ending = 15, endingWithOptions = 17, rectangle = 12;
    enum { CornerOption = 1 };
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::Value;
    ValueRequest request(*this, *packet, *m_pRequestRecord, endingFor(*packet, ending, endingWithOptions));
    request.begin(&ZrEdInputContextReactorExtended::beginGetScaleFactor2, &ZrGePoint2d::kOrigin);
    // The reactors get the plain status, and a Y of 0 for a single factor. OneFactor is for the
    // caller alone.
    const auto end = [&](int status, bool isOne) {
        const ZrGePoint2d factors(*x, isOne ? 0 : *y);
        request.tellEnd(&ZrEdInputContextReactorExtended::endGetScaleFactor2, status, &factors);
        return status == UDStatus::Value && isOne ? static_cast<int>(UDStatus::OneFactor) : status;
    };
    for (;;) {
        upacket ask;
        // KeepLastPoint matters because the factors are measured from lastInputPoint() below. If
        // the corner replaced it, both would be 0.
        ask.controlBits = (packet->controlBits & InputControl::NoDynamicInput) | InputControl::MatchKeywords |
                          InputControl::KeepLastPoint | InputControl::ArbitraryText;
        ask.keywordList = rcCoreMsg(Message::CornerKeywords);
        ud_xset(&ask, InputExtended::NumberIsAnswer);
        ZrGePoint3d corner;
        int read = GetPoint(&ask, corner.data());
        if (read == CornerOption) {
            prompt2(rcCoreMsg(Message::OtherCorner));
            ask.controlBits =
                InputControl::KeepLastPoint | InputControl::ArbitraryText | InputControl::RubberBand;
            ask.dragKind = rectangle;
            read = GetPoint(&ask, corner.data());
        }
        if (request.isGone())
            return UDStatus::Cancelled;
        double factors[2] = {*x, *y};
        bool isOne = false;
        if (read == UDStatus::Value) {
            ZrGeVector3d way = corner - lastInputPoint();
            way.z = 0;
            cvltuv(way.data(), way.data());
            factors[0] = way.x;
            factors[1] = way.y;
        } else if (read == UDStatus::Text && scanrval(tbfr, &factors[0], true)) {
            isOne = true;
            nvalid = 0;
        }
        // A rejected Y skips the test of X, so a round brings one rejection at most. With a single
        // factor Y is not tested, as it is just the caller's default.
        if (!nvalid && ((!isOne && request.rejects(factors[1])) || request.rejects(factors[0])))
            continue;
        const int status = request.status(rcCoreMsg(Message::FactorExpected));
        if (status == UDStatus::Invalid)
            continue;
        // Must come before end(), which reads *x and *y for the reactors.
        if (status == UDStatus::Value) {
            *x = factors[0];
            *y = factors[1];
        }
        return end(status, isOne);
    }
}
