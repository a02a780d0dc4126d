/*
 * Draws each piece as one whole segment through mseg; pattern, scale and length change nothing.
 */
#include "regeneration/linetypes.h"

#include "regeneration/segment_output.h"

void ltseg(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrDbStub*, double)
{
    mseg(from, to);
}

void ltinit(double, ZrDbStub*, double, bool) {}

void ltdrw(const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    mseg(from, to);
}
