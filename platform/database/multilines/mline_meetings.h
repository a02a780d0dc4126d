// Where lines of multilines end at those of others, as in a braid or where walls meet: when these are
// stretched, they go on doing so. Other openings, such as those of doors, go where the stretching takes them.
#pragma once

#include <map>
#include <vector>

#include "database/multilines/mline_shape.h"
#include "runtime/ZrDbObjectId.h"

namespace zr
{

class MlineMeetings
{
public:
    explicit MlineMeetings(const std::vector<ZrDbObjectId>& mlines); // before the change
    void keep() const;                                               // after it

private:
    struct End {
        std::size_t cut, cuts; // which one of how many
        double MlineCut::*place;
        ZrDbObjectId other;
        int segment, line; // of the other one
    };
    std::map<ZrDbObjectId, std::vector<End>> m_ends;
};

} // namespace zr
