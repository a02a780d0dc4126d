// Layouts of other drawings.
#include "support/Drafting.h"

#include <filesystem>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"

namespace fs = std::filesystem;

struct LayoutTemplates : Drafting {
    const fs::path source = fs::temp_directory_path() / ("sheets" + std::to_string(::getpid()) + ".dwg");
};

TEST_F(LayoutTemplates, BringTheirObjectsAndWhatTheseNeed)
{
    type("-LAYOUT _New Title\n-LAYOUT _Set Title\nERASE ALL \n-LAYER _Make Frames \n\nLINE 10,10 90,10 \n");
    type("-PAGESETUP PNG\n\n_L\nN\n_E\n1=5\n3,4\nY\n");
    type("SAVEAS\n\n" + source.string() + "\nNEW\n\n");
    type("-LAYOUT _Template " + source.string() + "\n?\nNobody's\nT*,Layout1\n");
    const std::string said = this->said();
    EXPECT_NE(said.find("Title"), std::string::npos);

    ZrDbObjectId layer;
    EXPECT_EQ(SymUtil::getSymbolId(SymUtil::kLayer, L"Frames", layer, curDwg), Zorv::eOk) << said;
    ZrDbLayout* const copy = zrdbLayoutManager()->findLayoutNamed(L"Layout1 (2)", curDwg);
    EXPECT_TRUE(copy);
    if (copy)
        copy->close();
    type("-LAYOUT _Set Title\nERASE W 5,5 95,15 \n"); // not the sheet itself
    EXPECT_NE(this->said().find("1 found"), std::string::npos);
    ZrDbLayout* const title = zrdbLayoutManager()->findLayoutNamed(L"Title", curDwg);
    ASSERT_TRUE(title);
    EXPECT_EQ(title->getPlotCfgName(), L"PNG.pc3");
    title->close();
    fs::remove(source);
}
