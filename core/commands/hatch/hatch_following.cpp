// Hatches follow their boundaries at the end of each command: until then both may be on their way.
#include <set>

#include "application/messages.h"
#include "boundaries/traced_area.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/hatch_command.h"
#include "hatch/hatch_maker.h"
#include "hatch/message_names.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "runtime/registry.h"

namespace
{

// Traced areas may use parts of their objects only.
bool traceAgain(ZrDbHatch& hatch)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    std::vector<ZrDbHatchLoop> loops;
    ZrGePoint2d min, max;
    if (!data.getGeomExtents2d(min, max))
        return false;
    for (const ZrGePoint2d seed : data.seedPoints) {
        TracedArea traced = traceAmong(boundary, hatch.normal(), seed, min.distanceTo(max));
        if (traced.result != TraceResult::Found)
            return false;
        for (ZrDbHatchLoop& loop : hatchLoops(std::move(traced.loops)))
            loops.push_back(std::move(loop));
    }
    if (!loops.empty())
        data.loops = std::move(loops);
    return !data.seedPoints.empty();
}

// One that has lost its boundary stays as it is.
void follow(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch || !hatch->associative() || hatch->assertWriteEnabled() != Zorv::eOk)
        return;
    const bool isDone = hatch->impHatch()->updateHatchBoundary() == Zorv::eOk || traceAgain(*hatch);
    if (isDone && hatch->evaluateHatch() == Zorv::eOk)
        return;
    hatch->setAssociative(false);
    aprintf(rcCoreMsg(Message::BoundaryLost));
}

class HatchFollower : public ZrEditorReactor
{
public:
    void add(ZrDbObjectId hatch) { m_waiting.insert(hatch); }

    void commandEnded(const wchar_t* name) override
    {
        const std::set<ZrDbObjectId> hatches = std::exchange(m_waiting, {});
        for (const wchar_t* const back :
             {L"U", L"UNDO", L"REDO", L"MREDO"}) // these bring hatches back as well
            if (ZrString(name).equalsNoCase(back))
                return;
        for (const ZrDbObjectId hatch : hatches)
            follow(hatch);
        m_waiting.clear(); // what they have caused themselves
    }
    void commandCancelled(const wchar_t* name) override { commandEnded(name); }
    void commandFailed(const wchar_t* name) override { commandEnded(name); }
    void databaseToBeDestroyed(ZrDbDatabase* database) override
    {
        std::erase_if(m_waiting, [=](ZrDbObjectId hatch) { return hatch.database() == database; });
    }

private:
    std::set<ZrDbObjectId> m_waiting;
};

HatchFollower& follower()
{
    static HatchFollower one;
    return one;
}

} // namespace

void followBoundaryLater(ZrDbObjectId hatch)
{
    follower().add(hatch);
}

void startHatchFollowing()
{
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->addReactor(&follower());
}

void stopHatchFollowing()
{
    if (ZrEditor* const editor = zr::registered<ZrEditor>(L"ZrEditor"))
        editor->removeReactor(&follower());
}
