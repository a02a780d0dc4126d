#include "application/prompt_hooks.h"

#include "application/alerts.h"
#include "runtime/ZrString.h"

PromptHooks promptHooks;

void alertOrPrompt(const wchar_t* text)
{
    if (promptHooks.mayShowDialog())
        alert(text);
    else
        promptHooks.prompt(ZrString(L"\n") + text);
}
