#pragma once

#include "questions/questions.h"
// Asks for points on the paper and where they are in the drawing, and lets the user choose what leads from
// one to the other. False: the tablet is as it was.
bool calibrateTablet();

// A point as the tablet counts; a UDStatus.
struct ZrGePoint2d;
Answer askTabletPoint(const Question& question, ZrGePoint2d& point, bool mayEnd = false);
