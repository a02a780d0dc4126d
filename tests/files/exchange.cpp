// Exchange files as users read and write them.
#include "support/Drafting.h"
#include "support/file_dialog.h"
#include "support/lines.h"
#include "support/temporary_folder.h"

#include "database/clone/cloner.h"
#include "database/exchange_files.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "database/ZrDbXrecord.h"
#include "database/ZrFontDescription.h"
#include "fonts/ZrFontHandle.h"
#include "geometry/curves3d.h"
#include "imaging/image.h"
#include "regeneration/draw_order.h"
#include "runtime/utf8.h"
#include "ui/UiBackend.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <map>
#include <numbers>
#include <regex>
#include <set>
#include <sstream>

// The tests type commands as a user would, let them write or read files in a folder of their own,
// and then look at the geometry, at system variables or at what was told. A bare said() before a
// command drops earlier messages, so that the check behind it judges that command's answer.
class Exchange : public Drafting
{
protected:
    // Joins the names and creates nothing. A name without an ending is completed by the command:
    // PSOUT with "fills" writes fills.eps, DXFOUT with "view" writes view.dxf.
    std::string pathOf(const char* name) const { return m_folder / name; }

private:
    // GoogleTest builds a new object for each test, so no test meets the files of another. Within
    // a test the same name is often used again.
    const TemporaryFolder m_folder;
};

// An empty drawing takes over settings and sheets from the file. One that has content gets the
// objects added, and a single U takes them out again.
TEST_F(Exchange, ReplacesANewDrawingAndComesIntoOthers)
{
    // A space enters an answer as a line break does, so the line break after "1,0 " is the empty
    // answer that ends LINE. The 16 at the end is the number of decimals; with that many the lines
    // can be compared exactly.
    type("LTSCALE 2.5\n-LAYOUT _New SHEET\nLINE 0,0 1,0 \nDXFOUT\n" + pathOf("a.dxf") + "\n16\n");
    const Lines one = linesOf(database());
    newDrawing();
    type("DXFIN\n" + pathOf("a.dxf") + "\n");
    EXPECT_EQ(linesOf(database()), one);
    EXPECT_EQ(variable<double>(L"LTSCALE"), 2.5);
    said();
    type("-LAYOUT ?\n");
    EXPECT_TRUE(hasSaid("SHEET"));
    type("DXFIN\n" + pathOf("a.dxf") + "\n");
    EXPECT_EQ(linesOf(database()).size(), 2U) << "it has content now, which stays";
    type("U\n");
    EXPECT_EQ(linesOf(database()), one);
}

// With FILEDIA at 1 the commands ask through dialogs, which FileDialog answers with the path and
// the kind of file set here. The first file is written in release 12, the second from a selection.
TEST_F(Exchange, DialogsOfferReleasesAndAllDrawings)
{
    FileDialog dialog;
    set(L"FILEDIA", 1);
    type("LINE 0,0 1,0 \n");
    dialog.answer = zr::fromUtf8(pathOf("old.dxf"));
    // Counted from 0 this is the last of the seven kinds, and it stands for release 12.
    dialog.type = 6;
    type("DXFOUT\n");
    EXPECT_EQ(dialog.types.length(), 7);
    EXPECT_TRUE(hasSaid("R12"));
    // The second line is made the current selection, and a message box then asks about it. Yes
    // writes that line alone, so that part.dxf opens with one line and not two.
    type("LINE 0,5 1,5 \nSELECT L\n\n(sssetfirst nil (ssget \"P\"))\n");
    dialog.answer = zr::fromUtf8(pathOf("part.dxf"));
    expect(L"message", UiButton::Yes);
    type("DXFOUT\n");
    dialog.type = -1;
    type("OPEN\n");
    EXPECT_EQ(linesOf(database()).size(), 1u) << "what was selected before";
    dialog.answer = zr::fromUtf8(pathOf("old.dxf"));
    type("OPEN\n");
    EXPECT_EQ(database()->originalFileVersion(), zrdbRelease12);
    ASSERT_GE(dialog.types.length(), 4);
    EXPECT_GE(dialog.types[0].extensions.indexOf(L"*.dxf"), 0) << "the first kind has exchange files, too";
    set(L"FILEDIA", 0);
}

// Covers saving into an exchange file that was opened: it keeps its release, a lock file lies
// beside it, and a change from outside stops the next QSAVE.
TEST_F(Exchange, DrawingsAreSavedAsTheyCameAndNobodysWorkIsLost)
{
    type("LINE 0,0 1,0 \nDXFOUT\n" + pathOf("v1.dxf") + "\nV\nR12\n\n");
    newDrawing();
    type("OPEN " + pathOf("v1.dxf") + "\n");
    EXPECT_TRUE(std::filesystem::exists(pathOf("v1.dxf.DWL2"))) << "others see who has it";
    EXPECT_FALSE(std::filesystem::exists(pathOf("v1.DWL2"))) << "somebody may make v1.dwg of it meanwhile";
    // The second QSAVE meets a file that is newer than the one that was opened, because the first
    // has written it. That must not count as a change by somebody else.
    type("LINE 1,0 2,0 \nQSAVE\nLINE 2,0 3,0 \nQSAVE\n");
    EXPECT_FALSE(hasSaid("changed by another program")) << "that was this one";
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);

    std::fstream file(pathOf("v1.dxf"));
    const std::string written(std::istreambuf_iterator<char>(file), {});
    // The last 3.0 is the end of the third line. Writing 4.0 over it keeps the size of the file,
    // so a comparison of sizes alone would miss the change. A file stream also needs this seek
    // between reading and writing.
    file.seekp(static_cast<std::streamoff>(written.rfind("3.0")));
    file << "4.0";
    file.close();
    type("LINE 3,0 9,0 \nQSAVE\n");
    EXPECT_TRUE(hasSaid("changed by another program")) << "a colleague, who wrote as many letters";
    close();
    newDrawing();
    type("OPEN " + pathOf("v1.dxf") + "\n");
    EXPECT_EQ(database()->originalFileVersion(), zrdbRelease12);
    const Lines lines = linesOf(database());
    // The three lines are those of the file with the foreign end at 4. The fourth, up to 9,0, was
    // refused and is gone with the drawing.
    EXPECT_TRUE(lines.size() == 3 && lines.back().to.x == 4) << said();
}

// The ending decides over the kind chosen in the dialog: v1.dxf is saved with a drawing kind,
// v2.dwg with an exchange kind. The third name has a dot inside, so the part after the first dot
// can't be taken for the ending.
TEST_F(Exchange, WhatANameEndsInIsWritten)
{
    FileDialog dialog;
    set(L"FILEDIA", 1);
    type("LINE 0,0 1,0 \n");
    for (const auto& [name, kind] : {std::pair("v1.dxf", 0), {"v2.dwg", 10}, {"House v1.2.dxf", 0}}) {
        dialog.answer = zr::fromUtf8(pathOf(name));
        dialog.type = kind; // drawings first, exchange files last
        type("SAVEAS\n");
        std::ifstream file(pathOf(name));
        const std::string begin(std::istreambuf_iterator<char>(file), {});
        // Exchange files as text begin with group 0, padded to three places; a drawing file begins
        // differently.
        EXPECT_EQ(begin.starts_with("  0"), pathOf(name).ends_with("dxf")) << name;
    }
    set(L"FILEDIA", 0);
}

// An exchange file may hold what this program can't: who saves over it hears of that before.
TEST_F(Exchange, FilesThatHoldMoreAreNotReplacedUnasked)
{
    // STRANGER is a kind that this program can't keep, so writing over the file would lose it.
    std::ofstream(pathOf("more.dxf")) << "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n10\n21\n0\n"
                                         "0\nSTRANGER\n10\n1\n0\nENDSEC\n0\nEOF\n";
    // As long as the size is the same, nobody has written over the file; saving would add a line
    // and drop the stranger.
    const auto size = std::filesystem::file_size(pathOf("more.dxf"));
    type("OPEN " + pathOf("more.dxf") + "\nLINE 1,0 2,0 \nQSAVE\n");
    EXPECT_TRUE(hasSaid("1 STRANGER"));
    // The empty answer leaves more.dxf alone, and a new name is asked for.
    type("\n" + pathOf("other.dxf") + "\n");
    EXPECT_EQ(std::filesystem::file_size(pathOf("more.dxf")), size);
    EXPECT_TRUE(std::filesystem::exists(pathOf("other.dxf"))) << said();
    type("LINE 2,0 3,0 \nQSAVE\n");
    EXPECT_EQ(variable<int>(L"DBMOD"), 0) << "the new file holds all that the drawing does";

    // DXFOUT with the name that it offers has to ask as well, and an empty answer again keeps the
    // file.
    type("OPEN " + pathOf("more.dxf") + "\nLINE 1,0 2,0 \nDXFOUT\n\n");
    EXPECT_EQ(std::filesystem::file_size(pathOf("more.dxf")), size) << said();
    // The drawing now goes by another name, more.dwg, but the exchange file still holds the
    // stranger, so the question comes here, too.
    type("SAVEAS\n2018\n" + pathOf("more.dwg") + "\nDXFOUT\n" + pathOf("more.dxf") + "\n\n");
    EXPECT_EQ(std::filesystem::file_size(pathOf("more.dxf")), size);
}

// What only this program knows of a solid is a comment to others, who end at groups that they don't know.
TEST_F(Exchange, SolidsInFilesOfOthersHaveNothingThatTheyDontKnow)
{
    std::ofstream(pathOf("theirs.dxf"))
        << "0\nSECTION\n2\nHEADER\n9\n$XXVER\n1\nXX1024\n9\n$HANDSEED\n5\n100\n"
           "0\nENDSEC\n0\nEOF\n";
    // The face at 5,5,5 is the top of the box, and it gets color 1, red. QSAVE writes into the
    // exchange file that was opened.
    type("OPEN " + pathOf("theirs.dxf") + "\nBOX 0,0,0 10,10 5\nSOLIDEDIT F L 5,5,5\n\n1 X X\nQSAVE\n");
    // Looks for the marker of the solid and gathers the comments, groups 999, that follow it. The
    // loop also takes the first group that is no comment, and its code has to be 0: the next
    // object begins there, with no group between that others might stumble over.
    const auto dataOfSolid = [&] {
        std::ifstream file(pathOf("theirs.dxf"));
        std::string code, value, data;
        while (std::getline(file, code) && std::getline(file, value) && value != "XxDb3dSolid")
            ;
        while (std::getline(file, code) && std::getline(file, value) && code == "999")
            data += value + "\n";
        EXPECT_EQ(code, "  0");
        return data;
    };
    const std::string data = dataOfSolid();
    EXPECT_FALSE(data.empty());
    newDrawing();
    type("OPEN " + pathOf("theirs.dxf") + "\nLINE 0,0 1,0 \nQSAVE\n");
    // The same comments after another round of opening and saving mean that the color of the face
    // was read from them and written again.
    EXPECT_EQ(dataOfSolid(), data) << "a face is still red";
}

// The surface has to be known again from the groups that are left once the comments are gone, and
// must not come back as another kind of object.
TEST_F(Exchange, FlatSurfacesOfOthersStaySurfaces)
{
    const std::string path = pathOf("theirs.dxf");
    std::ofstream(path) << "0\nSECTION\n2\nHEADER\n9\n$XXVER\n1\nXX1024\n0\nENDSEC\n0\nEOF\n";
    type("OPEN " + path + "\nPLANESURF 0,0 9,9\nQSAVE\n");
    std::ifstream file(path);
    std::string code, value, theirs; // who writes it anew leaves out our comments
    // Copies the file pair by pair and leaves out the groups 999, as a program would that reads
    // the file and writes it anew.
    while (std::getline(file, code) && std::getline(file, value))
        if (code != "999")
            theirs += code + "\n" + value + "\n";
    std::ofstream(path) << theirs;
    newDrawing();
    type("OPEN " + path + "\n(print (cdr (assoc 0 (entget (entlast)))))\n");
    EXPECT_TRUE(hasSaid("\"SURFACE\"")) << said();
}

// Flag 4 locks the layer CUT, so ERASE ALL has to leave its line. The file names no unit, and
// INSUNITS stays 0 instead of getting a guess.
TEST_F(Exchange, LayersStayLockedAndUnitsUnknown)
{
    std::ofstream(pathOf("old.dxf")) << "0\nSECTION\n2\nTABLES\n0\nTABLE\n2\nLAYER\n0\nLAYER\n2\nCUT\n70\n4\n"
                                        "0\nENDTAB\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n"
                                        "0\nLINE\n8\nCUT\n10\n0\n20\n0\n11\n10\n21\n0\n0\nENDSEC\n0\nEOF\n";
    type("OPEN\n" + pathOf("old.dxf") + "\nERASE ALL\n\n");
    EXPECT_EQ(linesOf(database()).size(), 1u);
    EXPECT_EQ(variable<int>(L"INSUNITS"), 0);
}

// The circle lies on layer 0 within the block, and the reference on DOORS, so it must vanish with
// DOORS. The file lists no layer 0, which therefore has to be made complete with its linetype, or
// restoring a layer state would complain.
TEST_F(Exchange, PartsOfBlocksGoWithTheLayerOfTheirBlockThoughTheFileListsNoLayerZero)
{
    std::ofstream(pathOf("door.dxf"))
        << "0\nSECTION\n2\nTABLES\n0\nTABLE\n2\nLAYER\n0\nLAYER\n2\nDOORS\n0\nENDTAB\n0\nENDSEC\n"
           "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nDOOR\n0\nCIRCLE\n8\n0\n10\n5\n20\n5\n40\n2\n0\nENDBLK\n0\nEND"
           "SEC\n"
           "0\nSECTION\n2\nENTITIES\n0\nINSERT\n8\nDOORS\n2\nDOOR\n10\n0\n20\n0\n0\nENDSEC\n0\nEOF\n";
    type("OPEN\n" + pathOf("door.dxf") + "\n");
    const Imvel::Image shown = picture();
    type("-LAYER A S Seen\n\nR Seen\n\n\n");
    EXPECT_FALSE(hasSaid("missing")) << "layer 0 has a linetype";
    type("-LAYER OFF DOORS\n\n");
    const Imvel::Image hidden = picture();
    EXPECT_NE(hidden, shown);
    type("ERASE ALL\n\n");
    // An empty drawing gives the same picture, so nothing of the door was left when its layer was
    // off.
    EXPECT_EQ(picture(), hidden);
}

// A linetype scale of -3 is replaced by 1. The mistake is counted when the file is opened, and
// AUDIT can still name the variable afterwards.
TEST_F(Exchange, ImpossibleValuesAreTold)
{
    std::ofstream(pathOf("odd.dxf")) << "0\nSECTION\n2\nHEADER\n9\n$LTSCALE\n40\n-3\n0\nENDSEC\n0\nEOF\n";
    type("OPEN\n" + pathOf("odd.dxf") + "\n");
    EXPECT_TRUE(hasSaid("One mistake in the file was put right"));
    type("AUDIT No\n");
    EXPECT_TRUE(hasSaid("\nThe file had an impossible value for LTSCALE"));
    EXPECT_EQ(variable<double>(L"LTSCALE"), 1);
}

// Polylines name fills of the prologue file in their extended data; each is defined once.
TEST_F(Exchange, PostScriptFillsPolylines)
{
    // Extended data can be attached only under the name of a registered application, so this comes
    // before the first entmod.
    type("(regapp \"ZORVEXA_POSTSCRIPT_FIGURE\")\n");
    // Draws a closed polyline and hangs the fill on it as extended data: the name of the fill and
    // the number 40, which comes back in front of the name in the PostScript.
    const auto filled = [this](const char* corners, const char* fill) {
        type(std::string("PLINE ") + corners +
             " C\n(entmod (append (entget (entlast)) '((-3 (\"ZORVEXA_POSTSCRIPT_FIGURE\" (1002 . \"{\") "
             "(1000 . \"PSFILL\") (1000 . \"" +
             fill + "\") (1070 . 40) (1002 . \"}\"))))))\n");
    };
    // The first fill is drawn with an outline; the star of the second leaves the outline away; the
    // third is unknown and has to leave no trace.
    filled("0,0 4,0 4,4 0,4", "GREY");
    filled("5,0 9,0 9,4 5,4", "*GREY");
    filled("10,0 14,0 14,4 10,4", "NOSUCH");
    type("PSOUT\n" + pathOf("fills") + "\nExtents None Inches Fit\n4,4\n");
    std::ifstream file(pathOf("fills.eps"));
    std::string page{std::istreambuf_iterator<char>(file), {}};
    const std::size_t definition = page.find("/GREY %GREY,");
    EXPECT_NE(definition, page.npos) << page;
    // Two polylines use GREY, and still its definition may stand in the file just once.
    EXPECT_EQ(page.find("/GREY %GREY,", definition + 1), page.npos);
    // The writer may break lines anywhere between words, and with blanks in their place one search
    // finds the whole sequence.
    std::ranges::replace(page, '\n', ' ');
    EXPECT_NE(page.find("DoFill 40 GREY EndFill gr DoOutline gr"), page.npos) << page;
    const std::size_t outlined = page.find("EndFill gr DoOutline");
    EXPECT_NE(page.find("DoFill 40 GREY EndFill gr", outlined), page.npos) << page;
    // The sequence that was found has 20 characters, so the search goes on right behind it.
    EXPECT_EQ(page.find("DoOutline", outlined + 20), page.npos) << "the other has a star";
    EXPECT_EQ(page.find("NOSUCH"), page.npos);
}

// Else hatches run through labels, and nobody has said so.
TEST_F(Exchange, OldFilesHaveFillsBehindTexts)
{
    // The fill of a text is written as an area of its own ahead of the letters, so in the file
    // that is read again it is the first object, where the text itself was before.
    const auto boxOfFirst = [this] {
        ZrDbExtents box;
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        std::ignore = ZrDbEntity::cast(walk.currentStub()->slowObject())->getGeomExtents(box);
        return box;
    };
    // Both labels are turned by 0.5 radians, so their fills are turned, too, and a fill drawn
    // upright would have another box. The first has color 2 behind it, the second the color of the
    // background.
    const std::string label = "(entmake '((0 . \"MTEXT\") (10 2 5 3) (50 . 0.5) (40 . 0.5) (45 . 1.2)";
    type(label + " (90 . 1) (63 . 2) (1 . \"Filled\")))\n" + label +
         " (90 . 3) (63 . 256) (1 . \"Hides\")))\nCIRCLE 9,3 1\nGRADIENT 9,3\n\nDXFOUT\n" + pathOf("a.dxf") +
         "\nV R12\n16\n");
    const ZrDbExtents drawn = boxOfFirst();
    type("OPEN\n" + pathOf("a.dxf") + "\n(cdr (assoc 62 (entget (entnext))))\n");
    EXPECT_TRUE(hasSaid("\n2\n")) << "it lies below its letters";
    // The box of the fill has to be that of the whole label, with its border of 1.2.
    EXPECT_NEAR(boxOfFirst().minPoint().distanceTo(drawn.minPoint()), 0, 1e-6);
    EXPECT_NEAR(boxOfFirst().maxPoint().distanceTo(drawn.maxPoint()), 0, 1e-6);
}

// Copper is etched by them: what is filled too much joins what must stay apart.
TEST_F(Exchange, OldFilesFillNoMoreThanIsSeenWhereTextsLieInHatches)
{
    // Adds up the areas that the hatch has become and remembers their lowest corner.
    const auto filled = [this] { // how much, and from which height on
        double area = 0, lowest = 9;
        for (ZrDbStub* const each : entitiesInDrawOrder(database()->modelSpaceId()))
            if (const ZrDbObjectPointer<ZrDbSolid> piece(each); piece) {
                std::array<ZrGePoint3d, 4> corners;
                for (int i = 0; i < 4; ++i)
                    piece->getVertexAt(i, corners[static_cast<std::size_t>(i)]);
                // A SOLID stores its corners crosswise, so the last two change places to run round
                // the area. Half the cross product of the diagonals is then its size, for
                // triangles with a doubled corner as well.
                const auto& [a, b, d, c] = corners;
                area += (c - a).crossProduct(d - b).length() / 2;
                for (const ZrGePoint3d& corner : corners)
                    lowest = std::min(lowest, corner.y);
            }
        return std::pair(area, lowest);
    };
    // The plot is 10 by 8, so 80 in area. Writing it out in release 12 and reading it back turns
    // its hatch into areas that can be measured.
    const std::string ground = "PLINE 0,0 10,0 10,8 0,8 C\n",
                      out = "-HATCH P S\n0.1,0.5 \nDXFOUT\n" + pathOf("old.dxf") +
                            "\nV R12\n16\nERASE all \nDXFIN\n" + pathOf("old.dxf") + "\n";
    type(ground + "PLINE 2,2 5,2 5,5 2,5 C\nTEXT 2.5,3 0.1 0 U1\n\n" + out);
    // The hole of 3 by 3 takes 9 of the 80 away. The small text in it must not lead to a fill
    // there.
    EXPECT_NEAR(filled().first, 71, 1e-6) << "nothing in the hole";
    newDrawing();
    // If the next DXFOUT failed, the file of the first case would otherwise be read and measured
    // once more.
    std::filesystem::remove(pathOf("old.dxf"));
    type(ground + "CIRCLE 0.5,0.5 0.05\n-ARRAY L \nR 30 30 0.25 0.3\nTEXT 4,-0.1 0.3 0 GROUND\n\n" + out);
    // The 900 circles of radius 0.05 cover 7.07, and the letters have to spare at least another
    // 0.2, so less than 72.73 may be filled.
    EXPECT_LT(filled().first, 80 - 900 * 0.05 * 0.05 * std::numbers::pi - 0.2);
    // The text begins at -0.1, below the border at 0. The space kept free around its letters must
    // not draw the fill down with it.
    EXPECT_NEAR(filled().second, 0, 1e-6) << "nothing where the text reaches out of it";
}

// Logos lie on photos.
TEST_F(Exchange, ClearPartsOfPicturesHideNothingInPostScript)
{
    // Opaque red all over, of which the loop clears the first three of eight columns.
    Imvel::Image logo(8, 4, 0xFF0000FF);
    for (int y = 0; y < 4; ++y)
        std::fill_n(logo.row(y), 3, 0);
    ASSERT_TRUE(zr::writePng(logo, zr::fromUtf8(pathOf("logo.png")).c_str()));
    type("IMAGEATTACH " + pathOf("logo.png") + "\n0,0\n8\n0\nPSOUT\n" + pathOf("logo") +
         "\nExtents None Inches Fit\n4,4\n");
    std::ifstream file(pathOf("logo.eps"));
    const std::string page{std::istreambuf_iterator<char>(file), {}};
    // The picture is clipped to what can be seen: from column 3 on, 5 wide and 4 high.
    EXPECT_NE(page.find("\n3 0 5 4 box\nclip "), page.npos) << page;
}

// Damages are marked so: the plan below them is to be seen.
TEST_F(Exchange, TransparentAreasHideNothingWhereNothingShinesThrough)
{
    // Gives the text from the first place of begin to the end. Without such a place find returns
    // npos, for which substr would throw; the smaller of the two makes it an empty text.
    const auto contentOf = [this](const char* name, const char* begin) {
        std::ifstream file(pathOf(name));
        const std::string content{std::istreambuf_iterator<char>(file), {}};
        return content.substr(std::min(content.find(begin), content.size()));
    };
    // A blue square, a line across it, and on top a smaller red one with half its color let
    // through.
    type("SOLID 0,0 5,0 0,5 5,5 \nCHPROP L \nC 5 \nLINE 0,0 4,4 \nSOLID 1,1 3,1 1,3 3,3 \nCHPROP L \nC 1 TR "
         "50 \nPSOUT\n" +
         pathOf("a.eps") + "\nExtents None Inches Fit\n4,4\nDXFOUT\n" + pathOf("a.dxf") + "\nV R12\n16\n");
    const std::string page = contentOf("a.eps", "%%Page:"), entities = contentOf("a.dxf", "ENTITIES");
    // Half red over full blue gives 127 and 128 of 255, which are 0.498 and 0.502. PostScript
    // mixes no colors itself, so the mixture has to be written as a color of its own.
    const std::size_t purple = page.find(" 0.498 0 0.502 ZORVColor");
    EXPECT_NE(purple, page.npos) << "red on blue\n" << page;
    // The order has to be pale red for bare paper, then blue, then the mixture, then the black
    // line. Blue covers the pale red where both lie, and the line stays visible over all of them.
    EXPECT_LT(page.find(" 1 0.502 0.502 ZORVColor"), page.find(" 0 0 1 ZORVColor")) << page;
    EXPECT_GT(purple, page.find(" 0 0 1 ZORVColor")) << page;
    EXPECT_LT(purple, page.find(" 0 0 0 ZORVColor")) << page;
    // Release 12 knows no transparency. Both areas go below the line there, or the red one would
    // hide it.
    EXPECT_LT(entities.rfind("SOLID"), entities.find("LINE")) << entities;
    type("OPEN\n" + pathOf("a.dxf") + "\n(cdr (assoc 62 (entget (entnext))))\n");
    EXPECT_TRUE(hasSaid("\n5")) << "the filled area lies below it there, too";
}

// Where a block lies that carries PostScript, that is written in place of its lines.
TEST_F(Exchange, PostScriptOfBlocksIsIncluded)
{
    // The attribute definition in the block carries the program rectfill with its box 0 0 1 1, and
    // the reference is marked by PSINS. ATTREQ is 0 in between, as -INSERT would else ask for the
    // value of the attribute and take the next answers for it.
    type("(regapp \"ZORVEXA_POSTSCRIPT_FIGURE\")\n"
         "(defun mark (data) (entmod (append (entget (entlast)) (list (list -3 (append "
         "'(\"ZORVEXA_POSTSCRIPT_FIGURE\" (1002 . \"{\")) data '((1002 . \"}\"))))))))\n"
         "ATTDISP ON\n-ATTDEF\n\nFIGURE\n\n\n0,0\n1\n0\n"
         "(mark '((1000 . \"PSPROG\") (1000 . \"0 0 1 1\") (1000 . \"rectfill\") (1070 . 0)))\n"
         "(setq f (entlast))\nLINE 0,0 1,1 \n-BLOCK FIG\n0,0\n!f\nL\n\n"
         "ATTREQ 0\nLINE 0,0 8,8 \n-INSERT FIG\n4,2\n2\n2\n0\n(mark '((1000 . \"PSINS\") (1070 . 2)))\n"
         "PSOUT\n" +
         pathOf("figure") + "\nExtents None Inches 1=1\n8,8\nATTREQ 1\n");
    std::ifstream file(pathOf("figure.eps"));
    const std::string page{std::istreambuf_iterator<char>(file), {}};
    EXPECT_NE(page.find("IncludeFig\n0 0 1 1\nrectfill\nEndIncludeFig gr\n"), page.npos) << page << said();
    // The page calls this procedure, so the head of the file has to define it.
    EXPECT_NE(page.find("/EndIncludeFig {"), page.npos);
}

// Cutters follow the outlines of letters: a large O must be as round as a small one.
TEST_F(Exchange, OutlinesOfLargeLettersAreRound)
{
    // With TEXTFILL at 0 the letters are written as outlines, whose edges can be measured.
    type("(command \"_-STYLE\" \"Letters\" \"Arial\" 0 1 0 \"_N\" \"_N\")\nTEXT 0,0 10 0 O\n\nTEXTFILL 0\n"
         "PSOUT\n" +
         pathOf("cut") + "\nExtents None Inches 1=1\n20,20\nTEXTFILL 1\n");
    std::ifstream file(pathOf("cut.eps"));
    // Skips the head and whatever stands before the first sd; the coordinates of the outline come
    // after it.
    for (std::string word; file >> word && word != "sd";) {
    }
    double longest = 0, x = 0, y = 0, toX = 0, toY = 0;
    int edges = 0;
    // Reads two numbers and an operator at a time. An operator other than l just moves the place
    // from which the next edge starts. The loop ends at s, or where a word such as cp stands in
    // place of a number.
    for (std::string operation; file >> toX >> toY >> operation && operation != "s"; x = toX, y = toY)
        if (operation == "l") {
            longest = std::max(longest, std::hypot(toX - x, toY - y));
            ++edges;
        }
    constexpr double dotsPerInch = 600;
    // Without any edge the longest would be 0, and the check below would pass for nothing.
    EXPECT_GT(edges, 0);
    // This allows edges of up to 90 dots. Chords that are chosen for small letters and then
    // enlarged would be longer.
    EXPECT_LT(longest / dotsPerInch, 0.15) << "of a letter 10 inches high";
}

// That font has a mere point above the letter, which a laser would burn.
TEST_F(Exchange, OutlinesOfLettersHaveASize)
{
    type("(command \"_-STYLE\" \"Letters\" \"DejaVu Sans\" 0 1 0 \"_N\" \"_N\")\nTEXT 0,0 10 0 u\n\nTEXTFILL "
         "0\nPSOUT\n" +
         pathOf("u") + "\nExtents None Inches 1=1\n20,20\nTEXTFILL 1\n");
    std::ifstream file(pathOf("u.eps"));
    const std::string page{std::istreambuf_iterator<char>(file), {}};
    // A proper outline is closed before it is drawn, by cp ahead of s. The point would be a path
    // without cp, which the second search must not find.
    const std::size_t first = page.find(" l cp s\n");
    // A search that begins at npos finds nothing, so without this the check below would pass for
    // an empty page as well.
    ASSERT_NE(first, page.npos) << said();
    EXPECT_EQ(page.find(" l s\n", first), page.npos);
}

// Builds an expression that goes through the handbook up to the line where the command is defined,
// collects the lines until the closing fence and evaluates them. What users copy from the handbook
// is thus what is tested. read takes one expression, so the whole program has to lie within its
// defun. ZR_HANDBOOK must be a string literal, as it is joined to its neighbours.
static std::string programOfHandbook(const std::string& command)
{
    return "(progn (setq f (open \"" ZR_HANDBOOK "\" \"r\") s \"\")"
           " (while (not (wcmatch (setq l (read-line f)) \"(defun c:" +
           command +
           "*\")))"
           " (while (/= l \"```\") (setq s (strcat s l \"\\n\") l (read-line f))) (close f) (eval (read "
           "s)))\n";
}

// With the program of the handbook: rings may begin and run as they like.
TEST_F(Exchange, HoodsFromSquareToRoundLieFlatUntwisted)
{
    // A square of 200 at the bottom and a circle of radius 57 at a height of 150, and one point on
    // each to cut the sheet there.
    type(programOfHandbook("unroll") +
         "VPOINT -1,-1,1\nPLINE -100,-100 100,-100 100,100 -100,100 C\nCIRCLE 0,0,150 57\nZOOM E\n"
         "-LAYER M GUIDE\nLO GUIDE\n\nUNROLL\n100,20,0\n57,0,150\n400,0\n");
    said();
    type("AREA O (entlast)\n");
    // Each side of the square carries a triangle that is sqrt(43² + 150²) = 156.04 high. The four
    // make 62417, and the conical corners between them the rest.
    EXPECT_TRUE(hasSaid("Area = 91961.")) << said();
    type("-LAYER U GUIDE\nS 0\n\n(sslength (ssget \"_X\"))\n");
    // The three are the square, the circle and the sheet. GUIDE was locked while the program ran,
    // so helpers put on that layer would have been left over.
    EXPECT_TRUE(hasSaid("\n3\n")) << "helpers can't be erased on a locked layer";

    // Two lines of 50, one 100 above the other, span a rectangle of 50 by 100, so the outline of
    // the flat sheet measures 300.
    type("ERASE ALL \nLINE 0,0 50,0 \nLINE 0,0,100 50,0,100 \nVPOINT -1,-1,0.8\nZOOM E\nZOOM 0.8X\nUNROLL\n");
    click({505, 711}); // far from their ends in the plane below
    click({505, 182});
    type("200,0\n");
    said();
    type("AREA O (entlast)\n");
    EXPECT_TRUE(hasSaid("perimeter = 300")) << said();

    // The bent line is 2 * sqrt(50² + 30²) = 116.619 long, and over a height of 500 this makes
    // 58309.5. The points 900,900 and 101,0 lie off the surface and must do no harm.
    type("ERASE ALL \nPLINE 0,0 50,30 100,0 \nPLINE 0,0,500 50,30 100,0 \n(command \"LOFT\" all \"\" \"\")\n"
         "VPOINT -1,-1,1\nZOOM E\nUNROLL 900,900 101,0,0 101,0,500 1000,0\n");
    said();
    type("AREA O (entlast)\n");
    EXPECT_TRUE(hasSaid("Area = 58309.")) << "beside everything, then beside the ends of both: " << said();

    // A tube that is cut aslant at one end, all round the same wherever it is slit.
    for (const std::string slit : {"21.2132,21.2132,0 21.2132,21.2132,121.2132", "0,-30,0 0,-30,100"}) {
        // In a plane tilted by 45 degrees the ellipse with half axes of 42.4264 and 30 lies
        // exactly on the tube of radius 30. The cut is at a height of 100 + x, which is 121.2132
        // at the first slit and 100 at the second.
        type("ERASE ALL \nPLAN W\nCIRCLE 0,0 30\nUCS 0,0,100 1,0,101 0,1,100\nELLIPSE C 0,0 42.4264069,0 "
             "30\n");
        type("UCS W\nVPOINT -1,-1,1\nZOOM E\nUNROLL " + slit + " 200,0\n");
        said();
        type("AREA O (entlast)\n");
        // The tube is 100 high on average, so its surface is 2 * pi * 30 * 100 = 18849.6 wherever
        // it is slit.
        EXPECT_TRUE(hasSaid("Area = 18849.")) << slit;
    }
}

// With the program of the handbook: whole letters and curves, closed and as fine in each unit.
TEST_F(Exchange, LettersBecomeClosedOutlinesInEachUnit)
{
    // The function at turns millimeters into the unit of the drawing, and sum adds up one group
    // over all light polylines. A line on the locked layer FRAME stands for what the user has and
    // the program must give back.
    type(programOfHandbook("letters") +
         "(defun at (x y) (list (/ x size) (/ y size)))\n"
         "(defun sum (code) (apply '+ (mapcar '(lambda (e) (cdr (assoc code (entget (cadr e)))))"
         " (ssnamex (ssget \"_X\" '((0 . \"LWPOLYLINE\")))))))\n"
         "(command \"_-STYLE\" \"Letters\" \"Arial\" 0 1 0 \"_N\" \"_N\")\n"
         "(command \"_-LAYER\" \"_Make\" \"FRAME\" \"_LOck\" \"FRAME\" \"_Set\" \"0\" \"\")\n"
         "(entmake '((0 . \"LINE\") (8 . \"FRAME\") (10 0.0 0.0) (11 1.0 1.0)))\n");
    std::string first;
    // The same window of 60 by 40 millimeters in millimeters, inches and meters: 60 / 25.4 =
    // 2.3622 and 40 / 1000 = 0.04.
    for (const auto& [unit, corner] : {std::pair("\"A\" 4 1.0", "60,40"),
                                       {"\"B\" 1 25.4", "2.3622,1.5748"},
                                       {"\"C\" 6 1000.0", "0.06,0.04"}}) {
        // In the window lie a closed spline, as a block, and an o. The text at 55 reaches beyond
        // the edge at 60 and has to be left out and counted.
        type("(mapcar 'set '(leaf unit size) '(" + std::string(unit) +
             "))\n(setvar \"INSUNITS\" unit)\n(command \"_ZOOM\" \"_W\" (at 0 0) (at 60 40))\n"
             "(command \"_SPLINE\" (at 10 10) (at 10 20) (at 20 20) \"_C\" \"\")\n"
             "(command \"_-BLOCK\" leaf (at 0 0) (entlast) \"\" \"_-INSERT\" leaf (at 0 0) 1 1 0)\n"
             "(command \"_TEXT\" (at 30 10) (/ 8 size) 0 \"o\" \"_TEXT\" (at 55 10) (/ 8 size) 0 \"Mo\")\n"
             "LETTERS\n0,0\n" +
             corner + "\n");
        EXPECT_TRUE(hasSaid("Left out, as they reach beyond the window: texts and tables 1, symbols 0."))
            << unit;
        said();
        // The sum of group 70 counts closed outlines, as each has flag 1: one for the leaf and two
        // for the o. The sum of group 90 is the number of their corners.
        type("(list (sum 70) (sum 90) (cdr (assoc 70 (tblsearch \"LAYER\" \"FRAME\"))))\n");
        const std::string answer = said();
        EXPECT_NE(answer.find("\n(3 "), answer.npos) << "the leaf and both rings are closed: " << answer;
        EXPECT_NE(answer.find(" 4)"), answer.npos) << "the layer is locked as before: " << answer;
        first = first.empty() ? answer : first;
        // The first unit sets the standard. The same number of corners in the others shows that
        // curves aren't divided by an absolute length.
        EXPECT_EQ(answer, first) << unit;
        type("ERASE ALL\n\n");
    }
    // A donut is a wide polyline, an area with no outline to cut, so the program tells that it
    // left it out. The letters of the text are pushed into each other by \T0.75.
    type("(setvar \"INSUNITS\" 4)\nZOOM W 0,0 60,40\nDONUT 3 5 50,30 \n-BLOCK Ring\n0,0\nL\n\n-INSERT "
         "Ring\n0,0 1 1 "
         "0\n(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 5. 20. 0.) (40 . "
         "8.) (41 . 0.) "
         "(7 . \"Letters\") (1 . \"\\\\T0.75;HHH\")))\nLETTERS\n0,0\n60,40\n");
    EXPECT_TRUE(hasSaid("Left out of symbols, as it is filled"));
    said();
    type("(sslength (ssget \"_X\" '((0 . \"LWPOLYLINE\"))))\n");
    EXPECT_TRUE(hasSaid("\n1\n")) << "letters over each other have one outline: " << said();
    type("ERASE ALL\n\nPLINE 5,5 15,5 A 15,15 L 5,15 A CL\n-BLOCK Slot\n0,0\nL\n\n-INSERT Slot\n10,0 1 1 20\n"
         "(entmake '((0 . \"TABLE\") (10 30 30 0) (40 . 1.0) (91 . 1) (92 . 1) (280 . 1) (141 . 4.0)"
         " (142 . 12.0) (171 . 1) (1 . \"\")))\nLETTERS\n0,0\n60,40\n");
    said();
    type("(sum 70)\n");
    EXPECT_TRUE(hasSaid("\n2\n")) << "the slot and the table are closed: " << said();
    // The text shows the length of a line at a height of 90, outside the window. It reads 25 and
    // gives one outline for each digit; if the program took the line away for its work, the digits
    // would change.
    type("ERASE ALL\n\nLINE 0,90 25,90 \n(entmake (list '(0 . \"TEXT\") '(10 5. 5. 0.) '(40 . 8.) '(7 . "
         "\"Letters\") (cons 1 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "(entlast)))) \">%).Length>%\"))))\n(setvar \"LUPREC\" 0)\nREGEN\nLETTERS\n0,0\n60,40\n");
    said();
    type("(sslength (ssget \"_X\" '((0 . \"LWPOLYLINE\"))))\n");
    EXPECT_TRUE(hasSaid("\n2\n")) << "texts tell what lies elsewhere: " << said();
    type("ERASE ALL\n\n");
    const std::string outlines = variable<std::string>(L"TEMPPREFIX") + "letters.eps";
    std::filesystem::remove(outlines);
    // A folder with the name of the file that the program writes makes writing fail, so that its
    // way out after an error is tried.
    std::filesystem::create_directory(outlines);
    type("LETTERS\n0,0\n1,1\n");
    std::filesystem::remove(outlines);
    said();
    type("(list (sslength (ssget \"_X\")) (cdr (assoc 70 (tblsearch \"LAYER\" \"FRAME\"))))\n");
    // What is left is the line of the frame, and flag 4 shows that its layer is locked again.
    EXPECT_TRUE(hasSaid("(1 4)")) << "the frame is back, and its layer locked, when no file can be written";
}

// With the program of the handbook: above and below the center, in a system that is turned by a quarter.
TEST_F(Exchange, LettersStandAlongACircle)
{
    // In the turned system the points 50,0 and -50,0 are the top and the bottom of the circle. The
    // blank in "M M" makes no object, so four letters are expected.
    type(programOfHandbook("roundtext") +
         "UCS Z 90\nROUNDTEXT 0,0 50,0 6 M M\nROUNDTEXT 0,0 -50,0 6 M M\nUCS W\n"
         "(setq all (mapcar '(lambda (e) (entget (cadr e))) (ssnamex (ssget \"_X\"))))\n");
    said();
    // Gives for each letter its distance from the center and whether its base rises or falls.
    // Above the center the left letter rises and the right one falls, below it is the other way
    // round. The expected list is the same from either end, so the order of the selection plays no
    // part.
    type("(mapcar '(lambda (e) (list (rtos (distance '(0 0 0) (cdr (assoc 11 e))) 2 2)"
         " (if (< 0 (sin (cdr (assoc 50 e)))) \"rises\" \"falls\"))) all)\n");
    const std::string told = said();
    EXPECT_NE(
        told.find(
            "((\"50.00\" \"rises\") (\"50.00\" \"falls\") (\"50.00\" \"falls\") (\"50.00\" \"rises\"))"),
        told.npos)
        << told;
}

// Cutters place the work by the corners that the file tells.
TEST_F(Exchange, ChosenObjectsTellHowFarTheyReach)
{
    // The option O writes the chosen object alone, here the last line. The corner has to be its
    // end at 30,50 and not 6000,4000 of the long line.
    type("LINE 0,0 6000,4000 \nLINE 10,20 30,50 \nZOOM E\nDXFOUT\n" + pathOf("part.dxf") + "\nO L \n16\n");
    std::ifstream file(pathOf("part.dxf"));
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    const std::size_t place = text.find("$EXTMAX");
    ASSERT_NE(place, text.npos);
    std::istringstream groups(text.substr(place));
    std::string name;
    int group = 0;
    double x = 0, y = 0;
    // Behind the name follow group 10 with x and group 20 with y, and reading by words skips the
    // blanks and line breaks between.
    groups >> name >> group >> x >> group >> y;
    EXPECT_EQ(std::pair(x, y), std::pair(30., 50.));
}

// View, grid and style of multilines come from the file into an empty drawing. A drawing with
// content keeps the view that it has.
TEST_F(Exchange, ShowsWhatTheUserSaw)
{
    type("MLINE ST TRAY\n45,55 55,65 \nZOOM C 50,60 25\nGRIDMODE 1\n");
    // Zoom and grid are changed after writing, so what is found later can't be left from this
    // drawing.
    type("DXFOUT\n" + pathOf("view") + "\n16\nZOOM C 0,0 1\nGRIDMODE 0\n");
    newDrawing();
    type("DXFIN\n" + pathOf("view.dxf") + "\n");
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), 25);
    EXPECT_EQ(variable<int>(L"GRIDMODE"), 1);
    EXPECT_EQ(variable<std::string>(L"CMLSTYLE"), "TRAY") << "the next cable tray is one, too";

    type("LINE 0,0 1,1 \nDXFOUT\n" + pathOf("small") + "\n16\n");
    addSheetViewport();
    // The view within the sheet is active here. Showing the new objects by another height would
    // spoil its scale, so 10 has to stay.
    type("-LAYOUT S Layout1\nMSPACE\nZOOM C 500,500 10\nDXFIN\n" + pathOf("small.dxf") + "\n");
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), 10) << "views on sheets have a scale";
}

// Old files know no light polylines. Those without a fitted curve become such when they are read.
TEST_F(Exchange, PolylinesOfOldFilesBecomeLight)
{
    // Two polylines of the same shape, the second with a fitted curve, which a light polyline
    // can't hold.
    type("PLINE 1,1 5,1 5,5 \nPLINE 1,1 5,1 5,5 \nPEDIT L F \nDXFOUT\n" + pathOf("old.dxf") + "\nV R12 \n");
    const auto kinds = [this] {
        newDrawing();
        type("DXFIN\n" + pathOf("old.dxf") + "\nLIST ALL \n");
        const std::string text = said();
        // If no light one is listed, find gives npos, which is never smaller, and the answer is
        // "heavy alone". The two blanks keep the second search from matching within LWPOLYLINE.
        return text.find("LWPOLYLINE") < text.find("  POLYLINE") ? "light, heavy" : "heavy alone";
    };
    EXPECT_EQ(kinds(), std::string("light, heavy"));
    type("PLINETYPE 1\n");
    EXPECT_EQ(kinds(), std::string("heavy alone"));
    // The variable outlives the drawing, as kinds() begins a new one and still reads under the new
    // value. So it is set back for later tests.
    type("PLINETYPE 2\n");
}

// Programs for maps read the heights of contours there.
TEST_F(Exchange, VerticesOfOldFilesHaveTheHeightOfTheirPolyline)
{
    // Both curves are drawn at a height of 7, and the elevation goes back to 0 before writing, so
    // the 7 has to come from the objects.
    type("ELEV 7 0\nPLINE 1,1 5,1 5,5 \nSPLINE 1,1 5,1 5,5 \n\n\nELEV 0 0\nDXFOUT\n" + pathOf("old.dxf") +
         "\nV R12 \n");
    std::ifstream file(pathOf("old.dxf"));
    int vertices = 0;
    bool isVertex = false;
    for (std::string code, value; std::getline(file, code) && std::getline(file, value);) {
        // Group 0 begins an object, and the groups up to the next one belong to it. Group 30
        // counts here just within a VERTEX.
        if (std::stoi(code) == 0)
            isVertex = value.starts_with("VERTEX");
        if (!isVertex || std::stoi(code) != 30)
            continue;
        ++vertices;
        EXPECT_EQ(std::stod(value), 7);
    }
    // The polyline has three corners, so more than six means that the spline was written with
    // vertices of its own, too.
    EXPECT_GT(vertices, 6);
}

// Whose details at 2:1 would be something else there.
TEST_F(Exchange, PostScriptTellsHowLargeASheetIs)
{
    // The line of 8 has to go on paper of 4, so Fit halves it, and the user is told. At 1=1 the
    // size stays, and there is nothing to tell.
    type("TILEMODE 0\nERASE ALL \nLINE 0,0 8,0 \n");
    const auto tells = [this](const std::string& scale) {
        said();
        type("PSOUT\n" + pathOf("sheet") + "\nExtents None Inches " + scale + "\n4,4\n");
        return hasSaid("The sheet is 0.5 times as large there");
    };
    EXPECT_TRUE(tells("Fit")) << said();
    EXPECT_FALSE(tells("1=1"));
}

// PSOUT is tried with its preview, its limits and its fonts; then EXPORT and IMPORT have to choose
// the kind of file by the ending.
TEST_F(Exchange, FilesOfOtherKindsAreFoundByTheirNames)
{
    type("COLOR 1\nLINE 0,0 3,0 \nLINE 3,0 3,2 \n");
    const Lines drawn = linesOf(database());
    type("PSOUT\n" + pathOf("page") + "\nExtents EPSI 128 Inches 1=1\n4,4\n");
    std::ifstream file(pathOf("page.eps"));
    const std::string page{std::istreambuf_iterator<char>(file), {}};
    EXPECT_TRUE(page.starts_with("%!PS-Adobe-3.0 EPSF-3.0\n"));
    // A point is 1/72 inch, so three by two inches are 216 by 144 points; the box is 217 by 145,
    // with one more for the pen.
    EXPECT_NE(page.find("%%BoundingBox: 20 20 237 165\n"), page.npos) << "three inches by two, and the pen\n"
                                                                      << page.substr(0, 200);
    EXPECT_NE(page.find("%%BeginPreview: 128 128 1 59\n"), page.npos);
    EXPECT_NE(page.find("1 1 0 0 ZORVColor"), page.npos);
    // Paper that is smaller by 0.0005 is a matter of rounding and no reason for a warning.
    type("PSOUT\n" + pathOf("rounded") + "\nExtents None Inches 1=1\n2.9995,2\n");
    EXPECT_EQ(said().find("cut off"), std::string::npos);
    type("PSOUT\n" + pathOf("small") + "\nExtents None Inches 1=1\n2,2\n");
    EXPECT_NE(said().find("The drawing is 3 x 2 on paper, and there is room for 2 x 2: the rest is cut off."),
              std::string::npos)
        << said();
    type("(command \"_-STYLE\" \"Letters\" \"Arial\" 0 1 0 \"_N\" \"_N\")\nTEXT 0,1 0.5 0 A (b)\n\n"
         "CIRCLE 2,1 0.5\nPSOUT\n" +
         pathOf("words") + "\nExtents None Inches 1=1\n4,4\n");
    std::ifstream written(pathOf("words.eps"));
    const std::string words{std::istreambuf_iterator<char>(written), {}};
    // Arial goes out as the printer's own Helvetica, which the file also has to ask for. Brackets
    // enclose strings in PostScript, so those within the text need a backslash.
    EXPECT_NE(words.find("/Helvetica lf\n(A \\(b\\))"), words.npos) << words;
    EXPECT_NE(words.find("0 360 ea"), words.npos);
    EXPECT_NE(words.find("%%DocumentFonts: Helvetica\n%%DocumentNeededFonts: Helvetica\n"), words.npos);
    EXPECT_NE(words.find("(0) ZORVLayer"), words.npos);
    // Takes back the style, the text and the circle, so that the files below hold the two lines
    // again.
    type("U\nU\nU\n");

    // The first four bytes show what was really written, whatever the name says.
    for (const auto& [name, start] : {std::pair{"page.pdf", "%PDF"}, {"page.png", "\x89PNG"}}) {
        type(std::string("EXPORT\n") + pathOf(name) + "\n");
        std::string first(4, '\0');
        std::ifstream(pathOf(name)).read(first.data(), 4);
        EXPECT_EQ(first, start);
    }
    type("EXPORT\n" + pathOf("part.dxf") + "\n");
    newDrawing();
    // The circle makes this a drawing with content, and it doesn't count among the lines that are
    // compared.
    type("CIRCLE 9,9 1\nIMPORT\n" + pathOf("part.dxf") + "\n");
    EXPECT_EQ(linesOf(database()), drawn);
}

// Release 12 knows no true colors, just the numbered ones. The nearest by plain distance may be a
// grey, and so the tint has to weigh more.
TEST_F(Exchange, PaleColoursKeepTheirTintInOldFiles)
{
    type("COLOR T 197,255,185\nCIRCLE 0,0 5\nDXFOUT\n" + pathOf("old.dxf") + "\nV R12\n16\n");
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") + "\n(cdr (assoc 62 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("71")) << "a pale green, not grey";
}

// Styles of release 12 name a font by its file. It has to be found from the name of the family,
// and a font that is not known leaves the file empty instead of getting a wrong one.
TEST_F(Exchange, OldFilesNameTheFilesOfFontsThatAreKnownByName)
{
    for (const auto& [font, file] : {std::pair("Liberation Serif", "LiberationSerif-Regular.ttf"),
                                     {"Arial", "arial.ttf"},
                                     {"No Such Font", ""}}) {
        newDrawing();
        // An empty file name can't name the exchange file, so the third case is called "lost".
        const std::string path = pathOf(*file ? file : "lost") + ".dxf";
        type(std::string("(entmake '((0 . \"STYLE\") (100 . \"ZrDbSymbolTableRecord\") (100 . "
                         "\"ZrDbTextStyleTableRecord\") (2 . \"OWN\") (70 . 0) (1 . \"") +
             font + "\") (3 . \"\") (4 . \"\")))\nDXFOUT\n" + path + "\nV R12\n16\n");
        type("OPEN\n" + path + "\n(cdr (assoc 3 (entget (tblobjname \"STYLE\" \"OWN\"))))\n");
        EXPECT_TRUE(hasSaid(std::string("\n\"") + file + "\"\n")) << said();
    }
}

TEST_F(Exchange, OldFilesKeepTheFontsAmongTheLettersOfTexts)
{
    // Texts of several fonts have to be split into single ones, as a TEXT has one style. The first
    // gives a, = and 30, the dimension D and l once it is exploded.
    type("(entmake '((0 . \"MTEXT\") (10 1 7 0) (40 . 1.0) (1 . \"{\\\\fSymbol;a}={\\\\fLiberation "
         "Sans|b1;30}\")))\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 0) (13 1 1 0) (14 9 1 0) (10 0 3 0) (50 . 0.0) (1 . "
         "\"{\\\\fSymbol;D}l\")))\nDXFOUT\n" +
         pathOf("old.dxf") + "\nV R12\n16\nOPEN\n" + pathOf("old.dxf") + "\nEXPLODE ALL \n");
    // Fonts are compared by their handles below, which works as load gives the same handle for the
    // same description. A null handle means that the text has no font besides that of its style.
    const ZrFontHandle *const symbols = ZrFontHandle::load({L"Symbol"}), *const bold = ZrFontHandle::load(
                                                                             {L"Liberation Sans", true});
    std::map<ZrString, const ZrFontHandle*> found;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const text = ZrDbText::cast(walk.impEntity()))
            found[text->textString()] = text->fonts().font;
    EXPECT_EQ(found, (decltype(found){
                         {L"a", symbols}, {L"=", nullptr}, {L"30", bold}, {L"D", symbols}, {L"l", nullptr}}));
}

// These show a dimension by its block.
TEST_F(Exchange, OtherProgramsSeeTheFontsAmongTheLettersOfDimensions)
{
    type("(entmake '((0 . \"DIMENSION\") (70 . 0) (13 1 1 0) (14 9 1 0) (10 0 3 0) (50 . 0.0) (1 . "
         "\"{\\\\fSymbol;D}l\")))\nDXFOUT\n" +
         pathOf("new.dxf") + "\n16\n");
    said();
    std::ifstream file(pathOf("new.dxf"));
    std::string written{std::istreambuf_iterator<char>(file), {}};
    // The picture of a dimension lies in a block whose name begins with *DZ here. Under a name
    // with *D it counts as the work of another program and is shown as it is, so that exploding
    // brings out what those programs see.
    for (std::size_t at = 0; (at = written.find("*DZ", at)) != written.npos;)
        written.replace(at, 3, "*D"); // theirs, which are shown as they are
    std::ofstream(pathOf("theirs.dxf")) << written;
    type("OPEN\n" + pathOf("theirs.dxf") +
         "\nEXPLODE ALL \n(cdr (assoc 1 (entget (ssname (ssget \"X\" '((0 . "
         "\"MTEXT\"))) 0))))\n");
    EXPECT_TRUE(hasSaid("Symbol;D}l")) << said();
}

// Whatever linetype a hatch has: a third of its ink would be missing there.
TEST_F(Exchange, OldFilesHaveWholeLinesOfHatchesOnDashedLayers)
{
    // The layer 0 is dashed and the hatch lies on it. Release 12 gets the hatch as single lines,
    // which would take over the dashes of the layer.
    type("-LAYER\nL\nDASHED\n0\n\nPLINE 0,0 9,0 9,9 0,9 C\n-HATCH P\nANSI31\n1 0 5,5 \nDXFOUT\n" +
         pathOf("old.dxf") + "\nV R12\n16\n");
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") + "\n");
    int lines = 0;
    for (ZrDbStub* const each : entitiesInDrawOrder(database()->modelSpaceId()))
        if (const ZrDbObjectPointer<ZrDbLine> line(each); line) {
            ++lines;
            EXPECT_EQ(line->linetypeId(), database()->continuousLinetype());
        }
    // The diagonals of a square of 9 are more than nine; without this a hatch that got lost would
    // pass the loop.
    EXPECT_GT(lines, 9);
}

TEST_F(Exchange, ShapesComeFromTextAndFaultsLeaveThemAlone)
{
    // Compiles the source and gives back the bytes of own.shx. After a fault that is the file that
    // lay there before.
    const auto compiled = [this](const char* source) {
        std::ofstream(pathOf("own.shp")) << source;
        type("COMPILE\n" + pathOf("own.shp") + "\n");
        std::ifstream file(pathOf("own.shx"));
        return std::string{std::istreambuf_iterator<char>(file), {}};
    };
    const std::string good = compiled("*130,3,BOX\n014,010,0\n");
    EXPECT_NE(good.find("BOX"), good.npos);
    // The head promises three bytes and two follow. The result of the good source has to stay as
    // it was.
    EXPECT_EQ(compiled("*130,3,BOX\n014,0\n"), good);
    EXPECT_TRUE(hasSaid("own.shp: the shape ends before its last value"))
        << "the fault is told with its place";

    // The same name as UTF-8 with a byte order mark, and with Ü as the single byte DC. Both have
    // to end up as UTF-8 in the compiled file.
    for (const char* const editor :
         {"\xEF\xBB\xBF*131,3,T\xC3\x9CR\n014,010,0\n", "*131,3,T\xDCR\n014,010,0\n"})
        EXPECT_NE(compiled(editor).find("T\xC3\x9CR"), good.npos) << said();
    // The loop has replaced the shapes, and BOX is needed again below.
    compiled("*130,3,BOX\n014,010,0\n");
    type("LOAD\n" + pathOf("own.shx") + "\nSHAPE\nBOX\n1,2\n1\n0\nDXFOUT\n" + pathOf("old.dxf") +
         "\nV R12\n16\n");
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") + "\n");
    said();
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("BOX")) << "found by its name, which is all that such files say";
}

// Files of release 12 don't say how large the paper is. It is chosen from how far the objects
// reach, upright or lying, and has to be the same on each way by which the sheet is first seen.
TEST_F(Exchange, SheetsOfOldFilesGetAPaperThatHoldsThem)
{
    // Far corner of the line and the paper expected for it: two in millimeters, the second of them
    // upright, and one of 34 by 22 inches.
    const struct {
        double right, top, width, height;
    } cases[] = {{831, 584, 841, 594}, {200, 287, 210, 297}, {33, 21, 34, 22}};
    for (const auto& each : cases) {
        std::ofstream(pathOf("old.dxf")) << "0\nSECTION\n2\nENTITIES\n0\nLINE\n67\n1\n10\n0.5\n20\n0.5\n11\n"
                                         << each.right << "\n21\n"
                                         << each.top << "\n0\nENDSEC\n0\nEOF\n";
        const std::string name = pathOf(std::to_string(each.width).c_str()), drawing = name + ".dwg",
                          exchanged = name + ".dxf";
        // Read directly, by way of a drawing, by way of an exchange file and by way of a template
        // made from the sheet. None of them shows the sheet before it is saved, so the size can't
        // depend on that.
        for (const std::string& saved : // before anybody has seen the sheet
             {std::string(), "SAVEAS\n\n" + drawing + "\nNEW\n\nOPEN\n" + drawing + "\n",
              "DXFOUT\n" + exchanged + "\n16\nNEW\n\nOPEN\n" + exchanged + "\n",
              "-LAYOUT SA Layout1\n" + name + ".dwt\nOPEN\n" + name + ".dwt\n"}) {
            newDrawing();
            type("DXFIN\n" + pathOf("old.dxf") + "\n" + saved);
            type("-LAYOUT Set Layout1\n");
            const ZrGePoint2d corner = database()->plimmax();
            EXPECT_NEAR(corner.x, each.width, 0.1) << saved << said();
            EXPECT_NEAR(corner.y, each.height, 0.1) << saved;
        }
    }
    std::ofstream(pathOf("old.dxf"))
        << "0\nSECTION\n2\nHEADER\n9\n$TILEMODE\n70\n0\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n"
           "0\nLINE\n67\n1\n10\n5\n20\n5\n11\n390\n21\n250\n0\nENDSEC\n0\nEOF\n";
    type("OPEN\n" + pathOf("old.dxf") + "\n");
    // A reach of 390 by 250 needs a paper that is 420 wide. TILEMODE is 0 in the file, so the
    // sheet is there at once without being chosen.
    EXPECT_NEAR(database()->plimmax().x, 420, 0.1) << "one that opens on its sheet";
}

// What programs wrote until release 10: elevations, lines in space, splines that don't say of which kind,
// shapes whose file has got lost.
TEST_F(Exchange, TheOldestFilesKeepAllTheyHold)
{
    const std::string vertex = "0\nVERTEX\n10\n", end = "\n0\nSEQEND\n0\nENDSEC\n0\nEOF\n";
    // The polyline has flag 4 for a fitted spline but no group for its kind. Its vertices with
    // flag 16 are those of the frame, those with 8 lie on the curve. Group 38 gives the height of
    // the line and of the polyline.
    std::ofstream(pathOf("old.dxf"))
        << "0\nSECTION\n2\nHEADER\n9\n$ZORVVER\n1\nAC1006\n0\nENDSEC\n"
           "0\nSECTION\n2\nTABLES\n0\nTABLE\n2\nSTYLE\n0\nSTYLE\n2\n\n70\n1\n3\nlost."
           "shx\n0\nENDTAB\n0\nENDSEC\n"
           "0\nSECTION\n2\nENTITIES\n0\n3DLINE\n10\n0\n20\n0\n30\n1\n11\n3\n21\n4\n31\n1\n"
           "0\nTEXT\n10\n0\n20\n0\n40\n1\n1\n%%153ffnung 5%%d\n"
           "0\nLINE\n38\n7\n10\n5\n20\n5\n11\n6\n21\n5\n"
           "0\nSHAPE\n10\n1\n20\n1\n40\n1\n2\nBOX\n0\nPOLYLINE\n66\n1\n70\n4\n38\n2\n"
        << vertex << "0\n20\n0\n70\n16\n"
        << vertex << "0\n20\n0\n70\n8\n"
        << vertex << "3\n20\n1\n70\n8\n"
        << vertex << "4\n20\n4\n70\n16" << end;
    newDrawing();
    // Goes through a drawing file and then through a new exchange file, so that a loss in either
    // shows in the list at the end.
    type("DXFIN\n" + pathOf("old.dxf") + "\nSAVEAS\n\n" + pathOf("new.dwg") + "\n");
    close();
    type("OPEN " + pathOf("new.dwg") + "\nDXFOUT\n" + pathOf("new.dxf") + "\n16\n");
    newDrawing();
    type("DXFIN\n" + pathOf("new.dxf") + "\nLIST ALL \n");
    const std::string list = said();
    // %%153 is Ö in the old DOS character set, while %%d stays a code. The 3DLINE from 0,0 to 3,4
    // has the length 5, and the line and the polyline keep their heights 7 and 2.
    for (const char* const kept :
         {"\xC3\x96"
          "ffnung 5%%d",
          "Length: 5.0000", "Y=5.0000  Z=7.0000", "Shape: BOX", "  POLYLINE", "Y=1.0000  Z=2.0000"})
        EXPECT_NE(list.find(kept), list.npos) << kept << list;
}

TEST_F(Exchange, FilesThatDontSayAreAsMetricAsTheirUnitOrTheUser)
{
    // Unit of the file, habit of the user, and whether the drawing is metric then. Meters and
    // inches decide against the habit; without a unit the habit decides.
    for (const auto& [unit, usual, expected] : {std::tuple(6, 0, 1), {1, 1, 0}, {0, 1, 1}, {0, 0, 0}}) {
        std::ofstream(pathOf("plan.dxf")) << "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n"
                                          << unit << "\n0\nENDSEC\n0\nEOF\n";
        type("MEASUREINIT " + std::to_string(usual) + "\nOPEN\n" + pathOf("plan.dxf") + "\n");
        EXPECT_EQ(variable<int>(L"MEASUREMENT"), expected) << unit;
        EXPECT_EQ(variable<double>(L"DIMTXT"), expected ? 2.5 : 0.18) << unit;
        EXPECT_EQ(variable<int>(L"PSTYLEMODE"), 1) << "older programs plot by color";
        said();
        // Lists the scales for views and leaves the command by Escape. A scale of 1'-0" has its
        // place in a drawing in inches and not in a metric one.
        type("-LAYOUT SET Layout1\nVPEDIT ALL\n\nS ?\n\x1b");
        EXPECT_EQ(hasSaid("1'-0\""), expected == 0) << "scales of feet and inches for unit " << unit;
        close();
    }
    // The habit belongs to the user and not to a drawing, and later tests expect 0.
    type("MEASUREINIT 0\n");
}

// What the file tells goes before what was typed, and what it doesn't tell stays. LTSCALE becomes
// 3, while the unit and the measurement are those of the drawing.
TEST_F(Exchange, NewDrawingsKeepTheSettingsThatAFileDoesntTell)
{
    std::ofstream(pathOf("survey.dxf"))
        << "0\nSECTION\n2\nHEADER\n9\n$LTSCALE\n40\n3\n0\nENDSEC\n0\nSECTION\n"
           "2\nENTITIES\n0\nPOINT\n10\n4\n20\n5\n0\nENDSEC\n0\nEOF\n";
    newDrawing();
    type("INSUNITS 6\nMEASUREMENT 1\nLTSCALE 2\nDXFIN\n" + pathOf("survey.dxf") + "\n");
    EXPECT_EQ(variable<int>(L"INSUNITS"), 6);
    EXPECT_EQ(variable<int>(L"MEASUREMENT"), 1);
    EXPECT_EQ(variable<double>(L"LTSCALE"), 3);
    EXPECT_TRUE(hasSaid("tells no unit, and isn't scaled")) << said();
    newDrawing();
    type("DXFIN\n" + pathOf("survey.dxf") + "\n");
    // In a drawing whose unit nobody has set, the usual one would be a mere claim about the file,
    // so it becomes 0 and the user hears of it.
    EXPECT_EQ(variable<int>(L"INSUNITS"), 0) << "nobody knows";
    EXPECT_TRUE(hasSaid("has none now"));
    type("INSUNITS 6\nLINE 0,0 9,0 \nDXFOUT\n" + pathOf("meters.dxf") + "\n16\n");
    newDrawing();
    type("INSUNITS 4\nDXFIN\n" + pathOf("meters.dxf") + "\n");
    // Here both have a unit. That of the file wins over the 4 typed before, as the numbers come
    // from there.
    EXPECT_TRUE(hasSaid("counts in meters now, as the file does"));
}

TEST_F(Exchange, FilesWithoutALastLineAreReadIfNothingElseIsMissing)
{
    const std::string tables = "0\nSECTION\n2\nTABLES\n0\nENDSEC\n";
    // The D in .4D+01 is an exponent as Fortran writes it, so the line ends at x = 4.
    const std::string line = tables + "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n.4D+01\n21\n3\n";
    // padded is made from this text while it still has its line feeds; just after that they become
    // carriage returns. The other way round the pattern would find nothing.
    std::string macintosh = line + "0\nENDSEC\n0\nEOF\n";
    std::string padded = std::regex_replace(macintosh, std::regex("\n"), "   \r\r\n");
    std::ranges::replace(macintosh, '\n', '\r');
    const struct {
        std::string file;
        std::size_t lines;
    } cases[] = {{line + "0\nENDSEC\n", 1}, {macintosh, 1}, {padded, 1}, {line, 0}, {tables, 0}};
    for (const auto& each : cases) {
        std::ofstream(pathOf("plan.dxf")) << each.file;
        newDrawing();
        type("DXFIN\n" + pathOf("plan.dxf") + "\n");
        EXPECT_EQ(linesOf(database()).size(), each.lines) << each.file;
        EXPECT_EQ(hasSaid("damaged at line"), !each.lines) << each.file;
    }
    std::ofstream(pathOf("plan.dxf")) << line << "0\nLINE\n10\n5\n2"; // the disk ended there
    type("RECOVER\n" + pathOf("plan.dxf") + "\n");
    // The second line breaks off within a group code. RECOVER keeps what is complete, which is the
    // first line.
    EXPECT_EQ(linesOf(database()).size(), 1) << said();
}

// As programs of that time read them: behind the head, the number of a group is one byte.
TEST_F(Exchange, BinaryFilesOfRelease12HaveShortCodes)
{
    type("LINE 1,2 3,4 \n");
    const auto drawn = linesOf(database());
    type("DXFOUT\n" + pathOf("old.dxf") + "\nVersion\nR12\nBinary\n");
    std::ostringstream written;
    written << std::ifstream(pathOf("old.dxf")).rdbuf();
    // The head takes 22 bytes. Then come the code 0 in one byte, SECTION with its closing zero,
    // and the code 2 in one byte, together 10; later releases take two bytes for a code.
    EXPECT_EQ(written.str().substr(22, 10), std::string("\0SECTION\0\2", 10));
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") + "\n");
    EXPECT_EQ(linesOf(database()), drawn);
}

// Programs walk through the drawing in the order in which it was drawn, as the screen shows it.
TEST_F(Exchange, Release12KeepsTheOrderOfModelAndSheet)
{
    type("LINE 0,0 5,5 \nCIRCLE 0,0 1\n-LAYOUT S Layout1\nTEXT 10,10 5 0 Title\n\nMODEL\nDXFOUT\n" +
         pathOf("old.dxf") + "\nV R12\n16\nOPEN\n" + pathOf("old.dxf") + "\n");
    // cons puts each kind in front, so the list reads backwards: the line was first, then the
    // circle, the view of the sheet and its title.
    type("(setq e (entnext) all nil)\n"
         "(while e (setq all (cons (cdr (assoc 0 (entget e))) all) e (entnext e)))\n!all\n");
    EXPECT_TRUE(hasSaid(R"(("TEXT" "VIEWPORT" "CIRCLE" "LINE"))")) << said();
}

TEST_F(Exchange, OldFilesHaveTheSignsThatTheyKnow)
{
    type("(entmake '((0 . \"MTEXT\") (10 0 0 0) (40 . 1) (1 . \"bore %%c12\")))\n"
         "TEXT 0,5 1 0 flat \\U+2265 5\n\nDXFOUT\n" +
         pathOf("signs.dxf") + "\nV R12 16\n");
    std::ostringstream written;
    written << std::ifstream(pathOf("signs.dxf")).rdbuf();
    // The sign for a diameter goes out as the code %%c, which release 12 draws itself.
    EXPECT_NE(written.str().find("bore %%c12"), std::string::npos);
}

// Saws and cutters read no normals.
TEST_F(Exchange, OldFilesHaveWhatLiesOnItsBackFromAbove)
{
    // Turned by 180 degrees about Y, the system looks down, and so do the normals of what is drawn
    // in it. Such objects have to be rewritten as seen from above. The text "oak" hangs on the
    // circle to show that its data come along.
    type("UCS Y 180\nPLINE 0,0 9,0 A 9,4 L 0,4 C\nCIRCLE 5,2 1\n(regapp \"SAW\")\n"
         "(entmod (append (entget (entlast)) '((-3 (\"SAW\" (1000 . \"oak\"))))))\nARC C 3,2 4,2 3,3\nUCS "
         "W\nDXFOUT\n" +
         pathOf("flat.dxf") + "\nV R12 16\nLIST ALL\n\n");
    // Leaves out handles and the ends of arcs, which have to differ: seen from the other side, an
    // arc runs the other way.
    const auto shapes = [&] { // an arc goes the other way
        const std::string list = said();
        return std::regex_replace(list.substr(list.find("LWPOLYLINE")),
                                  std::regex(" *(Handle|Start angle|End angle|From|To): .*\\n"), "");
    };
    const std::string drawn = shapes();
    std::ostringstream written;
    written << std::ifstream(pathOf("flat.dxf")).rdbuf();
    EXPECT_EQ(written.str().find("\n230\n"), std::string::npos);
    // The arc from 0 to 90 degrees is mirrored to 180 and 90, and as arcs run counterclockwise it
    // is written from 90 to 180.
    EXPECT_NE(written.str().find("\n 50\n90.0\n 51\n180.0\n"), std::string::npos);
    EXPECT_NE(written.str().find("\noak\n"), std::string::npos);
    newDrawing();
    type("DXFIN\n" + pathOf("flat.dxf") + "\nLIST ALL\n\n");
    EXPECT_EQ(shapes(), drawn);
}

// Widths, thickness, fitted curves, blocks, arrays of blocks and leaning texts are drawn in a
// system that looks down. Release 12 has to get them without normals, and they have to look the
// same afterwards.
TEST_F(Exchange, OldFilesHaveMoreThanOutlinesFromAbove)
{
    // How far all reach and their edges, as whoever reads normals sees them.
    const auto seen = [this] {
        // A multiset doesn't mind the order of the objects but counts equal ones. Lengths are
        // rounded to thousandths, so tiny differences from the text of the file play no part.
        std::multiset<std::string> all;
        const auto add = [&](const ZrGePoint3d& from, const ZrGePoint3d& to) {
            std::ostringstream line;
            for (const double each : {from.x, from.y, from.z, to.x, to.y, to.z})
                line << std::lround(1000 * each) << ' ';
            all.insert(line.str());
        };
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
            ZrDbExtents box;
            std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
            std::ignore = ZrDbEntity::cast(walk.currentStub()->slowObject())->getGeomExtents(box);
            std::ignore = walk.impEntity()->getEdges(edges);
            add(box.minPoint(), box.maxPoint());
            // The box of an edge is the same whichever way the edge runs.
            for (const auto& edge : edges)
                add(edge->orthoBoundBlock().minPoint(), edge->orthoBoundBlock().maxPoint());
        }
        return all;
    };
    const std::string outline = "PLINE 1,0 W 0.2 0.4 9,0 A 9,4 L 2,5 \nZOOM E\n";
    for (const std::string& drawn :
         {"ELEV 2 3\n" + outline + "CIRCLE 3,4 1\nARC 3,2 5,4 4,6\nSOLID 1,0 5,0 2,3 4,4 \nELEV 0 0\n",
          outline + "PEDIT L F \n", outline + "PEDIT L S \n",
          outline + "-BLOCK B\n1,1 L \n-INSERT B\n7,5,1 2 1 30\nMINSERT B\n7,5 1 1 30 2 3 11 12\n",
          std::string(
              "-STYLE\nLEAN\ntxt\n0\n0.8\n20\nN\nN\nN\nTEXT 3,4 1 20 Left\n\nTEXT J R 9,1 1 10 Right\n\n"
              "TEXT J F 1,6 5,7 1 Fit\n\nATTDEF\n\nTAG\nTag\nword\n5,5\n1\n0\n"
              "ZOOM E\n-BLOCK\nS\n5,5\nL\n\n-INSERT\nS\n7,5\n2\n1\n30\nword\n")}) {
        newDrawing();
        type("UCS Y 180\n" + drawn + "UCS W\nDXFOUT\n" + pathOf("flat.dxf") + "\nV R12 16\n");
        const auto before = seen();
        // Two empty results would be equal, too.
        EXPECT_GE(before.size(), 4U) << drawn << said();
        std::ostringstream written;
        written << std::ifstream(pathOf("flat.dxf")).rdbuf();
        EXPECT_EQ(written.str().find("\n230\n"), std::string::npos) << drawn;
        newDrawing();
        type("DXFIN\n" + pathOf("flat.dxf") + "\n");
        EXPECT_EQ(seen(), before) << drawn;
        // Without this a write that failed in the next round would leave the old file to be read.
        std::filesystem::remove(pathOf("flat.dxf"));
    }
}

// Also by a name that had to change: whoever reads the file looks for it in the table of programs.
TEST_F(Exchange, OldFilesKeepTheDataOfProgramsAtEachForm)
{
    for (const char* const drawn : {"LINE 0,0 9,0 \n", "PLINE 0,0 9,0 9,4 C\n", "SPLINE 0,0 9,0 9,4 \n",
                                    "(entmake '((0 . \"MTEXT\") (10 0 0 0) (40 . 1) (1 . \"oak\")))\n"}) {
        newDrawing();
        // "My saw.2" has a blank and a dot, which names of release 12 can't have. It comes back as
        // MY_SAW_2, while "Saw" stays as it is.
        type("(foreach name '(\"Saw\" \"My saw.2\") (regapp name))\n" + std::string(drawn) +
             "(entmod (append (entget (entlast)) '((-3 (\"Saw\" (1000 . \"oak\")) (\"My saw.2\" (1070 . "
             "7))))))\nDXFOUT\n" +
             pathOf("data.dxf") + "\nV R12 16\nERASE ALL \nDXFIN\n" + pathOf("data.dxf") + "\n");
        std::filesystem::remove(pathOf("data.dxf"));
        said();
        // The pattern * asks for the data of every program; without it entget leaves them out.
        type("(cdr (assoc -3 (entget (entlast) '(\"*\"))))\n");
        EXPECT_TRUE(hasSaid(R"((("Saw" (1000 . "oak")) ("MY_SAW_2" (1070 . 7))))")) << drawn << said();
    }
}

// Release 12 has no splines, so the part holds a POLYLINE there, and the SPLINE itself where no
// release is named. The star stands for the whole drawing.
TEST_F(Exchange, PartsAreWrittenInTheReleaseThatIsNamed)
{
    type("SPLINE 0,0 300,200 600,-100 900,0 \n");
    for (const auto& [answers, kind] : {std::pair("V R12 16", "POLYLINE"), {"16", "SPLINE"}}) {
        const std::string file = pathOf((std::string(kind) + ".dxf").c_str());
        type("-WBLOCK\n" + file + "\n" + answers + "\n*\n");
        std::ostringstream written;
        written << std::ifstream(file).rdbuf();
        EXPECT_NE(written.str().find("\n" + std::string(kind)), std::string::npos) << answers;
    }
}

TEST_F(Exchange, PartsInAnotherUnitDontComeInUnnoticed)
{
    // Unit of the drawing, then of the file. With INSUNITSDEFSOURCE at 1 a file that tells none
    // counts as one in inches, so in millimeters both cases call for the factor 25.4, and in
    // inches there is nothing to tell.
    for (const auto& [unit, ofFile] : {std::pair(1, 1), {4, 0}, {4, 1}}) { // 0: release 12 tells none
        std::ofstream(pathOf("part.dxf"))
            << "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n"
            << ofFile
            << "\n0\nENDSEC\n0\nSECTION\n"
               "2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n4\n21\n3\n0\nENDSEC\n0\nEOF\n";
        type("LINE 0,0 1,1 \nINSUNITS " + std::to_string(unit) + "\nINSUNITSDEFSOURCE 1\nDXFIN\n" +
             pathOf("part.dxf") + "\n");
        EXPECT_EQ(hasSaid("SCALE by 25.4"), unit == 4) << ofFile << said();
    }
    // What came in is the previous selection, so the advice can be followed at once. The line from
    // 0,0 to 4,3 is 5 long, and 5 * 25.4 = 127.
    type("SCALE Previous  0,0 25.4\nLIST Previous \n"); // without what lay there before
    const std::string list = said();
    EXPECT_NE(list.find("1 found"), list.npos);
    EXPECT_NE(list.find("Length: 127.0000"), list.npos) << list;
}

// Release 12 has no unit of its own for them, and 14 another one. Their pictures tell what they did until
// they change.
TEST_F(Exchange, DimensionsOfOldReleasesCountAsTheyDid)
{
    // Writes a file with a dimension over 66.5 whose block *D1 holds the text that others had
    // shown. unit goes into the header as it is, so a case can add further variables behind its
    // number.
    const auto write = [&](const std::string& unit, const std::string& shown) {
        std::ofstream(pathOf("theirs.dxf"))
            << "0\nSECTION\n2\nHEADER\n9\n$LUNITS\n70\n"
            << unit << "\n9\n$LUPREC\n70\n1\n0\nENDSEC\n"
            << "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n8\n0\n2\n*D1\n70\n1\n10\n0\n20\n0\n"
            << "0\nTEXT\n8\n0\n10\n20\n20\n22\n40\n4\n1\n"
            << shown << "\n0\nENDBLK\n8\n0\n0\nENDSEC\n"
            << "0\nSECTION\n2\nENTITIES\n0\nDIMENSION\n8\n0\n2\n*D1\n10\n0\n20\n20\n11\n33\n21\n20\n"
            << "70\n1\n13\n0\n23\n0\n14\n66.5\n24\n0\n0\nENDSEC\n0\nEOF\n";
    };
    const std::string theirs = "DXFIN\n" + pathOf("theirs.dxf") + "\n",
                      ours = "DXFOUT\n" + pathOf("ours.dxf") + "\nV R12 16\nERASE ALL \nDXFIN\n" +
                             pathOf("ours.dxf") + "\n",
                      drawn =
                          "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 9 0) (13 0 0 0) (14 66.5 0 0)))\n",
                      larger = "STRETCH C 15,-5 70,25  0,0 12,0\n";
    constexpr const char *inFeet = "5'-6 1/2\"", *decimal = "2", *architectural = "4";
    const struct {
        const char *unit, *shown;
        std::string typed;
        const char* told;
    } cases[] = {
        {architectural, inFeet, theirs + larger, "6'-6 1/2\""},
        {architectural, inFeet, "LUNITS 4\n" + drawn + ours + larger, "78.5000"}, // as they were wanted
        {"2\n9\n$DIMUNIT\n70\n6", inFeet, theirs + larger, "6'-6 1/2\""},         // release 14
        {decimal, "66.5", theirs + larger, "78.5"},
    };
    for (const auto& [unit, shown, typed, told] : cases) {
        newDrawing();
        write(unit, shown);
        type(typed);
        // The dimension is the last object of the model in each case, whether it was read or
        // drawn.
        const ZrDbObjectPointer<ZrDbDimension> dimension(zr::entitiesOf(database()->modelSpaceId()).last());
        EXPECT_EQ(dimension ? zr::toUtf8(dimension->shownText()) : "none", told) << typed;
    }
}

// The long line has been erased, so the corner is that of the short one. A size that just grows
// would still say 900.
TEST_F(Exchange, TellsHowLargeTheDrawingIsNow)
{
    type("LINE 0,0 10,5 \nLINE 0,0 900,900 \nERASE L \nDXFOUT\n" + pathOf("now.dxf") + "\nV R12 16\n");
    std::ifstream file(pathOf("now.dxf"));
    const std::string text(std::istreambuf_iterator<char>(file), {});
    EXPECT_NE(text.find("$EXTMAX\n 10\n10.0\n 20\n5.0\n"), text.npos);
}

// Only a thickness would need a direction.
TEST_F(Exchange, LinesOfOldReleasesLieInTheWorld)
{
    // In a system turned about X the point 10,5 is 10,0,5 in the world. The line has to show this
    // height of 5 in group 31 and no direction in 210.
    type("UCS X 90\nLINE 0,0 10,5 \nDXFOUT\n" + pathOf("old.dxf") + "\nV R12 16\n");
    std::ifstream file(pathOf("old.dxf"));
    const std::string text(std::istreambuf_iterator<char>(file), {});
    EXPECT_NE(text.find(" 31\n5.0\n"), text.npos);
    EXPECT_EQ(text.find("\n210\n"), text.npos);
}

// Coordinates of surveys are in the millions, so the view in the file may show empty ground. The
// line is 100 by 60, and a height between 60 and 120 shows it well.
TEST_F(Exchange, SurveysAreSeenAtOnce)
{
    // A view with a height of 113 around 80,106, far from the survey. The empty text in the loop
    // stands for a file that has no view at all.
    const std::string elsewhere =
        "0\nSECTION\n2\nTABLES\n0\nTABLE\n2\nVPORT\n70\n1\n0\nVPORT\n2\n*Active\n70\n0\n10\n0\n20\n0\n"
        "11\n1\n21\n1\n12\n80\n22\n106\n40\n113\n41\n1\n0\nENDTAB\n0\nENDSEC\n";
    for (const std::string& view : {elsewhere, std::string()})
        for (const char* const command : {"OPEN\n", "DXFIN\n"}) {
            std::ofstream(pathOf("survey.dxf"))
                << view << "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n4512300\n20\n5398700\n11\n"
                << "4512400\n21\n5398760\n0\nENDSEC\n0\nEOF\n";
            newDrawing();
            type(command + pathOf("survey.dxf") + "\n");
            const double height = variable<double>(L"VIEWSIZE");
            EXPECT_TRUE(height > 60 && height < 120) << command << height;
            EXPECT_EQ(linesOf(database()).size(), 1u);
        }
    std::ofstream(pathOf("part.dxf")) << elsewhere << "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n"
                                      << "11\n140\n21\n60\n0\nENDSEC\n0\nEOF\n";
    type("OPEN\n" + pathOf("part.dxf") + "\n"); // a corner of it lies in that view
    // The end at 140,60 lies beyond the right edge of that view, so a part in sight isn't enough:
    // the whole line has to be shown.
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 110);
    std::ofstream(pathOf("dot.dxf")) << elsewhere << "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n80\n20\n106\n"
                                     << "11\n80.5\n21\n106.5\n0\nENDSEC\n0\nEOF\n";
    // The line lies in the middle of the view, but half a unit in 113 would be a mere dot.
    type("OPEN\n" + pathOf("dot.dxf") + "\n");
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 1);
    newDrawing();
    type("LINE 0,0 5,5 \nDXFIN\n" + pathOf("survey.dxf") + "\n"); // beside something else, too
    // This point is the middle of the line that came in. It can be picked there just if the view
    // has gone along; the line drawn first is left.
    type("ERASE 4512350,5398730 \n");                             // what is seen can be clicked
    EXPECT_EQ(linesOf(database()).size(), 1u);
}

TEST_F(Exchange, OldFilesHoldWhatClippedBlocksShow)
{
    // Length of all edges, and how many objects have some.
    const auto shownBy = [this](const std::string& clip) {
        // Release 12 can't clip, so each part has to be cut when it is written. The result is how
        // many objects have edges and how long these are together, rounded, such as "4: 26".
        std::filesystem::remove(pathOf("clipped.dxf"));
        type("ERASE all \n-INSERT Half\n0,0 1 1 0\nXCLIP all\n\nN " + clip + " 0,-2 5,9\nDXFOUT\n" +
             pathOf("clipped.dxf") + "\nV R12\n16\nERASE all \nDXFIN\n" + pathOf("clipped.dxf") + "\n");
        double length = 0;
        int count = 0;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
            std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
            if (walk.impEntity()->getEdges(edges) == Zorv::eOk && !edges.empty())
                ++count;
            for (const auto& edge : edges)
                length += edge->length();
        }
        return std::to_string(count) + ": " + std::to_string(std::lround(length));
    };
    // A line, a rectangle that begins inside, a circle, and a filled area.
    type("LINE 0,5 10,5 \nPLINE 1,1 9,1 9,3 1,3 _c\nCIRCLE 5,7 1\nSOLID 2,0 8,0 2,-1 8,-1 \n"
         "-BLOCK Half\n0,0 all\n\n");
    // Cut at x = 5, the line keeps 5, the rectangle 4 + 2 + 4, the circle half its length of 2 *
    // pi, and the area 3 + 1 + 3 + 1. That makes 26.14.
    EXPECT_EQ(shownBy("R"), "4: 26") << said();   // 5 + 10 + pi + 8
    EXPECT_EQ(shownBy("I R"), "4: 26") << said(); // the other halves
}

TEST_F(Exchange, OldFilesHaveTextsOfClippedBlocksWholeOrNotAtAll)
{
    type("TEXT 0,0 6 0\nNo. 12345\n\n-BLOCK K\n0,0 L\n\n");
    // Scale in x, corners of the clip, and whether the text is to be there. A text can't be cut,
    // so it is written whole if enough of it shows, as with 30, and left out if too little does,
    // as with 15.
    for (const auto& [side, clip, isThere] : {std::tuple("1", "-5,-5 90,15", true),
                                              {"1", "-5,-5 30,15", true},
                                              {"1", "-5,-5 15,15", false},
                                              {"1", "-5,20 90,30", false},
                                              {"-1", "-90,-5 5,15", true}}) {
        type("ERASE all \n-INSERT K\n0,0 " + std::string(side) + " 1 0\nXCLIP all\n\nN R " + clip +
             "\nDXFOUT\n" + pathOf("texts.dxf") + "\nV R12\n16\n");
        // Moves the file out of the way of the next round, so a write that fails shows as a
        // missing file here.
        std::filesystem::rename(pathOf("texts.dxf"), pathOf("read.dxf"));
        type("ERASE all \nDXFIN\n" + pathOf("read.dxf") + "\n");
        // Group 71 tells a text that is mirrored: the block with the scale -1 has to bring 2, the
        // others 0.
        type("(if (ssget \"_X\" '((0 . \"TEXT\"))) (list 'turned (cdr (assoc 71 (entget (entlast))))))\n");
        EXPECT_TRUE(hasSaid(!isThere ? "nil" : *side == '-' ? "(TURNED 2)" : "(TURNED 0)")) << clip << said();
    }
}

// They had run into what stands beside them.
TEST_F(Exchange, OldFilesKeepTheLinesOfAttributes)
{
    type("ATTDEF\nM\n\nNOTE\n\n\n0,0 2 0\n-BLOCK\nB\n0,0 L\n\n");
    // An attribute has a single line in release 12, so the second line gets a tag of its own. In a
    // clipped block no reference is left that could carry attributes, and the lines become texts
    // without tags.
    for (const auto& [clip, wanted] :
         {std::pair("", "(\"ATTRIB\" \"one\" \"NOTE\") (\"ATTRIB\" \"two\" \"NOTE_2\")"),
          {"XCLIP L\n\nN R -9,-9 99,9\n", "(\"TEXT\" \"one\" nil) (\"TEXT\" \"two\" nil)"}}) {
        type("ERASE all \n-INSERT\nB\n0,0 1 1 0\none\ntwo\n\n" + std::string(clip));
        std::filesystem::remove(pathOf("lines.dxf"));
        // Attributes follow their reference, so the walk starts there. If the last object is no
        // reference, e is nil, and entnext begins with the first object of the drawing.
        type("DXFOUT\n" + pathOf("lines.dxf") + "\nV R12\n16\nERASE all \nDXFIN\n" + pathOf("lines.dxf") +
             "\n(setq e (entlast) e (if (= \"INSERT\" (cdr (assoc 0 (entget e)))) e))\n");
        said();
        type("(mapcar '(lambda (l) (mapcar '(lambda (g) (cdr (assoc g l))) '(0 1 2))) (list (entget (setq e "
             "(entnext e))) (entget (setq e (entnext e)))))\n");
        EXPECT_TRUE(hasSaid("(" + std::string(wanted) + ")")) << said();
    }
}

TEST_F(Exchange, AttributesOfSeveralLinesKeepTheLettersOfStretchedBlocks)
{
    type("ATTDEF\nM\n\nNOTE\n\n\n0,0 2 0\n-BLOCK\nB\n0,0 L\n\n");
    const std::string path = pathOf("stretched.dxf");
    // A block stretched by 2 in x and 1 in y makes letters twice as wide for their height, by 1
    // and 2 half as wide. The factor in group 41 has to say so in each release.
    for (const std::string version : {"R12", "2000", "2018"})
        for (const std::string factors : {"2 1", "1 2"}) {
            type("ERASE all \n-INSERT\nB\n0,0 " + factors + " 0\none\ntwo\n\n");
            std::filesystem::remove(path);
            type("DXFOUT\n" + path + "\nV " + version + "\n16\nERASE all \nDXFIN\n" + path + "\n");
            said();
            type("(list 'wide (cdr (assoc 41 (entget (entnext (ssname (ssget \"_X\" '((0 . \"INSERT\"))) "
                 "0))))))\n");
            EXPECT_TRUE(hasSaid(factors == "2 1" ? "(WIDE 2.0)" : "(WIDE 0.5)")) << version << said();
        }
}

// Widths in hundredths. Stretched by 2 in x, a horizontal piece keeps its width of 3 and a
// vertical one gets 6. The ring from 8 to 10 is 1 wide, so 1 above and below, and 2 at the sides.
TEST_F(Exchange, OldFilesHaveWideLinesOfStretchedAndClippedBlocksAsWideAsSeen)
{
    for (const auto& [drawn, clip, narrowest, widest] :
         {std::tuple("PLINE 0,0 W 3 3 30,20 \n", "-9,-9 99,99", 342, 342), // 3 x 2 / length of (1.66, 0.55)
          {"PLINE 0,0 W 3 3 30,20 \n", "9,-9 99,99", 342, 342},
          {"PLINE 0,0 W 3 3 30,0 30,20 \n", "9,-9 99,9", 300, 600},
          {"DONUT 8 10 0,0 \n", "-99,-99 99,99", 100, 200},
          {"DONUT 8 10 0,0 \n", "0,-99 99,99", 100, 200}}) {
        newDrawing();
        std::filesystem::remove(pathOf("wide.dxf"));
        type(drawn + std::string("-BLOCK K\n0,0 L\n\n-INSERT K\n0,0 2 1 0\nXCLIP all\n\nN R ") + clip +
             "\nDXFOUT\n" + pathOf("wide.dxf") + "\nV R12\n16\n");
        newDrawing();
        type("DXFIN\n" + pathOf("wide.dxf") + "\n");
        said();
        // Gathers the widths in groups 40 and 43 and gives the smallest and the largest in
        // hundredths, rounded.
        type(
            "(progn (setq w nil) (foreach g (entget (entlast)) (if (member (car g) '(40 43)) (setq w (cons "
            "(cdr g) w)))) (list 'widths (fix (+ 0.5 (* 100 (apply 'min w)))) (fix (+ 0.5 (* 100 (apply 'max "
            "w))))))\n");
        const std::string widths = said();
        EXPECT_NE(widths.find("(WIDTHS " + std::to_string(narrowest) + " " + std::to_string(widest) + ")"),
                  widths.npos)
            << drawn << clip << widths;
    }
}

TEST_F(Exchange, OldFilesHoldTheSheetThatIsSeen)
{
    // Release 12 has one sheet, and here there are two. The line lies on the second, which is the
    // one in sight, so this one has to be in the file.
    type("-LAYOUT _New Second\n-LAYOUT _Set Second\nLINE 1,2 3,4 \nCIRCLE 6,4 2\nMVIEW O L\n");
    type("DXFOUT\n" + pathOf("old.dxf") + "\nV R12\n16\n");
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") + "\nTILEMODE 0\nLIST ALL\n\n");
    EXPECT_TRUE(hasSaid("From: X=1.0000  Y=2.0000"));
}

TEST_F(Exchange, OldFilesKeepWhatLiesOverWhat)
{
    // Each name is followed by a blank, so the ends of two lists can be compared without cutting a
    // name in half.
    const auto kinds = [this] { // the lowest first
        std::string found;
        for (ZrDbStub* const each : entitiesInDrawOrder(database()->modelSpaceId()))
            found += zr::toUtf8(ZrDbObjectId(each).objectClass()->name()) + ' ';
        return found;
    };
    type("LINE 0,0 1,0 \nCIRCLE 4,4 3\n-HATCH\nP\nANSI31\n1\n0\n4,4\n\nDXFOUT\n" + pathOf("old.dxf") +
         "\nV R12\n16\n");
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") + "\n");
    const std::string before = kinds();
    // Release 12 has no order besides that of the objects in the file, so the lines of the hatch
    // must be written ahead of the circle.
    EXPECT_TRUE(before.ends_with("ZrDbLine ZrDbCircle ")) << "lines of the hatch lie below its border";
    type("CIRCLE 24,4 3\n-HATCH\nP\nANSI31\n1\n0\n24,4\n\n");
    // The new hatch goes right below its own circle, and what was read keeps its places.
    EXPECT_EQ(kinds(), before + "ZrDbHatch ZrDbCircle ") << "also when something else gets its place";
}

TEST_F(Exchange, ColorsAndHiddenViewsReachOldPrograms)
{
    type(
        "HPBACKGROUNDCOLOR 3\nPLINE 1,1 7,1 7,5 C\n-HATCH\nP\nANSI31\n2\n0\n6,2\n\nHPBACKGROUNDCOLOR None\n");
    // The leader gets its color from DIMCLRD, which its own groups don't name. As plain lines in
    // the old file it has to carry color 1 itself.
    type("DIMCLRD 1\n(entmake '((0 . \"LEADER\") (100 . \"ZrDbEntity\") (100 . \"ZrDbLeader\") (71 . 1) "
         "(76 . 2) (10 16 4 0) (10 15 6 0)))\n");
    type("-LAYOUT S Layout1\nERASE ALL \nMVIEW 10,10 100,100\nZOOM E\nMVIEW OFF L \nY\nMODEL\n");
    type("DXFOUT\n" + pathOf("old.dxf") + "\nV R12\n16\n");
    newDrawing();
    type("OPEN\n" + pathOf("old.dxf") +
         "\n(defun has (type code) (if (ssget \"_X\" (list (cons 0 type) code)) 1))\n");
    said();
    type("(+ (has \"SOLID\" '(62 . 3)) (has \"*LINE\" '(62 . 1)) (has \"VIEWPORT\" '(68 . 0)))\n");
    EXPECT_TRUE(hasSaid("\n3\n"));
}

TEST_F(Exchange, WhiteAreasStayWhiteOnPaperInOldFiles)
{
    type("SOLID 0,0 1,0 0,1 1,1 \nCHPROP L \nC T 255,255,255 \nDXFOUT\n" + pathOf("old.dxf") +
         "\nV R12\n16\n");
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") + "\n(cdr (assoc 62 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("\n255")) << "color 7 would turn black there\n" << said();
}

TEST_F(Exchange, PatternsLookInOldFilesAsTheyDid)
{
    // The first hatch is made of dots. The second has a scale of 0.0002, so its lines lie too
    // close to be written one by one, and it has to arrive as a filled area.
    type("CIRCLE 4,4 3\n-HATCH\nP\nDOTS\n5\n0\n4,4\n\nCIRCLE 24,4 3\n-HATCH\nP\nANSI31\n0.0002\n0\n24,4\n\n");
    type("DXFOUT\n" + pathOf("old.dxf") + "\nV R12\n16\n");
    EXPECT_FALSE(hasSaid("Left out")) << "lines beside each other fill the area";
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") + "\n(ssget \"_X\" '((0 . \"POINT\")))\n");
    EXPECT_TRUE(hasSaid("nil")) << "PDMODE would make large signs of its dots";
}

// Who saves in somebody's old file takes all for whole until it is opened again.
TEST_F(Exchange, OldFilesCountWhatIsSimplerThere)
{
    // A text of one line says the same as a TEXT, so nothing is lost and nothing is told.
    type("LINE 0,0 9,0 \n(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") "
         "(10 0 3 0) (40 . 0.3) (41 . 20) (71 . 1) (1 . \"one line\")))\nDXFOUT\n" +
         pathOf("old.dxf") + "\nV R12\n16\n");
    EXPECT_FALSE(hasSaid("simpler in that file"));
    // The hatch becomes lines and the ellipse a polyline, which makes two. Circles and lines exist
    // in release 12 and don't count.
    type("CIRCLE 4,4 3\n-HATCH\nP\nANSI31\n1\n0\n4,4\n\nELLIPSE 0,0 9,0 2\nDXFOUT\n" + pathOf("next.dxf") +
         "\nV R12\n16\n");
    EXPECT_TRUE(hasSaid("simpler in that file, as its release or other programs lack their kind: 2."));
}

TEST_F(Exchange, OldFilesShowNothingThatIsInvisible)
{
    // Group 60 with 1 makes the line invisible. Within the block nothing would show that, so it
    // must be left out, or exploding would bring it to light.
    type("CIRCLE 0,0 5\n(entmake '((0 . \"LINE\") (60 . 1) (10 0 0 0) (11 9 9 0)))\n-BLOCK\nDOOR\n0,0 ALL \n"
         "-INSERT\nDOOR\n0,0 1 1 0\nDXFOUT\n" +
         pathOf("old.dxf") + "\nV R12\n16\n");
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") + "\nEXPLODE ALL \n");
    EXPECT_TRUE(linesOf(database()).empty());
}

// They have one length for the dashes of all objects, and know no scale for which the user draws.
TEST_F(Exchange, DashesAreInOldFilesAsLongAsTheyWere)
{
    // The three lines differ in what decides over their dashes: the scale of the view, 1:10, a
    // scale of their own, 0.5, and the sheet, where the view's scale has no say.
    type("CANNOSCALE 1:10\n-LAYER\nN\nBEAMS\nL\nDASHED\nBEAMS\nS\nBEAMS\n\nELLIPSE 50,50 90,50 9\nLINE 0,0 "
         "99,0 \nLINE 0,1 99,1 \n"
         "CHPROP L \nLTS 0.5 \n-LAYOUT Set Layout1\nLINE 0,0 9,0 \nDXFOUT\n" +
         pathOf("old.dxf") + "\nV R12\n16\n");
    newDrawing();
    type("OPEN\n" + pathOf("old.dxf") + "\nCANNOSCALE 1:2\n");
    said();
    // Takes the linetype of the line or else that of its layer, and multiplies its first dash by
    // LTSCALE. A dash of 0.5 is 50 hundredths on the sheet, 500 in the model at 1:10, and 250 with
    // the factor 0.5.
    type("(foreach e (mapcar 'cadr (ssnamex (ssget \"_X\" '((0 . \"LINE\")))))"
         " (setq e (entget e) e (cond ((assoc 6 e)) ((assoc 6 (tblsearch \"LAYER\" (cdr (assoc 8 e)))))))"
         " (princ (fix (* 100 (getvar \"LTSCALE\") (cdr (assoc 49 (tblsearch \"LTYPE\" (cdr e)))))))"
         " (princ \" \"))\n");
    const std::string lengths = said();
    EXPECT_NE(lengths.find("50 500 250"), lengths.npos) << "on the sheet, as all, of its own: " << lengths;
    type("(cdr (assoc 70 (entget (ssname (ssget \"_X\" '((0 . \"LWPOLYLINE\"))) 0))))\n");
    // 129 is 1 for closed and 128 for dashes that run on across the corners.
    EXPECT_TRUE(hasSaid("\n129")) << "dashes run on over the chords of curves";
    EXPECT_EQ(variable<int>(L"MSLTSCALE"), 0) << "another scale would make them longer once more";
    EXPECT_EQ(variable<int>(L"PSLTSCALE"), 0) << "views of the sheet would make them shorter";
}

TEST_F(Exchange, DimensionsShowInOldFilesWhatTheyDid)
{
    // The points 1,3 and 6,4 are sqrt(26) = 5.099 apart, which is 5.1 with one decimal.
    type("DIMDEC 1\n(entmake '((0 . \"DIMENSION\") (70 . 1) (10 1 4.3 0) (13 1 3 0) (14 6 4 0)))\nMOVE L  "
         "0,0 0,2\nDXFOUT\n" +
         pathOf("old.dxf") + "\nV R12\n16\n");
    newDrawing();
    type("DXFIN\n" + pathOf("old.dxf") +
         "\nEXPLODE L \n(cdr (assoc 1 (entget (ssname (ssget \"_X\" '((0 . "
         "\"TEXT\"))) 0))))\n");
    EXPECT_TRUE(hasSaid("\"5.1\"")) << said();
    // The text lies between 4 and 5 before the move by 2, so 6 is right; a second move would give
    // 8.
    type("(strcat \"y\" (itoa (fix (caddr (assoc 10 (entget (ssname (ssget \"_X\" '((0 . \"TEXT\"))) "
         "0)))))))\n");
    EXPECT_TRUE(hasSaid("y6")) << "it had been moved twice: " << said();
}

TEST_F(Exchange, OutlinesStayClosedInOldFiles)
{
    // The spline bulges above a rectangle of 10 by 5, which makes 50 and about 13.5 more. Joined
    // or as a region, the outline has to come back as one closed polyline.
    const std::string open = "SPLINE 0,0 5,2 10,0 \nLINE 10,0 10,-5 0,-5 0,0 \n";
    for (const char* const closed : {"JOIN ALL \n", "REGION ALL \n"}) {
        newDrawing();
        type(open + closed + "DXFOUT\n" + pathOf("old.dxf") + "\nV R12\n16\n");
        newDrawing();
        type("DXFIN\n" + pathOf("old.dxf") + "\nZOOM E\nAREA O L\n");
        EXPECT_TRUE(hasSaid("perimeter")) << closed << "of one that is open the length is told";
        EXPECT_NEAR(variable<double>(L"AREA"), 63.5, 1) << closed;
    }
}

// In drawings in millimeters; where no unit is known, curves stay as near as their size asks for.
TEST_F(Exchange, SmallPartsOfOldFilesHaveNoChordsThatMachinesCantFollow)
{
    int counts[2] = {};
    // Unit 0 is unknown and 4 is millimeters; divided by 4 they give the places 0 and 1 in counts.
    for (const int unit : {0, 4}) {
        const std::string name = pathOf(unit ? "mm.dxf" : "none.dxf");
        newDrawing();
        type("INSUNITS " + std::to_string(unit) + "\nSPLINE 0,0 5,4 10,0 5,-4 C \nDXFOUT\n" + name +
             "\nV R12\n16\n");
        newDrawing();
        type("DXFIN\n" + name + "\nZOOM E\nAREA O L\n");
        EXPECT_NEAR(variable<double>(L"AREA"), 61, 0.01);
        std::ifstream file(name);
        for (std::string line; std::getline(file, line);)
            counts[unit / 4] += line.starts_with("VERTEX");
    }
    // In millimeters the file needs less than 70 percent of the vertices, and the area is still
    // right to 0.01.
    EXPECT_LT(counts[1], 0.7 * counts[0]);
}

TEST_F(Exchange, VerticesOfOldFilesAreAsWideAsTheirPolyline)
{
    // The polyline tells a width of 2 for those vertices that name none, and neither of them does.
    std::ofstream(pathOf("old.dxf"))
        << "0\nSECTION\n2\nENTITIES\n0\nPOLYLINE\n66\n1\n40\n2\n41\n2\n0\nVERTEX\n10\n0\n20\n0\n"
           "0\nVERTEX\n10\n9\n20\n0\n0\nSEQEND\n0\nENDSEC\n0\nEOF\n";
    // With 0 the polyline stays heavy when it is read, so that its vertices are objects that can
    // be asked for group 40.
    type("PLINETYPE 0\n");
    for (int i = 0; i < 2; ++i) { // also when it was written here
        type("DXFIN\n" + pathOf("old.dxf") + "\n(cdr (assoc 40 (entget (entnext (entlast)))))\n");
        EXPECT_TRUE(hasSaid("2.0")) << i;
        type("DXFOUT\n" + pathOf("old.dxf") + "\nV R12\n16\n");
        newDrawing();
    }
    type("PLINETYPE 2\n");
}

TEST_F(Exchange, OldBinaryFilesHaveTheLettersOfTheirCodePage)
{
    for (const char* const release : {"R12", "2000"}) {
        newDrawing();
        type("LINE 0,0 3,4 \nTEXT 0,0 1 0 T#r\n\nDXFOUT\n" + pathOf("old.dxf") + "\nV " + release + "\nB\n");
        std::fstream file(pathOf("old.dxf"), std::ios::binary | std::ios::in | std::ios::out);
        const std::string written(std::istreambuf_iterator<char>(file), {});
        // The # is replaced by the single byte FC, which is ü in the code page 1252. The length
        // stays the same, so the other bytes of the binary file keep their places.
        file.seekp(static_cast<std::streamoff>(written.find("T#r") + 1));
        file.put('\xFC');
        file.close();
        newDrawing();
        type("DXFIN\n" + pathOf("old.dxf") + "\nLIST ALL \n");
        EXPECT_TRUE(hasSaid("Tür")) << release;
        EXPECT_EQ(linesOf(database()).size(), 1) << release;
    }
}

// They had shown the day when the partner saved on each sheet that was plotted here.
TEST_F(Exchange, DatesInTitleBlocksOfOthersAreOfToday)
{
    int count = 0;
    // Writes a file whose text has a field with a date in it and opens it. The answer is whether
    // the text now shows today's date between "On " and the dot.
    const auto open = [&](const std::string& format, const std::string& shown,
                          const std::string& date = "PlotDate", const std::string& header = "") {
        // Owners and handles make a chain: text 40, its dictionary 50, in it the dictionary 51 of
        // fields, there the field 52 of the text, and below it 53 with the date. If a link is
        // wrong, the text counts as plain.
        const std::string dictionary = "\n0\nDICTIONARY\n5\n", owner = "\n330\n",
                          key = "\n100\nXxDictionary\n3\n", field = "\n0\nFIELD\n5\n";
        const std::string file = pathOf(("title" + std::to_string(++count) + ".dxf").c_str());
        std::ofstream(file) << "0\nSECTION\n2\nHEADER\n9\n$XXVER\n1\nXX1024\n9\n$"
                               "HANDSEED\n5\n1000\n"
                            << header
                            << "0\nENDSEC\n0\nSECTION\n2\n"
                               "ENTITIES\n0\nTEXT\n5\n40\n102\n{XX_XDICTIONARY\n360\n50\n102\n}"
                               "\n8\n0\n10\n0\n20\n0\n40\n5\n1\n"
                            << shown << "\n0\nENDSEC\n0\nSECTION\n2\nOBJECTS" << dictionary << "C" << owner
                            << "0\n100\nXxDictionary" << dictionary << "50" << owner << "40" << key
                            << "XX_FIELD\n360\n51" << dictionary << "51" << owner << "50" << key
                            << "TEXT\n360\n52" << field << "52" << owner
                            << "51\n1\n_text\n2\nOn %<\\_FldIdx 0>%.\n90\n1\n360\n53\n93\n0" << field << "53"
                            << owner << "52\n1\nXxVar\n2\n\\XxVar " << date << " \\f \"" << format
                            << "\"\n93\n0\n0\nENDSEC\n0\nEOF\n";
        type("OPEN\n" + file + "\n");
        said();
        type(
            "(= (cdr (assoc 1 (entget (entlast)))) (strcat \"On \" (menucmd \"M=$(edtime,0,D. MONTH YYYY)\") "
            "\".\"))\n");
        return said().find("\nT\n") != std::string::npos;
    };
    // The text that is shown fits the field, so the field may be worked out again.
    EXPECT_TRUE(open("d. MMMM yyyy", "On 5. May 2024."));
    EXPECT_FALSE(open("d. MMMM yyyy", "In 5. May 2024.")) << "somebody has written something else";
    open("d. MMMM yyyy", "On 5. May 2024.", "SaveDate");
    type("(cdr (assoc 1 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("On 5. May 2024.")) << "the file doesn't tell when it was saved";
    // The whole part of the number is the day and the fraction runs from midnight, so .5 is noon
    // of the day that is expected. Counted from noon, as astronomers do, it would be the next day.
    open("d. MMMM yyyy", "On 5. May 2024.", "SaveDate", "9\n$TDUPDATE\n40\n2460325.5\n");
    type("(cdr (assoc 1 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("On 15. January 2024.")) << "not that of the drawing that was open before";
}

TEST_F(Exchange, LettersOfOldFilesAreReadHoweverTheyWereWritten)
{
    // The name of the code page isn't enough. The bytes C3 BC are ü in UTF-8 although the header
    // says otherwise, and 81 is ü in DOS sets, also where the header says "ascii" or nothing. FC
    // without a code page is that of Windows.
    for (const auto& [codePage, text] : {std::pair("ANSI_1252", "T\xFCr"),
                                         {"ANSI_1252", "T\xC3\xBCr"}, // by programs of today
                                         {"ANSI_1252", "T\\U+00FCr"},
                                         {"ANSI_1250", "T\xFCr"},
                                         {"DOS850", "T\x81r"},
                                         {"", "T\x81r"},
                                         {"ascii", "T\x81r"},
                                         {"", "T\xFCr"}}) {
        std::ofstream(pathOf("old.dxf"), std::ios::binary)
            << "0\nSECTION\n2\nHEADER\n9\n$ZORVVER\n1\nAC1009\n9\n"
            << (*codePage ? "$DWGCODEPAGE\n3\n" : "$CLAYER\n8\n0") << codePage
            << "\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nTEXT\n10\n0\n20\n0\n40\n1\n1\n"
            << text << "\n0\nENDSEC\n0\nEOF\n";
        newDrawing();
        type("DXFIN\n" + pathOf("old.dxf") + "\nLIST ALL \n");
        EXPECT_TRUE(hasSaid("T\xC3\xBCr")) << codePage << text;
    }
}

// Whoever reads by the code page of his computer sees no word in that of another language.
TEST_F(Exchange, OldFilesHaveTheCodePageOfTheirWords)
{
    // The code page follows from the letters of the text, and a sign that it lacks goes out as \U+
    // with its number, such as ² in the Cyrillic one. The Korean one has Ø, so a mere blank stands
    // there, which asks for nothing.
    for (const auto& [text, codePage, sign] : {std::tuple("Труба 5 м²", "ANSI_1251", "\\U+00B2"),
                                               {"配管 Ø20", "ANSI_932", "\\U+00D8"},
                                               {"배관 Ø20", "ANSI_949", " "},
                                               {"Tür Ø20 → ≤ 5", "ANSI_1252", "\\U+2192"},
                                               {"Maß λ=0,035", "ANSI_1252", "\\U+03BB"}}) {
        for (const char* const release : {"R12", "2000"}) {
            std::filesystem::remove(pathOf("old.dxf"));
            newDrawing();
            type("TEXT 0,0 1 0 " + std::string(text) + "\n\nDXFOUT\n" + pathOf("old.dxf") + "\nV " + release +
                 "\n16\n");
            std::ifstream file(pathOf("old.dxf"), std::ios::binary);
            const std::string written(std::istreambuf_iterator<char>(file), {});
            EXPECT_NE(written.find(codePage), written.npos) << release << text;
            EXPECT_NE(written.find(sign), written.npos) << release << text;
            newDrawing();
            type("DXFIN\n" + pathOf("old.dxf") + "\nLIST ALL \n");
            // Whatever was written as a code has to come back as the sign itself.
            EXPECT_TRUE(hasSaid(text)) << release;
        }
    }
}

TEST_F(Exchange, AnUnknownCodePageIsTold)
{
    std::ofstream(pathOf("odd.dxf"), std::ios::binary)
        << "0\nSECTION\n2\nHEADER\n9\n$ZORVVER\n1\nAC1009\n9\n$DWGCODEPAGE\n3\nklingon\n0\nENDSEC\n"
           "0\nSECTION\n2\nENTITIES\n0\nTEXT\n10\n0\n20\n0\n40\n1\n1\nT\xfcr\n0\nENDSEC\n0\nEOF\n";
    type("DXFIN\n" + pathOf("odd.dxf") + "\n");
    EXPECT_TRUE(hasSaid("klingon"));
}

TEST_F(Exchange, FilesShowOthersThatTheyReferTo)
{
    type("CIRCLE 2,2 1\nDXFOUT\n" + pathOf("part.dxf") + "\n16\n");
    // The block has flag 4 for a reference to another file, and the path has a backslash, as
    // Windows writes it. It counts from the folder of the file that refers to it.
    std::ofstream(pathOf("whole.dxf"))
        << "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nPart\n70\n4\n1\n.\\part.dxf\n0\nENDBLK\n"
           "0\nENDSEC\n0\nSECTION\n2\nENTITIES\n0\nINSERT\n2\nPart\n10\n5\n20\n0\n"
           "0\nENDSEC\n0\nEOF\n";
    type("OPEN\n" + pathOf("whole.dxf") + "\n");
    ZrDbExtents box;
    const ZrDbStub* const reference = zrdbSpaceOf(database()->modelSpaceId())->first();
    ASSERT_TRUE(reference);
    EXPECT_EQ(ZrDbEntity::cast(reference->object)->getGeomExtents(box), Zorv::eOk);
    // The circle reaches up to 3,3 in its own file and is inserted at 5,0.
    EXPECT_EQ(box.maxPoint(), ZrGePoint3d(8, 3, 0));
}

TEST_F(Exchange, FewDecimalsLeaveScalesAndClosedCurvesAsTheyWere)
{
    type("CIRCLE 0,0 2\n-BLOCK PLAN\n0,0 L\n\n-INSERT PLAN\n8,3 0.0254\n\n\n");
    type("ELLIPSE C 2,2 3.2345678,2.3456789 0.7654321\nAREA O L\n");
    const double area = variable<double>(L"AREA");
    type("HPSCALE .0025\n-HATCH S L\n\n\n");
    type("DXFOUT\n" + pathOf("short.dxf") + "\n2\n");
    newDrawing();
    type("OPEN " + pathOf("short.dxf") + "\nZOOM E\n(setvar \"USERR1\" (car (getvar \"EXTMAX\")))\n");
    // The circle has the radius 2, so the block ends at 8.0508; with a scale of 0.03 it would be
    // 8.06.
    EXPECT_NEAR(variable<double>(L"USERR1"), 8 + 2 * 0.0254, 1e-6);
    type("LIST L\n\n");
    EXPECT_TRUE(hasSaid("Pattern scale: 0.0025"));
    // The hatch is the last object and goes first, so that L then means the ellipse. Rounded ends
    // must not leave its curve open.
    type("ERASE L\n\nAREA O L\n");
    EXPECT_NEAR(variable<double>(L"AREA"), area, 0.02) << "an open one has none";
}
