// What a drawing keeps of the file that it came from.
#pragma once

#include "database/field_versions.h"
#include "database/file/drawing_file.h"
#include "database/ZrDbObject.h"

class ZrDbImpDatabase;

struct ZrDwgVersion;

namespace zr
{

// Entities that still lie in the file. They are built a run at a time, when the first one is wanted.
struct EntityRun {
    Section section;
    Bytes packed; // as in the file, once it needn't be there any more
    ZrDbObjectId block;
    std::vector<ZrDbStub*> stubs; // empty: all are built
    bool isBuilding = false;
    bool isAsInFile = true; // else it can't go into another file as it is

    bool isWaiting() const { return !stubs.empty(); }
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

struct DrawingSource {
    ZrString path; // as the user named it; the drawing may have been saved to it since
    int version = 0;
    FileState state;
    std::shared_ptr<DrawingFile> file; // null: all that is needed of it is in memory
    std::vector<EntityRun> runs;
    std::vector<ForeignVariable> foreignVariables;
    std::vector<FileClass> classes; // by number
};

Zorv::ErrorStatus readDrawing(ZrDbDatabase& database, const std::shared_ptr<DrawingFile>& file, bool recover);
void breakBlockCircles(ZrDbImpDatabase& database);
void buildRun(ZrDbImpDatabase& database, EntityRun& run);
// Reads what is still only in the file.
Zorv::ErrorStatus readRest(ZrDbImpDatabase& database);

} // namespace zr
