// Through which a selection filter changes what the user's answer is about to select, or what is selected
// when the prompt ends. Changes count after the filter has returned.
#pragma once

#include "selection/SSet.h"

class ZrEdSelectionSetService
{
public:
    explicit ZrEdSelectionSetService(SSet& set) : m_set(set) {}

    // Objects by their number in the list that the filter was given. eBadArgument: there is none.
    Zorv::ErrorStatus remove(int index);
    Zorv::ErrorStatus highlight(int index, const ZrDbFullSubentPath& path); // shown in place of the object
    Zorv::ErrorStatus add(ZrDbObjectId entity);                             // eKeyExists: it is there

    void apply(); // what was asked for

private:
    int placeOf(int index) const;

    SSet& m_set;
    std::vector<int> m_removed; // places
    std::vector<ZrDbObjectId> m_added;
};
