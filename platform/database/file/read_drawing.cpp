// Builds a drawing from its file. Ids come first, so that whatever refers to an object finds it; entities
// wait until somebody wants them.
#include <algorithm>
#include <deque>
#include <future>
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
        m_source.secret = m_source.secretOfRuns = file->secret();
        if (file->isEncrypted())
            m_source.security.flags = ZrDbSecurityParams::Password;
    }

    Zorv::ErrorStatus run()
    {
        expectStubs();
        const ZrDbImpDatabase::Quiet quiet(&m_imp);
        forEach(SectionKind::Classes, &DrawingReader::readClasses);
        if (m_isNewer)
            return Zorv::eNewerFormat;
        forEach(SectionKind::Objects, &DrawingReader::reserveObjects);
        reserveEntities();
        forEach(SectionKind::Header, &DrawingReader::readHeader);
        m_imp.thumbnail = thumbnailIn(*m_source.file);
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
        expectMemory(std::min<std::size_t>(stubsOverIndex * bytes, stubsOverFile * m_source.state.size));
    }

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
        m_isNewer |= filer.filerStatus() == Zorv::eNewerFormat;
        m_damaged |= filer.filerStatus() != Zorv::eOk;
    }

    ZrDbStub* reserve(const RecordReader::Record& record)
    {
        // Even the most regular drawings need more than half a byte for each object.
        if (m_imp.objectCount() > 2 * m_source.state.size || record.handle == 0 ||
            record.handle >= highestHandle || record.classNumber == 0 ||
            record.classNumber >= m_imp.classCount()) {
            m_damaged = true;
            return nullptr;
        }
        ZrDbStub* const stub = m_imp.findOrReserve(record.handle);
        if (stub->classIndex) { // two have the same handle
            m_damaged = true;
            return nullptr;
        }
        stub->classIndex = record.classNumber;
        return stub;
    }

    void reserveObjects(const Bytes& contents)
    {
        RecordReader records(contents, RecordReader::Objects);
        while (const auto record = records.next())
            if (ZrDbStub* const stub = reserve(*record))
                m_objects.push_back({stub, record->owner, record->data});
        m_damaged |= !records.isComplete();
    }

    void reserveEntities()
    {
        std::unordered_map<std::uint64_t, const Section*> indexes;
        for (const Section& section : m_source.file->sections())
            if (section.kind == SectionKind::Index)
                indexes[section.key] = &section;
        std::vector<const Section*> runs;
        for (const Section& section : m_source.file->sections())
            if (section.kind == SectionKind::Entities)
                runs.push_back(&section);
        constexpr std::size_t most = 16; // indexes that workers read meanwhile
        std::deque<std::future<std::optional<Bytes>>> coming;
        for (std::size_t i = 0, asked = 0; i < runs.size(); ++i) {
            for (; asked < std::min(i + most, runs.size()); ++asked)
                coming.push_back(ahead([file = m_source.file, index = indexes[runs[asked]->key]] {
                    return index ? file->read(*index) : std::nullopt;
                }));
            reserveRun(*runs[i], indexes[runs[i]->key], coming.front().get());
            coming.pop_front();
        }
    }

    void reserveRun(const Section& section, const Section* index, std::optional<Bytes> contents)
    {
        // Without its index the run itself tells the same, only not as fast.
        RecordReader::Form form = RecordReader::Index;
        if (!contents) {
            form = RecordReader::Entities;
            contents = m_source.file->read(section);
            m_damaged = true;
        }
        if (!contents)
            return losePart();
        EntityRun run;
        run.section = section;
        if (form == RecordReader::Index)
            run.index = *index;
        run.isBuilding = true; // not before all stands
        RecordReader records(*contents, form);
        m_blocks.push_back(records.block());
        m_imp.expectObjects(std::min<std::uint64_t>(records.left(), contents->size()));
        while (const auto record = records.next()) {
            ZrDbStub* const stub = isEntityClass(m_imp, record->classNumber) ? reserve(*record) : nullptr;
            if (!stub) {
                run.isAsInFile = false;
                continue;
            }
            stub->flags |= ZrDbStubFlag::InFile | ZrDbStubFlag::Entity |
                           (record->notes & StubNote::HasReactors ? ZrDbStubFlag::HasReactors : 0) |
                           (record->notes & StubNote::HasXData ? ZrDbStubFlag::HasXData : 0) |
                           (record->notes & StubNote::HasScales ? ZrDbStubFlag::HasScales : 0);
            stub->run = m_source.runs.size();
            run.stubs.push_back(stub);
            run.isAsInFile &= !m_source.classes[record->classNumber].isOther;
        }
        m_damaged |= !records.isComplete();
        m_source.runs.push_back(std::move(run));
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
        for (const Waiting& object : m_objects)
            if (!buildObject(m_imp, object.stub, object.data))
                loseObject(m_imp, object.stub);
    }

    void linkEntities()
    {
        for (std::size_t i = 0; i < m_source.runs.size(); ++i) {
            EntityRun& run = m_source.runs[i];
            ZrDbSpace* space = zrdbSpaceOf(m_imp.find(m_blocks[i]));
            if (!space) { // their block is lost
                space = zrdbSpaceOf(m_imp.modelSpace);
                run.isAsInFile = false;
            }
            run.block = space->block();
            run.isBuilding = false;
            run.waiting = run.stubs.size();
            const bool isDrawn = ZrDbBlockTableRecord::cast(space->block()->object)->isLayout();
            run.isOfLayout = isDrawn;
            for (ZrDbStub* stub : run.stubs) {
                stub->owner = run.block;
                m_imp.needGraphics(stub, isDrawn);
                space->append(stub);
            }
        }
    }

    struct Waiting {
        ZrDbStub* stub;
        std::uint64_t owner;
        std::span<const unsigned char> data;
    };

    ZrDbDatabase& m_database;
    ZrDbImpDatabase& m_imp;
    DrawingSource& m_source;
    const bool m_recover;
    bool m_damaged = false;
    bool m_isNewer = false;
    std::deque<Bytes> m_contents;
    std::vector<Waiting> m_objects;
    std::vector<std::uint64_t> m_blocks; // of the runs
};

} // namespace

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
    if (file->isEncrypted())
        if (const Zorv::ErrorStatus status = unlock(*file, password); status != Zorv::eOk)
            return status;
    return DrawingReader(database, file, recover).run();
}

} // namespace zr
