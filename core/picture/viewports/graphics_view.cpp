/*
 * Gives a viewport a picture in space, made by a registered kernel, and keeps it in step with the
 * viewport's visual style. A change enters at setVisualStyleId, which alters the settings and lets
 * updateDbViewportsVisualStyle refresh the view through recreateGsData, then write the style to
 * the tile record or the entity. A failure puts the old settings back. obtainZrGsView makes or
 * reuses the view of the kernel that kernelFor chose, and syncGsView hands it window, style and
 * camera. A viewport's view and kernel are set and cleared together.
 */
#include "viewports/graphics_view.h"

#include <algorithm>
#include <vector>

#include "application/current_drawing.h"
#include "application/ZrRegenGlobals.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbVisualStyle.h"
#include "display/viewport_setup.h"
#include "display/ZrDisplay.h"
#include "graphics/window.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/plot_queries.h"
#include "reporting/usage_record.h"
#include "settings/preference_block.h"
#include "viewports/layout_viewports.h"
#include "viewports/private/viewport_state.h"
#include "viewports/space_switch.h"
#include "viewports/tiles.h"
#include "viewports/view_parameters.h"
#include "viewports/viewport_borders.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrVSUtil.h"

using Status = Zorv::ErrorStatus;

namespace
{
// The list lives inside the function so that it exists at its first use, even when a kernel
// registers during static initialisation. It does not own the kernels.
std::vector<ZrGsGraphicsKernel*>& kernels()
{
    static std::vector<ZrGsGraphicsKernel*> registered;
    return registered;
}

template <class... Parameters, class... Values>
void tell(void (ZrViewportReactor::*notice)(Parameters...), Values... values)
{
    ZrViewportReactorMgr::instance().notify(notice, values...);
}

// The caller opens the record and passes on the result; after a failed opening the pointer is not
// touched. The status of setVisualStyle is returned after closing, so a refused style leaves no
// record open.
template <class Record> Status writeStyle(Record* record, Status opened, const pview& view)
{
    if (opened != Zorv::eOk)
        return opened;
    const Status status = record->setVisualStyle(view.visualStyle);
    record->setRenderMode(view.renderMode);
    record->close();
    return status;
}

// Which styles people use.
void recordStyle(ZrDbObjectId style)
{
    if (UsageRecord record(L"WayPoint.3DVisualStyle", L"WayPoint.3DVisualStyle"); record) {
        record.add(L"Attribute.VSName", visualStyleName(style));
        record.add(L"Attribute.VPInPaperspace", !isTileModeOn());
    }
}

bool isFlat(ZrDbObjectId style)
{
    // A null id is tested first, as it has no database to ask, and counts as flat.
    return style.isNull() || style == visualStyleNamed(style.database(), flatVisualStyle);
}

bool isShownByDisplay(ZrDbObjectId style)
{
    const ZrGsGraphicsKernel* const kernel = ZrGsManager::kernelFor(style);
    return isFlat(style) || (kernel && !kernel->coversViewports());
}

pview withStyle(pview view, ZrDbObjectId style)
{
    view.visualStyle = style;
    // A style that can't be opened leaves the render mode as it was.
    if (ZrDbObjectPointer<ZrDbVisualStyle>(style))
        view.renderMode = static_cast<short>(shadeModeOf(style));
    return view;
}
} // namespace

static IZrGsHost* host = nullptr;

void ZrGsManager::setHost(IZrGsHost* given)
{
    host = given;
    // Kernels registered before the host was known get it here, later ones in registerKernel, so
    // either order works.
    for (ZrGsGraphicsKernel* const each : kernels())
        each->setHost(host);
}

void ZrGsManager::registerKernel(ZrGsGraphicsKernel* kernel)
{
    kernels().push_back(kernel);
    kernel->setHost(host);
}

void ZrGsManager::unregisterKernel(ZrGsGraphicsKernel* kernel)
{
    std::erase(kernels(), kernel);
}

ZrGsGraphicsKernel* ZrGsManager::kernelFor(ZrDbObjectId style)
{
    const auto found = std::find_if(kernels().rbegin(), kernels().rend(),
                                    [=](const auto* each) { return each->shows(style); });
    return found == kernels().rend() ? nullptr : *found;
}

ZrDbObjectId visualStyleNamed(const ZrDbDatabase* database, const wchar_t* name)
{
    const ZrDbObjectPointer<ZrDbDictionary> styles(database ? database->visualStyleDictionaryId()
                                                            : ZrDbObjectId());
    ZrDbObjectId found;
    return styles && styles->getAt(name, found) == Zorv::eOk && !found.isErased() ? found : ZrDbObjectId();
}

ZrString visualStyleName(ZrDbObjectId style)
{
    const ZrDbObjectPointer<ZrDbDictionary> styles(
        style.isNull() ? style : style.database()->visualStyleDictionaryId());
    ZrString name;
    if (styles)
        styles->nameAt(style, name);
    return name.starts_with(L"*") ? ZrString() : name;
}

bool isVisualStyle(ZrDbObjectId id)
{
    // Ownership by the dictionary of styles decides, read from the stub without opening the
    // object.
    return !id.isNull() && !id.isErased() &&
           ZrDbObjectId(static_cast<const ZrDbStub*>(id)->owner) == id.database()->visualStyleDictionaryId();
}

// The view

std::unique_ptr<ZrGsModel> ZrGsView::createModel(ZrGsModel::RenderType, int, bool)
{
    return nullptr;
}

ZrGsView* ZrViewport::gsView() const
{
    return m->gsView.get();
}

bool ZrViewport::is3dZrGsView() const
{
    return m->gsView != nullptr;
}

bool ZrViewport::isCoveredByView() const
{
    return m->gsView && m->kernel->coversViewports();
}

// Flat graphics would never be seen where a view in space stands.
bool ZrViewport::regen2dDisable() const
{
    constexpr int sheet = 1;
    return isCoveredByView() && m->number != sheet && !inPlot() && !inPlotPreview() && prefs().SKIP2DREGENS;
}

ZrGsView* ZrViewport::obtainZrGsView()
{
    ZrGsGraphicsKernel* const kernel = ZrGsManager::kernelFor(m->settings.view.visualStyle);
    if (!kernel || !m->display || m->isInvisible)
        return nullptr;
    if (m->gsView && m->kernel == kernel)
        return m->gsView.get();
    // The old view ends before the new kernel is asked. If that one makes none, the viewport stays
    // without a view until a style that can be shown is set again, as setVisualStyleId does when
    // it goes back.
    destroyZrGsView();
    tell(&ZrViewportReactor::zrZrViewportViewBeginCreate, this);
    m->gsView = kernel->createView(*this);
    if (!m->gsView)
        return nullptr;
    m->kernel = kernel;
    // Background, frozen layers, border and camera are set before the creation is announced, so
    // that reactors meet a view that is already set up.
    m->gsView->setBackground(m->settings.view.background);
    if (const ZrDbObjectPointer<ZrDbViewport> entity(m->entity); entity)
        for (const ZrDbObjectId layer : entity->getFrozenLayerList())
            m->gsView->freezeLayer(layer);
    syncViewportBorder(this);
    syncGsView();
    tell(&ZrViewportReactor::zrZrViewportViewCreated, this, m->gsView.get());
    return m->gsView.get();
}

void ZrViewport::destroyZrGsView()
{
    if (!m->gsView)
        return;
    tell(&ZrViewportReactor::zrZrViewportViewBeginDestroy, this, m->gsView.get());
    // This has to come before the reset, since isCoveredByView needs both view and kernel; |=
    // keeps a mark that was set earlier.
    m->marks.needsRefresh |= isCoveredByView(); // the flat picture was left out meanwhile
    m->gsView.reset();
    m->kernel = nullptr;
    if (m->display)
        m->display->UpdateViewportBackgroundColor(*this);
}

// What the display shows has a view as soon as it has that style; other kernels are asked by recreateGsData,
// which refuses a style that they can't show now.
void ZrViewport::followStyle()
{
    const ZrDbObjectId style = m->settings.view.visualStyle;
    if (m->index < firstIndexWithStyle || m->isInvisible || !m->display || !isShownByDisplay(style))
        return;
    if (isFlat(style))
        destroyZrGsView();
    else
        obtainZrGsView();
}

void ZrViewport::syncGsView()
{
    if (!m->gsView)
        return;
    m->gsView->setViewport({m->left, m->bottom, m->right, m->top});
    m->gsView->setVisualStyle(m->settings.view.visualStyle);
    m->gsView->setCamera(ZrViewParameters::extract(*this));
}

// The style

ZrDbObjectId ZrViewport::visualStyleId() const
{
    // Although the method is const, it may write here: a null or erased style is replaced in the
    // settings by the flat one of the current drawing. The result stays null if that drawing has
    // none.
    ZrDbObjectId& style = m->settings.view.visualStyle;
    if (style.isNull() || style.isErased())
        style = visualStyleNamed(curDwg, flatVisualStyle);
    return style;
}

int ZrViewport::getVisualStyleType() const
{
    return m->gsView ? m->gsView->visualStyleType() : ZrVSUtil::FlatType;
}

Status ZrViewport::recreateGsData()
{
    ZrDbObjectId& style = m->settings.view.visualStyle;
    if (m->index < firstIndexWithStyle)
        return Zorv::eBadIndex;
    if (style.isNull())
        return Zorv::eNullId;
    if (!isVisualStyle(style)) {
        style = {};
        return VisualStyleStatus::NoStyle;
    }
    if (isShownByDisplay(style)) {
        followStyle();
    } else {
        recordStyle(style);
        if (!obtainZrGsView())
            return Zorv::eNullObject;
    }
    // obtainZrGsView returns an existing view of the same kernel unchanged, so a new style reaches
    // that view here.
    syncGsView();
    if (ZrViewport* const current = GetCurVP())
        tell(&ZrViewportReactor::zrZrViewportContextChanged, current, static_cast<int>(current->context()));
    return Zorv::eOk;
}

Status ZrViewport::updateDbViewportsVisualStyle(bool allowLockedLayer)
{
    if (const Status status = recreateGsData(); status != Zorv::eOk)
        return status;
    // The copy holds the style and mode to be written, whatever the steps below do to the
    // settings.
    const pview view = m->settings.view;
    const TurningScope looking; // at the same objects
    if (isTileModeOn()) {
        if (m->record.isNull())
            rebuildActiveVports();
        ZrDbViewportTableRecord* record = nullptr;
        const Status opened = zrdbOpenObject(record, m->record, ZrDb::kForWrite);
        return writeStyle(record, opened, view);
    }
    ZrDbViewport* entity = nullptr;
    const Status opened = allowLockedLayer ? zrdbForceOpenObjectOnLockedLayer(entity, m->entity)
                                           : zrdbOpenObject(entity, m->entity, ZrDb::kForWrite);
    if (opened == Zorv::eOk)
        gatherVport(*entity); // the viewport follows its entity, which may have an older view
    return writeStyle(entity, opened, view);
}

Status ZrViewport::setVisualStyleId(const ZrDbObjectId& wanted, bool, bool allowLockedLayer,
                                    bool invalidateView)
{
    if (m->index < firstIndexWithStyle)
        return Zorv::eBadIndex;
    if (wanted.isNull())
        return Zorv::eOk;
    pview& view = m->settings.view;
    const pview before = view;
    const ZrDbObjectId flat = visualStyleNamed(curDwg, flatVisualStyle), old = view.visualStyle;
    // An id that is no style, or belongs to another drawing than the current one, gives way to the
    // flat style instead of an error.
    const bool isOwn = isVisualStyle(wanted) && wanted.database() == flat.database();
    const pview after = withStyle(view, isOwn ? wanted : flat);
    const bool isShown =
        isShownByDisplay(wanted) || (m->gsView && m->kernel == ZrGsManager::kernelFor(wanted));
    // The same id alone is not enough to stop. The view may still have to be made, or the style
    // itself may have been edited: withStyle has just read its mode, and a stored 0 against a new
    // 2 goes on, while 0 against 1 counts as alike.
    if (wanted == old && isShown && isShadedAlike(before, after))
        return Zorv::eOk;
    view = after;
    const Status status = updateDbViewportsVisualStyle(allowLockedLayer);
    if (status != Zorv::eOk) {
        // The settings go back first, because recreateGsData builds the view from them. Its own
        // result is dropped: the caller needs the reason of the first failure.
        view = before;
        recreateGsData();
        return status;
    }
    if (invalidateView && m->gsView)
        m->gsView->invalidate();
    if (view.visualStyle == flat) {
        // The flat style takes perspective away and leaves the other mode bits. The transform is
        // worked out afterwards, from the changed mode.
        view.mode = static_cast<short>(view.mode & ~ViewMode::Perspective);
        EstablishViewTransform();
    } else if (regen2dDisable()) {
        remove_drawing_graphics(m->number);
    }
    tell(&ZrViewportReactor::zrZrViewportVisualStyleChanged, this, old, view.visualStyle);
    return status;
}

bool VsUtil::is3DViewport(const ZrViewport* viewport, bool checkStyle)
{
    if (!viewport || !viewport->is3dZrGsView())
        return false;
    const ZrDbObjectId flat = checkStyle ? visualStyleNamed(curDwg, flatVisualStyle) : ZrDbObjectId();
    return !checkStyle || (!flat.isNull() && viewport->visualStyleId() != flat);
}

bool VsUtil::is2DViewport(const ZrViewport* viewport, bool checkStyle)
{
    return !is3DViewport(viewport, checkStyle);
}

bool VsUtil::showsBodies(const ZrViewport* viewport)
{
    // The style alone decides here, whether or not a view exists. Unlike is3DViewport, a drawing
    // without a flat style gives true for any style that is not null.
    const ZrDbObjectId style = viewport ? viewport->visualStyleId() : ZrDbObjectId();
    return !style.isNull() && style != visualStyleNamed(curDwg, flatVisualStyle);
}

bool VsUtil::haveSameVisualStyles(const pview& view, const ZrViewport& viewport)
{
    // The viewport's missing style is resolved to the flat one but that of the other side is not,
    // so a null style there differs from flat.
    return view.visualStyle == viewport.visualStyleId();
}
