/*
 * Makes one new entity from a row of numbers, flat in the XY plane at height zero; the caller owns
 * it.
 */
#include "database/dimensions/strokes.h"

#include <numbers>

#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"

namespace zr
{

namespace
{

std::unique_ptr<ZrDbEntity> thickLine(ZrGePoint2d from, ZrGePoint2d to, double width)
{
    auto line = std::make_unique<ZrDbPolyline>();
    line->addVertexAt(0, from);
    line->addVertexAt(1, to);
    line->setConstantWidth(width);
    return line;
}

// A ring as wide as its hole is small: none.
std::unique_ptr<ZrDbEntity> disc(ZrGePoint2d centre, double radius)
{
    auto ring = std::make_unique<ZrDbPolyline>();
    // Two half circles, as a bulge of 1 means. With radius 4 they run 2 from the centre, and the
    // width of 4 reaches 2 to either side: from 0 to 4.
    ring->addVertexAt(0, {centre.x - radius / 2, centre.y}, 1);
    ring->addVertexAt(1, {centre.x + radius / 2, centre.y}, 1);
    ring->setClosed(true);
    ring->setConstantWidth(radius);
    return ring;
}

} // namespace

std::unique_ptr<ZrDbEntity> strokeEntity(const Stroke& part)
{
    constexpr double degree = std::numbers::pi / 180;
    const double(&n)[6] = part.n;
    // Made for every kind, though only some have points in these places; a circle has its radius
    // in n[2].
    const ZrGePoint3d first(n[0], n[1], 0), second(n[2], n[3], 0), third(n[4], n[5], 0);
    switch (part.kind) {
    case Stroke::Line: return std::make_unique<ZrDbLine>(first, second);
    // A solid has four corners, so a triangle repeats its last.
    case Stroke::Area: return std::make_unique<ZrDbSolid>(first, second, third, third);
    case Stroke::Circle: return std::make_unique<ZrDbCircle>(first, ZrGeVector3d::kZAxis, n[2]);
    case Stroke::Disc: return disc({n[0], n[1]}, n[2]);
    case Stroke::Thick: return thickLine({n[0], n[1]}, {n[2], n[3]}, n[4]);
    case Stroke::Arc: return std::make_unique<ZrDbArc>(first, n[2], n[3] * degree, n[4] * degree);
    }
    // Only for a kind outside of the enum.
    return nullptr;
}

} // namespace zr
