/*
 * Stores input until the throat reads it. Keys and pointer messages lie in vectors with a read
 * index: what was read stays in front until the last entry is taken, and then the vector is
 * emptied at once. Both drop everything pending when they are full. Longer texts wait in a deque
 * without a limit, and function keys in a small ring.
 */
#include "throat/private/input_queues.h"

void KeyQueue::put(const Key& key)
{
    // The size includes keys already read, as long as others still wait behind them.
    if (m_keys.size() >= Room)
        clear();
    m_keys.push_back(key);
}

void KeyQueue::put(const wchar_t* text, int n, int source, unsigned short flags)
{
    // With 1000 keys stored, a text of 30 doesn't fit: the old keys go and all 30 are stored. A
    // text longer than Room is cut to its first 1022 characters.
    if (!hasRoomFor(n))
        clear();
    n = std::min(n, static_cast<int>(Room));
    for (int i = 0; i < n; ++i)
        m_keys.push_back({flags, source, static_cast<unsigned>(text[i])});
}

bool KeyQueue::take(Key& key)
{
    if (isEmpty())
        return false;
    key = m_keys[m_read++];
    if (isEmpty())
        clear();
    return true;
}

bool KeyQueue::beginsWithWord() const
{
    return !isEmpty() && m_keys[m_read].key > L' ';
}

static bool endsWord(const KeyQueue::Key& key)
{
    // Flags or a source mark a key that did not come as plain typing, and such a key ends no word
    // here.
    return (key.key == L' ' || key.key == L'\r') && !key.flags && !key.source;
}

void KeyQueue::takePlainText(std::wstring& text, bool isQuiet)
{
    const unsigned short flags = isQuiet ? quietKey : 0;
    // Takes the run of plain keys at the front whose quiet flag matches and which don't edit the
    // line. Unless it is quiet, the space or Enter behind it comes along: from "LI NE" the first
    // call appends "LI " and leaves "NE". If the first key doesn't fit, the text stays as it was.
    const auto begin = m_keys.cbegin() + static_cast<std::ptrdiff_t>(m_read);
    auto end = std::find_if_not(begin, m_keys.cend(), [=](const Key& each) {
        return isPlain(each.key) && (each.flags & (quietKey | editingKey)) == flags;
    });
    if (end != m_keys.cend() && !isQuiet && endsWord(*end))
        ++end;
    const std::size_t before = text.size();
    text.resize(before + static_cast<std::size_t>(end - begin));
    std::transform(begin, end, &text[before], [](const Key& each) { return static_cast<wchar_t>(each.key); });
    m_read = static_cast<std::size_t>(end - m_keys.cbegin());
    if (isEmpty())
        clear();
}

void KeyQueue::clear()
{
    m_keys.clear();
    m_read = 0;
}

void DynamicTexts::put(const wchar_t* text, int n, int source, bool noEcho)
{
    m_texts.push_back({std::wstring(text, n), 0, source, noEcho});
}

bool DynamicTexts::take(CCmdThroat::tagKeyboardBufItem& key)
{
    while (!m_texts.empty()) {
        Text& text = m_texts.front();
        // A zero character ends its text as the size does, and an empty text is skipped. A text
        // leaves the queue together with its last character, so isEmpty() is right immediately.
        const wchar_t next = text.read < text.characters.size() ? text.characters[text.read++] : 0;
        const bool done = !next || text.read == text.characters.size();
        // Filled before pop_front, which destroys the text that is referred to.
        if (next)
            key = {static_cast<unsigned short>(text.noEcho ? quietKey : 1), text.source,
                   static_cast<unsigned>(next)};
        if (done)
            m_texts.pop_front();
        if (next)
            return true;
    }
    return false;
}

int DynamicTexts::length() const
{
    size_t sum = 0;
    for (const Text& text : m_texts)
        sum += text.characters.size();
    return static_cast<int>(sum);
}

void SpecialKeys::put(int virtualKey)
{
    m_keys[m_write] = virtualKey;
    m_write = (m_write + 1) % m_keys.size();
}

int SpecialKeys::take()
{
    // Equal indices mean that nothing waits; both wrap from 9 to 0.
    if (m_read == m_write || m_keys[m_read] == -1)
        return -1;
    const int key = m_keys[m_read];
    m_read = (m_read + 1) % m_keys.size();
    return key;
}

void PointerQueue::put(const PointerMessage& message)
{
    if (m_messages.size() >= Room)
        clear();
    m_messages.push_back(message);
}

bool PointerQueue::take(PointerMessage& message)
{
    if (isEmpty())
        return false;
    message = m_messages[m_read++];
    if (isEmpty())
        clear();
    return true;
}

void PointerQueue::clear()
{
    m_messages.clear();
    m_read = 0;
}

bool PointerQueue::holds(unsigned short message, int x) const
{
    // Messages already read may still lie in front, so the search starts at m_read.
    return std::any_of(m_messages.begin() + static_cast<std::ptrdiff_t>(m_read), m_messages.end(),
                       [&](const PointerMessage& m) { return m.message == message && m.x == x; });
}
