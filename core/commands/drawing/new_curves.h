// What the commands that draw curves have in common.
#pragma once

#include <memory>
#include <optional>

#include "database/local_points.h"

class ZrDbEntity;
class ZrDbPoint;
class ZrString;

ZrGeVector3d planeNormal();
double planeElevation(); // of flat objects that are drawn now

// With the drawing's current properties, and polylines in the form that PLINETYPE wants. Null: nothing
// happens.
bool addToDrawing(std::unique_ptr<ZrDbEntity> entity);
bool addToDrawing(std::unique_ptr<ZrDbEntity> entity, const ZrDbEntity& like); // with that one's properties
// A piece of that one, or what takes its place, with all that belongs to it.
bool addHeirOf(const ZrDbEntity& whole, std::unique_ptr<ZrDbEntity> heir);

// What is closed then needs no corner of its own for its end: machines would stop twice in one place.
template <class Point> bool endsWhereItBegan(std::size_t corners, const Point& first, const Point& last)
{
    return corners > 2 && first == last;
}

struct PlaneArc {
    LocalPoint centre;
    double radius = 0;
    double start = 0, end = 0; // counter-clockwise
};

std::optional<PlaneArc> arcThrough(const LocalPoint& a, const LocalPoint& b, const LocalPoint& c);
// From point to point, leaving the first one in that direction.
std::optional<PlaneArc> arcAlong(const LocalPoint& from, double direction, const LocalPoint& to);
double angleOf(const LocalVector& direction); // from the X axis of flat objects
double angleOf(const ZrGeVector3d& direction);
LocalVector directionAt(double angle); // one unit long
double inOneTurn(double angle);        // from 0 on, as fields and programs are to read it
double angleInPlane(double angle);     // from the user's X axis; the answer counts as angles of entities do
double angleFromPlane(double angle);   // the other way
double angleFromBase(double angle);    // from the drawing's base angle; the answer is as that of angleInPlane

std::unique_ptr<ZrDbPoint> pointAt(const ZrGePoint3d& place); // in the world; its mark lies as the user draws
void drawPoints();
void drawCircle();
std::unique_ptr<ZrDbEntity> askTouchingCircle(double usualRadius); // two curves. Null: there is none
ZrDbObjectId drawHatchedCircle(); // a hatch as the settings want it, in place of a circle. Null: none
void drawArc();
void drawPolyline();        // Enter at its first point: from the last line or arc on
ZrDbObjectId drawOutline(); // the same, without width. Null: the user wants none
void drawSolids();
void draw3dFaces();
void drawShape();
void loadShapes();
