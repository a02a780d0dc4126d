/*
 * Draws one symbol of a shape file as strokes at a place in the drawing. The entity stores the
 * place, the style and a number or name, and glyphOf() looks the symbol up in the style's font
 * whenever drawing, extents or name() need it. The glyph itself is not kept, so each of these
 * callers has to handle a null result.
 */
#include "database/ZrDbShape.h"

#include <cmath>

#include "database/curves/snap_points.h"
#include "database/entity/common_answers.h"
#include "database/entity/setters.h"
#include "database/field_versions.h"
#include "database/held_fields.h"
#include "database/text/place.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrFontDescription.h"
#include "fonts/stroke_font.h"
#include "geometry/plane.h"
#include "gi/ZrGiContext.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbShape, L"ZrDbEntity", zrrxInstantiateClass<ZrDbShape>, 0, L"SHAPE")
ZR_FIELD_VERSION(ZrDbShape, 2)

using Status = Zorv::ErrorStatus;

namespace
{

class Data : public ZrDbImpEntity
{
public:
    int tcode() const override { return 4; }
    void fields(zr::Fields& f) override
    {
        ZrDbImpEntity::fields(f);
        f.whole(place);
        f(0, style);
        f.count(0, number);
        // Data from before version 2 has no name; it stays empty and the number decides.
        if (f.since(ZrDbShape::desc(), 2))
            f(0, missingName);
    }

    zr::TextPlace place;
    ZrDbStub* style = nullptr;
    int number = 0;
    ZrString missingName; // while there is no number
};

Data& data(const ZrDbShape* shape)
{
    return static_cast<Data&>(*shape->imp());
}

// Null comes back when the style can't be opened, has no stroke font or has one made for text, and
// when the font lacks the shape. The style record is closed on return, so the glyph must belong to
// fonts that live on after it.
const zr::PenGlyph* glyphOf(const ZrDbShape* shape)
{
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> file(shape->styleId(), ZrDb::kForRead);
    const zr::StrokeFont* const shapes = file ? file->fonts().strokes : nullptr;
    if (!shapes || shapes->isTextFont()) // letters that stand in for a missing file
        return nullptr;
    const ZrString& missing = data(shape).missingName;
    // A stored name comes first and is looked up in the font as it is now. The number counts only
    // while the name is empty.
    return shapes->glyph(missing.empty() ? shape->shapeNumber() : shapes->find(missing));
}

template <class Change> Status change(ZrDbShape* shape, bool valid, const Change& change)
{
    return zr::change(shape, valid, [&] { change(data(shape)); });
}

// Zero is refused along with infinities and values that are not numbers, since a height or width
// factor of 0 would flatten the shape.
bool isSize(double value)
{
    return std::isfinite(value) && value > 0;
}

} // namespace

ZrDbShape::ZrDbShape() : ZrDbEntity(new Data) {}
// The default constructor runs first and creates the Data that these lines write to. The values
// don't pass through the setters' checks.
ZrDbShape::ZrDbShape(int number, ZrDbObjectId style) : ZrDbShape()
{
    data(this).number = number;
    data(this).style = style;
}

int ZrDbShape::shapeNumber() const
{
    return data(this).number;
}
ZrString ZrDbShape::name() const
{
    // The font's own name goes before the stored one, which answers only while no glyph is found.
    const zr::PenGlyph* const glyph = glyphOf(this);
    return glyph ? glyph->name : data(this).missingName;
}
ZrDbObjectId ZrDbShape::styleId() const
{
    return data(this).style;
}
ZrGePoint3d ZrDbShape::position() const
{
    return data(this).place.position;
}
ZrGeVector3d ZrDbShape::normal() const
{
    return data(this).place.extrusion.normal();
}
double ZrDbShape::thickness() const
{
    return data(this).place.extrusion.thickness();
}
double ZrDbShape::size() const
{
    return data(this).place.height;
}
double ZrDbShape::widthFactor() const
{
    return data(this).place.widthFactor;
}
double ZrDbShape::obliquing() const
{
    return data(this).place.obliquing;
}
double ZrDbShape::rotation() const
{
    return data(this).place.rotation;
}

Status ZrDbShape::setShapeNumber(int number)
{
    return change(this, number > 0, [&](Data& shape) { shape.number = number; });
}
Status ZrDbShape::setMissingName(const ZrString& name)
{
    return change(this, true, [&](Data& shape) { shape.missingName = name; });
}
Status ZrDbShape::setStyleId(ZrDbObjectId style)
{
    return change(this, true, [&](Data& shape) { shape.style = style; });
}
Status ZrDbShape::setPosition(const ZrGePoint3d& position)
{
    return change(this, zr::isFinite(position), [&](Data& shape) { shape.place.position = position; });
}
Status ZrDbShape::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).place.extrusion, normal);
}
Status ZrDbShape::setThickness(double thickness)
{
    return zr::setThickness(this, data(this).place.extrusion, thickness);
}
Status ZrDbShape::setSize(double size)
{
    return change(this, isSize(size), [&](Data& shape) { shape.place.height = size; });
}
Status ZrDbShape::setWidthFactor(double factor)
{
    return change(this, isSize(factor), [&](Data& shape) { shape.place.widthFactor = factor; });
}
Status ZrDbShape::setObliquing(double angle)
{
    // Leaning grows with the tangent, which has no bound near a right angle. The limit lets 1.5
    // pass, with a cosine of about 0.07, and refuses 1.57, at about 0.0008.
    return change(this, std::isfinite(angle) && std::fabs(std::cos(angle)) > 1e-3,
                  [&](Data& shape) { shape.place.obliquing = angle; });
}
Status ZrDbShape::setRotation(double angle)
{
    return change(this, std::isfinite(angle), [&](Data& shape) { shape.place.rotation = angle; });
}

unsigned ZrDbShape::subSetAttributes(ZrGiDrawableTraits* traits)
{
    const unsigned flags = ZrDbEntity::subSetAttributes(traits);
    // The thickness goes to the traits, because the polylines in subWorldDraw() are given only
    // points and a normal.
    if (traits)
        traits->setThickness(thickness());
    return flags;
}

bool ZrDbShape::subWorldDraw(ZrGiWorldDraw* draw)
{
    const zr::PenGlyph* const glyph = glyphOf(this);
    if (!glyph) {
        // Only a font that stands in for another is reported. A style that can't be opened, or a
        // symbol that its own file lacks, draws nothing and stays silent.
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> file(styleId());
        if (file && file->fonts().isStandIn && draw->context())
            draw->context()->missesShapes(file->fileName());
        return true;
    }
    const auto frame = data(this).place.frame();
    const ZrGeVector3d up = normal();
    std::vector<ZrGePoint3d> points;
    for (const ZrGePoint2d& point : glyph->points)
        points.push_back(frame.at(point));
    // The strokes lie one after another in points, and counts holds the length of each: with 3 and
    // 2, the first takes points 0 to 2 and the second 3 and 4. Together the counts must not exceed
    // the points. A nonzero answer from polyline() ends the drawing early.
    const ZrGePoint3d* next = points.data();
    for (const int count : glyph->counts) {
        if (draw->geometry().polyline(static_cast<unsigned>(count), next, &up))
            break;
        next += count;
    }
    return true;
}

// A shape without its file is where it stands.
Status ZrDbShape::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = {};
    const auto frame = data(this).place.frame();
    if (const zr::PenGlyph* const glyph = glyphOf(this))
        for (const ZrGePoint2d& point : glyph->points) {
            // Each point counts at both ends of the thickness, which runs along the normal.
            extents.grow(frame.at(point));
            extents.grow(frame.at(point) + normal() * thickness());
        }
    if (!extents.isValid())
        extents.grow(position());
    return Zorv::eOk;
}

Status ZrDbShape::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(position(), normal()), plane, planarity);
}

void ZrDbShape::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

Status ZrDbShape::subTransformBy(const ZrGeMatrix3d& matrix)
{
    return data(this).place.transformBy(matrix) ? Zorv::eOk : Zorv::eSingular;
}

Status ZrDbShape::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    points.append(position());
    return Zorv::eOk;
}
Status ZrDbShape::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // The position is the one stretch point, so any index moves the whole shape.
    if (!indices.isEmpty())
        data(this).place.position += offset;
    return Zorv::eOk;
}

Status ZrDbShape::subGetOsnapPoints(int mode, long long, const ZrGePoint3d&, const ZrGePoint3d&,
                                    const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                    const ZrGeMatrix3d&) const
{
    return zr::answerInsertion(position(), mode, points);
}
