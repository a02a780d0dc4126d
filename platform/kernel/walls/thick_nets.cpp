/*
 * Moves or thickens a sheet of flat pieces with straight edges as a mesh, so that no surfaces have
 * to be offset and cut with each other. netOf reads an outline from each face and joins them into
 * a net, movedCorners gives each shared corner one new place, and facetted makes a kernel shape of
 * the result. One place can't suit all pieces round a corner exactly, so small misses are allowed
 * and larger ones throw.
 */
#include "kernel/walls/thick_nets.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <limits>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/bodies/meshes.h"

namespace zr::kernel
{
namespace
{
using Outline = std::vector<ZrGePoint3d>;

Outline cornersOf(const TopoDS_Face& face)
{
    const BRepAdaptor_Surface surface(face);
    TopExp_Explorer wire(face, TopAbs_WIRE);
    // If there is more after one step, the face has a second wire and thus a hole, which a single
    // outline can't hold.
    wire.Next();
    if (surface.GetType() != GeomAbs_Plane || wire.More())
        throw Standard_DomainError("bent, or with a hole");
    Outline corners;
    for (BRepTools_WireExplorer edge(BRepTools::OuterWire(face), face); edge.More(); edge.Next()) {
        if (BRepAdaptor_Curve(edge.Current()).GetType() != GeomAbs_Line)
            throw Standard_DomainError("with round edges");
        const gp_Pnt corner = BRep_Tool::Pnt(edge.CurrentVertex());
        corners.emplace_back(corner.X(), corner.Y(), corner.Z());
    }
    ZrGeVector3d around;
    // Summed over the whole outline, the products give its direction even if it has corners that
    // turn inwards; one corner alone could mislead.
    for (std::size_t i = 2; i < corners.size(); ++i)
        around += (corners[i - 1] - corners[0]).crossProduct(corners[i] - corners[0]);
    // A left-handed plane and a reversed face each turn the outside round, and together they
    // cancel out. The corners then run anticlockwise as seen from outside, on which outwardsOf
    // relies.
    gp_Dir outwards = surface.Plane().Axis().Direction();
    if (!surface.Plane().Direct())
        outwards.Reverse();
    if (face.Orientation() == TopAbs_REVERSED)
        outwards.Reverse();
    if (around.dotProduct({outwards.X(), outwards.Y(), outwards.Z()}) < 0)
        std::ranges::reverse(corners);
    return corners;
}

// As long as the piece is large.
ZrGeVector3d outwardsOf(const MeshTables& tables, int face)
{
    const std::span<const int> corners = tables.face(face);
    const auto from = [&](int corner) {
        return tables.points[static_cast<std::size_t>(corner)] -
               tables.points[static_cast<std::size_t>(corners[0])];
    };
    ZrGeVector3d outwards;
    // A square with sides of 1 gives a length of 2, twice its area. Only ratios of these lengths
    // are used, so the factor drops out.
    for (std::size_t i = 2; i < corners.size(); ++i)
        outwards += from(corners[i - 1]).crossProduct(from(corners[i]));
    return outwards;
}

// Where each corner goes. Slivers, which stand steeply at the border of surveyed land, have no say.
std::vector<ZrGePoint3d> movedCorners(const MeshTables& tables, double thickness)
{
    constexpr double allowed = 0.05; // of the thickness
    constexpr double sliver = 0.05;  // of all pieces round the corner
    struct Way {
        ZrGeVector3d direction;
        double area = 0;
        double least = std::numeric_limits<double>::max(), most = 0; // how far from its pieces it leads
    };
    std::vector<Way> ways(tables.points.size());
    const auto atEachCorner = [&](const auto& visit) {
        for (int face = 0; face < tables.faceCount(); ++face)
            for (const int corner : tables.face(face))
                visit(ways[static_cast<std::size_t>(corner)], outwardsOf(tables, face));
    };
    // The order matters: large pieces pull the direction most, then it gets length 1, and only
    // then is its cosine to each piece worth measuring.
    atEachCorner([](Way& way, const ZrGeVector3d& outwards) {
        way.direction += outwards;
        way.area += outwards.length();
    });
    for (Way& way : ways)
        way.direction.normalize();
    atEachCorner([](Way& way, const ZrGeVector3d& outwards) {
        if (outwards.length() < sliver * way.area)
            return;
        const double far = way.direction.dotProduct(outwards.normal());
        way.least = std::min(way.least, far);
        way.most = std::max(way.most, far);
    });
    std::vector<ZrGePoint3d> moved;
    for (std::size_t i = 0; i < ways.size(); ++i) {
        const Way& way = ways[i];
        // With cosines of 0.98 and 1 the difference 0.02 is below 0.05 * 1.98 = 0.099. With 0.9
        // and 1 it is 0.1, not below 0.095, and that throws.
        if (!(way.most - way.least < allowed * (way.most + way.least)))
            throw Standard_DomainError("too sharp a bend");
        // Dividing by the mean of both spreads the miss evenly: for a thickness of 10 and cosines
        // of 0.98 and 1 the corner goes 10.1, and the pieces get 9.9 and 10.1.
        moved.push_back(tables.points[i] + way.direction * (2 * thickness / (way.least + way.most)));
    }
    return moved;
}

SharedMesh netOf(const TopoDS_Shape& sheet)
{
    std::vector<Outline> pieces;
    for (TopExp_Explorer face(sheet, TopAbs_FACE); face.More(); face.Next())
        pieces.push_back(cornersOf(TopoDS::Face(face.Current())));
    if (SharedMesh net = joinedMesh(pieces))
        return net;
    throw Standard_DomainError("nothing is left");
}
} // namespace

bool isLargeNet(const TopoDS_Shape& sheet)
{
    constexpr std::size_t few = 50;
    return facesOf(sheet).size() > few;
}

TopoDS_Shape moveNet(const TopoDS_Shape& sheet, double distance)
{
    MeshTables moved = netOf(sheet)->tables();
    // Faces name their corners by index, so new points in the same order move them all and leave
    // their joints alone.
    moved.points = movedCorners(moved, distance);
    return facetted(*Mesh::make(std::move(moved)), false);
}

TopoDS_Shape thickenNet(const TopoDS_Shape& sheet, double thickness)
{
    const SharedMesh net = netOf(sheet);
    // Moved points follow the old ones in the same order: with 8 points, corner 3 has its partner
    // at 11.
    const int others = static_cast<int>(net->tables().points.size()); // from there on
    MeshTables body;
    body.points = net->tables().points;
    std::ranges::copy(movedCorners(net->tables(), thickness), std::back_inserter(body.points));
    for (int face = 0; face < net->tables().faceCount(); ++face) {
        const std::span<const int> corners = net->tables().face(face);
        // For a positive thickness the old pieces become the back of the body and must look the
        // other way, while the moved ones keep their direction.
        std::vector<int> here(corners.rbegin(), corners.rend()), there(corners.begin(), corners.end());
        for (int& corner : there)
            corner += others;
        body.addFace(here);
        body.addFace(there);
        const std::span<const int> edges = net->edgesOf(face);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const int start = corners[i], end = corners[(i + 1) % corners.size()];
            // Between two pieces there is no wall, as it would lie inside the body. This order of
            // corners runs against both the turned piece and the moved one, so each shared edge is
            // used once in either direction.
            if (net->edges()[static_cast<std::size_t>(edges[i])].isBorder())
                body.addFace(std::array{start, end, end + others, start + others});
        }
    }
    const SharedMesh made = Mesh::make(std::move(body));
    // A gap between skins and walls leaves the mesh open, and then it bounds no solid.
    if (!made || !made->isClosed())
        throw Standard_DomainError("the pieces don't meet");
    return facetted(*made, false);
}
} // namespace zr::kernel
