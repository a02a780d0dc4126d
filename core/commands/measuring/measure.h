// DIST, AREA, MEASUREGEOM, STATUS and TIME.
#pragma once

class MeasuredMarks;

void distcm();
void area();
void measureGeometry(); // MEASUREGEOM
void statusCommand();
void logStatus(); // the same report at the end of a file
void treestat();
void timecmd();

// Their marks stay as long as the caller keeps them. False: cancelled.
bool measureDistance(MeasuredMarks& marks);
bool measureAreas(MeasuredMarks& marks);
bool measureVolumes(MeasuredMarks& marks); // each area with a height of its own
