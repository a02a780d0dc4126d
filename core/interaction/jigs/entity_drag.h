// Asks for input while an entity shows what would come of it.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "geometry/matrices.h"

class ZrDbEntity;

// `ask` reads one input and answers a drag status; `make` builds the entity from what was read so far, null
// when nothing comes of it.
int askWithPreview(const std::function<int()>& ask, const std::function<std::unique_ptr<ZrDbEntity>()>& make);
// The same for an entity that keeps its shape: it is drawn once, however much there is to draw, and follows.
// `place` says where it lies by now (world), nothing while it can't be shown.
int askWithMovedPreview(const std::function<int()>& ask,
                        const std::function<std::unique_ptr<ZrDbEntity>()>& make,
                        const std::function<std::optional<ZrGeMatrix3d>()>& place);
