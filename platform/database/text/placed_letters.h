// Where the letters of each kind of text stand.
#pragma once

#include "database/text/place.h"
#include "database/text_editing.h"

struct ZrFontDescription;

namespace zr
{
struct PlacedParagraphs;

PlacedLetters placedLetters(const PlacedParagraphs& paragraphs);
PlacedLetters placedLetters(const ZrString& line, const TextPlace& place, const ZrFontDescription& fonts);
} // namespace zr
