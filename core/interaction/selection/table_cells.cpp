/*
 * Keeps one range of cells in one table and serves it to the sub-selection of the documents. A
 * pick comes in through subSelectEntity, which turns two points into cells, widens them to whole
 * merged cells, stores the range and hands over to reSubSelectEntity for the paths and the frame.
 * Arrow keys change the same range in move. Since m_selected is the state that the other methods
 * read, it has to be set before paths or a frame are made from it. Callers outside get a copy from
 * selectedCells, or empty the cells.
 */
#include "selection/table_cells.h"

#include <algorithm>

#include "database/open_objects.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/messages.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/document_selections.h"
#include "selection/current_selection.h"
#include "selection/pick_first.h"
#include "selection/private/filter_notices.h"
#include "selection/sub_selection.h"
#include "transients/transient_calls.h"

namespace
{
namespace Key = zr::Key;

// Two opposite corners in whatever order become a range whose first cell holds the smaller row and
// column: (3, 1) and (1, 2) give (1, 1) to (3, 2). The loops over cells rely on that order.
ZrCellRange round(ZrCell one, ZrCell other)
{
    return {{std::min(one.row, other.row), std::min(one.column, other.column)},
            {std::max(one.row, other.row), std::max(one.column, other.column)}};
}

// With all that merged cells on their border cover.
ZrCellRange wholeRange(const ZrDbTable& table, ZrCellRange range)
{
    // Repeated until a whole pass changes nothing, because a range that has grown may now cut a
    // merged cell that it missed earlier in the pass. It ends, as the range never shrinks and
    // grows no further than the merged cells reach.
    for (bool grows = true; grows;) {
        grows = false;
        for (const ZrCellRange& merged : table.mergedCells())
            if (merged.meets(range) && !(range.contains(merged.first) && range.contains(merged.last))) {
                // Takes the smaller first and the larger last cell of both. A range of just (1, 1)
                // that meets a merged (0, 1) to (1, 2) gets (0, 1) from the first line and (1, 2)
                // from the second.
                const ZrCellRange first = round(range.first, merged.first),
                                  last = round(range.last, merged.last);
                range = {first.first, last.last};
                grows = true;
            }
    }
    return range;
}

class TableCells : public ZrEdSubSelectFilter, ZrApDocManagerReactor
{
public:
    TableCells() { zrDocManagerPtr()->addReactor(this); }
    ~TableCells() override
    {
        // The document manager may be gone already when the static `cells` is destroyed at the end
        // of the program.
        if (ZrApDocManager* const documents = zrDocManagerPtr())
            documents->removeReactor(this);
    }

    const std::optional<SelectedCells>& selected() const { return m_selected; }

private:
    void documentCreated(ZrApDocument* document) override
    {
        static_cast<ZrEdImpInputPointManager&>(*document->inputPointManager()).addSubSelectFilter(this);
    }
    // A selection belongs to the document in which it was made, so it goes, with its frame, before
    // another one becomes active.
    void documentToBeDeactivated(ZrApDocument*) override { select({}); }
    void documentToBeDestroyed(ZrApDocument*) override { select({}); }

    void subSelectClassList(RxClasses& classes) override { classes.append(ZrDbTable::desc()); }

    bool selectEntity(const SubSelectPick& pick, int flags, ZrDbEntity& entity) override
    {
        ZrCell cell;
        const DocumentSelections* const selections = documentSelections();
        // A table that isn't picked yet is refused here, so that a first click can take it as a
        // whole. The place must also lie in a cell.
        return flags & SelectionFilterFlag::PickedFirst && selections &&
               selections->picked.find(entity.objectId()) >= 0 && cellAt(pick.from, entity, cell);
    }

    Answer subSelectEntity(const SubSelectPick& pick, const How& how, ZrDbEntity& entity,
                           Paths& paths) override
    {
        ZrCell from, to;
        if (!cellAt(pick.from, entity, from))
            return Answer::Nothing;
        // A drag that ends outside the table counts as a click on the cell where it began. This
        // has to precede the next step, which may replace `from` by a cell of the earlier range.
        if (!cellAt(pick.to, entity, to))
            to = from;
        // Adding stretches from the first cell of the present range to the new end, and the cell
        // where this pick began is dropped. With (1, 1) to (2, 2) selected, a pick at (4, 0) gives
        // (1, 0) to (4, 1).
        if (how.adds && isSubSelected(entity))
            from = m_selected->range.first;
        select(SelectedCells{entity.objectId(), wholeRange(*ZrDbTable::cast(&entity), round(from, to))});
        reSubSelectEntity(entity, paths);
        return Answer::Added;
    }

    // The frame shows them, also where they are empty.
    bool reSubSelectEntity(ZrDbEntity& entity, Paths& paths) override
    {
        const auto& table = *ZrDbTable::cast(&entity);
        // The table may have lost rows or columns since the range was stored. As the last cell has
        // the largest row and column, testing it is enough.
        if (!isSubSelected(entity) || !table.isCell(m_selected->range.last))
            return false;
        const ZrCellRange& range = m_selected->range;
        for (ZrCell cell = range.first; cell.row <= range.last.row; ++cell.row)
            for (cell.column = range.first.column; cell.column <= range.last.column; ++cell.column)
                paths.append(
                    ZrDbFullSubentPath(entity.objectId(), {ZrDb::kClassSubentType, table.markerOf(cell)}));
        frame(table);
        return true;
    }

    bool isSubSelected(const ZrDbEntity& entity) override
    {
        return m_selected && m_selected->table == entity.objectId();
    }
    // There is one selection at most, so the entity makes no difference.
    bool cancelSubSelect(ZrDbEntity&) override { return cancelAllSubSelect(); }
    bool cancelAllSubSelect() override
    {
        // Has to be read before select clears it, as the result tells whether there was anything
        // to cancel.
        const bool wasAny = m_selected.has_value();
        select({});
        return wasAny;
    }

    bool onKey(unsigned message, unsigned key, unsigned, unsigned) override
    {
        if (!m_selected || message != zr::WindowMessage::KeyDown)
            return false;
        switch (key) {
        case Key::Left: return move(0, -1);
        case Key::Right: return move(0, 1);
        case Key::Up: return move(-1, 0);
        case Key::Down: return move(1, 0);
        default: return false;
        }
    }

    static bool cellAt(const ZrGePoint3d& point, const ZrDbEntity& entity, ZrCell& cell)
    {
        return ZrDbTable::cast(&entity)->cellAt(point, cell);
    }

    void select(const std::optional<SelectedCells>& cells)
    {
        // Erases the old frame but draws none: whoever selects new cells has to go on to
        // reSubSelectEntity, which does.
        m_selected = cells;
        if (m_frame)
            erasePolylineTransient(std::move(m_frame));
    }

    void frame(const ZrDbTable& table)
    {
        constexpr ZrCmEntityColor colour(230, 160, 40);
        if (m_frame)
            erasePolylineTransient(std::move(m_frame));
        const auto corners = table.outlineOf(m_selected->range);
        TransientPoints points(corners.begin(), corners.end());
        // The line is drawn open, so the first corner is repeated to close it.
        points.push_back(points.front());
        addPolylineTransient(std::move(points), colour, 0, m_frame);
    }

    bool move(int rows, int columns)
    {
        const ZrDbObjectPointer<ZrDbTable> table(m_selected->table);
        if (!table)
            return false;
        const ZrCellRange& range = m_selected->range;
        // Steps off the side of the range that the arrow points to, in the first row or column of
        // the other direction. From (1, 0) to (2, 1), Down leads to (3, 0) and Right to (1, 2).
        const ZrCell next{(rows > 0 ? range.last : range.first).row + rows,
                          (columns > 0 ? range.last : range.first).column + columns};
        if (table->isCell(next)) {
            m_selected->range = table->rangeOf(next);
            reSubSelect(documentSelections()->picked, true);
        }
        // Also true at the edge of the table, where the range stays as it was: the key counts as
        // used.
        return true;
    }

    std::optional<SelectedCells> m_selected;
    std::unique_ptr<ZrPolylineTransient> m_frame;
};

std::unique_ptr<TableCells> cells;
} // namespace

std::optional<SelectedCells> selectedCells()
{
    return cells && hasPickedFirst() ? cells->selected() : std::nullopt;
}

bool emptySelectedCells()
{
    const std::optional<SelectedCells> chosen = selectedCells();
    // Without selected cells this opens a null id, which gives no table, so one test covers both
    // cases.
    const ZrDbObjectPointer<ZrDbTable> table(chosen ? chosen->table : ZrDbObjectId(), ZrDb::kForWrite);
    if (!table)
        return false;
    const auto& [first, last] = chosen->range;
    for (ZrCell cell = first; cell.row <= last.row; ++cell.row)
        for (cell.column = first.column; cell.column <= last.column; ++cell.column) {
            // Contents after the first are removed from index 1 on, as the rest move up: of three,
            // index 1 is deleted twice. The one that stays then gets the empty text.
            while (table->numContents(cell) > 1)
                table->deleteContent(cell, 1);
            table->setTextString(cell, L"");
        }
    zredSetKeepPickfirstSelectionSet(true); // else the next click or Delete would take the table
    return true;
}

void startPickingCells()
{
    cells = std::make_unique<TableCells>();
}

void stopPickingCells()
{
    cells.reset();
}
