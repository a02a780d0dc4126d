/*
 * Reads plot style tables from text and finds styles in them. read() cuts the file into lines: a
 * name in brackets appends a style, and the lines below it go through setValue into that last
 * style. What can't be read doesn't stop it, but the first such line is kept for the caller.
 * Lookups ignore case and fall back on the style "*".
 */
#include "plotters/styles/PlotStyleTable.h"

#include <algorithm>
#include <charconv>
#include <ranges>

#include "pal/FileSystem.h"
#include "plotters/config/MR_Plot_Config.h"
#include "runtime/encoded_text.h"
#include "runtime/trimmed.h"
#include "runtime/utf8.h"

// One style after the other:
//   [Name]               "[*]": all that have none of their own
//   color = 255,0,0
//   weight = 0.25        in millimetres
//   screening = 50
//   grey = yes
namespace
{
// Matters just for a table without styles: with this line it is an empty table, without it none.
constexpr std::string_view heading = "# Plot style table\n";

// What remains of the text stands behind the part.
std::string_view takePart(std::string_view& text, char end)
{
    // Without the end character the part is all of the text, and nothing remains. The end
    // character itself is dropped: "a=b" gives "a" and leaves "b".
    const std::string_view part = text.substr(0, text.find(end));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    return zr::trimmed(part);
}

template <class Number> std::optional<Number> numberIn(std::string_view text, Number least, Number most)
{
    Number value{};
    const auto end = std::from_chars(text.data(), text.data() + text.size(), value);
    // The number must fill the whole text, so "50%" is refused, as is an empty text.
    const bool isNumber = end.ec == std::errc() && end.ptr == text.data() + text.size();
    return isNumber && value >= least && value <= most ? std::optional(value) : std::nullopt;
}

std::optional<std::uint32_t> colourIn(std::string_view text)
{
    std::uint32_t colour = 0;
    for (int part = 0; part < 3; ++part) {
        const auto value = numberIn(takePart(text, ','), 0, 255);
        if (!value)
            return {};
        // Red comes in first and ends up highest: 255,128,0 grows from 0xFF over 0xFF80 to
        // 0xFF8000.
        colour = colour << 8 | static_cast<std::uint32_t>(*value);
    }
    return colour;
}

// A failed reading leaves the place as it was, so the default or an earlier value stays in force.
template <class Value> bool keep(std::optional<Value> read, auto& place)
{
    if (read)
        place = *read;
    return read.has_value();
}

std::optional<bool> answerIn(std::string_view text)
{
    return text == "yes" ? std::optional(true) : text == "no" ? std::optional(false) : std::nullopt;
}

// False: it can't be read, and changes nothing: newer programs may write more than this one knows.
bool setValue(PlotStyle& style, std::string_view name, std::string_view value)
{
    constexpr double widest = 2.11;
    if (name == "color")
        return keep(colourIn(value), style.colour);
    if (name == "weight") {
        const std::optional<double> width = numberIn(value, 0.0, widest);
        // Millimetres become hundredths, rounded: 0.25 gives 25. A weight of 0 is a value too,
        // unlike none.
        return keep(width ? std::optional(static_cast<int>(*width * 100 + 0.5)) : std::nullopt, style.weight);
    }
    if (name == "screening")
        return keep(numberIn(value, 0, 100), style.screening);
    return name == "grey" && keep(answerIn(value), style.isGrey);
}

std::wstring nameOfColour(int index)
{
    return L"Color_" + std::to_wstring(index);
}

// Others are never looked for in a table by colours, such as "Colour_1".
bool isOfColour(const std::wstring& name)
{
    // iota leaves its end out, so the last name compared is "Color_255".
    constexpr int behindLast = 256;
    return name == PlotStyleTable::allOthers ||
           std::ranges::any_of(std::views::iota(1, behindLast),
                               [&](int index) { return pcfg::equal_no_case(name, nameOfColour(index)); });
}
} // namespace

std::optional<PlotStyleTable> PlotStyleTable::read(const std::wstring& path)
{
    std::string bytes;
    if (!zr::readFile(path.c_str(), bytes))
        return {};
    bytes = zr::withoutEncodingMark(std::move(bytes));
    PlotStyleTable table;
    // The min keeps the subtraction from wrapping round for paths shorter than four characters.
    const bool isByColours =
        pcfg::equal_no_case(path.substr(path.size() - std::min<std::size_t>(path.size(), 4)), L".ctb");
    const auto leave = [&table](std::string_view line) {
        if (table.m_unread.empty())
            table.m_unread = zr::fromUtf8(line).c_str();
    };
    // The views point into bytes, which therefore must stay unchanged during the loop.
    for (std::string_view rest = bytes; !rest.empty();) {
        std::string_view line = takePart(rest, '\n');
        if (line.starts_with('[') && line.ends_with(']')) {
            const std::wstring name = zr::fromUtf8(line.substr(1, line.size() - 2)).c_str();
            // Looked up before the new style is added, or each name would find itself.
            const bool isKnown = std::ranges::any_of(table.m_styles, [&](const PlotStyle& style) {
                return pcfg::equal_no_case(style.name, name);
            });
            // A repeated name is added as well, so that the lines below it don't change the first
            // style. find() still returns the first.
            table.m_styles.push_back({.name = name, .colour = {}, .weight = {}});
            if (isKnown || (isByColours && !isOfColour(name)))
                leave(line);
        } else if (!table.m_styles.empty() && !line.empty() && !line.starts_with('#')) {
            // whole has to be set before name, as takePart shortens line to what follows the "=".
            const std::string_view whole = line, name = takePart(line, '=');
            if (!setValue(table.m_styles.back(), name, zr::trimmed(line)))
                leave(whole);
        }
    }
    // Who writes one by hand may leave the heading out. Tables of other programs have no such lines.
    return table.m_styles.empty() && !bytes.starts_with(heading) ? std::nullopt : std::optional(table);
}

const PlotStyle* PlotStyleTable::find(const std::wstring& name) const
{
    // The whole table is searched for the name before "*" gets its turn, so it doesn't matter
    // where "*" stands. The result points into m_styles and lives no longer than the table.
    for (const std::wstring& wanted : {name, std::wstring(allOthers)}) {
        const auto found = std::ranges::find_if(
            m_styles, [&](const PlotStyle& style) { return pcfg::equal_no_case(style.name, wanted); });
        if (found != m_styles.end())
            return &*found;
    }
    return nullptr;
}

const PlotStyle* PlotStyleTable::findColour(int index) const
{
    return find(nameOfColour(index));
}
