// A note with lines that lead from it to what it is about. It looks as its style says, but for the values
// that it has of its own.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbEntity.h"
#include "database/ZrDbMLeaderStyle.h"

class ZrDbBlockReference;
class ZrDbMText;

class ZrDbMLeader : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbMLeader)

public:
    // What a single line has of its own; else it looks as all lines of its note.
    struct LineLook {
        static constexpr std::uint32_t ownColor = 1 << 1;
        std::uint32_t ownFields = 0; // bits in mleader_line_look.inc
#define ZR_LINE_FIELD(type, name, initial, ...) type name = initial;
#include "database/mleader_line_look.inc"
#undef ZR_LINE_FIELD

        ZrMLeaderLook in(ZrMLeaderLook note) const;
        bool hasMoreThanColor() const
        {
            return ownFields & ~ownColor || (ownFields && lineColor.isByBlock());
        }
    };

    // Lines that meet beside the note.
    struct Leader {
        using Line = std::vector<ZrGePoint3d>; // from what it points to, without the end

        ZrGePoint3d end;
        ZrGeVector3d toNote{1, 0, 0}; // the landing runs on that way; 1 long
        std::vector<Line> lines;
        std::vector<LineLook> looks{}; // of these lines, or none

        LineLook lookOf(std::size_t line) const { return line < looks.size() ? looks[line] : LineLook(); }
    };

    ZrDbMLeader();

    ZrDbObjectId MLeaderStyle() const;                     // the drawing's current one, unless it has another
    Zorv::ErrorStatus setMLeaderStyle(ZrDbObjectId style); // values of its own go
    ZrMLeaderLook look() const;
    Zorv::ErrorStatus setLook(const ZrMLeaderLook& look); // what differs from its style is its own
    Zorv::ErrorStatus setTextStyleId(ZrDbObjectId style);
    double size() const; // so many times larger is it than its look says

    const std::vector<Leader>& leaders() const;
    Zorv::ErrorStatus setLeaders(std::vector<Leader> leaders);
    bool hasLineWithMoreThanColor() const;

    // The note: a text, a block, or nothing.
    ZrMLeaderLook::ContentKind contentType() const;
    std::unique_ptr<ZrDbMText> mtext() const; // as it is seen; null: it has none
    // Lines end beside the text as before: it grows away from them, or they go with its sides.
    Zorv::ErrorStatus setMText(const ZrDbMText& text);
    std::unique_ptr<ZrDbBlockReference> blockReference() const; // with its attributes; null: it has none
    Zorv::ErrorStatus setBlock(ZrDbObjectId block, const ZrGePoint3d& position);
    std::vector<ZrDbObjectId> blockAttributes() const; // definitions of texts that it can have of its own
    Zorv::ErrorStatus setBlockAttributeValue(ZrDbObjectId definition, const wchar_t* value);

protected:
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subList() const override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override;
    // The vertices of its lines, where they end, and the note. The note and the ends go together.
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                        const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                        ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                        const ZrGeMatrix3d& insertion) const override;
};
