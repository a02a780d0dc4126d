// What stands in for a font that is missing: the user is asked where somebody can answer.
#pragma once

// Around work that must not ask. Answers how it was before.
bool zredSupressFontSubstitutionDialog(bool suppress);

// Whether somebody could answer now. While a drawing opens only dialogs can ask: its command line doesn't
// run.
bool canAskForFonts();

// Whoever plots without a user finds in the log of plots why texts look different. Else nothing happens.
void noteMissingFont(const wchar_t* fontName);
