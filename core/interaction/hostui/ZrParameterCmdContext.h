// Whose parameters the host's palette lists: those of the drawing, or of what a module lets the user edit. A
// module derives from ZrParameterCmdContext, registers it, and activates it while the user works there.
#pragma once

#include <vector>

#include "runtime/status.h"
#include "runtime/ZrString.h"

// All calls but the first two come only while the palette is open (ParametersSetStatus).
class ZrParameterCmdContext
{
public:
    virtual ~ZrParameterCmdContext() = default;
    virtual const ZrString& contextName() const = 0;
    virtual bool isApplicable() const { return true; } // whether it can be the active one now

    virtual void registerCollection() {} // the palette lists its parameters, or no more
    virtual void unregisterCollection() {}
    virtual void prepareActivation() {}
    virtual void activate() {} // it is the one that the user edits, or no more
    virtual void deactivate() {}
};

// Owns none of them.
class ZrParameterCmdContextService
{
public:
    using Status = Zorv::ErrorStatus;

    static ZrParameterCmdContextService* instance();

    Status registerContext(ZrParameterCmdContext* context); // eAlreadyInDb: there is one of that name
    Status unregisterContext(ZrParameterCmdContext* context);
    Status activateContext(ZrParameterCmdContext* context);
    Status deactivateContext(ZrParameterCmdContext* context); // the one before it comes back
    ZrParameterCmdContext* getActiveContext() const;          // the newest that is applicable; null: none

    void showPalette(bool isOpen);

private:
    void settle();

    std::vector<ZrParameterCmdContext*> m_contexts, m_activated; // the newest last
    ZrParameterCmdContext* m_told = nullptr;                     // that it is active
    bool m_isOpen = false;
};
