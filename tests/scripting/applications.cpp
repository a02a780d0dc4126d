/*
 * Calls the functions offered to applications from inside a running program and answers their
 * questions as a user would. inCommand runs a lambda as a command and comes back to the test as
 * soon as a question waits; type, click, move and cancel then drive it on. Results are therefore
 * checked after the answers, and the variables a lambda captures must live until its command has
 * ended. Calls that ask nothing are checked within the lambda itself.
 */
#include <cmath>

#include "modules/application/small_services.h"
#include "modules/commands/program_input.h"
#include "modules/documents/files.h"
#include "modules/geometry/entity_geometry.h"
#include "modules/panels/dialogs.h"
#include "modules/prompts/old_prompts.h"
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/own_home.h"
#include "support/pixels.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/classic_lists.h"
#include "database/ZrDbPoint.h"
#include "geometry/points.h"
#include "input/snap_data.h"
#include "input/ZrEdJigInputHelper.h"
#include "modules/commands/replaceable_entries.h"
#include "modules/prompts/ZrEdSymbolUtilities.h"
#include "reporting/usage_client.h"
#include "requests/idevpkt.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/upacket.h"
#include "runtime/utf8.h"
#include "runtime/ZrPoint.h"
#include "scripting/application_files.h"
#include "scripting/application_input.h"
#include "scripting/coordinate_systems.h"
#include "settings/search_path.h"
#include "throat/program_commands.h"
#include "variables/conversions.h"
#include "window/viewport_services.h"
#include "winemu/file_info.h"

// Functions that applications call.
using Applications = Drafting;

TEST_F(Applications, AskTheUser)
{
    int status = 0, other = 0;
    ZrString text, nothing;
    double point[3] = {}, distance = 0;
    inCommand([&] {
        // Words before the underscore are what the user types, those after it are what the
        // application gets, paired by position: j stands for Ja and comes back as Yes.
        zredInitGet(InputRule::NotNull, L"Ja Nein _ Yes No");
        status = zredGetKword(L"Sure? ", text);
        other = zredGetKword(L"Really? ", nothing); // asked without keywords: Enter is an answer again
    });
    // NotNull refuses a bare Enter, so the same question is still there.
    type("\n");
    EXPECT_EQ(prompt(), "Sure? ");
    type("j\n");
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(text, L"Yes");
    type("\n");
    EXPECT_EQ(other, ListStatus::None);

    // Moves the user's origin to 10,0. The point below still reads 1, because answers come in the
    // user's coordinates.
    type("UCS\n10,0\n\n");
    inCommand([&] {
        status = zredGetPoint(nullptr, L"Where? ", point);
        other = zredGetDist(point, L"How far? ", &distance);
    });
    // From 1,2 to 4,6 it is 3 across and 4 up, hence 5.
    type("1,2\n4,6\n");
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(point[0], 1);
    EXPECT_DOUBLE_EQ(distance, 5);

    int number = 7;
    inCommand([&] {
        zredInitGet(0, L"All");
        status = zredGetInt(L"How many? ", number, 1, 9);
        // The keyword has to be fetched before the next question, as the status only says that
        // there was one.
        zredGetInput(text);
        // The 1 lets blanks into the answer; two words would otherwise end at the first blank.
        other = zredGetString(1, L"Name: ", text);
    });
    // Outside 1 to 9, so the question is asked again and the number keeps its old value.
    type("12\n");
    EXPECT_EQ(prompt(), "How many? ");
    type("a\n");
    EXPECT_EQ(status, ListStatus::Keyword);
    EXPECT_EQ(number, 7);
    type("two words\n");
    EXPECT_EQ(text, L"two words");
    inCommand([&] { status = zredGetReal(L"How much? ", &distance); });
    cancel();
    EXPECT_EQ(status, ListStatus::Cancelled);
}

TEST_F(Applications, AskWhereAndWhatPointsSnappedTo)
{
    // The user's origin lies at 5,0 and the line's end at the world's origin, so the snapped point
    // below reads -5.
    type("LINE 0,0 10,0  UCS 5,0\n\nZOOM -10,-10 10,10 ");
    osnapData snaps;
    double point[3] = {}, working[3] = {};
    int status = 0, other = 0, raw = 0;
    inCommand([&] {
        status = zds_getpointx(nullptr, L"Where? ", point, &snaps);
        // With true at the end the answer comes in world coordinates: a typed 1 becomes 6.
        other = zds_getpointxEx(nullptr, L"And? ", working, nullptr, 0, &raw, true);
    });
    EXPECT_EQ(prompt(), "Where? ");
    const double end[] = {0, 0, 0};
    ZrPoint<int> pixel;
    ASSERT_TRUE(zredCoordFromWorldToPixel(0, end, pixel));
    // Asks for an end point for this one pick; the question itself remains.
    type("END ");
    click({pixel.x, pixel.y});
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(point[0], -5);
    EXPECT_EQ(snaps.entities.size(), 1u);
    EXPECT_EQ(prompt(), "And? ");
    type("1,2\n");
    EXPECT_EQ(other, ListStatus::Normal);
    EXPECT_EQ(raw, UDStatus::Value);
    EXPECT_EQ(working[0], 6);
}

TEST_F(Applications, ABoxLeadsToTheOppositeCorner)
{
    set(L"CURSORTYPE", 1); // no crosshair
    set(L"DIZUDIVE", 1);   // and no tracking lines
    type("ZOOM W 0,0 100,100 ");
    const double base[] = {10, 10, 0};
    double corner[3] = {};
    int none = 0;
    inCommand([&] {
        // Without a base there is no box to draw, so this fails at once and asks nothing.
        none = zredGetCorner(nullptr, L"Other corner: ", corner);
        zredGetCorner(base, L"Other corner: ", corner);
    });
    EXPECT_EQ(none, ListStatus::Error);
    const double first[] = {10, 10, 0}, opposite[] = {60, 40, 0};
    ZrPoint<int> from, to;
    ASSERT_TRUE(zredCoordFromWorldToPixel(0, first, from) && zredCoordFromWorldToPixel(0, opposite, to));
    const Imvel::Image before = picture();
    move({to.x, to.y});
    // A box outline has two widths and two heights. Asking for one of each proves that it is drawn
    // without counting exact pixels.
    EXPECT_GT(differentPixels(before, picture()), std::abs(to.x - from.x) + std::abs(to.y - from.y));
    click({to.x, to.y});
    // The corner was rounded to a whole pixel, so it can't be hit exactly.
    EXPECT_NEAR(corner[0], 60, 1);
    EXPECT_EQ(zredGetInputData().device, DeviceKind::Pointer);
    EXPECT_FALSE(zredGetInputData().packet->resultBits & InputResult::Typed);
}

TEST_F(Applications, CheckTheNextAnswerAlone)
{
    // Refuses an answer by returning false, upon which the question is put again. Even zredGetInt
    // hands its answer over as a real, so the type is checked for that.
    struct Even final : ZrEdInputValidator {
        bool isValidInput(const resbuf& value, ZrString& message) override
        {
            message = L"Odd";
            zredPrompt(L"\nIs it even?\n"); // the question stays the same
            return value.restype == RTREAL && std::fmod(value.value.realValue, 2) == 0;
        }
    } even;
    int first = 0, second = 0;
    // The validator holds for one question: 3 is refused at the first, but 5 passes at the second.
    inCommand([&] {
        zredInitGet2(0, nullptr, &even);
        zredGetInt(L"First: ", first);
        zredGetInt(L"Second: ", second);
        zredInitGet2(0, nullptr, &even);
        // A later zredInitGet replaces all earlier settings, the validator included, so 7 is
        // taken.
        zredInitGet(0, nullptr);
        zredGetInt(L"Third: ", second);
    });
    type("3\n");
    EXPECT_EQ(prompt(), "First: ");
    type("4\n5\n");
    EXPECT_EQ(first, 4);
    EXPECT_EQ(second, 5);
    type("7\n");
    EXPECT_EQ(second, 7);
}

TEST_F(Applications, MayTakeNumbersForTextsInPlaceOfDistances)
{
    // A bare number at a point question is a text under AnyText. With NumberIsDistance added it is
    // a distance from the base towards the pointer instead.
    const double base[3] = {1, 1, 0};
    for (const bool areDistances : {false, true}) {
        int status = 0;
        double point[3] = {};
        ZrString text;
        inCommand([&] {
            zredInitGet(InputRule::AnyText | (areDistances ? InputRule::NumberIsDistance : 0), nullptr);
            status = zredGetPoint(base, L"Where, or how many? ", point);
            zredGetInput(text);
        });
        // The pointer must have moved first, since it gives the direction for the typed distance.
        move({300, 300});
        type("5\n");
        EXPECT_EQ(status, areDistances ? ListStatus::Normal : ListStatus::Keyword);
        if (areDistances)
            EXPECT_NEAR(std::hypot(point[0] - 1, point[1] - 1), 5, 1e-9);
        else
            EXPECT_EQ(text, L"5");
    }
}

TEST_F(Applications, AskWithTheirOwnKeywords)
{
    int keyword = 0, isFine = 0;
    inCommand([&] {
        // The index counts from 1, so Far is 2.
        keyword = zrediGetKeywordIndex(InputControl::MatchKeywords, L"Near Far");
        isFine = zrediYoun1(L"Fine? ", 0);
    });
    type("f\ny\n");
    EXPECT_EQ(keyword, 2);
    EXPECT_EQ(isFine, 1);
}

// Angles and distances too: what the answer is measured from is still asked for.
TEST_F(Applications, ADashedLineLeadsToThePointer)
{
    set(L"CURSORTYPE", 1); // no crosshair
    set(L"DIZUDIVE", 1);   // and no tracking lines
    double length = 0;
    std::vector<Imvel::Image> shown;
    // One picture with a solid line and one with a dashed line, at the same pointer position, so
    // that only the line differs.
    for (const int rules : {0, InputRule::DashedLine}) {
        inCommand([&] {
            zredInitGet(rules, nullptr);
            zredGetDist(nullptr, L"How far? ", &length);
        });
        // With no base given, the first click sets the point to measure from.
        click({100, 100});
        move({300, 100});
        shown.push_back(picture());
        click({300, 100});
        EXPECT_GT(length, 0);
        EXPECT_EQ(prompt(), "Command: ");
    }
    constexpr int pixels = 200;
    // The line is 200 pixels long and the dashes leave out about half of it. The wide margin
    // allows for other dash lengths and softened edges.
    EXPECT_NEAR(differentPixels(shown[0], shown[1]), pixels / 2, pixels / 4) << "the gaps";
}

TEST_F(Applications, AskForNames)
{
    const ZrEdSymbolUtilities::Services& services = *ZrEdSymbolUtilities::servicesPtr100();
    ZrString name = L"before";
    int status = 0, none = 0;
    inCommand([&] {
        // Enter gives no name and must leave the variable untouched, which is checked before the
        // next question fills it.
        none = services.getSymbolString(name, L"Layer: ", true);
        EXPECT_EQ(name, L"before");
        status = services.getCompatibleSymbolString(name, L"Layer: ", curDwg);
    });
    // The first Enter answers the first question. The quotes allow a blank in the name and are not
    // part of it.
    type("\n\"Outer walls\"\n");
    EXPECT_EQ(none, ListStatus::None);
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(name, L"Outer walls");
}

TEST_F(Applications, SnapPoints)
{
    type("LINE 0,0 10,0  UCS 5,5\n\nZOOM -10,-10 10,10 ");
    // In the user's system, whose origin is at 5,5, the line runs from -5,-5 to 5,-5. The first
    // point lies next to its right end, the second too far from either end to snap.
    const double near[3] = {4.9, -5.1}, away[3] = {0, 3};
    double place[3] = {};
    int status = 0, none = 0, wrong = 0;
    inCommand([&] {
        const snap_point before = osnpoint;
        status = zredOsnap(near, L"mid,end", place);
        none = zredOsnap(away, L"end", place);
        // One unknown mode spoils the whole list, although end alone would have found the point.
        wrong = zredOsnap(near, L"end,nowhere", place);
        // The call must leave the program's own snap record as it was.
        EXPECT_EQ(osnpoint.type, before.type);
    });
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(ZrGePoint3d(place[0], place[1], place[2]), ZrGePoint3d(5, -5, 0));
    EXPECT_EQ(none, ListStatus::Error);
    EXPECT_EQ(wrong, ListStatus::Error);
}

TEST_F(Applications, WriteAndReadNumbers)
{
    inCommand([&] {
        ZrString text;
        double value = 0;
        wchar_t buffer[5];
        zrdbRToS(1.0 / 3, text, 2, 4);
        EXPECT_EQ(text, L"0.3333");
        // The text 1.250 and its terminator need six places; only 1.25 fits into five.
        EXPECT_EQ(zrdbRToS(1.25, 2, 3, buffer, 5), ListStatus::Truncated);
        EXPECT_STREQ(buffer, L"1.25");
        // Without room for even a terminator it is an error and no longer a truncation.
        EXPECT_EQ(zrdbRToS(1.25, 2, 2, buffer, 0), ListStatus::Error);
        zrdbRToS(15.5, text, 4, 1);
        // Reads the text back in the unit it was written in, and no rounding may show.
        EXPECT_EQ(zrdbDisToF(text, 4, &value), ListStatus::Normal);
        EXPECT_EQ(value, 15.5);
        EXPECT_EQ(zrdbDisToF(L"1.5 ", 2, &value), ListStatus::Normal);
        EXPECT_EQ(value, 1.5);
        EXPECT_EQ(zrdbDisToF(L"1.5", 6, &value), ListStatus::Error);
        // A full circle has 400 grads, so 100 are a quarter turn.
        EXPECT_EQ(zrdbAngToF(L"100", 2, &value), ListStatus::Normal); // grads
        EXPECT_NEAR(value, M_PI / 2, 1e-12);
        // Keeps enough digits for a third to come back, which the four decimals above would not.
        EXPECT_EQ(zrdbRToSHighPrecision(1.0 / 3, text, 2), ListStatus::Normal);
        zrdbDisToF(text, 2, &value);
        EXPECT_NEAR(value, 1.0 / 3, 1e-15);
    });
}

TEST_F(Applications, GoFromOneCoordinateSystemToAnother)
{
    type("UCS\n10,0\n\n");
    inCommand([&] {
        // A short in the item names a coordinate system; a point in its place, as further down, is
        // taken as a normal.
        const auto number = [](short system) {
            resbuf item{nullptr, RTSHORT, {}};
            item.value.shortValue = system;
            return item;
        };
        const resbuf world = number(CoordinateSystem::World), user = number(CoordinateSystem::User),
                     display = number(CoordinateSystem::Display), paper = number(CoordinateSystem::Paper);
        const double point[3] = {1, 0, 0};
        double result[3];
        // As a point, 1 moves with the origin and becomes 11. With the 1 as fourth argument, two
        // lines on, it is a direction, which a shifted origin leaves alone.
        EXPECT_EQ(zredTrans(point, &user, &world, 0, result), ListStatus::Normal);
        EXPECT_EQ(result[0], 11);
        EXPECT_EQ(zredTrans(point, &user, &world, 1, result), ListStatus::Normal);
        EXPECT_EQ(result[0], 1);
        // There is no sheet here to go to. The test after this one has one.
        EXPECT_EQ(zredTrans(point, &display, &paper, 0, result), ListStatus::Error);
        resbuf normal{nullptr, RT3DPOINT, {}};
        // The normal need not have length 1. Seen from below, the x axis runs the other way, so 1
        // becomes -1.
        std::copy_n(std::array{0.0, 0.0, -2.0}.data(), 3, normal.value.pointValue);
        EXPECT_EQ(zredTrans(point, &world, &normal, 0, result), ListStatus::Normal);
        EXPECT_EQ(result[0], -1);

        // The entity's own matrix must mirror the x axis in the same way as the bare normal did.
        ZrDbPoint fromBehind;
        fromBehind.setNormal({0, 0, -1});
        flagmat toWorld;
        EXPECT_EQ(zrdbGetEntECS(&fromBehind, toWorld), ListStatus::Normal);
        vecxmat(result, point, toWorld, 1);
        EXPECT_EQ(result[0], -1);
    });
}

TEST_F(Applications, GoFromAViewportToItsSheetAndBack)
{
    type("TILEMODE 0\nERASE ALL  "); // the first viewport comes by itself
    addSheetViewport();
    const auto number = [](short system) {
        resbuf item{nullptr, RTSHORT, {}};
        item.value.shortValue = system;
        return item;
    };
    const resbuf display = number(CoordinateSystem::Display), paper = number(CoordinateSystem::Paper);
    const double corner[3] = {1, 1, 0};
    // The result must be the same whether the user works in the viewport or on the sheet.
    for (const char* space : {"MSPACE\n", "PSPACE\n"}) {
        type(space);
        inCommand([&] {
            double model[3], again[3], way[3];
            EXPECT_EQ(zredTrans(corner, &paper, &display, 0, model), ListStatus::Normal) << space;
            // One unit on the sheet is ten in the viewport, and its origin is shifted: 10 - 25
            // gives -15.
            EXPECT_NEAR(model[1], -15, 1e-9) << space;
            zredTrans(model, &display, &paper, 0, again);
            EXPECT_NEAR(again[0], 1, 1e-9);
            // A direction is only scaled and not shifted, so 1 becomes 10.
            zredTrans(corner, &paper, &display, 1, way);
            EXPECT_NEAR(way[0], 10, 1e-9) << "30 units are 3 on the sheet";
        });
    }
}

TEST_F(Applications, FindFilesSettingsAndNames)
{
    const ZrString file = zr::fromUtf8(ownHome.write("apps/tool.txt", ""));
    inCommand([&] {
        MainSearchPath::AppendSearchPath(zr::fromUtf8(ownHome.folder + "/apps"));
        ZrString text;
        EXPECT_EQ(zredFindFile(L"tool.txt", text), ListStatus::Normal);
        EXPECT_EQ(text, file);
        // Being on the search path is not enough for this search, which fails for the same name.
        EXPECT_EQ(zredFindTrustedFile(L"tool.txt", text), ListStatus::Error);
        EXPECT_EQ(zredGetCName(L"line", text), ListStatus::Normal);
        EXPECT_EQ(text, L"_LINE");
        wchar_t three[3];
        EXPECT_EQ(gpFindFile(L"tool.txt", three, 3), ListStatus::Truncated);
        // Three places hold two characters and the terminator.
        EXPECT_EQ(three, file.substr(0, 2));
        EXPECT_EQ(zredGetCfg(L"AppData/App/Size", text), ListStatus::Error);
        // The blank in front is ignored: the value is found again without it.
        EXPECT_EQ(zredSetCfg(L" AppData/App/Size", L"3"), ListStatus::Normal);
        EXPECT_EQ(zredGetCfg(L"AppData/App/Size", text), ListStatus::Normal);
        EXPECT_EQ(text, L"3");
        // An equals sign is refused within a name.
        EXPECT_EQ(zredSetCfg(L"AppData/App/A=B", L"3"), ListStatus::Error);
        resbuf* const name = zrutNewRb(RTSTR);
        zrutNewString(L"tool.txt", name->value.stringValue);
        resbuf* paths = nullptr;
        EXPECT_EQ(zredFindFileMulti(name, paths, false), ListStatus::Normal);
        // Asserted, since the next line reads through the pointer.
        ASSERT_TRUE(paths);
        EXPECT_STREQ(paths->value.stringValue, file);
        // Both lists belong to the caller, the one passed in as well as the one received.
        zrutRelRb(paths);
        zrutRelRb(name);
    });
}

TEST_F(Applications, ShowHelpThatIsCounted)
{
    // Collects the names it is told in one text. The field is mutable because the method is const.
    struct Client final : ZrTallyUtil {
        void waypointReachedWithNoState(Text name) const override { counted += ZrString(name) + L" "; }
        mutable ZrString counted;
    } client;
    // The client in place before is put back below, as this one is a local and must not be called
    // after the test.
    ZrTallyUtil* const before = zredRegisterZrTALLY(&client);
    inApplication([&] {
        for (const wchar_t* topic : {L"LayerManager", L"Manager", L"LINE"}) // a topic alone is no dialog's
            EXPECT_EQ(zredHelp(nullptr, topic, 0), ListStatus::Normal);
        // Registers help for a single function, which is found again whatever the case of its
        // name. A name without such an entry gives an error.
        zredSetFunHelp(L"c:brick", nullptr, L"Bricks", 0);
        EXPECT_EQ(zredHelpForExternal(L"C:Brick"), ListStatus::Normal);
        EXPECT_EQ(zredHelpForExternal(L"wall"), ListStatus::Error);
    });
    zredRegisterZrTALLY(before);
    // Only LayerManager counts as a dialog; Manager alone and LINE count as plain help, and the
    // help for the outside function isn't counted.
    EXPECT_EQ(client.counted, L"Dialog zredHelp zredHelp ");
    EXPECT_TRUE(hasSaid("Bricks"));
}

TEST_F(Applications, LearnWhereAServerKeepsAFile)
{
    // Answers for files under /shared/ only, and gives their path without those eight characters.
    struct Connector final : FileInfoHandler {
        ZrString called = L"FileConnector 2";
        ZrString name() const override { return called; }
        bool handles(const ZrString& path) const override { return path.starts_with(L"/shared/"); }
        ZrString relativePath(const ZrString& path) const override { return path.substr(8); }
        void place(const ZrString&, ZrString& hub, ZrString& project) const override
        {
            hub = L"hub";
            project = L"project";
        }
        void item(const ZrString&, ZrString& item, ZrString& version) const override
        {
            item = L"item";
            version = L"7";
        }
    } connector;
    ZrString path, item, version, hub, project;
    const auto ask = [&](const wchar_t* file) {
        return zredGetDataServicesFileInfo(file, path, item, version, hub, project);
    };
    // Nobody has been added yet who could know the file.
    EXPECT_FALSE(ask(L"/shared/a/b.dwg"));
    FileInfoHandlersManager::add(connector);
    EXPECT_FALSE(ask(L"/home/b.dwg"));
    EXPECT_TRUE(ask(L"/shared/a/b.dwg"));
    EXPECT_EQ(path + L" " + item + L" " + version + L" " + hub + L" " + project,
              L"a/b.dwg item 7 hub project");
    // The handler would still take the path, but it is chosen by its name too, and that is looked
    // at anew with each question.
    connector.called = L"Other";
    EXPECT_FALSE(ask(L"/shared/a/b.dwg"));
    // The connector is a local and must leave the list before it is destroyed.
    FileInfoHandlersManager::remove(connector);
}

TEST_F(Applications, AreLoadedByName)
{
    // Names that don't exist end in a message, after which the program takes the next command as
    // usual.
    type("ZRX\nLOAD\nno_such_tool\n");
    EXPECT_TRUE(hasSaid("no module"));
    type("ZRX\nUNLOAD\nnobody\n");
    EXPECT_TRUE(hasSaid("nobody isn't loaded"));
    type("ZRX\nOPTIONS\nGROUP\nnobody\nZRX\nC\n");
    const std::string text = said();
    EXPECT_NE(text.find("no group nobody"), std::string::npos);
    EXPECT_NE(text.find("LINE, LINE"), std::string::npos);
}

namespace
{
// Reaches the callbacks as a bare pointer and must outlive the commands that were queued with it.
struct Queue {
    std::vector<std::string> steps;
    int second = 0;
};

// Notes how the queued input ended, by its own end or by the user's cancelling.
int closes(void* data)
{
    auto& queue = *static_cast<Queue*>(data);
    queue.steps.push_back(zredCmdCWasCancelled() ? "cancelled" : "done");
    return 0;
}

// Runs when the first queue is used up, while LINE still waits for points. It may queue once more,
// so 3,3 is taken, but a second queue beside that one is refused and 4,4 never arrives.
int goesOn(void* data)
{
    auto& queue = *static_cast<Queue*>(data);
    queue.steps.push_back("asked for more");
    zredCommandC(closes, data, RTSTR, L"3,3", 0);
    queue.second = zredCommandC(closes, data, RTSTR, L"4,4", 0);
    return 0;
}
} // namespace

TEST_F(Applications, RunCommandsWhenTheyHaveReturned)
{
    Queue queue;
    int first = 0, second = 0;
    inCommand([&] {
        // The call only queues its input, and the final 0 ends the list of arguments. LINE starts
        // after the lambda has returned, so "returned" comes first among the steps.
        first = zredCommandC(goesOn, &queue, RTSTR, L"LINE", RTSTR, L"1,1", RTSTR, L"2,2", 0);
        second = zredCommandC(closes, &queue, RTSTR, L"LINE", 0);
        queue.steps.push_back("returned");
    });
    EXPECT_EQ(first, ListStatus::Normal);
    EXPECT_EQ(second, ListStatus::Error) << "one queue at a time";
    EXPECT_EQ(queue.second, ListStatus::Error);
    EXPECT_EQ(queue.steps, (std::vector<std::string>{"returned", "asked for more", "done"}));
    type("5,5\n\n"); // the program knows no more: the rest is the user's
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(linesOf(database()), (Lines{{{1, 1}, {2, 2}}, {{2, 2}, {3, 3}}, {{3, 3}, {5, 5}}}));

    for (const bool callsBack : {false, true}) {
        queue = {};
        inCommand([&] {
            // The backslash leaves the centre to the user, so the command is waiting when cancel
            // comes.
            zredCommandC(closes, &queue, RTSTR, L"CIRCLE", RTSTR, L"\\", RTSTR, L"1", 0);
            if (callsBack)
                zredCallBackOnCancel();
        });
        cancel();
        // Without zredCallBackOnCancel the callback is dropped with the rest of the queue and no
        // step is noted.
        EXPECT_EQ(queue.steps,
                  callsBack ? std::vector<std::string>{"cancelled"} : std::vector<std::string>());
        EXPECT_EQ(prompt(), "Command: ");
    }
}
