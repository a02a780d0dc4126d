// Letters of an edited text that stand above one another: fractions, and raised or lowered ones.
#include <algorithm>
#include <cwchar>
#include <cwctype>
#include <utility>

#include "database/text/coded_text.h"
#include "database/text/one_step.h"

namespace
{
constexpr const wchar_t* dividers = L"/#^";
constexpr std::size_t codeOfStack = 2; // letters

bool isDivider(wchar_t letter)
{
    // wcschr() also finds the zero that ends the list, so a zero letter has to be ruled out.
    return std::wcschr(dividers, letter) && letter;
}

// A tolerance of 0 has a blank in place of its sign: without it 60 would read 600.
ZrString besideSign(const ZrString& value, const ZrString& other)
{
    // Beside +5 the value 0 becomes a blank and 0, while -3 stays as it is because it has a sign
    // of its own.
    return std::iswdigit(value[0]) && (other[0] == L'+' || other[0] == L'-') ? L" " + value : value;
}
} // namespace

// A backslash makes a letter of what stands behind it.
ZrString TextEditor::lettersWithin(std::size_t from, std::size_t to) const
{
    ZrString letters;
    for (std::size_t at = from; at < to; ++at) {
        // From a\;b come the letters a;b. A backslash that is last in the range has nothing behind
        // it to protect and stays a letter.
        if (m_now.contents[at] == L'\\' && at + 1 < to)
            ++at;
        letters += m_now.contents[at];
    }
    return letters;
}

ZrString TextEditor::lettersOfStack(const zr::TextUnit& unit) const
{
    // Leaves out the code in front and the semicolon that ends the stack. The divider stays among
    // the letters.
    return lettersWithin(unit.from + codeOfStack, unit.to - 1);
}

// At its end: it has none.
std::size_t TextEditor::dividerOfStack(const zr::TextUnit& unit) const
{
    std::size_t at = unit.from + codeOfStack;
    // A backslash and the letter behind it are passed together, so a protected divider isn't taken
    // for the real one. That step of 2 can go past the end, which is why the result is limited to
    // unit.to.
    while (at < unit.to && !isDivider(m_now.contents[at]))
        at += m_now.contents[at] == L'\\' ? 2 : 1;
    return std::min(at, unit.to);
}

bool TextEditor::can_stack() const
{
    const ZrString text = get_selection_text();
    // The selection must hold no stack yet, since stacks don't nest here, and it needs a divider
    // and no line break.
    return m_hasParagraphs && !can_unstack() && text.find_first_of(dividers) != ZrString::npos &&
           text.find(L'\n') == ZrString::npos;
}

bool TextEditor::can_unstack() const
{
    for (int i = firstSelected(); i < lastSelected(); ++i)
        if (letterAt(i) == zr::TextUnit::Stack)
            return true;
    return false;
}

bool TextEditor::selectStackAt(ZrGePoint2d point)
{
    const int place = placeAt(point);
    // placeAt() gives a place between letters. If the point is left of where that place starts,
    // the letter in front of it was hit, so the comparison takes 1 off. At place 0 this gives -1,
    // which isStack rules out before it is used as an index.
    const int letter = place - (point.x < letters().places[static_cast<std::size_t>(place)].start.x);
    const auto isThere = [&](const zr::LetterPlace& stack) {
        // The reach around a stack grows with its letters: one height to the sides and above, two
        // below its start.
        const double near = stack.look.height;
        return point.x > stack.start.x - near && point.x < stack.start.x + stack.width + near &&
               point.y > stack.start.y - 2 * near && point.y < stack.start.y + stack.high + near;
    };
    const bool isStack = letter >= 0 && letter < length() && letterAt(letter) == zr::TextUnit::Stack &&
                         isThere(letters().places[static_cast<std::size_t>(letter)]);
    if (isStack)
        select(letter, letter + 1);
    return isStack;
}

bool TextEditor::stack(const StackLook& look, int dividersAbove)
{
    if (!can_stack())
        return false;
    ZrString code = L"\\S";
    for (const wchar_t letter : get_selection_text()) {
        // Letters that would end or change the code get a backslash. So do the first dividersAbove
        // dividers, which leaves the next one to divide: 1/2/3 with dividersAbove 1 becomes
        // \S1\/2/3; with 1/2 above 3. The count goes down at dividers alone, as isDivider() is
        // asked first.
        if (letter == L'\\' || letter == L';' || letter == L'{' || letter == L'}' ||
            (isDivider(letter) && dividersAbove-- > 0))
            code += L'\\';
        code += letter;
    }
    code += L";";
    // An alignment of 0 and a size of 1 are what lookIn() assumes without codes, so they are not
    // written.
    if (look.alignment != 0)
        code = ZrString::format(L"\\A%d;", look.alignment) + code;
    if (look.size != 1)
        code = ZrString::format(L"\\H%.9gx;", look.size) + code;
    const int from = firstSelected();
    ZrString contents = m_now.contents;
    // Goes from back to front, because the places in m_units are those of the old contents and an
    // erased letter moves all that follows.
    for (int place = lastSelected(); place-- > from;) { // codes between them stay
        const zr::TextUnit& unit = m_units[static_cast<std::size_t>(place)];
        contents.erase(unit.from, unit.to - unit.from);
    }
    // If codes for size or alignment stand in front, braces keep them to this stack; otherwise
    // they would hold for the letters behind it too.
    contents.insert(m_units[static_cast<std::size_t>(from)].from,
                    code[1] == L'S' ? code : L"{" + code + L"}");
    change(std::move(contents), from, Step::New);
    // change() sets a caret, so the new stack, which is one letter, is selected afterwards.
    // fraction() and update_stack_type() work on such a selection.
    select(from, from + 1);
    return true;
}

namespace
{
struct RelativeHeight {
    std::size_t from, to; // of its code
    double factor;
};

// The last height code counts, and just if it ends in x. \H0.7x; gives the factor 0.7, as wcstod()
// stops at the x, while \H2.5; is an absolute height and gives nothing.
std::optional<RelativeHeight> relativeHeight(const ZrString& codes)
{
    const std::size_t from = codes.rfind(L"\\H"), end = from == codes.npos ? from : codes.find(L';', from);
    if (end == codes.npos || (codes[end - 1] != L'x' && codes[end - 1] != L'X'))
        return {};
    return RelativeHeight{from, end + 1, std::wcstod(codes.c_str() + from + 2, nullptr)};
}

// Its letters are as large as others again.
ZrString withoutRelativeHeight(const ZrString& codes)
{
    const std::optional<RelativeHeight> height = relativeHeight(codes);
    return height ? codes.substr(0, height->from) + codes.substr(height->to) : codes;
}

TextEditor::StackLook lookIn(const ZrString& codes)
{
    const std::optional<RelativeHeight> height = relativeHeight(codes);
    const std::size_t alignment = codes.rfind(L"\\A");
    // The digit behind \A is the alignment. The defaults match those that stack() leaves out.
    return {height ? height->factor : 1, alignment == codes.npos ? 0 : codes[alignment + 2] - L'0'};
}
} // namespace

bool TextEditor::unstack()
{
    // The codes are changed in a copy, so returning below with no stack selected leaves the text
    // untouched.
    zr::CodedText text(m_now.contents, m_units);
    for (int place = firstSelected(); place < lastSelected(); ++place)
        if (letterAt(place) == zr::TextUnit::Stack)
            text.setCodes(place, withoutRelativeHeight(text.codes(place)));
    if (!can_unstack())
        return false;
    keepStep();
    // One step is kept above for both changes, and recording is off so that rewriteSelection()
    // doesn't add another.
    const bool records = std::exchange(m_recordsSteps, false);
    if (text.contents() != m_now.contents) {
        m_now.contents = text.contents();
        // lettersOfStack() reads m_now.contents at the places in m_units, so these have to be read
        // again once the codes have changed.
        readUnits();
    }
    rewriteSelection([&](int place) {
        const zr::TextUnit& unit = m_units[static_cast<std::size_t>(place)];
        // Other selected letters give nullopt and stay as they are.
        return unit.letter == zr::TextUnit::Stack ? std::optional(lettersOfStack(unit)) : std::nullopt;
    });
    m_recordsSteps = records;
    return true;
}

bool TextEditor::update_stack_type(wchar_t divider)
{
    ZrString contents = m_now.contents;
    for (int place = firstSelected(); place < lastSelected(); ++place)
        if (letterAt(place) == zr::TextUnit::Stack) {
            const zr::TextUnit& unit = m_units[static_cast<std::size_t>(place)];
            // One letter takes the place of another, so the contents keep their length and the
            // places of further stacks still hold. A stack without a divider is passed over.
            if (const std::size_t at = dividerOfStack(unit); at < unit.to)
                contents.setAt(at, divider);
        }
    if (contents == m_now.contents)
        return false;
    // change() takes a caret but no anchor, so both are noted and the selection is made again
    // afterwards.
    const int caret = m_now.caret, anchor = m_now.anchor;
    change(std::move(contents), caret, Step::New);
    select(anchor, caret);
    return true;
}

std::optional<TextEditor::Fraction> TextEditor::fraction() const
{
    if (lastSelected() - firstSelected() != 1 || letterAt(firstSelected()) != zr::TextUnit::Stack)
        return {};
    const zr::TextUnit& unit = m_units[static_cast<std::size_t>(firstSelected())];
    // In \S1/2; the divider is at 3, so the upper part is 1 and the lower 2. trim() removes the
    // blank that setFraction() puts in for an empty half, which lets isScript() see it as empty.
    const std::size_t at = dividerOfStack(unit);
    if (at == unit.to)
        return {};
    return Fraction{lettersWithin(unit.from + codeOfStack, at).trim(),
                    lettersWithin(at + 1, unit.to - 1).trim(), m_now.contents[at],
                    lookIn(zr::CodedText(m_now.contents, m_units).codes(firstSelected()))};
}

bool TextEditor::setFraction(const Fraction& wanted)
{
    if (!m_hasParagraphs || !hasSelection() || (wanted.upper.empty() && wanted.lower.empty()))
        return false;
    // Spans unstack(), rewriteSelection() and stack(), which each change the contents.
    const OneStep step(*this);
    unstack();
    const bool isWhole = !wanted.upper.empty() && !wanted.lower.empty();
    // When one half is empty a blank follows the divider, as in 2^ and a blank for a raised 2.
    // besideSign() is needed just for tolerances with both halves.
    const ZrString letters =
        wanted.divider == L'^' && isWhole
            ? besideSign(wanted.upper, wanted.lower) + wanted.divider + besideSign(wanted.lower, wanted.upper)
            : wanted.upper + wanted.divider + (isWhole ? L"" : L" ") + wanted.lower;
    // from is captured once; the first place gets all the new letters and the other selected ones
    // vanish.
    rewriteSelection([&, from = firstSelected()](int place) { // they look as the first one did
        return std::optional(place == from ? letters : ZrString());
    });
    // Dividers within the upper part come first in the letters, so their number tells stack() how
    // many to protect. For 1/2 above 3 it is 1.
    return stack(wanted.look, static_cast<int>(std::ranges::count_if(wanted.upper, isDivider)));
}

// Without a line, and with nothing above or below
bool TextEditor::isScript(Script script) const
{
    const std::optional<Fraction> now = fraction();
    // Exactly one half may have letters: the upper one if raised, the lower one if lowered.
    return now && now->divider == L'^' && now->upper.empty() != now->lower.empty() &&
           now->upper.empty() == (script == Script::Lowered);
}

bool TextEditor::canToggleScript() const
{
    return m_hasParagraphs && hasSelection() &&
           (isScript(Script::Raised) || isScript(Script::Lowered) || !can_unstack()) &&
           get_selection_text().find(L'\n') == ZrString::npos;
}

bool TextEditor::toggleScript(Script script, const StackLook& look)
{
    if (!canToggleScript())
        return false;
    const std::optional<Fraction> now = fraction();
    // canToggleScript() has let through no other fraction than a script, so one half is empty and
    // the sum is the other.
    const ZrString letters = now ? now->upper + now->lower : get_selection_text();
    if (!isScript(script)) {
        // Going from raised to lowered, or back, keeps the look that the script has; the given one
        // is for plain letters.
        const StackLook its = now ? now->look : look;
        return setFraction(script == Script::Raised ? Fraction{letters, {}, L'^', its}
                                                    : Fraction{{}, letters, L'^', its});
    }
    const OneStep step(*this);
    // unstack() leaves the divider and the blank among the letters, so the bare letters are put in
    // and then selected.
    unstack();
    const int from = firstSelected();
    insert_string(letters);
    select(from, caret());
    return true;
}
