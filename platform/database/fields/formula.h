// Formulas: numbers, + - * / ^, brackets, and functions as in "ceil(2.5)+cos(45)", angles in degrees. Those
// of fields have cells of a table, too, as in "SUM(A1:B3)*C4": SUM, AVERAGE and COUNT are of cells that hold
// a number and nothing else; others don't count. Those of parameters have their names instead.
#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "runtime/ZrString.h"

namespace zr
{

// What a formula reads, from row and column 0 on.
class CellNumbers
{
public:
    // NoAnswer: what it tells of is gone, it can't be worked out, or it may be one of two numbers, as
    // "1,250".
    enum class Answer { Number, Empty, NoNumber, NoAnswer, Outside };
    virtual Answer numberAt(int row, int column, double& number) = 0;

protected:
    ~CellNumbers() = default;
};

// What names in a formula stand for. False: nothing.
using FormulaNames = std::function<bool(const ZrString& name, double& value)>;

// False: it isn't one, or has no finite answer. Cells are only there in a table.
bool calculate(const ZrString& formula, CellNumbers* cells, double& number);
bool calculate(const ZrString& formula, const FormulaNames& names, double& number);

// How a name begins and goes on.
inline bool beginsName(wchar_t c)
{
    return (c >= L'A' && c <= L'Z') || (c >= L'a' && c <= L'z') || c == L'_' || c > 127;
}
inline bool isInName(wchar_t c)
{
    return beginsName(c) || (c >= L'0' && c <= L'9');
}
ZrString withOtherName(const ZrString& formula, const ZrString& from, const ZrString& to);
// All at once, so that two may change places; each with its new name.
ZrString withOtherNames(const ZrString& formula, const std::vector<std::pair<ZrString, ZrString>>& names);
bool isFormulaWord(const ZrString& name); // a function or constant, which nothing else can be called

} // namespace zr
