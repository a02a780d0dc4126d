// What the application object asks of its hosts, and what it answers without one.
#include "application/application_state.h"
#include "application/heart_beat.h"
#include "application/ZrManageResource.h"

void ZrApAppImp::setHost(IZrApAppHost* host)
{
    m_state->host = host;
}
void ZrApAppImp::setZorvHost(IZrApZorvApp* host)
{
    m_state->product = host;
}
void ZrApAppImp::setGuiHost(IZrApGuiHost* host)
{
    m_state->loop = m_state->gui = host;
}
void ZrApAppImp::setInputLoopHost(IZrApInputLoopHost* host)
{
    m_state->loop = host;
}
void ZrApAppImp::setProgressIndicatorHost(IZrApProgressIndicator* host)
{
    m_state->progress = host;
}
IZrApProgressIndicator* ZrApAppImp::getProgressIndicatorHost() const
{
    return m_state->progress;
}
void ZrApAppImp::setXrefNotificationHost(IZrXrefNotificationHost* host)
{
    m_state->xrefs = host;
}
bool ZrApAppImp::isZorv() const
{
    return m_state->product;
}
bool ZrApAppImp::hasGuiHost() const
{
    return m_state->gui;
}
bool ZrApAppImp::hasInputLoop() const
{
    return m_state->loop;
}
IZrApInputLoopHost* ZrApAppImp::inputLoopHost() const
{
    return m_state->loop;
}
bool ZrApAppImp::hasTypedAhead() const
{
    return m_state->loop && m_state->loop->hasTypedAhead();
}
bool ZrApAppImp::typeNextWord() const
{
    return m_state->loop && m_state->loop->typeNextWord();
}

// The product
bool ZrApAppImp::SetSDIMode(int mode, bool flag)
{
    return m_state->product ? m_state->product->SetSDIMode(mode, flag) : mode == 0;
}
int ZrApAppImp::GetSDIMode()
{
    return m_state->product ? m_state->product->GetSDIMode() : 0;
}
void ZrApAppImp::UpdateColors()
{
    if (m_state->product)
        m_state->product->UpdateColors();
}
void ZrApAppImp::LoadDVB(const wchar_t* file)
{
    if (m_state->product)
        m_state->product->LoadDVB(file);
}
void ZrApAppImp::ShowGraphicsWindow()
{
    if (m_state->product)
        m_state->product->ShowGraphicsWindow();
}
void ZrApAppImp::saveUiState()
{
    if (m_state->product)
        m_state->product->saveUiState();
}
bool ZrApAppImp::hostAllowsModalUi()
{
    return !m_state->product || m_state->product->isModalUiAllowed();
}
bool ZrApAppImp::isStartedMinimized()
{
    return m_state->product && m_state->product->isStartedMinimized();
}
int ZrApAppImp::getPageHeight()
{
    return m_state->product ? m_state->product->getPageHeight() : 0;
}
bool ZrApAppImp::isDialogActive()
{
    return m_state->product && m_state->product->isDialogActive();
}
bool ZrApAppImp::isInStartUp()
{
    return m_state->product && m_state->product->isInStartUp();
}

// The user interface
void ZrApAppImp::beginWaitCursor()
{
    if (m_state->gui)
        m_state->gui->beginWaitCursor();
}
void ZrApAppImp::endWaitCursor()
{
    if (m_state->gui)
        m_state->gui->endWaitCursor();
}
int ZrApAppImp::LoadStandardCursor(const wchar_t* name)
{
    return m_state->gui ? m_state->gui->LoadStandardCursor(name) : 0;
}
int ZrApAppImp::LoadCursor(unsigned id)
{
    return m_state->gui ? m_state->gui->LoadCursor(id) : 0;
}
void* ZrApAppImp::mainWindow()
{
    return m_state->gui ? m_state->gui->mainWindow() : nullptr;
}
bool ZrApAppImp::previewMessage(const tagMSG& message)
{
    return m_state->gui && m_state->gui->previewMessage(message);
}

void ZrApAppImp::enableGUI(int instruction, const GUID* except)
{
    if (instruction == 1)
        ++m_state->guiDisabled;
    else if (instruction == 0)
        --m_state->guiDisabled;
    if (m_state->gui)
        m_state->gui->enableGUI(instruction, except);
}
bool ZrApAppImp::isGUIEnabled()
{
    return m_state->gui ? m_state->gui->isGUIEnabled() : m_state->guiDisabled == 0;
}

// Progress
int ZrApAppImp::setupProgress(const wchar_t* label, int minimum, int maximum, bool cancellable)
{
    return m_state->progress ? m_state->progress->setupProgress(label, minimum, maximum, cancellable) : 0;
}
int ZrApAppImp::progress(int position)
{
    ZrApHeart::sendBeat();
    return m_state->progress ? m_state->progress->progress(position) : 0;
}
void ZrApAppImp::endProgress()
{
    if (m_state->progress)
        m_state->progress->endProgress();
}
void ZrApAppImp::endModal()
{
    if (m_state->progress)
        m_state->progress->endModal();
}

// Help, editing by double click, companions of the window
int ZrApAppImp::doHelp(const wchar_t* file, const wchar_t* topic, int command)
{
    const ZrManageResource resources; // a module that asks for help may have texts of its own
    return m_state->host ? m_state->host->doHelp(file, topic, command) : 0;
}
void ZrApAppImp::setHelpContext(const wchar_t* file, const wchar_t* topic)
{
    if (m_state->host)
        m_state->host->setHelpContext(file, topic);
}
int ZrApAppImp::doubleClickEdit(ZrDbObjectId entity, const wchar_t* command, const ZrGePoint3d& point)
{
    return m_state->host ? m_state->host->doubleClickEdit(entity, command, point) : 0;
}
const wchar_t* ZrApAppImp::entityEditCommand(const wchar_t* className, const ZrGePoint3d* point)
{
    return m_state->host ? m_state->host->entityEditCommand(className, point) : L"";
}
const wchar_t* ZrApAppImp::defaultSingleEntityEditCommand()
{
    return m_state->host ? m_state->host->defaultSingleEntityEditCommand() : L"'_.properties ";
}
const wchar_t* ZrApAppImp::defaultMultipleEntityEditCommand()
{
    return m_state->host ? m_state->host->defaultMultipleEntityEditCommand() : L"'_.quickproperties ";
}
void* ZrApAppImp::activeAutoCompleteWindow()
{
    return m_state->host ? m_state->host->activeAutoCompleteWindow() : nullptr;
}
void* ZrApAppImp::getIDispatch(bool addReference)
{
    return m_state->host ? m_state->host->getIDispatch(addReference) : nullptr;
}
ZrApApplicationStatusBar* ZrApAppImp::applicationStatusBar()
{
    return m_state->host ? m_state->host->applicationStatusBar() : nullptr;
}
ZrApToolTipService* ZrApAppImp::getToolTipService()
{
    return m_state->host ? m_state->host->getToolTipService() : nullptr;
}

// References to other drawings
void ZrApAppImp::watchXref(const wchar_t* path)
{
    if (m_state->xrefs)
        m_state->xrefs->watchXref(path);
}
void ZrApAppImp::ignoreXref(const wchar_t* path)
{
    if (m_state->xrefs)
        m_state->xrefs->ignoreXref(path);
}
void ZrApAppImp::showXrefNotification(const ZrXrefNotificationInfo& info)
{
    if (m_state->xrefs)
        m_state->xrefs->showXrefNotification(info);
}
