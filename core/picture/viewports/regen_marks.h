// What a regeneration notes at each viewport while it runs.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <memory>
#include <vector>

#include "database/stub.h"
#include "database/StubSet.h"
#include "viewports/view_scale.h"

class SpaceModel;
struct ShownFaces;
struct SpaceLine;

struct KeptLines {
    std::shared_ptr<const std::vector<SpaceLine>> lines;
    double pixel = 0; // display units, when curves were cut into pieces
};

// What only annotative objects follow.
struct AnnotationsDrawn {
    ZrDbObjectId scale; // of the viewport
    bool areAllVisible = true;
    bool operator==(const AnnotationsDrawn&) const = default;
};

// All others are paler while something is edited in place.
struct EditedInPlace {
    ZrDbObjectId transaction;
    int fading = 0; // percent
    bool operator==(const EditedInPlace&) const = default;
};

// Values of variables that objects are drawn with: regeneration/drawn_with.h.
struct DrawnVariables {
    std::vector<double> ofAll, ofReferences; // the latter only what belongs to other drawings follows
};

struct DrawnWith {
    double dashes = 1; // in the model, by LTSCALE and the scale that one draws for
    std::shared_ptr<const DrawnVariables> variables = {}; // null: nothing is drawn yet
    int circleZoom = 0;                                   // percent
    AnnotationsDrawn annotations = {};
    EditedInPlace edited = {};
};

// Objects that are as large as a part of the view: regeneration/sized_by_view.h.
struct SizedByView {
    bool areAny = false;
    StubSet all, fitting;
    double height = 0;    // of the view that the fitting ones were drawn for
    DisplayRect lookedAt; // where none was left that doesn't fit
};

struct RegenMarks {
    enum Type : short { Screen = 0, Vectors = 1, HiddenLines = 2, Faces = 3 };
    static constexpr DisplayRect everywhere{-INFINITY, -INFINITY, INFINITY, INFINITY};

    short type = Screen;
    bool needsRefresh = false;
    bool isUnseen = false;     // the model is drawn here when somebody looks: regeneration/unseen_views.h
    bool isIncomplete = false; // the user has interrupted: objects are missing
    bool hasCutLines = false;  // that end at the border of its sheet
    double dashesFor = 0;      // height of the view that dashes got their length on the sheet for; or 0
    double coarseFor = 0;      // display units of a pixel that curves were bent and dashes left out for
    DisplayRect dashedIn = everywhere; // beyond that very long lines are whole
    SizedByView sized;
    std::shared_ptr<ShownFaces> faces; // that hide what lies behind them; null: lines are whole
    std::shared_ptr<SpaceModel> model; // what they were filled from
    std::vector<ZrDbStub*> changed;    // since then; the next picture shows it
    std::uint64_t ground = 0;          // the segment of filled faces, or of lines that no object draws
    KeptLines lines;                   // of the drawing, for views that move
    std::uint64_t background = 0;      // the segment that lies below all others; 0: there is none
    std::uint64_t gridLines = 0;       // the segment of the grid, below all objects
    std::shared_ptr<void> grid, paper; // what is shown of them, for whoever draws them
    DrawnWith drawnWith;               // when its objects were drawn last
    std::uint64_t drawnIn = 0;         // milliseconds that its objects took when they were drawn last
    double denseGridAt = 0;            // display units of a pixel when the user heard that there is none

    void noteCoarse(double pixel) { coarseFor = std::max(coarseFor, pixel); }
    void noteDashedIn(const DisplayRect& area) { dashedIn = dashedIn.sharedWith(area); }
};
