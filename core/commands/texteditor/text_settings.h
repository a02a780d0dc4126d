// What the text editor keeps from one text to the next, among the settings of the user.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

enum class TextSetting {
    Lists,     // marks of paragraphs count on by themselves
    AutoLists, // a typed mark begins a list
    Ruler,
    Background, // that hides the drawing
    Spelling,   // words that no dictionary has are marked
};
inline constexpr int textSettingCount = 5;
bool isOn(TextSetting setting); // unless the user has switched it off
void setOn(TextSetting setting, bool isOn);

// Texts that he inserts as symbols. They are defined in the settings, each with a name.
struct OwnSymbol {
    ZrString name, contents;
};
std::vector<OwnSymbol> ownSymbols();
