#include "modules/texts/ZrEdAppDimExtManager.h"

#include <algorithm>

using Status = Zorv::ErrorStatus;

ZrEdAppDimExtManager& ZrEdAppDimExtManager::getDimExtManager()
{
    static auto* const manager = new ZrEdAppDimExtManager; // documents may end late
    return *manager;
}

Status ZrEdAppDimExtManager::addDimExtSvc(Service* service, ZrApDocument* document)
{
    if (!service || !document)
        return Zorv::eBadArgument;
    if (m_services.empty() && zrDocManagerPtr())
        zrDocManagerPtr()->addReactor(this);
    Services& services = m_services[document];
    if (std::ranges::count(services, service))
        return Zorv::eKeyExists;
    services.push_back(service);
    return Zorv::eOk;
}

Status ZrEdAppDimExtManager::removeDimExtSvc(Service* service, ZrApDocument* document)
{
    const auto found = m_services.find(document);
    if (!service || found == m_services.end())
        return Zorv::eBadArgument;
    std::erase(found->second, service);
    return Zorv::eOk;
}

bool ZrEdAppDimExtManager::appDimSvcInstalled(const ZrApDocument* document) const
{
    const auto found = m_services.find(document);
    return found != m_services.end() && !found->second.empty();
}

void ZrEdAppDimExtManager::documentToBeDestroyed(ZrApDocument* document)
{
    if (m_services.erase(document) && m_services.empty() && zrDocManagerPtr())
        zrDocManagerPtr()->removeReactor(this);
}

// One may take itself off while it is asked.
template <class Ask> Status ZrEdAppDimExtManager::askAll(const ZrApDocument* document, const Ask& ask) const
{
    const auto found = m_services.find(document);
    if (found == m_services.end())
        return Zorv::eBadArgument;
    Status answer = Zorv::eNotHandled;
    for (Service* const each : Services(found->second))
        if (const Status status = ask(*each); status != Zorv::eNotHandled)
            answer = status;
    return answer;
}

template <class Ask> Status ZrEdAppDimExtManager::askFirst(const ZrApDocument* document, const Ask& ask) const
{
    const auto found = m_services.find(document);
    if (found == m_services.end())
        return Zorv::eBadArgument;
    return found->second.empty() ? Zorv::eNotHandled : ask(*found->second.front());
}

Status ZrEdAppDimExtManager::sendGetDimensionDefPoints(std::vector<ZrGePoint3d>& points,
                                                       ZrApDocument* document)
{
    return askAll(document, [&](Service& service) { return service.getDimensionDefPoints(points); });
}

Status ZrEdAppDimExtManager::sendGetRadialDimensionCurve(ZrGeCurve3d*& curve, ZrApDocument* document)
{
    return askAll(document, [&](Service& service) { return service.getRadialDimensionCurve(curve); });
}

Status ZrEdAppDimExtManager::sendGetPromptAndKeywordsString(ZrString& prompt, ZrString& keywords,
                                                            ZrApDocument* document)
{
    return askAll(document,
                  [&](Service& service) { return service.getPromptAndKeywordsString(prompt, keywords); });
}

void ZrEdAppDimExtManager::sendSetDimObject(ZrDbObjectId dimension, ZrApDocument* document)
{
    askAll(document, [&](Service& service) {
        service.setDimObject(dimension);
        return Zorv::eNotHandled;
    });
}

Status ZrEdAppDimExtManager::sendGetSubentPathsOfSubEntityEndPoints(const Path& edge, Path& first, Path& last,
                                                                    ZrApDocument* document)
{
    return askFirst(document, [&](Service& service) {
        return service.getSubentPathsOfSubEntityEndPoints(edge, first, last);
    });
}

Status ZrEdAppDimExtManager::sendGetSelectedEdgeEndPointsInPS(const Path& edge, ZrGePoint3d& first,
                                                              ZrGePoint3d& last, bool flag,
                                                              ZrApDocument* document)
{
    return askFirst(document, [&](Service& service) {
        return service.getSelectedEdgeEndPointsInPS(edge, first, last, flag);
    });
}
