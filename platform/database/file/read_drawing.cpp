// Builds a drawing from its file. Ids come first, so that whatever refers to an object finds it; entities
// wait until somebody wants them.
#include <algorithm>
#include <deque>
#include <new>
#include <unordered_map>
#include <utility>

#include "database/base/default_drawing.h"
#include "database/entity/parts.h"
#include "database/file/drawing_sections.h"
#include "database/file/object_filer.h"
#include "database/file/record_reader.h"
#include "database/file/source.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbSpace.h"
#include "pal/memory.h"
#include "pal/workers.h"

namespace zr
{
namespace
{

// Serves for one run(), whose steps build on each other. Class numbers must be known before a
// record can be judged, stubs must stand before objects refer to them, and blocks must be built
// before entities are linked into them.
class DrawingReader
{
public:
    DrawingReader(ZrDbDatabase& database, const std::shared_ptr<DrawingFile>& file, bool recover)
        : m_database(database), m_imp(*database.imp()), m_source(m_imp.source()), m_recover(recover)
    {
        m_source.file = file;
        m_source.path = file->path();
        m_source.state = file->state();
        m_source.version = static_cast<int>(file->state().head.version);
        // Both start with the file's secret, so the file must be unlocked before the reader is
        // made.
        m_source.secret = m_source.secretOfRuns = file->secret();
        if (file->isEncrypted())
            m_source.security.flags = ZrDbSecurityParams::Password;
    }

    Zorv::ErrorStatus run()
    {
        expectStubs();
        const ZrDbImpDatabase::Quiet quiet(&m_imp);
        forEach(SectionKind::Classes, &DrawingReader::readClasses);
        // Asked before the test for damage below, because a newer format sets m_damaged too and
        // would be reported as unreadable.
        if (m_isNewer)
            return Zorv::eNewerFormat;
        // Needs the classes just read, and makeStubs() looks into it for each entity.
        m_areRewritten = rewrittenClasses(m_imp);
        // Objects come before entities: they use up part of mostObjects(), and their handles are
        // taken by the time the entities enter.
        forEach(SectionKind::Objects, &DrawingReader::reserveObjects);
        reserveEntities();
        forEach(SectionKind::Header, &DrawingReader::readHeader);
        m_imp.thumbnail = thumbnailIn(*m_source.file);
        // Without recovery any damage found so far ends the reading here, before a single object
        // is built.
        if (m_damaged && !m_recover)
            return Zorv::eUnreadable;
        buildObjects();
        int missing = 0;
        if (const Zorv::ErrorStatus status = completeDrawing(m_database, missing); status != Zorv::eOk)
            return status;
        if (m_recover)
            m_imp.addReadErrors(missing);
        if (!m_source.file->hasList())
            ++m_source.lostParts;
        // Only now, since it asks the built block records for their spaces and whether they belong
        // to a layout.
        linkEntities();
        for (const Waiting& object : m_objects)
            breakCircle(object.stub);
        breakBlockCircles(m_imp, false); // their references aren't built yet
        if (m_damaged)
            for (EntityRun& run : m_source.runs)
                run.isAsInFile = false; // the next save trusts nothing of this file
        return Zorv::eOk;
    }

private:
    void expectStubs()
    {
        constexpr std::size_t stubsOverIndex = 45; // a line has 3 bytes there, and some 140 in memory
        constexpr std::size_t stubsOverFile = 5;   // at most, whatever a damaged file claims
        std::size_t bytes = 0;
        for (const Section& section : m_source.file->sections())
            if (section.kind == SectionKind::Index)
                bytes += section.fullSize;
        // The smaller guess wins. An index of 3 MB suggests 135 MB of stubs, but a file of 20 MB
        // limits that to 100 MB.
        expectMemory(std::min<std::size_t>(stubsOverIndex * bytes, stubsOverFile * m_source.state.size));
    }

    // Reads every section of one kind in the file's order. One that can't be read is noted as
    // lost, and the others still get their turn.
    void forEach(SectionKind kind, void (DrawingReader::*read)(const Bytes&))
    {
        for (const Section& section : m_source.file->sections()) {
            if (section.kind != kind)
                continue;
            std::optional<Bytes> contents = m_source.file->read(section);
            if (!contents) {
                losePart();
                continue;
            }
            m_contents.push_back(std::move(*contents)); // records point into them
            (this->*read)(m_contents.back());
        }
    }

    void losePart()
    {
        m_damaged = true;
        ++m_source.lostParts;
    }

    void readClasses(const Bytes& contents)
    {
        ObjectFiler filer(m_imp);
        filer.beginReading(contents.data(), contents.size());
        zr::readClasses(m_imp, filer);
        // Joined with or, here and for the damage, since a file may have several such sections and
        // a good one mustn't hide an earlier bad one.
        m_isNewer |= filer.filerStatus() == Zorv::eNewerFormat;
        m_damaged |= filer.filerStatus() != Zorv::eOk;
    }

    // Handle 0 and class 0 mean none. The upper limit of the class number matters most, because
    // the number is used as an index afterwards.
    bool isPossible(const RecordReader::Record& record) const
    {
        return record.handle != 0 && record.handle < highestHandle && record.classNumber != 0 &&
               record.classNumber < m_imp.classCount();
    }

    // Even the most regular drawings need more than half a byte for each object.
    std::size_t mostObjects() const
    {
        // A file of 1000 bytes may have 2000 objects; with 300 in the drawing already, 1700 are
        // left. Taking the minimum keeps the unsigned difference from running below zero, so a
        // full drawing gives 0.
        const std::size_t most = 2 * m_source.state.size;
        return most - std::min(most, m_imp.objectCount());
    }

    ZrDbStub* reserve(const RecordReader::Record& record)
    {
        ZrDbStub* const stub =
            mostObjects() && isPossible(record) ? m_imp.findOrReserve(record.handle) : nullptr;
        // A possible record never has class 0, so a class number in the stub shows that an earlier
        // record took the handle. The first one keeps it. No stub at all means an impossible
        // record or too many objects.
        if (!stub || stub->classIndex) { // two have the same handle
            m_damaged = true;
            return nullptr;
        }
        stub->classIndex = record.classNumber;
        return stub;
    }

    // Only makes stubs and remembers where the data lies. The records that got no stub aren't
    // built later.
    void reserveObjects(const Bytes& contents)
    {
        RecordReader records(contents, RecordReader::Objects);
        while (const auto record = records.next())
            if (ZrDbStub* const stub = reserve(*record))
                m_objects.push_back({stub, record->owner, record->data});
        m_damaged |= !records.isComplete();
    }

    // What tells the entities of a run: its index, or the run itself, which takes longer.
    struct Listing {
        // An index whose position is 0 is no index.
        Section run, index;
        RecordReader::Form form = RecordReader::Index;
        std::optional<Bytes> contents = {}; // none: both are lost
        std::uint64_t count = 0;            // as it says; it may lie
        bool isDamaged = false;
    };

    std::vector<Listing> readListings() const
    {
        std::unordered_map<std::uint64_t, Section> indexes;
        std::vector<Listing> listings;
        // All indexes are gathered before the first run is looked at, so it doesn't matter which
        // of the two comes first in the file. Their keys join them.
        for (const Section& section : m_source.file->sections())
            if (section.kind == SectionKind::Index)
                indexes[section.key] = section;
        for (const Section& section : m_source.file->sections())
            if (section.kind == SectionKind::Entities)
                listings.push_back({section, indexes[section.key]});
        // Each worker reads and changes its own listing only, so no lock is needed.
        parallel(listings.size(), [&](std::size_t i) {
            Listing& listing = listings[i];
            if (listing.index.position)
                listing.contents = m_source.file->read(listing.index);
            listing.isDamaged = !listing.contents;
            // Without a readable index the run itself is read, and the index is forgotten. This
            // counts as damage even if the run turns out complete, so the drawing opens only with
            // recovery.
            if (listing.isDamaged) {
                listing.form = RecordReader::Entities;
                listing.index = {};
                listing.contents = m_source.file->read(listing.run);
            }
            // No more records than bytes are believed, which keeps a false count from asking for
            // huge memory.
            if (listing.contents)
                listing.count = std::min<std::uint64_t>(RecordReader(*listing.contents, listing.form).left(),
                                                        listing.contents->size());
        });
        return listings;
    }

    // Workers make the stubs; then each enters the drawing in its turn.
    void reserveEntities()
    {
        std::vector<Listing> listings = readListings();
        // Lost ones go before the runs are made, since from here on listing i, run i and
        // m_blocks[i] belong together.
        if (const auto lost = std::erase_if(listings, [](const Listing& each) { return !each.contents; })) {
            m_damaged = true;
            m_source.lostParts += static_cast<int>(lost);
        }
        std::size_t count = 0;
        // Each listing gets what the earlier ones have left. If 1000 are possible and two claim
        // 700 and 500, they get 700 and 300. The sum never passes the limit, so the difference
        // doesn't go below zero.
        for (Listing& each : listings)
            count += each.count = std::min(each.count, mostObjects() - count);
        m_imp.expectObjects(count);
        m_source.runs.resize(listings.size());
        // The places are taken here, on one thread; the workers only fill those of their own run.
        for (std::size_t i = 0; i < listings.size(); ++i)
            m_source.runs[i].stubs = m_imp.stubs().takeStubs(listings[i].count);
        parallel(listings.size(), [&](std::size_t i) { makeStubs(listings[i], i); });
        // One after the other and in the order of the file, because all runs enter the same
        // drawing. Of two entities with one handle, the earlier stays.
        for (std::size_t i = 0; i < listings.size(); ++i) {
            EntityRun& run = m_source.runs[i];
            const auto isDouble = [this](ZrDbStub* stub) { return !enter(stub); };
            const bool hasDoubles = std::erase_if(run.stubs, isDouble) > 0;
            // A run that lost a double no longer matches its section in the file.
            run.isAsInFile &= !hasDoubles;
            m_damaged |= hasDoubles || listings[i].isDamaged;
            m_blocks.push_back(RecordReader(*listings[i].contents, listings[i].form).block());
        }
    }

    bool enter(ZrDbStub* stub)
    {
        // A refused stub is emptied and marked as gone, because its place remains among the
        // drawing's stubs when the run drops it.
        if (m_imp.enter(stub))
            return true;
        *stub = {};
        stub->flags = ZrDbStubFlag::Gone;
        return false;
    }

    // Any thread. Those that the file promises but doesn't tell are gone.
    void makeStubs(Listing& listing, std::size_t number)
    {
        EntityRun& run = m_source.runs[number];
        run.section = listing.run;
        run.index = listing.index;
        run.isBuilding = true; // not before all stands
        RecordReader records(*listing.contents, listing.form);
        // Moves on only for a record that is used, so the good stubs stand at the front without
        // gaps. If 5 are promised and 4 records come, one of them impossible, then 3 stubs are
        // made and 2 places are gone.
        auto next = run.stubs.begin();
        while (next != run.stubs.end()) {
            const auto record = records.next();
            if (!record)
                break;
            listing.isDamaged |= !isPossible(*record);
            // A possible record whose class isn't one of entities is left out too, but isn't
            // damage. Either way the run now differs from its section.
            if (!isPossible(*record) || !isEntityClass(m_imp, record->classNumber)) {
                run.isAsInFile = false;
                continue;
            }
            ZrDbStub* const stub = new (*next++) ZrDbStub{};
            stub->handle = record->handle;
            stub->classIndex = record->classNumber;
            stub->run = number;
            // The notes tell these things without the entity being built, which happens later, if
            // at all.
            stub->flags = ZrDbStubFlag::InFile | ZrDbStubFlag::Entity |
                          (record->notes & StubNote::HasReactors ? ZrDbStubFlag::HasReactors : 0) |
                          (record->notes & StubNote::HasXData ? ZrDbStubFlag::HasXData : 0) |
                          (record->notes & StubNote::HasScales ? ZrDbStubFlag::HasScales : 0);
            // One entity of a rewritten class is enough for the run not to count as being as in
            // the file.
            run.isAsInFile &= !m_areRewritten[record->classNumber];
        }
        listing.isDamaged |= !records.isComplete();
        // The places were taken without a stub in them, so the unused ones get an empty one as
        // well before the run forgets them.
        for (auto gone = next; gone != run.stubs.end(); ++gone)
            (new (*gone) ZrDbStub{})->flags = ZrDbStubFlag::Gone;
        run.stubs.erase(next, run.stubs.end());
    }

    void readHeader(const Bytes& contents)
    {
        ObjectFiler filer(m_imp);
        filer.beginReading(contents.data(), contents.size());
        zr::readHeader(m_imp, filer);
        m_damaged |= filer.filerStatus() != Zorv::eOk;
    }

    // Whoever looks for the outermost owner must come to an end.
    void breakCircle(ZrDbStub* stub)
    {
        // If A and B own each other, the walk from A is still going after 100 steps, and A loses
        // its owner. From B it then ends at A, so one cut opens the circle. An honest chain of 100
        // owners or more is cut as well.
        constexpr int deepest = 100;
        const ZrDbStub* owner = stub;
        for (int depth = 0; owner && depth < deepest; ++depth)
            owner = owner->owner;
        if (!owner)
            return;
        stub->owner = nullptr;
        m_imp.addReadErrors(1);
    }

    // All of them stand before the first is read: some look at their owners.
    void buildObjects()
    {
        for (const Waiting& object : m_objects)
            object.stub->owner = m_imp.find(object.owner);
        // An object that can't be built is given up alone, and the others are still tried.
        for (const Waiting& object : m_objects)
            if (!buildObject(m_imp, object.stub, object.data))
                loseObject(m_imp, object.stub);
    }

    // First, on one thread, each run finds its block and is hung into the space there. Then
    // workers link the entities within their runs.
    void linkEntities()
    {
        struct Graphics {
            ZrDbStubGraphics* records;
            std::uint32_t sequence; // of the first
        };
        std::vector<Graphics> graphics;
        for (std::size_t i = 0; i < m_source.runs.size(); ++i) {
            EntityRun& run = m_source.runs[i];
            ZrDbSpace* space = zrdbSpaceOf(m_imp.find(m_blocks[i]));
            // The entities go to model space instead of being dropped. Their section names another
            // block, so the run isn't as in the file any more.
            if (!space) { // their block is lost
                space = zrdbSpaceOf(m_imp.modelSpace);
                run.isAsInFile = false;
            }
            run.block = space->block();
            run.isBuilding = false;
            run.waiting = run.stubs.size();
            run.isOfLayout = ZrDbBlockTableRecord::cast(space->block()->object)->isLayout();
            // Records and sequence numbers for the whole run are taken at once, so workers needn't
            // share a counter. With 10 as the first number, a run of 3 gets 10, 11 and 12.
            graphics.push_back({m_imp.stubs().takeGraphics(run.waiting),
                                run.isOfLayout ? m_imp.takeSequence(run.waiting) : 0});
            // The space gets only the two ends; the links between them are made below. An empty
            // run has no ends to give.
            if (run.waiting)
                space->append(run.stubs.front(), run.stubs.back());
        }
        // Touches nothing but stubs of its own run. The first one's previous and the last one's
        // next are left alone, since they join the run to its neighbours in the space.
        parallel(graphics.size(), [&](std::size_t i) {
            const EntityRun& run = m_source.runs[i];
            ZrDbStub* previous = nullptr;
            auto [record, sequence] = graphics[i];
            for (ZrDbStub* const stub : run.stubs) {
                stub->owner = run.block;
                stub->flags |= ZrDbStubFlag::InSpace;
                giveGraphics(*stub, new (record++) ZrDbStubGraphics{}, run.isOfLayout ? sequence++ : 0);
                if (previous) {
                    previous->next = stub;
                    stub->previous = previous;
                }
                previous = stub;
            }
        });
    }

    struct Waiting {
        ZrDbStub* stub;
        std::uint64_t owner;
        // Points into m_contents, so it is good only as long as the reader lives.
        std::span<const unsigned char> data;
    };

    ZrDbDatabase& m_database;
    ZrDbImpDatabase& m_imp;
    DrawingSource& m_source;
    const bool m_recover;
    // Set by anything unreadable or contradictory in the file; with recovery the reading goes on
    // in spite of it.
    bool m_damaged = false;
    bool m_isNewer = false;
    // A deque doesn't move its elements when it grows at the end, so earlier contents stay where
    // the records expect them.
    std::deque<Bytes> m_contents;
    std::vector<bool> m_areRewritten; // classes, by number
    std::vector<Waiting> m_objects;
    std::vector<std::uint64_t> m_blocks; // of the runs
};

} // namespace

// The first thumbnail that can be read, or an empty string. One that can't be read isn't damage to
// the drawing.
std::string thumbnailIn(const DrawingFile& file)
{
    for (const Section& section : file.sections())
        if (section.kind == SectionKind::Thumbnail)
            if (const std::optional<Bytes> png = file.read(section))
                return {png->begin(), png->end()};
    return {};
}

Zorv::ErrorStatus readDrawing(ZrDbDatabase& database, const std::shared_ptr<DrawingFile>& file, bool recover,
                              const wchar_t* password)
{
    // Must succeed before the reader is made, which copies the secret and reads sections. A
    // failure leaves the database untouched.
    if (file->isEncrypted())
        if (const Zorv::ErrorStatus status = unlock(*file, password); status != Zorv::eOk)
            return status;
    return DrawingReader(database, file, recover).run();
}

} // namespace zr
