/*
 * Checks how files and modules are found by name, and whether a module may be loaded. The tests
 * write small files below ownHome.folder, make a folder known through the search path, a project
 * or a setting, and then ask for a name. The office folder comes from a settings file written
 * during static initialisation, so it is in force before the first test runs. Some steps change
 * state of the whole process, such as SECURELOAD or the current folder, and set it back at the
 * end.
 */
#include <algorithm>
#include <filesystem>
#include <fstream>

#include "application/current_drawing.h"
#include "application/CZrStdSupport.h"
#include "application/host_hooks.h"
#include "database/hatch_patterns.h"
#include "database/LinetypeFiling.h"
#include "database/ZrDbHostApplicationServices.h"
#include "modules/application/host_hooks.h"
#include "modules/application/path_diagnostic.h"
#include "modules/application/settings.h"
#include "registry/ZrSplitPgpDoc.h"
#include "runtime/hooks.h"
#include "runtime/utf8.h"
#include "scripting/application_files.h"
#include "settings/projects.h"
#include "settings/search_path.h"
#include "support/Drafting.h"
#include "support/own_home.h"
#include "ui/UiBackend.h"

using Host = ZrDbHostApplicationServices;

namespace
{
// Asks the host for a file and empties path on failure, so that an earlier result can't pass for a
// new one. A smaller size provokes eBufferTooSmall; it must not exceed 1024, the length of the
// array.
Zorv::ErrorStatus find(const wchar_t* name, Host::FindFileHint hint, ZrString& path, int size = 1024)
{
    wchar_t found[1024];
    const Zorv::ErrorStatus status =
        zrdbHostApplicationServices()->findFile(found, size, name, nullptr, hint);
    path = status == Zorv::eOk ? ZrString(found) : ZrString();
    return status;
}
} // namespace

TEST_F(Drafting, FindsFilesThatAnAuthorHadElsewhereOrWithAnotherEnding)
{
    const std::string shape = ownHome.write("support/marks.shx", "");
    inCommand([&] { MainSearchPath::AppendSearchPath(zr::fromUtf8(ownHome.folder + "/support")); });
    ZrString path;
    // The full name, the name without its ending, a folder that doesn't exist and another font
    // ending must all lead to the one marks.shx.
    for (const wchar_t* name : {L"marks.shx", L"marks", L"C:\\Fonts\\marks.shx", L"/gone/marks.ttf"}) {
        EXPECT_EQ(find(name, Host::kFont, path), Zorv::eOk) << zr::toUtf8(name);
        EXPECT_EQ(zr::toUtf8(path), shape);
    }
    // The hint counts: marks.shx is there, but it doesn't answer a search for a hatch pattern.
    EXPECT_EQ(find(L"marks", Host::kHatchPattern, path), Zorv::eNotFound);
    // A buffer as long as the path itself has no room for the closing zero: a path of 30 letters
    // needs 31.
    EXPECT_EQ(find(L"marks", Host::kFont, path, static_cast<int>(shape.size())), Zorv::eBufferTooSmall);
}

TEST_F(Drafting, FindsFilesInTheFoldersOfTheDrawingsProject)
{
    const ZrString plan = zr::fromUtf8(ownHome.write("bridge/plan.png", ""));
    const ZrString folder = zr::fromUtf8(ownHome.folder + "/bridge"), gone = folder + L"/gone";
    ZrString path;
    EXPECT_EQ(find(L"plan.png", Host::kPicture, path), Zorv::eNotFound);
    inCommand([&] {
        for (const ZrString& each : {gone, folder, ZrString(folder).makeUpper()}) // the last is there already
            addPathToCurrentProjectPath(each);
    });
    // Nothing here typed this name; it is current once the paths have been added.
    EXPECT_EQ(variable<std::string>(L"PROJECTNAME"), "ZORVPROJ");
    type("PROJECTNAME tunnel\n");
    EXPECT_TRUE(hasSaid("no folders for the project tunnel"));
    type("PROJECTNAME ZORVPROJ\n");
    for (const auto hint : {Host::kPicture, Host::kProjectFile, Host::kProjectFolderOnly}) {
        // The folder in the name doesn't exist, so the file is found by its last part in the
        // project's folders.
        EXPECT_EQ(find(L"/elsewhere/plan.png", hint, path), Zorv::eOk) << hint;
        EXPECT_EQ(path, plan);
    }
    EXPECT_EQ(find(L"plan.png", Host::kFont, path), Zorv::eNotFound);
    EXPECT_TRUE(resolveProjectFilename(L"zorvproj", L"C:\\old\\plan.png", path));
    EXPECT_EQ(path, plan);

    CProjectName* const search = zredOpenRefSearch(nullptr);
    // The project has two folders, but gone was never created and isn't counted.
    EXPECT_EQ(zredGetRefSearchPath(search, nullptr, 0), 1); // that exists
    zredCloseRefSearch(search);
    std::vector<CProjectName> projects;
    ASSERT_EQ(loadProjectNames(projects), 1);
    // Three paths were added and two are kept, in the order of adding: the missing folder stays,
    // the copy in capitals is dropped.
    EXPECT_EQ(projects[0].folders, (ZrArray<ZrString>{gone, folder}));
    // The new list replaces the old one as a whole, so ZORVPROJ is gone afterwards.
    EXPECT_TRUE(storeProjectNames({{L"Harbour", {folder}}}));
    EXPECT_FALSE(ProjectDefined(L"ZORVPROJ"));
    EXPECT_TRUE(ProjectDefined(L"harbour"));
}

TEST_F(Drafting, OffersDrawingsOfStandardsWhereTheirModuleIs)
{
    CZrStdSupport standards;
    // Starts from a fresh "dwg" at each call, so the result shows the present state and not what
    // earlier calls appended.
    const auto offered = [&] {
        ZrString list = L"dwg";
        standards.appendStdExtensionToList(list);
        return list;
    };
    EXPECT_EQ(offered(), L"dwg");
    const std::string module = ownHome.write("checker/ZrStd.zrx", "");
    const ZrString folder = zr::fromUtf8(module.substr(0, module.rfind('/')));
    zredAppendSearchPath(folder);
    EXPECT_TRUE(standards.enableZrStdSupport());
    EXPECT_EQ(offered(), L"dwg;dws");
    zredRemoveSearchPath(folder);
    EXPECT_FALSE(standards.disableZrStdSupport()); // it was never loaded
    EXPECT_EQ(offered(), L"dwg");
    EXPECT_TRUE(CZrStdSupport::hasStdExtension(L"/plans/house.DWS"));
}

// The settings of the computer are read once, when the program starts.
static const std::string administrator = ownHome.write(
    "XDG_CONFIG_DIRS/zorv/office.reg", "[HKEY_LOCAL_MACHINE\\Software\\Quenlark\\Zorvexa\\R25.0]\n"
                                       "\"OfficeFolders\"=\"" +
                                           ownHome.folder + "/office\"\n");

TEST_F(Drafting, FilesOfTheOfficeLieOverThoseOfTheProgram)
{
    const ZrString patterns = zr::fromUtf8(ownHome.write("office/zorv.pat", "*OURS\n0,0,0,0,1\n"));
    ZrString found;
    // The office folder counts as trusted although no test has added it anywhere.
    EXPECT_TRUE(MainSearchPath::FindExactName(L"zorv.pat", found, SearchFlag::TrustedOnly));
    EXPECT_EQ(found, patterns);

    ownHome.write("office/zorv.lin", "*OURS,\nA,1,-1\n");
    ownHome.write("office/zorv.pgp", "OURS,*ERASE\nL,*LIST\n");
    // OURS stands in the office's file and ANSI31 doesn't, so a name missing there must still be
    // found in the program's own file.
    for (const wchar_t* const name : {L"OURS", L"ANSI31"})
        EXPECT_EQ(zr::readHatchPattern(L"zorv.pat", name).fault, zr::PatternFault::None);
    ZrDbObjectId id;
    for (const wchar_t* const name : {L"OURS", L"DASHED"})
        EXPECT_EQ(loadLinetype(name, L"zorv.lin", id, curDwg), Zorv::eOk);
    ZrSplitPgpDoc names(L"own.pgp", L"zorv.pgp");
    ASSERT_TRUE(names.load(false));
    // PL isn't in the office's file and shows that the program's aliases still count below it.
    for (const auto& [name, command] : {std::pair(L"OURS", L"ERASE"), {L"L", L"LIST"}, {L"PL", L"PLINE"}})
        EXPECT_EQ(names.findCommandAlias(name)->command, command);
    PgpAliases all;
    names.getCommandsAliases(all);
    // An alias that both files define must be listed once, not once for each file.
    EXPECT_EQ(std::ranges::count_if(all, [](const auto* each) { return each->name == L"L"; }), 1);
}

TEST_F(Drafting, LoadsModulesOutsideTheTrustedFoldersOnlyWhenToldTo)
{
    const ZrString module = zr::fromUtf8(ownHome.write("downloads/tool.zrx", ""));
    const auto mayLoad = [&] { return zrrxHooks().mayLoad(module); };
    EXPECT_FALSE(mayLoad()); // nobody answers
    expect(L"message", UiButton::Yes);
    EXPECT_TRUE(mayLoad());
    set(L"SECURELOAD", 2);
    EXPECT_FALSE(mayLoad());
    // The list is parted by semicolons, and the match is its second entry.
    zredSetEnv(L"TrustedFolders", zr::fromUtf8(ownHome.folder + "/other;" + ownHome.folder + "/downloads"));
    EXPECT_TRUE(mayLoad());
    // "/down" is the beginning of "/downloads" as text, but another folder: whole names must be
    // compared.
    zredSetEnv(L"TrustedFolders", zr::fromUtf8(ownHome.folder + "/down"));
    EXPECT_FALSE(mayLoad());
    // Emptied first, so that the next answer rests on SECURELOAD 0 alone.
    zredSetEnv(L"TrustedFolders", L"");
    set(L"SECURELOAD", 0);
    EXPECT_TRUE(mayLoad());
    set(L"SECURELOAD", 1);
}

TEST_F(Drafting, ReportsWhatAFileOfInstructionsAsksFor)
{
    const std::filesystem::path before = std::filesystem::current_path();
    // The instructions are read from the current folder and the report is written there, so it has
    // to be the folder that ownHome writes to.
    std::filesystem::current_path(ownHome.folder);
    ownHome.write("pathtest.in1", "# first\n\nXY name\nAB\n");
    exercise_file_object();
    std::ifstream report("pathtest.out");
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(report), {}), "\nUnknown operation XY name\n");
    // The current folder belongs to the whole process; later tests would otherwise resolve
    // relative paths here.
    std::filesystem::current_path(before);
}
