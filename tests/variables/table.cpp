// Every variable of the core's own table, by the rows that the core itself reads.
#include <algorithm>
#include <climits>

#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{
struct Table : Drafting {
    // Nothing that a drawing has gives them a value yet.
    static bool hasNoValue(const asymb& row)
    {
        const std::wstring_view name = row.name;
        constexpr std::wstring_view names[] = {L"DEFAULTVIEWCATEGORY",
                                               L"GEOMARKERVISIBILITY",
                                               L"NAVORBITRONDISPLAY",
                                               L"SKYSTATUS",
                                               L"SUNDATE",
                                               L"SUNTIME"};
        const bool isOfVisualStyle = name.starts_with(L"VS") && row.home == VariableHome::Drawing;
        return isOfVisualStyle || std::ranges::find(names, name) != std::end(names);
    }

    // Its rows promise nothing: what is set is a deed, or the drawing has more to say.
    static bool isSpecial(const asymb& row)
    {
        constexpr std::wstring_view names[] = {L"ERRNO",   L"FLATLAND", L"LISPRESET",
                                               L"RE-INIT", L"TABMODE",  L"TILEMODE"};
        return std::ranges::find(names, std::wstring_view(row.name)) != std::end(names);
    }

    static bool isWhole(const asymb& row)
    {
        return row.type == VariableType::Short || row.type == VariableType::Long;
    }

    static bool set(const asymb& row, double number)
    {
        resbuf value{nullptr, RTREAL, {}};
        value.value.realValue = number;
        ol_errno = 0;
        return zredSetVar(row.name, &value) == ListStatus::Normal;
    }

    static int numberOf(const asymb& row)
    {
        SysvarValue value;
        getSysvarValue(&row, value);
        return value.number;
    }

    // Some are choosy within their range.
    static bool takesAnother(const asymb& row)
    {
        const int before = numberOf(row);
        return std::ranges::any_of(
            std::initializer_list<int>{before + 1, before - 1, row.greatest, row.least},
            [&](int other) { return other != before && set(row, other) && numberOf(row) == other; });
    }
};
} // namespace

TEST_F(Table, HoldsForEachVariable)
{
    for (const asymb* row = bagvar(); row < bagvar() + bagvarn; ++row) {
        SCOPED_TRACE(zr::toUtf8(row->name));
        SysvarValue value;
        EXPECT_EQ(getSysvarValue(row, value), !hasNoValue(*row));
        if (!isWhole(*row) || hasNoValue(*row) || isSpecial(*row))
            continue;
        EXPECT_GE(value.number, row->least);
        EXPECT_LE(value.number, row->greatest);
        if (row->has(VariableFlag::ReadOnly)) {
            EXPECT_FALSE(set(*row, value.number));
            EXPECT_EQ(ol_errno, VariableError::NotNow);
            continue;
        }
        if (row->greatest < SHRT_MAX) {
            EXPECT_FALSE(set(*row, row->greatest + 1.0));
            EXPECT_EQ(ol_errno, VariableError::OutOfRange);
        }
        if (row->least > SHRT_MIN && row->type == VariableType::Short) {
            EXPECT_FALSE(set(*row, row->least - 1.0));
            EXPECT_EQ(ol_errno, VariableError::OutOfRange);
        }
        EXPECT_EQ(numberOf(*row), value.number) << "a refused value changes nothing";
        EXPECT_TRUE(takesAnother(*row));
        set(*row, value.number);
    }
}

TEST_F(Table, SaysWhereEachValueLives)
{
    struct Changed {
        const asymb* row;
        int before, now;
    };
    std::vector<Changed> all;
    for (const asymb* row = bagvar(); row < bagvar() + bagvarn; ++row) {
        if (!isWhole(*row) || hasNoValue(*row) || isSpecial(*row) || row->has(VariableFlag::ReadOnly) ||
            row->home == VariableHome::Program)
            continue;
        const int before = numberOf(*row);
        takesAnother(*row);
        all.push_back({row, before, 0});
    }
    for (Changed& each : all)
        each.now = numberOf(*each.row);
    newDrawing();
    for (const auto& [row, before, now] : all)
        EXPECT_EQ(numberOf(*row), row->home == VariableHome::Drawing ? before : now) << zr::toUtf8(row->name);
    for (const auto& [row, before, now] : all)
        set(*row, before);
}
