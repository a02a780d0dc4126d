// A text that a program changes as its user would: what is selected, or at the caret. Places count letters
// from 0.
#pragma once

#include <memory>

#include "database/text_editing.h"
#include "database/ZrDbMText.h"
#include "runtime/status.h"

class ZrDbTextEditor
{
public:
    enum ExitStatus { kExitQuit, kExitSave };

    // Of an object that is open for writing, or in no drawing. Null: it is no text.
    static std::unique_ptr<ZrDbTextEditor> createDbTextEditor(ZrDbEntity* text);
    virtual ~ZrDbTextEditor() = default;
    ZrDbTextEditor(const ZrDbTextEditor&) = delete;
    ZrDbTextEditor& operator=(const ZrDbTextEditor&) = delete;

    virtual Zorv::ErrorStatus close(ExitStatus status) = 0; // kExitQuit: the text is as it was before
    virtual TextEditor* engine() const = 0;                 // null: no text is open
    virtual void redraw() {}

    int startOfText() const { return 0; }
    int endOfText() const;

    // Each answers eBadArgument when it isn't possible, or no text is open.
    Zorv::ErrorStatus makeSelection(int from, int to);
    Zorv::ErrorStatus clearSelection(); // the caret stays
    Zorv::ErrorStatus insertString(const wchar_t* letters);

    // Of paragraphs. Without a text 0 and null.
    double definedWidth() const;
    double definedHeight() const;
    ZrDbMText::AttachmentPoint attachment() const; // top left for other texts
    ZrDbObjectId style() const;
    Zorv::ErrorStatus setDefinedWidth(double width);
    Zorv::ErrorStatus setDefinedHeight(double height);
    Zorv::ErrorStatus setAttachment(ZrDbMText::AttachmentPoint attachment);
    Zorv::ErrorStatus setStyle(ZrDbObjectId style);

protected:
    ZrDbTextEditor() = default;

    template <class Change> Zorv::ErrorStatus change(const Change& change)
    {
        TextEditor* const text = engine();
        const bool isDone = text && change(*text);
        if (isDone)
            redraw();
        return isDone ? Zorv::eOk : Zorv::eBadArgument;
    }
    template <class Value> Zorv::ErrorStatus changeSheet(Value TextEditor::Sheet::*member, const Value& value)
    {
        return change([&](TextEditor& text) {
            TextEditor::Sheet sheet = text.state().sheet;
            sheet.*member = value;
            return text.hasColumn() && (sheet == text.state().sheet || text.change(sheet));
        });
    }
    TextEditor::Sheet sheet() const { return engine() ? engine()->state().sheet : TextEditor::Sheet(); }
};
