// What programs ask of the screen.
#pragma once

#include "base/forward.h"

class ZrEdLinetypeElaborationCallback;

// Nothing regenerates while one of these lives.
class ZrEdRegenSuppressor
{
public:
    ZrEdRegenSuppressor();
    ~ZrEdRegenSuppressor();
    ZrEdRegenSuppressor(const ZrEdRegenSuppressor&) = delete;
    ZrEdRegenSuppressor& operator=(const ZrEdRegenSuppressor&) = delete;

    static bool isActive(const ZrRegenGlobals* regen);

private:
    ZrRegenGlobals* m_regen;
};

// A module's, which draws linetypes in its own way; null: none.
ZrEdLinetypeElaborationCallback*& linetypeElaboration();
bool& drawsLinetypeFigures(); // texts and shapes on lines, unless a module leaves them out
