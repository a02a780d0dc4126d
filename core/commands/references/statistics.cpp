#include "references/statistics.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbXrefGraph.h"
#include "reporting/usage_client.h"
#include "variables/system_variables.h"

namespace Quenlark::Zorvexa::Core::Xrefs
{

void countPathType(const wchar_t* path, int& without, int& relative, int& full)
{
    const ZrString text(path);
    if (text.empty())
        return;
    ++(text.starts_with(L".") ? relative : text.find_first_of(L"/\\") == ZrString::npos ? without : full);
}

XrefsStats getDwgXrefsStats()
{
    XrefsStats stats;
    ZrDbXrefGraph graph;
    if (!curDwg || getXrefGraphForDb(curDwg, graph) != Zorv::eOk)
        return stats;
    for (std::size_t i = 1; i < graph.numNodes(); ++i) {
        const ZrDbXrefGraphNode& node = *graph.xrefNode(i);
        ++stats.total;
        stats.notFound += node.status == ZrDb::kXrfFileNotFound;
        stats.unreferenced += node.status == ZrDb::kXrfUnreferenced;
        stats.unresolved += node.status == ZrDb::kXrfUnresolved;
        stats.unloaded += node.status == ZrDb::kXrfUnloaded;
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(node.btrId);
        countPathType(block ? block->pathName() : ZrString(), stats.withoutPath, stats.relativePath,
                      stats.fullPath);
    }
    return stats;
}

void recordReferences()
{
    constexpr const wchar_t* waypoint = L"WayPoint.XRef";
    ZrTallyUtil& client = *zrtallyUtil();
    if (!client.isOperational())
        return;
    const XrefsStats stats = getDwgXrefsStats();
    const std::pair<const wchar_t*, int> attributes[] = {
        {L"Attribute.DwgXRefNumberInDrawing", stats.total},
        {L"Attribute.MissingDwgXRefNumberInDrawing", stats.notFound},
        {L"Attribute.DwgRelativePathTypeXrefNumber", stats.relativePath},
        {L"Attribute.DwgNoPathTypeXrefNumber", stats.withoutPath},
        {L"Attribute.DwgFullPathTypeXrefNumber", stats.fullPath},
    };
    client.beginWaypointTransaction(waypoint, false);
    client.beginStateTransaction(L"State.XRef", false);
    for (const auto& [name, count] : attributes)
        client.addIntAttToStateTrans(name, count);
    client.addStringAttToStateTrans(L"Attribute.XREFPATHTYPESysvarValue",
                                    ZrString::format(L"%d", getSysVarInt(L"REFPATHTYPE", 1)));
    client.endStateTransaction(false);
    client.endWaypointTransaction(waypoint, false);
}

} // namespace Quenlark::Zorvexa::Core::Xrefs
