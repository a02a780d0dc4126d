/*
 * Checks that the state of a document follows it when another one becomes current. Values such as
 * ix and calldepth live in process-wide variables while their document is in front, and in its
 * ZrDocGlobals otherwise. The remaining tests work on a ZrDocGlobals that is never made current.
 */
#include <gtest/gtest.h>

#include "application/document_variables.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "geometry/classic_transforms.h"
#include "throat/command_processors.h"
#include "viewports/ZrViewport.h"

namespace
{
// As the document switch does it.
void makeCurrent(ZrDocGlobals& next)
{
    // The leaving document must collect its values first, because toGlobals of the next one
    // overwrites the same variables.
    if (ZrDocGlobals* current = GetDocGlobals())
        current->fromGlobals();
    SetDocGlobals(&next);
    next.toGlobals();
}

// The one that the other tests work in.
struct DocumentInFront {
    ~DocumentInFront()
    {
        // makeCurrent can't be used here: it would call fromGlobals on the test's last document,
        // which has already been destroyed.
        SetDocGlobals(globals);
        if (globals)
            globals->toGlobals();
    }
    ZrDocGlobals* globals = GetDocGlobals();
};

// Adds its letter when it is destroyed, so the text shows the order of destruction.
struct LastWord {
    ~LastWord() { *words += word; }
    std::string* words = nullptr;
    char word = ' ';
};
struct FirstPart : LastWord {
};
struct SecondPart : LastWord {
};
} // namespace

TEST(DocumentState, ReturnsWithItsDocument)
{
    // Declared first so that it is destroyed last, after both local documents.
    const DocumentInFront comesBack;
    const auto firstSheet = std::make_shared<ZrViewport>(), secondSheet = std::make_shared<ZrViewport>();
    ZrDocGlobals first(nullptr, firstSheet);
    ZrDocGlobals second(nullptr, secondSheet);
    makeCurrent(first);
    ix = 3.5;
    calldepth = 2;
    EXPECT_EQ(swinddata, firstSheet.get());

    makeCurrent(second);
    EXPECT_EQ(ix, 0);
    EXPECT_EQ(calldepth, 65535);
    EXPECT_EQ(swinddata, secondSheet.get());
    first.SetIntersectionX(4.5); // a document that isn't current changes alone
    EXPECT_EQ(ix, 0);

    makeCurrent(first);
    // The switch to second stored 3.5 in first, and the setter then replaced it with 4.5.
    EXPECT_EQ(ix, 4.5);
    EXPECT_EQ(calldepth, 2);
    EXPECT_EQ(first.GetIntersectionX(), 4.5);
}

TEST(DocumentState, EndsItsPartsInReverse)
{
    std::string words;
    {
        ZrDocGlobals globals(nullptr);
        globals.part<FirstPart>().words = &words;
        globals.part<FirstPart>().word = '1';
        globals.part<SecondPart>().words = &words;
        globals.part<SecondPart>().word = '2';
    }
    EXPECT_EQ(words, "21");
}

TEST(DocumentState, KeepsTheFirstCommandProcessor)
{
    ZrDocGlobals globals(nullptr);
    auto& processors = globals.part<CommandProcessors>();
    processors.push();
    processors.push();
    // Two pushes give 3, so one processor was there from the start. Two pops leave that one, and a
    // third ends the process.
    EXPECT_EQ(processors.count(), 3);
    processors.pop();
    processors.pop();
    EXPECT_DEATH(processors.pop(), "");
}

TEST(DocumentState, RefusesWhatCantBeUndoneOrDoesntFit)
{
    ZrDocGlobals globals(nullptr);
    EXPECT_EQ(globals.SetPolygonSides(7, 0), Zorv::eOk);
    EXPECT_EQ(globals.SetPolygonSides(8, SetVariable::Undo), Zorv::eNoDocument); // nowhere to record it
    EXPECT_EQ(globals.GetPolygonSides(), 7);
    // 34 characters still fit; 35 are refused and the old name stays.
    EXPECT_EQ(globals.SetHatchPatternName(std::wstring(34, L'a').c_str(), 0), Zorv::eOk);
    EXPECT_EQ(globals.SetHatchPatternName(std::wstring(35, L'b').c_str(), 0), Zorv::eBadArgument);
    EXPECT_EQ(globals.GetHatchPatternName(), std::wstring(34, L'a').c_str());
}
