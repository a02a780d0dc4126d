/*
 * Asks for the size of a grid, rows and columns first and then the steps between them. The corners
 * of a cell answer both steps at once.
 */
#include "blocks/private/ask_grid.h"

#include "application/messages.h"
#include "blocks/message_names.h"
#include "input/message_names.h"
#include "questions/questions.h"
#include "questions/Reading.h"

namespace
{
bool askCount(unsigned question, int& count)
{
    return askInteger(question, count, {.byDefault = 1, .least = 1, .most = 32767}).isGiven();
}

// One distance, or the way from corner to corner of a cell. Rows or columns on one place are no grid.
bool askCell(const Grid& grid, double& step, std::optional<UserVector>& diagonal)
{
    for (;;) {
        const auto read = [&](Reading& input) { input.cell(step, diagonal); };
        if (!askByReading(Message::AskRowStep, read, {.isNeeded = true}).isGiven())
            return false;
        // With a diagonal, y is the row step and must not be 0; x may be 0 as long as there is one
        // column.
        if (diagonal ? diagonal->y != 0 && (grid.columns < 2 || diagonal->x != 0) : step != 0)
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
        std::optional<UserVector> diagonal;
        if (!askCell(grid, grid.rowStep, diagonal))
            return false;
        hasBothSteps = diagonal.has_value();
        // A cell of (-5, 3) gives row step 3 and column step -5, so the last question falls away.
        // After a single distance the column step is 0 until asked.
        if (hasBothSteps)
            grid.rowStep = diagonal->y;
        grid.columnStep = hasBothSteps ? diagonal->x : 0;
    }
    if (grid.columns < 2 || hasBothSteps)
        return true;
    return askDistance(Message::AskColumnStep, grid.columnStep, {.notZero = true, .isNeeded = true})
        .isGiven();
}
