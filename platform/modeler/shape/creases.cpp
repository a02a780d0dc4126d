#include "modeler/shape/creases.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "geometry/curves3d.h"
#include "modeler/shape/numbers.h"

namespace zr
{
namespace
{
// Outwards, at a place on the face. Nothing: such surfaces would have to be searched for it.
std::optional<ZrGeVector3d> normalAt(const ShapeTables::Face& face, const Form& surface,
                                     const ZrGePoint3d& place)
{
    if (surface.kind < Form::Plane || surface.kind > Form::Torus)
        return {};
    Numbers in(surface.numbers);
    const ZrGePoint3d origin = in.point();
    const ZrGeVector3d axis = in.vector();
    in.vector();
    const bool isMirrored = in.next() != 0;
    const double radius = surface.kind == Form::Plane ? 0 : in.next(),
                 halfAngle = surface.kind == Form::Cone ? in.next() : 0;
    const ZrGeVector3d way = place - origin, out = (way - axis * way.dotProduct(axis)).normal();
    ZrGeVector3d normal;
    switch (surface.kind) {
    case Form::Plane: normal = axis; break;
    case Form::Cylinder: normal = out; break;
    case Form::Cone: normal = out * std::cos(halfAngle) - axis * std::sin(halfAngle); break;
    case Form::Sphere: normal = way.normal(); break;
    default: normal = (place - (origin + out * radius)).normal(); break;
    }
    return face.isReversed == isMirrored ? normal : -normal;
}
} // namespace

std::vector<int> creasesOf(const Shape& shape)
{
    constexpr double degrees = 180 / std::numbers::pi, noise = 0.01;
    const ShapeTables& tables = shape.tables();
    std::vector<std::optional<ZrGeVector3d>> first(tables.edges.size());
    std::vector<int> creases(tables.edges.size());
    std::vector<bool> isKnown(tables.edges.size());
    for (int number = 0; number < static_cast<int>(tables.faces.size()); ++number) {
        const ShapeTables::Face& face = tables.faces[static_cast<std::size_t>(number)];
        for (const int edge : shape.edgesOf(number)) {
            const auto place = static_cast<std::size_t>(edge);
            const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
            if (!curve)
                continue;
            const auto normal =
                normalAt(face, tables.surfaces[static_cast<std::size_t>(face.surface)],
                         curve->evalPoint(curve->interval().lowerBound() + curve->interval().length() / 2));
            if (!isKnown[place]) {
                isKnown[place] = true;
                first[place] = normal;
            } else if (first[place] && normal) {
                const double turn =
                    std::acos(std::clamp(first[place]->dotProduct(*normal), -1., 1.)) * degrees;
                creases[place] = std::max(1, static_cast<int>(std::ceil(turn - noise)));
            }
        }
    }
    return creases;
}
} // namespace zr
