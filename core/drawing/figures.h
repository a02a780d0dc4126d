// Figures that one command draws at once.
#pragma once

void polygonCmd();
void ellipseCmd();
void donutCmd();
void rayCmd();
void xlineCmd();
void splineCmd();
void divideCmd();
void measureCmd();
