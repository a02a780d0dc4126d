// Writes a drawing section by section: header, classes, tables, blocks, entities, other objects.
#include "database/entity/parts.h"
#include "database/exchange/computed_pictures.h"
#include "database/exchange/drawing_letters.h"
#include "database/exchange/kinds/header_variables.h"
#include "database/exchange/object_writer.h"
#include "database/exchange/old/release_12.h"
#include "database/exchange/others/foreign_fields.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/others/jogged_radii.h"
#include "database/exchange/others/layers_in_views.h"
#include "database/exchange/others/linked_columns.h"
#include "database/exchange/others/parts_of_arcs.h"
#include "database/exchange/others/written_classes.h"
#include "database/exchange/record_data.h"
#include "database/exchange/scales/annotative_marks.h"
#include "database/exchange/scales/places_at_scales.h"
#include "database/exchange/scales/written_scales.h"
#include "database/exchange/written_lines.h"
#include "database/exchange_files.h"
#include "database/header_methods.h"
#include "database/partial_opening.h"
#include "database/symbol_tables.h"
#include "database/tables/symbol_data.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbSequenceEnd.h"
#include "database/ZrDbXrecord.h"
#include "pal/stopping.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"

namespace zr
{
namespace
{

// Objects that the drawing itself lacks get handles above its handseed, in ranges that follow one
// another: pictures, further columns, two marks for each block, further programs, then scales and
// what else is attached. The header states where they end before any of them is written. So each
// count has to be known when the constructor is done, and a new kind of added object needs a range
// of its own.
class ExchangeWriter
{
public:
    // The order in which the members are declared counts here: m_pictures reads m_release and
    // m_patterns, and m_fields refers into m_objects, so these have to be made before them.
    ExchangeWriter(ZrDbDatabase& database, GroupWriter& out, const ZrDbExchangeOptions& options)
        : m_imp(*database.imp()), m_out(out), m_objects(out), m_options(options),
          m_release(releaseFor(out, options.version)), m_patterns(m_imp),
          m_pictures(database, ComputedPictures::Tables::AsBlocks, m_release,
                     out.names() ? &m_patterns : nullptr)
    {
        m_objects.setRelease(m_release);
        // Has to be decided before firstOfScales() is asked below, which adds the handles of the
        // columns. Without names m_release is empty and there are no linked columns.
        if (!m_release.empty() && options.version < firstWithColumns)
            m_columns.emplace(m_imp);
        m_fields.pictures = &m_pictures;
        // The calls below work on what outdatedFields() returns, so assigning it after them would
        // lose what they add.
        m_fields.leftOut = outdatedFields(m_imp, m_release);
        const LostPlaces lost = leaveOutOldPlaces(m_imp, m_fields.leftOut);
        m_withoutScales = lost.atScales;
        m_changed = lost.inViews;
        leaveOutTiesOfPlainRadii(m_imp, m_release, m_fields.leftOut);
        if (out.names()) {
            // firstOfScales() needs the final counts of pictures and columns. The layers in views
            // then work on the attachments of m_scales, so they come after it, and both come
            // before the header, which writes the next handle.
            m_scales.emplace(m_imp, m_patterns, *out.names(), m_release, firstOfScales());
            m_withoutScales += m_scales->withoutScales();
            m_layersInViews.emplace(m_imp, m_scales->attachments());
            m_objects.setAttachments(&m_scales->attachments());
        }
    }

    // To be asked after run(), since writeEntity() still adds to m_changed. From version 27 on,
    // objects count that lack their scales in the file; before it, those with several scales. With
    // m_changed at 3, version 24 and 5 objects with several scales it gives 8, plus the counts of
    // the pictures and layers; without names the 5 would be 0.
    int changed() const // for programs of that release
    {
        const int scales = m_options.version >= firstWithScales ? m_withoutScales
                           : m_scales                           ? m_scales->withScales()
                                                                : 0;
        return m_changed + scales + m_pictures.othersTables() +
               (m_layersInViews ? m_layersInViews->untold() : 0);
    }

    // TABLES has to come before BLOCKS: writePictureRecords() sets the first free handle there,
    // and the pieces of pictures and further columns go on from it.
    void run()
    {
        m_out.section("HEADER", [&] { writeHeader(); });
        m_out.section("CLASSES", [&] {
            writeClasses(m_out, m_imp, m_options.version, m_scales ? &*m_scales : nullptr);
        });
        m_out.section("TABLES", [&] { writeTables(); });
        m_out.section("BLOCKS", [&] { writeBlocks(); });
        m_out.section("ENTITIES", [&] {
            writeEntities(m_imp.modelSpace);
            writeEntities(m_imp.paperSpace);
        });
        m_out.section("OBJECTS", [&] { writeObjects(); });
        if (m_options.hasPreview && !m_imp.thumbnail.empty())
            m_out.section("THUMBNAILIMAGE", [&] { writePreview(); });
        m_out.text(0, "EOF");
    }

private:
    // Static, because it is called while the members are still being made. The version has to be
    // one that zrdbFindDwgVersion() knows, which zrdbWriteExchangeFile() has made sure of.
    static std::string releaseFor(const GroupWriter& out, int version) // empty: for none but this program
    {
        constexpr int value = 1;
        return out.names() ? out.names()->theirs(value, zrdbFindDwgVersion(version)->tag) : std::string();
    }

    void writePreview()
    {
        const std::string& picture = m_imp.thumbnail;
        m_out.integer(90, static_cast<std::int64_t>(picture.size()));
        m_out.bytes(310, {reinterpret_cast<const unsigned char*>(picture.data()), picture.size()});
    }

    // Header

    void writeHeader()
    {
        m_out.version(zrdbFindDwgVersion(m_options.version)->tag);
        m_out.text(9, "$DWGCODEPAGE");
        m_out.codePage(3);
        m_out.text(9, "$HANDSEED");
        // New objects in a reading program begin here, so it has to lie above the handles given
        // out in later sections. The ranges of marks and programs count in full even if parts of
        // them stay unused, which leaves gaps but no duplicates.
        m_out.handle(5, m_scales ? m_scales->attachments().nextHandle() : firstOfScales());
        for (const ZrHdrMethod& variable : *zrdbName2HdrMethod())
            writeVariable(m_fields, m_imp, variable);
        writeForeignVariables(m_out, m_imp);
    }

    // Tables

    void writeTables()
    {
        for (const ExchangeTable& table : exchangeTables()) {
            ZrDbStub* const stub = m_imp.table(table.kind);
            // A table that the drawing lacks or that can't be opened is left out whole, with its
            // head and its end.
            const auto* const records = stub ? ZrDbSymbolTable::cast(stub->slowObject()) : nullptr;
            if (!records)
                continue;
            m_out.text(0, "TABLE");
            m_out.text(2, table.record.type);
            writeHeadOfTable(*stub);
            m_out.integer(70, records->recordCount());
            if (table.kind == SymbolKind::DimStyle && m_out.names())
                m_out.text(100, "ZrDbDimStyleTable");
            for (ZrDbStub* const record : recordsForFile(*records))
                writeRecord(table, record);
            // What this writer adds has to stand before the end of the table, after the drawing's
            // own records.
            if (table.kind == SymbolKind::Block)
                writePictureRecords(*stub);
            if (table.kind == SymbolKind::Application && m_out.names())
                writeFurtherPrograms(*stub);
            m_out.text(0, "ENDTAB");
        }
    }

    // The records take the first handles from the handseed on, in the order of blocks(), and
    // writeBlocks() counts them again to name them as owners. With a handseed of 500 and two
    // pictures they are 500 and 501, and pieces and columns come later. Setting the first free
    // handle is needed without pictures too, because writeColumns() depends on it.
    void writePictureRecords(const ZrDbStub& table)
    {
        m_objects.setFreeHandles(m_imp.handseed());
        for (const ComputedPictures::Block& block : m_pictures.blocks()) {
            m_out.text(0, "BLOCK_RECORD");
            m_out.handle(5, m_objects.freeHandle());
            m_out.handle(330, table.handle);
            m_out.text(100, "ZrDbSymbolTableRecord");
            m_out.text(100, "ZrDbBlockTableRecord");
            m_out.text(2, block.name);
        }
    }

    // The program of our own groups takes the first handle of the range, those of marks the ones
    // after it. There must not be more of them than mostProgramsOfMarks, or they would run into
    // the handles of the scales.
    void writeFurtherPrograms(const ZrDbStub& table)
    {
        writeProgram(table, ownGroupsProgram, firstOfFurtherPrograms());
        std::uint64_t handle = firstOfFurtherPrograms();
        for (const std::string& ofMarks : missingProgramsOfMarks(*m_imp.database(), *m_out.names()))
            writeProgram(table, ofMarks, ++handle);
    }

    void writeProgram(const ZrDbStub& table, std::string_view name, std::uint64_t handle)
    {
        m_out.text(0, "APPID");
        m_out.handle(5, handle);
        m_out.handle(330, table.handle);
        m_out.text(100, "ZrDbSymbolTableRecord");
        m_out.text(100, "ZrDbRegAppTableRecord");
        m_out.text(2, name);
        m_out.integer(70, 0);
    }

    void writeHeadOfTable(ZrDbStub& stub)
    {
        m_out.handle(5, stub.handle);
        m_objects.writeAttachments(*stub.slowObject());
        m_out.text(100, "ZrDbSymbolTable");
    }

    void writeRecord(const ExchangeTable& table, ZrDbObjectId id)
    {
        ZrDbStub* const stub = id;
        const ZrDbObject* const record = id.isErased() ? nullptr : stub->slowObject();
        // The fields of the table fit its own class alone, so an erased record or one of another
        // class is passed over.
        if (!record || !record->isKindOf(table.record.aClass))
            return;
        m_objects.writeRecord(table, *record);
        writeRecordData(m_out, *record);
    }

    // Where blocks begin and end there are objects in these files, and strict readers ask for their handles.

    std::uint64_t firstOfBlockMarks() const
    {
        // With a handseed of 500, 10 handles for pictures, 3 for columns and 4 blocks, the marks
        // take 513 to 520, further programs begin at 521, and scales at 522 plus
        // mostProgramsOfMarks.
        return m_imp.handseed() + m_pictures.handleCount() + (m_columns ? m_columns->handleCount() : 0);
    }
    // Counts records that writeBlocks() passes over because they can't be opened, so the range may
    // be larger than needed but not smaller.
    std::uint64_t countBlocks() const
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(m_imp.table(SymbolKind::Block));
        return (blocks ? blocks->recordCount() : 0) + m_pictures.blocks().size();
    }
    std::uint64_t firstOfFurtherPrograms() const { return firstOfBlockMarks() + 2 * countBlocks(); }
    std::uint64_t firstOfScales() const { return firstOfFurtherPrograms() + 1 + mostProgramsOfMarks; }
    // Takes the next handle of the range that writeBlocks() has begun, so marks can't be written
    // before it sets m_nextMark. With a record of 0 no owner is written.
    void writeMark(const char* type, std::uint64_t record, const char* kind)
    {
        m_out.text(0, type);
        m_out.handle(5, m_nextMark++);
        if (record)
            m_out.handle(330, record);
        m_out.text(100, "ZrDbEntity");
        m_out.text(8, "0");
        m_out.text(100, kind);
    }

    // Entities

    void writeBlocks()
    {
        m_nextMark = firstOfBlockMarks();
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(m_imp.table(SymbolKind::Block));
        for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
            const ZrDbObjectId id = blocks->idAt(i);
            const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
            if (!block)
                continue;
            writeMark("BLOCK", id.handle().value(), "ZrDbBlockBegin");
            m_out.text(2, block->getName());
            m_out.integer(70, blockFlags(*block) | marksOfReference(*block));
            if (block->isUnloaded())
                m_out.integer(unloadedReference, 1);
            m_out.point(10, block->origin());
            m_out.text(3, block->getName());
            m_out.text(1, block->pathName());
            if (!block->comments().empty())
                m_out.text(4, block->comments());
            // Both spaces get their marks here but their entities in the section ENTITIES; writing
            // them in both would repeat their handles.
            if (id != m_imp.modelSpace && id != m_imp.paperSpace)
                writeEntities(id);
            writeMark("ENDBLK", id.handle().value(), "ZrDbBlockEnd");
        }
        std::uint64_t record = m_imp.handseed(); // see writePictureRecords
        for (const ComputedPictures::Block& block : m_pictures.blocks())
            writePicture(block, record++);
        // Otherwise objects written later with free handles, such as further columns, could still
        // name a piece of the last picture as their owner.
        m_objects.setFreeOwner(0);
    }

    // A reference counts as found while it is loaded, another block if it depends on one. So an
    // unloaded reference that isn't dependent gets 0, and a dependent block that is no reference
    // gets both flags.
    static int marksOfReference(const ZrDbBlockTableRecord& block)
    {
        const bool isFound = block.isFromExternalReference() ? !block.isUnloaded() : block.isDependent();
        return (block.isDependent() ? BlockFlag::Dependent : 0) | (isFound ? BlockFlag::Found : 0);
    }

    void writePicture(const ComputedPictures::Block& block, std::uint64_t record)
    {
        writeMark("BLOCK", record, "ZrDbBlockBegin");
        m_out.text(2, block.name);
        m_out.integer(70, BlockFlag::Anonymous);
        m_out.point(10, ZrGePoint3d());
        m_out.text(3, block.name);
        m_objects.setIsOnSheet(false);
        for (const auto& piece : block.pieces) {
            m_objects.setFreeOwner(record);
            // Asked before the piece is written, because that uses the handle up. Its parts and
            // the end after them then name the piece as their owner, and the next piece goes back
            // to the record.
            const std::uint64_t itsHandle = m_objects.nextFreeHandle();
            m_objects.writeEntity(*piece);
            m_objects.setFreeOwner(itsHandle);
            const Parts* const parts = piece->impEntity()->parts();
            for (std::size_t i = 0; parts && i < parts->count(); ++i)
                m_objects.writeEntity(*parts->at(i));
            if (parts && parts->count())
                m_objects.writeEntity(ZrDbSequenceEnd());
        }
        writeMark("ENDBLK", record, "ZrDbBlockEnd");
    }

    void writeEntities(ZrDbObjectId block)
    {
        const ZrDbSpace* const space = zrdbSpaceOf(block);
        m_objects.setIsOnSheet(block == m_imp.paperSpace);
        // Gathered first, because the workers need a span that can be split among them.
        std::vector<ZrDbStub*> all;
        for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub; stub = ZrDbSpace::next(stub, true))
            all.push_back(stub);
        writeWithLinesAhead(m_out, m_objects, all, [this](ZrDbStub& each) {
            // After a stop the rest is run through without writing, and zrdbWriteExchangeFile()
            // answers with eCancelled.
            if (!isStopped())
                writeEntity(each);
        });
    }

    // Parts come back here through writeParts(), so they get their own data and are counted on
    // their own. Texts with linked columns leave early: they don't count as changed, and
    // writeColumns() writes the data that follows them.
    void writeEntity(ZrDbStub& stub)
    {
        const auto* const entity = ZrDbEntity::cast(stub.slowObject());
        if (!entity)
            return;
        if (const LinkedColumns::Texts* const columns = m_columns ? m_columns->of(*entity) : nullptr)
            return writeColumns(static_cast<const ZrDbMText&>(*entity), *columns);
        m_objects.writeEntity(*entity);
        // Adds a truth value, so an entity counts once however much it loses, and not at all
        // without names.
        m_changed += m_out.names() && isUnknown(*entity);
        if (ZrDbHatch::cast(entity))
            writeRecordData(m_out, *entity);
        else
            m_objects.writeXData(*entity);
        // Polylines end with a mark even when they have no vertices.
        if (const Parts* const parts = entity->impEntity()->parts();
            parts && (parts->count() || !ZrDbBlockReference::cast(entity)))
            writeParts(*parts);
    }

    // Arcs aside, a note counts in version 24 whatever it holds, in version 27 if one of its lines
    // has more than a color, and from 29 on no longer.
    bool isUnknown(const ZrDbEntity& entity) const
    {
        const int version = m_options.version;
        const auto* const note = ZrDbMLeader::cast(&entity);
        return losesPartOfArc(entity) || (version < firstWithPages && ZrDbPdfReference::cast(&entity)) ||
               (note && (version < firstWithNotes ||
                         (version < firstWithLinesOfNotes && note->hasLineWithMoreThanColor())));
    }

    // The names are there, because m_columns is made only with a release, and that comes from
    // them. The first column goes out in place of the text itself, the others as entities of their
    // own. The data is given the next free handle, where these begin, so nothing else that takes
    // one may be written between that call and the loop.
    void writeColumns(const ZrDbMText& text, const LinkedColumns::Texts& columns)
    {
        m_objects.writeAs(text, *columns.front());
        const ZrString program = fromUtf8(m_out.names()->program());
        writeList(m_out, LinkedColumns::dataOf(text, columns, program, m_objects.nextFreeHandle()).get());
        for (std::size_t i = 1; i < columns.size(); ++i)
            m_objects.writeEntity(*columns[i]);
    }

    // Erased parts are left out, yet the end is written even if none remain, since readers go on
    // gathering parts until they meet it.
    void writeParts(const Parts& parts)
    {
        for (std::size_t i = 0; i < parts.count(); ++i)
            if (ZrDbStub* const part = parts.idAt(i); part && !part->isErased())
                writeEntity(*part);
        if (ZrDbStub* const end = parts.endId())
            writeEntity(*end);
    }

    // Other objects. Files begin with the dictionary of all others.

    void writeObjects()
    {
        ZrDbStub* const root = m_imp.namedObjectsDictionary;
        if (root)
            writeObject(*root);
        // The root is out already, and entities went with their blocks. Asking m_fields keeps this
        // section in step with the fields, which leave out the same objects.
        m_imp.stubs().forEach([&](ZrDbStub& stub) {
            if (&stub != root && !(stub.flags & ZrDbStubFlag::Entity) &&
                !ZrDbObjectId(&stub).isEffectivelyErased() && m_fields.writes(&stub))
                writeObject(stub);
        });
        // So far these had just their handles, which owners in earlier sections may name already;
        // here the objects follow.
        if (m_scales)
            m_scales->writeObjects(m_fields);
        if (m_layersInViews)
            m_layersInViews->writeObjects(m_out);
    }

    void writeObject(ZrDbStub& stub)
    {
        const ZrDbObject* const object = stub.slowObject();
        // Tables and their records are among the stubs too, but went into the section TABLES. Here
        // they would bring their handles a second time.
        if (!object || object->isKindOf(ZrDbSymbolTable::desc()) ||
            object->isKindOf(ZrDbSymbolTableRecord::desc()))
            return;
        m_objects.writeObject(*object);
        // Extended data behind such a list would be read as more of its contents. A record with a
        // foreign type goes out as an object of that type, so its data can follow.
        const auto* const record = ZrDbXrecord::cast(object); // whose own list has no end
        if (!record || !foreignTypeOf(*record).empty())
            m_objects.writeXData(*object);
    }

    ZrDbImpDatabase& m_imp;
    GroupWriter& m_out;
    ObjectWriter m_objects;
    FieldWriter& m_fields = m_objects.fields();
    const ZrDbExchangeOptions& m_options;
    const std::string m_release;
    const ScalePatterns m_patterns;
    const ComputedPictures m_pictures;
    static constexpr int firstWithColumns = 33, firstWithNotes = 27, firstWithScales = 27,
                         firstWithPages = 29, firstWithLinesOfNotes = 29;
    int m_changed = 0, m_withoutScales = 0;
    std::optional<LinkedColumns> m_columns; // in older files of others
    std::optional<WrittenScales> m_scales;  // for others
    std::optional<WrittenLayersInViews> m_layersInViews;
    std::uint64_t m_nextMark = 0;
};

} // namespace
} // namespace zr

Zorv::ErrorStatus zrdbWriteExchangeFile(ZrDbDatabase* database, const wchar_t* path,
                                        const ZrDbExchangeOptions& options, ZrDbExchangeReport* report)
{
    if (!database)
        return Zorv::eNoDatabase;
    const bool isRelease12 = options.version == zrdbRelease12;
    // Checked before the file is opened, so that a wrong version doesn't touch what is at the
    // path. ExchangeWriter relies on the version being known.
    if (!isRelease12 && !zrdbFindDwgVersion(options.version))
        return Zorv::eBadArgument;
    const int codePage =
        options.version <= zr::lastWithCodePage ? zr::codePageFor(*database->imp()) : CodePageId::System;
    zr::GroupWriter out(options.binary, options.decimals, codePage);
    if (const Zorv::ErrorStatus status = out.open(path); status != Zorv::eOk)
        return status;
    // Without names the file is meant for this program, and what ExchangeWriter does for others
    // stays off: scales, layers in views, linked columns and further programs.
    if (const std::optional<zr::ProgramNames> names = zr::namesOfSender(*database->imp())) {
        // Release 12 has other forms for what it doesn't know.
        out.useNames(*names, isRelease12 ? zrdbCurrentDwgVersion : options.version);
        if (!isRelease12) { // which names no classes
            out.text(zr::commentCode, zr::writtenHere);
            out.text(zr::commentCode, zr::hasAnglesOfEllipses);
        }
    }
    const zr::WholeDrawing whole(*database->imp());
    // Takes the counts when the caller wants no report, so that the writers below need not ask.
    ZrDbExchangeReport unread;
    if (isRelease12) {
        out.useShortCodes();
        zr::writeRelease12(*database, out, codePage, report ? *report : unread);
    } else {
        zr::ExchangeWriter writer(*database, out, options);
        writer.run();
        (report ? *report : unread).changed = writer.changed();
    }
    // The file is closed after a stop as well, but then eCancelled goes before whatever closing
    // returned.
    const Zorv::ErrorStatus status = out.close();
    return zr::isStopped() ? Zorv::eCancelled : status;
}
