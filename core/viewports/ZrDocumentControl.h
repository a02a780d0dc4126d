// The strip of buttons for the drawing as a whole that the host lays over the viewport at the top right.
// Others ask how much room it takes.
#pragma once

#include "base/forward.h"

struct ZrDocumentControlImage { // as large as the host draws it, in pixels that a user sees as one
    int width = 0;
    int height = 0;
};
ZrDocumentControlImage& GetDocCtrlImage();

class ZrDocumentControl
{
public:
    static bool isDocControlEnabled(const ZrViewport* viewport); // it has its place over this one
    static bool isDocControlDisplayed(const ZrViewport* viewport);
    static int viewportWidthOffset(); // with the distance from the edge
    static int viewportHeightOffset();
};

void setDWCForCurrentDocumentOnOff(bool on);
void zrediEnableDWC(bool on);

int zredGetDocumentControlHeight(const ZrViewport* viewport);         // also while it is hidden
int zredGetViewportDocumentControlHeight(const ZrViewport* viewport); // 0: nothing is shown there
