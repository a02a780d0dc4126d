// How the letters of an edited text look: bold, underlined, in other sizes, colours and typefaces.
#include <algorithm>
#include <cmath>

#include "database/text/coded_text.h"
#include "database/text/paragraph_codes.h"
#include "database/text/written_paragraphs.h"
#include "database/text_editing.h"
#include "database/ZrFontDescription.h"
#include "fonts/ZrFontHandle.h"

namespace
{
using Format = TextEditor::Format;
using zr::LetterLook;

struct Rule {
    const wchar_t *on, *off;
    bool LetterLook::*isOn;
};
// In the order of Format from Underline on: ruleOf uses the distance from there as index.
constexpr Rule rules[] = {{L"\\L", L"\\l", &LetterLook::isUnderlined},
                          {L"\\O", L"\\o", &LetterLook::isOverlined},
                          {L"\\K", L"\\k", &LetterLook::isStruckThrough}};

const Rule* ruleOf(Format format) // null: it belongs to the typeface
{
    return format < Format::Underline
               ? nullptr
               : &rules[static_cast<int>(format) - static_cast<int>(Format::Underline)];
}

// As it is called in the drawing, also where another one stands in for it. None: strokes have no typeface.
std::optional<VrelFontDescriptor> typefaceOf(const LetterLook& look)
{
    if (!look.fonts || !look.fonts->font)
        return {};
    VrelFontDescriptor face = look.fonts->font->description();
    face.typeface = look.fonts->name;
    return face;
}

// Arial in bold gives \fArial|b1|i0|c0|p0; whatever character set and pitch the face has.
ZrString typefaceCode(const VrelFontDescriptor& face, bool isBold, bool isItalic)
{
    return ZrString::format(L"\\f%s|b%d|i%d|c0|p0;", face.typeface, isBold ? 1 : 0, isItalic ? 1 : 0);
}

bool isMeasure(double value)
{
    return std::isfinite(value) && value > 0;
}

// The same code at each place. It is held by copy, as setLook may keep the function in m_next
// beyond the call.
auto always(const ZrString& code)
{
    return [code](int) { return code; };
}
} // namespace

// Where all letters are gone, that of those which come next: codes stay (insertionPlace).
LetterLook TextEditor::lookAt(int place) const
{
    if (!m_paragraphs || !m_units.empty())
        return letters().places[static_cast<std::size_t>(place)].look;
    letters();
    // The codes before the insertion place are read as a text of their own, and its last look
    // counts: behind \H5; the height is 5.
    const ZrString before = m_now.contents.substr(0, insertionPlace(0));
    return zr::readParagraphs(before, m_paragraphs->usualLook(), m_entity.database()).back().end;
}

LetterLook TextEditor::look() const
{
    // Without a selection the letter before the caret counts, except at the very beginning.
    const int place = hasSelection() || caret() == 0 ? firstSelected() : caret() - 1;
    LetterLook look = lookAt(place);
    // Formats that toggle has put here wait without a change function, so they do not show in the
    // result; togglesNext tells of them. Later entries override earlier ones.
    for (const NextLook& next : m_next)
        if (next.change)
            next.change(look);
    return look;
}

bool TextEditor::has(Format format, int place) const
{
    const LetterLook at = lookAt(place);
    if (const Rule* const rule = ruleOf(format))
        return at.*rule->isOn;
    const std::optional<VrelFontDescriptor> face = typefaceOf(at);
    return face && (format == Format::Bold ? face->bold : face->italic);
}

// Letters that have it already need no code.
TextEditor::CodeOf TextEditor::codeFor(Format format, bool isOn) const
{
    // Looks at the letter when it is called, not when it is made, as it may have waited in m_next.
    return [this, format, isOn](int place) -> ZrString {
        if (has(format, place) == isOn)
            return {};
        if (const Rule* const rule = ruleOf(format))
            return isOn ? rule->on : rule->off;
        const std::optional<VrelFontDescriptor> face =
            typefaceOf(letters().places[static_cast<std::size_t>(place)].look);
        // The code sets both, so the one not asked for is taken from the letter: bold for italic
        // Arial gives b1 and i1.
        return face ? typefaceCode(*face, format == Format::Bold ? isOn : face->bold,
                                   format == Format::Italic ? isOn : face->italic)
                    : ZrString();
    };
}

bool TextEditor::giveCodes(const CodeOf& codeOf, int from, int to)
{
    // Codes gather in one CodedText and go to change together, so that a whole range is one new
    // step; where no letter needs a code, change is not called at all.
    zr::CodedText text(m_now.contents, m_units);
    bool hasChanged = false;
    for (int place = from; place < to; ++place)
        if (const ZrString code = codeOf(place); !code.empty()) {
            text.give(place, code);
            hasChanged = true;
        }
    return hasChanged && change(text.contents(), m_now.caret, Step::New);
}

bool TextEditor::setLook(const CodeOf& codeOf, ChangeLook change)
{
    if (!m_hasParagraphs)
        return false;
    if (!hasSelection()) {
        // The empty first member keeps toggle and togglesNext from finding this entry.
        m_next.push_back({{}, codeOf, std::move(change)});
        return true;
    }
    const int from = firstSelected(), to = lastSelected();
    const bool hasChanged = giveCodes(codeOf, from, to);
    // change got only the caret, so the selection is made again with the ends read before it.
    select(from, to);
    return hasChanged;
}

bool TextEditor::togglesNext(Format format) const
{
    return std::ranges::find(m_next, std::optional(format), &NextLook::toggled) != m_next.end();
}

bool TextEditor::toggle(Format format)
{
    if (hasSelection()) {
        // On for all unless all have it: with only b bold in ab, the first toggle makes a bold too
        // and the second takes it from both. Line breaks do not count against it.
        bool allHave = true;
        for (int i = firstSelected(); i < lastSelected(); ++i)
            allHave &= letterAt(i) == L'\n' || has(format, i);
        return setLook(codeFor(format, !allHave));
    }
    const bool needsTypeface = !ruleOf(format); // strokes are neither bold nor italic
    if (!m_hasParagraphs || (needsTypeface && !typefaceOf(look())))
        return false;
    // Without a selection the format waits in m_next, and toggling it twice leaves nothing there.
    const auto waits = std::ranges::find(m_next, std::optional(format), &NextLook::toggled);
    waits == m_next.end() ? m_next.push_back({format, {}, {}}) : void(m_next.erase(waits));
    return true;
}

bool TextEditor::set_height(double height)
{
    return isMeasure(height) && setLook(always(ZrString::format(L"\\H%.15g;", height)),
                                        [height](LetterLook& look) { look.height = height; });
}
bool TextEditor::set_width_scale(double factor)
{
    return isMeasure(factor) && setLook(always(ZrString::format(L"\\W%.15g;", factor)),
                                        [factor](LetterLook& look) { look.widthFactor = factor; });
}
bool TextEditor::set_tracking_factor(double factor)
{
    return isMeasure(factor) && setLook(always(ZrString::format(L"\\T%.15g;", factor)),
                                        [factor](LetterLook& look) { look.tracking = factor; });
}
bool TextEditor::set_oblique_angle(double degrees)
{
    // NaN fails the comparison below, so it is refused as well. The code has degrees, the look
    // radians.
    constexpr double steepest = 85, degree = 0.01745329251994329577;
    return std::fabs(degrees) <= steepest &&
           setLook(always(ZrString::format(L"\\Q%.15g;", degrees)),
                   [degrees](LetterLook& look) { look.obliquing = degrees * degree; });
}

bool TextEditor::set_color(const ZrCmEntityColor& color)
{
    // Red 255, green 128 and blue 0 give 255 + 128 * 256 = 33023, so \c33023; while a capital C
    // stands before an index.
    const ZrString code =
        color.isByRGB() // the least byte is red
            ? ZrString::format(L"\\c%d;", color.red() | color.green() << 8 | color.blue() << 16)
            : ZrString::format(L"\\C%d;", color.colorIndex());
    return setLook(always(code), [color](LetterLook& look) { look.color = color; });
}

bool TextEditor::set_font(const ZrString& name)
{
    // These signs would end or divide the value of the code, into which the name goes as it is.
    if (name.empty() || name.find_first_of(L"\\;|{}") != ZrString::npos)
        return false;
    if (ZrString(name).makeLower().ends_with(L".shx"))
        return setLook(always(L"\\F" + name + L";"));
    return setLook([this, name](int place) {
        // Strokes have no typeface to start from, so they begin with a default descriptor; other
        // letters keep their bold and italic.
        VrelFontDescriptor face;
        if (const auto before = typefaceOf(letters().places[static_cast<std::size_t>(place)].look))
            face = *before;
        face.typeface = name;
        return typefaceCode(face, face.bold, face.italic);
    });
}
