/*
 * Finds which objects within block references bound a hatch, and stores them with it together with
 * copies of their shapes. For a loop, sample places are laid along its outline, nearby parts of
 * the reference are held against them, and a greedy choice takes parts until the places are
 * covered. The loop's other source objects join in that choice, so that a part isn't taken for
 * what they bound already. If one reference can't be worked out, the hatch gets an empty list
 * rather than half of one. Results of the choice are numbers of add calls, so the order of adding
 * has to be kept.
 */
#include "hatch/shown_edges.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbText.h"
#include "geometry/nurbs.h"
#include "hatch/compared_areas.h"
#include "hatch/covered_parts.h"
#include "modeler/shaped_entity.h"
#include "regeneration/seen_parts.h"

bool isFilledFace(const ZrRxClass& kind)
{
    return kind.isDerivedFrom(ZrDbFilledArea::desc()) || kind.isDerivedFrom(ZrDbFace::desc());
}

static bool hasOnlyText(const ZrRxClass& kind)
{
    return kind.isDerivedFrom(ZrDbDimension::desc()) || kind.isDerivedFrom(ZrDbMLeader::desc());
}

// Dimensions and multileaders count as texts too, since the text they carry is what ends a hatch.
bool isText(const ZrDbEntity& entity)
{
    return ZrDbText::cast(&entity) || ZrDbMText::cast(&entity) || hasOnlyText(*entity.isA());
}

// Of what it shows, the text alone ends a hatch. Null: it is another object, or has none.
static std::unique_ptr<ZrDbMText> textOf(const ZrDbEntity& entity)
{
    const auto* const dimension = ZrDbDimension::cast(&entity);
    const auto* const note = ZrDbMLeader::cast(&entity);
    return dimension ? dimension->textObject() : note ? note->mtext() : nullptr;
}

std::optional<zr::FlatBox> boxInPlane(const ZrDbEntity& entity, const ZrGeMatrix3d& toPlane)
{
    ZrDbExtents extents;
    if (entity.getGeomExtents(extents) != Zorv::eOk || !extents.isValid())
        return {};
    extents.transformBy(toPlane);
    const ZrGePoint3d &min = extents.minPoint(), &max = extents.maxPoint();
    return zr::FlatBox{{min.x, min.y}, {max.x, max.y}};
}

static zr::FlatBox boxOf(const ZrDbHatchLoop& loop)
{
    zr::FlatBox box;
    loop.box().getMinMaxPoints(box.min, box.max);
    return box;
}

// Starts from the first loop's box, since extending a default box could draw its own place into
// the result. With no loops the default box comes back.
zr::FlatBox boxAround(const std::vector<ZrDbHatchLoop>& loops)
{
    zr::FlatBox all = loops.empty() ? zr::FlatBox() : boxOf(loops.front()); // as damaged files have it
    for (const ZrDbHatchLoop& loop : loops)
        all.extend(boxOf(loop));
    return all;
}

// Sixty places spread over the whole outline can step over a short piece, so the middle of each
// piece that has a curve is added. With parameters from 0 to 3 that is the point at 1.5. An edge
// holds a place when it passes within m_width of it, which is measured by the size of the loop.
EdgesOfLoop::EdgesOfLoop(const ZrDbHatchLoop& loop, const ZrGeMatrix3d& toPlane)
    : m_loop(loop), m_toPlane(toPlane), m_width(outlineWidth * sizeOf({{loop}, {}}))
{
    constexpr int count = 60;
    for (const Sample& sample : samplesAlong(loop.outline(m_width / 4), count))
        m_places.push_back(sample.place);
    for (std::size_t i = 0; i < loop.count(); ++i)
        if (const ZrDbHatchLoop::Curve piece = loop.piece(i)) {
            const ZrGeInterval all = piece->interval();
            m_places.push_back(piece->evalPoint(std::midpoint(all.lowerBound(), all.upperBound())));
        }
}

// Widened by the same tolerance that add allows, so that a search by this box doesn't pass over an
// edge which add would accept.
zr::FlatBox EdgesOfLoop::box() const
{
    zr::FlatBox near = boxOf(m_loop);
    near.swell(m_width);
    return near;
}

// One entry joins m_held per call, left empty where the edge bounds nothing, because chosen
// answers with positions in that list.
void EdgesOfLoop::add(const ZrDbEntity& edge, const ZrGeMatrix3d& toWorld)
{
    // The text takes the place of its dimension or note before an entry is made. Done afterwards,
    // one call would add two entries and shift the numbers of later edges.
    if (const std::unique_ptr<ZrDbMText> text = textOf(edge))
        return add(*text, toWorld);
    std::vector<std::size_t>& held = m_held.emplace_back();
    const zr::FlatBox loop = boxOf(m_loop), near = box();
    const zr::PlaceInPlane plane{m_toPlane * toWorld, loop.min, 2 * loop.min.distanceTo(loop.max)};
    // An endless object has no box. Then the box tests are passed over and its curves alone
    // decide.
    std::optional<zr::FlatBox> own = boxInPlane(edge, plane.toPlane);
    if (own && !own->meets(near))
        return;
    // A text is matched with a loop as a whole, not place by place: its box must meet the middle
    // of the loop's box. For a loop from (0,0) to (10,4) that is (5,2), and the text then holds
    // the full row of places. A text beside another kind of loop, or another object beside a loop
    // round text, holds none.
    if (m_loop.isRoundText() || isText(edge)) {
        const bool isIts = own && m_loop.isRoundText() && isText(edge) &&
                           own->meets(zr::FlatBox{near.min + (near.max - near.min) / 2,
                                                  near.min + (near.max - near.min) / 2});
        held.resize(isIts ? m_places.size() : 0);
        return std::iota(held.begin(), held.end(), std::size_t{0});
    }
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    edge.getEdges(edges);
    std::vector<std::unique_ptr<ZrGeCurve2d>> curves;
    for (const auto& curve : edges)
        std::ranges::move(zr::seenFromAbove(*curve, plane), std::back_inserter(curves));
    // The box of a level line has no height, so without this a place just beside the line would be
    // refused before its distance is measured. The box is asked first below because it spares the
    // search for the closest point.
    if (own)
        own->swell(m_width);
    double param = 0;
    for (std::size_t i = 0; i < m_places.size(); ++i)
        if ((!own || own->meets({m_places[i], m_places[i]})) &&
            std::ranges::any_of(curves, [&](const auto& curve) {
                return curve->closestPointTo(m_places[i], param).distanceTo(m_places[i]) <= m_width;
            }))
            held.push_back(i);
}

// Takes the edge that holds the largest number of places still open, until none is open. With four
// places and edges that hold {0,1}, {1,2,3} and {3}, it takes number 1 for three places, then
// number 0 for the last one, and returns {1, 0}.
std::optional<std::vector<std::size_t>> EdgesOfLoop::chosen() const
{
    std::vector<std::size_t> edges;
    std::vector<bool> held(m_places.size());
    const auto gainOf = [&](const std::vector<std::size_t>& own) {
        return std::ranges::count_if(own, [&](std::size_t place) { return !held[place]; });
    };
    while (std::ranges::find(held, false) != held.end()) {
        // Of equal gains max_element gives the first, so an edge added earlier is preferred.
        // addEdgesOf relies on this when it puts pictures last.
        const auto best = std::ranges::max_element(m_held, {}, gainOf);
        // No gain means that a place is open which no edge holds. Leaving here also keeps the loop
        // from running for ever.
        if (best == m_held.end() || gainOf(*best) == 0)
            return {};
        edges.push_back(static_cast<std::size_t>(best - m_held.begin()));
        for (const std::size_t place : *best)
            held[place] = true;
    }
    return edges;
}

bool isReference(ZrDbObjectId id)
{
    return id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
}

// Its frame ends a hatch, and its file is named in the other drawing.
static std::unique_ptr<ZrDbEntity> patchLike(const ZrDbImage& picture)
{
    auto patch = std::make_unique<ZrDbWipeout>();
    patch->setPlace(picture.place());
    patch->setClip(picture.clip());
    return patch;
}

// Null for an entity that has parts(), and for a dimension or note without a text. The kinds made
// here have to match those in isCopyOfKind.
static std::unique_ptr<ZrDbEntity> lightCopyOf(const ZrDbEntity& entity)
{
    if (const auto* const picture = ZrDbImage::cast(&entity))
        return patchLike(*picture);
    if (hasOnlyText(*entity.isA()))
        return textOf(entity);
    if (const auto* const old = ZrDb2dPolyline::cast(&entity))
        return old->drawnPolyline();
    if (const auto* const old = ZrDb3dPolyline::cast(&entity))
        return std::make_unique<ZrDbSpline>(
            ZrGeNurbCurve3d::fromCurve(*std::unique_ptr<ZrGeCurve3d>(old->toGeCurve())));
    return std::unique_ptr<ZrDbEntity>(entity.impEntity()->parts() ? nullptr
                                                                   : ZrDbEntity::cast(entity.clone()));
}

// The given entity stays as it is. Moving the copy yields a second new object, and the first one
// is dropped; a move that changes nothing saves that step. A transform that fails gives null.
std::unique_ptr<ZrDbEntity> copyOf(const ZrDbEntity& entity, const ZrGeMatrix3d& move)
{
    std::unique_ptr<ZrDbEntity> copy = lightCopyOf(entity);
    if (!copy || move.isEqualTo({}))
        return copy;
    ZrDbEntity* moved = nullptr;
    return std::unique_ptr<ZrDbEntity>(copy->getTransformedCopy(move, moved) == Zorv::eOk ? moved : nullptr);
}

// Compares the exact class with what lightCopyOf makes of that kind: a 3D polyline must have
// become a spline, a dimension an MText. Change both functions together.
bool isCopyOfKind(const ZrDbEntity& copy, const ZrRxClass& kind)
{
    return copy.isA() == (kind.isDerivedFrom(ZrDb2dPolyline::desc())   ? ZrDbPolyline::desc()
                          : kind.isDerivedFrom(ZrDb3dPolyline::desc()) ? ZrDbSpline::desc()
                          : kind.isDerivedFrom(ZrDbImage::desc())      ? ZrDbWipeout::desc()
                          : hasOnlyText(kind)                          ? ZrDbMText::desc()
                                                                       : &kind);
}

// Limits what a hatch has to store: a shaped entity with 1000 faces is still kept, one with 1001
// isn't, nor is one without a shape.
static bool isKept(const ZrDbEntity& entity)
{
    constexpr std::size_t mostFaces = 1000;
    const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(&entity);
    return shaped ? shaped->shape() && shaped->shape()->tables().faces.size() <= mostFaces
                  : ZrDbCurve::cast(&entity) || isText(entity) || isFilledFace(*entity.isA()) ||
                        ZrDbImage::cast(&entity);
}

// Null where isKept refuses the object or copyOf can't make it, upon which addEdgesOf gives up the
// reference. Texts need a step beyond setPropertiesFrom, as their style is a setting of its own.
std::shared_ptr<const ZrDbEntity> keptFor(const ZrDbHatch& hatch, const ZrDbEntity& entity,
                                          const ZrGeMatrix3d& toBlock)
{
    std::unique_ptr<ZrDbEntity> copy = isKept(entity) ? copyOf(entity, toBlock) : nullptr;
    if (!copy)
        return nullptr;
    copy->setPropertiesFrom(&hatch);
    if (auto* const text = ZrDbText::cast(copy.get()))
        text->setTextStyle(activeHeader()->textstyle());
    if (auto* const text = ZrDbMText::cast(copy.get()))
        text->setTextStyle(activeHeader()->textstyle());
    return copy;
}

namespace
{

// Held against the parts of one reference and again against the sum over the references: 300 and
// 300 pass one by one, but together make 600 and leave the hatch with none.
constexpr std::size_t mostEdges = 500;

// Of one of the references. False: some of them can't be known, or there are too many.
bool addEdgesOf(const ZrDbBlockReference& reference, const ZrDbHatch& hatch, ShownParts& shown,
                std::vector<ZrDbShownEdge>& edges)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal()),
                       toWorld = reference.blockTransform();
    // A part that bounds several loops gets in once. The pointers lead into the list that shown
    // keeps, so they last no longer than that list.
    std::set<const PartOfReference*> bounding; // they lie in one row, in their order
    for (const ZrDbHatchLoop& loop : hatch.impHatch()->loops) {
        if (!loop.sources.contains(reference.objectId()))
            continue;
        EdgesOfLoop around(loop, toPlane);
        std::vector<const PartOfReference*> parts = shown.near(reference.objectId(), toPlane, around.box());
        // Hidden parts leave before the first one is added, so that a position in parts and the
        // number in around stay the same.
        std::erase_if(parts, [](const PartOfReference* part) { return part->isHidden; });
        // The outline of a table is found again better than the patch that hides what lies below it.
        std::ranges::stable_partition(parts, [](const PartOfReference* part) {
            return !part->entity.objectClass()->isDerivedFrom(ZrDbImage::desc());
        });
        for (const PartOfReference* const part : parts)
            around.add(*ZrDbObjectPointer<ZrDbEntity>(part->entity), toWorld * part->toBlock);
        // The loop's other objects come behind the parts. They may take places but get no entry
        // here: with 3 parts, a choice of {4, 1} stores parts[1] alone.
        for (const ZrDbObjectId id : loop.sources)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity && id != reference.objectId())
                around.add(*entity);
        // A place left open means that something which bounds the hatch wasn't found, so the
        // reference counts as unknown.
        const auto chosen = around.chosen();
        if (!chosen)
            return false;
        for (const std::size_t number : *chosen)
            if (number < parts.size())
                bounding.insert(parts[number]);
        if (bounding.size() > mostEdges)
            return false;
    }
    for (const PartOfReference* const part : bounding) {
        // The copy lies in the coordinates of the block, not of the world, so it needn't change
        // when the reference is moved.
        edges.push_back({reference.objectId(), part->path, part->entity.database()->handseed().value(),
                         keptFor(hatch, *ZrDbObjectPointer<ZrDbEntity>(part->entity), part->toBlock)});
        if (!edges.back().shape)
            return false;
    }
    return true;
}

// The references go through a set, as several loops may name the same one. An empty result means
// either that none bounds the hatch or that one of them couldn't be worked out.
std::vector<ZrDbShownEdge> shownEdgesOf(const ZrDbHatch& hatch, ShownParts& shown)
{
    std::vector<ZrDbShownEdge> edges;
    std::set<ZrDbObjectId> references;
    for (const ZrDbHatchLoop& loop : hatch.impHatch()->loops)
        std::ranges::copy_if(loop.sources, std::inserter(references, references.end()), isReference);
    for (const ZrDbObjectId id : references) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference || !addEdgesOf(*reference, hatch, shown, edges) || edges.size() > mostEdges)
            return {};
    }
    return edges;
}

} // namespace

// Opened for reading first: with nothing stored and nothing new, it isn't opened for writing at
// all. An empty list does replace a filled one, so that outdated edges go.
void keepWithHatch(ZrDbObjectId id, std::vector<ZrDbShownEdge> ZrDbImpHatch::*list,
                   std::vector<ZrDbShownEdge> now)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch || (now.empty() && (hatch->impHatch()->*list).empty()))
        return;
    hatch.close();
    hatch.open(id, ZrDb::kForWrite);
    if (hatch && hatch->assertWriteEnabled() == Zorv::eOk)
        hatch->impHatch()->*list = std::move(now);
}

// A hatch that isn't associative keeps the list it has. Otherwise the edges are worked out while
// it is open for reading, and it is closed before keepWithHatch opens it to write.
static void tieToShownEdges(ZrDbObjectId id, ShownParts& shown)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch || !hatch->associative())
        return;
    std::vector<ZrDbShownEdge> edges = shownEdgesOf(*hatch, shown);
    hatch.close();
    keepWithHatch(id, &ZrDbImpHatch::shownEdges, std::move(edges));
}

// Both steps get the same lists, so the second can use what the first has looked through.
void rememberShownEdges(ZrDbObjectId id, ShownParts& shown)
{
    tieToShownEdges(id, shown);
    rememberCoveredParts(id, shown);
}
