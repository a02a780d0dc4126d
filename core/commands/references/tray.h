// How a status bar, or a program in its place, follows the references of a drawing: a state that it keeps
// here, the references as they are on disk, and a listener that hears each time they are looked at.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbDate.h"
#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrEdXrefTrayItemState
{
public:
    enum IconState : int { kChangesWaiting = 1, kNothingKnown = 3 }; // others are the program's own

    ZrEdXrefTrayItemState() = default;
    ZrEdXrefTrayItemState(const ZrEdXrefTrayItemState& other); // all but the names
    ZrEdXrefTrayItemState& operator=(const ZrEdXrefTrayItemState&) = delete;

    IconState iconState() const { return m_icon; }
    void setIconStateOverride(IconState state) { m_icon = state; }

    // Instead of the usual texts; null: not set. eNotApplicable: neither is.
    Zorv::ErrorStatus getBubbleTextOverride(const wchar_t*& title, const wchar_t*& text) const;
    void setBubbleTextOverride(const wchar_t* title, const wchar_t* text);

    // What the item offers, as texts of a menu; null: the usual one.
    const ZrString& xrefCommand() const { return m_manager; }
    const ZrString& xrefReloadAllCommand() const { return m_reload; }
    // With the names, those aside that a menu would take for input.
    const ZrString& xrefReloadAllAndCompareCommand(ZrString& command) const;
    void setXrefCommand(const wchar_t* command);
    void setXrefReloadCommand(const wchar_t* command);
    void setXrefReloadAndCompareCommand(const wchar_t* command);
    void resetXrefManagerCommand() { setXrefCommand(nullptr); }
    void resetXrefReloadAllCommand() { setXrefReloadCommand(nullptr); }
    void resetXrefReloadAllAndCompareCommand() { setXrefReloadAndCompareCommand(nullptr); }

    bool areNotificationsEnabled() const { return m_notifies; }
    void enableNotifications() { m_notifies = true; }
    void disableNotifications() { m_notifies = false; }

    const std::vector<ZrString>& xrefNames() const { return m_names; }
    void setXrefNames(const std::vector<ZrString>& names) { m_names = names; }

private:
    static const ZrString usualManager, usualReload, usualCompare;

    IconState m_icon = kNothingKnown;
    std::optional<ZrString> m_title, m_text;
    ZrString m_manager = usualManager, m_reload = usualReload, m_compare = usualCompare;
    bool m_notifies = true;
    std::vector<ZrString> m_names;
};

// A reference as its listener sees it. What the listener changes is taken over.
class ZrEdXrefData
{
public:
    ZrEdXrefData(ZrDbObjectId block, const ZrString& name, const ZrString& file,
                 const ZrDbDate& resolutionTime, const ZrDbDate& fileTime, std::uint64_t resolvedSize,
                 std::uint64_t fileSize)
        : m_block(block), m_name(name), m_file(file), m_resolutionTime(resolutionTime), m_fileTime(fileTime),
          m_resolvedSize(resolvedSize), m_fileSize(fileSize)
    {
    }

    ZrDbObjectId xrefBtrId() const { return m_block; }
    const ZrString& xrefName() const { return m_name; }
    const ZrString& xrefFullFilename() const { return m_file; }
    const ZrDbDate& resolutionTime() const { return m_resolutionTime; } // when it was loaded
    const ZrDbDate& fileTime() const { return m_fileTime; }             // when it was last written
    std::uint64_t resolvedSize() const { return m_resolvedSize; }
    std::uint64_t fileSize() const { return m_fileSize; }
    const ZrString& bubbleTextOverride() const { return m_bubbleText; }

    bool isModified() const { return m_isModified; }
    void setIsModified(bool modified) { m_isModified = modified; }
    void setFileTime(const ZrDbDate& time);
    void setFileSize(std::uint64_t size);
    void setBubbleTextOverride(const wchar_t* text); // null: the usual one

private:
    ZrDbObjectId m_block;
    ZrString m_name, m_file;
    ZrDbDate m_resolutionTime, m_fileTime;
    std::uint64_t m_resolvedSize, m_fileSize;
    bool m_isModified = false;
    ZrString m_bubbleText;
};

// Hears before the references of a drawing are looked at, with all of them, and afterwards, with those that
// have changed. Before it may forbid the look; each time it may ask for a notice of its own, whose texts are
// those of the state. On the main thread.
class ZrEdXrefTrayItemReactor
{
public:
    virtual void xrefPollingInProgress(bool begins, ZrEdXrefTrayItemState* state, // null: none is kept
                                       std::vector<ZrEdXrefData>& references, ZrDbDatabase* database,
                                       bool& goOn, bool& goOn2, bool& forceAlert) = 0;

protected:
    ~ZrEdXrefTrayItemReactor() = default;
};

// eBadArgument: a null argument, or nobody watches the references of that drawing.
class ZrEdXrefTrayItemManager
{
public:
    // The first one stays until it is removed. It is the caller's.
    Zorv::ErrorStatus addReactor(ZrDbDatabase* database, ZrEdXrefTrayItemReactor* reactor);
    bool hasReactor(ZrDbDatabase* database) const;
    Zorv::ErrorStatus removeReactor(ZrDbDatabase* database, ZrEdXrefTrayItemReactor* reactor);

    ZrEdXrefTrayItemState* getTrayItemState(ZrDbDatabase* database) const; // until the next one is set
    Zorv::ErrorStatus setTrayItemState(ZrDbDatabase* database, const ZrEdXrefTrayItemState* state); // a copy
    Zorv::ErrorStatus getXrefData(ZrDbDatabase* database, std::vector<ZrEdXrefData>& references,
                                  bool all) const; // else those that have changed

    static bool isValidDwgFile(const wchar_t* path);
};
