#include "application/ZrDocGlobals.h"
#include "documents/load_messages.h"
#include "documents/ZrApDocImpDocument.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/modules.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "throat/lisp_requests.h"
#include "throat/list_evaluator.h"
#include "throat/program_commands.h"

namespace
{

ZrEdImpInputPointManager* inputPoints()
{
    const ZrDocGlobals* document = GetDocGlobals();
    return document && document->document() ? document->document()->inputPointManagerImp() : nullptr;
}

} // namespace

int ZrBag::olrequest(int code, bool fixResult)
{
    ZrDocGlobals* document = GetDocGlobals();
    if (&m_throat != GetActiveCmdThroat() || !document)
        return ListRequest::Done;
    if (std::exchange(m_abortPending, false)) {
        if (CommandStackItem* running = GetCurrentCommand()) {
            running->setStatus(ListStatus::Cancelled);
            running->clearZrxCmdList();
        }
        code = ListRequest::Cancel;
    }

    const bool resets = code == ListRequest::Reset || code == ListRequest::Cancel;
    if (m_pending && !resets && code != ListRequest::CommandDone)
        return ListRequest::Done; // its command still runs
    m_pending = false;

    switch (code) {
    case ListRequest::InputReady:
    case ListRequest::Interactive: document->setProgramInput(0); break;
    case ListRequest::StartSingle:
    case ListRequest::Start: listPrograms.start(code == ListRequest::StartSingle); break;
    case ListRequest::Save: sendMsgToAllApps(ZrRx::DrawingSaved); break;
    case ListRequest::End: sendMsgToAllApps(ZrRx::ProgramEnding); break;
    case ListRequest::Quit: sendMsgToAllApps(ZrRx::ProgramQuitting); break;
    default: break;
    }
    if (code == ListRequest::Evaluate && fixResult)
        m_throat.FixZRXRetVal();
    return ListRequest::Done;
}

// ---- While a program has the word, nobody may think that the command line is idle.

void ZrBag::EnteringBag()
{
    if (ZrEdImpInputPointManager* points = inputPoints(); points && m_throat.IsCmdThroatQuiescent())
        points->endQuiescentState();
    ++m_depth;
}

void ZrBag::LeavingBag()
{
    if (m_depth < 1)
        return;
    --m_depth;
    if (ZrEdImpInputPointManager* points = inputPoints(); points && m_throat.IsCmdThroatQuiescent())
        points->beginQuiescentState();
}

// ---- Commands that wait

void ZrBag::QueueBagCommand(const wchar_t* command, BCEcho echo, const wchar_t* undoLabel)
{
    if (command && *command)
        m_queue.push_back({command, echo, undoLabel});
}

int ZrBag::GetBagCommand(ZrString& out)
{
    if (m_queue.empty()) {
        out.clear();
        m_echo = BCEcho::None;
        return 0;
    }
    const Entry entry = std::move(m_queue.front());
    m_queue.pop_front();
    out = entry.command;
    m_echo = entry.echo;
    m_undoLabel = entry.undoLabel;
    return static_cast<int>(out.size());
}

bool isSomethingAsked()
{
    const ZrDocGlobals* const document = GetDocGlobals();
    const CCmdThroat* const throat = GetActiveCmdThroat();
    return document && throat && (document->commandInProgress() || throat->bag()->depth() > 0);
}

int olrequest(int code, bool fixResult)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    return throat ? throat->bag()->olrequest(code, fixResult) : ListRequest::Done;
}

void olreset()
{
    olrequest(ListRequest::Reset, false);
}

int zds_queueexpr(const wchar_t* expression)
{
    const ZrDocGlobals* document = GetDocGlobals();
    CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat || document->GetIsDragging())
        return ListStatus::Rejected;
    throat->bag()->QueueBagCommand(expression, BCEcho::Expression, nullptr);
    return ListStatus::Normal;
}
