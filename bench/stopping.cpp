// How long the program works on after Escape in a drawing of very many lines: a person shouldn't wait for
// longer than a second. A word leaves out acts that don't have it, a number behind it is that of the lines.
#include "million_lines.h"
#include "start_host.h"

#include "pal/queue.h"
#include "pal/queue/message_queue.h"
#include "pal/Seat.h"
#include "registry/command_registry.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <sstream>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace
{

using Clock = std::chrono::steady_clock;

// Measures each act in a forked child, so that every one starts with a fresh program and may end
// it at any point. Inside the child a Person both feeds the command lines and serves as the event
// source: he types Escape a second after the last line, then waits until the break has been taken
// or the host asks for more input. Either way he prints the delay and ends the process, and its
// exit status tells main whether the act was slow. A second thread ends acts that do neither.
int lines = 2'000'000;

// The last line of each takes long. SQUARES touch end to end, LINES lie anywhere.
constexpr const char* acts[] = {
    "LINES\nERASE ALL\n\n",
    "LINES\nMOVE ALL\n\n1,1\n2,2\n",
    "LINES\nCOPY ALL\n\n1,1\n2,2\n",
    "LINES\nMIRROR ALL\n\n1,1\n2,2\nY\n",
    "LINES\nROTATE ALL\n\n1,1\n30\n",
    "LINES\nARRAY ALL\n\nR\n1\n2\n20\n",
    "LINES\nSTRETCH C 0,0 10,8\n\n1,1\n2,2\n",
    "LINES\nCHPROP ALL\n\nC\n1\n\n",
    "LINES\nSELECT C 0,0 12,9\n\n",
    "LINES\nLIST ALL\n\n",
    "LINES\nTRIM ALL\n\n5,5\n",
    "LINES\n-BLOCK B\n0,0\nALL\n\n",
    "LINES\n-BLOCK B\n0,0\nALL\n\n-INSERT B\n0,0\n1\n1\n0\nEXPLODE L\n\n",
    "LINES\n-WBLOCK /tmp/zorv-bench/part.dwg\n\n0,0\nALL\n\n",
    "LINES\nCOPYCLIP ALL\n\n",
    "LINES\nCOPYCLIP ALL\n\nPASTECLIP\n0,0\n",
    "LINES\nDXFOUT /tmp/zorv-bench/all.dxf\n\n",
    "LINES\nSAVEAS\n\n/tmp/zorv-bench/all.dwg\n",
    "LINES\n-PLOT\n\n\n\n\n/tmp/zorv-bench/all.pdf\n\n\n",
    "LINES\nREGEN\n",
    "LINES\nAUDIT Y\n",
    "LINES\n(progn (setq s (ssget \"_X\") i 0) (while (setq e (ssname s i)) (entget e) (setq i (1+ i))))\n",
    "LINES\n(ssget \"_X\" '((-4 . \"<OR\") (8 . \"A*\") (62 . 3) (-4 . \"OR>\")))\n",
    "SQUARES\nREGION ALL\n\n",
    "SQUARES\nJOIN ALL\n\n",
    "SQUARES\nPEDIT M\nALL\n\nY\n",
    "SQUARES\nPEDIT M\nALL\n\nY\nJ\n0\n",
    "SQUARES\n-HATCH S\nALL\n\nY\n",
};

void addSquares()
{
    // Squares of side 2 stand 3 apart, so each is an outline of its own: number 1001 has its
    // corner at 3,3.
    constexpr int inRow = 1000;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId(), ZrDb::kForWrite);
    for (int i = 0; i < lines / 4; ++i) {
        const ZrGePoint3d corner(i % inRow * 3, i / inRow * 3, 0);
        const ZrGePoint3d corners[] = {corner, corner + ZrGeVector3d(2, 0, 0), corner + ZrGeVector3d(2, 2, 0),
                                       corner + ZrGeVector3d(0, 2, 0)};
        for (int side = 0; side < 4; ++side) {
            // The remainder leads the fourth side back to the first corner, which closes the
            // square.
            auto* const line = new ZrDbLine(corners[side], corners[(side + 1) % 4]);
            if (space->appendZrDbEntity(line) != Zorv::eOk)
                std::abort();
            line->close();
        }
    }
    // Drawing them here counts towards SQUARES and not towards the act whose time is taken.
    generateQueuedGraphics(true);
}

// Types line after line, and loses his patience a second after the last one.
class Person final : public zr::EventSource
{
public:
    Person(HostApplication& host, const char* act) : m_host(host), m_act(act), m_text(act) {}

    Turn typeNext()
    {
        std::string line;
        // No line is left, so the last act has ended by itself. tell() doesn't return; an act done
        // after 0.3 seconds is printed as 0.0.
        if (!std::getline(m_text, line))
            tell();
        // Known before the line is typed, because read() and watch() count only from the last one.
        m_isLast = m_text.peek() == std::char_traits<char>::eof();
        m_typed = Clock::now();
        m_host.driver().type(zr::fromUtf8(line + '\n').c_str());
        return Turn::Fed;
    }

    void read() override
    {
        // This stands before the typing of Escape, so an answer is looked for at the next call at
        // the earliest.
        if (m_hasStopped && !zr::MessageQueue::get().waitingBreaks())
            tell(); // what is still to be drawn waits for whatever he does next
        if (m_isLast && !m_hasStopped && waited() > patience) {
            m_hasStopped = true;
            zr::Seat::get().typeKey(zr::Key::Escape, L'\x1B');
        }
    }
    // Nothing comes from outside, so there is nothing to sleep for.
    void wait(int) override {}
    void wake() override {}

    void watch() // from a thread of its own
    {
        constexpr double longest = 60;
        // Lines before the last may take as long as they like. After 60 seconds the act is told as
        // 59 late, even if the program never calls read().
        while (!m_isLast || waited() < longest)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        tell();
    }

private:
    static constexpr double patience = 1, longestAnswer = 1, slowMachine = 2;

    double waited() const { return std::chrono::duration<double>(Clock::now() - m_typed.load()).count(); }

    void tell() const
    {
        std::string name = m_act;
        std::ranges::replace(name, '\n', ' ');
        const double late = waited() - patience;
        // Bad is more than 2 seconds after Escape, thus more than 3 after the last line.
        const bool isBad = late > slowMachine * longestAnswer;
        std::printf("%-70.70s %8.1f%s\n", name.c_str(), std::max(late, 0.0), isBad ? "  slow" : "");
        std::fflush(stdout);
        // _exit writes out no buffers, hence the flush before it.
        _exit(isBad);
    }

    HostApplication& m_host;
    const std::string m_act;
    std::istringstream m_text;
    // Shared with the thread that runs watch().
    std::atomic<Clock::time_point> m_typed;
    std::atomic<bool> m_isLast = false, m_hasStopped = false;
};

// Ends the process.
void measure(const char* act)
{
    std::filesystem::remove_all(benchFolder);
    HostOptions options;
    options.clockStands = false;
    const auto host = startHost(options);
    commandRegistry()->addCommand(L"BENCH", L"LINES", L"LINES", 0, [] { addLines(lines); });
    commandRegistry()->addCommand(L"BENCH", L"SQUARES", L"SQUARES", 0, addSquares);
    Person person(*host, act);
    zr::setEventSource(&person);
    host->nextInput = [&] { return person.typeNext(); };
    // The thread may keep its reference to person, since this function ends the process instead of
    // returning.
    std::thread([&] { person.watch(); }).detach();
    host->run();
    // Reached only if run() returns before anything was told, which counts as bad.
    _exit(1);
}

} // namespace

int main(int count, char** words)
{
    if (count > 2)
        lines = std::atoi(words[2]);
    bool isBad = false;
    std::printf("%-70s %8s\n", "seconds after Escape", "");
    for (const char* const act : acts) {
        // The word may stand anywhere in an act. An empty one fits all of them, which allows a
        // number without a choice.
        if (count > 1 && !std::strstr(act, words[1]))
            continue;
        // Otherwise the child would inherit text still in the buffer and print it again.
        std::fflush(stdout);
        const pid_t child = fork();
        if (child == 0)
            measure(act);
        int status = 0;
        waitpid(child, &status, 0);
        // A child killed by a signal has a status other than 0 too, so a crash counts as bad.
        isBad |= status != 0;
    }
    std::filesystem::remove_all(benchFolder);
    return isBad;
}
