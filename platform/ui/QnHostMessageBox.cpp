/*
 * Turns a style and a text into a UiQuestion and asks it through askUser, whose answer is the id
 * of a button.
 */
#include "ui/QnHostMessageBox.h"

#include "ui/button_texts.h"

QnHostMessageBox* QnHostMessageBox::simple()
{
    static QnHostMessageBox box;
    return &box;
}

static std::vector<int> buttonsOf(int style)
{
    // The low four bits name the buttons, the rest is ignored here: YesNo with Question is 36, and
    // 36 & 15 is 4 again. Unknown values give OK.
    constexpr int buttons = 0xF;
    switch (style & buttons) {
    case MessageBoxStyle::OkCancel: return {UiButton::Ok, UiButton::Cancel};
    case MessageBoxStyle::YesNoCancel: return {UiButton::Yes, UiButton::No, UiButton::Cancel};
    case MessageBoxStyle::YesNo: return {UiButton::Yes, UiButton::No};
    default: return {UiButton::Ok};
    }
}

int QnHostMessageBox::show(const wchar_t* text, int style, const wchar_t* caption, int unanswered)
{
    UiQuestion question{};
    question.id = L"message";
    question.title = caption;
    question.text = text;
    for (const int button : buttonsOf(style))
        question.buttons.push_back({button, buttonText(button), true});
    question.unanswered =
        unanswered ? unanswered : question.buttons.back().id; // the most careful one stands last
    // There is no box to tick, so a tick does nothing.
    question.tickBox = [](bool) {};
    return askUser(question);
}
