/*
 * Checks how path texts are split, classified and changed, against a real folder that the fixture
 * creates in the temporary directory and removes afterwards. Relative texts are parsed against
 * that folder, and full paths are compared without its prefix, so the expected values don't depend
 * on where it lies.
 */
#include "runtime/CQnUiPathname.h"
#include "runtime/utf8.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace
{

class Paths : public testing::Test
{
protected:
    Paths()
    {
        std::filesystem::create_directories(home + "/Plans");
        std::ofstream(home + "/Plans/House.Dwg") << "x";
        folder.Parse(zr::fromUtf8(home));
    }
    ~Paths() override { std::filesystem::remove_all(home); }

    CQnUiPathname parsed(const wchar_t* text) const
    {
        CQnUiPathname path;
        path.ParseRelative(text, &folder);
        return path;
    }
    // Behind the test's folder
    ZrString place(const CQnUiPathname& path) const { return path.GetFullPath().substr(home.size()); }

    // The process id keeps test runs at the same time out of each other's folder.
    const std::string home =
        std::filesystem::temp_directory_path() / ("zorv_paths_" + std::to_string(getpid()));
    CQnUiPathname folder;
};

} // namespace

TEST_F(Paths, AreTakenApart)
{
    // Existing folders take their spelling on disk, so PLANS becomes Plans, but the last name
    // stays as typed: HOUSE.dwg beside House.Dwg counts as a new file. A leading dot or a dot in a
    // folder's name makes no extension.
    const struct {
        const wchar_t *text, *full, *name, *extension;
        int kind;
    } cases[] = {
        {L"Plans/House.Dwg", L"/Plans/House.Dwg", L"House.Dwg", L"Dwg", PathKind::File},
        {L"plans\\HOUSE.dwg", L"/Plans/HOUSE.dwg", L"HOUSE.dwg", L"dwg", PathKind::NewFile},
        {L"./x/..//PLANS/new.v2.dwg", L"/Plans/new.v2.dwg", L"new.v2.dwg", L"dwg", PathKind::NewFile},
        {L"Plans", L"/Plans", L"Plans", L"", PathKind::Folder},
        {L"plans/", L"/Plans/", L"", L"", PathKind::Folder},
        {L"Plans/.hidden", L"/Plans/.hidden", L".hidden", L"", PathKind::NewFile},
        {L"v1.0/plan", L"/v1.0/plan", L"plan", L"", PathKind::NewFile},
    };
    for (const auto& [text, full, name, extension, kind] : cases) {
        const CQnUiPathname path = parsed(text);
        EXPECT_EQ(place(path), full);
        EXPECT_EQ(path.GetFilename(), name);
        EXPECT_EQ(path.GetExtension(), extension);
        EXPECT_EQ(path.Kind(), kind) << zr::toUtf8(text);
        EXPECT_EQ(path.GetPathString(), text);
        EXPECT_FALSE(path.WasAbsolute());
    }
    // Only Find looks for the last name regardless of case and takes over the spelling on disk.
    CQnUiPathname read = parsed(L"plans/HOUSE.dwg");
    EXPECT_EQ(place(read.Find()), L"/Plans/House.Dwg");
    const CQnUiPathname foreign = parsed(L"C:\\Work\\a.dwg");
    EXPECT_TRUE(foreign.Kind() == PathKind::Foreign && foreign.WasAbsolute() &&
                foreign.GetFilename() == L"a.dwg");
    EXPECT_EQ(foreign.GetParent().GetFullPath(), L"C:\\Work");
    EXPECT_EQ(parsed(L"/dev/null").Kind(), PathKind::Device);
    CQnUiPathname none;
    EXPECT_TRUE(none.Parse(L"") && none.Parse(nullptr) && none.Kind() == PathKind::None);
}

TEST_F(Paths, ChangeByPart)
{
    CQnUiPathname path = parsed(L"Plans");
    EXPECT_EQ(path.AppendComponent(L"house"), 0);
    EXPECT_EQ(path.AddExtensionIfNoMatch(L"dwg"), 0);
    EXPECT_FALSE(path.Exists() || path.PathMatch(parsed(L"Plans/House.Dwg")));
    EXPECT_TRUE(path.Find().Exists() && path.VerifyExtension(L"DWG") &&
                path.PathMatch(parsed(L"Plans/House.Dwg")));
    // With true the file is also created, which is why the path exists two lines below.
    EXPECT_EQ(path.GetUniqueName(true), 0);
    EXPECT_EQ(place(path), L"/Plans/House_2.Dwg");
    EXPECT_TRUE(path.Exists());
    CQnUiPathname backup = path;
    EXPECT_EQ(backup.ReplaceExtensionAlways(L".bak"), 0);
    // Rename moves the file but leaves path with its old name, which is then free again and counts
    // as a new file.
    EXPECT_EQ(path.Rename(backup), 0);
    EXPECT_TRUE(path.Kind() == PathKind::NewFile && parsed(L"Plans/House_2.bak").Exists());
    EXPECT_EQ(path.Trim(), 0);
    EXPECT_EQ(path.AppendSlash(), 0);
    EXPECT_EQ(place(path), L"/Plans/");
    // After the slash there is no file name left that could take an extension, so this must report
    // a failure.
    EXPECT_NE(path.AddExtensionAlways(L"dwg"), 0);
}
