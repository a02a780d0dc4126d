/*
 * Lays edges on a body by running the kernel's splitter over it with the edges as tools. Both
 * entry points own the splitter and pass it down to be filled, as the result and the history are
 * read from it afterwards. One then rebuilds a solid or a sheet from the parts, the other picks
 * the single face round a point. Failure is thrown, never returned as an empty shape.
 */
#include "kernel/bodies/imprints.h"

#include <Bnd_Box.hxx>
#include <BRep_Builder.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBndLib.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/forms/journal.h"
#include "kernel/forms/old_seams.h"
#include "kernel/forms/together.h"

namespace zr::kernel
{
static void part(const TopoDS_Shape& body, const TopTools_ListOfShape& edges, BRepAlgoAPI_Splitter& splitter)
{
    TopTools_ListOfShape bodies;
    bodies.Append(body);
    splitter.SetArguments(bodies);
    splitter.SetTools(edges);
    splitter.SetNonDestructive(true);
    splitter.Build();
    if (splitter.HasErrors())
        throw Standard_DomainError("the kernel can't part it");
    Journal::tell(body, splitter);
}

// The number of faces tells whether the curves did anything: a box whose 6 faces are still 6
// afterwards is refused, even if an edge now lies on one of them.
static void part(const Shape& shape, const Curves& curves, BRepAlgoAPI_Splitter& splitter)
{
    TopTools_ListOfShape edges;
    for (const TopoDS_Edge& edge : edgesOf(curves))
        edges.Append(edge);
    part(bodyOf(shape), edges, splitter);
    if (facesOf(splitter.Shape()).size() == facesOf(bodyOf(shape)).size())
        throw Standard_DomainError("nothing is parted");
}

// Solids may lie apart in one body. Sheets are one shell.
static TopoDS_Shape bodyOfParts(const TopoDS_Shape& parts)
{
    std::vector<TopoDS_Shape> solids;
    for (TopExp_Explorer solid(parts, TopAbs_SOLID); solid.More(); solid.Next())
        solids.push_back(solid.Current());
    if (!solids.empty())
        return together(solids);
    // Without a solid, the faces go into one shell as they are. The builder neither sews them nor
    // checks that they meet.
    TopoDS_Shell sheet;
    BRep_Builder builder;
    builder.MakeShell(sheet);
    for (const TopoDS_Face& face : facesOf(parts))
        builder.Add(sheet, face);
    return sheet;
}

TopoDS_Shape imprint(const Shape& solid, const Curves& curves)
{
    BRepAlgoAPI_Splitter splitter;
    part(solid, curves, splitter);
    const TopoDS_Shape parted = bodyOfParts(splitter.Shape());
    return solid.isSolid() ? withoutOldSeams(splitter, bodyOf(solid), parted) : parted;
}

TopoDS_Face partRound(const gp_Pnt& place, const Shape& area, const Curves& curves)
{
    constexpr double near = 1e-6;
    BRepAlgoAPI_Splitter splitter;
    part(area, curves, splitter);
    for (const TopoDS_Face& face : facesOf(splitter.Shape())) {
        Bnd_Box box;
        // The box is a cheap test ahead of the classifier. Only strictly inside counts, so a place
        // on an edge matches no face and ends in the throw.
        BRepBndLib::Add(face, box, false);
        if (!box.IsOut(place) && BRepClass_FaceClassifier(face, place, near).State() == TopAbs_IN)
            return face;
    }
    throw Standard_DomainError("the place lies on a curve");
}
} // namespace zr::kernel
