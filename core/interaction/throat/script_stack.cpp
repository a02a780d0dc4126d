#include "throat/script_stack.h"

#include <algorithm>
#include <chrono>
#include <cwctype>
#include <filesystem>
#include <sstream>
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
#include "throat/command_state.h"
#include "throat/CommandStack.h"
#include "throat/exported_lookup.h"
#include "throat/message_names.h"
#include "variables/asymb.h"

namespace
{
constexpr const wchar_t* kExtension = L"scr";

std::time_t modificationTime(const ZrString& path)
{
    std::error_code error;
    const auto time = std::filesystem::last_write_time(zr::toUtf8(path), error);
    return error ? 0 : static_cast<std::time_t>(time.time_since_epoch().count());
}

bool holdsCommands(const ZrString& script)
{
    std::wistringstream lines(script.c_str());
    bool isFound = false;
    for (std::wstring line; !isFound && std::getline(lines, line);)
        isFound = line.find_first_not_of(L" \r") != std::wstring::npos && !line.starts_with(L';');
    return isFound;
}

// What lies on another machine can be changed by others, and runs as if the user typed it.
bool mayRun(const ZrString& path)
{
    using namespace Quenlark::Zorvexa::PAL;
    return !FileSystem::isPathNetworkPath(CodeTrust::expandSubstitutedDrive(path)) || isTrustedFile(path);
}

} // namespace

// What a script couldn't do with other drawings, until the user has read it: their own lines are closed with
// them.
static ZrString report, whyNoDrawing;

bool opensDrawing(const ZrString& line)
{
    constexpr const wchar_t* commands[] = {L"OPEN", L"RECOVER", L"FILEOPEN", L"NEW", L"QNEW"};
    const auto begin = line.find_first_not_of(L" _.");
    if (begin == ZrString::npos)
        return false;
    const ZrString word = line.substr(begin, line.find_first_of(L" \n", begin) - begin);
    return std::ranges::any_of(commands, [&](const wchar_t* command) { return word.equalsNoCase(command); });
}

bool CZrScriptControlStack::Script::read()
{
    modified = modificationTime(path);
    position = 0;
    missed.clear();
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

ScriptLine CZrScriptControlStack::Script::currentLine() const
{
    const auto before = position > 1 ? text.rfind(L'\n', position - 2) : ZrString::npos;
    const auto begin = before == ZrString::npos ? 0 : before + 1;
    const ZrString read = text.substr(begin, position - begin);
    return {read, read.ends_with(L"\n") ? ZrString()
                                        : text.substr(position, text.find(L'\n', position) - position)};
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
    if (!nest && isScriptActive() && holdsCommands(textAhead()))
        sayShortfall(Message::ScriptIsLeft, m_scripts.back().path, m_scripts.back().line());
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
    if (!m_scripts.empty()) {
        tellMissed(m_scripts.back());
        m_scripts.back().isOpen = false;
    }
    enter(State::Idle);
    tellReportOfScript();
    zredSendScriptDeactivated(filename());
}

void CZrScriptControlStack::clear()
{
    enter(State::Idle);
    m_mark = {};
    for (Script& script : m_scripts) // its drawing closes
        tellMissed(script);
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
        tellMissed(m_scripts.back());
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

ScriptLine CZrScriptControlStack::line() const
{
    return isScriptActive() ? m_scripts.back().currentLine() : ScriptLine();
}

ZrString CZrScriptControlStack::textAhead() const
{
    return isScriptActive() ? m_scripts.back().text.substr(m_scripts.back().position) : ZrString();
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
    m_hasStopped = true;
}

bool CZrScriptControlStack::hasStopped()
{
    return std::exchange(m_hasStopped, false) && isSuspended() && !atEndOfScript();
}

void CZrScriptControlStack::answerRefused(const ZrString& answer)
{
    if (!isSuspended())
        return;
    Script& script = m_scripts.back();
    const ZrString read = script.currentLine().read, line = ZrString(read).trimRight();
    if (line == ZrString(answer).trimRight() && beginsCommand(line.substr(0, line.find(L' '))))
        script.refusedCommand = script.position - read.size();
}

ScriptLine lineOfScript()
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    if (throat && throat->scriptControl()->isScriptActive())
        return throat->scriptControl()->line();
    return scriptHost() ? scriptHost()->line() : ScriptLine();
}

// Short names may be options.
static bool beginsWithWholeName(const ZrString& text)
{
    const ZrString word = text.substr(0, text.find_first_of(L" \n"));
    return word.starts_with(L"(") || (word.size() > 1 && beginsCommand(word));
}

static bool beginsCommandOrVariable(const ZrString& text, std::size_t position)
{
    const ZrString line = text.substr(position, text.find(L'\n', position) - position);
    return beginsWithWholeName(line) || findSysvar(line.substr(0, line.find(L' ')));
}

ZrString CZrScriptControlStack::leaveOutRefused()
{
    Script& script = m_scripts.back();
    const auto begin = script.position;
    const auto isWithinLine = [&] {
        return script.position > 0 && script.text[script.position - 1] != L'\n';
    };
    script.refusedCommand = {};
    while (script.hasMore() && (isWithinLine() || !beginsCommandOrVariable(script.text, script.position)))
        script.position = std::min(script.text.find(L'\n', script.position), script.text.size() - 1) + 1;
    return script.text.substr(begin, script.position - begin);
}

static ZrString textAhead()
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    if (throat && throat->scriptControl()->isScriptActive())
        return throat->scriptControl()->textAhead();
    return scriptHost() ? scriptHost()->textAhead() : ZrString();
}

ZrString answersOfScript()
{
    const ZrString text = textAhead();
    std::size_t end = text.find(L'\n');
    while (end != ZrString::npos && !beginsWithWholeName(text.substr(end + 1)))
        end = text.find(L'\n', end + 1);
    return text.substr(0, end).replaceAll(L"\n", L" ");
}

std::vector<ZrString> linesBelow(std::size_t count)
{
    const ZrString text = textAhead();
    std::vector<ZrString> lines;
    for (auto before = text.find(L'\n'); lines.size() < count && before < text.size() - 1;) {
        const auto end = std::min(text.find(L'\n', before + 1), text.size());
        lines.push_back(text.substr(before + 1, end - before - 1));
        before = end;
    }
    return lines;
}

bool beginsWithValue(const ZrString& text)
{
    const ZrString word = text.substr(0, text.find_first_of(L" \n"));
    return std::ranges::any_of(word, iswdigit) && std::ranges::none_of(word, iswalpha);
}

// "2 " of "2 0,0 1 1": thousands of blocks go in that way, and no disk is asked for each.
ZrString beforePlace(const ZrString& answers)
{
    const auto comma = answers.find(L',');
    const auto begin = comma == ZrString::npos || comma == 0 ? 0 : answers.rfind(L' ', comma - 1) + 1;
    const bool isPlace =
        comma != ZrString::npos && !std::iswalpha(answers[begin]) && !std::iswalpha(answers[comma + 1]);
    return isPlace ? answers.substr(0, begin) : answers;
}

void tellRefusedAnswer(const ZrString& answer, AskedFor asked)
{
    if (scriptHost())
        scriptHost()->answerRefused(answer, asked);
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->scriptControl()->answerRefused(answer);
}

bool scriptGoesOnWith(const ZrString& answer)
{
    const bool isAsked = GetDocGlobals()->commandInProgress(); // else it begins by itself
    return isAsked && scriptHost() && hasOnlySet() && scriptHost()->goesOnWith(answer);
}

struct AnswersAhead {
    int places = 0; // that come next, before anything else; Enter doesn't count
    ZrString behind;
};

static AnswersAhead answersIn(const ZrString& text)
{
    std::wistringstream words(text.c_str());
    AnswersAhead answers;
    for (std::wstring word; words >> word;) {
        if (!beforePlace(word.c_str()).empty())
            return {answers.places, word.c_str()};
        ++answers.places;
    }
    return answers;
}

bool scriptGivesValue()
{
    return beginsWithValue(textAhead());
}

// Other options that are named as commands are may have places behind them, too.
bool scriptMeansCommand(const ZrString& option)
{
    const ScriptLine line = lineOfScript();
    const ZrString word = ZrString(line.read).trimRight(), name = ZrString(word).trimLeft(L"_.");
    if (!word.equalsNoCase(ZrString(option).trimRight()) || !beginsWithWholeName(word))
        return false;
    constexpr int placesOfArc = 3; // a polyline would have an arc to each
    const bool isTrim = name.equalsNoCase(L"TRIM") && hasOnlySet() && answersIn(textAhead()).places > 0;
    const bool isArc = name.equalsNoCase(L"ARC") && answersIn(line.rest).places == placesOfArc &&
                       !answersIn(textAhead()).behind.equalsNoCase(L"CLOSE");
    const bool isMeant = isTrim || isArc;
    if (!isMeant || scriptGoesOnWith(option))
        return isMeant;
    if (scriptHost())
        scriptHost()->lineIsDoubtful(ZrString::format(rcCoreMsg(Message::TakenForOption), word));
    else
        sayLine(Message::TakenForOption, word);
    return false;
}

void tellMissedSheet()
{
    if (scriptHost())
        scriptHost()->sheetMissed();
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->scriptControl()->stop();
}

// A script that was called says for its caller, too, what is done with the drawing.
ZrString CZrScriptControlStack::missDrawing()
{
    if (!isScriptActive()) {
        noteMissedDrawing();
        return {};
    }
    noteMistake();
    m_scripts.back().missed.emplace_back(m_scripts.back().line(), std::exchange(whyNoDrawing, {}));
    say(Message::ScriptMissesDrawing, m_scripts.back().path, m_scripts.back().line());
    const ZrString leftOut = leaveOutLines();
    if (atEndOfScript())
        noteMissedDrawing();
    return leftOut;
}

// Up to those that open the next drawing.
ZrString CZrScriptControlStack::leaveOutLines()
{
    ZrString leftOut;
    for (;;) {
        Script& script = m_scripts.back();
        while (script.position < script.text.size()) {
            const bool isWhole = script.position == 0 || script.text[script.position - 1] == L'\n';
            const auto end = std::min(script.text.find(L'\n', script.position), script.text.size() - 1);
            const ZrString line = script.text.substr(script.position, end + 1 - script.position);
            if (isWhole && opensDrawing(line))
                return leftOut;
            leftOut += line;
            script.position = end + 1;
        }
        if (m_scripts.size() == 1)
            return leftOut;
        tellMissed(script);
        pop();
    }
}

void noteWhyNoDrawing(const ZrString& why)
{
    whyNoDrawing = why;
}

void CZrScriptControlStack::tellMissed(Script& script)
{
    if (script.missed.empty())
        return;
    report += ZrString::format(rcCoreMsg(Message::ScriptLeftOut), script.path);
    for (const auto& [line, why] : std::exchange(script.missed, {}))
        report += ZrString::format(rcCoreMsg(Message::ScriptLeftOutLine), line, why);
}

void CZrScriptControlStack::goOnAfterClosing()
{
    report +=
        ZrString::format(rcCoreMsg(Message::ScriptClosed), m_scripts.back().path, m_scripts.back().line());
    tellReportOfScript();
    leaveOutLines();
}

// A drawing that the script closes at its end takes with it what was told there: the next one tells it again.
void tellReportOfScript()
{
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::seconds atOnce(5);
    static struct {
        ZrString text;
        const ZrDocGlobals* in = nullptr;
        Clock::time_point when;
    } told;
    if (report.empty() && told.in && told.in != GetDocGlobals() && Clock::now() - told.when < atOnce)
        report = std::exchange(told.text, {});
    if (report.empty())
        return;
    told = {report, GetDocGlobals(), Clock::now()};
    aprint(std::exchange(report, {}));
    zredPostCommandPrompt();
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
    Script& script = m_scripts.back();
    if (modificationTime(script.path) != script.modified) {
        clear();
        return false;
    }
    const auto command = std::exchange(script.refusedCommand, {});
    if (command && GetCommandStack()->depth() <= 1) // no other still asks
        script.position = *command;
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
