// Plotted layouts, for the activity log.
#pragma once

void followPlots();
void stopFollowingPlots();
