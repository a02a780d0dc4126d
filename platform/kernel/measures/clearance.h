// What clearly lies apart. The kernel's exact search for crossings takes seconds where springs and threads
// wind past themselves.
#pragma once

#include <array>
#include <functional>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>

namespace zr::kernel
{
// A line, or a face with two parameters. Each part of it lies within a ball.
class BallsAround
{
public:
    struct Range {
        double from = 0, to = 0;
    };
    struct Part {
        std::array<Range, 2> used;
        gp_Pnt middle;
        double radius = 0;
    };

    explicit BallsAround(const BRepAdaptor_Curve& line);
    explicit BallsAround(const BRepAdaptor_Surface& face);
    Part whole() const;
    std::array<Part, 2> halves(const Part& part) const;

private:
    double reach(const Range& used, std::size_t way) const;
    Part part(const std::array<Range, 2>& used) const;

    std::function<gp_Pnt(double, double)> m_at;
    std::array<Range, 2> m_used;
    std::array<double, 2> m_speeds{}; // at most, of a place when a parameter moves
};

// False: they meet, or come so near that only an exact search can tell.
bool areApart(const BallsAround& one, const BallsAround& other);
} // namespace zr::kernel
