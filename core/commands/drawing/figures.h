// Figures that one command draws at once.
#pragma once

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
