/*
 * Translates between objects of a drawing and contents that can be edited. appendTextsOf() turns
 * an object into addresses, copyOf() turns an address into a detached entity, contentsOf() reads
 * that entity, and write() puts contents back at the address. No object stays open between these
 * calls: an address holds only ids and cell positions and is opened anew, so it may outlive its
 * object.
 */
#include "spellcheck/TextSearchUtil.h"

#include <algorithm>

#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "texteditor/IPE_Editor.h"

// One cell can give several entries: one for a content with a text, and one for each attribute of
// a block in it, told apart by the definition.
static void appendCellsOf(const ZrDbTable& table, ZrDbObjectId id, std::vector<SearchedText>& texts)
{
    for (ZrCell cell; cell.row < table.numRows(); ++cell.row)
        for (cell.column = 0; cell.column < table.numColumns(); ++cell.column) {
            // A merged range counts once, at its first cell. If columns 0 to 2 of a row are
            // merged, columns 1 and 2 are passed over here.
            if (table.rangeOf(cell).first != cell)
                continue;
            for (int i = 0; i < table.numContents(cell); ++i) {
                if (!table.textString(cell, i).empty())
                    texts.push_back({id, cell, i});
                for (const BlockValue& value : table.block(cell, i).attributes)
                    texts.push_back({id, cell, i, value.definition});
            }
        }
}

// Null: it is no leader with a text.
static std::unique_ptr<ZrDbMText> noteOf(const ZrDbEntity& entity)
{
    const auto* const leader = ZrDbMLeader::cast(&entity);
    return leader ? leader->mtext() : nullptr;
}

void TextSearchUtil::appendTextsOf(ZrDbObjectId id, std::vector<SearchedText>& texts)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (!entity)
        return;
    // Looked up early because the last case needs it: a dimension without a text of its own has
    // nothing to check.
    const auto* const dimension = ZrDbDimension::cast(entity.object());
    // Tables come first because a table is a block reference as well and would otherwise be
    // searched for attributes, not cells.
    if (const auto* const table = ZrDbTable::cast(entity.object()))
        appendCellsOf(*table, id, texts);
    else if (const auto* const reference = ZrDbBlockReference::cast(entity.object()))
        for (int i = 0; i < reference->numAttributes(); ++i)
            texts.push_back({reference->attributeAt(i)->objectId()});
    else if (ZrDbText::cast(entity.object()) || ZrDbMText::cast(entity.object()) || noteOf(*entity) ||
             (dimension && !dimension->dimensionText().empty()))
        texts.push_back({id});
}

std::unique_ptr<ZrDbEntity> TextSearchUtil::mtextFromTableCell(const ZrDbTable& table,
                                                               const SearchedText& text)
{
    // Words written by a field aren't offered for correction, so such a cell gives null.
    if (text.definition.isNull())
        return table.hasField(*text.cell, text.content) ? nullptr
                                                        : table.paragraphsOf(*text.cell, text.content);
    const BlockValues& values = table.block(*text.cell, text.content).attributes;
    const auto value = std::ranges::find(values, text.definition, &BlockValue::definition);
    if (value == values.end())
        return nullptr;
    // The value is a bare string. Wrapped in a text, it can be edited and read by contentsOf()
    // like the others.
    auto line = std::make_unique<ZrDbText>();
    line->setTextString(value->text);
    return line;
}

void TextSearchUtil::mtextToTableCell(ZrDbTable& table, const SearchedText& text, const ZrString& contents)
{
    if (text.definition.isNull()) {
        table.setTextString(*text.cell, contents, text.content);
        return;
    }
    // This is a copy of the cell's block. The new value reaches the table only when the whole
    // block is set again below.
    TableCellBlock block = table.block(*text.cell, text.content);
    for (BlockValue& value : block.attributes)
        if (value.definition == text.definition)
            value.text = contents;
    table.setBlock(*text.cell, std::move(block), text.content);
}

std::unique_ptr<ZrDbEntity> TextSearchUtil::copyOf(const SearchedText& text)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(text.object);
    if (!entity)
        return nullptr;
    if (const auto* const table = ZrDbTable::cast(entity.object()))
        return mtextFromTableCell(*table, text);
    if (std::unique_ptr<ZrDbMText> note = noteOf(*entity))
        return note;
    // An attribute with paragraphs is edited as paragraphs; one without them falls through to the
    // plain clone.
    if (const auto* const attribute = ZrDbTaggedText::cast(entity.object()))
        if (std::unique_ptr<ZrDbMText> paragraphs = attribute->getMTextAttribute())
            return paragraphs;
    return std::unique_ptr<ZrDbEntity>(ZrDbEntity::cast(entity->clone()));
}

ZrString TextSearchUtil::contentsOf(const ZrDbEntity& copy)
{
    // The copy must be paragraphs, a dimension or a ZrDbText, which are the kinds that
    // appendTextsOf() lets through and copyOf() makes of them.
    if (const auto* const paragraphs = ZrDbMText::cast(&copy))
        return paragraphs->contents();
    const auto* const dimension = ZrDbDimension::cast(&copy);
    return dimension ? dimension->dimensionText() : ZrDbText::cast(&copy)->textString();
}

void TextSearchUtil::write(const SearchedText& text, const ZrString& contents)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(text.object, ZrDb::kForWrite);
    if (!entity)
        return;
    // The kinds are told apart as in copyOf(), so that contents go back to the place they were
    // taken from.
    if (auto* const table = ZrDbTable::cast(entity.object())) {
        mtextToTableCell(*table, text, contents);
    } else if (auto* const leader = ZrDbMLeader::cast(entity.object())) {
        // The note is an object apart from its leader, so the edited one has to be handed back.
        if (const std::unique_ptr<ZrDbMText> note = leader->mtext()) {
            note->setContents(contents);
            zrdbWriteEditedNote(*leader, *note);
        }
    } else if (ZrDbField::hasFields(entity.object())) {
        zrdbWriteEditedText(entity.object(), contents); // they stay
    } else {
        writeEditedText(*entity, contents);
    }
}
