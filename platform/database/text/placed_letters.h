// Where the letters stand in texts that aren't broken into lines.
#pragma once

#include "database/text/place.h"
#include "database/text_editing.h"

struct ZrFontDescription;

namespace zr
{
struct PlacedParagraphs;

PlacedLetters placedLetters(const PlacedParagraphs& paragraphs); // of an attribute that has some
PlacedLetters placedLetters(const ZrString& line, const TextPlace& place, const ZrFontDescription& fonts);
} // namespace zr
