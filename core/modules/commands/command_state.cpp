#include "modules/commands/command_state.h"

#include <optional>
#include <utility>

#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "commandline/command_line.h"
#include "commandloop/command_loop.h"
#include "commandloop/help.h"
#include "coordinates/status_line.h"
#include "database/classic_lists.h"
#include "database/ZorvAppInfo.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpTransactionManager.h"
#include "display/display_queue.h"
#include "documents/current_document.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/dragger.h"
#include "dynamicinput/CZrDynInput.h"
#include "dynamicinput/CZrPointerInput.h"
#include "input/CZrCoreInput.h"
#include "pal/Operation.h"
#include "regeneration/regenerate.h"
#include "registry/application_entry.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommand.h"
#include "requests/CZrMenuData.h"
#include "requests/DocumentInput.h"
#include "requests/typed_text.h"
#include "requests/upacket.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "scripting/module_functions.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_lookup.h"
#include "throat/command_processors.h"
#include "throat/command_state.h"
#include "throat/CommandProcessor.h"
#include "throat/CommandStack.h"
#include "throat/exported_lookup.h"
#include "throat/lisp_requests.h"
#include "throat/private/wizard.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"
#include "throat/ZrImpTransactionManager.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/asymb.h"

int zredGetCommandNestedDepth()
{
    return activity().commandDepth;
}

bool zredIsScriptActive()
{
    return activity().scriptAnswers;
}

int zredIsDragging()
{
    return isDragged();
}

bool zredIsCommandReEntered(const wchar_t* name)
{
    const CommandStack* stack = GetCommandStack();
    int found = 0;
    for (int level = stack && name && *name ? stack->depth() : 0; level > 0; --level)
        found += stack->item(level)->globalName().equalsNoCase(name);
    return found > 1;
}

bool zredMacroPlayback()
{
    return zredIsInCommandStack(CommandFlag::ActionMacro);
}

bool zredGetHistoryStatus()
{
    const DocumentCommands* const commands = documentCommands();
    return commands && !commands->recordsNames;
}

void zredSetNotDefaultCommand(bool isNot)
{
    DocumentCommands* const commands = documentCommands();
    if (commands && std::exchange(commands->isNotDefault, isNot) != isNot)
        std::swap(commands->previousName, commands->nameBefore);
}

bool zredIsCoreCommand(const wchar_t* name)
{
    return isCoreCommand(name);
}

Zorv::ErrorStatus zredFindCommandInAllGroups(ZrArray<ZrEdCommand*>& found, const wchar_t* name, bool global,
                                             int requiredFlags)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    std::vector<ZrEdCommand*> commands;
    const auto status = registry ? registry->findCommandInAllGroups(commands, name, global,
                                                                    static_cast<unsigned>(requiredFlags), 0)
                                 : Zorv::eNull;
    found.clear();
    for (ZrEdCommand* command : commands)
        found.append(command);
    return status;
}

ZrString zrediGetLocalizedCurrentCommand()
{
    const CommandStackItem* const running = GetCurrentCommand();
    if (!running || !running->isInUse())
        return {};
    const ZrString& name = running->globalName();
    return zredGetLocalCommandName(name.starts_with(L".") ? name.substr(1) : name);
}

void zredDoHelpForCommand(const wchar_t* name)
{
    doHelpForCommand(name);
}

bool zredSetIUnknownForCurrentCommand(IUnknown* object)
{
    CommandProcessor* const processor = GetCommandProcessor();
    return processor && processor->SetIUnkProperty(object);
}

bool zredGetIUnknownForCurrentCommand(IUnknown*& object)
{
    const CommandProcessor* const processor = GetCommandProcessor();
    object = processor ? processor->GetIUnkProperty() : nullptr;
    return object;
}

bool zredGetIsStartupScript()
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    const CZrScriptControlStack* const scripts = throat ? throat->scriptControl() : nullptr;
    return scripts && scripts->isStartupScript();
}

bool zredIsInputPending()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat)
        return false;
    return throat->bufferSize() > 0 || activity().scriptAnswers || throat->menuData().isRunning() ||
           throat->bag()->depth() > 0 || GetDocGlobals()->programInput() || isDragged();
}

bool zredIsPromptingForCommandName()
{
    const ZrApDocument* document = zrDocManagerPtr()->curDocument();
    return document && document->isCommandInputInactive();
}

int zredGetLastNotifiedSSLength()
{
    const ZrEdImpInputPointManager* const manager = currentInputPointManager();
    const SSet* const set = manager ? manager->currentSelectionSet() : nullptr;
    return set ? set->count() : 0;
}

bool zredIsAutomatedSelectionActive()
{
    const DocumentSelections* const selections = documentSelections();
    return selections && selections->madeByPrograms > 0;
}

int zredCurrentInputControlFlags()
{
    return RSGBitsFromUDBits::UDBits();
}

int zredCurrentUDStatus()
{
    return PromptStatusFromUDStatus::UDStatus();
}

int zredHandleLispErrorInActionMacro(bool active)
{
    static std::optional<int> stateBefore;
    CCmdThroat* const throat = GetActiveCmdThroat();
    if (!throat)
        return ListStatus::Normal;
    throat->setIsLispErrorHandlerActive(active);
    const std::optional<int> saved = std::exchange(stateBefore, std::nullopt);
    if (active && zredIsActionMacroRunningLisp()) {
        stateBefore = zredGetCancelState();
        zredSetCancelState(NotCancelled);
    } else if (!active && saved && zredGetCancelState() == NotCancelled) {
        zredSetCancelState(*saved);
    }
    return ListStatus::Normal;
}

void zredClearActiveMenuMacro()
{
    if (CCmdThroat* throat = GetActiveCmdThroat())
        throat->menuData().flush(throat->commandStack()->depth());
}

void zredClearPendingKeystrokes()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat)
        return;
    throat->flush_all_keys();
    throat->forgetTypedKeys();
    Quenlark::Zorvexa::PAL::Operation::drainKeyQueue();
}

bool zrediSendMouseMsgToCmdThroat(unsigned message, unsigned buttons, int x, int y, unsigned flags)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    if (throat)
        throat->stuff_mouse(message, buttons, x, y, flags);
    return throat;
}

bool zredReplaceCommandLineString(const wchar_t* text)
{
    ZrApCommandLineEditor* editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    if (editor)
        editor->promptAndInput()->inputBuffer()->replaceInputQueue(text);
    return editor;
}

void zredGetLastCommandLines(ZrArray<ZrString>& lines, int count, bool ignoreBlank)
{
    lines.clear();
    const ZrApCommandLineEditor* editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
    const ZrApCommandLineHistory* history = editor ? editor->history() : nullptr;
    const int last = history ? history->lineCount() - 1 : -1;
    for (int i = last; i >= 0 && last - i < count; --i) {
        ZrString line = history->line(i);
        if (!ignoreBlank || !line.empty())
            lines.append(line);
    }
}

bool zredCmdUndefine(const wchar_t* name, int undefine)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    ZrEdCommand* command = registry ? registry->lookupGlobalCmd(name) : nullptr;
    if (registry && !command)
        command = registry->lookupLocalCmd(name);
    if (command)
        command->commandUndef(undefine != 0);
    return command;
}

Zorv::ErrorStatus zredGetCommandForDocument(const ZrApDocument* document, ZrString& name, bool localName)
{
    return zredGetCommandAtLevelForDocument(document, -1, name, localName);
}

int zredInitCommandVersion(unsigned char version)
{
    DocumentCommands* commands = documentCommands();
    return commands ? std::exchange(commands->nextVersion, version) : 0;
}

ZrString zrediGetCurrentCommandGroup()
{
    const CommandProcessor* processor = GetCommandProcessor();
    const CommandStackItem* item = processor ? processor->commandItem() : nullptr;
    return item ? item->groupName() : ZrString();
}

const wchar_t* zredGetSetvarVarname()
{
    CommandProcessor* processor = GetCommandProcessor();
    if (!processor)
        return nullptr;
    const CommandStackItem* item = processor->commandStack().prepared();
    if (!item)
        item = processor->commandStack().current();
    return item->variableName().empty() ? nullptr : item->variableName().c_str();
}

// Of list programs. Kind 0: any value.
static bool hasSymbol(const wchar_t* name, short kind = 0)
{
    resbuf* value = nullptr;
    const bool isKnown =
        zredGetSym(name, &value) == ListStatus::Normal && value && (!kind || value->restype == kind);
    zrutRelRb(value);
    return isKnown;
}

int zredIsCommandNameInUse(const wchar_t* name)
{
    constexpr int Free = 0, IsCommand = 2, IsListFunction = 3, IsActionMacro = 4;
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!registry || !name || !*name)
        return Free;
    const ZrEdCommand* command = registry->lookupCmd2(name, true, true, CommandFlag::LispDefined, false);
    if (!command && hasSymbol(ZrString::format(L"C:%s", name)))
        return IsListFunction;
    if (!command)
        return std::ranges::any_of(ZorvAppRegistry::applications(),
                                   [=](const ZorvAppInfo& each) { return each.appImplements(name); })
                   ? IsCommand
                   : Free;
    return command->commandFlags() & CommandFlag::ActionMacro ? IsActionMacro : IsCommand;
}

// The evaluator keeps such commands.
Zorv::ErrorStatus zredRegisterLispAsCommand(const wchar_t* command, const wchar_t* lispFunction)
{
    constexpr unsigned FromLispFunction = 0x1000;
    constexpr int flags = FromLispFunction | CommandFlag::Transparent | CommandFlag::KeepsPickFirst;
    if (!command || !*command)
        return Zorv::eBadArgument;
    if (lispFunction && !hasSymbol(lispFunction, RTVOID))
        return Zorv::eKeyNotFound;
    resbuf* const call = lispFunction ? zrutBuildList(RTSTR, L"zrmr-add-cmd", RTSTR, command, RTSTR,
                                                      lispFunction, RTLONG, flags, 0)
                                      : zrutBuildList(RTSTR, L"zrmr-remove-cmd", RTSTR, command, 0);
    resbuf* result = nullptr;
    const int status = zredInvoke(call, &result);
    zrutRelRb(call);
    zrutRelRb(result);
    return status == ListStatus::Normal ? Zorv::eOk : Zorv::eNotApplicable;
}

bool zredSSPickfirstIsActive()
{
    return hasPickedFirst();
}

bool saveZORVState(int flags)
{
    constexpr const wchar_t* Name = L"OLEAPPLICATION";
    CommandProcessor* processor = GetCommandProcessor();
    if (!processor || !CommandProcessor::verifyCommandFlags(Name, 0, static_cast<unsigned>(flags)))
        return false;
    GetDocGlobals()->setCommandInProgress(1);
    documentCommands()->repeated = false;
    processor->setQuitPending(false);

    const bool keepsPicked = flags & CommandFlag::KeepsPickFirst;
    processor->setAutoDraw(keepsPicked);
    if (!keepsPicked && !(flags & CommandFlag::UsesPickFirst)) {
        pickedFirst().letGo();
    } else if (!keepsPicked && pickFirstOn()) {
        pickedFirst().hide();
    } else if (!keepsPicked) {
        pickedFirst().clear();
    }
    if (!documentCommands()->pendingName.empty())
        Command::savecmd();
    return true;
}

void restoreZORVState()
{
    CommandProcessor* processor = GetCommandProcessor();
    if (!processor)
        return;
    synchZorvDisplay(false);
    processor->setLastCommandInError(nvalid);
    scriptbrk();
    dragoff(true);
    if (!processor->autoDraw())
        pickedFirst().show();
    generateQueuedGraphics(true);
    uscan(false, nullptr);
    GetDocGlobals()->setCommandInProgress(0);
    modelupd(0);
    tellCommandHasEnded();
    doRegenIfNeeded();
}

bool zorvInQuiescentState()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    return !throat || (throat->IsCmdThroatQuiescent() && CZrCoreInput::commandLineInputBufferIsEmpty() &&
                       !GetDocGlobals()->programInput());
}

bool GetCommandRepeated(const ZrApDocument* document)
{
    const auto* const asked = document ? static_cast<const ZrApDocImpDocument*>(document) : currentDocument();
    return asked && asked->globals() && asked->globals()->part<DocumentCommands>().repeated;
}

static bool isEventLoopBusy = false;

ZrEventQueueOccupant::ZrEventQueueOccupant()
{
    isEventLoopBusy = true;
}
ZrEventQueueOccupant::~ZrEventQueueOccupant()
{
    isEventLoopBusy = false;
}
bool ZrIsMainEventLoopBusy()
{
    return isEventLoopBusy;
}

bool isCoreCommand(const wchar_t* name)
{
    const ZrEdCommand* command = findCommand(FindCommandParams(name, false));
    return command && command->commandFlags() & CommandFlag::CoreTable;
}

unsigned getCmdFlags(const wchar_t* name)
{
    if (!name)
        return zrxCurrentCmdFlags();
    const ZrEdCommand* command = findCommand(FindCommandParams(name, false));
    return command ? command->commandFlags() : 0;
}

// Messages reach modules while nothing runs that they could disturb.
bool ZorvMsgFilterQuiescence()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    return !throat || (!throat->GetRxCommand() && tbfr_eq_tbfnd() && throat->IsCmdThroatQuiescent());
}

bool zrdbIsEndingOrAbortingTransaction()
{
    const ZrApDocManager* const manager = zrDocManagerPtr();
    ZrApDocument* const document = manager ? manager->curDocument() : nullptr;
    const ZrDbImpTransactionManager* const transactions =
        ZrImpTransactionManager::ZrDbImpTransMgr(document ? document->transactionManager() : nullptr);
    return transactions && transactions->isEndingOrAborting();
}

Zorv::ErrorStatus zredGetCommandAtLevelForDocument(const ZrApDocument* document, int level, ZrString& name,
                                                   bool localName)
{
    name.clear();
    if (!document || level == 0 || level >= CommandStack::Levels)
        return Zorv::eBadArgument;
    const CommandStack* stack = GetCommandStack(static_cast<const ZrApDocImpDocument*>(document)->globals());
    const CommandStackItem* item = stack ? stack->item(level < 0 ? stack->depth() : level) : nullptr;
    if (!item)
        return Zorv::eNull;
    name = localName ? item->shownName() : item->globalName();
    return Zorv::eOk;
}

const wchar_t* zredGetLocalCommandName(const wchar_t* name)
{
    return cmdname(name, false, false);
}

int zredGetCancelState()
{
    if (!GetDocGlobals())
        return NotCancelled;
    const CCmdThroat* throat = GetActiveCmdThroat();
    const bool requested = throat && throat->bag()->abortPending();
    return (cancel() ? InputCancelled : 0) | (requested ? CancelRequested : 0);
}

void zredSetCancelState(int state)
{
    DocumentInput* input = documentInput();
    if (!input)
        return;
    input->end = state & InputCancelled ? InputEnd::Cancelled : InputEnd::Neutral;
    if (const CCmdThroat* throat = GetActiveCmdThroat())
        throat->bag()->setAbortPending(state & CancelRequested);
}
