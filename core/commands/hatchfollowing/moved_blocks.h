// Blocks whose objects a command replaces. Where all rooms are alike and have moved by just one of them, each
// seems to have stayed: what else has gone that way tells that they haven't.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "database/ZrDbExtents.h"
#include "database/ZrDbObjectReactor.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbBlockTableRecord;
class ZrDbEntity;
class ZrRxClass;

struct WayOfBlock {
    ZrGeVector3d way;
    bool hasGrown; // it may as well have stayed, and got other rooms in front
};

struct PieceOfBlock {
    const ZrRxClass* kind;
    ZrDbExtents box;
};
// Whether more of them have gone somewhere than have stayed.
std::optional<WayOfBlock> wayBetween(const std::vector<PieceOfBlock>& before, std::vector<PieceOfBlock> now);

class MovedBlocks : public ZrDbDatabaseReactor
{
public:
    void begin();  // of a command, or a program
    void forget(); // what has been followed
    void end();
    // In which more of them have gone than have stayed. Nothing: nobody knows, or they are there still.
    std::optional<WayOfBlock> wayOf(ZrDbObjectId block);

    void objectOpenedForModify(const ZrDbDatabase* drawing, const ZrDbObject* object) override;
    void goodbye(const ZrDbDatabase* drawing) override;

private:
    using Pieces = std::vector<PieceOfBlock>;
    struct Block {
        Pieces before;
        bool isKnown = false; // its way
        std::optional<WayOfBlock> way = {};
    };
    static void append(const ZrDbEntity& entity, const ZrDbBlockTableRecord& block, Pieces& pieces);
    static Pieces piecesOf(const ZrDbBlockTableRecord& block);

    ZrDbDatabase* m_drawing = nullptr;
    std::map<ZrDbObjectId, Block> m_blocks;
};

MovedBlocks& movedBlocks();
// Or has held some. Most drawings have no dimensions that follow, for one, and needn't remember anything.
bool mayHold(const ZrDbDatabase& drawing, const ZrRxClass* kind);
