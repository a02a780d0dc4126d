#include "kernel/exchange/sat_colours.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace zr::kernel
{
namespace
{

std::uint8_t partIn(SatWords& in)
{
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
    colour.setRGBM(static_cast<std::uint32_t>(static_cast<std::int64_t>(in.number()))); // signed or not
    return colour;
}

ZrCmEntityColor indexIn(SatWords& in)
{
    return ZrCmEntityColor::fromIndex(static_cast<short>(std::clamp(in.number(), 0.0, 256.0)));
}

// Modelers have one way, programs that draw with them others. The numbers are the last words.
constexpr struct {
    std::string_view name;
    std::size_t numbers;
    ZrCmEntityColor (*read)(SatWords& in);
} kinds[] = {{"rgb_color-", 3, partsIn}, {"truecolor-", 1, wordIn}, {"color-", 1, indexIn}};

bool endsWithNumbers(const SatRecord& record, std::size_t count)
{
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
        const auto* const kind =
            std::ranges::find_if(kinds, [&](const auto& each) { return record.name.starts_with(each.name); });
        if (kind == std::end(kinds) || !record.name.ends_with("-attrib") ||
            !endsWithNumbers(record, kind->numbers))
            continue;
        SatWords numbers(record, record.words.size() - kind->numbers);
        const ZrCmEntityColor colour = kind->read(numbers);
        const SatRecord* const owner = ownerOf(record, file);
        if (owner && (colour.isByRGB() || colour.isByIndex()))
            colours.insert_or_assign(owner, colour);
    }
    return colours;
}

} // namespace zr::kernel
