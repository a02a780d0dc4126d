// Inserting blocks, for commands and for whoever drops one into the drawing.
#pragma once

#include <memory>
#include <optional>

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbBlockReference;
class ZrDbDatabase;

enum InsertCommandEnumType : int {
    kInsertCommand = 0,
    kMinsertCommand = 2,      // in rows and columns
    kPointInsertCommand = 3,  // asks for the place only
    kDragInsertCommand = 4,   // as ZrDragInsert says
    kPresetInsertCommand = 5, // objects of a block, "*NAME": they stay where they are, nothing is asked
};

// What the block has to be.
enum InsertCommandAnnoBlockType : int {
    kAnnotativeBlock = 0, // as large on the sheet at every scale
    kNonAnnotativeBlock = 1,
    kAnyBlock = 2,
};

// What is still asked for when a block is dropped, and how it is placed.
namespace InsertPrompt
{
inline constexpr unsigned Place = 0x1;
inline constexpr unsigned Factors = 0x2;
inline constexpr unsigned Angle = 0x4;
inline constexpr unsigned SameFactors = 0x8; // in all directions, whatever the block allows
inline constexpr unsigned Repeat = 0x40;
inline constexpr unsigned InPieces = 0x80;
inline constexpr unsigned AngleEachTime = 0x100;
inline constexpr unsigned Proposals = 0x200; // the placement engine may say where it could stand
inline constexpr unsigned FactorsEachTime = 0x400;
} // namespace InsertPrompt

// A block, or a drawing file, that the user has dropped.
struct ZrDragInsert {
    explicit ZrDragInsert(const wchar_t* blockOrFile) : name(blockOrFile) {}
    void setPoint(const double* p) { point = {p[0], p[1], p[2]}; }

    ZrString name;
    ZrGePoint3d point;           // local
    bool isPointOfBlock = false; // it counts in the block's units
    ZrGeScale3d scale{1, 1, 1};
    std::optional<double> unitFactor; // else that from its units to the drawing's
    double rotation = 0;              // in the plane of flat entities
    std::optional<ZrGeMatrix3d> axes; // of the block, to those of the user: they count, not the rotation
    unsigned prompts = InsertPrompt::Place;
    bool isNested = false;     // the block, or file, only holds the reference whose block is wanted
    bool asksAsInsert = false; // with its options and for texts; otherwise these begin as the block has them

    // The drag goes on: nothing is inserted or asked for, and `preview` shows what would stand there.
    bool isPreview = false;
    std::shared_ptr<ZrDbBlockReference> preview;

    ZrDbObjectId reference; // the newest that came of it; `point` is where it lies
};

// The block; null: cancelled, refused or listed, and the user knows why. Without a name it is asked for.
ZrDbObjectId insrt(InsertCommandEnumType kind, const wchar_t* name = nullptr, ZrDragInsert* drop = nullptr);

// Asks until the user names a block that fits. eVetoed: he gave up.
Zorv::ErrorStatus leaderInsert(InsertCommandEnumType kind, InsertCommandAnnoBlockType wanted);

// What DRGINSERT inserts next. A block that the drawing hasn't got comes from the file. The angle counts from
// the drawing's base angle. No prompts: nothing is inserted.
void drgpreset(const wchar_t* block, const wchar_t* file, const ZrGePoint3d& point, const ZrGeScale3d& scale,
               double angle, unsigned prompts);
int zredDrgInsrt(ZrDbObjectId* reference); // 1: done, 0: nothing was preset, -1: nothing was inserted
void drginsrt();

// A drawing file that is found along the support path, whole in memory; the caller's.
bool readAndConvertOldVersions(ZrDbDatabase*& drawing, const wchar_t* name);

// The texts of a reference in the drawing, as its block has them. Nobody is asked.
void addUsualTexts(ZrDbObjectId reference);

// Where something comes from while it is inserted; else empty.
ZrString zredGetInsertPasteSourceFilePath(); // of the clipboard's contents
void zredSetInsertPasteSourceFilePath(const wchar_t* path);
ZrString zredGetInsertInputSourceFilePath(); // of a block that a file brings
