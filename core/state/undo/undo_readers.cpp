// Undoing and redoing what the drawing doesn't know. Each reader first writes a record of the present state,
// so that the way back is the same.
#include <cstring>
#include <map>

#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/editor_hooks.h"
#include "documents/CContextSwitch.h"
#include "undo/private/undo_state.h"
#include "undo/undo_records.h"
#include "undo/undo_services.h"
#include "variables/value_places.h"

namespace
{

std::map<unsigned short, UndoReader>& readers()
{
    static std::map<unsigned short, UndoReader> all;
    return all;
}

} // namespace

bool readsUndoRecords(unsigned short kind, UndoReader read)
{
    readers()[kind] = read;
    return true;
}

// The walk itself is the drawing's. Its document is current meanwhile, as readers work on what is installed.
void ZrDocUndoController::undoInternal(int mode, int count, AFILE* file)
{
    const CContextSwitch toDocument(m->document);
    m->effects = UndoMode::None;
    if (mode == UndoWalk::Steps && count > 0)
        count = widenByRuns(file, count, !m_writesToRedo);
    ZrDbImpUndoController::undoInternal(mode, count, file);
    GetDocGlobals()->part<StaleExtents>() = {{true, true}};
    if (!m_quiet)
        undoServices().refresh(m->effects);
    m_writesToRedo ? followUndo() : followRedo();
    notifyUndoRedoStackChanged();
}

void ZrDocUndoController::readRecord()
{
    const auto kind = static_cast<unsigned short>(m_code & UndoRecord::KindMask);
    if (const auto reader = readers().find(kind); reader != readers().end())
        return reader->second(*this, m_code ^ kind);
    switch (kind) {
    case UndoRecord::Mode: return readMode();
    case UndoRecord::EntityRegeneration: return readEntityRegenCode();
    case UndoRecord::SysvarMonitor: return readSysvarMonitor();
    default: return ZrDbImpUndoController::readRecord();
    }
}

void* ZrDocUndoController::placeOf(const SysVarUndoDescriptor& variable, void* then, int space)
{
    void* const now = undoServices().placeInViewport(variable.name);
    return !now ? then : space == shownSpace() ? now : nullptr;
}

int ZrDocUndoController::shownSpace() const
{
    return undoServices().shownSpace(m->document);
}

void ZrDocUndoController::valueIsBack(const void* place)
{
    keepInProfile(place);
}

void ZrDocUndoController::noteEffects(unsigned short modes)
{
    m->effects |= modes;
}

void ZrDocUndoController::readMode()
{
    UndoLocation place;
    short size = 0;
    readItem(&place, sizeof place);
    readItem(&size, sizeof size);
    std::vector<char> value(static_cast<std::size_t>(std::max<short>(size, 0)));
    readItem(value.data(), value.size());

    const auto flags = static_cast<short>(m_code & ~UndoRecord::KindMask);
    if (flags & UndoMode::LayoutCode) {
        writeLayoutCode(place.offset);
        undoServices().layoutsChange(place.offset);
    } else if (!place.isThere()) {
        writeMode(flags, nullptr, 0, true);
    } else if (void* target = resolveUndoLocation(m->document, place, size)) {
        writeMode(flags, target, size, true);
        std::memcpy(target, value.data(), value.size());
    }
    noteEffects(static_cast<unsigned short>(flags));
}

void ZrDocUndoController::readEntityRegenCode()
{
    ZrDbObjectId entity;
    readItem(&entity, sizeof entity);
    const auto kind = static_cast<short>(m_code & (UndoRegen::WhenUndone | UndoRegen::WhenRedone));
    const short now = readsUndoFile() ? UndoRegen::WhenUndone : UndoRegen::WhenRedone;
    writeEntityRegenCode(kind, entity, 0);
    if (kind == now)
        zrdbEditorHooks().queueGraphicsUpdate(entity);
}
