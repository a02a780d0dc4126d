// Objects that are selected within a hatch cut holes. Where several lie across each other these are one: an
// odd number of outlines would fill what two of them cover.
#pragma once

#include <vector>

class ZrDbHatch;
class ZrDbHatchLoop;

// Its objects cut that hole already, perhaps with others.
bool isLeftOut(const ZrDbHatchLoop& outline, const ZrDbHatch& hatch);
// The area lies within the hatch, and mostly where that is filled. Else it is a further one.
bool isIsland(const std::vector<ZrDbHatchLoop>& area, const ZrDbHatch& hatch);
void leaveOut(std::vector<ZrDbHatchLoop> island, ZrDbHatch& hatch);
