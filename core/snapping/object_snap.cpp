/*
 * Finds the object snap point that best suits a pick. osnap turns the pick into world coordinates
 * and starts an ObjectSnapSearch, which gathers the entities whose drawn vectors cross the
 * aperture, then asks them for their own points and, pair by pair, for crossings. Each point goes
 * through offer, which keeps a single best one by its place on the screen. The result leaves
 * through the caller's point, the shared osnpoint and, if wanted, an expression.
 */
#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/coordinates.h"
#include "database/curves/snap_points.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbViewport.h"
#include "display/display_queue.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "input/last_point.h"
#include "input/PacqNode.h"
#include "input/ZrEdImpInputPointManager.h"
#include "runtime/ZrPoint.h"
#include "snapping/DizuDive.h"
#include "snapping/private/ObjectSnapSearch.h"
#include "snapping/screen_crossings.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// What entities are asked for, by the user's choice.
constexpr struct {
    int mode;
    int asked;
} ownPoints[] = {{SnapMode::Endpoint, zr::SnapEnd},
                 {SnapMode::Midpoint, zr::SnapMiddle},
                 {SnapMode::Centre, zr::SnapCentre},
                 {SnapMode::Node, zr::SnapNode},
                 {SnapMode::Quadrant, zr::SnapQuadrant},
                 {SnapMode::Insertion, zr::SnapInsertion},
                 {SnapMode::Perpendicular, zr::SnapPerpendicular},
                 {SnapMode::Tangent, zr::SnapTangent},
                 {SnapMode::GeometricCentre, zr::SnapGeometricCentre},
                 {SnapMode::Nearest, zr::SnapNearest}};

// These two need a pair of objects, so they are missing from the table above and go through
// offerIntersections.
constexpr int crossings = SnapMode::Intersection | SnapMode::ApparentIntersection;

// Ranks points on the screen: cheap, and the same as ever.
double screenDistance(const ZrGePoint2d& a, const ZrGePoint2d& b)
{
    // A point 5 off along one axis ranks as 15, and so does one 3 across and 4 up. Only
    // comparisons between such values mean anything.
    const double dx = std::abs(a.x - b.x), dy = std::abs(a.y - b.y);
    return dx + dy + 2 * std::max(dx, dy);
}
} // namespace

ObjectSnapSearch::ObjectSnapSearch(const ZrViewport& viewport, int modes, const ZrGePoint3d& pick,
                                   const ZrGePoint3d& last)
    : m_viewport(viewport), m_modes(modes), m_pick(pick), m_last(last)
{
    const ZrGePoint3d seen = viewport.cvwtd(pick);
    m_seenPick = {seen.x, seen.y};
}

ObjectSnapSearch::Found ObjectSnapSearch::run()
{
    constexpr std::size_t most = 50; // in a thicket nobody could tell which crossing was meant
    gather();
    for (const Candidate& each : m_candidates)
        offerPoints(each);
    if (!(m_modes & crossings))
        return m_best;
    if (m_candidates.size() > most)
        return {};
    // Starting j after i tries each pair once and crosses no candidate with itself; 50 candidates
    // make 1225 pairs.
    for (std::size_t i = 0; i < m_candidates.size(); ++i)
        for (std::size_t j = i + 1; j < m_candidates.size(); ++j)
            offerIntersections(m_candidates[i], m_candidates[j]);
    return m_best;
}

ObjectSnapSearch::Found ObjectSnapSearch::crossingWith(ZrDbObjectId object)
{
    gather();
    const ZrDbObjectPointer<ZrDbEntity> first(object);
    if (!first)
        return {};
    // m_modes plays no part here: whatever crosses is offered as an Intersection. As both curves
    // may be extended, a crossing can lie far outside the aperture, and the one nearest to the
    // pick on the screen wins.
    for (const Candidate& each : m_candidates) {
        ZrArray<ZrGePoint3d> points;
        if (each.id == object || first->intersectWith(&each.shape(), ZrDb::kExtendBoth, points) != Zorv::eOk)
            continue;
        for (const ZrGePoint3d& point : points)
            offer({SnapMode::Intersection, point, object, each.id, 0, false});
    }
    return m_best;
}

ZrDbObjectId ObjectSnapSearch::onlyObject() const
{
    // A candidate with a copy lies inside a transformed block, where its id alone would not tell
    // its place in the world, so it counts as none.
    return m_candidates.size() == 1 && !m_candidates[0].copy ? m_candidates[0].id : ZrDbObjectId();
}

double ObjectSnapSearch::apertureSize() const
{
    constexpr int usual = 10;
    // A setting of 0 is raised to 1 and still gives 1.5 pixels, here turned into display units.
    return (std::max(1, getSysVarInt(L"APERTURE", usual)) + 0.5) * m_viewport.scale().displayPerPixel;
}

bool ObjectSnapSearch::isInAperture(const ZrGePoint2d& seen) const
{
    const double half = apertureSize();
    return std::abs(seen.x - m_seenPick.x) <= half && std::abs(seen.y - m_seenPick.y) <= half;
}

void ObjectSnapSearch::gather()
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    // Has to come before segmentsIn: the search goes by drawn vectors, so an object still waiting
    // in the queue could be missed.
    generateQueuedGraphics(true);
    const double half = apertureSize();
    const ZrPoint<int> low = m_viewport.cvdtsc({m_seenPick.x - half, m_seenPick.y - half});
    const ZrPoint<int> high = m_viewport.cvdtsc({m_seenPick.x + half, m_seenPick.y + half});
    const LogicalWindow aperture{low.x, low.y, high.x, high.y};
    for (const KeptSegment& kept : segmentsIn(*display, m_viewport.index(), aperture))
        if (const ZrDbStub* const entity = entityOfKey(kept.key); entity && !entity->isErased())
            gatherInside(kept.segment, aperture);
}

// Each object that has drawn a vector under the aperture, also inside of blocks.
void ObjectSnapSearch::gatherInside(Vrel::Segment segment, const LogicalWindow& aperture)
{
    const apbox box{aperture.x1, aperture.y1, aperture.x2, aperture.y2};
    ZorvVectorIterator vectors;
    vectors.startSearch(*ZrDisplay::curDisplay(), segment, m_viewport.index(), aperture);
    while (!vectors.atEnd()) {
        const LogicalVector& v = vectors.segment();
        // One hit is enough: the entity is added and its remaining vectors are skipped, so that it
        // isn't gathered again for each of them. After a miss only that vector is passed over.
        if (crosses(box, {v.x1, v.y1, v.x2, v.y2})) {
            addCandidate(vectors.nesting(), vectors.marker());
            vectors.nextEntity();
        } else {
            vectors.next();
        }
    }
}

// Walks from the outermost level inwards and keeps the deepest entity that it can use. For a line
// in block B inside block A, toWorld becomes A, then A * B, and the line is what remains in found.
void ObjectSnapSearch::addCandidate(const std::vector<ZorvVectorIterator::Level>& nesting, long long marker)
{
    if (isExcluded(nesting, marker))
        return;
    Candidate found;
    ZrGeMatrix3d toWorld;
    for (const ZorvVectorIterator::Level& level : nesting) {
        const ZrDbObjectId id = entityOfKey(level.key);
        ZrDbObjectPointer<ZrDbEntity> entity(id);
        // Ends the walk but keeps what the levels before have found; if this is the first level,
        // nothing is opened and no candidate is added.
        if (!entity || ZrDbViewport::cast(entity))
            break;
        // Still the entity of the level before, so its transform is applied only once something
        // inside it is reached. A walk that ends at a block reference therefore leaves that
        // reference's own transform out.
        const auto* const reference = ZrDbBlockReference::cast(found.opened);
        if (found.opened && !reference)
            break; // vertices and the like belong to the object around them
        if (reference)
            toWorld = toWorld * reference->blockTransform();
        found.id = id;
        found.opened = std::move(entity);
        if (level.instance)
            break; // of an array only the first copy lies where the block's transform says
    }
    if (!found.opened)
        return;
    found.marker = marker;
    // Without a transform the entity itself serves as the shape, and no copy is made. If a copy is
    // needed but can't be had, the candidate is dropped, as its points would lie in the wrong
    // place.
    if (toWorld != ZrGeMatrix3d::kIdentity) {
        ZrDbEntity* copy = nullptr;
        if (found.opened->getTransformedCopy(toWorld, copy) != Zorv::eOk)
            return;
        found.copy.reset(copy);
    }
    m_candidates.push_back(std::move(found));
}

bool ObjectSnapSearch::isExcluded(const std::vector<ZorvVectorIterator::Level>& nesting,
                                  long long marker) const
{
    ZrEdImpInputPointManager* const watchers = currentInputPointManager();
    // Without filters or monitors nobody can object, so the path isn't even built.
    if (!watchers || !watchers->hasFiltersOrMonitors())
        return false;
    ZrArray<ZrDbObjectId> path;
    for (const ZorvVectorIterator::Level& level : nesting)
        path.append(entityOfKey(level.key));
    return watchers->excludeCurrentEntityFromOsnap(path, marker);
}

void ObjectSnapSearch::offerPoints(const Candidate& candidate)
{
    for (const auto& [mode, asked] : ownPoints) {
        if (!(m_modes & mode))
            continue;
        // A deferred mode asks for the nearest point instead. It is still offered under its own
        // mode, so isBetter doesn't rank it as a mere Nearest, and isOpen tells that the final
        // place is yet to be decided.
        const bool isOpen = (osnpoint.deferral & static_cast<unsigned>(mode)) && !candidate.copy;
        ZrArray<ZrGePoint3d> points;
        ZrArray<int> ids;
        candidate.shape().getOsnapPoints(isOpen ? zr::SnapNearest : asked, candidate.marker, m_pick, m_last,
                                         ZrGeMatrix3d::kIdentity, points, ids, ZrGeMatrix3d::kIdentity);
        for (const ZrGePoint3d& point : points)
            offer({mode, point, candidate.id, {}, candidate.marker, isOpen});
    }
}

void ObjectSnapSearch::offerIntersections(const Candidate& one, const Candidate& other)
{
    ZrArray<ZrGePoint3d> points;
    const auto offerAll = [&](int mode) {
        for (const ZrGePoint3d& point : points)
            offer({mode, point, one.id, other.id, one.marker, false});
    };
    // A real crossing also answers a request for apparent ones, but is reported as an
    // Intersection. Only a pair without one is tried again as it looks on the screen.
    if (one.shape().intersectWith(&other.shape(), ZrDb::kExtendNone, points) == Zorv::eOk)
        offerAll(SnapMode::Intersection);
    if (!(m_modes & SnapMode::ApparentIntersection) || !points.isEmpty())
        return;
    // The normal is the display's z axis turned into the world, so curves that pass each other in
    // depth can still meet in this plane.
    const ZrGePlane seen(ZrGePoint3d(), m_viewport.cvdtwv(ZrGeVector3d(0, 0, 1)));
    if (one.shape().intersectWith(&other.shape(), ZrDb::kExtendNone, seen, points) == Zorv::eOk)
        offerAll(SnapMode::ApparentIntersection);
}

void ObjectSnapSearch::offer(const Found& found)
{
    // Compared as seen, so depth doesn't count: a point far behind the pick can win if it looks
    // closer.
    const ZrGePoint3d place = m_viewport.cvwtd(found.point);
    const ZrGePoint2d seen(place.x, place.y);
    const double distance = screenDistance(seen, m_seenPick);
    if (!isBetter(found.mode, seen, distance))
        return;
    // These three belong together: isBetter measures the next point against the place and distance
    // of this one.
    m_best = found;
    m_seenBest = seen;
    m_distance = distance;
}

// The nearer one; but a point that is merely near the pointer gives way to any other in the aperture.
bool ObjectSnapSearch::isBetter(int mode, const ZrGePoint2d& seen, double distance) const
{
    // The first point is taken however far off it is, even outside the aperture. That is how the
    // centre of a large circle can be found from its rim.
    if (!m_best.mode)
        return true;
    // Strictly less, so between equals of the same kind the earlier offer stays, and the order of
    // ownPoints decides for one object.
    const bool isCloser = distance < m_distance;
    const bool isNearest = mode == SnapMode::Nearest, wasNearest = m_best.mode == SnapMode::Nearest;
    if (isNearest == wasNearest)
        return isCloser;
    // A Nearest at distance 0 still yields to an endpoint inside the aperture; an endpoint outside
    // has to be closer. The other way round, a Nearest wins only if it is closer and the best so
    // far lies outside.
    return isNearest ? isCloser && !isInAperture(m_seenBest) : isCloser || isInAperture(seen);
}

// Returns 1 and overwrites point, or returns 0 and leaves it as it was. With seedFromItem set,
// item must not be null, as its entity is one side of the crossing.
int osnap(PacqExpression* expression, int mode, double* point, int, wchar_t**, ie_item* item,
          int seedFromItem, short*, bool, bool)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !curDwg)
        return 0;
    ZrGePoint3d pick, last = lastInputPoint();
    cvltw(point, pick.data());
    cvltw(last.data(), last.data());
    ObjectSnapSearch search(*viewport, mode, pick, last);
    const ObjectSnapSearch::Found found = seedFromItem ? search.crossingWith(item->entity) : search.run();
    if (!found.mode) {
        // Tells the caller which lone object was hit, so that a later call can pass it back as the
        // seed. With none or several under the aperture the entity becomes null.
        if (item && !seedFromItem && (mode & crossings))
            item->entity = search.onlyObject();
        return 0;
    }
    cvwtl(found.point.data(), point);
    // With an ELEVATION of 2, a point at (3, 4, 7) in user coordinates becomes (3, 4, 2). This
    // happens before osnpoint is filled, so both carry the same flattened place.
    if (getSysVarInt(L"OSNAPZ", 0)) { // everything in the plane of the user
        cvltu(point, point);
        point[2] = getSysVarReal(L"ELEVATION");
        cvutl(point, point);
    }
    osnpoint.type = 0x10000 | static_cast<unsigned>(found.mode);
    osnpoint.point.set(point[0], point[1], point[2]);
    osnpoint.entity = osnpoint.innermost = found.entity;
    osnpoint.marker = found.marker;
    osnpoint.deferred = found.isOpen;
    if (expression) {
        // A plain snap names one entity, a crossing two; the second has no marker of its own.
        std::vector<PacqArgsOsnapRec> entities{{found.entity, found.marker, found.mode, {}}};
        if (!found.other.isNull())
            entities.push_back({found.other, 0, found.mode, {}});
        *expression = pacqOpOsnap(found.mode, std::move(entities), point);
    }
    return 1;
}
