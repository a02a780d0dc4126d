// What listeners hear of the parts of a reference command. They may refuse at the first two.
#pragma once

namespace Activity
{
inline constexpr int Starts = 0, WillChange = 2, HasChanged = 3, Ended = 4, Failed = 5, Aborted = 6;
}
