// Views, tiles and viewports of layouts keep the camera by the same names.
#pragma once

#include "viewports/pview.h"

// Writes the part of a view that these records name alike. Height, centre, render mode and the
// UcsFollow bit aren't among it; a caller that needs them writes them itself.
template <class Record> void writeCamera(Record& record, const pview& view)
{
    record.setViewDirection(view.direction);
    record.setTarget(view.target);
    record.setLensLength(view.lensLength);
    record.setViewTwist(view.twist);
    record.setFrontClipDistance(view.frontClip);
    record.setBackClipDistance(view.backClip);
    record.setPerspectiveEnabled(view.mode & ViewMode::Perspective);
    record.setFrontClipEnabled(view.mode & ViewMode::FrontClipping);
    record.setBackClipEnabled(view.mode & ViewMode::BackClipping);
    // The mode keeps the opposite of what the record asks: a cleared bit means that the clip is at
    // the eye.
    record.setFrontClipAtEye(!(view.mode & ViewMode::FrontClipNotAtEye));
    record.setVisualStyle(view.visualStyle);
    record.setBackground(view.background);
}
