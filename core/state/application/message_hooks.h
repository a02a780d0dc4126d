// Hooks into the event loop, apart from those of modules.
#pragma once

struct tagMSG;

bool filterKeylessMessages(bool (*function)(tagMSG*)); // as RegisterPreTranslateApp, but it needs no keys
bool doHooksSeeKeys();
