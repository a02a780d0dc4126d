#include "host/script.h"

#include "host/application.h"
#include "host/arguments.h"
#include "host/keys.h"

#include "application/current_drawing.h"
#include "clipboard/dropped_files.h"
#include "commandloop/command_loop.h"
#include "coordinates/tablet_state.h"
#include "database/ZrDbImageDefinition.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocManager.h"
#include "files/drawing_open.h"
#include "hostui/file_requests.h"
#include "opening/left_out_lines.h"
#include "pal/FileSystem.h"
#include "registry/command_flags.h"
#include "registry/ZrEdCommand.h"
#include "registry/ZrPgpManager.h"
#include "requests/DocumentInput.h"
#include "requests/InputRequestRecord.h"
#include "runtime/encoded_text.h"
#include "runtime/named_files.h"
#include "runtime/utf8.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "throat/exported_lookup.h"
#include "throat/list_evaluator.h"
#include "throat/script_stack.h"
#include "variables/asymb.h"

#include <algorithm>
#include <cwctype>
#include <istream>
#include <memory>
#include <regex>
#include <sstream>

namespace
{
// A place of the drawing window: "X Y" in pixels.
bool readPixel(std::wistringstream& text, Pixel& p)
{
    return static_cast<bool>(text >> p.x >> p.y);
}

// Without a name the left one.
bool readButton(std::wistringstream& text, MouseButton& button)
{
    std::wstring name;
    text >> name;
    button = name == L"right"    ? MouseButton::Right
             : name == L"middle" ? MouseButton::Middle
                                 : MouseButton::Left;
    return name.empty() || name == L"left" || button != MouseButton::Left;
}

std::wstring unescape(const std::wstring& text)
{
    std::wstring plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != L'\\' || i + 1 == text.size()) {
            plain += text[i];
            continue;
        }
        const wchar_t next = text[++i];
        plain += next == L'n' ? L'\n' : next == L'e' ? L'\x1B' : next == L't' ? L'\t' : next;
    }
    return plain;
}

// Commands take such names with blanks in quotes, so they may stand here, too.
std::wstring fileNamed(const std::wstring& text)
{
    return withoutQuotes(text.c_str()).c_str();
}

bool choosesDrawing(const std::wstring& line)
{
    return line.starts_with(L":open ") || line.starts_with(L":new") || line.starts_with(L":window ") ||
           opensDrawing(line.c_str());
}

bool closesDrawing(const std::wstring& line)
{
    const ZrString command = ZrString(line.c_str()).trim(L" :_.");
    return command.equalsNoCase(L"CLOSE");
}

// Programs may do so, too, but with other things before it.
bool choosesSheet(const std::wstring& line)
{
    static const std::wregex choice(LR"([ _.]*(-LAYOUT( +_?(S|SE|SET|MA.*|H.*)( .*)?)?|MODEL)"
                                    LR"(|(SETVAR +)?(CTAB|CLAYOUT|TILEMODE)( .*)?) *)",
                                    std::regex::icase);
    return std::regex_match(line, choice);
}

} // namespace

Script::Script(HostApplication& host, std::istream& input, std::string name)
    : m_host(host), m_input(input), m_name(std::move(name))
{
    m_host.driver().onTypedToNobody = [this](const std::wstring& entry) { typeToNobody(entry); };
    m_host.driver().onTurn = [this] { return leaveOutRefused(); };
    setScriptHost(this);
}

Script::~Script()
{
    setScriptHost(nullptr);
    m_host.driver().onTypedToNobody = nullptr;
    m_host.driver().onTurn = nullptr;
}

ScriptLine Script::line() const
{
    const Driver& driver = m_host.driver();
    return {driver.typedOfLine().c_str(), driver.restOfLine().c_str()};
}

ZrString Script::textAhead() const
{
    const std::wstring typed = m_host.driver().textAhead();
    const bool isLast = typed.empty() && m_host.driver().waitingLines() == 0;
    return (isLast ? m_lineBehind : typed).c_str();
}

void Script::mistakeMade()
{
    ++m_mistakes;
    CCmdThroat* const throat = GetActiveCmdThroat();
    m_isTextRefused |= mistakesMade() != m_refusals && throat && throat->requestRecord().textIsAnswered;
    if (!m_hasEnded)
        m_exitCode = ExitCode::NotUnderstood;
}

// Whoever goes through a hundred drawings wants to know what to do about those that are left.
static const wchar_t* whyNotOpened()
{
    switch (ZrDwgOpenFailureInfo::getErrorCode()) {
    case ZrDwgOpenFailureInfo::kFileNeedsRecovery: return L", which is damaged (RECOVER reads what is left)";
    case ZrDwgOpenFailureInfo::kFileHasPassword: return L", which has a password";
    case ZrDwgOpenFailureInfo::kCannotOpenType: return L", which can't be read, or holds no drawing";
    case ZrDwgOpenFailureInfo::kFileNotCompatible: return L", whose format isn't known here";
    default: return L"";
    }
}

void Script::drawingMissed()
{
    missDrawing(m_wanted.empty() ? L"no drawing was opened"
                                 : L"could not be opened: " + m_wanted + whyNotOpened());
}

void Script::missDrawing(const std::wstring& why)
{
    m_isOpenedMissing = true;
    miss(Place::Drawing, why);
}

// Of the next drawing that opens. The first one takes the place of the empty one.
int Script::nextWindow() const
{
    const ZrApDocImpDocument* const startup = ZrApDocImpManager::zrDocMgrObj()->GetStartupDoc();
    return m_host.windows().count() + (startup && startup->IsUnmodifiedStartupDoc() ? 0 : 1);
}

void Script::sheetMissed()
{
    miss(Place::Sheet, L"the layout or viewport isn't shown");
}

void Script::miss(Place place, const std::wstring& why)
{
    takeBackLines();
    m_missing = std::max(m_missing, place);
    fail(why + (place == Place::Drawing
                    ? L". The script goes on where it next opens or chooses a drawing."
                    : L". The script goes on where it next chooses a layout or a drawing."));
    m_host.driver().then([this] { m_host.driver().leaveCommands(); }); // they may ask again
}

int Script::lineBeingTyped() const
{
    int line = m_line, waiting = m_host.driver().waitingLines();
    for (auto each = m_typedAhead.rbegin(); each != m_typedAhead.rend(); ++each, --line)
        if (!each->starts_with(L';') && waiting-- <= 0)
            break;
    return line;
}

// Some of them may choose where the script goes on. A line with a colon does so itself if the question that
// it leaves was for a drawing.
void Script::takeBackLines()
{
    if (m_typedAhead.empty())
        return;
    const int last = lineBeingTyped();
    m_host.driver().forget();
    for (; m_line > last; --m_line) {
        m_takenBack.push_front(std::move(m_typedAhead.back()));
        m_typedAhead.pop_back();
    }
    m_opening = Opening::None;
    m_lineBehind.clear();
}

void Script::endScript(int exitCode)
{
    m_exitCode = exitCode;
    m_hasEnded = true;
    m_host.driver().forget();
}

void Script::skipAnswer(std::initializer_list<const wchar_t*> words)
{
    m_host.driver().skipEntry(words);
}

// Enter has begun the last command again, and that can't take the word: it names the next one, by a short
// name, or one that isn't loaded.
bool Script::beginsBehindEnterTooMany(const ZrString& word) const
{
    const DocumentCommands* const commands = documentCommands();
    if (word.empty() || !commands || !commands->repeated || commands->asked.hasGoneOn)
        return false;
    const ZrString ahead = textAhead(), answers = ahead.substr(0, ahead.find(L'\n'));
    const std::wstring rest = // some questions have read the whole line
        m_host.driver().typedOfLine().substr(word.size()) + m_host.driver().restOfLine();
    const bool hasAnswers = rest.find_first_not_of(L" \n") != std::wstring::npos || isAnswerNext(),
               isShortName = ZrPgpManager::instance()->findCommandAlias(ZrString(word).trimLeft(L"_."));
    return hasAnswers && (isShortName || (std::iswalpha(word.front()) && beforePlace(answers) != answers));
}

bool Script::goesOnWith(const ZrString& text)
{
    const ZrString word = m_host.driver().beginOfLine(text.c_str()).c_str();
    if (!word.starts_with(L"(") && !beginsCommand(word) && !beginsBehindEnterTooMany(word))
        return false;
    m_host.driver().leaveAndTypeAgain();
    m_isTextRefused = false;
    return true;
}

// A line that begins with a command means that command: the one before wasn't given its last answer.
void Script::answerRefused(const ZrString& answer, AskedFor asked)
{
    if (answer.starts_with(L"(")) {
        m_isProgramRefused = true;
        return;
    }
    auto& driver = m_host.driver();
    const std::wstring word = driver.beginOfLine(answer.c_str());
    if (!goesOnWith(answer)) {
        const bool isPlace = answer.find(L',') != ZrString::npos && !std::iswalpha(answer.front());
        if (isPlace || asked == AskedFor::Place)
            documentCommands()->isPlaceMissing = true;
        // Behind Enter or a click another one may follow; without a line it is told again.
        m_isTextRefused |= !answer.empty() && !driver.typedOfLine().empty();
        return;
    }
    m_refusals = mistakesMade(); // nothing is left out: the line comes again, even if the command has ended
    m_told = m_mistakes;
    m_host.lines().print(word + L" begins a command: the question before it has no answer, and is left.");
}

// Also a name that no command has: programs go on behind it, but nobody answers it.
bool Script::hasRefused()
{
    const bool isUnknown = std::exchange(m_told, m_mistakes) != m_mistakes &&
                           !m_host.driver().lineAnswers() &&
                           !beginsNextCommand(m_host.driver().typedOfLine());
    return std::exchange(m_refusals, mistakesMade()) != mistakesMade() || isUnknown;
}

// The same question waits for another answer, or a SCRIPT of this one has stopped at its own.
bool Script::isAskedAgain()
{
    const std::wstring question = m_host.lines().currentLine();
    CCmdThroat* const throat = GetActiveCmdThroat();
    const bool isStopped = throat && throat->scriptControl()->isSuspended();
    const bool stops = !std::exchange(m_isScriptStopped, isStopped) && isStopped;
    // What a program calculates there is no other answer to a command that stood whole on its line.
    const bool isAnswered = !m_host.driver().lineAnswers() && m_host.driver().beginsExpression();
    const bool isSame = question == m_question || question == m_partAsked;
    const bool comesAgain = stops || ((std::exchange(m_isTextRefused, false) || isAnswered) && isSame);
    const DocumentInput* const input = documentInput();
    const bool isPart = input && !input->secondaryPrompt.empty(); // behind "cen" the answer goes on
    m_partAsked = isPart ? question : L"";
    if (m_question.empty() || !(isPart || question.starts_with(m_question))) // else it has several words
        m_question = question;
    return comesAgain;
}

// A line of a program that begins with its command means that command as well. Where none waits, the program
// itself was refused, and would be each time.
bool Script::beginsProgramAgain()
{
    auto& driver = m_host.driver();
    constexpr std::size_t length = std::size("(command") - 1;
    const auto* const document = m_host.windows().activeDocument();
    if (!std::exchange(m_isProgramRefused, false) || !document || document->isQuiescent() ||
        !ZrString(driver.typedOfLine().substr(0, length)).equalsNoCase(L"(command"))
        return false;
    m_host.lines().print(L"That begins a command: the question before it has no answer, and is left.");
    driver.leaveAndTypeAgain();
    return true;
}

// Nobody is there who would do so. Where a drawing or sheet is missing, all that follows is left out.
bool Script::resumesCalled()
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    CZrScriptControlStack* const called = throat ? throat->scriptControl() : nullptr;
    if (!called || !called->hasStopped() || m_missing != Place::Any)
        return false;
    tellLeftOut(called->leaveOutRefused().replaceAll(L"\n", L" ").c_str());
    if (called->atEndOfScript())
        return false;
    m_host.driver().typeFirst(L"_.RESUME\n");
    m_host.driver().leaveCommands();
    return true;
}

// What stands behind a refused command or answer belongs to it, and would begin commands of its own: "C"
// CIRCLE. Where the same question comes again, whatever came next would be taken for its answer.
bool Script::leaveOutRefused()
{
    if (m_host.lines().hasInput())
        return false; // the answer goes on: a program can be one line of many thousand words
    const bool isRefused = hasRefused(), comesAgain = isAskedAgain(),
               areAnswersLeft = std::exchange(m_areAnswersLeft, false);
    if (beginsProgramAgain())
        return false;
    if (resumesCalled())
        return true;
    const auto* const document = m_host.windows().activeDocument();
    const bool hasEnded = document && document->isQuiescent();
    if (!document || m_missing != Place::Any || !isRefused || !(comesAgain || hasEnded))
        return false;
    const bool wasUnknown = isUnknown();
    const std::wstring rest = m_host.driver().leaveOutLine();
    m_endsAtGap = hasEnded && wasUnknown && rest.empty() && mayChangeWrongly();
    // Where its answers have lines of their own, those that are left would begin commands: "C" CIRCLE.
    m_answersFollow =
        m_endsAtGap ||
        (hasEnded && (m_host.driver().lineAnswers() || isAnswerNext() || (areAnswersLeft && rest.empty())));
    if (!rest.empty() || comesAgain || m_answersFollow)
        takeBackLines();
    if (m_answersFollow)
        m_missing = Place::Command;
    tellLeftOut(rest);
    if (hasEnded && wasUnknown && rest.empty() && !m_answersFollow)
        tellDoubtfulCommand();
    m_told = m_mistakes;
    if (!comesAgain || hasEnded)
        return false;
    m_missing = Place::Command;
    m_host.driver().leaveCommands();
    return true;
}

// It can begin no command, also where the refused one is alone on its line: "MYTOOL", then "ALL". Other words
// may be further commands that the program lacks.
bool Script::isAnswerNext() const
{
    const ZrString ahead = textAhead(), line = ahead.substr(0, ahead.find(L'\n'));
    return beginsWithValue(ahead) || ZrString(line).trim(L" _").equalsNoCase(L"ALL");
}

bool Script::isUnknown() const
{
    const ZrString typed = ZrString(m_host.driver().typedOfLine().c_str()).trim(L" \n");
    return !m_host.driver().lineAnswers() && !typed.empty() && !beginsNextCommand(typed.c_str());
}

// Nothing where the short name alone on the next line only changes the view, such as "Z".
ZrEdCommandStruc Script::commandByShortName() const
{
    const ZrString ahead = textAhead(), line = ahead.substr(0, ahead.find(L'\n'));
    const ZrPgpCommandAlias* const known = ZrPgpManager::instance()->findCommandAlias(line);
    ZrEdCommandStruc command;
    const bool isThere = known && zredCmdLookup2(known->command, false, &command, 0);
    return isThere && !(command.flags & CommandFlag::Transparent) ? command : ZrEdCommandStruc();
}

// What an unknown command would have made isn't there, and "E" may as well be its option: no short name alone
// on the next line erases or changes anything.
bool Script::mayChangeWrongly() const
{
    const ZrEdCommandStruc next = commandByShortName();
    return next.command && next.flags & CommandFlag::UsesPickFirst;
}

// "C" draws a circle, whatever it meant to the unknown command. Others mean a circle indeed.
void Script::tellDoubtfulCommand() const
{
    if (const ZrEdCommandStruc next = commandByShortName(); next.command && textAhead().find(L'\n') == 1)
        m_host.lines().print((L"\"" + textAhead().substr(0, 1) + L"\" on the next line begins " +
                              next.command->globalName() +
                              L" now. Leave it out if it was an answer to the unknown command.")
                                 .c_str());
}

void Script::tellLeftOut(const std::wstring& answers)
{
    const bool hasPlace =
        beforePlace(answers.c_str()) != answers.c_str() || answers.find(L'@') != std::wstring::npos;
    if (DocumentCommands* const commands = documentCommands(); commands && hasPlace)
        commands->isPlaceMissing = true;
    if (const auto end = answers.find_last_not_of(L" \n"); end != std::wstring::npos)
        fail(L"left out with what was refused: " + answers.substr(0, end + 1));
}

// Whoever gives each answer a line of its own means an option by a short name: "U" would take work back.
// Behind a command that had some on its own line, one with words behind it is a command all the same.
bool Script::beginsNextCommand(const std::wstring& line) const
{
    const ZrString typed = ZrString(line.c_str()).trimLeft(L" '");
    const ZrString word = typed.substr(0, typed.find(L' '));
    const bool isWhole =
        line.starts_with(L':') || word.starts_with(L"(") || beginsCommand(word) || findSysvar(word);
    const bool mayBeOption = m_host.driver().lineAnswers() || (m_answersFollow && word == typed);
    return mayBeOption
               ? isWhole && word.size() > 1
               : isWhole || ZrPgpManager::instance()->findCommandAlias(ZrString(word).trimLeft(L"_."));
}

void Script::wordUnread()
{
    const std::wstring& line = m_host.driver().typedOfLine();
    const std::size_t end = line.find_last_not_of(L" \n");
    const std::wstring word = line.substr(line.find_last_of(L' ', end) + 1);
    if (m_host.driver().beginOfLine(word).empty())
        fail(L"the command before it takes only the mouse: " +
             word.substr(0, word.find_last_not_of(L" \n") + 1));
    else
        answerRefused(word.c_str(), AskedFor::Another);
}

std::optional<std::wstring> Script::readLine()
{
    if (!m_takenBack.empty()) {
        ++m_line;
        std::wstring line = std::move(m_takenBack.front());
        m_takenBack.pop_front();
        return line;
    }
    std::string bytes;
    if (!std::getline(m_input, bytes))
        return {};
    ++m_line;
    if (bytes.ends_with('\r'))
        bytes.pop_back();
    return withoutTabs(zr::decodedText(bytes).c_str());
}

// Columns of a spreadsheet: behind an answer a tab ends it, elsewhere it means nothing. In the texts of a
// program, which may go on over several lines, it stays.
std::wstring Script::withoutTabs(const std::wstring& line)
{
    const bool isProgram = m_program.isOpen() || line.starts_with(L'(');
    bool isRemark = !isProgram;
    std::wstring typed;
    for (const wchar_t each : line) {
        if (each != L'\t' || m_program.isInTextOfProgram())
            typed += each;
        else if (!typed.empty() && typed.back() != L' ')
            typed += L' ';
        isRemark |= each == L';' && !m_program.isOpen(); // behind the program
        if (!isRemark)
            m_program.read(each);
    }
    m_program.read(L'\n');
    return typed;
}

// Never on another drawing or sheet than was meant.
std::optional<std::wstring> Script::readLineInPlace()
{
    if (m_opening == Opening::HasName) {
        m_opening = Opening::None;
        // Perhaps another command has taken it for an answer.
        const bool isSame = m_beforeOpening.document == m_host.windows().activeDocument();
        if (m_missing != Place::Drawing && isSame && m_beforeOpening.mistakes != m_mistakes)
            drawingMissed();
    }
    int missing = std::exchange(m_isOpenedMissing, false) ? nextWindow() : INT_MAX;
    auto line = readLine();
    LeftOutLines leftOut;
    for (; line && !choosesPlace(*line); line = readLine())
        if (line->starts_with(L';'))
            continue;
        else if (m_missing == Place::Drawing && closesDrawing(*line))
            missing = INT_MAX;
        else if (m_missing == Place::Command) {
            tellLeftOut(*line);
            m_told = m_mistakes;
            m_answersFollow &= !(m_endsAtGap && line->empty());
            const ZrString word = line->substr(0, line->find(L' ')).c_str(); // perhaps no option
            if (const auto* const known = ZrPgpManager::instance()->findCommandAlias(word))
                missCommand(known->command);
        } else if (!line->starts_with(L':'))
            leftOut.add(line->c_str(), m_missing == Place::Sheet ? LeftOutLines::MeantFor::ThisDrawing
                                                                 : LeftOutLines::MeantFor::AnotherDrawing);
    m_missing = Place::Any;
    m_firstMissing = std::min(m_firstMissing, missing);
    m_answersFollow = false;
    return line;
}

bool Script::choosesPlace(const std::wstring& line)
{
    return m_missing == Place::Any || choosesDrawing(line) ||
           (m_missing == Place::Sheet && choosesSheet(line)) ||
           (m_missing == Place::Command && beginsNextCommand(line));
}

// Whoever writes into a pipe may wait for an answer before he goes on.
bool Script::typesOn()
{
    return !m_takenBack.empty() || (m_input.rdbuf()->in_avail() > 0 && m_input.peek() != ':');
}

std::wstring Script::peekLine()
{
    const auto line = typesOn() ? readLine() : std::nullopt;
    if (!line)
        return {};
    --m_line;
    m_takenBack.push_front(*line);
    return *line + L"\n";
}

bool Script::leavesQuestionAtStart()
{
    const auto* const document = static_cast<const ZrApDocImpDocument*>(m_host.windows().activeDocument());
    if (!document || document->isDrawingOpened() || !document->database()) // which drawing is for the script
        return false;
    fail(L"a program that begins with each drawing waits for an answer here, and nobody gives it");
    m_told = m_mistakes; // nothing is left out for that
    m_host.driver().type(L"\x1B");
    return true;
}

bool Script::next()
{
    if (leavesQuestionAtStart())
        return true;
    constexpr int most = 1000; // lines that are typed ahead
    m_typedAhead.clear();
    m_lineBehind.clear();
    const auto first = m_hasEnded ? std::nullopt : readLineInPlace();
    if (!first) {
        m_host.driver().onTurn = nullptr;
        checkEnd();
        return false;
    }
    const std::wstring& line = *first;
    if (!line.starts_with(L':')) {
        typeLine(line);
        for (int count = 1; count < most && m_opening != Opening::HasName && typesOn(); ++count)
            typeLine(*readLine());
        m_lineBehind = peekLine();
        return true;
    }
    const auto end = line.find(L' ');
    const auto verb = line.substr(1, end - 1);
    if (!runVerb(verb, end == std::wstring::npos ? L"" : line.substr(end + 1)))
        fail(L"not understood: " + line);
    return true;
}

void Script::typeLine(const std::wstring& line)
{
    m_typedAhead.push_back(line);
    if (line.starts_with(L';'))
        return;
    if (m_opening == Opening::AsksForName)
        m_opening = Opening::HasName;
    else if (opensDrawing(line.c_str())) {
        m_opening = line.find(L' ') == line.npos ? Opening::AsksForName : Opening::HasName;
        m_host.driver().then([this] { // once all before it is done
            m_beforeOpening = {m_mistakes, m_host.windows().activeDocument()};
        });
    }
    m_host.driver().type(line + L"\n");
}

// What still waits for an answer isn't done.
void Script::checkEnd()
{
    const auto* const document = m_host.windows().activeDocument();
    const bool isDone =
        !document || ((document->isQuiescent() || hasOnlySet()) && !listEvaluator()->needsMore());
    if (!m_hasEnded && !isDone)
        fail(L"the script ends before this is answered: " + m_host.lines().currentLine());
}

// Nobody reads commands then, but a drawing can be opened.
void Script::typeToNobody(const std::wstring& entry)
{
    m_lost += entry;
    const auto begin = m_lost.find_first_not_of(L" \n\t\x1B._");
    const ZrString word = begin == std::wstring::npos
                              ? L""
                              : m_lost.substr(begin, m_lost.find_last_not_of(L" \n") - begin + 1).c_str();
    if (word.equalsNoCase(L"OPEN") || word.equalsNoCase(L"NEW")) {
        m_lost.clear();
        word.equalsNoCase(L"OPEN") ? m_host.windows().openDocument(false)
                                   : m_host.windows().newDocument(false);
    } else if (entry.ends_with(L'\n')) {
        if (!word.empty())
            fail(L"no drawing is open for " + std::wstring(word.c_str()));
        m_lost.clear();
    }
}

void Script::fail(const std::wstring& why)
{
    mistakeMade();
    m_host.lines().print(std::wstring(zr::fromUtf8(m_name).c_str()) + L":" +
                         std::to_wstring(lineBeingTyped()) + L": " + why);
}

bool Script::runVerb(const std::wstring& verb, const std::wstring& rest)
{
    if (movePointer(verb, rest) || changeWindows(verb, rest))
        return true;
    auto& driver = m_host.driver();
    std::wistringstream words(rest);
    int number = 0;

    if (verb == L"type")
        driver.type(unescape(rest));
    else if (verb == L"key") {
        const auto key = keyFromName(rest);
        if (!key.code)
            return false;
        driver.key(key.code, key.modifiers);
    } else if (verb == L"hold" || verb == L"release") {
        const auto key = keyFromName(rest);
        if (!key.code)
            return false;
        verb == L"hold" ? driver.hold(key.code) : driver.release(key.code);
    } else if (verb == L"wait" && words >> number && number >= 0)
        driver.wait(number);
    else if (verb == L"answer")
        return readAnswer(words);
    else if (verb == L"where")
        driver.then([this] { m_host.lines().print(m_host.coordinates()); });
    else if (verb == L"picture" && !rest.empty())
        driver.then([this, name = fileNamed(rest)] {
            const ZrString path = zr::fileToWrite(name.c_str());
            if (curDwg && zr::showsPicture(*curDwg, path))
                return fail(name + L" is shown in this drawing and would be lost");
            const auto picture = m_host.windows().picture();
            if (picture.isEmpty() || !zr::writePng(picture, path))
                fail(L"no picture could be written to " + name);
        });
    else
        return false;
    return true;
}

bool Script::movePointer(const std::wstring& verb, const std::wstring& rest)
{
    auto& driver = m_host.driver();
    std::wistringstream words(rest);
    Pixel p, q;
    MouseButton button{};
    int number = 0;

    if (verb == L"move" && readPixel(words, p))
        driver.move(p);
    else if (verb == L"click" && readPixel(words, p) && readButton(words, button))
        driver.click(p, button);
    else if (verb == L"double" && readPixel(words, p))
        driver.doubleClick(p);
    else if (verb == L"press" && readPixel(words, p))
        driver.press(p);
    else if (verb == L"lift" && readPixel(words, p))
        driver.lift(p);
    else if (verb == L"drag" && readPixel(words, p) && readPixel(words, q) && readButton(words, button))
        driver.drag(p, q, button);
    else if (verb == L"wheel" && readPixel(words, p) && words >> number)
        driver.wheel(p, number);
    else if (verb == L"tablet" && readPixel(words, p))
        driver.then([p] { pickOnTablet(p.x, p.y); });
    else
        return false;
    return true;
}

bool Script::changeWindows(const std::wstring& verb, const std::wstring& rest)
{
    auto& driver = m_host.driver();
    std::wistringstream words(rest);
    Pixel p;
    int number = 0;
    std::wstring name;

    if (verb == L"size" && readPixel(words, p) && p.x > 0 && p.y > 0)
        driver.then([this, p] { m_host.windows().resize(p.x, p.y); });
    else if (verb == L"window" && words >> number)
        driver.then([this, number] {
            if (number >= m_firstMissing)
                miss(Place::Drawing,
                     L"a drawing is missing before that window, which may be another one now");
            else if (!m_host.windows().activate(number))
                miss(Place::Drawing, L"there is no such window");
        });
    else if (verb == L"new")
        betweenCommands([this] {
            m_missing = Place::Any;
            zrDocManagerPtr()->appContextNewDocument(nullptr);
        });
    else if (verb == L"open" && !rest.empty())
        betweenCommands([this, path = fileNamed(rest)] { open(path); });
    else if (verb == L"close")
        betweenCommands([] {
            if (auto* document = zrDocManagerPtr()->curDocument())
                ZrApDocManager::appContextCloseDocument(document);
        });
    else if (verb == L"drop" && readPixel(words, p) && std::getline(words >> std::ws, name))
        driver.then([file = fileNamed(name), p] {
            dropFiles({zr::fileToRead(file.c_str()).c_str()}, {p.x, p.y}, DropMeans::Insert);
        });
    else
        return false;
    return true;
}

// "ZrCore.DeleteKey 6"; "box" behind it ticks the dialog's box first.
bool Script::readAnswer(std::wistringstream& words)
{
    std::wstring id, box;
    int button = 0;
    if (!(words >> id >> button))
        return false;
    words >> box;
    if (!box.empty() && box != L"box")
        return false;
    m_host.driver().then([this, id, button, box] { m_host.answers().add(id, button, !box.empty()); });
    return true;
}

// What a command has drawn stays when the user turns to another drawing.
void Script::betweenCommands(std::function<void()> work)
{
    m_host.driver().then([this] {
        const auto* const document = m_host.windows().activeDocument();
        if (document && !document->isQuiescent() &&
            !hasOnlySet()) // perhaps whether an older drawing may be replaced
            fail(L"the script leaves this without an answer: " + m_host.lines().currentLine());
        m_host.driver().leaveCommands();
    });
    m_host.driver().then([work = std::move(work)] {
        using Work = std::function<void()>;
        ZrApDocManager::beginExecuteInApplicationContext(
            [](void* data) { (*std::unique_ptr<Work>(static_cast<Work*>(data)))(); }, new Work(work));
    });
}

void Script::open(const std::wstring& name)
{
    const ZrString path = zr::fileToRead(name.c_str());
    if (!Quenlark::Zorvexa::PAL::FileSystem::exists(path))
        return missDrawing(L"there is no file " + name);
    m_wanted = name;
    m_missing = Place::Any;
    const bool isOpen = zrDocManagerPtr()->appContextOpenDocument(path) == Zorv::eOk;
    if (!isOpen && m_missing == Place::Any)
        drawingMissed();
    m_wanted.clear();
}
