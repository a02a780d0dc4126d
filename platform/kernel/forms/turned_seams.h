// Where a round face ends at the seam of its surface, the kernel looks for ever for the next edge as it
// merges that face with others. So the seam is turned to the side where there is no face.
#pragma once

#include <memory>

#include <BRepTools_Modifier.hxx>

namespace zr::kernel
{
class TurnedSeams
{
public:
    explicit TurnedSeams(const TopoDS_Shape& body);

    const TopoDS_Shape& body() const { return m_body; }
    TopoDS_Shape now(const TopoDS_Shape& part) const; // of what was given

private:
    std::unique_ptr<BRepTools_Modifier> m_change; // null: there was nothing to turn
    TopoDS_Shape m_body;
};
} // namespace zr::kernel
