// What the application object holds for as long as the process lives.
#include "application/application_state.h"
#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/Thread.h"

bool ZrApAppImp::smbIsInitialized = false;

ZrApAppImp::ZrApAppImp() : m_state(std::make_unique<State>())
{
    smbIsInitialized = true;
}
ZrApAppImp::~ZrApAppImp()
{
    smbIsInitialized = false;
}

bool ZrApAppImp::onIdle()
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    return documents && documents->onIdle();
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
