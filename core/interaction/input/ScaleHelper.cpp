#include "input/ScaleHelper.h"

#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "registry/ZrEdCommand.h"
#include "requests/edit_requests.h"
#include "requests/scale_reference.h"
#include "requests/upacket.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/SSet.h"
#include "throat/exported_lookup.h"

ScaleHelper::ScaleHelper(const SSet& objects)
{
    constexpr int firstWithReference = 4;
    if (getScaleCommandVersion() < firstWithReference)
        return;
    ZrDbExtents all;
    for (const ent_id& entry : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity); entity)
            if (ZrDbExtents own; entity->getGeomExtents(own) == Zorv::eOk)
                all.grow(own);
    if (!all.isValid())
        return;
    const ZrGeVector3d size = all.maxPoint() - all.minPoint();
    if (const double longest = std::max({size.x, size.y, size.z}); longest > 0)
        m_reference = longest / 2;
    setScaleReference(m_reference);
}

void ScaleHelper::resetReferenceLength()
{
    m_reference = 1;
    setScaleReference(m_reference);
}

int ScaleHelper::getScaleCommandVersion()
{
    ZrEdCommandStruc found;
    return zredCmdLookup2(L"SCALE", true, &found, 0) ? found.command->defaultCommandVersion() : 0;
}

void ScaleHelper::sendBeginGetScaleFactor(const ZrGePoint3d& base, const ZrString& keywords)
{
    ZrEdImpInputPointManager* const watchers = currentInputPointManager();
    if (!watchers)
        return;
    const ZrGePoint3d point = inWorld(LocalPoint::ofNumbers(base));
    watchers->sendNotification(&ZrEdInputContextReactor::beginGetScaleFactor, &point,
                               watchers->promptString(), getRSGBitsFromUDBits(static_cast<int>(kOptions)),
                               keywords.c_str());
}

void ScaleHelper::sendEndGetScaleFactor(int status, const ZrString& keywords, double factor)
{
    ZrEdImpInputPointManager* const watchers = currentInputPointManager();
    if (!watchers)
        return;
    const Zorv::PromptStatus answer = getPromptStatusFromUDStatus(status, keywords);
    watchers->sendNotification(&ZrEdInputContextReactor::endGetScaleFactor, answer, factor,
                               answer == Zorv::eKeyword ? watchers->keywordBuffer() : nullptr);
}
