/*
 * Turns colours held in one word, a method and its value, into RGB or colour numbers and back.
 * Numbers go through a palette of 256 entries that is computed here from hues and shades; reading
 * a colour looks it up, and finding the number for an RGB value searches it for the nearest entry.
 * The second half adds names from a colour book: a ZrCmColor owns them on the heap, and a null
 * pointer means that it has none.
 */
#include "gi/colour.h"

#include <array>
#include <cstdlib>

namespace
{

// Parts and brightness must lie within 0 to 1, or a byte would spill into its neighbour. The cast
// cuts off, so 0.5 is added to round: packed(1, 0, 0, 0.5) gives 127.5 + 0.5 = 128, thus 0x800000.
constexpr std::uint32_t packed(double red, double green, double blue, double brightness)
{
    const auto byte = [=](double part) { return static_cast<std::uint32_t>(part * brightness * 255 + 0.5); };
    return byte(red) << 16 | byte(green) << 8 | byte(blue);
}

// 24 hues, 15 degrees apart, each in five shades and the same five half as strong.
constexpr std::uint32_t hueAndShade(int index)
{
    constexpr double shades[] = {1.0, 0.65, 0.5, 0.3, 0.15};
    // Tens choose the hue, the last digit the shade; odd digits are the weaker ones. Index 31 has
    // place 21, so hue 2 and digit 1: wheel 0.5, sector 0, strength 0.5, low 0.5, rising 0.75, v
    // 1. That makes 0xFFBF80.
    const int place = index - 10, digit = place % 10;
    // The whole-number division must come first, as it drops the digit. One unit of the wheel is
    // 60 degrees, and it ends at 5.75, so sectors run from 0 to 5.
    const double wheel = place / 10 * 0.25;
    const int sector = static_cast<int>(wheel);
    const double strength = digit % 2 ? 0.5 : 1.0;
    const double low = 1 - strength;
    const double falling = 1 - (wheel - sector) * strength;
    const double rising = 1 - (1 - (wheel - sector)) * strength;
    const double v = shades[digit / 2];
    switch (sector) {
    case 0: return packed(1, rising, low, v);
    case 1: return packed(falling, 1, low, v);
    case 2: return packed(low, 1, rising, v);
    case 3: return packed(low, falling, 1, v);
    case 4: return packed(rising, low, 1, v);
    default: return packed(1, low, falling, v);
    }
}

constexpr std::array<std::uint32_t, 256> makePalette()
{
    std::array<std::uint32_t, 256> palette{0,        0xFF0000, 0xFFFF00, 0x00FF00, 0x00FFFF,
                                           0x0000FF, 0xFF00FF, 0xFFFFFF, 0x808080, 0xC0C0C0};
    for (int i = 10; i < 250; ++i)
        palette[static_cast<std::size_t>(i)] = hueAndShade(i);
    // Greys in even steps, from 0.2 (0x333333) at 250 to full white at 255.
    for (int i = 250; i < 256; ++i)
        palette[static_cast<std::size_t>(i)] = packed(1, 1, 1, 0.2 + (i - 250) * 0.16);
    return palette;
}

// Computed by the compiler, so it is ready even for statics of other files that are initialised
// early.
constexpr std::array<std::uint32_t, 256> palette = makePalette();

// Signed, so that the difference of two channels can go below 0 instead of wrapping.
int channel(std::uint32_t rgb, int shift)
{
    return static_cast<int>(rgb >> shift & 0xFF);
}

// The sum of squares is enough to compare by, without a root. At most it is 3 * 255 * 255 =
// 195075, far within an int.
int distance(std::uint32_t a, std::uint32_t b)
{
    int sum = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int apart = channel(a, shift) - channel(b, shift);
        sum += apart * apart;
    }
    return sum;
}

} // namespace

// The type of the index is the range check: its 256 values are just the entries there are.
std::uint32_t ZrCmEntityColor::paletteColor(std::uint8_t index)
{
    return palette[index];
}

std::uint8_t ZrCmEntityColor::nearestIndex(std::uint8_t red, std::uint8_t green, std::uint8_t blue)
{
    const std::uint32_t wanted = std::uint32_t{red} << 16 | std::uint32_t{green} << 8 | blue;
    std::uint8_t best = 255; // white; the foreground, as white as that, turns black on paper
    // Counts in an int, since a byte would wrap from 255 to 0 and the loop would never end. Entry
    // 0 is left out. Only a strictly nearer entry wins, so white stays 255 although 7 is the same,
    // and pure red gives 1, not 10.
    for (int i = 1; i < 256; ++i) {
        const auto index = static_cast<std::uint8_t>(i);
        if (distance(palette[index], wanted) < distance(palette[best], wanted))
            best = index;
    }
    return best;
}

short ZrCmEntityColor::colorIndex() const
{
    switch (colorMethod()) {
    case ZrCm::kByBlock: return ZrCm::indexByBlock;
    case ZrCm::kTrueColor: return nearestIndex(red(), green(), blue());
    // The low 16 bits are read with their sign: 0xFFFB is -5, colour 5 of a layer that is off.
    case ZrCm::kByIndex: return static_cast<short>(m_word & 0xFFFF);
    case ZrCm::kForeground: return ZrCm::indexForeground;
    case ZrCm::kNone: return ZrCm::indexNone;
    default: return ZrCm::indexByLayer;
    }
}

std::uint32_t ZrCmEntityColor::getRGB() const
{
    switch (colorMethod()) {
    case ZrCm::kTrueColor:
    case ZrCm::kLayerOff: return m_word & 0xFFFFFF;
    case ZrCm::kByIndex:
        // Without the sign, so a layer that is off still shows its colour: -5 and 5 give the same
        // entry.
        return palette[static_cast<std::uint8_t>(std::abs(static_cast<short>(m_word & 0xFFFF)))];
    // By layer, by block and the like have no RGB of their own here; the foreground's stands in.
    default: return palette[ZrCm::indexForeground];
    }
}

// Whatever the method of the word, the result is a true colour: the word for number 1 becomes the
// one for 0xFF0000.
std::uint32_t ZrCmEntityColor::makeRGB(std::uint32_t word)
{
    ZrCmEntityColor color;
    color.setRGBM(word);
    return wordOf(ZrCm::kTrueColor, color.getRGB());
}

void ZrCmEntityColor::setLayerOff()
{
    // Numbers are marked by their sign, others by their method. Through abs a second call changes
    // nothing: 5 becomes -5 and stays so.
    if (isByIndex())
        setColorIndex(static_cast<short>(-std::abs(colorIndex())));
    else
        m_word = wordOf(ZrCm::kLayerOff, m_word);
}

// Copies the names themselves, not the pointer, as each colour deletes its own.
ZrCmColor::ZrCmColor(const ZrCmColor& other)
    : m_color(other.m_color), m_names(other.m_names ? new Names(*other.m_names) : nullptr)
{
}

ZrCmColor& ZrCmColor::operator=(const ZrCmColor& other)
{
    // The copy is made before anything changes here, so if it runs out of memory this colour stays
    // as it was. Assigning a colour to itself works too. The temporary picks the move assignment
    // below; without that one this would call itself forever.
    return *this = ZrCmColor(other);
}

ZrCmColor& ZrCmColor::operator=(ZrCmColor&& other) noexcept
{
    m_color = other.m_color;
    // Names are exchanged, not deleted: the old ones go to the other colour, which then owns them.
    Names* const names = other.m_names;
    other.m_names = m_names;
    m_names = names;
    return *this;
}

// This, setRGB, setRGBM and reset build a plain colour and assign it, so what that assignment does
// with names holds for all four.
void ZrCmColor::setColorIndex(short index)
{
    *this = ZrCmEntityColor::fromIndex(index);
}

void ZrCmColor::setRGB(std::uint8_t red, std::uint8_t green, std::uint8_t blue)
{
    *this = ZrCmEntityColor(red, green, blue);
}

void ZrCmColor::setRGBM(std::uint32_t word)
{
    ZrCmEntityColor color;
    color.setRGBM(word);
    *this = color;
}

void ZrCmColor::reset()
{
    *this = ZrCmEntityColor(ZrCm::kNone);
}

ZrString ZrCmColor::bookName() const
{
    // By value, so the answer outlives a later setNames.
    return m_names ? m_names->book : ZrString();
}
ZrString ZrCmColor::colorName() const
{
    return m_names ? m_names->color : ZrString();
}

void ZrCmColor::setNames(const ZrString& book, const ZrString& color)
{
    delete m_names;
    // The colour's name decides: if it is empty, the book isn't kept either.
    m_names = color.empty() ? nullptr : new Names{book, color};
}

ZrString ZrCmColor::dictionaryKey() const
{
    return m_names ? m_names->book + L"$" + m_names->color : ZrString();
}

ZrString ZrCmColor::colorNameForDisplay() const
{
    // The name goes first, then the number, as "5", else the three parts, as "255,0,128".
    if (m_names)
        return m_names->color;
    return isByIndex() ? ZrString::format(L"%d", colorIndex())
                       : ZrString::format(L"%d,%d,%d", red(), green(), blue());
}

bool ZrCmColor::operator==(const ZrCmColor& other) const
{
    // Compares what the names say, not where they are: two copies of a colour are equal.
    return m_color == other.m_color && bookName() == other.bookName() && colorName() == other.colorName();
}
