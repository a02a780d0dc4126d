#include "application/ZrApInitParamsImp.h"

ZrApInitParams::ZrApInitParams() : m_imp(std::make_unique<ZrApInitParamsImp>()) {}
ZrApInitParams::ZrApInitParams(const ZrApInitParams& other)
    : m_imp(std::make_unique<ZrApInitParamsImp>(*other.m_imp))
{
}
ZrApInitParams& ZrApInitParams::operator=(const ZrApInitParams& other)
{
    *m_imp = *other.m_imp;
    return *this;
}
ZrApInitParams::~ZrApInitParams() = default;

void ZrApInitParams::setDriverDirectory(const wchar_t* folder)
{
    m_imp->driverFolder = folder;
}
const wchar_t* ZrApInitParams::getDriverDirectory() const
{
    return m_imp->driverFolder;
}
void ZrApInitParams::setSupportDirectories(const wchar_t* folders)
{
    m_imp->supportFolders = folders;
}
const wchar_t* ZrApInitParams::getSupportDirectories() const
{
    return m_imp->supportFolders;
}
void ZrApInitParams::setConfigurationDirectory(const wchar_t* folder)
{
    m_imp->configurationFolder = folder;
}
const wchar_t* ZrApInitParams::getConfigurationDirectory() const
{
    return m_imp->configurationFolder;
}
void ZrApInitParams::setProfile(const wchar_t* name)
{
    m_imp->profile = name;
}
const wchar_t* ZrApInitParams::getProfile() const
{
    return m_imp->profile;
}
void ZrApInitParams::setApplicationName(const wchar_t* name)
{
    m_imp->applicationName = name;
}
const wchar_t* ZrApInitParams::getApplicationName() const
{
    return m_imp->applicationName;
}

void ZrApInitParams::setStartupScript(const wchar_t* file)
{
    m_imp->startupScript = file;
}
const wchar_t* ZrApInitParams::getStartupScript() const
{
    return m_imp->startupScript;
}
void ZrApInitParams::setStartupFile(const wchar_t* files)
{
    m_imp->startupFile = files;
}
const wchar_t* ZrApInitParams::getStartupFile() const
{
    return m_imp->startupFile;
}
void ZrApInitParams::setTemplateFile(const wchar_t* file)
{
    m_imp->templateFile = file;
}
const wchar_t* ZrApInitParams::getTemplateFile() const
{
    return m_imp->templateFile;
}

void ZrApInitParams::setCodeSearchStartInFolder(bool search)
{
    m_imp->codeSearchStartInFolder = search;
}
bool ZrApInitParams::getCodeSearchStartInFolder() const
{
    return m_imp->codeSearchStartInFolder;
}
void ZrApInitParams::setForceReconfig(bool force)
{
    m_imp->forceReconfig = force;
}
bool ZrApInitParams::getForceReconfig() const
{
    return m_imp->forceReconfig;
}
void ZrApInitParams::setInBackgroundMode(bool background)
{
    m_imp->background = background;
}
bool ZrApInitParams::getInBackgroundMode() const
{
    return m_imp->background;
}
void ZrApInitParams::setSuppressFileMRU(bool suppress)
{
    m_imp->suppressFileMRU = suppress;
}
bool ZrApInitParams::getSuppressFileMRU() const
{
    return m_imp->suppressFileMRU;
}
bool ZrApInitParams::getRunAutomated() const
{
    return m_imp->runAutomated;
}
