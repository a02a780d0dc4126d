// A picture that lies in space, as a face has it.
#pragma once

#include <cstdint>
#include <memory>

#include "geometry/points.h"
#include "imaging/SharedPicture.h"

struct FacePicture {
    std::shared_ptr<const zr::SharedPicture> pixels;
    ZrGePoint3d corner;       // the upper left one, world
    ZrGeVector3d right, down; // its edges from there
    zr::PictureGround ground = {};
    double strength = 1; // below it the picture is paler, towards the background

    // 0xAARRGGBB of a place on it; `size` is that of a pixel there.
    std::uint32_t colourAt(const ZrGePoint3d& world, double size) const;
};
