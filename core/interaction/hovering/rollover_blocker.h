// No highlighting under the pointer while this lives: the user points at places, not at objects. Inside of a
// keep-alive, such as a request for objects, blocks have no effect.
#pragma once

#include "base/forward.h"

class ZrRolloverBlocker
{
public:
    enum ZrRolloverBlockerFlags { kBlock, kKeepAlive };

    explicit ZrRolloverBlocker(ZrRolloverBlockerFlags kind = kBlock);
    ~ZrRolloverBlocker();
    ZrRolloverBlocker(const ZrRolloverBlocker&) = delete;
    ZrRolloverBlocker& operator=(const ZrRolloverBlocker&) = delete;

private:
    const ZrApDocument* m_document = nullptr; // that it has an effect on; null: on none
    const ZrRolloverBlockerFlags m_kind;
};

// For callers that can't hold one. The number is to be released; 0 does nothing.
unsigned long zrediGetRolloverBlocker();
void zrediReleaseRolloverBlocker(unsigned long handle);
