// Strokes of programs that belong to no object: marks and lines in display coordinates of the current
// viewport, cut to what it keeps.
#pragma once

#include "geometry/edge_records.h"
#include "graphics/words.h"

class ZrCompoundTransient;

// What colour they get.
enum class StrokeInk {
    Current, // `color`
    Strokes  // that of rubber lines and marks
};

// The same as a transient, which outlives redraws: part of `parent`, or shown at once where transients of
// that mode lie. A twin takes itself away when it is drawn a second time. False: no transient can stand
// there.
enum class StrokeKind { Plain, Twin };
bool vclip2(StrokeInk ink, glineseg stroke, DrawingMode mode, ZrCompoundTransient* parent, StrokeKind kind);
