/*
 * Drives the input boxes beside the pointer: what they show, what may be typed in them, and which
 * point or size the command gets in the end. A typical test starts a command, moves the pointer so
 * that the boxes come up, types or clicks, and then compares the drawing, the prompt or the last
 * point. DYNMODE decides whether the boxes at the pointer, the sizes on the dragged object or both
 * take the keys, so several tests run in more than one mode. Later tests call the functions
 * through which modules fill and steer the boxes.
 */
#include "dynamicinput/CZrPointerInput.h"
#include "modules/prompts/dynamic_input.h"
#include "support/CurveDrafting.h"

#include "application/current_drawing.h"
#include "cursor/SnapMarker.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimData.h"
#include "database/ZrDbSpace.h"
#include "dragging/ZrDynamicDimManager.h"
#include "dynamicinput/box_picture.h"
#include "dynamicinput/prompt_parts.h"
#include "pal/messages.h"
#include "pal/Seat.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/request_bits.h"
#include "requests/upacket.h"
#include "viewports//ZrViewport.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

using namespace ZrDynInput;

namespace
{
// Snaps and tracking are off at the start, so that the pointer counts exactly where a test puts
// it. Tests that need them turn them on themselves.
struct PointerInput : CurveDrafting {
    void SetUp() override
    {
        CurveDrafting::SetUp();
        set(L"OSMODE", 0);
        set(L"DIZUDIVE", 0);
        set(L"DYNMODE", 1);
    }
    // Cancels first, so that no command is still asking while the variables are set, and leaves
    // the base class for last, in the reverse order of SetUp.
    void TearDown() override
    {
        cancel();
        set(L"DYNMODE", 0);
        set(L"DYNPIFORMAT", 0);
        set(L"DYNPICOORDS", 0);
        set(L"DIZUDIVE", 63);
        set(L"OSMODE", 4133);
        CurveDrafting::TearDown();
    }
    // Joins the texts of the boxes with a bar, as in "5.0001 | < 53°". The bar depends on the text
    // so far, so an empty first box leaves none behind. There has to be a current pointer input.
    std::string boxes()
    {
        std::string text;
        for (const CZrDynInputData& field : CZrPointerInput::current()->fields())
            text += (text.empty() ? "" : " | ") + std::string(zr::toUtf8(field.text(true)));
        return text;
    }
};
} // namespace

TEST_F(PointerInput, KnowsWhatRequestsTake)
{
    constexpr unsigned notNegative = InputControl::NotNegative, notZero = InputControl::NotZero;
    // The strict check is for a finished answer, the loose one for text that is still being typed:
    // a lone @ passes the loose check and fails the strict one. An @ is taken in the first box but
    // not in the second.
    const struct {
        DiFieldType type;
        const wchar_t* text;
        unsigned request;
        bool isStrict, isFirst;
        int validity;
    } cases[] = {
        {Distance, L"-5", 0, true, false, CZrDynInputData::Valid},
        {Distance, L"--5", 0, true, false, CZrDynInputData::Valid},
        {Distance, L"", 0, true, false, CZrDynInputData::Empty},
        {Distance, L"1x", 0, true, false, CZrDynInputData::Invalid},
        {X, L"@12", 0, true, true, CZrDynInputData::Valid},
        {Y, L"@12", 0, true, false, CZrDynInputData::Invalid},
        {X, L"@", 0, false, true, CZrDynInputData::Valid}, // the beginning of one
        {X, L"@", 0, true, true, CZrDynInputData::Invalid},
        {Distance, L"und", InputControl::MatchKeywords, false, false, CZrDynInputData::OneKeyword},
        {Distance, L"mid", 0, false, false, CZrDynInputData::OneKeyword}, // an object snap
        {ShortInteger, L"12abc", 0, true, false, CZrDynInputData::Valid},
        {ShortInteger, L"40000", 0, true, false, CZrDynInputData::Invalid},
        {LongInteger, L"40000", 0, true, false, CZrDynInputData::Valid},
        {LongInteger, L"0", notZero, true, false, CZrDynInputData::Invalid},
        {LongInteger, L"-3", notZero, true, false, CZrDynInputData::Valid},
        {LongInteger, L"-3", notZero | notNegative, true, false, CZrDynInputData::Invalid},
        {Angle, L"45", 0, true, false, CZrDynInputData::Valid},
        {Real, L"x", 0, true, false, CZrDynInputData::Invalid},
    };
    for (const auto& c : cases) {
        upacket request;
        request.controlBits = c.request;
        // The names before the underscore are the local ones, those behind it the global ones.
        // "und" is enough to find Undo, whatever its case.
        request.keywordList = L"Undo _ Undo";
        CZrDynInputData field;
        field.fieldType = c.type;
        field.value = c.text;
        field.isFirst = c.isFirst;
        EXPECT_EQ(field.validate(&request, c.isStrict, false), c.validity) << zr::toUtf8(c.text) << c.type;
    }
}

TEST_F(PointerInput, TellsRequestsInsideEachOtherApart)
{
    using Type = CDynInputContextReactor;
    // Several requests can be open at once, and the more particular one wins: a distance over a
    // point, a factor over a distance, a color over an integer. An angle together with a real
    // number gives no kind at all.
    const struct {
        unsigned open;
        DiValueType asked;
    } cases[] = {{Type::Point, PointValue},
                 {Type::Point | Type::Distance, DistanceValue},
                 {Type::Factor | Type::Distance, FactorValue},
                 {Type::Keyword | Type::Drag, OnlyKeywords},
                 {Type::Point | Type::Selection, SelectionValue},
                 {Type::Integer | Type::Colour, ColourValue},
                 {Type::Angle | Type::Real, NoValue}};
    for (const auto& [open, asked] : cases)
        EXPECT_EQ(Type::mapInputTypeToValueType(open), asked) << open;
}

TEST_F(PointerInput, ReadsOptionsFromPrompts)
{
    // The brackets, the default and the colon go, but the word "or" stays with the question.
    const PromptParts prompt = ::partsOf(L"Specify point or [Undo/Close/eXit] <Close>: ");
    EXPECT_EQ(prompt.question, L"Specify point or");
    EXPECT_EQ(prompt.options, (std::vector<ZrString>{L"Undo", L"Close", L"eXit"}));
    EXPECT_EQ(prompt.defaultValue, L"Close");
    // The capitals and digits are what has to be typed, so the words in parentheses and the small
    // r of TTr fall away. A name without capitals is typed in full.
    const struct {
        const wchar_t *option, *typed;
    } forms[] = {
        {L"eXit", L"X"}, {L"Undo", L"U"}, {L"TTr (tan tan radius)", L"TT"}, {L"2P", L"2P"}, {L"all", L"all"}};
    for (const auto& [option, typed] : forms)
        EXPECT_EQ(typedFormOf(option), typed);
}

// It shows the length or the angle, as at the command line.
TEST_F(PointerInput, TakesPlacesWhereSizesAreAskedFor)
{
    for (const int boxes : {0, 1, 2, 3}) {
        newDrawing();
        set(L"DYNMODE", boxes);
        // The first circle gets its radius from a place, and 3,5 is 2 away from 3,3. The second
        // gets it from a relative place, 4 straight up.
        type("CIRCLE 3,3\n");
        move({400, 300});
        type("3,5\nCIRCLE 3,3\n");
        move({400, 300});
        type("@4<90\nID 0,0\n");
        EXPECT_EQ(prompt(), "Command: ") << boxes;
        std::vector<double> radii;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            radii.push_back(ZrDbCircle::cast(walk.impEntity())->radius());
        EXPECT_EQ(radii, (std::vector{2., 4.})) << boxes;
        cancel();
    }
}

TEST_F(PointerInput, SendsWhatIsTypedInItsBoxes)
{
    // In format 0 the boxes are length and angle, in format 1 they are X and Y. From 1,1 a length
    // of 10 at 45 degrees gives 1 + 7.071 = 8.071 both ways. A comma or < between the numbers
    // overrules the format, and # counts from the origin even where the boxes are relative.
    const struct {
        int format, absolute;
        const char *typed, *drawn;
    } cases[] = {{0, 0, "10\t45\n", "line 1,1 8.071,8.071\n"},
                 {1, 0, "10\t45\n", "line 1,1 11,46\n"},
                 {1, 1, "10\t45\n", "line 1,1 10,45\n"},
                 {0, 0, "10,45\n", "line 1,1 11,46\n"}, // the separator says what they are
                 {1, 0, "10<90\n", "line 1,1 1,11\n"},
                 {0, 0, "#10,45\n", "line 1,1 10,45\n"},
                 {0, 0, "\t90\n", "line 1,1 1,6\n"},       // as far as the pointer is
                 {0, 0, "5\n", "line 1,1 3.999,5.001\n"}}; // and where it is
    for (const auto& [format, absolute, typed, expected] : cases) {
        newDrawing();
        set(L"DYNPIFORMAT", format);
        set(L"DYNPICOORDS", absolute);
        type("LINE\n1,1\n");
        // The pointer is 3 to the right and 4 up, thus 5 away. An empty box takes its value from
        // there, short of the pixel it is rounded to, which is why 3.999 and 5.001 come out.
        moveTo(4, 5);
        EXPECT_TRUE(ZrApViewImp::getImp(curView())->hasActiveDynInputWindow());
        type(typed);
        // The typed text ends with the point, and this empty answer ends LINE.
        type("\n");
        EXPECT_EQ(drawn(), expected) << typed << format;
        EXPECT_EQ(prompt(), "Command: ") << typed;
    }
}

TEST_F(PointerInput, TellsAnAngleUpFromAHeight)
{
    // A second < is the angle out of the plane, and 10 * sin 30 = 5 is the height. Behind a comma
    // the number is the height itself.
    for (const auto& [typed, height] : {std::pair{"10<90<30\n", 5.}, {"10<90,3\n", 3.}}) {
        type("LINE\n1,1\n");
        moveTo(4, 5);
        type(typed);
        EXPECT_NEAR(lastInputPoint().z, height, 1e-9) << typed;
        type("\n");
    }
}

TEST_F(PointerInput, TakesBearingsWhereItShowsThem)
{
    set(L"AUNITS", 4);
    // In these units east is the X axis, so N90dE leads to 11,1 and a lone s to 1,-9. A plain 90
    // is still counted from the X axis and leads up.
    for (const auto& [typed, expected] : {std::pair{"10\tN90dE\n", "line 1,1 11,1\n"},
                                          {"10\ts\n", "line 1,1 1,-9\n"},
                                          {"10\t90\n", "line 1,1 1,11\n"}}) {
        // Angle units belong to the drawing, so they are set again after each new one.
        newDrawing();
        set(L"AUNITS", 4);
        type("LINE\n1,1\n");
        moveTo(4, 5);
        type(typed);
        type("\n");
        EXPECT_EQ(drawn(), expected) << typed;
    }
}

// Also in the angle beside the line, and whichever side the pointer is on.
TEST_F(PointerInput, TakesBearingsInTheSizesOfWhatIsDrawn)
{
    set(L"DYNMODE", 3);
    for (const auto& [typed, expected] : {std::pair{"10\tN90dE\n", "line 1,1 11,1\n"},
                                          {"10\tn\n", "line 1,1 1,11\n"},
                                          {"10\t90\n", "line 1,1 1,-9\n"}}) {
        newDrawing();
        set(L"AUNITS", 4);
        type("LINE\n1,1\n");
        // Below the start of the line, so a plain 90 is counted down to 1,-9. Bearings name their
        // direction themselves and don't care about the side.
        moveTo(4, 0.5);
        type(typed);
        type("\n");
        EXPECT_EQ(drawn(), expected) << typed;
    }
}

TEST_F(PointerInput, HoldsThePointerToWhatIsTyped)
{
    type("LINE\n1,1\n");
    moveTo(4, 5);
    const Imvel::Image shown = picture();
    set(L"DYNMODE", 0);
    EXPECT_NE(picture(), shown) << "they go at once";
    set(L"DYNMODE", 1);
    // Moving away and back makes the boxes come up again at the same place, so the whole picture
    // can be compared.
    moveTo(4.5, 5);
    moveTo(4, 5);
    EXPECT_EQ(picture(), shown);
    EXPECT_EQ(boxes(), "5.0001 | < 53\xC2\xB0");
    // The tab holds the length at 3 and leaves the angle free. The click at 1,7 gives only the
    // direction, straight up, so the point is 1,4.
    type("3\t");
    clickAt(1, 7);
    type("\n");
    EXPECT_NEAR(lastInputPoint().distanceTo({1, 1, 0}), 3, 1e-9);
    EXPECT_GT(lastInputPoint().y, 3.9);
}

// Whatever it snaps to, on whichever side it is, and also where a single value is asked for.
TEST_F(PointerInput, HeldValuesCountWhereverThePointerIs)
{
    constexpr const char* corner = "LINE 4,3 8,3 \n";
    // The end of the corner line at 4,3 is 5 from the origin, so a held length of 10 goes twice as
    // far, to 8,6. With X held at 6 the snap still gives the Y, and the center is 6,3.
    const struct {
        const char *asked, *held;
        ZrGePoint2d clicked;
        const char* drawn;
    } cases[] = {
        {"LINE\n0,0\n", "10\t", {4, 3}, "line 0,0 8,6\n"},
        {"LINE\n0,0\n", "10\t90\t", {4, 3}, "line 0,0 0,10\n"},
        {"CIRCLE 0,0 1\nMOVE L \n0,0\n", "10\t90\t", {3, -5}, "circle 0,10 r1\n"},
        {"CIRCLE\n", "6\t", {4, 3}, "circle 6,3 r1\n"},
        {"CIRCLE\n", "6,1,2\t", {4, 3}, "circle 6,1 r1\n"},
        {"CIRCLE 1,1 1\nSCALE L \n1,1\n", "2\t", {8, 6}, "circle 1,1 r2\n"},
        {"LINE 0,0 1,0 \nROTATE L \n0,0\n", "90\t", {8, 1}, "line 0,0 0,1\n"},
    };
    for (const int mode : {1, 3})
        for (const auto& [asked, held, clicked, expected] : cases) {
            newDrawing();
            set(L"DYNMODE", 0);
            set(L"OSMODE", 1);
            // Drawn while the boxes are off, so that the pointer left by the previous case has no
            // say in it.
            type(corner);
            const std::string before = drawn();
            set(L"DYNMODE", mode);
            type(asked);
            // First beside the place, so that the boxes are up and take the held values before the
            // click.
            moveTo(clicked.x + 0.5, clicked.y);
            type(held);
            clickAt(clicked.x, clicked.y);
            // After its center CIRCLE still wants a radius, while for the others an empty answer
            // is enough.
            type(std::string(asked) == "CIRCLE\n" ? "1\n" : "\n");
            cancel();
            EXPECT_EQ(drawn(), before + expected) << asked << held << mode;
        }
}

// From the end of the other line to the right, as the pointer shows.
TEST_F(PointerInput, ASizeTypedOnAWayFromElsewhereCountsAlongIt)
{
    type("LINE 1,1 4,3 \n");
    set(L"DIZUDIVE", 63);
    set(L"OSMODE", 1);
    set(L"DYNMODE", 3);
    type("LINE\n0,0\n");
    moveTo(4, 3);
    // Resting on the end point makes it a place to track from. The 3 then counts from 4,3 to 7,3
    // and not from 0,0, where the new line begins.
    wait(1500);
    moveTo(4.5, 3);
    moveTo(6, 3);
    type("3\n\n");
    set(L"DYNMODE", 0);
    type("CIRCLE @ 1\n"); // and there it was answered
    EXPECT_EQ(drawn(), "line 1,1 4,3\nline 0,0 7,3\ncircle 7,3 r1\n");
}

TEST_F(PointerInput, AnswersWithTypedSizesAreTheLastPoint)
{
    set(L"DYNMODE", 3);
    type("CIRCLE\n2P\n0,0\n");
    moveTo(3, 4);
    // The second point is 0,10, so the circle lies around 0,5. The @ afterwards has to mean that
    // point and not the center or the pointer.
    type("10\t90\n");
    set(L"DYNMODE", 0);
    type("CIRCLE @ 1\n");
    EXPECT_EQ(drawn(), "circle 0,5 r5\ncircle 0,10 r1\n");
}

// And not from where the line begins, whose length is shown. What is held for one point isn't for the next.
TEST_F(PointerInput, NumbersBelongToThePointThatIsAskedFor)
{
    // The \v stands for a click at 8,3. After FROM, 2 at 90 degrees counts from 4,3 and gives 4,5.
    // For M2P the tab holds 4,3 against the click, and the middle between it and 2,1 is 3,2. With
    // .xz the X comes from 4,3 and the 2 is the missing Y.
    const std::pair<const char*, const char*> cases[] = {{"FROM\n#4,3\n2\t90\n", "line 0,0 4,5\n"},
                                                         {"M2P\n#4,3\t\v#2,1\n", "line 0,0 3,2\n"},
                                                         {"TK\n#4,3\n2\t0\t\v\n", "line 0,0 6,3\n"},
                                                         {".xz\n#4,3\n2\n", "line 0,0 4,2\n"}};
    for (const int mode : {1, 3})
        for (const auto& [typed, expected] : cases) {
            newDrawing();
            set(L"DYNMODE", mode);
            type("LINE\n#0,0\n");
            moveTo(8, 3);
            // Goes key by key, since the clicks have to come between the letters.
            for (const char* each = typed; *each; ++each)
                *each == '\v' ? clickAt(8, 3) : type(std::string(1, *each));
            type("\n");
            EXPECT_EQ(drawn(), expected) << typed << mode;
            cancel();
        }
}

TEST_F(PointerInput, AnAngleThatIsTypedHoldsWhereThePointerSnaps)
{
    type("LINE 4,3 8,3 \n");
    set(L"OSMODE", 1);
    type("LINE 0,0 <90\n");
    // The snap gives 4,3, but with the angle held at 90 only its height counts, so the line ends
    // at 0,3.
    clickAt(4, 3);
    type("\n");
    EXPECT_EQ(drawn(), "line 4,3 8,3\nline 0,0 0,3\n");
}

TEST_F(PointerInput, ReadsSignsAndBearingsAsAtThePrompt)
{
    for (const int mode : {1, 3})
        for (const auto& [typed, expected] : {std::pair{"LINE\n@\n#7,7\n\n", "line -5,5 -7,7\n"},
                                              {"LINE\n#1,1\n@*3,0\n\n", "line -1,1 2,1\n"},
                                              {"LINE\n#1,1\n5<N90dE\n\n", "line -1,1 -1,6\n"}}) {
            newDrawing();
            // After this turn the user's x,y is -y,x in the world, and ID makes 5,5 the last
            // point, which is -5,5 there. So @ begins the line at -5,5. The asterisk in @*3,0
            // counts along the world's axes instead: -1 + 3 = 2.
            type("UCS Z 90\nID 5,5\n");
            set(L"DYNMODE", mode);
            moveTo(3, 4);
            type(typed);
            type("UCS W\n");
            EXPECT_EQ(drawn(), expected) << typed << mode;
        }
}

TEST_F(PointerInput, HoldsItsValuesWhileAnotherCommandAsks)
{
    type("LINE\n1,1\n");
    moveTo(4, 5);
    type("3\t");
    // The apostrophe runs ZOOM inside LINE. Its own boxes must not take over the held 3, and LINE
    // has to find it again afterwards.
    type("'ZOOM\n");
    moveTo(6, 6);
    EXPECT_EQ(boxes(), "6.0019 | 6.0019 | 0.0000"); // nothing is held there
    type("0.9x\n");
    clickAt(1, 7);
    type("\n");
    EXPECT_NEAR(lastInputPoint().distanceTo({1, 1, 0}), 3, 1e-9);
}

TEST_F(PointerInput, OffersTheOptionsOfThePrompt)
{
    type("LINE\n1,1\n5,1\n5,4\n");
    moveTo(6, 6);
    // The first press opens the list, the second one goes to its first option, and Enter then
    // sends that. Going up again from there leaves Enter its usual meaning, which ends LINE.
    key(zr::Key::Down);
    key(zr::Key::Down); // Close is the first one
    type("\n");
    EXPECT_EQ(drawn(), "line 1,1 5,1\nline 5,1 5,4\nline 5,4 1,1\n");
    type("LINE\n1,1\n5,1\n");
    moveTo(6, 6);
    key(zr::Key::Down);
    key(zr::Key::Up); // nothing is chosen
    type("\n");
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(PointerInput, TakesClicksOnOptions)
{
    type("PLINE\n1,1\n5,1\n5,4\n");
    moveTo(6, 6);
    key(zr::Key::Down);
    const Pixel list = pixelAt(6, 6);
    constexpr int beside = 18, lines = 2, line = 23; // Close is the second one, below the question
    // The list begins 18 pixels from the pointer. Two lines of 23 are passed over, the question
    // and the first option, and 12 more lead to the middle of the third.
    click({list.x + beside + 10, list.y + beside + lines * line + 12});
    EXPECT_EQ(prompt(), "Command: ");
    // Taken apart, the polyline shows by its third line that it was closed and not merely ended.
    type("EXPLODE L \n");
    EXPECT_EQ(drawn(), "line 1,1 5,1\nline 5,1 5,4\nline 5,4 1,1\n");
}

TEST_F(PointerInput, TurnsADistanceAlongAWayIntoCoordinates)
{
    set(L"DIZUDIVE", 63);
    moveTo(6, 6);
    // Along the way straight up, a lone 2 leads to 1,3. An angle of 0 typed after it turns that
    // into 3,1, and a comma makes both numbers offsets: 1 + 2 and 1 + 3.
    for (const char* const typed : {"2,3", "2", "2\t0", "2\t"}) {
        type("LINE\n#1,1\n");
        moveTo(1, 5); // straight up
        type(typed);
        // What is typed must stay at the very beginning of the first box, even though the way has
        // a length and an angle of its own.
        EXPECT_EQ(boxes().find("2"), 0U) << boxes();
        type("\n\n");
    }
    type("LINE\n#1,1\n");
    moveTo(1, 5);
    // The length is left to the pointer, which is 4 above the start, so the line goes 4 to the
    // right.
    type("\t0\n\n");
    EXPECT_EQ(drawn(), "line 1,1 3,4\nline 1,1 1,3\nline 1,1 3,1\nline 1,1 1,3\nline 1,1 5.001,1\n");
}

TEST_F(PointerInput, ShowsHeightsAsTheyBecome)
{
    type("VPOINT 0,-1,1\nZOOM Center 4,4 20\nBOX #0,0 #4,3\n");
    const ZrGePoint3d seen = GetCurVP()->cvltd({7, 7, 0}); // 5 from the corner, and over it where 4 are seen
    const ZrPoint<int> pixel = GetCurVP()->displayToPixel({seen.x, seen.y});
    // Display pixels count from the bottom and those of the window from the top, so the row is
    // turned over.
    move({pixel.x, static_cast<int>(pictureHeight()) - 1 - pixel.y});
    EXPECT_NEAR(std::stod(boxes()), 4, 0.05);
}

TEST_F(PointerInput, ShowsAtAGripWhatItTakes)
{
    type("CIRCLE\n4,4\n#6,4\nSELECT L \n");
    clickAt(6, 4);
    moveTo(7, 4);
    EXPECT_NEAR(std::stod(boxes()), 3, 0.01) << boxes(); // the radius, not the way from the grip
    type("2.5\n");
    EXPECT_EQ(drawn(), "circle 4,4 r2.5\n");
    clickAt(6.5, 4);
    moveTo(7, 4);
    // From the grip at 6.5,4 this leads to 7.5,4, and the radius becomes 7.5 - 4 = 3.5. Without
    // the @ a single number would be the radius itself.
    type("@1,0\n"); // a place all the same
    EXPECT_EQ(drawn(), "circle 4,4 r3.5\n");
    set(L"DIZUDIVE", 63);
    clickAt(7.5, 4);
    moveTo(9, 4);
    // The words beside the snap appear only after a pause. They too have to give the distance from
    // the center, 9 - 4 = 5.
    wait(700);
    EXPECT_TRUE(currentSnapMarker()->words().starts_with(L"Polar: 5.0"))
        << zr::toUtf8(currentSnapMarker()->words());
    type("\x1B\x1B");
}

TEST_F(PointerInput, ShowsWhatAClickGivesAndItselfTakes)
{
    const char* const questions[] = {
        "CIRCLE\n4,4\n",
        "CIRCLE\n4,4\nD\n",
        "ARC\n1,1\nE\n#5,1\nR\n",
        "ELLIPSE\n1,1\n#5,1\n",
        "LINE\n#1,1\n#5,1\n\nSCALE\nL\n\n#1,1\n",
        "LINE\n#1,1\n#5,1\n\nSCALE\nL\n\n#1,1\nR\n4\n",
        "PLINE\n#1,1\n#5,1\nA\nR\n",
        "AUPREC\n4\nANGDIR\n1\nANGBASE\n40\nLINE\n#1,1\n#5,1\n\nROTATE\nL\n\n#1,1\n",
        "AUPREC\n4\nANGDIR\n1\nANGBASE\n40\nARC\nC\n4,4\n#5,4\nA\n",
        "AUPREC\n4\nANGDIR\n1\nANGBASE\n40\nARC\n1,1\nE\n#5,1\nD\n",
    };
    for (const char* const question : questions) {
        std::string shown, clicked;
        // The click has to come first, since it records the text of the box that the second round
        // types. Both rounds must then give the same drawing.
        for (const bool isTyped : {false, true}) {
            newDrawing();
            type(question);
            moveTo(6.2, 5.3);
            if (isTyped) {
                type(shown + "\n");
            } else {
                shown = boxes();
                clickAt(6.2, 5.3);
            }
            type("\n\n");
            cancel();
            (isTyped ? shown : clicked) = drawn();
            close();
        }
        EXPECT_EQ(shown, clicked) << question;
    }
}

// Turns out of the plane are the same whichever way the drawing counts.
TEST_F(PointerInput, ShowsTurnsOutOfThePlaneAsTheyAreTyped)
{
    for (const int isClockwise : {0, 1}) {
        newDrawing();
        type("CIRCLE\n2,4\n1\n");
        set(L"ANGDIR", isClockwise);
        type("REVOLVE\nL\n\n4,0\n#4,9\n");
        // From the start of the axis at 4,0 the pointer is 1 to the right and 1 up, which makes 45
        // degrees.
        moveTo(5, 1);
        EXPECT_EQ(boxes(), "45") << isClockwise;
        cancel();
    }
}

// Also below the X axis, where the smaller angle beside the line would lead to its other side.
TEST_F(PointerInput, SizesOfAnglesShowAllOfTheTurnThatIsTyped)
{
    // The pointer is to the lower right of the center, at 315 degrees, which is 1.75 times pi. The
    // smaller angle there would be 45.
    constexpr double below = 1.75 * M_PI;
    set(L"DYNMODE", 3);
    for (const char* const question : {"ARC\nC\n4,4\n#5,4\nA\n", "ARC\nC\n4,4\n#5,4\n"}) {
        newDrawing();
        type(question);
        moveTo(6, 2);
        EXPECT_NEAR(curDynDimMgr()->focalData()->dimension->measurement(), below, 0.01) << question;
        type("315\n");
        cancel();
        EXPECT_EQ(drawn(), "arc 4,4 r1 0-315\n") << question;
    }
}

// However few decimals are shown: where one value is typed, the other may come from what the pointer snaps
// to.
TEST_F(PointerInput, TakesWhatThePointerShowsToTheLastDigit)
{
    set(L"LUPREC", 0);
    type("LINE\n1,1\n");
    moveTo(3.3, 2.7);
    // Kept before anything is typed. With no decimals the box shows 3, while the real length is
    // about 2.86, and that is what has to be used.
    const double length = documentInput()->tentativePoint.distanceTo({1, 1, 0});
    type("\t90\n");
    EXPECT_NEAR(lastInputPoint().y, 1 + length, 1e-9);
    type("\n");
    for (const char* const typed : {"\t30\n", "\t30\t\n"}) { // behind it, once it is held
        type("LINE\n#4,4\n");
        moveTo(2, 2.5);
        type(typed);
        // The pointer is to the left of 4,4. With Enter at once, its distance is laid off at 30
        // degrees to the right. Once the tab holds the angle, the pointer is followed along that
        // line and the point falls on the left.
        EXPECT_EQ(lastInputPoint().x < 4, std::string(typed) != "\t30\n") << typed;
        type("\n");
    }
}

TEST_F(PointerInput, LetsTheNextNumberReplaceARefusedOne)
{
    type("CIRCLE\n4,4\n");
    moveTo(6, 4);
    type("60+2\n");
    // If the refused text stayed in the box, the 3 would be added to it and refused as well.
    type("3\n");
    EXPECT_EQ(drawn(), "circle 4,4 r3\n");
}

// From millimeters to inches, whatever the drawing shows.
TEST_F(PointerInput, TakesFractionsAsFactors)
{
    type("LINE\n#1,1\n#26.4,1\n\nSCALE\nL\n\n#1,1\n");
    moveTo(6, 4);
    // The line is 25.4 long, so it becomes 1 long. A factor rounded to the decimals shown would
    // miss that.
    type("1/25.4\n");
    EXPECT_EQ(drawn(), "line 1,1 2,1\n") << said();
}

TEST_F(PointerInput, LeavesToTheCommandWhatOnlyBeginsAsANumber)
{
    moveTo(6, 6);
    // 2P begins like a number but is an option, so the box has to pass it on whole.
    type("CIRCLE\n2P\n1,1\n#5,1\n");
    EXPECT_EQ(drawn(), "circle 3,1 r2\n");
    type("ERASE\nALL\n\nLINE\n.x\n3,4\n0,9\n#8,9\n\n");
    EXPECT_EQ(drawn(), "line 3,9 8,9\n");
    set(L"DYNMODE", 3);
    type("ERASE\nALL\n\nLINE\n#1,1\n");
    moveTo(6, 6);
    // Both parts count from 1,1 here: 1 + 3 = 4 and 1 + 9 = 10.
    type(".x\n3,4\n0,9\n\n"); // into the size of the line
    EXPECT_EQ(drawn(), "line 1,1 4,10\n");
    const double height = variable<double>(L"VIEWSIZE");
    // The x makes it a factor for the view, which then shows half the height.
    type("ZOOM\n2x\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height / 2, 1e-9);
}

TEST_F(PointerInput, GivesWayToTheSizesOfWhatIsDragged)
{
    enum { Both = 3 };
    // The pointer at 3,4 is 5 away. A lone 10 keeps its direction and gives about 6,8, and a lone
    // 90 keeps its distance and gives about 0,5.
    const struct {
        const char *typed, *drawn;
    } cases[] = {{"10\t30\n", "line 0,0 8.66,5\n"}, // both are held
                 {"10\n", "line 0,0 5.998,8.001\n"},
                 {"\t90\n", "line 0,0 0,4.998\n"},
                 {"6,7\n", "line 0,0 6,7\n"},
                 {"6<90\n", "line 0,0 0,6\n"}};
    set(L"DYNMODE", Both);
    for (const auto& [typed, expected] : cases) {
        newDrawing();
        type("LINE\n0,0\n");
        moveTo(3, 4);
        type(typed);
        type("\n");
        EXPECT_EQ(drawn(), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
        cancel();
    }
}

TEST_F(PointerInput, ATypedMinusTurnsClockwiseOnBothSidesOfTheAxis)
{
    set(L"DYNMODE", 3);
    for (const int side : {-4, 4}) {
        newDrawing();
        type("LINE\n0,0\n");
        moveTo(3, side);
        type("10\t-90\n\n");
        EXPECT_EQ(drawn(), "line 0,0 0,-10\n") << side;
        // Begins at 20,0, away from the first line. Without a sign the 90 goes to the side where
        // the pointer is, so the result differs between the rounds.
        type("LINE\n20,0\n");
        moveTo(23, side);
        type("10\t90\n\n"); // as the angle there shows
        EXPECT_EQ(drawn(),
                  side < 0 ? "line 0,0 0,-10\nline 20,0 20,-10\n" : "line 0,0 0,-10\nline 20,0 20,10\n");
    }
}

TEST_F(PointerInput, TellsModulesWhereASizeWouldStand)
{
    const ZrGePoint3d place(2, 2, 0);
    ZrRect<int> box, longer;
    EXPECT_FALSE(zredDynDimTextData(nullptr, place, L"5", nullptr, false, box)) << "nothing is dragged";
    set(L"DYNMODE", 3);
    type("LINE\n0,0\n");
    moveTo(3, 4);
    ASSERT_TRUE(zredDynDimTextData(nullptr, place, L"5", nullptr, false, box));
    ASSERT_TRUE(zredDynDimTextData(nullptr, place, L"5", L" mm", true, longer));
    // The text with its suffix has to need more than 22 pixels of additional width.
    EXPECT_GT(longer.width(), box.width() + 22);
    const Pixel inWindow = pixelAt(2, 2);
    // The box is given in pixels of the screen, so the place has to be taken from the window to
    // the screen before they are compared.
    EXPECT_TRUE(box.contains(document()->view()->clientToScreen({inWindow.x, inWindow.y})));
}

TEST_F(PointerInput, EditsWhatIsTyped)
{
    type("LINE\n");
    moveTo(1, 1);
    type("134");
    key(zr::Key::Left);
    // The caret is now behind the 1. The 2 goes in there, and Delete takes away the 3 that follows
    // it.
    key(zr::Key::Left);
    type("2");
    key(zr::Key::Delete); // 124
    key(zr::Key::End);
    key(zr::Key::Backspace);
    key(zr::Key::Home);
    type("-");
    EXPECT_EQ(boxes().substr(0, 3), "-12");
    // The caret is still behind the minus, yet the comma goes on to the next box and doesn't split
    // the number. The second point is relative: -12 + 5 = -7 and 3 + 5 = 8.
    type(",3\n5,5\n\n");
    EXPECT_EQ(drawn(), "line -12,3 -7,8\n");
}

TEST_F(PointerInput, ShowsWhatIsTypedForTheCommandLine)
{
    move({400, 300});
    const auto isShown = [] { return CZrPointerInput::current()->isVisible(); };
    EXPECT_FALSE(isShown());
    type("CIRC");
    EXPECT_TRUE(isShown());
    move({410, 300});
    EXPECT_TRUE(isShown());
    key(zr::Key::Escape);
    EXPECT_FALSE(isShown());
    // Far longer than the window is wide. If the text didn't scroll, one more letter would change
    // nothing in the picture.
    type(std::string(400, 'x'));
    const Imvel::Image window = picture();
    type("Y");
    EXPECT_NE(picture(), window) << "the end of a long text is seen";
    key(zr::Key::Escape);
    type("REGEN\n");
    EXPECT_FALSE(isShown());
    type("NOSUCHTHING\n");
    EXPECT_TRUE(isShown()) << "nobody knows it";
    EXPECT_TRUE(zredIsValidDynInputOwner(CZrPointerInput::current()));
    EXPECT_FALSE(zredIsValidDynInputOwner(nullptr));
    // Hides the message without forgetting it, as switching it on again brings it back. Moving the
    // pointer afterwards removes it.
    EXPECT_TRUE(zredSetDynInputDisplayMessage(false));
    EXPECT_FALSE(isShown());
    EXPECT_TRUE(zredSetDynInputDisplayMessage(true));
    EXPECT_TRUE(isShown());
    move({400, 300});
    EXPECT_FALSE(isShown());
}

TEST_F(PointerInput, MakesRoomForTheNameOfASnap)
{
    type("LINE 1,1 5,1 \n");
    set(L"DIZUDIVE", 63);
    set(L"OSMODE", 1);
    type("LINE\n");
    moveTo(1.05, 1);
    EXPECT_TRUE(CZrPointerInput::current()->isVisible());
    // Long enough for the name of the snap to appear, and the boxes give way to it. They come back
    // once the pointer leaves the end of the line.
    wait(700);
    EXPECT_FALSE(CZrPointerInput::current()->isVisible());
    moveTo(3, 3);
    EXPECT_TRUE(CZrPointerInput::current()->isVisible());
}

TEST_F(PointerInput, ShowsHowFarObjectsTurn)
{
    // Of the two spaces after L, one ends the answer and the other the selection.
    type("LINE 0,0 1,0 \nROTATE L  0,0 ");
    moveTo(2, 2);
    EXPECT_EQ(boxes(), "45"); // not the angle that Enter takes
}

TEST_F(PointerInput, TellsWhatIsWrongUntilTheNextAnswer)
{
    // Looks for a row with more than 100 red pixels, so that smaller red things don't count as a
    // frame.
    const auto hasRedFrame = [this] {
        const Imvel::Image window = picture();
        for (int y = 0; y < window.height(); ++y)
            if (std::count(window.row(y), window.row(y) + window.width(), 0xFF0000FF) > 100)
                return true;
        return false;
    };
    type("CIRCLE 5,5 1\nERASE\n");
    move({400, 300});
    EXPECT_FALSE(hasRedFrame());
    type("ABC\n");
    EXPECT_TRUE(hasRedFrame());
    type("ALL\n");
    EXPECT_FALSE(hasRedFrame());
    set(L"DIZUDIVE", 63); // looks at each movement
    // The first Enter ends the selection that ERASE is still asking for.
    type("\nLINE\n");
    move({410, 300});
    type("ABC\n");
    // A movement alone must not clear the message, even while tracking works on each one. A good
    // answer does.
    move({411, 300});
    EXPECT_TRUE(hasRedFrame());
    type("1,1\n");
    EXPECT_FALSE(hasRedFrame());
}

TEST_F(PointerInput, HostsFillTheBoxes)
{
    EXPECT_FALSE(zredActivateDynamicInputWindow(0)) << "nothing is asked for";
    type("LINE 1,1 ");
    move({500, 300});
    EXPECT_FALSE(zredActivateDynamicInputWindow(7));
    EXPECT_FALSE(isDynInputInEditMode());
    EXPECT_FALSE(zredSetDynamicInputContent(0, L"x")) << "no length";
    // The angle goes in first here and the length after it, so the boxes can be filled in either
    // order. Setting the length again replaces the 3, and the line becomes 2 long.
    EXPECT_TRUE(zredSetDynamicInputContent(1, L"90"));
    EXPECT_TRUE(zredSetDynamicInputContent(0, L"3"));
    EXPECT_TRUE(isDynInputInEditMode());
    EXPECT_TRUE(zredSetDynamicInputContent(0, L"2")) << "in its place";
    inApplication([] { zredSendDynamicInputContentToCommandLine(); });
    type("\n");
    EXPECT_EQ(drawn(), "line 1,1 1,3\n");
}

TEST_F(PointerInput, HostsTakeARequestForAnother)
{
    set(L"LUPREC", 1);
    type("LINE 1,1 ");
    moveTo(4, 1);
    const std::string asPoint = boxes();
    // The point is shown as a single distance, 4 - 1 = 3, until 0 brings back the request's own
    // kind.
    EXPECT_TRUE(zredSetDynInputOverrideType(CDynInputContextReactor::Distance));
    EXPECT_EQ(boxes(), "3.0");
    EXPECT_TRUE(zredSetDynInputOverrideType(0));
    EXPECT_EQ(boxes(), asPoint);
    cancel();
    set(L"DYNMODE", 0);
    EXPECT_FALSE(zredSetDynInputOverrideType(0));
}

TEST_F(PointerInput, CountsFromWhereAMenuSays)
{
    // Begins with a value that isn't expected, to show that it is overwritten even when the answer
    // is no.
    DiCoordModifier from = World;
    EXPECT_FALSE(zredCanDisplayDynInputContextMenu(from));
    EXPECT_EQ(from, NoModifier);
    type("LINE 1,1\n");
    moveTo(4, 2);
    EXPECT_TRUE(zredCanDisplayDynInputContextMenu(from));
    EXPECT_EQ(from, Relative);
    // Has to be prepared before the click, which opens the menu and needs the choice at once.
    expect(L"menu", 52); // from the origin
    click(pixelAt(4, 2), MouseButton::Right);
    EXPECT_TRUE(zredCanDisplayDynInputContextMenu(from));
    EXPECT_EQ(from, Absolute);
    // Counted from the origin now; as an offset from 1,1 it would have led to 4,3.
    type("3,2\n\n");
    EXPECT_EQ(drawn(), "line 1,1 3,2\n");

    newDrawing();
    EXPECT_FALSE(zredSetDynInputCoordModifier(Absolute));
    type("LINE 1,1\n");
    moveTo(4, 2);
    EXPECT_TRUE(zredSetDynInputCoordModifier(Absolute)) << "a module does the same";
    type("3,2\n\n");
    EXPECT_EQ(drawn(), "line 1,1 3,2\n");
}

TEST_F(PointerInput, IsAsLargeOnScreensWithMorePixels)
{
    const auto height = [] { return paintBoxes(*GetCurVP(), {{L"Next point"}}, {}).image.height(); };
    const int usual = height();
    // The seat is shared by the whole program, so its screen is kept and put back. The check
    // between doesn't stop the test when it fails, and the screen is restored even then.
    const zr::Seat::Screen before = zr::Seat::get().screen();
    zr::Seat::get().setScreen({before.width, before.height, 2, before.dynamicInputOffset});
    EXPECT_NEAR(height(), 2 * usual, 2);
    zr::Seat::get().setScreen(before);
}
