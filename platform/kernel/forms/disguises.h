// Where round sides meet in an inner corner, as at the tip of a pointed arch, the kernel finds no end for the
// blends of their edges as long as it knows the sides for planes, cylinders and cones. Taken for surfaces of
// any form, they let it. Where the side beyond such a corner is an extruded spline, it has to go on behind
// the corner: the kernel makes all others longer by itself.
#pragma once

#include <map>
#include <memory>

#include <BRepTools_Modifier.hxx>
#include <Geom_Surface.hxx>
#include <TopoDS.hxx>

namespace zr::kernel
{
using SurfaceSwaps = std::map<const Geom_Surface*, Handle(Geom_Surface)>;

class Disguise
{
public:
    enum class Form { Own, Longer, Any };

    Disguise(const TopoDS_Shape& body, Form form);
    bool changesNothing() const { return !m_change; }

    const TopoDS_Shape& body() const { return m_body; }
    TopoDS_Edge now(const TopoDS_Edge& edge) const; // of the body that was given
    TopoDS_Face now(const TopoDS_Face& face) const;
    TopoDS_Shape takenOff(const TopoDS_Shape& result) const; // faces keep their order

private:
    std::unique_ptr<BRepTools_Modifier> m_change; // null: none
    SurfaceSwaps m_back;
    TopoDS_Shape m_body;
};
} // namespace zr::kernel
