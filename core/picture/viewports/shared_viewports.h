// Lists of viewports that many objects remember, as grips and previews do: equal ones are kept once.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"

using SharedViewports = std::shared_ptr<std::vector<ZrViewport*>>;

SharedViewports get_shared_viewports(const std::vector<ZrViewport*>& viewports); // in any order
SharedViewports all_to_viewports();                                              // those on the screen
SharedViewports gen_to_viewports();                                              // those that are being drawn
SharedViewports cur_to_viewports();
void viewports_to_gen(const SharedViewports& viewports); // they are drawn next; none: nothing changes
bool viewports_contains(const SharedViewports& viewports, const ZrViewport* viewport);
void clear_shared_viewports(); // before viewports go
