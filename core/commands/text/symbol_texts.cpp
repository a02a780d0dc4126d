/*
 * Edits the texts of a symbol in a series and hands each accepted one to the caller at once, and
 * turns fields into the plain text that they show. For each text, begin comes before the editor
 * and write after it.
 */
#include "text/symbol_texts.h"

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/block_values.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbField.h"
#include "text/message_names.h"
#include "texteditor/texteditor.h"

ZrString withoutFields(const ZrString& typed)
{
    if (!zrdbHasFields(typed))
        return typed;
    ZrDbField reader;
    reader.setFieldCode(typed, curDwg);
    reader.evaluate();
    say(Message::FieldsInSymbolAreTexts, reader.childCount());
    return reader.getFieldCode(ZrDbField::kEvaluatedText);
}

void changeTextsOf(const ZrDbBlockReference& symbol, IPESettings settings,
                   const std::function<void(ZrDbObjectId definition)>& begin,
                   const std::function<void(ZrDbObjectId definition, const ZrString& text)>& write)
{
    const std::vector<ZrDbObjectId> definitions = zr::definitionsToFill(symbol.blockTableRecord());
    for (std::size_t i = 0; i < definitions.size(); ++i) {
        // The attributes stand in the same order as the definitions, so one index serves both.
        ZrDbAttribute& text = *symbol.attributeAt(static_cast<int>(i));
        begin(definitions[i]);
        settings.isFollowed = i + 1 < definitions.size();
        const int exit = IPEInvokeEditorOn(&text, &settings);
        // An exit of 0 drops the text just edited; lastTextExit below still has it written and
        // then ends the series. Texts written earlier stay in both cases.
        if (!exit)
            return;
        write(definitions[i], text.textString());
        if (exit == lastTextExit)
            return;
    }
}
