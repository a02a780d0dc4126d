/*
 * Answers whether the pointer is pressed, asking the current document's window through a
 * replaceable function.
 */
#include "requests/DrawingView.h"

#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "pal/messages.h"
#include "pal/Operation.h"

// Until this is replaced no window is found, and isPressed depends on the button alone.
DrawingView* (*windowOf)(const ZrApDocument*) = [](const ZrApDocument*) -> DrawingView* { return nullptr; };

DrawingView* currentWindow()
{
    return windowOf(currentDocument());
}

bool isTouched()
{
    const DrawingView* const window = currentWindow();
    return window && window->isPointerInContact();
}

bool isPressed()
{
    return Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::LeftButton) || isTouched();
}
