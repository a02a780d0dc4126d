// Who shows the first new sheet of a drawing is asked for its paper, where there is a dialog for it and
// SHOWPAGESETUPFORNEWLAYOUTS wants it.
#pragma once

// Further sheets take the paper of the one that was set up first in a dialog.
void noteSheetIsSetUp(); // that is shown

void startSettingUpSheets();
void stopSettingUpSheets();
