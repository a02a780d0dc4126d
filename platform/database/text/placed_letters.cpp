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

// Each below the one before: a line of its own.
static void placeBelowEachOther(PlacedLetters& letters, const ZrString& line, const TextPlace::Frame& frame,
                                const LetterLook& look)
{
    const double wide = frame.x.length(), tall = look.height;
    const auto add = [&](std::size_t from, std::size_t to) {
        const auto measure = [&](std::size_t first, std::size_t last) {
            return WrittenLine(line.c_str() + first, static_cast<int>(last - first), Codes::Resolve)
                .measure(*look.fonts, 1, true);
        };
        const auto before = measure(0, from), letter = measure(from, to);
        letters.places.push_back({{letter.low.x * wide, (before.advance.y - 1) * tall},
                                  (letter.high.x - letter.low.x) * wide,
                                  letters.places.size(),
                                  look});
    };
    for (const TextUnit& unit : unitsOf(line, false))
        add(unit.from, unit.to);
    add(line.size(), line.size());
}

PlacedLetters placedLetters(const ZrString& line, const TextPlace& place, const ZrFontDescription& fonts)
{
    const TextPlace::Frame frame = place.frame();
    PlacedLetters letters{frame.origin, frame.x.normal(), {}, {}};
    LetterLook look;
    look.fonts = &fonts;
    look.height = place.height;
    letters.y = (frame.y - letters.x * frame.y.dotProduct(letters.x)).normal(); // up, also in mirrored texts
    if (fonts.flags & ZrFontDescription::Vertical) {
        placeBelowEachOther(letters, line, frame, look);
        return letters;
    }
    const double wide = frame.x.length();
    const auto add = [&](std::size_t to) {
        const int length = static_cast<int>(to);
        const double end = WrittenLine(line, length, Codes::Resolve).measure(fonts, 1, true).advance.x * wide;
        if (!letters.places.empty())
            letters.places.back().width = end - letters.places.back().start.x;
        letters.places.push_back({{end, 0}, 0, 0, look});
    };
    add(0);
    for (const TextUnit& unit : unitsOf(line, false))
        add(unit.to);
    return letters;
}
} // namespace zr
