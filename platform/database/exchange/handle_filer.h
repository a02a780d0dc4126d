// The data of objects whose class has no list of groups: as in drawing files, with handles in place of ids.
#pragma once

#include "database/exchange/fields.h"
#include "database/ZrDbDwgUndoFiler.h"

namespace zr
{

class HandleFiler : public ZrDbDwgUndoFiler
{
public:
    explicit HandleFiler(ObjectFinder* finder = nullptr) : ZrDbDwgUndoFiler(kFile), m_finder(finder) {}

protected:
    void writeId(ZrDbObjectId id) override
    {
        const ZrDbStub* const stub = id;
        writeUInt(stub && !stub->isErased() ? stub->handle : 0);
    }
    ZrDbObjectId readId() override
    {
        const std::uint64_t handle = readUInt();
        return handle && m_finder ? m_finder->byHandle(handle) : nullptr;
    }

private:
    ObjectFinder* m_finder;
};

} // namespace zr
