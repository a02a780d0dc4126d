// Who shows the first new sheet of a drawing is asked for its paper, where there is a dialog for it and
// SHOWPAGESETUPFORNEWLAYOUTS wants it.
#pragma once

void startSettingUpSheets();
void stopSettingUpSheets();
