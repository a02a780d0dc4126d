/*
 * Finds the fields of a paragraph text again in the single lines made of it. The constructor puts
 * marks around the fields, lets the paragraphs be read and notes for each letter that isn't blank
 * which field it belongs to. typed compares the letters of a line with these notes and puts the
 * field's code where its result stood. The place in the notes moves on from call to call, so lines
 * have to come in reading order.
 */
#include "database/text/field_places.h"

#include <cwctype>
#include <utility>

#include "database/fields/field_code.h"
#include "database/text/paragraph_codes.h"
#include "database/text/used_style.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMText.h"

namespace zr
{

constexpr wchar_t fieldBegins = 0xFDD0, fieldEnds = 0xFDD1; // no text has these
constexpr int noField = -1;

static ZrString withMarks(const ZrDbField& fields)
{
    constexpr int flag = ZrDbField::kParagraphText;
    const ZrString contents = fields.getFieldCode(flag);
    ZrString marked;
    std::size_t from = 0;
    for (int i = 0; i < fields.childCount(); ++i) {
        const ZrDbField::Span span = fields.childSpan(i, flag);
        // Spans must ascend without overlap. In "ab12c" a span from 2 to 4 puts one mark before
        // "12" and one behind it.
        marked += contents.substr(from, span.from - from) + ZrString(1, fieldBegins) +
                  contents.substr(span.from, span.to - span.from) + ZrString(1, fieldEnds);
        from = span.to;
    }
    return marked + contents.substr(from);
}

FieldPlaces::FieldPlaces(const ZrDbMText& text) : m_fields(presentField(text))
{
    // Without fields no letters are noted, and typed passes whole lines to `written`.
    if (!m_fields)
        return;
    // Kept outside the lambda, as a field can run on through several pieces. Counting the opening
    // marks gives the index of the child.
    int field = noField, count = 0;
    bool begins = false;
    const auto read = [&](const std::wstring& letters) {
        for (const wchar_t sign : letters)
            if (sign == fieldBegins) {
                field = count++;
                begins = true;
            } else if (sign == fieldEnds) {
                // A field that shows only blanks has noted no letter; without this check the
                // letter before it would be marked as an end.
                if (!m_letters.empty() && m_letters.back().field == field)
                    m_letters.back().ends = true;
                field = noField;
            } else if (!std::iswspace(static_cast<std::wint_t>(sign)))
                m_letters.push_back({sign, field, field != noField && std::exchange(begins, false), false});
    };
    for (const Paragraph& paragraph : readParagraphs(withMarks(*m_fields), {}, drawingOf(text)))
        for (const ParagraphPiece& piece : paragraph.pieces) {
            read(piece.letters);
            read(piece.lower);
        }
}

FieldPlaces::~FieldPlaces() = default;

// Null: a blank, or a sign that isn't the text's own, such as the number of a list.
const FieldPlaces::Letter* FieldPlaces::next(wchar_t sign)
{
    // Moves on only at a match, so an added sign doesn't put the rest out of step.
    return m_at < m_letters.size() && m_letters[m_at].sign == sign ? &m_letters[m_at++] : nullptr;
}

ZrString FieldPlaces::typed(const std::wstring& letters,
                            const std::function<ZrString(const ZrString&)>& written)
{
    ZrString text;
    std::size_t behind = 0, begin = 0;
    const auto lettersUpTo = [&](std::size_t end) {
        return written(ZrString(letters.substr(behind, end - behind)));
    };
    // Starts anew for each line: a field that began on an earlier one isn't replaced at its end,
    // and its letters remain plain text.
    bool isIn = false;
    for (std::size_t i = 0; i < letters.size(); ++i) {
        const Letter* const letter = next(letters[i]);
        if (letter && letter->begins) {
            begin = i;
            isIn = true;
        }
        if (!letter || !letter->ends || !isIn)
            continue;
        const auto field = static_cast<std::size_t>(letter->field);
        // With "12" as the field in "ab12c", "ab" goes through `written`, the code follows, and
        // "c" is left for the end.
        text += lettersUpTo(begin) + fieldBegin + codeOf(*m_fields).inside[field].typed() + fieldEnd;
        behind = i + 1;
        isIn = false;
    }
    return text + lettersUpTo(letters.size());
}

} // namespace zr
