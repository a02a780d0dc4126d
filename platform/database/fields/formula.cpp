#include "database/fields/formula.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cwchar>
#include <iterator>
#include <map>
#include <numbers>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "database/unit_texts.h"
#include "database/written_numbers.h"

namespace zr
{

namespace
{

constexpr int deepest = 100; // brackets in brackets: foreign drawings may hold anything

struct Cell {
    int row, column;
};

constexpr double degree = std::numbers::pi / 180;

struct Constant {
    const wchar_t* name;
    double value;
};
constexpr Constant constants[] = {{L"PI", std::numbers::pi}, {L"E", std::numbers::e}};

// 1.1 times 10 is a little more than 11, and takes 11 lorries.
double withoutNoise(double x)
{
    constexpr double noise = 1e-9;
    const double whole = std::round(x);
    return std::abs(x - whole) <= noise * std::max(1.0, std::abs(x)) ? whole : x;
}

// Angles of objects count as they are shown: "50g" are 45°.
double degreesIn(const ZrString& unit)
{
    constexpr double grad = 0.9;
    return unit == L"g" ? grad : unit == L"r" ? 1 / degree : 1;
}

struct Function {
    const wchar_t* name;
    double (*value)(double x);
    bool keepsUnit = false, isOfAngle = false;
};
const Function functions[] = {
    {L"SIN", [](double x) { return std::sin(x * degree); }, false, true},
    {L"COS", [](double x) { return std::cos(x * degree); }, false, true},
    {L"TAN", [](double x) { return std::tan(x * degree); }, false, true},
    {L"ASIN", [](double x) { return std::asin(x) / degree; }},
    {L"ACOS", [](double x) { return std::acos(x) / degree; }},
    {L"ATAN", [](double x) { return std::atan(x) / degree; }},
    {L"SQRT", [](double x) { return std::sqrt(x); }},
    {L"EXP", [](double x) { return std::exp(x); }},
    {L"LN", [](double x) { return std::log(x); }},
    {L"LOG", [](double x) { return std::log10(x); }},
    {L"ABS", [](double x) { return std::abs(x); }, true},
    {L"FLOOR", [](double x) { return std::floor(withoutNoise(x)); }, true},
    {L"CEIL", [](double x) { return std::ceil(withoutNoise(x)); }, true},
    {L"ROUND", [](double x) { return halvesUp(x); }, true},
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
        number = sum();
        doubtPercentages();
        skipBlanks();
        return !m_isWrong && !*m_at && std::isfinite(number);
    }
    bool isLength() const { return m_kind == Kind::Length; }

private:
    // 12 times 8'-6" is a length again, and 8'-6" times 8'-6" or 2.50 isn't.
    enum class Kind { Plain, Length, Other };
    struct CountedThings {
        Cell cell;
        double number;
    };
    struct Tally {
        double sum = 0, degrees = 1;
        int count = 0;
        ZrString unit;
        Kind kind = Kind::Plain;
        bool isMixed = false;
        std::map<ZrString, std::vector<CountedThings>> things; // by what they are
        std::vector<Cell> percentages;
        std::size_t plainNumbers = 0;
    };

    // =A1*(100+A2)/100 means 19 % as 19, and =A1*A2 hardly.
    void doubtPercentages()
    {
        if (m_hasOthers && !m_hasHundredths)
            for (const Cell& cell : m_percentages)
                doubt(cell, CellNumbers::Doubt::Percentage);
    }
    static bool isLetter(wchar_t c) { return (c >= L'A' && c <= L'Z') || (c >= L'a' && c <= L'z'); }
    static bool isDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }

    void skipBlanks()
    {
        while (*m_at == L' ')
            ++m_at;
    }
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
        m_isWrong = true;
        return 0;
    }

    void addTerm(Tally& all, double number)
    {
        add(all, number, m_unit, m_kind);
        if (m_degrees != 1)
            all.degrees = m_degrees;
    }

    // 500 mm and 2 m aren't 502.
    void add(Tally& all, double number, const ZrString& unit, Kind kind)
    {
        all.kind = std::max(all.kind, kind);
        all.isMixed |= !unit.empty() && !all.unit.empty() && unit != all.unit;
        if (all.unit.empty())
            all.unit = unit;
        all.sum += number;
        ++all.count;
    }

    double sum()
    {
        Tally all;
        addTerm(all, product());
        for (;;)
            if (takes(L'+'))
                addTerm(all, product());
            else if (takes(L'-'))
                addTerm(all, -product());
            else
                break;
        m_unit = all.unit;
        m_kind = all.kind;
        m_degrees = all.degrees;
        return all.isMixed ? fail() : all.sum;
    }

    bool isCount(double number) const
    {
        return m_kind == Kind::Plain && m_unit.empty() && number == std::floor(number);
    }

    double product()
    {
        double value = signedPower();
        for (;; m_unit.clear()) { // 2 m at 5 €
            const Kind kind = m_unit.empty() || isLength() ? m_kind : Kind::Other;
            const bool wasCount = isCount(value);
            const double degrees = m_degrees;
            if (takes(L'*')) {
                const double factor = signedPower();
                m_degrees *= degrees;
                const bool isOneLength = kind == Kind::Length ? isCount(factor) : wasCount && isLength();
                const bool arePlain = kind == Kind::Plain && m_kind == kind && m_unit.empty();
                m_kind = isOneLength ? Kind::Length : arePlain ? Kind::Plain : Kind::Other;
                value *= factor;
            } else if (takes(L'/')) {
                value /= signedPower();
                m_degrees = degrees / m_degrees;
                m_kind = std::max(kind, m_kind) == Kind::Plain
                             ? Kind::Plain
                             : Kind::Other; // 20' by 16 is a number of studs
            } else {
                return value;
            }
        }
    }

    double signedPower()
    {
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
            value = std::pow(value, signedPower());
            m_kind = Kind::Other;
            m_degrees = 1;
            --m_depth;
        }
        return isNegative ? -value : value;
    }

    double operand()
    {
        m_unit.clear();
        m_kind = Kind::Plain;
        m_degrees = 1;
        if (takes(L'(')) {
            if (++m_depth > deepest)
                return fail();
            const wchar_t* const argument = std::exchange(m_argument, nullptr);
            const double value = sum();
            m_argument = argument;
            --m_depth;
            return takes(L')') ? value : fail();
        }
        if (m_names ? beginsName(*m_at) : isLetter(*m_at))
            return m_names ? parameter() : named();
        if (!isDigit(*m_at) && *m_at != L'.')
            return fail();
        const double value = hasDecimalComma() ? numberWithComma() : plainNumber();
        m_hasHundredths |= value == 100 || value == 0.01;
        return value;
    }

    double plainNumber()
    {
        wchar_t* end = nullptr;
        const double value = std::wcstod(m_at, &end);
        if (end == m_at)
            return fail();
        m_at = end;
        if (!m_names && (*end == L'g' || *end == L'r') && !isLetter(end[1]) && !isDigit(end[1]))
            m_degrees = degreesIn(m_unit = ZrString(1, *m_at++));
        return value;
    }

    // 0,07 as in cells. SUM(1,5) has two arguments.
    bool hasDecimalComma() const
    {
        const wchar_t* const comma = m_at + std::wcsspn(m_at, L"0123456789.");
        return !m_names && m_at != m_argument && *comma == L',' && isDigit(comma[1]);
    }

    // SUM(A1*2,5) may be both, and 1,250 as well.
    double numberWithComma()
    {
        const ZrString typed(m_at, std::wcsspn(m_at, L"0123456789.,"));
        const std::optional<WrittenNumber> number = numberWritten(typed);
        if (m_argument || !number || std::isnan(number->value))
            return fail();
        m_at += typed.size();
        return number->value;
    }

    double parameter()
    {
        ZrString name;
        for (; isInName(*m_at); ++m_at)
            name += *m_at;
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
        skipBlanks();
        // ROUND(2,5) may be of 2.5, or to five decimals.
        const wchar_t* const outer = std::exchange(m_argument, m_at);
        const double argument = sum();
        const double value = function.value(function.isOfAngle ? argument * m_degrees : argument);
        m_argument = outer;
        --m_depth;
        if (!function.keepsUnit) {
            m_degrees = 1;
            m_unit.clear();
            m_kind = Kind::Other;
        }
        return takes(L')') ? value : fail();
    }

    double named()
    {
        if (const std::optional<Cell> cell = takeCell()) {
            Tally tally;
            if (!add(*cell, tally, true))
                return fail();
            if (tally.unit == L"%")
                m_percentages.push_back(*cell);
            else
                m_hasOthers = true;
            m_unit = tally.unit;
            m_degrees = degreesIn(m_unit);
            m_kind = tally.kind;
            return tally.sum;
        }
        ZrString name;
        for (; isLetter(*m_at); ++m_at)
            name += *m_at;
        if (const Function* const function = rowOf(functions, name))
            return valueOf(*function);
        const auto isCalled = [&](const wchar_t* function) { return name.equalsNoCase(function); };
        if (!takes(L'('))
            return fail();
        const Tally tally = arguments();
        m_hasOthers |= tally.unit != L"%";
        const bool arePlain = tally.percentages.size() <= tally.plainNumbers; // else 20 is one of 20 %, too
        for (const Cell& cell : arePlain && !isCalled(L"COUNT") ? tally.percentages : std::vector<Cell>())
            doubt(cell, CellNumbers::Doubt::Percentage);
        m_unit = isCalled(L"COUNT") ? ZrString() : tally.unit;
        m_degrees = degreesIn(m_unit);
        m_kind = isCalled(L"COUNT") ? Kind::Other : tally.kind;
        return isCalled(L"COUNT")     ? tally.count
               : tally.isMixed        ? fail()
               : isCalled(L"SUM")     ? tally.sum
               : isCalled(L"AVERAGE") ? tally.sum / tally.count
                                      : fail();
    }

    Tally arguments()
    {
        Tally tally;
        const wchar_t* const outer = m_argument;
        do {
            skipBlanks();
            const wchar_t* const before = m_argument = m_at;
            if (const std::optional<Cell> first = takeCell(); first && endsArgument()) {
                add(*first, tally, false);
            } else if (const std::optional<Cell> last = first && takes(L':') ? takeCell() : std::nullopt) {
                addRange(*first, *last, tally);
            } else {
                m_at = before;
                const double number = sum();
                addTerm(tally, number);
            }
        } while (takes(L','));
        m_argument = outer;
        for (const auto& [thing, counted] : tally.things)
            for (const auto& [cell, number] : counted)
                if (counted.size() > 1)
                    add(tally, number, thing, Kind::Plain);
                else // it is a name, as "101 Kitchen"
                    doubt(cell, CellNumbers::Doubt::LeftOut);
        if (!takes(L')'))
            fail();
        return tally;
    }

    void doubt(const Cell& cell, CellNumbers::Doubt what) { m_cells->doubt(cell.row, cell.column, what); }

    bool endsArgument()
    {
        skipBlanks();
        return *m_at == L',' || *m_at == L')';
    }

    void addRange(const Cell& first, const Cell& last, Tally& tally)
    {
        const auto [top, bottom] = std::minmax(first.row, last.row);
        const auto [left, right] = std::minmax(first.column, last.column);
        for (int row = top; row <= bottom; ++row)
            for (int column = left; column <= right; ++column)
                if (m_isWrong)
                    return;
                else
                    add({row, column}, tally, false);
        if (top != bottom && left != right) { // "101 Bath" and "102 Bath" beside their areas
            for (const CountedThings& each : std::views::join(std::views::values(tally.things)))
                doubt(each.cell, CellNumbers::Doubt::LeftOut);
            tally.things.clear();
        }
    }

    // An empty cell is 0 where it stands alone.
    bool add(const Cell& cell, Tally& tally, bool mustBeNumber)
    {
        using enum CellNumbers::Answer;
        double number = 0;
        const CellNumbers::Answer answer =
            m_cells ? m_cells->numberAt(cell.row, cell.column, number) : Outside;
        if (answer == Outside || (mustBeNumber && (answer == NoNumber || answer == Things)))
            fail();
        if (answer == Number) {
            const ZrString unit = m_cells->unitAt(cell.row, cell.column);
            add(tally, number, unit, m_cells->isInFeetAt(cell.row, cell.column) ? Kind::Length : Kind::Plain);
            tally.plainNumbers += unit.empty();
            if (unit == L"%")
                tally.percentages.push_back(cell);
        } else if (answer == Things) {
            tally.things[m_cells->unitAt(cell.row, cell.column)].push_back({cell, number});
        } else if (answer == NoNumber && !mustBeNumber) {
            doubt(cell, CellNumbers::Doubt::LeftOut);
        } else if (answer == NoAnswer) {
            tally.sum = NAN; // without it a sum would look right
        }
        return !m_isWrong;
    }

    // Letters and digits: B12 is the twelfth row of the second column.
    std::optional<Cell> takeCell()
    {
        constexpr int most = 1'000'000;
        const wchar_t* at = m_at;
        Cell cell{0, 0};
        for (; isLetter(*at) && cell.column < most; ++at)
            cell.column = cell.column * 26 + (*at & 31);
        const wchar_t* const digits = at;
        for (; isDigit(*at) && cell.row < most; ++at)
            cell.row = cell.row * 10 + (*at - L'0');
        if (digits == m_at || at == digits || isLetter(*at) || isDigit(*at) || cell.row == 0)
            return {};
        m_at = at;
        return Cell{cell.row - 1, cell.column - 1};
    }

    const wchar_t* m_at;
    CellNumbers* const m_cells;
    const FormulaNames* const m_names;
    ZrString m_unit;                     // of what was read last
    Kind m_kind = Kind::Plain;           // of the same
    double m_degrees = 1;                // in one of it, if it is an angle
    const wchar_t* m_argument = nullptr; // of a function, where it begins; 0: commas part nothing here
    int m_depth = 0;
    bool m_isWrong = false;
    std::vector<Cell> m_percentages; // outside of sums
    bool m_hasOthers = false;
    bool m_hasHundredths = false; // reckons with them itself
};

} // namespace

void Fineness::add(const Fineness& other)
{
    parts = std::max(parts, other.parts);
    hasFractions |= other.hasFractions;
    hasDecimals |= other.hasDecimals;
    canBeFraction &= other.canBeFraction;
}

Fineness finenessOf(const ZrString& text)
{
    constexpr double finest = 256;
    Fineness all;
    for (std::size_t at = text.find_first_of(L"./"); at != ZrString::npos;
         at = text.find_first_of(L"./", at + 1)) {
        const int digits = static_cast<int>(std::wcsspn(text.c_str() + at + 1, L"0123456789"));
        if (text[at] == L'.') {
            const double parts = std::wcstod(text.substr(at, digits + 1).c_str(), nullptr) * finest;
            all.add({digits, false, digits > 0, parts == std::floor(parts)});
        } else if (const unsigned long inOne = std::wcstoul(text.c_str() + at + 1, nullptr, 10);
                   digits && inOne) {
            all.add({static_cast<int>(std::bit_width(inOne - 1)), true});
        }
    }
    return all;
}

bool calculate(const ZrString& formula, CellNumbers* cells, double& number, bool* isInFeet)
{
    Calculation calculation(formula.c_str(), cells);
    const bool isKnown = calculation.run(number);
    if (isInFeet)
        *isInFeet = calculation.isLength();
    return isKnown;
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
