/*
 * Writes undo records of viewports and reads them back while undo or redo walks. Before a reader
 * applies a record it writes the present state as a new one, so that the walk can be taken back.
 * Records hold numbers made of space and window, which are looked up anew in the window list each
 * time. An order that names viewports without a window yet is put aside as LateOrder, and
 * orderLateViewports applies it after the walk.
 */
#include "viewports/viewport_records.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpDocument.h"
#include "undo/undo_readers.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "viewports/layout_viewports.h"
#include "viewports/tiles.h"
#include "viewports/ZrViewport.h"

namespace
{

// Set in the kind of a View record when a pview follows the number; the reader must know this to
// read the right length.
constexpr unsigned short hasView = 0x4;

// In the sequence of the window list, which is the order that writeOrder records.
std::vector<ZrViewport*> viewportsOf(ZrApDocument* document)
{
    std::vector<ZrViewport*> all;
    const ZrRegenGlobals* globals = static_cast<ZrApDocImpDocument*>(document)->zorvRegenGlobals();
    for (ZrViewport* each = globals ? globals->GetViewportWindowList() : nullptr; each; each = each->next())
        all.push_back(each);
    return all;
}

// The model and each sheet number their viewports from the beginning, and REDO outlives a turn to another
// sheet: records name a viewport by its space, too, so that they never meet one of the same number.
struct RecordedSpaces {
    // The index of a block is its number in records. Entries are only added at the end, so numbers
    // already written stay valid.
    std::vector<ZrDbObjectId> blocks;
};

int recordedNumber(int space, short windowNumber)
{
    // Space 2 and window 5 give 2 * 65536 + 5 = 131077. A short stays below 65536, so the numbers
    // of two spaces don't overlap.
    constexpr int mostInSpace = 1 << 16;
    return space * mostInSpace + windowNumber;
}

ZrViewport* viewportOf(const ZrDocUndoController& history, int number)
{
    const int space = recordedSpace(history.document());
    const std::vector<ZrViewport*> all = viewportsOf(history.document());
    const auto found = std::ranges::find(
        all, number, [&](const ZrViewport* each) { return recordedNumber(space, each->windowNumber()); });
    return found == all.end() ? nullptr : *found; // its window may have been closed, or is another sheet's
}

const UndoMemory settingsMayBeUndone([](ZrApDocument* document) -> std::vector<UndoMemory::Block> {
    std::vector<UndoMemory::Block> blocks;
    const int space = recordedSpace(document);
    // A block goes by its recorded number, as a viewport that was closed and came back may have
    // its settings at another address.
    for (ZrViewport* each : viewportsOf(document))
        blocks.push_back(
            {&each->settings(), sizeof(ViewportSettings), recordedNumber(space, each->windowNumber())});
    return blocks;
});

void writeConfiguration(ZrDocUndoController& history, short mode)
{
    history.setDbMod(DbMod::Windows);
    // Below 0 no record has been opened, and no item may be written.
    if (history.beginRecord(UndoRecord::WindowConfiguration | mode) < 0)
        return;
    const int space = recordedSpace(history.document());
    for (ZrViewport* each : viewportsOf(history.document())) {
        const int number = recordedNumber(space, each->windowNumber());
        history.writeItem(&number, sizeof number);
        history.writeItem(&each->settings(), sizeof(ViewportSettings));
    }
    // The reader stops at number 0, so the list needs no count in front.
    const int end = 0;
    history.writeItem(&end, sizeof end);
    history.endWrite();
}

// While redo walks, viewports that come back have no window yet, and can't be ordered before the walk's end.
struct LateOrder {
    std::vector<short> numbers; // empty: all is in order
};

std::vector<short> presentOrder(const ZrDocUndoController& history)
{
    // An order that still waits goes before the window list, which lacks the viewports without a
    // window; a record made from the list alone would lose them.
    std::vector<short> numbers = GetDocGlobals()->part<LateOrder>().numbers;
    if (numbers.empty())
        for (const ZrViewport* each : viewportsOf(history.document()))
            numbers.push_back(each->windowNumber());
    return numbers;
}

void writeOrder(ZrDocUndoController& history, short flags)
{
    history.setDbMod(DbMod::Windows);
    if (history.beginRecord(UndoRecord::WindowOrder | flags) < 0)
        return;
    const int space = recordedSpace(history.document());
    const std::vector<short> numbers = presentOrder(history);
    const auto count = static_cast<short>(numbers.size());
    // readOrder takes the items in this sequence. Windows 3 and 2 of space 1 are written as 1, 2,
    // 3, 2: the space, the count, then the numbers.
    history.writeItem(&space, sizeof space);
    history.writeItem(&count, sizeof count);
    history.writeItem(numbers.data(), numbers.size() * sizeof(short));
    history.endWrite();
}

void readView(ZrDocUndoController& history, unsigned short flags)
{
    int number = 0;
    history.readItem(&number, sizeof number);
    pview view;
    if (flags & hasView)
        history.readItem(&view, sizeof view);
    followViewportEntities(); // an earlier step of this walk may have brought it back, or taken another one
    ZrViewport* const viewport = viewportOf(history, number);
    if (!viewport)
        return;
    // Written before SetupView replaces the view, and with a view just if the record read had one,
    // so that both directions hold the same kind.
    writeView(history, flags & hasView ? &viewport->settings().view : nullptr, *viewport);
    if (flags & hasView && !viewport->SetupView(view)) // where the kept picture doesn't reach
        history.noteEffects(UndoMode::Regenerate);
    if (viewport->isFloating())
        keepFloatingViewport(*viewport);
}

void readConfiguration(ZrDocUndoController& history, unsigned short)
{
    // Must come before the loop, which overwrites the settings that it records.
    writeConfiguration(history, 0);
    for (int number = 0;;) {
        history.readItem(&number, sizeof number);
        if (!number)
            break;
        ViewportSettings settings;
        // Read even if the viewport is gone, or the next number would be taken from the middle of
        // these settings.
        history.readItem(&settings, sizeof settings);
        if (ZrViewport* const viewport = viewportOf(history, number)) {
            viewport->settings() = settings;
            viewport->SetupView(settings.view);
        }
    }
    history.noteEffects(UndoMode::Regenerate);
}

void readOrder(ZrDocUndoController& history, unsigned short)
{
    int space = 0;
    short count = 0;
    history.readItem(&space, sizeof space);
    history.readItem(&count, sizeof count);
    std::vector<short> numbers(static_cast<std::size_t>(std::max<short>(count, 0)));
    history.readItem(numbers.data(), numbers.size() * sizeof(short));
    // The record belongs to another space: its order doesn't apply to these windows, and no
    // counterpart is written.
    if (space != recordedSpace(history.document()))
        return;
    writeOrder(history, 0);
    followViewportEntities();
    // Remembered here because ordering may make another viewport the current one.
    const ZrViewport* const left = GetCurVP();
    orderViewports(numbers);
    if (left && left != GetCurVP() && left->isFloating())
        keepFloatingViewport(*left); // measures on the sheet, and lists, read its scale there
    // If the record says 3, 2 and window 3 isn't back yet, the whole list waits, not just the 3. A
    // later record that finds all its viewports clears it.
    const bool isWhole = std::ranges::all_of(
        numbers, [&](short number) { return viewportOf(history, recordedNumber(space, number)) != nullptr; });
    GetDocGlobals()->part<LateOrder>().numbers = isWhole ? std::vector<short>() : std::move(numbers);
}

[[maybe_unused]] const bool isUndone = readsUndoRecords(UndoRecord::View, readView) &&
                                       readsUndoRecords(UndoRecord::WindowConfiguration, readConfiguration) &&
                                       readsUndoRecords(UndoRecord::WindowOrder, readOrder);

} // namespace

int recordedSpace(ZrApDocument* document)
{
    const ZrDbDatabase* const drawing = document->database();
    ZrDocGlobals* const globals = static_cast<ZrApDocImpDocument*>(document)->globals();
    if (!drawing || !globals)
        return 0;
    std::vector<ZrDbObjectId>& blocks = globals->part<RecordedSpaces>().blocks;
    const ZrDbObjectId shown = drawing->currentSpaceId();
    const auto known = std::ranges::find(blocks, shown);
    // Worked out before push_back, which may move the elements and leave the iterator dangling.
    // For a new space it equals the old size: with two known, the third gets 2.
    const auto place = static_cast<int>(known - blocks.begin());
    if (known == blocks.end())
        blocks.push_back(shown);
    return place;
}

void writeView(ZrDocUndoController& history, const pview* view, const ZrViewport& viewport)
{
    // A floating viewport is an object of the sheet as well, so its change counts for the windows,
    // too.
    history.setDbMod(viewport.isFloating() ? DbMod::Views | DbMod::Windows : DbMod::Views);
    if (history.beginRecord(UndoRecord::View | (view ? hasView : 0)) < 0)
        return;
    const int number = recordedNumber(recordedSpace(history.document()), viewport.windowNumber());
    history.writeItem(&number, sizeof number);
    if (view)
        history.writeItem(view, sizeof *view);
    history.endWrite();
    history.notifyUndoRedoStackChanged();
}

void keepViewForUndo(const pview* view)
{
    ZrDocUndoController* const history = curDocUndoController();
    if (history && GetCurVP())
        writeView(*history, view, *GetCurVP());
}

void keepTilesForUndo(short mode)
{
    if (ZrDocUndoController* const history = curDocUndoController())
        writeConfiguration(*history, mode);
}

void forgetLateOrder()
{
    GetDocGlobals()->part<LateOrder>() = {};
}

void orderLateViewports()
{
    // Taken out and emptied in one step, so that the same order isn't applied a second time.
    const LateOrder late = std::exchange(GetDocGlobals()->part<LateOrder>(), {});
    if (late.numbers.empty())
        return;
    followViewportEntities();
    orderViewports(late.numbers);
}

void keepTileOrderForUndo(short flags)
{
    // A new change makes a waiting order stale. It must go first, or presentOrder would record it
    // in place of the real one.
    forgetLateOrder();
    if (ZrDocUndoController* const history = curDocUndoController())
        writeOrder(*history, flags);
}
