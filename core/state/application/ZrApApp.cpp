#include "application/ZrApApp.h"

#include "application/ZrApAppImp.h"
#include "application/ZrManageResource.h"
#include "documents/recent_documents.h"

ZrApApp* ZrApApp::theApp()
{
    static ZrApApp* const application = new ZrApApp(ZrApAppImp::theApp());
    return application;
}

void ZrApApp::setHost(IZrApAppHost* host)
{
    m_imp->setHost(host);
}
void ZrApApp::setGuiHost(IZrApGuiHost* host)
{
    m_imp->setGuiHost(host);
}
void ZrApApp::setInputLoopHost(IZrApInputLoopHost* host)
{
    m_imp->setInputLoopHost(host);
}
void ZrApApp::setProgressIndicatorHost(IZrApProgressIndicator* host)
{
    m_imp->setProgressIndicatorHost(host);
}
IZrApProgressIndicator* ZrApApp::getProgressIndicatorHost()
{
    return m_imp->getProgressIndicatorHost();
}
void ZrApApp::setXrefNotificationHost(IZrXrefNotificationHost* host)
{
    m_imp->setXrefNotificationHost(host);
}
bool ZrApApp::hasGuiHost()
{
    return m_imp->hasGuiHost();
}
bool ZrApApp::hasInputLoop()
{
    return m_imp->hasInputLoop();
}

// All below may load texts, and the caller may have texts of its own.

bool ZrApApp::onIdle()
{
    const ZrManageResource resources;
    return m_imp->onIdle();
}

ZrApColorSettings* ZrApApp::getColorSettings()
{
    return m_imp->getColorSettings();
}

void ZrApApp::enableGUI(int instruction, const GUID* except)
{
    const ZrManageResource resources;
    m_imp->enableGUI(instruction, except);
}
bool ZrApApp::isGUIEnabled()
{
    return m_imp->isGUIEnabled();
}
void ZrApApp::beginModalState()
{
    const ZrManageResource resources;
    m_imp->beginModalState();
}
void ZrApApp::endModalState()
{
    const ZrManageResource resources;
    m_imp->endModalState();
}
int ZrApApp::LoadStandardCursor(const wchar_t* name)
{
    return m_imp->LoadStandardCursor(name);
}
int ZrApApp::LoadCursor(unsigned id)
{
    return m_imp->LoadCursor(id);
}
void* ZrApApp::mainWindow()
{
    return m_imp->mainWindow();
}
bool ZrApApp::previewMessage(const tagMSG& message)
{
    return m_imp->previewMessage(message);
}
bool ZrApApp::notifyMessagePreviewObservers(tagMSG& message)
{
    const ZrManageResource resources;
    return m_imp->notifyMessagePreviewObservers(message, true);
}

int ZrApApp::setupProgress(const wchar_t* label, int minimum, int maximum, bool cancellable)
{
    return m_imp->setupProgress(label, minimum, maximum, cancellable);
}
int ZrApApp::progress(int position)
{
    return m_imp->progress(position);
}
void ZrApApp::endProgress()
{
    m_imp->endProgress();
}
void ZrApApp::endModal()
{
    m_imp->endModal();
}

int ZrApApp::doHelp(const wchar_t* file, const wchar_t* topic, int command)
{
    return m_imp->doHelp(file, topic, command);
}
void ZrApApp::setHelpContext(const wchar_t* file, const wchar_t* topic)
{
    m_imp->setHelpContext(file, topic);
}
int ZrApApp::doubleClickEdit(ZrDbObjectId entity, const wchar_t* command, const ZrGePoint3d& point)
{
    const ZrManageResource resources;
    return m_imp->doubleClickEdit(entity, command, point);
}
const wchar_t* ZrApApp::entityEditCommand(const wchar_t* className, const ZrGePoint3d* point)
{
    const ZrManageResource resources;
    return m_imp->entityEditCommand(className, point);
}
const wchar_t* ZrApApp::defaultSingleEntityEditCommand()
{
    return m_imp->defaultSingleEntityEditCommand();
}
const wchar_t* ZrApApp::defaultMultipleEntityEditCommand()
{
    return m_imp->defaultMultipleEntityEditCommand();
}
void* ZrApApp::activeAutoCompleteWindow()
{
    return m_imp->activeAutoCompleteWindow();
}
void* ZrApApp::getIDispatch(bool addReference)
{
    return m_imp->getIDispatch(addReference);
}
ZrApApplicationStatusBar* ZrApApp::applicationStatusBar()
{
    return m_imp->applicationStatusBar();
}
void ZrApApp::setCoordinatesStr(const ZrString& text, bool isCoordinates)
{
    if (ZrApApplicationStatusBar* const bar = applicationStatusBar())
        isCoordinates ? bar->showCoordinates(text.c_str()) : bar->showText(text.c_str());
}
ZrApToolTipService* ZrApApp::getToolTipService()
{
    return m_imp->getToolTipService();
}

void ZrApApp::watchXref(const wchar_t* path)
{
    m_imp->watchXref(path);
}
void ZrApApp::ignoreXref(const wchar_t* path)
{
    m_imp->ignoreXref(path);
}
void ZrApApp::showXrefNotification(const ZrXrefNotificationInfo& info)
{
    m_imp->showXrefNotification(info);
}

void SetEnableFileMRUList(bool enable)
{
    if (ZrApRecentDocumentListImp* recent = ZrApAppImp::theApp()->getRecentDocs())
        recent->EnableUi(enable);
}
