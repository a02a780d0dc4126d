// What objects of modules look like goes into the drawing's file, so that others see them without the module.
#pragma once

class ZrDbDatabase;

void takePicturesOfModules(ZrDbDatabase& drawing); // as PROXYGRAPHICS wants it
