// What every kind of entity must stand: undo, copies, transforms, files; and what every curve must answer.
#include <cmath>
#include <filesystem>
#include <functional>
#include <set>

#include "database/classic_lists.h"
#include "database/drawing_files.h"
#include "database/entity/parts.h"
#include "database/exchange_files.h"
#include "database/file/object_filer.h"
#include "database/group_lists.h"
#include "database/symbol_tables.h"
#include "database/vertex_walk.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHelix.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbImpSpline.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbOle2Frame.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbSequenceEnd.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbTrace.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXline.h"
#include "database/ZrDwgFileHandle.h"
#include "drawing.h"
#include "geometry/curves3d.h"
#include "runtime/registry.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxDictionary.h"

namespace
{

// Its length is 3, not 1, and it is parallel to no axis, so an entity with this normal has plane
// coordinates that differ from the world's in each of the three directions.
const ZrGeVector3d tilted(1, -2, 2);

// The caller owns the result. Its four vertices run counter-clockwise and lie at elevation 3 along
// the normal, so a test that wants them in the plane of its other curves has to set the elevation
// back.
ZrDbPolyline* polyline(bool closed, const ZrGeVector3d& normal)
{
    auto* const made = new ZrDbPolyline;
    made->setNormal(normal);
    made->setElevation(3);
    // A bulge belongs to the segment that begins at its vertex and is the tangent of a quarter of
    // the arc's angle. So 0.5 bends the second segment outwards by about 106 degrees, -0.3 bends
    // the third inwards by about 67, and the first and the closing one are straight.
    const double bulges[] = {0, 0.5, -0.3, 0};
    const ZrGePoint2d points[] = {{0, 0}, {10, 0}, {12, 6}, {1, 7}};
    for (unsigned i = 0; i < 4; ++i)
        made->addVertexAt(i, points[i], bulges[i]);
    made->setClosed(closed);
    return made;
}

ZrDbAttributeDefinition* definition(const wchar_t* tag)
{
    auto* const made = new ZrDbAttributeDefinition;
    made->setPosition({2, 1, 0});
    made->setTag(tag);
    return made;
}

ZrDbAttribute* attributeOf(const wchar_t* tag, const wchar_t* text, const ZrGePoint3d& position)
{
    auto* const made = new ZrDbAttribute;
    made->setPosition(position);
    made->setTag(tag);
    made->setTextString(text);
    return made;
}

// Gives back the same pointer with its own type, so that it can be put round a new expression in
// the table below. Entity needs a setThickness.
template <class Entity> Entity* thick(Entity* entity)
{
    entity->setThickness(2.5);
    return entity;
}

// Takes over the light polyline and deletes it on return. With false the new polyline stands by
// itself; the conversion test passes true, where it takes over the id of a light one in the
// drawing.
ZrDb2dPolyline* heavy(ZrDbPolyline* light)
{
    const std::unique_ptr<ZrDbPolyline> owned(light);
    ZrDb2dPolyline* made = nullptr;
    light->convertTo(made, false);
    return made;
}

// Shapes any kind of dimension without knowing its setters, by dragging its points one after
// another. This counts on grip i being stretch point i, and on there being no more than the five
// places.
template <class Dimension> Dimension* dimension()
{
    auto* const made = new Dimension;
    const ZrGeVector3d places[] = {{0, 0, 0}, {9, 1, 0}, {2, 7, 0}, {8, 8, 0}, {3, 4, 0}};
    ZrArray<ZrGePoint3d> points;
    made->getStretchPoints(points);
    // One index for each call, since a call moves all the grips it is given by the same offset.
    // The places are such offsets and not positions; of the points only their number is used.
    for (int i = 0; i < points.length(); ++i) {
        ZrArray<int> one;
        one.append(i);
        made->moveGripPointsAt(one, places[i]);
    }
    return made;
}

// The last two vectors of the place are at right angles, as 4 * 2 - 8 * 1 + 3 * 0 = 0, but differ
// in length and are parallel to no axis. The argument is changed and given back, still owned by
// the caller.
ZrDbImage* placed(ZrDbImage* image)
{
    image->setPlace({{3, 4, 5}, {4, 8, 3}, {2, -1, 0}});
    image->setLook({.contrast = 60, .fade = 20});
    return image;
}

// Holds a way to make an entity and not an entity, because each test changes, deletes or gives to
// a drawing what it gets. Whoever calls make owns the result.
struct Kind {
    const char* name;
    std::function<ZrDbEntity*()> make;
};

// Five tests run through this table. A new class of entity that can be created needs a row here,
// or the first of these tests reports it as not tested; a class has several rows where its
// variants take different ways through the code.
const Kind kinds[] = {
    {"line",
     [] {
         return thick(new ZrDbLine({1, 2, 3}, {4, 6, 3}));
     }},
    {"point",
     [] {
         return new ZrDbPoint({1, 2, 3});
     }},
    {"circle",
     [] {
         return new ZrDbCircle({5, 5, 1}, tilted, 3);
     }},
    {"arc",
     [] {
         // The end angle is smaller than the start, so the arc runs through zero: 1.2 - 5.5 + 2 pi
         // is a sweep of about 1.98.
         return thick(new ZrDbArc({5, 5, 1}, tilted, 3, 5.5, 1.2));
     }},
    {"flat arc",
     [] {
         return new ZrDbArc({5, 5, 0}, 3, 0.3, 4);
     }},
    {"ellipse",
     [] {
         return new ZrDbEllipse({5, 5, 1}, {0, 0, 1}, {3, 4, 0}, 0.4);
     }},
    {"elliptical arc",
     [] {
         // The major axis must lie in the plane of the ellipse, and (2, 1, 0) does: its dot
         // product with the normal is 2 - 2 + 0. From 4 to 1 the arc again passes zero.
         return new ZrDbEllipse({5, 5, 1}, tilted, {2, 1, 0}, 0.8, 4, 1);
     }},
    {"ray",
     [] {
         return new ZrDbRay({1, 1, 1}, {1, 2, 0});
     }},
    {"construction line",
     [] {
         return new ZrDbXline({1, 1, 1}, {-1, 2, 3});
     }},
    {"solid",
     [] {
         // The corners of a solid go in a zigzag: the outline runs first, second, fourth, third.
         // Listed in the order of a ring they would make a bow tie.
         return thick(new ZrDbSolid({0, 0, 2}, {4, 0, 2}, {0, 3, 2}, {4, 5, 2}));
     }},
    {"face",
     [] {
         return new ZrDbFace({0, 0, 2}, {4, 0, 1}, {0, 3, 2});
     }},
    {"old polyline", [] { return heavy(polyline(true, tilted)); }},
    {"fitted polyline",
     [] {
         ZrDb2dPolyline* const made = heavy(polyline(false, ZrGeVector3d::kZAxis));
         made->curveFit();
         return made;
     }},
    {"polyline in space",
     [] {
         return new ZrDb3dPolyline(ZrDb3dPolyline::kCubic, {{0, 0, 0}, {5, 1, 2}, {6, 6, 6}, {0, 5, 1}},
                                   false);
     }},
    {"polygon mesh",
     [] {
         // Two rows of three vertices, one row after the other: the first three have y = 0, the
         // others y = 3. The product of the two sizes has to match the length of the list.
         return new ZrDbPolygonMesh(ZrDbPolygonMesh::kNoFit, 2, 3,
                                    {{0, 0, 0}, {1, 0, 1}, {2, 0, 0}, {0, 3, 0}, {1, 3, 2}, {2, 3, 0}});
     }},
    {"polyface mesh",
     [] {
         auto* const made = new ZrDbPolyFaceMesh;
         for (const ZrGePoint3d& point : {ZrGePoint3d(0, 0, 1), ZrGePoint3d(4, 0, 2), ZrGePoint3d(0, 5, 3)})
             made->appendVertex(new ZrDbPolyFaceMeshVertex(point));
         // A face names its vertices by their numbers from 1. The minus hides the edge that begins
         // at vertex 2, and 0 says that there is no fourth corner.
         made->appendFace(new ZrDbFaceRecord(1, -2, 3, 0));
         return made;
     }},
    {"viewport",
     [] {
         auto* const made = new ZrDbViewport;
         made->setCenterPoint({5, 6, 0});
         made->setWidth(8);
         made->setHeight(4);
         made->setCustomScale(0.02);
         made->setAmbientLightColor(ZrCmColor::fromIndex(3));
         return made;
     }},
    {"spline",
     [] {
         return new ZrDbSpline({{0, 0, 0}, {3, 4, 0}, {7, -1, 2}, {9, 3, 1}}, 4, 0);
     }},
    {"helix",
     [] {
         // The radii differ and the turns aren't whole, so the helix narrows and ends a quarter
         // turn away from the direction in which it began.
         return new ZrDbHelix({.base = {1, 2, 3},
                               .axis = tilted,
                               .baseRadius = 4,
                               .topRadius = 2,
                               .height = 5,
                               .turns = 2.25,
                               .isClockwise = true});
     }},
    {"multiline",
     [] {
         auto* const made = new ZrDbMline;
         made->setNormal(tilted);
         made->setJustification(ZrDbMline::Bottom);
         for (const ZrGePoint3d& point : {ZrGePoint3d(0, 0, 1), ZrGePoint3d(9, 0, 2), ZrGePoint3d(9, 8, 3)})
             made->appendSeg(point);
         // The second point is a unit beyond the corner at vertex 1, so the cut reaches round that
         // corner. It is also slightly off the second segment, which rises by 1 over its length of
         // 8 in y.
         made->cut(made->vertexAt(0), made->vertexAt(1) + ZrGeVector3d(0, 1, 0), false);
         return made;
     }},
    {"round spline",
     [] {
         auto* const made = new ZrDbSpline;
         made->setFitData({{0, 0, 0}, {3, 4, 0}, {7, -1, 0}}, true, SplineParameters::Chord, 3, 0);
         return made;
     }},
    {"hatch",
     [] {
         auto* const made = new ZrDbHatch;
         made->setNormal(tilted);
         made->setElevation(3);
         made->setPatternScale(0.5);
         made->setPattern(ZrDbHatch::kUserDefined, L"USER");
         made->appendLoop(0, {{0, 0}, {10, 0}, {12, 6}, {1, 7}}, {0, 0.5, 0, 0});
         // Two whole ellipses inside the outline, around (5, 5) and (5, 3). The opposite minor
         // axes give them opposite normals, so one runs counter-clockwise and the other clockwise.
         // Both go in at 1, so the later one stands before the earlier.
         for (const ZrGeVector3d side : {ZrGeVector3d(0, 1, 0), ZrGeVector3d(0, -1, 0)})
             made->impHatch()->insertLoopAt(
                 1, ZrDbHatchLoop::ofCurves([&] {
                     // Filled in a lambda because an initializer list copies its elements, and a
                     // unique_ptr can't be copied.
                     std::vector<std::unique_ptr<ZrGeCurve2d>> ring;
                     ring.push_back(std::make_unique<ZrGeEllipArc2d>(
                         ZrGeEllipArc3d({5, 4 + side.y, 0}, {1, 0, 0}, side, 2, 0.5)));
                     return ring;
                 }()));
         // Comes after the last loop, so that the lines are worked out for the outline together
         // with both holes.
         made->evaluateHatch();
         return made;
     }},
    {"open polyline", [] { return polyline(false, ZrGeVector3d::kZAxis); }},
    {"block reference",
     [] {
         // Three columns 10 apart and two rows 20 apart. The block id is empty, so this row tests
         // what the reference holds itself; references to a block with contents have tests of
         // their own below. The negative scale makes it a mirrored one.
         auto* const made = new ZrDbMInsertBlock({1, 2, 3}, {}, 3, 2, 10, 20);
         made->setBlockScale({2, -1, 1});
         made->setNormal(tilted);
         made->setRotation(0.4);
         return made;
     }},
    {"single block reference",
     [] {
         return new ZrDbBlockReference({1, 2, 3}, {});
     }},
    {"attribute", [] { return definition(L"tag"); }},
    {"attribute with paragraphs",
     [] {
         // This text ends with the lambda while the attribute lives on, so the attribute mustn't
         // keep a pointer to it.
         ZrDbMText text;
         text.setNormal(tilted);
         text.setWidth(5);
         text.setHeight(3);
         text.setAttachment(ZrDbMText::kTopCenter);
         text.setLineSpacingFactor(2);
         text.setContents(L"One two\\P{\\H0.7x;three}");
         ZrDbAttributeDefinition* const made = definition(L"tag");
         made->setConstant(true);
         made->setMTextAttribute(&text);
         return made;
     }},
    {"trace",
     [] {
         return new ZrDbTrace({0, 0, 0}, {4, 0, 0}, {0, 3, 0}, {4, 5, 0});
     }},
    {"text",
     [] {
         // Holds what is easily lost on the way through a file: a code for the degree sign, a
         // caret, which begins control characters in exchange files, and a letter outside ASCII.
         auto* const made = new ZrDbText({1, 2, 0}, L"50 %%d ^ \u00E4", {}, 2.5, 0.3);
         made->setObliquing(0.1);
         return made;
     }},
    {"paragraph text",
     [] {
         auto* const made = new ZrDbMText;
         made->setNormal(tilted);
         made->setLocation({1, 2, 0});
         made->setRotation(0.3);
         made->setTextHeight(2.5);
         made->setWidth(30);
         made->setHeight(20);
         made->setAttachment(ZrDbMText::kMiddleCenter);
         made->setLineSpacingStyle(ZrDbMText::kExactly);
         made->setLineSpacingFactor(1.5);
         // The 600 letters are more than one group of an exchange file takes, so the text has to
         // be split and joined again. Before them stand an absolute height, a relative one nested
         // in it and a stacked fraction, which a transform that scales has to treat differently.
         made->setContents((L"One ^ two\\P{\\H3.5;\u00E4 {\\H0.7x;\\S1/2;}} " + ZrString(600, L'x')).c_str());
         return made;
     }},
    {"shape", [] { return new ZrDbShape(132, {}); }},
    {"aligned dimension", [] { return dimension<ZrDbAlignedDimension>(); }},
    {"rotated dimension",
     [] {
         auto* const made = dimension<ZrDbRotatedDimension>();
         made->setRotation(0.3);
         made->setOblique(1.2);
         made->setTextPosition({4, 5, 0});
         // The angle brackets stand for the measured length within the text.
         made->setDimensionText(L"about <>");
         return made;
     }},
    {"angle of two lines", [] { return dimension<ZrDb2LineAngularDimension>(); }},
    {"angle of three points", [] { return dimension<ZrDb3PointAngularDimension>(); }},
    {"radius", [] { return dimension<ZrDbRadialDimension>(); }},
    {"diameter", [] { return dimension<ZrDbDiametricDimension>(); }},
    {"ordinate",
     [] {
         auto* const made = dimension<ZrDbOrdinateDimension>();
         made->useXAxis(true);
         return made;
     }},
    {"length of an arc", [] { return dimension<ZrDbArcDimension>(); }},
    {"leader",
     [] {
         auto* const made = new ZrDbLeader;
         for (const ZrGePoint3d vertex : {ZrGePoint3d(0, 0, 0), ZrGePoint3d(5, 5, 0), ZrGePoint3d(9, 4, 0)})
             made->appendVertex(vertex);
         made->setIsSplined(true);
         return made;
     }},
    {"tolerance",
     [] {
         auto* const made = new ZrDbFcf;
         // Each %%v divides two boxes, and ^J begins the second row. Some boxes are empty, and
         // they have to keep their places.
         made->setText(L"{\\Fgdt;j}%%v{\\Fgdt;n}0.1{\\Fgdt;m}%%vA%%v%%v^J{\\Fgdt;b}%%v0.2%%v");
         made->setLocation({3, 4, 0});
         return made;
     }},
    {"multileader",
     [] {
         auto* const made = new ZrDbMLeader;
         ZrDbMText note;
         note.setLocation({10, 6, 0});
         note.setContents(L"one\\Ptwo {\\H0.7x;three}");
         // Begins with the look that the multileader has already, so what isn't named here keeps
         // its default.
         ZrMLeaderLook look = made->look();
         look.lineKind = ZrMLeaderLook::Curved;
         look.hasFrame = true;
         look.textColor = ZrCmEntityColor(1, 2, 3);
         // A failure here is reported by whichever test runs the row, under the name of the kind,
         // and the entity is still handed out.
         EXPECT_EQ(made->setLook(look), Zorv::eOk);
         EXPECT_EQ(made->setMText(note), Zorv::eOk);
         // One cluster with two lines: the first has two points, the second a single one.
         EXPECT_EQ(made->setLeaders({{{9, 6, 0}, {2, 0, 0}, {{{0, 0, 0}, {4, 5, 0}}, {{3, 0, 0}}}}}),
                   Zorv::eOk);
         return made;
     }},
    {"photo", [] { return placed(new ZrDbRasterImage); }},
    {"document of another program",
     [] {
         auto* const frame = new ZrDbOle2Frame;
         // The length is given because the bytes begin with a zero, where a string made from the
         // literal alone would already end.
         frame->setDocument({L"Prices", 2, 1, 1, std::string("\0\x90\xFF", 3)});
         return placed(frame);
     }},
    {"patch",
     [] {
         ZrDbImage* const made = placed(new ZrDbWipeout);
         made->setClip({{{0.1, 0.2}, {0.9, 0.3}, {0.4, 0.8}}, true, true});
         return made;
     }},
    {"page", [] { return placed(new ZrDbPdfReference); }},
    {"page of others",
     [] {
         ZrDbImage* const made = placed(new ZrDbDwfReference);
         made->setClip({{{0.25, 0.25}, {0.75, 0.5}}});
         made->setImageShown(false);
         return made;
     }},
    {"page of a model", [] { return placed(new ZrDbDgnReference); }},
    {"table",
     [] {
         auto* const made = new ZrDbTable;
         // The size comes first: the widths, texts and looks below are set by row and column, and
         // those have to be there.
         made->setSize(4, 3);
         made->setPosition({3, 4, 5});
         made->setOrientation(tilted, {2, 1, 0});
         made->setOwnRow(ZrDbTableStyle::Header, false);
         for (int i = 0; i < 3; ++i)
             made->setColumnWidth(i, 2 + i);
         // With widths of 2, 3 and 4 the merged title is 9 wide.
         made->mergeCells({{0, 0}, {0, 2}});
         made->setTextString({0, 0}, L"\\LParts");
         made->setTextString({1, 0}, L"3.5");
         // Rows count from 0 here but from 1 in formulas, so this cell is A3: A2 is the 3.5 set
         // above, and the range A1:A3 takes in the formula's own cell.
         made->setTextString({2, 0}, L"=A2*2+COUNT(A1:A3,1)");
         made->setTextString({2, 1}, L"%<\\ZrExpr 1/3 \\f \"%pr2\">% m");
         made->setQuarterTurns({1, 1}, 1);
         TableCellLook look;
         look.textHeight = 0.5;
         look.alignment = 9;
         look.textColor = ZrCmEntityColor(1, 2, 3);
         look.fill = ZrCmEntityColor::fromIndex(3);
         look.rules[TableRowLook::Left] = TableRule{ZrCmEntityColor::fromIndex(1), 50, true};
         made->setCellLook({1, 0}, look);
         return made;
     }},
    {"closed polyline", [] { return thick(polyline(true, tilted)); }},
    {"polyline with what rounding has left of bulges",
     [] {
         ZrDbPolyline* const made = polyline(true, tilted);
         // Neither is zero, so a plain comparison with 0 takes these segments for arcs. Over the
         // first one, 10 long, a bulge of 1e-17 means a radius of 2.5e17, which leaves no usable
         // digits for a centre.
         made->setBulgeAt(0, 1e-17);
         made->setBulgeAt(3, -3e-15);
         return made;
     }},
};

// Works from right to left: doubled in size, then turned about a slanted axis, then shifted. The
// scale is the same in all directions, so a circle stays a circle and transformBy can be expected
// to take it for each kind.
ZrGeMatrix3d moved()
{
    return ZrGeMatrix3d::translation({100, -20, 7}) * ZrGeMatrix3d::rotation(0.7, {1, 1, 3}) *
           ZrGeMatrix3d::scaling(2);
}

// What it writes of itself and of its vertices or attributes.
std::string written(const ZrDbEntity& entity, ZrDbDwgUndoFiler& filer)
{
    filer.beginWriting();
    entity.dwgOutFields(&filer);
    // Copied before the parts are written, because they use the same filer and begin it anew,
    // which would overwrite these bytes. Parts may have parts themselves, and places without one
    // are passed over.
    std::string all(reinterpret_cast<const char*>(filer.data()), filer.size());
    const zr::Parts* const parts = entity.impEntity()->parts();
    for (std::size_t i = 0; parts && i < parts->count(); ++i)
        if (const ZrDbEntity* const part = parts->at(i))
            all += written(*part, filer);
    return all;
}

std::string dataOf(const ZrDbEntity& entity, ZrDbDatabase& drawing)
{
    zr::ObjectFiler filer(*drawing.imp());
    return written(entity, filer);
}

std::string copiedData(const ZrDbEntity& entity) // without what a copy has of its own
{
    ZrDbDwgUndoFiler filer(ZrDbDwgFiler::kCopy);
    return written(entity, filer);
}

// Frees the whole chain from its first node, so a pointer into the middle, as shapeIn gives, must
// never be put into such a unique_ptr.
struct FreeList {
    void operator()(resbuf* list) const { zrutRelRb(list); }
};
std::unique_ptr<resbuf, FreeList> listOf(const ZrDbObject& object)
{
    const auto filer = BagOutFiler::make_unique();
    EXPECT_EQ(object.dxfOut(filer.get(), true), Zorv::eOk);
    return std::unique_ptr<resbuf, FreeList>(filer->getResBufChain());
}

// Finds the last group 100 and leaves out what comes before it, such as handle, owner and layer.
// In 0, 5, 100, 8, 100, 10, 11 it gives the second 100. Without a 100 it gives the list itself.
// The result points into the list and lives no longer than that.
const resbuf* shapeIn(const resbuf* list) // behind the name of its class
{
    const resbuf* shape = list;
    for (; list; list = list->next)
        if (list->restype == 100)
            shape = list;
    return shape;
}

// Files have angles in degrees, so numbers may differ in their last digits.
void expectSameLists(const resbuf* x, const resbuf* y)
{
    for (; x && y; x = x->next, y = y->next) {
        // Ends only this function, not the test that called it. Once the codes differ the lists
        // are out of step, and comparing further would report the same difference at each group.
        ASSERT_EQ(x->restype, y->restype);
        // Text must be equal and numbers nearly so; for other kinds of values only the group codes
        // are compared.
        const ValueKind kind = zrutValueKind(x->restype);
        if (kind == ValueKind::Text) {
            EXPECT_STREQ(x->value.stringValue, y->value.stringValue);
        }
        // A real is read as the first coordinate of a point, which works because both begin at the
        // same place in the union. The loop therefore runs once for a real and three times for a
        // point.
        for (int i = 0; i < 3 && (kind == ValueKind::Point || (kind == ValueKind::Real && i == 0)); ++i)
            EXPECT_NEAR(x->value.pointValue[i], y->value.pointValue[i], 1e-12) << "group " << x->restype;
    }
    EXPECT_TRUE(!x && !y) << "one is longer";
}

class Entities : public Drawing
{
protected:
    // Opens the entity just long enough to write it, so it mustn't be open for writing elsewhere.
    // If it can't be opened the result is a text that differs from real data, so a comparison with
    // earlier bytes fails and shows why. It hides the function of the same name, hence the ::
    // before that.
    std::string dataOf(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        return entity ? ::dataOf(*entity, database) : "can't be opened";
    }
};

// The fraction is of the parameters, not of the length. A closed polyline of four segments has
// parameters from 0 to 4, so 0.5 is its third vertex however long the segments are.
ZrGePoint3d pointOf(const ZrDbCurve& curve, double place) // from 0 to 1
{
    double start = 0, end = 0;
    ZrGePoint3d point;
    curve.paramRange(start, end);
    EXPECT_EQ(curve.pointAt(start + (end - start) * place, point), Zorv::eOk);
    return point;
}

double measuredLength(const ZrDbCurve& curve)
{
    double start = 0, end = 0, length = -1;
    curve.paramRange(start, end);
    EXPECT_EQ(curve.lengthAt(end, length), Zorv::eOk);
    return length;
}

} // namespace

// Classes that can be made, but for vertices and the like, which stand in others.
static std::set<const ZrRxClass*> classesOfEntities()
{
    std::set<const ZrRxClass*> all;
    const std::unique_ptr<ZrRxDictionaryIterator> walk(
        zr::registered<ZrRxDictionary>(L"ClassDictionary")->newIterator());
    for (; !walk->done(); walk->next()) {
        const auto* const aClass = static_cast<const ZrRxClass*>(walk->object());
        if (std::wcsncmp(aClass->name(), L"ZrDb", 4) != 0) // other tests have their own
            continue;
        // Asks an instance and not just the class, since some classes can't create any. Those give
        // null, as do classes that aren't entities, and both are left out below.
        const std::unique_ptr<ZrRxObject> made(aClass->isDerivedFrom(ZrDbEntity::desc()) ? aClass->create()
                                                                                         : nullptr);
        if (made && !made->isKindOf(ZrDbVertex::desc()) && !made->isKindOf(ZrDbSequenceEnd::desc()) &&
            !made->isKindOf(ZrDbFaceRecord::desc()) && !made->isKindOf(ZrDbAttribute::desc()) &&
            !made->isKindOf(ZrDbProxyEntity::desc()))
            all.insert(aClass);
    }
    return all;
}

// Undo comes first and ends with a redo, so it is the moved entities that are then cloned, saved
// and exchanged. The drawing keeps them all until the end, and ids leads to each.
TEST_F(Entities, ComeBackFromUndoCopiesAndFiles)
{
    std::string folder = "/tmp/zorv-entities-XXXXXX";
    folder = mkdtemp(folder.data());
    std::vector<ZrDbObjectId> ids;
    std::set<const ZrRxClass*> tested;
    for (const Kind& kind : kinds) {
        SCOPED_TRACE(kind.name);
        ZrDbEntity* const entity = kind.make();
        // Taken down while the pointer is still ours; the check for forgotten classes below
        // compares with this set.
        tested.insert(entity->isA());
        ZrCmColor color(ZrCmEntityColor(1, 2, 3));
        color.setNames(L"Book", L"Ink");
        entity->setColor(color);
        // From here on the drawing owns the entity, and it is reached through its id.
        ASSERT_EQ(zrdbPostToDb(entity, &database, true, &ids.emplace_back()), Zorv::eOk);
        const std::string before = dataOf(ids.back());

        undo.writeBoundary(8);
        {
            // The block closes the entity before the second boundary and before dataOf, which
            // opens it again. The copy is compared before the transform, while both should still
            // be alike.
            const ZrDbObjectPointer<ZrDbEntity> open(ids.back(), ZrDb::kForWrite);
            const std::unique_ptr<ZrRxObject> copy(open->clone());
            EXPECT_EQ(copiedData(*ZrDbEntity::cast(copy.get())), copiedData(*open));
            EXPECT_EQ(open->transformBy(moved()), Zorv::eOk);
        }
        undo.writeBoundary(16, L"MOVE");
        const std::string after = dataOf(ids.back());
        // Without a visible change the comparisons after undo and redo would pass even if neither
        // did anything.
        EXPECT_NE(after, before);
        undo.undoCommand(1);
        EXPECT_EQ(dataOf(ids.back()), before);
        undo.redoCommand(1);
        EXPECT_EQ(dataOf(ids.back()), after);
    }

    ZrDbObjectIdArray all;
    for (const ZrDbObjectId id : ids)
        all.append(id);
    // The map leads from the id of an original to that of its copy, which is how the pairs are
    // found again.
    ZrDbIdMapping map;
    ASSERT_EQ(database.deepCloneObjects(all, database.modelSpaceId(), map), Zorv::eOk);
    for (const ZrDbObjectId id : ids) {
        const ZrDbObjectPointer<ZrDbEntity> original(id), copy(map.find(id));
        ASSERT_TRUE(copy);
        EXPECT_EQ(copiedData(*copy), copiedData(*original)) << zr::toUtf8(original->isA()->name());
    }

    for (const ZrRxClass* const aClass : classesOfEntities())
        EXPECT_TRUE(tested.contains(aClass)) << zr::toUtf8(aClass->name()) << " isn't tested";

    const ZrString path = zr::fromUtf8(folder + "/all.dwg");
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
    ASSERT_EQ(status, Zorv::eOk);
    ASSERT_EQ(zrdbSaveAsDwg(&database, *file), Zorv::eOk);
    ASSERT_EQ(file->close(), Zorv::eOk);
    ZrDbDatabase* read = nullptr;
    // One status serves two steps: if opening fails its error stays, otherwise the result of
    // reading replaces it, so a single check covers both. The file was closed above so that it is
    // complete on disk.
    if (const auto handle = ZrDwgFileHandle::open(path, 0, status))
        status = zrdbReadDrawing(read, *handle);
    ASSERT_EQ(status, Zorv::eOk);
    const std::unique_ptr<ZrDbDatabase> again(read);
    std::unique_ptr<ZrDbDatabase> exchanged[2];
    // The same path is used for text and for binary, the second over the first, and the reader
    // isn't told which it gets: it has to find out from the contents. The flag serves as the
    // index, 0 for text and 1 for binary.
    for (const bool binary : {false, true}) {
        const ZrString exchangePath = zr::fromUtf8(folder + "/all.dxf");
        ASSERT_EQ(zrdbWriteExchangeFile(&database, exchangePath, {.binary = binary}), Zorv::eOk);
        ASSERT_EQ(zrdbReadExchangeFile(exchanged[binary], exchangePath), Zorv::eOk);
    }
    for (const ZrDbObjectId id : ids) {
        const ZrDbObjectPointer<ZrDbEntity> original(id);
        const auto list = listOf(*original);
        SCOPED_TRACE(zr::toUtf8(original->isA()->name()));
        // Entities keep their handles in files, so the handle finds the counterpart in each
        // drawing. The one read from the drawing file must match byte for byte; the two exchanged
        // ones only as lists, with a tolerance for numbers.
        for (const auto& drawing : {again.get(), exchanged[0].get(), exchanged[1].get()}) {
            ZrDbObjectId same;
            ASSERT_EQ(drawing->getZrDbObjectId(same, false, id.handle()), Zorv::eOk);
            const ZrDbObjectPointer<ZrDbEntity> entity(same);
            ASSERT_EQ(entity.openStatus(), Zorv::eOk);
            if (drawing == again.get())
                EXPECT_EQ(::dataOf(*entity, *again), dataOf(id));
            else
                expectSameLists(listOf(*entity).get(), list.get());
        }
        // The new object isn't in a drawing, so it can't have the original's handle or owner. That
        // is why only the part from the last class name on is compared.
        const ZrDbObjectOfList made = createNonDBObjectFromZadResbufChain(list.get(), &database);
        ASSERT_TRUE(made.object);
        zrdbHostApplicationServices()->setWorkingDatabase(&database); // its styles are meant
        expectSameLists(shapeIn(listOf(*made.object).get()), shapeIn(list.get()));
        zrdbHostApplicationServices()->setWorkingDatabase(nullptr);
    }
    // Lets go of the drawing file before its folder is removed.
    again->closeInput(true);
    std::filesystem::remove_all(folder);
}

// Finds coordinates without knowing the layout of any kind: it looks for the bytes of a grip's x
// in the written data, puts infinity in their place and expects reading to fail.
TEST_F(Entities, TakeNoInfiniteNumbersFromFiles)
{
    constexpr double infinite = std::numeric_limits<double>::infinity();
    std::set<const char*> tried;
    for (const Kind& kind : kinds) {
        SCOPED_TRACE(kind.name);
        const std::unique_ptr<ZrDbEntity> entity(kind.make());
        zr::ObjectFiler filer(*database.imp());
        filer.beginWriting();
        entity->dwgOutFields(&filer);
        const std::string whole(reinterpret_cast<const char*>(filer.data()), filer.size());
        ZrArray<ZrGePoint3d> grips;
        entity->getStretchPoints(grips);
        // The search goes byte by byte, since a number may begin anywhere. An x of 0 is left out:
        // its eight zero bytes also turn up where no coordinate stands, and damage there proves
        // nothing.
        for (const ZrGePoint3d& grip : grips)
            for (std::size_t at = 0; grip.x != 0 && at + sizeof grip.x <= whole.size(); ++at) {
                if (std::memcmp(&whole[at], &grip.x, sizeof grip.x) != 0)
                    continue;
                tried.insert(kind.name);
                // A fresh copy for each match, so one number is wrong at a time and each must be
                // noticed by itself. It has to outlive the filer that reads from it.
                std::string damaged = whole;
                std::memcpy(&damaged[at], &infinite, sizeof infinite);
                zr::ObjectFiler input(*database.imp());
                input.beginReading(reinterpret_cast<const unsigned char*>(damaged.data()), damaged.size());
                const std::unique_ptr<ZrRxObject> read(entity->isA()->create());
                EXPECT_NE(ZrDbEntity::cast(read.get())->dwgInFields(&input), Zorv::eOk) << at;
            }
    }
    // Kinds whose grips are calculated have no match and pass without a try. This keeps the test
    // from passing because nothing was found at all.
    EXPECT_GT(tried.size(), 20u) << "most have coordinates of their grips among their bytes";
}

TEST_F(Entities, FollowTransforms)
{
    // The first two turn the axes and the last two don't, which decides below how exactly the
    // boxes can be compared. The mirrorings also reverse the sense of curves, one in a slanted
    // plane and one in that of x and y.
    const ZrGeMatrix3d matrices[] = {moved(), ZrGeMatrix3d::mirroring(ZrGePlane({1, 0, 0}, {1, 0.5, 0})),
                                     ZrGeMatrix3d::mirroring(ZrGePlane({0, 0, 1}, {0, 0, 1})),
                                     ZrGeMatrix3d::scaling(2, {3, 0, 0})};
    for (const Kind& kind : kinds)
        for (const ZrGeMatrix3d& matrix : matrices) {
            SCOPED_TRACE(kind.name);
            const std::unique_ptr<ZrDbEntity> entity(kind.make());
            if (ZrDbFcf::cast(entity.get())) // its letters are as high as its style has them
                continue;
            ZrDbEntity* made = nullptr;
            ASSERT_EQ(entity->getTransformedCopy(matrix, made), Zorv::eOk);
            const std::unique_ptr<ZrDbEntity> copy(made);
            ZrDbExtents box, copyBox;
            // Kinds without a box, such as references to no block, skip this part but are still
            // tested as curves if they are any.
            if (entity->getGeomExtents(box) == Zorv::eOk && copy->getGeomExtents(copyBox) == Zorv::eOk) {
                box.transformBy(matrix); // larger than the copy's own where it turns
                // If x and y stay parallel to themselves, the transformed box is the tightest one
                // again, and its diagonal has to equal that of the copy's box.
                const bool isExact = (matrix * ZrGeVector3d::kXAxis).isParallelTo(ZrGeVector3d::kXAxis) &&
                                     (matrix * ZrGeVector3d::kYAxis).isParallelTo(ZrGeVector3d::kYAxis);
                // Measured before the copy's box is grown below. Growing it by the other box must
                // then leave just the other box, which means that the copy nowhere sticks out.
                const double longer = (copyBox.maxPoint() - copyBox.minPoint()).length() -
                                      (box.maxPoint() - box.minPoint()).length();
                EXPECT_TRUE(!isExact || std::abs(longer) < 1e-9) << longer;
                copyBox.grow(box);
                EXPECT_LT(copyBox.minPoint().distanceTo(box.minPoint()), 1e-9);
                EXPECT_LT(copyBox.maxPoint().distanceTo(box.maxPoint()), 1e-9);
            }
            const auto* const curve = ZrDbCurve::cast(entity.get());
            double start = 0, end = 0;
            if (!curve || curve->paramRange(start, end) != Zorv::eOk)
                continue;
            // An eighth is exact in binary, so the sum reaches 1 without rounding and the end of
            // the curve is tested too.
            for (double place = 0; place <= 1; place += 0.125) {
                // Asks for the closest point and not for the one at the same parameter, so the
                // copy is free to run the other way or to count its parameters differently.
                const ZrGePoint3d expected = matrix * pointOf(*curve, place);
                ZrGePoint3d closest;
                ZrDbCurve::cast(made)->getClosestPointTo(expected, closest);
                EXPECT_LT(closest.distanceTo(expected), 1e-9) << place;
            }
        }
}

TEST_F(Entities, CurvesAgreeWithThemselves)
{
    for (const Kind& kind : kinds) {
        SCOPED_TRACE(kind.name);
        const std::unique_ptr<ZrDbEntity> entity(kind.make());
        const auto* const curve = ZrDbCurve::cast(entity.get());
        double start = 0, end = 0;
        if (!curve || ZrDbLeader::cast(curve) || curve->paramRange(start, end) != Zorv::eOk)
            continue; // leaders stay whole
        // Goes from parameter to point and back, then from parameter to length and back. Each pair
        // of methods must undo the other.
        for (const double place : {0.21, 0.5, 0.83}) {
            const double param = start + (end - start) * place;
            double found = 0, length = 0;
            EXPECT_EQ(curve->getParamAtPoint(pointOf(*curve, place), found), Zorv::eOk);
            EXPECT_NEAR(found, param, 1e-9);
            EXPECT_EQ(curve->lengthAt(param, length), Zorv::eOk);
            EXPECT_EQ(curve->paramAtLength(length, found), Zorv::eOk);
            EXPECT_NEAR(found, param, 1e-9);
        }

        // Cut, the pieces follow one another and are as long as the whole.
        ZrArray<void*> pieces;
        ASSERT_EQ(curve->cutAt({start + (end - start) * 0.3, start + (end - start) * 0.8}, pieces),
                  Zorv::eOk);
        // On a closed curve the start is no cut, so the piece from 0.8 runs over it to 0.3: two
        // pieces, the first beginning at 0.3. An open curve gives three, the first from its own
        // start.
        EXPECT_EQ(pieces.length(), curve->isClosed() ? 2 : 3);
        double sum = 0;
        ZrGePoint3d at = curve->isClosed() ? pointOf(*curve, 0.3) : pointOf(*curve, 0);
        for (void* const pointer : pieces) {
            const std::unique_ptr<ZrDbCurve> piece(static_cast<ZrDbCurve*>(pointer));
            EXPECT_FALSE(piece->isClosed());
            EXPECT_LT(pointOf(*piece, 0).distanceTo(at), 1e-9);
            at = pointOf(*piece, 1);
            sum += measuredLength(*piece);
        }
        EXPECT_NEAR(sum, measuredLength(*curve), 1e-9);
    }
}

// A block with a line, a bent polyline and a text to fill in.
static ZrDbObjectId addBlock(ZrDbDatabase& drawing)
{
    ZrDbBlockTable* blocks = nullptr;
    EXPECT_EQ(drawing.getSymbolTable(blocks, ZrDb::kForWrite), Zorv::eOk);
    auto* const block = new ZrDbBlockTableRecord;
    block->setName(L"Door");
    // The line begins at this origin, so in an unscaled reference it begins just where the
    // reference is put.
    block->setOrigin({1, 0, 0});
    EXPECT_EQ(blocks->add(block), Zorv::eOk);
    blocks->close();
    for (ZrDbEntity* const entity : {static_cast<ZrDbEntity*>(new ZrDbLine({1, 0, 0}, {3, 0, 0})),
                                     static_cast<ZrDbEntity*>(polyline(false, ZrGeVector3d::kZAxis)),
                                     static_cast<ZrDbEntity*>(definition(L"width"))}) {
        EXPECT_EQ(block->appendZrDbEntity(entity), Zorv::eOk);
        entity->close();
    }
    const ZrDbObjectId id = block->objectId();
    block->close();
    return id;
}

TEST_F(Entities, BlocksAreShownWithTheirAttributes)
{
    const ZrDbObjectId block = addBlock(database);
    auto* const reference = new ZrDbBlockReference({10, 10, 0}, block);
    // The pointer stays in use after the reference has taken the attribute over and is in the
    // drawing; the checks below see through it what happens to the attribute.
    auto* const attribute = attributeOf(L"width", L"900", {12, 11, 0});
    EXPECT_EQ(reference->appendAttribute(attribute), Zorv::eOk); // before it is in the drawing
    ZrDbObjectId id;
    undo.writeBoundary(8);
    ASSERT_EQ(zrdbPostToDb(reference, &database, true, &id), Zorv::eOk);
    undo.writeBoundary(16, L"INSERT");
    // When the attribute was added the reference had no id yet, so posting has to hand it on
    // afterwards.
    EXPECT_EQ(attribute->ownerId(), id);
    EXPECT_EQ(attribute->tag(), L"WIDTH");

    database.setMirrtext(true); // a text that stays readable begins at its other end
    undo.writeBoundary(8);
    {
        const ZrDbObjectPointer<ZrDbBlockReference> open(id, ZrDb::kForWrite);
        auto* const second = attributeOf(L"height", L"2100", {12, 9, 0});
        EXPECT_EQ(open->appendAttribute(second), Zorv::eOk);
        second->close();
        EXPECT_EQ(open->transformBy(ZrGeMatrix3d::mirroring(ZrGePlane({}, {1, 0, 0}))), Zorv::eOk);
        EXPECT_EQ(open->numAttributes(), 2);
        // A mirrored reference can be held as a negative y scale, or as a negative x scale with
        // half a turn more. Both show the same, so either is accepted.
        EXPECT_TRUE(open->blockScale() == ZrGeScale3d(1, -1, 1) ||
                    open->blockScale() == ZrGeScale3d(-1, 1, 1));
        // Only the reference was transformed; it has to take its attributes along.
        EXPECT_LT(attribute->position().distanceTo({-12, 11, 0}), 1e-9);

        const std::unique_ptr<ZrDbBlockReference> copy(ZrDbBlockReference::cast(open->clone()));
        ASSERT_EQ(copy->numAttributes(), 2);
        // The copy has attributes of its own. Shared ones would change with the original and be
        // deleted twice.
        EXPECT_NE(copy->attributeAt(0), open->attributeAt(0));
        EXPECT_EQ(copy->attributeAt(1)->textString(), L"2100");
    }
    undo.writeBoundary(16, L"MIRROR");
    // Takes back both changes of the command, the added attribute and the mirroring.
    undo.undoCommand(1);
    {
        const ZrDbObjectPointer<ZrDbBlockReference> open(id);
        EXPECT_EQ(open->numAttributes(), 1);
        EXPECT_LT(attribute->position().distanceTo({12, 11, 0}), 1e-9);

        ZrArray<void*> pieces;
        EXPECT_EQ(open->explode(pieces), Zorv::eOk);
        ASSERT_EQ(pieces.length(), 3);
        // The line begins at (1, 0, 0) in the block. Less the origin and plus the position (10,
        // 10, 0) of the reference that gives (10, 10, 0).
        const auto* const line = ZrDbLine::cast(static_cast<ZrDbEntity*>(pieces[0]));
        EXPECT_LT(line->startPoint().distanceTo({10, 10, 0}), 1e-9);
        for (void* const piece : pieces)
            delete static_cast<ZrDbEntity*>(piece);
    }

    ZrDbObjectIdArray references;
    // Neither the clone nor the pieces may be left in this list: just the one reference that is in
    // the drawing counts.
    ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->getBlockReferenceIds(references, false);
    EXPECT_EQ(references, ZrDbObjectIdArray{id});

    // A block can't show itself, directly or through another.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> open(block, ZrDb::kForWrite);
    // The block refuses the reference, so it stays with this unique_ptr, which deletes it.
    const std::unique_ptr<ZrDbBlockReference> inside(new ZrDbBlockReference({}, block));
    EXPECT_EQ(open->appendZrDbEntity(inside.get()), Zorv::eNestedTooDeep);
}

TEST_F(Entities, BoxesOfBlocksFollowTheirContents)
{
    const ZrDbObjectId block = addBlock(database);
    // Three columns 100 apart, so the last begins at x = 200, and what stands in the block to the
    // right of its origin goes beyond that.
    const ZrDbMInsertBlock array({0, 0, 0}, block, 3, 2, 100, 50);
    ZrDbExtents before, after;
    ASSERT_EQ(array.getGeomExtents(before), Zorv::eOk);
    EXPECT_GT(before.maxPoint().x, 200);
    // Begins at the first entity of the block, which is its line.
    ZrDbQuickSpaceIterator walk;
    ASSERT_TRUE(walk.setSpace(block));
    {
        const ZrDbObjectPointer<ZrDbLine> line(ZrDbObjectId(walk.currentStub()), ZrDb::kForWrite);
        line->setEndPoint({1, -70, 0});
    }
    // The reference itself wasn't touched, so a box kept from the first call would be wrong now.
    // The lower row stands at y = 0, so the lowest point is the new end of the line at -70.
    ASSERT_EQ(array.getGeomExtents(after), Zorv::eOk);
    EXPECT_NEAR(after.minPoint().y, -70, 1e-9);
}

TEST_F(Entities, WhatCantBeSqueezedBecomesWhatCan)
{
    const ZrGeMatrix3d flatter = ZrGeMatrix3d::scaling(ZrGeScale3d(1, 0.5, 1));
    ZrDbCircle circle({2, 2, 0}, ZrGeVector3d::kZAxis, 2);
    // A circle can't hold the result, so it must refuse and stay as it was, with its radius of 2.
    // The copy may be of another class: halved in y, it is an ellipse of ratio 0.5 around (2, 1,
    // 0).
    EXPECT_EQ(circle.transformBy(flatter), Zorv::eNotApplicable);
    EXPECT_EQ(circle.radius(), 2);
    ZrDbEntity* made = nullptr;
    ASSERT_EQ(circle.getTransformedCopy(flatter, made), Zorv::eOk);
    const std::unique_ptr<ZrDbEntity> copy(made);
    const auto* const ellipse = ZrDbEllipse::cast(made);
    ASSERT_TRUE(ellipse);
    EXPECT_TRUE(ellipse->isClosed());
    EXPECT_NEAR(ellipse->axisRatio(), 0.5, 1e-12);
    EXPECT_LT(ellipse->center().distanceTo({2, 1, 0}), 1e-12);
}

TEST_F(Entities, EndlessLinesAreCutIntoLinesAndRays)
{
    const ZrDbXline line({1, 1, 0}, {1, 0, 0});
    ZrArray<void*> pieces;
    // Parameters count along the line from its base point, so the cuts are at x = 1 - 2 = -1 and x
    // = 1 + 5 = 6. What lies before the first cut becomes a ray pointing backwards.
    ASSERT_EQ(line.cutAt({-2, 5}, pieces), Zorv::eOk);
    ASSERT_EQ(pieces.length(), 3);
    const std::unique_ptr<ZrDbEntity> before(static_cast<ZrDbEntity*>(pieces[0])),
        between(static_cast<ZrDbEntity*>(pieces[1])), after(static_cast<ZrDbEntity*>(pieces[2]));
    EXPECT_LT(ZrDbRay::cast(before.get())->direction().x, 0);
    EXPECT_EQ(ZrDbLine::cast(between.get())->endPoint(), ZrGePoint3d(6, 1, 0));
    EXPECT_EQ(ZrDbRay::cast(after.get())->basePoint(), ZrGePoint3d(6, 1, 0));
}

TEST_F(Entities, OldPolylinesTakeThePlaceOfLightOnesAndBack)
{
    ZrDbObjectId id;
    ASSERT_EQ(zrdbPostToDb(polyline(true, tilted), &database, true, &id), Zorv::eOk);
    const std::string before = dataOf(id);
    double area = 0, sameArea = 0;
    undo.writeBoundary(8);
    {
        ZrDbPolyline* light = nullptr;
        ASSERT_EQ(zrdbOpenObject(light, id, ZrDb::kForWrite), Zorv::eOk);
        light->getArea(area);
        ZrDb2dPolyline* old = nullptr;
        // With true the old polyline takes over the light one's id. From then on light isn't used
        // any more, and it is old that has to be closed.
        ASSERT_EQ(light->convertTo(old, true), Zorv::eOk);
        EXPECT_EQ(old->objectId(), id);
        old->getArea(sameArea);
        EXPECT_NEAR(sameArea, area, 1e-9);
        old->close();
    }
    undo.writeBoundary(16, L"CONVERTPOLY");

    { // all vertices once, then round again
        const ZrDbObjectPointer<ZrDb2dPolyline> old(id);
        ZrDbVertex* vertex = nullptr;
        ASSERT_EQ(getNextVertex(old, vertex, VertexWalk::Drawn), Zorv::eOk);
        // The flags stay 0 until the walk passes from the last vertex to the first. With four
        // vertices three steps lead to the last, and the fourth comes round and ends the loop with
        // a count of 4. The limit of 9 stops a walk that never reports this.
        int flags = 0, count = 0;
        for (; !flags && count < 9; ++count) {
            ZrDbVertex* const last = vertex;
            ASSERT_EQ(getNextVertex(last, vertex, VertexWalk::Drawn | VertexWalk::Round, &flags), Zorv::eOk);
            // Each vertex is closed once the next is open; the one reached by going round is
            // closed after the loop.
            last->close();
        }
        vertex->close();
        EXPECT_EQ(count, 4);
    }

    undo.undoCommand(1);
    EXPECT_EQ(dataOf(id), before);
    undo.redoCommand(1);
    ZrDbEntity* again = nullptr;
    ASSERT_EQ(zrdbOpenObject(again, id, ZrDb::kForWrite), Zorv::eOk);
    auto* const light = new ZrDbPolyline;
    // The light polyline gets the id back, and its bytes must be those from before: neither way
    // may lose the normal, the bulges or the closing.
    ASSERT_EQ(light->convertFrom(again, true), Zorv::eOk);
    light->close();
    EXPECT_EQ(dataOf(id), before);
}

TEST_F(Entities, FitsPassOrFollowTheVertices)
{
    const ZrArray<ZrGePoint3d> corners{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};
    ZrDb2dPolyline round(ZrDb2dPolyline::kArcs, corners, 0, true);
    double area = 0;
    // The corners of a square with sides of 10 are at a distance of the root of 5 * 5 + 5 * 5 = 50
    // from its middle, so the circle has an area of 50 pi.
    round.getArea(area);
    EXPECT_NEAR(area, M_PI * 50, 1e-6); // through the corners of a square goes a circle

    ZrDb2dPolyline spline(ZrDb2dPolyline::kCubic, corners);
    EXPECT_EQ(spline.drawnPolyline()->numVerts(), 25u); // 8 for each segment, and the last
    EXPECT_EQ(spline.straighten(), Zorv::eOk);
    EXPECT_EQ(spline.drawnPolyline()->numVerts(), 4u);
}

TEST_F(Entities, OffsetsKeepTheirDistance)
{
    for (const Kind& kind : kinds)
        for (const double distance : {0.2, -0.2}) {
            SCOPED_TRACE(kind.name);
            const std::unique_ptr<ZrDbEntity> entity(kind.make());
            const auto* const curve = ZrDbCurve::cast(entity.get());
            ZrArray<void*> made;
            double start = 0, end = 0;
            // Endless curves and those that lie in no plane are passed over.
            if (!curve || curve->paramRange(start, end) != Zorv::eOk || !curve->isPlanar())
                continue;
            ASSERT_EQ(curve->getOffsetCurves(distance, made), Zorv::eOk);
            for (void* const each : made) {
                const std::unique_ptr<ZrDbCurve> offset(static_cast<ZrDbCurve*>(each));
                for (double place = 0; place <= 1; place += 0.1) {
                    const ZrGePoint3d point = pointOf(*offset, place);
                    ZrGePoint3d closest;
                    curve->getClosestPointTo(point, closest);
                    // The lower bound holds everywhere, as no point of the offset may come nearer
                    // than the distance. The upper one is wide, because at a mitred corner the
                    // offset is farther away.
                    EXPECT_GT(closest.distanceTo(point), 0.2 - 1e-3) << place; // corners stand out
                    EXPECT_LT(closest.distanceTo(point), 0.4) << place;
                }
            }
        }
    // The distances above are the same on either side of the curve; this shows which side the sign
    // means, by the area that the offset encloses.
    const std::unique_ptr<ZrDbPolyline> square(polyline(true, ZrGeVector3d::kZAxis)); // counter-clockwise
    double inside = 0, area = 0;
    square->getArea(area);
    for (const double distance : {1.0, -1.0}) { // outwards, inwards
        ZrArray<void*> made;
        ASSERT_EQ(square->getOffsetCurves(distance, made), Zorv::eOk);
        const std::unique_ptr<ZrDbCurve> offset(static_cast<ZrDbCurve*>(made[0]));
        offset->getArea(inside);
        EXPECT_EQ(inside > area, distance > 0);
        EXPECT_TRUE(offset->isClosed());
    }
}

// Places on far plans are off by more than a sliver that would tell where the rest goes on.
TEST_F(Entities, PiecesOfCurvesBeginAtTheCornersWhereTheyAreCut)
{
    const ZrGePoint3d far(3.5e6, 5.8e6, 0);
    // On a segment about 36 long this is some 3.6e-10, less than the step between neighbouring
    // doubles at 3.5e6. The cut and the corner can't be told apart by their coordinates, only by
    // their parameters.
    constexpr double rounding = 1e-11; // of a segment
    const ZrGeVector3d ways[] = {{0, 0, 0}, {20, 30, 0}, {40, 0, 0}, {60, 20, 0}};
    ZrArray<ZrGePoint3d> places;
    ZrDbPolyline polyline;
    for (const ZrGeVector3d& way : ways) {
        places.append(far + way);
        polyline.addVertexAt(polyline.numVerts(), {(far + way).x, (far + way).y});
    }
    // Begins a trace before vertex 1 and must give the vertices 1, 2 and 3. A fourth would be the
    // start of a sliver in front of the corner.
    const std::unique_ptr<ZrDbCurve> cut(polyline.part(1 - rounding, 3));
    EXPECT_EQ(ZrDbPolyline::cast(cut.get())->numVerts(), 3u);

    const ZrDbSpline spline(places, 4, 0);
    double knot = 0, end = 0;
    spline.paramRange(knot, end);
    // Here knot is given the parameter of the second fit point in place of the start of the range.
    // Cut there, the spline loses its first span and with it one control point; a sliver left of
    // that span would keep the number as it was.
    ASSERT_EQ(spline.getParamAtPoint(places[1], knot), Zorv::eOk);
    const std::unique_ptr<ZrDbCurve> rest(spline.part(knot - rounding * end, end));
    EXPECT_EQ(ZrDbSpline::cast(rest.get())->numControlPoints(), spline.numControlPoints() - 1);
}

TEST_F(Entities, OffsetsOfSplinesAreLightAndExact)
{
    const ZrDbSpline source({{0, 0, 0}, {10, 6, 0}, {20, -6, 0}, {30, 0, 0}}, 4, 0);
    for (const double distance : {1.0, 5.0}) { // the latter is trimmed where it would cross itself
        ZrArray<void*> made;
        ASSERT_EQ(source.getOffsetCurves(distance, made), Zorv::eOk);
        ASSERT_EQ(made.length(), 1);
        const std::unique_ptr<ZrDbSpline> offset(static_cast<ZrDbSpline*>(made[0]));
        // Limits the size, so that exactness can't be bought with any number of control points.
        EXPECT_LT(offset->numControlPoints(), 300);
        for (double place = 0; place <= 1; place += 0.01) {
            const ZrGePoint3d point = pointOf(*offset, place);
            ZrGePoint3d closest;
            source.getClosestPointTo(point, closest);
            EXPECT_NEAR(closest.distanceTo(point), distance, 1e-5) << place;
        }
    }
}

TEST_F(Entities, SplinesPassTheirFitPointsUntilAControlPointMoves)
{
    ZrDbSpline spline({{0, 0, 0}, {3, 4, 0}, {7, -1, 0}, {9, 3, 0}}, 4, 0);
    // Looks at the spline as it is when called, so the same test serves after each change.
    const auto passes = [&](const ZrGePoint3d& point) {
        ZrGePoint3d closest;
        spline.getClosestPointTo(point, closest);
        return closest.distanceTo(point) < 1e-9;
    };
    EXPECT_EQ(spline.setFitPoint(1, {3, 5, 0}), Zorv::eOk);
    EXPECT_EQ(spline.insertFitPointAt(2, {5, 5, 0}), Zorv::eOk);
    EXPECT_TRUE(passes({3, 5, 0}) && passes({5, 5, 0}) && passes({7, -1, 0}));
    // While the spline is fitted its grips are the fit points, so the second goes from (3, 5, 0)
    // to (3, 6, 0) and the fit remains.
    EXPECT_EQ(spline.moveGripPointsAt({1}, {0, 1, 0}), Zorv::eOk);
    EXPECT_TRUE(passes({3, 6, 0}) && spline.isFitted());

    const ZrGePoint3d end = pointOf(spline, 1);
    // Fit points and a freely moved control point can't both hold, so the fit is given up. The end
    // of the curve must stay, as just an inner control point has moved.
    EXPECT_EQ(spline.setControlPointAt(1, {0, 9, 0}), Zorv::eOk);
    EXPECT_FALSE(spline.isFitted());
    EXPECT_LT(pointOf(spline, 1).distanceTo(end), 1e-9);
    EXPECT_EQ(spline.impSpline()->makeClosed(), Zorv::eOk);
    EXPECT_TRUE(spline.isClosed());

    ZrDbCurve* made = nullptr;
    int fits = 0;
    // Refused, but needed for what it leaves in fits, which the next call passes as its number.
    EXPECT_EQ(spline.toPolyline(made, 99, &fits, 100), Zorv::eBadArgument);
    ASSERT_EQ(spline.toPolyline(made, fits, nullptr, 100), Zorv::eOk);
    const std::unique_ptr<ZrDbCurve> owned(made);
    EXPECT_TRUE(ZrDbPolyline::cast(made)->isClosed());
    EXPECT_NEAR(measuredLength(*made), measuredLength(spline), measuredLength(spline) * 0.01);
    // Two fit points in the same place make no curve.
    EXPECT_EQ(ZrDbSpline({{1, 1, 0}, {1, 1, 0}}, 4, 0).isNull(), true);
}

TEST_F(Entities, EdgesArePickedByMarkerAndTakenOut)
{
    const std::unique_ptr<ZrDbPolyline> chain(polyline(true, ZrGeVector3d::kZAxis));
    chain->setVertexIdentifierAt(2, 77);
    ZrArray<ZrDbFullSubentPath> paths;
    ZrArray<long long> markers;
    // The edge that begins at vertex 2 is found by the identifier of that vertex, and the path
    // must lead back to the same marker.
    ASSERT_EQ(chain->getSubentPathsAtGsMarker(ZrDb::kEdgeSubentType, 77, {}, {}, paths), Zorv::eOk);
    EXPECT_EQ(chain->getGsMarkersAtSubentPath(paths[0], markers), Zorv::eOk);
    EXPECT_EQ(markers[0], 77);
    const std::unique_ptr<ZrDbEntity> edge(chain->subentPtr(paths[0]));
    const auto* const arc = ZrDbArc::cast(edge.get()); // the third segment is bent
    ASSERT_TRUE(arc);
    ZrGePoint3d corner, closest;
    // The third segment runs from vertex 2 to vertex 3, so the arc taken out has to reach this
    // corner.
    chain->getPointAt(3, corner);
    arc->getClosestPointTo(corner, closest);
    EXPECT_LT(closest.distanceTo(corner), 1e-9);
    // The polyline has four edges, yet 3 finds none: the third now goes by 77.
    EXPECT_EQ(chain->getSubentPathsAtGsMarker(ZrDb::kEdgeSubentType, 3, {}, {}, paths), Zorv::eBadArgument);
}

TEST_F(Entities, CrossEachOther)
{
    const ZrDbLine line({-10, 1, 0}, {30, 1, 0}), shortLine({5, -20, 0}, {5, -10, 0});
    const ZrDbLine atTheEnd({1, 6, 0}, {1, 8, 0}); // through the last vertex of the polyline
    const ZrDbCircle circle({5, 0, 0}, ZrGeVector3d::kZAxis, 5);
    const ZrDbArc arc({5, 0, 0}, 5, 0, 1);
    const std::unique_ptr<ZrDbPolyline> chain(polyline(false, ZrGeVector3d::kZAxis));
    // It is made at elevation 3, where it would pass above the other curves without meeting them.
    chain->setElevation(0);
    // Extending applies to one side. The short line ends at y = -10, below the circle; extended it
    // meets the circle at y = -5 and y = 5, while extending the circle changes nothing. The arc
    // from 0 to 1 has one of the two crossings of its full circle.
    const struct {
        const ZrDbEntity &first, &second;
        ZrDb::Intersect kind;
        int count;
    } cases[] = {
        {line, circle, ZrDb::kExtendNone, 2},        {circle, line, ZrDb::kExtendNone, 2},
        {line, arc, ZrDb::kExtendNone, 1},           {line, arc, ZrDb::kExtendSecond, 2},
        {shortLine, circle, ZrDb::kExtendNone, 0},   {shortLine, circle, ZrDb::kExtendFirst, 2},
        {shortLine, circle, ZrDb::kExtendSecond, 0}, {line, *chain, ZrDb::kExtendNone, 1},
        {*chain, line, ZrDb::kExtendNone, 1},        {shortLine, *chain, ZrDb::kExtendFirst, 2},
        {*chain, atTheEnd, ZrDb::kExtendFirst, 1},
    };
    for (const auto& test : cases) {
        ZrArray<ZrGePoint3d> points;
        EXPECT_EQ(test.first.intersectWith(&test.second, test.kind, points), Zorv::eOk);
        // The difference of the addresses is the index of the case, which tells it apart in the
        // message.
        EXPECT_EQ(points.length(), test.count) << &test - cases;
    }
}

TEST_F(Entities, TheLineOfADimensionIsTakenWhereItEnds)
{
    ZrDbRotatedDimension length;
    length.setXLine1Point({2, 1, 0});
    length.setXLine2Point({6, 1, 0});
    // The point is on the right line, at y = 5, but far to the left of what is drawn. The grip has
    // to be where the line ends, above the second point at x = 6.
    length.setDimLinePoint({-50, 5, 0}); // as some files have it
    const auto lineGrip = [&] {
        ZrArray<ZrGePoint3d> grips;
        ZrArray<int> unused;
        length.getGripPoints(grips, unused, unused);
        return grips[2];
    };
    EXPECT_EQ(lineGrip(), ZrGePoint3d(6, 5, 0));
    // Only the part of the move across the line counts: y goes from 5 to 7, while x stays at the
    // measured point.
    length.moveGripPointsAt({2}, {1, 2, 0});
    EXPECT_EQ(lineGrip(), ZrGePoint3d(6, 7, 0));
    ZrArray<ZrGePoint3d> stretched; // a window round all that is seen moves all
    length.getStretchPoints(stretched);
    EXPECT_EQ(stretched[2], ZrGePoint3d(6, 7, 0));
}

TEST_F(Entities, GripsReshapeArcsAndPolylines)
{
    ZrDbArc arc({0, 0, 0}, 1, 0, M_PI / 2);
    EXPECT_EQ(arc.moveGripPointsAt({1}, {-1, -1, 0}), Zorv::eOk); // the end goes from (0, 1) to (-1, 0)
    EXPECT_LT(arc.center().distanceTo({}), 1e-12);
    EXPECT_NEAR(arc.sweepAngle(), M_PI, 1e-12);

    const std::unique_ptr<ZrDbPolyline> chain(polyline(true, ZrGeVector3d::kZAxis));
    ZrArray<ZrGePoint3d> before, after;
    ZrArray<int> unused;
    chain->getGripPoints(before, unused, unused);
    for (int i = 0; i < before.length(); ++i) { // the grip itself goes where it is dragged
        EXPECT_EQ(chain->moveGripPointsAt({i}, {0.25, -0.5, 0}), Zorv::eOk);
        after.clear();
        chain->getGripPoints(after, unused, unused);
        const ZrGePoint3d there = before[i] + ZrGeVector3d(0.25, -0.5, 0);
        ZrGePoint3d on; // arcs pass there, wherever their middle is then
        chain->getClosestPointTo(there, on);
        // The grips of the four vertices come first and then those of the middles of the segments,
        // so grip 5 belongs to segment 1, the first bent one.
        const bool isOfArc = i >= 4 && chain->segType(static_cast<unsigned>(i) - 4) == ZrDbPolyline::kCurved;
        EXPECT_LT((isOfArc ? on : after[i]).distanceTo(there), 1e-9) << i;
        // Each move changes the polyline for good and may shift neighbouring grips, so the next
        // one starts from the present places.
        before = after;
    }
}
