// How words in the corners of a viewport look.
#pragma once

#include "imaging/image.h"

class ZrString;
class ZrViewport;

int widthOfCornerWords(const ZrString& words); // with a gap to the next ones
// Over the paper of the viewport: windows may paint it over itself.
Imvel::Image paintCornerWords(const ZrViewport& viewport, const ZrString& words, bool isHighlighted = false);
