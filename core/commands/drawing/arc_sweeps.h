// How far arcs turn, in radians.
#pragma once

#include "database/local_points.h"
#include "questions/questions.h"

// With Ctrl the rest of the circle is drawn: the arc leaves the other way. Ctrl+V pastes a point.
bool isArcTurnedOver();
double bulgeAsUserWants(double bulge);

// An angle that is more than a turn counts without the whole turns.
double withoutTurns(double sweep);
Answer askIncludedAngle(const Question& question, double& sweep, const AngleWishes& wishes); // tells that
// Counter-clockwise round the centre from the start until the end is in sight. 0: it is the centre.
double sweepTo(const LocalPoint& start, const LocalPoint& centre, const LocalPoint& end);
// Where an arc round the centre is after it has turned by so much.
LocalPoint placeAfter(const LocalPoint& start, const LocalPoint& centre, double sweep);
// What a circle turns by over a chord; a negative length means the larger part. 0: the chord is too long.
double sweepOver(double length, double radius);
