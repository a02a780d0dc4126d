// What the commands that make solids have in common. Points and directions are local
// (database/coordinates.h).
#pragma once

#include "drawing/new_curves.h"

class ZrDb3dSolid;

// Sizes of the solid that was made last, in whichever drawing: the next one offers them. 0: there was none.
struct LastSolid {
    double radius = 0, tubeRadius = 0, topRadius = 0;
    double height = 0; // below 0: downwards
    double length = 0, width = 0;
    int sides = 4;
    bool reachesCorners = false; // the radius of a pyramid; else the middles of its edges
};
LastSolid& lastSolid();

ZrGeVector3d userXAxis();
ZrGeVector3d levelAcross(const ZrGeVector3d& axis); // a unit vector square to it

// Shapes are made round the origin, along Z.
struct SolidPlace {
    ZrGePoint3d centre;
    ZrGeVector3d xAxis = userXAxis(); // square to the other one
    ZrGeVector3d axis = ZrGeVector3d::kZAxis;
};
using SolidShape = std::function<Zorv::ErrorStatus(ZrDb3dSolid&)>;
std::unique_ptr<ZrDbEntity> solidAt(const SolidPlace& place, const SolidShape& shape); // null: there is none
bool addSolid(const SolidPlace& place, const SolidShape& shape); // false: the user reads why

bool isSize(double size);      // far enough from 0 to be one
double shownSize(double size); // of a solid that is dragged before it has one

struct SizeQuestion {
    unsigned text;   // without its colon
    double last = 0; // for Enter
    ReachWishes wishes = {};
};
struct GivenSize {
    double value = 0;
    enum Source { Typed, Pointed, Last } source = Typed;
    ZrGeVector3d way; // to where the pointer was
};
bool turnsWithPointer(); // the solid; scripts of old draw along the user's axes, unless a point says
                         // otherwise

// Each answers a UDStatus or the number of a keyword. The solid is shown meanwhile.
int askSize(const SizeQuestion& question, GivenSize& size, const ZrGePoint3d& from, const CurveMaker& make);
int askDiameter(unsigned text, double lastRadius, GivenSize& radius, const ZrGePoint3d& from,
                const CurveMaker& make);
int askBetweenPoints(double& size, const CurveMaker& make); // never 0
