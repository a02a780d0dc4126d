// Arithmetic with points and numbers that remember how they came about.
#pragma once

#include "snapping/PacqNode.h"

PacqExpression pacqOpVsub(PacqExpression a, PacqExpression b);
PacqExpression pacqOpVmul(PacqExpression a, PacqExpression number);
PacqExpression pacqOpVdiv(PacqExpression a, PacqExpression number); // null for 0 and negative numbers
PacqExpression pacqOpNorm(PacqExpression a);                        // the X axis for a null vector
PacqExpression pacqOpCross(PacqExpression a, PacqExpression b);

PacqExpression pacqOpRadd(PacqExpression a, PacqExpression b);
PacqExpression pacqOpRsub(PacqExpression a, PacqExpression b);
PacqExpression pacqOpRmul(PacqExpression a, PacqExpression b);
PacqExpression pacqOpRdiv(PacqExpression a, PacqExpression b);
PacqExpression pacqOpPow(PacqExpression a, PacqExpression b);
PacqExpression pacqOpAbs(PacqExpression a);
PacqExpression pacqOpSin(PacqExpression a);
PacqExpression pacqOpCos(PacqExpression a);
PacqExpression pacqOpTan(PacqExpression a);
PacqExpression pacqOpAsin(PacqExpression a);
PacqExpression pacqOpAcos(PacqExpression a);
PacqExpression pacqOpAtan(PacqExpression a);

// A null point stands for the origin.
PacqExpression pacqOp2ddist(PacqExpression a, PacqExpression b);
PacqExpression pacqOp3ddist(PacqExpression a, PacqExpression b);
PacqExpression pacqOpAngle(PacqExpression a, PacqExpression b);
PacqExpression pacqOpDot(PacqExpression a, PacqExpression b);

void orpnts(double* xs, double* ys, int count, double baseX, double baseY, double angle);
