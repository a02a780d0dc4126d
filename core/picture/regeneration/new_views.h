// The current viewport has got a new view: its kept picture serves again, or is drawn anew.
#pragma once

struct pview;
class ZrViewport;

bool rdrwble(const pview& before); // the kept picture serves

// Dashes as long as on the sheet, and bends, are drawn for one scale, whoever changes it.
bool isDrawnForOtherView(const ZrViewport& viewport);

// False: it would have to be drawn anew, which a transparent command prevents. Nothing is shown then, and
// the caller puts the old view back. Without the check it is drawn anew in any case.
bool estnewview(const pview* before, bool checksTransparency);
