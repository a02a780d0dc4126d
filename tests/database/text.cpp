/*
 * Checks how single-line texts, paragraphs, attributes, shapes and fonts are measured, placed,
 * transformed and looked up. Most tests build an object, change its mode, point or matrix, and
 * compare its box or corners with numbers worked out by hand. The fixture makes its database the
 * working one, and several tests alter the current text style in it before they measure. Some
 * tests also set state outside the fixture, such as the drawing hook, the host services and the
 * loaded font maps, and must put it back before they end.
 */
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"

#include <cmath>
#include <cwchar>
#include <filesystem>
#include <fstream>
#include <numbers>

#include "database/classic_lists.h"
#include "database/classic_text.h"
#include "database/editor_hooks.h"
#include "database/font_info.h"
#include "database/symbol_tables.h"
#include "database/text/written_line.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "drawing.h"
#include "fonts/shape_compiler.h"
#include "geometry/classic_transforms.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "support/temporary_folder.h"

namespace
{

// The working database is a pointer held by the host services, so it is set when the fixture is
// built and cleared when it goes. The destructor of this class runs before that of its base, so
// the pointer is gone before the base is torn down.
class Texts : public Drawing
{
protected:
    Texts() { zrdbHostApplicationServices()->setWorkingDatabase(&database); }
    ~Texts() override { zrdbHostApplicationServices()->setWorkingDatabase(nullptr); }

    // The lower left and the upper right corner of what is seen.
    static std::vector<double> box(const ZrDbText& text)
    {
        ZrDbExtents extents;
        // A failed expectation doesn't stop the function: the four numbers are returned all the
        // same, and the caller's own checks then fail as well.
        EXPECT_EQ(text.getGeomExtents(extents), Zorv::eOk);
        return {extents.minPoint().x, extents.minPoint().y, extents.maxPoint().x, extents.maxPoint().y};
    }

    void setFont(const wchar_t* typeface, bool vertical = false)
    {
        // Changes the record of the current style itself, so it counts for texts measured
        // afterwards in that style. The pointer closes the record at the end of the scope; until
        // then it is open for writing.
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(database.textstyle(), ZrDb::kForWrite);
        EXPECT_EQ(style->setFont(typeface, false, false, 1, 0, 0), Zorv::eOk);
        EXPECT_EQ(style->setIsVertical(vertical), Zorv::eOk);
    }
};

void expectNear(const std::vector<double>& a, const std::vector<double>& b, double tolerance = 1e-6)
{
    // The assertion leaves only this function, not the test that called it. It has to come before
    // the loop, which would otherwise read past the end of a shorter second list.
    ASSERT_EQ(a.size(), b.size());
    for (std::size_t i = 0; i < a.size(); ++i)
        EXPECT_NEAR(a[i], b[i], tolerance) << i;
}

ZrGeMatrix3d mirrorAcrossY()
{
    // The plane goes through the origin with X as its normal, so only x changes its sign: (7, 5,
    // 0) becomes (-7, 5, 0).
    return ZrGeMatrix3d::mirroring(ZrGePlane(ZrGePoint3d(), ZrGeVector3d::kXAxis));
}

} // namespace

TEST_F(Texts, ResolveTheirCodes)
{
    // The codes for lines switch them on and off and leave no letter behind; %%065 becomes the
    // letter with number 65, and %%% a single percent sign. A lone % before x is no code and
    // stays.
    const zr::WrittenLine line(L"%%u45%%d%%u %%065%%% %%c%%o100%x%%o%%kno%%k", -1, zr::Codes::Resolve);
    EXPECT_EQ(line.letters(), L"45\u00B0 A% \u2205100%xno");
    ASSERT_EQ(line.rules().size(), 3u);
    EXPECT_EQ(line.rules()[0].to, 3);
    EXPECT_EQ(line.rules()[1].from, 8);
    EXPECT_EQ(line.rules()[2].kind, zr::TextRule::Through);
    EXPECT_EQ(zr::WrittenLine(L"%%d", -1, zr::Codes::Literal).letters(), L"%%d");
}

TEST_F(Texts, StandWhereTheirJustificationSays)
{
    for (const wchar_t* const typeface : {L"", L"Liberation Sans"}) {
        setFont(typeface);
        ZrDbText text({5, 5, 0}, L"HIH", {}, 2);
        const std::vector<double> left = box(text);
        EXPECT_NEAR(left[1], 5, 0.01);
        EXPECT_NEAR(left[3], 7, 0.01);
        // The gap between the insertion point and the ink of the first letter. Justification goes
        // by the advance of the letters and not by their ink, so horizontal checks must allow for
        // this gap.
        const double width = left[2] - left[0], side = left[0] - 5;

        text.setAlignmentPoint({20, 30, 0});
        text.setHorizontalMode(ZrDbText::kMiddle);
        std::vector<double> middle = box(text);
        // The sum of two opposite edges is twice the middle: 2 * 20 = 40 and 2 * 30 = 60. The sum
        // doubles an error too, hence twice the side gap.
        EXPECT_NEAR(middle[0] + middle[2], 40, 2 * side + 0.01);
        EXPECT_NEAR(middle[1] + middle[3], 60, 0.01);
        text.setHorizontalMode(ZrDbText::kRight);
        text.setVerticalMode(ZrDbText::kTop);
        EXPECT_NEAR(box(text)[2], 20, side + 0.01);
        EXPECT_NEAR(box(text)[3], 30, 0.01);

        // A new text, size or angle keeps the point.
        text.setTextString(L"HIHIHIH");
        text.setRotation(std::numbers::pi / 2);
        // After a quarter turn the writing runs upwards, so its right end is the upper edge of the
        // box (y = 30) and its top the left edge (x = 20). The tolerance for the side gap moves to
        // the other axis with it.
        EXPECT_NEAR(box(text)[3], 30, side + 0.01);
        EXPECT_NEAR(box(text)[0], 20, 0.01); // its top looks to the left
        EXPECT_GT(width, 2);
    }
}

TEST_F(Texts, ReachAsFarAsTheLinesUnderAndOverThem)
{
    const ZrDbText text({5, 5, 0}, L"%%uHI%%u%%oHI%%o", {}, 2);
    // The lines lie a fifth of the height beyond the letters: 0.2 * 2 = 0.4, so the box reaches
    // from 4.6 to 7.4 instead of from 5 to 7.
    EXPECT_NEAR(box(text)[1], 5 - 0.4, 1e-6);
    EXPECT_NEAR(box(text)[3], 7 + 0.4, 1e-6);
}

TEST_F(Texts, FillTheWayBetweenTwoPoints)
{
    ZrDbText text({1, 1, 0}, L"between", {}, 2);
    text.setAlignmentPoint({1, 11, 0});
    text.setHorizontalMode(ZrDbText::kFit);
    // Fit keeps the height and squeezes or stretches the letters to cover the way. The angle comes
    // from the two points: (1, 1) to (1, 11) runs straight up.
    EXPECT_EQ(text.height(), 2);
    EXPECT_NEAR(text.rotation(), std::numbers::pi / 2, 1e-12);
    EXPECT_NEAR(box(text)[3], 11, 1e-6);
    // Aligned keeps the proportions instead, so the height follows the distance: moving the end
    // from y = 11 to y = 21 makes the way 20 instead of 10 and doubles the height.
    text.setHorizontalMode(ZrDbText::kAligned);
    const double height = text.height();
    text.setAlignmentPoint({1, 21, 0});
    EXPECT_NEAR(text.height(), 2 * height, 1e-9);
    EXPECT_NEAR(box(text)[3], 21, 1e-6);
}

TEST_F(Texts, FollowTransformsAndStayReadableWhenAsked)
{
    ZrDbText text({1, 0, 0}, L"Fox", {}, 2);
    const std::vector<double> before = box(text);
    // Negating x also swaps left and right: a box from 1 to 4 becomes one from -4 to -1, so the
    // old right edge gives the new left one.
    const std::vector<double> mirrored{-before[2], before[1], -before[0], before[3]};

    // With this setting the letters themselves are mirrored: the text becomes backward while its
    // angle stays 0. A second mirror has to clear the flag again and not add another.
    database.setMirrtext(true);
    text.transformBy(mirrorAcrossY());
    EXPECT_TRUE(text.isBackward());
    EXPECT_EQ(text.rotation(), 0);
    expectNear(box(text), mirrored);
    text.transformBy(mirrorAcrossY());
    EXPECT_FALSE(text.isBackward() || text.isUpsideDown());
    expectNear(box(text), before);

    // Now the letters stay readable, but the text must still cover the mirrored box, so its
    // starting point has to move.
    database.setMirrtext(false);
    text.transformBy(mirrorAcrossY());
    EXPECT_FALSE(text.isBackward() || text.isUpsideDown());
    expectNear(box(text), mirrored);
    // Upright texts stay upright: before and after the mirror, with the user's X axis at the last angle.
    constexpr double degree = std::numbers::pi / 180;
    // A baseline at angle a can come out at 180 - a or, written the other way, at 360 - a. The
    // choice keeps the text as upright for the reader as it was: 30 gives 150 or 330, and 330 is
    // upright. 160 gives 20 or 200: with the X axis at 90 it was upright and takes 20, with the
    // axis at 0 it was not and takes 200.
    for (const auto [old, now, reader] : {std::array{30, 330, 0},
                                          {48, 312, 0},
                                          {90, 90, 0},
                                          {300, 60, 0},
                                          {180, 180, 0},
                                          {160, 20, 90},
                                          {160, 200, 0}}) {
        database.setUcsxdir({std::cos(reader * degree), std::sin(reader * degree), 0});
        database.setUcsydir({-std::sin(reader * degree), std::cos(reader * degree), 0});
        ZrDbText turned({1, 0, 0}, L"Fox", {}, 2, old * degree);
        turned.transformBy(mirrorAcrossY());
        EXPECT_NEAR(turned.rotation(), now * degree, 1e-9) << old;
        EXPECT_FALSE(turned.isBackward() || turned.isUpsideDown());
    }
    // The axes must be straight again, since the angles below are judged against them.
    database.setUcsxdir({1, 0, 0});
    database.setUcsydir({0, 1, 0});
    // At 120 degrees and upside down, the letters look as if written at 300, which is upright.
    // After the mirror 240 looks like 60, upright too, and the next one leads back to 120.
    ZrDbText mirrorWriting({1, 0, 0}, L"Fox", {}, 2, 120 * degree);
    mirrorWriting.setUpsideDown(true); // its letters stand, and don't come to hang
    for (const int now : {240, 120}) {
        mirrorWriting.transformBy(mirrorAcrossY());
        EXPECT_NEAR(mirrorWriting.rotation(), now * degree, 1e-9);
        EXPECT_TRUE(mirrorWriting.isUpsideDown() && !mirrorWriting.isBackward());
    }

    // Uneven scale leans turned text.
    ZrDbText leaning({0, 0, 0}, L"H", {}, 1, std::numbers::pi / 4);
    ZrArray<ZrGePoint3d> corners, images;
    leaning.getBoundingPoints(corners);
    ZrGeMatrix3d uneven = ZrGeMatrix3d::scaling(2);
    // Only Y is set back to 1, so X is doubled and Y kept. At 45 degrees a rectangle then becomes
    // a slanted parallelogram, which the text can match only by leaning.
    uneven.entry[1][1] = 1;
    leaning.transformBy(uneven);
    leaning.getBoundingPoints(images);
    // Corners are compared one by one and in their order, which also finds a text that fills the
    // right box but is turned or leans the other way.
    for (int i = 0; i < 4; ++i)
        EXPECT_TRUE((uneven * corners[i]).isEqualTo(images[i])) << i;

    ZrDbMText paragraphs;
    paragraphs.setContents(L"some \\W0.7;narrow words\\Pthat go on");
    paragraphs.setTextHeight(0.5);
    paragraphs.setWidth(4);
    // The points are added to what the array already holds, so it has to be emptied first, or the
    // four corners of the text above would stay in front.
    paragraphs.getBoundingPoints(corners = {});
    paragraphs.transformBy(uneven);
    paragraphs.getBoundingPoints(images = {});
    ASSERT_EQ(images.length(), 4);
    for (int i = 0; i < 4; ++i)
        EXPECT_TRUE((uneven * corners[i]).isEqualTo(images[i])) << i;

    // Explodes the paragraphs and gathers four corners of each piece in one array. The pieces
    // belong to the caller: each is wrapped in a temporary owner, which deletes it as soon as its
    // corners are taken.
    const auto letters = [&] {
        ZrArray<void*> pieces;
        ZrArray<ZrGePoint3d> ends;
        paragraphs.explode(pieces);
        for (void* const piece : pieces)
            std::unique_ptr<ZrDbText>(static_cast<ZrDbText*>(piece))->getBoundingPoints(ends);
        return ends;
    };
    // Each of these falls into two pieces, by a change of slant or by the tab, which gives 2 * 4 =
    // 8 corners. The doubled backslash is a written one, so "p1;" behind it is plain text and no
    // paragraph code.
    for (const wchar_t* const contents :
         {L"H{\\Q20;H}", L"\\pi-0.5,l3.5,t9,sm1.5;\\\\p1;\tH", L"\\\\p1;\tH"}) {
        paragraphs.setContents(contents);
        paragraphs.setRotation(std::numbers::pi / 6);
        corners = letters();
        paragraphs.transformBy(uneven);
        images = letters();
        ASSERT_EQ(images.length(), 8);
        for (int i = 0; i < 8; ++i)
            EXPECT_TRUE((uneven * corners[i]).isEqualTo(images[i])) << zr::toUtf8(ZrString(contents)) << i;
    }
}

// Another word stands in the middle there, too, and a row of names stays one.
TEST_F(Texts, AreMirroredWithWhatHoldsTheirMiddle)
{
    setFont(L"Liberation Sans");
    const ZrGeMatrix3d across = mirrorAcrossY(),
                       below = ZrGeMatrix3d::mirroring(ZrGePlane({}, ZrGeVector3d::kYAxis));
    const ZrGePoint3d held(7, 5, 0);
    // Mirrors a text once, notes its position and alignment point, then mirrors it again and
    // expects the start back. The pair it returns therefore belongs to the state after the first
    // mirror.
    const auto mirrored = [&](const ZrGeMatrix3d& mirror, const wchar_t* words,
                              ZrDbText::Horizontal horizontal, ZrDbText::Vertical vertical) {
        ZrDbText text({1, 5, 0}, words, {}, 2);
        text.setAlignmentPoint(held);
        text.setHorizontalMode(horizontal);
        text.setVerticalMode(vertical);
        const ZrGePoint3d start = text.position();
        text.transformBy(mirror);
        const std::pair places{text.position(), text.alignmentPoint()};
        text.transformBy(mirror);
        EXPECT_LT(text.position().distanceTo(start), 1e-9) << horizontal << vertical;
        return places;
    };
    for (const ZrGeMatrix3d& mirror : {across, below})
        for (const auto& [horizontal, vertical] : {std::pair(ZrDbText::kCenter, ZrDbText::kCentred),
                                                   std::pair(ZrDbText::kMiddle, ZrDbText::kBase)})
            EXPECT_LT(mirrored(mirror, L"Bergman", horizontal, vertical).second.distanceTo(mirror * held),
                      1e-9);
    // The text is fitted between (1, 5) and (7, 5). Mirrored and still readable, it runs from (-7,
    // 5) to (-1, 5), so the image of its former end is now its start.
    EXPECT_LT(mirrored(across, L"Bergman", ZrDbText::kFit, ZrDbText::kBase).first.distanceTo(across * held),
              1e-9);
    // "Bergman" has a letter that hangs below the line and "Anna" has none. Both must get the same
    // height after the mirror, or names written in one row would no longer line up.
    for (const auto vertical : {ZrDbText::kBase, ZrDbText::kTop, ZrDbText::kBottom})
        EXPECT_NEAR(mirrored(below, L"Bergman", ZrDbText::kLeft, vertical).first.y,
                    mirrored(below, L"Anna", ZrDbText::kLeft, vertical).first.y, 1e-9);

    ZrDbMText paragraphs;
    paragraphs.setLocation(held);
    paragraphs.setAttachment(ZrDbMText::kMiddleCenter);
    paragraphs.setContents(L"Bergman");
    for (const ZrGeMatrix3d& mirror : {across, below}) {
        // Each mirror gets a fresh clone, since the first would otherwise move the text for the
        // second. The clone belongs to the caller and is deleted with its owner.
        const std::unique_ptr<ZrDbMText> copy(ZrDbMText::cast(paragraphs.clone()));
        copy->transformBy(mirror);
        EXPECT_LT(copy->location().distanceTo(mirror * held), 1e-9);
    }
}

// The next change of their words would move them else.
TEST_F(Texts, ThatLeanStandWhereTheirPointHoldsThem)
{
    for (const ZrGeMatrix3d& change : {mirrorAcrossY(), ZrGeMatrix3d::scaling(ZrGeScale3d(3, 1, 1))}) {
        auto* const text = new ZrDbText({5, 5, 0}, L"Oak", {}, 2);
        ASSERT_EQ(zrdbPostToDb(text, &database, true), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbText> italic(text->objectId(), ZrDb::kForWrite);
        italic->setObliquing(0.25);
        italic->setVerticalMode(ZrDbText::kTop);
        italic->setAlignmentPoint({5, 5, 0});
        italic->transformBy(change);
        EXPECT_GT(italic->obliquing(), 0.2);
        // A transform sets the position, while realign() works it out anew from the alignment
        // point. If the two differ for leaning text, a later change of its words would make it
        // jump.
        const ZrGePoint3d place = italic->position();
        italic->realign();
        EXPECT_TRUE(italic->position().isEqualTo(place)) << place.distanceTo(italic->position());
        italic->setHorizontalMode(ZrDbText::kCenter);
        italic->setVerticalMode(ZrDbText::kBase);
        const ZrGePoint3d held = italic->alignmentPoint();
        italic->transformBy(mirrorAcrossY());
        EXPECT_TRUE(italic->alignmentPoint().isEqualTo(mirrorAcrossY() * held));
    }
}

TEST_F(Texts, StandInColumnsInVerticalStyles)
{
    setFont(L"", true);
    ZrDbText text({0, 0, 0}, L"HHH", {}, 1);
    // Three letters of height 1 stand below each other, so the column reaches down past -3 while
    // it stays narrow. With right justification its end is at the point instead, and the lowest
    // edge comes up to about 0.
    EXPECT_LT(box(text)[1], -3);
    EXPECT_LT(box(text)[2], 0.6);
    text.setAlignmentPoint({0, 0, 0});
    text.setHorizontalMode(ZrDbText::kRight);
    EXPECT_NEAR(box(text)[1], 0, 0.7);
}

TEST_F(Texts, ComeBackFromUndoWithTheirStyle)
{
    auto* const text = new ZrDbText({1, 2, 0}, L"first", database.textstyle(), 3);
    text->setAlignmentPoint({4, 5, 0});
    text->setHorizontalMode(ZrDbText::kCenter);
    ZrDbObjectId id;
    ASSERT_EQ(zrdbPostToDb(text, &database, true, &id), Zorv::eOk);
    // The temporary pointer lives to the end of this statement, so the text is open while it is
    // measured and closed again before it is opened for writing below.
    const std::vector<double> before = box(*ZrDbObjectPointer<ZrDbText>(id));
    ZrDbText* changed = nullptr;
    ASSERT_EQ(zrdbOpenObject(changed, id, ZrDb::kForWrite), Zorv::eOk);
    // A negative height is refused with an error. The two changes after it do take effect, and
    // cancel() has to take both back together with the box that depends on them.
    EXPECT_EQ(changed->setHeight(-1), Zorv::eBadArgument);
    changed->setTextString(L"second");
    changed->setUpsideDown(true);
    changed->cancel();
    const ZrDbObjectPointer<ZrDbText> open(id);
    EXPECT_EQ(open->textString(), L"first");
    EXPECT_EQ(open->textStyle(), database.textstyle());
    EXPECT_EQ(box(*open), before);
}

TEST_F(Texts, AreMeasuredAndDrawnInTheCurrentStyle)
{
    ASSERT_GT(getts(0, &database), 0);
    EXPECT_EQ(getts(7, &database), 0);
    EXPECT_EQ(ts_rec.name, L"Standard");
    double low[2], high[2], mirroredLow[2], mirroredHigh[2];
    ASSERT_TRUE(txtbox(L"H%%d", 10, false, -1, false, 0, 0, 2, 0, low, high));
    EXPECT_NEAR(high[1], 10, 0.01);
    // The 2 in place of the 0 writes the text backward from the same start, so its left edge is
    // the negated right edge of the first box.
    ASSERT_TRUE(txtbox(L"H%%d", 10, false, -1, false, 2, 0, 2, 0, mirroredLow, mirroredHigh));
    EXPECT_EQ(mirroredLow[0], -high[0]);
    EXPECT_FALSE(txtbox(L"", 10, true, -1, false, 0, 0, 1, 0, low, high));

    // The lambda captures nothing and can still reach a static. As it outlives the test, it is
    // emptied before each run.
    static ZrDbExtents drawn;
    drawn = {};
    zrdbEditorHooks().drawSegment = [](const double from[3], const double to[3]) {
        drawn.grow({from[0], from[1], from[2]});
        drawn.grow({to[0], to[1], to[2]});
    };
    const double origin[3] = {100, 50, 0};
    ZrGePoint3d start, below;
    // Turned by a quarter, a letter of height 10 at (100, 50) has its top at x = 90 and runs
    // towards larger y.
    shpset(std::numbers::pi / 2, 10, origin, 2, 0, 0, ZrGeVector3d::kZAxis);
    EXPECT_TRUE(shtext(L"H", true, -1, false));
    getfontcurpos(start);
    EXPECT_TRUE(shdraw(10, false)); // a line feed
    getfontcurpos(below);
    mp_pop();
    // The hook is shared with other tests, so it must not go on pointing at this lambda.
    zrdbEditorHooks().drawSegment = nullptr;
    EXPECT_NEAR(drawn.minPoint().x, 90, 1e-9); // turned, its top looks to the left
    EXPECT_NEAR(drawn.maxPoint().x, 100, 1e-9);
    EXPECT_GT(drawn.minPoint().y, 50);
    // A line feed is 35/21 of the height, here 16.67. "Down" points along +x in turned text, so
    // only x is compared.
    EXPECT_NEAR(below.x - start.x, 10 * 35 / 21.0, 1e-9);

    wchar_t text[] = L"%%uA%%u%%pB";
    int length = -1, rules = 0;
    // The buffer is rewritten in place, which is why it is an array and not a literal. The length
    // goes in as -1 and comes back as 3, and the callback counts the lines through the untyped
    // pointer: one, under the A.
    process_uc_string(
        text, &length, {}, 1, [](const double*, const double*, void* count) { ++*static_cast<int*>(count); },
        &rules);
    EXPECT_EQ(std::wstring(text, static_cast<std::size_t>(length)), L"A\u00B1B");
    EXPECT_EQ(rules, 1);
}

TEST_F(Texts, OfAttributesFollowTheirPattern)
{
    ZrDbAttributeDefinition definition;
    EXPECT_EQ(definition.setTag(L"room no"), Zorv::eBadArgument);
    EXPECT_EQ(definition.setTag(L"room"), Zorv::eOk);
    definition.setTextString(L"none");
    definition.setPosition({1, 1, 0});
    definition.setPreset(true);
    ZrDbAttribute attribute;
    // The attribute takes its values from the definition and then the matrix: (1, 1, 0) scaled by
    // 3 gives (3, 3, 0), and the height triples. The tag comes out in capitals although it was set
    // in small letters.
    EXPECT_EQ(attribute.setAttributeFromBlock(&definition, ZrGeMatrix3d::scaling(3)), Zorv::eOk);
    EXPECT_EQ(attribute.tag(), L"ROOM");
    EXPECT_EQ(attribute.textString(), L"none");
    EXPECT_TRUE(attribute.isPreset());
    EXPECT_EQ(attribute.position(), ZrGePoint3d(3, 3, 0));
    EXPECT_NEAR(attribute.height(), 3 * definition.height(), 1e-12);
}

TEST_F(Texts, ShareTheirStylesWithFilesOfShapes)
{
    const TemporaryFolder own;
    const std::filesystem::path file = own / "zorv_test_shapes.shx";
    // The stream is a temporary, closed at the end of the statement, so the file is complete
    // before a style refers to it.
    std::ofstream(file, std::ios::binary) << zr::compileShapes("*5,5,BOX\n024,020,02C,028,0\n").bytes;
    auto* const record = new ZrDbTextStyleTableRecord;
    record->setIsShapeFile(true);
    record->setFileName(file.wstring().c_str());
    ZrDbTextStyleTable* styles = nullptr;
    ASSERT_EQ(database.getSymbolTable(styles, ZrDb::kForWrite), Zorv::eOk);
    ASSERT_EQ(styles->add(record), Zorv::eOk);
    // Both the record and the table have to be closed before the lookups below open them. The
    // record then lives on in the database, so its id can still be asked for.
    record->close();
    EXPECT_EQ(styles->add(new ZrDbTextStyleTableRecord), Zorv::eOk); // a second one without a name
    styles->close();

    ASSERT_GT(getts(1, &database), 0);
    EXPECT_TRUE(ts_rec.flags & TextStyleRecord::ShapeFile);
    EXPECT_EQ(findShape(L"box"), 5);
    ZrDbShape shape(5, record->objectId());
    shape.setPosition({10, 0, 0});
    shape.setSize(3);
    ZrDbExtents extents;
    shape.getGeomExtents(extents);
    // The compiled box is 2 units wide and high. At size 3 that makes 6, so from (10, 0) it
    // reaches to (16, 6).
    EXPECT_EQ(extents.maxPoint(), ZrGePoint3d(16, 6, 0));
    EXPECT_EQ(shape.name(), L"BOX");
    std::filesystem::remove(file);
}

TEST(FontNames, LeadToFilesAndBack)
{
    const CFontInfo& fonts = zrFontInfo();
    ZrString name, file, typeface;
    bool bold = false, italic = false;
    int charset = 0, pitch = 0, family = 0;
    ASSERT_TRUE(fonts.FontNameToFullName(L"Arial", true, false, name)); // not here, but a twin of it
    EXPECT_EQ(name, L"Arial Bold");
    ASSERT_TRUE(fonts.FullNameToFontName(name, typeface, bold, italic, charset, pitch, family));
    EXPECT_EQ(typeface, L"Arial");
    EXPECT_TRUE(bold);
    ASSERT_TRUE(fonts.FontNameToFile(typeface, bold, italic, file));
    EXPECT_EQ(fonts.GetFileNameWithoutPath(file), L"LiberationSans-Bold.ttf");
    ASSERT_TRUE(fonts.FileToFullFontName(file, name));
    // The way back from the file gives the name the file itself carries, not the one that was
    // asked for: Arial led to the twin, and the twin answers with its own name.
    EXPECT_EQ(name, L"Liberation Sans Bold");
    EXPECT_FALSE(fonts.FontNameToFile(L"No such typeface", false, false, file));
    EXPECT_FALSE(fonts.IsInstalledByFullName(L"No such typeface Bold"));
}

TEST(MissingFonts, AreReplacedByTheListOfTheUserOrOnDemand)
{
    // Plays the host: it hands out a font list of its own and counts how often it is asked for a
    // substitute. The folder is declared before the path because members are initialised in that
    // order and the path is built from it.
    class Host : public ZrDbHostApplicationServices
    {
    public:
        ~Host() override { std::filesystem::remove(list); }
        const wchar_t* getFontMapFileName() override { return L"fonts.map"; }
        Zorv::ErrorStatus findFile(wchar_t* out, int size, const wchar_t*, ZrDbDatabase*,
                                   FindFileHint hint) override
        {
            std::wcsncpy(out, list.wstring().c_str(), static_cast<std::size_t>(size));
            // The path is written for each request, but only the one for the font map is reported
            // as found. Fonts themselves are thus never found through this host.
            return hint == kFontMap ? Zorv::eOk : Zorv::eNotFound;
        }
        bool getSubstituteFont(wchar_t** name, const wchar_t*, int, int) override
        {
            ++asked;
            *name = strsave(L"txt.shx");
            return true;
        }

        const TemporaryFolder own;
        std::filesystem::path list = own / "zorv_test_fonts.map";
        int asked = 0;
    } host;
    std::ofstream(host.list) << "old.shx ; romans.shx\nno line\n";
    zrdbSetHostApplicationServices(&host);
    // Drops a list read earlier, so that the next lookup reads the one just written. It is done
    // again at the end, or later tests would still see these entries.
    unloadMaps();
    const auto load = [](const wchar_t* file, bool asks) {
        return shpload(file, 1, nullptr, asks, L"", nullptr, false, false, 1, 0, 0) != 0;
    };
    // Folder and case don't count in the lookup, and the blanks around the semicolon are dropped.
    // The line without a semicolon gives no entry and does no harm.
    EXPECT_STREQ(mapFontName(L"/far/OLD.shx"), L"romans.shx");
    EXPECT_TRUE(load(L"old", false));
    // A font that is neither there nor in the list fails when nobody may be asked. With asking
    // allowed the host's answer is kept, so the second load leaves the count at 1.
    EXPECT_FALSE(load(L"lost", false));
    EXPECT_TRUE(load(L"lost", true));
    EXPECT_TRUE(load(L"lost", true)); // the answer holds
    EXPECT_EQ(host.asked, 1);
    // The host is a local object, so the services must let go of it before the test ends.
    zrdbSetHostApplicationServices(nullptr);
    unloadMaps();
}
