// Asks for input while an entity shows what would come of it.
#pragma once

#include <functional>
#include <memory>

#include "geometry/points.h"

class ZrDbEntity;

// `ask` reads one input and answers a drag status; `make` builds the entity from what was read so far, null
// when nothing comes of it.
int askWithPreview(const std::function<int()>& ask, const std::function<std::unique_ptr<ZrDbEntity>()>& make);
// The same for an entity that only follows the point that `ask` reads (local): it is drawn once, however much
// there is to draw.
int askWithMovedPreview(const std::function<int()>& ask,
                        const std::function<std::unique_ptr<ZrDbEntity>()>& make, const ZrGePoint3d& place);
