// Lists of viewports that many objects remember, as grips and previews do: equal ones are kept once.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"

using SharedViewports = std::shared_ptr<std::vector<ZrViewport*>>;

SharedViewports get_shared_viewports(const std::vector<ZrViewport*>& viewports); // in any order
void clear_shared_viewports();                                                   // before viewports go
