// How a point or number came about: picked, typed, snapped, put together from filters. A node never changes
// once it is made, so requests and documents share the trees.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

enum class PacqOp {
    Vector,
    Filter,
    Polar,
    ObjectSnap,
    Ortho,
    Add,
    Subtract,
    Multiply,
    Divide,
    Normalise,
    Cross,
    Real, // from here on the value is one number
    RealAdd,
    RealSubtract,
    RealMultiply,
    RealDivide,
    Power,
    Absolute,
    Sine,
    Cosine,
    Tangent,
    ArcSine,
    ArcCosine,
    ArcTangent,
    Distance2d,
    Distance3d,
    Angle,
    Dot
};

// An entity that gave a snap its point.
struct PacqArgsOsnapRec {
    ZrDbObjectId entity;
    long long marker = 0;
    int snapMode = 0;
    ZrDbObjectId viewport; // through which a sheet shows it
    ZrGePoint3d inModel;   // where the point lies there

    ZrDbObjectId getViewportId() const { return viewport; }
    void setViewportId(const ZrDbObjectId& id) { viewport = id; }
};

class PacqNode;
using PacqExpression = std::shared_ptr<const PacqNode>;

class PacqNode
{
public:
    // Some coordinates (1 X, 2 Y, 4 Z) and what supplied them.
    struct FilterSlot {
        int mask = 0;
        PacqExpression source;
    };

    explicit PacqNode(PacqOp op) : op(op) {}

    PacqOp op;
    ZrGeVector3d value; // of a number: x
    PacqExpression a;
    PacqExpression b;
    double distance = 0; // of a polar entry
    double angle = 0;    // and of an ortho line
    double elevation = 0;
    int snapMode = 0;
    std::vector<PacqArgsOsnapRec> snapped;
    std::array<FilterSlot, 3> filter;
    int depth = 1; // of the tree below

    bool isReal() const { return op >= PacqOp::Real; }
};

// Of an operation that gave this value; x of a number.
PacqExpression pacqResult(PacqOp op, PacqExpression a, PacqExpression b, const ZrGeVector3d& value);

PacqExpression pacqOpVec(const double* point);
PacqExpression pacqOpDouble(double number);
PacqExpression pacqOpPolar(double distance, double angle, double elevation);
PacqExpression pacqOpOsnap(int mode, std::vector<PacqArgsOsnapRec> entities, const double* point);
PacqExpression pacqOpOrtho(PacqExpression point, PacqExpression base, double angle);

PacqExpression pacqOpVadd(PacqExpression a, PacqExpression b);

// The filter with the masked coordinates taken from `source`. All three: the source itself.
PacqExpression pacqOpFilter(const PacqExpression& filter, int mask, PacqExpression source);
