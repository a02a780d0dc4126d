/*
 * Keeps what the latest point answer was snapped to, in a record that a caller lends.
 * zredSetupOsnapData sets the one shared collector, recordSnapData refills it at each answer, and
 * zredCleanOsnapData must come before the lent record dies.
 */
#include "input/snap_data.h"

#include "database/open_objects.h"
#include "database/ZrDbViewport.h"

static osnapData* collector = nullptr;

void zredSetupOsnapData(osnapData* data)
{
    collector = data;
    if (data)
        data->entities.clear();
}

void zredCleanOsnapData()
{
    collector = nullptr;
}

// Coordinates may come from several points.
static void collect(const PacqNode& point)
{
    collector->entities.insert(collector->entities.end(), point.snapped.begin(), point.snapped.end());
    for (const PacqNode::FilterSlot& slot : point.filter)
        if (slot.source)
            collect(*slot.source);
}

void recordSnapData(const PacqExpression& point)
{
    if (!collector)
        return;
    // Cleared even for a point without an expression, so entities of an earlier answer don't
    // linger.
    collector->entities.clear();
    if (point)
        collect(*point);
}

bool validateAndGetViewportData(const osnapData* data, unsigned, ZrDbObjectId& id, double& scale)
{
    // The first usable viewport wins: a view 500 high in a viewport 10 high gives a scale of 50.
    for (const PacqArgsOsnapRec& each : data->entities)
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(each.viewport);
            viewport && viewport->height() > 0) {
            id = each.viewport;
            scale = viewport->viewHeight() / viewport->height();
            return true;
        }
    return false;
}
