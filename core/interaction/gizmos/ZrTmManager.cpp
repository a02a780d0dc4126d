/*
 * Keeps the tools that a document shows, watches the entities they serve, and passes window
 * selections, drags and gizmo events on to them. add() records a service for each watched entity
 * of a tool; these records decide when an entity's reactor goes and when a tool has nothing left
 * to serve. The tools of picked objects are owned here, the others are only pointed to. Hooks of a
 * tool may show or hide tools, so several loops run over a copy of a list and look a tool up
 * before they call its hook.
 */
#include "gizmos/ZrTmManager.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/ZrEdDraggerManager.h"
#include "gizmos/ZrDbEntityToolsProviderPE.h"
#include "requests/pointer_questions.h"
#include "runtime/ZrPoint.h"
#include "selected/locked_layers.h"
#include "selected/SSet.h"
#include "transients/transient_selection.h"
#include "viewports/ZrViewport.h"

ZrTmManager::ZrTmManager(ZrDocGlobals& globals) : m_document(globals.document()) {}

ZrTmManager* ZrTmManager::GetInstance()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<ZrTmManager>() : nullptr;
}

bool ZrTmManager::add(ZrTmTool* tool)
{
    if (!tool || tool->entities().isEmpty() || std::ranges::count(m_shown, tool) ||
        !showTransient(tool, m_document))
        return false;
    m_shown.push_back(tool);
    for (const ZrDbObjectId id : tool->entities()) {
        // An entity is hooked up once, however many tools serve it; a second tool only adds its
        // record. Where the reactor can't be added, there is no record either.
        const bool isWatched = std::ranges::count(m_services, id, &Service::entity);
        if (isWatched || ZrDbObject::addReactor(id, this) == Zorv::eOk)
            m_services.push_back({id, tool});
    }
    tool->onShow();
    return true;
}

// Drops the records that pass the test, then unhooks an entity only if no record names it any
// more. With (7, A), (7, B) and (8, A), ending those of A unhooks 8, while 7 stays watched for B.
template <class Test> void ZrTmManager::endServices(Test test)
{
    std::vector<ZrDbObjectId> left;
    std::erase_if(m_services, [&](const Service& each) {
        const bool ends = test(each);
        if (ends)
            left.push_back(each.entity);
        return ends;
    });
    for (const ZrDbObjectId id : left)
        if (!std::ranges::count(m_services, id, &Service::entity))
            ZrDbObject::removeReactor(id, this);
}

bool ZrTmManager::erase(ZrTmTool* tool)
{
    // Leaving the list comes first: a hook below that erases the same tool again just gets false.
    if (std::erase(m_shown, tool) == 0)
        return false;
    endServices([tool](const Service& each) { return each.tool == tool; });
    if (m_dragged == tool)
        m_dragged = nullptr;
    hideGizmo(tool);
    hideTransient(tool, m_document);
    tool->onHide();
    return true;
}

bool ZrTmManager::doWindowOrCrossing(const ZrGePoint2d& from, const ZrGePoint2d& to)
{
    const ZrViewport* const viewport = GetCurVP();
    if (m_shown.empty() || !viewport)
        return false;
    const ZrPoint<int> a = viewport->displayToPixel(from), b = viewport->displayToPixel(to);
    std::vector<ZrEdSelectedTransient> found;
    zredSelectTransients({a.x, a.y, b.x, b.y}, viewport->windowNumber(), found);
    bool isTaken = false;
    for (ZrTmTool* const tool : std::vector(m_shown)) { // one may hide others
        ZrTmTool::Markers met, selected;
        // Marker 0 doesn't count: hits (A, 3), (A, 0) and (B, 5) give A only 3.
        for (const ZrEdSelectedTransient& each : found)
            if (each.drawable() == tool->drawable() && each.marker() != 0)
                met.push_back(each.marker());
        if (met.empty() || !std::ranges::count(m_shown, tool) || !tool->onSelectionChanging(met, selected))
            continue;
        tool->setSelection(std::move(selected));
        tool->onSelectionChanged();
        isTaken = true;
    }
    return isTaken;
}

void ZrTmManager::clearAllSelection()
{
    for (ZrTmTool* const tool : std::vector(m_shown))
        if (std::ranges::count(m_shown, tool) && !tool->getSelection().empty()) {
            tool->clearSelection();
            tool->onSelectionChanged();
        }
}

void ZrTmManager::eraseAll()
{
    while (!m_shown.empty())
        erase(m_shown.back());
}

ZrTmManager::~ZrTmManager()
{
    eraseAll();
}

// The entities end with their drawing.
[[maybe_unused]] static const bool forgets = onForgetDrawing(
    [](ZrApDocImpDocument* document) { document->globals()->part<ZrTmManager>().eraseAll(); });

// Those of what is picked

ZR_RX_QUEUED_CLASS(ZrDbEntityToolsProviderPE, L"ZrRxObject", nullptr)

namespace
{
ZrDbEntityToolsProviderPE::Tools toolsOf(const ZrDbObjectId& id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    auto* const provider =
        entity ? ZrDbEntityToolsProviderPE::cast(entity->isA()->queryX(ZrDbEntityToolsProviderPE::desc()))
               : nullptr;
    // An entity that can't be opened, has no provider or lies on a locked layer yields an empty
    // list, which the caller's loop passes over.
    return provider && !isOnLockedLayer(*entity) ? provider->tools(*entity)
                                                 : ZrDbEntityToolsProviderPE::Tools();
}

class DragWatcher : public ZrEdDraggerReactor
{
public:
    DragWatcher() { ZrEdDragger::addReactor(this); }

private:
    void endSample(ZrEdDragger*, ZrEdJig::DragStatus) override
    {
        if (ZrTmManager* const manager = ZrTmManager::GetInstance())
            manager->followDrag();
    }
};
} // namespace

void ZrTmManager::doPickFirst(const SSet* picked)
{
    // A change of the pick must not take away the tool that is being dragged or whose gizmo moves
    // objects.
    const ZrGzTransform* const lent = m_lender ? getActiveGizmo() : nullptr;
    if (m_dragged || (lent && lent->isHot())) // the command that begins is its own
        return;
    // The member is emptied first, and the old list lives until the loop is over, so no tool is
    // destroyed while erase() works on it.
    for (const auto& tool : std::exchange(m_ofPicked, {}))
        erase(tool.get()); // in its destructor it would no longer hear of that
    if (!picked)
        return;
    for (const ent_id& entry : *picked)
        for (std::unique_ptr<ZrTmTool>& tool : toolsOf(entry.entity))
            if (tool->show())
                m_ofPicked.push_back(std::move(tool));
    if (!m_ofPicked.empty()) [[maybe_unused]]
        static DragWatcher watcher;
}

void ZrTmManager::followDrag()
{
    for (const auto& tool : m_ofPicked)
        tool->redraw(false);
}

void ZrTmManager::enableAllBut(const ZrDbObjectIdArray& entities, bool enable)
{
    // Goes by records: a tool serving 7 and 8 is still reached through 8 when only 7 is excepted.
    for (const Service& each : m_services)
        if (!entities.contains(each.entity))
            each.tool->enable(enable);
}

bool ZrTmManager::setDragged(ZrTmTool* tool)
{
    if (tool && (m_dragged || !std::ranges::count(m_shown, tool)))
        return false;
    m_dragged = tool;
    return true;
}

// Their gizmos

bool ZrTmManager::showGizmoAt(ZrTmTool* tool, const wchar_t* name, const ZrGePoint3d& place)
{
    ZrGzManager* const gizmos = currentGizmos();
    ZrGzGizmo* gizmo = nullptr;
    if (!gizmos || !std::ranges::count(m_shown, tool) || !VsUtil::showsBodies(GetCurVP()) ||
        gizmos->getGizmo(name, gizmo) != Zorv::eOk)
        return false;
    // The former lender hears of this through gizmoToBeHidden(), so m_lender must not change
    // before. If show() fails below, the former gizmo is gone all the same.
    gizmos->hide();
    SSet objects;
    for (const ZrDbObjectId id : tool->entities())
        objects.add(id);
    gizmos->setObjects(objects);
    gizmo->setPosition(place);
    if (gizmos->show(gizmo) != Zorv::eOk)
        return false;
    m_lender = tool;
    gizmos->addReactor(this);
    tool->onGizmoDisplayed(gizmo);
    return true;
}

bool ZrTmManager::hideGizmo(const ZrTmTool* tool)
{
    return m_lender && m_lender == tool && currentGizmos()->hide() == Zorv::eOk;
}

void ZrTmManager::gizmoToBeHidden(ZrGzGizmo* gizmo)
{
    currentGizmos()->removeReactor(this);
    // Cleared before the hook runs, so a tool that shows a gizmo again from onGizmoHidden() stays
    // its lender.
    if (ZrTmTool* const lender = std::exchange(m_lender, nullptr))
        lender->onGizmoHidden(gizmo);
}

bool ZrTmManager::transformEntity(ZrDbEntity* entity, const ZrDbObjectId& original,
                                  const ZrGeMatrix3d& matrix)
{
    return m_lender && m_lender->entities().contains(original) &&
           m_lender->transformEntity(entity, original, matrix);
}

// What happens to their objects

void ZrTmManager::modified(const ZrDbObject* object)
{
    // The cast relies on tools naming only entities, for add() attaches this reactor to nothing
    // else.
    const auto* const entity = static_cast<const ZrDbEntity*>(object);
    for (const Service& each : std::vector(m_services))
        if (each.entity == object->objectId() && std::ranges::count(m_shown, each.tool) &&
            each.tool->onEntityModified(entity))
            each.tool->redraw(false);
}

void ZrTmManager::erased(const ZrDbObject* object, bool isErasing)
{
    if (!isErasing)
        return;
    // Records go first, as the loop below tells by them which tools are without work: one for 7
    // and 8 outlives 7 and goes with 8.
    endServices([id = object->objectId()](const Service& each) { return each.entity == id; });
    for (ZrTmTool* const tool : std::vector(m_shown))
        if (!std::ranges::count(m_services, tool, &Service::tool))
            erase(tool);
}

// Hooked up while static objects are initialized. The listener sets isTaken in either case, to
// false without a current document.
[[maybe_unused]] static const bool takesBoxes =
    boxIsDrawn.follow([](const ZrGePoint2d& from, const ZrGePoint2d& to, bool& isTaken) {
        ZrTmManager* const tools = ZrTmManager::GetInstance();
        isTaken = tools && tools->doWindowOrCrossing(from, to);
    });
