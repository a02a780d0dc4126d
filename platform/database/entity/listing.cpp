/*
 * Prints what an entity is as lines of label and value. ZrDbEntity::list writes what all kinds
 * share and then calls subList, where the classes add their own lines; many end in
 * ZrDbCurve::subList, which begins with ZrDbEntity::subList and so with the labelled fields that
 * ListedFields picks out. Lengths, areas and angles take their form from the working database, not
 * from the entity's own. Points and directions are held in world coordinates and turned into the
 * user's just before they are printed, so callers must not turn them beforehand.
 */
#include "database/entity/listing.h"

#include <algorithm>
#include <cmath>

#include "database/annotation_scales.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/dimensions/measured_space.h"
#include "database/dynamic_blocks.h"
#include "database/held_fields.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/polylines/flat_polyline_data.h"
#include "database/polylines/vertex_edit.h"
#include "database/reserved_names.h"
#include "database/text/paragraph_codes.h"
#include "database/unit_texts.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHelix.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbSymbolTable.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbViewport.h"
#include "geometry/curves3d.h"
#include "geometry/points.h"

namespace
{

// Without a working database it falls back on decimal units with four digits.
ZrString number(double value)
{
    const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase();
    return distanceText(value, {drawing ? drawing->lunits() : 2, drawing ? drawing->luprec() : 4});
}

// Empty if the record can't be opened; the line is then printed with its label alone.
ZrString nameOf(ZrDbObjectId record)
{
    const ZrDbObjectPointer<ZrDbSymbolTableRecord> open(record);
    return open ? open->getName() : ZrString();
}

} // namespace

void zr::listArea(double area)
{
    const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase();
    listText(Message::ListedArea,
             areaText(area, {drawing ? drawing->lunits() : 2, drawing ? drawing->luprec() : 4}));
}
// Labels are set flush right in 18 columns, so that the colons stand below each other: "Radius"
// gets twelve blanks in front. A longer label isn't cut but pushes its colon to the right.
void zr::listText(unsigned label, const wchar_t* value)
{
    aprintf(L"%18s: %s\n", zr::databaseText(label), value);
}
void zr::listCount(unsigned label, int count)
{
    aprintf(L"%18s: %d\n", zr::databaseText(label), count);
}
void zr::listDistance(unsigned label, double distance)
{
    listText(label, number(distance));
}
// For the size of a turn, which doesn't depend on where the user's X axis points. Angles that do
// go through listDirection.
void zr::listAngle(unsigned label, double radians)
{
    const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase();
    const UnitForm usual{drawing ? drawing->aunits() : 0, drawing ? drawing->auprec() : 0};
    listText(label, turnText(radians, formOfMeasured(radians, usual)));
}
// For ratios: they have no unit, so only the precision is taken from the drawing and not the form
// of its lengths.
static ZrString factor(double value)
{
    const ZrDbDatabase* const drawing = zrdbHostApplicationServices()->workingDatabase();
    return smallNumberText(value, drawing ? drawing->luprec() : 4);
}

static void listTriple(unsigned label, const ZrString& x, const ZrString& y, const ZrString& z)
{
    aprintf(L"%18s: X=%s  Y=%s  Z=%s\n", zr::databaseText(label), x, y, z);
}
void zr::listPoint(unsigned label, const ZrGePoint3d& point)
{
    // A copy, since zrdbWcs2Ucs changes what it is given.
    ZrGePoint3d own = point;
    zrdbWcs2Ucs(own);
    listTriple(label, number(own.x), number(own.y), number(own.z));
}

using zr::listAngle, zr::listCount, zr::listDirection, zr::listDistance, zr::listPoint, zr::listText;

namespace
{

// An angle in the plane of a flat entity, counted from the user's own X axis. Where the entity lies across
// his plane that axis says nothing, and the entity's own one counts.
double fromUsersAxis(double angle, const ZrGeVector3d& normal)
{
    // The angle becomes a direction in the world and then one in the user's coordinates. With the
    // normal along Z and the user's axes turned by 30 degrees about it, 90 degrees in the entity
    // is listed as 60.
    const ZrGeMatrix3d toWorld = ZrGeMatrix3d::planeToWorld(normal);
    ZrGeVector3d way = toWorld * ZrGeVector3d(std::cos(angle), std::sin(angle), 0), up = normal;
    zrdbWcs2Ucs(way);
    zrdbWcs2Ucs(up);
    constexpr double within = 1e-6; // planes of surveyed places are rounded
    // The normal has no part across the user's Z if both planes are parallel. One that points down
    // passes as well, and its angle is then given as seen from above.
    return std::hypot(up.x, up.y) <= within ? std::atan2(way.y, way.x) : angle;
}

} // namespace

// The normal must be that of the plane in which the angle is counted, or it is turned the wrong
// way.
void zr::listDirection(unsigned label, double angle, const ZrGeVector3d& normal)
{
    aprintf(L"%18s: %.12q4\n", zr::databaseText(label), fromUsersAxis(angle, normal));
}

namespace
{

// What shapes and texts have in common.
void listSlanted(double rotation, const ZrGeVector3d& normal, double widthFactor, double slant)
{
    listDirection(Message::ListedRotation, rotation, normal);
    listText(Message::ListedWidthFactor, factor(widthFactor));
    // Upright is the usual case and gets no line.
    if (slant != 0)
        listAngle(Message::ListedSlant, slant);
}

// Takes any class with a getVertexAt that reports a status. The first index refused ends the list,
// so there may be fewer than four points.
template <class Area> void listCorners(const Area& area)
{
    ZrGePoint3d corner;
    for (int i = 0; i < 4 && area.getVertexAt(i, corner) == Zorv::eOk; ++i)
        listPoint(Message::ListedPoint, corner);
}

ZrString sheetOf(ZrDbObjectId block) // empty: it is no sheet's
{
    // From the block to its layout to the name. If either can't be opened the next step gets a
    // null id, and the result is empty.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    const ZrDbObjectPointer<ZrDbLayout> layout(record ? record->getLayoutId() : ZrDbObjectId());
    return layout ? layout->getLayoutName() : ZrString();
}

} // namespace

void ZrDbEntity::list() const
{
    // A class without a DXF name is listed by its class name, and a proxy by the name of the class
    // it stands in for.
    const wchar_t* const name = isA()->dxfName();
    const auto* const unknown = ZrDbProxyEntity::cast(this);
    aprintf(L"%18s\n", unknown ? unknown->originalClassName() : ZrString(name ? name : isA()->name()));
    listText(Message::ListedLayer, layer());
    // An entity that is in no database has neither a place nor a handle to show.
    if (const ZrDbDatabase* const drawing = database()) {
        const ZrDbObjectId block = ownerId();
        // Model space is asked for before sheetOf, which would otherwise print the name of the
        // layout that belongs to it. What is neither model space nor a sheet is listed as a block.
        if (block == drawing->modelSpaceId())
            aprintf(L"%18s\n", zr::databaseText(Message::ListedModelSpace));
        else if (const ZrString sheet = sheetOf(block); !sheet.empty())
            listText(Message::ListedSheet, sheet);
        else
            listText(Message::ListedBlock, nameOf(block));
        aprintf(L"%18s: %llX\n", zr::databaseText(Message::ListedHandle), getZrDbHandle().value());
    }
    // Colour, linetype and thickness get a line only where they differ from the usual: by layer,
    // none set, zero.
    if (!color().isByLayer())
        listText(Message::ListedColor, color().isByBlock() ? zrdbGetReservedString(ZrDb::kByBlockName, true)
                                                           : color().colorNameForDisplay());
    if (impEntity()->linetype)
        listText(Message::ListedLinetype, linetype());
    // Null for entities that have no plane of their own.
    const ZrDbExtrusion* const extrusion = impEntity()->extrusion();
    if (extrusion && extrusion->thickness() != 0)
        listDistance(Message::ListedThickness, extrusion->thickness());
    subList();
}

namespace
{

// Is handed the fields of an entity one after the other and prints those that carry a label. To
// show a further field of a class that lists itself this way, it is enough to give its mark a
// label.
class ListedFields : public zr::FieldsOneByOne<ListedFields>
{
public:
    explicit ListedFields(const ZrDbEntity& entity) : FieldsOneByOne(nullptr, false), m_entity(entity) {}

    template <class T> void one(const zr::FieldMark& mark, const T& value)
    {
        if (!mark.label)
            return;
        // The type chooses the form. bool has to be asked for before the integral types, to which
        // it belongs too, or it would be listed as 1 or 0. Types not named here are passed over
        // without a line.
        if constexpr (std::is_same_v<T, double>)
            listNumber(mark, value);
        else if constexpr (std::is_same_v<T, ZrGePoint3d>)
            listPoint(mark.label, value);
        else if constexpr (std::is_same_v<T, ZrGeVector3d>)
            listWay(mark.label, value);
        else if constexpr (std::is_same_v<T, ZrString>)
            listText(mark.label, value);
        else if constexpr (std::is_same_v<T, ZrDbObjectId>)
            listText(mark.label, nameOf(value));
        else if constexpr (std::is_same_v<T, bool>)
            listText(mark.label, zr::databaseText(value ? Message::ListedYes : Message::ListedNo));
        else if constexpr (std::is_integral_v<T>)
            listCount(mark.label, static_cast<int>(value));
    }

private:
    // By value, because it is turned in place. A vector has a direction but no position, so it
    // can't go through listPoint.
    static void listWay(unsigned label, ZrGeVector3d way)
    {
        zrdbWcs2Ucs(way);
        listTriple(label, number(way.x), number(way.y), number(way.z));
    }
    // A double may be a length or an angle, which only its mark tells. Is::Direction may be used
    // only in classes with an extrusion, as its normal is read here without asking.
    void listNumber(const zr::FieldMark& mark, double value)
    {
        if (mark.is == zr::Is::Angle)
            listAngle(mark.label, value);
        else if (mark.is == zr::Is::Direction)
            listDirection(mark.label, value, m_entity.impEntity()->extrusion()->normal());
        else
            listDistance(mark.label, value);
    }

    // Only borrowed: the object lives no longer than the call of subList that makes it.
    const ZrDbEntity& m_entity;
};

} // namespace

// Overrides that don't call this one list none of the labelled fields and must name all they want
// to show.
void ZrDbEntity::subList() const
{
    ListedFields fields(*this);
    imp()->fields(fields);
}

void ZrDbPoint::subList() const
{
    listPoint(Message::ListedPoint, position());
}

// As the user sees it from above; one that he looks along has none.
static void listAngleOf(const ZrDbLine& line)
{
    ZrGeVector3d way = line.endPoint() - line.startPoint();
    // Measured against the line's own length, so that long and short ones are judged alike: at a
    // length of 1000 the limit is 0.000001. A line of no length fails the comparison as well, 0
    // not being greater than 0, and gets no angle.
    const double steep = 1e-9 * way.length();
    zrdbWcs2Ucs(way);
    if (std::hypot(way.x, way.y) > steep)
        aprintf(L"%18s: %.12q4\n", zr::databaseText(Message::ListedAngle), std::atan2(way.y, way.x));
}

void ZrDbCurve::subList() const
{
    ZrDbEntity::subList();
    ZrGePoint3d point;
    // A closed curve has no ends to speak of; classes that want its place shown call
    // listPlaceOfRing themselves.
    if (!isClosed() && getStartPoint(point) == Zorv::eOk)
        listPoint(Message::ListedFrom, point);
    if (!isClosed() && getEndPoint(point) == Zorv::eOk)
        listPoint(Message::ListedTo, point);
    double start = 0, end = 0, value = 0;
    // The length up to the last parameter is the whole one. If either question fails the line is
    // left out.
    if (paramRange(start, end) == Zorv::eOk && lengthAt(end, value) == Zorv::eOk)
        listDistance(Message::ListedLength, value);
    if (const auto* const line = ZrDbLine::cast(this))
        listAngleOf(*line);
    // value is used again here; it is read only after getArea has set it.
    if (isClosed() && getArea(value) == Zorv::eOk)
        zr::listArea(value);
}

// These lines come before those of the curve, so that the centre stands above the ends and the
// length.
void ZrDbEllipse::subList() const
{
    listPoint(Message::ListedCenter, center());
    listDistance(Message::ListedMajorAxis, majorAxis().length());
    listDistance(Message::ListedMinorAxis, minorAxis().length());
    ZrDbCurve::subList();
}

void ZrDbEndlessLine::subList() const
{
    ZrDbEntity::subList(); // without the ends and the length of a curve
}

// From above nobody sees how high it lies. One in the user's plane needs no word.
static void listPlaceBesidePlane(const ZrDbHatch& hatch)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> outline;
    // The outline's first curve is enough: all of a hatch lies in one plane. If it has no start,
    // nothing is printed.
    ZrGePoint3d start;
    if (hatch.getEdges(outline) != Zorv::eOk || outline.empty() || !outline.front()->hasStartPoint(start))
        return;
    ZrGePoint3d own = start;
    ZrGeVector3d up = hatch.normal();
    zrdbWcs2Ucs(own);
    zrdbWcs2Ucs(up);
    constexpr double nothing = 1e-6;
    // The position times the normal gives how far the plane lies from the user's origin. At (3, 2,
    // 5) with the normal (0, 0, 1) that is 5, and the point is listed; at height 0 it isn't. The
    // point printed is start and not own, as listPoint turns it into the user's coordinates
    // itself.
    if (std::fabs(own.asVector().dotProduct(up)) > nothing)
        listPoint(Message::ListedPoint, start);
}

void ZrDbHatch::subList() const
{
    // A gradient has a name and an angle, but neither scale nor spacing.
    if (isGradient()) {
        listText(Message::ListedGradient, gradientName());
        listDirection(Message::ListedPatternAngle, gradientAngle(), normal());
    } else {
        listText(Message::ListedPattern, patternName());
        // A solid fill has no lines, so scale and angle would mean nothing.
        if (!isSolidFill()) {
            // In a user-defined pattern patternScale holds the distance between the lines and is
            // printed as a length; in the others it is a factor.
            if (patternType() == kUserDefined)
                listDistance(Message::ListedPatternSpacing, patternScale());
            else
                listText(Message::ListedPatternScale, factor(patternScale()));
            listDirection(Message::ListedPatternAngle, patternAngle(), normal());
            if (patternType() == kUserDefined && patternDouble())
                listText(Message::ListedPatternCrossed, zr::databaseText(Message::ListedYes));
        }
    }
    listText(Message::ListedFollows,
             zr::databaseText(associative() ? Message::ListedYes : Message::ListedNo));
    listPlaceBesidePlane(*this);
    if (double area = 0; getArea(area) == Zorv::eOk)
        zr::listArea(area);
}

// Of a curve that ends where it begins: contours are told apart by their heights.
static void listPlaceOfRing(const ZrDbCurve& curve)
{
    // ZrDbCurve::subList leaves out the ends of closed curves, so without this nothing would tell
    // where they lie.
    if (ZrGePoint3d start; curve.isClosed() && curve.getStartPoint(start) == Zorv::eOk)
        listPoint(Message::ListedPoint, start);
}

static void listClosed(const ZrDbCurve& curve)
{
    listText(Message::ListedClosed,
             zr::databaseText(curve.isClosed() ? Message::ListedYes : Message::ListedNo));
}

void ZrDbSpline::subList() const
{
    listClosed(*this);
    listCount(Message::ListedDegree, degree());
    listCount(Message::ListedControlPoints, numControlPoints());
    listPlaceOfRing(*this);
    ZrDbCurve::subList();
}

// As he types it: one that goes down is seen from above, too.
static bool isClockwiseForUser(const HelixShape& helix)
{
    ZrGeVector3d up = helix.axis;
    zrdbWcs2Ucs(up);
    constexpr double level = 1e-9;
    // The sense turns round if the axis points away from the user: a clockwise helix whose axis
    // goes down is listed as counterclockwise. An axis level with his plane changes nothing.
    return helix.isClockwise != (up.z < -level);
}

void ZrDbHelix::subList() const
{
    const HelixShape& helix = shape();
    constexpr int decimal = 2, digits = 4;
    listPoint(Message::ListedCenter, helix.base);
    listDistance(Message::ListedBaseRadius, helix.baseRadius);
    listDistance(Message::ListedTopRadius, helix.topRadius);
    listDistance(Message::ListedHeight, helix.height);
    // A count of turns and not a length, so it stays decimal with four digits whatever the
    // drawing's units are.
    listText(Message::ListedTurns, distanceText(helix.turns, {decimal, digits}));
    listDistance(Message::ListedTurnHeight, helix.turnHeight());
    listText(Message::ListedTwist,
             zr::databaseText(isClockwiseForUser(helix) ? Message::ListedClockwise
                                                        : Message::ListedCounterclockwise));
    ZrDbCurve::subList();
}

static void listWidths(const ZrDbPolyline& polyline, unsigned segment)
{
    double start = 0, end = 0;
    // A segment whose widths can't be read gets no line.
    if (polyline.getWidthsAt(segment, start, end) != Zorv::eOk)
        return;
    // Equal widths are printed as one number, others as from and to.
    if (start == end)
        return listDistance(Message::ListedWidth, start);
    listText(Message::ListedWidth,
             ZrString::format(zr::databaseText(Message::FromWidthToWidth), number(start), number(end)));
}

static void listVertices(const ZrDbPolyline& polyline)
{
    double width = 0;
    // One width for all is listed once at the top, and not at all if it is zero. Only where there
    // is none do the segments get widths of their own below.
    const bool isEven = polyline.getConstantWidth(width) == Zorv::eOk;
    if (isEven && width != 0)
        listDistance(Message::ListedWidth, width);
    listClosed(polyline);
    listCount(Message::ListedVertices, static_cast<int>(polyline.numVerts()));
    ZrGePoint3d point;
    ZrGeCircArc3d arc;
    for (unsigned i = 0; i < polyline.numVerts(); ++i) {
        polyline.getPointAt(i, point);
        listPoint(Message::ListedPoint, point);
        // Fails on straight segments, which so have no radius listed.
        if (polyline.getArcSegAt(i, arc) == Zorv::eOk)
            listDistance(Message::ListedArcToNext, arc.radius());
        // The last vertex of an open polyline begins no segment: of four vertices the widths 0 to
        // 2 are listed, and width 3 only if it is closed.
        if (!isEven && (polyline.isClosed() || i + 1 < polyline.numVerts()))
            listWidths(polyline, i);
    }
}

void ZrDbPolyline::subList() const
{
    listVertices(*this);
    ZrDbCurve::subList();
}

void ZrDb2dPolyline::subList() const
{
    // Only one without a fit lists its vertices, by way of drawnPolyline. Of others the place is
    // shown if they are closed, and otherwise the ends that ZrDbCurve::subList prints.
    if (polyType() == kNoFit)
        listVertices(*drawnPolyline());
    else
        listPlaceOfRing(*this);
    ZrDbCurve::subList();
}

void ZrDb3dPolyline::subList() const
{
    ZrArray<ZrGePoint3d> vertices; // that it passes: the corners of a rounded one lie beside it
    // Gathered first, because their number is printed above them.
    zr::forEachDrawn<ZrDb3dPolylineVertex>(
        static_cast<const zr::VertexOwnerData&>(*imp()).vertices,
        [&](const ZrDb3dPolylineVertex& vertex) { vertices.append(vertex.position()); });
    listClosed(*this);
    listCount(Message::ListedVertices, vertices.length());
    for (const ZrGePoint3d& vertex : vertices)
        listPoint(Message::ListedPoint, vertex);
    ZrDbCurve::subList();
}

void ZrDbText::subList() const
{
    const auto* const attribute = ZrDbTaggedText::cast(this);
    if (attribute)
        listText(Message::ListedTag, attribute->tag());
    // With a tag the plain text is listed, without one the string as it is held.
    listText(Message::ListedText, attribute ? attribute->plainText() : textString());
    listText(Message::ListedStyle, nameOf(textStyle()));
    // Justified text hangs on its alignment point, so that is the one listed.
    listPoint(Message::ListedPoint, isJustified() ? alignmentPoint() : position());
    listDistance(Message::ListedHeight, height());
    listSlanted(rotation(), normal(), widthFactor(), obliquing());
}

void ZrDbMText::subList() const
{
    listText(Message::ListedText, contents());
    listText(Message::ListedStyle, nameOf(textStyle()));
    listPoint(Message::ListedPoint, location());
    listDistance(Message::ListedHeight, textHeight());
    // Without columns the width that was set is listed, with columns the one that the text really
    // takes.
    listDistance(Message::ListedWidth, columns().kind == TextColumns::None ? width() : actualWidth());
    listDirection(Message::ListedRotation, rotation(), normal());
}

// Others only stand where somebody has put them.
static bool followsWhatItMeasures(const ZrDbDimension& dimension)
{
    // Among the listeners may be objects of other kinds; those don't open as ZrDbDimAssoc, and the
    // loop ends at once for them.
    return std::ranges::any_of(dimension.reactors(), [&](ZrDbObjectId listener) {
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(listener);
        ZrGePoint3d shown;
        for (int i = 0; ties && i < ZrDbDimAssoc::mostPoints; ++i)
            if (ties->follows(i) && dimension.findMeasured(i, shown) &&
                zr::measuredSpace(dimension, ties->pointRef(i).geometry, shown))
                return true;
        return false;
    });
}

void ZrDbDimension::subList() const
{
    // Takes the formatting codes out, so that the words are listed and not their markup.
    const auto plain = [this](const ZrString& text) {
        return zr::plainText(zr::readParagraphs(text, {}, database()));
    };
    listText(Message::ListedText, plain(shownText()));
    // A typed text hides what was measured, so the measurement gets a line of its own.
    if (hasTypedValue())
        listText(Message::ListedMeasure, plain(formatMeasurement()));
    listText(Message::ListedStyle, nameOf(dimensionStyle()));
    listText(Message::ListedFollows,
             zr::databaseText(followsWhatItMeasures(*this) ? Message::ListedYes : Message::ListedNo));
    if (inspection())
        listText(Message::ListedInspection, inspectionLabel() + L"  " + inspectionRate());
    for (int i = 0; i < pointCount(); ++i)
        listPoint(Message::ListedPoint, point(i));
}

void ZrDbFcf::subList() const
{
    listText(Message::ListedText, text());
    listText(Message::ListedStyle, nameOf(dimensionStyle()));
    listPoint(Message::ListedPoint, location());
}

void ZrDbMLeader::subList() const
{
    // The note belongs to this scope and is gone after its line. Without one only a block is
    // named; a leader with neither goes straight on to its style.
    if (const std::unique_ptr<ZrDbMText> note = mtext())
        listText(Message::ListedText, note->contents());
    else if (contentType() == ZrMLeaderLook::Block)
        listText(Message::ListedBlockName, nameOf(look().block));
    if (const ZrDbObjectPointer<ZrDbMLeaderStyle> style(MLeaderStyle()); style)
        listText(Message::ListedStyle, style->name());
    // Each line of a leader gives its first point, and all of them share the one end printed after
    // them. A line must have at least one point, as front() is taken unasked.
    for (const Leader& leader : leaders()) {
        for (const Leader::Line& line : leader.lines)
            listPoint(Message::ListedFrom, line.front());
        listPoint(Message::ListedTo, leader.end);
    }
}

void ZrDbTable::subList() const
{
    ZrString style;
    getTableStyleNameFromDbById(tableStyle(), style);
    listCount(Message::ListedRows, numRows());
    listCount(Message::ListedColumns, numColumns());
    listText(Message::ListedStyle, style);
    listPoint(Message::ListedPoint, position());
    listDistance(Message::ListedWidth, width());
    listDistance(Message::ListedHeight, height());
}

void ZrDbShape::subList() const
{
    listText(Message::ListedShape, name());
    listPoint(Message::ListedPoint, position());
    listDistance(Message::ListedHeight, size());
    listSlanted(rotation(), normal(), widthFactor(), obliquing());
}

// The corners are all it shows: the general fields and the ends of a curve aren't asked for.
void ZrDbFilledArea::subList() const
{
    listCorners(*this);
}

// Only the size of the grid; its vertices could be too many to read.
void ZrDbPolygonMesh::subList() const
{
    listCount(Message::ListedRows, mSize());
    listCount(Message::ListedColumns, nSize());
}

void ZrDbPolyFaceMesh::subList() const
{
    listCount(Message::ListedVertices, vertexCount());
    listCount(Message::ListedFaces, numFaces());
}

void ZrDbViewport::subList() const
{
    ZrDbEntity::subList();
    // 0.02 means one unit on the sheet for fifty in the model. A scale that isn't above zero gets
    // no line.
    if (const double scale = customScale(); scale > 0) // the sheet to the model
        listText(Message::ListedScale, nameOfRatio(scale));
}

void ZrDbBlockReference::subList() const
{
    listText(Message::ListedBlockName, ZrDbBlockRepresentation::nameOf(blockTableRecord()));
    listPoint(Message::ListedPoint, position());
    const ZrGeScale3d scale = blockScale();
    // Three factors without units, each with its sign, so that a mirrored block shows by a
    // negative one.
    listTriple(Message::ListedScale, factor(scale.sx), factor(scale.sy), factor(scale.sz));
    listDirection(Message::ListedRotation, rotation(), normal());
    // Only an array of blocks has rows, columns and their spacing.
    if (const auto* const array = ZrDbMInsertBlock::cast(this)) {
        listCount(Message::ListedRows, array->rows());
        listCount(Message::ListedColumns, array->columns());
        listDistance(Message::ListedRowSpacing, array->rowStep());
        listDistance(Message::ListedColumnSpacing, array->columnStep());
    }
    // Here the tag itself is the label, in the same 18 columns as the others.
    for (int i = 0; i < numAttributes(); ++i) {
        const ZrDbAttribute* const attribute = attributeAt(i);
        aprintf(L"%18s: %s\n", attribute->tag(), attribute->plainText());
    }
}
