// What point requests remember in their document, one record for each request inside another.
#pragma once

#include <memory>

#include "base/forward.h"

using PacqExpression = std::shared_ptr<const PacqNode>;

struct GeditLevel {
    bool osnapOverride = false; // typed for the next pick
    short overrideMode = 0;
    short filterWord = 0;
    double point[3] = {};
    unsigned savedResultBits = 0;
    PacqExpression savedPointExpr;
    short refPointCount = 0;
    double savedPoint[3] = {};
    short savedRubberBand = 0;
    bool savedOrtho = false;
    PacqExpression trackExpr;
    unsigned savedControl = 0;
    unsigned savedExtended = 0;
    bool singleValue = false;
    short refDragCount = 0;
    bool forcedRubberBand = false;
    double refBase[3] = {};
    bool pendingIntersection = false;
    bool angleOverride = false;
    bool savedSnapBit = false;
    int midState = 0;
    double midFirst[3] = {};
    short overrideVarSeen = 0;
    bool savedOverride = false;
    short savedOverrideMode = 0;
};

class CZrUserInputDocumentData
{
public:
    static constexpr int Levels = 6;

    PacqExpression lastPointExpr; // "@" starts from it
    bool runningSnapAllowed = false;
    bool trackingAwaitsFirst = false;
    bool keepDragLine[Levels] = {};
    short trackFlags[Levels] = {}; // 1 tracking, 2 has its first point, 0x10 the drag was pushed for it
    GeditLevel levels[Levels];
};
