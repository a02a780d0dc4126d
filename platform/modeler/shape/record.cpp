// Shapes in drawings and undo records. Whatever comes back is checked before anybody follows an index.
#include <algorithm>

#include "database/ZrDbDwgFiler.h"
#include "modeler/shape.h"
#include "modeler/shape/fields.h"
#include "modeler/shape/numbers.h"

namespace zr
{
namespace
{

// A change of the fields needs a new number, as readShape takes the tables to be laid out as
// fields() has them now.
constexpr unsigned recordFormat = 1; // 0: there is no shape

// fields() is given this to write and In to read, so both need the same names, number and list,
// and each overload here must write what its twin there reads.
class Out
{
public:
    explicit Out(ZrDbDwgFiler& filer) : m_filer(filer) {}

    void number(const double& value) { m_filer.writeReal(value); }
    void number(const int& value) { m_filer.writeInt(value); }
    void number(const std::uint8_t& value) { m_filer.writeByte(value); }
    void number(const bool& value) { m_filer.writeBool(value); }
    void number(const Form::Kind& value) { m_filer.writeByte(value); }
    void number(const ZrGePoint3d& value) { m_filer.writePoint(value); }
    template <class T, class Each> void list(const std::vector<T>& values, const Each& each)
    {
        m_filer.writeUInt(values.size());
        for (const T& value : values)
            each(value);
    }

private:
    ZrDbDwgFiler& m_filer;
};

// Damage goes into the status of the filer and reading goes on, so what was read is worth nothing
// until readShape has looked at the status.
class In
{
public:
    explicit In(ZrDbDwgFiler& filer) : m_filer(filer) {}

    void number(double& value)
    {
        value = m_filer.readReal();
        if (!isSane(value))
            m_filer.setFilerStatus(Zorv::eUnreadable);
    }
    void number(int& value) { value = static_cast<int>(m_filer.readInt()); }
    void number(std::uint8_t& value) { value = m_filer.readByte(); }
    void number(bool& value) { value = m_filer.readBool(); }
    void number(Form::Kind& value)
    {
        // An unknown byte becomes the last kind, so that the enum holds a known value; isSound
        // then judges the numbers that came with it.
        value = static_cast<Form::Kind>(std::min<std::uint8_t>(m_filer.readByte(), Form::Revolved));
    }
    void number(ZrGePoint3d& value)
    {
        // Read one by one, not as a point, so that each coordinate passes isSane.
        for (int axis = 0; axis < 3; ++axis)
            number(value[axis]);
    }
    template <class T, class Each> void list(std::vector<T>& values, const Each& each)
    {
        const std::uint64_t size = m_filer.readUInt();
        // Checked before the resize: 1000 entries with 200 bytes left would take memory for
        // nothing.
        if (size > m_filer.bytesLeft()) // each takes a byte at least
            return m_filer.setFilerStatus(Zorv::eUnreadable);
        values.resize(size);
        for (T& value : values)
            each(value);
    }

private:
    ZrDbDwgFiler& m_filer;
};

// Tells whether a form has as many numbers as its kind needs, so that later code can read them
// without looking at the count.
bool isComplete(const Form& form, bool isFlat)
{
    Numbers in(form.numbers);
    if (form.kind == Form::Spline) {
        const SplineNumbers spline(in, isFlat ? 2 : 3);
        // A degree of 3 needs a count of at least 4, and no number may be left over.
        return in.isAtEnd() && spline.degree > 0 && spline.count > spline.degree;
    }
    if (form.kind == Form::SplineNet) {
        const NetNumbers net(in);
        return in.isAtEnd() && net.uDegree > 0 && net.uCount > net.uDegree && net.vDegree > 0 &&
               net.vCount > net.vDegree;
    }
    // The profile is checked in its turn as a form in space; among flat curves these kinds are
    // refused.
    if (form.kind == Form::Extruded || form.kind == Form::Revolved)
        return !isFlat && isComplete(profileOf(form), false);
    // Indexed by the kind, so they must keep the order of the enum. In the plane only kinds up to
    // Ellipse have an entry, which is tested before the index is used.
    constexpr std::size_t inSpace[] = {6, 10, 11, 0, 10, 11, 12, 11, 12}, inPlane[] = {4, 7, 8};
    if (isFlat)
        return form.kind <= Form::Ellipse && form.numbers.size() == inPlane[form.kind];
    return form.numbers.size() == inSpace[form.kind];
}

} // namespace

bool isSound(const ShapeTables& tables)
{
    const auto isIndex = [](int index, const auto& list, bool mayBeNone = false) {
        return (mayBeNone && index == -1) || (index >= 0 && static_cast<std::size_t>(index) < list.size());
    };
    // The kinds up to Spline are curves and those from Plane on surfaces, so neither can stand in
    // the table of the other.
    const auto isCurve = [](const Form& form) {
        return form.kind <= Form::Spline && isComplete(form, false);
    };
    const auto isSurface = [](const Form& form) {
        return form.kind >= Form::Plane && isComplete(form, false);
    };
    return std::ranges::all_of(tables.curves, isCurve) && std::ranges::all_of(tables.surfaces, isSurface) &&
           std::ranges::all_of(tables.flatCurves, [](const Form& form) { return isComplete(form, true); }) &&
           std::ranges::all_of(tables.edges,
                               [&](const ShapeTables::Edge& edge) {
                                   // An edge may lack its curve and its vertices, but its range
                                   // mustn't run backwards.
                                   return isIndex(edge.curve, tables.curves, true) &&
                                          isIndex(edge.start, tables.vertices, true) &&
                                          isIndex(edge.end, tables.vertices, true) && edge.first <= edge.last;
                               }) &&
           std::ranges::all_of(
               tables.faces,
               [&](const ShapeTables::Face& face) {
                   // A face needs its surface and each use its edge; just the flat curve may be
                   // missing.
                   return isIndex(face.surface, tables.surfaces) &&
                          std::ranges::all_of(face.loops, [&](const auto& loop) {
                              return std::ranges::all_of(loop, [&](const ShapeTables::Use& use) {
                                  return isIndex(use.edge, tables.edges) && use.turn < 4 &&
                                         isIndex(use.flatCurve, tables.flatCurves, true);
                              });
                          });
               }) &&
           std::ranges::all_of(tables.shells,
                               [&](const ShapeTables::Shell& shell) {
                                   return std::ranges::all_of(
                                       shell.faces, [&](int face) { return isIndex(face, tables.faces); });
                               }) &&
           std::ranges::all_of(tables.lumps,
                               [&](const std::vector<int>& lump) {
                                   return std::ranges::all_of(
                                       lump, [&](int shell) { return isIndex(shell, tables.shells); });
                               }) &&
           std::ranges::all_of(tables.isolines, [&](const ShapeTables::Isoline& line) {
               return isIndex(line.face, tables.faces);
           });
}

void writeShape(ZrDbDwgFiler& filer, const SharedShape& shape)
{
    filer.writeUInt(shape ? recordFormat : 0);
    if (!shape)
        return;
    Out out(filer);
    fields(out, shape->tables());
    // The box goes behind the tables, low point first, where readShape takes it.
    filer.writePoint(shape->box().minPoint());
    filer.writePoint(shape->box().maxPoint());
}

SharedShape readShape(ZrDbDwgFiler& filer)
{
    const std::uint64_t format = filer.readUInt();
    if (format == 0)
        return nullptr;
    ShapeTables tables;
    if (format == recordFormat) {
        In in(filer);
        fields(in, tables);
        ZrGePoint3d low, high;
        in.number(low);
        in.number(high);
        tables.box = {low, high};
        // The status comes first: after a failed read the tables may be half filled. Null is also
        // the answer for no shape, so only the status tells damage from that.
        if (filer.filerStatus() == Zorv::eOk && isSound(tables))
            return std::make_shared<Shape>(std::move(tables));
    }
    filer.setFilerStatus(Zorv::eUnreadable);
    return nullptr;
}

} // namespace zr
