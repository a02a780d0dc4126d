/*
 * Joins a blank with a tool, or cuts the tool from it, and tells for the faces of the blank which
 * faces of the result came of them. Both bodies go through TurnedSeams first, so faces are looked
 * up in its bodies and not in those handed in. The result has to pass the soundness check and then
 * be a solid of positive volume, else a Refusal is thrown.
 */
#include "kernel/edits/followed_faces.h"

#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <TopoDS.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/forms/turned_seams.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
template <class Operation>
ChangedSolid combinedBy(const SharedShape& blank, const TopoDS_Shape& tool, int face,
                        const TopoDS_Shape& itsNewPlace)
{
    const TurnedSeams first(bodyOf(*blank)), second(tool);
    Operation operation;
    TopTools_ListOfShape blanks, tools;
    blanks.Append(first.body());
    tools.Append(second.body());
    operation.SetArguments(blanks);
    operation.SetTools(tools);
    operation.SetNonDestructive(true);
    operation.Build();
    if (operation.HasErrors())
        throw Refusal(Zorv::eNoSuchShape);
    operation.SimplifyResult(true, true, 1e-6);
    const SharedShape shape = soundSolid(operation.Shape());
    std::vector<TopoDS_Face> before = facesOf(first.body());
    // With -1 the list stays as it is. Otherwise the tool's face takes the slot of the blank's, so
    // piecesAfter follows that one under the old index: with face 2, entry 2 tells what became of
    // itsNewPlace.
    if (face >= 0) {
        TopoDS_Face& own = before[static_cast<std::size_t>(face)];
        Journal::replace(own, second.now(itsNewPlace));
        own = TopoDS::Face(second.now(itsNewPlace));
    }
    return {shape, piecesAfter(operation, before, facesOf(operation.Shape()))};
}
} // namespace

SharedShape solidOf(const TopoDS_Shape& soundBody)
{
    const ShapeResult result = shapeOf(soundBody);
    // A body turned inside out has a negative volume, so it is refused here, too.
    if (!result.shape || !result.shape->isSolid() || roughVolumeOf(soundBody) <= 0)
        throw Refusal(Zorv::eNoSuchShape);
    return result.shape;
}

SharedShape soundSolid(const TopoDS_Shape& body)
{
    if (!isSound(body))
        throw Refusal(Zorv::eNoSuchShape);
    return solidOf(body);
}

ChangedSolid combinedWithTool(Combination how, const SharedShape& blank, const TopoDS_Shape& tool, int face,
                              const TopoDS_Shape& itsNewPlace)
{
    return how == Combination::Unite ? combinedBy<BRepAlgoAPI_Fuse>(blank, tool, face, itsNewPlace)
                                     : combinedBy<BRepAlgoAPI_Cut>(blank, tool, face, itsNewPlace);
}
} // namespace zr::kernel
