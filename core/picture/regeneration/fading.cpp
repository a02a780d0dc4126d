/*
 * Turns the reasons why an object is paler into a factor, and mixes its colour with the window's
 * background by that factor. fadeColour gathers the reasons as bits in the state, strengthOf drops
 * those that are switched off and works out the factor, and dimColor applies it. The bits stay in
 * the state, so a later fadeLikeObject fades another colour of the same object equally. The
 * switches and the trace's fade exist once for the program, not once for each drawing.
 */
#include "regeneration/fading.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "gi/colour.h"
#include "imaging/colour_words.h"
#include "regeneration/layer_colours.h"
#include "regeneration/private/output_state.h"
#include "variables/system_variables.h"

namespace
{
// Why an object is paler.
constexpr unsigned outsideOfEdit = 1, onLockedLayer = 2, referenced = 4;

struct FadeControls {
    bool outsideOfEdit = true;
    bool referenced = true;
    bool locked = true;
} controls;

double remaining(double percent)
{
    // A negative percentage counts as 0, so the factor never exceeds 1: 70 gives 0.3, -70 gives 1.
    // Above 100 it becomes negative, which factorOf raises to its lower limit.
    return 1 - std::max(percent, 0.0) / 100;
}

double setting(const wchar_t* name)
{
    constexpr int usual = 50;
    return getSysVarInt(name, usual);
}

unsigned inEffect(unsigned state)
{
    return state & ((controls.outsideOfEdit ? outsideOfEdit : 0) | (controls.referenced ? referenced : 0) |
                    (controls.locked ? onLockedLayer : 0));
}

double factorOf(unsigned state)
{
    constexpr double palest = 0.1;
    double factor = 1;
    // Outside of the edit comes before referenced, and the two percentages aren't combined. The
    // trace's own percentage replaces the variable only in the matching mode.
    if (state & outsideOfEdit)
        factor = remaining(traceFade().mode == kTraceEdit ? traceFade().percent : setting(L"XFADECTL"));
    else if (state & referenced)
        factor = remaining(traceFade().mode == kTraceView ? traceFade().percent : setting(L"XDWGFADECTL"));
    // The paler of the two counts, they aren't multiplied: 0.5 and 0.3 give 0.3.
    if (state & onLockedLayer)
        factor = std::min(factor, layerCache().lockedFactor());
    return std::max(factor, palest);
}

std::uint8_t mixed(std::uint32_t colour, std::uint32_t background, int shift, double factor)
{
    // One byte of each colour is mixed at a time: from 0 towards 200 with factor 0.3 gives 60.
    const double from = background >> shift & 0xFF, to = colour >> shift & 0xFF;
    return static_cast<std::uint8_t>(std::lround(from + (to - from) * factor));
}
} // namespace

TraceFade& traceFade()
{
    static TraceFade fade;
    return fade;
}

InReferencedDrawing::InReferencedDrawing()
{
    ++outputState().referencedDepth;
}
InReferencedDrawing::~InReferencedDrawing()
{
    --outputState().referencedDepth;
}
bool InReferencedDrawing::isActive()
{
    return outputState().referencedDepth > 0;
}

void fadeColour(ZrRfSubsData& state, const LayerLook& layer)
{
    // These two bits are found anew for each look; other bits in dimState are kept as they came.
    const unsigned given = state.dimState & ~(onLockedLayer | referenced);
    const bool isReferenced = traceFade().mode == kTraceView || InReferencedDrawing::isActive();
    const bool isOverDrawing = state.isLoose && !state.output; // the pointer lies on no layer
    const bool isLocked = layer.isLocked && !isOverDrawing;
    state.dimState = given | (isLocked ? onLockedLayer : 0) | (isReferenced ? referenced : 0);
    fadeLikeObject(state, state.colour);
}

double strengthOf(const ZrRfSubsData& state)
{
    const unsigned reasons = inEffect(state.dimState | (state.isOutsideOfEdit ? outsideOfEdit : 0));
    return reasons ? factorOf(reasons) : 1;
}

void fadeLikeObject(const ZrRfSubsData& state, ComplexColor& colour)
{
    if (const double factor = strengthOf(state); factor < 1)
        dimColor(colour, factor);
}

void dimColor(ComplexColor& colour, double factor)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    // This has to come first: the layer's colour may itself be an index or a true colour, which
    // the tests below then resolve.
    if (colour.method() == ComplexColor::ByLayer)
        colour = layerCache()[static_cast<int>(colour.layerIndex())].colour;
    const ZrGfxWin& window = display->window(); // its colours have blue first
    std::uint32_t shown = window.m_foreground;
    if (colour.method() == ComplexColor::Index)
        shown = window.m_palette[std::abs(colour.paletteIndex()) & 0xFF];
    else if (colour.method() == ComplexColor::True)
        shown = zr::swapRedAndBlue(colour.word);
    const std::uint32_t background = window.m_background;
    // The result is a fixed colour that no longer follows layer or palette. Fading it again would
    // pale it further: 0.5 twice leaves 0.25.
    colour = ComplexColor::rgb(mixed(shown, background, 0, factor), mixed(shown, background, 8, factor),
                               mixed(shown, background, 16, factor));
}

// The switches

void zrediSetXFadeCtl(bool on)
{
    controls.outsideOfEdit = on;
}
bool zrediGetXFadeCtl()
{
    return controls.outsideOfEdit;
}
void zrediSetXDwgFadeCtl(bool on)
{
    controls.referenced = on;
}
bool zrediGetXDwgFadeCtl()
{
    return controls.referenced;
}
void zrediSetLayLockFadeCtl(bool on)
{
    controls.locked = on;
}
bool zrediGetLayLockFadeCtl()
{
    return controls.locked;
}
