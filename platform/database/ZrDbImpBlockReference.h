// The data of block references, also of those in rows and columns.
#pragma once

#include "database/entity/parts.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"

class ZrDbImpBlockReference : public ZrDbImpEntity
{
public:
    int tcode() const override { return 14; }
    zr::Parts* parts() override { return &attributes; }
    bool isComplex() const override { return attributes.count() > 0; }

    ZrGeMatrix3d getBlockRefXform() const;                                         // block to world
    bool setTransform(const ZrGeMatrix3d& matrix, const ZrGePoint3d& blockOrigin); // false: slanted
    ZrGeVector3d offsetOf(int column, int row) const;                              // in the world
    ZrDbExtents inAllPlaces(const ZrDbExtents& one) const;                         // of rows and columns
    ZrGePoint3d blockOrigin() const;
    void transformAttributes(const ZrGeMatrix3d& matrix); // the reference is open for writing
    void transformAttribute(std::size_t index, const ZrGeMatrix3d& matrix);
    std::vector<std::size_t> freeAttributes() const;

    ZrDbStub* block = nullptr;
    ZrGePoint3d position;
    ZrGeScale3d scale;
    ZrGeVector3d normal{0, 0, 1};
    double rotation = 0;
    int columns = 1, rows = 1;
    double columnStep = 0, rowStep = 0;
    zr::Parts attributes;
    ZrDbObjectId isCutLike; // of a copy that lies in no drawing: the reference whose clip it has
};
