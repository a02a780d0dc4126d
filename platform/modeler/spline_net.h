// A surface that a grid of control points shapes, as splines are shaped by theirs in two directions.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "modeler/shape.h"

namespace zr
{

struct SplineNet {
    enum Direction : int { U = 0, V = 1 };

    int degree[2] = {1, 1};
    int count[2] = {0, 0}; // control points
    std::vector<double> knots[2];
    std::vector<ZrGePoint3d> points; // along V first
    std::vector<double> weights;     // empty: all 1

    int placeOf(int u, int v) const { return u * count[V] + v; }

    // Each keeps the shape, or changes it as little as it can. False: it can't be done, and nothing changed.
    bool insertKnot(Direction along, double parameter); // one more control point along that direction
    // The same between two lines of control points, which stay: the surface comes a little nearer to them.
    bool insertLine(Direction along, double parameter);
    bool removeLine(Direction along, int index); // all control points with that number

    struct Place {
        ZrGePoint3d point;
        ZrGeVector3d tangents[2]; // the derivatives along U and V
    };
    Place at(double u, double v) const;
    bool bend(double u, double v, const Place& place); // as little as it can otherwise

    // From the first to the last.
    std::vector<ZrGePoint3d> line(Direction along, int index) const;

private:
    std::vector<std::array<double, 3>> influencesAt(double u, double v) const;
};

std::optional<SplineNet> netOf(const Shape& sheet); // none: it has several faces, or one of another kind
Form formOf(const SplineNet& net);

} // namespace zr
