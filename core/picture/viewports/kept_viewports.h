// What is drawn of a space that the user leaves stays, out of sight, and is there at once when he comes back.
// With LAYOUTREGENCTL 0 nothing stays; with 1 the model, and the layout that the user went to it from; with 2
// also what other layouts show of the model.
#pragma once

#include <functional>
#include <vector>

#include "base/forward.h"
#include "runtime/ZrDbObjectId.h"

// Closes the viewports of the space that was seen. `open` opens those of the current one. Answers which of
// them show nothing yet.
std::vector<ZrViewport*> changeDrawnSpace(ZrDbObjectId before, const std::function<void()>& open);

// While it lives the drawing goes from one space to another: regenerations leave what is kept.
class SpaceChangeScope
{
public:
    SpaceChangeScope();
    ~SpaceChangeScope();
    SpaceChangeScope(const SpaceChangeScope&) = delete;
    SpaceChangeScope& operator=(const SpaceChangeScope&) = delete;
};
bool spaceIsChanging();

bool hasKeptViewports();
void forgetKeptViewports(); // what they show no longer counts

// These have changed: what is kept follows when it is seen again.
void noteForKeptViewports(const std::vector<ZrDbStub*>& entities);
