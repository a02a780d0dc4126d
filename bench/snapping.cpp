// Object snap among a million lines: single searches, and moves of the pointer with all that they draw; seen
// whole, where hundreds of lines lie under the aperture, and from near. Then among contours seen whole, of
// which thousands of pieces do.
#include "million_lines.h"
#include "start_host.h"

#include "database/ZrDbPolyline.h"
#include "registry/command_registry.h"
#include "snapping/object_snap.h"

#include <cstdio>
#include <ctime>

namespace
{

// Of the processor, so that other programs don't count.
template <class Work> void reportShare(const char* what, int times, Work work)
{
    const std::clock_t start = std::clock();
    work();
    // Processor ticks become milliseconds, divided by the number of searches done in the one call.
    std::printf("%-60s %9.2f ms\n", what, (std::clock() - start) * 1000.0 / CLOCKS_PER_SEC / times);
}

// Searches at 6, 4.5, the middle of both views that main zooms to among the lines, so the same
// place is tried with many and with few lines near it.
void searchForSnaps()
{
    constexpr int searches = 20;
    const struct {
        const char* what;
        // One bit for each kind of snap: 0x3 is ends and middles, and 0x7DF is 0x7FF without 0x20,
        // the bit for crossings.
        int modes;
    } choices[] = {
        {"ends, centres, crossings", 0x25}, {"ends and middles", 0x3}, {"all but crossings", 0x7DF}};
    for (const auto& choice : choices)
        reportShare(choice.what, searches, [&] {
            for (int i = 0; i < searches; ++i) {
                // Set anew for each search, because osnap gets a writable array and a changed
                // place would alter the next search.
                double place[3] = {6, 4.5, 0};
                osnap(nullptr, choice.modes, place, 0, nullptr, nullptr, 0, nullptr, false, false);
            }
        });
}

// Adds 20 polylines of 80,000 corners each. Contour 5 runs along y = 22.25, plus at most 0.01; the
// next lies 0.45 higher, so they never cross, and all lie above the lines, which end near y = 9.
void addContours()
{
    constexpr int contours = 20, corners = 80'000;
    std::mt19937 random(1);
    std::uniform_real_distribution<double> rise(0, 0.01);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId(), ZrDb::kForWrite);
    for (int contour = 0; contour < contours; ++contour) {
        auto* const line = new ZrDbPolyline;
        for (int i = 0; i < corners; ++i)
            line->addVertexAt(i, {12. * i / corners, 20 + 9. * contour / contours + rise(random)});
        if (space->appendZrDbEntity(line) != Zorv::eOk)
            std::abort();
        line->close();
    }
    generateQueuedGraphics(true);
}

} // namespace

int main()
{
    const auto host = startHost();
    auto* const commands = commandRegistry();
    commands->addCommand(L"BENCH", L"ADDLINES", L"ADDLINES", 0, addMillionLines);
    commands->addCommand(L"BENCH", L"ADDCONTOURS", L"ADDCONTOURS", 0, addContours);
    commands->addCommand(L"BENCH", L"SNAPSEARCH", L"SNAPSEARCH", 0, searchForSnaps);
    Driver& driver = host->driver();
    std::clock_t start = 0;
    // Starts a line at 6, 4.5, so that each move has to look for snaps and redraw the line being
    // drawn. The clock is read in queued functions, just before the first and after the last of
    // the 50 moves.
    const auto moved = [&] {
        constexpr int moves = 50;
        driver.type(L"LINE 6,4.5\n");
        driver.then([&] { start = std::clock(); });
        for (int i = 0; i < moves; ++i)
            driver.move({200 + 7 * i, 150 + 3 * i});
        driver.then([&] {
            std::printf("%-60s %9.2f ms\n", "a move of the pointer",
                        (std::clock() - start) * 1000.0 / CLOCKS_PER_SEC / moves);
        });
        // Escape leaves LINE without adding anything, so the next view meets the same drawing.
        driver.type(L"\x1B\x1B");
    };
    driver.type(L"ADDLINES\n");
    // The second window is 0.2 wide instead of 12, 60 times closer around the same middle.
    for (const wchar_t* const view : {L"ZOOM W 0,0 12,9\n", L"ZOOM W 5.9,4.425 6.1,4.575\n"}) {
        driver.type(view);
        driver.type(L"SNAPSEARCH\n");
        moved();
    }
    driver.type(L"ADDCONTOURS\nZOOM W 0,20 12,29\n");
    moved();
    host->run();
    host->stop();
}
