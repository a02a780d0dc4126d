// Fonts that the current drawing names and this computer hasn't got: others stand in for them, whose lines
// are longer or shorter.
#pragma once

#include "runtime/ZrString.h"

class ZrGiContextImp;
struct ZrFontDescription;

void forgetMissingFonts(); // as if nobody had been told of them
void noteMissingFont(const ZrString& font, const ZrString& standIn);
void noteFontOfStart(const ZrString& font, const ZrString& folder); // started elsewhere, it would be missing
void noteMissingShapes(const ZrString& file);                       // nothing stands in for them
void noteDrawnFont(const ZrGiContextImp& context, const ZrFontDescription& used); // as a text is drawn
void tellOfMissingFonts(); // once of each, and also before the user looks at the drawing
