/*
 * Checks that the order of texts follows the language and the options, and that characters get the
 * right type bits.
 */
#include "pal/Locale.h"

using namespace Quenlark::Zorvexa::PAL;

TEST(Texts, CompareAsTheLanguageSorts)
{
    struct {
        const wchar_t* language;
        int options;
        const wchar_t* a;
        const wchar_t* b;
        int sign;
    } const cases[] = {
        {L"de-DE", 0, L"zebra", L"Äpfel", 1},  {L"sv-SE", 0, L"zebra", L"äpple", -1},
        {L"de-DE", 1, L"LINE", L"line", 0},    {L"de-DE", 0, L"LINE", L"line", 1},
        {L"de-DE", 1, L"Layer", L"Läyer", -1}, {L"de-DE", 7, L"a-b", L"ÄB", 0},
        {L"hr-HR", 8, L"NJ", L"nj", 0},
    };
    for (const auto& each : cases) {
        const int result = String::compareString(ZrLocale(each.language), each.options, each.a, each.b);
        // Only the sign of the result counts, so it is brought to -1, 0 or 1 first.
        EXPECT_EQ((result > 0) - (result < 0), each.sign) << ZrString(each.a).c_str() << " " << each.options;
    }
    // The mask keeps two bits: ä has one of them, the delete character both.
    EXPECT_EQ(String::getStringType(L'ä') & 0x220, 0x200u);
    EXPECT_EQ(String::getStringType(L'\x7F') & 0x220, 0x220u);
    EXPECT_EQ(String::getStringType(0x378) & 0x220, 0u) << "no character has that number";
}
