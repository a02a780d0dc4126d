/*
 * Finds faces that are only a patch of a larger surface, and lifts them out of the solid or sinks
 * them by adding or subtracting a body built on them. A face is such a field if, across each edge
 * of its first loop, a face that isn't given goes on in the same surface. The bodies are built on
 * the faces of the solid as it came in, so the indices hold while the result changes from field to
 * field.
 */
#include "kernel/edits/marked_fields.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include <BRepAdaptor_Surface.hxx>
#include <BRepPrimAPI_MakePrism.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/reshaping.h"
#include "kernel/forms/surface_field.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
static bool isMarkedField(const Shape& solid, int face, const std::vector<int>& given)
{
    constexpr double near = 1e-6;
    const ShapeTables& tables = solid.tables();
    const auto isGiven = [&](int other) { return std::ranges::find(given, other) != given.end(); };
    const auto& loops = tables.faces.at(static_cast<std::size_t>(face)).loops;
    if (loops.empty())
        return false;
    const SurfaceField own(surfaceOfFace(solid, face));
    const gp_Pnt middle = middleOfFace(facesOf(bodyOf(solid)).at(static_cast<std::size_t>(face))).point;
    const auto goesOnBeyond = [&](const ShapeTables::Use& use) {
        for (int other = 0; other < std::ssize(tables.faces); ++other) {
            const std::vector<int> edges = solid.edgesOf(other);
            if (other == face || std::ranges::find(edges, use.edge) == edges.end())
                continue;
            const SurfaceField beside(surfaceOfFace(solid, other));
            // Smoothness alone isn't enough, as a rounding also joins its flat face smoothly. So
            // the middle of the field has to lie in the neighbour's surface as well, within 1e-6.
            return !isGiven(other) && isSmooth(solid, use.edge, own, beside) &&
                   std::fabs(beside.at(middle).distance) < near;
        }
        return false; // a seam
    };
    return std::ranges::all_of(loops.front(), goesOnBeyond);
}

std::vector<int> markedFieldsOf(const Shape& solid, const std::vector<int>& faces)
{
    std::vector<int> fields;
    std::ranges::copy_if(faces, std::back_inserter(fields),
                         [&](int face) { return isMarkedField(solid, face, faces); });
    return fields;
}

TopoDS_Shape bodyOnField(const TopoDS_Face& field, double outwards)
{
    const SkinPoint middle = middleOfFace(field);
    // A flat field is swept straight along its normal, inwards if the distance is negative. A
    // curved one is thickened, as a straight sweep would not keep the same distance everywhere.
    if (BRepAdaptor_Surface(field).GetType() == GeomAbs_Plane)
        return BRepPrimAPI_MakePrism(field, middle.normal * outwards).Shape();
    const ShapeResult sheet = shapeOf(field);
    if (!sheet.shape)
        throw Refusal(sheet.status);
    return thicken(*sheet.shape, outwards);
}

SharedShape withFieldsRaised(const SharedShape& solid, const std::vector<int>& fields,
                             const std::function<double(int field)>& distance)
{
    const std::vector<TopoDS_Face> faces = facesOf(bodyOf(*solid));
    TopoDS_Shape body = bodyOf(*solid);
    // markedFieldsOf keeps the order, so the lists are equal just when all of them are fields. Two
    // that border on each other are refused, since each finds a given face beside it.
    if (markedFieldsOf(*solid, fields) != fields)
        throw Refusal(Zorv::ePartsCannotFollow);
    for (const int field : fields) {
        const double way = distance(field);
        const TopoDS_Shape part = bodyOnField(faces.at(static_cast<std::size_t>(field)), way);
        // 2 adds a body that stands 2 out of the face, -2 takes away one that reaches 2 into the
        // solid.
        body = combined(way > 0 ? Combination::Unite : Combination::Subtract, body, part);
    }
    return shapeOf(body).shape;
}
} // namespace zr::kernel
