// Draw order, and what layouts keep.
#include <random>

#include "database/clone/cloner.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutLastData.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbViewport.h"
#include "drawing.h"

// Checks each kind of move against the full order, then that a copy in another drawing keeps the
// final order.
TEST_F(Drawing, EntitiesAreMovedAboveAndBelowOthers)
{
    ZrDbObjectIdArray lines;
    for (int i = 0; i < 5; ++i)
        lines.append(addLine(i, 0, i, 1));
    ZrDbSortentsTable* table = nullptr;
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(database.modelSpaceId(), ZrDb::kForWrite);
        // A space has no table until one is asked for: opening for reading finds none, and the
        // third argument creates it. The space is closed after this block, while the table stays
        // open for the moves.
        EXPECT_EQ(space->openSortentsTable(table), Zorv::eKeyNotFound);
        ASSERT_EQ(space->openSortentsTable(table, ZrDb::kForWrite, true), Zorv::eOk);
    }
    // Gives the order from bottom to top, as positions in the list of lines.
    const auto order = [&] {
        ZrDbObjectIdArray all;
        EXPECT_EQ(table->getFullDrawOrder(all), Zorv::eOk);
        std::vector<int> numbers;
        for (const ZrDbObjectId id : all)
            numbers.push_back(lines.indexOf(id));
        return numbers;
    };
    // Entities moved together keep the order they had among themselves: 0 was below 3 and stays
    // so, though 3 is named first.
    EXPECT_EQ(table->moveToTop({lines[3], lines[0]}), Zorv::eOk);
    EXPECT_EQ(order(), (std::vector{1, 2, 4, 0, 3}));
    lines.append(addLine(9, 9, 9, 8)); // a new one is drawn last all the same
    EXPECT_EQ(order(), (std::vector{1, 2, 4, 0, 3, 5}));
    EXPECT_EQ(table->moveToBottom({lines[0], lines[5]}), Zorv::eOk);
    EXPECT_EQ(order(), (std::vector{0, 5, 1, 2, 4, 3}));
    EXPECT_EQ(table->moveAbove({lines[0], lines[2]}, lines[4]), Zorv::eOk);
    EXPECT_EQ(order(), (std::vector{5, 1, 4, 0, 2, 3}));
    // Exchanges the places of the two and leaves those between them alone.
    EXPECT_EQ(table->swapOrder(lines[5], lines[3]), Zorv::eOk);
    EXPECT_EQ(order(), (std::vector{3, 1, 4, 0, 2, 5}));
    // An entity can't be placed relative to itself.
    EXPECT_EQ(table->moveAbove({lines[0]}, lines[0]), Zorv::eBadArgument);
    table->close();

    const std::unique_ptr<ZrDbDatabase> other = std::make_unique<ZrDbDatabase>(true, true);
    ZrDbObjectId block;
    ASSERT_EQ(other->insert(block, L"Copy", &database), Zorv::eOk);
    std::vector<int> copied;
    // Copies have ids of their own, so they are told apart by the x they start at. That equals the
    // index for the first five lines; the sixth starts at 9.
    for (const ZrDbObjectId id : zr::entitiesOf(block))
        copied.push_back(
            static_cast<int>(ZrDbLine::cast(static_cast<ZrDbStub*>(id)->object)->startPoint().x));
    EXPECT_EQ(copied, (std::vector{3, 1, 4, 0, 2, 9})) << "copies lie as the originals do";
}

// New objects find a place of their own, others go between them: whatever came before, the order is the one
// that was asked for.
TEST_F(Drawing, DrawOrderHoldsAfterManyMoves)
{
    ZrDbSortentsTable* table = nullptr;
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(database.modelSpaceId(), ZrDb::kForWrite);
        ASSERT_EQ(space->openSortentsTable(table, ZrDb::kForWrite, true), Zorv::eOk);
    }
    // A fixed seed, so the same 400 moves come in each run.
    std::minstd_rand random(7);
    // A number from 0 to count - 1; count must not be 0.
    const auto below = [&](std::size_t count) { return static_cast<std::ptrdiff_t>(random() % count); };
    // The order as it should be, from bottom to top, kept alongside the table. It starts with two
    // lines, and as more are added than erased it never has fewer than two after a step, which the
    // choices below need.
    std::vector<ZrDbObjectId> expected{addLine(0, 0, 1, 0), addLine(0, 1, 1, 1)};
    for (int step = 0; step < 400; ++step) {
        ZrDbObjectId moved = expected[static_cast<std::size_t>(below(expected.size()))];
        // Every third step moves a line that was only just added and has no place in the table
        // yet.
        if (step % 3 == 0)
            expected.push_back(moved = addLine(0, step, 1, step));
        // Taken out first, so that the place chosen next can't be the moved line itself. The
        // iterator stays valid up to the one insertion in each case.
        expected.erase(std::ranges::find(expected, moved));
        const auto place = expected.begin() + below(expected.size());
        switch (below(4)) {
        case 0:
            EXPECT_EQ(table->moveToTop({moved}), Zorv::eOk);
            expected.push_back(moved);
            break;
        case 1:
            EXPECT_EQ(table->moveToBottom({moved}), Zorv::eOk);
            expected.insert(expected.begin(), moved);
            break;
        case 2:
            EXPECT_EQ(table->moveAbove({moved}, *place), Zorv::eOk);
            // Directly above the target is one position after it, since the list runs from bottom
            // to top.
            expected.insert(place + 1, moved);
            break;
        default: EXPECT_EQ(table->moveBelow({moved}, *place), Zorv::eOk); expected.insert(place, moved);
        }
        if (step % 7 == 0) {
            // Erased entities must vanish from the order without disturbing the rest. Leaving one
            // out of the count keeps the uppermost from being chosen.
            const auto gone = expected.begin() + below(expected.size() - 1);
            EXPECT_EQ(ZrDbObjectPointer<ZrDbEntity>(*gone, ZrDb::kForWrite)->erase(), Zorv::eOk);
            expected.erase(gone);
        }
        ZrDbObjectIdArray order;
        table->getFullDrawOrder(order);
        // Compared after every step and stopped at the first difference, as later ones would only
        // follow from it.
        ASSERT_TRUE(std::ranges::equal(order, expected)) << "step " << step;
    }
    table->close();
}

// Also when something else was moved after an undo: what that took back never comes again.
TEST_F(Drawing, DrawOrderComesBackWithUndoAndRedo)
{
    const ZrDbObjectIdArray lines{addLine(0, 0, 1, 0), addLine(0, 1, 1, 1), addLine(0, 2, 1, 2)};
    ZrDbObjectId id;
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(database.modelSpaceId(), ZrDb::kForWrite);
        ZrDbSortentsTable* made = nullptr;
        ASSERT_EQ(space->openSortentsTable(made, ZrDb::kForWrite, true), Zorv::eOk);
        // Just the id is kept. Each step and each look opens the table anew, so it is closed
        // whenever undo or redo changes it.
        id = made->objectId();
        made->close();
    }
    // The two boundaries enclose the move, so that it counts as one command for undo and redo.
    const auto toTop = [&](int line) {
        undo.writeBoundary(8);
        EXPECT_EQ(ZrDbObjectPointer<ZrDbSortentsTable>(id, ZrDb::kForWrite)->moveToTop({lines[line]}),
                  Zorv::eOk);
        undo.writeBoundary(16, L"STEP");
    };
    const auto order = [&] {
        ZrDbObjectIdArray all;
        EXPECT_EQ(ZrDbObjectPointer<ZrDbSortentsTable>(id)->getFullDrawOrder(all), Zorv::eOk);
        std::string numbers;
        for (const ZrDbObjectId each : all)
            numbers += std::to_string(lines.indexOf(each));
        return numbers;
    };
    toTop(0);
    // From 012 the first move gives 120, the second 201.
    toTop(1);
    EXPECT_EQ(order(), "201");
    undo.undoCommand(1);
    EXPECT_EQ(order(), "120");
    undo.redoCommand(1);
    EXPECT_EQ(order(), "201");
    undo.undoCommand(2);
    EXPECT_EQ(order(), "012");
    // A new move after two undone ones. The redo below must repeat this one and give 021; 120
    // would mean that the first undone move had come back.
    toTop(1);
    EXPECT_EQ(order(), "021");
    undo.undoCommand(1);
    EXPECT_EQ(order(), "012");
    undo.redoCommand(1);
    EXPECT_EQ(order(), "021");
}

// Sets values of several kinds and reads them from a clone, which must carry settings, last data
// and thumbnail.
TEST_F(Drawing, LayoutsKeepTheirSettingsInCopies)
{
    ZrDbPlotSettingsValidator validator;
    ZrDbLayout layout;
    layout.setLayoutName(L"Ground floor");
    EXPECT_EQ(validator.setPlotWindowArea(&layout, 1, 2, 3, 4), Zorv::eOk);
    EXPECT_EQ(validator.setStdScaleType(&layout, static_cast<ZrDbPlotSettings::StdScaleType>(26)), Zorv::eOk);
    // A refused type must leave the scale as it was: the copy still has 1/50 from the type set
    // before.
    EXPECT_EQ(validator.setStdScaleType(&layout, static_cast<ZrDbPlotSettings::StdScaleType>(19)),
              Zorv::eBadArgument);
    ZrDbLayoutLastData last;
    last.setLastScale(2.5);
    layout.setLastData(last);
    layout.setThumbnail({'B', 'M', 0});
    // The clone is in no drawing, so it is owned here.
    const std::unique_ptr<ZrDbLayout> copy(ZrDbLayout::cast(layout.clone()));
    double scale = 0, low = 0, high = 0, right = 0, top = 0;
    copy->getStdScale(scale);
    copy->getPlotWindowArea(low, high, right, top);
    EXPECT_EQ(scale, 1.0 / 50);
    EXPECT_EQ(top, 4);
    EXPECT_EQ(copy->getLayoutName(), L"Ground floor");
    EXPECT_EQ(copy->lastData().lastScale(), 2.5);
    EXPECT_EQ(copy->getThumbnail().length(), 3);
}

TEST_F(Drawing, ViewportsHideLayersAndKeepTheirScale)
{
    ZrDbViewport viewport;
    viewport.setWidth(8);
    viewport.setHeight(4);
    viewport.setCustomScale(0.5);
    // The opposite corner stays where it is, so the size grows by the offset: 8 + 2 by 4 + 4. The
    // scale must stay at 0.5 although the height doubles.
    EXPECT_EQ(viewport.moveStretchPointsAt({2}, {2, 4, 0}), Zorv::eOk); // the upper right corner
    EXPECT_EQ(viewport.width(), 10);
    EXPECT_EQ(viewport.height(), 8);
    EXPECT_NEAR(viewport.customScale(), 0.5, 1e-12);
    // The same layer given twice is listed once, so thawing it once is enough.
    EXPECT_EQ(viewport.freezeLayersInViewport({database.layerZero(), database.layerZero()}), Zorv::eOk);
    EXPECT_EQ(viewport.getFrozenLayerList().length(), 1);
    EXPECT_EQ(viewport.thawLayersInViewport({database.layerZero()}), Zorv::eOk);
    EXPECT_FALSE(viewport.isLayerFrozenInViewport(database.layerZero()));
    // Refused when set in this way, and the former value stays.
    EXPECT_EQ(viewport.setShadePlot(ZrDbViewport::kVisualStyle), Zorv::eBadArgument);
    EXPECT_EQ(viewport.shadePlot(), ZrDbViewport::kAsDisplayed);
}

TEST_F(Drawing, SheetsAreAddedSwitchedCopiedAndRemoved)
{
    ZrDbLayoutManager& manager = *zrdbLayoutManager();
    // Puts each name at the position of its tab number. A number out of range throws in at(), and
    // one given twice leaves an empty name, so the comparisons check the numbering too.
    const auto names = [&] { // by tab
        std::vector<ZrString> all(static_cast<std::size_t>(manager.countLayouts(&database)));
        const ZrDbObjectPointer<ZrDbDictionary> layouts(database.layoutDictionaryId());
        for (ZrDbDictionaryIterator each(layouts); !each.done(); each.next()) {
            const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId());
            all.at(static_cast<std::size_t>(layout->getTabOrder())) = layout->getLayoutName();
        }
        return all;
    };
    EXPECT_EQ(names(), (std::vector<ZrString>{L"Model", L"Layout1"}));
    ZrDbObjectId layout, block;
    ASSERT_EQ(manager.createLayout(L"Cellar", layout, block, &database), Zorv::eOk);
    EXPECT_EQ(manager.createLayout(L"CELLAR", layout, block, &database), Zorv::eKeyExists);

    undo.writeBoundary(8);
    // The name is found whatever its case, and keeps the spelling it was created with.
    EXPECT_EQ(manager.setCurrentLayout(L"cellar", &database), Zorv::eOk);
    undo.writeBoundary(16, L"LAYOUT");
    EXPECT_EQ(manager.getActiveLayoutName(true, &database), L"Cellar");
    addLine(0, 0, 1, 1); // goes to that sheet
    EXPECT_TRUE(lines().empty());
    EXPECT_EQ(manager.copyLayout(L"Cellar", L"Attic", &database), Zorv::eOk);
    // Moving to 1 pushes the others back: Layout1 goes to 2 and Cellar to 3, while Model keeps 0.
    // Renaming changes no place.
    EXPECT_EQ(manager.moveLayout(L"Attic", 1, &database), Zorv::eOk);
    EXPECT_EQ(manager.renameLayout(L"Layout1", L"Roof", &database), Zorv::eOk);
    EXPECT_EQ(names(), (std::vector<ZrString>{L"Model", L"Attic", L"Roof", L"Cellar"}));
    // The layout comes back open and has to be closed by the caller.
    ZrDbLayout* const attic = manager.findLayoutNamed(L"Attic", &database);
    ASSERT_TRUE(attic);
    EXPECT_TRUE(zrdbSpaceOf(attic->getBlockTableRecordId())->first(true)); // with the line
    attic->close();

    EXPECT_EQ(manager.deleteLayout(L"Cellar", &database), Zorv::eOk);
    // Roof becomes active though Attic has the lower tab number.
    EXPECT_EQ(manager.getActiveLayoutName(true, &database), L"Roof"); // the first sheet steps in
    EXPECT_EQ(manager.deleteLayout(L"Model", &database), Zorv::eModelStays);
    EXPECT_EQ(manager.deleteLayout(L"Cellar", &database), Zorv::eNoLayout);
}

// A copied sheet must have its own draw order and its own members in groups, and keep both when
// the sheet it came from is deleted.
TEST_F(Drawing, CopiesOfSheetsKeepOrderAndGroups)
{
    ZrDbLayoutManager& manager = *zrdbLayoutManager();
    // Makes the sheet current so that the lines are added to it and not to model space.
    EXPECT_EQ(manager.setCurrentLayout(L"Layout1", &database), Zorv::eOk);
    // The second line would lie on top by itself. The first is raised above it, so an end at x = 1
    // shows that the order was really kept.
    const ZrDbObjectId raised = addLine(0, 0, 1, 1), other = addLine(0, 0, 2, 2);
    auto* const group = new ZrDbGroup(L"pump");
    ASSERT_EQ(zrdbAddGroup(&database, group, L"PUMP"), Zorv::eOk);
    group->append(raised);
    group->append(other);
    group->close();
    ZrDbSortentsTable* order = nullptr;
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(database.paperSpaceId(), ZrDb::kForWrite);
        ASSERT_EQ(sheet->openSortentsTable(order, ZrDb::kForWrite, true), Zorv::eOk);
    }
    ZrDbObjectIdArray top;
    top.append(raised);
    order->moveToTop(top);
    order->close();
    ZrDbObjectId highest;
    // Finds the uppermost line of a sheet, checks that it is in a group, and returns the x of its
    // end. It also leaves the line's id in highest, for comparing before and after the deletion.
    const auto uppermost = [&](const wchar_t* layout) {
        ZrDbLayout* const found = manager.findLayoutNamed(layout, &database);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(found->getBlockTableRecordId());
        found->close();
        ZrDbObjectIdArray all;
        EXPECT_EQ(sheet->openSortentsTable(order), Zorv::eOk) << layout;
        order->getFullDrawOrder(all);
        order->close();
        const ZrDbObjectPointer<ZrDbLine> line(highest = all.last());
        ZrDbObjectIdArray groups;
        EXPECT_TRUE(entityToGroups(line, groups, false)) << layout;
        return line->endPoint().x;
    };
    EXPECT_EQ(manager.copyLayout(L"Layout1", L"Copy", &database), Zorv::eOk);
    EXPECT_EQ(uppermost(L"Copy"), 1);
    const ZrDbObjectId before = highest;
    // The copy's entities must be the same objects afterwards, with their ids, order and group,
    // and not new copies.
    EXPECT_EQ(manager.deleteLayout(L"Layout1", &database), Zorv::eOk); // another moves into its block
    EXPECT_EQ(uppermost(L"Copy"), 1);
    EXPECT_EQ(highest, before) << "fields and programs refer to it";
}

// Other programs leave numbers out, or give one twice.
TEST_F(Drawing, SheetsHaveTheirPlaceWhateverTheirNumbers)
{
    ZrDbLayoutManager& layouts = *zrdbLayoutManager();
    // The layout is found open for reading, so it is upgraded before the number is set.
    const auto number = [&](const wchar_t* name, int order) {
        ZrDbLayout* const layout = layouts.findLayoutNamed(name, &database);
        layout->upgradeOpen();
        layout->setTabOrder(order);
        layout->close();
    };
    const auto names = [&] {
        ZrString all;
        for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(database))
            all += ZrDbObjectPointer<ZrDbLayout>(id)->getLayoutName() + L" ";
        return all;
    };
    ZrDbObjectId layout, block;
    ASSERT_EQ(layouts.createLayout(L"A", layout, block, &database), Zorv::eOk);
    number(L"Layout1", 1);
    number(L"A", 3);
    // The numbers are 0, 1 and 3 at this point. The new sheet must come last in spite of the gap.
    ASSERT_EQ(layouts.createLayout(L"B", layout, block, &database), Zorv::eOk);
    EXPECT_EQ(names(), L"Model Layout1 A B ");
    // With the same number everywhere the order of the sheets is left open. What must hold is that
    // Model comes first and that no layout is lost.
    for (const wchar_t* const each : {L"Model", L"Layout1", L"A", L"B"})
        number(each, 0);
    EXPECT_TRUE(names().starts_with(L"Model "));
    EXPECT_EQ(zrdbLayoutsInTabOrder(database).size(), 4U);
}
