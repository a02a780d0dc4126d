// Where blocks had their corners before a command changed them. Dimensions from one of these must not stay
// when another corner lies in its place now.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "database/ZrDbObjectReactor.h"
#include "geometry/points.h"

class FormerCorners : public ZrDbDatabaseReactor
{
public:
    void begin(); // of a command
    void end();
    void keep(ZrDbObjectId reference); // before its file is read anew
    // The corner in that place of the block has gone elsewhere. False also where nobody knows: it was made of
    // other pieces.
    bool haveLeft(ZrDbObjectId block, const ZrGePoint3d& place);
    // Where the corner in that place is now, if one piece of the block was stretched there and nothing else
    // can be meant.
    std::optional<ZrGePoint3d> placeNow(ZrDbObjectId block, const ZrGePoint3d& place);

    void objectOpenedForModify(const ZrDbDatabase* drawing, const ZrDbObject* object) override;
    void goodbye(const ZrDbDatabase* drawing) override;

private:
    struct Piece {
        const ZrRxClass* kind;
        std::vector<ZrGePoint3d> corners;
    };
    using Pieces = std::vector<Piece>;
    class PiecesInPlace;
    struct Block {
        Pieces before, now;
        std::vector<const Piece*> later; // what has become of each, in `now`; null: nobody knows
    };
    static void append(const ZrDbEntity& piece, Pieces& pieces);
    static void appendAll(ZrDbObjectId block, Pieces& pieces);
    static void findLater(Block& block);
    Block* changedBlock(ZrDbObjectId id); // null: nobody knows how it was

    ZrDbDatabase* m_drawing = nullptr;
    std::map<ZrDbObjectId, Block> m_blocks;
};
