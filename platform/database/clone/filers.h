// Filers that look at an object's references, or change them on the way.
#pragma once

#include <vector>

#include "database/ZrDbDwgUndoFiler.h"
#include "database/ZrDbIdMapping.h"

namespace zr
{

// What an object can't do without.
class HardReferences : public ZrDbOwnerFiler
{
public:
    HardReferences() = default;
    explicit HardReferences(ZrDbObjectId object); // none if that can't be opened
    int filerType() const override { return kHardReferences; }
    void writeHardOwnershipId(ZrDbObjectId id) override { add(owned, id); }
    void writeHardPointerId(ZrDbObjectId id) override { add(pointers, id); }

    std::vector<ZrDbStub*> owned, pointers;

private:
    static void add(std::vector<ZrDbStub*>& list, ZrDbStub* stub)
    {
        if (stub)
            list.push_back(stub);
    }
};

// Writes an object as its copy is to be.
class TranslatingFiler : public ZrDbDwgUndoFiler
{
public:
    // `ofOriginal`: what the original owns isn't the copy's. What lies in another drawing stays behind.
    TranslatingFiler(const ZrDbIdMapping& map, const ZrDbImpDatabase& destination, bool ofOriginal)
        : ZrDbDwgUndoFiler(kTranslation), m_map(map), m_destination(destination), m_ofOriginal(ofOriginal)
    {
    }
    void writeHardOwnershipId(ZrDbObjectId id) override { writeOwned(id); }
    void writeSoftOwnershipId(ZrDbObjectId id) override { writeOwned(id); }

    // What the one holds becomes the contents of the other, which may be the same.
    bool pass(const ZrDbObject& from, ZrDbObject& to);

protected:
    void writeId(ZrDbObjectId id) override;

private:
    void writeOwned(ZrDbObjectId id);

    const ZrDbIdMapping& m_map;
    const ZrDbImpDatabase& m_destination;
    const bool m_ofOriginal;
};

} // namespace zr
