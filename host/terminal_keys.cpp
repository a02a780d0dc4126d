/*
 * Cuts the bytes of a terminal into keys. read() takes escape sequences, control characters and
 * UTF-8 letters off the front, one after the other, and keeps an unfinished end in m_rest for the
 * next call. A single Escape looks like the beginning of a sequence, so the caller has to watch
 * the time and call endOfBurst() when nothing more comes.
 */
#include "host/terminal_keys.h"

#include "host/driver.h"
#include "pal/messages.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <utility>

namespace
{

namespace Key = zr::Key;

constexpr char escape = '\x1B';

// "ESC [ 5 ~": keys by number.
constexpr struct {
    // The numbers leave out 16 and 22, so the function keys can't be computed from them. Home and
    // End have two numbers each.
    int number, key;
} numbered[] = {{1, Key::Home},    {2, Key::Insert},   {3, Key::Delete},   {4, Key::End},
                {5, Key::PageUp},  {6, Key::PageDown}, {7, Key::Home},     {8, Key::End},
                {11, Key::F1},     {12, Key::F1 + 1},  {13, Key::F1 + 2},  {14, Key::F1 + 3},
                {15, Key::F1 + 4}, {17, Key::F1 + 5},  {18, Key::F1 + 6},  {19, Key::F1 + 7},
                {20, Key::F1 + 8}, {21, Key::F1 + 9},  {23, Key::F1 + 10}, {24, Key::F1 + 11}};

// "ESC [ A", "ESC O P": keys by letter.
constexpr struct {
    char letter;
    int key;
} lettered[] = {{'A', Key::Up},     {'B', Key::Down},   {'C', Key::Right},  {'D', Key::Left},
                {'H', Key::Home},   {'F', Key::End},    {'M', Key::Enter},  {'P', Key::F1},
                {'Q', Key::F1 + 1}, {'R', Key::F1 + 2}, {'S', Key::F1 + 3}, {'Z', Key::Tab}};

// Terminals send 1 more than the sum of 1 Shift, 2 Alt and 4 Ctrl.
int modifiersOf(int sent)
{
    // 6 gives 5, which is Shift and Ctrl. Where no number was sent, 0 comes in and means no
    // modifiers.
    const int bits = std::max(sent - 1, 0);
    return (bits & 1 ? Modifier::Shift : 0) | (bits & 2 ? Modifier::Alt : 0) |
           (bits & 4 ? Modifier::Control : 0);
}

TerminalKey byLetter(char letter, int modifiers)
{
    // This letter already means Tab with Shift, whatever number came with it.
    if (letter == 'Z')
        modifiers = Modifier::Shift;
    for (const auto& row : lettered)
        if (row.letter == letter)
            return {{}, row.key, modifiers};
    return {};
}

// Up to two numbers, which say the key and what is held with it.
TerminalKey bySequence(std::string_view parameters, char last)
{
    int number = 0, held = 0;
    const char* const end = parameters.data() + parameters.size();
    // Without digits from_chars() leaves the number at 0. "ESC [ 5 ; 5 ~" gives 5 and 5: PageUp
    // with Ctrl. "ESC [ A" has no parameters and goes on to byLetter().
    const char* next = std::from_chars(parameters.data(), end, number).ptr;
    if (next != end && *next == ';')
        next = std::from_chars(next + 1, end, held).ptr;
    // Something is left over, such as a third number or a question mark.
    if (next != end)
        return {};
    if (last != '~')
        return byLetter(last, modifiersOf(held));
    for (const auto& row : numbered)
        if (row.number == number)
            return {{}, row.key, modifiersOf(held)};
    return {};
}

// Takes one escape sequence off the front. Nothing: its end is still to come. A key without code: nobody
// knows it, and it is dropped whole.
std::optional<TerminalKey> takeSequence(std::string_view& bytes)
{
    if (bytes.size() < 2)
        return std::nullopt;
    const char kind = bytes[1];
    // Only the Escape is taken, so Escape and "x" give a break and then a typed "x".
    if (kind != '[' && kind != 'O') { // the key itself, and then another one
        bytes.remove_prefix(1);
        return TerminalKey{{}, Key::Escape, 0, TerminalKey::Break};
    }
    // This must come before the general search, for which the second "[" would already be the end,
    // and the letter behind it would be typed as text.
    if (kind == '[' && bytes.size() > 2 && bytes[2] == '[') { // the system's own console: F1 to F5
        if (bytes.size() < 4)
            return std::nullopt;
        const char letter = bytes[3];
        bytes.remove_prefix(4);
        return letter >= 'A' && letter <= 'E' ? TerminalKey{{}, Key::F1 + letter - 'A', 0} : TerminalKey{};
    }
    std::size_t end = 2;
    // A sequence ends with the first character from "@" to "~".
    while (end < bytes.size() && (bytes[end] < '@' || bytes[end] > '~')) {
        if (bytes[end] < ' ') { // no sequence holds control characters
            // The control character itself stays in front, so an Enter or a new Escape still
            // counts.
            bytes.remove_prefix(end);
            return TerminalKey{};
        }
        ++end;
    }
    if (end == bytes.size())
        return std::nullopt;
    const TerminalKey found = bySequence(bytes.substr(2, end - 2), bytes[end]);
    bytes.remove_prefix(end + 1);
    return found;
}

std::size_t lengthOfCharacter(char first)
{
    const auto byte = static_cast<unsigned char>(first);
    // A byte that can't begin a character counts as 1, so that read() moves on in any case.
    return byte >= 0xF0 ? 4 : byte >= 0xE0 ? 3 : byte >= 0xC0 ? 2 : 1;
}

TerminalKey byControl(char byte)
{
    constexpr char interrupt = 3, endOfInput = 4, erase = 8, lastLetter = 26;
    switch (byte) {
    case interrupt: return {{}, Key::Escape, 0, TerminalKey::Break};
    case endOfInput: return {{}, 0, 0, TerminalKey::End};
    case '\r':
    case '\n': return {L"\n", Key::Enter, 0};
    case '\t': return {{}, Key::Tab, 0};
    case erase:
    case '\x7F': return {{}, Key::Backspace, 0};
    // Ctrl+A is sent as 1 and gives 'A' with Control. Tab and Enter share their bytes with Ctrl+I,
    // Ctrl+J and Ctrl+M and were sorted out above; 28 to 31 mean nothing here.
    default: return byte <= lastLetter ? TerminalKey{{}, byte - 1 + 'A', Modifier::Control} : TerminalKey{};
    }
}

} // namespace

std::vector<TerminalKey> TerminalKeys::read(std::string_view newBytes)
{
    // The rest of the last call goes in front. The string must live as long as the view into it,
    // up to the copy into m_rest.
    const std::string all = std::exchange(m_rest, {}) + std::string(newBytes);
    std::string_view bytes = all;
    std::vector<TerminalKey> keys;
    while (!bytes.empty()) {
        const char first = bytes[0];
        if (first == escape) {
            const auto key = takeSequence(bytes);
            if (!key)
                break;
            if (key->key)
                keys.push_back(*key);
        } else if ((first >= 0 && first < ' ') || first == '\x7F') {
            if (const TerminalKey key = byControl(first); key.key || key.meaning != TerminalKey::Typed)
                keys.push_back(key);
            bytes.remove_prefix(1);
        } else {
            const std::size_t length = lengthOfCharacter(first);
            // The character's other bytes come with the next call.
            if (length > bytes.size())
                break;
            keys.push_back({zr::fromUtf8(std::string(bytes.substr(0, length))).c_str(), 0, 0});
            bytes.remove_prefix(length);
        }
    }
    m_rest = bytes;
    return keys;
}

std::vector<TerminalKey> TerminalKeys::endOfBurst()
{
    std::vector<TerminalKey> keys;
    // Half a letter may wait as well; it stays until its rest comes.
    if (!holdsEscape())
        return keys;
    keys.push_back({{}, Key::Escape, 0, TerminalKey::Break});
    // The Escape becomes the break above, and m_rest is emptied so that the next bytes begin
    // afresh.
    const std::string rest = std::exchange(m_rest, {}).substr(1);
    for (const char byte : rest) // "Escape" and "[" or "O", typed one after the other
        keys.push_back({std::wstring(1, byte), 0, 0});
    return keys;
}
