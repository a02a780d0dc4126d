// Texts of paragraphs: their codes, and where their lines end and stand.
#include <cmath>
#include <numbers>

#include "database/annotative_objects.h"
#include "database/text/paragraph_layout.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "drawing.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"

namespace
{

// Makes the drawing's database the working one for the length of a test. The destructor of a
// derived class runs before that of its base, so the working database is unset before Drawing is
// torn down.
class Paragraphs : public Drawing
{
protected:
    Paragraphs() { zrdbHostApplicationServices()->setWorkingDatabase(&database); }
    ~Paragraphs() override { zrdbHostApplicationServices()->setWorkingDatabase(nullptr); }

    // What it becomes without its codes: a text for each run of letters that look alike.
    static std::vector<std::unique_ptr<ZrDbEntity>> pieces(const ZrDbMText& text)
    {
        // Exploding hands out new entities as bare pointers that the caller owns, so they go
        // straight into unique pointers.
        ZrArray<void*> made;
        EXPECT_EQ(text.explode(made), Zorv::eOk);
        std::vector<std::unique_ptr<ZrDbEntity>> all;
        for (void* const each : made)
            all.emplace_back(static_cast<ZrDbEntity*>(each));
        return all;
    }

    // "one|two": texts from left to right and line by line.
    static std::string lines(const ZrDbMText& text)
    {
        std::string all;
        // Comparing with NAN is false, so the first piece starts no new line. After that a bar is
        // put wherever the height differs from that of the piece before.
        double y = NAN;
        for (const auto& piece : pieces(text))
            if (const auto* const line = ZrDbText::cast(piece.get())) {
                if (std::fabs(line->position().y - y) > 1e-9 && !all.empty())
                    all += '|';
                y = line->position().y;
                all += zr::toUtf8(line->textString());
            } else
                all += " and a line";
        // Pieces that are no texts leave their mark as well. None of the expected strings has it,
        // so a separate underline would fail the test.
        return all;
    }

    static ZrDbExtents boxOf(const ZrDbEntity& text)
    {
        ZrDbExtents extents;
        EXPECT_EQ(text.getGeomExtents(extents), Zorv::eOk);
        return extents;
    }
};

} // namespace

TEST_F(Paragraphs, BreakTheirLinesAtTheWidthOfTheColumn)
{
    // A width of 0 means no column, and the line is broken by its codes alone. With 5.5 letters
    // two pairs fit, but three pairs are six letters even without their blanks. In the last case
    // the empty paragraph between two breaks has no pieces, so it shows as a single bar.
    const struct {
        const wchar_t* contents;
        double letters; // width of the column in letters, which are all alike
        const char* lines;
    } cases[] = {
        {L"HH HH HH", 0, "HH HH HH"},
        {L"HH HH HH", 5.5, "HH HH|HH"},
        {L"HH HH   HH", 5.5, "HH HH|HH"}, // blanks at the end of a line count for nothing
        {L"HH\\~HH HH", 3, "HH HH|HH"},   // neither joined words nor long ones are parted
        {L"HHHHHHHH H", 3, "HHHHHHHH|H"},
        {L"H{\\LH} H", 2.5, "H%%uH|H"}, // one word, though it changes its look
        {L"H{\\KH} H", 2.5, "H%%kH|H"}, // without a line of its own
        {L"\u5C71\u5C71\u5C71", 0.1, "\u5C71|\u5C71|\u5C71"},
        {L"H\\PH\nH\\P\\PH", 0, "H|H|H|H"},
    };
    ZrDbMText text;
    text.setContents(L"HH");
    const double two = text.actualWidth();
    text.setContents(L"HHH");
    // The width of one letter is the difference between three and two of them, so whatever both
    // widths have in common, such as margins, cancels out.
    const double letter = text.actualWidth() - two;
    for (const auto& test : cases) {
        text.setContents(test.contents);
        text.setWidth(test.letters * letter);
        EXPECT_EQ(lines(text), test.lines) << zr::toUtf8(ZrString(test.contents));
    }
}

TEST_F(Paragraphs, ShowWhatIsNoCodeAsItStands)
{
    // Complete codes vanish or become their letters, while a code without its semicolon and a
    // closing brace without an opening one stay as typed. A fraction after a digit gets a blank
    // before it, as 6 and 1/4 would otherwise read as 61/4.
    const struct {
        const wchar_t *contents, *text;
    } cases[] = {
        {L"a\\\\P \\{b\\} 50%%d \\U+00E9", L"a\\P {b} 50\u00B0 \u00E9"},
        {L"C:\\zoo\\", L"C:\\zoo\\"},
        {L"}a{b", L"}ab"},
        {L"\\H2", L"\\H2"}, // without its end
        {L"\\fArial|b1;a\\Sx/y;\\C1;b\\pi2;\\PX", L"ax/yb\nX"},
        {L"{\\H2x;\\S3^ ;}", L"\u00B3"},
        {L"6{\\A1;\\S1/4;}", L"6 1/4"},
    };
    ZrDbMText text;
    for (const auto& test : cases) {
        text.setContents(test.contents);
        EXPECT_EQ(text.text(), test.text) << zr::toUtf8(ZrString(test.contents));
    }
}

TEST_F(Paragraphs, CodesHoldUntilTheirBraceEnds)
{
    ZrDbMText text;
    text.setTextHeight(2);
    text.setContents(L"a{\\H3;b{\\H2x;\\C1;\\W0.5;c}d}e\\Q10;f");
    const auto all = pieces(text);
    std::vector<double> heights;
    for (const auto& piece : all)
        heights.push_back(ZrDbText::cast(piece.get())->height());
    // The letter b takes the height 3 and c twice that, 6. Each closing brace brings back what
    // held before it: 3 for d and 2 for e, which f keeps, as the slant doesn't change the height.
    EXPECT_EQ(heights, (std::vector<double>{2, 3, 6, 3, 2, 2}));
    const auto* const c = ZrDbText::cast(all[2].get());
    EXPECT_EQ(c->colorIndex(), 1);
    EXPECT_EQ(c->widthFactor(), 0.5);
    EXPECT_TRUE(all[3]->color().isByLayer());
    // The code gives degrees and the text answers in radians: 10 degrees are pi / 18.
    EXPECT_NEAR(ZrDbText::cast(all[5].get())->obliquing(), std::numbers::pi / 18, 1e-12);

    // Single texts have no tracking, so their letters stand alone.
    text.setContents(L"\\T2;abc");
    const auto letters = pieces(text);
    ASSERT_EQ(letters.size(), 3u);
    EXPECT_GT(ZrDbText::cast(letters[2].get())->position().x, 2 * 2);

    // What nobody could read isn't meant.
    text.setContents(L"\\H1e300;\\T-1;\\W0;\\H1e9x;\\H1e9x;a");
    // Impossible heights, tracking and widths are passed over. Factors don't pile up without end
    // either: a height of 2 grown twice by 1e9 would be 2e18, far above this bound.
    EXPECT_LT(text.actualWidth(), 2e9);
    text.setContents(L"a{\\H3;b{\\H2x;c}}");

    // Heights in the contents grow with the text.
    ASSERT_EQ(text.transformBy(ZrGeMatrix3d::scaling(10)), Zorv::eOk);
    // The scaling turns the 3 in the code into 30, but the factor 2x stays a factor, which makes
    // 60. Scaling it too would give 600.
    EXPECT_EQ(ZrDbText::cast(pieces(text)[2].get())->height(), 60);
}

TEST_F(Paragraphs, HangFromTheirAttachmentPoint)
{
    ZrDbMText text;
    text.setLocation({50, 50, 0});
    text.setTextHeight(2);
    text.setContents(L"HHH\\PH\\PHH");
    // The first line is as tall as its letters, 2, and each further line adds 5/3 of the height: 2
    // + 2 * 10/3 is about 8.67.
    const double tall = 2 + 2 * 2 * 5.0 / 3, gap = 0.5; // letters don't fill all of their width
    EXPECT_NEAR(text.actualHeight(), tall, 1e-9);
    for (int point = ZrDbMText::kTopLeft; point <= ZrDbMText::kBottomRight; ++point) {
        text.setAttachment(static_cast<ZrDbMText::AttachmentPoint>(point));
        // The points are numbered from 1, row by row. For 6, the middle right, side is 2 and row
        // is 1: the text ends at x = 50, begins its whole width before that, and has its top half
        // its height above 50.
        const int side = (point - 1) % 3, row = (point - 1) / 3;
        const ZrDbExtents seen = boxOf(text);
        EXPECT_NEAR(seen.maxPoint().y, 50 + tall * row / 2, 0.01) << point;
        EXPECT_NEAR(seen.minPoint().y, 50 + tall * row / 2 - tall, 0.01) << point;
        EXPECT_NEAR(seen.minPoint().x, 50 - text.actualWidth() * side / 2, gap) << point;
        EXPECT_NEAR(seen.maxPoint().x, 50 + text.actualWidth() * (2 - side) / 2, gap) << point;
    }
    ZrArray<ZrGePoint3d> corners;
    text.getBoundingPointsByLine(corners);
    // Four corners for each of the three lines.
    EXPECT_EQ(corners.length(), 12);

    text.setLineSpacingFactor(2);
    text.setContents(L"H\\P\\H6;H");
    // By default the tallest letters of a line set its distance: 2 + 2 * 6 * 5/3 = 22. With exact
    // spacing the height of the text itself counts, 2 + 2 * 2 * 5/3, whatever the codes in the
    // line say.
    EXPECT_NEAR(text.actualHeight(), 2 + 2 * 6 * 5.0 / 3, 1e-9);
    text.setLineSpacingStyle(ZrDbMText::kExactly);
    EXPECT_NEAR(text.actualHeight(), 2 + 2 * 2 * 5.0 / 3, 1e-9);
}

TEST_F(Paragraphs, AlignAndIndentTheirLines)
{
    ZrDbMText text;
    text.setTextHeight(2);
    text.setWidth(40);
    const auto startOf = [&](std::size_t piece) {
        return ZrDbText::cast(pieces(text)[piece].get())->position().x;
    };
    // Indents and tabs are in text heights, here 2. The first line starts at 5 - 3 = 2 heights,
    // which is 4, and the tab at 8 heights is 16.
    text.setContents(L"\\pi-3,l5,t8;H\tH");
    EXPECT_NEAR(startOf(0), 4, 1e-9);
    EXPECT_NEAR(startOf(1), 16, 1e-9);
    // Letters end at some tabs, and have their middle at others.
    text.setContents(L"\\pxtc8,r16;H\tHH\tHHHH");
    // The tabs stand at 8 * 2 = 16 and 16 * 2 = 32. Two letters with their middle at 16 start one
    // letter before it, and four letters that end at 32 start four before it.
    const double letter = 16 - startOf(1), last = 32 - startOf(2);
    EXPECT_NEAR(last, 4 * letter, 0.5);
    EXPECT_NEAR(boxOf(text).maxPoint().x, 32, 0.5);
    EXPECT_EQ(text.actualHeight(), 2);
    text.setContents(L"\\pqr;HHHH\\P\\pqc;HHHH");
    // With a line of width w, the right-aligned one starts at 40 - w and the centred one at 20 - w
    // / 2, so the first distance is twice the second.
    EXPECT_NEAR(40 - startOf(0), 2 * (20 - startOf(1)), 1e-9);
    text.setContents(L"\\pqj;HHHH HHHH HHHH HHHH HHHH HHHH HHHH");
    EXPECT_GT(pieces(text).size(), 4u); // wider gaps part the words of a full line
    EXPECT_NEAR(boxOf(text).maxPoint().x, 40, 0.5);
}

TEST_F(Paragraphs, StayReadableInMirrorsWhenAsked)
{
    ZrDbMText text;
    text.setLocation({1, 0, 0});
    text.setContents(L"Fox\\Pfoxes");
    const ZrDbExtents before = boxOf(text);
    for (const bool shown : {true, false}) {
        // With mirrored texts allowed, normal and direction turn over. Without them both stay, and
        // just the place is mirrored. The box has to be the mirror image in either case.
        database.setMirrtext(shown);
        const std::unique_ptr<ZrDbMText> copy(ZrDbMText::cast(text.clone()));
        ASSERT_EQ(copy->transformBy(ZrGeMatrix3d::mirroring(ZrGePlane({}, ZrGeVector3d::kXAxis))), Zorv::eOk);
        EXPECT_EQ(copy->normal().z, shown ? -1 : 1);
        EXPECT_NEAR(copy->direction().x, shown ? -1 : 1, 1e-12);
        EXPECT_NEAR(boxOf(*copy).minPoint().x, -before.maxPoint().x, 1e-9);
        EXPECT_NEAR(boxOf(*copy).maxPoint().y, before.maxPoint().y, 1e-9);
    }
    text.setNormal(-ZrGeVector3d::kZAxis); // mirror writing, whose letters go on standing
    text.setDirection({-1, 2, 0});
    text.transformBy(ZrGeMatrix3d::mirroring(ZrGePlane({}, ZrGeVector3d::kXAxis)));
    // The setting is still off from the last turn of the loop. The mirror makes (1, 2) of the
    // direction (-1, 2), and the text is then turned by half a circle to (-1, -2): the same slope,
    // but y below 0.
    EXPECT_NEAR(text.direction().y / text.direction().x, 2, 1e-9);
    EXPECT_LT(text.direction().y, 0);
    EXPECT_EQ(text.normal().z, -1);
}

TEST_F(Paragraphs, AreReshapedByTheEndOfTheirColumn)
{
    ZrDbMText text;
    text.setWidth(10);
    text.setAttachment(ZrDbMText::kTopRight);
    // The text hangs from its right side, so pulling the other end 5 to the left widens the column
    // from 10 to 15 and leaves the location alone. The 3 upwards doesn't count.
    EXPECT_EQ(text.moveGripPointsAt({1}, {-5, 3, 0}), Zorv::eOk);
    EXPECT_EQ(text.width(), 15);
    EXPECT_EQ(text.location(), ZrGePoint3d());
    // Going 20 to the right would leave a width of -5. The refusal must not have changed anything.
    EXPECT_NE(text.moveGripPointsAt({1}, {20, 0, 0}), Zorv::eOk);
    EXPECT_EQ(text.width(), 15);
    // Both grips together move the text instead of reshaping it.
    EXPECT_EQ(text.moveGripPointsAt({0, 1}, {1, 1, 0}), Zorv::eOk);
    EXPECT_EQ(text.location(), ZrGePoint3d(1, 1, 0));
}

TEST_F(Paragraphs, OfAttributesFollowTheirBlock)
{
    ZrDbMText text;
    text.setLocation({3, 1, 0});
    text.setRotation(0.3);
    text.setWidth(12);
    text.setContents(L"Room {\\H2;with} a\\Pview");
    ZrDbAttributeDefinition definition;
    definition.setTag(L"ROOM");
    ASSERT_EQ(definition.setMTextAttribute(&text), Zorv::eOk);
    ZrArray<ZrGePoint3d> patterns;
    text.getBoundingPoints(patterns);

    // The right factor works first: the text is scaled by 3, then turned by one radian.
    const ZrGeMatrix3d grown = ZrGeMatrix3d::rotation(1, ZrGeVector3d::kZAxis) * ZrGeMatrix3d::scaling(3);
    for (const ZrGeMatrix3d& change :
         {grown, grown * ZrGeMatrix3d::mirroring(ZrGePlane({}, ZrGeVector3d::kXAxis)),
          ZrGeMatrix3d::mirroring(ZrGePlane({}, ZrGeVector3d::kYAxis))}) {
        ZrDbAttribute attribute;
        ASSERT_EQ(attribute.setAttributeFromBlock(&definition, change), Zorv::eOk);
        ZrArray<ZrGePoint3d> corners, copies;
        attribute.getBoundingPoints(corners);
        const std::unique_ptr<ZrDbMText> copy = attribute.getMTextAttribute();
        ASSERT_TRUE(copy);
        copy->getBoundingPoints(copies);
        for (int i = 0; i < 4; ++i) {
            // The corners of the attribute and those of the paragraphs it hands out have to agree
            // with the transformed pattern, with mirrors too.
            EXPECT_TRUE(corners[i].isEqualTo(change * patterns[i])) << i;
            EXPECT_TRUE(copies[i].isEqualTo(change * patterns[i])) << i;
        }
    }

    // A line becomes paragraphs and a line again.
    ZrDbAttribute line;
    // Read as contents, the \\P would break the line and the braces would vanish, so the
    // conversion has to escape them and the way back has to undo that.
    line.setTextString(L"C:\\Part {1}");
    line.setPosition({2, 2, 0});
    const ZrDbExtents before = boxOf(line);
    ASSERT_EQ(zrdbiConvertIntoMTextAttribute(line), Zorv::eOk);
    EXPECT_EQ(line.getMTextAttribute()->text(), L"C:\\Part {1}");
    EXPECT_LT(boxOf(line).minPoint().distanceTo(before.minPoint()), 1e-9);
    ASSERT_EQ(line.setMTextAttribute(nullptr), Zorv::eOk);
    EXPECT_EQ(line.textString(), L"C:\\Part {1}");
    EXPECT_LT(boxOf(line).maxPoint().distanceTo(before.maxPoint()), 1e-9);
}

TEST_F(Paragraphs, GrowWithTheirAnnotationScale)
{
    auto* const made = new ZrDbMText;
    made->setWidth(10);
    made->setContents(L"\\H2;a");
    ZrDbObjectId id;
    ASSERT_EQ(zrdbPostToDb(made, &database, true, &id), Zorv::eOk);
    const ZrDbObjectPointer<ZrDbMText> text(id, ZrDb::kForWrite);
    ASSERT_EQ(ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, true), Zorv::eOk);
    const auto* const scales =
        database.objectContextManager()->contextCollection(zrdbAnnotationScaleCollectionName());
    const std::unique_ptr<ZrDbAnnotationScale> half(ZrDbAnnotationScale::cast(scales->getContext(L"1:2")));
    ZrDbObjectContextPE::getObjectContextPE(text)->addContext(text, zrdbAnnotationScaleCollectionName(),
                                                              half.get());
    ASSERT_EQ(ZrDbAnnotativeObjectPE::of(text)->applyScale(text, half->uniqueIdentifier()), Zorv::eOk);
    // At 1:2 all lengths are doubled. The height written in the contents has to follow, or that
    // letter would keep its old size beside the others.
    EXPECT_EQ(text->width(), 20);
    EXPECT_EQ(text->textHeight(), 2);
    EXPECT_EQ(text->contents(), L"\\H4;a");
}
