/*
 * Ties a database to the file it came from and to the one it is saved in. Reading goes through a
 * ZrDwgFileHandle to zr::readDrawing, and what that leaves in the file is fetched later by
 * zr::readRest. What is known of the file (path, state, runs, key) is kept in the database's
 * DrawingSource, which most functions here read or change. Whoever points it at another file must
 * call readRest before. Saving takes openForWrite, zrdbSaveAsDwg and close, in this order, and the
 * file is complete only after close.
 */
#include "database/drawing_files.h"

#include "database/file/output.h"
#include "database/file/source.h"
#include "database/partial_opening.h"
#include "database/ZrDbAuditInfo.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEventImp.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDwgFileHandle.h"
#include "pal/FileSystem.h"
#include "runtime/utf8.h"
#include "winemu/com.h"

using namespace Quenlark::Zorvexa::PAL;

// The table is static, so the pointer stays good for the whole run and may be kept, as
// DrawingOutput does. An unknown version gives null, which callers take for "can't be written" or
// "not known".
const ZrDwgVersion* zrdbFindDwgVersion(int version)
{
    static constexpr ZrDwgVersion versions[] = {
#define ZR_DRAWING_VERSION(version, maintenance, tag) {version, maintenance, tag},
#include "database/file/versions.inc"
#undef ZR_DRAWING_VERSION
    };
    for (const ZrDwgVersion& known : versions)
        if (known.version == version)
            return &known;
    return nullptr;
}

// Reading

Zorv::ErrorStatus zrdbReadDrawing(ZrDbDatabase*& database, ZrDwgFileHandle& handle, ZrDbAuditInfo* audit,
                                  const wchar_t* password)
{
    // Owned here until all has gone well. On an error the half-read drawing is destroyed, and the
    // caller's pointer is null.
    auto made = std::make_unique<ZrDbDatabase>(false);
    database = nullptr;
    Zorv::ErrorStatus status = zr::readDrawing(*made, handle.file(), handle.isRecovering(), password);
    if (status == Zorv::eOk && audit) {
        // An audit has to see the whole drawing, so what was left in the file is fetched first.
        status = made->closeInput(false); // only now is known what is lost
        audit->setDatabase(made.get());
        const ZrDbImpDatabase::Quiet quiet(made->imp()); // what is mended now can't be undone
        zrdbAuditDrawing(made.get(), *audit);
    }
    if (status == Zorv::eOk)
        database = made.release();
    return status;
}

Zorv::ErrorStatus zrdbPostInitialReadActions(ZrDbDatabase* database)
{
    if (!database)
        return Zorv::eNoDatabase;
    ZrDbEventImp::zrDbEventObj()->sendInitialDwgFileOpenComplete(database);
    return Zorv::eOk;
}

std::string zrdbThumbnailOf(const wchar_t* path)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto file = zr::DrawingFile::open(path, false, status);
    return file ? zr::thumbnailIn(*file) : std::string();
}

// Only for a database that has next to nothing in it yet. Mode 0 takes no lock and asks for no
// recovery, so a damaged file is refused with eUnreadable instead of being mended.
Zorv::ErrorStatus ZrDbDatabase::readDwgFile(const wchar_t* path, const wchar_t* password)
{
    if (approxNumObjects() > 0)
        return Zorv::eNotApplicable;
    Zorv::ErrorStatus status = Zorv::eOk;
    const std::unique_ptr<ZrDwgFileHandle> handle = ZrDwgFileHandle::open(path, 0, status);
    if (!handle)
        return status;
    return handle->needsRecovery() ? Zorv::eUnreadable
                                   : zr::readDrawing(*this, handle->file(), false, password);
}

// The parameter has no effect: the rest is read in either case.
Zorv::ErrorStatus ZrDbDatabase::closeInput(bool)
{
    return zr::readRest(*m_imp);
}

const ZrString& ZrDbDatabase::getFilename() const
{
    return m_imp->source().path;
}
int ZrDbDatabase::originalFileVersion() const
{
    return m_imp->source().version;
}
bool ZrDbDatabase::isPartiallyOpened() const
{
    return !m_imp->source().leftOut.empty();
}

// False only if the path is the file that was read and its state has changed since. A database
// without a file, another file, or one whose state can't be had all count as true, so true is no
// proof that the bytes are equal.
bool fileIsAsRead(const ZrDbDatabase* database, const wchar_t* path)
{
    const zr::DrawingSource& source = database->imp()->source();
    zr::FileState now;
    return source.path.empty() || !FileSystem::equivalent(source.path, path) ||
           !zr::DrawingFile::stateOf(path, now) || now.holdsTheSameAs(source.state);
}

// To be called when the file at source.path has new contents. What is still unread must come from
// the old file before its places are forgotten; the new state is taken last, so that fileIsAsRead
// compares with the new file from then on.
void zrdbFileWasReplaced(ZrDbDatabase* database)
{
    zr::readRest(*database->imp()); // the old file is still open
    zr::DrawingSource& source = database->imp()->source();
    for (zr::EntityRun& run : source.runs) {
        // The reset below would wipe the key as well, so it is put aside and set again. Positions
        // and sizes belong to the old file and have to go.
        const std::uint64_t key = run.section.key; // its packed bytes bear it, too
        run.section = run.index = {};
        run.section.key = key;
    }
    zr::DrawingFile::stateOf(source.path, source.state);
}

// The spaces keep the numbers apart: size 5120, check 77 and sum 9 give "5120 77 9". Without them,
// different states could give the same text.
static std::string nameOf(const zr::FileState& state)
{
    return std::to_string(state.size) + ' ' + std::to_string(state.head.check) + ' ' +
           std::to_string(state.sum);
}

// Made the same way as zrdbContentsAsRead, so the two can be compared as texts. Empty if the state
// of the file can't be had.
std::string zrdbContentsOf(const wchar_t* path)
{
    zr::FileState state;
    return zr::DrawingFile::stateOf(path, state) ? nameOf(state) : std::string();
}

std::string zrdbContentsAsRead(const ZrDbDatabase* database)
{
    const zr::DrawingSource& source = database->imp()->source();
    return source.path.empty() ? std::string() : nameOf(source.state);
}

// The path has to be set first, because zrdbFileWasReplaced takes the state from it. If the
// contents are named and the file now holds others, the state is emptied, as it would describe
// bytes that this database doesn't have. Empty contents accept the file as it is.
void zrdbIsCopyOf(ZrDbDatabase* database, const wchar_t* file, const std::string& contents)
{
    zr::DrawingSource& source = database->imp()->source();
    source.path = file;
    zrdbFileWasReplaced(database);
    if (!contents.empty() && contents != nameOf(source.state))
        source.state = {};
}

// The rest is read while the source still names the old file. Path and state are new by the time
// findRuns gets the source.
void zrdbUpdateSaveData(ZrDbDatabase* database, const wchar_t* path)
{
    zr::readRest(*database->imp()); // an exchange file has nothing of what is still only in the old one
    zr::DrawingSource& source = database->imp()->source();
    source.path = path;
    zr::DrawingFile::stateOf(path, source.state);
    zr::findRuns(source);
}

void zrdbiSetSaveAppInfo(ZrDbDatabase* database, const ZrString& application)
{
    database->imp()->source().savedBy = application;
}
const ZrString& zrdbSavingApplication(const ZrDbDatabase* database)
{
    return database->imp()->source().savedBy;
}

int zrdbMendedWhileReading(const ZrDbDatabase* database)
{
    const zr::DrawingSource& source = database->imp()->source();
    return static_cast<int>(source.wrongVariables.size() + source.circles.size());
}

// Three cases: without the Password flag the key is dropped; with the flag and a password a new
// key is made; with the flag and an empty password the key stays as it was. If there was none in
// the last case, zrdbSaveAsDwg will refuse with eNotSecured.
void zrdbSetSecurityParams(ZrDbDatabase* database, const ZrDbSecurityParams& wanted)
{
    zr::DrawingSource& source = database->imp()->source();
    source.security.flags = wanted.flags;
    if (!(wanted.flags & ZrDbSecurityParams::Password))
        source.secret = nullptr;
    else if (!wanted.password.empty()) {
        std::string password = zr::toUtf8(wanted.password);
        source.secret = zr::EncryptionKey::create(password);
        // The UTF-8 copy is needed no longer than it takes to make the key.
        zr::wipe(password);
    }
}
const ZrDbSecurityParams& zrdbSecurityParams(const ZrDbDatabase* database)
{
    return database->imp()->source().security;
}

// Part and whole share one key, so the same password opens both. The part's other flags stay.
// False means that the whole has no password and the part wasn't touched.
bool zrdbProtectPart(ZrDbDatabase* part, const ZrDbDatabase* whole)
{
    const zr::DrawingSource& from = whole->imp()->source();
    if (!(from.security.flags & ZrDbSecurityParams::Password))
        return false;
    zr::DrawingSource& to = part->imp()->source();
    to.security.flags |= ZrDbSecurityParams::Password;
    to.secret = from.secret;
    return true;
}

// Writing

const std::vector<ZrDbLargeObject>& zrdbLargeObjects(const ZrDbDatabase* database)
{
    return database->imp()->source().largeObjects;
}

DwgFileInt::DwgFileInt() : m(std::make_unique<zr::DrawingOutput>()) {}
DwgFileInt::~DwgFileInt() = default;

// An unknown version ends with eBadArgument before anything is created on disk. On success version
// is set, which finish relies on without asking.
std::unique_ptr<DwgFileInt> DwgFileInt::openForWrite(const wchar_t* path, int version,
                                                     Zorv::ErrorStatus& status)
{
    std::unique_ptr<DwgFileInt> file(new DwgFileInt);
    file->m->version = zrdbFindDwgVersion(version);
    status = file->m->version ? file->m->create(path) : Zorv::eBadArgument;
    return status == Zorv::eOk ? std::move(file) : nullptr;
}

// Waiting sections, the root and the head are written here, so errors of the disk may show only
// now. The status has to be looked at even if zrdbSaveAsDwg went well.
Zorv::ErrorStatus DwgFileInt::close()
{
    m->finish();
    return m->status;
}

Zorv::ErrorStatus zrdbSaveAsDwg(ZrDbDatabase* database, DwgFileInt& file)
{
    if (!database)
        return Zorv::eNoDatabase;
    const zr::DrawingSource& source = database->imp()->source();
    // Signatures are refused altogether, and a password is refused if there is no key for it;
    // otherwise the drawing would be written without the protection that its flags promise.
    if (const unsigned flags = source.security.flags;
        flags & ZrDbSecurityParams::Signature || (flags & ZrDbSecurityParams::Password && !source.secret))
        return Zorv::eNotSecured;
    // Sections are packed with the secret as they are added, so it has to be there before
    // writeDrawing. The indexes are brought up to date before that, too, so that they go into the
    // file with the rest.
    file.m->secret = source.secret;
    const zr::WholeDrawing whole(*database->imp());
    ZrDbIndexFilterManager::updateIndexes(database);
    zr::writeDrawing(*database, *file.m);
    return file.m->status;
}

// A GUID in braces has 38 characters, 39 with the closing zero, so 40 are enough.
ZrString zrdbNewGuid()
{
    GUID guid;
    wchar_t text[40] = {};
    CoCreateGuid(&guid);
    StringFromGUID2(guid, text, static_cast<int>(std::size(text)));
    return text;
}

// Tries random names until one is free. The name is only chosen; creating the file is left to the
// caller.
ZrString getDWGTempFileName(const wchar_t* folder, const wchar_t* prefix)
{
    const ZrString pattern = ZrString(folder) + L"/" + prefix + L"-%%%%%%%%.dwg";
    for (;;)
        if (const ZrString name = FileSystem::unique_path(pattern); !FileSystem::exists(name))
            return name;
}
