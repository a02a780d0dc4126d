// How words in the corners of a viewport look.
#pragma once

#include "imaging/image.h"

class ZrString;
class ZrViewport;

int widthOfCornerWords(const ZrString& words); // with a gap to the next ones
// The color of the viewport's paper below them. Clear: what is drawn there shines through.
enum class WordsGround { Paper, Clear };
// Windows may paint it over itself: words that change need paper.
Imvel::Image paintCornerWords(const ZrViewport& viewport, const ZrString& words, bool isHighlighted = false,
                              WordsGround ground = WordsGround::Paper);
// Below clear ones: paper round each letter, so that it can be read over anything.
Imvel::Image paintRimOfCornerWords(const ZrViewport& viewport, const ZrString& words);
