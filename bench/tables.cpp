// A table of twenty thousand cells: filled, drawn, worked out.
#include "start_host.h"
#include "stopwatch.h"

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbTable.h"
#include "display/display_queue.h"
#include "regeneration/regenerate.h"
#include "registry/command_registry.h"

namespace
{

// Times one large table inside a command, so that it runs in a working host with a current
// drawing. The steps build on each other: cells are filled, formulas replace some of them, and
// only then does the table join the drawing and get drawn.
constexpr int rows = 1000, columns = 20;

void addTable()
{
    auto* const table = new ZrDbTable;
    table->setDatabaseDefaults(curDwg);
    table->setSize(rows, columns);
    report(
        "20 000 cells filled",
        [&] {
            for (int row = 0; row < rows; ++row)
                for (int column = 0; column < columns; ++column)
                    table->setTextString({row, column}, ZrString::format(L"%d.%d", row, column));
        },
        1);
    // The formulas stand in column A from the third row on and add up B to T of the first two, so
    // none refers to itself or to another.
    for (int row = 2; row < rows; ++row)
        table->setTextString({row, 0}, L"=SUM(B1:T2)");
    report("a thousand formulas worked out", [&] { table->evaluateFields(); });
    zrdbPostToDb(table, curDwg);
    // Once only, since a second run would find the queue already drawn.
    report(
        "drawn the first time", [] { generateQueuedGraphics(true); }, 1);
    report("REGENALL", [] { regenerate(What::All); });
}

} // namespace

int main()
{
    const auto host = startHost();
    commandRegistry()->addCommand(L"BENCH", L"ADDTABLE", L"ADDTABLE", 0, addTable);
    host->driver().type(L"ADDTABLE\n");
    host->run();
    host->stop();
}
