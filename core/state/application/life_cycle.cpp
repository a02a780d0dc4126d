// The application object from its first request to the end of the process.
#include "application/application_state.h"
#include "application/message_names.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/CCmdThroat.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/editor_notices.h"
#include "pal/Thread.h"
#include "runtime/status.h"
#include "start/startup_steps.h"

bool ZrApAppImp::smbIsInitialized = false;

ZrApAppImp::ZrApAppImp() : m_state(std::make_unique<State>())
{
    smbIsInitialized = true;
}
ZrApAppImp::~ZrApAppImp()
{
    smbIsInitialized = false;
}

int ZrApAppImp::initialize(const ZrApInitParams* parameters)
{
    m_state->initializing = true;
    m_state->quitting = false;
    beforeInit();
    if (!m_state->parameters)
        m_state->parameters =
            parameters ? std::make_unique<ZrApInitParams>(*parameters) : std::make_unique<ZrApInitParams>();
    findStartFolder();
    m_state->defaults = std::make_unique<CZrAppDefaults>();
    if (!loadResource(parameters) || !m_state->steps.start(*this))
        return Zorv::eVetoed;
    afterInit();
    return Zorv::eOk;
}

int ZrApAppImp::terminate()
{
    beforeTerminate();
    if (!isZorv())
        zredSendQuitWillStart();
    m_state->steps.stop(*this);
    unloadResource();
    afterTerminate();
    m_state->parameters.reset();
    m_state->initializing = false;
    m_state->runState = 0;
    return Zorv::eOk;
}

void ZrApAppImp::run()
{
    do
        internalRun();
    while (!isQuitting());
}

void ZrApAppImp::internalRun()
{
    if (CCmdThroat* throat = GetActiveCmdThroat()) {
        throat->setEditorReady(true);
        throat->Run(true);
        throat = GetActiveCmdThroat(); // the run may have closed documents
        if (throat && !throat->InputPending(true))
            CCmdThroatReactor::sendPollForInputNotification(throat);
    }
    if (!runMessageLoop())
        requestQuit();

    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (!documents)
        return;
    if (documents->documentCount() == 0) {
        if (documents->closeAllIsImminent() == ZrApDocImpManager::kQuitting)
            requestQuit();
        documents->setCloseAllIsImminent(ZrApDocImpManager::kNoClose);
    }
    if (!isQuitting() && documents->returnForDocSwitchPending())
        documents->FinishMdiDocSwitch();
}

void ZrApAppImp::requestQuit()
{
    m_state->quitting = true;
}
bool ZrApAppImp::isQuitting() const
{
    return m_state->quitting;
}
void ZrApAppImp::resetQuitState()
{
    m_state->quitting = false;
}
bool ZrApAppImp::isInitializing() const
{
    return m_state->initializing;
}
void ZrApAppImp::endInitializing()
{
    m_state->initializing = false;
}
int ZrApAppImp::runState() const
{
    return m_state->runState;
}
void ZrApAppImp::setRunState(int state)
{
    m_state->runState = state;
}

CZrAppDefaults* ZrApAppImp::getDefaults() const
{
    return m_state->defaults.get();
}
ZrApRecentDocumentListImp* ZrApAppImp::getRecentDocs() const
{
    return m_state->recentDocuments.get();
}
ZrApInitParamsImp* ZrApAppImp::initParamsImp()
{
    return m_state->parameters ? ZrApInitParamsImp::getImp(m_state->parameters.get())
                               : &m_state->defaultParameters;
}
const ZrApInitParamsImp* ZrApAppImp::initParamsImp() const
{
    return const_cast<ZrApAppImp*>(this)->initParamsImp();
}
bool ZrApAppImp::isOleServer() const
{
    return initParamsImp()->oleServer;
}
bool ZrApAppImp::isMainThread() const
{
    return Quenlark::Zorvexa::PAL::Thread::isMainThread();
}

ZrDocGlobals* ZrApAppImp::getDefaultDocGlobals(bool create)
{
    if (!m_state->defaultGlobals && create)
        m_state->defaultGlobals = std::make_unique<ZrDocGlobals>(nullptr);
    return m_state->defaultGlobals.get();
}
