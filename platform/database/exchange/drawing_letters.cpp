#include "database/exchange/drawing_letters.h"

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

using Letters = std::map<wchar_t, int>; // how often each occurs

void count(const ZrString& text, int weight, Letters& letters)
{
    constexpr wchar_t lastAscii = 127;
    for (const wchar_t c : text)
        if (c > lastAscii)
            letters[c] += weight;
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
            if (kind == SymbolKind::Block)
                countTexts(records->idAt(i), letters);
        }
    }
    return letters;
}

} // namespace

int codePageFor(ZrDbImpDatabase& drawing)
{
    const Letters letters = lettersOf(drawing);
    int best = CodePageId::Western;
    long most = 0;
    for (const wchar_t* const name :
         {L"ANSI_1252", L"ANSI_1250", L"ANSI_1251", L"ANSI_1253", L"ANSI_1254", L"ANSI_1255", L"ANSI_1256",
          L"ANSI_1257", L"ANSI_1258", L"ANSI_874", L"ANSI_932", L"ANSI_936", L"ANSI_949", L"ANSI_950"}) {
        int id = 0;
        if (letters.empty() || !CodePageIdUtilities::getCodePageIdFromName(name, id) || !knowsCodePage(id))
            continue;
        long fitting = 0;
        for (const auto& [letter, times] : letters)
            fitting += fitsCodePage(ZrString(1, letter), id) ? times : 0;
        if (fitting > most) {
            most = fitting;
            best = id;
        }
    }
    return best;
}

} // namespace zr
