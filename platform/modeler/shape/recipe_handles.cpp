/*
 * Finds the points by which a surface can be pulled and turns a pull into new numbers of its
 * recipe. One helper for each kind finds where its handles stand and which way they go, and gives
 * nothing for other kinds or where sources are gone. sizeHandles places handles from their
 * answers, withHandleMoved asks the same helpers again to find which number a handle stands for,
 * and smoothnessAt names the smoothness beside it. A handle is known by its index alone, so the
 * helpers must give their answers in the same order each time for the same recipe.
 */
#include "modeler/surface_recipe.h"

#include <algorithm>
#include <cmath>

#include "geometry/curves3d.h"
#include "modeler/shape/blend_base.h"
#include "modeler/shape/loft_handles.h"
#include "modeler/shape/recipe_sources.h"
#include "modeler/surface_trims.h"

namespace zr
{

// Its parameter where the line comes nearest to it.
static double crossingOn(const ZrGeCurve3d& guide, const Curves& line)
{
    // Each curve is tried at 33 points, its ends included: one from 0 to 8 at every 0.25. That is
    // rough, but meant only to tell which line comes first.
    constexpr int places = 32;
    double crossing = 0, least = HUGE_VAL;
    for (const ZrGeCurve3d* const curve : line)
        for (int i = 0; i <= places; ++i) {
            const ZrGeInterval range = curve->interval();
            const ZrGePoint3d point = curve->evalPoint(range.lowerBound() + range.length() * i / places);
            double parameter = 0;
            const double distance = guide.closestPointTo(point, parameter).distanceTo(point);
            if (distance < least) {
                least = distance;
                crossing = parameter;
            }
        }
    return crossing;
}

static std::vector<SizeHandle> loftHandles(const SurfaceRecipe& loft)
{
    if (loft.kind != SurfaceRecipe::Lofted)
        return {};
    const RecipeSources given(loft);
    // The wishes begin at number 1; number 0 isn't one of them.
    return given.isComplete() ? draftHandles(wishesOf(loft.numbers, 1), given.sections())
                              : std::vector<SizeHandle>();
}

namespace
{
struct LoftEdge {
    std::size_t smoothness; // its number; that of the bulge stands behind it
    Sight way;              // out of the face or aside from the tip, as far as a bulge of 1
};
} // namespace

// Where a smooth loft begins or ends at an edge or a tip.
static std::vector<LoftEdge> edgesOfLoft(const SurfaceRecipe& loft)
{
    std::vector<LoftEdge> edges;
    // Each end has two numbers from loftEnds on, its smoothness and its bulge. A recipe from an
    // old drawing may stop before them, and then there is nothing to hold.
    if (loft.kind != SurfaceRecipe::Lofted || loft.numbers.size() < loftEnds + 4)
        return edges;
    const LoftWishes wishes = wishesOf(loft.numbers, 1);
    const RecipeSources given(loft);
    if (wishes.isRuled || wishes.normals == LoftWishes::Draft || !given.isComplete())
        return edges;
    const double length = lengthOf(given.sections());
    const std::vector<TipWay> tips = tipWays(wishes, given.sections());
    for (const bool isStart : {true, false}) {
        const std::size_t smoothness = isStart ? loftEnds : loftEnds + 2;
        // A tip takes the place of the edges at that end.
        if (const auto tip = std::ranges::find(tips, isStart, &TipWay::isStart); tip != tips.end()) {
            edges.push_back({smoothness, tip->way});
            continue;
        }
        for (const auto& [shape, edge] : given.edgesAtEnd(isStart)) {
            const int face = firstFaceAt(*shape, edge);
            // The kernel looks into the face and the bulge goes away from it, hence the minus
            // below. With a length of 40 a bulge of 0.5 puts the handle 20 from the edge.
            const Sight inwards = face < 0 ? Sight() : shapeKernel()->intoFace(shape, edge, face);
            if (!inwards.direction.isZeroLength())
                edges.push_back({smoothness, {inwards.point, -inwards.direction.normal() * length}});
            break; // one handle for all of them
        }
    }
    return edges;
}

namespace
{
struct BlendSize {
    // Says which number of the trim it is, so that the same entry serves to show the size and to
    // change it.
    double SurfaceTrim::*size;
    Sight corner; // from the edge that was there into a face, as far as the size
};
} // namespace

// At the first edge that was rounded or bevelled last.
static std::vector<BlendSize> blendSizes(const SurfaceRecipe& recipe)
{
    if (recipe.trims.empty() || !recipe.trims.back().isBlend())
        return {};
    const SurfaceTrim& blend = recipe.trims.back();
    // The blend took its edge away, so that edge can only be found in the shape made without the
    // last trim.
    SurfaceRecipe before = recipe;
    before.trims.pop_back();
    const SharedShape sheet = shapeOf(before).shape;
    std::vector<BlendSize> sizes;
    const auto add = [&](double SurfaceTrim::*size, int face) {
        const Sight corner = shapeKernel()->intoFace(sheet, blend.ends.front(), face);
        if (!corner.direction.isZeroLength())
            sizes.push_back({size, corner});
    };
    // A fillet has one radius, so the first face with a usable direction is enough. A chamfer gets
    // a handle in each face at the edge: for radius in the face that it names, for beside in the
    // other.
    for (int face = 0; sheet && face < std::ssize(sheet->tables().faces); ++face)
        if (std::ranges::count(sheet->edgesOf(face), blend.ends.front()) == 0)
            continue;
        else if (!blend.isChamfer() && sizes.empty())
            add(&SurfaceTrim::radius, face);
        else if (blend.isChamfer())
            add(face == blend.face ? &SurfaceTrim::radius : &SurfaceTrim::beside, face);
    return sizes;
}

static Sight cornerOfFillet(const SurfaceRecipe& recipe)
{
    if (recipe.kind != SurfaceRecipe::Filleted || !recipe.trims.empty())
        return {};
    const auto [one, other] = sheetsOfFillet(recipe);
    return one.shape && other.shape ? cornerBetween(one, other) : Sight();
}

// From the middle of each edge that it joins towards the other one, as far as a bulge of 1.
static std::vector<Sight> endsOfBlend(const SurfaceRecipe& recipe)
{
    if (recipe.kind != SurfaceRecipe::Blend || !recipe.trims.empty())
        return {};
    const RecipeSources given(recipe);
    std::vector<ZrGePoint3d> middles;
    // An end without a curve adds no middle, so fewer than two tells that one is missing.
    for (const int end : {0, 1})
        if (const auto lines = given.lines(SurfaceSource::Section, end);
            given.isComplete() && !lines.empty() && !lines.front().empty()) {
            middles.push_back(middleOf(*lines.front().front()));
        }
    if (middles.size() != 2 || middles[0].distanceTo(middles[1]) < 1e-6)
        return {};
    // Ends 10 apart have ways of 5, so with both bulges at 1 the handles meet in the middle.
    const ZrGeVector3d half = (middles[1] - middles[0]) / 2;
    return {{middles[0], half}, {middles[1], -half}};
}

namespace
{
struct NetEdge {
    std::size_t source;
    ZrGePoint3d middle;
};
} // namespace

// Where it ends at the edges of others: of each direction the first and the last line, as one of the other
// direction meets them.
static std::vector<NetEdge> edgesOfNet(const SurfaceRecipe& net)
{
    std::vector<NetEdge> edges;
    const RecipeSources given(net);
    if (net.kind != SurfaceRecipe::Net || !net.trims.empty() || !given.isComplete())
        return edges;
    for (const int direction : {0, 1}) {
        // One line of the other direction serves as the ruler: its parameter at each crossing
        // gives the order, whatever order the sources came in.
        const ZrGeCurve3d& guide = *given.lines(SurfaceSource::Section, 1 - direction).front().front();
        std::vector<std::pair<double, std::size_t>> order;
        for (std::size_t i = 0; i < net.sources.size(); ++i)
            if (net.sources[i].line == direction)
                order.push_back({crossingOn(guide, given.line(i)), i});
        std::ranges::sort(order);
        for (const std::size_t i : {order.front().second, order.back().second})
            if (net.sources[i].edge != SurfaceSource::whole)
                edges.push_back({i, middleOf(*given.line(i).front())});
    }
    return edges;
}

std::vector<SizeHandle> sizeHandles(const SurfaceRecipe& recipe)
{
    if (const std::vector<NetEdge> edges = edgesOfNet(recipe); !edges.empty()) {
        std::vector<SizeHandle> places; // nothing is pulled there
        for (const NetEdge& each : edges)
            places.push_back({each.middle, each.middle});
        return places;
    }
    // The numbers of a blend go in pairs, smoothness and then bulge, hence 1 and 3 here and 0 and
    // 2 in smoothnessAt.
    if (const std::vector<Sight> ends = endsOfBlend(recipe); !ends.empty())
        return {{ends[0].point + ends[0].direction * recipe.numbers[1], ends[0].point},
                {ends[1].point + ends[1].direction * recipe.numbers[3], ends[1].point}};
    if (const Sight corner = cornerOfFillet(recipe); !corner.direction.isZeroLength())
        return {{corner.point + corner.direction * recipe.numbers.back(), corner.point, true}};
    std::vector<SizeHandle> handles = loftHandles(recipe);
    for (const auto& [smoothness, way] : edgesOfLoft(recipe))
        handles.push_back({way.point + way.direction * recipe.numbers[smoothness + 1], way.point});
    for (const auto& [size, corner] : blendSizes(recipe)) {
        const SurfaceTrim& blend = recipe.trims.back();
        handles.push_back(
            {corner.point + corner.direction * (blend.*size), corner.point, !blend.isChamfer()});
    }
    return handles;
}

// Gives indexes, of sources for a net and of numbers otherwise. A handle below 0 asks for all of
// them, and one past the end, such as handle 2 of a loft with two edges, gives none.
std::vector<std::size_t> smoothnessAt(const SurfaceRecipe& recipe, int handle)
{
    if (recipe.kind == SurfaceRecipe::OverEdges)
        return handle < 0 ? std::vector<std::size_t>{0} : std::vector<std::size_t>();
    std::vector<std::size_t> all;
    if (recipe.kind == SurfaceRecipe::Blend)
        all = {0, 2};
    for (const NetEdge& each : edgesOfNet(recipe))
        all.push_back(each.source);
    for (const LoftEdge& each : edgesOfLoft(recipe))
        all.push_back(each.smoothness);
    if (handle < 0)
        return all;
    const auto held = static_cast<std::size_t>(handle);
    return held < all.size() ? std::vector{all[held]} : std::vector<std::size_t>();
}

SurfaceRecipe withHandleMoved(SurfaceRecipe recipe, int handle, const ZrGeVector3d& way)
{
    if (recipe.kind == SurfaceRecipe::Net && recipe.trims.empty())
        return recipe;
    if (const Sight corner = cornerOfFillet(recipe); !corner.direction.isZeroLength()) {
        const double radius = recipe.numbers.back() + way.dotProduct(corner.direction);
        // Only the part of the pull along the direction counts: with a radius of 5 a product of 2
        // makes 7, while -5 would make 0, so 5 stays.
        recipe.numbers.back() = radius > 1e-6 ? radius : recipe.numbers.back();
        recipe.expression = {};
        return recipe;
    }
    if (const std::vector<Sight> ends = endsOfBlend(recipe); !ends.empty()) {
        const auto end = static_cast<std::size_t>(std::clamp(handle, 0, 1));
        // Handle 0 sets number 1 and handle 1 sets number 3.
        double& bulge = recipe.numbers[2 * end + 1];
        bulge = bulgeMoved(bulge, ends[end].direction, way);
        return recipe;
    }
    if (const std::vector<LoftEdge> edges = edgesOfLoft(recipe); !edges.empty()) {
        const std::size_t held = static_cast<std::size_t>(std::max(handle, 0));
        if (held < edges.size()) {
            double& bulge = recipe.numbers[edges[held].smoothness + 1];
            bulge = bulgeMoved(bulge, edges[held].way.direction, way);
            return recipe;
        }
        // What is left counts from the first handle behind the edges: with 2 edges, handle 3
        // becomes 1.
        handle -= static_cast<int>(edges.size());
    }
    const auto ofLoft = loftHandles(recipe).size();
    if (handle < static_cast<int>(ofLoft)) {
        // The wishes were read from number 1 on and go back there, so number 0 stays as it was.
        const std::vector<double> numbers = numbersOf(
            withDraftMoved(wishesOf(recipe.numbers, 1), RecipeSources(recipe).sections(), handle, way));
        std::ranges::copy(numbers, recipe.numbers.begin() + 1);
        return recipe;
    }
    // The corner is measured on the shape without the blend, so it stays where it is however the
    // size changes.
    const std::vector<BlendSize> sizes = blendSizes(recipe);
    const std::size_t held = static_cast<std::size_t>(handle) - ofLoft;
    if (held < sizes.size()) {
        SurfaceTrim& blend = recipe.trims.back();
        const double size = blend.*sizes[held].size + way.dotProduct(sizes[held].corner.direction);
        // A size down to nothing is refused and the old one stays, but the expression goes in
        // either case.
        if (size > 1e-6)
            blend.*sizes[held].size = size;
        blend.expression = {};
    }
    return recipe;
}

} // namespace zr
