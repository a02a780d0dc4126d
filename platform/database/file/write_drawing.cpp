// Writes a whole drawing. Erased objects stay out of the file. Runs of entities that nobody opened since they
// were read go over as they are.
#include "database/file/drawing_sections.h"
#include "database/file/output.h"
#include "database/file/record_reader.h"
#include "database/file/source.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLongTransaction.h"

namespace zr
{
namespace
{

// Bytes; an entity is never split. It is what one flipped bit costs.
constexpr std::size_t fullRun = 64 * 1024;

// Objects of one section, as RecordReader reads them.
class RecordWriter
{
public:
    // Keeps a reference to `fields`, which must outlive the writer and have an entry for the class
    // index of each stub whose object is written.
    RecordWriter(ZrDbImpDatabase& database, int version, const std::vector<FieldVersions>& fields,
                 RecordReader::Form form, std::uint64_t block = 0)
        : m_object(database, version), m_fields(fields), m_form(form), m_block(block)
    {
        m_records.beginWriting();
    }

    std::size_t size() const { return m_records.size(); }
    bool isEmpty() const { return m_count == 0; }
    Zorv::ErrorStatus status() const { return m_object.filerStatus(); }

    std::size_t add(const ZrDbStub* stub) // the size of the object
    {
        m_records.writeUInt(stub->classIndex);
        // Handles are stored as differences: 100, 103, 101 become 100, 3, -2. The cast makes a
        // step backwards negative, and RecordReader adds them up again, so the order of records
        // matters.
        m_records.writeInt(static_cast<std::int64_t>(stub->handle - m_handle));
        m_handle = stub->handle;
        ++m_count;
        // An index record ends here without touching `stub->object`; writeWhole can therefore list
        // entities that aren't built.
        if (m_form == RecordReader::Index) {
            m_records.writeByte(static_cast<std::uint8_t>(
                (stub->flags & ZrDbStubFlag::HasReactors ? StubNote::HasReactors : 0) |
                (stub->flags & ZrDbStubFlag::HasXData ? StubNote::HasXData : 0) |
                (stub->flags & ZrDbStubFlag::HasScales ? StubNote::HasScales : 0)));
            return 0;
        }
        if (m_form == RecordReader::Objects)
            m_records.writeUInt(stub->owner ? stub->owner->handle : 0);
        // The filer is used again for each object, so it must start anew, or the size written
        // below would include the objects before.
        m_object.beginWriting();
        m_object.setOwnHandle(stub->handle);
        m_object.setOtherFields(&m_fields[stub->classIndex]);
        stub->object->dwgOut(&m_object);
        m_records.writeUInt(m_object.size());
        m_records.writeBytes(m_object.data(), m_object.size());
        return m_object.size();
    }

    Bytes take() // and begins anew
    {
        // The count is known only now but must stand before the records, so the head gets a filer
        // of its own. The block is written just when RecordReader expects one.
        ZrDbDwgUndoFiler head;
        head.beginWriting();
        if (m_form != RecordReader::Objects)
            head.writeUInt(m_block);
        head.writeUInt(m_count);
        Bytes contents(head.size() + m_records.size());
        std::copy_n(head.data(), head.size(), contents.begin());
        std::copy_n(m_records.data(), m_records.size(),
                    contents.begin() + static_cast<std::ptrdiff_t>(head.size()));
        m_records.beginWriting();
        // A reader starts each section at handle 0, so the first record of the next one must carry
        // its full handle.
        m_count = m_handle = 0;
        return contents;
    }

private:
    ObjectFiler m_object;
    ZrDbDwgUndoFiler m_records;
    const std::vector<FieldVersions>& m_fields; // of each class
    RecordReader::Form m_form;
    std::uint64_t m_block;
    std::uint64_t m_count = 0, m_handle = 0;
};

// Writes one drawing and is then done with. Errors gather in the output's status. The steps of
// `run` depend on each other: whole runs are found before canContinue counts them, and the forms
// are chosen before a RecordWriter refers to them.
class DrawingWriter
{
public:
    DrawingWriter(ZrDbDatabase& database, DrawingOutput& output)
        : m_imp(*database.imp()), m_output(output), m_version(output.version->version)
    {
        // Runs that go over as they are keep their keys, so new ones start above them: with 4 and
        // 9 in use, the next is 10. Key 0 stays with the sections written outside of runs and
        // objects.
        for (const EntityRun& run : m_imp.source().runs)
            m_key = std::max(m_key, run.section.key + 1);
    }

    // What a cut file needs most comes first.
    void run()
    {
        // checkSize collects them anew for this save.
        m_imp.source().largeObjects.clear();
        readRest(m_imp); // the file may be the one that is to be replaced
        findWholeRuns();
        m_forms = chooseForms(m_imp);
        m_continues = canContinue();
        if (m_output.secret)
            m_output.addTwice(SectionKind::Lock, 0, m_output.secret->lock());
        if (const std::string& png = m_imp.thumbnail; !png.empty())
            m_output.add(SectionKind::Thumbnail, 0, Bytes(png.begin(), png.end()));
        ObjectFiler filer(m_imp, m_version);
        filer.beginWriting();
        writeClasses(m_imp, m_forms, filer);
        m_output.addTwice(SectionKind::Classes, 0, contentsOf(filer));
        filer.beginWriting();
        const ZrDbImpDatabase::Quiet quiet(&m_imp); // that is no change
        m_imp.header().setVersionGuid(zrdbNewGuid());
        writeHeader(m_imp, filer);
        m_output.addTwice(SectionKind::Header, 0, contentsOf(filer));
        writeObjects();
        writeBlocks();
    }

private:
    static Bytes contentsOf(const ZrDbDwgUndoFiler& filer)
    {
        return {filer.data(), filer.data() + filer.size()};
    }

    void writeObjects()
    {
        RecordWriter objects(m_imp, m_version, m_forms, RecordReader::Objects);
        const auto put = [&] { m_output.addTwice(SectionKind::Objects, m_key++, objects.take()); };
        m_imp.stubs().forEach([&](ZrDbStub& stub) {
            // Entities in blocks are left to writeBlocks. Stubs without a loaded object, erased
            // objects and long transactions are passed over.
            if (stub.flags & ZrDbStubFlag::InSpace || !(stub.flags & ZrDbStubFlag::Loaded) ||
                ZrDbObjectId(&stub).isEffectivelyErased() || ZrDbLongTransaction::cast(stub.object))
                return;
            checkSize(stub, objects.add(&stub));
            if (objects.size() >= fullRun)
                put();
        });
        // Without a test for emptiness: a drawing always gets an Objects section, even one with a
        // count of 0.
        put();
        check(objects);
    }

    void writeBlocks()
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(m_imp.table(SymbolKind::Block));
        if (!blocks)
            return m_output.fail(blocks.openStatus());
        // The entities of an erased block stay out together with it.
        for (int i = 0; i < blocks->recordCount(); ++i)
            if (const ZrDbObjectId block = blocks->idAt(i); !block.isErased())
                writeEntities(*zrdbSpaceOf(block));
    }

    void writeEntities(const ZrDbSpace& space)
    {
        const std::uint64_t block = space.block()->handle;
        RecordWriter run(m_imp, m_version, m_forms, RecordReader::Entities, block);
        RecordWriter index(m_imp, m_version, m_forms, RecordReader::Index, block);
        // Index and run get the same key, which is how they belong together; it is raised only
        // after the second. Both are filled in step, so testing one of them is enough.
        const auto put = [&] {
            if (run.isEmpty())
                return;
            m_output.add(SectionKind::Index, m_key, index.take());
            m_output.add(SectionKind::Entities, m_key++, run.take());
        };
        ZrDbStub* stub = space.first(true);
        // An object that is too large doesn't stop the loop, so that the others like it are found
        // and listed too. Other errors do.
        while (stub && (m_output.status == Zorv::eOk || m_output.status == Zorv::eObjectTooLarge)) {
            // A whole run is recognised by its first entity. Its stubs still follow each other as
            // in the file, so the walk can go on behind the last one.
            if (const EntityRun* const whole = findWholeRun(stub)) {
                put(); // keeps the order
                writeWhole(*whole, index);
                stub = ZrDbSpace::next(whole->stubs.back(), true);
                continue;
            }
            // An entity whose object can't be had goes into neither, which keeps index and run
            // matched.
            if (stub->slowObject()) {
                checkSize(*stub, run.add(stub));
                index.add(stub);
            }
            if (run.size() >= fullRun)
                put();
            stub = ZrDbSpace::next(stub, true);
        }
        put();
        check(run);
    }

    // `index` must arrive empty; the put() before the call sees to that.
    void writeWhole(const EntityRun& run, RecordWriter& index)
    {
        // Both sections have to be in the file, since they are kept as a pair. Otherwise the index
        // is made anew and the packed bytes are added, under the key that they already carry in
        // their head.
        if (m_continues && run.section.position && run.index.position) {
            m_output.keep(run.index);
            m_output.keep(run.section);
            return;
        }
        for (const ZrDbStub* same : run.stubs)
            index.add(same);
        m_output.add(SectionKind::Index, run.section.key, index.take());
        m_output.addPacked(run.packed);
    }

    // A new file takes over the old one's bytes as long as most of them are still wanted.
    bool canContinue()
    {
        const DrawingSource& source = m_imp.source();
        if (source.path.empty() || m_version != source.version)
            return false;
        std::uint64_t kept = 0;
        for (const auto& [first, run] : m_wholeRuns)
            kept += run->section.position ? run->section.storedSize : 0;
        // Of a file of 1000 bytes, more than 500 must be stored bytes of whole runs. Nothing is
        // continued before that is certain, and continueFrom can still refuse; then all is written
        // anew.
        return kept > source.state.size / 2 && m_output.continueFrom(source.path, source.state);
    }

    // Those that the file which the drawing came from has just so, and as secret as it is to be now.
    void findWholeRuns()
    {
        // Compares the pointers, not the keys behind them. Two nulls match: not encrypted before,
        // and not now.
        if (m_output.secret != m_imp.source().secretOfRuns)
            return;
        for (const EntityRun& run : m_imp.source().runs)
            if (m_version == m_imp.source().version && isAsInFile(run))
                m_wholeRuns[run.stubs.front()] = &run;
    }

    const EntityRun* findWholeRun(const ZrDbStub* first) const
    {
        const auto found = m_wholeRuns.find(first);
        return found != m_wholeRuns.end() ? found->second : nullptr;
    }

    void checkSize(ZrDbStub& stub, std::uint64_t size)
    {
        constexpr int lastOldVersion = 27;
        const std::uint64_t largest =
            m_version > lastOldVersion ? DrawingOutput::largestObject : DrawingOutput::largestInOldVersions;
        // From four fifths of the limit on, an object is noted: with a limit of 1000, one of 801
        // is listed but still written without error, while 1001 also fails the save. Version 27
        // itself still has the old limit.
        if (size <= largest / 5 * 4)
            return;
        m_imp.source().largeObjects.push_back({ZrDbObjectId(&stub), size <= largest, size});
        if (size > largest)
            m_output.fail(Zorv::eObjectTooLarge);
    }

    void check(const RecordWriter& records)
    {
        if (records.status() != Zorv::eOk)
            m_output.fail(records.status());
    }

    ZrDbImpDatabase& m_imp;
    DrawingOutput& m_output;
    const int m_version;
    std::vector<FieldVersions> m_forms; // of the classes, by number
    std::uint64_t m_key = 1;
    bool m_continues = false;
    // Points into the source's `runs`, so that vector must not change while the drawing is
    // written.
    std::unordered_map<const ZrDbStub*, const EntityRun*> m_wholeRuns; // by their first entities
};

} // namespace

void writeDrawing(ZrDbDatabase& database, DrawingOutput& output)
{
    DrawingWriter(database, output).run();
}

} // namespace zr
