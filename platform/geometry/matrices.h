// Transforms of points and vectors. They act on column vectors: the translation stands in the last
// column, and A * B applies B first.
#pragma once

#include "geometry/points.h"

// Holds an affine transform as a table of numbers, in space and in the plane, and applies it to
// points and vectors. Static functions build a matrix for one purpose, and the setTo functions put
// such a result into an existing object. Matrices are chained with operator* or with preMultBy and
// postMultBy, whose order decides which transform acts first. The free operators at the end apply
// the finished matrix: points take the translation along, vectors don't. The transformBy members
// of points and vectors go through these same operators, so both ways give the same result.
class ZrGeMatrix3d
{
public:
    // Row first, then column. The default is the identity, and setToIdentity relies on that by
    // assigning a fresh object.
    double entry[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    // Only declared here, because the class is still incomplete at this point; the definition has
    // to follow the class.
    static const ZrGeMatrix3d kIdentity;

    static ZrGeMatrix3d translation(const ZrGeVector3d& v);
    static ZrGeMatrix3d rotation(double angle, const ZrGeVector3d& axis, const ZrGePoint3d& centre = {});
    static ZrGeMatrix3d scaling(double factor, const ZrGePoint3d& centre = {});
    static ZrGeMatrix3d scaling(const ZrGeScale3d& factors, const ZrGePoint3d& centre = {});
    static ZrGeMatrix3d mirroring(const ZrGePlane& plane);
    static ZrGeMatrix3d mirroring(const ZrGePoint3d& centre);
    static ZrGeMatrix3d mirroring(const ZrGePoint3d& onLine,
                                  const ZrGeVector3d& along); // half a turn about the line
    static ZrGeMatrix3d projection(const ZrGePlane& plane, const ZrGeVector3d& direction);
    static ZrGeMatrix3d planeToWorld(const ZrGeVector3d& normal); // plane through the origin
    static ZrGeMatrix3d planeToWorld(const ZrGePlane& plane);
    static ZrGeMatrix3d worldToPlane(const ZrGeVector3d& normal);
    static ZrGeMatrix3d worldToPlane(const ZrGePlane& plane);
    // Maps the first frame onto the second; axes of any length.
    static ZrGeMatrix3d alignCoordSys(const ZrGePoint3d& fromOrigin, const ZrGeVector3d& fromX,
                                      const ZrGeVector3d& fromY, const ZrGeVector3d& fromZ,
                                      const ZrGePoint3d& toOrigin, const ZrGeVector3d& toX,
                                      const ZrGeVector3d& toY, const ZrGeVector3d& toZ);

    // The setTo functions replace all sixteen entries, so nothing of the earlier transform
    // remains. To add to it, use preMultBy or postMultBy.
    ZrGeMatrix3d& setToIdentity() { return *this = ZrGeMatrix3d(); }
    ZrGeMatrix3d& setToTranslation(const ZrGeVector3d& v) { return *this = translation(v); }
    ZrGeMatrix3d& setToRotation(double angle, const ZrGeVector3d& axis, const ZrGePoint3d& centre = {})
    {
        return *this = rotation(angle, axis, centre);
    }
    ZrGeMatrix3d& setToScaling(double factor, const ZrGePoint3d& centre = {})
    {
        return *this = scaling(factor, centre);
    }
    ZrGeMatrix3d& setToMirroring(const ZrGePlane& plane) { return *this = mirroring(plane); }
    ZrGeMatrix3d& setToPlaneToWorld(const ZrGeVector3d& normal) { return *this = planeToWorld(normal); }
    ZrGeMatrix3d& setToWorldToPlane(const ZrGeVector3d& normal) { return *this = worldToPlane(normal); }
    ZrGeMatrix3d& setToAlignCoordSys(const ZrGePoint3d& fromOrigin, const ZrGeVector3d& fromX,
                                     const ZrGeVector3d& fromY, const ZrGeVector3d& fromZ,
                                     const ZrGePoint3d& toOrigin, const ZrGeVector3d& toX,
                                     const ZrGeVector3d& toY, const ZrGeVector3d& toZ)
    {
        return *this = alignCoordSys(fromOrigin, fromX, fromY, fromZ, toOrigin, toX, toY, toZ);
    }

    // Origin and axes are the columns.
    ZrGeMatrix3d& setCoordSystem(const ZrGePoint3d& origin, const ZrGeVector3d& x, const ZrGeVector3d& y,
                                 const ZrGeVector3d& z);
    void getCoordSystem(ZrGePoint3d& origin, ZrGeVector3d& x, ZrGeVector3d& y, ZrGeVector3d& z) const;
    // Where the origin goes. The static function of the same name takes a vector and builds a
    // matrix; the arguments tell them apart.
    ZrGeVector3d translation() const { return {entry[0][3], entry[1][3], entry[2][3]}; }
    ZrGeMatrix3d& setTranslation(const ZrGeVector3d& v);

    ZrGeMatrix3d operator*(const ZrGeMatrix3d& first) const;
    // m acts after what the matrix already does. If this moves by (1, 0, 0) and m doubles about
    // the origin, the origin ends at (2, 0, 0).
    ZrGeMatrix3d& preMultBy(const ZrGeMatrix3d& m) { return *this = m * *this; }
    // m acts before what the matrix already does. With the same two matrices the origin is doubled
    // first, stays, and ends at (1, 0, 0).
    ZrGeMatrix3d& postMultBy(const ZrGeMatrix3d& m) { return *this = *this * m; }

    double det() const;           // of the 3 x 3 part
    bool invert();                // false and unchanged for a singular matrix
    ZrGeMatrix3d inverse() const; // the matrix must not be singular
    ZrGeMatrix3d transpose() const;

    bool isEqualTo(const ZrGeMatrix3d& m, const ZrGeTol& tol = ZrGeContext::gTol) const;
    // Equal within the default tolerance, not bit for bit.
    bool operator==(const ZrGeMatrix3d& m) const { return isEqualTo(m); }
    // Columns perpendicular and equally long: shapes keep their form.
    bool isUniScaledOrtho(const ZrGeTol& tol = ZrGeContext::gTol) const;
    double scale() const; // length of the longest column

    double operator()(int row, int column) const { return entry[row][column]; }
    // Writes straight into the entries. Row and column must be 0 to 3; nothing checks them.
    double& operator()(int row, int column) { return entry[row][column]; }
};

// The counterpart for the plane: a 3 x 3 table whose last column, index 2, holds the translation.
// Products and transformBy keep the same order as in space.
class ZrGeMatrix2d
{
public:
    double entry[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

    static const ZrGeMatrix2d kIdentity;

    static ZrGeMatrix2d translation(ZrGeVector2d v);
    static ZrGeMatrix2d rotation(double angle, ZrGePoint2d centre = {});
    static ZrGeMatrix2d scaling(double factor, ZrGePoint2d centre = {});
    static ZrGeMatrix2d alignCoordSys(ZrGePoint2d fromOrigin, ZrGeVector2d fromX, ZrGeVector2d fromY,
                                      ZrGePoint2d toOrigin, ZrGeVector2d toX, ZrGeVector2d toY);

    ZrGeMatrix2d& setToIdentity() { return *this = ZrGeMatrix2d(); }
    ZrGeMatrix2d& setCoordSystem(ZrGePoint2d origin, ZrGeVector2d x, ZrGeVector2d y);
    void getCoordSystem(ZrGePoint2d& origin, ZrGeVector2d& x, ZrGeVector2d& y) const;

    ZrGeMatrix2d operator*(const ZrGeMatrix2d& first) const;
    ZrGeMatrix2d& preMultBy(const ZrGeMatrix2d& m) { return *this = m * *this; }
    ZrGeMatrix2d& postMultBy(const ZrGeMatrix2d& m) { return *this = *this * m; }
    // Of the 2 x 2 part alone, since a translation changes no area. Factors 2 and 3 along the axes
    // give 6; a negative value means that the orientation is reversed.
    double det() const { return entry[0][0] * entry[1][1] - entry[0][1] * entry[1][0]; }
    bool invert();
    ZrGeMatrix2d inverse() const;
    bool isEqualTo(const ZrGeMatrix2d& m, const ZrGeTol& tol = ZrGeContext::gTol) const;
};

// Being inline, the definition may stand in a header that many sources include.
inline constexpr ZrGeMatrix3d ZrGeMatrix3d::kIdentity{};
inline constexpr ZrGeMatrix2d ZrGeMatrix2d::kIdentity{};

// The bottom row isn't read and nothing is divided by a fourth coordinate, so a perspective matrix
// would lose its effect here.
inline ZrGePoint3d operator*(const ZrGeMatrix3d& m, const ZrGePoint3d& p)
{
    const auto& e = m.entry;
    return {e[0][0] * p.x + e[0][1] * p.y + e[0][2] * p.z + e[0][3],
            e[1][0] * p.x + e[1][1] * p.y + e[1][2] * p.z + e[1][3],
            e[2][0] * p.x + e[2][1] * p.y + e[2][2] * p.z + e[2][3]};
}

// Leaves out the last column: a direction stays the same when things are moved. Normals need care
// under uneven scaling: with factors (2, 1, 1), (1, 1, 0) and (1, -1, 0) become (2, 1, 0) and (2,
// -1, 0), no longer perpendicular.
inline ZrGeVector3d operator*(const ZrGeMatrix3d& m, const ZrGeVector3d& v)
{
    const auto& e = m.entry;
    return {e[0][0] * v.x + e[0][1] * v.y + e[0][2] * v.z, e[1][0] * v.x + e[1][1] * v.y + e[1][2] * v.z,
            e[2][0] * v.x + e[2][1] * v.y + e[2][2] * v.z};
}

inline ZrGePoint2d operator*(const ZrGeMatrix2d& m, ZrGePoint2d p)
{
    const auto& e = m.entry;
    return {e[0][0] * p.x + e[0][1] * p.y + e[0][2], e[1][0] * p.x + e[1][1] * p.y + e[1][2]};
}

inline ZrGeVector2d operator*(const ZrGeMatrix2d& m, ZrGeVector2d v)
{
    const auto& e = m.entry;
    return {e[0][0] * v.x + e[0][1] * v.y, e[1][0] * v.x + e[1][1] * v.y};
}

// Defined here because the body needs the complete matrix class. The product is a new point,
// finished before the assignment, so y and z are still computed from the old x.
inline ZrGePoint3d& ZrGePoint3d::transformBy(const ZrGeMatrix3d& m)
{
    return *this = m * *this;
}
inline ZrGeVector3d& ZrGeVector3d::transformBy(const ZrGeMatrix3d& m)
{
    return *this = m * *this;
}
inline ZrGePoint2d& ZrGePoint2d::transformBy(const ZrGeMatrix2d& m)
{
    return *this = m * *this;
}
inline ZrGeVector2d& ZrGeVector2d::transformBy(const ZrGeMatrix2d& m)
{
    return *this = m * *this;
}
