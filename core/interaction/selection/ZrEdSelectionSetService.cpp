/*
 * Lets a filter read the answer and what was selected before, and change one of them: the earlier
 * selection at Notice::End, else the answer. Readers turn the filter's number into a stored entry
 * through entry(). Additions take effect at once, while removals are only noted as places until
 * apply() carries them out, so that numbers don't shift while the filter still counts by them.
 * Each change first checks whether the notice permits it, and the forms for several items call the
 * single ones item by item.
 */
#include "selection/ZrEdSelectionSetService.h"

#include "selection/private/filter_notices.h"
#include "selection/selection_data.h"
#include "selection/set_description.h"

using Status = Zorv::ErrorStatus;

// Reading

const ent_id* ZrEdSelectionSetService::entry(bool ofAnswer, int index) const
{
    const SSet& set = ofAnswer ? m_answer : m_selected;
    // Earlier objects are counted backwards: with 5 selected, index 0 asks for number 4, the
    // newest, and index 4 for number 0. A negative index is caught first, since mirrored it would
    // lie beyond the end.
    const int place = index < 0 ? -1 : set.get_nth(ofAnswer ? index : set.count() - 1 - index);
    return place < 0 ? nullptr : &set.at(place);
}

Status ZrEdSelectionSetService::ssNameX(bool ofAnswer, int index, resbuf*& list) const
{
    const ent_id* const found = entry(ofAnswer, index);
    // The list is written in either case, so a caller never keeps an old pointer after a failure.
    list = found ? selectionDescription(*found, DescriptionFlag::LongMarkers) : nullptr;
    return found ? Zorv::eOk : Zorv::eBadArgument;
}

Status ZrEdSelectionSetService::ssNameSubentityX(bool ofAnswer, int index, int part, resbuf*& list) const
{
    const ent_id* const found = entry(ofAnswer, index);
    const bool isThere =
        found && found->hasParts() && part >= 0 && part < static_cast<int>(found->parts->size());
    list = isThere ? selectionDescription(*found, (*found->parts)[static_cast<std::size_t>(part)],
                                          DescriptionFlag::LongMarkers)
                   : nullptr;
    return isThere ? Zorv::eOk : Zorv::eBadArgument;
}

Status ZrEdSelectionSetService::ssNameSubentities(bool ofAnswer, int index, Paths& parts) const
{
    const ent_id* const found = entry(ofAnswer, index);
    // A whole object has no parts to tell, which counts as success and leaves the array as it was.
    // A missing object goes on to getFullSubentPaths, which answers eBadArgument.
    return found && !found->hasParts() ? Zorv::eOk : getFullSubentPaths(ofAnswer, index, parts);
}

Status ZrEdSelectionSetService::getFullSubentPaths(bool ofAnswer, int index, Paths& paths) const
{
    const ent_id* const found = entry(ofAnswer, index);
    if (!found)
        return Zorv::eBadArgument;
    extractFullSubentPath(*found, paths);
    return Zorv::eOk;
}

Status ZrEdSelectionSetService::getSubSelectionPoints(ZrArray<ZrGePoint3d>& points) const
{
    for (const ZrGePoint3d& point : m_how.points)
        points.append(point);
    return Zorv::eOk;
}

Status ZrEdSelectionSetService::vportId(int index, ZrDbObjectId& viewport) const
{
    if (index < 0 || index >= changed().count())
        return Zorv::eBadIndex;
    // Counts the viewports whose first place is not beyond the index; the last of them is the one
    // sought. This needs firstPlaces in ascending order. With first places 2 and 6, index 7 gives
    // behind = 2 and so viewports[1], index 3 gives viewports[0], and index 1 none.
    int behind = 0;
    while (behind < m_how.firstPlaces.length() && m_how.firstPlaces[behind] <= index)
        ++behind;
    if (behind == 0)
        return Zorv::eNotApplicable;
    viewport = m_how.viewports[behind - 1];
    return Zorv::eOk;
}

// Adding

Status ZrEdSelectionSetService::add(const resbuf* list, const Path* shown)
{
    const bool takesMore = m_notice != Notice::Removing && m_notice != Notice::NothingToRemove;
    ent_id added;
    // The order matters: added has an entity to ask about only once the list has been read.
    if (!takesMore || !list || !readEntityDataFromResbuf(list, added) || added.entity.isErased())
        return Zorv::eBadArgument;
    if (!m_allowsDuplicates && (m_selected.find(added.entity) >= 0 || m_answer.find(added.entity) >= 0))
        return Zorv::eKeyExists;
    const int place = changed().grow(added);
    // At the end the place belongs to m_selected, so it would mean another object in m_answer; the
    // path is left out then.
    if (shown && m_notice != Notice::End)
        m_answer.addCustomHighlight(place, *shown);
    return place < 0 ? Zorv::eBadArgument : Zorv::eOk;
}

Status ZrEdSelectionSetService::addSubentity(const resbuf* list, const Path& part)
{
    const bool takesParts = m_notice == Notice::Adding || m_notice == Notice::NothingToAdd;
    ent_id added;
    if (!takesParts || !list || part.subentId().isNull() || !readEntityDataFromResbuf(list, added) ||
        added.entity.isErased())
        return Zorv::eBadArgument;
    // The part keeps the selector and marker from the list, before the entry's own selector is
    // replaced below.
    const subent_id wanted{part.subentId(), added.selector, added.marker, false};
    added.parts = std::make_shared<const std::vector<subent_id>>(std::vector{wanted});
    if (!m_allowsDuplicates && (m_selected.subentIn(added) || m_answer.subentIn(added)))
        return Zorv::eKeyExists;
    // Parts of one object gather in one entry: a second part joins the entry that already has
    // some, and only otherwise a new entry is made.
    if (const int place = m_answer.find(added); place >= 0 && m_answer.at(place).hasParts()) {
        m_answer.addSubentitySelection(place, wanted);
        return Zorv::eOk;
    }
    added.selector = std::make_shared<Selector>(Selector::Subentities);
    return m_answer.grow(added) < 0 ? Zorv::eBadArgument : Zorv::eOk;
}

Status ZrEdSelectionSetService::highlight(int index, const Path& path)
{
    const bool isShown = m_notice == Notice::Adding || m_notice == Notice::NothingToAdd;
    const int place = isShown ? m_answer.get_nth(index) : -1;
    m_answer.addCustomHighlight(place, path);
    return place < 0 ? Zorv::eBadArgument : Zorv::eOk;
}

// Removing

Status ZrEdSelectionSetService::remove(int index)
{
    const bool goes = m_notice == Notice::Adding || m_notice == Notice::End;
    const int place = goes ? changed().get_nth(index) : -1;
    if (place < 0)
        return Zorv::eBadArgument;
    // Only a note; the object stays in the set, and keeps its number, until apply().
    m_removed.push_back(place);
    return Zorv::eOk;
}

Status ZrEdSelectionSetService::removeSubentity(int index, int part)
{
    const int place = m_notice == Notice::Adding ? m_answer.get_nth(index) : -1;
    const auto& parts = m_answer.at(place).parts;
    if (!parts || part < 0 || part >= static_cast<int>(parts->size()))
        return Zorv::eBadArgument;
    // Keeps the part itself, not its number, which would no longer fit once another part of the
    // same object is gone.
    m_removedParts.emplace_back(place, (*parts)[static_cast<std::size_t>(part)]);
    return Zorv::eOk;
}

// What stands selected is unmarked; the answer isn't marked yet, and of what is picked a program has a copy.
void ZrEdSelectionSetService::apply()
{
    // Parts go before whole objects, while the places noted with them still hold their objects.
    // Both lists are emptied as they are taken, so a second call repeats nothing.
    for (const auto& [place, part] : std::exchange(m_removedParts, {}))
        m_answer.removeSubentitySelections(place, {part}, false);
    const bool isMarked = m_notice == Notice::End && !(m_how.flags & SelectionFilterFlag::PickedFirst);
    for (const int place : std::exchange(m_removed, {}))
        changed().del_ind(place, isMarked);
}

// Several

namespace
{

template <class Items, class Take> Status takeAll(const Items& items, Take take)
{
    bool areAll = true;
    // Goes on after a refusal: if the second of three items is refused, the first and third are
    // still taken, and the answer is eBadArgument, also where the single call said eKeyExists. No
    // items at all count as success.
    for (const auto& item : items)
        areAll &= take(item) == Zorv::eOk;
    return areAll ? Zorv::eOk : Zorv::eBadArgument;
}

} // namespace

Status ZrEdSelectionSetService::add(const ZrArray<resbuf*>& lists, const Paths& shown)
{
    // Checked before anything is added, so lists and paths that don't pair up change nothing.
    if (!shown.isEmpty() && shown.length() != lists.length())
        return Zorv::eBadArgument;
    int next = 0;
    return takeAll(lists, [&](const resbuf* list) {
        // Counts refused lists too, so that each path stays with its own list.
        const int own = next++;
        return add(list, shown.isEmpty() ? nullptr : &shown[own]);
    });
}
Status ZrEdSelectionSetService::addSubentities(const resbuf* list, const Paths& parts)
{
    return takeAll(parts, [&](const Path& part) { return addSubentity(list, part); });
}
Status ZrEdSelectionSetService::remove(const ZrArray<int>& indexes)
{
    return takeAll(indexes, [&](int index) { return remove(index); });
}
Status ZrEdSelectionSetService::removeSubentities(int index, const ZrArray<int>& parts)
{
    return takeAll(parts, [&](int part) { return removeSubentity(index, part); });
}
