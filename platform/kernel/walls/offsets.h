// Faces that are moved along their normals and meet anew.
#pragma once

#include <GeomAbs_JoinType.hxx>
#include <TopoDS_Shape.hxx>

#include "kernel/guard/guarded.h"

namespace zr::kernel
{
// Edges stay sharp. The kernel finds none between two roundings that meet without a corner's; with round ones
// it does. These are only seen where faces part, and refused there.
template <class Make> TopoDS_Shape movedApart(const Make& make)
{
    for (const GeomAbs_JoinType join : {GeomAbs_Intersection, GeomAbs_Arc})
        if (const TopoDS_Shape made = guarded([&] { return make(join); }, TopoDS_Shape()); !made.IsNull())
            return made;
    throw Standard_DomainError("no result");
}

// Bent more sharply than the distance is far, a surface comes out on the other side of its axis.
bool turnsInsideOut(const TopoDS_Shape& sheet, double distance);

// Of solids and sheets; filled: with walls between a sheet and where it is then.
TopoDS_Shape offsetShape(const TopoDS_Shape& body, double distance, double tolerance, bool isFilled);
} // namespace zr::kernel
