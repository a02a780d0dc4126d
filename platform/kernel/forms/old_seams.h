// A face that went all round comes in two, parted by its seam, when an operation cuts it open along its
// length.
#pragma once

#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// Faces that only one of these edges parts become one.
TopoDS_Shape mergedAcross(const TopTools_MapOfShape& seams, const TopoDS_Shape& body);

// The maker has made the body of what was before.
template <class Maker>
TopoDS_Shape withoutOldSeams(Maker& maker, const TopoDS_Shape& before, const TopoDS_Shape& body)
{
    TopTools_MapOfShape seams;
    for (const TopoDS_Face& face : facesOf(before))
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
            if (BRep_Tool::IsClosed(TopoDS::Edge(edge.Current()), face)) {
                seams.Add(edge.Current());
                for (const TopoDS_Shape& piece : maker.Modified(edge.Current()))
                    seams.Add(piece);
            }
    return mergedAcross(seams, body);
}
} // namespace zr::kernel
