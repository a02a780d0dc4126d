// Entities of a drawing that still lie in its file: built when they are wanted, and given back when nobody
// changed them.
#include <algorithm>

#include "database/entity/parts.h"
#include "database/file/object_filer.h"
#include "database/file/record_reader.h"
#include "database/file/source.h"
#include "database/presence.h"
#include "database/rows_of_lines.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "pal/workers.h"
#include "runtime/ZrRxClass.h"

namespace zr
{

// False when it makes no sense.
static bool readObject(ZrDbImpDatabase& database, const ZrDbStub& stub, std::span<const unsigned char> data,
                       ZrDbObject& object)
{
    ObjectFiler filer(database, database.source().version);
    filer.setOwnHandle(stub.handle);
    // Must be set before dwgIn runs: the object was written with other fields than dwgIn would
    // expect by itself.
    if (const FileClass& written = database.source().classes[stub.classIndex]; written.isOther)
        filer.setOtherFields(&written.fields);
    filer.beginReading(data.data(), data.size());
    object.dwgIn(&filer);
    return filer.filerStatus() == Zorv::eOk;
}

// False when the object can't be made of what the file says.
bool buildObject(ZrDbImpDatabase& database, ZrDbStub* stub, std::span<const unsigned char> data)
{
    ZrRxObject* const made = database.classAt(stub->classIndex)->create();
    ZrDbObject* const object = ZrDbObject::cast(made);
    if (!object) {
        delete made;
        return false;
    }
    database.attach(stub, object);
    if (readObject(database, *stub, data, *object))
        return true;
    // The stub is now neither Loaded nor Gone. That is how loseObject, which buildRun calls at its
    // end, recognizes it and counts the loss.
    stub->flags &= ~ZrDbStubFlag::Loaded; // half an object is worse than none
    delete object;
    return false;
}

void loseObject(ZrDbImpDatabase& database, ZrDbStub* stub)
{
    // Makes it possible to call this for a whole run: what was built stays, and what is already
    // gone isn't counted twice.
    if (stub->flags & (ZrDbStubFlag::Loaded | ZrDbStubFlag::Gone))
        return;
    stub->flags = (stub->flags & ~ZrDbStubFlag::InFile) | ZrDbStubFlag::Gone;
    notePresenceChange();
    stub->object = nullptr;
    database.addReadErrors(1);
    const FileClass& inFile = database.source().classes[stub->classIndex];
    // Losses of an unknown class are counted under its name in the file, not under that of the
    // proxy.
    ++database.source()
          .lost[inFile.name.empty() ? ZrString(database.classAt(stub->classIndex)->name()) : inFile.name];
}

namespace
{

// Records of a referenced drawing may have others that stand for them.
template <class Record> bool isRecord(ZrDbStub* stub, const ZrDbStub* table)
{
    return stub->owner == table ||
           (stub->flags & ZrDbStubFlag::Forwards && ZrDbObjectId(stub).objectClass() == Record::desc());
}

// Whoever follows an entity's layer must find one. False: something had to be mended.
bool checkReferences(const ZrDbImpDatabase& database, ZrDbImpEntity& entity, const ZrDbStub* layers,
                     const ZrDbStub* linetypes)
{
    // The earlier values show whether something was replaced. An entity that was mended no longer
    // matches its bytes, so buildRun must not mark it as being as in the file.
    const ZrDbStub *const layer = entity.layer, *const linetype = entity.linetype;
    if (!entity.layer || !isRecord<ZrDbLayerTableRecord>(entity.layer, layers))
        entity.layer = database.layerZero;
    if (entity.linetype && !isRecord<ZrDbLinetypeTableRecord>(entity.linetype, linetypes))
        entity.linetype = nullptr;
    if (Parts* const parts = entity.parts())
        parts->keepThoseOf(entity.stub());
    return entity.layer == layer && entity.linetype == linetype;
}

// Follows a block reference to its block. Other objects, and references without a block, give
// false.
bool showsLayout(const ZrDbObject* object)
{
    const auto* const reference = ZrDbBlockReference::cast(object);
    ZrDbStub* const block = reference ? reference->blockTableRecord() : ZrDbObjectId();
    const auto* const record = block ? ZrDbBlockTableRecord::cast(block->slowObject()) : nullptr;
    return record && record->isLayout();
}

std::optional<Bytes> contentsOf(const DrawingSource& source, const EntityRun& run)
{
    // readRest moves the bytes of the runs into `packed` and then lets go of the file, so `packed`
    // is asked first.
    return run.packed ? unpackSection(*run.packed, source.secretOfRuns.get())
                      : source.file->read(run.section);
}

// Back to what it was before somebody looked at it.
void putBack(ZrDbImpDatabase& database, EntityRun& run)
{
    // The number is the distance from the first run, so `run` must be the element of source().runs
    // itself and not a copy.
    const auto number = static_cast<std::uint64_t>(&run - database.source().runs.data());
    for (ZrDbStub* stub : run.stubs) {
        auto* const entity =
            stub->flags & ZrDbStubFlag::Loaded ? static_cast<ZrDbImpEntity*>(stub->object->imp()) : nullptr;
        // What was changed, is open, or carries something that the file doesn't give back stays in
        // memory; building it again would lose that.
        if (!entity || !entity->isAsInFile() || entity->isOpen() || entity->extras() || entity->parts() ||
            entity->notShown)
            continue;
        delete stub->object;
        stub->flags = (stub->flags & ~ZrDbStubFlag::Loaded) | ZrDbStubFlag::InFile;
        stub->run = number;
        // Counts the stubs that lie in the file again. If 1 of 100 stays loaded, this ends at 99,
        // and the run no longer passes for a whole one in runThatBegins and nextContents.
        ++run.waiting;
    }
}

constexpr std::size_t keptRuns = 2; // of those that are passed through
constexpr std::size_t runsAhead = 8;

// The workers unpack what comes next, in the order of the drawing.
std::optional<Bytes> nextContents(DrawingSource& source, EntityRun& run)
{
    const auto first = static_cast<std::size_t>(&run - source.runs.data());
    // For run 10 this looks at runs 11 to 18. Those of which something is built already, and those
    // on their way, are passed over.
    for (std::size_t i = first + 1; i < source.runs.size() && i <= first + runsAhead; ++i) {
        const EntityRun& next = source.runs[i];
        if (next.waiting != next.stubs.size() || source.unpacked.contains(&next))
            continue;
        // The jobs get their own shared pointers and a copy of the section. They don't touch the
        // run from another thread, and the file stays open until they are done.
        source.unpacked[&next] =
            next.packed ? ahead([packed = next.packed, secret = source.secretOfRuns] {
                return unpackSection(*packed, secret.get());
            })
                        : ahead([file = source.file, section = next.section] { return file->read(section); });
    }
    const auto found = source.unpacked.find(&run);
    // Nothing was prepared for the first run of a pass, or after a jump, so it is read here and
    // now.
    if (found == source.unpacked.end())
        return contentsOf(source, run);
    // Waits if the worker isn't done yet.
    std::optional<Bytes> contents = found->second.get();
    source.unpacked.erase(found);
    return contents;
}

// Keeps the last two runs built. When a third comes, the first of them is given back.
void pass(ZrDbImpDatabase& database, EntityRun& run)
{
    std::deque<EntityRun*>& passing = database.source().passing;
    passing.push_back(&run);
    if (passing.size() <= keptRuns)
        return;
    putBack(database, *passing.front());
    passing.pop_front();
}

} // namespace

void buildRun(ZrDbImpDatabase& database, EntityRun& run)
{
    if (run.isBuilding)
        return; // one of its entities wants to see another
    run.isBuilding = true;
    const ZrDbImpDatabase::Quiet quiet(&database);
    DrawingSource& source = database.source();
    // Has to be found out before building, which sets `waiting` to 0. Runs that are partly built
    // already aren't passed, and neither are those outside a layout.
    const bool isPassed = source.passers && run.isOfLayout && run.waiting == run.stubs.size();
    const std::optional<Bytes> contents = isPassed ? nextContents(source, run) : contentsOf(source, run);
    const ZrDbStub* const layers = database.table(SymbolKind::Layer);
    const ZrDbStub* const linetypes = database.table(SymbolKind::Linetype);
    auto next = run.stubs.begin();
    // Without contents there are no records, and the loop over the stubs below counts the whole
    // run as lost.
    RecordReader records(contents ? std::span(*contents) : std::span<const unsigned char>(),
                         RecordReader::Entities);
    while (const auto record = records.next()) {
        // Records usually come in the order of the stubs, which saves the search by handle. With
        // stubs 10, 11, 12 and records 10, 12, 11, the 12 is found by search while `next` waits at
        // 11.
        const bool isNext = next != run.stubs.end() && (*next)->handle == record->handle;
        ZrDbStub* const stub = isNext ? *next++ : database.find(record->handle);
        // The record is skipped when its entity is unknown, no longer waits in the file, or waits
        // in another run. The flag comes first, as the number of the run counts only for stubs in
        // the file.
        if (!stub || !(stub->flags & ZrDbStubFlag::InFile) || &source.runs[stub->run] != &run)
            continue;
        if (!buildObject(database, stub, record->data))
            continue;
        if (showsLayout(stub->object)) { // it might be the one that it lies in
            database.discard(stub);
            database.addReadErrors(1);
            // The run now lacks an entity that its bytes still have, so it can't be taken over as
            // it is. Entities built after this one aren't marked as in the file either.
            run.isAsInFile = false;
            continue;
        }
        auto& entity = static_cast<ZrDbImpEntity&>(*stub->object->imp());
        entity.setAsInFile(checkReferences(database, entity, layers, linetypes) && run.isAsInFile);
    }
    // Stubs without a usable record become Gone here, so that nobody goes on waiting for them.
    for (ZrDbStub* stub : run.stubs)
        loseObject(database, stub);
    run.waiting = 0;
    run.isBuilding = false;
    // Comes last, as putBack counts `waiting` up from the 0 set above.
    if (isPassed)
        pass(database, run);
}

namespace
{

// The run that lies just so in the file, and isn't built.
const EntityRun* runThatBegins(std::span<ZrDbStub* const> entities)
{
    // The span must not be empty.
    const ZrDbStub& first = *entities.front();
    if (!(first.flags & ZrDbStubFlag::InFile))
        return nullptr;
    const EntityRun& run = first.database()->source().runs[first.run];
    // The stubs must all still wait, and stand at the start of the span in the order of the run. A
    // run of 300 doesn't count when only 200 entities are left in the span.
    const bool isWhole = run.waiting == run.stubs.size() && run.waiting <= entities.size() &&
                         std::ranges::equal(run.stubs, entities.first(run.waiting));
    return isWhole && !run.isBuilding ? &run : nullptr;
}

void readRun(ZrDbImpDatabase& database, const EntityRun& run,
             const std::function<void(std::size_t, const ZrDbLine&)>& see)
{
    const std::uint32_t lines = run.stubs.front()->classIndex;
    const auto isLine = [=](const ZrDbStub* each) { return each->classIndex == lines; };
    // Mixed runs and those of other classes are left out as a whole; `see` isn't called for them.
    if (database.classAt(lines) != ZrDbLine::desc() || !std::ranges::all_of(run.stubs, isLine))
        return;
    const std::optional<Bytes> contents = contentsOf(database.source(), run);
    if (!contents)
        return;
    const ZrDbStub* const layers = database.table(SymbolKind::Layer);
    const ZrDbStub* const linetypes = database.table(SymbolKind::Linetype);
    // One line takes in the records one after the other and is attached to no stub, so the run
    // stays unbuilt. `see` must not keep the reference, as the next record overwrites it.
    ZrDbLine line;
    RecordReader records(*contents, RecordReader::Entities);
    for (std::size_t i = 0; i < run.stubs.size(); ++i) {
        const auto record = records.next();
        // The records must match the stubs one by one. At the first that doesn't, reading ends,
        // and the rest of the run isn't shown.
        if (!record || record->handle != run.stubs[i]->handle ||
            !readObject(database, *run.stubs[i], record->data, line))
            return;
        if (checkReferences(database, *line.impEntity(), layers, linetypes))
            see(i, line);
    }
}

std::size_t lengthOfRow(std::span<ZrDbStub* const> entities)
{
    if (const EntityRun* const run = runThatBegins(entities))
        return run->stubs.size();
    constexpr std::size_t most = 2048;
    const auto runOf = [](const ZrDbStub* each) {
        // One is added so that 0 can mean "not in the file", as there is a run number 0.
        return each->flags & ZrDbStubFlag::InFile ? each->run + 1 : 0;
    };
    // Starts at 1, so that rowsOf gets on. The row goes on over entities outside the file and
    // within one run, and ends before another run: for 0, 0, 5, 5 from runOf the length is 2, and
    // the next row can begin with that run.
    std::size_t length = 1;
    while (length < std::min(most, entities.size()) &&
           (!runOf(entities[length]) || runOf(entities[length]) == runOf(entities[length - 1])))
        ++length;
    return length;
}

} // namespace

// Gives the borders of the rows: row i reaches from rows[i] to rows[i + 1]. A row isn't cut at
// `most`, so with `most` at 1000 and a first row of 2048 the result is 0, 2048. No entities give a
// single 0, and so no row.
std::vector<std::size_t> rowsOf(std::span<ZrDbStub* const> entities, std::size_t most)
{
    std::vector<std::size_t> rows{0};
    while (rows.back() < std::min(most, entities.size()))
        rows.push_back(rows.back() + lengthOfRow(entities.subspan(rows.back())));
    return rows;
}

void readRow(std::span<ZrDbStub* const> row, const std::function<void(std::size_t, const ZrDbLine&)>& see)
{
    // The row must be one that rowsOf cut; of a longer stretch, just the run at its start would be
    // read.
    if (const EntityRun* const run = runThatBegins(row))
        return readRun(*row.front()->database(), *run, see);
    for (std::size_t i = 0; i < row.size(); ++i)
        if (const ZrDbLine* const line = ZrDbLine::cast(row[i]->objectInMemory());
            line && row[i]->canBeOpenedForRead())
            see(i, *line);
}

bool isAsInFile(const EntityRun& run)
{
    if (!run.isAsInFile || !run.packed || run.stubs.empty())
        return false;
    // Follows the chain of the block beside the list of the run. If D was put in between A and B,
    // A leads to D where B is expected, and the run has to be written anew.
    const ZrDbStub* next = run.stubs.front();
    for (const ZrDbStub* stub : run.stubs) {
        const bool isSame = stub->flags & ZrDbStubFlag::InFile ||
                            (stub->flags & ZrDbStubFlag::Loaded && stub->object->imp()->isAsInFile());
        if (stub != next || stub->isErased() || !isSame)
            return false;
        next = stub->next;
    }
    return true;
}

void findRuns(DrawingSource& source)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto file = DrawingFile::open(source.path, false, status);
    std::unordered_map<std::uint64_t, Section> entities, indexes;
    // The state must match in full, date included, or the positions could be those of another
    // file. If it doesn't, the maps stay empty.
    if (file && file->state() == source.state && !file->isDamaged())
        for (const Section& section : file->sections())
            if (section.kind == SectionKind::Entities || section.kind == SectionKind::Index)
                (section.kind == SectionKind::Index ? indexes : entities)[section.key] = section;
    for (EntityRun& run : source.runs) {
        const std::uint64_t key = run.section.key;
        // A key that isn't found gives an empty Section, so no run goes on pointing at positions
        // from before.
        run.section = entities[key];
        run.index = indexes[key];
        run.section.key = key; // also of those that are gone: no other run may take it
    }
}

Zorv::ErrorStatus readRest(ZrDbImpDatabase& database)
{
    DrawingSource& source = database.source();
    if (!source.file)
        return Zorv::eOk;
    // The workers each fill a run of their own. Building changes the database, so it waits for the
    // loop below.
    parallel(source.runs.size(), [&](std::size_t i) {
        EntityRun& run = source.runs[i];
        if (std::optional<Bytes> packed = source.file->readPacked(run.section))
            run.packed = std::make_shared<const Bytes>(std::move(*packed));
    });
    // Must come before the file is let go, as contentsOf still needs it for runs without packed
    // bytes. Losses don't change the status; they show in the read errors.
    for (EntityRun& run : source.runs)
        if (run.waiting && !run.packed)
            buildRun(database, run); // counts what is lost
    source.file.reset();
    return Zorv::eOk;
}

} // namespace zr

ZrDbImpDatabase::PassingThrough::PassingThrough(ZrDbImpDatabase* database) : m_database(database)
{
    // Counted, because passes can lie within one another; buildRun asks just whether there is one.
    ++m_database->source().passers;
}

ZrDbImpDatabase::PassingThrough::~PassingThrough()
{
    zr::DrawingSource& source = m_database->source();
    // With two passes under way, the first to end leaves the kept runs and the prepared contents
    // to the other.
    if (--source.passers)
        return;
    for (zr::EntityRun* run : source.passing)
        zr::putBack(*m_database, *run);
    source.passing.clear();
    source.unpacked.clear();
}
