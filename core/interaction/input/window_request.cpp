// Windows and rectangles: two corners, or one press, drag and release.
#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/coordinates.h"
#include "database/local_points.h"
#include "dragging/view_navigation.h"
#include "input/message_names.h"
#include "input/private/ValueRequest.h"
#include "input/private/WindowFollower.h"
#include "pal/clock.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "runtime/resbuf.h"
#include "runtime/ZrPoint.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "variables/typed_distance.h"
#include "viewaids/static_window.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

namespace
{

constexpr short boxBand = 1;
constexpr short noBand = 7;
constexpr short rectangleBand = 12;

// PICKDRAG: whether windows are drawn with the button down.
enum { TwoClicks = 0, Drawn = 1, Either = 2 };
int pickDrag()
{
    return getSysVarInt(L"PICKDRAG");
}

// Tells a click from a drag: the button's release is the second corner only when the user has drawn a window.
class SecondCorner final : public ZrEdInputValidator
{
public:
    SecondCorner(upacket& packet, const ZrGePoint3d& first, bool takesClick, const WindowFollower& follower)
        : m_packet(packet), m_first(first), m_takesClick(takesClick), m_follower(follower),
          m_start(zr::clockNow()), m_document(documentInput()), m_previous(m_document->validator)
    {
        // The validator that was there is kept in m_previous and put back by the destructor, so
        // requests can be nested.
        m_document->validator = this;
        m_document->windowIsDrawn = true;
    }
    ~SecondCorner() override
    {
        // After a change of document the old one may no longer exist, so its pointer is only
        // compared.
        if (documentInput() != m_document)
            return;
        m_document->windowIsDrawn = false;
        // A validator that was set later and is still in place isn't overwritten.
        if (m_document->validator == this)
            m_document->validator = m_previous;
    }

    bool isValidInput(const resbuf& value, ZrString&) override
    {
        constexpr int hand = 5, far = 30;             // pixels that a hand moves by itself, or never
        constexpr long long quick = 500, slow = 1000; // milliseconds
        // Only the release of the button is in question. Typed answers, presses and lassos pass,
        // and so does a release when the caller takes no click and PICKDRAG isn't Either.
        if (value.restype != RT3DPOINT || !(m_packet.resultBits & InputResult::AtRelease) ||
            m_follower.isLasso() || (!m_takesClick && pickDrag() != Either))
            return true;
        const double* point = value.value.pointValue;
        const int distance = pixelsBetween(m_first, {point[0], point[1], point[2]});
        const auto time = static_cast<long long>(zr::clockNow() - m_start);
        if (m_takesClick) {
            // Up to 5 pixels is a click however long it took; up to 30 only within half a second.
            // So 20 pixels in 300 ms is a click, and in 800 ms a window. Both are accepted, and
            // isClick tells them apart.
            isClick = distance <= hand || (distance <= far && time <= quick);
            return true;
        }
        // Here the release has to prove itself: 10 pixels need more than a second, 40 pixels more
        // than half a second. Up to 5 pixels never count as drawn.
        const bool isDrawn = (time > slow && distance > hand) || (time > quick && distance > far);
        if (!isDrawn) {
            // A refused release mustn't become the last point, because the second corner is still
            // measured from the first. Without TakesRelease the next answer is a press, so the
            // user goes on with two clicks.
            setLastInputPoint(m_first);
            m_packet.controlBits &= ~InputControl::TakesRelease;
        }
        return isDrawn;
    }

    // Set only where the caller takes a click; otherwise it stays false.
    bool isClick = false;

private:
    upacket& m_packet;
    const ZrGePoint3d m_first;
    const bool m_takesClick;
    const WindowFollower& m_follower;
    const std::uint64_t m_start;
    DocumentInput* const m_document;
    ZrEdInputValidator* const m_previous;
};

ZrString secondQuestion(const PickedWindow& window)
{
    return window.secondPrompt ? ZrString(window.secondPrompt) : rcCoreMsg(Message::OtherCorner);
}

void sortCorners(PickedWindow& window)
{
    // x and y are sorted each for itself: (5,1) and (2,7) become (2,1) and (5,7). The points in
    // corners keep the order in which they were given.
    for (int i = 0; i < 2; ++i)
        if (window.from[i] > window.to[i])
            std::swap(window.from[i], window.to[i]);
}

bool isLastTyped()
{
    return documentInput()->lastPointSource == PointSource::Keyboard;
}

// Programs name places that the user has picked, and that he saw a window between.
bool isTypedByUser()
{
    // Points supplied by a program also count as coming from the keyboard, so the source of the
    // input has to be asked as well.
    return isLastTyped() && GetDocGlobals()->programInput() != ProgramInput::Supplies;
}

// Typed corners are those of a rectangle along the user's axes, however the view is turned. Where it doesn't
// lie along the picture's edges it becomes an outline.
void layAlongAxes(PickedWindow& window, const ZrGePoint3d& first, const ZrGePoint3d& second)
{
    constexpr double same = 1e-6; // of its width
    // Only in the user's own system do the two corners span a rectangle along his axes; seen
    // brings its other two corners back into the picture.
    const ZrGePoint3d from = UserPoint::fromWorld(inWorld(LocalPoint::ofNumbers(first))).numbers(),
                      to = UserPoint::fromWorld(inWorld(LocalPoint::ofNumbers(second))).numbers();
    const auto seen = [](double x, double y, double z) {
        return inPicture(LocalPoint::fromWorld(inWorld(UserPoint(x, y, z))).numbers());
    };
    const ZrGePoint2d beside = seen(to.x, from.y, from.z), above = seen(from.x, to.y, to.z);
    const ZrGeVector2d side = beside - window.from;
    // A box without width or height stays a box, and so does one whose side runs along an edge of
    // the picture: a side of (10,0) has a smaller part of 0 and returns, while one of (7,7) makes
    // an outline.
    if (from.x == to.x || from.y == to.y ||
        std::min(std::abs(side.x), std::abs(side.y)) <= same * side.length())
        return;
    // The outline needs from and to as they were typed, so this has to run before sortCorners
    // swaps their coordinates.
    window.outline = {window.from, beside, window.to, above};
    window.shape = window.meaning.value_or(to.x > from.x ? PickedWindow::Inside : PickedWindow::Crossing);
}

} // namespace

int CZrGetUserInput::GetWindow(PickedWindow& window)
{
    return GetWindow(&m_packet, window);
}

int CZrGetUserInput::GetWindow(upacket* packet, PickedWindow& window)
{
    constexpr short oppositeCorners = 19;
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::Value;
    ValueRequest request(*this, *packet, *m_pRequestRecord, oppositeCorners);
    // Reading corners moves the last point. It is put back at the end, so a window leaves it where
    // it was.
    const ZrGePoint3d lastPoint = lastInputPoint();
    // The corners are read with a packet of their own, so that the flags changed between them
    // don't reach the caller's.
    upacket corner;
    corner.controlBits = InputControl::RubberBand | InputControl::NoLimitsCheck |
                         InputControl::ArbitraryText | InputControl::ThreeDimensionalPoint |
                         InputControl::KeepDragLine |
                         (packet->controlBits & (InputControl::NoDynamicInput | InputControl::NoRunningSnap));
    if (packet->extendedBits)
        CZrGetUserInput::ud_xset(&corner, static_cast<int>(packet->extendedBits));
    // A refusal shows the question that it goes back to: the first one that is asked here.
    const bool hasFirst = request.has(InputControl::FromLastPoint);
    const ZrString question = hasFirst             ? secondQuestion(window)
                              : window.firstPrompt ? ZrString(window.firstPrompt)
                                                   : rcCoreMsg(Message::FirstCorner);
    const ZrString questionBefore = documentInput()->mainPrompt;
    // Asking for the second corner alone changes the main prompt of a request that goes on, so the
    // old one returns on every way out, unless the document is gone.
    const ZrScopeGuard restored([] {},
                                [&] {
                                    if (hasFirst && !request.isGone())
                                        documentInput()->mainPrompt = questionBefore;
                                });
    prompt(question);
    for (;;) {
        ZrGePoint3d first = lastInputPoint(), second;
        int read = UDStatus::Value;
        if (!hasFirst) {
            corner.dragKind = noBand;
            read = GetPoint(&corner, first.data());
            // NoDynamicInput is for the first corner only; the second is read without it.
            corner.controlBits &= ~InputControl::NoDynamicInput;
            window.first = corner;
        }
        // Taken before the second corner is read, since that overwrites the source of the last
        // point.
        const bool isFirstTyped = isLastTyped(), isFirstOfUser = isTypedByUser();
        if (read == UDStatus::Value && !request.isGone()) {
            ZrGePoint3d shown;
            // The reactors are given the corner in world coordinates.
            cvltw(first.data(), shown.data());
            request.begin(&ZrEdInputContextReactor::beginGetCorner, &shown);
            if (!hasFirst)
                prompt2(secondQuestion(window));
            // The button's release may answer only if the caller allows it and either PICKDRAG
            // isn't TwoClicks or a click is wanted.
            if (pickDrag() != TwoClicks || window.takesClick)
                corner.controlBits |= packet->controlBits & InputControl::TakesRelease;
            read = getSecondCorner(corner, first, second, window);
            window.second = corner;
            // Both bits belong to the second corner. If the loop goes round, the first must be
            // read without them.
            corner.controlBits &= ~(InputControl::TakesRelease | InputControl::MatchKeywords);
        }
        if (request.isGone())
            return UDStatus::Cancelled;
        if (read == UDStatus::Value) {
            window.from = inPicture(first);
            window.to = inPicture(second);
            window.corners = {first, second};
            window.isTyped = isFirstTyped && isLastTyped();
            // Only in a selection, and only if the user typed both corners himself. Picked corners
            // keep the box that he saw.
            if (m_multipointSelecting && isFirstOfUser && isTypedByUser())
                layAlongAxes(window, first, second);
            if (!request.has(InputControl::KeepOrder))
                sortCorners(window);
        }
        // A positive result is returned as it is; the rest is judged by the request, and Invalid
        // asks again from the first corner that is wanted here.
        const int status = read > 0 ? read : request.status({});
        if (status == UDStatus::Invalid)
            continue;
        request.end(&ZrEdInputContextReactor::endGetCorner, status, second);
        setLastInputPoint(lastPoint);
        return status;
    }
}

int CZrGetUserInput::getSecondCorner(upacket& corner, const ZrGePoint3d& first, ZrGePoint3d& second,
                                     PickedWindow& window)
{
    // Keywords are matched only at the second corner; GetWindow takes the bit away again
    // afterwards.
    if (window.secondKeywords) {
        corner.controlBits |= InputControl::MatchKeywords;
        corner.keywordList = window.secondKeywords;
    }
    corner.dragKind = boxBand;
    // The follower is declared first because the validator holds a reference to it, and so is
    // destroyed before it.
    WindowFollower follower(first, window, m_multipointSelecting);
    SecondCorner validator(corner, first, window.takesClick, follower);
    int read = GetPoint(&corner, second.data());
    // During a lasso Enter isn't an answer but moves on to the next shape, as often as the user
    // likes. A point or any other ending leaves the loop.
    while (read != UDStatus::Value && follower.isLasso() && nultrm()) {
        follower.changeShape();
        read = GetPoint(&corner, second.data());
    }
    // Both are handed over after a failed read as well, so the caller has to look at the status
    // first.
    window.isClick = validator.isClick;
    follower.giveTo(window);
    return read;
}

int CZrGetUserInput::GetWindowWithTransparency(upacket* packet, PickedWindow& window)
{
    // The flag makes the window a selection for the follower and allows typed corners to become an
    // outline. The guard resets it however the reading ends.
    const ZrScopeGuard selecting([&] { m_multipointSelecting = true; },
                                 [&] { m_multipointSelecting = false; });
    const NavToolENOverride tools(NavigationScope::AllViewports);
    return GetWindow(packet, window);
}

int CZrGetUserInput::GetWindowWithHighlight(upacket* packet, PickedWindow& window)
{
    // The request works on a copy, so the caller's window stays unchanged unless a new one is
    // accepted.
    PickedWindow picked = window;
    OverlayPicture shade(kTransientAmongObjects);
    shade.show(shadeAround(window.from, window.to));
    const int status = GetWindow(packet, picked);
    if (status != UDStatus::Value)
        return status;
    // Two corners on one vertical or horizontal line enclose nothing. This is reported, and
    // Invalid leaves it to the caller to ask again.
    if (picked.from.x == picked.to.x || picked.from.y == picked.to.y) {
        badinput(rcCoreMsg(Message::GiveOppositeCorners.message), false);
        return UDStatus::Invalid;
    }
    window = picked;
    return status;
}

int CZrGetUserInput::GetWindowInLCS(ZrGePoint3d (&corners)[2])
{
    constexpr short oppositeCorners = 19;
    upacket corner;
    corner.controlBits = InputControl::ShowError | InputControl::ThreeDimensionalPoint;
    corner.errorMessage = oppositeCorners;
    // Cleared first, so that a cancelled request doesn't leave old corners behind.
    corners[0] = corners[1] = {};
    prompt(rcCoreMsg(Message::FirstCorner));
    if (const int status = GetPoint(&corner, corners[0].data()); status != UDStatus::Value)
        return status;
    prompt(rcCoreMsg(Message::OtherCorner));
    return GetOppositeCorner(&corner, corners[1].data());
}

int CZrGetUserInput::GetOppositeCorner(double* point)
{
    return GetOppositeCorner(&m_packet, point);
}

int CZrGetUserInput::GetOppositeCorner(upacket* packet, double* point)
{
    packet->controlBits |= InputControl::RubberBand;
    packet->dragKind = boxBand;
    // The box starts at the last point, so the first corner must have become that before the call.
    // The follower isn't used by name: it draws as long as it lives, which is until GetPoint
    // returns.
    const WindowFollower box(lastInputPoint(), {}, false);
    return GetPoint(packet, point);
}

int CZrGetUserInput::GetRectangle(MeasuredDistance* size)
{
    return GetRectangle(&m_packet, size);
}

int CZrGetUserInput::GetRectangle(upacket* packet, MeasuredDistance* size)
{
    constexpr short ending = 16, endingWithOptions = 18;
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::Value;
    ValueRequest request(*this, *packet, *m_pRequestRecord, endingFor(*packet, ending, endingWithOptions));
    for (;;) {
        // A new packet for each round, since the second corner replaces the bits of the first.
        upacket corner;
        corner.controlBits =
            (packet->controlBits & InputControl::NoDynamicInput) | InputControl::ArbitraryText;
        CZrGetUserInput::ud_xset(&corner, InputExtended::NumberIsAnswer);
        ZrGePoint3d first, second;
        MeasuredDistance answer;
        if (GetPoint(&corner, first.data()) == UDStatus::Value) {
            prompt2(rcCoreMsg(Message::OtherCorner));
            corner.controlBits = InputControl::RubberBand | InputControl::ArbitraryText;
            corner.dragKind = rectangleBand;
            if (GetPoint(&corner, second.data()) == UDStatus::Value) {
                answer.kind = MeasuredDistance::BetweenPoints;
                answer.vector = second - first;
                // Converted from the local to the user's system, so that x and y of the vector are
                // the width and height along his axes.
                cvltuv(answer.vector.data(), answer.vector.data());
                answer.value = answer.vector.length();
            }
        } else if (!request.isGone() && !cancel() && scanDistance(tbfr, &answer.value)) {
            nvalid = 0;
        }
        const int status = request.status(rcCoreMsg(expectedInsteadOf(tbfr, Message::SizeExpected)));
        // The caller's size is written only on success; Invalid starts again with the first
        // corner.
        if (status == UDStatus::Value)
            *size = answer;
        if (status != UDStatus::Invalid)
            return status;
    }
}
