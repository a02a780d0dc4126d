#include "modules/solids/mesh_questions.h"

#include "solids/solid_commands.h"

// Nobody is asked how smooth a mesh begins.
static constexpr int firstLevel = 0;

bool subdCmdDynBox(bool wedge, ZrGeMatrix3d& place, double& length, double& width, double& height,
                   int& smoothLevel)
{
    AskedShape asked;
    const bool isGiven = wedge ? askWedge(asked) : askBox(asked);
    place = asked.place;
    length = asked.length;
    width = asked.width;
    height = asked.height;
    smoothLevel = firstLevel;
    return isGiven;
}

bool subdCmdDynCone(bool isCone, ZrGeMatrix3d& place, double& xRadius, double& yRadius, double& topRadius,
                    double& height, int& smoothLevel)
{
    AskedShape asked;
    const bool isGiven = isCone ? askCone(asked) : askCylinder(asked);
    place = asked.place;
    xRadius = asked.xRadius;
    yRadius = asked.yRadius;
    topRadius = asked.topRadius;
    height = asked.height;
    smoothLevel = firstLevel;
    return isGiven;
}

bool subdCmdDynPyramid(ZrGeMatrix3d& place, int& sides, double& radius, double& topRadius, double& height,
                       int& smoothLevel)
{
    AskedShape asked;
    const bool isGiven = askPyramid(asked);
    place = asked.place;
    sides = asked.sides;
    radius = asked.xRadius;
    topRadius = asked.topRadius;
    height = asked.height;
    smoothLevel = firstLevel;
    return isGiven;
}

bool subdCmdDynSphere(ZrGeMatrix3d& place, double& radius, int& smoothLevel)
{
    AskedShape asked;
    const bool isGiven = askSphere(asked);
    place = asked.place;
    radius = asked.xRadius;
    smoothLevel = firstLevel;
    return isGiven;
}

bool subdCmdDynTorus(ZrGeMatrix3d& place, double& radius, double& tubeRadius, int& smoothLevel)
{
    AskedShape asked;
    const bool isGiven = askTorus(asked);
    place = asked.place;
    radius = asked.xRadius;
    tubeRadius = asked.tubeRadius;
    smoothLevel = firstLevel;
    return isGiven;
}
