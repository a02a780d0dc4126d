/*
 * A thread sleeps on a named semaphore and passes a signal on as a flag, which is set on the main
 * thread. The idle handler takes the flag and either starts a session through the host or tells
 * the debugger that there is none. Stopping removes the handler first and then ends the thread.
 */
#include "scripting/debugger_link.h"

#include <atomic>
#include <memory>
#include <thread>
#include <unistd.h>
#include <utility>

#include "application/messages.h"
#include "documents/ZrApDocManager.h"
#include "pal/links.h"
#include "pal/tasks.h"
#include "pal/workers.h"
#include "reporting/event_metadata.h"
#include "runtime/utf8.h"
#include "scripting/message_names.h"
#include "throat/application_services.h"
#include "throat/command_state.h"

namespace
{
IListDebugSession* session = nullptr;
bool isWanted = false; // the debugger waits

// Sleeps until the debugger signals.
class Listener
{
public:
    Listener() : m_signal(getUniqueDbgUtilName(L"zlispdbgstartevent"))
    {
        if (m_signal.isOpen())
            m_thread = zr::startThread([this] {
                           for (m_signal.wait(); !m_isEnding; m_signal.wait())
                               zr::callOnMainThread([] { isWanted = true; }); // idle work follows
                       }).value_or(std::thread());
    }
    ~Listener()
    {
        // The flag must be set before the signal. The thread tests it right after waking; with the
        // order reversed it could go back to sleep, and join would wait forever.
        m_isEnding = true;
        m_signal.signal();
        if (m_thread.joinable())
            m_thread.join();
    }

private:
    zr::NamedSemaphore m_signal;
    std::atomic<bool> m_isEnding{false};
    std::thread m_thread;
};
std::unique_ptr<Listener> listener;

// As the debugger's protocol frames it.
void tellDebugger(const ZrString& text)
{
    const EventMetadata output{{L"category", ZrString(L"stderr")}, {L"output", text}};
    // The length below counts the bytes of this UTF-8 text with its final line break, not
    // characters.
    const std::string event =
        R"({"seq":1,"type":"event","event":"output","body":)" + zr::toUtf8(onOneLine(output)) + "}\n";
    zr::sendToQueue(getUniqueDbgUtilName(L"errDbgMsg_vscode"),
                    "Content-Length: " + std::to_string(event.size()) + "\r\n\r\n" + event);
}

void followDebugger()
{
    // While a session runs, a new wish stays in the flag until a later idle call.
    if (session && (session->isRunning() || isDriven()))
        return session->idle();
    // Reading also clears the flag, so one wish starts one session.
    if (!std::exchange(isWanted, false))
        return session ? session->idle() : void();
    if (!session)
        return tellDebugger(rcCoreMsg(Message::NoListDebugger));
    ZrApDocManager& documents = *zrDocManagerPtr();
    if (!documents.curDocument())
        documents.appContextNewDocument(L"");
    session->start();
    // The two control characters cancel a running command, so that the name is read as a command.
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
    listener = std::make_unique<Listener>();
    zredRegisterOnIdleWinMsg(followDebugger);
}

void stopListDebuggerLink()
{
    zredRemoveOnIdleWinMsg(followDebugger);
    listener.reset();
}
