// A text as letters that each know the codes which hold for them: some change, and nobody has to think of
// braces. They are written anew with as few as it takes.
#pragma once

#include <span>
#include <vector>

#include "database/letter_look.h"
#include "database/text_editing.h"

namespace zr
{

// Of a paragraph behind one with another form.
ZrString codeOf(const ParagraphForm& form, const ParagraphForm& before);

class CodedText
{
public:
    CodedText(const ZrString& contents, const std::vector<TextUnit>& units);

    void give(int place, const ZrString& code);             // in place of one that sets the same
    void setForms(const std::vector<ParagraphForm>& forms); // one a paragraph

    const ZrString& codes(int place) const { return m_letters[static_cast<std::size_t>(place)].codes; }
    void setCodes(int place, const ZrString& codes)
    {
        m_letters[static_cast<std::size_t>(place)].codes = codes;
    }

    ZrString contents() const;
    ZrString contents(int from, int to) const; // without what forms paragraphs

private:
    struct Letter {
        ZrString paragraph; // the code that stands before it
        ZrString codes, letter;
        bool endsParagraph;
    };
    static ZrString written(std::span<const Letter> letters);
    void readCodes(const wchar_t* at, const wchar_t* end);

    std::vector<Letter> m_letters; // and one behind them all
    std::vector<ZrString> m_groups{{}};
};

} // namespace zr
