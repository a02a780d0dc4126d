// Single keys, echo, and long output that stops at each page.
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "throat/machine.h"
#include "throat/message_names.h"
#include "throat/private/throat_state.h"
#include "throat/PromptLine.h"
#include "throat/script_stack.h"
#include "viewports/ZrApLayoutBarImp.h"

PromptLine* (*promptLineOf)(const ZrApDocImpDocument*) = [](const ZrApDocImpDocument*) -> PromptLine* {
    return nullptr;
};

unsigned CCmdThroat::conin()
{
    tagKeyboardBufItem item;
    return conin(item);
}

unsigned CCmdThroat::conin(tagKeyboardBufItem& item)
{
    constexpr int busyCursor = 2, consoleCursor = 3;
    m->breakChecks = 0;
    if (m->cursorType == busyCursor)
        m->cursorType = consoleCursor;

    const bool hasKey = m->current.key && (!m->breakRequest || m->current.key == DeviceKey::Cancel);
    if (!hasKey) {
        if (m->flushPending)
            flush_tchar();
        if (!get_kbd())
            aconin_wait();
    }
    item = m->current;
    m->isLastKeyQuiet = item.flags & quietKey;
    m->current = {};
    if (item.key == DeviceKey::Cancel)
        m->breakRequest = 0;
    return item.key;
}

unsigned CCmdThroat::conrdy()
{
    return m->current.key ? m->current.key : get_kbd();
}

unsigned CCmdThroat::get_kbd()
{
    m->current = {};
    if (!m->texts.isEmpty())
        qusrbrk(); // a long text that was pasted may keep the keys waiting
    if (m->breakRequest) {
        m->texts.clear();
        brkclnup();
        m->current.key = DeviceKey::Cancel;
    } else if (!m->keys.isEmpty() || !m->texts.isEmpty()) {
        get_key();
    }
    return m->current.key;
}

unsigned CCmdThroat::aconin_wait()
{
    m->waitState = WaitsForKey;
    win_event();
    get_kbd();
    if (m->exitRequested)
        zrexit(0);
    return m->current.key;
}

unsigned CCmdThroat::fconin()
{
    m->keys.clear();
    m->texts.clear();
    m->current = {};
    return conin();
}

// What the function and cursor keys stand for. 17: nothing; −1: between text screen and drawing.
int CCmdThroat::curskey(short code)
{
    constexpr int ordinary = 0, nothing = 17;
    if (code != static_cast<short>(DeviceKey::Special)) {
        m->replayMove = true;
        return ordinary;
    }
    const int key = get_spchar();
    m->replayMove = prifilter(key) != 0;
    const bool isPaging = key == zr::Key::PageUp || key == zr::Key::PageDown;
    if (isPaging && Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Control)) {
        LayoutSwitchToPreviousOrNextTab(key == zr::Key::PageDown);
        return nothing;
    }

    struct Meaning {
        int key;
        int code;
        bool needsDrawing;
    };
    static constexpr Meaning meanings[] = {
        {-1, nothing, false},         {zr::Key::F1 + 1, -1, false},  {zr::Key::F1 + 2, 24, false},
        {zr::Key::F1 + 3, 62, false}, {zr::Key::F1 + 4, 16, false},  {zr::Key::F1 + 5, 14, true},
        {zr::Key::F1 + 6, 12, true},  {zr::Key::F1 + 7, 11, true},   {zr::Key::F1 + 8, 10, true},
        {zr::Key::F1 + 9, 25, true},  {zr::Key::F1 + 10, 26, false}, {zr::Key::F1 + 11, 27, false},
        {zr::Key::PageUp, 7, false},  {zr::Key::PageDown, 8, false}, {zr::Key::End, 9, false},
        {zr::Key::Home, 1, false},    {zr::Key::Left, 5, false},     {zr::Key::Up, 3, false},
        {zr::Key::Right, 6, false},   {zr::Key::Down, 4, false},     {zr::Key::Insert, 2, false}};
    for (const Meaning& meaning : meanings)
        if (meaning.key == key)
            return meaning.needsDrawing && !m->document->database() ? nothing : meaning.code;
    return ordinary;
}

bool CCmdThroat::LayoutSwitchToPreviousOrNextTab(bool next)
{
    return ZrApLayoutBarImp::current()->switchToPreviousOrNextTab(next);
}

// After a key that changes what the pointer does, its last move counts again, so that what is dragged
// follows.
int CCmdThroat::prifilter(int key)
{
    constexpr int help = 47, firstToggle = zr::Key::F1 + 2;
    const bool movesCursor = (key >= zr::Key::PageUp && key <= zr::Key::Down) || key == zr::Key::Insert;
    const bool keepsMode = key == -1 || key == help || (key >= zr::Key::F1 && key < firstToggle);
    return movesCursor || keepsMode ? 0 : 2;
}

int CCmdThroat::oschar(wchar_t c)
{
    return oschar(c, false);
}

int CCmdThroat::oschar(wchar_t c, bool noEcho)
{
    if (m->breakRequest)
        return 0;
    m->flushPending = true;
    PromptLine* const line = promptLineOf(m->document);
    if (!noEcho && line)
        line->echo(c);
    return 0;
}

int CCmdThroat::osstring(const wchar_t* text, int n)
{
    PromptLine* const line = promptLineOf(m->document);
    if (m->breakRequest || n < 1 || !line)
        return 0;
    line->echo(text, n);
    m->flushPending = true;
    return 0;
}

// Starts (0: ends) output that stops after each page.
void CCmdThroat::more(int on)
{
    constexpr unsigned outputCancelled = 2;
    if (m->breakRequest == outputCancelled)
        m->breakRequest = 0;
    m->pageLine = 1;
    const CZrScriptControlStack* scripts = scriptControl();
    if (!on || (scripts && scripts->isScriptActive()))
        m->pageLength = 0;
    else
        m->pageLength = ZrApAppImp::theApp()->getPageHeight();
}

int CCmdThroat::conout(wchar_t c)
{
    return conout(c, false);
}

int CCmdThroat::conout(wchar_t c, bool noEcho)
{
    m->outputOn = ZrApDocImpManager::zrDocMgrObj()->documentCount() > 0;
    if (!m->outputOn || m->pageLength < 0)
        return 0;
    oschar(c, noEcho);
    if (c == L'\n' && m->pageLength > 0 && m->pageLine++ >= m->pageLength)
        pauseOutput();
    return 0;
}

void CCmdThroat::pauseOutput()
{
    m->pageLine = 0;
    const ZrString question = rcCoreMsg(Message::PressKeyForMore);
    osstring(question, static_cast<int>(question.size()));
    unsigned key = 0;
    while (!key)
        key = fconin();
    osstring(L"\r\n", 2);
    if (key == DeviceKey::Cancel) {
        constexpr unsigned outputCancelled = 2;
        set_brkflg(outputCancelled);
        m->pageLength = -1;
    }
}

int CCmdThroat::flush_tchar()
{
    if (PromptLine* const line = promptLineOf(m->document))
        line->flush();
    m->flushPending = false;
    return 0;
}

int CCmdThroat::set_sys_cursor_type(int kind)
{
    constexpr int consoleCursor = 3;
    return m->cursorType = kind ? kind : consoleCursor;
}

int CCmdThroat::sysCursorType() const
{
    return m->cursorType;
}

bool CCmdThroat::lastCharEchoed() const
{
    return m->outputOn;
}
