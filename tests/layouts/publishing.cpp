// Lists of sheets, and what PUBLISH makes of them.
#include "support/Drafting.h"
#include "support/temporary_folder.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>

#include "database/open_objects.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "plotting/ZrPlDSDData.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"

namespace fs = std::filesystem;

// Types PUBLISH and its neighbours into a running program as a user would, then judges the outcome
// by the bytes and words of the PDF files, by the names in a folder and by what the program has
// said. A test first builds drawings, lists or printer files in the fixture's folder, then types
// one script. In it an empty line takes what a prompt offers, so the number and order of the
// answers must fit the prompts. Where outcomes are compared in a loop, the files of one pass are
// mostly removed before the next. The last tests leave the commands aside and read and write lists
// through ZrPlDSDData itself.
class Publishing : public Drafting
{
protected:
    // Reads the bytes unchanged, so that two states of a file can be compared. A file that isn't
    // there gives an empty string, which makes searches in it fail instead of throwing.
    std::string contentOf(const fs::path& file) const
    {
        std::ifstream stream(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    // Takes the number behind the first "/Count ", which has 7 characters: "/Count 3" gives 3.
    // Without such an entry, or without the file, it is 0. This needs a page tree that is written
    // uncompressed and comes before other counts.
    int pagesOf(const fs::path& file) const
    {
        const std::string pdf = contentOf(file);
        const auto count = pdf.find("/Count ");
        return count == std::string::npos ? 0 : std::atoi(pdf.c_str() + count + 7);
    }
    // Lets pdftotext write to its standard output and turns each run of line ends, form feeds and
    // blanks into one blank, so three sheets with a word each give "Third Second Layout1 ". In
    // part go further options, such as the rectangle to look at; left empty, whole pages are read.
    std::string wordsIn(const fs::path& file, const std::string& part = "") const
    {
        std::string pages;
        FILE* const words =
            popen(("pdftotext " + part + " " + file.string() + " - | tr -s '\\n\\f' ' '").c_str(), "r");
        // An int holds the letter, as EOF must differ from each byte that can come, also from
        // 0xFF.
        for (int letter = 0; words && (letter = std::fgetc(words)) != EOF;)
            pages += static_cast<char>(letter);
        pclose(words);
        return pages;
    }
    // Replaces what the file held. The stream is a temporary and closes at the end of the
    // statement, so the text is on the disk before the next command is typed.
    void write(const fs::path& file, const std::string& text) const { std::ofstream(file) << text; }

    // GoogleTest makes a new fixture for each test, so names such as plan.pdf can be used again
    // without meeting those of another test.
    const TemporaryFolder folder;
};

TEST_F(Publishing, PutsAllLayoutsIntoOneFile)
{
    const fs::path file = folder / "all.pdf";
    // The first empty answer takes all layouts, the second one file for them. With Layout1, which
    // a new drawing has, these are three sheets; the model isn't among them.
    type("LINE 0,0 9,5 \n-LAYOUT N Second\n-LAYOUT N Third\n-PUBLISH\n\n\n" + file.string() + "\n");
    EXPECT_EQ(pagesOf(file), 3) << said();
    EXPECT_EQ(variable<int>(L"TILEMODE"), 1) << "the user is where he was";
}

// Who has no such device hears on what the sheet stands instead.
TEST_F(Publishing, TakesPapersOfTheUsersDevices)
{
    // The preferences outlive the test, so the folder is put back at the end. The checks between
    // are EXPECTs, which don't leave the function early.
    const ZrString before = prefs().PrinterConfigDir;
    prefs().PrinterConfigDir = zr::fromUtf8(folder.path());
    // The file has a byte order mark, a decimal comma and a blank between thousands, and must
    // still be read as 720 by 1440.
    write(folder / "Roll.pc3", "\xEF\xBB\xBF\\meta\\driver_type = PDF\n\\papers\\0\\name = Long\n"
                               "\\papers\\0\\width = 720,0\n\\papers\\0\\height = 1 440\n");
    const fs::path file = folder / "long.pdf";
    // Plotting with this device and saving the page setup leaves Roll and Long in Layout1, where
    // PUBLISH finds them later.
    type("-LAYOUT S Layout1\n-PLOT\nY\n\nRoll\nLong\nM\nL\nN\nL\n1:1\n.\nY\nN\n" +
         (folder / "a.pdf").string() + "\nY\nY\n");
    said();
    // The order matters: the first pass has the device and removes its file at the end, so that
    // the second finds the sheet without it.
    for (const bool isThere : {true, false}) {
        type("-PUBLISH\nLayout1\nO\n" + file.string() + "\n");
        EXPECT_EQ(hasSaid("none like that of the layout, 1440 x 720"), !isThere);
        // A length of 1440 mm is 1440 / 25.4 * 72 = 4081.89 points, of which the first digits are
        // sought.
        const std::string pdf = contentOf(file);
        EXPECT_EQ(pdf.find("4081.8") != pdf.npos, isThere) << "points";
        fs::remove(folder / "Roll.pc3");
        fs::remove(file);
        // The lists of devices are read anew once the file is gone, else the second pass could
        // still meet Roll in them.
        plotValidator().refreshLists(nullptr, RefreshCode::DeviceFiles);
    }
    prefs().PrinterConfigDir = before;
}

TEST_F(Publishing, TakesTheModelWhereSomebodyNamesIt)
{
    const fs::path file = folder / "model.pdf";
    type("TEXT 1,1 1 0 plan\n\n");
    // "model" in small letters must find the Model, and beside a layout it counts as a sheet of
    // its own.
    for (const auto& [typed, pages] : {std::pair("model", "/Count 1 "), {"Layout1,Model", "/Count 2 "}}) {
        type("-PUBLISH\n" + std::string(typed) + "\nO\n" + file.string() + "\n");
        // The blank behind the number belongs to the search: without it "/Count 1" would also be
        // found in "/Count 12".
        EXPECT_NE(contentOf(file).find(pages), std::string::npos) << typed << said();
        fs::remove(file);
    }
}

// On another computer than the one where the sheet was set up.
TEST_F(Publishing, TellsWhichPlotStylesAreMissing)
{
    const fs::path file = folder / "plain.pdf", table = folder / "büro.ctb";
    set(L"PSTYLEPOLICY", 1);
    // The policy is set before the drawing is made, as it decides which kind of plot styles a new
    // drawing gets.
    newDrawing();
    write(table, "# Plot style table\n[Color_1]\ncolor = 0,60,130\n");
    // The table is typed as BÜRO while the file is called büro.ctb, so names must match without
    // regard to case, beyond ASCII too. The "?" before it asks for the list that is checked next.
    type("SAVEAS\n\n" + (folder / "plan.dwg").string() +
         "\n-LAYOUT S Layout1\n-PLOT\nY\n\nDWG To PDF.pc3\n\nM\nL\nN\nL\n1:1\n?\nBÜRO\nY\nN\n" +
         (folder / "a.pdf").string() + "\nY\nY\n");
    EXPECT_TRUE(hasSaid("\"büro.ctb\"")) << "the list has what lies beside the drawing";
    // Only the second pass lacks the table, which the first removes after publishing. The sheet
    // keeps the name as it was typed, hence the capitals in the message.
    for (const bool isThere : {true, false}) {
        said();
        type("-PUBLISH\nLayout1\nO\n" + file.string() + "\n");
        EXPECT_EQ(hasSaid("Layout1: The plot style table \"BÜRO.ctb\""), !isThere);
        fs::remove(table);
        fs::remove(file);
    }
    // An unknown section, a section that comes twice with opposite values, and a weight between
    // those on offer. The third begins with a byte order mark, which mustn't hide its first
    // section.
    const std::pair<const char*, const char*> written[] = {
        {"# Plot style table\n[Colour_1]\ncolor = 0,60,130\n", "changes nothing: [Colour_1]"},
        {"[Color_1]\ngrey = yes\n[Color_1]\ngrey = no\n", "changes nothing: [Color_1]"},
        {"\xEF\xBB\xBF[Color_1]\nweight = 0.45\n", "0.45 is taken for 0.4."}}; // as some editors begin
    for (const auto& [text, told] : written) {
        write(table, text);
        type("-PUBLISH\nLayout1\nO\n" + file.string() + "\n");
        EXPECT_TRUE(hasSaid(told));
        fs::remove(file);
    }
}

TEST_F(Publishing, TellsWhichViewsAreGone)
{
    // The page setup holds the view by name, so the view is saved, chosen for plotting and then
    // deleted before PUBLISH has to look for it.
    type("LINE 0,0 9,9 \n-LAYOUT S Layout1\n-VIEW W PART\n1,1 5,5\n(command \"_-PAGESETUP\" \"DWG To PDF\" "
         "\"\" "
         "\"\" \"\" \"\" \"_View\" \"PART\" \"_Fit\" \"_C\" \".\" \"_Y\" \"_N\")\n-VIEW D "
         "PART\n-PUBLISH\nLayout1\nO\n" +
         (folder / "a.pdf").string() + "\n");
    const std::string told = said();
    EXPECT_NE(told.find("Layout1: The view \"PART\", which was to be plotted, isn't there"), told.npos)
        << told;
}

// Somebody has tidied up, and the town is gone from the plan.
TEST_F(Publishing, TellsWhichReferencesAreMissingOnPaper)
{
    // The plan attaches the town, and the town overlays the survey. An overlay isn't carried on
    // into a drawing that refers to its host.
    const fs::path survey = folder / "survey.dwg", town = folder / "town.dwg", plan = folder / "plan.dwg",
                   file = folder / "plan.pdf";
    type("CIRCLE 3,3 1\nSAVEAS\n\n" + survey.string() + "\n");
    close();
    newDrawing();
    type("LINE 0,0 9,5 \n-XREF _Overlay " + survey.string() + "\n0,0 1 1 0\nSAVEAS\n\n" + town.string() +
         "\n");
    close();
    newDrawing();
    type("LINE 0,5 9,0 \n-XREF A " + town.string() + "\n0,0 1 1 0\nSAVEAS\n\n" + plan.string() + "\n");
    // The plan is closed and opened again in each pass so that its references are sought anew.
    // What OPEN says of them is taken away by the call of said() before PUBLISH.
    for (const bool isThere : {true, false}) {
        close();
        type("OPEN\n" + plan.string() + "\n");
        said();
        type("-PUBLISH\n\nO\n" + file.string() + "\n");
        const std::string told = said();
        // The line end belongs to the search: it shows that no other name, such as that of the
        // survey, follows the town.
        EXPECT_EQ(told.find("can't be read: town\n") != told.npos, !isThere) << told;
        EXPECT_EQ(told.find("can't be read") != told.npos, !isThere)
            << "overlays are seen in their own drawing";
        fs::remove(town);
        fs::remove(file);
    }

    close(); // of a plan that holds lines alone nothing is left to draw
    newDrawing();
    // The town is made anew, as the loop has removed it, and this time attaches the survey. Opened
    // by itself it must tell of the survey once that is deleted.
    type("LINE 0,5 9,0 \n-XREF A " + survey.string() + "\n0,0 1 1 0\nSAVEAS\n\n" + town.string() + "\n");
    close();
    fs::remove(survey);
    type("OPEN\n" + town.string() + "\n");
    said();
    type("-PUBLISH\n\nO\n" + file.string() + "\n");
    EXPECT_TRUE(hasSaid("can't be read: survey\n"));
}

TEST_F(Publishing, KeepsWhichLayoutsWereChosen)
{
    const fs::path file = folder / "some.pdf", again = folder / "again.pdf";
    // "Th*" finds Third and "Fourth" finds nothing, so two of the three layouts are left. Keep
    // asks for the name of a list, and the empty answer takes plan.dsd beside the drawing.
    type("LINE 0,0 9,5 \n-LAYOUT N Second\n-LAYOUT N Third\nSAVEAS\n\n" + (folder / "plan.dwg").string() +
         "\n-PUBLISH\nLayout1, Th*,Fourth\nKeep\n\nO\n" + file.string() + "\n");
    const std::string told = said();
    EXPECT_EQ(pagesOf(file), 2) << told;
    EXPECT_NE(told.find("\"Fourth\""), told.npos)
        << "who sends sheets must hear that one is missing: " << told;
    // The list already tells which sheets go into one file, so only the name of the output is
    // asked. Two pages show that it holds the choice and not all layouts.
    type("-PUBLISH\n" + (folder / "plan.dsd").string() + "\n" + again.string() + "\n");
    EXPECT_EQ(pagesOf(again), 2) << said();
}

TEST_F(Publishing, ListsGoAlongWithTheFolderOfTheirDrawings)
{
    const fs::path fair = folder / "fair", copy = folder / "next fair", file = folder / "next.pdf";
    for (const char* const part : {"halls", "lists"})
        fs::create_directories(fair / part);
    // Drawing and list lie in sister folders, so the way from the list to the drawing leads up and
    // down again.
    type("SAVEAS\n\n" + (fair / "halls/hall.dwg").string() + "\n-PUBLISH\nLayout1\nKeep\n" +
         (fair / "lists/all.dsd").string() + "\nO\n" + (folder / "fair.pdf").string() + "\n");
    close();
    // After this the old path leads nowhere. The list can find its drawing only by the way from
    // its own place, not by the full path that held when it was written.
    fs::rename(fair, copy);
    newDrawing();
    type("-PUBLISH\n" + (copy / "lists/all.dsd").string() + "\n" + file.string() + "\n");
    EXPECT_EQ(pagesOf(file), 1) << said();
}

// Not in the order in which they were made.
TEST_F(Publishing, FollowsTheOrderOfTheTabs)
{
    const fs::path file = folder / "all.pdf";
    // Second is moved to the first place, so the order of the tabs differs from that in which the
    // layouts were made.
    type("-LAYOUT N Second\n-LAYOUT M Second\n1\n");
    said();
    type("-LAYOUT ?\n");
    const std::string list = said();
    EXPECT_LT(list.find("Second"), list.find("Layout1")) << list;
    // Both sheets are emptied, viewports included, and only Layout1 gets a text. The longer page
    // must therefore be the second one.
    type("-LAYOUT S Second\nERASE ALL \n-LAYOUT S Layout1\nERASE ALL \nTEXT 1,1 1 0 Last\n\n-PUBLISH\n\n\n" +
         file.string() + "\n");
    const std::string pdf = contentOf(file);
    const auto pages = pdf.find("/Kids [");
    EXPECT_EQ(pagesOf(file), 2);
    ASSERT_NE(pages, std::string::npos);
    // The page with the text is the longer one.
    const auto first = pdf.find("/Length "), second = pdf.find("/Length ", first + 1);
    // Compares the lengths of the first two streams; "/Length " has 8 characters. It holds as long
    // as the contents of the pages come first in the file, in the order of the pages.
    EXPECT_LT(std::atoi(pdf.c_str() + first + 8), std::atoi(pdf.c_str() + second + 8));
}

// As he wants them bound.
TEST_F(Publishing, FollowsTheOrderInWhichSheetsAreNamed)
{
    const fs::path file = folder / "all.pdf";
    // The field prints the name of the sheet it stands on, so each copy of Layout1 tells by its
    // text which layout a page came from. The order typed is the reverse of that of the tabs.
    type("-LAYOUT S Layout1\nERASE ALL \nTEXT 1,1 0.5 0 %<\\ZrVar CTAB>%\n\n"
         "-LAYOUT C Layout1\nSecond\n-LAYOUT C Layout1\nThird\n-PUBLISH\nThird,S*,Layout1\n\n" +
         file.string() + "\n");
    EXPECT_EQ(wordsIn(file), "Third Second Layout1 ");
}

TEST_F(Publishing, FollowsEachSaveWhenWanted)
{
    const fs::path drawing = folder / "plan.dwg", file = folder / "plan.pdf";
    type("LINE 0,0 9,5 \nSAVEAS\n\n" + drawing.string() + "\n");
    EXPECT_FALSE(fs::exists(file));
    set(L"AUTOMATICPUB", 1);
    // Saving alone must write plan.pdf beside the drawing, with Layout1 and Second, without any
    // answer from the user.
    type("-LAYOUT N Second\nQSAVE\n");
    EXPECT_EQ(pagesOf(file), 2) << said();
    EXPECT_EQ(variable<int>(L"DBMOD"), 0) << "it has only looked at the layouts";
    EXPECT_EQ(variable<int>(L"TILEMODE"), 1);
    set(L"AUTOMATICPUB", 0);
}

// The client's letter is called as the drawing; later he writes remarks into our sheets.
TEST_F(Publishing, SavesReplaceOnlySheetsOfThisProgram)
{
    const fs::path letter = folder / "plan.pdf", first = folder / "plan (2).pdf",
                   next = folder / "plan (3).pdf";
    // It is a PDF by its first bytes but has no sign of having come from this program, so a save
    // must step aside to "plan (2).pdf".
    write(letter, "%PDF-1.4\n% Dear Sirs\n%%EOF\n");
    const std::string before = contentOf(letter);
    set(L"AUTOMATICPUB", 1);
    type("LINE 0,0 9,5 \nSAVEAS\n\n" + (folder / "plan.dwg").string() + "\n");
    EXPECT_EQ(pagesOf(first), 1) << said();
    type("-LAYOUT N Second\nQSAVE\n");
    EXPECT_EQ(pagesOf(first), 2) << "its own";
    EXPECT_FALSE(fs::exists(next));
    // Remarks are added at the end, as PDF programs do when they save a change without rewriting
    // the file. The first part is still that of this program, yet the whole is no longer only its
    // own.
    std::ofstream(first, std::ios::app) << "% 9 0 obj: too short!\nstartxref\n0\n%%EOF\n";
    const std::string remarks = contentOf(first);
    // Neither of the two names may be taken now, so the sheets go to "plan (3).pdf".
    type("LINE 0,0 5,9 \nQSAVE\n");
    set(L"AUTOMATICPUB", 0);
    EXPECT_EQ(pagesOf(next), 2) << said();
    EXPECT_EQ(contentOf(first), remarks);
    EXPECT_EQ(contentOf(letter), before);
}

// One sheet is for the builder, who isn't to see the others.
TEST_F(Publishing, SavesLeaveAFileWithChosenSheetsAsItIs)
{
    const std::string file = (folder / "plan.pdf").string(), next = (folder / "plan (2).pdf").string();
    type("LINE 0,0 9,5 \n-LAYOUT N Second\nSAVEAS\n\n" + (folder / "plan.dwg").string() + "\n");
    // Only a file with all layouts is brought up to date by a save. A single layout or a plot of
    // the model was a choice, and the sheets of the save go to the next name.
    const struct {
        std::string chosen;
        bool areAll;
    } ways[] = {{"-PUBLISH\nSecond\n\n" + file + "\n", false},
                {"-PLOT N Model\n\n\n" + file + "\nN Y\n", false},
                {"-PUBLISH\n\n\n" + file + "\n", true}};
    for (const auto& [chosen, areAll] : ways) {
        type(chosen);
        const std::string before = contentOf(file);
        set(L"AUTOMATICPUB", 1);
        // The new line changes what the sheets show, so a file that was written again differs from
        // the one before.
        type("LINE 0,0 5,9 \nQSAVE\n");
        set(L"AUTOMATICPUB", 0);
        EXPECT_EQ(contentOf(file) != before, areAll) << said();
        // fs::remove tells whether there was a file, so this checks for the second name and clears
        // it for the next pass in one step.
        EXPECT_EQ(fs::remove(next), !areAll) << chosen;
        fs::remove(file);
    }
}

// The client's exchange file lies beside the drawing of that name.
TEST_F(Publishing, SavesLeaveTheSheetsOfAnotherDrawing)
{
    set(L"AUTOMATICPUB", 1);
    type("LINE 0,0 9,5 \nSAVEAS\n\n" + (folder / "plan.dwg").string() + "\n");
    const std::string before = contentOf(folder / "plan.pdf");
    // The exchange file has the same name but for its ending and would also lead to plan.pdf. Its
    // first save takes "plan (2).pdf", and QSAVE must find that one again rather than go on to a
    // third.
    type("-LAYOUT N Second\nSAVEAS\n\n" + (folder / "plan.dxf").string() + "\nLINE 0,0 5,9 \nQSAVE\n");
    set(L"AUTOMATICPUB", 0);
    EXPECT_EQ(contentOf(folder / "plan.pdf"), before) << said();
    EXPECT_EQ(pagesOf(folder / "plan (2).pdf"), 2);
    EXPECT_FALSE(fs::exists(folder / "plan (3).pdf"));
}

TEST_F(Publishing, GivesEachSheetItsOwnFile)
{
    // Publishes all layouts in the given way, then gives the names of the files in sorted order
    // and removes them. The folder must hold nothing else, as whatever lies there is counted and
    // deleted.
    const auto filesOf = [&](const char* way) {
        type("-PUBLISH\n\n" + std::string(way) + "\n" + folder.path() + "\n");
        std::string names;
        // A folder is listed in no certain order, so the set sorts the names. It is also complete
        // before the first file is removed.
        std::set<fs::path> sorted{fs::directory_iterator(folder.path()), {}};
        for (const fs::path& each : sorted) {
            const std::string name = each.filename();
            // "plan-Second.pdf" gives "Second.pdf". A name without a hyphen stays whole, as npos +
            // 1 is 0.
            names += name.substr(name.find('-') + 1) + ' '; // without the drawing's
            fs::remove(each);
        }
        return names;
    };
    type("LINE 0,0 9,5 \n-LAYOUT N Second\n-LAYOUT S Second\n");
    // Second is the current layout, so only its page setup changes to PNG. "Files" must pass over
    // that and "Devices" must follow it.
    type("-PLOT Y\n\nPNG\n\n\n\n\n\n\n\n\n\nY\nN\n"); // it keeps the device
    EXPECT_EQ(filesOf("Files"), "Layout1.pdf Second.pdf ") << said();
    EXPECT_EQ(filesOf("Devices"), "Layout1.pdf Second.png ") << said();
}

TEST_F(Publishing, TakesSheetsOfOtherDrawings)
{
    const fs::path file = folder / "list.pdf", list = folder / "plans.dsd";
    type("LINE 0,0 9,5 \nSAVEAS\n\n" + (folder / "other.dwg").string() + "\n");
    // The other drawing is closed and has to be read from the disk, while own.dwg stays open as
    // the current one.
    close();
    newDrawing();
    type("CIRCLE 3,3 1\nSAVEAS\n\n" + (folder / "own.dwg").string() + "\n");
    const std::string own = "DWG=" + (folder / "own.dwg").string() + "\n";
    // Of seven sheets only One and Two can be plotted. The others name a layout, a page setup or a
    // drawing that isn't there, or a file that is no drawing. Names without a folder are sought
    // beside the list.
    write(list, "[DWF6Version]\nVer=1\n"
                "[DWF6Sheet:One]\nDWG=other.dwg\nLayout=Model\n"
                "[DWF6Sheet:Three]\nDWG=other.dwg\nLayout=Nowhere\n"
                "[DWF6Sheet:Two]\n" +
                    own +
                    "Layout=Layout1\n"
                    "[DWF6Sheet:Three]\n" +
                    own +
                    "Layout=Nowhere\n"
                    "[DWF6Sheet:Plain]\n" +
                    own +
                    "Layout=Model\nSetup=A4\n"
                    "[DWF6Sheet:Four]\nDWG=gone.dwg\nLayout=Layout1\n"
                    "[DWF6Sheet:Five]\nDWG=bad.dwg\nLayout=Layout1\n");
    write(folder / "bad.dwg", "no drawing");
    const int documents = documentCount();
    said();
    type("-PUBLISH\n" + list.string() + "\n" + file.string() + "\n");
    const std::string told = said();
    EXPECT_EQ(pagesOf(file), 2) << told;
    // Two sheets have the title Three, so the message must add the drawing to tell them apart.
    for (const char* const drawing : {"other", "own"})
        EXPECT_NE(told.find("\"Three of " + std::string(drawing) + ".dwg\" is left out"), told.npos) << told;
    EXPECT_NE(told.find("\"Plain\" is left out: There is no \"A4\"."), std::string::npos) << told;
    EXPECT_NE(told.find("gone.dwg"), std::string::npos);
    EXPECT_NE(told.find("bad.dwg\" can't be opened"), std::string::npos) << told;
    // Drawings that were read for their sheets mustn't stay open, nor may another one have become
    // current.
    EXPECT_EQ(documentCount(), documents);
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "own.dwg");
}

// Scripts don't look at what they draw, and had got empty pages.
TEST_F(Publishing, TakesAllOfModelsThatHaveNoPageSetup)
{
    const fs::path file = folder / "list.pdf", list = folder / "plans.dsd";
    const std::string sheet = "Layout=Model\n", far = "TEXT 5000,5000 100 0 ";
    // The text lies far from what a new drawing shows. One file is saved without a page setup, the
    // other after a plot that kept one with the display as its area.
    type(far + "all\n\nSAVEAS\n\n" + (folder / "all.dwg").string() + "\n");
    close();
    newDrawing();
    type(far + "part\n\n-PLOT\n\n\n\n\n" + (folder / "part.pdf").string() + "\nY\nN\nSAVEAS\n\n" +
         (folder / "part.dwg").string() + "\n");
    write(list, "[DWF6Sheet:One]\nDWG=all.dwg\n" + sheet + "[DWF6Sheet:Two]\nDWG=part.dwg\n" + sheet);
    said();
    type("-PUBLISH\n" + list.string() + "\n" + file.string() + "\n");
    EXPECT_TRUE(hasSaid("\nTwo: The sheet is empty"));
    EXPECT_EQ(wordsIn(file), "all ");
}

TEST_F(Publishing, FitsModelsToWhatIsPlotted)
{
    const fs::path file = folder / "list.pdf", list = folder / "plans.dsd";
    // Half of a sheet of 792 by 612 points, 11 by 8.5 inches, in the units of pdftotext, which
    // counts from the upper left corner.
    const std::string sheet = "Layout=Model\n", upperRight = "-x 396 -y 0 -W 396 -H 306";
    // One circle lies on a layer that isn't plotted, the other on that layer inside a block
    // inserted on layer 0. Neither may widen the area: the frame of 100 by 80 then fills the
    // sheet, and the text at 60,60 is in the upper right quarter. With the circles it would shrink
    // into the lower left.
    type("LINE 0,0 100,0 100,80 0,80 C\nTEXT 60,60 5 0 plan\n\n-LAYER M AIDS\nP N AIDS\n\nCIRCLE 800,500 10\n"
         "CIRCLE 900,500 10\n-LAYER S 0\n\nZOOM E\n-BLOCK AID\n900,500 L \n-INSERT AID\n900,500 1 1 0\n"
         "ZOOM W 0,0 100,80\nSAVEAS\n\n" +
         (folder / "all.dwg").string() + "\n-PLOT\n\n\n\n\n" + (folder / "shown.pdf").string() +
         "\nY\nN\nSAVEAS\n\n" + (folder / "shown.dwg").string() + "\n");
    write(list, "[DWF6Sheet:One]\nDWG=all.dwg\n" + sheet + "[DWF6Sheet:Two]\nDWG=shown.dwg\n" + sheet);
    const std::string before = said();
    type("-PUBLISH\n" + list.string() + "\n" + file.string() + "\n");
    EXPECT_FALSE(hasSaid("Only what the model showed last"));
    EXPECT_EQ(wordsIn(file, upperRight), "plan plan ") << before;
    const fs::path exported = folder / "exported.pdf";
    type("EXPORT\n" + exported.string() + "\n");
    EXPECT_EQ(wordsIn(exported, upperRight), "plan ") << said();
}

// Each flat has its plan.dwg.
TEST_F(Publishing, DrawingsOfTheSameNameGetFilesOfTheirOwn)
{
    std::string list;
    for (const char* const flat : {"first", "second"}) {
        fs::create_directory(folder / flat);
        // The second pass finds the folder already there, which create_directory answers with
        // false and not with an error.
        fs::create_directory(folder / "out");
        type("TEXT 1,1 1 0 " + std::string(flat) + "\n\nSAVEAS\n\n" + (folder / flat / "plan.dwg").string() +
             "\n");
        close();
        newDrawing();
        list += "[DWF6Sheet:" + std::string(flat) + "]\nDWG=" + flat + "/plan.dwg\nLayout=Model\n";
    }
    write(folder / "flats.dsd", list + "[Target]\nType=2\n");
    type("-PUBLISH\n" + (folder / "flats.dsd").string() + "\n" + (folder / "out").string() + "\n");
    const std::set<fs::path> files{fs::directory_iterator(folder / "out"), {}};
    // Both sheets would be called plan-Model.pdf, so the second gets a number. Comparing whole
    // sets also shows that nothing else was written.
    EXPECT_EQ(files,
              (std::set<fs::path>{folder / "out" / "plan-Model (2).pdf", folder / "out" / "plan-Model.pdf"}))
        << said();
    write(folder / "one.dsd", "[DWF6Sheet:One]\nDWG=second/plan.dwg\nLayout=Model\n[Target]\nType=2\n");
    // In the first pass plan-Model.pdf is still that of the first flat and is put aside with a
    // message. In the second it comes from the drawing itself and is replaced without one.
    for (const bool isOther : {true, false}) { // the first one's file is replaced, then its own
        said();
        type("-PUBLISH\n" + (folder / "one.dsd").string() + "\n" + (folder / "out").string() + "\n");
        EXPECT_EQ(hasSaid("was a sheet of another drawing, which stays as"), isOther);
    }
    EXPECT_TRUE(fs::exists(folder / "out" / "plan-Model.pdf.bak"));
    write(folder / "out" / "plan-Model.pdf", "%PDF-1.4 a scan, or a plot of an older version");
    type("-PUBLISH\n" + (folder / "one.dsd").string() + "\n" + (folder / "out").string() + "\n");
    EXPECT_TRUE(hasSaid("doesn't tell of which drawing: it stays as \"plan-Model.pdf.bak\""));
}

// Each state of a house has its folder. The second one's plots had replaced those of the first.
TEST_F(Publishing, OffersTheFolderOfEachDrawingUntilAnotherIsChosen)
{
    // Saves the drawing into a folder for this state and plots it. An empty name takes the path
    // that the plot offers.
    const auto plotIn = [&](const char* state, const std::string& named) {
        fs::create_directory(folder / state);
        type("SAVEAS\n\n" + (folder / state / "plan.dwg").string() + "\n-PLOT\n\n\n\n\n" + named + "\nN\n\n");
    };
    type("CIRCLE 5,5 3\n");
    plotIn("first", "");
    plotIn("second", "");
    type("-PUBLISH\n\n\n\n");
    EXPECT_TRUE(fs::exists(folder / "second" / "plan-Model.pdf")) << said();
    EXPECT_TRUE(fs::exists(folder / "second" / "plan.pdf"));
    // A folder other than the drawing's was chosen, so the next plot is offered that one too,
    // though its drawing lies elsewhere.
    plotIn("third", (folder / "chosen.pdf").string());
    plotIn("fourth", "");
    EXPECT_TRUE(fs::exists(folder / "plan-Model.pdf")) << "beside the last one, as the user has sent that";
    // Choosing the drawing's own folder again ends this, and the sixth is offered its own.
    plotIn("fifth", (folder / "fifth" / "back.pdf").string());
    plotIn("sixth", "");
    EXPECT_TRUE(fs::exists(folder / "sixth" / "plan-Model.pdf"));
}

// Such a model had written its sheet into the root of the disk.
TEST_F(Publishing, ListsAskForAFolderAlsoWhereNoPageIsSetUp)
{
    write(folder / "own.dsd", "[DWF6Sheet:Plan]\nDWG=own.dwg\nLayout=Model\n[Target]\nType=2\n");
    // Joining an empty name adds the closing slash, so the answer names a folder and the sheet has
    // to find its own name in it.
    type("LINE 0,0 5,5 \nSAVEAS\n\n" + (folder / "own.dwg").string() + "\n-PUBLISH\n" +
         (folder / "own.dsd").string() + "\n" + (folder / "").string() + "\n");
    EXPECT_TRUE(fs::exists(folder / "own-Model.pdf")) << said();
}

// The scan of the old plan has the name of the drawing.
TEST_F(Publishing, LeavesWhatTheDrawingShows)
{
    const fs::path scan = folder / "plan.pdf", drawing = folder / "plan.dwg";
    // The scan is a plot of this same drawing, so that its origin alone would allow replacing it.
    // What must protect it is that the drawing shows it.
    type("TEXT 1,1 1 0 old\n\n-PUBLISH\n\n\n" + scan.string() + "\nERASE ALL \n");
    const std::string before = contentOf(scan);
    type("PDFATTACH\n" + scan.string() + "\n1\n0,0\n1\n0\nSAVEAS\n\n" + drawing.string() + "\n");
    set(L"AUTOMATICPUB", 1);
    said();
    type("LINE 0,0 9,5 \nQSAVE\n");
    set(L"AUTOMATICPUB", 0);
    EXPECT_EQ(pagesOf(folder / "plan (2).pdf"), 1) << said();
    fs::remove(folder / "plan (2).pdf");
    // The name offered must avoid the scan as well, not only the one that a save picks. The file
    // of the save is removed first, so that this one must be new.
    type("-PUBLISH\n\n\n\n");
    EXPECT_TRUE(fs::exists(folder / "plan (2).pdf")) << said();
    type("-PUBLISH\n\n\n" + scan.string() + "\n");
    EXPECT_TRUE(hasSaid("is shown in this drawing"));
    close();
    newDrawing();
    // This drawing shows the scan only through the reference to the plan, which must count as
    // well.
    type("-XREF\nA\n" + drawing.string() + "\n0,0 1 1 0\n-PUBLISH\n\n\n" + scan.string() + "\n");
    EXPECT_EQ(contentOf(scan), before) << "a reference shows it";
    newDrawing();
    // After both rounds the backup still holds the scan as it was: the second mustn't put the plot
    // of the first in its place.
    for (const int time : {1, 2}) { // plots are brought up to date where another drawing shows them
        type("LINE 0,0 9,5 \n-PUBLISH\n\n\n" + scan.string() + "\ny\n");
        EXPECT_TRUE(contentOf(scan) != before && contentOf(scan.string() + ".bak") == before)
            << time << said();
    }
}

// Else ERASE ALL on a sheet took the model.
TEST_F(Publishing, LeavesEachLayoutInItsViewportOrOnItsSheet)
{
    // MSPACE goes into the viewport of Layout1, while Second is left on its sheet. CVPORT is 1 on
    // the sheet itself and 2 in the first viewport.
    type("LINE 0,0 9,5 \n-LAYOUT N Second\n-LAYOUT S Layout1\nMSPACE\n");
    for (const auto& [layout, viewport] : {std::pair("Layout1", 2), std::pair("Second", 1)}) {
        type("-LAYOUT S " + std::string(layout) + "\n-PUBLISH\n\n\n" + (folder / "all.pdf").string() + "\n");
        EXPECT_EQ(variable<int>(L"CVPORT"), viewport) << layout << said();
    }
}

TEST_F(Publishing, ListsKeepWhatTheyDontKnow)
{
    const fs::path file = folder / "plans.dsd";
    // Has what lists from elsewhere may bring: a byte order mark, CR LF, a letter written as
    // \U+00C4, and a layout whose name has a "*", which no layout may have.
    write(file, "\xEF\xBB\xBF[DWF6Version]\r\nVer=1\r\n[DWF6Sheet:Old]\r\nDWG=/a/b.dwg\r\nLayout=\\U+00C4\r\n"
                "Setup=A3|/etc/setups.dwg\r\nLogSetup=|\r\n[DWF6Sheet:Bad]\r\nDWG=/a/b.dwg\r\nLayout=a*b\r\n"
                "[Precision:Fine]\r\nDPI=600\r\n[SheetSet Properties]\r\nNoOfCopies=2\r\nOurs=kept\r\n");
    ZrPlDSDData job;
    ASSERT_TRUE(job.readDSD(file.wstring().c_str()));
    ASSERT_EQ(job.numberOfDSDEntries(), 1);
    EXPECT_EQ(job.leftOut(), std::vector<ZrString>{L"Bad"});
    const ZrPlDSDEntry old = job.DSDEntryAt(0);
    EXPECT_EQ(old.layout(), ZrString(L"\u00C4"));
    // "A3|/etc/setups.dwg" is the name of a page setup and, behind the bar, the drawing it is
    // taken from.
    EXPECT_EQ(old.setupType(), ZrPlDSDEntry::kNPSSourceDWG);
    EXPECT_EQ(old.NPS(), ZrString(L"A3"));
    EXPECT_TRUE(old.useLogNPS());
    EXPECT_EQ(job.noOfCopies(), 2);

    ZrPlDSDEntry sheet = old;
    // Square brackets enclose the heads of sections, so "New [1]" is written as "New (1)".
    sheet.setTitle(L"New [1]");
    job.setSheets({sheet});
    ASSERT_TRUE(job.writeDSD(file.wstring().c_str()));
    const std::string text = contentOf(file);
    EXPECT_EQ(text.find("Old"), std::string::npos) << "a sheet that was taken out";
    for (const char* const kept : {"[DWF6Sheet:New (1)]", "DPI=600", "Ours=kept", "Setup=A3|/etc/setups.dwg"})
        EXPECT_NE(text.find(kept), std::string::npos) << kept;
    ZrPlDSDData again;
    ASSERT_TRUE(again.readDSD(file.wstring().c_str()));
    EXPECT_EQ(again.DSDEntryAt(0).layout(), old.layout());

    // A list of an unknown version is refused, and the job keeps the one entry it had from the
    // last good reading.
    write(file, "[DWF6Version]\nVer=2\n");
    EXPECT_FALSE(again.readDSD(file.wstring().c_str()));
    EXPECT_EQ(again.numberOfDSDEntries(), 1);
    EXPECT_FALSE(again.readDSD((folder / "none.dsd").wstring().c_str()));
}

TEST_F(Publishing, ReadsOldListsOfPlots)
{
    type("-LAYOUT N Second\nSAVEAS\n\n" + (folder / "house.dwg").string() + "\n");
    const fs::path file = folder / "old.bp3";
    const std::string house = "FILENAME \"" + (folder / "house.dwg").string() + "\"\r\n";
    write(file, "BATCH\nitem#1 " + house +
                    "item#1 LAYOUT \"All tabs\"\nitem#2 FILENAME \"/gone.dwg\"\nitem#3 " + house +
                    "item#3 LAYOUT \"Second\"\nitem#3 PLOTSETUP \"/setups.dwg|A3\"");
    ZrPlDSDData job;
    ASSERT_TRUE(job.readDSD(file.wstring().c_str()));
    // "All tabs" stands for the model, Layout1 and Second, which are three sheets. The second item
    // gives none, and the third gives one, so the last has index 3.
    ASSERT_EQ(job.numberOfDSDEntries(), 4);
    EXPECT_EQ(job.DSDEntryAt(0).title(), ZrString(L"house-Model"));
    EXPECT_EQ(job.DSDEntryAt(3).layout(), ZrString(L"Second"));
    // Here the drawing stands before the bar and the page setup behind it, the other way round
    // than in the newer lists.
    EXPECT_EQ(job.DSDEntryAt(3).NPSSourceDWG(), ZrString(L"/setups.dwg"));
    EXPECT_EQ(job.DSDEntryAt(3).NPS(), ZrString(L"A3"));
}

TEST_F(Publishing, ListsKeepPrecisions)
{
    ZrPlPrecisionEntry entry;
    entry.setTitle(L"Fine [1]");
    entry.setUnitType(L"METRIC");
    entry.setUnitScale(L"mm");
    entry.setDesiredPrecision(0.0001);
    entry.setGradientResolution(150);
    entry.setColorResolution(40000);
    // An entry without a resolution for one colour isn't complete; the next call makes it so.
    EXPECT_FALSE(entry.isValidPrecisionEntry());
    entry.setMonoResolution(600);
    ASSERT_TRUE(entry.isValidPrecisionEntry());
    ZrPlDSDData job;
    job.setPrecisionEntries({entry});
    job.setCurrentPrecision(L"fine (1)");
    const fs::path file = folder / "precise.dsd";
    ASSERT_TRUE(job.writeDSD(file.wstring().c_str()));
    ZrPlDSDData again;
    ASSERT_TRUE(again.readDSD(file.wstring().c_str()));
    ASSERT_EQ(again.precisionEntries().size(), 1u);
    // Compared exactly, so the number must be written with enough digits to come back the same.
    EXPECT_EQ(again.precisionEntries()[0].desiredPrecision(), 0.0001);
    EXPECT_EQ(again.currentPrecision(), ZrString(L"fine (1)"));
}
