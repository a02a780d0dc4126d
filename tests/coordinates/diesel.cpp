/*
 * Evaluates DIESEL texts inside a command and compares both the result and the status with a
 * table. Success gives 0, an unfinished call or one with too many operands a positive number, and
 * an unclosed quote -1. Errors within a call are written into the result, and what follows goes on
 * being evaluated.
 */
#include "support/Drafting.h"

#include "coordinates/diesel.h"
#include "runtime/utf8.h"

using Expressions = Drafting;

TEST_F(Expressions, ReplaceCallsInTexts)
{
    set(L"ORTHOMODE", 1);
    const std::string many(300, 'x');
    // Equality allows for 1.0000001 against 1, while <= doesn't. The fraction .5625 of a day
    // counts from midnight: 13.5 hours, half past one.
    const struct {
        std::string text, result;
        int status = 0; // 1: any position
    } cases[] = {
        {"Layer $(getvar,clayer), ortho $(if,$(getvar,orthomode),on,off)", "Layer 0, ortho on"},
        {"$(+,1,2) $(/,7,2) $(*) $(-,1,0.5,0.25)", "3 3.5 1 0.25"},
        {"$(/,1,0)$(FOO,1)$(+,a) go on", " $(/,[])  $(FOO)[]  $(+,[])  go on"},
        {"$(=,1,1.0000001)$(<=,1.0000001,1)$(!=,1,2)$(>,2,1)", "1011"},
        {"abc$(+,1", "abc$?", 1},
        {"$(+,1,2,3,4,5,6,7,8,9,10)", "$?", 1},
        {many, many.substr(0, 237) + " $(++)"},
        {"$(upper,$(nth,0," + std::string(200, 'y') + "))" + std::string(100, 'z'),
         std::string(200, 'Y') + std::string(37, 'z') + " $(++)"},
        {R"~("$(+,1,2)" """")~", "$(+,1,2) \""},
        {"\"open", "open", -1},
        {"$(substr,abcdef,2,3)$(substr,abc,0)$(substr,abc)", "bcd $(SUBSTR,[]) "},
        {R"~($(index,1,"a,b,c")$(index,5,"a,b")$(nth,1,a,b,c)$(nth,3,a,b,c))~", "bb $(NTH,[]) "},
        {"$(if,0,yes)$(if,1,yes,$(/,1,0))", "yes"},
        {"$(and)$(or)$(and,0x0F,6)$(xor,6,3)", "1065"},
        {"$(strlen,four)$(fix,-2.9)$(eq,a,A)", "4-20"},
        {R"~($(eval,"$(+,1,2)"))~", "3"},
        {"$(rtos,2.5,2,3) $(rtos,15,4,0) $(angtos,0.7853981634,0,1)", "2.500 1'-3\" 45.0"},
        {"$(edtime,2459581.5625,DDDD D MONTH YYYY H:MM:SS am/pm)", "Saturday 1 January 2022 1:30:00 pm"},
        {"$(linelen)$(linelen,1)", "240 $(LINELEN,[]) "},
    };
    inCommand([&] {
        for (const auto& c : cases) {
            ZrString result;
            const int status = diesel(zr::fromUtf8(c.text), result);
            // Question marks are replaced because two of them before a closing bracket form a
            // trigraph, which could change the expected texts.
            EXPECT_EQ(zr::toUtf8(result.replaceAll(L"?\?", L"[]")), c.result) << c.text;
            EXPECT_TRUE(c.status == 1 ? status > 0 : status == c.status) << c.text << ": " << status;
        }
        EXPECT_TRUE(zredIsDiesel(L"a $(b"));
        // A call inside quotes is plain text.
        EXPECT_FALSE(zredIsDiesel(L"a \"$(b\""));
    });
}
