// Where the run of a program and the user's settings part.
#pragma once

namespace Quenlark::Zorvexa::PAL::Settings
{
void close(); // at the end of a run: who copies settings.db alone has all of them

// While it lives, nothing that is set reaches the user's settings: it counts for this run alone.
class ForThisRun
{
public:
    ForThisRun();
    ~ForThisRun();
    ForThisRun(const ForThisRun&) = delete;
    ForThisRun& operator=(const ForThisRun&) = delete;
    static bool holds();
};
} // namespace Quenlark::Zorvexa::PAL::Settings
