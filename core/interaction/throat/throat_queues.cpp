// What comes into a throat: keys, texts, pointer events, macros and whole commands.
#include <cwctype>

#include "application/document_region.h"
#include "application/ZrDocGlobals.h"
#include "base/command_prefix.h"
#include "base/listeners.h"
#include "base/ZrScopeGuard.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/editor_notices.h"
#include "pal/queue.h"
#include "registry/command_flags.h"
#include "requests/DocumentInput.h"
#include "requests/DrawingView.h"
#include "requests/typed_text.h"
#include "runtime/ZrPoint.h"
#include "throat/command_lookup.h"
#include "throat/command_state.h"
#include "throat/menu_strings.h"
#include "throat/private/throat_state.h"

namespace
{

// Pointer messages of the program's own.
enum : unsigned short {
    MenuMarkerMessage = 0x405,
    PointerOutMessage = 0x406,
    ModeMessage = 0x407,
    ModeEventMessage = 0x408
};
constexpr int menuMarker = 65535;

ListenerList<CCmdThroatReactor*>& reactors()
{
    static ListenerList<CCmdThroatReactor*> list;
    return list;
}

int lengthOf(const wchar_t* text)
{
    return text ? static_cast<int>(std::char_traits<wchar_t>::length(text)) : 0;
}

bool hasFileEnding(std::wstring_view word)
{
    const std::size_t dot = word.rfind(L'.');
    const auto isInWord = [](wchar_t c) { return std::iswalnum(static_cast<std::wint_t>(c)) != 0; };
    return dot != word.npos && dot > 0 && dot + 1 < word.size() && isInWord(word[dot - 1]) &&
           !std::iswdigit(static_cast<std::wint_t>(word[dot + 1])) &&
           std::ranges::all_of(word.substr(dot + 1), isInWord);
}

// "/srv/my details"; or details.dwg; but neither the next command, _.ZOOM; nor a place, 1.5,2;
bool beginsWithFile(std::wstring_view macro)
{
    const std::size_t end = macro.find(L'\n'); // blanks don't end names
    if (end == macro.npos)
        return false;
    const std::wstring_view answer = macro.substr(0, end);
    return answer.starts_with(L'"') || answer.starts_with(L'/') ||
           (hasFileEnding(answer) && answer.find(L' ') == answer.npos);
}

bool comesFromTablet(unsigned message)
{
    return message == ModeMessage || message == ModeEventMessage;
}

} // namespace

void CCmdThroatReactor::addReactor(CCmdThroatReactor* reactor)
{
    reactors().add(reactor);
}

void CCmdThroatReactor::removeReactor(CCmdThroatReactor* reactor)
{
    reactors().remove(reactor);
}

void CCmdThroatReactor::sendCharsStuffedNotification(CCmdThroat* throat, const wchar_t* text)
{
    reactors().notify(
        [&](CCmdThroatReactor* reactor) { reactor->charsStuffed(throat->GetZrDocument(), text); });
}

void CCmdThroatReactor::sendPollForInputNotification(CCmdThroat* throat)
{
    if (throat)
        reactors().notify(
            [&](CCmdThroatReactor* reactor) { reactor->pollForInput(throat->GetZrDocument()); });
}

void CCmdThroat::stuff_kbd(unsigned key, int source, bool wake, short flag)
{
    m->waitState = WaitsForNothing;
    m->keys.put({static_cast<unsigned short>(flag), source, key});
    if (wake)
        RunWhenIdle();
}

void CCmdThroat::stuff_keyboard(const wchar_t* text, bool run, bool noEcho)
{
    stuff_keyboard_n(text, lengthOf(text), 0, run, noEcho);
}

void CCmdThroat::stuff_rkeyboard(const wchar_t* text, bool run, bool noEcho)
{
    stuff_keyboard_n(text, lengthOf(text), ReaderSource, run, noEcho);
}

void CCmdThroat::stuff_keyboard_n(const wchar_t* text, int n, int source, bool run, bool noEcho)
{
    m->waitState = WaitsForNothing;
    m->keys.put(text, n, source, noEcho ? quietKey : 1);
    charsWereStuffed(text, n, run);
}

bool CCmdThroat::stuff_dynamic_kbd(const wchar_t* text, int n, bool run, bool noEcho)
{
    return stuff_dynamic_chars(text, n, 0, run, noEcho);
}

bool CCmdThroat::stuff_dynamic_rkbd(const wchar_t* text, int n, bool run, bool noEcho)
{
    return stuff_dynamic_chars(text, n, ReaderSource, run, noEcho);
}

bool CCmdThroat::stuff_dynamic_chars(const wchar_t* text, int n, int source, bool run, bool noEcho)
{
    if (!n)
        n = lengthOf(text);
    if (!n)
        return true;
    if (m->texts.isEmpty() && m->keys.hasRoomFor(n)) {
        stuff_keyboard_n(text, n, source, run, noEcho);
        return true;
    }
    m->waitState = WaitsForNothing;
    m->texts.put(text, n, source, noEcho);
    charsWereStuffed(text, n, run);
    return true;
}

void CCmdThroat::charsWereStuffed(const wchar_t* text, int n, bool run)
{
    CCmdThroatReactor::sendCharsStuffedNotification(this, std::wstring(text, n).c_str());
    m->charsStuffed = true;
    if (run)
        Run(false);
}

bool CCmdThroat::stuff_word(std::wstring_view word)
{
    const auto count = static_cast<int>(word.size());
    const bool endsLine = word.ends_with(L'\n');
    if (m->waitState != WaitsForDevice || !m->keys.hasRoomFor(count) || !(endsLine || word.ends_with(L' ')) ||
        !std::ranges::all_of(word.substr(0, word.size() - 1), isPlain))
        return false;
    m->keys.put(word.data(), count - 1, 0, 0);
    m->keys.put({0, 0, static_cast<unsigned>(endsLine ? L'\r' : L' ')});
    m->waitState = WaitsForNothing;
    RunWhenIdle();
    return true;
}

void CCmdThroat::takePlainText(std::wstring& text)
{
    if (!m->current.key && !m->breakRequest)
        m->keys.takePlainText(text, m->isLastKeyQuiet);
}

void CCmdThroat::stuff_spchar(unsigned short virtualKey)
{
    m->specialKeys.put(virtualKey);
}

int CCmdThroat::get_spchar()
{
    return m->specialKeys.take();
}

// Typed keys come before texts that wait, except that a 0 among them lets a text pass.
unsigned CCmdThroat::get_key()
{
    m->current = {};
    if (!m->keys.take(m->current) || !m->current.key)
        get_dqkey();
    return m->current.key;
}

bool CCmdThroat::isLastKeyQuiet() const
{
    return m->isLastKeyQuiet;
}

unsigned CCmdThroat::get_dqkey()
{
    m->texts.take(m->current);
    return m->current.key;
}

void CCmdThroat::flush_all_keys()
{
    m->texts.clear();
}

void CCmdThroat::forgetTypedKeys()
{
    m->keys.clear();
}

int CCmdThroat::GetKeyBuffSpace() const
{
    return m->keys.written();
}

int CCmdThroat::bufferSize() const
{
    return m->texts.isEmpty() ? m->keys.written() : m->texts.length();
}

bool CCmdThroat::InputPending(bool queueOnly) const
{
    MSG message;
    return !m->keys.isEmpty() || (!queueOnly && zr::peekMessage(message, nullptr, 0, 0, zr::Take::Look));
}

bool CCmdThroat::holdsAnswer() const
{
    return m->keys.beginsWithWord() || macroNamesFile();
}

bool CCmdThroat::macroNamesFile(int answersBefore) const
{
    std::wstring rest = m->menu.hasCharacters() ? m->menu.rest() : std::wstring();
    for (; answersBefore > 0; --answersBefore)
        rest.erase(0, std::min(rest.find(L'\n'), rest.size() - 1) + 1);
    return beginsWithFile(rest);
}

void CCmdThroat::stuff_mouse(unsigned message, unsigned buttons, int x, int y, unsigned flags)
{
    stuff_mouse_with_cb(message, buttons, x, y, flags, nullptr);
}

void CCmdThroat::stuffTablet(unsigned short event, int x, int y)
{
    stuff_mouse(ModeMessage, 0, event, 0, 0);
    stuff_mouse(ModeEventMessage, 0, x, y, 0);
}

void CCmdThroat::stuff_mouse_with_cb(unsigned message, unsigned buttons, int x, int y, unsigned flags,
                                     MouseCallback callback)
{
    constexpr int busyCursor = 2;
    if (!m->document->inDrawingEditor() || m->waitState > WaitsForDevice || m->cursorType == busyCursor)
        return;
    m->waitState = WaitsForNothing;

    const DrawingView* view = currentWindow();
    if (!comesFromTablet(message))
        y = view ? view->clientAreaSize().cy - 1 - y : -1 - y;
    m->pointer.put(
        {static_cast<unsigned short>(message), x, y, static_cast<unsigned short>(buttons), flags, callback});
    RunWhenIdle();
}

void CCmdThroat::sendMouseOut()
{
    stuff_mouse(PointerOutMessage, 0, m->pressX, m->pressY, m->lastMove.keyFlags & 1);
}

bool CCmdThroat::IsDangerousInputPending() const
{
    return m->pointer.holds(MenuMarkerMessage, menuMarker);
}

// The macro itself waits in the document; the marker keeps its place among the pointer's events.
bool CCmdThroat::sendMenuStringToExecute(const wchar_t* macro, bool echo, bool isExecString)
{
    ZrDocGlobals* globals = GetDocGlobals();
    if (!globals)
        return false;
    if (!zredIsPausedForManualInput() && zredIsInCommandStack(CommandFlag::ActionMacro))
        return true;

    const ZrString text = isExecString ? ZrString(macro) : MenuStringUtils::convertToMenuExecString(macro);
    globals->SetMenuCommand(text);
    documentInput()->menuEcho = echo;
    if (DrawingView* view = currentWindow())
        view->RemoveActiveTool();
    stuff_mouse(MenuMarkerMessage, 0, menuMarker, 0, 0);
    CCmdThroatReactor::sendCharsStuffedNotification(this, text);
    return true;
}

void CCmdThroat::setMenuMacro(const ZrString& macro)
{
    if (m->menuMacroIsTold) // a button was pressed while another one's macro waited for the user
        zredSendMenuMacroCancelled(m->menuMacro);
    m->menuMacro = MenuStringUtils::convertFromMenuExecString(macro);
    m->menuMacroIsTold = false;
}

void CCmdThroat::tellMenuMacroStarts()
{
    if (m->menuMacro.empty() || m->menuMacroIsTold)
        return;
    m->menuMacroIsTold = true;
    zredSendMenuMacroWillStart(m->menuMacro);
}

void CCmdThroat::tellMenuMacroEnded(bool cancelled)
{
    if (!m->menuMacroIsTold || m->menu.isRunning())
        return;
    m->menuMacroIsTold = false;
    const ZrString macro = std::exchange(m->menuMacro, {});
    cancelled ? zredSendMenuMacroCancelled(macro) : zredSendMenuMacroEnded(macro);
}

void CCmdThroat::stopmenu(const wchar_t* text)
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals)
        return;
    if (!globals->commandInProgress() && !m->bag.pending() && !activity().picksByWindow) {
        stuff_keyboard(text, true, true);
        return;
    }
    set_brkflg(1);
    m->texts.clear();
    m->keys.clear();
    const std::wstring cancels(activity().commandDepth, DeviceKey::Cancel);
    stuff_keyboard(cancels.c_str(), true, true);
    while (*text == DeviceKey::Cancel)
        ++text;
    stuff_keyboard(text, true, true);
}

// Puts a throat into the state of one that nothing runs in, for a command that somebody outside wants done
// now.
class CCmdThroat::SynchronousRun
{
public:
    explicit SynchronousRun(CCmdThroat& throat)
        : m_throat(throat), m_globals(*GetDocGlobals()), m_running(throat.m->running),
          m_commandInProgress(m_globals.commandInProgress())
    {
        m_watcher.setDocToWatch(throat.GetZrDocument(), true);
        m_throat.m->running = State::Idle;
    }
    ~SynchronousRun()
    {
        if (m_watcher.isDestroyed() || GetActiveCmdThroat() != &m_throat)
            return; // the command has closed the drawing or made another one current
        m_throat.m->running = m_running;
        m_globals.setCommandInProgress(m_commandInProgress);
        set_tbfr_empty();
    }
    SynchronousRun(const SynchronousRun&) = delete;
    SynchronousRun& operator=(const SynchronousRun&) = delete;

private:
    DestroyedDocWatcher m_watcher;
    CCmdThroat& m_throat;
    ZrDocGlobals& m_globals;
    const State::Running m_running;
    const short m_commandInProgress;
};

int CCmdThroat::stuff(const wchar_t* text, bool isMenuMacro, bool synchronous, bool run, bool replaceInput)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat)
        return Zorv::eNoDocument;
    if (!synchronous || !throat->canRunSynchronously()) {
        throat->stuffWorker(text, isMenuMacro, false, run, replaceInput);
        return Zorv::eOk;
    }

    const ZrString keys = isMenuMacro ? MenuStringUtils::convertToMenuExecString(text) : ZrString(text);
    constexpr wchar_t cancelling[] = {DeviceKey::Cancel, DeviceKey::Escape, DeviceKey::DocumentSwitch, 0};
    if (keys.find_first_of(cancelling) != ZrString::npos)
        return Zorv::eBadArgument;
    bool global = false, transparent = false, builtIn = false;
    eat_prefix(global, transparent, builtIn, keys);
    if (activity().picksByWindow)
        return Zorv::eOk;
    if (!throat->IsCmdThroatQuiescent() && !ZrFiber::IsSessionFiber() && !transparent)
        return Zorv::eNothingThere;

    const SynchronousRun nested(*throat);
    throat->stuffWorker(text, isMenuMacro, true, run, replaceInput);
    return Zorv::eOk;
}

void CCmdThroat::stuffWorker(const wchar_t* text, bool isMenuMacro, bool runNow, bool echo, bool replaceInput)
{
    if (replaceInput)
        stuff_kbd(DeviceKey::ReplaceInput, 0, true, 3);
    if (!isMenuMacro) {
        stuff_dynamic_chars(text, 0, ReaderSource, runNow, echo);
        return;
    }
    sendMenuStringToExecute(text, echo, false);
    if (runNow)
        Run(false);
}
