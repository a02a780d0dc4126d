// Through which a selection filter sees what the user's answer is about to select or to let go, and changes
// it.
//
// Objects of the answer have the numbers of the list that the filter gets. Objects selected before are
// counted from the last one, so that 0 is the newest; only when the selection ends they are counted from the
// first one, as in its list. What is removed goes when the filter has returned.
#pragma once

#include "runtime/resbuf.h"
#include "selected/SSet.h"

class ZrEdSelectionSetService
{
public:
    using Status = Zorv::ErrorStatus; // eBadArgument: there is no such object, or it can't be done now
    using Path = ZrDbFullSubentPath;
    using Paths = ZrArray<ZrDbFullSubentPath>;

    enum class Notice { Adding, Removing, NothingToAdd, NothingToRemove, End };
    struct Answer {
        int mode = 0;                    // as ssGetModeFromSelType has it
        int subMode = 0;                 // 10 a click, 1 a window, 2 a crossing
        int flags = 0;                   // SelectionFilterFlag of this answer alone
        std::vector<ZrGePoint3d> points; // in the world
        ZrDbObjectIdArray viewports;     // of a layout, through which objects were found …
        ZrArray<int> firstPlaces;        // … from these numbers on
    };

    ZrEdSelectionSetService(Notice notice, const Answer& how, SSet& selected, SSet& answer)
        : m_notice(notice), m_how(how), m_selected(selected), m_answer(answer)
    {
    }

    // How an object was picked, as zredSSNameX tells it. The list is the caller's.
    Status ssNameX(bool ofAnswer, int index, resbuf*& list) const;
    Status ssNameSubentityX(bool ofAnswer, int index, int part, resbuf*& list) const;
    Status ssNameSubentities(bool ofAnswer, int index, Paths& parts) const;
    Status getFullSubentPaths(bool ofAnswer, int index, Paths& paths) const; // also of a whole object

    // By such a list. eKeyExists: it is selected already. A path shows in place of the object.
    Status add(const resbuf* list, const Path* shown = nullptr);
    Status addSubentity(const resbuf* list, const Path& part);
    Status highlight(int index, const Path& path);
    Status remove(int index);
    Status removeSubentity(int index, int part);

    // Several; eBadArgument: not all could be taken.
    Status add(const ZrArray<resbuf*>& lists, const Paths& shown = {});
    Status addSubentities(const resbuf* list, const Paths& parts);
    Status remove(const ZrArray<int>& indexes);
    Status removeSubentities(int index, const ZrArray<int>& parts);

    int subSelectionMode() const { return m_how.mode; }
    int subSelectionSubMode() const { return m_how.subMode; }
    Status getSubSelectionPoints(ZrArray<ZrGePoint3d>& points) const;
    Status vportId(int index, ZrDbObjectId& viewport) const; // eNotApplicable: through none

    // Objects of the answer that the user isn't told about.
    struct Uncounted {
        int ignored = 0, duplicated = 0;
    };
    Uncounted uncounted;

    void allowDuplicates() { m_allowsDuplicates = true; }
    void apply(); // what the filter has removed

private:
    SSet& changed() const { return m_notice == Notice::End ? m_selected : m_answer; }
    const ent_id* entry(bool ofAnswer, int index) const;

    const Notice m_notice;
    const Answer& m_how;
    SSet &m_selected, &m_answer;
    bool m_allowsDuplicates = false;
    std::vector<int> m_removed; // places
    std::vector<std::pair<int, subent_id>> m_removedParts;
};

// For previews: what filters would leave of an answer that the user is about to give.
void filterBeforehand(const SSet& selected, SSet& answer);
