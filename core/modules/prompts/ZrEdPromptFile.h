// Asks for the name of a file, in the host's dialog or on the command line.
#pragma once

#include "modules/prompts/ZrEdPromptResult.h"

class ZrEdPromptFile
{
public:
    virtual ~ZrEdPromptFile() = default;

    const ZrString& message() const { return m_message; } // on the command line
    void setMessage(const ZrString& message) { m_message = message; }
    const ZrString& dialogCaption() const { return m_caption.empty() ? m_message : m_caption; }
    void setDialogCaption(const ZrString& caption) { m_caption = caption; }
    ZrString dialogName() const; // by which hosts know it; usually the caption's
    void setDialogName(const ZrString& name) { m_name = name; }

    // "Drawing|*.dwg|Exchange|*.dxf;*.dxb", and which of them is offered, from 0.
    const ZrString& filter() const { return m_filter; }
    void setFilter(const ZrString& filter) { m_filter = filter; }
    int filterIndex() const { return m_filterIndex; }
    void setFilterIndex(int index) { m_filterIndex = index; }

    const ZrString& initialFileName() const { return m_initialName; }
    void setInitialFileName(const ZrString& name) { m_initialName = name; }
    const ZrString& initialDirectory() const { return m_folder; } // with its last separator
    void setInitialDirectory(const ZrString& folder) { m_folder = folder; }

    bool preferCommandLine() const;
    void setPreferCommandLine(bool prefers);
    bool allowUrls() const;
    void setAllowUrls(bool allows);

    void getFileName(ZrEdPromptFileNameResult& result);

protected:
    explicit ZrEdPromptFile(int flags) : m_flags(flags) {}
    bool has(int flag) const { return (m_flags & flag) != 0; }
    void set(int flag, bool on) { m_flags = on ? m_flags | flag : m_flags & ~flag; }
    bool m_showsReadOnly = false;

private:
    ZrString m_message, m_caption, m_name, m_filter, m_initialName, m_folder;
    int m_flags, m_filterIndex = 0;
};

class ZrEdPromptOpenFile : public ZrEdPromptFile
{
public:
    ZrEdPromptOpenFile();
    bool searchPath() const; // also in the folders of the support path
    bool transferRemoteFiles() const;
    bool showReadOnly() const { return m_showsReadOnly; } // to begin with
    void setSearchPath(bool searches);
    void setTransferRemoteFiles(bool transfers);
    void setShowReadOnly(bool shows) { m_showsReadOnly = shows; }
    void getFileNameForOpen(ZrEdPromptFileNameResult& result) { getFileName(result); }
};

class ZrEdPromptSaveFile : public ZrEdPromptFile
{
public:
    ZrEdPromptSaveFile();
    bool deriveInitialFilenameFromDrawingName() const;
    bool displaySaveOptionsMenuItem() const;
    bool forceOverwriteWarningForScriptsAndLisp() const;
    void setDeriveInitialFilenameFromDrawingName(bool derives);
    void setDisplaySaveOptionsMenuItem(bool displays);
    void setForceOverwriteWarningForScriptsAndLisp(bool forces);
    void getFileNameForSave(ZrEdPromptFileNameResult& result) { getFileName(result); }
};
