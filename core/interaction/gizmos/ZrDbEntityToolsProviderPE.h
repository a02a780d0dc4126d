// An extension of a class of entities: what its objects offer while they are picked.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbFullSubentPath.h"
#include "gizmos/ZrTmTool.h"

class ZrDbEntityToolsProviderPE : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbEntityToolsProviderPE)

public:
    using Tools = std::vector<std::unique_ptr<ZrTmTool>>;
    virtual Tools tools(const ZrDbEntity& entity) = 0;
};
