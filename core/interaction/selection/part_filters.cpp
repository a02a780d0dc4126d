/*
 * Lets an application's filters change which parts of an entity are selected or deselected, and
 * which parts a marker stands for. Each filter gets a service that only notes its wishes. They are
 * carried out together after the last filter was asked, so the numbers of the parts hold while
 * filters run.
 */
#include "selection/private/part_filters.h"

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "drawcontext/ZrGiViewportImp.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selection/selection_data.h"
#include "selection/set_description.h"

using Status = Zorv::ErrorStatus;
using Parts = std::vector<subent_id>;
using Paths = ZrArray<ZrDbFullSubentPath>;

namespace
{

// Handed out by reference where an entity has no selected parts, so it has to outlast the calls.
const Parts noParts;

// The order is kept: a filter that counts through the paths can use the same number to describe or
// remove a part.
Paths pathsOf(ZrDbObjectId entity, const Parts& parts)
{
    Paths paths;
    for (const subent_id& part : parts)
        paths.append(ZrDbFullSubentPath(entity, part.id));
    return paths;
}

// There are none without a manager or when the entity could not be opened, and the answer then
// stays as the search gave it.
std::vector<ZrEdSSGetSubSelectFilter*> filtersOf(const ZrDbEntity* entity)
{
    const ZrEdImpInputPointManager* const manager = currentInputPointManager();
    return manager && entity ? manager->getSSGetSubSelectFilters(*entity)
                             : std::vector<ZrEdSSGetSubSelectFilter*>();
}

} // namespace

// ZrEdSubSelectFilterService

const Parts& ZrEdSubSelectFilterService::partsOf(bool ofAnswer) const
{
    return ofAnswer ? m_change.answer : m_selected.parts ? *m_selected.parts : noParts;
}

// The list is set to null for a number that doesn't exist, so that the caller isn't left with an
// old one.
Status ZrEdSubSelectFilterService::ssNameX(bool ofAnswer, int index, resbuf*& list) const
{
    const Parts& parts = partsOf(ofAnswer);
    const bool isThere = index >= 0 && index < static_cast<int>(parts.size());
    list = isThere ? selectionDescription(m_selected, parts[static_cast<std::size_t>(index)],
                                          DescriptionFlag::LongMarkers)
                   : nullptr;
    return isThere ? Zorv::eOk : Zorv::eBadArgument;
}

Status ZrEdSubSelectFilterService::remove(bool ofAnswer, int index)
{
    const Parts& parts = partsOf(ofAnswer);
    // Only noted, in a list of its own, since erasing it now would shift the numbers of the parts
    // behind it.
    if (index < 0 || index >= static_cast<int>(parts.size()))
        return Zorv::eBadArgument;
    (ofAnswer ? m_left : m_deselected).push_back(parts[static_cast<std::size_t>(index)]);
    return Zorv::eOk;
}

Status ZrEdSubSelectFilterService::add(const resbuf* list, const ZrDbFullSubentPath& path)
{
    ent_id read;
    if (!list || !readEntityDataFromResbuf(list, read))
        return Zorv::eBadArgument;
    const subent_id part{path.subentId(), read.selector, read.marker, false};
    // Refuses what is selected already and what this or an earlier filter has added.
    if (holdsPart(m_added, part) || holdsPart(partsOf(false), part))
        return Zorv::eBadArgument;
    m_added.push_back(part);
    return Zorv::eOk;
}

void ZrEdSubSelectFilterService::apply()
{
    // This comes first, so that what filters add below isn't taken out again by the same list.
    std::erase_if(m_change.answer, [this](const subent_id& part) { return holdsPart(m_left, part); });
    // The answer holds what is to be done, the other list its opposite. While adding, added parts
    // join the answer and deselected ones go to the other list; while removing it is the other way
    // round.
    Parts& deselected = m_adds ? m_change.otherwise : m_change.answer;
    for (const subent_id& part : m_deselected)
        if (!holdsPart(deselected, part))
            deselected.push_back(part);
    Parts& added = m_adds ? m_change.answer : m_change.otherwise;
    added.insert(added.end(), m_added.begin(), m_added.end());
}

// Asking

PartChange askAboutParts(const ent_id& selected, const ent_id& entry, bool adds, int flags)
{
    // The entry must have parts. They are the answer unless a filter objects.
    PartChange change{*entry.parts, {}};
    const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity);
    const auto filters = filtersOf(entity);
    if (filters.empty())
        return change;
    // Nothing of the entity may be selected yet, so it is named here for the descriptions that
    // filters ask for.
    ent_id known = selected;
    known.entity = known.leaf = entry.entity;
    // Taken once before the first filter runs, so that all of them are shown the same state.
    const Paths before = pathsOf(entry.entity, known.parts ? *known.parts : noParts),
                answer = pathsOf(entry.entity, change.answer);
    ZrEdSubSelectFilterService service(known, change, adds);
    for (ZrEdSSGetSubSelectFilter* filter : filters)
        if (adds)
            filter->ssgetAddFilter(flags, service, entry.entity, before, answer);
        else
            filter->ssgetRemoveFilter(flags, service, entry.entity, before, answer);
    service.apply();
    return change;
}

// PartFinder

PartFinder::PartFinder(const ZrDbEntity& entity, const ZrGePoint3d& pick, const ent_id& selected, bool adds)
    : m_entity(entity), m_pick(pick),
      m_selected(pathsOf(entity.objectId(), selected.parts ? *selected.parts : noParts)), m_adds(adds),
      m_filters(filtersOf(&entity))
{
    // The view and the filters are fetched once, as one search may ask for many markers.
    ZrGiViewportImp().getWorldToEyeTransform(m_view);
}

Paths PartFinder::at(ZrDb::SubentType type, long long marker) const
{
    Paths paths;
    if (!isServed())
        m_entity.getSubentPathsAtGsMarker(type, marker, m_pick, m_view, paths);
    // The first filter that succeeds and finds something is believed, and later ones aren't asked.
    // What a failing one left behind is cleared, so that it doesn't mix with the next answer.
    for (ZrEdSSGetSubSelectFilter* filter : m_filters) {
        const Status status = filter->getSubentPathsAtGsMarker(m_entity, m_adds, m_selected, type, marker,
                                                               m_pick, m_view, paths);
        if (status == Zorv::eOk && !paths.isEmpty())
            break;
        paths.clear();
    }
    return paths;
}
