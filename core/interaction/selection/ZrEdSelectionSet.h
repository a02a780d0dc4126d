// What is selected and how it was picked, as applications read it. All are copies: what happens to the set
// afterwards doesn't show.
#pragma once

#include "geometry/matrices.h"
#include "runtime/resbuf.h"
#include "selected/picking_record.h"

// Where an object inside a block lies.
class ZrEdSelectionDetails
{
public:
    ZrEdSelectionDetails() = default;
    explicit ZrEdSelectionDetails(
        const ZrDbObjectIdArray& path); // from the outermost object to the picked one

    const ZrGeMatrix3d& transform() const { return m_transform; }        // from its block to the world
    const ZrDbObjectIdArray& containers() const { return m_containers; } // the innermost first

private:
    ZrGeMatrix3d m_transform;
    ZrDbObjectIdArray m_containers;
};

// One selected thing. Methods are those of Selector::Type, 0 when a program added it.
class ZrEdSelected
{
public:
    int selectionMethod() const { return m_method; }
    long long graphicsSystemMarker() const { return m_marker; }
    const ZrEdSelectionDetails& optionalDetails() const { return m_details; }
    // The pick, the corners of the window or polygon, or where the fence met it.
    const std::vector<SelectorPoint>& pickPoints() const { return m_points; }

protected:
    ZrEdSelected(const SelectorPtr& selector, long long marker, const ZrDbObjectIdArray& path);

private:
    int m_method = 0;
    long long m_marker;
    ZrEdSelectionDetails m_details;
    std::vector<SelectorPoint> m_points;
};

class ZrEdSelectedSubObject : public ZrEdSelected
{
public:
    ZrEdSelectedSubObject(const subent_id& part, const ZrDbObjectIdArray& path);
    const ZrDbFullSubentPath& fullSubentityPath() const { return m_path; }

private:
    ZrDbFullSubentPath m_path;
};

class ZrEdSelectedObject : public ZrEdSelected
{
public:
    explicit ZrEdSelectedObject(const ent_id& entry);
    ZrDbObjectId objectId() const { return m_id; } // inside a block the innermost one
    const std::vector<ZrEdSelectedSubObject>& subentities() const { return m_parts; }

private:
    ZrEdSelectedObject(const ent_id& entry, const ZrDbObjectIdArray& path);

    ZrDbObjectId m_id;
    std::vector<ZrEdSelectedSubObject> m_parts;
};

class ZrEdSelectionSet
{
public:
    int initSelectionSet(const zds_name* set); // reads a named set anew; ListStatus

    int count() const { return static_cast<int>(m_objects.size()); }
    const ZrEdSelectedObject& operator[](int i) const { return m_objects.at(static_cast<std::size_t>(i)); }

private:
    std::vector<ZrEdSelectedObject> m_objects;
};
