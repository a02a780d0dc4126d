/*
 * Makes the two texts of the status line: the user's own, worked out by diesel from MODEMACRO, and
 * the coordinates that blcart writes for a request. Both end in setCoordinatesStr, whose flag
 * tells them apart. The last user's line is kept for the whole program, so that an unchanged one
 * isn't sent again. Changes reported through onStatusLineChange lead back to the same functions.
 */
#include "coordinates/status_line.h"

#include "application/coordinate_notices.h"
#include "application/ZrApApp.h"
#include "application/ZrRegenGlobals.h"
#include "coordinates/diesel.h"
#include "coordinates/readout.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "runtime/ZrString.h"

// Initialised at compile time, so that static initialisers elsewhere can already subscribe to it.
constinit Notice<ZrString&> coordinatesAreShown;

namespace
{
ZrString lastLine; // that the user has seen
}

void modeline()
{
    ZrApApp* const application = ZrApApp::theApp();
    if (!application || !application->applicationStatusBar() || !GetRegenGlobals())
        return;
    const ZrString macro = ZrRxVariablesDictionary::getString(L"MODEMACRO");
    ZrString line;
    diesel(macro, line); // mistakes show in the line
    line = line.substr(0, statusLineWidth).trim();
    // exchange stores the new line while it is compared with the old one. An empty macro always
    // goes on, even when the line was empty before.
    if (line == std::exchange(lastLine, line) && !macro.empty())
        return;
    application->setCoordinatesStr(line, false);
}

ZrString usersLine()
{
    return lastLine;
}

void modelupd(int how)
{
    enum { IfWanted = 0, AlsoUnchanged = 1 };
    if (how == AlsoUnchanged)
        lastLine.clear();
    else if (static const ZrRxVariable* const macro =
                 ZrRxVariablesDictionary::get()->getVariable(L"MODEMACRO");
             how == IfWanted && !ZrRxVariablesDictionary::getString(macro).empty())
        modeline();
}

// Tracking the pointer belongs to the request that it answers. Without one, its next move is shown.
void coordline(upacket* packet)
{
    if (!packet)
        return forgetReadout();
    ZrString text;
    ZrApApp* const application = ZrApApp::theApp();
    if (!application || !application->applicationStatusBar() || !blcart(text, packet))
        return;
    // Listeners may rewrite the text, so they are told before it is trimmed and shown.
    coordinatesAreShown.tell(text);
    text.trim();
    application->setCoordinatesStr(text, true);
    ZrCoordinateSystemManager::instance()->coordinateChanged(text);
}

[[maybe_unused]] static const bool follows = onStatusLineChange([](StatusLinePart part) {
    switch (part) {
    case StatusLinePart::Coordinates: return forgetReadout();
    case StatusLinePart::UsersLine: return modeline();
    case StatusLinePart::UsersLineAlsoUnchanged: return modelupd(1);
    }
});
