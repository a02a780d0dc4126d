#include "modules/prompts/point_arithmetic.h"

#include <cmath>

#include "coordinates/CDig.h"
#include "geometry/classic_vectors.h"

namespace
{
PacqExpression realNode(PacqOp op, PacqExpression a, PacqExpression b, double value)
{
    return pacqResult(op, std::move(a), std::move(b), {value, 0, 0});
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

PacqExpression pacqOpVsub(PacqExpression a, PacqExpression b)
{
    const ZrGeVector3d value = a->value - b->value;
    return pacqResult(PacqOp::Subtract, std::move(a), std::move(b), value);
}

PacqExpression pacqOpVmul(PacqExpression a, PacqExpression number)
{
    const ZrGeVector3d value = a->value * number->value.x;
    return pacqResult(PacqOp::Multiply, std::move(a), std::move(number), value);
}

PacqExpression pacqOpVdiv(PacqExpression a, PacqExpression number)
{
    constexpr double leastDivisor = 8.9e-15;
    if (number->value.x < leastDivisor)
        return nullptr;
    const ZrGeVector3d value = a->value / number->value.x;
    return pacqResult(PacqOp::Divide, std::move(a), std::move(number), value);
}

PacqExpression pacqOpNorm(PacqExpression a)
{
    ZrGeVector3d value = a->value;
    if (!univec(value))
        value = ZrGeVector3d::kXAxis;
    return pacqResult(PacqOp::Normalise, std::move(a), nullptr, value);
}

PacqExpression pacqOpCross(PacqExpression a, PacqExpression b)
{
    const ZrGeVector3d value = a->value.crossProduct(b->value);
    return pacqResult(PacqOp::Cross, std::move(a), std::move(b), value);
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

void orpnts(double* xs, double* ys, int count, double baseX, double baseY, double angle)
{
    const double cosine = std::cos(angle), sine = std::sin(angle);
    for (int i = 0; i < count; ++i) {
        const double x = xs[i] - baseX, y = ys[i] - baseY;
        xs[i] = x * cosine + y * sine;
        ys[i] = y * cosine - x * sine;
    }
}
