/*
 * Shows a small tip at a pixel that describes the object there: its type, block name, colour,
 * layer and linetype. describe turns the object into lines of text, show paints each as a box of
 * its own and holds the picture, and hide drops both.
 */
#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "dragging/message_names.h"
#include "dragging/private/RolloverTip.h"
#include "dynamicinput/box_picture.h"
#include "variables/colour_text.h"
#include "viewports/ZrViewport.h"

static std::vector<ZrString> describe(const ZrDbEntity& entity)
{
    std::vector<ZrString> lines{entity.isA()->dxfName()};
    const auto add = [&](unsigned message, const ZrString& value) {
        // A property without a value gives no line, so the tip's height varies.
        if (!value.empty())
            lines.push_back(ZrString::format(rcCoreMsg(message), value));
    };
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference->blockTableRecord());
            block && !block->isAnonymous())
            add(Message::TipBlock, block->getName());
    add(Message::TipColour, BagVars::colourInWords(entity.color()));
    add(Message::TipLayer, entity.layer());
    add(Message::TipLinetype, entity.linetype());
    return lines;
}

void RolloverTip::show(ZrDbObjectId object, ZrPoint<int> pixel)
{
    // Comes before the checks, so an object that can't be opened leaves no tip of the former one
    // behind.
    hide();
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    const ZrViewport* const viewport = GetCurVP();
    if (!entity || !viewport)
        return;
    m_lines = describe(*entity);
    std::vector<InputBox> boxes;
    for (const ZrString& line : m_lines)
        boxes.push_back({line});
    m_picture.emplace().show({},
                             {{}, viewport->pixelToDisplay(pixel), paintBoxes(*viewport, {}, boxes).image});
}

bool RolloverTip::hide()
{
    // Noted before the reset, so the caller learns whether a tip was really there.
    const bool was = m_picture.has_value();
    m_picture.reset();
    m_lines.clear();
    return was;
}
