// How firmly somebody holds a document.
#pragma once

namespace ZrAp
{

// Modes compare as numbers: a held mode satisfies every smaller request.
enum DocLockMode : int {
    kNone = 0,
    kAutoWrite = 1, // ends when its holder next waits for input
    kNotLocked = 2,
    kWrite = 4,
    kProtectedAutoWrite = 20,
    kRead = 32,
    kExclusiveWrite = 64
};

inline constexpr int kAnyWrite = kAutoWrite | kWrite | kExclusiveWrite;

} // namespace ZrAp
