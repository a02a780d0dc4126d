/*
 * Runs an editing session on the text of an MText, text or dimension. The factory wraps the entity
 * in a TextEditor engine, the methods check their arguments and pass them on to it, and close()
 * ends the session, first putting back the state from the beginning if the user quits. After that
 * there is no engine, so endOfText() answers 0 and a second close() is refused.
 */
#include "database/ZrDbTextEditor.h"

#include "database/ZrDbDimension.h"
#include "database/ZrDbText.h"

using Status = Zorv::ErrorStatus;
using Sheet = TextEditor::Sheet;

namespace
{
class LooseTextEditor final : public ZrDbTextEditor
{
public:
    explicit LooseTextEditor(ZrDbEntity& text) : m_text(std::make_unique<TextEditor>(text)) {}

    Status close(ExitStatus status) override
    {
        if (!m_text)
            return Zorv::eBadArgument;
        if (status == kExitQuit)
            m_text->restore(m_before);
        m_text.reset();
        return Zorv::eOk;
    }
    TextEditor* engine() const override { return m_text.get(); }

private:
    std::unique_ptr<TextEditor> m_text;
    // Has to be declared after m_text, because members are initialized in that order and this one
    // asks the engine for its state.
    const TextEditor::State m_before = m_text->state();
};
} // namespace

std::unique_ptr<ZrDbTextEditor> ZrDbTextEditor::createDbTextEditor(ZrDbEntity* text)
{
    if (!ZrDbMText::cast(text) && !ZrDbText::cast(text) && !ZrDbDimension::cast(text))
        return nullptr;
    return std::make_unique<LooseTextEditor>(*text);
}

int ZrDbTextEditor::endOfText() const
{
    return engine() ? engine()->length() : 0;
}

Status ZrDbTextEditor::makeSelection(int from, int to)
{
    return change([=](TextEditor& text) {
        // The end may equal the length and both may be equal: in 5 letters, 0 to 5 takes all and 5
        // to 5 is an empty selection at the end, while 3 to 6 is refused and selects nothing.
        const bool isThere = from >= 0 && from <= to && to <= text.length();
        if (isThere)
            text.select(from, to);
        return isThere;
    });
}

Status ZrDbTextEditor::clearSelection()
{
    // Moving the caret to where it already is, without extending, drops the selection. The comma
    // then makes the result true whatever moveTo() gives.
    return change([](TextEditor& text) { return text.moveTo(text.caret(), false), true; });
}

Status ZrDbTextEditor::insertString(const wchar_t* letters)
{
    return change([=](TextEditor& text) { return letters && text.insert_string(letters); });
}

double ZrDbTextEditor::definedWidth() const
{
    return sheet().width;
}
double ZrDbTextEditor::definedHeight() const
{
    return sheet().columnHeight;
}
ZrDbMText::AttachmentPoint ZrDbTextEditor::attachment() const
{
    return static_cast<ZrDbMText::AttachmentPoint>(sheet().attachment);
}
ZrDbObjectId ZrDbTextEditor::style() const
{
    return sheet().style;
}

Status ZrDbTextEditor::setDefinedWidth(double width)
{
    return changeSheet(&Sheet::width, width);
}
Status ZrDbTextEditor::setDefinedHeight(double height)
{
    return changeSheet(&Sheet::columnHeight, height);
}
Status ZrDbTextEditor::setAttachment(ZrDbMText::AttachmentPoint attachment)
{
    return changeSheet(&Sheet::attachment, static_cast<int>(attachment));
}
Status ZrDbTextEditor::setStyle(ZrDbObjectId style)
{
    return changeSheet(&Sheet::style, style);
}
