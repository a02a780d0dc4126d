#include "selection/sub_selection.h"

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "display/display_services.h"
#include "drawcontext/ZrGiViewportImp.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/view_transforms.h"
#include "viewports/ZrViewport.h"

using Answer = ZrEdSubSelectFilter::Answer;

// Where picks look

bool zredComputePickParams(const ZrGePoint3d& point, ZrGeVector3d& viewDir, double& aperture)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    const auto pixels = static_cast<int>(getSysVarInt(L"PICKBOX") * zredGetDpiScalingValue());
    aperture = pixels * viewport->scale().displayPerPixel;
    const pview& view = viewport->settings().view;
    viewDir = view.mode & ViewMode::Perspective ? (point - (view.target + view.direction)).normal()
                                                : -view.direction.normal();
    return true;
}

bool zredComputePickParams(const ZrGePoint3d& point, ZrGePoint3d& world, ZrGeVector3d& viewDir,
                           double& aperture)
{
    cvutw(point.data(), world.data());
    return zredComputePickParams(world, viewDir, aperture);
}

namespace
{

class PickLook : public SubSelectPick
{
public:
    PickLook(const ZrGePoint3d& first, const ZrGePoint3d& second)
    {
        from = first;
        to = second;
        zredComputePickParams(from, viewDir, width);
        height = width;
        xDir = ZrGeVector3d(1, 0, 0);
        cvdtwv(xDir.data());
        viewport = &m_viewport;
    }

private:
    const ZrGiViewportImp m_viewport;
};

bool areAnyFilters()
{
    const ZrEdImpInputPointManager* const manager = currentInputPointManager();
    return manager && manager->hasSubSelectFilters();
}

// The filter that serves an entity; it holds the entity open.
class Served
{
public:
    explicit Served(ZrDbObjectId id) : m_entity(areAnyFilters() ? id : ZrDbObjectId())
    {
        const ZrEdImpInputPointManager* const manager = currentInputPointManager();
        m_filter = manager && m_entity ? manager->getSubSelectFilter(*m_entity) : nullptr;
    }
    explicit operator bool() const { return m_filter != nullptr; }
    ZrEdSubSelectFilter* filter() const { return m_filter; }
    ZrDbEntity& entity() const { return *m_entity; }

private:
    const ZrDbObjectPointer<ZrDbEntity> m_entity;
    ZrEdSubSelectFilter* m_filter;
};

std::vector<ZrEdSubSelectFilter*>& activeFilters()
{
    return currentInputPointManager()->activeSubSelectFilters();
}

} // namespace

// Picking

SubSelectHit hitTest(const ZrGePoint3d& point, ZrDbObjectId id, int flags)
{
    return hitTest(point, point, id, flags);
}

SubSelectHit hitTest(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrDbObjectId id, int flags)
{
    const Served served(id);
    return served && served.filter()->selectEntity(PickLook(from, to), flags, served.entity())
               ? SubSelectHit{id, served.filter()}
               : SubSelectHit();
}

SubSelectHit hitTest(const ZrGePoint3d& point, const SSet& set, int flags)
{
    if (areAnyFilters())
        for (const ent_id& entry : set)
            if (const SubSelectHit hit = hitTest(point, entry.entity, flags))
                return hit;
    return {};
}

Answer subSelect(const SubSelectHit& hit, const ZrGePoint3d& from, const ZrGePoint3d& to, bool takesAll,
                 ZrArray<ZrDbFullSubentPath>& parts)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(hit.entity);
    if (!hit || !entity)
        return Answer::Nothing;
    const ZrGePoint3d middle = from + (to - from) / 2;
    PickLook pick(middle, middle);
    pick.from = from;
    pick.to = to;
    pick.width = std::abs(from.x - to.x);
    pick.height = std::abs(from.y - to.y);
    return hit.filter->subSelectEntity(pick, {true, false, takesAll}, *entity, parts);
}

Answer subSelect(const SubSelectHit& hit, const ZrGePoint3d& from, const ZrGePoint3d& to,
                 const ZrEdSubSelectFilter::How& how, SSet& set)
{
    const int place = set.find(hit.entity);
    ZrArray<ZrDbFullSubentPath> parts;
    Answer answer = Answer::Nothing;
    if (const ZrDbObjectPointer<ZrDbEntity> entity(hit.entity); hit && entity)
        answer = hit.filter->subSelectEntity(PickLook(from, to), how, *entity, parts);
    if (place < 0 || answer == Answer::Nothing)
        return Answer::Nothing;
    set.removeCustomHighlight(place);
    if (answer == Answer::Cancelled) {
        unSubSelect(hit.entity);
        if (ent_id whole = set.at(place); whole.parts) {
            whole.parts.reset();
            set.write(place, whole);
        }
        return answer;
    }
    for (const ZrDbFullSubentPath& part : parts)
        set.addCustomHighlight(place, part);
    std::vector<ZrEdSubSelectFilter*>& active = activeFilters();
    if (answer == Answer::Only)
        active.clear();
    if (std::ranges::find(active, hit.filter) == active.end())
        active.push_back(hit.filter);
    return answer;
}

// Afterwards

bool isSubSelected(ZrDbObjectId id)
{
    const Served served(id);
    return served && served.filter()->isSubSelected(served.entity());
}

bool reSubSelect(SSet& set, bool isShown)
{
    bool isAny = false;
    for (SSet::Walk entry = areAnyFilters() ? set.begin() : set.end(); entry != set.end(); ++entry) {
        const Served served(set.getCustomHighlight(entry.place()).empty() ? ZrDbObjectId() : entry->entity);
        if (!served)
            continue;
        if (isShown)
            set.highlight(entry.place(), false);
        set.removeCustomHighlight(entry.place());
        ZrArray<ZrDbFullSubentPath> parts;
        if (served.filter()->reSubSelectEntity(served.entity(), parts)) {
            isAny = true;
            for (const ZrDbFullSubentPath& part : parts)
                set.addCustomHighlight(entry.place(), part);
        }
        if (isShown)
            set.highlight(entry.place(), true);
    }
    return isAny;
}

bool unSubSelect(ZrDbObjectId id)
{
    const Served served(id);
    if (!served)
        return false;
    std::erase(activeFilters(), served.filter());
    return served.filter()->cancelSubSelect(served.entity());
}

bool unSubSelectAll()
{
    if (!areAnyFilters())
        return false;
    const bool wasAny = std::ranges::any_of(currentInputPointManager()->subSelectFilters(),
                                            [](auto* filter) { return filter->cancelAllSubSelect(); });
    activeFilters().clear();
    return wasAny;
}

bool subSelectListens()
{
    ZrEdImpInputPointManager* const manager = currentInputPointManager();
    return manager && !manager->activeSubSelectFilters().empty();
}

bool subSelectProcessKey(unsigned message, unsigned key, unsigned repeat, unsigned flags)
{
    if (!subSelectListens())
        return false;
    const std::vector<ZrEdSubSelectFilter*> active = activeFilters(); // a key may end one
    return std::any_of(active.rbegin(), active.rend(), [&](ZrEdSubSelectFilter* filter) {
        return std::ranges::count(activeFilters(), filter) && filter->onKey(message, key, repeat, flags);
    });
}
