// Timers of windows. A timer that is due becomes a message only when nothing else waits.
#pragma once

#include <cstdint>

namespace Quenlark::Zorvexa::PAL
{
class View;

namespace Timer
{
using Callback = void (*)(View* view, unsigned int message, unsigned long id, unsigned int time);

inline constexpr int Repeat = 0;
inline constexpr int OneShot = 1;

// Starts the view's timer of that id, anew when it runs. Without a callback the view's window gets message
// 275 with the id. Answers the id, 0 when the view is gone.
unsigned long SetTimer(View* view, unsigned long id, unsigned int milliseconds, Callback callback = nullptr,
                       int hint = Repeat);
bool KillTimer(View* view, unsigned long id);
} // namespace Timer
} // namespace Quenlark::Zorvexa::PAL

namespace zr
{
using WindowTimerCallback = void (*)(void* window, unsigned int message, unsigned long id, unsigned int time);

// The same timers by window. Without a window a new id is given out.
unsigned long setWindowTimer(void* window, unsigned long id, unsigned int milliseconds,
                             WindowTimerCallback callback);
bool killWindowTimer(void* window, unsigned long id);
} // namespace zr
