// What dialogs and programs ask to be changed about references, applied in one call. XBIND: bind_symbols.h.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "application/Silence.h"
#include "base/forward.h"
#include "database/ZrDbObject.h"
#include "database/ZrDbXrefGraph.h"
#include "geometry/matrices.h"
#include "runtime/ZrStringArray.h"

class ZrEdXrefDlgHook
{
public:
    ZrEdXrefDlgHook() = default;
    virtual ~ZrEdXrefDlgHook() = default;
    ZrEdXrefDlgHook(const ZrEdXrefDlgHook&) = delete;
    ZrEdXrefDlgHook& operator=(const ZrEdXrefDlgHook&) = delete;

    virtual bool applyChanges(ZrDbDatabase* host, const wchar_t* extra) = 0; // null: the current drawing

    virtual void setQuietmode() { m_silence.emplace(); }
    virtual void rlsQuietmode() { m_silence.reset(); }

private:
    std::optional<Silence> m_silence;
};

enum class ReferenceChange { Unload, Detach, Reload, Bind, BindAndMerge };

// References by names or patterns.
class ZorvXrefChange : public ZrEdXrefDlgHook
{
public:
    explicit ZorvXrefChange(ReferenceChange change) : m_change(change) {}

    bool applyChanges(ZrDbDatabase* host = nullptr, const wchar_t* extra = nullptr) override;

    ZrStringArray names;
    Zorv::ErrorStatus status = Zorv::eOk; // eBadArgument: no names; eWrongKind: none is a reference

private:
    const ReferenceChange m_change;
};

class ZorvXrefUnload : public ZorvXrefChange
{
public:
    ZorvXrefUnload() : ZorvXrefChange(ReferenceChange::Unload) {}
};
class ZorvXrefDetach : public ZorvXrefChange
{
public:
    ZorvXrefDetach() : ZorvXrefChange(ReferenceChange::Detach) {}
    bool checkForMultipleRefs() const; // others still show some of what would go
};
class ZorvXrefReload : public ZorvXrefChange
{
public:
    ZorvXrefReload() : ZorvXrefChange(ReferenceChange::Reload) {}
};
class ZorvXrefBind : public ZorvXrefChange
{
public:
    explicit ZorvXrefBind(bool mergesNames)
        : ZorvXrefChange(mergesNames ? ReferenceChange::BindAndMerge : ReferenceChange::Bind)
    {
    }
};

// Where files are now, by the names of their references. One that isn't there leaves the old path.
class ZorvXrefChangePath : public ZrEdXrefDlgHook
{
public:
    bool applyChanges(ZrDbDatabase* host = nullptr, const wchar_t* extra = nullptr) override; // true: all

    std::map<ZrString, ZrString> paths;
};

// Its layers and styles follow: "site|walls" becomes "plot|walls".
class ZorvXrefRename : public ZrEdXrefDlgHook
{
public:
    ZorvXrefRename(const ZrString& oldName, const ZrString& newName) : before(oldName), now(newName) {}
    bool applyChanges(ZrDbDatabase* host = nullptr, const wchar_t* extra = nullptr) override;

    ZrString before, now;
};

// An overlay isn't seen where its drawing is referenced itself; an attachment is.
class ZorvXrefChangeType : public ZrEdXrefDlgHook
{
public:
    ZorvXrefChangeType(ZrDbObjectId reference, bool overlay) : block(reference), isOverlay(overlay) {}
    bool applyChanges(ZrDbDatabase* host = nullptr, const wchar_t* extra = nullptr) override;

    ZrDbObjectId block;
    bool isOverlay;
};

// As one step, of which programs hear before and after. The first that fails stops it; eVetoed: nothing
// happened.
Zorv::ErrorStatus changeReferences(ReferenceChange change, const ZrDbObjectIdArray& blocks,
                                   ZrDbDatabase* host);
// Without those that only others of them show: they come back with these.
ZrDbXrefNodes toUnload(const ZrDbXrefNodes& meant);

// Objects whose module is missing. They can't be copied, so whoever binds the reference loses them.
bool showsUnknown(ZrDbObjectId reference);

// Where a reference is shown, in the user's coordinate system of the host.
struct XrefPlace {
    ZrGePoint3d point;
    ZrGeScale3d scale{1, 1, 1};
    double rotation = 0;
};
// The file becomes a reference of that name, shown once; its path is stored as it was given. Nobody is asked.
// eBadArgument: no path or name. On failure nothing was made.
Zorv::ErrorStatus zredXrefAttach(const wchar_t* path, const wchar_t* name, ZrDbObjectId* block = nullptr,
                                 ZrDbObjectId* reference = nullptr, const XrefPlace& place = {},
                                 bool quiet = false, ZrDbDatabase* host = nullptr);
Zorv::ErrorStatus zredXrefOverlay(const wchar_t* path, const wchar_t* name, ZrDbObjectId* block = nullptr,
                                  ZrDbObjectId* reference = nullptr, const XrefPlace& place = {},
                                  bool quiet = false, ZrDbDatabase* host = nullptr);
