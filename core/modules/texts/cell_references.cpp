#include "modules/texts/cell_references.h"

#include "database/fields/formula.h"
#include "database/open_objects.h"

namespace
{
// Answers with any number, and remembers who was asked.
class AskedCells : public zr::CellNumbers
{
public:
    AskedCells(const ZrDbTable& table, ZrArray<ZrCell>& cells) : m_table(table), m_cells(cells) {}

    Answer numberAt(int row, int column, double& number) override
    {
        const ZrCell cell{row, column};
        if (!m_table.isCell(cell))
            return Answer::Outside;
        hasAny = true;
        if (!m_cells.contains(cell))
            m_cells.append(cell);
        number = ++m_count; // differences of two aren't 0
        return Answer::Number;
    }
    bool hasAny = false;

private:
    const ZrDbTable& m_table;
    ZrArray<ZrCell>& m_cells;
    int m_count = 0;
};
} // namespace

bool getCellReferences(const wchar_t* formula, ZrDbObjectId id, ZrArray<ZrCell>& cells)
{
    const ZrDbObjectPointer<ZrDbTable> table(id);
    if (!table)
        return false;
    AskedCells asked(*table, cells);
    double ignored = 0;
    zr::calculate(ZrString(formula).trimLeft(L"= "), &asked, ignored);
    return asked.hasAny;
}
