#include "requests/drawing_face.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "application/current_drawing.h"
#include "application/ZrRegenGlobals.h"
#include "database/drawing_faces.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbExtents.h"
#include "geometry/plane.h"
#include "regeneration/seen_surfaces.h"
#include "regeneration/shown_objects.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrRxClass.h"
#include "spaceviews/ShadedCopies.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{

using Face = ZrDbDynamicUCSPE::Face;
using Outline = std::vector<ZrGePoint3d>;

// By its whole outline, so that a corner in line with its neighbours does no harm.
ZrGeVector3d normalOf(const Outline& outline)
{
    ZrGeVector3d normal;
    for (std::size_t i = 2; i < outline.size(); ++i)
        normal += (outline[i - 1] - outline[0]).crossProduct(outline[i] - outline[0]);
    return normal;
}

ZrGePoint3d middleOf(const Outline& outline)
{
    ZrGeVector3d sum;
    for (const ZrGePoint3d& corner : outline)
        sum += corner.asVector();
    return ZrGePoint3d() + sum / static_cast<double>(outline.size());
}

bool isFlat(const Outline& outline, const ZrGePlane& plane)
{
    constexpr double tolerance = 1e-6; // of its size
    double size = 0, height = 0;
    for (const ZrGePoint3d& corner : outline) {
        size = std::max(size, (corner - outline[0]).length());
        height = std::max(height, std::abs(plane.signedDistanceTo(corner)));
    }
    return height <= tolerance * size;
}

bool isInside(const Outline& outline, const ZrDbUcsPlane& plane, const ZrGePoint3d& point)
{
    const auto flat = [&](const ZrGePoint3d& p) {
        const ZrGeVector3d way = p - point;
        return ZrGePoint2d(way.dotProduct(plane.xAxis()), way.dotProduct(plane.yAxis()));
    };
    bool inside = false;
    for (std::size_t i = 0, before = outline.size() - 1; i < outline.size(); before = i++) {
        const ZrGePoint2d a = flat(outline[before]), b = flat(outline[i]);
        if ((a.y > 0) != (b.y > 0) && a.x + (b.x - a.x) * a.y / (a.y - b.y) > 0)
            inside = !inside;
    }
    return inside;
}

// The system that the user has set himself: he may be drawing on another face just now.
const ZrDbUcsPlane& ownPlane()
{
    const ZrRegenGlobals* const regen = GetRegenGlobals();
    return regen && regen->getRestoreUCS() ? regen->getOrigUCSPlane() : *csps;
}

// Where no straight edge leads on: the user's own way, or the level one in the picture.
ZrGeVector3d wayOnRoundFace(const ZrGeVector3d& up, const ZrGeVector3d& right)
{
    const ZrGeVector3d own = ownPlane().xAxis(), &way = up.isParallelTo(ownPlane().zAxis()) ? own : right;
    const ZrGeVector3d flat = way - up * way.dotProduct(up);
    return flat.isZeroLength() ? up.perpVector() : flat.normal();
}

// X runs to the right along an edge that is level for the user, such as the eaves of a roof, and else along
// the one that lies most level in the picture. Of two that lie alike, as in isometric views, his own X
// chooses.
ZrGeVector3d levelEdge(const Face& face, const ZrGeVector3d& up, const ZrGeVector3d& right)
{
    constexpr double alike = 1e-6;
    const ZrGeVector3d own = ownPlane().xAxis(), plumb = ownPlane().zAxis();
    ZrGeVector3d best;
    double most = -1;
    for (std::size_t i = 0; i < face.outline.size(); ++i) {
        if (i < face.bends.size() && face.bends[i])
            continue;
        ZrGeVector3d edge = (face.outline[(i + 1) % face.outline.size()] - face.outline[i]).normal();
        const bool isInLevel = std::abs(edge.dotProduct(plumb)) < alike;
        const double level = std::abs(edge.dotProduct(right)) + isInLevel;
        const bool isOwn = std::abs(edge.dotProduct(own)) > std::abs(best.dotProduct(own)) + alike;
        if (level > most + alike || (level > most - alike && isOwn)) {
            most = std::max(most, level);
            best = edge.dotProduct(right) < 0 ? -edge : edge;
        }
    }
    return most < 0 ? wayOnRoundFace(up, right) : best;
}

// From its first corner, along the plane.
std::vector<ZrGePoint2d> flattened(const Outline& outline, const ZrDbUcsPlane& plane)
{
    std::vector<ZrGePoint2d> flat;
    for (const ZrGePoint3d& corner : outline) {
        const ZrGeVector3d way = corner - outline[0];
        flat.emplace_back(way.dotProduct(plane.xAxis()), way.dotProduct(plane.yAxis()));
    }
    return flat;
}

// Where people measure from: the left end of the lowest edge along X, or the lower one of an upright side at
// the left. Of a board whose corner is rounded or cut off, where both would meet.
ZrGePoint2d cornerOf(const std::vector<ZrGePoint2d>& outline, const std::vector<bool>& bends,
                     const ZrGePoint2d& least, double size)
{
    constexpr double alike = 1e-6;
    const double near = alike * size;
    std::optional<ZrGePoint2d> level, upright;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const ZrGePoint2d &a = outline[i], &b = outline[(i + 1) % outline.size()];
        const ZrGePoint2d &left = a.x < b.x ? a : b, &lower = a.y < b.y ? a : b;
        if (i < bends.size() && bends[i])
            continue;
        const bool isLevel = std::abs(b.y - a.y) < alike * std::abs(b.x - a.x);
        if (isLevel &&
            (!level || left.y < level->y - near || (left.y <= level->y + near && left.x < level->x)))
            level = left;
        if (std::max(a.x, b.x) <= least.x + near && (!upright || lower.y < upright->y))
            upright = lower;
    }
    const bool hasBottom = level && level->y <= least.y + near;
    return upright ? (hasBottom ? least : *upright) : level.value_or(least);
}

// The system on it, and how large it is.
void place(DrawingFace& face, const std::vector<bool>& bends, const ZrGeVector3d& up, const ZrGeVector3d& x)
{
    face.plane.setUcs(face.outline[0], x, up.crossProduct(x));
    const std::vector<ZrGePoint2d> flat = flattened(face.outline, face.plane);
    ZrGePoint2d least, most;
    for (const ZrGePoint2d& corner : flat) {
        least = {std::min(least.x, corner.x), std::min(least.y, corner.y)};
        most = {std::max(most.x, corner.x), std::max(most.y, corner.y)};
    }
    const ZrGePoint2d corner = cornerOf(flat, bends, least, (most - least).length());
    face.plane.setOrigin(face.outline[0] + face.plane.xAxis() * corner.x + face.plane.yAxis() * corner.y);
    face.halfWidth = (most.x - least.x) / 2;
    face.halfHeight = (most.y - least.y) / 2;
}

// What a reference shows of it may end at an outline.
struct PlacedFace : Face {
    ZrDbFullSubentPath path;
    std::vector<SeenLimit> limits = {};

    bool isSeenAt(const ZrGePoint3d& place) const { return isSeenWithin(limits, place); }
};

const ZrDbDynamicUCSPE* extensionOf(const ZrRxClass& kind)
{
    return static_cast<const ZrDbDynamicUCSPE*>(kind.queryX(ZrDbDynamicUCSPE::desc()));
}

// Of a lid and the floor below it that which the viewer has before him. Where nothing is hidden he looks
// through walls at the ground between them.
std::vector<Face> seenOf(zr::GrownFaces grown, const ZrGeMatrix3d& toWorld)
{
    const ZrViewport* const viewport = GetCurVP();
    std::vector<Face> seen;
    if (viewport && hidesLines(*viewport))
        seen = std::move(grown.walls);
    for (Face& each : grown.floors) {
        const ZrGePoint3d place = toWorld * each.outline.front();
        if (!viewport ||
            (toWorld * grown.rise).dotProduct(sightThrough(*viewport, viewport->cvwtd(place)).towardsViewer) >
                0)
            for (ZrGePoint3d& corner : each.outline)
                corner += grown.rise;
        seen.push_back(std::move(each));
    }
    return seen;
}

std::vector<Face> ownFaces(const ZrDbEntity& entity, const ZrGeMatrix3d& toWorld = {})
{
    const ZrDbDynamicUCSPE* const extension = extensionOf(*entity.isA());
    if (!extension)
        return seenOf(zr::grownFaces(entity), toWorld);
    std::vector<Face> faces;
    extension->getFaces(entity, faces);
    return faces;
}

// Those of what the part shows, as faces of the reference round it.
void addFaces(const SeenPart& part, long long number, std::vector<PlacedFace>& faces)
{
    constexpr long long mostInPart = 1LL << 32;
    std::vector<Face> own = ownFaces(part.entity, part.toWorld);
    const auto place = [&](Outline& loop) {
        for (ZrGePoint3d& corner : loop)
            corner = part.toWorld * corner;
    };
    ZrDbObjectIdArray objects = part.references;
    objects.append(part.entity.objectId());
    for (Face& each : own) {
        const ZrDbFullSubentPath path(objects, each.id);
        each.id = {each.id.type(), number * mostInPart + each.id.index()};
        place(each.outline);
        std::ranges::for_each(each.holes, place);
        faces.push_back({std::move(each), path, part.limits});
    }
}

// Of a reference those of all that it shows; with a line of sight only those of objects near it.
std::vector<PlacedFace> facesOf(ZrDbObjectId id, const LineOfSight* sight = nullptr)
{
    std::vector<PlacedFace> faces;
    const ZrRxClass* const kind = id.isNull() || id.isErased() ? nullptr : id.objectClass();
    if (kind && kind->isDerivedFrom(ZrDbBlockReference::desc())) {
        const IsNear all = [](const auto&, const auto&) { return true; };
        forEachPartWithFaces(id, sight ? nearTo(*sight) : all,
                             [&](const SeenPart& part) { addFaces(part, part.number, faces); });
    } else if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity && zr::hasFaces(*entity)) {
        for (Face& each : ownFaces(*entity)) {
            const ZrDbFullSubentPath path(id, each.id);
            faces.push_back({std::move(each), path});
        }
    }
    return faces;
}

// Of the flat faces of an entity, the first that the line of sight meets, below a height and before the eye.
std::optional<DrawingFace> metFace(ZrDbObjectId id, const LineOfSight& sight, const ZrGeVector3d& right,
                                   const ZrDbSubentId* only = nullptr, double below = INFINITY)
{
    std::optional<DrawingFace> first;
    below = std::min(below, sight.nearest);
    for (PlacedFace& each : facesOf(id, &sight)) {
        ZrGeVector3d up = normalOf(each.outline);
        if (each.outline.size() < 3 || up.isZeroLength() || (only && !(each.id == *only)))
            continue;
        up = up.dotProduct(sight.towardsViewer) < 0 ? -up.normal() : up.normal();
        const ZrGePlane plane(each.outline[0], up);
        ZrGePoint3d met;
        if (!isFlat(each.outline, plane) || !plane.intersectLine(sight.through, sight.towardsViewer, met) ||
            sight.heightOf(met) >= below || (first && sight.heightOf(met) <= sight.heightOf(first->place)))
            continue;
        const ZrGeVector3d x = levelEdge(each, up, right);
        DrawingFace face{id, each.id, std::move(each.outline), {}, met};
        place(face, each.bends, up, x);
        face.path = each.path;
        const ZrRxClass* const owner = each.path.objectIds().last().objectClass();
        face.isGrown = owner && !zr::hasFaces(*owner);
        const auto surrounds = [&](const Outline& loop) { return isInside(loop, face.plane, met); };
        if (surrounds(face.outline) && std::ranges::none_of(each.holes, surrounds) && each.isSeenAt(met))
            first = std::move(face);
    }
    return first;
}

// An edge near the pointer, and the faces that meet there.
class PointedEdge
{
public:
    PointedEdge(const ZrViewport& viewport, const ZrGePoint3d& seen, const LineOfSight& sight)
        : m_viewport(viewport), m_seen(seen), m_sight(sight)
    {
    }

    // The one that is seen best first. None: no edge lies there, or only behind the face under the pointer.
    std::vector<DrawingFace> facesOf(ZrDbObjectId entity, const std::optional<DrawingFace>& under)
    {
        const std::vector<PlacedFace> faces = ::facesOf(entity);
        for (const PlacedFace& each : faces)
            alongEdges(each, [&](const auto& from, const auto& to) { look(each, from, to); });
        if (!m_place || (under && isBehind(*under)))
            return {};
        std::vector<const PlacedFace*> meeting;
        for (const PlacedFace& each : faces)
            if (meetsThere(each))
                meeting.push_back(&each);
        std::ranges::stable_sort(meeting, std::greater(),
                                 [this](const PlacedFace* face) { return shareSeen(*face); });
        std::vector<DrawingFace> made;
        for (const PlacedFace* const each : meeting)
            made.push_back(drawingFace(entity, *each, *meeting[0]));
        return made;
    }

private:
    template <class Visit> static void alongEdges(const Face& face, const Visit& visit)
    {
        const auto along = [&](const Outline& loop) {
            for (std::size_t i = 0; i < loop.size(); ++i)
                visit(loop[i], loop[(i + 1) % loop.size()]);
        };
        along(face.outline);
        std::ranges::for_each(face.holes, along);
    }

    void look(const PlacedFace& face, const ZrGePoint3d& from, const ZrGePoint3d& to)
    {
        const ZrGePoint3d start = m_viewport.cvwtd(from), end = m_viewport.cvwtd(to);
        const ZrGeVector2d way(end.x - start.x, end.y - start.y),
            rest(m_seen.x - start.x, m_seen.y - start.y);
        const bool isSeenFromEnd = way.length() < m_viewport.scale().displayPerPixel;
        const double share = isSeenFromEnd ? m_sight.heightOf(from) < m_sight.heightOf(to)
                                           : std::clamp(rest.dotProduct(way) / way.lengthSqrd(), 0.0, 1.0);
        const double reach = (getSysVarInt(L"PICKBOX") + 1) * m_viewport.scale().displayPerPixel;
        const ZrGePoint3d place = from + (to - from) * share;
        if ((rest - way * share).length() <= reach &&
            (!m_place || m_sight.heightOf(place) > m_sight.heightOf(*m_place)) && face.isSeenAt(place))
            m_place = place;
    }

    bool meetsThere(const Face& face) const
    {
        bool isThere = false;
        alongEdges(face, [&](const auto& from, const auto& to) { isThere |= isOn(from, to); });
        const ZrGeVector3d up = isThere ? normalOf(face.outline) : ZrGeVector3d();
        return !up.isZeroLength() && isFlat(face.outline, ZrGePlane(face.outline[0], up.normal()));
    }

    bool isOn(const ZrGePoint3d& from, const ZrGePoint3d& to) const
    {
        const ZrGeVector3d way = to - from, rest = *m_place - from;
        const double share = way.isZeroLength() ? 0 : rest.dotProduct(way) / way.lengthSqrd();
        return (rest - way * std::clamp(share, 0.0, 1.0)).length() <= 1e-7 * way.length();
    }

    bool isBehind(const DrawingFace& face) const
    {
        const double height = (*m_place - face.place).dotProduct(face.plane.zAxis());
        return height < -1e-6 * (face.halfWidth + face.halfHeight);
    }

    double shareSeen(const Face& face) const // in millionths: alike in isometric views, 0 from its edge
    {
        return std::round(1e6 * std::abs(normalOf(face.outline).normal().dotProduct(m_sight.towardsViewer)));
    }

    // A face that is seen from its edge looks away from the one beside it, and its Y comes to the viewer.
    DrawingFace drawingFace(ZrDbObjectId entity, const PlacedFace& face, const Face& beside) const
    {
        const bool isSeen = shareSeen(face) > 0;
        const ZrGeVector3d& viewer = m_sight.towardsViewer;
        ZrGeVector3d up = normalOf(face.outline).normal();
        if (up.dotProduct(isSeen ? viewer : *m_place - middleOf(beside.outline)) < 0)
            up = -up;
        const ZrGeVector3d right =
            isSeen ? m_viewport.cvdtwv(ZrGeVector3d::kXAxis).normal() : viewer.crossProduct(up);
        DrawingFace made{entity, face.id, face.outline, {}, *m_place};
        made.path = face.path;
        place(made, face.bends, up, levelEdge(face, up, right));
        return made;
    }

    const ZrViewport& m_viewport;
    const ZrGePoint3d& m_seen; // in its picture
    const LineOfSight& m_sight;
    std::optional<ZrGePoint3d> m_place; // of the edge; world
};

} // namespace

bool LineOfSight::misses(const ZrDbExtents& box) const
{
    const double slack = 1e-9 * (1 + box.minPoint().distanceTo(box.maxPoint()));
    double from = -HUGE_VAL, to = HUGE_VAL; // heights between which the line runs in the box
    for (int i = 0; i < 3; ++i) {
        const double way = towardsViewer[i], low = box.minPoint()[i] - slack - through[i],
                     high = box.maxPoint()[i] + slack - through[i];
        if (way != 0) {
            from = std::max(from, std::min(low / way, high / way));
            to = std::min(to, std::max(low / way, high / way));
        } else if (low > 0 || high < 0) {
            return true;
        }
    }
    return from > to;
}

LineOfSight LineOfSight::transformed(const ZrGeMatrix3d& matrix) const
{
    const ZrGeVector3d way = matrix * towardsViewer;
    return {matrix * through, way.normal(), nearest * way.length()};
}

IsNear nearTo(const LineOfSight& line)
{
    return [line, own = line, last = ZrGeMatrix3d()](const ZrGeMatrix3d& toWorld,
                                                     const ZrDbExtents& box) mutable {
        if (!(toWorld == last)) // boxes of one block come one after the other
            own = line.transformed((last = toWorld).inverse());
        return !own.misses(box);
    };
}

LineOfSight sightThrough(const ZrViewport& viewport, const ZrGePoint3d& display)
{
    const ViewProjection& projection = viewport.projection();
    const ZrGePoint3d through = viewport.cvdtw(projection.unprojected({display.x, display.y, 0}));
    if (!projection.isPerspective())
        return {through, viewport.cvdtwv(ZrGeVector3d::kZAxis).normal(), projection.nearest()};
    const ZrGeVector3d toEye = projection.eye() - through;
    return {through, toEye.normal(), toEye.length() * projection.nearest() / projection.cameraDistance()};
}

std::optional<DrawingFace> faceUnder(const ZrGePoint3d& local)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    const ZrGePoint3d seen = viewport->cvltd(local);
    const LineOfSight sight = sightThrough(*viewport, seen);
    const ZrGeVector3d right = viewport->cvdtwv(ZrGeVector3d::kXAxis).normal();
    std::optional<DrawingFace> nearest;
    for (ZrDbStub* const entity : shownAround(*viewport, seen)) {
        std::optional<DrawingFace> face = metFace(entity, sight, right);
        if (face && (!nearest || sight.heightOf(face->place) > sight.heightOf(nearest->place)))
            nearest = std::move(face);
    }
    // Behind a bent face that is shown lies none that was meant.
    return nearest && zredCheckVertexVisible(nearest->place) ? nearest : std::nullopt;
}

// Three corners in a row lie on it.
static bool hasArcAbout(const Outline& loop, const ZrGePoint3d& centre)
{
    constexpr double allowed = 1e-6; // of the radius
    int alike = 0;
    for (std::size_t i = 0; i < loop.size() + 2 && alike < 2; ++i) {
        const double radius = loop[i % loop.size()].distanceTo(centre),
                     next = loop[(i + 1) % loop.size()].distanceTo(centre);
        alike = std::abs(next - radius) <= allowed * radius ? alike + 1 : 0;
    }
    return alike == 2;
}

std::optional<DrawingFace> faceRoundCentre(const ZrGePoint3d& centre)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    const ZrGePoint3d seen = viewport->cvwtd(centre);
    const LineOfSight sight = sightThrough(*viewport, seen);
    const ZrGeVector3d right = viewport->cvdtwv(ZrGeVector3d::kXAxis).normal();
    for (ZrDbStub* const entity : shownAround(*viewport, seen))
        for (PlacedFace& each : facesOf(entity, &sight)) {
            const auto isRound = [&](const Outline& loop) { return hasArcAbout(loop, centre); };
            if (!isRound(each.outline) && std::ranges::none_of(each.holes, isRound))
                continue;
            ZrGeVector3d up = normalOf(each.outline).normal();
            up = up.dotProduct(sight.towardsViewer) < 0 ? -up : up;
            Outline within = each.outline;
            within.push_back(centre);
            if (!isFlat(within, ZrGePlane(each.outline[0], up)))
                continue;
            const ZrGeVector3d x = levelEdge(each, up, right);
            DrawingFace face{entity, each.id, std::move(each.outline), {}, centre};
            place(face, each.bends, up, x);
            face.path = each.path;
            return face;
        }
    return {};
}

// Its place is that under the point of the picture.
static std::optional<DrawingFace> faceBehind(const DrawingFace& face, const LineOfSight& sight,
                                             const ZrGeVector3d& right)
{
    const double nearer = sight.heightOf(face.place) - 1e-6 * (face.halfWidth + face.halfHeight);
    return metFace(face.entity, sight, right, nullptr, nearer);
}

std::vector<DrawingFace> facesAt(const ZrGePoint3d& local, ZrDbObjectId entity)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    const ZrGePoint3d seen = viewport->cvltd(local);
    const LineOfSight sight = sightThrough(*viewport, seen);
    const ZrGeVector3d right = viewport->cvdtwv(ZrGeVector3d::kXAxis).normal();
    std::optional<DrawingFace> under = metFace(entity, sight, right);
    std::vector<DrawingFace> faces = PointedEdge(*viewport, seen, sight).facesOf(entity, under);
    while (under) {
        const bool isNew =
            std::ranges::none_of(faces, [&](const auto& each) { return each.id == under->id; });
        std::optional<DrawingFace> next = faceBehind(*under, sight, right);
        if (isNew)
            faces.push_back(*std::move(under));
        under = std::move(next);
    }
    return faces;
}

std::vector<DrawingFace> facesAt(const ZrGePoint3d& local)
{
    const ZrViewport* const viewport = GetCurVP();
    if (const std::optional<DrawingFace> face = faceUnder(local))
        return facesAt(local, face->entity);
    if (viewport) // beside an outline, or where faces are seen from their edge
        for (ZrDbStub* const entity : shownAround(*viewport, viewport->cvltd(local)))
            if (std::vector<DrawingFace> faces = facesAt(local, entity); !faces.empty())
                return faces;
    return {};
}

static std::optional<DrawingFace> faceOn(ZrDbObjectId entity, const LineOfSight& sight,
                                         const ZrDbSubentId* only)
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? metFace(entity, sight, viewport->cvdtwv(ZrGeVector3d::kXAxis).normal(), only)
                    : std::nullopt;
}

std::optional<DrawingFace> faceOn(ZrDbObjectId entity, const ZrDbSubentId& id, const LineOfSight& sight)
{
    return faceOn(entity, sight, &id);
}

std::optional<DrawingFace> faceOn(ZrDbObjectId entity, const LineOfSight& sight)
{
    return faceOn(entity, sight, nullptr);
}
