// Between model space and layouts.
#pragma once

#include <functional>
#include <vector>

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

// False: the drawing is there already, or can't leave now.
bool zredSetTilemode(bool tilemode, bool withoutLayoutCache = false);

Zorv::ErrorStatus showLayout(const wchar_t* name); // of the current drawing; also "Model"
// For a change after which the window may show another sheet: the next one, empty when it isn't known yet.
Zorv::ErrorStatus changeLayouts(const ZrString& next, const std::function<Zorv::ErrorStatus()>& change);

// Shows the space that the drawing says. For those who have changed the drawing in another way, as
// undo does. Answers the viewports that have to be drawn.
std::vector<ZrViewport*> showCurrentSpace();
void showColoursOfSpace();                  // the window's and the program's
void reloadViewports(const wchar_t* tiles); // those of the drawing; in model space the ones with that name
