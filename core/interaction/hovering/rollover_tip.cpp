/*
 * Shows a tip about one entity at a given pixel and takes it away again. The old tip goes first;
 * then describe turns the entity into lines, the input point manager may add one more, and a
 * picture paints them. Lines and picture stay in members until the next hide.
 */
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/object_words.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "dynamicinput/box_picture.h"
#include "hovering/message_names.h"
#include "hovering/private/RolloverTip.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "variables/colour_text.h"
#include "viewports/ZrViewport.h"

static std::vector<ZrString> describe(const ZrDbEntity& entity)
{
    std::vector<ZrString> lines{wordFor(*entity.isA())};
    const auto add = [&](unsigned message, const ZrString& value) {
        if (!value.empty())
            lines.push_back(ZrString::format(rcCoreMsg(message), value));
    };
    // The name of a block replaces the line with the entity's word, so this has to come before the
    // properties are added. Anonymous blocks keep the word.
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference->blockTableRecord());
            block && !block->isAnonymous())
            lines = {ZrString::format(rcCoreMsg(Message::TipBlock), block->getName())};
    add(Message::TipColour, BagVars::colourInWords(entity.color()));
    add(Message::TipLayer, entity.layer());
    add(Message::TipLinetype, entity.linetype());
    return lines;
}

void RolloverTip::show(ZrDbObjectId object, ZrPoint<int> pixel)
{
    // Comes before the checks, so that no old tip stays when the object can't be opened or there
    // is no viewport.
    hide();
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    const ZrViewport* const viewport = GetCurVP();
    if (!entity || !viewport)
        return;
    m_lines = describe(*entity);
    if (const ZrString more = currentInputPointManager()->sendDelayedTooltipNotification(object);
        !more.empty())
        m_lines.push_back(more);
    m_picture.emplace().show({}, {{}, viewport->pixelToDisplay(pixel), paintTip(*viewport, m_lines)});
}

bool RolloverTip::hide()
{
    const bool was = m_picture.has_value();
    m_picture.reset();
    m_lines.clear();
    return was;
}
