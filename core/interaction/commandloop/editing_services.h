// The state of the block editor, and questions about annotations that look different at each scale.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

// The block editor of the current document.
unsigned zredGetBlockEditMode();

// Users choose a scale for the first annotation, and hear which aren't seen at the present one. 1: the user
// goes on.
void zredInvokeAnnoSelectScaleDlg();
int zredInvokeAnnoScaleConfirmDlg();
bool zredInvokeAnnoPropModifiedWRNMsg(); // whether annotative objects may become ordinary ones
bool HasObjectWithoutCurScale(const ZrDbDatabase* drawing);
bool hasObjectWithoutScale(const ZrDbDatabase* drawing, const ZrDbAnnotationScale& scale);
