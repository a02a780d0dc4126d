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
#include "kernel/forms/old_seams.h"

namespace zr::kernel
{
static void part(const Shape& shape, const Curves& curves, BRepAlgoAPI_Splitter& splitter)
{
    TopTools_ListOfShape bodies, tools;
    bodies.Append(bodyOf(shape));
    for (const TopoDS_Edge& edge : edgesOf(curves))
        tools.Append(edge);
    splitter.SetArguments(bodies);
    splitter.SetTools(tools);
    splitter.SetNonDestructive(true);
    splitter.Build();
    if (splitter.HasErrors() || facesOf(splitter.Shape()).size() == facesOf(bodyOf(shape)).size())
        throw Standard_DomainError("nothing is parted");
}

TopoDS_Shape imprint(const Shape& solid, const Curves& curves)
{
    BRepAlgoAPI_Splitter splitter;
    part(solid, curves, splitter);
    if (const TopExp_Explorer whole(splitter.Shape(), TopAbs_SOLID); whole.More())
        return withoutOldSeams(splitter, bodyOf(solid), whole.Current());
    TopoDS_Shell sheet;
    BRep_Builder builder;
    builder.MakeShell(sheet);
    for (const TopoDS_Face& face : facesOf(splitter.Shape()))
        builder.Add(sheet, face);
    return sheet;
}

TopoDS_Face partRound(const gp_Pnt& place, const Shape& area, const Curves& curves)
{
    constexpr double near = 1e-6;
    BRepAlgoAPI_Splitter splitter;
    part(area, curves, splitter);
    for (const TopoDS_Face& face : facesOf(splitter.Shape())) {
        Bnd_Box box;
        BRepBndLib::Add(face, box, false);
        if (!box.IsOut(place) && BRepClass_FaceClassifier(face, place, near).State() == TopAbs_IN)
            return face;
    }
    throw Standard_DomainError("the place lies on a curve");
}
} // namespace zr::kernel
