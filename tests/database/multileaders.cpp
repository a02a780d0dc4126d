// Notes with lines that lead from them.
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "geometry/matrices.h"
#include "through_files.h"

class Multileaders : public Drawing
{
protected:
    // From the right of an arrow at 0,0.
    static std::unique_ptr<ZrDbMLeader> note(const wchar_t* contents)
    {
        auto made = std::make_unique<ZrDbMLeader>();
        ZrDbMText text;
        text.setTextHeight(1);
        text.setLocation({7, 4, 0});
        text.setContents(contents);
        EXPECT_EQ(made->setMText(text), Zorv::eOk);
        EXPECT_EQ(made->setLeaders({{{6, 4, 0}, {1, 0, 0}, {{{0, 0, 0}}}}}), Zorv::eOk);
        return made;
    }
    ZrDbObjectId post(std::unique_ptr<ZrDbEntity> entity)
    {
        ZrDbObjectId id;
        // The database takes over the entity, so the pointer is released and the callers go on
        // with the id.
        EXPECT_EQ(zrdbPostToDb(entity.release(), &database, true, &id), Zorv::eOk);
        return id;
    }
};

TEST_F(Multileaders, FollowTheirStyleButForWhatIsTheirOwn)
{
    const ZrDbObjectId id = post(note(L"Door"));
    const ZrDbObjectId standard = database.cmleaderstyle();
    // Changes the shared style while notes that use it exist. The pointer closes the style on
    // return, so that it can be opened again later.
    const auto restyle = [&](double arrow, short color) {
        const ZrDbObjectPointer<ZrDbMLeaderStyle> style(standard, ZrDb::kForWrite);
        ASSERT_TRUE(style);
        EXPECT_EQ(style->name(), L"Standard");
        ZrMLeaderLook look = style->look();
        look.arrowheadSize = arrow;
        look.textColor = ZrCmColor::fromIndex(color);
        EXPECT_EQ(style->setLook(look), Zorv::eOk);
    };
    restyle(0.5, 3);
    {
        const ZrDbObjectPointer<ZrDbMLeader> leader(id, ZrDb::kForWrite);
        ZrMLeaderLook own = leader->look();
        EXPECT_EQ(own.arrowheadSize, 0.5);
        // The look read here mixes values of the style with the note's own. Setting it back must
        // keep as its own just what differs from the style, here the arrow. Were the whole look
        // kept, the colour would stay 3 after the next restyling instead of becoming 4.
        own.arrowheadSize = 0.7;
        EXPECT_EQ(leader->setLook(own), Zorv::eOk);
    }
    restyle(2, 4);
    std::vector<std::unique_ptr<ZrDbDatabase>> results = throughFiles(database);
    for (const auto& each : results) {
        ZrDbObjectId same;
        // The id belongs to the first database, so the note is found again by its handle, which
        // the files keep.
        ASSERT_EQ(each->getZrDbObjectId(same, false, id.handle()), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbMLeader> leader(same);
        ASSERT_TRUE(leader);
        EXPECT_EQ(leader->look().arrowheadSize, 0.7);
        EXPECT_EQ(leader->look().textColor.colorIndex(), 4);
        EXPECT_EQ(leader->look().textHeight, 1);
        EXPECT_EQ(leader->mtext()->contents(), L"Door");
    }
    // purge strikes out what is still in use. The note refers to the style, so nothing is left in
    // the list.
    ZrDbObjectIdArray unused{standard};
    EXPECT_EQ(database.purge(unused), Zorv::eOk);
    EXPECT_TRUE(unused.isEmpty());
}

TEST_F(Multileaders, GrowWithTheirArrowsAndLetters)
{
    const std::unique_ptr<ZrDbMLeader> leader = note(L"Door");
    // The size on paper is the product of the overall size and the value in the look. The tests
    // compare products, so it does not matter which of the two takes up the scaling.
    const double arrow = leader->size() * leader->look().arrowheadSize;
    ASSERT_EQ(leader->transformBy(ZrGeMatrix3d::scaling(2)), Zorv::eOk);
    EXPECT_EQ(leader->mtext()->textHeight(), 2);
    EXPECT_EQ(leader->mtext()->location(), ZrGePoint3d(14, 8, 0));
    EXPECT_EQ(leader->size() * leader->look().arrowheadSize, 2 * arrow);

    // As in a block that is wider than high: the line under the text still reaches as far.
    const double landing = leader->size() * leader->look().landingLength;
    ZrGeMatrix3d wider;
    // Only x grows, so the letters keep their height of 2 while the landing becomes three times as
    // long. It was measured after the doubling above, and the 3 counts from there.
    wider.entry[0][0] = 3;
    ASSERT_EQ(leader->transformBy(wider), Zorv::eOk);
    EXPECT_NEAR(leader->mtext()->textHeight(), 2, 1e-9);
    EXPECT_NEAR(leader->size() * leader->look().landingLength, 3 * landing, 1e-9);
}

TEST_F(Multileaders, KeepTheirArrowsWhileTheNoteIsDragged)
{
    const std::unique_ptr<ZrDbMLeader> leader = note(L"Door");
    ZrArray<ZrGePoint3d> grips;
    ZrArray<int> unused;
    leader->getGripPoints(grips, unused, unused);
    ASSERT_EQ(grips.length(), 3);
    // Grip 1 moves the note: the line's end goes from 6,4 to 7,5 and the arrow stays at 0,0.
    EXPECT_EQ(leader->moveGripPointsAt({1}, {1, 1, 0}), Zorv::eOk);
    EXPECT_EQ(leader->leaders()[0].lines[0][0], ZrGePoint3d());
    EXPECT_EQ(leader->leaders()[0].end, ZrGePoint3d(7, 5, 0));

    // Past its arrow the text lies on the other side of the line's end.
    EXPECT_EQ(leader->moveGripPointsAt({1}, {-20, 0, 0}), Zorv::eOk);
    ZrArray<ZrGePoint3d> corners;
    leader->mtext()->getBoundingPoints(corners);
    EXPECT_EQ(leader->leaders()[0].toNote, ZrGeVector3d(-1, 0, 0));
    EXPECT_LE(corners[1].x, leader->leaders()[0].end.x - 0.9);
    // With both grips picked, the arrow moves along, by one and not by two.
    EXPECT_EQ(leader->moveGripPointsAt({0, 1}, {1, 0, 0}), Zorv::eOk);
    EXPECT_EQ(leader->leaders()[0].lines[0][0], ZrGePoint3d(1, 0, 0));
}

TEST_F(Multileaders, KeepTheirLinesBesideLongerTexts)
{
    const std::unique_ptr<ZrDbMLeader> leader = note(L"Door");
    // mtext hands out a separate text, so changes to it count for the note once setMText is
    // called.
    const std::unique_ptr<ZrDbMText> text = leader->mtext();
    const double width = text->actualWidth();
    std::vector<ZrDbMLeader::Leader> both = leader->leaders();
    // The second line comes from the right. The text begins at 7 and the gap is one, so this line
    // ends at 7 + width + 1.
    both.push_back({{8 + width, 4, 0}, {-1, 0, 0}, {{{30, 0, 0}}}});
    EXPECT_EQ(leader->setLeaders(both), Zorv::eOk);
    text->setContents(L"Door of oak\\Pand glass");
    EXPECT_EQ(leader->setMText(*text), Zorv::eOk);
    // With lines on both sides the left end holds still and the right one moves out by the added
    // width. The height stays 4, although \P makes the text two lines high.
    EXPECT_EQ(leader->leaders()[0].end, ZrGePoint3d(6, 4, 0));
    EXPECT_NEAR(leader->leaders()[1].end.x, 8 + text->actualWidth(), 1e-9);
    EXPECT_NEAR(leader->leaders()[1].end.y, 4, 1e-9);

    both = {leader->leaders()[1]}; // from the right alone: it grows to the left
    EXPECT_EQ(leader->setLeaders(both), Zorv::eOk);
    text->setContents(L"Door of oak, 90 cm");
    EXPECT_EQ(leader->setMText(*text), Zorv::eOk);
    EXPECT_EQ(leader->leaders()[0].end, both[0].end);
    // Now the right end is the fixed one: the text's start, its width and the gap of one must add
    // up to it.
    EXPECT_NEAR(leader->mtext()->location().x + text->actualWidth() + 1, both[0].end.x, 1e-9);
}

TEST_F(Multileaders, ShowBlocksWithTextsOfTheirOwn)
{
    ZrDbObjectId block, tag;
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.tableId(SymbolKind::Block), ZrDb::kForWrite);
        auto* const record = new ZrDbBlockTableRecord;
        record->setName(L"Mark");
        ASSERT_EQ(blocks->add(block, record), Zorv::eOk);
        // The record has to be closed before define can open it for writing.
        record->close();
    }
    // Puts the id of the new definition into tag, so after the second call tag no longer names the
    // erased one.
    const auto define = [&] {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
        auto* const definition = new ZrDbAttributeDefinition;
        definition->setTag(L"NO");
        definition->setTextString(L"1");
        ASSERT_EQ(record->appendZrDbEntity(tag, definition), Zorv::eOk);
        definition->close();
    };
    define();
    std::unique_ptr<ZrDbMLeader> made = note(L"Door");
    EXPECT_EQ(made->setBlock(block, {8, 4, 0}), Zorv::eOk);
    // A note shows either a text or a block; setting the block drops the text.
    EXPECT_FALSE(made->mtext());
    const ZrDbObjectId id = post(std::move(made));
    // Reads what the block would show now, made afresh from the note, its own values and the
    // block's definitions.
    const auto seen = [&] {
        const ZrDbObjectPointer<ZrDbMLeader> leader(id);
        const std::unique_ptr<ZrDbBlockReference> reference = leader->blockReference();
        return reference && reference->numAttributes() ? ZrString(reference->attributeAt(0)->textString())
                                                       : ZrString(L"nothing");
    };
    // Without a value of its own the note shows the definition's text.
    EXPECT_EQ(seen(), L"1");
    {
        const ZrDbObjectPointer<ZrDbMLeader> leader(id, ZrDb::kForWrite);
        EXPECT_EQ(leader->setBlockAttributeValue(tag, L"12"), Zorv::eOk);
        EXPECT_EQ(leader->transformBy(ZrGeMatrix3d::scaling(2)), Zorv::eOk);
        EXPECT_EQ(leader->blockReference()->blockScale().sx, 2);
        EXPECT_EQ(leader->blockReference()->position(), ZrGePoint3d(16, 8, 0));
    }
    EXPECT_EQ(seen(), L"12");
    ZrDbObjectPointer<ZrDbObject>(tag, ZrDb::kForWrite)->erase();
    define(); // the block is made anew
    // The new definition has another id but the same tag, NO. The value 12 must find its way to
    // it, so it cannot hang on the old id alone.
    EXPECT_EQ(seen(), L"12");
    // Setting by the new id replaces the kept value, and must not leave the older 12 in front of
    // it.
    EXPECT_EQ(ZrDbObjectPointer<ZrDbMLeader>(id, ZrDb::kForWrite)->setBlockAttributeValue(tag, L"13"),
              Zorv::eOk);
    EXPECT_EQ(seen(), L"13");
}
