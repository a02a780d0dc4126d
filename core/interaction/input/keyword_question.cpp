/*
 * Turns message numbers into text, asks with AllowNull and MatchKeywords set, and returns the
 * result of GetKeyword, so an empty answer is allowed.
 */
#include "input/keyword_question.h"

#include "application/messages.h"
#include "input/CZrGetUserInput.h"

int askKeyword(unsigned question, unsigned keywords)
{
    return askKeyword(rcCoreMsg(question), keywords);
}

int askKeyword(const ZrString& question, unsigned keywords)
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords, rcCoreMsg(keywords));
    input.prompt(L"%s", question); // names in it may hold "%"
    return input.GetKeyword();
}
