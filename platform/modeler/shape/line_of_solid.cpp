#include "modeler/shape/line_of_solid.h"

#include <optional>
#include <utility>

#include "modeler/shape/creases.h"
#include "modeler/shape/facet_normals.h"

namespace zr
{
static const LineOfSolid* innermost = nullptr;

LineOfSolid::LineOfSolid(const Shape& solid, std::vector<int> faces, FacetNormals& ofSplines)
    : m_solid(solid), m_faces(std::move(faces)), m_ofSplines(ofSplines),
      m_outer(std::exchange(innermost, this))
{
}

LineOfSolid::~LineOfSolid()
{
    innermost = m_outer;
}

const LineOfSolid* LineOfSolid::drawn()
{
    return innermost;
}

static bool isFlat(const Shape& solid, int face)
{
    const ShapeTables& tables = solid.tables();
    const int surface = tables.faces[static_cast<std::size_t>(face)].surface;
    return tables.surfaces[static_cast<std::size_t>(surface)].kind == Form::Plane;
}

bool LineOfSolid::isTurnedAway(const ZrGePoint3d& place, const ZrGeVector3d& towardsViewer) const
{
    constexpr double onEdge = 1e-6; // radians: nobody sees such a face
    // A round one bends into sight so near to the line that facets have no outline between the two.
    constexpr double nearOutline = 0.05;
    bool isAnyAway = false; // else the solid may end at the line, as where a wall becomes a rounding
    for (const int face : m_faces) {
        std::optional<ZrGeVector3d> normal = outwardsAt(m_solid, face, place);
        if (!normal)
            normal = m_ofSplines.at(face, place);
        const double towards = normal ? normal->dotProduct(towardsViewer) / towardsViewer.length() : 1;
        if (towards > onEdge || (towards > -nearOutline && !isFlat(m_solid, face)))
            return false;
        isAnyAway = isAnyAway || towards < -onEdge;
    }
    return isAnyAway;
}

std::vector<std::vector<int>> facesBesideEdges(const Shape& shape)
{
    std::vector<std::vector<int>> faces(shape.tables().edges.size());
    for (int face = 0; face < std::ssize(shape.tables().faces); ++face)
        for (const int edge : shape.edgesOf(face))
            faces[static_cast<std::size_t>(edge)].push_back(face);
    return faces;
}
} // namespace zr
