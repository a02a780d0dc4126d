// What objects of modules look like, for programs that lack the module. The drawing keeps it when it is
// saved.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "geometry/points.h"
#include "gi/colour.h"

class ZrDbDatabase;

struct ZrDbKeptStroke {
    ZrCmEntityColor colour; // as the object had it
    bool isFilled = false;
    std::vector<ZrGePoint3d> points;
};
using ZrDbKeptPicture = std::vector<ZrDbKeptStroke>;
using ZrDbKeptPictures = std::map<std::uint64_t, ZrDbKeptPicture>; // by handle

void zrdbKeepPictures(ZrDbDatabase& drawing, const ZrDbKeptPictures& pictures); // in place of those before
const ZrDbKeptPictures& zrdbKeptPictures(const ZrDbDatabase& drawing);
