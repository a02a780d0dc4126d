/*
 * Builds the trees that tell how a point or number came about. Each function works out the value
 * at once and stores it beside its operands, so reading a result needs no walk through the tree.
 * Nodes are filled here and handed out as const; a filter that gains coordinates is therefore a
 * changed copy. node() joins operands and keeps the depth within bounds.
 */
#include "snapping/PacqNode.h"

#include <algorithm>
#include <cmath>

#include "geometry/classic_vectors.h"

namespace
{

// Each "@" entry goes on from the point before. A long drawing must not become one tree.
constexpr int deepest = 64;

PacqExpression shortened(PacqExpression expression)
{
    // A tree that has reached depth 64 is replaced by a leaf with its value, so its history ends
    // there. The node above then has depth 2, and chains of entries can grow on without deep
    // recursion when they are released.
    if (!expression || expression->depth < deepest)
        return expression;
    const auto leaf = std::make_shared<PacqNode>(expression->isReal() ? PacqOp::Real : PacqOp::Vector);
    leaf->value = expression->value;
    return leaf;
}

void growOver(PacqNode& node, const PacqExpression& operand)
{
    if (operand)
        node.depth = std::max(node.depth, operand->depth + 1);
}

std::shared_ptr<PacqNode> node(PacqOp op, PacqExpression a = nullptr, PacqExpression b = nullptr)
{
    auto made = std::make_shared<PacqNode>(op);
    made->a = shortened(std::move(a));
    made->b = shortened(std::move(b));
    // Measured after shortening, so an operand counts with at most 63 and the new node with at
    // most 64.
    growOver(*made, made->a);
    growOver(*made, made->b);
    return made;
}

} // namespace

PacqExpression pacqResult(PacqOp op, PacqExpression a, PacqExpression b, const ZrGeVector3d& value)
{
    const auto made = node(op, std::move(a), std::move(b));
    made->value = value;
    return made;
}

PacqExpression pacqOpVec(const double* point)
{
    return pacqResult(PacqOp::Vector, nullptr, nullptr, {point[0], point[1], point[2]});
}

PacqExpression pacqOpDouble(double number)
{
    return pacqResult(PacqOp::Real, nullptr, nullptr, {number, 0, 0});
}

PacqExpression pacqOpPolar(double distance, double angle, double elevation)
{
    const auto made = node(PacqOp::Polar);
    const double flat = distance * std::cos(elevation);
    made->value = {flat * std::cos(angle), flat * std::sin(angle), distance * std::sin(elevation)};
    made->distance = distance;
    made->angle = angle;
    made->elevation = elevation;
    return made;
}

PacqExpression pacqOpOsnap(int mode, std::vector<PacqArgsOsnapRec> entities, const double* point)
{
    const auto made = node(PacqOp::ObjectSnap);
    made->value = {point[0], point[1], point[2]};
    made->snapMode = mode;
    made->snapped = std::move(entities);
    return made;
}

PacqExpression pacqOpOrtho(PacqExpression point, PacqExpression base, double angle)
{
    const ZrGeVector3d direction(std::cos(angle), std::sin(angle), 0);
    // This is the foot of the perpendicular on the ortho line: base (0, 0), point (3, 4) and angle
    // 0 give (3, 0). It must be computed before node() takes over both operands.
    const ZrGeVector3d foot = base->value + direction * (point->value - base->value).dotProduct(direction);
    const auto made = node(PacqOp::Ortho, std::move(point), std::move(base));
    made->value = foot;
    made->angle = angle;
    return made;
}

PacqExpression pacqOpVadd(PacqExpression a, PacqExpression b)
{
    const ZrGeVector3d value = a->value + b->value;
    return pacqResult(PacqOp::Add, std::move(a), std::move(b), value);
}

PacqExpression pacqOpFilter(const PacqExpression& filter, int mask, PacqExpression source)
{
    constexpr int allCoordinates = 7;
    if (mask == allCoordinates)
        return source;

    const auto made = filter ? std::make_shared<PacqNode>(*filter) : node(PacqOp::Filter);
    for (int i = 0; i < 3; ++i) {
        // A number supplies the same value to each masked coordinate, while a point supplies its
        // own.
        if (mask & 1 << i)
            made->value[i] = source->isReal() ? source->value.x : source->value[i];
    }
    // Coordinates that are given anew leave their former slots. With X from A and Y from B, mask 3
    // empties both slots, and the first becomes X and Y from the new source.
    for (PacqNode::FilterSlot& slot : made->filter) {
        slot.mask &= ~mask;
        if (!slot.mask)
            slot.source.reset();
    }
    // A slot is free here: the coordinates outside the mask are at most two, and each used slot
    // holds at least one of them.
    for (PacqNode::FilterSlot& slot : made->filter) {
        if (!slot.mask) {
            slot = {mask, shortened(std::move(source))};
            growOver(*made, slot.source);
            break;
        }
    }
    return made;
}
