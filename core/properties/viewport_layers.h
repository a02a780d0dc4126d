// VPLAYER: layers that are hidden in some viewports of layouts only.
#pragma once

void vplayerCmd();
