// A picture of faces and lines in space, painted at once: for views that move, and for small samples.
#pragma once

#include <vector>

#include "regeneration/depth_picture.h"
#include "spaceviews/SpaceLines.h"

struct SeenWindow;
struct ShownFaces;

// The background shows where nothing is. Null: there are no faces.
FacePixels pictureOf(const ShownFaces* faces, const std::vector<SpaceLine>& lines, const SeenWindow& seen,
                     int width, int height);
