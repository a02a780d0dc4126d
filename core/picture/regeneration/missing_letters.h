// Letters that no font of this computer has are drawn as boxes.
#pragma once

#include "runtime/ZrString.h"

class ZrGiContextImp;
class ZrGiTextStyle;

void noteMissingLetters(const ZrGiContextImp& context, const wchar_t* text, int length,
                        const ZrGiTextStyle& style); // as it is drawn
void forgetMissingLettersOfPlot();                   // before it begins
ZrString missingLettersOfPlot();                     // empty: all are there
