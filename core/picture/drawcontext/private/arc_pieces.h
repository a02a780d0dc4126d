// How finely arcs are drawn.
#pragma once

inline constexpr int mostArcPieces = 600;

// Of an arc: so many that no chord leaves it by more than the deviation, as far as the limit allows.
int piecesOfArc(double sweep, double radius, double deviation, int most = mostArcPieces);
