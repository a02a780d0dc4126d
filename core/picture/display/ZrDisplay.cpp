#include "display/ZrDisplay.h"

#include <algorithm>
#include <utility>

#include "application/ZrRegenGlobals.h"
#include "display/colour_palette.h"
#include "display/private/display_members.h"
#include "display/ZrRgDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "pal/Settings.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewaids/window_border.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

ZrDisplay* ZrDisplay::m_pCurDisplay = nullptr;

ZrDisplay::ZrDisplay(bool) : m(std::make_unique<Members>())
{
    markIndex(kSheetIndex, true);
}

ZrDisplay::~ZrDisplay()
{
    Term();
    if (m_pCurDisplay == this)
        m_pCurDisplay = nullptr;
}

int ZrDisplay::Init(int)
{
    if (m->isRunning)
        return 0;
    setBackground(static_cast<std::uint32_t>(prefs().Background));
    followSettings();
    m->isRunning = OnScreenResize(kStart) == 1;
    return m->isRunning ? 0 : -1;
}

void ZrDisplay::followSettings()
{
    setAAType(getSysVarInt(L"LINESMOOTHING") != 0 && !zrEnvVarExists(L"FORCECLOSE_LINESMOOTH"));
    SetSelectionEffect(getSysVarInt(L"SELECTIONEFFECT") != 0);
    SetHighlightColor(getSysVarInt(L"SELECTIONEFFECTCOLOR"), true);
    SetDragEffect(getSysVarInt(L"DRAGCOLOR"));
    HighlightImageFrameOnly(getSysVarInt(L"IMAGEHLT") == 0);
    setImageDragPreview(getSysVarInt(L"IMAGEDRAGPREVIEW") != 0);
}

void ZrDisplay::Term()
{
    stopTimers();
    if (!std::exchange(m->isRunning, false))
        return;
    m->savedHighlights.clear();
    Vrel::Terminate();
    tellDocument(false);
}

// The pointer is heard only where there is something to point at.
void ZrDisplay::tellDocument(bool shown)
{
    if (IZrRgZorvDoc* const document = m->document ? m->document->zorvDocument() : nullptr)
        document->setInDrawingEditor(shown);
}

void ZrDisplay::End()
{
    if (m->isRunning && curDisplay() == this)
        for (ALLWNDSIterHelper each; !each.done(); each.next())
            winClose(true, false);
    Term();
}

int ZrDisplay::OnScreenResize(ResizeScreen reason)
{
    constexpr int failed = -1;
    DisplayInfo info;
    const bool isStart = reason == kStart;
    if (!isStart && !m->isRunning)
        return 1;
    const int done =
        isStart ? Vrel::InitializeGraphics(&m->window, info) : Vrel::NotifyScreenResize(&m->window, info);
    if (isStart)
        tellDocument(true);
    if (!done)
        return failed;
    layOutViewports();
    updateLineWeightSettings();
    return 1;
}

void ZrDisplay::layOutViewports()
{
    const ZrRegenGlobals* const globals = m->document ? m->document->regenGlobals() : nullptr;
    for (ZrViewport* each = globals ? globals->GetViewportWindowList() : nullptr; each; each = each->next()) {
        each->setDisplay(this);
        each->InitFromViewDescriptor(false, each->index() >= 0);
    }
    if (curDisplay() != this)
        return;
    placeViewports(); // the sheet may have come last
    drawWindowBorder(*this);
}

void ZrDisplay::resetDisplay()
{
    updateLineWeightSettings();
    invalidateGraphics();
}

// The device paints on as many threads as help, and is done when it answers.
void ZrDisplay::EnableThreading(unsigned) {}

// Objects that wait

RegenQueue& ZrDisplay::regenQueue()
{
    return m->queue;
}

int ZrDisplay::regenQueueCount() const
{
    return m->queue.count();
}

bool ZrDisplay::queueForRegen(ZrDbStub* entity)
{
    return !m->isQueueBlocked && m->queue.insert(entity);
}

void ZrDisplay::blockRegenQueue(bool block)
{
    m->isQueueBlocked = block;
}

void ZrDisplay::forgetDrawing()
{
    m->queue.clear();
    m->savedHighlights.clear();
    m->places.forget();
    Vrel::RemoveGraphics(kMainMode);
}

[[maybe_unused]] static const bool forgets = onForgetDrawing([](ZrApDocImpDocument* document) {
    const ZrRgDisplay* const shown = document->rgDoc()->display();
    if (ZrDisplay* const display = shown ? shown->display() : nullptr)
        display->forgetDrawing();
});

// The document

ZrRgDoc* ZrDisplay::regenDocument() const
{
    return m->document;
}

void ZrDisplay::setRegenDocument(ZrRgDoc* document)
{
    m->document = document;
}

ZrDbDatabase* ZrDisplay::database() const
{
    return m->database;
}

void ZrDisplay::setDatabase(ZrDbDatabase* database)
{
    m->database = database;
}

const ZrGfxWin& ZrDisplay::window() const
{
    return m->window;
}

void ZrDisplay::setWindowSize(int width, int height)
{
    constexpr int least = 2;
    m->window.setsize(width > 0 ? width : least, height > 0 ? height : least);
}

int ZrDisplay::width() const
{
    return m->window.m_width;
}

int ZrDisplay::height() const
{
    return m->window.m_height;
}

void ZrDisplay::setNativeWindow(void* window)
{
    m->window.m_nativeWindow = window;
}

void* ZrDisplay::nativeWindow() const
{
    return m->window.m_nativeWindow;
}

double ZrDisplay::scale() const
{
    return m->window.m_scale;
}

void ZrDisplay::setScale(double scale)
{
    m->window.m_scale = scale;
}
