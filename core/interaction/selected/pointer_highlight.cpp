/*
 * Finds the highlight state of a document and counts the blockers that act on it. A blocker
 * remembers the document it counted on, and its destructor lowers the same counter there,
 * whichever document is current by then.
 */
#include "selected/pointer_highlight.h"

#include <cstdlib>

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "viewports/view_transforms.h"

constinit Notice<> highlightIsUnwanted;

PointerHighlight* pointerHighlight()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<PointerHighlight>() : nullptr;
}

PointerHighlight* pointerHighlightOf(const ZrApDocument* document)
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    // The pointer is checked against the open documents before it is followed, as a document may
    // close while a blocker for it lives.
    if (!document || !documents || !documents->isValidDocument(document))
        return nullptr;
    ZrDocGlobals* const globals = static_cast<const ZrApDocImpDocument*>(document)->globals();
    return globals ? &globals->part<PointerHighlight>() : nullptr;
}

bool PointerHighlight::Press::isNear(ZrPoint<int> pixel) const
{
    // One pixel of tolerance each way: a press at (10, 10) is near (11, 9) but not (12, 10).
    return !object.isNull() && std::abs(pixel.x - at.x) <= 1 && std::abs(pixel.y - at.y) <= 1;
}

const ZrRolloverEntityChain* PointerHighlight::pressedNear(const ZrGePoint3d& local) const
{
    ZrPoint<int> pixel;
    if (!localToPixel(local.data(), &pixel.x, &pixel.y))
        return nullptr;
    // If both are near, the object chosen from a list wins.
    return chosen.isNear(pixel) ? &chosen.object : pressed.isNear(pixel) ? &pressed.object : nullptr;
}

ZrRolloverBlocker::ZrRolloverBlocker(ZrRolloverBlockerFlags kind) : m_kind(kind)
{
    PointerHighlight* const highlight = pointerHighlight();
    // The document stays null here, so the destructor won't lower a counter that was never raised.
    if (!highlight || (kind == kBlock && highlight->keepAlives > 0))
        return;
    m_document = GetDocGlobals()->document();
    // Only the block that raises the count from 0 tells; further ones just add to it.
    if (kind == kKeepAlive)
        ++highlight->keepAlives;
    else if (highlight->blocks++ == 0)
        highlightIsUnwanted.tell();
}

ZrRolloverBlocker::~ZrRolloverBlocker()
{
    if (PointerHighlight* const highlight = pointerHighlightOf(m_document))
        --(m_kind == kBlock ? highlight->blocks : highlight->keepAlives);
}
