// The program from the start to the end, as its host drives it.
#include "application/application_state.h"
#include "application/ZrApApp.h"
#include "application/ZrManageResource.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/editor_notices.h"
#include "start/startup_steps.h"
#include "throat/CCmdThroat.h"
#include "throat/message_loop.h"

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
    if (!loadResource(parameters) || !runStartupSteps(*this))
        return Zorv::eVetoed;
    afterInit();
    return Zorv::eOk;
}

int ZrApAppImp::terminate()
{
    beforeTerminate();
    if (!isZorv())
        zredSendQuitWillStart();
    takeBackStartupSteps(*this);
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

int ZrApApp::initialize(const ZrApInitParams* parameters)
{
    const ZrManageResource resources;
    return m_imp->initialize(parameters);
}
void ZrApApp::run()
{
    const ZrManageResource resources;
    m_imp->run();
}
int ZrApApp::terminate()
{
    const ZrManageResource resources;
    return m_imp->terminate();
}
