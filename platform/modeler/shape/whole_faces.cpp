/*
 * Tries an edit on some faces of a solid and, if the kernel answers eFacesMiss, once more on a
 * copy whose split faces were joined; if that doesn't help either, the first result stands.
 */
#include "modeler/whole_faces.h"

#include <algorithm>

namespace zr
{
// In a solid whose faces were joined, those of which the given ones are parts.
static std::vector<int> wholeFaces(ShapeKernel& kernel, const SharedShape& shape,
                                   const std::vector<int>& faces, const SharedShape& joined)
{
    // For a solid 1000 across, facets may be off by 1 and the ray starts 0.01 outside.
    const double size = (shape->box().maxPoint() - shape->box().minPoint()).length(), little = size * 1e-5;
    const Facets facets = kernel.facets(shape, size * 1e-3);
    std::vector<int> whole;
    for (const int face : faces) {
        const auto number = static_cast<std::size_t>(face);
        if (number >= facets.faces.size() || facets.faces[number].triangles.empty())
            return {};
        const Facets::Face& part = facets.faces[number];
        const auto corner = [&](int i) { return static_cast<std::size_t>(part.triangles[std::size_t(i)]); };
        const ZrGePoint3d first = part.points[corner(0)];
        // The middle of the first triangle, well away from the edges where neighbours could be
        // hit.
        const ZrGePoint3d middle =
            first + ((part.points[corner(1)] - first) + (part.points[corner(2)] - first)) / 3;
        const ZrGeVector3d outwards = part.normals[corner(0)];
        // Shot inwards from just outside, the ray should meet the joined face first.
        const std::vector<RayHit> hits = kernel.rayHits(joined, middle + outwards * little, -outwards);
        if (hits.empty())
            return {};
        // Two parts of one joined face give its number once.
        if (std::ranges::find(whole, hits.front().face) == whole.end())
            whole.push_back(hits.front().face);
    }
    return whole;
}

ShapeResult withWholeFaces(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& faces,
                           const FaceEdit& edit)
{
    const ShapeResult result = edit(kernel, solid, faces);
    const SharedShape joined = result.status == Zorv::eFacesMiss ? kernel.cleaned(solid).shape : nullptr;
    // As many faces as before means that nothing was joined, so a second try would be pointless.
    if (!joined || joined->tables().faces.size() >= solid->tables().faces.size())
        return result;
    const std::vector<int> whole = wholeFaces(kernel, solid, faces, joined);
    const ShapeResult again = whole.empty() ? result : edit(kernel, joined, whole);
    return again.shape ? again : result;
}
} // namespace zr
