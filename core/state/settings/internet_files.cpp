#include "settings/internet_files.h"

#include "pal/Process.h"

namespace
{
// Fetches and sends nothing.
class CDefaultProxyInetImp : public CProxyInetImp
{
public:
    bool PreProcessURL(ZrString&) override { return false; }
    bool IsInternetConnected() override { return Quenlark::Zorvexa::PAL::Platform::hasNetwork(); }
    ZrString SwitchAwayFromInternetDir(const ZrString& folder) override { return folder; }
    int TransferFile(const ZrString&, ZrString&, int, bool) override { return kIsLocal; }
    bool IsRemoteFile(const ZrString&, ZrString&) override { return false; }
    bool AddToFilenameCache(const ZrString&, const ZrString&, bool) override { return true; }
    bool CreateInternetTempFile(const ZrString&, ZrString&) override { return true; }
    bool GetFavoritesDirectory(ZrString&) override { return false; }
    bool SupportSaveAs(const ZrString&) override { return false; }
    bool ProcessRemoteFile(const ZrString&, bool, bool) override { return true; }
};

CProxyInetImpAccessor* registered = nullptr;
} // namespace

void CProxyInet::RegisterProxyInetAccessor(CProxyInetImpAccessor* accessor)
{
    registered = accessor;
}

CProxyInetImp* CProxyInet::GetProxyInet()
{
    static CDefaultProxyInetImp local;
    return registered ? registered->GetProxyInetImp() : &local;
}

void CProxyInet::DeleteProxyInet()
{
    if (registered)
        registered->DeleteProxyInetImp();
}
