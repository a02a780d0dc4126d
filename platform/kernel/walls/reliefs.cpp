#include "kernel/walls/reliefs.h"

#include <algorithm>
#include <map>
#include <set>

#include <BRepOffset_Analyse.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/edits/face_removal.h"
#include "kernel/edits/roundings.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
using Loop = std::vector<ShapeTables::Use>;

class Neighbours
{
public:
    explicit Neighbours(const ShapeTables& tables) : m_tables(tables)
    {
        for (std::size_t face = 0; face < tables.faces.size(); ++face)
            for (const Loop& loop : tables.faces[face].loops)
                for (const ShapeTables::Use& use : loop)
                    m_facesOfEdge[use.edge].insert(static_cast<int>(face));
    }

    std::set<int> across(const Loop& loop, int ground) const
    {
        std::set<int> faces;
        for (const ShapeTables::Use& use : loop)
            faces.insert(m_facesOfEdge.at(use.edge).begin(), m_facesOfEdge.at(use.edge).end());
        faces.erase(ground);
        return faces;
    }

    // All that hangs together with them, but not over the ground.
    std::set<int> reachedFrom(std::set<int> faces, int ground) const
    {
        for (std::vector<int> open(faces.begin(), faces.end()); !open.empty();) {
            const int face = open.back();
            open.pop_back();
            for (const Loop& loop : m_tables.faces[static_cast<std::size_t>(face)].loops)
                for (const int next : across(loop, ground))
                    if (faces.insert(next).second)
                        open.push_back(next);
        }
        return faces;
    }

private:
    const ShapeTables& m_tables;
    std::map<int, std::set<int>> m_facesOfEdge;
};
} // namespace

std::vector<int> reliefFacesOf(const Shape& solid)
{
    const ShapeTables& tables = solid.tables();
    const Neighbours neighbours(tables);
    std::set<int> relief;
    for (int ground = 0; ground < std::ssize(tables.faces); ++ground) {
        const ShapeTables::Face& face = tables.faces[static_cast<std::size_t>(ground)];
        if (relief.contains(ground) || face.loops.size() < 2 ||
            tables.surfaces[static_cast<std::size_t>(face.surface)].kind != Form::Plane)
            continue;
        const std::set<int> beside = neighbours.across(face.loops.front(), ground);
        for (auto inner = std::next(face.loops.begin()); inner != face.loops.end(); ++inner) {
            const std::set<int> part = neighbours.reachedFrom(neighbours.across(*inner, ground), ground);
            if (std::ranges::none_of(part, [&](int each) { return beside.contains(each); }))
                relief.insert(part.begin(), part.end());
        }
    }
    return {relief.begin(), relief.end()};
}

std::vector<int> dentFacesOf(const SharedShape& solid)
{
    const TopoDS_Shape body = bodyOf(*solid);
    const std::vector<TopoDS_Face> all = facesOf(body);
    TopTools_ListOfShape parts; // which outer corners part
    BRepOffset_Analyse(body, 0.01).Explode(parts, ChFiDS_Concave, ChFiDS_Tangential);
    std::vector<int> dents;
    for (const TopoDS_Shape& part : parts) {
        std::vector<int> faces;
        for (const TopoDS_Face& face : facesOf(part))
            for (int number = 0; number < std::ssize(all); ++number)
                if (all[static_cast<std::size_t>(number)].IsSame(face))
                    faces.push_back(number);
        const auto isDent = [&] {
            return roughVolumeOf(bodyOf(*closedOver(solid, faces).shape)) > roughVolumeOf(body);
        };
        if (faces.size() > 1 && faces.size() < all.size() && guarded(isDent, false))
            dents.insert(dents.end(), faces.begin(), faces.end());
    }
    return dents;
}
} // namespace zr::kernel
