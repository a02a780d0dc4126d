// The gizmo that commands show at the objects they change, in views into space.
#pragma once

#include <functional>
#include <optional>

#include "transients/DisplayWireframeOverride.h"

#include "questions/questions.h"

class SSet;
class ZrGzTransform;

// Whether 3DMOVE and its kin show one; MOVE and its kin do so when the user wants it (GTDEFAULT).
bool showsGizmo(bool isForSpace);
bool showsGizmoUnlessDriven(bool isForSpace); // by a script or a list program

class GizmoOnObjects
{
public:
    GizmoOnObjects(const wchar_t* kind, const SSet& objects); // null: none is wanted
    ~GizmoOnObjects();
    GizmoOnObjects(const GizmoOnObjects&) = delete;
    GizmoOnObjects& operator=(const GizmoOnObjects&) = delete;

    explicit operator bool() const { return m_gizmo; }
    ZrGzTransform* operator->() const { return m_gizmo; }
    void hide();

    // Again after each choice in the gizmo's menu.
    Answer ask(const std::function<Answer()>& question) const;
    // The user has clicked an axis or a plane instead of a place: the edit goes on along it, and is done.
    bool takesOver() const;

private:
    std::optional<DisplayWireframeOverride> m_wires;
    ZrGzTransform* m_gizmo = nullptr;
    const SSet& m_objects;
};
