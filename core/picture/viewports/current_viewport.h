// The viewport that conversions and drawing refer to.
#pragma once

#include "base/forward.h"

void setCurrentViewport(ZrViewport* viewport); // nothing without a document

// Puts the current viewport back at the end of a scope, on every way out.
class OverrideCurrentVp
{
public:
    OverrideCurrentVp();                              // only remembers it
    explicit OverrideCurrentVp(ZrViewport* viewport); // makes this one current meanwhile
    ~OverrideCurrentVp();
    OverrideCurrentVp(const OverrideCurrentVp&) = delete;
    OverrideCurrentVp& operator=(const OverrideCurrentVp&) = delete;

private:
    ZrDocGlobals* m_globals;
    ZrViewport* m_before;
};
