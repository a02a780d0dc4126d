// How dimensions, leaders and tolerances look: as their style says, and values of their own.
#pragma once

#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"

class ZrDbDimStyleTableRecord;
class ZrDbSymbolTable;

namespace zr
{

// Programs and files keep own values in extended data, as a list "DSTYLE" of group codes and values. A null
// style is the drawing's current one.
ZrDbHeader lookOf(const ZrDbEntity& entity, ZrDbStub* style);
const ZrDbHeader& valuesOfStyle(const ZrDbEntity& entity, ZrDbStub* style); // without its own ones
ZrDbObjectId styleInUse(const ZrDbEntity& entity); // which may be that for its kind; null: it has none
// That style has changed, and the entity goes on looking as before.
void keepLook(ZrDbEntity& entity, const ZrDbHeader& before, const ZrDbHeader& now);
bool hasOwnValue(const ZrDbEntity& entity, const wchar_t* variable);
double scaleOf(const ZrDbHeader& look);             // of letters and arrowheads; never 0
void enlargeSizes(ZrDbHeader& look, double factor); // all that the scale multiplies
// The same, in values of its own.
Zorv::ErrorStatus enlargeSizes(ZrDbEntity& entity, ZrDbStub* style, double factor);
double sizeOfLetters(const ZrDbEntity& entity); // and arrowheads; 0: it has none that a style says
// Those with a height of their own, which stands as a code in the text of a dimension or tolerance.
void enlargeWords(ZrDbEntity& entity, double factor);
// A part of a scaled block that has come out of it: letters and arrowheads stay as large as they were seen.
// Annotative ones were so many times larger than on the sheet before; another unit may have changed that.
void enlargeAsSeen(ZrDbEntity& part, double factor, double annotationFactorBefore);
Zorv::ErrorStatus setOwnValue(ZrDbEntity& entity, const wchar_t* variable, const ZrDbHeaderValue& value);
void leaveToStyle(ZrDbEntity& entity, const wchar_t* variable); // it has no value of its own any more
// A text style may say how high letters are, whatever the dimension says. 0: it doesn't.
double fixedHeight(const ZrDbDimension& dimension);
void fixHeight(ZrDbDimension& dimension, double height); // by another style
// Records that own values name by handle go along into files and other drawings.
void writeOwnRecords(ZrDbDwgFiler& filer, const ZrDbEntity& entity);
void readOwnRecords(ZrDbDwgFiler& filer, ZrDbEntity& entity);
void copyOwnValues(const ZrDbEntity& from, ZrDbEntity& to); // also of objects that have none
ZrDbStub* usedDimensionStyle(const ZrDbEntity& entity, ZrDbStub* style);
bool isDimensionStyle(ZrDbObjectId id);
// A style may have others for single kinds of dimensions: its name, "$", and the number of the kind. They go
// with it, whatever becomes of it.
constexpr int kindsWithStyles = 8;
ZrDbObjectId styleForKind(ZrDbStub* style, int kind); // null: it has none
ZrDbObjectIdArray stylesForKinds(const ZrDbDimStyleTableRecord& style);
ZrDbObjectId styleForAllKinds(const ZrDbSymbolTable& table, const ZrString& nameOfOne); // null: it is none
// Lists and files keep the character between whole and decimals by its number. 0, or none: as LUNITS has it.
int numberOfSeparator(const ZrString& separator);
ZrString separatorOf(long long number);

struct Inspection;
Zorv::ErrorStatus keepInspection(ZrDbDimension& dimension, const Inspection& inspection); // beside them

} // namespace zr
