// Cuts faces into triangles.
#pragma once

#include "geometry/points.h"

// Corners as they stand in the face list, counter-clockwise about the normal.
using ZrGiTriangleTaker = void (*)(void* context, int i, int j, int k);

// A face list: the count of corners, then their numbers; further loops with counts below 0 are holes. A
// simple loop of n corners gives n - 2 triangles. Where edges cross there may be fewer. A count or a number
// that can't be ends it. Both names are one function.
void MQ_Triangulate_Face(const ZrGePoint3d* points, const ZrGeVector3d& normal, const int* faceList,
                         const int* faceListEnd, ZrGiTriangleTaker take, void* context);
void MI_Triangulate_Face(const ZrGePoint3d* points, const ZrGeVector3d& normal, const int* faceList,
                         const int* faceListEnd, ZrGiTriangleTaker take, void* context);
