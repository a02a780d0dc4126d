// Finds and replaces letters of a text that is edited.
#include <algorithm>

#include "database/text_editing.h"
#include "runtime/fold.h"

namespace
{
// As far as the search tells letters apart.
wchar_t plain(wchar_t letter, int flags)
{
    using Find = TextEditor::Find;
    // Each flag that is missing removes one difference. The wanted text and the edited one both
    // pass through here with the same flags, otherwise equal letters would not meet.
    if (!(flags & Find::MatchesWidth))
        letter = zr::withUsualWidth(letter);
    if (!(flags & Find::MatchesAccents))
        letter = zr::withoutAccent(letter);
    return flags & Find::MatchesCase ? letter : zr::fold(letter);
}
} // namespace

// Compares one wanted text with the editor's letters, place by place. It refers to the editor and
// reads its letters anew at each call, so a change to the text between two calls of next() changes
// what is found.
class TextEditor::Search
{
public:
    Search(const TextEditor& editor, const ZrString& text, int flags)
        : m_editor(editor), m_text(text), m_flags(flags)
    {
        // The wanted text is simplified once here; the editor's letters are simplified when
        // isSame() compares them.
        for (std::size_t i = 0; i < text.size(); ++i)
            m_text.setAt(i, plain(text[i], flags));
    }

    Range next(int from) const // empty: there is none
    {
        // A match must take at least one letter. A lone star matches nothing at its first place,
        // so end equals from and the loop goes on; replaceAll() can thus rely on each match moving
        // it forward.
        for (from = std::max(from, 0); from < m_editor.length(); ++from)
            if (const int end = endAt(from); end > from)
                return {from, end};
        return {};
    }

private:
    bool isAtBorder(int place) const
    {
        // Without WholeWords each place will do. With it a place counts at either end of the text,
        // or where at least one of its two neighbours is outside a word.
        return !(m_flags & Find::WholeWords) || place == 0 || place == m_editor.length() ||
               !m_editor.isInWord(place - 1) || !m_editor.isInWord(place);
    }

    bool isSame(int place, std::size_t at) const
    {
        const wchar_t letter = m_editor.letterAt(place);
        // A question mark stands for one letter, but not for a line break, so a match can't run
        // into the next line through it.
        const bool isAny = m_flags & Find::Wildcards && m_text[at] == L'?' && letter != L'\n';
        return isAny || plain(letter, m_flags) == m_text[at];
    }

    // Behind the letters that match from here on; below 0: they don't. A star that took too few takes more.
    int endAt(int place) const
    {
        if (!isAtBorder(place))
            return -1;
        constexpr std::size_t none = ZrString::npos;
        // behindStar is the place in the pattern after the last star, and starTakes is where that
        // star's share of the text ends.
        std::size_t at = 0, behindStar = none;
        for (int starTakes = place;;) {
            // The shortest match wins. For a*c in abcc the star first takes nothing, then b, and
            // the match ends at 3. With WholeWords 3 is no border if c is in a word, so the star
            // takes one more letter and the match ends at 4.
            if (at == m_text.size() && isAtBorder(place))
                return place;
            if (at < m_text.size() && m_flags & Find::Wildcards && m_text[at] == L'*') {
                behindStar = ++at;
                starTakes = place;
            } else if (at < m_text.size() && place < m_editor.length() && isSame(place, at)) {
                ++at;
                ++place;
            } else if (behindStar != none && starTakes < m_editor.length() &&
                       m_editor.letterAt(starTakes) != L'\n') {
                // Just the last star is widened. What stands in front of it has matched already,
                // and giving an earlier star more letters could not help the rest.
                at = behindStar;
                place = ++starTakes;
            } else {
                return -1;
            }
        }
    }

    const TextEditor& m_editor;
    ZrString m_text;
    const int m_flags;
};

TextEditor::Range TextEditor::find_text(const ZrString& text, int from, int flags) const
{
    return Search(*this, text, flags).next(from);
}

// They look as the first letter that they replace. The text can't vanish as a whole.
int TextEditor::replaceAll(const ZrString& old, const ZrString& with, int flags)
{
    const Search search(*this, old, flags);
    int count = 0, letters = 0;
    Range found = search.next(0);
    ZrString contents = withLetters([&](int place) -> std::optional<ZrString> {
        // An empty range has 0 as its end, which no real match can have, so it tells that nothing
        // more is found.
        if (!found.to || place < found.from)
            return std::nullopt;
        ++letters;
        const bool isFirst = place == found.from;
        count += isFirst;
        // The next search begins behind this match, so matches don't overlap. In cabab, ab is
        // found at 1 and at 3, which gives a count of 2 and 4 letters.
        if (place == found.to - 1)
            found = search.next(found.to);
        // The first letter of a match gives way to the whole new text and the others to nothing.
        return isFirst ? with : ZrString();
    });
    // If each letter belongs to a match and nothing replaces them, the text is left alone and the
    // count is 0.
    if (!count || (with.empty() && letters == length()))
        return 0;
    change(std::move(contents), 0, Step::New);
    return count;
}
