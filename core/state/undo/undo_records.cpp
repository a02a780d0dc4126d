// Which memory undo may write back to.
#include "undo/undo_records.h"

#include "notices/following.h"
#include "undo/private/undo_state.h"

namespace
{

struct Registration {
    UndoMemory::Find find;
    UndoMemory::FindAll findAll;
    UndoMemory::Block fixed; // when it is always at the same place

    // The first that is wanted; else one without a start.
    template <class Wanted> UndoMemory::Block block(ZrApDocument* document, const Wanted& isWanted) const
    {
        if (!findAll) {
            const UndoMemory::Block only = find ? find(document) : fixed;
            return isWanted(only) ? only : UndoMemory::Block();
        }
        const std::vector<UndoMemory::Block> all = findAll(document);
        const auto found = std::ranges::find_if(all, isWanted);
        return found == all.end() ? UndoMemory::Block() : *found;
    }
};

std::vector<Registration>& registrations()
{
    static std::vector<Registration> all;
    return all;
}

int offsetIn(const UndoMemory::Block& block, const void* address, int size)
{
    const auto* start = static_cast<const char*>(block.start);
    const auto* value = static_cast<const char*>(address);
    return start && value >= start && value + size <= start + block.size ? static_cast<int>(value - start)
                                                                         : -1;
}

} // namespace

UndoMemory::UndoMemory(Find find)
{
    registrations().push_back({find, nullptr, {}});
}

UndoMemory::UndoMemory(FindAll find)
{
    registrations().push_back({nullptr, find, {}});
}

UndoMemory::UndoMemory(void* start, int size)
{
    registrations().push_back({nullptr, nullptr, {start, size}});
}

UndoLocation findUndoLocation(ZrApDocument* document, const void* address, int size)
{
    const std::vector<Registration>& all = registrations();
    const auto holdsIt = [=](const UndoMemory::Block& each) { return offsetIn(each, address, size) >= 0; };
    for (std::size_t i = 0; i < all.size(); ++i)
        if (const UndoMemory::Block block = all[i].block(document, holdsIt); block.start)
            return {static_cast<short>(i), block.number, offsetIn(block, address, size)};
    return {};
}

void* resolveUndoLocation(ZrApDocument* document, const UndoLocation& location, int size)
{
    const auto isIt = [&](const UndoMemory::Block& each) {
        return each.number == location.number && each.start && location.offset + size <= each.size;
    };
    const UndoMemory::Block block =
        registrations().at(static_cast<std::size_t>(location.registration)).block(document, isIt);
    return block.start ? static_cast<char*>(block.start) + location.offset : nullptr;
}

// --- Records of the current document ---

namespace
{

template <class Call> void record(const Call& call)
{
    if (ZrDocUndoController* undo = curDocUndoController())
        call(*undo);
}

} // namespace

void umode(short flags, const void* location, short size, short markModified)
{
    record([&](ZrDocUndoController& undo) { undo.writeMode(flags, location, size, markModified != 0); });
}

void umode(short flags, int code, short, short)
{
    record([&](ZrDocUndoController& undo) {
        if (flags & UndoMode::LayoutCode)
            undo.writeLayoutCode(code);
        else
            undo.writeMode(flags, nullptr, 0, true);
    });
}

void uscan(bool start, const wchar_t* name, const ZrString& command)
{
    if (!start)
        letFollow();
    record([&](ZrDocUndoController& undo) {
        if (start)
            undo.commandScanStart(name, command);
        else
            undo.commandScanEnd(false);
    });
}

void setDbMod(int bits)
{
    record([&](ZrDocUndoController& undo) { undo.changedForGood(bits); });
}

int undoSubCommand(int steps)
{
    ZrDocUndoController* undo = curDocUndoController();
    return undo ? undo->undoSubCommandInternal(UndoWalk::Subcommands, steps) : -1;
}

void lispMacroStarting()
{
    record([](ZrDocUndoController& undo) { undo.lispMacroStarting(); });
}

void menuMacroStarting(const wchar_t* itemName)
{
    record([&](ZrDocUndoController& undo) { undo.menuMacroStarting(itemName); });
}

void bagCmdStarting(const wchar_t* commandName)
{
    record([&](ZrDocUndoController& undo) { undo.bagCmdStarting(commandName); });
}

ZrDocUndoController* curDocUndoController()
{
    const ZrApDocManager* manager = zrDocManagerPtr();
    ZrApDocument* document = manager ? manager->curDocument() : nullptr;
    return document ? static_cast<ZrApDocImpDocument*>(document)->documentUndoController() : nullptr;
}

bool isUndoWalking()
{
    const ZrDocUndoController* const history = curDocUndoController();
    return history && history->undoOrRedoInProgress();
}
