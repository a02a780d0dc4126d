// The objects that are picked in one document while no command runs.
#pragma once

#include "selected/SSet.h"
#include "selection/private/filter_notices.h"
#include "selection/private/pick_merge.h"
#include "selection/private/selection_ways.h"
#include "selection/sub_selection.h"

class ZrQueryEntity;

struct PickFirstState {
    bool isShown = false;
    ZrString filter; // name of the only class that commands may take; empty: any
    // An object of which parts are selected by an application of its own. The next pick lets go of it.
    ZrDbObjectId onlyForParts;
};
PickFirstState* pickFirstState(); // null without a document

class ZrPickFirstHandler
{
public:
    explicit ZrPickFirstHandler(SSet& picked) : m_picked(picked) {}

    // Parts in the way of the application that serves the object.
    enum class PartPick { Nothing, Removes, Only, Changed }; // Only: no other object stays picked
    PartPick subSelect(const SubSelectHit& hit, const ZrGePoint3d& from, const ZrGePoint3d& to, bool adds,
                       SSet& set);

    void show(bool shown);
    void clear();
    void replace(const SSet* set);
    void letGo();
    bool forget(const ent_id& entry);
    bool cull(SSet gone);
    void copyTo(SSet& target) const;
    void changed();

    // What the keys mean that were held at a click. Later questions change its packet.
    struct Click {
        explicit Click(const upacket& packet);
        PickMerge how;
        bool isShifted, isByFinger, isToggling, takesParts, takesAnyPart, asksWhich;
        bool drawsNoWindow, drawsOnlyWindows;
        bool clearsWhereNothingLies;
    };

    // At a place: false when a text was typed in place of the second corner.
    bool pick(const Click& click);

private:
    PartPick pickParts(const ZrGePoint3d& place, const Click& click, SSet& set);
    void keepOnly(const SSet& staying);
    void letGoOfParts(const SSet& staying); // and of their objects

    struct Found {
        const ZrQueryEntity& query;
        SelectionAnswer answer;
    };
    void merge(const Found& found, PickMerge how, const Click& click);
    enum class Drawn { Nothing, Click, Text };
    Drawn window(const ZrGePoint3d& from, const Click& click, bool startedOnObject, int flags);

    SSet& m_picked;
};
