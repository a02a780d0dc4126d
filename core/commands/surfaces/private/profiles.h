// The outlines that a command makes solids of.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "modeler/region.h"

struct Profile {
    ZrDbObjectId source;
    std::unique_ptr<ZrDbRegion> area;
};

// Closed flat curves and regions among what the user selects. Empty: cancelled, or nothing that serves; he
// knows.
std::vector<Profile> askProfiles(unsigned question);

// One solid for each. Sources go when DELOBJ says so; what can't be made is counted and told.
void makeSolids(const std::vector<Profile>& profiles,
                const std::function<Zorv::ErrorStatus(ZrDb3dSolid& solid, const ZrDbRegion& area)>& make);
// One of all of them together.
void makeSolid(const std::vector<Profile>& profiles,
               const std::function<Zorv::ErrorStatus(ZrDb3dSolid&)>& make);
