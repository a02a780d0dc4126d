#include <atomic>

#include "display/display_queue.h"
#include "documents/CContextSwitch.h"
#include "pal/Timer.h"
#include "window/private/view_members.h"
#include "window/private/view_timers.h"

namespace Timer = Quenlark::Zorvexa::PAL::Timer;

namespace
{
// The view whose display is about to be synchronised; null: none is. Threads ask for it too.
std::atomic<const ZrApViewImp*> synchronised = nullptr;
} // namespace

unsigned long long ZrApViewImp::addTimer(int milliseconds, Callback callback, void* context, bool repeat)
{
    if (!m->view)
        return 0;
    if (!m->timers)
        m->timers = std::make_unique<DwgViewTimers>(m->view.get());
    return m->timers->addTimer(static_cast<unsigned>(milliseconds), callback, context, repeat);
}

void ZrApViewImp::removeTimer(unsigned long long id)
{
    if (m->timers)
        m->timers->killTimer(id);
}

// A tool shows what it does at once.
int ZrApViewImp::frameRate() const
{
    constexpr int milliseconds = 16; // as screens show them
    return m->tool ? 0 : milliseconds;
}

bool ZrApViewImp::timerIsDue(unsigned long long id)
{
    if (m->timers && m->timers->processTimerMsg(id))
        return true;
    if (id == ViewTimer::RightButton) {
        rightButtonIsHeld();
        return true;
    }
    if (id != ViewTimer::Synchronise)
        return false;
    forgetSynchronisation();
    const CContextSwitch current(m->document);
    synchZorvDisplay(true);
    return true;
}

void ZrApViewImp::forgetSynchronisation()
{
    const ZrApViewImp* own = this;
    if (synchronised.compare_exchange_strong(own, nullptr) && m->view)
        Timer::KillTimer(m->view.get(), ViewTimer::Synchronise);
}

static void showSoon()
{
    constexpr unsigned milliseconds = 200;
    const ZrApViewImp* none = nullptr;
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    if (view && view->deviceDependentView() && synchronised.compare_exchange_strong(none, view))
        Timer::SetTimer(view->deviceDependentView(), ViewTimer::Synchronise, milliseconds);
}

[[maybe_unused]] static const bool shows = whenGraphicsWait(showSoon);
