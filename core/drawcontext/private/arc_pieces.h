// How finely arcs are drawn.
#pragma once

// Of an arc: so many that no chord leaves it by more than the deviation.
int piecesOfArc(double sweep, double radius, double deviation);
