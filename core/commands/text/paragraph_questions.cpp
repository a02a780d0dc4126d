#include "text/paragraph_questions.h"

#include "application/messages.h"
#include "base/codes.h"
#include "database/ZrDbMText.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "runtime/QnCharFormatter.h"
#include "text/message_names.h"

bool askTextLine(const ZrString& question, ZrString& line)
{
    line.clear();
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(L"%s", question);
    input.gline(line);
    line = QnCharFormatter::fromCIFMIF(line);
    return !cancel();
}

bool askFurtherParagraphs(ZrString& contents)
{
    for (ZrString next = contents; !next.empty();) {
        if (!askTextLine(rcCoreMsg(Message::AskNextParagraph), next))
            return false;
        if (!next.empty())
            contents += ZrDbMText::paragraphBreak + next;
    }
    return true;
}
