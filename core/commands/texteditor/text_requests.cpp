/*
 * Edits the paragraphs of an attribute in their place, and notes for the next edit whether its
 * text exists already. The attribute is opened before the edit and again after it, but isn't held
 * open while the editor runs. Its text is written back only if the edit counted as one.
 */
#include "texteditor/text_requests.h"

#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "selection/pick_first.h"
#include "texteditor/texteditor.h"

// The attribute is seen meanwhile, also where it is hidden. Fields become text by themselves: whoever writes
// another text makes them forgotten.
bool zrEditMTextAttributeInteractive(ZrDbMText* text, const ZrDbObjectId& id, bool)
{
    bool wasHidden = false;
    if (!id.isNull()) {
        const ZrDbObjectPointer<ZrDbTaggedText> attribute(id, ZrDb::kForWrite);
        if (!attribute || !attribute->isMTextAttribute())
            return false;
        wasHidden = attribute->visibility() == ZrDb::kInvisible;
        if (wasHidden)
            attribute->setVisibility(ZrDb::kVisible);
    }
    pickedFirst().hide();
    IPESettings settings{{}, id};
    settings.hasColumns = false;
    const bool isEdited = zrEditMTextInteractive(text, true, &settings);
    pickedFirst().show();
    // Without an id nothing opens, and the text object alone carries the result. A hidden
    // attribute is hidden again also after a cancelled edit.
    if (const ZrDbObjectPointer<ZrDbTaggedText> attribute(id, ZrDb::kForWrite); attribute) {
        if (isEdited)
            zrdbiSetTextPropsFromMTextForMATT(*attribute, *text);
        if (wasHidden)
            attribute->setVisibility(ZrDb::kInvisible);
    }
    return isEdited;
}

void zredSetExistingMText(bool exists)
{
    nextTextEdit().isExistingText = exists;
}
