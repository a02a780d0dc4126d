// What the drawing covers in the current viewport.
#pragma once

#include <optional>

#include "viewports/view_scale.h"

class SSet;

// Layers that are frozen don't count. Empty: there is nothing.
std::optional<DisplayRect> extentsOfSpace();
std::optional<DisplayRect> extentsOf(const SSet& objects);
DisplayRect limitsInView();
