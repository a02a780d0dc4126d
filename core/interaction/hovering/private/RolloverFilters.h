// The filters of one document.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "hovering/rollover_filters.h"
#include "requests/selection_filters.h"
#include "selected/ZrRolloverEntityChain.h"

class RolloverFilters
{
public:
    explicit RolloverFilters(ZrApDocument* document);
    ~RolloverFilters();

    // What stands out for it; nothing when a filter excludes it.
    std::vector<ZrRolloverEntityChain> apply(const ZrRolloverEntityChain& found) const;

private:
    std::vector<std::unique_ptr<ZrEdSSGetFilter>> m_filters;
};
