// Lines that follow one path side by side, as their style says. Single ones may be cut anywhere.
#pragma once

#include <functional>

#include "database/ZrDbEntity.h"

class ZrDbMline : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbMline)

public:
    // What lies on the path, seen along it: the leftmost line, offset 0, the rightmost line.
    enum Justification : int { Top = 0, Zero = 1, Bottom = 2 };

    ZrDbMline();
    ZrDbObjectId style() const; // null: two lines one unit apart
    Zorv::ErrorStatus setStyle(ZrDbObjectId style);
    Justification justification() const;
    Zorv::ErrorStatus setJustification(Justification justification);
    double scale() const; // below 0: the lines change sides
    Zorv::ErrorStatus setScale(double scale);
    ZrGeVector3d normal() const;
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal); // while it has no vertices

    // Points above the plane are lowered onto it; the first one decides where that lies.
    int numVertices() const;
    ZrGePoint3d vertexAt(int index) const;
    Zorv::ErrorStatus appendSeg(const ZrGePoint3d& point);
    Zorv::ErrorStatus removeLastSeg(ZrGePoint3d* removed = nullptr);
    Zorv::ErrorStatus moveVertexAt(int index, const ZrGePoint3d& point);
    bool closedMline() const;
    Zorv::ErrorStatus setClosedMline(bool closed);
    Zorv::ErrorStatus getClosestPointTo(const ZrGePoint3d& point, ZrGePoint3d& closest) const; // on its lines

    // Changes at places on it. eBadArgument: that can't be done there.
    Zorv::ErrorStatus addVertex(const ZrGePoint3d& at);
    Zorv::ErrorStatus removeVertex(const ZrGePoint3d& near);
    Zorv::ErrorStatus cut(const ZrGePoint3d& from, const ZrGePoint3d& to,
                          bool allLines); // else that at `from`
    Zorv::ErrorStatus weld(const ZrGePoint3d& from, const ZrGePoint3d& to);

    // An open path that is a part of its own, or goes on beyond it; openings stay where they are. The
    // function tells how much farther out than a new end the line runs that lies so far aside.
    using LineEnd = std::function<double(const ZrGePoint3d& end, const ZrGeVector3d& aside,
                                         const ZrGeVector3d& outwards)>;
    Zorv::ErrorStatus runAlong(const ZrArray<ZrGePoint3d>& path, const LineEnd& endOfLine);

    // Where it meets another one in a parallel plane, which may be itself. eNotApplicable: they don't meet.
    // Open: also the other's outer lines are cut. Merged: the inner lines run on.
    enum Form : int { OpenForm = 0, ClosedForm = 1, MergedForm = 2 };
    struct Place {
        ZrDbMline* mline;
        ZrGePoint3d point; // on the part that stays
    };
    Zorv::ErrorStatus cross(Form form, const ZrGePoint3d& at, const Place& other);
    Zorv::ErrorStatus tee(Form form, const ZrGePoint3d& at, const Place& other); // it ends at the other one
    Zorv::ErrorStatus joint(const ZrGePoint3d& at,
                            const Place& other); // a corner; the other one needs the same

protected:
    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    void subGetEcs(ZrGeMatrix3d& matrix) const override;
    Zorv::ErrorStatus subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override;
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
