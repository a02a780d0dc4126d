// Fields and formulas in the cells of a table.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "database/cells/table_data.h"
#include "database/fields/formula.h"

namespace zr
{

struct WrittenNumber;

// "=A1*2" is short for a formula; null: the text has no field.
std::shared_ptr<const FieldCode> fieldTypedInCell(const ZrString& typed,
                                                  const FieldCode::FindObject& findObject);
ZrString typedInCell(const FieldCode& field);
// The same in a table of the drawing, closed, whose cells a program has written. Its rows make room for them.
int findFieldsInCells(ZrDbObjectId table);                            // answers as zrdbFindFields
void completeCopyOfCells(const ZrDbTable& original, ZrDbTable& copy); // see FieldCode::completeCopy
void findCounterpartsInCells(const ZrDbTable& original, ZrDbTable& copy,
                             const FieldCode::FindCounterpart& find); // see FieldCode::findCounterparts
int countInCells(const ZrDbTable& table, const FieldCode::Count& count);
void tellInCells(ZrDbTable& table, ZrDbObjectId object, ZrDbObjectId before); // see FieldCode::tellOf
void keepValuesInCells(ZrDbTable& table, ZrDbObjectId object);                // see FieldCode::keepValuesOf
void keepNumbersOfCells(ZrDbTable& table, double factor);                     // see FieldCode::keepNumbers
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
    bool changesAny(bool (*isMeant)(const FieldCode&)) const;
    bool apply(ZrDbTable& table); // false: nothing changes
    DoubtsOfSums doubts() const;  // of sums that have an answer

private:
    enum class State : std::uint8_t { // known from Number on
        Unknown,
        Waiting,
        Number,
        Things,
        Empty,
        NoNumber,
        NoAnswer
    };
    struct Change {
        std::size_t cell;
        TableCell contents;
    };

    Answer numberAt(int row, int column, double& number) override;
    ZrString unitAt(int row, int column) const override;
    bool isInFeetAt(int row, int column) const override
    {
        return m_inFeet.contains(m_data.indexOf({row, column}));
    }
    Fineness fineness() const override { return m_fineness; }
    bool haveDecimals() const override { return m_hasDecimals; }
    void doubt(int row, int column, Doubt what) override
    {
        m_newDoubts.emplace_back(m_data.indexOf({row, column}), what);
    }
    void evaluateWith(std::size_t first);
    void evaluateFurther(std::size_t cell);
    bool evaluate(std::size_t cell);
    void finish(std::size_t cell, FieldCode field);
    int styleOfColumn(int column);
    void readNumber(std::size_t cell, const ZrString& contents);
    void keepForm(std::size_t cell, const WrittenNumber& written);
    void keepInFeet(std::size_t cell);

    const ZrDbTable& m_table;
    const TableData& m_data;
    std::vector<State> m_states;
    std::vector<double> m_numbers;  // of cells that have one
    std::set<std::size_t> m_inFeet; // cells that hold lengths such as 1'-6"
    std::set<std::size_t> m_withDecimals;
    std::map<std::size_t, Fineness> m_finenesses;
    std::map<std::size_t, ZrString> m_units;                // of those that say one, as "5 m"
    std::map<int, int> m_styles;                            // of columns: NumberStyle
    std::vector<std::pair<std::size_t, Doubt>> m_newDoubts; // of the formula at hand
    std::map<std::size_t, Doubt> m_doubts;
    std::vector<std::size_t> m_missing;             // that the formula at hand needs first
    bool m_isCircle = false, m_hasDecimals = false; // the formula at hand
    Fineness m_fineness;                            // what it has read
    int m_readsLeft = 20'000'000; // thousands of formulas over thousands of cells would take hours
    std::vector<Change> m_changes;
};

} // namespace zr
