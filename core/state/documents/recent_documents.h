// The drawings that the user worked on lately, the newest first. The profile keeps up to a thousand; those
// that he has pinned stay when others make room.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "database/ZrDbDate.h"
#include "runtime/ZrRxObject.h"
#include "runtime/ZrString.h"

// One of them. Modules may bring classes of their own, for what they open: each has to be makeable by name.
class ZrApRecentDocument : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrApRecentDocument)

public:
    virtual const ZrString& path() const = 0; // as users know it
    virtual ZrString version() const = 0;     // the format of its file, in words; empty: unknown
    virtual ZrString currentlyOpenBy() const = 0;
    virtual ZrDbDate openedTime() const = 0; // universal
    virtual bool isPinned() const = 0;
    virtual void pin(bool pinned) = 0;
    virtual bool isClosed() const = 0; // no document has it
    virtual void close(bool closed) = 0;
    virtual bool load(const wchar_t* path, const ZrDbDate& opened) = 0; // false: it can't stand for that

    // Whether an action is possible, or what came of it. None: the program knows.
    virtual std::optional<bool> execute(bool onlyAsks, const wchar_t* action);

    // The application's list; nothing happens while there is none. `closed`: no document has it now.
    static void add(const wchar_t* path, bool closed);
    static void add(std::unique_ptr<ZrApRecentDocument> document, bool closed);
    static void remove(const wchar_t* path);
    static void load();
    static void save();
    static void clear();
    static void onClose(const wchar_t* path);
    static void setSuppressFileMRU(bool suppress); // nothing is added meanwhile
    static ZrApRecentDocument* fromPath(const wchar_t* path);
};

// Limited, it leaves out old ones that aren't pinned, as MRUFilesToAppMenu says.
class ZrApRecentDocumentIterator
{
public:
    explicit ZrApRecentDocumentIterator(bool isLimited = true);

    bool done() const { return !m_document; }
    void step();
    ZrApRecentDocument* recentDocument() const { return m_document; }

private:
    int m_index = -1;
    int m_unpinnedLeft = 0;
    ZrApRecentDocument* m_document = nullptr;
};

class ZrApRecentDocumentReactor
{
public:
    virtual ~ZrApRecentDocumentReactor() = default;
    virtual void documentPinStateChanged(ZrApRecentDocument&) {}
    virtual void documentClosed(ZrApRecentDocument&) {}
    virtual void documentMovedToFront(ZrApRecentDocument&) {}
    virtual void documentAdded(ZrApRecentDocument&) {}
    virtual void documentRemoved(ZrApRecentDocument&) {} // which ends afterwards
};

// What can be done with one, by name: "ZORV.Open", "ZORV.OpenReadOnly", "ZORV.Remove", and what a host adds.
class ZrApRecentDocumentAction
{
public:
    using Execution = std::function<bool(const ZrString& action, ZrApRecentDocument& document)>;

    static void setExecution(Execution execution); // the host's: it opens drawings
    static bool CanExecute(const wchar_t* action, const wchar_t* path);
    static bool Execute(const wchar_t* action, const wchar_t* path); // false also while another one runs
    static bool Add(const wchar_t* action, const wchar_t* label);    // false: there is one of that name
    static bool Remove(const wchar_t* action);                       // not one of the program's own
    static void Iterate(const std::function<bool(const ZrString& action, const ZrString& label)>& callback);
};

bool tmpVerify(const wchar_t* path); // whether its file has a name as programs give to temporary drawings

class ZrApRecentDocumentListImp
{
public:
    ZrApRecentDocumentListImp(const wchar_t* section, const wchar_t* valueFormat, int capacity);
    ~ZrApRecentDocumentListImp();

    void Add(const wchar_t* path, bool closed);
    void Add(std::unique_ptr<ZrApRecentDocument> document, bool closed);
    void Remove(const wchar_t* path);
    void OnClose(const wchar_t* path);
    int GetCount();
    ZrApRecentDocument* GetRecentDocument(int index); // 0 is the newest; null: there is none
    ZrApRecentDocument* GetRecentDocument(const wchar_t* path);

    void ReadList(); // once; all others do so when they need it
    void WriteList();
    void EraseList();

    void EnableUi(bool enable) { m_uiEnabled = enable; }
    bool IsUiEnabled() const { return m_uiEnabled; }
    void suppress(bool suppress) { m_suppressed = suppress; }

private:
    using Entries = std::vector<std::unique_ptr<ZrApRecentDocument>>;

    ZrString name(std::size_t index) const;
    Entries::iterator find(const wchar_t* path);
    bool makeRoom();
    void remove(Entries::iterator entry);

    const ZrString m_section, m_valueFormat; // with the number of the entry
    const std::size_t m_capacity;
    Entries m_entries;
    bool m_isLoaded = false;
    bool m_uiEnabled = true;
    bool m_suppressed = false;
};
