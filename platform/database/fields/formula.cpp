/*
 * Works out formulas while reading them, without building a tree: sum() calls product(), that
 * calls signedPower(), and that operand(), which comes back to sum() for brackets and arguments.
 * The two calculate() functions differ in what letters mean: cells of a table and totals of them,
 * or names that the caller looks up. A mistake sets a flag that stops the reading, and run() looks
 * at it in the end. Renaming is apart from this and goes through the text word by word.
 */
#include "database/fields/formula.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <iterator>
#include <numbers>
#include <optional>

#include "database/unit_texts.h"

namespace zr
{

namespace
{

constexpr int deepest = 100; // brackets in brackets: foreign drawings may hold anything

struct Cell {
    int row, column;
};

// Radians in a degree: functions of an angle multiply by it, and those that give an angle divide.
constexpr double degree = std::numbers::pi / 180;

struct Constant {
    const wchar_t* name;
    double value;
};
// Looked up by parameter() only; named() knows totals and functions, but no constants.
constexpr Constant constants[] = {{L"PI", std::numbers::pi}, {L"E", std::numbers::e}};

// 1.1 times 10 is a little more than 11, and takes 11 lorries.
double withoutNoise(double x)
{
    constexpr double noise = 1e-9;
    const double whole = std::round(x);
    // Up to 1 the tolerance is 1e-9, beyond that it grows with the number: at 1,000,000 it is
    // 0.001, so CEIL(1000000.0005) is 1000000.
    return std::abs(x - whole) <= noise * std::max(1.0, std::abs(x)) ? whole : x;
}

struct Function {
    const wchar_t* name;
    double (*value)(double x);
};
// There is no check of the argument: SQRT(-1) gives NaN and LN(0) minus infinity, and run()
// refuses an answer that isn't finite.
const Function functions[] = {
    {L"SIN", [](double x) { return std::sin(x * degree); }},
    {L"COS", [](double x) { return std::cos(x * degree); }},
    {L"TAN", [](double x) { return std::tan(x * degree); }},
    {L"ASIN", [](double x) { return std::asin(x) / degree; }},
    {L"ACOS", [](double x) { return std::acos(x) / degree; }},
    {L"ATAN", [](double x) { return std::atan(x) / degree; }},
    {L"SQRT", [](double x) { return std::sqrt(x); }},
    {L"EXP", [](double x) { return std::exp(x); }},
    {L"LN", [](double x) { return std::log(x); }},
    {L"LOG", [](double x) { return std::log10(x); }},
    {L"ABS", [](double x) { return std::abs(x); }},
    {L"FLOOR", [](double x) { return std::floor(withoutNoise(x)); }},
    {L"CEIL", [](double x) { return std::ceil(withoutNoise(x)); }},
    {L"ROUND", [](double x) { return halvesUp(x); }},
};

template <class Row, std::size_t size> const Row* rowOf(const Row (&rows)[size], const ZrString& name)
{
    const auto found =
        std::ranges::find_if(rows, [&](const Row& each) { return name.equalsNoCase(each.name); });
    return found == std::end(rows) ? nullptr : found;
}

// Reads from left to right; nothing is read any more once something is wrong.
class Calculation
{
public:
    Calculation(const wchar_t* text, CellNumbers* cells, const FormulaNames* names = nullptr)
        : m_at(text), m_cells(cells), m_names(names)
    {
    }

    bool run(double& number)
    {
        // The number is written even if the answer is false. Whatever is left behind the sum is a
        // mistake, as the 3 in "2 3".
        number = sum();
        skipBlanks();
        return !m_isWrong && !*m_at && std::isfinite(number);
    }

private:
    struct Tally {
        double sum = 0;
        int count = 0;
    };
    struct Total {
        const wchar_t* name;
        double (*of)(const Tally& tally);
    };

    static bool isLetter(wchar_t c) { return (c >= L'A' && c <= L'Z') || (c >= L'a' && c <= L'z'); }
    static bool isDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }

    void skipBlanks()
    {
        while (*m_at == L' ')
            ++m_at;
    }
    // Moves on only if the sign is there. After a mistake it takes nothing, which ends the loops
    // of its callers.
    bool takes(wchar_t sign)
    {
        skipBlanks();
        if (m_isWrong || *m_at != sign)
            return false;
        ++m_at;
        return true;
    }
    double fail()
    {
        // The 0 only gives callers something to return; the flag keeps it from becoming an answer.
        m_isWrong = true;
        return 0;
    }

    double sum()
    {
        double value = product();
        for (;;)
            if (takes(L'+'))
                value += product();
            else if (takes(L'-'))
                value -= product();
            else
                return value;
    }

    double product()
    {
        double value = signedPower();
        // From the left: 8/4/2 is 1. Division by 0 isn't caught here but gives infinity or NaN.
        for (;;)
            if (takes(L'*'))
                value *= signedPower();
            else if (takes(L'/'))
                value /= signedPower();
            else
                return value;
    }

    double signedPower()
    {
        // Signs are counted in a loop, so a long row of them costs no depth. The result is turned
        // only after the power: -2^2 is -4.
        bool isNegative = false;
        for (;;)
            if (takes(L'-'))
                isNegative = !isNegative;
            else if (!takes(L'+'))
                break;
        double value = operand();
        if (takes(L'^')) {
            if (++m_depth > deepest)
                return fail();
            // The exponent is read by this same method, so it may have a sign, and powers go from
            // the right: 2^3^2 is 2^9, or 512.
            value = std::pow(value, signedPower());
            --m_depth;
        }
        return isNegative ? -value : value;
    }

    double operand()
    {
        if (takes(L'(')) {
            if (++m_depth > deepest)
                return fail();
            const double value = sum();
            --m_depth;
            return takes(L')') ? value : fail();
        }
        if (m_names ? beginsName(*m_at) : isLetter(*m_at))
            return m_names ? parameter() : named();
        // Needed before wcstod(), which would also take words such as "inf" and "nan" as numbers.
        if (!isDigit(*m_at) && *m_at != L'.')
            return fail();
        wchar_t* end = nullptr;
        const double value = std::wcstod(m_at, &end);
        // A point without digits gets here.
        if (end == m_at)
            return fail();
        m_at = end;
        return value;
    }

    double parameter()
    {
        ZrString name;
        for (; isInName(*m_at); ++m_at)
            name += *m_at;
        // Functions and constants come before the caller's names, so a parameter called as one of
        // them would never be asked for.
        if (const Function* const function = rowOf(functions, name))
            return valueOf(*function);
        if (const Constant* const constant = rowOf(constants, name))
            return constant->value;
        double value = 0;
        return (*m_names)(name, value) ? value : fail();
    }

    double valueOf(const Function& function)
    {
        if (!takes(L'(') || ++m_depth > deepest)
            return fail();
        const double value = function.value(sum());
        --m_depth;
        // There is just one argument: after the 1 in "SIN(1,2)" a comma stands where the bracket
        // must close.
        return takes(L')') ? value : fail();
    }

    double named()
    {
        // A cell alone must hold a number or be empty. If it is empty, the sum of the tally is
        // still 0.
        if (const std::optional<Cell> cell = takeCell()) {
            Tally tally;
            return add(*cell, tally, true) ? tally.sum : fail();
        }
        ZrString name;
        for (; isLetter(*m_at); ++m_at)
            name += *m_at;
        // The average of no numbers is 0/0, thus NaN, and the formula has no answer.
        static constexpr Total totals[] = {
            {L"SUM", [](const Tally& tally) { return tally.sum; }},
            {L"COUNT", [](const Tally& tally) { return static_cast<double>(tally.count); }},
            {L"AVERAGE", [](const Tally& tally) { return tally.sum / tally.count; }},
        };
        if (const Total* const total = rowOf(totals, name)) // first: most formulas in tables are sums
            return takes(L'(') ? total->of(arguments()) : fail();
        const Function* const function = rowOf(functions, name);
        return function ? valueOf(*function) : fail();
    }

    Tally arguments()
    {
        Tally tally;
        do {
            skipBlanks();
            const wchar_t* const before = m_at;
            if (const std::optional<Cell> first = takeCell(); first && endsArgument()) {
                add(*first, tally, false);
            } else if (const std::optional<Cell> last = first && takes(L':') ? takeCell() : std::nullopt) {
                addRange(*first, *last, tally);
            } else {
                // Neither a cell alone nor a range: back to the start, to read it as an
                // expression. In "SUM(B2*3)" takeCell() has moved past B2 by then. An expression
                // counts as one number, and a cell with text in it is a mistake here, while a cell
                // alone or in a range is passed over.
                m_at = before;
                tally.sum += sum();
                ++tally.count;
            }
        } while (takes(L','));
        if (!takes(L')'))
            fail();
        return tally;
    }

    bool endsArgument()
    {
        skipBlanks();
        return *m_at == L',' || *m_at == L')';
    }

    void addRange(const Cell& first, const Cell& last, Tally& tally)
    {
        // Corners may come in either order: B3:A1 is A1:B3. The loops end at the first cell that
        // is Outside, so a range far bigger than the table isn't walked through.
        const auto [top, bottom] = std::minmax(first.row, last.row);
        const auto [left, right] = std::minmax(first.column, last.column);
        for (int row = top; row <= bottom; ++row)
            for (int column = left; column <= right; ++column)
                if (m_isWrong)
                    return;
                else
                    add({row, column}, tally, false);
    }

    // An empty cell is 0 where it stands alone.
    bool add(const Cell& cell, Tally& tally, bool mustBeNumber)
    {
        using enum CellNumbers::Answer;
        double number = 0;
        const CellNumbers::Answer answer =
            m_cells ? m_cells->numberAt(cell.row, cell.column, number) : Outside;
        if (answer == Outside || (mustBeNumber && answer == NoNumber))
            fail();
        if (answer == Number) {
            tally.sum += number;
            ++tally.count;
        } else if (answer == NoAnswer) {
            tally.sum = NAN; // without it a sum would look right
        }
        return !m_isWrong;
    }

    // Letters and digits: B12 is the twelfth row of the second column.
    std::optional<Cell> takeCell()
    {
        // Checked before each step, so the int can't overflow: a column gets to 999,999 * 26 + 26
        // = 26,000,000 at most.
        constexpr int most = 1'000'000;
        const wchar_t* at = m_at;
        Cell cell{0, 0};
        // The lower five bits are 1 for A and a, up to 26 for Z and z. AB is 1 * 26 + 2 = 28, and
        // column 27 counted from 0.
        for (; isLetter(*at) && cell.column < most; ++at)
            cell.column = cell.column * 26 + (*at & 31);
        const wchar_t* const digits = at;
        for (; isDigit(*at) && cell.row < most; ++at)
            cell.row = cell.row * 10 + (*at - L'0');
        // Nothing is taken if letters or digits are missing, if more of either follows, as in
        // "A1B", or for row 0. m_at hasn't moved then, and the caller can read the same letters as
        // a name.
        if (digits == m_at || at == digits || isLetter(*at) || isDigit(*at) || cell.row == 0)
            return {};
        m_at = at;
        return Cell{cell.row - 1, cell.column - 1};
    }

    // Points into the text of the caller, which must outlive the calculation.
    const wchar_t* m_at;
    CellNumbers* const m_cells;
    const FormulaNames* const m_names;
    // Isn't lowered again after a mistake, when nothing more is read.
    int m_depth = 0;
    bool m_isWrong = false;
};

} // namespace

bool calculate(const ZrString& formula, CellNumbers* cells, double& number)
{
    return Calculation(formula.c_str(), cells).run(number);
}

bool calculate(const ZrString& formula, const FormulaNames& names, double& number)
{
    return Calculation(formula.c_str(), nullptr, &names).run(number);
}

ZrString withOtherNames(const ZrString& expression, const std::vector<std::pair<ZrString, ZrString>>& names)
{
    ZrString changed;
    for (std::size_t at = 0; at < expression.size();) {
        std::size_t end = at;
        while (end < expression.size() && isInName(expression[end]))
            ++end;
        // A sign that is in no name is a word of its own; without the 1 the loop would stand
        // still. Digits belong to words, so the e in "1e3" isn't taken for a name. What was put in
        // isn't looked at again: with a for b and b for a, "a+b" becomes "b+a".
        const ZrString word = expression.substr(at, std::max<std::size_t>(end - at, 1));
        const auto other =
            std::ranges::find_if(names, [&](const auto& each) { return word.equalsNoCase(each.first); });
        changed += other == names.end() ? word : other->second;
        at += word.size();
    }
    return changed;
}

ZrString withOtherName(const ZrString& expression, const ZrString& from, const ZrString& to)
{
    return withOtherNames(expression, {{from, to}});
}

bool isFormulaWord(const ZrString& name)
{
    return rowOf(functions, name) || rowOf(constants, name);
}

} // namespace zr
