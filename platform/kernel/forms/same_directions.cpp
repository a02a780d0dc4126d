#include "kernel/forms/same_directions.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <map>
#include <utility>

namespace zr::kernel
{
namespace
{
// Their numbers begin with a place and a direction.
bool hasDirection(const Form& form)
{
    return form.kind < Form::Spline || (form.kind >= Form::Plane && form.kind <= Form::Torus);
}

ZrGeVector3d vectorAt(const Form& form, std::size_t first)
{
    return {form.numbers.at(first), form.numbers.at(first + 1), form.numbers.at(first + 2)};
}

void add(const ZrGeVector3d& change, Form& form, std::size_t first)
{
    for (int i = 0; i < 3; ++i)
        form.numbers.at(first + static_cast<std::size_t>(i)) += change[i];
}

class Directions
{
public:
    explicit Directions(const ZrDbExtents& room)
        : m_middle(room.minPoint() + (room.maxPoint() - room.minPoint()) / 2),
          m_near(farthest / (room.maxPoint() - room.minPoint()).length())
    {
    }

    void align(Form& form)
    {
        if (!hasDirection(form))
            return;
        const ZrGeVector3d own = vectorAt(form, 3);
        const double place = std::fabs(own.dotProduct(m_skew));
        const auto from = m_known.lower_bound(place - m_near), to = m_known.upper_bound(place + m_near);
        const auto known = std::find_if(
            from, to, [&](const auto& other) { return own.crossProduct(other.second).length() < m_near; });
        if (known == to)
            m_known.emplace(place, own);
        else
            turn(form, own.crossProduct(own.dotProduct(known->second) < 0 ? -known->second : known->second));
    }
    bool haveChanged() const { return m_haveChanged; }

private:
    // The kernel takes places for one within twice the farthest way, and faces for square within 1e-12.
    static constexpr double farthest = 5e-8, same = 4e-13;

    // Round the way, by an angle so small that its sine, the way's length, is the angle.
    void turn(Form& form, const ZrGeVector3d& way)
    {
        if (way.length() <= same)
            return;
        add(way.crossProduct(vectorAt(form, 0) - m_middle.asVector()), form, 0);
        add(way.crossProduct(vectorAt(form, 3)), form, 3);
        if (form.kind != Form::Line)
            add(way.crossProduct(vectorAt(form, 6)), form, 6);
        m_haveChanged = true;
    }

    const ZrGeVector3d m_skew{0.48, 0.6, 0.64}; // hardly a body has many directions square to it
    const ZrGePoint3d m_middle;
    const double m_near;
    std::multimap<double, ZrGeVector3d> m_known; // by how far they lean to the skew one
    bool m_haveChanged = false;
};
} // namespace

SharedShape withSameDirections(const SharedShape& shape)
{
    ShapeTables tables = shape->tables();
    Directions directions(tables.box);
    for (std::vector<Form>* const forms : {&tables.surfaces, &tables.curves})
        for (Form& form : *forms)
            directions.align(form);
    if (!directions.haveChanged())
        return shape;
    auto aligned = std::make_shared<Shape>(std::move(tables));
    aligned->setNumbers(shape->numbers());
    return aligned;
}
} // namespace zr::kernel
