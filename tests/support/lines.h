// The lines of a drawing as plain values, in the order in which they were drawn.
#pragma once

#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpace.h"

#include <cmath>
#include <initializer_list>
#include <ostream>
#include <string>
#include <vector>

struct PlainPoint {
    double x = 0, y = 0, z = 0;

    bool operator==(const PlainPoint& other) const
    {
        // Each coordinate may be off by less than this, so rounding doesn't fail a test. NAN
        // equals nothing, not even itself.
        constexpr double tolerance = 1e-9;
        return std::fabs(x - other.x) < tolerance && std::fabs(y - other.y) < tolerance &&
               std::fabs(z - other.z) < tolerance;
    }
};

struct PlainLine {
    PlainPoint from, to;

    // Compares by PlainPoint's tolerance. Direction counts: a line from A to B differs from one
    // from B to A.
    bool operator==(const PlainLine&) const = default;
};
using Lines = std::vector<PlainLine>;

inline std::ostream& operator<<(std::ostream& out, const PlainLine& line)
{
    return out << '(' << line.from.x << ',' << line.from.y << ',' << line.from.z << ")-(" << line.to.x << ','
               << line.to.y << ',' << line.to.z << ')';
}

// Entities of other kinds are skipped. Without a drawing, or if the walk can't be set on its model
// space, the list is empty; that is checked first because the loop looks at an entity before it
// moves on.
inline Lines linesOf(const ZrDbDatabase* drawing)
{
    Lines lines;
    ZrDbQuickSpaceIterator walk;
    if (!drawing || !walk.setSpace(drawing->modelSpaceId()))
        return lines;
    do {
        if (const auto* line = ZrDbLine::cast(walk.impEntity())) {
            const ZrGePoint3d from = line->startPoint(), to = line->endPoint();
            lines.push_back({{from.x, from.y, from.z}, {to.x, to.y, to.z}});
        }
    } while (walk.nextStub());
    return lines;
}

// Their first points' heights as whole numbers: "1 3 ".
inline std::string heightsOf(const ZrDbDatabase* drawing)
{
    std::string text;
    // The height is y, and the cast cuts towards zero: 2.9 gives 2, and so does 2.9999999.
    for (const PlainLine& line : linesOf(drawing))
        text += std::to_string(static_cast<int>(line.from.y)) + ' ';
    return text;
}
