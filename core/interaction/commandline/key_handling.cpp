// Keys on their way into the command throat, and out of it again.
#include <cwchar>
#include <cwctype>

#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "commandline/command_prompt.h"
#include "commandline/recalled_values.h"
#include "commandline/ZrApInputBufferImp.h"
#include "commandline/ZrApPromptAndInputImp.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/keyboard.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "pal/View.h"
#include "registry/what_commands_do.h"
#include "reporting/usage_client.h"
#include "requests/DocumentInput.h"
#include "requests/DrawingView.h"
#include "requests/idevpkt.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "snapping/DizuDive.h"
#include "throat/CCmdThroat.h"
#include "throat/list_evaluator.h"
#include "variables/system_variables.h"

namespace
{
// Kinds of entries in the throat's queue.
constexpr short kCharacter = 0;
constexpr short kEditKey = 3;

// Keys without a key: the text is cleared, the caret is set, a function key follows in its own queue.
constexpr unsigned kClear = 12;
constexpr unsigned kSelect = 41;
constexpr unsigned kFunctionKeyFollows = 999;

constexpr unsigned kControlC = 3;
constexpr unsigned kControlV = 22;
constexpr unsigned kRubout = 127;
constexpr unsigned kF8 = zr::Key::F1 + 7;
constexpr unsigned kF10 = zr::Key::F1 + 9;
constexpr unsigned kF11 = zr::Key::F1 + 10;

constexpr unsigned kBreakOnce = 1;

bool isDown(int key)
{
    return Quenlark::Zorvexa::PAL::Operation::isKeyPressed(key);
}

constexpr bool isFunctionKey(unsigned key)
{
    return key > zr::Key::F1 + 1 && key <= zr::Key::F1 + 11;
}

unsigned messageData(unsigned repeat, unsigned flags)
{
    return flags << 16 | (repeat & 0xFFFF);
}
} // namespace

CCmdThroat* ZrApInputBufferImp::cmdThroat() const
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    const auto* const document = static_cast<ZrApDocImpDocument*>(this->document());
    if (!document || !manager || !manager->curDocument() || IsZorvInitializing())
        return nullptr;
    return document->GetCmdThroat();
}

bool ZrApInputBufferImp::routeMessageQueue(void* window, unsigned message, unsigned long long wParam,
                                           long long lParam, long long& result)
{
    const auto key = static_cast<unsigned>(wParam);
    const auto repeat = static_cast<unsigned>(lParam) & 0xFFFF;
    const auto flags = static_cast<unsigned>(lParam) >> 16;
    bool taken = false;
    switch (message) {
    case zr::WindowMessage::KeyDown: taken = onKeyDownQueue(window, key, repeat, flags); break;
    case zr::WindowMessage::Character: taken = onCharQueue(window, key, repeat, flags); break;
    case zr::WindowMessage::SystemKeyDown: taken = onSysKeyDownQueue(window, key, repeat, flags); break;
    default: return false;
    }
    if (taken)
        result = 0;
    return true;
}

bool ZrApInputBufferImp::onKeyDownQueue(void*, unsigned key, unsigned repeat, unsigned flags)
{
    CCmdThroat* const throat = cmdThroat();
    if (!throat)
        return false;
    setSelecting(isDown(zr::Key::Shift));
    const bool control = isDown(zr::Key::Control);
    if (isFunctionKey(key))
        return queueFunctionKey(*throat, key, repeat, flags);

    switch (key) {
    case zr::Key::Shift: resumeTracking(); return false;
    case zr::Key::Control: samplePointerAgain(); return false;
    case zr::Key::PageUp:
    case zr::Key::PageDown: return control && queueFunctionKey(*throat, key, repeat, flags);
    case zr::Key::End:
    case zr::Key::Home:
    case zr::Key::Insert:
    case zr::Key::Backspace:
    case zr::Key::Delete:
    case zr::Key::F1: queueEditKey(*throat, key, flags); return true;
    case zr::Key::Left:
    case zr::Key::Right:
        if (control && isEmpty())
            return queueFunctionKey(*throat, key, repeat, flags);
        queueEditKey(*throat, key, flags);
        return true;
    case zr::Key::Up:
    case zr::Key::Down:
        if (control && isEmpty())
            return queueFunctionKey(*throat, key, repeat, flags);
        return recallInput(key == zr::Key::Up ? 1 : -1);
    case kSelect: return true;
    case zr::Key::F1 + 1:
        if (auto* const textWindow = ZrApCommandLineManager::current()->textWindow())
            textWindow->toggle();
        return true;
    default: return false;
    }
}

// With Alt held only some function keys are ours; all others open menus.
bool ZrApInputBufferImp::onSysKeyDownQueue(void* window, unsigned key, unsigned repeat, unsigned flags)
{
    const bool ours = key == kF10 || ((key == kF8 || key == kF11) && flags & zr::KeyStroke::WithAlt);
    return ours && onKeyDownQueue(window, key, repeat, flags);
}

bool ZrApInputBufferImp::onCharQueue(void*, unsigned character, unsigned repeat, unsigned flags)
{
    CCmdThroat* const throat = cmdThroat();
    if (!throat || !throat->editorReady())
        return false;
    if (m_eatCount > 0) {
        --m_eatCount;
        return true;
    }
    switch (character) {
    case kControlC:
    case zr::Key::Escape: onCancelKey(*throat, character, repeat, flags); return true;
    case zr::Key::Tab: return onTab(*throat, repeat, flags);
    case kControlV:
        if (getSysVarInt(L"CLASSICKEYS") == 0)
            return true;
        break;
    }
    m_initialAbbrev.clear();
    queueCharacter(*throat, character, repeat, flags);
    return true;
}

bool ZrApInputBufferImp::onWordQueue(std::wstring_view word)
{
    CCmdThroat* const throat = cmdThroat();
    if (!throat || !throat->editorReady() || m_eatCount > 0 || !throat->stuff_word(word))
        return false;
    m_initialAbbrev.clear();
    return true;
}

void ZrApInputBufferImp::queueEditKey(CCmdThroat& throat, unsigned key, unsigned data)
{
    throat.stuff_kbd(key, static_cast<int>(data), true, kEditKey);
}

bool ZrApInputBufferImp::queueFunctionKey(CCmdThroat& throat, unsigned key, unsigned repeat, unsigned flags)
{
    throat.stuff_spchar(static_cast<unsigned short>(key));
    throat.stuff_kbd(kFunctionKeyFollows, static_cast<int>(messageData(repeat, flags)), true, kCharacter);
    return true;
}

// A key with neither flags nor repeats comes from a program, and is no input by hand.
void ZrApInputBufferImp::queueCharacter(CCmdThroat& throat, unsigned character, unsigned repeat,
                                        unsigned flags)
{
    const unsigned data = messageData(repeat, flags);
    throat.stuff_kbd(character, data ? static_cast<int>(data) : CCmdThroat::ReaderSource, true, kCharacter);
}

bool ZrApInputBufferImp::recallInput(int steps)
{
    ZrApCommandLineInputHistory* const inputs =
        m_promptAndInput->commandLineEditor()->history()->inputHistory();
    inputs->move(steps);
    replaceInputQueue(inputs->current());
    return true;
}

bool ZrApInputBufferImp::onTab(CCmdThroat& throat, unsigned repeat, unsigned flags)
{
    const ZrString typed = m_initialAbbrev.empty() ? text() : m_initialAbbrev;
    const bool isOfProgram = typed.front() == L'(' || (listEvaluator() && listEvaluator()->needsMore());
    if (!typed.empty() && !isOfProgram) {
        ZrString completion;
        if (doAutoComplete(typed, completion))
            replaceInputQueue(completion);
        return true;
    }
    queueCharacter(throat, zr::Key::Tab, repeat, flags);
    return true;
}

void ZrApInputBufferImp::onCancelKey(CCmdThroat& throat, unsigned character, unsigned repeat, unsigned flags)
{
    if (!m_initialAbbrev.empty()) {
        m_initialAbbrev.clear();
        replaceInputQueue(nullptr);
        return;
    }
    if (!zrpiGetCurrentString().empty()) { // first a recalled value goes
        zrpiResetPosition();
        replaceInputQueue(nullptr);
        return;
    }
    throat.set_brkflg(kBreakOnce);
    if (throat.brkflg()) // refused while a failed program cleans up
        throat.RunWhenIdle();
    else
        queueCharacter(throat, character, repeat, flags);
}

void ZrApInputBufferImp::replaceInputQueue(const wchar_t* text)
{
    CCmdThroat* const throat = cmdThroat();
    if (!throat)
        return;
    queueEditKey(*throat, kClear, 0);
    if (text && *text)
        throat->stuff_keyboard(text, false, false);
    throat->RunWhenIdle();
}

void ZrApInputBufferImp::onSetPositionQueue(void* window, int position)
{
    onSetSelectedTextQueue(window, position, position);
}

void ZrApInputBufferImp::onSetSelectedTextQueue(void*, int start, int end)
{
    if (CCmdThroat* const throat = cmdThroat())
        queueEditKey(*throat, kSelect, messageData(static_cast<unsigned>(start), static_cast<unsigned>(end)));
}

void ZrApInputBufferImp::samplePointerAgain()
{
    DrawingView* const view = windowOf(document());
    const DocumentInput* const input = documentInput();
    const bool isMovedByKeys = input && input->crosshairDevice == DeviceKind::Key;
    if (view && GetCurVP() && !isMovedByKeys) // else the crosshair would jump back
        view->fakeMouseMove();
}

// Shift brings tracking lines back where the user has asked for that.
void ZrApInputBufferImp::resumeTracking()
{
    constexpr int anyTracking = 31;
    constexpr int withShift = 8;
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || !(getSysVarInt(L"DIZUDIVE") & anyTracking) || !(getSysVarInt(L"POLARMODE") & withShift))
        return;
    globals->part<DizuDive>().SetCtl(DizuDiveControl::DisplayChanged);
    samplePointerAgain();
}

bool ZrApInputBufferImp::onKeyDownReceived(unsigned key, unsigned data, short)
{
    const bool byWord = isDown(zr::Key::Control);
    switch (key) {
    case zr::Key::End: moveEnd(); return true;
    case zr::Key::Home: moveHome(); return true;
    case zr::Key::Left: byWord ? moveWord(-1) : move(-1); return true;
    case zr::Key::Right: byWord ? moveWord(1) : move(1); return true;
    case kSelect: {
        const bool selecting = isSelecting();
        setSelection(static_cast<int>(data & 0xFFFF), static_cast<int>(data >> 16));
        setSelecting(selecting);
        return true;
    }
    case zr::Key::Insert: setInsertOn(!isInsertOn()); return true;
    case zr::Key::Delete: del(1); return true;
    case zr::Key::F1: return onHelpKeyReceived();
    case kClear: setText(nullptr); return true;
    default: return false;
    }
}

bool ZrApInputBufferImp::onCharReceived(unsigned character, unsigned repeat, unsigned)
{
    constexpr unsigned most = 2147483647;
    switch (character) {
    case kControlC:
    case zr::Key::Escape: cancel(); break;
    case zr::Key::Backspace:
    case kRubout: backspace(static_cast<int>(std::min(repeat, most - 1)) + 1); break;
    case zr::Key::Enter: accept(false); break;
    default:
        if (repeat < most)
            insert(std::wstring(repeat + 1, static_cast<wchar_t>(character)).c_str(), isInsertOn());
    }
    return true;
}

// Help for what is typed, else for the running command.
bool ZrApInputBufferImp::onHelpKeyReceived()
{
    if (!IsZorvexaRunning())
        return false;
    ZrApAppImp::theApp()->setHelpContext(L"F1", L"");
    if (getSysVarInt(L"CMDACTIVE") != 0) {
        helpIsWanted.tell(nullptr);
        prompt(nullptr);
        return true;
    }
    const ZrString typed = text();
    if (!typed.empty())
        setText(nullptr); // each line of the help would end with it
    helpIsWanted.tell(typed.empty() ? nullptr : typed.c_str());
    promptForCommand();
    insert(typed, true);
    return true;
}

bool ZrApInputBufferImp::executeKeyword(const wchar_t* text)
{
    CCmdThroat* const throat = cmdThroat();
    ZrString keyword;
    if (!throat || !text || !*text || !parseKeywordForExecute(text, keyword))
        return false;
    replaceInputQueue(nullptr);
    suspendGlobcheckPush();
    throat->sendMenuStringToExecute(keyword + L"\n", true, true);
    return true;
}

// What to type for a keyword as it is shown: U for "Undo(U)", X for "eXit".
bool ZrApInputBufferImp::parseKeywordForExecute(const ZrString& text, ZrString& keyword)
{
    const auto open = text.find(L'(');
    if (open == ZrString::npos)
        return extractOption(text, keyword);
    const auto close = text.find(L')', open);
    if (close == ZrString::npos)
        return false;
    return extractOption(text.substr(open + 1, close - open - 1), keyword) ||
           extractOption(text.substr(0, open), keyword);
}

bool ZrApInputBufferImp::extractOption(const ZrString& text, ZrString& option)
{
    const auto belongs = [](wchar_t c) {
        return std::iswupper(c) || std::iswdigit(c) || std::wcschr(L"+-.?*=", c);
    };
    const auto first = std::find_if(text.begin(), text.end(), belongs);
    const auto last = std::find_if_not(first, text.end(), belongs);
    option += ZrString(first, last - first);
    return !option.empty();
}
