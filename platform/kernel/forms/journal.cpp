/*
 * Follows faces, edges and corners through the steps of modelling, so that a result can say which
 * of its parts came from which part of the bodies given. The first Journal on a thread becomes the
 * current one, and those made while it lives write into it and read from it. Steps tell it links
 * from old parts to new ones, and keepWith walks these at the end, so it has to run before the
 * first Journal goes.
 */
#include "kernel/forms/journal.h"

#include <algorithm>
#include <memory>

#include <BRepBuilderAPI_Copy.hxx>
#include <TopExp.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

namespace zr::kernel
{
namespace
{
class NumbersOf
{
public:
    explicit NumbersOf(const std::vector<TopoDS_Shape>& parts)
    {
        for (const TopoDS_Shape& part : parts)
            m_numbers.Bind(part, m_numbers.Extent());
    }
    void addTo(std::vector<int>& numbers, const TopoDS_Shape& part) const
    {
        // Parts that aren't in the result, such as those of steps in between, add nothing.
        if (const int* const number = m_numbers.Seek(part))
            numbers.push_back(*number);
    }

private:
    TopTools_DataMapOfShapeInteger m_numbers;
};

// Attempts that came to nothing may have told of the part, too: these lead nowhere.
template <class Visit>
void followAll(const TopTools_DataMapOfShapeListOfShape& links, const TopoDS_Shape& part, const Visit& visit)
{
    // A part may be linked to itself or back to an earlier one; without this the walk would never
    // end. The start is visited too, so a part that no step touched still finds itself in the
    // result.
    TopTools_MapOfShape known;
    std::vector<TopoDS_Shape> reached{part};
    while (!reached.empty()) {
        const TopoDS_Shape next = reached.back();
        reached.pop_back();
        if (!known.Add(next))
            continue;
        visit(next);
        if (const TopTools_ListOfShape* const now = links.Seek(next))
            reached.insert(reached.end(), now->begin(), now->end());
    }
}
} // namespace

static std::vector<TopoDS_Shape> facesIn(const NumberedBody& body)
{
    const std::vector<TopoDS_Face> faces = facesOf(body.body);
    return {faces.begin(), faces.end()};
}

// One for each thread, so bodies can be worked on side by side without mixing their links.
thread_local Journal* Journal::current = nullptr;

Journal::Journal() : m_isFirst(!current)
{
    if (m_isFirst)
        current = this;
}

Journal::~Journal()
{
    if (m_isFirst)
        current = nullptr;
}

std::vector<TopoDS_Shape> Journal::partsToldOf(const TopoDS_Shape& body)
{
    std::vector<TopoDS_Shape> parts;
    for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX}) {
        TopTools_IndexedMapOfShape all;
        TopExp::MapShapes(body, kind, all);
        parts.insert(parts.end(), all.cbegin(), all.cend());
    }
    return parts;
}

void Journal::link(Links& links, const TopoDS_Shape& part, const TopTools_ListOfShape& now)
{
    // A part that became nothing gets no entry, so the walk simply ends there. Otherwise new links
    // join the earlier ones, as a face may be split in several steps.
    if (now.IsEmpty())
        return;
    if (!links.IsBound(part))
        links.Bind(part, {});
    for (const TopoDS_Shape& each : now)
        links.ChangeFind(part).Append(each);
}

void Journal::replace(const TopoDS_Shape& part, const TopoDS_Shape& now)
{
    TopTools_ListOfShape single;
    if (!now.IsNull())
        single.Append(now);
    if (current)
        link(current->m_now, part, single);
}

void Journal::tell(const TopoDS_Shape& given, const std::function<TopoDS_Shape(const TopoDS_Shape&)>& change)
{
    if (current)
        for (const TopoDS_Shape& part : partsToldOf(given))
            replace(part, change(part));
}

void Journal::tell(const NumberedBody& before, const NumberedBody& now)
{
    if (!current)
        return;
    const auto linkAll = [](const std::vector<TopoDS_Shape>& old, const std::vector<TopoDS_Shape>& later) {
        // Parts are paired by their place in the lists, so both bodies must number them alike.
        // Where one list is longer, its surplus gets no link.
        for (std::size_t i = 0; i < std::min(old.size(), later.size()); ++i)
            replace(old[i], later[i]);
    };
    linkAll(facesIn(before), facesIn(now));
    linkAll(before.edges, now.edges);
    linkAll(before.corners, now.corners);
}

void Journal::keepWith(const Shape& result, const std::vector<SharedShape>& given) const
{
    const Links &later = current->m_now, &made = current->m_made;
    const NumberedBody now = keptBodyOf(result).parts();
    const NumbersOf faces(facesIn(now)), edges(now.edges), corners(now.corners);
    const auto followed = [&](const std::vector<TopoDS_Shape>& parts, const NumbersOf& numbers) {
        PartsNow::Numbers all;
        // Each old part gets its list even if it stays empty, so that places in the outer list
        // match the numbering before.
        for (const TopoDS_Shape& part : parts)
            followAll(later, part, [&, own = &all.emplace_back()](const TopoDS_Shape& each) {
                numbers.addTo(*own, each);
            });
        return all;
    };
    // Goes from an edge to what became of it, from there to the faces made out of it, and on to
    // what became of those: if edge A became B, B made face F and F became G, A gets the number of
    // G.
    const auto blendsOf = [&](const std::vector<TopoDS_Shape>& parts) {
        PartsNow::Numbers all;
        for (const TopoDS_Shape& part : parts) {
            std::vector<int>& own = all.emplace_back();
            followAll(later, part, [&](const TopoDS_Shape& edge) {
                if (const TopTools_ListOfShape* const blends = made.Seek(edge))
                    for (const TopoDS_Shape& blend : *blends)
                        followAll(later, blend, [&](const TopoDS_Shape& each) { faces.addTo(own, each); });
            });
        }
        return all;
    };
    const auto hasAny = [](const PartsNow::Numbers& all) {
        return std::ranges::any_of(all, [](const std::vector<int>& each) { return !each.empty(); });
    };
    const auto numbers = std::make_shared<PartNumbers>();
    bool isKnown = false;
    for (const SharedShape& shape : given) {
        // A result that is itself among the given shapes is left as it is, without new numbers.
        if (shape.get() == &result)
            return;
        const NumberedBody& before = keptBodyOf(*shape).parts();
        numbers->sources.push_back({shape->numbers(),
                                    {followed(facesIn(before), faces), followed(before.edges, edges),
                                     followed(before.corners, corners), blendsOf(before.edges)}});
        isKnown = isKnown || hasAny(numbers->sources.back().now.faces);
    }
    if (isKnown) // else a step wasn't told
        result.setNumbers(numbers);
}

TopoDS_Shape copyOf(const TopoDS_Shape& body)
{
    BRepBuilderAPI_Copy copy(body);
    // A copy shares no parts with its original, so untold, every trail would end here.
    Journal::tell(body, copy);
    return copy.Shape();
}
} // namespace zr::kernel
