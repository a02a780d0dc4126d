#include "application/document_region.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "documents/ZrApDocManager.h"
#include "registry/application_entry.h"
#include "registry/command_flags.h"
#include "registry/ZrEdCommand.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/CommandStack.h"
#include "throat/module_failures.h"
#include "throat/program_commands.h"

// ---- Records

CretinInfo::~CretinInfo()
{
    PopRunningInfo();
    if (item && item->associatedCretin() == this)
        item->setAssociatedCretin(nullptr);
}

void CretinInfo::PopRunningInfo()
{
    auto& running = owner.m_running;
    const auto last = std::find(running.rbegin(), running.rend(), this);
    if (last != running.rend())
        running.erase(std::next(last).base());
}

CretinInfo* ZrCretinState::zrxCmdInfoPushNew()
{
    m_commands.push_back(std::make_unique<CretinInfo>(*this));
    return newestCommand();
}

void ZrCretinState::zrxCmdInfoDelete(CretinInfo* record)
{
    const auto last =
        std::find_if(m_commands.rbegin(), m_commands.rend(), [record](auto& r) { return r.get() == record; });
    if (last != m_commands.rend())
        m_commands.erase(std::next(last).base());
}

bool ZrCretinState::isAnyZrxCmdInfoInZDSCommand() const
{
    return m_main.inZdsCommand || std::any_of(m_commands.begin(), m_commands.end(), [](auto& record) {
               return record->inZdsCommand ||
                      (record->item && record->item->coroutineState() == HasQueuedTokens);
           });
}

ZrCretinState* newCretinState(CCmdThroat* throat)
{
    return new ZrCretinState(throat);
}

void deleteCretinState(ZrCretinState* state)
{
    delete state;
}

// ---- Who runs, and whose answers come next

CommandStackItem* CCmdThroat::getRunningCommandStackItem() const
{
    const CretinInfo* running = programs().GetRunningInfo();
    return running ? running->item : nullptr;
}

// Answers come from the nearest program further out that has some left, or that still runs itself.
CommandStackItem* CCmdThroat::getNextCommandStackItemToRun(const CommandStackItem* after) const
{
    const CommandStack* stack = commandStack();
    if (!stack)
        return nullptr;
    if (!after)
        after = getRunningCommandStackItem();
    for (int level = after ? stack->findPosition(after) - 1 : stack->depth(); level >= 0; --level) {
        CommandStackItem* item = stack->item(level);
        const CretinInfo* record = item->associatedCretin();
        if (item->isRunningTransparently() || item->paused() || !record || !record->active)
            continue;
        if (!item->inSubroutine() || item->currentZrxCmdListItem())
            return item;
    }
    return nullptr;
}

bool CCmdThroat::nextAvailableFiberIsPaused() const
{
    const CommandStack* stack = commandStack();
    if (!stack || getNextCommandStackItemToRun())
        return false;
    for (int level = stack->depth(); level >= 0; --level)
        if (stack->item(level)->paused())
            return true;
    return false;
}

void CCmdThroat::clearAllNestedPause()
{
    if (CommandStack* stack = commandStack())
        stack->clearAllNestedPaused();
}

void CCmdThroat::SetInZDSCommand(bool inCommand)
{
    CretinInfo* running = programs().GetRunningInfo();
    if (!running)
        return;
    running->inZdsCommand = inCommand;
    if (!inCommand && running->item)
        running->item->setPaused(false);
}

bool CCmdThroat::ZrxAppIsDoingZDSCommand() const
{
    return programs().isAnyZrxCmdInfoInZDSCommand();
}

int CCmdThroat::GetRxCommand() const
{
    constexpr int ListProgram = 1, ModuleCommand = 2;
    return (programs().mainRecord().active ? ListProgram : 0) |
           (programs().newestCommand() ? ModuleCommand : 0);
}

// ---- Running a module's command

namespace
{

CretinInfo* recordFor(CommandStackItem* item, ZrCretinState& programs)
{
    constexpr short TransparentRuns = 0x2;
    CretinInfo* record = programs.zrxCmdInfoPushNew();
    record->item = item;
    record->app = item->appHandle();
    item->setAssociatedCretin(record);
    if (item->flags() & CommandFlag::Transparent && GetDocGlobals()->commandInProgress() & TransparentRuns)
        ++record->disableCount; // a command inside another's prompt can't run a third
    return record;
}

} // namespace

void CCmdThroat::zrxCallNativeFunction(CommandStackItem* item)
{
    const ZrEdCommand* command = item ? item->command() : nullptr;
    if (!command || !command->functionAddr() || !GetRegenGlobals())
        return;

    CretinInfo* record = recordFor(item, programs());
    ZrApDocument* document = zrDocManagerPtr() ? zrDocManagerPtr()->curDocument() : nullptr;
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(document, true);
    record->active = true;
    programs().PushRunningInfo(record);
    if (!runGuarded(*item, command->functionAddr()) && !watcher.isDestroyed())
        GetCommandProcessor()->setCommandWasCancelled(true);
    if (!watcher.isDestroyed() && item->coroutineState() == HasQueuedTokens)
        runQueuedCommands(*record);
    if (watcher.isDestroyed())
        return; // and this throat with it

    record->PopRunningInfo();
    if (document && zrDocManagerPtr()->curDocument() != document)
        zrDocManagerPtr()->setCurDocument(document);
    programs().zrxCmdInfoDelete(record);
    commandStack()->setEndingItem(item);
}
