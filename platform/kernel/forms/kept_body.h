// What the kernel keeps with a shape while that lives.
#pragma once

#include <memory>
#include <utility>
#include <vector>

#include <TopoDS_Shape.hxx>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{

// With its parts by the numbers that they have in the tables.
struct NumberedBody {
    TopoDS_Shape body;
    std::vector<TopoDS_Shape> edges, corners;
};

class KeptBody
{
public:
    explicit KeptBody(NumberedBody body) : m_body(std::move(body)) {}

    const TopoDS_Shape& body() const { return m_body.body; }
    const NumberedBody& parts() const { return m_body; }
    // To measure a detailed body takes seconds, and fields ask at each regeneration: that is done once.
    const MassProperties& mass() const;
    const AreaProperties& area() const;

private:
    const NumberedBody m_body;
    mutable std::unique_ptr<const MassProperties> m_mass;
    mutable std::unique_ptr<const AreaProperties> m_area;
};

// Throws when the tables make no body.
const KeptBody& keptBodyOf(const Shape& shape);
NumberedBody newNumberedBodyOf(const Shape& shape); // see newBodyOf()

} // namespace zr::kernel
