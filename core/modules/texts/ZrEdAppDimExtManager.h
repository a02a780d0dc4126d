// Applications that take part in dimensioning: dimension commands ask them for points, curves and options.
#pragma once

#include <map>
#include <vector>

#include "documents/ZrApDocManager.h"
#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbFullSubentPath;
class ZrGeCurve3d;
class ZrString;

// eNotHandled: it has nothing to say, and the next one is asked.
class ZrEdAppDimExtService
{
public:
    using Status = Zorv::ErrorStatus;
    using Path = ZrDbFullSubentPath;

    virtual ~ZrEdAppDimExtService() = default;
    virtual Status getDimensionDefPoints(std::vector<ZrGePoint3d>& points) = 0;
    virtual Status getRadialDimensionCurve(ZrGeCurve3d*& curve) = 0;
    virtual void setDimObject(ZrDbObjectId dimension) = 0; // that is worked on
    virtual Status getPromptAndKeywordsString(ZrString& prompt, ZrString& keywords) = 0;
    virtual Status getSubentPathsOfSubEntityEndPoints(const Path& edge, Path& first, Path& last) = 0;
    virtual Status getSelectedEdgeEndPointsInPS(const Path& edge, ZrGePoint3d& first, ZrGePoint3d& last,
                                                bool flag) = 0; // on the sheet
};

// Services belong to who adds them, and are forgotten with their document.
class ZrEdAppDimExtManager : public ZrApDocManagerReactor
{
public:
    using Status = Zorv::ErrorStatus;
    using Service = ZrEdAppDimExtService;
    using Path = ZrDbFullSubentPath;

    static ZrEdAppDimExtManager& getDimExtManager();

    Status addDimExtSvc(Service* service, ZrApDocument* document); // eKeyExists: it is there
    Status removeDimExtSvc(Service* service, ZrApDocument* document);
    bool appDimSvcInstalled(const ZrApDocument* document) const;

    // eBadArgument: the document never had a service; eNotHandled: none has an answer. Of several answers
    // the last one counts.
    Status sendGetDimensionDefPoints(std::vector<ZrGePoint3d>& points, ZrApDocument* document);
    Status sendGetRadialDimensionCurve(ZrGeCurve3d*& curve, ZrApDocument* document);
    Status sendGetPromptAndKeywordsString(ZrString& prompt, ZrString& keywords, ZrApDocument* document);
    void sendSetDimObject(ZrDbObjectId dimension, ZrApDocument* document);
    // Only the first service is asked.
    Status sendGetSubentPathsOfSubEntityEndPoints(const Path& edge, Path& first, Path& last,
                                                  ZrApDocument* document);
    Status sendGetSelectedEdgeEndPointsInPS(const Path& edge, ZrGePoint3d& first, ZrGePoint3d& last,
                                            bool flag, ZrApDocument* document);

    void documentToBeDestroyed(ZrApDocument* document) override;

private:
    using Services = std::vector<Service*>;

    ZrEdAppDimExtManager() = default;
    template <class Ask> Status askAll(const ZrApDocument* document, const Ask& ask) const;
    template <class Ask> Status askFirst(const ZrApDocument* document, const Ask& ask) const;

    std::map<const ZrApDocument*, Services> m_services;
};
