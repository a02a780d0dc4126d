/*
 * Draws and edits a tolerance: rows of framed boxes built from one string that holds line breaks,
 * box separators and groups of sign letters. Drawer does the whole layout in its constructor, so
 * the pieces, the width and the bottom are known as soon as it exists. Drawing, exploding,
 * extents, end snaps and transforming each build a fresh one, as the entity stores no layout. The
 * location is the middle of the first drawn row's left edge, and the picture grows from there
 * along the direction and downwards.
 */
#include "database/ZrDbFcf.h"

#include <algorithm>
#include <cmath>

#include "database/curves/snap_points.h"
#include "database/dimensions/leader_data.h"
#include "database/dimensions/own_values.h"
#include "database/dimensions/size_picture.h"
#include "database/dimensions/strokes.h"
#include "database/dimensions/styled_pieces.h"
#include "database/entity/common_answers.h"
#include "database/entity/front.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbMText.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbFcf, L"ZrDbEntity", zrrxInstantiateClass<ZrDbFcf>, 0, L"TOLERANCE")

using Status = Zorv::ErrorStatus;
using Data = zr::FcfData;

// The cast is unchecked and holds because the constructor hands a Data to the base. A const
// tolerance still yields a mutable reference, so const methods must not write through it.
Data& zr::dataOf(const ZrDbFcf* tolerance)
{
    return static_cast<Data&>(*tolerance->imp());
}
static Data& data(const ZrDbFcf* tolerance)
{
    return zr::dataOf(tolerance);
}

namespace
{

// Strokes are given in units of the letter height, with the origin at the lower left; drawSign
// scales and places them.
struct Sign {
    wchar_t letter;
    std::vector<zr::Stroke> strokes;
};
const std::vector<Sign>& signs()
{
    using enum zr::Stroke::Kind;
    // Each ZR_SIGN in the included table becomes one entry, and the variadic part lets a stroke
    // list contain commas. The table is built once, on the first call.
    static const std::vector<Sign> all{
#define ZR_SIGN(letter, ...) {letter, {__VA_ARGS__}},
#include "database/dimensions/tolerance_signs.inc"
#undef ZR_SIGN
    };
    return all;
}

// Splits at each separator and keeps empty parts, so an empty string gives one empty part. With
// "a%%vb" and "%%v", the first part ends at 1 and the next starts at 4. The separator must not be
// empty, or the search would never advance.
std::vector<ZrString> parts(const ZrString& whole, const ZrString& between)
{
    std::vector<ZrString> all;
    for (std::size_t from = 0; from != whole.npos;) {
        const std::size_t to = whole.find(between, from);
        all.push_back(whole.substr(from, to == whole.npos ? to : to - from));
        from = to == whole.npos ? to : to + between.size();
    }
    return all;
}

// Boxes beside and below one another. Drawn from the location along the direction.
class Drawer
{
public:
    // The initializers rely on the order of the member declarations: the height is computed from
    // the look, which must therefore be declared before it.
    explicit Drawer(const ZrDbFcf& tolerance)
        : m_tolerance(tolerance), m_data(data(&tolerance)), m_look(zr::lookOf(tolerance, m_data.style)),
          m_height(m_look.dimtxt() * zr::scaleOf(m_look)), m_pieces(tolerance)
    {
        ZrString text = m_data.text;
        text.replaceAll(L"^J", L"\n");
        double middle = 0;
        for (const ZrString& line : parts(text, L"\n")) {
            double at = 0;
            for (const ZrString& box : parts(line, L"%%v"))
                if (!box.empty())
                    at = drawBox(box, at, middle);
            // A line without boxes takes up no row, so the next one is drawn in its place.
            if (at > 0)
                middle -= boxHeight();
            m_width = std::max(m_width, at);
        }
        // The loop leaves middle one row below the last. With letters 2.5 high a row is 5 high:
        // two rows have their middles at 0 and -5, middle ends at -10 and the bottom is -7.5.
        // Without rows the bottom equals the top and the width is 0.
        m_bottom = middle + boxHeight() / 2;
    }

    zr::Pieces take() { return m_pieces.take(); }
    // Maps distances in the picture to world points: x along the direction, y along the normal
    // crossed with it. They are true distances only while the direction has unit length, which is
    // why subTransformBy normalizes it.
    ZrGePoint3d at(double x, double y) const
    {
        return m_data.location + m_data.direction * x +
               m_data.plane.normal().crossProduct(m_data.direction) * y;
    }
    double boxHeight() const { return 2 * m_height; }
    double width() const { return m_width; }
    double bottom() const { return m_bottom; }

private:
    // Draws the contents from left to right, then the frame, whose right side depends on where
    // they ended. The result is that right side, where the next box of the row begins.
    double drawBox(const ZrString& contents, double left, double middle)
    {
        double x = left + m_height / 2;
        const ZrString mark = L"{\\Fgdt;";
        for (std::size_t from = 0; from < contents.size();) {
            // A missing mark or brace counts as found at the end, so an unclosed group runs to the
            // end of the box. In "{\Fgdt;j}0.1" the mark takes 0 to 6, the sign is at 7, the brace
            // at 8, and plain text resumes at 9.
            const std::size_t sign = std::min(contents.find(mark, from), contents.size());
            x = drawText(contents.substr(from, sign - from), x, middle);
            const std::size_t end = std::min(contents.find(L'}', sign), contents.size());
            for (std::size_t i = sign + mark.size(); i < end; ++i)
                x = drawSign(contents[i], x, middle);
            from = end + 1;
        }
        // Half a letter height is left free on either side. A box with one sign from the table, at
        // height 2.5, is 1.25 + 3.125 + 1.25 = 5.625 wide.
        const double right = x + m_height / 2, half = boxHeight() / 2;
        const ZrGePoint3d corners[] = {at(left, middle - half), at(right, middle - half),
                                       at(right, middle + half), at(left, middle + half)};
        for (int i = 0; i < 4; ++i)
            m_pieces.addLine(corners[i], corners[(i + 1) % 4], {m_look.dimclrd()});
        return right;
    }

    double drawText(const ZrString& contents, double x, double middle)
    {
        if (contents.empty())
            return x;
        auto text = std::make_unique<ZrDbMText>();
        text->setNormal(m_data.plane.normal());
        text->setDirection(m_data.direction);
        text->setTextStyle(m_look.dimtxsty());
        text->setTextHeight(m_height);
        text->setAttachment(ZrDbMText::kMiddleLeft);
        text->setContents(contents);
        text->setLocation(at(x, middle));
        // The width must be read before the text is moved into the pieces, since the pointer is
        // empty afterwards.
        const double width = text->actualWidth();
        m_pieces.add(std::move(text), {m_look.dimclrt()});
        return x + width;
    }

    // Letters without an entry in the table are drawn as ordinary text, so they still appear and
    // take up their own width.
    double drawSign(wchar_t letter, double x, double middle)
    {
        constexpr double between = 0.25;
        const auto sign = std::ranges::find(signs(), letter, &Sign::letter);
        if (sign == signs().end())
            return drawText(ZrString(1, letter), x, middle);
        const ZrGeVector3d along = m_data.direction * m_height, normal = m_data.plane.normal();
        ZrGeMatrix3d matrix;
        // The origin lies half a letter height below the middle of the row, which centres the sign
        // on it. All three axes have the length of the letter height, so the strokes scale evenly.
        matrix.setCoordSystem(at(x, middle - m_height / 2), along, normal.crossProduct(along),
                              normal * m_height);
        for (const zr::Stroke& stroke : sign->strokes) {
            std::unique_ptr<ZrDbEntity> piece = zr::strokeEntity(stroke);
            if (piece->transformBy(matrix) == Zorv::eOk)
                m_pieces.add(std::move(piece), {m_look.dimclrt()});
        }
        // The advance is fixed at 1.25 letter heights, whatever the strokes cover and even if a
        // piece couldn't be transformed.
        return x + (1 + between) * m_height;
    }

    const ZrDbFcf& m_tolerance;
    // Refers to the live data: at() follows later changes to the entity, while the width and
    // bottom stay as laid out.
    const Data& m_data;
    const ZrDbHeader m_look;
    const double m_height; // of letters
    zr::StyledPieces m_pieces;
    double m_width = 0, m_bottom = 0;
};

} // namespace

ZrDbFcf::ZrDbFcf() : ZrDbEntity(new Data) {}

const ZrString& ZrDbFcf::text() const
{
    return data(this).text;
}
ZrGePoint3d ZrDbFcf::location() const
{
    return data(this).location;
}
ZrGeVector3d ZrDbFcf::direction() const
{
    return data(this).direction;
}
ZrGeVector3d ZrDbFcf::normal() const
{
    return data(this).plane.normal();
}
ZrDbObjectId ZrDbFcf::dimensionStyle() const
{
    return zr::usedDimensionStyle(*this, data(this).style);
}
Status ZrDbFcf::setText(const wchar_t* text)
{
    return zr::change(this, true, [&] { data(this).text = text; });
}
Status ZrDbFcf::setLocation(const ZrGePoint3d& location)
{
    return zr::setValue(this, data(this).location, location);
}
Status ZrDbFcf::setOrientation(const ZrGeVector3d& normal, const ZrGeVector3d& direction)
{
    return zr::setOrientation(this, data(this), normal, direction);
}
Status ZrDbFcf::setDimensionStyle(ZrDbObjectId style)
{
    return zr::change(this, zr::isDimensionStyle(style), [&] { data(this).style = style; });
}

// Appends the rectangle around all rows, counterclockwise from the lower left. It is as wide as
// the widest row, so shorter rows leave part of it empty.
void ZrDbFcf::getBoundingPoints(ZrArray<ZrGePoint3d>& corners) const
{
    Drawer drawer(*this);
    const double top = drawer.boxHeight() / 2;
    corners.append(drawer.at(0, drawer.bottom()));
    corners.append(drawer.at(drawer.width(), drawer.bottom()));
    corners.append(drawer.at(drawer.width(), top));
    corners.append(drawer.at(0, top));
}

// Filing

void zr::FcfData::fields(zr::Fields& f)
{
    // The base's fields come first. Whatever goes by the sequence of these calls depends on it
    // staying as it is.
    ZrDbImpEntity::fields(f);
    f(0, plane);
    f(0, style);
    f(0, location);
    f(0, direction);
    f(0, text);
}

void ZrDbFcf::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    zr::writeOwnRecords(*filer, *this);
}

Status ZrDbFcf::dwgInFields(ZrDbDwgFiler* filer)
{
    // Reads in the order in which dwgOutFields writes: the base's part, then the own records.
    ZrDbEntity::dwgInFields(filer);
    zr::readOwnRecords(*filer, *this);
    return filer->filerStatus();
}

// As an entity

unsigned ZrDbFcf::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return ZrDbEntity::subSetAttributes(traits) | ZrGiAttribute::Nests | ZrGiAttribute::Compound;
}
bool ZrDbFcf::subWorldDraw(ZrGiWorldDraw* draw)
{
    Drawer drawer(*this);
    for (const auto& piece : drawer.take())
        draw->geometry().draw(piece.get());
    return true;
}
Status ZrDbFcf::subExplode(ZrArray<void*>& pieces) const
{
    Drawer drawer(*this);
    // Releasing each piece leaves it to the caller, who must delete it or add it somewhere.
    for (auto& piece : drawer.take())
        pieces.append(piece.release());
    return Zorv::eOk;
}

Status ZrDbFcf::subGetGeomExtents(ZrDbExtents& extents) const
{
    ZrArray<ZrGePoint3d> corners;
    getBoundingPoints(corners);
    // Cleared first, so that nothing the caller had in it widens the result.
    extents = {};
    for (const ZrGePoint3d& corner : corners)
        extents.grow(corner);
    return Zorv::eOk;
}
Status ZrDbFcf::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(location(), normal()), plane, planarity);
}
void ZrDbFcf::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

// A mirrored one stays readable, in the place of its picture.
Status ZrDbFcf::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& tolerance = data(this);
    // Laid out before anything changes, because the mirrored case below needs the width of the old
    // picture.
    Drawer drawer(*this);
    const ZrGeVector3d along = matrix * tolerance.direction;
    bool isMirrored = false;
    // A direction that collapses to zero is refused before the plane is touched.
    if (along.isZeroLength() || !zr::transformFront(tolerance.plane, matrix, isMirrored))
        return Zorv::eSingular;
    tolerance.direction = along.normal();
    tolerance.location = matrix * tolerance.location;
    // The picture now runs backwards from its location, so the location moves to the far end and
    // the direction turns round. Mirroring x at 0 with a width of 10 and a location at 0 gives the
    // direction -x; the location becomes -10, the direction +x, and the picture still covers -10
    // to 0.
    if (isMirrored && zr::readable(tolerance.direction, normal()) != tolerance.direction) {
        // Only blocks also enlarge what they mirror, with its letters: see enlargeAsSeen.
        tolerance.location += tolerance.direction * drawer.width() * matrix.scale();
        tolerance.direction.negate();
    }
    return Zorv::eOk;
}

Status ZrDbFcf::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    return subGetStretchPoints(points);
}
Status ZrDbFcf::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    return subMoveStretchPointsAt(indices, offset);
}
Status ZrDbFcf::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(location());
    return Zorv::eOk;
}
Status ZrDbFcf::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // There is a single point, so the tolerance moves once, however many indices are given.
    if (!indices.isEmpty())
        data(this).location += offset;
    return Zorv::eOk;
}
Status ZrDbFcf::subGetOsnapPoints(int mode, long long, const ZrGePoint3d&, const ZrGePoint3d&,
                                  const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                  const ZrGeMatrix3d&) const
{
    if (mode == zr::SnapInsertion)
        points.append(location());
    // The ends are the corners of the whole rectangle, not those of each box.
    if (mode == zr::SnapEnd)
        getBoundingPoints(points);
    return Zorv::eOk;
}
