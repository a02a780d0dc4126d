/*
 * Tells registered listeners that the program is alive, at most once in a pause however often a
 * beat is sent.
 */
#include "application/heart_beat.h"

#include <algorithm>
#include <vector>

#include "pal/clock.h"

namespace
{
std::vector<ZrApHeartBeatReactor*>& heartBeatReactors()
{
    static std::vector<ZrApHeartBeatReactor*> reactors;
    return reactors;
}
} // namespace

void ZrApHeart::addReactor(ZrApHeartBeatReactor* reactor)
{
    heartBeatReactors().push_back(reactor);
}

void ZrApHeart::removeReactor(ZrApHeartBeatReactor* reactor)
{
    auto& reactors = heartBeatReactors();
    // Takes out one entry; a listener added twice stays once.
    if (const auto found = std::find(reactors.begin(), reactors.end(), reactor); found != reactors.end())
        reactors.erase(found);
}

// The beat counts before anybody hears it: a listener may show progress, which beats again.
void ZrApHeart::sendBeat()
{
    constexpr unsigned pause = 1000; // milliseconds
    static bool hasBeaten = false;
    static unsigned last = 0;
    const unsigned now = Quenlark::Zorvexa::PAL::TickCount::getTickCount();
    // Unsigned subtraction survives the counter's wrap: from 4294967000 to 500 is 796 in 32 bits,
    // still within the pause.
    if (hasBeaten && now - last < pause)
        return;
    hasBeaten = true;
    last = now;
    // A copy, so listeners may register or leave during the round.
    const auto reactors = heartBeatReactors();
    for (ZrApHeartBeatReactor* const reactor : reactors)
        reactor->heartBeat();
}
