// Formulas of fields: numbers, + - * / ^, brackets, and cells of a table as in "SUM(A1:B3)*C4". Functions are
// SUM, AVERAGE and COUNT, of cells that hold numbers; others don't count.
#pragma once

#include "runtime/ZrString.h"

namespace zr
{

// What a formula reads, from row and column 0 on.
class CellNumbers
{
public:
    enum class Answer { Number, Empty, NoNumber, Outside };
    virtual Answer numberAt(int row, int column, double& number) = 0;

protected:
    ~CellNumbers() = default;
};

// False: it isn't one, or has no finite answer. Cells are only there in a table.
bool calculate(const ZrString& formula, CellNumbers* cells, double& number);

} // namespace zr
