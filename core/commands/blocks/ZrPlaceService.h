// Proposals of where and how a dragged object could stand. They come from a module that registers its engine
// as the service "PLACESERVICE".
#pragma once

#include <functional>
#include <memory>

#include "geometry/points.h"
#include "runtime/ZrRxObject.h"

class ZrDbEntity;

// The answer to one request. The engine may still be thinking.
class ZrPlacePrediction
{
public:
    using Callback = std::function<bool(const ZrPlacePrediction&)>; // false: it wants to be called again

    virtual ~ZrPlacePrediction() = default;
    virtual bool hasProposal() const = 0;
    virtual bool applyToEntity(ZrDbEntity& entity) = 0; // false: it stays as it is
    virtual void registerReadyCallback(Callback callback) = 0;
    virtual void scheduleCallback(int milliseconds, Callback callback) = 0;
    virtual void setApplied(bool isApplied) = 0; // the user sees it
};

class ZrPlaceService : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrPlaceService)

public:
    virtual void beginPlace(const wchar_t* name) = 0; // of a block, or of a command
    virtual std::shared_ptr<ZrPlacePrediction> requestPrediction(const ZrGePoint3d& place,
                                                                 const ZrDbEntity& entity) = 0;
    virtual void endPlace() = 0;
};
