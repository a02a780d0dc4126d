// Dimensions follow what they measure, unless a module works on a document. A part of each document.
#pragma once

struct DimensionUpdates {
    bool areOn = true;        // else they wait
    bool endWithSave = false; // those that wait when the drawing is saved stay as they are
};
