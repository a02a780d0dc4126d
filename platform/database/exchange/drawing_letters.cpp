/*
 * Chooses the code page for a drawing by weighing its letters beyond ASCII. It first gathers them
 * from the names in the symbol tables and from the texts in the blocks, adding up a weight for
 * each letter. Then each known code page gets the sum of the weights of the letters it can hold,
 * and the highest sum wins.
 */
#include "database/exchange/drawing_letters.h"

#include <unicode/uchar.h>

#include <map>

#include "database/blocks/block_contents.h"
#include "database/entity/parts.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "runtime/code_pages.h"

namespace zr
{
namespace
{

using Letters = std::map<wchar_t, long>; // how much each counts

// Cyrillic and Greek letters have an ambiguous width in Unicode, not a wide one, and so don't
// count as East Asian.
bool isEastAsian(wchar_t letter)
{
    const int width = u_getIntPropertyValue(static_cast<UChar32>(letter), UCHAR_EAST_ASIAN_WIDTH);
    return width == U_EA_WIDE || width == U_EA_FULLWIDTH || width == U_EA_HALFWIDTH;
}

// Those of "Ø20", "λ=0,035" and "m²" tell nothing of the language.
bool isOfWord(const ZrString& text, std::size_t at)
{
    const auto isLetter = [&](std::size_t place) {
        return place < text.size() && u_isUAlphabetic(static_cast<UChar32>(text[place]));
    };
    // An East Asian letter is a word by itself. Others need a letter beside them: the "ü" of "für"
    // has two, the "Ø" of "Ø20" has none.
    return isEastAsian(text[at]) || (isLetter(at) && (isLetter(at + 1) || (at > 0 && isLetter(at - 1))));
}

void count(const ZrString& text, long weight, Letters& letters)
{
    constexpr wchar_t lastAscii = 127;
    constexpr long ofWord = 1000;
    // ASCII is passed over, so a drawing with nothing else yields no letters and stays with the
    // western page.
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text[i] > lastAscii)
            letters[text[i]] += isOfWord(text, i) ? weight * ofWord : weight;
}

void countTexts(ZrDbObjectId block, Letters& letters)
{
    const auto take = [&](const ZrDbEntity* entity) {
        if (const auto* const text = ZrDbText::cast(entity))
            count(text->textString(), 1, letters);
        else if (const auto* const paragraphs = ZrDbMText::cast(entity))
            count(paragraphs->contents(), 1, letters);
    };
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
        const auto* const entity = ZrDbEntity::cast(stub->slowObject());
        take(entity);
        // Texts can also be parts of another entity; these are counted along with it, one level
        // deep.
        const Parts* const parts = entity ? entity->impEntity()->parts() : nullptr;
        for (std::size_t i = 0; parts && i < parts->count(); ++i)
            take(parts->at(i));
    }
}

// A letter of a text can be escaped. One of a name is lost, which counts more.
Letters lettersOf(ZrDbImpDatabase& drawing)
{
    constexpr int ofName = 1000;
    constexpr SymbolKind kinds[] = {SymbolKind::Layer,     SymbolKind::Linetype, SymbolKind::Block,
                                    SymbolKind::TextStyle, SymbolKind::View,     SymbolKind::Ucs,
                                    SymbolKind::DimStyle};
    Letters letters;
    for (const SymbolKind kind : kinds) {
        const ZrDbObjectPointer<ZrDbSymbolTable> records(drawing.table(kind));
        for (int i = 0; records && i < records->recordCount(); ++i) {
            const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(records->idAt(i));
            if (record)
                count(record->getName(), ofName, letters);
            // The texts of a block count once, however often the block is inserted.
            if (kind == SymbolKind::Block)
                countTexts(records->idAt(i), letters);
        }
    }
    return letters;
}

// Those of East Asia also have Cyrillic and Greek letters and many signs, but nobody reads such texts by
// them.
struct CodePage {
    const wchar_t* name;
    bool isEastAsian = false;
};
// The order decides between equals: the page that comes first is kept.
constexpr CodePage pages[] = {
    {L"ANSI_1252"},      {L"ANSI_1250"},      {L"ANSI_1251"},      {L"ANSI_1253"},     {L"ANSI_1254"},
    {L"ANSI_1255"},      {L"ANSI_1256"},      {L"ANSI_1257"},      {L"ANSI_1258"},     {L"ANSI_874"},
    {L"ANSI_932", true}, {L"ANSI_936", true}, {L"ANSI_949", true}, {L"ANSI_950", true}};

} // namespace

int codePageFor(ZrDbImpDatabase& drawing)
{
    const Letters letters = lettersOf(drawing);
    int best = CodePageId::Western;
    long most = 0;
    for (const CodePage& page : pages) {
        int id = 0;
        // Pages that can't be converted here are no candidates. Without letters none is, and the
        // western one remains.
        if (letters.empty() || !CodePageIdUtilities::getCodePageIdFromName(page.name, id) ||
            !knowsCodePage(id))
            continue;
        // A layer "Стена" adds 5 * 1000000 to ANSI_1251. It adds nothing to ANSI_932, because its
        // letters aren't East Asian, though that page has them.
        long fitting = 0;
        for (const auto& [letter, weight] : letters)
            if ((!page.isEastAsian || isEastAsian(letter)) && fitsCodePage(ZrString(1, letter), id))
                fitting += weight;
        // Only a higher sum replaces the best one, so pages that fit equally well don't push out
        // an earlier one.
        if (fitting > most) {
            most = fitting;
            best = id;
        }
    }
    return best;
}

} // namespace zr
