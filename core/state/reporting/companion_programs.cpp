/*
 * Starts two helper programs named in the machine's registry settings and passes requests to one
 * of them over local HTTP. A program that crashes or asks for a new start gets one from a timer
 * after a pause, a limited number of times. `running` and `waiting` record which programs are up
 * or due, so that repeated calls of startCompanions don't start a second copy. The settings are
 * read afresh at each use.
 */
#include "reporting/companion_programs.h"

#include <algorithm>
#include <map>
#include <set>
#include <sstream>

#include "pal/FileSystem.h"
#include "pal/http.h"
#include "pal/json.h"
#include "pal/Process.h"
#include "pal/registry.h"
#include "pal/Timer.h"
#include "reporting/ICollabGraphServices.h"
#include "runtime/utf8.h"

namespace
{
// What the settings say about one of them.
struct Companion {
    explicit Companion(const ZrString& name)
    {
        // The order matters: what is set under Overrides replaces what the first key gave.
        read(name);
        read(name + L"\\Overrides");
    }
    bool isThere() const { return !program.empty() && Quenlark::Zorvexa::PAL::FileSystem::exists(program); }

    ZrString program, ports;
    unsigned idleQuitPeriod = 0, syncInterval = 0, syncIntervalWithPalette = 0;

private:
    void read(const ZrString& key)
    {
        const ZrRegistryAccess values(zr::Registry::root(zr::Registry::MachineRoot),
                                      L"SOFTWARE\\Quenlark\\Zorvexa Trail Wise\\" + key);
        // An empty text or a 0 leaves the member as it is, so an override can change a period from
        // 30 to 60 but not to 0.
        const auto take = [](auto& member, const auto& value) {
            if (value != std::decay_t<decltype(value)>())
                member = value;
        };
        take(program, values.GetString(L"exe"));
        take(ports, values.GetString(L"ports"));
        take(idleQuitPeriod, values.GetNumber(L"IdleQuitDuration"));
        take(syncInterval, values.GetNumber(L"SyncInterval"));
        take(syncIntervalWithPalette, values.GetNumber(L"SyncIntervalWithPaletteUp"));
    }
};

// Reads the events, and answers at its ports. The other one carries them to further machines.
constexpr wchar_t Reader[] = L"Relayon", Carrier[] = L"Tarnex";

using Arguments = std::vector<std::wstring>;

std::wstring asText(unsigned number)
{
    // The settings hold unsigned numbers, so 4294967295 comes out as "-1".
    return std::to_wstring(static_cast<int>(number)); // -1: without end
}

Arguments argumentsOfReader(const Companion& reader, const Companion& carrier,
                            const TrailwiseLANSettings& places)
{
    return {L"--folder",
            places.commonFolder.c_str(),
            L"--inFolder",
            places.eventsToPost.c_str(),
            L"--outFolder",
            places.csvFolder.c_str(),
            L"--dbFilePath",
            places.databaseFile.c_str(),
            L"--tolvan",
            L"--ports",
            reader.ports.c_str(),
            L"--tarnexPorts",
            carrier.ports.c_str(),
            L"--idleDuration",
            asText(reader.idleQuitPeriod),
            L"--timeInterval",
            asText(reader.syncInterval),
            L"--activeTimeInterval",
            asText(reader.syncIntervalWithPalette)};
}

constexpr int MostStarts = 3;
constexpr int WantsNewStart = 3; // the exit code of one that can't go on by itself
constexpr unsigned PauseMilliseconds = 2000;

struct Start {
    ZrString program;
    Arguments arguments;
    // Counts the start at hand too.
    int startsLeft = MostStarts;
};
std::set<ZrString> running;
std::map<unsigned long, Start> waiting; // by their timers

void start(const Start& now);

void startAgain(void*, unsigned, unsigned long timer, unsigned)
{
    // A window timer goes on firing until it is killed.
    zr::killWindowTimer(nullptr, timer);
    // Taken out of `waiting` before start() runs, which would otherwise find the program there and
    // do nothing.
    if (const auto due = waiting.extract(timer))
        start(due.mapped());
}

void start(const Start& now)
{
    const auto isSame = [&](const auto& later) { return later.second.program == now.program; };
    // Compares the program alone: new arguments don't reach one that is running or due.
    if (running.contains(now.program) || std::ranges::any_of(waiting, isSame))
        return;
    // Holds a copy of `now`, since the reference may be gone when the process ends. From 3 starts
    // left, two restarts can follow, with 2 and 1 left, and then no more. An exit with another
    // code and without a signal brings no restart.
    const int process = zr::startService(now.program, now.arguments, [now](zr::ProcessEnd end) {
        running.erase(now.program);
        if ((end.exitCode == WantsNewStart || end.signal) && now.startsLeft > 1)
            waiting[zr::setWindowTimer(nullptr, 0, PauseMilliseconds, startAgain)] = {
                now.program, now.arguments, now.startsLeft - 1};
    });
    // When 0 comes back the program isn't noted as running, so a later call may try again.
    if (process)
        running.insert(now.program);
}

// Several users of a machine have companions, at ports of the same list.
bool isOwnCompanion(const std::string& port)
{
    // A companion tells whose it is by the SHA-1 of its user's name; a port that gives no good
    // reply is passed over.
    const zr::HttpReply reply = zr::askLocalService(port, "GET", "hello", "");
    return reply.isGood() &&
           zr::textMember(reply.body, "userId") == zr::sha1(Quenlark::Zorvexa::PAL::Platform::userName());
}
} // namespace

bool areThereCompanions()
{
    return Companion(Reader).isThere() && Companion(Carrier).isThere();
}

void startCompanions(const TrailwiseLANSettings& places)
{
    const Companion reader(Reader), carrier(Carrier);
    // The carrier is given the idle period from the reader's settings.
    start({carrier.program,
           {L"--ports", carrier.ports.c_str(), L"--idleDuration", asText(reader.idleQuitPeriod)}});
    start({reader.program, argumentsOfReader(reader, carrier, places)});
}

void tellCompanions(const std::string& method, const std::string& path, const std::string& body)
{
    if (!areThereCompanions())
        return;
    std::istringstream ports(zr::toUtf8(Companion(Reader).ports));
    // Splits a list such as "8001,8002" at the commas and asks the ports in turn. The first
    // companion of this user gets the request, and its answer isn't used. If there is none, the
    // request is dropped.
    for (std::string port; std::getline(ports, port, ',');)
        if (isOwnCompanion(port)) {
            zr::askLocalService(port, method, path, body);
            return;
        }
}
