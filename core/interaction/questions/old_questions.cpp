/*
 * Carries questions put in the older form over to the functions of questions.h; no input is read
 * here. Bare points are wrapped as local points, while control bits and the Signed choice become
 * named wishes. What the newer functions answer is reduced to an int status. Values come back
 * through the caller's references, and a preview is handed on so that it can run while the
 * question is still open.
 */
#include "questions/old_questions.h"

#include "database/ZrDbEntity.h"
#include "questions/message_names.h"
#include "questions/private/asking.h"

// A null from means that there is no fixed start. It is dereferenced only when it is set, and its
// numbers are taken as local ones.
int askPoint(const ZrString& question, ZrGePoint3d& point, const wchar_t* keywords, const CurveMaker& make,
             const ZrGePoint3d* from, PointSizes sizes)
{
    return readLocalPoint({question, keywords}, point,
                          {.from = from ? std::optional(LocalPoint::ofNumbers(*from)) : std::nullopt,
                           .preview = make,
                           .sizes = sizes});
}

// With layPlane, readPoint asks the input for DynamicUcs; no start and no preview are given.
int askFirstPoint(const ZrString& question, ZrGePoint3d& point, const wchar_t* keywords)
{
    return readLocalPoint({question, keywords}, point, {.layPlane = true});
}

std::optional<ZrGeVector3d> askDirectionByPoints()
{
    LocalPoint from, to;
    const bool isGiven = askPoint(Message::AskDirectionStart, from).isGiven() &&
                         askPoint(Message::AskDirectionEnd, to, {.from = from}).isGiven();
    return isGiven ? std::optional(inWorld(to - from)) : std::nullopt;
}

// Zero is refused whatever the caller passes, whereas a length below 0 gets through only with
// Signed::Yes.
int askDistance(const ZrString& question, double& distance, const wchar_t* keywords, const CurveMaker& make,
                const ZrGePoint3d& from, Signed mayBeNegative, const LengthSpan& span)
{
    return statusOf(askDistance(Question(question, keywords), distance,
                                {.notZero = true,
                                 .notNegative = mayBeNegative == Signed::No,
                                 .from = LocalPoint::ofNumbers(from),
                                 .preview = make,
                                 .span = span}));
}

// The direction arrives in shown by way of the wishes. The preview copies it into way before it
// calls make, so make can read the direction from the caller's own variable.
int askReach(const ZrString& question, double& distance, ZrGeVector3d& way, const CurveMaker& make,
             const ZrGePoint3d& from, const ReachWishes& wishes)
{
    LocalVector shown;
    const int status =
        statusOf(askDistance(Question(question, wishes.keywords), distance,
                             {.notZero = (wishes.control & InputControl::NotZero) != 0,
                              .notNegative = (wishes.control & InputControl::NotNegative) != 0,
                              .from = LocalPoint::ofNumbers(from),
                              .preview = make ? [&] { return way = shown.numbers(), make(); } : CurveMaker(),
                              .span = wishes.span,
                              .way = &shown,
                              .leavesPlane = wishes.leavesPlane}));
    // This happens for each status, so way is overwritten even when the question was cancelled.
    way = shown.numbers();
    return status;
}

// Of control only NotZero and NotNegative are carried over; other bits have no effect here.
int askAngle(const ZrString& question, double& angle, AngleKind kind, const ZrGePoint3d& from,
             const CurveMaker& make, unsigned control, const wchar_t* keywords)
{
    return statusOf(askAngle(Question(question, keywords), angle,
                             {.kind = kind,
                              .notZero = (control & InputControl::NotZero) != 0,
                              .notNegative = (control & InputControl::NotNegative) != 0,
                              .from = LocalPoint::ofNumbers(from),
                              .preview = make}));
}
