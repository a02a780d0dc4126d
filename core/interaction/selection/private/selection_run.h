// One selection prompt, from the first question to Enter.
#pragma once

#include "application/document_region.h"
#include "input/CZrGetUserInput.h"
#include "selection/private/filter_notices.h"
#include "selection/private/journal.h"
#include "selection/private/pick_merge.h"
#include "selection/private/selection_ways.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"
#include "selection/ZrSelectionPreview.h"

// What a request for a pick needs: no snapping, and Enter ends it.
void preparePick(upacket& packet, unsigned controls, const ZrString& keywords);
// After UDStatus::Entity or SelectionSet: what a program names instead of a pick, and where it picks it.
SSet handedOver(EntityPick* answer = nullptr);

class SelectionRun
{
public:
    // Null: the usual preview.
    SelectionRun(SSet& set, int flags, int rejectMask, const ZrEntitySelectorPrompts& prompts,
                 ZrSelectionPreview* preview = nullptr);

    Zorv::PromptStatus run();
    Zorv::PromptStatus runOnce(SelectionWay way); // that the user has named already
    bool hasAnswer() const { return m_hasAnswer; }
    bool hasRefused() const { return m_hasRefused; }      // some objects, and told why
    bool hasSearched() const { return m_hasSearched; }    // in a way that the user has chosen
    bool hasMissed() const { return m_hasMissed; }        // nothing lay where the user pointed
    const ZrString& keyword() const { return m_keyword; } // of the command

private:
    template <class Ask> Zorv::PromptStatus hear(const Ask& ask);
    bool has(int flag) const { return (m_flags & flag) != 0; }
    bool ends() const;
    bool takePickedFirst();

    // Asking: UDStatus
    int ask();
    int point(ZrGePoint3d& point, const ZrString& prompt, unsigned controls, const ZrString& keywords);
    int choose(SelectionWay way);
    void tellPassed();
    int several();
    int group();
    int window(SelectionWay way);
    bool drawsFrom(bool isTaken) const; // an object, a window
    std::optional<int> impliedWindow(const ZrGePoint3d& from, bool startedOnObject);
    int shape(SelectionWay way, const ZrGePoint3d* first, int mostCorners = 0);
    void searchBorder(const PickedWindow& window, int flags);
    int pickedPoint(const ZrGePoint3d& point);
    int tellProgram(const HearWord& hear, const ZrString& word);
    int commandsKeyword(const ZrString& word);
    void takeBack();
    int queryFlags(unsigned resultBits = 0) const; // of a pick or window
    ZrSelectionPreviewMode previewMode(LNSEL_TYP type, bool removes) const;

    // Answers
    PickMerge howToMerge() const; // after a pick
    void mergeAnswer(LNSEL_TYP how) { merge(m_removes ? PickMerge::Remove : PickMerge::Add, how); }
    void merge(PickMerge merge, LNSEL_TYP how);
    int addFound(const MergeOptions& options); // how many were selected before
    struct Counts {
        int found, filtered, duplicates, removed;
        ZrString parts; // of them, in words
    };
    void report(const Counts& counts, LNSEL_TYP how);

    SSet& m_set;
    const int m_flags, m_mask, m_queryFlags;
    const ZrEntitySelectorPrompts& m_prompts;
    ZrSelectionPreview* const m_preview;
    const SelectionWays m_ways;
    const bool m_highlights;
    const SelectionFilters m_filters;

    ZrQueryEntity m_query;
    CZrGetUserInput m_input;
    DestroyedDocWatcher m_watcher;
    SelectionJournal m_journal;
    std::vector<ZrGePoint3d> m_points; // of the last answer, in the world
    ZrString m_keyword;
    bool m_removes = has(SelectionFlag::RemovesFromGroups);
    bool m_isSingle;
    bool m_beginsWindows; // where a pick finds nothing
    bool m_takesParts = false;
    bool m_hasReported = false;
    bool m_hasAnswer = false;
    bool m_hasRefused = false;
    bool m_hasSearched = false;
    bool m_hasMissed = false;
    int m_uncounted = 0; // selected objects that a filter doesn't want to be told of
};
