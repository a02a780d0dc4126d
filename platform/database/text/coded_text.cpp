/*
 * Takes a text with codes apart into letters that each carry the full codes in force, and writes
 * them back with braces around runs that share the same codes. The constructor feeds what lies
 * between the units to readCodes, which follows the nesting of braces with a stack. give and
 * setForms then change letters one by one, and contents joins them again. Codes of paragraphs are
 * kept apart from those of letters, since they are written outside the braces.
 */
#include "database/text/coded_text.h"

#include <algorithm>
#include <cmath>
#include <cwctype>

#include "database/text/paragraph_codes.h"
#include "database/text/written_line.h"

namespace zr
{

namespace
{
const wchar_t* behindToken(const wchar_t* at, const wchar_t* end)
{
    const wchar_t* const next = behindCode(at, end);
    // At least 1, so that loops over tokens get on even at a sign that neither reader takes for a
    // code.
    return next != at ? next : at + std::max(readControlCode(at, end).length, 1);
}

bool setsSame(const wchar_t* code, const wchar_t* other)
{
    // Only the letter behind the backslash counts, in either case: "\\H3;" takes the place of
    // "\\H2.5;", and "\\l" that of "\\L". Codes with %% never match.
    return *code == L'\\' && *other == L'\\' &&
           std::towupper(static_cast<wint_t>(code[1])) == std::towupper(static_cast<wint_t>(other[1]));
}

bool multiplies(const ZrString& code) // what holds already: "\\H2x;" needs the codes before it
{
    const bool isMeasure = code[1] == L'H' || code[1] == L'W' || code[1] == L'T';
    // The sign before the closing semicolon: in "\\H2x;" that is index 3 of 5.
    return isMeasure && std::towlower(static_cast<wint_t>(code[code.size() - 2])) == L'x';
}

ZrString withCode(const ZrString& codes, const ZrString& code)
{
    // "\\H2x;" behind "\\H3;" gives "\\H3;\\H2x;"; a later "\\H4;" replaces both.
    if (multiplies(code))
        return codes + code;
    ZrString all;
    for (const wchar_t* at = codes.begin(); at < codes.end();) {
        const wchar_t* const next = behindToken(at, codes.end());
        if (!setsSame(at, code))
            all.append(at, static_cast<std::size_t>(next - at));
        at = next;
    }
    const bool isUsual = code == L"\\l" || code == L"\\o" || code == L"\\k"; // no line, unless %% draws one
    // With "\\L" in force, "\\l" first removes it and then isn't written itself, which leaves no
    // code at all.
    return isUsual && all.find(L'%') == all.npos ? all : all + code;
}

} // namespace

ZrString codeOf(const ParagraphForm& form, const ParagraphForm& before)
{
    constexpr wchar_t alignments[] = L"*lrcjd";
    ZrString code =
        ZrString::format(L"\\pi%.9g,l%.9g,r%.9g,t", form.firstIndent, form.leftIndent, form.rightIndent);
    // Indexed by the kind of tab, so the order here must match the values of TabStop: 0 gets no
    // prefix, 1 a c, 2 an r.
    constexpr const wchar_t* letters[] = {L"", L"c", L"r"};
    for (const TabStop& tab : form.tabs)
        code += letters[tab.letters] + ZrString::format(L"%.9g,", tab.place);
    if (form.tabs.empty())
        code += L"z,";
    // The reset "s*" is written only where the paragraph before had a spacing and this one has
    // none.
    if (form.spacing > 0)
        code += ZrString::format(L"sm%.9g,", form.spacing);
    else if (before.spacing > 0)
        code += L"s*,";
    return code + L"q" + alignments[form.alignment] + L";";
}

std::vector<TabStop> tabsAt(std::vector<double> places, const std::vector<TabStop>& before)
{
    constexpr double near = 1e-4; // people read and type rounded numbers
    std::ranges::sort(places);
    std::vector<TabStop> tabs;
    for (const double place : places) {
        // The tolerance is relative: at 50, an old tab up to 0.005 away passes on its letters. The
        // new place is kept, not the old one.
        const auto old = std::ranges::find_if(
            before, [&](const TabStop& tab) { return std::fabs(tab.place - place) <= near * place; });
        tabs.push_back({place, old == before.end() ? TabStop::Begin : old->letters});
    }
    return tabs;
}

CodedText::CodedText(const ZrString& contents, const std::vector<TextUnit>& units)
{
    std::size_t at = 0;
    for (const TextUnit& unit : units) {
        // Comes before readCodes, which writes to the last letter.
        m_letters.emplace_back();
        readCodes(contents.begin() + at, contents.begin() + unit.from);
        const bool isBrace = contents[unit.from] == L'}'; // that closed nothing, but now might
        m_letters.back().letter = isBrace ? L"\\}" : contents.substr(unit.from, unit.to - unit.from);
        m_letters.back().endsParagraph = unit.letter == L'\n';
        at = unit.to;
    }
    // One letter more than there are units. It is empty and takes the codes behind the last unit.
    m_letters.emplace_back();
    readCodes(contents.begin() + at, contents.end());
}

void CodedText::readCodes(const wchar_t* at, const wchar_t* end)
{
    while (at < end) {
        const wchar_t* const next = behindToken(at, end);
        const ZrString code(at, static_cast<std::size_t>(next - at));
        // A group starts with a copy of the outer codes, and its end brings those back. The
        // outermost group is never popped, so back() stays valid, and groups stay open from one
        // call to the next.
        if (*at == L'{')
            m_groups.push_back(m_groups.back());
        else if (*at == L'}' && m_groups.size() > 1)
            m_groups.pop_back();
        else if (code.starts_with(L"\\p"))
            m_letters.back().paragraph += code;
        else if (*at == L'\\' || *at == L'%')
            m_groups.back() = withCode(m_groups.back(), code);
        at = next;
    }
    m_letters.back().codes = m_groups.back();
}

void CodedText::give(int place, const ZrString& code)
{
    ZrString& codes = m_letters[static_cast<std::size_t>(place)].codes;
    codes = withCode(codes, code);
}

void CodedText::setForms(const std::vector<ParagraphForm>& forms)
{
    std::size_t paragraph = 0;
    bool begins = true;
    ParagraphForm before;
    for (Letter& letter : m_letters) {
        letter.paragraph.clear();
        // The first paragraph is compared with a default form and gets no code if it equals that.
        // When the text ends with a paragraph's end, the empty last letter begins another one,
        // which needs a form too.
        if (begins && !(forms[paragraph] == before))
            letter.paragraph = codeOf(forms[paragraph], before);
        if (begins)
            before = forms[paragraph++];
        begins = letter.endsParagraph;
    }
}

ZrString CodedText::contents() const
{
    return written(m_letters);
}

ZrString CodedText::contents(int from, int to) const
{
    std::vector<Letter> letters(m_letters.begin() + from, m_letters.begin() + to);
    for (Letter& letter : letters)
        letter.paragraph.clear();
    return written(letters);
}

ZrString CodedText::written(std::span<const Letter> letters)
{
    std::wstring all;
    const ZrString* open = nullptr;
    const auto close = [&] {
        if (open)
            all += L'}';
        open = nullptr;
    };
    for (const Letter& letter : letters) {
        // Two underlined letters and a plain one become "{\\Lab}c". A paragraph code closes the
        // group first, and an empty letter opens none, so its own codes aren't written.
        if (letter.letter.empty() || !letter.paragraph.empty() || (open && *open != letter.codes))
            close();
        all += letter.paragraph.c_str();
        if (!open && !letter.codes.empty() && !letter.letter.empty()) {
            all += L'{';
            all += letter.codes.c_str();
            open = &letter.codes;
        }
        all += letter.letter.c_str();
    }
    close();
    return all;
}

} // namespace zr
