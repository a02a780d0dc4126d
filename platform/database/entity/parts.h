// Entities that belong to another one: the vertices of an old polyline, the attributes of a block reference.
// Until their owner is in a drawing they are loose, and belong to this list.
#pragma once

#include <vector>

#include "runtime/forward.h"
#include "runtime/status.h"

class ZrDbDwgFiler;

namespace zr
{

class Parts
{
public:
    Parts() = default;
    ~Parts();
    Parts(const Parts&) = delete;
    Parts& operator=(const Parts&) = delete;

    // With the erased ones, which at() answers as null.
    std::size_t count() const { return m_parts.size(); }
    ZrDbEntity* at(std::size_t i) const; // not opened: to look at, or to open
    ZrDbObjectId idAt(std::size_t i) const { return m_parts[i].id; }
    std::size_t indexOf(const ZrDbEntity* part) const; // count() when it is none of them
    ZrDbObjectId endId() const { return m_end; }

    // The owner must be open for writing. In a drawing the part gets an id and stays open for writing.
    Zorv::ErrorStatus insert(ZrDbEntity* owner, std::size_t index, ZrDbEntity* part);
    void remove(std::size_t index); // erases it, or deletes a loose one
    void clear();

    void enterDrawing(ZrDbEntity* owner);                 // it has just been added
    void copyFrom(ZrDbEntity* owner, const Parts& other); // whose own ones are gone already
    void out(ZrDbDwgFiler* filer) const; // copies have their own parts, so none are written into them
    void in(ZrDbDwgFiler* filer);
    void keepThoseOf(const ZrDbStub* owner); // a file may list strangers, or the owner itself

private:
    struct Part {
        ZrDbEntity* loose;
        ZrDbStub* id;
    };
    void add(ZrDbEntity* owner, Part& part) const;
    void addEnd(ZrDbEntity* owner);
    void dropLoose();

    std::vector<Part> m_parts;
    ZrDbStub* m_end = nullptr;
};

} // namespace zr
