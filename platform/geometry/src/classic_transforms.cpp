/*
 * Keeps a current transform for each thread, mp, with a stack of earlier ones beneath it, and
 * offers matrix and point routines on the 3 by 4 flagmat. Most matrix work goes through
 * ZrGeMatrix3d and returns by toFlagmat, which works out the flags again; vecxmat reads those
 * flags to skip the parts that change nothing. mp_push and mp_set keep the old top for a later
 * mp_pop, while mp_new and mp_trans replace the top without keeping it. The inverse of the top is
 * computed when cvwtm or cvwtmv first needs it.
 */
#include "geometry/classic_transforms.h"

#include <cmath>
#include <utility>
#include <vector>

constinit thread_local transform mp;
double ix = 0, iy = 0;

namespace
{

ClassicGeometryValues valuesAtRest;

// What lies below the top, and the stacks set aside while something else is drawn.
thread_local std::vector<transform> below;
// Each entry holds a top together with the stack that lay below it, so that switches can nest.
thread_local std::vector<std::pair<transform, std::vector<transform>>> setAside;

// Filled in a local first, so m may refer to mp itself. extras clears state, so an inverse kept
// for the old top is not used for the new one.
void makeTop(const flagmat& m)
{
    transform top;
    static_cast<flagmat&>(top) = m;
    extras(top);
    mp = top;
}

const flagmat& inverseOfTop()
{
    // Bit 0 of state says that the inverse belongs to the present matrix.
    if (!(mp.state & 1)) {
        if (!invmat(mp.inverse, mp))
            mp.inverse = idmat;
        // Set after a failed inversion too: a singular top then counts as having the identity for
        // its inverse and isn't tried again.
        mp.state |= 1;
    }
    return mp.inverse;
}

} // namespace

ClassicGeometryValues* classicGeometryValues = &valuesAtRest;

flagmat toFlagmat(const ZrGeMatrix3d& m)
{
    flagmat f;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            f.m[row][column] = m.entry[row][column];
    setflags(f);
    return f;
}

ZrGeMatrix3d toMatrix(const flagmat& f)
{
    ZrGeMatrix3d m;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            m.entry[row][column] = f.m[row][column];
    return m;
}

void vecxmat(Out3 out, In3 in, const flagmat& f, int usage)
{
    // Read in full before anything is written, so out and in may be the same point.
    double x = in[0], y = in[1], z = in[2];
    if (f.flags & TransformFlag::Turns) {
        const auto& m = f.m;
        // The old x and y are needed for all three rows, so the new ones wait until z is done.
        const double newX = m[0][0] * x + m[0][1] * y + m[0][2] * z;
        const double newY = m[1][0] * x + m[1][1] * y + m[1][2] * z;
        z = m[2][0] * x + m[2][1] * y + m[2][2] * z;
        x = newX;
        y = newY;
    }
    // With usage 0 the input is a direction, which the translation must not move.
    if (usage && (f.flags & TransformFlag::Moves)) {
        x += f.m[0][3];
        y += f.m[1][3];
        z += f.m[2][3];
    }
    out.set(x, y, z);
}

// A point goes through first and then second, hence the swapped order in the product.
void matxmat(flagmat& out, const flagmat& first, const flagmat& second)
{
    out = toFlagmat(toMatrix(second) * toMatrix(first));
}

// If the matrix is singular, out keeps what it held.
bool invmat(flagmat& out, const flagmat& in)
{
    auto m = toMatrix(in);
    if (!m.invert())
        return false;
    out = toFlagmat(m);
    return true;
}

void unimat(flagmat& out)
{
    out = idmat;
}

// One bit for each entry that differs from the identity, at row * 4 + column: a nonzero m[1][3]
// sets bit 7. The comparison is exact, and the assignment also wipes what extras added, so that
// must be set afterwards.
void setflags(flagmat& f)
{
    unsigned bits = 0;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            if (f.m[row][column] != (row == column ? 1.0 : 0.0))
                bits |= 1u << (row * 4 + column);
    f.flags = static_cast<unsigned short>(bits);
}

void setFlagsNonOrtho(flagmat& f)
{
    setflags(f);
    f.flags |= TransformFlag::NotIdentity;
}

void extras(flagmat& f, double& scale)
{
    setflags(f);
    const auto m = toMatrix(f);
    // The cube root makes a volume factor a length factor: a scaling by 2 has determinant 8 and
    // gives 2, its mirror image -2. Uneven factors 1, 2 and 4 also give 2.
    const double size = std::cbrt(std::fabs(m.det()));
    scale = m.det() < 0 ? -size : size;
    f.flags |= TransformFlag::Measured;
    if (!m.isUniScaledOrtho())
        f.flags |= TransformFlag::Distorts;
    if (f.flags & TransformFlag::Turns)
        f.flags |= TransformFlag::NotIdentity;
}

void extras(transform& t)
{
    extras(t, t.scale);
    t.det = toMatrix(t).det();
    t.state = 0;
}

void atwt(flagmat& out, In3 normal)
{
    out = toFlagmat(ZrGeMatrix3d::planeToWorld(ZrGeVector3d(normal)));
}
void wtat(flagmat& out, In3 normal)
{
    out = toFlagmat(ZrGeMatrix3d::worldToPlane(ZrGeVector3d(normal)));
}

// Turns each unit axis about the given one by Rodrigues' formula. Row i is the image of axis i, as
// defmat expects: about Z with sine 1 and cosine 0, row 0 becomes (0, 1, 0).
void makerot(double (&rot)[3][3], In3 axis, double sine, double cosine)
{
    const auto n = ZrGeVector3d(axis).normal();
    const double t = 1 - cosine;
    for (int i = 0; i < 3; ++i) {
        ZrGeVector3d unit;
        unit[i] = 1;
        const auto image = unit * cosine + n.crossProduct(unit) * sine + n * (t * n[i]);
        Out3(rot[i]).set(image);
    }
}

void makecs(flagmat& out, In3 origin, const double (*axes)[3])
{
    const ZrGeVector3d x = In3(axes[0]), y = In3(axes[1]);
    mfv(out, x, y, x.crossProduct(y), origin);
}

void mfv(flagmat& out, In3 x, In3 y, In3 z, In3 origin)
{
    out = toFlagmat(ZrGeMatrix3d().setCoordSystem(origin, x, y, z));
}

void defmat(flagmat& out, In3 origin, In3 scale, const double (&rot)[3][3], double oblique)
{
    const ZrGeVector3d factors(scale), x = In3(rot[0]), y = In3(rot[1]), z = In3(rot[2]);
    // The slant is added before the Y factor is applied, so X offsets from it grow with the Y
    // factor, not with the X factor.
    mfv(out, x * factors.x, (y + x * std::tan(oblique)) * factors.y, z * factors.z, origin);
}

void mfvf(transform& out, In3 x, In3 y, In3 z, In3 origin)
{
    mfv(out, x, y, z, origin);
    extras(out);
}

void mp_push(const flagmat& f)
{
    // The whole transform is stored, with its inverse if that was computed, so mp_pop needn't
    // compute it again.
    below.push_back(mp);
    flagmat both;
    matxmat(both, f, mp);
    makeTop(both);
}

void mp_set(const flagmat& f)
{
    below.push_back(mp);
    makeTop(f);
}

void mp_new(In3 base, In3 position, const double* scale, In3 x, In3 y)
{
    const ZrGeVector3d axisX = x, axisY = y;
    const auto place = ZrGeMatrix3d().setCoordSystem(position, axisX, axisY, axisX.crossProduct(axisY));
    const auto size =
        scale ? ZrGeMatrix3d::scaling(ZrGeScale3d(scale[0], scale[1], scale[2])) : ZrGeMatrix3d();
    const auto toOrigin = ZrGeMatrix3d::translation(-ZrGeVector3d(base));
    // Read from right to left: base goes to the origin, then come size, axes and position, then
    // the old top. With base (1, 0, 0), scale 2, position (5, 0, 0) and unit axes, (2, 0, 0) goes
    // to (7, 0, 0) before the old top applies.
    makeTop(toFlagmat(toMatrix(mp) * place * size * toOrigin));
}

// Adds to the last column, so the shift applies after the top's own turning and scaling.
void mp_trans(In3 v)
{
    flagmat moved = mp;
    for (int row = 0; row < 3; ++row)
        moved.m[row][3] += v[row];
    makeTop(moved);
}

bool mp_pop()
{
    if (below.empty())
        return false;
    mp = below.back();
    below.pop_back();
    return true;
}

// Zero stores top and stack and starts afresh; any other value brings back the latest stored pair,
// dropping the present one. With nothing stored the latter does nothing.
void mp_switch(int back)
{
    if (!back) {
        setAside.emplace_back(mp, std::move(below));
        // A vector that was moved from has no promised content, so it is emptied explicitly.
        below.clear();
        mp = transform();
    } else if (!setAside.empty()) {
        mp = setAside.back().first;
        below = std::move(setAside.back().second);
        setAside.pop_back();
    }
}

void cvwtm(In3 in, Out3 out)
{
    vecxmat(out, in, inverseOfTop(), 1);
}
void cvwtmv(In3 in, Out3 out)
{
    vecxmat(out, in, inverseOfTop(), 0);
}
