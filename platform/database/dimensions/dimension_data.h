// What all dimensions keep.
#pragma once

#include "database/ZrDbHeader.h"
#include "database/ZrDbImpEntity.h"

class ZrDbDimension;

namespace zr
{

class DimensionData : public ZrDbImpEntity
{
public:
    static constexpr int mostPoints = 6;

    explicit DimensionData(int pointCount) : pointCount(pointCount) {}

    int tcode() const override { return 23; }
    void fields(Fields& f) override;
    const ZrDbExtrusion* extrusion() const override { return &plane; }
    // Beside what is dragged: the values below stand for a style.
    bool isSize() const { return !style && !stub(); }

    ZrDbStub* style = nullptr; // null: the drawing's current one
#define ZR_DIMENSION_VARIABLE(type, getter, setter, initial) type getter = initial;
#include "database/dimension_variables.inc"
#undef ZR_DIMENSION_VARIABLE
    ZrGeVector3d textWay; // of a size, from the usual place
    bool isDynamic = false;

    const int pointCount;           // how many each kind has,
    ZrGePoint3d points[mostPoints]; // and what they are, says that
    ZrDbExtrusion plane;
    double elevation = 0;
    ZrString text;
    // Angles in the plane, from its X axis.
    double rotation = 0;     // of the dimension line
    double oblique = 0;      // of the extension lines; 0: upright on the dimension line
    double textRotation = 0; // from its horizontal; 0: as the style has it
    double horizontal = 0;   // where horizontal texts run, and what ordinates are measured along
    double leaderLength = 0; // from a radius to its text; 0: the usual one
    bool isAlongX = false;   // of an ordinate
    bool hasLeader = false;  // of an arc length
    bool isTextPlaced = false;
    ZrGePoint3d textPlace; // its middle, if somebody has placed it

    ZrGePoint3d shownAt(const ZrGePoint3d& point) const // all of it is shown in the plane
    {
        const ZrGeVector3d normal = plane.normal();
        return point + normal * (elevation - normal.dotProduct(point.asVector()));
    }

    // A picture that came with it, and holds until the dimension changes. It may have been moved.
    ZrDbStub* shownBlock() const; // null: there is none, or nothing in it

    ZrDbStub* block = nullptr;
    ZrGeVector3d blockWay;
};

DimensionData& dataOf(const ZrDbDimension* dimension);
// Which of its points has that number for those who tie it to objects.
int tiedPoint(const ZrDbDimension& dimension, int index);
// The one that its line runs through, which can lie elsewhere at each annotation scale. Where all are
// measured it is one that nobody uses.
int linePointOf(const ZrDbDimension& dimension);
ZrDbHeader lookOf(const ZrDbDimension& dimension);
// Of what it shows, turned as a whole: a copy that is turned itself lays its text anew.
ZrDbExtents extentsOf(const ZrDbDimension& dimension, const ZrGeMatrix3d& turn);
bool hasPictureInPlace(const ZrDbDimension& dimension); // that it came with, and nobody has moved it since

} // namespace zr
