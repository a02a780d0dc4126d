#include "scripting/debugger_link.h"

#include <memory>
#include <unistd.h>

#include "application/messages.h"
#include "commandloop/application_services.h"
#include "documents/ZrApDocManager.h"
#include "pal/links.h"
#include "pal/Timer.h"
#include "reporting/event_metadata.h"
#include "runtime/utf8.h"
#include "scripting/message_names.h"
#include "snapping/ZrEdImpliedRelationshipService.h"

namespace
{
IListDebugSession* session = nullptr;
std::unique_ptr<zr::NamedSemaphore> wish;

// Idle work follows messages: one a second lets the signal be heard while nobody touches the program.
constexpr unsigned secondInMilliseconds = 1000;
unsigned long timer = 0;
void wakeUp(void*, unsigned, unsigned long, unsigned) {}

// As the debugger's protocol frames it.
void tellDebugger(const ZrString& text)
{
    const EventMetadata output{{L"category", ZrString(L"stderr")}, {L"output", text}};
    const std::string event =
        R"({"seq":1,"type":"event","event":"output","body":)" + zr::toUtf8(onOneLine(output)) + "}\n";
    zr::sendToQueue(getUniqueDbgUtilName(L"errDbgMsg_vscode"),
                    "Content-Length: " + std::to_string(event.size()) + "\r\n\r\n" + event);
}

void followDebugger()
{
    if (session && (session->isRunning() || isLispOrScriptActive()))
        return session->idle();
    if (!wish->tryWait())
        return session ? session->idle() : void();
    if (!session)
        return tellDebugger(rcCoreMsg(Message::NoListDebugger));
    ZrApDocManager& documents = *zrDocManagerPtr();
    if (!documents.curDocument())
        documents.appContextNewDocument(L"");
    session->start();
    documents.sendStringToExecute(documents.curDocument(), L"\x03\x03SLDEBUG ");
}
} // namespace

void setLispDebugSessionHost(IListDebugSession* host)
{
    session = host;
}

ZrString getUniqueDbgUtilName(const wchar_t* base)
{
    return ZrString::format(L"%s%d", base, getpid());
}

void startListDebuggerLink()
{
    wish = std::make_unique<zr::NamedSemaphore>(getUniqueDbgUtilName(L"zlispdbgstartevent"));
    zredRegisterOnIdleWinMsg(followDebugger);
    timer = zr::setWindowTimer(nullptr, 0, secondInMilliseconds, wakeUp);
}

void stopListDebuggerLink()
{
    zr::killWindowTimer(nullptr, timer);
    zredRemoveOnIdleWinMsg(followDebugger);
    wish.reset();
}
