/*
 * Carries the looks of faces and edges, a colour and a material by part number, from the bodies a
 * shape was made of over to that shape, and writes and reads them. Where one new face has
 * swallowed old ones of different looks, the borders that went lost are imprinted first, so that
 * the face falls into pieces which can each have a look. Old parts are followed to new ones by the
 * history of the shapes if there is one, otherwise by searching for the same geometry. Numbers
 * hold for one shape only, so looks must be carried again whenever the shape changes.
 */
#include "modeler/part_looks.h"

#include <algorithm>
#include <cstddef>
#include <deque>
#include <memory>
#include <optional>

#include "database/ZrDbDwgFiler.h"
#include "geometry/curves3d.h"
#include "modeler/drawn_facets.h"
#include "modeler/parts_now.h"
#include "modeler/shape/facet_normals.h"
#include "modeler/shape/same_parts.h"

namespace zr
{
namespace
{

bool areLookedAlike(const PartLook* a, const PartLook* b)
{
    // A part without an entry counts as one with a default look, so null equals an explicit entry
    // with the default colour and material. Kind and number are left out, as they differ between
    // bodies.
    static const PartLook usual;
    const PartLook &one = a ? *a : usual, &other = b ? *b : usual;
    return one.colour == other.colour && one.material == other.material;
}

// A body, and what became of its faces and edges in the one that was made.
class Body
{
public:
    // Only a reference to the dressed shape is kept, so it must outlive this object.
    Body(const DressedShape& body, std::optional<PartsNow> now)
        : m_body(body), m_now(std::move(now)), m_facets(body.shape)
    {
    }

    const Shape& shape() const { return *m_body.shape; }
    const PartLook* lookOf(PartLook::Kind kind, int number) const
    {
        return findLook(m_body.looks, kind, number);
    }
    const std::optional<PartsNow>& now() const { return m_now; }
    bool contains(int face, const ZrGePoint3d& place)
    {
        constexpr double near = 1e-6;
        // The place comes from the facets of one shape and is measured against those of another,
        // so both may be off by the deviation: with 0.01 the limit is 0.020001.
        const double beside = near + 2 * drawnDeviation(shape()); // both have facets
        return m_facets.nearest(face, place, beside).distance <= beside;
    }

private:
    const DressedShape& m_body;
    const std::optional<PartsNow> m_now;
    FacetNormals m_facets;
};

// Points into the list of bodies, which must neither go nor move while such faces are in use.
struct OldFace {
    Body* body;
    int face;

    const PartLook* look() const { return body->lookOf(PartLook::Face, face); }
    bool looksLike(const OldFace& other) const { return areLookedAlike(look(), other.look()); }
    bool contains(const ZrGePoint3d& place) const { return body->contains(face, place); }
};
using OldFaces = std::vector<OldFace>;

// Of each face those that lie in it, in the order of the bodies.
std::vector<OldFaces> facesBefore(const Shape& made, std::deque<Body>& bodies)
{
    // Indexed by the faces of the made shape. With a history an old face may be entered under
    // several new ones; the search by geometry yields one at most. A new face that comes from none
    // keeps an empty list.
    std::vector<OldFaces> all(made.tables().faces.size());
    for (Body& body : bodies)
        for (int face = 0; face < std::ssize(body.shape().tables().faces); ++face)
            if (body.now())
                for (const int now : body.now()->faces[static_cast<std::size_t>(face)])
                    all[static_cast<std::size_t>(now)].push_back({&body, face});
            else if (const int now = faceLike(made, body.shape(), face); now >= 0)
                all[static_cast<std::size_t>(now)].push_back({&body, face});
    return all;
}

bool lookAlike(const OldFaces& faces)
{
    // Comparing with the first is enough, since being alike is transitive. For an empty list the
    // test never runs, so front() isn't touched and the answer is true.
    return std::ranges::all_of(faces, [&](const OldFace& each) { return each.looksLike(faces.front()); });
}

ZrGePoint3d middleOfEdge(const ZrGeCurve3d& edge)
{
    // The middle of the parameter range, which needn't be half the length; it only has to be a
    // point inside the edge.
    const ZrGeInterval range = edge.interval();
    return edge.evalPoint((range.lowerBound() + range.upperBound()) / 2);
}

// Plates beside each other have one face, though one is red. Of several that lie on each other the first is
// seen.
std::vector<std::unique_ptr<ZrGeCurve3d>> lostBorders(const OldFaces& merged)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> borders;
    for (std::size_t i = 0; i < merged.size(); ++i) {
        const OldFace& own = merged[i];
        for (const int edge : own.body->shape().edgesOf(own.face)) {
            auto border = own.body->shape().edgeCurve(edge);
            // Only an edge whose history says that nothing is left of it is a lost border. Without
            // a history that can't be told, and one that still exists parts the faces already.
            if (!border || !own.body->now() ||
                !own.body->now()->edges[static_cast<std::size_t>(edge)].empty())
                continue;
            const ZrGePoint3d middle = middleOfEdge(*border);
            const auto isHidden = [&](const OldFace& other) {
                // An earlier face covers this border, unless it has the same edge itself: then
                // both end there and the border is seen.
                return other.contains(middle) && edgeLike(other.body->shape(), own.body->shape(), edge) < 0;
            };
            // Two plates side by side both bring their common edge; the second has the same middle
            // and is dropped.
            const auto isKnown = [&](const auto& known) { return middleOfEdge(*known).isEqualTo(middle); };
            const auto differs = [&](const OldFace& other) {
                // A border is worth imprinting only where a face of another look touches it;
                // between two red plates none is needed.
                return !other.looksLike(own) && other.contains(middle);
            };
            if (std::none_of(merged.begin(), merged.begin() + static_cast<std::ptrdiff_t>(i), isHidden) &&
                std::ranges::any_of(merged, differs) && std::ranges::none_of(borders, isKnown))
                borders.push_back(std::move(border));
        }
    }
    return borders;
}

SharedShape withBorders(const SharedShape& made, const std::vector<OldFaces>& faces)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> borders;
    for (const OldFaces& merged : faces)
        if (!lookAlike(merged))
            std::ranges::move(lostBorders(merged), std::back_inserter(borders));
    // These are bare pointers; the list above owns the curves and has to live until the imprint is
    // done.
    Curves curves;
    for (const auto& each : borders)
        curves.push_back(each.get());
    const SharedShape parted = curves.empty() ? nullptr : shapeKernel()->imprinted(made, curves).shape;
    // If nothing was to be imprinted or it failed, the shape stays as made, with its merged faces
    // whole.
    return parted ? parted : made;
}

void carry(PartLooks& looks, const PartLook& look, int number)
{
    // The first look to reach a part stays, so the order of the calls decides which body wins.
    if (findLook(looks, look.kind, number))
        return;
    looks.push_back(look);
    looks.back().number = number;
}

void carryEdges(PartLooks& looks, const Shape& made, const PartLooks& others, const Shape& shape,
                const std::optional<PartsNow>& now)
{
    // With a history, an edge that was split passes its look to all its pieces, and one that has
    // gone passes it to none. The number indexes the history directly, so it must be a valid edge
    // of the old shape.
    for (const PartLook& look : others)
        if (look.kind != PartLook::Edge)
            continue;
        else if (now)
            for (const int edge : now->edges[static_cast<std::size_t>(look.number)])
                carry(looks, look, edge);
        else if (const int edge = edgeLike(made, shape, look.number); edge >= 0)
            carry(looks, look, edge);
}

} // namespace

const PartLook* findLook(const PartLooks& looks, PartLook::Kind kind, int number)
{
    // The result points into the list and holds only until that grows.
    const auto found = std::ranges::find_if(
        looks, [=](const PartLook& look) { return look.kind == kind && look.number == number; });
    return found == looks.end() ? nullptr : &*found;
}

PartLook& lookFor(PartLooks& looks, PartLook::Kind kind, int number)
{
    const PartLook* const known = findLook(looks, kind, number);
    // The known entry is found as const, so its index is worked out to reach it for changing. A
    // new entry starts with the colour of the layer; the reference is void once another is added.
    return known ? looks[static_cast<std::size_t>(known - looks.data())]
                 : looks.emplace_back(PartLook{kind, number, PartLook::byLayer(), {}});
}

PartLooks carriedLooks(const PartLooks& looks, const Shape& before, const Shape& after)
{
    PartLooks carried;
    if (looks.empty())
        return carried;
    const std::optional<PartsNow> now = partsNow(before, after);
    for (const PartLook& look : looks)
        if (look.kind == PartLook::Face && now)
            for (const int face : now->faces[static_cast<std::size_t>(look.number)])
                carry(carried, look, face);
    // Without a history the search runs backwards, from each new face to the old one it resembles,
    // so that several pieces of one old face can all find its look.
    for (int face = 0; !now && face < std::ssize(after.tables().faces); ++face)
        if (const PartLook* const look = findLook(looks, PartLook::Face, faceLike(before, after, face)))
            carry(carried, *look, face);
    carryEdges(carried, after, looks, before, now);
    return carried;
}

DressedShape dressedAs(const SharedShape& made, const std::vector<DressedShape>& bodies)
{
    // Without any looks there is nothing to tell apart, so the costly search and imprint are left
    // out.
    if (!made || std::ranges::all_of(bodies, [](const auto& body) { return body.looks.empty(); }))
        return {made, {}};
    std::vector<SharedShape> shapes;
    std::ranges::transform(bodies, std::back_inserter(shapes), &DressedShape::shape);
    // Answers for all bodies at once, by their index; when it is empty, each body is asked for
    // singly.
    const std::vector<PartsNow> known = partsOfGiven(shapes, *made);
    std::deque<Body> all;
    for (std::size_t i = 0; i < bodies.size(); ++i)
        if (shapes[i])
            all.emplace_back(bodies[i],
                             known.empty() ? partsNow(*shapes[i], *made) : std::optional(known[i]));
    const std::vector<OldFaces> old = facesBefore(*made, all);
    DressedShape dressed{withBorders(made, old), {}};
    // Imprinting may number the faces anew, so what was found for the made shape has to be
    // followed once more.
    const std::optional<PartsNow> parted = partsNow(*made, *dressed.shape);
    FacetNormals facets(dressed.shape);
    for (std::size_t face = 0; parted && face < old.size(); ++face)
        for (const int now : parted->faces[face]) {
            // Where the old looks differ, a point on the piece decides: if a red and a plain plate
            // were merged and parted again, the piece over the red one finds its point there.
            // Where all are alike, or no point is found, the first old face serves.
            const auto place = lookAlike(old[face]) ? std::nullopt : facets.placeOn(now);
            const auto own = std::ranges::find_if(
                old[face], [&](const OldFace& each) { return !place || each.contains(*place); });
            // The first face that contains the place counts even if it has no look; the piece then
            // stays plain, though a coloured face lies beneath.
            if (const PartLook* const look = own == old[face].end() ? nullptr : own->look())
                carry(dressed.looks, *look, now);
        }
    // Edges go in two steps, from the bodies to the made shape and from there to the imprinted
    // one. Where edges of two bodies became one, the earlier body's look stays.
    PartLooks edges;
    for (std::size_t i = 0; i < bodies.size(); ++i)
        if (shapes[i])
            carryEdges(edges, *made, bodies[i].looks, *shapes[i],
                       known.empty() ? partsNow(*shapes[i], *made) : std::optional(known[i]));
    carryEdges(dressed.looks, *dressed.shape, edges, *made, parted);
    return dressed;
}

void writeLooks(ZrDbDwgFiler& filer, const PartLooks& looks)
{
    // The order and types here must match what readLooks takes.
    filer.writeUInt(looks.size());
    for (const PartLook& look : looks) {
        filer.writeByte(look.kind);
        filer.writeInt(look.number);
        filer.writeColor(look.colour);
        filer.writeHardPointerId(look.material);
    }
}

PartLooks readLooks(ZrDbDwgFiler& filer, const SharedShape& shape)
{
    PartLooks looks;
    const std::uint64_t count = filer.readUInt();
    // A look takes at least one byte, so a greater count can't be true. The status set here also
    // keeps the loop from starting.
    if (count > filer.bytesLeft())
        filer.setFilerStatus(Zorv::eUnreadable);
    for (std::uint64_t i = 0; i < count && filer.filerStatus() == Zorv::eOk; ++i) {
        PartLook look;
        look.kind = filer.readByte() == PartLook::Edge ? PartLook::Edge : PartLook::Face;
        look.number = static_cast<int>(filer.readInt());
        look.colour = filer.readColor().entityColor();
        look.material = filer.readHardPointerId();
        // Without a shape no number is valid: the looks are still read, so that the filer moves
        // past them, but none is kept.
        const std::size_t parts = !shape                        ? 0
                                  : look.kind == PartLook::Edge ? shape->tables().edges.size()
                                                                : shape->tables().faces.size();
        // Others use the number as an index into the shape's tables, so one outside them must not
        // get in.
        if (look.number >= 0 && static_cast<std::size_t>(look.number) < parts)
            looks.push_back(look);
    }
    return looks;
}

} // namespace zr
