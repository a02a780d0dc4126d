/*
 * Builds the graph of a drawing's references, with the drawing itself as node 0. Edges are plain
 * pointers to nodes that the graph owns, so they hold only until it is built anew.
 * getXrefGraphForDb makes the nodes, connects them, and then has getOutgoing find what can be
 * reached from the drawing.
 */
#include "database/ZrDbXrefGraph.h"

#include <algorithm>

#include "database/open_objects.h"
#include "database/xref/loader.h"

namespace
{

void connect(ZrDbXrefGraphNode& from, ZrDbXrefGraphNode& to)
{
    from.outgoing.push_back(&to);
    to.incoming.push_back(&from);
}

} // namespace

ZrDbXrefGraphNode* ZrDbXrefGraph::xrefNode(ZrDbObjectId block) const
{
    const auto found = std::ranges::find(m_nodes, block, [](const auto& node) { return node->btrId; });
    return found == m_nodes.end() ? nullptr : found->get();
}

void ZrDbXrefGraph::getOutgoing(ZrDbXrefNodes& nodes) const
{
    // The list grows while it is walked, hence the index. What is in it isn't added again, so
    // references that form a circle come to an end.
    for (std::size_t i = 0; i < nodes.size(); ++i)
        for (ZrDbXrefGraphNode* const each : ZrDbXrefNodes(nodes[i]->outgoing))
            if (std::ranges::find(nodes, each) == nodes.end())
                nodes.push_back(each);
}

Zorv::ErrorStatus getXrefGraphForDb(ZrDbDatabase* host, ZrDbXrefGraph& graph)
{
    graph.m_nodes.clear();
    if (!host)
        return Zorv::eNoDatabase;
    auto& nodes = graph.m_nodes;
    nodes.push_back(std::make_unique<ZrDbXrefGraphNode>());
    nodes[0]->name = host->getFilename();
    nodes[0]->database = host;
    for (const ZrDbObjectId id : zr::referenceBlocks(*host)) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        nodes.push_back(std::make_unique<ZrDbXrefGraphNode>());
        ZrDbXrefGraphNode& node = *nodes.back();
        node.name = block->getName();
        node.btrId = id;
        node.database = block->xrefDatabase();
        node.status = block->xrefStatus();
        node.isNested = block->isNestedReference();
        if (!node.isNested)
            connect(*nodes[0], node);
    }
    // Needs all nodes, as an inner reference may come later in the list than the one around it.
    for (std::size_t i = 1; i < nodes.size(); ++i)
        if (nodes[i]->isLoaded())
            for (const ZrDbObjectId inner : zr::innerReferences(nodes[i]->btrId))
                if (ZrDbXrefGraphNode* const node = graph.xrefNode(inner))
                    connect(*nodes[i], *node);
    ZrDbXrefNodes reached{nodes[0].get()};
    graph.getOutgoing(reached);
    // Replaces the status taken from the block. A reference that isn't loaded gets no edges to its
    // inner ones, so one that is nested in it alone ends up here.
    for (const auto& node : nodes)
        if (std::ranges::find(reached, node.get()) == reached.end())
            node->status = ZrDb::kXrfUnreferenced;
    return Zorv::eOk;
}
