// The room round a path, and the same room straightened, with the path as its axis along Z. What joins
// sections there follows the path once it is bent back.
#pragma once

#include <vector>

#include <BRepAdaptor_CompCurve.hxx>
#include <gp_Trsf.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/bodies/skins.h"
#include "kernel/bodies/sweep_paths.h"

namespace zr::kernel
{
class BentSpace
{
public:
    // The path, by its length, crosses the sections there, one behind the other. Throws where one is too near
    // to a corner of the path; it may lie at one only if it is the first or the last.
    BentSpace(const BRepAdaptor_CompCurve& path, const std::vector<double>& crossings,
              const std::vector<TopoDS_Wire>& sections);

    std::vector<TopoDS_Wire> straightened(const std::vector<TopoDS_Wire>& sections) const;
    std::vector<double> sectionPlaces() const; // in the straight room

    // Lines by their height in the straight room. The path's corners part them: each list has all as far as
    // the next one.
    std::vector<std::vector<Spline>> bent(const std::vector<Spline>& lines) const;

private:
    struct Station {
        double place;
        gp_Trsf bend; // of what lies at that height
        gp_Vec along;
    };
    // Towards it sections lean, until they lie in the plane that halves it.
    struct Corner {
        gp_Vec plane; // its normal
        double reach = 0, power = 0;
    };
    struct Length { // from joint to joint of the path
        std::vector<Station> stations;
        Corner start, end;
    };

    static Corner cornerAt(const Course& course, double width, double room);
    static double leanAt(const gp_Pnt& straight, const Station& station, const Corner& corner,
                         const Station& there);

    std::vector<Station> m_sections;
    std::vector<Length> m_lengths;
};
} // namespace zr::kernel
