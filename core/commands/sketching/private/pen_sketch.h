#pragma once

// SKETCH with a pen and a highlighter, whose strokes are in the drawing as soon as they end.
void sketchWithPen();
