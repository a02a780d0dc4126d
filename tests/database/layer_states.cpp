/*
 * Saves layer states, changes the layers and checks what restoring brings back, in the same
 * drawing and in others. States travel by an exported file or directly from drawing to drawing.
 * Layers are opened in short scopes and closed again before the manager works on them. The cases
 * cover masks, text encodings, a broken file, named plot styles, and layers renamed or erased
 * since the state was saved.
 */
#include "database/ZrDbLayerStateManager.h"

#include <filesystem>
#include <fstream>

#include "database/plot_styles.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayerTableRecord.h"
#include "drawing.h"
#include "pal/FileSystem.h"

TEST_F(Drawing, LayerStatesComeBackAlsoInOtherDrawings)
{
    using Manager = ZrDbLayerStateManager;
    // Sets three properties of layer zero, which every drawing here has. The layer is closed when
    // the lambda returns.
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
    // Names are compared without regard to case, also for letters outside ASCII.
    EXPECT_EQ(states.saveLayerState(L"WÄNDE", Manager::kAll), Zorv::eKeyExists);
    change(database, 2, false, false);
    // The mask is narrowed after saving, and the restore obeys the new one: the colour goes from 2
    // back to 1, while the lock that was saved stays off.
    EXPECT_EQ(states.setLayerStateMask(L"Wände", Manager::kColor), Zorv::eOk);
    EXPECT_EQ(states.restoreLayerState(L"Wände"), Zorv::eOk);
    EXPECT_TRUE(isAs(database, 1, false, false)); // the colour alone

    const std::string path =
        std::filesystem::temp_directory_path() / ("zorv-" + std::to_string(getpid()) + ".las");
    // A narrowed mask doesn't drop the other values: with the full mask back, the lock saved at
    // the start arrives in the other drawing.
    states.setLayerStateMask(L"Wände", Manager::kAll);
    ASSERT_EQ(states.exportLayerState(L"Wände", zr::fromUtf8(path)), Zorv::eOk);
    ZrDbDatabase other(true, true);
    ZrString name;
    EXPECT_EQ(other.getLayerStateManager()->importLayerState(zr::fromUtf8(path), name), Zorv::eOk);
    EXPECT_EQ(name, L"Wände");
    EXPECT_EQ(other.getLayerStateManager()->restoreLayerState(name), Zorv::eOk);
    EXPECT_TRUE(isAs(other, 1, false, true));
    std::string saved;
    ASSERT_TRUE(zr::readFile(zr::fromUtf8(path), saved));
    std::u16string again = u"\uFEFF"; // as editors save it that call this Unicode
    // Turns the text into 16-bit units, one for each letter, which is enough for the letters used
    // here.
    for (const wchar_t letter : zr::fromUtf8(saved))
        again += static_cast<char16_t>(letter);
    // Two bytes for each unit, in the byte order of the machine. The temporary stream closes with
    // the statement, before the import reads the file.
    std::ofstream(path).write(reinterpret_cast<const char*>(again.data()),
                              static_cast<std::streamsize>(2 * again.size()));
    // A new drawing, because the other one already has a state of this name.
    EXPECT_EQ(ZrDbDatabase(true, true).getLayerStateManager()->importLayerState(zr::fromUtf8(path), name),
              Zorv::eOk);
    EXPECT_EQ(name, L"Wände");
    // Replaces the contents with text that is no layer state; the import must say so by its
    // status.
    std::ofstream(path) << "something else\n";
    EXPECT_EQ(other.getLayerStateManager()->importLayerState(zr::fromUtf8(path), name),
              Zorv::eBadLayerStateFile);
    std::filesystem::remove(path);

    EXPECT_EQ(states.deleteLayerState(L"Wände"), Zorv::eOk);
    EXPECT_FALSE(states.hasLayerState(L"Wände"));
}

// A plot style is an object of its drawing, so a state must carry it by name. Restoring it in
// another drawing has to lead to that drawing's own style.
TEST_F(Drawing, LayerStatesKeepPlotStylesWithNames)
{
    const auto setStyle = [&](const wchar_t* name) {
        const ZrDbObjectId style = zrdbPlotStyleNamed(database, name);
        ZrDbObjectPointer<ZrDbLayerTableRecord>(database.layerZero(), ZrDb::kForWrite)
            ->setPlotStyleName(style);
    };
    // Gives the key of the style and not its id, as ids of two drawings can't be compared.
    const auto styleIn = [](ZrDbDatabase& drawing) {
        return zrdbKeyOf(ZrDbObjectPointer<ZrDbLayerTableRecord>(drawing.layerZero())->plotStyleNameId());
    };
    ZrDbDatabase other(true, true);
    // Both drawings are set to this mode before any layer is given a style.
    for (ZrDbDatabase* const each : {&database, &other})
        each->setPlotStyleMode(0);
    setStyle(L"Thin");
    ZrDbLayerStateManager& states = *database.getLayerStateManager();
    ASSERT_EQ(states.saveLayerState(L"thin", ZrDbLayerStateManager::kAll), Zorv::eOk);
    setStyle(L"Thick");
    EXPECT_EQ(states.restoreLayerState(L"thin"), Zorv::eOk);
    EXPECT_EQ(styleIn(database), L"Thin");

    // Nothing here has given the other drawing a style called Thin, yet its layer must have it
    // after the restore.
    ASSERT_EQ(other.getLayerStateManager()->importLayerStateFromDb(L"thin", &database), Zorv::eOk);
    EXPECT_EQ(other.getLayerStateManager()->restoreLayerState(L"thin"), Zorv::eOk);
    EXPECT_EQ(styleIn(other), L"Thin");
}

// Also those of references, and under new names; with the layer that was current.
TEST_F(Drawing, LayerStatesFindLayersThatWereRenamed)
{
    // Returns the id, which stays valid when the layer is renamed; the tests below rely on that.
    const auto add = [&](const wchar_t* name) {
        const ZrDbObjectPointer<ZrDbLayerTable> layers(database.tableId(SymbolKind::Layer), ZrDb::kForWrite);
        auto* const layer = new ZrDbLayerTableRecord;
        layer->setName(name);
        ZrDbObjectId id;
        layers->add(id, layer);
        layer->close();
        return id;
    };
    const ZrDbObjectId old = add(L"OLD"), now = add(L"NEW"), gone = add(L"GONE"), site = add(L"site|WALLS");
    const auto freeze = [](ZrDbObjectId id, bool isFrozen) {
        ZrDbObjectPointer<ZrDbLayerTableRecord>(id, ZrDb::kForWrite)->setIsFrozen(isFrozen);
    };
    const auto isFrozen = [](ZrDbObjectId id) {
        return ZrDbObjectPointer<ZrDbLayerTableRecord>(id)->isFrozen();
    };
    ZrDbLayerStateManager& states = *database.getLayerStateManager();
    // The state to be remembered: OLD is current and thawed, NEW and the layer of the reference
    // are frozen.
    database.setClayer(old);
    freeze(now, true);
    freeze(site, true);
    ASSERT_EQ(states.saveLayerState(L"before", ZrDbLayerStateManager::kAll), Zorv::eOk);

    // Turns all of this round. The order matters: NEW is thawed before it becomes current, and OLD
    // is frozen after it has ceased to be, so the current layer is never a frozen one.
    freeze(now, false);
    freeze(site, false);
    database.setClayer(now);
    freeze(old, true);
    ZrDbObjectPointer<ZrDbLayerTableRecord>(now, ZrDb::kForWrite)->setName(L"EXTENSION");
    ZrDbObjectPointer<ZrDbLayerTableRecord>(gone, ZrDb::kForWrite)->erase();
    ZrArray<ZrString> missing;
    // The status tells of the erased layer, but the others are restored all the same, the renamed
    // one included.
    EXPECT_EQ(states.restoreLayerState(L"before", {}, &missing), Zorv::eMissingLayers);
    EXPECT_EQ(missing, ZrArray<ZrString>{L"GONE"});
    EXPECT_TRUE(isFrozen(now) && isFrozen(site) && !isFrozen(old));
    // The restore must thaw OLD and make it current again, and freeze the layer that was current
    // until then.
    EXPECT_EQ(database.clayer(), old);

    ZrDbDatabase other(true, true); // has no such layers, and tells of them as they are called now
    ZrDbLayerStateManager& brought = *other.getLayerStateManager();
    ASSERT_EQ(brought.importLayerStateFromDb(L"before", &database), Zorv::eOk);
    // Emptied so that it holds the names from this restore alone.
    missing.clear();
    brought.restoreLayerState(L"before", {}, &missing);
    // The renamed layer appears under its new name, the erased one under its last. The names
    // follow the order in which the layers were added, and the layer of the reference is not among
    // them.
    EXPECT_EQ(missing, (ZrArray<ZrString>{L"OLD", L"EXTENSION", L"GONE"}));
}
