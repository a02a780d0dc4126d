/*
 * Hands the fields of an entity over to the pieces it was exploded into, and answers how many
 * found no place. The fields are counted first; then texts with field codes are made for the
 * pieces and written into them. A piece whose field can't be evaluated gets back the text it
 * showed before. Notes with a symbol go another way: the lines of their text are handed to the
 * attributes of the symbol.
 */
#include <algorithm>

#include "database/block_values.h"
#include "database/cells/table_picture.h"
#include "database/exploded_pieces.h"
#include "database/fields/field_code.h"
#include "database/multileaders/mleader_data.h"
#include "database/open_objects.h"
#include "database/text/field_places.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbTable.h"

namespace
{
int liveIn(const zr::FieldCode& text)
{
    return static_cast<int>(std::ranges::count_if(text.inside, std::not_fn(&zr::FieldCode::isLeftBehind)));
}

int fieldsOf(const ZrDbEntity& entity)
{
    // A table has its fields in the contents of its cells, so presentField() is asked of other
    // entities only.
    const auto* const table = ZrDbTable::cast(&entity);
    if (!table) {
        const std::unique_ptr<ZrDbField> own = zr::presentField(entity);
        return own ? liveIn(zr::codeOf(*own)) : 0;
    }
    int count = 0;
    for (const zr::TableCell& cell : zr::dataOf(table).cells)
        for (int i = 0; i < cell.count(); ++i)
            count += cell.content(i).field ? liveIn(*cell.content(i).field) : 0;
    return count;
}

// The piece shows the value with others, and codes for the looks.
ZrString withFieldOf(const ZrDbEntity& whole, const ZrDbObject* piece)
{
    // presentField() isn't null here: zrdbHandFieldsToPieces() has gone back already where
    // fieldsOf() found none.
    return zr::presentField(whole)->typedAfterEdit(zrdbShownText(piece), ZrDbField::kParagraphText);
}

std::vector<ZrString> piecesWithFields(const ZrDbEntity& whole, const ZrDbObjectIdArray& pieces)
{
    if (const auto* const text = ZrDbMText::cast(&whole))
        return zr::piecesWithFields(*text);
    if (const auto* const table = ZrDbTable::cast(&whole))
        return zr::piecesWithFields(*table);
    // One text for each piece, in the same order. Other kinds of entity leave this empty, so their
    // fields count as left.
    std::vector<ZrString> shown;
    if (ZrDbDimension::cast(&whole) || ZrDbMLeader::cast(&whole))
        for (const ZrDbObjectId id : pieces)
            shown.push_back(withFieldOf(whole, ZrDbObjectPointer<ZrDbObject>(id).object()));
    return shown;
}

// How many it has then.
int takeFields(ZrDbObjectId id, const ZrString& typed)
{
    const ZrDbObjectPointer<ZrDbEntity> piece(id, ZrDb::kForWrite);
    if (!piece || !zrdbHasFields(typed))
        return 0;
    // Kept before the codes overwrite it, to be put back below if the evaluation fails.
    const ZrString shown = zrdbShownText(piece);
    std::ignore = zrdbWriteText(piece, typed);
    const std::unique_ptr<ZrDbField> own = zr::presentField(*piece);
    if (own && own->evaluationStatus() == ZrDbField::kSuccess)
        return liveIn(zr::codeOf(*own));
    std::ignore = zrdbWriteText(piece, shown); // formulas have no cells here
    return 0;
}

// The text of a note has a line for each of those in its symbol.
int takeFieldsIntoSymbol(const ZrDbMLeader& note, ZrDbObjectId symbol)
{
    ZrDbObjectIdArray texts;
    if (const ZrDbObjectPointer<ZrDbBlockReference> reference(symbol); reference)
        for (int i = 0; i < reference->numAttributes(); ++i)
            texts.append(reference->attributeAt(i)->objectId());
    const ZrDbObjectId block = note.look().block;
    const std::vector<ZrDbObjectId> patterns = zr::definitionsToFill(block);
    const ZrString lines = zrdbTypedText(&note);
    int taken = 0;
    std::size_t from = 0;
    for (const ZrDbObjectId own : zr::definitionsNow(zr::dataOf(&note).attributes, block)) {
        // The last line has no sign behind it and ends with the text. With lines of 3 and 2
        // letters, from and to are 0 and 3, then 4 and 6; after that from stays at 6, and further
        // definitions get an empty text.
        const std::size_t to = std::min(lines.find(zr::betweenTexts, from), lines.size());
        // Lines follow definitionsNow(), attributes definitionsToFill(), so the attribute is found
        // by the place of its definition in the second list.
        const auto at = std::ranges::find(patterns, own) - patterns.begin();
        if (at < texts.length())
            taken += takeFields(texts[static_cast<int>(at)], lines.substr(from, to - from));
        from = std::min(to + 1, lines.size());
    }
    return taken;
}
} // namespace

int zrdbHandFieldsToPieces(const ZrDbEntity& whole, const ZrDbObjectIdArray& pieces)
{
    int left = fieldsOf(whole);
    if (left == 0)
        return 0;
    if (const auto* const note = ZrDbMLeader::cast(&whole);
        note && note->contentType() == ZrMLeaderLook::Block) {
        for (const ZrDbObjectId piece : pieces)
            left -= takeFieldsIntoSymbol(*note, piece);
        return left;
    }
    const std::vector<ZrString> typed = piecesWithFields(whole, pieces);
    for (int i = 0; i < pieces.length() && i < static_cast<int>(typed.size()); ++i)
        left -= takeFields(pieces[i], typed[static_cast<std::size_t>(i)]);
    return left;
}
