// Several bodies, sheets or faces as one body.
#pragma once

#include <BRep_Builder.hxx>
#include <TopoDS_Compound.hxx>

namespace zr::kernel
{
template <class Shapes> TopoDS_Shape together(const Shapes& shapes) // one alone stays what it is
{
    if (shapes.size() == 1)
        return shapes.front();
    const BRep_Builder builder;
    TopoDS_Compound all;
    builder.MakeCompound(all);
    for (const TopoDS_Shape& shape : shapes)
        builder.Add(all, shape);
    return all;
}
} // namespace zr::kernel
