// Crossings of lines and circles in the plane, and of lines and planes in space. Points found stand in
// ix, iy and in x2, y2 of classicGeometryValues until the next call.
#pragma once

#include "geometry/classic_transforms.h"
#include "geometry/edge_records.h"

struct CircleEquation { // centre and radius
    double x, y, radius;
};

// Equations
bool flineq(lineq& line, In3 p, In3 q); // false when the points are equal
void flineq2(lineq& line, In3 p, In3 q);
void fcirceq(CircleEquation& circle, const int_ent* edge);
void fcirceq2(CircleEquation& circle, In3 centre, double radius);

// How many points there are; two within the tolerance count as one.
int intline(const lineq& first, const lineq& second);
int intconic(const lineq& line, const CircleEquation& circle);
int intcirc(const int_ent* first, const int_ent* second);
int arcint(int count, double cx, double cy, double start, double end,
           double radius); // keeps those on the arc

// Places on edges
bool onarc(double angle, double start, double end, double radius);
bool onseg(double x, double y, const int_ent* line); // the point is known to be on the endless line
void lnear(Out3 out, In3 a, In3 b, In3 p, bool clamp);

// Remembers where along a line a point lies, and tells the height there.
bool setup_intz(const int_ent* line, double x, double y);
double intz(double z1, double z2);

// In space
int int3dline(const double (*points)[3], bool onBoth, Out3 out); // lines p0 p1 and p2 p3
bool gcs3p(In3 p1, In3 p2, In3 p3, Out3 circle);                 // centre x, y and radius; false when in line
void napln(double (&plane)[4], In3 point, In3 normal);
bool hapln(double (&plane)[4], In3 p1, In3 p2, In3 p3);
bool lpint(Out3 out, In3 point, In3 direction, const double (&plane)[4]);

// The four places at distance r from two lines, and of a line's two parallels with a circle about the origin.
int gpi2l(double (&out)[4][2], const lineq& first, const lineq& second, double r);
int g2pilc(double (&out)[4][2], const lineq& line, double r, double radius);

// Tolerances that grow with the coordinates.
struct ZrDistTol {
    static double findMaxCoord(In3 p, In3 q); // at least 1
    static double adjustedTol(double maxCoordinate);
    static bool isEqualCoord(double a, double b, double maxCoordinate);
    static bool isEqualPoint2d(In3 a, In3 b);
    static bool isEqualPoint3d(In3 a, In3 b);
};
