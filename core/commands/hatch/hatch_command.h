// The commands that hatch.
#pragma once

void hatchCommand(); // asks for the pattern, then for objects
void fhatch();       // asks for points inside of areas; all else is an option

class ZrDbObjectId;
void followBoundaryLater(ZrDbObjectId hatch); // when the command has ended
