// Roundings stand on two faces and follow these: before one of them changes they are taken off, and
// afterwards they are made again.
#pragma once

#include <functional>

#include "kernel/edits/face_pieces.h"

namespace zr::kernel
{
struct Rounding {
    int face = 0;
    double radius = 0;
    std::vector<int>
        supports; // the faces that it leads into each other; of a corner the roundings that meet there
    std::vector<int> ends; // the roundings that it meets there
    bool isCorner = false;
    bool isInner = false; // it fills the corner between its supports
    ZrGePoint3d sharp;    // about where its supports would meet without it
};
std::vector<Rounding> roundingsOf(const Shape& solid);
// Those first, then the ones that go on from them smoothly.
std::vector<int> edgesRoundedWith(const Shape& solid, const std::vector<int>& edges);

// The roundings into which the edges run are made anew with them: over the end of another one there is only
// room for a smaller radius.
SharedShape roundedWithOthers(const SharedShape& solid, const std::vector<EdgeRadius>& edges);

struct ChangedSolid {
    SharedShape shape;
    FacePieces pieces; // of the faces before
};

// Gets the solid without the roundings that stand on the faces, and the numbers that these have there.
using BareChange = std::function<ChangedSolid(const SharedShape& bare, const std::vector<int>& faces)>;
using NewRadius = std::function<double(const Rounding& rounding)>; // 0: it isn't made again
SharedShape changedUnderRoundings(const SharedShape& solid, const std::vector<int>& faces,
                                  const BareChange& change, const NewRadius& newRadius = {});
// Instead of the radii that they had. Others that meet them are made again, too.
SharedShape withRadii(const SharedShape& solid, const std::vector<int>& roundings,
                      const NewRadius& newRadius);

// Others that meet them are made again.
SharedShape withoutRoundings(const SharedShape& solid, const std::vector<int>& roundings);
} // namespace zr::kernel
