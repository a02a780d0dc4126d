// Where only some of its points move, an arc keeps its angle and gets another radius, and a spline gets
// another shape. Nobody sees that on flat ones.
#pragma once

#include <optional>
#include <vector>

#include "geometry/curves3d.h"

class ZrDbEntity;

class OtherBends
{
public:
    struct Bends {
        std::vector<std::optional<ZrGeCircArc3d>> arcs;
        std::vector<ZrGeVector3d> steps; // of a spline, from one control point to the next
    };

    static Bends bendsOf(const ZrDbEntity& entity);         // none of a fitted polyline: nobody has set these
    void count(const Bends& before, const ZrDbEntity& now); // who pulls an arc by its middle means its radius
    void tell() const;                                      // once all is done

private:
    int m_arcs = 0, m_splines = 0;
};
