// A line that leads from a note to what it is about, with an arrowhead there. It looks as its dimension style
// says, and its end goes with the note.
#pragma once

#include "database/ZrDbCurve.h"

class ZrDbLeader : public ZrDbCurve
{
    ZR_RX_MEMBERS(ZrDbLeader)

public:
    ZrDbLeader();

    int numVertices() const; // the first one is where it points to
    ZrGePoint3d vertexAt(int index) const;
    Zorv::ErrorStatus appendVertex(const ZrGePoint3d& point);
    Zorv::ErrorStatus setVertexAt(int index, const ZrGePoint3d& point); // eBadIndex
    bool isSplined() const;
    Zorv::ErrorStatus setIsSplined(bool isSplined);
    bool hasArrowHead() const;
    Zorv::ErrorStatus setHasArrowHead(bool has);
    ZrGeVector3d normal() const;
    Zorv::ErrorStatus setNormal(const ZrGeVector3d& normal);
    ZrDbObjectId dimensionStyle() const;
    Zorv::ErrorStatus setDimensionStyle(ZrDbObjectId style);

    // A text, tolerance or block. Null: it has none, or it was released.
    ZrDbObjectId annotationObjId() const;
    Zorv::ErrorStatus attachAnnotation(ZrDbObjectId annotation); // both are in the drawing
    Zorv::ErrorStatus detachAnnotation();
    Zorv::ErrorStatus followAnnotation(); // with its end

    ZrGeCurve3d* toGeCurve() const override;
    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    void watchedModified(const ZrDbObject* object) override;
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
