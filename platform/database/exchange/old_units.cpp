#include "database/exchange/old_units.h"

#include <algorithm>

#include "database/dimensions/dimension_data.h"
#include "database/dimensions/own_values.h"
#include "database/header_methods.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpDatabase.h"

namespace
{

constexpr short decimal = 2, architectural = 4;

// The drawing's precision may only make them finer: today's programs write dimensions into such files that
// tell more than their status line, and an inch that is rounded away is wrong.
ZrDbHeader countingAs(const ZrDbHeader& drawing, ZrDbHeader look)
{
    if (drawing.lunits() > decimal)
        look.setDimlunit(drawing.lunits());
    if (drawing.lunits() >= architectural) {
        constexpr short inLine = 2; // stacked fractions came later
        look.setDimfrac(inLine);
        look.setDimdec(std::max(look.dimdec(), drawing.luprec()));
    }
    constexpr short radians = 3; // bearings say where something lies, and not how wide it is
    if (drawing.aunits() > 0 && drawing.aunits() <= radians) {
        look.setDimaunit(drawing.aunits());
        look.setDimadec(std::max(look.dimadec(), drawing.auprec()));
    }
    return look;
}

ZrDbHeaderValue valueIn(const ZrDbHeader& look, const wchar_t* name)
{
    return zrdbName2HdrMethod()->lookupHdrMethod(name)->get(look);
}

} // namespace

void zr::countAsDrawing(ZrDbImpDatabase& read, std::set<ZrString>& told)
{
    const ZrDbHeader drawing = read.header();
    const ZrDbObjectPointer<ZrDbSymbolTable> styles(read.table(SymbolKind::DimStyle));
    for (int i = 0; styles && i < styles->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(styles->idAt(i), ZrDb::kForWrite); style)
            style->setDimstyleData(countingAs(drawing, style->values()));
    read.header() = countingAs(drawing, drawing);
    for (const wchar_t* const name : {L"DIMLUNIT", L"DIMDEC", L"DIMFRAC", L"DIMAUNIT", L"DIMADEC"})
        if (valueIn(read.header(), name) != valueIn(drawing, name))
            told.insert(name);
}

std::unique_ptr<ZrDbDimension> zr::withOwnUnits(const ZrDbDimension& dimension, const ZrDbHeader& drawing)
{
    const ZrDbHeader look = lookOf(dimension), asRead = countingAs(drawing, ZrDbHeader());
    std::unique_ptr<ZrDbDimension> changed;
    const auto keep = [&](const wchar_t* name) {
        if (valueIn(look, name) == valueIn(asRead, name) || hasOwnValue(dimension, name))
            return;
        if (!changed)
            changed.reset(static_cast<ZrDbDimension*>(dimension.clone()));
        setOwnValue(*changed, name, valueIn(look, name));
    };
    const bool isAngular = dimension.isAngular();
    keep(isAngular ? L"DIMAUNIT" : L"DIMLUNIT");
    if (std::max(look.dimlunit(), asRead.dimlunit()) > decimal && !isAngular)
        for (const wchar_t* const name : {L"DIMDEC", L"DIMFRAC"})
            keep(name);
    return changed;
}
