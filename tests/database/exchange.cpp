// Drawings in the exchange format: ours come back as they were, and other programs understand them.
#include "exchange_files.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <numbers>
#include <random>

#include "database/classic_lists.h"
#include "database/clone/cloner.h"
#include "database/dynamic_blocks.h"
#include "database/exchange/fields.h"
#include "database/group_lists.h"
#include "database/symbol_records.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHelix.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutLastData.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbTrace.h"
#include "database/ZrDbUCSTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbVisualStyle.h"
#include "database/ZrDbXline.h"
#include "database/ZrDbXrecord.h"

// Angles that are the same after a way through degrees.
static constexpr double quarter = std::numbers::pi / 2;

// Six tests start from this drawing, so a value changed here changes what they compare. The
// records come before the entities because each step needs ids from earlier ones: the text style
// goes into the linetype's figure, the linetype into the layer and the multiline style, the block
// into the references and the dimension style. The ids of one line and of the last block reference
// are kept for what is hung on them further down.
void ExchangeFiles::addOneOfEachClass()
{
    const ZrDbObjectId style = addRecord<ZrDbTextStyleTableRecord>(L"Notes", [](auto& notes) {
        notes.setFileName(L"txt.shx");
        notes.setXScale(0.9);
        notes.setObliquingAngle(quarter / 2);
        notes.setFont(L"Sans", true, false, 0, 2, 32);
    });
    const ZrDbObjectId dashes = addRecord<ZrDbLinetypeTableRecord>(L"Gas", [&](auto& gas) {
        // A caret introduces control characters in the exchange format, so a literal one has to be
        // escaped on writing and turned back on reading. The blank after it makes sure that both
        // directions agree on the pair.
        gas.setComments(L"-- G ^ --");
        ZrArray<double> lengths;
        // A positive length is a dash, a negative one a gap and zero a dot. The figure set below
        // at index 1 therefore belongs to the gap of 0.25, where the letter G has room.
        for (const double length : {0.5, -0.25, 0.0})
            lengths.append(length);
        gas.setDashes(lengths);
        gas.setFigureAt(1, {L"G", 0, style, 0.1, quarter, {-0.05, 0.1}, {}});
    });
    // The name has a letter outside ASCII, which must survive both as Unicode and, in
    // Release12SuitsEveryProgram, as a single byte of the code page. The description holds a line
    // break, which can't stand as it is in a format where each value takes one line.
    const ZrDbObjectId layer = addRecord<ZrDbLayerTableRecord>(L"W\u00E4nde", [&](auto& walls) {
        walls.setColor(ZrCmEntityColor(10, 200, 30));
        walls.setLinetypeObjectId(dashes);
        walls.setIsOff(true);
        walls.setIsLocked(true);
        walls.setLineWeight(ZrDb::kWidth050);
        walls.setDescription(L"outer\nwalls");
    });
    addRecord<ZrDbUCSTableRecord>(L"Roof", [](auto& roof) { roof.setUcs({1, 2, 3}, {0, 1, 0}, {0, 0, 1}); });
    addRecord<ZrDbViewTableRecord>(L"Door", [](auto& door) {
        door.setHeight(7), door.setLensLength(35), door.setCategory(L"Ground floor");
        // The thumbnail starts with a byte above 0x7F and is no readable text, so it comes back
        // right only if it is handled as bytes and not converted like a string.
        door.setLayerState(L"pale"), door.setAnnotationScale(L"1:50"), door.setThumbnail("\x89PNG");
    });
    const ZrDbObjectId block = addRecord<ZrDbBlockTableRecord>(L"Chair");
    {
        // The block is open for writing only within this scope. It is closed again before the
        // references further down are made from its id.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> chair(block, ZrDb::kForWrite);
        chair->setOrigin({1, 1, 0});
        chair->setComments(L"to sit on");
        auto* const tag = new ZrDbAttributeDefinition;
        tag->setTag(L"PRICE");
        tag->setTextStyle(style);
        tag->setPrompt(L"What does it cost?");
        tag->setPreset(true);
        // The casts give both elements of the braced list the same type. Without them no common
        // type could be deduced for the loop. Each part is closed once the block has it.
        for (ZrDbEntity* const part :
             {static_cast<ZrDbEntity*>(tag), static_cast<ZrDbEntity*>(new ZrDbLine({}, {1, 2, 3}))}) {
            chair->appendZrDbEntity(part);
            part->close();
        }
    }

    // These coordinates are hard for decimal text: 1 / 3.0 has no finite decimal form and needs
    // enough digits to give the same double again, and 1e-20 beside -1e20 needs exponents. Writing
    // with a fixed number of decimals would turn the second into zero.
    auto* const line = new ZrDbLine({1.1, 2.2, 3.3}, {1 / 3.0, 1e-20, -1e20});
    line->setNormal({0, 0, -1});
    line->setThickness(2);
    line->setColor(ZrCmEntityColor(1, 2, 3));
    line->setLineWeight(ZrDb::kWidth100);
    line->setLinetypeScale(3);
    line->setVisibility(ZrDb::kInvisible);
    const ZrDbObjectId marked = post(line);
    post(new ZrDbPoint({1, 2, 3}));
    post(new ZrDbCircle({1, 2, 3}, {0, 0, -1}, 4));
    post(new ZrDbArc({1, 2, 3}, 4, quarter, 2 * quarter));
    post(new ZrDbEllipse({1, 2, 3}, {0, 0, 1}, {4, 0, 0}, 0.5, 1, 2));
    post(new ZrDbRay({1, 2, 3}, {0, 1, 0}));
    post(new ZrDbXline({1, 2, 3}, {0, 1, 0}));
    post(new ZrDbSolid({0, 0, 2}, {1, 0, 2}, {0, 1, 2}, {1, 1, 2}));
    post(new ZrDbTrace({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}));
    // The four corners don't lie in one plane: the first three fit z = x + y, which would give 1
    // at (0, 1), but the fourth corner has 3. So each corner has to keep its own height, unlike
    // those of the solid above, which share z = 2.
    auto* const face = new ZrDbFace({0, 0, 0}, {1, 0, 1}, {1, 1, 2}, {0, 1, 3});
    face->showEdge(2, false);
    post(face);
    post(new ZrDbShape(132, style));
    // The string mixes a %%d code, a caret, a German letter and a Chinese one. No single-byte code
    // page holds both letters, so the text can't come back through a plain conversion to one.
    auto* const text = new ZrDbText({1, 2, 0}, L"50 %%d ^ \u00E4\u4E2D", style, 2.5, quarter);
    text->setHorizontalMode(ZrDbText::kRight);
    text->setAlignmentPoint({10, 2, 0});
    post(text);

    auto* const polyline = new ZrDbPolyline;
    // A bulge is the tangent of a quarter of the arc's angle. The 0.5 here bends the segment from
    // (0, 0) to (5, 0) by about 106 degrees, and the -1 at the last vertex makes a clockwise half
    // circle back to the first vertex, which exists only because the polyline is closed. Widths
    // and an identifier stand at the first vertex alone, so values that slip to a neighbour are
    // noticed.
    polyline->addVertexAt(0, {0, 0}, 0.5, 1, 2, 7);
    polyline->addVertexAt(1, {5, 0});
    polyline->addVertexAt(2, {5, 5}, -1);
    polyline->setElevation(3);
    polyline->setClosed(true);
    post(polyline);
    // These four points serve several curves below. Their number matters: the polygon mesh is 2 by
    // 2 and needs exactly four, and a spline of order 4 needs at least four control points.
    ZrArray<ZrGePoint3d> points;
    for (const ZrGePoint3d& point :
         {ZrGePoint3d(0, 0, 0), ZrGePoint3d(4, 1, 0), ZrGePoint3d(6, 5, 0), ZrGePoint3d(1, 7, 0)})
        points.append(point);
    post(new ZrDb2dPolyline(ZrDb2dPolyline::kCubic, points, 2, false, 0.5, 0.25));
    post(new ZrDb2dPolyline(ZrDb2dPolyline::kNoFit, points, 0, true));
    post(new ZrDb3dPolyline(ZrDb3dPolyline::kQuadratic, points, true));
    post(new ZrDbPolygonMesh(ZrDbPolygonMesh::kNoFit, 2, 2, points, false, true));
    auto* const faces = new ZrDbPolyFaceMesh;
    for (const ZrGePoint3d& point : points)
        faces->appendVertex(new ZrDbPolyFaceMeshVertex(point));
    // The numbers of a face count vertices from 1, so the four vertices have to be appended first.
    // The sign isn't part of the number: -2 means vertex 2 with the edge that starts there hidden.
    faces->appendFace(new ZrDbFaceRecord(1, -2, 3, 4));
    post(faces);
    post(new ZrDbSpline(points, 4, 0));
    post(new ZrDbHelix({.base = {1, 2, 3}, .baseRadius = 4, .topRadius = 2, .height = 8, .turns = 4}));
    // The style belongs to this pointer until postMlStyleToDb takes it over, which is why it is
    // moved there and not used afterwards. The multiline needs the id which that call returns.
    auto wall = std::make_unique<ZrDbMlineStyle>();
    wall->setName(L"Wall");
    ZrDbMlineStyle::Look look;
    look.description = L"Two bricks";
    look.isFilled = true;
    look.start = ZrDbMlineStyle::Straight;
    look.fill = ZrCmEntityColor(1, 2, 3);
    for (const double offset : {2.0, 1.0, -2.0})
        look.elements.push_back({.offset = offset, .linetype = dashes});
    wall->setLook(look);
    auto* const multiline = new ZrDbMline;
    multiline->setStyle(postMlStyleToDb(database, std::move(wall)));
    for (const ZrGePoint3d& point : {ZrGePoint3d(0, 0, 0), ZrGePoint3d(16, 0, 0), ZrGePoint3d(16, 16, 0)})
        multiline->appendSeg(point);
    // The last argument chooses how far a cut goes. With false it opens a single element, as the
    // expected lines in OtherProgramsUnderstandThem show: there one line has a gap from 2 to 4 and
    // its neighbour runs through.
    multiline->cut({2, 0, 0}, {4, 0, 0}, true);
    multiline->cut({8, -1, 0}, {10, -1, 0}, false);
    post(multiline);
    // The same points again, but this spline is kept by its control vertices and has one weight of
    // 3. Together with the spline above, both ways of describing such a curve go through the file,
    // and weights as well.
    auto* const shaped = new ZrDbSpline(points, 4, 0);
    shaped->setType(ZrDbSpline::kControlVertices);
    shaped->setWeightAt(1, 3);
    post(shaped);

    // The loop leaves the id of the last reference here, which is the one that repeats the block
    // in a grid of 3 by 2. That is the one that gets the clip in addWaysToShow.
    ZrDbObjectId inserted;
    for (ZrDbBlockReference* const reference :
         {new ZrDbBlockReference({1, 2, 3}, block),
          static_cast<ZrDbBlockReference*>(new ZrDbMInsertBlock({4, 4, 0}, block, 3, 2, 10, 20))}) {
        // A negative factor on one axis mirrors the block, and with the quarter turn that follows,
        // scale and rotation can't be exchanged or lose a sign unnoticed.
        reference->setBlockScale({2, -1, 1});
        reference->setRotation(quarter);
        auto* const price = new ZrDbAttribute;
        price->setTag(L"PRICE");
        price->setTextStyle(style);
        price->setTextString(L"12.50");
        reference->appendAttribute(price);
        inserted = post(reference);
    }
    addWaysToShow(marked, inserted);

    // A sheet with a viewport, a group, attached data, a list by name.
    database.setTilemode(false);
    // Tile mode is off just while the viewport is posted, so that it belongs to the sheet, and is
    // on again before anything else follows. The id is needed for the layer's settings below.
    auto* const viewport = new ZrDbViewport;
    viewport->setWidth(100);
    const ZrDbObjectId window = post(viewport);
    database.setTilemode(true);
    {
        // With a viewport's id as second argument these setters change how the layer looks in that
        // viewport, beside its general look from above. Both must come back: the color (10, 200,
        // 30) in general and (9, 8, 7) in this window. Layer and viewport have to exist before
        // this.
        const ZrDbObjectPointer<ZrDbLayerTableRecord> walls(layer, ZrDb::kForWrite);
        EXPECT_EQ(walls->setColor(ZrCmEntityColor(9, 8, 7), window), Zorv::eOk);
        EXPECT_EQ(walls->setLinetypeObjectId(database.continuousLinetype(), window), Zorv::eOk);
        EXPECT_EQ(walls->setLineWeight(ZrDb::kWidth100, window), Zorv::eOk);
        EXPECT_EQ(walls->setTransparency(ZrCmTransparency(std::uint8_t{127}), window), Zorv::eOk);
    }
    auto* const group = new ZrDbGroup(L"both");
    zrdbAddGroup(&database, group, L"Pair");
    group->append(marked);
    group->close();
    // Extended data start with the name of a registered application, so the name is registered
    // before the list that begins with it is attached.
    database.registerApp(L"TEST");
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(marked, ZrDb::kForWrite);
        const double place[] = {1, 2, 3};
        // The final 0 ends the list. There is one value each of several kinds, and 70000 is there
        // because it doesn't fit into 16 bits: a writer or reader that mixes up the short and the
        // long integer would give another number. The list is released here after use, and so is
        // the one for the record below, whose 100000 has the same purpose.
        resbuf* const data =
            zrutBuildList(1001, L"TEST", 1000, L"note", 1010, place, 1040, 2.5, 1070, 7, 1071, 70000, 0);
        EXPECT_EQ(entity->setXData(data), Zorv::eOk);
        zrutRelRb(data);
        entity->setLayer(layer);
        entity->setLinetype(dashes);
        // The dictionary has to be created before its id can be opened on the next line. The
        // record then goes into it by name, and is closed after that.
        entity->createExtensionDictionary();
        const ZrDbObjectPointer<ZrDbDictionary> notes(entity->extensionDictionary(), ZrDb::kForWrite);
        auto* const record = new ZrDbXrecord;
        resbuf* const list = zrutBuildList(1, L"text", 10, place, 40, 1.5, 70, 3, 90, 100000, 0);
        record->setFromRbChain(list);
        zrutRelRb(list);
        ZrDbObjectId id;
        notes->setAt(L"values", record, id);
        record->close();
    }
    {
        // Within this scope the name style means the dimension style and hides the text style from
        // above. The values cover the kinds that a variable can have here: a real, strings, a
        // truth value, a color and two references. The block as arrow is looked for again by its
        // name in Release12SuitsEveryProgram.
        const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(database.dimstyle(), ZrDb::kForWrite);
        const std::pair<const wchar_t*, ZrDbHeaderValue> values[] = {
            {L"DIMASZ", 2.5},   {L"DIMDSEP", ZrString(L",")},          {L"DIMPOST", ZrString(L"<> mm")},
            {L"DIMTIH", false}, {L"DIMCLRT", ZrCmColor::fromIndex(5)}, {L"DIMTXSTY", database.textstyle()},
            {L"DIMBLK", block}};
        for (const auto& [variable, value] : values)
            EXPECT_EQ(style->setValue(variable, value), Zorv::eOk) << zr::toUtf8(variable);
    }
    ZrDbMLeader* const note = noteWithLeader();
    note->setMLeaderStyle(database.cmleaderstyle());
    post(note);
    // These belong to the drawing and not to an object in it. EveryClassComesBack looks at such
    // settings in its loop over the header variables.
    database.setClayer(layer);
    database.setLtscale(2.5);
    database.setCecolor(ZrCmColor::fromIndex(3));
}

// What nobody sees by itself: an order, a clip, a look, a sheet's settings.
void ExchangeFiles::addWaysToShow(ZrDbObjectId first, ZrDbObjectId reference)
{
    // The caller has to pass an entity of the model space first and a block reference second. An
    // ASSERT that fails in here leaves only this function; addOneOfEachClass goes on after it, so
    // the tests still run, with the failure noted.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(database.modelSpaceId(), ZrDb::kForWrite);
    ZrDbSortentsTable* order = nullptr;
    ASSERT_EQ(space->openSortentsTable(order, ZrDb::kForWrite, true), Zorv::eOk);
    // The line was posted before many other entities, so moving it to the top makes the drawing
    // order differ from the order in the space. Without that a file that lost the table would look
    // the same.
    order->moveToTop({first});
    order->close();

    // The boundary is a triangle with a front plane but no back one, it is inverted, and it has a
    // matrix of its own that isn't the identity. A flag or matrix that gets lost on the way thus
    // changes the result.
    auto* const filter = new ZrDbSpatialFilter;
    ZrGiClipBoundary clip;
    clip.points = {{0, 0}, {2, 0}, {1, 3}};
    clip.toBlock = ZrGeMatrix3d::translation({-1, -2, -3});
    clip.hasFront = clip.isInverted = true;
    clip.front = 5;
    filter->setBoundary(clip);
    {
        const ZrDbObjectPointer<ZrDbBlockReference> clipped(reference, ZrDb::kForWrite);
        ASSERT_EQ(ZrDbIndexFilterManager::addFilter(clipped, filter), Zorv::eOk);
    }
    filter->close();

    // The look starts from a usual one and differs in three values. The width is negative on
    // purpose of the comparison: its sign has to come through the file as well.
    ZrGiVisualStyle look = usualVisualStyle(L"X-Ray");
    look.faceColorMode = 3;
    look.edgeWidth = -4;
    look.monoColor = ZrCmEntityColor(1, 2, 3);
    keepVisualStyle(database, L"Mine", look);

    // The sheet's block is opened for reading, just to learn the id of its layout. The layout is
    // what changes, and the four different numbers of the window show it if two of them are
    // swapped.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> paper(database.paperSpaceId());
    const ZrDbObjectPointer<ZrDbLayout> sheet(paper->getLayoutId(), ZrDb::kForWrite);
    ZrDbPlotSettingsValidator validator;
    EXPECT_EQ(validator.setPlotWindowArea(sheet, 1, 2, 3, 4), Zorv::eOk);
    EXPECT_EQ(validator.setStdScaleType(sheet, static_cast<ZrDbPlotSettings::StdScaleType>(26)), Zorv::eOk);
    sheet->setPlotTransparency(true);
    // The last byte is zero, so the picture keeps its length of three only if the bytes are
    // carried with their length and not as a string that ends at zero.
    sheet->setThumbnail({'B', 'M', 0});
    ZrDbLayoutLastData last;
    last.setLastMoveDisp({1, 2, 3});
    last.setLastScale(2.5);
    sheet->setLastData(last);
}

// Leaves a record in the drawing as if it had been read from another program's file, which makes
// the writer use the names of others. Nothing takes the record away again, so the tests call this
// just before their last round. It also adds to the contents of the drawing, and anything compared
// with them has to be collected afterwards.
void ExchangeFiles::comesFromOthers()
{
    const ZrDbObjectPointer<ZrDbDictionary> named(database.namedObjectsDictionaryId(), ZrDb::kForWrite);
    auto* const settings = new ZrDbXrecord;
    resbuf* const list = zrutBuildList(9, L"$XYZVER", 1, L"XY1032", 0);
    settings->setFromRbChain(list);
    zrutRelRb(list);
    ZrDbObjectId id;
    ASSERT_EQ(named->setAt(L"ZORV_ORIGINAL_SETTINGS", settings, id), Zorv::eOk);
    settings->close();
}

// Three rounds go through the same file name: text, binary, and text with the names of others.
// Contents are compared by handle, so an object that comes back under another handle counts as
// lost.
TEST_F(ExchangeFiles, EveryClassComesBack)
{
    addOneOfEachClass();
    for (const auto& [binary, withNamesOfOthers] : {std::pair(false, false), {true, false}, {false, true}}) {
        if (withNamesOfOthers)
            comesFromOthers();
        // Collected anew in each round, since comesFromOthers has added a record before the third
        // one.
        const auto expected = contentsOf(database);
        ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("all.dxf"), {.binary = binary}), Zorv::eOk);
        const auto again = read("all.dxf");
        ASSERT_TRUE(again) << lastStatus << " at " << report.place;
        const auto found = contentsOf(*again);
        // This direction finds objects that are missing or changed. Those that are too many are
        // found by the comparison of sizes after the loop. The message shows just the handle and
        // the first word of the data, which can be long.
        for (const auto& [handle, data] : expected) {
            const auto same = found.find(handle);
            EXPECT_TRUE(same != found.end() && same->second == data)
                << handle << ' ' << data.substr(0, data.find(' '));
        }
        EXPECT_EQ(found.size(), expected.size());
        for (const ZrHdrMethod& variable : *zrdbName2HdrMethod()) {
            // The editing time runs on between the two looks at it, so it may differ without an
            // error.
            const bool isClock = std::wcscmp(variable.undo.name, L"TDINDWG") == 0;
            EXPECT_TRUE(isClock || textOf(variable, *again) == textOf(variable, database))
                << zr::toUtf8(variable.undo.name);
        }
    }
}

// Workers write and read lines by thousands, here with others among them.
TEST_F(ExchangeFiles, ThousandsComeBackInTheirOrder)
{
    const ZrDbObjectId walls = addRecord<ZrDbLayerTableRecord>(L"Walls");
    for (int i = 0; i < 5000; ++i) {
        const ZrDbObjectId line = addLine(i, 0.1 * i, i + 1 / 3.0, 0);
        // The pointer is a temporary, so the line is closed again at the end of this statement.
        if (i % 7 == 0)
            ZrDbObjectPointer<ZrDbLine>(line, ZrDb::kForWrite)->setLayer(walls);
        if (i % 900 == 0)
            post(new ZrDbText({1, 2, 0}, L"between", database.textstyle(), 2.5));
        if (i % 1100 == 0)
            post(new ZrDbCircle({1, 2, 3}, {0, 0, -1}, 4));
    }
    addOneOfEachClass();
    // Gives the handles in the order of the space, not sorted, because the order is what this test
    // compares. contentsOf looks up by handle and wouldn't notice a change of order in
    // EveryClassComesBack.
    const auto handlesIn = [](ZrDbDatabase& drawing) {
        std::vector<std::uint64_t> handles;
        for (const ZrDbObjectId each : zr::entitiesOf(drawing.modelSpaceId()))
            handles.push_back(each.handle().value());
        return handles;
    };
    for (const bool isOfOthers : {false, true}) {
        if (isOfOthers)
            comesFromOthers();
        for (const auto& again : throughFiles(database)) { // the second one's lines still lie in its file
            EXPECT_EQ(handlesIn(*again), handlesIn(database));
            // Without the marks of others this writes binary first and then text; with them it
            // writes text twice. Each pass replaces many.dxf, and the very last one leaves a text
            // file, which the damage below depends on.
            for (const bool isBinary : {!isOfOthers, false}) { // binary ones don't say who wrote them
                ASSERT_EQ(zrdbWriteExchangeFile(again.get(), pathOf("many.dxf"), {.binary = isBinary}),
                          Zorv::eOk);
                const auto last = read("many.dxf");
                ASSERT_TRUE(last);
                EXPECT_EQ(handlesIn(*last), handlesIn(database));
                EXPECT_TRUE(contentsOf(*last) == contentsOf(database));
            }
        }
    }

    std::ifstream file(folder.path() + "/many.dxf", std::ios::binary);
    std::string damaged(std::istreambuf_iterator<char>(file), {});
    const std::size_t place = damaged.find("\n4000.0\n") + 1;
    damaged[place] = 'x';
    std::ofstream(folder.path() + "/many.dxf", std::ios::binary) << damaged;
    EXPECT_FALSE(read("many.dxf"));
    // The place is a line in the file, counted from 1: the number of line breaks before the
    // damage, plus one.
    EXPECT_EQ(report.place,
              std::count(damaged.begin(), damaged.begin() + static_cast<std::ptrdiff_t>(place), '\n') + 1);
    // The same file is read again, now with leave to go on. Exactly one entity may be missing
    // then, the one with the x; its neighbours must not go with it, though workers read lines by
    // thousands.
    report.takesWhatItCan = true;
    const auto rest = read("many.dxf");
    ASSERT_TRUE(rest);
    EXPECT_EQ(handlesIn(*rest).size() + 1, handlesIn(database).size());
}

// A field that is new in a class is lost in exchange files until somebody writes it there.
TEST_F(ExchangeFiles, KnowTheNewestFieldsOfEachClass)
{
    // The classes come from two sources: the objects of this drawing, and the records of the
    // symbol tables, which are listed even if the drawing has none of them. The map is keyed by
    // name, so a class that turns up many times is checked once.
    addOneOfEachClass();
    std::map<ZrString, const zr::ExchangeClass*> classes;
    database.imp()->stubs().forEach([&](ZrDbStub& stub) {
        if (const auto* const known = stub.object ? zr::findExchangeClass(stub.object->isA()) : nullptr)
            classes[known->aClass->name()] = known;
    });
    for (const zr::ExchangeTable& table : zr::exchangeTables())
        classes[table.record.aClass->name()] = &table.record;
    // Guards the loop below, which would pass without checking anything if the classes weren't
    // found.
    EXPECT_GT(classes.size(), 40U);
    for (const auto& [name, known] : classes)
        EXPECT_EQ(known->version, zr::newestFields(known->aClass))
            << zr::toUtf8(name) << " has a field that its list in platform/database/exchange lacks";
}

// Sheets, groups, scales and looks stand there as every program lists them, not as bytes.
TEST_F(ExchangeFiles, NothingIsHiddenFromOtherPrograms)
{
    addOneOfEachClass();
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("all.dxf")), Zorv::eOk);
    std::ifstream file(folder.path() + "/all.dxf");
    std::map<std::string, int> objects;
    std::string code, value, type, dictionaries;
    // A text file is a sequence of pairs, a code on one line and its value on the next. Reading
    // both in the condition keeps the two in step, and std::stoi passes over the blanks that may
    // stand before a code.
    while (std::getline(file, code) && std::getline(file, value)) {
        if (std::stoi(code) == 0)
            type = value;
        EXPECT_NE(std::stoi(code), 160) << type << " holds bytes";
        // A code 0 starts a new object and its value is the type, so an object is counted at this
        // pair alone. The other pairs add zero to the type that is current.
        objects[type] += std::stoi(code) == 0;
        if (type == "DICTIONARY" && std::stoi(code) == 3)
            dictionaries += value + "\n";
    }
    for (const char* const expected :
         {"LAYOUT", "GROUP", "SCALE", "VISUALSTYLE", "SORTENTSTABLE", "SPATIAL_FILTER"})
        EXPECT_GT(objects[expected], 0) << expected;
    // The line break at the end makes these match the end of an entry's name, whatever stands
    // before the underscore.
    for (const char* const expected : {"_LAYOUT\n", "_GROUP\n", "_SCALELIST\n"})
        EXPECT_NE(dictionaries.find(expected), std::string::npos) << expected;
}

// What another program that reads and writes such files makes of ours.
TEST_F(ExchangeFiles, OtherProgramsUnderstandThem)
{
    // The test needs the GDAL tools on the path. Where they are missing it is skipped and doesn't
    // fail.
    if (std::system("ogr2ogr --version > /dev/null 2>&1") != 0)
        GTEST_SKIP() << "gdal-bin isn't installed";
    const ZrDbObjectId layer = addRecord<ZrDbLayerTableRecord>(L"W\u00E4nde");
    auto* const line = new ZrDbLine({1, 2, 3}, {4, 5, 6.125});
    line->setLayer(layer);
    post(line);
    post(new ZrDbPoint({7, 8, 9}));
    auto* const polyline = new ZrDbPolyline;
    // The heights are the squares of x, which gives the vertices (0, 0), (3, 9) and (8, 64). With
    // the elevation of 2 they are expected below as "0 0 2,3 9 2,8 64 2".
    for (const double x : {0, 3, 8})
        polyline->addVertexAt(polyline->numVerts(), {x, x * x});
    polyline->setElevation(2);
    post(polyline);
    post(new ZrDbText({5, 6, 0}, L"T\u00FCr", {}, 2));
    // The corners of a solid are given crosswise, the third opposite the first and the fourth
    // opposite the second. The square is therefore expected below in another order, with (1, 1)
    // before (0, 1).
    post(new ZrDbSolid({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}));
    auto* const multiline = new ZrDbMline;
    for (const double x : {0, 8})
        multiline->appendSeg({x, 0, 0});
    multiline->cut({2, 0, 0}, {4, 0, 0}, false);
    post(multiline);
    post(noteWithLeader());
    auto* const list = new ZrDbTable;
    list->setSize(1, 2);
    list->setPosition({30, 20, 0});
    list->setTextString({0, 1}, L"Nails");
    post(list);
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf")), Zorv::eOk);
    // Runs a command in the test's folder and says whether it ended with 0. Each run overwrites
    // out.txt and errors.txt, so the output of the first command has to be read before the second
    // one starts.
    const auto run = [&](const std::string& command) {
        return std::system(("cd " + folder.path() + " && " + command + " > out.txt 2> errors.txt").c_str()) ==
               0;
    };
    ASSERT_TRUE(run("ogrinfo -al ours.dxf"));
    std::ifstream file(folder.path() + "/out.txt");
    const std::string seen(std::istreambuf_iterator<char>(file), {});
    for (const char* expected :
         {"Text (String) = Nails", "Text (String) = Oak", "POINT (20 16)", ",17 15),(17 15,17.36 15",
          "Layer (String) = W\u00E4nde", "LINESTRING Z (1 2 3,4 5 6.125)", "POINT Z (7 8 9)",
          "LINESTRING Z (0 0 2,3 9 2,8 64 2)", "Text (String) = T\u00FCr", "POLYGON ((0 0,1 0,1 1,0 1,0 0))",
          "((0 0 0,2 0 0),(4 0 0,8 0 0),(0 -1 0,8 -1 0))"})
        EXPECT_NE(seen.find(expected), std::string::npos) << expected << "\n" << seen;

    // The way back: GDAL reads our file and writes one of its own, and that has to be readable
    // here.
    ASSERT_TRUE(run("ogr2ogr -f DXF theirs.dxf ours.dxf"));
    const auto theirs = read("theirs.dxf");
    ASSERT_TRUE(theirs) << lastStatus << " at " << report.place;
    std::map<std::string, int> classes;
    ZrDbQuickSpaceIterator walk;
    ASSERT_TRUE(walk.setSpace(theirs->modelSpaceId()));
    // The iterator already stands on the first entity after setSpace, so the body comes before the
    // first step. This needs a space that isn't empty.
    do {
        const ZrDbEntity* const entity = walk.impEntity();
        ++classes[zr::toUtf8(entity->isA()->name())];
        ZrDbExtents box;
        if (const auto* const point = ZrDbPoint::cast(entity)) {
            EXPECT_EQ(point->position(), ZrGePoint3d(7, 8, 9));
        }
        if (entity->layer() == L"W\u00E4nde") {
            EXPECT_TRUE(entity->getGeomExtents(box) == Zorv::eOk &&
                        box.maxPoint() == ZrGePoint3d(4, 5, 6.125));
        }
    } while (walk.nextStub());
    EXPECT_EQ(classes["ZrDbPoint"], 1);
    // The other program writes entities in its own way, so the test asks for at least three
    // classes and not for those that were posted.
    EXPECT_GE(classes.size(), 3U);
}

// Other programs name classes and dictionaries in their own way, and write things that have no class here.
TEST_F(ExchangeFiles, OfOtherProgramsKeepWhatTheyShow)
{
    // Bars separate the groups; in each one the code comes first and the value follows after the
    // blank. The drawing has what the checks below need: a sheet kept as a block, dimensions with
    // and without their block, a text in two linked columns, a hatch whose edges don't run on from
    // each other, and references to things that aren't there. The numbers in the checks can be
    // found again in these groups.
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1015|9 $HANDSEED|5 1000|9 $DIMSTYLE|2 Mine|9 $DIMCLRD|70 3|9 "
        "$DIMDSEP|70 44|"
        "9 $ANGBASE|50 90|0 ENDSEC|"
        "0 SECTION|2 TABLES|0 TABLE|2 DIMSTYLE|0 DIMSTYLE|105 27|2 Mine|0 ENDTAB|0 TABLE|2 BLOCK_RECORD|70 4|"
        "0 BLOCK_RECORD|5 1F|102 {XX_XDICTIONARY|360 90|102 }|100 XxBlockRecord|2 *Model_Space|340 22|"
        "0 BLOCK_RECORD|5 1B|100 XxBlockRecord|2 *Paper_Space|340 1E|"
        "0 BLOCK_RECORD|5 40|100 XxBlockRecord|2 *Paper_Space0|340 41|"
        "0 BLOCK_RECORD|5 50|100 XxBlockRecord|2 *D1|340 0|0 ENDTAB|0 ENDSEC|"
        "0 SECTION|2 BLOCKS|0 BLOCK|2 *D1|70 1|10 0|20 0|0 LINE|10 0|20 4|11 6|21 4|0 ENDBLK|"
        "0 BLOCK|2 *Paper_Space0|10 0|20 0|"
        "0 VIEWPORT|5 60|330 40|100 XxEntity|67 1|8 0|100 XxViewport|10 5|20 5|40 8|41 8|68 2|69 2|12 3|22 "
        "1|45 16|"
        "0 ENDBLK|0 ENDSEC|"
        "0 SECTION|2 ENTITIES|0 DIMENSION|8 0|2 *D9|70 4|10 0|20 2|15 3|25 2|"
        "0 DIMENSION|8 0|70 4|10 0|20 2|15 3|25 2|"
        "0 DIMENSION|5 70|330 1F|100 XxEntity|8 0|100 XxDimension|2 *D1|10 3|20 4|70 32|3 Standard|13 0|23 "
        "0|14 6|24 1|"
        "0 LEADER|8 0|3 Standard|71 1|72 0|76 2|10 0|20 0|10 3|20 3|0 OLEFRAME|8 0|10 0|20 0|"
        "0 TEXT|5 71|102 {XX_REACTORS|330 999|102 }|8 0|10 20|20 20|11 20|21 20|40 1|1 RIGHT|72 2|"
        "0 MTEXT|5 73|8 0|10 0|20 30|40 1|41 3|1 left\\P|1001 XX|1000 XX_MTEXT_COLUMN_INFO_BEGIN|1070 "
        "75|1070 1|"
        "1070 76|1070 2|1070 48|1040 3|1070 49|1040 0.5|1000 XX_MTEXT_COLUMN_INFO_END|"
        "1000 XX_MTEXT_COLUMNS_BEGIN|1070 47|1070 2|1005 74|1000 XX_MTEXT_COLUMNS_END|"
        "0 MTEXT|5 74|8 0|10 3.5|20 30|40 1|41 3|1 right|"
        "0 HATCH|5 72|8 0|10 0|20 0|30 0|210 0|220 0|230 1|2 SOLID|70 1|71 0|91 1|92 1|93 2|"
        "72 1|10 -1|20 0|11 1|21 0|72 2|10 0|20 0|40 1|50 180|51 360|73 0|97 0|75 1|76 1|98 0|"
        "1001 HATCHBACKGROUNDCOLOR|1071 -1040135937|0 MLINE|8 0|2 three|340 80|40 1|70 1|71 1|72 2|73 3|10 "
        "0|20 0|11 0|21 0|12 1|22 0|13 0|23 1|"
        "74 0|75 0|74 0|75 0|74 0|75 0|11 5|21 0|12 1|22 0|13 0|23 1|74 0|75 0|74 0|75 0|74 0|75 0|"
        "0 MULTILEADER|8 0|300 CONTEXT_DATA{|41 2|140 0|290 1|304 C25|12 9|22 5|32 0|171 1|"
        "302 LEADER{|290 1|10 6|20 5|30 0|11 1|21 0|31 0|40 2|304 LEADER_LINE{|10 1|20 1|30 0|305 }|303 }|"
        "301 }|170 1|91 -1023410173|291 1|0 ENDSEC|"
        "0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|3 XX_LAYOUT|350 1A|3 XX_MLINESTYLE|350 17|"
        "0 DICTIONARY|5 1A|330 C|100 XxDictionary|3 Model|350 22|3 Ground floor|350 1E|3 Roof|350 41|"
        "0 DICTIONARY|5 17|330 C|100 XxDictionary|3 three|350 80|"
        "0 DICTIONARY|5 90|330 1F|100 XxDictionary|3 XX_SORTENTS|360 91|"
        "0 SORTENTSTABLE|5 91|330 90|100 XxSortentsTable|330 1F|331 71|5 72|331 72|5 71|"
        "0 LAYOUT|5 22|330 1A|100 XxPlot|1 |70 1024|100 XxLayout|1 Model|70 1|71 0|330 1F|"
        "0 LAYOUT|5 1E|330 1A|100 XxPlot|1 |44 420|45 297|72 1|100 XxLayout|1 Ground floor|71 1|330 1B|"
        "0 LAYOUT|5 41|330 1A|100 XxPlot|1 |44 420|45 297|72 1|100 XxLayout|1 Roof|71 2|330 40|"
        "0 MLINESTYLE|5 80|330 17|100 XxMlineStyle|2 three|70 0|62 256|51 90|52 90|71 3|49 1|62 1|6 BYLAYER|"
        "49 0|62 3|6 BYLAYER|49 -1|62 5|6 BYLAYER|0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus << " at " << report.place;
    EXPECT_EQ(report.leftOut, (std::map<ZrString, int>{{L"OLEFRAME", 1}}));

    EXPECT_EQ(ZrDbSymbolUtilities::getSymbolName(drawing->dimstyle()), L"Mine");
    EXPECT_EQ(drawing->dimclrd().colorIndex(), 3);
    // The file gives the separator as the number 44, which is the code of the comma.
    EXPECT_EQ(drawing->dimdsep(), L",");
    EXPECT_NEAR(drawing->angbase(), quarter, 1e-12);
    const ZrDbObjectPointer<ZrDbDictionary> layouts(drawing->layoutDictionaryId());
    EXPECT_EQ(layouts->numEntries(), 3);
    ZrDbObjectId roof;
    ASSERT_EQ(layouts->getAt(L"Roof", roof), Zorv::eOk);
    const ZrDbObjectPointer<ZrDbLayout> layout(roof);
    double width = 0, height = 0;
    layout->getPlotPaperSize(width, height);
    EXPECT_EQ(width, 420);
    ASSERT_EQ(layout->getViewportArray().length(), 1);
    const ZrDbObjectPointer<ZrDbViewport> window(layout->getViewportArray()[0]);
    // The viewport is 8 high on the sheet and shows 16 of the model, so its scale is 8 / 16 = 0.5.
    // The annotation scale below has to follow from the same ratio, as 1:2.
    EXPECT_EQ(window->viewCenterPoint(), ZrGePoint2d(3, 1));
    EXPECT_EQ(window->customScale(), 0.5);
    const auto annotations = zrdbAnnotationScaleOf(window->annotationScale());
    ZrString name;
    ASSERT_TRUE(annotations && annotations->getName(name) == Zorv::eOk);
    EXPECT_EQ(name, L"1:2") << "nobody has written it, nor a list of scales";

    // The map keeps the last entity of each type. For DIMENSION that is the third one, which names
    // the block *D1; the two before it are reached by their place in the space below.
    std::map<std::string, const ZrDbEntity*> found;
    for (ZrDbStub* stub = zrdbSpaceOf(drawing->modelSpaceId())->first(); stub; stub = ZrDbSpace::next(stub))
        found[zr::toUtf8(zrdbTypeName(*stub->slowObject()))] = ZrDbEntity::cast(stub->slowObject());
    ZrDbExtents box;
    ZrDbStub* undrawn = zrdbSpaceOf(drawing->modelSpaceId())->first();
    // The first two entities are dimensions without a usable block: one names *D9, which the file
    // doesn't define, and the other names none. Both must still have an extent that reaches their
    // point at x = 3, so they have to be drawn from their own values.
    for (const char* const lacks : {"the block that it names", "a picture"}) {
        EXPECT_EQ(ZrDbEntity::cast(undrawn->object)->getGeomExtents(box), Zorv::eOk) << lacks;
        EXPECT_GE(box.maxPoint().x, 3);
        undrawn = ZrDbSpace::next(undrawn);
    }
    // The two measured points are at x = 0 and x = 6, hence the measurement. The extent comes from
    // the block, whose line ends at (6, 4), and not from a fresh drawing of the dimension.
    auto* const dimension = ZrDbRotatedDimension::cast(found["DIMENSION"]);
    ASSERT_TRUE(dimension);
    EXPECT_EQ(dimension->getGeomExtents(box), Zorv::eOk);
    EXPECT_EQ(box.maxPoint(), ZrGePoint3d(6, 4, 0)) << "as its block shows it";
    EXPECT_EQ(dimension->measurement(), 6);
    for (const int version : {zrdbCurrentDwgVersion, zrdbRelease12}) {
        ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("again.dxf"), {.version = version}), Zorv::eOk);
        std::ifstream file(folder.path() + "/again.dxf");
        const std::string written(std::istreambuf_iterator<char>(file), {});
        EXPECT_NE(written.find("\nDIMENSION\n"), written.npos);
    }
    {
        // Two changes with different results. A move can be applied to the block as well, so the
        // corner goes from (6, 4) to (7, 4). A new second point makes the block outdated, and the
        // dimension must be drawn anew. The first point has moved to x = 1 by then, so the
        // distance to 11 is 10.
        const ZrDbObjectPointer<ZrDbRotatedDimension> open(dimension->objectId(), ZrDb::kForWrite);
        open->transformBy(ZrGeMatrix3d::translation({1, 0, 0}));
        open->getGeomExtents(box);
        EXPECT_EQ(box.maxPoint(), ZrGePoint3d(7, 4, 0)) << "the block has moved with it";
        open->setXLine2Point({11, 1, 0});
        open->getGeomExtents(box);
        EXPECT_GE(box.maxPoint().x, 11) << "the block holds no longer";
        EXPECT_EQ(open->measurement(), 10);
    }
    const auto* const note = ZrDbMLeader::cast(found["MULTILEADER"]);
    ASSERT_TRUE(note && note->mtext());
    EXPECT_EQ(note->mtext()->contents(), L"C25");
    EXPECT_EQ(note->mtext()->textHeight(), 2);
    // The color in the file is -1023410173, which is 0xC3000003 as an unsigned number. Its lowest
    // byte is the index 3.
    EXPECT_EQ(note->look().lineColor.colorIndex(), 3);
    ASSERT_EQ(note->leaders().size(), 1u);
    EXPECT_EQ(note->leaders()[0].end, ZrGePoint3d(6, 5, 0));
    EXPECT_EQ(note->getGeomExtents(box), Zorv::eOk);
    // The leader line starts at (1, 1) and that is where the arrow points, so the lowest corner of
    // the note is there and not at its text.
    EXPECT_EQ(box.minPoint(), ZrGePoint3d(1, 1, 0)) << "its arrow";
    EXPECT_NEAR(box.maxPoint().y, 5, 1e-6);
    ASSERT_TRUE(found["TEXT"]);
    // The text begins at 20 in the file but is aligned to the right at its second point, which is
    // also at 20. Its real start lies further left, so the extent must end near 20 and not begin
    // there. The tolerance leaves room for the shape of the last letter.
    EXPECT_EQ(found["TEXT"]->getGeomExtents(box), Zorv::eOk);
    EXPECT_NEAR(box.maxPoint().x, 20, 0.2) << "it ends at its second point";
    EXPECT_FALSE(ZrDbText::cast(found["TEXT"])->textStyle().isNull());
    const auto* const columns = ZrDbMText::cast(found["MTEXT"]);
    ASSERT_TRUE(columns);
    // The file has two MTEXT entities, and the extended data of the first name the second by its
    // handle 74. They become one text, with a paragraph mark between the parts. The columns come
    // from the same data: 2 of them, 3 wide, with a gap of 0.5.
    EXPECT_EQ(columns->contents(), L"left\\Pright") << "one text for both columns";
    EXPECT_EQ(columns->columns(), (TextColumns{TextColumns::Static, 2, 3, 0.5, {}}));
    const ZrDbImpObject::Extras* const watched = found["TEXT"]->imp()->extras();
    EXPECT_TRUE(watched && watched->persistentReactors.isEmpty()) << "who watches it has no class here";
    // The boundary is a line from (-1, 0) to (1, 0) and a half circle of radius 1 that also starts
    // at (-1, 0). One of the two has to be turned round before the loop closes; the half disc then
    // has the area pi / 2.
    double area = 0;
    ASSERT_TRUE(found["HATCH"] && ZrDbHatch::cast(found["HATCH"])->getArea(area) == Zorv::eOk);
    EXPECT_NEAR(area, std::numbers::pi / 2, 1e-9) << "its arc runs against its line";
    // As an unsigned number the file's -1040135937 is 0xC200C8FF, and its lower three bytes are
    // the color.
    EXPECT_EQ(ZrDbHatch::cast(found["HATCH"])->backgroundColor().getRGB(), 0x00C8FFu);
    {
        const ZrDbObjectPointer<ZrDbHatch> open(found["HATCH"]->objectId(), ZrDb::kForWrite);
        open->setBackgroundColor(ZrCmColor::fromIndex(3));
    }
    // Here the color is an index, so the number expected is 0xC3000003 written with a sign, which
    // is the form that the leader's color had above.
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("again.dxf")), Zorv::eOk);
    std::ifstream again(folder.path() + "/again.dxf");
    EXPECT_NE(std::string(std::istreambuf_iterator<char>(again), {})
                  .find("HATCHBACKGROUNDCOLOR\n1071\n-1023410173\n"),
              std::string::npos);
    // In the file the text comes before the hatch, but the sort table gives each of them the
    // handle of the other. So the hatch is drawn first and the text directly after it.
    ZrDbObjectIdArray order{found["HATCH"]->objectId(), found["TEXT"]->objectId()};
    EXPECT_EQ(zr::entitiesAsDrawn(drawing->modelSpaceId()).indexOf(order[0]) + 1,
              zr::entitiesAsDrawn(drawing->modelSpaceId()).indexOf(order[1]))
        << "texts lie on filled areas";
    ASSERT_TRUE(found["MLINE"]);
    const ZrDbObjectPointer<ZrDbMlineStyle> style(ZrDbMline::cast(found["MLINE"])->style());
    ASSERT_TRUE(style && style->look().elements.size() == 3);
    EXPECT_EQ(style->look().elements[2].color.colorIndex(), 5);
}

// No marks of classes, no newer entities: strict programs read them, too.
TEST_F(ExchangeFiles, Release12SuitsEveryProgram)
{
    // On top of the usual drawing come a hatch, a text of two paragraphs and an attribute with two
    // lines. Release 12 has none of these, so the writer has to express them with older means. The
    // report must stay empty all the same: nothing may be dropped to get there.
    addOneOfEachClass();
    auto* const area = new ZrDbHatch;
    ZrArray<ZrGePoint2d> corners;
    for (const ZrGePoint2d corner : {ZrGePoint2d(50, 0), ZrGePoint2d(60, 0), ZrGePoint2d(55, 10)})
        corners.append(corner);
    area->setPattern(ZrDbHatch::kPreDefined, L"SOLID");
    area->appendLoop(ZrDbHatch::kPolyline, corners, {});
    post(area);
    auto* const paragraphs = new ZrDbMText;
    paragraphs->setContents(L"one\\Ptwo");
    post(paragraphs);
    auto* const remark = new ZrDbAttributeDefinition;
    ZrDbMText lines;
    lines.setContents(L"three\\Pfour");
    remark->setTag(L"REMARK");
    remark->setMTextAttribute(&lines);
    post(remark);
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("old.dxf"), {.version = zrdbRelease12}, &report),
              Zorv::eOk);
    EXPECT_TRUE(report.leftOut.empty());
    std::ifstream file(folder.path() + "/old.dxf");
    const std::string written(std::istreambuf_iterator<char>(file), {});
    // The first two entries are codes on a line of their own, the marks of classes and the handles
    // of owners. The others are names of newer entities and of a section, looked for in the whole
    // text of the file.
    for (const char* later : {"\n100\n", "\n330\n", "LWPOLYLINE", "SPLINE\n", "HATCH", "MTEXT", "OBJECTS"})
        EXPECT_EQ(written.find(later), std::string::npos) << later;
    EXPECT_NE(written.find("\nthree four\n"), std::string::npos) << "attributes had one line";
    EXPECT_NE(written.find("\nW\xC4NDE\n"), std::string::npos) << "a name in capitals, in the code page";

    const auto again = read("old.dxf");
    ASSERT_TRUE(again) << lastStatus << " at " << report.place;
    ZrDbObjectId layer;
    EXPECT_EQ(
        ZrDbObjectPointer<ZrDbSymbolTable>(again->tableId(SymbolKind::Layer))->getAt(L"W\u00C4NDE", layer),
        Zorv::eOk);
    const ZrDbObjectPointer<ZrDbDimStyleTableRecord> sizes(again->dimstyle());
    // The block was called Chair when it was set as arrow. Its name has gone through the file in
    // capitals, so the reference must still lead to the same block under the new name.
    EXPECT_EQ(ZrDbSymbolUtilities::getSymbolName(sizes->values().dimblk()), L"CHAIR") << "its own arrow";
    EXPECT_FALSE(sizes->values().dimtxsty().isNull());
    // The command ends with the number of errors that the ezdxf audit finds, so 0 means that the
    // file is accepted. Where the module isn't installed, this last part is passed over and the
    // checks above still count.
    const char* const strict = "/usr/bin/python3 -c 'import ezdxf, sys; "
                               "sys.exit(len(ezdxf.readfile(\"old.dxf\").audit().errors))' 2> errors.txt";
    if (std::system("/usr/bin/python3 -c 'import ezdxf' 2> /dev/null") == 0) {
        EXPECT_EQ(std::system(("cd " + folder.path() + " && " + strict).c_str()), 0);
    }
}

TEST_F(ExchangeFiles, Release12KeepsNamesThatFit)
{
    // Release 12 allows no blanks in names, so the first layer would become SOIL_1. The second
    // layer already has that name and may keep it, though it was added later. The first one gets a
    // further number, and the report lists just this one change.
    addRecord<ZrDbLayerTableRecord>(L"SOIL 1");
    addRecord<ZrDbLayerTableRecord>(L"SOIL_1");
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("old.dxf"), {.version = zrdbRelease12}, &report),
              Zorv::eOk);
    ASSERT_EQ(report.renamed.size(), 1);
    EXPECT_EQ(report.renamed[0].second, L"SOIL_1_1");
}

// A strict reader gets its file back so that it can read it, with all that was added here.
TEST_F(ExchangeFiles, GoBackInTheWayInWhichTheyCame)
{
    // Runs one line of Python in the test's folder and gives its exit status, so an assert that
    // fails in Python comes back as a number other than 0. The line stands between single quotes
    // for the shell and must not contain any itself.
    const auto python = [&](const std::string& line) {
        return std::system(
            ("cd " + folder.path() + " && /usr/bin/python3 -c '" + line + "' 2> errors.txt").c_str());
    };
    if (python("import ezdxf") != 0)
        GTEST_SKIP() << "python3-ezdxf isn't installed";
    ASSERT_EQ(python("import ezdxf; ezdxf.new(\"R2010\").saveas(\"theirs.dxf\")"), 0);
    const auto theirs = read("theirs.dxf");
    ASSERT_TRUE(theirs);
    auto* const price = new ZrDbAttributeDefinition;
    price->setTag(L"PRICE");
    price->setPrompt(L"How much");
    ZrDbObjectId id;
    // The order counts: the script below finds the attribute at 0, the line at 1 and the text at
    // 2. With the spline and the table posted later, the space holds five entities, and the script
    // checks that number too.
    for (ZrDbEntity* const each :
         {static_cast<ZrDbEntity*>(price), static_cast<ZrDbEntity*>(new ZrDbLine({}, {3, 4, 0})),
          static_cast<ZrDbEntity*>(new ZrDbText({}, L"T\u00FCr", {}, 2)),
          static_cast<ZrDbEntity*>(new ZrDbSpline({{0, 0, 0}, {3, 4, 0}, {7, -1, 2}, {9, 3, 1}}, 4, 0))})
        ASSERT_EQ(zrdbPostToDb(each, theirs.get(), true, &id), Zorv::eOk);
    auto* const tag = new ZrDbBlockTableRecord;
    tag->setName(L"Tag");
    ASSERT_EQ(
        ZrDbObjectPointer<ZrDbBlockTable>(theirs->tableId(SymbolKind::Block), ZrDb::kForWrite)->add(tag),
        Zorv::eOk);
    auto* const number = new ZrDbAttributeDefinition;
    number->setTag(L"NUMBER");
    tag->appendZrDbEntity(number);
    number->close();
    tag->close();
    // The only cell of the table shows the block from above, so the file has to carry a reference
    // to a block inside a table, and the block has to exist before the cell can name it.
    auto* const list = new ZrDbTable;
    list->setSize(1, 1);
    list->setBlock({0, 0}, {tag->objectId(), 1, {}});
    ASSERT_EQ(zrdbPostToDb(list, theirs.get()), Zorv::eOk);
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> paper(theirs->paperSpaceId());
        const ZrDbObjectPointer<ZrDbLayout> sheet(paper->getLayoutId(), ZrDb::kForWrite);
        sheet->setPlotTransparency(true);
        ZrDbLayoutLastData last;
        last.setLastScale(2.5);
        sheet->setLastData(last);
    }
    for (const int version : {23, 25, 29, 33}) {
        ASSERT_EQ(zrdbWriteExchangeFile(theirs.get(), pathOf("back.dxf"), {.version = version}), Zorv::eOk);
        // The script collects what ezdxf logs while it reads and fails if it reports tags that it
        // ignored, apart from two kinds which it also passes over in its own files. Then it checks
        // the audit and some values. The doubled backslash leaves the letter's code to Python, so
        // the encoding of the command line doesn't matter.
        EXPECT_EQ(
            python("import ezdxf, io, logging; told = io.StringIO(); "
                   "logging.basicConfig(stream=told, level=logging.INFO); "
                   "ezdxf.options.log_unprocessed_tags = True; "
                   "d = ezdxf.readfile(\"back.dxf\"); m = d.modelspace(); "
                   "unknown = [l for l in told.getvalue().splitlines() if \"ignored\" in l and \"DimStyle\" "
                   "not in l and \"Attribute\" not in l]; " // it passes over its own there, too
                   "assert not unknown, unknown; assert not d.audit().errors and len(m) == 5; "
                   "assert (m[0].dxf.tag, m[0].dxf.prompt, m[1].dxf.end.y) == (\"PRICE\", \"How much\", 4); "
                   "assert m[2].dxf.text == \"T\\u00FCr\"; "
                   "assert type(d.plotstyles).__name__ == \"DictionaryWithDefault\""),
            0)
            << version << std::ifstream(folder.path() + "/errors.txt").rdbuf();
    }
    ASSERT_EQ(python("import ezdxf; d = ezdxf.new(\"R12\"); d.layers.new(\"T\\u00FCren\"); "
                     "d.saveas(\"theirs.dxf\")"),
              0);
    // The drawing that was read is a temporary, which lives until the write has returned. It comes
    // from a file of release 12 that already had small letters in a name, so these stay, whereas
    // Release12SuitsEveryProgram expects capitals for a drawing made here.
    ASSERT_EQ(zrdbWriteExchangeFile(read("theirs.dxf").get(), pathOf("back.dxf"), {.version = zrdbRelease12}),
              Zorv::eOk);
    EXPECT_EQ(python("import ezdxf; d = ezdxf.readfile(\"back.dxf\"); "
                     "assert \"T\\u00FCren\" in [each.dxf.name for each in d.layers]"),
              0)
        << "small letters stay";
}

// Films for printing would have a tint for violet in place of black.
TEST_F(ExchangeFiles, GreysStayGreyInRelease12)
{
    // The second color is only nearly grey and still has to come back as a pure grey. The last one
    // is clearly green and must not.
    for (const auto& [red, green, blue, isGrey] :
         {std::tuple(0, 0, 0, true), {70, 70, 72, true}, {255, 255, 255, true}, {120, 200, 120, false}}) {
        auto* const line = new ZrDbLine({}, {1, 0, 0});
        line->setColor(ZrCmEntityColor(red, green, blue));
        post(line);
        ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("grey.dxf"), {.version = zrdbRelease12}),
                  Zorv::eOk);
        const auto again = read("grey.dxf");
        // The lines of earlier rounds stay in the drawing, so the last entity is the one that
        // belongs to this round.
        const ZrDbObjectPointer<ZrDbLine> seen(zrdbSpaceOf(again->modelSpaceId())->last());
        const std::uint32_t colour = seen->color().getRGB();
        // Multiplying the lowest byte by 0x010101 repeats it in all three places, which gives the
        // color itself only if it is a grey. For instance 0x46 gives 0x464646, while 0x78C878
        // would have to be 0x787878.
        EXPECT_EQ(colour == (colour & 0xFF) * 0x010101, isGrey) << red << std::hex << ' ' << colour;
    }
}

// Their view had come in extended data, which go on with them.
TEST_F(ExchangeFiles, ViewportsOfRelease12KeepTheViewThatTheyGotSince)
{
    auto* const first = new ZrDbViewport;
    ASSERT_EQ(ZrDbObjectPointer<ZrDbBlockTableRecord>(database.paperSpaceId(), ZrDb::kForWrite)
                  ->appendZrDbEntity(first),
              Zorv::eOk);
    first->setViewHeight(13);
    first->close();
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("old.dxf"), {.version = zrdbRelease12}), Zorv::eOk);
    // Opens the last entity of the sheet's space for writing. The pointer is returned by value and
    // mostly used as a temporary, so the viewport is closed at the end of each statement and can
    // be opened again by the next.
    const auto viewportOf = [](const ZrDbDatabase& drawing) {
        return ZrDbObjectPointer<ZrDbViewport>(zr::entitiesOf(drawing.paperSpaceId()).last(),
                                               ZrDb::kForWrite);
    };
    const auto old = read("old.dxf");
    ASSERT_TRUE(old && viewportOf(*old));
    EXPECT_DOUBLE_EQ(viewportOf(*old)->viewHeight(), 13);
    // The height was 13 when the file was written. If the writer took the view from the extended
    // data that came along, and not from the viewport, 13 would return below in place of 20.
    viewportOf(*old)->setViewHeight(20);
    for (const int version : {zrdbCurrentDwgVersion, zrdbRelease12}) {
        ASSERT_EQ(zrdbWriteExchangeFile(old.get(), pathOf("next.dxf"), {.version = version}), Zorv::eOk);
        const auto next = read("next.dxf");
        ASSERT_TRUE(next && viewportOf(*next));
        EXPECT_DOUBLE_EQ(viewportOf(*next)->viewHeight(), 20) << version;
    }
}

// Machines that cut sheets read no polylines in space.
TEST_F(ExchangeFiles, FlatCurvesStayFlatInRelease12)
{
    // Release 12 has no ellipses, so this one is written as a polyline. It lies in a plane
    // parallel to x and y, so the flat kind is enough; the cast below gives null for a polyline in
    // space.
    post(new ZrDbEllipse({1, 2, 0}, {0, 0, 1}, {5, 0, 0}, 0.4));
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("flat.dxf"), {.version = zrdbRelease12}, &report),
              Zorv::eOk);
    const auto again = read("flat.dxf");
    ASSERT_TRUE(again);
    ZrDbQuickSpaceIterator walk;
    ASSERT_TRUE(walk.setSpace(again->modelSpaceId()));
    const auto* const outline = ZrDb2dPolyline::cast(walk.impEntity());
    EXPECT_TRUE(outline && outline->isClosed());
}

// Others round, write edges in any order, and let filled polygons begin with other groups.
TEST_F(ExchangeFiles, OutlinesOfHatchesNeedNotMeetExactly)
{
    // The parts that the hatches have in common. Each of them puts its own edges between the two,
    // with their number after the code 93.
    const std::string head = "0 HATCH|10 0|20 0|30 0|2 SOLID|70 1|71 0|91 1|", end = "97 0|75 0|76 1|98 0|";
    std::ofstream(folder.path() + "/hatches.dxf") << groups(
        "0 SECTION|2 ENTITIES|" + head +
        "92 1|93 3|72 1|10 0|20 0|11 10|21 0|72 1|10 10.01|20 0|11 10|21 10|" +
        "72 1|10 10|20 10|11 0|21 0|" + end + head + // a gap, then edges out of order and the other way round
        "92 1|93 4|72 1|10 0|20 0|11 10|21 0|72 1|10 0|20 10|11 10|21 10|72 1|10 0|20 10|11 0|21 0|" +
        "72 1|10 10|20 10|11 10|21 0|" + end + // and three sides of four
        head +
        "92 1|93 3|72 1|10 0|20 0|11 10|21 0|72 1|10 10|20 0|11 10|21 10|72 1|10 10|20 10|11 0|21 10|" + end +
        "0 MPOLYGON|10 0|20 0|30 0|2 SOLID|70 1|71 1|91 1|92 3|73 1|72 0|93 3|10 0|20 0|10 10|20 0|10 0|" +
        "20 4|97 0|75 0|76 1|0 ENDSEC|0 EOF");
    // Four shapes are expected: a triangle with a gap of 0.01 at one corner, half of 10 * 10 = 50;
    // a square whose sides come in a mixed order, 100; a square without its left side, which is
    // closed by itself, 100; and a polygon of the other type with the corners (0, 0), (10, 0) and
    // (0, 4), 20.
    const auto drawing = read("hatches.dxf");
    ASSERT_TRUE(drawing);
    std::vector<double> areas;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(drawing->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
        double area = 0;
        if (const auto* const hatch = ZrDbHatch::cast(walk.impEntity()))
            hatch->getArea(area);
        // Rounding takes away what the gap of 0.01 adds to the first area. An entity that isn't a
        // hatch would add 0 to the list, so this also shows that the polygon has become one.
        areas.push_back(std::round(area));
    }
    EXPECT_EQ(areas, (std::vector<double>{50, 100, 100, 20}));
}

// A line on a layer asks for it by name, and a view names it by the handle that the file gives it.
TEST_F(ExchangeFiles, HaveTheirSectionsInAnyOrder)
{
    // The sections stand in reverse: entities, then the block they insert, then the layer they lie
    // on. A reader that resolved names at once would find neither. The check for 0x2A also makes
    // sure that the layer from the table is used, with its own handle, and not one made up when
    // the line was read.
    std::ofstream(folder.path() + "/turned.dxf") << groups(
        "0 SECTION|2 ENTITIES|0 LINE|8 Walls|10 0|20 0|11 9|21 0|0 INSERT|2 Door|10 0|20 0|0 ENDSEC|"
        "0 SECTION|2 BLOCKS|0 BLOCK|2 Door|0 LINE|8 Walls|10 0|20 0|11 9|21 0|0 ENDBLK|0 ENDSEC|"
        "0 SECTION|2 TABLES|0 TABLE|2 LAYER|0 LAYER|5 2A|2 Walls|62 3|0 ENDTAB|0 ENDSEC|0 EOF");
    const auto drawing = read("turned.dxf");
    ASSERT_TRUE(drawing);
    EXPECT_TRUE(report.leftOut.empty());
    const auto entities = zr::entitiesOf(drawing->modelSpaceId());
    ASSERT_EQ(entities.length(), 2);
    const ZrDbObjectPointer<ZrDbEntity> line(entities[0]);
    EXPECT_EQ(line->layerId().handle().value(), 0x2AU);
}

TEST_F(ExchangeFiles, ObjectsLieWhereTheySayThoughTheirOwnerIsMissing)
{
    // The owner FFF doesn't exist in the file. The bars at both ends let this piece stand between
    // others. Of the three lines the second has the code 67, which puts it on the sheet, so two
    // are left for the model space.
    const std::string line = "|330 FFF|10 0|20 0|11 9|21 0|";
    std::ofstream(folder.path() + "/lost.dxf") << groups(
        "0 SECTION|2 ENTITIES|0 LINE" + line + "0 LINE|67 1" + line + "0 LINE" + line + "0 ENDSEC|0 EOF");
    const auto drawing = read("lost.dxf");
    ASSERT_TRUE(drawing);
    EXPECT_EQ(zr::entitiesOf(drawing->modelSpaceId()).length(), 2);
}

// One wrong number costs one object, and a lost line those up to the next.
TEST_F(ExchangeFiles, DamagedOnesGiveAllButTheDamageWhenAsked)
{
    // Five circles with three troubles. A comma in a number is accepted, so 1,5 is 1.5. The x
    // costs its circle. In the fourth circle the value after 20 is missing, so codes and values
    // are out of step from there on: 40 is taken as the value and 2 as the next code. The reader
    // has to find its way again at the following circle.
    std::ofstream(folder.path() + "/damaged.dxf")
        << groups("0 SECTION|2 ENTITIES|0 CIRCLE|10 1,5|20 1|40 2|0 CIRCLE|10 x|20 1|40 2|"
                  "0 CIRCLE|10 2|20 1|40 2")
        << "0\nCIRCLE\n10\n3\n20\n40\n2\n"
        << groups("0 CIRCLE|10 4|20 1|40 2|0 ENDSEC|0 EOF");
    report.takesWhatItCan = true;
    const auto drawing = read("damaged.dxf");
    ASSERT_TRUE(drawing);
    // The place is that of the first damage. Two pairs for the section and four for the first
    // circle make 12 lines, then come 0, CIRCLE and 10, and the x is on the 16th.
    EXPECT_EQ(report.place, 16);
    EXPECT_EQ(report.damaged[L"CIRCLE"], 2);
    std::vector<double> centres;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(drawing->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const circle = ZrDbCircle::cast(walk.impEntity()))
            centres.push_back(circle->center().x);
    EXPECT_EQ(centres, (std::vector<double>{1.5, 2, 4}));
}

// Where the numbers of a helix say something else than its curve, that is what others saw.
TEST_F(ExchangeFiles, HelicesGoWhereTheirCurveGoes)
{
    // The curve is a straight spline from (2, 0, 0) to an end point that each case adds. The
    // numbers of the helix say: start at (2, 0, 0), 1.25 turns of height 4 around the z axis. That
    // is 5 up and 450 degrees round, so a turn to the left ends at (0, 2, 5).
    const std::string curve = "0 HELIX|100 Curve|70 0|71 1|72 4|73 2|40 0|40 0|40 1|40 1|10 2|20 0|30 0|";
    const std::string own = "|100 Helix|10 0|20 0|30 0|11 2|21 0|31 0|12 0|22 0|32 1|40 2|41 1.25|42 4|290 ";
    std::ofstream(folder.path() + "/helices.dxf")
        << groups("0 SECTION|2 ENTITIES|" + curve + "10 0|20 2|30 5" + own + "1|" + // as its numbers say
                  curve + "10 0|20 3|30 5" + own + "1|" +                           // to another radius
                  curve + "10 0|20 2|30 5" + own + "0|" +                           // the other way round
                  "0 ENDSEC|0 EOF");
    const auto drawing = read("helices.dxf");
    ASSERT_TRUE(drawing);
    std::vector<double> topRadii;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(drawing->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
        const auto* const helix = ZrDbHelix::cast(walk.impEntity());
        topRadii.push_back(helix ? helix->shape().topRadius : -1);
        EXPECT_TRUE(ZrDbSpline::cast(walk.impEntity()));
    }
    // The first curve ends where the numbers say, so the radius stays 2. The second ends at (0, 3,
    // 5), which a top radius of 3 explains. The third is marked as turning the other way and
    // should end at (0, -2, 5), but its curve doesn't; no radius can mend that, so it stays a
    // plain spline and is listed as -1.
    EXPECT_EQ(topRadii, (std::vector<double>{2, 3, -1}));
}

TEST_F(ExchangeFiles, ObjectsThatCantBeDrawnAreLeftOutAndCounted)
{
    // Each of seven types lacks what it needs to be drawn, such as a radius of 0 or a polyline
    // without vertices. The reader wasn't told to take what it can, yet it returns a drawing: such
    // objects are counted and don't stop it. Block A inserts B before B is defined, which is no
    // damage and appears in neither list.
    std::ofstream(folder.path() + "/damaged.dxf")
        << groups("0 SECTION|2 BLOCKS|0 BLOCK|2 A|0 INSERT|2 B|0 ENDBLK|0 BLOCK|2 B|0 ENDBLK|0 ENDSEC|"
                  "0 SECTION|2 ENTITIES|0 CIRCLE|10 1|20 1|40 0|0 ARC|10 1|20 1|50 0|51 9|"
                  "0 ELLIPSE|10 9|11 0|21 0|40 0.5|0 RAY|10 1|20 1|0 SPLINE|70 8|71 3|0 LWPOLYLINE|90 0|"
                  "0 HATCH|91 0|0 INSERT|2 NOWHERE|0 INSERT|2 A|0 CIRCLE|10 1|20 1|40 2|0 ENDSEC|0 EOF");
    const auto drawing = read("damaged.dxf");
    ASSERT_TRUE(drawing);
    // A reference to a block that doesn't exist is listed with the name it asked for, apart from
    // the damaged ones.
    EXPECT_EQ(report.leftOut, (std::map<ZrString, int>{{L"INSERT \"NOWHERE\"", 1}}));
    EXPECT_EQ(report.damaged, (std::map<ZrString, int>{{L"ARC", 1},
                                                       {L"CIRCLE", 1},
                                                       {L"ELLIPSE", 1},
                                                       {L"HATCH", 1},
                                                       {L"LWPOLYLINE", 1},
                                                       {L"RAY", 1},
                                                       {L"SPLINE", 1}}));
}

TEST_F(ExchangeFiles, DamagedOnesSayWhere)
{
    addOneOfEachClass();
    // The fixed seed gives the same damage in each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (const bool binary : {false, true}) {
        ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("all.dxf"), {.binary = binary}), Zorv::eOk);
        std::ifstream file(folder.path() + "/all.dxf", std::ios::binary);
        const std::string whole(std::istreambuf_iterator<char>(file), {});
        for (int i = 0; i < 100; ++i) {
            std::string damaged = whole;
            // The last ten bytes are never chosen. A file cut at this place therefore loses more
            // than ten bytes, and with them its end mark, which is what the last check in the loop
            // relies on.
            const std::size_t place = random() % (damaged.size() - 10);
            // Four kinds of damage take turns, 25 times each for text and for binary: the file is
            // cut, up to 99 bytes are taken out, one byte gets a random value, or one bit of a
            // byte is flipped. In the last case the shift is done before the exclusive or, so
            // exactly one of eight bits changes.
            if (i % 4 == 0)
                damaged.resize(place);
            else if (i % 4 == 1)
                damaged.erase(place, random() % 100);
            else
                damaged[place] =
                    static_cast<char>(i % 4 == 2 ? random() : damaged[place] ^ 1 << random() % 8);
            std::ofstream(folder.path() + "/damaged.dxf", std::ios::binary) << damaged;
            // Starts each try with an empty report, so that a place left by the last one isn't
            // taken for this one's.
            report = {};
            const auto drawing = read("damaged.dxf");
            // Either there is a drawing and no place, or a place and no drawing. Damage may go
            // unnoticed by the reader, for instance in a text, but then what it returns must be
            // fit to be written again.
            EXPECT_EQ(report.place < 0, drawing != nullptr);
            if (drawing)
                zrdbWriteExchangeFile(drawing.get(), pathOf("again.dxf"));
            EXPECT_FALSE(i % 4 == 0 && drawing); // cut ones are never taken for whole
        }
    }

    std::ofstream(folder.path() + "/bad.dxf")
        << "  0\nSECTION\n  2\nENTITIES\n  0\nLINE\n 10\nten\n  0\nENDSEC\n  0\nEOF\n";
    EXPECT_FALSE(read("bad.dxf"));
    EXPECT_EQ(lastStatus, Zorv::eUnreadable);
    // The bad value stands on the eighth line: three pairs come before it, then the code 10 and
    // the word itself.
    EXPECT_EQ(report.place, 8);
    std::ofstream(folder.path() + "/bad.dxf") // with a hole over some objects
        << groups("0 SECTION|2 ENTITIES|0 TEXT|1 half") << std::string(4096, '\0')
        << groups("|0 ENDSEC|0 EOF");
    EXPECT_FALSE(read("bad.dxf"));
    // Two things that are wrong without making the file unreadable: a vertex among the attributes
    // of a reference, and a reference in the model space to the model space itself.
    std::ofstream(folder.path() + "/bad.dxf")
        << groups("0 SECTION|2 BLOCKS|0 BLOCK|2 B|0 ENDBLK|0 ENDSEC|0 SECTION|2 ENTITIES|"
                  "0 INSERT|2 B|66 1|0 ATTRIB|2 NR|1 17|0 VERTEX|10 1|0 SEQEND|0 INSERT|2 *Model_Space|"
                  "0 ENDSEC|0 EOF");
    const auto mixed = read("bad.dxf");
    ASSERT_TRUE(mixed);
    const auto* const reference =
        ZrDbBlockReference::cast(zrdbSpaceOf(mixed->modelSpaceId())->first()->slowObject());
    EXPECT_EQ(reference->numAttributes(), 1) << "a vertex is none";
    EXPECT_EQ(report.damaged[L"VERTEX"], 1);
    EXPECT_EQ(report.circles, std::vector<ZrString>{L"*Model_Space"}) << "the model in itself";
    // In place of the reference that would contain itself there is a text with the name of the
    // block, so a user can see where it was.
    const ZrDbStub* const last = ZrDbSpace::next(zrdbSpaceOf(mixed->modelSpaceId())->first(true), true);
    ASSERT_TRUE(last && ZrDbText::cast(last->object)) << "where it was";
    EXPECT_EQ(ZrDbText::cast(last->object)->textString(), L"Block *Model_Space");
    // The first line isn't a code, so this is no exchange file at all. That has a status of its
    // own, different from the one for a file that starts well and breaks later.
    std::ofstream(folder.path() + "/bad.dxf") << "Dear reader,\nthis is a letter.\n";
    EXPECT_FALSE(read("bad.dxf"));
    EXPECT_EQ(lastStatus, Zorv::eWrongFileType);
}
