// Who shows a sheet for the first time is asked for its paper, where there is a dialog for it and
// SHOWPAGESETUPFORNEWLAYOUTS wants it.
#pragma once

void startSettingUpSheets();
void stopSettingUpSheets();
