// What each entity puts into exchange files.
#include "database/exchange/fields.h"

#include <algorithm>
#include <utility>

#include "database/annotation_scales.h"
#include "database/exchange/kinds/assoc_fields.h"
#include "database/exchange/kinds/dimension_fields.h"
#include "database/exchange/kinds/hatch_fields.h"
#include "database/exchange/kinds/helix_fields.h"
#include "database/exchange/kinds/image_fields.h"
#include "database/exchange/kinds/layout_fields.h"
#include "database/exchange/kinds/mleader_fields.h"
#include "database/exchange/kinds/mline_fields.h"
#include "database/exchange/kinds/object_fields.h"
#include "database/exchange/kinds/table_fields.h"
#include "database/exchange/kinds/viewport_fields.h"
#include "database/exchange/others/text_frame.h"
#include "database/polylines/flat_polyline_data.h"
#include "database/polylines/vertex_data.h"
#include "database/symbol_tables.h"
#include "database/text/text_data.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBreakData.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHelix.h"
#include "database/ZrDbImpBlockReference.h"
#include "database/ZrDbImpPolyline.h"
#include "database/ZrDbImpSpline.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMaterial.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbSequenceEnd.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbTrace.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbVisualStyle.h"
#include "database/ZrDbXline.h"
#include "database/ZrFontDescription.h"
#include "fonts/stroke_font.h"

namespace zr
{

// One template serves both ways: F is the reader or the writer, and each line names a group code
// with the getter and the setter that belong to it. A code changed here changes both at once.
template <class F> void fields(F& f, ZrDbLine& line)
{
    field(f, 39, line, &ZrDbLine::thickness, &ZrDbLine::setThickness, 0.0);
    field(f, 10, line, &ZrDbLine::startPoint, &ZrDbLine::setStartPoint);
    field(f, 11, line, &ZrDbLine::endPoint, &ZrDbLine::setEndPoint);
    field(f, 210, line, &ZrDbLine::normal, &ZrDbLine::setNormal, ZrGeVector3d::kZAxis);
}

template <class F> void fields(F& f, ZrDbPoint& point)
{
    field(f, 39, point, &ZrDbPoint::thickness, &ZrDbPoint::setThickness, 0.0);
    field(f, 10, point, &ZrDbPoint::position, &ZrDbPoint::setPosition);
    angle(f, 50, point, &ZrDbPoint::markAngle, &ZrDbPoint::setMarkAngle);
    field(f, 210, point, &ZrDbPoint::normal, &ZrDbPoint::setNormal, ZrGeVector3d::kZAxis);
}

template <class F> void fields(F& f, ZrDbEllipse& ellipse)
{
    ZrGePoint3d center;
    ZrGeVector3d normal = ZrGeVector3d::kZAxis, axis = ZrGeVector3d::kXAxis;
    double ratio = 1, start = 0, end = 360 * degree;
    // F::reads is known when compiling, so only one branch exists in each version; calls that only
    // a reader or only a writer has can stand side by side.
    if constexpr (F::reads) {
        f.get(10, center);
        f.get(11, axis);
        f.get(210, normal);
        f.get(40, ratio);
        f.get(41, start);
        f.get(42, end);
        // Takes away the part of the axis that points along the normal: with normal (0, 0, 1) an
        // axis of (5, 0, 0.001) becomes (5, 0, 0). This needs the normal read above and has to
        // come before set().
        axis -= normal * (axis.dotProduct(normal) / normal.lengthSqrd()); // rounded digits leave the plane
        ellipse.set(center, normal, axis, ratio, start, end);
    } else {
        ellipse.get(center, normal, axis, ratio, start, end);
        f.put(10, center);
        f.put(11, axis);
        f.put(210, normal);
        f.put(40, ratio);
        f.put(41, start);
        f.put(42, end);
    }
}

// Solids and traces share this. Their corners stand in groups 10 to 13 and are written in the
// plane of the area, while the object gives and takes them in the world.
template <class F> static void corners(F& f, ZrDbFilledArea& area)
{
    plane(f, area, &ZrDbFilledArea::normal, &ZrDbFilledArea::setNormal);
    field(f, 39, area, &ZrDbFilledArea::thickness, &ZrDbFilledArea::setThickness, 0.0);
    ZrGePoint3d corner;
    for (int i = 0; i < 4; ++i) {
        if constexpr (F::reads) {
            if (!f.get(10 + i, corner))
                continue; // the last one of a triangle is that before
            // The height of the first corner holds for the whole area, so it is set before any
            // vertex.
            if (i == 0)
                area.setElevation(corner.z);
            // Each corner is also given to all later ones, which the next groups then overwrite.
            // With only 10, 11 and 12 in the file, the third corner fills the places 2 and 3, and
            // a triangle comes out.
            for (int same = i; same < 4; ++same)
                area.setVertexAt(same, inWorld(f, corner));
        } else {
            area.getVertexAt(i, corner);
            f.put(10 + i, inPlane(f, corner));
        }
    }
}
template <class F> void fields(F& f, ZrDbSolid& solid)
{
    corners(f, solid);
}
template <class F> void fields(F& f, ZrDbTrace& trace)
{
    corners(f, trace);
}

// In the first file that has one of that name, or else in one that is missing today. The shape itself isn't
// in the drawing yet.
static void findShape(ZrDbShape& shape, const ZrString& name, const ZrDbDatabase* drawing)
{
    // Without a drawing there are no styles to go through; the loop is skipped and the shape just
    // keeps its missing name.
    const ZrDbObjectPointer<ZrDbTextStyleTable> styles(drawing ? drawing->tableId(SymbolKind::TextStyle)
                                                               : ZrDbObjectId());
    ZrDbObjectId missing;
    for (int i = 0; styles && i < styles->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(styles->idAt(i));
        if (!style || !style->isShapeFile())
            continue;
        const StrokeFont* const shapes = style->fonts().strokes;
        // A file that couldn't be loaded counts like one without this name, as both give -1.
        if (const int number = shapes ? shapes->find(name) : -1; number >= 0) {
            shape.setShapeNumber(number);
            shape.setStyleId(styles->idAt(i));
            return;
        }
        // Only the first such style is remembered. Files that were loaded and are real shape files
        // just don't have the name, so they are no candidates.
        if ((!shapes || shapes->isTextFont()) && missing.isNull()) // letters stand in for it
            missing = styles->idAt(i);
    }
    // Reached only when no file has the name. The name is kept so that the shape can still be told
    // apart, and the style points to the likeliest file.
    shape.setMissingName(name);
    if (!missing.isNull())
        shape.setStyleId(missing);
}

template <class F> void fields(F& f, ZrDbShape& shape)
{
    plane(f, shape, &ZrDbShape::normal, &ZrDbShape::setNormal);
    field(f, 39, shape, &ZrDbShape::thickness, &ZrDbShape::setThickness, 0.0);
    planePoint(f, 10, shape, &ZrDbShape::position, &ZrDbShape::setPosition);
    field(f, 40, shape, &ZrDbShape::size, &ZrDbShape::setSize);
    if constexpr (!F::reads)
        f.put(2, shape.name());
    angle(f, 50, shape, &ZrDbShape::rotation, &ZrDbShape::setRotation);
    field(f, 41, shape, &ZrDbShape::widthFactor, &ZrDbShape::setWidthFactor, 1.0);
    angle(f, 51, shape, &ZrDbShape::obliquing, &ZrDbShape::setObliquing);
    // The name alone wouldn't say out of which file.
    field(f, 90, shape, &ZrDbShape::shapeNumber, &ZrDbShape::setShapeNumber);
    field(f, 340, shape, &ZrDbShape::styleId, &ZrDbShape::setStyleId);
    if constexpr (F::reads) {
        ZrString name;
        // The name is a last resort. When both number and style have come, they are exact, and a
        // search by name might end in another file that has a shape of the same name.
        if ((shape.styleId().isNull() || shape.shapeNumber() == 0) &&
            f.get(2, name)) // others write only that
            findShape(shape, name.makeUpper(), f.finder.drawing());
    }
}

// Texts. Their data are set directly; of justified ones the second point counts, whatever the first one says.

// Without one of its own a text has the one that is current.
static ZrDbObjectId styleOf(const ZrDbEntity& text, ZrDbObjectId own)
{
    // A text outside of any drawing keeps its null style, since there is no current one to ask
    // for.
    return own.isNull() && text.database() ? text.database()->textstyle() : own;
}

static bool isJustified(const TextData& text)
{
    // Left on the base line is the one case in which the first point places the text; any other
    // setting goes by the second point.
    return text.horizontal != ZrDbText::kLeft || text.vertical != ZrDbText::kBase;
}

// Shared by plain texts, attributes and their definitions, which differ in the code of the
// vertical setting: 73 for plain texts, 74 for the others. The plane is handled first, since
// inWorld and inPlane get only f and no normal.
template <class F> static void textLine(F& f, ZrDbText& text, int verticalCode)
{
    auto& data = static_cast<TextData&>(*text.imp());
    plane(f, text, &ZrDbText::normal, &ZrDbText::setNormal);
    field(f, 39, text, &ZrDbText::thickness, &ZrDbText::setThickness, 0.0);
    if constexpr (F::reads) {
        ZrGePoint3d position, alignment;
        f.get(10, position);
        data.place.position = inWorld(f, position);
        // Without a second point the first one stands in, so that a justified text doesn't jump to
        // the origin.
        data.alignment = f.get(11, alignment) ? inWorld(f, alignment) : data.place.position;
        text.setHeight(f.valueOr(40, 1.0));
        f.get(1, data.text);
        text.setWidthFactor(f.valueOr(41, 1.0));
        data.place.rotation = f.angle(50);
        data.place.obliquing = f.angle(51);
        data.style = f.textStyle();
        const int mirrored = f.valueOr(71, 0);
        // Bits 2 and 4 are independent: 6 means both backward and upside down.
        data.place.isBackward = mirrored & 2;
        data.place.isUpsideDown = mirrored & 4;
        const int horizontal = f.valueOr(72, 0);
        // A number outside of the known settings becomes 0 before the narrowing to signed char,
        // which could otherwise turn it into a different valid one. The vertical setting is
        // treated alike.
        data.horizontal =
            static_cast<signed char>(horizontal >= 0 && horizontal <= ZrDbText::kFit ? horizontal : 0);
        const int vertical = f.valueOr(verticalCode, 0);
        data.vertical = static_cast<signed char>(vertical >= 0 && vertical <= ZrDbText::kTop ? vertical : 0);
        // This has to wait until height, width factor, style and both settings are in, as the
        // place of a justified text is worked out from them. Other texts drop the second point,
        // which says nothing for them.
        if (isJustified(data))
            text.realign(f.finder.drawing());
        else
            data.alignment = {};
    } else {
        f.put(10, inPlane(f, data.place.position));
        f.put(40, data.place.height);
        const auto* const tagged = ZrDbTaggedText::cast(&text);
        // For an attribute with paragraphs, files get the plain text here and the formatted
        // contents in the embedded object. Lists get the text as it is stored.
        const bool hasParagraphs = tagged && tagged->isMTextAttribute() && !f.isList(); // which follow
        f.put(1, hasParagraphs ? tagged->plainText() : data.text);
        f.putAngle(50, data.place.rotation);
        f.put(41, data.place.widthFactor);
        f.putAngle(51, data.place.obliquing);
        f.putName(7, styleOf(text, data.style));
        f.put(71, (data.place.isBackward ? 2 : 0) | (data.place.isUpsideDown ? 4 : 0));
        f.put(72, int{data.horizontal});
        // Lists carry the second point even if it isn't in use, so a program finds the group there
        // when it wants to justify the text.
        if (isJustified(data) || f.isList())
            f.put(11, inPlane(f, data.alignment));
        // The vertical setting stands behind a second mark of the class, so begin() must come
        // between it and the groups above.
        if (tagged || f.out.names())
            f.begin(text.isA());
        f.put(verticalCode, int{data.vertical});
    }
}

template <class F> void fields(F& f, ZrDbText& text)
{
    constexpr int verticalCode = 73;
    textLine(f, text, verticalCode);
}

// Long contents stand in several groups.
static void writeContents(FieldWriter& f, const ZrString& contents)
{
    constexpr int part = 3, lastPart = 1;
    constexpr std::size_t most = 250;
    std::size_t from = 0;
    // A text of 600 characters gives 250 and 250 in group 3 and 100 in group 1; one of exactly 250
    // goes whole into group 1. An empty text still gets its group 1. As from never passes the
    // size, the unsigned difference can't wrap.
    for (; contents.size() - from > most; from += most)
        f.put(part, contents.substr(from, most));
    f.put(lastPart, contents.substr(from));
}

static ZrString readContents(const FieldReader& f)
{
    constexpr int part = 3, lastPart = 1;
    std::string all;
    // Joins the parts up to the first group 1, which ends the contents. The loop stops there,
    // because the same codes may turn up later with another meaning. Decoding waits until all is
    // joined, so that a character written as several signs may be split between two parts.
    for (const Group& group : f.from.fields())
        if (group.code == part || group.code == lastPart) {
            all += group.text;
            if (group.code == lastPart)
                break;
        }
    return decoded(all);
}

template <class F> static void maskOf(F& f, ZrDbMText& text)
{
    constexpr int kindCode = 90, borderCode = 45, furtherColour = 1;
    TextMask mask = text.mask();
    if constexpr (F::reads) {
        // Without the group the mask that the text has stays in force, as its own kind is the
        // default.
        const int kinds =
            f.valueOr(kindCode, int{mask.kind}); // bits; the background counts more than the colour
        mask.kind = kinds & TextMask::AsBackground ? TextMask::AsBackground
                    : kinds & TextMask::Coloured   ? TextMask::Coloured
                                                   : TextMask::None;
        mask.border = f.valueOr(borderCode, mask.border);
        mask.colour = readColor(f, mask.colour, furtherColour).entityColor();
        text.setMask(mask);
    } else if (mask.kind != TextMask::None) {
        // A text without a mask gets no groups at all.
        f.put(kindCode, static_cast<int>(mask.kind));
        f.put(borderCode, mask.border);
        writeColor(f.out, mask.colour, furtherColour);
    }
}

// They stand behind the text's own groups, as an object inside of it.
static void columnsOf(FieldWriter& f, ZrDbMText& text)
{
    // Without columns there is no embedded object, and the reader then leaves the text's columns
    // and height alone.
    if (text.columns().kind == TextColumns::None)
        return;
    f.put(embeddedObjectCode, ZrString(L"Embedded Object"));
    f.put(70, 1);
    writeFrame(f, text);
}

static void columnsOf(FieldReader& f, ZrDbMText& text)
{
    constexpr int heightCode = 46;
    const std::optional<ObjectGroups> groups = f.from.embedded();
    if (!groups)
        return;
    // The embedded object has its own codes, some of which the text uses as well, so it gets a
    // reader of its own over just its groups. The finder is the same, as the handles are those of
    // the same drawing.
    const FieldReader inner(*groups, f.finder);
    TextColumns columns;
    const int kind = inner.valueOr(71, 0);
    // A kind that isn't known counts as no columns.
    columns.kind = kind == TextColumns::Static || kind == TextColumns::Dynamic
                       ? static_cast<TextColumns::Kind>(kind)
                       : TextColumns::None;
    columns.count = inner.valueOr(72, 0);
    columns.width = inner.valueOr(44, 0.0);
    columns.gutter = inner.valueOr(45, 0.0);
    // Heights of single columns are taken only from dynamic columns whose group 73 is 0. If that
    // group is missing it counts as 1, and the list stays empty.
    if (columns.kind == TextColumns::Dynamic && !inner.valueOr(73, 1))
        for (const Group& group : groups->fields())
            if (group.code == heightCode)
                columns.heights.push_back(group.real);
    // Values that don't go together are dropped as a whole rather than set in part.
    if (columns.isPossible())
        text.setColumns(columns);
    // Stands after the columns, and falls back on the height that the text already has from its
    // own group 46.
    text.setHeight(inner.valueOr(41, text.height()));
}

template <class F> void fields(F& f, ZrDbMText& text)
{
    constexpr int directionCode = 11, rotationCode = 50;
    field(f, 210, text, &ZrDbMText::normal, &ZrDbMText::setNormal, ZrGeVector3d::kZAxis);
    field(f, 10, text, &ZrDbMText::location, &ZrDbMText::setLocation);
    field(f, 40, text, &ZrDbMText::textHeight, &ZrDbMText::setTextHeight);
    field(f, 41, text, &ZrDbMText::width, &ZrDbMText::setWidth);
    field(f, 46, text, &ZrDbMText::height, &ZrDbMText::setHeight, 0.0);
    field(f, 71, text, &ZrDbMText::attachment, &ZrDbMText::setAttachment);
    if constexpr (F::reads) {
        text.setContents(readContents(f));
        text.setTextStyle(f.textStyle());
        // Direction and rotation both say which way the text runs, so they are applied in file
        // order: with 50 before 11 the direction wins, with 11 before 50 the rotation. The walk
        // ends at the embedded object, whose codes mean something else. The vector is fetched
        // through valueOr, as a single group holds only its x.
        for (const Group& group : f.from.fields()) // the last one holds
            if (group.code == embeddedObjectCode)
                break;
            else if (group.code == directionCode)
                text.setDirection(f.valueOr(directionCode, ZrGeVector3d()));
            else if (group.code == rotationCode)
                text.setRotation(group.real * f.from.angleUnit);
    } else {
        writeContents(f, text.contents());
        f.putName(7, styleOf(text, text.textStyle()));
        f.put(directionCode, text.direction());
        f.putAngle(rotationCode, text.rotation());
    }
    field(f, 73, text, &ZrDbMText::lineSpacingStyle, &ZrDbMText::setLineSpacingStyle);
    field(f, 44, text, &ZrDbMText::lineSpacingFactor, &ZrDbMText::setLineSpacingFactor);
    maskOf(f, text);
    // Must stay last, because everything behind the mark of an embedded object belongs to that
    // object.
    columnsOf(f, text);
}

template <class F> static void taggedText(F& f, ZrDbTaggedText& text)
{
    constexpr int verticalCode = 74;
    textLine(f, text, verticalCode);
    field(f, 2, text, &ZrDbTaggedText::tag, &ZrDbTaggedText::setTag);
    field(f, 280, text, &ZrDbTaggedText::lockPositionInBlock, &ZrDbTaggedText::setLockPositionInBlock);
    if constexpr (F::reads) {
        // The bits are 1, 2, 4 and 8, as in the writer below: 9 is an attribute that is invisible
        // and preset.
        const int modes = f.valueOr(70, 0);
        text.setInvisible(modes & 1);
        text.setConstant(modes & 2);
        text.setVerified(modes & 4);
        text.setPreset(modes & 8);
    } else {
        f.put(70, (text.isInvisible() ? 1 : 0) | (text.isConstant() ? 2 : 0) | (text.isVerified() ? 4 : 0) |
                      (text.isPreset() ? 8 : 0));
        constexpr int kindCode = 71, oneLine = 1, paragraphsOfValue = 2, paragraphsOfPattern = 4;
        constexpr int isFixedCode = 72, firstWithKinds = 33;
        // Group 71 has a second meaning here, behind the mark of the class: it tells whether
        // paragraphs follow and whether they belong to a value or to a definition. Texts of one
        // line say so only from the release on that knows these kinds.
        if (text.isMTextAttribute() && !f.isList())
            f.put(kindCode, ZrDbAttribute::cast(&text) ? paragraphsOfValue : paragraphsOfPattern);
        else if (f.out.release() >= firstWithKinds) {
            f.put(kindCode, oneLine);
            f.put(isFixedCode, false);
        }
    }
}

// Paragraphs stand behind the text's own groups, as an object inside of it.
static void embeddedText(FieldWriter& f, ZrDbTaggedText& text)
{
    // Texts of a single line have no paragraphs, and nothing is written for them. The style is
    // filled in first, so that the paragraphs name the same one as the text in front of them.
    if (const std::unique_ptr<ZrDbMText> paragraphs = text.getMTextAttribute(); paragraphs) {
        paragraphs->setTextStyle(styleOf(text, text.textStyle()));
        f.put(embeddedObjectCode, ZrString(L"Embedded Object"));
        fields(f, *paragraphs);
    }
}

static void embeddedText(FieldReader& f, ZrDbTaggedText& text)
{
    const std::optional<ObjectGroups> groups = f.from.embedded();
    if (!groups)
        return;
    FieldReader inner(*groups, f.finder);
    ZrDbMText paragraphs;
    fields(inner, paragraphs);
    // Taken before the paragraphs are set, as these bring a look of their own; for our files both
    // values are put back afterwards and the text is aligned again with them.
    const double width = text.widthFactor(), lean = text.obliquing();
    text.setMTextAttribute(&paragraphs);
    if (f.from
            .isOurs()) { // those of others have the letters of their style, however their symbol is stretched
        text.setWidthFactor(width);
        text.setObliquing(lean);
        text.realign(f.finder.drawing());
    }
    constexpr int verticalCode = 74;
    const bool isList = f.from.angleUnit != degree; // programs change what they find first there
    // A program that edits a list changes the first group of a code it finds, which is one of the
    // text's own and not of the paragraphs. So the text's own groups are read a second time, over
    // what the paragraphs have set.
    if (isList && f.from.find(verticalCode))
        taggedText(f, text);
}

template <class F> void fields(F& f, ZrDbAttribute& attribute)
{
    taggedText(f, attribute);
    embeddedText(f, attribute);
}
template <class F> void fields(F& f, ZrDbAttributeDefinition& definition)
{
    taggedText(f, definition);
    field(f, 3, definition, &ZrDbAttributeDefinition::prompt, &ZrDbAttributeDefinition::setPrompt);
    embeddedText(f, definition);
}

// Blocks

template <class F> void fields(F& f, ZrDbBlockReference& reference)
{
    auto& data = static_cast<ZrDbImpBlockReference&>(*reference.imp());
    plane(f, reference, &ZrDbBlockReference::normal, &ZrDbBlockReference::setNormal);
    // The block is set in the data directly, by its name; the reader looks the name up among the
    // blocks.
    if constexpr (F::reads)
        data.block = f.getName(2, SymbolKind::Block);
    else
        f.putName(2, data.block);
    planePoint(f, 10, reference, &ZrDbBlockReference::position, &ZrDbBlockReference::setPosition);
    const double grown = data.annotationFactor(); // other programs know the size in the model alone
    if constexpr (F::reads) {
        // The file holds the grown size and the object the plain one: with a factor of 50 a scale
        // of 2 is written as 100 and read as 100 / 50 = 2. A scale that is missing counts as 1 in
        // the file and is divided too.
        reference.setBlockScale(
            {f.valueOr(41, 1.0) / grown, f.valueOr(42, 1.0) / grown, f.valueOr(43, 1.0) / grown});
    } else {
        f.put(41, data.scale.sx * grown);
        f.put(42, data.scale.sy * grown);
        f.put(43, data.scale.sz * grown);
    }
    angle(f, 50, reference, &ZrDbBlockReference::rotation, &ZrDbBlockReference::setRotation);
}

template <class F> void fields(F& f, ZrDbMInsertBlock& places)
{
    // The groups of the single reference come first, then those of the grid: 70 and 71 for the
    // numbers of columns and rows, 44 and 45 for the steps.
    fields(f, static_cast<ZrDbBlockReference&>(places));
    field(f, 70, places, &ZrDbMInsertBlock::columns, &ZrDbMInsertBlock::setColumns);
    field(f, 71, places, &ZrDbMInsertBlock::rows, &ZrDbMInsertBlock::setRows);
    field(f, 44, places, &ZrDbMInsertBlock::columnStep, &ZrDbMInsertBlock::setColumnStep);
    field(f, 45, places, &ZrDbMInsertBlock::rowStep, &ZrDbMInsertBlock::setRowStep);
}

// Polylines

// Vertices without a width have that of the whole polyline. Lists tell both, as programs keep the head of one
// and add corners of their own. Which of them a program has changed shows against the width that all had when
// the list was made. Where a program has left that out, the width of the whole is the likelier wish. The
// object can't say it: lists are written back several times, go through files, and make copies.
constexpr int widthWhenListed = 44;

static void writeVertices(FieldWriter& f, const ZrDbPolyline& polyline)
{
    const auto& data = static_cast<const ZrDbImpPolyline&>(*polyline.imp());
    f.put(90, data.count());
    f.put(70, (data.closed ? 1 : 0) | (data.plinegen ? 128 : 0));
    double width = data.constantWidth;
    // In a list the width is told whenever all corners share one, even 0; a file gets it only if
    // it isn't 0. The second group remembers the width of this moment, so that readVertices can
    // see what has been changed since.
    if (f.isList() ? polyline.getConstantWidth(width) == Zorv::eOk : width != 0) {
        f.put(43, width);
        if (f.isList())
            f.put(widthWhenListed, width);
    }
    for (std::size_t i = 0; i < data.count(); ++i) {
        f.put(10, data.points[i]);
        // Negative widths mean that the corner has none of its own. Files leave these out, while
        // lists get the width that is in force at the corner.
        if (const ZrDbImpPolyline::Widths widths = f.isList() ? data.widthsAt(i) : data.widths.at(i);
            widths.start >= 0 || widths.end >= 0) {
            f.put(40, widths.start);
            f.put(41, widths.end);
        }
        if (data.bulges.at(i) != 0 || f.writesUsualValues)
            f.put(42, data.bulges.at(i));
        if (data.identifiers.at(i) != 0)
            f.put(91, data.identifiers.at(i));
    }
}

struct ListedVertices {
    struct Vertex {
        // One of the two is enough; -1 stands for a width that wasn't told.
        bool hasWidth() const { return start >= 0 || end >= 0; }

        ZrGePoint2d point;
        double bulge = 0, start = -1, end = -1;
        int identifier = 0;
    };

    std::vector<Vertex> all;
    std::optional<double> width; // of the whole: the last one, as programs append theirs
};

static ListedVertices listedVertices(const FieldReader& f)
{
    ListedVertices listed;
    std::vector<ListedVertices::Vertex>& vertices = listed.all;
    for (const Group& group : f.from.fields()) {
        if (group.code == 43)
            listed.width = group.real;
        // The x opens a new corner, and the groups behind it fill in the rest. 10 = 1, 20 = 2, 42
        // = 1, 10 = 5, 20 = 0 gives (1, 2) with a bulge of 1 and then (5, 0).
        if (group.code == 10)
            vertices.push_back({{group.real, 0}});
        // Groups before the first corner belong to the whole polyline. Without this the access to
        // back() would reach into an empty vector.
        if (vertices.empty())
            continue;
        switch (group.code) {
        case 20: vertices.back().point.y = group.real; break;
        case 40: vertices.back().start = group.real; break;
        case 41: vertices.back().end = group.real; break;
        case 42: vertices.back().bulge = group.real; break;
        case 91: vertices.back().identifier = static_cast<int>(group.integer); break;
        default: break;
        }
    }
    return listed;
}

static void readVertices(FieldReader& f, ZrDbPolyline& polyline)
{
    const auto [vertices, width] = listedVertices(f);
    // Asked before reset(), which takes the old corners away. If the old corners have different
    // widths, the call fails and 0 stays.
    double before = 0;
    polyline.getConstantWidth(before);
    // Corners with widths of their own need no help from the old polyline; only if none has any
    // does the old width carry on.
    const double usual = std::ranges::any_of(vertices, &ListedVertices::Vertex::hasWidth) ? 0 : before;
    polyline.reset(false, 0);
    polyline.setConstantWidth(width.value_or(usual)); // new corners alone make nothing thin
    for (const auto& v : vertices)
        polyline.addVertexAt(polyline.numVerts(), v.point, v.bulge, v.start, v.end, v.identifier);
    // Without group 70 neither of the two settings is touched.
    if (int flags = 0; f.get(70, flags)) {
        polyline.setClosed(flags & 1);
        polyline.setPlinegen(flags & 128);
    }
    const bool isList = f.from.angleUnit != degree;
    // Tells a changed head from changed corners. With 43 = 2, 44 = 0 and all corners at 0 only the
    // head was changed, and all become 2. With 43 = 0, 44 = 0 and all corners at 3 the corners
    // were changed, and they stay. If 44 is missing, a head other than 0 wins and a head of 0
    // doesn't.
    if (double corners = 0; isList && width && polyline.getConstantWidth(corners) == Zorv::eOk &&
                            corners == f.valueOr(widthWhenListed, *width == 0 ? 0 : corners))
        polyline.setConstantWidth(*width); // the corners' are as they were
}

template <class F> void fields(F& f, ZrDbPolyline& polyline)
{
    // Readers need the elevation before the vertices.
    field(f, 38, polyline, &ZrDbPolyline::elevation, &ZrDbPolyline::setElevation, 0.0);
    field(f, 39, polyline, &ZrDbPolyline::thickness, &ZrDbPolyline::setThickness, 0.0);
    if constexpr (F::reads)
        readVertices(f, polyline);
    else
        writeVertices(f, polyline);
    field(f, 210, polyline, &ZrDbPolyline::normal, &ZrDbPolyline::setNormal, ZrGeVector3d::kZAxis);
}

namespace PolylineFlag
{
// Bits of group 70 on the head of a polyline. In a mesh Closed means the M direction and
// ColumnsClosed the N direction. InSpace, Grid and Faces also decide which class is made, in
// classByFlags.
constexpr int Closed = 1, CurveFit = 2, SplineFit = 4, InSpace = 8, Grid = 16, ColumnsClosed = 32, Faces = 64,
              Linetype = 128;
}
constexpr int quadratic = 5, cubic = 6; // kinds of fits, group 75

template <class F> void fields(F& f, ZrDb2dPolyline& polyline)
{
    auto& data = static_cast<FlatPolylineData&>(*polyline.imp());
    if constexpr (F::reads) {
        const int flags = f.valueOr(70, 0), fit = f.valueOr(75, 0);
        ZrGePoint3d place;
        // The elevation is the z of group 10; only if that point is missing is 38 asked.
        if (!f.get(10, place))
            f.get(38, place.z);
        data.elevation = place.z;
        data.closed = flags & PolylineFlag::Closed;
        data.plinegen = flags & PolylineFlag::Linetype;
        // The order decides: arcs win over any spline fit, and an explicit 5 wins over the bare
        // flag. Flags of 4 without group 75 give a cubic fit.
        data.type = flags & PolylineFlag::CurveFit ? ZrDb2dPolyline::kArcs
                    : fit == quadratic             ? ZrDb2dPolyline::kQuadratic
                    // The oldest files don't say which.
                    : flags & PolylineFlag::SplineFit || fit == cubic ? ZrDb2dPolyline::kCubic
                                                                      : ZrDb2dPolyline::kNoFit;
    } else {
        f.put(10, ZrGePoint3d(0, 0, data.elevation));
        // Comparing with kArcs relies on the spline fits standing behind it in the enumeration.
        f.put(70, (data.closed ? PolylineFlag::Closed : 0) | (data.plinegen ? PolylineFlag::Linetype : 0) |
                      (data.type == ZrDb2dPolyline::kArcs ? PolylineFlag::CurveFit : 0) |
                      (data.type > ZrDb2dPolyline::kArcs ? PolylineFlag::SplineFit : 0));
        if (data.type > ZrDb2dPolyline::kArcs)
            f.put(75, data.type == ZrDb2dPolyline::kQuadratic ? quadratic : cubic);
    }
    field(f, 40, polyline, &ZrDb2dPolyline::newStartWidth, &ZrDb2dPolyline::setNewStartWidth, 0.0);
    field(f, 41, polyline, &ZrDb2dPolyline::newEndWidth, &ZrDb2dPolyline::setNewEndWidth, 0.0);
    field(f, 39, polyline, &ZrDb2dPolyline::thickness, &ZrDb2dPolyline::setThickness, 0.0);
    field(f, 210, polyline, &ZrDb2dPolyline::normal, &ZrDb2dPolyline::setNormal, ZrGeVector3d::kZAxis);
}

template <class F> void fields(F& f, ZrDb3dPolyline& polyline)
{
    auto& data = static_cast<VertexOwnerData&>(*polyline.imp());
    if constexpr (F::reads) {
        const int flags = f.valueOr(70, 0), fit = f.valueOr(75, 0);
        data.closed = flags & PolylineFlag::Closed;
        // Like the flat polyline, but without arcs, which don't exist in space.
        data.type = fit == quadratic                                  ? ZrDb3dPolyline::kQuadratic
                    : flags & PolylineFlag::SplineFit || fit == cubic ? ZrDb3dPolyline::kCubic
                                                                      : ZrDb3dPolyline::kNoFit;
    } else {
        f.put(10, ZrGePoint3d());
        // InSpace is always set, because by this bit alone the reader tells this polyline from a
        // flat one.
        f.put(70, PolylineFlag::InSpace | (data.closed ? PolylineFlag::Closed : 0) |
                      (data.type ? PolylineFlag::SplineFit : 0));
        if (data.type)
            f.put(75, data.type == ZrDb3dPolyline::kQuadratic ? quadratic : cubic);
    }
}

template <class F> void fields(F& f, ZrDbPolygonMesh& mesh)
{
    if constexpr (F::reads) {
        const int flags = f.valueOr(70, 0);
        // Only closes: a bit that isn't set leaves the mesh as it is.
        if (flags & PolylineFlag::Closed)
            mesh.makeMClosed();
        if (flags & PolylineFlag::ColumnsClosed)
            mesh.makeNClosed();
    } else {
        f.put(10, ZrGePoint3d());
        // Grid is always set, so that classByFlags finds the mesh again.
        f.put(70, PolylineFlag::Grid | (mesh.isMClosed() ? PolylineFlag::Closed : 0) |
                      (mesh.isNClosed() ? PolylineFlag::ColumnsClosed : 0) |
                      (mesh.polyMeshType() ? PolylineFlag::SplineFit : 0));
    }
    field(f, 71, mesh, &ZrDbPolygonMesh::mSize, &ZrDbPolygonMesh::setMSize);
    field(f, 72, mesh, &ZrDbPolygonMesh::nSize, &ZrDbPolygonMesh::setNSize);
    field(f, 73, mesh, &ZrDbPolygonMesh::mSurfaceDensity, &ZrDbPolygonMesh::setMSurfaceDensity);
    field(f, 74, mesh, &ZrDbPolygonMesh::nSurfaceDensity, &ZrDbPolygonMesh::setNSurfaceDensity);
    field(f, 75, mesh, &ZrDbPolygonMesh::polyMeshType, &ZrDbPolygonMesh::setPolyMeshType);
}

template <class F> void fields(F& f, ZrDbPolyFaceMesh& mesh)
{
    // Nothing is read back: the counts follow from the vertices and faces, which come as objects
    // of their own.
    if constexpr (!F::reads) {
        f.put(10, ZrGePoint3d());
        f.put(70, PolylineFlag::Faces);
        f.put(71, mesh.vertexCount());
        f.put(72, mesh.numFaces());
    }
}

namespace VertexFlag
{
// Bits of group 70 on a vertex. OfFaces alone is a face record, OfFaces with OfGrid a corner of
// such a mesh: 128 against 192.
constexpr int CurveFit = 1, HasTangent = 2, SplineFit = 8, Frame = 16, InSpace = 32, OfGrid = 64,
              OfFaces = 128;
}

// Flat polylines keep it once; in files each vertex has it.
static double elevationOf(const ZrDbVertex& vertex)
{
    const auto* const polyline = ZrDb2dPolyline::cast(ownerOf(&vertex));
    return polyline ? polyline->elevation() : 0;
}

// When writing, flags holds the bits that mark the class of the vertex, and the kind is added to
// them. When reading, it is replaced by what the file says and handed back, so that the caller can
// look at bits of its own.
template <class F> static int vertex(F& f, ZrDbVertex& vertex, int flags = 0)
{
    VertexData& data = dataOf(&vertex);
    if constexpr (F::reads) {
        f.get(10, data.position);
        flags = f.valueOr(70, 0);
        // A vertex with several bits gets the first kind that fits, so one of the frame stays one
        // of the frame whatever else is set.
        data.kind = flags & VertexFlag::Frame       ? ZrDbVertex::kFrame
                    : flags & VertexFlag::SplineFit ? ZrDbVertex::kSplineFit
                    : flags & VertexFlag::CurveFit  ? ZrDbVertex::kCurveFit
                                                    : ZrDbVertex::kOwn;
    } else {
        // Outside of flat polylines the elevation added here is 0, so points in space come out
        // unchanged.
        f.put(10, data.position + ZrGeVector3d(0, 0, elevationOf(vertex)));
        f.put(70, flags | (data.kind == ZrDbVertex::kFrame       ? VertexFlag::Frame
                           : data.kind == ZrDbVertex::kSplineFit ? VertexFlag::SplineFit
                           : data.kind == ZrDbVertex::kCurveFit  ? VertexFlag::CurveFit
                                                                 : 0));
    }
    return flags;
}

// Vertices without widths of their own have those of the polyline.
static void writeWidths(FieldWriter& f, const ZrDb2dVertex& point)
{
    const auto* const whole = ZrDb2dPolyline::cast(ownerOf(&point));
    // Zero widths may be left out only where nobody would take the missing group for the
    // polyline's width. If the whole starts with 2, a vertex of width 0 has to say so.
    const bool areUsual =
        !f.writesUsualValues && !(whole && (whole->newStartWidth() != 0 || whole->newEndWidth() != 0));
    if (!areUsual || point.startWidth() != 0)
        f.put(40, point.startWidth());
    if (!areUsual || point.endWidth() != 0)
        f.put(41, point.endWidth());
}

template <class F> void fields(F& f, ZrDb2dVertex& point)
{
    FlatVertexData& data = dataOf(&point);
    const int flags = vertex(f, point, data.usesTangent ? VertexFlag::HasTangent : 0);
    if constexpr (F::reads) {
        // The writer added the elevation to the height. It is kept in the polyline alone, so it is
        // taken off again here.
        data.position.z = 0;
        data.usesTangent = flags & VertexFlag::HasTangent;
    }
    if constexpr (F::reads) {
        point.setStartWidth(f.valueOr(40, 0.0));
        point.setEndWidth(f.valueOr(41, 0.0));
    } else {
        writeWidths(f, point);
    }
    field(f, 42, point, &ZrDb2dVertex::bulge, &ZrDb2dVertex::setBulge, 0.0);
    if constexpr (F::reads)
        data.tangent = f.angle(50);
    else if (data.tangent != 0)
        f.putAngle(50, data.tangent);
    field(f, 91, point, &ZrDb2dVertex::vertexIdentifier, &ZrDb2dVertex::setVertexIdentifier, 0);
}
template <class F> void fields(F& f, ZrDb3dPolylineVertex& point)
{
    vertex(f, point, VertexFlag::InSpace);
}
template <class F> void fields(F& f, ZrDbPolygonMeshVertex& point)
{
    vertex(f, point, VertexFlag::OfGrid);
}
template <class F> void fields(F& f, ZrDbPolyFaceMeshVertex& point)
{
    vertex(f, point, VertexFlag::OfGrid | VertexFlag::OfFaces);
}

template <class F> void fields(F& f, ZrDbFaceRecord& face)
{
    if constexpr (!F::reads) {
        f.put(10, ZrGePoint3d());
        f.put(70, VertexFlag::OfFaces);
    }
    // The corners are numbers of vertices in the groups 71 to 74. A missing group leaves 0, which
    // is set anyway, so that the record holds no corner from before.
    for (int i = 0; i < 4; ++i) {
        int number = 0;
        if constexpr (F::reads) {
            f.get(71 + i, number);
            face.setVertexAt(i, number);
        } else {
            face.getVertexAt(i, number);
            f.put(71 + i, number);
        }
    }
}

template <class F> void fields(F&, ZrDbSequenceEnd&) {}

// Splines

namespace SplineFlag
{
// Bits of group 70: a spline that is closed and rational has 1 + 4 = 5.
constexpr int Closed = 1, Periodic = 2, Rational = 4;
}

static void writeCurve(FieldWriter& f, const ZrDbSpline& spline, const ZrDbImpSpline& data)
{
    const ZrGeNurbCurve3d& curve = data.curve;
    f.put(70, (spline.isClosed() ? SplineFlag::Closed : 0) | (curve.isPeriodic() ? SplineFlag::Periodic : 0) |
                  (curve.isRational() ? SplineFlag::Rational : 0));
    f.put(71, curve.degree());
    // The numbers of knots, points and fit points go ahead of the lists. The reader below doesn't
    // rely on them and takes the lists as long as they are.
    f.put(72, curve.knots().values().size());
    f.put(73, curve.points().size());
    f.put(74, data.fit.points.size());
    if (!data.fit.points.empty()) {
        f.put(44, data.fit.tolerance);
        f.put(12, data.fit.startTangent);
        f.put(13, data.fit.endTangent);
        f.put(75, data.fit.parameters);
        // Left out when it equals the degree of the curve, which is what the reader takes when the
        // group is missing.
        if (f.isList() || data.fit.degree != curve.degree())
            f.put(76, data.fit.degree);
        f.put(290, data.fit.periodic);
    }
    for (const double knot : curve.knots().values())
        f.put(40, knot);
    for (const double weight : curve.weights())
        f.put(41, weight);
    for (const ZrGePoint3d& point : curve.points())
        f.put(10, point);
    for (const ZrGePoint3d& point : data.fit.points)
        f.put(11, point);
}

static void readCurve(FieldReader& f, ZrDbSpline& spline, ZrDbImpSpline& data)
{
    std::vector<double> knots, weights;
    std::vector<ZrGePoint3d> points, fit;
    ZrGePoint3d none;
    // A y or z that comes before any x goes into the spare point, so the list needn't be tested in
    // each case.
    const auto last = [&](std::vector<ZrGePoint3d>& list) -> ZrGePoint3d& {
        return list.empty() ? none : list.back();
    };
    for (const Group& group : f.from.fields())
        switch (group.code) {
        case 40: knots.push_back(group.real); break;
        case 41: weights.push_back(group.real); break;
        case 10: points.push_back({group.real, 0, 0}); break;
        case 11: fit.push_back({group.real, 0, 0}); break;
        case 20: last(points).y = group.real; break;
        case 30: last(points).z = group.real; break;
        case 21: last(fit).y = group.real; break;
        case 31: last(fit).z = group.real; break;
        default: break;
        }
    // The spline counts as empty until a valid curve has been made, so bad values can't leave the
    // old curve behind.
    data.isNull = true;
    data.fit = {};
    const int flags = f.valueOr(70, 0), degree = f.valueOr(71, 3);
    const ZrGeKnotVector vector(inOrder(std::move(knots)));
    // Others write periodic curves with clamped knots.
    bool periodic = flags & SplineFlag::Periodic;
    // A curve that is not valid as a periodic one is tried once more as a plain one, with the same
    // knots and points.
    if (periodic && !ZrGeNurbCurve3d::isValid(degree, vector, points, weights, true))
        periodic = false;
    // Nothing but a checked set reaches the constructor. The vectors are moved into it and must
    // not be used afterwards.
    if (ZrGeNurbCurve3d::isValid(degree, vector, points, weights, periodic)) {
        data.curve = ZrGeNurbCurve3d(degree, vector, std::move(points), std::move(weights), periodic);
        data.isNull = false;
    }
    // One fit point makes no curve; then the spline has no fit data at all.
    if (fit.size() < 2)
        return;
    ZrGeVector3d start, end;
    f.get(12, start);
    f.get(13, end);
    const int parameters = f.valueOr(75, 0);
    const int fitDegree = f.valueOr(76, degree);
    // Without a valid curve the fit points alone still make one: a cubic spline is laid through
    // them, with chord parameters and no tolerance.
    if (data.isNull) {
        ZrArray<ZrGePoint3d> through;
        for (const ZrGePoint3d& point : fit)
            through.append(point);
        spline.setFitData(through, start, end, SplineParameters::Chord, 3, 0);
        return;
    }
    // Here the curve of the file holds, and the fit data are only kept beside it. Unknown
    // parameter kinds become chord, and a degree outside of 1 to the highest becomes 3.
    data.fit = {std::move(fit),
                start,
                end,
                parameters >= 0 && parameters <= 2 ? static_cast<SplineParameters>(parameters)
                                                   : SplineParameters::Chord,
                fitDegree > 0 && fitDegree <= ZrGeNurbCurve3d::highestDegree ? fitDegree : 3,
                f.valueOr(44, 0.0),
                f.valueOr(290, false)};
}

template <class F> void fields(F& f, ZrDbSpline& spline)
{
    if constexpr (F::reads)
        readCurve(f, spline, *spline.impSpline());
    else
        writeCurve(f, spline, *spline.impSpline());
}

// The spline's groups come first.
template <class F> void fields(F& f, ZrDbHelix& helix)
{
    if constexpr (F::reads) {
        // Only the shape is read, and setShape gets it whole; the spline's groups are there for
        // programs that don't know a helix. Without a shape in the file the helix stays as it is.
        if (const auto shape = helixIn(f.from))
            helix.setShape(*shape);
    } else {
        writeCurve(f, helix, *helix.impSpline());
        writeHelix(f, helix.shape());
    }
}

// Classes

static const std::vector<ExchangeClass>& entityClasses()
{
    // Both searches take the first entry that fits, so the order counts. Where a class stands
    // twice, the upper name is the one found for it: a line is LINE, and 3DLINE is only
    // understood. Where a type stands several times, classByFlags has to pick the class.
    static const std::vector<ExchangeClass> classes{
        exchangeClass<ZrDbLine>("LINE"),
        exchangeClass<ZrDbLine>("3DLINE"), // until release 10
        exchangeClass<ZrDbPoint>("POINT"),
        exchangeClass<ZrDbCircle>("CIRCLE"),
        exchangeClass<ZrDbArc>("ARC"),
        exchangeClass<ZrDbEllipse>("ELLIPSE"),
        exchangeClass<ZrDbRay>("RAY"),
        exchangeClass<ZrDbXline>("XLINE"),
        exchangeClass<ZrDbSolid>("SOLID"),
        exchangeClass<ZrDbTrace>("TRACE"),
        exchangeClass<ZrDbFace>("3DFACE"),
        exchangeClass<ZrDbShape>("SHAPE", 2),
        exchangeClass<ZrDbText>("TEXT"),
        exchangeClass<ZrDbMText>("MTEXT", 3),
        exchangeClass<ZrDbAttribute>("ATTRIB", 2),
        exchangeClass<ZrDbAttributeDefinition>("ATTDEF", 2),
        exchangeClass<ZrDbBlockReference>("INSERT"),
        exchangeClass<ZrDbMInsertBlock>("INSERT"),
        exchangeClass<ZrDbPolyline>("LWPOLYLINE"),
        exchangeClass<ZrDb2dPolyline>("POLYLINE"),
        exchangeClass<ZrDb3dPolyline>("POLYLINE"),
        exchangeClass<ZrDbPolygonMesh>("POLYLINE"),
        exchangeClass<ZrDbPolyFaceMesh>("POLYLINE"),
        exchangeClass<ZrDb2dVertex>("VERTEX"),
        exchangeClass<ZrDb3dPolylineVertex>("VERTEX"),
        exchangeClass<ZrDbPolygonMeshVertex>("VERTEX"),
        exchangeClass<ZrDbPolyFaceMeshVertex>("VERTEX"),
        exchangeClass<ZrDbFaceRecord>("VERTEX"),
        exchangeClass<ZrDbSequenceEnd>("SEQEND"),
        exchangeClass<ZrDbSpline>("SPLINE"),
        exchangeClass<ZrDbHelix>("HELIX"),
        exchangeClass<ZrDbHatch>("HATCH"),
        exchangeClass<ZrDbMline>("MLINE"),
        exchangeClass<ZrDbViewport>("VIEWPORT", 3),
        exchangeClass<ZrDbAlignedDimension>("DIMENSION"),
        exchangeClass<ZrDbRotatedDimension>("DIMENSION"),
        exchangeClass<ZrDb3PointAngularDimension>("DIMENSION"),
        exchangeClass<ZrDb2LineAngularDimension>("DIMENSION"),
        exchangeClass<ZrDbRadialDimension>("DIMENSION"),
        exchangeClass<ZrDbDiametricDimension>("DIMENSION"),
        exchangeClass<ZrDbOrdinateDimension>("DIMENSION"),
        exchangeClass<ZrDbArcDimension>("ARC_DIMENSION"),
        exchangeClass<ZrDbLeader>("LEADER"),
        exchangeClass<ZrDbFcf>("TOLERANCE"),
        exchangeClass<ZrDbDimAssoc>("DIMASSOC"),
        exchangeClass<ZrDbBreakData>("BREAKDATA"),
        exchangeClass<ZrDbAssocNetwork>("ASSOCNETWORK"),
        exchangeClass<ZrDbAssocVariable>("ASSOCVARIABLE"),
        exchangeClass<ZrDbAssoc2dConstraintGroup>("ASSOC2DCONSTRAINTGROUP"),
        exchangeClass<ZrDbAssocDependency>("ASSOCDEPENDENCY"),
        exchangeClass<ZrDbAssocGeomDependency>("ASSOCGEOMDEPENDENCY"),
        exchangeClass<ZrDbAssocDimDependencyBodyBase>("ASSOCDIMDEPENDENCYBODY"),
        exchangeClass<ZrDbMlineStyle>("MLINESTYLE"),
        exchangeClass<ZrDbMLeader>("MULTILEADER", 3),
        exchangeClass<ZrDbMLeader>("MLEADER", 3), // others write this as well
        exchangeClass<ZrDbMLeaderStyle>("MLEADERSTYLE"),
        exchangeClass<ZrDbRasterImage>("IMAGE"),
        exchangeClass<ZrDbWipeout>("WIPEOUT"),
        exchangeClass<ZrDbOle2Frame>("OLE2FRAME"),
        exchangeClass<ZrDbPdfReference>("PDFUNDERLAY"),
        exchangeClass<ZrDbDwfReference>("DWFUNDERLAY"),
        exchangeClass<ZrDbDgnReference>("DGNUNDERLAY"),
        exchangeClass<ZrDbRasterImageDef>("IMAGEDEF"),
        exchangeClass<ZrDbPdfDefinition>("PDFDEFINITION"),
        exchangeClass<ZrDbDwfDefinition>("DWFDEFINITION"),
        exchangeClass<ZrDbDgnDefinition>("DGNDEFINITION"),
        exchangeClass<ZrDbTable>("TABLE"),
        exchangeClass<ZrDbTableStyle>("TABLESTYLE"),
        exchangeClass<ZrDbLayout>("LAYOUT", 2),
        exchangeClass<ZrDbPlotSettings>("PLOTSETTINGS"),
        exchangeClass<ZrDbGroup>("GROUP"),
        exchangeClass<ZrDbScale>("SCALE"),
        exchangeClass<ZrDbVisualStyle>("VISUALSTYLE", 2),
        exchangeClass<ZrDbMaterial>("MATERIAL"),
        exchangeClass<ZrDbSortentsTable>("SORTENTSTABLE"),
        exchangeClass<ZrDbSpatialFilter>("SPATIAL_FILTER"),
        exchangeClass<ZrDbPlaceHolder>("ZRDBPLACEHOLDER"),
    };
    return classes;
}

static std::vector<ExchangeClass>& addedClasses()
{
    // Made at the first call, so it is there even if addExchangeClass runs while other static
    // objects are still being set up.
    static std::vector<ExchangeClass> classes;
    return classes;
}

bool addExchangeClass(const ExchangeClass& added)
{
    // Adding may move the entries, so a pointer to an added class that was found earlier doesn't
    // hold beyond this call.
    addedClasses().push_back(added);
    // Always true; the value lets a static variable be initialised by the call.
    return true;
}

template <class Is> static const ExchangeClass* findClass(const Is& is)
{
    // The built-in classes go first, so an added one can't take the place of one of them.
    for (const std::vector<ExchangeClass>* const classes : {&entityClasses(), &std::as_const(addedClasses())})
        if (const auto found = std::ranges::find_if(*classes, is); found != classes->end())
            return &*found;
    return nullptr;
}

const ExchangeClass* findExchangeClass(const ZrRxClass* aClass)
{
    return findClass([&](const ExchangeClass& each) { return each.aClass == aClass; });
}

// Polylines and their vertices share one type each.
static const ZrRxClass* classByFlags(const ObjectGroups& groups)
{
    // A missing group counts as 0, just as if none of the bits were set.
    const auto numberAt = [&](int code) {
        const Group* const group = groups.find(code);
        return group ? group->integer : 0;
    };
    const std::int64_t flags = numberAt(70);
    if (groups.type() == "INSERT") {
        // A mark of the class decides before any number does. A grid of a single column and row
        // can be told from a plain reference in no other way.
        for (const Group& group : groups.fields())
            if (group.code == 100 && group.text == "ZrDbMInsertBlock")
                return ZrDbMInsertBlock::desc();
            else if (group.code == 100 && group.text == "ZrDbTable")
                return ZrDbTable::desc();
            else if (group.code == 100 && group.text == "ZrDbMLeader")
                return ZrDbMLeader::desc();
        // Without a mark, more than one column in 70 or more than one row in 71 makes a grid.
        return flags > 1 || numberAt(71) > 1 ? ZrDbMInsertBlock::desc() : ZrDbBlockReference::desc();
    }
    // These bits are asked in this order and the first one wins; a polyline with none of them is
    // flat.
    if (groups.type() == "POLYLINE")
        return flags & PolylineFlag::InSpace ? ZrDb3dPolyline::desc()
               : flags & PolylineFlag::Grid  ? ZrDbPolygonMesh::desc()
               : flags & PolylineFlag::Faces ? ZrDbPolyFaceMesh::desc()
                                             : ZrDb2dPolyline::desc();
    // Both bits together must be asked first, since the single tests would fit as well: 192 is a
    // corner of a face mesh, 128 a face record, 64 a corner of a grid, 32 one in space and 0 a
    // flat one.
    if (groups.type() == "VERTEX")
        return flags & VertexFlag::OfFaces && flags & VertexFlag::OfGrid ? ZrDbPolyFaceMeshVertex::desc()
               : flags & VertexFlag::OfFaces                             ? ZrDbFaceRecord::desc()
               : flags & VertexFlag::OfGrid                              ? ZrDbPolygonMeshVertex::desc()
               : flags & VertexFlag::InSpace                             ? ZrDb3dPolylineVertex::desc()
                                                                         : ZrDb2dVertex::desc();
    return groups.type() == "DIMENSION" ? dimensionClass(flags) : nullptr;
}

// Makes the flags of a vertex agree with the polyline that owns it, so that classByFlags chooses a
// class that belongs there. Bits that don't concern the class are kept.
void suitVertex(ObjectGroups& vertex, const ZrDbEntity& polyline)
{
    constexpr int flagsCode = 70, firstCornerCode = 71;
    constexpr int kinds = VertexFlag::InSpace | VertexFlag::OfGrid | VertexFlag::OfFaces;
    const Group* const told = vertex.find(flagsCode);
    const std::int64_t flags = told ? told->integer : 0;
    const bool isOfFaces = ZrDbPolyFaceMesh::cast(&polyline);
    // Within a face mesh the first corner number in group 71 tells a face record from a plain
    // corner.
    const int kind = isOfFaces && vertex.find(firstCornerCode) ? VertexFlag::OfFaces
                     : isOfFaces                               ? VertexFlag::OfFaces | VertexFlag::OfGrid
                     : ZrDbPolygonMesh::cast(&polyline)        ? VertexFlag::OfGrid
                     : ZrDb3dPolyline::cast(&polyline)         ? VertexFlag::InSpace
                                                               : 0;
    // Nothing to do if the bits fit already. In a face mesh OfFaces alone will do, whether or not
    // a corner number is there.
    if ((flags & kinds) == kind || (isOfFaces && flags & VertexFlag::OfFaces))
        return;
    Group right;
    right.code = flagsCode;
    right.kind = groupKindOf(flagsCode);
    // Clears the bits of the class and sets the right ones: flags of 33 in a grid become (33
    // without 32) + 64 = 65.
    right.integer = (flags & ~kinds) | kind;
    // The new group goes to the start of the body, ahead of the old one, which stays. Inserting
    // makes the pointer told invalid; the flags were copied before.
    vertex.groups.insert(vertex.groups.begin() + static_cast<std::ptrdiff_t>(vertex.body), right);
    ++vertex.bodyEnd; // and the first one counts
}

const ExchangeClass* findExchangeClass(const ObjectGroups& groups)
{
    const auto* const found =
        findClass([&](const ExchangeClass& each) { return groups.type() == each.type; });
    // The type gives a first entry, and only for shared types do the flags lead to a closer class,
    // whose entry is then looked up. An unknown type gives null without looking at any flags.
    const ZrRxClass* const other = found ? classByFlags(groups) : nullptr;
    return other ? findExchangeClass(other) : found;
}

} // namespace zr
