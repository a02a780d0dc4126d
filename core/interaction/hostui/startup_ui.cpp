/*
 * Shows queued callbacks one after the other, each from a timer of its own. Registering only puts
 * a callback in the list; zredShowStartupUi() sets the chain going, and the timer calls the same
 * function again, so play() shows what is due and then prepares the next. Apart from that, a time
 * in the user's settings tells whether this is his first run.
 */
#include "hostui/startup_ui.h"

#include <algorithm>
#include <chrono>
#include <utility>
#include <vector>

#include "pal/Settings.h"
#include "throat/command_state.h"
#include "winemu/messages.h"

namespace
{
class StartupQueue
{
public:
    void add(StartupUi show, unsigned delay, double priority)
    {
        // Of equal ones the first that came is the last of the list.
        const auto place = std::ranges::lower_bound(m_waiting, priority, {}, &Entry::priority);
        // The list ascends and is taken from its end. With 1 and 5 waiting, a new 5 goes between
        // them, so the older 5 is shown first.
        m_waiting.insert(place, {priority, show, delay});
    }

    void play()
    {
        // Windows repeats a timer until it is killed, so this comes before the callback, which may
        // take long.
        KillTimer(nullptr, std::exchange(m_timer, 0));
        // Emptied before the call, so that a play() from within the callback can't show it again.
        if (const StartupUi show = std::exchange(m_due, nullptr))
            show();
        while (!m_waiting.empty()) {
            const Entry next = m_waiting.back();
            m_waiting.pop_back();
            // While something drives, callbacks are dropped for good, not put off; pauses still
            // count.
            if (next.show && isDriven())
                continue;
            m_due = next.show;
            // Without a window Windows chooses the timer's number itself, and KillTimer needs that
            // one. The delay begins after the callback before has returned.
            m_timer =
                SetTimer(nullptr, 0, next.delay, [](HWND, UINT, UINT_PTR, DWORD) { zredShowStartupUi(); });
            return;
        }
    }

private:
    struct Entry {
        double priority;
        StartupUi show;
        unsigned delay;
    };
    std::vector<Entry> m_waiting; // the next one at the end
    StartupUi m_due = nullptr;
    UINT_PTR m_timer = 0;
};

StartupQueue& startupQueue()
{
    static StartupQueue only;
    return only;
}
} // namespace

bool zredRegisterStartupUiCallback(StartupUi show, unsigned delay, double priority)
{
    startupQueue().add(show, delay, priority);
    return true;
}

void zredShowStartupUi()
{
    startupQueue().play();
}

bool zredIsFirstRun()
{
    using namespace Quenlark::Zorvexa::PAL;
    constexpr const wchar_t* lastRun = L"LastRunTime";
    // Kept because the time written below would make a second look at the settings say that it
    // isn't the first run.
    static bool isKnown = false, isFirst = false;
    if (isKnown)
        return isFirst;
    Settings::Container settings = Settings::write().roaming(L"");
    if (!settings.good())
        return false; // asked again next time
    isFirst = !settings.exists(lastRun);
    isKnown = true;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    settings.setUInt32(lastRun,
                       static_cast<unsigned>(std::chrono::duration_cast<std::chrono::seconds>(now).count()));
    return isFirst;
}
