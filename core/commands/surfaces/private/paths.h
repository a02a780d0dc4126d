// Curves that solids are drawn along.
#pragma once

#include <memory>

#include "geometry/curves3d.h"
#include "surfaces/profiles.h"

struct EntityPick;

// In the world, from the end that is nearer to the click. Null: it is no curve that ends, or one of the
// profiles; the user knows.
std::unique_ptr<ZrGeCurve3d> pathFrom(const EntityPick& pick, const std::vector<Profile>& profiles);
std::unique_ptr<ZrGeCurve3d> askPath(unsigned question,
                                     const std::vector<Profile>& profiles); // null: cancelled
