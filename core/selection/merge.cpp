// Answers of searches go into the selection, or out of it.
#include "application/messages.h"
#include "database/classic_print.h"
#include "input/prompts.h"
#include "input/ZrEdImpInputPointManager.h"
#include "selection/message_names.h"
#include "selection/private/selection_run.h"
#include "snapping/grid_and_ortho.h"
#include "variables/system_variables.h"

PickMerge mergeOfPick(const upacket& packet)
{
    constexpr unsigned shiftHeld = 0x8;
    const int pickAdd = getSysVarInt(L"PICKADD", 2);
    const bool isShifted = packet.resultBits & shiftHeld;
    if (pickAdd == 1 || pickAdd == 2)
        return isShifted ? PickMerge::Remove : PickMerge::Add;
    return isShifted ? PickMerge::Toggle : PickMerge::Replace;
}

PickMerge settled(PickMerge merge, const SSet& found, const SSet& selected)
{
    if (merge != PickMerge::Toggle)
        return merge;
    return found.isContainedIn(selected) ? PickMerge::Remove : PickMerge::Add;
}

unsigned unsnapped()
{
    return InputControl::NoObjectSnap | InputControl::NoRunningSnap |
           (snapgridlegacy() ? 0 : InputControl::NoDynamicInput);
}

unsigned openWindow()
{
    return InputControl::FromLastPoint | InputControl::KeepOrder | InputControl::TakesRelease | unsnapped();
}

SSet& searchDrawn(ZrQueryEntity& query, const PickedWindow& window, int flags, int rejectMask)
{
    switch (window.shape) {
    case PickedWindow::Inside: return query.DoWPolygon(window.outline, flags, rejectMask);
    case PickedWindow::Crossing: return query.DoCPolygon(window.outline, flags, rejectMask);
    case PickedWindow::Fence: return query.DoFence(window.outline, flags, rejectMask);
    default: return query.DoBox(window.from, window.to, flags, rejectMask);
    }
}

PickMerge SelectionRun::howToMerge() const
{
    return m_removes ? PickMerge::Remove : mergeOfPick(m_input.packet());
}

void SelectionRun::merge(PickMerge how)
{
    SSet& found = m_query.GetSelectionSet();
    const int count = found.count();
    how = settled(how, found, m_set);
    if (how == PickMerge::Remove)
        m_filters.beforeRemoving(m_set, found);
    else
        m_filters.beforeAdding(m_set, found);
    m_journal.begin();
    int duplicates = 0, removed = 0;
    if (how == PickMerge::Replace)
        for (int place = m_set.node_count() - 1; place >= 0; --place) {
            m_journal.removing(place, m_set.at(place));
            m_set.del_ind(place, m_highlights);
        }
    const int firstAdded = m_set.node_count();
    if (how == PickMerge::Remove)
        removed = removeFound();
    else
        duplicates = addFound();
    m_journal.end(m_set, how == PickMerge::Remove ? m_set.node_count() : firstAdded);
    report(count, duplicates, removed);
}

int SelectionRun::removeFound()
{
    int removed = 0;
    for (const ent_id& entry : m_query.GetSelectionSet()) {
        const int place = m_set.find(entry);
        if (place < 0)
            continue;
        m_journal.removing(place, m_set.at(place));
        m_set.del_ind(place, m_highlights);
        ++removed;
    }
    return removed;
}

int SelectionRun::addFound()
{
    SSet& found = m_query.GetSelectionSet();
    int duplicates = 0;
    if (m_set.node_count() == 0) {
        m_set = std::move(found);
        if (m_highlights)
            m_set.draw(true);
        return 0;
    }
    for (const ent_id& entry : found)
        if (!has(SelectionFlag::AllowsDuplicates) && m_set.find(entry) >= 0) {
            ++duplicates;
        } else {
            const int place = m_set.grow(entry);
            if (m_highlights)
                m_set.highlight(place, true);
        }
    return duplicates;
}

void SelectionRun::report(int found, int duplicates, int removed)
{
    if (!muttering())
        return;
    const auto say = [](unsigned message, int count) {
        aprintf(L"%s", ZrString::format(rcCoreMsg(message), count));
    };
    say(Message::ObjectsFound, found);
    if (duplicates)
        say(Message::ObjectsFoundAgain, duplicates);
    if (removed)
        say(Message::ObjectsRemoved, removed);
    if (std::exchange(m_hasReported, true))
        say(Message::ObjectsInAll, m_set.countWithSubents());
    m_query.GetRejectHandler().print();
    m_query.GetRejectHandler().reset();
    if (ZrEdImpInputPointManager* manager = currentInputPointManager()) {
        manager->sendSSMessagePrintNotification();
        manager->sendSSMessageResetNotification();
    }
}
