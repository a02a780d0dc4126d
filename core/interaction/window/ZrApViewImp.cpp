#include "window/ZrApViewImp.h"

#include <utility>

#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "commandline/command_line.h"
#include "coordinates/CDig.h"
#include "display/ZrDisplay.h"
#include "documents/current_document.h"
#include "documents/DwgViewTimers.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dynamicinput/CZrPointerInput.h"
#include "pal/messages.h"
#include "pal/View.h"
#include "reporting/usage_record.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "window/private/view_members.h"
#include "window/ZrApView.h"
#include "winemu/messages.h"

using Quenlark::Zorvexa::PAL::WindowingSystem::DeviceContext;

namespace
{
ZrApViewImp::Factory viewFactory = nullptr;
ZrSize<int> initialSize{};
IZrApRenderHost* renderHost = nullptr;

ZrDisplay* allocateNullDisplay(bool disableTrueColor)
{
    return new ZrNullDisplay(disableTrueColor);
}
} // namespace

ZrApViewImp::ZrApViewImp(ZrApDocument* document) : m(std::make_unique<State>(*this))
{
    m->document = document;
}

ZrApViewImp::~ZrApViewImp()
{
    RemoveActiveTool();
}

ZrApViewImp* ZrApViewImp::createInstance(ZrApDocument* document)
{
    return viewFactory ? viewFactory(document) : new ZrApViewImp(document);
}

void ZrApViewImp::setFactoryFunc(Factory factory)
{
    viewFactory = factory;
}

ZrApViewImp* ZrApViewImp::getImp(const ZrApView* view)
{
    return view ? view->imp() : nullptr;
}

int ZrApViewImp::initialize(const DeviceContext& surface)
{
    m->surface = surface;
    return 0;
}

int ZrApViewImp::finishInitialize()
{
    constexpr int noDisplay = 325;
    if (!m->surface.isValid())
        m->surface = DeviceContext::createDefault(initialSize);
    const auto allocator = zredIsInBackgroundMode() ? allocateNullDisplay : nullptr;
    RECT client{};
    if (renderHost || !GetClientRect(m->surface.window().rawNativePtr(), &client) ||
        client.right <= client.left)
        client = {0, 0, initialSize.cx, initialSize.cy};
    m->view = std::make_unique<Quenlark::Zorvexa::PAL::View>(m->surface.window());
    m->regenDisplay =
        std::make_unique<ZrRgDisplay>(getImpDocument()->rgDoc(), m->surface, prefs().DisableTrueColor,
                                      allocator, client.right - client.left, client.bottom - client.top);
    SetDisplay(m->regenDisplay->display());
    if (!m->display)
        return noDisplay;
    if (m->display->Init(0) != 0)
        return noDisplay;
    re_init_digitizer();
    m->display->EnableThreading(static_cast<unsigned>(getSysVarInt(L"VRELTHREAD")));
    UpdateColors();
    SetAttributeOverrideColor();
    m->gestures = std::make_unique<Quenlark::Zorvexa::ZrApGesture::Processor>(*this);
    UsageRecord record(L"WayPoint.DrawingView", L"State.DrawingView");
    record.add(L"Width", client.right - client.left);
    record.add(L"Height", client.bottom - client.top);
    record.add(L"SmoothLines", getSysVarInt(L"LINESMOOTHING") != 0);
    return 0;
}

int ZrApViewImp::initialShowWindow()
{
    if (ZrApDocImpDocument* const document = getImpDocument())
        document->updateTitle();
    if (m->host)
        m->host->viewShown();
    m->isShown = true;
    return m->display ? m->display->OnScreenResize(ZrDisplay::kQuiet) : 0;
}

int ZrApViewImp::terminate()
{
    RemoveActiveTool();
    m->gestures.reset();
    forgetSynchronisation();
    EmergencyDeleteDisplay();
    m->timers.reset();
    m->view.reset();
    return 0;
}

void ZrApViewImp::EmergencyDeleteDisplay()
{
    m->display = nullptr;
    m->regenDisplay.reset(); // its display takes itself back as the current one
}

void ZrApViewImp::onActivate(bool active)
{
    if (ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj())
        manager->onActivateDocument(m->document, active);
}

void ZrApViewImp::setHost(IZrApViewHost* host)
{
    m->host = host;
}

void ZrApViewImp::setZorvHost(IZrApZorvView* host)
{
    m->zorvHost = host;
}

ZrApDocument* ZrApViewImp::document() const
{
    return m->document;
}

ZrApDocImpDocument* ZrApViewImp::getImpDocument() const
{
    return static_cast<ZrApDocImpDocument*>(m->document);
}

CCmdThroat* ZrApViewImp::GetCmdThroat() const
{
    const ZrApDocImpDocument* const document = getImpDocument();
    return document ? document->GetCmdThroat() : nullptr;
}

ZrDocGlobals* ZrApViewImp::GetViewsDocGlobals() const
{
    const ZrApDocImpDocument* const document = getImpDocument();
    return document ? document->globals() : nullptr;
}

ZrRegenGlobals* ZrApViewImp::GetViewsRegenGlobals() const
{
    const ZrApDocImpDocument* const document = getImpDocument();
    return document ? document->zorvRegenGlobals() : nullptr;
}

ZrDisplay* ZrApViewImp::display() const
{
    return m->display;
}

void ZrApViewImp::SetDisplay(ZrDisplay* display)
{
    m->display = display;
    ZrDisplay::m_pCurDisplay = display;
    if (display && getImpDocument())
        display->setDatabase(getImpDocument()->database());
}

ZrRgDisplay* ZrApViewImp::regenDisplay() const
{
    return m->regenDisplay.get();
}

void* ZrApViewImp::windowHandle() const
{
    return m->surface.window().rawNativePtr();
}

bool ZrApViewImp::hasFocus() const
{
    return zrapGetRenderHost() || (m->view && m->view->hasFocus());
}

bool ZrApViewImp::isViewActive() const
{
    return m->host && m->host->isViewActive();
}

bool ZrApViewImp::isPtInView(const ZrPoint<int>& point) const
{
    return m->host && m->host->isPtInView(point);
}

bool ZrApViewImp::showDocumentControls()
{
    const ZrApAppImp* const application = ZrApAppImp::theApp();
    if (application && application->isMainThread())
        m->showsControls = m->host && m->host->showDocumentControls();
    return m->showsControls;
}

ZrApViewImp::Scrolling& ZrApViewImp::scrolling() const
{
    return m->scrolling;
}

bool ZrApViewImp::isEnterImeCompositionMode() const
{
    return !m->host || m->host->isEnterImeCompositionMode();
}

void ZrApViewImp::cancelImeMessage()
{
    if (m->host)
        m->host->cancelImeMessage();
}

void ZrApViewImp::resendCancelledImeMessage()
{
    if (m->host)
        m->host->resendCancelledImeMessage();
}

void ZrApViewImp::suppressResendEatenImeChar()
{
    if (m->host)
        m->host->suppressResendEatenImeChar();
}

bool ZrApViewImp::isShown() const
{
    return m->isShown;
}

ZrSize<int> ZrApViewImp::clientAreaSize() const
{
    return m->display ? ZrSize<int>{m->display->width(), m->display->height()} : ZrSize<int>{};
}

ZrPoint<int> ZrApViewImp::clientToScreen(const ZrPoint<int>& point) const
{
    return m->view ? m->view->clientToScreen(point) : point;
}

ZrPoint<int> ZrApViewImp::screenToClient(const ZrPoint<int>& point) const
{
    return m->view ? m->view->screenToClient(point) : point;
}

Quenlark::Zorvexa::PAL::View* ZrApViewImp::deviceDependentView() const
{
    return m->view.get();
}

ZrApCommandLineEditor* ZrApViewImp::commandLineEditor()
{
    return ZrApCommandLineManager::current()->activeCommandLineEditor();
}

ZrApInputBuffer* ZrApViewImp::commandLineInputBuffer()
{
    const ZrApCommandLineEditor* const editor = commandLineEditor();
    return editor ? editor->promptAndInput()->inputBuffer() : nullptr;
}

ZrApCommandLineHistory* ZrApViewImp::commandLineHistory()
{
    const ZrApCommandLineEditor* const editor = commandLineEditor();
    return editor ? editor->history() : nullptr;
}

CZrPointerInput* ZrApViewImp::getPointerInputManager() const
{
    return getImp(curView()) == this ? CZrPointerInput::current() : nullptr;
}

CZrDynInput* ZrApViewImp::getCurDynInputManager() const
{
    return getImp(curView()) == this ? zredGetCurDynInputManager() : nullptr;
}

bool ZrApViewImp::hasActiveDynInputWindow() const
{
    const CZrDynInput* const input = getCurDynInputManager();
    return input && input->isVisible();
}

ZrApView* curView()
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocImpDocument* const document = manager ? manager->curDocumentImp() : nullptr;
    return document ? document->view() : nullptr;
}

void IZrApRenderHost::setHost(IZrApRenderHost* host)
{
    renderHost = host;
}

IZrApRenderHost* zrapGetRenderHost()
{
    return renderHost;
}

void zredSetInitialViewSize(int width, int height)
{
    initialSize = {width, height};
}

void* ZorvGetCurrentDwgView()
{
    const ZrApDocImpDocument* document = currentDocument();
    const ZrApViewImp* view = document ? document->viewImp() : nullptr;
    return view ? view->windowHandle() : nullptr;
}

[[maybe_unused]] static const bool isKnownBelow = [] {
    windowOf = [](const ZrApDocument* document) -> DrawingView* {
        return document ? static_cast<const ZrApDocImpDocument*>(document)->viewImp() : nullptr;
    };
    return true;
}();
