// OFFSETEDGE: a curve that runs beside the border of a flat face.
#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/nurbs.h"
#include "input/ZrEdOsnapDisabler.h"
#include "questions/questions.h"
#include "requests/typed_sizes.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/private/kept_size.h"
#include "solidediting/private/made_curves.h"
#include "solidediting/solid_commands.h"
#include "trimming/OffsetOrientation.h"

namespace
{
using Edges = zr::FaceCurves;

bool isRound = false; // corners; these stay from one run to the next
double lastDistance = 0;

ZrString cornerName()
{
    return rcCoreMsg(isRound ? Message::RoundCorners : Message::SharpCorners);
}

// What a polyline can't hold becomes one spline.
Curve splineOf(const Edges& edges, const ZrGeVector3d& normal)
{
    // Needs at least one edge; `joined` comes here with two or more.
    const double tolerance = ZrGeContext::gTol.equalPoint();
    ZrGeNurbCurve3d whole = ZrGeNurbCurve3d::fromCurve(*edges.front());
    std::vector<bool> isTaken(edges.size());
    isTaken[0] = true;
    // A piece may touch only after another has been joined, so the rest are tried again in each
    // round. As long as the curve can grow, a round adds at least one piece, so one round less
    // than there are edges is enough.
    for (std::size_t round = 1; round < edges.size(); ++round)
        for (std::size_t i = 1; i < edges.size(); ++i) {
            ZrGeNurbCurve3d piece = ZrGeNurbCurve3d::fromCurve(*edges[i]);
            // Tried as it runs, then reversed, as the edges of a loop needn't all run the same
            // way.
            if (!isTaken[i])
                isTaken[i] = whole.join(piece, tolerance) || (piece.reverse(), whole.join(piece, tolerance));
        }
    // A piece left over would mean a border with a gap, so there is none at all then.
    return std::ranges::all_of(isTaken, std::identity()) ? curveOf(whole, &normal) : nullptr;
}

Curve joined(const Edges& edges, const ZrGeVector3d& normal)
{
    std::vector<Curve> curves = curvesOf(edges, &normal);
    // A single curve, such as the circle round a hole, keeps its type. `bordersOf` drops a null.
    if (curves.size() < 2)
        return curves.empty() ? nullptr : std::move(curves.front());
    Curve polyline = polylineOf(curves);
    return polyline ? std::move(polyline) : splineOf(edges, normal);
}

// One for each border: the outer one, and those of holes. Bent faces have none.
std::vector<Curve> bordersOf(const zr::Shape& shape, int number)
{
    const zr::ShapeTables& tables = shape.tables();
    const zr::ShapeTables::Face& face = tables.faces[static_cast<std::size_t>(number)];
    const zr::Form& surface = tables.surfaces[static_cast<std::size_t>(face.surface)];
    std::vector<Curve> borders;
    if (surface.kind != zr::Form::Plane)
        return borders;
    // The numbers of a plane hold a point in 0 to 2 and the normal in 3 to 5. A reversed face
    // looks the other way, and its borders get the opposite normal.
    const ZrGeVector3d normal(surface.numbers[3], surface.numbers[4], surface.numbers[5]);
    for (const auto& loop : face.loops) {
        Edges edges;
        for (const zr::ShapeTables::Use& use : loop)
            if (auto edge = shape.edgeCurve(use.edge))
                edges.push_back(std::move(edge));
        if (Curve border = joined(edges, face.isReversed ? -normal : normal))
            borders.push_back(std::move(border));
    }
    return borders;
}

class BesideFace
{
public:
    BesideFace(const zr::Shape& shape, int face) : m_borders(bordersOf(shape, face)) {}

    bool isPossible() const
    {
        return !m_borders.empty() &&
               OffsetOrientation(*m_borders.front()).fit() == OffsetOrientation::Fit::Good;
    }
    // On the point's side of the border that is nearest to it; through the point, unless the distance is
    // given. Null: there is none.
    Curve through(const ZrGePoint3d& point, const double* distance = nullptr) const
    {
        const ZrDbCurve* nearest = nullptr;
        double offset = INFINITY;
        for (const Curve& border : m_borders) {
            const OffsetOrientation sides(*border);
            const double here = sides.signedDistanceTo(sides.inPlane(point));
            // Compared without sign, but kept with it, as the sign tells the side on which the
            // point lies.
            if (std::abs(here) < std::abs(offset)) {
                offset = here;
                nearest = border.get();
            }
        }
        // A point on the border itself has no side, so even a given distance couldn't be laid off.
        if (!nearest || offset == 0)
            return nullptr;
        ZrArray<void*> made;
        // Takes the size from the given distance and the side from the point: an offset of -3 with
        // a distance of 5 becomes -5.
        nearest->getOffsetCurves(distance ? std::copysign(*distance, offset) : offset, made,
                                 isRound ? ZrGe::kFillet : ZrGe::kExtend);
        // Takes over what was made before anything is chosen, so that further pieces of an offset
        // that falls apart are deleted and not leaked.
        std::vector<Curve> curves;
        for (void* const each : made)
            curves.emplace_back(ZrDbCurve::cast(static_cast<ZrDbEntity*>(each)));
        return curves.empty() ? nullptr : std::move(curves.front());
    }

private:
    std::vector<Curve> m_borders;
};

Answer askSide(const BesideFace& face, unsigned question, const double* distance, Curve& curve)
{
    LocalPoint point;
    // Has to live while the question is open, and is read after it. A number that was typed then
    // takes the place of `distance`.
    const NumbersAreSizes numbers;
    const auto offset = [&](const double* from) { return face.through(inWorld(point), from); };
    // The preview goes by the distance known beforehand; a typed one counts once the question is
    // answered.
    const Answer answer = askPoint(question, point, {.preview = [&] { return offset(distance); }});
    const std::optional<double> typed = numbers.given();
    if (answer.isGiven())
        curve = offset(typed ? &*typed : distance);
    return answer;
}

void askCorner()
{
    const Answer answer = askWord({Message::AskEdgeCorner, cornerName()});
    // Any other answer leaves the corners as they are.
    if (answer.isOption())
        isRound = answer.is(L"Round");
}

// False: the command ends.
bool offsetFrom(const BesideFace& face)
{
    // Goes round again only after the corners were asked for; each other way returns.
    for (;;) {
        Curve curve;
        Answer answer = askSide(face, Message::AskThroughPoint, nullptr, curve);
        if (answer.is(L"Corner")) {
            askCorner();
            continue;
        }
        // `lastDistance` is changed in place, so the next run offers it as its default.
        if (answer.is(L"Distance") && askSizeAnew(Message::AskEdgeOffset, lastDistance))
            answer = askSide(face, Message::AskEdgeSide, &lastDistance, curve);
        if (!answer.isGiven())
            return false;
        // A failed offset is told, yet doesn't end the command: the next face is asked for.
        if (!curve || !addToDrawing(std::move(curve)))
            say(Message::NoSuchEdgeOffset);
        return true;
    }
}
} // namespace

void offsetEdgeCmd()
{
    say(Message::EdgeCornersNow, cornerName());
    const ZrEdOsnapDisabler clicksStayWhereTheyAre;
    PickedPart part;
    while (pickFace(Message::AskFlatFace, part, FacesOf::SurfacesToo).isGiven()) {
        // An answer may be given and still have hit no face; the number is negative then, and the
        // question comes again.
        const zr::SharedShape shape = part.number < 0 ? nullptr : shapeOfAny(part.solid);
        if (!shape) {
            say(Message::NoFaceThere);
            continue;
        }
        const BesideFace face(*shape, part.number);
        if (!face.isPossible())
            say(Message::NoSuchEdgeOffset);
        else if (!offsetFrom(face))
            return;
    }
}
