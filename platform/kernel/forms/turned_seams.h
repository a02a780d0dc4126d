// Where a round face ends at the seam of its surface, the kernel looks for ever for the next edge as it
// merges that face with others. So the seam is turned to the side where there is no face. The same where the
// axes of two faces on one surface look opposite ways, or their parameters run round them so.
#pragma once

#include <functional>
#include <vector>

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
    using Change = std::function<TopoDS_Shape(const TopoDS_Shape& part)>;

    void change(const Change& change);
    void modify(const Handle(BRepTools_Modification) & modification);

    std::vector<Change> m_changes; // one after the other
    TopoDS_Shape m_body;
};
} // namespace zr::kernel
