#include "modules/application/ui_services.h"

#include <algorithm>

#include "runtime/ZrRxVariablesDictionary.h"

ZrApAnnotation* ZrApAnnotation::instance()
{
    static ZrApAnnotation only;
    return &only;
}

void ZrApAnnotation::handleDoubleClickOnBadge(unsigned id)
{
    if (m_host)
        m_host->handleDoubleClickOnBadge(id);
}

ZrInCanvasToolbarUIService* ZrInCanvasToolbarUIService::instance()
{
    static ZrInCanvasToolbarUIService only;
    return &only;
}

ZrImageAndWmfService* ZrImageAndWmfService::instance()
{
    static ZrImageAndWmfService only;
    return &only;
}

ZrImageAndWmfHost* ZrImageAndWmfService::getHost() const
{
    static ZrImageAndWmfHost plain;
    return m_host ? m_host : &plain;
}

namespace
{
COleDropTarget* overriding = nullptr;

std::vector<COleDropTarget*>& ofModules()
{
    static std::vector<COleDropTarget*> targets;
    return targets;
}
} // namespace

bool SetOverrideDropTarget(COleDropTarget* target)
{
    if (!target || overriding)
        return false;
    overriding = target;
    return true;
}

bool RemoveOverrideDropTarget(COleDropTarget* target)
{
    if (!target || target != overriding)
        return false;
    overriding = nullptr;
    return true;
}

bool AddZRXDropTarget(COleDropTarget* target)
{
    std::vector<COleDropTarget*>& targets = ofModules();
    if (!target || std::ranges::find(targets, target) != targets.end())
        return false;
    targets.push_back(target);
    return true;
}

bool RemoveZRXDropTarget(COleDropTarget* target)
{
    return std::erase(ofModules(), target) > 0;
}

std::vector<COleDropTarget*> dropTargets()
{
    return overriding ? std::vector{overriding} : ofModules();
}

void zredSwitchToCleanScreen()
{
    ZrRxVariablesDictionary::setInt16(L"CLEANSCREENSTATE", 1);
}

void zredRestoreFromCleanScreen()
{
    ZrRxVariablesDictionary::setInt16(L"CLEANSCREENSTATE", 0);
}
