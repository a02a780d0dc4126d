#include "kernel/facets/step_grid.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepTools.hxx>
#include <GeomAdaptor_Surface.hxx>

#include "kernel/facets/facet_steps.h"
#include "kernel/forms/smooth_pieces.h"

namespace zr::kernel
{
double StepGrid::Axis::countAt(double parameter) const
{
    const auto to = std::upper_bound(m_steps.begin() + 1, m_steps.end() - 1, parameter);
    return double(to - m_steps.begin()) - (*to - parameter) / (*to - *(to - 1));
}

double StepGrid::Axis::parameterAt(double count) const
{
    const auto from = static_cast<std::size_t>(std::clamp(count, 0., double(m_steps.size() - 2)));
    return std::lerp(m_steps[from], m_steps[from + 1], count - double(from));
}

StepGrid::StepGrid(const TopoDS_Face& face, const IMeshTools_Parameters& fineness)
    : m_surface(BRep_Tool::Surface(face)), m_fineness(fineness)
{
    m_fineness.Deflection /= 2; // what lies off along u and along v adds up
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    const GeomAdaptor_Surface used(m_surface, uLow, uHigh, vLow, vHigh);
    Pieces u(endsOfSmoothPieces(used, false, GeomAbs_CN)), v(endsOfSmoothPieces(used, true, GeomAbs_CN));
    const double cells = measure(u, v);
    const double uCount = std::max(1., u.count()), vCount = std::max(1., v.count()),
                 more = std::sqrt(std::max(1., cells / (uCount * vCount)));
    m_u = Axis(u.steps(uCount * more));
    m_v = Axis(v.steps(vCount * more));
}

// Along lines that are spread over the face both ways.
static std::vector<std::pair<std::size_t, std::size_t>> samples(const Pieces& u, const Pieces& v)
{
    constexpr std::size_t lines = 8;
    const std::size_t uSize = u.needed.size(), vSize = v.needed.size();
    std::vector<std::pair<std::size_t, std::size_t>> all;
    for (std::size_t line = 0; line < lines; ++line) {
        for (std::size_t i = 0; i < uSize; ++i)
            all.emplace_back(i, line * (vSize - 1) / (lines - 1));
        for (std::size_t j = 0; j < vSize; ++j)
            all.emplace_back(line * (uSize - 1) / (lines - 1), j);
    }
    return all;
}

// Gives how many cells between steps there must be at least: where lines run askew to each other, as on a
// twisted bar, the surface lies off the two triangles between four places.
double StepGrid::measure(Pieces& u, Pieces& v) const
{
    double askew = 0;
    for (const auto& [i, j] : samples(u, v)) {
        gp_Pnt ignored;
        gp_Vec alongU, alongV, uu, vv, uv;
        m_surface->D2(u.middle(i), v.middle(j), ignored, alongU, alongV, uu, vv, uv);
        u.needed[i] = std::max(u.needed[i], stepsNeeded(alongU, uu, m_fineness));
        v.needed[j] = std::max(v.needed[j], stepsNeeded(alongV, vv, m_fineness));
        if (const gp_Vec normal = alongU ^ alongV; normal.Magnitude() > 0)
            askew = std::max(askew, std::fabs(uv * normal) / normal.Magnitude());
    }
    return askew * (u.ends.back() - u.ends.front()) * (v.ends.back() - v.ends.front()) /
           (4 * m_fineness.Deflection);
}
} // namespace zr::kernel
