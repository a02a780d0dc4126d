// How calls of the kernel go to the process in which it runs, and back. Both sides were built together, so
// plain values go as they lie in memory; shapes that the other side has already go by their number.
#pragma once

#include <cstring>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "geometry/curves3d.h"
#include "modeler/mesh_form.h"
#include "modeler/shape/fields.h"
#include "modeler/shape_kernel.h"

namespace zr::process
{

// What may be copied byte by byte. A pointer could be, too, but its address means nothing in the
// other process.
template <class T> constexpr bool isPlain = std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>;
// A struct with a pointer inside still counts as trivially copyable, so it must be taken out by
// hand, and so must any new one of that sort.
template <> inline constexpr bool isPlain<SweepWishes> = false; // it points to a place
// Ignores const, so one list of fields serves the writer, which has const values, and the reader,
// which fills them.
template <class T, class Wanted>
concept Is = std::same_as<std::remove_const_t<T>, Wanted>;

class Writer;
class Reader;

// Shapes that one side gives to the other. Numbers are the program's: it says which are free for new ones.
class Shapes
{
public:
    virtual ~Shapes() = default;
    virtual void write(Writer& out, const SharedShape& shape) = 0;
    virtual SharedShape read(Reader& in) = 0;
};

// Turns values into one string of bytes, without names or types between them: just the order tells
// the reader what comes. The overloads of put pick the form, and the Shapes given to it decide how
// a shape goes.
class Writer
{
public:
    explicit Writer(Shapes& shapes) : m_shapes(shapes) {}

    // The comma makes them go from left to right, as in the reader.
    template <class... T> void operator()(const T&... values) { (put(values), ...); }
    void number(const auto& value) { put(value); } // as the fields of shapes are told
    template <class T, class Each> void list(const std::vector<T>& values, const Each& each)
    {
        put(values.size());
        for (const T& value : values)
            each(value);
    }
    const std::string& bytes() const { return m_bytes; }

private:
    template <class T> void put(const T& value)
    {
        // A type that isn't plain needs a list in fields, or this doesn't compile.
        if constexpr (isPlain<T>)
            m_bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
        else
            fields(*this, value);
    }
    template <class T> void put(const std::vector<T>& values)
    {
        // Three doubles take 32 bytes where a size has 8: the count, then 24 in one piece.
        put(values.size());
        if constexpr (isPlain<T>)
            m_bytes.append(reinterpret_cast<const char*>(values.data()), values.size() * sizeof(T));
        else
            for (const T& value : values)
                put(value);
    }
    // This vector packs its bits and has no array of bool to copy from, so it goes as one char for
    // each.
    void put(const std::vector<bool>& values) { put(std::vector<char>(values.begin(), values.end())); }
    template <class T> void put(const std::optional<T>& value)
    {
        // An empty one costs just the flag.
        put(value.has_value());
        if (value)
            put(*value);
    }
    // Its own overload, as the general one would send the view's pointer instead of the text.
    void put(std::string_view text)
    {
        put(text.size());
        m_bytes += text;
    }
    // Without it a std::string would match the template better than the view, and end in fields.
    void put(const std::string& text) { put(std::string_view(text)); }
    void put(const SharedShape& shape) { m_shapes.write(*this, shape); }
    // There is no flag for a missing mesh, so it must not be null.
    void put(const SharedMesh& mesh) { put(mesh->tables()); }
    // Sends the point itself, or an empty optional for null; the reader makes a new point from it.
    void put(const ZrGePoint3d* point) { put(point ? std::optional(*point) : std::nullopt); }
    void put(const ZrGeCurve3d* curve);
    // The cast adds const: a plain ZrGeCurve3d* would go to the template instead. The bytes are
    // the same as for a bare pointer, so either kind can be read from them.
    void put(const std::unique_ptr<ZrGeCurve3d>& curve) { put(static_cast<const ZrGeCurve3d*>(curve.get())); }

    Shapes& m_shapes;
    std::string m_bytes;
};

// Throws std::length_error where the bytes end too soon. It owns what the values only point to.
class Reader
{
public:
    // Neither the bytes nor the shapes are copied; both must outlive the reader.
    Reader(Shapes& shapes, std::string_view bytes) : m_shapes(shapes), m_rest(bytes) {}

    template <class... T> void operator()(T&... values) { (get(values), ...); }
    template <class T> T next()
    {
        T value{};
        get(value);
        return value;
    }
    void number(auto& value) { get(value); }
    template <class T, class Each> void list(std::vector<T>& values, const Each& each)
    {
        // An element takes at least one byte, so a count above the bytes left throws before the
        // list grows.
        values.resize(sizeOfList(1));
        for (T& value : values)
            each(value);
    }

private:
    std::string_view take(std::size_t size);
    std::size_t sizeOfList(std::size_t least);

    template <class T> void get(T& value)
    {
        if constexpr (isPlain<T>)
            std::memcpy(&value, take(sizeof value).data(), sizeof value);
        else
            fields(*this, value);
    }
    template <class T> void get(std::vector<T>& values)
    {
        if constexpr (isPlain<T>) {
            // The count has been checked against the size of an element, so the product below
            // can't overflow.
            values.resize(sizeOfList(sizeof(T)));
            const std::string_view all = take(values.size() * sizeof(T));
            // An empty vector may have no memory at all, and memcpy must not get null even for no
            // bytes.
            if (!all.empty())
                std::memcpy(values.data(), all.data(), all.size());
        } else {
            values.resize(sizeOfList(1));
            for (T& value : values)
                get(value);
        }
    }
    void get(std::vector<bool>& values)
    {
        const auto all = next<std::vector<char>>();
        values.assign(all.begin(), all.end());
    }
    template <class T> void get(std::optional<T>& value)
    {
        // Drops an old value first, so an absent one really reads as empty.
        value.reset();
        if (next<bool>())
            get(value.emplace());
    }
    // The text is copied out of the view, so it may outlive the bytes.
    void get(std::string& text) { text = take(sizeOfList(1)); }
    void get(SharedShape& shape) { shape = m_shapes.read(*this); }
    // The other side makes a mesh of its own from the tables; it isn't shared as shapes are by
    // number.
    void get(SharedMesh& mesh) { mesh = Mesh::make(next<MeshTables>()); }
    void get(const ZrGePoint3d*& point);
    void get(std::unique_ptr<ZrGeCurve3d>& curve);
    void get(const ZrGeCurve3d*& curve);

    Shapes& m_shapes;
    std::string_view m_rest;
    std::vector<std::unique_ptr<const ZrGeCurve3d>> m_curves;
    std::vector<std::unique_ptr<const ZrGePoint3d>> m_points;
};

// One list for both directions, so writing and reading can't differ in order. A new field has to
// be added to its list here, or it doesn't go over.
template <class F> void fields(F& f, Is<MeshTables> auto& v)
{
    f(v.points, v.corners, v.faceEnds, v.creases);
}
// The kind takes one byte. A line in space with its 6 numbers takes 57 where a size has 8: 1, 8
// for the count and 48.
template <class F> void fields(F& f, Is<Form> auto& v)
{
    f(v.kind, v.numbers);
}
template <class F> void fields(F& f, Is<ShapeTables::Isoline> auto& v)
{
    f(v.face, v.points);
}
template <class F> void fields(F& f, Is<PartsNow> auto& v)
{
    f(v.faces, v.edges, v.corners, v.blends);
}
template <class F> void fields(F& f, Is<ShapeResult> auto& v)
{
    f(v.status, v.shape);
}
template <class F> void fields(F& f, Is<Facets> auto& v)
{
    f(v.faces);
}
template <class F> void fields(F& f, Is<Facets::Face> auto& v)
{
    f(v.points, v.normals, v.triangles);
}
template <class F> void fields(F& f, Is<EdgeOfShape> auto& v)
{
    f(v.shape, v.edge);
}
template <class F> void fields(F& f, Is<BlendEnd> auto& v)
{
    f(v.edges, v.smoothness, v.bulge);
}
template <class F> void fields(F& f, Is<CutPart> auto& v)
{
    f(v.sight, v.sides);
}
template <class F> void fields(F& f, Is<TrimmedSheet> auto& v)
{
    f(v.left, v.part);
}
template <class F> void fields(F& f, Is<SweepPath> auto& v)
{
    f(v.curves);
}
template <class F> void fields(F& f, Is<SeenSheet> auto& v)
{
    f(v.shape, v.sight, v.side);
}
template <class F> void fields(F& f, Is<FilletedSheets> auto& v)
{
    f(v.fillet, v.first, v.second, v.partOfFirst, v.partOfSecond);
}
// Used because isPlain is false for this type; a list for a plain type would be passed over, and
// its bytes sent as they lie.
template <class F> void fields(F& f, Is<SweepWishes> auto& v)
{
    f(v.stand, v.aligns, v.scale, v.twist, v.banks, v.taper);
}
template <class F> void fields(F& f, Is<LoftWishes> auto& v)
{
    f(v.isRuled, v.isClosed, v.normals, v.startAngle, v.endAngle, v.startMagnitude, v.endMagnitude, v.path,
      v.guides, v.startTip, v.endTip, v.start, v.end);
}
template <class F> void fields(F& f, Is<DressedShape> auto& v)
{
    f(v.shape, v.looks);
}
template <class F> void fields(F& f, Is<ExchangedBody> auto& v)
{
    f(v.shape, v.coloured);
}
// The four go over whatever the fault is, so the reader needs no case for a failure.
template <class F> void fields(F& f, Is<ExchangedBodies> auto& v)
{
    f(v.fault, v.line, v.bodies, v.unit);
}

} // namespace zr::process
