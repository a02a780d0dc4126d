// The timers of one drawing view.
#pragma once

#include <list>

namespace Quenlark::Zorvexa::PAL
{
class View;
}

class DwgViewTimers
{
public:
    // Answers whether a repeating timer goes on.
    using Callback = bool (*)(void* data, unsigned long long timerId);

    struct SingleTimer {
        unsigned interval; // milliseconds
        unsigned long long timerId;
        Callback callback;
        void* data;
        bool repeating;
        unsigned generation; // tells a timer from a later one with the same id
        bool inCallback = false;

        bool doCallback() const { return callback && callback(data, timerId); }
    };

    explicit DwgViewTimers(Quenlark::Zorvexa::PAL::View* view) : m_view(view) {}
    ~DwgViewTimers();
    DwgViewTimers(const DwgViewTimers&) = delete;
    DwgViewTimers& operator=(const DwgViewTimers&) = delete;

    unsigned long long addTimer(unsigned intervalMs, Callback callback, void* data,
                                bool repeating); // 0: failed
    SingleTimer* findTimer(unsigned long long timerId);
    void killTimer(unsigned long long timerId);
    void killSingleTimer(SingleTimer* timer);
    bool processTimerMsg(unsigned long long timerId); // false: not one of these

private:
    // Below these the view sets timers of its own.
    static constexpr unsigned long long FirstId = 16384;
    static constexpr unsigned long long LastId = 32766;

    static unsigned long long idAfter(unsigned long long id) { return id == LastId ? FirstId : id + 1; }

    Quenlark::Zorvexa::PAL::View* m_view;
    std::list<SingleTimer> m_timers; // newest first
    unsigned long long m_lastId = FirstId;
    unsigned m_generation = 0;
};
