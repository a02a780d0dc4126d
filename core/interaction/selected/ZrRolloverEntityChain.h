// An object under the pointer, named from the outermost one that contains it down to the innermost, perhaps
// with one of its parts.
#pragma once

#include "database/ZrDbFullSubentPath.h"

struct ent_id;
struct elab_stack;

class ZrRolloverEntityChain : public ZrDbFullSubentPath
{
public:
    ZrRolloverEntityChain() = default;
    using ZrDbFullSubentPath::ZrDbFullSubentPath;
    explicit ZrRolloverEntityChain(const elab_stack& path);
    explicit ZrRolloverEntityChain(const ent_id& picked); // with its first part, if it was picked by parts

    bool isNull() const { return objectIds().isEmpty() || objectIds().first().isNull(); }
    ZrDbObjectId top() const { return isNull() ? ZrDbObjectId() : objectIds().first(); }
    bool matchTop(ZrDbObjectId id) const { return !isNull() && subentId().isNull() && top() == id; }
    void clear() { *this = {}; }
    void truncate(); // to the outermost object; the part stays

    // Of the outermost one:
    bool isOnLockedLayer() const;
    bool isConstrained() const; // to others, or to a size
    bool isAnnotative(bool& severalScales) const;
};
