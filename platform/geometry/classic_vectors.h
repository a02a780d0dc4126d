// Plane geometry on arrays of doubles. The result comes first and may be one of the inputs.
#pragma once

#include "geometry/points.h"

// Three doubles to read, whatever the caller keeps them in.
class In3
{
public:
    In3(const double* p) : m(p) {}
    In3(const ZrGePoint3d& p) : m(p.data()) {}
    In3(const ZrGeVector3d& v) : m(v.data()) {}
    double operator[](int i) const { return m[i]; }
    operator ZrGePoint3d() const { return {m[0], m[1], m[2]}; }
    operator ZrGeVector3d() const { return {m[0], m[1], m[2]}; }

private:
    const double* m;
};

// The same for writing.
class Out3
{
public:
    Out3(double* p) : m(p) {}
    Out3(ZrGePoint3d& p) : m(p.data()) {}
    Out3(ZrGeVector3d& v) : m(v.data()) {}
    double& operator[](int i) const { return m[i]; }
    void set(double x, double y, double z) const
    {
        m[0] = x;
        m[1] = y;
        m[2] = z;
    }
    void set(const ZrGeVector3d& v) const { set(v.x, v.y, v.z); }
    operator In3() const { return m; }

private:
    double* m;
};

inline constexpr double uniscal[3] = {1, 1, 1};
inline constexpr double zerovec[3] = {0, 0, 0};

// Numbers and angles
double fixangle(double a);       // into 0 <= a < 2 pi; 0 for what is no number
bool fuzzeq(double a, double b); // within 1e-10 of their size, at least of 1
bool fuzzeqpt(In3 p, In3 q);     // the same for all coordinates
bool eqv(In3 u, In3 v);          // within 1e-10 in each component
double angle2(In3 from, In3 to); // direction in XY, 0 <= a < 2 pi
double angle(In3 centre, In3 p);

// Distances
double distan2(In3 a, In3 b); // in XY
double distan(In3 a, In3 b);  // in XY
double gd2p(In3 a, In3 b);    // in XY
double distsq(In3 a, In3 b);  // squared, in XY
double distsq2(In3 a, In3 b); // squared, in XY
double distsq3(In3 a, In3 b); // squared, in space
double fabsv(In3 v);          // length in space

// Vectors
bool univec(Out3 v); // false and unchanged for a zero vector
bool univec(Out3 out, In3 v);
bool unisub(Out3 out, In3 to, In3 from);
void cross(Out3 out, In3 a, In3 b);
double dotp(In3 a, In3 b);
void sumvec(Out3 out, In3 a, In3 b);
bool pcross(Out3 out, In3 p1, In3 p2,
            In3 p3); // (p2 - p1) x (p3 - p1), not of unit length; false when in line

// Planes of entities, given by a normal
bool sameplane(In3 normal, In3 other); // both give the same object coordinates; opposite normals don't
void arbaxis(Out3 xAxis, In3 normal);
void ecs2wcs(Out3 out, In3 in, In3 normal); // object to world coordinates
void wcs2ecs(Out3 out, In3 in, In3 normal);

// The point at an angle and distance in XY; z is that of the first point.
void pconvt(Out3 out, In3 centre, double angle, double radius);
void pconvt2(Out3 out, In3 from, double angle, double distance);
void gppad(Out3 out, In3 from, double angle, double distance);
