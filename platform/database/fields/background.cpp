/*
 * Draws pale grey areas behind the parts of a text that its fields have filled in. markFields
 * first asks whether marks are wanted and the text has a field, then takes a copy of the field
 * that still fits the written text and measures where each field inside it stands. One-line texts
 * are measured by the advance of their letters, paragraphs by the places of their letters, line by
 * line. Where no field fits any more, the whole text gets one area. Each area goes as four corners
 * to markField, which puts the drawing traits back afterwards.
 */
#include "database/fields/background.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "database/editor_hooks.h"
#include "database/fields/field_code.h"
#include "database/text/text_data.h"
#include "database/text/written_line.h"
#include "database/text/written_paragraphs.h"
#include "database/text_editing.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "gi/ZrGiWorldDraw.h"

namespace
{

using Areas = std::vector<ZrArray<ZrGePoint3d>>;

// Of each field in a line of text.
Areas areasOf(const ZrDbText& text, const ZrDbField& field)
{
    const zr::TextPlace::Frame frame = static_cast<const zr::TextData&>(*text.imp()).place.frame();
    // The advance of the first `length` characters gives an edge of a field: for a span from 6 to
    // 10, the text is measured up to 6 and up to 10 characters.
    const auto measure = [&](std::size_t length) {
        const zr::WrittenLine line(text.textString(), static_cast<int>(length), zr::Codes::Resolve);
        return line.measure(text.fonts(), 1, true);
    };
    const auto whole = measure(text.textString().size());
    const bool isVertical = std::abs(whole.advance.y) > std::abs(whole.advance.x);
    Areas areas;
    for (int i = 0; i < field.childCount(); ++i) {
        if (field.isChildLeftBehind(i))
            continue;
        const ZrDbField::Span span = field.childSpan(i, ZrDbField::kEvaluatedText);
        const ZrGeVector2d from = measure(span.from).advance, to = measure(span.to).advance;
        // Vertical letters run downwards, so the end of the span gives the low corner and its
        // beginning the high one, while the sides come from the whole text. Otherwise x comes from
        // the span and the height from the whole text.
        const ZrGePoint2d low =
            isVertical ? ZrGePoint2d(whole.low.x, to.y) : ZrGePoint2d(from.x, whole.low.y);
        const ZrGePoint2d high =
            isVertical ? ZrGePoint2d(whole.high.x, from.y) : ZrGePoint2d(to.x, whole.high.y);
        ZrArray<ZrGePoint3d>& corners = areas.emplace_back();
        for (const ZrGePoint2d corner : {low, ZrGePoint2d(high.x, low.y), high, ZrGePoint2d(low.x, high.y)})
            corners.append(frame.at(corner));
    }
    return areas;
}

ZrArray<ZrGePoint3d> cornersOf(const zr::PlacedLetters& letters, ZrGePoint2d low, ZrGePoint2d high)
{
    ZrArray<ZrGePoint3d> corners;
    for (const ZrGePoint2d corner : {low, ZrGePoint2d(high.x, low.y), high, ZrGePoint2d(low.x, high.y)})
        corners.append(letters.at(corner));
    return corners;
}

// Of each field in paragraphs, line by line.
Areas areasOf(const ZrDbMText& text, const ZrDbField& field)
{
    constexpr double below = 0.3; // of the letters' height
    zr::WrittenParagraphs written;
    text.show(written);
    const zr::PlacedLetters& letters = written.letters();
    const std::vector<zr::TextUnit> units = zr::unitsOf(text.contents(), true);
    // Units and places are walked with the same index, so whatever one list has beyond the other
    // is left out.
    const std::size_t count = std::min(units.size(), letters.places.size());
    Areas areas;
    for (int i = 0; i < field.childCount(); ++i) {
        if (field.isChildLeftBehind(i))
            continue;
        const ZrDbField::Span span = field.childSpan(i, ZrDbField::kParagraphText);
        const auto isInside = [&](std::size_t at) {
            return at < count && units[at].from >= span.from && units[at].to <= span.to;
        };
        for (std::size_t at = 0; at < count; ++at) {
            if (!isInside(at))
                continue;
            const std::size_t line = letters.places[at].line;
            // Each run of a field's letters on one line gets its own area, so a field that wraps
            // once gets two. For letters 10 high that start at y 100, the lower edge lies at 97.
            ZrGePoint2d low = letters.places[at].start, high = low;
            for (; isInside(at) && letters.places[at].line == line; ++at) {
                const zr::LetterPlace& place = letters.places[at];
                low.y = std::min(low.y, place.start.y - below * place.look.height);
                high = {place.start.x + place.width, std::max(high.y, place.start.y + place.high)};
            }
            areas.push_back(cornersOf(letters, low, high));
            --at; // the loop goes on behind the line
        }
    }
    return areas;
}

Areas areasOf(const ZrDbEntity& text, const ZrDbField* field)
{
    const auto* const line = ZrDbText::cast(&text);
    const auto* const paragraphs = ZrDbMText::cast(&text);
    // Spans count characters of the text as the field shows it, so they only fit while the object
    // holds exactly that text.
    if (line && field && field->getFieldCode(ZrDbField::kEvaluatedText) == line->textString() &&
        !static_cast<const zr::TextData*>(line->imp())->showsParagraphs())
        return areasOf(*line, *field);
    if (paragraphs && field && field->getFieldCode(ZrDbField::kParagraphText) == paragraphs->contents())
        return areasOf(*paragraphs, *field);
    Areas areas(1); // somebody has changed it
    if (line)
        line->getBoundingPoints(areas[0]);
    else if (paragraphs)
        paragraphs->getBoundingPoints(areas[0]);
    // If the entity is neither kind of text, the one area stays empty and markField skips it, as
    // it has no four corners.
    return areas;
}

} // namespace

bool zr::showsFieldMarks(const ZrGiWorldDraw& draw)
{
    const auto showsFields = zrdbEditorHooks().showsFields;
    return showsFields && showsFields() && !draw.isDragging() && draw.regenType() == kRegenDisplay;
}

void zr::markField(const ZrArray<ZrGePoint3d>& corners, ZrGiWorldDraw& draw)
{
    if (corners.length() != 4)
        return;
    constexpr ZrCmEntityColor grey(203, 203, 203);
    constexpr ZrCmTransparency clear(90); // letters have to stand out, white ones too
    ZrGiSubEntityTraits& traits = draw.subEntityTraits();
    // The letters are drawn after this with the same traits, so all four that are changed here
    // have to be put back.
    const ZrCmEntityColor color = traits.trueColor();
    const ZrCmTransparency transparency = traits.transparency();
    const ZrGiFillType fill = traits.fillType();
    const unsigned flags = traits.drawFlags();
    traits.setTrueColor(grey);
    traits.setTransparency(clear);
    traits.setFillType(kFilled);
    traits.setDrawFlags(flags | ZrGiDrawFlag::NeverPicked); // beside the letters a line below them is meant
    draw.geometry().polygon(4, corners.data());
    traits.setDrawFlags(flags);
    traits.setFillType(fill);
    traits.setTransparency(transparency);
    traits.setTrueColor(color);
}

void zr::markFields(const ZrDbEntity& text, ZrGiWorldDraw& draw)
{
    // The field hangs in the extension dictionary, so a text without one is done with before the
    // hook is asked or anything is opened.
    if (text.extensionDictionary().isNull() || !showsFieldMarks(draw) || !ZrDbField::hasFields(&text))
        return;
    for (const ZrArray<ZrGePoint3d>& corners : areasOf(text, presentField(text).get()))
        markField(corners, draw);
}
