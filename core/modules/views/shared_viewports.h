// Sets of viewports that generate together, as bits.
#pragma once

#include "base/forward.h"
#include "viewports/shared_viewports.h"

SharedViewports all_to_viewports(); // those on the screen
SharedViewports gen_to_viewports(); // those that are being drawn
SharedViewports cur_to_viewports();
void viewports_to_gen(const SharedViewports& viewports); // they are drawn next; none: nothing changes
bool viewports_contains(const SharedViewports& viewports, const ZrViewport* viewport);
