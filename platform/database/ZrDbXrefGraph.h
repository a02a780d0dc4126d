// Which drawing shows which: the host first, then all that it has heard of.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbBlockTableRecord.h"
#include "runtime/ZrString.h"

struct ZrDbXrefGraphNode {
    ZrString name;
    ZrDbObjectId btrId;               // its block in the host; null for the host
    ZrDbDatabase* database = nullptr; // null: it isn't loaded
    ZrDb::XrefStatus status = ZrDb::kXrfNotAnXref;
    bool isNested = false; // only other references name it
    std::vector<ZrDbXrefGraphNode*> outgoing, incoming;

    bool isLoaded() const { return database; }
};

using ZrDbXrefNodes = std::vector<ZrDbXrefGraphNode*>;

// It shows the moment at which it was made.
class ZrDbXrefGraph
{
public:
    std::size_t numNodes() const { return m_nodes.size(); }
    ZrDbXrefGraphNode* xrefNode(std::size_t index) const { return m_nodes[index].get(); }
    ZrDbXrefGraphNode* xrefNode(ZrDbObjectId block) const; // null: none
    void getOutgoing(ZrDbXrefNodes& nodes) const;          // adds all that these show, through others too

private:
    friend Zorv::ErrorStatus getXrefGraphForDb(ZrDbDatabase* host, ZrDbXrefGraph& graph);
    std::vector<std::unique_ptr<ZrDbXrefGraphNode>> m_nodes;
};

Zorv::ErrorStatus getXrefGraphForDb(ZrDbDatabase* host, ZrDbXrefGraph& graph);
