// What the commands that make solids have in common.
#pragma once

#include "questions/questions.h"

class ZrDb3dSolid;
class ZrDbSubDMesh;

// Sizes of the solid that was made last, in whichever drawing: the next one offers them. 0: there was none.
struct LastSolid {
    double radius = 0, tubeRadius = 0, topRadius = 0;
    double height = 0; // below 0: downwards
    double length = 0, width = 0;
    int sides = 4;
    bool reachesCorners = false; // the radius of a pyramid; else the middles of its edges
};
LastSolid& lastSolid();

LocalVector userXAxis();
LocalVector levelAcross(const LocalVector& axis); // a unit vector square to it

// Shapes are made round the origin, along Z.
struct SolidPlace {
    LocalPoint centre;
    LocalVector xAxis = userXAxis(); // square to the other one
    LocalVector axis = localUp;
};
using SolidShape = std::function<Zorv::ErrorStatus(ZrDb3dSolid&)>;
std::unique_ptr<ZrDbEntity> solidAt(const SolidPlace& place, const SolidShape& shape); // null: there is none
bool addSolid(const SolidPlace& place, const SolidShape& shape); // false: the user reads why

// The same as a mesh, which modules ask for. Its shape reaches from -1 to 1 before the matrix is applied.
enum class Made { Solid, Mesh };
using MeshShape = std::function<Zorv::ErrorStatus(ZrDbSubDMesh&, const ZrGeMatrix3d& place)>;
ZrGeMatrix3d matrixOf(const SolidPlace& place);
std::unique_ptr<ZrDbEntity> meshAt(const SolidPlace& place, const ZrGeScale3d& halfSizes,
                                   const MeshShape& shape);     // null: there is none
int meshDivisions(const wchar_t* variable, int ofPrograms = 1); // scripts and programs don't depend on it

bool isSize(double size);      // far enough from 0 to be one
double shownSize(double size); // of a solid that is dragged before it has one

struct SizeQuestion {
    Question question; // without its colon
    double last = 0;   // for Enter
    bool notZero = true;
    bool notNegative = true;
    LengthLies lies = LengthLies::InPlane;
    bool leavesPlane = false;  // tracking leads up and down, too
    bool hasDirection = false; // it turns the solid, and can be typed beside the pointer
    LengthSpan span = {};
    // What a way from there means, where that isn't its length. The box at the pointer shows it, too.
    std::function<double(const LocalVector& way)> meant = {};
};
struct GivenSize {
    double value = 0;
    enum Source { Typed, Pointed, Last } source = Typed;
    LocalVector way; // to where the pointer was
};
bool turnsWithPointer(); // the solid; scripts of old draw along the user's axes, unless a point says
                         // otherwise

// The solid is shown meanwhile.
Answer askSize(const SizeQuestion& question, GivenSize& size, const LocalPoint& from, const CurveMaker& make);
// `question.last` is a radius, too.
Answer askDiameter(SizeQuestion question, GivenSize& radius, const LocalPoint& from, const CurveMaker& make);
Answer askBetweenPoints(double& size, const CurveMaker& make); // never 0
