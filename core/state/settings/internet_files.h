// Files behind addresses. A host may register who fetches and sends them; otherwise every name is local.
#pragma once

#include "runtime/ZrString.h"

class CProxyInetImp
{
public:
    // Answers of TransferFile.
    static constexpr int kSent = 20000;
    static constexpr int kSentButChanged = 20025; // the drawing isn't saved by that
    static constexpr int kIsRemote = 20012;       // the caller works on a local file in its place
    static constexpr int kIsLocal = 20013;

    virtual ~CProxyInetImp() = default;
    virtual bool PreProcessURL(ZrString& url) = 0;
    virtual bool IsInternetConnected() = 0;
    virtual ZrString SwitchAwayFromInternetDir(const ZrString& folder) = 0;
    virtual int TransferFile(const ZrString& source, ZrString& target, int mode, bool interactive) = 0;
    virtual bool IsRemoteFile(const ZrString& name, ZrString& localName) = 0;
    virtual bool AddToFilenameCache(const ZrString& name, const ZrString& localName, bool written) = 0;
    virtual bool CreateInternetTempFile(const ZrString& name, ZrString& temporaryName) = 0;
    virtual bool GetFavoritesDirectory(ZrString& folder) = 0;
    virtual bool SupportSaveAs(const ZrString& name) = 0;
    virtual bool ProcessRemoteFile(const ZrString& name, bool open, bool write) = 0;
    // A page that the user picks. False: he chose none.
    virtual bool LaunchBrowserDialog(ZrString& /*url*/, const ZrString& /*title*/, const ZrString& /*button*/,
                                     const ZrString& /*start*/, const ZrString& /*registryRoot*/,
                                     bool /*openButton*/)
    {
        return false;
    }
};

class CProxyInetImpAccessor
{
public:
    virtual CProxyInetImp* GetProxyInetImp() = 0;
    virtual void DeleteProxyInetImp() = 0;

protected:
    ~CProxyInetImpAccessor() = default;
};

class CProxyInet
{
public:
    static void RegisterProxyInetAccessor(CProxyInetImpAccessor* accessor);
    static CProxyInetImp* GetProxyInet(); // never null
    static void DeleteProxyInet();
};

// The same, whoever has registered. None chosen: the address is empty.
bool zredLaunchBrowserDialog(ZrString& url, const wchar_t* title, const wchar_t* button, const wchar_t* start,
                             const wchar_t* registryRoot, bool openButton);
