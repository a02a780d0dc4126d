#include "application/messages.h"
#include "base/old_globals.h"
#include "database/classic_lists.h"
#include "notices/editor_notices.h"
#include "registry/application_entry.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommandReactor.h"
#include "requests/prompts.h"
#include "runtime/modules.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/CommandStack.h"
#include "throat/lisp_context.h"
#include "throat/message_names.h"
#include "throat/running_commands.h"
#include "winemu/com.h"

CommandStackItem::CommandStackItem() = default;

CommandStackItem::~CommandStackItem()
{
    clear();
}

void CommandStackItem::clear()
{
    m_inUse = false;
    m_globalName.clear();
    m_localName.clear();
    m_groupName.clear();
    m_variableName.clear();
    m_command = nullptr;
    setAppBusy(nullptr);
    m_flags = 0;
    m_prefix = 0;
    m_version = 0;
    m_usesCommandLine = m_interactive = m_transparent = false;
    m_paused = m_endsSubroutine = m_inSubroutine = m_callsBackOnCancel = false;
    m_startAllowed = true;
    m_status = ListStatus::Normal;
    setZrxCmdListHead(nullptr);
    m_coroutineState = RunsAsSubroutine;
    m_record = nullptr;
    m_lispContext.reset();
    setIUnkProperty(nullptr);
    m_subentTypes.clear();
}

void CommandStackItem::initZrxCommand(ZrEdCommand* command)
{
    clear();
    setZrxCmd(command);
    m_inUse = true;
}

void CommandStackItem::setAppBusy(ZrRxGenHand* module)
{
    if (m_busyModule)
        --m_busyModule->runningCommands;
    m_busyModule = module;
    if (m_busyModule)
        ++m_busyModule->runningCommands;
}

void CommandStackItem::setZrxCmd(ZrEdCommand* command)
{
    m_command = command;
    setAppBusy(command && command->commandApp() ? command->commandApp()->module : nullptr);
    if (command)
        m_flags = command->commandFlags();
    if (m_inUse || !command)
        return;

    m_globalName = command->globalName();
    m_localName = command->localName();
    if (command->functionAddr() == ccSETVAR) { // typing a variable's name sets that variable
        m_variableName = m_globalName.compareNoCase(L"SETVAR") == 0 ? ZrString() : m_globalName;
        m_globalName = L"SETVAR";
        m_localName = rcCoreMsg(Message::SetvarName, L"SETVAR");
    }
}

void CommandStackItem::setLisp(const wchar_t* text)
{
    if (!text || !*text)
        return;
    m_globalName = ZrString(text).makeUpper();
    m_localName = m_globalName;
    m_inUse = true;
}

RxZDSAppTableEntryType* CommandStackItem::appHandle() const
{
    return m_command ? m_command->commandApp() : nullptr;
}

bool CommandStackItem::isEffectivelyNative() const
{
    return m_flags & CommandFlag::BuiltIn;
}

void CommandStackItem::setIsRunningTransparently()
{
    m_transparent = m_prefix & CommandPrefix::Transparent && m_flags & CommandFlag::Transparent;
}

void CommandStackItem::setVlContext(std::unique_ptr<ZrSlContext> context)
{
    m_lispContext = std::move(context);
}

// ---- Answers of a program

void CommandStackItem::setZrxCmdListHead(resbuf* list)
{
    if (m_ownsTokens)
        zrutRelRb(m_tokens);
    m_tokens = m_currentToken = list;
    m_ownsTokens = list;
}

void CommandStackItem::lendZrxCmdList(resbuf* list)
{
    setZrxCmdListHead(nullptr);
    m_tokens = m_currentToken = list;
}

void CommandStackItem::takeZrxCmdList(CommandStackItem& other)
{
    setZrxCmdListHead(nullptr);
    m_tokens = std::exchange(other.m_tokens, nullptr);
    m_currentToken = std::exchange(other.m_currentToken, nullptr);
    m_ownsTokens = std::exchange(other.m_ownsTokens, false);
}

void CommandStackItem::clearZrxCmdList()
{
    setZrxCmdListHead(nullptr);
    m_coroutineState = RunsAsSubroutine;
}

// ---- Start and end

void CommandStackItem::setIUnkProperty(IUnknown* property)
{
    if (property == m_property)
        return;
    if (property)
        property->AddRef();
    if (IUnknown* old = std::exchange(m_property, property))
        old->Release();
    if (m_inUse)
        zredSendCmdIUnkModified(m_globalName);
}

void CommandStackItem::start()
{
    m_startAllowed = true;
    if (!m_inUse || IsDocGlobalsNull())
        return;
    m_coroutineState = RunsAsSubroutine;
    m_record = nullptr;

    if (auto* own = ZrEdImpCommand::cast(m_command)) {
        ZrEdCommandEventArgs arguments(m_groupName);
        own->notifyCommandWillStart(&arguments);
        if (ZrEdImpCommandStack* registry = commandRegistry())
            registry->notifyCommandWillStart(m_command, &arguments);
    }
    if (CCmdThroat* throat = GetActiveCmdThroat())
        throat->tellMenuMacroStarts();
    m_startAllowed = zredSendCommandWillStart(m_globalName);
}

int CommandStackItem::outcome() const
{
    if (cancel() || m_status == ListStatus::Cancelled || !m_startAllowed)
        return CommandOutcome::Cancelled;
    return nvalid || m_status == ListStatus::Failed ? CommandOutcome::Failed : CommandOutcome::Ended;
}

void CommandStackItem::sendEnd(int outcome) const
{
    if (outcome == CommandOutcome::Cancelled)
        zredSendCommandCancelled(m_globalName);
    else if (outcome == CommandOutcome::Failed)
        zredSendCommandFailed(m_globalName);
    else
        zredSendCommandEnded(m_globalName);
}

void CommandStackItem::end()
{
    CommandProcessor* const processor = GetCommandProcessor();
    if (!m_inUse || !processor)
        return;
    processor->setAutodrw(m_flags & CommandFlag::KeepsPickFirst ? 1 : 0);

    if (cancel())
        zredCommandCancelled();
    ZrEdCommandEventArgs arguments(m_groupName, outcome());
    sendEnd(arguments.status());
    if (ZrEdImpCommandStack* registry = commandRegistry(); registry && ZrEdImpCommand::cast(m_command))
        registry->notifyCommandEnded(m_command, &arguments);
    if (auto* own = ZrEdImpCommand::cast(m_command)) // asked again: a listener may have removed it
        own->notifyCommandEnded(&arguments);
    if (CCmdThroat* throat = GetActiveCmdThroat())
        throat->tellMenuMacroEnded(arguments.status() == CommandOutcome::Cancelled);
    clear();
}
