#include <algorithm>
#include <cmath>
#include <cwctype>
#include <span>
#include <utility>

#include "database/classic_print.h"
#include "database/text/coded_text.h"
#include "database/text/one_step.h"
#include "database/text/paragraph_codes.h"
#include "database/text/written_paragraphs.h"
#include "database/text_editing.h"
#include "database/text_files.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "gi/ZrGiWorldDraw.h"

namespace
{
constexpr std::size_t mostSteps = 1000;

// Among the codes between two letters.
void eraseParagraphForm(ZrString& contents, std::size_t from, std::size_t to)
{
    const std::size_t form = contents.find(L"\\p", from), end = contents.find(L";", form);
    if (form < to && end < to)
        contents.erase(form, end + 1 - form);
}

bool showsParagraphs(const ZrDbEntity& text)
{
    return ZrDbMText::cast(&text) || ZrDbDimension::cast(&text);
}
} // namespace

TextEditor::TextEditor(ZrDbEntity& text)
    : m_entity(text), m_hasParagraphs(showsParagraphs(text)),
      m_paragraphs(m_hasParagraphs ? std::make_unique<zr::WrittenParagraphs>() : nullptr)
{
    if (const ZrDbMText* const paragraphs = ZrDbMText::cast(&text))
        m_now = {paragraphs->contents(), 0, 0, Sheet(*paragraphs), {}};
    else if (const ZrDbText* const line = ZrDbText::cast(&text))
        m_now.contents = line->textString();
    else if (const ZrDbDimension* const dimension = ZrDbDimension::cast(&text))
        m_now = {dimension->dimensionText().empty() ? ZrString(ZrDbDimension::valueMark)
                                                    : dimension->dimensionText(),
                 0,
                 0,
                 Sheet(*dimension->textObject()),
                 {}};
    m_written = m_now.contents;
    readUnits();
}

TextEditor::~TextEditor() = default;

bool TextEditor::hasColumn() const
{
    return ZrDbMText::cast(&m_entity);
}

void TextEditor::readUnits()
{
    m_units = zr::unitsOf(m_now.contents, m_hasParagraphs, ZrDbDimension::cast(&m_entity));
}

void TextEditor::show()
{
    const ZrString shown = withCustoms(&Custom::shown);
    m_written = withCustoms(&Custom::written);
    if (ZrDbMText* const paragraphs = ZrDbMText::cast(&m_entity)) {
        paragraphs->setContents(shown);
        m_now.sheet.applyTo(*paragraphs);
    } else if (ZrDbText* const line = ZrDbText::cast(&m_entity)) {
        line->setTextString(shown);
    } else if (ZrDbDimension* const dimension = ZrDbDimension::cast(&m_entity)) {
        // Without any letter it would show its value again, while the user is still typing.
        dimension->setDimensionText(shown.empty() ? L" " : shown.c_str());
        for (const auto& [name, usual] : m_usualVariables) {
            const auto own = m_now.variables.find(name);
            dimension->setVariable(name, own == m_now.variables.end() ? usual : own->second);
        }
    }
    readUnits();
    m_now.caret = std::min(m_now.caret, length()); // neighbours may have become one letter
    m_now.anchor = std::min(m_now.anchor, length());
    m_isPlaced = false;
}

const zr::PlacedLetters& TextEditor::letters() const
{
    zr::PlacedLetters& letters = m_paragraphs ? m_paragraphs->letters() : m_line;
    if (!std::exchange(m_isPlaced, true)) {
        const ZrDbDimension* const dimension = ZrDbDimension::cast(&m_entity);
        if (dimension)
            dimension->textObject()->show(*m_paragraphs);
        else if (m_paragraphs)
            ZrDbMText::cast(&m_entity)->show(*m_paragraphs);
        else
            m_line = ZrDbText::cast(&m_entity)->letters();
        if (dimension || !m_customs.empty())
            joinPlaces(letters.places);
        // Fractions without a line count their letters: no place must be missing.
        const zr::LetterPlace last = letters.places.empty() ? zr::LetterPlace{} : letters.places.back();
        letters.places.resize(m_units.size() + 1, last);
    }
    return letters;
}

void TextEditor::draw(ZrGiWorldDraw& draw, double low, double high) const
{
    letters();
    if (hasColumn())
        m_paragraphs->draw(draw, low, high);
    else
        draw.geometry().draw(&m_entity);
}

std::vector<TextEditor::Range> TextEditor::placesBetween(double low, double high) const
{
    const auto& places = letters().places;
    std::vector<Range> ranges;
    for (const Range column : rangesOfColumns()) { // each line of it lies below the one before
        const auto end = places.begin() + column.to;
        const auto from =
            std::partition_point(places.begin() + column.from, end,
                                 [&](const zr::LetterPlace& place) { return place.start.y > high; });
        const auto to = std::partition_point(
            from, end, [&](const zr::LetterPlace& place) { return place.start.y >= low; });
        ranges.push_back({static_cast<int>(from - places.begin()),
                          std::min(static_cast<int>(to - places.begin()), length())});
    }
    return ranges;
}

// --- Caret and selection ---

void TextEditor::moveTo(int place, bool selects)
{
    m_now.caret = std::clamp(place, 0, length());
    if (!selects)
        m_now.anchor = m_now.caret;
    m_isTyping = false;
    m_next.clear();
}

void TextEditor::select(int from, int to)
{
    moveTo(from, false);
    moveTo(to, true);
}

bool TextEditor::isInWord(int place) const
{
    const wchar_t letter = letterAt(place);
    return zrutIsAlNum(letter) || letter == L'_' || letter == zr::TextUnit::Measure ||
           letter >= zr::TextUnit::FirstCustom;
}

int TextEditor::find_beginning_of_word(int place) const
{
    while (place > 0 && !isInWord(place - 1))
        --place;
    while (place > 0 && isInWord(place - 1))
        --place;
    return place;
}

int TextEditor::find_end_of_word(int place) const
{
    while (place < length() && isInWord(place))
        ++place;
    while (place < length() && !isInWord(place))
        ++place;
    return place;
}

void TextEditor::select_word()
{
    int from = caret(), to = caret();
    while (from > 0 && isInWord(from - 1))
        --from;
    while (to < length() && isInWord(to))
        ++to;
    select(from, to);
}

void TextEditor::select_paragraph()
{
    int from = caret(), to = caret();
    while (from > 0 && letterAt(from - 1) != L'\n')
        --from;
    while (to < length() && letterAt(to) != L'\n')
        ++to;
    select(from, to);
}

ZrString TextEditor::codeOf(int place) const
{
    const zr::TextUnit& unit = m_units[static_cast<std::size_t>(place)];
    return m_now.contents.substr(unit.from, unit.to - unit.from);
}

ZrString TextEditor::get_selection_text() const
{
    return lettersBetween(firstSelected(), lastSelected());
}

ZrString TextEditor::lettersBetween(int from, int to) const
{
    ZrString text;
    for (int at = from; at < to; ++at) {
        const zr::TextUnit& unit = m_units[static_cast<std::size_t>(at)];
        if (const Custom* const own = custom(unit.letter - zr::TextUnit::FirstCustom))
            text += own->shown;
        else if (unit.letter == zr::TextUnit::Measure)
            text += codeOf(at);
        else if (unit.letter != zr::TextUnit::Stack)
            text += unit.letter;
        else
            text += lettersOfStack(unit);
    }
    return text;
}

ZrString TextEditor::get_selection_mtext() const
{
    return m_hasParagraphs ? zr::CodedText(m_now.contents, m_units).contents(firstSelected(), lastSelected())
                           : ZrString();
}

TextEditor::ForOthers TextEditor::selectionForOthers() const
{
    if (!m_paragraphs || !m_customs.empty())
        return {get_selection_text(), {}};
    letters();
    const ZrString contents = get_selection_mtext();
    const zr::LetterLook& usual = m_paragraphs->usualLook();
    return {zr::plainText(zr::readParagraphs(contents, usual, m_entity.database())),
            zr::asRichText(contents, usual, m_entity.database())};
}

int TextEditor::beginningOfLine(int place) const
{
    if (!m_hasParagraphs) // also where each letter stands below the one before
        return 0;
    const auto& places = letters().places;
    while (place > 0 &&
           places[static_cast<std::size_t>(place) - 1].line == places[static_cast<std::size_t>(place)].line)
        --place;
    return place;
}

int TextEditor::endOfLine(int place) const
{
    if (!m_hasParagraphs)
        return length();
    const auto& places = letters().places;
    while (place < length() &&
           places[static_cast<std::size_t>(place) + 1].line == places[static_cast<std::size_t>(place)].line)
        ++place;
    return place;
}

int TextEditor::lineAbove(int place, int lines) const
{
    const auto& places = letters().places;
    const zr::PlacedLetters::Place from = places[static_cast<std::size_t>(place)];
    const auto wanted = static_cast<std::ptrdiff_t>(from.line) - lines;
    if (wanted < 0)
        return 0;
    if (wanted > static_cast<std::ptrdiff_t>(places.back().line))
        return length();
    const auto line = static_cast<std::size_t>(wanted);
    const auto first = std::ranges::lower_bound(places, line, {}, &zr::LetterPlace::line);
    const double x = from.start.x - columnOf(place).left +
                     columnOf(static_cast<int>(first - places.begin())).left; // columns may change
    auto best = first;
    for (auto each = first; each != places.end() && each->line == line; ++each)
        if (std::fabs(each->start.x - x) < std::fabs(best->start.x - x))
            best = each;
    return static_cast<int>(best - places.begin());
}

// In the line that is nearest, however high its letters are, between the letters that are.
int TextEditor::placeAt(ZrGePoint2d point) const
{
    const Range column = nearestColumn(point.x);
    const std::span places = std::span(letters().places)
                                 .subspan(static_cast<std::size_t>(column.from),
                                          static_cast<std::size_t>(column.to - column.from));
    const auto above = [&](const zr::PlacedLetters::Place& place) {
        const double half = place.high / 2, toMiddle = std::fabs(place.start.y + half - point.y);
        return std::pair(std::max(toMiddle - half, 0.0), toMiddle);
    };
    const std::size_t line = std::ranges::min_element(places, {}, above)->line;
    const auto along = [&](const zr::PlacedLetters::Place& place) {
        return place.line == line ? std::fabs(place.start.x - point.x) : INFINITY;
    };
    return column.from + static_cast<int>(std::ranges::min_element(places, {}, along) - places.begin());
}

TextEditor::Word TextEditor::wordAt(int place) const
{
    int from = place;
    while (from > 0 && !std::iswspace(static_cast<wint_t>(letterAt(from - 1))))
        --from;
    const Word word = nextWord(from);
    return word.from <= place && place <= word.to ? word : Word();
}

TextEditor::Word TextEditor::nextWord(int from) const
{
    const auto is = [&](int place, int (*kind)(wint_t)) {
        return kind(static_cast<wint_t>(letterAt(place))) != 0;
    };
    while (from < length() && (is(from, std::iswspace) || is(from, std::iswpunct)))
        ++from;
    Word word{from, from, {}};
    while (word.to < length() && !is(word.to, std::iswspace))
        ++word.to;
    while (word.to > from && is(word.to - 1, std::iswpunct))
        --word.to;
    for (int place = from; place < word.to; ++place)
        word.text += letterAt(place);
    return word;
}

// --- Changes ---

bool TextEditor::change(ZrString contents, int caret, Step step)
{
    if (step != Step::Typing || !m_isTyping)
        keepStep();
    m_isTyping = step == Step::Typing;
    m_after.clear();
    m_now = {std::move(contents), caret, caret, m_now.sheet, std::move(m_now.variables)};
    show();
    return true;
}

void TextEditor::keepStep()
{
    if (!m_recordsSteps)
        return;
    if (m_joinsSteps && std::exchange(m_hasStep, true))
        return;
    if (m_before.size() == mostSteps)
        m_before.erase(m_before.begin());
    m_before.push_back(m_now);
}

// Behind a fraction or a raised letter, and the braces that hold only its own looks.
std::size_t TextEditor::behindStack(int place) const
{
    const std::size_t end = place > 0 ? m_units[static_cast<std::size_t>(place) - 1].to : 0;
    const zr::TextUnit& stack = m_units[static_cast<std::size_t>(place)];
    auto open = std::ranges::count(m_now.contents.substr(end, stack.from - end), L'{');
    std::size_t behind = stack.to;
    for (; open > 0 && behind < m_now.contents.size() && m_now.contents[behind] == L'}'; --open)
        ++behind;
    return behind;
}

// New letters look as the one before them, and what is typed on comes behind codes that were just typed, such
// as %%u. Before the first letter the codes at the beginning count, too.
std::size_t TextEditor::insertionPlace(int place) const
{
    if (m_isTyping && place == caret())
        return m_typedTo;
    if (place > 0 && letterAt(place - 1) == zr::TextUnit::Stack)
        return behindStack(place - 1);
    if (place > 0 && letterAt(place - 1) != L'\n')
        return m_units[static_cast<std::size_t>(place) - 1].to;
    if (place < length())
        return m_units[static_cast<std::size_t>(place)].from;
    std::size_t end = m_now.contents.size();
    if (m_hasParagraphs && m_units.empty())
        while (end > 0 && m_now.contents[end - 1] == L'}')
            --end;
    return end;
}

// Codes between the old letters stay, and what takes their place looks as the first of them. The caret stands
// behind the new ones, which may make one letter with those before them.
void TextEditor::replaceCodes(int from, int to, const ZrString& codes, Step step)
{
    const bool changesParagraphs =
        m_hasParagraphs && (endsParagraphIn(from, to) || codes.find(ZrDbMText::paragraphBreak) != codes.npos);
    if (changesParagraphs && !m_joinsSteps)
        return renumberAfter([&] { replaceCodes(from, to, codes, step); }, from, to);
    ZrString contents = m_now.contents;
    const bool replaces = from < to && letterAt(from) != L'\n' && letterAt(from) != zr::TextUnit::Stack;
    const std::size_t at = replaces ? m_units[static_cast<std::size_t>(from)].from : insertionPlace(from);
    const bool joins = changesParagraphs && beginningOfParagraph(from) != from;
    for (int i = to; i-- > from;) {
        const zr::TextUnit& unit = m_units[static_cast<std::size_t>(i)];
        if (joins && unit.letter == L'\n') // the paragraph before it keeps its own form
            eraseParagraphForm(contents, unit.to, i + 1 < length() ? (&unit)[1].from : m_now.contents.size());
        contents.erase(unit.from, unit.to - unit.from);
    }
    contents.insert(at, codes);
    change(std::move(contents), from, step);
    if (codes.empty())
        return;
    const auto behind = std::ranges::partition_point(
        m_units, [end = at + codes.size()](const zr::TextUnit& unit) { return unit.to <= end; });
    m_now.caret = m_now.anchor = static_cast<int>(behind - m_units.begin());
    m_typedTo = at + codes.size();
}

bool TextEditor::insert_string(const ZrString& letters)
{
    ZrString text = letters;
    text.replaceAll(L"\r\n", L"\n");
    text.replaceAll(L"\r", L"\n");
    if (!m_hasParagraphs) {
        text.replaceAll(L"\n", L" ");
        text.replaceAll(L"\t", L" ");
    }
    const ZrString codes = asCodes(text);
    if (codes.empty())
        return delete_selection();
    const bool types = letters.size() == 1 && !hasSelection() && letters.front() != L'\n';
    const int from = firstSelected(), to = lastSelected();
    replaceCodes(from, to, codes, types ? Step::Typing : Step::New);
    const int end = caret();
    for (const NextLook& look : std::exchange(m_next, {})) {
        const CodeOf codeOf = look.toggled ? codeFor(*look.toggled, !has(*look.toggled, from)) : look.codeOf;
        const bool records = std::exchange(m_recordsSteps, false); // one step with the letters
        giveCodes(codeOf, from, end);
        m_recordsSteps = records;
        m_isTyping = types;
        m_typedTo = m_units[static_cast<std::size_t>(end) - 1].to;
    }
    return true;
}

void TextEditor::compose(const Composition& wanted)
{
    if (m_uncomposed)
        restore(*std::exchange(m_uncomposed, {}));
    m_composition = wanted;
    if (wanted.letters.empty())
        return;
    const auto next = m_next;
    const auto before = m_before, after = m_after;
    m_uncomposed = m_now;
    insert_string(wanted.letters);
    const int length = static_cast<int>(wanted.letters.size());
    m_composition.cursor = std::clamp(wanted.cursor, 0, length);
    m_caretOfComposition = m_now.caret - length + m_composition.cursor;
    m_now.caret = m_now.anchor = m_caretOfComposition;
    m_before = before;
    m_after = after;
    m_next = next;
}

bool TextEditor::insert_mtext(const ZrString& contents)
{
    if (!m_hasParagraphs || contents.empty())
        return false;
    replaceCodes(firstSelected(), lastSelected(), contents);
    return true;
}

bool TextEditor::insertAsHere(Taken taken, const std::function<void()>& insert)
{
    const OneStep step(*this);
    const Pattern here = length() > 0 ? pattern() : Pattern{{}, paragraph()};
    const int from = firstSelected(), behind = length() - lastSelected();
    insert();
    const int to = length() - behind;
    if (!m_hasParagraphs || from >= to)
        return from < to;
    if (taken == Taken::Look) {
        zr::CodedText text(m_now.contents, m_units);
        for (int place = from; place < to; ++place)
            text.setCodes(place, here.codes);
        change(text.contents(), to, Step::New);
    } else {
        select(from, to);
        changeParagraphs([&](zr::ParagraphForm& form) { form = here.paragraph; });
    }
    select(to, to);
    return true;
}

bool TextEditor::insertFile(std::string_view bytes)
{
    return m_hasParagraphs ? insert_mtext(zr::contentsOfFile(bytes, look()))
                           : insert_string(zr::textOfFile(bytes));
}

bool TextEditor::delete_selection()
{
    return erase(firstSelected(), lastSelected());
}

bool TextEditor::erase(int from, int to)
{
    from = std::max(from, 0);
    to = std::min(to, length());
    if (from >= to)
        return false;
    if (m_hasParagraphs && beginningOfParagraph(to) == to && beginningOfParagraph(from) != from)
        to += lengthOfMark(to); // an item that joins another loses its own
    replaceCodes(from, to, {});
    return true;
}

bool TextEditor::change_case(bool toUpper)
{
    return rewriteSelection([&](int place) -> std::optional<ZrString> {
        const ZrString letter(1, letterAt(place));
        ZrString wanted = letter;
        toUpper ? wanted.makeUpper() : wanted.makeLower();
        return wanted == letter ? std::nullopt : std::optional(wanted);
    });
}

// Each letter becomes others, or none; null: it stays. So do the codes between them.
ZrString TextEditor::withLetters(const LettersOf& lettersOf) const
{
    std::wstring all;
    std::size_t at = 0;
    const auto copyTo = [&](std::size_t to) {
        all.append(m_now.contents.begin() + at, m_now.contents.begin() + to);
        at = to;
    };
    for (int place = 0; place < length(); ++place)
        if (const auto letters = lettersOf(place)) {
            const zr::TextUnit& unit = m_units[static_cast<std::size_t>(place)];
            copyTo(unit.from);
            all += asCodes(*letters).c_str();
            at = unit.to;
        }
    copyTo(m_now.contents.size());
    return all;
}

ZrString TextEditor::asCodes(const ZrString& letters) const
{
    if (!m_hasParagraphs)
        return letters;
    ZrString codes = zr::asContents(letters);
    return codes.replaceAll(L"\n", ZrDbMText::paragraphBreak);
}

bool TextEditor::rewriteSelection(const LettersOf& lettersOf)
{
    const int from = firstSelected(), to = lastSelected();
    int end = to;
    ZrString contents = withLetters([&](int place) {
        const auto letters = place >= from && place < to ? lettersOf(place) : std::nullopt;
        end += letters ? static_cast<int>(letters->size()) - 1 : 0;
        return letters;
    });
    if (contents == m_now.contents)
        return false;
    change(std::move(contents), end, Step::New);
    select(from, end);
    return true;
}

bool TextEditor::combine_paragraphs()
{
    return rewriteSelection([&](int place) {
        const zr::TextUnit& unit = m_units[static_cast<std::size_t>(place)];
        return unit.letter == L'\n' ? std::optional(ZrString(L" ")) : std::nullopt;
    });
}

// --- Without looks, and paragraphs ---

bool TextEditor::remove_char_formatting()
{
    if (!hasSelection() || !m_hasParagraphs)
        return false;
    const int from = firstSelected(), to = lastSelected();
    zr::CodedText text(m_now.contents, m_units);
    for (int place = from; place < to; ++place)
        text.setCodes(place, {});
    change(text.contents(), to, Step::New);
    select(from, to);
    return true;
}

TextEditor::Pattern TextEditor::pattern() const
{
    const int place = hasSelection() || caret() == 0 ? firstSelected() : caret() - 1;
    return {zr::CodedText(m_now.contents, m_units).codes(place), paragraph()};
}

bool TextEditor::match(const Pattern& pattern)
{
    if (!m_hasParagraphs)
        return false;
    const State before = m_now;
    const bool isWord = !hasSelection();
    if (isWord)
        select_word();
    const int from = firstSelected(), to = lastSelected();
    const bool isInside =
        !isWord && paragraphAt(from) == paragraphAt(to) &&
        ((from > 0 && letterAt(from - 1) != L'\n') || (to < length() && letterAt(to) != L'\n'));
    zr::CodedText text(m_now.contents, m_units);
    for (int place = from; place < to; ++place)
        text.setCodes(place, pattern.codes);
    if (!isInside) {
        std::vector<zr::ParagraphForm> forms = (letters(), m_paragraphs->forms());
        for (int i = paragraphAt(from); i <= paragraphAt(to); ++i)
            forms[static_cast<std::size_t>(i)] = pattern.paragraph;
        text.setForms(forms);
    }
    m_now = before;
    ZrString contents = text.contents();
    if (contents == m_now.contents)
        return false;
    change(std::move(contents), before.caret, Step::New);
    select(before.anchor, before.caret);
    return true;
}

bool TextEditor::remove_para_formatting()
{
    return changeParagraphs([](zr::ParagraphForm& form) { form = {}; });
}

bool TextEditor::remove_formatting()
{
    const OneStep step(*this);
    const bool hasChanged = remove_para_formatting();
    return remove_char_formatting() || hasChanged;
}

int TextEditor::paragraphAt(int place) const
{
    return static_cast<int>(
        std::ranges::count(m_units.begin(), m_units.begin() + place, L'\n', &zr::TextUnit::letter));
}

zr::ParagraphForm TextEditor::paragraph() const
{
    letters();
    return m_paragraphs ? m_paragraphs->forms()[static_cast<std::size_t>(paragraphAt(firstSelected()))]
                        : zr::ParagraphForm();
}

std::vector<zr::ParagraphForm> TextEditor::selectedParagraphs() const
{
    letters();
    if (!m_paragraphs)
        return {};
    const std::vector<zr::ParagraphForm> forms = m_paragraphs->forms();
    return {forms.begin() + paragraphAt(firstSelected()), forms.begin() + paragraphAt(lastSelected()) + 1};
}

bool TextEditor::changeParagraphs(const std::function<void(zr::ParagraphForm&)>& changeOne)
{
    if (!m_paragraphs)
        return false;
    letters();
    std::vector<zr::ParagraphForm> forms = m_paragraphs->forms();
    const auto before = forms;
    for (int i = paragraphAt(firstSelected()); i <= paragraphAt(lastSelected()); ++i)
        changeOne(forms[static_cast<std::size_t>(i)]);
    if (forms == before)
        return false;
    zr::CodedText text(m_now.contents, m_units);
    text.setForms(forms);
    const int caret = m_now.caret, anchor = m_now.anchor;
    change(text.contents(), caret, Step::New);
    select(anchor, caret);
    return true;
}

// --- Back and forth ---

void TextEditor::undo()
{
    if (!can_undo())
        return;
    m_after.push_back(std::exchange(m_now, std::move(m_before.back())));
    m_before.pop_back();
    m_isTyping = false;
    show();
}

void TextEditor::redo()
{
    if (!can_redo())
        return;
    m_before.push_back(std::exchange(m_now, std::move(m_after.back())));
    m_after.pop_back();
    m_isTyping = false;
    show();
}

void TextEditor::beginStep()
{
    keepStep();
    m_after.clear();
    m_isTyping = false;
}

void TextEditor::restore(const State& state)
{
    m_now = state;
    show();
}
