/*
 * Lists the places of letters, for instance for a cursor to stand at. Paragraphs get theirs from
 * their layout; a single line is measured unit by unit at height 1 and scaled by the frame of its
 * TextPlace.
 */
#include "database/text/placed_letters.h"

#include "database/text/placed_paragraphs.h"
#include "database/text/written_line.h"

namespace zr
{
PlacedLetters placedLetters(const PlacedParagraphs& paragraphs)
{
    return {paragraphs.origin, paragraphs.x, paragraphs.y(),
            paragraphs.layout(ParagraphLayout::Wants::Places).places};
}

PlacedLetters placedLetters(const ZrString& line, const TextPlace& place, const ZrFontDescription& fonts)
{
    const TextPlace::Frame frame = place.frame();
    PlacedLetters letters{frame.origin, frame.x.normal(), {}, {}};
    LetterLook look;
    look.fonts = &fonts;
    look.height = place.height;
    // Taking away the part along x removes the lean of oblique letters.
    letters.y = (frame.y - letters.x * frame.y.dotProduct(letters.x)).normal(); // up, also in mirrored texts
    const double wide = frame.x.length(), tall = look.height;
    ZrGeVector2d before;
    // Each call starts where the advance of the one before ended, so the units must come in the
    // order of the text.
    const auto add = [&](std::size_t from, std::size_t to) {
        const auto letter = WrittenLine(line.c_str() + from, static_cast<int>(to - from), Codes::Resolve)
                                .measure(fonts, 1, true);
        // The number of places so far serves as the line number, so each letter gets a new one.
        if (fonts.flags & ZrFontDescription::Vertical) // each below the one before: a line of its own
            letters.places.push_back({{letter.low.x * wide, (before.y - 1) * tall},
                                      (letter.high.x - letter.low.x) * wide,
                                      letters.places.size(),
                                      look});
        else
            letters.places.push_back({{before.x * wide, 0}, letter.advance.x * wide, 0, look});
        before += letter.advance;
    };
    for (const TextUnit& unit : unitsOf(line, false))
        add(unit.from, unit.to);
    // An empty piece adds the place behind the last letter, which also gives an empty line one
    // place.
    add(line.size(), line.size());
    return letters;
}
} // namespace zr
