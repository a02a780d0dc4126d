// A body that pieces are added to and taken off. The kernel may lose some in silence: this notices.
#pragma once

#include <vector>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
TopoDS_Shape asOne(const std::vector<TopoDS_Shape>& pieces); // which lie apart

// Where faces close the gap of a part that is taken off, something may get lost elsewhere: it must be little
// beside roundings that reach that far.
bool differBy(const TopoDS_Shape& part, const TopoDS_Shape& one, const TopoDS_Shape& other, double reach);

class WeighedBody
{
public:
    explicit WeighedBody(const TopoDS_Shape& body);

    // The volume is what comes or goes: a part of the piece may lie in the body, or beside it.
    void fill(const TopoDS_Shape& piece, double volume);
    void cut(const TopoDS_Shape& piece, double volume);
    void fill(const TopoDS_Shape& piece);
    void cut(const TopoDS_Shape& piece);

    const TopoDS_Shape& body() const { return m_body; }
    const TopoDS_Shape& result() const; // or a Refusal: it isn't as heavy as it must be

private:
    TopoDS_Shape m_body;
    double m_expected, m_changed = 0;
};
} // namespace zr::kernel
