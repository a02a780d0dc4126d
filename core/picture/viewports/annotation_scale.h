// The annotation scale where the user works: that of the model, or of the viewport of a layout.
#pragma once

#include <memory>

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbAnnotationScale;
class ZrDbEntity;
class ZrViewport;
struct AnnotationsDrawn;

namespace BagVars
{
std::unique_ptr<ZrDbAnnotationScale> getAnnoScale(); // null: none, or no drawing
// Objects follow. False: there is no drawing, or the user works on the sheet itself.
bool setAnnoScale(const ZrDbAnnotationScale* scale, const wchar_t* variableName);
} // namespace BagVars

std::unique_ptr<ZrDbAnnotationScale> annotationScaleNamed(const ZrString& name); // null: there is none

// Gives it to a viewport that is open for writing, and to the objects that ANNOAUTOSCALE names.
Zorv::ErrorStatus updateViewportAnnotationScale(ZrDbViewport* viewport, const ZrDbAnnotationScale* scale);

// At which that viewport shows annotations. Null on a sheet: what lies there is as large as it is.
ZrDbObjectId annotationScaleOf(const ZrViewport& viewport);
// That viewport doesn't show it, as it hasn't got the scale there.
bool lacksScaleOf(const ZrViewport& viewport, const ZrDbEntity& entity);
// For new annotations: that of the viewport, of the model, or 1:1 on a sheet. Null: there is no drawing.
ZrDbObjectId annotationScaleInUse();
// Edited annotations have the places that the current viewport shows.
void workAtScaleOfViewport();

AnnotationsDrawn annotationsDrawnIn(const ZrViewport& viewport); // how they look there now
void redrawAnnotations();                                        // soon, in all viewports
bool annotationsAreAllVisible(); // ANNOALLVISIBLE, of the model or of the layout in front
