// How the program starts: folders, profile, what to open. The application object keeps a copy.
#pragma once

#include <memory>

struct ZrApInitParamsImp;

class ZrApInitParams
{
public:
    ZrApInitParams();
    ZrApInitParams(const ZrApInitParams& other);
    ZrApInitParams& operator=(const ZrApInitParams& other);
    ~ZrApInitParams();

    void setDriverDirectory(const wchar_t* folder);
    const wchar_t* getDriverDirectory() const;
    void setSupportDirectories(const wchar_t* folders); // joined by ";"
    const wchar_t* getSupportDirectories() const;
    void setConfigurationDirectory(const wchar_t* folder);
    const wchar_t* getConfigurationDirectory() const;
    void setProfile(const wchar_t* nameOrExportFile);
    const wchar_t* getProfile() const;
    void setApplicationName(const wchar_t* name); // also names the file with the message texts
    const wchar_t* getApplicationName() const;

    void setStartupScript(const wchar_t* file);
    const wchar_t* getStartupScript() const;
    void setStartupFile(const wchar_t* files); // drawings, joined by "|"
    const wchar_t* getStartupFile() const;
    void setTemplateFile(const wchar_t* file);
    const wchar_t* getTemplateFile() const;

    void setCodeSearchStartInFolder(bool search); // programs may be found where this one was started
    bool getCodeSearchStartInFolder() const;
    void setForceReconfig(bool force);
    bool getForceReconfig() const;
    void setInBackgroundMode(bool background); // no display, no dialogs
    bool getInBackgroundMode() const;
    void setSuppressFileMRU(bool suppress); // no list of recent drawings
    bool getSuppressFileMRU() const;
    bool getRunAutomated() const;

private:
    friend struct ZrApInitParamsImp;
    std::unique_ptr<ZrApInitParamsImp> m_imp;
};
