// All variables that users may see, one after the other:
//
//     for (ZrEdSysVarIterator each; !each.done(); each.step())
//         if (const ZrRxVariable* variable = each.getSysVar()) …
#pragma once

#include <memory>

#include "runtime/ZrRxVariable.h"

class ZrEdSysVarIterator
{
public:
    ZrEdSysVarIterator();
    ~ZrEdSysVarIterator();
    ZrEdSysVarIterator(const ZrEdSysVarIterator&) = delete;
    ZrEdSysVarIterator& operator=(const ZrEdSysVarIterator&) = delete;

    // A description, good until the next call; its value can't be had from it. Passes over hidden and secret
    // variables; null when none is left.
    ZrRxVariable* getSysVar();
    void step();
    void reset();
    bool done() const;

private:
    int m_position = 0;
    std::unique_ptr<ZrRxVariable> m_description;
};
