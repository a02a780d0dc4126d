// Pictures that lie in a drawing: photos, scans, pages of documents, and patches that hide what lies below.
// A file tells what is seen, the picture where, which part of it and how strong.
#pragma once

#include <vector>

#include "database/ZrDbEntity.h"
#include "imaging/pictures.h"

class ZrDbHeader;

namespace zr
{
struct ImageData;
}

class ZrDbImage : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbImage)

public:
    ZrDbObjectId definitionId() const;
    Zorv::ErrorStatus setDefinitionId(ZrDbObjectId definition);

    struct Place {
        ZrGePoint3d origin;                  // the lower left corner
        ZrGeVector3d u{1, 0, 0}, v{0, 1, 0}; // its lower and its left side
        bool operator==(const Place&) const = default;
    };
    const Place& place() const;
    Zorv::ErrorStatus setPlace(const Place& place); // eBadArgument: it has no area

    // The part that shows: corners from 0,0 at the origin to 1,1.
    struct Clip {
        std::vector<ZrGePoint2d> corners; // two are opposite ones of a rectangle; none: all of it
        bool isInverted = false;          // the inside is left out
        bool isOn = true;
    };
    const Clip& clip() const;
    Zorv::ErrorStatus setClip(Clip clip); // eBadArgument: it has no area

    const zr::PictureLook& look() const;
    Zorv::ErrorStatus setLook(const zr::PictureLook& look);
    bool isImageShown() const; // else its frame alone
    Zorv::ErrorStatus setImageShown(bool shown);

protected:
    ZrDbImage();
    explicit ZrDbImage(zr::ImageData* data); // takes it over
    enum Frame : int { Hidden = 0, Shown = 1, ShownOnScreen = 2 };
    virtual int frameIn(const ZrDbHeader& header) const = 0;
    virtual bool drawContent(ZrGiWorldDraw& draw) const; // false: there is nothing to show
    virtual ZrString caption() const;                    // stands in the frame then

    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};

class ZrDbRasterImage : public ZrDbImage
{
    ZR_RX_MEMBERS(ZrDbRasterImage)

protected:
    int frameIn(const ZrDbHeader& header) const override;
};

class ZrDbWipeout : public ZrDbRasterImage
{
    ZR_RX_MEMBERS(ZrDbWipeout)

protected:
    int frameIn(const ZrDbHeader& header) const override;
    bool drawContent(ZrGiWorldDraw& draw) const override;
};

// Pages lie there like a sheet of film: what is below them stays visible.
class ZrDbUnderlayReference : public ZrDbImage
{
    ZR_RX_MEMBERS(ZrDbUnderlayReference)

protected:
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override; // eNotApplicable: it would slant
};

class ZrDbPdfReference : public ZrDbUnderlayReference
{
    ZR_RX_MEMBERS(ZrDbPdfReference)

protected:
    int frameIn(const ZrDbHeader& header) const override;
};
class ZrDbDwfReference : public ZrDbUnderlayReference
{
    ZR_RX_MEMBERS(ZrDbDwfReference)

protected:
    int frameIn(const ZrDbHeader& header) const override;
};
class ZrDbDgnReference : public ZrDbUnderlayReference
{
    ZR_RX_MEMBERS(ZrDbDgnReference)

protected:
    int frameIn(const ZrDbHeader& header) const override;
};

namespace zr
{
ZrDbObjectIdArray imagesOf(ZrDbObjectId definition); // in all blocks of its drawing
// Where its file has another shape by now, all that show it lie from then on as they are seen.
void takeShapeOfFile(ZrDbObjectId definition);
} // namespace zr
