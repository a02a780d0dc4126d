#include "modules/application/host_hooks.h"

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/CZrStdSupport.h"
#include "application/host_hooks.h"
#include "application/messages.h"
#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "application/ZrDocGlobals.h"
#include "documents/current_document.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/main_frame.h"
#include "properties/layer_command.h"
#include "regeneration/new_views.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/application_defaults.h"
#include "settings/preference_block.h"
#include "settings/search_path.h"
#include "viewports/pview.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

bool GetStartInZeroDocStateFlagWithHiddenDoc()
{
    constexpr short hiddenDrawing = 3;
    return GetStartupFlag() == hiddenDrawing;
}
void SetStartInZeroDocStateFlag(int mode)
{
    SetStartupFlag(mode);
}

void zredAppendSearchPath(const ZrString& folder)
{
    MainSearchPath::AppendSearchPath(folder);
}
void zredRemoveSearchPath(const ZrString& folder)
{
    MainSearchPath::RemoveSearchPath(folder);
}

const wchar_t* GetResourceString(int id)
{
    static ZrString text;
    text = rcCoreMsg(static_cast<unsigned>(id));
    return text;
}

namespace
{
unsigned hiddenWarnings = 0;
unsigned moreHiddenWarnings = 0;

void setBits(unsigned& bits, unsigned mask, bool on)
{
    bits = on ? bits | mask : bits & ~mask;
}
} // namespace

void zredSetHideWarningDialogs(unsigned mask, bool hide)
{
    setBits(hiddenWarnings, mask, hide);
}
bool zredGetHideWarningDialogs(unsigned mask)
{
    return (hiddenWarnings & mask) == mask;
}
void zredSetMoreHideWarningDialogs(unsigned mask, bool hide)
{
    setBits(moreHiddenWarnings, mask, hide);
}
bool zredGetMoreHideWarningDialogs(unsigned mask)
{
    return (moreHiddenWarnings & mask) == mask;
}

bool getShowHyperlinkCursor()
{
    return prefs().ShowHyperlinkCursor;
}
void DisplayLastSearchError(int mode)
{
    MainSearchPath::DisplayLastError(static_cast<ZrSearchPath::DisplayMode>(mode));
}

void SetIsCurrentDwgNamed(bool named)
{
    if (ZrApDocImpDocument* document = currentDocument())
        document->setNamed(named);
}

bool IsMultiDocumentActivationEnabled()
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    return documents && documents->isDocumentActivationEnabled();
}
bool EnableMultiDocumentActivation(bool enable)
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (!documents)
        return false;
    return (enable ? documents->enableDocumentActivation() : documents->disableDocumentActivation()) ==
           Zorv::eOk;
}

void SetAssociatedURLInDoc(const wchar_t* url)
{
    if (ZrDocGlobals* globals = GetDocGlobals())
        globals->setAssociatedUrl(url);
}
void SetCommandURLInDoc(const wchar_t* url)
{
    if (ZrDocGlobals* globals = GetDocGlobals())
        globals->setCommandUrl(url);
}
void SetSavedToAssociatedURLInDoc(bool saved)
{
    if (ZrDocGlobals* globals = GetDocGlobals())
        globals->setSavedToAssociatedUrl(saved);
}
void SetCommandInProgressInDoc(short level)
{
    if (ZrDocGlobals* globals = GetDocGlobals())
        globals->setCommandInProgress(level);
}

ZrApToolTipService* zredGetToolTipService()
{
    return ZrApAppImp::theApp()->getToolTipService();
}
const wchar_t* zredDefaultSingleEntityEditCommand()
{
    return L"'_.properties ";
}
const wchar_t* zredDefaultMultipleEntityEditCommand()
{
    return L"'_.quickproperties ";
}

// Pictures are drawn without special hardware, so there is none to leave out or to choose.
void disableHardwareAcceleration() {}
void setConfigForceDevice(const wchar_t*) {}

void SetStartupFlag(int mode)
{
    ZrRxVariablesDictionary::setInt16(L"STARTUP", static_cast<short>(mode));
}

bool GetDefaultHelpPath(bool compiled, ZrString& path)
{
    const ZrString given = ZrRxVariablesDictionary::getString(L"HELPPREFIX");
    if (!given.empty() && MainSearchPath::FindExactName(given, path, 0))
        return true;
    const wchar_t* name = IsWBHelpSupport() ? L"zorv.html" : compiled ? L"zorv.chm" : L"zorv.hlp";
    return MainSearchPath::FindExactName(name, path, 0);
}

void GetTemplateFileLocation(ZrString& folder)
{
    folder = GetTemplateDir();
    if (folder.empty())
        folder = GetDefaultTemplateDir();
}

bool InDrawingEditor()
{
    constexpr int inEditor = 2;
    return ZrApAppImp::theApp()->runState() == inEditor;
}

bool ZorvIsQuitting()
{
    return ZrApAppImp::theApp()->isQuitting();
}

bool IsZorvStartingMinimized()
{
    return ZrApAppImp::theApp()->isStartedMinimized();
}

bool IsZorvStartedByOLE()
{
    return ZrApAppImp::theApp()->isOleServer();
}

bool wasZORVStartedWithScript()
{
    return !ZrApAppImp::theApp()->initParamsImp()->startupScript.empty();
}

bool zredIsZrxSupported()
{
    return ZrApAppImp::theApp()->isZorv();
}

const CZrUiPathname& getCurrentDirPrefix()
{
    return ZrApAppImp::theApp()->GetCurrentDirPrefix();
}

void setShowHyperlinkCursor(bool show)
{
    ZrApAppImp::theApp()->getDefaults()->SetShowHyperlinkCursor(show);
}

bool zredDisableDbMod(bool disable, bool resetsCounter)
{
    if (ZrDocGlobals* const globals = GetDocGlobals(); globals && resetsCounter)
        globals->SetModifiedEntityCount(0, 0);
    return changesAreIgnored() = disable;
}

void updateStatusBarViewportScale()
{
    if (currentDocument())
        statusLineChanges(StatusLinePart::UsersLineAlsoUnchanged);
}

void zrediUpdate2DView()
{
    if (!GetCurVP())
        return;
    const pview view = GetCurVP()->to_pview();
    estnewview(&view, true);
}

void CanEndDwgViewResizing()
{
    if (ZrApViewImp* const view = ZrApViewImp::getImp(curView()))
        view->setNeedResizeDisplay(false);
}

void EnableFloatingWindowsHook(int enable)
{
    if (ZrApAppImp::theApp()->isMainThread())
        ZrApMainFrameImp::theFrame()->enableFloatingWindows(enable);
}

void LayerCommandLine()
{
    cchLAYER();
}

CZrStdSupport* zrStdSupportManager()
{
    static CZrStdSupport support;
    return &support;
}
