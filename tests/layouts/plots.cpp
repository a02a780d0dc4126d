// Plots, from the typed command to the file.
#include "modules/documents/document_state.h"
#include "support/Drafting.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>
#include <zlib.h>

#include "application/current_drawing.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbText.h"
#include "database/ZrDbViewport.h"
#include "documents/ZrApDocImpManager.h"
#include "imaging/image.h"
#include "layouts/plot_dialog.h"
#include "layouts/plot_notifiers.h"
#include "layouts/plot_services.h"
#include "layouts/running_plot.h"
#include "modules/plotting/plot_settings.h"
#include "modules/plotting/preview_engine.h"
#include "plotting/plot_status.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotEngine.h"
#include "plotting/ZrPlPlotInfo.h"
#include "plotting/ZrPlPlotInfoValidator.h"
#include "plotting/ZrPlPlotPageInfo.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "support/temporary_folder.h"
#include "viewports/current_paper.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{

namespace fs = std::filesystem;

// The tests type a plot as a user does and then judge the file. PDF pages are unpacked and
// searched for drawing operators, pictures are read pixel by pixel, and some files go through
// programs for PDF. All of it rests on the one path in "file", so each plot must be sure that no
// older file is read in its place.
class Plots : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        set(L"MEASUREMENT", 1);
    }
    void TearDown() override
    {
        fs::remove(file);
        Drafting::TearDown();
    }

    // Enter three times: the quick form, this layout, its settings.
    void plotAsItIs()
    {
        // The old file goes first. Otherwise a plot that fails would leave the last page to be
        // read, and the check would pass on it.
        fs::remove(file);
        type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
    }
    static std::string answerOf(const std::string& command)
    {
        // Runs the command in the shell and collects what it prints on standard output. If it
        // can't be started, the answer is empty. The letter is an int so that EOF differs from
        // each byte.
        std::string answer;
        FILE* const pipe = popen(command.c_str(), "r");
        for (int letter = 0; pipe && (letter = std::fgetc(pipe)) != EOF;)
            answer += static_cast<char>(letter);
        if (pipe)
            pclose(pipe);
        return answer;
    }

    // What the page draws, in tenths of steps, 600 to the inch, from the corner of the printable area.
    std::string page() const
    {
        std::ifstream stream(file, std::ios::binary);
        const std::string pdf{std::istreambuf_iterator<char>(stream), {}};
        // Takes the first stream of the file, which is the content of the first page, from behind
        // the word "stream" (7 bytes with its line end) to "endstream".
        const auto begin = pdf.find("stream\n") + 7, end = pdf.find("\nendstream", begin);
        // Room for 4 MB of content. If the page is larger or the data can't be unpacked, the
        // result is an empty string.
        std::string content(4 << 20, '\0');
        uLongf size = content.size();
        if (uncompress(reinterpret_cast<Bytef*>(content.data()), &size,
                       reinterpret_cast<const Bytef*>(pdf.data()) + begin, end - begin) != Z_OK)
            return {};
        content.resize(size);
        return content;
    }
    // Lengths of all straight strokes in millimetres.
    std::vector<double> strokes() const
    {
        // Goes through the page word by word. Numbers are collected until an operator comes, and
        // "m" and "l" take the last two as their point. After "0 0 m 23622 0 l" the length is
        // 23622 / 6000 * 25.4 = 100 mm. The side that "h" closes isn't counted, nor are curves.
        std::istringstream words(page());
        std::vector<double> numbers, lengths;
        double x = 0, y = 0;
        for (std::string word; words >> word;) {
            char* end = nullptr;
            const double number = std::strtod(word.c_str(), &end);
            // The whole word was read as a number if strtod stopped at its end. Anything else is
            // an operator and uses up the numbers before it.
            if (!*end) {
                numbers.push_back(number);
                continue;
            }
            if (numbers.size() >= 2 && (word == "m" || word == "l")) {
                const double toX = numbers[numbers.size() - 2], toY = numbers.back();
                if (word == "l")
                    lengths.push_back(std::hypot(toX - x, toY - y) / 6000 * 25.4);
                x = toX;
                y = toY;
            }
            numbers.clear();
        }
        return lengths;
    }
    bool hasStroke(double length) const
    {
        // Lengths may differ by 0.1 mm, which leaves room for steps of the device and for
        // tolerance in the scale.
        for (const double each : strokes())
            if (std::abs(each - length) < 0.1)
                return true;
        return false;
    }

    // The folder must be declared before the path, because members are made in this order and the
    // path is built from the folder.
    const TemporaryFolder own;
    const fs::path file = own / "plot.pdf";
};

} // namespace

TEST_F(Plots, LeaveTheSheetWhereItIsSeen)
{
    newDrawing();
    // Gives all settings in full and keeps them with the layout. The same text is used twice: the
    // first plot changes the paper of the sheet, so that the second one finds nothing to change
    // and has no reason to move the view.
    const std::string plot =
        "-PLOT Y\n\nDWG To PDF\n\n_M\n_L\nN\n_Layout\n1=1\n\n\n\n" + file.string() + "\nY\n\n";
    type("-LAYOUT S Layout1\n" + plot + "ZOOM 0.5x\n"); // the first one brings another paper
    const double height = GetCurVP()->settings().view.height;
    // Without this the file of the first plot would answer for the second.
    fs::remove(file);
    type(plot);
    EXPECT_TRUE(fs::exists(file));
    EXPECT_DOUBLE_EQ(GetCurVP()->settings().view.height, height);
}

// Enter three times: the quick form, this layout, its settings.
TEST_F(Plots, LayoutsAreAsLargeAsOnTheirSheet)
{
    // The line runs from 10 to 110 at one unit to the millimeter, so it has to be 100 mm on paper.
    // Size of the view and picture are compared because plotting must not move what the window
    // shows.
    type("-LAYOUT _set Layout1\nERASE ALL \nLINE 10,10 110,10 \n");
    const double height = variable<double>(L"VIEWSIZE");
    const Imvel::Image before = picture();
    type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
    ASSERT_TRUE(fs::exists(file)) << said();
    EXPECT_TRUE(hasStroke(100));
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), height);
    EXPECT_EQ(picture(), before);
}

// Their papers have other names, and smaller margins than ours.
TEST_F(Plots, SheetsOfOtherProgramsAreNotCut)
{
    type("-LAYOUT _set Layout1\nERASE ALL \nLINE 5,0 5,277 \n");
    {
        const ZrDbObjectPointer<ZrDbLayout> layout(shownLayout(), ZrDb::kForWrite);
        ZrDbImpPlotSettings& settings = *layout->impSettings();
        // 420 x 297 with margins of 10 leaves 277 in height, just the length of the line. If one
        // of our own papers with wider margins took its place, an end of the line would be
        // missing. The block closes the layout before the plot opens it.
        settings.setPlotPaperSize(420, 297);
        settings.setPlotPaperMargins(10, 10, 10, 10);
        ZrDbPlotSettingsValidator().setCanonicalMediaName(&*layout, L"theirs_A3");
    }
    plotAsItIs();
    EXPECT_TRUE(hasStroke(277)) << said();
}

// Printers have their papers standing, and each prints as near to the edge as it can: a frame stays whole,
// and where it was, or somebody is told.
TEST_F(Plots, SheetsForOtherDevicesKeepTheirBorder)
{
    struct Case {
        double width, height, margin;
        bool isWhole;
    };
    // With a margin of 5 the frame of the first case is 831 x 584, as large as what can be printed
    // of A1. The second is the same paper upright. No paper takes the 2500 mm of the third, so
    // there the message that something is cut off must come.
    for (const Case& each :
         std::vector<Case>{{841, 594, 5, true}, {594, 841, 5, true}, {2500, 594, 5, false}}) {
        const std::string right = std::to_string(each.width - 2 * each.margin),
                          top = std::to_string(each.height - 2 * each.margin);
        SCOPED_TRACE(right);
        type("-LAYOUT _set Layout1\nERASE ALL \nPLINE 0,0 " + right + ",0 " + right + "," + top + " 0," +
             top + " C\n");
        {
            const ZrDbObjectPointer<ZrDbLayout> layout(shownLayout(), ZrDb::kForWrite);
            ZrDbImpPlotSettings& settings = *layout->impSettings();
            settings.setPlotCfgName(L"Their printer");
            settings.setPlotPaperSize(each.width, each.height);
            settings.setPlotPaperMargins(each.margin, each.margin, each.margin, each.margin);
            settings.plotRotation = ZrDbPlotSettings::kUpright;
            ZrDbPlotSettingsValidator().setCanonicalMediaName(&*layout, L"theirs");
        }
        said();
        plotAsItIs();
        const std::string told = said();
        // The name of the device is told in every case, because the plot goes to another one than
        // the sheet was set up for.
        EXPECT_NE(told.find("Their printer"), told.npos) << told;
        EXPECT_EQ(told.find("cut off") == told.npos, each.isWhole) << told;
        if (each.isWhole) {
            EXPECT_TRUE(hasStroke(each.width - 2 * each.margin)) << told;
            const std::string size = answerOf("pdfinfo " + file.string() + " | grep 'Page size'");
            EXPECT_NE(size.find("A1"), size.npos) << size;
        }
    }
}

// Eight inches on a sheet are as long on paper, in whatever units that is measured, and so are millimetres.
TEST_F(Plots, SheetsKeepTheirSizeInOtherUnits)
{
    struct Case {
        int isMetric;
        std::string paper, units, scale;
        double length;
    };
    const std::string larger = "ANSI B (17.00 x 11.00 Inches)";
    // A case has the measurement, paper, unit, scale and the length that the line of 8 units must
    // get. On a sheet in inches 8 units are 203.2 mm, whatever unit is chosen for the paper,
    // unless a scale is typed: 2=1 in millimeters gives 16. On a metric sheet they are 8 mm, and
    // 1=1 in inches makes them 203.2.
    const std::vector<Case> cases = {
        {0, "", "", "", 203.2},       {0, "", "", "_Fit", 203.2},  {0, "", "_M", "", 203.2},
        {0, "", "_M", "_Fit", 203.2}, {0, "", "_M", "2=1", 16},    {0, larger, "_M", "_Fit", 241.3},
        {1, "", "", "", 8},           {1, "", "", "_Fit", 8},      {1, "", "_I", "", 8},
        {1, "", "_I", "_Fit", 8},     {1, "", "_I", "1=1", 203.2}, {1, larger, "_I", "_Fit", 9.9},
    };
    for (const Case& each : cases) {
        // The index is the distance of the case from the start of the vector. This needs "each" to
        // be a reference; a copy would lie elsewhere.
        const std::string name = "Sheet" + std::to_string(&each - cases.data());
        SCOPED_TRACE(name + ", " + each.units + ", " + each.scale);
        set(L"MEASUREMENT", static_cast<short>(each.isMetric));
        type("-LAYOUT _new " + name + "\n-LAYOUT _set " + name + "\nERASE ALL \nLINE 1,1 9,1 \n");
        fs::remove(file);
        type("-PLOT Y\n\nDWG To PDF\n" + each.paper + "\n" + each.units + "\n\n\n_Layout\n" + each.scale +
             "\n\n\n\n" + file.string() + "\nY\nY\n");
        ASSERT_TRUE(fs::exists(file)) << said();
        EXPECT_TRUE(hasStroke(each.length)) << said();
        // The long form stored its answers with the sheet. The short form now plots with what was
        // stored, which must give the same length.
        plotAsItIs(); // as it was kept
        EXPECT_TRUE(hasStroke(each.length)) << said();
    }
}

// Also objects that no page shows are found where they were.
TEST_F(Plots, LeaveTheWindowAsItWas)
{
    // The line lies on a layer that isn't plotted, so it must be missing on the page. Afterwards
    // it is picked at 50,10 and erased: if the plot had left the list of objects on the screen as
    // the page has it, the pick would find nothing.
    type("CIRCLE 5,5 3\n-LAYOUT _set Layout1\n-LAYER M notes\nP N notes\n\nLINE 10,10 110,10 \n"
         "ZOOM W 5,5 60,40\n");
    const Imvel::Image before = picture();
    type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
    ASSERT_TRUE(fs::exists(file)) << said();
    EXPECT_FALSE(hasStroke(100));
    EXPECT_EQ(picture(), before);
    type("ERASE 50,10 \n");
    EXPECT_NE(picture(), before) << said();
}

// Lines that look alike are drawn once and copied, those that the window doesn't show, too.
TEST_F(Plots, ShowAlikeLinesWhereverTheWindowLooks)
{
    // Two lines of 9 lie on a layer that isn't plotted. The others are 1, 2, 3, 4 and 5 long, and
    // the window is zoomed so that those at x = 6 and beyond are out of sight.
    type("-LAYER M notes\nP N notes\n\nLINE 0,0 9,0 \nLINE 0,1 9,1 \nCLAYER 0\n"
         "LINE 0,0 1,0 \nLINE 0,2 2,2 \nLINE 7,3 10,3 \nLINE 6,4 10,4 \nLINE 0,4 5,4 \nZOOM W 0,0 4,3\n");
    const Imvel::Image before = picture();
    type("-PLOT\nY\n\nDWG To PDF\n\nMillimeters\nLandscape\nN\nExtents\nFit\n\n\n\n\n" + file.string() +
         "\n\n\n");
    ASSERT_TRUE(fs::exists(file)) << said();
    // The scale comes from fitting, so lengths are compared with that of the first line and not in
    // millimeters. More than five strokes must be there, because the sixth from the end is read as
    // well: it may not have the ratio 9 of the lines that aren't plotted.
    const std::vector<double> all = strokes();
    ASSERT_GT(all.size(), 5);
    const std::vector<double> lengths(all.end() - 5, all.end()); // behind the borders of the page
    for (std::size_t i = 0; i < lengths.size(); ++i)
        EXPECT_NEAR(lengths[i] / lengths[0], static_cast<double>(i + 1), 0.01);
    EXPECT_GT(std::abs(all[all.size() - 6] / lengths[0] - 9), 0.01) << "lines of a layer that isn't plotted";
    EXPECT_EQ(picture(), before);
}

// Strokes have their words below them, unless PDFSHX says no.
TEST_F(Plots, HoldTheWordsOfStrokes)
{
    type("TEXT 1,1 1 0 %%uAB%%c\n\n");
    const auto words = [&](int hidden) {
        set(L"PDFSHX", hidden);
        plotAsItIs();
        const std::string content = page();
        // "3 Tr" switches a PDF to text that is neither filled nor stroked: it can be found but
        // isn't seen.
        const auto at = content.find("3 Tr ");
        return at == std::string::npos ? "" : content.substr(content.find('<', at), 14);
    };
    EXPECT_EQ(words(0), "");
    // The 14 characters from the bracket on hold three letters of four digits each: 0041 is A,
    // 0042 is B, and 2205 is the sign that stands for the diameter of %%c. The code for
    // underlining is no letter and leaves nothing.
    EXPECT_EQ(words(2), "<004100422205>"); // it outlives the drawing, and users begin with it
}

// As a reader of such files sees it, who knows nothing of us.
TEST_F(Plots, CanBeSearched)
{
    // One text in strokes and one in a font with outlines, each with letters beyond ASCII, because
    // the two ways go into the PDF differently.
    type("TEXT 1,3 1 0 Öl bei 45°\n\n-STYLE Outline\nDejaVuSans.ttf\n0\n1\n0\nN\nN\n"
         "TEXT 1,1 1 0 Tür 0,90 m²\n\nZOOM E\n");
    plotAsItIs();
    // Runs of blanks and line ends are squeezed to one blank, so the comparison depends on the
    // words and their order but not on the layout.
    EXPECT_EQ(answerOf("pdftotext -layout " + file.string() + " - | tr -s ' \\n\\f' ' '"),
              "Öl bei 45° Tür 0,90 m² ");
    const std::string fonts = answerOf("pdffonts " + file.string());
    EXPECT_NE(fonts.find("DejaVuSans"), fonts.npos);
    EXPECT_NE(fonts.find("Type 3"), fonts.npos)
        << "plans with many texts are small only with each letter once";
}

// Whichever one the user looks at, and whatever annotations are made for.
TEST_F(Plots, TitlesTellTheScalesOfTheirSheets)
{
    // The field shows the scales of the viewports on its sheet. Two have 1:50 and 1:75, and the
    // third is seen at a slant, where no single scale holds, so it isn't named.
    type("INSUNITS 4\n-LAYOUT _set Layout1\nERASE ALL \nTEXT 20,50 5 0 %<\\ZrVar CANNOSCALE>%\n\n"
         "MVIEW 20,60 90,90\nVPEDIT L \n_Scale 1:50\nMVIEW 100,60 190,90\nVPEDIT L \n_Scale 1:75\n"
         "MVIEW 20,100 90,140\nMSPACE\nVPOINT 1,-1,1\nPSPACE\n");
    plotAsItIs();
    EXPECT_TRUE(answerOf("pdftotext " + file.string() + " -").starts_with("1:50, 1:75\n")) << said();
    // With meters 10:1 is 10 mm of paper for 1000 mm, with inches 0.254:1 is 0.254 mm for 25.4 mm.
    // Both are 1:100, and as the viewports now agree it is named once.
    for (const char* const plan : {"INSUNITS 6\nVPEDIT ALL \n_Scale 10:1\n",       // meters
                                   "INSUNITS 1\nVPEDIT ALL \n_Scale 0.254:1\n"}) { // inches, on metric paper
        type(plan);
        plotAsItIs();
        EXPECT_TRUE(answerOf("pdftotext " + file.string() + " -").starts_with("1:100\n")) << plan << said();
    }
}

// Half a line at the border looks like another lineweight.
TEST_F(Plots, WideLinesAtTheBorderAreWhole)
{
    const fs::path png = fs::path(file).replace_extension("png");
    // The lines are 2 mm wide. Fitting to the extents puts the first and the last at the borders
    // of the picture, where half of their width would be lost if extents were those of the bare
    // lines.
    type("CELWEIGHT 200\nLINE 0,0 0,9 \nLINE 5,0 5,9 \nLINE 9,0 9,9 \n"
         "-PLOT Y\n\nPNG\n\n_P\nN\n_E\n_Fit\n_C\n\nY\n\n" +
         png.string() + "\nN\nY\n");
    const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
    fs::remove(png);
    ASSERT_FALSE(plotted.isEmpty()) << said();
    std::vector<int> widths;
    for (int x = 0, before = 0; x < plotted.width(); ++x) {
        // The lowest byte of a pixel is red, which is enough to tell black from white. A run of
        // dark pixels in the middle row is one line and its length the width.
        const int isDark = (plotted.row(plotted.height() / 2)[x] & 0xFF) < 128;
        if (isDark && !before)
            widths.push_back(0);
        if (isDark)
            ++widths.back();
        before = isDark;
    }
    ASSERT_EQ(widths.size(), 3);
    EXPECT_NEAR(widths[0], widths[1], 1);
    EXPECT_NEAR(widths[2], widths[1], 1);
}

TEST_F(Plots, HoldNothingThatLiesBesideTheSheet)
{
    // Lines, a polyline, a circle, a text and a solid that reach far over the sheet or lie wholly
    // beside it.
    type("LINE 0,0 5,0 \nLINE 500,0 500,7 \nLINE -900,2 900,2 \nPLINE -900,3 900,3 900,900 \nCIRCLE 900,3 "
         "899\n"
         "TEXT 900,3 1 0 Neighbour\n\nSOLID -900,4 900,4 -900,5 900,5 \nZOOM C 0,0 20\n-LAYOUT _set "
         "Layout1\n");
    plotAsItIs();
    std::istringstream words(page());
    // About 70866 in the units of the page. Points may lie a little below zero, too, since zero is
    // the corner of the printable area and not of the paper: 1000 units are 4.2 mm.
    constexpr double farthest = 300 / 25.4 * 6000; // of A4
    int points = 0;
    std::vector<double> numbers;
    for (std::string word; words >> word;) {
        char* end = nullptr;
        const double number = std::strtod(word.c_str(), &end);
        if (!*end) {
            numbers.push_back(number);
        } else {
            const bool isPoint = word == "m" || word == "l";
            points += isPoint;
            for (const double each : isPoint ? numbers : std::vector<double>()) {
                EXPECT_GT(each, -1000);
                EXPECT_LT(each, farthest);
            }
            numbers.clear();
        }
    }
    // Makes sure that the loop has checked anything at all; an empty page would pass the limits as
    // well.
    EXPECT_GT(points, 10);
    EXPECT_EQ(page().find(" Tj"), std::string::npos);
}

// What can't be changed now is pale on the screen alone.
TEST_F(Plots, ShowReferencesAndLockedLayersInTheirColours)
{
    const fs::path red = own / "red.dwg";
    type("CECOLOR 1\nLINE 0,0 20,10 \nSAVEAS\n\n" + red.string() + "\n");
    // Looks for the operator that sets pure red for strokes. A faded line would have a paler
    // color, and the text wouldn't be found.
    const auto isRed = [&] {
        plotAsItIs();
        return page().find("1.0000 0.0000 0.0000 RG") != std::string::npos;
    };
    set(L"LAYLOCKFADECTL", 50);
    // Three cases where the screen shows the line pale: on a locked layer, in a reference in the
    // model, and in the same reference seen through the viewport of a sheet.
    type("-LAYER _LOck 0\n\n");
    EXPECT_TRUE(isRed());
    newDrawing();
    type("-XREF _Attach " + red.string() + "\n0,0\n1\n1\n0\n");
    EXPECT_TRUE(isRed());
    type("-LAYOUT _set Layout1\n");
    EXPECT_TRUE(isRed());
}

// Dashes are no outline: the viewport ends where their path is, also on a layer that isn't plotted.
TEST_F(Plots, CutViewportsAlongTheirOutlines)
{
    type("SOLID -99,-99 99,-99 -99,99 99,99 \n-LAYOUT _set Layout1\nERASE ALL \n"
         "-LINETYPE _Load DASHED\n\n_Set DASHED\n\nCIRCLE 100,100 50\nMVIEW _Object L\n");
    // "W*" makes the path before it the limit for what follows. The count of corners starts again
    // with each "m", so the result is the longest single piece of an outline used for cutting. The
    // round viewport has more than 30 corners, while an outline broken into dashes would come as
    // many short pieces.
    const auto clipOf = [&] { // corners of the round one
        plotAsItIs();
        std::istringstream words(page());
        int corners = 0, most = 0;
        for (std::string word; words >> word;) {
            corners = word == "l" ? corners + 1 : word == "m" ? 0 : corners;
            if (word == "W*")
                most = std::max(most, corners);
        }
        return most;
    };
    EXPECT_GT(clipOf(), 30);
    // Moves the circle to a layer that isn't plotted. Its line vanishes then, but it still has to
    // limit what the viewport shows.
    type("-LAYER Make views\nPlot No views\n\nCHPROP 150,100 \nLAyer views\n\n");
    EXPECT_GT(clipOf(), 30);
}

// Titles are fields, and sheets are copied, taken from templates, and pasted.
TEST_F(Plots, CopiedSheetsTellTheirOwnNames)
{
    const fs::path source = own / "sheets.dwg";
    // The page is plotted and read back as text, so what counts is the name that the field has at
    // the moment of plotting.
    const auto tells = [&](const char* name) {
        plotAsItIs();
        return answerOf("pdftotext " + file.string() + " -").starts_with(name);
    };
    // The same title takes four ways: as part of a copied sheet, through the clipboard, out of a
    // template with a new name, and made by a program. Each time the field has to name the sheet
    // where it is now.
    type("-LAYOUT _Rename Layout1\nA\n-LAYOUT _Set A\nTEXT 20,50 5 0 %<\\ZrVar CTAB>%\n\n"
         "-LAYOUT _Copy A\nB\nSAVEAS\n\n" +
         source.string() + "\n-LAYOUT _Set B\n");
    EXPECT_TRUE(tells("B\n")) << said();
    type("COPYCLIP 20,50\n\n-LAYOUT _New C\n-LAYOUT _Set C\nPASTEORIG\n");
    EXPECT_TRUE(tells("C\n")) << said();
    newDrawing();
    type("-LAYOUT _Template " + source.string() + "\nA\n-LAYOUT _Rename A\nD\n-LAYOUT _Set D\n");
    EXPECT_TRUE(tells("D\n")) << said();
    type("(cdr (assoc 1 (entget (entmakex '((0 . \"TEXT\") (410 . \"D\") (10 9 9) (40 . 5.0) (1 . "
         "\"%<\\\\ZrVar "
         "CTAB>%\"))))))\n");
    EXPECT_TRUE(hasSaid("\"D\"")) << "as soon as a program has made it";
}

TEST_F(Plots, SheetsThatShareATitleBlockShowTheirOwnNames)
{
    // The title becomes a block and is inserted, so both sheets show the same definition. The
    // value of its field can't be kept in the block, since it differs from sheet to sheet.
    type("-LAYOUT _Set Layout1\nTEXT 20,50 9 0 %<\\ZrVar CTAB>%\n\n-BLOCK T\n20,50 L \n-INSERT T\n20,50 1 1 "
         "0\n");
    type("-LAYOUT _Copy Layout1\nB\n");
    const auto seen = [&](const char* sheet) {
        type(std::string("-LAYOUT _Set ") + sheet + "\n");
        return picture();
    };
    // B is shown first and then Layout1, in the order of the declaration. Both are looked at once
    // more below, as a picture kept from the other sheet would show only when one comes back.
    const Imvel::Image second = seen("B"), first = seen("Layout1");
    EXPECT_NE(first, second);
    EXPECT_EQ(seen("B"), second);
    EXPECT_EQ(seen("Layout1"), first);
}

TEST_F(Plots, LayersLookAsTheyDoInTheirViewport)
{
    type("-LAYER M A\n\nLINE 0,0 20,10 \n-LAYOUT _set Layout1\n");
    const auto isRed = [&] {
        fs::remove(file);
        type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
        return page().find("1.0000 0.0000 0.0000 RG") != std::string::npos;
    };
    EXPECT_FALSE(isRed());
    // Gives layer A the color red in the viewports alone. The layer itself keeps its color, so red
    // on the page can come only from this setting.
    type("VPLAYER C 1\nA\nA\n\n");
    EXPECT_TRUE(isRed());
}

// That has only MAXACTVP of them.
TEST_F(Plots, ShowAllViewportsAlsoWhereTheWindowHasFewer)
{
    // The four viewports have the same size and show the same line, so the page must have four
    // strokes of one length, although the limit lets fewer be active.
    type("LINE 0,0 20,10 \n-LAYOUT _set Layout1\nERASE ALL \nMAXACTVP 3\n"
         "MVIEW 10,10 60,60\nMVIEW 70,10 120,60\nMVIEW 130,10 180,60\nMVIEW 190,10 240,60\n");
    // The second plot starts from what the first left behind. Each time the window has to be back
    // at its three active viewports.
    for (int i = 0; i < 2; ++i) {
        plotAsItIs();
        const std::vector<double> drawn = strokes();
        EXPECT_EQ(std::ranges::count_if(drawn, [](double length) { return std::abs(length - 56.15) < 0.1; }),
                  4);
        EXPECT_EQ(zredNumberOfViewports(), 3);
    }
}

TEST_F(Plots, TheModelFillsThePaper)
{
    type("LINE 0,0 20,10 \nLINE 0,0 20,0 \n");
    const Imvel::Image before = picture();
    type("-PLOT Y\n\nDWG To PDF \nISO A4 (210.00 x 297.00 MM) \n_M\n_L\nN\n_E\n_Fit\n_Center\n\nY\n\n" +
         file.string() + "\nN\nY\n");
    ASSERT_TRUE(fs::exists(file)) << said();
    // The model is 20 wide and 10 high, so the width decides the scale on paper that lies across.
    // The lower line must fill the 257 mm exactly.
    EXPECT_TRUE(hasStroke(257)); // all that is printable of 297
    EXPECT_EQ(picture(), before);
}

// The line is seen level, while the box round it reaches far above and below.
TEST_F(Plots, TheModelFillsThePaperInSlantingViews)
{
    // Seen from 0,-1,1 both ends of the line are equally high, so it appears level and 10 long.
    // The box around it is 10 in each direction and would look about 14 high, which would make the
    // scale much smaller if it were used for fitting.
    type("LINE 0,10,0 10,0,10 \nVPOINT 0,-1,1\n-PLOT Y\n\nDWG To PDF \nISO A4 (210.00 x 297.00 MM) "
         "\n_M\n_L\nN\n"
         "_E\n_Fit\n_Center\n\nY\n\n" +
         file.string() + "\nN\nY\n");
    EXPECT_TRUE(hasStroke(257)) << said();
}

// Its corners are kept as places of the display.
TEST_F(Plots, ShowTheWindowThatWasChosenHoweverTheModelIsTurned)
{
    const std::string plan = file.string() + ".dwg";
    // The plot of a window is stored with the model at a scale of 1:1. The line from 100,100 to
    // 200,150 and a circle lie inside it; the long polyline crosses the view and shows when the
    // window has moved.
    type("INSUNITS 4\nLINE 100,100 200,150 \nCIRCLE 110,140 5\nLINE 0,0 400,0 400,300 \nZOOM E\n"
         "-PLOT Y\n\nDWG To PDF\nISO A4 (210.00 x 297.00 MM)\nM\nL\nN\nW 90,90 210,160\n1:1\n0,0\n.\nY\nN\n" +
         file.string() + "\nY\nY\n");
    const std::string chosen = page();
    ASSERT_NE(chosen, "") << said();
    // The view is turned by 30 degrees, or the drawing is saved and opened again. Neither may
    // change a single character of the page.
    for (const std::string& change : std::vector<std::string>{
             "UCS Z 30\nPLAN C\n", "SAVEAS\n\n" + plan + "\nNEW\n\nOPEN\n" + plan + "\n"}) {
        said();
        type(change);
        plotAsItIs();
        EXPECT_EQ(page(), chosen) << change << said();
    }
    fs::remove(plan);
    type("VPOINT 0,-1,0\n"); // who looks from elsewhere plots what he sees
    plotAsItIs();
    EXPECT_NE(page(), chosen);

    // Programs that know nothing of that mean the model as it lies.
    ZrDbLayout* const model = zrdbLayoutManager()->findLayoutNamed(L"Model", curDwg);
    // The layout is opened for writing and must be closed before the plot, which reads it. A
    // window set through the validator has no view of its own, so the plot mustn't tell that the
    // model lay otherwise.
    model->upgradeOpen();
    EXPECT_EQ(ZrDbPlotSettingsValidator().setPlotWindowArea(model, -1, -1, 1, 1), Zorv::eOk);
    model->close();
    plotAsItIs();
    EXPECT_EQ(said().find("as the model lay when it was chosen"), std::string::npos);
}

// A line of 9 is hidden over 4 by thin metal; a unit of the drawing is 10 mm of paper.
TEST_F(Plots, LeaveOutHiddenLinesWhereTheUserWantsIt)
{
    // The face covers the line from 2 to 6 and lies just 0.01 above it. What remains are pieces of
    // 2 and 3 units, and the face adds its own edges of 4. At 10=1 these are the 20, 30 and 40 mm
    // looked for below, while the whole line is 90.
    type("3DFACE 2,-2,0.01 6,-2,0.01 6,2,0.01 2,2,0.01 \nLINE 0,0 9,0 \nPOINT 12,0\n");
    const Imvel::Image before = picture();
    const auto plot = [&](const char* hidden) {
        fs::remove(file);
        type("-PLOT Y\n\nDWG To PDF\nISO A4 (210.00 x 297.00 MM)\n_M\n_L\nN\n_E\n10=1\n_Center\n\nY\n" +
             std::string(hidden) + "\n" + file.string() + "\nN\nY\n");
        ASSERT_TRUE(fs::exists(file)) << said();
    };
    plot("N");
    EXPECT_TRUE(hasStroke(90));
    plot("Y");
    EXPECT_FALSE(hasStroke(90));
    EXPECT_TRUE(hasStroke(20) && hasStroke(30) && hasStroke(40)) << testing::PrintToString(strokes());
    EXPECT_EQ(picture(), before);
}

TEST_F(Plots, LeaveOutHiddenLinesInTheirViewports)
{
    // The viewport is 100 mm high and shows 10 units, so one unit is 10 mm again and the lengths
    // are those of the test before.
    type("3DFACE 2,-2,1 6,-2,1 6,2,1 2,2,1 \nLINE 0,0 9,0 \n-LAYOUT _set Layout1\nERASE ALL \n"
         "MVIEW 10,10 110,110\nMSPACE\nZOOM C 5,0 10\nPSPACE\n");
    const auto plot = [&] {
        fs::remove(file);
        type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
        ASSERT_TRUE(fs::exists(file)) << said();
    };
    plot();
    EXPECT_TRUE(hasStroke(90));
    // The switch of the viewport turns hiding on and off for the plot. The third way is the
    // display itself: the viewport plots as displayed, and its shade mode has to survive leaving
    // the sheet and coming back.
    type("MVIEW _H _ON L \n");
    plot();
    EXPECT_FALSE(hasStroke(90));
    EXPECT_TRUE(hasStroke(20) && hasStroke(30) && hasStroke(40)) << testing::PrintToString(strokes());
    type("MVIEW _H _OFF L \n");
    plot();
    EXPECT_TRUE(hasStroke(90));
    type("MVIEW _S _D L \nMSPACE\nSHADEMODE _H\nPSPACE\n-LAYOUT _set Model\n-LAYOUT _set Layout1\n");
    plot();
    EXPECT_FALSE(hasStroke(90)) << "as it is displayed, which the sheet remembers";
    EXPECT_TRUE(hasStroke(20) && hasStroke(30) && hasStroke(40)) << testing::PrintToString(strokes());
}

// Round sides got the lines of wireframes.
TEST_F(Plots, HideLinesInHiddenViewportsAsOnTheScreen)
{
    type("CYLINDER 0,0 4 3\n-LAYOUT _set Layout1\nERASE ALL \nMVIEW 10,10 110,110\nMSPACE\n"
         "VPOINT 1,-1,1\nSHADEMODE _H\nPSPACE\n");
    std::vector<std::string> pages;
    // The first plot hides because the viewport is displayed so, the second because of its switch
    // for plotting. Both have to take the same way to the page, so the contents are compared
    // whole.
    for (const char* const hides : {"", "MVIEW _H _ON L \n"}) {
        fs::remove(file);
        type(hides + ("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n"));
        ASSERT_TRUE(fs::exists(file)) << said();
        pages.push_back(page());
    }
    EXPECT_EQ(pages[0], pages[1]);
}

// Each link of a chain had been cut into as many pieces as a barrel that fills the sheet.
TEST_F(Plots, HideSmallRoundThingsWithoutLongWaits)
{
    // One ring becomes a block and is inserted 20 times 10, which makes 200 links, 1200 apart,
    // each small on the sheet.
    type("ZOOM C 0,0 200\nTORUS 0,0 40 10\n-BLOCK link\n0,0 L \nMINSERT link\n0,0 1 1 0 20 10 1200 1200\n"
         "-LAYOUT _set Layout1\nERASE ALL \nMVIEW 10,10 110,110\nMSPACE\nZOOM E\nPSPACE\nMVIEW _H _ON L \n");
    const std::clock_t start = std::clock();
    plotAsItIs();
    // The time means something only if the links are there: more than 4000 strokes are over 20 for
    // each of them.
    EXPECT_GT(strokes().size(), 4000) << said();
    // clock() counts what this process has used of the processor, so other programs on the machine
    // don't spoil the limit of 4 seconds.
    EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 4); // of the processor's time
    // Two viewports show one ring, one from near and one from far away. A division that is fine
    // enough for the small picture would give the large one visible corners, with sides between 4
    // and 20 mm.
    type("CTAB Model\nERASE ALL \nTORUS 0,0 40 10\nCTAB Layout1\nERASE ALL \n"
         "MVIEW 120,10 190,110\nMSPACE\nZOOM C 0,0 100\nPSPACE\nMVIEW _H _ON L \n" // from near as well
         "MVIEW 10,10 110,110\nMSPACE\nZOOM C 0,0 12000\nPSPACE\nMVIEW _H _ON L \n");
    plotAsItIs();
    const auto isCoarse = [](double each) { return each > 4 && each < 20; }; // no straight line of these
    EXPECT_EQ(std::ranges::count_if(strokes(), isCoarse), 0);
}

TEST_F(Plots, LeaveOutFramesThatAreOnlyForTheScreen)
{
    const std::string photo = (own / "photo.png").string();
    ASSERT_TRUE(zr::writePng(Imvel::Image(9, 3, 0xFF0000FF), zr::fromUtf8(photo).c_str()));
    type("IMAGEATTACH " + photo + "\n0,0\n9\n0\nLINE 0,8 7,8 \n");
    for (const int frame : {1, 2}) {
        fs::remove(file);
        type("IMAGEFRAME " + std::to_string(frame) +
             "\n-PLOT Y\n\nDWG To PDF\nISO A4 (210.00 x 297.00 MM)\n_M\n_L\nN\n_E\n10=1\n_Center\n\nY\nN\n" +
             file.string() + "\nN\nY\n");
        std::istringstream words(page());
        int outlines = 0; // that are drawn, not cut along
        // "h" closes a path and "W*" uses one for cutting, so the difference is the number of
        // closed outlines that are drawn. Frames of kind 1 are plotted, those of kind 2 aren't.
        for (std::string word; words >> word;)
            outlines += (word == "h") - (word == "W*");
        EXPECT_EQ(outlines, frame == 1) << said();
    }
}

// A part that is all beyond the paper had no outline left, and was plotted as if it were the whole picture.
TEST_F(Plots, LeaveOutPartsOfPicturesThatLieBeyondThePaper)
{
    const std::string photo = (own / "photo.png").string();
    ASSERT_TRUE(zr::writePng(Imvel::Image(90, 40, 0xFF0000FF), zr::fromUtf8(photo).c_str()));
    type("ZOOM 0,0 90,40\nIMAGEATTACH " + photo + "\n0,0\n90\n0\n");
    // The outline has an arm along the bottom and a tall part from 50 to 90. The view shows only
    // the beginning of the arm, so the tall part lies off the paper altogether.
    type("XCLIP L \nN P 0,0 90,0 90,40 50,40 50,10 0,10 \nZOOM 0,0 20,8\n");
    plotAsItIs();
    const std::string content = page();
    EXPECT_NE(content.find("Do Q"), std::string::npos) << said();
    // This text would be a cut along an empty path. The picture itself, drawn with "Do", must
    // still be there.
    EXPECT_EQ(content.find("q\nW* n"), std::string::npos) << "an outline of nothing";
}

// Cut along a curve it was there once for each corner, and 120 pieces of a puzzle took all memory.
TEST_F(Plots, HoldOfCutPicturesWhatIsSeenAndOnce)
{
    const std::string photo = (own / "photo.png").string();
    ASSERT_TRUE(zr::writePng(Imvel::Image(90, 40, 0xFF0000FF), zr::fromUtf8(photo).c_str()));
    type("ZOOM -5,-5 95,45\nIMAGEATTACH " + photo + "\n0,0\n90\n0\n");
    // An outline of eight corners that stands for a curve. It spans 15 of the 90 units of the
    // picture, which has one pixel for each unit.
    type("XCLIP L \nN P 10,10 13,8 17,7 21,9 25,12 23,17 18,20 12,16 \n");
    plotAsItIs();
    const std::string content = page();
    const auto first = content.find(" Do Q");
    ASSERT_NE(first, std::string::npos) << said();
    // A second "Do" would mean that the picture was placed again for another piece of the outline.
    EXPECT_EQ(content.find(" Do Q", first + 1), std::string::npos);
    std::ifstream plotted(file, std::ios::binary);
    const std::string whole((std::istreambuf_iterator<char>(plotted)), std::istreambuf_iterator<char>());
    const auto width = whole.find("/Width ");
    ASSERT_NE(width, std::string::npos);
    // Seven is the length of "/Width ", behind which the number begins. The outline needs 15
    // pixels and the picture has 90, so less than 25 shows that the rest was left out.
    EXPECT_LT(std::stoi(whole.substr(width + 7)), 25);
}

// Thirty photographs of a phone on a sheet took 60 MB.
TEST_F(Plots, HoldPhotographsNoFinerThanAnybodySees)
{
    const std::string photo = (own / "photo.png").string();
    ASSERT_TRUE(zr::writePng(Imvel::Image(4000, 40, 0xFF0000FF), zr::fromUtf8(photo).c_str()));
    // The picture has 4000 pixels. On one inch it is reduced to 1000, and on four inches all 4000
    // stay, so the limit is 1000 for each inch of paper.
    for (const auto& [inches, pixels] : {std::pair(1, 1000), {4, 4000}}) {
        type("INSUNITS 1\nIMAGEATTACH " + photo + "\n0,0\n" + std::to_string(inches) + "\n0\n");
        type("-PLOT Y\n\n\n\nInches\n\n\nWindow -1,-1 5,1\n1:1\n0,0\n\n\n\n" + file.string() + "\n\n\n");
        std::ifstream plotted(file, std::ios::binary);
        const std::string whole((std::istreambuf_iterator<char>(plotted)), std::istreambuf_iterator<char>());
        const auto width = whole.find("/Width ");
        ASSERT_NE(width, std::string::npos) << said();
        EXPECT_NEAR(std::stoi(whole.substr(width + 7)), pixels, 1);
        type("ERASE ALL \n");
        fs::remove(file);
    }
}

// Two hundred inches by one, with a black inch at the twentieth.
TEST_F(Plots, ShowPartsOfLongPagesAsSharpAsSmallPages)
{
    const std::string sheet = (own / "sheet.pdf").string();
    // A page written by hand: 14400 x 72 points are 200 x 1 inches, and the rectangle at 1440
    // begins at the twentieth inch. The blanks behind "f" belong to it, as they make the stream
    // the 20 bytes that its length says.
    std::ofstream(sheet, std::ios::binary)
        << "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n2 0 obj<</Type/Pages/Kids[3 0 R]/Count "
           "1>>endobj\n3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 14400 72]/Contents 4 0 R>>endobj\n"
           "4 0 obj<</Length 20>>stream\n1440 0 72 72 re f   \nendstream endobj\ntrailer<</Root 1 0 "
           "R>>\n%%EOF\n";
    type("INSUNITS 1\nPDFATTACH\n" + sheet + "\n1\n0,0\n\n\nXCLIP L \nN R 19,0 23,1\n");
    type("-PLOT Y\n\n\n\nInches\n\n\nWindow 19,0 23,1\n1:1\n0,0\n\n\n\n" + file.string() + "\n\n\n");
    std::ifstream plotted(file, std::ios::binary);
    const std::string whole((std::istreambuf_iterator<char>(plotted)), std::istreambuf_iterator<char>());
    const auto width = whole.find("/Width ");
    ASSERT_NE(width, std::string::npos) << said();
    // The part from 19 to 23 is 4 inches wide and gets 300 pixels for each. If the whole page of
    // 200 inches were drawn first and then cut, the part would have to share its pixels with all
    // the rest.
    EXPECT_NEAR(std::stoi(whole.substr(width + 7)), 4 * 300, 5);
}

// No font has the last letter: its place is kept for programs of their own.
TEST_F(Plots, TellWhichLettersAreBoxes)
{
    // Cyrillic letters and two signs of mathematics, for which a font is found, so nothing may be
    // said.
    type("-LAYOUT _set Layout1\nERASE ALL \nTEXT 10,10 5 0 Привет, \u2205 12 \u2264 x\n\n");
    plotAsItIs();
    EXPECT_FALSE(hasSaid("are boxes"));
    type("TEXT 10,30 5 0 \U0010FFFD\n\n");
    EXPECT_TRUE(hasSaid("so they are boxes: \U0010FFFD."));
    plotAsItIs();
    EXPECT_TRUE(hasSaid("On paper these letters are boxes"));
    // The message comes when the letter is first written and again when it is plotted, but not for
    // a second text with the same letter.
    type("ERASE ALL \nTEXT 10,10 5 0 \U0010FFFD\n\n");
    EXPECT_FALSE(hasSaid("so they are boxes")) << "once is enough";
}

// Faces that were shown once don't take the borders of viewports off the sheet.
TEST_F(Plots, ShowBordersAroundFaces)
{
    type("3DFACE 2,-2 6,-2 6,2 2,2 \n-LAYOUT _set Layout1\nERASE ALL \nMVIEW 10,10 110,110\n"
         "MSPACE\nVSCURRENT _Conceptual\nPSPACE\n");
    picture();
    type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
    // The page has to end with a closed path that is stroked: the border of the viewport, drawn
    // after the faces in it.
    EXPECT_TRUE(page().ends_with("l\nh\nS\nQ\n")) << page().substr(page().size() - 100);
}

// Those of a frame seen from afar would leave nothing of its faces. Lines are a quarter of a millimeter wide.
TEST_F(Plots, EdgesLookAlikeWhereTheFaceBetweenThemIsSeen)
{
    type("CECOLOR 1\nBOX 0,0,0 L 100 10 1\nCECOLOR 7\n-LAYOUT _set Layout1\nERASE ALL \nMVIEW 10,10 180,110\n"
         "MSPACE\n-VIEW _FRONT VSCURRENT _Conceptual\n");
    // The box is one unit high, so the scale is its height in millimeters. Two lines of 0.25 mm
    // along its edges, each half inside, leave 0.75 of a height of 1 but only 0.15 of 0.4. There
    // the edges take the red of the face.
    const std::pair<const char*, bool> cases[] = {{"1", true}, {"0.4", false}}; // millimeters high
    for (const auto& [scale, isBlack] : cases) {
        type(std::string("MSPACE\nZOOM ") + scale + "XP\nPSPACE\n");
        plotAsItIs();
        EXPECT_EQ(page().find("1.0000 0.0000 0.0000 RG") == std::string::npos, isBlack) << scale;
    }
}

// A pixel of a visual style is a hundredth of an inch there, whatever the device. The usual color is black.
TEST_F(Plots, ShowWidthsAndDashesOfVisualStylesAsTheSheetDoes)
{
    const fs::path png = fs::path(file).replace_extension("png");
    type("BOX 0,0,0 L 100 10 100\nBOX 40,50,0 L 30 10 90\n-LAYOUT _set Layout1\nERASE ALL \nMVIEW 10,10 "
         "170,130\nMSPACE\n-VIEW _FRONT VSCURRENT H\nZOOM C 50,0 1XP\n");
    // The picture has 300 pixels to the inch. A pixel of a visual style, a hundredth of an inch,
    // is therefore 3 of them.
    constexpr double dot = 25.4 / 300; // millimeters
    const auto plotted = [&](const std::string& style) {
        type("MSPACE\n" + style + "PSPACE\n-PLOT\n\n\n\nPNG\n" + png.string() + "\nN\nY\n");
        Imvel::Image page = zr::readImage(png.wstring().c_str());
        fs::remove(png);
        return page;
    };
    const auto isDark = [](const Imvel::Image& page, int x, int y) { return (page.row(y)[x] & 0xFF) < 128; };
    // Of the box, which begins 30 mm beside the frame of the view.
    const auto widthOfEdge = [&](const Imvel::Image& page) {
        // Follows the middle row to the frame of the viewport, goes on for 25 mm and counts the
        // dark pixels in the next 10 mm. The viewport is 160 mm wide around x = 50, so it begins
        // at -30 and the edge of the box at 0 falls into this stretch.
        const int y = page.height() / 2;
        int x = 0;
        while (!isDark(page, x, y))
            ++x;
        x += static_cast<int>(25 / dot);
        const int before = x, end = x + static_cast<int>(10 / dot);
        return std::count_if(page.row(y) + before, page.row(y) + end,
                             [](Imvel::ImagePixel each) { return (each & 0xFF) < 128; });
    };
    // A width of 10 is a tenth of an inch, which makes 30 pixels.
    EXPECT_NEAR(widthOfEdge(plotted("VSSILHWIDTH 10\nVSSILHEDGES 1\n")), 30, 3);

    const Imvel::Image page = plotted("VSSILHEDGES 0\nVSEDGEWIDTH 4\nVSOBSCUREDEDGES 1\nVSOBSCUREDLTYPE 2\n");
    EXPECT_NEAR(widthOfEdge(page), 1 / dot, 1);
    int most = 0; // dashes of 15 pixels, and gaps of 10
    // The edge of the smaller box behind shows as a column of dashes. The column with the most of
    // them counts, since its exact place isn't known. A dash of 15 and a gap of 10 are 45 and 30
    // pixels; an edge of 90 mm has about 1063 pixels and so room for 14 dashes, of which 8 are
    // enough.
    for (int x = page.width() / 4; x < page.width() / 2; ++x) {
        int dashes = 0;
        for (int y = 1, length = 0; y < page.height(); ++y) {
            if (isDark(page, x, y))
                ++length;
            else
                dashes += std::abs(std::exchange(length, 0) - 45) < 10;
        }
        most = std::max(most, dashes);
    }
    EXPECT_GE(most, 8);
}

// Its extents have no height.
TEST_F(Plots, ShowASingleLevelLine)
{
    // The height of the extents is 0, which must neither stop the plot nor disturb the centering.
    // The second line is longer than the paper, so there the message has to give its size.
    type("LINE 0,0 100,0 \n-PLOT Y\n\nDWG To PDF\nA4\n_M\n_L\nN\n_E\n1=1\n_Center\n\nY\n\n" + file.string() +
         "\nN\nY\n");
    EXPECT_TRUE(hasStroke(100)) << said();
    fs::remove(file);
    type("LINE 0,0 400,0 \n-PLOT Y\n\nDWG To PDF\nA4\n_M\n_L\nN\n_E\n1=1\n_Center\n\nY\n\n" + file.string() +
         "\nN\nY\n");
    EXPECT_TRUE(hasSaid("400 x 0 on paper")) << "what is cut off is told";
}

// It is white to the edge on the screen. Notes beside it aren't meant for it, nor is what no layer plots.
TEST_F(Plots, TellWhatLiesOnPaperWhereNothingIsPrinted)
{
    // The line to 250 still fits into the printable width and the viewport to 260 doesn't. Lines
    // wholly beside the paper and those on a layer that isn't plotted are passed over in silence.
    const struct {
        std::string drawn;
        bool isTold;
    } cases[] = {
        {"LINE 0,0 250,190 ", false},
        {"MVIEW 10,10 260,100", true},
        {"LINE 500,0 600,900 ", false},
        {"-LAYER M Help\nP N Help\n\nLINE 0,0 260,0 ", false},
    };
    for (const auto& [drawn, isTold] : cases) {
        SCOPED_TRACE(drawn);
        type("-LAYOUT _set Layout1\nERASE ALL \n" + drawn + "\n");
        said();
        plotAsItIs();
        EXPECT_EQ(hasSaid("cut off"), isTold);
    }
}

// Millimeters were typed on a sheet in inches. Notes beside one that shows something are meant so.
TEST_F(Plots, TellWhereAllLiesBesideThePaper)
{
    // The cases build on each other. The second adds a line on the paper to the viewport that lies
    // beside it, which is enough for silence. An endless line crosses the paper, too. In the
    // fourth what lies on the paper isn't plotted, so the sheet is blank, while a sheet with
    // nothing at all isn't worth a word.
    const struct {
        const char* drawn;
        bool isBlank;
    } cases[] = {
        {"MVIEW 2000,2000 2770,2190\nTEXT 2000,1990 50 0 Plan\n\n", true},
        {"LINE 10,10 20,20 \n", false},
        {"ERASE ALL \nXLINE H 10,10 \nLINE 2000,0 2100,0 \n", false},
        {"ERASE ALL \n-LAYER M HELP\nP N HELP\n\nLINE 10,10 20,20 \n-LAYER S 0\n\nLINE 2000,0 2100,0 \n",
         true},
        {"ERASE ALL \n", false},
    };
    type("LINE 0,0 50,30 \n-LAYOUT _set Layout1\nERASE ALL \n");
    for (const auto& [drawn, isBlank] : cases) {
        type(drawn);
        // Empties what was said before, so that an older message can't answer for this case.
        said();
        plotAsItIs();
        EXPECT_EQ(hasSaid("The sheet is blank"), isBlank) << drawn;
    }
    fs::remove(file);
    type("LINE 100,100 120,120 \n-PLOT Y\n\nDWG To PDF\nA4\n_M\n_L\nN\n_W 0,0 50,50\n1=1\n\n\n\n\n" +
         file.string() + "\nN\nY\n");
    EXPECT_TRUE(hasSaid("nothing is drawn in the area")) << "a window of the sheet";
}

TEST_F(Plots, KeepTheUnitsOfTheirPaper)
{
    set(L"MEASUREMENT", 0);
    // The first plot sets A3 in millimeters and keeps it, though the drawing measures in inches.
    // The second answers nearly each question with Enter, and 300 units have to become 300 mm by
    // what was kept.
    type("-LAYOUT _set Layout1\n-PLOT Y\n\nDWG To PDF\nA3\n_M\n_L\nN\n_L\n1=1\n\nY\n\n" + file.string() +
         "\nY\nN\nLINE 10,10 310,10 \n-PLOT Y\n\n\n\n\n\n\n\n\n\n\n\n" + file.string() + "\nN\nY\n");
    EXPECT_TRUE(hasStroke(300)) << said();
}

TEST_F(Plots, InInchesOnMetricPaperKeepTheirScale)
{
    type("LINE 0,0 3,2 \nLINE 0,0 3,0 \n");
    // The line is 3 units long and the lengths are in inches. 2"=1" doubles it, and so does
    // 1"=0'-1/2". In millimeters 25,400:1,000 is 25.4 for each unit, so it stays 3. Comma and
    // apostrophe part the thousands there.
    const struct {
        std::string typed;
        double length;
    } scales[] = {{"_I\n_L\nN\n_E\n1=1", 3},
                  {"_I\n_L\nN\n_E\n2\"=1\"", 6},
                  {"_M\n_L\nN\n_E\n1\"=0'-1/2\"", 6},
                  {"_M\n_L\nN\n_E\n25,400:1,000", 3},
                  {"_M\n_L\nN\n_E\n25'400:1'000", 3}}; // neither is in feet
    for (const auto& [typed, length] : scales) {
        fs::remove(file);
        type("-PLOT Y\n\nDWG To PDF\nISO A4 (210.00 x 297.00 MM)\n" + typed + "\n_Center\n\nY\n\n" +
             file.string() + "\nN\nY\n");
        ASSERT_TRUE(fs::exists(file)) << said();
        EXPECT_TRUE(hasStroke(length * 25.4)) << typed << said();
    }
}

// Its outermost lines are there, too.
TEST_F(Plots, PicturesHaveTheColoursOfTheDrawing)
{
    const fs::path png = fs::path(file).replace_extension("png");
    type("LINE 0,0 20,0 20,10 0,10 _C\nCECOLOR 1\nLINE 0,5 20,5 \n");
    type("-PLOT Y\n\nPNG\n\n_L\nN\n_E\n_Fit\n_C\n\nY\n\n" + png.string() + "\nN\nY\n");
    const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
    fs::remove(png);
    ASSERT_EQ(plotted.width(), 1024) << said();
    ASSERT_EQ(plotted.height(), 768);
    constexpr Imvel::ImagePixel black = 0xFF000000, red = 0xFF0000FF, white = 0xFFFFFFFF;
    // Row 300 and not the real middle at 384, because the red line runs there and would hide
    // whether the space between the borders is white.
    const auto inMiddle = [&](int x) { return plotted.row(300)[x]; };
    EXPECT_EQ(inMiddle(0), black);
    EXPECT_EQ(inMiddle(1023), black);
    EXPECT_EQ(inMiddle(500), white);
    std::vector<Imvel::ImagePixel> upwards;
    // Goes up one column from edge to edge and keeps what isn't white. Three pixels are expected,
    // so each line is one pixel wide and both borders lie inside the picture.
    for (int y = 0; y < plotted.height(); ++y)
        if (const auto pixel = plotted.row(y)[500]; pixel != white)
            upwards.push_back(pixel);
    EXPECT_EQ(upwards, (std::vector<Imvel::ImagePixel>{black, red, black}));
}

// As finely as its smallest letters need.
TEST_F(Plots, PicturesShowAllOfASheet)
{
    const fs::path png = fs::path(file).replace_extension("png");
    type("-LAYOUT _set Layout1\nERASE ALL \nMVIEW \n-PLOT\n\n\n\nPNG\n" + png.string() + "\nN\nY\n");
    const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
    fs::remove(png);
    ASSERT_FALSE(plotted.isEmpty()) << said();
    // Searches the middle row for the first and the last pixel that isn't white, the two sides of
    // the viewport. They must be far enough apart for a fine picture and equally far from both
    // edges.
    int left = plotted.width(), right = 0;
    for (int x = 0; x < plotted.width(); ++x)
        if (plotted.row(plotted.height() / 2)[x] != 0xFFFFFFFF) {
            left = std::min(left, x);
            right = x;
        }
    EXPECT_GT(right - left, 2000);
    EXPECT_NEAR(left, plotted.width() - 1 - right, 2);
}

TEST_F(Plots, LetLightThroughWhereTheUserWantsIt)
{
    const fs::path png = fs::path(file).replace_extension("png");
    type("SOLID 0,0 20,0 0,10 20,10 \nCHPROP L\n\nTR 60\n\n");
    const auto middle = [&](int wanted) {
        set(L"PLOTTRANSPARENCYOVERRIDE", wanted);
        fs::remove(png);
        type("-PLOT Y\n\nPNG\n\n_L\nN\n_E\n_Fit\n_C\n\nY\n\n" + png.string() + "\nN\nY\n");
        const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
        return plotted.isEmpty() ? 0 : plotted.row(plotted.height() / 2)[plotted.width() / 2] & 0xFF;
    };
    // A transparency of 60 lets 60 percent of the white paper through the black: 0.6 * 255 = 153,
    // which is 0x99. Without it the middle is plain black.
    EXPECT_EQ(middle(1), 0x99U) << "new page setups plot what is seen";
    EXPECT_EQ(middle(0), 0U);
    fs::remove(png);
}

TEST_F(Plots, DrawAllEdgesOfASolidInTheSameInk)
{
    const fs::path png = fs::path(file).replace_extension("png");
    set(L"PSTYLEPOLICY", 1);
    newDrawing();
    type("CECOLOR 1\nWEDGE 0,0,0 L 10 10 10\n-VIEW SWISO VSCURRENT Hidden\nZOOM E\n"
         "-PLOT Y\n\nPNG\n\n_L\nN\n_E\n_Fit\n_C\nmonochrome.ctb\nY\n\n" +
         png.string() + "\nN\nY\n");
    const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
    // Collects every color that occurs. Black and white alone show that the table reached each
    // edge of the red solid, and that none was left in its own color or mixed.
    std::set<Imvel::ImagePixel> inks;
    for (int y = 0; y < plotted.height(); ++y)
        inks.insert(plotted.row(y), plotted.row(y) + plotted.width());
    EXPECT_EQ(inks, (std::set<Imvel::ImagePixel>{0xFF000000, 0xFFFFFFFF}));
    fs::remove(png);
    close();
    set(L"PSTYLEPOLICY", 0);
}

// The same lines by tables of both kinds: of the colours of objects, and of names.
TEST_F(Plots, LookAsTheirPlotStylesSay)
{
    // Grey is the brightness of red, 0.299 * 255 = 76 or 0x4C. Pink is red mixed half with white.
    constexpr Imvel::ImagePixel black = 0xFF000000, red = 0xFF0000FF, grey = 0xFF4C4C4C, pink = 0xFF8080FF;
    const fs::path png = fs::path(file).replace_extension("png");
    const auto colourBy = [&](const std::string& table, const std::string& keeps = "N") {
        type("-PLOT Y\n\nPNG\n\n_L\nN\n_E\n_Fit\n_C\n" + table + "\nY\n\n" + png.string() + "\n" + keeps +
             "\nY\n");
        const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
        fs::remove(png);
        // The pixel lies at half height, where the red line runs across. An empty picture has no
        // row to read, so its width is asked first.
        return plotted.width() ? plotted.row(384)[500] : 0;
    };
    set(L"PSTYLEPOLICY", 1);
    newDrawing();
    type("LINE 0,0 20,0 20,10 0,10 _C\nCECOLOR 1\nLINE 0,5 20,5 \n");
    EXPECT_EQ(colourBy("?\nmonochrome.ctb"), black);
    EXPECT_TRUE(hasSaid("\"grayscale.ctb\""));
    EXPECT_EQ(colourBy("grayscale.ctb"), grey);
    EXPECT_EQ(colourBy("."), red);
    // A table of named styles is refused in a drawing that goes by colors. The question comes
    // again, and the dot answers that no table is wanted.
    EXPECT_EQ(colourBy("monochrome.stb\n."), red) << "its styles have names";
    // A white line would vanish on the paper. The table makes it black although it has no number
    // of a color.
    type("CHPROP 10,5 \nC T 255,255,255\n\n");
    EXPECT_EQ(colourBy("monochrome.ctb"), black) << "true colors, too";
    // The two letters stand apart so that the pixel falls on the background between them. One
    // background is that of the paper and stays white. The other is yellow, whose brightness is
    // (0.299 + 0.587) * 255 = 226 or 0xE2.
    for (const auto& [mask, wanted] :
         {std::pair("(90 . 2)", 0xFFFFFFFFU), {"(90 . 1) (63 . 2)", 0xFFE2E2E2U}}) {
        type(std::string("(entmake '((0 . \"MTEXT\") (10 10 5 0) (40 . 1.0) (71 . 5) (1 . \"I        I\") "
                         "(45 . 1.5) ") +
             mask + "))\n");
        EXPECT_EQ(colourBy("monochrome.ctb"), wanted) << "texts stay readable on " << mask;
    }
    type("ERASE ALL \nSOLID 0,0 20,0 0,10 20,10 \nCECOLOR 255,255,255\nLINE 1,5 19,5 \nCECOLOR 1\n");
    EXPECT_EQ(colourBy("monochrome.ctb"), black) << "whatever lies below";
    type("ERASE ALL \nPLINE 0,0 20,0 20,10 0,10 C\n-HATCH\nP\nG\nT\n1\n1\n9,3\n\n");
    EXPECT_EQ(colourBy("monochrome.ctb"), grey) << "black areas would hide what lies on them";
    type("ERASE L \nCECOLOR 255,0,0\n-HATCH\nP\nS\n9,3\n\n");
    EXPECT_EQ(colourBy("monochrome.ctb"), grey) << "in true colors, too";
    // The line inside has the color BYBLOCK and lies on a red layer. The inserted block takes its
    // color from the green layer SYMBOL, so the line has to be green: 0.587 * 255 = 150 or 0x96.
    type("ERASE L \n-LAYER\nM\nPART\nC\n1\nPART\nM\nSYMBOL\nC\n3\nSYMBOL\n\nCLAYER PART\nCECOLOR BYBLOCK\n"
         "LINE 0,5 20,5 \n-BLOCK\nB\n0,0 L \nCLAYER SYMBOL\nCECOLOR BYLAYER\n-INSERT\nB\n0,0 1 1 0\n");
    EXPECT_EQ(colourBy("grayscale.ctb"), 0xFF969696) << "green, as the layer of the symbol";
    close();
    set(L"PSTYLEPOLICY", 0);
    newDrawing();
    type("LINE 0,0 20,0 20,10 0,10 _C\nCECOLOR 1\nLINE 0,5 20,5 \n");
    EXPECT_EQ(colourBy("monochrome.stb", "Y"), red);
    type("ERASE 10,5 \n-PLOTSTYLE _set Unheard of\nHalf\n\nLINE 0,5 20,5 \n");
    EXPECT_EQ(colourBy(""), pink);
    // The part of the block goes by its layer and the block itself has "Half". Unlike the color
    // BYBLOCK above, ByLayer looks at the layer of the part, so the line stays red.
    type("ERASE L \n-PLOTSTYLE _set ByLayer\n\nLINE 0,5 20,5 \n-BLOCK\nB\n0,0 L \n-PLOTSTYLE _set Half\n\n"
         "-INSERT\nB\n0,0 1 1 0\n");
    EXPECT_EQ(colourBy(""), red) << "a part goes by its layer, whatever its symbol has";
    EXPECT_EQ(variable<std::string>(L"CPLOTSTYLE"), "Half");
    // Here the sheet keeps that it has no table. With it goes the style "Half" that the table had
    // defined, so the current style falls back to ByLayer.
    EXPECT_EQ(colourBy(".", "Y"), red);
    EXPECT_EQ(variable<std::string>(L"CPLOTSTYLE"), "ByLayer") << "nobody knows the other any more";
    close();
    set(L"PSTYLEPOLICY", 1);
}

TEST_F(Plots, StandUpsideDownAndHaveWidths)
{
    type("CELWEIGHT 200\nLINE 0,0 20,0 20,10 \n");
    const auto plot = [&](const std::string& upsideDown, const std::string& widths = "Y") {
        const fs::path png = fs::path(file).replace_extension("png");
        type("-PLOT Y\n\nPNG\n\n_L\n" + upsideDown + "\n_E\n_Fit\n_C\n\n" + widths + "\n\n" + png.string() +
             "\nN\nY\n");
        const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
        fs::remove(png);
        return plotted;
    };
    const Imvel::Image upright = plot("N"), turned = plot("Y");
    ASSERT_EQ(upright.width(), 1024) << said();
    ASSERT_EQ(turned.width(), upright.width());
    ASSERT_EQ(turned.height(), upright.height());
    // Turned by half, the first row is the last one read backwards. The drawing is an angle that
    // has no such symmetry, so a page that wasn't turned couldn't pass.
    for (int y = 0; y < upright.height(); ++y)
        ASSERT_TRUE(
            std::equal(upright.row(y), upright.row(y) + upright.width(),
                       std::make_reverse_iterator(turned.row(upright.height() - 1 - y) + turned.width())));

    // Counts all pixels that aren't white. It runs through the rows as one block of memory from
    // the first one on.
    const auto inkOf = [](const Imvel::Image& image) {
        const auto* const first = image.row(0);
        return image.width() * image.height() -
               std::count(first, first + image.width() * image.height(), 0xFFFFFFFF);
    };
    EXPECT_GT(inkOf(upright), 4 * inkOf(plot("N", "N")));
}

TEST_F(Plots, AreLogged)
{
    // The whole block of preferences is copied and put back, so no single one that the test
    // changes can be forgotten.
    const PreferenceBlock before = prefs();
    const fs::path folder = fs::path(file).replace_extension();
    fs::create_directories(folder);
    prefs().PlotLogPath = zr::fromUtf8(folder.string()).c_str();
    prefs().AutomaticPlotLog = true;
    prefs().ContinuousPlotLog = false;
    type("LINE 0,0 20,10 \n-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
    std::string logs;
    // The name of the log isn't known beforehand, so every file that begins with "Plot" is read.
    // Layout, file and device have to be in it, on five lines in all.
    for (const fs::directory_entry& each : fs::directory_iterator(folder))
        if (each.path().filename().string().starts_with("Plot")) {
            std::ifstream log(each.path());
            logs.append(std::istreambuf_iterator<char>(log), {});
        }
    prefs() = before;
    fs::remove_all(folder);
    EXPECT_NE(logs.find("\"Model\""), std::string::npos) << logs;
    EXPECT_NE(logs.find(file.string()), std::string::npos);
    EXPECT_NE(logs.find("DWG To PDF.pc3"), std::string::npos);
    EXPECT_EQ(std::ranges::count(logs, '\n'), 5);
}

TEST_F(Plots, TellWhatIsWrong)
{
    // Three wrong answers: a layout and a device that don't exist, and the device "None". The last
    // one ends the command, which CMDACTIVE shows.
    type("-PLOT\n\nNowhere\n\n\nNobody's printer\nNone\n");
    // What was said is fetched once and kept, because a second call wouldn't have it any more. The
    // variable hides the method of the same name, hence "this".
    const std::string said = this->said();
    EXPECT_NE(said.find("\"Nowhere\""), std::string::npos);
    EXPECT_NE(said.find("\"Nobody's printer\""), std::string::npos);
    EXPECT_NE(said.find("plots nothing"), std::string::npos);
    EXPECT_EQ(variable<int>(L"CMDACTIVE"), 0);
    type("-PLOT Y\n\nDWG To PDF\n\n_M\n_L\nN\n_E\n_Fit\n_C\nmonochrome.stb\n.\nY\n\n/no/such.pdf\n");
    const std::string answers = this->said();
    EXPECT_NE(answers.find("tables end in .ctb"), std::string::npos) << answers;
    EXPECT_NE(answers.find("\"/no/such.pdf\" can't be written"), std::string::npos);
    // The path that can't be written makes the command ask again, so it is still running and has
    // to be ended.
    cancel();
    // The page setup plots a view by name, and then that view is deleted. The plot has to say so.
    type("-VIEW S Roof\n-PAGESETUP DWG To PDF\n\n\n\n\nV\nRoof\nF\n\n\n\n\n-VIEW D Roof\n");
    plotAsItIs();
    EXPECT_TRUE(hasSaid("The view \"Roof\", which was to be plotted"));
}

// Also who comes or goes while others are told.
// And what is plotted is the sheet that the user has afterwards.
TEST_F(Plots, AnUntouchedViewportFollowsThePaperThatTheyKeep)
{
    type("-LAYOUT S Layout1\n");
    // Opens the viewport for a moment only, so that it is closed again when the next command wants
    // to change it.
    const auto width = [] {
        const ZrDbObjectPointer<ZrDbViewport> viewport(viewportsOfLayout().last());
        return viewport ? viewport->width() : 0;
    };
    const auto plotOn = [this](const std::string& paper) {
        type("-PLOT Y\n\nDWG To PDF\n" + paper + "\nM\nL\nN\nL\n1:1\n.\nY\nN\n" + file.string() + "\nY\nY\n");
    };
    const double before = width();
    plotOn("ISO A3 (420.00 x 297.00 MM)");
    ASSERT_TRUE(fs::exists(file)) << said();
    // A3 is about 1.41 times as wide as A4. The factor 1.3 leaves room for margins, which don't
    // grow with the paper.
    EXPECT_GT(width(), before * 1.3) << said();
    EXPECT_TRUE(hasStroke(width()));

    const double onA3 = width();
    fs::remove(file);
    // Now the user has chosen a scale. On larger paper the viewport still grows, but its scale has
    // to remain 2 instead of being fitted again.
    type("MSPACE\nZOOM 2XP\nPSPACE\n");
    plotOn("ISO A2 (594.00 x 420.00 MM)");
    EXPECT_GT(width(), onA3 * 1.3) << said();
    const ZrDbObjectPointer<ZrDbViewport> viewport(viewportsOfLayout().last());
    EXPECT_NEAR(viewport->customScale(), 2, 1e-9) << "the scale that was chosen stands on the sheet";
}

// A4 lies upright in one list of papers and across in the next.
TEST_F(Plots, LieAsBeforeOnPaperThatLiesTheOtherWay)
{
    type("-LAYOUT S Layout1\n");
    // The names differ in which side comes first. For both the offered direction has to be the one
    // that the sheet had, Landscape.
    for (const char* const paper : {"ISO A4 (210.00 x 297.00 MM)", "ISO A4 (297.00 x 210.00 MM)"}) {
        type("-PLOT Y\n\nDWG To PDF\n" + std::string(paper) + "\nM\n\n");
        const std::string text = said();
        EXPECT_NE(text.find("<Landscape>"), std::string::npos) << text;
        type("\x1b");
    }
}

// Nobody is asked to save what he has only plotted.
TEST_F(Plots, DontChangeTheDrawing)
{
    // Saving sets DBMOD to 0. A page setup that is broken off, a preview and a plot whose settings
    // aren't kept all follow, and it must still be 0.
    type("LINE 1,1 9,1 \nSAVEAS\n\n" + (own / "plan.dwg").string() + "\n-PAGESETUP\n");
    cancel();
    type("PREVIEW\n\x1b-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\nN\n\n");
    EXPECT_TRUE(fs::exists(file)) << said();
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
}

TEST_F(Plots, ApplicationsHearOfThem)
{
    // Writes what it hears into a string of the test and is registered for as long as it lives. At
    // the end of a page it may remove another listener, which changes the list while it is being
    // gone through.
    struct Listener : ZrPlPlotReactor {
        explicit Listener(std::string& heard) : heard(heard) { zrplPlotReactorMgrPtr()->addReactor(this); }
        ~Listener() override { zrplPlotReactorMgrPtr()->removeReactor(this); }
        void beginPlot(ZrPlPlotProgress*, PlotType) override { heard += "plot "; }
        void beginDocument(ZrPlPlotInfo& sheet, const wchar_t*, int copies, bool toFile,
                           const wchar_t*) override
        {
            EXPECT_TRUE(toFile && copies == 1 && sheet.isValidated());
            EXPECT_EQ(sheet.mergeStatus(), 0u);
        }
        void beginPage(ZrPlPlotPageInfo& page, ZrPlPlotInfo&, bool) override
        {
            EXPECT_EQ(page.entityCount(), 1);
            EXPECT_NE(zredGetRunningPlotInfo(), nullptr);
            EXPECT_EQ(zrplProcessPlotState(), ProcessPlotState::Foreground);
            heard += "page ";
        }
        void endPage(ZrPlPlotProgress::SheetCancelStatus) override
        {
            if (next)
                zrplPlotReactorMgrPtr()->removeReactor(next);
        }
        void endPlot(ZrPlPlotProgress::PlotCancelStatus) override { heard += "end "; }

        std::string& heard;
        ZrPlPlotReactor* next = nullptr;
    };
    // Keeping the settings first makes the sheet and its layout agree, so the listener can expect
    // a merge status of 0 in the plot that follows.
    type("LINE 1,1 9,1 \n-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\nY\n\n"); // keeps the settings
    fs::remove(file);
    std::string first, second, third;
    Listener one(first), two(second), three(third);
    // The first listener removes the second at the end of the page. The second therefore hears no
    // end of the plot, and the third, which comes after the gap, must not be passed over.
    one.next = &two;
    // If it were entered twice, each word would stand twice in its text.
    zrplPlotReactorMgrPtr()->addReactor(&one); // a second time changes nothing
    type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
    ASSERT_TRUE(fs::exists(file)) << said();
    EXPECT_EQ(first, "plot page end ");
    EXPECT_EQ(second, "plot page ");
    EXPECT_EQ(third, first);
    EXPECT_EQ(zredGetRunningPlotInfo(), nullptr);
}

namespace
{
// Writes down all that it is told, leaves out what lies on one layer, and marks a point of the drawing.
struct Watcher : ZrApPlotReactor, ZrApPlotLayoutReactor, ZrApPlotEntityReactor2 {
    Watcher() { zrAddPlotReactor(zrDocManagerPtr(), this); }
    ~Watcher() override { zrRemovePlotReactor(zrDocManagerPtr(), this); }

    void onPlotStarting(ZrApPlotReactorInfo* info) override
    {
        heard += "start ";
        auto& all = static_cast<ZrApPlotLayoutReactorInfo&>(*info);
        // A watcher is registered once for plots, but for layouts and objects it has to register
        // with each plot anew. The casts pick the base, as the class has several that would fit.
        all.addReactor(static_cast<ZrApPlotLayoutReactor*>(this));
        all.addReactor(static_cast<ZrApPlotEntityReactor*>(this));
    }
    void onPlotFinished(ZrApPlotReactorInfo* info) override
    {
        heard += "finish";
        status = info->plotStatus();
    }
    void onCLIPlotBegin(ZrApPlotReactorInfo*) override { heard += "typed "; }
    void onCLIPlotEnd(ZrApPlotReactorInfo*) override { heard += "done "; }
    void onPreviewBegin(ZrApPlotReactorInfo*) override { heard += "preview "; }
    void onPreviewEnd(ZrApPlotReactorInfo* info) override { status = info->plotStatus(); }
    void onLayoutBegin(ZrApPlotLayoutReactorInfo* info) override
    {
        heard += info->isModelLayout() ? "model " : "layout ";
        scale = info->paperScale() / info->drawingScale();
        media = info->canonicalMediaName();
        EXPECT_FALSE(info->plotLayoutId().isNull());
    }
    void onLayoutEnd(ZrApPlotLayoutReactorInfo*) override { heard += "done "; }
    void onSheetBegin(ZrApPlotSheetReactorInfo* info) override
    {
        heard += "sheet" + std::to_string(info->sheetNumber()) + ' ';
    }
    void onViewportBegin(ZrApPlotViewportReactorInfo* info) override
    {
        // A round bracket opens the main viewport, a square one any other. The way from the model
        // to the device and back is tried in the main one and has to come out within 0.01.
        heard += info->isMainViewport() ? "( " : "[ ";
        if (!info->isMainViewport())
            return;
        int x = 0, y = 0;
        double z = 0;
        ZrGePoint3d again;
        info->convertWorldToDeviceCoords(marked, x, y, z);
        info->convertDeviceToWorldCoords(x, y, z, again);
        EXPECT_NEAR(again.distanceTo(marked), 0, 0.01);
    }
    void onViewportEnd(ZrApPlotViewportReactorInfo*) override { heard += ") "; }
    void onEntityBegin(ZrApPlotEntityReactorInfo* info) override
    {
        // Cuts the four letters before the name of the class, so "ZrDbLine" becomes "Line".
        heard += zr::toUtf8(info->entity()->isA()->name()).substr(4) + ' ';
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(info->effectiveBlockLayerId());
        info->skipThisEntity(layer && layer->getName() == L"Unwanted");
        if (breaksOff)
            info->cancel(ZrApPlotReactorInfo::kCancelled);
    }
    void onEntityEnd(ZrApPlotEntityReactorInfo*) override
    {
        // The exception comes before the slash is written. In the text of the test a missing slash
        // therefore shows that it was thrown.
        if (throws)
            throw std::runtime_error("of a module");
        heard += "/ ";
    }

    std::string heard;
    ZrString media;
    ZrGePoint3d marked{3, 4, 0};
    double scale = 0;
    int status = 0;
    bool breaksOff = false, throws = false;
};
} // namespace

TEST_F(Plots, ApplicationsHearOfEachObjectAndMayLeaveItOut)
{
    // Lines of 3, 10 and 6 units and a circle. The 3 is inside the inserted block, the 6 on the
    // layer that the watcher leaves out. At one millimeter to the unit the lengths are those
    // looked for in the file.
    type("LINE 0,0 3,0 \n-BLOCK\nb\n0,0\nALL\n\nLINE 0,0 10,0 \nCIRCLE 5,5 2\n-INSERT\nb\n0,5\n1\n1\n0\n"
         "-LAYER _M Unwanted\n\nLINE 0,0 6,0 \n");
    const auto plot = [&] {
        fs::remove(file);
        type("-PLOT Y\n\nDWG To PDF\n\n_M\n_L\nN\n_E\nlarge\n1\n_C\n\nY\n\n" + file.string() + "\nN\nY\n");
    };
    plot();
    EXPECT_TRUE(hasStroke(6)) << said();
    Watcher watcher;
    plot();
    // The line in the block is told between the block and the slash of the next object. The object
    // that is left out has its begin and end as well; only its stroke is missing.
    EXPECT_EQ(watcher.heard,
              "start model sheet1 ( Line / Circle / BlockReference / Line / Line / ) done finish");
    // The paper is in millimeters at 1:1, but reactors get the scale in inches of paper for each
    // unit.
    EXPECT_NEAR(watcher.scale, 1 / 25.4, 1e-9);
    EXPECT_FALSE(watcher.media.empty());
    EXPECT_EQ(watcher.status, ZrApPlotReactorInfo::kNormal);
    EXPECT_TRUE(hasStroke(10));
    EXPECT_TRUE(hasStroke(3));
    EXPECT_FALSE(hasStroke(6));

    watcher.heard.clear();
    // The watcher cancels at the beginning of the first object and throws at its end. The plot
    // must still close viewport, sheet and plot in order, report the cancellation and leave no
    // file.
    watcher.breaksOff = watcher.throws = true;
    plot();
    EXPECT_TRUE(hasSaid("canceled"));
    EXPECT_EQ(watcher.heard, "start model sheet1 ( Line ) done finish");
    EXPECT_EQ(watcher.status, ZrApPlotReactorInfo::kCancelled);
    EXPECT_FALSE(fs::exists(file));
}

TEST_F(Plots, ModulesTellOfTheirOwn)
{
    Watcher watcher;
    const std::unique_ptr<ZrApPlotReactorInfoImp> info = createPlotReactorInfo();
    {
        // The notifiers tell of the begin when they are made and of the end when they go, the
        // later one first. The end of the preview writes no text but stores the status, and
        // afterwards the status of the plot itself is normal again.
        const ZrApPlotCLINotifier typed(*info);
        const ZrApPlotPreviewNotifier preview(*info);
        info->setStatus(ZrApPlotReactorInfo::kCancelled);
    }
    EXPECT_EQ(watcher.heard, "typed preview done ");
    EXPECT_EQ(watcher.status, ZrApPlotReactorInfo::kCancelled);
    EXPECT_EQ(info->plotStatus(), ZrApPlotReactorInfo::kNormal) << "a preview that was broken off";
}

// Which makes no difference to the page.
TEST_F(Plots, ApplicationsAreToldInWhichViewportObjectsAreDrawn)
{
    type("LINE 0,0 100,0 \n-LAYOUT _set Layout1\nLINE 10,10 60,10 \n");
    const Imvel::Image window = picture();
    const auto plot = [&] {
        fs::remove(file);
        type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
        return page();
    };
    const std::string before = plot();
    Watcher watcher;
    // The page with a watcher must equal the one without it to the last character.
    EXPECT_EQ(plot(), before);
    // First comes the sheet with its viewport and its line, then in square brackets the model seen
    // through that viewport.
    EXPECT_EQ(watcher.heard, "start layout sheet1 ( Viewport / Line / ) [ Line / ) done finish");
    EXPECT_EQ(picture(), window);
}

TEST_F(Plots, ProgramsMakeDocumentsOfSeveralPages)
{
    type("LINE 1,1 9,1 \n");
    inCommand([this] {
        const auto device = ZorvPlotInternalServices::instance()->getPlotConfigFromName(L"DWG To PDF");
        ZrDbLayout* const model = zrdbLayoutManager()->findLayoutNamed(L"Model", curDwg);
        ZrDbPlotSettings settings(true);
        settings.copyFrom(model);
        // The sheet is put together as a program does it: the layout by id, settings that override
        // it and the device. It has to pass the validator before a document can begin with it, as
        // the refused call below shows.
        ZrPlPlotInfo sheet;
        sheet.setLayout(model->objectId());
        model->close();
        sheet.setOverrideSettings(&settings);
        sheet.setDeviceOverride(device.get());
        ZrPlPlotEngine *made = nullptr, *second = nullptr;
        ASSERT_EQ(ZrPlPlotFactory::createPublishEngine(made), Zorv::eOk);
        PlotEnginePointer engine(made);
        // One plot at a time: while the first engine lives, a second isn't handed out.
        EXPECT_EQ(ZrPlPlotFactory::createPublishEngine(second), PlotStatus::AnotherPlotRuns);
        ASSERT_EQ(engine->beginPlot(nullptr), Zorv::eOk);
        const auto begin = [&] {
            return engine->beginDocument(sheet, L"Plan", nullptr, 1, true, file.wstring().c_str());
        };
        EXPECT_EQ(begin(), PlotStatus::SheetNotChecked);
        ASSERT_EQ(ZrPlPlotInfoValidator().validate(sheet), Zorv::eOk);
        ASSERT_EQ(begin(), Zorv::eOk);
        // The steps nest: plot, document, page, graphics. Ending the plot while the document is
        // open is refused, and so is another page after the one that was called the last.
        EXPECT_EQ(engine->endPlot(), PlotStatus::OutOfTurn);
        EXPECT_EQ(plotOnePage(*engine, sheet, false), Zorv::eOk);
        ZrPlPlotPageInfo page;
        ASSERT_EQ(engine->beginPage(page, sheet, true), Zorv::eOk);
        ZrDbText stamp({10, 10, 0}, L"CHECKED", {}, 5);
        EXPECT_EQ(engine->beginGenerateGraphics(stamp), Zorv::eOk);
        EXPECT_EQ(engine->endGenerateGraphics(), Zorv::eOk);
        EXPECT_EQ(engine->endPage(), Zorv::eOk);
        EXPECT_EQ(plotOnePage(*engine, sheet, true), PlotStatus::OutOfTurn);
        // The pages are held back until the document ends, so no file exists before that.
        EXPECT_FALSE(fs::exists(file));
        EXPECT_EQ(engine->endDocument(), Zorv::eOk);
        EXPECT_EQ(engine->endPlot(), Zorv::eOk);
        // Giving the engine back ends the state of plotting, which would otherwise keep the next
        // plot from starting.
        engine.reset();
        EXPECT_EQ(zrplProcessPlotState(), ProcessPlotState::NotPlotting);
    });
    std::ifstream stream(file, std::ios::binary);
    const std::string pdf{std::istreambuf_iterator<char>(stream), {}};
    EXPECT_NE(pdf.find("/Count 2"), std::string::npos);
    EXPECT_EQ(answerOf("pdftotext -f 1 -l 1 " + file.string() + " -").find("CHECKED"), std::string::npos);
    EXPECT_NE(answerOf("pdftotext -f 2 -l 2 " + file.string() + " -").find("CHECKED"), std::string::npos);
}

TEST_F(Plots, DevicesSayHowFineAndOnWhat)
{
    const TemporaryFolder own;
    const ZrString folderBefore = prefs().PrinterConfigDir;
    prefs().PrinterConfigDir = zr::fromUtf8(own.path());
    const auto describe = [&](const char* name, const char* type) {
        // A short description of a device with line ends of two kinds. Its background 13434879 is
        // 0xCCFFFF: blue CC, green FF and red FF, the same order as in the pixel checked below.
        std::ofstream(own / name) << "\\meta\\driver_type = " << type // without a heading
                                  << "\r\n\\custom\\Hardcopy_Resolution = 50\n"
                                     "\\custom\\Background_Color = 13434879\n";
    };
    describe("Yellow.pc3", "PNG");
    type("-LAYOUT _set Layout1\nERASE ALL \nLINE 10,10 90,90 \n");
    const auto plotted = [&](const char* device, const std::string& path) {
        type(std::string("-PLOT\n\n\n\n") + device + "\n" + path + "\nN\nY\n");
        Imvel::Image picture = zr::readImage(zr::fromUtf8(path));
        fs::remove(path);
        return picture;
    };
    const std::string png = own / "a.png";
    const Imvel::Image whole = plotted("Yellow", png);
    // Overrides the 50 dots of the device by 25, which halves the width of the picture. Setting 0
    // gives the device its own value back.
    zredSetPlotAsRasterDPI(25);
    const Imvel::Image half = plotted("Yellow", png);
    zredSetPlotAsRasterDPI(0);
    ASSERT_FALSE(half.isEmpty()) << said();
    EXPECT_NEAR(whole.width(), 2 * half.width(), 2);
    EXPECT_LT(whole.width(), 50 * 17);
    constexpr Imvel::ImagePixel yellow = 0xFFCCFFFF; // blue, green and red
    EXPECT_EQ(whole.row(whole.height() - 5)[whole.width() / 2], yellow);
    EXPECT_FALSE(plotterIsSetForMergeControl());
    describe("Paper.pc3", "PDF"); // is found also behind the first plots
    std::ofstream(own / "Paper.pc3", std::ios::app) << "\\custom\\Merge_Lines = 1\n";
    // Turns the PDF into a picture of 50 dots to the inch and counts black pixels. If a place
    // beside the lines hasn't the color of the background, the count starts at -1000, so that
    // neither check below can pass by chance.
    const auto blackOnYellow = [&] {
        answerOf("pdftoppm -r 50 -png -singlefile " + file.string() + " " + (own / "a").string());
        const Imvel::Image page = zr::readImage(zr::fromUtf8(png));
        int black = page.isEmpty() || page.row(page.height() / 3)[page.width() / 3] != yellow ? -1000 : 0;
        for (int y = 0; y < page.height(); ++y)
            black += static_cast<int>(std::count(page.row(y), page.row(y) + page.width(), 0xFF000000));
        return black;
    };
    // A yellow line crosses a blue one. Where lines are merged both inks remain, and yellow with
    // blue is black. Without merging the later line would cover the other, and nothing would be
    // black.
    type("ERASE ALL \nCELWEIGHT 200\nCECOLOR 5\nLINE 50,10 50,90 \nCECOLOR 2\nLINE 10,50 90,50 \n"
         "-PLOT\n\n\n\nPaper\n" +
         file.string() + "\nY\nY\n");
    EXPECT_TRUE(plotterIsSetForMergeControl());
    EXPECT_GT(blackOnYellow(), 4) << "yellow over blue: " << said();
    fs::remove(file);
    // The wipeout spans 40 to 60 in both directions and so covers the crossing at 50,50, the one
    // place that was black.
    type("WIPEOUTFRAME 0\n(entmake '((0 . \"WIPEOUT\") (67 . 1) (10 40 40 0) (11 20 0 0) (12 0 20 "
         "0)))\nEXPORT\n" +
         file.string() + "\n");
    EXPECT_EQ(blackOnYellow(), 0) << "it hides where both cross; its device is that of the sheet: " << said();
    prefs().PrinterConfigDir = folderBefore;
}

// The desktop's opener is a program in the path: here one that tells what it is to open.
TEST_F(Plots, ProgramsShowWhatWouldBePlotted)
{
    const TemporaryFolder folder;
    const std::string opened = folder / "opened", opener = folder / "xdg-open";
    // The script copies its file under another name and then renames it, so the test can't see a
    // half written one. It also removes the original when it is done.
    std::ofstream(opener) << "#!/bin/sh\ncp \"$1\" " << opened << ".part && mv " << opened << ".part "
                          << opened << "\nrm \"$1\"\n";
    fs::permissions(opener, fs::perms::owner_all);
    // Copied into a string, because the memory behind getenv() may change with the next setenv().
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder.path() + ":" + path).c_str(), 1);
    type("LINE 1,1 9,1 \n");
    inCommand([] {
        const auto device = ZorvPlotInternalServices::instance()->getPlotConfigFromName(L"DWG To PDF");
        ZrDbLayout* const model = zrdbLayoutManager()->findLayoutNamed(L"Model", curDwg);
        ZrPlPlotInfo sheet;
        sheet.setLayout(model->objectId());
        model->close();
        sheet.setDeviceOverride(device.get());
        ZrPlPlotEngine* made = nullptr;
        ASSERT_EQ(ZrPlPlotFactory::createPreviewEngine(made), Zorv::eOk);
        const PlotEnginePointer engine(made);
        ASSERT_EQ(ZrPlPlotInfoValidator().validate(sheet), Zorv::eOk);
        ASSERT_EQ(engine->beginPlot(nullptr), Zorv::eOk);
        ASSERT_EQ(engine->beginDocument(sheet, L"/home/me/plan.dwg", nullptr, 7, false, nullptr), Zorv::eOk);
        EXPECT_EQ(plotOnePage(*engine, sheet, true), Zorv::eOk);
        EXPECT_EQ(engine->endDocument(), Zorv::eOk);
        EXPECT_EQ(engine->endPlot(), Zorv::eOk);
    });
    // The opener runs on its own, so the test waits for the file, for 200 times 20 ms or 4 seconds
    // at most.
    for (int waits = 0; waits < 200 && !fs::exists(opened); ++waits)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    setenv("PATH", path.c_str(), 1);
    std::ifstream stream(opened, std::ios::binary);
    const std::string pdf{std::istreambuf_iterator<char>(stream), {}};
    EXPECT_TRUE(pdf.starts_with("%PDF")) << pdf.size();
}

// A sheet tells in what it differs from its layout, and which sheets may follow it in one document.
TEST_F(Plots, SheetsOfOneDocumentFitTogether)
{
    inCommand([] {
        ZrDbPlotSettings settings(true), turned(true);
        const auto device = ZorvPlotInternalServices::instance()->getPlotConfigFromName(L"PNG.pc3");
        ASSERT_TRUE(device);
        settings.impSettings()->setPlotPaperSize(210, 297);
        turned.impSettings()->setPlotPaperSize(297, 210);
        const auto sheetOf = [&](const ZrDbPlotSettings& its) {
            auto sheet = std::make_unique<ZrPlPlotInfo>();
            sheet->setValidatedSettings(&its);
            sheet->setValidatedConfig(device.get());
            return sheet;
        };
        EXPECT_FALSE(sheetOf(settings)->isCompatibleDocument(sheetOf(turned).get()));
        // 297 x 210 turned by a quarter is a page like 210 x 297, so both sheets can now stand in
        // one document.
        turned.impSettings()->plotRotation = ZrDbPlotSettings::kQuarterTurn;
        EXPECT_TRUE(sheetOf(settings)->isCompatibleDocument(sheetOf(turned).get()));
        ZrDbLayout* const model = zrdbLayoutManager()->findLayoutNamed(L"Model", curDwg);
        ZrPlPlotInfo differing;
        differing.setLayout(model->objectId());
        settings.copyFrom(model);
        model->close();
        // Half a millionth is below what counts as a difference. One whole unit and another
        // setting for hidden lines then give just the two flags expected below.
        settings.impSettings()->marginsLow.x += 0.5e-6; // nobody can tell
        EXPECT_EQ(differing.setValidatedSettings(&settings), Zorv::eOk);
        EXPECT_EQ(differing.mergeStatus(), 0u);
        settings.impSettings()->marginsLow.x += 1;
        settings.setPlotHidden(!settings.plotHidden());
        differing.setValidatedSettings(&settings);
        EXPECT_EQ(differing.mergeStatus(), PlotMerge::Margins | PlotMerge::Hidden);

        const auto sheet = sheetOf(settings);
        EXPECT_FALSE(sheet->isCompatibleDocument(nullptr));
        // New settings make the earlier check worthless, so the sheet drops the checked settings
        // and the checked device together.
        sheet->setOverrideSettings(&turned); // what was checked counts no longer
        EXPECT_FALSE(sheet->isValidated() || sheet->validatedConfig() || sheet->validatedSettings());
    });
}

// Whatever a drawing is called, its name stays one word of the command.
TEST_F(Plots, ACommandTakesThemOn)
{
    const TemporaryFolder own;
    const ZrString folderBefore = prefs().PrinterConfigDir, spoolsBefore = prefs().PlotSpoolerDirectory;
    prefs().PrinterConfigDir = prefs().PlotSpoolerDirectory = zr::fromUtf8(own.path());
    std::ofstream(own / "Office (A3).pc3")
        << "# Plot device\n\\meta\\driver_type = PDF\n\\custom\\Spool_Output = 1\n";
    // A name with all that a shell would act on: a command in brackets, both kinds of quotes and a
    // backtick. If it reached the shell as it is, a file "bad" would appear in the folder.
    const std::string name = "a$(touch bad)'b\"`c";
    type("LINE 1,1 9,1 \nSAVEAS\n\n" + (own / name).string() + "\n");
    // The codes stand bare, in double quotes and in single quotes, and each must give the plain
    // name. %% becomes one percent sign, %x means nothing and stays, and %S is the file with the
    // plot, of which the first four bytes are kept. Renaming at the end makes the answer appear
    // all at once.
    prefs().ZORVPLCMD = zr::fromUtf8("cd '" + own.path() +
                                     "'; printf '%%s|' %C %d \"<%D>\" '%D' %I %x %P > said; "
                                     "head -c 4 \"%S\" >> said; mv said told");
    type("-PLOT\n\n\n\nOffice (A3)\n\n\n");
    EXPECT_TRUE(hasSaid("Plotted on")) << said();
    for (int i = 0; i < 200 && !fs::exists(own / "told"); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    std::string told;
    std::getline(std::ifstream(own / "told"), told);
    const std::string drawing = (own / name).string() + ".dwg";
    EXPECT_EQ(told, "Office_A3_pc3|" + drawing + "|<" + drawing + ">|" + drawing + "|M|%x|1|%PDF");
    EXPECT_FALSE(fs::exists(own / "bad"));

    struct Dialog final : IZrApHostDialog {
        int showDialog(ZrApHostDialogParams* params) override
        {
            auto& question = static_cast<ZrApPlotDialogParams&>(*params);
            ZrPlotSettingsManager::getInstance()->validator().setPlotCfgName(&question.settings(),
                                                                             L"Office (A3).pc3");
            question.setCopies(3);
            question.setReturnCode(ZrApPlotDialogParams::kAccepted);
            return 0;
        }
    } dialog;
    ZrApHostDialogPlot::instance()->setHost(&dialog);
    // Makes a folder named after the number of copies, so the 3 from the dialog can be seen from
    // outside.
    prefs().ZORVPLCMD = zr::fromUtf8("mkdir '" + own.path() + "/'%P");
    type("PLOT\n");
    ZrApHostDialogPlot::instance()->setHost(nullptr);
    for (int i = 0; i < 200 && !fs::exists(own / "3"); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(fs::exists(own / "3")) << "copies";

    prefs().ZORVPLCMD = L""; // then it is a device as others
    type("-PLOT\n\n\n\nOffice (A3)\n" + file.string() + "\n\n\n");
    EXPECT_TRUE(fs::exists(file)) << said();
    prefs().PrinterConfigDir = folderBefore;
    prefs().PlotSpoolerDirectory = spoolsBefore;
}

TEST_F(Plots, NewSheetsAreSetUpFirst)
{
    using Params = ZrApPlotDialogParams;
    struct Dialog final : IZrApHostDialog {
        int showDialog(ZrApHostDialogParams* params) override
        {
            auto& question = static_cast<Params&>(*params);
            ZrPlotSetValidator& validator = ZrPlotSettingsManager::getInstance()->validator();
            validator.setPlotCfgName(&question.settings(), L"DWG To PDF.pc3", L"ISO_A2_(594.00_x_420.00_MM)");
            question.setReturnCode(Params::kAccepted);
            ++shown;
            return 0;
        }
        int shown = 0;
    } dialog;
    // Viewport number 1 is the sheet itself. The width of the other one shows which paper the
    // sheet has, as it is made to fit.
    const auto widthOfViewport = [&] {
        double width = 0;
        for (const ZrDbObjectId id : viewportsOfLayout())
            if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport->number() != 1) // the sheet
                width = viewport->width();
        return width;
    };
    type("-LAYOUT Set Layout1\n"); // nobody shows a dialog
    const double width = widthOfViewport();
    ZrApHostDialogPlot::instance()->setHost(&dialog);
    // The same commands come from a program here, so no dialog may appear.
    type("(command \"_-LAYOUT\" \"_New\" \"Made\" \"_-LAYOUT\" \"_Set\" \"Made\")\n");
    EXPECT_EQ(dialog.shown, 0) << "programs set up what they make";
    type("-LAYOUT New Second\n-LAYOUT Set Second\n");
    EXPECT_EQ(dialog.shown, 1) << said();
    EXPECT_GT(widthOfViewport(), width) << "the viewport follows the paper";
    const double chosen = widthOfViewport();
    // Going back to a sheet that is set up asks nothing, and the next new one takes over the paper
    // that was chosen.
    type("MODEL\n-LAYOUT Set Second\n-LAYOUT New Next\n-LAYOUT Set Next\n");
    EXPECT_EQ(dialog.shown, 1) << "one answer is enough for all sheets";
    EXPECT_EQ(widthOfViewport(), chosen);
    newDrawing();
    set(L"SHOWPAGESETUPFORNEWLAYOUTS", 0);
    type("-LAYOUT New Third\n-LAYOUT Set Third\n");
    EXPECT_EQ(dialog.shown, 1);
    const double usual = widthOfViewport();
    // The dialog no longer comes by itself, but the user calls it. What he chooses there serves
    // the next new sheet in the same way.
    type("PAGESETUP\n\n-LAYOUT New Fourth\n-LAYOUT Set Fourth\n");
    EXPECT_EQ(dialog.shown, 2);
    EXPECT_GT(widthOfViewport(), usual) << "also where the user set up an older one by himself";
    type("-LAYOUT New Fifth\n");
    ZrDbLayout* const own = zrdbLayoutManager()->findLayoutNamed(L"Fifth", curDwg);
    ASSERT_EQ(own->upgradeOpen(), Zorv::eOk);
    // The program gives the sheet a device before it is first shown. The sheet then keeps its own
    // paper and not the one from the dialog.
    ZrPlotSettingsManager::getInstance()->validator().setPlotCfgName(own, L"DWG To PDF.pc3");
    own->close();
    type("-LAYOUT Set Fifth\n");
    EXPECT_EQ(widthOfViewport(), usual) << "it has a paper of its own";
    set(L"SHOWPAGESETUPFORNEWLAYOUTS", 1);
    ZrApHostDialogPlot::instance()->setHost(nullptr);
}

// A host that shows the dialog: the user looks at the page first, then plots.
TEST_F(Plots, AreSetUpInADialog)
{
    using Params = ZrApPlotDialogParams;
    struct Dialog final : IZrApHostDialog {
        int showDialog(ZrApHostDialogParams* params) override
        {
            auto& question = static_cast<Params&>(*params);
            ZrPlotSetValidator& validator = ZrPlotSettingsManager::getInstance()->validator();
            validator.setPlotCfgName(&question.settings(), L"DWG To PDF.pc3");
            validator.setPlotType(&question.settings(), ZrDbPlotSettings::kExtents);
            // The first time the dialog asks for the preview, and each later time for the plot.
            question.setWish(shown++ ? Params::Wish::None : Params::Wish::Preview);
            question.setReturnCode(Params::kAccepted);
            return 0;
        }
        int shown = 0;
    } dialog;
    type("LINE 0,0 9,5 \n");
    ZrApHostDialogPlot::instance()->setHost(&dialog);
    // The whole way: dialog, preview, Escape, dialog, question for the file, Escape, dialog,
    // question for the file again. Each Escape goes back one step, so the dialog has been shown
    // three times before the name is typed.
    type("PLOT\n");
    key(27); // the preview ends, and nothing else
    EXPECT_EQ(dialog.shown, 2);
    key(27); // at the name of the file: another paper was meant
    EXPECT_EQ(dialog.shown, 3);
    type(file.string() + "\n");
    EXPECT_TRUE(fs::exists(file)) << said();
    type("-PLOT\n");
    EXPECT_EQ(dialog.shown, 3) << "asks at the command line";
    cancel();
    ZrApHostDialogPlot::instance()->setHost(nullptr);
}
