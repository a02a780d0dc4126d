/*
 * Writes tables and table styles as flat runs of groups and builds them again from such runs.
 * Nothing in the groups names a row, cell or side outright, so position carries the meaning:
 * heights and widths count up, group 171 begins the next cell row by row, and a text style's name
 * begins the next kind of row in a style. CellReader gathers what it hears of one cell and stores
 * it once the next begins, so finish() has to be called after the last group. Writer and reader
 * share the codes and must change together.
 */
#include "database/exchange/kinds/table_fields.h"

#include <algorithm>
#include <cmath>

#include "database/cells/cell_fields.h"
#include "database/exchange/fields.h"
#include "database/symbol_search.h"
#include "database/text/used_style.h"
#include "database/ZrDbHandle.h"

namespace zr
{

namespace
{

// Groups repeat for each row, column, cell and kind of row, so they are read in their order.
namespace Code
{
constexpr int Text = 1, TextBefore = 2, TextStyle = 7, RowHeight = 141, ColumnWidth = 142, Rows = 91,
              Columns = 92;
// Both say that the row is left out, so 1 means no title or no header.
constexpr int Title = 280, Header = 281;
// Field has the same number as ShownValue below; only the place between 301 and 304 tells them
// apart.
constexpr int Cell = 171, RangeWidth = 175, RangeHeight = 176, Turn = 145, Field = 302, Block = 340,
              BlockScale = 144, Definition = 331, Value = 300;
constexpr int Layout = 270, FurtherText = 309, FurtherBlock = 349; // of a cell with several contents
constexpr int Fits = 174, IsFilled = 283;
constexpr int ValueBegin = 301, ValueEnd = 304, ShownValue = 302; // others say a cell's value between these
// The text of a cell has 64 and that of a style's rows 62. In rows, 64 is the colour of rule 0,
// which cells don't use, so the two meanings don't meet.
constexpr int TextHeight = 140, Alignment = 170, TextColor = 64, TextColorOfRows = 62, Fill = 63;
constexpr int TrueColor = 420, Index = 62; // the second one of an index n has 420 + n - 62
constexpr int RuleColor = 64, RuleWeight = 274, RuleIsVisible = 284; // and the next ones, for each line
constexpr int UpwardStyle = 70, MarginAcross = 40, MarginUpright = 41, Description = 3;
} // namespace Code

// Code 64 gives a shift of 2, which puts the index at 64 and a true colour at 422. The function
// called is the general one outside this namespace, as zr:: says.
void writeColor(FieldWriter& f, int code, const ZrCmEntityColor& color)
{
    zr::writeColor(f.out, ZrCmColor(color), code - Code::Index);
}

// False: the group is no colour with this code.
bool takeColor(const Group& group, int code, ZrCmEntityColor& color)
{
    // An index and a true colour of the same thing may both come; the later one stands. On false
    // the colour is untouched, so callers can try one code after the other.
    if (group.code == code) {
        color.setColorIndex(static_cast<short>(group.integer));
        return true;
    }
    if (group.code != Code::TrueColor + code - Code::Index)
        return false;
    // The casts keep eight bits each: 16744448 is 0xFF8000, hence 255, 128 and 0.
    color.setRGB(static_cast<std::uint8_t>(group.integer >> 16),
                 static_cast<std::uint8_t>(group.integer >> 8), static_cast<std::uint8_t>(group.integer));
    return true;
}

// Which of the next ones, in the order of TableRowLook; -1: cells have none inside.
using RuleCodes = std::array<int, TableRowLook::RuleCount>;
// The place in the array is the side, the value is what gets added to the three rule codes. Side 0
// of a cell has 5, so its weight is in 279, its visibility in 289 and its colour in 69.
constexpr RuleCodes rulesOfRows{0, 1, 2, 3, 4, 5}, rulesOfCells{5, -1, 2, 4, -1, 1};

void writeRule(FieldWriter& f, int number, const TableRule& rule)
{
    f.put(Code::RuleWeight + number, rule.weight);
    f.put(Code::RuleIsVisible + number, rule.isVisible);
    writeColor(f, Code::RuleColor + number, rule.color);
}

// Makes `ruleAt(side)` what the group says of it.
template <class RuleAt> void takeRule(const Group& group, const RuleCodes& codes, const RuleAt& ruleAt)
{
    // ruleAt is called only once a code fits. Cells depend on that, because the call creates a
    // rule where there was none.
    for (std::size_t side = 0; side < codes.size(); ++side)
        if (const int number = codes[side]; number < 0)
            continue;
        else if (group.code == Code::RuleWeight + number)
            ruleAt(side).weight = static_cast<short>(group.integer);
        else if (group.code == Code::RuleIsVisible + number)
            ruleAt(side).isVisible = group.integer != 0;
        else if (ZrCmEntityColor color; takeColor(group, Code::RuleColor + number, color))
            ruleAt(side).color = color;
}

// A definition is followed at once by its value, since the reader gives a value to the latest
// definition.
void writeBlock(FieldWriter& f, int code, const TableCellBlock& block)
{
    f.put(code, block.block);
    f.put(Code::BlockScale, block.scale);
    for (const BlockValue& value : valuesNow(block.attributes)) {
        f.put(Code::Definition, value.definition);
        f.put(Code::Value, value.text);
    }
}

void writeFurtherContents(FieldWriter& f, const ZrDbTable& table, ZrCell cell)
{
    // The first content is written with the cell itself, hence the start at 1 below. The layout is
    // left out for a single content that flows, which is what the reader assumes.
    const int count = table.numContents(cell);
    if (count > 1 || table.contentLayout(cell) != ZrDbTable::kFlow)
        f.put(Code::Layout, table.contentLayout(cell));
    for (int i = 1; i < count; ++i)
        if (table.cellType(cell, i) == ZrDbTable::kBlockCell)
            writeBlock(f, Code::FurtherBlock, table.block(cell, i));
        else
            f.put(Code::FurtherText, table.typedText(cell, i));
}

// Group 171 must be the first, because the reader closes the previous cell at it. Of the look only
// what the cell sets itself is written; the reader leaves the rest unset.
void writeCell(FieldWriter& f, const ZrDbTable& table, ZrCell cell)
{
    const ZrCellRange range = table.rangeOf(cell);
    f.put(Code::Cell, table.cellType(cell));
    // Only the first cell of a merged range gives its size. A range from row 1, column 2 to row 2,
    // column 4 gives 3 and 2; the other cells of it give none.
    if (range.first == cell && range.last != cell) {
        f.put(Code::RangeWidth, range.last.column - cell.column + 1);
        f.put(Code::RangeHeight, range.last.row - cell.row + 1);
    }
    if (table.quarterTurns(cell))
        f.putAngle(Code::Turn, table.quarterTurns(cell) * 90 * degree);
    // This is the text as shown, while group 302 below has the field as typed. The reader joins
    // the two, so that it needn't evaluate the field.
    if (const ZrString text = table.textString(cell); !text.empty())
        f.put(Code::Text, text);
    if (table.hasField(cell))
        f.put(Code::Field, table.typedText(cell));
    if (table.cellType(cell) == ZrDbTable::kBlockCell)
        writeBlock(f, Code::Block, table.block(cell));
    const TableCellLook look = table.cellLook(cell);
    if (!look.textStyle.isNull())
        f.putName(Code::TextStyle, look.textStyle);
    if (look.textHeight > 0)
        f.put(Code::TextHeight, look.textHeight);
    if (look.alignment > 0)
        f.put(Code::Alignment, look.alignment);
    if (look.textColor)
        writeColor(f, Code::TextColor, *look.textColor);
    if (look.fill)
        writeColor(f, Code::Fill, *look.fill);
    // Sides without a number of their own are passed over, even if the cell has a rule there.
    for (std::size_t side = 0; side < look.rules.size(); ++side)
        if (look.rules[side] && rulesOfCells[side] >= 0)
            writeRule(f, rulesOfCells[side], *look.rules[side]);
    writeFurtherContents(f, table, cell);
}

// Takes the groups of one cell after the other.
class CellReader
{
public:
    // Keeps references to all three, so reader, table and data must outlive it. The data is held
    // beside the table because texts and fields are stored there directly.
    CellReader(FieldReader& f, ZrDbTable& table) : m_from(f), m_table(table), m_data(dataOf(&table)) {}

    void take(const Group& group)
    {
        // At the first cell finish() has nothing to store and just sets the starting values.
        if (group.code == Code::Cell) {
            finish();
            ++m_count;
        } else if (group.code == Code::ValueBegin || group.code == Code::ValueEnd) {
            m_isInValue = group.code == Code::ValueBegin;
        } else if (m_isInValue) {
            // Groups before the first cell belong to the table and are dropped here.
            takeTypedValue(group);
        } else if (m_count > 0) {
            takeValue(group);
        }
    }

    bool isIncomplete() const { return m_isIncomplete; } // some fields don't say what they show

    // The last one, too.
    void finish()
    {
        // The sixth cell of a table with four columns has index 5, thus row 1, column 1. Before
        // the first cell the index is -1, and cells beyond the table's size are no cells of it;
        // both are only reset.
        const int index = m_count - 1, columns = m_table.numColumns();
        const ZrCell cell{index / columns, index % columns};
        if (index >= 0 && m_table.isCell(cell)) {
            // The sizes count the cell itself: 3 wide from column 2 ends at column 4.
            if (m_width > 1 || m_height > 1)
                m_table.mergeCells({cell, {cell.row + m_height - 1, cell.column + m_width - 1}});
            // A file may give a colour and say that it isn't used. Without a colour the fill stays
            // unset and nothing is overridden.
            if (!m_isFilled && m_look.fill)
                m_look.fill = ZrCmEntityColor(ZrCm::kNone);
            // A scale of 0 stands for a block that fits its cell. It is set here and not when the
            // group comes, so a later scale can't undo it.
            if (m_fits)
                m_block.scale = 0;
            m_table.setCellLook(cell, m_look);
            m_table.setQuarterTurns(cell, m_turns);
            if (!m_block.block.isNull())
                m_table.setBlock(cell, std::move(m_block));
            else
                m_data.at(cell).text = std::move(m_text);
            // The text shown is taken from the data, because m_text has been moved there. If it is
            // empty, the table has to evaluate its fields in the end.
            if (!m_field.empty()) {
                m_data.at(cell).field = fieldOf(m_field, m_data.at(cell).text);
                m_data.mayHaveFields = true;
                m_isIncomplete |= m_data.at(cell).text.empty();
            }
            // After the first content, since further ones are added behind those that the cell
            // has.
            addFurther(cell);
        }
        // Everything here must go back to its start, or the next cell would inherit it. A member
        // added for one cell belongs in this list, too.
        m_width = m_height = 1;
        m_turns = 0;
        m_fits = false;
        m_isFilled = true;
        m_text.clear();
        m_field.clear();
        m_block = {};
        m_further.clear();
        m_layout = ZrDbTable::kFlow;
        m_look = {};
    }

private:
    void addFurther(ZrCell cell)
    {
        if (m_layout != ZrDbTable::kFlow)
            m_table.setContentLayout(cell, m_layout);
        for (auto& [text, block] : m_further) {
            // The number of contents before the call is the index of the one it creates. If none
            // can be created, the remaining ones are dropped.
            const int content = m_table.numContents(cell);
            if (m_table.createContent(cell) != Zorv::eOk)
                return;
            if (!block.block.isNull()) {
                m_table.setBlock(cell, std::move(block), content);
                continue;
            }
            // A further content may be plain text or a field. Of a field only the typed form is
            // known, so the text stays empty and the table counts as incomplete.
            const std::shared_ptr<const FieldCode> field = fieldOf(text);
            m_data.at(cell).setContent(content, {field ? ZrString() : text, field, nullptr});
            m_data.mayHaveFields |= field != nullptr;
            m_isIncomplete |= field != nullptr;
        }
    }

    // What it shows is known, or the table would count as changed once it is evaluated.
    std::shared_ptr<const FieldCode> fieldOf(const ZrString& typed, const ZrString& shown = {})
    {
        // Null if the text is no field. Handles inside the text are turned into ids of this
        // drawing by the finder.
        const auto read = fieldTypedInCell(typed, [this](const ZrDbHandle& handle) {
            return ZrDbObjectId(m_from.finder.byHandle(handle.value()));
        });
        if (!read)
            return read;
        // The field that was read is const and shared, so a copy takes what is shown.
        FieldCode field = *read;
        field.takeShown(shown);
        return std::make_shared<const FieldCode>(std::move(field));
    }

    // Texts stand there as such, numbers and dates also as they are shown. The codes of their digits mean
    // something else outside.
    void takeTypedValue(const Group& group)
    {
        // Pieces of text are joined in their order. The shown form counts only if no text came
        // before it.
        if (group.code == Code::Text || group.code == Code::TextBefore)
            m_text += decoded(group.text);
        else if (group.code == Code::ShownValue && m_text.empty())
            m_text = decoded(group.text);
    }

    void takeValue(const Group& group)
    {
        // Brings sizes into the range from 1 to a million: 0 or -5 becomes 1, and a huge number
        // can't overflow when it is added to a row or column.
        constexpr int mostMerged = 1'000'000;
        const auto size = [&] {
            return static_cast<int>(std::clamp<std::int64_t>(group.integer, 1, mostMerged));
        };
        const auto id = [&] { return m_from.finder.byHandle(static_cast<std::uint64_t>(group.integer)); };
        // After a further content has begun, scale and attributes belong to it and no longer to
        // the first block.
        TableCellBlock& block = m_further.empty() ? m_block : m_further.back().block;
        switch (group.code) {
        case Code::RangeWidth: m_width = size(); return;
        case Code::RangeHeight: m_height = size(); return;
        case Code::Turn:
            // Rounds to quarter turns and keeps them from 0 to 3, for negative angles as well: -90
            // degrees is -1, which the mask makes 3; 450 becomes 90 and thus 1; 359 rounds to 4
            // and thus 0. The remainder by 360 comes first, so that large angles stay small enough
            // to round.
            m_turns = static_cast<int>(
                          std::lround(std::fmod(group.real * m_from.from.angleUnit / degree, 360) / 90)) &
                      3;
            return;
        case Code::TextBefore: // others cut long ones
        case Code::Text: m_text += decoded(group.text); return;
        case Code::Fits: m_fits = group.integer != 0; return;
        case Code::IsFilled: m_isFilled = group.integer != 0; return;
        case Code::Field: m_field = decoded(group.text); return;
        case Code::Block: m_block.block = id(); return;
        case Code::BlockScale: block.scale = group.real; return;
        case Code::Definition: block.attributes.push_back({id(), {}}); return;
        case Code::Value:
            // A value with no definition before it has nothing to belong to and is dropped.
            if (!block.attributes.empty())
                block.attributes.back().text = decoded(group.text);
            return;
        case Code::Layout: m_layout = static_cast<ZrDbTable::ContentLayout>(group.integer); return;
        case Code::FurtherText: m_further.push_back({decoded(group.text), {}}); return;
        // Begins with a scale of 0, so the block fits unless its own scale follows.
        case Code::FurtherBlock: m_further.push_back({{}, {id(), 0, {}}}); return;
        case Code::TextStyle:
            m_look.textStyle = m_from.finder.byName(SymbolKind::TextStyle, decoded(group.text));
            return;
        case Code::TextHeight: m_look.textHeight = group.real; return;
        case Code::Alignment: m_look.alignment = static_cast<int>(group.integer); return;
        default: break;
        }
        if (ZrCmEntityColor color = m_look.textColor.value_or(color);
            takeColor(group, Code::TextColor, color))
            m_look.textColor = color;
        else if (takeColor(group, Code::Fill, color))
            m_look.fill = color;
        else
            takeRule(group, rulesOfCells, [&](std::size_t side) -> TableRule& {
                // The first group of a side makes its rule, later ones complete it. A side that no
                // group names stays without one.
                auto& rule = m_look.rules[side];
                return rule ? *rule : rule.emplace();
            });
    }

    FieldReader& m_from;
    ZrDbTable& m_table;
    TableData& m_data;
    int m_count = 0; // of cells that have begun
    bool m_isIncomplete = false, m_isInValue = false;
    bool m_fits = false, m_isFilled = true;
    int m_width = 1, m_height = 1, m_turns = 0;
    ZrString m_text, m_field;
    TableCellBlock m_block;
    struct Further {
        ZrString text;
        TableCellBlock block;
    };
    // Contents after the first, in the order of their groups; the last one is still being filled.
    std::vector<Further> m_further;
    ZrDbTable::ContentLayout m_layout = ZrDbTable::kFlow;
    TableCellLook m_look;
};

} // namespace

// Cells go row by row without saying where they are, as CellReader counts them in the same way.
// Heights and widths, too, are known by their order alone.
void fields(FieldWriter& f, ZrDbTable& table)
{
    f.put(342, table.tableStyle());
    f.put(10, table.position());
    f.put(210, table.normal());
    f.put(11, table.direction());
    f.put(40, table.scale());
    f.put(Code::Rows, table.numRows());
    f.put(Code::Columns, table.numColumns());
    for (const auto& [code, kind] :
         {std::pair(Code::Title, ZrDbTableStyle::Title), {Code::Header, ZrDbTableStyle::Header}})
        if (const std::optional<bool> own = table.ownRow(kind))
            f.put(code, !*own); // whether it is left out
    for (int row = 0; row < table.numRows(); ++row)
        f.put(Code::RowHeight, table.rowHeight(row));
    for (int column = 0; column < table.numColumns(); ++column)
        f.put(Code::ColumnWidth, table.columnWidth(column));
    for (int row = 0; row < table.numRows(); ++row)
        for (int column = 0; column < table.numColumns(); ++column)
            writeCell(f, table, {row, column});
}

void fields(FieldReader& f, ZrDbTable& table)
{
    dataOf(&table).style = f.valueOr(342, ZrDbObjectId()); // files have it later
    table.setPosition(f.valueOr(10, ZrGePoint3d()));
    table.setOrientation(f.valueOr(210, ZrGeVector3d::kZAxis), f.valueOr(11, ZrGeVector3d::kXAxis));
    table.setScale(f.valueOr(40, 1.0));
    // There can't be more cells than groups.
    const auto rows = f.valueOr(Code::Rows, std::int64_t{1}),
               columns = f.valueOr(Code::Columns, std::int64_t{1});
    const auto most = static_cast<std::int64_t>(f.from.fields().size());
    // The product of both must not exceed the number of groups, but is not computed, as it could
    // overflow. With 12 groups and 5 rows, 12 / 5 allows 2 columns. That rows is at least 1 is
    // tested first, so the division has no 0.
    if (rows < 1 || columns < 1 || rows > most || columns > most / rows ||
        table.setSize(static_cast<int>(rows), static_cast<int>(columns)) != Zorv::eOk)
        return;
    dataOf(&table).mergeOnly({}); // a list program may change a table that has been there
    // Cells that no group describes end up empty instead of keeping what they had.
    std::ranges::fill(dataOf(&table).cells, TableCell());
    int row = 0, column = 0;
    CellReader cells(f, table);
    // The first height is for row 0, the second for row 1, and likewise for columns. What isn't a
    // matter of the whole table goes to the cells, which ignore it until the first one begins.
    for (const Group& group : f.from.fields())
        switch (group.code) {
        case Code::RowHeight: table.setRowHeight(row++, group.real); break;
        case Code::ColumnWidth: table.setColumnWidth(column++, group.real); break;
        case Code::Title: table.setOwnRow(ZrDbTableStyle::Title, group.integer == 0); break;
        case Code::Header: table.setOwnRow(ZrDbTableStyle::Header, group.integer == 0); break;
        default: cells.take(group);
        }
    // No group 171 follows the last cell, so without this it would be lost.
    cells.finish();
    if (cells.isIncomplete())
        table.evaluateFields();
}

void fields(FieldWriter& f, ZrDbTableStyle& style)
{
    const ZrDbTableStyle::Look& look = style.look();
    f.put(Code::Description, look.description);
    f.put(Code::UpwardStyle, look.growsUp);
    f.put(Code::MarginAcross, look.marginAcross);
    f.put(Code::MarginUpright, look.marginUpright);
    f.put(Code::Title, !look.hasTitle);
    f.put(Code::Header, !look.hasHeader);
    for (const TableRowLook& row : look.rows) {
        // Put even if it is empty, because this group begins the next kind of row for the reader.
        const ZrString name = ZrDbSymbolUtilities::getSymbolName(row.textStyle);
        f.put(Code::TextStyle, name);
        f.put(Code::TextHeight, row.textHeight);
        f.put(Code::Alignment, row.alignment);
        writeColor(f, Code::TextColorOfRows, row.textColor);
        writeColor(f, Code::Fill, row.fill);
        for (std::size_t side = 0; side < row.rules.size(); ++side)
            writeRule(f, rulesOfRows[side], row.rules[side]);
    }
}

// Starts from the present look, so margins and row settings that are missing stay. A missing
// description becomes empty, and a missing header group means that there is a header.
void fields(FieldReader& f, ZrDbTableStyle& style)
{
    ZrDbTableStyle::Look look = style.look();
    look.description = f.valueOr(Code::Description, ZrString());
    look.growsUp = f.valueOr(Code::UpwardStyle, 0) != 0;
    look.marginAcross = f.valueOr(Code::MarginAcross, look.marginAcross);
    look.marginUpright = f.valueOr(Code::MarginUpright, look.marginUpright);
    look.hasHeader = f.valueOr(Code::Header, 0) == 0;
    TableRowLook* row = nullptr;
    std::size_t next = 0;
    for (const Group& group : f.from.fields()) {
        // Before the first row a later 280 replaces an earlier one: 0 as a version, then 1, ends
        // as no title. Once a row has begun, the code is not taken as the title.
        if (group.code == Code::Title && !row)
            look.hasTitle = group.integer == 0; // others begin with the same code for their version
        if (group.code == Code::TextStyle) {
            // Names beyond the kinds of rows that there are give null, and the groups after them
            // are skipped. An empty name begins a row too, but leaves its text style.
            row = next < look.rows.size() ? &look.rows[next++] : nullptr;
            if (const ZrString name = decoded(group.text); row && !name.empty())
                row->textStyle = f.finder.byName(SymbolKind::TextStyle, name);
        }
        if (!row)
            continue;
        // Text has 62 or 420, fill 63 or 421, and rules 64 to 69 or 422 to 427, so a colour fits
        // in one place only.
        if (group.code == Code::TextHeight)
            row->textHeight = group.real;
        else if (group.code == Code::Alignment)
            row->alignment = static_cast<int>(group.integer);
        else if (group.code == Code::IsFilled && group.integer == 0)
            row->fill = ZrCmEntityColor(ZrCm::kNone);
        else if (!takeColor(group, Code::TextColorOfRows, row->textColor) &&
                 !takeColor(group, Code::Fill, row->fill))
            takeRule(group, rulesOfRows, [&](std::size_t side) -> TableRule& { return row->rules[side]; });
    }
    style.setLook(look);
    // Comes after setLook, because it works on the style and not on the local look.
    nameTextStyle(style, standardTextStyle(f.finder.drawing()));
}

} // namespace zr
