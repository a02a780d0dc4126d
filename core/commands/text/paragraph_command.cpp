// MTEXT: paragraphs in a column between two corners.
#include <algorithm>
#include <cmath>

#include "application/messages.h"
#include "database/coordinates.h"
#include "database/ZrDbMText.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "text/message_names.h"
#include "text/pasted_texts.h"
#include "texteditor/texteditor.h"

// A cancelled corner or a dismissed editor leaves the drawing as it was, since the text joins it
// only in the last step.
void ccMTEXT()
{
    ZrGePoint3d from, to;
    if (askFirstPoint(rcCoreMsg(Message::AskTextCorner), from) != UDStatus::Value)
        return;
    setLastInputPoint(from);
    CZrGetUserInput input(0, nullptr);
    input.prompt(rcCoreMsg(Message::AskOtherTextCorner));
    if (input.GetOppositeCorner(&to.x) != UDStatus::Value)
        return;
    // The corners may come in either order: (5,1) and then (2,4) give the upper left corner (2,4)
    // and a width of 3.
    const ZrGePoint3d upperLeft(std::min(from.x, to.x), std::max(from.y, to.y), from.z);
    std::unique_ptr<ZrDbMText> text = PasteTextCreateEntity({}, inWorld(upperLeft), false);
    // This replaces the width that was measured for the empty text.
    text->setWidth(std::fabs(to.x - from.x));
    const IPESettings usual;
    if (zrEditMTextInteractive(text.get(), true, &usual) && !text->text().empty())
        addToDrawing(std::move(text));
}
