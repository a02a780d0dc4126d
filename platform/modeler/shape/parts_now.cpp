/*
 * Tells which faces, edges and corners of an earlier shape live on as which ones in a later shape.
 * A table has one list for each old number, with the new numbers that came from it. partsNow
 * follows the sources kept with the later shape's numbers back to the earlier shape, joining table
 * to table on the way; where they don't lead there, it compares the two shapes instead.
 */
#include "modeler/parts_now.h"

#include <algorithm>
#include <cstddef>

#include "modeler/shape.h"
#include "modeler/shape/same_parts.h"

namespace zr
{
namespace
{

using NewNumbers = PartsNow::Numbers;

NewNumbers unchanged(std::size_t count)
{
    NewNumbers all;
    for (int number = 0; number < static_cast<int>(count); ++number)
        all.push_back({number});
    return all;
}

// The union for each old number, in which nothing is listed twice. The resize comes first, since
// others may be the longer one.
void add(NewNumbers& all, const NewNumbers& others)
{
    all.resize(std::max(all.size(), others.size()));
    for (std::size_t old = 0; old < others.size(); ++old)
        for (const int each : others[old])
            if (!std::ranges::count(all[old], each))
                all[old].push_back(each);
}

void add(PartsNow& all, const PartsNow& others)
{
    add(all.faces, others.faces);
    add(all.edges, others.edges);
    add(all.corners, others.corners);
    add(all.blends, others.blends);
}

// Joins two steps: with first[0] = {1, 2}, second[1] = {3} and second[2] = {3, 4}, part 0 ends as
// {3, 4}. Each number in first has to be an index of second.
NewNumbers led(const NewNumbers& first, const NewNumbers& second)
{
    NewNumbers all(first.size());
    for (std::size_t old = 0; old < first.size(); ++old)
        for (const int between : first[old])
            for (const int now : second[static_cast<std::size_t>(between)])
                if (!std::ranges::count(all[old], now))
                    all[old].push_back(now);
    return all;
}

// Goes back through the sources until one has the very numbers of before, then joins the steps on
// the return. Several ways back are united; null means that none leads there.
std::optional<PartsNow> recorded(const PartNumbers& before, const PartNumbers& after)
{
    std::optional<PartsNow> all;
    for (const PartNumbers::Source& source : after.sources) {
        // Sources are held weakly, and one whose numbers are gone is passed over.
        const std::shared_ptr<const PartNumbers> from = source.numbers.lock();
        if (!from)
            continue;
        std::optional<PartsNow> now;
        if (from.get() == &before)
            now = source.now;
        else if (const auto first = recorded(before, *from))
            now = led(*first, source.now);
        if (now && all)
            add(*all, *now);
        else if (now)
            all = std::move(now);
    }
    return all;
}

} // namespace

PartsNow unchangedParts(const Shape& shape)
{
    const ShapeTables& tables = shape.tables();
    return {unchanged(tables.faces.size()), unchanged(tables.edges.size()), unchanged(tables.vertices.size()),
            NewNumbers(tables.edges.size())};
}

PartsNow led(const PartsNow& first, const PartsNow& second)
{
    // Blends are listed by old edge but name faces. This covers edges that the first step left as
    // edges and the second one blended.
    PartsNow all{led(first.faces, second.faces), led(first.edges, second.edges),
                 led(first.corners, second.corners), led(first.edges, second.blends)};
    // Those blended in the first step already are faces, so they go on as faces do.
    add(all.blends, led(first.blends, second.faces));
    return all;
}

std::vector<PartsNow> partsOfGiven(const std::vector<SharedShape>& given, const Shape& made)
{
    std::vector<const PartNumbers::Source*> sources; // copies have the same numbers, and each its own record
    for (const PartNumbers::Source& source : made.numbers()->sources)
        sources.push_back(&source);
    std::vector<PartsNow> all;
    for (const SharedShape& shape : given) {
        const auto own = std::ranges::find_if(sources, [&](const PartNumbers::Source* source) {
            return source->numbers.lock() == shape->numbers();
        });
        // One shape without a source empties the whole answer, so a result that isn't empty
        // matches given place by place.
        if (own == sources.end())
            return {};
        all.push_back((*own)->now);
        sources.erase(own);
    }
    return all;
}

std::optional<PartsNow> partsNow(const Shape& before, const Shape& after)
{
    if (before.numbers() == after.numbers())
        return unchangedParts(before);
    if (std::optional<PartsNow> now = recorded(*before.numbers(), *after.numbers()))
        return now;
    return isNumberedAlike(before, after) ? std::optional(unchangedParts(before)) : std::nullopt;
}

} // namespace zr
