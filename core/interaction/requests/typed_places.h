// Where typed coordinates count: in the plane that the user works in. While a gizmo lends him another one for
// the pointer they still count in his own.
#pragma once

#include "database/ZrDbUcsPlane.h"

ZrGePoint3d localFromTyped(const ZrGePoint3d& typed);
ZrGeVector3d localFromTyped(const ZrGeVector3d& typed);
ZrGePoint3d typedFromLocal(const ZrGePoint3d& local);
double typedElevation(); // of places that are typed without a height
bool isPlaneLent();

// Lives while the plane of the document is a lent one; begins before.
class TypedInOwnSystem
{
public:
    TypedInOwnSystem();
    ~TypedInOwnSystem();
    TypedInOwnSystem(const TypedInOwnSystem&) = delete;
    TypedInOwnSystem& operator=(const TypedInOwnSystem&) = delete;
};
