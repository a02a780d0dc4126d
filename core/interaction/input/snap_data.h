// What the points of a request were snapped to, for callers who want to know: they lend a record while they
// ask.
#pragma once

#include "snapping/PacqNode.h"

struct osnapData {
    std::vector<PacqArgsOsnapRec>
        entities; // of the last point; two that cross there. Empty: it lies anywhere
};

void zredSetupOsnapData(osnapData* data);
void zredCleanOsnapData();
void recordSnapData(const PacqExpression& point); // each answer

// Of a sheet: the viewport through which the entities were seen, and how many units of the model one of the
// sheet is. False: there is none.
bool validateAndGetViewportData(const osnapData* data, unsigned, ZrDbObjectId& viewport, double& scale);
