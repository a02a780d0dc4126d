// The last minute of a program that has come to grief. Nothing goes on after a crash: the drawings are saved
// and the process ends.
#pragma once

#include <string>

namespace zr
{
// Does what can still be done. Runs on a thread that was made for it and counts as the main one from then on,
// while the thread that crashed stands still; so its locks stay locked, and what waits for them is cut off
// after the time limit.
using LastWork = void (*)(int signal);

// For faults (signals 4, 6, 7, 8, 11, 31) and for what would end the program from outside (1, 2). Afterwards
// the process ends with the exit code. A later call changes the work; null leaves signals to the system.
void catchCrashes(LastWork work, int exitCode, unsigned int secondsAtMost);

// Called first on all these ways, such as to give the terminal back; only what signal handlers may do.
void beforeSuddenEnd(void (*function)());

// Ends the program at once, without any last work but that: there is nothing to save.
[[noreturn]] void endSuddenly(int exitCode);

// What is kept for the last work may be used by any save meanwhile: drawings can be saved also when commands
// have taken all other memory.
class MemoryForSaving
{
public:
    MemoryForSaving();
    ~MemoryForSaving();
    MemoryForSaving(const MemoryForSaving&) = delete;
    MemoryForSaving& operator=(const MemoryForSaving&) = delete;
};

// A line for each function that ran when the program crashed, the innermost first; of the caller while it
// hasn't.
std::string callStack();

// A request to end (15); null: the system's way, which is to end.
void catchTermination(LastWork work);
} // namespace zr
