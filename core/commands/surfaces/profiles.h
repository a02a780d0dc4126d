// The outlines that a command makes solids of.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "geometry/curves3d.h"
#include "modeler/region.h"

using Line = std::vector<const ZrGeCurve3d*>; // pieces that hang together

struct Profile {
    ZrDbObjectId source;
    std::unique_ptr<ZrDbRegion> area; // null: a line, which makes a surface
    std::vector<std::unique_ptr<ZrGeCurve3d>> pieces = {};

    Line line() const;
    ZrGePoint3d middle() const; // of lines their beginning
};

// Curves and regions among what the user selects. Empty: cancelled, or nothing that serves; he knows. Where
// open ones serve, too, he chooses whether closed ones make solids or surfaces. Lines have no areas.
enum class Takes { Closed, OpenToo, Lines };
std::vector<Profile> askProfiles(unsigned question, Takes takes = Takes::Closed);

// A solid for each area, a surface for each line. Sources go when DELOBJ says so; what can't be made is
// counted and told.
using MakeSolid = std::function<Zorv::ErrorStatus(ZrDb3dSolid& solid, const ZrDbRegion& area)>;
using MakeSurface = std::function<zr::ShapeResult(zr::ShapeKernel& kernel, const Line& line)>;
void makeBodies(const std::vector<Profile>& profiles, const MakeSolid& solid, const MakeSurface& surface);
// One solid or surface of all of them together.
void makeOne(std::span<const Profile> profiles, const zr::ShapeResult& result);
