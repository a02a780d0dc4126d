/*
 * Turns the stored numbers of a text into letter vectors in space and back again. frame() builds
 * the vectors; transformBy() sends them through a matrix and solves for the numbers once more, so
 * a change to the signs or factors in one needs its counterpart in the other. readerOf() supplies
 * the direction along which mirrored text should stay readable, and transformBy() asks runsBack(),
 * which rests on isUpright(), which vector to turn round for it. out() and in() form a pair that
 * must agree on order and on the short form.
 */
#include "database/text/place.h"

#include <cmath>

#include "database/coordinates.h"
#include "database/entity/front.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "geometry/classic_vectors.h"

namespace zr
{

ZrGeVector3d TextPlace::direction() const
{
    // The rotation counts from perpVector(), the same vector from which transformBy() measures the
    // new angle.
    const ZrGeVector3d& normal = extrusion.normal();
    const ZrGeVector3d x = normal.perpVector();
    return x * std::cos(rotation) + normal.crossProduct(x) * std::sin(rotation);
}

TextPlace::Frame TextPlace::frame() const
{
    // Height scales both vectors and the flags change their signs: height 2, widthFactor 0.5 and
    // isBackward give an x of length 1 that runs against the baseline.
    const ZrGeVector3d along = direction() * (isBackward ? -height : height);
    const ZrGeVector3d rise = up() * (isUpsideDown ? -height : height);
    // The lean is taken before the width factor, so wider letters lean no further: at height 2 and
    // a tangent of 0.25 the tops move by 0.5.
    return {position, along * widthFactor, rise + along * std::tan(obliquing)};
}

ZrGePoint2d TextPlace::Frame::from(const ZrGePoint3d& p) const
{
    // Solves p = origin + x * a + y * b with cross products, which also holds for leaning frames,
    // where x and y aren't perpendicular.
    const ZrGeVector3d way = p - origin, normal = x.crossProduct(y);
    const double area = normal.lengthSqrd();
    if (area == 0)
        return {};
    return {way.crossProduct(y).dotProduct(normal) / area, x.crossProduct(way).dotProduct(normal) / area};
}

static ZrGeMatrix3d systemOf(const ZrDbDatabase& drawing)
{
    ZrGeMatrix3d toWorld;
    return zrdbUcsMatrix(toWorld, &drawing) ? toWorld : ZrGeMatrix3d::kIdentity;
}

std::optional<ZrGeVector3d> readerOf(const ZrDbDatabase* drawing)
{
    // No reader means that transformBy() lets the text be shown mirrored.
    if (!drawing || drawing->mirrtext())
        return {};
    return systemOf(*drawing) * ZrGeVector3d::kXAxis;
}

std::optional<ZrGeVector3d> readerOf(const ZrDbDatabase* drawing, const ZrGeVector3d& x,
                                     const ZrGeVector3d& y)
{
    const auto reader = readerOf(drawing);
    if (!reader)
        return {};
    // Letters show their right side towards x cross y; if that points away from the viewer, they
    // are mirror writing.
    const ZrGeVector3d front = x.crossProduct(y), viewer = systemOf(*drawing) * ZrGeVector3d::kZAxis;
    // The limit grows with the length of front, so the size of the letters doesn't matter, and a
    // text seen edge-on doesn't count as mirror writing.
    const bool isMirrorWriting = front.dotProduct(viewer) < -1e-9 * front.length();
    // Turning the reader round makes mirror writing count as upright the way it already stands.
    return isMirrorWriting && !isUpright(x, -front, *reader) ? -*reader : *reader;
}

bool isUpright(const ZrGeVector3d& text, const ZrGeVector3d& normal, const ZrGeVector3d& reader)
{
    constexpr double straight = 1e-9;
    // The cosine of the angle between both, so text must have a length. Within 1e-9 of a right
    // angle the second test decides: with the reader along X and the normal along Z, text along +Y
    // is upright and along -Y isn't.
    const double along = text.dotProduct(reader) / text.length();
    return along > straight || (along > -straight && text.dotProduct(normal.crossProduct(reader)) > 0);
}

bool runsBack(const ZrGeVector3d& before, const ZrGeVector3d& mirrored, const ZrGeVector3d& normal,
              const ZrGeVector3d& reader)
{
    // Upright text at 0 degrees whose image runs at 180 has to run back; text at 180 whose image
    // runs at 170 stays as it is, as both point nearly the same way.
    return isUpright(before, normal, reader) ? !isUpright(mirrored, normal, reader)
                                             : before.dotProduct(mirrored) < 0;
}

bool TextPlace::transformBy(const ZrGeMatrix3d& matrix, std::optional<ZrGeVector3d> reader,
                            ZrGePoint2d centre)
{
    const Frame old = frame();
    Frame next{matrix * old.origin, matrix * old.x, matrix * old.y};
    const ZrGeVector3d lift = matrix * extrusion.normal(), front = frontAfter(matrix, extrusion.normal());
    ZrGeVector3d normal = next.x.crossProduct(next.y);
    // Written this way round so that a NaN fails as well. No member has been changed up to here.
    if (!(normal.length() > 0))
        return false;
    normal = normal / normal.length();
    // The cross product points to either side, depending on the mirroring; front settles which one
    // the text faces.
    if (normal.dotProduct(front) < 0)
        normal = -normal;

    // One flag alone mirrors the letters, while both together amount to half a turn.
    const bool wasMirrored = isBackward != isUpsideDown;
    bool isMirrored = next.x.crossProduct(next.y).dotProduct(normal) < 0;
    const ZrGeVector3d before = direction() * (isBackward ? -1.0 : 1.0);
    if (isMirrored != wasMirrored && reader) {
        // Taken before a vector is negated, because the origin is worked out from it afterwards.
        const ZrGePoint3d middle = next.at(centre);
        (runsBack(before, next.x, normal, *reader) ? next.x : next.y).negate();
        // Negating one vector turned the sign of the lean. With x (1, 0) and y (0.3, 1), x becomes
        // (-1, 0) and y (-0.3, 1), so their dot product is 0.3 again.
        next.y -=
            next.x * (2 * next.y.dotProduct(next.x) / next.x.lengthSqrd()); // italics go on leaning forwards
        next.origin = middle - next.x * centre.x - next.y * centre.y;
        isMirrored = wasMirrored;
    }
    if (isMirrored != wasMirrored) // by a mirror across the text, or along it
        (before.dotProduct(next.x) < 0 ? isBackward : isUpsideDown) ^= true;

    // Takes back the sign that frame() gives to x, which leaves the direction of the baseline.
    const ZrGeVector3d along = next.x / next.x.length() * (isBackward ? -1.0 : 1.0);
    const ZrGeVector3d rise = normal.crossProduct(along) * (isUpsideDown ? -1.0 : 1.0);
    // Just the part of y across the baseline is height; what a shearing matrix adds along it goes
    // to the obliquing.
    const double newHeight = next.y.dotProduct(rise);
    const ZrGeVector3d xAxis = normal.perpVector();
    position = next.origin;
    // frame() multiplies x by both height and widthFactor, hence the division.
    widthFactor = next.x.length() / newHeight;
    obliquing = std::atan2(next.y.dotProduct(along) * (isBackward ? -1 : 1), newHeight);
    // Rounding noise would keep out() from choosing its short form, which wants exactly 0.
    if (std::fabs(obliquing) < 1e-12)
        obliquing = 0;
    height = newHeight;
    rotation = fixangle(std::atan2(along.dotProduct(normal.crossProduct(xAxis)), along.dotProduct(xAxis)));
    // The thickness follows the image of the old normal: doubled by a matrix that scales by 2
    // along it, and negated if the new normal faces the other way.
    extrusion.set(normal, extrusion.thickness() * lift.dotProduct(normal));
    return true;
}

void TextPlace::copy(const TextPlace& other)
{
    position = other.position;
    extrusion.set(other.extrusion.normal(), other.extrusion.thickness());
    height = other.height;
    widthFactor = other.widthFactor;
    obliquing = other.obliquing;
    rotation = other.rotation;
    isBackward = other.isBackward;
    isUpsideDown = other.isUpsideDown;
}

// Nearly all texts stand upright in the plane of the drawing.
void TextPlace::out(ZrDbDwgFiler* filer) const
{
    // The short form is for what in() can fill in without reading: the Z axis, no thickness, no
    // lean and no flags.
    const bool isPlain = extrusion.isUsual() && obliquing == 0 && !isBackward && !isUpsideDown;
    filer->writeBool(isPlain);
    filer->writePoint(position);
    filer->writeReal(height);
    filer->writeReal(widthFactor);
    filer->writeReal(rotation);
    if (isPlain)
        return;
    filer->writeVector(extrusion.normal());
    filer->writeReal(extrusion.thickness());
    filer->writeReal(obliquing);
    filer->writeBool(isBackward);
    filer->writeBool(isUpsideDown);
}

void TextPlace::in(ZrDbDwgFiler* filer)
{
    const bool isPlain = filer->readBool();
    position = filer->readPoint();
    height = filer->readReal();
    widthFactor = filer->readReal();
    rotation = filer->readReal();
    // Read in a statement of its own, since the order in which arguments are evaluated isn't fixed
    // and the normal was written before the thickness.
    const ZrGeVector3d normal = isPlain ? ZrGeVector3d::kZAxis : filer->readVector();
    extrusion.set(normal, isPlain ? 0 : filer->readReal());
    obliquing = isPlain ? 0 : filer->readReal();
    // For a plain text the && stops before the filer is asked, as there are no more values of this
    // text to read.
    isBackward = !isPlain && filer->readBool();
    isUpsideDown = !isPlain && filer->readBool();
}

} // namespace zr
