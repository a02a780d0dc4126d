/*
 * Reads one line and turns an empty one into the default, even when the question was cancelled and
 * false returned.
 */
#include "input/text_question.h"

#include "application/messages.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"

bool askText(unsigned question, ZrString& text, const ZrString& byDefault)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question), byDefault);
    input.gline(text);
    if (text.empty())
        text = byDefault;
    return !cancel();
}
