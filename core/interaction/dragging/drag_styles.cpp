/*
 * Gives the originals and the dragged copies of a drag their looks, such as hidden, highlighted or
 * partly transparent. Looks for originals are first collected as wishes in m_wanted and reach the
 * display in endDrawLoop(), which records them in m_applied. That record is what endDrag() and
 * showHidden() work from. Copies are drawn at once, in a drawing mode chosen by their style, and
 * modes other than kDragMode are remembered so that their graphics can be removed later.
 */
#include "dragging/drag_styles.h"

#include <optional>

#include "base/old_globals.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbViewport.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "dragging/DragTestEventListener.h"
#include "dragging/private/input_watch.h"
#include "dragging/private/ZrDragStyleManager.h"
#include "drawcontext/ZrGiContextImp.h"
#include "regeneration/highlight.h"
#include "regeneration/Output.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selected/SSet.h"
#include "spaceviews/ShadedCopies.h"
#include "viewports/generation_list.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
using StyleType = ZrEdDragStyle::StyleType;

HideDragStyleCallback& whoAddsHidden()
{
    static HideDragStyleCallback callback;
    return callback;
}

void showViewport(ZrDisplay& display, const ZrDbViewport& viewport, bool shown)
{
    const int number = viewport.number();
    const ZrViewport* const window = number >= 0 ? findvport(number) : nullptr;
    // A viewport that already is as wanted is left alone. One whose window is off the screen can
    // be hidden here, but is not shown.
    if (!window || display.IsViewportVisible(number) == shown)
        return;
    if (!shown)
        display.HideViewport(number);
    else if (window->isOnScreen())
        display.ShowViewport(number);
}

void showObject(ZrDisplay& display, ZrDbObjectId original, bool shown)
{
    ZrDbObjectIdArray objects;
    objects.append(original);
    // The callback is asked when hiding and again when showing, so it has to add the same objects
    // both times, or some stay hidden. The bool it returns is not used.
    if (whoAddsHidden())
        whoAddsHidden()(original, objects);
    for (const ZrDbObjectId each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each);
        if (const auto* const viewport = ZrDbViewport::cast(entity))
            showViewport(display, *viewport, shown);
        else if (const auto segment = segmentOf(each))
            shown ? display.ShowSegment(segment) : display.HideSegment(segment);
    }
}

// The original in the drawing gets the look, or loses it.
void setOriginalLook(ZrDbObjectId original, StyleType type, bool on)
{
    constexpr int everyViewport = -1;
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display || original.isNull())
        return;
    if (type == StyleType::Hidden)
        showObject(*display, original, !on);
    else if (type == StyleType::Highlighted || (type == StyleType::Deleted && !canTurnPale()))
        on ? rementhilit(original, false) : mentdehilit(original);
    else if (const auto segment = segmentOf(original); segment && type == StyleType::Deleted)
        display->SegmentAttributeOverride(segment, everyViewport, on ? Vrel::kToBeDeleted : Vrel::kOwnLook);
}

// How much of what lies below is seen through a copy, in percent.
int transparencyOf(StyleType type)
{
    constexpr int light = 25, faint = 75, whole = 100;
    switch (type) {
    case StyleType::Light: return light;
    case StyleType::Faint: return faint;
    // The variable holds opacity: 30 gives a transparency of 70, and 100 gives 0, which leaves the
    // copy as it is.
    case StyleType::LikeJig: return whole - ZrRxVariablesDictionary::getInt16(L"DRAGOPACITY", whole);
    default: return 0;
    }
}

// Only what belongs to the drag: objects of the drawing stay as they are.
class TransparencyScope
{
public:
    TransparencyScope(ZrDbEntity& entity, StyleType type) : m_entity(entity), m_before(entity.transparency())
    {
        // An entity with an object id is changed only if it is open for writing. The destructor
        // relies on this flag and does not touch an entity that was left alone.
        m_isChanged = transparencyOf(type) && (entity.objectId().isNull() || entity.isWriteEnabled());
        if (m_isChanged)
            ZrDragStyleManager::makeTransparent(entity, type);
    }
    ~TransparencyScope()
    {
        if (m_isChanged)
            m_entity.setTransparency(m_before);
    }
    TransparencyScope(const TransparencyScope&) = delete;
    TransparencyScope& operator=(const TransparencyScope&) = delete;

private:
    ZrDbEntity& m_entity;
    const ZrCmTransparency m_before;
    bool m_isChanged;
};
} // namespace

static ZrCoreTest::DragTestEventListener* testListener = nullptr;

void ZrCoreTest::setDragTestEventListener(DragTestEventListener* listener)
{
    testListener = listener;
}

ZrCoreTest::DragTestEventListener* ZrCoreTest::getDragTestEventListener()
{
    return testListener;
}

void zredSetHideDragStyleAddEntIdsCallBack(HideDragStyleCallback callback)
{
    whoAddsHidden() = std::move(callback);
}

// Starts the wishes afresh, including those from setEntityDragStyle(), which therefore has to be
// called afterwards. Looks already applied stay until the next endDrawLoop(), which drops the ones
// no longer wanted.
void ZrDragStyleManager::setDragSet(const SSet* set, const ZrEdDragStyle& style)
{
    m_style = style;
    m_wanted.clear();
    m_dragged.clear();
    m_wantsOthers = true;
    if (set && style.styleTypeForOriginal() != StyleType::Normal)
        for (const ent_id& each : *set)
            m_wanted[each.entity] = style.styleTypeForOriginal();
}

void ZrDragStyleManager::setEntityDragStyle(ZrDbObjectId original, const ZrEdDragStyle& style)
{
    if (original.isNull())
        return;
    m_wanted[original] = style.styleTypeForOriginal();
    m_dragged[original] = style.styleTypeForDragged();
}

bool ZrDragStyleManager::showsPlainCopies() const
{
    // One style set for a single entity is enough for a no, even if that style is Normal.
    return m_style.styleTypeForDragged() == StyleType::Normal && m_dragged.empty();
}

void ZrDragStyleManager::drawPreviewEntity(ZrDbObjectId original, ZrDbEntity& drawn)
{
    // Also what is no member of the set looks like its members, once it has been dragged.
    if (!original.isNull() && m_style.styleTypeForOriginal() != StyleType::Normal &&
        !m_applied.contains(original))
        m_wanted.try_emplace(original, m_style.styleTypeForOriginal());

    const auto own = m_dragged.find(original);
    const StyleType type = own == m_dragged.end() ? m_style.styleTypeForDragged() : own->second;
    switch (type) {
    case StyleType::Normal:
    case StyleType::Light:
    case StyleType::Faint:
    case StyleType::LikeJig: {
        // Has to be a named object: it lives until draw() has returned and then puts the old
        // transparency back.
        const TransparencyScope looks(drawn, type);
        return draw(drawn, kDragMode);
    }
    case StyleType::Deleted: return draw(drawn, kPreviewMode);
    case StyleType::Highlighted: return draw(drawn, kHighlightDragMode);
    case StyleType::Hidden: return;
    }
}

void ZrDragStyleManager::makeTransparent(ZrDbEntity& copy, StyleType type)
{
    ZrCmTransparency seen;
    // Alpha is the opposite of transparency, as a fraction: Faint has 75 percent, so alpha becomes
    // 0.25.
    seen.setAlphaPercent(1 - 0.01 * transparencyOf(type));
    if (transparencyOf(type))
        copy.setTransparency(seen);
}

void ZrDragStyleManager::draw(ZrDbEntity& drawn, DrawingMode mode)
{
    // Graphics in kDragMode are not noted, so clearPreviewGraphics() leaves them alone.
    if (mode != kDragMode)
        m_modes.insert(mode);
    const bool isKept = ZrDisplay::curDisplay()->IsSegmentOpen(mode); // so it has to be whole
    const auto drawIt = [&](ZrGiContextImp& context) { context.draw(&drawn); };
    std::vector<ZrViewport*> viewports = generationViewports();
    if (mode != kHighlightDragMode)
        drawShaded(viewports, mode, drawn, drawIt);
    const GenerationListScope others(viewports);
    ZrGiContextImp context({.mode = mode, .whenPartBegins = isKept ? nullptr : stopForInput});
    drawIt(context);
}

void ZrDragStyleManager::beginDrawLoop()
{
    // The flag is set even without a listener, and repeated calls before endDrawLoop() tell it
    // nothing new.
    if (!std::exchange(m_isDrawing, true) && testListener)
        testListener->drawLoopBegins();
}

void ZrDragStyleManager::endDrawLoop()
{
    // Old looks go before new ones come. An original that was Hidden and is now wanted as Deleted
    // is shown and forgotten here, then gets its new look below. One still wanted as Hidden stays
    // in m_applied and is not touched, which avoids flicker.
    if (std::exchange(m_wantsOthers, false))
        std::erase_if(m_applied, [&](const Styles::value_type& each) {
            const auto wanted = m_wanted.find(each.first);
            const bool stays = wanted != m_wanted.end() && wanted->second == each.second;
            if (!stays)
                setOriginalLook(each.first, each.second, false);
            return !stays;
        });
    for (const auto& [original, type] : std::exchange(m_wanted, {}))
        if (m_applied.try_emplace(original, type).second)
            setOriginalLook(original, type, true);
    if (std::exchange(m_isDrawing, false) && testListener)
        testListener->drawLoopEnds();
}

void ZrDragStyleManager::clearPreviewGraphics()
{
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        for (const DrawingMode mode : std::exchange(m_modes, {}))
            display->RemoveGraphics(mode);
}

void ZrDragStyleManager::showHidden(bool on)
{
    // The record in m_applied stays, so the objects can be hidden again with false, and endDrag()
    // still brings them back.
    for (const auto& [original, type] : m_applied)
        if (type == StyleType::Hidden)
            setOriginalLook(original, type, !on);
}

void ZrDragStyleManager::endDrag()
{
    clearPreviewGraphics();
    m_wanted.clear();
    m_dragged.clear();
    // The record is emptied before the looks are taken away, so a second call finds nothing to
    // undo.
    for (const auto& [original, type] : std::exchange(m_applied, {}))
        setOriginalLook(original, type, false);
}
