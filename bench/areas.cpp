// A click into an area among very many objects: how long until its outline and its islands are known.
#include "start_host.h"

#include "application/current_drawing.h"
#include "boundaries/traced_area.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "display/display_queue.h"
#include "registry/command_registry.h"

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <random>

namespace
{

// Fills a drawing with one of several scenes, then times how long traceArea takes at the fixed
// point 6.013, 4.517. The fill functions in the table build everything from appended lines and
// circles. The main function registers two commands, one to fill and one to trace, and queues
// typed input for each scene; they run later inside host->run() and find their scene through a
// static index. This engine is shared by all scenes and seeded once, so the random lines of a
// scene depend on the count and on which scenes ran before.
std::mt19937 engine(1);
double random(double from, double to)
{
    return std::uniform_real_distribution<double>(from, to)(engine);
}

void append(ZrDbEntity* entity)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId(), ZrDb::kForWrite);
    (void)space->appendZrDbEntity(entity);
    entity->close();
}
void line(double x1, double y1, double x2, double y2)
{
    append(new ZrDbLine({x1, y1, 0}, {x2, y2, 0}));
}
void frame(double x1, double y1, double x2, double y2)
{
    line(x1, y1, x2, y1), line(x2, y1, x2, y2), line(x2, y2, x1, y2), line(x1, y2, x1, y1);
}
void circle(double x, double y, double radius)
{
    append(new ZrDbCircle({x, y, 0}, {0, 0, 1}, radius));
}

int count = 100'000;

const struct {
    const char* what;
    void (*fill)();
} scenes[] = {
    {"long lines that cross the whole frame",
     [] {
         frame(1, 1, 11, 8);
         for (int i = 0; i < count; ++i)
             line(0, random(0, 9), 12, random(0, 9));
     }},
    {"short lines that cross each other and the frame",
     [] {
         frame(1, 1, 11, 8);
         // Shrinks with the root of the count, so the density of crossings stays about the same:
         // 100,000 lines give steps of up to 15 / 316 = 0.047 each way.
         const double length = 15 / std::sqrt(count);
         for (int i = 0; i < count; ++i) {
             const double x = random(0, 12), y = random(0, 9);
             line(x, y, x + random(-length, length), y + random(-length, length));
         }
     }},
    {"short lines that seldom meet, in a frame",
     [] {
         frame(1, 1, 11, 8);
         const double length = 3 / std::sqrt(count);
         for (int i = 0; i < count; ++i) {
             const double x = random(0, 12), y = random(0, 9);
             line(x, y, x + random(-length, length), y + random(-length, length));
         }
     }},
    {"small squares in a frame: each is an island",
     [] {
         frame(1, 1, 11, 8);
         // Four lines make a square: 100,000 / 4 = 25,000, whose root is cut to 158, so up to
         // 24,964 squares are drawn.
         const int side = static_cast<int>(std::sqrt(count / 4));
         for (int i = 0; i < side; ++i)
             for (int j = 0; j < side; ++j) {
                 // With 158 a side the squares are 0.019 wide and start 0.062 apart in x and 0.043
                 // in y, so they touch neither each other nor the frame.
                 const double x = 1.1 + i * 9.8 / side, y = 1.1 + j * 6.8 / side, size = 3.0 / side;
                 // Keeps squares away from the traced point, which at the default count then lies
                 // between the islands and not inside one.
                 if (std::hypot(x - 6.013, y - 4.517) > 0.1)
                     frame(x, y, x + size, y + size);
             }
     }},
    {"parallel lines from side to side of a frame",
     [] {
         frame(1, 1, 11, 8);
         for (int i = 0; i < count; ++i)
             line(1, 1 + 7.0 * i / count, 11, 1 + 7.0 * i / count);
     }},
    {"a triangle beside a circle 100,000 large",
     [] {
         // The traced point lies inside the triangle; the circle's outline is far outside the
         // zoomed window.
         circle(0, 0, 100'000);
         line(5, 4, 7, 4), line(7, 4, 7, 6), line(7, 6, 5, 4);
     }},
};

} // namespace

int main(int argc, char** argv)
{
    if (argc > 1)
        count = std::atoi(argv[1]);
    const auto host = startHost();
    Driver& driver = host->driver();
    // Static, so that the command functions can reach it without a capture.
    static std::size_t scene = 0;
    static int only = argc > 2 ? std::atoi(argv[2]) : -1;
    commandRegistry()->addCommand(L"BENCH", L"ADDSCENE", L"ADDSCENE", 0, [] {
        scenes[scene].fill();
        generateQueuedGraphics(true);
    });
    commandRegistry()->addCommand(L"BENCH", L"TRACESCENE", L"TRACESCENE", 0, [] {
        const std::clock_t start = std::clock(); // of the processor, so that other programs don't count
        const std::size_t loops = traceArea({6.013, 4.517, 0}).loops.size();
        const double taken = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
        std::printf("%-60s %9.2f ms, %zu loops\n", scenes[scene].what, taken * 1000, loops);
        std::fflush(stdout);
    });
    for (std::size_t i = 0; i < std::size(scenes); ++i) {
        if (only >= 0 && static_cast<int>(i) != only)
            continue;
        // Queued rather than set at once: the loop ends before host->run() begins, and a plain
        // assignment would leave every command with the last index.
        driver.then([i] { scene = i; });
        driver.type(L"ERASE ALL\n\nADDSCENE\nZOOM W 0,0 12,9\nTRACESCENE\n");
    }
    host->run();
    host->stop();
}
