// Dimensions: what is measured between points, with the lines and the text that show it. Points are in world
// coordinates, and everything is drawn in one plane.
//
// How it looks say its style and values of its own, in the variables DIM… . One without a style that is in no
// drawing is a size beside what is dragged.
#pragma once

#include <memory>

#include "database/header_methods.h"
#include "database/ZrDbEntity.h"

class ZrDbMText;
class ZrGeCircArc3d;
namespace zr
{
struct DimensionFigure;
}

// A dimension, leader or tolerance looks as the style says: values of its own go. False: it is none of them.
bool zrdbTakeDimensionStyle(ZrDbEntity& entity, ZrDbObjectId style);
// A new one takes the drawing's current style, and looks as the variables DIM… say now.
void zrdbTakeDimensionVariables(ZrDbEntity& entity, ZrDbDatabase& drawing);

class ZrDbDimension : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbDimension)

public:
    virtual double measurement() const = 0; // a length, or an angle in radians
    virtual bool isAngular() const { return false; }

    static constexpr const wchar_t* valueMark = L"<>";     // in its text: here stands the value
    static constexpr const wchar_t* alternateMark = L"[]"; // and here the one in other units
    // In place of the value; a blank stands for no text.
    const ZrString& dimensionText() const;
    bool hasTypedValue() const; // that text tells nothing of what is measured
    Zorv::ErrorStatus setDimensionText(const wchar_t* text);
    // With units, tolerances and what else the style says. Those of a size are plain, all others the contents
    // of a ZrDbMText.
    ZrString formatMeasurement() const;
    ZrString shownText() const;
    ZrString shownFor(const ZrString& mark) const; // in its text
    std::unique_ptr<ZrDbMText> textObject() const; // where it stands; empty if there is no text

    ZrGePoint3d textPosition() const;                               // its middle
    Zorv::ErrorStatus setTextPosition(const ZrGePoint3d& position); // it stays there from then on
    bool usingDefaultTextPosition() const;
    Zorv::ErrorStatus useDefaultTextPosition();
    double textRotation() const; // 0: as the style has it
    Zorv::ErrorStatus setTextRotation(double angle);
    // The X axis of who reads it, from that of its plane: from there and from its left texts are read.
    double horizontalRotation() const;
    Zorv::ErrorStatus setHorizontalRotation(double angle);
    void moveText(const ZrGeVector3d& way); // of a size, from its usual place

    ZrGeVector3d normal() const;
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    double elevation() const; // of its plane, along the normal
    Zorv::ErrorStatus setElevation(double elevation);

    ZrDbObjectId dimensionStyle() const;
    Zorv::ErrorStatus setDimensionStyle(ZrDbObjectId style);
    // DIM…, its own or the style's; also DIMSTYLE, and ARCLEADER and INSPECTION… for what has no variable.
    ZrDbHeaderValue variable(const wchar_t* name) const;
    Zorv::ErrorStatus setVariable(const wchar_t* name, const ZrDbHeaderValue& value); // eKeyNotFound

    // It is measured again when parts are checked: framed, with a label before the value and a rate behind
    // it.
    enum InspectionFrame : int {
        kInspectionRound = 1,
        kInspectionAngular = 2,
        kInspectionNone = 4,
        kInspectionShapes = 7, // one of these
        kInspectionLabel = 16, // is shown
        kInspectionRate = 32
    };
    bool inspection() const;
    int inspectionFrame() const;
    ZrString inspectionLabel() const;
    ZrString inspectionRate() const;
    Zorv::ErrorStatus setInspection(bool isOn); // round, if it has no shape yet
    Zorv::ErrorStatus setInspectionFrame(int frame);
    Zorv::ErrorStatus setInspectionLabel(const wchar_t* label);
    Zorv::ErrorStatus setInspectionRate(const wchar_t* rate);

    // A block that shows it, as other programs made it. It is gone as soon as the dimension changes.
    ZrDbObjectId dimBlockId() const;
    Zorv::ErrorStatus setDimBlockId(ZrDbObjectId block);
    Zorv::ErrorStatus recomputeDimBlock(bool force = true); // it is drawn by its style from now on

    bool isDynamicDimension() const; // follows what is dragged
    void setDynamicDimension(bool on);

    // Few values that sizes have, too.
#define ZR_DIMENSION_VARIABLE(type, getter, setter, initial)                                                 \
    type getter() const;                                                                                     \
    Zorv::ErrorStatus setter(type value);
#include "database/dimension_variables.inc"
#undef ZR_DIMENSION_VARIABLE

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

    // Of a radius or diameter: it tells that of this arc now. False: nothing has changed.
    bool measureArc(const ZrGeCircArc3d& arc);
    // Those of extension lines come first.
    bool findMeasured(int index, ZrGePoint3d& point) const;
    // The same as high as its object lies, above or below the dimension.
    bool findOnObject(int index, ZrGePoint3d& point) const;
    // Where its extension lines begin, in that order. Circles are measured as a whole, and have none.
    std::vector<ZrGePoint3d> feet() const;
    Zorv::ErrorStatus setFoot(int index, const ZrGePoint3d& place);

    int pointCount() const; // that are measured, and then one of the dimension line
    // Where its lines run, before there is a text.
    virtual void getFigure(zr::DimensionFigure& figure) const = 0;

protected:
    explicit ZrDbDimension(int pointCount);

    ZrGePoint3d point(int index) const;
    Zorv::ErrorStatus setPoint(int index, const ZrGePoint3d& point);

    void subList() const override;
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override;
    // Its own points, then the text, which takes the dimension line of a length with it.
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

// Between two points. The dimension line is moved to where it goes through its own point.
class ZrDbLinearDimension : public ZrDbDimension
{
    ZR_RX_MEMBERS(ZrDbLinearDimension)

public:
    ZrDbLinearDimension() : ZrDbDimension(3) {}

    ZrGePoint3d xLine1Point() const { return point(0); }
    ZrGePoint3d xLine2Point() const { return point(1); }
    ZrGePoint3d dimLinePoint() const { return point(2); }
    Zorv::ErrorStatus setXLine1Point(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setXLine2Point(const ZrGePoint3d& point) { return setPoint(1, point); }
    Zorv::ErrorStatus setDimLinePoint(const ZrGePoint3d& point) { return setPoint(2, point); }
    double oblique() const; // of the extension lines, from the X axis; 0: upright on the dimension line
    Zorv::ErrorStatus setOblique(double angle);
    // Of the dimension line, from the middle between both points; along normal x direction.
    double lineDistance() const;
    Zorv::ErrorStatus setLineDistance(double distance);

    virtual ZrGeVector3d direction() const = 0; // of the dimension line

    double measurement() const override;
    void getFigure(zr::DimensionFigure& figure) const override;

protected:
    static constexpr int placeOfLine = 2; // among its points

    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
};

class ZrDbAlignedDimension : public ZrDbLinearDimension
{
    ZR_RX_MEMBERS(ZrDbAlignedDimension)

public:
    ZrGeVector3d direction() const override;
};

class ZrDbRotatedDimension : public ZrDbLinearDimension
{
    ZR_RX_MEMBERS(ZrDbRotatedDimension)

public:
    double rotation() const; // from the X axis of its plane
    Zorv::ErrorStatus setRotation(double angle);
    ZrGeVector3d direction() const override;
};

// The side on which the arc point lies decides which of the angles it is.
class ZrDb3PointAngularDimension : public ZrDbDimension
{
    ZR_RX_MEMBERS(ZrDb3PointAngularDimension)

public:
    ZrDb3PointAngularDimension() : ZrDbDimension(4) {}

    ZrGePoint3d centerPoint() const { return point(0); }
    ZrGePoint3d xLine1Point() const { return point(1); }
    ZrGePoint3d xLine2Point() const { return point(2); }
    ZrGePoint3d arcPoint() const { return point(3); }
    Zorv::ErrorStatus setCenterPoint(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setXLine1Point(const ZrGePoint3d& point) { return setPoint(1, point); }
    Zorv::ErrorStatus setXLine2Point(const ZrGePoint3d& point) { return setPoint(2, point); }
    Zorv::ErrorStatus setArcPoint(const ZrGePoint3d& point) { return setPoint(3, point); }

    double measurement() const override;
    bool isAngular() const override { return true; }
    void getFigure(zr::DimensionFigure& figure) const override;
};

// Between two lines; parallel ones have no angle.
class ZrDb2LineAngularDimension : public ZrDbDimension
{
    ZR_RX_MEMBERS(ZrDb2LineAngularDimension)

public:
    ZrDb2LineAngularDimension() : ZrDbDimension(5) {}

    ZrGePoint3d xLine1Start() const { return point(0); }
    ZrGePoint3d xLine1End() const { return point(1); }
    ZrGePoint3d xLine2Start() const { return point(2); }
    ZrGePoint3d xLine2End() const { return point(3); }
    ZrGePoint3d arcPoint() const { return point(4); }
    Zorv::ErrorStatus setXLine1Start(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setXLine1End(const ZrGePoint3d& point) { return setPoint(1, point); }
    Zorv::ErrorStatus setXLine2Start(const ZrGePoint3d& point) { return setPoint(2, point); }
    Zorv::ErrorStatus setXLine2End(const ZrGePoint3d& point) { return setPoint(3, point); }
    Zorv::ErrorStatus setArcPoint(const ZrGePoint3d& point) { return setPoint(4, point); }

    double measurement() const override;
    bool isAngular() const override { return true; }
    void getFigure(zr::DimensionFigure& figure) const override;
};

// From the centre of a circle to a point on it.
class ZrDbRadialDimension : public ZrDbDimension
{
    ZR_RX_MEMBERS(ZrDbRadialDimension)

public:
    ZrDbRadialDimension() : ZrDbDimension(2) {}

    ZrGePoint3d center() const { return point(0); }
    ZrGePoint3d chordPoint() const { return point(1); }
    Zorv::ErrorStatus setCenter(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setChordPoint(const ZrGePoint3d& point) { return setPoint(1, point); }

    double measurement() const override;
    void getFigure(zr::DimensionFigure& figure) const override;
};

// Across a circle. The text stands beside the chord point if there is no room inside.
class ZrDbDiametricDimension : public ZrDbDimension
{
    ZR_RX_MEMBERS(ZrDbDiametricDimension)

public:
    ZrDbDiametricDimension() : ZrDbDimension(2) {}

    ZrGePoint3d farChordPoint() const { return point(0); }
    ZrGePoint3d chordPoint() const { return point(1); }
    Zorv::ErrorStatus setFarChordPoint(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setChordPoint(const ZrGePoint3d& point) { return setPoint(1, point); }

    double measurement() const override;
    void getFigure(zr::DimensionFigure& figure) const override;
};

// How far a point lies from an origin along one axis.
class ZrDbOrdinateDimension : public ZrDbDimension
{
    ZR_RX_MEMBERS(ZrDbOrdinateDimension)

public:
    ZrDbOrdinateDimension() : ZrDbDimension(3) {}

    ZrGePoint3d origin() const { return point(0); }
    ZrGePoint3d definingPoint() const { return point(1); }
    ZrGePoint3d leaderEndPoint() const { return point(2); }
    bool isUsingXAxis() const;
    Zorv::ErrorStatus setOrigin(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setDefiningPoint(const ZrGePoint3d& point) { return setPoint(1, point); }
    Zorv::ErrorStatus setLeaderEndPoint(const ZrGePoint3d& point) { return setPoint(2, point); }
    Zorv::ErrorStatus useXAxis(bool isAlongX);
    ZrGeVector3d direction() const; // in which it measures

    double measurement() const override;
    void getFigure(zr::DimensionFigure& figure) const override;
};

// Along an arc, from one point to the other about its centre.
class ZrDbArcDimension : public ZrDbDimension
{
    ZR_RX_MEMBERS(ZrDbArcDimension)

public:
    ZrDbArcDimension() : ZrDbDimension(4) {}

    ZrGePoint3d centerPoint() const { return point(0); }
    ZrGePoint3d xLine1Point() const { return point(1); }
    ZrGePoint3d xLine2Point() const { return point(2); }
    ZrGePoint3d arcPoint() const { return point(3); }
    bool hasLeader() const; // from the text to the arc
    Zorv::ErrorStatus setCenterPoint(const ZrGePoint3d& point) { return setPoint(0, point); }
    Zorv::ErrorStatus setXLine1Point(const ZrGePoint3d& point) { return setPoint(1, point); }
    Zorv::ErrorStatus setXLine2Point(const ZrGePoint3d& point) { return setPoint(2, point); }
    Zorv::ErrorStatus setArcPoint(const ZrGePoint3d& point) { return setPoint(3, point); }
    Zorv::ErrorStatus setHasLeader(bool has);

    double measurement() const override;
    void getFigure(zr::DimensionFigure& figure) const override;
};
