/*
 * Keeps the tools on display in a document and hands window picks on to them. A tool shows and
 * hides itself through the manager of the current document, which first calls the transient base
 * class and then the tool's onShow or onHide. A pick is turned into pixels and matched against
 * what each tool draws; the tool may then change or refuse the markers before they become its
 * selection.
 */
#include "gizmos/ZrTmManager.h"

#include <algorithm>
#include <map>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "gizmos/transient_selection.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrTmTool, L"ZrTmTransient", zrrxInstantiateClass<ZrTmTool>)

// Tools

ZrTmTool::~ZrTmTool()
{
    // The tool may be listed in a document that isn't current, so each open one is asked; erase
    // does nothing where the tool isn't listed.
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

// Without an override, the markers just met replace the old selection unchanged.
bool ZrTmTool::onSelectionChanging(const Markers& wanted, Markers& result)
{
    result = wanted;
    return true;
}

// Those of a document

ZrTmManager* ZrTmManager::GetInstance()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<ZrTmManager>() : nullptr;
}

bool ZrTmManager::add(ZrTmTool* tool)
{
    // The base show() comes last, so a null, empty or already listed tool never reaches it. Its
    // qualified name matters: plain show() would lead back here.
    if (!tool || tool->entities().isEmpty() || std::ranges::count(m_shown, tool) ||
        !tool->ZrTmTransient::show())
        return false;
    m_shown.push_back(tool);
    tool->onShow();
    return true;
}

bool ZrTmManager::erase(ZrTmTool* tool)
{
    if (std::erase(m_shown, tool) == 0)
        return false;
    // The tool is off the list by now, so hiding it again from onHide ends at the test above.
    tool->ZrTmTransient::hide();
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
        // Marker 0 doesn't count: hits 0, 3 and 5 on one tool give {3, 5}, and a tool with 0 alone
        // is passed over.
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
    // The loop runs over a copy because onSelectionChanged may change the list; a tool hidden
    // meanwhile is skipped before it is touched.
    for (ZrTmTool* const tool : std::vector(m_shown))
        if (std::ranges::count(m_shown, tool) && !tool->getSelection().empty()) {
            tool->clearSelection();
            tool->onSelectionChanged();
        }
}
