// Which memory undo may write back to.
#include "application/ZrRegenGlobals.h"
#include "undo/private/undo_state.h"
#include "undo/undo_records.h"
#include "viewports/ZrViewport.h"

namespace
{

struct Registration {
    UndoMemory::Find find;
    UndoMemory::Block block; // when it is always at the same place

    UndoMemory::Block at(ZrApDocument* document) const { return find ? find(document) : block; }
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

UndoMemory::Block settingsOf(ZrViewport* viewport)
{
    return {&viewport->settings(), sizeof(ViewportSettings)};
}

ZrViewport* firstViewport(ZrApDocument* document)
{
    const ZrRegenGlobals* globals = static_cast<ZrApDocImpDocument*>(document)->zorvRegenGlobals();
    return globals ? globals->GetViewportWindowList() : nullptr;
}

} // namespace

UndoMemory::UndoMemory(Find find)
{
    registrations().push_back({find, {}});
}

UndoMemory::UndoMemory(void* start, int size)
{
    registrations().push_back({nullptr, {start, size}});
}

UndoLocation findUndoLocation(ZrApDocument* document, const void* address, int size)
{
    for (ZrViewport* viewport = firstViewport(document); viewport; viewport = viewport->next()) {
        if (const int offset = offsetIn(settingsOf(viewport), address, size); offset >= 0)
            return {UndoLocation::Viewport, viewport->windowNumber(), offset};
    }
    const std::vector<Registration>& all = registrations();
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (const int offset = offsetIn(all[i].at(document), address, size); offset >= 0)
            return {UndoLocation::Memory, static_cast<short>(i), offset};
    }
    return {};
}

void* resolveUndoLocation(ZrApDocument* document, const UndoLocation& location, int size)
{
    UndoMemory::Block block;
    if (location.kind == UndoLocation::Memory) {
        block = registrations().at(static_cast<std::size_t>(location.block)).at(document);
    } else {
        for (ZrViewport* viewport = firstViewport(document); viewport; viewport = viewport->next()) {
            if (viewport->windowNumber() == location.block)
                block = settingsOf(viewport);
        }
    }
    return block.start && location.offset + size <= block.size
               ? static_cast<char*>(block.start) + location.offset
               : nullptr;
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

void usym(short symbol)
{
    record([&](ZrDocUndoController& undo) { undo.writeSymbol(symbol); });
}

void uview(const pview* view)
{
    record([&](ZrDocUndoController& undo) { undo.writeView(view); });
}

void uwindcfg(short mode)
{
    record([&](ZrDocUndoController& undo) { undo.writeWindowConfiguration(mode); });
}

void uwindorder(short flags)
{
    record([&](ZrDocUndoController& undo) { undo.writeWindowOrder(flags); });
}

void uscan(bool start, const wchar_t* name, ZrEdCommand* command)
{
    record([&](ZrDocUndoController& undo) {
        if (start)
            undo.commandScanStart(name, command);
        else
            undo.commandScanEnd(false);
    });
}

void setDbMod(int bits)
{
    record([&](ZrDocUndoController& undo) { undo.setDbMod(bits); });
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

void zrediWriteViewToUndoController(int windowNumber)
{
    record([&](ZrDocUndoController& undo) {
        for (ZrViewport* each = firstViewport(undo.document()); each; each = each->next()) {
            if (each->windowNumber() == windowNumber)
                undo.writeView(&each->settings().view, each);
        }
    });
}

ZrDocUndoController* curDocUndoController()
{
    const ZrApDocManager* manager = zrDocManagerPtr();
    ZrApDocument* document = manager ? manager->curDocument() : nullptr;
    return document ? static_cast<ZrApDocImpDocument*>(document)->documentUndoController() : nullptr;
}
