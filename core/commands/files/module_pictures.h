// What objects of modules look like goes into the drawing's file, so that others see them without the module.
// Not when the program has crashed: then their code may be the reason.
#pragma once

class ZrDbDatabase;

void takePicturesOfModules(ZrDbDatabase& drawing); // as PROXYGRAPHICS wants it
