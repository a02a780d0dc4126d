// Drawings from and to files. A file is never changed in place: a drawing is written to a temporary file in
// the same folder, which then takes the old one's name.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

namespace zr
{
class DrawingOutput;
}
class ZrDbAuditInfo;
class ZrDwgFileHandle;

// Makes a drawing of what the handle opened; the caller's, null on failure. Entities are built when they are
// first opened, so it keeps reading from the file until ZrDbDatabase::closeInput. What couldn't be read is
// counted (ZrDbImpDatabase::readErrors). With an audit all is read and examined, and the losses are told.
//   eUnreadable      its tables are damaged; open it with kRecover
//   eRecoveryFailed  not even then
//   ePasswordNeeded  it is protected, and neither this password nor the user's is right
Zorv::ErrorStatus zrdbReadDrawing(ZrDbDatabase*& database, ZrDwgFileHandle& handle,
                                  ZrDbAuditInfo* audit = nullptr, const wchar_t* password = nullptr);
Zorv::ErrorStatus zrdbPostInitialReadActions(ZrDbDatabase* database); // tells that it is complete
std::string zrdbThumbnailOf(const wchar_t* path); // without reading the drawing; see ZrDbDatabase::thumbnail

// What a file says of itself, also without reading the drawing. Any thread.
struct ZrDwgFacts {
    ZrString versionGuid; // of this save
    ZrString lastSavedBy; // the user
};
bool zrdbReadFacts(const wchar_t* path, ZrDwgFacts& facts); // false: it is no drawing, or damaged

// The version of the drawing that each version of the program writes.
struct ZrDwgVersion {
    int version;
    int maintenance;
    const char* tag; // the first six characters of such a file
};
inline constexpr int zrdbCurrentDwgVersion = 33;
const ZrDwgVersion* zrdbFindDwgVersion(int version); // null when there is none

// A file that is being written. It has no name until it is closed well, and then replaces what had that name.
// A drawing of the user gets another name first: it has a backup, and its folder is synced.
class DwgFileInt
{
public:
    static std::unique_ptr<DwgFileInt> openForWrite(const wchar_t* path, int version,
                                                    Zorv::ErrorStatus& status);
    ~DwgFileInt();
    DwgFileInt(const DwgFileInt&) = delete;
    DwgFileInt& operator=(const DwgFileInt&) = delete;

    [[nodiscard]] Zorv::ErrorStatus close(); // all is on the disk when it answers eOk

private:
    friend Zorv::ErrorStatus zrdbSaveAsDwg(ZrDbDatabase* database, DwgFileInt& file);
    DwgFileInt();

    std::unique_ptr<zr::DrawingOutput> m;
};
//   eDiskFull, eNoAccess   no room, or not in that folder
//   eObjectTooLarge        for that version; zrdbLargeObjects says which
//   eNotSecured            the drawing asks for protection that its files can't have here
//   eNotSaved              any other error of the system
[[nodiscard]] Zorv::ErrorStatus zrdbSaveAsDwg(ZrDbDatabase* database, DwgFileInt& file);

// Objects that the last save found too large for its version, or nearly so.
struct ZrDbLargeObject {
    ZrDbObjectId id;
    bool isNearLimit;   // else above it
    std::uint64_t size; // bytes
};
const std::vector<ZrDbLargeObject>& zrdbLargeObjects(const ZrDbDatabase* database);

// The protection of the next files of a drawing: whoever hasn't the password reads nothing of them. Nothing
// here signs, so a drawing that is to be signed isn't written until somebody gives that up.
struct ZrDbSecurityParams {
    enum Flag : unsigned { Password = 0x1, Signature = 0x10 };
    unsigned flags = 0;
    ZrString password; // a new one; empty: as before. Nobody gets it back.
};
void zrdbSetSecurityParams(ZrDbDatabase* database, const ZrDbSecurityParams& wanted);
const ZrDbSecurityParams& zrdbSecurityParams(const ZrDbDatabase* database);
// What was taken out of a drawing gets the password of that drawing. False: it has none.
bool zrdbProtectPart(ZrDbDatabase* part, const ZrDbDatabase* whole);
// While there is one, files that were protected together with the drawing open unasked.
class ZrDbOpensOwnFiles
{
public:
    explicit ZrDbOpensOwnFiles(const ZrDbDatabase* drawing);
    ~ZrDbOpensOwnFiles();
    ZrDbOpensOwnFiles(const ZrDbOpensOwnFiles&) = delete;
    ZrDbOpensOwnFiles& operator=(const ZrDbOpensOwnFiles&) = delete;
};
// Copies a file that anybody can open, so that it wants the drawing's password from now on. eNotApplicable:
// the drawing has none, or the file is no drawing or has one already.
[[nodiscard]] Zorv::ErrorStatus zrdbProtectCopy(const ZrDbDatabase* drawing, const wchar_t* from,
                                                const wchar_t* to);

// The program that writes the drawing's next files, in words of its own: who reads one of them can tell by it
// whose it is. Empty: its file doesn't say.
void zrdbiSetSaveAppInfo(ZrDbDatabase* database, const ZrString& application);
const ZrString& zrdbSavingApplication(const ZrDbDatabase* database);

// Impossible things in the file that were put right while it was read. An audit names and forgets them.
int zrdbMendedWhileReading(const ZrDbDatabase* database);

// Drawings are told apart by one such name, their saves by another (getFingerprintGuid, getVersionGuid).
ZrString zrdbNewGuid();

// A name in that folder that nobody uses, with the extension of drawings.
ZrString getDWGTempFileName(const wchar_t* folder, const wchar_t* prefix);

// False when that file isn't any more what this drawing was read from or last saved to: somebody else
// replaced or changed it. True for other files, and for one that is gone.
bool fileIsAsRead(const ZrDbDatabase* database, const wchar_t* path);
// Its own file holds something else now, by the user's wish: the next save is whole, and asks nothing.
void zrdbFileWasReplaced(ZrDbDatabase* database);
// A word for what a file holds, and for what the drawing was read from or last saved to. Empty: nothing.
std::string zrdbContentsOf(const wchar_t* path);
std::string zrdbContentsAsRead(const ZrDbDatabase* database);
// It was read from a copy that lies elsewhere. What it shows lies beside its own file. `contents`: what that
// held when the work on the copy began; where it holds something else by now, it isn't as read. Empty: nobody
// knows.
void zrdbIsCopyOf(ZrDbDatabase* database, const wchar_t* file, const std::string& contents = {});
// From now on the drawing belongs to that file, which has just been written from it.
void zrdbUpdateSaveData(ZrDbDatabase* database, const wchar_t* path);
