#include "modeler/part_looks.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <utility>

#include "database/ZrDbDwgFiler.h"
#include "geometry/curves3d.h"
#include "modeler/drawn_facets.h"
#include "modeler/shape/facet_normals.h"
#include "modeler/shape/numbers.h"
#include "modeler/shape/same_parts.h"

namespace zr
{
namespace
{

constexpr double near = 1e-6;

const ShapeTables::Face& faceOf(const Shape& shape, int face)
{
    return shape.tables().faces[static_cast<std::size_t>(face)];
}
const Form& surfaceOf(const Shape& shape, int face)
{
    return shape.tables().surfaces[static_cast<std::size_t>(faceOf(shape, face).surface)];
}

ZrGeVector3d vectorIn(const Form& form, std::size_t from)
{
    return {form.numbers[from], form.numbers[from + 1], form.numbers[from + 2]};
}

ZrGeVector3d tipOf(const Form& cone)
{
    return vectorIn(cone, 0) - vectorIn(cone, 3) * (cone.numbers[10] / std::tan(cone.numbers[11]));
}

// Of the same outline, at any height.
bool isExtrudedAlike(const Form& a, const Form& b)
{
    Numbers one(a.numbers), other(b.numbers);
    const ZrGeVector3d way = one.vector();
    if (!way.isParallelTo(other.vector()) || one.count() != Form::Spline || other.count() != Form::Spline)
        return false;
    const SplineNumbers line(one, 3), otherLine(other, 3);
    if (line.degree != otherLine.degree || line.knots != otherLine.knots || line.weights != otherLine.weights)
        return false;
    for (std::size_t i = 0; i + 2 < line.poles.size(); i += 3) {
        const ZrGeVector3d aside(line.poles[i] - otherLine.poles[i],
                                 line.poles[i + 1] - otherLine.poles[i + 1],
                                 line.poles[i + 2] - otherLine.poles[i + 2]);
        if (aside.crossProduct(way.normal()).length() > near)
            return false;
    }
    return true;
}

} // namespace

bool isSameSurface(const Form& a, const Form& b)
{
    constexpr std::size_t sizes = 10; // behind the frame
    if (a.kind != b.kind || a.numbers.size() != b.numbers.size())
        return false;
    const auto areSame = [&](std::size_t from) {
        return std::equal(a.numbers.begin() + static_cast<std::ptrdiff_t>(from), a.numbers.end(),
                          b.numbers.begin() + static_cast<std::ptrdiff_t>(from),
                          [](double x, double y) { return std::abs(x - y) < near; });
    };
    if (a.kind < Form::Plane || a.kind > Form::Torus)
        return areSame(0) || (a.kind == Form::Extruded && isExtrudedAlike(a, b));
    const ZrGeVector3d normal = vectorIn(a, 3), aside = vectorIn(a, 0) - vectorIn(b, 0);
    const bool isAlong = normal.isParallelTo(vectorIn(b, 3));
    switch (a.kind) {
    case Form::Plane: return isAlong && std::abs(aside.dotProduct(normal)) < near;
    case Form::Cylinder:
        return isAlong && areSame(sizes) && (aside - normal * aside.dotProduct(normal)).length() < near;
    case Form::Cone:
        return isAlong && std::abs(std::abs(a.numbers[11]) - std::abs(b.numbers[11])) < near &&
               (tipOf(a) - tipOf(b)).length() < near;
    case Form::Sphere: return areSame(sizes) && aside.length() < near;
    default: return isAlong && areSame(sizes) && aside.length() < near;
    }
}

ZrGePoint3d middleOfFace(const Shape& shape, int face)
{
    ZrGeVector3d sum;
    int count = 0;
    for (const int edge : shape.edgesOf(face)) {
        const ShapeTables::Edge& row = shape.tables().edges[static_cast<std::size_t>(edge)];
        for (const int corner : {row.start, row.end}) // whichever way the face runs along it
            if (corner >= 0) {
                sum += shape.tables().vertices[static_cast<std::size_t>(corner)].point.asVector();
                ++count;
            }
    }
    return ZrGePoint3d() + sum / std::max(count, 1);
}

std::vector<int> facesInSurface(const Shape& shape, const Shape& other, int face)
{
    std::vector<int> found;
    for (int own = 0; own < static_cast<int>(shape.tables().faces.size()); ++own)
        if (isSameSurface(surfaceOf(shape, own), surfaceOf(other, face)))
            found.push_back(own);
    return found;
}

int faceLike(const Shape& shape, const Shape& other, int face)
{
    const std::vector<int> found = facesInSurface(shape, other, face);
    const auto nearest = std::ranges::min_element(
        found, {}, [&](int own) { return middleOfFace(shape, own).distanceTo(middleOfFace(other, face)); });
    return nearest == found.end() ? -1 : *nearest;
}

// A ray from a little beside, which no face is likely to contain, meets the point.
std::vector<int> facesAt(const SharedShape& shape, const ZrGePoint3d& point)
{
    const ZrGeVector3d way = ZrGeVector3d(0.6, 0.3, 0.74).normal();
    const double reach = (shape->box().maxPoint() - shape->box().minPoint()).length() * 1e-3;
    std::vector<int> faces;
    ZrGeBoundBlock3d room = shape->box().box();
    if (!room.swell(reach).contains(point)) // most of many pieces lie elsewhere
        return faces;
    for (const RayHit& hit : shapeKernel()->rayHits(shape, point - way * reach, way))
        if (std::abs(hit.distance - reach) < reach * 1e-3)
            faces.push_back(hit.face);
    return faces;
}

int edgeLike(const Shape& shape, const Shape& other, int edge)
{
    const std::unique_ptr<ZrGeCurve3d> curve = other.edgeCurve(edge);
    if (!curve)
        return -1;
    const ZrGeInterval range = curve->interval();
    const double half = range.lowerBound() + range.length() / 2, beside = half + range.length() * 1e-3;
    const ZrGePoint3d middle = curve->evalPoint(half), next = curve->evalPoint(beside);
    // One that only ends there runs another way.
    const double least = std::max(near, 0.01 * middle.distanceTo(next));
    for (int own = 0; own < static_cast<int>(shape.tables().edges.size()); ++own)
        if (const auto candidate = shape.edgeCurve(own);
            candidate && candidate->distanceTo(middle) < near && candidate->distanceTo(next) < least)
            return own;
    return -1;
}

bool isNumberedAlike(const Shape& a, const Shape& b)
{
    const ShapeTables &one = a.tables(), &other = b.tables();
    const auto isSameEdge = [&](const ShapeTables::Edge& x, const ShapeTables::Edge& y) {
        const bool areLines = x.curve >= 0 && y.curve >= 0;
        return x.start == y.start && x.end == y.end && areLines == (x.curve >= 0 || y.curve >= 0) &&
               (!areLines || one.curves[static_cast<std::size_t>(x.curve)].kind ==
                                 other.curves[static_cast<std::size_t>(y.curve)].kind);
    };
    const auto isSameFace = [&](const ShapeTables::Face& x, const ShapeTables::Face& y) {
        const auto isSameLoop = [](const auto& loop, const auto& otherLoop) {
            return std::ranges::equal(loop, otherLoop, {}, &ShapeTables::Use::edge, &ShapeTables::Use::edge);
        };
        return one.surfaces[static_cast<std::size_t>(x.surface)].kind ==
                   other.surfaces[static_cast<std::size_t>(y.surface)].kind &&
               std::ranges::equal(x.loops, y.loops, isSameLoop);
    };
    return std::ranges::equal(one.edges, other.edges, isSameEdge) &&
           std::ranges::equal(one.faces, other.faces, isSameFace);
}

namespace
{

// What has changed itself is the nearest part that is as new, if none came or went.
template <class IsNew, class Distance> int nearestNew(int count, const Distance& distance, const IsNew& isNew)
{
    std::vector<std::pair<double, int>> candidates;
    for (int each = 0; each < count; ++each)
        if (const double way = distance(each); std::isfinite(way))
            candidates.emplace_back(way, each);
    std::ranges::sort(candidates);
    const auto found =
        std::ranges::find_if(candidates, [&](const auto& candidate) { return isNew(candidate.second); });
    return found == candidates.end() ? -1 : found->second;
}

std::optional<ZrGePoint3d> middleOfEdge(const Shape& shape, int edge)
{
    const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
    if (!curve)
        return {};
    const ZrGeInterval range = curve->interval();
    return curve->evalPoint(range.lowerBound() + range.length() / 2);
}

Form::Kind kindOfEdge(const Shape& shape, int edge)
{
    const int curve = shape.tables().edges[static_cast<std::size_t>(edge)].curve;
    return shape.tables().curves[static_cast<std::size_t>(curve)].kind;
}

} // namespace

int faceBeyondChange(const Shape& shape, const Shape& other, int face)
{
    const std::size_t count = shape.tables().faces.size();
    const int same = faceLike(shape, other, face);
    if (same >= 0 || count != other.tables().faces.size())
        return same;
    const ZrGePoint3d middle = middleOfFace(other, face);
    const auto distance = [&](int own) {
        return surfaceOf(shape, own).kind == surfaceOf(other, face).kind
                   ? middleOfFace(shape, own).distanceTo(middle)
                   : INFINITY;
    };
    return nearestNew(static_cast<int>(count), distance,
                      [&](int own) { return faceLike(other, shape, own) < 0; });
}

int edgeBeyondChange(const Shape& shape, const Shape& other, int edge)
{
    const std::size_t count = shape.tables().edges.size();
    const int same = edgeLike(shape, other, edge);
    const auto middle = middleOfEdge(other, edge);
    if (same >= 0 || !middle || count != other.tables().edges.size())
        return same;
    const auto distance = [&](int own) {
        const auto candidate = middleOfEdge(shape, own);
        return candidate && kindOfEdge(shape, own) == kindOfEdge(other, edge) ? candidate->distanceTo(*middle)
                                                                              : INFINITY;
    };
    return nearestNew(static_cast<int>(count), distance,
                      [&](int own) { return edgeLike(other, shape, own) < 0; });
}

namespace
{

ZrGeVector3d outwardOf(const Shape& shape, int face)
{
    const ZrGeVector3d normal = vectorIn(surfaceOf(shape, face), 3);
    return faceOf(shape, face).isReversed ? -normal : normal;
}

// A flat face that was pulled out of what lies round it, or pushed in. Below 0: there is none.
int pulledFace(const Shape& before, int face, const Shape& after)
{
    if (surfaceOf(before, face).kind != Form::Plane)
        return -1;
    const ZrGeVector3d outward = outwardOf(before, face);
    const auto distance = [&](int now) {
        const ZrGeVector3d way = middleOfFace(after, now) - middleOfFace(before, face);
        const double along = std::abs(way.dotProduct(outward));
        const bool isPulled = surfaceOf(after, now).kind == Form::Plane &&
                              outwardOf(after, now).isEqualTo(outward) && way.length() < 1.5 * along;
        return isPulled ? along : INFINITY;
    };
    return nearestNew(static_cast<int>(after.tables().faces.size()), distance,
                      [&](int now) { return faceLike(before, after, now) < 0; });
}

bool hasAny(const PartLooks& looks, PartLook::Kind kind)
{
    return std::ranges::any_of(looks, [=](const PartLook& look) { return look.kind == kind; });
}

bool areLookedAlike(const PartLook* a, const PartLook* b)
{
    static const PartLook usual;
    const PartLook &one = a ? *a : usual, &other = b ? *b : usual;
    return one.colour == other.colour && one.material == other.material;
}

// A body on whose faces those of others may lie.
class Ground
{
public:
    explicit Ground(const DressedShape& body) : m_body(body), m_facets(body.shape) {}

    const Shape& shape() const { return *m_body.shape; }
    const PartLook* lookOf(PartLook::Kind kind, int number) const
    {
        return findLook(m_body.looks, kind, number);
    }
    bool hasEdgeLooks() const { return hasAny(m_body.looks, PartLook::Edge); }
    int faceCount() const { return static_cast<int>(shape().tables().faces.size()); }

    bool contains(int face, const ZrGePoint3d& place)
    {
        const double beside = surfaceOf(shape(), face).kind == Form::Plane
                                  ? near
                                  : near + 2 * drawnDeviation(shape()); // both have facets
        return m_facets.nearest(face, place, beside).distance <= beside;
    }
    // Below 0: the other one's lies on none.
    int faceBelow(Ground& other, int face)
    {
        const auto place = other.m_facets.placeOn(face);
        for (int own = 0; place && own < faceCount(); ++own)
            if (mayLieOn(surfaceOf(shape(), own), surfaceOf(other.shape(), face)) && contains(own, *place))
                return own;
        return -1;
    }

private:
    // Splines may have come from anything.
    static bool mayLieOn(const Form& a, const Form& b)
    {
        return isSameSurface(a, b) || std::max(a.kind, b.kind) > Form::Torus;
    }

    const DressedShape& m_body;
    FacetNormals m_facets;
};
using Grounds = std::vector<std::unique_ptr<Ground>>;

struct FaceOfGround {
    Ground* body;
    int face;

    bool looksLike(const FaceOfGround& other) const
    {
        return areLookedAlike(body->lookOf(PartLook::Face, face),
                              other.body->lookOf(PartLook::Face, other.face));
    }
    bool contains(const ZrGePoint3d& place) const { return body->contains(face, place); }
};
using FacesOfGround = std::vector<FaceOfGround>;

// Of several that lie on each other the first is seen.
bool isHidden(const FacesOfGround& parts, const FaceOfGround& part, int edge, const ZrGePoint3d& middle)
{
    return std::any_of(parts.data(), &part, [&](const FaceOfGround& other) {
        return other.contains(middle) && edgeLike(other.body->shape(), part.body->shape(), edge) < 0;
    });
}

// Plates beside each other have one face, though one is red.
std::vector<std::unique_ptr<ZrGeCurve3d>> lostBorders(Ground& made, const Grounds& bodies)
{
    std::map<int, FacesOfGround> merged;
    for (const auto& body : bodies)
        for (int face = 0; face < body->faceCount(); ++face)
            if (const int now = made.faceBelow(*body, face); now >= 0)
                merged[now].push_back({body.get(), face});
    std::vector<std::unique_ptr<ZrGeCurve3d>> borders;
    std::vector<ZrGePoint3d> middles;
    for (const auto& [now, parts] : merged) {
        if (std::ranges::all_of(parts, [&](const auto& part) { return part.looksLike(parts[0]); }))
            continue;
        for (const FaceOfGround& part : parts)
            for (const int edge : part.body->shape().edgesOf(part.face)) {
                const auto middle = middleOfEdge(part.body->shape(), edge);
                const auto differs = [&](const FaceOfGround& other) {
                    return !other.looksLike(part) && other.contains(*middle);
                };
                const auto isThere = [&](const ZrGePoint3d& known) { return known.isEqualTo(*middle); };
                if (!middle || std::ranges::any_of(middles, isThere) ||
                    std::ranges::none_of(parts, differs) || isHidden(parts, part, edge, *middle))
                    continue;
                borders.push_back(part.body->shape().edgeCurve(edge));
                middles.push_back(*middle);
            }
    }
    return borders;
}

SharedShape withBorders(const SharedShape& made, const Grounds& bodies)
{
    const DressedShape plain{made, {}};
    Ground ground(plain);
    const auto borders = lostBorders(ground, bodies);
    Curves curves;
    for (const auto& each : borders)
        curves.push_back(each.get());
    const SharedShape parted = curves.empty() ? nullptr : shapeKernel()->imprinted(made, curves).shape;
    return parted ? parted : made;
}

} // namespace

const PartLook* findLook(const PartLooks& looks, PartLook::Kind kind, int number)
{
    const auto found = std::ranges::find_if(
        looks, [=](const PartLook& look) { return look.kind == kind && look.number == number; });
    return found == looks.end() ? nullptr : &*found;
}

PartLook& lookFor(PartLooks& looks, PartLook::Kind kind, int number)
{
    const PartLook* const known = findLook(looks, kind, number);
    return known ? looks[static_cast<std::size_t>(known - looks.data())]
                 : looks.emplace_back(PartLook{kind, number, PartLook::byLayer(), {}});
}

PartLooks carriedLooks(const PartLooks& looks, const Shape& before, const Shape& after)
{
    if (looks.empty() || isNumberedAlike(before, after))
        return looks;
    PartLooks carried;
    std::vector<const PartLook*> known;
    const auto add = [&](const PartLook* look, int number) {
        if (!look || number < 0)
            return;
        carried.push_back(*look);
        carried.back().number = number;
        known.push_back(look);
    };
    const auto carry = [&](PartLook::Kind kind, std::size_t count, const auto& find) {
        for (int number = 0; hasAny(looks, kind) && number < static_cast<int>(count); ++number)
            add(findLook(looks, kind, find(before, after, number)), number);
    };
    carry(PartLook::Face, after.tables().faces.size(), faceBeyondChange);
    for (const PartLook& look : looks)
        if (look.kind == PartLook::Face && !std::ranges::count(known, &look))
            add(&look, pulledFace(before, look.number, after));
    carry(PartLook::Edge, after.tables().edges.size(), edgeLike);
    return carried;
}

DressedShape dressedAs(const SharedShape& made, const std::vector<DressedShape>& bodies)
{
    if (!made || std::ranges::all_of(bodies, [](const auto& body) { return body.looks.empty(); }))
        return {made, {}};
    Grounds grounds;
    for (const DressedShape& body : bodies)
        if (body.shape)
            grounds.push_back(std::make_unique<Ground>(body));
    DressedShape dressed{withBorders(made, grounds), {}};
    Ground ground(dressed);
    const auto carry = [&](PartLook::Kind kind, int number, const auto& find) {
        for (const auto& body : grounds)
            if (const int old = find(*body, number); old >= 0) {
                if (const PartLook* const look = body->lookOf(kind, old)) {
                    dressed.looks.push_back(*look);
                    dressed.looks.back().number = number;
                }
                return;
            }
    };
    for (int face = 0; face < ground.faceCount(); ++face)
        carry(PartLook::Face, face, [&](Ground& body, int own) { return body.faceBelow(ground, own); });
    for (int edge = 0; edge < std::ssize(dressed.shape->tables().edges); ++edge)
        carry(PartLook::Edge, edge, [&](Ground& body, int own) {
            return body.hasEdgeLooks() ? edgeLike(body.shape(), *dressed.shape, own) : -1;
        });
    return dressed;
}

void writeLooks(ZrDbDwgFiler& filer, const PartLooks& looks)
{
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
    if (count > filer.bytesLeft())
        filer.setFilerStatus(Zorv::eUnreadable);
    for (std::uint64_t i = 0; i < count && filer.filerStatus() == Zorv::eOk; ++i) {
        PartLook look;
        look.kind = filer.readByte() == PartLook::Edge ? PartLook::Edge : PartLook::Face;
        look.number = static_cast<int>(filer.readInt());
        look.colour = filer.readColor().entityColor();
        look.material = filer.readHardPointerId();
        const std::size_t parts = !shape                        ? 0
                                  : look.kind == PartLook::Edge ? shape->tables().edges.size()
                                                                : shape->tables().faces.size();
        if (look.number >= 0 && static_cast<std::size_t>(look.number) < parts)
            looks.push_back(look);
    }
    return looks;
}

} // namespace zr
