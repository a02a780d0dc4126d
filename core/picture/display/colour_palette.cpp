/*
 * Computes the 256 numbered colours for a given background. The background is first classified
 * into a foreground, five shade levels and a range of greys, from which each number gets its
 * components. The full palette then moves colours that would be lost against the background, while
 * getrgb returns them unmoved and rounded down. Words hold red in the lowest byte, then green and
 * blue.
 */
#include "display/colour_palette.h"

#include <algorithm>
#include <cstdlib>

#include "display/ZrDisplay.h"
#include "graphics/window.h"

namespace
{
using Components = std::array<int, 3>; // red, green, blue

constexpr int kForeground = 7;
constexpr int kFirstShade = 10;
constexpr int kFirstGrey = 250;
// Entries 0 and 7 are placeholders: the callers deal with 0 themselves, and colourAt answers 7
// before it looks here.
constexpr std::array<Components, kFirstShade> kNamed = {{{},
                                                         {255, 0, 0},
                                                         {255, 255, 0},
                                                         {0, 255, 0},
                                                         {0, 255, 255},
                                                         {0, 0, 255},
                                                         {255, 0, 255},
                                                         {},
                                                         {128, 128, 128},
                                                         {192, 192, 192}}};

struct Background {
    Components colour;
    Components foreground;
    std::array<double, 5> shades;
    double darkestGrey;
    double greyStep;
    double rounding = 0.5; // added to components before their fractions go
};

std::uint32_t wordOf(const Components& colour)
{
    return static_cast<std::uint32_t>(colour[2] << 16 | colour[1] << 8 | colour[0]);
}

int byteOf(double factor, double brightness, double rounding)
{
    // Half of full brightness is 127.5: with a rounding of 0.5 it becomes 128, with 0 it becomes
    // 127.
    return static_cast<int>(factor * brightness * 255.0 + rounding);
}

Components componentsOf(std::uint32_t word)
{
    return {static_cast<int>(word & 0xFF), static_cast<int>(word >> 8 & 0xFF),
            static_cast<int>(word >> 16 & 0xFF)};
}

Background classify(std::uint32_t word)
{
    constexpr std::array<double, 5> usualShades = {1.0, 0.65, 0.5, 0.3, 0.15};
    constexpr std::array<double, 5> brighterShades = {1.0, 0.8, 0.6, 0.5, 0.3};
    const Components colour = componentsOf(word);
    const auto [least, most] = std::ranges::minmax(colour);
    const int foreground = most <= 128 ? 255 : 0;
    // The limits differ on purpose of the code below: at a strongest component of 30 or 31 the
    // shades are brighter, but greys start at black. On a black background they run from 51 to 255
    // in steps of 0.16.
    const double darkestGrey = most < 30 ? 0.2 : 0.0;
    const double lightestGrey = least >= 251 ? 0.9 : 1.0;
    return {colour,
            {foreground, foreground, foreground},
            most < 32 ? brighterShades : usualShades,
            darkestGrey,
            (lightestGrey - darkestGrey) / 5.0};
}

// 24 hues, each in five shades of full and of half saturation.
Components shade(int place, const Background& background)
{
    // The division is meant to drop the ones: tens choose the hue, ones the shade and saturation.
    // Number 30 is place 20, so hue 0.5, sector 0 and factors 1, 0.5, 0, which give 255, 128, 0. A
    // place above 239 would reach past the six sectors.
    const double hue = place / 10 * 0.25;
    const int sector = static_cast<int>(hue);
    const int variant = place % 10;
    const double saturation = variant % 2 == 0 ? 1.0 : 0.5;
    const double rest = hue - sector;
    const double low = 1 - saturation;
    const double falling = 1 - rest * saturation;
    const double rising = 1 - (1 - rest) * saturation;
    const std::array<double, 3> factors[] = {{1, rising, low},  {falling, 1, low}, {low, 1, rising},
                                             {low, falling, 1}, {rising, low, 1},  {1, low, falling}};
    Components result;
    std::ranges::transform(factors[sector], result.begin(), [&](double factor) {
        return byteOf(factor, background.shades[static_cast<std::size_t>(variant / 2)], background.rounding);
    });
    return result;
}

// A colour keeps its hue and a grey stays grey: components near the strongest one move with it.
void moveAway(Components& colour, const Components& background)
{
    std::array<std::size_t, 3> rank = {0, 1, 2};
    const auto isStronger = [&](std::size_t a, std::size_t b) { return colour[a] > colour[b]; };
    std::ranges::stable_sort(rank, isStronger);
    // The ranks are those of the colour, and the background is compared in the same channels,
    // whatever its own strongest one is.
    const auto [strong, middle, weak] = rank;
    const int strongest = colour[strong];
    const auto bothBelow = [&](int limit) { return colour[middle] <= limit && background[middle] <= limit; };

    const bool isPure =
        colour[weak] == 0 && background[weak] == 0 && std::abs(strongest - background[strong]) <= 2;
    const bool isBrightPure = isPure && strongest > 200 && bothBelow(79);
    const bool isDarkPure = isPure && strongest > 100 && strongest <= 200 && bothBelow(39);
    const bool isNear =
        std::ranges::equal(colour, background, [](int a, int b) { return std::abs(a - b) <= 28; });
    if (!isBrightPure && !isDarkPure && !isNear)
        return;
    // No result leaves the byte range: 215 goes to 255, 200 to 250 and 216 to 166. Blue at 255 on
    // the same blue becomes 205.
    const int shift = strongest > 215 ? -50 : strongest > 200 ? 40 : 50;
    for (int& component : colour)
        if (std::abs(component - strongest) < 10)
            component = strongest + shift;
}

Components colourAt(int number, const Background& background)
{
    if (number == kForeground)
        return background.foreground;
    if (number < kFirstShade)
        return kNamed[static_cast<std::size_t>(number)];
    if (number < kFirstGrey)
        return shade(number - kFirstShade, background);
    const int grey = byteOf(1.0, (number - kFirstGrey) * background.greyStep + background.darkestGrey,
                            background.rounding);
    return {grey, grey, grey};
}
} // namespace

ColourPalette colourPaletteOn(std::uint32_t word)
{
    const Background background = classify(word);
    ColourPalette palette;
    // The background itself stays as it is; moveAway would shift it away from itself.
    palette[0] = word & 0xFFFFFF;
    for (int i = 1; i < 256; ++i) {
        Components colour = colourAt(i, background);
        moveAway(colour, background.colour);
        palette[static_cast<std::size_t>(i)] = wordOf(colour);
    }
    return palette;
}

// Without a display the background counts as black. Negative numbers give 0 and those above 255
// count as 255. Number 30 has a green of 127 here, where the palette starts from 128.
unsigned getrgb(int index)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    const std::uint32_t background = display ? display->window().m_background : 0;
    if (index <= 0)
        return index == 0 ? background : 0;
    Background shown = classify(background);
    shown.rounding = 0; // programs know these colours by their older, darker values
    return wordOf(colourAt(std::min(index, 255), shown));
}

// Changes the colour in place, so the pointer must be valid; the top byte of the word is lost,
// even if nothing moves.
void bgfilter(unsigned* colour, unsigned background)
{
    Components components = componentsOf(*colour);
    moveAway(components, componentsOf(background));
    *colour = wordOf(components);
}
