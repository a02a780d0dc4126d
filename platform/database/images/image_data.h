// What pictures keep, for those who file them in other forms.
#pragma once

#include "database/ZrDbImage.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"

namespace zr
{

struct ImageData : ZrDbImpEntity {
    void fields(Fields& f) override;

    ZrDbStub* definition = nullptr;
    ZrDbImage::Place place;
    ZrDbImage::Clip clip;
    PictureLook look;
    bool isShown = true;
    bool isInInches = false; // out of a file whose definitions aren't read yet: its sides are one inch long

    ZrGeVector3d normal() const { return place.u.crossProduct(place.v).normal(); }
    ZrGeMatrix3d toWorld() const // from 0,0 to 1,1
    {
        return ZrGeMatrix3d().setCoordSystem(place.origin, place.u, place.v, normal());
    }
    bool isClipped() const { return clip.isOn && !clip.corners.empty(); }
};
ImageData& dataOf(const ZrDbImage* image);
std::vector<std::vector<ZrGePoint3d>> outlinesOf(const ZrDbImage& image); // round what shows, and round holes
std::vector<ZrGePoint2d> allCorners(const std::vector<ZrGePoint2d>& corners); // also of a rectangle
// Where the sides of a photograph's pixels lie once its file holds them another way: see turnOfPhoto.
ZrDbImage::Place turned(const ZrDbImage::Place& place, int from, int to);

} // namespace zr
