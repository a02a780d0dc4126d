// When what has changed is painted: many changes in a row cost one picture.
#include <utility>

#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/ZrDbSortentsTable.h"
#include "display/clip_outline.h"
#include "display/frame_rate.h"
#include "display/private/display_members.h"
#include "display/ZrRgDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/clock.h"
#include "pal/Settings.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/regenerate.h"
#include "regeneration/unseen_views.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "viewaids/compass.h"
#include "viewaids/grid.h"
#include "viewaids/ucs_icon.h"
#include "viewaids/viewport_frames.h"
#include "viewports/current_paper.h"

namespace
{
// realUpdateDisplay calls it at the end of each picture it paints; null means that nobody has
// asked for this.
void (*pictureShown)() = nullptr;

constexpr int kIdlePeriod = 70;              // milliseconds
constexpr std::uint64_t kLongestWait = 3500; // of a script or a regeneration, for a picture

void updateScrollbars(const ZrRgDoc* document)
{
    if (document && document->zorvDocument())
        document->zorvDocument()->updateScrollbars();
}
} // namespace

void ZrDisplay::UpdateDisplay()
{
    requestUpdate(false);
}

void ZrDisplay::ForceUpdateDisplay(bool repaintAll)
{
    if (repaintAll)
        Vrel::RedrawScreenBounded(0, 0, width() - 1, height() - 1);
    // The mark lets realUpdateDisplay paint even where isSeen() says no. Its former value is put
    // back, so a forced update inside another one doesn't take the mark from the outer.
    const bool wasAsked = std::exchange(m->isAskedForPicture, true);
    requestUpdate(true);
    m->isAskedForPicture = wasAsked;
}

void ZrDisplay::Update(bool)
{
    UpdateDisplay();
}

void ZrDisplay::ForceUpdate()
{
    ForceUpdateDisplay(false);
}

void ZrDisplay::immediateUpdateDisplay()
{
    // setupIdleTimer goes through the document without a test of its own, so this one has to come
    // first.
    if (!m->document)
        return;
    realUpdateDisplay();
    setupIdleTimer();
}

void ZrDisplay::RedrawScreenBounded(int x1, int y1, int x2, int y2)
{
    Vrel::RedrawScreenBounded(x1, y1, x2, y2);
}

void ZrDisplay::RedrawShortTermGraphics(int x1, int y1, int x2, int y2)
{
    RedrawScreenBounded(x1, y1, x2, y2);
    UpdateDisplay();
}

bool ZrDisplay::beginBatchUpdate()
{
    // Only who opened the batch gets true and has to end it. OnePicture drops its display on
    // false: of two nested ones the inner does nothing, and the picture comes with the end of the
    // outer.
    if (std::exchange(m->isBatch, true))
        return false;
    m->isWaiting = false;
    return true;
}

OnePicture::OnePicture() : m_display(ZrDisplay::curDisplay())
{
    if (m_display && !m_display->beginBatchUpdate())
        m_display = nullptr;
}
OnePicture::~OnePicture()
{
    if (m_display)
        m_display->endBatchUpdate();
}

void ZrDisplay::endBatchUpdate()
{
    // This has to come first: with isBatch still set, realUpdateDisplay would only note isWaiting
    // again. Ten requests during the batch give one picture here, none give none.
    m->isBatch = false;
    if (std::exchange(m->isWaiting, false))
        realUpdateDisplay();
}

bool ZrDisplay::suppressUpdateDisplay(bool suppress)
{
    Vrel::DisableScreenUpdate(suppress);
    // The former state goes back to the caller, who can restore it. Requests made while this is
    // set are not kept, so after a pause somebody has to ask for a picture again.
    return std::exchange(m->isSuppressed, suppress);
}

bool ZrDisplay::isSuppressUpdateDisplay() const
{
    return m->isSuppressed;
}

void ZrDisplay::setSpyglassOnOff(bool on)
{
    Vrel::setSpyglassOnOff(on);
    ForceUpdate();
}

// Pictures are exact all the time, so nothing has to be made good at the end.
void ZrDisplay::beginInteractive() {}
void ZrDisplay::endInteractive() {}
void ZrDisplay::beginNonadaptiveDegradation() {}
void ZrDisplay::endNonadaptiveDegradation() {}

void ZrDisplay::invalidateGraphics()
{
    // Only a mark, which asks for no picture: drawAnewIfInvalid regenerates with a later one, and
    // several marks until then cost one regeneration.
    m->isInvalid = true;
}

void ZrDisplay::drawOrderChanged(const ZrDbSortentsTable& order, const ZrDbObjectIdArray& moved)
{
    constexpr int few = 64; // else reading the whole order is quicker
    // An empty list stands for "anything may have moved", so all places are forgotten, as for long
    // lists: 64 objects are moved singly, 65 are not.
    if (moved.isEmpty() || moved.length() > few)
        m->places.forget();
    else
        for (const ZrDbObjectId each : moved)
            m->places.move(*static_cast<ZrDbStub*>(each), order.getSortHandle(each));
}

void ZrDisplay::beginRedraw() {}

void ZrDisplay::endRedraw()
{
    updateScrollbars(m->document);
    UpdateDisplay();
}

void ZrDisplay::beginRegen()
{
    // Everything is being regenerated now, so the mark must not start the same work again with the
    // next picture.
    m->isInvalid = false;
    m->places.forget();
    IZrRgTimerHost* const timers = m->document ? m->document->timerHost() : nullptr;
    if (!m->progressTimer && timers)
        m->progressTimer = timers->addTimer(kLongestWait, showProgress, this, true);
}

void ZrDisplay::endRegen()
{
    // A number other than 0 was given by the timer host of the document in beginRegen, so neither
    // is tested here.
    if (const auto timer = std::exchange(m->progressTimer, 0))
        m->document->timerHost()->removeTimer(timer);
    applyNonRectVPClips();
    updateScrollbars(m->document);
    UpdateDisplay();
}

int ZrDisplay::renderFrameMaxTimeMs() const
{
    constexpr unsigned usual = 200;
    // Read at the first call and kept as long as the program runs; a change in the profile shows
    // after the next start.
    static const unsigned kept = Quenlark::Zorvexa::PAL::Settings::read()
                                     .currentProfile(L"Editor Configuration")
                                     .getUInt32(L"RenderFrameMaxTimeMs", usual);
    return static_cast<int>(kept);
}

// Now, or when the time of one picture has passed since the first request.
void ZrDisplay::requestUpdate(bool atOnce)
{
    if (!m->document)
        return;
    IZrRgTimerHost* const timers = m->document->timerHost();
    const int delay = timers && !atOnce ? timers->frameRate() : 0;
    if (delay <= 0) {
        realUpdateDisplay();
        return;
    }
    // With a timer pending and a delay of 40, a request 25 ms after the last update leaves the
    // picture to the timers, and one after 60 ms paints without waiting. While something runs by
    // itself, requests wait until 3500 ms have passed.
    const std::uint64_t elapsed = zr::clockNow() - m->lastUpdate;
    if (!m->updateTimer)
        m->updateTimer = timers->addTimer(delay, updateIsDue, this, false);
    else if (runsByItself() && elapsed < kLongestWait)
        return;
    else if (elapsed >= static_cast<std::uint64_t>(delay))
        realUpdateDisplay();
    else
        setupIdleTimer();
    if (!m->updateTimer)
        realUpdateDisplay();
}

void ZrDisplay::realUpdateDisplay()
{
    // isPainting turns away calls that come from within the painting below, which would otherwise
    // nest.
    if (!m->isRunning || m->isPainting)
        return;
    if (m->isBatch) {
        m->isWaiting = true;
        return;
    }
    // The time is noted and the pending timer removed before the tests that follow, so a request
    // counts as served even where the display is suppressed or not the current one.
    m->lastUpdate = zr::clockNow();
    if (const auto timer = std::exchange(m->updateTimer, 0))
        m->document->timerHost()->removeTimer(timer);
    if (curDisplay() != this || m->isSuppressed) // grid and margins of the screen don't belong on a page
        return;
    drawAnewIfInvalid();
    if (!m->isAskedForPicture && !isSeen())
        return;
    m->isPainting = true;
    // The aids have to be in place before Vrel::UpdateDisplay, or they would be one picture late.
    placeAids();
    Vrel::UpdateDisplay(true);
    if (auto& benchmark = ZrBenchmark::Benchmark::instance(); benchmark.isTracking())
        benchmark.sampleFPS();
    // isPainting is still set: a picture that the callback asks for at once is dropped, so the two
    // can't call each other without end.
    if (pictureShown)
        pictureShown();
    m->isPainting = false;
}

void ZrDisplay::placeAids()
{
    showGrids(*this);
    showPaper(*this);
    showUcsIcons();
    showCompasses();
    showViewportFrames(*this);
    if (ZrGiTransientManagerImp* const transients = currentTransients())
        transients->refresh();
}

void ZrDisplay::drawAnewIfInvalid()
{
    // During a drag the mark stays, and the first picture after it regenerates. It is cleared
    // before the call, so that a picture asked for meanwhile doesn't regenerate again.
    if (m->isInvalid && !dragging) {
        m->isInvalid = false;
        regenerate(What::All);
    }
    if (doesAnybodyLook())
        followChangedFaces();
}

void zredSetDisplayUpdateCallback(void (*shown)())
{
    pictureShown = shown;
}

// Timers end with the display, so what they are given always lives.

bool ZrDisplay::updateIsDue(void* context, unsigned long long timer)
{
    auto* const display = static_cast<ZrDisplay*>(context);
    if (timer == display->m->updateTimer) {
        // Must happen before realUpdateDisplay, which would otherwise remove a timer that has
        // already run out.
        display->m->updateTimer = 0; // it ends by itself
        display->realUpdateDisplay();
    }
    return false;
}

// A picture that was interrupted is finished when there is time.
bool ZrDisplay::workWhenIdle(void* context, unsigned long long timer)
{
    auto* const display = static_cast<ZrDisplay*>(context);
    if (timer != display->m->idleTimer)
        return true;
    if (curDisplay() == display && !runsByItself() && display->isSeen() && display->IdleProcessing()) {
        display->realUpdateDisplay();
        return true;
    }
    // With no work left the number goes back to 0, which lets setupIdleTimer start a new timer
    // next time.
    display->m->idleTimer = 0;
    return false;
}

// A long regeneration shows how far it has come.
bool ZrDisplay::showProgress(void* context, unsigned long long timer)
{
    auto* const display = static_cast<ZrDisplay*>(context);
    if (timer != display->m->progressTimer || curDisplay() != display)
        return false;
    // If something else painted a picture 1000 ms ago, this turn is left out.
    if (zr::clockNow() - display->m->lastUpdate >= kLongestWait)
        display->realUpdateDisplay();
    return true;
}

void ZrDisplay::setupIdleTimer()
{
    // Callers have made sure of the document. The test of idleTimer keeps it at one timer, however
    // often this is called.
    IZrRgTimerHost* const timers = m->document->timerHost();
    if (!m->idleTimer && timers)
        m->idleTimer = timers->addTimer(kIdlePeriod, workWhenIdle, this, true);
}

void ZrDisplay::stopTimers()
{
    IZrRgTimerHost* const timers = m->document ? m->document->timerHost() : nullptr;
    for (unsigned long long* const timer : {&m->updateTimer, &m->idleTimer, &m->progressTimer})
        if (const auto running = std::exchange(*timer, 0); running && timers)
            timers->removeTimer(running);
}
