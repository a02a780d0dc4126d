/*
 * Edits and evaluates a spline surface kept as a net of control points, with a degree, knots and a
 * count for each direction. Knots and lines are inserted and removed by cutting the net into
 * curves, changing them alike and putting them together again, so the curve class does the spline
 * work. Evaluating and bending share one table of influences, which says how much each control
 * point adds to a place and its two tangents. The net comes from and goes back to the flat number
 * list of a form, where position alone gives a number its meaning.
 */
#include "modeler/spline_net.h"

#include "geometry/bending.h"
#include "modeler/shape/numbers.h"

namespace zr
{
namespace
{

std::size_t index(int i)
{
    return static_cast<std::size_t>(i);
}

// The lines of the net in one direction are splines with the same knots: what is done to all of them alike is
// done to the surface.
template <class Change> bool changeLines(SplineNet& net, SplineNet::Direction along, const Change& change)
{
    // The curves are copies, and the net is written to only after the last of them has changed, so
    // a failure halfway leaves the net as it was.
    const auto across = along == SplineNet::U ? SplineNet::V : SplineNet::U;
    std::vector<ZrGeNurbCurve3d> lines;
    for (int i = 0; i < net.count[across]; ++i) {
        std::vector<ZrGePoint3d> points;
        std::vector<double> weights;
        for (int k = 0; k < net.count[along]; ++k) {
            const int place = along == SplineNet::U ? net.placeOf(k, i) : net.placeOf(i, k);
            points.push_back(net.points[index(place)]);
            if (!net.weights.empty())
                weights.push_back(net.weights[index(place)]);
        }
        lines.emplace_back(net.degree[along], ZrGeKnotVector(net.knots[along]), std::move(points),
                           std::move(weights));
        // Lines that end with different numbers of points would no longer make a rectangular net.
        if (!change(lines.back()) || lines.back().points().size() != lines.front().points().size())
            return false;
    }
    net.knots[along] = lines.front().knots().values();
    net.degree[along] = lines.front().degree();
    net.count[along] = static_cast<int>(lines.front().points().size());
    const bool isRational = !net.weights.empty();
    net.points.resize(index(net.count[0] * net.count[1]));
    // A line may come back without weights though the net has them. Its points then keep the 1 set
    // here.
    net.weights.assign(isRational ? net.points.size() : 0, 1);
    for (int i = 0; i < net.count[across]; ++i)
        for (int k = 0; k < net.count[along]; ++k) {
            const std::size_t place = index(along == SplineNet::U ? net.placeOf(k, i) : net.placeOf(i, k));
            net.points[place] = lines[index(i)].points()[index(k)];
            if (isRational && lines[index(i)].isRational())
                net.weights[place] = lines[index(i)].weights()[index(k)];
        }
    return true;
}
} // namespace

bool SplineNet::insertKnot(Direction along, double parameter)
{
    return changeLines(*this, along, [&](ZrGeNurbCurve3d& line) { return line.insertKnot(parameter); });
}

bool SplineNet::insertLine(Direction along, double parameter)
{
    return changeLines(*this, along, [&](ZrGeNurbCurve3d& line) { return line.insertFramePoint(parameter); });
}

// Taking one control point out of each line along a direction takes away a whole line across it:
// along U, number 2 removes the points (2, i) for every i.
bool SplineNet::removeLine(Direction along, int number)
{
    return changeLines(*this, along, [&](ZrGeNurbCurve3d& line) { return line.removeControlPoint(number); });
}

// Of each control point: on the place and on both tangents.
std::vector<std::array<double, 3>> SplineNet::influencesAt(double u, double v) const
{
    // Influences depend on degree, knots and the number of points, not on where the points are, so
    // default points will do. Weights come in below.
    const auto along = [&](Direction direction, double parameter) {
        return zr::influencesAt(ZrGeNurbCurve3d(degree[direction], ZrGeKnotVector(knots[direction]),
                                                std::vector<ZrGePoint3d>(index(count[direction]))),
                                parameter);
    };
    const std::vector<Influence> us = along(U, u), vs = along(V, v);
    std::vector<std::array<double, 3>> all;
    std::array<double, 3> sum{};
    for (std::size_t i = 0; i < us.size(); ++i)
        for (std::size_t k = 0; k < vs.size(); ++k) {
            // One entry is added per pass, so the size so far is the number of the control point
            // at hand, with v running fastest. With 4 points along v, i = 1 and k = 2 give 6.
            const double weight = weights.empty() ? 1 : weights[all.size()];
            const auto& each = all.emplace_back(std::array{weight * us[i].place * vs[k].place,
                                                           weight * us[i].direction * vs[k].place,
                                                           weight * us[i].place * vs[k].direction});
            for (std::size_t n = 0; n < sum.size(); ++n)
                sum[n] += each[n];
        }
    // The quotient rule, so the share has to be ready before the derivatives use it. A value of 2
    // in a sum of 4 gives 0.5; with both derivatives 1, the share changes by (1 - 0.5 * 1) / 4 =
    // 0.125.
    for (auto& each : all) { // shares of all weights, and their derivatives
        each[0] /= sum[0];
        each[1] = (each[1] - each[0] * sum[1]) / sum[0];
        each[2] = (each[2] - each[0] * sum[2]) / sum[0];
    }
    return all;
}

SplineNet::Place SplineNet::at(double u, double v) const
{
    Place place;
    const std::vector<std::array<double, 3>> influences = influencesAt(u, v);
    for (std::size_t i = 0; i < points.size(); ++i) {
        const ZrGeVector3d point = points[i].asVector();
        place.point += point * influences[i][0];
        place.tangents[0] += point * influences[i][1];
        place.tangents[1] += point * influences[i][2];
    }
    return place;
}

bool SplineNet::bend(double u, double v, const Place& place)
{
    // With knots and weights fixed, place and tangents are linear in the control points. So the
    // differences can be solved for in one step, without iterating. No moves means failure, and
    // the points stay.
    const Place now = at(u, v);
    const std::vector<ZrGeVector3d> moves =
        leastMoves<3>(influencesAt(u, v), {place.point - now.point, place.tangents[0] - now.tangents[0],
                                           place.tangents[1] - now.tangents[1]});
    for (std::size_t i = 0; i < moves.size(); ++i)
        points[i] += moves[i];
    return !moves.empty();
}

std::vector<ZrGePoint3d> SplineNet::line(Direction along, int number) const
{
    std::vector<ZrGePoint3d> line;
    for (int i = 0; i < count[along]; ++i)
        line.push_back(points[index(along == U ? placeOf(i, number) : placeOf(number, i))]);
    return line;
}

std::optional<SplineNet> netOf(const Shape& sheet)
{
    const ShapeTables& tables = sheet.tables();
    const Form* const form =
        tables.faces.size() == 1 ? &tables.surfaces[index(tables.faces.front().surface)] : nullptr;
    if (!form || form->kind != Form::SplineNet)
        return {};
    Numbers in(form->numbers);
    NetNumbers numbers(in);
    SplineNet net;
    net.degree[0] = static_cast<int>(numbers.uDegree);
    net.degree[1] = static_cast<int>(numbers.vDegree);
    net.count[0] = static_cast<int>(numbers.uCount);
    net.count[1] = static_cast<int>(numbers.vCount);
    net.knots[0] = std::move(numbers.uKnots);
    net.knots[1] = std::move(numbers.vKnots);
    net.weights = std::move(numbers.weights);
    // An incomplete triple at the end is left out: 7 numbers give two points.
    for (std::size_t i = 0; i + 2 < numbers.poles.size(); i += 3)
        net.points.emplace_back(numbers.poles[i], numbers.poles[i + 1], numbers.poles[i + 2]);
    // A damaged drawing may hold any knots.
    const auto isSound = [&](SplineNet::Direction along) {
        // Each direction is tested as a curve of its own, with default points in the right number,
        // before the net is handed out.
        return ZrGeNurbCurve3d::isValid(net.degree[along], ZrGeKnotVector(net.knots[along]),
                                        std::vector<ZrGePoint3d>(index(net.count[along])), {}, false);
    };
    return isSound(SplineNet::U) && isSound(SplineNet::V) ? std::optional(std::move(net)) : std::nullopt;
}

Form formOf(const SplineNet& net)
{
    // Five numbers lead, then the knots of both directions, the points and, if there are any, the
    // weights. A net of 4 by 4 points with 8 knots each way takes 5 + 16 + 48 = 69 numbers, or 85
    // with weights.
    Form form{Form::SplineNet, {}};
    const auto add = [&](double number) { form.numbers.push_back(number); };
    add(net.degree[0]);
    add(net.degree[1]);
    add(net.weights.empty() ? 0 : 1);
    add(net.count[0]);
    add(net.count[1]);
    for (const std::vector<double>* const list : {&net.knots[0], &net.knots[1]})
        form.numbers.insert(form.numbers.end(), list->begin(), list->end());
    for (const ZrGePoint3d& point : net.points)
        form.numbers.insert(form.numbers.end(), {point.x, point.y, point.z});
    form.numbers.insert(form.numbers.end(), net.weights.begin(), net.weights.end());
    return form;
}

} // namespace zr
