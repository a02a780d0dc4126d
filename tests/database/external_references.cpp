// Drawings that show others: found, loaded, changed on disk, left out, taken away.
#include "database/external_references.h"

#include <filesystem>

#include "database/drawing_files.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbLayerTableRecord.h"
#include "drawing.h"
#include "support/temporary_folder.h"

// Each drawing that write() makes holds a line of a chosen length, so the extents that seen()
// measures tell which files are shown and in which state. The tests write such files, attach them
// to the fixture's database and then change the files or the references.
class ExternalReferences : public Drawing
{
protected:
    ZrString pathOf(const char* name) const { return zr::fromUtf8(folder.path() + "/" + name); }

    static void save(ZrDbDatabase& drawing, const ZrString& path)
    {
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
        // An ASSERT leaves only this function, as it returns void. The caller goes on, with the
        // failure on record.
        ASSERT_EQ(status, Zorv::eOk);
        ASSERT_EQ(zrdbSaveAsDwg(&drawing, *file), Zorv::eOk);
        ASSERT_EQ(file->close(), Zorv::eOk);
    }

    // A colour of 0 means a mere lookup: a missing layer isn't made and the id stays null. With
    // another colour the layer is made if need be, and one that is already there gets the new
    // colour.
    static ZrDbObjectId layer(ZrDbDatabase& drawing, const wchar_t* name, int colour = 0)
    {
        const ZrDbObjectPointer<ZrDbLayerTable> layers(drawing.tableId(SymbolKind::Layer), ZrDb::kForWrite);
        ZrDbObjectId id;
        if (layers->getAt(name, id) != Zorv::eOk && colour) {
            auto* const made = new ZrDbLayerTableRecord;
            made->setName(name);
            layers->add(id, made);
            // The new record has to be closed before it is opened again by its id just below.
            made->close();
        }
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> open(id, ZrDb::kForWrite); open && colour)
            open->setColor(ZrCmColor::fromIndex(static_cast<short>(colour)));
        return id;
    }
    static int colourOf(ZrDbDatabase& drawing, const wchar_t* name)
    {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> open(layer(drawing, name));
        // -1 stands for a layer that doesn't exist, as layer() without a colour makes none.
        return open ? open->color().colorIndex() : -1;
    }

    // A file with one line of that length on a red layer "walls", which shows the others too.
    void write(const char* name, double length, const std::vector<const char*>& shown = {},
               bool asOverlays = false)
    {
        ZrDbDatabase drawing(true, true);
        auto* const line = new ZrDbLine({0, 0, 0}, {length, 0, 0});
        line->setLayer(layer(drawing, L"walls", 1));
        ASSERT_EQ(zrdbPostToDb(line, &drawing), Zorv::eOk);
        for (const char* each : shown) {
            auto* const block = new ZrDbBlockTableRecord;
            // The block is named after the file without its ending, so "c.dwg" gives "c". The
            // tests look it up by that name with blockOf().
            block->setName(zr::fromUtf8(std::filesystem::path(each).stem().string()));
            // The path is kept as it was given, relative to the drawing that names it:
            // "parts/wall.dwg" shows "door.dwg", which lies in parts too. The file needn't exist
            // yet, so drawings can name each other in a circle.
            block->setPathName(zr::fromUtf8(each));
            block->setIsFromOverlayReference(asOverlays);
            ZrDbObjectId id;
            {
                const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block),
                                                               ZrDb::kForWrite);
                ASSERT_EQ(blocks->add(id, block), Zorv::eOk);
            }
            block->close();
            // Each level of references moves its content up by 10, so the height that seen()
            // returns tells how deep they go.
            ASSERT_EQ(zrdbPostToDb(new ZrDbBlockReference({0, 10, 0}, id), &drawing), Zorv::eOk);
        }
        // Names such as "details/door.dwg" need their subfolder before the file can be opened for
        // writing.
        std::filesystem::create_directories(std::filesystem::path(folder.path() + "/" + name).parent_path());
        save(drawing, pathOf(name));
    }

    ZrDbObjectId attach(const char* path, const wchar_t* name, bool overlay = false)
    {
        ZrDbObjectId block;
        // EXPECT instead of ASSERT, because ASSERT can't be used in a function that returns a
        // value.
        EXPECT_EQ(zrdbAttachXref(block, &database, pathOf(path), name, overlay), Zorv::eOk);
        EXPECT_EQ(zrdbPostToDb(new ZrDbBlockReference({100, 0, 0}, block), &database), Zorv::eOk);
        return block;
    }

    // Width and height of what the drawing shows; none: {}.
    static std::vector<double> seen(ZrDbDatabase& drawing)
    {
        ZrDbExtents all;
        ZrDbQuickSpaceIterator walk;
        if (walk.setSpace(drawing.modelSpaceId()))
            do {
                // Fresh extents for each entity. A reference whose file isn't loaded adds nothing,
                // which is how the tests notice that it shows nothing.
                ZrDbExtents one;
                if (const ZrDbEntity* const entity = walk.impEntity();
                    entity && entity->getGeomExtents(one) == Zorv::eOk)
                    all.grow(one);
            } while (walk.nextStub());
        // Only differences are returned, so the place of a reference doesn't matter: the line of 5
        // that attach() puts at x = 100 gives {5, 0}.
        return all.isValid()
                   ? std::vector{all.maxPoint().x - all.minPoint().x, all.maxPoint().y - all.minPoint().y}
                   : std::vector<double>();
    }
    std::vector<double> seen() { return seen(database); }

    static ZrDb::XrefStatus statusOf(ZrDbObjectId block)
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> open(block);
        // An id that can't be opened reads as no reference at all.
        return open ? open->xrefStatus() : ZrDb::kXrfNotAnXref;
    }
    static ZrDbObjectId blockOf(ZrDbDatabase& drawing, const wchar_t* name)
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
        ZrDbObjectId id;
        // The status is dropped on purpose of the callers' check: for an unknown name the id stays
        // null, and they ask isNull().
        blocks->getAt(name, id);
        return id;
    }

    const TemporaryFolder folder;
};

using Size = std::vector<double>;

TEST_F(ExternalReferences, ShowTheFileAsItIsWhileLayersKeepTheirLookHere)
{
    write("site.dwg", 5);
    const ZrDbObjectId site = attach("site.dwg", L"site");
    EXPECT_EQ(statusOf(site), ZrDb::kXrfResolved);
    EXPECT_EQ(seen(), (Size{5, 0}));
    EXPECT_EQ(colourOf(database, L"site|walls"), 1);
    // The file says colour 1. This colour 3 belongs to the drawing that shows the file, and it is
    // saved with plan.dwg below.
    layer(database, L"site|walls", 3);
    save(database, pathOf("plan.dwg"));

    // Rewritten after plan.dwg was saved, so a width of 8 in the plan can only come from reading
    // site.dwg again.
    write("site.dwg", 8);
    ZrDbDatabase plan(false, true);
    ASSERT_EQ(plan.readDwgFile(pathOf("plan.dwg")), Zorv::eOk);
    // Reading a drawing doesn't load its references yet; that takes the call that follows.
    EXPECT_EQ(seen(plan), Size());
    EXPECT_EQ(zrdbResolveCurrentXRefs(&plan), Zorv::eOk);
    EXPECT_EQ(seen(plan), (Size{8, 0}));
    EXPECT_EQ(colourOf(plan, L"site|walls"), 3);

    EXPECT_EQ(seen(), (Size{5, 0})); // nobody asked for the new state here
    EXPECT_EQ(zrdbReloadXref(site), Zorv::eOk);
    EXPECT_EQ(seen(), (Size{8, 0}));
    // Without visretain a reload takes the look of the layers from the file again, so colour 3
    // gives way to 1.
    database.setVisretain(false);
    EXPECT_EQ(zrdbReloadXref(site), Zorv::eOk);
    EXPECT_EQ(colourOf(database, L"site|walls"), 1);
}

TEST_F(ExternalReferences, SurviveMissingAndDamagedFiles)
{
    write("details/door.dwg", 2);
    const ZrDbObjectId door = attach("details/door.dwg", L"door");
    save(database, pathOf("plan.dwg"));
    // Opens the plan from scratch, so that each state of door.dwg is met by a database that has
    // loaded nothing before. Resolving answers eOk even if the file is damaged or gone; the
    // trouble shows in the status of the block.
    const auto openPlan = [this] {
        auto plan = std::make_unique<ZrDbDatabase>(false, true);
        EXPECT_EQ(plan->readDwgFile(pathOf("plan.dwg")), Zorv::eOk);
        EXPECT_EQ(zrdbResolveCurrentXRefs(plan.get()), Zorv::eOk);
        return plan;
    };
    std::filesystem::rename(folder.path() + "/details/door.dwg", folder.path() + "/door.dwg");
    EXPECT_EQ(seen(*openPlan()), (Size{2, 0})); // it lies beside the drawing now
    // The file is still found but can't be read as a drawing, which gives another status than the
    // missing file further down.
    std::filesystem::resize_file(folder.path() + "/door.dwg", 100);
    auto plan = openPlan();
    EXPECT_EQ(statusOf(blockOf(*plan, L"door")), ZrDb::kXrfUnresolved);
    std::filesystem::remove(folder.path() + "/door.dwg");
    plan = openPlan();
    EXPECT_EQ(statusOf(blockOf(*plan, L"door")), ZrDb::kXrfFileNotFound);
    EXPECT_FALSE(layer(*plan, L"door|walls").isNull()); // its look isn't forgotten

    EXPECT_EQ(zrdbReloadXref(door), Zorv::eNotFound);
    EXPECT_EQ(seen(), (Size{2, 0})); // what was loaded stays
    ZrDbObjectId none;
    // An attachment that fails must leave no half-made block behind.
    EXPECT_EQ(zrdbAttachXref(none, &database, pathOf("door.dwg"), L"other"), Zorv::eNotFound);
    EXPECT_TRUE(blockOf(database, L"other").isNull());
}

TEST_F(ExternalReferences, LoadWhatTheyReferToOnceAndBreakCircles)
{
    // c shows a, a shows b and c, and b shows c, so following the references without a stop would
    // never end.
    write("c.dwg", 3, {"a.dwg"});
    write("b.dwg", 2, {"c.dwg"});
    write("a.dwg", 1, {"b.dwg", "c.dwg"});
    const ZrDbObjectId a = attach("a.dwg", L"a");
    EXPECT_EQ(seen(), (Size{3, 20})); // a, b 10 higher, c another 10 higher
    const ZrDbObjectId c = blockOf(database, L"c");
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbBlockTableRecord>(c)->isNestedReference());
    EXPECT_EQ(colourOf(database, L"c|walls"), 1);
    // c came along with a and can't be detached by itself. Detaching a further down takes c and
    // its layers away too.
    EXPECT_EQ(zrdbDetachXref(c), Zorv::eNotApplicable);

    write("c.dwg", 30);
    EXPECT_EQ(zrdbReloadXref(c), Zorv::eOk);
    EXPECT_EQ(seen(), (Size{30, 20}));
    EXPECT_EQ(zrdbDetachXref(a), Zorv::eOk);
    EXPECT_EQ(seen(), Size());
    EXPECT_TRUE(blockOf(database, L"c").isNull());
    EXPECT_TRUE(layer(database, L"c|walls").isNull());

    write("over.dwg", 4, {"c.dwg"}, true);
    attach("over.dwg", L"over");
    EXPECT_EQ(seen(), (Size{4, 0})); // overlays are for the drawing that names them
}

TEST_F(ExternalReferences, ComeAlongWithDrawingsAndKeepTheirLayersUnderNewNames)
{
    write("parts/door.dwg", 2);
    write("parts/wall.dwg", 1, {"door.dwg"});
    ZrDbDatabase wall(false, true);
    ASSERT_EQ(wall.readDwgFile(pathOf("parts/wall.dwg")), Zorv::eOk);
    ZrDbObjectId block;
    // Nobody asks for the references to be resolved here. The insertion itself has to bring the
    // content of door.dwg, found from the folder of wall.dwg: width 2 from the door, height 10
    // from its place.
    ASSERT_EQ(database.insert(block, L"wall", &wall), Zorv::eOk);
    EXPECT_EQ(zrdbPostToDb(new ZrDbBlockReference({0, 0, 0}, block), &database), Zorv::eOk);
    EXPECT_EQ(seen(), (Size{2, 10}));

    // The temporary pointer closes the block at the end of this statement, before the layers are
    // looked up. Their prefix has to follow the new name of the block.
    ZrDbObjectPointer<ZrDbBlockTableRecord>(blockOf(database, L"door"), ZrDb::kForWrite)->setName(L"gate");
    EXPECT_FALSE(layer(database, L"gate|walls").isNull());
    EXPECT_TRUE(layer(database, L"door|walls").isNull());
}

TEST_F(ExternalReferences, UndoTakesEachStepBack)
{
    // Puts the change between two boundaries, so that undoCommand(1) takes it back as a whole,
    // whatever number of objects it touched.
    const auto step = [this](const auto& change) {
        undo.writeBoundary(8);
        change();
        undo.writeBoundary(16, L"XREF");
    };
    write("site.dwg", 5);
    ZrDbObjectId site;
    step([&] { site = attach("site.dwg", L"site"); });
    step([&] { EXPECT_EQ(zrdbUnloadXref(site), Zorv::eOk); });
    EXPECT_EQ(statusOf(site), ZrDb::kXrfUnloaded);
    EXPECT_EQ(seen(), Size());
    step([&] { EXPECT_EQ(zrdbReloadXref(site), Zorv::eOk); });
    step([&] { EXPECT_EQ(zrdbDetachXref(site), Zorv::eOk); });
    EXPECT_EQ(seen(), Size());
    undo.undoCommand(1);
    EXPECT_EQ(seen(), (Size{5, 0}));
    EXPECT_FALSE(layer(database, L"site|walls").isNull());
    // This takes back the reload, so the reference is there but unloaded, and nothing is seen.
    undo.undoCommand(1);
    EXPECT_EQ(seen(), Size());
    undo.undoCommand(2);
    EXPECT_TRUE(blockOf(database, L"site").isNull());
    EXPECT_TRUE(layer(database, L"site|walls").isNull());
    // Redoes the attaching and the unloading, but not the reload. The id from the first step has
    // to be valid again.
    undo.redoCommand(2);
    EXPECT_EQ(statusOf(site), ZrDb::kXrfUnloaded);
}
