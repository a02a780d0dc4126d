#include "database/cells/cell_fields.h"

#include <algorithm>
#include <cmath>
#include <cwctype>
#include <optional>

#include "database/cells/table_picture.h"
#include "database/open_objects.h"
#include "database/text/paragraph_codes.h"
#include "database/unit_texts.h"
#include "database/written_numbers.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"

namespace zr
{

std::shared_ptr<const FieldCode> fieldTypedInCell(const ZrString& typed,
                                                  const FieldCode::FindObject& findObject)
{
    const bool isFormula = typed.starts_with(L"=") && typed.size() > 1;
    const ZrString text = isFormula ? fieldBegin + (formulaBegin + typed.substr(1)) + fieldEnd : typed;
    FieldCode field = FieldCode::read(text, findObject);
    return field.inside.empty() ? nullptr : std::make_shared<const FieldCode>(std::move(field));
}

ZrString typedInCell(const FieldCode& field)
{
    const CellFormula formula(&field);
    return formula.typed.empty() || !formula.format.empty() ? field.typed() : formula.typed;
}

static ZrString textIn(const ZrString& contents)
{
    const bool hasCodes = contents.find(L'\\') != ZrString::npos || contents.find(L'{') != ZrString::npos;
    return (hasCodes ? plainText(readParagraphs(contents, {}, nullptr)) : ZrString(contents)).trim();
}

// What a formula may read once somebody has corrected the table.
class CorrectedCells : public CellNumbers
{
public:
    CorrectedCells(const ZrDbTable& table, bool canBeWords) : m_table(table), m_canBeWords(canBeWords) {}

private:
    Answer numberAt(int row, int column, double& number) override
    {
        if (!m_table.isCell({row, column}) || --m_readsLeft < 0)
            return Answer::Outside;
        number = m_readsLeft; // they differ: nothing is divided by 0
        const ZrString text = textIn(m_table.textString({row, column}));
        return m_canBeWords || text.empty() || !beginsName(text[0]) ? Answer::Number : Answer::NoNumber;
    }

    const ZrDbTable& m_table;
    const bool m_canBeWords;
    int m_readsLeft = 1'000'000;
};

// "= 5 m" is none, and "=A1" and "=A1+K2" may name a pump or a motor.
static bool isFormula(const ZrString& text, const ZrDbTable& table)
{
    if (text.find_first_of(L"(+-*/^") == ZrString::npos)
        return false;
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
        TableCellBlock block = *content.block;
        for (BlockValue& value : block.attributes) {
            ZrDbField field;
            field.setFieldCode(value.text, table.database());
            field.evaluate(&table);
            value.text = field.getFieldCode(ZrDbField::kEvaluatedText);
            count += field.childCount();
        }
        content.block = std::make_shared<const TableCellBlock>(std::move(block));
        cell.setContent(i, std::move(content));
    }
    return count;
}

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
    for (const Found& found : all)
        data.cells[found.cell].setContent(found.content, {{}, found.field, nullptr});
    data.mayHaveFields |= !all.empty();
    table->evaluateFields(); // also older ones, as a number may have changed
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

void completeCopyOfCells(const ZrDbTable& original, ZrDbTable& copy)
{
    const TableData& theirs = dataOf(&original);
    changeFields(dataOf(&copy), [&](std::size_t cell, int i, FieldCode& field) {
        field.completeCopy(*theirs.cells[cell].content(i).field, *original.database(), *copy.database());
    });
}

void findCounterpartsInCells(const ZrDbTable& original, ZrDbTable& copy,
                             const FieldCode::FindCounterpart& find)
{
    const TableData& theirs = dataOf(&original);
    changeFields(dataOf(&copy), [&](std::size_t cell, int i, FieldCode& field) {
        field.findCounterparts(*theirs.cells[cell].content(i).field, find);
    });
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

void keepNumbersOfCells(ZrDbTable& table, double factor)
{
    if (table.assertWriteEnabled() == Zorv::eOk)
        changeFields(dataOf(&table), [=](std::size_t, int, FieldCode& field) { field.keepNumbers(factor); });
}

void changeWordsInCells(TableData& data, const std::function<ZrString(const ZrString& words)>& changed)
{
    for (TableCell& cell : data.cells)
        for (int i = 0; i < cell.count(); ++i) {
            const ZrString now = changed(cell.content(i).text);
            if (now == cell.content(i).text)
                continue;
            CellContent content = cell.content(i);
            content.text = now;
            if (content.field) {
                FieldCode field = *content.field;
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

void keepValuesInCells(ZrDbTable& table, ZrDbObjectId object)
{
    if (table.assertWriteEnabled() == Zorv::eOk)
        changeFields(dataOf(&table), [=](std::size_t, int, FieldCode& field) { field.keepValuesOf(object); });
}

CellFormula::CellFormula(const FieldCode* field)
{
    const FieldCode* const formula = field ? field->onlyFormula() : nullptr;
    if (!formula)
        return;
    const ZrString whole = formula->typed();
    const ZrString& end = formula->inside.empty() ? formula->code : formula->inside.back().after;
    format = end.substr(std::min(end.find(L"\\f \""), end.size())); // fields before it have their own ones
    const std::size_t at = whole.size() - format.size();
    const std::size_t begin = ZrString(formulaBegin).size();
    typed = L"=" + whole.substr(begin, at - begin).trim();
}

ZrString CellFormula::withFormat(const ZrString& edited) const
{
    return format.empty() || !edited.starts_with(L"=")
               ? edited
               : fieldBegin + (formulaBegin + edited.substr(1)) + L" " + format + fieldEnd;
}

CellFields::CellFields(const ZrDbTable& table) : m_table(table), m_data(dataOf(&table))
{
    for (std::size_t i = 0; m_data.mayHaveFields && i < m_data.cells.size(); ++i)
        if (m_data.cells[i].field) {
            if (m_states.empty()) { // most tables have none
                m_states.resize(m_data.cells.size());
                m_numbers.resize(m_data.cells.size(), NAN);
            }
            evaluateWith(i);
        }
    for (std::size_t i = 0; m_data.mayHaveFields && i < m_data.cells.size(); ++i)
        evaluateFurther(i);
}

// Programs give the text as well, of which the field itself has to know what it shows: copies live on that.
static bool isKnown(const ZrString& shown, const ZrString& text, const FieldCode& field)
{
    return shown == text && shown == field.filled(FieldCode::Values::WithoutCodes);
}

// Nobody counts with them, so all that they need is known.
void CellFields::evaluateFurther(std::size_t cell)
{
    const TableCell& old = m_data.cells[cell];
    for (int i = 1; i < old.count(); ++i) {
        if (!old.content(i).field)
            continue;
        m_states.resize(m_data.cells.size());
        m_numbers.resize(m_data.cells.size(), NAN);
        FieldCode field = *old.content(i).field;
        evaluateInside(field, &m_table, this);
        const ZrString text = field.filled(FieldCode::Values::WithoutCodes);
        if (isKnown(text, old.content(i).text, *old.content(i).field))
            continue;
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
    m_states[cell] = State::Waiting;
    m_missing.clear();
    m_newDoubts.clear();
    m_isCircle = m_hasDecimals = false;
    m_fineness = {};
    FieldCode field = *m_data.cells[cell].field;
    evaluateInside(field, &m_table, this);
    if (m_isCircle)
        for (FieldCode& each : field.inside) {
            each.value = noAnswer;
            each.number = NAN;
        }
    else if (!m_missing.empty())
        return false;
    finish(cell, std::move(field));
    if (m_states[cell] != State::NoAnswer)
        m_doubts.insert(m_newDoubts.begin(), m_newDoubts.end());
    return true;
}

static bool isInFeet(const ZrString& text) // but 6'000 are thousands
{
    return text.find_first_of(L"'\"") != ZrString::npos && !numberWritten(text);
}

void CellFields::finish(std::size_t cell, FieldCode field)
{
    const ZrString text = field.filled(FieldCode::Values::WithoutCodes);
    if (const FieldCode* const only = field.onlyField();
        only && (field.onlyFormula() || !std::isnan(only->number))) {
        m_states[cell] = std::isnan(only->number) ? State::NoAnswer : State::Number;
        m_numbers[cell] = only->number;
        m_finenesses[cell] = finenessOf(text);
        if (const auto written = numberWritten(text)) // also 1'234.50
            keepForm(cell, *written);
        else if (isInFeet(text))
            keepInFeet(cell);
        else if (text.ends_with(L"r")) // radians
            m_units[cell] = L"r";
    } else if (std::ranges::any_of(field.inside, [](const auto& each) { return each.value == noAnswer; })) {
        m_states[cell] = State::NoAnswer;
    } else {
        readNumber(cell, text);
    }
    const TableCell& old = m_data.cells[cell];
    if (isKnown(text, old.text, *old.field))
        return;
    TableCell contents = old;
    contents.text = text;
    contents.field = std::make_shared<const FieldCode>(std::move(field));
    m_changes.push_back({cell, std::move(contents)});
}

// "4x", "4X" and "4 x" are four of something.
static ZrString withoutTimes(const ZrString& text)
{
    const bool isCount = !text.empty() && ZrString(L"xX\u00D7").find(text.back()) != ZrString::npos;
    const ZrString amount = isCount ? text.substr(0, text.size() - 1).trimRight() : ZrString();
    return !amount.empty() && std::ranges::all_of(amount, iswdigit) ? amount : text;
}

// "12 bricks", or a name, as "101 Kitchen". "12 red bricks" and "1. Floor" are other texts, and so is a list
// with
// "- 5 bricks".
static std::optional<WrittenNumber> thingsIn(const ZrString& text, int styleBeside)
{
    const std::size_t blank = std::min(text.find_last_of(L" \u00A0"), text.size());
    const ZrString amount = text.substr(0, blank);
    const ZrString word = text.substr(blank).trim(L" \u00A0.").makeLower();
    const bool isListed = text.find_first_of(L" \t") == 1 && !iswdigit(text[0]);
    if (word.empty() || !std::ranges::all_of(word, beginsName) || amount.ends_with(L".") || isListed)
        return {};
    auto number = numberWritten(amount, styleBeside);
    if (!number || !number->unit.empty())
        return {};
    number->unit = ZrString(word).trimRight(L"ens"); // one door and two doors, Platte and Platten
    return number;
}

int CellFields::styleOfColumn(int column)
{
    const auto [known, isNew] = m_styles.try_emplace(column, 0);
    for (ZrCell cell{0, column}; isNew && cell.row < m_table.numRows(); ++cell.row)
        if (const TableCell& each = m_data.cells[m_data.indexOf(cell)]; !each.field)
            if (const auto number = numberWritten(textIn(each.text)))
                known->second |= number->style;
    return known->second;
}

void CellFields::readNumber(std::size_t cell, const ZrString& contents)
{
    const ZrString text = withoutTimes(textIn(contents)), spelt = asTyped(text);
    constexpr int architectural = 4, fractional = 5;
    const ZrDbDatabase* const drawing = m_table.database();
    const int units = drawing ? drawing->lunits() : 0;
    m_finenesses[cell] = finenessOf(spelt);
    const bool hasFractions = // elsewhere 1/2 is the first sheet of two
        (units == architectural || units == fractional) && text.find(L'/') != ZrString::npos;
    if (double length = 0;
        (isInFeet(text) || hasFractions) && scanDistanceIn(spelt, &length, architectural)) {
        m_states[cell] = State::Number;
        m_numbers[cell] = length;
        if (isInFeet(text) || units == architectural)
            keepInFeet(cell);
        return;
    }
    const int column = static_cast<int>(cell) % m_table.numColumns();
    int style = styleOfColumn(column);
    if (m_data.cells[cell].field) // they show 1.576 beside "480,00", too
        style |= NumberStyle::DecimalPoint;
    if (const std::optional<WrittenNumber> number = numberWritten(text, style)) {
        m_states[cell] = State::Number;
        m_numbers[cell] = number->value;
        keepForm(cell, *number);
    } else if (const std::optional<WrittenNumber> things = thingsIn(text, style)) {
        m_states[cell] = State::Things;
        m_numbers[cell] = things->value;
        m_units[cell] = things->unit;
    } else {
        m_states[cell] = text.empty() ? State::Empty : State::NoNumber;
    }
}

void CellFields::keepForm(std::size_t cell, const WrittenNumber& written)
{
    if (written.hasDecimals)
        m_withDecimals.insert(cell);
    if (!written.unit.empty())
        m_units[cell] = written.unit;
}

// 2.5 mm and 1/4" aren't 2 3/4".
void CellFields::keepInFeet(std::size_t cell)
{
    m_inFeet.insert(cell);
    m_units[cell] = L"in";
}

ZrString CellFields::unitAt(int row, int column) const
{
    const auto known = m_units.find(m_data.indexOf({row, column}));
    return known == m_units.end() ? ZrString() : known->second;
}

CellNumbers::Answer CellFields::numberAt(int row, int column, double& number)
{
    if (!m_table.isCell({row, column}) || --m_readsLeft < 0)
        return Answer::Outside;
    const std::size_t cell = m_data.indexOf({row, column});
    if (m_data.rangeOf({row, column}).first != ZrCell{row, column})
        return Answer::Empty; // it lies under merged ones, unseen
    if (m_states[cell] == State::Unknown && !m_data.cells[cell].field)
        readNumber(cell, m_data.cells[cell].text);
    number = m_numbers[cell];
    if (const auto known = m_finenesses.find(cell); // a note such as "see 1.25" isn't added
        known != m_finenesses.end() && m_states[cell] == State::Number)
        m_fineness.add(known->second);
    m_hasDecimals |= m_withDecimals.contains(cell);
    switch (m_states[cell]) {
    case State::Number: return Answer::Number;
    case State::Things: return Answer::Things;
    case State::Empty: return Answer::Empty;
    case State::NoNumber: return Answer::NoNumber;
    case State::NoAnswer: return Answer::NoAnswer;
    case State::Waiting: m_isCircle = true; return Answer::Empty;
    default: m_missing.push_back(cell); return Answer::Empty;
    }
}

// AB12 is the twelfth row of the 28th column.
static ZrString nameOfCell(std::size_t row, std::size_t column)
{
    constexpr std::size_t letters = 26;
    ZrString name;
    for (std::size_t left = column + 1; left > 0; left = (left - 1) / letters)
        name = ZrString(1, static_cast<wchar_t>(L'A' + (left - 1) % letters)) + name;
    return name + ZrString::format(L"%zu", row + 1);
}

static ZrString inOneLine(ZrString text)
{
    constexpr std::size_t readable = 30;
    text.replaceAll(L"\n", L" ");
    return text.size() > readable ? text.substr(0, readable) + L"…" : text;
}

DoubtsOfSums CellFields::doubts() const
{
    DoubtsOfSums all;
    for (const auto& [cell, doubt] : m_doubts) {
        const std::size_t row = cell / m_data.widths.size(), column = cell % m_data.widths.size();
        const ZrString text = textIn(m_data.cells[cell].text);
        const bool isHeading = m_table.rowKind(static_cast<int>(row)) != ZrDbTableStyle::Data &&
                               beginsName(text[0]); // Prices of 2026
        if (!isHeading && std::ranges::any_of(text, iswdigit))
            (doubt == Doubt::LeftOut ? all.leftOut : all.percentages)
                .push_back(nameOfCell(row, column) + L" (" + inOneLine(text) + L")");
    }
    return all;
}

bool CellFields::changesAny(bool (*isMeant)(const FieldCode&)) const
{
    return std::ranges::any_of(m_changes, [&](const Change& change) {
        const TableCell& old = m_data.cells[change.cell];
        for (int i = 0; i < old.count(); ++i)
            if (const CellContent& now = change.contents.content(i);
                now.field && now.text != old.content(i).text && isMeant(*now.field))
                return true;
        return false;
    });
}

bool CellFields::apply(ZrDbTable& table)
{
    if (m_changes.empty() || table.assertWriteEnabled() != Zorv::eOk)
        return false;
    for (Change& change : m_changes)
        dataOf(&table).cells[change.cell] = std::move(change.contents);
    return true;
}

} // namespace zr
