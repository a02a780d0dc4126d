/*
 * Holds the data behind vertex entities, with bulge, widths and tangent added for flat ones.
 * dataOf() gets at it from the entity.
 */
#pragma once

#include "database/ZrDbImpEntity.h"
#include "database/ZrDbVertex.h"

namespace zr
{

struct VertexData : ZrDbImpEntity {
    int tcode() const override { return 20; }
    void fields(Fields& f) override;

    ZrGePoint3d position;
    ZrDbVertex::Kind kind = ZrDbVertex::kOwn;
    ZrDbEntity* looseOwner = nullptr; // of a vertex in no drawing
};

struct FlatVertexData : VertexData {
    void fields(Fields& f) override;

    double bulge = 0, startWidth = 0, endWidth = 0, tangent = 0;
    bool usesTangent = false;
    int identifier = 0;
};

inline VertexData& dataOf(const ZrDbVertex* vertex)
{
    return static_cast<VertexData&>(*vertex->imp());
}
// Chosen by the pointer's declared type: through a ZrDbVertex pointer the same flat vertex shows
// only its VertexData part.
inline FlatVertexData& dataOf(const ZrDb2dVertex* vertex)
{
    return static_cast<FlatVertexData&>(*vertex->imp());
}

ZrDbEntity* ownerOf(const ZrDbVertex* vertex); // also in no drawing

} // namespace zr
