/*
 * Checks on real files how files are replaced, shared between openers, named and cleared away. The
 * tests work in the folder of ownHome, which they share, so each uses file names of its own.
 * pathOf() turns a name in that folder into the wide string that the calls under test take.
 */
#include "../support/own_home.h"
#include "pal/FileIO.h"
#include "pal/FileSystem.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

#include <sys/stat.h>
#include <sys/xattr.h>

using namespace Quenlark::Zorvexa::PAL;
using FileIO::File;

namespace
{
ZrString pathOf(const std::string& name)
{
    return ZrString(std::filesystem::path(ownHome.folder + "/" + name).wstring());
}
} // namespace

TEST(ReplacedFiles, KeepTheOldTextWhenTheWriterFails)
{
    const std::string file = ownHome.write("plan.ini", "old");
    const ZrString path = pathOf("plan.ini");
    // The writer puts out some text first and fails then, so a replacement that wrote straight
    // into the file would leave "half" in it.
    EXPECT_FALSE(zr::replaceFile(path, [](const auto& write) { return write("half") && false; }));
    std::string text;
    EXPECT_TRUE(zr::readFile(path, text));
    EXPECT_EQ(text, "old");

    chmod(file.c_str(), 0640);
    // Not every file system takes user attributes. Where this fails, the check below expects -1
    // instead of the label's three bytes.
    const bool hasLabels = setxattr(file.c_str(), "user.label", "red", 3, 0) == 0;
    std::filesystem::create_symlink(file, ownHome.folder + "/link.ini");
    // Replacing through a link has to change the file it points to. The link itself, the mode 0640
    // and the label must all outlive that.
    EXPECT_TRUE(zr::replaceFile(pathOf("link.ini"), std::string(200000, 'n')));
    EXPECT_TRUE(std::filesystem::is_symlink(ownHome.folder + "/link.ini"));
    EXPECT_TRUE(zr::readFile(path, text));
    EXPECT_EQ(text, std::string(200000, 'n'));
    struct stat status;
    stat(file.c_str(), &status);
    EXPECT_EQ(status.st_mode & 0777, 0640u);
    char label[4] = {};
    EXPECT_EQ(getxattr(file.c_str(), "user.label", label, 3), hasLabels ? 3 : -1);
    EXPECT_FALSE(zr::replaceFile(pathOf("no folder/plan.ini"), "text"));
    // This comes after a failed writer, a success and a missing folder, so it covers what each of
    // them might leave.
    for (const auto& entry : std::filesystem::directory_iterator(ownHome.folder))
        EXPECT_EQ(entry.path().string().find(".new-"), std::string::npos) << "nothing stays behind";
}

TEST(Files, TellWhyTheyDontOpen)
{
    ownHome.write("drawing", "12345");
    const ZrString path = pathOf("drawing");
    File writer;
    EXPECT_EQ(writer.openFile(pathOf("missing"), 1, File::Read, File::WithReaders, File::Existing),
              Zorv::eNoFile);
    EXPECT_EQ(writer.openFile(path, 1, File::ReadWrite, File::Alone, File::Existing), Zorv::eOk);
    File reader;
    EXPECT_EQ(reader.openFile(path, 1, File::Read, File::WithReaders, File::Existing), Zorv::eFileLocked);
    writer.close();
    EXPECT_EQ(reader.openFile(path, 1, File::Read, File::WithReaders, File::Existing), Zorv::eOk);
    File second;
    EXPECT_EQ(second.openFile(path, 1, File::Read, File::WithReaders, File::Existing), Zorv::eOk);
    // Both readers are still open and share the file with readers only, so a writer is refused
    // although it would let them read.
    EXPECT_EQ(writer.openFile(path, 1, File::ReadWrite, File::WithReaders, File::Existing),
              Zorv::eFileLocked);
    char text[10];
    // Two before the end of five bytes is place 3, which leaves two bytes for a read that asks for
    // ten.
    EXPECT_EQ(reader.seek(-2, FileIO::Origin::End), 3);
    EXPECT_EQ(reader.read(text, 10), 2);
    EXPECT_EQ(reader.size(), 5);
}

TEST(FileNames, BecomeRealRelativeAndUnique)
{
    using namespace FileSystem;
    std::filesystem::create_directories(ownHome.folder + "/a/b");
    std::filesystem::create_directory_symlink(ownHome.folder + "/a/b", ownHome.folder + "/short");
    // The link is followed before the two dots count: short leads to a/b, whose parent is a.
    // Shortening the text alone would give new.dwg beside short. The file itself needn't exist.
    EXPECT_EQ(getRealPath(pathOf("short/../new.dwg")), pathOf("a/new.dwg"));
    EXPECT_EQ(pathRelativePathTo(L"/jobs/a/list.dsd", L"/jobs/a/x.dwg"), L"./x.dwg");
    EXPECT_EQ(pathRelativePathTo(L"/jobs/a/list.dsd", L"/jobs/b/x.dwg"), L"../b/x.dwg");
    EXPECT_EQ(concatPathToBasePath(L"../b/x.dwg", L"/jobs/a"), L"/jobs/b/x.dwg");
    const ZrString unique = unique_path(L"50% off/zr$%%%%%%.json");
    // The name keeps its length, 8 for the folder, 3 + 6 + 5 for the rest. The last percent sign
    // left is the folder's own, at index 2.
    EXPECT_EQ(unique.size(), 22u);
    EXPECT_EQ(unique.rfind(L"%"), 2u) << "a folder has its own name";
    EXPECT_TRUE(isPathUrl(L"https://a/b"));
    EXPECT_FALSE(isPathUrl(L"C://a"));
    EXPECT_EQ(getFileSourceInfoFromFullPath(pathOf("HOME/Dropbox/a.dwg")).provider, L"Dropbox");
    EXPECT_EQ(getFileSourceInfoFromFullPath(L"/tmp/a.dwg").provider, L"Local");
}

TEST(TemporaryFiles, OfACrashGoAtTheNextStartButNoAutomaticSaves)
{
    const std::string folder = "XDG_STATE_HOME/zorv/tmp/";
    using namespace std::chrono_literals;
    for (const char* name : {"old.ac$", "plan.sv$"})
        std::filesystem::last_write_time(ownHome.write(folder + name, ""),
                                         std::filesystem::file_time_type::clock::now() - 48h);
    ownHome.write(folder + "new.ac$", "");
    // The files have to lie there before this call, as the checks below look at what it leaves.
    // Two are 48 hours old, but only old.ac$ may go.
    EXPECT_EQ(FileSystem::temp_directory_path(), pathOf("XDG_STATE_HOME/zorv/tmp"));
    EXPECT_FALSE(FileSystem::exists(pathOf(folder + "old.ac$")));
    EXPECT_TRUE(FileSystem::exists(pathOf(folder + "plan.sv$")));
    EXPECT_TRUE(FileSystem::exists(pathOf(folder + "new.ac$")));
}
