/*
 * Finds the drawings attached directly to a drawing and compares them with those of the last call,
 * by block id. The block of a reference that has vanished is opened once more to tell a bind from
 * a detach. The new state then replaces the old one, so that a change is told once.
 */
#include "reporting/attached_references.h"

#include <algorithm>

#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbXrefGraph.h"

namespace
{
std::map<ZrDbObjectId, ReferenceState::Info> referencesOf(ZrDbDatabase& drawing)
{
    std::map<ZrDbObjectId, ReferenceState::Info> references;
    ZrDbXrefGraph graph;
    if (getXrefGraphForDb(&drawing, graph) != Zorv::eOk)
        return references;
    // Node 0 is the drawing itself.
    for (std::size_t i = 1; i < graph.numNodes(); ++i) {
        const ZrDbXrefGraphNode& node = *graph.xrefNode(i);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(node.btrId);
        if (node.isNested || !block)
            continue;
        ReferenceState::Info& reference = references[node.btrId];
        reference.savedPath = block->pathName();
        reference.isOverlay = block->isFromOverlayReference();
        // Without a loaded database, path and versionId stay empty, and update() then reports no
        // change for this reference.
        if (node.database) {
            reference.path = zrdbOriginalXrefFullPathFor(node.database);
            reference.versionId = node.database->getVersionGuid();
        }
    }
    return references;
}

// Its block has stayed, with what it shows.
bool isBound(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    // A detached reference has lost its block; a bound one keeps it as an ordinary block.
    return block && !block->isFromExternalReference();
}
} // namespace

std::vector<ReferenceState::Diff> ReferenceState::update(ZrDbDatabase& drawing)
{
    std::map<ZrDbObjectId, Info> now = referencesOf(drawing);
    std::vector<Diff> changes;
    const auto add = [&](const Info& reference, Change change) {
        if (!reference.versionId.empty() && !reference.path.empty())
            changes.push_back({reference, change});
    };
    for (const auto& [id, reference] : m_known)
        if (!now.contains(id))
            add(reference, isBound(id) ? Change::Bound : Change::Detached);
    for (const auto& [id, reference] : now)
        if (!m_known.contains(id))
            add(reference, Change::Attached);
    // Sorts by the order of the enum; within one kind of change the order of ids stays.
    std::ranges::stable_sort(changes, {}, &Diff::change);
    m_known = std::move(now);
    return changes;
}
