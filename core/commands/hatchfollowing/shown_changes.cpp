/*
 * Follows a hatch whose boundary is shown by block references when the blocks have changed but the
 * references themselves have not moved. The shape the hatch remembers of each edge is paired with
 * the part of the block that stands for it now, by name where names still hold and else by shape.
 * Old and new shapes are then played through in a scratch drawing, as if plain objects had been
 * edited, and the hatch that comes out is translated back to the references of the user's drawing.
 * findEdges has to run first, then hasAnyChanged, then follow, as each builds on the list of edges
 * the one before has left. Where the edges are as they were and nothing has come onto the hatch,
 * the stored names are brought up to date at most.
 */
#include "hatchfollowing/shown_changes.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <span>

#include "boundaries/patch_below.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/seen_limits.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMLeader.h"
#include "hatch/compared_areas.h"
#include "hatch/covered_parts.h"
#include "hatch/edge_places.h"
#include "hatch/hatch_maker.h"
#include "hatch/message_names.h"
#include "hatch/objects_around.h"
#include "hatch/shown_edges.h"
#include "hatchfollowing/areas_found_again.h"
#include "hatchfollowing/followed_hatch.h"
#include "hatchfollowing/moved_blocks.h"
#include "hatchfollowing/new_boundary.h"
#include "hatchfollowing/shown_moves.h"
#include "modeler/solid.h"
#include "regeneration/seen_parts.h"

namespace
{

// Beside that of the user: nobody hears of it.
class ScratchDrawing
{
public:
    // The quiet is taken from the drawing, so m_drawing has to stay declared before m_quiet:
    // members are initialised in that order, and the quiet ends before the drawing goes.
    ScratchDrawing() : m_drawing(true, true), m_quiet(m_drawing.imp()) {}

    // A null entity gives a null id, so the result of a copy that failed can be passed on
    // unchecked.
    ZrDbObjectId add(std::unique_ptr<ZrDbEntity> entity)
    {
        ZrDbObjectPointer<ZrDbBlockTableRecord> space(m_drawing.modelSpaceId(), ZrDb::kForWrite);
        ZrDbObjectId id;
        if (!space || !entity || space->appendZrDbEntity(id, entity.get()) != Zorv::eOk)
            return {};
        // Only once it was appended does the drawing own the entity. Before that the unique_ptr
        // keeps it, and deletes it on the early return above.
        entity.release()->close();
        return id;
    }
    ZrDbObjectId layer() const { return m_drawing.layerZero(); }
    // Handles count upwards, so whatever is added after this call has this handle or a higher one.
    // follow uses that to tell old from new.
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
    // Copies in world coordinates. With both, the edge is still there; with before alone it is
    // gone; with now alone it never bounded the hatch, but stands around it or has come anew.
    std::unique_ptr<ZrDbEntity> before = {}, now = {};
    ZrDbObjectId id = {}; // in the scratch drawing
};

bool mayEndHatch(const ZrRxClass& kind)
{
    return mayBound(kind) || isFilledFace(kind) || kind.isDerivedFrom(ZrDb3dSolid::desc()) ||
           kind.isDerivedFrom(ZrDbMLeader::desc()) || kind.isDerivedFrom(ZrDbWipeout::desc());
}

// Plans are drawn on scans, whose edges run through the rooms. A photo in one of these is left out.
bool mayCutHatch(ZrDbObjectId id)
{
    return mayEndHatch(*id.objectClass()) || isScan(id);
}

// The edges point into the hatch's list of shown edges and into the parts held by ShownParts. So
// the hatch has to stay open and unchanged, and the parts in place, as long as this is in use.
class ShownChange
{
public:
    ShownChange(const ZrDbHatch& hatch, const std::set<ZrDbObjectId>& remade, ShownParts& shown)
        : m_hatch(hatch), m_data(*hatch.impHatch()), m_remade(remade), m_shown(shown)
    {
    }

    // False: nobody knows them all.
    bool findEdges()
    {
        ZrDbObjectIdArray boundary;
        m_hatch.getAssocObjIds(boundary);
        // These come before the references below, since findByShape only looks through edges that
        // are already listed. Edges that have left are taken in even if their reference no longer
        // bounds the hatch, as they may come back.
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
        // One move for each edge, in the same order. Edges that follow adds later have none, so
        // the indexes of the moves stay good for the first edges only.
        m_moves = movesOf(shown, m_hatch.normal());
        return std::ranges::any_of(m_moves, hasChanged);
    }

    // The hatch as it is then. Null: it may find its boundary again before the program ends.
    std::unique_ptr<ZrDbHatch> follow(FollowingRound& round)
    {
        // The order of the steps matters here. The old edges need ids before the hatch can name
        // them as its sources, and what stands around is added before the handle is read that
        // parts old from new.
        ScratchDrawing drawing;
        for (Edge& edge : m_edges)
            edge.id = drawing.add(copyIn(drawing, *edge.before));
        const ZrDbObjectId hatch = drawing.add(hatchThere(drawing));
        addThoseAround(drawing);
        HatchChange change;
        // Runs over the moves and not over the edges: by now addThoseAround has appended edges
        // that have no move.
        for (std::size_t i = 0; i < m_moves.size(); ++i)
            if (hasChanged(m_moves[i]))
                makeChange(i, drawing, change);
        // What addNewParts adds from here on gets handles from this one upwards, and so counts as
        // later for followChange. Read any earlier, it would make the furniture around the hatch
        // count as new too.
        const std::uint64_t firstNew = drawing.nextHandle();
        addNewParts(drawing);
        // It has reasons of its own, which go to m_reasons below. The caller's round gets them
        // only if followShownChange accepts the result.
        FollowingRound there{round.rest, LaterObjects(firstNew), round.earlier, round.hatchesOfUnited};
        // Without a changed edge there is nothing to follow, and only the newcomers are dealt
        // with.
        if (!change.boundary.empty() && !followChange(hatch, change, there))
            return nullptr;
        leaveOutNewcomers(hatch, drawing, there);
        m_reasons = std::move(there.reasons);
        // That the boundary was guessed is told only if there is nothing else to tell.
        if (m_isGuess && m_reasons.empty())
            ++m_reasons[Message::FollowedByPlace];
        const ZrDbObjectPointer<ZrDbHatch> now(hatch);
        return now ? hatchHere(*now) : nullptr;
    }

    bool hasNewcomers() { return !newcomersOn(m_hatch).empty(); }

    // Where another drawing has taken the place of theirs it names them otherwise. None: some are gone.
    std::vector<ZrDbShownEdge> edgesByNewNames() const
    {
        std::vector<ZrDbShownEdge> edges;
        for (const Edge& edge : m_edges)
            if (edge.shown && !edge.part)
                return {};
            else if (edge.shown)
                edges.push_back({edge.source, edge.part->path,
                                 edge.part->entity.database()->handseed().value(), edge.shown->shape,
                                 edge.shown->hasLeft});
        return edges;
    }

    // Lines that are an outline now, say, whatever has become of that since.
    bool isDrawnAnew() const
    {
        // Edges without a before are added by follow, so before that has run this finds nothing.
        return std::ranges::any_of(m_edges, [&](const Edge& gone) {
            return gone.before && !gone.now && std::ranges::any_of(m_edges, [&](const Edge& other) {
                       return !other.before && other.now && runAlong(*gone.before, *other.now);
                   });
        });
    }
    const std::map<unsigned, int>& reasons() const { return m_reasons; } // to tell of

private:
    // No move at all means that none leads from the old shape to the new one. The identity means
    // that the edge is where it was.
    static bool hasChanged(const std::optional<ZrGeMatrix3d>& move) { return !move || !move->isEqualTo({}); }

    // False only if the reference or the shape is missing, or a part was found but can't be
    // copied. An edge whose part isn't found stays in the list without one: findByShape may find
    // it, or it counts as gone.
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
        // This needs the parts sorted by path. A part with the same path is taken only if the
        // names still mean the same objects and its kind fits the remembered shape; a line whose
        // name now belongs to a polyline is left without a part.
        const auto part = std::ranges::lower_bound(parts, shown.path, {}, &PartOfReference::path);
        if (part != parts.end() && part->path == shown.path &&
            (isOwnText(shown.path) || !m_shown.showsReplaced(shown.reference)) &&
            isCopyOfKind(*shown.shape, *part->entity.objectClass()))
            takePart(edge, *part);
        return edge.before && (!edge.part || edge.now);
    }

    static void takePart(Edge& edge, const PartOfReference& part)
    {
        const ZrDbObjectPointer<ZrDbEntity> now(part.entity);
        const ZrDbObjectPointer<ZrDbBlockReference> reference(edge.source);
        edge.part = &part;
        // The matrices work from right to left: from the part to the block of the reference, and
        // from there to the world. The part is noted even if the copy fails, which addShown then
        // reports.
        edge.now = now && reference ? copyOf(*now, reference->blockTransform() * part.toBlock) : nullptr;
    }

    // All of the block was made anew.
    bool findByShape(ZrDbObjectId reference)
    {
        // The pointers hold as long as nothing is added to m_edges. The calls below fill lists of
        // their own, so that is so here.
        std::map<std::uint64_t, std::vector<Edge*>> copies; // where it stands in rows
        for (Edge& edge : m_edges)
            if (edge.shown && edge.source == reference && !isOwnText(edge.shown->path))
                copies[numberOfCopy(edge.shown->path)].push_back(&edge);
        const auto isAnyKnown = [](const auto& copy) {
            return std::ranges::any_of(copy.second, &Edge::part);
        };
        // If even one edge was found by its name, the block wasn't made anew and names hold: edges
        // without a part are gone. Only copies in which a name now belongs to something else are
        // looked up again, and if that fails the names are kept as a guess.
        if (std::ranges::any_of(copies, isAnyKnown)) {
            for (const auto& [copy, edges] : copies)
                if (std::ranges::any_of(edges, [&](const Edge* edge) { return isOther(*edge); }) &&
                    !findInPlace(reference, copy, edges))
                    m_isGuess = true;
            return true;
        }
        // From now on isNew no longer goes by handles for this reference, since all of them would
        // look new.
        if (!isOfOtherDrawing(reference) || m_shown.showsReplaced(reference))
            m_madeAnew.insert(reference);
        // Each copy of the row has to be found. With no edges to look for, as for a reference that
        // shows only its own texts here, this is true.
        return std::ranges::all_of(
            copies, [&](const auto& copy) { return findByShape(reference, copy.first, copy.second); });
    }

    // Variants of a plan that were both worked on give the same name to rooms that have nothing in common.
    bool isOther(const Edge& edge) const
    {
        // Names are doubted only where the part comes from another file than before.
        if (!edge.part || !zrdbIsFromOtherFile(*edge.part->entity.database()))
            return false;
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(m_hatch.normal());
        const auto before = boxInPlane(*edge.before, toPlane),
                   now = edge.now ? boxInPlane(*edge.now, toPlane) : std::nullopt;
        // Being elsewhere isn't enough. A wall whose box went from 0 to 10 and now goes from 50 to
        // 60 is still the same if movesOf finds a move between the two; it is another only if
        // there is none.
        return before && now && !before->meets(*now) &&
               !movesOf({{edge.before.get(), edge.now.get()}}, m_hatch.normal()).front();
    }

    bool findByShape(ZrDbObjectId reference, std::uint64_t copy, const std::vector<Edge*>& edges)
    {
        // In a row the path has an entry for the copy in front, which is skipped: wayOfAll expects
        // the handles of nested references and objects only.
        const std::optional<WayOfBlock> way =
            wayOfAll(reference, std::span(edges.front()->shown->path).subspan(copy > 0));
        // Where the way of the block is known the edges needn't be where they were, so the quick
        // look in place is left out. Otherwise it comes first, and the parts are all compared only
        // if it fails.
        if (!way && findInPlace(reference, copy, edges))
            return true;
        std::vector<const PartOfReference*> parts;
        for (const PartOfReference& part : m_shown.of(reference))
            parts.push_back(&part);
        const std::vector<Edge> others = edgesAmong(parts, reference, copy);
        ZrDbExtents hatched;
        m_hatch.getGeomExtents(hatched);
        const auto found = findAgain(shapesBefore(edges), shapesNow(others), hatched, way);
        // The numbers count in others, in the order in which shapesNow lists them. An edge without
        // a number stays without a part, and so counts as gone.
        for (std::size_t i = 0; found && i < edges.size(); ++i)
            if (const auto& number = found->numbers[i])
                takePart(*edges[i], *others[*number].part);
        m_isGuess = m_isGuess || (found && found->isGuess);
        return found.has_value();
    }

    // Of a town's map that comes anew most is as it was, and has too many parts to compare them all.
    bool findInPlace(ZrDbObjectId reference, std::uint64_t copy, const std::vector<Edge*>& edges)
    {
        zr::FlatBox place = boxAround(m_data.loops);
        // Swollen by a small share of its diagonal, so that edges right on the rim of the box
        // aren't missed through rounding.
        place.swell(outlineWidth * place.min.distanceTo(place.max));
        const std::vector<Edge> near = edgesAmong(
            m_shown.near(reference, ZrGeMatrix3d::worldToPlane(m_hatch.normal()), place), reference, copy);
        // All or nothing: either there is an index into near for each of the edges, or none of
        // them is given a part. The list itself is dropped afterwards, but the parts it names
        // belong to m_shown and last.
        const std::optional<std::vector<std::size_t>> found =
            findWhereTheyWere(shapesBefore(edges), shapesNow(near));
        for (std::size_t i = 0; found && i < edges.size(); ++i)
            takePart(*edges[i], *near[(*found)[i]].part);
        return found.has_value();
    }

    static std::vector<Edge> edgesAmong(const std::vector<const PartOfReference*>& parts,
                                        ZrDbObjectId reference, std::uint64_t copy)
    {
        std::vector<Edge> edges;
        for (const PartOfReference* const part : parts)
            if (numberOfCopy(part->path) == copy && mayCutHatch(part->entity))
                takePart(edges.emplace_back(Edge{reference}), *part);
        // Those that couldn't be copied go before anyone counts, so that an index found among the
        // shapes is also the index in this list.
        std::erase_if(edges, [](const Edge& edge) { return !edge.now; });
        return edges;
    }

    static std::vector<const ZrDbEntity*> shapesBefore(const std::vector<Edge*>& edges)
    {
        std::vector<const ZrDbEntity*> shapes;
        for (const Edge* const edge : edges)
            shapes.push_back(edge->before.get());
        return shapes;
    }

    static std::vector<const ZrDbEntity*> shapesNow(const std::vector<Edge>& edges)
    {
        std::vector<const ZrDbEntity*> shapes;
        for (const Edge& edge : edges)
            shapes.push_back(edge.now.get());
        return shapes;
    }

    // The block that has changed may be shown within that of the reference.
    static std::optional<WayOfBlock> wayOfAll(ZrDbObjectId id, std::span<const std::uint64_t> path)
    {
        // Goes inwards until it finds a block whose way is known. Each step back out puts the
        // transform of its reference in front: with an inner reference shifted by 10 and an outer
        // one by 100, the way of the innermost block ends up shifted by 110 in the world.
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        std::optional<WayOfBlock> all =
            reference ? movedBlocks().wayOf(reference->blockTableRecord()) : std::nullopt;
        ZrDbObjectId inner;
        // The last entry of the path is the object itself, so there is a nested reference only if
        // more than one is left. Handles of another drawing would name something else in this
        // database, so its references aren't looked into.
        if (reference && !all && path.size() > 1 && !isOfOtherDrawing(id) &&
            id.database()->getZrDbObjectId(inner, false, ZrDbHandle(path.front())) == Zorv::eOk)
            all = wayOfAll(inner, path.subspan(1));
        if (all)
            all->way = reference->blockTransform() * all->way;
        return all;
    }

    static bool isOfOtherDrawing(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                      : ZrDbObjectId());
        return block && block->isFromExternalReference();
    }

    bool addOwn(ZrDbObjectId id)
    {
        // Before and now are the same on purpose. followShownChange takes only changes in which
        // nothing but references was altered, so an object of the drawing's own is where it was
        // and gets no move.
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
            // Each loop gets an entry, even one without sources, so that hatchThere can use the
            // same index for both.
            std::vector<std::size_t>& edges = m_edgesOfLoops.emplace_back();
            if (loop.sources.isEmpty())
                continue;
            // A reference is the source of a loop as a whole, but only some of its edges run along
            // it. EdgesOfLoop counts them as they are added, so the list of numbers has to grow in
            // step: if edges 0, 3 and 5 were added and 0 and 2 are chosen, the loop has edges 0
            // and 5.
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
        // The layer of the copy is still that of the user's drawing, whose id means nothing in the
        // scratch drawing.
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
            // The references are replaced by the single edges findEdgesOfLoops has chosen, so that
            // followChange sees a hatch bound by plain objects.
            data.loops[i].sources = {};
            for (const std::size_t edge : m_edgesOfLoops[i])
                data.loops[i].sources.append(m_edges[edge].id);
        }
        // Of what it has lost only objects of the drawing itself and edges marked as left are tied
        // again. An edge that still bounds it may have the same reference, and isn't lost.
        for (ZrDbHatchLoop& loop : data.lostLoops)
            tie(loop, [](const Edge& edge) { return !edge.shown || edge.shown->hasLeft; });
        for (ZrDbHatchLoop& loop : data.wholeLoops)
            tie(loop, [](const Edge&) { return true; });
        return hatch;
    }

    void tie(ZrDbHatchLoop& loop, bool (*isWanted)(const Edge&)) const
    {
        // The old ids are taken out first, as those of both drawings would mix otherwise. One
        // reference may turn into several edges here, or into none.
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
        // Begun while the entity still has its old shape, so before it is erased or overwritten
        // below.
        own.beginChange();
        change.boundary.insert(edge.id);
        // An edge that is gone is erased, but stays in the boundary of the change. followChange
        // then meets the same as when a user deletes a line.
        if (!edge.now) {
            entity->erase();
            return;
        }
        entity->copyFrom(copyIn(drawing, *edge.now).get());
        // Without a move the edge was reshaped, and the new geometry alone has to tell.
        if (m_moves[number])
            own.add(*m_moves[number]);
    }

    // What the hatch may come to: furniture of the next room, say.
    void addThoseAround(ScratchDrawing& drawing)
    {
        // A reference with more parts near the hatch than that adds none of them, rather than a
        // part of them chosen by chance: with 2000 all are taken, with 2001 none.
        constexpr std::size_t most = 2000;
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(m_hatch.normal());
        const zr::FlatBox place = reach(toPlane);
        std::set<ZrDbObjectId> references;
        for (const Edge& edge : m_edges)
            if (isReference(edge.source))
                references.insert(edge.source);
        for (const ZrDbObjectId id : m_shown.objectsNear(m_hatch.ownerId(), toPlane, place))
            if (isReference(id))
                references.insert(id);
            else
                addObject(id, drawing);
        for (const ZrDbObjectId id : references) {
            std::vector<const PartOfReference*> near = m_shown.near(id, toPlane, place);
            // New parts are kept for addNewParts, which runs after the handle is read. Added here
            // they would pass for objects that have always stood there.
            std::erase_if(near, [&](const PartOfReference* part) {
                return part->isHidden || isScan(part->entity) || isNew(*part, id);
            });
            const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
            for (const PartOfReference* const part :
                 near.size() > most ? std::vector<const PartOfReference*>() : near)
                addPart(*part, id, reference->blockTransform() * part->toBlock, drawing);
        }
    }

    // Of this drawing itself.
    void addObject(ZrDbObjectId id, ScratchDrawing& drawing)
    {
        const auto isUnseen = [](const SeenPart&) { return false; };
        // An object that is the source of an edge already has its copy in the scratch drawing. A
        // second one would lie exactly on the first.
        if (!mayEndHatch(*id.objectClass()) || forEachSeenPart(id, isUnseen) ||
            std::ranges::find(m_edges, id, &Edge::source) != m_edges.end())
            return;
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        std::unique_ptr<ZrDbEntity> copy = copyOf(*entity, {});
        if (!copy)
            return;
        Edge& edge = m_edges.emplace_back(Edge{id});
        edge.id = drawing.add(copyIn(drawing, *copy));
        edge.now = std::move(copy);
    }

    // Takes in where the edges are now, not only the old area. If the hatch went from 0 to 10 and
    // its wall now stands at 15, what stands at 12 is found as well.
    zr::FlatBox reach(const ZrGeMatrix3d& toPlane) const
    {
        zr::FlatBox all = boxAround(m_data.loops);
        for (const Edge& edge : m_edges)
            if (const auto box = edge.now ? boxInPlane(*edge.now, toPlane) : std::nullopt)
                all.extend(*box);
        return all;
    }

    // Others may go on where edges were: those that were cut, joined or drawn anew.
    void addNewParts(ScratchDrawing& drawing)
    {
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(m_hatch.normal());
        // Since addThoseAround has appended its edges, this box covers them too and may be larger
        // than the one used there.
        const zr::FlatBox place = reach(toPlane);
        std::set<ZrDbObjectId> references;
        for (const Edge& edge : m_edges)
            if (edge.shown)
                references.insert(edge.source);
        for (const ZrDbObjectId id : references) {
            const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
            // The counterpart to the filter in addThoseAround. What isNew says doesn't change
            // between the two, as the edges added meanwhile have neither a shown edge nor a
            // before, so no part is taken for old and new alike.
            for (const PartOfReference* const part : m_shown.near(id, toPlane, place))
                if (!part->isHidden && !isScan(part->entity) && isNew(*part, id))
                    addPart(*part, id, reference->blockTransform() * part->toBlock, drawing);
        }
    }

    bool isNew(const PartOfReference& part, ZrDbObjectId reference) const
    {
        // All handles of a block that was made anew are new, so they tell nothing. Only what runs
        // along an edge that is gone counts as new then.
        if (m_madeAnew.contains(reference))
            return goesOnForGone(part, reference);
        // Handles can be compared only within one file, so an edge of the same one is needed. If
        // none is known, nothing counts as new.
        const auto known = std::ranges::find_if(m_edges, [&](const Edge& edge) {
            return edge.shown && edge.source == reference &&
                   (part.isInBlock || lieInOneBlock(edge.shown->path, part.path));
        });
        // With 100 as the first new handle at that time, a line named 120 has come since and one
        // named 80 was there before. That one is new only if it has taken over the name of an edge
        // that has no part any more.
        return known != m_edges.end() &&
               (part.path.back() >= known->shown->firstNew || hasBecomeAnother(part, reference));
    }

    // Each file counts its objects for itself.
    static bool lieInOneBlock(const std::vector<std::uint64_t>& one, const std::vector<std::uint64_t>& other)
    {
        // The last entry is the object itself, those before it are the references that lead there.
        // Neither path may be empty.
        return one.size() == other.size() && std::equal(one.begin(), one.end() - 1, other.begin());
    }

    // A wall that is two lines now, say.
    bool goesOnForGone(const PartOfReference& part, ZrDbObjectId reference) const
    {
        std::vector<const ZrDbEntity*> gone;
        for (const Edge& edge : m_edges)
            if (edge.source == reference && edge.before && !edge.now)
                gone.push_back(edge.before.get());
        // Nothing is opened if no edge is gone, and only curves are compared, as only they can run
        // along one.
        const ZrDbObjectPointer<ZrDbEntity> curve(gone.empty() ? ZrDbObjectId() : part.entity);
        const ZrDbObjectPointer<ZrDbBlockReference> shown(reference);
        const auto now =
            ZrDbCurve::cast(curve) ? copyOf(*curve, shown->blockTransform() * part.toBlock) : nullptr;
        return now &&
               std::ranges::any_of(gone, [&](const ZrDbEntity* each) { return runAlong(*each, *now); });
    }

    // Lines that were joined are a polyline with the name of the first one.
    bool hasBecomeAnother(const PartOfReference& part, ZrDbObjectId reference) const
    {
        return std::ranges::any_of(m_edges, [&](const Edge& edge) {
            // The name is still there, but addShown has left the edge without a part, since what
            // bears it now is of another kind.
            return edge.shown && !edge.part && edge.source == reference && edge.shown->path == part.path;
        });
    }

    // Adds nothing if the part is an edge already, can't be copied or is of a kind that doesn't
    // cut a hatch. It doesn't say so; idOf looks at the last edge to find out.
    void addPart(const PartOfReference& part, ZrDbObjectId reference, const ZrGeMatrix3d& toWorld,
                 ScratchDrawing& drawing)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(part.entity);
        const bool isKnown =
            std::ranges::any_of(m_edges, [&](const Edge& edge) { return edge.part == &part; });
        std::unique_ptr<ZrDbEntity> copy =
            entity && !isKnown && mayCutHatch(part.entity) ? copyOf(*entity, toWorld) : nullptr;
        if (!copy)
            return;
        Edge& edge = m_edges.emplace_back(Edge{reference, nullptr, &part});
        edge.id = drawing.add(copyIn(drawing, *copy));
        edge.now = std::move(copy);
    }

    // Shown by a reference on the ground of the hatch, and not known to it.
    struct Newcomer {
        ZrDbObjectId reference;
        const PartOfReference* part;
        // False: a line or the like, which cuts no hole on its own.
        bool isHole;
        HatchedGround::Place place;
    };

    // Single lines may cut a hole together, or part the room, but not as an axis that runs on into the open.
    std::vector<Newcomer> newcomersOn(const ZrDbHatch& hatch)
    {
        std::vector<Newcomer> newcomers;
        // A hatch that was made without a click, or whose style ignores what is inside, has no
        // newcomers.
        if (m_data.seedPoints.empty() || hatch.hatchStyle() == ZrDbHatch::kIgnore)
            return newcomers;
        const HatchedGround ground(hatch);
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal());
        for (const ZrDbObjectId id : m_remade) {
            const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
            const std::set<const PartOfReference*> covered = coveredOf(id);
            for (const PartOfReference* const part :
                 m_shown.near(id, toPlane, boxAround(hatch.impHatch()->loops))) {
                const ZrDbObjectPointer<ZrDbEntity> entity(part->entity);
                if (!entity || part->isHidden || covered.contains(part) || !mayCutHatch(part->entity) ||
                    boundsHatch(part))
                    continue;
                // What cuts a hole counts even if it was in the block before, as it may have been
                // moved here. Lines count only if they are new or the block was made anew; the
                // others get no copy, and so pass for standing beside.
                const bool isHole = cutsHole(*entity);
                const auto copy = isHole || m_madeAnew.contains(id) || isNew(*part, id)
                                      ? copyOf(*entity, reference->blockTransform() * part->toBlock)
                                      : nullptr;
                const HatchedGround::Place place = copy ? ground.placeOf(*copy) : HatchedGround::Beside;
                // What lies within counts in any case. Of what lies across the edge, a hole counts
                // unless it is a scan, and a line only if it ends at other lines or in walls. The
                // comparison with the covered shapes comes last, for those few that are left.
                if (place != HatchedGround::Beside &&
                    (place != HatchedGround::Across ||
                     (isHole ? !isScan(part->entity)
                             : endsAtOthers(*copy, *part, id) || endsInWalls(*copy, id, ground))) &&
                    !wasCovered(id, *part))
                    newcomers.push_back({id, part, isHole, place});
            }
        }
        return newcomers;
    }

    // A partition does, wherever that is. What came along doesn't count, such as the signs of axes.
    bool endsAtOthers(const ZrDbEntity& line, const PartOfReference& part, ZrDbObjectId id) const
    {
        const auto* const curve = ZrDbCurve::cast(&line);
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(m_hatch.normal());
        const double width = outlineWidth * sizeOf({m_data.loops, {}});
        // The part itself, hidden ones and other new ones are passed over by opening a null id. So
        // two new lines that meet don't make each other a partition; one end on something older
        // does.
        const auto isOnOther = [&](const ZrGePoint3d& end) {
            const ZrGePoint3d flat = toPlane * end;
            const ZrGePoint2d place(flat.x, flat.y);
            zr::FlatBox here{place, place};
            here.swell(width);
            return std::ranges::any_of(m_shown.near(id, toPlane, here), [&](const PartOfReference* other) {
                const ZrDbObjectPointer<ZrDbCurve> edge(
                    other == &part || other->isHidden || isNew(*other, id) ? ZrDbObjectId() : other->entity);
                return edge &&
                       isSeenOn(*edge, toPlane * reference->blockTransform() * other->toBlock, place, width);
            });
        };
        ZrGePoint3d start, end;
        return curve && curve->getStartPoint(start) == Zorv::eOk && curve->getEndPoint(end) == Zorv::eOk &&
               (isOnOther(start) || isOnOther(end));
    }

    // Unseen behind their faces: partitions that were drawn a little too long. Axes run on into the open.
    bool endsInWalls(const ZrDbEntity& line, ZrDbObjectId id, const HatchedGround& ground) const
    {
        // For a line of length 5 this reaches 1 to either side of its ends, so walls up to 1 thick
        // are recognised there.
        constexpr double thickest = 0.2; // of its length
        const auto* const curve = ZrDbCurve::cast(&line);
        const double reach = curve ? thickest * lengthOf(*curve) : 0;
        double from = 0, to = 0;
        if (reach <= 0 || curve->paramRange(from, to) != Zorv::eOk)
            return false;
        bool isWallOfHatch = false;
        for (const double end : {from, to}) {
            ZrGePoint3d place;
            ZrGeVector3d way;
            if (curve->pointAt(end, place) != Zorv::eOk || curve->tangentAt(end, way) != Zorv::eOk)
                return false;
            // The tangent points along the curve: into the line at its start, but out of it at its
            // end. Turned round there, it leads inwards at both.
            const ZrGeVector3d inwards = way.normal() * (end == from ? 1 : -1);
            const auto [outer, inner] = facesAround(place, inwards * reach, id);
            // Both ends have to lie between two faces, and the sum is the thickness of the wall.
            // With faces 0.1 outside and 0.2 inside the end, the wall is 0.3 thick, which a line
            // of length 5 may have.
            if (!outer.part || !inner.part || outer.distance + inner.distance > reach)
                return false;
            const ZrGePoint3d face = place + inwards * inner.distance;
            // A short piece of the line right behind the inner face, a hundredth of its length. At
            // one end at least it has to lie on the hatch, and the face has to bound that.
            const ZrDbLine next(face,
                                face + inwards * reach / 20); // of an axis that ends outside: in the wall
            isWallOfHatch =
                isWallOfHatch || (boundsHatch(inner.part) && ground.placeOf(next) != HatchedGround::Beside);
        }
        return isWallOfHatch;
    }

    struct Face {
        const PartOfReference* part = nullptr; // null: there is none
        double distance = HUGE_VAL;
    };

    // The next ones from there on both sides, no farther away than the way is long.
    std::pair<Face, Face> facesAround(const ZrGePoint3d& place, const ZrGeVector3d& way,
                                      ZrDbObjectId id) const
    {
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(m_hatch.normal());
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        // The probe goes as far to one side of the place as to the other, and isn't extended when
        // it is intersected. That is what limits the distance of the faces.
        const ZrDbLine there(place - way, place + way);
        std::pair<Face, Face> faces;
        for (const PartOfReference* const part : m_shown.near(id, toPlane, *boxInPlane(there, toPlane))) {
            const bool mayBeFace =
                !part->isHidden && mayBound(*part->entity.objectClass()) && !isNew(*part, id);
            const ZrDbObjectPointer<ZrDbEntity> entity(mayBeFace ? part->entity : ZrDbObjectId());
            const auto edge = entity ? copyOf(*entity, reference->blockTransform() * part->toBlock) : nullptr;
            ZrArray<ZrGePoint3d> crossings;
            if (edge)
                there.intersectWith(edge.get(), ZrDb::kExtendNone, {place, m_hatch.normal()}, crossings);
            // The sign tells on which side the crossing lies; one exactly at the place counts as
            // ahead. The distance starts out infinite, so the first crossing on a side is taken
            // and only nearer ones replace it.
            for (const ZrGePoint3d& crossing : crossings)
                if (Face& face = (crossing - place).dotProduct(way) < 0 ? faces.first : faces.second;
                    crossing.distanceTo(place) < face.distance)
                    face = {part, crossing.distanceTo(place)};
        }
        return faces;
    }

    bool boundsHatch(const PartOfReference* part) const
    {
        // Edges that follow has added have a part as well, but no before, and so don't bound the
        // hatch.
        return std::ranges::any_of(m_edges,
                                   [=](const Edge& each) { return each.before && each.part == part; });
    }

    std::set<const PartOfReference*> coveredOf(ZrDbObjectId reference)
    {
        const std::vector<PartOfReference>& parts = m_shown.of(reference);
        std::set<const PartOfReference*> covered;
        for (const ZrDbShownEdge& each : m_data.coveredParts) {
            const auto part = std::ranges::lower_bound(parts, each.path, {}, &PartOfReference::path);
            // In a block that was replaced the same path may name something else, so nothing is
            // covered by name then. wasCovered compares the shapes instead.
            if (each.reference == reference && part != parts.end() && part->path == each.path &&
                !m_shown.showsReplaced(reference))
                covered.insert(&*part);
        }
        return covered;
    }

    // Under another name: that of a bound reference, or of a block that was made anew.
    bool wasCovered(ZrDbObjectId reference, const PartOfReference& part) const
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(part.entity);
        // Kept shapes are in the coordinates of the reference's block, so the part is brought
        // there and not into the world. It has to be of the same class and in the same place: if
        // it was moved, it counts as a newcomer again.
        const std::shared_ptr<const ZrDbEntity> now = keptFor(m_hatch, *entity, part.toBlock);
        return now && std::ranges::any_of(m_data.coveredParts, [&](const ZrDbShownEdge& each) {
                   return each.reference == reference && each.shape && each.shape->isA() == now->isA() &&
                          !hasChanged(movesOf({{each.shape.get(), now.get()}}, m_hatch.normal()).front());
               });
    }

    void leaveOutNewcomers(ZrDbObjectId id, ScratchDrawing& drawing, FollowingRound& round)
    {
        const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
        // If following the change has cost the hatch its boundary, there is nothing to cut holes
        // into.
        if (!hatch || !hatch->associative())
            return;
        ZrDbObjectIdArray within, across, partitions;
        // Looked up on the hatch as it is after the change, which may cover other ground than the
        // one hasNewcomers has looked at.
        for (const auto& [reference, part, isHole, place] : newcomersOn(*hatch)) {
            const ZrDbObjectId there = idOf(*part, reference, drawing);
            if (!there.isNull() && !hasObject(hatch->impHatch()->loops, there) && mayStandIn(*hatch, there))
                (place == HatchedGround::Within ? within : isHole ? across : partitions).append(there);
        }
        // Asked before anything is left out, while the hatch still has the edges followChange has
        // given it.
        const bool isParted = isPartedBy(partitions, within, *hatch);
        leaveOut(within, *hatch, round);
        for (const ZrDbObjectId each : across)
            leaveOutAlone(each, *hatch, round);
        within.append(across);
        const HatchedGround ground(*hatch); // a patch and its outline may have cut one hole
        // The ground is measured again after the holes were cut. A newcomer that is neither an
        // edge now nor off the ground is still painted over, which is told once, however many
        // there are.
        if (isParted || std::ranges::any_of(within, [&](ZrDbObjectId each) {
                const ZrDbObjectPointer<ZrDbEntity> entity(each);
                return cutsHole(*entity) && !isText(*entity) && !hasObject(hatch->impHatch()->loops, each) &&
                       ground.placeOf(*entity) != HatchedGround::Beside;
            }))
            ++round.reasons[Message::LiesBelowNewcomer];
    }

    // With what stands between them, as a pier does.
    static bool isPartedBy(const ZrDbObjectIdArray& partitions, const ZrDbObjectIdArray& between,
                           const ZrDbHatch& hatch)
    {
        ZrDbObjectIdArray edges;
        hatch.getAssocObjIds(edges);
        // These are among the edges of both traces, so a hole they cut isn't blamed on the
        // partitions.
        edges.append(between); // it may stand where the user has clicked
        ZrDbObjectIdArray all = edges;
        all.append(partitions);
        return !partitions.isEmpty() &&
               std::ranges::any_of(hatch.impHatch()->parts(), [&](const ZrDbImpHatch::Part& part) {
                   constexpr double most = 1 - 1e-6;
                   return std::ranges::any_of(
                       seedsIn(part, outlineWidth * sizeOf(part)), [&](ZrGePoint2d seed) {
                           const double now = areaAround(seed, part, all, hatch);
                           // Traced from the same seed with and without the partitions: 12 instead
                           // of 20 means that they part the area, 20 and 20 that they don't. A
                           // trace that finds nothing gives 0, and says nothing either way.
                           return now > 0 && now < most * areaAround(seed, part, edges, hatch);
                       });
               });
    }

    static double areaAround(ZrGePoint2d seed, const ZrDbImpHatch::Part& part, const ZrDbObjectIdArray& edges,
                             const ZrDbHatch& hatch) // 0: none
    {
        TracedArea area = traceAgain(hatch, edges, seed, sizeOf(part));
        return area.result == TraceResult::Found ? hatchLoops(std::move(area.loops)).front().area() : 0;
    }

    ZrDbObjectId idOf(const PartOfReference& part, ZrDbObjectId reference, ScratchDrawing& drawing)
    {
        const auto known = std::ranges::find(m_edges, &part, &Edge::part);
        if (known != m_edges.end())
            return known->id;
        const ZrDbObjectPointer<ZrDbBlockReference> shown(reference);
        addPart(part, reference, shown->blockTransform() * part.toBlock, drawing);
        // addPart may have added nothing, and the last edge is another one then. The address of
        // the part tells them apart.
        return m_edges.back().part == &part ? m_edges.back().id : ZrDbObjectId();
    }

    // As a column or a table does. What would take more of an area is the outline of something else: of a
    // roof, or the area of the room.
    bool mayStandIn(const ZrDbHatch& hatch, ZrDbObjectId id) const
    {
        constexpr double most = 0.5;
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        // Lines and texts take no area worth measuring, so it is enough that they can be opened.
        if (!entity || !cutsHole(*entity) || isText(*entity))
            return entity;
        const std::vector<ZrDbHatchLoop> loops = outlinesOf(*entity, hatch);
        return std::ranges::all_of(m_data.parts(), [&](const ZrDbImpHatch::Part& part) {
            // In a room of 20 a table that covers 6 may stand, but an outline that covers 12 may
            // not. It has to hold for each part of the hatch as it was before the change.
            return areaInBoth(loops, part.loops) < most * filledArea(part.loops);
        });
    }

    static std::vector<ZrDbHatchLoop> outlinesOf(const ZrDbEntity& entity, const ZrDbHatch& hatch)
    {
        std::vector<ZrDbHatchLoop> loops;
        // Solids, and what doesn't join into loops, are measured by the box around them. That is
        // rather too large than too small, so mayStandIn turns down more of them, and
        // leaveOutAlone lets them take away more.
        if (!ZrDb3dSolid::cast(&entity) && zr::joinIntoLoops({&entity}, hatch.normal(), loops) == Zorv::eOk &&
            !loops.empty())
            return loops;
        const auto box =
            boxInPlane(entity, ZrGeMatrix3d::worldToPlane(hatch.normal())).value_or(zr::FlatBox());
        ZrDbHatchLoop around;
        around.points = {box.min, {box.max.x, box.min.y}, box.max, {box.min.x, box.max.y}};
        return {around};
    }

    // It takes away what it covers, and nothing behind it.
    static void leaveOutAlone(ZrDbObjectId id, ZrDbHatch& hatch, FollowingRound& round)
    {
        constexpr double little = 1e-6;
        const HatchedArea before(*hatch.impHatch());
        ZrDbObjectIdArray alone;
        alone.append(id);
        leaveOut(alone, hatch, round);
        const double all = filledArea(before.loops);
        const double own = filledArea(outlinesOf(*ZrDbObjectPointer<ZrDbEntity>(id), hatch));
        // Of an area of 20 a column of 2 may take that much: with 18 left the hole stays. If only
        // 11 are left, it has shut off a corner behind it, and the hatch is put back. The small
        // share allows for rounding.
        if (filledArea(hatch.impHatch()->loops) >= all - own - little * all)
            return;
        before.putInto(*hatch.impHatch());
        hatch.evaluateHatch();
    }

    const Edge* edgeOf(ZrDbObjectId there) const
    {
        const auto edge = std::ranges::find(m_edges, there, &Edge::id);
        return edge == m_edges.end() ? nullptr : &*edge;
    }

    std::unique_ptr<ZrDbHatch> hatchHere(const ZrDbHatch& there) const
    {
        std::unique_ptr<ZrDbHatch> hatch(static_cast<ZrDbHatch*>(there.clone()));
        // The scratch drawing has given the hatch its own layer, so the properties come from the
        // original again.
        hatch->setPropertiesFrom(&m_hatch);
        ZrDbImpHatch& data = *hatch->impHatch();
        std::map<const Edge*, bool> bounding; // or they have left
        // The loops that bound it now come last, so an edge that is in these and in the lost ones
        // ends up as bounding and not as one that has left.
        for (std::vector<ZrDbHatchLoop>* const loops : {&data.lostLoops, &data.wholeLoops, &data.loops})
            for (ZrDbHatchLoop& loop : *loops)
                for (const ZrDbObjectId id : std::exchange(loop.sources, {}))
                    if (const Edge* const edge = edgeOf(id)) {
                        // Several edges of one reference lead back to the same id, which a loop
                        // names only once.
                        if (!loop.sources.contains(edge->source))
                            loop.sources.append(edge->source);
                        bounding[edge] = loops == &data.loops;
                    }
        if (!hatch->associative())
            return hatch; // what it has lost may come back to where it was
        data.shownEdges.clear();
        // The map points into m_edges, so no edge may be added from where it is filled to here.
        // Objects of the drawing itself have no part and need no shown edge: the sources name
        // them.
        for (const auto& [edge, isBounding] : bounding)
            if (edge->part)
                data.shownEdges.push_back(shownNow(*edge, !isBounding));
        std::erase_if(data.shownEdges, [](const ZrDbShownEdge& edge) { return !edge.shape; });
        return hatch;
    }

    ZrDbShownEdge shownNow(const Edge& edge, bool hasLeft) const
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(edge.source);
        // The inverse takes the shape from the world back into the block, as addShown expects it.
        // The handseed beside it is the first handle of what will come later, which isNew goes by
        // next time.
        return {edge.source, edge.part->path, edge.part->entity.database()->handseed().value(),
                keptFor(m_hatch, *edge.now, reference->blockTransform().inverse()), hasLeft};
    }

    const ZrDbHatch& m_hatch;
    const ZrDbImpHatch& m_data;
    // The references whose blocks have changed; only these are searched for newcomers.
    const std::set<ZrDbObjectId>& m_remade;
    ShownParts& m_shown;
    // Only grows: findEdges puts in those that bound the hatch, and follow appends what stands
    // around or has come anew.
    std::vector<Edge> m_edges;
    // For each loop the numbers of its edges. As indexes they stay good when m_edges grows, which
    // pointers wouldn't.
    std::vector<std::vector<std::size_t>> m_edgesOfLoops;
    std::vector<std::optional<ZrGeMatrix3d>> m_moves;
    // References in which handles no longer tell old objects from new ones.
    std::set<ZrDbObjectId> m_madeAnew;
    std::map<unsigned, int> m_reasons;
    bool m_isGuess = false; // which objects of a block bound it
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
        // One source that isn't clipped, or is no reference, may bound the loop anywhere, so
        // nothing can be said then. With two sources and one limit the answer is false; so it is
        // for a loop without sources.
        if (limits.empty() || std::ssize(limits) < loop.sources.length())
            return false;
        const double fineness = outlineWidth * sizeOf({{loop}, {}});
        return std::ranges::any_of(samplesAlong(loop.outline(fineness), count), [&](const Sample& each) {
            const ZrGePoint3d place = toWorld * ZrGePoint3d(each.place.x, each.place.y, 0);
            // A point of the outline that none of the references shows is bound by something the
            // user can't see. One such point is enough.
            return std::ranges::none_of(limits, [&](const SeenLimit& limit) { return limit.shows(place); });
        });
    });
}

} // namespace

bool showsOthersOnly(const HatchChange& change)
{
    // The hatch is as it was, and all that has changed are references that still exist and whose
    // contents were remade. One changed object that isn't such a reference, or of which no move
    // was recorded, makes it false.
    return !change.isMoved && !change.wasErased && !change.isBuiltOver && !change.boundary.empty() &&
           std::ranges::all_of(change.boundary, [&](ZrDbObjectId id) {
               const auto known = change.moves.find(id);
               return !id.isErased() && isReference(id) && known != change.moves.end() &&
                      known->second.isRemade();
           });
}

static bool showsOtherFile(ZrDbObjectId id) // than before
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                  : ZrDbObjectId());
    // Null for a block of this drawing itself, which then counts as showing no other file.
    const ZrDbDatabase* const file = block ? block->xrefDatabase() : nullptr;
    return file && zrdbIsFromOtherFile(*file);
}

static bool isBoundByParts(const ZrDbHatch* hatch, const HatchChange& change) // which may be others now
{
    return hatch && !hatch->impHatch()->shownEdges.empty() && showsOthersOnly(change);
}

void keepNewNames(ZrDbObjectId id, const HatchChange& change, ShownParts& parts)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id);
    const auto isReplaced = [&](const ZrDbShownEdge& edge) {
        return parts.showsReplaced(edge.reference) || showsOtherFile(edge.reference);
    };
    // Nothing is written as long as the old names still hold for all of the edges.
    if (!isBoundByParts(hatch.object(), change) ||
        std::ranges::none_of(hatch->impHatch()->shownEdges, isReplaced))
        return;
    ShownChange shown(*hatch, change.boundary, parts);
    std::vector<ZrDbShownEdge> edges =
                                   shown.findEdges() ? shown.edgesByNewNames() : std::vector<ZrDbShownEdge>(),
                               covered = hatch->impHatch()->coveredParts;
    for (ZrDbShownEdge& part : covered)
        if (isReplaced(part))
            part.path.clear(); // they are known by their shapes as well
    // The edges and the covered parts are copies by now, so nothing reads the hatch any more when
    // it is written to below.
    hatch.close();
    const ZrDbImpDatabase::Quiet quiet(id.database()->imp()); // nobody has to save it for that
    if (edges.empty())
        return;
    keepWithHatch(id, &ZrDbImpHatch::shownEdges, std::move(edges));
    keepWithHatch(id, &ZrDbImpHatch::coveredParts, std::move(covered));
}

// Nothing: the change isn't one to be followed here, or the result can't be used. False: the hatch
// has not found its boundary. True: it is dealt with, even if only its names were renewed.
std::optional<bool> followShownChange(ZrDbObjectId id, const HatchChange& change, FollowingRound& round)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!isBoundByParts(hatch.object(), change))
        return {};
    ShownChange shown(*hatch, change.boundary, round.shown);
    if (!shown.findEdges())
        return {};
    if (!shown.hasAnyChanged() && !shown.hasNewcomers()) {
        // keepNewNames opens the hatch itself and writes to it, so it must not be open here any
        // more.
        hatch.close();
        keepNewNames(id, change, round.shown);
        return true;
    }
    const std::unique_ptr<ZrDbHatch> now = shown.follow(round);
    if (!now)
        return false;
    // A hatch that is still bound has to be so by what can be seen. One that has lost its boundary
    // is given up here only if lines that are gone were drawn again in another way. Neither case
    // has told the round its reasons yet.
    if (now->associative() ? isBoundOutOfSight(*now) : shown.isDrawnAnew())
        return {};
    for (const auto& [reason, count] : shown.reasons())
        round.reasons[reason] += count;
    // Up to here the hatch was open for reading, since shown refers to it. From here on shown must
    // not be used, as the object it was built on is overwritten.
    hatch.close();
    hatch.open(id, ZrDb::kForWrite);
    if (hatch && hatch->copyFrom(now.get()) == Zorv::eOk) {
        hatch.close();
        // Both take the id and come after the close, when the new boundary is in the drawing.
        zrdbWatchBoundary(id);
        rememberCoveredParts(id, round.shown);
    }
    return true;
}
