#include "text/cell_changes.h"

#include "database/open_objects.h"
#include "database/written_numbers.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbTable.h"
#include "display/display_queue.h"
#include "text/symbol_texts.h"
#include "texteditor/texteditor.h"

namespace
{
// The cell beside a merged one is that beside its first, or behind its last.
ZrCell neighbour(const ZrDbTable& table, ZrCell cell, int exit)
{
    const ZrCellRange range = table.rangeOf(cell);
    ZrCell next = range.first;
    switch (exit) {
    case CellExit::Right: next.column = range.last.column + 1; break;
    case CellExit::Left: --next.column; break;
    case CellExit::Down: next.row = range.last.row + 1; break;
    default: --next.row; break;
    }
    return table.isCell(next) ? table.rangeOf(next).first : next;
}

// Tab goes on in the next row.
ZrCell cellBehind(const ZrDbTable& table, ZrCell cell, int exit)
{
    ZrCell next = neighbour(table, cell, exit);
    if (exit == CellExit::Right && next.column == table.numColumns())
        next = {next.row + 1, 0};
    else if (exit == CellExit::Left && next.column < 0)
        next = {next.row - 1, table.numColumns() - 1};
    return table.isCell(next) ? table.rangeOf(next).first : next;
}

// The next cell; none: the user has ended it.
std::optional<ZrCell> changeCell(ZrDbObjectId id, ZrCell cell, int content, IPESettings::Begin begin)
{
    std::unique_ptr<ZrDbMText> text;
    IPESettings settings;
    settings.begin = begin;
    settings.isCell = true;
    if (const ZrDbObjectPointer<ZrDbTable> table(id); table) {
        text = table->paragraphsOf(cell, content);
        for (const int exit : {CellExit::Right, CellExit::Left, CellExit::Down, CellExit::Up})
            settings.neighbours |= table->isCell(neighbour(*table, cell, exit)) << exit;
        const ZrString written = table->editedText(cell, content);
        if (text)
            text->setContents(written);
        if (zr::numberWritten(written)) // they are written anew, words corrected
            settings.begin = IPESettings::SelectsOtherwise;
    }
    if (!text)
        return {};
    const int exit = IPEInvokeEditorOn(text.get(), &settings);
    const ZrDbObjectPointer<ZrDbTable> table(id, ZrDb::kForWrite);
    if (!exit || !table)
        return {};
    table->setEditedText(cell, text->contents(), content);
    const ZrCell next = exit < CellExit::Right ? ZrCell{-1, -1} : cellBehind(*table, cell, exit);
    return table->isCell(next) ? std::optional(next) : std::nullopt;
}

// As the number of a bar in its circle. False: the cell shows a text.
bool changeSymbol(ZrDbObjectId id, ZrCell cell, int content)
{
    std::unique_ptr<ZrDbBlockReference> symbol;
    if (const ZrDbObjectPointer<ZrDbTable> table(id); table)
        symbol = table->symbolIn(cell, content);
    if (symbol)
        changeTextsOf(
            *symbol, {.isAttribute = true}, [](ZrDbObjectId) {},
            [&](ZrDbObjectId definition, const ZrString& text) {
                const ZrDbObjectPointer<ZrDbTable> table(id, ZrDb::kForWrite);
                if (!table)
                    return;
                TableCellBlock block = table->block(cell, content);
                zr::setValue(block.attributes, definition, withoutFields(text));
                table->setBlock(cell, std::move(block), content);
            });
    return symbol != nullptr;
}
} // namespace

void changeCells(ZrDbObjectId id, ZrCell first, int content)
{
    IPESettings::Begin begin{};
    for (std::optional<ZrCell> cell = first; cell;) {
        cell = changeCell(id, *cell, std::exchange(content, 0), begin);
        begin = IPESettings::SelectsOtherwise; // who goes on by keys types new values over the old ones
        synchZorvDisplay(true);                // the user sees what he has written while he goes on
    }
}

void changeCells(ZrDbObjectId id, const ZrGePoint3d& point)
{
    ZrCell cell;
    int content = -1;
    if (const ZrDbObjectPointer<ZrDbTable> table(id); table && table->cellAt(point, cell))
        content = table->contentAt(point, cell);
    if (content >= 0 && !changeSymbol(id, cell, content))
        changeCells(id, cell, content);
}
