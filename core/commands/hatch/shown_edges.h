// The objects within references and blocks that bound a hatch. Each is known by its handle there, so that the
// hatch finds it again whatever has changed in the other drawing.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbImpHatch.h"
#include "geometry/matrices.h"
#include "hatch/shown_parts.h"

class ZrRxClass;

// Of the edges round a loop, as few as hold all of it.
class EdgesOfLoop
{
public:
    EdgesOfLoop(const ZrDbHatchLoop& loop, const ZrGeMatrix3d& toPlane);

    zr::FlatBox box() const; // what lies beside it bounds nothing
    void add(const ZrDbEntity& edge, const ZrGeMatrix3d& toWorld = {});
    std::optional<std::vector<std::size_t>> chosen() const; // in the order of adding. Nothing: some lack

private:
    const ZrDbHatchLoop& m_loop;
    const ZrGeMatrix3d m_toPlane;
    const double m_width;
    std::vector<ZrGePoint2d> m_places;
    std::vector<std::vector<std::size_t>> m_held; // which of these places lie on each edge
};

zr::FlatBox boxAround(const std::vector<ZrDbHatchLoop>& loops);
std::optional<zr::FlatBox> boxInPlane(const ZrDbEntity& entity,
                                      const ZrGeMatrix3d& toPlane); // nothing: it is endless
bool isReference(ZrDbObjectId id);
bool isText(const ZrDbEntity& entity);
bool isFilledFace(const ZrRxClass& kind); // of three or four corners
// In no drawing: light where it is an old polyline, and only the text of dimensions and notes. Null: it can't
// be turned or stretched so.
std::unique_ptr<ZrDbEntity> copyOf(const ZrDbEntity& entity, const ZrGeMatrix3d& move);
bool isCopyOfKind(const ZrDbEntity& copy, const ZrRxClass& kind);

// The same for the hatch to keep, whose drawing lacks the layers and styles of the other one.
std::shared_ptr<const ZrDbEntity> keptFor(const ZrDbHatch& hatch, const ZrDbEntity& entity,
                                          const ZrGeMatrix3d& toBlock);

// Unless there was and is none.
void keepWithHatch(ZrDbObjectId hatch, std::vector<ZrDbShownEdge> ZrDbImpHatch::*list,
                   std::vector<ZrDbShownEdge> now);
// Those that bound it now, and what else they show below it.
void rememberShownEdges(ZrDbObjectId hatch, ShownParts& shown);
