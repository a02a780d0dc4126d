/*
 * Counts what the current drawing refers to, by state and by the form of the stored path, and puts
 * the numbers in a usage record. Drawings are counted from the reference graph, images and
 * underlays from their definitions, but all fill the same structure, so one loop can record the
 * three kinds. Without a current drawing the counts stay zero.
 */
#include "references/statistics.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbXrefGraph.h"
#include "reporting/usage_record.h"
#include "variables/system_variables.h"

namespace Quenlark::Zorvexa::Core::Xrefs
{

void countPathType(const wchar_t* path, int& without, int& relative, int& full)
{
    const ZrString text(path);
    if (text.empty())
        return;
    // The leading dot is tested first, since a relative path holds separators too: "..\a.dwg" is
    // relative, "a.dwg" is without path, "C:\x\a.dwg" is full. Empty text has already been turned
    // away, so the three counts can add up to less than the total.
    ++(text.starts_with(L".") ? relative : text.find_first_of(L"/\\") == ZrString::npos ? without : full);
}

XrefsStats getDwgXrefsStats()
{
    XrefsStats stats;
    ZrDbXrefGraph graph;
    if (!curDwg || getXrefGraphForDb(curDwg, graph) != Zorv::eOk)
        return stats;
    // Node 0 is the drawing itself, so its references begin at 1.
    for (std::size_t i = 1; i < graph.numNodes(); ++i) {
        const ZrDbXrefGraphNode& node = *graph.xrefNode(i);
        ++stats.total;
        // Each comparison adds 0 or 1. A reference that is resolved matches none of the four and
        // shows in the total only.
        stats.notFound += node.status == ZrDb::kXrfFileNotFound;
        stats.unreferenced += node.status == ZrDb::kXrfUnreferenced;
        stats.unresolved += node.status == ZrDb::kXrfUnresolved;
        stats.unloaded += node.status == ZrDb::kXrfUnloaded;
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(node.btrId);
        // A block that can't be opened gives an empty path: it is in the total, but in none of the
        // path counts.
        countPathType(block ? block->pathName() : ZrString(), stats.withoutPath, stats.relativePath,
                      stats.fullPath);
    }
    return stats;
}

// Missing is what can't be found now, wherever it was.
static XrefsStats statisticsOf(const ZrRxClass* definitions)
{
    XrefsStats stats;
    for (const ZrDbObjectId id : curDwg ? zr::imageDefinitions(*curDwg, definitions) : ZrDbObjectIdArray()) {
        const ZrDbObjectPointer<ZrDbImageDefinition> definition(id);
        ++stats.total;
        // Definitions have just this one sign of a missing file; their notFound stays 0.
        stats.unresolved += definition->getActiveFileName().empty();
        countPathType(definition->getSourceFileName(), stats.withoutPath, stats.relativePath, stats.fullPath);
    }
    return stats;
}

XrefsStats getImageXrefsStats()
{
    return statisticsOf(ZrDbRasterImageDef::desc());
}
XrefsStats getUnderlayXrefsStats()
{
    return statisticsOf(ZrDbUnderlayDefinition::desc());
}

void recordReferences()
{
    UsageRecord record(L"WayPoint.XRef", L"State.XRef");
    // Tested before anything is counted, so that the drawing isn't walked for a record that won't
    // take the numbers.
    if (!record)
        return;
    const struct {
        const wchar_t* kind;
        XrefsStats stats;
    } counts[] = {{L"Dwg", getDwgXrefsStats()},
                  {L"Image", getImageXrefsStats()},
                  {L"Underlay", getUnderlayXrefsStats()}};
    for (const auto& [kind, stats] : counts) {
        // The kind replaces %s, as in "Attribute.MissingImageXRefNumberInDrawing". Missing adds
        // both states, so 2 not found and 1 unresolved are recorded as 3; for images and underlays
        // only the second can be more than 0.
        const std::pair<const wchar_t*, int> attributes[] = {
            {L"Attribute.%sXRefNumberInDrawing", stats.total},
            {L"Attribute.Missing%sXRefNumberInDrawing", stats.notFound + stats.unresolved},
            {L"Attribute.%sRelativePathTypeXrefNumber", stats.relativePath},
            {L"Attribute.%sNoPathTypeXrefNumber", stats.withoutPath},
            {L"Attribute.%sFullPathTypeXrefNumber", stats.fullPath},
        };
        for (const auto& [name, count] : attributes)
            record.add(ZrString::format(name, kind), count);
    }
    record.add(L"Attribute.XREFPATHTYPESysvarValue", ZrString::format(L"%d", getSysVarInt(L"REFPATHTYPE")));
}

} // namespace Quenlark::Zorvexa::Core::Xrefs
