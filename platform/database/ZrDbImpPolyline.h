// The data of a light polyline.
#pragma once

#include <cmath>
#include <vector>

#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"
#include "runtime/ZrArray.h"

class ZrGeCurve3d;

// One value for each vertex, stored only when some vertex has another than the usual one.
template <class T> class ZrDbVertexValues
{
public:
    const T& at(std::size_t i) const { return m_values.empty() ? usual : m_values[i]; }
    bool isUsual() const { return m_values.empty(); }
    void clear() { m_values.clear(); }
    void set(std::size_t i, const T& value, std::size_t vertices)
    {
        if (m_values.empty() && !(value == usual))
            m_values.resize(vertices);
        if (!m_values.empty())
            m_values[i] = value;
    }
    void insert(std::size_t i, const T& value, std::size_t vertices) // so many after it
    {
        if (!m_values.empty())
            m_values.insert(m_values.begin() + static_cast<std::ptrdiff_t>(i), value);
        else
            set(i, value, vertices);
    }
    void remove(std::size_t i)
    {
        if (!m_values.empty())
            m_values.erase(m_values.begin() + static_cast<std::ptrdiff_t>(i));
    }

private:
    static constexpr T usual{};

    std::vector<T> m_values;
};

class ZrDbImpPolyline : public ZrDbImpEntity
{
public:
    struct Widths {
        double start = -1, end = -1;
        bool operator==(const Widths&) const = default;
    };

    const ZrDbExtrusion* extrusion() const override { return &extruded; }

    std::size_t count() const { return points.size(); }
    std::size_t segments() const { return count() < 2 ? 0 : closed ? count() : count() - 1; }
    std::size_t next(std::size_t i) const { return i + 1 < count() ? i + 1 : 0; }
    ZrGeMatrix3d toWorld() const; // from the plane
    ZrGePoint3d worldPoint(std::size_t i) const;
    ZrGePoint2d planePoint(const ZrGePoint3d& world) const;
    Widths widthsAt(std::size_t i) const; // real ones
    void append(ZrGePoint2d point, double bulge, Widths width);

    // The segment in the world, from its vertex to the next. The caller's.
    ZrGeCurve3d* segment(std::size_t i) const;
    // Every parameter at which the curve passes the point; it may cross itself.
    void getParamsAtPoint(const ZrGePoint3d& point, ZrArray<double>& params) const;

    std::vector<ZrGePoint2d> points;
    ZrDbVertexValues<double> bulges;
    ZrDbVertexValues<Widths> widths;
    ZrDbVertexValues<int> identifiers;
    double constantWidth = 0, elevation = 0;
    bool closed = false, plinegen = false;
    ZrDbExtrusion extruded;
};

// Centre and radius of an arc with a bulge in its plane, and the angle that it turns, negative clockwise.
struct ZrDbBulgeArc {
    ZrDbBulgeArc(ZrGePoint2d from, ZrGePoint2d to, double bulge);

    // Rounding leaves bulges where none was meant. Such an arc is closer to its chord than to what could be
    // computed from its far centre.
    static bool isStraight(double bulge) { return std::fabs(bulge) < 1e-8; }

    ZrGePoint2d center;
    double radius, startAngle, sweep;
};
