// Fences and polygons: corner after corner until Enter.
#include <optional>

#include "application/current_drawing.h"
#include "application/document_region.h"
#include "application/messages.h"
#include "base/old_globals.h"
#include "dragging/view_navigation.h"
#include "input/message_names.h"
#include "input/private/ZrFenceService.h"
#include "input/temporary_variable.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "snapping/grid_and_ortho.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
// Drafting aids would lead the pointer to what is to be selected, not around it.
class WithoutAids
{
public:
    WithoutAids() = default;

private:
    static constexpr int polarTracking = 0x8, snapsOff = 0x4000;

    // Each new value is worked out from the variable as it stands when this object is built.
    TemporaryVariable m_ortho{L"ORTHOMODE", 0};
    // Only the one bit is cleared: 0x1F becomes 0x17, and the other modes stay as the user set
    // them.
    TemporaryVariable m_tracking{L"DIZUDIVE", getSysVarInt(L"DIZUDIVE") & ~polarTracking};
    TemporaryVariable m_grid{L"SNAPMODE", snapgridlegacy() ? getSysVarInt(L"SNAPMODE") : 0};
    TemporaryVariable m_snaps{L"OSMODE", getSysVarInt(L"OSMODE") | snapsOff};
};

// A fence may be a single segment, whereas a shape that encloses an area needs at least a
// triangle.
int fewestCorners(PickedWindow::Shape shape)
{
    return shape == PickedWindow::Fence ? 2 : 3;
}
} // namespace

// Asks for corners through getCorner() until Enter, a finished lasso, a cancel or the limit in
// `wanted.most` ends the loop. Corners gathered here reach `wanted` only through end() or the
// lasso case.
int CZrGetUserInput::GetPolygonOrFence(PickedShape& wanted)
{
    enum { Undo = 1 };
    using Problem = ZrFenceService::Problem;
    if (!m_pRequestRecord || !currentInputPointManager())
        return UDStatus::Value;
    // The document can be closed while getCorner() waits, so the watch has to start before the
    // first request.
    DestroyedDocWatcher document;
    document.setDocToWatch(currentInputPointManager()->document(), true);
    // Optional, so that shapes which stay, as in GetPolygon(), are drawn with the aids the user
    // has chosen.
    std::optional<WithoutAids> freely;
    if (!wanted.stays)
        freely.emplace();
    const NavToolENOverride tools(NavigationScope::AllViewports);
    ZrFenceService fence(wanted);
    if (wanted.first)
        fence.addFence(*wanted.first);
    const auto explain = [this](Problem problem) {
        if (problem != Problem::None)
            badinput(rcCoreMsg(problem == Problem::Crossing ? Message::EdgesCross
                                                            : Message::EdgeHasNoLength.message),
                     false);
    };
    // Corners are handed over for a cancel too. Enter counts as Value only with enough of them:
    // two corners give Value for a fence, but leave Null for Inside.
    const auto end = [&](int status) {
        wanted.corners = fence.corners();
        return status == UDStatus::Null && fence.count() >= fewestCorners(wanted.shape)
                   ? static_cast<int>(UDStatus::Value)
                   : status;
    };

    // getCorner() moves the last point to the latest corner for the rubber band, so it is put back
    // after each request.
    const ZrGePoint3d lastPoint = lastInputPoint();
    for (;;) {
        ZrGePoint3d corner;
        // A limit of zero means none. With a limit of 2, the turn after the second corner asks
        // nothing and goes on as if Enter had been pressed.
        const bool isFull = wanted.most && fence.count() == wanted.most;
        const int status =
            isFull ? static_cast<int>(UDStatus::Null) : getCorner(fence, wanted.mayChange, corner);
        // This test comes before the last point is set, as that would otherwise land in another
        // document.
        if (document.isDestroyed())
            return UDStatus::Cancelled;
        setLastInputPoint(lastPoint);
        switch (status) {
        case UDStatus::Value:
            // One Value completes a lasso. Its shape is copied back because getCorner() may have
            // changed it on the way.
            if (fence.isLasso()) {
                wanted.shape = fence.shape();
                wanted.corners = fence.corners();
                return UDStatus::Value;
            }
            explain(fence.addFence(corner));
            break;
        case UDStatus::Invalid: break; // the button was only clicked
        case Undo: fence.popFencePoint(); break;
        case UDStatus::Null:
            // close() is tried only from three corners up, and of its answers only Crossing keeps
            // the loop going.
            if (fence.count() < fewestCorners(PickedWindow::Inside) || fence.close() != Problem::Crossing)
                return end(status);
            explain(Problem::Crossing); // the user goes on, or takes corners back
            break;
        case UDStatus::Cancelled: return end(status);
        default: badinput(rcCoreMsg(Message::GivePoint), false);
        }
    }
}

// The list is emptied first, so the caller finds no old corners in it after a false return.
bool CZrGetUserInput::GetPolygon(std::vector<ZrGePoint3d>& corners)
{
    corners.clear();
    PickedShape polygon;
    polygon.stays = true;
    if (GetPolygonOrFence(polygon) == UDStatus::Cancelled || polygon.corners.size() < 2 || !GetCurVP())
        return false;
    for (const ZrGePoint3d& corner : polygon.corners)
        corners.push_back(GetCurVP()->cvltd(corner));
    // The result is a closed ring: A, B, C becomes A, B, C, A, while a ring that already ends
    // where it began is left alone.
    if (corners.front() != corners.back())
        corners.push_back(ZrGePoint3d(corners.front()));
    return true;
}

int CZrGetUserInput::getCorner(ZrFenceService& fence, bool mayChange, ZrGePoint3d& corner)
{
    using namespace InputControl;
    upacket ask;
    ask.controlBits = AllowNull | NoLimitsCheck | KeepLastPoint | ThreeDimensionalPoint;
    // With no corner yet there is nothing to undo and nowhere to draw a band from, so the first
    // request offers neither.
    if (!fence.count()) {
        prompt(rcCoreMsg(Message::FirstCornerOfShape));
        return GetPoint(&ask, corner.data());
    }
    ask.controlBits |= MatchKeywords | RubberBand; // which the fence itself draws
    ask.keywordList = rcCoreMsg(Message::UndoCorner);
    setLastInputPoint(fence.last());
    prompt(rcCoreMsg(Message::NextCornerOfShape));
    // Read before the request, since the test for a click further down needs the answer from
    // before the user acted.
    const bool mayBeLasso = fence.mayBeLasso();
    if (mayBeLasso)
        ask.controlBits |= TakesRelease;
    int status = GetPointApplyOrtho(&ask, corner.data());
    // Enter during a lasso doesn't end it, but switches the shape where that is allowed, and the
    // same request is repeated.
    while (status == UDStatus::Null && fence.isLasso()) { // the button is still down
        if (mayChange)
            fence.changeShape();
        status = GetPointApplyOrtho(&ask, corner.data());
    }
    // Letting go without having drawn a lasso gives Invalid, which the caller passes over, so that
    // a click doesn't add a corner on release.
    const bool isClick = mayBeLasso && (ask.resultBits & InputResult::AtRelease) && !fence.isLasso();
    return status == UDStatus::Value && isClick ? static_cast<int>(UDStatus::Invalid) : status;
}
