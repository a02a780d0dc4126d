/*
 * Keeps the state of one viewport and carries a change of its view on to projection, window, scale
 * and display. SetupView is the main path: it stores the view, builds the projection, places the
 * window, and then either moves over the sheet it has or lays a new one. RestoreView goes the same
 * way but puts back a saved scale instead of working one out. All state lies behind m, and the
 * viewports of a drawing are chained through next.
 */
#include "viewports/ZrViewport.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpManager.h"
#include "drawcontext/ZrGiContextImp.h"
#include "graphics/vrel.h"
#include "regeneration/plot_queries.h"
#include "variables/system_variables.h"
#include "viewports/graphics_view.h"
#include "viewports/layout_viewports.h"
#include "viewports/private/viewport_state.h"
#include "viewports/view_notice.h"
#include "viewports/view_state.h"
#include "viewports/viewport_list.h"

// Starts lightweight, so making or copying one opens no window on the display;
// InitializeViewport(false) does that later.
ZrViewport::ZrViewport() : m(std::make_unique<State>(*this))
{
    InitializeViewport(true);
}

ZrViewport::ZrViewport(const ZrViewport& other) : ZrViewport()
{
    *this = other;
}

// Index, number, display, record, entity and the link to the next one aren't copied, so the target
// keeps its own identity. The projection and scale come along, so nothing has to be worked out
// again.
ZrViewport& ZrViewport::operator=(const ZrViewport& other)
{
    m->settings = other.m->settings;
    m->projection = other.m->projection;
    m->scale = other.m->scale;
    m->frozenLayers = other.m->frozenLayers;
    m->ucs = other.m->ucs;
    std::tie(m->left, m->bottom, m->right, m->top) =
        std::tie(other.m->left, other.m->bottom, other.m->right, other.m->top);
    return *this;
}

// One slot for all viewports: registering again replaces the callback before.
static void (*viewportGoes)(ZrViewport*) = nullptr;

void zrediRegVpCb(void (*callback)(ZrViewport*))
{
    viewportGoes = callback;
}

ZrViewport::~ZrViewport()
{
    // Called while m still exists, so the callback can still ask the viewport for its number or
    // settings.
    if (viewportGoes)
        viewportGoes(this);
}

ViewportSettings& ZrViewport::settings()
{
    return m->settings;
}

const ViewportSettings& ZrViewport::settings() const
{
    return m->settings;
}

void ZrViewport::InitializeViewport(bool lightweight)
{
    constexpr double usualHeight = 9;
    m->settings = {};
    // Set before EstablishViewTransform, which builds the projection from these settings.
    m->settings.view.height = usualHeight;
    m->frozenLayers.clear();
    m->marks = {};
    m->isOnScreen = true;
    EstablishViewTransform();
    if (ZrDisplay* const display = lightweight ? nullptr : ZrDisplay::curDisplay()) {
        zrgiAddViewId(this);
        setDisplay(display);
        // The window is reopened only if the viewport has an index already, that is, if the
        // display knows it.
        InitFromViewDescriptor(true, m->index >= 0);
        InitializeScaling();
    }
}

void ZrViewport::MaxInit()
{
    // Cleared first, so that this viewport doesn't hold its old number while nextwid runs.
    m->number = 0;
    m->number = static_cast<short>(nextwid());
    m->settings.lowerLeft = {0, 0};
    m->settings.upperRight = {1, 1};
    InitFromViewDescriptor(false, false);
}

void ZrViewport::SetPaperspaceDefaults()
{
    constexpr int sheet = 1;
    const ViewportSettings usual;
    ViewportSettings& settings = m->settings;
    settings = {};
    // The cast keeps the fraction: 800 by 600 pixels give 1.33, not 1.
    settings.aspectRatio = static_cast<double>(pixelWidth()) / pixelHeight();
    settings.ucsIcon = 1;
    settings.gridDisplay = usual.gridDisplay;
    m->number = sheet;
    m->clipped.reset();
    m->record = m->entity = {};
    m->frozenLayers.clear();
    if (const ZrDbHeader* const header = activeHeader()) {
        const ZrGeVector2d size = header->plimmax() - header->plimmin();
        // The limits must fit both ways. With limits of 12 by 9, an aspect ratio of 2 gives max(12
        // / 2, 9) = 9, and a ratio of 1 gives 12.
        settings.view.height = std::max(size.x / settings.aspectRatio, size.y);
        settings.view.centre = header->plimmin() + size / 2;
    }
    EstablishViewTransform();
}

int ZrViewport::index() const
{
    return m->index;
}

short ZrViewport::windowNumber() const
{
    return m->number;
}

void ZrViewport::setIndex(int index)
{
    m->index = index;
}

void ZrViewport::setWindowNumber(short number)
{
    m->number = number;
}

ZrDisplay* ZrViewport::display() const
{
    return m->display;
}

void ZrViewport::setDisplay(ZrDisplay* display)
{
    // Done while m->display still holds the old display; with a new display the view in space is
    // left alone.
    if (!display)
        destroyZrGsView();
    m->display = display;
}

// Kinds and views

ZrViewport::Context ZrViewport::context() const
{
    // The order decides: a sheet is PaperSpace even while blocks are edited, and perspective
    // counts only with a view in space. The values serve as indices in
    // ZrViewportContextColors::settingFrom.
    if (isPaperspace())
        return PaperSpace;
    if (zredIsDocumentInBlockEditor(ZrApDocImpManager::staticCurDocument()) ||
        getSysVarInt(L"BLOCKTESTWINDOW"))
        return BlockEditor;
    if (!is3dZrGsView())
        return ModelSpace;
    return m->settings.view.mode & ViewMode::Perspective ? Perspective3d : Parallel3d;
}

bool ZrViewport::isPaperspace() const
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    // The sheet is known by its address, so a copy of it is no paper space.
    return !isTileModeOn() && globals && globals->GetViewportWindowDataPtr() == this;
}

bool ZrViewport::isFloating() const
{
    return !isTileModeOn() && !isPaperspace() && !m->isInvisible;
}

bool ZrViewport::isPlanView() const
{
    return m->projection.isPlan();
}

void ZrViewport::EstablishViewTransform()
{
    pview& view = m->settings.view;
    // Comes first, because the choice of render mode below asks the new projection whether it is a
    // plan.
    m->projection = ViewProjection(view, m->settings.aspectRatio);
    constexpr short lastOfLines = 1; // what hides or fills stays as it is
    // Modes up to 1 are chosen here: 0 for a plan view without perspective, otherwise 1. A higher
    // one, such as 3, is kept.
    if (view.renderMode <= lastOfLines)
        view.renderMode = view.mode & ViewMode::Perspective || !m->projection.isPlan();
    followStyle();
    if (view.mode & ViewMode::Perspective)
        showInSpace();
}

// Perspective is seen best with the lines of all sides.
void ZrViewport::showInSpace()
{
    // Sheets, unseen viewports, those that have a view in space already and those being plotted
    // get a null id, and so keep their style.
    const ZrDbObjectId lines = m->index >= firstIndexWithStyle && !m->isInvisible && !m->gsView && !inPlot()
                                   ? visualStyleNamed(curDwg, L"Wireframe")
                                   : ZrDbObjectId();
    // Only the flat style is replaced; any other choice stays when perspective is switched on.
    if (!lines.isNull() && ZrGsManager::kernelFor(lines) &&
        visualStyleId() == visualStyleNamed(curDwg, flatVisualStyle))
        setVisualStyleId(lines);
}

bool ZrViewport::SetupView(const pview& view)
{
    // A copy, since the settings are overwritten below and the comparisons need the view as it
    // was.
    const pview old = m->settings.view;
    // For a viewport that isn't the current one both views are the old one, so the notice sees no
    // difference.
    const ViewDirectionNotice notice(old, this == GetCurVP() ? view : old);
    const bool isSamePicture = isSeenAlike(view, old);
    const short follow = old.mode & ViewMode::UcsFollow;
    m->settings.view = view;
    // The follow bit belongs to the viewport and not to the view: if it was on, it stays on, even
    // when the new view comes without it.
    m->settings.view.mode = static_cast<short>((view.mode & ~ViewMode::UcsFollow) | follow);
    EstablishViewTransform();
    // Goes before ViewOK, so that the sheet is judged against the window as it now lies.
    ClipViewport();
    const bool isKept = ViewOK();
    // Only this branch has to tell the display, as RecalculateScaling does so itself unless it is
    // called with Quiet.
    if (isKept) {
        RecomputeVP();
        if (m->display)
            m->display->winUpdate(*this);
    } else {
        RecalculateScaling();
    }
    // Floating viewports lie on the sheet, so their windows must be placed anew when its view
    // changes.
    if (isPaperspace())
        placeViewports();
    // Faces are filled, and a background is painted, for one view.
    m->marks.needsRefresh |= (m->marks.faces || m->marks.background) && !isPviewIdentical(view, old);
    // A sheet that still serves isn't enough: if the two views aren't seen alike, the answer is
    // false as well.
    return isKept && isSamePicture;
}

pview ZrViewport::to_pview() const
{
    return m->settings.view;
}

void ZrViewport::SaveView(ViewState& state) const
{
    state = {m->settings.view, m->scale, m->settings.ucsIcon, m->settings.gridDisplay, m->settings.gridMajor};
}

void ZrViewport::RestoreView(const ViewState& state)
{
    m->settings.view = state.view;
    m->settings.ucsIcon = state.ucsIcon;
    m->settings.gridDisplay = state.gridDisplay;
    // At least 1: a saved value of 0 or less isn't taken over.
    m->settings.gridMajor = std::max<short>(state.gridMajor, 1);
    EstablishViewTransform();
    // The saved scale goes back as it is, without RecalculateScaling, so the sheet is the one that
    // SaveView saw.
    m->scale = state.scale;
    ClipViewport();
    if (m->display)
        m->display->winUpdate(*this);
    if (isPaperspace())
        placeViewports();
}

const ViewProjection& ZrViewport::projection() const
{
    return m->projection;
}

const ViewScale& ZrViewport::scale() const
{
    return m->scale;
}

RegenMarks& ZrViewport::regenMarks()
{
    return m->marks;
}
const RegenMarks& ZrViewport::regenMarks() const
{
    return m->marks;
}

ZrViewportContextColors& ZrViewport::contextColors() const
{
    // Can be changed even through a const viewport, because constness doesn't pass through the
    // pointer m.
    return m->contextColours;
}

// Layers

bool ZrViewport::areLayersFrozen() const
{
    return !m->frozenLayers.empty();
}

bool ZrViewport::isLayerFrozen(int layer) const
{
    const auto place = static_cast<std::size_t>(layer);
    // Layers beyond the end were never frozen here. The sign is tested first, since a negative
    // index turns into a huge one in the cast.
    return layer >= 0 && place < m->frozenLayers.size() && m->frozenLayers[place];
}

void ZrViewport::AddFrozenLayertoBitmap(int layer)
{
    if (layer < 0)
        return;
    const auto place = static_cast<std::size_t>(layer);
    // Grows just far enough: layer 7 in an empty bitmap makes eight entries, and the seven before
    // it are not frozen.
    if (place >= m->frozenLayers.size())
        m->frozenLayers.resize(place + 1);
    m->frozenLayers[place] = true;
    // The table is opened only if there is a view in space to tell, which knows layers by id and
    // not by index.
    const ZrDbObjectPointer<ZrDbLayerTable> layers(m->gsView ? curDwg->tableId(SymbolKind::Layer)
                                                             : ZrDbObjectId());
    if (layers)
        m->gsView->freezeLayer(layers->idAt(layer));
}

void ZrViewport::FreeFrozenLayerBitmap()
{
    m->frozenLayers.clear();
    if (m->gsView)
        m->gsView->clearFrozenLayers();
}

// Place in the drawing

bool ZrViewport::isOnScreen() const
{
    return m->isOnScreen;
}

void ZrViewport::Hide()
{
    if (m->display)
        m->display->HideViewport(m->number);
}

void ZrViewport::Show()
{
    if (m->display)
        m->display->ShowViewport(m->number);
}

void ZrViewport::SetOffScreen()
{
    constexpr int nowhere = -100, size = 50;
    Hide();
    // Hide tells only the display; this flag is what makes nextVis pass the viewport by.
    m->isOnScreen = false;
    // From -100 to -50 both ways: still a proper rectangle, but left of and below the drawing
    // window.
    std::tie(m->left, m->bottom, m->right, m->top) =
        std::make_tuple(nowhere, nowhere, nowhere + size, nowhere + size);
}

ZrDbObjectId ZrViewport::vportEntityId() const
{
    return m->entity;
}

void ZrViewport::setVportEntityId(ZrDbObjectId id)
{
    m->entity = id;
}

ZrDbObjectId ZrViewport::recordId() const
{
    // Both ids may be set at once, so the answer can change with the tile mode alone.
    return isTileModeOn() ? m->record : m->entity;
}

ZrDbObjectId ZrViewport::vpRecId() const
{
    return m->record;
}

ZrDbObjectId ZrViewport::setVpRecId(ZrDbObjectId id)
{
    // Gives back the id before, so that a caller can restore it.
    return std::exchange(m->record, id);
}

ZrViewport* ZrViewport::next() const
{
    return m->next;
}

void ZrViewport::setNext(ZrViewport* next)
{
    m->next = next;
}

ZrViewport* ZrViewport::nextVis() const
{
    // Begins after this viewport and doesn't wrap round; null when none further on is on the
    // screen.
    ZrViewport* each = m->next;
    while (each && !each->isOnScreen())
        each = each->next();
    return each;
}
