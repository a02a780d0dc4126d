// Questions that applications ask through objects.
#include "support/Drafting.h"

#include "modules/prompts/ZrEdPrompt.h"
#include "modules/prompts/ZrEdPromptFile.h"

class PromptObjects : public Drafting
{
protected:
    // The command starts first and waits, then the typed answer ends it, so the results that the
    // callable captured by reference can be read once this returns.
    template <class Ask> void ask(Ask ask, std::string_view answer)
    {
        said();
        inCommand(ask);
        type(answer);
    }
};

TEST_F(PromptObjects, ShowWordsAndDefaults)
{
    ZrEdPromptDistance prompt;
    // The capitals and digits in the brackets tell which word of an option is shown: "(X) any"
    // becomes X and "hidden Value" becomes Value. The second argument gives the global names in
    // the same order, which follow the underscore.
    EXPECT_TRUE(
        prompt.setMessageAndKeywords(L"Radius  [Diameter/2Points/(X) any/hidden Value]", L"D 2P X V"));
    EXPECT_EQ(prompt.keywordCollection().initGetString(), L"Diameter 2Points X Value _ D 2P X V");
    prompt.setKeywordVisible(L"V", false);
    prompt.setKeywordEnabled(L"X", false);
    EXPECT_TRUE(prompt.setDefaultKeyword(L"D"));
    // A disabled keyword can't be the default, so D stays.
    EXPECT_FALSE(prompt.setDefaultKeyword(L"X"));
    EXPECT_EQ(prompt.displayString(), L"Radius [Diameter/2Points] <Diameter>: ");
    // A default value takes the place of the default keyword between the angle brackets.
    prompt.setDefaultValue(2.5);
    prompt.setUseDefaultValue(true);
    EXPECT_EQ(prompt.displayString(), L"Radius [Diameter/2Points] <2.5000>: ");
    EXPECT_FALSE(prompt.setMessageAndKeywords(L"Radius [one/two]", L"One Two")); // nothing to type
    // The refused call also drops the keywords that were set before.
    EXPECT_EQ(prompt.keywordCollection().count(), 0);
    const auto read = ZrEdKeywordCollection::fromInitGetString(L"Ja Nein _ Yes No");
    EXPECT_EQ(read.displayString(false), L"[Ja/Nein]");
    // Two local names against one global name don't pair up, so the collection stays empty.
    EXPECT_EQ(ZrEdKeywordCollection::fromInitGetString(L"Ja Nein _ Yes").count(), 0);
}

TEST_F(PromptObjects, ReadValues)
{
    ZrEdPromptDistance distance;
    distance.setMessageAndKeywords(L"Radius [Diameter]", L"D");
    distance.setDefaultValue(2.5);
    distance.setUseDefaultValue(true);
    distance.setAllowNone(false); // a default counts all the same
    distance.setAllowNegative(false);
    distance.setBasePoint({1, 1, 0});
    distance.setUseBasePoint(true);
    ZrEdPromptDoubleResult size;
    const auto askDistance = [&] { distance.getDistance(size); };
    ask(askDistance, "\n");
    EXPECT_EQ(size.status(), Zorv::eNormal);
    EXPECT_EQ(size.value(), 2.5);
    // The negative number is refused and the question stays open; 4,5 is then measured from the
    // base point 1,1, which gives sides of 3 and 4 and a distance of 5.
    ask(askDistance, "-2\n4,5\n");
    EXPECT_EQ(size.value(), 5);
    ask(askDistance, "d\n");
    EXPECT_EQ(size.status(), Zorv::eKeyword);
    // The result is the global name, whatever case the user typed.
    EXPECT_EQ(size.resultString(), L"D");

    ZrEdPromptInteger integer;
    integer.setLowerLimit(1);
    integer.setUpperLimit(10);
    integer.setLowerUpperLimitsChecked(true);
    ZrEdPromptIntegerResult count;
    // 11 is above the upper limit, so only 7 gets through.
    ask([&] { integer.getInteger(count); }, "11\n7\n");
    EXPECT_EQ(count.value(), 7);

    ZrEdPromptString text;
    text.setDefaultValue(L"usual");
    text.setUseDefaultValue(true);
    text.setAllowSpaces(true);
    ZrEdPromptResult typed;
    ask([&] { text.getString(typed); }, "\n");
    EXPECT_EQ(typed.resultString(), L"usual");
    ask([&] { text.getString(typed); }, "two words\n");
    EXPECT_EQ(typed.resultString(), L"two words");

    ZrEdPromptKeyword word;
    word.setMessageAndKeywords(L"Kind [Arc/Line]", L"A L");
    word.setDefaultKeyword(L"L");
    ZrEdPromptKeywordResult kind;
    ask([&] { word.getKeyword(kind); }, "\n");
    EXPECT_EQ(kind.status(), Zorv::eNormal);
    // The index counts from 0, so L, the second keyword, is 1.
    EXPECT_EQ(kind.index(), 1);
    ask([&] { word.getKeyword(kind); }, "arc\n");
    EXPECT_EQ(kind.value(), L"A");

    ZrEdPromptPoint point;
    point.setAllowNone(false);
    ZrEdPromptPointResult place;
    ask([&] { point.getPoint(place); }, "3,4\n");
    EXPECT_EQ(place.value(), ZrGePoint3d(3, 4, 0));
    // This goes without ask() because the question is to be cancelled, not answered by keys.
    inCommand([&] { point.getPoint(place); });
    cancel();
    EXPECT_EQ(place.status(), Zorv::eCancel);
}

TEST_F(PromptObjects, ReadNamesOfFiles)
{
    ZrEdPromptSaveFile prompt;
    prompt.setMessage(L"Name of the plan");
    EXPECT_EQ(prompt.dialogName(), L"Name_of_the_plan");
    // Descriptions and patterns alternate, and a semicolon separates patterns of one entry. A bare
    // name takes the extension of the first pattern, while plan.dxb keeps its own because the
    // second entry lists it.
    prompt.setFilter(L"Drawing|*.dwg|Exchange|*.dxf;*.dxb");
    prompt.setPreferCommandLine(true);
    ZrEdPromptFileNameResult file;
    const auto askName = [&] { prompt.getFileNameForSave(file); };
    ask(askName, "plan\n");
    EXPECT_EQ(file.status(), Zorv::eNormal);
    EXPECT_EQ(file.resultString(), L"plan.dwg");
    ask(askName, "plan.dxb\n");
    EXPECT_EQ(file.resultString(), L"plan.dxb");
    inCommand(askName);
    cancel();
    EXPECT_EQ(file.status(), Zorv::eCancel);
}
