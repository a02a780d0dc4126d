// A line of text.
#pragma once

#include "database/ZrDbEntity.h"

struct ZrFontDescription;

namespace zr
{
struct PlacedLetters;
}

class ZrDbText : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbText)

public:
    enum Horizontal : int { kLeft = 0, kCenter = 1, kRight = 2, kAligned = 3, kMiddle = 4, kFit = 5 };
    enum Vertical : int { kBase = 0, kBottom = 1, kCentred = 2, kTop = 3 };

    ZrDbText();
    ZrDbText(const ZrGePoint3d& position, const wchar_t* text, ZrDbObjectId style = {}, double height = 0,
             double rotation = 0); // height 0: that of the style

    const ZrString& textString() const; // with its codes, like %%d for a degree sign
    Zorv::ErrorStatus setTextString(const wchar_t* text);
    ZrDbObjectId textStyle() const; // null: the drawing's current one
    Zorv::ErrorStatus setTextStyle(ZrDbObjectId style);

    // The start of the baseline. Other justifications than left on the baseline follow from the alignment
    // point; aligned and fitted text runs from the one to the other.
    ZrGePoint3d position() const;
    ZrGePoint3d alignmentPoint() const;
    Horizontal horizontalMode() const;
    Vertical verticalMode() const;
    bool isJustified() const; // by the alignment point
    Zorv::ErrorStatus setPosition(const ZrGePoint3d& position);
    Zorv::ErrorStatus setAlignmentPoint(const ZrGePoint3d& point);
    Zorv::ErrorStatus setHorizontalMode(Horizontal mode);
    Zorv::ErrorStatus setVerticalMode(Vertical mode);
    // Puts it in its place again after its style's font changed. Null: the drawing that it is in.
    Zorv::ErrorStatus realign(ZrDbDatabase* database = nullptr);

    ZrGeVector3d normal() const;
    double thickness() const;
    double height() const; // of capitals
    double widthFactor() const;
    double obliquing() const;
    double rotation() const; // from the X axis of its plane
    // In which its letters follow one another: down, where its style puts each below the one before.
    double lineAngle(ZrDbDatabase* database = nullptr) const;
    bool isBackward() const; // mirrored in X
    bool isUpsideDown() const;
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    Zorv::ErrorStatus setThickness(double thickness);
    Zorv::ErrorStatus setHeight(double height);
    Zorv::ErrorStatus setWidthFactor(double factor);
    Zorv::ErrorStatus setObliquing(double angle);
    Zorv::ErrorStatus setRotation(double angle);
    Zorv::ErrorStatus setLineAngle(double angle, ZrDbDatabase* database = nullptr);
    Zorv::ErrorStatus setBackward(bool backward);
    Zorv::ErrorStatus setUpsideDown(bool upsideDown);

    // Low start, low end, high end, high start of what is seen.
    Zorv::ErrorStatus getBoundingPoints(ZrArray<ZrGePoint3d>& corners) const;
    // That of its capitals, or of its height; along the line what holds it there, if that is its middle. It
    // stays with the picture of a mirrored text that is turned to the reader.
    ZrGePoint3d middle() const;
    zr::PlacedLetters letters() const; // for whoever edits it in its place
    const ZrFontDescription& fonts(ZrDbDatabase* database = nullptr) const;

protected:
    explicit ZrDbText(ZrDbImpEntity* imp); // derived from that of texts

    void subList() const override;
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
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
