// The pieces of a solid that remembers how it was made: they are drawn, picked, moved and changed one by one,
// and the solid is made anew.
#include <algorithm>

#include "database/ZrDbDatabase.h"
#include "database/ZrDbPartGripsPE.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiWorldDraw.h"
#include "modeler/placed_parts.h"
#include "modeler/shape/loft_handles.h"
#include "modeler/shape/same_parts.h"
#include "modeler/shape_drawing.h"
#include "modeler/solid.h"

using Status = Zorv::ErrorStatus;

namespace
{

constexpr double near = 1e-6; // the kernel's own points agree no better

// An edge that was there before pieces met belongs to one of them, the others to all that meet there.
bool lieOn(const zr::Shape& piece, const ZrGePoint3d& point)
{
    // Only edges that can be seen count, and one without a curve is met nowhere.
    return std::ranges::any_of(zr::visibleEdges(piece), [&](int edge) {
        const std::unique_ptr<ZrGeCurve3d> curve = piece.edgeCurve(edge);
        return curve && curve->distanceTo(point) < near;
    });
}

bool liesOnFace(const zr::SharedShape& piece, const ZrGePoint3d& point)
{
    return !zr::facesAt(piece, point).empty();
}

// Faces in the tables, from part numbers that begin with 1. Empty: there are others among them.
std::vector<int> facesOf(const ZrDb3dSolid& solid, const ZrArray<ZrDbFullSubentPath>& paths)
{
    std::vector<int> faces;
    // A single path that is no face of the solid empties the whole list, so callers can try faces,
    // edges and corners in turn and take the list that isn't empty.
    for (const ZrDbFullSubentPath& path : paths) {
        const ZrDbSubentId& part = path.subentId();
        if (solid.isNull() || part.type() != ZrDb::kFaceSubentType || part.index() < 1 ||
            part.index() > static_cast<long long>(solid.shape()->tables().faces.size()))
            return {};
        faces.push_back(static_cast<int>(part.index()) - 1);
    }
    return faces;
}

// Likewise. They are counted without those that nobody sees.
std::vector<int> edgesOf(const ZrDb3dSolid& solid, const ZrArray<ZrDbFullSubentPath>& paths)
{
    // The number of a part counts along this list, while the result holds numbers of the tables:
    // if edges 0, 2 and 5 are visible, part 3 is edge 5.
    const std::vector<int> visible = solid.isNull() ? std::vector<int>() : zr::visibleEdges(*solid.shape());
    std::vector<int> edges;
    for (const ZrDbFullSubentPath& path : paths) {
        const ZrDbSubentId& part = path.subentId();
        if (part.type() != ZrDb::kEdgeSubentType || part.index() < 1 ||
            part.index() > static_cast<long long>(visible.size()))
            return {};
        edges.push_back(visible[static_cast<std::size_t>(part.index()) - 1]);
    }
    return edges;
}

// Likewise.
std::vector<int> cornersOf(const ZrDb3dSolid& solid, const ZrArray<ZrDbFullSubentPath>& paths)
{
    std::vector<int> corners;
    for (const ZrDbFullSubentPath& path : paths) {
        const ZrDbSubentId& part = path.subentId();
        if (solid.isNull() || part.type() != ZrDb::kVertexSubentType || part.index() < 1 ||
            part.index() > std::ssize(solid.shape()->tables().vertices))
            return {};
        corners.push_back(static_cast<int>(part.index()) - 1);
    }
    return corners;
}

// In their places, by their numbers from 1 on. Whoever asks for many parts makes them once.
using PieceShapes = std::vector<zr::SharedShape>;
PieceShapes pieceShapesOf(const zr::Piece& history)
{
    // Entry 0 stays empty, so that a piece stands at its own number. A piece without a shape
    // leaves an empty entry and doesn't shift those after it.
    PieceShapes shapes(1);
    for (int number = 1; number <= zr::pieceCount(history); ++number)
        shapes.push_back(zr::shapeOf(zr::pieceAt(history, number)).shape);
    return shapes;
}

// On an edge of the solid. The last one first: whoever clicks the rim of a hole means the hole.
std::vector<int> piecesAt(const PieceShapes& pieces, const ZrGePoint3d& place)
{
    // A cylinder, piece 2, cut flush into a box, piece 1, has the rim of the hole among its own
    // edges: the answer is 2 alone, though the box has a face there. Where it sticks out of the
    // box, the rim lies only on faces of both, and the answer is 2, then 1.
    std::vector<int> own, met;
    for (int number = static_cast<int>(pieces.size()) - 1; number > 0; --number) {
        const zr::SharedShape& piece = pieces[static_cast<std::size_t>(number)];
        if (!piece)
            continue;
        if (lieOn(*piece, place))
            own.push_back(number);
        else if (liesOnFace(piece, place))
            met.push_back(number);
    }
    return own.empty() ? met : own;
}

// A little beside an edge.
int pieceAtFace(const PieceShapes& pieces, const zr::SharedShape& shape, int face)
{
    // On the edge itself the faces on both sides would match. The step inwards goes with the size
    // of the shape: a diagonal of 100 gives 0.001, well above near.
    const double beside = (shape->box().maxPoint() - shape->box().minPoint()).length() * 1e-5;
    const std::vector<int> edges = shape->edgesOf(face);
    const zr::Sight inside =
        edges.empty() ? zr::Sight() : zr::shapeKernel()->intoFace(shape, edges.front(), face);
    // The lowest number wins where several pieces have a face there. 0 says that none has, or that
    // the face has no edges to start from.
    for (int number = 1; !edges.empty() && number < std::ssize(pieces); ++number)
        if (const zr::SharedShape& piece = pieces[static_cast<std::size_t>(number)];
            piece && liesOnFace(piece, inside.point + inside.direction * beside))
            return number;
    return 0;
}

// At its ends other pieces begin.
bool isWithin(const ZrGeCurve3d& edge, const ZrGePoint3d& place)
{
    return std::min(edge.startPoint().distanceTo(place), edge.endPoint().distanceTo(place)) > near;
}

// Flush pieces share edges: the one is meant that lies there. Copies that something was cut with have edges
// there, too, but no face that is seen.
int clickedPiece(const zr::Piece& history, const zr::SharedShape& shape, int edge, const ZrGePoint3d& place)
{
    const auto curve = shape->edgeCurve(edge);
    if (!curve)
        return 0;
    const PieceShapes shapes = pieceShapesOf(history);
    // At an end of the edge the pieces next to it would answer as well, so its middle is asked
    // instead.
    const std::vector<int> pieces = piecesAt(shapes, isWithin(*curve, place) ? place : zr::middleOf(*curve));
    std::vector<int> seen;
    // Looking up the pieces behind the faces is needed only to decide between several. The faces
    // are those that the edge bounds.
    for (int face = 0; pieces.size() > 1 && face < std::ssize(shape->tables().faces); ++face)
        if (std::ranges::count(shape->edgesOf(face), edge))
            seen.push_back(pieceAtFace(shapes, shape, face));
    // The pieces are still in the order of piecesAt, so among those with a face beside the edge
    // the last one made is taken. If none has one, the first of the list has to do.
    const auto first =
        std::ranges::find_if(pieces, [&](int piece) { return std::ranges::count(seen, piece); });
    return first != pieces.end() ? *first : pieces.empty() ? 0 : pieces.front();
}

bool isShown(const ZrDb3dSolid& solid)
{
    constexpr int all = 2;
    // A single piece is left out: its edges would only repeat those of the solid.
    return solid.database() && solid.database()->showHist() == all && zr::pieceCount(solid.history()) > 1;
}

// Their edges are numbered after those of the solid, one piece after the other.
struct ShownEdge {
    int piece;
    std::unique_ptr<ZrGeCurve3d> curve;
};
std::vector<ShownEdge> shownEdges(const ZrDb3dSolid& solid)
{
    std::vector<ShownEdge> edges;
    // The order is that of the pieces, then of their visible edges. Drawing, picking and
    // highlighting all count along this list, so nothing may be left out in one of them alone.
    for (int number = 1; isShown(solid) && number <= zr::pieceCount(solid.history()); ++number)
        if (const zr::SharedShape piece = zr::shapeOf(zr::pieceAt(solid.history(), number)).shape)
            for (const int edge : zr::visibleEdges(*piece))
                edges.push_back({number, piece->edgeCurve(edge)});
    return edges;
}

ZrGePoint3d middleOf(const ZrDbExtents& box)
{
    return box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
}

// Numbers of the blends' handles whose radii and distances shape the part, or the edges of the piece.
std::vector<int> blendsAt(const ZrDb3dSolid& solid, const ZrDbSubentId& part)
{
    const ZrArray<ZrDbFullSubentPath> path{ZrDbFullSubentPath(ZrDbObjectId(), part)};
    // A face stands for itself, an edge for the faces that it bounds. For a part of any other type
    // both lists are empty.
    std::vector<int> numbers, faces = facesOf(solid, path);
    for (const int edge : edgesOf(solid, path))
        for (int face = 0; face < std::ssize(solid.shape()->tables().faces); ++face)
            if (std::ranges::count(solid.shape()->edgesOf(face), edge))
                faces.push_back(face);
    for (const int face : faces)
        for (const int number : zr::blendHandlesOf(solid.history(), *solid.shape(), face))
            if (!std::ranges::count(numbers, number))
                numbers.push_back(number);
    // For a piece the faces of the finished solid don't help: a blend belongs to it when the point
    // from which the blend is measured lies on the piece as it was before blending.
    const zr::SharedShape piece =
        part.type() == ZrDb::kClassSubentType
            ? zr::shapeOf(zr::pieceAt(solid.history(), static_cast<int>(part.index()))).shape
            : nullptr;
    const std::vector<zr::SizeHandle> all =
        piece ? zr::blendHandles(solid.history(), true) : std::vector<zr::SizeHandle>();
    // These numbers count in the list that blendHandles gives with true. Whoever uses them has to
    // ask for the same list.
    for (int number = 0; number < std::ssize(all); ++number)
        if (const ZrGePoint3d& sharp = all[static_cast<std::size_t>(number)].from;
            lieOn(*piece, sharp) || liesOnFace(piece, sharp))
            numbers.push_back(number);
    return numbers;
}

// Faces, edges and corners move with their middle. Of a piece: the middle, with which it moves, then those
// that change its sizes.
struct PieceGrips : ZrDbPartGripsPE {
    bool getGripPoints(const ZrDbEntity& entity, const ZrDbSubentId& part,
                       ZrArray<ZrGePoint3d>& points) const override
    {
        // The part's own grips come first, those of blends after them. moveGripPointAt and
        // measures tell the two apart by this order. Blends alone don't make a part known.
        const bool isKnown = getOwnGrips(entity, part, points);
        for (const zr::SizeHandle& blend : blendHandlesAt(entity, part))
            points.append(blend.at);
        return isKnown;
    }
    bool getOwnGrips(const ZrDbEntity& entity, const ZrDbSubentId& part, ZrArray<ZrGePoint3d>& points) const
    {
        const auto& solid = static_cast<const ZrDb3dSolid&>(entity);
        // Each list is empty for parts of another type, so the first that isn't tells what the
        // part is.
        if (const std::vector<int> faces = facesOf(solid, {ZrDbFullSubentPath(ZrDbObjectId(), part)});
            !faces.empty()) {
            const zr::ShapeResult face = zr::shapeKernel()->faceOf(solid.shape(), faces.front());
            if (face.shape)
                points.append(middleOf(face.shape->box()));
            return true;
        }
        if (const std::vector<int> edges = edgesOf(solid, {ZrDbFullSubentPath(ZrDbObjectId(), part)});
            !edges.empty()) {
            if (const auto curve = solid.shape()->edgeCurve(edges.front()))
                points.append(zr::middleOf(*curve));
            return true;
        }
        if (const std::vector<int> corners = cornersOf(solid, {ZrDbFullSubentPath(ZrDbObjectId(), part)});
            !corners.empty()) {
            points.append(solid.shape()->tables().vertices[static_cast<std::size_t>(corners.front())].point);
            return true;
        }
        // Empty for anything but a piece, and then there is no shape and no grip.
        const zr::Piece piece = pieceOf(entity, part);
        const zr::SharedShape shape = zr::shapeOf(piece).shape;
        if (!shape)
            return false;
        // The middle has to come first: index 0 moves the piece, and index n belongs to size
        // handle n - 1.
        points.append(middleOf(shape->box()));
        for (const zr::SizeHandle& handle : zr::sizeHandles(piece))
            points.append(handle.at);
        return true;
    }
    Status moveGripPointAt(ZrDbEntity& entity, const ZrDbSubentId& part, int index,
                           const ZrGeVector3d& way) const override
    {
        auto& solid = static_cast<ZrDb3dSolid&>(entity);
        // A piece with a middle and three sizes has 4 grips of its own, so index 5 is the blend at
        // position 1.
        if (const int blend = index - ownGripCount(entity, part); blend >= 0) {
            const std::vector<int> numbers = blendsAt(solid, part);
            return blend < std::ssize(numbers)
                       ? solid.changeHistory(zr::withBlendHandleMoved(
                             solid.history(), numbers[static_cast<std::size_t>(blend)], way))
                       : Zorv::eNotHandled;
        }
        // Faces, edges and corners have only the one grip of their own, so its index isn't asked
        // for.
        if (part.type() != ZrDb::kClassSubentType)
            return entity.transformSubentPathsBy({ZrDbFullSubentPath(ZrDbObjectId(), part)},
                                                 ZrGeMatrix3d::translation(way));
        const zr::Piece piece = pieceOf(entity, part);
        if (!piece)
            return Zorv::eNotHandled;
        const zr::Piece changed = index == 0 ? zr::movedPiece(piece, ZrGeMatrix3d::translation(way))
                                             : zr::withHandleMoved(piece, index - 1, way);
        // The changed piece takes the place of the old one under the same number, and the solid is
        // made anew from the whole history.
        return solid.changeHistory(zr::withPiece(solid.history(), static_cast<int>(part.index()), changed));
    }

    std::vector<GripMeasure> measures(const ZrDbEntity& entity, const ZrDbSubentId& part,
                                      int index) const override
    {
        // Split in the same way as in moveGripPointAt, so that the measure belongs to the grip
        // that is being moved. Blends are measured as radii.
        if (const int blend = index - ownGripCount(entity, part); blend >= 0) {
            const std::vector<zr::SizeHandle> handles = blendHandlesAt(entity, part);
            return blend < std::ssize(handles)
                       ? std::vector<GripMeasure>{{handles[static_cast<std::size_t>(blend)].from, true, true}}
                       : std::vector<GripMeasure>();
        }
        if (part.type() == ZrDb::kFaceSubentType)
            return measuresOfFace(static_cast<const ZrDb3dSolid&>(entity), part);
        const std::vector<zr::SizeHandle> sizes = zr::sizeHandles(pieceOf(entity, part));
        // The middle has no size to type, so the sizes begin with 1.
        if (index < 1 || index > static_cast<int>(sizes.size()))
            return {};
        const zr::SizeHandle& size = sizes[static_cast<std::size_t>(index) - 1];
        return {{size.from, size.isRadius, true}};
    }

private:
    // Those of blends follow them.
    int ownGripCount(const ZrDbEntity& entity, const ZrDbSubentId& part) const
    {
        // Counted by gathering them once more, so that the number can't differ from what
        // getGripPoints has handed out.
        ZrArray<ZrGePoint3d> own;
        getOwnGrips(entity, part, own);
        return own.length();
    }
    static std::vector<zr::SizeHandle> blendHandlesAt(const ZrDbEntity& entity, const ZrDbSubentId& part)
    {
        // Keeps the order of blendsAt, so that a position means the same blend here and in
        // moveGripPointAt. Without a history or a shape there are none.
        const auto& solid = static_cast<const ZrDb3dSolid&>(entity);
        std::vector<zr::SizeHandle> handles;
        if (!solid.history() || solid.isNull())
            return handles;
        const std::vector<zr::SizeHandle> all = zr::blendHandles(solid.history(), true);
        for (const int number : blendsAt(solid, part))
            handles.push_back(all[static_cast<std::size_t>(number)]);
        return handles;
    }

    // Flat ones go out of the solid or into it: beside that nothing changes with them.
    std::vector<GripMeasure> measuresOfFace(const ZrDb3dSolid& solid, const ZrDbSubentId& part) const
    {
        const std::vector<int> faces = facesOf(solid, {ZrDbFullSubentPath(ZrDbObjectId(), part)});
        ZrArray<ZrGePoint3d> grips;
        if (faces.empty() || !getGripPoints(solid, part, grips) || grips.isEmpty())
            return {};
        const zr::ShapeTables& tables = solid.shape()->tables();
        const auto& face = tables.faces[static_cast<std::size_t>(faces.front())];
        const auto& [kind, frame] = tables.surfaces[static_cast<std::size_t>(face.surface)];
        if (kind != zr::Form::Plane)
            return {};
        // Entries 3 to 5 of a plane's frame are its normal. A reversed face looks the other way.
        const ZrGeVector3d normal(frame[3], frame[4], frame[5]), outward = face.isReversed ? -normal : normal;
        // The measure starts behind the face, so that it points outwards: with a middle at z 10
        // and outward (0, 0, 1) it starts at z 9.
        return {{grips[0] - outward, false, true}};
    }

    // An empty piece for parts of any other type, whose index counts something else.
    static zr::Piece pieceOf(const ZrDbEntity& entity, const ZrDbSubentId& part)
    {
        const zr::Piece& history = static_cast<const ZrDb3dSolid&>(entity).history();
        return part.type() == ZrDb::kClassSubentType ? zr::pieceAt(history, static_cast<int>(part.index()))
                                                     : zr::Piece();
    }
};

const PieceGrips pieceGrips;

// Comes after pieceGrips, as variables of one file are made in their order and the object has to
// exist before it is registered.
[[maybe_unused]] const bool attached = [] {
    ZrDb3dSolid::rxInit()->addX(ZrDbPartGripsPE::rxInit(), const_cast<PieceGrips*>(&pieceGrips));
    return true;
}();

} // namespace

bool ZrDb3dSolid::subWorldDraw(ZrGiWorldDraw* draw)
{
    // Drawn first; its result is returned in either case, since the edges of the pieces are the
    // same in all views.
    const bool isDone = ZrDbShapedEntity::subWorldDraw(draw);
    // Where faces are filled the edges of the pieces are left out.
    if (fillsFaces(*draw))
        return isDone;
    // With 12 edges of the solid the first edge of a piece gets marker 13.
    long long marker = subEdgeCount();
    for (const ShownEdge& edge : shownEdges(*this)) {
        // Counted even where there is no curve to draw, or the markers after it would lead to the
        // wrong piece when picked.
        draw->subEntityTraits().setSelectionMarker(++marker);
        if (edge.curve)
            draw->geometry().curve(edge.curve.get());
    }
    return isDone;
}

// --- Grips ---

Status ZrDb3dSolid::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                     ZrArray<int>& geometryIds) const
{
    const Status status = ZrDbShapedEntity::subGetGripPoints(points, snapModes, geometryIds);
    // Added behind the middle grip of the base. subMoveGripPointsAt relies on that being a single
    // one, with index 0.
    for (const zr::SizeHandle& handle : sizeGrips())
        points.append(handle.at);
    return status;
}

std::vector<zr::SizeHandle> ZrDb3dSolid::sizeGrips() const
{
    // Blends first, then sizes; subMoveGripPointsAt takes the index apart in this order.
    std::vector<zr::SizeHandle> grips = zr::blendHandles(history());
    // Sizes are offered on the solid itself only when it is a single piece. With several, each
    // piece has its own grips.
    if (zr::pieceCount(history()) == 1)
        for (const zr::SizeHandle& handle : zr::sizeHandles(zr::pieceAt(history(), 1)))
            grips.push_back(handle);
    return grips;
}

Status ZrDb3dSolid::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // With the middle the whole body moves and takes the other grips along, so their indices are
    // passed over.
    if (indices.contains(0))
        return ZrDbShapedEntity::subMoveGripPointsAt({0}, offset);
    // Asked for in the same way as in sizeGrips, as the number of blends decides where the sizes
    // begin. With two blends, index 2 is blend 1 and index 3 is size handle 0.
    const int blends = static_cast<int>(zr::blendHandles(history()).size());
    zr::Piece changed = history();
    // Each step starts from the result of the one before, so several grips moved together are all
    // kept, and the solid is made anew only once.
    for (const int index : indices)
        changed =
            index <= blends
                ? zr::withBlendHandleMoved(changed, index - 1, offset)
                : zr::withPiece(changed, 1,
                                zr::withHandleMoved(zr::pieceAt(changed, 1), index - 1 - blends, offset));
    // A history that came out empty is not applied, and the solid stays as it was.
    return indices.isEmpty() ? Zorv::eOk : changed ? changeHistory(changed) : Zorv::eNotApplicable;
}

// --- Pieces ---

// As the view shows them. Below 0: a full circle has none.
static int nearerEnd(const zr::Shape& shape, int edge, const ZrGePoint3d& pick, const ZrGeMatrix3d& view)
{
    const zr::ShapeTables& tables = shape.tables();
    const zr::ShapeTables::Edge& row = tables.edges[static_cast<std::size_t>(edge)];
    const auto distance = [&](int corner) {
        // Compared in the coordinates of the view without their depth, so the corner that looks
        // nearer is taken even if it lies far behind the pick.
        const ZrGeVector3d way = view * tables.vertices[static_cast<std::size_t>(corner)].point - view * pick;
        return ZrGeVector3d(way.x, way.y, 0).length();
    };
    if (row.start < 0 || row.end < 0 || row.start == row.end)
        return -1;
    return distance(row.start) < distance(row.end) ? row.start : row.end;
}

Status ZrDb3dSolid::subGetSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker,
                                                const ZrGePoint3d& pick, const ZrGeMatrix3d& view,
                                                ZrArray<ZrDbFullSubentPath>& paths) const
{
    // The solid's own edges have the markers from 1 to subEdgeCount. A face has none, so a click
    // on an edge gives the faces on its sides, and the caller has to choose.
    if (type == ZrDb::kFaceSubentType && !isNull() && marker >= 1 && marker <= subEdgeCount()) {
        const int edge = zr::visibleEdges(*shape())[static_cast<std::size_t>(marker) - 1];
        for (int face = 0; face < static_cast<int>(shape()->tables().faces.size()); ++face)
            if (std::ranges::count(shape()->edgesOf(face), edge))
                paths.append(ZrDbFullSubentPath(objectId(), {type, face + 1}));
        return Zorv::eOk;
    }
    if (type == ZrDb::kVertexSubentType && !isNull() && marker >= 1 && marker <= subEdgeCount()) {
        const int edge = zr::visibleEdges(*shape())[static_cast<std::size_t>(marker) - 1];
        // An edge without two different corners adds nothing, yet the call succeeds.
        if (const int corner = nearerEnd(*shape(), edge, pick, view); corner >= 0)
            paths.append(ZrDbFullSubentPath(objectId(), {type, corner + 1}));
        return Zorv::eOk;
    }
    if (type != ZrDb::kClassSubentType)
        return ZrDbShapedEntity::subGetSubentPathsAtGsMarker(type, marker, pick, view, paths);
    if (!history() || isNull() || marker < 1)
        return Zorv::eNotApplicable;
    const std::vector<int> edges = zr::visibleEdges(*shape());
    const auto edge = static_cast<std::size_t>(marker - 1);
    int piece = 0;
    // With 12 edges in the solid, marker 5 is its edge at position 4, and marker 15 is position 2
    // among the edges of the pieces.
    if (const auto curve = edge < edges.size() ? shape()->edgeCurve(edges[edge]) : nullptr)
        piece = clickedPiece(history(), shape(), edges[edge],
                             curve->projClosestPointTo(pick, view.inverse() * ZrGeVector3d::kZAxis));
    else if (const std::vector<ShownEdge> shown = shownEdges(*this); edge - edges.size() < shown.size())
        piece = shown[edge - edges.size()].piece;
    if (piece == 0)
        return Zorv::eBadArgument;
    paths.append(ZrDbFullSubentPath(objectId(), {type, piece}));
    return Zorv::eOk;
}

Status ZrDb3dSolid::subGetGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                                ZrArray<long long>& markers) const
{
    // Has to count as subWorldDraw and subGetSubentPathsAtGsMarker do: the visible edges from 1
    // on, then those of the pieces.
    long long marker = 0;
    // A face is highlighted by the edges round it, a corner by the edges that begin or end there.
    if (const std::vector<int> faces = facesOf(*this, {path}); !faces.empty()) {
        const std::vector<int> edges = shape()->edgesOf(faces.front());
        for (const int edge : zr::visibleEdges(*shape())) {
            ++marker;
            if (std::ranges::count(edges, edge))
                markers.append(marker);
        }
        return Zorv::eOk;
    }
    if (const std::vector<int> corners = cornersOf(*this, {path}); !corners.empty()) {
        for (const int edge : zr::visibleEdges(*shape())) {
            ++marker;
            const auto& row = shape()->tables().edges[static_cast<std::size_t>(edge)];
            if (row.start == corners.front() || row.end == corners.front())
                markers.append(marker);
        }
        return Zorv::eOk;
    }
    if (path.subentId().type() != ZrDb::kClassSubentType)
        return ZrDbShapedEntity::subGetGsMarkersAtSubentPath(path, markers);
    const long long wanted = path.subentId().index();
    // Tested before the shapes of all pieces are made, which is the costly part.
    if (wanted < 1 || wanted > zr::pieceCount(history()) || isNull())
        return Zorv::eBadIndex;
    const PieceShapes pieces = pieceShapesOf(history());
    for (const int edge : zr::visibleEdges(*shape())) {
        ++marker;
        // All pieces found at the middle of the edge count, not only the one that a click would
        // choose, so an edge that flush pieces share is marked for each of them.
        if (const auto curve = shape()->edgeCurve(edge);
            curve && std::ranges::count(piecesAt(pieces, zr::middleOf(*curve)), static_cast<int>(wanted)))
            markers.append(marker);
    }
    // The marker goes on from the last edge of the solid and isn't set back.
    for (const ShownEdge& edge : shownEdges(*this)) {
        ++marker;
        if (edge.piece == wanted)
            markers.append(marker);
    }
    return Zorv::eOk;
}

int ZrDb3dSolid::pieceOf(const ZrDbSubentId& part, const ZrGePoint3d* place) const
{
    // The number of a piece is handed back as it is, without a look at the history.
    if (part.type() == ZrDb::kClassSubentType)
        return static_cast<int>(part.index());
    // The kernel is needed to step from an edge into a face. 0 says that no piece is known.
    if (isNull() || !history() || !zr::shapeKernel())
        return 0;
    if (const std::vector<int> faces = facesOf(*this, {ZrDbFullSubentPath(ZrDbObjectId(), part)});
        !faces.empty())
        return pieceAtFace(pieceShapesOf(history()), shape(), faces.front());
    const std::vector<int> edges = zr::visibleEdges(*shape());
    if (part.type() != ZrDb::kEdgeSubentType || part.index() < 1 ||
        part.index() > static_cast<long long>(edges.size()))
        return 0;
    const int edge = edges[static_cast<std::size_t>(part.index()) - 1];
    const auto curve = shape()->edgeCurve(edge);
    // A given place is first brought onto the edge, because pieces are found only within near of
    // it. Without one the middle stands for the whole edge.
    return curve ? clickedPiece(history(), shape(), edge,
                                place ? curve->closestPointTo(*place) : zr::middleOf(*curve))
                 : 0;
}

zr::PartLooks ZrDb3dSolid::looksOf(const std::vector<ZrDbSubentId>& parts) const
{
    zr::PartLooks looks;
    const auto add = [&](zr::PartLook::Kind kind, int number) {
        const zr::PartLook* const own = zr::findLook(partLooks(), kind, number);
        // A part without a look of its own is listed as by layer, so the caller gets an entry for
        // it, too.
        looks.push_back(own ? *own : zr::PartLook{kind, number, zr::PartLook::byLayer(), {}});
    };
    for (const ZrDbSubentId& part : parts) {
        const ZrArray<ZrDbFullSubentPath> path{ZrDbFullSubentPath(objectId(), part)};
        for (const int face : facesOf(*this, path))
            add(zr::PartLook::Face, face);
        for (const int edge : edgesOf(*this, path))
            add(zr::PartLook::Edge, edge);
        if (part.type() != ZrDb::kClassSubentType)
            continue;
        const PieceShapes pieces = pieceShapesOf(history());
        // A piece has no looks itself; the faces of the solid that come from it stand for it. One
        // that is also named by itself is listed twice.
        for (int face = 0; face < std::ssize(shape()->tables().faces); ++face)
            if (pieceAtFace(pieces, shape(), face) == part.index())
                add(zr::PartLook::Face, face);
    }
    return looks;
}

// All of them or none.
static Status replaceEach(ZrDb3dSolid& solid, const ZrArray<ZrDbFullSubentPath>& paths,
                          const std::function<zr::Piece(const zr::Piece&)>& change)
{
    zr::Piece history = solid.history();
    zr::PieceChanges changes;
    for (const ZrDbFullSubentPath& path : paths) {
        const ZrDbSubentId& part = path.subentId();
        const auto number = static_cast<int>(part.index());
        // Anything that is no piece of this solid refuses the whole call, before the solid is
        // touched.
        if (part.type() != ZrDb::kClassSubentType || part.index() < 1 ||
            part.index() > zr::pieceCount(history))
            return Zorv::eNotHandled;
        // Always taken from the history as it was and stored by its number, so a piece that is
        // named twice is changed once.
        changes[number] = change(zr::pieceAt(history, number));
    }
    if (std::ranges::all_of(changes, [](const auto& each) { return bool(each.second); }))
        history = zr::withPieces(history, changes);
    else // the numbers before one that goes stay
        for (auto each = changes.rbegin(); each != changes.rend(); ++each)
            history = zr::withPiece(history, each->first, each->second);
    // Without changes, or with nothing left, the solid keeps its history.
    return !changes.empty() && history ? solid.changeHistory(history) : Zorv::eNotApplicable;
}

Status ZrDb3dSolid::subTransformSubentPathsBy(const ZrArray<ZrDbFullSubentPath>& paths,
                                              const ZrGeMatrix3d& matrix)
{
    // Stretching single parts is refused.
    if (!matrix.isUniScaledOrtho())
        return Zorv::eNotApplicable;
    // Tried as faces, edges and corners in turn, each list being empty unless all paths are of its
    // kind. What is left goes to replaceEach, which takes pieces and refuses mixed paths.
    if (const std::vector<int> faces = facesOf(*this, paths); !faces.empty())
        return create(
            [&](zr::ShapeKernel& kernel) { return zr::withFacesPlaced(kernel, shape(), faces, matrix); });
    if (const std::vector<int> edges = edgesOf(*this, paths); !edges.empty())
        return create(
            [&](zr::ShapeKernel& kernel) { return zr::withEdgesPlaced(kernel, shape(), edges, matrix); });
    if (const std::vector<int> corners = cornersOf(*this, paths); !corners.empty())
        return create(
            [&](zr::ShapeKernel& kernel) { return kernel.withCornersMoved(shape(), corners, matrix); });
    return replaceEach(*this, paths, [&](const zr::Piece& piece) { return zr::movedPiece(piece, matrix); });
}

// Where nothing but fillets and chamfers goes, the pieces stay.
static bool withoutBlendFaces(ZrDb3dSolid& solid, const std::vector<int>& faces)
{
    // The middles tell the history which faces are meant, as their numbers hold only for the
    // present shape.
    std::vector<ZrGePoint3d> middles;
    for (const int face : faces)
        middles.push_back(zr::middleOfFace(*solid.shape(), face));
    const zr::Piece left = solid.history() ? zr::withoutBlends(solid.history(), middles) : zr::Piece();
    const zr::SharedShape shape = zr::shapeOf(left).shape;
    // The shorter history counts only if none of the faces has its like in the new shape. setMade
    // stands last in the condition, so the solid isn't changed before that is known.
    return shape &&
           std::ranges::all_of(faces,
                               [&](int face) { return zr::faceLike(*shape, *solid.shape(), face) < 0; }) &&
           solid.setMade(shape, left) == Zorv::eOk;
}

Status ZrDb3dSolid::subDeleteSubentPaths(const ZrArray<ZrDbFullSubentPath>& paths)
{
    // Leaving out blends is tried first, because it keeps the history with its pieces. Otherwise
    // the kernel takes the faces off the shape.
    if (const std::vector<int> faces = facesOf(*this, paths); !faces.empty())
        return withoutBlendFaces(*this, faces)
                   ? Zorv::eOk
                   : create([&](zr::ShapeKernel& kernel) { return kernel.withoutFaces(shape(), faces); });
    // An empty piece in place of the old one means that it goes.
    return replaceEach(*this, paths, [](const zr::Piece&) { return zr::Piece(); });
}

std::vector<ZrDbSubentId> ZrDb3dSolid::partsAlong(const ZrGePoint3d& start,
                                                  const ZrGeVector3d& direction) const
{
    // An empty solid or a missing kernel gives no hits, and so an empty list.
    zr::ShapeKernel* const kernel = isNull() ? nullptr : zr::shapeKernel();
    const std::vector<zr::RayHit> hits =
        kernel ? kernel->rayHits(shape(), start, direction) : std::vector<zr::RayHit>();
    std::vector<ZrDbSubentId> parts;
    // Only the first hit is asked about. The loop ends with the first piece that has a face there,
    // so at most one piece is named.
    for (int number = 1; !hits.empty() && parts.empty() && number <= zr::pieceCount(history()); ++number)
        if (const zr::SharedShape piece = zr::shapeOf(zr::pieceAt(history(), number)).shape;
            piece && liesOnFace(piece, hits.front().point))
            parts.emplace_back(ZrDb::kClassSubentType, number);
    // Comes after the piece, if one was found. The tables count faces from 0, parts from 1.
    if (!hits.empty())
        parts.emplace_back(ZrDb::kFaceSubentType, hits.front().face + 1);
    return parts;
}
