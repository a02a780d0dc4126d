// What the answers of a selection prompt find goes into the selection, or out of it, and is told.
#include <algorithm>
#include <optional>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "regeneration/shown_objects.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selection/message_names.h"
#include "selection/private/selection_run.h"

PickMerge SelectionRun::howToMerge() const
{
    // Where there is one answer alone, Shift has nothing to take out; it means something to the command.
    if (has(SelectionFlag::Single) && m_set.is_empty() && !m_removes)
        return PickMerge::Add;
    return m_removes ? PickMerge::Remove : mergeOfPick(m_input.packet());
}

// Whoever erases what can't be seen would hear of it too late.
void SelectionRun::countUnseen(const SSet& found, Counts& counts)
{
    const std::map<Unseen, unsigned> messages{{Unseen::LayerOff, Message::ObjectsHidden},
                                              {Unseen::LayerFrozen, Message::ObjectsOnFrozenLayers},
                                              {Unseen::OtherScale, Message::ObjectsOfOtherScales},
                                              {Unseen::CutAway, Message::ObjectsUnseen},
                                              {Unseen::Invisible, Message::ObjectsUnseen}};
    const ZrViewport* const viewport = GetCurVP();
    for (const ent_id& entry : found) {
        const ZrDbObjectPointer<ZrDbEntity> entity(viewport ? entry.entity : ZrDbObjectId());
        const Unseen why = entity ? whyUnseen(*viewport, *entity) : Unseen::No;
        if (why != Unseen::No)
            ++counts.unseen[messages.at(why)];
    }
}

static bool isClick(LNSEL_TYP how)
{
    return how > LNSEL_NONE || how == LNSEL_PICK;
}

static bool isArea(LNSEL_TYP how)
{
    constexpr LNSEL_TYP areas[] = {LNSEL_BOX,   LNSEL_WINDOW,   LNSEL_CROSSING, LNSEL_QUICKFENCE,
                                   LNSEL_FENCE, LNSEL_CPOLYGON, LNSEL_WPOLYGON};
    return std::ranges::find(areas, how) != std::end(areas);
}

static bool isByProgram(LNSEL_TYP how)
{
    return how == LNSEL_ENTITY || how == LNSEL_SSET;
}

static bool isBySight(LNSEL_TYP how)
{
    return isClick(how) || isArea(how) || how == LNSEL_LAST || how == LNSEL_PICK_ALL;
}

void SelectionRun::merge(PickMerge merge, LNSEL_TYP how)
{
    m_hasSearched = true;
    SSet& found = m_query.GetSelectionSet();
    // An area that was to be cleared may be empty.
    m_hasMissed |=
        found.is_empty() &&
        (isClick(how) || ((isArea(how) || isByProgram(how)) && !has(SelectionFlag::MayFindNothing)));
    merge = settled(merge, found, m_set);
    const bool removes = merge == PickMerge::Remove;
    SSet none;
    SSet& selected = merge == PickMerge::Replace ? none : m_set;
    const SelectionAnswer answer = describeAnswer(how, m_query, m_points);
    if (found.is_empty())
        m_filters.failed(!removes, selected, found, answer);

    Counts counts{found.countWithSubents() + m_query.GetRejectHandler().explainedRefusals(), 0, 0, 0, {}};
    if (m_filters.areAny() && !found.is_empty()) {
        const int before = found.countWithSubents();
        int uncounted = 0;
        if (removes) {
            m_filters.beforeRemoving(selected, found, answer);
        } else {
            const auto [ignored, duplicated] = m_filters.beforeAdding(selected, found, answer);
            uncounted = ignored + duplicated;
        }
        counts.filtered = std::max(0, before - found.countWithSubents());
        counts.found -= counts.filtered + uncounted;
        m_uncounted += uncounted;
    }

    const MergeOptions options{m_highlights, has(SelectionFlag::AllowsDuplicates), &m_journal,
                               m_filters.flags() | SelectionFilterFlag::Parts};
    if (!removes && (!isBySight(how) || m_query.HasCompanions()))
        countUnseen(found, counts);
    const auto objects = pickedObjects(found, answer.subMode, !removes);
    m_journal.begin();
    if (merge == PickMerge::Replace)
        for (int place = m_set.node_count() - 1; place >= 0; --place) {
            m_journal.changing(m_set, place);
            m_set.del_ind(place, m_highlights);
        }
    if (removes) {
        counts.removed = kOpRemoveSelection(found, m_set, options);
    } else {
        m_journal.adding(m_set);
        counts.duplicates = addFound(options);
    }
    m_journal.end(m_set);
    CanvasActionTelemetryReporter::reportPicked(objects, m_set.count());
    report(counts, how);
}

int SelectionRun::addFound(const MergeOptions& options)
{
    SSet& found = m_query.GetSelectionSet();
    if (m_set.node_count() > 0 || found.has_subents())
        return kOpAddSelection(found, m_set, options);
    m_set = std::move(found);
    if (m_highlights)
        m_set.draw(true);
    return 0;
}

void SelectionRun::report(const Counts& counts, LNSEL_TYP how)
{
    const ZrString found = ZrString::format(rcCoreMsg(Message::ObjectsFound), counts.found);
    std::optional<Aloud> failure; // the command has nothing to work on
    if (m_set.is_empty() && m_query.GetRejectHandler().explainedRefusals() > 0)
        failure.emplace();
    if (muttering()) {
        const auto say = [](unsigned message, int count) {
            if (count)
                aprintf(L"%s", ZrString::format(rcCoreMsg(message), count));
        };
        const int groups = has(SelectionFlag::Single) ? 0 : m_query.GetNumberOfSelectedGroups();
        if (!has(SelectionFlag::Single)) {
            say(Message::PlacesPicked, std::max<int>(how, 0));
            aprintf(L"%s", found);
        }
        for (const auto& [reason, count] : counts.unseen)
            say(reason, count);
        say(Message::ObjectsFrozen, counts.removed ? 0 : m_query.GetNumberOfFrozen());
        say(Message::ObjectsFoundAgain, counts.duplicates);
        say(counts.filtered == 1 ? Message::ObjectFiltered : Message::ObjectsFiltered, counts.filtered);
        say(Message::ObjectsRemoved, counts.removed);
        say(groups == 1 ? Message::GroupFound : Message::GroupsFound, groups);
        if (std::exchange(m_hasReported, true))
            aprintf(L"%s", ZrString::format(rcCoreMsg(Message::ObjectsInAll),
                                            m_set.countWithSubents() - m_uncounted));
        m_query.GetRejectHandler().print();
        m_hasRefused |= m_query.GetRejectHandler().explainedRefusals() > 0;
        RejectErrorHandling::ZrRejectEntityReactor::sendNotification(m_query.GetRejectHandler(), found,
                                                                     how == LNSEL_PICKED_FIRST);
        if (ZrEdImpInputPointManager* manager = currentInputPointManager())
            manager->sendSSMessagePrintNotification();
    } else if (m_query.GetRejectHandler().explainedRefusals() > 0) {
        const Aloud loss; // a program would take them for moved, or copied
        m_query.GetRejectHandler().print();
        aprint(L"\n");
    }
    m_query.GetRejectHandler().reset();
    if (ZrEdImpInputPointManager* manager = currentInputPointManager())
        manager->sendSSMessageResetNotification();
}
