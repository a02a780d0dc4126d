// Sizes beside what is dragged: what is seen of them, and what typing one does.
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/pixels.h"

#include <numbers>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/ZrDbDimData.h"
#include "dragging/dynamic_dimension_styles.h"
#include "dragging/ZrDynamicDimManager.h"
#include "jigs/ZrPointDDJig.h"
#include "pal/messages.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "requests/ZrEdInputPointManager.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

namespace
{

constexpr double degrees = std::numbers::pi / 180;

struct Sizes : Drafting {
    void SetUp() override
    {
        Drafting::SetUp();
        set(L"CURSORTYPE", 1); // no crosshair
        set(L"DIZUDIVE", 1);   // and no tracking lines
        set(L"DYNMODE", 3);
        // The picture to compare with comes last, when the settings that change the window are
        // made.
        m_empty = picture();
    }
    int drawn() { return differentPixels(m_empty, picture()); }
    Imvel::Image m_empty;
};

// Types a size when the first point has been given.
struct TypingJig : ZrPointDDJig {
    TypingJig(int place, double value, int inputStatus)
        : ZrPointDDJig({0, 0, 0}, Line, true), m_place(place), m_value(value), m_inputStatus(inputStatus)
    {
    }
    DragStatus sampler() override
    {
        // Other results, samples with dragret set, and everything after the one typed size go back
        // unchanged, so a jig types once.
        const DragStatus status = ZrPointDDJig::sampler();
        if (status != Normal || dragret || m_hasTyped)
            return status;
        update(); // as the pointer's last move has done
        m_hasTyped = true;
        ZrDynamicDimManager& manager = *curDynDimMgr();
        // The focus is set first, as the calls after it name no place of their own.
        manager.setFocusByIndex(m_place);
        manager.setEditIndex();
        manager.setTypedValue(m_value);
        manager.setInputStatus(m_inputStatus);
        // Returned in place of Normal, so that the jig takes up the size and doesn't end with the
        // point just given.
        return TypedSize;
    }
    int m_place;
    double m_value;
    int m_inputStatus;
    bool m_hasTyped = false;
};

struct Listener : ZrEdInputContextReactorExtended {
    // Registers itself, so it has to exist before the request starts or begun would miss it.
    Listener() { currentInputPointManager()->addExtendedInputContextReactor(this); }
    void beginDynDimGetpoint(const ZrGePoint3d*, Text, int, Text) override { ++begun; }
    void endDynDimGetPoint(Status status, const ZrGePoint3d* point, Text) override
    {
        ended = status;
        end = *point;
    }
    int begun = 0;
    // Starts as an error, so a request whose end is never told can't pass for a good one.
    Status ended = Zorv::eError;
    ZrGePoint3d end;
};

} // namespace

TEST_F(Sizes, StandBesideTheNextLineUntilItIsDrawn)
{
    type("LINE ");
    click({100, 100});
    move({300, 100});
    const int withBoth = drawn();
    // The line from 100 to 300 has 201 pixels, and a dimension line as long as it has as many
    // again.
    EXPECT_GT(withBoth, 2 * 201) << "the line, and a dimension line at least";
    set(L"DYNDIVIS", 0); // the one in focus alone
    // A pixel off and back draws the sizes again under the new setting, with the pointer where it
    // was.
    move({300, 101});
    move({300, 100});
    EXPECT_GT(drawn(), 2 * 201);
    // Fewer pixels than with both sizes, but still more than the line and one dimension line.
    EXPECT_LT(drawn(), withBoth);
    cancel();
    EXPECT_EQ(drawn(), 0);
    set(L"DYNDIVIS", 1);

    set(L"DYNMODE", 0);
    type("LINE ");
    click({100, 100});
    move({300, 100});
    EXPECT_EQ(drawn(), 201);
    cancel();
}

TEST_F(Sizes, AreToldWhileThePointerMoves)
{
    struct : ZrEdInputContextReactorExtended {
        void beginGetDistanceInterpret(const double* length, Text, int, Text) override { heard = *length; }
        // The end has to report the same length that the beginning did; heard keeps it in between.
        void endGetDistanceInterpret(Status, double length, Text) override { isWhole = length == heard; }
        double heard = 0;
        bool isWhole = false;
    } watcher;
    type("CIRCLE 0,0\n");
    // Added when the centre is already given, so what it hears belongs to the radius.
    currentInputPointManager()->addExtendedInputContextReactor(&watcher);
    move({300, 100});
    // Copied at once, as the next move overwrites it.
    const double first = watcher.heard;
    move({600, 100});
    EXPECT_TRUE(watcher.isWhole);
    EXPECT_GT(first, 0);
    EXPECT_NE(watcher.heard, first);
    cancel();
}

TEST_F(Sizes, LookAsProgramsWant)
{
    struct : ZrDbCustomDynStyleReactor {
        ZrDbObjectId getCustomDynDimTextStyleId(ZrDbDatabase*) override { return style; }
        ZrDbObjectId style;
    } program;
    type("-STYLE WIDE\ntxt\n\n3\n\n\n\n\n");
    // -STYLE has made the new style current, which is how its id is found. STANDARD is then made
    // current again, so a different look can come from the reactor alone.
    program.style = curDwg->textstyle();
    type("TEXTSTYLE\nSTANDARD\n");
    const auto shown = [this] {
        type("LINE ");
        click({100, 100});
        move({300, 160});
        const Imvel::Image picture = this->picture();
        cancel();
        return picture;
    };
    const auto usual = shown();
    ASSERT_TRUE(ZrDbCustomDynStyleNotifier::instance().addReactor(&program));
    const auto own = shown();
    EXPECT_NE(own, usual);
    // The reactor is a local of this test and has to be taken out before it goes; the usual look
    // must then return.
    EXPECT_TRUE(ZrDbCustomDynStyleNotifier::instance().removeReactor(&program));
    EXPECT_EQ(shown(), usual);
}

TEST_F(Sizes, AreReadAlikeOnAPlanThatIsSeenTurned)
{
    // Starts from the world's axes, lets the caller turn them, and looks straight down on the
    // result. The pixels clicked are the same each time, so the line stands upright in the window
    // whichever way it lies in the drawing.
    const auto upright = [this](const char* view) {
        type(std::string("UCSICON OFF\nUCS W\n") + view + "PLAN C\nZOOM W 0,0 10,8\n");
        type("LINE ");
        click({300, 100});
        move({300, 300});
        const Imvel::Image shown = picture();
        cancel();
        return shown;
    };
    const Imvel::Image straight = upright("");
    // UCS Z 90 turns the axes by a quarter and PLAN turns the view with them. Texts that kept to
    // the world's axes would lie on their side and differ by far more than ten pixels.
    EXPECT_LT(differentPixels(straight, upright("UCS Z 90\n")), 10) << "but for rounding";
}

TEST_F(Sizes, HaveColoursOfTheirOwn)
{
    struct BlueAngles : ZrEdDynDimStyleOverride {
        Zorv::ErrorStatus getDynDimTextColorOverride(const ZrDbDimData* size,
                                                     ZrCmEntityColor& colour) override
        {
            // The colour is filled in for lengths too, but the status decides: eNotApplicable
            // leaves a length as it would be without this override.
            colour = ZrCmEntityColor(0, 0, 255);
            return size->dimension->isAngular() ? Zorv::eOk : Zorv::eNotApplicable;
        }
    };
    // Counts the pixels of exactly this colour, blue in the high byte and red in the low one, with
    // full opacity added. Blended edges of letters don't count.
    const auto pixelsOf = [this](unsigned bgr) {
        type("LINE ");
        click({100, 100});
        move({300, 160});
        const Imvel::Image shown = picture();
        cancel();
        int count = 0;
        for (int y = 0; y < shown.height(); ++y)
            count +=
                static_cast<int>(std::count(shown.row(y), shown.row(y) + shown.width(), 0xFF000000 | bgr));
        return count;
    };
    constexpr unsigned usual = 0x9A9C96, blue = 0xFF0000, green = 0x00FF00;
    // New objects are to be red now; finding the usual colour shows that the sizes don't take it
    // from there.
    type("CECOLOR 1\n");
    const int all = pixelsOf(usual);
    EXPECT_GT(all, 200) << "whatever new objects look like";
    ZrDynamicDimManager::setDimclrtOverride(ZrCmEntityColor(0, 255, 0));
    EXPECT_GT(pixelsOf(green), 0);
    EXPECT_LT(pixelsOf(usual), all);
    {
        // Being alive is enough for it to be asked. It goes with this block, before the last
        // count.
        const BlueAngles program;
        EXPECT_GT(pixelsOf(blue), 0);
        // The length keeps the green set above, while the angle follows the program.
        EXPECT_GT(pixelsOf(green), 0);
    }
    ZrDynamicDimManager::clearDimclrtOverride();
    // With both overrides gone the count must come back exactly.
    EXPECT_EQ(pixelsOf(usual), all);
}

TEST_F(Sizes, AreNotCoveredByThePrompt)
{
    type("LINE ");
    click({300, 300});
    // Gives the pixels around the angle's text with the prompt on or off. If the prompt lay over
    // the text, the two results would differ.
    const auto angleAt = [this](Pixel pointer, int prompts) {
        set(L"DYNPROMPT", prompts);
        // The detour of one pixel makes the drag draw again with the new DYNPROMPT.
        move({pointer.x + 1, pointer.y});
        move(pointer);
        // Place 1 is the angle, place 0 the length. The position goes from world to display
        // coordinates and then to a pixel.
        const ZrGePoint3d angle = GetCurVP()->cvwtd(curDynDimMgr()->textPositions().at(1));
        const ZrPoint<int> middle = GetCurVP()->displayToPixel({angle.x, angle.y});
        const Imvel::Image shown = picture();
        std::vector<unsigned> pixels;
        // 13 rows of 24 pixels, with the middle of the text at their centre.
        for (int y = middle.y - 6; y <= middle.y + 6; ++y)
            pixels.insert(pixels.end(), shown.row(y) + middle.x - 12, shown.row(y) + middle.x + 12);
        return pixels;
    };
    for (const Pixel pointer : {Pixel{420, 250}, Pixel{360, 240}, Pixel{440, 290}})
        EXPECT_EQ(angleAt(pointer, 1), angleAt(pointer, 0)) << pointer.x << ", " << pointer.y;
    set(L"DYNPROMPT", 1);
    cancel();
}

TEST_F(Sizes, HoldWhatIsTyped)
{
    constexpr int length = 0, angle = 1;
    // The base is 0,0. The pointer at 6,8 is 10 away, so a length of 5 ends halfway, at 3,4. An
    // angle of 90 degrees keeps the distance 10 but takes the pointer's side, so 6,-8 gives 0,-10.
    // With None the typed size is held while the next input decides the rest: 0,9 gives 0,5 for
    // the length and 9,0 for the angle 0. Enter keeps the last direction and ends at 3,4.
    const struct {
        const char* name;
        int place;
        double value;
        int inputStatus;
        const char* points;
        ZrGePoint3d result;
    } cases[] = {
        {"a length, along the pointer's way", length, 5, DimInputStatus::Accepted, "6,8\n", {3, 4, 0}},
        {"an angle, on the pointer's side",
         angle,
         90 * degrees,
         DimInputStatus::Accepted,
         "6,-8\n",
         {0, -10, 0}},
        {"a length, while the pointer goes on", length, 5, DimInputStatus::None, "6,8\n0,9\n", {0, 5, 0}},
        {"an angle, while the pointer goes on", angle, 0, DimInputStatus::None, "6,8\n0,9\n", {9, 0, 0}},
        {"a length, and Enter", length, 5, DimInputStatus::None, "6,8\n\n", {3, 4, 0}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        ZrGePoint3d point;
        // A value of its own, so that a jig which never returned would be noticed.
        int status = 99;
        Listener listener;
        // Comes back while the jig waits for the points typed below, so everything it writes to is
        // declared outside.
        inCommand([&] {
            TypingJig jig(each.place, each.value, each.inputStatus);
            status = jig.ddGetPoint(point);
        });
        type(each.points);
        EXPECT_EQ(status, ZrEdJig::Normal);
        EXPECT_EQ(point, each.result) << point.x << ',' << point.y;
        EXPECT_EQ(listener.begun, 1);
        EXPECT_EQ(listener.ended, Zorv::eNormal);
        EXPECT_EQ(listener.end, each.result);
        // Asked in a new command, when the jig of the last one has been destroyed.
        inCommand([] { EXPECT_EQ(curDynDimMgr(), nullptr) << "it went with the jig"; });
    }
}

TEST_F(Sizes, MakeRoomForWhatIsTyped)
{
    type("LINE\n0,0\n");
    move({600, 300});
    // Makes a string of its own, since typing changes the text of the dimension.
    const auto shown = [] { return ZrString(curDynDimMgr()->focalData()->dimension->shownText()); };
    const ZrString measured = shown();
    type("7");
    // The measured text gives way to a blank while a number is being typed; taking back its one
    // digit restores it.
    EXPECT_EQ(shown(), L" ");
    key(zr::Key::Backspace);
    EXPECT_EQ(shown(), measured);
    cancel();
}

TEST_F(Sizes, PassTheFocusOn)
{
    using namespace DimDataFlag;
    const auto record = [](unsigned flags, double length) {
        auto data = std::make_unique<ZrDbDimData>();
        auto dimension = std::make_unique<ZrDbAlignedDimension>();
        // The first point stays at its default, so the length alone decides the size, and 0 makes
        // a record empty.
        dimension->setXLine2Point({length, 0, 0});
        data->dimension = std::move(dimension);
        data->flags = flags;
        return data;
    };
    // The records own their dimensions and outlive the manager, which gets bare pointers and ends
    // inside the command.
    const auto plain = record(0, 1), second = record(Editable, 1), wanted = record(Editable | Focal, 1);
    const auto empty = record(Editable | HiddenWhileZero, 0), alsoWanted = record(Editable | Focal, 1);
    const ZrArray<ZrDbDimData*> records = {plain.get(), second.get(), wanted.get(), empty.get(),
                                           alsoWanted.get()};
    inCommand([&] {
        ZrDynamicDimManager manager(&records);
        // Of two records that ask for the focus the first gets it, comes to the front of the
        // manager's list, and the other loses its flag.
        EXPECT_EQ(manager.focalData(), wanted.get());
        EXPECT_EQ(manager.dimData()[0], wanted.get());
        EXPECT_FALSE(alsoWanted->has(Focal)) << "one is enough";
        EXPECT_LT(wanted->dimension->dimgap(), 0) << "in a frame";
        // The focus goes round in a ring from wanted: empty is passed over, then comes alsoWanted;
        // plain isn't Editable and is passed over, then comes second, and then wanted again. One
        // step back from there is second.
        EXPECT_TRUE(manager.incrementFocus());
        EXPECT_EQ(manager.focalData(), alsoWanted.get()) << "there is nothing to type at the empty one";
        EXPECT_TRUE(manager.incrementFocus());
        EXPECT_EQ(manager.focalData(), second.get());
        EXPECT_TRUE(manager.incrementFocus());
        EXPECT_TRUE(manager.decrementFocus());
        EXPECT_EQ(manager.focalData(), second.get());
        // The frame goes with the focus: the gap is positive again.
        EXPECT_GT(wanted->dimension->dimgap(), 0);
    });
}

TEST_F(Sizes, AreMeasuredWhereTheArcLies)
{
    ZrDb3PointAngularDimension corner;
    corner.setXLine1Point({5, 0, 0});
    corner.setXLine2Point({0, 5, 0});
    // The sides point along x and y. An arc point at 2,2 lies within the quarter between them; at
    // -2,-2 it lies outside, and the rest of the circle is measured, 360 - 90 = 270.
    corner.setArcPoint({2, 2, 0});
    EXPECT_NEAR(corner.measurement(), 90 * degrees, 1e-12);
    corner.setArcPoint({-2, -2, 0});
    EXPECT_NEAR(corner.measurement(), 270 * degrees, 1e-12);

    // The second line starts at 1,1 and never touches the first, so both are taken as endless to
    // find where they cross.
    ZrDb2LineAngularDimension crossing; // at 0,0
    crossing.setXLine1Start({-1, 0, 0});
    crossing.setXLine1End({1, 0, 0});
    crossing.setXLine2Start({1, 1, 0});
    crossing.setXLine2End({2, 2, 0});
    // The lines run at 0 and 45 degrees and make four sectors. The point 3,1 is at about 18
    // degrees, within the narrow one of 45; 0,3 is at 90, within the wide one of 180 - 45 = 135.
    // Opposite sectors are alike.
    const struct {
        ZrGePoint3d arc;
        double angle;
    } sides[] = {{{3, 1, 0}, 45}, {{0, 3, 0}, 135}, {{-3, -1, 0}, 45}, {{0, -3, 0}, 135}};
    for (const auto& side : sides) {
        crossing.setArcPoint(side.arc);
        EXPECT_NEAR(crossing.measurement(), side.angle * degrees, 1e-12) << side.arc.x << ',' << side.arc.y;
    }
    // From 1,1 to 3,1 the second line runs along x like the first, so there is no crossing to
    // measure at.
    crossing.setXLine2End({3, 1, 0});
    EXPECT_EQ(crossing.measurement(), 0) << "parallel";

    // The measured value takes the place of <>, and the words around it stay.
    crossing.setDimensionText(L"about <> or so");
    EXPECT_EQ(crossing.shownText(), L"about 0\u00B0 or so");
}
