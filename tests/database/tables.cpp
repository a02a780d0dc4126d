// Tables: what their cells show, and how they follow changes.
#include "database/ZrDbTable.h"

#include <fstream>
#include <limits>

#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbField.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "support/temporary_folder.h"
#include "through_files.h"

// Builds tables that belong to the test and not to a database, and reads their cells as they show.
// What was typed, such as a formula, is asked for separately by the tests.
class Tables : public Drawing
{
protected:
    static std::unique_ptr<ZrDbTable> table(int rows, int columns)
    {
        auto made = std::make_unique<ZrDbTable>();
        EXPECT_EQ(made->setSize(rows, columns), Zorv::eOk);
        return made;
    }
    static std::string shown(const ZrDbTable& table, int row, int column)
    {
        return zr::toUtf8(table.textString({row, column}));
    }
};

TEST_F(Tables, WorkOutFormulas)
{
    const std::unique_ptr<ZrDbTable> sums = table(6, 3);
    // These become A1 to A5: two numbers, a 4 with an underline code, a word and an empty cell.
    // Cells are given as row and column from 0, so {0, 1}, where the formulas go, is B1.
    const ZrString given[] = {L"1", L"2.5", L"{\\L4}", L"wood", L""};
    for (int row = 0; row < 5; ++row)
        sums->setTextString({row, 0}, given[row]);
    // Powers bind before the sign, so (1 + 2.5) * -4 is -14. Ranges may run backwards: (4 + 2.5 +
    // 1 + 0.5) / 4 = 2. Sums and counts pass over the word and the empty cell, but a direct
    // reference to the word fails. FLOOR goes down below zero too and 2.5 is rounded up, so the
    // last one is 2 - 1 + 3 = 4.
    const struct {
        const wchar_t* typed;
        const char* shown;
    } cases[] = {
        {L"=A1+A2*2", "6.0000"},
        {L"=(a1+A2)*-2^2", "-14.0000"},
        {L"=SUM(A1:A5)", "7.5000"},
        {L"=Average(A3:A1, 0.5)", "2.0000"},
        {L"=COUNT(A1:A5)", "3.0000"},
        {L"=A5+1", "1.0000"}, // empty
        {L"=A4+1", "####"},   // no number
        {L"=A7", "####"},     // below the table
        {L"=SUM(A1:ZZ9999)", "####"},
        {L"=1/0", "####"},
        {L"=SUM(A1", "####"},
        {L"=B1", "####"}, // itself
        {L"=", "="},
        {L"=SUM(A1,0.5,2)", "3.5000"},
        {L"=CEIL(12.2)", "13.0000"}, // lorries
        {L"=FLOOR(A2*4/3)+2*ceil(A2)", "9.0000"},
        {L"=SQRT(A3)+FLOOR(-0.5)+ROUND(A2)", "4.0000"},
    };
    for (const auto& [typed, expected] : cases) {
        sums->setTextString({0, 1}, typed);
        EXPECT_EQ(shown(*sums, 0, 1), expected) << zr::toUtf8(typed);
        // The result must not take the place of the formula, which is still needed to follow later
        // changes.
        EXPECT_EQ(zr::toUtf8(sums->typedText({0, 1})), zr::toUtf8(typed));
    }

    // A cell counts if it holds a number and nothing else, with a decimal point or comma. Some may be both.
    sums->setTextString({0, 1}, L"=SUM(A1:A2)");
    // The sums include the 2.5 of A2, so a cell that doesn't count shows as 2.5000. 1,250 may be
    // 1250 or 1.25, and the sum fails rather than guess, while 0,125 can't be thousands. The field
    // at the end adds its full value, 1.576 + 2.5 = 4.076, and not the rounded one it shows.
    for (const auto& [typed, expected] : {std::pair(L"6,5", "9.0000"),
                                          {L"-1.25e1", "-10.0000"},
                                          {L"1.234,5", "1237.0000"},
                                          {L"1,234.5", "1237.0000"},
                                          {L"1,234,567", "1234569.5000"},
                                          {L"1,250", "####"},
                                          {L"1.250", "3.7500"},
                                          {L"0,125", "2.6250"},
                                          {L"1,2,3", "2.5000"},
                                          {L"5 lamps", "2.5000"},
                                          {L"101 102", "2.5000"},
                                          {L"3'-6\"", "2.5000"},
                                          {L"%<\\ZrExpr 1.576 \\f \"%lu2%pr1%ps[, m]\">%", "4.0760"}}) {
        sums->setTextString({0, 0}, typed);
        EXPECT_EQ(shown(*sums, 0, 1), expected) << zr::toUtf8(typed);
    }
    // The steps below need a plain 1 in A1 again.
    sums->setTextString({0, 0}, L"1");

    // The length of a pipe that is gone.
    sums->setTextString({5, 0}, L"%<\\ZrObjProp Object(%<\\_ObjId 0>%).Length>%");
    sums->setTextString({0, 1}, L"=SUM(A1:A6)");
    // A value that can't be found spoils the sum, as leaving it out in silence would give a wrong
    // total. Counting just skips it and finds the three numbers in A1 to A3.
    EXPECT_EQ(shown(*sums, 0, 1), "####");
    sums->setTextString({0, 1}, L"=COUNT(A1:A6)");
    EXPECT_EQ(shown(*sums, 0, 1), "3.0000") << "it isn't there to be counted";

    // They follow one another, with all decimals, until they go round in a circle.
    sums->setTextString({0, 1}, L"=B2*3");
    sums->setTextString({1, 1}, L"=C1/3");
    sums->setTextString({0, 2}, L"=A1");
    // B1 takes B2, which takes C1, which takes A1. Rounding the third to 0.3333 on the way would
    // end in 0.9999.
    EXPECT_EQ(shown(*sums, 0, 1), "1.0000");
    // Now C1 needs B1 and B2, which need C1. All three cells of the circle show the error, not
    // just the one that closed it.
    sums->setTextString({0, 2}, L"=SUM(B1:B2)");
    for (const ZrCell cell : {ZrCell{0, 1}, {1, 1}, {0, 2}})
        EXPECT_EQ(shown(*sums, cell.row, cell.column), "####");
    sums->setTextString({0, 2}, L"6");
    // Breaking the circle brings the others back: 6 / 3 * 3.
    EXPECT_EQ(shown(*sums, 0, 1), "6.0000");
}

TEST_F(Tables, DontSumWhatLiesUnderMergedCells)
{
    const std::unique_ptr<ZrDbTable> list = table(2, 2);
    for (const ZrCell cell : {ZrCell{0, 0}, {0, 1}})
        list->setTextString(cell, L"5");
    // Both cells got their 5 before they were merged, so the covered one would make the sum 10 if
    // it were still counted.
    list->mergeCells({{0, 0}, {0, 1}});
    list->setTextString({1, 0}, L"=SUM(A1:B1)");
    EXPECT_EQ(shown(*list, 1, 0), "5.0000");
}

TEST_F(Tables, KeepTheirFontWhenNewTextsGetAnother)
{
    ZrDbObjectId id;
    ASSERT_EQ(zrdbPostToDb(table(1, 1).release(), &database, true, &id), Zorv::eOk);
    // Opens the table anew at every call, so the answer comes from what the table gives after the
    // change and not from a pointer kept from before.
    const auto styleOfCell = [&] {
        return ZrDbObjectPointer<ZrDbTable>(id)->paragraphsOf({0, 0})->textStyle();
    };
    const ZrDbObjectId before = styleOfCell();
    auto* const record = new ZrDbTextStyleTableRecord;
    record->setName(L"Other");
    ZrDbTextStyleTable* styles = nullptr;
    ASSERT_EQ(database.getSymbolTable(styles, ZrDb::kForWrite), Zorv::eOk);
    EXPECT_EQ(styles->add(record), Zorv::eOk);
    record->close();
    styles->close();
    // Makes the new style the one for new texts. The cell has to keep the style it had until now.
    database.imp()->header().setTextstyle(record->objectId());
    EXPECT_EQ(styleOfCell(), before);
}

TEST_F(Tables, LongChainsAndDeepBracketsEnd)
{
    constexpr int rows = 20000;
    const std::unique_ptr<ZrDbTable> chain = table(rows, 1);
    chain->setTextString({rows - 1, 0}, L"1");
    for (int row = rows - 2; row > rows - 40; --row)
        chain->setTextString({row, 0}, ZrString::format(L"=A%d+1", row + 2));
    EXPECT_EQ(shown(*chain, rows - 39, 0), "39.0000");
    // None of the brackets is closed. The reader has to give up with an error at some depth
    // instead of using up the stack.
    chain->setTextString({0, 0}, L"=" + ZrString(100000, L'(') + L"1");
    EXPECT_EQ(shown(*chain, 0, 0), "####");
}

TEST_F(Tables, RefuseWhatCannotBe)
{
    const std::unique_ptr<ZrDbTable> small = table(3, 3);
    EXPECT_NE(small->setSize(0, 3), Zorv::eOk);
    // The number of cells would not fit into an int.
    EXPECT_NE(small->setSize(std::numeric_limits<int>::max(), 2), Zorv::eOk);
    // Rows are numbered 0 to 2 here, so 3 is just past the end. A column without any width is
    // refused as well.
    EXPECT_NE(small->setRowHeight(3, 1), Zorv::eOk);
    EXPECT_NE(small->setColumnWidth(0, 0), Zorv::eOk);
    EXPECT_NE(small->mergeCells({{0, 0}, {0, 3}}), Zorv::eOk);
    EXPECT_EQ(small->mergeCells({{0, 0}, {1, 1}}), Zorv::eOk);
    EXPECT_NE(small->mergeCells({{1, 1}, {2, 2}}), Zorv::eOk); // in another one
    EXPECT_NE(small->setTextString({-1, 0}, L"x"), Zorv::eOk);
    // Reading outside of the table gives an empty text, unlike writing there, which is an error.
    EXPECT_EQ(shown(*small, 7, 7), "");
    // A merged range that reaches beyond the new size has to go with the cells it covered.
    EXPECT_EQ(small->setSize(1, 1), Zorv::eOk); // no room for the merged ones
    EXPECT_TRUE(small->mergedCells().empty());
}

TEST_F(Tables, ExplodeIntoWhatTheyShow)
{
    const std::unique_ptr<ZrDbTable> shownTable = table(3, 2);
    shownTable->mergeCells({{0, 0}, {0, 1}});
    shownTable->setTextString({0, 0}, L"Title");
    shownTable->setTextString({2, 1}, L"low");
    shownTable->setTextString({1, 0}, L"up");
    shownTable->setQuarterTurns({1, 0}, 1);
    ZrArray<void*> pieces;
    ASSERT_EQ(shownTable->explode(pieces), Zorv::eOk);
    double length = 0;
    std::vector<double> middles, turned; // of texts
    for (void* const each : pieces) {
        // Every piece belongs to the caller and is freed at the end of its turn.
        const std::unique_ptr<ZrDbEntity> piece(static_cast<ZrDbEntity*>(each));
        if (const auto* const line = ZrDbLine::cast(piece.get()))
            length += line->startPoint().distanceTo(line->endPoint());
        if (const auto* const text = ZrDbMText::cast(piece.get()))
            (text->direction() == ZrGeVector3d::kYAxis ? turned : middles).push_back(text->location().x);
    }
    // The columns are 1 wide. The title has its middle at 1, that of both columns together, and
    // the text in the second column has it at 1.5.
    EXPECT_EQ(middles, (std::vector<double>{1, 1.5})); // of both columns, of the second
    EXPECT_EQ(turned.size(), 1u);
    // Four lines across of length 2, both sides of length 3, and the line between the columns,
    // which is 2 long.
    EXPECT_NEAR(length, 4 * 2 + 3 + 2 + 3, 1e-9); // the line between the columns ends at the title
}

TEST_F(Tables, NeighboursShareTheWiderLine)
{
    const std::unique_ptr<ZrDbTable> ruled = table(2, 1);
    // Sets the weight of one side of a cell and leaves the rest of its look unset.
    const auto setRule = [&](int row, TableRowLook::Rule rule, short weight) {
        TableCellLook look;
        look.rules[rule] = TableRule{.weight = weight};
        ruled->setCellLook({row, 0}, look);
    };
    // The bottom of the first row and the top of the second are the same line. The heavier weight
    // has to win whichever of the two cells has it.
    for (const auto& [above, below] : {std::pair<short, short>(13, 50), {50, 13}}) {
        setRule(0, TableRowLook::Bottom, above);
        setRule(1, TableRowLook::Top, below);
        ZrArray<void*> pieces;
        ASSERT_EQ(ruled->explode(pieces), Zorv::eOk);
        std::vector<int> weights; // that are not those of the table
        for (void* const each : pieces) {
            const std::unique_ptr<ZrDbEntity> piece(static_cast<ZrDbEntity*>(each));
            if (piece->lineWeight() > 0)
                weights.push_back(piece->lineWeight());
        }
        // One entry and not two: the shared line is drawn once, and the weight 13 doesn't show up
        // beside it.
        EXPECT_EQ(weights, std::vector<int>{50});
    }
}

TEST_F(Tables, RowsGrowWithTheirTexts)
{
    const std::unique_ptr<ZrDbTable> grown = table(3, 1);
    const double usual = grown->rowHeight(1);
    grown->setTextString({1, 0}, L"1\\P2\\P3\\P4\\P5\\P6\\P7\\P8\\P9");
    // Nine lines take more room than nine times the height of their letters, as there are gaps
    // between them. The rows above and below keep their height.
    EXPECT_GT(grown->rowHeight(1), 9 * ZrDbTableStyle().look().rows[ZrDbTableStyle::Data].textHeight);
    EXPECT_EQ(grown->rowHeight(0), usual);
    EXPECT_EQ(grown->rowHeight(2), usual);
}

TEST_F(Tables, CellsShowSeveralContents)
{
    using Table = ZrDbTable;
    std::unique_ptr<Table> made = table(1, 2);
    made->setColumnWidth(0, 10);
    made->setRowHeight(0, 0.5);
    const ZrCell first, second{0, 1};
    // A cell starts with a single content, number 0, so number 1 has to be created before it can
    // be set.
    EXPECT_EQ(made->setTextString(first, L"b", 1), Zorv::eBadIndex);
    made->setTextString(first, L"7");
    made->setTextString(second, L"=A1+1");
    // New contents go to the end, which is why the last index is the one to fill. The cell then
    // holds 7, b, a formula and a text that is deleted again.
    for (const wchar_t* const text : {L"b", L"=B1*2", L"gone"}) {
        made->createContent(first);
        EXPECT_EQ(made->setTextString(first, text, made->numContents(first) - 1), Zorv::eOk);
    }
    EXPECT_EQ(made->deleteContent(first, 3), Zorv::eOk);
    // Gives the places of the texts in the order in which the table explodes into them.
    const auto placesOf = [&](const Table& table) {
        ZrArray<void*> pieces;
        table.explode(pieces);
        std::vector<ZrGePoint3d> places;
        for (void* const piece : pieces) {
            const std::unique_ptr<ZrDbEntity> one(static_cast<ZrDbEntity*>(piece));
            if (const auto* const text = ZrDbMText::cast(one.get()))
                places.push_back(text->location());
        }
        return places;
    };
    const std::vector<ZrGePoint3d> row = placesOf(*made);
    // Three contents in the first cell and one in the second.
    ASSERT_EQ(row.size(), 4u);
    EXPECT_LT(row[0].x, row[1].x); // there is room side by side
    EXPECT_EQ(row[0].y, row[1].y);
    made->setContentLayout(first, Table::kStackedVertical);
    made->setContentLayout(second, Table::kStackedHorizontal); // for contents to come
    // With the contents below one another and b now two lines long, the row has to grow beyond the
    // 0.5 it was given.
    made->setTextString(first, L"b\\Pc", 1);
    EXPECT_GT(made->rowHeight(0), 3 * 0.18); // it has grown
    ASSERT_EQ(zrdbPostToDb(made.release(), &database), Zorv::eOk);
    for (const auto& read : throughFiles(database)) {
        // The table is the one entity that was posted, so it is the first in the model space that
        // was read.
        const ZrDbObjectPointer<Table> table(ZrDbObjectId(zrdbSpaceOf(read->modelSpaceId())->first()));
        const std::vector<ZrGePoint3d> column = placesOf(*table.object());
        ASSERT_EQ(column.size(), 4u);
        EXPECT_EQ(column[0].x, column[1].x);
        EXPECT_GT(column[0].y, column[1].y);
        // B1 is 7 + 1 = 8, as a reference to the first cell takes its first content. That is also
        // why the formula =B1*2 may stand in that cell without making a circle: 8 * 2 = 16.
        EXPECT_EQ(table->textString(first, 2), L"16.0000");
        // The place of a text leads back to the number of its content.
        EXPECT_EQ(table->contentAt(column[2], first), 2);
        EXPECT_EQ(table->contentLayout(second), Table::kStackedHorizontal);
    }
}

TEST_F(Tables, StayReadableInMirrors)
{
    const std::unique_ptr<ZrDbTable> mirrored = table(2, 3); // to the right of 0, and below it
    mirrored->transformBy(ZrGeMatrix3d::mirroring(ZrGePlane({5, 0, 0}, ZrGeVector3d::kXAxis)));
    EXPECT_EQ(mirrored->direction(), ZrGeVector3d::kXAxis);
    // The table covers x from 0 to 3. Mirrored at 5 it covers 7 to 10, and as it still reads from
    // left to right, its position is the new left end and not the image of the old one.
    EXPECT_EQ(mirrored->position(), ZrGePoint3d(7, 0, 0));
    mirrored->transformBy(ZrGeMatrix3d::mirroring(ZrGePlane({0, 0, 0}, ZrGeVector3d::kYAxis)));
    EXPECT_EQ(mirrored->direction(), ZrGeVector3d::kXAxis);
    // The rows lay below 0 and now lie above it. They still run downwards from the position, which
    // therefore moves up by the whole height.
    EXPECT_EQ(mirrored->position(), ZrGePoint3d(7, mirrored->height(), 0));
}

TEST_F(Tables, RowsGrowWhereNarrowerColumnsTakeMoreLines)
{
    const std::unique_ptr<ZrDbTable> taken = table(1, 2);
    taken->setColumnWidth(0, 9);
    taken->setTextString({0, 0}, L"two words");
    const double height = taken->rowHeight(0);
    // Takes the column from 9 to 0.7, too narrow for both words on one line. The row has to grow,
    // though nobody touched its height.
    EXPECT_EQ(taken->moveGripPointsAt(ZrArray<int>{4}, {-8.3, 0, 0}), Zorv::eOk);
    EXPECT_GT(taken->rowHeight(0), height);
}

TEST_F(Tables, AreTakenByTheirGrips)
{
    const std::unique_ptr<ZrDbTable> taken = table(2, 3);
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> modes, ids;
    taken->getGripPoints(points, modes, ids);
    // Four corners, two lines between the three columns and one between the two rows, in this
    // order: the numbers used below depend on it.
    ASSERT_EQ(points.length(), 4 + 2 + 1);
    EXPECT_EQ(taken->moveGripPointsAt(ZrArray<int>{4}, {0.5, 9, 0}), Zorv::eOk); // between columns
    // What one column gains its neighbour loses, so the width of the table stays. The movement
    // along the line doesn't count.
    EXPECT_EQ(taken->columnWidth(0), 1.5);
    EXPECT_EQ(taken->columnWidth(1), 0.5);
    // Another 0.5 would leave nothing of the second column.
    EXPECT_NE(taken->moveGripPointsAt(ZrArray<int>{4}, {0.5, 0, 0}), Zorv::eOk);
    EXPECT_EQ(taken->moveGripPointsAt(ZrArray<int>{6}, {0, 0.25, 0}), Zorv::eOk); // between rows
    EXPECT_EQ(taken->rowHeight(0), 0.75);
    EXPECT_EQ(taken->moveGripPointsAt(ZrArray<int>{2}, {3, -2, 0}), Zorv::eOk); // the last corner
    // The corner opposite the position scales the table: 3 + 3 wide and 2 + 2 high.
    EXPECT_EQ(taken->width(), 6);
    EXPECT_EQ(taken->height(), 4);
    EXPECT_EQ(taken->moveStretchPointsAt(ZrArray<int>{0, 3}, {1, 7, 0}), Zorv::eOk); // the left side
    // Both left corners move that side alone: the width shrinks by 1 and the position goes along
    // by 1, while the 7 upwards is left out.
    EXPECT_EQ(taken->width(), 5);
    EXPECT_EQ(taken->position(), ZrGePoint3d(1, 0, 0));

    ZrCell cell;
    // The table now covers x from 1 to 6 and y from 0 to -4, so this point lies just inside the
    // lower left corner and the next one just outside the left side.
    EXPECT_TRUE(taken->cellAt({1.1, -3.9, 0}, cell));
    EXPECT_EQ(cell, (ZrCell{1, 0}));
    EXPECT_FALSE(taken->cellAt({0.9, -1, 0}, cell));
}

TEST_F(Tables, FieldsFollowTheirObjectsThroughFilesAndCopies)
{
    ZrDbObjectId circle, id;
    ASSERT_EQ(zrdbPostToDb(new ZrDbCircle({0, 0, 0}, {0, 0, 1}, 1), &database, true, &circle), Zorv::eOk);
    std::unique_ptr<ZrDbTable> made = table(2, 1);
    ASSERT_EQ(zrdbPostToDb(made.release(), &database, true, &id), Zorv::eOk);
    {
        const ZrDbObjectPointer<ZrDbTable> open(id, ZrDb::kForWrite);
        // The field names the circle by its handle, and the second cell counts with the field: 1 *
        // 2.
        open->setTextString({0, 0}, L"%<\\ZrObjProp Object(%<\\_ObjId " + circle.handle().toString() +
                                        L">%).Radius \\f \"%lu2%pr0\">%");
        open->setTextString({1, 0}, L"=A1*2");
        EXPECT_EQ(shown(*open, 1, 0), "2.0000");
    }
    // The block above has closed the table before the drawing is written and copied.
    std::vector<std::unique_ptr<ZrDbDatabase>> results = throughFiles(database);
    ZrDbDatabase* other = nullptr;
    ASSERT_EQ(database.wblock(other), Zorv::eOk);
    results.emplace_back(other);
    for (const auto& each : results) {
        // Reading or copying must not make the fields look out of date.
        EXPECT_EQ(zrdbEvaluateFields(each.get(), FieldContext::Open), 0) << "nothing has changed";
        ZrDbObjectId copy;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(each->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const ZrDbObjectPointer<ZrDbCircle> open(walk.currentStub(), ZrDb::kForWrite); open)
                open->setRadius(9);
            else
                copy = walk.currentStub();
        EXPECT_EQ(zrdbEvaluateFields(each.get(), FieldContext::Open), 1);
        // The first call has brought the table up to date, so the second finds nothing left to do.
        EXPECT_EQ(zrdbEvaluateFields(each.get(), FieldContext::Open), 0);
        // The field follows the circle of its own database: 9 * 2. The circle in the first drawing
        // still has the radius 1.
        EXPECT_EQ(shown(*ZrDbObjectPointer<ZrDbTable>(copy), 1, 0), "18.0000");
    }
    ZrDbObjectPointer<ZrDbCircle>(circle, ZrDb::kForWrite)->erase();
    zrdbEvaluateFields(id);
    // The field can no longer find its circle, and shows that instead of the last radius it knew.
    EXPECT_EQ(shown(*ZrDbObjectPointer<ZrDbTable>(id), 0, 0), "####");
}

// They keep each field as an object, which names others by their place.
TEST_F(Tables, AndTextsOfOtherProgramsKeepTheirFields)
{
    const TemporaryFolder folder;
    const std::string path = folder / "other-fields.dxf";
    // Writes one field object with its owner and its code. All of them end with a reference to the
    // circle, 30, whether or not their code uses it.
    const auto field = [](const char* handle, const char* owner, const std::string& rest) {
        return std::string("0\nFIELD\n5\n") + handle + "\n330\n" + owner + "\n100\nXyDbField\n1\n_text\n2\n" +
               rest + "\n93\n0\n331\n30\n";
    };
    const auto dictionary = [](const char* handle, const char* owner, const std::string& entries) {
        return std::string("0\nDICTIONARY\n5\n") + handle + "\n330\n" + owner + "\n100\nXyDbDictionary\n" +
               entries;
    };
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before it is read. The table 2F has five rows: two numbers and the fields 61, 63 and 64. The
    // text 40 reaches its field through the dictionaries 50 and 51.
    std::ofstream(path)
        << "0\nSECTION\n2\nENTITIES\n0\nCIRCLE\n5\n30\n8\n0\n10\n0\n20\n0\n40\n2\n"
           "0\nXY_TABLE\n5\n2F\n8\n0\n100\nXyDbTable\n10\n1\n20\n2\n30\n0\n91\n5\n92\n1\n"
           "171\n1\n1\n2\n171\n1\n1\n3.5\n171\n1\n344\n61\n1\n5.50\n171\n1\n344\n63\n1\n11.0000\n"
           "171\n1\n344\n64\n1\nnot known here\n"
           "0\nTEXT\n5\n40\n102\n{XY_XDICTIONARY\n360\n50\n102\n}\n8\n0\n10\n0\n20\n0\n40\n1\n1\nArea 12.57 "
           "m2\n"
           "0\nENDSEC\n0\nSECTION\n2\nOBJECTS\n"
        << dictionary("C", "0", "") << dictionary("50", "40", "3\nXY_FIELD\n360\n51\n")
        << dictionary("51", "50", "3\nTEXT\n360\n52\n") << field("61", "2F", "%<\\_FldIdx 0>%\n360\n62")
        << field("62", "61", "\\XyExpr (Sum(A1:A2))") << field("63", "2F", "\\XyExpr (A3*2)")
        << field("64", "2F", "\\XySheetSet Name") << field("52", "51", "Area %<\\_FldIdx 0>% m2\n360\n53")
        << field("53", "52", "\\XyObjProp.16.2 Object(%<\\_ObjIdx 0>%,1).Area \\f \"%lu2%pr2\"\n331\n30")
        << "0\nENDSEC\n0\nEOF\n";
    std::unique_ptr<ZrDbDatabase> read;
    ASSERT_EQ(zrdbReadExchangeFile(read, zr::fromUtf8(path)), Zorv::eOk);
    // Finds an object of the drawing by the handle it has in the file.
    const auto opened = [&](std::uint64_t handle) {
        ZrDbObjectId id;
        read->getZrDbObjectId(id, false, ZrDbHandle(handle));
        return id;
    };
    {
        const ZrDbObjectPointer<ZrDbTable> table(opened(0x2F), ZrDb::kForWrite);
        ASSERT_TRUE(table);
        EXPECT_EQ(shown(*table, 2, 0), "5.50");
        EXPECT_EQ(table->editedText({3, 0}), L"=A3*2");
        // A field of a kind that isn't known keeps the text the file gave for it.
        EXPECT_EQ(shown(*table, 4, 0), "not known here");
        EXPECT_EQ(table->editedText({2, 0}), L"=Sum(A1:A2)") << "has a format, which stays";
        // The edited formula has no format in it, so the two decimals have to come from the old
        // field: 4 + 3.5 shows as 7.50. The cell below has no such format and shows 15.0000.
        table->setEditedText({2, 0}, L"=Sum(A1:A2)*1");
        table->setTextString({0, 0}, L"4");
        EXPECT_EQ(shown(*table, 2, 0), "7.50");
        EXPECT_EQ(shown(*table, 3, 0), "15.0000");
    }
    ZrDbObjectPointer<ZrDbCircle>(opened(0x30), ZrDb::kForWrite)->setRadius(1);
    zrdbEvaluateFields(opened(0x40));
    // The area went from 12.57 at radius 2 to 3.14 at radius 1. The words around the inner field
    // stay.
    EXPECT_EQ(ZrDbObjectPointer<ZrDbText>(opened(0x40))->textString(), L"Area 3.14 m2");
}

// Others name them with letters of their own, and cut long texts.
TEST_F(Tables, OfOtherProgramsAreReadCellByCell)
{
    const TemporaryFolder folder;
    const std::string path = folder / "other-table.dxf";
    // Puts the given cells behind the same start, a table with one row 2 high and two columns 3
    // and 4 wide, and reads the file.
    const auto readWith = [&](const char* cells) {
        std::ofstream(path)
            << "0\nSECTION\n2\nENTITIES\n0\nXY_TABLE\n5\n2F\n8\n0\n100\nXyDbTable\n10\n1\n20\n2\n"
               "30\n0\n91\n1\n92\n2\n141\n2\n142\n3\n142\n4\n"
            << cells << "0\nENDSEC\n0\nEOF\n";
        std::unique_ptr<ZrDbDatabase> read;
        EXPECT_EQ(zrdbReadExchangeFile(read, zr::fromUtf8(path)), Zorv::eOk);
        return read;
    };
    const auto whole = readWith("171\n1\n2\nlong \n1\ntext\n279\n50\n63\n3\n283\n0\n171\n1\n1\n5\n302\n5\n");
    ZrDbQuickSpaceIterator walk;
    ASSERT_TRUE(walk.setSpace(whole->modelSpaceId()));
    const ZrDbObjectPointer<ZrDbTable> read(walk.currentStub());
    ASSERT_TRUE(read);
    // The long text came in two parts, which are joined in their order with the blank between them
    // kept.
    EXPECT_EQ(shown(*read, 0, 0), "long text");
    EXPECT_EQ(read->cellLook({0, 0}).rules[TableRowLook::Top]->weight, 50);
    // A fill colour is given, but the 283 after it switches the fill off.
    EXPECT_TRUE(read->cellLook({0, 0}).fill->isNone());
    // The value stands in the cell twice, under the codes 1 and 302, and must not be read as 55.
    EXPECT_EQ(read->typedText({0, 1}), L"5");
    EXPECT_EQ(read->width(), 7);

    // Newer ones say numbers as such, and how they look; rows grow where our font needs more lines.
    const auto typed = readWith(
        "40\n50\n171\n1\n140\n1\n301\nVALUE\n90\n2\n140\n1.5\n300\n%lu2%pr2\n302\n1.50\n304\nEND\n"
        "171\n1\n140\n1\n301\nVALUE\n90\n4\n1\ntwo words of text\n302\ntwo words of text\n304\nEND\n");
    ASSERT_TRUE(walk.setSpace(typed->modelSpaceId()));
    const ZrDbObjectPointer<ZrDbTable> newer(walk.currentStub());
    ASSERT_TRUE(newer);
    EXPECT_EQ(shown(*newer, 0, 0), "1.50");
    // The code 140 has two meanings: before VALUE it is the height of the text, and between VALUE
    // and END it is the number itself, 1.5.
    EXPECT_EQ(newer->cellLook({0, 0}).textHeight, 1);
    EXPECT_EQ(newer->scale(), 1) << "theirs is a margin";
    EXPECT_EQ(shown(*newer, 0, 1), "two words of text");
    // The file says 2, but the words need several lines in a column that is 4 wide.
    EXPECT_GT(newer->rowHeight(0), 4);

    // The second 91 replaces the number of rows from the start of the file. With one cell for two
    // billion rows, no table may come out of it, so either the space is empty or its first entity
    // is something else.
    const auto damaged = readWith("91\n2000000000\n171\n1\n"); // not all of its cells
    EXPECT_FALSE(walk.setSpace(damaged->modelSpaceId()) && ZrDbTable::cast(walk.impEntity()));
}
