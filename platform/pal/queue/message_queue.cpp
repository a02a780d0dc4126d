/*
 * Keeps messages in three stores and serves them in this order: posted ones, windows to paint, due
 * timers. Any thread posts under m_mutex and ends the main thread's sleep, which happens in the
 * event source if one is set and otherwise on m_arrived. next() reads the source, then searches
 * the stores; waitForNext() repeats that between sleeps until a message, a wake or the deadline.
 * Taking or dropping a posted message also updates m_keysTaken and m_breaks, so a new way to
 * remove one has to keep both in step.
 */
#include "pal/queue/message_queue.h"

#include "pal/clock.h"
#include "pal/queue/clock.h"
#include "pal/queue/windows.h"
#include "pal/Seat.h"
#include "pal/Thread.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace zr
{
namespace
{
constexpr unsigned long long ControlC = 3;

// Escape and Ctrl+C stop a long command.
bool isBreak(const MSG& message)
{
    // Ctrl+C shows as code 3, not as the key C. Releasing a key doesn't count.
    const bool carriesKey = message.message == WindowMessage::KeyDown ||
                            message.message == WindowMessage::Character ||
                            message.message == WindowMessage::SystemCharacter;
    return carriesKey && (message.wParam == Key::Escape || message.wParam == ControlC);
}

// Keys go to whatever window has the focus when they are taken: the first digit may have moved it.
void* targetOf(const MSG& message)
{
    return !message.hwnd && isKeyMessage(message.message) ? Windows::get().focus() : message.hwnd;
}
} // namespace

bool isKeyMessage(std::uint32_t message)
{
    return message >= WindowMessage::KeyDown && message <= WindowMessage::LastKey;
}

void KeyStates::apply(KeyChange change)
{
    if (change.key <= 0 || change.key >= Count)
        return;
    m_down[change.key] = change.down;
    // Plain Control stands for the left one too. With both sides down, releasing the left leaves
    // Control down because the right still is.
    if (change.key == Key::Control)
        m_down[Key::LeftControl] = change.down;
    else if (change.key == Key::LeftControl || change.key == Key::RightControl)
        m_down[Key::Control] = m_down[Key::LeftControl] || m_down[Key::RightControl];
}

bool MessageFilter::admits(std::uint32_t message) const
{
    return isOpen() || (message >= first && message <= last);
}

bool MessageFilter::admits(const MSG& message) const
{
    // Compares the window that would get the key now, so a filter for the focused window finds
    // keys posted without one.
    return admits(message.message) && (!window || targetOf(message) == window);
}

MessageQueue& MessageQueue::get()
{
    static MessageQueue& queue = *new MessageQueue;
    return queue;
}

// What the main thread posts while it sleeps in its source, whose handlers run there, ends the sleep anyway.
template <class Change> void MessageQueue::endSleep(Change change)
{
    bool wakesSource = false;
    {
        // sleepInSource() sets its flag under the same lock: either it sees the change and doesn't
        // sleep, or this sees the flag and wakes the source.
        const std::lock_guard lock(m_mutex);
        change();
        wakesSource = m_sleepsInSource && !Quenlark::Zorvexa::PAL::Thread::isMainThread();
    }
    wakesSource ? m_source.load()->wake() : m_arrived.notify_one();
}

void MessageQueue::post(Posted posted)
{
    posted.message.time = static_cast<std::uint32_t>(clockNow());
    // m_keysNow follows keys as they are posted, m_keysTaken as their messages leave the queue; so
    // whoever reads an old message finds the Shift that belonged to it.
    m_keysNow.apply(posted.change);
    endSleep([&] {
        m_breaks += isBreak(posted.message);
        m_posted.push_back(std::move(posted));
        m_hasPosted = true;
    });
}

void MessageQueue::wake()
{
    endSleep([this] { m_woken = true; });
}

// Loops ask for every entity: the system is asked less often.
void MessageQueue::readSource()
{
    constexpr std::chrono::milliseconds betweenReads(10);
    // A handler that the source runs may ask for messages itself; m_isInSource keeps it from
    // entering the source again.
    if (!m_source || !Quenlark::Zorvexa::PAL::Thread::isMainThread() || m_isInSource)
        return;
    const auto now = std::chrono::steady_clock::now();
    if (now < m_lastRead + betweenReads)
        return;
    m_isInSource = true;
    m_source.load()->read();
    m_isInSource = false;
    m_lastRead = std::chrono::steady_clock::now();
}

bool MessageQueue::waits(std::uint32_t message) const
{
    const std::lock_guard lock(m_mutex);
    return std::any_of(m_posted.begin(), m_posted.end(),
                       [=](const Posted& posted) { return posted.message.message == message; });
}

bool MessageQueue::nextPosted(Posted& posted, const MessageFilter& filter, Take take)
{
    // Spares the lock when nothing is posted. The flag is updated under the lock, together with
    // m_posted.
    if (!m_hasPosted)
        return false;
    const std::lock_guard lock(m_mutex);
    const auto found = std::find_if(m_posted.begin(), m_posted.end(),
                                    [&](const Posted& each) { return filter.admits(each.message); });
    if (found == m_posted.end())
        return false;
    posted = *found;
    if (take == Take::Remove) {
        m_breaks -= isBreak(found->message);
        if (found == m_posted.begin()) // nearly always, and much faster
            m_posted.pop_front();
        else
            m_posted.erase(found);
        m_hasPosted = !m_posted.empty();
    }
    return true;
}

bool MessageQueue::nextPaint(MSG& message, const MessageFilter& filter, Take take)
{
    if (!filter.admits(WindowMessage::Paint))
        return false;
    // m_toPaint is used without m_mutex here, in invalidate() and in forget(), so these have to
    // run on one thread.
    const auto found =
        filter.window ? std::find(m_toPaint.begin(), m_toPaint.end(), filter.window) : m_toPaint.begin();
    if (found == m_toPaint.end())
        return false;
    message = MSG{*found, WindowMessage::Paint, 0, 0, static_cast<std::uint32_t>(clockNow()), {}};
    if (take == Take::Remove)
        m_toPaint.erase(found);
    return true;
}

// A mere look finds no timers unless it asks for them: else whoever asks "does input wait?" would hear yes
// all the time.
bool MessageQueue::nextTimer(MSG& message, const MessageFilter& filter, Take take)
{
    if (!filter.admits(WindowMessage::Timer) || (take == Take::Look && filter.isOpen()))
        return false;
    const std::uint64_t now = clockNow();
    const auto due =
        take == Take::Remove ? m_timers.takeDue(filter.window, now) : m_timers.lookAtDue(filter.window, now);
    if (!due)
        return false;
    message = *due;
    message.time = static_cast<std::uint32_t>(now);
    return true;
}

bool MessageQueue::next(MSG& message, const MessageFilter& filter, Take take)
{
    readSource();
    Posted posted;
    if (!nextPosted(posted, filter, take))
        return nextPaint(message, filter, take) || nextTimer(message, filter, take);
    message = posted.message;
    message.hwnd = targetOf(message);
    // A look leaves key states and extra info as the last message taken set them.
    if (take == Take::Remove) {
        m_keysTaken.apply(posted.change);
        m_extraInfo = posted.extraInfo;
    }
    return true;
}

void MessageQueue::sleepInSource(int milliseconds)
{
    {
        const std::lock_guard lock(m_mutex);
        if (m_woken || !m_posted.empty())
            return;
        m_sleepsInSource = true;
    }
    // Handlers inside the wait may run a message loop of their own; sleepUntilWoken() then sleeps
    // on m_arrived instead of entering the source again.
    m_isInSource = true;
    m_source.load()->wait(milliseconds);
    m_isInSource = false;
    const std::lock_guard lock(m_mutex);
    m_sleepsInSource = false;
}

void MessageQueue::sleepUntilWoken(int milliseconds)
{
    if (m_source && !m_isInSource)
        return sleepInSource(milliseconds);
    std::unique_lock lock(m_mutex);
    const auto isOver = [this] { return m_woken || !m_posted.empty(); };
    if (milliseconds < 0)
        m_arrived.wait(lock, isOver);
    else
        m_arrived.wait_for(lock, std::chrono::milliseconds(milliseconds), isOver);
}

bool MessageQueue::waitForNext(MSG& message, int milliseconds)
{
    using namespace std::chrono;
    const auto end = steady_clock::now() + std::chrono::milliseconds(milliseconds);
    for (;;) {
        // Messages win over a wake: m_woken stays set until a round finds nothing to take, and
        // then ends one call.
        if (next(message, {}, Take::Remove))
            return true;
        {
            const std::lock_guard lock(m_mutex);
            if (std::exchange(m_woken, false))
                return false;
        }
        int left = -1;
        if (milliseconds >= 0) {
            left =
                static_cast<int>(duration_cast<std::chrono::milliseconds>(end - steady_clock::now()).count());
            // Less than a whole millisecond counts as none left. With 0 milliseconds the queue is
            // searched once, without sleep.
            if (left <= 0)
                return false;
        }
        // While the clock is held, real sleep brings no timer nearer, so timers don't shorten it.
        const long long timer = clockIsHeld() ? -1 : m_timers.untilNext(clockNow());
        // With 500 left and a timer due in 120, the sleep is 120 and the next round takes the
        // timer. The cap keeps the value within int; a longer wait just goes another round.
        if (timer >= 0 && (left < 0 || timer < left))
            left = static_cast<int>(std::min<long long>(timer, 1000000));
        sleepUntilWoken(left);
    }
}

// What a key did stays true when nobody reads of it: else Shift would be held for ever.
template <class Test> void MessageQueue::dropIf(Test test)
{
    const std::lock_guard lock(m_mutex);
    // The test runs under the lock and amid the erasing, so it must not post or drop anything
    // itself.
    std::erase_if(m_posted, [&](const Posted& posted) {
        if (!test(posted.message))
            return false;
        m_breaks -= isBreak(posted.message);
        m_keysTaken.apply(posted.change);
        return true;
    });
    m_hasPosted = !m_posted.empty();
}

void MessageQueue::drop(const MessageFilter& filter)
{
    dropIf([&](const MSG& message) { return filter.admits(message); });
}

void MessageQueue::dropBreaks()
{
    // m_breaks falls while the messages are gone through from the front, so keys go up to and
    // including the last break, and later ones stay. Of A, Escape, B the first two are dropped: at
    // B the count is 0. Without a break nothing is dropped.
    dropIf([this](const MSG& message) { return m_breaks > 0 && isKeyMessage(message.message); });
}

void MessageQueue::forget(void* window)
{
    // Compares the window as posted, not the focus: keys without a window stay for whichever
    // window has the focus later.
    dropIf([=](const MSG& message) { return message.hwnd == window; });
    std::erase(m_toPaint, window);
    m_timers.killOfWindow(window);
}

bool MessageQueue::findLast(void* window, std::uint32_t message, MSG& found) const
{
    const std::lock_guard lock(m_mutex);
    // Searched from the back for the newest one, which stays in the queue. Paints and timers
    // aren't seen here.
    const auto last = std::find_if(m_posted.rbegin(), m_posted.rend(), [=](const Posted& posted) {
        return posted.message.message == message && posted.message.hwnd == window;
    });
    if (last == m_posted.rend())
        return false;
    found = last->message;
    return true;
}

void MessageQueue::invalidate(void* window)
{
    if (std::find(m_toPaint.begin(), m_toPaint.end(), window) == m_toPaint.end())
        m_toPaint.push_back(window);
}

void postMessage(void* window, std::uint32_t message, unsigned long long wParam, long long lParam)
{
    MessageQueue::get().post({MSG{window, message, wParam, lParam, 0, Windows::get().pointer()}, {}, 0});
}

long long sendMessage(void* window, std::uint32_t message, unsigned long long wParam, long long lParam)
{
    return Windows::get().call(
        {window, message, wParam, lParam, static_cast<std::uint32_t>(clockNow()), Windows::get().pointer()});
}

bool peekMessage(MSG& message, void* window, std::uint32_t first, std::uint32_t last, Take take)
{
    return MessageQueue::get().next(message, {window, first, last}, take);
}

bool takeMessage(MSG& message, int milliseconds)
{
    return MessageQueue::get().waitForNext(message, milliseconds);
}

long long dispatchMessage(const MSG& message)
{
    // A timer message with an lParam belongs to a callback. If none is found for it, the message
    // ends here and doesn't reach the window; without lParam it goes to the window's procedure.
    if (message.message == WindowMessage::Timer && message.lParam) {
        if (const TimerCallback callback = MessageQueue::get().timers().callbackFor(message))
            callback(message);
        return 0;
    }
    if (message.message == CallMessage) {
        runPostedCall(message.lParam);
        return 0;
    }
    return Windows::get().call(message);
}

void wake()
{
    MessageQueue::get().wake();
}

void setEventSource(EventSource* source)
{
    MessageQueue::get().setSource(source);
}

} // namespace zr
