// Finds in a prompt what the user may answer: the words in its last brackets and the value in angle brackets,
// as in "Enter an option [Add/Remove] <Add>: ". What stands before the last colon but one belongs to others.
#include "application/messages.h"
#include "commandline/message_names.h"
#include "commandline/ZrApPromptAndInputImp.h"

namespace
{

struct Piece {
    // The defaults stand for an empty piece: end - start + 1 gives 0, so trimmed() makes an empty
    // text of it.
    int start = 0;
    int end = -1; // of its last character
};

// Looks for the default from the end, and leaves off where the search for keywords goes on.
class DefaultSearch
{
public:
    explicit DefaultSearch(const ZrString& prompt) : m_prompt(prompt)
    {
        const int last = static_cast<int>(prompt.size()) - 1;
        // In "Enter an option [Add/Remove] <Add>: " the colon at 34 sets m_colons to 1, '>' at 33
        // sets m_end to 32, '<' at 29 gives the piece {30, 32}, and m_next is left at 28 for
        // findKeywords().
        for (m_next = last; m_next >= 0 && step(); --m_next)
            ;
        if (m_next < 0) {
            m_next = last; // nothing ended the search: all of the prompt may hold keywords
            // The last colon is met again on the second walk, so its count starts anew. An
            // unmatched '>' leads here too, as in "[X/Y] >: ", because square brackets are passed
            // over while m_depth is above 0.
            m_colons = 0;
        }
    }

    const Piece& found() const { return m_found; }
    int next() const { return m_next; }
    int colons() const { return m_colons; }

private:
    bool step()
    {
        const wchar_t character = m_prompt[m_next];
        if (character == L'>') {
            if (m_depth++ == 0)
                m_end = m_next - 1;
        } else if (character == L'<' && m_depth > 0) {
            if (--m_depth > 0)
                return true;
            // A value in angle brackets is the default only if one colon has been met after it;
            // otherwise the search goes on to the left.
            if (m_colons != 1)
                return true;
            m_found = {m_next + 1, m_end};
            --m_next;
            return false;
        } else if (m_depth == 0 && character == L']') {
            // m_next stays on this bracket, because findKeywords() has to meet it to know where
            // the list ends.
            return false;
        } else if (m_depth == 0 && character == L':') {
            // Only colons outside angle brackets count, so a default such as <10:30> stays whole.
            if (++m_colons > 1) {
                --m_next;
                return false;
            }
        }
        return true;
    }

    const ZrString& m_prompt;
    Piece m_found;
    int m_next = 0;
    int m_end = -1;
    int m_depth = 0;
    int m_colons = 0;
};

Piece findKeywords(const ZrString& prompt, int from, int colons)
{
    int depth = 0;
    int end = -1;
    for (int i = from; i >= 0; --i) {
        switch (prompt[i]) {
        case L':':
            // The count goes on from DefaultSearch: with 1 brought along, the next colon outside
            // brackets ends the search; with 0, one more may be passed.
            if (depth == 0 && colons++ > 0)
                return {};
            break;
        case L']':
            if (depth++ == 0)
                end = i - 1;
            break;
        case L'[':
            // Inner brackets only change the depth; the piece returned lies within the outermost
            // pair.
            if (depth > 0 && --depth == 0)
                return {i + 1, end};
            break;
        }
    }
    return {};
}

ZrString trimmed(const ZrString& prompt, const Piece& piece)
{
    return prompt.substr(piece.start, piece.end - piece.start + 1).trim(L" \t");
}

} // namespace

const ZrApPromptAndInputImp::Parsed& ZrApPromptAndInputImp::parsed() const
{
    // The result is kept for later calls, so m_parsed has to be emptied whenever m_prompt changes.
    if (m_parsed)
        return *m_parsed;
    Parsed& parsed = m_parsed.emplace();
    const DefaultSearch search(m_prompt);
    parsed.defaultText = trimmed(m_prompt, search.found());

    const Piece list = findKeywords(m_prompt, search.next(), search.colons());
    // Both a prompt without brackets, {0, -1}, and an empty pair "[]" end here, without keywords.
    if (list.start > list.end)
        return parsed;
    parsed.keywordsStart = list.start;
    parsed.keywordsLength = list.end - list.start + 1;
    const ZrString words = m_prompt.substr(list.start, parsed.keywordsLength);
    // tokenize() moves place on and makes it negative when no word is left, which ends the loop.
    for (int place = 0; place >= 0;) {
        const ZrString word = words.tokenize(L"/", place).trim(L" \t");
        if (!word.empty())
            parsed.keywords.append(word);
    }
    return parsed;
}

ZrString ZrApPromptAndInputImp::getCommandPrompt() const
{
    constexpr auto none = ZrString::npos;
    const auto last = m_prompt.rfind(L':');
    if (last == none)
        return m_prompt;
    const ZrString request = m_prompt.substr(0, last);
    ZrString rest = request;
    // rest is at each turn a beginning of request, so a position found in one holds in the other.
    // "Current: 5 Enter x <3>: " gives ": 5 Enter x <3>", with the earlier colon kept in front.
    for (auto colon = rest.rfind(L':'); colon != none; colon = rest.rfind(L':')) {
        const auto open = rest.rfind(L'<');
        if (open == none)
            return request.substr(colon);
        const auto close = rest.rfind(L'>');
        if (close == none || open > close)
            return request;
        if (colon < open || colon > close)
            return request.substr(colon);
        rest = rest.substr(0, open); // the colon belongs to the default value
    }
    return request;
}

int ZrApPromptAndInputImp::promptOptions(ZrArray<ZrString>* options) const
{
    const ZrString request = getCommandPrompt();
    const ZrString opening = rcCoreMsg(Message::OptionsOpen);
    const auto open = request.find(opening);
    const auto close = request.find(rcCoreMsg(Message::OptionsClose));
    // The last test keeps the length taken below from going under zero when the closing mark
    // stands before the end of the opening one.
    if (request.empty() || open == ZrString::npos || close == ZrString::npos || close < open + opening.size())
        return -1;

    const ZrString separator = rcCoreMsg(Message::OptionsSeparator);
    ZrString rest = request.substr(open + opening.size(), close - open - opening.size());
    while (!rest.empty()) {
        const auto end = rest.find(separator);
        // The last word has no separator after it. A rest that begins with a separator is appended
        // as it is and ends the list.
        if (end == ZrString::npos || end == 0) {
            options->append(rest);
            break;
        }
        options->append(rest.substr(0, end));
        rest = rest.substr(end + separator.size());
    }
    // The words are added to what the array held before, and the count returned covers both.
    return options->length();
}

bool ZrApPromptAndInputImp::promptDefaultOptions(ZrString* option) const
{
    const ZrString request = getCommandPrompt();
    const auto open = request.find(L'<');
    const auto close = request.find(L'>');
    if (open == ZrString::npos || close == ZrString::npos || close < open)
        return false;
    *option = request.substr(open + 1, close - open - 1).trim();
    // By now *option has been overwritten, even if the answer is false because only blanks stood
    // between the brackets; without brackets it is left alone.
    return !option->empty();
}
