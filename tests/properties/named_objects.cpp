#include "support/Drafting.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbLinetypeTableRecord.h"

using NamedObjects = Drafting;

TEST_F(NamedObjects, DashesAreLongerInDrawingsInMillimetres)
{
    const auto patternLength = [this](int measurement) {
        newDrawing();
        type("MEASUREMENT " + std::to_string(measurement) + "\n-LINETYPE\nL\nDASHED\n\n");
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kLinetype, L"DASHED", id, curDwg);
        const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(id);
        return record ? record->patternLength() : 0;
    };
    EXPECT_DOUBLE_EQ(patternLength(0), 0.75);
    EXPECT_DOUBLE_EQ(patternLength(1), 25.4 * 0.75);
}

TEST_F(NamedObjects, AreMadeLoadedAndRenamed)
{
    newDrawing();
    type("-LAYER\nM\nwalls\n\n-RENAME\nLA\nwalls\nWalls of stone\n");
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "Walls of stone");
    type("-RENAME\nLA\nWalls of stone\n0\n");
    EXPECT_TRUE(hasSaid("\"0\" can't be its name"));
    type("-LINETYPE\nS\ndotted\n\n");
    EXPECT_EQ(variable<std::string>(L"CELTYPE"), "DOTTED");
    type("-STYLE\nnotes\n\n0.3\n\n\n");
    EXPECT_EQ(variable<std::string>(L"TEXTSTYLE"), "notes");
    type("TEXT\n1,1\n0\nhigh\n\n"); // the style has a height
    EXPECT_EQ(prompt(), "Command: ");
}
