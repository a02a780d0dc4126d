// Objects that are as large as a part of the view, like points with a relative size: they alone are drawn
// anew when the user looks nearer.
#pragma once

class ZrViewport;

void noteSizedByView(const ZrDbStub* entity, ZrViewport& viewport); // it is being drawn there

// Queues those in view that were drawn for another one; the others wait until they come into view. False:
// there are none.
bool resizeWithView(ZrViewport& viewport);
