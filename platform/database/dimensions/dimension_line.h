// A dimension line, by the length from its first end on; below 0 and behind its end it runs on.
#pragma once

#include <vector>

#include "database/ZrDbEntity.h"

namespace zr
{
struct DimensionFigure;

class DimensionLine
{
public:
    DimensionLine(const DimensionFigure& figure, const ZrGeVector3d& normal);

    double length() const { return m_length; }
    ZrGePoint3d at(double length) const;
    ZrGeVector3d along(double length) const;
    double nearest(const ZrGePoint3d& point) const;
    std::unique_ptr<ZrDbEntity> piece(double from, double to) const;

private:
    const DimensionFigure& m_figure;
    ZrGeVector3d m_normal;
    double m_length;
};

// Parts of it that are drawn.
class LineParts
{
public:
    void add(double from, double to);
    void cut(double from, double to);
    struct Part {
        double from, to;
    };
    const std::vector<Part>& all() const { return m_parts; }

private:
    std::vector<Part> m_parts; // apart from one another
};

} // namespace zr
