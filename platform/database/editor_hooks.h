// What drawings tell the editor while they change. The core fills these in when it starts; a null hook means
// that there is no editor.
#pragma once

#include "runtime/forward.h"

class ZrString;

struct ZrDbEditorHooks {
    void (*systemVariableWillChange)(const wchar_t* name) = nullptr;
    void (*systemVariableChanged)(const wchar_t* name, bool success) = nullptr;

    // The entity's graphics are older than its data. It is closed by now, and may be erased.
    void (*queueGraphicsUpdate)(ZrDbObjectId entity) = nullptr;
    // The same, but it was only erased, or brought back as it was.
    void (*queueErasure)(ZrDbObjectId entity) = nullptr;
    // A text in a block follows what it tells of, or the block is filled anew: references to it are older.
    void (*blockChanged)(ZrDbObjectId block) = nullptr;
    // Layer, colour or the like of symbols changed: caches by layer are stale.
    void (*symbolChanged)(ZrDbObjectId record) = nullptr;

    // The drawing that a block refers to was loaded, or loaded again.
    void (*referenceLoaded)(ZrDbObjectId block) = nullptr;
    // A file that was named from the drawing's folder is named in full now that another drawing shows it,
    // too.
    void (*referenceMoved)(ZrDbObjectId blockOrPicture) = nullptr;
    // The file that is being attached refers to a drawing that shows it in turn. True: that one is left out
    // of it; false: the file isn't attached.
    bool (*breaksCircle)(const ZrString& inner, const ZrString& file) = nullptr;
    // What the user was told of referenced drawings: missing, damaged.
    void (*referenceReported)(const ZrString& text) = nullptr;
    // Its file can't be found or read: what it shows is missing.
    void (*referenceMissed)() = nullptr;

    // All drawings find this file by its name alone, wherever they lie.
    bool (*isAlongSearchPath)(const ZrString& file) = nullptr;

    // Style 0: no longer.
    void (*highlight)(const ZrDbFullSubentPath& path, int style) = nullptr;

    // A system variable as fields show it, a date by a picture. False: there is none of that name.
    bool (*variableText)(const ZrString& name, const ZrString& picture, ZrString& text) = nullptr;
    ZrString (*dateText)(const ZrDbDate& date, const ZrString& picture) = nullptr;
    bool (*showsFields)() = nullptr; // grey, where texts have them

    // An object that a hatch follows is another one now, or gone, or back. Or it is the hatch itself, which
    // was moved.
    void (*hatchBoundaryChanged)(ZrDbObjectId hatch, ZrDbObjectId changed) = nullptr;

    // Others follow the object, which is still as it was.
    void (*followedWillChange)(const ZrDbObject* object) = nullptr;
    void (*followedHasMoved)(const ZrDbObject* object, const ZrGeMatrix3d& move) = nullptr; // as a whole
    // Its block was made anew, or read again, whatever else has changed of the reference itself.
    void (*followedShowsOthers)(const ZrDbBlockReference* reference) = nullptr;
    // An object that belongs to others, which have changed: zrdbFollow when the command has ended.
    void (*mustFollow)(ZrDbObjectId follower, ZrDbObjectId changed) = nullptr;

    // Of annotations, where the user works in his drawing: a viewport can have another than the model.
    ZrDbObjectId (*scaleInUse)() = nullptr;

    // With viewports that are turned on their sheet.
    bool (*viewsTurn)() = nullptr;

    // Of a hatch that is drawn line by line.
    int (*mostHatchLines)() = nullptr;

    // A stroke of a letter or shape, in world coordinates.
    void (*drawSegment)(const double from[3], const double to[3]) = nullptr;
};

ZrDbEditorHooks& zrdbEditorHooks();
