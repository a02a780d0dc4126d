// What a viewport shows, in words.
#pragma once

#include <array>
#include <vector>

#include "base/forward.h"
#include "regeneration/hidden_lines.h"
#include "runtime/ZrString.h"

// The named view that it shows, or the side from which it looks. False: no viewport.
bool getCurrentViewName(const ZrViewport* viewport, ZrString& name);
std::vector<ZrString> getCustomViews(bool paperSpace); // the named ones of the current drawing, sorted

// How the label of the viewport calls it.
struct ShadeModeName {
    ShadeMode mode;
    unsigned text;
};
extern const std::array<ShadeModeName, 7> shadeModeNames;
ShadeMode chosenShadeMode(const ZrViewport& viewport);
ZrString shadeModeName(const ZrViewport& viewport);

ZrString shortened(const ZrString& name); // for labels and menus
std::vector<ZrString> namedUcs();         // sorted
std::vector<ZrString> namedTileSets();    // sorted
