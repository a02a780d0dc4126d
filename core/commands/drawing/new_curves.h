// What the commands that draw curves have in common. Points are local: in the plane that the user draws in.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "base/codes.h"
#include "database/coordinates.h"

class ZrDbEntity;
class ZrDbPoint;
class ZrString;

ZrGeVector3d planeNormal();
double planeElevation(); // of flat objects that are drawn now

using CurveMaker = std::function<std::unique_ptr<ZrDbEntity>()>;

// Each answers a UDStatus. The curve is shown meanwhile, as it would be with the pointer's place, and with it
// the size that is asked for, if the user wants to see sizes.
enum class PointSizes {
    All,
    Angle,          // from the other point: where only the direction counts, no length
    SidesToCorner,  // of a rectangle
    SidesFromCentre //
};
int askPoint(const ZrString& question, ZrGePoint3d& point, const wchar_t* keywords = nullptr,
             const CurveMaker& make = {}, const ZrGePoint3d* from = nullptr,
             PointSizes sizes = PointSizes::All);
// The first one of a command: over a face the user's system lies down on it, and all local points with it.
int askFirstPoint(const ZrString& question, ZrGePoint3d& point, const wchar_t* keywords = nullptr);
// Asks again while the point lies where the other one does, as seen in the user's plane.
int askOtherPoint(const ZrString& question, ZrGePoint3d& point, const ZrGePoint3d& from,
                  const wchar_t* keywords = nullptr, const CurveMaker& make = {});
std::optional<ZrGeVector3d> askDirectionByPoints(); // from point to point, in the world; none: cancelled
enum class Signed { No, Yes };                      // whether it may be below 0
// Where the length stands, when the pointer is at a point. World coordinates.
using LengthSpan = std::function<std::pair<ZrGePoint3d, ZrGePoint3d>(const ZrGePoint3d& point)>;
int askDistance(const ZrString& question, double& distance, const wchar_t* keywords, const CurveMaker& make,
                const ZrGePoint3d& from, Signed mayBeNegative = Signed::No, const LengthSpan& span = {});

// How far, and in which direction if a point says so; typed ones have none.
struct ReachWishes {
    const wchar_t* keywords = nullptr;
    unsigned control = InputControl::NotZero | InputControl::NotNegative;
    bool leavesPlane = false; // tracking leads up and down, too
    LengthSpan span = {};
};
int askReach(const ZrString& question, double& distance, ZrGeVector3d& way, const CurveMaker& make,
             const ZrGePoint3d& from, const ReachWishes& wishes = {});

// Radians from the user's X axis, as it is typed, or the direction to a point. Typed ones count from the base
// angle of the drawing, and in its direction, when it is a direction that is asked for.
enum class AngleKind { Included, Direction };
int askAngle(const ZrString& question, double& angle, AngleKind kind, const ZrGePoint3d& from,
             const CurveMaker& make, unsigned control = 0, // InputControl
             const wchar_t* keywords = nullptr);

// With the drawing's current properties, and polylines in the form that PLINETYPE wants. Null: nothing
// happens.
bool addToDrawing(std::unique_ptr<ZrDbEntity> entity);
bool addToDrawing(std::unique_ptr<ZrDbEntity> entity, const ZrDbEntity& like); // with that one's properties

struct PlaneArc {
    ZrGePoint3d centre;
    double radius = 0;
    double start = 0, end = 0; // counter-clockwise
};

std::optional<PlaneArc> arcThrough(const ZrGePoint3d& a, const ZrGePoint3d& b, const ZrGePoint3d& c);
// From point to point, leaving the first one in that direction.
std::optional<PlaneArc> arcAlong(const ZrGePoint3d& from, double direction, const ZrGePoint3d& to);
double angleOf(const ZrGeVector3d& direction);
double angleInPlane(double angle);   // from the user's X axis; the answer counts as angles of entities do
double angleFromPlane(double angle); // the other way

std::unique_ptr<ZrDbPoint> pointAt(const ZrGePoint3d& place); // in the world; its mark lies as the user draws
void drawPoints();
void drawCircle();
std::unique_ptr<ZrDbEntity> askTouchingCircle(double usualRadius); // two curves. Null: there is none
ZrDbObjectId drawHatchedCircle(); // a hatch as the settings want it, in place of a circle. Null: none
void drawArc();
void drawPolyline(); // Enter at its first point: from the last line or arc on
void drawOutline();  // the same, but Enter means that there is none
void drawSolids();
void draw3dFaces();
void drawShape();
void loadShapes();
