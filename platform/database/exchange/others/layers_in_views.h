// Other programs keep what a layer looks like in single views in its dictionary: a record for each property,
// which names the views and the value in each.
#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "database/group_lists.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbImpDatabase;
class ZrDbXrecord;

namespace zr
{

void readLayersInViews(ZrDbImpDatabase& drawing); // when the whole file is in
ValueList listInFile(const ZrDbXrecord& record);  // such a one as its layer looks now, others as they are

class GroupWriter;
class WrittenAttachments;

// Records for what layers look like otherwise since the drawing came. How others write them says one that
// came: without any, none is made.
class WrittenLayersInViews
{
public:
    WrittenLayersInViews(ZrDbImpDatabase& drawing, WrittenAttachments& attachments);
    void writeObjects(GroupWriter& out) const;
    int untold() const { return m_untold; } // layers whose looks others don't get to know
    struct Property;

private:
    struct Record {
        ZrDbStub* layer;
        const Property* property;
        std::uint64_t handle;
    };
    std::set<const Property*> learnFrom(ZrDbObjectId dictionary);

    const WrittenAttachments& m_attachments;
    ZrString m_key, m_frame; // of the record that came, with a mark in place of its property
    std::vector<Record> m_records;
    int m_untold = 0;
};

} // namespace zr
