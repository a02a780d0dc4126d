// Parts of entities: the edges that a search meets, in place of the whole entity.
#include <set>

#include "application/ZrRegenGlobals.h"
#include "commands/CommandProcessor.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "geometry/curves3d.h"
#include "selection/forced_parts.h"
#include "selection/private/query_search.h"
#include "viewports/ZrViewport.h"

namespace
{

// A line is its only edge, and what a block shows are entities of their own.
bool hasParts(const ZrDbEntity& entity)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    return !entity.isKindOf(ZrDbBlockReference::desc()) && entity.getEdges(edges) == Zorv::eOk &&
           edges.size() > 1;
}

// SUBOBJSELECTIONMODE, or the running command, may want others.
bool mayTakeEdges()
{
    const ZrRegenGlobals* const regen = GetRegenGlobals();
    CommandProcessor* const processor = regen ? regen->GetCommandProcessor() : nullptr;
    CommandStackItem* const running = processor ? processor->commandStack().current() : nullptr;
    const std::vector<int> kinds = running ? running->subentTypes() : std::vector<int>();
    // An empty list sets no limit. If a list leaves out edges, partsMet answers with an empty
    // entry for an object that has several.
    return kinds.empty() || std::ranges::count(kinds, static_cast<int>(ZrDb::kEdgeSubentType));
}

// A marker may stand in both lists, as the strokes are judged one by one.
struct MetMarkers {
    std::vector<long long> inside, atBorder; // of the strokes that a shape takes, and that it cuts
};

// Shared by all documents. The classes aren't owned, so one has to be unregistered before it goes.
std::set<const ZrRxClass*> forcedClasses;

} // namespace

void zredRegisterForcedSubentityClass(const ZrRxClass* aClass)
{
    if (aClass)
        forcedClasses.insert(aClass);
}

void zredUnregisterForcedSubentityClass(const ZrRxClass* aClass)
{
    forcedClasses.erase(aClass);
}

bool ZrQueryEntity::Search::takesParts(ZrDbObjectId id) const
{
    // The flag alone decides when it is set or no class is registered, which saves opening the
    // object.
    if (flags & QueryFlag::Parts || forcedClasses.empty())
        return flags & QueryFlag::Parts;
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    // The exact class has to be registered; being derived from a registered one is not enough.
    return entity && forcedClasses.contains(entity->isA());
}

// Answers the entry as given when parts aren't asked for, an entry of the met edges when they are,
// and an empty one when nothing fits. A block, or an object with fewer than two edges, is tested
// as a whole instead.
ent_id ZrQueryEntity::Search::partsMet(const SelectionView& view, const ent_id& whole, Shape& shape)
{
    if (whole.entity.isNull() || !takesParts(whole.entity))
        return whole;
    const ZrDbObjectPointer<ZrDbEntity> entity(whole.entity);
    if (!entity || !hasParts(*entity))
        return meets(view, whole.entity, shape) ? whole : ent_id();
    if (!mayTakeEdges())
        return {};

    MetMarkers met;
    vectors.start(*ZrDisplay::curDisplay(), segmentOf(whole.entity), view.viewport().index());
    for (; !vectors.atEnd(); vectors.next()) {
        const LogicalVector& v = vectors.segment();
        // Starts the shape afresh, so each stroke is judged by itself and not with the ones
        // before.
        shape.begin();
        const Verdict verdict = shape.test({v.x1, v.y1, v.x2, v.y2});
        if (verdict == Verdict::Leave)
            met.atBorder.push_back(vectors.marker());
        else if (verdict == Verdict::Take || shape.takesWhatRemains())
            met.inside.push_back(vectors.marker());
    }

    std::vector<subent_id> parts;
    const auto isKnown = [&](const ZrDbSubentId& id) {
        return std::ranges::any_of(parts, [&](const subent_id& part) { return part.id == id; });
    };
    // An edge is taken when one of its strokes lies inside and none is at the border: with strokes
    // marked 7 and 8, 7 inside and 8 cut, it stays out. Several strokes may lead to the same edge,
    // which isKnown lets in once.
    for (const long long marker : met.inside) {
        ZrArray<ZrDbFullSubentPath> paths;
        entity->getSubentPathsAtGsMarker(ZrDb::kEdgeSubentType, marker, {}, ZrGeMatrix3d::kIdentity, paths);
        for (const ZrDbFullSubentPath& path : paths) {
            ZrArray<long long> markers;
            if (!isKnown(path.subentId()) && entity->getGsMarkersAtSubentPath(path, markers) == Zorv::eOk &&
                std::ranges::none_of(markers,
                                     [&](long long own) { return std::ranges::count(met.atBorder, own); }))
                parts.push_back({path.subentId(), whole.selector, marker, false});
        }
    }
    if (parts.empty())
        return {};
    // A pick at a point means one edge, the first that was met.
    if (const bool isPick = selector && selector->type() == Selector::PickPoint; isPick)
        parts.resize(1);
    ent_id entry(whole.entity, std::make_shared<Selector>(Selector::Subentities));
    entry.leaf = whole.leaf;
    // Read before the next line moves the parts away.
    entry.marker = parts.front().marker;
    entry.parts = std::make_shared<const std::vector<subent_id>>(std::move(parts));
    return entry;
}
