// Ending a long operation or a command at the user's wish.
#include "application/heart_beat.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "display/ZrDisplay.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/clock.h"
#include "pal/Operation.h"
#include "pal/queue.h"
#include "settings/configuration_start.h"
#include "throat/message_loop.h"
#include "throat/private/throat_state.h"
#include "throat/script_stack.h"

namespace
{

// Inner loops ask for every entity; once in this time is enough to look. One limit for all documents.
constexpr std::uint64_t millisecondsBetweenLooks = 200;

bool isTimeToLook()
{
    static std::uint64_t lastLook = 0;
    const std::uint64_t now = zr::clockNow();
    if (now <= lastLook + millisecondsBetweenLooks)
        return false;
    lastLook = now;
    return true;
}

bool breaksAreDisabled()
{
    return !GetDocGlobals() || zredIsUsrbrkDisabled();
}

class NoActivation
{
public:
    NoActivation() { ZrApDocImpManager::zrDocMgrObj()->disableDocumentActivation(); }
    ~NoActivation() { ZrApDocImpManager::zrDocMgrObj()->enableDocumentActivation(); }
    NoActivation(const NoActivation&) = delete;
    NoActivation& operator=(const NoActivation&) = delete;
};

bool isCancelKey(const MSG& message)
{
    using namespace zr::WindowMessage;
    const bool isPress =
        message.message == KeyDown || message.message == Character || message.message == SystemCharacter;
    return isPress && (message.wParam == DeviceKey::Escape || message.wParam == DeviceKey::Cancel);
}

// Lets the host handle the keys that wait, up to one that cancels.
bool pumpUntilCancelled()
{
    using namespace zr::WindowMessage;
    MSG message;
    while (zr::peekMessage(message, nullptr, KeyDown, LastKey, zr::Take::Look)) {
        if (isCancelKey(message))
            return zr::peekMessage(message, message.hwnd, message.message, message.message, zr::Take::Remove);
        if (!runMessageLoop())
            return true;
    }
    return false;
}

// Who interrupts one of its commands doesn't want the next.
void stopScript()
{
    if (ZrDocGlobals* const document = GetDocGlobals())
        document->part<CZrScriptControlStack>().stop();
}

} // namespace

// While a program handles an error it gets some time to end what it began.
void CCmdThroat::set_brkflg(unsigned bits)
{
    const bool isNew = bits && !m->breakRequest;
    if (isNew && m->lispErrorStart && !m->inputRequest &&
        zr::clockNow() < m->lispErrorStart + static_cast<unsigned>(maxWaitForLispErrorCleanup()))
        return;
    m->breakRequest = bits & 3;
    if (m->breakRequest)
        m->waitState = WaitsForNothing; // whoever waits for a key gets the cancel
}

unsigned CCmdThroat::brkflg() const
{
    return m->breakRequest;
}

int CCmdThroat::maxWaitForLispErrorCleanup()
{
    constexpr int usual = 10000;
    const wchar_t* text = egetenv(L"MaxWaitForLispErrorCleanup");
    if (!text || !*text)
        return usual;
    wchar_t* end = nullptr;
    const long milliseconds = std::wcstol(text, &end, 10);
    return *end || milliseconds < 0 ? usual : static_cast<int>(milliseconds);
}

void CCmdThroat::setIsLispErrorHandlerActive(bool active)
{
    if (!active) {
        m->lispErrorStart = 0;
    } else if (!m->lispErrorStart) {
        m->lispErrorStart = zr::clockNow();
        m->inputRequest = false;
    }
}

bool CCmdThroat::qusrbrk()
{
    if (!isTimeToLook() || breaksAreDisabled())
        return false;
    if (m->current.key == DeviceKey::Cancel)
        return true;
    if (m->breakRequest) {
        brkclnup();
        return true;
    }
    constexpr unsigned usualInterval = 333;
    if (!Quenlark::Zorvexa::PAL::Operation::userBreak(true, usualInterval))
        return false;
    m->current.key = DeviceKey::Cancel;
    set_brkflg(1);
    return m->breakRequest != 0;
}

bool CCmdThroat::usrbrk()
{
    const auto now = static_cast<long long>(zr::clockNow());
    if (qusrbrk()) {
        if (!m->current.key)
            m->current.key = DeviceKey::Cancel;
        conin();
        stopScript();
        return true;
    }
    if (now > m->lastBeat) {
        ZrApHeart::sendBeat();
        m->lastBeat = now;
    }
    return false;
}

bool CCmdThroat::qusrbrkWithMsgPump()
{
    if (!isTimeToLook() || breaksAreDisabled())
        return false;
    constexpr int busyCursor = 2;
    if (++m->breakChecks > 1 && !ZrFiber::IsSessionFiber())
        m->cursorType = busyCursor;
    if (m->current.key == DeviceKey::Cancel)
        return true;
    const ZrApAppImp* app = ZrApAppImp::theApp();
    if (!m->breakRequest && (!app->hasGuiHost() || !app->isMainThread()))
        return false;
    if (!m->breakRequest) {
        const NoActivation noActivation;
        m->waitState = WaitsForNothing;
        if (pumpUntilCancelled())
            set_brkflg(1);
    }
    if (m->current.key == DeviceKey::Cancel)
        return true;
    if (!m->breakRequest)
        return false;
    brkclnup();
    return true;
}

bool CCmdThroat::usrbrkWithMsgPump()
{
    if (!qusrbrkWithMsgPump())
        return false;
    conin();
    stopScript();
    return true;
}

// A script doesn't go on behind the user's back.
void CCmdThroat::brkclnup()
{
    if (CZrScriptControlStack* scripts = scriptControl())
        scripts->suspend();
}

void CCmdThroat::requestExit()
{
    m->exitRequested = true;
}

void CCmdThroat::setLispFailing(bool failing)
{
    m->lispFailing = failing;
}

bool CCmdThroat::lispFailing() const
{
    return m->lispFailing;
}
