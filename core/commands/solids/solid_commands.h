#pragma once

#include "geometry/matrices.h"

void boxCommand();
void wedgeCommand();
void cylinderCommand();
void coneCommand();
void sphereCommand();
void torusCommand();
void pyramidCommand();
void polysolidCommand();
void presspull();   // faces of solids and areas, until Enter
void impliedface(); // one area

// The questions of these commands alone, for whoever makes a mesh of that shape. It is seen as a mesh
// meanwhile. False: it was given up; the values are those that it had then.
struct AskedShape {
    ZrGeMatrix3d place; // of its middle; the shape stands along Z
    double length = 0, width = 0, height = 0;
    double xRadius = 0, yRadius = 0, topRadius = 0, tubeRadius = 0;
    int sides = 0;
};
bool askBox(AskedShape& asked);
bool askWedge(AskedShape& asked);
bool askCylinder(AskedShape& asked);
bool askCone(AskedShape& asked);
bool askSphere(AskedShape& asked);
bool askTorus(AskedShape& asked);
bool askPyramid(AskedShape& asked);
