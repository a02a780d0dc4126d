#include "window/view_transition.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <optional>

#include "application/current_drawing.h"
#include "cursor/ZrCursor.h"
#include "display/ZrDisplay.h"
#include "documents/DocumentActivity.h"
#include "graphics/window.h"
#include "pal/clock.h"
#include "settings/preference_block.h"
#include "spaceviews/MovingView.h"
#include "spaceviews/ViewPath.h"
#include "viewports/regen_marks.h"
#include "viewports/ui_elements.h"
#include "viewports/view_state.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

namespace
{
namespace Enabled // VTENABLE
{
constexpr int PanAndZoom = 1, Turning = 2, InScripts = 4;
}

bool isWatched(const ZrDisplay& display)
{
    VrelFrameSink* const screen = vrelFrameSink(display.nativeWindow());
    return screen && screen->showNow();
}

// The kept picture moves, as far as it reaches; nothing is drawn anew.
void showPart(const pview& view, ZrViewport& viewport)
{
    viewport.settings().view = view;
    if (!viewport.ViewOK())
        return;
    viewport.display()->winPort(true);
    if (ZrCursor* const cursor = currentCursor())
        cursor->refresh();
    ZrVportUiElementsMgr::GetInstance().fireViewTransitionUpdate(&viewport);
    ZrEdViewFinalChangeManager::instance().notify(&ZrEdViewFinalChangeReactor::ViewTransitionInBetween);
    viewport.display()->ForceUpdateDisplay(false);
}

double eased(double share)
{
    return (1 - std::cos(std::numbers::pi * share)) / 2;
}

// As many pictures as there is time for. The slowest so far says how long the next one may take; where that
// makes too few of them the view jumps.
void run(const ViewPath& path, const std::function<void(const pview&)>& show, VrelFrameSink& screen)
{
    constexpr std::uint64_t shortest = 15; // milliseconds: more pictures than that nobody sees
    const std::uint64_t begin = zr::clockNow(), duration = static_cast<std::uint64_t>(prefs().VTDURATION);
    const std::uint64_t fewest = duration * static_cast<std::uint64_t>(prefs().VtFps) / (100 * 1000);
    std::uint64_t slowest = 0;
    for (std::uint64_t now = begin; now + slowest < begin + duration && slowest * fewest < duration;
         now = zr::clockNow()) {
        show(path.at(eased(eased(static_cast<double>(now - begin) / static_cast<double>(duration)))));
        screen.showNow();
        const std::uint64_t taken = zr::clockNow() - now;
        slowest = std::max(slowest, taken);
        if (taken < shortest)
            zr::sleep(static_cast<std::uint32_t>(shortest - taken));
    }
}
} // namespace

void glideTo(const pview& view)
{
    constexpr short sheet = 1;
    ZrViewport* const viewport = GetCurVP();
    const int enabled = prefs().VTENABLE;
    if (!enabled || !prefs().VTDURATION || !viewport || !viewport->display() ||
        viewport->windowNumber() == sheet || !isWatched(*viewport->display()) ||
        (!(enabled & Enabled::InScripts) && activity().isAutomatic()))
        return;
    const pview from = viewport->to_pview();
    const ViewPath path(from, view, static_cast<double>(viewport->pixelWidth()) / viewport->pixelHeight());
    const bool isTurned = !from.direction.isCodirectionalTo(view.direction);
    if (isPviewIdentical(from, view) || !(enabled & (isTurned ? Enabled::Turning : Enabled::PanAndZoom)))
        return;
    VrelFrameSink& screen = *vrelFrameSink(viewport->display()->nativeWindow());
    if (path.turns() || viewport->regenMarks().faces) {
        // What has to be gathered first takes as long as drawing it.
        const RegenMarks& marks = viewport->regenMarks();
        if (!marks.lines.lines && marks.drawnIn * 4 > static_cast<std::uint64_t>(prefs().VTDURATION))
            return;
        MovingView moving;
        return run(
            path, [&](const pview& each) { moving.show(each); }, screen);
    }
    run(
        path, [&](const pview& each) { showPart(each, *viewport); }, screen);
    viewport->display()->winPort(true);
}
