// MLINE and MLEDIT as a user types them.
#include <filesystem>
#include <fstream>

#include "support/CurveDrafting.h"

#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "hostui/file_types.h"
#include "modules/polylines/MlinesCoreServices.h"
#include "pal/FileSystem.h"
#include "support/temporary_folder.h"

// Types commands as a user does and compares the lines that the multilines fall apart into. In
// typed text a blank counts as Enter, so the one at the end of a command often finishes it.
class Multilines : public CurveDrafting
{
protected:
    void SetUp() override
    {
        CurveDrafting::SetUp();
        // The points and windows of the tests must be in view to pick anything.
        type("ZOOM W -1,-1 20,12\n");
    }
    // Explodes all there is, lists the lines and undoes that, so a test can look several times and
    // go on with the same multilines. No command may be waiting for input, or it would get these
    // words.
    std::string exploded() // and taken back
    {
        type("EXPLODE ALL \n");
        const std::string lines = drawn();
        type("U\n");
        return lines;
    }
};

TEST_F(Multilines, AreDrawnBesideTheirPath)
{
    // The lines of Standard lie 0.5 to each side of the path. At scale 2 that makes 4 + 1 and 4 -
    // 1.
    type("MLINE J Z S 2 1,4 9,4 \n");
    EXPECT_EQ(exploded(), "line 1,5 9,5\nline 1,3 9,3\n");
    EXPECT_EQ(variable<int>(L"CMLJUST"), 1);
    EXPECT_EQ(variable<double>(L"CMLSCALE"), 2);
    EXPECT_EQ(variable<std::string>(L"CMLSTYLE"), "Standard");
    // U takes back the point 5,5, so C closes the triangle 0,0 4,0 4,4.
    type("ERASE ALL \nMLINE S 1 0,0 4,0 5,5 U 4,4 C\n");
    EXPECT_EQ(prompt(), "Command: ");
    type("MLINE 0,8 U 4,8 U \n"); // nothing is left of it
    // Corners are mitred. The slanted side moves in by 0.5, which is 0.707 measured along x, so it
    // meets y = 0.5 at 0.5 + 0.707 = 1.207.
    EXPECT_EQ(exploded(), "line 1.207,0.5 3.5,0.5\n"
                          "line 3.5,0.5 3.5,2.793\n"
                          "line 3.5,2.793 1.207,0.5\n"
                          "line -1.207,-0.5 4.5,-0.5\n"
                          "line 4.5,-0.5 4.5,5.207\n"
                          "line 4.5,5.207 -1.207,-0.5\n");
}

TEST_F(Multilines, TakeTheirStylesFromFiles)
{
    const TemporaryFolder own;
    const std::string path = own / "walls.mln";
    // Two elements at 1 and -1, which give the lines at y 1 and -1 below. The strokes across both
    // ends come from the style as well.
    std::ofstream(path)
        << "MLSTYLE\n2\nKerb\n70\n272\n3\nWith ends\n62\n256\n71\n2\n49\n1\n62\n1\n6\nBYLAYER\n"
           "49\n-1\n62\n256\n6\nBYLAYER\n";
    // A style that the drawing lacks is looked for in a file. When that fails the command says why
    // and asks for the style again, so the next text starts with a name.
    type("MLINE STyle\nOther\n" + path + "\n");
    EXPECT_TRUE(hasSaid("There is no style Other"));
    type("Kerb\nnowhere.mln\n");
    EXPECT_TRUE(hasSaid("There is no file nowhere.mln"));
    type("Kerb\n" + path + "\nSTyle\n?\n\n");
    EXPECT_TRUE(hasSaid("With ends"));
    type("J Z 0,0 4,0 \n");
    EXPECT_EQ(exploded(), "line 0,1 4,1\nline 0,-1 4,-1\nline 0,1 0,-1\nline 4,1 4,-1\n");

    const MlinesCoreServices& services = *getMlinesCoreServices();
    const ZrString file(std::wstring(path.begin(), path.end()).c_str());
    std::vector<ZrString> names;
    // Where each style begins in the file. Loading takes such a position, so the two lists belong
    // together entry by entry.
    std::vector<long long> positions;
    EXPECT_EQ(services.mlnFileReadStyles(file, names, positions), MlinesCoreServices::Good);
    EXPECT_EQ(names, std::vector<ZrString>{L"Kerb"});
    inCommand([&] {
        EXPECT_FALSE(services.isStyleAlterable(L"kerb"));
        // The multiline drawn above uses Kerb, and a style in use isn't changed under it. After
        // ERASE the same style can be loaded.
        EXPECT_EQ(services.loadAndUpdateMlnStyle(file, positions[0]), MlinesCoreServices::InUse);
    });
    type("ERASE ALL \n");
    inCommand([&] { EXPECT_EQ(services.loadAndUpdateMlnStyle(file, -1), MlinesCoreServices::Good); });
    EXPECT_EQ(services.loadAndUpdateMlnStyle(L"nowhere", 0), MlinesCoreServices::NoFile);
    inCommand([&] {
        const ZrDbObjectId wall = mlStyleNamed(*database(), L"Kerb");
        // A name that is taken is refused, and the style keeps its own, so the second try starts
        // from Kerb.
        EXPECT_EQ(setMlStyleNameInDbByObjId(wall, L"Standard"), Zorv::eKeyExists);
        EXPECT_EQ(setMlStyleNameInDbByObjId(wall, L"Fence"), Zorv::eOk);
        ZrDbMlineStyle copy;
        EXPECT_EQ(getMlStyleFromDbByName(L"Kerb", copy), Zorv::eKeyNotFound);
        EXPECT_EQ(getMlStyleFromDbByName(L"fence", copy), Zorv::eOk);
        EXPECT_EQ(copy.look().elements.size(), 2u);
    });
    // The renamed style was the current one, and the variable follows it.
    EXPECT_EQ(variable<std::string>(L"CMLSTYLE"), "Fence");
    std::filesystem::remove(path);
}

// Files of styles serve many drawings.
TEST_F(Multilines, LeaveOtherStylesInAFileAsTheyAre)
{
    const TemporaryFolder own;
    const std::string path = own / "shared.mln";
    // Stands in for the file dialog and answers with the path of the test. It registers itself
    // while it exists.
    struct Dialog : IZrApHostDialog {
        explicit Dialog(const std::string& path) : answer(std::wstring(path.begin(), path.end()).c_str())
        {
            ZrApHostDialogFileSelect::instance()->setHost(this);
        }
        // The singleton holds a plain pointer, which has to be cleared before this object is gone.
        ~Dialog() { ZrApHostDialogFileSelect::instance()->setHost(nullptr); }
        int showDialog(ZrApHostDialogParams* params) override
        {
            ZrArray<ZrString> files;
            files.append(answer);
            // The cast relies on file dialogs being the only ones that come here during the test.
            static_cast<ZrApFileSelectDialogParams&>(*params).setSelectedFiles(files);
            params->setReturnCode(ZrApHostDialogParams::kAccepted);
            return 0;
        }
        const ZrString answer;
    } const dialog(path);
    // Its linetype is unknown to the drawing, so this style could not be rebuilt from what the
    // drawing knows. Its text has to be carried over as it is.
    const std::string hedge = "MLSTYLE\n2\nHedge\n70\n0\n3\n\n62\n256\n71\n1\n49\n0\n62\n256\n"
                              "6\nNOT_IN_THIS_DRAWING\n";
    std::ofstream(path) << hedge;
    type("MLINE \n"); // a new drawing has no style yet
    set(L"FILEDIA", 1);
    std::string once, twice;
    // Saves the same style twice. The first time Standard is added behind Hedge, the second time
    // it finds itself there and must not be added again.
    for (std::string* const bytes : {&once, &twice})
        inCommand([&] {
            ZrString name = dialog.answer;
            const ZrDbObjectId style = mlStyleNamed(*database(), L"Standard");
            EXPECT_EQ(getMlinesCoreServices()->showSaveDialog(style, name), MlinesCoreServices::Good);
            EXPECT_TRUE(zr::readFile(name, *bytes));
        });
    set(L"FILEDIA", 0);
    EXPECT_TRUE(once.starts_with(hedge + "MLSTYLE\n2\nStandard\n")) << once;
    EXPECT_EQ(twice, once); // replaced
    std::filesystem::remove(path);
}

TEST_F(Multilines, GetOpeningsAsWideAsTyped)
{
    // The lines lie at 4.5 and 5.5. A point on the path between them hits neither.
    type("MLINE J Z 0,5 10,5 \nMLEDIT CA 2,5 "); // between the lines
    EXPECT_TRUE(hasSaid("Nothing lies there"));
    // An odd width, so that rounding would show: 2 + 0.885 = 2.885, in both lines.
    type("2,5.5 @0.885,0 \n");
    EXPECT_EQ(exploded(),
              "line 0,5.5 2,5.5\nline 2.885,5.5 10,5.5\nline 0,4.5 2,4.5\nline 2.885,4.5 10,4.5\n");
}

TEST_F(Multilines, KeepOpeningsInPlaceWhenAWallGetsLonger)
{
    type("MLINE J Z 0,5 10,5 \nMLEDIT CA 2,5.5 @1,0 \n");
    // The first window catches the right end, the second the left one, which moves from 0 to 1.
    // The opening from 2 to 3 is measured from the start of the wall, yet it has to stay where it
    // is in the drawing.
    for (const char* const window : {"11,9 9,1", "1,9 -2,1"}) {
        type(std::string("STRETCH C ") + window + " \n0,0 1,0\n");
        EXPECT_TRUE(exploded().find("2,5.5\nline 3,5.5") != std::string::npos) << exploded();
    }
}

TEST_F(Multilines, TakeOpeningsAlongThatLieInTheWindow)
{
    // The opening is at 2 to 3 in a wall from 0 to 10. A window over both its sides moves it
    // whole, by 2 to 4 and 5. One from x 2.5 catches the side at 3 alone and gives 2 to 5. The 3
    // upwards in the first row has no effect, since the wall stays.
    const struct {
        const char *window, *way, *upper;
    } rows[] = {{"4,9 1,1", "2,3", "0,5.5 4,5.5\nline 5,5.5 10,5.5"},   // what stands in it alone
                {"4,9 2.5,1", "2,0", "0,5.5 2,5.5\nline 5,5.5 10,5.5"}, // wider
                {"11,9 1,1", "2,0", "0,5.5 4,5.5\nline 5,5.5 12,5.5"},  // with the end of the wall
                {"4,9 -1,1", "-2,0", "-2,5.5 0,5.5\nline 1,5.5 10,5.5"}};
    for (const auto& row : rows) {
        // Every row starts with a new wall, as the stretches would otherwise add up.
        type("ERASE ALL \nMLINE J Z 0,5 10,5 \nMLEDIT CA 2,5.5 @1,0 \n");
        type(std::string("STRETCH C ") + row.window + " \n0,0 " + row.way + "\n");
        EXPECT_TRUE(exploded().starts_with(std::string("line ") + row.upper)) << row.window << exploded();
    }
}

TEST_F(Multilines, StillMeetWhenTheyAreStretchedTogether)
{
    type("MLINE J Z 2,5 8,5 \nMLINE 8,1 10,9 \nMLEDIT OT 4,5.5 9,3 \n");
    const std::string before = exploded();
    // The right end and the other multiline move by 1, then the left end follows, then all go back
    // by 1. The wall runs from 2 to 8, then 9, then from 3 to 9, and is back at 2 to 8 in the end.
    type("STRETCH C 12,10 5,0 \n0,0 1,0\nSTRETCH C 3,6 1,4 \n0,0 1,0\nMOVE ALL \n0,0 -1,0\n");
    EXPECT_EQ(exploded(), before);
}

TEST_F(Multilines, GoOnPassingUnderEachOtherWhenTheyAreStretched)
{
    const std::string crossing = "MLINE J Z 0,5 10,5 \nMLINE 5,0 5,10 \nMLEDIT CC 2,5.5 4.5,8 \n",
                      upright = "line 4.5,0 4.5,10\nline 5.5,0 5.5,10\n";
    // The window holds the right end, which goes from 10 to 14. The upright has its ends at y 0
    // and 10, outside the window, so the gap stays at 4.5 to 5.5.
    type(crossing + "STRETCH C 11,7 4,3 \n0,0 4,0\n"); // the gap lies in the window, what hides it stays
    EXPECT_EQ(exploded(),
              "line 0,5.5 4.5,5.5\nline 5.5,5.5 14,5.5\nline 0,4.5 4.5,4.5\nline 5.5,4.5 14,4.5\n" + upright);
    // Undoes the stretch first. This window holds both ends of the upright, and the gap moves by 2
    // with it, to 6.5 and 7.5.
    type("U\nSTRETCH C 6,11 4,-1 \n0,0 2,0\n"); // it goes along with that
    EXPECT_TRUE(exploded().starts_with("line 0,5.5 6.5,5.5\nline 7.5,5.5 10,5.5\n")) << exploded();
    // The top of the upright goes to 15,10 and its foot stays at 5,0. At y 5.5 its middle is at
    // 10.5, and half its width is 0.707 along x, which gives 9.793 and 11.207.
    type("ERASE ALL \n" + crossing + "STRETCH C 12,11 4,4 \n0,0 10,0\n"); // which is slanted now
    EXPECT_TRUE(exploded().starts_with("line 0,5.5 9.793,5.5\nline 11.207,5.5")) << exploded();
}

TEST_F(Multilines, AreCleanedUpWhereTheyMeet)
{
    type("MLINE J Z 0,5 10,5 \nMLINE 5,0 5,10 \n");
    const std::string before = exploded();
    type("MLEDIT OC\n");
    clickAt(2, 5.5);
    clickAt(4.5, 8);
    // Both multilines are open where they cross: each line stops at 4.5 and goes on at 5.5.
    const std::string crossed =
        "line 0,5.5 4.5,5.5\nline 5.5,5.5 10,5.5\nline 0,4.5 4.5,4.5\nline 5.5,4.5 10,4.5\n"
        "line 4.5,0 4.5,4.5\nline 4.5,5.5 4.5,10\nline 5.5,0 5.5,4.5\nline 5.5,5.5 5.5,10\n";
    // Ends MLEDIT, which would otherwise go on asking for multilines and take the next command as
    // an answer.
    type("\n");
    EXPECT_EQ(exploded(), crossed);
    type("MLEDIT WEld\n");
    clickAt(2, 5.5);
    // The second point of a weld has to be on the multiline of the first. A wrong one is refused,
    // but the first is kept, so the next click completes the weld.
    clickAt(4.5, 8); // another one
    EXPECT_TRUE(hasSaid("must lie on the same multiline"));
    clickAt(8, 5.5);
    type("U \n"); // takes the weld back; Enter ends
    EXPECT_EQ(exploded(), crossed);
    // One U for each MLEDIT, the last one first. The explosions in between have undone themselves.
    type("U\n");
    type("U\n");
    EXPECT_EQ(exploded(), before);
}
