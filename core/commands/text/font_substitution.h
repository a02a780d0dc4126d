// What stands in for a font that is missing: the user is asked where somebody can answer.
#pragma once

// Around work that must not ask. Answers how it was before.
bool zredSupressFontSubstitutionDialog(bool suppress);

// Whether somebody could answer now. While a drawing opens only dialogs can ask: its command line doesn't
// run.
bool canAskForFonts();

// Whoever plots without a user finds in the log of plots why texts look different. Else nothing happens.
void logMissingFont(const wchar_t* fontName);

// Asks for another file in place of a missing font, which the caller owns then; `fileName` brings a proposal.
// `useAlternate`: it stands in for all missing fonts from now on. False: there is none.
bool substituteFont(wchar_t** fileName, const wchar_t* fontName, int type, bool useAlternate);
