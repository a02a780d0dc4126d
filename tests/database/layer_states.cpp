#include "database/ZrDbLayerStateManager.h"

#include <filesystem>
#include <fstream>

#include "database/ZrDbLayerTableRecord.h"
#include "drawing.h"

TEST_F(Drawing, LayerStatesComeBackAlsoInOtherDrawings)
{
    using Manager = ZrDbLayerStateManager;
    const auto change = [](ZrDbDatabase& drawing, int color, bool frozen, bool locked) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(drawing.layerZero(), ZrDb::kForWrite);
        layer->setColor(ZrCmColor::fromIndex(static_cast<short>(color)));
        layer->setIsFrozen(frozen);
        layer->setIsLocked(locked);
    };
    const auto isAs = [](ZrDbDatabase& drawing, int color, bool frozen, bool locked) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(drawing.layerZero());
        return layer->color() == ZrCmColor::fromIndex(static_cast<short>(color)) &&
               layer->isFrozen() == frozen && layer->isLocked() == locked;
    };
    Manager& states = *database.getLayerStateManager();
    change(database, 1, false, true);
    ASSERT_EQ(states.saveLayerState(L"Wände", Manager::kAll), Zorv::eOk);
    EXPECT_EQ(states.saveLayerState(L"WÄNDE", Manager::kAll), Zorv::eKeyExists);
    change(database, 2, false, false);
    EXPECT_EQ(states.setLayerStateMask(L"Wände", Manager::kColor), Zorv::eOk);
    EXPECT_EQ(states.restoreLayerState(L"Wände"), Zorv::eOk);
    EXPECT_TRUE(isAs(database, 1, false, false)); // the colour alone

    const std::string path =
        std::filesystem::temp_directory_path() / ("zorv-" + std::to_string(getpid()) + ".las");
    states.setLayerStateMask(L"Wände", Manager::kAll);
    ASSERT_EQ(states.exportLayerState(L"Wände", zr::fromUtf8(path)), Zorv::eOk);
    ZrDbDatabase other(true, true);
    ZrString name;
    EXPECT_EQ(other.getLayerStateManager()->importLayerState(zr::fromUtf8(path), name), Zorv::eOk);
    EXPECT_EQ(name, L"Wände");
    EXPECT_EQ(other.getLayerStateManager()->restoreLayerState(name), Zorv::eOk);
    EXPECT_TRUE(isAs(other, 1, false, true));
    std::ofstream(path) << "something else\n";
    EXPECT_EQ(other.getLayerStateManager()->importLayerState(zr::fromUtf8(path), name),
              Zorv::eBadLayerStateFile);
    std::filesystem::remove(path);

    EXPECT_EQ(states.deleteLayerState(L"Wände"), Zorv::eOk);
    EXPECT_FALSE(states.hasLayerState(L"Wände"));
}
