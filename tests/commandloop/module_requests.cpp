// Small things that modules ask for, between their commands and in them.
#include "support/Drafting.h"

#include "modules/commands/running_modules.h"
#include "modules/graphics/program_screen.h"
#include "modules/prompts/ZrEdUtilKeywordConverter.h"
#include "runtime/utf8.h"
#include "throat/CCmdThroat.h"

// Local words stand before the underscore and global ones after it, paired by position. So y finds
// Yes by its short form and gives Ja, in full and whatever the case. Spaces around a word are
// ignored, and an unknown word gives an empty text.
TEST(KeywordConverter, FindsTheLocalWord)
{
    const ZrEdUtilKeywordConverter words(L"Ja,J Nein _ Yes,Y No");
    for (const auto& [global, local] :
         {std::pair(L"y", L"Ja"), {L" No ", L"Nein"}, {L"Maybe", L""}, {L"", L""}})
        EXPECT_EQ(words.localKeywordFromGlobal(global), local) << zr::toUtf8(global);
    // Without an underscore the words serve as both global and local.
    EXPECT_EQ(ZrEdUtilKeywordConverter(L"Yes No").localKeywordFromGlobal(L"Yes"), L"Yes");
}

using ModuleRequests = Drafting;

// The text is dropped before the loop reads it, so LINE doesn't start and the prompt is the plain
// one afterwards.
TEST_F(ModuleRequests, DropWhatWasTypedAhead)
{
    inCommand([] {
        GetActiveCmdThroat()->stuff_keyboard(L"LINE 0,0 1,1 ", false, false);
        EXPECT_EQ(zredEatCommandThroat(), 1);
        EXPECT_EQ(GetActiveCmdThroat()->bufferSize(), 0);
    });
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(ModuleRequests, RedrawAPartOfAViewport)
{
    // Corners far outside any view are accepted; only a viewport number that doesn't exist is an
    // error.
    const double corner[] = {0, 0}, opposite[] = {1e12, -1e12};
    EXPECT_EQ(zredUpdate(variable<int>(L"CVPORT"), corner, opposite), ListStatus::Normal);
    EXPECT_EQ(zredUpdate(77, corner, opposite), ListStatus::Error);
}
