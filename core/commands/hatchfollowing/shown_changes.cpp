#include "hatchfollowing/shown_changes.h"

#include <algorithm>
#include <map>
#include <set>

#include "database/open_objects.h"
#include "database/seen_limits.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "hatch/compared_areas.h"
#include "hatch/shown_edges.h"
#include "hatchfollowing/followed_hatch.h"
#include "hatchfollowing/shown_moves.h"
#include "modeler/solid.h"

namespace
{

// Beside that of the user: nobody hears of it.
class ScratchDrawing
{
public:
    ScratchDrawing() : m_drawing(true, true), m_quiet(m_drawing.imp()) {}

    ZrDbObjectId add(std::unique_ptr<ZrDbEntity> entity)
    {
        ZrDbObjectPointer<ZrDbBlockTableRecord> space(m_drawing.modelSpaceId(), ZrDb::kForWrite);
        ZrDbObjectId id;
        if (!space || !entity || space->appendZrDbEntity(id, entity.get()) != Zorv::eOk)
            return {};
        entity.release()->close();
        return id;
    }
    ZrDbObjectId layer() const { return m_drawing.layerZero(); }
    std::uint64_t nextHandle() const { return m_drawing.handseed().value(); }

private:
    ZrDbDatabase m_drawing;
    const ZrDbImpDatabase::Quiet m_quiet;
};

// An object that bounds the hatch, or may do so from now on.
struct Edge {
    ZrDbObjectId source;                   // that bounds the hatch in its drawing: itself, or its reference
    const ZrDbShownEdge* shown = nullptr;  // null: it is itself
    const PartOfReference* part = nullptr; // null: it is itself, or gone
    std::unique_ptr<ZrDbEntity> before = {}, now = {};
    ZrDbObjectId id = {}; // in the scratch drawing
};

class ShownChange
{
public:
    ShownChange(const ZrDbHatch& hatch, ShownParts& shown)
        : m_hatch(hatch), m_data(*hatch.impHatch()), m_shown(shown)
    {
    }

    // False: nobody knows them all.
    bool findEdges()
    {
        ZrDbObjectIdArray boundary;
        m_hatch.getAssocObjIds(boundary);
        for (const ZrDbShownEdge& shown : m_data.shownEdges)
            if (boundary.contains(shown.reference) || shown.hasLeft)
                if (!addShown(shown))
                    return false;
        for (const ZrDbObjectId id : boundary)
            if (isReference(id) ? !findByShape(id) : !addOwn(id))
                return false;
        return findEdgesOfLoops();
    }

    bool hasAnyChanged()
    {
        std::vector<SeenTwice> shown;
        for (const Edge& edge : m_edges)
            shown.push_back({edge.before.get(), edge.now.get()});
        m_moves = movesOf(shown, m_hatch.normal());
        return std::ranges::any_of(m_moves, hasChanged);
    }

    // The hatch as it is then. Null: it may find its boundary again before the program ends.
    std::unique_ptr<ZrDbHatch> follow(FollowingRound& round)
    {
        ScratchDrawing drawing;
        for (Edge& edge : m_edges)
            edge.id = drawing.add(copyIn(drawing, *edge.before));
        const ZrDbObjectId hatch = drawing.add(hatchThere(drawing));
        HatchChange change;
        for (std::size_t i = 0; i < m_edges.size(); ++i)
            if (hasChanged(m_moves[i]))
                makeChange(i, drawing, change);
        const std::uint64_t firstNew = drawing.nextHandle();
        addNewParts(drawing);
        FollowingRound there{round.rest, LaterObjects(firstNew), round.earlier, round.hatchesOfUnited};
        if (!followChange(hatch, change, there))
            return nullptr;
        m_reasons = std::move(there.reasons);
        const ZrDbObjectPointer<ZrDbHatch> now(hatch);
        return now ? hatchHere(*now) : nullptr;
    }

    const std::map<unsigned, int>& reasons() const { return m_reasons; } // to tell of

private:
    static bool hasChanged(const std::optional<ZrGeMatrix3d>& move) { return !move || !move->isEqualTo({}); }

    bool addShown(const ZrDbShownEdge& shown)
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(shown.reference);
        if (!reference || !shown.shape)
            return false;
        const ZrGeMatrix3d toWorld = reference->blockTransform();
        Edge& edge = m_edges.emplace_back(Edge{shown.reference, &shown});
        edge.before = copyOf(*shown.shape, toWorld);
        edge.now = nullptr;
        const std::vector<PartOfReference>& parts = m_shown.of(shown.reference);
        const auto part = std::ranges::lower_bound(parts, shown.path, {}, &PartOfReference::path);
        if (part != parts.end() && part->path == shown.path &&
            isCopyOfKind(*shown.shape, *part->entity.objectClass()))
            takePart(edge, *part);
        return edge.before && (!edge.part || edge.now);
    }

    static void takePart(Edge& edge, const PartOfReference& part)
    {
        const ZrDbObjectPointer<ZrDbEntity> now(part.entity);
        const ZrDbObjectPointer<ZrDbBlockReference> reference(edge.source);
        edge.part = &part;
        edge.now = now && reference ? copyOf(*now, reference->blockTransform() * part.toBlock) : nullptr;
    }

    // All of the block was made anew.
    bool findByShape(ZrDbObjectId reference)
    {
        std::map<std::uint64_t, std::vector<Edge*>> copies; // where it stands in rows
        for (Edge& edge : m_edges)
            if (edge.shown && edge.source == reference && !isOwnText(edge.shown->path))
                copies[numberOfCopy(edge.shown->path)].push_back(&edge);
        const auto isAnyKnown = [](const auto& copy) {
            return std::ranges::any_of(copy.second, &Edge::part);
        };
        if (std::ranges::any_of(copies, isAnyKnown))
            return true;
        if (!isOfOtherDrawing(reference))
            m_madeAnew.insert(reference);
        return std::ranges::all_of(
            copies, [&](const auto& copy) { return findByShape(reference, copy.first, copy.second); });
    }

    bool findByShape(ZrDbObjectId reference, std::uint64_t copy, const std::vector<Edge*>& edges)
    {
        std::vector<const ZrDbEntity*> before, now;
        for (const Edge* const edge : edges)
            before.push_back(edge->before.get());
        std::vector<Edge> others;
        for (const PartOfReference& part : m_shown.of(reference))
            if (numberOfCopy(part.path) == copy && (mayBound(*part.entity.objectClass()) || isBody(part)))
                takePart(others.emplace_back(Edge{reference}), part);
        std::erase_if(others, [](const Edge& edge) { return !edge.now; });
        for (const Edge& edge : others)
            now.push_back(edge.now.get());
        const auto found = findAgain(before, now);
        for (std::size_t i = 0; found && i < edges.size(); ++i)
            if (const auto& number = (*found)[i])
                takePart(*edges[i], *others[*number].part);
        return found.has_value();
    }

    static bool isOfOtherDrawing(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                      : ZrDbObjectId());
        return block && block->isFromExternalReference();
    }

    static bool isBody(const PartOfReference& part)
    {
        return part.entity.objectClass()->isDerivedFrom(ZrDb3dSolid::desc());
    }

    bool addOwn(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        Edge& edge = m_edges.emplace_back(Edge{id});
        edge.before = entity ? copyOf(*entity, {}) : nullptr;
        edge.now = entity ? copyOf(*entity, {}) : nullptr;
        return edge.before && edge.now;
    }

    bool findEdgesOfLoops()
    {
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(m_hatch.normal());
        for (const ZrDbHatchLoop& loop : m_data.loops) {
            std::vector<std::size_t>& edges = m_edgesOfLoops.emplace_back();
            if (loop.sources.isEmpty())
                continue;
            std::vector<std::size_t> numbers;
            EdgesOfLoop around(loop, toPlane);
            for (std::size_t i = 0; i < m_edges.size(); ++i)
                if (const Edge& edge = m_edges[i];
                    loop.sources.contains(edge.source) && !(edge.shown && edge.shown->hasLeft)) {
                    around.add(*edge.before);
                    numbers.push_back(i);
                }
            const auto chosen = around.chosen();
            if (!chosen)
                return false;
            for (const std::size_t each : *chosen)
                edges.push_back(numbers[each]);
        }
        return true;
    }

    static std::unique_ptr<ZrDbEntity> copyIn(const ScratchDrawing& drawing, const ZrDbEntity& entity)
    {
        std::unique_ptr<ZrDbEntity> copy = copyOf(entity, {});
        if (copy)
            copy->setLayer(drawing.layer());
        return copy;
    }

    std::unique_ptr<ZrDbEntity> hatchThere(const ScratchDrawing& drawing) const
    {
        std::unique_ptr<ZrDbHatch> hatch(static_cast<ZrDbHatch*>(m_hatch.clone()));
        hatch->setLayer(drawing.layer());
        ZrDbImpHatch& data = *hatch->impHatch();
        for (std::size_t i = 0; i < data.loops.size(); ++i) {
            data.loops[i].sources = {};
            for (const std::size_t edge : m_edgesOfLoops[i])
                data.loops[i].sources.append(m_edges[edge].id);
        }
        for (ZrDbHatchLoop& loop : data.lostLoops)
            tie(loop, [](const Edge& edge) { return !edge.shown || edge.shown->hasLeft; });
        for (ZrDbHatchLoop& loop : data.wholeLoops)
            tie(loop, [](const Edge&) { return true; });
        return hatch;
    }

    void tie(ZrDbHatchLoop& loop, bool (*isWanted)(const Edge&)) const
    {
        const ZrDbObjectIdArray sources = std::exchange(loop.sources, {});
        for (const Edge& edge : m_edges)
            if (sources.contains(edge.source) && isWanted(edge))
                loop.sources.append(edge.id);
    }

    void makeChange(std::size_t number, const ScratchDrawing& drawing, HatchChange& change) const
    {
        const Edge& edge = m_edges[number];
        const ZrDbObjectPointer<ZrDbEntity> entity(edge.id, ZrDb::kForWrite);
        if (!entity)
            return;
        FollowedChange& own = change.moves.try_emplace(edge.id, entity.object()).first->second;
        own.beginChange();
        change.boundary.insert(edge.id);
        if (!edge.now) {
            entity->erase();
            return;
        }
        entity->copyFrom(copyIn(drawing, *edge.now).get());
        if (m_moves[number])
            own.add(*m_moves[number]);
    }

    // Others may go on where edges were: those that were cut, joined or drawn anew. Of a block that was made
    // anew nobody knows which ones it has had before.
    void addNewParts(ScratchDrawing& drawing)
    {
        std::map<ZrDbObjectId, std::uint64_t> firstNew;
        for (const Edge& edge : m_edges)
            if (edge.shown && !m_madeAnew.contains(edge.source))
                firstNew.try_emplace(edge.source, edge.shown->firstNew);
        for (const auto& [id, first] : firstNew) {
            const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
            for (const PartOfReference& part : m_shown.of(id))
                if (part.isInBlock && (part.path.back() >= first || hasBecomeAnother(part, id)) &&
                    !part.isHidden)
                    addNew(part, id, reference->blockTransform() * part.toBlock, drawing);
        }
    }

    // Lines that were joined are a polyline with the name of the first one.
    bool hasBecomeAnother(const PartOfReference& part, ZrDbObjectId reference) const
    {
        return std::ranges::any_of(m_edges, [&](const Edge& edge) {
            return edge.shown && !edge.part && edge.source == reference && edge.shown->path == part.path;
        });
    }

    void addNew(const PartOfReference& part, ZrDbObjectId reference, const ZrGeMatrix3d& toWorld,
                ScratchDrawing& drawing)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(part.entity);
        const bool isKnown =
            std::ranges::any_of(m_edges, [&](const Edge& edge) { return edge.part == &part; });
        std::unique_ptr<ZrDbEntity> copy =
            entity && !isKnown && mayBound(*entity->isA()) ? copyOf(*entity, toWorld) : nullptr;
        if (!copy)
            return;
        Edge& edge = m_edges.emplace_back(Edge{reference, nullptr, &part});
        edge.id = drawing.add(copyIn(drawing, *copy));
        edge.now = std::move(copy);
    }

    const Edge* edgeOf(ZrDbObjectId there) const
    {
        const auto edge = std::ranges::find(m_edges, there, &Edge::id);
        return edge == m_edges.end() ? nullptr : &*edge;
    }

    std::unique_ptr<ZrDbHatch> hatchHere(const ZrDbHatch& there) const
    {
        std::unique_ptr<ZrDbHatch> hatch(static_cast<ZrDbHatch*>(there.clone()));
        hatch->setPropertiesFrom(&m_hatch);
        ZrDbImpHatch& data = *hatch->impHatch();
        std::map<const Edge*, bool> bounding; // or they have left
        for (std::vector<ZrDbHatchLoop>* const loops : {&data.lostLoops, &data.wholeLoops, &data.loops})
            for (ZrDbHatchLoop& loop : *loops)
                for (const ZrDbObjectId id : std::exchange(loop.sources, {}))
                    if (const Edge* const edge = edgeOf(id)) {
                        if (!loop.sources.contains(edge->source))
                            loop.sources.append(edge->source);
                        bounding[edge] = loops == &data.loops;
                    }
        if (!hatch->associative())
            return hatch; // what it has lost may come back to where it was
        data.shownEdges.clear();
        for (const auto& [edge, isBounding] : bounding)
            if (edge->part)
                data.shownEdges.push_back(shownNow(*edge, !isBounding));
        std::erase_if(data.shownEdges, [](const ZrDbShownEdge& edge) { return !edge.shape; });
        return hatch;
    }

    ZrDbShownEdge shownNow(const Edge& edge, bool hasLeft) const
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(edge.source);
        return {edge.source, edge.part->path, edge.part->entity.database()->handseed().value(),
                keptFor(m_hatch, *edge.now, reference->blockTransform().inverse()), hasLeft};
    }

    const ZrDbHatch& m_hatch;
    const ZrDbImpHatch& m_data;
    ShownParts& m_shown;
    std::vector<Edge> m_edges;
    std::vector<std::vector<std::size_t>> m_edgesOfLoops;
    std::vector<std::optional<ZrGeMatrix3d>> m_moves;
    std::set<ZrDbObjectId> m_madeAnew;
    std::map<unsigned, int> m_reasons;
};

// Clipped references no longer show all that bounds it.
bool isBoundOutOfSight(const ZrDbHatch& hatch)
{
    constexpr int count = 60;
    const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
    return std::ranges::any_of(hatch.impHatch()->loops, [&](const ZrDbHatchLoop& loop) {
        std::vector<SeenLimit> limits;
        for (const ZrDbObjectId id : loop.sources)
            if (const ZrDbObjectPointer<ZrDbBlockReference> reference(id); reference)
                if (std::optional<SeenLimit> limit = SeenLimit::of(*reference, {}))
                    limits.push_back(std::move(*limit));
        if (std::ssize(limits) < loop.sources.length())
            return false;
        const double fineness = outlineWidth * sizeOf({{loop}, {}});
        return std::ranges::any_of(samplesAlong(loop.outline(fineness), count), [&](const Sample& each) {
            const ZrGePoint3d place = toWorld * ZrGePoint3d(each.place.x, each.place.y, 0);
            return std::ranges::none_of(limits, [&](const SeenLimit& limit) { return limit.shows(place); });
        });
    });
}

// References alone, and where they were.
bool showsOthersOnly(const HatchChange& change)
{
    return !change.isMoved && !change.wasErased && !change.lacksRoom && !change.isBuiltOver &&
           std::ranges::all_of(change.boundary, [&](ZrDbObjectId id) {
               const auto known = change.moves.find(id);
               return !id.isErased() && isReference(id) && known != change.moves.end() &&
                      known->second.isRemade();
           });
}

} // namespace

std::optional<bool> followShownChange(ZrDbObjectId id, const HatchChange& change, FollowingRound& round)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch || hatch->impHatch()->shownEdges.empty() || !showsOthersOnly(change))
        return {};
    ShownChange shown(*hatch, round.shown);
    if (!shown.findEdges())
        return {};
    if (!shown.hasAnyChanged())
        return true;
    const std::unique_ptr<ZrDbHatch> now = shown.follow(round);
    if (!now)
        return false;
    if (now->associative() && isBoundOutOfSight(*now))
        return {};
    for (const auto& [reason, count] : shown.reasons())
        round.reasons[reason] += count;
    hatch.close();
    hatch.open(id, ZrDb::kForWrite);
    if (hatch && hatch->copyFrom(now.get()) == Zorv::eOk) {
        hatch.close();
        zrdbWatchBoundary(id);
    }
    return true;
}
