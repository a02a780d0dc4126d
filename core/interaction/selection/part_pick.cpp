// Parts of entities: the edges and the like that a search meets, in place of the whole entity.
#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>

#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "geometry/curves2d.h"
#include "geometry/curves3d.h"
#include "modeler/solid.h"
#include "regeneration/shown_objects.h"
#include "requests/meant_places.h"
#include "selection/forced_parts.h"
#include "selection/private/drill_down.h"
#include "selection/private/filter_notices.h"
#include "selection/private/part_filters.h"
#include "selection/private/query_search.h"
#include "selection/sub_selection.h"
#include "selection/typed_places.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{

// A line is its only edge, and what a block shows are entities of their own.
bool hasParts(const ZrDbEntity& entity)
{
    // Entities that can't give their edges count as having no parts and are picked whole.
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    return !entity.isKindOf(ZrDbBlockReference::desc()) && entity.getEdges(edges) == Zorv::eOk &&
           edges.size() > 1;
}

// In the order in which they are asked for. SUBOBJSELECTIONMODE, or the running command, wants some of them.
std::vector<ZrDb::SubentType> wantedTypes(const ZrDbEntity& entity, int flags)
{
    CommandProcessor* const processor = GetCommandProcessor();
    CommandStackItem* const running = processor ? processor->commandStack().current() : nullptr;
    // An empty list puts no limit on the types. That is also the case when no command is running,
    // or when the caller wants any part.
    const std::vector<int> only =
        running && !(flags & QueryFlag::AnyPart) ? running->subentTypes() : std::vector<int>();
    const bool isBlock = entity.isKindOf(ZrDbBlockReference::desc());
    // Solids lose their pieces when these are passed over, and keep edges, faces and vertices. A
    // block offers nothing but the first type.
    const bool hasPieces = !piecesPassedOver() || !entity.isKindOf(ZrDb3dSolid::desc());
    std::vector<ZrDb::SubentType> types;
    for (const ZrDb::SubentType type :
         {ZrDb::kClassSubentType, ZrDb::kEdgeSubentType, ZrDb::kFaceSubentType, ZrDb::kVertexSubentType})
        if ((only.empty() || std::ranges::count(only, static_cast<int>(type))) &&
            (type == ZrDb::kClassSubentType ? hasPieces : !isBlock))
            types.push_back(type);
    return types;
}

// One marker can be in both lists, when a shape takes one of its strokes and cuts another. The
// part is then dropped as not being whole.
struct MetMarkers {
    std::vector<long long> inside; // of the strokes that a shape takes, in the order in which they are drawn
    std::set<long long> atBorder;  // of those that it cuts
    bool areNumbered = false;      // else the entity is drawn as one thing
};

ent_id inParts(const ent_id& whole, std::vector<subent_id> parts)
{
    // No parts means nothing was met, which an entry without an entity says.
    if (parts.empty())
        return {};
    ent_id entry(whole.entity, std::make_shared<Selector>(Selector::Subentities));
    entry.leaf = whole.leaf;
    // The first part's marker stands for the entry. It has to be read before the list is moved
    // away below.
    entry.marker = parts.front().marker;
    entry.parts = std::make_shared<const std::vector<subent_id>>(std::move(parts));
    return entry;
}

MetMarkers metMarkers(ZorvVectorIterator& vectors, Shape& shape)
{
    MetMarkers met;
    // Keeps a marker with many strokes from coming twice, while the list beside it keeps the order
    // of drawing.
    std::set<long long> known;
    for (; !vectors.atEnd(); vectors.next()) {
        const LogicalVector& v = vectors.segment();
        // Started anew for each stroke, so that one is not judged by what the strokes before it
        // did.
        shape.begin();
        const Verdict verdict = shape.test({v.x1, v.y1, v.x2, v.y2});
        // A single marker other than 0 is enough.
        met.areNumbered |= vectors.marker() != 0;
        if (verdict == Verdict::Leave)
            met.atBorder.insert(vectors.marker());
        else if ((verdict == Verdict::Take || shape.takesWhatRemains()) &&
                 known.insert(vectors.marker()).second)
            met.inside.push_back(vectors.marker());
    }
    return met;
}

using Paths = ZrArray<ZrDbFullSubentPath>;
using Types = std::vector<ZrDb::SubentType>;

// Without what the selected parts of the entity don't let come. Who wants only faces or edges gets them at
// once.
Paths nextParts(const ZrDbEntity& entity, const ent_id& known, const Types& types, const Paths& paths)
{
    Paths next;
    // Selected parts limit what may follow only when pieces are wanted. In other cases the type
    // alone decides.
    const bool goesByPieces = known.hasParts() && std::ranges::count(types, ZrDb::kClassSubentType);
    for (const ZrDbFullSubentPath& path : paths)
        if (std::ranges::count(types, path.subentId().type()) &&
            (!goesByPieces || isNextPart(entity, *known.parts, path.subentId())))
            next.append(path);
    return next;
}

// How far behind the eye the curve passes the line of sight.
double depthOf(const ZrGeCurve3d& curve, const SelectorPoint& sight)
{
    // The curve is tried at 33 places, both ends included, and the depth is that of the place
    // nearest to the line of sight.
    constexpr int samples = 32;
    double depth = INFINITY, least = INFINITY;
    const ZrGeVector3d way = sight.direction.normal();
    const ZrGeInterval range = curve.interval();
    for (int i = 0; i <= samples; ++i) {
        const ZrGeVector3d to =
            curve.evalPoint(range.lowerBound() + range.length() * i / samples) - sight.point;
        // With the sight at the origin along z, the place (3, 4, 10) is 10 along and 25 aside.
        // Squares are enough to compare, so no root is drawn.
        const double along = to.dotProduct(way), aside = (to - way * along).lengthSqrd();
        if (aside < least) {
            least = aside;
            depth = along;
        }
    }
    return depth;
}

// Of those that cross there.
const subent_id& frontEdge(const ZrDbEntity& entity, const std::vector<subent_id>& edges,
                           const SelectorPoint& sight)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> curves;
    entity.getEdges(curves);
    // There must be at least one edge, as the result is read without asking. Of equally deep ones
    // the first is taken.
    return *std::ranges::min_element(edges, {}, [&](const subent_id& edge) {
        // Edges count from 1 and the curves from 0, so edge 3 is curves[2]. Number 0 wraps round
        // to a huge one, fails the test below and ranks last.
        const auto number = static_cast<std::size_t>(edge.id.index()) - 1;
        return number < curves.size() ? depthOf(*curves[number], sight) : INFINITY;
    });
}

} // namespace

std::set<const ZrRxClass*>& classesPickedInParts()
{
    // Made at the first call, so it is ready whichever code fills it first.
    static std::set<const ZrRxClass*> classes;
    return classes;
}

PiecesPassedOver& piecesPassedOver()
{
    static PiecesPassedOver passed;
    return passed;
}

bool ZrQueryEntity::Search::takesParts(ZrDbObjectId id) const
{
    // The flag settles it for all entities. Without it the entity has to be opened for its class,
    // which is spared when no class is listed.
    if (flags & QueryFlag::Parts || classesPickedInParts().empty())
        return flags & QueryFlag::Parts;
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    // Only the very class counts, not those derived from it.
    return entity && classesPickedInParts().contains(entity->isA());
}

// The part that stood out, or one that shares a stroke with it. Else the smallest: a vertex lies on its
// edges, and an edge on its faces. Of faces the one that lies there itself.
std::vector<subent_id> ZrQueryEntity::Search::meantByPick(const SelectionView& view, const ZrDbEntity& entity,
                                                          const std::vector<subent_id>& parts, Shape& shape)
{
    std::vector<subent_id> meant = parts;
    // A highlighted part of another entity tells nothing about this one.
    if (!hint.subentId().isNull() && hint.top() == entity.objectId()) {
        const auto isHinted = [&](const subent_id& part) { return part.id == hint.subentId(); };
        if (const auto same = std::ranges::find_if(parts, isHinted); same != parts.end())
            return {*same};
        ZrArray<long long> strokes;
        entity.getGsMarkersAtSubentPath(hint, strokes);
        // What is left shares at least one stroke with the highlighted part. If nothing does, all
        // the parts are considered again.
        std::erase_if(meant, [&](const subent_id& part) {
            ZrArray<long long> own;
            entity.getGsMarkersAtSubentPath(ZrDbFullSubentPath(entity.objectId(), part.id), own);
            return std::ranges::none_of(own, [&](long long marker) { return strokes.contains(marker); });
        });
        if (meant.empty())
            meant = parts;
    }
    const auto isOf = [](ZrDb::SubentType type) {
        return [type](const subent_id& part) { return part.id.type() == type; };
    };
    if (const auto vertex = std::ranges::find_if(meant, isOf(ZrDb::kVertexSubentType)); vertex != meant.end())
        return {*vertex};
    std::vector<subent_id> edges;
    std::ranges::copy_if(meant, std::back_inserter(edges), isOf(ZrDb::kEdgeSubentType));
    // Only the first one is looked at. The face that lies at the pick itself is preferred to the
    // one whose stroke was met, and if none is found there, the choice goes on below.
    const bool areFaces = isOf(ZrDb::kFaceSubentType)(meant.front());
    if (areFaces)
        if (const ent_id there = metInSpace(view, entity.objectId(), shape.box);
            there.hasParts() && isOf(ZrDb::kFaceSubentType)(there.parts->front()))
            return *there.parts;
    // This needs a selector with a point, and parts must not be empty. The caller comes here only
    // for a pick that met something.
    return {edges.empty() ? meant.front() : frontEdge(entity, edges, selector->points[0])};
}

// Gives the whole entity where parts aren't wanted or can't be told apart, an empty entry where
// nothing is met, and else an entry with the parts. The markers of the strokes lead to the parts,
// and those that the border cuts are sorted out.
ent_id ZrQueryEntity::Search::partsMet(const SelectionView& view, const ent_id& whole, Shape& shape)
{
    if (whole.entity.isNull() || !takesParts(whole.entity))
        return whole;
    const ZrDbObjectPointer<ZrDbEntity> entity(whole.entity);
    const ent_id known = selected ? selected->at(selected->find(whole.entity)) : ent_id();
    const ZrGePoint3d place =
        selector && !selector->points.empty() ? selector->points[0].flat : ZrGePoint3d();
    if (!entity)
        return {};
    const PartFinder finder(*entity, place, known, adds);
    // Parts that are selected already hold others back only while adding. Removing has to reach
    // them all.
    const ent_id standing = adds ? known : ent_id();
    if (!finder.isServed() && !hasParts(*entity))
        return meets(view, whole.entity, shape) ? whole : ent_id();

    lookFor(shape);
    vectors.start(*ZrDisplay::curDisplay(), segmentOf(whole.entity), view.viewport().index());
    const MetMarkers met = metMarkers(vectors, shape);
    // Strokes without numbers lead to no part, so the entity is tested as a whole. Filters may
    // still know parts of it and are asked all the same.
    if (!met.areNumbered && !finder.isServed())
        return meets(view, whole.entity, shape) ? whole : ent_id();
    const std::vector<ZrDb::SubentType> types = wantedTypes(*entity, flags);
    std::vector<subent_id> parts;
    // Type and number of the parts already looked at, since a part may be drawn under several
    // markers.
    std::set<std::pair<int, long long>> decided;
    // One cut stroke is enough to lose the part: if a face has the markers 4 and 7 and the border
    // cuts 7, taking 4 doesn't help. A part whose markers can't be had is left out as well.
    const auto isWhole = [&](const ZrDbFullSubentPath& path) {
        ZrArray<long long> markers;
        return entity->getGsMarkersAtSubentPath(path, markers) == Zorv::eOk &&
               std::ranges::none_of(markers, [&](long long own) { return met.atBorder.contains(own); });
    };
    const auto partsAt = [&](long long marker) { // of the first type of which there is something
        for (const ZrDb::SubentType type : types)
            if (Paths paths = nextParts(*entity, standing, types, finder.at(type, marker)); !paths.isEmpty())
                return paths;
        return Paths();
    };
    // A part is noted as decided before it is tested, so one that failed isn't tested again under
    // its next marker.
    for (const long long marker : met.inside)
        for (const ZrDbFullSubentPath& path : partsAt(marker))
            if (const ZrDbSubentId& id = path.subentId();
                decided.emplace(id.type(), id.index()).second && isWhole(path))
                parts.push_back({id, whole.selector, marker, false});
    // Shapes keep all they met, while a pick has to settle for what the user pointed at.
    if (!parts.empty() && selector && selector->type() == Selector::PickPoint)
        parts = meantByPick(view, *entity, parts, shape);
    return inParts(whole, std::move(parts));
}

namespace
{

// Users see these as filled, others as their strokes alone.
bool looksFilled(ZrDbObjectId entity)
{
    const ZrRxClass* const kind = entity.objectClass();
    return kind &&
           (kind->isDerivedFrom(ZrDbHatch::desc()) || kind->isDerivedFrom(ZrDbText::desc()) ||
            kind->isDerivedFrom(ZrDbMText::desc()) || kind->isDerivedFrom(ZrDbBlockReference::desc()));
}

} // namespace

ent_id ZrQueryEntity::Search::crossedInSpace(const SelectionView& view, ZrDbStub* entity, const apbox& box)
{
    // Cleared before the test, or the entry could get the marker told for an entity before this
    // one.
    toldMarker.reset();
    // The flag and the visibility come first, as they are cheaper than asking the entity itself.
    if (!(flags & QueryFlag::InSpace) || !isShown(view.viewport(), entity) ||
        !hitTest(view.inWorld(box.xmin, box.ymin), view.inWorld(box.xmax, box.ymax), entity, 0))
        return {};
    return wholeInSpace(entity);
}

// The marker is what the last test told, or 0, so this belongs right after a test of the same
// entity.
ent_id ZrQueryEntity::Search::wholeInSpace(ZrDbStub* entity)
{
    ent_id whole(entity, selector);
    whole.leaf = entity;
    whole.marker = toldMarker.value_or(0);
    return whole;
}

static std::optional<WayToFace> wayToFaceOf(const ZrDb3dSolid& solid, const ZrGePoint3d& place)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    // Only the first hit of a ray counts, and a ray that meets nothing gives none.
    const auto hit = [&](const ZrGePoint3d& start, const ZrGeVector3d& way) {
        const std::vector<zr::RayHit> hits = kernel->rayHits(solid.shape(), start, way);
        return hits.empty() ? std::nullopt : std::optional(hits.front().distance);
    };
    // The kernel is checked here, before the rays above use it. Without one, or for an empty
    // solid, there is no way to a face.
    return kernel && !solid.isNull() ? wayToNearestFace(place, reachOfFaces(place), hit) : std::nullopt;
}

// Piece, edge and face there, as far as there are any. At an edge it is the piece that a click there gives:
// the rim of a hole means the hole.
static Paths partsAt(const ZrDb3dSolid& solid, const ZrGePoint3d& place, const WayToFace& face)
{
    std::vector<ZrDbSubentId> parts = solid.partsAlong(face.start, face.way);
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    solid.getEdges(edges);
    // Missing curves rank last. All of them may be missing, so the one found is checked again
    // before it is used.
    const auto edge = std::ranges::min_element(
        edges, {}, [&](const auto& each) { return each ? each->distanceTo(place) : INFINITY; });
    // The edge counts if it is as near as the face, give or take what can be seen: with the face
    // 0.2 away and a step of 0.1, up to 0.3.
    if (edge != edges.end() && *edge && (*edge)->distanceTo(place) <= face.distance + shownStep()) {
        // Edges are numbered from 1, so the third in the list is 3.
        const ZrDbSubentId there(ZrDb::kEdgeSubentType, edge - edges.begin() + 1);
        // Without a piece for the edge, the one behind the face stays.
        if (const int piece = solid.pieceOf(there, &place); piece > 0)
            std::ranges::replace_if(
                parts, [](const ZrDbSubentId& part) { return part.type() == ZrDb::kClassSubentType; },
                ZrDbSubentId(ZrDb::kClassSubentType, piece));
        // Put before the first face, because whoever reads the list takes the first part of a
        // wanted type.
        parts.insert(std::ranges::find(parts, ZrDb::kFaceSubentType, &ZrDbSubentId::type), there);
    }
    Paths paths;
    for (const ZrDbSubentId& part : parts)
        paths.append(ZrDbFullSubentPath(solid.objectId(), part));
    return paths;
}

// Numbers with a height name the face or edge on which they lie, whatever is seen in front of it. Null: none
// is near, or the height is 0, which is also typed for any.
ent_id ZrQueryEntity::Search::partTyped(const std::vector<ZrDbStub*>& under)
{
    // A height below zero counts as well, but one smaller than a visible step is taken for 0.
    if (!typedAt || !isHeightTyped() || std::abs(typedAt->z) < shownStep())
        return {};
    const ZrGePoint3d place = inWorld(*typedAt);
    ZrDbStub* nearest = nullptr;
    WayToFace way;
    for (ZrDbStub* const each : under) {
        // An entity whose parts aren't wanted is given as no object at all, so it isn't opened and
        // falls out below.
        const ZrDbObjectPointer<ZrDb3dSolid> solid(takesParts(each) ? ZrDbObjectId(each) : ZrDbObjectId());
        const auto here = solid ? wayToFaceOf(*solid, place) : std::nullopt;
        // Of solids that are equally near, the first one stays.
        if (here && here->distance < way.distance) {
            nearest = each;
            way = *here;
        }
    }
    const ZrDbObjectPointer<ZrDb3dSolid> solid{ZrDbObjectId(nearest)};
    if (!solid)
        return {};
    const ent_id known = selected && adds ? selected->at(selected->find(nearest)) : ent_id();
    // The order is piece, edge, face, so the first that is left is the piece if pieces are wanted,
    // and the face if only faces are. No stroke was met, hence the marker 0.
    const Paths next = nextParts(*solid, known, wantedTypes(*solid, flags), partsAt(*solid, place, way));
    return next.isEmpty() ? ent_id()
                          : inParts(wholeInSpace(nearest), {{next[0].subentId(), selector, 0, false}});
}

// Between the strokes of an object, such as in a cell of a table, only its application finds something.
ent_id ZrQueryEntity::Search::metInSpace(const SelectionView& view, ZrDbStub* entity, const apbox& box)
{
    if (!selector || selector->points.empty())
        return {};
    toldMarker.reset();
    const bool wantsParts = takesParts(entity);
    const SelectorPoint& point = selector->points[0];
    if (!(flags & QueryFlag::InSpace) || !isShown(view.viewport(), entity))
        return {};
    // The application is asked for parts only where they are wanted; otherwise a hit on the whole
    // is enough.
    const SubSelectHit hit = hitTest(point.flat, entity, wantsParts ? SelectionFilterFlag::Parts : 0);
    // What is drawn in front goes first, even if this one was hit.
    if (!hit || isBehindOthers(view, entity, box))
        return {};
    const ent_id whole = wholeInSpace(entity);
    const bool isPreview = isOutdated;
    // While isOutdated is set, a whole entity hit between its strokes counts only if users see it
    // as filled, like a hatch or a text. For others the empty space inside gives nothing.
    if (!wantsParts)
        return !isPreview || looksFilled(entity) ? whole : ent_id();
    ZrArray<ZrDbFullSubentPath> paths;
    // This goes on from the hit above, so it has to follow the test of the same entity.
    subSelect(hit, view.inWorld(box.xmin, box.ymin), view.inWorld(box.xmax, box.ymax), false, paths);
    const ZrDbObjectPointer<ZrDbEntity> open(entity);
    const ent_id known = selected && adds ? selected->at(selected->find(entity)) : ent_id();
    // The application's order is kept, and the first part of a wanted type is taken.
    const Paths next = nextParts(*open, known, wantedTypes(*open, flags), paths);
    return next.isEmpty() ? ent_id() : inParts(whole, {{next[0].subentId(), selector, 0, false}});
}
