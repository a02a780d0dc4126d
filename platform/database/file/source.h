// What a drawing keeps of the file that it came from.
#pragma once

#include <deque>
#include <future>
#include <map>
#include <unordered_map>

#include "database/drawing_files.h"
#include "database/field_versions.h"
#include "database/file/drawing_file.h"
#include "database/proxy_pictures.h"
#include "database/ZrDbObject.h"

class ZrDbImpDatabase;

struct ZrDwgVersion;

namespace zr
{

// Entities of one section of the file. They are built together, when the first one is wanted.
struct EntityRun {
    Section section, index;              // where the drawing's file has them now; position 0: it hasn't
    std::shared_ptr<const Bytes> packed; // as in the file, once it needn't be there any more
    ZrDbObjectId block;
    std::vector<ZrDbStub*> stubs; // in the order of the file
    std::size_t waiting = 0;      // those of them that aren't built
    bool isBuilding = false;
    bool isAsInFile = true; // else it can't go into another file as it is
    bool isOfLayout = false;
};

// A variable of a newer version of the program. It is saved again as it was.
struct ForeignVariable {
    ZrString name;
    std::uint8_t kind;
    Bytes value;
};

// A class as the drawing file has it.
struct FileClass {
    ZrString name;        // of one that isn't known here, or not in this form; its objects stay as they are
    FieldVersions fields; // of its objects in the file
    bool isOther = false; // than those of now
};

// Of an object that is kept without being understood; `name` is empty for others.
FileClass unknownClassOf(const ZrDbObject& object);

struct DrawingSource {
    ZrString path; // as the user named it; the drawing may have been saved to it since
    int version = 0;
    FileState state;
    std::shared_ptr<DrawingFile> file; // null: all that is needed of it is in memory
    std::vector<EntityRun> runs;
    int passers = 0;                // ZrDbImpDatabase::PassingThrough
    std::deque<EntityRun*> passing; // built for them
    std::unordered_map<const EntityRun*, std::future<std::optional<Bytes>>> unpacked; // ahead of them
    ZrString savedBy;                                  // see zrdbiSetSaveAppInfo
    ZrDbSecurityParams security;                       // without the password
    std::shared_ptr<const EncryptionKey> secret;       // of the next files
    std::shared_ptr<const EncryptionKey> secretOfRuns; // of the bytes that came from the file
    std::vector<ZrDbLargeObject> largeObjects;
    std::vector<ForeignVariable> foreignVariables;
    std::shared_ptr<ZrDbKeptPictures> pictures; // among those, once they have been read
    std::vector<FileClass> classes;             // by number
    std::map<ZrString, int> lost;               // objects that couldn't be read, by class
    int lostParts = 0;                          // whose objects nobody knows
    std::vector<ZrString> wrongVariables;       // they have their usual values now
    std::vector<ZrString> circles;              // blocks that contained themselves, one for each reference
    std::vector<ZrDbStub*> leftOut;             // of a drawing that is opened in part; they pass for undone
    bool hasUnnumbered = false;                 // objects that get a handle each time the file is read
};

Zorv::ErrorStatus readDrawing(ZrDbDatabase& database, const std::shared_ptr<DrawingFile>& file, bool recover,
                              const wchar_t* password);
// With the password that is given, with one that opened another drawing, or with what the user types.
// ePasswordNeeded: none was right.
Zorv::ErrorStatus unlock(DrawingFile& file, const wchar_t* password);
std::string thumbnailIn(const DrawingFile& file);
void breakBlockCircles(ZrDbImpDatabase& database, bool withLayouts);

// entity_runs.cpp
bool buildObject(ZrDbImpDatabase& database, ZrDbStub* stub, std::span<const unsigned char> data);
void loseObject(ZrDbImpDatabase& database, ZrDbStub* stub);
void buildRun(ZrDbImpDatabase& database, EntityRun& run);
bool isAsInFile(const EntityRun& run); // all of it, and in the same order
void findRuns(DrawingSource& source);  // in the file that the drawing has been saved to
// Reads what is still only in the file.
Zorv::ErrorStatus readRest(ZrDbImpDatabase& database);

} // namespace zr
