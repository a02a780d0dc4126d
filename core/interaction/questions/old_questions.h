// The same questions as folders ask them that haven't moved to questions.h yet: words in lists of their own,
// answers as a UDStatus or the place of a word, local points that don't know it. Write nothing new with
// these.
#pragma once

#include "base/codes.h"
#include "questions/questions.h"

int askPoint(const ZrString& question, ZrGePoint3d& point, const wchar_t* keywords = nullptr,
             const CurveMaker& make = {}, const ZrGePoint3d* from = nullptr,
             PointSizes sizes = PointSizes::All);
int askFirstPoint(const ZrString& question, ZrGePoint3d& point, const wchar_t* keywords = nullptr);
std::optional<ZrGeVector3d> askDirectionByPoints(); // from point to point, in the world; none: cancelled
enum class Signed { No, Yes };                      // whether it may be below 0
int askDistance(const ZrString& question, double& distance, const wchar_t* keywords, const CurveMaker& make,
                const ZrGePoint3d& from, Signed mayBeNegative = Signed::No, const LengthSpan& span = {});

// How far, and in which direction if a point says so; typed ones have none.
struct ReachWishes {
    const wchar_t* keywords = nullptr;
    unsigned control = InputControl::NotZero | InputControl::NotNegative;
    bool leavesPlane = false; // tracking leads up and down, too
    LengthSpan span = {};
};
int askReach(const ZrString& question, double& distance, ZrGeVector3d& way, const CurveMaker& make,
             const ZrGePoint3d& from, const ReachWishes& wishes = {});
int askAngle(const ZrString& question, double& angle, AngleKind kind, const ZrGePoint3d& from,
             const CurveMaker& make, unsigned control = 0, // InputControl
             const wchar_t* keywords = nullptr);
