#include "gizmos/ZrTmManager.h"

#include <algorithm>
#include <map>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "runtime/ZrPoint.h"
#include "transients/transient_selection.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrTmTool, L"ZrTmTransient", zrrxInstantiateClass<ZrTmTool>)

// Tools

ZrTmTool::~ZrTmTool()
{
    if (const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj())
        for (ZrApDocImpDocument* const document : documents->documents())
            document->globals()->part<ZrTmManager>().erase(this);
}

bool ZrTmTool::show()
{
    ZrTmManager* const manager = ZrTmManager::GetInstance();
    return manager && manager->add(this);
}

bool ZrTmTool::hide()
{
    ZrTmManager* const manager = ZrTmManager::GetInstance();
    return manager && manager->erase(this);
}

bool ZrTmTool::onSelectionChanging(const Markers& wanted, Markers& result)
{
    result = wanted;
    return true;
}

// Those of a document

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
        const bool isWatched = std::ranges::count(m_services, id, &Service::entity);
        if (isWatched || ZrDbObject::addReactor(id, this) == Zorv::eOk)
            m_services.push_back({id, tool});
    }
    tool->onShow();
    return true;
}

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
    if (std::erase(m_shown, tool) == 0)
        return false;
    endServices([tool](const Service& each) { return each.tool == tool; });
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

// What happens to their objects

void ZrTmManager::modified(const ZrDbObject* object)
{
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
    endServices([id = object->objectId()](const Service& each) { return each.entity == id; });
    for (ZrTmTool* const tool : std::vector(m_shown))
        if (!std::ranges::count(m_services, tool, &Service::tool))
            erase(tool);
}
