// Objects as they lie in a drawing file. What they refer to is kept by handle, as the distance from their
// own: that is short, and bytes that nobody changed can go from one file to the next as they are.
#pragma once

#include "database/drawing_files.h"
#include "database/header_methods.h"
#include "database/ZrDbDwgUndoFiler.h"

namespace zr
{

class ObjectFiler : public ZrDbDwgUndoFiler
{
public:
    explicit ObjectFiler(const ZrDbImpDatabase& database, int version = zrdbCurrentDwgVersion)
        : ZrDbDwgUndoFiler(kFile), m_database(database), m_version(version)
    {
        takeOnlyFinite();
    }

    void setOwnHandle(std::uint64_t handle) { m_handle = handle; }
    int dwgVersion() const override { return m_version; }
    // What is read for a reference of the object that has the handle `own`; 0: to nothing.
    static std::uint64_t handleFrom(std::uint64_t value, std::uint64_t own);

protected:
    void writeId(ZrDbObjectId id) override; // null for what isn't saved
    ZrDbObjectId readId() override;         // null for what isn't there

private:
    const ZrDbImpDatabase& m_database;
    const int m_version;
    std::uint64_t m_handle = 0;
};

// A value of a drawing's header, without its kind.
void writeValue(ZrDbDwgFiler& filer, const ZrDbHeaderValue& value);
void readValue(ZrDbDwgFiler& filer, ZrDbHeaderValue& value); // of the kind that `value` has

} // namespace zr
