/*
 * Passes keys, text and break checks to the active throat, which each function looks up afresh
 * when called, so a call follows the throat that is active at that moment. With no throat nothing
 * is read or written, yet usrbrk still checks memory, win_event still runs a cycle and zrexit
 * still calls systerm.
 */
#include "throat/machine.h"

#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "display/ZrDisplay.h"
#include "documents/low_memory.h"
#include "pal/clock.h"
#include "pal/queue.h"
#include "reporting/fatal_error.h"
#include "requests/DrawingView.h"
#include "requests/request_bits.h"
#include "runtime/ZrPoint.h"
#include "throat/CCmdThroat.h"
#include "throat/message_loop.h"

unsigned conin()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    return throat ? throat->conin() : 0;
}

int conout(const wchar_t* text, int count)
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    if (!throat || count < 1)
        return 0;
    const wchar_t last = text[count - 1]; // the end of a line may be that of a page
    // For "abc\n" with a count of 4, osstring gets "abc" and conout the newline; "abc" with 3 goes
    // whole to osstring and the result is 0. A closing null is dropped, and a lone newline skips
    // osstring.
    const bool endsWithin = last && last != L'\n';
    if (const int length = endsWithin ? count : count - 1)
        throat->osstring(text, length);
    return last && !endsWithin ? throat->conout(last) : 0;
}

void more(int on)
{
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->more(on);
}

bool usrbrk()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    if (throat && throat->usrbrk())
        return true;
    // Memory is checked only when the user has not cancelled.
    bool outOfMemory = false;
    ZrLowMemCheckHelper::lmcForUsrbrk(outOfMemory);
    return outOfMemory;
}

bool qusrbrk()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    return throat && throat->qusrbrk();
}

int win_event()
{
    ZrApAppImp* app = ZrApAppImp::theApp();
    if (!app)
        return 0;
    CCmdThroatReactor::sendPollForInputNotification(GetActiveCmdThroat());
    if (!runMessageLoop())
        app->requestQuit();
    // 1 even when the loop returned false and a quit was requested; 0 means there is no
    // application object.
    return 1;
}

void machterm(int)
{
    if (CCmdThroat* throat = GetActiveCmdThroat()) {
        throat->flush_all_keys();
        throat->forgetTypedKeys();
    }
}

[[maybe_unused]] static const bool endsWithSystem = onSystemEnd([] {
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->End();
    machterm(0);
});

void zrexit(unsigned)
{
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->requestExit();
    systerm(0);
}
