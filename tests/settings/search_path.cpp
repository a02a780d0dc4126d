/*
 * Checks how files are found along an ordered list of folders, and a few text helpers beside it.
 * The SearchPath tests share three real folders under the temporary directory, with some names in
 * more than one of them, so the folder a result lies in shows which rule was applied. The error
 * code and message belong to the last search, so they must be asked for before the next one. The
 * remaining tests work on plain strings and touch no files.
 */
#include "settings/search_path.h"
#include "pal/FileSystem.h"
#include "runtime/utf8.h"
#include "settings/folder_list.h"
#include "settings/product_texts.h"
#include "settings/program_folders.h"
#include "support/own_home.h"

namespace
{
namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

// Three folders; every file holds a letter.
class SearchPath : public testing::Test
{
protected:
    SearchPath() : root(FileSystem::temp_directory_path() + L"/search_test")
    {
        for (const wchar_t* folder : {L"/one", L"/two", L"/three"}) {
            FileSystem::create_directories(root + folder);
            path.AppendPath(root + folder);
        }
        for (const wchar_t* file : {L"/one/only.lsp", L"/one/a.lin", L"/two/a.lin", L"/two/sub.pat",
                                    L"/three/Mixed.SHX", L"/three/a.lin", L"/three/only.lsp"})
            zr::replaceFile(root + file, "x");
    }

    // Cuts off the root, so results read like /two/a.lin on any machine.
    ZrString found(const wchar_t* name, int flags = 0)
    {
        ZrString file;
        return path.FindExactName(name, file, flags) ? file.substr(root.size()) : ZrString(L"none");
    }

    const ZrString root;
    ZrSearchPath path;
};

TEST_F(SearchPath, TakesTheFirstFolderThatCounts)
{
    // a.lin lies in all three folders, so the flags alone decide: skipping the first gives /two,
    // and skipping all three gives none.
    const struct {
        const wchar_t* name;
        int flags;
        const wchar_t* file;
    } cases[] = {
        {L"a.lin", 0, L"/one/a.lin"},
        {L"a.lin", SearchFlag::SkipFirst, L"/two/a.lin"},
        {L"a.lin", SearchFlag::LastFirst, L"/three/a.lin"},
        {L"a.lin", SearchFlag::SkipFirst | SearchFlag::SkipSecond | SearchFlag::SkipLast, L"none"},
        {L"mixed.shx", 0, L"/three/Mixed.SHX"}, // with its spelling on disk
        {L"only.lsp", 0, L"/three/only.lsp"},   // code never comes from the first two
        {L"gone.lin", 0, L"none"},
        {L"", 0, L"none"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(found(test.name, test.flags), test.file) << zr::toUtf8(test.name) << " " << test.flags;
}

// Who reads that a file isn't in a folder where it lies looks in vain for his mistake.
TEST_F(SearchPath, NamesTheFileAsItWasAskedFor)
{
    // a.lin exists in each folder, but neither of these names leads to it.
    for (const wchar_t* const name : {L"/gone/a.lin", L"sub/a.lin"}) {
        ZrString text;
        found(name, 0);
        EXPECT_GT(path.FormatLastErrorMsg(text, ZrSearchPath::kWithFolders), 0);
        EXPECT_TRUE(text.starts_with(L"\"" + ZrString(name) + L"\"")) << zr::toUtf8(text);
        // Only the relative name was looked for along the path, so only its message lists folders,
        // on indented lines.
        EXPECT_EQ(text.find(L"\n  ") != ZrString::npos, *name != L'/') << zr::toUtf8(text);
    }
}

TEST_F(SearchPath, CompletesOrRefusesExtensions)
{
    ZrString file;
    EXPECT_TRUE(path.FindExactExtension(L"a", L"lin", file, 0));
    // An extension other than the wanted one is refused here, while FindAlternateExtension takes
    // it as it stands.
    EXPECT_FALSE(path.FindExactExtension(L"sub.pat", L"lin", file, 0));
    EXPECT_EQ(path.LastErrorCode(), ZrSearchPath::kInvalidName);
    EXPECT_TRUE(path.FindAlternateExtension(L"sub.pat", L"lin", file, 0));
    EXPECT_TRUE(path.FindAlternateExtension(L"sub", L"pat", file, 0));
}

TEST_F(SearchPath, OfSeveralNamesGivesThoseInTheEarliestFolder)
{
    ZrArray<ZrString> files;
    // The search starts at /two, which has two of the three names, and stops there. Mixed.SHX is
    // left out although it was asked for first, as it lies in /three.
    EXPECT_TRUE(path.FindExactNameMulti({L"Mixed.SHX", L"sub.pat", L"a.lin"}, files, SearchFlag::SkipFirst));
    EXPECT_EQ(files, (ZrArray<ZrString>{root + L"/two/sub.pat", root + L"/two/a.lin"}));
}

TEST(Folders, AreKeptOnceAndInOrder)
{
    // Empty entries go and the first of equal ones stays; /B is kept because case counts.
    EXPECT_EQ(withoutDoubles(L"/b;/a;;/b;/B;/a;"), L"/b;/a;/B");
    EXPECT_EQ(withoutDoubles(L""), L"");
    EXPECT_EQ(joinFolders(L"/a;", L"/b"), L"/a;/b");
}

TEST(DeviceNames, AreKnown)
{
    // Case doesn't matter, and lpt2x counts despite its extra letter; COM without a digit doesn't.
    for (const wchar_t* name : {L"COM1", L"lpt2x", L"clock$", L"NUL"})
        EXPECT_TRUE(is_device_name(name)) << zr::toUtf8(name);
    for (const wchar_t* name : {L"COM", L"CONSOLE", L"comb", L""})
        EXPECT_FALSE(is_device_name(name)) << zr::toUtf8(name);
}

TEST(LongTexts, BreakAfterWhiteSpace)
{
    using Lines = ZrArray<ZrString>;
    // The space stays at the end of its line: "aaa " takes 4 of 5 places, and bbb no longer fits.
    EXPECT_EQ(ZrCoreStringUtils::wrapString(L"aaa bbb ccc", 5), (Lines{L"aaa ", L"bbb ", L"ccc"}));
    // The ideographic space is a break too. An x has to follow it, since a letter up to f would be
    // read as part of the escape.
    EXPECT_EQ(ZrCoreStringUtils::wrapString(L"aaa\x3000xxx", 5), (Lines{L"aaa\x3000", L"xxx"}));
    // Without a space the text is cut hard, into 10, 10 and 5.
    EXPECT_EQ(ZrCoreStringUtils::wrapString(ZrString(25, L'x'), 10).length(), 3);
    // A width of 0 means no wrapping.
    EXPECT_EQ(ZrCoreStringUtils::wrapString(L"any text", 0), (Lines{L"any text"}));
    EXPECT_EQ(ZrCoreStringUtils::replaceProductMacroStrings(L"%PROGRAM% %program%"), L"zorv %program%");
}

} // namespace
