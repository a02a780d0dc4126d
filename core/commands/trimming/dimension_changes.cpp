// TRIM and EXTEND on dimensions: one of the points that they measure moves to the edge.
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_changes.h"

namespace
{
// Null: it measures no length.
std::unique_ptr<ZrDbLine> measuredLine(const ZrDbDimension& dimension)
{
    // The line joins the measured points in a fixed order, the first at its start and the second
    // at its end. followed relies on this to write them back.
    if (const auto* const linear = ZrDbLinearDimension::cast(&dimension))
        return std::make_unique<ZrDbLine>(linear->xLine1Point(), linear->xLine2Point());
    if (const auto* const ordinate = ZrDbOrdinateDimension::cast(&dimension))
        return std::make_unique<ZrDbLine>(ordinate->definingPoint(), ordinate->leaderEndPoint());
    return nullptr;
}

ObjectChange followed(const ObjectChange& change, const ZrDbDimension& source)
{
    if (change.refusal)
        return ObjectChange::refused(change.refusal);
    // Edges on both sides of the place would leave two lines, and one dimension can't measure
    // both.
    if (change.pieces.size() > 1)
        return ObjectChange::refused(Message::DimensionStaysWhole);
    ObjectChange moved;
    // Without pieces the change stays empty, so a dimension that is taken whole is erased like a
    // curve.
    for (const std::unique_ptr<ZrDbEntity>& piece : change.pieces) {
        const ZrDbLine& line = *ZrDbLine::cast(piece.get());
        // Cloning the source keeps what the line knows nothing of; just the two points are set
        // anew.
        std::unique_ptr<ZrDbEntity> copy(ZrDbEntity::cast(source.clone()));
        if (auto* const linear = ZrDbLinearDimension::cast(copy.get())) {
            linear->setXLine1Point(line.startPoint());
            linear->setXLine2Point(line.endPoint());
        } else if (auto* const ordinate = ZrDbOrdinateDimension::cast(copy.get())) {
            ordinate->setDefiningPoint(line.startPoint());
            ordinate->setLeaderEndPoint(line.endPoint());
        }
        moved.pieces.push_back(std::move(copy));
    }
    return moved;
}
} // namespace

ObjectChange trimmed(const ZrDbDimension& dimension, ZrDbObjectId id, const ZrGePoint3d& place,
                     const TrimEdges& edges, bool takesWhole)
{
    // The line lives in memory alone and is trimmed as any curve is, while id stays that of the
    // dimension.
    const std::unique_ptr<ZrDbLine> line = measuredLine(dimension);
    return line ? followed(trimmed(*line, id, place, edges, takesWhole), dimension)
                : ObjectChange::refused(Message::NoCurveThere);
}

ObjectChange extended(const ZrDbDimension& dimension, ZrDbObjectId id, const ZrGePoint3d& place,
                      const TrimEdges& edges)
{
    const std::unique_ptr<ZrDbLine> line = measuredLine(dimension);
    // extended gives one longer line or a refusal, so the check for several pieces matters to
    // trimming alone.
    return line ? followed(extended(*line, id, place, edges), dimension)
                : ObjectChange::refused(Message::NoCurveThere);
}
