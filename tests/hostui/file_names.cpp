// A file name is asked for with a dialog or on the command line, whichever suits the moment.
#include "support/Drafting.h"

#include <filesystem>
#include <fstream>

#include "host/application.h"
#include "hostui/file_requests.h"
#include "runtime/utf8.h"
#include "support/file_dialog.h"
#include "support/own_home.h"
#include "support/temporary_folder.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"

class FileNames : public Drafting
{
protected:
    // "status name" of one request.
    std::string ask(const char* typed, int flags = 0)
    {
        ZrString name;
        // None of the results expected below has the status 1, so a request that ends without
        // setting it is noticed.
        int status = 1;
        // The request waits inside the command for its answer, so status and name are read after
        // the typing.
        inCommand(
            [&] { status = askFileName(L"Pick", L"a.dwg", L"dwg;dxf", flags, L"Name", nullptr, name); });
        type(typed);
        return std::to_string(status) + " " + zr::toUtf8(name);
    }
};

TEST_F(FileNames, AreTypedAndCompleted)
{
    const TemporaryFolder own;
    const std::string there = own / "zorv-there.dwg";
    const std::string unusual = own / "parts.tpl";
    std::ofstream(there) << "x";
    std::ofstream(unusual) << "x";
    // The status is 0 for a name, -1 for an empty answer, which leaves the offered name, and -4
    // where replacing an existing file was declined. A name without an ending from the list gets
    // the first one: plan becomes plan.dwg, PLAN.DXF stays, my plan.txt becomes my plan.txt.dwg.
    // Quotes go when they come in pairs, so the apostrophe of 't Huis is kept. Where the default
    // is a folder, an empty answer is no name and the question comes again. A file that exists is
    // opened under its odd ending, but saving adds .dwg to it.
    const struct {
        std::string typed;
        int flags;
        std::string expected;
    } cases[] = {
        {"plan\n", 0, "0 plan.dwg"},
        {"PLAN.DXF\n", 0, "0 PLAN.DXF"},
        {"my plan.txt\n", 0, "0 my plan.txt.dwg"},
        {"\n", 0, "-1 a.dwg"},
        {"\nb\n", FileRequest::DefaultIsFolder, "0 b.dwg"},
        {"house /v North\n", FileRequest::ForOpening, "0 house.dwg"},
        {"\"my house\" /v North\n", FileRequest::ForOpening, "0 my house.dwg"},
        {"'/a/my plan.dxf' \n", 0, "0 /a/my plan.dxf"},
        {"'t Huis\n", 0, "0 't Huis.dwg"},
        {there + "\ny\n", FileRequest::ForSaving, "0 " + there},
        {there + "\nn\n", FileRequest::ForSaving, "-4 " + there},
        {there + "\n", FileRequest::ForSaving | FileRequest::ReplacesUnasked, "0 " + there},
        {"~/plan.dwg\nn\n", FileRequest::ForSaving, "-4 " + ownHome.write("HOME/plan.dwg", "x")},
        {"/plots/\n", FileRequest::ForSaving, "0 /plots/a.dwg"},
        {unusual + "\n", FileRequest::ForOpening, "0 " + unusual},
        {unusual + "\n", FileRequest::ForSaving, "0 " + unusual + ".dwg"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ask(c.typed.c_str(), c.flags), c.expected) << c.typed;
    // Comes from the last case, where the ending is added to a name that has another one.
    EXPECT_TRUE(hasSaid("will be called parts.tpl.dwg"));
    std::filesystem::remove(there);
}

TEST_F(FileNames, ThatAreOnlyOfferedLeadNowhereElse)
{
    const TemporaryFolder own;
    const std::filesystem::path link = own / "plan.dwg", other = own / "other";
    std::ofstream(other) << "x";
    // Offers a link whose target exists, answers and then agrees to replace it. True if the result
    // is the very name offered and the link is still a link. The link is made anew for each call,
    // since create_symlink fails where something stands already.
    const auto answer = [&](const std::string& typed) {
        std::filesystem::remove(link);
        std::filesystem::create_symlink(other, link);
        const ZrString offered = zr::fromUtf8(link.string());
        ZrString name;
        inCommand([&] { askFileName(L"", offered, L"dwg", FileRequest::ForSaving, L"Name", nullptr, name); });
        type((typed + "\ny\n").c_str());
        return name == offered && std::filesystem::is_symlink(link);
    };
    // The offered name was merely accepted here, so the result may not lead through the link to
    // the other file.
    EXPECT_FALSE(answer(""));
    EXPECT_TRUE(answer(link)) << "who gives the name himself means the file behind it";
}

TEST_F(FileNames, ComeFromTheDialogWhereOneMayShow)
{
    FileDialog dialog;
    set(L"FILEDIA", 1);
    // Nothing is typed, so the name can only come from the dialog, which also gets a type for each
    // of the two endings.
    EXPECT_EQ(ask(""), "0 chosen.dwg");
    ASSERT_EQ(dialog.types.length(), 2);
    EXPECT_EQ(dialog.types[0].extensions[0], L"*.dwg");

    // Holds for the typed request and for one askFileNamesInDialog; the call after that gets the
    // dialog again.
    EnableFileDialog(false);
    EXPECT_EQ(ask("typed\n"), "0 typed.dwg");
    ZrArray<ZrString> files;
    EXPECT_EQ(askFileNamesInDialog(L"", L"", L"dwg", 0, files), FileRequest::AskOnCommandLine);
    EXPECT_EQ(askFileNamesInDialog(L"", L"", L"dwg", 0, files),
              FileRequest::Given); // that was the one without

    set(L"FILEDIA", 0);
    dialog.answer = L"b.txt";
    EXPECT_EQ(ask("typed\n"), "0 typed.dwg");
    // A tilde brings the dialog even with FILEDIA at 0. Its answer is completed like a typed name:
    // txt isn't among the endings, so .dwg is added.
    EXPECT_EQ(ask("~\n"), "0 b.txt.dwg");
    set(L"FILEDIA", 1);
}

TEST_F(FileNames, ComeFromMenusWithoutADialog)
{
    // What follows the command in the menu decides. If it looks like a file name it is the answer
    // and no dialog is shown. Nothing at all, a backslash, which leaves the answer to the user,
    // another command or a coordinate still bring the dialog.
    const struct {
        const wchar_t* behind;
        bool showsDialog;
    } cases[] = {
        {L"\"/srv/my details.dwg\";", false},
        {L"/srv/details;", false},
        {L"details.dwg;", false},
        {L"", true},
        {L"\\", true},
        {L"_.ZOOM;_E;", true},
        {L"1.5,2;", true},
    };
    set(L"FILEDIA", 1);
    for (const auto& c : cases) {
        // A new one for each case, so its types tell whether this macro has shown it.
        FileDialog dialog;
        host().driver().then([&] {
            GetActiveCmdThroat()->sendMenuStringToExecute(ZrString(L"^C^C-WBLOCK;") + c.behind, true, false);
        });
        type("");
        EXPECT_EQ(dialog.types.length() > 0, c.showsDialog) << zr::toUtf8(c.behind);
        cancel();
    }
}

// What stands behind the name belongs to the drawing that comes, and to none where it doesn't.
TEST_F(FileNames, BehindOpenInMenusAreOpened)
{
    const TemporaryFolder own;
    const std::string details = own / "my details.dwg";
    const ZrString name = zr::fromUtf8(details);
    set(L"FILEDIA", 0);
    newDrawing();
    // The scale of 3 marks this file. A drawing that has it later was made from the file, whether
    // opened or used as a template.
    type(("LTSCALE 3\nSAVEAS 2018 " + details + "\n").c_str());
    close();
    set(L"FILEDIA", 1);
    FileDialog dialog;
    dialog.answer = name;
    // Each macro is followed by _ELEVATION;7; when it is sent. The 7 has to arrive in the drawing
    // that comes, and where null says that none comes, nobody may get it.
    const struct {
        ZrString macro;
        const char* drawing; // null: the same
    } cases[] = {
        {L"_OPEN;\"" + name + L"\";", "my details.dwg"},
        {L"_OPEN;", "my details.dwg"},
        {L"_OPEN;\\", "my details.dwg"},
        {L"_QNEW;", ""},
        {L"_NEW;\"" + name + L"\";", ""}, // its template
        {L"_OPEN;/nowhere/details.dwg;", nullptr},
    };
    for (const auto& c : cases) {
        const auto before = variable<std::string>(L"DWGNAME");
        host().driver().then([&] {
            GetActiveCmdThroat()->sendMenuStringToExecute(L"^C^C" + c.macro + L"_ELEVATION;7;", true, false);
        });
        type("");
        // The name of the current drawing changes exactly when another one has come.
        EXPECT_EQ(variable<std::string>(L"DWGNAME") == before, !c.drawing) << zr::toUtf8(c.macro);
        EXPECT_EQ(variable<double>(L"ELEVATION"), c.drawing ? 7 : 0) << zr::toUtf8(c.macro);
        if (c.drawing) {
            // _QNEW is the one case that takes nothing from the marked file.
            EXPECT_EQ(variable<double>(L"LTSCALE") == 3, c.macro != L"_QNEW;") << zr::toUtf8(c.macro);
            close();
        }
        // The new drawing is closed by now, so this asks the one from before, which must have kept
        // its 0.
        EXPECT_EQ(variable<double>(L"ELEVATION"), 0) << zr::toUtf8(c.macro);
    }
    host().driver().then([] { // a drawing comes, but not the one that it was meant for
        GetActiveCmdThroat()->sendMenuStringToExecute(L"^C^C_NEW;/nowhere/a1.dwt;_ELEVATION;7;", true, false);
    });
    type("");
    EXPECT_EQ(variable<double>(L"ELEVATION"), 0);
    close();
}

TEST_F(FileNames, BehindSaveAsInMenusAreSaved)
{
    const TemporaryFolder own;
    set(L"FILEDIA", 1);
    // Goes in front of the path, so the second case but one sends _SAVEAS;DXF; and then the path.
    // The file has to appear under the given name in each case, with DXF too.
    for (const char* const format : {"", ";", "2018;", "DXF;", "DXF;16;"}) {
        const std::string plan = own / "plan.dwg";
        FileDialog dialog;
        host().driver().then([&] {
            GetActiveCmdThroat()->sendMenuStringToExecute(
                L"^C^C_SAVEAS;" + zr::fromUtf8(format + plan) + L";", true, false);
        });
        type("");
        // remove() is true only if there was a file. It also clears the way, so the next format
        // has nothing to replace.
        EXPECT_TRUE(std::filesystem::remove(plan)) << format;
        EXPECT_TRUE(dialog.types.isEmpty());
    }
}

TEST_F(FileNames, EachCommandOffersTheFolderOfItsLastFile)
{
    const TemporaryFolder own;
    const std::string there = own / "zorv-last-folder";
    std::filesystem::create_directory(there);
    FileDialog dialog;
    set(L"FILEDIA", 1);
    // Gives the folder that this one command offered. It is cleared before, so an old value can't
    // pass for a new one.
    const auto folderOf = [&](const char* command) {
        dialog.folder.clear();
        type(command);
        cancel();
        return dialog.folder;
    };
    dialog.answer = zr::fromUtf8(there + "/a.dxf");
    // The first run is there to leave its folder behind; what it offered doesn't matter.
    folderOf("-WBLOCK\n");
    EXPECT_EQ(folderOf("-WBLOCK\n"), zr::fromUtf8(there));
    // -INSERT doesn't know the folder of -WBLOCK. The answer it gets here is what makes the next
    // line hold.
    EXPECT_NE(folderOf("-INSERT\n~\n"), zr::fromUtf8(there));
    EXPECT_EQ(folderOf("-INSERT\n~\n"), zr::fromUtf8(there));
    ZrArray<ZrString> files;
    askFileNamesInDialog(L"", zr::fromUtf8(there).c_str(), L"dwg", 0,
                         files); // a folder, though no slash says so
    EXPECT_EQ(dialog.folder, zr::fromUtf8(there));
    std::filesystem::remove_all(there);
}

TEST_F(Drafting, OffersAllEndingsOfAKindOfFileOnce)
{
    // Four endings become three kinds: tif, which covers tiff as well, dwg, which is listed once
    // though it is given in both cases, and xyz. The last has no description of its own and shows
    // its pattern.
    const auto types =
        ZrApFileSelectDialogParams::convertTypeTagStrings(L"tif;DWG;dwg;xyz", nullptr, L"*.xyz");
    ASSERT_EQ(types.length(), 3);
    EXPECT_EQ(types[0].extensions.length(), 2) << "with two letters f, too";
    EXPECT_EQ(types[1].extensions[0], L"*.dwg");
    EXPECT_TRUE(types[2].isDefault);
    EXPECT_EQ(types[2].description, L"*.xyz");
}
