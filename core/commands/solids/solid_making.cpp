/*
 * Turns a place and a shape function into a solid or a mesh, and asks for the sizes that such
 * shapes need. Shapes are made round the origin and then moved by the matrix of their place.
 * askSize is the core of the questions: it runs the preview while the user points or types, writes
 * each state to the caller's GivenSize before the preview is drawn, and repeats until the answer
 * can be used. askDiameter wraps it and converts between radius and diameter.
 */
#include "solids/solid_making.h"

#include <cmath>

#include "application/pointer_position.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "drawing/new_curves.h"
#include "dynamicinput/CZrPointerInput.h"
#include "geometry/matrices.h"
#include "modeler/mesh.h"
#include "modeler/solid.h"
#include "questions/directed_length.h"
#include "solids/message_names.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"

LastSolid& lastSolid()
{
    static LastSolid last;
    return last;
}

LocalVector userXAxis()
{
    return LocalVector::fromWorld(inWorld(UserVector(1, 0, 0))); // points far away would cost digits
}

LocalVector levelAcross(const LocalVector& axis)
{
    // The cross product with the upward direction is level: an axis along X gives Y. For an
    // upright axis it is null and has no direction, so the user's X axis is taken.
    const LocalVector across = localUp.crossProduct(axis);
    return across.isZeroLength() ? userXAxis() : across.normal();
}

// Solids

namespace
{
Zorv::ErrorStatus makeAt(const SolidPlace& place, const SolidShape& shape, ZrDb3dSolid& solid)
{
    if (const Zorv::ErrorStatus status = shape(solid); status != Zorv::eOk)
        return status;
    return solid.transformBy(matrixOf(place));
}
} // namespace

ZrGeMatrix3d matrixOf(const SolidPlace& place)
{
    const ZrGeVector3d x = inWorld(place.xAxis), z = inWorld(place.axis);
    // z cross x makes the system right-handed. It keeps sizes and angles only if both axes are
    // unit vectors and square to each other.
    return ZrGeMatrix3d().setCoordSystem(inWorld(place.centre), x, z.crossProduct(x), z);
}

std::unique_ptr<ZrDbEntity> solidAt(const SolidPlace& place, const SolidShape& shape)
{
    auto solid = std::make_unique<ZrDb3dSolid>();
    // The status is dropped here, so a failure shows only as null; addSolid tells the user the
    // reason.
    return makeAt(place, shape, *solid) == Zorv::eOk ? std::move(solid) : nullptr;
}

bool addSolid(const SolidPlace& place, const SolidShape& shape)
{
    auto solid = std::make_unique<ZrDb3dSolid>();
    const Zorv::ErrorStatus status = makeAt(place, shape, *solid);
    if (status != Zorv::eOk)
        say(Message::CannotMakeSolid, zorvErrorStatusText(status));
    return status == Zorv::eOk && addToDrawing(std::move(solid));
}

std::unique_ptr<ZrDbEntity> meshAt(const SolidPlace& place, const ZrGeScale3d& halfSizes,
                                   const MeshShape& shape)
{
    auto mesh = std::make_unique<ZrDbSubDMesh>();
    // The scaling applies first, along the shape's own axes, and the place after it. Half sizes of
    // 2, 3 and 4 make a mesh of 4 by 6 by 8.
    const ZrGeMatrix3d matrix = matrixOf(place) * ZrGeMatrix3d::scaling(halfSizes);
    return shape(*mesh, matrix) == Zorv::eOk ? std::move(mesh) : nullptr;
}

int meshDivisions(const wchar_t* variable, int ofPrograms)
{
    const bool isProgram =
        activity().scriptAnswers || GetDocGlobals()->programInput() == ProgramInput::Supplies;
    return isProgram ? ofPrograms : getSysVarInt(variable, ofPrograms);
}

// Sizes

namespace
{
constexpr double leastSize = 1e-6; // the modeller takes less for 0
}

bool isSize(double size)
{
    return std::abs(size) > leastSize;
}

double shownSize(double size)
{
    // Anything too near to 0 becomes 1e-5, which passes isSize, so a preview has something to
    // draw. Larger sizes keep their sign.
    return isSize(size) ? size : 10 * leastSize;
}

bool turnsWithPointer()
{
    constexpr int firstThatTurns = 2;
    return zredGetCommandVersion() >= firstThatTurns;
}

Answer askSize(const SizeQuestion& question, GivenSize& size, const LocalPoint& from, const CurveMaker& make)
{
    // Where 0 is allowed, a last size of 0 is a real offer for Enter; elsewhere it means that
    // there is none.
    const bool hasLast = question.last != 0 || !question.notZero;
    const ZrString end = hasLast ? ZrString::format(L" <%.16q0>: ", question.last) : ZrString(L": ");
    LocalVector way;       // null: typed
    LocalVector direction; // null: only the pointer shows it
    double value = 0;
    const ZrPoint<int> rest = zredGetCurrentCursorPos();
    // Moves what the question has filled in so far into `size`, for the preview as well as for the
    // final answer, so both follow the same rules.
    const auto take = [&] {
        // The size counts as pointed if it is the length of the way: a way of length 5 with the
        // value 5 is pointed, with the value 7 it is typed.
        const bool isPointed = !way.isZeroLength() && !isSize(way.length() - value);
        // A mouse that was only left somewhere turns nothing.
        const bool isAimed = !question.hasDirection || isPointed || zredGetCurrentCursorPos() != rest;
        // A typed size has no way of its own and keeps the one that was seen before. It is copied
        // before `size` is overwritten below.
        const LocalVector seen = way.isZeroLength() ? size.way : way;
        // A typed direction comes before the pointer's. A null way tells the caller that nothing
        // was aimed.
        size = {isPointed && question.meant ? question.meant(way) : value,
                isPointed ? GivenSize::Pointed : GivenSize::Typed,
                !direction.isZeroLength() ? direction
                : isAimed                 ? seen
                                          : LocalVector()};
    };
    const CurveMaker shown = [&] {
        take();
        return make();
    };
    // The function given to the pointer's box refers to `question` and `from`, so it has to be
    // taken away again on each way out of this method.
    const ZrScopeGuard besidePointer(
        [&] {
            if (question.meant)
                CZrPointerInput::measureBy([&](const ZrGePoint3d& pointer) {
                    return question.meant(LocalPoint::ofNumbers(pointer) - from);
                });
        },
        [] { CZrPointerInput::measureBy({}); });
    for (;;) {
        const Question text{question.question.text() + end, question.question.options()};
        const DistanceWishes wishes{.notZero = question.notZero,
                                    .notNegative = question.notNegative,
                                    .from = from,
                                    .preview = shown,
                                    .span = question.span,
                                    .way = &way,
                                    .lies = question.lies,
                                    .leavesPlane = question.leavesPlane};
        const Answer answer = question.hasDirection ? askDirectedLength(text, value, direction, wishes)
                                                    : askDistance(text, value, wishes);
        if (answer.isGiven()) {
            take();
            if (!isSize(value) && question.notZero) {
                say(Message::SizeIsZero);
                continue;
            }
        }
        // Keywords and a cancelled question go back to the caller; only Enter is dealt with below.
        if (!answer.isNothing())
            return answer;
        if (hasLast) {
            // The last size comes without a new way, so the one from the preview stays.
            size = {question.last, GivenSize::Last, size.way};
            return Answer::given();
        }
        say(Message::NoUsualSize);
    }
}

Answer askDiameter(SizeQuestion question, GivenSize& radius, const LocalPoint& from, const CurveMaker& make)
{
    // The copy of the question offers the diameter: a last radius of 5 is shown as 10, and an
    // answer of 12 comes back as 6.
    question.last *= 2;
    const CurveMaker shown = [&] {
        // askSize writes the full diameter anew before each preview, so the halving doesn't add
        // up.
        radius.value /= 2;
        return make();
    };
    const Answer answer = askSize(question, radius, from, shown);
    if (answer.isGiven())
        radius.value /= 2;
    return answer;
}

Answer askBetweenPoints(double& size, const CurveMaker& make)
{
    LocalPoint from, to;
    if (const Answer answer = askPoint(Message::AskFirstPoint, from); !answer.isGiven())
        return answer;
    const auto shown = [&] {
        size = from.distanceTo(to);
        return make();
    };
    for (;;) {
        const Answer answer = askPoint(Message::AskSecondPoint, to, {.from = from, .preview = shown});
        // Worked out again, since the final point needn't be the one that was previewed last.
        // Points that are too close together keep the first one and ask for the second again.
        size = from.distanceTo(to);
        if (!answer.isGiven() || isSize(size))
            return answer;
        say(Message::SizeIsZero);
    }
}
