// Drags as applications see them: what is dragged, who supplies samples, who listens.
#pragma once

#include <memory>

#include "base/forward.h"
#include "requests/ZrEdJig.h"
#include "runtime/resbuf.h"
#include "runtime/ZrRxOverrule.h"

// The settings of one drag and the handle to it: selection set, flags, style and callback are set
// first, then the manager's drag takes it with a document. Callbacks and reactors receive it while
// the drag runs.
class ZrEdDragger : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdDragger)

public:
    ZrEdDragger();
    ~ZrEdDragger() override;

    void setIdentifier(const ZrString& text);
    const ZrString& identifier() const;
    const ZrApDocument* document() const; // while the drag runs
    void setDragSelectionSet(const zds_name& set);
    const zds_name& dragSelectionSet() const;
    void setFlags(int flags); // DragFlag
    int flags() const;
    void setDragStyle(const ZrEdDragStyle& style);
    const ZrEdDragStyle& dragStyle() const;
    void setCallback(ZrEdDraggerCallback* callback); // not owned
    ZrEdDraggerCallback* callback() const;

    // Objects count from 0.
    Zorv::ErrorStatus draw(const ZrGiDrawable* drawable, int index) const;
    Zorv::ErrorStatus cloneEntity(const ZrDbEntity* entity, ZrDbEntity*& clone, int index) const;
    void cancel();
    void end();

    // One object of each class, not owned.
    Zorv::ErrorStatus setCustomDragData(ZrRxObject* data);
    // Data is found by class, so two applications stay apart as long as their classes differ.
    ZrRxObject* customDragData(const ZrRxClass* type) const;

    // They watch all draggers.
    static void addReactor(ZrEdDraggerReactor* reactor);
    // Bare pointers are registered and ZrEdDraggerReactor declares no destructor that signs off,
    // so take a reactor out before deleting it.
    static void removeReactor(ZrEdDraggerReactor* reactor);

private:
    friend class ZrEdDraggerImp;
    // Takes a pointer to a ZrDragger method without arguments, which fits both end and cancel, so
    // one body can serve both.
    void finish(void (ZrDragger::*how)());

    // The type is incomplete here, so the destructor has to be defined where ZrEdDraggerImp is
    // known; an inline default would not compile.
    std::unique_ptr<ZrEdDraggerImp> m_imp;
};

// Gets its samples from its owner, and ends when that says so.
class ZrEdAsynchronousDragger : public ZrEdDragger
{
    ZR_RX_MEMBERS(ZrEdAsynchronousDragger)

public:
    ZrEdJig::DragStatus processSample(const ZrGePoint3d& point);
    Zorv::ErrorStatus setEntityDragStyle(const ZrDbObjectId& entity, const ZrEdDragStyle& style);
};

// Derived classes override the protected sub methods; callers use the public ones, which aren't
// virtual, so that overrules get their turn. Calling a sub method directly passes them by.
class ZrEdDraggerCallback : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdDraggerCallback)

public:
    // Overrules come first, then the operations below.
    ZrEdJig::DragStatus sample(const ZrEdDragger* dragger, ZrGePoint3d& point);
    ZrDbEntity* cloneEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity, int index);
    // The only step that gets the entity non-const: changes belong here, not in drawing.
    ZrEdJig::DragStatus updateEntity(const ZrEdDragger* dragger, ZrDbEntity* entity, int index);
    Zorv::ErrorStatus drawEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity, int index);

protected:
    // Lets the overrule base reach the protected methods at the end of the chain. Friendship isn't
    // inherited, so derived overrules have to call the base version.
    friend class ZrEdDraggerCallbackOverrule;
    virtual ZrEdJig::DragStatus subSample(const ZrEdDragger* dragger, ZrGePoint3d& point);
    virtual ZrDbEntity* subCloneEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity, int index);
    virtual ZrEdJig::DragStatus subUpdateEntity(const ZrEdDragger* dragger, ZrDbEntity* entity, int index);
    virtual Zorv::ErrorStatus subDrawEntity(const ZrEdDragger* dragger, const ZrDbEntity* entity, int index);
};

// Takes over steps of other callbacks. What it doesn't override, or calls from its own, goes on to the next
// one.
class ZrEdDraggerCallbackOverrule : public ZrRxOverrule
{
    ZR_RX_MEMBERS(ZrEdDraggerCallbackOverrule)

public:
    virtual ZrEdJig::DragStatus sample(ZrEdDraggerCallback* callback, const ZrEdDragger* dragger,
                                       ZrGePoint3d& point);
    virtual ZrDbEntity* cloneEntity(ZrEdDraggerCallback* callback, const ZrEdDragger* dragger,
                                    const ZrDbEntity* entity, int index);
    virtual ZrEdJig::DragStatus updateEntity(ZrEdDraggerCallback* callback, const ZrEdDragger* dragger,
                                             ZrDbEntity* entity, int index);
    virtual Zorv::ErrorStatus drawEntity(ZrEdDraggerCallback* callback, const ZrEdDragger* dragger,
                                         const ZrDbEntity* entity, int index);
};

// The bodies are empty so that a reactor overrides only what it needs. The end calls bring the
// DragStatus of their step.
class ZrEdDraggerReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdDraggerReactor)

public:
    virtual void beginDrag(ZrEdDragger*) {}
    virtual void endDrag(ZrEdDragger*, ZrEdJig::DragStatus) {}
    virtual void beginSample(ZrEdDragger*) {}
    virtual void endSample(ZrEdDragger*, ZrEdJig::DragStatus) {}
    virtual void beginProcessItem(ZrEdDragger*, int) {}
    virtual void endProcessItem(ZrEdDragger*, int, ZrEdJig::DragStatus) {}
};

// Gets the dragger const, so it can read settings but not change or cancel the drag through it,
// unlike ZrEdDraggerReactor.
class ZrEdDraggerManagerReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdDraggerManagerReactor)

public:
    virtual void beginDrag(const ZrApDocument*, const ZrEdDragger*) {}
    virtual void endDrag(const ZrApDocument*, const ZrEdDragger*, ZrEdJig::DragStatus) {}
};

// Declares no data of its own; the document passed to its methods tells drags apart.
class ZrEdDraggerManager : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdDraggerManager)

public:
    static ZrEdDraggerManager* instance(); // made on first request, never deleted

    ZrEdJig::DragStatus drag(const ZrApDocument* document, ZrEdDragger* dragger);
    ZrEdJig::DragStatus subDrag(const ZrApDocument* document, ZrEdDragger* dragger); // without overrules
    ZrEdDragger* currentDragger(const ZrApDocument* document) const;
    void addReactor(ZrEdDraggerManagerReactor* reactor);
    void removeReactor(ZrEdDraggerManagerReactor* reactor);
};

// Takes over whole drags, likewise.
class ZrEdDraggerManagerOverrule : public ZrRxOverrule
{
    ZR_RX_MEMBERS(ZrEdDraggerManagerOverrule)

public:
    // An override that doesn't call this version replaces the drag entirely and has to supply the
    // final status itself.
    virtual ZrEdJig::DragStatus drag(ZrEdDraggerManager* manager, const ZrApDocument* document,
                                     ZrEdDragger* dragger);
};

void initDraggerRxClasses();
void uninitDraggerRxClasses();
