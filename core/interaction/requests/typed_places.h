// Where typed coordinates count: in the plane that the user works in. While a gizmo lends him another one for
// the pointer they still count in his own.
#pragma once

#include "database/ZrDbUcsPlane.h"

ZrGePoint3d localFromTyped(const ZrGePoint3d& typed);
ZrGeVector3d localFromTyped(const ZrGeVector3d& typed);
ZrGePoint3d typedFromLocal(const ZrGePoint3d& local);
double typedElevation(); // of places that are typed without a height
bool isPlaneLent();
bool turnsOutOfPlane();

// While it lives, angles turn something round this axis of the world. Round the user's own Z they count as
// the drawing says, round any other one as a screw turns: a wall that is laid down with 90 lies where it
// should also where bearings go clockwise.
class TurnsRound
{
public:
    explicit TurnsRound(const ZrGeVector3d& axis);
    ~TurnsRound();
    TurnsRound(const TurnsRound&) = delete;
    TurnsRound& operator=(const TurnsRound&) = delete;
};

// Lives while the plane of the document is a lent one; begins before.
class TypedInOwnSystem
{
public:
    TypedInOwnSystem();
    ~TypedInOwnSystem();
    TypedInOwnSystem(const TypedInOwnSystem&) = delete;
    TypedInOwnSystem& operator=(const TypedInOwnSystem&) = delete;
};
