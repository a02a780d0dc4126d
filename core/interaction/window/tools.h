// Tools that applications run in the current view, such as turning a solid.
#pragma once

class CTool;

bool OrbitInProgress(CTool*& tool);
