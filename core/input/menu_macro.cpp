/*
 * Hands out the characters of a menu macro one at a time and keeps a stack of macros that were
 * interrupted. A new macro first pushes the unread rest of the running one, with its command
 * level, and that rest is later taken up at the same position. Text, position and state change
 * together, so the state tells whether something can be read or is waiting.
 */
#include "input/CZrMenuData.h"

void CZrMenuData::start(const std::wstring& macro, bool echo, int commandLevel)
{
    constexpr std::wstring_view repeats = L"*\x3\x3";
    if (hasCharacters())
        pause(commandLevel);
    m_text = macro;
    m_position = 0;
    m_echo = echo;
    m_state = m_text.empty() ? Idle : Reading;
    if (m_text.starts_with(repeats)) {
        // The asterisk goes and the cancels stay, so each repetition begins by cancelling.
        m_text.erase(0, 1);
        m_repeated = m_text;
    }
}

wchar_t CZrMenuData::next()
{
    if (!hasCharacters())
        return L'\0';
    const wchar_t character = m_text[m_position++];
    if (m_position == m_text.size())
        m_state = m_suspended.empty() ? Idle : Paused;
    return character;
}

void CZrMenuData::pause(int commandLevel)
{
    if (hasCharacters())
        m_suspended.push_back({m_text, m_position, commandLevel});
    m_text.clear();
    m_position = 0;
    m_state = m_suspended.empty() ? Idle : Paused;
}

void CZrMenuData::resume(int commandLevel)
{
    // A macro paused at level 0 waits while the level is 1 and goes on when it is 0 again.
    if (hasCharacters() || m_suspended.empty() || commandLevel > m_suspended.back().commandLevel)
        return;
    m_text = m_suspended.back().text;
    m_position = m_suspended.back().position;
    m_suspended.pop_back();
    m_state = Reading;
}

// A cancel inside a transparent command leaves the macro of the outer one alone.
void CZrMenuData::flush(int commandLevel)
{
    m_text.clear();
    m_position = 0;
    flushPaused(commandLevel);
}

void CZrMenuData::flushPaused(int commandLevel)
{
    while (!m_suspended.empty() && m_suspended.back().commandLevel >= commandLevel)
        m_suspended.pop_back();
    m_state = hasCharacters() ? Reading : m_suspended.empty() ? Idle : Paused;
}

void CZrMenuData::stopRepeating()
{
    constexpr wchar_t cancel = 3;
    const std::wstring_view read = std::wstring_view(m_text).substr(0, m_position);
    // The cancels that open a repeated macro must not end its own repetition. While only they have
    // been read, the text is kept.
    const bool isItsOwn =
        !read.empty() && m_text == m_repeated && read.find_first_not_of(cancel) == std::wstring_view::npos;
    if (!isItsOwn)
        m_repeated.clear();
}

bool CZrMenuData::repeat()
{
    if (isRunning() || m_repeated.empty())
        return false;
    m_text = m_repeated;
    m_position = 0;
    m_state = Reading;
    return true;
}
