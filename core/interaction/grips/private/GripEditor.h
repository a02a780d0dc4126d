// One edit of picked objects: they are stretched, moved, turned, scaled or mirrored while they follow the
// pointer, and the user changes from one to the other as he likes.
#pragma once

#include <optional>

#include "cursor/cursor_badges.h"
#include "geometry/matrices.h"
#include "grips/private/GripModes.h"
#include "grips/private/GripSizes.h"
#include "grips/private/SizeLine.h"
#include "input/ScaleHelper.h"
#include "jigs/TransformDrag.h"
#include "runtime/ZrString.h"
#include "selected/SSet.h"
#include "selection/selection_update.h"
#include "undo/undo_scope.h"

class GripEditor
{
public:
    GripEditor(const ZrGePoint3d& base, const SSet& objects) : m_base(base), m_objects(objects) {}
    virtual ~GripEditor() = default;
    GripEditor(const GripEditor&) = delete;
    GripEditor& operator=(const GripEditor&) = delete;

    void run();

protected:
    enum Answer { Base = 6, Copy, Undo, Reference = 11 }; // below: the mode with that number

    struct Mode {
        unsigned heading, copiesHeading, question, againstReference;
        DragPurpose purpose;
        int (GripEditor::*sample)(ZrGeMatrix3d& matrix); // UDStatus, or an answer
        void (GripEditor::*apply)(int flags);
        int (GripEditor::*askReference)(); // null: it takes none
    };
    enum Kind { Stretch, Move, Rotate, Scale, Mirror, kinds };
    static const Mode modes[kinds];

    struct MoveWords {
        ZrString action, option;
    };

    // The next one; null: the edit is over.
    const Mode* run(const Mode& mode);
    virtual const Mode* changeTo(const Mode& mode) { return &mode; } // the user has named it
    virtual const Mode* after(const Mode& mode);                     // he has pressed Enter
    virtual void beforeDrag();
    virtual MoveWords moveWords() const;
    virtual int drag(const Mode& mode);
    void ask(const Mode& mode) const;
    int askBase();
    // When the user is asked for a base point or a reference: further options, and what they do.
    virtual ZrString furtherKeywords() const { return {}; }
    virtual int followKeyword(int status) { return status; }

    virtual int samplePoint(ZrGeMatrix3d& matrix);
    virtual int sampleAngle(ZrGeMatrix3d& matrix);
    virtual int sampleFactor(ZrGeMatrix3d& matrix);

    ZrGePoint3d m_base; // in the world
    SSet m_objects;
    std::optional<double> m_reference;
    double m_value = 0; // angle or factor

private:
    void take(const grip& held);
    bool holds(unsigned flag) const { return m_held.data && m_held.data->has(flag); }
    bool takesOptions() const { return !holds(GripFlag::NoKeywords) && !m_modes.chosen(); }
    int sampleValue(const GripMode& mode, ZrGeMatrix3d& matrix);
    void measure();
    void showSizeAtPointer(bool on);
    void changeMode();
    void tellCounter(const Mode& mode, bool isDone) const; // of edits
    int follow(TransformDrag& follower, SSet& objects);
    std::optional<CursorBadge> badgeOf(const Mode& mode) const; // beside the pointer
    void place(const Mode& mode);
    void keepRaster(const Mode& mode) const; // for the next copies
    int sampleMirror(ZrGeMatrix3d& matrix);
    int askReferenceAngle();
    int askReferenceLength();
    void applyStretch(int flags);
    void applyWhole(int flags);
    void applyMove(int flags) { applyWhole(flags); }
    void applyRotation(int flags);
    void applyScale(int flags) { applyWhole(flags | UpdateFlag::KeepsScale); }
    SSet stretched() const; // the objects that have hot grips

    const CUndoForcer m_recording;      // for the option Undo
    std::optional<ScaleHelper> m_shown; // what a distance means, until there is a reference
    ZrGeMatrix3d m_matrix;
    bool m_copies = false, m_hasCopied = false, m_hasDragged = false;
    bool m_isBaseGiven = false;       // the way from there counts, and no size of the object
    std::optional<GripSizes> m_sizes; // while one grip is stretched
    std::optional<SizeLine> m_line;   // on which it runs
    gripee m_held;                    // what has to do with its grip alone; null: nothing
    GripModes m_modes{[this] { changeMode(); }};

protected:
    bool m_copiesThisOne = false; // Ctrl was held at the pick
};
