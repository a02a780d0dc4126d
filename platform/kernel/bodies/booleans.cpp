#include "kernel/bodies/booleans.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <memory>
#include <vector>

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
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
#include "kernel/bodies/reaching_parts.h"
#include "kernel/bodies/winding_seams.h"
#include "kernel/forms/as_splines.h"
#include "kernel/forms/journal.h"
#include "kernel/forms/kept_body.h"
#include "kernel/forms/old_seams.h"
#include "kernel/forms/turned_seams.h"
#include "kernel/guard/guarded.h"
#include "kernel/guard/patience.h"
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

// Faces that were one stay in pieces when the kernel can't merge them, as round a cut ring: the body is
// right.
TopoDS_Shape merged(const TopoDS_Shape& made, BRepAlgoAPI_BuilderAlgo& operation,
                    const std::vector<TopoDS_Shape>& operands)
{
    try {
        TopoDS_Shape own = made;
        BRepBuilderAPI_Copy
            copy; // the seams of rings get lost in what is merged, and in all that shares them
        const std::chrono::seconds most(isSmall(own) ? 3 : 35);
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
        const bool isDone = isDoneWithin(most, [=] { *whole = merge(); });
        if (isDone)
            tell();
        return isDone && !whole->IsNull() ? *whole : made;
    } catch (const Standard_Failure&) {
        return made;
    }
}

// As long as they are one body, the kernel loses some of the parts that touch nothing.
TopTools_ListOfShape apart(const TopoDS_Shape& body)
{
    TopTools_ListOfShape parts;
    for (TopExp_Explorer solid(body, TopAbs_SOLID); solid.More(); solid.Next())
        parts.Append(solid.Current());
    if (parts.IsEmpty())
        parts.Append(body);
    return parts;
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

bool isEmpty(const TopoDS_Shape& body)
{
    return body.ShapeType() == TopAbs_COMPOUND && !TopoDS_Iterator(body).More();
}

bool isFound(const ShapeResult& result)
{
    return result.shape || result.status == Zorv::eNothingThere;
}

// What becomes of which bodies.
struct Task {
    Combination how;
    TopoDS_Shape blank;
    std::vector<TopoDS_Shape> tools;

    bool isDoneBy(const TopoDS_Shape& result) const
    {
        constexpr int probes = 200;
        if (tools.size() == 1)
            return follows(how, blank, tools.front(), result);
        if (how == Combination::Subtract)
            return isLeftOutside(blank, tools, result, probes);
        std::vector<TopoDS_Shape> all = tools;
        all.push_back(blank);
        return isUnionOf(all, result, probes);
    }
};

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
ShapeResult judged(const Task& task, const TopoDS_Shape& made)
{
    constexpr double clearly = 5e-3;
    if (isEmpty(made))
        return {task.isDoneBy(made) ? Zorv::eNothingThere : Zorv::eNoSuchShape, nullptr};
    const ShapeResult result = guardedShape([&] { return shapeOf(made); });
    if (!result.shape)
        return result;
    // As a drawing gives it back: what the kernel made may be unsound all the same.
    const NumberedBody stored = guarded([&] { return newNumberedBodyOf(*result.shape); }, {});
    const TopoDS_Shape& body = stored.body;
    if (body.IsNull() || !isRight(body) || !task.isDoneBy(body) || hasLooseEdges(body, clearly) ||
        hasLooseCorners(body, clearly) || !isWhatItSays(*result.shape, body))
        return {Zorv::eNoSuchShape, nullptr};
    result.shape->kernelForm() = std::make_shared<KeptBody>(stored);
    return result;
}

// Round a bolt the kernel may keep what it should leave out, such as the thread that was cut from it.
TopoDS_Shape withoutStrangers(const Task& task, const TopoDS_Shape& made)
{
    BRep_Builder builder;
    TopoDS_Compound own;
    builder.MakeCompound(own);
    for (TopExp_Explorer part(made, TopAbs_SOLID); part.More(); part.Next())
        if (isPartOf(task.how, task.blank, task.tools.front(), part.Current()))
            builder.Add(own, part.Current());
    return own;
}

// The kernel works on copies. Threads go in lengths of so many turns.
struct Operands {
    Operands(const Task& task, double turns)
    {
        blank = add(task.blank, turns);
        for (const TopoDS_Shape& tool : task.tools)
            tools.push_back(add(tool, turns));
    }

    TopoDS_Shape blank;
    std::vector<TopoDS_Shape> tools;
    bool haveLengths = false;

private:
    TopoDS_Shape add(const TopoDS_Shape& body, double turns)
    {
        const TopoDS_Shape coil = inShortLengths(body, turns);
        haveLengths = haveLengths || !coil.IsNull();
        return coil.IsNull() ? copyOf(body) : coil;
    }
};

template <class Operation> ShapeResult combinedBy(const Task& task, double gap, const Operands& operands)
{
    const auto operation = std::make_shared<Operation>();
    TopTools_ListOfShape tools;
    for (const TopoDS_Shape& tool : operands.tools) {
        TopTools_ListOfShape parts = apart(tool);
        tools.Append(parts);
    }
    operation->SetArguments(apart(operands.blank));
    operation->SetTools(tools);
    operation->SetNonDestructive(true);
    operation->SetFuzzyValue(gap);
    std::vector<TopoDS_Shape> all = operands.tools;
    all.push_back(operands.blank);
    operation->Build();
    if (operation->HasErrors())
        return {Zorv::eNoSuchShape, nullptr};
    for (const TopoDS_Shape& body : all)
        Journal::tell(body, *operation);
    const TopoDS_Shape inPieces = operation->Shape();
    const ShapeResult whole =
        judged(task, operands.haveLengths ? withLengthsJoined(inPieces) : merged(inPieces, *operation, all));
    if (isFound(whole))
        return whole;
    const bool mayHaveStrangers =
        operands.haveLengths && task.how != Combination::Unite && task.tools.size() == 1;
    return judged(task, mayHaveStrangers ? withLengthsJoined(withoutStrangers(task, inPieces)) : inPieces);
}

ShapeResult combinedOnce(const Task& task, double gap, const Operands& operands)
{
    return guardedShape([&] {
        return task.how == Combination::Unite       ? combinedBy<BRepAlgoAPI_Fuse>(task, gap, operands)
               : task.how == Combination::Intersect ? combinedBy<BRepAlgoAPI_Common>(task, gap, operands)
                                                    : combinedBy<BRepAlgoAPI_Cut>(task, gap, operands);
    });
}
} // namespace

ShapeResult combine(Combination how, const TopoDS_Shape& blank, std::vector<TopoDS_Shape> tools, double gap)
{
    // Flat sheets are merged into one where they look the same way. Mirrored ones look the other way.
    const gp_Vec normal = normalOfSheet(blank);
    for (TopoDS_Shape& tool : tools)
        if (normal.Dot(normalOfSheet(tool)) < 0)
            tool.Reverse();
    const Task task{how, blank, std::move(tools)};
    constexpr double wide = 1e-5; // where faces only just meet, as near the poles of spheres
    const ShapeResult result = combinedOnce(task, gap, Operands(task, 1));
    const bool isLast =
        isFound(result) || result.status == Zorv::eCancelled || result.status == Zorv::eStopped;
    return isLast ? result : combinedOnce(task, std::max(gap, wide), Operands(task, 0.7));
}

ShapeResult combine(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap)
{
    return combine(how, blank, std::vector{tool}, gap);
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
    const TopoDS_Shape blank = copyOf(body), tool = copyOf(sheet);
    TopTools_ListOfShape bodies, tools;
    bodies.Append(blank);
    tools.Append(tool);
    BRepAlgoAPI_Splitter splitter;
    splitter.SetArguments(bodies);
    splitter.SetTools(tools);
    std::vector<SharedShape> pieces;
    splitter.Build();
    if (splitter.HasErrors())
        return pieces;
    Journal::tell(blank, splitter);
    const auto add = [&](const TopoDS_Shape& piece) {
        if (const ShapeResult result = shapeOf(piece); result.shape)
            pieces.push_back(result.shape);
    };
    if (TopExp_Explorer(body, TopAbs_SOLID).More()) {
        for (TopExp_Explorer piece(splitter.Shape(), TopAbs_SOLID); piece.More(); piece.Next())
            add(piece.Current());
        if (std::ranges::all_of(pieces, canBeStored))
            return pieces;
        const TopoDS_Shape through =
            mayEndWithin ? partsThatReachThrough(blank, tool, splitter) : TopoDS_Shape();
        return through.IsNull() ? std::vector<SharedShape>() : partedBy(body, through, false);
    }
    TopTools_MapOfShape cuts;
    for (const TopoDS_Shape& edge : splitter.SectionEdges())
        cuts.Add(edge);
    std::ranges::for_each(sheetsOf(splitter.Shape(), cuts), add);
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
