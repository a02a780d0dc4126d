/*
 * Writes, reads and answers the undo records of changed, erased and created objects, and those of
 * header variables. A changed object is packed as its class, its erased flag and what dwgOut
 * writes, while bare erasures share one growing list of stubs. Undo and redo use the same readers
 * for objects: what is there now is recorded first, then the recorded state takes its place.
 * Packing shares one static filer and reading one static buffer, so their contents last only until
 * the next use. A record ends with the position of its own start, which lets newestState step
 * backwards through the file.
 */
#include "database/undo/object_records.h"

#include <algorithm>
#include <span>

#include "database/base/changes.h"
#include "database/classic_files.h"
#include "database/host/editor_calls.h"
#include "database/undo/controller_state.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbObjectReactor.h"
#include "runtime/abort.h"

// A creation record says what its reader has to do: take the object away, or bring it back.
static constexpr unsigned short bringsBack = 0x0004;

// A record of objects that were only erased or brought back: they follow each other, and null is the last.
static constexpr unsigned short onlyErasures = 0x0004, wereErased = 0x0008;

ZrDbDwgUndoFiler& zr::scratchFiler()
{
    static ZrDbDwgUndoFiler filer;
    return filer;
}

// The class is kept as a bare address, so the bytes mean something in this running process alone.
// The class and the flag must stay in front, in this order, because unpackState finds them by
// position.
void zr::packState(const ZrDbObject* object, bool wasErased, Kept kept, ZrDbDwgUndoFiler& filer)
{
    ZrRxClass* const objectClass = object->isA();
    filer.beginWriting();
    filer.writeBytes(&objectClass, sizeof objectClass);
    filer.writeBool(wasErased);
    if (kept == Kept::All)
        object->dwgOut(&filer);
}

// The size must be at least head, which is 9 with 8-byte pointers. Exactly 9 bytes leave no data,
// so kept() answers OnlyErased; 49 bytes leave 40 and mean All. The data point into the given
// bytes, which therefore have to outlive the state.
zr::OldState zr::unpackState(const unsigned char* bytes, std::size_t size)
{
    constexpr std::size_t head = sizeof(ZrRxClass*) + 1;
    OldState state{nullptr, false, bytes + head, size - head};
    // Copied, as the bytes need not be aligned for a pointer.
    std::memcpy(&state.objectClass, bytes, sizeof state.objectClass);
    state.erased = bytes[head - 1];
    return state;
}

// At once: a million records are written when all objects are moved or copied.
static void writeRecord(ZrDbImpUndoController& undo, unsigned short code, const ZrDbStub* stub,
                        const ZrDbDwgUndoFiler* state = nullptr)
{
    const long long start = undo.startWrite(false);
    if (start < 0)
        return;
    const auto size = static_cast<std::uint32_t>(state ? state->size() : 0);
    static std::vector<unsigned char> record;
    // Room for the size is reserved even without a state, but only the bytes up to next are
    // written. With 8-byte pointers a creation record reserves 22 bytes and writes 18, and an
    // object with 30 bytes of state fills all 52.
    record.resize(sizeof code + sizeof stub + sizeof size + size + sizeof start);
    unsigned char* next = record.data();
    const auto add = [&next](const void* bytes, std::size_t count) {
        std::memcpy(next, bytes, count);
        next += count;
    };
    add(&code, sizeof code);
    add(&stub, sizeof stub);
    if (state) {
        add(&size, sizeof size);
        add(state->data(), size);
    }
    add(&start, sizeof start); // as endWrite does
    undo.writeItem(record.data(), static_cast<std::size_t>(next - record.data()));
}

void zr::writeObjectRecord(ZrDbImpUndoController& undo, const ZrDbObject* object, bool wasErased, Kept kept)
{
    const ZrDbStub* const stub = object->objectId();
    // A bare erasure may join the record before it, and dwgOut is not called for it.
    if (kept == Kept::OnlyErased)
        return undo.writeErasure(stub, wasErased);
    packState(object, wasErased, kept, scratchFiler());
    writeRecord(undo, UndoRecord::Object, stub, &scratchFiler());
}

// Appends the stub to the last record if that one can still grow, otherwise begins a new one. With
// 8-byte pointers, a first erasure at 100 puts the code at 100, the stub at 102, null at 110 and
// the start at 118, and ends at 126. The next one writes its stub over the null at 110, then null
// and the start 100 again, and ends at 134: 8 bytes more instead of 26.
void ZrDbImpUndoController::writeErasure(const ZrDbStub* stub, bool wasErased)
{
    const long long here = startWrite(false);
    if (here < 0)
        return;
    struct {
        const ZrDbStub *last, *end;
        long long start;
    } tail{stub, nullptr, here};
    // One flag speaks for the whole list, so erased objects and those brought back never share a
    // record.
    const unsigned short code = UndoRecord::Object | onlyErasures | (wasErased ? wereErased : 0);
    const Imp::Erasures before = m->erasures;
    constexpr long long longest = 1 << 15; // bytes: who looks for one object reads all of them
    // If anything else was written since, the file no longer ends where the last erasure did, and
    // a new record begins.
    if (here > 0 && before.end == here && before.file == writeFile() && before.code == code &&
        here - before.start < longest) {
        // Back over the closing null and the start, which are written anew behind the added stub.
        writeFile()->seek(here - static_cast<long long>(sizeof tail.end + sizeof tail.start));
        tail.start = before.start;
    } else {
        writeItem(&code, sizeof code);
    }
    writeItem(&tail, sizeof tail);
    m->erasures = {writeFile(), tail.start, writeFile()->tell(), code};
}

namespace
{

struct ObjectRecord {
    ZrDbStub* stub = nullptr;
    std::span<const unsigned char> bytes; // until the next one is read
};

bool read(AFILE* file, void* bytes, std::size_t size)
{
    return file->read(bytes, size) == size;
}

// The file must stand just behind the code. The bytes lie in the static buffer, so whoever needs
// them after another call has to copy them.
ObjectRecord readObjectRecord(AFILE* file)
{
    static std::vector<unsigned char> bytes; // one for all: there may be a million records
    ZrDbStub* stub = nullptr;
    std::uint32_t size = 0;
    if (read(file, &stub, sizeof stub) && read(file, &size, sizeof size)) {
        bytes.resize(size);
        if (read(file, bytes.data(), size))
            return {stub, bytes};
    }
    zrrx_abort(L"!UNDOCMD 12"); // the file is ours alone
}

std::vector<ZrDbStub*> readErasures(AFILE* file)
{
    std::vector<ZrDbStub*> stubs;
    for (ZrDbStub* stub = nullptr; read(file, &stub, sizeof stub) && stub;)
        stubs.push_back(stub);
    return stubs;
}

// The file stands behind the code of an object's record, or of one of erasures.
bool isOf(const ZrDbStub* stub, unsigned short code, AFILE* file)
{
    if (code & onlyErasures)
        return std::ranges::count(readErasures(file), stub) > 0;
    ZrDbStub* changed = nullptr;
    return read(file, &changed, sizeof changed) && changed == stub;
}

void undoErasures(const std::vector<ZrDbStub*>& stubs, bool wereErased)
{
    // Last in, first out. The answers are written in that reversed order, so the opposite walk
    // meets the objects in their first order again.
    for (auto each = stubs.rbegin(); each != stubs.rend(); ++each) {
        ZrDbStub* const stub = *each;
        if (stub->flags & ZrDbStubFlag::Gone)
            continue; // of a referenced drawing that was read again
        const ZrDbObject* const object = stub->slowObject();
        // Must come before restoreState, while the object still has the flag that the answer is to
        // keep.
        if (ZrDbImpUndoController* const undo = stub->database()->undoController())
            undo->writeErasure(stub, object->isErased());
        zr::restoreState(stub, {object->isA(), wereErased, nullptr, 0});
    }
}

} // namespace

// Goes from record to record towards the start of the file and stops at the first that concerns
// the object. The result is a copy in the form that unpackState takes, whichever kind of record it
// came from.
std::vector<unsigned char> zr::newestState(AFILE* file, const ZrDbStub* stub)
{
    std::vector<unsigned char> found;
    const long long here = file ? file->tell() : 0;
    // No record is shorter than 10 bytes: 2 for the code and 8 for the start. A state that was
    // found holds at least its class and flag, so it is never empty and ends the loop.
    for (long long end = here, start = 0; found.empty() && end >= 10; end = start) {
        unsigned short code = 0;
        if (!file->seek(end - 8) || !read(file, &start, sizeof start) || !file->seek(start) ||
            !read(file, &code, sizeof code))
            break;
        if ((code & UndoRecord::KindMask) != UndoRecord::Object || !isOf(stub, code, file))
            continue;
        if (code & onlyErasures) {
            // A list of erasures names no class, so the object's present class goes with the
            // recorded flag.
            packState(stub->objectInMemory(), code & wereErased, Kept::OnlyErased, scratchFiler());
            found.assign(scratchFiler().data(), scratchFiler().data() + scratchFiler().size());
        } else {
            // isOf has already read the stub, so reading starts again right behind the code.
            file->seek(start + 2);
            const std::span<const unsigned char> bytes = readObjectRecord(file).bytes;
            found.assign(bytes.begin(), bytes.end());
        }
    }
    // New records are appended where the file stands, so the search has to leave it where it was.
    if (file)
        file->seek(here);
    return found;
}

// Class first, then data, then the erased flag; listeners are told only when all three are in
// place. Without data the object keeps what it holds and only the flag changes.
void zr::restoreState(ZrDbStub* stub, const OldState& state)
{
    ZrDbImpDatabase* const database = stub->database();
    ZrDbObject* object = stub->slowObject();
    const ZrDbImpDatabase::Quiet quiet(database);
    // dwgIn can only fill an object of the class that wrote the data, so another one takes over
    // the stub first.
    if (object->isA() != state.objectClass) {
        ZrDbObject* const former = ZrDbObject::cast(state.objectClass->create());
        if (!former)
            zrrx_abort(L"An object of a class that is gone can't be brought back.");
        database->replaceObject(stub, object = former);
    }
    if (state.kept() == Kept::All) {
        ZrDbDwgUndoFiler filer;
        filer.beginReading(state.data, state.size);
        object->dwgIn(&filer);
    }

    // Compared before the flag is changed: only a real change is reported as erasing or returning,
    // anything else as a modification.
    const bool erasing = state.erased && !(stub->flags & ZrDbStubFlag::Erased);
    const bool returning = !state.erased && (stub->flags & ZrDbStubFlag::Erased);
    stub->flags = state.erased ? stub->flags | ZrDbStubFlag::Erased : stub->flags & ~ZrDbStubFlag::Erased;
    tellListeners(object, [=](ZrDbObjectReactor& r) { r.modifyUndone(object); });
    if (erasing || returning) {
        tellListeners(object, [=](ZrDbObjectReactor& r) { r.erased(object, erasing); });
        database->notify(
            [=](ZrDbDatabaseReactor& r) { r.objectErased(database->database(), object, erasing); });
    } else {
        database->notify([=](ZrDbDatabaseReactor& r) { r.objectModified(database->database(), object); });
    }
    state.kept() == Kept::OnlyErased ? tellErasure(stub) : tellDisplay(stub);
}

void zrdbUndo(AFILE* file, unsigned short code, ZrDbDwgUndoFiler*)
{
    if (code & onlyErasures)
        return undoErasures(readErasures(file), code & wereErased);
    const ObjectRecord record = readObjectRecord(file);
    if (record.stub->flags & ZrDbStubFlag::Gone)
        return; // of a referenced drawing that was read again
    const zr::OldState state = zr::unpackState(record.bytes.data(), record.bytes.size());
    // The answer keeps as much as the record did. It is packed in the scratch filer, so the bytes
    // just read are still intact for restoreState.
    if (ZrDbImpUndoController* const undo = record.stub->database()->undoController()) {
        const ZrDbObject* const object = record.stub->slowObject();
        zr::writeObjectRecord(*undo, object, object->isErased(), state.kept());
    }
    zr::restoreState(record.stub, state);
}

// Tells whether undoing this record would change nothing. An object is packed again in the same
// form and compared byte by byte, class and erased flag included.
bool zrdbIsAsRecorded(AFILE* file, unsigned short code)
{
    const int kind = code & UndoRecord::KindMask;
    ZrDbStub* created = nullptr;
    if (kind == UndoRecord::ObjectCreation)
        return read(file, &created, sizeof created) && created->flags & ZrDbStubFlag::Undone;
    if (kind != UndoRecord::Object)
        return false;
    if (code & onlyErasures)
        return std::ranges::all_of(readErasures(file), [=](const ZrDbStub* stub) {
            // Both sides are reduced to true or false, since the two flags may be different bits.
            return !(stub->flags & ZrDbStubFlag::Erased) == !(code & wereErased);
        });
    const ObjectRecord record = readObjectRecord(file);
    if (record.stub->flags & ZrDbStubFlag::Gone)
        return false;
    const ZrDbObject* const object = record.stub->slowObject();
    ZrDbDwgUndoFiler& now = zr::scratchFiler();
    zr::packState(object, object->isErased(),
                  zr::unpackState(record.bytes.data(), record.bytes.size()).kept(), now);
    return std::ranges::equal(std::span(now.data(), now.size()), record.bytes);
}

// Takes the object away or brings it back, and answers with the opposite record, so that undo and
// redo can alternate.
void zrdbRedoCreation(AFILE* file, unsigned short code)
{
    ZrDbStub* stub = nullptr;
    if (!read(file, &stub, sizeof stub))
        zrrx_abort(L"!UNDOCMD 13");
    const bool returns = code & bringsBack;
    const bool isAway = stub->flags & ZrDbStubFlag::Undone;
    // A record that brings back needs an object that is away, and the other kind one that is
    // there. If they don't fit, no answer is written either.
    if (returns != isAway || stub->flags & ZrDbStubFlag::Gone)
        return; // a cancelled creation, or of a referenced drawing that was read again
    if (ZrDbImpUndoController* const undo = stub->database()->undoController())
        zr::writeCreationRecord(*undo, stub, !returns);
    ZrDbObjectOpener(stub->slowObject()).hide(!returns);
}

void zr::writeCreationRecord(ZrDbImpUndoController& undo, const ZrDbStub* stub, bool returns)
{
    writeRecord(undo, UndoRecord::ObjectCreation | (returns ? bringsBack : 0), stub);
}

std::vector<unsigned char> ZrDbImpUndoController::newestState(const ZrDbStub* stub) const
{
    return zr::newestState(writeFile(), stub);
}

void ZrDbImpUndoController::beginEpoch()
{
    for (ZrDbImpDatabase* database : m->databases)
        database->beginEpoch();
}

void ZrDbImpUndoController::addDatabase(ZrDbImpDatabase* database)
{
    m->databases.push_back(database);
}
void ZrDbImpUndoController::removeDatabase(ZrDbImpDatabase* database)
{
    std::erase(m->databases, database);
}

// The database that was added last counts as the main one; removing it hands that role to the one
// before.
bool ZrDbImpUndoController::isMainDatabase(const ZrDbDatabase* database) const
{
    return !m->databases.empty() && m->databases.back()->database() == database;
}

// Header variables: the value's bytes as a filer writes them, given back through the variable's setter.

void ZrDbImpUndoController::writeHdrVar(const SysVarUndoDescriptor* variable, const ZrDbDatabase* database,
                                        const void* value, int size)
{
    if (startWrite(false) < 0)
        return;
    // The length is stored in 16 bits, so a value may have at most 65535 bytes. The variable and
    // the database are stored as addresses and must still exist when the record is read.
    const auto length = static_cast<unsigned short>(size);
    writeCode(static_cast<unsigned short>(UndoRecord::HeaderVariable | variable->flags));
    writeItem(&variable, sizeof variable);
    writeItem(&database, sizeof database);
    writeItem(&length, sizeof length);
    writeItem(value, length);
    endWrite();
}

// The walk has already read the code, so reading begins with the variable and follows the order of
// writeHdrVar.
void ZrDbImpUndoController::readHdrVar()
{
    const SysVarUndoDescriptor* variable = nullptr;
    ZrDbDatabase* database = nullptr;
    unsigned short length = 0;
    readItem(&variable, sizeof variable);
    readItem(&database, sizeof database);
    readItem(&length, sizeof length);
    std::vector<unsigned char> value(length);
    readItem(value.data(), length);
    zr::restoreHeaderValue(*database, *variable, value);
}
