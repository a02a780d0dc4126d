#include "coordinates/status_line.h"

#include "application/ZrApApp.h"
#include "display/readout.h"
#include "runtime/ZrString.h"

// Nobody evaluates the user's own line yet.
void modeline() {}

void modelupd(int) {}

// Tracking the pointer belongs to the request that it answers. Without one, its next move is shown.
void coordline(upacket* packet)
{
    if (!packet)
        return forgetReadout();
    ZrString text;
    ZrApApp* const application = ZrApApp::theApp();
    if (!application || !application->applicationStatusBar() || !blcart(text, packet))
        return;
    text.trim();
    application->setCoordinatesStr(text, true);
}
