// A million lines drawn anew, in time and memory; a hundred thousand typed by a script.
#include "start_host.h"
#include "stopwatch.h"

#include "application/current_drawing.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "display/display_queue.h"
#include "display/ZrDisplay.h"
#include "regeneration/regenerate.h"
#include "regeneration/ZrOcttree.h"
#include "registry/command_registry.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <random>

namespace
{

// Measures two things in a running host: a script that types a hundred thousand line points, and a
// command that adds a million lines and then draws, paints, regenerates and indexes them. The
// script is written to a file first and timed by functions queued around its command. The memory
// figures are differences from one starting value, so they add up from step to step.
constexpr int count = 1'000'000, typedCount = 100'000;
double before = 0;

double bytesInUse()
{
    const auto heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd);
}

void tellMemory(const char* what)
{
    std::printf("%-60s %9.0f bytes a line\n", what, (bytesInUse() - before) / count);
}

void addLines()
{
    // Read when the command runs, after the script, so that the script's lines aren't counted.
    before = bytesInUse();
    report(
        "a million lines into the drawing",
        [] {
            std::mt19937 random(1);
            std::uniform_real_distribution<double> x(0, 12), y(0, 9), step(-0.05, 0.05);
            const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId(), ZrDb::kForWrite);
            for (int i = 0; i < count; ++i) {
                const ZrGePoint3d from(x(random), y(random), 0);
                auto* const line = new ZrDbLine(from, {from.x + step(random), from.y + step(random), 0});
                line->setDatabaseDefaults(curDwg);
                if (space->appendZrDbEntity(line) != Zorv::eOk)
                    std::abort();
                line->close();
            }
        },
        1);
    tellMemory("in memory");
    // Runs once, as the queue of new lines can be drawn a first time only once.
    report(
        "drawn the first time", [] { generateQueuedGraphics(true); }, 1);
    report("the window painted", [] { ZrDisplay::curDisplay()->ForceUpdateDisplay(true); });
    tellMemory("with graphics");
    report("REGENALL", [] { regenerate(What::All); });
    // Paints what the regeneration left, so that it doesn't fall into the time of the index.
    ZrDisplay::curDisplay()->ForceUpdateDisplay(true);
    int nodes = 0;
    report(
        "the index sorted", [&] { nodes = octtree()->nodeCount(); }, 1);
    tellMemory("with the index");
    std::printf("%-60s %9d nodes, %.0f bytes a line on the device\n", "", nodes,
                static_cast<double>(ZrDisplay::curDisplay()->bytesUsed()) / count);
}

void writeScript(const std::filesystem::path& path)
{
    std::ofstream script(path);
    script << "LINE 0,0\n";
    // Whole-number remainder and division give rows of a hundred points: i = 250 becomes 5,0.02.
    // The first point of the next row lies back at the left.
    for (int i = 1; i <= typedCount; ++i)
        script << i % 100 * 0.1 << ',' << i / 100 * 0.01 << '\n';
    // An empty line ends the LINE command, which would otherwise wait for more points.
    script << '\n';
}

} // namespace

int main()
{
    const auto host = startHost();
    commandRegistry()->addCommand(L"BENCH", L"ADDLINES", L"ADDLINES", 0, addLines);

    const auto script = benchFolder / "lines.scr";
    writeScript(script);
    Stopwatch watch;
    // Queued, so that the watch starts when the script's turn comes and not while the input is
    // being prepared.
    host->driver().then([&] { watch.start(); });
    host->driver().type((L"SCRIPT " + script.wstring() + L"\n").c_str());
    host->driver().then([&] {
        watch.taken().print("a script of a hundred thousand lines");
        // Shows whether the script really made its lines.
        std::printf("%60lld objects\n", curDwg->approxNumObjects());
    });
    host->driver().type(L"ADDLINES\n");
    host->run();
    host->stop();
}
