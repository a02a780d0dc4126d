// Arcs keep their angle when one of their ends moves, and so get another radius, which nobody sees on flat
// ones.
#pragma once

#include <optional>
#include <vector>

#include "geometry/curves3d.h"

class ZrDbEntity;

class OtherRadii
{
public:
    using Arcs = std::vector<std::optional<ZrGeCircArc3d>>;

    static Arcs arcsOf(const ZrDbEntity& entity); // none that a fitted curve is made of: nobody has set these
    void count(const Arcs& before, const ZrDbEntity& now); // who pulls an arc by its middle means its radius
    void tell() const;                                     // once all is done

private:
    int m_count = 0;
};
