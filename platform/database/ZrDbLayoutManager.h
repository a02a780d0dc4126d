// Layouts of drawings: which there are, and which is in use. Without a drawing the working one is meant.
#pragma once

#include <vector>

#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class ZrDbLayout;

class ZrDbLayoutManagerReactor
{
public:
    virtual ~ZrDbLayoutManagerReactor() = default;

    virtual void layoutAdded(const wchar_t* /*name*/, ZrDbObjectId /*layout*/) {}
    virtual void layoutToBeRemoved(const wchar_t* /*name*/, ZrDbObjectId /*layout*/) {}
    virtual void abortLayoutRemoved(const wchar_t* /*name*/, ZrDbObjectId /*layout*/) {}
    virtual void layoutRemoved(const wchar_t* /*name*/, ZrDbObjectId /*layout*/) {}
    virtual void layoutRenamed(const wchar_t* /*oldName*/, const wchar_t* /*newName*/,
                               ZrDbObjectId /*layout*/)
    {
    }
    virtual void layoutSwitched(const wchar_t* /*name*/, ZrDbObjectId /*block*/) {}
};

class ZrDbLayoutManager
{
public:
    using Status = Zorv::ErrorStatus;
    static constexpr int mostLayouts = 256; // with that of model space

    virtual ~ZrDbLayoutManager();

    virtual Status setCurrentLayout(const wchar_t* name, ZrDbDatabase* database = nullptr);
    virtual ZrString getActiveLayoutName(bool allowModel, const ZrDbDatabase* database = nullptr) const;
    virtual ZrDbObjectId getActiveLayoutBTRId(const ZrDbDatabase* database = nullptr) const;
    virtual ZrDbObjectId findActiveLayout(bool allowModel, const ZrDbDatabase* database = nullptr) const;
    // Open for reading; null when there is none.
    virtual ZrDbLayout* findLayoutNamed(const wchar_t* name, const ZrDbDatabase* database = nullptr) const;
    virtual int countLayouts(const ZrDbDatabase* database = nullptr) const;

    // eKeyExists: another has that name. The model layout can't be deleted, moved, renamed or copied.
    virtual Status createLayout(const wchar_t* name, ZrDbObjectId& layout, ZrDbObjectId& block,
                                ZrDbDatabase* database = nullptr);
    virtual Status copyLayout(const wchar_t* from, const wchar_t* to, ZrDbDatabase* database = nullptr);
    virtual Status cloneLayout(const ZrDbLayout* layout, const wchar_t* newName, int tabOrder,
                               ZrDbDatabase* database = nullptr);
    virtual Status renameLayout(const wchar_t* oldName, const wchar_t* newName,
                                ZrDbDatabase* database = nullptr);
    virtual Status moveLayout(const wchar_t* name, int tabOrder, ZrDbDatabase* database = nullptr);
    virtual Status deleteLayout(const wchar_t* name, ZrDbDatabase* database = nullptr);
    virtual Status generateNextNewLayoutName(ZrString& name, ZrDbDatabase* database = nullptr) const;

    void addReactor(ZrDbLayoutManagerReactor* reactor);
    void removeReactor(ZrDbLayoutManagerReactor* reactor);

    // The viewport that is clipped by that entity, null when it clips none.
    virtual ZrDbObjectId getNonRectVPIdFromClipId(ZrDbObjectId clip) const;

private:
    friend class ZrDbLayoutManagerImp;

    ZrArray<ZrDbLayoutManagerReactor*> m_reactors;
};

ZrDbLayoutManager* zrdbLayoutManager();
std::vector<ZrDbObjectId> zrdbLayoutsInTabOrder(const ZrDbDatabase& drawing); // the model's is the first
std::vector<ZrDbObjectId>
zrdbSheetsInTabOrder(const ZrDbDatabase& drawing); // their blocks, without the model

// What only the editor does with layouts.
class ZrDbLayoutManagerImp
{
public:
    static ZrString findFirstNonactiveLayout(const ZrDbDatabase* database); // empty: there is no other sheet
    static ZrDbObjectId getLayoutIdFromBTR(ZrDbObjectId block);
    static void convertLayouts(ZrDbDatabase* database); // blocks of sheets that lack a layout get one

    static void sendLayoutSwitched(const wchar_t* name, ZrDbObjectId block);
    static void sendLayoutToBeRemoved(const wchar_t* name, ZrDbObjectId layout);
    static void sendLayoutRemoved(const wchar_t* name, ZrDbObjectId layout);
    static void sendAbortLayoutRemoved(const wchar_t* name, ZrDbObjectId layout);

private:
    friend class ZrDbLayoutManager;

    template <class Notice> static void tell(const Notice& notice);
};
