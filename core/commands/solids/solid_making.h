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
    const wchar_t* keywords = nullptr;
    unsigned control = InputControl::NotZero | InputControl::NotNegative;
};
struct GivenSize {
    double value = 0;
    bool isPointed = false; // by a point, else typed
    ZrGeVector3d way;       // to where the pointer was
};
// Each answers a UDStatus or the number of a keyword.
int askSize(const SizeQuestion& question, GivenSize& size, const ZrGePoint3d& from, const CurveMaker& make,
            const LengthSpan& span = {});

struct HeightQuestion {
    unsigned text;
    const wchar_t* keywords; // the first one: by two points, which is asked here
    ZrGePoint3d base;
    ZrGeVector3d axis = ZrGeVector3d::kZAxis;
    bool isCentred = false; // a point tells half of it
};
// The pointer tells the height that is seen there. It is never 0.
int askHeight(const HeightQuestion& question, double& height, const CurveMaker& make);
