#include "panels/property_preview.h"

#include <optional>

#include "commandloop/live_preview.h"
#include "panels/text_context.h"
#include "panels/ZrDataItemHost.h"
#include "panels/ZrDiContext.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxMember.h"
#include "selection/pick_first.h"
#include "texteditor/ZrEdInplaceTextEditor.h"
#include "variables/system_variables.h"

// Of the text that is written, before it was changed; no step of its history comes from a preview.
static std::optional<TextEditor::State> textBefore;

static void giveTextBack()
{
    TextEditor* const text = textBefore ? ZrEdInplaceTextEditor::current()->engine() : nullptr;
    if (text)
        text->restore(*textBefore);
    textBefore.reset();
}

static void previewText(ZrDiContext* context, const ZrRxProperty& property, const ZrRxValue& value)
{
    giveTextBack();
    ZrEdInplaceTextEditor& editor = *ZrEdInplaceTextEditor::current();
    TextEditor* const text = editor.engine();
    if (!text || !text->hasSelection())
        return; // it would be for the letters that are typed next
    textBefore = text->state();
    const bool recorded = text->recordsSteps();
    text->setRecordsSteps(false);
    property.setValue(context, value);
    text->setRecordsSteps(recorded);
}

void previewProperty(ZrDiContext* context, const ZrRxProperty& property, const ZrRxValue& value)
{
    if (!getSysVarInt(L"PROPERTYPREVIEW"))
        return;
    if (zrrxIsKindOf<ZrDiTextEditorContext>(context))
        return previewText(context, property, value);
    if (!hasPickedFirst())
        return;
    constexpr bool manual = true;
    ZrEdLivePreview preview(nullptr, manual);
    preview.abortAll(); // of the values before, only the last one counts
    preview.queueAction([=, &property] { return property.setValue(context, value); });
}

void endPropertyPreview()
{
    giveTextBack();
    ZrEdLivePreview(nullptr, true).abortAll();
    if (!zredIsLivePreviewStarted())
        return;
    endLivePreview();
    zredUpdateDataItems(true); // panels show what is so
}
