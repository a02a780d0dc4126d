// What the kernel keeps with a shape while that lives.
#pragma once

#include <memory>
#include <utility>

#include <TopoDS_Shape.hxx>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{

class KeptBody
{
public:
    explicit KeptBody(TopoDS_Shape body) : m_body(std::move(body)) {}

    const TopoDS_Shape& body() const { return m_body; }
    // To measure a detailed body takes seconds, and fields ask at each regeneration: that is done once.
    const MassProperties& mass() const;
    const AreaProperties& area() const;

private:
    const TopoDS_Shape m_body;
    mutable std::unique_ptr<const MassProperties> m_mass;
    mutable std::unique_ptr<const AreaProperties> m_area;
};

// Throws when the tables make no body.
const KeptBody& keptBodyOf(const Shape& shape);

} // namespace zr::kernel
