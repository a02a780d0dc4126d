/*
 * Joins faces across chosen edges: edges that don't part two different faces along a seam are
 * marked to stay, the unifier does the rest, and the journal is told what became of the parts.
 * Without such a seam, or if the outcome isn't sound, the body comes back unchanged.
 */
#include "kernel/forms/old_seams.h"

#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/forms/journal.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"

namespace zr::kernel
{
TopoDS_Shape mergedAcross(const TopTools_MapOfShape& seams, const TopoDS_Shape& body)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    ShapeUpgrade_UnifySameDomain merging(body, false, true, false);
    bool parts = false;
    for (int i = 1; i <= facesOfEdge.Extent(); ++i) {
        const TopTools_ListOfShape& faces = facesOfEdge(i);
        // A closed face may be listed twice at its own seam, so two entries aren't enough.
        const bool isSeam = seams.Contains(facesOfEdge.FindKey(i)) && faces.Extent() == 2 &&
                            !faces.First().IsSame(faces.Last());
        parts |= isSeam;
        if (!isSeam)
            merging.KeepShape(facesOfEdge.FindKey(i));
    }
    if (!parts)
        return body;
    const auto merge = [&] {
        merging.Build();
        Journal::tell(body, *merging.History());
        return isSound(merging.Shape()) ? merging.Shape() : body;
    };
    return guarded(merge, body);
}
} // namespace zr::kernel
