// What the text editor keeps from one text to the next, among the settings of the user.
#pragma once

#include <span>
#include <vector>

#include "gi/colour.h"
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

ZrCmEntityColor selectionColour(); // behind selected letters
void setSelectionColour(const ZrCmEntityColor& colour);

// Heights of letters that he has given, the newest first.
const std::vector<double>& heightsUsed();
bool keepUsedHeight(double height); // false: it is there already

struct SymbolRow {
    static constexpr unsigned Line = 0xFFFFFFFF, Own = 0xFFFFFFFD, Others = 0xFFFFFFFE; // no letters

    unsigned text, letter;
};
std::span<const SymbolRow> symbolRows(); // of the menu

// Texts that he inserts as symbols. They are defined in the settings, each with a name.
inline constexpr int mostOwnSymbols = 25;
struct OwnSymbol {
    ZrString name, contents;
    int number; // from 1
};
std::vector<OwnSymbol> ownSymbols();
