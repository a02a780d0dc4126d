/*
 * Finds the arc of an ellipse that runs through given points, or nothing if they don't lie on one
 * within a tolerance. The points are laid into the plane of the area they go round, scaled to a
 * size of about 1 and fitted with a conic, whose centre, axes and radii are then read off and
 * carried back into space. A fit always leaves some error, so each point is measured against the
 * ellipse afterwards. The points have to come in the order of the arc, because the normal and the
 * sweep follow from it.
 */
#include "geometry/ellipse_fitting.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "geometry/points.h"

namespace zr
{
namespace
{
constexpr double fullTurn = 2 * std::numbers::pi;
constexpr std::size_t unknowns = 5;
using Row = std::array<double, unknowns>;

// Of a curve in the plane: a x² + b xy + c y² + d x + e y = 1.
Row termsAt(const ZrGePoint2d& p)
{
    // No curve through the origin can be written with 1 on the right. ellipseThrough puts the
    // origin at the mean of the points, which lies inside an ellipse through them.
    return {p.x * p.x, p.x * p.y, p.y * p.y, p.x, p.y};
}

// Gauss's elimination. Nothing: the points don't tell.
std::optional<Row> solved(std::array<Row, unknowns> matrix, Row right)
{
    for (std::size_t column = 0; column < unknowns; ++column) {
        // The largest entry left in the column becomes the pivot, so that shares stay at 1 or less
        // and rounding errors don't grow.
        std::size_t pivot = column;
        for (std::size_t row = column; row < unknowns; ++row)
            if (std::abs(matrix[row][column]) > std::abs(matrix[pivot][column]))
                pivot = row;
        // Put this way round, the test also stops at a pivot that is not a number.
        if (!(std::abs(matrix[pivot][column]) > 0))
            return std::nullopt;
        std::swap(matrix[pivot], matrix[column]);
        std::swap(right[pivot], right[column]);
        for (std::size_t row = column + 1; row < unknowns; ++row) {
            const double share = matrix[row][column] / matrix[column][column];
            for (std::size_t i = column; i < unknowns; ++i)
                matrix[row][i] -= share * matrix[column][i];
            right[row] -= share * right[column];
        }
    }
    // From the last row upwards, right turns into the solution in place: the values below the
    // current row are solved already.
    for (std::size_t row = unknowns; row-- > 0;) {
        for (std::size_t i = row + 1; i < unknowns; ++i)
            right[row] -= matrix[row][i] * right[i];
        right[row] /= matrix[row][row];
    }
    return right;
}

// The least squares; what is left over is shared out again, which brings back the digits that squares lose.
std::optional<Row> conicThrough(const std::vector<ZrGePoint2d>& points)
{
    std::array<Row, unknowns> matrix{};
    for (const ZrGePoint2d& point : points) {
        const Row terms = termsAt(point);
        for (std::size_t i = 0; i < unknowns; ++i)
            for (std::size_t j = 0; j < unknowns; ++j)
                matrix[i][j] += terms[i] * terms[j];
    }
    Row conic{};
    for (int round = 0; round < 3; ++round) {
        Row right{};
        for (const ZrGePoint2d& point : points) {
            const Row terms = termsAt(point);
            // In the first round the conic is all zeros and the whole 1 is left. Later rounds
            // solve only for the remaining error, with the same matrix.
            double left = 1;
            for (std::size_t i = 0; i < unknowns; ++i)
                left -= terms[i] * conic[i];
            for (std::size_t i = 0; i < unknowns; ++i)
                right[i] += terms[i] * left;
        }
        const std::optional<Row> more = solved(matrix, right);
        if (!more)
            return std::nullopt;
        for (std::size_t i = 0; i < unknowns; ++i)
            conic[i] += (*more)[i];
    }
    return conic;
}

struct FlatEllipse {
    ZrGePoint2d centre;
    ZrGeVector2d major; // as long as 1
    double majorRadius, minorRadius;

    ZrGeVector2d minor() const { return {-major.y, major.x}; }
    double angleAt(const ZrGePoint2d& point) const
    {
        const ZrGeVector2d arm = point - centre;
        // The parameter of the ellipse, not the angle of the arm: with radii 2 and 1, the point
        // (1.414, 0.707) gives 45 degrees, while its arm stands at about 27.
        return std::atan2(arm.dotProduct(minor()) / minorRadius, arm.dotProduct(major) / majorRadius);
    }
    double distanceTo(const ZrGePoint2d& point) const
    {
        const double angle = angleAt(point);
        // Measured to the place with the same parameter, which is at least as far as the closest
        // one, so the test errs on the strict side.
        return (centre + major * (majorRadius * std::cos(angle)) + minor() * (minorRadius * std::sin(angle)))
            .distanceTo(point);
    }
};

std::optional<FlatEllipse> flatEllipseThrough(const std::vector<ZrGePoint2d>& points)
{
    const std::optional<Row> conic = conicThrough(points);
    if (!conic)
        return std::nullopt;
    const auto [a, b, c, d, e] = *conic;
    const double determinant = 4 * a * c - b * b;
    // A determinant of 0 belongs to a parabola, a negative one to a hyperbola.
    if (!(a + c > 0) || !(determinant > 0))
        return std::nullopt;
    const ZrGePoint2d centre((b * e - 2 * c * d) / determinant, (b * d - 2 * a * e) / determinant);
    // For 0.25 x² + y² = 1, size is 1, middle 0.625 and half 0.375: the radii are the roots of 1 /
    // 0.25 and 1 / 1, so 2 and 1. The steepest way is along y, and the major axis lies square to
    // it.
    const double size = 1 + a * centre.x * centre.x + b * centre.x * centre.y + c * centre.y * centre.y,
                 middle = (a + c) / 2, half = std::hypot(b, a - c) / 2,
                 steepest = std::atan2(b, a - c) / 2; // there it is narrow
    return FlatEllipse{centre,
                       {-std::sin(steepest), std::cos(steepest)},
                       std::sqrt(size / (middle - half)),
                       std::sqrt(size / (middle + half))};
}

// Upright on the area between the points and the chord, which they go round counter-clockwise.
ZrGeVector3d areaWithin(const std::vector<ZrGePoint3d>& points)
{
    ZrGeVector3d area;
    for (std::size_t i = 1; i + 1 < points.size(); ++i)
        area += (points[i] - points[0]).crossProduct(points[i + 1] - points[0]) / 2;
    return area;
}
} // namespace

std::optional<ZrGeEllipArc3d> ellipseThrough(const std::vector<ZrGePoint3d>& points, double near)
{
    constexpr double shortest = 0.5; // radians: shorter pieces of nearly all curves look like one
    // Five points nearly always have a conic through them, so only a sixth puts the fit to the
    // test. With fewer the area stays zero and the check below ends it.
    const ZrGeVector3d area = points.size() > unknowns ? areaWithin(points) : ZrGeVector3d();
    ZrGePoint3d middle;
    for (const ZrGePoint3d& point : points)
        middle += point.asVector() / static_cast<double>(points.size());
    double reach = 0;
    for (const ZrGePoint3d& point : points)
        reach = std::max(reach, point.distanceTo(middle));
    // Points that are nearly in line go round too little area to give a plane. Points all in one
    // place fail here, too, before anything is divided by reach.
    if (!(area.length() > near * reach))
        return std::nullopt;

    // x, y and the normal are right-handed, so in the plane the points run counter-clockwise and
    // the angles grow along them.
    const ZrGeVector3d normal = area.normal(), x = normal.perpVector().normal(), y = normal.crossProduct(x);
    std::vector<ZrGePoint2d> flat; // of a size about 1
    for (const ZrGePoint3d& point : points) {
        const ZrGeVector3d arm = point - middle;
        if (std::abs(arm.dotProduct(normal)) > near)
            return std::nullopt;
        flat.emplace_back(arm.dotProduct(x) / reach, arm.dotProduct(y) / reach);
    }
    const std::optional<FlatEllipse> found = flatEllipseThrough(flat);
    // The fit was made at a size of about 1; times reach, the distance can be compared with near.
    if (!found || !std::ranges::all_of(flat, [&](const ZrGePoint2d& point) {
            return found->distanceTo(point) * reach <= near;
        }))
        return std::nullopt;

    const bool isClosed = points.front().distanceTo(points.back()) <= near;
    // An end angle below the start has passed the jump of atan2: from 2 to -2 the sweep is -4 +
    // 6.283 = 2.283.
    const double start = found->angleAt(flat.front()), end = found->angleAt(flat.back()),
                 sweep = isClosed      ? fullTurn
                         : end > start ? end - start
                                       : end - start + fullTurn;
    if (sweep < shortest)
        return std::nullopt;
    const auto inSpace = [&](const ZrGeVector2d& way) { return x * way.x + y * way.y; };
    // Centre and radii are scaled back by reach, while the axes stay 1 long.
    return ZrGeEllipArc3d(middle + inSpace(found->centre.asVector()) * reach, inSpace(found->major),
                          inSpace(found->minor()), found->majorRadius * reach, found->minorRadius * reach,
                          start, start + sweep);
}
} // namespace zr
