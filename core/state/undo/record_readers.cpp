// Undoing and redoing what the drawing doesn't know. Each reader first writes a record of the present state,
// so that the way back is the same.
#include <cstring>

#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/ZrScopeGuard.h"
#include "display/display_queue.h"
#include "documents/CContextSwitch.h"
#include "layouts/CZrLayoutManager.h"
#include "regeneration/regenerate.h"
#include "undo/private/undo_state.h"
#include "undo/undo_records.h"
#include "viewports/tiles.h"
#include "viewports/view_setup.h"
#include "viewports/ZrViewport.h"

namespace
{

// Searches by number, as records hold numbers and not pointers: a window may have been closed
// since. Null then, and the callers pass over it.
ZrViewport* viewportOf(const ZrApDocImpDocument& document, short number)
{
    for (ZrViewport* each = document.zorvRegenGlobals()->GetViewportWindowList(); each; each = each->next()) {
        if (each->windowNumber() == number)
            return each;
    }
    return nullptr;
}

} // namespace

// The walk itself is the drawing's. Its document is current meanwhile, as readers work on what is installed.
void ZrDocUndoController::undoInternal(int mode, int count, AFILE* file)
{
    const CContextSwitch toDocument(m->document);
    // The readers only add to these flags during the walk, and refresh() acts on them. Left from
    // an earlier walk, they would cause regenerations that nothing asks for now.
    m->regenerates = m->regeneratesAll = m->changesViews = m->establishesUcs = false;
    if (mode == UndoWalk::Steps && count > 0)
        count = widenByRuns(file, count);
    ZrDbImpUndoController::undoInternal(mode, count, file);
    GetDocGlobals()->part<UndoneExtents>() = {{true, true}};
    refresh();
    notifyUndoRedoStackChanged();
}

// Only the kind bits of m_code choose the reader. The other bits are flags, which the readers take
// from m_code themselves. Kinds not listed here go to the base class.
void ZrDocUndoController::readRecord()
{
    switch (m_code & UndoRecord::KindMask) {
    case UndoRecord::Symbol: return readSymbol();
    case UndoRecord::Mode: return readMode();
    case UndoRecord::View: return readView();
    case UndoRecord::WindowConfiguration: return readWindowConfiguration();
    case UndoRecord::EntityRegeneration: return readEntityRegenCode();
    case UndoRecord::WindowOrder: return readWindowOrder();
    case UndoRecord::SysvarMonitor: return readSysvarMonitor();
    default: return ZrDbImpUndoController::readRecord();
    }
}

// Flags of several records add up: one that asks for a regeneration is enough, and later ones
// can't withdraw it.
void ZrDocUndoController::noteEffects(unsigned short flags)
{
    m->regenerates |= (flags & UndoMode::Regenerate) != 0;
    m->regeneratesAll |= (flags & UndoMode::RegenerateAll) != 0;
    m->establishesUcs |= (flags & UndoMode::EstablishUcs) != 0;
}

// Place, size and value are read before anything is decided, so the whole record is used up even
// if its target is gone. In that case nothing is written or changed, but the effects still count.
void ZrDocUndoController::readMode()
{
    UndoLocation place;
    short size = 0;
    readItem(&place, sizeof place);
    readItem(&size, sizeof size);
    // A negative size is taken as 0, since the cast would make a huge length of it.
    std::vector<char> value(static_cast<std::size_t>(std::max<short>(size, 0)));
    readItem(value.data(), value.size());

    const auto flags = static_cast<short>(m_code & ~UndoRecord::KindMask);
    // With this flag the offset is no place in memory but carries the layout code itself.
    if (flags & UndoMode::LayoutCode) {
        writeLayoutCode(place.offset);
        CZrLayoutManager::instance()->processUndoCode(place.offset);
    } else if (place.kind == UndoLocation::None) {
        writeMode(flags, nullptr, 0, true);
    } else if (void* target = resolveUndoLocation(m->document, place, size)) {
        // The value that stands there now must go into the new record before memcpy replaces it.
        writeMode(flags, target, size, true);
        std::memcpy(target, value.data(), value.size());
    }
    noteEffects(static_cast<unsigned short>(flags));
}

// Such a record has no items: the symbol and its wish for a regeneration are both in the bits of
// m_code.
void ZrDocUndoController::readSymbol()
{
    const auto symbol = static_cast<short>(m_code & ~UndoRecord::KindMask);
    writeSymbol(symbol);
    m->regenerates |= (symbol & UndoSymbol::Regenerate) != 0;
}

void ZrDocUndoController::readView()
{
    short number = 0;
    readItem(&number, sizeof number);
    pview view;
    const bool hasView = m_code & ViewRecord::HasView;
    if (hasView)
        readItem(&view, sizeof view);
    // Looked for only after the items were read, so that a closed window leaves none of them
    // behind.
    ZrViewport* viewport = viewportOf(*m->document, number);
    if (!viewport)
        return; // its window has been closed
    writeView(hasView ? &viewport->settings().view : nullptr, viewport);
    // SetupView is called only if the record had a view, and only its false result asks refresh()
    // for a regeneration.
    m->changesViews |= hasView && !viewport->SetupView(view);
}

void ZrDocUndoController::readWindowOrder()
{
    short count = 0;
    readItem(&count, sizeof count);
    std::vector<short> numbers(static_cast<std::size_t>(std::max<short>(count, 0)));
    readItem(numbers.data(), numbers.size() * sizeof(short));
    writeWindowOrder(0);
    orderViewports(numbers);
}

void ZrDocUndoController::readWindowConfiguration()
{
    writeWindowConfiguration(0);
    // The list has no count but ends with the number 0, so no window in it can have that number.
    // Settings are read for closed windows too, or the next number would be taken from the middle
    // of them.
    for (short number = 0;;) {
        readItem(&number, sizeof number);
        if (!number)
            break;
        ViewportSettings settings;
        readItem(&settings, sizeof settings);
        if (ZrViewport* viewport = viewportOf(*m->document, number)) {
            viewport->settings() = settings;
            viewport->SetupView(settings.view);
        }
    }
    m->changesViews = true;
}

// The record is written back with its kind unchanged, and the file being read tells the direction.
// One marked WhenUndone queues its entity on UNDO; REDO only passes it on for the next UNDO.
void ZrDocUndoController::readEntityRegenCode()
{
    ZrDbObjectId entity;
    readItem(&entity, sizeof entity);
    const auto kind = static_cast<short>(m_code & (UndoRegen::WhenUndone | UndoRegen::WhenRedone));
    const short now = readsUndoFile() ? UndoRegen::WhenUndone : UndoRegen::WhenRedone;
    writeEntityRegenCode(kind, entity, 0);
    if (kind == now)
        queueGraphicsUpdate(&entity, 1);
}

// Once for the whole walk. Changed objects wait in the display's queue already.
void ZrDocUndoController::refresh()
{
    if (m_quiet)
        return;
    if (m->establishesUcs)
        estcs(false);
    if (m->regeneratesAll || m->regenerates || m->changesViews)
        tregenall(m->regeneratesAll, false, false);
    // Sent even if nothing had to be regenerated, but not after a quiet walk.
    CZrLayoutManager::instance()->signalEndUndoCode();
}
