// What clearly lies apart. The kernel's exact search for crossings takes seconds where springs and threads
// wind past themselves.
#pragma once

#include <array>
#include <functional>
#include <vector>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>

namespace zr::kernel
{
// A line, or a face with two parameters, in parts that hardly bend.
class Patches
{
public:
    struct Range {
        double from = 0, to = 0;
    };
    struct Part {
        std::array<Range, 2> used;
        std::array<gp_Pnt, 4> corners; // of a line both ends, twice
        double size = 0;
        double bend = 0; // so far it may lie off what the corners span
    };

    explicit Patches(const BRepAdaptor_Curve& line);
    explicit Patches(const BRepAdaptor_Surface& face);
    Part whole() const { return part(m_used); }
    std::array<Part, 2> halves(const Part& part) const;

private:
    double reach(const Range& used, std::size_t way) const;
    Part part(const std::array<Range, 2>& used) const;

    std::function<gp_Pnt(double, double)> m_at;
    std::array<Range, 2> m_used;
    std::array<double, 2> m_speeds{}, m_turns{}; // at most, of a place when a parameter moves
    std::array<std::vector<double>, 2> m_kinks;
};

// False: they meet, or come so near that only an exact search can tell.
bool areApart(const Patches& one, const Patches& other);
} // namespace zr::kernel
