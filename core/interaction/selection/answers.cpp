// What the answers of a selection prompt find goes into the selection, or out of it, and is told.
#include <algorithm>
#include <map>
#include <optional>

#include "application/alerts.h"
#include "application/say.h"
#include "database/classic_print.h"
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

// Positive codes count as clicks too: report gives such a code out as the number of places picked.
static bool isClick(LNSEL_TYP how)
{
    return how > LNSEL_NONE || how == LNSEL_PICK;
}

// In an area, or by a program.
static bool isSearch(LNSEL_TYP how)
{
    constexpr LNSEL_TYP searches[] = {LNSEL_BOX,        LNSEL_WINDOW, LNSEL_CROSSING,
                                      LNSEL_QUICKFENCE, LNSEL_FENCE,  LNSEL_CPOLYGON,
                                      LNSEL_WPOLYGON,   LNSEL_ENTITY, LNSEL_SSET};
    return std::ranges::find(searches, how) != std::end(searches);
}

// An edge that stands out looks like a narrow face.
static ZrString partsInWords(const SSet& found)
{
    if (!found.has_subents())
        return {};
    constexpr struct {
        ZrDb::SubentType type;
        unsigned one, several;
    } kinds[] = {{ZrDb::kEdgeSubentType, Message::EdgeFound, Message::EdgesFound},
                 {ZrDb::kFaceSubentType, Message::FaceFound, Message::FacesFound},
                 {ZrDb::kVertexSubentType, Message::CornerFound, Message::CornersFound}};
    // Parts are counted by kind over all entries first, so that each kind gives one phrase. A kind
    // that doesn't occur reads as 0 in the loop below and is left out.
    std::map<ZrDb::SubentType, int> counts;
    for (const ent_id& entry : found)
        if (entry.hasParts())
            for (const subent_id& part : *entry.parts)
                ++counts[part.id.type()];
    ZrString words;
    for (const auto& kind : kinds)
        if (const int count = counts[kind.type])
            words += ZrString::format(rcCoreMsg(count == 1 ? kind.one : kind.several), count);
    return words;
}

// Brings the result of one answer into m_set. The filters see it first, then the journal is
// opened, the set is changed between begin and end, and the counts collected on the way go to
// report, which also clears the refusals.
void SelectionRun::merge(PickMerge merge, LNSEL_TYP how)
{
    m_hasSearched = true;
    SSet& found = m_query.GetSelectionSet();
    // An area that was to be cleared may be empty.
    m_hasMissed |=
        found.is_empty() && (isClick(how) || (isSearch(how) && !has(SelectionFlag::MayFindNothing)));
    // From here on the settled way counts, not the one asked for: the filters, the journal and the
    // counts all go by it.
    merge = settled(merge, found, m_set);
    const bool removes = merge == PickMerge::Remove;
    SSet none;
    // When the old content is to be replaced, the filters are shown an empty set, since nothing of
    // m_set will stay. In the other cases they work on m_set itself.
    SSet& selected = merge == PickMerge::Replace ? none : m_set;
    const SelectionAnswer answer = describeAnswer(how, m_query, m_points);
    if (found.is_empty())
        m_filters.failed(!removes, selected, found, answer);

    // Refused objects were found as well, so they count here. With 5 taken and 2 refused, found
    // starts at 7; if the filters then drop 1 of the 5 and report 1 as ignored, filtered is 1 and
    // found becomes 7 - 1 - 1 = 5.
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
        // Filters get the found set to change and may leave it larger than before; that must not
        // become a negative number.
        counts.filtered = std::max(0, before - found.countWithSubents());
        counts.found -= counts.filtered + uncounted;
        // Summed over all answers, because report takes it off the total of the whole selection.
        m_uncounted += uncounted;
    }

    const MergeOptions options{m_highlights, has(SelectionFlag::AllowsDuplicates), &m_journal,
                               m_filters.flags() | SelectionFilterFlag::Parts};
    if (!removes) {
        counts.parts = partsInWords(found);
    }
    // Taken before the merge, since addFound may move the found set away. The words for the parts
    // above are made early for the same reason.
    const auto objects = pickedObjects(found, answer.subMode, !removes);
    m_journal.begin();
    // From the last place down, so that a deletion can't shift those still to come. The journal
    // hears of each entry while it is still there.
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

// Returns how many of the found objects were in the selection already.
int SelectionRun::addFound(const MergeOptions& options)
{
    SSet& found = m_query.GetSelectionSet();
    // Into an empty selection whole objects can be moved as they are, which saves comparing them.
    // Parts need the full merge even then.
    if (m_set.node_count() > 0 || found.has_subents())
        return kOpAddSelection(found, m_set, options);
    m_set = std::move(found);
    // The moved set bypasses kOpAddSelection and with it the highlighting option, so it is drawn
    // highlighted here.
    if (m_highlights)
        m_set.draw(true);
    return 0;
}

void SelectionRun::report(const Counts& counts, LNSEL_TYP how)
{
    const ZrString found = ZrString::format(rcCoreMsg(Message::ObjectsFound), counts.found);
    std::optional<Aloud> failure; // the command has nothing to work on
    // Held until the function returns, and made before muttering() is asked.
    if (m_set.is_empty() && m_query.GetRejectHandler().explainedRefusals() > 0)
        failure.emplace();
    if (muttering()) {
        // Counts of zero are left out, so the calls below need no tests of their own.
        const auto say = [](unsigned message, int count) {
            if (count)
                aprintf(L"%s", ZrString::format(rcCoreMsg(message), count));
        };
        const int groups = has(SelectionFlag::Single) ? 0 : m_query.GetNumberOfSelectedGroups();
        // Codes below zero name a way of selecting, not a number of places; they become 0 and
        // nothing is said.
        if (!has(SelectionFlag::Single))
            say(Message::PlacesPicked, std::max<int>(how, 0));
        if (!has(SelectionFlag::Single))
            aprintf(L"%s", found);
        aprintf(L"%s", counts.parts);
        say(Message::ObjectsFoundAgain, counts.duplicates);
        say(counts.filtered == 1 ? Message::ObjectFiltered : Message::ObjectsFiltered, counts.filtered);
        say(Message::ObjectsRemoved, counts.removed);
        say(groups == 1 ? Message::GroupFound : Message::GroupsFound, groups);
        // The first report leaves out the total; each later one gives it. With 12 in the set and 2
        // uncounted it says 10.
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
    // Comes last, because print, the reactors and the tests above read the refusals. Left
    // standing, they would be added to what the next answer finds.
    m_query.GetRejectHandler().reset();
    if (ZrEdImpInputPointManager* manager = currentInputPointManager())
        manager->sendSSMessageResetNotification();
}
