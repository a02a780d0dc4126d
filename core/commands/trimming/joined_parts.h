// What curves lose when they become part of another one.
#pragma once

#include <vector>

#include "database/curve_joining.h"

struct LostByJoining {
    int looks = 0; // so many had another layer, color or linetype
    bool isWidth = false;

    void add(const LostByJoining& other);
    void report() const;
};

class PartsToJoin
{
public:
    explicit PartsToJoin(const ZrDbObjectIdArray& parts); // as they are before
    LostByJoining lostIn(ZrDbObjectId whole) const;       // which was one of them

private:
    struct Part {
        ZrDbObjectId id;
        ZrDbCurveLook look;
        bool isWide = false;
    };
    std::vector<Part> m_parts;
};
