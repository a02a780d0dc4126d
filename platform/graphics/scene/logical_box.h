// A part of the kept drawing, in its logical coordinates.
#pragma once

#include <climits>

namespace zr
{

struct LogicalBox {
    int x1 = INT_MAX, y1 = INT_MAX, x2 = INT_MIN, y2 = INT_MIN;

    bool isEmpty() const { return x1 > x2; }
    bool contains(const LogicalBox& other) const // an empty one lies everywhere
    {
        return x1 <= other.x1 && y1 <= other.y1 && other.x2 <= x2 && other.y2 <= y2;
    }
    bool meets(const LogicalBox& other) const
    {
        return x1 <= other.x2 && x2 >= other.x1 && y1 <= other.y2 && y2 >= other.y1;
    }
    void add(int x, int y)
    {
        x1 = x < x1 ? x : x1;
        y1 = y < y1 ? y : y1;
        x2 = x > x2 ? x : x2;
        y2 = y > y2 ? y : y2;
    }
    void add(const LogicalBox& box)
    {
        if (!box.isEmpty()) {
            add(box.x1, box.y1);
            add(box.x2, box.y2);
        }
    }
};

} // namespace zr
