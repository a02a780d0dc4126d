// How large something is in a viewport, by all that it draws: in a slanting view the box round an object has
// empty corners.
#pragma once

#include <optional>

#include "viewports/view_scale.h"

class ZrDbEntity;
class ZrViewport;

std::optional<DisplayRect> drawnBoxOf(ZrDbEntity& entity,
                                      ZrViewport& viewport); // nothing: none of it is seen
