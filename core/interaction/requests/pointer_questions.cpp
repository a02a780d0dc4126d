/*
 * Defines both notices, initialised before any dynamic initialiser could use them.
 */
#include "requests/pointer_questions.h"

constinit Notice<const ZrGePoint3d&, ZrArray<ZrDbObjectId>&> objectsAreWantedAt;
constinit Notice<const ZrGePoint2d&, const ZrGePoint2d&, bool&> boxIsDrawn;
