/*
 * Implements a set of object pointers and a dictionary of named objects, both walked by iterators
 * that the caller gets from newIterator. The set keeps its order in a vector and finds places by a
 * map; its iterators walk the live vector and hold back its compaction. The dictionary's iterators
 * walk a copy of the names instead and look the object up when asked. Set and dictionary must
 * outlive their iterators.
 */
#include "runtime/fold.h"
#include "runtime/text_keys.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxDictionary.h"
#include "runtime/ZrRxSet.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

ZR_RX_CLASS(ZrRxIterator, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrRxSet, L"ZrRxObject", zrrxInstantiateClass<ZrRxSet>)
ZR_RX_CLASS(ZrRxDictionary, L"ZrRxObject", zrrxInstantiateClass<ZrRxDictionary>)
ZR_RX_CLASS(ZrRxDictionaryIterator, L"ZrRxIterator", nullptr)

// Removed members leave a hole while somebody walks, so that places stay what they are.
struct ZrRxSetMembers {
    std::vector<ZrRxObject*> objects;
    std::unordered_map<const ZrRxObject*, std::size_t> places;
    int walkers = 0;

    // Compacts only when no iterator is alive and holes outweigh members: with 3 members, 15 slots
    // are the first to exceed 2 * 3 + 8 = 14. The members' places are then numbered anew.
    void closeHoles()
    {
        if (walkers > 0 || objects.size() <= 2 * places.size() + 8)
            return;
        std::erase(objects, nullptr);
        for (std::size_t i = 0; i < objects.size(); ++i)
            places[objects[i]] = i;
    }
};

namespace
{

class SetIterator : public ZrRxIterator
{
public:
    explicit SetIterator(ZrRxSetMembers& members) : m_members(members) { ++m_members.walkers; }
    ~SetIterator() override { --m_members.walkers; }

    bool done() const override { return place() >= m_members.objects.size(); }
    bool next() override
    {
        // Starts from the member shown, past holes, and is held at the end, so further calls stay
        // there.
        m_place = std::min(place() + 1, m_members.objects.size());
        return !done();
    }
    ZrRxObject* object() const override { return done() ? nullptr : m_members.objects[place()]; }

private:
    std::size_t place() const
    {
        std::size_t place = m_place;
        while (place < m_members.objects.size() && !m_members.objects[place])
            ++place;
        return place;
    }

    ZrRxSetMembers& m_members;
    std::size_t m_place = 0;
};

} // namespace

ZrRxSet::ZrRxSet() : m_members(new ZrRxSetMembers) {}

ZrRxSet::~ZrRxSet()
{
    delete m_members;
}

bool ZrRxSet::add(ZrRxObject* object)
{
    // Has to come before the size is taken as the new place, since it can shorten the vector.
    m_members->closeHoles();
    if (!object || !m_members->places.emplace(object, m_members->objects.size()).second)
        return false;
    m_members->objects.push_back(object);
    return true;
}

bool ZrRxSet::removeByPointer(const ZrRxObject* object)
{
    const auto found = m_members->places.find(object);
    if (found == m_members->places.end())
        return false;
    // The slot stays, so the places of later members and of iterators remain right.
    m_members->objects[found->second] = nullptr;
    m_members->places.erase(found);
    return true;
}

bool ZrRxSet::contains(const ZrRxObject* object) const
{
    return m_members->places.contains(object);
}

int ZrRxSet::count() const
{
    return static_cast<int>(m_members->places.size());
}

void ZrRxSet::clear()
{
    m_members->places.clear();
    // Slots are emptied but not dropped, as iterators may stand among them.
    std::fill(m_members->objects.begin(), m_members->objects.end(), nullptr);
}

ZrRxIterator* ZrRxSet::newIterator() const
{
    return new SetIterator(*m_members);
}

namespace
{

// Hash and equality of names in one dictionary.
struct Names {
    using is_transparent = void;
    // Hash and equality must treat case alike, or equal names could land in different buckets.
    ZrRxDictionary::Case letterCase;

    std::size_t operator()(const auto& name) const
    {
        return letterCase == ZrRxDictionary::Case::Ignored ? zr::FoldedKey()(name) : zr::TextKey()(name);
    }
    bool operator()(const auto& a, const auto& b) const
    {
        return letterCase == ZrRxDictionary::Case::Ignored ? zr::FoldedKey()(a, b) : zr::TextKey()(a, b);
    }
};

struct Entry {
    ZrRxObject* object;
    unsigned number; // counts what was added
};

} // namespace

struct ZrRxDictionaryEntries {
    std::unordered_map<ZrString, Entry, Names, Names> byName;
    ZrRxDictionary::Owns owns;
    ZrRxDictionary::Order order;
    unsigned added = 0;
};

namespace
{

class DictionaryIterator : public ZrRxDictionaryIterator
{
public:
    DictionaryIterator(const ZrRxDictionary& dictionary, const ZrRxDictionaryEntries& entries)
        : m_dictionary(dictionary)
    {
        std::vector<std::pair<unsigned, ZrString>> names;
        for (const auto& [name, entry] : entries.byName)
            names.emplace_back(entry.number, name);
        // Names that differ only in case go by number when sorted, and without sorting the number
        // alone decides: b, A, a added in this order to a dictionary that heeds case sorts to A,
        // a, b.
        std::sort(names.begin(), names.end(), [&entries](const auto& a, const auto& b) {
            const int order =
                entries.order == ZrRxDictionary::Order::Sorted ? a.second.compareNoCase(b.second) : 0;
            return order ? order < 0 : a.first < b.first;
        });
        for (const auto& name : names)
            m_names.push_back(name.second);
    }

    bool done() const override { return m_place >= m_names.size(); }
    bool next() override
    {
        if (!done())
            ++m_place;
        return !done();
    }
    // An object removed meanwhile gives null, though its key is still shown; a name added later
    // isn't walked.
    ZrRxObject* object() const override { return done() ? nullptr : m_dictionary.at(m_names[m_place]); }
    const wchar_t* key() const override { return done() ? nullptr : m_names[m_place].c_str(); }

private:
    const ZrRxDictionary& m_dictionary;
    std::vector<ZrString> m_names;
    std::size_t m_place = 0;
};

} // namespace

ZrRxDictionary::ZrRxDictionary(Owns owns, Order order, Case letterCase)
    : m_entries(new ZrRxDictionaryEntries{
          decltype(ZrRxDictionaryEntries::byName)(0, Names{letterCase}, Names{letterCase}), owns, order})
{
}

ZrRxDictionary::~ZrRxDictionary()
{
    if (m_entries->owns == Owns::Yes)
        for (const auto& [name, entry] : m_entries->byName)
            delete entry.object;
    delete m_entries;
}

ZrRxObject* ZrRxDictionary::at(const wchar_t* name) const
{
    const auto found = m_entries->byName.find(name);
    return found == m_entries->byName.end() ? nullptr : found->second.object;
}

// Puts, replaces or, with null, removes. The same object again keeps its entry and number; another
// one gets a new number, so after A, B and a new object for A the order of adding is B, A. An
// owning dictionary deletes the object that it replaces.
void ZrRxDictionary::atPut(const wchar_t* name, ZrRxObject* object)
{
    ZrRxObject* earlier = object == at(name) ? nullptr : remove(name);
    if (m_entries->owns == Owns::Yes)
        delete earlier;
    if (object)
        m_entries->byName.try_emplace(name, Entry{object, m_entries->added++});
}

// Even an owning dictionary deletes nothing here: the object passes to the caller.
ZrRxObject* ZrRxDictionary::remove(const wchar_t* name)
{
    const auto found = m_entries->byName.find(name);
    if (found == m_entries->byName.end())
        return nullptr;
    ZrRxObject* object = found->second.object;
    m_entries->byName.erase(found);
    return object;
}

int ZrRxDictionary::count() const
{
    return static_cast<int>(m_entries->byName.size());
}

ZrRxDictionaryIterator* ZrRxDictionary::newIterator() const
{
    return new DictionaryIterator(*this, *m_entries);
}
