/*
 * Hands out the text of a menu macro one character at a time and keeps interrupted macros on a
 * stack. A new macro or a pause puts the unread rest there with its command level, and resume
 * brings the latest one back once the level allows it. Changes of state go through enter, which
 * keeps menuAnswers true just while a macro is being read. A macro marked for repeating is stored
 * apart, for repeat to run again. Dollar commands are replaced by the text they stand for.
 */
#include "requests/CZrMenuData.h"

#include "application/say.h"
#include "coordinates/CDig.h"
#include "coordinates/diesel.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "input/CZrCoreInput.h"
#include "input/message_names.h"
#include "input/private/RawInput.h"
#include "throat/menu_strings.h"
#include "throat/menus.h"
#include "variables/system_variables.h"

void CZrMenuData::enter(State state)
{
    m_state = state;
    showState();
}

void CZrMenuData::showState() const
{
    m_activity.menuAnswers = m_state == Reading;
}

void CZrMenuData::start(const std::wstring& macro, bool echo, int commandLevel)
{
    constexpr std::wstring_view repeats = L"*\x3\x3";
    // Has to come before m_text is overwritten, or the unread rest of the running macro would be
    // lost.
    if (hasCharacters())
        pause(commandLevel);
    m_text = macro;
    m_position = 0;
    m_echo = echo;
    m_isQuiet = false;
    enter(m_text.empty() ? Idle : Reading);
    // Only the star is erased: the two cancels stay in the text, both for this run and for each
    // repetition.
    if (m_text.starts_with(repeats)) {
        m_text.erase(0, 1);
        m_repeated = m_text;
    }
}

void CZrMenuData::setQuiet(bool quiet)
{
    m_isQuiet = quiet;
    m_echo = !quiet;
}

wchar_t CZrMenuData::next()
{
    if (!hasCharacters())
        return L'\0';
    const wchar_t character = m_text[m_position++];
    // The state changes as the last character is handed out, so its reader already finds the macro
    // finished.
    if (m_position == m_text.size())
        enter(m_suspended.empty() ? Idle : Paused);
    return character;
}

void CZrMenuData::replaceRest(const std::wstring& text)
{
    m_text = text;
    m_position = 0;
    enter(!m_text.empty() ? Reading : m_suspended.empty() ? Idle : Paused);
}

void CZrMenuData::pause(int commandLevel)
{
    if (hasCharacters())
        m_suspended.push_back({m_text, m_position, commandLevel});
    m_text.clear();
    m_position = 0;
    enter(m_suspended.empty() ? Idle : Paused);
}

void CZrMenuData::resume(int commandLevel)
{
    // A macro paused at level 1 stays paused at level 2 and goes on at level 1 or 0.
    if (hasCharacters() || m_suspended.empty() || commandLevel > m_suspended.back().commandLevel)
        return;
    m_text = m_suspended.back().text;
    m_position = m_suspended.back().position;
    m_suspended.pop_back();
    enter(Reading);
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
    // With macros of levels 1 and 2 on the stack, a flush at level 2 drops the upper one and keeps
    // the other.
    while (!m_suspended.empty() && m_suspended.back().commandLevel >= commandLevel)
        m_suspended.pop_back();
    enter(hasCharacters() ? Reading : m_suspended.empty() ? Idle : Paused);
}

void CZrMenuData::stopRepeating()
{
    constexpr wchar_t cancel = 3;
    const std::wstring_view read = std::wstring_view(m_text).substr(0, m_position);
    // A repeating macro begins with cancels of its own, and these must not end the repetition. It
    // goes on only if the macro is the repeated one and all that was read of it so far is cancels.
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
    enter(Reading);
    return true;
}

namespace
{

// "M=": the rest is an expression. What it gives is read instead.
bool evaluate(ZrString& text)
{
    const ZrString expression = text.substr(2);
    ZrString result;
    if (diesel(expression, result) != 0)
        return false;
    if (getSysVarInt(L"MENUECHO") & MenuEcho::ShowsExpressions) {
        say(Message::MacroExpression, MenuStringUtils::convertFromMenuExecString(expression));
        say(Message::MacroResult, MenuStringUtils::convertFromMenuExecString(result));
    }
    text = result;
    return true;
}

} // namespace

bool CZrCoreInput::dollarcm(ZrString& text)
{
    constexpr const wchar_t* separators = L" \n";
    if (text.substr(0, 2).equalsNoCase(L"M="))
        return evaluate(text);

    ZrApCUIManagerImp& menus = *ZrApCUIManagerImp::current();
    ZrString replacement;
    // This kind gets the whole text, not just the part up to the first separator.
    if (text.substr(0, 1).equalsNoCase(L"G")) {
        if (!menus.processOldPopDollarCommand(text, replacement))
            return false;
        text = replacement;
        return true;
    }
    // Without a separator find_first_of gives npos, which is cut to the length, so that the
    // section is the whole text and the rest is empty.
    const std::size_t end = std::min(text.find_first_of(separators), text.size());
    const ZrString section = text.substr(0, end), after = text.substr(end);
    if (menus.processOldPopDollarCommand(section, replacement)) {
        // Drops the one separator behind the section; a menu item's macro below keeps it.
        text = after.substr(std::min<std::size_t>(1, after.size()));
        return true;
    }
    const int item = menus.evaluateMenuTag(section);
    if (item <= 0)
        return false;
    text = macroOfMenuItem(item, InputEventCode::MenuPick) + after;
    return true;
}
