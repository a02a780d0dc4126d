// What other programs write, and what they get back.
#include "exchange_files.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <numbers>

#include "database/annotative_objects.h"
#include "database/classic_lists.h"
#include "database/clone/cloner.h"
#include "database/dynamic_blocks.h"
#include "database/exchange/fields.h"
#include "database/group_lists.h"
#include "database/multileaders/mleader_picture.h"
#include "database/symbol_tables.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbViewport.h"

// Checks that drawings pass between this program and others without loss. A typical test writes a
// small file in the words of another program, reads it, changes something or nothing, writes
// "ours.dxf" and looks for runs of pairs in it. What was left alone is expected back group by
// group, while what was changed has to be written anew with the new values. The order of steps
// counts, since the tests reuse one file name and a write replaces what an earlier step left
// there. As whole runs are compared as text, the order of the groups and the form of the numbers,
// 0.0 and not 0, are part of what is checked.
TEST_F(ExchangeFiles, PolygonsOfMapsHaveTheColorOfTheirFill)
{
    // A triangle: 93 announces three corners, and (0,0), (10,0) and (0,4) follow as pairs of 10
    // and 20. Whoever adds a corner has to raise the 93 as well.
    const std::string loop = "92 3|73 1|72 0|93 3|10 0|20 0|10 10|20 0|10 0|20 4|";
    // Three polygons in three states: a solid fill, no fill but two loops, and a pattern of lines.
    // The solid and the lined one say 91 1 for their single loop, the one between them 91 2.
    std::ofstream(folder.path() + "/map.dxf")
        << groups("0 SECTION|2 ENTITIES|0 MPOLYGON|62 3|70 1|2 SOLID|71 1|91 1|" + loop + "76 1|63 5|" +
                  "0 MPOLYGON|62 1|70 1|2 SOLID|71 0|91 2|" + loop + loop + "76 1|78 0|" +
                  "0 MPOLYGON|62 1|70 1|2 ANSI31|71 0|91 1|" + loop +
                  "76 1|52 0|41 2|77 0|78 1|53 45|43 0|44 0|45 -4.5|46 4.5|79 0|63 5|0 ENDSEC|0 EOF");
    const auto drawing = read("map.dxf");
    ASSERT_TRUE(drawing);
    const auto entities = zr::entitiesOf(drawing->modelSpaceId());
    // Three polygons become four entities: the filled one and the lined one are a hatch each, and
    // the unfilled one turns into a polyline for each of its two loops. So the hatches stand at 0
    // and 3, the polylines at 1 and 2.
    ASSERT_EQ(entities.length(), 4);
    const ZrDbObjectPointer<ZrDbHatch> lined(entities[3]);
    ASSERT_TRUE(lined && lined->impHatch()->lines.size() == 1);
    // This is group 46 as the file has it. The scale of 2 in group 41 is contained in the lines
    // already; applied once more it would give 9.
    EXPECT_EQ(lined->impHatch()->lines[0].offsetY, 4.5);
    const ZrDbObjectPointer<ZrDbHatch> filled(entities[0]);
    ASSERT_TRUE(filled);
    EXPECT_EQ(filled->colorIndex(), 3) << "the border's";
    // The fill's color comes from group 63 and is kept in the gradient, because the entity's own
    // color is taken by the border's group 62.
    EXPECT_EQ(filled->impHatch()->gradient.colors[1].colorIndex(), 5);
    for (int i = 1; i < 3; ++i) {
        const ZrDbObjectPointer<ZrDbPolyline> outline(entities[i]);
        EXPECT_TRUE(outline && outline->isClosed() && outline->colorIndex() == 1);
    }
}

// Programs for maps take hatches and polylines for no polygons.
TEST_F(ExchangeFiles, PolygonsOfMapsStayPolygonsWithTheirBorderWhenTheyAreMoved)
{
    // The end of the pattern's groups is left to the caller: "78 0|" stands for no lines, "78 1|"
    // is followed by the groups of one line.
    const auto pattern = [](const std::string& lines) { return "52 0.0|41 1.0|77 0|78 " + lines; };
    const std::string rest = "11 0.0|21 0.0|99 0|450 0|451 0|460 0.0|461 0.0|452 0|462 0.0|453 0|470 |";
    // All three take the same argument, needed or not, so that they fit the one function type in
    // the table of kinds below.
    const auto filled = [&](const std::string&) { return "63 5|" + rest; };
    // The base is where the pattern's line starts. It is "0" before the move and "1" after it, for
    // the lines have to travel with the polygon, while their angle and offset stay.
    const auto lined = [&](const std::string& base) {
        return pattern("1|53 45.0|43 " + base + ".0|44 0.0|45 -4.5|46 4.5|79 0|63 5|") + rest;
    };
    const auto unfilled = [&](const std::string&) { return pattern("0|") + rest; };
    const std::pair<std::string, std::function<std::string(const std::string&)>> kinds[] = {
        {"2 SOLID|71 1|", filled}, {"2 ANSI31|71 0|", lined}, {"2 SOLID|71 0|", unfilled}};
    for (const auto& [kind, fill] : kinds) {
        // The text for a polygon whose left corner is at x. The digit is put behind a 2 for the
        // right corners, so "0" gives 0.0 and 20.0, and "1" gives 1.0 and 21.0, which is the same
        // polygon moved by 1. The group 42 of 0.5 makes the first edge an arc and has to survive
        // as well.
        const auto polygonAt = [&](const std::string& x) {
            return "100 XxDbMPolygon|70 1|10 0.0|20 0.0|30 0.0|210 0.0|220 0.0|230 1.0|" + kind +
                   "91 1|92 3|73 1|72 1|93 3|10 " + x + ".0|20 0.0|42 0.5|10 2" + x +
                   ".0|20 0.0|42 0.0|10 2" + x + ".0|20 4.0|42 0.0|76 1|" + fill(x);
        };
        std::ofstream(folder.path() + "/map.dxf")
            << groups("0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 ENTITIES|"
                      "0 MPOLYGON|5 40|100 XxDbEntity|8 0|62 3|" +
                      polygonAt("0") + "0 ENDSEC|0 EOF");
        const auto drawing = read("map.dxf");
        ASSERT_TRUE(drawing) << lastStatus;
        // Without a change the polygon could go back just as it came. The move forces it to be
        // composed from what the drawing knows of it.
        ZrDbObjectPointer<ZrDbEntity>(zr::entitiesOf(drawing->modelSpaceId())[0], ZrDb::kForWrite)
            ->transformBy(ZrGeMatrix3d::translation({1, 0, 0}));
        const auto kept = throughFiles(*drawing);
        const ZrDbObjectPointer<ZrDbHatch> hatch(zr::entitiesOf(kept.back()->modelSpaceId())[0]);
        // An unfilled polygon is no hatch here, so an empty pointer is right for that kind. Where
        // there is a hatch, it must still know of its border after the way through the files, or
        // it would be written as a plain hatch.
        EXPECT_TRUE(!hatch || hatch->impHatch()->hasBorder);
        ASSERT_EQ(zrdbWriteExchangeFile(kept.back().get(), pathOf("ours.dxf"), {.version = 29}), Zorv::eOk);
        const std::string written = pairsIn(folder.path() + "/ours.dxf");
        // The whole run is compared, from the class mark to the last group, so a missing, added or
        // displaced group fails as much as a wrong number.
        EXPECT_NE(written.find(polygonAt("1")), written.npos)
            << polygonAt("1") << '\n'
            << written.substr(written.find("0 SECTION|2 ENTITIES"), 900);
    }
}

// What means nothing here is still somebody's work: the place of a site, the parameters of a door, the states
// of layers. It goes back as it came, also by way of a drawing file.
TEST_F(ExchangeFiles, TakeBackWhatOnlyOthersUnderstand)
{
    const std::string layer = "site\tWALLS"; // the separator of groups stands in the name
    // Besides what has to survive, the text holds objects to which nothing leads. F names the
    // owner 99, which the file doesn't define; the dictionaries B0 and B1 name each other as owner
    // and as entry, and A0 and A1 do the same without being dictionaries. Following owners or
    // entries must come to an end there, and none of them may be written. They share the mark
    // XxLost, by which the test looks for them.
    std::string theirs = groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|9 $ORDERTAG|1 Order|9 $ORDER|1 4711|0 "
        "ENDSEC|0 SECTION|2 CLASSES|0 CLASS|1 PLACEONEARTH|2 XxDbGeoData|3 Places|90 7|280 0|281 0|0 ENDSEC|"
        "0 SECTION|2 TABLES|0 TABLE|2 LAYER|5 2|102 {XX_XDICTIONARY|360 60|102 }|100 XxTable|0 LAYER|5 3|2 " +
        layer +
        "|70 48|62 1|6 Continuous|0 ENDTAB|0 TABLE|2 BLOCK_RECORD|5 1|"
        "0 BLOCK_RECORD|5 20|102 {XX_XDICTIONARY|360 50|102 }|2 Door|0 ENDTAB|0 ENDSEC|"
        "0 SECTION|2 BLOCKS|0 BLOCK|2 Door|10 0|20 0|0 LINE|5 21|8 0|10 0|20 0|11 9|21 0|0 ENDBLK|"
        "0 BLOCK|2 site|70 36|10 0|20 0|1 site.dxf|0 ENDBLK|0 ENDSEC|"
        "0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|3 XX_PLACE|350 D|3 XX_FRAMES|350 E|"
        "0 PLACEONEARTH|5 D|330 C|100 XxDbGeoData|10 11.5|20 48.1|30 0|13 1|23 0|13 2|23 -0.0|301 system|340 "
        "C|"
        "1001 ORDERS|1000 urgent|"
        "0 WIPEOUTVARIABLES|5 E|330 C|100 XxFrames|70 0|0 LOST|5 F|330 99|100 XxLost|70 1|"
        "0 DICTIONARY|5 B0|330 B1|100 XxLost|3 ring|350 B1|0 DICTIONARY|5 B1|330 B0|100 XxLost|3 ring|350 B0|"
        "0 LOST|5 A0|330 A1|100 XxLost|360 A1|0 LOST|5 A1|330 A0|100 XxLost|360 A0|"
        "0 DICTIONARY|5 50|330 20|100 XxDictionary|3 XX_ENHANCEDBLOCK|360 51|3 XX_SORTENTS|360 54|3 "
        "PIPE_FILTER|360 "
        "55|"
        "0 GRAPH|5 51|330 50|100 XxDbEvalGraph|360 52|0 PARAMETER|5 52|330 51|100 XxParameter|360 53|331 21|"
        "0 GRIP|5 53|330 52|100 XxGrip|1 width|0 SORTENTSTABLE|5 54|330 50|100 XxSortentsTable|330 20|"
        "0 XRECORD|5 55|330 50|100 XxXrecord|1 valve|"
        "0 DICTIONARY|5 60|330 2|100 XxDictionary|3 XX_STATES|360 61|0 XRECORD|5 61|330 60|100 XxXrecord|1 "
        "night|"
        "0 ENDSEC|0 EOF");
    // Only now can the name get its "|", since groups() would have split the pair there. The tab
    // stands in the text once, so the first one found is the right one.
    theirs.replace(theirs.find('\t'), 1, "|");
    std::ofstream(folder.path() + "/theirs.dxf") << theirs;
    auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing);
    EXPECT_EQ(drawing->wipeoutFrame(), 0);
    // The object E is one of theirs, but its group 70 is a setting that is known here. It came as
    // 0, and a 2 is expected in the same object afterwards, with its class mark kept.
    drawing->setWipeoutFrame(2);
    ASSERT_EQ(zrdbWriteExchangeFile(throughFiles(*drawing).back().get(), pathOf("ours.dxf")), Zorv::eOk);
    // Reads the file as it stands instead of calling pairsIn(): a layer's name contains the
    // separator of pairs here, and the expected texts include the padding of the codes, as in "
    // 5".
    const auto contents = [&] {
        std::ifstream file(folder.path() + "/ours.dxf");
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    // Has to be taken before the next write, which puts its result under the same name.
    const std::string written = contents();
    const auto ours = read("ours.dxf"); // the next day
    // The second round starts from a file that was written here. What survives the first time only
    // because the foreign text was still at hand would be lost now, so both results are held
    // against the same list.
    ASSERT_EQ(zrdbWriteExchangeFile(ours.get(), pathOf("ours.dxf")), Zorv::eOk);
    const std::string writtenAgain = contents();
    // The numbers are in the form in which they are written here: 30 0 comes back as 0.0, and so
    // does the -0.0 of a group 23. Handles such as D, 52 and 61 are expected unchanged, because
    // the objects refer to each other by them.
    for (const char* const expected :
         {"$ORDERTAG\n  1\nOrder\n  9\n$ORDER\n  1\n4711\n", "  0\nPLACEONEARTH\n  5\nD\n",
          "100\nXxDbGeoData\n 10\n11.5\n 20\n48.1\n 30\n0.0\n 13\n1.0\n 23\n0.0\n 13\n2.0\n "
          "23\n0.0\n301\nsystem\n"
          "340\nC\n1001\nORDERS\n1000\nurgent\n",
          "XxFrames\n 70\n2\n", "  0\nENDBLK\n  5\n", "100\nXxDbBlockEnd\n",
          "  1\nPLACEONEARTH\n  2\nXxDbGeoData\n  3\nPlaces\n 90\n7\n", "  1\nLAYOUT\n  2\nXxDbLayout\n",
          "XxDbEvalGraph\n360\n52\n", "XxParameter\n360\n53\n331\n21\n", "XxGrip\n  1\nwidth\n",
          "XX_SORTENTS\n360\n54\n", "PIPE_FILTER\n360\n55\n",
          "LAYER\n  5\n2\n102\n{XX_XDICTIONARY\n360\n60\n", "XX_STATES\n360\n61\n", "site|WALLS\n 70\n48\n",
          "site\n 70\n36\n"}) {
        EXPECT_NE(written.find(expected), std::string::npos) << expected;
        EXPECT_NE(writtenAgain.find(expected), std::string::npos) << "second time: " << expected;
    }
    EXPECT_EQ(written.find("XxLost"), std::string::npos) << "nothing led to it";

    // In another drawing the door still has its own.
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing->tableId(SymbolKind::Block));
    ZrDbObjectId door;
    ASSERT_EQ(blocks->getAt(L"Door", door), Zorv::eOk);
    ZrDbIdMapping map;
    // Only the door is named, yet its dictionary, the graph in it and the parameter and grip below
    // that have to come along, as they hang on the door one below the other.
    ASSERT_EQ(database.wblockCloneObjects({door}, database.tableId(SymbolKind::Block), map, ZrDb::kDrcKeep),
              Zorv::eOk);
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf")), Zorv::eOk);
    EXPECT_NE(contents().find("XxGrip\n  1\nwidth\n"), std::string::npos);
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> copy(map.find(door), ZrDb::kForWrite);
        // Done in a block of its own, so that the pointer is gone before the drawing is written.
        copy->erase();
    }
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf")), Zorv::eOk);
    EXPECT_EQ(contents().find("XxGrip"), std::string::npos) << "it goes with its door";

    // So has a drawing that is made of the door, and a door that is made of that drawing.
    ZrDbDatabase* made = nullptr;
    ASSERT_EQ(drawing->wblock(made, door), Zorv::eOk);
    // wblock() hands over a new drawing through a bare pointer, and from here on this owner
    // deletes it. It has to live until insert() has read from it.
    const std::unique_ptr<ZrDbDatabase> alone(made);
    ZrDbObjectId again;
    ASSERT_EQ(database.insert(again, L"Gate", alone.get()), Zorv::eOk);
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf")), Zorv::eOk);
    const std::string line = zr::toUtf8(zr::entitiesOf(again)[0].handle().toString());
    EXPECT_NE(contents().find("\n331\n" + line + "\n"), std::string::npos) << "what a parameter moves";
    EXPECT_NE(contents().find("XxGrip\n  1\nwidth\n"), std::string::npos);

    // This is the first drawing again, which still had its graph in spite of the copies. Once the
    // graph is removed from the door, nothing of it may be written, though the grip came from the
    // file and was not touched itself.
    ZrDbEvalGraph::remove(door);
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
    EXPECT_EQ(contents().find("XxGrip"), std::string::npos) << "it had told of the door's former lines";
}

// It had jumped to the corner of the text once both were moved.
TEST_F(ExchangeFiles, LeadersOfOthersEndWhereTheyDidBesideTheirNote)
{
    // The leader 40 names the note 41 in group 340 and ends at (30, 38), whereas the note stands
    // at (31, 40). The end therefore lies neither on the note's corner nor at its height, and a
    // leader that is laid out afresh would give itself away.
    std::ofstream(folder.path() + "/theirs.dxf")
        << groups("0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 TABLES|"
                  "0 TABLE|2 DIMSTYLE|0 DIMSTYLE|105 27|2 Standard|77 1|0 ENDTAB|0 ENDSEC|"
                  "0 SECTION|2 ENTITIES|0 LEADER|5 40|8 0|3 Standard|73 0|75 1|76 2|10 0|20 0|30 0|10 30|20 "
                  "38|30 0|340 "
                  "41|213 0|223 0|233 0|"
                  "0 MTEXT|5 41|8 0|10 31|20 40|30 0|40 4|1 note|0 ENDSEC|0 EOF");
    const auto endsWhereItDid = [this](const char* file) {
        const auto drawing = read(file);
        EXPECT_TRUE(drawing) << lastStatus << " at " << report.place;
        // Written before the leader is told to follow, so that the file has the leader as it was
        // read. The second call below reads that very file and then replaces it.
        EXPECT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbLeader> leader(
            ZrDbObjectId(zrdbSpaceOf(drawing->modelSpaceId())->first()), ZrDb::kForWrite);
        EXPECT_EQ(leader->followAnnotation(), Zorv::eOk);
        // Following a note that hasn't moved must change nothing: the distance between the end and
        // the note has to be taken from the file and not from a rule of this program.
        EXPECT_EQ(leader->vertexAt(1), ZrGePoint3d(30, 38, 0)) << file;
    };
    endsWhereItDid("theirs.dxf");
    endsWhereItDid("ours.dxf"); // it went back as it came

    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing);
    ZrArray<void*> pieces;
    ZrDbObjectPointer<ZrDbEntity>(zr::entitiesOf(drawing->modelSpaceId())[0])->explode(pieces);
    double end = 0;
    for (void* const piece : pieces) {
        // explode() hands out bare pointers that belong to the caller, so every piece gets an
        // owner, including those that are no lines.
        const std::unique_ptr<ZrDbEntity> owned(static_cast<ZrDbEntity*>(piece));
        if (const auto* const line = ZrDbLine::cast(owned.get()))
            end = std::max(end, line->endPoint().x);
    }
    // The leader itself ends at x 30 and the note begins at 31. A line that reaches beyond 36 can
    // thus only be the one below the text.
    EXPECT_GT(end, 36) << "it underlines the note";
    // Leader and note are turned together, for the place of the one depends on the other.
    for (const ZrDbObjectId id : zr::entitiesOf(drawing->modelSpaceId()))
        ZrDbObjectPointer<ZrDbEntity>(id, ZrDb::kForWrite)
            ->transformBy(ZrGeMatrix3d::rotation(std::numbers::pi / 2, ZrGeVector3d::kZAxis));
    // With three decimals a quarter turn gives plain 0.0 and 1.0; with more of them the rounding
    // of the sine and cosine might show in the text.
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.decimals = 3}), Zorv::eOk);
    const std::string written = pairsIn(folder.path() + "/ours.dxf");
    EXPECT_NE(written.find("|74 0|75 1|40 4.0|41 "), written.npos) << written;
    // The leader's direction was (1, 0, 0) and is (0, 1, 0) after a quarter turn, so it has to be
    // written from the turned leader and not from the file.
    EXPECT_NE(written.find("|211 0.0|221 1.0|231 0.0|"), written.npos) << written;
}

TEST_F(ExchangeFiles, CallLayersInTheStatesOfOthersByTheirNewNames)
{
    // The state "Shell" names its layers by text and not by handle: in its record each layer
    // stands twice, behind 302 or 6 and again behind 8. Renaming a layer thus doesn't reach the
    // record by itself.
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 TABLES|0 TABLE|2 LAYER|"
        "5 2|102 {XX_XDICTIONARY|360 60|102 }|0 LAYER|5 3|2 Walls|62 1|0 LAYER|5 4|2 Axes|62 1|0 ENDTAB|0 "
        "ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|0 DICTIONARY|5 60|330 2|100 "
        "XxDictionary|3 XX_LAYERSTATES|360 61|0 DICTIONARY|5 61|330 60|100 XxDictionary|3 Shell|360 62|0 "
        "XRECORD|5 62|330 61|100 XxXrecord|302 Walls|8 Walls|90 0|6 Axes|8 Axes|90 1|0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus << " at " << report.place;
    const ZrDbObjectPointer<ZrDbLayerTable> layers(drawing->tableId(SymbolKind::Layer));
    ZrDbObjectId walls;
    ASSERT_EQ(layers->getAt(L"Walls", walls), Zorv::eOk);
    ASSERT_EQ(ZrDbObjectPointer<ZrDbSymbolTableRecord>(walls, ZrDb::kForWrite)->setName(L"A-WALL"),
              Zorv::eOk);
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
    // Both places of the renamed layer have changed. The groups of the other layer and the numbers
    // 90 are as they were, so the record was corrected and not made anew.
    EXPECT_NE(pairsIn(folder.path() + "/ours.dxf").find("302 A-WALL|8 A-WALL|90 0|6 Axes|8 Axes|90 1|"),
              std::string::npos);
}

TEST_F(ExchangeFiles, KeepWhatLayersLookLikeInSingleViewsAsOthersWriteIt)
{
    // The layer's dictionary 50 has two records, one for the color and one for the lineweight.
    // Both name the view 70 in group 335.
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 TABLES|0 TABLE|2 LAYER|"
        "0 LAYER|5 3|102 {XX_XDICTIONARY|360 50|102 }|2 Walls|70 0|62 1|6 Continuous|0 ENDTAB|0 ENDSEC|"
        "0 SECTION|2 ENTITIES|0 VIEWPORT|5 70|67 1|8 0|10 0|20 0|40 9|41 9|68 2|69 2|45 9|0 ENDSEC|"
        "0 SECTION|2 OBJECTS|0 DICTIONARY|5 50|330 3|3 XX_LAYER_COLOR_OVR|360 51|3 XX_LAYER_LINEWT_OVR|360 "
        "52|"
        "0 XRECORD|5 51|330 50|100 XxDbXrecord|280 1|102 {XX_COLOR|335 70|420 -1023410171|102 }|"
        "0 XRECORD|5 52|330 50|100 XxDbXrecord|280 1|102 {XX_WEIGHT|335 70|91 50|102 }|0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    ZrDbObjectPointer<ZrDbLayerTable> layers(drawing->tableId(SymbolKind::Layer));
    ZrDbObjectId id;
    ASSERT_EQ(layers->getAt(L"Walls", id), Zorv::eOk);
    ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id, ZrDb::kForWrite);
    // Two records, but one entry: what they say of the same view is gathered. A color and a weight
    // in separate entries would make the changes below miss one of them.
    ASSERT_EQ(layer->overrides().size(), 1u);
    const ZrDbLayerOverride look = layer->overrides()[0];
    // In these numbers the color's index is added to -1023410176. So -1023410171 is index 5, and
    // the checks below expect -1023410173 for index 3 and -1023410172 for index 4.
    EXPECT_EQ(look.color, ZrCmColor::fromIndex(5));
    EXPECT_EQ(look.lineWeight, ZrDb::kWidth050);
    layer->setColor(ZrCmColor::fromIndex(3), look.viewport);
    layer->removeLineWeightOverride(look.viewport);
    layer.close();
    auto* const another = new ZrDbLayerTableRecord;
    another->setName(L"Chairs");
    // The table is opened for writing in the next statement, so the pointer that reads it has to
    // let go first.
    layers.close();
    ASSERT_EQ(
        ZrDbObjectPointer<ZrDbLayerTable>(drawing->tableId(SymbolKind::Layer), ZrDb::kForWrite)->add(another),
        Zorv::eOk);
    // The new layer is still open after add() and gets its looks only now, when it belongs to the
    // drawing that also has the view.
    another->setColor(ZrCmColor::fromIndex(4), look.viewport);
    another->setTransparency(ZrCmTransparency(std::uint8_t{127}), look.viewport);
    another->close();
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
    const std::string written = pairsIn(folder.path() + "/ours.dxf");
    // The color's record has an example in the file, the transparency's has none; still both have
    // to be written for the new layer, with an entry in its dictionary that leads to them.
    for (const char* const made : {"102 {XX_COLOR|335 70|420 -1023410172|102 }|", "102 {XX_ALPHA|335 70|440 ",
                                   "|3 XX_LAYER_COLOR_OVR|360 ", "|3 XX_LAYER_ALPHA_OVR|360 "})
        EXPECT_NE(written.find(made), written.npos) << made << written;
    EXPECT_NE(written.find("102 {XX_COLOR|335 70|420 -1023410173|102 }|"), written.npos) << written;
    // The weight was the first layer's alone and has been removed, so its record may not be left
    // behind with the old value.
    EXPECT_EQ(written.find("{XX_WEIGHT"), written.npos) << "it is as everywhere now";

    // The view's owner is the sheet it lies on. Erasing the sheet takes the view along, and a
    // record that still named 70 would lead others to an object that isn't in the file.
    const ZrDbObjectId sheet = ZrDbObjectPointer<ZrDbObject>(look.viewport)->ownerId();
    ASSERT_EQ(ZrDbObjectPointer<ZrDbObject>(sheet, ZrDb::kForWrite)->erase(), Zorv::eOk);
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
    EXPECT_EQ(pairsIn(folder.path() + "/ours.dxf").find("335 70"), written.npos) << "the view is gone, too";
}

// How others write them nobody knows then.
TEST_F(ExchangeFiles, TellWhenOthersWontSeeWhatLayersLookLikeInSingleViews)
{
    comesFromOthers();
    // The view has to be posted first, as the layer refers to it by its id.
    const ZrDbObjectId view = post(new ZrDbViewport);
    addRecord<ZrDbLayerTableRecord>(L"Chairs", [&](ZrDbLayerTableRecord& layer) {
        layer.setColor(ZrCmColor::fromIndex(4), view);
        layer.setTransparency(ZrCmTransparency(std::uint8_t{127}), view);
    });
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf"), {}, &report), Zorv::eOk);
    // One layer counts once, though it has lost a color and a transparency for that view.
    EXPECT_EQ(report.changed, 1);
    ASSERT_EQ(ZrDbObjectPointer<ZrDbEntity>(view, ZrDb::kForWrite)->erase(), Zorv::eOk);
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf"), {}, &report), Zorv::eOk);
    // With the view erased there is nothing left to tell others, so nothing counts as lost. The
    // number is that of the last write and doesn't add up.
    EXPECT_EQ(report.changed, 0);
}

// An object of others at 1:50, where its own fields are, and 1:100: scales with the handles 31 and 32. Others
// may say something of single views, too.
struct Annotated {
    // The type and the fields describe the entity itself. The kind of record completes the class
    // name of its records, so "TEXT" gives XXDB_TEXTOBJECTCONTEXTDATA_CLASS, and first and second
    // are what those records say at 1:50 and at 1:100.
    std::string type, fields, kindOfRecord, first, second;
};

static std::string withScales(const std::vector<Annotated>& all, const std::string& blocks)
{
    std::string entities, objects;
    // Each object has its own letter, and its parts have that letter and a digit as handles: A0 is
    // the first entity, A1 to A8 are what hangs on it, and B0 begins the second. Handles are
    // hexadecimal, so this is good for six objects, A to F.
    char letter = 'A';
    for (const Annotated& each : all) {
        // Takes the letter by reference and so uses the one of the current round.
        const auto handle = [&](const char* number) { return letter + std::string(number); };
        const auto list = [&](const char* own, const std::string& owner, const std::string& entries) {
            return "0 DICTIONARY|5 " + handle(own) + "|330 " + owner + "|" + entries;
        };
        // The start has the groups of the scale, which differ between the two records; the fields
        // have what the object looks like there. Both records belong to the dictionary that ends
        // in 3.
        const auto record = [&](const char* own, const char* start, const std::string& fields) {
            return "0 XXDB_" + each.kindOfRecord + "OBJECTCONTEXTDATA_CLASS|5 " + handle(own) + "|330 " +
                   handle("3") + "|100 XxDbObjectContextData|70 4|" + start + "|" + fields;
        };
        // Two of these are made for each object. They hold no more than a flag and the scale 32,
        // as their content is of no use here but has to go back.
        const auto ofView = [&](const char* own) {
            return "0 XXDB_VIEWCONTEXTDATA_CLASS|5 " + handle(own) + "|330 " + handle("6") + "|290 1|340 32|";
        };
        entities += "0 " + each.type + "|5 " + handle("0") + "|102 {XX_XDICTIONARY|360 " + handle("1") +
                    "|102 }|8 0|" + each.fields;
        // From the entity the way leads to its dictionary 1, to the manager 2, and from there to
        // the scales in 3 and the views in 6. The scales' records are 4 and 5, the views' 7 and 8.
        // An owner or an entry that is wrong would break this chain.
        objects += list("1", handle("0"), "3 XxDbContextDataManager|360 " + handle("2") + "|") +
                   list("2", handle("1"),
                        "3 XXDB_ANNOTATIONSCALES|360 " + handle("3") + "|3 XXDB_ANNOTATIONSCALEVIEWS|360 " +
                            handle("6") + "|") +
                   list("6", handle("2"), "3 *A1|360 " + handle("7") + "|3 *A2|360 " + handle("8") + "|") +
                   ofView("7") + ofView("8") +
                   list("3", handle("2"), "3 *A1|360 " + handle("4") + "|3 *A2|360 " + handle("5") + "|") +
                   record("4", "290 1|100 XxDbAnnotScaleObjectContextData|340 31", each.first) +
                   record("5", "290 0|100 XxDbAnnotScaleObjectContextData|340 32", each.second);
        ++letter;
    }
    // The scales are found through the dictionary D and its entry 30. In 140 and 141 they have the
    // two sides of the scale, 1 and 50 or 1 and 100.
    return groups("0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 BLOCKS|" +
                  blocks + "0 ENDSEC|0 SECTION|2 ENTITIES|" + entities +
                  "0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 D|330 0|3 XX_SCALELIST|350 30|"
                  "0 DICTIONARY|5 30|330 D|3 A1|350 31|3 A2|350 32|"
                  "0 SCALE|5 31|330 30|300 1:50|140 1|141 50|0 SCALE|5 32|330 30|300 1:100|140 1|141 100|" +
                  objects + "0 ENDSEC|0 EOF");
}

TEST_F(ExchangeFiles, TakeAnnotationsOfOthersWithTheirScalesAndGiveThemBack)
{
    // What both records of the paragraph have in common. It ends within group 40, so that the
    // width can follow: 900 at 1:50 and 1000 at 1:100.
    const std::string column = "70 1|10 1|20 0|30 0|11 5|21 6|31 0|40 ";
    std::ofstream(folder.path() + "/theirs.dxf") << withScales(
        {{"TEXT", "10 1|20 2|40 125|1 HH|", "TEXT", "70 0|50 0|10 1|20 2|11 0|21 0|",
          "70 0|50 90|10 3|20 4|11 0|21 0|"},
         {"MTEXT", "10 5|20 6|40 125|41 900|1 HH|", "MTEXT", column + "900|", column + "1000|"},
         {"INSERT", "2 MARK|10 1|20 2|41 50|42 50|43 50|", "BLKREF", "50 0|10 1|20 2|30 0|41 50|42 50|43 50|",
          "50 0|10 3|20 4|30 0|41 100|42 100|43 100|"}},
        "0 BLOCK|2 MARK|10 0|20 0|0 CIRCLE|8 0|10 0|20 0|40 1|0 ENDBLK|");
    std::unique_ptr<ZrDbDatabase> drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    // This counts annotations that could be taken at a single scale only. Here the records name
    // their scales, so there must be none.
    EXPECT_EQ(report.atOneScale, 0);
    for (const bool isAgain : {false, true}) { // from a file for them that was written here
        SCOPED_TRACE(isAgain);
        // Moves the drawing from 1:50, at which the fields of the file hold, to 1:100. The
        // entities then show what their second records say.
        zrdbWorkAtScale(drawing.get(), drawing->imp()->find(0x32));
        const ZrDbObjectIdArray all = zr::entitiesOf(drawing->modelSpaceId());
        ASSERT_EQ(all.length(), 3);
        {
            const ZrDbObjectPointer<ZrDbText> text(all[0]);
            EXPECT_EQ(text->position(), ZrGePoint3d(3, 4, 0));
            // No record has the height. It follows from the scales: 125 at 1:50 is 125 / 50 = 2.5
            // on paper, and 2.5 * 100 = 250 at 1:100.
            EXPECT_DOUBLE_EQ(text->height(), 250);
            EXPECT_NEAR(text->rotation(), zr::degree * 90, 1e-12);
            const ZrDbObjectPointer<ZrDbMText> paragraphs(all[1]);
            EXPECT_DOUBLE_EQ(paragraphs->textHeight(), 250);
            EXPECT_DOUBLE_EQ(paragraphs->width(), 1000);
            const ZrDbObjectPointer<ZrDbBlockReference> mark(all[2]);
            EXPECT_EQ(mark->position(), ZrGePoint3d(3, 4, 0));
            EXPECT_DOUBLE_EQ(mark->blockTransform().scale(), 100);
        }
        ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.decimals = 3}), Zorv::eOk);
        const std::string written = pairsIn(folder.path() + "/ours.dxf");
        // The mark 290 1 has changed places: it is at the scale 32 now, at which the entities were
        // written, and the places at the scale 31 stand behind 290 0. Position and angle of the
        // first scale are still those of the file.
        for (const char* const place :
             {"290 1|100 XxDbAnnotScaleObjectContextData|340 32|70 0|50 90.0|10 3.0|20 4.0|11 0.0|21 0.0|",
              "290 0|100 XxDbAnnotScaleObjectContextData|340 31|70 0|50 0.0|10 1.0|20 2.0|11 0.0|21 0.0|",
              "290 0|100 XxDbAnnotScaleObjectContextData|340 31|50 0.0|10 1.0|20 2.0|30 0.0|41 50.0|",
              "1001 XxAnnotative|1000 AnnotativeData|1002 {|1070 1|1070 1|1002 }|"})
            EXPECT_NE(written.find(place), written.npos) << place;
        // The second round reads what was just written, so that a file of this program gives the
        // same scales as the first one did.
        drawing = read("ours.dxf");
        ASSERT_TRUE(drawing) << lastStatus;
    }
    constexpr int release2004 = 25;
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("old.dxf"), {.version = release2004}, &report),
              Zorv::eOk);
    // The old release has no records of scales, so each of the three annotations loses something
    // and counts.
    EXPECT_EQ(report.changed, 3) << "programs of that time know no scales";

    auto* const view = new ZrDbViewport;
    ASSERT_EQ(ZrDbObjectPointer<ZrDbBlockTableRecord>(drawing->paperSpaceId(), ZrDb::kForWrite)
                  ->appendZrDbEntity(view),
              Zorv::eOk);
    // The view is given a scale of its own, and the model another one. The file had no viewport
    // with a record for this that could serve as an example.
    view->setAnnotationScale(drawing->imp()->find(0x31));
    view->close();
    drawing->setCannoscaleId(drawing->imp()->find(0x32));
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {}, &report), Zorv::eOk);
    EXPECT_EQ(report.changed, 3) << "no view of theirs shows how to name its scale";
}

// Of these they keep more than there is here: how arrows stand, and a picture.
TEST_F(ExchangeFiles, ChangeInDimensionsAndNotesOfOthersWhatTheyHaveForEachScale)
{
    // Both scales differ only in the point of the dimension's line, at the height 9 or 20. The
    // picture *D1 and the groups 294 and 297 are there to see whether they are kept.
    const auto dimension = [](const std::string& line) {
        return "100 XxDbDimensionObjectContextData|2 *D1|10 0.5|20 9.5|294 1|297 1|"
               "100 XxDbAlignedDimensionObjectContextData|11 0|21 " +
               line + "|31 0|";
    };
    // The size is the scale's number and the height that of the letters: 50 and 125, or 100 and
    // 250. The x is the same for the text and for the end of the leader, one unit below it.
    const auto note = [](const std::string& size, const std::string& height, const std::string& x) {
        return "300 CONTEXT_DATA{|40 " + size + "|10 " + x + "|20 9|30 0|41 " + height +
               "|290 1|304 Oak|12 " + x +
               "|22 9|32 0|13 1|23 0|33 0|171 1|296 0|302 LEADER{|290 1|291 1|10 " + x +
               "|20 8|30 0|11 1|21 0|31 0|40 1|304 LEADER_LINE{|10 0|20 0|30 0|305 }|303 }|301 }|";
    };
    // A leader from the origin to a point with equal coordinates, so one number tells the two
    // scales apart.
    const auto line = [](const std::string& end) {
        return "70 2|10 0|20 0|30 0|10 " + end + "|20 " + end + "|30 0|290 0|11 1|21 0|31 0|";
    };
    std::ofstream(folder.path() + "/theirs.dxf") << withScales(
        {{"DIMENSION", "2 *D1|10 0|20 9|11 0.5|21 9.5|70 32|13 0|23 0|14 9|24 0|", "ALDIM", dimension("9"),
          dimension("20")},
         {"MULTILEADER", "100 XxDbMLeader|" + note("50", "125", "5") + "90 0|", "MLEADER",
          note("50", "125", "5"), note("100", "250", "7")},
         {"LEADER", "3 Standard|71 1|76 2|10 0|20 0|30 0|10 5|20 5|30 0|", "LEADER", line("5"), line("8")},
         {"TOLERANCE", "3 Standard|10 1|20 1|30 0|1 A|11 1|21 0|31 0|", "FCF",
          "10 1|20 1|30 0|11 1|21 0|31 0|", "10 2|20 3|30 0|11 1|21 0|31 0|"}},
        "0 BLOCK|2 *D1|10 0|20 0|0 LINE|8 0|10 0|20 9|11 9|21 9|0 ENDBLK|");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    EXPECT_EQ(report.atOneScale, 0);
    // Writes the drawing anew at each call. A check therefore sees the state at that moment, and a
    // later one can't be deceived by an older file.
    const auto finds = [&](const char* expected) {
        EXPECT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.decimals = 3}), Zorv::eOk);
        return pairsIn(folder.path() + "/ours.dxf").find(expected) != std::string::npos;
    };
    // Before the move, the record of the scale that isn't in use comes back with its picture and
    // its flags.
    EXPECT_TRUE(
        finds("2 *D1|10 0.5|20 9.5|294 1|297 1|100 XxDbAlignedDimensionObjectContextData|11 0.0|21 20.0|"));
    // The move has to reach the places at both scales, not just those at which the entities are
    // shown now.
    for (const ZrDbObjectId id : zr::entitiesOf(drawing->modelSpaceId()))
        ZrDbObjectPointer<ZrDbEntity>(id, ZrDb::kForWrite)->transformBy(ZrGeMatrix3d::translation({0, 5, 0}));
    // Group 21 was 20 at 1:100 and is 25 after the move by 5.
    EXPECT_TRUE(finds("|297 1|100 XxDbAlignedDimensionObjectContextData|11 0.0|21 25.0|31 0.0|"));
    // The picture *D1 shows the dimension where it was. After the move the records name a picture
    // that was made here.
    EXPECT_TRUE(finds("100 XxDbDimensionObjectContextData|2 *DZ1|"));

    zrdbWorkAtScale(drawing.get(), drawing->imp()->find(0x32));
    const ZrDbObjectPointer<ZrDbMLeader> leader(zr::entitiesOf(drawing->modelSpaceId())[1]);
    EXPECT_DOUBLE_EQ(leader->mtext()->textHeight(), 250);
    // The second record had the note at (7, 9), and the move has added 5 to its height.
    EXPECT_EQ(leader->mtext()->location(), ZrGePoint3d(7, 14, 0));
    // The point isn't simply moved from (5, 9). It is where the landing ends: the leader comes to
    // (5, 8), the landing of length 1 leads on to (6, 8), and the move lifts that to (6, 13).
    EXPECT_TRUE(finds("|340 31|300 CONTEXT_DATA{|40 50.0|10 6.0|20 13.0|"));
    // At 1:100 the leader went from (0, 0) to (8, 8), and both points have risen by 5.
    EXPECT_TRUE(finds("|340 32|70 2|10 0.0|20 5.0|30 0.0|10 8.0|20 13.0|30 0.0|290 0|"));
    // The tolerance is shown at 1:100 now, so its own fields have the place of the second record,
    // (2, 3), moved to (2, 8). The place of the other scale, (1, 6), is left to the record that
    // the next line looks for.
    EXPECT_TRUE(finds("|3 Standard|10 2.0|20 8.0|30 0.0|1 A|")); // the tolerance itself
    EXPECT_TRUE(finds("|340 31|10 1.0|20 6.0|30 0.0|11 1.0|"));
    {
        const ZrDbObjectPointer<ZrDbDimension> size(zr::entitiesOf(drawing->modelSpaceId())[0],
                                                    ZrDb::kForWrite);
        // Once the dimension has no scales any more, the records of others for it must go, too.
        // Otherwise they would make it annotative again.
        ASSERT_EQ(ZrDbAnnotativeObjectPE::of(size)->setAnnotative(size, false), Zorv::eOk);
    }
    EXPECT_FALSE(finds("100 XxDbAlignedDimensionObjectContextData"));
}

// Behind the lines of each pattern stand the outlines, which move along if their form is known.
TEST_F(ExchangeFiles, HatchesOfOthersHaveTheirPatternAtEachScaleAndGiveItBack)
{
    const std::string corners = "10 0|20 0|10 9|20 0|10 9|20 9|";
    // One line of the pattern, which begins at (3, 1). The offset stands twice, in 46 for the
    // distance to the next line and in 49 for its dash.
    const auto lines = [](const std::string& offset) {
        return "78 1|53 0|43 3|44 1|45 0|46 " + offset + "|79 1|49 " + offset + "|";
    };
    // Both kinds of records begin alike. Behind the lines of the pattern the known form has an
    // outline with three corners, the other one a single group 40 that this program can't explain.
    for (const bool isKnown : {true, false}) {
        SCOPED_TRACE(isKnown);
        const auto record = [&](const std::string& scale, const std::string& offset) {
            return lines(offset) + "40 " + scale + "|10 0|20 0|30 0|90 1|" +
                   (isKnown ? "90 2|90 3|" + corners : "40 7|");
        };
        std::ofstream(folder.path() + "/theirs.dxf") << withScales(
            {{"HATCH",
              "100 XxDbEntity|100 XxDbHatch|10 0|20 0|30 0|2 L|70 0|71 0|91 1|92 2|72 0|73 1|93 3|" +
                  corners + "97 0|75 1|76 1|52 0|41 50|77 0|" + lines("2") + "98 0|",
              "HATCH", record("50", "2"), record("100", "4")}},
            "");
        const auto drawing = read("theirs.dxf");
        ASSERT_TRUE(drawing) << lastStatus;
        EXPECT_EQ(report.atOneScale, 0);
        const auto written = [&] {
            EXPECT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.decimals = 3}, &report),
                      Zorv::eOk);
            return pairsIn(folder.path() + "/ours.dxf");
        };
        // The known outline comes back with its numbers in our form. The unknown group is returned
        // too, as long as the hatch hasn't changed.
        const std::string end = isKnown ? "90 1|90 2|90 3|10 0.0|20 0.0|10 9.0|" : "90 1|40 7.0|";
        const std::string untouched = written();
        EXPECT_NE(untouched.find("46 4.0|79 1|49 4.0|40 100.0|10 0.0|20 0.0|30 0.0|" + end), untouched.npos)
            << untouched;
        // The view's record and the dictionaries above it are looked for with their owners: A7
        // belongs to A6, A6 to A2 and A2 to A1. With another handle in between, others wouldn't
        // find the way from the hatch to its views.
        const std::string ofView = "0 XXDB_VIEWCONTEXTDATA_CLASS|5 A7|330 A6|";
        EXPECT_NE(untouched.find(ofView), untouched.npos);
        EXPECT_NE(untouched.find("|3 XXDB_ANNOTATIONSCALEVIEWS|360 A6|"), untouched.npos);
        EXPECT_NE(untouched.find("0 DICTIONARY|5 A6|330 A2|"), untouched.npos);
        EXPECT_NE(untouched.find("0 DICTIONARY|5 A2|330 A1|"), untouched.npos) << untouched;
        EXPECT_EQ(report.changed, 0);
        zrdbWorkAtScale(drawing.get(), drawing->imp()->find(0x32));
        const ZrDbObjectPointer<ZrDbHatch> hatch(zr::entitiesOf(drawing->modelSpaceId())[0], ZrDb::kForWrite);
        const ZrGiHatchPattern::Line line = hatch->impHatch()->lines[0];
        // The base of the line is the same at both scales, (3, 1), while the distance of the lines
        // doubles from 2 to 4.
        EXPECT_EQ(ZrGePoint2d(line.baseX, line.baseY), ZrGePoint2d(3, 1)) << "from where it grows";
        EXPECT_DOUBLE_EQ(line.offsetY, 4);
        hatch->transformBy(ZrGeMatrix3d::translation({5, 0, 0}));
        const std::string moved = written();
        EXPECT_EQ(moved.find(ofView), moved.npos) << "they say where it lay";
        // The view's records are dropped in both cases and count once. An outline of unknown form
        // can't be moved along, and that counts as well.
        EXPECT_EQ(report.changed, isKnown ? 1 : 2);
        // The scale 31 isn't the one in use, yet its record has moved: the line's base from 3 to
        // 8, the outline's corners from 0 to 5 and from 9 to 14. The offset of 2 is a distance and
        // stays.
        EXPECT_EQ(moved.find("340 31|78 1|53 0.0|43 8.0|44 1.0|45 0.0|46 2.0|79 1|49 2.0|40 50.0|"
                             "10 0.0|20 0.0|30 0.0|90 1|90 2|90 3|10 5.0|20 0.0|10 14.0|") != moved.npos,
                  isKnown)
            << moved;
    }
}

// Older versions had kept the records, and nothing else.
TEST_F(ExchangeFiles, TakeScalesOfOthersAlsoFromDrawingsThatWereMadeOfThem)
{
    const std::string record = "10 1|20 1|30 0|11 1|21 0|31 0|";
    std::ofstream(folder.path() + "/theirs.dxf") << withScales(
        {{"TOLERANCE", "3 Standard|10 1|20 1|30 0|1 A|11 1|21 0|31 0|", "FCF", record, record}}, "");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    const ZrDbObjectId id = zr::entitiesOf(drawing->modelSpaceId())[0];
    {
        const ZrDbObjectPointer<ZrDbFcf> tolerance(id, ZrDb::kForWrite);
        // Reading has made the tolerance annotative already. That is taken back here, so that the
        // state of an older drawing can be imitated: the records are in the dictionary, but the
        // object knows nothing of them.
        ASSERT_EQ(ZrDbAnnotativeObjectPE::of(tolerance)->setAnnotative(tolerance, false), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbDictionary> own(tolerance->extensionDictionary(), ZrDb::kForWrite);
        // Gives the entry the name under which the records lay in such drawings. Both pointers end
        // with this block, before the drawing is searched.
        ASSERT_EQ(own->setName(L"ZORV_SCALE_PATTERNS", L"XxContextDataManager"), Zorv::eOk);
    }
    zrdbTakeScalesOfOthers(*drawing);
    EXPECT_TRUE(zrdbIsAnnotative(id));
}

// No dimension of others shows what belongs there. They would draw it anew 50 times too small.
TEST_F(ExchangeFiles, TellOthersHowLargeDimensionsAreThatBecameAnnotativeHere)
{
    std::ofstream(folder.path() + "/theirs.dxf")
        << withScales({{"TEXT", "10 1|20 2|40 125|1 HH|", "TEXT", "70 0|50 0|10 1|20 2|11 0|21 0|",
                        "70 0|50 0|10 1|20 2|11 0|21 0|"}},
                      "");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    // The dimension is made annotative at the current scale, so that has to be set beforehand:
    // 1:50.
    drawing->setCannoscaleId(drawing->imp()->find(0x31));
    auto* const dimension = new ZrDbAlignedDimension;
    ZrDbObjectId id;
    ASSERT_EQ(zrdbPostToDb(dimension, drawing.get(), true, &id), Zorv::eOk);
    const ZrDbObjectPointer<ZrDbDimension> open(id, ZrDb::kForWrite);
    ASSERT_EQ(ZrDbAnnotativeObjectPE::of(open)->setAnnotative(open, true), Zorv::eOk);
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.decimals = 3}), Zorv::eOk);
    const std::string written = pairsIn(folder.path() + "/ours.dxf");
    // The dimension carries its factor with it as a pair, the number 40 and behind it the value
    // 50.0, which is the scale it was given here.
    EXPECT_NE(written.find("1070 40|1040 50.0|"), written.npos) << written;
}

// Marks of others come along when such a style is pasted.
TEST_F(ExchangeFiles, StylesOfOthersStayAsTheyWereSetHere)
{
    // Both names have to be registered in the drawing before data can be attached under them.
    database.registerApp(L"XxAnnotative");
    database.registerApp(L"XxAnnoPO");
    // The marks say the opposite of what the style is set to here, so the test shows which of the
    // two counts. The 0 at the end closes the list.
    const ValueList marks(zrutBuildList(1001, L"XxAnnotative", 1000, L"AnnotativeData", 1002, L"{", 1070, 1,
                                        1070, 1, 1002, L"}", 1001, L"XxAnnoPO", 1070, 1, 0));
    const ZrDbObjectId id = addRecord<ZrDbTextStyleTableRecord>(L"Notes");
    ASSERT_EQ(ZrDbObjectPointer<ZrDbTextStyleTableRecord>(id, ZrDb::kForWrite)->setXData(marks.get()),
              Zorv::eOk);
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf")), Zorv::eOk);
    const auto drawing = read("ours.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    // The record is found by its handle, which is the same in the written file as in the drawing
    // it came from.
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(drawing->imp()->find(id.handle().value()));
    ASSERT_TRUE(style);
    EXPECT_FALSE(zrdbIsAnnotative(style));
    EXPECT_FALSE(ZrDbPaperOrientationPE::of(style)->paperOrientation(style));
}

// A record in the view's dictionary names it. New views get one like that.
TEST_F(ExchangeFiles, ViewsOfOthersHaveTheirScaleForAnnotationsAndGoBackWithTheNewOne)
{
    // The view A names the scale 32 through its dictionary 50 and the record 51. The view B has no
    // dictionary; it shows a height of 450 on 9, which is 1:50 and thus the scale 31.
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 ENTITIES|"
        "0 VIEWPORT|5 A|102 {XX_XDICTIONARY|360 50|102 }|67 1|8 0|10 0|20 0|40 9|41 9|68 2|69 2|45 9|"
        "0 VIEWPORT|5 B|67 1|8 0|10 9|20 0|40 9|41 9|68 3|69 3|45 450|0 ENDSEC|0 SECTION|2 OBJECTS|"
        "0 DICTIONARY|5 D|330 0|3 XX_SCALELIST|350 30|0 DICTIONARY|5 30|330 D|3 A1|350 31|3 A2|350 32|"
        "0 SCALE|5 31|330 30|300 1:50|140 1|141 50|0 SCALE|5 32|330 30|300 1:100|140 1|141 100|"
        "0 DICTIONARY|5 50|330 A|3 XX_XREC_ANNOTATION_SCALE_INFO|360 51|0 XRECORD|5 51|330 50|280 1|340 32|"
        "0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    for (const ZrDbObjectId id : drawing->getViewportArray())
        if (const ZrDbObjectPointer<ZrDbViewport> view(id, ZrDb::kForWrite); view && view->number() == 2) {
            EXPECT_EQ(view->annotationScale().handle().value(), 0x32U);
            view->setAnnotationScale(drawing->imp()->find(0x31));
        }
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
    const std::string written = pairsIn(folder.path() + "/ours.dxf");
    // The same record 51 is used again, under the same owner, with the new scale in it. A second
    // record beside the old one would leave two answers.
    EXPECT_NE(written.find("0 XRECORD|5 51|330 50|100 XxDbXrecord|280 1|340 31|"), written.npos) << written;
    // Searches on behind the first place with the scale 31, and so finds a second record: the one
    // that was made for the view B after the example of A's.
    EXPECT_NE(written.find("|100 XxDbXrecord|280 1|340 31|", written.find("340 31|") + 1), written.npos);
}

// Marks at the sheets, and at the model's, say that annotations without the scale of a view aren't shown
// there.
TEST_F(ExchangeFiles, SheetsOfOthersHideWhatLacksTheScaleOfTheirViews)
{
    // The name is compared as a string, for two literals with the same letters needn't have the
    // same address.
    const auto layout = [](const char* handle, const char* name, const char* data) {
        return std::string("0 LAYOUT|5 ") + handle + "|330 50|100 XxDbPlotSettings|70 " +
               (name == std::string("Model") ? "1024" : "0") + "|100 XxDbLayout|1 " + name + "|" + data;
    };
    // The mark is data of the application XxAnnoAV with the value 0. Model and One have it, Two
    // has not, so both states are read from one file.
    std::ofstream(folder.path() + "/theirs.dxf")
        << groups("0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 TABLES|"
                  "0 TABLE|2 APPID|5 9|330 0|70 1|0 APPID|5 9A|330 9|2 XxAnnoAV|70 0|0 ENDTAB|"
                  "0 TABLE|2 BLOCK_RECORD|5 1|330 0|70 1|0 BLOCK_RECORD|5 1A|330 1|2 *Model_Space|340 51|"
                  "0 ENDTAB|0 ENDSEC|"
                  "0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|330 0|3 XX_LAYOUT|350 50|"
                  "0 DICTIONARY|5 50|330 C|3 Model|350 51|3 One|350 52|3 Two|350 53|" +
                  layout("51", "Model", "330 1A|1001 XxAnnoAV|1070 0|") +
                  layout("52", "One", "1001 XxAnnoAV|1070 0|") + layout("53", "Two", "") + "0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    const auto sheet = [&](std::uint64_t handle) {
        return ZrDbObjectPointer<ZrDbLayout>(drawing->imp()->find(handle), ZrDb::kForWrite);
    };
    // The model's mark lies at its layout 51, but the setting is asked of the drawing. For the
    // sheets it is asked of the layout itself.
    EXPECT_FALSE(drawing->annoAllVisible());
    EXPECT_FALSE(sheet(0x52)->annoAllVisible());
    EXPECT_TRUE(sheet(0x53)->annoAllVisible());
    // The model and the sheet Two change their state, the sheet One doesn't. So a mark has to go,
    // another has to be made, and a third has to stay.
    drawing->setAnnoAllVisible(true);
    sheet(0x53)->setAnnoAllVisible(false);
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
    const std::string written = pairsIn(folder.path() + "/ours.dxf");
    // Cuts out one layout, from its handle to the next group 0, where another object begins. In
    // the whole text the mark of a different sheet would be found as well.
    const auto isMarked = [&](const std::string& handle) {
        const std::size_t at = written.find("0 LAYOUT|5 " + handle);
        const std::string layout = written.substr(at, written.find("|0 ", at) - at);
        return layout.find("1001 XxAnnoAV|1070 0") != layout.npos;
    };
    EXPECT_FALSE(isMarked("51"));
    EXPECT_TRUE(isMarked("52"));
    EXPECT_TRUE(isMarked("53"));

    // Older versions had kept the mark, and nothing else.
    const ValueList mark(zrutBuildList(1001, L"XxAnnoAV", 1070, 0, 0));
    // Puts the mark back by hand as plain data, which says nothing yet to the drawing's own
    // setting. The call that follows has to translate it.
    EXPECT_EQ(sheet(0x51)->setXData(mark.get()), Zorv::eOk);
    zrdbTakeScalesOfOthers(*drawing);
    EXPECT_FALSE(drawing->annoAllVisible());
}

// They would show it there again.
TEST_F(ExchangeFiles, LeaveOutWhereMovedTextsOfOthersLayAtTheirScales)
{
    // Unlike those of withScales(), these records name no scale in a group 340. It can't be told
    // which place belongs to which scale.
    const auto place = [](const std::string& handle, const std::string& x) {
        return "0 XXDB_TEXTOBJECTCONTEXTDATA_CLASS|5 " + handle + "|330 53|100 XxDbContext|290 1|10 " + x +
               "|20 1|";
    };
    std::ofstream(folder.path() + "/theirs.dxf")
        << groups("0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 ENTITIES|"
                  "0 TEXT|5 40|102 {XX_XDICTIONARY|360 50|102 }|8 0|10 1|20 1|40 9|1 HH|0 ENDSEC|"
                  "0 SECTION|2 OBJECTS|0 DICTIONARY|5 50|330 40|3 XxDbContextDataManager|360 51|"
                  "0 DICTIONARY|5 51|330 50|3 XX_ANNOTATIONSCALES|360 53|"
                  "0 DICTIONARY|5 53|330 51|3 *A1|360 54|3 *A2|360 55|" +
                  place("54", "1") + place("55", "3") + "0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    // The text is taken as it lies, at one scale, and that is reported.
    EXPECT_EQ(report.atOneScale, 1);
    const auto hasPlaces = [&] {
        EXPECT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
        return pairsIn(folder.path() + "/ours.dxf").find("ContextDataManager") != std::string::npos;
    };
    // As nobody has touched the text, the places are still right and go back although they mean
    // nothing here.
    EXPECT_TRUE(hasPlaces());
    ZrDbObjectPointer<ZrDbText> text(zr::entitiesOf(drawing->modelSpaceId())[0], ZrDb::kForWrite);
    text->transformBy(ZrGeMatrix3d::translation({5, 0, 0}));
    // The change has to be finished before the file is written.
    text.close();
    EXPECT_FALSE(hasPlaces());
}

// Two angles tell that part, and nothing tells their unit.
TEST_F(ExchangeFiles, GiveOthersBackWhichPartOfAnArcIsMeasured)
{
    // The two angles, 0.25 and 1.5, and the flag before them. They are searched as one run, so
    // they have to be returned exactly.
    const std::string part = "70 1|40 0.25|41 1.5|";
    std::ofstream(folder.path() + "/theirs.dxf")
        << groups("0 SECTION|2 HEADER|9 $XXVER|1 XX1027|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 ENTITIES|"
                  "0 ARC_DIMENSION|100 XxDbEntity|8 0|100 XxDbDimension|10 9.5|20 5.5|30 0.5|70 40|71 5|"
                  "100 XxDbArcDimension|13 9.5|23 0.5|33 0.5|14 4.5|24 9.5|34 0.5|15 0.5|25 0.5|35 0.5|" +
                  part + "71 0|0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    // Moving and enlarging leave the directions of an arc as they are, so the angles stay true. A
    // turn would have to be added to them, which isn't possible without their unit. The changes
    // add up on the same dimension, hence the turn comes last.
    const struct {
        ZrGeMatrix3d change;
        bool isKept;
    } cases[] = {{ZrGeMatrix3d::translation({5, 0, 0}), true},
                 {ZrGeMatrix3d::scaling(2), true},
                 {ZrGeMatrix3d::rotation(1, ZrGeVector3d::kZAxis), false}};
    for (const auto& [change, isKept] : cases) {
        ZrDbObjectPointer<ZrDbEntity>(zr::entitiesOf(drawing->modelSpaceId())[0], ZrDb::kForWrite)
            ->transformBy(change);
        ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.version = 31}, &report),
                  Zorv::eOk);
        EXPECT_EQ(pairsIn(folder.path() + "/ours.dxf").find(part) != std::string::npos, isKept);
        // What can't be said any more is left out and counted, so the loss isn't silent.
        EXPECT_EQ(report.changed, isKept ? 0 : 1);
    }
}

// Their classes know more of these than ours: what nobody has changed goes back with all of it.
TEST_F(ExchangeFiles, GiveOthersBackWhatNobodyHasChanged)
{
    // Each of these texts has groups that the classes here don't hold, and the numbers are written
    // as this program writes them. They must come back to the letter, which shows that they were
    // kept and not put together again.
    const std::string
        note = "100 XxDbMLeader|270 2|300 CONTEXT_DATA{|40 1.5|290 1|304 T\u00FCr|12 9.5|22 5.5|"
               "32 0.5|340 11|90 -1023410175|171 1|272 9|302 LEADER{|290 1|10 6.5|20 5.5|30 0.5|"
               "11 0.5|21 0.5|31 0.5|40 2.5|304 LEADER_LINE{|10 1.5|20 1.5|30 0.5|305 }|271 1|303 }|"
               "301 }|340 0|90 0|271 1|",
        table = "100 XxDbBlockReference|2 *T1|10 0.5|20 0.5|30 0.5|100 XxDbTable|280 0|343 20|91 1|"
                "92 1|7 Bold|141 9.5|142 40.5|171 1|172 0|301 CELL_VALUE|93 6|1 Doors|304 XXVALUE_END|",
        arc = "100 XxDbDimension|2 *T1|10 9.5|20 5.5|30 0.5|70 40|71 5|100 XxDbArcDimension|13 0.5|"
              "23 0.5|33 0.5|14 9.5|24 0.5|34 0.5|15 4.5|25 -3.5|35 0.5|71 0|17 0.5|",
        polygon = "100 XxDbMPolygon|70 1|10 0.5|20 0.5|30 0.5|2 SOLID|71 0|91 1|92 2|72 0|73 1|93 3|"
                  "10 0.5|20 0.5|10 9.5|20 0.5|10 0.5|20 4.5|76 1|63 5|",
        material = "100 XxDbMaterial|1 Oak|2 |70 1|40 0.5|9 |";
    const std::string own[] = {note, table, arc, polygon, material};
    const auto object = [](const std::string& type, const std::string& fields) {
        return "0 " + type + "|100 XxDbEntity|8 0|" + fields;
    };
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1027|9 $HANDSEED|5 1000|0 ENDSEC|"
        "0 SECTION|2 TABLES|0 TABLE|2 STYLE|0 STYLE|5 11|2 Standard|0 STYLE|5 12|2 Bold|0 ENDTAB|"
        "0 TABLE|2 BLOCK_RECORD|0 BLOCK_RECORD|5 20|2 *T1|0 ENDTAB|0 ENDSEC|"
        "0 SECTION|2 BLOCKS|0 BLOCK|2 *T1|70 1|10 0|20 0|0 LINE|10 0|20 0|11 9|21 9|0 ENDBLK|0 ENDSEC|"
        "0 SECTION|2 ENTITIES|" +
        object("MULTILEADER", note) + object("XX_TABLE", table) + object("ARC_DIMENSION", arc) +
        object("MPOLYGON", polygon) +
        "0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|3 XX_MATERIAL|350 D|"
        "0 DICTIONARY|5 D|330 C|100 XxDictionary|3 Oak|350 E|0 MATERIAL|5 E|330 D|" +
        material + "0 ENDSEC|0 EOF");
    const auto theirs = read("theirs.dxf");
    ASSERT_TRUE(theirs) << lastStatus << " at " << report.place;
    // Takes the last drawing out of the list, so that it outlives the list itself. From here on
    // the groups have also been through the files of this program.
    const auto drawing = std::move(throughFiles(*theirs).back());
    const auto written = [&](int version) {
        EXPECT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.version = version}), Zorv::eOk);
        return pairsIn(folder.path() + "/ours.dxf");
    };
    for (const std::string& fields : own) {
        EXPECT_NE(written(31).find(fields), std::string::npos) << fields << "\n" << written(31);
        EXPECT_NE(written(33).find(fields), std::string::npos) << "newer programs know it, too";
        // The groups came with the release of that file. A program older than that may refuse
        // them, so there the objects have to be written in another way.
        EXPECT_EQ(written(29).find(fields), std::string::npos) << "older ones may not: " << fields;
    }
    // The pictures that are made for programs without the class have names that begin with *DZ.
    // Where the original groups are written, none may be added.
    EXPECT_EQ(written(31).find("*DZ"), std::string::npos) << "a picture that nobody needs";

    // The list starts with data under the program's own name, and each entity passes on what it
    // has returned. So the second one receives what the first one gives out, as happens when
    // properties are copied from one object to another.
    ValueList data(zrutBuildList(1001, zr::originalProgram, 1070, 1, 0));
    for (ZrDbStub* stub = zrdbSpaceOf(drawing->modelSpaceId())->first(); stub; stub = ZrDbSpace::next(stub)) {
        const ZrDbObjectPointer<ZrDbEntity> entity(ZrDbObjectId(stub), ZrDb::kForWrite);
        entity->setColorIndex(4);
        EXPECT_EQ(entity->setXData(data.get()), Zorv::eOk) << "heirs take the data of others";
        data.reset(entity->xData());
    }
    // The color stands before the table's groups and is replaced there. The table's own text
    // behind it is still the original.
    EXPECT_NE(written(31).find("62 4|" + table), std::string::npos) << "a color is no change of the table";
    ZrDbDatabase* part = nullptr;
    // The last entity is the polygon, the fourth of the file. Its kept groups have to go along
    // into a drawing that is made of it alone.
    ASSERT_EQ(drawing->wblock(part, {zrdbSpaceOf(drawing->modelSpaceId())->last()}, {}), Zorv::eOk);
    const std::unique_ptr<ZrDbDatabase> owned(part);
    ASSERT_EQ(zrdbWriteExchangeFile(part, pathOf("part.dxf"), {.version = 31}), Zorv::eOk);
    EXPECT_NE(pairsIn(folder.path() + "/part.dxf").find(polygon), std::string::npos);
    for (ZrDbStub* stub = zrdbSpaceOf(drawing->modelSpaceId())->first(); stub; stub = ZrDbSpace::next(stub))
        ZrDbObjectPointer<ZrDbEntity>(ZrDbObjectId(stub), ZrDb::kForWrite)
            ->transformBy(ZrGeMatrix3d::translation({1, 0, 0}));
    const std::string moved = written(31);
    for (const std::string& fields : own)
        EXPECT_EQ(moved.find(fields) != std::string::npos, fields == material) << fields;
    // With -1023410176 as index 0, this is the index 1. The note had to be written anew, but its
    // text color is still there.
    EXPECT_NE(moved.find("|90 -1023410175|"), std::string::npos) << "the note's letters are still red";
    // The place of a table is in the groups of the block reference, where 10 changes from 0.5 to
    // 1.5. Everything from the table's own mark on holds wherever it lies and is taken over.
    EXPECT_NE(moved.find("2 *T1|10 1.5|20 0.5|30 0.5|" + table.substr(table.find("100 XxDbTable"))),
              std::string::npos)
        << "a table goes anywhere as it is";
    const ZrDbObjectPointer<ZrDbTextStyleTable> styles(drawing->tableId(SymbolKind::TextStyle));
    ZrDbObjectId bold;
    ASSERT_EQ(styles->getAt(L"Bold", bold), Zorv::eOk);
    ASSERT_EQ(ZrDbObjectPointer<ZrDbTextStyleTableRecord>(bold, ZrDb::kForWrite)->setName(L"Strong"),
              Zorv::eOk);
    // The table names its style by text in group 7, in groups that are kept and not understood.
    // The new name has to be put in there all the same.
    const std::string strong = "92 1|7 Strong|"; // nothing else has the old name now
    EXPECT_NE(written(31).find(strong), std::string::npos);
    ZrDbObjectIdArray needless{bold};
    ASSERT_EQ(drawing->purge(needless), Zorv::eOk);
    // purge() leaves in the list what could be deleted. The style is named nowhere but in the kept
    // groups, and that is use enough.
    EXPECT_TRUE(needless.isEmpty()) << "the partner's table has that style";
    ASSERT_EQ(drawing->wblock(part), Zorv::eOk);
    const std::unique_ptr<ZrDbDatabase> whole(part);
    ASSERT_EQ(zrdbWriteExchangeFile(part, pathOf("part.dxf"), {.version = 31}), Zorv::eOk);
    const std::string copied = pairsIn(folder.path() + "/part.dxf");
    // The copy of the whole drawing needs the table's block *T1 as well as the renamed style, for
    // the kept groups refer to both.
    for (const std::string& expected : {strong, std::string("0 BLOCK|5 "), std::string("|2 *T1|70 1|")})
        EXPECT_NE(copied.find(expected), std::string::npos) << expected;

    // The kept groups have no place for a size. A table that was enlarged can't be described by
    // them any longer.
    for (ZrDbStub* stub = zrdbSpaceOf(drawing->modelSpaceId())->first(); stub; stub = ZrDbSpace::next(stub))
        if (const ZrDbObjectPointer<ZrDbTable> doors(ZrDbObjectId(stub), ZrDb::kForWrite); doors)
            doors->transformBy(ZrGeMatrix3d::scaling(2));
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("twice.dxf"), {.version = 31}, &report), Zorv::eOk);
    EXPECT_EQ(report.changed, 1);
    EXPECT_NE(
        pairsIn(folder.path() + "/twice.dxf").find("100 XxDbBlockReference|2 *DZ1|10 3.0|20 1.0|30 1.0|0 "),
        std::string::npos)
        << "others find no groups there that they don't know";
    const auto again = read("twice.dxf");
    ASSERT_TRUE(again) << lastStatus << " at " << report.place;
    int tables = 0;
    for (ZrDbStub* stub = zrdbSpaceOf(again->modelSpaceId())->first(); stub; stub = ZrDbSpace::next(stub))
        tables += ZrDbObjectId(stub).objectClass() == ZrDbTable::desc();
    EXPECT_EQ(tables, 1) << "it is still a table here";
}

// Some read its groups one after the other, so that each must be there, in its place.
TEST_F(ExchangeFiles, MovedNotesOfOthersHaveAllTheirGroupsInOrder)
{
    // The text's place x is the end of the leader plus the landing of 8.0 in group 40: 32 and 8
    // give 40, and after a move by 5 it is 37 and 8, which give 45. The three arguments have to
    // fit each other in this way.
    const auto note = [](const std::string& x, const std::string& end, const std::string& arrow) {
        return "100 XxDbMLeader|270 2|300 CONTEXT_DATA{|40 1.0|10 " + x +
               "|20 8.0|30 0.0|41 3.0|140 4.0|145 2.0|174 1|175 1|176 0|177 0|290 1|304 C25|11 0.0|21 0.0|"
               "31 1.0|340 11|12 " +
               x +
               "|22 8.0|32 0.0|13 1.0|23 0.0|33 0.0|42 0.0|43 0.0|44 0.0|45 1.0|170 1|90 -1056964608|171 1|"
               "172 5|91 -1023410175|141 1.5|92 0|291 0|292 0|173 0|293 0|142 0.0|143 0.0|294 0|295 1|296 0|"
               "110 0.0|120 0.0|130 0.0|111 1.0|121 0.0|131 0.0|112 0.0|122 1.0|132 0.0|297 0|302 LEADER{|"
               "290 1|291 1|10 " +
               end + "|20 8.0|30 0.0|11 1.0|21 0.0|31 0.0|90 0|40 8.0|304 LEADER_LINE{|10 " + arrow +
               "|20 0.0|30 0.0|91 0|92 -1023410173|305 }|304 LEADER_LINE{|10 " + arrow +
               "|20 9.0|30 0.0|91 1|170 1|92 -1056964608|340 13|171 50|40 0.0|341 0|93 12|305 }|271 1|303 }|"
               "272 10|273 9|301 }|340 20|"
               "90 2147483647|170 1|91 -1056964608|171 -2|290 1|291 1|41 8.0|42 4.0|172 2|343 11|173 1|95 1|"
               "174 2|175 0|92 -1056964608|292 0|93 -1056964608|10 1.0|20 1.0|30 1.0|43 0.0|176 0|293 0|"
               "294 0|178 0|179 1|45 1.0|271 1|272 10|273 9|";
    };
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|"
        "0 SECTION|2 TABLES|0 TABLE|2 STYLE|0 STYLE|5 11|2 Standard|0 ENDTAB|"
        "0 TABLE|2 LTYPE|0 LTYPE|5 13|2 Dashed|0 ENDTAB|0 ENDSEC|"
        "0 SECTION|2 ENTITIES|0 MULTILEADER|100 XxDbEntity|8 0|" +
        note("40.0", "32.0", "0.0") +
        "0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|3 XX_MLEADERSTYLE|350 D|"
        "0 DICTIONARY|5 D|330 C|100 XxDictionary|3 Standard|350 20|0 MLEADERSTYLE|5 20|330 D|0 ENDSEC|0 EOF");
    const auto theirs = read("theirs.dxf");
    ASSERT_TRUE(theirs) << lastStatus;
    const auto drawing = std::move(throughFiles(*theirs).back());
    const ZrDbObjectPointer<ZrDbEntity> moved(zr::entitiesOf(drawing->modelSpaceId())[0], ZrDb::kForWrite);
    // A move changes the note, so its groups are composed anew. The ones that this program doesn't
    // use must nevertheless be put back between the others at their old places.
    moved->transformBy(ZrGeMatrix3d::translation({5, 0, 0}));
    std::vector<int> weights;
    for (const auto& piece : zr::piecesOf(*ZrDbMLeader::cast(moved.object())))
        if (ZrDbLine::cast(piece.get()))
            weights.push_back(piece->lineWeight());
    // The first leader line has no weight of its own, the second has 50 in its group 171. The
    // landing is drawn with the 50, too.
    EXPECT_EQ(weights, (std::vector<int>{ZrDb::kWidthByLayer, 50, 50})) << "the second one, and the landing";
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.version = 29}), Zorv::eOk);
    EXPECT_NE(pairsIn(folder.path() + "/ours.dxf").find(note("45.0", "37.0", "5.0")), std::string::npos);
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.version = 27}, &report), Zorv::eOk);
    // The older file can't say the weight and type of a single leader line, and the note counts
    // once for that.
    EXPECT_EQ(report.changed, 1) << "programs of that time know colors alone";
    // Needed again, because the older release has just been written under this name.
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.version = 29}), Zorv::eOk);
    const auto again = read("ours.dxf");
    ASSERT_TRUE(again) << lastStatus;
    ASSERT_EQ(zrdbWriteExchangeFile(again.get(), pathOf("again.dxf"), {.version = 29}), Zorv::eOk);
    const std::string written = pairsIn(folder.path() + "/again.dxf");
    // After a second reading and writing the text is still the same, so the order holds for files
    // of this program as well.
    EXPECT_NE(written.find(note("45.0", "37.0", "5.0")), written.npos)
        << written.substr(written.find("0 MULTILEADER"), 1500);
}

// Their styles come behind them in the file, and may say something else by now.
TEST_F(ExchangeFiles, NotesOfOthersLookAsTheyDidThereWhateverTheirStyleSays)
{
    // The note says that it has a block, TAG, and where it stands. The style 20 follows in the
    // objects, when the note has been read already, and its group 170 has another kind of content.
    // What the note says itself has to win.
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 TABLES|"
        "0 TABLE|2 BLOCK_RECORD|0 BLOCK_RECORD|5 30|2 TAG|0 ENDTAB|0 ENDSEC|"
        "0 SECTION|2 BLOCKS|0 BLOCK|2 TAG|70 0|10 0|20 0|0 CIRCLE|8 0|10 0|20 0|40 1|0 ENDBLK|0 ENDSEC|"
        "0 SECTION|2 ENTITIES|0 MULTILEADER|100 XxDbEntity|8 0|100 XxDbMLeader|300 CONTEXT_DATA{|40 1|290 0|"
        "296 1|341 30|14 0|24 0|34 1|15 9|25 5|35 0|16 1|26 1|36 1|46 0|301 }|340 20|90 0|171 1|172 1|344 30|"
        "0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|3 XX_MLEADERSTYLE|350 D|"
        "0 DICTIONARY|5 D|330 C|100 XxDictionary|3 Standard|350 20|0 MLEADERSTYLE|5 20|330 D|170 2|0 ENDSEC|"
        "0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    const ZrDbObjectPointer<ZrDbMLeader> note(zr::entitiesOf(drawing->modelSpaceId())[0]);
    ASSERT_TRUE(note);
    EXPECT_TRUE(note->blockReference()) << "also with a lineweight that there isn't";
}

// Some programs leave it to the polyline to say what they are.
TEST_F(ExchangeFiles, VerticesNeedNotTellTheirKind)
{
    // Four corners at the heights 5 and 7. None has a group 70 to tell whether it is a corner of a
    // line, of a mesh or of a face.
    const std::string vertices = "0 VERTEX|8 0|10 1|20 1|30 5|0 VERTEX|8 0|10 9|20 1|30 7|"
                                 "0 VERTEX|8 0|10 1|20 5|30 5|0 VERTEX|8 0|10 9|20 5|30 7|";
    const auto polyline = [&](const std::string& flags, const std::string& faces) {
        return "0 POLYLINE|8 0|66 1|" + flags + vertices + faces + "0 SEQEND|";
    };
    // The same corners in three roles: a line in space, a mesh of 2 by 2, and four corners with
    // one face. The face is a fifth vertex, which names the corners by number, 1, 2, 4 and 3.
    std::ofstream(folder.path() + "/plain.dxf") << groups(
        "0 SECTION|2 ENTITIES|" + polyline("70 8|", "") + polyline("70 16|71 2|72 2|", "") +
        polyline("70 64|71 4|72 1|", "0 VERTEX|8 0|10 0|20 0|30 0|71 1|72 2|73 4|74 3|") + "0 ENDSEC|0 EOF");
    const auto drawing = read("plain.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    const auto entities = zr::entitiesOf(drawing->modelSpaceId());
    ASSERT_EQ(entities.length(), 3);
    for (const ZrDbObjectId id : entities) {
        ZrDbExtents box;
        ASSERT_EQ(ZrDbObjectPointer<ZrDbEntity>(id)->getGeomExtents(box), Zorv::eOk);
        // The vertex of the face lies at (0, 0, 0) but is no point of the object. Taken for a
        // corner, it would pull the box down to the origin.
        EXPECT_EQ(box.minPoint(), ZrGePoint3d(1, 1, 5));
        EXPECT_EQ(box.maxPoint(), ZrGePoint3d(9, 5, 7));
    }
}

// Arrows that were turned round, shadows, the coordinate system of a sheet.
TEST_F(ExchangeFiles, ChangedObjectsKeepWhatOnlyOthersUseOfThem)
{
    // Three things that mean nothing here: the turned arrows, a shadow with a reference to 1A, and
    // the system of the sheet. The coordinates already have the form in which they are written.
    const std::string arrows = "74 1|75 1|", shadows = "284 3|348 1A|", system = "13 5.0|23 6.0|33 0.0|";
    std::ofstream(folder.path() + "/theirs.dxf")
        << groups("0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 TABLES|"
                  "0 TABLE|2 BLOCK_RECORD|0 BLOCK_RECORD|5 1A|2 *Paper_Space|340 52|0 ENDTAB|0 ENDSEC|"
                  "0 SECTION|2 ENTITIES|0 LINE|100 XxDbEntity|8 0|" +
                  shadows +
                  "100 XxDbLine|10 0|20 0|11 9|21 0|"
                  "0 DIMENSION|100 XxDbEntity|8 0|100 XxDbDimension|10 0|20 5|11 5|21 5|70 33|71 1|" +
                  arrows +
                  "100 XxDbAlignedDimension|13 0|23 0|14 9|24 0|0 ENDSEC|0 SECTION|2 OBJECTS|"
                  "0 DICTIONARY|5 C|330 0|100 XxDictionary|3 XX_LAYOUT|350 50|"
                  "0 DICTIONARY|5 50|330 C|100 XxDictionary|3 One|350 52|"
                  "0 LAYOUT|5 52|330 50|100 XxDbPlotSettings|70 0|100 XxDbLayout|1 One|70 1|71 1|" +
                  system + "330 1A|0 ENDSEC|0 EOF");
    auto drawing = read("theirs.dxf");
    // The first round reads the text of the others, the second one what was written here. Both
    // times the objects are moved, so nothing goes back merely because it is unchanged.
    for (const bool isAgain : {false, true}) {
        SCOPED_TRACE(isAgain);
        ASSERT_TRUE(drawing) << lastStatus;
        const auto kept = std::move(throughFiles(*drawing).back());
        for (const ZrDbObjectId id : zr::entitiesOf(kept->modelSpaceId()))
            ZrDbObjectPointer<ZrDbEntity>(id, ZrDb::kForWrite)
                ->transformBy(ZrGeMatrix3d::translation({5, 0, 0}));
        ASSERT_EQ(zrdbWriteExchangeFile(kept.get(), pathOf("ours.dxf"), {.version = 29}), Zorv::eOk);
        const std::string written = pairsIn(folder.path() + "/ours.dxf");
        // The groups have to stand in front of the mark of the next class, where others look for
        // them. The 42 9.0 is the length measured between x 0 and x 9, which a move doesn't
        // change.
        for (const std::string& each : {arrows + "100 XxDbAlignedDimension|", std::string("|71 1|1 |42 9.0|"),
                                        shadows + "100 XxDbLine|", system})
            EXPECT_NE(written.find(each), written.npos) << each << "\n" << written;
        drawing = read("ours.dxf");
    }
}

// What this program has no use for, though others look for it.
TEST_F(ExchangeFiles, GiveOthersTheUsualGroupsOfEachObject)
{
    // Much is missing from this text on purpose: the page has no 281, the material no fields at
    // all and the dictionary with a default doesn't say which entry that is.
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1032|9 $HANDSEED|5 1000|0 ENDSEC|"
        "0 SECTION|2 ENTITIES|0 PDFUNDERLAY|5 20|100 XxDbEntity|8 0|100 XxDbUnderlayReference|340 F|10 0|20 "
        "0|30 0|41 1|42 1|280 7|0 ENDSEC|"
        "0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|3 XX_MATERIAL|350 10|3 XX_IMAGE_DICT|350 D|3 "
        "XX_PLOTSTYLENAME|350 "
        "A|"
        "0 XXDBDICTIONARYWDFLT|5 A|330 C|3 Normal|350 B|0 XXDBPLACEHOLDER|5 B|330 A|"
        "0 DICTIONARY|5 D|330 C|100 XxDictionary|3 photo|350 E|0 PDFDEFINITION|5 F|330 C|1 a.pdf|2 1|"
        "0 IMAGEDEF|5 E|330 D|100 XxDbRasterImageDef|90 0|1 a.png|10 100|20 80|11 0.01|21 0.01|280 1|281 0|"
        "0 DICTIONARY|5 10|330 C|100 XxDictionary|3 Oak|350 11|0 MATERIAL|5 11|330 10|0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus << " at " << report.place;
    // Moves the page, so that it is composed here and not returned as it came, in which case the
    // missing groups would go on missing.
    ZrDbObjectPointer<ZrDbEntity>(zr::entitiesOf(drawing->modelSpaceId())[0], ZrDb::kForWrite)
        ->transformBy(ZrGeMatrix3d::translation({5, 0, 0}));
    auto* const tag = new ZrDbAttributeDefinition;
    tag->setTag(L"PRICE");
    for (ZrDbEntity* const each :
         {static_cast<ZrDbEntity*>(tag), static_cast<ZrDbEntity*>(new ZrDbRotatedDimension)})
        ASSERT_EQ(zrdbPostToDb(each, drawing.get()), Zorv::eOk);
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.version = 33}), Zorv::eOk);
    const std::string written = pairsIn(folder.path() + "/ours.dxf");
    for (const char* const expected :
         {"|280 7|281 ", "|11 0.01|21 0.01|", "|1 Oak|2 |70 0|40 1.0|", "|70 0|71 1|72 0|",
          "100 XxDbDimension|280 0|", "100 XxDbDictionaryWithDefault|340 B|", "|370 -3|390 B|"})
        EXPECT_NE(written.find(expected), written.npos) << expected;
}

// Their pages have a contrast of 100 where ours have 50, and old programs can't leave the inside of a clip
// out.
TEST_F(ExchangeFiles, PagesAndCutPicturesLookTheSameToOthers)
{
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1018|9 $HANDSEED|5 1000|0 ENDSEC|"
        "0 SECTION|2 ENTITIES|0 PDFUNDERLAY|5 20|100 XxDbEntity|8 0|100 XxDbUnderlayReference|340 F|10 0|20 "
        "0|30 0|41 1|42 1|280 2|281 100|0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|"
        "0 PDFDEFINITION|5 F|330 C|1 a.pdf|2 1|0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus;
    {
        const ZrDbObjectPointer<ZrDbImage> page(zr::entitiesOf(drawing->modelSpaceId())[0], ZrDb::kForWrite);
        ASSERT_TRUE(page);
        // Their 100 for a page is 50 here, so numbers are halved on the way in and doubled on the
        // way out. The 40 that is set next is therefore written as 281 80.
        EXPECT_EQ(page->look().contrast, 50);
        page->setLook({.contrast = 40});
        page->transformBy(ZrGeMatrix3d::translation({5, 0, 0}));
    }
    auto photo = std::make_unique<ZrDbRasterImage>();
    // An inverted clip: what lies between these two corners is cut out, and the rest of the
    // picture is shown.
    photo->setClip({{{0.25, 0.25}, {0.75, 0.5}}, true});
    ASSERT_EQ(zrdbPostToDb(photo.get(), drawing.get()), Zorv::eOk);
    // The drawing has the picture after posting, so the pointer gives it up without deleting it
    // and closes it. Until the posting has succeeded, the picture would still be deleted with the
    // pointer.
    photo.release()->close();
    photo = std::make_unique<ZrDbRasterImage>();
    // A triangle whose first corner is repeated at the end.
    photo->setClip({{{0, 0}, {1, 0}, {0, 1}, {0, 0}}});
    ASSERT_EQ(zrdbPostToDb(photo.get(), drawing.get()), Zorv::eOk);
    photo.release()->close();
    ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.version = 25}, &report), Zorv::eOk);
    EXPECT_EQ(report.changed, 1) << "programs of that time know no pages";
    const std::string written = pairsIn(folder.path() + "/ours.dxf");
    EXPECT_NE(written.find("|281 80|"), written.npos);
    // The outline first goes once round the picture, with five points from -0.5 to 0.5 and back to
    // the start, and then crosses over to the hole. The file counts from the middle of the first
    // pixel, so the hole's corner 0.25 is written as 0.25 - 0.5 = -0.25.
    EXPECT_NE(written.find("|71 2|91 11|14 -0.5|24 0.5|14 0.5|24 0.5|14 0.5|24 -0.5|14 -0.5|24 -0.5|14 -0.5|"
                           "24 0.5|14 -0.25|"),
              written.npos)
        << "round the picture, and on to the hole";
    const auto again = read("ours.dxf");
    ASSERT_TRUE(again) << lastStatus;
    const ZrDbObjectPointer<ZrDbImage> page(zr::entitiesOf(again->modelSpaceId())[0]);
    EXPECT_TRUE(page && page->look().contrast == 40);
    const ZrDbObjectPointer<ZrDbImage> back(zr::entitiesOf(again->modelSpaceId())[1]);
    // The detour round the picture has to be recognized on reading: the clip is inverted again and
    // has the hole alone as its corners. There are four now where two had been given for the same
    // rectangle.
    EXPECT_TRUE(back && back->clip().isInverted && back->clip().corners.size() == 4);
    const ZrDbObjectPointer<ZrDbImage> triangle(zr::entitiesOf(again->modelSpaceId())[2]);
    EXPECT_TRUE(triangle && triangle->clip().corners.size() == 4) << "list programs draw along its corners";
}

// They have no class for them.
TEST_F(ExchangeFiles, OldProgramsSeePicturesOfNotesWithLeaders)
{
    // The old release is asked for the sake of the note, but the names of the classes in the file
    // depend on whom the drawing came from. They begin with XyDb here.
    comesFromOthers();
    post(noteWithLeader());
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("old.dxf"), {.version = 25}), Zorv::eOk);
    const std::string old = pairsIn(folder.path() + "/old.dxf");
    EXPECT_EQ(old.find("0 MULTILEADER|"), old.npos);
    // The picture is placed at the origin, so what it contains has the coordinates of the drawing
    // itself.
    EXPECT_NE(old.find("100 XyDbBlockReference|2 *DZ1|10 0.0|"), old.npos);
    const auto again = read("old.dxf");
    ASSERT_TRUE(again) << lastStatus;
    const ZrDbObjectPointer<ZrDbMLeader> note(zr::entitiesOf(again->modelSpaceId())[0]);
    // The reader here recognizes the note behind the picture and gives back its one leader.
    EXPECT_TRUE(note && note->leaders().size() == 1) << "here it is still one";
}

TEST_F(ExchangeFiles, BinaryOnesOfOldReleasesHaveTheLettersOfTheirCodePage)
{
    // One letter that the code page has and one that it lacks.
    post(new ZrDbText({}, L"T\u00FCr \u03A9", {}, 2));
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("old.dxf"), {.binary = true, .version = 23}),
              Zorv::eOk);
    std::ifstream file(folder.path() + "/old.dxf", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    // The first is a single byte, FC, and the other is spelled out as \U+ with its number. In a
    // newer file both would be more than one byte or none of these.
    EXPECT_NE(bytes.find("T\xFCr \\U+03A9"), std::string::npos);
    const auto again = read("old.dxf");
    ASSERT_TRUE(again) << lastStatus;
    const ZrDbObjectPointer<ZrDbText> text(zr::entitiesOf(again->modelSpaceId())[0]);
    // Both spellings have to become the same letters again on reading.
    EXPECT_TRUE(text && text->textString() == ZrString(L"T\u00FCr \u03A9"));
}

// Old programs refuse a file with a group that came later. This one finds it again behind the object.
TEST_F(ExchangeFiles, OlderReleasesHaveNothingThatCameLater)
{
    comesFromOthers();
    auto* const line = new ZrDbLine({}, {3, 4, 0});
    // A color of three parts, for which the older release has no group. It gets the nearest index
    // instead, 32 in group 62.
    line->setColor(ZrCmColor(ZrCmEntityColor(200, 100, 30)));
    line->setTransparency(ZrCmTransparency(std::uint8_t{127}));
    post(line);
    const auto written = [&](int version) {
        EXPECT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf"), {.version = version}, &report),
                  Zorv::eOk);
        return pairsIn(folder.path() + "/ours.dxf");
    };
    // Both are written under the same name, in this order. The file that is read below is thus the
    // later one.
    const std::string old = written(23), later = written(25);
    // The color's group 420 stands behind the object now, as data under a name of this program
    // that an old reader skips: first the number of the group, then its content.
    EXPECT_NE(
        old.find("|62 32|100 XyDbLine|10 0.0|20 0.0|30 0.0|11 3.0|21 4.0|31 0.0|1001 ZORV_GROUPS|1070 420|"),
        old.npos)
        << old;
    EXPECT_EQ(old.find("|420 "), old.npos);
    EXPECT_EQ(old.find("|281 0|0 BLOCK_RECORD"), old.npos);
    // The number holds the three parts: 200 * 65536 + 100 * 256 + 30 = 13132830.
    EXPECT_NE(later.find("|420 13132830|440 "), later.npos);
    const auto again = read("ours.dxf");
    const ZrDbObjectPointer<ZrDbLine> same(zr::entitiesOf(again->modelSpaceId())[0]);
    ASSERT_TRUE(same);
    EXPECT_EQ(same->color(), ZrCmColor(ZrCmEntityColor(200, 100, 30)));
    EXPECT_FALSE(same->transparency().isOpaque());
}

// They tell angles as one sees them from the centre, and the points that a spline runs through, if only their
// number.
TEST_F(ExchangeFiles, HatchesOfOthersMeetTheirEdges)
{
    // A quarter of this ellipse has the half axes 10 and 5. Seen from the centre at 45 degrees x
    // equals y, and x * x / 100 + x * x / 25 = 1 gives x = 4.472, the root of 20. The line that
    // follows begins there. Taken as a parameter, the same 45 would end the arc at (7.07, 3.54)
    // and leave a gap.
    const std::string ellipse = "72 3|10 0.0|20 0.0|11 10.0|21 0.0|40 0.5|50 0.0|51 45.0|73 1|",
                      spline = "72 4|94 2|73 0|74 0|95 6|96 3|40 0.0|40 0.0|40 0.0|40 1.0|40 1.0|40 1.0|"
                               "10 0.0|20 0.0|10 5.0|20 -8.0|10 10.0|20 0.0|";
    std::ofstream(folder.path() + "/theirs.dxf")
        << groups("0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 ENTITIES|"
                  "0 HATCH|8 0|10 0|20 0|30 0|2 SOLID|70 1|71 0|91 1|92 1|93 3|" +
                  ellipse + "72 1|10 4.47213595499958|20 4.47213595499958|11 0|21 0|" + spline +
                  "97 0|97 0|75 0|76 1|98 0|0 ENDSEC|0 EOF");
    std::unique_ptr<ZrDbDatabase> drawing = read("theirs.dxf");
    for (const int version : {29, 23}) {
        ASSERT_TRUE(drawing);
        ZrDbObjectPointer<ZrDbHatch> hatch(zr::entitiesOf(drawing->modelSpaceId())[0]);
        ASSERT_TRUE(hatch && hatch->numLoops() == 1);
        EXPECT_TRUE(
            hatch->impHatch()->loops[0].curves[0]->endPoint().isEqualTo({std::sqrt(20), std::sqrt(20)}));
        ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.version = version}), Zorv::eOk);
        const std::string written = pairsIn(folder.path() + "/ours.dxf");
        // The newer release has both groups, the older one only the loop's. So the double one
        // appears for version 29 and may not for 23.
        EXPECT_EQ(written.find(spline + "97 0|97 0|") != written.npos, version == 29) << written;
        EXPECT_NE(written.find(spline + "97 0|"), written.npos);
        // The hatch belongs to the drawing that the next line replaces, so its pointer has to let
        // go before.
        hatch.close();
        drawing = read("ours.dxf");
    }
}

// As another program saves it that has never heard of this one.
static void forgetWhoWrote(const std::string& path)
{
    std::ifstream file(path);
    std::string all, code, value;
    // Goes through the pairs and drops the remarks with the code 999 and whatever lies between
    // "{ZORV_OBJECT" and the next "}". The flag is cleared after the pair has been looked at, so
    // that the closing brace goes as well; left behind, it would close a group that was never
    // opened.
    for (bool isOwn = false; std::getline(file, code) && std::getline(file, value);) {
        isOwn |= value == "{ZORV_OBJECT";
        if (code != "999" && !isOwn)
            all += code + "\n" + value + "\n";
        isOwn &= value != "}";
    }
    // The same path is opened for writing next, which empties it. All has been read into memory by
    // then.
    file.close();
    std::ofstream(path) << all;
}

TEST_F(ExchangeFiles, TablesStaySeenWhenOthersHaveSavedThem)
{
    comesFromOthers();
    auto* const list = new ZrDbTable;
    list->setSize(1, 1);
    list->setTextString({0, 0}, L"Doors");
    post(list);
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf")), Zorv::eOk);
    // Takes away by what this program would know its own table again. What remains is what another
    // program has understood and saved.
    forgetWhoWrote(folder.path() + "/ours.dxf");
    // The first round reads the file of the other program, the second what was made of that here.
    // The table must not vanish in either.
    for (int i = 0; i < 2; ++i) {
        const auto drawing = read("ours.dxf");
        ASSERT_TRUE(drawing);
        const ZrDbObjectPointer<ZrDbBlockReference> shown(zr::entitiesOf(drawing->modelSpaceId())[0]);
        ASSERT_TRUE(shown);
        // A reference alone shows nothing; the block it refers to has to have its lines and
        // letters, too.
        EXPECT_FALSE(zr::entitiesOf(shown->blockTableRecord()).isEmpty());
        ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
    }
}

TEST_F(ExchangeFiles, SayWhereOthersDimensionsAreTiedNow)
{
    const auto tiesAt = [](const std::string& x) {
        return "100 XxDbDimAssoc|330 41|90 1|70 0|71 0|1 XxDbOsnapPointRef|72 13|331 40|73 2|91 0|40 "
               "0.5|10 " +
               x + "|20 0.5|30 0.5|75 0|";
    };
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1027|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 ENTITIES|"
        "0 LINE|5 40|8 0|10 0.5|20 0.5|30 0.5|11 9.5|21 0.5|31 0.5|"
        "0 DIMENSION|5 41|102 {XX_XDICTIONARY|360 43|102 }|8 0|70 1|10 0|20 3|30 0.5|13 0.5|23 0.5|33 0.5|"
        "14 9.5|24 0.5|34 0.5|0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|"
        "0 DICTIONARY|5 43|330 41|100 XxDictionary|3 XX_DIMASSOC|360 42|0 DIMASSOC|5 42|330 43|" +
        tiesAt("0.5") + "0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing) << lastStatus << " at " << report.place;
    // The first round writes the drawing untouched and expects the place of the file. Then line
    // and dimension move by 1 together, and the second round expects 1.5. The other coordinates
    // are still 0.5.
    for (const char* const place : {"0.5", "1.5"}) {
        ASSERT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
        EXPECT_NE(pairsIn(folder.path() + "/ours.dxf").find(tiesAt(place)), std::string::npos) << place;
        for (const ZrDbObjectId id : zr::entitiesOf(drawing->modelSpaceId()))
            ZrDbObjectPointer<ZrDbEntity>(id, ZrDb::kForWrite)
                ->transformBy(ZrGeMatrix3d::translation({1, 0, 0}));
    }
}

// Their line begins nearer than the centre: it has a jog, which ours lack.
TEST_F(ExchangeFiles, JoggedRadiiOfOthersTellTheWholeRadius)
{
    // The centre is (0.5, 0.5) and the point on the circle (0.5, 90.5), so the radius is 90. The
    // line starts at (0.5, 60.5) and has its jog at (0.5, 70.5). The text is expected back whole,
    // also the owner 1001, which the file names but doesn't define.
    const std::string jogged = "0 LARGE_RADIAL_DIMENSION|5 41|330 1001|100 XxDbEntity|8 0|100 "
                               "XxDbDimension|10 0.5|20 0.5|30 0.0|70 41|"
                               "3 Standard|100 XxDbRadialDimensionLarge|13 0.5|23 90.5|33 0.0|14 0.5|24 "
                               "60.5|34 0.0|15 0.5|25 70.5|35 0.0|";
    const std::string tie = "0 DIMASSOC|5 61|330 60|";
    std::ofstream(folder.path() + "/theirs.dxf")
        << groups("0 SECTION|2 HEADER|9 $XXVER|1 XX1027|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 ENTITIES|" +
                  jogged + "0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|330 0|100 XxDbDictionary|" +
                  "0 DICTIONARY|5 60|330 41|100 XxDbDictionary|3 XX_DIMASSOC|360 61|" + tie +
                  "100 XxDbDimAssoc|330 41|90 1|70 0|71 0|0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing);
    const auto written = [&] {
        EXPECT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf")), Zorv::eOk);
        return pairsIn(folder.path() + "/ours.dxf");
    };
    const std::string whole = "|1070 144|1040 3.0|";
    EXPECT_NE(written().find(jogged), std::string::npos) << written();
    // As long as the dimension goes back in its own class, nothing needs to be said about its
    // measure. The addition would make others count wrongly.
    EXPECT_EQ(written().find(whole), std::string::npos) << "they count from the centre";
    EXPECT_NE(written().find(tie), std::string::npos);
    const ZrDbObjectPointer<ZrDbRadialDimension> radius(zr::entitiesOf(drawing->modelSpaceId())[0],
                                                        ZrDb::kForWrite);
    ASSERT_TRUE(radius);
    EXPECT_EQ(radius->transformBy(ZrGeMatrix3d::scaling(2, ZrGePoint3d())), Zorv::eOk);
    // Twice the radius of 90, and not the length of the shortened line.
    EXPECT_EQ(radius->shownText(), L"R180.0000");
    // After the change it is written in another form, which needs the addition.
    EXPECT_NE(written().find(whole), std::string::npos);
    EXPECT_EQ(written().find(tie), std::string::npos) << "it would lead the line to the centre";
}

// Strict readers look for the fields of each class behind its own mark.
TEST_F(ExchangeFiles, NameTheClassesThatOthersExpect)
{
    comesFromOthers();
    post(new ZrDbArc({1, 2, 0}, 3, 0, std::numbers::pi / 2));
    post(new ZrDbSolid({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}));
    post(new ZrDbText({5, 6, 0}, L"A", {}, 2));
    ASSERT_EQ(zrdbWriteExchangeFile(&database, pathOf("ours.dxf")), Zorv::eOk);
    const std::string pairs = pairsIn(folder.path() + "/ours.dxf");
    // An arc has two marks: centre and radius stand behind the one of the circle, the angles
    // behind its own. A solid uses the name of the trace, and a text repeats its mark in front of
    // group 73.
    for (const char* const expected : {"100 XyDbCircle|10 1.0|20 2.0|30 0.0|40 3.0|100 XyDbArc|50 0.0|",
                                       "100 XyDbTrace|10 0.0|", "100 XyDbText|73 0|"})
        EXPECT_NE(pairs.find(expected), pairs.npos) << expected;
}

// There each column is a text of its own.
TEST_F(ExchangeFiles, ColumnsOfOlderReleasesStayApart)
{
    // Numbers and values take turns here: 76 is followed by 2 columns, 48 by their width of 30.5
    // and 49 by the gap of 5.5. So a second column begins 30.5 + 5.5 = 36 to the right of the
    // first. The text breaks off before the handle of the next column's text.
    const std::string data =
        "1001 XX|1000 XX_MTEXT_COLUMN_INFO_BEGIN|1070 75|1070 1|1070 79|1070 0|1070 76|1070 2|"
        "1070 78|1070 0|1070 48|1040 30.5|1070 49|1040 5.5|1000 XX_MTEXT_COLUMN_INFO_END|"
        "1000 XX_MTEXT_COLUMNS_BEGIN|1070 47|1070 2|1005 ";
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 ENTITIES|"
        "0 MTEXT|5 30|8 0|10 0|20 9|40 1|41 30.5|71 1|1 {\\C1;first} and |" +
        data +
        "31|1000 XX_MTEXT_COLUMNS_END|1000 more|0 MTEXT|5 31|8 0|10 36|20 9|40 1|41 30.5|71 1|1 last|"
        "0 ENDSEC|0 EOF");
    const auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing);
    const ZrDbObjectId id = zrdbSpaceOf(drawing->modelSpaceId())->first();
    const auto textsAt = [&](int version) {
        EXPECT_EQ(zrdbWriteExchangeFile(drawing.get(), pathOf("ours.dxf"), {.version = version}), Zorv::eOk);
        const std::string all = pairsIn(folder.path() + "/ours.dxf");
        std::vector<std::string> texts;
        // Takes the x and the letters of each paragraph in the file. Each search begins at the
        // paragraph found last, and adding 1 to the place keeps that one from being found again.
        for (std::size_t at = 0; (at = all.find("0 MTEXT|", at)) != all.npos; ++at) {
            const std::size_t place = all.find("|10 ", at) + 4, text = all.find("|1 ", at) + 3;
            texts.push_back(all.substr(place, all.find('|', place) - place) + " " +
                            all.substr(text, all.find('|', text) - text));
        }
        // The description of the columns belongs to files with separate texts. Where the paragraph
        // is written in one piece, it may not be there; the foreign data "more" is kept in both.
        EXPECT_EQ(all.find(data.substr(0, data.find("1040"))) != all.npos, texts.size() > 1);
        EXPECT_NE(all.find("|1000 more|"), all.npos);
        return texts;
    };
    EXPECT_EQ(textsAt(29), (std::vector<std::string>{"0.0 {\\C1;first} and ", "36.0 last"}));
    // Read before the next line writes another release under the same name. The two texts have to
    // become one paragraph with two columns again.
    const auto again = read("ours.dxf");
    EXPECT_EQ(ZrDbMText::cast(zrdbSpaceOf(again->modelSpaceId())->first()->object)->columns().count, 2);
    EXPECT_EQ(textsAt(33), (std::vector<std::string>{"0.0 {\\C1;first} and last"}));
    // Changes the size of the letters first and then everything about the paragraph's own corner.
    // With both factors the letters can grow while the columns keep their width.
    const auto enlarge = [&](double letters, double all) {
        const ZrDbObjectPointer<ZrDbMText> text(id, ZrDb::kForWrite);
        text->setTextHeight(text->textHeight() * letters);
        text->transformBy(ZrGeMatrix3d::scaling(all, text->location()));
    };
    enlarge(1, 2);
    EXPECT_EQ(textsAt(29)[0], "0.0 {\\C1;first} and ") << "all has grown";
    // Undoes the doubling and leaves letters of 1.5 times their size in columns of the old width.
    // The division that came with the file isn't true for them, so the text is laid out anew.
    enlarge(1.5, 0.5);
    EXPECT_EQ(textsAt(29)[0], "0.0 {\\C1;first} and last") << "as its larger letters lie now";
    enlarge(1 / 1.5, 1);
    {
        const ZrDbObjectPointer<ZrDbMText> text(id, ZrDb::kForWrite);
        text->setLocation({10, 9, 0});
        // The column break is explicit now, and the color's braces go across it. Each part has to
        // close and open them again, or the second column would lose its color.
        text->setContents(L"{\\C1;one \\Ntwo}");
    }
    // The second column is 36 to the right of the new place, at 46.
    EXPECT_EQ(textsAt(29), (std::vector<std::string>{"10.0 {\\C1;one \\N}", "46.0 {\\C1;two}"}));
    ZrDbObjectPointer<ZrDbMText>(id, ZrDb::kForWrite)->setAttachment(ZrDbMText::kTopCenter);
    // Now the place is the middle of the whole: 30.5 + 5.5 + 30.5 = 66.5 wide. The left edge is 10
    // - 33.25 = -23.25, and the middle of the first column -23.25 + 15.25 = -8. The second one is
    // again 36 further, at 28.
    EXPECT_EQ(textsAt(29), (std::vector<std::string>{"-8.0 {\\C1;one \\N}", "28.0 {\\C1;two}"}));
    const auto centred = read("ours.dxf");
    ASSERT_TRUE(centred);
    // Reading has to reverse that, from the middle of the first column to the middle of the whole.
    // Otherwise the paragraph would wander with each exchange.
    EXPECT_EQ(ZrDbMText::cast(zrdbSpaceOf(centred->modelSpaceId())->first()->object)->location(),
              ZrGePoint3d(10, 9, 0));
}

// Sheet numbers and areas follow at the partner's again, but not over what somebody has written since.
TEST_F(ExchangeFiles, TakeBackTheFieldsOfTextsThatNobodyHasChanged)
{
    const auto dictionary = [](const char* handle, const char* owner, const char* key, const char* entry) {
        return std::string("0 DICTIONARY|5 ") + handle + "|330 " + owner + "|100 XxDictionary|3 " + key +
               "|360 " + entry + "|";
    };
    const auto text = [](const char* handle, const char* attached, const char* shown) {
        return std::string("0 TEXT|5 ") + handle + "|102 {XX_XDICTIONARY|360 " + attached +
               "|102 }|8 0|10 0|20 0|40 1|1 " + shown + "|";
    };
    // Each text leads through two dictionaries to a field that consists of one inner field: 52 and
    // 53 for the sheet's number, 62 and 63 for the area of the circle 30. The list 70 names all
    // four. The area shown is 3.14, which fits the radius 1.
    std::ofstream(folder.path() + "/theirs.dxf") << groups(
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1024|9 $HANDSEED|5 1000|0 ENDSEC|0 SECTION|2 ENTITIES|"
        "0 CIRCLE|5 30|8 0|10 0|20 0|40 1|" +
        text("40", "50", "A-101") + text("41", "60", "3.14") +
        "0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|3 XX_FIELDLIST|350 70|" +
        dictionary("50", "40", "XX_FIELD", "51") + dictionary("51", "50", "TEXT", "52") +
        dictionary("60", "41", "XX_FIELD", "61") + dictionary("61", "60", "TEXT", "62") +
        "0 FIELD|5 52|330 51|100 XxDbField|1 _text|2 %<\\_FldIdx 0>%|90 1|360 53|97 0|93 0|"
        "0 FIELD|5 53|330 52|100 XxDbField|1 XxSm|2 \\XxSm SheetNumber|90 0|97 0|93 0|"
        "0 FIELD|5 62|330 61|100 XxDbField|1 _text|2 %<\\_FldIdx 0>%|90 1|360 63|97 0|93 0|"
        "0 FIELD|5 63|330 62|100 XxDbField|1 XxObjProp|2 \\XxObjProp Object(%<\\_ObjIdx 0>%).Area \\f "
        "\"%lu2%pr2\"|90 0|97 1|331 30|93 0|"
        "0 FIELDLIST|5 70|330 C|100 XxIdSet|90 4|330 52|330 53|330 62|330 63|100 XxFieldList|"
        "0 ENDSEC|0 EOF");
    auto drawing = read("theirs.dxf");
    ASSERT_TRUE(drawing);
    const auto written = [&] {
        EXPECT_EQ(zrdbWriteExchangeFile(throughFiles(*drawing).back().get(), pathOf("ours.dxf")), Zorv::eOk);
        std::ifstream file(folder.path() + "/ours.dxf");
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const std::string all = "XxIdSet\n 90\n4\n330\n52\n330\n53\n330\n62\n330\n63\n100\n";
    EXPECT_NE(written().find(all), std::string::npos);
    drawing = read("ours.dxf"); // the next day
    // The second argument is there for its type alone, as the compiler takes T from it; its value
    // isn't used. The drawing is taken by reference, so the handles are looked up in the one that
    // was read last.
    const auto open = [&]<class T>(std::uint64_t handle, T*) {
        return ZrDbObjectPointer<T>(drawing->imp()->find(handle), ZrDb::kForWrite);
    };
    open(0x30, static_cast<ZrDbCircle*>(nullptr))->setRadius(2);
    // The field doesn't follow the circle at once. It is evaluated here on demand, after the
    // radius has changed.
    zrdbEvaluateFields(drawing.get(), FieldContext::Demand);
    const std::string followed = written();
    // The area for the radius 2 is 3.14159 * 4 = 12.566, and the field's format asks for two
    // decimals.
    EXPECT_NE(followed.find("\n12.57\n"), std::string::npos) << "it follows here, too";
    EXPECT_NE(followed.find(all), std::string::npos);
    // The fields go back in the form of the others and not once more in the one of this program.
    EXPECT_EQ(followed.find("DBFIELD"), std::string::npos) << "one of both is enough";
    open(0x40, static_cast<ZrDbText*>(nullptr))->setTextString(L"A-102");
    const std::string changed = written();
    // The text was written over by hand, so its fields 52 and 53 are gone, and the list counts two
    // instead of four. The other text has changed too, but through its own field, and keeps it.
    EXPECT_NE(changed.find("XxIdSet\n 90\n2\n330\n62\n330\n63\n100\n"), std::string::npos);
    EXPECT_EQ(changed.find("SheetNumber"), std::string::npos);
}
