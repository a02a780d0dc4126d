// How viewports show what is dragged away from them.
#pragma once

bool has2dViewport(); // some visible viewport shows plain lines
bool has3dViewport(); // some visible viewport shows surfaces
