/*
 * Checks the text layer: formatting, shared string buffers, splitting, sorting, and the ways
 * between wide text, UTF-8, old code pages and the escapes of exchange files. The tests mostly
 * pair an input with the exact text expected. Those that set hooks clear them at the end, because
 * hooks are shared by the whole program.
 */
#include "runtime/code_pages.h"
#include "runtime/encoded_text.h"
#include "runtime/hooks.h"
#include "runtime/QnCharFormatter.h"
#include "runtime/utf8.h"
#include "runtime/ZrLocale.h"
#include "runtime/ZrRxUnitStyle.h"
#include "runtime/ZrString.h"
#include "runtime/ZrStringBuf.h"

#include <algorithm>

namespace
{

enum class Colour { Red = 1 };

// Holds the string itself, so that the result of a format call outlives the initializer.
struct Case {
    ZrString written;
    const wchar_t* expected;
};

} // namespace

TEST(Texts, ConversionsFollowTheTextAndValuesBringTheirKind)
{
    const std::wstring name = L"Größe";
    // The value's own type decides what is written when the conversion doesn't fit it: %d with a
    // text gives the text, and %f with the integer 2 gives 2.000000. A star takes its width from
    // the values, so 4 and 7 give a 7 in four places, and a lone % at the end is dropped.
    const Case cases[] = {
        {ZrString::format(L"%s has %d of %ls", name, 3, ZrString(L"these")), L"Größe has 3 of these"},
        {ZrString::format(L"%hs %S", "Größe", "Größe"), L"Größe Größe"},
        {ZrString::format(L"[%6s] [%-6.2s] [%*d] [%-*d]", L"abc", L"abc", 4, 7, 3, 7),
         L"[   abc] [ab    ] [   7] [7  ]"},
        {ZrString::format(L"%x %X %#o %u", -1, 255ull, 8, -1), L"ffffffff FF 010 4294967295"},
        {ZrString::format(L"%I64d %lld %ld", 1ll << 40, -(1ll << 40), 5L), L"1099511627776 -1099511627776 5"},
        {ZrString::format(L"%.3f %08.2f %g %e", 2.0005, -1.5, 1e10, 1500.0),
         L"2.001 -0001.50 1e+10 1.500000e+03"},
        {ZrString::format(L"%c%lc%c", L'ä', L'b', 99), L"äbc"},
        {ZrString::format(L"%2$s before %1$s, 100%%", L"a", L"b"), L"b before a, 100%"},
        // Texts that don't fit their values
        {ZrString::format(L"%d %f %s %s", L"text", 2, 2, 2.5), L"text 2.000000 2 2.5"},
        {ZrString::format(L"%d|%s|%", nullptr), L"|0|"},
        {ZrString::format(L"%d", Colour::Red), L"1"},
        {ZrString::format(L"%.300f", 0.0).substr(290), L"000000000000"},
    };
    for (const auto& [written, expected] : cases)
        EXPECT_STREQ(written.c_str(), expected);

    wchar_t small[4];
    // The size counts the terminator, so three of the five digits fit, and the result is the
    // number written, not the number needed.
    EXPECT_EQ(zr::formatInto(small, 4, L"%d", {12345}), 3u);
    EXPECT_STREQ(small, L"123");
}

TEST(Texts, CopiesShareUntilOneChanges)
{
    ZrString text(L"abc");
    const ZrString copy = text;
    // Compares addresses: a copy shares the buffer until one side is changed.
    EXPECT_EQ(copy.c_str(), text.c_str());
    text += text;
    // The inserted text lies in the string's own buffer, which may move or shift during the call.
    // From abcabc, the bc at 4 goes in at 3 and gives abcbcabc, then the first letter becomes x.
    text.insert(3, text.c_str() + 4).setAt(0, L'x');
    EXPECT_EQ(text, L"xbcbcabc");
    EXPECT_EQ(copy, L"abc");
    // Again a piece of the string itself: the last two of eight characters, bc, are added to the
    // end.
    text.append(text.c_str() + 6);
    EXPECT_EQ(text, L"xbcbcabcbc");
    EXPECT_EQ(text.replaceAll(L"bc", L"-"), L"x--a--");
    EXPECT_EQ((copy + L'd' + L"e" + copy).substr(2, 4), L"cdea");
    EXPECT_TRUE(copy < L"abd" && L"abb" < copy && ZrString() < copy && copy.equalsNoCase(L"ABC"));
}

TEST(Texts, PiecesBetweenSeparators)
{
    const ZrString folders(L";;a;b c;;");
    std::vector<std::wstring> pieces;
    // The position is both the cursor and the end mark. It turns negative when no piece is left,
    // so it has to be tested after the call and before the piece is kept. Empty pieces between
    // separators are skipped.
    for (int position = 0;;) {
        const ZrString piece = folders.tokenize(L";", position);
        if (position < 0)
            break;
        pieces.emplace_back(piece);
    }
    EXPECT_EQ(pieces, (std::vector<std::wstring>{L"a", L"b c"}));
    EXPECT_EQ(ZrString(L" \t a b \n").trim(), L"a b");
    EXPECT_TRUE(ZrString(L"   ").trimRight().empty());
}

TEST(Texts, AllBytesOfFileNamesComeBack)
{
    // File names on Linux may hold bytes that are no valid UTF-8, and a name that changed on the
    // way back would no longer open its file. The literal below is split because the escape would
    // otherwise swallow the e as a further hexadecimal digit.
    const std::string good = "Größe 图 \U0001F4D0.dwg";
    EXPECT_EQ(zr::fromUtf8(good), L"Größe 图 \U0001F4D0.dwg");
    // Latin 1, overlong, half a pair, cut
    for (const std::string& bytes : {good,
                                     std::string("Gr\xF6\xDF"
                                                 "e"),
                                     std::string("\xC0\x80\xED\xA0\x80\xE2\x82")})
        EXPECT_EQ(zr::toUtf8(zr::fromUtf8(bytes)), bytes);
}

TEST(Texts, SortAsPeopleExpect)
{
    // Accents and case count less than the letters: é stands right after e and before f, and b
    // comes before B1 as the shorter text.
    std::vector<ZrString> names{L"b", L"é", L"B1", L"f", L"_x", L"e", L"a b", L"10", L"ab"};
    std::sort(names.begin(), names.end(),
              [](const auto& a, const auto& b) { return a.collateNoCase(b) < 0; });
    EXPECT_EQ(names, (std::vector<ZrString>{L"_x", L"10", L"a b", L"ab", L"b", L"B1", L"e", L"é", L"f"}));
    EXPECT_EQ(ZrString(L"Wall").collateNoCase(L"WALL"), 0);
}

TEST(Texts, TypedNamesLoseBlanksAndDecomposedAccents)
{
    // The u and the separate diaeresis after it become one character, and the blanks at both ends
    // go.
    ZrStringBuf name(L"  Tu\u0308r ");
    EXPECT_FALSE(name.isNormalized());
    name.normalizeInternal();
    EXPECT_EQ(name, L"Tür");
}

TEST(Texts, NumbersFollowTheDrawingsUnits)
{
    // Shows in its output which values arrive: the mode after an apostrophe, the word in
    // hexadecimal after a star.
    struct Feet : ZrRxUnitStyle {
        ZrString write(double value, int mode) const override
        {
            return ZrString::format(L"%g'%d", value, mode);
        }
        ZrString writeByWord(double value, int word) const override
        {
            return ZrString::format(L"%g*%x", value, word);
        }
    } const feet;
    // Without a unit style, q writes four decimals here, whatever precision was asked for, but it
    // does keep the width of 8.
    EXPECT_EQ(ZrString::format(L"(%.12q0, %8.3q2)", 1.5, 2.0), L"(1.5000,   2.0000)");
    zrrxHooks().unitStyle = &feet;
    // The digit after q goes to write as the mode. A star takes the word from the values instead,
    // ahead of the number itself, so 0x4003 and 2.0 lead to writeByWord.
    EXPECT_EQ(ZrString::format(L"%.12q0 and %.12q* %s", 1.5, 0x4003, 2.0, L"end"), L"1.5'0 and 2*4003 end");
    // The hook points to a local object and must not outlast it.
    zrrxHooks() = {};
}

TEST(Texts, OldFilesKeepTheirCharacters)
{
    EXPECT_EQ(zr::fromCodePage("Gr\xF6\xDF"
                               "e \x80",
                               30),
              L"Größe €");
    // What the page lacks becomes a question mark, or an escape when that is asked for. A
    // character beyond 16 bits is escaped as its two surrogate halves: U+20BB7 gives D842 and
    // DFB7.
    EXPECT_EQ(zr::toCodePage(L"図 é", 38), "\x90\x7D ?");
    EXPECT_EQ(zr::toCodePage(L"図 é", 30, zr::Unknown::Escape), "\\U+56F3 \xE9");
    EXPECT_EQ(zr::toCodePage(L"\U00020BB7", 30, zr::Unknown::Escape), "\\U+D842\\U+DFB7");
    EXPECT_EQ(zr::fromCodePage("a\xFF"
                               "b",
                               1),
              L"a\xFFFD"
              L"b");
    int id = 0;
    EXPECT_TRUE(CodePageIdUtilities::getCodePageIdFromName(L"ansi_1251", id) && id == 29);
    EXPECT_TRUE(ZrCodePage::CodePageIdToCharSet(29) == 204 && ZrCodePage::LanguageToCharSet(0x0419) == 204);
    // The same letter counts for one language and not for another.
    EXPECT_TRUE(ZrCodePage::LanguageFromUnicode(L'Ж', 0x0419) &&
                !ZrCodePage::LanguageFromUnicode(L'Ж', 0x0409));
    EXPECT_TRUE(IsUtf8Buffer("\xC3\xA9", 2) && !IsUtf8Buffer("\xE9", 1));
    for (int page = 1; page <= 44; ++page)
        EXPECT_TRUE(zr::knowsCodePage(page)) << page;

    // Two escaped surrogate halves join into one character. In \M+182A0 the first digit chooses
    // the page and the rest are the bytes. Malformed or cut escapes stay as they are, and in
    // writing only characters missing from the page are escaped, so é stays.
    const Case escapes[] = {
        {QnCharFormatter::fromCIFMIF(L"\\U+00e9t\\u+00E9"), L"été"},
        {QnCharFormatter::fromCIFMIF(L"\\U+D842\\U+DFB7"), L"\U00020BB7"},
        {QnCharFormatter::fromCIFMIF(L"\\M+182A0\\M+10041"), L"あA"},
        {QnCharFormatter::fromCIFMIF(L"\\U+00G1 \\M+60041 \\U+00"), L"\\U+00G1 \\M+60041 \\U+00"},
        {QnCharFormatter::wcharNonNativeToCIF(L"Ωé", 30), L"\\U+03A9é"},
    };
    for (const auto& [written, expected] : escapes)
        EXPECT_STREQ(written.c_str(), expected);
    wchar_t two[2];
    EXPECT_EQ(QnCharFormatter::wcharFromCIFMIF(L"abc", two, 2), 2);
    // Without a buffer the call only measures: A, b and the terminator make 3.
    EXPECT_EQ(QnCharFormatter::wcharFromCIFMIF(L"\\U+0041b", nullptr, 0), 3);
}

TEST(Texts, OldOnesAreReadAsTheLanguageOfTheUserWroteThem)
{
    // Each text is encoded with the page named last, and that page must be found again from the
    // bytes and the user's locale alone.
    const struct {
        const char* locale;
        const wchar_t* text;
        const wchar_t* encoding;
    } cases[] = {{"ru_RU", L"Стена 12 м", L"ANSI_1251"},
                 {"ru", L"Стена 12 м", L"DOS866"},
                 {"pl_PL", L"ściana zewnętrzna", L"ANSI_1250"},
                 {"cs_CZ", L"Příčka, dveře", L"DOS852"},
                 {"cs_CZ", L"Schodiště", L"DOS852"},
                 {"cs_CZ", L"List č. 3", L"ANSI_1250"},
                 {"el_GR", L"Τοίχος", L"ANSI_1253"},
                 {"tr_TR", L"Dış kapı", L"ANSI_1254"},
                 {"ja_JP", L"M12 壁の厚さ", L"ANSI_932"},
                 {"zh_CN", L"外墙 A点", L"ANSI_936"},
                 {"zh_TW", L"外牆厚度", L"ANSI_950"},
                 // what others have sent
                 {"ru_RU", L"Größe der Tür: Ø20, à 5 m²", L"ANSI_1252"},
                 {"pl_PL", L"Größe der Tür", L"ANSI_1252"},
                 {"pl_PL", L"Fläche 20 m²", L"ANSI_1252"}, // "Flńche" in DOS
                 {"cs_CZ", L"Länge, Straße, Öffnung, Tür", L"ANSI_1252"},
                 {"cs_CZ", L"Ø50", L"ANSI_1252"},
                 {"ja_JP", L"Größe der Tür, où créée", L"ANSI_1252"},
                 {"de_DE", L"Größe der Tür", L"ANSI_1252"}};
    for (const auto& each : cases) {
        int codePage = 0;
        // Asserted, since an unknown name would leave no page to encode the text with.
        ASSERT_TRUE(CodePageIdUtilities::getCodePageIdFromName(each.encoding, codePage));
        const int read = zr::codePageOfUser("0\nTEXT\n" + zr::toCodePage(each.text, codePage) + "\n0\n",
                                            zr::TextsFrom::DosToo, each.locale);
        EXPECT_STREQ(CodePageIdUtilities::codePageNameFromId(read), each.encoding) << each.locale;
    }
}

TEST(Texts, LocalesOfAllSpellings)
{
    EXPECT_EQ(ZrLocale(L"de_AT.UTF-8").name(), L"de-AT");
    // The C locale names no language, so American English stands in for it.
    EXPECT_EQ(ZrLocale(L"C").name(), L"en-US");
    EXPECT_EQ(ZrLocaleService::getWinLCIDFromLocaleClass(ZrLocale(L"ja")), 1041);
    EXPECT_EQ(ZrLocaleService::getWinLCIDFromLocaleClass(ZrLocale()), 1033);
}
