// The data of objects whose class has no list of groups: as in drawing files, with handles in place of ids.
#pragma once

#include "database/exchange/fields.h"
#include "database/file/object_filer.h"

namespace zr
{

// Of ZrDbProxyObject: the bytes of an unknown object are as in a drawing file (HandleFiler::setOwnHandle).
inline constexpr int ownHandleVersion = 2;

class HandleFiler : public ZrDbDwgUndoFiler
{
public:
    explicit HandleFiler(ObjectFinder* finder = nullptr) : ZrDbDwgUndoFiler(kFile), m_finder(finder) {}

    // The bytes came as they are from a drawing file, where this object had the handle.
    void setOwnHandle(std::uint64_t handle) { m_handle = handle; }

protected:
    void writeId(ZrDbObjectId id) override
    {
        const ZrDbStub* const stub = id;
        writeUInt(stub && !stub->isErased() ? stub->handle : 0);
    }
    ZrDbObjectId readId() override
    {
        const std::uint64_t value = readUInt();
        const std::uint64_t handle = m_handle ? ObjectFiler::handleFrom(value, m_handle) : value;
        return handle && m_finder ? m_finder->byHandle(handle) : nullptr;
    }

private:
    ObjectFinder* m_finder;
    std::uint64_t m_handle = 0;
};

} // namespace zr
