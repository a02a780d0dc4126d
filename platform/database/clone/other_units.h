// What comes from a drawing that counts in another unit is seen as it was there, also where a style of this
// drawing stands for its own.
#pragma once

#include <functional>
#include <map>
#include <optional>

#include "database/annotative/annotation_data.h"
#include "database/clone/dash_factor.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbObject.h"

class ZrDbBlockReference;
class ZrDbBlockTableRecord;
class ZrDbDatabase;
class ZrDbEntity;
class ZrDbPlotSettings;
class ZrGeMatrix3d;

namespace zr
{

// On paper metric drawings count millimetres, others inches, but for those whose sheets are metric
// (MEASUREMENT): a tour is drawn in feet, for A3.
double paperFactor(int unitBefore, int unit, bool isPaperMetric);
double paperFactor(int unitBefore, const ZrDbDatabase& drawing);
// What annotative blocks of a drawing count in, for others.
int unitOfSymbols(const ZrDbDatabase& drawing);
// What numbers that count in the unit are multiplied with to be those of the drawing.
double growthOfUnit(int unit, const ZrDbDatabase& drawing);
// With which new dimensions of the drawing tell lengths as others did in the unit.
ZrDbHeader valuesForLengths(const ZrDbHeader& look, int unit, const ZrDbDatabase& drawing);
// The same of how much larger than on paper annotative objects are drawn: 20:1 in meters is 1:50 in
// millimeters.
double growthOfAnnotations(int unit, const ZrDbDatabase& drawing);
// How much larger the numbers of the one block are than those of the other because it counts in another unit.
// 1 as well where its size tells that the unit is only a name.
double factorBetween(const ZrDbBlockTableRecord& block, const ZrDbBlockTableRecord& other);
// What its block shows has numbers that are so many times larger than before.
void keepSizeOfReference(ZrDbBlockReference& reference, double factor);
// They show a block of this drawing in place of another one of the same name, which may count in another
// unit, or be annotative where this isn't. They stay as large, as others here or as they were.
class SymbolsOfOthers
{
public:
    void keepSize(ZrDbBlockReference& reference, const ZrDbBlockTableRecord& blockBefore);

private:
    const AnnotationData& scalesOf(const ZrDbBlockTableRecord& block);

    std::map<ZrDbObjectId, AnnotationData> m_scales; // at which those that stood here before are seen
};
// So many times, rather than as large as before. Nothing has a size of 0.
bool isRatherLarger(double size, double before, double factor);
// The model is plotted as large as there, and the same part of it. Numbers stay where one drawing has no
// unit.
void keepPage(ZrDbPlotSettings& page, int unitBefore, const ZrDbDatabase& drawing);
// Of dashes, letters and arrowheads, and of the model in viewports and page setups.
void keepSizes(const ZrDbObject& original, ZrDbObject& copy);
// Once it has been scaled into the unit of its drawing, out of another one (INSUNITS): annotative objects are
// shown at the same scale, which may have another name here, and all tell their lengths anew.
void hasNewUnit(ZrDbEntity& entity, int unitBefore, double scale);
// It has been given scales of this drawing before that.
void countsStillIn(ZrDbEntity& entity, int unit);
// Dimensions tell them as others here do, and fields the same number as before, which the words around it may
// explain.
void tellLengthsAnew(ZrDbEntity& entity, int unitBefore);

// Those among them that tell lengths or areas, have letters or arrowheads, are annotative, or show the model,
// have the numbers of another unit for now.
void noteOtherUnit(const ZrDbObjectIdArray& entities, int unit);
void noteOtherUnitOfModel(ZrDbDatabase& drawing, int unit); // of all there, and of what shows it
void noteOtherUnitOfBlock(ZrDbBlockTableRecord& block, int unit);
// New drawings count in inches (1), and others may say nothing (0), though people draw in another unit. What
// has brought everything to its true size tells it.
std::optional<int> unsaidUnitLeftBy(int said, double factor, int now);
// If that has brought it to its true size in this drawing, it tells its lengths anew. False: it hasn't.
bool hasBeenScaled(ZrDbEntity& entity, double factor);
// What keeps a place there by its numbers: page setups, named views and coordinate systems.
ZrDbObjectIdArray placesInModel(const ZrDbDatabase& drawing);
std::vector<double> numbersOfPlace(ZrDbObjectId place);
// The same of all that is in the model: sheets, page setups and named views go on to show it as they did, but
// for those that somebody has seen to by hand. Tells the unit that it has left so.
std::optional<int> modelHasBeenScaled(
    ZrDbDatabase& drawing, const ZrGeMatrix3d& matrix,
    const std::function<bool(ZrDbObjectId view)>& follows = [](ZrDbObjectId) { return true; });

// While it lives, all that comes from the source keeps its numbers, whatever they count in there. Dimensions
// look as they did: a style here is meant for another unit.
class NumbersAsTheyAre
{
public:
    NumbersAsTheyAre(ZrDbDatabase& source, const ZrDbDatabase& destination);
    ~NumbersAsTheyAre();
    NumbersAsTheyAre(const NumbersAsTheyAre&) = delete;
    NumbersAsTheyAre& operator=(const NumbersAsTheyAre&) = delete;

private:
    ZrDbDatabase& m_source;
    const int m_unit;
    std::optional<SettledDashFactor> m_dashes;
};

} // namespace zr
