// Linetypes that a module draws in its own way.
#pragma once

class ZrEdLinetypeElaborationCallback;

int zredAddLinetypeElaborationCallback(ZrEdLinetypeElaborationCallback* callback);    // 3: there is one
int zredRemoveLinetypeElaborationCallback(ZrEdLinetypeElaborationCallback* callback); // 3: it is another
ZrEdLinetypeElaborationCallback* getLinetypeElaborationCallbackPtr();

// Whether the texts and shapes of linetypes are drawn. What is on the screen stays until it is drawn anew.
void zredSetDrawComplexShape(bool on);
bool zredGetDrawComplexShape();
