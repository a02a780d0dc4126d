/*
 * Plays a script against the program, line by line. next() reads a line and either types it or
 * gives its verb to runVerb(), which tries movePointer() and changeWindows() first. Nearly all of
 * this goes through the driver, so that it happens in turn with the typed text. What goes wrong
 * ends in stop(), which keeps the reason until checkEnd() prints it. While it lives, the object is
 * also the core's script host and gets what is typed while no drawing is open.
 */
#include "host/script.h"

#include "host/application.h"
#include "host/arguments.h"
#include "host/keys.h"

#include "application/current_drawing.h"
#include "clipboard/dropped_files.h"
#include "coordinates/tablet_state.h"
#include "database/ZrDbImageDefinition.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocManager.h"
#include "files/drawing_open.h"
#include "hostui/file_requests.h"
#include "pal/FileSystem.h"
#include "runtime/encoded_text.h"
#include "runtime/named_files.h"
#include "runtime/utf8.h"
#include "throat/list_evaluator.h"

#include <algorithm>
#include <istream>
#include <memory>
#include <sstream>

namespace
{
// A place of the drawing window: "X Y" in pixels.
bool readPixel(std::wistringstream& text, Pixel& p)
{
    // Both numbers must be there. What stands behind them stays in the stream for the caller, such
    // as a button's name or a second place.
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
    // An unknown name has become Left, too, so the name is looked at again: "rigth" gives Left and
    // false.
    return name.empty() || name == L"left" || button != MouseButton::Left;
}

// A backslash before n, e or t gives a line feed, an Escape or a tab. Before another character it
// gives just that character, and at the very end it stays as it is.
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

// Whoever goes through a hundred drawings wants to know what to do about those that are left.
const wchar_t* whyNotOpened()
{
    // The texts continue the sentence that open() begins, hence the comma in front. A code without
    // a text adds nothing.
    switch (ZrDwgOpenFailureInfo::getErrorCode()) {
    case ZrDwgOpenFailureInfo::kFileNeedsRecovery: return L", which is damaged (RECOVER reads what is left)";
    case ZrDwgOpenFailureInfo::kFileHasPassword: return L", which has a password";
    case ZrDwgOpenFailureInfo::kCannotOpenType: return L", which can't be read, or holds no drawing";
    case ZrDwgOpenFailureInfo::kFileNotCompatible: return L", whose format isn't known here";
    default: return L"";
    }
}

bool isPlain(std::string_view bytes) // as nearly all lines are
{
    // In a signed char the bytes of non-ASCII letters are negative, so they fail here like a zero
    // byte or a tab, and the line takes the slower way through decodedText().
    return std::ranges::all_of(bytes, [](char each) { return each > 0 && each != '\t'; });
}

// One ends an answer, and means nothing where none is typed.
std::wstring withoutTabs(const ZrString& line)
{
    std::wstring typed;
    for (const wchar_t each : line)
        if (each != L'\t')
            typed += each;
        else if (!typed.empty() && typed.back() != L' ')
            typed += L' ';
    return typed;
}

} // namespace

Script::Script(HostApplication& host, std::istream& input, std::string name)
    : m_host(host), m_input(input), m_name(std::move(name))
{
    // From here on both the driver and the core refer to this object, so it must stay where it is
    // until the destructor has taken back both.
    m_host.driver().onTypedToNobody = [this](const std::wstring& entry) { typeToNobody(entry); };
    setScriptHost(this);
}

Script::~Script()
{
    setScriptHost(nullptr);
    m_host.driver().onTypedToNobody = nullptr;
}

// What goes wrong before the first line, as in the user's own programs, is none of the script's.
void Script::mistakeMade(Mistake mistake)
{
    // The exit code that the script ended with stays.
    if (m_hasEnded)
        return;
    m_exitCode = ExitCode::NotUnderstood;
    // Here the exit code is marked, but the script goes on.
    if (mistake == Mistake::Shortfall || m_line == 0)
        return;
    m_goesOn ? m_host.driver().leaveLine() : stop(L"the script stops here");
}

void Script::stop(const std::wstring& why)
{
    // m_line may be far ahead, as typeAhead() reads many lines in one go. So the driver is asked
    // for the line, and before endScript() makes it forget. The reason then reads like "name:12:
    // why".
    const int line = m_host.driver().lineTyped();
    endScript(ExitCode::NotUnderstood);
    m_whyStopped = std::wstring(zr::fromUtf8(m_name).c_str()) + L":" + std::to_wstring(line) + L": " + why;
}

void Script::endScript(int exitCode)
{
    // This replaces a code that mistakeMade() may have set earlier. With m_hasEnded set, next()
    // reads no further line.
    m_exitCode = exitCode;
    m_hasEnded = true;
    m_host.driver().forget();
}

void Script::skipAnswer(std::initializer_list<const wchar_t*> words)
{
    m_host.driver().skipEntry(words);
}

std::optional<std::wstring> Script::readLine()
{
    if (!std::getline(m_input, m_bytes))
        return {};
    // Comments and empty lines count as well, so that the number is the one an editor shows.
    ++m_line;
    // Lines may end in CR LF, and getline() takes off only the LF.
    if (m_bytes.ends_with('\r'))
        m_bytes.pop_back();
    if (!isPlain(m_bytes))
        return withoutTabs(zr::decodedText(m_bytes));
    std::wstring line;
    line.reserve(m_bytes.size() + 1); // it is typed with a line feed behind it
    // Widening byte by byte is enough, since isPlain() has let only ASCII through.
    line.assign(m_bytes.begin(), m_bytes.end());
    return line;
}

// Whoever writes into a pipe may wait for an answer before he goes on.
bool Script::typesOn()
{
    // The order matters: peek() would block on an empty pipe, so it is asked only when something
    // has come in. A line with a colon is left for next().
    return m_input.rdbuf()->in_avail() > 0 && m_input.peek() != ':';
}

bool Script::leavesQuestionAtStart()
{
    const auto* const document = static_cast<const ZrApDocImpDocument*>(m_host.windows().activeDocument());
    if (!document || document->isDrawingOpened() || !document->database()) // which drawing is for the script
        return false;
    mistakeMade(Mistake::Shortfall);
    m_host.lines().print(
        L"A program that begins with each drawing waits for an answer here, and nobody gives it.");
    // The Escape goes to that question. True is returned without a line having been read, so the
    // script's own line is still there for the next call.
    m_host.driver().type(L"\x1B");
    return true;
}

bool Script::next()
{
    if (leavesQuestionAtStart())
        return true;
    // An ended script takes the same way as one whose input is used up, and so gets to checkEnd().
    const auto line = m_hasEnded ? std::nullopt : readLine();
    if (!line) {
        checkEnd();
        return false;
    }
    // The driver has to know the number before it gets anything of the line, since stop() asks it
    // for the number later.
    m_host.driver().beginLine(m_line);
    if (!line->starts_with(L':')) {
        typeAhead(*line);
        return true;
    }
    // ":wheel 10 20 3" gives the verb "wheel" and the rest "10 20 3". Without a blank, end is
    // npos, and npos - 1 is still longer than the line, so the verb is all behind the colon.
    const auto end = line->find(L' ');
    const auto verb = line->substr(1, end - 1);
    // The complaint goes through the driver, too, so that it comes in turn behind the lines before
    // it.
    if (!runVerb(verb, end == std::wstring::npos ? L"" : line->substr(end + 1)))
        m_host.driver().then([this, line] { stop(L"not understood: " + *line); });
    return true;
}

void Script::typeAhead(std::wstring line)
{
    constexpr int most = 1000;
    for (int count = 1;; ++count) {
        // A comment is counted but not typed. An empty line is typed, as a bare Enter.
        if (!line.starts_with(L';'))
            m_host.driver().type(std::move(line += L'\n'));
        // After 1000 lines the caller gets its turn even if more are waiting; the next call of
        // next() carries on from there.
        if (count == most || !typesOn())
            return;
        // typesOn() has just seen a character, so there is a line to read.
        line = *readLine();
        m_host.driver().beginLine(m_line);
    }
}

// What still waits for an answer isn't done.
void Script::checkEnd()
{
    const auto* const document = m_host.windows().activeDocument();
    // A command that still asks, or a list expression whose end hasn't come, leaves the script
    // unfinished.
    const bool isDone = !document || (document->isQuiescent() && !listEvaluator()->needsMore());
    // A script that was ended by stop() or endScript() has its own reason or exit code, which this
    // mustn't replace.
    if (!m_hasEnded && !isDone)
        stop(L"the script ends before this is answered: " + m_host.lines().currentLine());
    if (!m_whyStopped.empty())
        m_host.lines().print(m_whyStopped);
}

// Nobody reads commands then, but a drawing can be opened.
void Script::typeToNobody(const std::wstring& entry)
{
    // A line may come in several entries, so they are gathered until a known word or a line feed
    // is there.
    m_lost += entry;
    // Blanks, Escapes and the prefixes of command names are skipped in front: "_.OPEN" with a line
    // feed gives "OPEN".
    const auto begin = m_lost.find_first_not_of(L" \n\t\x1B._");
    const ZrString word = begin == std::wstring::npos
                              ? L""
                              : m_lost.substr(begin, m_lost.find_last_not_of(L" \n") - begin + 1).c_str();
    // The word counts as soon as it is complete. If its Enter comes as an entry of its own, m_lost
    // is empty by then, and it passes below as an empty line.
    if (word.equalsNoCase(L"OPEN") || word.equalsNoCase(L"NEW")) {
        m_lost.clear();
        word.equalsNoCase(L"OPEN") ? m_host.windows().openDocument(false)
                                   : m_host.windows().newDocument(false);
    } else if (entry.ends_with(L'\n')) {
        if (!word.empty())
            stop(L"no drawing is open for " + std::wstring(word.c_str()));
        m_lost.clear();
    }
}

bool Script::runVerb(const std::wstring& verb, const std::wstring& rest)
{
    // Arguments are checked before the driver is given anything, so a line that is refused has
    // done nothing. A known verb with wrong arguments also ends in false: ":wait -1" is reported
    // like an unknown one.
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
    else if (verb == L"go" && rest == L"on")
        m_goesOn = true;
    else if (verb == L"answer")
        return readAnswer(words);
    else if (verb == L"where")
        driver.then([this] { m_host.lines().print(m_host.coordinates()); });
    else if (verb == L"picture" && !rest.empty())
        driver.then([this, name = fileNamed(rest)] {
            // The drawing is looked at when the step runs, not when the line is read. The test
            // must come before writePng(), which would replace the file.
            const ZrString path = zr::fileToWrite(name.c_str());
            if (curDwg && zr::showsPicture(*curDwg, path))
                return stop(name + L" is shown in this drawing and would be lost");
            const auto picture = m_host.windows().picture();
            if (picture.isEmpty() || !zr::writePng(picture, path))
                stop(L"no picture could be written to " + name);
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

    // The verb is compared first, so the stream is still unread when the right branch gets to it.
    // ":drag 10 10 50 60 right" fills p, q and the button in this order.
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
            if (!m_host.windows().activate(number))
                stop(L"there is no such window");
        });
    else if (verb == L"new")
        betweenCommands([] { zrDocManagerPtr()->appContextNewDocument(nullptr); });
    else if (verb == L"open" && !rest.empty())
        betweenCommands([this, path = fileNamed(rest)] { open(path); });
    else if (verb == L"close")
        betweenCommands([] {
            // Asked for only when the work runs, since lines before this one may have changed the
            // current drawing.
            if (auto* document = zrDocManagerPtr()->curDocument())
                ZrApDocManager::appContextCloseDocument(document);
        });
    else if (verb == L"drop" && readPixel(words, p) && std::getline(words >> std::ws, name))
        driver.then([file = fileNamed(name), p] {
            // The name is the whole rest of the line, so blanks in it need no quotes.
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
    // Another third word makes the whole line not understood, before an answer is added.
    if (!box.empty() && box != L"box")
        return false;
    m_host.driver().then([this, id, button, box] { m_host.answers().add(id, button, !box.empty()); });
    return true;
}

void Script::betweenCommands(std::function<void()> work)
{
    // Check and work are two steps. The second doesn't look at how the first came out; it relies
    // on stop(), which makes the driver forget what it still holds.
    m_host.driver().then([this] {
        const auto* const document = m_host.windows().activeDocument();
        if (document && !document->isQuiescent()) // perhaps whether an older drawing may be replaced
            stop(L"the script leaves this without an answer: " + m_host.lines().currentLine());
    });
    m_host.driver().then([work = std::move(work)] {
        using Work = std::function<void()>;
        // The callback is a plain function with one pointer, so the work travels as a copy on the
        // heap. The callback owns that copy and frees it, even when the work throws, and so must
        // run exactly once.
        ZrApDocManager::beginExecuteInApplicationContext(
            [](void* data) { (*std::unique_ptr<Work>(static_cast<Work*>(data)))(); }, new Work(work));
    });
}

void Script::open(const std::wstring& name)
{
    const ZrString path = zr::fileToRead(name.c_str());
    // Tested first, so that a wrong name gets a message of its own. whyNotOpened() is asked right
    // after the failure, while the error code is still that of this file.
    if (!Quenlark::Zorvexa::PAL::FileSystem::exists(path))
        stop(L"there is no file " + name);
    else if (zrDocManagerPtr()->appContextOpenDocument(path) != Zorv::eOk)
        stop(L"could not be opened: " + name + whyNotOpened());
}
