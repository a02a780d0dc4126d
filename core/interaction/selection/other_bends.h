// Where only some of its points move, an arc keeps its angle and gets another radius, and a spline gets
// another shape, which no longer fits the one that was drawn beside it. Nobody sees that on flat ones.
#pragma once

#include <optional>
#include <vector>

#include "geometry/curves3d.h"
#include "geometry/nurbs.h"

class ZrDbEntity;

class OtherBends
{
public:
    struct Bends {
        std::vector<std::optional<ZrGeCircArc3d>> arcs;
        std::optional<ZrGeEllipArc3d> oval;
        std::optional<ZrGeNurbCurve3d> spline; // also of an oval
    };

    static Bends bendsOf(const ZrDbEntity& entity);         // none of a fitted polyline: nobody has set these
    void count(const Bends& before, const ZrDbEntity& now); // who pulls an arc by its middle means its radius
    void tell() const;                                      // once all is done

private:
    struct ChangedSpline {
        ZrGeNurbCurve3d before, now;
        std::optional<ZrGeVector3d> way; // of all its points
    };

    bool haveSplinesParted() const;

    int m_arcs = 0;
    std::vector<ChangedSpline> m_splines;
};
