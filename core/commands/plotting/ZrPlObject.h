// Public plot classes: small objects that applications hold and derive from; their data stand behind them.
#pragma once

#include <memory>

#include "runtime/ZrRxObject.h"

class ZrPlObjectImp
{
public:
    virtual ~ZrPlObjectImp() = default;
};

class ZrPlObject : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrPlObject)

public:
    ~ZrPlObject() override;
    ZrPlObject(const ZrPlObject&) = delete;
    ZrPlObject& operator=(const ZrPlObject&) = delete;

protected:
    ZrPlObject() = default;
    explicit ZrPlObject(std::unique_ptr<ZrPlObjectImp> imp) : m_imp(std::move(imp)) {}

private:
    friend class ZrPlSystemInternals;
    std::unique_ptr<ZrPlObjectImp> m_imp;
};
