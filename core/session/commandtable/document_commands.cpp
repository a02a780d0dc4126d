// QUIT, CLOSE, CLOSEALL, OPEN, NEW: commands that change which drawings are open. None does so itself:
// below a running command the documents stay as they are, and the manager acts once it has ended.
#include "commandtable/private/document_commands.h"

#include "application/alerts.h"
#include "application/host_hooks.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/message_names.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpManager.h"
#include "files/drawing_open.h"
#include "files/exchange_files.h"
#include "files/save_drawing.h"
#include "files/save_questions.h"
#include "hostui/file_requests.h"
#include "input/CZrCoreInput.h"
#include "opening/carried_macro.h"
#include "pal/Operation.h"
#include "requests/read_status.h"
#include "settings/product_texts.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/lisp_requests.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"
#include "variables/system_variables.h"

#include <memory>
#include <optional>

namespace
{
using Manager = ZrApDocImpManager;

// What an interrupted shutdown leaves behind on every way out.
class ShutdownScope
{
public:
    ShutdownScope() { ZrApAppImp::theApp()->enableGUI(1); }
    ~ShutdownScope()
    {
        Manager::zrDocMgrObj()->setFileTabCloseInProcess(false);
        ZrApAppImp::theApp()->enableGUI(0);
    }
    // A copy would run the destructor a second time and call enableGUI(0) once too often.
    ShutdownScope(const ShutdownScope&) = delete;
    ShutdownScope& operator=(const ShutdownScope&) = delete;
};

// Decides what happens to changes, and asks only where the action leaves it open. SaveAll gives
// Save for a changed drawing and DontSave for an unchanged one. Quit, Close and CloseAll ask the
// user, unless the Quiet bit is set: then the changes are dropped without a question.
ZrSaveDlgAnswer wantedForChanges(int action, const CommandProcessor& processor, bool force)
{
    switch (action) {
    case ShutdownAction::SaveAll:
        return zredIsDocModified(-1) ? ZrSaveDlgAnswer::Save : ZrSaveDlgAnswer::DontSave;
    case ShutdownAction::DiscardAll: return ZrSaveDlgAnswer::DontSave;
    default:
        return processor.fromKeyboard() & FromKeyboard::Quiet ? ZrSaveDlgAnswer::DontSave
                                                              : AskToSaveChg(force);
    }
}

// False: the user wants to stay.
bool settleFormat()
{
    // Save counts as settled only if saving under a name succeeds. Each answer other than Save and
    // Cancel lets the drawing close without saving here.
    const ZrSaveDlgAnswer answer = AskToUpdateFormat();
    return answer != ZrSaveDlgAnswer::Cancel &&
           (answer != ZrSaveDlgAnswer::Save || SaveDrawingCommands(kSaveAs, SaveCaller::Close));
}

void closeBy(int action)
{
    // Quit and CloseAll take the same way and differ only in the argument. An action without a
    // case closes nothing. By now the questions have been answered, so call this only after them.
    Manager& manager = *Manager::zrDocMgrObj();
    switch (action) {
    case ShutdownAction::Quit: manager.closeAllDocuments(true); break;
    case ShutdownAction::Close: manager.closeDocument(manager.curDocument()); break;
    case ShutdownAction::CloseAll: manager.closeAllDocuments(false); break;
    case ShutdownAction::SaveAll: manager.closeAndSaveAllDocuments(); break;
    case ShutdownAction::DiscardAll: manager.closeAndNotSaveAllDocuments(); break;
    }
}

bool programWaits(const ZrDocGlobals& document)
{
    return document.programInput() != 0;
}

// A program can't change to another drawing: it would lose the one that it works in.
void refuseProgram(CCmdThroat& throat)
{
    throat.bag()->setPending(false);
    say(Message::NoOtherDrawings);
}

// The name that a macro has behind OPEN or NEW would stay in this drawing.
std::optional<ZrString> fileOfMacro(CCmdThroat& throat)
{
    CZrCoreInput input;
    // The name is read before holdMacroOf, since that takes all that is left of the macro: the
    // other way round the name would be held as well. The rest is held even if no name could be
    // read, so it can't run on in this drawing.
    const bool isNamed = input.getdats(StringMode::Line) == UDStatus::Value;
    holdMacroOf(throat);
    return isNamed ? std::optional(withoutQuotes(input.inputBuf())) : std::nullopt;
}

// At the next rest, as those that are dropped.
bool openFileOfMacro(CCmdThroat& throat)
{
    // False means that nothing was touched and the caller goes on with the usual opening. True
    // means that the macro has been dealt with, also when it gave no name and no file was queued.
    if (!activity().menuAnswers || !throat.holdsAnswer())
        return false;
    if (const auto file = fileOfMacro(throat))
        Manager::zrDocMgrObj()->addDropOpenFile(*file, false, true);
    return true;
}

bool beginWithTemplateOfMacro(CCmdThroat& throat)
{
    if (!activity().menuAnswers || !throat.macroNamesFile())
        return false;
    // As with OPEN, a name that can't be read ends the command: the caller gets true and makes no
    // drawing.
    const std::optional<ZrString> file = fileOfMacro(throat);
    if (!file)
        return true;
    if (!ZrDwgOpen::hasTemplate(*file))
        goOnWithMacroIn(nullptr); // the rest needs its layers, unit and sheets
    // The name goes along as a heap copy because the call may outlive this function and its local
    // file. The callback owns the copy and frees it through owned, even if making the document
    // throws. It can't capture the name, as it has to convert to a plain function pointer.
    ZrApDocManager::beginExecuteInApplicationContext(
        [](void* name) {
            const std::unique_ptr<ZrString> owned(static_cast<ZrString*>(name));
            zrDocManagerPtr()->appContextNewDocument(*owned);
        },
        new ZrString(*file));
    return true;
}
} // namespace

void Command::DoDocShutdown(int action, CommandProcessor* processor, bool force)
{
    if (!Manager::zrDocMgrObj()->curDocument())
        return;
    const ShutdownScope scope;
    const ZrSaveDlgAnswer answer = wantedForChanges(action, *processor, force);
    // A save that reports success isn't enough: the drawing must also be unmodified afterwards. If
    // it's still changed, it stays open and the changes aren't lost.
    const bool wasSaved = answer != ZrSaveDlgAnswer::Save ||
                          (SaveDrawingCommands(kQuickSave, SaveCaller::Close) && !zredIsDocModified(-1));
    // The order spares questions: after Cancel or a failed save the one about the format isn't
    // asked.
    if (answer == ZrSaveDlgAnswer::Cancel || !wasSaved || !settleFormat()) {
        ResetZorvexaQuitState();
        Manager::zrDocMgrObj()->setCloseAllIsImminent(Manager::kNoClose); // the others stay open, too
        return;
    }
    // Keys typed ahead are thrown away only once it's sure that the drawing closes; whoever stays
    // keeps them.
    Quenlark::Zorvexa::PAL::Operation::drainKeyQueue();
    closeBy(action);
    processor->setRunSessionWhenQuiescent(true);
}

// Only type 0 takes a file from the macro or asks for one. The other types just hold the macro and
// the script and let the processor act at the next rest.
void Command::openCmd(CommandProcessor* processor, CCmdThroat* throat, ZrDocGlobals* document, int type)
{
    if (programWaits(*document))
        return refuseProgram(*throat);
    if (type == 0 && openFileOfMacro(*throat))
        return;
    holdMacroOf(*throat);
    if (type == 0)
        Manager::zrDocMgrObj()->openDocument(false);
    // The script is stored first and then marked as held, so that its rest can go on in the
    // drawing that comes. newCommand ends with the same three steps; keep them alike.
    throat->saveScript();
    CCmdThroat::setHoldScriptForNewOpen(true);
    processor->setRunSessionWhenQuiescent(true);
}

void quitCommand()
{
    // A script that goes on behind QUIT holds the answer to the question.
    CZrScriptControlStack& scripts = *GetActiveCmdThroat()->scriptControl();
    // A script that stands at its end has no answer left, so it counts like none at all. Only then
    // is force false.
    const bool continues = scripts.isScriptActive() && !scripts.atEndOfScript();
    Command::DoDocShutdown(ShutdownAction::Quit, GetCommandProcessor(), continues);
}

void closeCommand()
{
    Command::DoDocShutdown(ShutdownAction::Close, GetCommandProcessor(), false);
}

void closeAllCommand()
{
    Command::DoDocShutdown(ShutdownAction::CloseAll, GetCommandProcessor(), false);
}

void openCommand()
{
    Command::openCmd(GetCommandProcessor(), GetActiveCmdThroat(), GetDocGlobals(), 0);
}

void exchangeInputCommand()
{
    if (Command::UseCommandLineUI()) {
        doDxfFileOldWay(nullptr);
        return;
    }
    // Set before openCommand, which begins the choice of the file.
    gFileDlgExtChoice = FileChoice::OnlyExchange;
    openCommand();
}

void recoverCommand()
{
    // openCommand refuses while a program waits. The request to recover must not be made then, as
    // it would stay and hit the next drawing that is opened.
    if (!programWaits(*GetDocGlobals()))
        Manager::zrDocMgrObj()->recoverNextDocument();
    openCommand();
}

void fileOpenCommand()
{
    ZrApAppImp& application = *ZrApAppImp::theApp();
    // Tried first, so that a refusal leaves FILEDIA as it is. Afterwards both are put back,
    // FILEDIA to the value it had and not simply to 1.
    if (!application.SetSDIMode(1, false)) {
        say(Message::NeedsOneDocument);
        return;
    }
    const int dialogs = getSysVarInt(L"FILEDIA");
    setSysVarInt(L"FILEDIA", 0);
    openCommand();
    setSysVarInt(L"FILEDIA", dialogs);
    application.SetSDIMode(0, false);
}

void endCommand()
{
    if (activity().userAnswers()) {
        Command::dodo_command(ZrString::format(rcCoreMsg(Message::UseQuit), thisProduct()));
        return;
    }
    const SaveCmdType how = GetActiveCmdThroat()->scriptControl()->isScriptActive() ? kQuickSave : kSave;
    // An unchanged drawing isn't saved. If saving fails, the command ends here and the drawing
    // stays open. closeBy is called directly, without DoDocShutdown, because that could ask
    // questions.
    if (zredIsDocModified(-1) && !SaveDrawingCommands(how, SaveCaller::Quit))
        return;
    closeBy(ShutdownAction::Close);
    GetCommandProcessor()->setRunSessionWhenQuiescent(true);
}

void newCommand(bool quick)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    if (programWaits(*GetDocGlobals()))
        return refuseProgram(*throat);
    // Comes before holdMacroOf: the name of the template must still be in the macro. If it takes
    // over, the script isn't held.
    if (beginWithTemplateOfMacro(*throat))
        return;
    holdMacroOf(*throat);
    Manager& manager = *Manager::zrDocMgrObj();
    quick ? manager.newDocumentQuickImp() : manager.newDocumentImp(false);
    throat->saveScript();
    CCmdThroat::setHoldScriptForNewOpen(true);
    GetCommandProcessor()->setRunSessionWhenQuiescent(true);
}
