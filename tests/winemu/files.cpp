#include "winemu/files.h"
#include "../support/own_home.h"
#include "pal/ZrFILE.h"
#include "runtime/utf8.h"
#include "winemu/classes.h"
#include "winemu/ini.h"
#include "winemu/shell.h"

#include <fstream>
#include <sstream>
#include <sys/xattr.h>

namespace
{
std::string bytesOf(const std::string& path)
{
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

ZrString value(const ZrString& file, const wchar_t* section, const wchar_t* key)
{
    wchar_t text[30];
    GetPrivateProfileString(section, key, L"?", text, 30, file);
    return text;
}
} // namespace

TEST(IniFiles, KeepAllThatNobodyChanged)
{
    const std::string path =
        ownHome.write("job.dsd", "; remark\r\n[One]\r\n a = 1 \r\nB=\" x \"\n\n[Two]\nc=\\U+00E4");
    const ZrString file = zr::fromUtf8(path);
    EXPECT_EQ(value(file, L"one", L"A"), L"1");
    EXPECT_EQ(value(file, L"One", L"b"), L" x ");
    EXPECT_EQ(value(file, L"One", L"c"), L"?");
    EXPECT_TRUE(WritePrivateProfileString(L"Two", L"d", L"ä", file));
    EXPECT_TRUE(WritePrivateProfileString(L"One", L"c", L" 3", file));
    EXPECT_TRUE(WritePrivateProfileString(L"ONE", L"A", nullptr, file));
    EXPECT_TRUE(WritePrivateProfileString(L"Three", L"e", L"5", file));
    EXPECT_EQ(bytesOf(path),
              "; remark\r\n[One]\r\nB=\" x \"\nc=\" 3\"\n\n[Two]\nc=\\U+00E4\nd=ä\n[Three]\ne=5\n");
    wchar_t names[20];
    EXPECT_EQ(GetPrivateProfileSectionNames(names, 20, file), 14u);
    EXPECT_EQ(std::wstring(names, 15), std::wstring(L"One\0Two\0Three\0\0", 15));

    ownHome.write("job.dsd", "[One]\na=other\n");
    EXPECT_EQ(value(file, L"One", L"a"), L"other") << "another program wrote it";
    EXPECT_TRUE(WritePrivateProfileString(L"One", nullptr, nullptr, file));
    EXPECT_EQ(bytesOf(path), "");
}

TEST(IniFiles, TakeAJobOfManySheetsInNoTime)
{
    const ZrString file = zr::fromUtf8(ownHome.folder + "/many.dsd");
    for (int sheet = 0; sheet < 300; ++sheet) {
        for (const wchar_t* key : {L"DWG", L"Layout", L"Setup", L"OriginalSheetPath"})
            WritePrivateProfileString(ZrString::format(L"DWF6Sheet:%d", sheet), key, L"/a/plan.dwg", file);
    }
    EXPECT_EQ(value(file, L"DWF6Sheet:299", L"Setup"), L"/a/plan.dwg");
}

TEST(FileCalls, AnswerAsTheirCallersTest)
{
    const ZrString file = zr::fromUtf8(ownHome.write("folder/a.txt", "12345"));
    const ZrString folder = zr::fromUtf8(ownHome.folder + "/folder");
    EXPECT_EQ(GetFileAttributesW(folder), 16u);
    EXPECT_EQ(GetFileAttributesW(folder + L"/b"), 0xFFFFFFFF);
    EXPECT_FALSE(CopyFile(file, file + L"2", TRUE) && CopyFile(file, file + L"2", TRUE));
    EXPECT_FALSE(MoveFile(file, file + L"2")) << "it never replaces a file";
    EXPECT_FALSE(RemoveDirectory(folder));
    FILETIME written{0, 0x01D00000};
    EXPECT_TRUE(macSetFileTime(file, nullptr, nullptr, &written));
    FILETIME read;
    EXPECT_TRUE(macGetFileTime(file, nullptr, nullptr, &read));
    EXPECT_EQ(read.dwHighDateTime, written.dwHighDateTime);

    wchar_t path[100];
    EXPECT_EQ(GetTempFileName(folder, L"DSDx", 0, path, 100), 1u);
    EXPECT_TRUE(ZrString(path).starts_with(folder + L"/DSD"));
    EXPECT_TRUE(PathFileExists(path));
}

TEST(PathParts, ComeApartAndTogether)
{
    wchar_t drive[3], folder[20], name[20], extension[20], whole[20];
    EXPECT_EQ(_wsplitpath_s(L"/a.b/plan.rev.dwg", drive, 3, folder, 20, name, 20, extension, 20), 0);
    EXPECT_EQ(ZrString(drive) + L"|" + folder + L"|" + name + L"|" + extension, L"|/a.b/|plan.rev|.dwg");
    EXPECT_EQ(_wsplitpath_s(L"/a/planning.dwg", nullptr, 0, nullptr, 0, name, 4, nullptr, 0), 34);
    EXPECT_EQ(_wmakepath_s(whole, 20, L"C", L"dir", L"f", L"txt"), 0);
    EXPECT_STREQ(whole, L"C:dir/f.txt");
    EXPECT_EQ(_wmakepath_s(whole, 2, L"C", nullptr, nullptr, nullptr), 34);
    EXPECT_EQ(_wmakepath_s(nullptr, 2, L"C", nullptr, nullptr, nullptr), 22);
}

TEST(FilesAsObjects, WriteAndReadBack)
{
    const ZrString path = zr::fromUtf8(ownHome.folder + "/object");
    CFile file;
    ASSERT_TRUE(file.Open(path, CFile::modeCreate | CFile::modeWrite));
    CArchive(&file, CArchive::store).Write("12345", 5);
    file.SetLength(3);
    file.Close();
    ASSERT_TRUE(file.Open(path, CFile::modeRead | CFile::shareDenyWrite));
    char text[10];
    EXPECT_EQ(CArchive(&file, CArchive::load).Read(text, 10), 3u);
    file.Write("1", 1);
    EXPECT_TRUE(file.failed());
}

TEST(TextFiles, KeepTheirCharactersInEveryEncoding)
{
    const ZrString path = zr::fromUtf8(ownHome.folder + "/text");
    for (const int encoding : {1, 2, 3, 4}) {
        ZrFILE file;
        file.formatter.encoding = encoding;
        ASSERT_TRUE(file.fopen(path, "w"));
        EXPECT_TRUE(file.fprintf(L"%s %d\r\n\n", L"größe 𝄞", 5));
        EXPECT_TRUE(file.fputws(L"end"));
        EXPECT_TRUE(file.fclose());
        ASSERT_TRUE(file.fopen(path, "r"));
        ZrString line;
        std::wstring all;
        while (file.fgetws(line))
            all += line + L"|";
        EXPECT_EQ(all, L"größe 𝄞 5||end|") << encoding;
    }
}

TEST(SavedFiles, KeepTheLabelsOfTheirFormerSelves)
{
    const std::string path = ownHome.write("plan.dwg", "old");
    if (setxattr(path.c_str(), "user.tag", "red", 3, 0) != 0)
        GTEST_SKIP() << "this file system has no labels";
    const ZrString name = zr::fromUtf8(path);
    {
        const CocoaFileTagSaver tags(name, name);
        std::filesystem::remove(path);
        ownHome.write("plan.dwg", "new");
    }
    EXPECT_EQ(zr::labelsOf(name), (zr::FileLabels{{"user.tag", "red"}}));
}
