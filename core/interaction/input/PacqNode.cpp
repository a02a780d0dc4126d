#include "input/PacqNode.h"

#include <algorithm>
#include <cmath>

#include "geometry/classic_vectors.h"

namespace
{

// Each "@" entry goes on from the point before. A long drawing must not become one tree.
constexpr int deepest = 64;

PacqExpression shortened(PacqExpression expression)
{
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
    growOver(*made, made->a);
    growOver(*made, made->b);
    return made;
}

PacqExpression vectorNode(PacqOp op, PacqExpression a, PacqExpression b, const ZrGeVector3d& value)
{
    const auto made = node(op, std::move(a), std::move(b));
    made->value = value;
    return made;
}

PacqExpression realNode(PacqOp op, PacqExpression a, PacqExpression b, double value)
{
    return vectorNode(op, std::move(a), std::move(b), {value, 0, 0});
}

PacqExpression functionNode(PacqOp op, PacqExpression a, double (*function)(double))
{
    const double value = function(a->value.x);
    return realNode(op, std::move(a), nullptr, value);
}

ZrGeVector3d valueOrOrigin(const PacqExpression& a)
{
    return a ? a->value : ZrGeVector3d();
}

} // namespace

PacqExpression pacqOpVec(const double* point)
{
    return vectorNode(PacqOp::Vector, nullptr, nullptr, {point[0], point[1], point[2]});
}

PacqExpression pacqOpDouble(double number)
{
    return realNode(PacqOp::Real, nullptr, nullptr, number);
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
    const ZrGeVector3d foot = base->value + direction * (point->value - base->value).dotProduct(direction);
    const auto made = node(PacqOp::Ortho, std::move(point), std::move(base));
    made->value = foot;
    made->angle = angle;
    return made;
}

PacqExpression pacqOpVadd(PacqExpression a, PacqExpression b)
{
    const ZrGeVector3d value = a->value + b->value;
    return vectorNode(PacqOp::Add, std::move(a), std::move(b), value);
}

PacqExpression pacqOpVsub(PacqExpression a, PacqExpression b)
{
    const ZrGeVector3d value = a->value - b->value;
    return vectorNode(PacqOp::Subtract, std::move(a), std::move(b), value);
}

PacqExpression pacqOpVmul(PacqExpression a, PacqExpression number)
{
    const ZrGeVector3d value = a->value * number->value.x;
    return vectorNode(PacqOp::Multiply, std::move(a), std::move(number), value);
}

PacqExpression pacqOpVdiv(PacqExpression a, PacqExpression number)
{
    constexpr double leastDivisor = 8.9e-15;
    if (number->value.x < leastDivisor)
        return nullptr;
    const ZrGeVector3d value = a->value / number->value.x;
    return vectorNode(PacqOp::Divide, std::move(a), std::move(number), value);
}

PacqExpression pacqOpNorm(PacqExpression a)
{
    ZrGeVector3d value = a->value;
    if (!univec(value))
        value = ZrGeVector3d::kXAxis;
    return vectorNode(PacqOp::Normalise, std::move(a), nullptr, value);
}

PacqExpression pacqOpCross(PacqExpression a, PacqExpression b)
{
    const ZrGeVector3d value = a->value.crossProduct(b->value);
    return vectorNode(PacqOp::Cross, std::move(a), std::move(b), value);
}

PacqExpression pacqOpRadd(PacqExpression a, PacqExpression b)
{
    const double value = a->value.x + b->value.x;
    return realNode(PacqOp::RealAdd, std::move(a), std::move(b), value);
}

PacqExpression pacqOpRsub(PacqExpression a, PacqExpression b)
{
    const double value = a->value.x - b->value.x;
    return realNode(PacqOp::RealSubtract, std::move(a), std::move(b), value);
}

PacqExpression pacqOpRmul(PacqExpression a, PacqExpression b)
{
    const double value = a->value.x * b->value.x;
    return realNode(PacqOp::RealMultiply, std::move(a), std::move(b), value);
}

PacqExpression pacqOpRdiv(PacqExpression a, PacqExpression b)
{
    const double value = a->value.x / b->value.x;
    return realNode(PacqOp::RealDivide, std::move(a), std::move(b), value);
}

PacqExpression pacqOpPow(PacqExpression a, PacqExpression b)
{
    const double value = std::pow(a->value.x, b->value.x);
    return realNode(PacqOp::Power, std::move(a), std::move(b), value);
}

PacqExpression pacqOpAbs(PacqExpression a)
{
    return functionNode(PacqOp::Absolute, std::move(a), std::fabs);
}

PacqExpression pacqOpSin(PacqExpression a)
{
    return functionNode(PacqOp::Sine, std::move(a), std::sin);
}

PacqExpression pacqOpCos(PacqExpression a)
{
    return functionNode(PacqOp::Cosine, std::move(a), std::cos);
}

PacqExpression pacqOpTan(PacqExpression a)
{
    return functionNode(PacqOp::Tangent, std::move(a), std::tan);
}

PacqExpression pacqOpAsin(PacqExpression a)
{
    return functionNode(PacqOp::ArcSine, std::move(a), std::asin);
}

PacqExpression pacqOpAcos(PacqExpression a)
{
    return functionNode(PacqOp::ArcCosine, std::move(a), std::acos);
}

PacqExpression pacqOpAtan(PacqExpression a)
{
    return functionNode(PacqOp::ArcTangent, std::move(a), std::atan);
}

PacqExpression pacqOp2ddist(PacqExpression a, PacqExpression b)
{
    const double value = distan2(valueOrOrigin(a), valueOrOrigin(b));
    return realNode(PacqOp::Distance2d, std::move(a), std::move(b), value);
}

PacqExpression pacqOp3ddist(PacqExpression a, PacqExpression b)
{
    const double value = (valueOrOrigin(b) - valueOrOrigin(a)).length();
    return realNode(PacqOp::Distance3d, std::move(a), std::move(b), value);
}

PacqExpression pacqOpAngle(PacqExpression a, PacqExpression b)
{
    const double value = angle2(valueOrOrigin(a), valueOrOrigin(b));
    return realNode(PacqOp::Angle, std::move(a), std::move(b), value);
}

PacqExpression pacqOpDot(PacqExpression a, PacqExpression b)
{
    const double value = a->value.dotProduct(b->value);
    return realNode(PacqOp::Dot, std::move(a), std::move(b), value);
}

PacqExpression pacqOpFilter(const PacqExpression& filter, int mask, PacqExpression source)
{
    constexpr int allCoordinates = 7;
    if (mask == allCoordinates)
        return source;

    const auto made = filter ? std::make_shared<PacqNode>(*filter) : node(PacqOp::Filter);
    for (int i = 0; i < 3; ++i) {
        if (mask & 1 << i)
            made->value[i] = source->isReal() ? source->value.x : source->value[i];
    }
    for (PacqNode::FilterSlot& slot : made->filter) {
        slot.mask &= ~mask;
        if (!slot.mask)
            slot.source.reset();
    }
    for (PacqNode::FilterSlot& slot : made->filter) {
        if (!slot.mask) {
            slot = {mask, shortened(std::move(source))};
            growOver(*made, slot.source);
            break;
        }
    }
    return made;
}
