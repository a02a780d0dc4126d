// Lines, polylines, arcs, circles and points of one plane that keep to constraints: they touch, run parallel,
// have a length. What the user has changed stays as he wants it, as long as the others can follow.
#pragma once

#include <vector>

#include "database/ZrDbAssocAction.h"
#include "geometry/plane.h"
#include "runtime/ZrString.h"

// An object, or a part of it.
struct ZrDbConstrainedGeometry {
    enum Place : int { Whole = 0, Start = 1, End = 2, Centre = 3 };

    static constexpr int lostEdge = -1; // its constraints go with the next evaluation

    ZrDbObjectId object;
    int edge = 0; // of a polyline, from 1 on
    Place place = Whole;

    bool operator==(const ZrDbConstrainedGeometry&) const = default;
};

struct ZrDbAssocConstraint {
    enum Kind : int {
        Coincident = 1, // two points; a point and what it lies on
        Parallel,
        Perpendicular,
        Horizontal, // in the plane: a line, or two points
        Vertical,
        Tangent,
        Concentric,
        Equal, // lengths or radii
        Fix,
        // These have the value of a variable, and can be seen: a dimension shows name and expression.
        Distance, // the length of a line, between two points, or from a point to a line
        Angle,    // between two lines
        Radius
    };

    Kind kind = Coincident;
    ZrDbConstrainedGeometry first = {}, second = {};
    ZrDbObjectId variable = {}, dimension = {};

    bool hasValue() const { return kind >= Distance; }
    bool operator==(const ZrDbAssocConstraint&) const = default;
};

// On what a group constrains, and on what shows its values.
class ZrDbAssocGeomDependency : public ZrDbAssocDependency
{
    ZR_RX_MEMBERS(ZrDbAssocGeomDependency)
    using ZrDbAssocDependency::ZrDbAssocDependency;
};

class ZrDbAssocDimDependencyBodyBase : public ZrDbAssocDependency
{
    ZR_RX_MEMBERS(ZrDbAssocDimDependencyBodyBase)
    using ZrDbAssocDependency::ZrDbAssocDependency;

public:
    static ZrDbObjectId getFromEntity(const ZrDbEntity* dimension); // null: it shows no constraint
    ZrDbObjectId variable() const;
    ZrString composeEntityText() const; // name=expression
};

class ZrDbAssoc2dConstraintGroup : public ZrDbAssocAction
{
    ZR_RX_MEMBERS(ZrDbAssoc2dConstraintGroup)

public:
    explicit ZrDbAssoc2dConstraintGroup(const ZrGePlane& plane = ZrGePlane());

    const ZrGePlane& getWorkPlane() const;
    Zorv::ErrorStatus setWorkPlane(const ZrGePlane& plane);
    const std::vector<ZrDbAssocConstraint>& constraints() const;
    Zorv::ErrorStatus setConstraints(const std::vector<ZrDbAssocConstraint>& constraints);

    void geometryMirrored() const; // some of it: what no longer holds goes with the next evaluation

    void connect() override;
    Zorv::ErrorStatus evaluate(ZrDbAssocEvaluationCallback& callback) override;
};
