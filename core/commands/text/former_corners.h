// Where blocks had their corners before a command changed them. Dimensions from one of these must not stay
// when another corner lies in its place now.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "database/clone/differences.h"
#include "database/dimensions/shown_points.h"
#include "database/ZrDbObject.h"
#include "database/ZrDbObjectReactor.h"
#include "geometry/matrices.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

class ZrDbBlockReference;

struct CornerOfBlock {
    ZrGePoint3d place; // in the block, or beside its reference
    int kind;          // as getOsnapPoints() has it
    // The only outline may have round corners by now, or others: what was its end in this direction is so
    // still. Zero: the corner itself is meant.
    ZrGeVector3d measured = {};
};

class FormerCorners : public ZrDbDatabaseReactor
{
public:
    void begin(); // of a command, or a program
    void end();
    void forget();                                 // what has been followed
    void keep(ZrDbObjectId reference);             // before its file is read anew
    void keepAsThere(const zr::OtherBlock& block); // as copies measure it that come from another drawing
    // The corner in that place of the block has gone elsewhere. Where nobody knows, as it was made of other
    // pieces, it may be the one that is there now, but not if only a line of a hatch ends there.
    bool haveLeft(ZrDbObjectId block, const ZrGePoint3d& place, zr::EndOf now);
    // Where the corner that is seen there is now, or a middle or centre, also in any row and column, and of
    // blocks within this one. None: nobody knows which one is meant.
    std::optional<ZrGePoint3d> placeNow(const ZrDbBlockReference& reference, const CornerOfBlock& corner);

    void objectOpenedForModify(const ZrDbDatabase* drawing, const ZrDbObject* object) override;
    void goodbye(const ZrDbDatabase* drawing) override;

private:
    struct Form {
        const ZrRxClass* ofPiece;
        int ofCorners;
        std::size_t count;
        std::uint64_t shown = 0; // the block of a reference, whose corners are the ends of its axes
        auto operator<=>(const Form&) const = default;
    };
    struct Piece { // with its corners of one kind
        ZrDbObjectId id;
        Form form;
        std::vector<ZrGePoint3d> corners;
    };
    using Pieces = std::vector<Piece>;
    class PiecesInPlace;
    struct Later {
        ZrDbObjectId id;
        std::vector<ZrGePoint3d> corners; // in the order of the former ones; empty: nobody knows
        bool isCertain = false;           // it can't be another piece
    };
    struct Block {
        Pieces before, now;
        std::vector<Later> later;                         // what has become of each one before
        std::map<ZrDbObjectId, ZrGeMatrix3d> placesOfOld; // of references in it, where they stood then
        std::optional<ZrGePoint3d> base;                  // its base point then, if anybody knows
        bool isCompared = false;
        bool isLaterSave = false; // of the same drawing: what was there before is known by its handle
    };
    static void append(const ZrDbEntity& piece, Pieces& pieces);
    static void appendAll(ZrDbObjectId block, Pieces& pieces);
    static std::vector<ZrGePoint3d> cornersNow(const Piece& before, const Piece& now);
    static ZrGeVector3d wayOfThoseAnew(const Block& block);
    static std::optional<ZrGeMatrix3d> mirrorOfMost(const Pieces& before, const std::vector<Later>& later);
    static void findLater(Block& block);
    static void countFromBaseOf(ZrDbObjectId id, Block& block);
    static void keepBlocksIn(ZrDbObjectId block, std::map<ZrString, Pieces>& inFile);
    void takeFromFile(ZrDbObjectId block);
    bool isLaterSave(ZrDbObjectId block) const;
    static std::vector<ZrGePoint3d> outermostOf(const Pieces& pieces, const ZrGeVector3d& direction);
    const Block& changedBlock(ZrDbObjectId id); // empty: nobody knows how it was
    static ZrDbObjectIdArray findReferences(ZrDbObjectId block);
    const ZrDbObjectIdArray& referencesIn(ZrDbObjectId block);
    void keepUnchanged(ZrDbObjectId block);
    static std::vector<ZrGePoint3d> placesNow(const Piece& piece, const Later& later,
                                              const CornerOfBlock& corner);
    static std::vector<ZrGePoint3d> outermostNow(const Block& block, const CornerOfBlock& corner);
    std::vector<ZrGePoint3d> placesNow(ZrDbObjectId block, const CornerOfBlock& corner);
    std::vector<ZrGePoint3d> placesNow(const ZrDbBlockReference& reference, const ZrGeMatrix3d& before,
                                       const CornerOfBlock& corner);

    ZrDbDatabase* m_drawing = nullptr;
    std::map<ZrDbObjectId, Block> m_blocks;
    std::map<ZrDbObjectId, std::map<ZrString, Pieces>> m_inFiles; // of references, by their names there
    std::set<ZrString> m_files;                                   // zrdbOriginOfFile()
    std::map<ZrDbObjectId, ZrDbObjectIdArray> m_references;       // in blocks, as they are now
};
