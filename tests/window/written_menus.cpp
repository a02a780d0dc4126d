// Menus as they are written in files, and what their items do.
#include "hostui/written_menus.h"

#include "commandtable/core_table.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbLine.h"
#include "host/application.h"
#include "pal/messages.h"
#include "pal/Seat.h"
#include "registry/command_flags.h"
#include "registry/command_search.h"
#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "support/lines.h"
#include "throat/command_lookup.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <ranges>
#include <set>

namespace
{

// Right-click menus of the user's own, while it lives.
class UsersMenus
{
public:
    // Writes the file at once: the stream is a temporary and closes at the end of its statement,
    // so menus read afterwards find the whole text. The folder has to exist already, since a
    // stream does not create one.
    explicit UsersMenus(const char* text, const std::filesystem::path& folder = usersFolder())
        : m_file(folder / "zorv.menus")
    {
        std::ofstream(m_file) << text;
    }
    // Runs as well when an ASSERT leaves the test early, so the next test does not find these
    // menus.
    ~UsersMenus() { std::filesystem::remove(m_file); }
    // A copy would remove the file while the first object still needs it.
    UsersMenus(const UsersMenus&) = delete;
    UsersMenus& operator=(const UsersMenus&) = delete;

private:
    static std::filesystem::path usersFolder()
    {
        // XDG_DATA_HOME has to be set, because a path cannot be made from a null pointer.
        return std::filesystem::path(std::getenv("XDG_DATA_HOME")) / "zorv";
    }
    const std::filesystem::path m_file;
};

class WrittenMenu : public Drafting
{
protected:
    // The choice has to be known before the click, which opens the menu. Items of the user's file
    // therefore begin at 2, and separators get no number.
    void choose(int item) // 1 is "Repeat"
    {
        expect(L"menu", item);
        click({1000, 100}, MouseButton::Right);
    }
};

// Collects the first word that each macro types, going down into the menus that items open. It
// keeps no record of where it has been, so the menus must not lead back to themselves.
void commandsIn(const WrittenMenus& menus, const ZrString& place, std::set<ZrString>& commands)
{
    for (const WrittenItem& each : menus.of(place)) {
        if (!each.menu.empty())
            commandsIn(menus, each.menu, commands);
        const ZrString typed = typedFor(each.macro);
        // Macros that type nothing, or a text beginning with a parenthesis or F, add no name.
        // Without a blank, find gives npos and substr takes the whole text.
        if (!typed.empty() && typed[0] != L'(' && typed[0] != L'F')
            commands.insert(typed.substr(0, typed.find(L' ')));
    }
}

} // namespace

TEST_F(WrittenMenu, RunsMacrosWithPausesExpressionsAndRepetition)
{
    // In a macro ^C^C cancels what is running, a semicolon stands for Enter and a backslash waits
    // for the user. The first item asks for a centre and adds the radius 5 itself. In the second,
    // $(+,1,2) gives 3, so the line starts at 3,4. The asterisk of the third repeats the macro
    // until it is cancelled, and the tilde from the last condition greys its item.
    const UsersMenus menus("; Mine\n*RIGHT_CLICK\n"
                           "&Hole, ^C^C_CIRCLE;\\5;\n"
                           "From here, $M=^C^C_LINE;$(+,1,2),4;\\;\n"
                           "--\n"
                           "Dots, *^C^C_CIRCLE;\\1;\n"
                           "$(if,1,~)Never, ^C^C_CIRCLE;9,9;9;\n");
    choose(2);
    type("1,2\n");
    EXPECT_EQ(prompt(), "Command: ") << "it waited for the center alone";
    choose(3);
    type("7,8\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{3, 4}, {7, 8}}}));
    choose(4);
    // One choice and three centres: the macro starts again after each circle, until cancel ends
    // it.
    type("1,1\n2,2\n3,3\n");
    cancel();
    choose(5); // it is grey
    // Reading also empties what was said, so the count below sees the new list alone.
    const auto said = this->said();
    EXPECT_NE(said.find("Hole"), std::string::npos) << said;
    type("SELECT _ALL \nLIST _P \n");
    const std::string list = this->said();
    int circles = 0;
    // Going one character on from each hit keeps find from returning the same place for ever.
    for (std::size_t at = 0; (at = list.find("CIRCLE", at)) != std::string::npos; ++at)
        ++circles;
    // One circle comes from the first item and three from the repeating one. A fifth would mean
    // that the grey item had run.
    EXPECT_EQ(circles, 4) << list;
}

TEST_F(WrittenMenu, WritesItsOwnWordsWithText)
{
    // After the point, height and angle, the semicolons end lines of text. Blanks inside them are
    // kept, as in "To be kept", where they would end an answer elsewhere. The empty line finishes
    // TEXT, so that _CIRCLE is taken as a command and not as a third line.
    const UsersMenus menus("*RIGHT_CLICK\n&Stamp, ^C^C_TEXT;\\2.5;0;To be kept;Line 2;;_CIRCLE;9,9;2;\n"
                           "&One, ^C^C_TEXT;3,3;2.5;0;Sold;_TEXTEDIT;_L;Given away;;\n");
    set(L"IPEMODE", 1); // people write in the drawing
    choose(2);
    type("1,1\n");
    // This macro runs without a pause: it writes "Sold" and then edits the last object, so the
    // words have to reach the editor and replace the old ones.
    choose(3);
    set(L"IPEMODE", 0);
    type("SELECT _ALL \nLIST _P \n");
    const std::string list = said();
    // The line break after the words makes sure that the text ends there and that nothing of the
    // macro was added to it.
    for (const char* const drawn : {"To be kept\n", "Line 2\n", "Given away\n", "CIRCLE"})
        EXPECT_NE(list.find(drawn), std::string::npos) << drawn << list;
}

TEST_F(WrittenMenu, OffersSnapsForOnePointToShiftAndTheRightButton)
{
    constexpr int center = 9;
    // LINE is waiting for its first point when the menu comes, so the chosen snap applies to that
    // point.
    type("CIRCLE 5,4 2\nLINE ");
    expect(L"menu", center);
    inApplication([&] { // as quick as a tap on a touchpad: nothing is held any more when the menu comes
        zr::Seat& seat = zr::Seat::get();
        void* const window = host().windows().activeWindow();
        // The whole gesture happens within one call, with Shift already released when the menu is
        // handled. The menu must therefore go by the state at the time of the press.
        seat.pressKey(zr::Key::Shift);
        seat.pressButton(window, {1000, 100}, zr::Seat::Button::Right);
        seat.releaseButton(window, {1000, 100}, zr::Seat::Button::Right);
        seat.releaseKey(zr::Key::Shift);
    });
    // 7,4 lies on the circle with centre 5,4 and radius 2, so the snap moves the first point to
    // 5,4. The second point stays at 0,0, which shows that the snap lasted for one point.
    type("7,4\n0,0\n\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{5, 4}, {0, 0}}})) << said();
}

TEST_F(WrittenMenu, BesideADrawingIsNeverRead)
{
    // Puts the file into the current folder instead of the user's own. Its item must not appear.
    const UsersMenus stranger("*RIGHT_CLICK\nHere, ^C^C_CIRCLE;0,0;1;\n", std::filesystem::current_path());
    const std::vector<WrittenItem> items = WrittenMenus().of(L"RIGHT_CLICK");
    // Stops here if there are no items, since the next line reads the first one.
    ASSERT_FALSE(items.empty());
    EXPECT_STRNE(items[0].text, L"Here");
}

TEST_F(WrittenMenu, OfTheUserStandsBehindTheOthersInTheBar)
{
    // Two entries for the bar: one with a name of its own, which goes to the end, and one that is
    // already there and is replaced where it stands. Both lead to the same small menu, which makes
    // the replacement easy to recognise.
    const UsersMenus menus("*MENU_BAR\n&Office, >OFFICE\nF&ile, >OFFICE\n*OFFICE\nDoor, ^C^C_LINE\n");
    const std::vector<WrittenItem> bar = WrittenMenus().of(L"MENU_BAR");
    // More than two items mean that the usual ones are still there beside those of the user.
    ASSERT_GT(bar.size(), 2u);
    EXPECT_STREQ(bar.front().menu, L"OFFICE") << "that of the same name takes its place";
    EXPECT_STREQ(bar.back().text, L"&Office");
}

// Gathers the commands behind the menus and those described in the help into one set, so a name
// used in several places is looked up once.
TEST_F(WrittenMenu, AndHelpNameCommandsThatExist)
{
    std::set<ZrString> commands;
    const WrittenMenus menus;
    for (const wchar_t* const place :
         {L"MENU_BAR", L"RIGHT_CLICK", L"RIGHT_CLICK_OBJECTS", L"OBJECT_UCS_ICON"})
        commandsIn(menus, place, commands);
    // Guards the loop below, which would pass without checking anything if the menus had not been
    // read.
    EXPECT_GT(commands.size(), 100u);
    for (const CommandsForPurpose& purpose : commandsByPurpose())
        for (const DescribedCommand& each : purpose.commands)
            commands.insert(each.name);
    for (const ZrString& name : commands)
        EXPECT_TRUE(findCommand(FindCommandParams(name, false)) ||
                    findCommand(FindCommandParams(L"-" + name, false)))
            << zr::toUtf8(name);
}

// As people of many trades ask for it. Empty: no command does it at once, but something is told.
TEST_F(WrittenMenu, AndHelpAreFoundByPlainWords)
{
    const CommandSearch search;
    const struct {
        // An empty string asks for an explanation and no particular command. Otherwise the name
        // has to match exactly.
        const wchar_t *sought, *wanted; // among the first three
    } cases[] = {
        {L"import points", L""},
        {L"bring in points", L""},
        {L"points from excel", L""},
        {L"round a corner", L"FILLET"},
        {L"make a hole in a solid", L"SUBTRACT"},
        {L"cut off a line", L"TRIM"},
        {L"lengthen a wall", L"LENGTHEN"},
        {L"seam allowance", L"OFFSET"},
        {L"copies around a center", L"ARRAY"},
        {L"area of a room", L"AREA"},
        {L"surface area", L"AREA"},
        {L"how long is a line", L"DIST"},
        {L"measure distances", L"MEASUREGEOM"},
        {L"fill with a pattern", L"HATCH"},
        {L"rectangle", L"PLINE"},
        {L"dimensions", L""},
        {L"arrow with text", L""},
        {L"write text", L"TEXT"},
        {L"change a text", L"TEXTEDIT"},
        {L"spelling", L"SPELL"},
        {L"insert a photo", L"IMAGEATTACH"},
        {L"load pdf", L"PDFATTACH"},
        {L"print to scale", L"PLOT"},
        {L"printing several sheets", L"PUBLISH"},
        {L"open dxf", L"DXFIN"},
        {L"export to other programs", L"DXFOUT"},
        {L"parts list", L"ATTEXT"},
        {L"new layer", L"LAYER"},
        {L"hide layers", L"LAYER"},
        {L"lock layer", L"LAYER"},
        {L"dashed lines", L"LINETYPE"},
        {L"thick lines", L"LWEIGHT"},
        {L"millimeters or inches", L"INSUNITS"},
        {L"change units", L"INSUNITS"},
        {L"join lines", L"JOIN"},
        {L"turn the view", L"3DORBIT"},
        {L"hollow a bottle", L"SOLIDEDIT"},
        {L"spiral stairs", L"HELIX"},
        {L"smooth curve", L"SPLINE"},
        {L"equal distances", L"MEASURE"},
        {L"delete unused layers", L"PURGE"},
        {L"replace a word", L"ATTEDIT"},
        {L"arrow", L""},
        {L"draw order", L""},
        {L"front", L""},
        {L"top", L""},
        {L"1:50", L"PLOT"},
        {L"twist", L"DVIEW"},
        {L"rotate view", L"DVIEW"},
        {L"curved", L"ARC"},
        {L"measure", L"MEASUREGEOM"},
        {L"paper size", L"PAGESETUP"},
        {L"line thickness", L"LWEIGHT"},
        {L"flip", L"MIRROR"},
        {L"dotted line", L"LINETYPE"},
        {L"midpoint", L"OSNAP"},
        {L"duplicate", L"JOIN"},
    };
    for (const auto& [sought, wanted] : cases) {
        const CommandSearch::Found found = search.find(sought);
        ZrString first = found.way;
        // With an empty wanted text the case is decided here, by whether a way was told. The other
        // cases start as not found and are settled in the loop.
        bool isFound = *wanted == 0 && !found.way.empty();
        // Takes fewer than three when the search finds fewer, so a short or empty result needs no
        // check of its own.
        for (const DescribedCommand& each : found.commands | std::views::take(3)) {
            isFound |= each.name == wanted;
            first += L" " + each.name;
        }
        EXPECT_TRUE(isFound) << zr::toUtf8(sought) << ": " << zr::toUtf8(first);
    }
}

// The opposite direction of the test for existing commands: here the table of commands is the
// starting point, and a command added to it fails until it is described or listed among the
// exceptions.
TEST_F(WrittenMenu, AndHelpLackNoCommand)
{
    std::set<ZrString> described;
    for (const CommandsForPurpose& purpose : commandsByPurpose())
        for (const DescribedCommand& each : purpose.commands)
            described.insert(each.name);
    // What old scripts, modules and menus call, and other names of the same.
    const std::set<std::wstring_view> others{L"?",
                                             L"HVXDUMP",
                                             L"LGSCONVERT",
                                             L"APERTURE",
                                             L"ZRX",
                                             L"ASSERTDIA",
                                             L"ATTRIBUTEEDIT",
                                             L"AXIS",
                                             L"BHATCH",
                                             L"BLIPMODE",
                                             L"BPOLY",
                                             L"CLASSICGROUP",
                                             L"CONVERT",
                                             L"CONVERTPOLY",
                                             L"DIMSTYLE",
                                             L"DOUGHNUT",
                                             L"DRAGMODE",
                                             L"DRGINSERT",
                                             L"DTEXT",
                                             L"END",
                                             L"ENDREP",
                                             L"ENDSV",
                                             L"FILEOPEN",
                                             L"FILES",
                                             L"FILEX",
                                             L"HATCHGENERATEBOUNDARY",
                                             L"HATCHSETORIGIN",
                                             L"HATCHSETBOUNDARY",
                                             L"HIDEFLOATINGPALETTES",
                                             L"HIDEPALETTES",
                                             L"INPUTSEARCHOPTIONS",
                                             L"KABOOM!",
                                             L"LISTSCREE",
                                             L"MAKELISPAPP",
                                             L"MODVAL",
                                             L"OPTCHPROP",
                                             L"PAGESETUPEDIT",
                                             L"PKFSTGROUP",
                                             L"PRPLOT",
                                             L"REGEN3",
                                             L"REPEAT",
                                             L"RTPAN",
                                             L"RTZOOM",
                                             L"*SCROLL",
                                             L"SHADE",
                                             L"SHOWFLOATINGPALETTES",
                                             L"SHOWPALETTES",
                                             L"VIEWPORTS",
                                             L"VISUALSTYLES",
                                             L"XDRGINSERT",
                                             L"3DORBITTRANSPARENT"};
    for (const CoreCommand& row : coreCommands()) {
        const std::wstring_view written = row.name;
        // Cuts leading hyphens and plus signs, so that variants such as -VIEW share the
        // description of VIEW. The asterisk of *SCROLL remains, which is why it is listed with it.
        const std::wstring_view name = written.substr(written.find_first_not_of(L"-+"));
        const bool isForUsers =
            !(row.flags & CommandFlag::NotRemembered) && !name.starts_with(L'.') && !others.contains(name);
        // Commands that are not for users pass without a look at the descriptions. The name goes
        // through a wstring because a view need not end with a zero, which the conversion from a
        // pointer relies on.
        EXPECT_TRUE(!isForUsers || described.contains(ZrString(std::wstring(name).c_str())))
            << zr::toUtf8(row.name) << ": say what it does";
    }
}

TEST_F(WrittenMenu, GoesSeveralStepsBackAndForth)
{
    // Reads the menus anew at each call, because the steps on offer change with every undo and
    // redo.
    const auto steps = [](const wchar_t* menu) {
        const WrittenMenus menus;
        return menus.of(menu);
    };
    type("LINE 0,0 5,5 \nCIRCLE 0,0 5\nZOOM E\nZOOM 0.5X\nLINE 1,0 5,5 \n");
    const std::vector<WrittenItem> back = steps(L"UNDO_STEPS");
    ASSERT_GE(back.size(), 4U);
    // The newest step comes first: 0 is the second line, 1 the two zooms together and 2 the
    // circle. Counted singly, the zooms would push the circle to 3.
    EXPECT_EQ(back[2].text, L"Circle") << "zooms in a row are one step";
    inApplication([&] { runMacro(back[2].macro); });
    type("");
    // Choosing the circle also undoes the two newer steps, so the first line alone is left.
    EXPECT_EQ(linesOf(database()).size(), 1U);
    // The three undone steps wait here. The first of them is the circle, undone last and thus the
    // next to come back.
    ASSERT_EQ(steps(L"REDO_STEPS").size(), 3U);
    inApplication([&] { runMacro(steps(L"REDO_STEPS")[0].macro); });
    type("");
    // One step was redone, so the circle is again the newest that can be undone.
    EXPECT_EQ(steps(L"UNDO_STEPS")[0].text, L"Circle");
    type("LINE 0,0 ");
    EXPECT_TRUE(steps(L"UNDO_STEPS").empty()) << "a command runs";
    cancel();
}
