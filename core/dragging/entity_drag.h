// Asks for input while an entity shows what would come of it.
#pragma once

#include <functional>
#include <memory>

class ZrDbEntity;

// `ask` reads one input and answers a drag status; `make` builds the entity from what was read so far, null
// when nothing comes of it.
int askWithPreview(const std::function<int()>& ask, const std::function<std::unique_ptr<ZrDbEntity>()>& make);
