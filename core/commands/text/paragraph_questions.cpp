/*
 * Asks for lines of text at the command line, turns their coded characters into real ones, and
 * joins further lines to a first one as paragraphs.
 */
#include "text/paragraph_questions.h"

#include "application/messages.h"
#include "database/ZrDbMText.h"
#include "questions/questions.h"
#include "runtime/QnCharFormatter.h"
#include "text/message_names.h"

bool askTextLine(const ZrString& question, ZrString& line)
{
    line.clear();
    const Answer answer = askText({question, ZrString()}, line);
    line = QnCharFormatter::fromCIFMIF(line);
    return !answer.isCancelled();
}

bool askFurtherParagraphs(ZrString& contents)
{
    // An empty first paragraph asks for nothing more and still counts as success.
    for (ZrString next = contents; !next.empty();) {
        if (!askTextLine(rcCoreMsg(Message::AskNextParagraph), next))
            return false;
        if (!next.empty())
            contents += ZrDbMText::paragraphBreak + next;
    }
    return true;
}
