// Between the coordinates of the world, of the user's system, and of its plane ("local"), in which flat
// entities with that normal keep their points. Local coordinates have the world's origin and X by the rule
// for normals, so neither the user's origin is zero there nor his X axis the first one.
#pragma once

#include "database/ZrDbUcsPlane.h"

class ZrDbDatabase;
class ZrGeMatrix3d;

// What model space or paper space remembers of the user's work. Plain data: documents copy it.
struct ZrDbSpaceState : ZrDbUcsPlane {
    short previousCount = 0; // of earlier systems, at most 10
    short nextPrevious = 0;  // where the next one goes
    double lastPoint[3] = {};
};

extern ZrDbSpaceState msps, psps; // of the current drawing
extern ZrDbSpaceState* csps;      // one of these two

void estcs1(); // after csps, or its axes, changed: the conversions below follow it

// In and out are three doubles and may be the same.
void cvltw(const double* in, double* out);
void cvwtl(const double* in, double* out);
void cvltu(const double* in, double* out);
void cvutl(const double* in, double* out);
void cvutw(const double* in, double* out);
void cvwtu(const double* in, double* out);

// Directions.
void cvltwv(const double* in, double* out);
void cvwtlv(const double* in, double* out);
void cvltuv(const double* in, double* out);
void cvutlv(const double* in, double* out);
void cvutwv(const double* in, double* out);
void cvwtuv(const double* in, double* out);

// Geometry has types for it: local_points.h.
void zrdbUcs2Wcs(ZrGePoint3d& point);
void zrdbWcs2Ucs(ZrGePoint3d& point);
void zrdbUcs2Wcs(ZrGeVector3d& direction);
void zrdbWcs2Ucs(ZrGeVector3d& direction);
bool zrdbUcsMatrix(ZrGeMatrix3d& toWorld,
                   const ZrDbDatabase* database = nullptr); // of its header; null: current
