// What stands out under the pointer, as far as others need to know it or want it otherwise. hovering/ shows
// it.
#pragma once

#include "base/forward.h"
#include "base/Notice.h"
#include "geometry/points.h"
#include "runtime/ZrPoint.h"
#include "selected/ZrRolloverEntityChain.h"

struct PointerHighlight {
    int blocks = 0, keepAlives = 0; // see ZrRolloverBlocker
    bool isSuspended = false;
    bool isQuiet = false;    // somebody else shows more about what a click would take
    bool picksParts = false; // instead of whole objects, whatever keys are held

    // What stood out when the user pressed the button, and at which pixel. A pick takes it, if it lies there.
    struct Press {
        ZrRolloverEntityChain object;
        ZrPoint<int> at{-1, -1};
        bool isNear(ZrPoint<int> pixel) const;
    };
    Press pressed;
    Press chosen; // among several: the click that is made up for it comes after the one on their list
    const ZrRolloverEntityChain* pressedNear(const ZrGePoint3d& local) const; // null: nothing was
};
PointerHighlight* pointerHighlight();                               // null without a document
PointerHighlight* pointerHighlightOf(const ZrApDocument* document); // null: it isn't open

extern Notice<> highlightIsUnwanted; // from now on: of the current document nothing stands out any more

// No highlighting under the pointer while this lives: the user points at places, not at objects. Inside of a
// keep-alive, such as a request for objects, blocks have no effect.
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
