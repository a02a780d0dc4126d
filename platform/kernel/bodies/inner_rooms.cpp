/*
 * Cuts a tool out of a blank without a boolean operation where it lies wholly inside: its skin,
 * turned round, becomes a further shell of the blank's solid. A null shape means that the shortcut
 * doesn't apply. The tests run from cheap to costly, from boxes and corners to meshes, and each
 * relies on those before it having passed.
 */
#include "kernel/bodies/inner_rooms.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include <Bnd_Box.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepExtrema_ShapeProximity.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <Poly_Triangulation.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
std::vector<TopoDS_Shell> skinsOf(const TopoDS_Shape& body)
{
    std::vector<TopoDS_Shell> skins;
    for (TopExp_Explorer skin(body, TopAbs_SHELL); skin.More(); skin.Next())
        skins.push_back(TopoDS::Shell(skin.Current()));
    return skins;
}

bool isOneSolid(const TopoDS_Shape& body)
{
    TopExp_Explorer solid(body, TopAbs_SOLID);
    if (!solid.More())
        return false;
    solid.Next();
    return !solid.More();
}

Bnd_Box roomOf(const TopoDS_Shape& body)
{
    Bnd_Box room;
    BRepBndLib::Add(body, room, false);
    return room;
}

// Meshing may leave a face without triangles. The steps that follow dereference the triangulation
// of every face, so this must hold first.
bool isCutWhole(const TopoDS_Shape& body)
{
    TopLoc_Location place;
    return std::ranges::none_of(facesOf(body), [&](const TopoDS_Face& face) {
        return BRep_Tool::Triangulation(face, place).IsNull();
    });
}

// Its triangles, moved outwards.
void inflate(const TopoDS_Shape& body, double way)
{
    // Changes the faces of the body itself, so it must be given a copy. Nodes and normals share
    // the face's own coordinates, hence no transformation here. On a reversed face the normals
    // point into the body, and the sign turns them out again.
    TopLoc_Location place;
    for (const TopoDS_Face& face : facesOf(body)) {
        const Handle(Poly_Triangulation) cut = BRep_Tool::Triangulation(face, place)->Copy();
        cut->ComputeNormals();
        const double sense = face.Orientation() == TopAbs_REVERSED ? -way : way;
        for (int i = 1; i <= cut->NbNodes(); ++i)
            cut->SetNode(i, cut->Node(i).Translated(gp_Vec(cut->Normal(i)) * sense));
        BRep_Builder().UpdateFace(face, cut);
    }
}

gp_Pnt cornerOf(const TopoDS_Shape& body) // of its triangles
{
    TopLoc_Location place;
    const TopoDS_Face face = facesOf(body).front();
    return BRep_Tool::Triangulation(face, place)->Node(1).Transformed(place);
}

bool isIn(BRepClass3d_SolidClassifier& solid, const gp_Pnt& point)
{
    solid.Perform(point, 1e-7);
    return solid.State() == TopAbs_IN;
}

// Triangles lie beside the skins: there must be room for that between them. What is inflated and meets
// nothing may lie all around the outer skin, too.
bool areApart(const TopoDS_Shape& outer, const TopoDS_Shape& inner, double size)
{
    constexpr double twice = 2.5; // and a little
    // With a size of 1000, triangles may stray 1 from each skin, 2 together, and the inner ones
    // move out by 2.5. The second round takes 0.3 and 0.75, so a narrower gap may still pass.
    for (const double share : {1e-3, 3e-4}) {
        // Copied with geometry but without triangles: the callers' shapes keep theirs, and old
        // ones can't stand in for this deflection.
        const TopoDS_Shape bodies[] = {BRepBuilderAPI_Copy(outer, true, false).Shape(),
                                       BRepBuilderAPI_Copy(inner, true, false).Shape()};
        for (const TopoDS_Shape& body : bodies) {
            BRepMesh_IncrementalMesh(body, share * size, false, 0.3);
            if (!isCutWhole(body))
                return false;
        }
        inflate(bodies[1], twice * share * size);
        BRepExtrema_ShapeProximity search(bodies[0], bodies[1]);
        search.Perform();
        BRepClass3d_SolidClassifier room(outer);
        if (search.IsDone() && search.OverlapSubShapes1().IsEmpty() && isIn(room, cornerOf(bodies[1])))
            return true;
    }
    return false;
}

bool isWithin(const TopoDS_Shape& part, const TopoDS_Shape& solid)
{
    // Stops at the first corner that isn't strictly inside; one on the skin fails, too. Faces may
    // still bulge out between corners, and a part without corners passes, so this alone proves
    // nothing.
    BRepClass3d_SolidClassifier search(solid);
    TopExp_Explorer corner(part, TopAbs_VERTEX);
    while (corner.More() && isIn(search, BRep_Tool::Pnt(TopoDS::Vertex(corner.Current()))))
        corner.Next();
    return !corner.More();
}
} // namespace

TopoDS_Shape withRoomCutOut(const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
    const Bnd_Box outer = roomOf(blank), inner = roomOf(tool);
    if (outer.IsOut(inner) || !hasSplineFaces(blank) || !hasSplineFaces(tool) || !isOneSolid(blank) ||
        !isOneSolid(tool) || !isWithin(tool, blank))
        return {};
    // A tool with a hollow has two shells and is refused, as is one that swallows a skin of the
    // blank, such as an older room.
    const std::vector<TopoDS_Shell> skins = skinsOf(blank), cut = skinsOf(tool);
    if (cut.size() != 1 || !areApart(blank, tool, std::sqrt(outer.SquareExtent())) ||
        std::ranges::any_of(skins, [&](const TopoDS_Shell& skin) { return isWithin(skin, tool); }))
        return {};
    BRepBuilderAPI_MakeSolid solid(TopoDS::Solid(TopExp_Explorer(blank, TopAbs_SOLID).Current()));
    // Reversed, the skin has the material outside it and the room within.
    solid.Add(TopoDS::Shell(cut.front().Reversed()));
    return solid.Solid();
}
} // namespace zr::kernel
