// Linetypes that a module draws in its own way.
#pragma once

class ZrEdLinetypeElaborationCallback;

int zredAddLinetypeElaborationCallback(ZrEdLinetypeElaborationCallback* callback);    // 3: there is one
int zredRemoveLinetypeElaborationCallback(ZrEdLinetypeElaborationCallback* callback); // 3: it is another
ZrEdLinetypeElaborationCallback* getLinetypeElaborationCallbackPtr();
