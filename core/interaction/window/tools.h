// Tools that applications run in the current view, such as turning a solid.
#pragma once

class CTool;

void EngageTool(CTool* tool); // until it is done; meanwhile nothing is typed at the pointer
bool OrbitInProgress(CTool*& tool);
void zrediSetOrbitInProgressFlag(bool runs);
