/*
 * Finds, evaluates and edits fields in the cells of a table. Typed text becomes a FieldCode that
 * cells share and don't change in place: whoever changes one copies it and puts the copy back.
 * CellFields reads a table as it is, collects the cells that come out differently, and writes them
 * when apply is called. While it works, evaluation calls back into numberAt for the cells that a
 * formula names, and what numberAt notes down decides which cell is worked out next.
 */
#include "database/cells/cell_fields.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "database/cells/table_picture.h"
#include "database/open_objects.h"
#include "database/text/paragraph_codes.h"
#include "database/written_numbers.h"
#include "database/ZrDbField.h"

namespace zr
{

// "=A1*2" loses its sign and is put between formulaBegin and fieldEnd, then read like any other
// field code. A lone "=" stays text.
std::shared_ptr<const FieldCode> fieldTypedInCell(const ZrString& typed,
                                                  const FieldCode::FindObject& findObject)
{
    const bool isFormula = typed.starts_with(L"=") && typed.size() > 1;
    const ZrString text = isFormula ? fieldBegin + (formulaBegin + typed.substr(1)) + fieldEnd : typed;
    FieldCode field = FieldCode::read(text, findObject);
    return field.inside.empty() ? nullptr : std::make_shared<const FieldCode>(std::move(field));
}

// The short form is given only for a formula without a format. With one, the whole code is given,
// as "=A1*2" alone would lose it.
ZrString typedInCell(const FieldCode& field)
{
    const CellFormula formula(&field);
    return formula.typed.empty() || !formula.format.empty() ? field.typed() : formula.typed;
}

static ZrString textIn(const ZrString& contents)
{
    // Only a backslash or a brace makes it worth reading the paragraph codes; other text is just
    // trimmed.
    const bool hasCodes = contents.find(L'\\') != ZrString::npos || contents.find(L'{') != ZrString::npos;
    return (hasCodes ? plainText(readParagraphs(contents, {}, nullptr)) : ZrString(contents)).trim();
}

// What a formula may read once somebody has corrected the table.
class CorrectedCells : public CellNumbers
{
public:
    CorrectedCells(const ZrDbTable& table, bool canBeWords) : m_table(table), m_canBeWords(canBeWords) {}

private:
    // Answers with made-up numbers, as the trial is about whether the text can be calculated and
    // not about the result. The first cell gives 999999, the next read 999998, and so on down.
    Answer numberAt(int row, int column, double& number) override
    {
        if (!m_table.isCell({row, column}) || --m_readsLeft < 0)
            return Answer::Outside;
        number = m_readsLeft; // they differ: nothing is divided by 0
        const ZrString text = textIn(m_table.textString({row, column}));
        // Empty cells count as numbers here. A text that begins like a name counts as one only if
        // words are allowed.
        return m_canBeWords || text.empty() || !beginsName(text[0]) ? Answer::Number : Answer::NoNumber;
    }

    const ZrDbTable& m_table;
    const bool m_canBeWords;
    int m_readsLeft = 1'000'000;
};

// "= 5 m" is none, and "=A1" and "=A1+K2" may name a pump or a motor.
static bool isFormula(const ZrString& text, const ZrDbTable& table)
{
    // A formula needs at least one of these signs, so "=A1" ends here without a trial.
    if (text.find_first_of(L"(+-*/^") == ZrString::npos)
        return false;
    // A bracket, a star or a power sign is taken as proof enough that something is to be
    // calculated, so cells with words don't speak against it. With just plus, minus or a slash
    // they do.
    CorrectedCells cells(table, text.find_first_of(L"(*^") != ZrString::npos);
    double number = 0;
    return calculate(text.substr(1), &cells, number);
}

// Texts there can't follow anything.
static int showFieldsInSymbols(const ZrDbTable& table, TableCell& cell)
{
    int count = 0;
    for (int i = 0; i < cell.count(); ++i) {
        CellContent content = cell.content(i);
        if (!content.block ||
            std::ranges::none_of(content.block->attributes, zrdbHasFields, &BlockValue::text))
            continue;
        // The block is shared and constant, so its values are changed in a copy that then takes
        // its place.
        TableCellBlock block = *content.block;
        for (BlockValue& value : block.attributes) {
            ZrDbField field;
            field.setFieldCode(value.text, table.database());
            field.evaluate(&table);
            // From here on the value is plain text: what the fields showed, without their codes.
            value.text = field.getFieldCode(ZrDbField::kEvaluatedText);
            count += field.childCount();
        }
        content.block = std::make_shared<const TableCellBlock>(std::move(block));
        cell.setContent(i, std::move(content));
    }
    return count;
}

// Works in two steps: the table is first opened for reading to collect what has fields, and that
// pointer is gone before the table is opened for writing. Finds are remembered by the number of
// the cell and of its content, which must stay the same in between. The answer counts the fields
// in block attributes that have become plain text.
int findFieldsInCells(ZrDbObjectId id)
{
    struct Found {
        std::size_t cell;
        int content;
        ZrString text;
        std::shared_ptr<const FieldCode> field;
    };
    std::vector<Found> all;
    if (const ZrDbObjectPointer<ZrDbTable> table(id); table) {
        const std::vector<TableCell>& cells = dataOf(table.object()).cells;
        const FieldCode::FindObject findObject = FieldCode::objectsOf(table->database());
        // Contents that have a field already, or a block, are passed over.
        for (std::size_t cell = 0; cell < cells.size(); ++cell)
            for (int i = 0; i < cells[cell].count(); ++i)
                if (const CellContent& content = cells[cell].content(i); !content.field && !content.block)
                    if (auto field = fieldTypedInCell(fieldsAsTyped(content.text), findObject))
                        all.push_back({cell, i, content.text, std::move(field)});
    }
    const ZrDbObjectPointer<ZrDbTable> table(id, ZrDb::kForWrite);
    if (!table || table->assertWriteEnabled() != Zorv::eOk)
        return 0;
    TableData& data = dataOf(table.object());
    int plain = 0;
    for (TableCell& cell : data.cells)
        plain += showFieldsInSymbols(*table, cell);
    // The text is left empty, as the evaluation below fills it in.
    for (const Found& found : all)
        data.cells[found.cell].setContent(found.content, {{}, found.field, nullptr});
    // Must be set before the evaluation, which passes over all cells of a table without this mark.
    // It isn't cleared here, since older fields may be there.
    data.mayHaveFields |= !all.empty();
    table->evaluateFields(); // also older ones, as a number may have changed
    // Text with "=" that has no answer and fails the trial gets its typed letters back. "=5 m",
    // for example, has no sign of arithmetic and so becomes plain again.
    for (const Found& found : all)
        if (found.text.starts_with(L"=") && data.cells[found.cell].content(found.content).text == noAnswer &&
            !isFormula(found.text, *table))
            data.cells[found.cell].setContent(found.content, {found.text, nullptr, nullptr});
    fitRows(*table);                             // programs can't know how high texts are
    followObjects(id, table->objectsOfFields()); // also those that came with the list of another table
    return plain;
}

// The cell comes first, then which of its contents it is.
template <class Change> static void changeFields(TableData& data, const Change& change)
{
    // Field codes are shared and constant, so each is copied, changed and put back. The loop ends
    // at once for tables that aren't marked as having fields.
    for (std::size_t cell = 0; data.mayHaveFields && cell < data.cells.size(); ++cell)
        for (int i = 0; i < data.cells[cell].count(); ++i) {
            CellContent content = data.cells[cell].content(i);
            if (!content.field)
                continue;
            FieldCode field = *content.field;
            change(cell, i, field);
            content.field = std::make_shared<const FieldCode>(std::move(field));
            data.cells[cell].setContent(i, content);
        }
}

int countInCells(const ZrDbTable& table, const FieldCode::Count& count)
{
    const TableData& data = dataOf(&table);
    int all = 0;
    for (std::size_t cell = 0; data.mayHaveFields && cell < data.cells.size(); ++cell)
        for (int i = 0; i < data.cells[cell].count(); ++i)
            if (const auto& field = data.cells[cell].content(i).field)
                all += count(*field);
    return all;
}

// Goes through plain cells too, so the mark for fields doesn't matter here.
void changeWordsInCells(TableData& data, const std::function<ZrString(const ZrString& words)>& changed)
{
    for (TableCell& cell : data.cells)
        for (int i = 0; i < cell.count(); ++i) {
            const ZrString now = changed(cell.content(i).text);
            // Contents whose text comes back the same keep the field object that they share.
            if (now == cell.content(i).text)
                continue;
            CellContent content = cell.content(i);
            content.text = now;
            if (content.field) {
                FieldCode field = *content.field;
                // The field has to learn the new codes as well, or its own idea of what it shows
                // would differ from the text of the cell.
                field.takeLooks(now);
                content.field = std::make_shared<const FieldCode>(std::move(field));
            }
            cell.setContent(i, std::move(content));
        }
}

void tellInCells(ZrDbTable& table, ZrDbObjectId object, ZrDbObjectId before)
{
    if (table.assertWriteEnabled() == Zorv::eOk)
        changeFields(dataOf(&table),
                     [=](std::size_t, int, FieldCode& field) { field.tellOf(object, before); });
}

// Goes by position: wherever the copy has a field, the original must have one in the same cell and
// content, as it is used without a test.
void keepNumbersInCells(ZrDbTable& copy, const ZrDbTable& original)
{
    const TableData& from = dataOf(&original);
    changeFields(dataOf(&copy), [&](std::size_t cell, int content, FieldCode& field) {
        keepNumbers(field, *from.cells[cell].content(content).field);
    });
}

// Splits the code of a formula into what was typed and its format. Both stay empty if the field is
// null or is more than one formula.
CellFormula::CellFormula(const FieldCode* field)
{
    const FieldCode* const formula = field ? field->onlyFormula() : nullptr;
    if (!formula)
        return;
    const ZrString whole = formula->typed();
    const ZrString& end = formula->inside.empty() ? formula->code : formula->inside.back().after;
    // Searched after the last inner field. Without a format, find gives npos, min turns that into
    // the end of the text, and the format is empty.
    format = end.substr(std::min(end.find(L"\\f \""), end.size())); // fields before it have their own ones
    const std::size_t at = whole.size() - format.size();
    const std::size_t begin = ZrString(formulaBegin).size();
    // Cuts formulaBegin off the front and the format off the end. A2*3 \f "%lu2" behind
    // formulaBegin gives "=A2*3", since trim takes the blank before the format.
    typed = L"=" + whole.substr(begin, at - begin).trim();
}

// Puts the hidden format back round an edited formula. Text that no longer begins with "=" is
// returned as it is, and so loses the format.
ZrString CellFormula::withFormat(const ZrString& edited) const
{
    return format.empty() || !edited.starts_with(L"=")
               ? edited
               : fieldBegin + (formulaBegin + edited.substr(1)) + L" " + format + fieldEnd;
}

// All the work is done here, and apply merely stores the result. First contents come before
// further ones, because formulas read numbers from first contents only.
CellFields::CellFields(const ZrDbTable& table) : m_table(table), m_data(dataOf(&table))
{
    for (std::size_t i = 0; m_data.mayHaveFields && i < m_data.cells.size(); ++i)
        if (m_data.cells[i].field) {
            if (m_states.empty()) { // most tables have none
                // New states are Unknown, the value 0 of the enumeration.
                m_states.resize(m_data.cells.size());
                m_numbers.resize(m_data.cells.size(), NAN);
            }
            evaluateWith(i);
        }
    for (std::size_t i = 0; m_data.mayHaveFields && i < m_data.cells.size(); ++i)
        if (m_data.cells[i].further)
            evaluateFurther(i);
}

// Programs give the text as well, of which the field itself has to know what it shows: copies live on that.
static bool isKnown(const ZrString& shown, const FieldCode& field, const CellContent& old)
{
    return shown == old.text &&
           std::ranges::equal(field.inside, old.field->inside, {}, &FieldCode::value, &FieldCode::value);
}

// Nobody counts with them, so all that they need is known.
void CellFields::evaluateFurther(std::size_t cell)
{
    const TableCell& old = m_data.cells[cell];
    for (int i = 1; i < old.count(); ++i) {
        if (!old.content(i).field)
            continue;
        // Does nothing if the first loop has made room already. It is needed when no first content
        // has a field, as numberAt uses both lists without asking.
        m_states.resize(m_data.cells.size());
        m_numbers.resize(m_data.cells.size(), NAN);
        FieldCode field = *old.content(i).field;
        // Each first content with a field is settled by now, so nothing can be missing or run in a
        // circle here.
        evaluateInside(field, &m_table, this);
        const ZrString text = field.filled(FieldCode::Values::WithoutCodes);
        if (isKnown(text, field, old.content(i)))
            continue;
        // A cell may have only one change, since apply replaces the whole cell and a second one
        // would undo the first. If there is one already, from its first content, it moves to the
        // end and is carried on.
        if (m_changes.empty() || m_changes.back().cell != cell) {
            const auto known = std::ranges::find(m_changes, cell, &Change::cell);
            Change change{cell, known == m_changes.end() ? old : known->contents};
            if (known != m_changes.end())
                m_changes.erase(known);
            m_changes.push_back(std::move(change));
        }
        m_changes.back().contents.setContent(
            i, {text, std::make_shared<const FieldCode>(std::move(field)), nullptr});
    }
}

// With all that it needs, which may be a chain through the whole table.
void CellFields::evaluateWith(std::size_t first)
{
    // A stack takes the place of recursion, so long chains are no danger to that of the program.
    // If A1 needs B1 and B1 needs C1, they are stacked in that order and finished from C1 back. A
    // cell may be on it twice; the second time its state is known and it is just taken off.
    std::vector<std::size_t> wanted{first};
    while (!wanted.empty()) {
        const std::size_t cell = wanted.back();
        if (m_states[cell] > State::Waiting || evaluate(cell))
            wanted.pop_back();
        else
            wanted.insert(wanted.end(), m_missing.begin(), m_missing.end());
    }
}

// False: others come first.
bool CellFields::evaluate(std::size_t cell)
{
    // Set before anything is read, so a formula that names its own cell meets Waiting too.
    m_states[cell] = State::Waiting;
    m_missing.clear();
    m_isCircle = false;
    FieldCode field = *m_data.cells[cell].field;
    evaluateInside(field, &m_table, this);
    // Comes before the test for missing cells: a circle can't be solved by working out others
    // first. With A1 and B1 reading each other, B1 gets no answer, and A1 then finds that in B1.
    if (m_isCircle)
        for (FieldCode& each : field.inside) {
            each.value = noAnswer;
            each.number = NAN;
        }
    else if (!m_missing.empty())
        return false;
    finish(cell, std::move(field));
    return true;
}

// Settles the state for those that read the cell, then notes a change if the cell would look
// different.
void CellFields::finish(std::size_t cell, FieldCode field)
{
    const ZrString text = field.filled(FieldCode::Values::WithoutCodes);
    // With nothing around the single field, its own number counts. A third that is shown as 0.33
    // is still a third for other formulas; with words around it, the text is read instead.
    const bool isOnly = field.code.empty() && field.inside.size() == 1 && field.inside[0].after.empty();
    if (isOnly && !std::isnan(field.inside[0].number)) { // as precise as it is
        m_states[cell] = State::Number;
        m_numbers[cell] = field.inside[0].number;
    } else if (std::ranges::any_of(field.inside, [](const auto& each) { return each.value == noAnswer; })) {
        m_states[cell] = State::NoAnswer;
    } else {
        readNumber(cell, text);
    }
    const TableCell& old = m_data.cells[cell];
    // The state is set by now, so other cells can count with this one even though it doesn't
    // change.
    if (isKnown(text, field, old))
        return;
    TableCell contents = old;
    contents.text = text;
    contents.field = std::make_shared<const FieldCode>(std::move(field));
    m_changes.push_back({cell, std::move(contents)});
}

// The number is NAN wherever there is none, and the state tells why. A text that numberWritten
// reads as NaN counts as having no answer.
void CellFields::readNumber(std::size_t cell, const ZrString& contents)
{
    const ZrString text = textIn(contents);
    const std::optional<double> number = numberWritten(text);
    m_numbers[cell] = number.value_or(NAN);
    m_states[cell] = text.empty()          ? State::Empty
                     : !number             ? State::NoNumber
                     : std::isnan(*number) ? State::NoAnswer
                                           : State::Number;
}

// Called back during evaluation. Beside the answer it notes circles and missing cells, which
// evaluate looks at afterwards.
CellNumbers::Answer CellFields::numberAt(int row, int column, double& number)
{
    if (!m_data.isCell({row, column}) || --m_readsLeft < 0)
        return Answer::Outside;
    const std::size_t cell = m_data.indexOf({row, column});
    if (m_data.rangeOf({row, column}).first != ZrCell{row, column})
        return Answer::Empty; // it lies under merged ones, unseen
    // Plain cells are read when first asked for, and their state is kept for later formulas.
    if (m_states[cell] == State::Unknown && !m_data.cells[cell].field)
        readNumber(cell, m_data.cells[cell].text);
    number = m_numbers[cell];
    switch (m_states[cell]) {
    case State::Number: return Answer::Number;
    case State::Empty: return Answer::Empty;
    case State::NoNumber: return Answer::NoNumber;
    case State::NoAnswer: return Answer::NoAnswer;
    // A waiting cell lies further down on the stack, so the one at hand is needed for it: that
    // closes the circle.
    case State::Waiting: m_isCircle = true; return Answer::Empty;
    // It has a field that isn't worked out yet. Empty is just a placeholder, as evaluate drops
    // this attempt and repeats it later.
    default: m_missing.push_back(cell); return Answer::Empty;
    }
}

bool CellFields::apply(ZrDbTable& table)
{
    // Needs the table that the constructor has seen, since changes go by cell number. Their
    // contents are moved out, so this works once.
    if (m_changes.empty() || table.assertWriteEnabled() != Zorv::eOk)
        return false;
    for (Change& change : m_changes)
        dataOf(&table).cells[change.cell] = std::move(change.contents);
    return true;
}

} // namespace zr
