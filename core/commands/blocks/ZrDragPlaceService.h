// The proposals of the placement engine during one drag. Without an engine, or when PLACEMENTMODE is 0,
// nothing is proposed and objects stand where the pointer is.
#pragma once

#include <memory>

#include "geometry/points.h"

class ZrDbEntity;
class ZrPlaceService;

class ZrDragPlaceService
{
public:
    explicit ZrDragPlaceService(bool startsSwitchedOff); // PLACEMENTSWITCH
    ~ZrDragPlaceService();
    ZrDragPlaceService(const ZrDragPlaceService&) = delete;
    ZrDragPlaceService& operator=(const ZrDragPlaceService&) = delete;

    bool isValid() const; // there may be proposals
    void beginPlace(const wchar_t* name);
    void endPlace();
    int suggestionCount() const; // that were seen; negative: the user took none

    // Asks for a proposal. One that has been there for a while changes the entity; meanwhile it counts, and
    // not object snaps.
    void predict(const ZrGePoint3d& place, ZrDbEntity& entity);
    bool confirm(ZrDbEntity& entity); // as it was seen last. False: there is no proposal
    bool confirmWithSuggestion() const;
    void clear();
    void switchOsnap(bool suspends);

    bool isShown() const;        // the entity stands as proposed
    bool takesNextSample();      // the pointer seems to move only because snaps were suspended. Once
    static bool isDisableMode(); // blocks are edited, or it's about a sheet

private:
    struct State;
    const std::shared_ptr<State> m; // late answers of the engine find nobody
};

// For those who count how often proposals help.
void logBlockPlaceTALLY(const wchar_t* attribute, int value);

bool inRefEdit(); // objects of a reference are edited in their place
