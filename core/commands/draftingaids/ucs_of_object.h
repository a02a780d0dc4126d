// The coordinate system that an object suggests: it lies in its plane and along it.
#pragma once

#include <optional>

#include "database/ZrDbUcsPlane.h"

class ZrDbEntity;

// `pick`, in the world, is the place where the user has clicked it: the nearer end becomes the origin.
// Nothing: the object isn't flat.
std::optional<ZrDbUcsPlane> ucsOfObject(const ZrDbEntity& object, const std::optional<ZrGePoint3d>& pick);
