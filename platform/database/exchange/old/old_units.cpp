/*
 * Settles how dimensions show numbers when old files are read and written. After reading,
 * countAsDrawing goes through the dimension styles and the header: if the file told DIMUNIT, that
 * number is split into the newer settings, and otherwise they follow the units of the drawing.
 * Before writing, withOwnUnits compares a dimension with what a reader would make of the drawing's
 * units, and notes the differences on a copy. Both use countingAs, so that writing expects what
 * reading does.
 */
#include "database/exchange/old/old_units.h"

#include <algorithm>

#include "database/clone/cloner.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/own_values.h"
#include "database/header_methods.h"
#include "database/symbol_records.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbText.h"

namespace
{

constexpr short decimal = 2, architectural = 4;

// Today's programs write dimensions into such files that are finer than the drawing's own numbers: what is
// rounded away would be wrong. Survey programs name eight decimals that nobody wants to see.
ZrDbHeader countingAs(const ZrDbHeader& drawing, ZrDbHeader look)
{
    constexpr int most = 8;
    const auto precision = [=](int wanted) { return static_cast<short>(std::min(wanted, most)); };
    if (drawing.lunits() > decimal)
        look.setDimlunit(drawing.lunits());
    const bool hasFractions = drawing.lunits() >= architectural;
    // Fractions take the precision of the drawing alone. Otherwise the coarser one wins: 4 in the
    // dimension and 2 in the drawing give 2. Neither goes beyond 8.
    look.setDimdec(precision(hasFractions ? drawing.luprec() : std::min(look.dimdec(), drawing.luprec())));
    look.setDimtdec(look.dimdec());
    if (hasFractions) {
        constexpr short inLine = 2; // stacked ones came later
        look.setDimfrac(inLine);
    }
    constexpr short radians = 3; // bearings say where something lies, and not how wide it is
    if (drawing.aunits() <= radians) {
        look.setDimaunit(drawing.aunits());
        look.setDimadec(precision(drawing.auprec()));
    }
    return look;
}

ZrDbHeaderValue valueIn(const ZrDbHeader& look, const wchar_t* name)
{
    return zrdbName2HdrMethod()->lookupHdrMethod(name)->get(look);
}

// Releases 13 and 14 had one number for the unit and for how fractions stand, and at first angles had as many
// decimals as lengths.
ZrDbHeader withOneUnit(ZrDbHeader look, bool tellsDecimalsOfAngles)
{
    // With -1, angles follow the decimals of lengths.
    if (!tellsDecimalsOfAngles)
        look.setDimadec(-1);
    constexpr short fractional = 5, inLine = 2;
    const auto unit = std::get<short>(valueIn(look, L"DIMUNIT"));
    // 6 and 7 are 4 and 5 with fractions in line: 6 becomes unit 4 with DIMFRAC 2, while 4 stays 4
    // with DIMFRAC 0. Up to 2 and above 7 nothing changes.
    const bool isInLine = unit == architectural + 2 || unit == fractional + 2;
    if (unit > decimal && (isInLine || unit <= fractional)) {
        look.setDimlunit(isInLine ? unit - 2 : unit);
        look.setDimfrac(isInLine ? inLine : 0);
    }
    return look;
}

} // namespace

void zr::countAsDrawing(ZrDbImpDatabase& read, std::set<ZrString>& told)
{
    // A copy, as the header is overwritten below and its old values are still needed to see what
    // changed.
    const ZrDbHeader drawing = read.header();
    const bool hasOneUnit = told.contains(L"DIMUNIT"), tellsDecimalsOfAngles = told.contains(L"DIMADEC");
    const auto changed = [&](const ZrDbHeader& look) {
        return hasOneUnit ? withOneUnit(look, tellsDecimalsOfAngles) : countingAs(drawing, look);
    };
    const ZrDbObjectPointer<ZrDbSymbolTable> styles(read.table(SymbolKind::DimStyle));
    for (int i = 0; styles && i < styles->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(styles->idAt(i), ZrDb::kForWrite); style)
            style->setDimstyleData(changed(style->values()));
    read.header() = changed(drawing);
    for (const wchar_t* const name :
         {L"DIMLUNIT", L"DIMDEC", L"DIMTDEC", L"DIMFRAC", L"DIMAUNIT", L"DIMADEC"})
        if (valueIn(read.header(), name) != valueIn(drawing, name))
            told.insert(name);
}

std::unique_ptr<ZrDbDimension> zr::withOwnUnits(const ZrDbDimension& dimension, const ZrDbHeader& drawing)
{
    const ZrDbHeader look = lookOf(dimension), asRead = countingAs(drawing, ZrDbHeader());
    std::unique_ptr<ZrDbDimension> changed;
    const auto keep = [&](const wchar_t* name) {
        // What a reader arrives at anyway needs no entry, nor does what the dimension already has
        // of its own. The copy is made at the first real difference.
        if (valueIn(look, name) == valueIn(asRead, name) || hasOwnValue(dimension, name))
            return;
        if (!changed)
            changed.reset(static_cast<ZrDbDimension*>(dimension.clone()));
        setOwnValue(*changed, name, valueIn(look, name));
    };
    const bool isAngular = dimension.isAngular();
    keep(isAngular ? L"DIMAUNIT" : L"DIMLUNIT");
    if (isAngular && look.dimaunit() != asRead.dimaunit())
        keep(L"DIMADEC");
    // Between decimal units, a different number of decimals alone is no reason for values of its
    // own.
    if (std::max(look.dimlunit(), asRead.dimlunit()) > decimal && !isAngular)
        for (const wchar_t* const name : {L"DIMDEC", L"DIMFRAC"})
            keep(name);
    return changed;
}
