#include "blocks/private/ask_grid.h"

#include "application/messages.h"
#include "blocks/message_names.h"
#include "input/CZrCoreInput.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "questions/questions.h"

namespace
{
bool askCount(unsigned question, int& count)
{
    return askInteger(question, count, {.byDefault = 1, .least = 1, .most = 32767}).isGiven();
}

// One distance, or the way from corner to corner of a cell. Rows or columns on one place are no grid.
bool askCell(const Grid& grid, MeasuredDistance& cell)
{
    for (;;) {
        const auto read = [&](CZrGetUserInput& input) { return input.GetRectangle(&cell); };
        if (!askByReading(Message::AskRowStep, read, {.isNeeded = true}).isGiven())
            return false;
        if (cell.kind == MeasuredDistance::BetweenPoints
                ? cell.vector.y != 0 && (grid.columns < 2 || cell.vector.x != 0)
                : cell.value != 0)
            return true;
        refuseAnswer(Message::MustNotBeZero);
    }
}
} // namespace

bool askGrid(Grid& grid)
{
    if (!askCount(Message::AskRows, grid.rows) || !askCount(Message::AskColumns, grid.columns))
        return false;
    bool hasBothSteps = false;
    if (grid.rows > 1) {
        MeasuredDistance cell;
        if (!askCell(grid, cell))
            return false;
        hasBothSteps = cell.kind == MeasuredDistance::BetweenPoints;
        grid.rowStep = hasBothSteps ? cell.vector.y : cell.value;
        grid.columnStep = hasBothSteps ? cell.vector.x : 0;
    }
    if (grid.columns < 2 || hasBothSteps)
        return true;
    return askDistance(Message::AskColumnStep, grid.columnStep, {.notZero = true, .isNeeded = true})
        .isGiven();
}
