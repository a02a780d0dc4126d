// Drawings that go to a file and come back, and files that aren't as they should be.
#include "database/drawing_files.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <limits>
#include <random>
#include <sys/file.h>
#include <unistd.h>

#include "database/file/output.h"
#include "database/needed_fields.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbAuditInfo.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbXrecord.h"
#include "database/ZrDwgFileHandle.h"
#include "drawing.h"
#include "support/temporary_folder.h"

// Has had its weight since the second version of its fields.
class Stone : public ZrDbLine
{
    ZR_RX_MEMBERS(Stone)

public:
    // Writes in the order in which dwgInFields reads. The weight goes out only when the class
    // stands at version 2 or later, so the same program can play an old and a new one.
    void dwgOutFields(ZrDbDwgFiler* filer) const override
    {
        ZrDbLine::dwgOutFields(filer);
        filer->writeInt(number);
        if (zr::fieldVersion(L"Stone") >= 2)
            filer->writeReal(weight);
    }
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override
    {
        ZrDbLine::dwgInFields(filer);
        number = static_cast<int>(filer->readInt());
        // Data of version 1 has no weight, and reading one would take bytes that aren't there.
        // Such stones get 1, which differs from the 0 of a newly made one and so shows where a
        // value came from.
        weight = filer->hasFields(desc(), 2) ? filer->readReal() : 1;
        return filer->filerStatus();
    }

    int number = 0;
    double weight = 0;
};
ZR_RX_CLASS(Stone, L"ZrDbLine", zrrxInstantiateClass<Stone>)

// Few of them have a weight, which is new, too.
class Pebble : public ZrDbLine
{
    ZR_RX_MEMBERS(Pebble)

public:
    void dwgOutFields(ZrDbDwgFiler* filer) const override
    {
        ZrDbLine::dwgOutFields(filer);
        // The filer is asked object by object: a pebble without a weight is written without the
        // field, and looks as if version 1 had written it.
        if (hasWeights() && filer->hasFields(desc(), 2))
            filer->writeReal(weight);
    }
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override
    {
        ZrDbLine::dwgInFields(filer);
        // Asks the same two questions as dwgOutFields, so that reading takes just what was
        // written. A missing weight is 0, the very value for which it is left out.
        weight = hasWeights() && filer->hasFields(desc(), 2) ? filer->readReal() : 0;
        return filer->filerStatus();
    }

    double weight = 0;

private:
    static bool hasWeights() { return zr::fieldVersion(L"Pebble") >= 2; } // the program that is played
};
ZR_RX_CLASS(Pebble, L"ZrDbLine", zrrxInstantiateClass<Pebble>)
static bool hasWeight(const Pebble& pebble)
{
    return pebble.weight != 0;
}
// Says that fields of version 2 exist only for pebbles with a weight. The filer's hasFields goes
// by this.
ZR_FIELDS_OF_SOME(Pebble, 2, hasWeight)

class DrawingFiles : public Drawing
{
protected:
    ZrString pathOf(const char* name) const { return zr::fromUtf8(folder.path() + "/" + name); }

    // The result of closing counts, too, since the file is finished only then. After an earlier
    // error that error is returned and close isn't called.
    static Zorv::ErrorStatus save(ZrDbDatabase& drawing, const ZrString& path)
    {
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
        if (status == Zorv::eOk)
            status = zrdbSaveAsDwg(&drawing, *file);
        return status == Zorv::eOk ? file->close() : status;
    }

    // Without a mode a file that needs recovery is refused with eUnreadable; with kRecover it is
    // read as far as possible. If the result is null, status has the reason.
    static std::unique_ptr<ZrDbDatabase> open(const ZrString& path, Zorv::ErrorStatus& status, int mode = 0)
    {
        ZrDbDatabase* drawing = nullptr;
        if (const auto handle = ZrDwgFileHandle::open(path, mode, status))
            status = handle->needsRecovery() && !mode ? Zorv::eUnreadable : zrdbReadDrawing(drawing, *handle);
        if (drawing)
            drawing->closeInput(true);
        return std::unique_ptr<ZrDbDatabase>(drawing);
    }

    // Line i starts at x = i, which lets tests know the sum of all starts beforehand. The
    // remainders of 7 and 11 vary the Y values from line to line.
    void addManyLines(int count)
    {
        for (int i = 0; i < count; ++i)
            addLine(i, i % 7, i + 1, i % 11);
    }

    // An entity with a part and an object of its own.
    void addSignWithNote()
    {
        auto* const block = new ZrDbBlockTableRecord;
        block->setName(L"sign");
        {
            const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.tableId(SymbolKind::Block),
                                                           ZrDb::kForWrite);
            ASSERT_EQ(blocks->add(block), Zorv::eOk);
        }
        block->close();
        auto* const sign = new ZrDbBlockReference({1, 2, 3}, block->objectId());
        // Stays open for the attribute and the extension dictionary, and is closed only at the
        // end.
        ASSERT_EQ(zrdbPostToDb(sign, &database, false), Zorv::eOk);
        auto* const text = new ZrDbAttribute;
        ASSERT_EQ(sign->appendAttribute(text), Zorv::eOk);
        text->close();
        ASSERT_EQ(sign->createExtensionDictionary(), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbDictionary> notes(sign->extensionDictionary(), ZrDb::kForWrite);
        auto* const note = new ZrDbXrecord;
        ZrDbObjectId id;
        ASSERT_EQ(notes->setAt(L"note", note, id), Zorv::eOk);
        note->close();
        sign->close();
    }

    // Each test gets a fixture of its own and with it a folder of its own, so the same file names
    // don't collide.
    const TemporaryFolder folder;
};

TEST_F(DrawingFiles, ComeBackAsTheyWere)
{
    auto* const walls = new ZrDbLayerTableRecord;
    walls->setName(L"Wände");
    ZrDbLayerTable* layers = nullptr;
    ASSERT_EQ(database.getSymbolTable(layers, ZrDb::kForWrite), Zorv::eOk);
    layers->add(walls);
    database.setClayer(walls->objectId());
    walls->close();
    layers->close();
    database.setLtscale(2.5);
    addLine(0, 0, 9, 9); // erased below
    addSignWithNote();
    addManyLines(30000); // several runs
    // Leaves a gap at the beginning of the drawing order, which must come back without the erased
    // line.
    erase(database.modelSpaceId() ? zrdbSpaceOf(database.modelSpaceId())->first() : nullptr);
    ASSERT_EQ(save(database, pathOf("plan.dwg")), Zorv::eOk);

    Zorv::ErrorStatus status = Zorv::eOk;
    const auto read = open(pathOf("plan.dwg"), status);
    ASSERT_TRUE(read) << status;
    EXPECT_EQ(read->ltscale(), 2.5);
    // Ids belong to one drawing, so objects of two drawings are compared by their handles.
    EXPECT_EQ(read->clayer().handle(), database.clayer().handle());

    // One run changes, the others go over unopened.
    ZrDbStub* const last = zrdbSpaceOf(read->modelSpaceId())->last();
    {
        const ZrDbObjectPointer<ZrDbLine> line(last, ZrDb::kForWrite);
        ASSERT_TRUE(line);
        line->setEndPoint({-1, -1, 0});
    }
    // From here on each change to the drawing that was read is made to the original as well, so
    // that the two can be compared as a whole at the end.
    moveEnd(zrdbSpaceOf(database.modelSpaceId())->last(), -1, -1);
    ZrDbObjectId added;
    EXPECT_EQ(zrdbPostToDb(new ZrDbLine({0, 0, 0}, {5, 5, 0}), read.get(), true, &added), Zorv::eOk);
    // Has to be checked before the next addLine, which uses up this handle. The new object got the
    // one that the original would give next, so the counter came back from the file, too.
    EXPECT_EQ(added.handle(), database.handseed());
    addLine(0, 0, 5, 5);
    ASSERT_EQ(save(*read, pathOf("next.dwg")), Zorv::eOk);
    const auto again = open(pathOf("next.dwg"), status);
    ASSERT_TRUE(again) << status;
    EXPECT_EQ(again->imp()->readErrors(), 0);
    EXPECT_TRUE(contentsOf(*again) == contentsOf(database));

    // contentsOf sorts by handle and tells nothing about which entity lies above which. That's why
    // the drawing order is compared on its own.
    std::vector<std::uint64_t> order, expected;
    for (const auto& [drawing, handles] : {std::pair{&database, &expected}, std::pair{again.get(), &order}})
        for (const ZrDbStub* stub = zrdbSpaceOf(drawing->modelSpaceId())->first(true); stub;
             stub = ZrDbSpace::next(stub, true))
            handles->push_back(stub->handle);
    EXPECT_EQ(order, expected);
}

// The same objects as an old, a new and again an old program see them.
TEST_F(DrawingFiles, OfOtherVersionsKeepAllTheirFields)
{
    // The class must be registered before a drawing can build stones from a file.
    Stone::rxInit();
    const ZrString old = pathOf("old.dwg"), present = pathOf("new.dwg");
    auto* const stone = new Stone;
    stone->number = 7;
    stone->weight = 50;
    ZrDbObjectId id;
    ASSERT_EQ(zrdbPostToDb(stone, &database, true, &id), Zorv::eOk);
    // Written by version 1: the number 7 goes into the file and the weight 50 doesn't. Version 2
    // later finds 7 and its default of 1.
    ASSERT_EQ(save(database, old), Zorv::eOk);

    zr::setFieldVersion(L"Stone", 2);
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto stoneIn = [&](ZrDbDatabase& drawing) {
        return Stone::cast(drawing.imp()->find(id.handle().value())->slowObject());
    };
    auto read = open(old, status);
    ASSERT_TRUE(read);
    ASSERT_EQ(save(*read, present), Zorv::eOk); // not opened yet, and still in the new form
    read = open(present, status);
    ASSERT_TRUE(read && stoneIn(*read));
    EXPECT_EQ(stoneIn(*read)->number, 7);
    EXPECT_EQ(stoneIn(*read)->weight, 1);
    {
        const ZrDbObjectPointer<Stone> open(stoneIn(*read)->objectId(), ZrDb::kForWrite);
        // The weight is set directly and has no setter that would announce the change, so this
        // call must come first.
        ASSERT_EQ(open->assertWriteEnabled(), Zorv::eOk);
        open->weight = 30;
    }
    ASSERT_EQ(save(*read, present), Zorv::eOk);

    zr::setFieldVersion(L"Stone", 1);
    read = open(present, status);
    ASSERT_TRUE(read);
    // For version 1 the stone has a field too many. It isn't built as a Stone, but its handle
    // still leads to a stub, and the next save must carry it along unchanged.
    EXPECT_FALSE(stoneIn(*read));
    ZrDbObjectIdArray foreign;
    foreign.append(read->imp()->find(id.handle().value()));
    ZrDbIdMapping map;
    EXPECT_EQ(read->deepCloneObjects(foreign, read->modelSpaceId(), map), Zorv::eOk);
    EXPECT_TRUE(map.pairs().empty()); // whatever it refers to would be something else in a copy
    // Now the file has stones in both forms, the foreign one with its weight of 30 and this one
    // without any. Version 2 has to tell them apart and gives 30 and 1.
    ASSERT_EQ(zrdbPostToDb(new Stone, read.get()), Zorv::eOk);
    ASSERT_EQ(save(*read, present), Zorv::eOk);

    zr::setFieldVersion(L"Stone", 2);
    read = open(present, status);
    ASSERT_TRUE(read && stoneIn(*read));
    EXPECT_EQ(stoneIn(*read)->weight, 30);
    EXPECT_EQ(
        Stone::cast(static_cast<ZrDbStub*>(zrdbSpaceOf(read->modelSpaceId())->last())->slowObject())->weight,
        1);

    // Without its layers a drawing is nothing.
    zr::setFieldVersion(L"ZrDbLayerTableRecord", 3);
    // A foreign entity can be passed over, but for layers the whole drawing is refused, and the
    // error says that the file is newer.
    ASSERT_EQ(save(database, present), Zorv::eOk);
    zr::setFieldVersion(L"ZrDbLayerTableRecord", 2);
    EXPECT_FALSE(open(present, status));
    EXPECT_EQ(status, Zorv::eNewerFormat);
    // Field versions hold for the whole program and would otherwise reach into tests that run
    // later.
    zr::setFieldVersion(L"Stone", 1);
}

// Only those that have a newer field are strange to an older program, and the others stay with each save
// between them.
TEST_F(DrawingFiles, AreUnderstoodByOlderProgramsAsFarAsTheyHaveNothingNew)
{
    Pebble::rxInit();
    zr::setFieldVersion(L"Pebble", 2);
    const ZrString path = pathOf("plan.dwg");
    std::uint64_t plain = 0, heavy = 0;
    // The handles are kept because they're the same in each drawing read from this file.
    for (auto* const handle : {&plain, &heavy}) {
        auto* const pebble = new Pebble;
        pebble->weight = handle == &heavy ? 30 : 0;
        ZrDbObjectId id;
        ASSERT_EQ(zrdbPostToDb(pebble, &database, true, &id), Zorv::eOk);
        *handle = id.handle().value();
    }
    ASSERT_EQ(save(database, path), Zorv::eOk);

    Zorv::ErrorStatus status = Zorv::eOk;
    const auto pebbleIn = [](ZrDbDatabase& drawing, std::uint64_t handle) {
        return Pebble::cast(drawing.imp()->find(handle)->slowObject());
    };
    // Old and new programs take turns on the same file, each working on what the one before it
    // saved.
    for (const int program : {1, 2, 1, 2}) {
        zr::setFieldVersion(L"Pebble", program);
        const auto read = open(path, status);
        ASSERT_TRUE(read && pebbleIn(*read, plain)) << program;
        EXPECT_EQ(pebbleIn(*read, plain)->weight, 0);
        // Version 1 can't build the heavy pebble, which gives -1. Version 2 must find 30 again
        // after each save by version 1.
        EXPECT_EQ(pebbleIn(*read, heavy) ? pebbleIn(*read, heavy)->weight : -1, program == 1 ? -1 : 30);
        // The end point differs in each round, so the plain pebble is really written anew by both
        // versions while the heavy one goes along untouched.
        moveEnd(pebbleIn(*read, plain)->objectId(), program, 7);
        ASSERT_EQ(save(*read, path), Zorv::eOk);
    }

    // One that loses it is understood again, also beside one that nobody has touched.
    auto read = open(path, status);
    ASSERT_TRUE(read && pebbleIn(*read, heavy));
    {
        const ZrDbObjectPointer<Pebble> changed(pebbleIn(*read, heavy)->objectId(), ZrDb::kForWrite);
        ASSERT_EQ(changed->assertWriteEnabled(), Zorv::eOk);
        // With a weight of 0 hasWeight is false and the pebble is saved without the newer field.
        // That is all version 1 needs to build it.
        changed->weight = 0;
    }
    ASSERT_EQ(save(*read, path), Zorv::eOk);
    zr::setFieldVersion(L"Pebble", 1);
    read = open(path, status);
    ASSERT_TRUE(read);
    EXPECT_TRUE(pebbleIn(*read, plain) && pebbleIn(*read, heavy));
}

// Who draws all entities in turn leaves none in memory, and those that somebody needs stay.
TEST_F(DrawingFiles, EntitiesComeAndGoWhileTheyAreDrawn)
{
    addManyLines(40000);
    ASSERT_EQ(save(database, pathOf("plan.dwg")), Zorv::eOk);
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto read = open(pathOf("plan.dwg"), status);
    ASSERT_TRUE(read);
    const ZrDbSpace& space = *zrdbSpaceOf(read->modelSpaceId());
    // Asks only for what is in memory already. Loading the objects in order to count them would
    // spoil the count.
    const auto builtLines = [&] {
        int count = 0;
        for (const ZrDbStub* stub = space.first(); stub; stub = ZrDbSpace::next(stub))
            count += stub->objectInMemory() != nullptr;
        return count;
    };

    // Stays open for reading over both passes, so its object must not go away while others do.
    const ZrDbObjectPointer<ZrDbLine> held(space.first());
    {
        const ZrDbObjectPointer<ZrDbLine> changed(ZrDbSpace::next(space.first()), ZrDb::kForWrite);
        // This change isn't in any file yet. If the line were dropped from memory and read again,
        // it would be lost, and the 7 checked at the end with it.
        ASSERT_EQ(changed->setEndPoint({7, 7, 7}), Zorv::eOk);
    }
    const int before = builtLines();
    EXPECT_LT(before, 40000);
    const auto drawAll = [&] {
        // As long as this lives, lines that are built only for the drawing go again once they're
        // closed. It ends with the lambda, before the lines are counted.
        const ZrDbImpDatabase::PassingThrough passing(read->imp());
        double sum = 0;
        for (ZrDbStub* stub = space.first(); stub; stub = ZrDbSpace::next(stub)) {
            const ZrDbObjectPointer<ZrDbLine> line(stub);
            sum += line ? line->startPoint().x : 0;
        }
        return sum;
    };
    // The starts are 0 to 39999, which add up to 799980000. The second pass must reach the same
    // sum although it has to build the lines once more.
    EXPECT_EQ(drawAll(), 40000.0 * 39999 / 2);
    EXPECT_EQ(builtLines(), before);
    EXPECT_EQ(drawAll(), 40000.0 * 39999 / 2);
    EXPECT_EQ(held->startPoint().x, 0);
    moveEnd(ZrDbSpace::next(zrdbSpaceOf(database.modelSpaceId())->first()), 7, 7);
    const ZrDbObjectPointer<ZrDbLine> same(ZrDbSpace::next(space.first()));
    EXPECT_EQ(same->endPoint().z, 7);
    EXPECT_EQ(read->imp()->readErrors(), 0);
}

// A large drawing's file goes on from the one before, until most of it is of no use any more.
TEST_F(DrawingFiles, SavesWriteOnlyWhatIsNew)
{
    const ZrString plan = pathOf("plan.dwg");
    const std::string name = folder.path() + "/plan.dwg";
    addManyLines(30000);
    ASSERT_EQ(save(database, plan), Zorv::eOk);
    const auto size = std::filesystem::file_size(name);
    // A switch for the whole program, turned on for the saves below and off again after them.
    zr::DrawingOutput::copiesForClones = true;
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto read = open(plan, status);
    ASSERT_TRUE(read);
    std::size_t largest = size;
    for (int i = 0; i < 60; ++i) {
        ZrDbStub* entity = zrdbSpaceOf(read->modelSpaceId())->first();
        for (int step = 0; step < i * 450; ++step)
            entity = ZrDbSpace::next(entity);
        {
            const ZrDbObjectPointer<ZrDbLine> line(entity, ZrDb::kForWrite);
            ASSERT_EQ(line->setStartPoint({-1.0 * i, 0, 0}), Zorv::eOk);
        }
        ASSERT_EQ(zrdbPostToDb(new ZrDbLine({0, 0, 0}, {1.0 * i, 5, 0}), read.get()), Zorv::eOk);
        ASSERT_EQ(save(*read, plan), Zorv::eOk);
        // The next round saves over this same file, so the drawing is told after each save what it
        // now stands on.
        zrdbUpdateSaveData(read.get(), plan);
        largest = std::max<std::size_t>(largest, std::filesystem::file_size(name));
    }
    zr::DrawingOutput::copiesForClones = false;
    // More than an eighth of growth shows that saves were added to the end of the file. Less than
    // three times the size after 60 of them shows that this doesn't go on without limit.
    EXPECT_GT(largest, size + size / 8);
    EXPECT_LT(largest, 3 * size);
    const auto again = open(plan, status);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->imp()->readErrors(), 0);
    EXPECT_TRUE(contentsOf(*again) == contentsOf(*read));
    // What was saved last counts, also when the list of it is gone.
    std::filesystem::resize_file(name, std::filesystem::file_size(name) - 8);
    // The end of the file has been cut off, so it takes the recovery mode to open it, and that
    // must find the latest state and not one of the earlier saves.
    const auto recovered = open(plan, status, ZrDwgFileHandle::kRecover);
    ASSERT_TRUE(recovered);
    EXPECT_TRUE(contentsOf(*recovered) == contentsOf(*read));
}

TEST_F(DrawingFiles, DimensionStylesKeepWhatIsUnusual)
{
    const ZrDbObjectId standard = database.dimstyle();
    database.setDimasz(7);
    {
        const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(standard, ZrDb::kForWrite);
        // Takes the current values, among them the arrow size of 7, from the drawing's header into
        // the style.
        ASSERT_EQ(style->setDimstyleData(database.imp()->header()), Zorv::eOk);
        // A text height of zero is refused for its value. LTSCALE is refused for its name: it's a
        // variable of the drawing, but not one of dimension styles.
        EXPECT_EQ(style->setValue(L"DIMTXT", ZrDbHeaderValue(0.0)), Zorv::eBadArgument);
        EXPECT_EQ(style->setValue(L"LTSCALE", ZrDbHeaderValue(2.0)), Zorv::eKeyNotFound);
    }
    ASSERT_EQ(save(database, pathOf("plan.dwg")), Zorv::eOk);
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto read = open(pathOf("plan.dwg"), status);
    ASSERT_TRUE(read);
    // Another value in the header first, so that the 7 at the end can only have come from the
    // style.
    read->setDimasz(1);
    const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(read->dimstyle());
    ASSERT_TRUE(style);
    style->getDimstyleData(read->imp()->header());
    EXPECT_EQ(read->dimasz(), 7);
}

// Layers, blocks and styles stand in the file twice; of the rest is lost what a flipped bit hits.
TEST_F(DrawingFiles, OneFlippedBitCostsFewObjects)
{
    addSignWithNote();
    addManyLines(12000);
    const std::string plan = folder.path() + "/plan.dwg";
    ASSERT_EQ(save(database, pathOf("plan.dwg")), Zorv::eOk);
    const auto whole = contentsOf(database);
    // A fixed start gives the same places in each run, so a failure can be repeated.
    std::mt19937 random(3);
    for (int i = 0; i < 60; ++i) {
        std::fstream file(plan, std::ios::in | std::ios::out | std::ios::binary);
        const auto size = std::filesystem::file_size(plan);
        // Every other round aims at the first 6000 bytes, which chance alone would seldom hit in a
        // file of this size.
        const auto place = static_cast<std::streamoff>(i % 2 ? random() % size : random() % 6000);
        // The bit is chosen once, when the lambda is made. Calling it a second time therefore
        // turns the same bit back, and the next round begins with the undamaged file.
        const auto flip = [&, bit = 1 << random() % 8] {
            file.seekg(place);
            const int byte = file.get();
            file.seekp(place);
            file.put(static_cast<char>(byte ^ bit));
            // The file is opened anew by its path, so the byte must have left this stream's
            // buffer.
            file.flush();
        };
        flip();
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto handle = ZrDwgFileHandle::open(pathOf("plan.dwg"), ZrDwgFileHandle::kRecover, status);
        ZrDbDatabase* found = nullptr;
        ZrDbAuditInfo audit(nullptr, true);
        ASSERT_TRUE(handle && zrdbReadDrawing(found, *handle, &audit) == Zorv::eOk) << place << ' ' << status;
        const std::unique_ptr<ZrDbDatabase> drawing(found);
        const auto rest = contentsOf(*drawing);
        // A flipped bit may cost the objects stored together with it, but no more than 2000 of the
        // more than 12000.
        EXPECT_GE(rest.size(), whole.size() - 2000) << place;
        // Each object that is gone must be reported as erased, so that the user learns of the
        // whole loss.
        EXPECT_EQ(audit.numErased(), static_cast<int>(whole.size() - rest.size())) << place;
        EXPECT_EQ(audit.numErrors(), audit.numFixes());
        flip();
    }
}

TEST_F(DrawingFiles, AuditsFindAndMendWhatIsWrong)
{
    const ZrDbObjectId endless = addLine(0, 0, 1, 1), stray = addLine(1, 1, 2, 2);
    addLine(2, 2, 3, 3);
    // Reaches the entity's inner data directly, since the public setters could refuse such values.
    const auto spoil = [](ZrDbObjectId id) -> ZrDbImpEntity& {
        return *static_cast<ZrDbEntity*>(static_cast<ZrDbStub*>(id)->slowObject())->impEntity();
    };
    // The layer of this line is now another line.
    spoil(stray).layer = endless;
    {
        ZrDbDwgUndoFiler filer; // as a damaged file might say it
        filer.beginWriting();
        ZrDbObject* const line = static_cast<ZrDbStub*>(endless)->slowObject();
        line->dwgOut(&filer);
        std::vector<unsigned char> bytes(filer.data(), filer.data() + filer.size());
        const double one = 1, nowhere = std::numeric_limits<double>::quiet_NaN();
        // Goes on byte by byte because numbers needn't begin at a multiple of eight. In this line
        // the 1s are the X and Y of its end, which become no numbers at all.
        for (std::size_t i = 0; i + sizeof one <= bytes.size(); ++i)
            if (std::memcmp(&bytes[i], &one, sizeof one) == 0)
                std::memcpy(&bytes[i], &nowhere, sizeof nowhere);
        filer.beginReading(bytes.data(), bytes.size());
        line->dwgIn(&filer);
    }
    // The first round only counts and finds 2 errors; the second finds the same 2 and mends them;
    // the third must find none.
    for (const bool fixes : {false, true, false}) {
        ZrDbAuditInfo audit(&database, fixes);
        zrdbAuditDrawing(&database, audit);
        // Asked after the audit, so it already holds in the round that mends. There the expected 2
        // comes from fixes, and only the third round expects 0.
        const bool isMended = endless.isErased();
        EXPECT_EQ(audit.numErrors(), fixes || !isMended ? 2 : 0);
        EXPECT_EQ(audit.numFixes(), fixes ? 2 : 0);
    }
    // A line without a valid end can't be saved and is erased. The one with the wrong layer keeps
    // its points and goes to layer zero, which leaves two of three lines.
    EXPECT_TRUE(endless.isErased());
    EXPECT_EQ(spoil(stray).layer, static_cast<ZrDbStub*>(database.layerZero()));
    EXPECT_EQ(lines().size(), 2u);
}

TEST_F(DrawingFiles, DamagedOnesOpenOrSayWhy)
{
    addManyLines(20000);
    const std::string plan = zr::toUtf8(pathOf("plan.dwg"));
    ASSERT_EQ(save(database, pathOf("plan.dwg")), Zorv::eOk);
    std::string bytes(std::filesystem::file_size(plan), '\0');
    std::ifstream(plan, std::ios::binary).read(bytes.data(), static_cast<std::streamsize>(bytes.size()));

    // Gives -1 if the file doesn't open at all, and otherwise the number of entities that can
    // really be built, which may be fewer than the drawing lists.
    const auto linesIn = [&](const std::string& damaged, int mode, Zorv::ErrorStatus& status) {
        // The stream is a temporary and closed at the end of this statement, so the file is
        // complete before it's opened.
        std::ofstream(folder.path() + "/damaged.dwg", std::ios::binary) << damaged;
        const auto drawing = open(pathOf("damaged.dwg"), status, mode);
        if (!drawing)
            return -1;
        int count = 0;
        for (ZrDbStub* stub = zrdbSpaceOf(drawing->modelSpaceId())->first(true); stub;
             stub = ZrDbSpace::next(stub, true))
            count += stub->slowObject() != nullptr;
        return count;
    };

    std::mt19937 random(1);
    Zorv::ErrorStatus status = Zorv::eOk;
    for (int i = 0; i < 300; ++i) {
        std::string damaged = bytes;
        // Half of the rounds hit the first 4096 bytes, the others any place. Every third round
        // cuts the file off there, the rest flip one bit, and every fifth reads with recovery.
        const std::size_t place = i % 2 ? random() % damaged.size() : random() % 4096;
        if (i % 3)
            damaged[place] = static_cast<char>(damaged[place] ^ (1 << random() % 8));
        else
            damaged.resize(place);
        const int found = linesIn(damaged, i % 5 ? 0 : ZrDwgFileHandle::kRecover, status);
        // Damage may cost objects or the whole drawing, but a drawing that doesn't open must come
        // with an error.
        EXPECT_TRUE(found >= 0 || status != Zorv::eOk);
    }

    EXPECT_EQ(linesIn("", 0, status), -1);
    EXPECT_EQ(status, Zorv::eWrongFileType);
    EXPECT_EQ(linesIn(std::string(5000, 'x'), 0, status), -1);
    EXPECT_EQ(status, Zorv::eForeignFormat);
    const std::string half = bytes.substr(0, bytes.size() / 2);
    // The same half is refused when opened as usual, and gives more than 5000 of the 20000 lines
    // when recovered.
    EXPECT_EQ(linesIn(half, 0, status), -1);
    EXPECT_EQ(status, Zorv::eUnreadable);
    EXPECT_GT(linesIn(half, ZrDwgFileHandle::kRecover, status), 5000);
}

TEST_F(DrawingFiles, AreWrittenByOneAtATime)
{
    const ZrString plan = pathOf("plan.dwg");
    const std::string lockFile = folder.path() + "/plan.DWL2";
    ASSERT_EQ(save(database, plan), Zorv::eOk);
    // Who drops the returned handle gives up the lock at the end of the statement. The calls below
    // that only check the status rely on this.
    const auto openForWrite = [&](Zorv::ErrorStatus expected) {
        Zorv::ErrorStatus status = Zorv::eOk;
        auto handle = ZrDwgFileHandle::open(plan, ZrDwgFileHandle::kForWrite, status);
        EXPECT_EQ(status, expected);
        return handle;
    };

    auto mine = openForWrite(Zorv::eOk);
    EXPECT_TRUE(std::filesystem::exists(lockFile));
    // eFileInUse means that this very program has the file open, whereas a lock held by another
    // one gives eFileLocked, as at the end of this test.
    openForWrite(Zorv::eFileInUse);
    EXPECT_EQ(KeepDrawingLock(plan).status(), Zorv::eFileInUse);
    {
        // Given the handle that has the lock, it shares the lock instead of being refused. The
        // lock outlives the handle, and the file can be opened again in between without anyone
        // else getting hold of it.
        const KeepDrawingLock kept(plan, mine.get());
        EXPECT_EQ(kept.status(), Zorv::eOk);
        mine.reset();
        EXPECT_TRUE(std::filesystem::exists(lockFile));
        mine = openForWrite(Zorv::eOk);
    }
    mine.reset();
    // Both holders are gone, kept with its braces and the handle just now, and the last one takes
    // the lock file away.
    EXPECT_FALSE(std::filesystem::exists(lockFile));

    // Another program, and what a crash of it leaves.
    const int other = ::open(lockFile.c_str(), O_RDWR | O_CREAT, 0666);
    // flock belongs to the open file and not to the process, so this descriptor acts like another
    // program, though it's opened here.
    ASSERT_EQ(flock(other, LOCK_EX), 0);
    openForWrite(Zorv::eFileLocked);
    EXPECT_EQ(KeepDrawingLock(plan).status(), Zorv::eFileLocked);
    close(other);
    // Closing has released the lock, but the file still lies there as after a crash. What counts
    // is the lock, not that the file exists.
    openForWrite(Zorv::eOk);
}

// Symbols of an office lie in a folder of all, each with its group, and links lead there.
TEST_F(DrawingFiles, KeepRightsAndLinksWhenTheyAreReplaced)
{
    namespace fs = std::filesystem;
    const ZrString lamp = pathOf("lamp.dwg"), link = pathOf("link.dwg");
    const fs::path file = zr::toUtf8(lamp);
    std::ofstream(file) << "old";
    const auto forAll =
        fs::perms::owner_read | fs::perms::owner_write | fs::perms::group_read | fs::perms::group_write;
    // Set explicitly, since the rights of a new file depend on the umask. Writing for the group is
    // what a newly made file would often lack.
    fs::permissions(file, forAll);
    fs::create_symlink("lamp.dwg", zr::toUtf8(link));
    // Saved through the link: the file it leads to gets the new contents, and the link itself must
    // not be replaced by a file.
    EXPECT_EQ(save(database, link), Zorv::eOk);
    EXPECT_TRUE(fs::is_symlink(zr::toUtf8(link)));
    EXPECT_GT(fs::file_size(file), 1000);
    EXPECT_EQ(fs::status(file).permissions(), forAll);
    // The two are the drawing and its link. A temporary file or a lock file left behind would make
    // it three.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path()), {}), 2) << "nothing is left beside them";
}

TEST_F(DrawingFiles, ChangedByOthersAreNoticed)
{
    const ZrString plan = pathOf("plan.dwg");
    ASSERT_EQ(save(database, plan), Zorv::eOk);
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto read = open(plan, status);
    EXPECT_TRUE(fileIsAsRead(read.get(), plan));
    // Only the time is new, the contents aren't, and that doesn't count as a change.
    std::filesystem::last_write_time(zr::toUtf8(plan), std::filesystem::file_time_type::clock::now());
    EXPECT_TRUE(fileIsAsRead(read.get(), plan));

    addLine(0, 0, 1, 1);
    ASSERT_EQ(save(database, pathOf("other.dwg")), Zorv::eOk);
    // Puts a drawing with one more line in the place of the one that was read, as another program
    // would when it saves.
    std::filesystem::rename(folder.path() + "/other.dwg", folder.path() + "/plan.dwg");
    EXPECT_FALSE(fileIsAsRead(read.get(), plan));
    std::filesystem::remove(folder.path() + "/plan.dwg");
    // A file that is gone counts as unchanged, as there are no changes by others that a save could
    // overwrite.
    EXPECT_TRUE(fileIsAsRead(read.get(), plan));
}

TEST(ProtectedSections, OpenWithTheirKeyAloneAndTakeNothingForeign)
{
    using zr::EncryptionKey;
    const zr::Bytes contents(1000, 7);
    const auto key = EncryptionKey::create("sesame");
    ASSERT_TRUE(key);
    const auto pack = [&](const EncryptionKey* secret) {
        return zr::packSection(zr::SectionKind::Header, 1, contents, secret);
    };
    zr::Bytes packed = pack(key.get());
    EXPECT_NE(packed, pack(key.get())) << "each time with another beginning";
    // The lock is what the key can be had from again, together with the password. The section is
    // opened with a key made anew in this way, not with the one that packed it.
    EXPECT_EQ(zr::unpackSection(packed, EncryptionKey::open(key->lock(), "sesame").get()), contents);
    // Passwords differ by case, and a wrong one gives no key at all instead of one that fails
    // later.
    EXPECT_FALSE(EncryptionKey::open(key->lock(), "Sesame"));
    EXPECT_FALSE(zr::unpackSection(packed));
    // It works both ways: without a key a protected section stays closed, and with a key an
    // unprotected one is refused, so nobody can slip one in among the protected.
    EXPECT_FALSE(zr::unpackSection(pack(nullptr), key.get()));

    zr::Bytes encrypted = key->encrypt(contents, {});
    EXPECT_EQ(key->decrypt(encrypted, {}), contents);
    // The second argument is bound to the encrypted data. Decrypting with another one than was
    // given to encrypt fails, even though key and bytes are right.
    EXPECT_FALSE(key->decrypt(encrypted, contents)) << "in another place";
    encrypted[encrypted.size() / 2] ^= 1;
    // A single changed bit makes decrypt return nothing instead of contents that are slightly
    // wrong.
    EXPECT_FALSE(key->decrypt(encrypted, {}));
}
