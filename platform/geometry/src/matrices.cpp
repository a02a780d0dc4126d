/*
 * Builds, combines and inverts affine transformations in space and in the plane. The columns of a
 * matrix hold the images of the axes and the last one the translation, and setCoordSystem and
 * getCoordSystem convert between the two views. Rotations, scalings, mirrorings and projections in
 * space are first made about the origin and then moved by around, so that a chosen point stays
 * fixed. The builders rely on a new matrix being the identity, and inversion relies on a bottom
 * row of zeros ending in 1.
 */
#include "geometry/matrices.h"

#include "geometry/plane.h"

#include <algorithm>
#include <cassert>
#include <cmath>

namespace
{

// Relative to the size of its columns, so that a block scaled to a thousandth can be turned back.
bool isSingular(double determinant, const ZrGeVector3d& x, const ZrGeVector3d& y, const ZrGeVector3d& z)
{
    // A scaling by 0.001 has the determinant 1e-9, but the lengths multiply to 1e-9 too, so the
    // quotient is 1 and it passes. A zero column or NaN counts as singular.
    return !(std::fabs(determinant) > 1e-14 * x.length() * y.length() * z.length());
}

// Choosing the translation as centre - m * centre makes the centre map to itself, whatever the
// linear part does.
ZrGeMatrix3d around(const ZrGePoint3d& centre, ZrGeMatrix3d m)
{
    return m.setTranslation(centre.asVector() - m * centre.asVector());
}

} // namespace

ZrGeMatrix3d ZrGeMatrix3d::translation(const ZrGeVector3d& v)
{
    return ZrGeMatrix3d().setTranslation(v);
}

// Rodrigues' formula, written column by column. About the z axis a quarter turn sends x to (0, 1,
// 0), so positive angles turn counterclockwise seen from the tip of the axis.
ZrGeMatrix3d ZrGeMatrix3d::rotation(double angle, const ZrGeVector3d& axis, const ZrGePoint3d& centre)
{
    const auto n = axis.normal(ZrGeTol());
    const double s = std::sin(angle), c = std::cos(angle), t = 1 - c;
    ZrGeMatrix3d m;
    m.setCoordSystem({}, {t * n.x * n.x + c, t * n.x * n.y + s * n.z, t * n.x * n.z - s * n.y},
                     {t * n.x * n.y - s * n.z, t * n.y * n.y + c, t * n.y * n.z + s * n.x},
                     {t * n.x * n.z + s * n.y, t * n.y * n.z - s * n.x, t * n.z * n.z + c});
    return around(centre, m);
}

ZrGeMatrix3d ZrGeMatrix3d::scaling(double factor, const ZrGePoint3d& centre)
{
    return scaling(ZrGeScale3d(factor), centre);
}

ZrGeMatrix3d ZrGeMatrix3d::scaling(const ZrGeScale3d& factors, const ZrGePoint3d& centre)
{
    ZrGeMatrix3d m;
    for (int i = 0; i < 3; ++i)
        m.entry[i][i] = factors[i];
    return around(centre, m);
}

// Takes twice the part along the normal away from each vector. For a normal along z only the last
// diagonal entry changes, to 1 - 2 = -1. The determinant turns negative, so handedness flips.
ZrGeMatrix3d ZrGeMatrix3d::mirroring(const ZrGePlane& plane)
{
    const auto& n = plane.normal();
    ZrGeMatrix3d m;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            m.entry[row][column] -= 2 * n[row] * n[column];
    return around(plane.pointOnPlane(), m);
}

ZrGeMatrix3d ZrGeMatrix3d::mirroring(const ZrGePoint3d& centre)
{
    return scaling(-1, centre);
}

// Keeps the part along the line and reverses the rest, which is a half turn about it; unlike the
// mirroring at a plane it preserves handedness.
ZrGeMatrix3d ZrGeMatrix3d::mirroring(const ZrGePoint3d& onLine, const ZrGeVector3d& along)
{
    const auto n = along.normal();
    ZrGeMatrix3d m;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            m.entry[row][column] = 2 * n[row] * n[column] - (row == column);
    return around(onLine, m);
}

// Slides points along direction until they reach the plane; the length of direction cancels out.
// Onto z = 0 along (1, 0, 1), the point (5, 0, 2) lands on (3, 0, 0). The direction mustn't be
// parallel to the plane, which only the assert checks, and the result has no inverse.
ZrGeMatrix3d ZrGeMatrix3d::projection(const ZrGePlane& plane, const ZrGeVector3d& direction)
{
    const auto& n = plane.normal();
    const double slope = n.dotProduct(direction);
    assert(slope != 0);
    ZrGeMatrix3d m;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            m.entry[row][column] -= direction[row] * n[column] / slope;
    return around(plane.pointOnPlane(), m);
}

ZrGeMatrix3d ZrGeMatrix3d::planeToWorld(const ZrGeVector3d& normal)
{
    return planeToWorld(ZrGePlane({}, normal));
}

ZrGeMatrix3d ZrGeMatrix3d::planeToWorld(const ZrGePlane& plane)
{
    return ZrGeMatrix3d().setCoordSystem(plane.pointOnPlane(), plane.xAxis(), plane.yAxis(), plane.normal());
}

ZrGeMatrix3d ZrGeMatrix3d::worldToPlane(const ZrGeVector3d& normal)
{
    return worldToPlane(ZrGePlane({}, normal));
}

ZrGeMatrix3d ZrGeMatrix3d::worldToPlane(const ZrGePlane& plane)
{
    // Axes are perpendicular unit vectors, so the transposed part is the exact inverse.
    auto m = planeToWorld(plane).setTranslation({}).transpose();
    // The translation was cleared before transposing, as it would otherwise have landed in the
    // bottom row. This one sends the plane's origin to zero.
    return m.setTranslation(-(m * plane.pointOnPlane().asVector()));
}

// Goes from the first system to neutral coordinates and from there to the second. The from axes
// must be independent, or inverse() has nothing to give.
ZrGeMatrix3d ZrGeMatrix3d::alignCoordSys(const ZrGePoint3d& fromOrigin, const ZrGeVector3d& fromX,
                                         const ZrGeVector3d& fromY, const ZrGeVector3d& fromZ,
                                         const ZrGePoint3d& toOrigin, const ZrGeVector3d& toX,
                                         const ZrGeVector3d& toY, const ZrGeVector3d& toZ)
{
    const auto from = ZrGeMatrix3d().setCoordSystem(fromOrigin, fromX, fromY, fromZ);
    return ZrGeMatrix3d().setCoordSystem(toOrigin, toX, toY, toZ) * from.inverse();
}

ZrGeMatrix3d& ZrGeMatrix3d::setCoordSystem(const ZrGePoint3d& origin, const ZrGeVector3d& x,
                                           const ZrGeVector3d& y, const ZrGeVector3d& z)
{
    for (int row = 0; row < 3; ++row) {
        entry[row][0] = x[row];
        entry[row][1] = y[row];
        entry[row][2] = z[row];
        entry[row][3] = origin[row];
        entry[3][row] = 0;
    }
    entry[3][3] = 1;
    return *this;
}

void ZrGeMatrix3d::getCoordSystem(ZrGePoint3d& origin, ZrGeVector3d& x, ZrGeVector3d& y,
                                  ZrGeVector3d& z) const
{
    for (int row = 0; row < 3; ++row) {
        x[row] = entry[row][0];
        y[row] = entry[row][1];
        z[row] = entry[row][2];
        origin[row] = entry[row][3];
    }
}

ZrGeMatrix3d& ZrGeMatrix3d::setTranslation(const ZrGeVector3d& v)
{
    for (int row = 0; row < 3; ++row)
        entry[row][3] = v[row];
    return *this;
}

// The right operand takes effect first: (a * b) applied to a point is a applied to the result of
// b.
ZrGeMatrix3d ZrGeMatrix3d::operator*(const ZrGeMatrix3d& first) const
{
    ZrGeMatrix3d m;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            double sum = 0;
            for (int i = 0; i < 4; ++i)
                sum += entry[row][i] * first.entry[i][column];
            m.entry[row][column] = sum;
        }
    return m;
}

// Ignores the translation; a negative value means that the matrix mirrors.
double ZrGeMatrix3d::det() const
{
    ZrGePoint3d origin;
    ZrGeVector3d x, y, z;
    getCoordSystem(origin, x, y, z);
    return x.dotProduct(y.crossProduct(z));
}

// Returns false and changes nothing if the columns are nearly dependent. Otherwise the cross
// products of the columns, divided by the determinant, are the rows of the inverse.
bool ZrGeMatrix3d::invert()
{
    ZrGePoint3d origin;
    ZrGeVector3d x, y, z;
    getCoordSystem(origin, x, y, z);
    const double determinant = det();
    if (isSingular(determinant, x, y, z))
        return false;

    const ZrGeVector3d rows[3] = {y.crossProduct(z) / determinant, z.crossProduct(x) / determinant,
                                  x.crossProduct(y) / determinant};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column)
            entry[row][column] = rows[row][column];
        // Undoes the translation in the new axes; origin is a copy, so overwriting the entries
        // does no harm.
        entry[row][3] = -rows[row].dotProduct(origin.asVector());
    }
    return true;
}

// Only for matrices known to be invertible: without asserts a singular one comes back unchanged.
// Use invert() where that can happen.
ZrGeMatrix3d ZrGeMatrix3d::inverse() const
{
    auto m = *this;
    [[maybe_unused]] const bool done = m.invert();
    assert(done);
    return m;
}

// Swaps all four rows, so a translation ends up in the bottom row; clear it first if the result is
// to stay affine.
ZrGeMatrix3d ZrGeMatrix3d::transpose() const
{
    auto m = *this;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < row; ++column)
            std::swap(m.entry[row][column], m.entry[column][row]);
    return m;
}

// Axes and translation have tolerances of their own, and NaN makes matrices unequal.
bool ZrGeMatrix3d::isEqualTo(const ZrGeMatrix3d& m, const ZrGeTol& tol) const
{
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            const double allowed = column < 3 ? tol.equalVector() : tol.equalPoint();
            if (!(std::fabs(entry[row][column] - m.entry[row][column]) <= allowed))
                return false;
        }
    return true;
}

// Lengths may differ in proportion to the scale, so large and small matrices are judged alike.
// Mirrored ones pass too.
bool ZrGeMatrix3d::isUniScaledOrtho(const ZrGeTol& tol) const
{
    ZrGePoint3d origin;
    ZrGeVector3d x, y, z;
    getCoordSystem(origin, x, y, z);
    const double size = x.length();
    const double allowed = tol.equalVector() * size;
    return size > 0 && std::fabs(y.length() - size) <= allowed && std::fabs(z.length() - size) <= allowed &&
           x.isPerpendicularTo(y, tol) && y.isPerpendicularTo(z, tol) && z.isPerpendicularTo(x, tol);
}

// The largest stretch of an axis: 3 for factors of 2, -3 and 1, as the sign is lost.
double ZrGeMatrix3d::scale() const
{
    ZrGePoint3d origin;
    ZrGeVector3d x, y, z;
    getCoordSystem(origin, x, y, z);
    return std::max({x.length(), y.length(), z.length()});
}

ZrGeMatrix2d ZrGeMatrix2d::translation(ZrGeVector2d v)
{
    return ZrGeMatrix2d().setCoordSystem({v.x, v.y}, {1, 0}, {0, 1});
}

// Turns about the origin, then shifts the centre back. For a quarter turn about (1, 0) its image
// is (0, 1), so the translation is (1, -1).
ZrGeMatrix2d ZrGeMatrix2d::rotation(double angle, ZrGePoint2d centre)
{
    const double s = std::sin(angle), c = std::cos(angle);
    const ZrGePoint2d image(c * centre.x - s * centre.y, s * centre.x + c * centre.y);
    return ZrGeMatrix2d().setCoordSystem(ZrGePoint2d() + (centre - image), {c, s}, {-s, c});
}

// The centre c moves to factor * c, and c * (1 - factor) brings it back: with 4 and a factor of 3,
// 12 - 8 = 4.
ZrGeMatrix2d ZrGeMatrix2d::scaling(double factor, ZrGePoint2d centre)
{
    return ZrGeMatrix2d().setCoordSystem(ZrGePoint2d() + centre.asVector() * (1 - factor), {factor, 0},
                                         {0, factor});
}

ZrGeMatrix2d ZrGeMatrix2d::alignCoordSys(ZrGePoint2d fromOrigin, ZrGeVector2d fromX, ZrGeVector2d fromY,
                                         ZrGePoint2d toOrigin, ZrGeVector2d toX, ZrGeVector2d toY)
{
    const auto from = ZrGeMatrix2d().setCoordSystem(fromOrigin, fromX, fromY);
    return ZrGeMatrix2d().setCoordSystem(toOrigin, toX, toY) * from.inverse();
}

// Leaves the bottom row alone, unlike its counterpart in space.
ZrGeMatrix2d& ZrGeMatrix2d::setCoordSystem(ZrGePoint2d origin, ZrGeVector2d x, ZrGeVector2d y)
{
    for (int row = 0; row < 2; ++row) {
        entry[row][0] = x[row];
        entry[row][1] = y[row];
        entry[row][2] = origin[row];
    }
    return *this;
}

void ZrGeMatrix2d::getCoordSystem(ZrGePoint2d& origin, ZrGeVector2d& x, ZrGeVector2d& y) const
{
    for (int row = 0; row < 2; ++row) {
        x[row] = entry[row][0];
        y[row] = entry[row][1];
        origin[row] = entry[row][2];
    }
}

ZrGeMatrix2d ZrGeMatrix2d::operator*(const ZrGeMatrix2d& first) const
{
    ZrGeMatrix2d m;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            double sum = 0;
            for (int i = 0; i < 3; ++i)
                sum += entry[row][i] * first.entry[i][column];
            m.entry[row][column] = sum;
        }
    return m;
}

bool ZrGeMatrix2d::invert()
{
    ZrGePoint2d origin;
    ZrGeVector2d x, y;
    getCoordSystem(origin, x, y);
    const double determinant = det();
    if (!(std::fabs(determinant) > 1e-14 * x.length() * y.length()))
        return false;
    const ZrGeVector2d rowX(y.y / determinant, -y.x / determinant),
        rowY(-x.y / determinant, x.x / determinant);
    // The inverse was worked out by rows, but setCoordSystem takes columns, so the components are
    // regrouped here.
    setCoordSystem({-rowX.dotProduct(origin.asVector()), -rowY.dotProduct(origin.asVector())},
                   {rowX.x, rowY.x}, {rowX.y, rowY.y});
    return true;
}

ZrGeMatrix2d ZrGeMatrix2d::inverse() const
{
    auto m = *this;
    [[maybe_unused]] const bool done = m.invert();
    assert(done);
    return m;
}

bool ZrGeMatrix2d::isEqualTo(const ZrGeMatrix2d& m, const ZrGeTol& tol) const
{
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const double allowed = column < 2 ? tol.equalVector() : tol.equalPoint();
            if (!(std::fabs(entry[row][column] - m.entry[row][column]) <= allowed))
                return false;
        }
    return true;
}
