/*
 * Loads the drawings that a host's reference blocks name, and whatever those show in turn. load
 * finds the file, reads it, hands the drawing to the host's References and then calls follow for
 * the reference blocks inside it. follow points such a block at one of the host's, which blockFor
 * finds or makes, and may call load again, so the walk goes depth first. One loader carries the
 * state of the walk: the blocks asked for, the progress bar and whether the user has given up.
 */
#include "database/xref/loader.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "database/clone/cloner.h"
#include "database/drawing_units.h"
#include "database/editor_hooks.h"
#include "database/exchange_files.h"
#include "database/external_references.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbEventImp.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "pal/FileSystem.h"
#include "runtime/file_names.h"

using namespace Quenlark::Zorvexa::PAL;

namespace zr
{
namespace
{

// Whether what the one block shows leads to the other.
bool leadsTo(const ZrDbStub* from, const ZrDbStub* to)
{
    if (from == to)
        return true;
    const ZrDbObjectIdArray inner = innerReferences(from); // circles are never closed, so this ends
    return std::any_of(inner.begin(), inner.end(), [=](ZrDbObjectId id) { return leadsTo(id, to); });
}

// Base points and units are those that its file has now. What refers to it keeps its place and factor.
void followFile(ZrDbObjectId block, const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block, ZrDb::kForWrite);
    if (record && record->origin() != drawing.insbase())
        record->setOrigin(drawing.insbase());
    if (record && record->blockInsertUnits() != drawing.insunits())
        record->setBlockInsertUnits(drawing.insunits());
}

bool isShown(const ZrDbDatabase& host, ZrDbObjectId block)
{
    // Only loaded drawings count here: innerReferences gives an empty list for a block without
    // one.
    const ZrDbObjectIdArray all = referenceBlocks(host);
    return std::any_of(all.begin(), all.end(),
                       [=](ZrDbObjectId id) { return innerReferences(id).contains(block); });
}

// "house", and "house$2" where that was taken.
bool isNameFor(const ZrString& inner, const ZrString& here)
{
    // For "house", "house$2" passes: it is longer, has the sign at index 5, and its first five
    // characters match. "houses" fails at the sign. The size is tested first, so the index stays
    // in range.
    return here.equalsNoCase(inner) || (here.size() > inner.size() && here[inner.size()] == L'$' &&
                                        here.substr(0, inner.size()).equalsNoCase(inner));
}

// Two files that weren't found both have empty names, and must not pass for the same one.
bool isSameFile(const ZrString& a, const ZrString& b)
{
    return !a.empty() && !b.empty() && FileSystem::equivalent(a, b);
}

} // namespace

void reportReference(const ZrString& text)
{
    zrdbTellLoss(text);
    if (const auto note = zrdbEditorHooks().referenceReported)
        note(text);
}

// The ids are gathered first, so callers may open and change the blocks while they walk the list.
// A table that can't be opened gives an empty list.
ZrDbObjectIdArray referenceBlocks(const ZrDbDatabase& drawing)
{
    ZrDbObjectIdArray ids;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
            block && block->isFromExternalReference())
            ids.append(blocks->idAt(i));
    return ids;
}

ZrDbObjectIdArray innerReferences(const ZrDbStub* block)
{
    ZrDbObjectIdArray ids;
    // Without a loaded drawing the table id is null, the table doesn't open, and the list stays
    // empty.
    const ZrDbDatabase* const drawing = referenceOf(block).drawing.get();
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing ? drawing->tableId(SymbolKind::Block)
                                                           : ZrDbObjectId());
    // Only blocks that follow has redirected are taken, and what is listed is the id they lead to,
    // not their own.
    for (int i = 0; blocks && i < blocks->recordCount(); ++i)
        if (ZrDbObjectId id = blocks->idAt(i); id.convertToRedirectedId() && !id.isErased())
            ids.append(id);
    return ids;
}

ReferenceLoader::~ReferenceLoader()
{
    if (m_bar)
        m_bar->stop();
}

void ReferenceLoader::showNextFile()
{
    // The first file creates and starts the bar, each later one moves it a step. Where the host
    // application gives no bar, loading goes on without it.
    if (m_bar)
        return m_bar->meterProgress();
    m_bar.reset(zrdbHostApplicationServices()->newProgressMeter());
    if (!m_bar)
        return;
    m_bar->setLimit(referenceBlocks(m_host).length());
    m_bar->start(databaseText(Message::LoadingReferences));
}

Zorv::ErrorStatus ReferenceLoader::leave(const ZrDbStub* block, ZrDb::XrefStatus status,
                                         Zorv::ErrorStatus why)
{
    // A failed reload leaves the drawing that was there before, and its status has to go on
    // matching it.
    if (ReferencedDrawing& reference = m_references.of(block); !reference.drawing)
        reference.status = status;
    if (const auto tell = zrdbEditorHooks().referenceMissed; tell && why != Zorv::eCircularReference)
        tell();
    return why;
}

static Zorv::ErrorStatus readReferenced(std::unique_ptr<ZrDbDatabase>& drawing, const ZrString& file)
{
    // Without any point rfind gives npos, and npos + 1 is 0, so the whole name is compared.
    if (file.substr(file.rfind(L'.') + 1).equalsNoCase(L"dxf"))
        return zrdbReadExchangeFile(drawing, file);
    drawing = std::make_unique<ZrDbDatabase>(false, true);
    const Zorv::ErrorStatus status = drawing->readDwgFile(file);
    return status == Zorv::eOk ? drawing->closeInput(true) : status; // others may save the file meanwhile
}

void ReferenceLoader::tellBegin(const ZrString& name, ZrDbDatabase& drawing) const
{
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    if (m_reason == Reason::Restore)
        return events.sendBeginRestore(&m_host, name, &drawing);
    events.sendBeginAttach(&m_host, drawing.getFilename(), &drawing);
    events.sendOtherAttach(&m_host, &drawing);
}

void ReferenceLoader::tellEnd(ZrDbDatabase& drawing, Zorv::ErrorStatus status) const
{
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    if (m_reason == Reason::Restore)
        status == Zorv::eOk ? events.sendEndRestore(&m_host) : events.sendAbortRestore(&m_host);
    else
        status == Zorv::eOk ? events.sendEndAttach(&m_host) : events.sendAbortAttach(&drawing);
}

Zorv::ErrorStatus ReferenceLoader::read(ZrDbObjectId block, const ZrString& name, const ZrString& file,
                                        std::unique_ptr<ZrDbDatabase>& drawing)
{
    // Listeners can refuse here: any other status ends the read before the file is opened, and
    // becomes the reason that load reports.
    Zorv::ErrorStatus status = ZrDbEventImp::zrDbEventObj()->sendXrefPreXrefLockFile(&m_host, block);
    if (status == Zorv::eOk)
        status = readReferenced(drawing, file);
    if (status != Zorv::eOk)
        return status;
    // From here on tellEnd must follow whatever happens, as listeners have heard of a beginning.
    // Failures further up return before that, so they need no abort.
    tellBegin(name, *drawing);
    status = addDependentRecords(m_host, *drawing, name);
    tellEnd(*drawing, status);
    return status;
}

// Before listeners hear of it: one that is unloaded has no drawing for them.
static void showAgain(ZrDbObjectId block)
{
    // Looked at for reading first, so that a block which isn't unloaded is never opened for
    // writing.
    const bool isUnloaded = ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->isUnloaded();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(isUnloaded ? block : ZrDbObjectId(),
                                                         ZrDb::kForWrite);
    if (record)
        record->setIsUnloaded(false);
}

Zorv::ErrorStatus ReferenceLoader::load(ZrDbObjectId block)
{
    // Noted before anything can fail, so that follow doesn't try a missing file again for each
    // drawing that names it.
    m_asked.insert(block);
    ZrString name, path;
    {
        // The scope closes the record before followFile and showAgain open the same block for
        // writing.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
        if (!record || !record->isFromExternalReference())
            return record ? Zorv::eWrongKind : record.openStatus();
        name = record->getName();
        path = record->pathName();
        // The path of a nested reference starts at the drawing that names it, so the folder set by
        // blockFor or blockOfMoved must stay.
        if (!record->isNestedReference())
            m_references.of(block).folder = folderOf(m_host.getFilename());
    }
    const ZrString file = zrdbFindXrefFile(path, m_references.of(block).folder, &m_host);
    if (file.empty()) {
        reportReference(ZrString::format(databaseText(Message::ReferenceNotFound), name, path));
        return leave(block, ZrDb::kXrfFileNotFound, Zorv::eNotFound);
    }
    if (isSameFile(file, m_host.getFilename())) {
        reportReference(ZrString::format(databaseText(Message::ReferenceShowsItself), name, file));
        return leave(block, ZrDb::kXrfUnresolved, Zorv::eCircularReference);
    }
    showNextFile();
    std::unique_ptr<ZrDbDatabase> drawing;
    if (const Zorv::ErrorStatus status = read(block, name, file, drawing); status != Zorv::eOk) {
        reportReference(ZrString::format(databaseText(Message::ReferenceUnreadable), name, file,
                                         zorvErrorStatusText(status)));
        return leave(block, ZrDb::kXrfUnresolved, status);
    }
    // Has to come before the drawing is moved into the references, as the pointer is empty
    // afterwards.
    followFile(block, *drawing);
    m_references.load(block, std::move(drawing), path, file);
    // Inner drawings are loaded within this loop, so listeners hear of them before they hear of
    // this block.
    for (const ZrDbObjectId inner : referenceBlocks(*m_references.of(block).drawing))
        follow(block, inner);
    // The flag stays set for the life of the loader, so the outer loads that led here end with the
    // same status.
    if (m_isGivenUp)
        return Zorv::eCircularReference;
    showAgain(block);
    if (const auto tell = zrdbEditorHooks().referenceLoaded)
        tell(block);
    return Zorv::eOk;
}

void ReferenceLoader::breakCircle(const ZrString& inner, const ZrString& file)
{
    // Only attaching asks, and only until the user has said no once. Without a hook, or when
    // restoring, the circle is broken by leaving the inner block as it is and reporting it.
    const auto ask = m_reason == Reason::Attach && !m_isGivenUp ? zrdbEditorHooks().breaksCircle : nullptr;
    m_isGivenUp = m_isGivenUp || (ask && !ask(inner, file));
    if (!m_isGivenUp)
        reportReference(ZrString::format(databaseText(Message::ReferenceShowsItself), inner, file));
}

// So each file is loaded once.
void ReferenceLoader::follow(ZrDbStub* block, ZrDbStub* stub)
{
    const ZrString file = m_references.of(block).file;
    const auto& inner = static_cast<const ZrDbBlockTableRecord&>(*stub->slowObject());
    // Overlays are not passed on to the host. Nested ones are left to the drawing that names them
    // directly: if this one shows B and B shows C, C is followed from B.
    if (inner.isFromOverlayReference() || inner.isNestedReference())
        return;
    const ZrDbObjectId found = blockFor(inner, folderOf(file));
    // Say A shows B, and B shows A. While B is followed, the block found is A, which already leads
    // to B, so linking B to A would close a circle.
    if (found.isNull() || leadsTo(found, block))
        return breakCircle(inner.getName(), file);
    // The link is set before load goes deeper, as leadsTo sees a circle only through links that
    // are already there.
    stub->flags |= ZrDbStubFlag::Forwards;
    stub->owner = found;
    ZrDbEventImp::zrDbEventObj()->sendRedirected(found, stub);
    // An unloaded block gets its link but no drawing. Otherwise it is loaded once per loader, if
    // it has no drawing yet or if blockOfMoved has emptied its path to have another file read.
    const bool isUnloaded = ZrDbObjectPointer<ZrDbBlockTableRecord>(found)->isUnloaded();
    const ReferencedDrawing& reference = m_references.of(found);
    if (!isUnloaded && !wasAskedFor(found) && (!reference.drawing || reference.path.empty()))
        load(found);
}

// The host's block for that file; made when there is none. Null: it is the host itself.
ZrDbObjectId ReferenceLoader::blockFor(const ZrDbBlockTableRecord& inner, const ZrString& folder)
{
    const ZrString file = zrdbFindXrefFile(inner.pathName(), folder, &m_host);
    if (isSameFile(file, m_host.getFilename()))
        return {};
    for (const ZrDbObjectId id : referenceBlocks(m_host)) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> known(id);
        ReferencedDrawing& reference = m_references.of(id);
        // A nested block that this loader hasn't reached yet has no known folder. The same path is
        // enough to claim it, and it takes the folder of the drawing that names it now, which load
        // needs to find the file.
        const bool isLeftFromBefore = known->isNestedReference() && !wasAskedFor(id) && !reference.drawing &&
                                      known->pathName() == inner.pathName();
        if (isLeftFromBefore)
            reference.folder = folder;
        // What is loaded is compared by the file it came from; only the others need a search.
        const ZrString& theirs = reference.file.empty()
                                     ? zrdbFindXrefFile(known->pathName(), reference.folder, &m_host)
                                     : reference.file;
        // Gone since it was loaded: its layers keep their names and looks until it is there again.
        const bool isMissing = file.empty() && known->isNestedReference() && reference.folder == folder &&
                               known->pathName() == inner.pathName();
        if (isLeftFromBefore || isMissing || isSameFile(file, theirs))
            return id;
    }
    if (const ZrDbObjectId moved = blockOfMoved(inner, file, folder); !moved.isNull())
        return moved;
    // Opened for writing only now, since the searches above open the same table themselves.
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(m_host.tableId(SymbolKind::Block), ZrDb::kForWrite);
    if (!blocks)
        return {};
    // With "house" and "house$1" taken this gives "house$2". The number is always put behind the
    // inner name, so isNameFor can recognise it later.
    ZrString name = inner.getName();
    for (int number = 1; blocks->has(name); ++number)
        name = ZrString::format(L"%s$%d", inner.getName(), number);
    auto made = std::make_unique<ZrDbBlockTableRecord>();
    giveName(*made, name);
    made->setPathName(inner.pathName());
    made->setIsNestedReference(true);
    made->setIsUnloaded(inner.isUnloaded());
    ZrDbObjectId id;
    // The table owns the record only once add has succeeded; until then made frees it on return.
    if (blocks->add(id, made.get()) != Zorv::eOk)
        return {};
    made.release()->close();
    m_references.of(id).folder = folder;
    return id;
}

// The drawing names another place than when it was last read, or the user has named one here. The block stays
// the same, and with it what the user has made of its layers.
ZrDbObjectId ReferenceLoader::blockOfMoved(const ZrDbBlockTableRecord& inner, const ZrString& file,
                                           const ZrString& folder)
{
    for (const ZrDbObjectId id : referenceBlocks(m_host)) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> known(id, ZrDb::kForWrite);
        // A block may be taken over only if it is nested, not yet asked for by this loader, named
        // alike, and shown by no loaded drawing; otherwise another drawing would lose its
        // reference.
        if (!known || !known->isNestedReference() || wasAskedFor(id) ||
            !isNameFor(inner.getName(), known->getName()) || isShown(m_host, id))
            continue;
        const ZrString here = folderOf(m_host.getFilename());
        // If the drawing's own path leads nowhere but the block's path is found from the host's
        // folder, the block keeps its path. In all other cases the drawing's path wins.
        const bool isNamedHere = file.empty() && !zrdbFindXrefFile(known->pathName(), here, &m_host).empty();
        if (!isNamedHere)
            known->setPathName(inner.pathName());
        m_references.of(id).folder = isNamedHere ? here : folder;
        m_references.of(id).path = {}; // what is loaded was another file
        return id;
    }
    return {};
}

} // namespace zr
