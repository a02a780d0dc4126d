// Every variable of the core's own table, by the rows that the core itself reads.
#include <algorithm>
#include <climits>
#include <variant>

#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{
// Checks rows through a Given, so that numbers, points and texts share the same steps: valueOf
// reads one, set writes one, and the checks compare what is read before and after.
struct Table : Drafting {
    // Its rows promise nothing: what is set is a deed, or the drawing has more to say.
    static bool isSpecial(const asymb& row)
    {
        // A name listed here is still read once by the test, but no value is tried on it. The
        // spelling must match the row exactly, case included.
        constexpr std::wstring_view names[] = {L"CLAYOUT",
                                               L"CTAB",
                                               L"DIMASO",
                                               L"ERRNO",
                                               L"FLATLAND",
                                               L"LISPRESET",
                                               L"NAVORBITRONDISPLAY",
                                               L"POLARADDANG",
                                               L"RE-INIT",
                                               L"SKYSTATUS",
                                               L"TABMODE",
                                               L"TILEMODE"};
        // The view makes this compare characters; two bare pointers would be compared by address.
        return std::ranges::find(names, std::wstring_view(row.name)) != std::end(names);
    }

    static bool isWhole(const asymb& row)
    {
        return row.type == VariableType::Short || row.type == VariableType::Long;
    }

    // What may come from outside for a variable: a number, a place, a text.
    using Given = std::variant<double, ZrGePoint3d, ZrString>;

    // The row's type decides which member of the value counts. Short and Long come back as double,
    // so that they compare directly with the numbers that set is given.
    static Given valueOf(const asymb& row)
    {
        SysvarValue value;
        getSysvarValue(&row, value);
        switch (row.type) {
        case VariableType::Short:
        case VariableType::Long: return double(value.number);
        case VariableType::Point2d:
        case VariableType::Point3d: return value.point;
        case VariableType::Text: return value.text;
        default: return value.real;
        }
    }

    // Numbers go in as RTREAL even for Short and Long rows: a 3 is offered as 3.0, and the core
    // has to turn it into a whole number.
    static bool set(const asymb& row, const Given& given)
    {
        resbuf value{nullptr, RTREAL, {}};
        if (const auto* const number = std::get_if<double>(&given)) {
            value.value.realValue = *number;
        } else if (const auto* const point = std::get_if<ZrGePoint3d>(&given)) {
            value.restype = RT3DPOINT;
            std::copy_n(point->data(), 3, value.value.pointValue);
        } else {
            value.restype = RTSTR;
            // The text stays owned by given, which outlives the call, so the pointer holds for as
            // long as it is needed here.
            value.value.stringValue = const_cast<wchar_t*>(std::get<ZrString>(given).c_str());
        }
        // Cleared first, so that refusal can't report an error left by an earlier call.
        ol_errno = 0;
        return zredSetVar(row.name, &value) == ListStatus::Normal;
    }

    // 0 means that the value was taken, and also that the variable now holds it.
    static int refusal(const asymb& row, const Given& given) { return set(row, given) ? 0 : ol_errno; }

    // Some are choosy within their range.
    static bool takesAnother(const asymb& row)
    {
        // On success the variable keeps the new value. The caller has to set it back, or to want
        // the change, as liveWhereTheirRowsSay does.
        const Given before = valueOf(row);
        std::vector<Given> others;
        if (const auto* const number = std::get_if<double>(&before)) {
            others = {*number + 1, *number - 1, *number / 2};
            // The ends of the range help where the neighbours are refused.
            if (isWhole(row))
                others.insert(others.end(), {double(row.greatest), double(row.least)});
        } else if (const auto* const point = std::get_if<ZrGePoint3d>(&before)) {
            others = {ZrGePoint3d(point->x + 1, point->y + 1, point->z)};
        } else {
            others = {L"other", L"2", L"green", L"BYBLOCK", L""};
        }
        // Stops at the first value that is taken and also read back as different. The first test
        // skips a candidate that is no change, as half of 0 is 0 again.
        return std::ranges::any_of(others, [&](const Given& other) {
            return other != before && set(row, other) && valueOf(row) != before;
        });
    }

    static void refusesWhatItsRowRulesOut(const asymb& row)
    {
        const Given before = valueOf(row);
        // A read-only variable refuses even the value it already has, and there is nothing more to
        // try on it.
        if (row.has(VariableFlag::ReadOnly)) {
            EXPECT_EQ(refusal(row, before), VariableError::NotNow);
            return;
        }
        // The text "1" could be read as a number, yet a row that isn't Text must refuse it for its
        // type.
        const Given ofOtherType = row.type == VariableType::Text ? Given(1.0) : Given(ZrString(L"1"));
        EXPECT_EQ(refusal(row, ofOtherType), VariableError::WrongType);
        if (isWhole(row)) {
            EXPECT_GE(std::get<double>(before), row.least);
            EXPECT_LE(std::get<double>(before), row.greatest);
        }
        // With a greatest value of 50 this offers 51. A range that reaches SHRT_MAX is not tried.
        // Adding 1.0 makes the sum a double, so it can't overflow.
        if (isWhole(row) && row.greatest < SHRT_MAX) {
            EXPECT_EQ(refusal(row, row.greatest + 1.0), VariableError::OutOfRange);
        }
        if (row.type == VariableType::Short && row.least > SHRT_MIN) {
            EXPECT_EQ(refusal(row, row.least - 1.0), VariableError::OutOfRange);
        }
        // Has to stand before the next step, which may change the variable.
        EXPECT_EQ(valueOf(row), before) << "a refused value changes nothing";
        // A text that must name something existing answers "nowhere" with OutOfRange, and that is
        // enough. If "nowhere" is taken instead, takesAnother starts from it, and the last set
        // brings back the value from before.
        const bool namesWhatIsThere =
            row.type == VariableType::Text && refusal(row, ZrString(L"nowhere")) == VariableError::OutOfRange;
        EXPECT_TRUE(namesWhatIsThere || (takesAnother(row) && set(row, before)));
    }

    // All change before another drawing is opened: some lead others.
    void liveWhereTheirRowsSay(const std::vector<const asymb*>& rows)
    {
        // Both lists run parallel to rows, so one index serves all three.
        std::vector<Given> before, changed;
        for (const asymb* const row : rows)
            before.push_back(valueOf(*row));
        // The result doesn't matter: a row that takes nothing else just keeps its value.
        for (const asymb* const row : rows)
            takesAnother(*row);
        // Read only after the last change, as a later one may have altered a variable that was
        // already done.
        for (const asymb* const row : rows)
            changed.push_back(valueOf(*row));
        newDrawing();
        for (std::size_t i = 0; i < rows.size(); ++i) {
            // A variable of the profile keeps its change in the new drawing. The others must start
            // there with the value they had at first.
            const bool isKeptForUser = rows[i]->home == VariableHome::Profile;
            EXPECT_EQ(valueOf(*rows[i]), isKeptForUser ? changed[i] : before[i]) << zr::toUtf8(rows[i]->name);
        }
        // Changes to the profile outlive the drawing, so they would reach later tests if they
        // weren't set back.
        for (std::size_t i = 0; i < rows.size(); ++i)
            set(*rows[i], before[i]);
    }
};
} // namespace

TEST_F(Table, HoldsForEachVariable)
{
    std::vector<const asymb*> kept;
    for (const asymb* row = bagvar(); row < bagvar() + bagvarn; ++row) {
        SCOPED_TRACE(zr::toUtf8(row->name));
        SysvarValue value;
        EXPECT_TRUE(getSysvarValue(row, value));
        if (isSpecial(*row) || row->has(VariableFlag::Secret))
            continue;
        refusesWhatItsRowRulesOut(*row);
        // The second check expects only Profile rows to carry a change over, and the rest to start
        // anew. Rows of Program are left out of that.
        if (!row->has(VariableFlag::ReadOnly) && row->home != VariableHome::Program)
            kept.push_back(row);
    }
    // Stands after the loop because it needs all rows at once and opens another drawing.
    liveWhereTheirRowsSay(kept);
}
