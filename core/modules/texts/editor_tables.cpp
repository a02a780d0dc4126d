/*
 * Hands lists to a host, either row by row with the bounds checked, or as a pointer to the first
 * element with the count in a reference. The fixed lists are static, so their pointers stay valid.
 * The user's own symbols go through a shared store: get_custom_macros fills it and
 * IPEGetCustomMacro only reads it, so the first must run before the second can find anything.
 */
#include "modules/texts/editor_tables.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "pal/Settings.h"
#include "runtime/resbuf.h"
#include "texteditor/text_settings.h"
#include "variables/conversions.h"

void IPEGetSymbolCount(int& count)
{
    count = static_cast<int>(symbolRows().size());
}

unsigned IPEGetSymbol(int row)
{
    const auto rows = symbolRows();
    return row >= 0 && row < static_cast<int>(rows.size()) ? rows[static_cast<std::size_t>(row)].letter : 0;
}

// Numbers start from 1, so one slot more lets a number be its own index.
static std::array<ZrString, mostOwnSymbols + 1>& macros()
{
    static std::array<ZrString, mostOwnSymbols + 1> read;
    return read;
}

bool get_custom_macros(ZrArray<ZrString>& list)
{
    const std::vector<OwnSymbol> symbols = ownSymbols();
    for (const OwnSymbol& each : symbols) {
        macros()[static_cast<std::size_t>(each.number)] = each.contents;
        list.append(each.name + L"\t" + each.contents);
    }
    return !symbols.empty();
}

ZrString IPEGetCustomMacro(int number)
{
    return number > 0 && number <= mostOwnSymbols ? macros()[static_cast<std::size_t>(number)] : ZrString();
}

constexpr int charsets[] = {238, 204, 177, 178, 186, 161, 162, 163, 128, 129, 134, 136, 0, 222};

int IPEGetLanguageId(int row)
{
    return row >= 0 && row < std::ssize(charsets) ? charsets[row] : charsets[0];
}

// The distance from the start is the row, so 204 gives 1; the end of the array means that nothing
// was found.
int IPEGetLanguageIndex(int charset)
{
    const auto* const found = std::ranges::find(charsets, charset);
    return found == std::end(charsets) ? -1 : static_cast<int>(found - charsets);
}

const double* IPEGetLineSpacings(double& count)
{
    static constexpr double spacings[] = {1, 1.5, 2, 2.5}; // times the usual
    count = std::size(spacings);
    return spacings;
}

const int* IPEGetStaticColumns(int& count)
{
    static constexpr int columns[] = {2, 3, 4, 5, 6};
    count = std::size(columns);
    return columns;
}

const double* IPEGetTextHeightHistory(double& count)
{
    count = static_cast<double>(heightsUsed().size());
    return heightsUsed().data();
}

bool IPESaveTextHeight(double height)
{
    return keepUsedHeight(height);
}

bool IPEStringToNumber(const ZrString& text, double& number)
{
    return zrdbDisToF(text, -1, &number) == ListStatus::Normal;
}

bool IPENumberToString(double number, ZrString& text)
{
    if (zrdbRToS(number, text, -1, -1) != ListStatus::Normal)
        text.clear();
    return true;
}
