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
    letters.y = (frame.y - letters.x * frame.y.dotProduct(letters.x)).normal(); // up, also in mirrored texts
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
