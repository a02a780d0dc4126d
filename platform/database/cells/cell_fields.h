// Fields and formulas in the cells of a table.
#pragma once

#include <vector>

#include "database/cells/table_data.h"
#include "database/fields/formula.h"

namespace zr
{

// "=A1*2" is short for a formula; null: the text has no field.
std::shared_ptr<const FieldCode> fieldTypedInCell(const ZrString& typed,
                                                  const FieldCode::FindObject& findObject);
ZrString typedInCell(const FieldCode& field);
// The same in a table of the drawing, closed, whose cells a program has written. Its rows make room for them.
int findFieldsInCells(ZrDbObjectId table); // answers as zrdbFindFields
int countInCells(const ZrDbTable& table, const FieldCode::Count& count);
void tellInCells(ZrDbTable& table, ZrDbObjectId object, ZrDbObjectId before); // see FieldCode::tellOf
void keepNumbersInCells(ZrDbTable& copy, const ZrDbTable& original);          // see keepNumbers
// Changes codes that stand between the letters. Fields stay what they are.
void changeWordsInCells(TableData& data, const std::function<ZrString(const ZrString& words)>& changed);

// A cell that is nothing but a formula. Whoever edits it sees no format, and it stays.
struct CellFormula {
    ZrString typed;  // =A1*2; empty: it is none
    ZrString format; // \f "%lu2%pr2"

    explicit CellFormula(const FieldCode* field); // null: the cell is plain
    ZrString withFormat(const ZrString& edited) const;
};

// Works out all fields of a table as it is now. Formulas may follow one another as long as they don't come
// back to where they began.
class CellFields : private CellNumbers
{
public:
    explicit CellFields(const ZrDbTable& table);

    bool hasChanges() const { return !m_changes.empty(); }
    bool apply(ZrDbTable& table); // false: nothing changes

private:
    enum class State : std::uint8_t { // known from Number on
        Unknown,
        Waiting,
        Number,
        Empty,
        NoNumber,
        NoAnswer
    };
    struct Change {
        std::size_t cell;
        TableCell contents;
    };

    Answer numberAt(int row, int column, double& number) override;
    void evaluateWith(std::size_t first);
    void evaluateFurther(std::size_t cell);
    bool evaluate(std::size_t cell);
    void finish(std::size_t cell, FieldCode field);
    void readNumber(std::size_t cell, const ZrString& contents);

    const ZrDbTable& m_table;
    const TableData& m_data;
    std::vector<State> m_states;
    std::vector<double> m_numbers;      // of cells that have one
    std::vector<std::size_t> m_missing; // that the formula at hand needs first
    bool m_isCircle = false;
    int m_readsLeft = 20'000'000; // thousands of formulas over thousands of cells would take hours
    std::vector<Change> m_changes;
};

} // namespace zr
