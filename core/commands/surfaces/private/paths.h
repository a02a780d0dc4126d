// Curves that solids are drawn along.
#pragma once

#include <memory>

#include "geometry/curves3d.h"
#include "runtime/ZrDbObjectId.h"

std::unique_ptr<ZrGeCurve3d> pathAlong(ZrDbObjectId curve); // in the world; null: it is no curve that ends
