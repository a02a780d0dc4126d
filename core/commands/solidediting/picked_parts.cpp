/*
 * Finds the face, edge or body that is meant by a click or a typed place, and follows edges and
 * faces that belong together. A place becomes a line of sight: faces are hit by a ray along it,
 * and edges are judged by how near they pass to it and which lies in front. Where a height was
 * typed, nearness to the place itself comes first. Faces and edges are handed on as indices into
 * the tables of one shape, negative for none, so they mean nothing for another shape. The chains
 * at the end grow from one such index.
 */
#include "solidediting/picked_parts.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "input/points_show_things.h"
#include "modeler/mesh.h"
#include "modeler/surface_recipe.h"
#include "questions/questions.h"
#include "regeneration/seen_surfaces.h"
#include "requests/drawing_face.h"
#include "requests/meant_places.h"
#include "selection/sub_selection.h"
#include "selection/typed_places.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"
#include "solidediting/message_names.h"
#include "surfaces/mesh_conversion.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// Behind the eye, and before what is cut off in front, the user sees nothing.
ZrGePoint3d startOf(const zr::Sight& sight)
{
    constexpr double farAway = 1e6;
    const ViewProjection& projection = GetCurVP()->projection();
    const ZrGePoint3d place = projection.toDisplay(sight.point, false);
    // How much the display depth rises for each unit of the way back to the eye. With the limit at
    // 10, the place at 4 and a slope of 0.5, the ray starts (10 - 4) / 0.5 = 12 before the place.
    const double slope = -projection.toDisplay(sight.direction).z;
    return sight.point - sight.direction * std::min(farAway, (projection.nearest() - place.z) / slope);
}

// How the user looks at the place where he has clicked.
struct Look : zr::Sight {
    struct Passage {
        double distance = INFINITY, depth = INFINITY; // from the line of sight, and along it
        ZrGePoint3d point;
    };
    Passage past(const ZrGePoint3d& from, const ZrGePoint3d& to) const
    {
        // Drops the part along the sight, which leaves a distance from a point to a segment in one
        // plane. This needs a `direction` of length 1, as `sightThrough` makes it.
        const auto flat = [&](const ZrGePoint3d& p) {
            const ZrGeVector3d way = p - point;
            return way - direction * way.dotProduct(direction);
        };
        const ZrGeVector3d a = flat(from), along = flat(to) - a;
        const double square = along.lengthSqrd();
        const bool isEndInFront = (to - from).dotProduct(direction) < 0; // counts where it is seen end on
        // The nearest place as a share of the segment, held between its ends: from (-1, 2) along
        // (4, 0) it is 4 / 16 = 0.25, at a distance of 2. Seen end on the segment has no length
        // here, so the end in front is taken instead of dividing by 0.
        const double share = square > 0 ? std::clamp(-a.dotProduct(along) / square, 0., 1.)
                                        : static_cast<double>(isEndInFront);
        const ZrGePoint3d nearest = from + (to - from) * share;
        return {(a + along * share).length(), (nearest - point).dotProduct(direction), nearest};
    }
};

Look::Passage passageOf(const std::vector<ZrGePoint3d>& edge, const Look& sight)
{
    // With fewer than two points the distance stays INFINITY, and `nearestEdge` can't choose that
    // edge.
    Look::Passage nearest;
    for (std::size_t i = 1; i < edge.size(); ++i)
        if (const Look::Passage each = sight.past(edge[i - 1], edge[i]); each.distance < nearest.distance)
            nearest = each;
    return nearest;
}

// Where a bent edge itself passes, beside its chords.
Look::Passage passageOf(const ZrGeCurve3d& edge, const std::vector<ZrGePoint3d>& chords, const Look& sight)
{
    constexpr int steps = 40; // to a millionth of a chord
    const auto passageAt = [&](double parameter) {
        const ZrGePoint3d place = edge.evalPoint(parameter);
        return sight.past(place, place);
    };
    const auto nearest = std::ranges::min_element(
        chords, {}, [&](const ZrGePoint3d& place) { return sight.past(place, place).distance; });
    const ZrGeInterval range = edge.interval();
    // Takes the points to be spread evenly over the parameter, in its direction. Of 5 points over
    // 0 to 8, number 3 stands for 6, and the search goes from 4 to 8. There must be at least two
    // points, or the division fails.
    const double chord = range.length() / static_cast<double>(chords.size() - 1),
                 middle = range.lowerBound() + chord * static_cast<double>(nearest - chords.begin());
    double from = std::max(middle - chord, range.lowerBound()),
           to = std::min(middle + chord, range.upperBound());
    // Each step drops the outer third next to the worse of two places, so two thirds remain; after
    // 40 steps that is about a ten-millionth of the range. It counts on a single least distance
    // between the neighbouring points.
    for (int i = 0; i < steps; ++i) {
        const double first = from + (to - from) / 3, second = to - (to - from) / 3;
        if (passageAt(first).distance < passageAt(second).distance)
            to = second;
        else
            from = first;
    }
    return passageAt((from + to) / 2);
}

double distanceTo(const std::vector<ZrGePoint3d>& edge, const ZrGePoint3d& point)
{
    double least = INFINITY;
    for (std::size_t i = 1; i < edge.size(); ++i)
        least = std::min(least, ZrGeLineSeg3d(edge[i - 1], edge[i]).distanceTo(point));
    return least;
}

// Where one face goes on into the other, as where the side of a plate runs into its rounded corner.
bool isJoint(const zr::SharedShape& shape, int edge)
{
    constexpr double smooth = 1e-4;
    const std::vector<int> faces = facesAtEdge(*shape, edge);
    // The border of a sheet has one face and is no joint.
    if (faces.size() != 2)
        return false;
    // The direction in which a face leaves the edge. Where two faces go on into each other these
    // are opposite and their sum is almost 0; at a right angle two unit directions have a sum of
    // length 1.41.
    const auto into = [&](int face) { return zr::shapeKernel()->intoFace(shape, edge, face).direction; };
    return (into(faces[0]) + into(faces[1])).length() < smooth;
}

// That the user can see: one behind a face that is shown was never meant. Where several meet, as at a corner
// that is seen from above, he may have typed a point of one; a joint is meant least. Lines in the middle of a
// face are no edges, and lead to none that is farther away than `reach`.
int nearestEdge(const zr::SharedShape& solid, const std::vector<int>& edges, const Look& sight, double reach)
{
    const zr::Shape& shape = *solid;
    constexpr double same = 1e-6; // one behind the other: the one in front
    int nearest = -1;
    Look::Passage best;
    double offPoint = INFINITY;
    for (const int edge : edges) {
        const std::vector<ZrGePoint3d> points = pointsAlong(shape, edge);
        Look::Passage here = passageOf(points, sight);
        // A bent edge may bulge out beyond its chords, so the slower search on the curve itself is
        // made if the chords come within reach plus the length of one chord.
        if (points.size() > 2 && here.distance < reach + points[0].distanceTo(points[1]))
            here = passageOf(*shape.edgeCurve(edge), points, sight);
        if (here.distance > reach)
            continue;
        // As long as nothing is found the best distance is INFINITY. Neither this nor `meets` can
        // hold then, so `isJoint` isn't asked about edge -1.
        const bool isLevel = std::abs(here.distance - best.distance) < same;
        const bool meets = isLevel && std::abs(here.depth - best.depth) < same;
        const double off = meets ? distanceTo(points, sight.point) - offPoint : 0;
        // Where two edges meet, the one closer to the point itself wins, and on a tie the new one
        // replaces a joint only. At the same distance from the sight the one in front wins,
        // otherwise the smaller distance.
        const bool isNearer = meets     ? off < -same || (off < same && isJoint(solid, nearest))
                              : isLevel ? here.depth < best.depth
                                        : here.distance < best.distance;
        // Visibility is asked last, for an edge that would win. A hidden one leaves `best` as it
        // is, so that a visible edge farther away can still be found.
        if (!isNearer || !zredCheckVertexVisible(here.point))
            continue;
        best = here;
        offPoint = distanceTo(points, sight.point);
        nearest = edge;
    }
    return nearest;
}

std::vector<int> edgesBesidesSeams(const zr::Shape& shape)
{
    // The indices of the tables are kept, not counted anew, so the result can be used with the
    // shape directly.
    std::vector<int> edges(shape.tables().edges.size());
    std::iota(edges.begin(), edges.end(), 0);
    std::erase_if(edges, [&](int edge) { return shape.isSeam(edge); });
    return edges;
}

// Whoever types the numbers of a place means an edge on which it lies, whatever covers it. Where a seam ends,
// an edge that goes all round comes in two.
std::vector<int> edgesThrough(const zr::Shape& shape, const std::vector<int>& edges, const ZrGePoint3d& place)
{
    std::vector<std::pair<double, int>> distances;
    double nearest = INFINITY;
    for (const int edge : edges)
        if (const auto curve = shape.edgeCurve(edge)) { // a pole has none
            distances.emplace_back(curve->distanceTo(place), edge);
            nearest = std::min(nearest, distances.back().first);
        }
    std::vector<int> found;
    // An infinite limit finds nothing, where the comparison alone would let all edges through.
    if (const double most = meantUpTo(nearest); most < INFINITY)
        for (const auto& [distance, edge] : distances)
            if (distance <= most)
                found.push_back(edge);
    return found;
}
} // namespace

bool sightThrough(const ZrGePoint3d& local, zr::Sight& sight)
{
    double aperture = 0;
    // Set even if the sight turns out to be unknown, but callers go by the result before they use
    // it.
    sight.point = inWorld(LocalPoint::ofNumbers(local));
    const bool isKnown = zredComputePickParams(sight.point, sight.direction, aperture);
    sight.direction = sight.direction.normal();
    return isKnown;
}

zr::SharedShape shapeOfSolid(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDb3dSolid> solid(id);
    return solid ? solid->shape() : nullptr;
}

zr::SharedShape shapeOfAny(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
    return shaped ? shaped->shape() : nullptr;
}

std::optional<SeenFace> firstFaceAt(const ZrGePoint3d& local, FacesOf what)
{
    const ZrGePoint3d place = inWorld(LocalPoint::ofNumbers(local));
    // A typed height names a place in space, so a face through it comes before whatever covers it
    // on the screen. If there is none, the sight decides as for a click.
    if (isHeightTyped())
        if (auto face = faceThrough(place, what, reachOfFaces(place)))
            return face;
    zr::Sight sight;
    auto seen = sightThrough(local, sight) ? firstFace(startOf(sight), sight.direction, what) : std::nullopt;
    // Without a height, the face that is seen counts at once only if it lies straight from the
    // place in the direction meant. Otherwise a ray along that direction is tried, and the seen
    // face is what remains if that hits nothing.
    if (isHeightLeftOut() && !(seen && liesStraightFrom(place, seen->hit.point)))
        if (auto straight = firstFace(startOf({place, -wayToWhatIsMeant()}), -wayToWhatIsMeant(), what))
            return straight;
    return seen;
}

// Within its outline no line lies under the pointer.
static void markFaceAt(const ZrGePoint3d& place, FacesOf what, MarkedEdges& marks)
{
    const auto face = firstFaceAt(place, what);
    // The index of the face is looked up in the very shape that goes to the marks.
    const zr::SharedShape shape = face ? shapeOfAny(face->solid) : nullptr;
    shape ? marks.show(shape, shape->edgesOf(face->hit.face)) : marks.hide();
}

static Answer askPlaceOnFace(const Question& question, FacesOf what, LocalPoint& point)
{
    const PointsShowThings clicksStayWhereTheyAre;
    // Works for as long as it lives, which has to be until the question is answered.
    const PointedEdges preview(
        [what](const ZrGePoint3d& place, MarkedEdges& marks) { markFaceAt(place, what, marks); });
    return askPoint(question, point);
}

Answer pickFace(const Question& question, PickedPart& part, FacesOf what)
{
    // Emptied first, so that an answer that hits no face doesn't leave the part of an earlier pick
    // behind.
    part = {};
    LocalPoint point;
    const Answer answer = askPlaceOnFace(question, what, point);
    if (const auto face = answer.isGiven() ? firstFaceAt(point.numbers(), what) : std::nullopt)
        part = {face->solid, face->hit.face};
    return answer;
}

static ZrDbObjectId solidOfMeshAt(const ZrGePoint3d& point)
{
    const auto face = faceUnder(point);
    if (!face || !ZrDbObjectPointer<ZrDbSubDMesh>(face->entity))
        return {};
    std::vector<ZrDbObjectId> mesh{face->entity};
    zrPromptAndConvertMeshesToSolidsOrSurfaces(mesh, eMeshConversionOption::Solids);
    // The user may refuse the conversion, or it may make no solid, so the entity is opened again
    // under its old id to see what it is now.
    return ZrDbObjectPointer<ZrDb3dSolid>(face->entity) ? face->entity : ZrDbObjectId();
}

// Who clicks on an outline may be beside its faces.
static ZrDbObjectId solidUnderBoxAt(const ZrGePoint3d& point)
{
    ZrQueryEntity query;
    for (const ZrDbObjectId id :
         query
             .DoPick(LocalPoint::ofNumbers(point), QueryFlag::WithoutGroups | QueryFlag::AllUnderTheBox,
                     RejectBit::ForEditing)
             .ids())
        if (ZrDbObjectPointer<ZrDb3dSolid>(id))
            return id;
    return {};
}

static ZrDbObjectId solidAt(const ZrGePoint3d& point)
{
    // The mesh comes last, behind faces and outlines, since asking for it can prompt the user and
    // change the drawing.
    if (const auto face = firstFaceAt(point, FacesOf::Solids))
        return face->solid;
    const ZrDbObjectId solid = solidUnderBoxAt(point);
    return solid.isNull() ? solidOfMeshAt(point) : solid;
}

// Clicks needn't hit an edge. Programs name the solid, and L is the newest.
ZrDbObjectId pickBody(const Question& question)
{
    const PointedEdges preview(
        [](const ZrGePoint3d& place, MarkedEdges& marks) { markFaceAt(place, FacesOf::Solids, marks); });
    for (;;) {
        EntityPick pick;
        if (!askObject(question, pick).isGiven())
            return {};
        // With a place, the solid is searched for anew, as the pick itself may have hit something
        // else there. Without one, the named entity has to be the solid.
        const ZrDbObjectId solid = pick.place ? solidAt(pick.place->numbers()) : pick.entry.entity;
        if (ZrDbObjectPointer<ZrDb3dSolid>(solid))
            return solid;
        say(Message::NoSolidThere);
    }
}

// A mesh becomes a solid, or a surface where that serves, if the user wants it.
static bool isWithoutMesh(const EntityPick& pick, FacesOf what)
{
    std::vector<ZrDbObjectId> picked{pick.entry.entity};
    const auto wanted =
        what == FacesOf::Solids ? eMeshConversionOption::Solids : eMeshConversionOption::Either;
    return zrPromptAndConvertMeshesToSolidsOrSurfaces(picked, wanted) == MeshAnswer::GoOn;
}

static TakenEdges takenWith(const PickedPart& edge)
{
    // No edge gives an empty list and not one with -1 in it, as the numbers are used as indices.
    return {edge.solid, edge.number < 0 ? std::vector<int>() : std::vector{edge.number}};
}

bool hasSeveralEdges(ZrDbObjectId body)
{
    // One edge besides seams needs no place, because `edgeOf` then takes it for a body that is
    // merely named.
    const zr::SharedShape shape = zr::shapeOfSource(body);
    return shape && edgesBesidesSeams(*shape).size() > 1;
}

Answer pickPart(PartKind kind, const Question& question, PickedPart& part, FacesOf what,
                ZrDbObjectId* clicked)
{
    part = {};
    if (kind == PartKind::Face)
        return pickFace(question, part, what);
    EntityPick pick;
    // Preview and answer use the same search, so the edge that is marked is the one that gets
    // picked.
    const auto edgeThere = [what](const EntityPick& there) {
        return edgeOfAnyAt(there, [what](const EntityPick& each) { return edgeAt(each, what); });
    };
    const EdgePreview preview([&](const EntityPick& under) { return takenWith(edgeThere(under)); });
    const Answer answer = askObject(question, pick, {.needsPlace = clicked ? nullptr : hasSeveralEdges});
    // The mesh has to be converted before the edge is searched for, since the index must belong to
    // the shape that the entity has afterwards.
    if (answer.isGiven() && isWithoutMesh(pick, what))
        part = edgeThere(pick);
    if (clicked)
        *clicked = pick.entry.entity;
    return answer;
}

std::optional<SeenFace> faceUnder(const ZrGePoint3d& place, const std::vector<ZrDbObjectId>& objects)
{
    zr::Sight sight;
    return sightThrough(place, sight) ? firstFaceOf(objects, startOf(sight), sight.direction) : std::nullopt;
}

// Programs may name a solid and any place near the edge.
static double reachOf(const EntityPick& pick)
{
    // The corner of a square is 1.41 times as far from its middle as its sides are; 1.5 leaves a
    // little over.
    constexpr double corners = 1.5; // of the pick box; and what rounding leaves
    ZrGeVector3d ignored;
    double aperture = 0;
    const bool isPointed = !GetDocGlobals()->programInput();
    // Needs a pick with a place, which `edgeOf` makes sure of. An infinite reach lets the nearest
    // visible edge win however far away it is.
    return isPointed && zredComputePickParams(inWorld(*pick.place), ignored, aperture) ? corners * aperture
                                                                                       : INFINITY;
}

PickedPart edgeOf(const zr::SharedShape& shape, const EntityPick& pick)
{
    if (!shape)
        return {};
    const std::vector<int> all = edgesBesidesSeams(*shape);
    // Without a place the edge is known only if there is just one to choose from.
    if (!pick.place)
        return {pick.entry.entity, all.size() == 1 ? all.front() : -1};
    Look sight;
    if (!sightThrough(pick.place->numbers(), sight))
        return {};
    const std::vector<int> meant =
        isHeightTyped() ? edgesThrough(*shape, all, sight.point) : std::vector<int>();
    // A single edge through the typed place is settled without looking. Of several, the sight
    // chooses; if none of them can be seen, the first is taken, as a typed place counts whatever
    // covers it. Without any, all edges are judged by sight.
    const int seen =
        meant.size() == 1 ? -1 : nearestEdge(shape, meant.empty() ? all : meant, sight, reachOf(pick));
    return {pick.entry.entity, seen < 0 && !meant.empty() ? meant.front() : seen};
}

PickedPart edgeAt(const EntityPick& pick, FacesOf what)
{
    const ZrDbObjectId id = pick.entry.entity;
    return edgeOf(hasFaces(id, what) ? shapeOfAny(id) : nullptr, pick);
}
TakenEdges edgesTakenAt(const EntityPick& pick)
{
    return takenWith(edgeAt(pick, FacesOf::SurfacesToo));
}

PickedPart edgeOfAnyAt(const EntityPick& pick, const FindEdge& edgeOf)
{
    const PickedPart onTop = edgeOf(pick);
    // Only a pick with an entity and a place can have missed an edge that lies beneath.
    if (onTop.number >= 0 || pick.entry.entity.isNull() || !pick.place)
        return onTop;
    ZrQueryEntity query;
    // Keeps the place and changes just the entity, so each object under the pick box is asked
    // about the same spot. If none has an edge there, the answer for the topmost one goes back.
    EntityPick beneath = pick;
    for (const ent_id& each : query.DoPick(*pick.place, QueryFlag::WithoutGroups | QueryFlag::AllUnderTheBox,
                                           RejectBit::ForEditing)) {
        beneath.entry = each;
        if (const PickedPart edge = edgeOf(beneath); edge.number >= 0)
            return edge;
    }
    return onTop;
}

// --- What is chosen ---

ChosenParts::Added ChosenParts::add(const PickedPart& part)
{
    // The numbers are indices into the shape of one solid, so those of another can't join them.
    // When nothing is chosen, any solid will do.
    if (!isEmpty() && part.solid != m_solid)
        return Added::OtherSolid;
    if (std::ranges::find(m_numbers, part.number) != m_numbers.end())
        return Added::Already;
    m_solid = part.solid;
    m_numbers.push_back(part.number);
    show();
    return Added::Yes;
}

void ChosenParts::remove(int number)
{
    std::erase(m_numbers, number);
    show();
}

void ChosenParts::set(ZrDbObjectId solid, std::vector<int> numbers)
{
    // Takes the numbers as they come: they must belong to this solid, and duplicates aren't looked
    // for as in `add`.
    m_solid = solid;
    m_numbers = std::move(numbers);
    show();
}

void ChosenParts::clear()
{
    // `m_solid` may stay, since `add` compares it only while something is chosen.
    m_numbers.clear();
    m_marks.hide();
}

void ChosenParts::show()
{
    // Fetched anew each time; if the solid has no shape, no index is looked up and the marks get
    // an empty list.
    const zr::SharedShape shape = zr::shapeOfSource(m_solid);
    std::vector<int> edges;
    for (const int number : shape ? m_numbers : std::vector<int>()) {
        const std::vector<int> own = m_kind == PartKind::Edge ? std::vector{number} : shape->edgesOf(number);
        edges.insert(edges.end(), own.begin(), own.end());
    }
    m_marks.show(shape, std::move(edges));
}

// --- What hangs together ---

std::vector<int> facesAtEdge(const zr::Shape& shape, int edge)
{
    std::vector<int> faces;
    // A seam that lies twice in the same loop still counts its face once. Callers rely on this
    // when they take one face to mean a border.
    for (std::size_t face = 0; face < shape.tables().faces.size(); ++face)
        for (const auto& loop : shape.tables().faces[face].loops)
            if (std::ranges::any_of(loop, [&](const auto& use) { return use.edge == edge; }))
                faces.push_back(static_cast<int>(face));
    return faces;
}

std::vector<int> flatSideOf(const zr::Shape& shape, int face)
{
    const auto isInPlane = [&](int other) {
        constexpr double near = 1e-6;
        const auto formOf = [&](int each) -> const zr::Form& {
            const auto& tables = shape.tables();
            return tables
                .surfaces[static_cast<std::size_t>(tables.faces[static_cast<std::size_t>(each)].surface)];
        };
        const zr::Form &own = formOf(face), &form = formOf(other);
        if (own.kind != zr::Form::Plane || form.kind != zr::Form::Plane)
            return false;
        const auto tripleAt = [](const zr::Form& plane, std::size_t first) {
            return ZrGeVector3d(plane.numbers[first], plane.numbers[first + 1], plane.numbers[first + 2]);
        };
        const ZrGeVector3d normal = tripleAt(own, 3);
        // The cross product vanishes for opposite normals too, so faces that look the other way
        // also count. The second test is the distance between the two planes along the normal,
        // which leaves out parallel ones at another height.
        return normal.crossProduct(tripleAt(form, 3)).length() < near &&
               std::abs(normal.dotProduct(tripleAt(form, 0) - tripleAt(own, 0))) < near;
    };
    // The list grows while it is walked, so faces that touch only by way of others are reached
    // too. It goes by index because `push_back` may move the elements. A bent face stays alone, as
    // nothing is in its plane.
    std::vector<int> side{face};
    for (std::size_t i = 0; i < side.size(); ++i)
        for (const int edge : shape.edgesOf(side[i]))
            for (const int other : facesAtEdge(shape, edge))
                if (std::ranges::find(side, other) == side.end() && isInPlane(other))
                    side.push_back(other);
    return side;
}

// The edges that lead from this one to others that meet it, and so on.
static std::vector<int> connected(const zr::Shape& shape, std::vector<int> edges, int edge)
{
    const auto meet = [&](int one, int other) {
        const auto &a = shape.tables().edges[static_cast<std::size_t>(one)],
                   &b = shape.tables().edges[static_cast<std::size_t>(other)];
        return a.start == b.start || a.start == b.end || a.end == b.start || a.end == b.end;
    };
    std::vector<int> line{edge};
    std::erase(edges, edge);
    // Each edge found gets its own turn later, and leaves `edges` at once, so none comes twice and
    // the loop ends. The inner loop runs over a copy, because `edges` shrinks within it.
    for (std::size_t i = 0; i < line.size(); ++i)
        for (const int other : std::vector<int>(edges))
            if (meet(line[i], other)) {
                line.push_back(other);
                std::erase(edges, other);
            }
    return line;
}

std::vector<std::vector<int>> loopsThrough(const zr::Shape& shape, int edge)
{
    std::vector<std::vector<int>> loops;
    for (const int face : facesAtEdge(shape, edge)) {
        const std::vector<int> side = flatSideOf(shape, face);
        // An edge met a second time is taken out again, which leaves the outline of the whole
        // side: two squares with a common edge have 8 uses, and 6 edges remain.
        std::vector<int> border;
        for (const int own : side)
            for (const int each : shape.edgesOf(own))
                if (const auto known = std::ranges::find(border, each); known != border.end())
                    border.erase(known); // a seam, or a joint within the side
                else
                    border.push_back(each);
        // An edge within a flat side bounds nothing there, and `connected` must start from one
        // that is on the border.
        if (std::ranges::find(border, edge) != border.end())
            loops.push_back(connected(shape, border, edge));
    }
    return loops;
}

namespace
{
// Away from the vertex.
ZrGeVector3d directionAt(const zr::Shape& shape, int edge, int vertex)
{
    const std::vector<ZrGePoint3d> points = pointsAlong(shape, edge);
    // The zero vector keeps such an edge out of a chain, since its dot product is 0 and never
    // below `straight`.
    if (points.size() < 2)
        return {};
    // The points run from the start vertex to the end vertex, so at the end the last chord is
    // taken backwards.
    const bool fromStart = shape.tables().edges[static_cast<std::size_t>(edge)].start == vertex;
    const std::size_t last = points.size() - 1;
    return (fromStart ? points[1] - points[0] : points[last - 1] - points[last]).normal();
}
} // namespace

std::vector<int> smoothChain(const zr::Shape& shape, int edge)
{
    constexpr double straight = -0.98; // chords of an arc leave its tangent a little
    std::vector<int> chain{edge};
    const auto& edges = shape.tables().edges;
    // Edges found here are followed in turn from both their ends. Where several go on smoothly
    // from one vertex, each is taken, so a chain may branch.
    for (std::size_t i = 0; i < chain.size(); ++i)
        for (const int vertex :
             {edges[static_cast<std::size_t>(chain[i])].start, edges[static_cast<std::size_t>(chain[i])].end})
            for (int next = 0; next < static_cast<int>(edges.size()); ++next) {
                const auto& candidate = edges[static_cast<std::size_t>(next)];
                const bool touches = candidate.start == vertex || candidate.end == vertex;
                if (!touches || shape.isSeam(next) || std::ranges::find(chain, next) != chain.end())
                    continue;
                // Both directions lead away from the common vertex, so a straight passage gives -1
                // and a right angle 0. The limit of -0.98 admits a bend of about 11 degrees.
                if (directionAt(shape, chain[i], vertex).dotProduct(directionAt(shape, next, vertex)) <
                    straight)
                    chain.push_back(next);
            }
    return chain;
}

namespace
{
// Between two faces, or at a corner of one, the border ends. No number: it ends, or branches.
int nextAtBorder(const zr::Shape& shape, int edge, int vertex)
{
    const std::vector<int> own = facesAtEdge(shape, edge);
    int next = -1;
    for (int other = 0; other < static_cast<int>(shape.tables().edges.size()); ++other) {
        const auto& candidate = shape.tables().edges[static_cast<std::size_t>(other)];
        if (other == edge || shape.isSeam(other) || (candidate.start != vertex && candidate.end != vertex))
            continue;
        const std::vector<int> faces = facesAtEdge(shape, other);
        // An edge with two faces lies inside the sheet. One with the same single face as `edge` is
        // where that face turns a corner, not where the border goes on to its neighbour.
        if (faces.size() != 1 || faces == own)
            continue;
        // A second candidate means a branch, and neither is preferred.
        if (next >= 0)
            return -1;
        next = other;
    }
    return next;
}
} // namespace

std::vector<int> borderChain(const zr::Shape& shape, int edge)
{
    std::vector<int> chain{edge};
    const auto& edges = shape.tables().edges;
    const auto& seed = edges[static_cast<std::size_t>(edge)];
    // Walks from both ends of the seed; `vertex` is a copy that moves on to the far end of each
    // edge found. If the seed has not exactly one face it is no border, the inner loop doesn't
    // run, and the chain is the seed alone.
    for (int vertex : {seed.start, seed.end})
        for (int next = edge; facesAtEdge(shape, edge).size() == 1;) {
            next = nextAtBorder(shape, next, vertex);
            // On a closed border the first walk comes back to the seed and ends here; the second
            // then meets a known edge at its first step.
            if (next < 0 || std::ranges::find(chain, next) != chain.end())
                break;
            chain.push_back(next);
            const auto& found = edges[static_cast<std::size_t>(next)];
            vertex = found.start == vertex ? found.end : found.start;
        }
    return chain;
}
