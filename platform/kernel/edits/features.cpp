#include "kernel/edits/features.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include <BRepAlgoAPI_Cut.hxx>

#include "kernel/edits/face_removal.h"
#include "kernel/edits/followed_faces.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
// Without the skin of a pipe the kernel leaves what the bore encloses: that is no part of the pipe.
bool isWithin(const TopoDS_Shape& smaller, const TopoDS_Shape& larger, const TopoDS_Shape& difference)
{
    constexpr double little = 0.01;
    const double own = roughVolumeOf(smaller),
                 missing = roughVolumeOf(larger) - roughVolumeOf(difference); // of the larger one
    return std::fabs(missing - own) < little * own;
}
} // namespace

Feature featureOf(const SharedShape& solid, const std::vector<int>& faces)
{
    const std::vector<TopoDS_Face> all = facesOf(bodyOf(*solid));
    if (faces.size() == 1 && isFlat(all.at(static_cast<std::size_t>(
                                 faces.front())))) // it belongs to no hole, and nothing stands out
        throw Refusal(Zorv::eFacesMiss);
    Feature feature;
    feature.plain = closedOver(solid, faces);
    const TopoDS_Shape& plain = bodyOf(*feature.plain.shape);
    feature.isHole = roughVolumeOf(plain) > roughVolumeOf(bodyOf(*solid));
    const TopoDS_Shape &larger = feature.isHole ? plain : bodyOf(*solid),
                       &smaller = feature.isHole ? bodyOf(*solid) : plain;
    BRepAlgoAPI_Cut difference(larger, smaller);
    if (difference.HasErrors() || !isWithin(smaller, larger, difference.Shape()))
        throw Refusal(Zorv::eFacesMiss);
    feature.body = soundSolid(difference.Shape());
    const FacePieces pieces = piecesAfter(difference, all, facesOf(difference.Shape()));
    for (const int face : faces)
        std::ranges::copy(pieces.at(static_cast<std::size_t>(face)), std::back_inserter(feature.faces));
    return feature;
}
} // namespace zr::kernel
