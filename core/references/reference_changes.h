// What dialogs and programs ask to be changed about references, applied in one call. XBIND: bind_symbols.h.
#pragma once

#include <optional>

#include "base/forward.h"
#include "database/ZrDbObject.h"
#include "runtime/ZrStringArray.h"

// The user is told nothing in the current document.
class Silence
{
public:
    explicit Silence(bool isWanted = true);
    ~Silence();
    Silence(const Silence&) = delete;
    Silence& operator=(const Silence&) = delete;

private:
    ZrDocGlobals* m_globals;
};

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

// As one step, of which programs hear before and after. The first that fails stops it; eVetoed: nothing
// happened.
Zorv::ErrorStatus changeReferences(ReferenceChange change, const ZrDbObjectIdArray& blocks,
                                   ZrDbDatabase* host);

// For programs. Null: the drawing that they work with. eLocked: its document is in use.
Zorv::ErrorStatus zredXrefUnload(const wchar_t* name, bool quiet = false, ZrDbDatabase* host = nullptr);
Zorv::ErrorStatus zredXrefDetach(const wchar_t* name, bool quiet = false, ZrDbDatabase* host = nullptr);
Zorv::ErrorStatus zredXrefReload(const wchar_t* name, bool quiet = false, ZrDbDatabase* host = nullptr);
Zorv::ErrorStatus zredXrefReload(const ZrDbObjectIdArray& blocks, bool quiet = false,
                                 ZrDbDatabase* host = nullptr);
Zorv::ErrorStatus zredXrefBind(const wchar_t* name, bool mergesNames, bool quiet = false,
                               ZrDbDatabase* host = nullptr);              // eBadArgument: it isn't loaded
Zorv::ErrorStatus zredXrefResolve(ZrDbDatabase* host, bool quiet = false); // of a drawing without a document
