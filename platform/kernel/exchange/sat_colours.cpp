/*
 * Reads the colours that attribute records of a SAT text give to other records, and writes colours
 * in the same forms. One table pairs beginnings of attribute names with a reader and a writer, so
 * both ways go through kindOf. coloursIn keys its result by the address of the owner's record, so
 * the map is of use only while the SatFile lives. colourWordsIn takes over the name of the first
 * colour attribute, by which ColourWords::of later picks the writer.
 */
#include "kernel/exchange/sat_colours.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <iterator>

namespace zr::kernel
{
namespace
{

std::uint8_t partIn(SatWords& in)
{
    // Clamped first, since more than 255 would not fit the byte: 0.5 gives 128, 1.2 gives 255.
    constexpr double full = 255;
    return static_cast<std::uint8_t>(std::lround(std::clamp(in.number(), 0.0, 1.0) * full));
}

ZrCmEntityColor partsIn(SatWords& in)
{
    const std::uint8_t red = partIn(in), green = partIn(in);
    return {red, green, partIn(in)};
}

ZrCmEntityColor wordIn(SatWords& in)
{
    ZrCmEntityColor colour;
    // By way of 64 bits, as a negative double has no defined cast to unsigned: -1 becomes
    // 4294967295.
    colour.setRGBM(static_cast<std::uint32_t>(static_cast<std::int64_t>(in.number()))); // signed or not
    return colour;
}

ZrCmEntityColor indexIn(SatWords& in)
{
    return ZrCmEntityColor::fromIndex(static_cast<short>(std::clamp(in.number(), 0.0, 256.0)));
}

std::string partsOf(const ZrCmEntityColor& colour)
{
    constexpr double full = 255;
    std::string parts;
    for (const std::uint8_t part : {colour.red(), colour.green(), colour.blue()}) {
        // to_chars writes no final zero; the zeroed array with its last byte kept free supplies
        // it.
        char digits[32] = {};
        std::to_chars(digits, std::end(digits) - 1, part / full);
        parts += (parts.empty() ? "" : " ") + std::string(digits);
    }
    return parts;
}

std::string wordOf(const ZrCmEntityColor& colour)
{
    return std::to_string(colour.getRGBM());
}

std::string indexOf(const ZrCmEntityColor& colour)
{
    return std::to_string(colour.colorIndex());
}

// Modelers have one way, programs that draw with them others. The numbers are the last words.
constexpr struct ColourKind {
    std::string_view name;
    std::size_t numbers;
    ZrCmEntityColor (*read)(SatWords& in);
    std::string (*write)(const ZrCmEntityColor& colour);
} kinds[] = {
    {"rgb_color-", 3, partsIn, partsOf}, {"truecolor-", 1, wordIn, wordOf}, {"color-", 1, indexIn, indexOf}};

const ColourKind* kindOf(std::string_view name) // null: it is no colour
{
    const auto* const kind =
        std::ranges::find_if(kinds, [&](const ColourKind& each) { return name.starts_with(each.name); });
    return kind == std::end(kinds) || !name.ends_with("-attrib") ? nullptr : kind;
}

bool endsWithNumbers(const SatRecord& record, std::size_t count)
{
    // Counted from the end. The size is compared first, or the subtraction would wrap round in
    // short records.
    for (std::size_t i = 1; i <= count; ++i)
        if (i > record.words.size() || !SatWords(record, record.words.size() - i).isNumber())
            return false;
    return true;
}

// Where attributes begin with more than one pointer, the last one names whom they belong to.
const SatRecord* ownerOf(const SatRecord& attribute, const SatFile& file)
{
    const auto& words = attribute.words;
    for (std::size_t i = words.size(); i-- > 0;)
        if (words[i].starts_with('$'))
            return file.find(SatWords(attribute, i).pointer());
    return nullptr;
}

} // namespace

SatColours coloursIn(const SatFile& file)
{
    SatColours colours;
    for (const SatRecord& record : file.records()) {
        const ColourKind* const kind = kindOf(record.name);
        if (!kind || !endsWithNumbers(record, kind->numbers))
            continue;
        SatWords numbers(record, record.words.size() - kind->numbers);
        const ZrCmEntityColor colour = kind->read(numbers);
        const SatRecord* const owner = ownerOf(record, file);
        // Colours of other kinds are passed over. Of several attributes with one owner the last
        // wins.
        if (owner && (colour.isByRGB() || colour.isByIndex()))
            colours.insert_or_assign(owner, colour);
    }
    return colours;
}

std::string ColourWords::of(const ZrCmEntityColor& colour) const
{
    // The name must be one that kindOf knows, like the default and those from colourWordsIn; the
    // result isn't checked for null.
    return kindOf(name)->write(colour);
}

ColourWords colourWordsIn(std::string_view text)
{
    ColourWords words;
    if (!SatFile::isOne(text))
        return words;
    try {
        const SatFile file(text);
        const auto& records = file.records();
        const auto found = std::ranges::find_if(records, kindOf, &SatRecord::name);
        if (found != records.end())
            words.name = found->name;
    } catch (const SatFault&) { // it says nothing
    }
    return words;
}

} // namespace zr::kernel
