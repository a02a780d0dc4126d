// How objects were picked. One record serves all that came with the same pick, and lives as long as one of
// them.
#pragma once

#include <memory>
#include <vector>

#include "base/snap_records.h"
#include "database/ZrDbFullSubentPath.h"
#include "runtime/ZrString.h"

class Selector;
using SelectorPtr = std::shared_ptr<const Selector>;

// A pick is a line through the drawing: what lies behind each other on the screen lies on it.
struct SelectorPoint {
    enum Type : int { Line = 0, Ray = 1, Segment = 2 };

    SelectorPoint() = default;
    explicit SelectorPoint(const ZrGePoint3d& world); // through the point, as the current viewport looks

    Type type = Line;
    ZrGePoint3d point;
    ZrGeVector3d direction{0, 0, -1}; // a segment's: to its end
    ZrGePoint3d flat;                 // the place picked, without perspective
};

class Selector
{
public:
    enum Type : int {
        PickPoint = 1,
        Window = 2, // also by a polygon
        Crossing = 3,
        Fence = 4,
        Subentities = 5, // of an entry that has parts; each of them has its own record
        Program = 6,     // named by a program
        Last = 7,
        Nested = 8, // inside a block
        Group = 9,
        DragAndDrop = 10,
        Hatch = 11, // as the boundary of a hatch
        GroupOrHatch = 12,
        ObjectClass = 13
    };
    struct Crossed {
        SelectorPoint point;
        double along = 0; // the fence
    };
    struct Leaf {
        SelectorPtr pick; // the pick that led there
        elab_stack path;
        bool matchesAny = false; // the object counts as the same however it was reached
    };

    explicit Selector(Type type) : m_type(type) {}
    static SelectorPtr program(); // one record for all

    Type type() const { return m_type; }

    void set_pick(const ZrGePoint3d& world) { points = {SelectorPoint(world)}; }
    void add_vertex(const ZrGePoint3d& world) { points.emplace_back(world); }
    void add_intersection(double along, const ZrGePoint3d& world); // in order along the fence

    // The record of a pick that reached the innermost object of the path.
    static SelectorPtr set_leaf(SelectorPtr pick, const elab_stack& path, bool matchesAny);

    // What reached the object, without the way through blocks.
    const Selector& pick() const { return m_type == Nested && leaf.pick ? *leaf.pick : *this; }

    std::vector<SelectorPoint> points; // the pick; corners of a window or polygon
    std::vector<Crossed> crossed;
    short viewport = 0;               // number of the window in which an area was drawn
    std::vector<ZrGePoint2d> outline; // of that area, in display coordinates
    ZrString schemaName, className;   // of a search by class
    Leaf leaf;
    SelectorPtr earlier; // another area that the object was selected with before
    ZrGeVector3d slope;  // normal of one on which STRETCH leaves it; zero: it goes as it is told to

private:
    Type m_type;
};

// A part of an entity that is selected by itself.
struct subent_id {
    ZrDbSubentId id;
    SelectorPtr selector;
    long long marker = 0;
    bool isHighlighted = false;

    bool operator==(const subent_id& other) const; // also how it was reached
};

// One entity of a selection.
struct ent_id {
    ent_id() = default;
    explicit ent_id(ZrDbObjectId entity, SelectorPtr selector = {})
        : entity(entity), selector(std::move(selector))
    {
    }

    ZrDbObjectId entity; // null: an empty place
    ZrDbObjectId leaf;   // the innermost one under the pick; the entity itself when nothing is nested
    SelectorPtr selector;
    long long marker = 0;
    std::shared_ptr<const std::vector<subent_id>> parts; // null: the whole entity

    bool hasParts() const { return parts && !parts->empty(); }
    // The same entity reached the same way. Two picks of one entity are equal, one through a block isn't.
    bool operator==(const ent_id& other) const;
};

// The objects from the outermost to the picked one, and how the pick was made (a Selector::Type, 0: unknown).
ZrDbObjectIdArray extractFullPath(const ent_id& entry, int& method);
// One path for each part, or one for the whole; appended.
void extractFullSubentPath(const ent_id& entry, ZrArray<ZrDbFullSubentPath>& paths);
