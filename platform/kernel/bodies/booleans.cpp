#include "kernel/bodies/booleans.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <initializer_list>
#include <memory>
#include <vector>

#include <Bnd_Box.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepLib.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include "geometry/plane.h"
#include "kernel/bodies/areas.h"
#include "kernel/bodies/coils.h"
#include "kernel/bodies/common_faces.h"
#include "kernel/bodies/inner_rooms.h"
#include "kernel/bodies/left_pieces.h"
#include "kernel/bodies/meeting_parts.h"
#include "kernel/bodies/reaching_parts.h"
#include "kernel/bodies/winding_seams.h"
#include "kernel/forms/as_splines.h"
#include "kernel/forms/journal.h"
#include "kernel/forms/kept_body.h"
#include "kernel/forms/old_seams.h"
#include "kernel/forms/turned_seams.h"
#include "kernel/guard/guarded.h"
#include "kernel/guard/patience.h"
#include "kernel/guard/usual_size.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "kernel/measures/probes.h"

namespace zr::kernel
{
namespace
{

bool isFlatAt(const TopTools_ListOfShape& faces)
{
    return std::ranges::all_of(faces, [](const TopoDS_Shape& face) {
        return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_Plane;
    });
}

// An imprinted line or a tangent edge was there before: merging must leave it, unless what was round beside
// it is gone, and flat faces meet there now.
template <class Keep>
void keepSmoothEdges(const TopoDS_Shape& operand, BRepAlgoAPI_BuilderAlgo& operation, const Keep& keep)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(operand, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    TopTools_IndexedDataMapOfShapeListOfShape facesNow;
    TopExp::MapShapesAndAncestors(operation.Shape(), TopAbs_EDGE, TopAbs_FACE, facesNow);
    for (int i = 1; i <= facesOfEdge.Extent(); ++i) {
        const TopTools_ListOfShape& faces = facesOfEdge(i);
        if (faces.Extent() != 2 || faces.First().IsSame(faces.Last()))
            continue;
        const TopoDS_Edge edge = TopoDS::Edge(facesOfEdge.FindKey(i));
        if (BRepLib::ContinuityOfFaces(edge, TopoDS::Face(faces.First()), TopoDS::Face(faces.Last()), 0.01) <
            GeomAbs_G1)
            continue;
        const auto keepUnlessFlat = [&](const TopoDS_Shape& piece) {
            if (isFlatAt(faces) || !facesNow.Contains(piece) || !isFlatAt(facesNow.FindFromKey(piece)))
                keep(piece);
        };
        const TopTools_ListOfShape& now = operation.Modified(edge);
        if (now.IsEmpty())
            keepUnlessFlat(edge);
        for (const TopoDS_Shape& piece : now)
            keepUnlessFlat(piece);
    }
}

bool isSmall(const TopoDS_Shape& body)
{
    constexpr std::size_t mostFaces = 100;
    return facesOf(body).size() <= mostFaces;
}

bool isClosed(const TopoDS_Shape& body)
{
    TopExp_Explorer shell(body, TopAbs_SHELL);
    while (shell.More() && BRep_Tool::IsClosed(shell.Current()))
        shell.Next();
    return !shell.More();
}

// Else it can't be measured, moved or cut into triangles either.
bool canBeCopied(const TopoDS_Shape& body)
{
    return guarded([&] { return BRepBuilderAPI_Transform(body, gp_Trsf(), true).IsDone(); }, false);
}

// Where bodies touch without crossing, as a bolt lies against a wall, the kernel may give one with holes in
// its skin. Larger ones aren't looked at so closely: that takes longer than to combine them.
bool isRight(const TopoDS_Shape& body)
{
    if (!TopExp_Explorer(body, TopAbs_SOLID).More())
        return true;
    return isSmall(body) ? isClosed(body) && (isPolyhedron(body) || isSound(body)) && roughVolumeOf(body) > 0
                         : canBeCopied(body);
}

// Only looked at where isRight() does.
bool hasClosedSkin(const TopoDS_Shape& body)
{
    return !TopExp_Explorer(body, TopAbs_SOLID).More() || !isSmall(body) || isPolyhedron(body) ||
           closes(body);
}

// Faces that were one stay in pieces when the kernel can't merge them, as round a cut ring: the body is
// right.
TopoDS_Shape merged(const TopoDS_Shape& made, BRepAlgoAPI_BuilderAlgo& operation,
                    std::initializer_list<TopoDS_Shape> operands)
{
    try {
        TopoDS_Shape own = made;
        BRepBuilderAPI_Copy
            copy; // the seams of rings get lost in what is merged, and in all that shares them
        const auto most = isSmall(own) ? forParts : forSkins;
        const bool isCopied = !isPolyhedron(own);
        if (isCopied) {
            copy.Perform(own);
            Journal::tell(own, copy);
            own = copy.Shape();
        }
        const TurnedSeams result(own);
        const auto merging = std::make_shared<ShapeUpgrade_UnifySameDomain>(result.body(), true, true, false);
        constexpr double sameWay =
            1e-9; // radians. In coordinates of a whole country no two faces agree better
        merging->SetAngularTolerance(sameWay);
        TopTools_IndexedMapOfShape edges;
        TopExp::MapShapes(made, TopAbs_EDGE, edges);
        const auto keep = [&](const TopoDS_Shape& edge) {
            if (edges.Contains(edge))
                merging->KeepShape(result.now(isCopied ? copy.ModifiedShape(edge) : edge));
        };
        for (const TopoDS_Shape& operand : operands)
            keepSmoothEdges(operand, operation, keep);
        std::ranges::for_each(windingSeamsOf(made), keep);
        const auto merge = [merging] {
            merging->Build();
            return merging->Shape();
        };
        const auto tell = [&] { Journal::tell(result.body(), *merging->History()); };
        if (!isCopied) {
            const TopoDS_Shape whole = merge();
            tell();
            return whole;
        }
        const auto whole = std::make_shared<TopoDS_Shape>();
        const auto mergeApart = [=] { // some have no end
            *whole = merge();
            return ShapeResult{Zorv::eOk, nullptr};
        };
        const bool isDone = donePatiently(mergeApart, most).status == Zorv::eOk;
        if (isDone)
            tell();
        return isDone && !whole->IsNull() ? *whole : made;
    } catch (const Standard_Failure&) {
        return made;
    }
}

struct Combined {
    TopoDS_Shape inPieces, whole; // null: nothing came of it
};

// As long as they are one body, the kernel loses some of the parts that touch nothing.
TopTools_ListOfShape apart(const TopoDS_Shape& body)
{
    TopTools_ListOfShape parts;
    for (TopExp_Explorer solid(body, TopAbs_SOLID); solid.More(); solid.Next())
        parts.Append(solid.Current());
    constexpr int most = 20; // it compares each with each
    if (parts.IsEmpty() || parts.Extent() > most) {
        parts.Clear();
        parts.Append(body);
    }
    return parts;
}

struct FaceRoom {
    Bnd_Box box;
    bool bendsFreely; // no plane, cylinder, cone, sphere or torus
};

std::vector<FaceRoom> roomsOfFaces(const TopoDS_Shape& body)
{
    std::vector<FaceRoom> rooms;
    for (const TopoDS_Face& face : facesOf(body)) {
        rooms.push_back({{}, BRepAdaptor_Surface(face, false).GetType() > GeomAbs_Torus});
        BRepBndLib::Add(face, rooms.back().box, false);
    }
    return rooms;
}

// Where long faces of splines cross, as the rim of an insole and its top, the kernel walks along for seconds.
std::chrono::milliseconds patienceFor(const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
    constexpr std::chrono::milliseconds little(5000), much(300000), forEachCrossing(200),
        forFreeCrossing(3000), mostForFree(15000);
    if (!isSmall(blank) || !isSmall(tool))
        return much;
    auto all = little, forFree = little * 0;
    const std::vector<FaceRoom> others = roomsOfFaces(tool);
    for (const FaceRoom& room : roomsOfFaces(blank))
        for (const FaceRoom& other : others)
            if (!room.box.IsOut(other.box)) {
                all += forEachCrossing;
                forFree += forFreeCrossing * (room.bendsFreely && other.bendsFreely);
            }
    return std::min(all + std::min(forFree, mostForFree), much);
}

// All that is tried to combine two bodies. Where the kernel has searched without end some times, it does so
// another time, too, and somebody waits.
class Effort
{
public:
    Effort() : m_isWhole(!current)
    {
        if (m_isWhole)
            current = this;
    }
    // Tried between others, it ends when the kernel is stopped for the first time, and leaves them theirs.
    enum class Between { Others };
    explicit Effort(Between) : m_outer(current), m_isWhole(true), m_stops(most - 1) { current = this; }
    Effort(const Effort&) = delete;
    Effort& operator=(const Effort&) = delete;
    ~Effort()
    {
        if (m_outer && m_isCancelled)
            m_outer->m_isCancelled = true;
        if (m_isWhole)
            current = m_outer;
    }

    static bool isOver() { return current && (current->m_isCancelled || current->m_stops >= most); }
    static void note(Zorv::ErrorStatus status)
    {
        if (current && status == Zorv::eCancelled)
            current->m_isCancelled = true;
        if (current && status == Zorv::eStopped)
            ++current->m_stops;
    }
    static Zorv::ErrorStatus failure()
    {
        return current && current->m_isCancelled ? Zorv::eCancelled : Zorv::eNoSuchShape;
    }

private:
    static constexpr int most = 3;
    static thread_local Effort* current;
    Effort* const m_outer = nullptr;
    const bool m_isWhole; // else it belongs to another one
    int m_stops = 0;
    bool m_isCancelled = false;
};
thread_local Effort* Effort::current = nullptr;

// At some round bodies the kernel searches without end. It does so on copies, which are left to it then.
template <class Operation>
bool isBuilt(const std::shared_ptr<Operation>& operation, std::chrono::milliseconds most)
{
    if (Effort::isOver())
        return false;
    const auto build = [=] {
        operation->Build();
        return ShapeResult{operation->HasErrors() ? Zorv::eNoSuchShape : Zorv::eOk, nullptr};
    };
    const Zorv::ErrorStatus status = donePatiently(build, most).status;
    Effort::note(status);
    return status == Zorv::eOk;
}

template <class Operation>
Combined combined(const TopoDS_Shape& givenBlank, const TopoDS_Shape& givenTool, double gap,
                  BOPAlgo_GlueEnum glue = BOPAlgo_GlueOff)
{
    const bool areFlat = isPolyhedron(givenBlank) && isPolyhedron(givenTool);
    const auto build = [&]() -> Combined {
        const TopoDS_Shape blank = areFlat ? givenBlank : copyOf(givenBlank),
                           tool = areFlat ? givenTool : copyOf(givenTool);
        const auto operation = std::make_shared<Operation>();
        operation->SetArguments(apart(blank));
        operation->SetTools(apart(tool));
        operation->SetNonDestructive(true);
        operation->SetFuzzyValue(gap);
        operation->SetGlue(glue);
        if (areFlat)
            operation->Build();
        else if (!isBuilt(operation, patienceFor(blank, tool)))
            return {};
        if (operation->HasErrors())
            return {};
        for (const TopoDS_Shape& body : {blank, tool})
            Journal::tell(body, *operation);
        return {operation->Shape(), merged(operation->Shape(), *operation, {blank, tool})};
    };
    return guarded(build, {}); // another way may work where it throws
}

// The kernel's lengths are made for bodies of some dozens of units that lie about the origin.
gp_Trsf toUsualSize(const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
    Bnd_Box room;
    BRepBndLib::Add(blank, room, false);
    BRepBndLib::Add(tool, room, false);
    const double size = std::sqrt(room.SquareExtent());
    const gp_XYZ middle = (room.CornerMin().XYZ() + room.CornerMax().XYZ()) / 2;
    gp_Trsf shift, change;
    if (size >= leastUsualSize && size <= mostUsualSize && middle.Modulus() <= mostUsualSize)
        return change;
    shift.SetTranslation(-gp_Vec(middle));
    change.SetScale({}, usualSize / size);
    return change * shift;
}

// No length: it is a body, or bent.
gp_Vec normalOfSheet(const TopoDS_Shape& shape)
{
    const TopExp_Explorer first(shape, TopAbs_FACE);
    if (!first.More() || TopExp_Explorer(shape, TopAbs_SOLID).More())
        return {};
    const TopoDS_Face face = TopoDS::Face(first.Current());
    const BRepAdaptor_Surface surface(face);
    if (surface.GetType() != GeomAbs_Plane)
        return {};
    const gp_Ax3 axes = surface.Plane().Position();
    const gp_Vec normal = gp_Vec(axes.XDirection()).Crossed(axes.YDirection());
    return face.Orientation() == TopAbs_REVERSED ? -normal : normal;
}

// Less than anybody measures, but enough to cross what was only touched.
TopoDS_Shape movedAside(const TopoDS_Shape& tool, const gp_Vec& way)
{
    gp_Trsf aside;
    aside.SetTranslation(way);
    return BRepBuilderAPI_Transform(tool, aside, true).Shape();
}

bool isEmpty(const TopoDS_Shape& body)
{
    return body.ShapeType() == TopAbs_COMPOUND && !TopoDS_Iterator(body).More();
}

bool isFound(const ShapeResult& result)
{
    return result.shape || result.status == Zorv::eNothingThere;
}

TopoDS_Compound partsOf(const std::vector<TopoDS_Shape>& bodies, TopAbs_ShapeEnum kind)
{
    TopoDS_Compound all;
    BRep_Builder().MakeCompound(all);
    for (const TopoDS_Shape& body : bodies)
        for (TopExp_Explorer part(body, kind); part.More(); part.Next())
            BRep_Builder().Add(all, part.Current());
    return all;
}

TopoDS_Compound solidsOf(const std::vector<TopoDS_Shape>& bodies)
{
    return partsOf(bodies, TopAbs_SOLID);
}

// The kernel parts both bodies where they cross, and may then keep what it should leave out, such as a thread
// beside the bolt that it was cut from. Null: there is no such part.
TopoDS_Shape withoutStrangers(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                              const TopoDS_Shape& made)
{
    constexpr std::size_t most = 20;
    std::vector<TopoDS_Shape> parts;
    for (TopExp_Explorer solid(made, TopAbs_SOLID); !made.IsNull() && solid.More(); solid.Next())
        parts.push_back(solid.Current());
    if (parts.size() < 2 || parts.size() > most)
        return {};
    const std::size_t strangers =
        std::erase_if(parts, [&](const TopoDS_Shape& part) { return !isPartOf(how, blank, tool, part); });
    return strangers == 0 || parts.empty() ? TopoDS_Shape() : solidsOf(parts);
}

// Where bodies nearly touch along their faces, what the kernel makes may be closed and hold another volume
// than its faces tell.
bool isWhatItSays(const Shape& shape, const TopoDS_Shape& body)
{
    if (!shape.isSolid() || !isSmall(body) || isPolyhedron(body))
        return true;
    constexpr double usual = 0.04;
    double within = 0;
    const double told = roughVolumeOf(body);
    return closes(body, &within) && (std::fabs(within - told) < usual * told ||
                                     guarded([&] { return faultOf(shape) == Zorv::eOk; }, false));
}

// Nothing may be right, too: what is left, or what bodies share that don't meet.
class Attempt
{
public:
    Attempt(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, const TopoDS_Shape& made)
    {
        const auto isExpected = [&](const TopoDS_Shape& body) { return follows(how, blank, tool, body); };
        judge(made, isExpected);
        if (!m_hasWorked && how != Combination::Unite)
            if (const TopoDS_Shape rest = withoutStrangers(how, blank, tool, made); !rest.IsNull())
                judge(rest, isExpected);
    }
    template <class Expected> Attempt(const TopoDS_Shape& made, const Expected& isExpected)
    {
        judge(made, isExpected);
    }
    bool hasWorked() const { return m_hasWorked; }
    bool isUsable() const { return m_isUsable; } // where nothing better is found: an edge lies off its faces
    const ShapeResult& result() const { return m_result; }

private:
    template <class Expected> void judge(const TopoDS_Shape& made, const Expected& isExpected)
    {
        if (made.IsNull())
            return;
        const bool isNothing = isEmpty(made);
        m_result = isNothing ? ShapeResult{Zorv::eNothingThere, nullptr}
                             : guardedShape([&] { return shapeOf(made); }); // another attempt may work
        if (!isNothing && !m_result.shape)
            return;
        const auto store = [&] { return newNumberedBodyOf(*m_result.shape); }; // as a drawing gives it back
        const NumberedBody stored = isNothing ? NumberedBody{made, {}, {}} : guarded(store, {});
        const TopoDS_Shape& body = stored.body;
        if (body.IsNull()) {
            m_result = {Zorv::eNoSuchShape, nullptr};
            return;
        }
        constexpr double clearly = 5e-3;
        m_isUsable = isRight(body) && isExpected(body);
        m_hasWorked =
            m_isUsable && (isNothing || (!hasLooseEdges(body, clearly) && !hasLooseCorners(body, clearly) &&
                                         isWhatItSays(*m_result.shape, body)));
        if (m_isUsable && !isNothing) // what the kernel made may be unsound all the same
            m_result.shape->kernelForm() = std::make_shared<KeptBody>(stored);
    }

    ShapeResult m_result{Zorv::eNoSuchShape, nullptr};
    bool m_hasWorked = false, m_isUsable = false;
};

// What bodies of several parts share, or lose, is the sum of what the parts do.
ShapeResult partByPart(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap)
{
    std::vector<TopoDS_Shape> all;
    for (const TopoDS_Shape& part : apart(blank)) {
        TopoDS_Shape left = part;
        for (const TopoDS_Shape& each : apart(tool)) {
            const ShapeResult result = combine(how, left, each, gap);
            if (!result.shape && result.status != Zorv::eNothingThere)
                return result;
            const TopoDS_Shape body = result.shape ? newBodyOf(*result.shape) : TopoDS_Shape();
            if (how == Combination::Intersect && result.shape)
                all.push_back(body);
            if (how == Combination::Subtract)
                left = body;
            if (left.IsNull())
                break;
        }
        if (how == Combination::Subtract && !left.IsNull())
            all.push_back(left);
    }
    return all.empty() ? ShapeResult{Zorv::eNothingThere, nullptr} : shapeOf(solidsOf(all));
}

// Swept along a closed spline, as the groove for a lens.
bool isFreeRing(const TopoDS_Shape& tool)
{
    TopTools_IndexedMapOfShape corners, edges;
    TopExp::MapShapes(tool, TopAbs_VERTEX, corners);
    TopExp::MapShapes(tool, TopAbs_EDGE, edges);
    const std::vector<FaceRoom> faces = roomsOfFaces(tool);
    const int count = static_cast<int>(faces.size());
    return std::ranges::all_of(faces, &FaceRoom::bendsFreely) && apart(tool).Extent() == 1 &&
           corners.Extent() - edges.Extent() + count == 0;
}

// The kernel may lose the way round such a ring in a bent body, though it finds that along each half.
ShapeResult withoutHalves(const TopoDS_Shape& blank, const TopoDS_Shape& ring, double gap)
{
    const Effort effort(Effort::Between::Others);
    const ZrDbExtents room = boxOf(ring);
    const ZrGeVector3d size = room.maxPoint() - room.minPoint();
    const ZrGeVector3d across = size.x > size.y ? ZrGeVector3d::kXAxis : ZrGeVector3d::kYAxis;
    TopoDS_Shape left = blank;
    for (const ZrGeVector3d& way : {across, -across}) {
        const ShapeResult half = cutOff(ring, ZrGePlane(room.minPoint() + size / 2, way));
        const ShapeResult result =
            half.shape ? combine(Combination::Subtract, left, bodyOf(*half.shape), gap) : half;
        if (!result.shape)
            return {};
        left = newBodyOf(*result.shape);
    }
    const Attempt attempt(Combination::Subtract, blank, ring, left);
    return attempt.hasWorked() ? attempt.result() : ShapeResult();
}

// As along a bolt. Its faces aren't merged: the kernel would never end.
template <class Operation>
ShapeResult combinedInLengths(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                              double gap)
{
    for (const double turns : {1., 0.7}) {
        TopTools_ListOfShape blanks, tools;
        bool areAny = false;
        const auto add = [&](const TopoDS_Shape& body, TopTools_ListOfShape& list) {
            const TopoDS_Shape coil = inShortLengths(body, turns);
            areAny = areAny || !coil.IsNull();
            list.Append(coil.IsNull() ? BRepBuilderAPI_Copy(body).Shape() : coil);
        };
        add(blank, blanks);
        add(tool, tools);
        if (!areAny)
            break;
        const auto operation = std::make_shared<Operation>();
        operation->SetArguments(blanks);
        operation->SetTools(tools);
        operation->SetFuzzyValue(gap);
        if (!isBuilt(operation, patienceFor(blank, tool)))
            continue;
        for (const TopoDS_Shape& made : {withLengthsJoined(operation->Shape()), operation->Shape()})
            if (const Attempt attempt(how, blank, tool, made); attempt.hasWorked())
                return attempt.result();
    }
    return {};
}

template <class Operation>
ShapeResult finish(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap);

template <class Operation>
ShapeResult finishAtUsualSize(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                              double gap, const gp_Trsf& change)
{
    const auto at = [](const TopoDS_Shape& body, const gp_Trsf& place) {
        BRepBuilderAPI_Transform moved(body, place, true);
        Journal::tell(body, moved);
        return moved.Shape();
    };
    const ShapeResult made =
        finish<Operation>(how, at(blank, change), at(tool, change), gap * change.ScaleFactor());
    return made.shape ? shapeOf(at(bodyOf(*made.shape), change.Inverted())) : made;
}

template <class Operation>
ShapeResult finish(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap)
{
    const Effort effort;
    const gp_Trsf toUsual = toUsualSize(blank, tool);
    const bool areFlat = isPolyhedron(blank) && isPolyhedron(tool);
    if (toUsual.ScaleFactor() > usualSize / leastUsualSize &&
        !areFlat) // it would search for minutes among small round faces
        return finishAtUsualSize<Operation>(how, blank, tool, gap, toUsual);
    if (const ShapeResult result = combinedInLengths<Operation>(how, blank, tool, gap); isFound(result))
        return result;
    if (how == Combination::Unite && !areFlat && lieFaceToFace({blank, tool})) {
        const Combined glued = combined<Operation>(blank, tool, gap, BOPAlgo_GlueFull);
        if (const Attempt attempt(how, blank, tool, glued.whole); attempt.hasWorked())
            return attempt.result();
    }
    const Combined first = combined<Operation>(blank, tool, gap);
    const Attempt whole(how, blank, tool, first.whole);
    if (whole.hasWorked() || !isRight(blank) || !isRight(tool))
        return whole.result();
    if (whole.isUsable() && !(hasClosedSkin(blank) && hasClosedSkin(tool)))
        return whole.result();
    if (const Attempt inPieces(how, blank, tool, first.inPieces); inPieces.hasWorked())
        return inPieces.result();
    if (toUsual.Form() != gp_Identity)
        if (const ShapeResult result = finishAtUsualSize<Operation>(how, blank, tool, gap, toUsual);
            isFound(result))
            return result;
    if (how != Combination::Unite && apart(blank).Extent() + apart(tool).Extent() > 2)
        return partByPart(how, blank, tool, gap);
    if (how == Combination::Subtract && isFreeRing(tool))
        if (const ShapeResult result = withoutHalves(blank, tool, gap); isFound(result))
            return result;
    const auto tryBoth = [&](const TopoDS_Shape& own, const TopoDS_Shape& other, double otherGap) {
        const Combined again = combined<Operation>(own, other, otherGap);
        for (const TopoDS_Shape& made : {again.whole, again.inPieces})
            if (const Attempt attempt(how, blank, tool, made); attempt.hasWorked())
                return attempt.result();
        return ShapeResult();
    };
    const auto tryWith = [&](const TopoDS_Shape& other, double otherGap) {
        return tryBoth(blank, other, otherGap);
    };
    // The kernel finds more where it knows a plane for a spline. Flat faces are planes again afterwards, but
    // round ones would stay splines.
    const bool isFlat = isPolyhedron(tool);
    if (const ShapeResult result = isFlat ? tryWith(asSplines(tool), gap) : ShapeResult(); isFound(result))
        return result;
    constexpr double little = 2e-6, wide = 1e-5;
    if (const ShapeResult result = tryWith(tool, std::max(gap, wide));
        isFound(result)) // near poles of spheres
        return result;
    // Out of their plane flat sheets would share nothing.
    const gp_Vec upright = shareAPlane(blank, tool) ? normalOfSheet(tool) : gp_Vec();
    for (const gp_Vec& way :
         {gp_Vec(1, 0.7, 0.4), gp_Vec(-1, 0.4, -0.7), gp_Vec(0.4, -1, 0.7), gp_Vec(-0.7, -0.4, 1)}) {
        const TopoDS_Shape aside = movedAside(tool, (way - upright * (upright * way)) * little);
        if (const ShapeResult result = tryWith(aside, gap); isFound(result))
            return result;
    }
    if (const ShapeResult result =
            isFlat ? tryBoth(asSplines(blank), tool, gap) : tryWith(asSplines(tool), gap);
        isFound(result))
        return result;
    return whole.isUsable() ? whole.result() : ShapeResult{Effort::failure(), nullptr};
}

bool isOfSolids(const TopoDS_Shape& body)
{
    return TopExp_Explorer(body, TopAbs_SOLID).More() &&
           !TopExp_Explorer(body, TopAbs_FACE, TopAbs_SOLID).More();
}

// Of hundreds of bolts or rails each meets few others: together the kernel would compare each with each.
template <class Operation>
ShapeResult finishInGroups(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap)
{
    if (!isOfSolids(blank) || !isOfSolids(tool))
        return finish<Operation>(how, blank, tool, gap);
    const std::vector<MeetingParts> groups = meetingParts(blank, tool, gap);
    if (groups.size() == 1)
        return finish<Operation>(how, blank, tool, gap);
    std::vector<TopoDS_Shape> all;
    for (const auto& [ofBlank, ofTool] : groups) {
        if (!ofBlank.empty() && !ofTool.empty()) {
            const ShapeResult result = finish<Operation>(how, solidsOf(ofBlank), solidsOf(ofTool), gap);
            if (!isFound(result))
                return result;
            if (result.shape)
                all.push_back(bodyOf(*result.shape));
        } else if (how == Combination::Unite || (how == Combination::Subtract && ofTool.empty())) {
            all.push_back(solidsOf(ofBlank.empty() ? ofTool : ofBlank));
        }
    }
    return all.empty() ? ShapeResult{Zorv::eNothingThere, nullptr} : shapeOf(solidsOf(all));
}

} // namespace

ShapeResult combine(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& given, double gap)
{
    // Flat sheets are merged into one where they look the same way. Mirrored ones look the other way.
    const bool looksAway = normalOfSheet(blank).Dot(normalOfSheet(given)) < 0;
    const TopoDS_Shape tool = looksAway ? given.Reversed() : given;
    if (how == Combination::Subtract)
        if (const TopoDS_Shape left = guarded([&] { return withRoomCutOut(blank, tool); }, TopoDS_Shape());
            !left.IsNull())
            return shapeOf(left);
    if (how == Combination::Unite)
        return finishInGroups<BRepAlgoAPI_Fuse>(how, blank, tool, gap);
    if (how == Combination::Intersect)
        return finishInGroups<BRepAlgoAPI_Common>(how, blank, tool, gap);
    return finishInGroups<BRepAlgoAPI_Cut>(how, blank, tool, gap);
}

// Webs of a vault meet each other in its foot: who stops the kernel there begins again with each pair of
// them.
static std::chrono::milliseconds patienceFor(const std::vector<TopoDS_Shape>& bodies)
{
    constexpr std::chrono::milliseconds little(5000), forEach(200), forFreeCrossing(400);
    auto all = little + forEach * bodies.size();
    std::vector<Bnd_Box> known;
    for (const TopoDS_Shape& body : bodies) {
        Bnd_Box own;
        for (const FaceRoom& room : roomsOfFaces(body))
            if (room.bendsFreely)
                own.Add(room.box);
        all += forFreeCrossing *
               std::ranges::count_if(known, [&](const Bnd_Box& other) { return !own.IsOut(other); });
        known.push_back(own);
    }
    return all;
}

ShapeResult unitedAtOnce(std::span<const SharedShape> solids)
{
    constexpr int probes = 200;
    std::vector<TopoDS_Shape> bodies;
    for (const SharedShape& solid : solids)
        bodies.push_back(copyOf(bodyOf(*solid)));
    const TopoDS_Compound all = solidsOf(bodies);
    const auto isCoil = [](const TopoDS_Shape& body) { return !inShortLengths(body, 1).IsNull(); };
    if (!std::ranges::all_of(bodies, isSmall) || !std::ranges::all_of(bodies, isOfSolids) ||
        std::ranges::any_of(bodies, isCoil) || toUsualSize(all, all).Form() != gp_Identity)
        return {};
    const Effort effort;
    TopTools_ListOfShape first, others;
    for (const TopoDS_Shape& body : bodies)
        (first.IsEmpty() ? first : others).Append(body);
    const auto unite = [&](BOPAlgo_GlueEnum glue) -> ShapeResult {
        const auto operation = std::make_shared<BRepAlgoAPI_Fuse>();
        operation->SetArguments(first);
        operation->SetTools(others);
        operation->SetNonDestructive(true);
        operation->SetGlue(glue);
        if (!isBuilt(operation, patienceFor(bodies)))
            return {Effort::failure(), nullptr};
        Journal::tell(all, *operation);
        const TopoDS_Shape whole = merged(operation->Shape(), *operation, {all});
        const Attempt attempt(whole,
                              [&](const TopoDS_Shape& body) { return isUnionOf(bodies, body, probes); });
        return attempt.hasWorked() ? attempt.result() : ShapeResult{Zorv::eNoSuchShape, nullptr};
    };
    const ShapeResult glued = lieFaceToFace(bodies) ? unite(BOPAlgo_GlueFull) : ShapeResult();
    return glued.shape ? glued : unite(BOPAlgo_GlueOff);
}

namespace
{
struct Cutters {
    std::vector<TopoDS_Shape> bodies;
    bool areInLengths = false; // coils among them
};

Cutters cuttersOf(const std::vector<TopoDS_Shape>& tools, double turns)
{
    Cutters cutters;
    for (const TopoDS_Shape& tool : tools) {
        const TopoDS_Shape coil = inShortLengths(tool, turns);
        cutters.areInLengths = cutters.areInLengths || !coil.IsNull();
        cutters.bodies.push_back(coil.IsNull() ? copyOf(tool) : coil);
    }
    return cutters;
}

// What is of one body isn't compared with each other.
TopoDS_Compound skinsOf(const std::vector<TopoDS_Shape>& bodies)
{
    return partsOf(bodies, TopAbs_SHELL);
}

ShapeResult leftOutside(const TopoDS_Shape& givenBlank, const std::vector<TopoDS_Shape>& tools,
                        const Cutters& cutters)
{
    constexpr std::chrono::milliseconds little(5000), forEach(200);
    constexpr int probes = 200;
    const TopoDS_Shape blank = copyOf(givenBlank);
    const TopoDS_Compound skins = skinsOf(cutters.bodies);
    TopTools_ListOfShape blanks, all;
    blanks.Append(blank);
    all.Append(skins);
    const auto operation = std::make_shared<BRepAlgoAPI_Splitter>();
    operation->SetArguments(blanks);
    operation->SetTools(all);
    if (!isBuilt(operation, little + forEach * tools.size()))
        return {Effort::failure(), nullptr};
    for (const TopoDS_Shape& body : {blank, TopoDS_Shape(skins)})
        Journal::tell(body, *operation);
    const TopoDS_Shape left = solidsOf(piecesOutside(cutters.bodies, *operation));
    const TopoDS_Shape whole = isEmpty(left)          ? left
                               : cutters.areInLengths ? withLengthsJoined(left)
                                                      : merged(left, *operation, {blank, skins});
    const Attempt attempt(
        whole, [&](const TopoDS_Shape& body) { return isLeftOutside(givenBlank, tools, body, probes); });
    return attempt.hasWorked() ? attempt.result() : ShapeResult{Zorv::eNoSuchShape, nullptr};
}
} // namespace

ShapeResult leftOutside(const TopoDS_Shape& blank, const std::vector<TopoDS_Shape>& tools)
{
    if (toUsualSize(blank, blank).ScaleFactor() > usualSize / leastUsualSize)
        return {Zorv::eNoSuchShape, nullptr};
    const Effort effort;
    const Cutters cutters = cuttersOf(tools, 1);
    const ShapeResult left = leftOutside(blank, tools, cutters);
    return isFound(left) || !cutters.areInLengths ? left : leftOutside(blank, tools, cuttersOf(tools, 0.7));
}

TopoDS_Shape combined(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
    const ShapeResult result = combine(how, blank, tool);
    if (!result.shape)
        throw Refusal(result.status);
    return bodyOf(*result.shape);
}

std::vector<TopoDS_Shape> sheetsOf(const TopoDS_Shape& skin, const TopTools_MapOfShape& cuts)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(skin, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    TopTools_MapOfShape known;
    std::vector<TopoDS_Shape> sheets;
    for (TopExp_Explorer first(skin, TopAbs_FACE); first.More(); first.Next()) {
        if (!known.Add(first.Current()))
            continue;
        TopoDS_Compound sheet;
        BRep_Builder().MakeCompound(sheet);
        for (std::vector<TopoDS_Shape> reached{first.Current()}; !reached.empty();) {
            const TopoDS_Shape face = reached.back();
            reached.pop_back();
            BRep_Builder().Add(sheet, face);
            for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
                for (const TopoDS_Shape& next : facesOfEdge.FindFromKey(edge.Current()))
                    if (!cuts.Contains(edge.Current()) && known.Add(next))
                        reached.push_back(next);
        }
        sheets.push_back(sheet);
    }
    return sheets;
}

// The kernel may lose one where a cut grazes a hole.
static bool areAllOf(const TopoDS_Shape& solid, const std::vector<SharedShape>& pieces)
{
    const auto haveVolumeOfWhole = [&](double (*volumeOf)(const TopoDS_Shape&)) {
        constexpr double little = 1e-3; // of the whole
        double left = volumeOf(solid);
        const double most = little * left;
        for (const SharedShape& piece : pieces)
            left -= volumeOf(bodyOf(*piece));
        return std::fabs(left) < most;
    };
    return haveVolumeOfWhole(roughVolumeOf) || haveVolumeOfWhole(finerVolumeOf);
}

static bool canBeStored(const SharedShape& shape)
{
    return guarded([&] { return isSound(newBodyOf(*shape)); }, false);
}

// Solids in pieces, or the faces of a sheet.
static std::vector<SharedShape> partedBy(const TopoDS_Shape& body, const TopoDS_Shape& sheet,
                                         bool mayEndWithin = true)
{
    const TopoDS_Shape blank = BRepBuilderAPI_Copy(body), tool = BRepBuilderAPI_Copy(sheet);
    TopTools_ListOfShape bodies, tools;
    bodies.Append(blank);
    tools.Append(tool);
    const auto splitter = std::make_shared<BRepAlgoAPI_Splitter>();
    splitter->SetArguments(bodies);
    splitter->SetTools(tools);
    std::vector<SharedShape> pieces;
    if (!isBuilt(splitter, patienceFor(body, sheet)))
        return pieces;
    const auto add = [&](const TopoDS_Shape& piece) {
        if (const ShapeResult result = shapeOf(piece); result.shape)
            pieces.push_back(result.shape);
    };
    if (TopExp_Explorer(body, TopAbs_SOLID).More()) {
        for (TopExp_Explorer piece(splitter->Shape(), TopAbs_SOLID); piece.More(); piece.Next())
            add(piece.Current());
        if (std::ranges::all_of(pieces, canBeStored))
            return pieces;
        const TopoDS_Shape through =
            mayEndWithin ? partsThatReachThrough(blank, tool, *splitter) : TopoDS_Shape();
        return through.IsNull() ? std::vector<SharedShape>() : partedBy(body, through, false);
    }
    TopTools_MapOfShape cuts;
    for (const TopoDS_Shape& edge : splitter->SectionEdges())
        cuts.Add(edge);
    std::ranges::for_each(sheetsOf(splitter->Shape(), cuts), add);
    return pieces;
}

std::vector<SharedShape> splitBy(const TopoDS_Shape& body, const TopoDS_Shape& sheet)
{
    const std::vector<SharedShape> pieces = partedBy(body, sheet);
    if (!TopExp_Explorer(body, TopAbs_SOLID).More() || areAllOf(body, pieces))
        return pieces;
    // The kernel finds more where it knows a surface for a spline.
    const std::vector<SharedShape> others = partedBy(body, asSplines(sheet));
    return areAllOf(body, others) ? others : std::vector<SharedShape>();
}
} // namespace zr::kernel
