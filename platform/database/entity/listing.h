// Lines of a listing, in the drawing's units and the user's coordinates: "   Radius: 2.5".
#pragma once

#include "runtime/ZrString.h"

struct ZrGePoint3d;
struct ZrGeVector3d;

namespace zr
{

void listText(unsigned label, const wchar_t* text);
void listCount(unsigned label, int count);
void listDistance(unsigned label, double distance);
void listDirection(unsigned label, double angle, const ZrGeVector3d& normal); // from the base angle
void listArea(double area);
void listAngle(unsigned label, double radians);
void listPoint(unsigned label, const ZrGePoint3d& point);

} // namespace zr
