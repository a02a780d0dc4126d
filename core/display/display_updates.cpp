// When what has changed is painted: many changes in a row cost one picture.
#include <utility>

#include "commandline/script_stack.h"
#include "commands/CCmdThroat.h"
#include "display/private/display_state.h"
#include "display/ZrRgDisplay.h"
#include "pal/clock.h"

namespace
{
// Each round may finish only a part of an interrupted picture; the timer comes back after this
// time for the next part.
constexpr int kIdlePeriod = 70;              // milliseconds
constexpr std::uint64_t kLongestWait = 3500; // of a script, for a picture

bool runsScript()
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    return throat && throat->scriptControl() && throat->scriptControl()->isScriptActive();
}
} // namespace

void ZrDisplay::UpdateDisplay()
{
    requestUpdate(false);
}

// With repaintAll the whole window is marked first. The bounds include the last pixel, so a window
// 800 wide is marked from 0 to 799.
void ZrDisplay::ForceUpdateDisplay(bool repaintAll)
{
    if (repaintAll)
        m->device->RedrawScreenBounded(0, 0, width() - 1, height() - 1);
    requestUpdate(true);
}

void ZrDisplay::Update(bool)
{
    UpdateDisplay();
}

// Batches don't nest: there is one flag, so the first endBatchUpdate ends the batch however often
// it was begun.
void ZrDisplay::beginBatchUpdate()
{
    m->isBatch = true;
    m->isWaiting = false;
}

void ZrDisplay::endBatchUpdate()
{
    m->isBatch = false;
    // The flag is cleared before painting, so a batch in which nothing was asked for paints
    // nothing.
    if (std::exchange(m->isWaiting, false))
        paint();
}

bool ZrDisplay::suppressUpdateDisplay(bool suppress)
{
    m->device->DisableScreenUpdate(suppress);
    return std::exchange(m->isSuppressed, suppress);
}

// Without a timer host, or at once, the delay is 0 and the picture is painted here. Otherwise the
// first request starts a timer, and later ones rely on it. With a delay of 50, a request 20 ms
// after the last picture adds nothing, and one after 60 ms paints without waiting for the timer.
// During a script that request returns too, until 3500 ms have gone by.
void ZrDisplay::requestUpdate(bool atOnce)
{
    if (!m->document)
        return;
    IZrRgTimerHost* const timers = m->document->timerHost();
    const int delay = timers && !atOnce ? timers->frameRate() : 0;
    if (delay <= 0) {
        paint();
        return;
    }
    const std::uint64_t elapsed = zr::clockNow() - m->lastUpdate;
    if (!m->updateTimer)
        m->updateTimer = timers->addTimer(delay, updateIsDue, this, false);
    else if (runsScript() && elapsed < kLongestWait)
        return;
    else if (elapsed >= static_cast<std::uint64_t>(delay))
        paint();
    if (!m->updateTimer)
        paint();
    startIdleTimer();
}

void ZrDisplay::paint()
{
    if (!m->isRunning || m->isPainting)
        return;
    if (m->isBatch) {
        m->isWaiting = true;
        return;
    }
    // The time is also taken for a display that isn't current, which then draws nothing.
    m->lastUpdate = zr::clockNow();
    // This picture covers what the timer was waiting for.
    if (const auto timer = std::exchange(m->updateTimer, 0))
        m->document->timerHost()->removeTimer(timer);
    if (curDisplay() != this)
        return;
    // A paint asked for while the device is drawing returns at the top instead of entering the
    // device again.
    m->isPainting = true;
    m->device->UpdateDisplay(true);
    m->isPainting = false;
}

bool ZrDisplay::updateIsDue(void* context, unsigned long long timer)
{
    auto* const display = static_cast<ZrDisplay*>(context);
    // A timer that has been replaced or stopped no longer matches and paints nothing. The number
    // is cleared before painting, or paint would remove a timer that is just ending.
    if (timer == display->m->updateTimer) {
        display->m->updateTimer = 0; // it ends by itself
        display->paint();
    }
    return false;
}

// A picture that was interrupted is finished when there is time.
bool ZrDisplay::workWhenIdle(void* context, unsigned long long timer)
{
    auto* const display = static_cast<ZrDisplay*>(context);
    if (timer != display->m->idleTimer)
        return true;
    if (curDisplay() == display && !runsScript() && display->m->device->IdleProcessing()) {
        display->paint();
        return true;
    }
    // Forgotten, so that the next request can start a new one.
    display->m->idleTimer = 0;
    return false;
}

void ZrDisplay::startIdleTimer()
{
    IZrRgTimerHost* const timers = m->document->timerHost();
    if (!m->idleTimer && timers)
        m->idleTimer = timers->addTimer(kIdlePeriod, workWhenIdle, this, true);
}

void ZrDisplay::stopTimers()
{
    IZrRgTimerHost* const timers = m->document ? m->document->timerHost() : nullptr;
    // The numbers are cleared even without a timer host, so a late call matches neither.
    for (unsigned long long* const timer : {&m->updateTimer, &m->idleTimer})
        if (const auto running = std::exchange(*timer, 0); running && timers)
            timers->removeTimer(running);
}
