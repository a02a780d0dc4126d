// The interface of the library: each call goes to one of the files beside this one.
#include <algorithm>
#include <cmath>
#include <iterator>

#include <Message.hxx>
#include <Message_Messenger.hxx>
#include <Message_PrinterOStream.hxx>

#include "geometry/matrices.h"
#include "kernel/bodies/areas.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/imprints.h"
#include "kernel/bodies/leaning_bodies.h"
#include "kernel/bodies/meshes.h"
#include "kernel/bodies/path_lofts.h"
#include "kernel/bodies/primitives.h"
#include "kernel/bodies/sections.h"
#include "kernel/bodies/sweeps.h"
#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/corner_moves.h"
#include "kernel/edits/edits.h"
#include "kernel/edits/expected_blends.h"
#include "kernel/edits/face_changes.h"
#include "kernel/edits/face_removal.h"
#include "kernel/edits/roundings.h"
#include "kernel/exchange/sat_in.h"
#include "kernel/exchange/sat_out.h"
#include "kernel/facets/facets.h"
#include "kernel/facets/isolines.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/journal.h"
#include "kernel/forms/kept_body.h"
#include "kernel/forms/points.h"
#include "kernel/forms/same_directions.h"
#include "kernel/forms/same_numbers.h"
#include "kernel/forms/sharp_seams.h"
#include "kernel/forms/spline_faces.h"
#include "kernel/guard/guarded.h"
#include "kernel/guard/patience.h"
#include "kernel/guard/usual_size.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_curves.h"
#include "kernel/sheets/neighbours.h"
#include "kernel/sheets/nets.h"
#include "kernel/sheets/sheet_edits.h"
#include "kernel/sheets/sheet_spans.h"
#include "kernel/sheets/sheets.h"
#include "kernel/walls/hollows.h"
#include "modeler/shape/same_parts.h"
#include "modeler/shape_kernel.h"

namespace zr::kernel
{
namespace
{

// Edits of edges and faces may end in bodies that no solid has, and say nothing.
template <class Work> ShapeResult checkedShape(const Work& work)
{
    // The guard lies round the checks as well as the work: what throws while a damaged body is
    // looked at also ends as eNoSuchShape. The work has to return a ShapeResult, so callers with a
    // bare body wrap it in shapeOf first.
    return guardedShape([&]() -> ShapeResult {
        const ShapeResult result = work();
        // A failure keeps the status the work gave it. atSizes depends on that: it must still see
        // eCancelled or eStopped.
        if (!result.shape)
            return result;
        // Surfaces are turned away here even if they are sound, so work that may start from a
        // sheet goes through ofSameKind.
        if (!result.shape->isSolid() || !isSound(bodyOf(*result.shape)))
            return {Zorv::eNoSuchShape, nullptr};
        // A sound solid can still have a fault. Its status goes on without the shape, so the
        // caller learns the reason and can't use the body by mistake.
        const Zorv::ErrorStatus fault = faultOf(*result.shape);
        return fault == Zorv::eOk ? result : ShapeResult{fault, nullptr};
    });
}

// The same with surfaces.
template <class Work> ShapeResult checkedSheet(const Work& work)
{
    // Other than in checkedShape, the work gives what shapeOf takes, and any status shapeOf fails
    // with becomes eNoSuchShape below.
    return guardedShape([&]() -> ShapeResult {
        const ShapeResult result = shapeOf(work());
        // A body without faces, such as one of loose edges, isn't solid either, so the faces have
        // to be asked for separately.
        const bool isSheet =
            result.shape && !result.shape->isSolid() && !result.shape->tables().faces.empty();
        return isSheet && isSound(bodyOf(*result.shape)) ? result : ShapeResult{Zorv::eNoSuchShape, nullptr};
    });
}

// With a body of its own, made from the tables.
SharedShape ownCopy(const SharedShape& shape)
{
    // The constructor gets nothing but the tables. The numbers and the mark of being proven are
    // set afterwards, or the copy would lose them.
    auto own = std::make_shared<Shape>(shape->tables());
    own->setNumbers(shape->numbers());
    if (shape->isProven())
        own->setProven();
    return own;
}

// What the kernel has led along a path keeps marks of it, and parts get lost when it is united with others. A
// body that is made from the tables has none.
ShapeResult madeAnew(const ShapeResult& result)
{
    // A failed result has no tables to copy and goes on as it is, status included.
    return result.shape ? ShapeResult{result.status, ownCopy(result.shape)} : result;
}

// Colours of edges, and whatever else knows them by their numbers, stay with them.
ShapeResult numberedAs(const SharedShape& before, const ShapeResult& made)
{
    // The qualified name reaches the function of the outer namespace; unqualified it would find
    // this one first. Null means that the old numbers can't be carried over: then the shape is
    // still good and keeps those it has.
    const SharedShape known = made.shape ? kernel::numberedAs(*before, made.shape) : nullptr;
    return known ? ShapeResult{made.status, known} : made;
}

// For work that takes a SharedShape and gives one back, or null. It gets a copy, the result is
// checked, and a fault found in it becomes the status. Unlike checkedShape it doesn't ask whether
// the result is a solid.
template <class Work> ShapeResult editedShape(const SharedShape& solid, const Work& work)
{
    // The work gets this copy, so that whatever the kernel does to the body it edits stays away
    // from the one the caller holds.
    const SharedShape own = ownCopy(solid);
    const auto edit = [&]() -> ShapeResult {
        const SharedShape made = work(own);
        // The null has to be asked for first, since bodyOf needs a shape.
        if (!made || !isSound(bodyOf(*made)))
            return {Zorv::eNoSuchShape, nullptr};
        const Zorv::ErrorStatus fault = faultOf(*made);
        return {fault, fault == Zorv::eOk ? made : nullptr};
    };
    // The copy is named as the origin, not `solid`, because it is the body the work really started
    // from. The guard is inside, so a throw reaches `recorded` as an ordinary failed result.
    return recorded({own}, [&] { return guardedShape(edit); });
}

// The diagonal of the box round the shape: one of 3 by 4 by 12 has the size 13.
double sizeOf(const Shape& shape)
{
    return (shape.box().maxPoint() - shape.box().minPoint()).length();
}

// The kernel's lengths are made for bodies of some dozens of units: others may fail that work there.
double usualFactor(double size)
{
    // Both limits still count as usual. Beyond them the factor brings the size to usualSize
    // exactly: were that 100, a body of 20000 would get 0.005 and be worked on at 100.
    return size >= leastUsualSize && size <= mostUsualSize ? 1 : usualSize / size;
}

// The work takes the shape and how many times as large it is. The factors are tried in turn, and then none.
template <class Work>
ShapeResult atSizes(const SharedShape& shape, const std::vector<double>& factors, const Work& work)
{
    // The first factor that gives a shape wins. The work may run several times, so it mustn't
    // change what it has captured, and it has to multiply each length of its own by the factor it
    // is given; angles stay as they are.
    for (const double factor : factors) {
        // Not lost: the last line does this one, on the shape itself and without resizing it there
        // and back.
        if (factor == 1)
            continue;
        // If the resizing fails, its result stands in for that of the work, and the next factor
        // has its turn.
        const ShapeResult changed = resized(shape, factor);
        const ShapeResult made = changed.shape ? work(changed.shape, factor) : changed;
        // What was made at 4 times the size comes back by 0.25. A result that can't be brought
        // back counts as a failure of this factor, even though the work itself succeeded.
        if (const ShapeResult back = made.shape ? resized(made.shape, 1 / factor) : made; back.shape)
            return back;
        // These two end everything: work that was broken off must not start again at another size.
        // Any other failure may be due to the size and is tried further.
        if (made.status == Zorv::eCancelled || made.status == Zorv::eStopped)
            return made;
    }
    // This result is final, good or bad. So when all sizes fail, the status the caller sees is the
    // one found at the original size.
    return work(shape, 1);
}

// A shape of usual size is worked on once, as it is. Any other is tried at the usual size first
// and, if that fails, once more at its own.
template <class Work> ShapeResult atAnySize(const SharedShape& shape, const Work& work)
{
    return atSizes(shape, {usualFactor(sizeOf(*shape))}, work);
}

// Where the kernel blends with a spline, that may lie a ten-thousandth of a unit off: much of the rounding
// along a weld that is drawn in meters. `finest` is the smallest radius or distance.
template <class Work> ShapeResult finelyBlended(const SharedShape& shape, double finest, const Work& work)
{
    // The aim is for the finest radius to come near this length once it is enlarged.
    constexpr double fineEnough = 0.1;
    // `missing` is what has to come on top of the usual factor. The second bound keeps the
    // enlarged body within mostUsualSize. It also decides alone if `finest` is zero, as the first
    // quotient is then infinite.
    const double size = sizeOf(*shape), usual = usualFactor(size),
                 missing = std::min(fineEnough / finest, mostUsualSize / size) / usual;
    // Rounded down to a power of two. With a usual factor of 1, a radius of 0.001 and room enough
    // in size, 100 is missing; log2 of that is 6.64, so the factor is 64 and the radius 0.064.
    // Less than double isn't worth it and gives 1.
    const double larger = missing < 2 ? 1 : std::exp2(std::floor(std::log2(missing))); // it rounds nothing
    // All attempts start from this shape, the unscaled one too. The edge numbers the caller gave
    // are used on it, so it has to number its edges as `shape` does.
    const SharedShape aligned = withSameDirections(shape);
    return atSizes(aligned, {usual * larger}, work);
}

// The work gets its shapes, curves and lengths through size.of, and the result goes back through
// the same object. A length that is passed without size.of would be wrong by the factor. Other
// than atSizes, this makes no second attempt at the original size.
template <class Work> ShapeResult atUsualSize(UsualSize size, const Work& make)
{
    return size.back(make(size));
}

ShapeResult combinedWithAll(Combination how, const SharedShape& blank, const std::vector<SharedShape>& tools,
                            double gap = 0)
{
    // Nothing to combine with: the blank itself comes back, not a copy. This also serves `united`
    // with a single shape.
    if (tools.empty())
        return {Zorv::eOk, blank};
    std::vector<SharedShape> all{blank};
    all.insert(all.end(), tools.begin(), tools.end());
    // Blank and tools are handed over together, since they must be resized alike to stay in place
    // against each other.
    return atUsualSize({all, {}}, [&](UsualSize& size) {
        const std::vector<SharedShape> shapes = size.of(all);
        // The resized shapes are the origins here, as their bodies are what the kernel combines.
        return recorded(shapes, [&] {
            return guardedShape([&] {
                std::vector<TopoDS_Shape> bodies;
                for (const SharedShape& shape : shapes)
                    bodies.push_back(bodyOf(*shape));
                // The first body is the blank and the order matters: with Subtract the others are
                // taken from it. The gap is a length and has to be resized with them.
                return combine(how, bodies.front(), {bodies.begin() + 1, bodies.end()}, size.of(gap));
            });
        });
    });
}

// Solids stay solids, surfaces surfaces.
template <class Work> ShapeResult ofSameKind(const SharedShape& body, const Work& work)
{
    return recorded({body}, [&] {
        // The work gives something for shapeOf in both cases. checkedSheet calls that itself,
        // checkedShape wants it done.
        return body->isSolid() ? checkedShape([&] { return shapeOf(work()); }) : checkedSheet(work);
    });
}

// First only the edges asked for; if that fails on a solid, once more by way of roundedWithOthers.
// Surfaces have no second way.
ShapeResult roundedBody(const SharedShape& own, const std::vector<EdgeRadius>& edges)
{
    const ShapeResult alone = ofSameKind(own, [&] { return roundEdges(*own, edges); });
    if (alone.shape || !own->isSolid())
        return alone;
    const ShapeResult together = recorded({own}, [&] {
        return checkedShape([&] { return ShapeResult{Zorv::eOk, roundedWithOthers(own, edges)}; });
    });
    // If both fail, the first status is told. That also keeps back the eOk without a shape that a
    // null from roundedWithOthers would lead to.
    return together.shape ? together : alone;
}

// What isn't as the edges tell is refused, as what the kernel doesn't find.
ShapeResult judged(const ShapeResult& made, const SharedShape& before, const std::vector<EdgeRadius>& edges,
                   const BevelReach* bevel = nullptr)
{
    // It reads made.shape, so it may only be called where there is one.
    const auto isWrong = [&] { return isBlendedWrongly(*made.shape, *before, edges, bevel); };
    // With a shape, only solids are judged, and a judgement that throws counts in favour of the
    // shape. Without one, only eNoSuchShape is reworded; a cancelled or stopped blend keeps its
    // status, which atSizes looks for.
    const bool isRefused =
        made.shape ? before->isSolid() && guarded(isWrong, false) : made.status == Zorv::eNoSuchShape;
    // As this runs inside the attempts of atSizes, a wrong blend loses its shape here and the next
    // size is tried.
    return isRefused ? ShapeResult{Zorv::eBlendTooLarge, nullptr} : made;
}

// Letters and other areas that lie apart in one region: the kernel makes a body of one at a time.
template <class Work> ShapeResult ofEachPart(const SharedShape& area, const Work& work)
{
    const std::vector<TopoDS_Face> parts = facesOf(bodyOf(*area));
    // A single region is passed on as it came, without making a new shape of its face.
    if (parts.size() == 1)
        return work(area);
    // This stands if the area has no face at all.
    ShapeResult whole{Zorv::eNothingThere, nullptr};
    for (const TopoDS_Face& part : parts) {
        const ShapeResult body = work(shapeOf(part).shape);
        // One part that fails ends the whole: no body comes back in which a letter is missing.
        if (!body.shape)
            return body;
        // The first body starts the whole and each later one is united with it: of three letters
        // A, B and C first A, then A with B, then those with C.
        whole = whole.shape ? combine(Combination::Unite, bodyOf(*whole.shape), bodyOf(*body.shape)) : body;
        if (!whole.shape)
            return whole;
    }
    return whole;
}

// For an area of one face, as ofEachPart supplies it. The exact body is tried first, within a time
// limit, then one fitted along the curves. If there is neither, the last line chooses the reason
// to tell.
ShapeResult leaningBody(const SharedShape& area, const ZrGeVector3d& way, double taper)
{
    // Sides that lean can keep the kernel busy without end.
    constexpr std::chrono::milliseconds forExactOnes(1000);
    // Shared, not local: should the work still be running when the time is up, it writes into a
    // result that it keeps alive itself, not into the stack of a call that has ended.
    const auto exactly = std::make_shared<ShapeResult>(Zorv::eNoSuchShape, nullptr);
    // The copy is made while the lambda is built, before the work begins, so the work doesn't
    // touch the body of the caller's area.
    const bool isTried = isDoneWithin(forExactOnes, [=, own = ownCopy(area)] {
        *exactly = guardedShape([&] { return shapeOf(extrude(bodyOf(*own), way, taper)); });
    });
    // The shared result may be read only if the work has finished; otherwise it could be written
    // to at that moment.
    const ShapeResult exact = isTried ? *exactly : ShapeResult{Zorv::eNoSuchShape, nullptr};
    // That nothing is there is an answer too, and the fitted way isn't asked after it. Other
    // failures go on to it.
    if (exact.shape || exact.status == Zorv::eNothingThere)
        return exact;
    // Only the first face is taken, so an area of several would lose the rest here.
    const ShapeResult fitted = guardedShape([&] {
        return shapeOf(
            leaningAlongCurves(facesOf(bodyOf(*area)).front(), vectorOf(way), taper, Leaning::Fitted));
    });
    // eNoRadiusLeft already tells the cause and is kept; any other failure leads to the test
    // below.
    if (fitted.shape || fitted.status == Zorv::eNoRadiusLeft)
        return fitted;
    return meetsBelowTop(bodyOf(*area), way, taper) ? ShapeResult{Zorv::eNoRadiusLeft, nullptr} : exact;
}

// It has no fields: each call depends on its arguments and on what the shapes keep. The methods
// put the wrappers above round the real work, resizing outside, then the record, then the checks.
// Those that give lists or values answer a throw with an empty or neutral one, which callers can't
// tell from finding nothing.
class Kernel final : public ShapeKernel
{
public:
    // The default messenger belongs to the whole process, so its printers to streams are gone for
    // other users of the library too. Printers of other kinds stay.
    Kernel() { Message::DefaultMessenger()->RemovePrinters(STANDARD_TYPE(Message_PrinterOStream)); }

    // Here and in the other basic bodies the guard is the only test: sizes that the maker refuses
    // by throwing come back as eNoSuchShape, while the result isn't checked for soundness.
    ShapeResult box(double length, double width, double height) override
    {
        return guardedShape([&] { return shapeOf(makeBox(length, width, height)); });
    }
    ShapeResult wedge(double length, double width, double height) override
    {
        return guardedShape([&] { return shapeOf(makeWedge(length, width, height)); });
    }
    ShapeResult frustum(double height, double xRadius, double yRadius, double topXRadius) override
    {
        return guardedShape([&] { return shapeOf(makeFrustum(height, xRadius, yRadius, topXRadius)); });
    }
    ShapeResult sphere(double radius) override
    {
        return guardedShape([&] { return shapeOf(makeSphere(radius)); });
    }
    ShapeResult torus(double majorRadius, double minorRadius) override
    {
        return guardedShape([&] { return shapeOf(makeTorus(majorRadius, minorRadius)); });
    }
    ShapeResult pyramid(double height, int sides, double radius, double topRadius) override
    {
        return guardedShape([&] { return shapeOf(makePyramid(height, sides, radius, topRadius)); });
    }
    ShapeResult ofMesh(const SharedMesh& mesh, MeshFaces faces) override
    {
        return guardedShape([&] {
            // The member `rounded` would hide the free function, hence the qualified name, here
            // and in the methods below that share a name with theirs. All that isn't Round is
            // facetted, and joined only for FlatAndJoined.
            return shapeOf(faces == MeshFaces::Round ? kernel::rounded(*mesh)
                                                     : facetted(*mesh, faces == MeshFaces::FlatAndJoined));
        });
    }
    ShapeResult transformed(const SharedShape& shape, const ZrGeMatrix3d& matrix) override
    {
        // Moving isn't checked, while the stretching below is, as a solid or as a surface. Both
        // try to keep the old numbers.
        return numberedAs(shape, guardedShape([&] { return shapeOf(moved(bodyOf(*shape), matrix)); }));
    }
    ShapeResult stretched(const SharedShape& shape, const ZrGeMatrix3d& matrix) override
    {
        return numberedAs(shape,
                          ofSameKind(shape, [&] { return kernel::stretched(bodyOf(*shape), matrix); }));
    }
    ShapeResult combined(Combination how, const SharedShape& blank, const SharedShape& tool,
                         double gap) override
    {
        return combinedWithAll(how, blank, {tool}, gap);
    }
    ShapeResult united(const std::vector<SharedShape>& shapes) override
    {
        // There must be at least one shape, since front() of an empty list is undefined.
        return combinedWithAll(Combination::Unite, shapes.front(), {shapes.begin() + 1, shapes.end()});
    }
    ShapeResult leftOf(const SharedShape& blank, const std::vector<SharedShape>& tools) override
    {
        return combinedWithAll(Combination::Subtract, blank, tools);
    }
    std::vector<SharedShape> areas(const Curves& curves, double gap, const ZrGeVector3d& front) override
    {
        return guarded([&] { return areasOf(curves, gap, front); }, {});
    }
    ShapeResult flatFace(const SharedShape& solid, int face) override
    {
        return recorded(
            {solid}, [&] { return guardedShape([&] { return shapeOf(flatFaceOf(bodyOf(*solid), face)); }); });
    }
    ShapeResult faceOf(const SharedShape& shape, int face) override
    {
        return recorded({shape}, [&] {
            // A number that is too large makes at() throw, and so does a negative one, which the
            // cast turns into a huge index. The guard makes eNoSuchShape of both.
            return guardedShape(
                [&] { return shapeOf(facesOf(bodyOf(*shape)).at(static_cast<std::size_t>(face))); });
        });
    }
    Zorv::ErrorStatus areaProperties(const SharedShape& area, AreaProperties& properties) override
    {
        return guarded(
            [&] {
                // Assigned only after the calculation has succeeded, so a throw from it leaves the
                // caller's properties as they were.
                properties = keptBodyOf(*area).area();
                return Zorv::eOk;
            },
            Zorv::eNoSuchShape);
    }
    ShapeResult extruded(const SharedShape& area, const ZrGeVector3d& way, double taper) override
    {
        // Only exactly zero goes the straight way, with all parts of the area at once. The
        // smallest taper already leads to the separate parts below.
        if (taper == 0)
            return guardedShape([&]() -> ShapeResult {
                const ShapeResult body = shapeOf(withoutSharpSeams(extrude(bodyOf(*area), way, taper)));
                // A solid without room inside, as a way within the plane of the area would give,
                // is reported as nothing there, not as a broken shape.
                const bool isFlat = body.shape && body.shape->isSolid() && !hasRoom(bodyOf(*body.shape));
                return isFlat ? ShapeResult{Zorv::eNothingThere, nullptr} : body;
            });
        return ofEachPart(area, [&](const SharedShape& part) { return leaningBody(part, way, taper); });
    }
    ShapeResult revolved(const SharedShape& area, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                         double angle) override
    {
        return guardedShape(
            [&] { return shapeOf(withoutSharpSeams(revolve(bodyOf(*area), point, axis, angle))); });
    }
    ShapeResult swept(const SharedShape& area, const SweepPath& way, const SweepWishes& wishes) override
    {
        const Curves& path = way.curves;
        // From the inside out: swept and checked at the usual size, brought back to the real one,
        // and only then made anew, so that the final tables are those at full size.
        return madeAnew(atUsualSize({{area}, {path}}, [&](UsualSize& size) {
            return checkedShape([&] {
                return shapeOf(withoutSharpSeams(sweep(*size.of(area), size.of(path), size.of(wishes))));
            });
        }));
    }
    ShapeResult lofted(const std::vector<SharedShape>& areas, const LoftWishes& wishes) override
    {
        return madeAnew(atUsualSize({areas, {}, wishes}, [&](UsualSize& size) {
            return checkedShape(
                [&] { return shapeOf(withoutSharpSeams(loft(size.of(areas), size.of(wishes)))); });
        }));
    }
    ShapeResult extrudedLine(const Curves& line, const ZrGeVector3d& way, double taper) override
    {
        // Lines give surfaces. They are only guarded, not checked, and empty faces are taken out
        // instead of sharp seams.
        return guardedShape([&] { return shapeOf(withoutEmptyFaces(extrudeLine(line, way, taper))); });
    }
    ShapeResult loftedLines(const std::vector<Curves>& lines, const LoftWishes& wishes) override
    {
        return atUsualSize({{}, lines, wishes}, [&](UsualSize& size) {
            return guardedShape(
                [&] { return shapeOf(withoutEmptyFaces(loftLines(size.of(lines), size.of(wishes)))); });
        });
    }
    ShapeResult revolvedLine(const Curves& line, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                             double angle) override
    {
        return guardedShape(
            [&] { return shapeOf(withoutEmptyFaces(revolveLine(line, point, axis, angle))); });
    }
    ShapeResult sweptLine(const Curves& line, const SweepPath& way, const SweepWishes& wishes) override
    {
        const Curves& path = way.curves;
        // Line and path are handed over together, so that one factor holds for both and the line
        // keeps its place on the path.
        return atUsualSize({{}, {line, path}}, [&](UsualSize& size) {
            return guardedShape([&] {
                return shapeOf(withoutEmptyFaces(sweepLine(size.of(line), size.of(path), size.of(wishes))));
            });
        });
    }
    ShapeResult thickened(const SharedShape& sheet, double thickness, double) override
    {
        // The factor has to reach the thickness: at 0.01 a wall of 50 is made as 0.5 and is 50
        // again once the body is brought back.
        return atAnySize(sheet, [=](const SharedShape& given, double factor) {
            // Made inside the work, so that a second attempt gets a fresh copy, not one the first
            // has worked on.
            const SharedShape own = ownCopy(given);
            return recorded({own}, [&] {
                // It begins with a sheet and must end as a solid, so ofSameKind would ask for the
                // wrong kind here.
                return checkedShape([&] { return shapeOf(thicken(*own, thickness * factor)); });
            });
        });
    }
    ShapeResult solidWithin(const std::vector<SharedShape>& sheets) override
    {
        return checkedShape([&] { return shapeOf(kernel::solidWithin(sheets)); });
    }
    ShapeResult skin(const SharedShape& solid) override
    {
        return recorded({solid}, [&] { return guardedShape([&] { return shapeOf(skinOf(*solid)); }); });
    }
    ShapeResult turnedOver(const SharedShape& sheet) override
    {
        // Only the orientation is turned; the reversed body shares its geometry with the old one.
        return guardedShape([&] { return shapeOf(bodyOf(*sheet).Reversed()); });
    }
    bool isBackOf(const SharedShape& sheet, const SharedShape& other) override
    {
        return guarded([&] { return looksAwayFrom(bodyOf(*sheet), bodyOf(*other)); }, false);
    }
    std::vector<bool> lookingAway(const std::vector<SharedShape>& sheets) override
    {
        // One `false` for each sheet even after a failure, so that callers can go through sheets
        // and answers by the same index.
        return guarded([&] { return kernel::lookingAway(sheets); }, std::vector<bool>(sheets.size()));
    }
    ShapeResult offset(const std::vector<SharedShape>& sheets, double distance, double) override
    {
        std::vector<SharedShape> own;
        std::ranges::transform(sheets, std::back_inserter(own), ownCopy);
        return checkedSheet([&] { return offsetSheets(own, distance); });
    }
    ShapeResult enclosed(const std::vector<SharedShape>& shapes) override
    {
        return checkedShape([&] { return enclosedBy(shapes); });
    }
    TrimmedSheet trimmed(const SharedShape& sheet, const std::vector<SharedShape>& cutters,
                         const CutPart& given) override
    {
        // trimSheet gets this copy and not the caller's part, which is const. It is read again
        // only after the trimming and goes back with the result even if no sheet is left.
        CutPart part = given;
        const ShapeResult left = checkedSheet([&] { return trimSheet(*sheet, cutters, part); });
        return {left, part};
    }
    ShapeResult untrimmed(const SharedShape& sheet, const std::vector<int>& edges) override
    {
        return checkedSheet([&] { return untrimSheet(*sheet, edges); });
    }
    std::vector<SharedShape> extended(const SharedShape& sheet, const std::vector<int>& edges,
                                      const Extension& how) override
    {
        return guarded([&] { return extendSheet(*sheet, edges, how); }, {});
    }
    FilletedSheets filleted(const SeenSheet& first, const SeenSheet& second, double radius) override
    {
        return guarded([&] { return filletSheets(first, second, radius); }, {});
    }
    ShapeResult patched(const std::vector<EdgeOfShape>& edges, Smoothness smoothness, double bulge,
                        const Curves& guides) override
    {
        return checkedSheet([&] { return patchLoop(edges, smoothness, bulge, guides); });
    }
    ShapeResult patchedLine(const Curves& line) override
    {
        return checkedSheet([&] { return patchLine(line); });
    }
    ShapeResult blended(const BlendEnd& from, const BlendEnd& to) override
    {
        return checkedSheet([&] { return blendEdges(from, to); });
    }
    ShapeResult net(const std::vector<Curves>& along, const std::vector<Curves>& across,
                    const std::vector<BlendEnd>& edges) override
    {
        return checkedSheet([&] { return netOf(along, across, edges); });
    }
    ShapeResult imprinted(const SharedShape& solid, const Curves& curves) override
    {
        return ofSameKind(solid, [&] { return imprint(*solid, curves); });
    }
    ShapeResult partRound(const ZrGePoint3d& place, const SharedShape& area, const Curves& curves) override
    {
        return guardedShape([&] { return shapeOf(kernel::partRound(pointOf(place), *area, curves)); });
    }
    ShapeResult cut(const SharedShape& shape, const ZrGePlane& plane) override
    {
        return recorded({shape}, [&] { return guardedShape([&] { return cutOff(bodyOf(*shape), plane); }); });
    }
    std::vector<SharedShape> split(const SharedShape& solid, const SharedShape& sheet) override
    {
        // The guard is inside the record: a split that throws is recorded as one without pieces.
        return recordedPieces(
            {solid}, [&] { return guarded([&] { return splitBy(bodyOf(*solid), bodyOf(*sheet)); }, {}); });
    }
    ShapeResult section(const SharedShape& solid, const ZrGePlane& plane) override
    {
        return guardedShape([&] { return sectionOf(bodyOf(*solid), plane); });
    }
    ShapeResult rounded(const SharedShape& solid, const std::vector<EdgeRadius>& given) override
    {
        // At least one edge has to be given, as the minimum of an empty list is undefined. With
        // radii of 2 and 0.05 the smaller one decides how far the body is enlarged.
        const double finest = std::ranges::min(given, {}, &EdgeRadius::radius).radius;
        return finelyBlended(solid, finest, [&](const SharedShape& shape, double factor) {
            // Copied for each attempt, because the factor is multiplied in: a second attempt has
            // to begin with the given radii again.
            std::vector<EdgeRadius> edges = given;
            for (EdgeRadius& edge : edges)
                edge.radius *= factor;
            // The kernel works on a copy, and the result is judged against the shape it was made
            // from, at the same size and with the same enlarged radii.
            return judged(roundedBody(ownCopy(shape), edges), shape, edges);
        });
    }
    std::vector<int> roundedWith(const SharedShape& solid, const std::vector<int>& edges) override
    {
        // If the search fails, the edges that were asked for are the answer.
        return guarded([&] { return edgesRoundedWith(*solid, edges); }, edges);
    }
    Sight intoFace(const SharedShape& solid, int edge, int face) override
    {
        return guarded([&] { return kernel::intoFace(*solid, edge, face); }, {});
    }
    ShapeResult bevelled(const SharedShape& solid, const std::vector<int>& edges, int face, double inFace,
                         double beside) override
    {
        // The shorter of the two distances decides the fineness, while the longer one goes into
        // the judgement below.
        return finelyBlended(solid, std::min(inFace, beside), [&](const SharedShape& shape, double factor) {
            const BevelReach reach{inFace * factor, beside * factor};
            const SharedShape own = ownCopy(shape);
            const auto bevel = [&] { return bevelEdges(*own, edges, face, reach.inFace, reach.beside); };
            // The judgement is made for roundings, so the bevel is described to it by radii that
            // reach as far as its longer side, and by the two distances themselves.
            return judged(ofSameKind(own, bevel), shape,
                          radiiReaching(*shape, edges, std::max(reach.inFace, reach.beside)), &reach);
        });
    }
    ShapeResult withFacesExtruded(const SharedShape& solid, const std::vector<int>& faces, double height,
                                  double taper) override
    {
        return recorded({solid}, [&] {
            // extrudeFaces brings a status of its own, so it goes through checkedShape, which
            // keeps it; editedShape only knows a shape or null.
            return checkedShape([&] { return extrudeFaces(*solid, faces, height, taper); });
        });
    }
    ShapeResult withFacesMoved(const SharedShape& solid, const std::vector<int>& faces,
                               const ZrGeMatrix3d& matrix) override
    {
        // The matrix is converted inside the work, where the guard catches what that may throw.
        // The same holds for edges and corners below.
        return editedShape(solid,
                           [=](const SharedShape& own) { return movedFaces(own, faces, mapOf(matrix)); });
    }
    ShapeResult withEdgesMoved(const SharedShape& solid, const std::vector<int>& edges,
                               const ZrGeMatrix3d& matrix) override
    {
        return editedShape(solid,
                           [=](const SharedShape& own) { return movedEdges(own, edges, mapOf(matrix)); });
    }
    ShapeResult withCornersMoved(const SharedShape& solid, const std::vector<int>& corners,
                                 const ZrGeMatrix3d& matrix) override
    {
        return editedShape(solid,
                           [=](const SharedShape& own) { return movedCorners(own, corners, mapOf(matrix)); });
    }
    ShapeResult withFacesOffset(const SharedShape& solid, const std::vector<int>& faces,
                                double distance) override
    {
        return atAnySize(solid, [&](const SharedShape& shape, double factor) {
            // editedShape lies inside the resizing, so each attempt edits its own copy and is
            // checked at the size it was made at.
            return editedShape(
                shape, [=](const SharedShape& own) { return offsetFaces(own, faces, distance * factor); });
        });
    }
    ShapeResult withFacesLeaning(const SharedShape& solid, const std::vector<int>& faces,
                                 const ZrGePoint3d& base, const ZrGeVector3d& direction,
                                 double angle) override
    {
        // This runs at the size given, so the base point needs no factor.
        return editedShape(solid, [=](const SharedShape& own) {
            return leaningFaces(own, faces, pointOf(base), directionOf(direction), angle);
        });
    }
    ShapeResult withoutFaces(const SharedShape& solid, const std::vector<int>& faces) override
    {
        return editedShape(solid, [=](const SharedShape& own) { return kernel::withoutFaces(own, faces); });
    }
    ShapeResult hollowed(const SharedShape& solid, const std::vector<int>& openFaces,
                         double thickness) override
    {
        return atAnySize(solid, [=](const SharedShape& given, double factor) {
            const SharedShape own = ownCopy(given);
            return recorded({own}, [&] {
                // The thickness keeps its sign: above zero the wall lies inside the solid, below
                // zero round it. Where `hollow` throws because there is no room, the guard makes
                // eNoSuchShape of it, and atSizes goes on to the original size.
                return checkedShape([&] { return shapeOf(hollow(own, openFaces, thickness * factor)); });
            });
        });
    }
    ShapeResult cleaned(const SharedShape& solid) override
    {
        return guardedShape([&] { return shapeOf(kernel::cleaned(*ownCopy(solid))); });
    }
    std::vector<SharedShape> pieces(const SharedShape& solid) override
    {
        return recordedPieces({solid}, [&] { return guarded([&] { return piecesOf(*solid); }, {}); });
    }
    FaceCurves isolinesThrough(const SharedShape& shape, int face, const ZrGePoint3d& point, bool isUFixed,
                               const std::vector<int>& onwards) override
    {
        return guarded(
            [&] { return kernel::isolinesThrough(bodyOf(*shape), face, point, isUFixed, onwards); }, {});
    }
    FaceCurves curveOnFace(const SharedShape& shape, int face,
                           const std::vector<ZrGePoint3d>& points) override
    {
        return guarded([&] { return kernel::curveOnFace(bodyOf(*shape), face, points); }, {});
    }
    FaceCurves sectionLines(const SharedShape& sheet, const ZrGePlane& plane) override
    {
        return guarded([&] { return kernel::sectionLines(bodyOf(*sheet), plane); }, {});
    }
    FaceCurves crossings(const SharedShape& sheet, const SharedShape& other) override
    {
        return guarded([&] { return kernel::crossings(bodyOf(*sheet), bodyOf(*other)); }, {});
    }
    FaceCurves projected(const SharedShape& shape, const Curves& curves,
                         const ZrGeVector3d& direction) override
    {
        return guarded([&] { return projectOn(newBodyOf(*shape), curves, direction); }, {});
    }
    std::vector<SharedShape> splineFaces(const SharedShape& shape) override
    {
        return recordedPieces(
            {shape}, [&] { return guarded([&] { return kernel::splineFaces(bodyOf(*shape)); }, {}); });
    }
    ShapeResult withNet(const SharedShape& face, const Form& net) override
    {
        return checkedSheet([&] { return onSurface(bodyOf(*face), surfaceOf(net)); });
    }
    ShapeResult rebuilt(const SharedShape& face, const NetSize& u, const NetSize& v,
                        bool keepsBorder) override
    {
        return checkedSheet([&] { return rebuild(bodyOf(*face), u, v, keepsBorder); });
    }
    std::optional<ZrGePoint2d> parametersAt(const SharedShape& face, const ZrGePoint3d& point) override
    {
        // Wrapped as an optional so that a failure can be told apart from the parameters 0, 0.
        return guarded([&] { return std::optional(parametersOf(bodyOf(*face), point)); }, {});
    }
    Zorv::ErrorStatus massProperties(const SharedShape& shape, MassProperties& properties) override
    {
        return guarded(
            [&] {
                properties = keptBodyOf(*shape).mass();
                return Zorv::eOk;
            },
            Zorv::eNoSuchShape);
    }
    std::vector<RayHit> rayHits(const SharedShape& shape, const ZrGePoint3d& start,
                                const ZrGeVector3d& direction) override
    {
        return guarded([&] { return hitsOf(bodyOf(*shape), start, direction); }, {});
    }
    Facets facets(const SharedShape& shape, double deviation) override
    {
        // Meshing in the kernel stores its triangles in the body it is given, so this asks
        // newBodyOf for one, not bodyOf.
        return guarded([&] { return facetsOf(newBodyOf(*shape), deviation); }, {});
    }
    std::vector<ShapeTables::Isoline> isolines(const SharedShape& shape, int perTurn) override
    {
        return guarded([&] { return isolinesOf(bodyOf(*shape), perTurn); }, {});
    }
    std::string asExchangeText(const std::vector<DressedShape>& bodies, double unit,
                               std::string_view coloursAsIn) override
    {
        return guarded([&] { return satText(bodies, unit, coloursAsIn); }, {});
    }
    ExchangedBodies ofExchangeText(std::string_view text) override { return satBodies(text); }
    bool isValid(const SharedShape& shape) override
    {
        // Asked only after the body has proved sound. A surface needs nothing more; a solid must
        // also be without fault and close. What throws on the way counts as not valid.
        const auto isTrue = [&] {
            return !shape->isSolid() || (faultOf(*shape) == Zorv::eOk && closes(newBodyOf(*shape)));
        };
        return guarded([&] { return isSound(bodyOf(*shape)) && isTrue(); }, false);
    }
};

} // namespace
} // namespace zr::kernel

zr::ShapeKernel* zrNewShapeKernel()
{
    // Nothing here keeps the pointer: the caller owns the kernel. As the class is in an unnamed
    // namespace, other files can make one only through this function.
    return new zr::kernel::Kernel;
}
