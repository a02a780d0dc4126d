// What the command line asks while a text is edited in its place. Enter alone or Escape: all stays.
#pragma once

class IPE_Editor;

double unitOfHeights(const IPE_Editor& editor); // those of annotations are measured on the sheet

// How the selected letters look, or those that are typed next
void askLetterHeight(IPE_Editor& editor);
void askLetterFont(IPE_Editor& editor);
void askLetterColour(IPE_Editor& editor);
void askLetterWidth(IPE_Editor& editor);
void askLetterLean(IPE_Editor& editor);
void askLetterTracking(IPE_Editor& editor);

// The selected paragraphs
void askIndents(IPE_Editor& editor);
void askTabs(IPE_Editor& editor);

// The whole text
void askSheetHeight(IPE_Editor& editor);
void askSheetWidth(IPE_Editor& editor);
void askSpacing(IPE_Editor& editor);
void askStyle(IPE_Editor& editor);
void askColumns(IPE_Editor& editor);
void askMask(IPE_Editor& editor); // what hides other objects behind it

void askFind(IPE_Editor& editor);
void askReplace(IPE_Editor& editor);  // everywhere
void askImport(IPE_Editor& editor);   // a file's text, at the caret
void askSymbol(IPE_Editor& editor);   // by its number
void askFraction(IPE_Editor& editor); // the selected one, which stays selected

// All texts
void askWhatIsSpelled(IPE_Editor& editor);
void askDictionary(IPE_Editor& editor);
void askSelectionColour(IPE_Editor& editor);
