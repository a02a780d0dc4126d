/*
 * Supplies the points from which perpendicular and tangent snaps may start while one grip is
 * dragged. The start of a drag registers a fresh grip service, which gathers the points when the
 * first object is moved; until then there are none. Callers read them and record which one led to
 * a place found, until the end of the drag clears both. A separate flag, set by requests for
 * points and by drags, shortens a pause for LINE and PLINE.
 */
#include "snapping/ZrEdOsnapHelper.h"

#include <algorithm>

#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/application_grips.h"
#include "snapping/snap_modes.h"
#include "variables/system_variables.h"

namespace
{
constexpr int needBase = SnapMode::Perpendicular | SnapMode::Tangent;

using Points = ZrArray<ZrGePoint3d>;

// The grip's own place, then its neighbours. Middles have none.
Points basesOfVertex(const Points& vertices, int grip, bool isClosed)
{
    const int count = vertices.length();
    Points bases;
    // A line has two vertices, so its grip 2 ends here without bases.
    if (grip >= count)
        return bases;
    bases.append(vertices[grip]);
    // Closed ones wrap round: of 4 vertices, grip 0 gives 0, 3 and 1, and grip 3 gives 3, 2 and 0.
    // If open, grip 0 gives just 0 and 1. Adding count keeps the remainder from going below 0.
    if (grip > 0 || isClosed)
        bases.append(vertices[(grip + count - 1) % count]);
    if (grip + 1 < count || isClosed)
        bases.append(vertices[(grip + 1) % count]);
    return bases;
}

Points basesOf(const ZrDbEntity& entity, int grip)
{
    Points vertices;
    if (const auto* const line = ZrDbLine::cast(&entity)) {
        vertices.append(line->startPoint());
        vertices.append(line->endPoint());
        return basesOfVertex(vertices, grip, false);
    }
    const auto* const polyline = ZrDbPolyline::cast(&entity);
    const auto* const old = ZrDb2dPolyline::cast(&entity);
    if (!polyline && !(old && old->polyType() == ZrDb2dPolyline::kNoFit))
        return {};
    // The grip's number serves as an index into these points, so both must be counted in the same
    // order.
    entity.getStretchPoints(vertices);
    return basesOfVertex(vertices, grip, polyline ? polyline->isClosed() : old->isClosed());
}
} // namespace

// Hears which grip is dragged, and leaves the object to move it.
class ZrOsnapGripService : public ZrEdAppGripService
{
public:
    Points bases;

    Status appMoveGripPointsAt(ZrDbEntity&, const ZrArray<int>& grips, const ZrGeVector3d&) override
    {
        const ZrDbEntity* const original = zredGetOriginalDragEntity();
        if (!original || original->objectId() == m_entity)
            return Zorv::eNotApplicable;
        // m_entity is null until the first object is moved, so this must be read before the next
        // line sets it. Further calls for the same object keep the bases; a second object empties
        // them, and they stay empty until the next drag.
        const bool isOnlyOne = m_entity.isNull() && grips.length() == 1;
        m_entity = original->objectId();
        bases = isOnlyOne ? basesOf(*original, grips[0]) : Points();
        return Zorv::eNotApplicable;
    }

private:
    ZrDbObjectId m_entity;
};

ZrEdOsnapHelper* ZrEdOsnapHelper::instance(ZrApDocument* document)
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    if (!document || !documents || !documents->isValidDocument(document))
        return nullptr;
    auto& helper = static_cast<ZrApDocImpDocument*>(document)->globals()->part<ZrEdOsnapHelper>();
    document->inputPointManager()->addInputContextReactor(&helper); // nothing the next time
    return &helper;
}

ZrEdOsnapHelper* ZrEdOsnapHelper::current()
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? instance(globals->document()) : nullptr;
}

// Defined here because the unique_ptr needs the whole of ZrOsnapGripService, which the header
// merely declares.
ZrEdOsnapHelper::ZrEdOsnapHelper() = default;
ZrEdOsnapHelper::~ZrEdOsnapHelper() = default;

Zorv::ErrorStatus ZrEdOsnapHelper::getLogicalOsnapBasePoints(int modes, Points& points) const
{
    if (!m_dragged || m_dragged->bases.isEmpty() || !(modes & needBase))
        return Zorv::eNotApplicable;
    points = m_dragged->bases;
    return Zorv::eOk;
}

void ZrEdOsnapHelper::setOsnapPointForBasePoint(const ZrGePoint3d& place, const ZrGePoint3d& base)
{
    if (!m_dragged)
        return;
    // There is one entry for each place: the latest base replaces an earlier one.
    std::erase_if(m_found, [&](const Found& known) { return known.place == place; });
    m_found.push_back({place, base});
}

bool ZrEdOsnapHelper::getBasePointForOsnapPoint(const ZrGePoint3d& place, ZrGePoint3d& base) const
{
    const auto known = std::ranges::find(m_found, place, &Found::place);
    if (known == m_found.end())
        return false;
    base = known->base;
    return true;
}

bool ZrEdOsnapHelper::getDizuDivePauseTime(int& milliseconds, bool consume)
{
    const bool goesOn = m_goesOn;
    // Spent even if another command is running and the answer is false.
    if (consume)
        m_goesOn = false;
    ZrString running = getSysVarString(L"CMDNAMES");
    // PLINE'ZOOM becomes PLINE. A leading quote is left in, so a transparent command on its own
    // matches neither name.
    if (const std::size_t quote = running.find(L'\''); quote != running.npos && quote > 0)
        running = running.substr(0, quote); // a transparent command runs inside
    if (!goesOn || (running != L"LINE" && running != L"PLINE"))
        return false;
    milliseconds = 1;
    return true;
}

void ZrEdOsnapHelper::beginGetPoint(const ZrGePoint3d* base, Text, int, Text)
{
    // Once set, it stays until it is consumed; a request without a base doesn't clear it.
    m_goesOn = m_goesOn || (base && !dragret);
}

void ZrEdOsnapHelper::beginDragSequence(Text)
{
    m_goesOn = true;
    m_found.clear();
    // Each drag needs a new service: its m_entity is null, so the first object moved counts as the
    // first again.
    m_dragged = std::make_unique<ZrOsnapGripService>();
    zredRegisterGripService(GetDocGlobals()->document(), m_dragged.get());
}

void ZrEdOsnapHelper::endDragSequence(Status, ZrGePoint3d&, ZrGeVector3d&)
{
    m_dragged.reset();
    m_found.clear();
}
