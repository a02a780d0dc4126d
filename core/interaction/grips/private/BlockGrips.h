// What the current view shows of a block reference that is picked: what isn't seen has no squares.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "database/seen_limits.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbAttribute;
class ZrDbEntity;

class BlockGrips
{
public:
    explicit BlockGrips(const ZrDbEntity& entity); // one of another kind shows all

    bool hides(int number, const ZrGePoint3d& place) const; // the grip of a text
    // With GRIPBLOCK those of the objects in the block. Each of them moves the whole reference.
    void addContent(ZrArray<ZrGePoint3d>& points) const;

private:
    void findSeen();
    bool shows(const ZrDbAttribute& text) const;

    const ZrDbBlockReference* const m_reference;
    const bool m_hasContent;
    std::set<ZrDbObjectId> m_seen; // its texts, and what stands in its block
    std::optional<SeenLimit> m_limit;
    std::map<int, ZrGePoint3d> m_unseenTexts; // by number: an application may have given other grips
};
