/*
 * Scratch files in memory and on disk get numbers written forwards and read backwards, and are
 * then cut short. Lines of text are read from bytes in UTF-8, from a broken sequence and from
 * UTF-16, and arrive as wide letters without the mark at the start. Whoever opens a file closes it
 * again at the end.
 */
#include "database/classic_files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "runtime/utf8.h"
#include "runtime/ZrString.h"
#include "support/temporary_folder.h"

// Written forwards and read from the end, across many blocks, as undo does it.
TEST(ScratchFiles, KeepTheirBytesWhicheverWayTheyAreRead)
{
    for (AFILE* const file : {openTempFileInMemory(L"TEST"), openTempFileOnDisk(L"TEST", nullptr)}) {
        ASSERT_TRUE(file);
        constexpr long long count = 100000; // some 800 KB
        for (long long i = 0; i < count; ++i)
            ASSERT_EQ(file->write(&i, sizeof i), sizeof i);
        // Each number takes 8 bytes, so number i starts at i * 8.
        for (long long i = count - 1, value = 0; i >= 0; --i) {
            ASSERT_TRUE(file->seek(i * 8));
            ASSERT_EQ(file->read(&value, sizeof value), sizeof value);
            ASSERT_EQ(value, i);
        }
        // 20 bytes are asked for below, but just the 12 that remain are read, and the file is at
        // its end.
        file->truncate(12);
        char bytes[20];
        file->rewind();
        EXPECT_EQ(file->read(bytes, sizeof bytes), 12u);
        EXPECT_TRUE(file->atEnd());
        EXPECT_EQ(file->close(), 0);
    }
}

TEST(ScratchFiles, TextIsReadByLinesAlsoOfOldEditors)
{
    AFILE* const file = openTempFileInMemory(L"TEST");
    // E2 announces three bytes, but "(" can't continue them, so E2 is read as a letter by itself.
    // The final zero of the array isn't written.
    const unsigned char broken[] = "\xEF\xBB\xBF"
                                   "\xC3\xA4\xE2\x82\xAC\n\xE2\x28z";
    file->write(broken, sizeof broken - 1);
    file->rewind();
    wchar_t line[20];
    ASSERT_TRUE(afgets(line, 20, file));
    EXPECT_EQ(ZrString(line), L"\u00E4\u20AC\n");
    ASSERT_TRUE(afgets(line, 20, file));
    EXPECT_EQ(ZrString(line), L"\u00E2(z") << "a letter of an old editor";
    EXPECT_FALSE(afgets(line, 20, file));
    cfclose(file);
}

TEST(ScratchFiles, TextIsReadByLinesAlsoInWideLetters)
{
    const std::string path = TemporaryFolder().path() + ".lin";
    const std::u16string text = u"\uFEFF*\u00DCBER\nA,1";
    std::ofstream(path).write(reinterpret_cast<const char*>(text.data()),
                              static_cast<std::streamsize>(2 * text.size()));
    AFILE* const file = AFILE::open(zr::fromUtf8(path), L"r");
    std::filesystem::remove(path);
    ASSERT_TRUE(file);
    wchar_t line[20];
    ASSERT_TRUE(afgets(line, 20, file));
    EXPECT_EQ(ZrString(line), L"*\u00DCBER\n");
    const long long second = file->tell();
    // Reading the second line twice shows that tell() and seek() agree in wide text too.
    for (int i = 0; i < 2; ++i, file->seek(second)) {
        ASSERT_TRUE(afgets(line, 20, file));
        EXPECT_EQ(ZrString(line), L"A,1");
    }
    cfclose(file);
}
