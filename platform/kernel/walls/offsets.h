// Faces that are moved along their normals and meet anew.
#pragma once

#include <GeomAbs_JoinType.hxx>
#include <TopoDS_Shape.hxx>

#include "kernel/guard/guarded.h"

namespace zr::kernel
{
// Edges stay sharp. The kernel finds none between two roundings that meet without a corner's; with round ones
// it does, and these are only seen where faces part.
template <class Make> TopoDS_Shape movedApart(const Make& make)
{
    for (const GeomAbs_JoinType join : {GeomAbs_Intersection, GeomAbs_Arc})
        if (const TopoDS_Shape made = guarded([&] { return make(join); }, TopoDS_Shape()); !made.IsNull())
            return made;
    throw Standard_DomainError("no result");
}

// The kernel takes faces for smooth that meet at up to 6 degrees, and leaves a gap between them when it moves
// them that far.
bool gapes(const TopoDS_Shape& moved, double distance);

// One that has a flaw is taken only where the other way leads nowhere. Null: there is none.
template <class Make>
TopoDS_Shape unlessFlawed(const TopoDS_Shape& moved, bool isFlawed, const Make& makeOtherwise)
{
    if (moved.IsNull())
        return makeOtherwise();
    const TopoDS_Shape other = isFlawed ? guarded(makeOtherwise, TopoDS_Shape()) : moved;
    return other.IsNull() ? moved : other;
}
template <class Make>
TopoDS_Shape withoutGaps(const TopoDS_Shape& moved, double distance, const Make& makeOtherwise)
{
    return unlessFlawed(moved, !moved.IsNull() && gapes(moved, distance), makeOtherwise);
}

// Of solids and sheets; filled: with walls between a sheet and where it is then.
TopoDS_Shape offsetShape(const TopoDS_Shape& body, double distance, double tolerance, bool isFilled);
} // namespace zr::kernel
