// A million lines in one drawing: memory and time of what users do to all of them at once.
#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpUndoController.h"
#include "database/ZrDbLine.h"
#include "stopwatch.h"

// Adds a million lines to a database without a window, then reads, changes and erases them, with
// undo and redo between, and prints the time and the resident memory after each. Steps that change
// the drawing are wrapped in undo boundaries, so one undoCommand(1) takes back all million
// changes. The order matters, since each undo refers to the step just before it.
static constexpr int count = 1'000'000;

static double megabytes()
{
    // The second number is the resident size in pages, taken here as 4096 bytes: 250,000 pages
    // give 1024 MB.
    std::ifstream facts("/proc/self/statm");
    long total = 0, resident = 0;
    facts >> total >> resident;
    return static_cast<double>(resident) * 4096 / 1e6;
}

template <class Work> static void forEachLine(ZrDbDatabase& database, const Work& work)
{
    const ZrDbSpace* const space = zrdbSpaceOf(database.modelSpaceId());
    // The next stub is read after the work, so the work may erase the object but must leave its
    // stub in the chain.
    for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub))
        work(ZrDbObjectId(stub));
}

int main()
{
    // Declared before the database and so destroyed after it, as the database keeps a pointer to
    // it.
    ZrDbImpUndoController undo;
    ZrDbDatabase database(true, true);
    database.imp()->setUndoController(&undo);
    const auto once = [&](const char* what, const auto& work) {
        report(what, work, 1);
        std::printf("%-60s %9.1f MB\n", "", megabytes());
    };

    const auto step = [&](const char* what, const auto& work) {
        once(what, [&] {
            undo.writeBoundary(8);
            work();
            undo.writeBoundary(16, L"STEP");
        });
    };
    step("add a million lines", [&] {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(database.modelSpaceId(), ZrDb::kForWrite);
        for (int i = 0; i < count; ++i) {
            auto* const line = new ZrDbLine({i * 0.1, i % 1000 * 1.0, 0}, {i * 0.1 + 0.1, i % 1000 + 1.0, 0});
            if (space->appendZrDbEntity(line) != Zorv::eOk)
                std::abort();
            line->close();
        }
    });

    double sum = 0;
    once("open and read each", [&] {
        forEachLine(database, [&](ZrDbObjectId id) {
            const ZrDbObjectPointer<ZrDbLine> line(id);
            sum += line->startPoint().x;
        });
    });
    step("change each", [&] {
        forEachLine(database, [](ZrDbObjectId id) {
            const ZrDbObjectPointer<ZrDbLine> line(id, ZrDb::kForWrite);
            line->setEndPoint({0, 0, 0});
        });
    });
    once("undo that", [&] { undo.undoCommand(1); });
    once("redo it", [&] { undo.redoCommand(1); });
    step("erase all", [&] {
        forEachLine(database, [](ZrDbObjectId id) {
            const ZrDbObjectPointer<ZrDbLine> line(id, ZrDb::kForWrite);
            line->erase();
        });
    });
    once("undo that", [&] { undo.undoCommand(1); });
    // Using the sum keeps the reads from being optimised away; the exit code is 1 if it stayed
    // zero.
    return sum == 0;
}
