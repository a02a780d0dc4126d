/*
 * Checks the typed questions that commands ask: numbers, distances, angles, scale factors,
 * windows, colours, names and polygons. A command's body builds the input object, asks, and stores
 * status and value in variables of the test, which then types or clicks the answer. An answer that
 * doesn't fit makes the question repeat, so many key strings hold wrong answers before the right
 * one. Settings of the drawing, such as the direction of angles, change what the same keys mean.
 * Other tests follow the answers to listeners and to colour books read from files.
 */
#include "modules/application/settings.h"
#include "support/Drafting.h"

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "gi/colour.h"
#include "input/CZrGetUserInput.h"
#include "input/symbol_request.h"
#include "requests/last_point.h"
#include "requests/request_bits.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/utf8.h"
#include "settings/path_preferences.h"
#include "support/own_home.h"
#include "variables/system_variables.h"

#include <cmath>
#include <numbers>

namespace
{

// Starting value that no question gives, so a test can tell that nothing was written.
constexpr double none = -1e300;
constexpr double pi = std::numbers::pi;

class Values : public Drafting
{
protected:
    // The command's answer to these keys, and how often it had to ask again.
    struct Answer {
        double value = none;
        // No expected status is 99, so it shows a question that was never answered.
        int status = 99;
        int refused = 0;
    };
    // The reading function is passed in, so one table can cover several kinds of question. The
    // keyword counts only where the control bits ask for keywords.
    Answer ask(unsigned control, const char* keys, int (*read)(CZrGetUserInput&, double&))
    {
        Answer answer;
        inCommand([&] {
            CZrGetUserInput input(static_cast<int>(control), L"Reference _ Reference");
            answer.status = read(input, answer.value);
        });
        // Earlier output is thrown away, so that only refusals of this question are counted.
        said();
        type(keys);
        const std::string lines = said();
        // A refusal is recognised by "Type a" in its message; stepping on by one keeps the search
        // from finding the same place again.
        for (std::size_t at = 0; (at = lines.find("Type a", at)) != std::string::npos; ++at)
            ++answer.refused;
        // If the keys didn't satisfy the question, it is still open and would swallow the keys of
        // the next case.
        cancel();
        return answer;
    }
};

int readDistance(CZrGetUserInput& input, double& value)
{
    return input.GetDistance(&value);
}
int readReal(CZrGetUserInput& input, double& value)
{
    return input.GetReal(&value);
}
int readUpToTen(CZrGetUserInput& input, double& value)
{
    int number = 0;
    const int status = input.GetInt(number, 1, 10);
    // The whole number is widened so that this reader fits the same table as the others; it
    // overwrites the starting value whatever the status.
    value = number;
    return status;
}
int readAngle(CZrGetUserInput& input, double& value)
{
    return input.GetAngle(&value);
}
int readOrientation(CZrGetUserInput& input, double& value)
{
    return input.GetOrientationAngle(&value);
}

} // namespace

TEST_F(Values, AreTypedOrMeasured)
{
    using namespace InputControl;
    // Two points give the distance between them: 3, 4 and 12 make 13. A keyword returns its
    // position, 1, and leaves the value alone, as does an empty answer where it is allowed. Of the
    // whole numbers, 11 is above 10, -0 is below 1 and 7.5 isn't whole, hence three refusals.
    const struct {
        int (*read)(CZrGetUserInput&, double&);
        unsigned control;
        const char* keys;
        int status;
        double value;
        int refused;
    } cases[] = {
        {readDistance, 0, "2.5\n", UDStatus::Value, 2.5, 0},
        {readDistance, 0, "0,0\n3,4\n", UDStatus::Value, 5, 0},
        {readDistance, 0, "0,0,0\n3,4,12\n", UDStatus::Value, 13, 0},
        {readDistance, TwoDimensional, "0,0\n3,4\n", UDStatus::Value, 5, 0},
        {readDistance, 0, "1,1\nnonsense\n4,5\n", UDStatus::Value, 5, 1}, // the first point stands
        {readDistance, MatchKeywords, "r\n", 1, none, 0},
        {readDistance, AllowNull, "\n", UDStatus::Null, none, 0},
        {readReal, 0, "1e2\n", UDStatus::Value, 100, 0},
        {readReal, 0, "12,\n3\n", UDStatus::Value, 3, 1},
        {readUpToTen, 0, "11\n-0\n7.5\n7\n", UDStatus::Value, 7, 3},
        {readAngle, 0, "90\n", UDStatus::Value, pi / 2, 0},
        {readAngle, 0, "1,1\n1,5\n", UDStatus::Value, pi / 2, 0},
        {readOrientation, 0, "45\n", UDStatus::Value, pi / 4, 0},
    };
    for (const auto& c : cases) {
        const Answer answer = ask(c.control, c.keys, c.read);
        EXPECT_EQ(answer.status, c.status) << c.keys;
        EXPECT_DOUBLE_EQ(answer.value, c.value) << c.keys;
        EXPECT_EQ(answer.refused, c.refused) << c.keys;
    }
}

TEST_F(Values, FollowTheDrawingsAngles)
{
    set(L"ANGDIR", 1);
    set(L"ANGBASE", pi / 2);
    // Angles run clockwise here, so 30 degrees become 330. GetAngle leaves the base out of a typed
    // number.
    EXPECT_DOUBLE_EQ(ask(0, "30\n", readAngle).value, 2 * pi - pi / 6);
    // The two brackets set the drawing's direction and base aside for this one answer.
    EXPECT_DOUBLE_EQ(ask(0, "<<30\n", readAngle).value, pi / 6);
    // The direction up is the base itself, so measured from there it is 0.
    EXPECT_DOUBLE_EQ(ask(0, "0,0\n0,1\n", readAngle).value, 0);
    // An orientation is counted from the X axis: the base of 90 degrees less 30 clockwise gives
    // 60. For the same reason the two points below give 90.
    EXPECT_DOUBLE_EQ(ask(0, "30\n", readOrientation).value, pi / 3);
    EXPECT_DOUBLE_EQ(ask(0, "0,0\n0,1\n", readOrientation).value, pi / 2);
}

TEST_F(Values, RefuseWhatTheCommandCantUse)
{
    using namespace InputControl;
    EXPECT_DOUBLE_EQ(ask(NotNegative, "-2\n2\n", readDistance).value, 2);
    // The bits combine, so 0 is refused although it isn't negative.
    EXPECT_DOUBLE_EQ(ask(NotNegative | NotZero, "0\n1\n", readReal).value, 1);
    EXPECT_DOUBLE_EQ(ask(NotZero, "1,1\n1,1\n4,5\n", readDistance).value, 5); // the first point stands
}

TEST_F(Values, ScaleBothDirectionsOrEach)
{
    double x = 0, y = 0;
    int status = 0;
    const auto read = [&] {
        // The last point is set before the question because a typed point is measured from it.
        setLastInputPoint({1, 1, 0});
        status = CZrGetUserInput().GetScaleFactor(&x, &y);
    };
    inCommand(read);
    type("2\n");
    // A single number is told apart from a point by its own status.
    EXPECT_EQ(status, UDStatus::OneFactor);
    EXPECT_EQ(x, 2);
    inCommand(read);
    type("3,4\n");
    EXPECT_EQ(status, UDStatus::Value);
    // The factors are the offsets from 1,1, so 3,4 gives 2 and 3.
    EXPECT_EQ(x, 2);
    EXPECT_EQ(y, 3);
}

TEST_F(Values, MoveByOnePointOrTwo)
{
    ZrGeVector3d way;
    // Enter must be allowed, as it is the answer to the second question: the first point is then
    // taken as the displacement from the origin.
    const auto read = [&] { CZrGetUserInput(InputControl::AllowNull, nullptr).GetDisplacement(way.data()); };
    inCommand(read);
    type("1,1\n4,5\n");
    EXPECT_EQ(way, ZrGeVector3d(3, 4, 0));
    inCommand(read);
    type("7,8\n\n");
    EXPECT_EQ(way, ZrGeVector3d(7, 8, 0));
}

TEST_F(Values, AreWindowsByClicksOrByDragging)
{
    PickedWindow window;
    int status = 0;
    const auto read = [&](unsigned control, bool takesClick) {
        window = {};
        window.takesClick = takesClick;
        // The question stays open after read() returns, so the control bits are copied into the
        // body; window and status belong to the test and outlive it.
        inCommand([&, control] {
            CZrGetUserInput input(static_cast<int>(control), nullptr);
            status = input.GetWindow(window);
        });
    };
    const auto isNear = [](double a, double b) { return std::abs(a - b) < 1e-9; };

    read(0, false);
    type("5,1\n2,4\n");
    EXPECT_EQ(status, UDStatus::Value);
    // Without KeepOrder the corners are sorted, so both sides are positive although x was typed
    // from 5 to 2. With it the width stays 2 - 5 = -3.
    const double width = window.to.x - window.from.x, height = window.to.y - window.from.y;
    EXPECT_TRUE(isNear(width, 3) && isNear(height, 3)) << width << ' ' << height;
    read(InputControl::KeepOrder, false);
    type("5,1\n2,4\n");
    EXPECT_TRUE(isNear(window.to.x - window.from.x, -3));

    read(InputControl::TakesRelease, true);
    drag({100, 100}, {300, 200});
    EXPECT_GT(window.to.x, window.from.x);
    EXPECT_FALSE(window.isClick);
    // A press and release at one place counts as an answer here because the window says that it
    // takes clicks.
    read(InputControl::TakesRelease, true);
    click({100, 100});
    EXPECT_TRUE(window.isClick);

    // Clearing the status first lets 99 prove that the question is still waiting.
    status = 99;
    read(InputControl::TakesRelease, false);
    click({100, 100}); // the release is no corner: the window is still open
    EXPECT_EQ(status, 99);
    click({400, 300});
    EXPECT_EQ(status, UDStatus::Value);
    EXPECT_GT(window.to.x, window.from.x);
}

TEST_F(Values, AreColoursInManyWords)
{
    // Index 256 stands for ByLayer and 0 for ByBlock, and both are refused, as words or as
    // numbers, unless the bits allow them. A minus also works before a name: -green is -3. After T
    // a true colour is wanted, so 7 and 255,128 are asked for again.
    const struct {
        int accepted;
        const char* keys;
        int colour; // index; 1000: red 255, green 128, blue 0
    } cases[] = {
        {0, "3\n", 3},
        {0, "bYBlock\nbylayer\n0\n256\n-3\nnonsense\nred\n", 1}, // asks until it fits
        {ColourChoice::ByLayer, "BYLAYER\n", 256},
        {ColourChoice::ByBlock, "BYBLOCK\n", 0},
        {ColourChoice::Negative, "-3\n", -3},
        {ColourChoice::Negative, "-green\n", -3},
        {ColourChoice::DotIsCurrent, ".\n", 256},
        {0, "255,128,0\n", 1000},
        {0, "T\n7\n255,128\n255,128,0\n", 1000},
    };
    for (const auto& c : cases) {
        ZrCmColor colour;
        inCommand([&] { CZrGetUserInput(0, nullptr).GetColor(c.accepted, colour); });
        type(c.keys);
        // True colours have no index to compare, so the one expected, 255,128,0 packed as
        // 0xFF8000, is mapped to the table's 1000.
        EXPECT_EQ(colour.isByRGB() && colour.getRGB() == 0xFF8000 ? 1000 : colour.colorIndex(), c.colour)
            << c.keys;
        cancel();
    }
}

TEST_F(Values, AreNamesOfWhatTheDrawingHas)
{
    type("-LAYER\nN\nwalls\n\n");
    // A layer is found whatever the case, and the name comes back as typed. Quotes allow a blank
    // in a name and are taken off. New also accepts a name that is there and then gives its id,
    // but not ByLayer. A keyword leaves name and id empty.
    const struct {
        SymUtil::symEnumType kind;
        unsigned wanted;
        const char* keys;
        const wchar_t* name;
        bool isThere;
        int status;
    } cases[] = {
        {SymUtil::kLayer, SymbolWanted::Existing, "doors\nWALLS\n", L"WALLS", true, 0},
        {SymUtil::kLayer, SymbolWanted::New, "a|b<\n\"first floor\"\n", L"first floor", false, 0},
        {SymUtil::kLinetype, SymbolWanted::New, "ByLayer\nContinuous\n", L"Continuous", true, 0},
        {SymUtil::kBlock, SymbolWanted::Existing, "Ref\n", L"", false, 1},
    };
    for (const auto& c : cases) {
        ZrString name;
        ZrDbObjectId id;
        int status = 99;
        inCommand([&] {
            CZrGetUserInput input(InputControl::MatchKeywords, L"Reference _ Reference");
            status = getSymbol(input, c.kind, name, id, curDwg, c.wanted);
        });
        type(c.keys);
        EXPECT_EQ(name, c.name) << c.keys;
        EXPECT_EQ(!id.isNull(), c.isThere) << c.keys;
        EXPECT_EQ(status, c.status) << c.keys;
        cancel();
    }
}

TEST_F(Values, AreMaterialsUnderTheirWordsToo)
{
    {
        // The inner block ends the write access before the command looks into the dictionary.
        const ZrDbObjectPointer<ZrDbDictionary> materials(curDwg->materialDictionaryId(), ZrDb::kForWrite);
        for (const wchar_t* const each : {L"Global", L"Oak"}) {
            ZrDbObjectId id;
            auto* const entry = new ZrDbPlaceHolder;
            ASSERT_EQ(materials->setAt(each, entry, id), Zorv::eOk);
            // The dictionary owns the entry from setAt() on; it only has to be closed here, not
            // deleted.
            entry->close();
        }
    }
    ZrString name;
    ZrDbObjectId id;
    int status = 99;
    inCommand([&] {
        CZrGetUserInput input(InputControl::MatchKeywords, L"? _ ?");
        status = getMaterial(input, name, id, curDwg);
    });
    // Pine is in no entry and is asked for again; GLOBAL matches Global, and the name keeps the
    // user's spelling.
    type("Pine\nGLOBAL\n");
    EXPECT_EQ(status, UDStatus::Value);
    EXPECT_EQ(name, L"GLOBAL");
    EXPECT_FALSE(id.isNull());

    inCommand([&] {
        CZrGetUserInput input(InputControl::MatchKeywords | InputControl::AlreadyRead, L"? _ ?");
        // The text is put in beforehand, and AlreadyRead makes the question take it instead of
        // waiting for keys.
        input.setInput(L"?");
        status = getMaterial(input, name, id, curDwg);
    });
    EXPECT_EQ(status, 1); // the option that was typed before; nothing is asked
}

TEST_F(Values, AreShortNamesInDrawingsForOldPrograms)
{
    set(L"EXTNAMES", 0);
    ZrString name;
    ZrDbObjectId id;
    inCommand([&] {
        CZrGetUserInput input;
        getSymbol(input, SymUtil::kLayer, name, id, curDwg, SymbolWanted::New);
    });
    // Under the old rules a dot is refused and names hold no blanks, so the blank ends the answer
    // without Enter.
    type("a.b\nfirst ");
    EXPECT_EQ(name, L"first");
}

TEST_F(Values, AreColoursOfBooks)
{
    // The second colour has a part above 255 and is left out of the book, which is why "wrong" is
    // refused below; the other colours stay usable.
    ownHome.write("books/signals.gpl", "GIMP Palette\nName: Signals\nColumns: 2\n#\n"
                                       "255 128   0\tSignal orange\n  0 0 300 Wrong\n 0 90 200 Sky\n");
    ownHome.write("books/other.gpl", "1 2 3 no palette\n");
    // The books must be written before the folder is named, and the setting is emptied at the end
    // so that later tests find none.
    SetPrefDynamicColorBookPath(zr::fromUtf8(ownHome.folder + "/books"));

    ZrCmColor colour;
    const auto ask = [&] {
        inCommand([&] {
            CZrGetUserInput input;
            input.GetColorPromptHelper(L"Color", &colour);
            input.GetColor(0, colour);
        });
    };
    ask();
    type("CO\nnone\nsignals\nwrong\nsignal orange\n");
    EXPECT_EQ(colour.getRGB(), 0xFF8000u);
    // The key joins book and colour with a dollar sign, spelt as in the file and not as typed.
    EXPECT_EQ(colour.dictionaryKey(), L"Signals$Signal orange");
    said();
    ask();
    // CO asks for the book, Enter keeps the one of the last answer, and "sky" names the colour,
    // 0,90,200.
    type("CO\n\nsky\n"); // the book is offered again
    EXPECT_EQ(colour.getRGB(), 0x005AC8u);
    EXPECT_NE(said().find("<Signal orange>"), std::string::npos);
    // The variable takes the same kind of key, in any case.
    setSysVarString(L"CECOLOR", L"signals$SKY");
    EXPECT_EQ(curDwg->cecolor().getRGB(), 0x005AC8u);
    // Setting 1 first moves the colour away from Sky, so the last check shows that the offered
    // book and colour were really taken.
    type("CECOLOR 1\nCECOLOR ColorBook:\nco\n\n\n");
    EXPECT_EQ(curDwg->cecolor().colorName(), L"Sky") << "both are offered again";
    SetPrefDynamicColorBookPath(L"");
}

TEST_F(Values, AreToldToThoseWhoListen)
{
    struct Listener : ZrEdInputContextReactorExtended {
        Listener() { currentInputPointManager()->addExtendedInputContextReactor(this); }
        void endGetScaleFactor2(Status status, const ZrGePoint2d* given, Text) override
        {
            ended = status;
            factors = *given;
        }
        void beginGetRawAngle(const ZrGePoint3d*, Text, int, Text) override { ++begun; }
        void endGetRawAngle(Status, double given, Text) override { angle = given; }

        Status ended = Zorv::eError;
        ZrGePoint2d factors;
        int begun = 0;
        double angle = none;
    } listener;

    double x = 0, y = 7;
    inCommand([&] { CZrGetUserInput().GetScaleFactor(&x, &y); });
    type("2\n");
    EXPECT_EQ(listener.ended, Zorv::eNormal);
    // With one number the listener gets 0 as second factor, not the 7 that the caller's variable
    // held.
    EXPECT_EQ(listener.factors, ZrGePoint2d(2, 0));

    inCommand([&] { CZrGetUserInput(InputControl::NotNegative, nullptr).GetRawAngle(&x, &y); });
    type("-90\n400\n"); // the first is 270 degrees, but was typed below zero
    // A raw angle isn't brought below a full turn, so 400 degrees stay 400.
    EXPECT_DOUBLE_EQ(y, 400 * pi / 180);
    EXPECT_EQ(listener.angle, y);
    // Asking again after a refusal is no new question to the listener.
    EXPECT_EQ(listener.begun, 1);
}

TEST_F(Values, ArePolygons)
{
    std::vector<ZrGePoint3d> corners;
    bool isGiven = false;
    const auto read = [&] { isGiven = CZrGetUserInput().GetPolygon(corners); };
    inCommand(read);
    type("0,0\n4,0\n4,4\n3,-1\n\n"); // its last edge would cross the first
    EXPECT_TRUE(isGiven);
    // The point 3,-1 is refused, which leaves three corners; the first is repeated at the end to
    // close the outline.
    ASSERT_EQ(corners.size(), 4u);
    EXPECT_EQ(corners.front(), corners.back());
    inCommand(read);
    type("0,0\n\n");
    // One corner makes no polygon, so ending there gives nothing.
    EXPECT_FALSE(isGiven);
}

TEST_F(Drafting, FractionsTellHowTheyAreRead)
{
    newDrawing();
    // The keys before the fraction lead each command to the question for a number, a radius in one
    // and a distance between rows in the other.
    for (const char* const question : {"CIRCLE 0,0 ", "POINT 0,0\nARRAY L \nR\n2\n2\n"}) {
        type(question + std::string("92/15\n"));
        EXPECT_TRUE(hasSaid("fractions are read once LUNITS is 4")) << question;
        // The refused number leaves the command open, and it must end before the next one is
        // typed.
        cancel();
    }
}
