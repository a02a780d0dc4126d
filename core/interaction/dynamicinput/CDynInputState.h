// What the boxes at the pointer hold for a request, while the user runs another command inside it.
#pragma once

#include <array>
#include <vector>

#include "application/document_region.h"
#include "dynamicinput/CZrDynInputData.h"

class CZrDynInput;

class CDynInputState
{
public:
    using OpenRequests = std::array<int, 12>; // of each kind

    OpenRequests open{};
    std::vector<CZrDynInputData> fields;
    std::size_t focal = 0;
    ZrDynInput::DiCoordModifier modifier = ZrDynInput::NoModifier;
    bool isWorldWay = false;
    int separator = 0;
    bool hasThird = false, isAlongWay = false;
};

// Empties the boxes for the inner command, and fills them again when it has ended.
class DynInputPause
{
public:
    DynInputPause();
    ~DynInputPause();
    DynInputPause(const DynInputPause&) = delete;
    DynInputPause& operator=(const DynInputPause&) = delete;

private:
    CDynInputState m_state;
    CZrDynInput* m_boxes; // null: DYNMODE has them off
    DestroyedDocWatcher m_watcher;
};
