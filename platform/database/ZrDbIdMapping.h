// What became of what when objects were copied.
#pragma once

#include <cstdint>
#include <vector>

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

struct ZrDbIdPair {
    ZrDbObjectId key;       // the original
    ZrDbObjectId value;     // what stands for it now
    bool isCloned = true;   // else the value was there before
    bool isPrimary = false; // the caller asked for it by name; others came along
};

namespace ZrDb
{

enum DeepCloneType : int { kDcCopy = 1, kDcCheckOut = 2, kDcCheckIn = 3, kDcInsert = 4, kDcWblock = 5 };

// When the other drawing has a record of that name.
enum DuplicateRecordCloning : int {
    kDrcKeep = 1,    // its own one counts
    kDrcReplace = 2, // gets what the copied one has
    // The copies stand for records of a referenced drawing, as "reference|name". Those that stand already
    // follow it, but for layers whose look the user keeps (VISRETAIN).
    kDrcDependent = 3,
    kDrcNewName = 4 // the copy takes a free name
};

} // namespace ZrDb

class ZrDbIdMapping
{
public:
    bool assign(const ZrDbIdPair& pair);       // true: the key is new; else it has the new value
    bool compute(ZrDbIdPair& pair) const;      // by its key
    ZrDbObjectId find(ZrDbObjectId key) const; // null: it wasn't copied
    bool del(ZrDbObjectId key);
    const std::vector<ZrDbIdPair>& pairs() const { return m_pairs; } // in order; deleted ones have no key

    // Of the copying that runs or ran.
    ZrDb::DeepCloneType deepCloneContext() const { return m_context; }
    void setDeepCloneContext(ZrDb::DeepCloneType context) { m_context = context; }
    ZrDb::DuplicateRecordCloning duplicateRecordCloning() const { return m_cloning; }
    void setDuplicateRecordCloning(ZrDb::DuplicateRecordCloning cloning) { m_cloning = cloning; }
    const ZrString& referenceName() const { return m_referenceName; } // with kDrcDependent
    void setReferenceName(const ZrString& name) { m_referenceName = name; }
    // Of a referenced drawing only what is seen where that is shown: neither its overlays, nor references
    // through which it would show itself.
    bool leavesUnseen() const { return m_leavesUnseen; }
    void leaveUnseen() { m_leavesUnseen = true; }
    ZrDbDatabase* destDb() const { return m_destination; }
    void setDestDb(ZrDbDatabase* database) { m_destination = database; }

private:
    std::size_t slotOf(ZrDbObjectId key) const; // where it stands, or may
    const ZrDbIdPair* pairOf(ZrDbObjectId key) const;

    std::vector<ZrDbIdPair> m_pairs;
    std::vector<std::uint32_t> m_slots; // a power of two; the pair's place, counted from 1; 0: free
    ZrDb::DeepCloneType m_context = ZrDb::kDcCopy;
    ZrDb::DuplicateRecordCloning m_cloning = ZrDb::kDrcKeep;
    ZrString m_referenceName;
    bool m_leavesUnseen = false;
    ZrDbDatabase* m_destination = nullptr;
};

class ZrDbIdMappingIter
{
public:
    explicit ZrDbIdMappingIter(const ZrDbIdMapping& map) : m_pairs(map.pairs()) { skip(); }
    void start()
    {
        m_at = 0;
        skip();
    }
    bool done() const { return m_at >= m_pairs.size(); }
    void next()
    {
        ++m_at;
        skip();
    }
    bool getMap(ZrDbIdPair& pair) const
    {
        if (!done())
            pair = m_pairs[m_at];
        return !done();
    }

private:
    void skip()
    {
        while (!done() && m_pairs[m_at].key.isNull())
            ++m_at;
    }

    const std::vector<ZrDbIdPair>& m_pairs;
    std::size_t m_at = 0;
};
