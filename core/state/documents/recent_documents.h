// The drawings that the user worked on lately.
#pragma once

#include <memory>

#include "base/forward.h"
#include "runtime/ZrString.h"

class ZrApRecentDocumentListImp
{
public:
    ZrApRecentDocumentListImp(const wchar_t* section, const wchar_t* valueFormat, int capacity);
    ~ZrApRecentDocumentListImp();

    void Add(const wchar_t* path, bool closed);
    void Remove(const wchar_t* path);
    void OnClose(const wchar_t* path);
    int GetCount();
    const wchar_t* path(int index); // 0 is the newest; null: there is none

    void ReadList();
    void WriteList();
    void EraseList();

    void EnableUi(bool enable) { m_uiEnabled = enable; }
    bool IsUiEnabled() const { return m_uiEnabled; }
    void suppress(bool suppress) { m_suppressed = suppress; } // nothing is added meanwhile

private:
    struct Entries;
    std::unique_ptr<Entries> m_entries;
    bool m_uiEnabled = true;
    bool m_suppressed = false;
};

// The same for the application's own list; nothing happens while there is none.
class ZrApRecentDocument
{
public:
    static void add(const wchar_t* path, bool closed);
    static void remove(const wchar_t* path);
    static void load();
    static void save();
    static void onClose(const wchar_t* path);
    static void setSuppressFileMRU(bool suppress);
};

void zredSuppressFileMRU(bool suppress);
void registerRecentDocumentClasses();
