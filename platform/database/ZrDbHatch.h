// An area filled with lines, with one colour or with colours that pass into each other. Its loops lie in one
// plane; points, angles and the origin of the pattern are those of the plane.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbEntity.h"

class ZrDbImpHatch;
class ZrGeCurve2d;

class ZrDbHatch : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbHatch)

public:
    enum HatchPatternType : int { kUserDefined = 0, kPreDefined = 1, kCustomDefined = 2 };
    enum HatchObjectType : int { kHatchObject = 0, kGradientObject = 1 };
    // Which loops count: all in turn, the outer ones with what lies directly in them, the outer ones alone.
    enum HatchStyle : int { kNormal = 0, kOuter = 1, kIgnore = 2 };
    enum HatchLoopType : int { // bits
        kDefault = 0,
        kExternal = 1,
        kPolyline = 2,
        kDerived = 4, // traced from a point inside
        kTextbox = 8,
        kOutermost = 0x10, // directly inside an external one
        kTextIsland = 0x80
    };
    enum HatchEdgeType : int { kLine = 1, kCircArc = 2, kEllArc = 3, kSpline = 4 };

    ZrDbHatch();

    ZrGeVector3d normal() const;
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    double elevation() const;
    Zorv::ErrorStatus setElevation(double elevation);

    // The pattern. Setting it makes its lines anew, with the present scale, angle and origin; of a
    // user-defined one the scale is the spacing. eKeyNotFound: no file has it; eUnreadable: its definition is
    // wrong. Then nothing changes.
    HatchPatternType patternType() const;
    const ZrString& patternName() const;
    Zorv::ErrorStatus setPattern(HatchPatternType type, const wchar_t* name);
    double patternScale() const;
    Zorv::ErrorStatus setPatternScale(double scale);
    double patternAngle() const;
    Zorv::ErrorStatus setPatternAngle(double angle);
    bool patternDouble() const; // crossed lines of a user-defined one
    Zorv::ErrorStatus setPatternDouble(bool isDouble);
    ZrGePoint2d originPoint() const;
    Zorv::ErrorStatus setOriginPoint(double x, double y);
    int numPatternDefinitions() const; // families of lines
    bool isSolidFill() const;
    HatchStyle hatchStyle() const;
    Zorv::ErrorStatus setHatchStyle(HatchStyle style);
    ZrCmColor backgroundColor() const; // none: what lies behind shows
    Zorv::ErrorStatus setBackgroundColor(const ZrCmColor& color);

    // Colours that pass into each other, in place of a pattern.
    HatchObjectType hatchObjectType() const;
    bool isGradient() const { return hatchObjectType() == kGradientObject; }
    Zorv::ErrorStatus setHatchObjectType(HatchObjectType type);
    const ZrString& gradientName() const;
    Zorv::ErrorStatus setGradient(int type, const wchar_t* name); // type 0: one of the nine known names
    double gradientAngle() const;
    Zorv::ErrorStatus setGradientAngle(double angle);
    float gradientShift() const; // 0 centred, 1 not
    Zorv::ErrorStatus setGradientShift(float shift);
    bool gradientOneColorMode() const;
    Zorv::ErrorStatus setGradientOneColorMode(bool oneColor);
    void getGradientColors(unsigned& count, ZrCmColor* colors, float* values) const; // two
    Zorv::ErrorStatus setGradientColors(unsigned count, const ZrCmColor* colors, const float* values);
    float getShadeTintValue() const; // 0 black to 1 white
    Zorv::ErrorStatus setShadeTintValue(float value);
    Zorv::ErrorStatus
    setShadeTintValueAndColor2(float value); // the second colour becomes a tint of the first

    // Loops. Objects must be closed curves, or curves that join into a closed one, parallel to the plane.
    int numLoops() const;
    int loopTypeAt(int index) const;
    Zorv::ErrorStatus appendLoop(int type, const ZrDbObjectIdArray& objects);
    Zorv::ErrorStatus insertLoopAt(int index, int type, const ZrDbObjectIdArray& objects);
    Zorv::ErrorStatus appendLoop(int type, const ZrArray<ZrGePoint2d>& vertices,
                                 const ZrArray<double>& bulges); // closed, and without ids
    Zorv::ErrorStatus removeLoopAt(int index);
    // Of a polyline; eNotApplicable for others.
    Zorv::ErrorStatus getLoopAt(int index, int& type, ZrArray<ZrGePoint2d>& vertices,
                                ZrArray<double>& bulges) const;
    std::vector<std::unique_ptr<ZrGeCurve2d>> loopCurvesAt(int index) const; // of any

    // It follows the objects that its loops are made of.
    bool associative() const;
    Zorv::ErrorStatus setAssociative(bool associative);
    Zorv::ErrorStatus getAssocObjIds(ZrDbObjectIdArray& ids) const; // each once
    Zorv::ErrorStatus getAssocObjIdsAt(int loop, ZrDbObjectIdArray& ids) const;
    Zorv::ErrorStatus setAssocObjIdsAt(int loop, const ZrDbObjectIdArray& ids);
    Zorv::ErrorStatus removeAssocObjIds();

    // Sorts the loops and estimates the lines; to be called after changes. With `rebuildLoops` an associative
    // one takes the present shape of its objects first. eHatchTooDense, eNotApplicable: it has no area.
    Zorv::ErrorStatus evaluateHatch(bool rebuildLoops = false);
    Zorv::ErrorStatus getArea(double& area) const;
    int numSeedPoints() const;
    Zorv::ErrorStatus getSeedPointAt(int index, ZrGePoint2d& point) const;

    ZrDbImpHatch* impHatch() const;

protected:
    void watchedModified(const ZrDbObject* object) override;
    void watchedErased(const ZrDbObject* object, bool erasing) override;
    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override; // not of one colour
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    // The middle first. Of one that follows objects there are no others.
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                        const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                        ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                        const ZrGeMatrix3d& insertion) const override; // of the lines near it
};

// From then on it hears of the objects that its loops are made of.
void zrdbWatchBoundary(ZrDbObjectId hatch);
