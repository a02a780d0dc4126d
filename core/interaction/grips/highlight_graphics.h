// Graphics that objects show beside their grips while they are picked, for applications. Whoever adds one
// keeps it, and takes it out before it ends.
#pragma once

#include <vector>

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class SSet;
class ZrGiDrawable;

class ZrExHilightHost
{
public:
    ZrExHilightHost() = default;
    ~ZrExHilightHost() { unhighlight(); }
    ZrExHilightHost(const ZrExHilightHost&) = delete;
    ZrExHilightHost& operator=(const ZrExHilightHost&) = delete;
    static ZrExHilightHost* of(const ZrDbDatabase* drawing); // null: no document shows it

    bool isAvailable() const; // there may be as many as GRIPOBJLIMIT
    // eNotApplicable: there are too many. With an object's id it is seen while that one is picked; else
    // whenever something is.
    Zorv::ErrorStatus add(ZrGiDrawable* drawable, ZrDbObjectId object);
    Zorv::ErrorStatus remove(ZrGiDrawable* drawable);
    bool contains(const ZrGiDrawable* drawable) const;

    void highlight(const SSet& picked); // that have grips
    void unhighlight();

private:
    struct Entry {
        ZrGiDrawable* drawable;
        ZrDbObjectId object;
        bool isShown = false;
    };
    static void show(Entry& entry, bool shown);
    std::vector<Entry> m_entries;
};
