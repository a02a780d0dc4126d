/*
 * Turns files and texts dropped on a drawing into work on it. The ending of a file's name picks a
 * row in a table, and the row's kind decides whether the file is handed to the document manager to
 * open, put into the drawing at the drop point, or typed into the active throat as a command line.
 * Whatever changes the drawing directly goes through one lock, which also names the undo step.
 * Apart from opening, a drop takes effect only while the throat is quiescent.
 */
#include "clipboard/dropped_files.h"

#include <algorithm>
#include <functional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/text_file.h"
#include "clipboard/message_names.h"
#include "database/classic_print.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hatch/dropped_patterns.h"
#include "pal/FileSystem.h"
#include "references/reference_drop.h"
#include "text/pasted_texts.h"
#include "throat/CCmdThroat.h"
#include "ui/QnHostMessageBox.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"

namespace
{
enum class Kind { Opens, Draws, Types, Loads, Writes, Fills };

// The macro turns each entry of the .inc into a row, so it must be defined before the include.
// Endings are stored without their dot, because rowOf() compares what follows it. A command may
// hold %s where the name belongs; without it the name is added at the end, in quotes.
constexpr struct Row {
    const wchar_t* ending;
    Kind kind;
    const wchar_t* command;
} rows[] = {
#define ZR_DROP(ending, kind, command) {ending, Kind::kind, command},
#include "clipboard/dropped_files.inc"
#undef ZR_DROP
};

const Row* rowOf(const ZrString& file)
{
    // Whichever of the two signs comes last is found, so a dot in a folder's name is no ending:
    // "v1.2/readme" stops at the slash and has no row, while "v1.2/plan.dwg" gives "dwg".
    const std::size_t point = file.find_last_of(L"./");
    if (point == ZrString::npos || file[point] != L'.')
        return nullptr;
    const ZrString ending = file.substr(point + 1);
    const auto* const row =
        std::ranges::find_if(rows, [&](const Row& each) { return ending.equalsNoCase(each.ending); });
    return row == std::end(rows) ? nullptr : row;
}

// Between quotes, on one line: what a name can't leave.
bool canBeTyped(const ZrString& file)
{
    // typedFor() puts the name into a line that is read as if typed: a line break would end the
    // command early, and a quote would end the name and leave its rest as further input.
    return std::ranges::none_of(file,
                                [](wchar_t each) { return each < L' ' || each == L'"' || each == 0x7F; });
}

void refuse(FailureText why, const ZrString& file)
{
    noteMistake();
    QnHostMessageBox::simple()->show(wordsOf(why, file), MessageBoxStyle::Warning);
}

bool opensDrawing(const Row& row, DropMeans means)
{
    return row.kind == Kind::Opens || (row.kind == Kind::Draws && means == DropMeans::Open);
}

// As one step that can be taken back.
void changeDrawing(const std::function<void()>& change)
{
    ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
    ZrApDocument* const document = documents.curDocument();
    const ZrString step = rcCoreMsg(Message::UndoNameOfDrop);
    // Without the lock the change is never run, and there is nothing to unlock.
    if (documents.lockDocument(document, ZrAp::kWrite, L"DRAGFILE", step, false) != Zorv::eOk)
        return;
    change();
    documents.unlockDocument(document);
}

void fillArea(const ZrString& file, const ZrPoint<int>& place)
{
    ZrGePoint3d local;
    if (CCvPixel::pixelToLocal(place, local))
        changeDrawing([&] { renderHatch(file, local); });
}

// Beside its viewports, where the sheet itself is worked on.
bool showOnSheet(const ZrString& file, const ZrPoint<int>& place)
{
    ZrGePoint3d corner;
    if (!workingInPaperSpace() || !CCvPixel::pixelToWorld(place, corner, 0))
        return false;
    changeDrawing([&] {
        if (const Zorv::ErrorStatus status = showDrawingOnSheet(file, {corner.x, corner.y});
            status != Zorv::eOk)
            say(Message::DrawingNotShown, file, zorvErrorStatusText(status));
    });
    // True even if the drawing could not be shown: the user has been told by then, and false would
    // make drop() type an XREF command for the same file.
    return true;
}

// Its whole line.
ZrString typedFor(const Row& row, ZrString file, DropMeans means)
{
    const bool refers = row.kind == Kind::Draws && means == DropMeans::Refer;
    // Only a drawing dropped as a reference leaves its row's command aside. XREFTYPE 0 attaches
    // it, another value overlays it.
    const ZrString command = !refers                     ? row.command
                             : getSysVarInt(L"XREFTYPE") ? L"_-XREF _Overlay "
                                                         : L"_-XREF _Attach ";
    const std::size_t place = command.find(L"%s");
    if (row.kind == Kind::Loads) {
        // A backslash has to be doubled inside a Lisp string: C:\a.lsp becomes C:\\a.lsp. The
        // position moves on by two, past the pair, or the added one would be found again and the
        // loop would not end.
        for (std::size_t at = 0; (at = file.find(L'\\', at)) != ZrString::npos; at += 2)
            file = file.substr(0, at) + L'\\' + file.substr(at);
        return L"(load \"" + file + L"\")\n"; // which asks whether it may run
    }
    return place == ZrString::npos ? command + L"\"" + file + L"\"\n"
                                   : command.substr(0, place) + file + command.substr(place + 2) + L"\n";
}

void drop(const ZrString& file, const Row& row, const ZrPoint<int>& place, DropMeans means)
{
    ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
    // Decided before the throat is looked at, since opening is only queued here and a running
    // command need not hold it up.
    if (opensDrawing(row, means))
        return documents.addDropOpenFile(file, false, false); // at the next rest; it asks about vetoes then
    CCmdThroat* const throat = GetActiveCmdThroat();
    // A missing or busy throat counts as a veto, and then the drop is not announced at all. Past
    // the return below, the throat is never null.
    bool isVetoed = !throat || !throat->IsQuiescent();
    if (!isVetoed)
        documents.sendBeginFileDrop(file, isVetoed);
    if (isVetoed)
        return;
    if (row.kind == Kind::Writes) {
        if (ZrString text; readShownText(file, text))
            dropText(text, place);
        return;
    }
    if (row.kind == Kind::Fills)
        return fillArea(file, place);
    if (row.kind == Kind::Draws && means == DropMeans::Refer && showOnSheet(file, place))
        return;
    // A reference that found no place on the sheet also ends up here, as a command.
    throat->stuff_keyboard(typedFor(row, file, means), false, true);
    throat->RunWhenIdle();
}
} // namespace

bool isDrawingToDrop(const ZrString& file)
{
    const Row* const row = rowOf(file);
    return row && row->kind == Kind::Draws;
}

void dropFiles(const std::vector<ZrString>& files, const ZrPoint<int>& place, DropMeans means)
{
    // Each file is judged by itself: one that is refused does not keep the next from being
    // dropped.
    for (const ZrString& file : files) {
        const Row* const row = rowOf(file);
        if (!row || !canBeTyped(file))
            refuse(row ? Message::DroppedNameUnusable : Message::DroppedKindUnknown, file);
        else if (!Quenlark::Zorvexa::PAL::FileSystem::exists(file)) // its command would ask for another one
            refuse(Message::DroppedFileMissing, file);
        else
            drop(file, *row, place, means);
    }
}

void dropText(const ZrString& text, const ZrPoint<int>& place)
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    ZrGePoint3d world;
    // Checked here as well as in drop(), because other callers come here directly with a text.
    if (!text.empty() && throat && throat->IsQuiescent() && CCvPixel::pixelToWorld(place, world, 0))
        changeDrawing([&] { PasteText(text, world, true); });
}
