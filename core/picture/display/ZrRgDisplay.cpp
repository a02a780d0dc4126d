/*
 * Sets up what the displays of a process share, and ties one display to the document of a view.
 * The service holds two hosts: one hears of start and end, the other leads to the current document
 * and its lock mode. A view makes its display in the constructor, leaves a pointer to itself in
 * the document and clears it when it goes. A regeneration checks the document, clears windows and
 * then calls the global regenerate.
 */
#include "display/ZrRgDisplay.h"

#include <utility>

#include "application/class_queue.h"
#include "application/current_drawing.h"
#include "application/ZrRegenGlobals.h"
#include "display/display_services.h"
#include "display/ZrDisplay.h"
#include "pal/View.h"
#include "regeneration/regenerate.h"
#include "runtime/status.h"
#include "settings/preference_block.h"
#include "viewports/ui_elements.h"
#include "viewports/ZrViewport.h"

void ZrRgServiceHost::OnInitialize()
{
    PreferenceBlock& settings = prefs();
    settings.TREEMAX = 10'000'000;
    settings.CROSSHAIRZ = true;
    settings.APERTURE = 10;
    settings.PICKBOX = 3;
    settings.Grips = 2;
    settings.APBOX = 0;
    settings.UcsIcon3d = 1;
    settings.UcsIconSize = 50;
}

ZrRgService& ZrRgService::instance()
{
    static ZrRgService service;
    return service;
}

// Class objects come first and the host is told last, so OnInitialize runs with everything set up;
// terminate goes the other way round.
bool ZrRgService::initialize(IZrRgServiceHost* host, bool enableVrelThreading)
{
    m_enableThreading = enableVrelThreading;
    zrrxInitializeClassObjects();
    ZrVportUiElementsMgr::GetInstance().initialize();
    m_host = host;
    if (host)
        host->OnInitialize();
    return true;
}

void ZrRgService::terminate()
{
    if (m_host)
        m_host->OnTerminate();
    m_host = nullptr;
    // After another initialize the document host has to be set again, or curZrRgDoc returns null.
    m_docHost = nullptr;
    ZrVportUiElementsMgr::GetInstance().unInitialize();
    zrrxDeleteClassObjects();
}

ZrRgDoc* curZrRgDoc()
{
    const IZrRgDocHost* const host = ZrRgService::instance().zrRgDocHost();
    return host ? host->currentDoc() : nullptr;
}

int ZrRgDoc::lockMode() const
{
    IZrRgDocHost* const host = ZrRgService::instance().zrRgDocHost();
    const IZrRgDocLockHost* const locks = host ? host->lockHost() : nullptr;
    return locks ? locks->lockMode(this) : 0;
}

ZrRegenGlobals* ZrRgDoc::regenGlobals() const
{
    return m_document ? m_document->zorvRegenGlobals() : nullptr;
}

ZrRgDisplay::ZrRgDisplay(ZrRgDoc* document,
                         const Quenlark::Zorvexa::PAL::WindowingSystem::DeviceContext& surface,
                         bool disableTrueColor, Allocator allocator, int width, int height)
{
    if (!document)
        return;
    // The document points back here from now on, even if the allocator then returns null. It must
    // outlive this object, whose destructor writes to it.
    m_document = document;
    m_document->m_display = this;
    m_display.reset(allocator ? allocator(disableTrueColor) : new ZrDisplay(disableTrueColor));
    if (!m_display)
        return;
    m_display->setRegenDocument(document);
    m_display->setWindowSize(width, height);
    m_display->setScale(zredGetDpiScalingValue());
    m_display->setNativeWindow(surface.window().rawNativePtr());
    m_display->Init(0);
    m_display->EnableThreading(ZrRgService::instance().enableVrelThreading());
    m_display->OnScreenResize(ZrDisplay::kQuiet);
}

ZrRgDisplay::~ZrRgDisplay()
{
    if (m_document)
        m_document->m_display = nullptr;
}

int ZrRgDisplay::regenerate()
{
    if (!m_document)
        return Zorv::eNoDocument;
    if (!m_document->database())
        return Zorv::eNoDatabase;
    if (m_document->database() != curDwg)
        return Zorv::eNotWorkingDatabase;
    clearWindows();
    // The flag falls only after the checks above have passed, so a call that fails on them leaves
    // the preparation to a later one.
    if (std::exchange(m_firstRegen, false))
        prepareForFirstRegen();
    noteRegenIsNeeded();
    ::regenerate(What::All);
    return Zorv::eOk;
}

void ZrRgDisplay::clearWindows()
{
    if (!m_display)
        return;
    // Relies on regenerate having checked m_document. With one viewport, none, or no globals, just
    // the current window is cleared.
    const ZrRegenGlobals* const globals = m_document->regenGlobals();
    const ZrViewport* const first = globals ? globals->GetViewportWindowList() : nullptr;
    if (first && first->next())
        m_display->clearAllWindows();
    else
        m_display->clearCurWindow();
}

void ZrRgDisplay::prepareForFirstRegen()
{
    zrdbSetCurDwgGraphicalSpaces(false);
    if (ZrViewport* const viewport = GetCurVP())
        viewport->InitializeViewport(false);
}

void ZrRgDisplay::update() const
{
    if (m_display)
        m_display->ForceUpdateDisplay(false);
}
