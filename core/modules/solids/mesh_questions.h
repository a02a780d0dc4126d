// The questions of BOX, CONE and their like for modules that make meshes: they answer where the shape stands
// and how large it is, and add nothing to the drawing. False: the user gave up; the values are those of that
// moment.
//
//     ZrGeMatrix3d place;
//     double length, width, height;
//     int smoothLevel;
//     if (subdCmdDynBox(false, place, length, width, height, smoothLevel))
//         mesh->setBox(place * ZrGeMatrix3d::scaling({length / 2, width / 2, height / 2}), 3, 3, 3,
//         smoothLevel);
#pragma once

#include "geometry/matrices.h"

bool subdCmdDynBox(bool wedge, ZrGeMatrix3d& place, double& length, double& width, double& height,
                   int& smoothLevel);
bool subdCmdDynCone(bool isCone, ZrGeMatrix3d& place, double& xRadius, double& yRadius, double& topRadius,
                    double& height, int& smoothLevel);
bool subdCmdDynPyramid(ZrGeMatrix3d& place, int& sides, double& radius, double& topRadius, double& height,
                       int& smoothLevel);
bool subdCmdDynSphere(ZrGeMatrix3d& place, double& radius, int& smoothLevel);
bool subdCmdDynTorus(ZrGeMatrix3d& place, double& radius, double& tubeRadius, int& smoothLevel);
