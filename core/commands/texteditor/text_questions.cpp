#include "texteditor/text_questions.h"

#include "application/alerts.h"
#include "application/messages.h"
#include "base/codes.h"
#include "database/ZrFontDescription.h"
#include "hostui/picker_dialogs.h"
#include "input/CZrGetUserInput.h"
#include "text/paragraph_questions.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/message_names.h"

#include <numbers>

namespace
{
using SetMeasure = bool (TextEditor::*)(double value);

// Letters may differ: what the first one has is offered, and counts only when it is typed.
void askMeasure(IPE_Editor& editor, unsigned question, double now, SetMeasure set)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question), now);
    double value = now;
    if (input.GetReal(&value) == UDStatus::Value && !(editor.*set)(value))
        beep();
}
} // namespace

void askLetterHeight(IPE_Editor& editor)
{
    askMeasure(editor, Message::AskLetterHeight, editor.look().height, &TextEditor::set_height);
}
void askLetterWidth(IPE_Editor& editor)
{
    askMeasure(editor, Message::AskLetterWidth, editor.look().widthFactor, &TextEditor::set_width_scale);
}
void askLetterLean(IPE_Editor& editor)
{
    constexpr double degrees = 180 / std::numbers::pi;
    askMeasure(editor, Message::AskLetterLean, editor.look().obliquing * degrees,
               &TextEditor::set_oblique_angle);
}
void askLetterTracking(IPE_Editor& editor)
{
    askMeasure(editor, Message::AskLetterTracking, editor.look().tracking, &TextEditor::set_tracking_factor);
}

void askLetterFont(IPE_Editor& editor)
{
    ZrString name;
    if (askTextLine(ZrString::format(rcCoreMsg(Message::AskLetterFont), editor.look().fonts->name), name) &&
        !name.empty() && !editor.set_font(name))
        beep();
}

void askLetterColour(IPE_Editor& editor)
{
    const ZrCmEntityColor now = editor.look().color;
    ZrCmColor colour = now.isNone() ? ZrCmColor(editor.entity().color()) : ZrCmColor(now);
    bool isChosen = false;
    if (ZrApHostDialogTrueColor::instance()->isAvailable()) {
        isChosen = zredSetColorDialogTrueColor(colour, true, ZrCmColor::fromIndex(ZrCm::indexForeground),
                                               ZrCm::kAllTabs);
    } else {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.GetColorPromptHelper(rcCoreMsg(Message::AskLetterColour), &colour);
        isChosen = input.GetColor(ColourChoice::ByBlock | ColourChoice::ByLayer, colour) == UDStatus::Value;
    }
    if (isChosen)
        editor.set_color(colour.entityColor());
}
