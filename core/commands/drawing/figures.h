// Figures that one command draws at once.
#pragma once

#include <memory>
#include <vector>

#include "database/local_points.h"

class ZrDbPolyline;

std::unique_ptr<ZrDbPolyline> closedPolyline(const std::vector<LocalPoint>& corners, double bulge = 0);
void polygonCmd();
void ellipseCmd();
void donutCmd();
void rayCmd();
void xlineCmd();
void spacePolylineCmd(); // 3DPOLY
void meshCmd();          // 3DMESH
void faceMeshCmd();      // PFACE
void ruledMeshCmd();     // RULESURF
void sweptMeshCmd();     // TABSURF
void revolvedMeshCmd();  // REVSURF
void edgeMeshCmd();      // EDGESURF
void divideCmd();
void measureCmd();
