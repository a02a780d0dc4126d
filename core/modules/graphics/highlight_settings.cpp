/*
 * Reads and changes the highlight settings of the current display; nothing is stored here. Each
 * setter hands its range check and its change to changeWhere, while the getters ask the display
 * directly and answer zero or kHighlightNone without one. The two functions for all properties are
 * built from the single ones, so the same limits hold there.
 */
#include "modules/graphics/highlight_settings.h"

#include "display/ZrDisplay.h"

namespace
{
constexpr int mostColours = 256, mostPixels = 255, lastPattern = 16;

// Drops the change silently when there is no display or the value is out of range; otherwise the
// display is updated right after it, so each setter costs one update.
template <class Change> void changeWhere(bool isPossible, const Change& change)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display || !isPossible)
        return;
    change(*display);
    display->UpdateDisplay();
}
} // namespace

void zrgsSetHighlightColor(unsigned short colour)
{
    // The check comes before the remainder: 256 becomes 0, but 257 is refused and does not wrap to
    // 1.
    changeWhere(colour <= mostColours,
                [&](ZrDisplay& display) { display.SetHighlightColor(colour % mostColours, false); });
}
unsigned short zrgsGetHighlightColor()
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    return static_cast<unsigned short>(display ? display->GetHighlightColor() : 0);
}

void zrgsSetHighlightLinePattern(int pattern)
{
    changeWhere(pattern >= 0 && pattern <= lastPattern,
                [&](ZrDisplay& display) { display.SetHighlightLinePattern(pattern); });
}
int zrgsGetHighlightLinePattern()
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    return display ? display->GetHighlightLinePattern() : 0;
}

void zrgsSetHighlightLineWeight(unsigned short pixels)
{
    changeWhere(pixels <= mostPixels, [&](ZrDisplay& display) { display.SetHighlightLineWeight(pixels); });
}
unsigned short zrgsGetHighlightLineWeight()
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    return static_cast<unsigned short>(display ? display->GetHighlightLineWeight() : 0);
}

void zrgsSetHighlightStyle(ZrGiHighlightStyle style)
{
    changeWhere(style >= kHighlightNone && style <= kHighlightGlow,
                [&](ZrDisplay& display) { display.setHighlightStyle(style); });
}
ZrGiHighlightStyle zrgsGetHighlightStyle()
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    return display ? display->highlightStyle() : kHighlightNone;
}

int getHighlightProperties(int& colour, int& pattern, int& pixels, ZrGiHighlightStyle& style)
{
    colour = zrgsGetHighlightColor();
    pattern = zrgsGetHighlightLinePattern();
    pixels = zrgsGetHighlightLineWeight();
    style = zrgsGetHighlightStyle();
    return 0;
}

int setHighlightProperties(int colour, int pattern, int pixels, ZrGiHighlightStyle style)
{
    constexpr int dots = 2;
    // -1 wraps to 65535 here, which is above 256 and refused by the setter.
    zrgsSetHighlightColor(static_cast<unsigned short>(colour));
    // 17 becomes 2, while -1 passes through and is refused by the setter, which leaves the old
    // pattern.
    zrgsSetHighlightLinePattern(pattern > lastPattern ? dots : pattern);
    zrgsSetHighlightLineWeight(static_cast<unsigned short>(pixels));
    zrgsSetHighlightStyle(style);
    return 0;
}
