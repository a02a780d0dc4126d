#include "commandline/command_prompt.h"

#include <string>

#include "application/messages.h"
#include "commandline/command_line.h"
#include "commandline/message_names.h"
#include "documents/DocumentCommands.h"
#include "requests/DocumentInput.h"
#include "requests/prompts.h"

// Opening a drawing comes by here several times; one prompt is enough.
static bool standsOnTheLine(const ZrString& prompt)
{
    const ZrApCommandLineEditor* const line = ZrApCommandLineManager::current()->activeCommandLineEditor();
    if (!line)
        return false;
    const ZrString shown = line->promptAndInput()->text();
    return !shown.empty() && std::wstring_view(prompt.c_str()).ends_with(shown.c_str());
}

bool isQuestionShown()
{
    const DocumentInput* const input = documentInput();
    return input &&
           standsOnTheLine(input->secondaryPrompt.empty() ? input->mainPrompt : input->secondaryPrompt);
}

void promptForCommand()
{
    DocumentCommands* commands = documentCommands();
    if (!commands || !commands->mayPrompt)
        return;
    commands->promptShown = true;
    const ZrString text = rcCoreMsg(Message::CommandPrompt);
    if (!standsOnTheLine(text))
        prompt(text);
}
