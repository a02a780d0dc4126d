#include "application/say.h"
#include "application/ZrRegenGlobals.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpManager.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommand.h"
#include "requests/keyword_text.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selected/document_selections.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/CommandProcessor.h"
#include "throat/CommandStack.h"
#include "throat/exported_lookup.h"
#include "throat/lisp_requests.h"
#include "throat/message_names.h"
#include "viewports/command_plane.h"
#include "viewports/view_setup.h"

namespace
{

// A command that is removed must not stay on any stack, in whichever document.
std::vector<CommandStack*>& allStacks()
{
    static std::vector<CommandStack*> stacks;
    return stacks;
}

} // namespace

CommandStack::CommandStack()
{
    for (auto& item : m_items)
        item = std::make_unique<CommandStackItem>();
    m_items[0]->setInUse(true);
    allStacks().push_back(this);
}

CommandStack::~CommandStack()
{
    std::erase(allStacks(), this);
}

CommandStackItem* CommandStack::item(int level) const
{
    return level >= 0 && level < Levels ? m_items[level].get() : nullptr;
}

CommandStackItem* CommandStack::prepared() const
{
    CommandStackItem* next = item(m_depth + 1);
    return next && next->isInUse() ? next : nullptr;
}

void CommandStack::clear()
{
    for (int level = Levels - 1; level > 0; --level)
        m_items[level]->clear();
    m_transition = SubroutineTransitionState::None;
}

void CommandStack::forgetEverywhere(const ZrEdCommand* command)
{
    for (CommandStack* stack : allStacks())
        for (auto& item : stack->m_items)
            if (item->command() == command)
                item->setZrxCmd(nullptr);
}

// ---- Searching

int CommandStack::startLevel(int level) const
{
    return level >= 0 ? level : std::min(m_depth + 1, Levels - 1);
}

int CommandStack::findCommandFlags(unsigned mask, int level) const
{
    level = startLevel(level);
    while (level > 0 && level < Levels && !(m_items[level]->isInUse() && m_items[level]->flags() & mask))
        --level;
    return level > 0 && level < Levels ? level : -1;
}

int CommandStack::findCommandName(const wchar_t* name, bool global, int level) const
{
    for (level = startLevel(level); level > 0 && level < Levels; --level) {
        const CommandStackItem& item = *m_items[level];
        if (item.isInUse() && (global ? item.globalName() : item.shownName()).compareNoCase(name) == 0)
            return level;
    }
    return -1;
}

int CommandStack::findZrEdCommand(const ZrEdCommand* command, int level) const
{
    for (level = startLevel(level); level > 0 && level < Levels; --level)
        if (m_items[level]->isInUse() && m_items[level]->command() == command)
            return level;
    return -1;
}

int CommandStack::findCommandStackItem(const CommandStackItem* item, int level) const
{
    level = findPosition(item, level);
    return level >= 0 && item->isInUse() ? level : -1;
}

int CommandStack::findPosition(const CommandStackItem* item, int level) const
{
    for (level = startLevel(level); level >= 0 && level < Levels; --level)
        if (m_items[level].get() == item)
            return level;
    return -1;
}

void CommandStack::moveItemToEnd(int level)
{
    std::rotate(m_items.begin() + level, m_items.begin() + level + 1, m_items.end());
}

CommandStackItem* CommandStack::cretinAssociate(const CretinInfo* record) const
{
    for (int level = std::min(m_depth, Levels - 1); level >= 0; --level)
        if (m_items[level]->associatedCretin() == record)
            return m_items[level].get();
    return nullptr;
}

bool CommandStack::hasActiveEffectivelyNativeCommand() const
{
    return findCommandFlags(CommandFlag::BuiltIn, m_depth) > 0;
}

// ---- How deep commands may nest

bool CommandStack::isAtMaxCommandNestedDepth() const
{
    const bool actionMacro = findCommandFlags(CommandFlag::ActionMacro) > 0;
    return m_depth >= (actionMacro ? MostNested + 1 : MostNested);
}

bool CommandStack::verifyCommandNestedDepth() const
{
    if (!isAtMaxCommandNestedDepth())
        return true;
    aprint(L"\n");
    say(Message::NestedTooDeep, MostNested);
    return false;
}

bool CommandStack::isCommandStartAllowed() const
{
    const CommandStackItem* running = current();
    return !running || running->isCommandStartAllowed();
}

// ---- Preparing a command

namespace
{

unsigned char chooseVersion(const ZrEdCommand* command, DocumentCommands& commands, bool byUser, bool repeat)
{
    constexpr unsigned char OwnDefault = 255;
    const unsigned char wanted = std::exchange(commands.nextVersion, 0);
    if (repeat)
        return commands.lastVersion;
    if (wanted == OwnDefault || (wanted == 0 && byUser))
        return command->defaultCommandVersion();
    return wanted;
}

// Programs and menus that must run in every language use global names; GLOBCHECK finds those that don't.
bool hasPortableName(const CommandStackItem& item, bool repeat, const CommandStack& stack)
{
    if (item.startedInteractively() || item.prefix() & CommandPrefix::Global || repeat ||
        !wantsGlobalNames() || item.command()->functionAddr() == ccSETVAR)
        return true;
    if (activity().scriptAnswers && iswdigit(item.shownName().front()))
        return true;
    if (stack.findCommandFlags(CommandFlag::ActionMacro) > 0)
        return true;
    say(Message::NotGlobal);
    say(Message::NotGlobalName, item.shownName());
    return false;
}

} // namespace

Zorv::ErrorStatus CommandStack::initWillStartItem(ZrEdCommand* command, ZrEdCommandPrefixFlags prefix,
                                                  const wchar_t* group, bool repeat)
{
    if (!command || command->commandFlags() & CommandFlag::LispDefined)
        return Zorv::eBadArgument;
    DocumentCommands* commands = documentCommands();
    if (!commands || !GetActiveCmdThroat())
        return Zorv::eNoDocument;
    if (!verifyCommandNestedDepth())
        return Zorv::eNestedTooDeep;
    CommandStackItem* next = item(m_depth + 1);
    if (!next)
        return Zorv::eNull;

    next->initZrxCommand(command);
    next->setPrefix(prefix);
    next->setGroupName(group);
    const bool byUser = activity().userAnswers();
    next->setStartedInteractively(byUser);
    next->setVersion(chooseVersion(command, *commands, !activity().isAutomatic(), repeat));
    if (m_depth == 0)
        commands->lastVersion = next->version();
    next->setUsesCommandLine(next->version() < 2 && !zredIsDialogUsedInLisp());

    if (!hasPortableName(*next, repeat, *this) ||
        !CommandProcessor::verifyCommandFlags(next->shownName(), prefix, next->flags()) ||
        !CommandProcessor::verifyCommandRejected(next->globalName(), next->shownName())) {
        next->clear();
        return Zorv::eNotApplicable;
    }
    next->setEndsSubroutine(m_transition == SubroutineTransitionState::Starts);
    m_transition = SubroutineTransitionState::None;
    return Zorv::eOk;
}

// ---- Start and end

void CommandStack::showDepthIn(DocumentActivity* activity)
{
    m_activity = activity;
    setDepth(m_depth);
}

void CommandStack::setDepth(int depth)
{
    m_depth = depth;
    if (!m_activity)
        return;
    m_activity->commandDepth = depth;
    m_activity->ownCommandRuns = depth > 0 && findCommandFlags(CommandFlag::CoreTable, depth) > 0;
}

CommandStackItem* CommandStack::start()
{
    CommandStackItem* next = prepared();
    if (!next)
        return nullptr;
    next->start();
    setDepth(m_depth + 1);
    UpdateSubObjFilter();
    return next;
}

void CommandStack::end()
{
    if (m_depth < 1)
        return;
    CommandStackItem* ending = std::exchange(m_ending, nullptr);
    const int top = m_depth;
    const int place = ending ? findPosition(ending, top) : top;
    if (!ending)
        ending = item(top);
    if (ending->endsSubroutine())
        m_transition = SubroutineTransitionState::Ended;
    setDepth(m_depth - 1);
    UpdateSubObjFilter();
    if (place < 1)
        return;

    CCmdThroat* throat = GetActiveCmdThroat();
    if (ending->currentZrxCmdListItem() && throat && throat->bag() && throat->bag()->depth() > 0)
        if (CommandStackItem* heir = throat->getNextCommandStackItemToRun(ending))
            heir->takeZrxCmdList(*ending);
    const bool isInside = ending->isRunningTransparently();
    ending->end();
    if (place != top) // it ended below a command that still runs
        moveItemToEnd(place);
    if (m_depth == 0)
        unmarkSelected();

    if (!isInside)
        endCommandPlane();
    const ZrRegenGlobals* regen = GetRegenGlobals();
    if (regen && regen->getRestoreUCS() && !isInside)
        resetDUCS();
}

// ---- Programs

void CommandStack::clearAllNestedPaused()
{
    for (int level = 0; level <= m_depth && level < Levels; ++level)
        m_items[level]->setPaused(false);
}

bool CommandStack::hasNonPaused() const
{
    return m_depth == 0 || !m_items[0]->paused();
}

resbuf* CommandStack::getNextZrxCmdListItem(bool advance)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    CommandStackItem* next = throat ? throat->getNextCommandStackItemToRun() : nullptr;
    resbuf* token = next ? next->currentZrxCmdListItem() : nullptr;
    if (!token || !advance)
        return token;
    const bool waitsForUser = token->restype == RTSTR && ZrString(token->value.stringValue) == L"\\";
    if (waitsForUser)
        next->setPaused(true);
    next->setCurrentZrxCmdListItem(token->next);
    return token->next;
}

// ---- What the user may pick of a solid while the command runs

void CommandStack::UpdateSubObjFilter()
{
    constexpr int Vertex = 3, Edge = 2, Face = 1, HistoryNode = 5;
    CommandStackItem* running = current();
    if (!running)
        return;
    running->subentTypes().clear();
    const int kinds[] = {0, Vertex, Edge, Face, HistoryNode};
    static const ZrRxVariable* const variable =
        ZrRxVariablesDictionary::get()->getVariable(L"SUBOBJSELECTIONMODE");
    const int mode = ZrRxVariablesDictionary::getInt16(variable);
    if (mode > 0 && mode < static_cast<int>(std::size(kinds)))
        running->subentTypes().push_back(kinds[mode]);
}

[[maybe_unused]] static const bool forgetsCommands = commandGoes.follow(CommandStack::forgetEverywhere);
