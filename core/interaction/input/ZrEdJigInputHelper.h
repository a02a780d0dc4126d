// What applications ask of the input that a jig reads.
#pragma once

#include "requests/ZrEdJig.h"

struct upacket;

struct ZrEdJigInputData {
    upacket* packet; // the jig's own
    short device;    // that moves the crosshair of the current document; 0: none
};

class ZrEdJigInputHelper
{
public:
    static ZrEdJigInputData getInputData(const ZrEdJig& jig);
    // How it was entered: one of the input types of CZrGetUserInput::GetDistanceAndInputType.
    static ZrEdJig::DragStatus acquireDistanceAndInputType(const ZrEdJig& jig, double& distance,
                                                           const ZrGePoint3d& basePoint, short& inputType);
};

inline ZrEdJigInputData zredGetJigInputData(const ZrEdJig& jig)
{
    return ZrEdJigInputHelper::getInputData(jig);
}
inline ZrEdJig::DragStatus zredAcquireDistanceAndInputType(const ZrEdJig& jig, double& distance,
                                                           const ZrGePoint3d& basePoint, short& inputType)
{
    return ZrEdJigInputHelper::acquireDistanceAndInputType(jig, distance, basePoint, inputType);
}
