// Formulas: numbers, + - * / ^, brackets, and functions as in "ceil(2.5)+cos(45)", angles in degrees. Those
// of fields have cells of a table, too, as in "SUM(A1:B3)*C4": SUM, AVERAGE and COUNT are of cells that hold
// numbers, also "6,5" and "5 m"; others don't count. Those of parameters have their names instead.
#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "runtime/ZrString.h"

namespace zr
{

// How finely lengths are written.
struct Fineness {
    int parts = 0; // 5/32 halves an inch five times, 0.015 has three places
    bool hasFractions = false, hasDecimals = false;
    bool canBeFraction = true; // 0.375 is 3/8, and 0.015 none

    void add(const Fineness& other);
};
Fineness finenessOf(const ZrString& text);

// What a formula reads, from row and column 0 on.
class CellNumbers
{
public:
    enum class Answer {
        Number, // NAN: it may be read in two ways
        Things, // "12 bricks", which count where the list has more of them
        Empty,
        NoNumber,
        NoAnswer, // what it tells of is gone, or can't be worked out
        Outside
    };
    virtual Answer numberAt(int row, int column, double& number) = 0;
    virtual ZrString unitAt(int /*row*/, int /*column*/) const { return {}; }    // of one that was read
    virtual bool isInFeetAt(int /*row*/, int /*column*/) const { return false; } // as 1'-6"
    virtual Fineness fineness() const { return {}; }    // of the finest that was read
    virtual bool haveDecimals() const { return false; } // some that were read
    enum class Doubt { LeftOut, Percentage };           // of a sum, as it is no number; 19 % that count as 19
    virtual void doubt(int /*row*/, int /*column*/, Doubt) {}

protected:
    ~CellNumbers() = default;
};

// What names in a formula stand for. False: nothing.
using FormulaNames = std::function<bool(const ZrString& name, double& value)>;

// False: it isn't one, or has no finite answer. Cells are only there in a table.
// Lengths of cells in feet stay lengths when they are added or counted.
bool calculate(const ZrString& formula, CellNumbers* cells, double& number, bool* isInFeet = nullptr);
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
