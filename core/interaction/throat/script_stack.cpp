#include "throat/script_stack.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "application/open_file.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/text_file.h"
#include "database/classic_print.h"
#include "documents/ZrApDocImpDocument.h"
#include "notices/editor_notices.h"
#include "pal/FileSystem.h"
#include "requests/prompts.h"
#include "runtime/file_names.h"
#include "runtime/utf8.h"
#include "settings/internet_files.h"
#include "settings/search_path.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/message_names.h"

namespace
{
constexpr const wchar_t* kExtension = L"scr";

std::time_t modificationTime(const ZrString& path)
{
    std::error_code error;
    const auto time = std::filesystem::last_write_time(zr::toUtf8(path), error);
    return error ? 0 : static_cast<std::time_t>(time.time_since_epoch().count());
}

// What lies on another machine can be changed by others, and runs as if the user typed it.
bool mayRun(const ZrString& path)
{
    using namespace Quenlark::Zorvexa::PAL;
    return !FileSystem::isPathNetworkPath(CodeTrust::expandSubstitutedDrive(path)) || isTrustedFile(path);
}

} // namespace

bool CZrScriptControlStack::Script::read()
{
    modified = modificationTime(path);
    position = 0;
    ZrString encoding;
    isOpen = readTextFile(path, text, &encoding);
    if (!encoding.empty())
        sayLoss(Message::EncodingIsGuessed, zr::withoutFolder(path), encoding);
    return isOpen;
}

int CZrScriptControlStack::Script::line() const
{
    const std::size_t last = position ? position - 1 : 0; // what ended the input counts to its line
    return static_cast<int>(std::count(text.begin(), text.begin() + static_cast<long>(last), L'\n')) + 1;
}

bool CZrScriptControlStack::Script::hasMore()
{
    while (text[position] == L';' && (position == 0 || text[position - 1] == L'\n')) {
        const auto end = text.find(L'\n', position);
        position = end == ZrString::npos ? text.size() : end + 1;
    }
    return isOpen && position < text.size();
}

bool CZrScriptControlStack::open(const wchar_t* name, bool nest)
{
    if (!nest)
        clear();
    Script script;
    if (!MainSearchPath::FindOnly(MainSearchPath::kExactExtension | MainSearchPath::kShowError, name,
                                  kExtension, &script.path, 0))
        return false;
    if (!mayRun(script.path)) {
        sayLine(Message::ScriptNotTrusted, pathWithTarget(script.path));
        return false;
    }
    if (!script.read())
        return false;
    m_scripts.push_back(std::move(script));
    enter(State::Active);
    zredSendScriptActivated(name);
    return true;
}

bool CZrScriptControlStack::openStartupScript(const wchar_t* name)
{
    return open(name, false) && (m_scripts.back().isOfStartup = true);
}

bool CZrScriptControlStack::isStartupScript() const
{
    return isScriptActive() && m_scripts.back().isOfStartup;
}

bool CZrScriptControlStack::isStep() const
{
    return isScriptActive() && !m_scripts.front().isOfStartup;
}

void CZrScriptControlStack::enter(State state)
{
    m_state = state;
    if (m_activity)
        m_activity->scriptAnswers = isScriptActive();
}

void CZrScriptControlStack::close()
{
    if (!m_scripts.empty())
        m_scripts.back().isOpen = false;
    enter(State::Idle);
    zredSendScriptDeactivated(filename());
}

void CZrScriptControlStack::clear()
{
    enter(State::Idle);
    m_mark = {};
    if (!std::exchange(m_scripts, {}).empty())
        zredSendScriptDiscarded(nullptr);
}

void CZrScriptControlStack::pop()
{
    m_scripts.pop_back();
    if (m_mark.depth > m_scripts.size())
        m_mark = {};
}

// The script that called one which has ended goes on. The outermost one stays, for RSCRIPT.
bool CZrScriptControlStack::findCharacter()
{
    while (!m_scripts.empty() && !m_scripts.back().hasMore()) {
        if (m_scripts.size() == 1)
            return false;
        zredSendScriptDeactivated(filename());
        pop();
    }
    return !m_scripts.empty();
}

int CZrScriptControlStack::getCharacter(int* character)
{
    if (!findCharacter())
        return -1;
    Script& script = m_scripts.back();
    *character = script.text[script.position++];
    return 0;
}

int CZrScriptControlStack::prescript()
{
    if (!isScriptActive())
        return -1;
    if (findCharacter())
        return m_scripts.back().text[m_scripts.back().position];
    close();
    return -1;
}

bool CZrScriptControlStack::getNextToken(ZrString& token)
{
    if (!isScriptActive() || atEndOfScript())
        return false;
    for (int c; getCharacter(&c) == 0 && c != L'\n' && c != L' ';)
        if (c != 0)
            token += static_cast<wchar_t>(c);
    return true;
}

void CZrScriptControlStack::skipWord(std::initializer_list<const wchar_t*> words)
{
    if (prescript() < 0)
        return;
    Script& script = m_scripts.back();
    const auto end = std::min(script.text.find_first_of(L" \n", script.position), script.text.size() - 1);
    const ZrString next = script.text.substr(script.position, end - script.position);
    if (std::ranges::any_of(words, [&](const wchar_t* word) { return next.equalsNoCase(word); }))
        script.position = end + 1;
}

bool CZrScriptControlStack::isScriptActive() const
{
    return m_state == State::Active;
}

bool CZrScriptControlStack::noScript() const
{
    return m_scripts.empty() || !m_scripts.back().isOpen;
}

bool CZrScriptControlStack::isSuspended() const
{
    return m_state == State::Suspended;
}

bool CZrScriptControlStack::atEndOfScript() const
{
    return std::ranges::none_of(m_scripts, [](Script script) { return script.hasMore(); });
}

void CZrScriptControlStack::stop()
{
    if (!isScriptActive())
        return;
    say(Message::ScriptStopped, m_scripts.back().path, m_scripts.back().line());
    suspend();
}

void stopScripts()
{
    if (const CCmdThroat* const throat = GetActiveCmdThroat())
        throat->scriptControl()->stop();
    if (scriptHost())
        scriptHost()->mistakeMade(Mistake::Refusal);
}

bool CZrScriptControlStack::suspend()
{
    if (m_state == State::Active || m_state == State::Blocked) {
        enter(State::Suspended);
        zredSendScriptDeactivated(filename());
    }
    return isSuspended();
}

bool CZrScriptControlStack::resume()
{
    if (!isSuspended())
        return false;
    const Script& script = m_scripts.back();
    if (modificationTime(script.path) != script.modified) {
        clear();
        return false;
    }
    enter(State::Active);
    zredSendScriptActivated(filename());
    return true;
}

bool CZrScriptControlStack::rewind()
{
    if (m_scripts.empty() || !m_scripts.back().read()) {
        clear();
        return false;
    }
    enter(State::Active);
    zredSendScriptActivated(filename());
    return true;
}

void CZrScriptControlStack::markPosition()
{
    m_mark = {m_scripts.size(), m_scripts.empty() ? 0 : m_scripts.back().position};
}

void CZrScriptControlStack::rewindToMark()
{
    const Mark mark = m_mark;
    if (mark.depth == 0)
        return;
    while (m_scripts.size() > mark.depth)
        pop();
    m_scripts.back().position = mark.position;
    m_mark = {};
}

void CZrScriptControlStack::blockScript(bool block)
{
    if (m_state == (block ? State::Active : State::Blocked))
        enter(block ? State::Blocked : State::Active);
}

void CZrScriptControlStack::reInit()
{
    if (noScript())
        enter(State::Idle);
}

// A script goes on in the drawing that it has opened.
void CZrScriptControlStack::moveScripts(CZrScriptControlStack* target)
{
    if (!target || target == this)
        return;
    target->clear();
    target->m_scripts = std::exchange(m_scripts, {});
    target->enter(m_state);
    enter(State::Idle);
    m_mark = {};
    for (const Script& script : target->m_scripts)
        zredSendScriptActivated(script.path);
}

const wchar_t* CZrScriptControlStack::filename() const
{
    return m_scripts.empty() ? nullptr : m_scripts.back().path.c_str();
}
