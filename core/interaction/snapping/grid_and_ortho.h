// Points drawn to the snap grid, and to the directions that the user allows. All are local.
#pragma once

class ZrViewport;

void snapp(double* x, double* y); // the nearest point of the grid, when it is on
// To the grid's point so many steps away, along its axes or those of the isometric plane. False: it is off.
bool stepOnGrid(double* point, int right, int up);
bool isSeenFromEdge(const ZrViewport& viewport); // the user's plane, which then is a line
bool snapgridlegacy();                           // the grid counts also between prompts for points

// Moves the point onto an axis through the base. The answer is the document's tentative point.
void orthsnap(const double* base, const double* point, bool noZAngle);
// The same from one tracking point to the next: far from the base the axis stays as it was chosen. False: no
// tracking runs.
bool orthtrack(const double* base, const double* point);
// The point's place on an axis through the base: the second is horizontal, where nobody has turned the grid.
void newtkbase(double* out, const double* base, const double* point, bool onSecondAxis);
