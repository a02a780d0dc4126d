// Texts that are typed anew at the command line.
#include "application/messages.h"
#include "base/ZrScopeGuard.h"
#include "commands/ZrEdIPEReactor.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "text/paragraph_questions.h"
#include "texteditor/message_names.h"
#include "texteditor/texteditor.h"

namespace
{
bool isEditing = false;

// A single line, or several until an empty one. False: cancelled, or nothing was typed.
bool askAnew(bool hasParagraphs, ZrString& text)
{
    return askTextLine(rcCoreMsg(Message::AskTextAnew), text) && !text.empty() &&
           (!hasParagraphs || askFurtherParagraphs(text));
}

int howItEnded(bool hasParagraphs, bool wasThere)
{
    if (!hasParagraphs)
        return ZrEdIPEManager::kLineWasTyped;
    return wasThere ? ZrEdIPEManager::kParagraphsChanged : ZrEdIPEManager::kNewParagraphs;
}
} // namespace

NextTextEdit& nextTextEdit()
{
    static auto* const next = new NextTextEdit;
    return *next;
}

int IPEInvokeEditorOn(ZrDbEntity* entity, const IPESettings* settings)
{
    auto* const paragraphs = ZrDbMText::cast(entity);
    auto* const line = ZrDbText::cast(entity);
    if ((!paragraphs && !line) || isEditing)
        return 0;
    const ZrScopeGuard edit([] { isEditing = true; }, [] { isEditing = false; });
    const auto write = [&](const ZrString& text) {
        return (paragraphs ? paragraphs->setContents(text) : line->setTextString(text)) == Zorv::eOk;
    };
    const NextTextEdit wanted = std::exchange(nextTextEdit(), {});
    ZrEdIPEManager::instance().sendIPEWillStart(entity, false);
    bool isEdited = settings && !settings->text.empty() && write(settings->text);
    ZrString text;
    if (wanted.macroMode == NextTextEdit::TakesText)
        isEdited |= askTextLine(rcCoreMsg(Message::AskTextAnew), text) && write(wanted.text);
    else
        isEdited |= askAnew(paragraphs, text) && write(text);
    ZrEdIPEManager::instance().sendIPEEnded(howItEnded(paragraphs, wanted.isExistingText), entity, !isEdited);
    return isEdited;
}

bool zrEditMTextInteractive(ZrDbMText* text, bool, const IPESettings* settings)
{
    return settings && IPEInvokeEditorOn(text, settings) != 0;
}

bool zredEditMTextInteractive(ZrDbMText* text, bool hasFormats, bool)
{
    const IPESettings usual;
    return zrEditMTextInteractive(text, hasFormats, &usual);
}
