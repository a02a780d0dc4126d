/*
 * Makes a hatch in separate steps and settles it once it is in the drawing. newHatch, addLoopsOf
 * and finishHatch work on an object the caller owns, in that order, as evaluation needs the loops.
 * settleHatch takes an id instead: it adds outlines if wanted, lets the hatch follow them, has the
 * boundary report to the hatch, and puts it in its place in the draw order.
 */
#include "hatch/hatch_maker.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbText.h"
#include "drawing/eacq.h"
#include "drawing/new_curves.h"
#include "hatch/message_names.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"

std::unique_ptr<ZrDbHatch> newHatch()
{
    auto hatch = std::make_unique<ZrDbHatch>();
    setEntityDefaultProps(hatch.get());
    hatch->setNormal(planeNormal());
    hatch->setElevation(csps->localElevation());
    return hatch;
}

void addLoopsOf(const ZrDbObjectIdArray& objects, ZrDbHatch& hatch)
{
    // Keeps the entities open for as long as parts points to them.
    std::vector<ZrDbObjectPointer<ZrDbEntity>> open;
    ZrArray<const ZrDbEntity*> parts; // of loops
    for (const ZrDbObjectId id : objects) {
        open.emplace_back(id);
        const ZrDbEntity* const entity = open.back().object();
        const auto* const curve = ZrDbCurve::cast(entity);
        // Texts and closed curves are loops by themselves; all open curves together go into a
        // single loop after the walk. Other objects are left out.
        if (ZrDbText::cast(entity) || (curve && curve->isClosed()))
            hatch.impHatch()->appendLoop2({entity}, ZrDbHatch::kDefault, true);
        else if (curve)
            parts.append(entity);
    }
    if (!parts.isEmpty())
        hatch.impHatch()->appendLoop2(parts, ZrDbHatch::kDefault, true);
}

static bool isFrozen(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id);
    if (layer && layer->isFrozen())
        aprintf(rcCoreMsg(Message::LayerIsFrozen), layer->getName());
    return !layer || layer->isFrozen();
}

bool finishHatch(ZrDbHatch& hatch, const fb0data& settings)
{
    // Tested before the settings are applied, so a refusal here leaves the hatch untouched. After
    // a failed evaluation it already carries them.
    if (isFrozen(settings.getLayerId()))
        return false;
    ZrBoundaryHatchCmd::setHatchProperties(hatch, settings);
    const Zorv::ErrorStatus status = hatch.evaluateHatch();
    if (status != Zorv::eOk)
        aprintf(rcCoreMsg(status == Zorv::eHatchTooDense ? Message::HatchTooDense
                          : isFilled(hatch)              ? Message::CannotFill
                                                         : Message::CannotHatch));
    return status == Zorv::eOk;
}

// Also picks the message when evaluation fails: CannotFill for these, CannotHatch for the others.
bool isFilled(const ZrDbHatch& hatch)
{
    return hatch.isSolidFill() || hatch.isGradient();
}

ZrDbObjectIdArray addLinesOf(const ZrDbHatch& hatch)
{
    ZrDbObjectIdArray lines;
    ZrArray<void*> made;
    hatch.explode(made);
    for (void* const each : made) {
        auto* const line = static_cast<ZrDbEntity*>(each);
        // Pieces that can't be appended are missing from the result, so it may be shorter than
        // what explode gave, or empty.
        if (apndrZrDbEntity(line) == Zorv::eOk)
            lines.append(line->objectId());
    }
    return lines;
}

void placeInOrder(const ZrDbObjectIdArray& made, ZrDbObjectIdArray boundary, int order)
{
    const auto place = static_cast<DrawOrderPlace>(order);
    zredDrawOrderInherit(ZrDrawOrderSortIdArray(boundary, place == DrawOrderPlace::Above), made, place);
}

// Null where a loop is neither a polyline nor a circle.
static std::unique_ptr<ZrDbEntity> outlineOf(const ZrDbHatch& hatch, int loop)
{
    int type = 0;
    ZrArray<ZrGePoint2d> corners;
    ZrArray<double> bulges;
    // Success means that the loop is kept as corners and bulges, one bulge for each corner.
    // Anything else is looked at as curves below.
    if (hatch.getLoopAt(loop, type, corners, bulges) == Zorv::eOk) {
        auto made = std::make_unique<ZrDbPolyline>();
        made->setNormal(hatch.normal());
        made->setElevation(hatch.elevation());
        for (int i = 0; i < corners.length(); ++i)
            made->addVertexAt(made->numVerts(), corners[i], bulges[i]);
        made->setClosed(true);
        return made;
    }
    const auto curves = hatch.loopCurvesAt(loop);
    // The circle must be the only curve: a loop of two arcs, or of a single ellipse, gives null.
    const auto* const circle =
        curves.size() == 1 ? dynamic_cast<const ZrGeCircArc2d*>(curves.front().get()) : nullptr;
    if (!circle)
        return nullptr;
    const ZrGePoint2d centre = circle->center();
    // The centre is given in the plane of the hatch and has to be brought into the world; the
    // radius can be used as it is.
    return std::make_unique<ZrDbCircle>(hatch.impHatch()->toWorld() * ZrGePoint3d(centre.x, centre.y, 0),
                                        hatch.normal(), circle->radius());
}

static ZrDbObjectIdArray addOutlines(ZrDbObjectId id, const ZrDbPolyline* drawn)
{
    std::vector<std::unique_ptr<ZrDbEntity>> outlines;
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    // An outline the user has drawn is copied and the loops aren't looked at. Without it, three
    // loops of which one is a spline give two outlines.
    if (drawn)
        outlines.emplace_back(static_cast<ZrDbEntity*>(drawn->clone()));
    for (int i = 0; hatch && !drawn && i < hatch->numLoops(); ++i)
        outlines.push_back(outlineOf(*hatch, i));
    ZrDbObjectIdArray added;
    for (std::unique_ptr<ZrDbEntity>& each : outlines) {
        if (!each)
            continue;
        // This goes for the copy as well, whatever properties the drawn outline had.
        setEntityDefaultProps(each.get());
        ZrDbEntity* const outline = each.release();
        if (apndrZrDbEntity(outline) == Zorv::eOk)
            added.append(outline->objectId());
    }
    return added;
}

static void follow(ZrDbObjectId id, const ZrDbObjectIdArray& outlines)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch)
        return;
    // The old loops are swapped for ones that refer to the outlines by id, and the hatch is then
    // evaluated anew from them.
    hatch->setAssociative(true);
    // Taking the last loop each time keeps the index valid until none is left.
    while (hatch->numLoops() > 0)
        hatch->removeLoopAt(hatch->numLoops() - 1);
    for (const ZrDbObjectId outline : outlines)
        hatch->appendLoop(ZrDbHatch::kExternal, ZrDbObjectIdArray{outline});
    hatch->evaluateHatch();
}

void watchBoundary(ZrDbObjectId id)
{
    // The ids are copied out first, so the hatch is closed again before its boundary is opened for
    // writing. Without association the list stays empty and no object is touched.
    ZrDbObjectIdArray boundary;
    if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch && hatch->associative())
        hatch->getAssocObjIds(boundary);
    for (const ZrDbObjectId each : boundary)
        if (const ZrDbObjectPointer<ZrDbEntity> object(each, ZrDb::kForWrite); object)
            object->addPersistentReactor(id);
}

void settleHatch(ZrDbObjectId id, const fb0data& settings, const ZrDbPolyline* outline)
{
    ZrDbObjectIdArray boundary;
    // Read before follow replaces the loops. The pointer closes with this statement, and the one
    // in addOutlines with its function, so follow can open the hatch for writing.
    if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch)
        hatch->getAssocObjIds(boundary);
    const ZrDbObjectIdArray outlines =
        settings.retainBoundaries ? addOutlines(id, outline) : ZrDbObjectIdArray();
    // If associative is set but no outlines were added, the hatch keeps the loops and the boundary
    // it came with.
    if (settings.associative && !outlines.isEmpty())
        follow(id, outlines);
    // Has to wait for follow, as it reads the boundary that the new loops bring.
    watchBoundary(id);
    // New outlines take the place of the old boundary as the objects the hatch is ordered by.
    placeInOrder({id}, outlines.isEmpty() ? boundary : outlines, settings.drawOrder);
}
