// The loop of one document's commands: who enters it, when it returns, and what stops it.
#include <exception>

#include "application/document_region.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "display/ZrDisplay.h"
#include "documents/low_memory.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "requests/DrawingView.h"
#include "throat/command_processors.h"
#include "throat/CommandLoop.h"
#include "throat/CommandProcessor.h"
#include "throat/message_loop.h"
#include "throat/private/throat_state.h"
#include "throat/script_stack.h"
#include "winemu/messages.h"

constinit CommandLoop commandLoop{};

namespace
{

// Throats whose loops are entered, innermost last. One may stand here twice.
std::vector<CCmdThroat*>& running()
{
    static std::vector<CCmdThroat*> throats;
    return throats;
}

ZrApDocImpManager* manager()
{
    return ZrApDocImpManager::zrDocMgrObj();
}

// Everything runs in a command's context while this lives, or in the application's.
class ContextByte
{
public:
    explicit ContextByte(bool isApplicationContext) : m_before(manager()->isApplicationContext())
    {
        manager()->setApplicationContext(isApplicationContext);
    }
    ~ContextByte() { manager()->setApplicationContext(m_before); }
    ContextByte(const ContextByte&) = delete;
    ContextByte& operator=(const ContextByte&) = delete;

private:
    const bool m_before;
};

// One entry into a throat's loop, until nothing is left to do or another document has its turn.
class ThroatRun
{
public:
    ThroatRun(CCmdThroat& throat, bool fromAppRunPass)
        : m_throat(throat), m_document(throat.GetZrDocument()), m_fromAppRunPass(fromAppRunPass)
    {
        m_watcher.setDocToWatch(m_document, true);
    }

    void run()
    {
        constexpr int mostFailures =
            20; // then there is no memory even to read a word: all is saved, and it ends
        static int failures = 0;
        do {
            if (runWithinMemory([this] { runOnce(); })) {
                failures = 0;
                continue;
            }
            m_mode = LoopStarts;
            if (++failures > mostFailures)
                std::terminate();
        } while (m_mode != LoopStarts);
    }

    bool documentDied() const { return m_watcher.isDestroyed(); }

private:
    void runOnce()
    {
        runCommands();
        if (m_watcher.isDestroyed() || manager()->curDocument() != m_document) {
            m_mode = LoopStarts;
            return;
        }
        leaveQueueOfInactive();
        readOrRunHere();
        if (hasToReturn())
            m_mode = LoopStarts;
        if (!m_watcher.isDestroyed())
            forgetSessionRequest();
    }

    void runCommands()
    {
        const ContextByte commandContext(false);
        m_throat.runCurrentDocCmdLoop(m_fromAppRunPass, m_mode);
    }

    void leaveQueueOfInactive()
    {
        const bool hasKeys = m_throat.InputPending(true);
        if (m_fromAppRunPass || (m_mode == LoopStarts && !hasKeys))
            manager()->forgetQuiescence(m_document);
        if (hasKeys && m_mode == LoopStarts && !m_fromAppRunPass)
            m_mode = LoopWaits;
    }

    // What has to happen outside a command's context.
    void readOrRunHere()
    {
        m_document->SetProcessInputInMainUI();
        if (m_mode == LoopWaits)
            m_mode = commandLoop.readName(m_fromAppRunPass) ? LoopHasInput : LoopHasNoInput;
        else if (m_mode == LoopWantsApplicationRun)
            runPrepared();
        else
            m_mode = LoopStarts;
    }

    void runPrepared()
    {
        const ContextByte applicationContext(true);
        CommandProcessor* processor = GetCommandProcessor();
        const int result = commandLoop.runPrepared();
        if (!m_watcher.isDestroyed())
            processor->setCommandStatus(result);
        m_mode = LoopCommandRan;
    }

    bool hasToReturn()
    {
        if (m_watcher.isDestroyed() || ZrApAppImp::theApp()->isQuitting())
            return true;
        const CommandProcessor* processor = GetCommandProcessor();
        const bool switches = manager()->returnForDocSwitchPending();
        if (switches && manager()->curDocument()) {
            commandLoop.leave();
            if (ZrDisplay* display = ZrDisplay::curDisplay())
                display->Update(true);
        }
        return switches || !processor || processor->commandStatus() == RunResult::Quit ||
               manager()->curDocument() != m_document;
    }

    void forgetSessionRequest()
    {
        m_document->SetProcessInputInMainUI();
        if (CommandProcessor* processor = GetCommandProcessor())
            processor->setRunSessionWhenQuiescent(false);
    }

    CCmdThroat& m_throat;
    ZrApDocImpDocument* const m_document;
    const bool m_fromAppRunPass;
    DestroyedDocWatcher m_watcher;
    MainCmdLoopMode m_mode = LoopStarts;
};

} // namespace

RunningThroatPusherPopper::RunningThroatPusherPopper(CCmdThroat* throat) : m_throat(throat)
{
    CCmdThroat::PushRunningCmdThroat(throat);
}

RunningThroatPusherPopper::~RunningThroatPusherPopper()
{
    CCmdThroat::PopRunningCmdThroat();
    if (m_throat && std::find(running().begin(), running().end(), m_throat) == running().end())
        m_throat->m->running = CCmdThroat::State::Idle;
}

CCmdThroat::CCmdThroat(ZrApDocImpDocument* document) : m(std::make_unique<State>(*this, document)) {}

CCmdThroat::~CCmdThroat()
{
    RelZRXRetVal();
}

void CCmdThroat::Run(bool fromAppRunPass)
{
    RunningThroatPusherPopper scope(this);
    if (IsCmdThroatRunning()) {
        if (!fromAppRunPass && manager()->isApplicationContext())
            letHostTurn();
        return;
    }
    m->running = fromAppRunPass ? State::RunsForApplication : State::RunsForOther;
    if (!isReadyForCommands())
        return;
    ThroatRun run(*this, fromAppRunPass);
    run.run();
    if (run.documentDied())
        scope.forgetDestroyed();
}

bool CCmdThroat::isReadyForCommands()
{
    if (m->cmdReadySent)
        return true;
    if (commandLoop.begin() == -1) {
        manager()->forgetQuiescence(m->document);
        return false;
    }
    CmdReady();
    m->cmdReadySent = true;
    return true;
}

// Somebody outside wants input to be used while the loop already waits for it further out on the stack.
void CCmdThroat::letHostTurn()
{
    if (!InputPending(false))
        manager()->forgetQuiescence(m->document);
    if (!runMessageLoop())
        ZrApAppImp::theApp()->requestQuit();
}

void CCmdThroat::RunWhenIdle()
{
    m->runWhenIdle = true;
}

void CCmdThroat::ranWhenIdle()
{
    m->runWhenIdle = false;
}

void CCmdThroat::runCurrentDocCmdLoop(bool returnWhenQuiescent, MainCmdLoopMode& mode)
{
    if (CommandProcessor* processor = GetCommandProcessor())
        commandLoop.run(*processor, returnWhenQuiescent, mode);
}

bool CCmdThroat::IsCmdThroatRunning() const
{
    return m->running != State::Idle;
}

bool CCmdThroat::IsCmdThroatRecursing() const
{
    return std::count(running().begin(), running().end(), this) > 1;
}

bool CCmdThroat::waitsAtPrompt() const
{
    return m->running == State::RunsForApplication;
}

bool CCmdThroat::canRunSynchronously() const
{
    const DrawingView* view = windowOf(m->document);
    void* window = view ? view->windowHandle() : nullptr;
    return ZrFiber::IsSessionFiber() && !m->appContextCommand && (!window || IsWindowEnabled(window));
}

bool CCmdThroat::CanSwitchDocumentsSynchronously() const
{
    return !IsCmdThroatRunning();
}

CCmdThroat* CCmdThroat::GetCmdThroatFromCurFiber()
{
    return GetActiveCmdThroat();
}

CCmdThroat* CCmdThroat::RunningCmdThroat()
{
    return running().empty() ? nullptr : running().back();
}

void CCmdThroat::PushRunningCmdThroat(CCmdThroat* throat)
{
    if (throat)
        running().push_back(throat);
}

void CCmdThroat::PopRunningCmdThroat()
{
    if (!running().empty())
        running().pop_back();
}

CCmdThroat* GetActiveCmdThroat()
{
    const CommandProcessor* const processor = GetCommandProcessor();
    return processor ? processor->cmdThroat() : nullptr;
}

bool ZrFiber::IsSessionFiber()
{
    return !manager() || manager()->isApplicationContext();
}

bool ZrFiber::IsSessionOrDocumentFiber()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    return !throat || !throat->programs().GetRunningInfo();
}
