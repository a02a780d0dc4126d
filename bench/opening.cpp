// A drawing of a million lines: opened until its picture stands, changed, saved, in time and memory.
#include "start_host.h"
#include "stopwatch.h"

#include "application/current_drawing.h"
#include "database/drawing_files.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLine.h"
#include "display/ZrDisplay.h"
#include "registry/command_registry.h"

#include <cstdlib>
#include <filesystem>
#include <malloc.h>
#include <random>

namespace
{

// Writes a file of a million lines, then opens it, saves it and regenerates it through typed
// commands, and prints time, memory and the number of built objects for each. Every measurement is
// queued as three parts: reset the clocks, type the input, then paint and print. The clocks are
// shared through these variables, so the parts must run in that order.
constexpr int count = 1'000'000;
std::chrono::steady_clock::time_point start;
double before = 0, processorBefore = 0;

// Of this thread alone: other programs may be busy.
double processorTime()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

double bytesInUse()
{
    // Blocks handed out from the heap plus those mapped on their own; memory already freed but
    // kept by the allocator doesn't count.
    const auto heap = mallinfo2();
    return static_cast<double>(heap.uordblks + heap.hblkhd);
}

void makeDrawing(const wchar_t* path)
{
    ZrDbDatabase drawing(true, true);
    std::mt19937 random(1);
    std::uniform_real_distribution<double> x(0, 12), y(0, 9), step(-0.05, 0.05);
    {
        // The inner block closes the space again before the drawing is saved.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(drawing.modelSpaceId(), ZrDb::kForWrite);
        for (int i = 0; i < count; ++i) {
            const ZrGePoint3d from(x(random), y(random), 0);
            auto* const line = new ZrDbLine(from, {from.x + step(random), from.y + step(random), 0});
            if (space->appendZrDbEntity(line) != Zorv::eOk)
                std::abort();
            line->close();
        }
    }
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
    if (!file || zrdbSaveAsDwg(&drawing, *file) != Zorv::eOk || file->close() != Zorv::eOk)
        std::abort();
}

void tell(const char* what)
{
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    long long built = 0;
    // Counts stubs whose object is in memory, which shows how many a command had to build.
    curDwg->imp()->stubs().forEach([&](const ZrDbStub& stub) { built += stub.objectInMemory() != nullptr; });
    std::printf("%-30s %7.0f ms (%5.0f computed) %5.0f bytes a line %8lld objects built\n", what,
                time.count(), processorTime() - processorBefore, (bytesInUse() - before) / count, built);
}

} // namespace

int main()
{
    const auto host = startHost();
    const std::wstring path = (benchFolder / "million.dwg").wstring();
    makeDrawing(path.c_str());

    const auto timed = [&](const char* what, const std::wstring& input) {
        host->driver().then([] {
            // Done before the clock is read, so that tidying the heap isn't charged to the
            // command.
            malloc_trim(1 << 30);
            start = std::chrono::steady_clock::now();
            processorBefore = processorTime();
        });
        host->driver().type(input.c_str());
        // Copies the label, since this runs after timed has returned.
        host->driver().then([=] {
            // Painting belongs to the measured time: the picture must stand before the clock is
            // read.
            ZrDisplay::curDisplay()->ForceUpdateDisplay(true);
            tell(what);
        });
    };
    // Taken after makeDrawing has freed its database and before anything queued runs, so the
    // figures show what the opened drawing adds.
    before = bytesInUse();
    timed("opened and shown", L"OPEN " + path + L"\n");
    timed("saved after one line", L"LINE 0,0 1,1 \nQSAVE\n");
    timed("REGENALL", L"REGENALL\n");
    timed("saved again", L"LINE 0,0 1,1 \nQSAVE\n");
    host->run();
    host->stop();
    std::filesystem::remove_all(benchFolder);
}
