// Which memory undo may write back to.
#include "undo/undo_records.h"

#include "notices/following.h"
#include "undo/private/undo_state.h"

namespace
{

struct Registration {
    UndoMemory::Find find;
    UndoMemory::FindAll findAll;
    UndoMemory::Block block; // when it is always at the same place

    std::vector<UndoMemory::Block> at(ZrApDocument* document) const
    {
        return findAll ? findAll(document) : std::vector{find ? find(document) : block};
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
    for (std::size_t i = 0; i < all.size(); ++i)
        for (const UndoMemory::Block& block : all[i].at(document))
            if (const int offset = offsetIn(block, address, size); offset >= 0)
                return {static_cast<short>(i), block.number, offset};
    return {};
}

void* resolveUndoLocation(ZrApDocument* document, const UndoLocation& location, int size)
{
    for (const UndoMemory::Block& block :
         registrations().at(static_cast<std::size_t>(location.registration)).at(document))
        if (block.number == location.number && block.start && location.offset + size <= block.size)
            return static_cast<char*>(block.start) + location.offset;
    return nullptr;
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
