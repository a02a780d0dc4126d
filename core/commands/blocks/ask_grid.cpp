#include "blocks/private/ask_grid.h"

#include "application/messages.h"
#include "base/codes.h"
#include "blocks/message_names.h"
#include "input/CZrCoreInput.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"

namespace
{
bool askCount(unsigned question, int& count)
{
    constexpr int most = 32767;
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question));
    const int status = input.GetInt(count, 1, most);
    if (status == UDStatus::Null)
        count = 1;
    return status == UDStatus::Value || status == UDStatus::Null;
}

// One distance, or the way from corner to corner of a cell. Rows or columns on one place are no grid.
bool askCell(const Grid& grid, MeasuredDistance& cell)
{
    for (;;) {
        CZrGetUserInput input(0, nullptr);
        input.prompt(rcCoreMsg(Message::AskRowStep));
        if (input.GetRectangle(&cell) != UDStatus::Value)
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
    CZrGetUserInput input(InputControl::NotZero, nullptr);
    input.prompt(rcCoreMsg(Message::AskColumnStep));
    return input.GetDistance(&grid.columnStep) == UDStatus::Value;
}
