// Applications that watch or steer a selection.
#pragma once

#include "base/codes.h"
#include "selection/SSet.h"

class SelectionFilters
{
public:
    explicit SelectionFilters(int flags) : m_flags(flags) {} // SelectionFlag

    void beforeAdding(const SSet& selected, SSet& found) const;
    void beforeRemoving(const SSet& selected, SSet& found) const;
    void atEnd(Zorv::PromptStatus status, SSet& selected) const;

private:
    const int m_flags;
};
