// Programs write lists back that they had read before the drawing changed, to give objects another colour.
// What a hatch fills that follows its boundary, where a tied dimension measures, a leader meets its note and
// a viewport lies in its outline, the objects behind these say: such a list doesn't bring them back to where
// they were.
#pragma once

#include <cstddef>
#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "runtime/ZrDbObjectId.h"

class ZrDbObject;
class ZrRxObject;
struct resbuf;

class ToldPlaces
{
public:
    static ToldPlaces& ofDocument();

    void note(ZrDbObjectId object, const resbuf* list); // which a program gets
    bool has(ZrDbObjectId object, const resbuf* list);  // else it is the program's will, and counts
    // Where group 11 says: programs change that alone, though it counts for placed texts only.
    void placeText(ZrDbObjectId dimension, const resbuf* present, resbuf* list);
    bool hasLine(ZrDbObjectId dimension, const resbuf* list) const; // its place, which nothing is tied to

private:
    std::unordered_map<ZrDbStub*, std::unordered_set<std::size_t>> m_hashes,
        m_texts;                            // of dimensions, where they lie by themselves
    std::unordered_set<ZrDbStub*> m_placed; // by such lists, which say still that they lie by themselves
};

// Before a list is read into an object, and afterwards.
class PlaceKeeper
{
public:
    PlaceKeeper(ZrDbObjectId object, const resbuf* list);
    ~PlaceKeeper();

    void keepArea(ZrDbObject& hatch) const;
    void follow() const; // once the object is closed

private:
    const ZrDbObjectId m_object; // null: the list isn't older, or nothing else says where it lies
    const bool m_hasItsLine;     // the program sets where the dimension line lies
    const std::unique_ptr<ZrRxObject> m_before;
};
