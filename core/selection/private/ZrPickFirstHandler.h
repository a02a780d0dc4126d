// The objects that are picked in one document while no command runs.
#pragma once

#include "selection/private/filter_notices.h"
#include "selection/private/pick_merge.h"
#include "selection/private/selection_ways.h"
#include "selection/SSet.h"

struct PickFirstState {
    bool isShown = false;
    bool isSelecting = false;
    ZrString filter; // name of the only class that commands may take; empty: any
};
PickFirstState* pickFirstState(); // null without a document

class ZrPickFirstHandler
{
public:
    explicit ZrPickFirstHandler(SSet& picked) : m_picked(picked) {}

    bool run(wchar_t key, void* argument);

private:
    // At a place: false when a text was typed in place of the second corner.
    bool pick(const upacket& packet);
    void merge(SSet& found, PickMerge how, LNSEL_TYP method, const std::vector<ZrGePoint3d>& points);
    enum class Drawn { Nothing, Click, Text };
    Drawn window(const ZrGePoint3d& from, PickMerge how, bool startedOnObject, int flags);

    void show(bool shown);
    void clear();
    void replace(const SSet* set);
    void letGo();
    bool forget(const ent_id& entry);
    void copyTo(SSet& target) const;
    void refresh(ZrDbObjectId entity);
    void changed();

    SSet& m_picked;
};
