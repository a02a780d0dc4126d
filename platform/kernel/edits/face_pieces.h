// What becomes of the faces of a solid when it is changed.
#pragma once

#include <algorithm>

#include <BRepAlgoAPI_Defeaturing.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/journal.h"

namespace zr::kernel
{
// For each face of one solid its pieces in another; none: it is gone.
using FacePieces = std::vector<std::vector<int>>;
FacePieces unchangedPieces(const Shape& solid);
FacePieces piecesOfPieces(const FacePieces& first, const FacePieces& then);

// Whichever way round it is.
inline bool contains(const TopTools_ListOfShape& all, const TopoDS_Shape& one)
{
    return std::any_of(all.begin(), all.end(), [&](const TopoDS_Shape& each) { return each.IsSame(one); });
}

template <class Maker>
FacePieces piecesAfter(Maker& maker, const std::vector<TopoDS_Face>& before,
                       const std::vector<TopoDS_Face>& after)
{
    FacePieces all;
    for (const TopoDS_Face& face : before) {
        Journal::tell(face, maker);
        TopTools_ListOfShape now = maker.Modified(face);
        if (now.IsEmpty() && !maker.IsDeleted(face))
            now.Append(face);
        std::vector<int>& pieces = all.emplace_back();
        for (int i = 0; i < std::ssize(after); ++i)
            if (contains(now, after[static_cast<std::size_t>(i)]))
                pieces.push_back(i);
    }
    return all;
}

// Two in one plane that grow towards the gap are one to the kernel, though they don't reach each other.
FacePieces piecesAfter(BRepAlgoAPI_Defeaturing& maker, const std::vector<TopoDS_Face>& before,
                       const std::vector<TopoDS_Face>& after);
} // namespace zr::kernel
