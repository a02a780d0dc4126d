/*
 * Reads and replaces the coded texts of an object as one flat list, whatever its kind.
 * contentsOf() and setContents() go through the kinds and their parts in the same order, so a
 * caller can take the list, change strings in it and hand it back. The number of strings has to
 * stay the same, since they are matched by position alone.
 */
#include "database/text/written_contents.h"

#include <algorithm>

#include "database/cells/cell_fields.h"
#include "database/multileaders/mleader_data.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbTable.h"

namespace zr
{

bool canWriteContents(const ZrRxClass& kind)
{
    static const ZrRxClass* const kinds[] = {ZrDbMText::desc(), ZrDbDimension::desc(), ZrDbTaggedText::desc(),
                                             ZrDbMLeader::desc(), ZrDbTable::desc()};
    return std::ranges::any_of(kinds, [&](const ZrRxClass* each) { return kind.isDerivedFrom(each); });
}

std::vector<ZrString> contentsOf(const ZrDbObject& object)
{
    if (const auto* const text = ZrDbMText::cast(&object))
        return {text->contents()};
    if (const auto* const dimension = ZrDbDimension::cast(&object))
        return {dimension->dimensionText()};
    // Attributes of a single line pass this test by and end with an empty list, though
    // canWriteContents() accepts their class. setContents() does nothing with an empty list.
    if (const auto* const attribute = ZrDbTaggedText::cast(&object);
        attribute && attribute->isMTextAttribute())
        return {attribute->textString()};
    std::vector<ZrString> all;
    if (const auto* const leader = ZrDbMLeader::cast(&object)) {
        all.push_back(dataOf(leader).contents);
        for (const BlockValue& each : dataOf(leader).attributes)
            all.push_back(each.text);
    } else if (const auto* const table = ZrDbTable::cast(&object)) {
        for (const TableCell& cell : dataOf(table).cells)
            for (int i = 0; i < cell.count(); ++i)
                all.push_back(cell.content(i).text);
    }
    return all;
}

void setContents(ZrDbObject& object, const std::vector<ZrString>& contents)
{
    if (contents.empty() || object.assertWriteEnabled() != Zorv::eOk)
        return;
    auto next = contents.begin();
    if (auto* const text = ZrDbMText::cast(&object)) {
        text->setContents(*next);
    } else if (auto* const dimension = ZrDbDimension::cast(&object)) {
        dimension->setDimensionText(*next);
    } else if (auto* const attribute = ZrDbTaggedText::cast(&object)) {
        attribute->setTextString(*next);
    } else if (auto* const leader = ZrDbMLeader::cast(&object)) {
        // A note with two attributes takes three strings, its own first. Nothing checks the count
        // here, so a shorter list would be read past its end.
        dataOf(leader).contents = *next++;
        for (BlockValue& each : dataOf(leader).attributes)
            each.text = *next++;
    } else if (auto* const table = ZrDbTable::cast(&object)) {
        // The old words are ignored; each call takes the next string, so the cells have to be
        // visited in the order of contentsOf().
        changeWordsInCells(dataOf(table), [&](const ZrString&) { return *next++; });
    }
}

} // namespace zr
