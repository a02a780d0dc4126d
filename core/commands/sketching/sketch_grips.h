// Strokes of the pen and the highlighter have many points and one grip, which moves them.
#pragma once

#include "base/forward.h"

void markAsStroke(ZrDbEntity& entity);
bool isStroke(const ZrDbEntity& entity);

void startStrokeGrips();
void stopStrokeGrips();
