// Commands for files whose characters count as typed.
#include "application/open_file.h"
#include "application/say.h"
#include "hostui/file_requests.h"
#include "programs/message_names.h"
#include "runtime/file_names.h"
#include "settings/internet_files.h"
#include "settings/program_folders.h"
#include "settings/search_path.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"

namespace
{
constexpr const wchar_t* extension = L"scr";

// Offers the script that is named like the drawing. If there is none, only its folder is offered.
// False means that the user cancelled, and `name` isn't to be used then.
bool askForScript(ZrString& name)
{
    int flags = 0x800;
    ZrString usual;
    GetDefaultNameFromDocName(extension, usual);
    usual = CProxyInet::GetProxyInet()->SwitchAwayFromInternetDir(usual);
    if (astat(usual) == 0) { // most drawings have none of their name
        flags |= FileRequest::DefaultIsFolder;
        usual = zr::folderOf(usual);
    }
    const int answer = askFileName(rcCoreMsg(Message::SelectScript), usual, extension, flags,
                                   rcCoreMsg(Message::AskScript), nullptr, name);
    // Here the user took what was offered, so the name comes from `usual` rather than from the
    // request.
    if (answer == FileRequest::Default)
        name = usual;
    return answer != FileRequest::Cancelled;
}

void askAndRun(bool nested)
{
    CZrScriptControlStack& scripts = *GetActiveCmdThroat()->scriptControl();
    ZrString name;
    // A cancelled question leaves running scripts alone. Nesting needs a script that is active, so
    // SCRIPTCALL typed by hand opens its file just as SCRIPT does.
    if (askForScript(name))
        scripts.open(name, nested && scripts.isScriptActive());
}
} // namespace

void ccSCRIPT()
{
    askAndRun(false);
}

void ccSCRIPTCALL()
{
    askAndRun(true);
}

void ccRESUME()
{
    CZrScriptControlStack& scripts = *GetActiveCmdThroat()->scriptControl();
    // Read before resume(), because it decides which message a failure gets: a script was waiting
    // but couldn't go on, or there was none.
    const bool waits = scripts.isSuspended();
    if (!scripts.resume())
        say(waits ? Message::ScriptHasChanged : Message::NoScriptWaits);
}

void ccRSCRIPT()
{
    if (!GetActiveCmdThroat()->scriptControl()->rewind())
        say(Message::NoScriptToRepeat);
}
