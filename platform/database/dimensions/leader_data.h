// What leaders and tolerances keep.
#pragma once

#include <vector>

#include "database/ZrDbImpEntity.h"

class ZrDbFcf;
class ZrDbLeader;
class ZrDbMText;

namespace zr
{

class LeaderData : public ZrDbImpEntity
{
public:
    const ZrDbExtrusion* extrusion() const override { return &plane; }
    void fields(Fields& f) override;

    std::vector<ZrGePoint3d> vertices;
    ZrDbExtrusion plane;
    ZrDbStub* style = nullptr; // null: the drawing's current one
    ZrDbStub* annotation = nullptr;
    enum { Text, Tolerance, Block, None }; // as files count them
    int annotationKind = None;
    ZrGeVector3d toAnnotation; // from the end to the annotation's own place
    bool isSplined = false, hasArrowhead = true, hasHook = false;
};

class FcfData : public ZrDbImpEntity
{
public:
    const ZrDbExtrusion* extrusion() const override { return &plane; }
    void fields(Fields& f) override;

    ZrString text;
    ZrGePoint3d location;
    ZrGeVector3d direction{1, 0, 0};
    ZrDbExtrusion plane;
    ZrDbStub* style = nullptr;
};

LeaderData& dataOf(const ZrDbLeader* leader);
FcfData& dataOf(const ZrDbFcf* tolerance);

bool liesBehind(const ZrDbMText& note, const ZrGePoint3d& end); // of its leader, against its own direction

} // namespace zr
