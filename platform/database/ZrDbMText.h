// A text of paragraphs: broken into lines at the width of its column, with codes for how letters look.
#pragma once

#include "database/text_columns.h"
#include "database/ZrDbEntity.h"

namespace zr
{
class WrittenParagraphs;
}

// Hides what lies behind a text.
struct TextMask {
    enum Kind : std::uint8_t { None, Coloured, AsBackground };
    static constexpr double narrowest = 1, widest = 5;

    Kind kind = None;
    double border = 1.5; // 1: as large as the text; from there on in heights of its letters
    ZrCmEntityColor colour = ZrCmEntityColor::fromIndex(1);

    bool operator==(const TextMask&) const = default;
};

class ZrDbMText : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbMText)

public:
    // What of it lies at its location.
    enum AttachmentPoint : int {
        kTopLeft = 1,
        kTopCenter = 2,
        kTopRight = 3,
        kMiddleLeft = 4,
        kMiddleCenter = 5,
        kMiddleRight = 6,
        kBottomLeft = 7,
        kBottomCenter = 8,
        kBottomRight = 9
    };
    enum LineSpacingStyle : int { kAtLeast = 1, kExactly = 2 }; // more for lines with higher letters, or not

    static constexpr const wchar_t* paragraphBreak = L"\\P";

    ZrDbMText();

    const ZrString& contents() const; // with its codes, which text/paragraph_codes.h lists
    ZrString text() const;            // without them, paragraphs in lines
    Zorv::ErrorStatus setContents(const wchar_t* contents);

    ZrDbObjectId textStyle() const; // null: the drawing's current one
    double textHeight() const;      // of capitals
    double width() const;           // of the column; 0: only paragraphs end lines
    double height() const;          // that was given to the text; it counts only for its columns
    AttachmentPoint attachment() const;
    LineSpacingStyle lineSpacingStyle() const;
    double lineSpacingFactor() const;
    Zorv::ErrorStatus setTextStyle(ZrDbObjectId style);
    Zorv::ErrorStatus setTextHeight(double height);
    Zorv::ErrorStatus setWidth(double width);
    Zorv::ErrorStatus setHeight(double height);
    Zorv::ErrorStatus setAttachment(AttachmentPoint attachment); // the location stays
    Zorv::ErrorStatus setLineSpacingStyle(LineSpacingStyle style);
    Zorv::ErrorStatus setLineSpacingFactor(double factor); // 0.25 to 4

    const TextColumns& columns() const;
    Zorv::ErrorStatus setColumns(const TextColumns& columns);

    const TextMask& mask() const;
    Zorv::ErrorStatus setMask(const TextMask& mask);
    ZrArray<ZrGePoint3d> cornersOfMask() const; // as getBoundingPoints has them; none without a mask
    void drawMask(ZrGiWorldDraw& draw) const;

    ZrGePoint3d location() const;
    ZrGeVector3d normal() const;
    ZrGeVector3d direction() const; // of its lines
    double rotation() const;        // the same, from the X axis of its plane
    Zorv::ErrorStatus setLocation(const ZrGePoint3d& location);
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    Zorv::ErrorStatus setDirection(const ZrGeVector3d& direction); // without what leaves its plane
    Zorv::ErrorStatus setRotation(double angle);
    Zorv::ErrorStatus enlarge(double factor); // letters and column, round the location

    double actualWidth() const;  // of the longest line
    double actualHeight() const; // from the first line's top to the last baseline
    // Low start, low end, high end, high start of what is seen; of the whole, or of each line. None of a text
    // without letters.
    Zorv::ErrorStatus getBoundingPoints(ZrArray<ZrGePoint3d>& corners) const;
    Zorv::ErrorStatus getBoundingPointsByLine(ZrArray<ZrGePoint3d>& corners) const;
    void show(zr::WrittenParagraphs& written) const; // to whoever edits it in its place

protected:
    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override; // lines of text
    // The location, and the end of the column, which changes its width. Behind them the low ends of columns
    // whose height can change: all at once, or of each one.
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

// Every place where these letters follow one another without a code between them. False: there is none, or
// the text isn't open for writing.
bool replaceStringInMText(ZrDbMText* text, const wchar_t* find, const wchar_t* replace);
