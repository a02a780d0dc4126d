/*
 * Reads, checks and rewrites the records in which a hatch keeps its pattern lines and outlines for
 * one scale. A record is a chain of values: some fields, then the run of pattern codes, then the
 * outlines. originOfPatterns turns the lines of all records into the one point from which the
 * pattern grows, or finds that there is none. suitsHatch and rewriteHatch compare three states of
 * the outlines: those in the record, those the hatch came with and those it has now. The latter
 * two pass through outlinesIn, so that they are collected by the same rules.
 */
#include "database/exchange/scales/hatches_at_scales.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "database/annotation_scales.h"
#include "database/classic_lists.h"
#include "database/exchange/kinds/hatch_fields.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/others/originals.h"
#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"

namespace zr
{

namespace
{

constexpr int linesCode = 78, scaleCode = 40;

bool isOfPattern(int code)
{
    constexpr int angle = 53, firstOfPlace = 43, lastOfPlace = 46, dashes = 79, dash = 49;
    return code == linesCode || code == angle || (code >= firstOfPlace && code <= lastOfPlace) ||
           code == dashes || code == dash;
}

// Gives the first item of the pattern, or null if the list has none. The template serves const and
// mutable chains alike.
template <class Item> Item* patternIn(Item* list)
{
    while (list && !isOfPattern(list->restype))
        list = list->next;
    return list;
}

// Stops at the first code that is not of the pattern, so the pattern must be one unbroken run.
// Null in gives null out, which makes the loop in linesIn empty for a record without a pattern.
template <class Item> Item* behindPattern(Item* item)
{
    while (item && isOfPattern(item->restype))
        item = item->next;
    return item;
}

// Each angle (53) opens a new line, and the codes behind it fill that line until the next angle.
// Angles are in degrees in the record and in radians here.
ZrDbHatchLines linesIn(const resbuf* record)
{
    ZrDbHatchLines lines;
    const resbuf* const pattern = patternIn(record);
    for (const resbuf *item = pattern, *end = behindPattern(pattern); item != end; item = item->next) {
        const double value = item->value.realValue;
        if (item->restype == 53)
            lines.emplace_back().angle = value * degree;
        // Whatever stands before the first angle, such as the count of lines (78), has no line to
        // go to.
        if (lines.empty())
            continue;
        ZrGiHatchPattern::Line& line = lines.back();
        switch (item->restype) {
        case 43: line.baseX = value; break;
        case 44: line.baseY = value; break;
        case 45: line.offsetX = value; break;
        case 46: line.offsetY = value; break;
        case 49: line.dashes.push_back(value); break;
        default: break;
        }
    }
    return lines;
}

// Their numbers in order.
struct Outlines {
    std::vector<double> places, sizes;
    std::vector<std::int64_t> counts; // of the corners or edges of each
};

// Takes the numbers between the first 91 and the next 75. Reals below 30 are coordinates, reals
// from 40 on are sizes, and those from 30 to 39 are heights and left out. An outline with 93 = 4
// and four corners in 10 and 20 gives one count and eight places.
Outlines outlinesIn(std::string_view groups) // of a hatch, as a binary file has them
{
    constexpr int firstCode = 91, behindCode = 75, countCode = 93, heightCode = 30;
    Outlines outlines;
    GroupReader reader(groups);
    Group group;
    while (reader.next(group) && group.code != firstCode) {
    }
    while (reader.next(group) && group.code != behindCode)
        if (group.code == countCode)
            outlines.counts.push_back(group.integer);
        else if (group.kind == GroupKind::Real && group.code < heightCode)
            outlines.places.push_back(group.real);
        else if (group.kind == GroupKind::Real && group.code >= scaleCode)
            outlines.sizes.push_back(group.real);
    return outlines;
}

// Writes the loops into memory in binary form and reads them back, so that they can be compared
// number by number with those of the original.
Outlines outlinesOf(const ZrDbHatch& hatch)
{
    GroupWriter written(true, 16);
    FieldWriter fields(written);
    writeLoops(fields, *hatch.impHatch());
    return outlinesIn(written.written());
}

// Holds pointers into the chain, not copies: the record must outlive this object, and become
// changes the record through them.
struct OutlinesInRecord {
    std::vector<double*> places, sizes;
    std::vector<std::int64_t> integers;

    explicit OutlinesInRecord(resbuf* record)
    {
        resbuf* item = behindPattern(patternIn(record));
        while (item && zrutValueKind(item->restype) != ValueKind::Point) // which belongs to the pattern
            item = item->next;
        // Steps on before it looks, which skips the point at which the loop above stopped.
        while (item && (item = item->next))
            if (const ValueKind kind = zrutValueKind(item->restype); kind == ValueKind::Point)
                places.insert(places.end(), {&item->value.pointValue[0], &item->value.pointValue[1]});
            else if (kind == ValueKind::Real)
                sizes.push_back(&item->value.realValue);
            else if (kind == ValueKind::Short || kind == ValueKind::Long)
                integers.push_back(kind == ValueKind::Short ? item->value.shortValue : item->value.longValue);
    }
    // Changes nothing unless the numbers fit one to one, since a partial copy would mix two
    // shapes.
    void become(const Outlines& other) const
    {
        if (!areLike(other))
            return;
        for (std::size_t i = 0; i < places.size(); ++i)
            *places[i] = other.places[i];
        for (std::size_t i = 0; i < sizes.size(); ++i)
            *sizes[i] = other.sizes[i];
    }
    // The record's integers include more than counts of corners, so the counts need only occur
    // among them in order. With counts 4, 1 and integers 1, 7, 4, 0, 1 the first two are passed
    // over, 4 and the last 1 match, and all counts are found.
    bool areLike(const Outlines& other) const
    {
        auto next = other.counts.begin(); // among what else is counted
        for (const std::int64_t each : integers)
            next += next != other.counts.end() && *next == each;
        return places.size() == other.places.size() && sizes.size() == other.sizes.size() &&
               next == other.counts.end();
    }
};

// The tolerance is relative for large numbers and absolute near zero: about 0.001 at 1000, and
// 0.000001 at 0.
bool areNear(double a, double b)
{
    constexpr double rounding = 1e-6;
    return std::abs(a - b) <= rounding * (1 + std::abs(a));
}

// Then others' records are right about it, in whatever form they say it.
bool hasOutlinesAsTheyCame(const ZrDbHatch& hatch, const Outlines& now)
{
    const std::vector<double> before = outlinesIn(numbersOfOriginal(hatch)).places;
    return !before.empty() && std::ranges::equal(before, now.places, areNear);
}

// The point that stays where it is.
ZrGePoint2d centreOfGrowth(const ZrGiHatchPattern::Line& line, const ZrGiHatchPattern::Line& grown,
                           double factor)
{
    return {(grown.baseX - line.baseX * factor) / (1 - factor),
            (grown.baseY - line.baseY * factor) / (1 - factor)};
}

// Angles stay as they are, offsets and dashes are multiplied, and base points move away from the
// origin by the factor.
bool isGrown(const ZrGiHatchPattern::Line& line, const ZrGiHatchPattern::Line& grown, double factor,
             ZrGePoint2d origin)
{
    return areNear(line.angle, grown.angle) && areNear(line.offsetX * factor, grown.offsetX) &&
           areNear(line.offsetY * factor, grown.offsetY) &&
           areNear(origin.x + (line.baseX - origin.x) * factor, grown.baseX) &&
           areNear(origin.y + (line.baseY - origin.y) * factor, grown.baseY) &&
           std::ranges::equal(line.dashes, grown.dashes,
                              [&](double a, double b) { return areNear(a * factor, b); });
}

// A scale of 0.02 gives 50. If the scale can't be opened, 1 is used.
double enlargementAt(const ScaleRecord& record)
{
    const ZrDbObjectPointer<ZrDbScale> scale(record.scale());
    return scale ? 1 / scale->scale() : 1;
}

} // namespace

// The hatch's own lines are taken to be those of the first record, and the factors are relative to
// it: 100 against 50 is 2. The origin is worked out from the first line alone, then every line of
// every record has to confirm it. A hatch without lines keeps its own origin.
std::optional<ZrGePoint2d> originOfPatterns(const ZrDbHatch& hatch,
                                            const std::vector<std::unique_ptr<ScaleRecord>>& records)
{
    const auto first = std::ranges::find_if(records, [](const auto& each) { return each->isFirst(); });
    if (first == records.end())
        return {};
    const ZrDbHatchLines& lines = hatch.impHatch()->lines;
    const auto factorOf = [&](const ScaleRecord& record) {
        return enlargementAt(record) / enlargementAt(**first);
    };
    // Stays if all factors are 1, for then the records can't tell it.
    ZrGePoint2d origin = hatch.originPoint();
    for (const auto& each : records)
        if (const ZrDbHatchLines grown = linesIn(each->fields());
            !lines.empty() && !grown.empty() && factorOf(*each) != 1)
            origin = centreOfGrowth(lines.front(), grown.front(), factorOf(*each));
    const bool areAll = lines.empty() || std::ranges::all_of(records, [&](const auto& each) {
                            return std::ranges::equal(
                                lines, linesIn(each->fields()), [&](const auto& line, const auto& grown) {
                                    return isGrown(line, grown, factorOf(*each), origin);
                                });
                        });
    return areAll ? std::optional(origin) : std::nullopt;
}

// The entity must be a hatch, as the cast isn't checked. A record without outlines suits any
// hatch; otherwise the numbers must fit the present outlines, or those must still lie where they
// came.
bool suitsHatch(const ZrDbXrecord& record, const ZrDbEntity& entity)
{
    const auto& hatch = static_cast<const ZrDbHatch&>(entity);
    const ValueList fields = fieldsOfForeign(record);
    const OutlinesInRecord its(fields.get());
    const Outlines outlines = outlinesOf(hatch);
    return (its.places.empty() && its.sizes.empty()) || its.areLike(outlines) ||
           hasOutlinesAsTheyCame(hatch, outlines);
}

// Outlines are replaced only if they have changed since the hatch came. That has to happen before
// the chain is cut below, because they are found from the pattern onwards.
void rewriteHatch(FieldWriter& f, resbuf* record, const SeenAtScale& seen)
{
    const auto& hatch = static_cast<const ZrDbHatch&>(seen.shown);
    if (const Outlines outlines = outlinesOf(hatch); !hasOutlinesAsTheyCame(hatch, outlines))
        OutlinesInRecord(record).become(outlines);
    if (hatch.impHatch()->lines.empty()) // it is filled
        return writeForeignFields(f.out, record);
    resbuf* last = record; // before the pattern
    while (last->next && !isOfPattern(last->next->restype))
        last = last->next;
    // Cuts the chain, so that the next call writes only what precedes the pattern. The caller's
    // record stays cut.
    const ValueList pattern(std::exchange(last->next, nullptr));
    writeForeignFields(f.out, record);
    if (pattern)
        writeLines(f, hatch.impHatch()->lines);
    resbuf* const rest = behindPattern(pattern.get());
    // A 40 right behind the pattern is its scale, which must agree with the lines just written.
    if (rest && rest->restype == scaleCode)
        rest->value.realValue = hatch.patternScale();
    writeForeignFields(f.out, rest);
}

} // namespace zr
