// Shows, while the user selects, what a command would make of the objects that he is about to take.
//
//     class HalfPreview : public ZrCommandSelectionPreview
//     {
//         void startPreview() override { … setPreviewOptions(options); }
//         void endPreview() override {}
//         bool processSelection(const zds_name& set) override
//         {
//             … openEntity(entity, id); entity->… // a copy: the drawing stays as it is
//         }
//     };
//
//     HalfPreview preview;
//     ZrEntitySelector().MakeSelectionSet(objects, 0, RejectBit::ForEditing, {}, &preview);
//
// Prompts of other kinds hold a ZrSelectionPreviewEnabler.
#pragma once

#include <memory>
#include <optional>

#include "application/document_region.h"
#include "input/CZrGetUserInput.h"
#include "regeneration/highlight.h"
#include "runtime/resbuf.h"
#include "runtime/ZrRxObject.h"
#include "selection/ZrSelectionPreviewOptions.h"

class ZrSelectionPreviewManager;

class ZrSelectionPreview : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrSelectionPreview)

public:
    ZrSelectionPreview();
    ~ZrSelectionPreview() override;

    virtual void startPreview() = 0; // sets the options
    virtual void endPreview() = 0;
    // The objects that the selection would take now, with their picking records. They look as the preview's
    // style says unless this opens them, adds others or sets styles; all that is made anew each time. False:
    // nothing would happen to them.
    virtual bool processSelection(const zds_name& set) = 0;
    virtual bool isPreviewingEnabled() const; // COMMANDPREVIEW

    // eNotApplicable while it isn't previewing, as from all that follows.
    Zorv::ErrorStatus getPreviewOptions(ZrSelectionPreviewOptions& options) const;
    Zorv::ErrorStatus setPreviewOptions(const ZrSelectionPreviewOptions& options);
    bool isPreviewing() const { return m_manager != nullptr; }
    bool isInterrupted() const; // the pointer went on meanwhile: the answer is of no use any more

    // For processSelection. A copy of the object, which the preview keeps; an object that doesn't want to be
    // copied is refused. Outside a preview the object itself is opened.
    Zorv::ErrorStatus openEntity(ZrDbEntity*& entity, ZrDbObjectId id, ZrDb::OpenMode mode = ZrDb::kForRead,
                                 bool openErased = false);
    Zorv::ErrorStatus closeEntity(ZrDbEntity* entity);
    // Something new, which the preview owns from then on, in place of a copy or beside all of them.
    Zorv::ErrorStatus addPreviewEntity(std::unique_ptr<ZrDbEntity> entity,
                                       const ZrDbEntity* original = nullptr);
    Zorv::ErrorStatus removePreviewEntity(const ZrDbEntity* entity); // isn't shown
    Zorv::ErrorStatus setPreviewStyle(ZrDbObjectId id, const ZrEdDragStyle& style);
    Zorv::ErrorStatus setPreviewStyle(const ZrDbEntity* entity, const ZrEdDragStyle& style); // of a copy
    Zorv::ErrorStatus suspendPreview(ZrDbObjectId id); // it stays as it is
    Zorv::ErrorStatus highlight(const ZrDbFullSubentPath& path);
    Zorv::ErrorStatus unHighlight(const ZrDbFullSubentPath& path);

    Zorv::ErrorStatus getSelectedEntities(ZrArray<ZrDbFullSubentPath>& paths) const; // that are so already
    Zorv::ErrorStatus setInitialHighlight(const ZrDbFullSubentPath& path, bool highlight, bool highlighted);
    Zorv::ErrorStatus updatePreview(); // as if the pointer had moved

    // Why nothing would happen: a sign at the pointer, and the text beside it. None: all is well.
    void setErrorMessage(const ZrString& message);
    Zorv::ErrorStatus setErrorCursor();

protected:
    friend class ZrSelectionPreviewEnabler;
    std::unique_ptr<ZrSelectionPreviewManager> m_manager; // while somebody asks
    ZrString m_error;
};

class ZrCommandSelectionPreview : public ZrSelectionPreview
{
    ZR_RX_MEMBERS(ZrCommandSelectionPreview)

public:
    ZrDbObjectId originalEntityId(const ZrDbEntity* entity) const; // of a copy, too
    LNSEL_TYP selectionType() const;
    Zorv::ErrorStatus setQueryFlags(int queryFlags, int rejectMask);
    // One of the options alone, also while the preview runs.
    Zorv::ErrorStatus setPointMode(bool on) { return change(&ZrSelectionPreviewOptions::setPointMode, on); }
    Zorv::ErrorStatus setClientUpdateMode(bool on)
    {
        return change(&ZrSelectionPreviewOptions::setClientUpdateMode, on);
    }
    Zorv::ErrorStatus setForceInitialUpdateMode(bool on)
    {
        return change(&ZrSelectionPreviewOptions::setForceInitialUpdateMode, on);
    }

    Zorv::ErrorStatus getCursorPoint(ZrGePoint3d& point) const;            // local
    Zorv::ErrorStatus getPickedPoints(ZrArray<ZrGePoint3d>& points) const; // local, without the pointer's
    Zorv::ErrorStatus getFencePoints(ZrArray<ZrGePoint3d>& points) const;  // world, with it

    virtual void resetPreview();             // nothing is shown until the next movement
    bool selectedEntitiesHasChanged() const; // that is why processSelection is called
    static void updatePreviewForSelectionChange(ZrCommandSelectionPreview* preview);

private:
    Zorv::ErrorStatus change(void (ZrSelectionPreviewOptions::*option)(bool), bool on);
};

// As long as it lives, the user sees what he is about to select.
class ZrSelectionPreviewEnabler
{
public:
    // Without a preview of its own, or where the user doesn't want that, windows and fences mark what they
    // would take. One preview may serve several requests inside each other.
    ZrSelectionPreviewEnabler(ZrSelectionPreview* preview, const ZrSelectionPreviewMode& mode,
                              bool startsNow = true);
    ~ZrSelectionPreviewEnabler();
    ZrSelectionPreviewEnabler(const ZrSelectionPreviewEnabler&) = delete;
    ZrSelectionPreviewEnabler& operator=(const ZrSelectionPreviewEnabler&) = delete;

    void startPreview();
    void endPreview();
    // For whoever draws the window or the fence; null when nothing is to be shown.
    WhileDrawn follower() const;

private:
    friend class WithoutSelectionPreviews;
    ZrSelectionPreviewManager* manager() const;

    std::unique_ptr<ZrSelectionPreview> m_usual;
    ZrSelectionPreview* m_preview = nullptr; // null: none is wanted
    ZrSelectionPreviewMode m_outerMode;
    ZrSelectionPreviewOptions m_outerOptions;
    DestroyedDocWatcher m_document;
    std::optional<PaleObjects> m_pale;
    bool m_isStarted = false, m_isFirst = false, m_suspendsRollover = false, m_quietsRollover = false;

    static int s_suppressed;
};

void tellPreviewOfKeys();  // one was pressed or let go
void tellPreviewOfLeave(); // the pointer is no longer in the drawing

// While a program selects, nobody looks.
class WithoutSelectionPreviews
{
public:
    WithoutSelectionPreviews() { ++ZrSelectionPreviewEnabler::s_suppressed; }
    ~WithoutSelectionPreviews() { --ZrSelectionPreviewEnabler::s_suppressed; }
    WithoutSelectionPreviews(const WithoutSelectionPreviews&) = delete;
    WithoutSelectionPreviews& operator=(const WithoutSelectionPreviews&) = delete;
};

// For automatic tests of previews.
class ZrCommandPreviewTestAutomation
{
public:
    using Hook = void (*)(ZrDbEntity* entity, int place);
    static void HookDumpSelectionEntityFunc(Hook hook) { s_HookSelFunc = hook; } // hears of changed copies
    static Hook GetHookDumpSelectionEntityFunc() { return s_HookSelFunc; }
    static void HookDumpPreviewEntityFunc(Hook hook) { s_HookPreFunc = hook; } // of what was added
    static Hook GetHookDumpPreviewEntityFunc() { return s_HookPreFunc; }
    static void SetIsInsideAutomationTest(bool on) { s_IsInsideAutomation = on; } // also scripts have them
    static bool IsInsideAutomationTest() { return s_IsInsideAutomation; }

private:
    static inline Hook s_HookSelFunc = nullptr, s_HookPreFunc = nullptr;
    static inline bool s_IsInsideAutomation = false;
};
