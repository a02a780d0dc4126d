// How the members of a selection set were picked, as lists for programs.
#include "selection/set_description.h"

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "selected/document_selections.h"
#include "selection/ZrEdSelectionSet.h"
#include "throat/list_errors.h"
#include "throat/named_sets.h"

namespace
{

class Description
{
public:
    // The list grows in order through put(): first one sublist for each member, then the outlines
    // from finish(). So add() has to come before finish().
    explicit Description(int flags) : m_flags(flags) {}

    void add(const ent_id& entry)
    {
        const ZrEdSelectedObject object(entry);
        // An object picked as a whole is named by its outermost entity and shown without
        // containers, unless the flags ask for nesting.
        const bool showsNesting = m_flags & DescriptionFlag::Nesting || !countsAsWhole(entry);
        zds_name name{};
        zrdbGetZdsName(name, showsNesting ? object.objectId() : entry.entity);
        put(ItemType::ListBegin);
        putShort(object.selectionMethod());
        put(RTENAME).nameValue = name;
        const long long marker = object.graphicsSystemMarker();
        // A marker of 5000000000 needs the 64-bit item, while 7 fits the 32-bit one. Without
        // LongMarkers it is narrowed to a short.
        if (m_flags & DescriptionFlag::LongMarkers && !std::in_range<std::int32_t>(marker))
            put(RTINT64).int64Value = marker;
        else if (m_flags & DescriptionFlag::LongMarkers)
            put(RTLONG).longValue = static_cast<std::int32_t>(marker);
        else
            putShort(static_cast<int>(marker));
        putPick(entry, object);
        if (showsNesting)
            putNesting(object.optionalDetails());
        put(ItemType::ListEnd);
    }

    // Windows and polygons stand once behind all members, which refer to them by number.
    resbuf* finish()
    {
        for (std::size_t i = 0; i < m_outlines.size(); ++i) {
            put(ItemType::ListBegin);
            putShort(numberOf(i));
            for (const SelectorPoint& corner : m_outlines[i]->points)
                putPoint(corner);
            put(ItemType::ListEnd);
        }
        // The caller owns the list from here on. It is null if nothing was added.
        return std::exchange(m_first, nullptr);
    }

private:
    static bool countsAsWhole(const ent_id& entry)
    {
        return entry.selector && entry.selector->type() == Selector::Nested &&
               entry.selector->leaf.matchesAny;
    }
    // Negative, and shifted by one so that the first outline doesn't become 0: index 0 gives -1,
    // index 1 gives -2.
    static int numberOf(std::size_t outline) { return -1 - static_cast<int>(outline); }

    zds_u_val& put(int type)
    {
        // The first item becomes the head, later ones are hung behind the last.
        resbuf* const item = zrutNewRb(type);
        (m_last ? m_last->next : m_first) = item;
        m_last = item;
        return item->value;
    }
    void putShort(int value) { put(RTSHORT).shortValue = static_cast<short>(value); }
    void putTriple(double x, double y, double z)
    {
        double* const point = put(RT3DPOINT).pointValue;
        point[0] = x;
        point[1] = y;
        point[2] = z;
    }

    void putPoint(const SelectorPoint& picked)
    {
        put(ItemType::ListBegin);
        putShort(picked.type);
        putTriple(picked.point.x, picked.point.y, picked.point.z);
        // The direction is left out when it is the default, straight down the z axis, so a reader
        // must expect one or two triples.
        if (picked.direction != ZrGeVector3d(0, 0, -1))
            putTriple(picked.direction.x, picked.direction.y, picked.direction.z);
        put(ItemType::ListEnd);
    }

    void putPick(const ent_id& entry, const ZrEdSelectedObject& object)
    {
        const int method = object.selectionMethod();
        if (method == Selector::Window || method == Selector::Crossing) {
            const SelectorPtr& selector = entry.selector;
            // For a nested object the window is kept in the leaf, not in the selector itself.
            const SelectorPtr& pick = selector->type() == Selector::Nested ? selector->leaf.pick : selector;
            // Compared by pointer: members picked by the same window share its record and so its
            // number.
            const auto known = std::ranges::find(m_outlines, pick);
            // An unknown outline gets the index it is about to take. With two stored, the search
            // ends at 2, which gives -3, and push_back() then puts it there.
            putShort(numberOf(static_cast<std::size_t>(known - m_outlines.begin())));
            if (known == m_outlines.end())
                m_outlines.push_back(pick);
        } else if (method == Selector::PickPoint || method == Selector::Fence) {
            for (const SelectorPoint& point : object.pickPoints())
                putPoint(point);
        }
    }

    void putNesting(const ZrEdSelectionDetails& details)
    {
        if (details.containers().isEmpty())
            return;
        const ZrGeMatrix3d& matrix = details.transform();
        // Four triples, one for each column of the matrix, without its bottom row; the containers
        // follow.
        for (int column = 0; column < 4; ++column)
            putTriple(matrix(0, column), matrix(1, column), matrix(2, column));
        for (const ZrDbObjectId container : details.containers())
            zrdbGetZdsName(put(RTENAME).nameValue, container);
    }

    const int m_flags;
    std::vector<SelectorPtr> m_outlines;
    resbuf *m_first = nullptr, *m_last = nullptr;
};

} // namespace

resbuf* selectionDescription(const ent_id& entry, int flags)
{
    Description description(flags);
    description.add(entry);
    return description.finish();
}

resbuf* selectionDescription(const ent_id& entry, const subent_id& part, int flags)
{
    // Takes the selector and marker of the part but the leaf of the entry, so that the part is
    // described as if picked by itself.
    ent_id picked(entry.entity, part.selector);
    picked.leaf = entry.leaf;
    picked.marker = part.marker;
    return selectionDescription(picked, flags);
}

int zredSSNameXEx(resbuf** list, const zds_name* name, int index, int flags)
{
    constexpr int all = -1;
    // Without a set's name the last pick is meant, and only -1 is accepted as its index.
    if (!list || (!name && index != all))
        return ListStatus::Error;
    Description description(flags);
    const SSet* const set = name ? findSelectionSet(name) : nullptr;
    if (!name) {
        if (const DocumentSelections* selections = documentSelections(); selections && selections->lastPick)
            description.add(ent_id({}, selections->lastPick));
    } else if (set && index < 0) {
        // Any negative index describes all members, not just -1.
        for (const ent_id& entry : *set)
            description.add(entry);
    } else if (const int place = set ? set->get_nth(index) : -1; place >= 0) {
        description.add(set->at(place));
    }
    *list = description.finish();
    // An unknown set or an index without a member still counts as success, with a null list.
    return ListStatus::Normal;
}

int zredSSNameX(resbuf** list, const zds_name* name, int index)
{
    // Without flags, markers are shorts and whole objects show no containers.
    return zredSSNameXEx(list, name, index, 0);
}
