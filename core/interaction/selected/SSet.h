// Selected objects, in the order in which they were selected.
//
//     for (const ent_id& entry : set)
//         …
//
// Places are counted from 0 and never move: a deleted entry leaves an empty place, which walks pass over, as
// they pass over objects that undo has taken away. So entries may be deleted during a walk. A set is ready
// from the start; what it answers is good until it changes.
#pragma once

#include "selected/picking_record.h"

class SSet
{
public:
    explicit SSet(bool withIndex = true); // without one nothing is found again: only for lists
    SSet(const SSet& other);              // without its custom highlights
    SSet(SSet&& other) noexcept;
    SSet& operator=(const SSet& other);
    SSet& operator=(SSet&& other) noexcept; // the other is empty then
    ~SSet();

    // Adding. The place of the entry; −1: that is no object.
    int add(ZrDbObjectId entity, bool highlight = false); // the old place when it is there
    bool addMultiple(const ZrDbObjectIdArray& entities, bool highlight);
    int apnd(ZrDbObjectId entity, const SelectorPtr& selector, bool highlight); // also a second time
    int apnd(const ent_id& entry, const SelectorPtr& selector, bool highlight);
    int grow(ent_id entry);                     // as it is, also a second time
    void write(int place, const ent_id& entry); // there, also where one was deleted
    void reserve(int count);

    // Deleting
    int del(const ent_id& entry, bool unhighlight); // its former place, or −1
    void del_ind(int place, bool unhighlight);
    void wipe(bool unhighlight);
    void term() { wipe(false); }

    // Reading
    int find(const ent_id& entry) const; // −1: not there
    int find(ZrDbObjectId entity) const { return find(ent_id(entity)); }
    const ent_id& at(int place) const;    // also an empty place
    const ent_id* next(int& place) const; // begin with −1; null at the end
    const ent_id* prev(int& place) const; // begin with −1; null at the start
    int get_nth(int n) const;             // the place of the n-th entry; −1: there are fewer
    bool is_empty() const;
    int node_count() const; // places, also empty ones
    int count() const;      // entries
    ZrDbObjectIdArray ids() const;
    int countWithSubents() const; // a part counts as much as a whole object
    int countWithGroups() const;  // and so does a group, where the user sees groups as one
    bool has_subents() const;
    bool isContainedIn(const SSet& other) const; // with its parts; false for an empty set
    bool subentIn(const ent_id& entry) const;    // they share a part

    class Walk
    {
    public:
        Walk(const SSet& set, const ent_id* entry, int place) : m_set(set), m_entry(entry), m_place(place) {}
        const ent_id& operator*() const { return *m_entry; }
        const ent_id* operator->() const { return m_entry; }
        int place() const { return m_place; }
        Walk& operator++()
        {
            m_entry = m_set.next(m_place);
            return *this;
        }
        bool operator!=(const Walk& other) const { return m_entry != other.m_entry; }

    private:
        const SSet& m_set;
        const ent_id* m_entry;
        int m_place;
    };
    Walk begin() const { return ++Walk(*this, nullptr, -1); }
    Walk end() const { return {*this, nullptr, -1}; }

    // What can be seen of them in the current viewport, in display coordinates. False: nothing.
    bool pextents(ZrGePoint2d& low, ZrGePoint2d& high) const;

    // Combining
    void plus(const SSet& other); // what is in both is there twice then, see make_unique
    void minus(const SSet& other);
    void make_unique(); // parts of one entity come together

    // Parts of entities
    void addSubentitySelection(int place, const subent_id& part);
    void removeSubentitySelections(int place, const std::vector<subent_id>& parts, bool unhighlight);
    bool addSubentitySelectionMultiple(const ZrArray<ZrDbFullSubentPath>& paths);
    bool removeSubentitySelectionMultiple(const ZrArray<ZrDbFullSubentPath>& paths, bool unhighlight);

    // Highlighting. An entry shows its parts, its custom paths, or all of it.
    void draw(bool highlighted) const;
    void highlight(int place, bool highlighted) const;
    void addCustomHighlight(int place, const ZrDbFullSubentPath& path);
    std::vector<ZrDbFullSubentPath> getCustomHighlight(int place) const;
    void removeCustomHighlight(int place);

    // Takes out what the mask's reasons refuse, and tells the user why. False: nothing is left.
    bool chkreject(int mask, bool unhighlight);

private:
    struct State;
    std::shared_ptr<State> m; // copies share it until one of them changes

    State& own();
};

// What the objects show when they are selected, for whoever has no set.
void highlightEntry(const ent_id& entry, bool highlighted);
